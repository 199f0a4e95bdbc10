#include "TeleportDoors.h"
#include "game/framework/players/ServerPlayer.h"

REGISTER(TeleportDoorAnimControl, OpenDoor, CloseDoor)
REGISTER(TeleportDoorSetup)

// Opening and closing

void TeleportDoorAnimControl::OnCreate()
{
    BRFiniteStateMachine::OnCreate();
    CreateState(EState::OPEN, {}, {this, &TeleportDoorAnimControl::OnOpen});
    CreateState(EState::CLOSE, {}, {this, &TeleportDoorAnimControl::OnClose});
    m_Animator = (object->Parent() ? object->Parent() : object)->InChildren<Animator>();
}

void TeleportDoorAnimControl::OnFirstFrame()
{
    if (!m_DoorToTeleport && transform().Parent())
        m_DoorToTeleport = FindPair(*this, *transform().Parent(), "door");
}

void TeleportDoorAnimControl::OnTriggerEnter(Collider& other)
{
    const bool opens = other.object->InParents<ServerPlayer>() || Contains(m_TriggerTags, other.object->tag);
    if (!opens)
        return;
    m_ColliderInDoorArea.Add(other, other.object);
    OpenDoor();
    if (m_DoorToTeleport)
        m_DoorToTeleport->OpenDoor();
}

void TeleportDoorAnimControl::OnTriggerExit(Collider& other)
{
    if (m_ColliderInDoorArea.Remove(other))
        CloseBothDoors();
}

void TeleportDoorAnimControl::OnFrame()
{
    BRFiniteStateMachine::OnFrame();
    if (!m_ColliderInDoorArea.RemoveMissing().empty())
        CloseBothDoors();
}

void TeleportDoorAnimControl::OnDisable()
{
    // isGoing: the door is being destroyed. Only then does OnDisable run while the door is still enabled and active. Leave the paired door
    // alone, because it is usually being destroyed too.
    const bool isAlone = m_ColliderInDoorArea.IsEmpty(), isGoing = IsEnabled() && object->IsActive();
    m_ColliderInDoorArea.Clear();
    ChangeState(nullptr);
    if (!isAlone && !isGoing && m_DoorToTeleport && m_DoorToTeleport->object->IsActive())
        m_DoorToTeleport->CloseDoor();
}

void TeleportDoorAnimControl::CloseBothDoors()
{
    CloseDoor();
    if (m_DoorToTeleport)
        m_DoorToTeleport->CloseDoor();
}

void TeleportDoorAnimControl::OpenDoor()
{
    m_CloseDoorCorutine.Stop();
    ChangeState(EState::OPEN);
}

void TeleportDoorAnimControl::CloseDoor()
{
    m_CloseDoorCorutine.Stop();
    m_CloseDoorCorutine = StartRoutine(CloseDoorCR());
}

Routine TeleportDoorAnimControl::CloseDoorCR()
{
    co_await Seconds(.5f);
    if (CanCloseDoor() && m_DoorToTeleport && m_DoorToTeleport->CanCloseDoor())
        ChangeState(EState::CLOSE);
}

void TeleportDoorAnimControl::OnOpen(FSMState*)
{
    Move(m_OpenAnimState, m_CloseAnimState);
    AudioHelper::PlayAudio(m_OpenDoorSFX);
}

void TeleportDoorAnimControl::OnClose(FSMState*)
{
    Move(m_CloseAnimState, m_OpenAnimState);
    AudioHelper::PlayAudio(m_CloseDoorSFX);
}

// A door that is still moving the other way reverses from its current position.
void TeleportDoorAnimControl::Move(const std::string& state, const std::string& opposite)
{
    if (!m_Animator)
        return;
    const StateInfo now = m_Animator->Current();
    m_Animator->Play(state, now.Is(opposite) ? 1 - Clamp01(now.time) : 0);
}

// Appearance

void TeleportDoorSetup::OnCreate()
{
    BRGameObject::OnCreate();
    m_Teleport = object->InChildren<GenericTeleport>();
    DoorSetup();
}

void TeleportDoorSetup::SetLeftHandDoor(bool isLeftHand)
{
    m_LeftHandDoor = isLeftHand;
    DoorSetup();
}

void TeleportDoorSetup::SetDoorColor(EDoorColor color)
{
    m_DoorColor = color;
    DoorSetup();
}

void TeleportDoorSetup::SetExtraShootForce(RandomSpan force)
{
    m_ExtraShootForce = force;
    DoorSetup();
}

void TeleportDoorSetup::DoorSetup()
{
    if (m_Visual)
        m_Visual->SetLocalScale({1, 1, m_LeftHandDoor ? -1 : 1});
    const Ref<ServerSharedResources> shared = ServerSharedResources::Instance();
    if (const auto* look = shared ? shared->GetWizardDoorColor(m_DoorColor) : nullptr) {
        for (const Ref<Renderer>& part : {m_DoorFrame, m_Door})
            if (part)
                part->material()->mainTexture = look->DoorTexture;
        for (const Ref<Renderer>& part : {m_PortalPlane, m_DoorStar})
            if (part)
                part->material()->color = look->PortalColor;
    }
    if (!m_Teleport)
        return;
    m_Teleport->m_ExtraShootForce = m_ExtraShootForce;
    m_Teleport->m_ApplyReflect = m_ApplyReflect;
}
