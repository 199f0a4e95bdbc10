#pragma once
#include "game/foundation/BRMonoBehaviour.h"

struct AppRunningInBackgroundChanged : BRBaseEvent {
    bool AppRunningInBackground = false;
};

// Announces when the game is put away and taken up again. Another window being clicked is no such thing.
class AppRunningInBackground : public BRGameObject {
public:
    static Ref<AppRunningInBackground> Instance(); // made when it is first needed

    bool IsInBackground() const { return m_AppRunningInBackground; }
    void SetInBackground() { Announce(true); }
    void SetInForeground() { Announce(false); }

    void OnCreate() override;

private:
    void OnPause(bool paused);
    void OnFocus(bool focused);
    void Announce(bool inBackground); // also when nothing changed

    static inline Ref<AppRunningInBackground> m_Instance;

    bool m_AppRunningInBackground = false;

    CLASS(AppRunningInBackground, BRGameObject)
};
