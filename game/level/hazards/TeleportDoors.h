#pragma once
#include "engine/animation/Animator.h"
#include "engine/render/Renderer.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/BRFiniteStateMachine.h"
#include "game/framework/contacts/Occupants.h"
#include "game/framework/level/ServerSharedResources.h"
#include "Teleports.h"

// A door in front of a teleport. It and its paired door open when a player comes near either one, and close when nobody is near.
class TeleportDoorAnimControl : public BRFiniteStateMachine {
public:
    enum class EState { OPEN, CLOSE };

    void OpenDoor();
    void CloseDoor(); // after a moment, if nobody is near either door by then
    bool CanCloseDoor() const { return m_ColliderInDoorArea.IsEmpty(); }

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDisable() override; // forgets who is near; the door is closed when it is enabled again
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

private:
    void OnOpen(FSMState* from);
    void OnClose(FSMState* from);
    void CloseBothDoors();
    Routine CloseDoorCR();
    void Move(const std::string& state, const std::string& opposite);

    Ref<TeleportDoorAnimControl> m_DoorToTeleport; // null: found with FindPair
    std::string m_OpenAnimState = "WZD_Portal_Open", m_CloseAnimState = "WZD_Portal_Close";
    std::vector<std::string> m_TriggerTags; // tags of other objects that open the door, besides players
    AudioList::Sounds m_OpenDoorSFX = AudioList::Sounds::GEN_DOOR, m_CloseDoorSFX = AudioList::Sounds::GEN_DOOR;

    Ref<Animator> m_Animator;
    Occupants m_ColliderInDoorArea;
    RoutineHandle m_CloseDoorCorutine;

    CLASS(TeleportDoorAnimControl, BRFiniteStateMachine, m_DoorToTeleport, m_OpenAnimState, m_CloseAnimState, m_TriggerTags, m_OpenDoorSFX,
          m_CloseDoorSFX)
};

// Appearance of a teleport door. Its colour shows which door it leads to.
class TeleportDoorSetup : public BRGameObject {
public:
    void SetLeftHandDoor(bool isLeftHand);
    void SetDoorColor(EDoorColor color);
    void SetExtraShootForce(RandomSpan force); // for the door's teleport
    void DoorSetup();

    void OnCreate() override;

private:
    bool m_LeftHandDoor = false;
    EDoorColor m_DoorColor = EDoorColor::Green;
    RandomSpan m_ExtraShootForce;
    bool m_ApplyReflect = true;
    Ref<Transform> m_Visual; // mirrored for a left-hand door
    Ref<Renderer> m_Door, m_DoorFrame, m_PortalPlane, m_DoorStar;

    Ref<GenericTeleport> m_Teleport;

    CLASS(TeleportDoorSetup, BRGameObject, m_LeftHandDoor, m_DoorColor, m_ExtraShootForce, m_ApplyReflect, m_Visual, m_Door, m_DoorFrame,
          m_PortalPlane, m_DoorStar)
};
