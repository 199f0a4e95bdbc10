#pragma once
#include "game/minigames/spin/RotateMoveAI.h"
#include "Painter.h"

class PaintReceiver;

// Goes where it gets the most paint in the least time: over floor that is not yet in its colour, and for buckets and bombs. Turning counts,
// too, as it goes one way only. How much its interests draw it is said in metres of fresh paint.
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
    float PaintingTime(Vector3 target) const; // seconds until it is there

    Ref<Transform> m_Place; // on the floor, for when nothing else is better

    CLASS(PainterAI, RotateMoveAI)
};
