#pragma once
#include "game/minigames/spin/RotateMoveAI.h"
#include "Painter.h"

class PaintReceiver;

// AI player that goes where it paints the most in the least time: over floor that is not yet in its colour, or to buckets and bombs. The
// time includes turning, because players spin one way only. The `InterestBoost` of its interests is measured in metres of fresh paint.
class PainterAI : public InLevel<RotateMoveAI, IPainterSceneContextInjector> {
protected:
    void InitializeAI() override;
    Ref<Transform> FindPointOfInterest() override;

private:
    struct Choice {
        Ref<Transform> place;
        Vector3 at{0};
        float worth = 0; // metres of fresh paint a second
    };
    void LookAround(PaintReceiver& ground, Choice& best) const;
    void Consider(Choice& best, Transform& place, Vector3 at, float metres) const;
    float PaintingTime(Vector3 target) const; // seconds until it gets there

    Ref<Transform> m_Place; // marks the spot on the floor that it runs to when no object is worth more

    CLASS(PainterAI, RotateMoveAI)
};
