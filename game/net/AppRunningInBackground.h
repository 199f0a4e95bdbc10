#pragma once
#include "game/foundation/BRMonoBehaviour.h"

struct AppRunningInBackgroundChanged : BRBaseEvent {
    bool AppRunningInBackground = false;
};

// Raises an event when the app goes to the background or returns. Losing the focus to another window does not count.
class AppRunningInBackground : public BRGameObject {
public:
    static Ref<AppRunningInBackground> Instance(); // created at the first call

    bool IsInBackground() const { return m_AppRunningInBackground; }
    void SetInBackground() { Announce(true); }
    void SetInForeground() { Announce(false); }

    void OnCreate() override;

private:
    void OnPause(bool paused);
    void OnFocus(bool focused);
    void Announce(bool inBackground); // raises the event even if nothing has changed

    static inline Ref<AppRunningInBackground> m_Instance;

    bool m_AppRunningInBackground = false;

    CLASS(AppRunningInBackground, BRGameObject)
};
