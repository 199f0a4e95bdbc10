#include "CollisionEventSender.h"

REGISTER(CollisionEventSender)
REGISTER(FilteredCollisionEventSender)

void CollisionEventSender::OnContactStart(const Contact& contact)
{
    if (FilterObject(*contact.object))
        CollisionEnterEvent(contact, object);
}

void CollisionEventSender::OnContactStay(const Contact& contact)
{
    if (FilterObject(*contact.object))
        CollisionStayEvent(contact, object);
}

void CollisionEventSender::OnContactEnd(const Contact& contact)
{
    if (FilterObject(*contact.object))
        CollisionExitEvent(contact, object);
}

void CollisionEventSender::OnTriggerEnter(Collider& other)
{
    if (FilterObject(*other.object))
        TriggerEnterEvent(other, object);
}

void CollisionEventSender::OnTriggerStay(Collider& other)
{
    if (FilterObject(*other.object))
        TriggerStayEvent(other, object);
}

void CollisionEventSender::OnTriggerExit(Collider& other)
{
    if (FilterObject(*other.object))
        TriggerExitEvent(other, object);
}

bool FilteredCollisionEventSender::FilterObject(const SceneObject& other) const
{
    return FilterLayers.Has(other.layer) || Contains(filterTags, other.tag);
}
