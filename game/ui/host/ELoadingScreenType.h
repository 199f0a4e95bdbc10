#pragma once

// What the loading cover speaks of.
enum class ELoadingScreenType { Empty, BoardGameIntro, SurvivalIntro, Minigame };
