#pragma once
#include "game/minigames/spin/RotateMoveAI.h"
#include "Painter.h"

class PaintReceiver;

// Goes where it gets the most paint in the least time: over floor that is not yet in its colour, and for buckets and bombs. Turning counts,
// too, as it goes one way only. How much its interests draw it is said in metres of fresh paint.
class PainterAI : public InLevel<RotateMoveAI, IPainterSceneContextInjector> {
protected:
    Ref<Transform> FindPointOfInterest() override;

private:
    float PaintingTime(Vector3 target) const; // seconds until it is there

    Ref<Transform> m_Place; // on the floor, where it wants to go when nothing else is better

    CLASS(PainterAI, RotateMoveAI)
};
