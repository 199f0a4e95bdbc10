#pragma once

// What the loading cover explains to the players.
enum class ELoadingScreenType { Empty, BoardGameIntro, SurvivalIntro, Minigame };
