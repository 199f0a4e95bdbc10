#pragma once
#include "BRTimeManager.h"
#include "engine/physics/Physics.h"
#include "game/camera/CameraEvents.h"

// Lets a level raise an event whose values are set in the level's file. The same event object is raised every time.
class VqEventWrapper : public Component {
public:
    virtual void Init() = 0; // sets m_EventToRaise; call it before each Raise
    virtual void Raise() { m_EventToRaise(); }

protected:
    template<BusEvent T>
    static Callback<void()> Raises(const T& event)
    {
        return [&event] { BREvents::Raise(event); };
    }

    Callback<void()> m_EventToRaise; // raises the event that a derived class has as a field

    CLASS(VqEventWrapper, Component)
};

class CameraShakeEventWrapper : public VqEventWrapper {
public:
    void Init() override { m_EventToRaise = Raises(CameraShakeEvent); }

private:
    CameraEvents::CameraShake CameraShakeEvent;
    CLASS(CameraShakeEventWrapper, VqEventWrapper, CameraShakeEvent)
};
class TrackGameObjectEventWrapper : public VqEventWrapper {
public:
    void Init() override { m_EventToRaise = Raises(TrackGameObjectEvent); }

private:
    CameraEvents::TrackGameObject TrackGameObjectEvent;
    CLASS(TrackGameObjectEventWrapper, VqEventWrapper, TrackGameObjectEvent)
};
class StartSlowMoEventWrapper : public VqEventWrapper {
public:
    void Init() override { m_EventToRaise = Raises(StarSlowMoEvent); }

private:
    SlowMoEvents::StartSlowMo StarSlowMoEvent;
    CLASS(StartSlowMoEventWrapper, VqEventWrapper, StarSlowMoEvent)
};
class StopSlowMoEventWrapper : public VqEventWrapper {
public:
    void Init() override { m_EventToRaise = Raises(StopSlowMoEvent); }

private:
    SlowMoEvents::StopSlowMo StopSlowMoEvent;
    CLASS(StopSlowMoEventWrapper, VqEventWrapper, StopSlowMoEvent)
};

// Forwards its object's trigger events to delegates.
class TriggerEventDelegate : public Component {
public:
    Delegate<Collider&> OnTriggerEntered, OnTriggerStays, OnTriggerExited;

    void OnTriggerEnter(Collider& other) override { OnTriggerEntered(other); }
    void OnTriggerStay(Collider& other) override { OnTriggerStays(other); }
    void OnTriggerExit(Collider& other) override { OnTriggerExited(other); }

    CLASS(TriggerEventDelegate, Component)
};

// Results that can be hidden for a while, and then reappear by themselves.
class GenericRoundResults : public BRGameObject {
public:
    void DelayActivation(float delay); // seconds of game time
    void ActivateGameObject() { object->SetActive(true); }

    void OnCreate() override;

    CLASS(GenericRoundResults, BRGameObject)
};

// A marker for an object in a level's file. It has no effect.
class Selector : public Component {
    CLASS(Selector, Component)
};
