#pragma once
#include "game/camera/CameraControllers.h"
#include "game/net/MyNetworkManager.h"
#include "game/ui/host/UIServerGeneric.h"
#include "WrapServerSceneContext.h"

// The living room's user interface on the television: the title while there are no players, how to join the television's own Wi-Fi, and a
// slide after the first session.
class WrapServerUI : public InLevel<UIServerGameSpecific, IWrapSceneContextInjector> {
public:
    enum class EServerUIState {
        SHOW_CONNECT = static_cast<int>(UIServerGeneric::EServerUIState::HIGHEST) + 1, // there are no players yet
        SHOW_MENU
    };

    void SetHotspotCanBeVisible(bool visible);
    void UpdateHotspotInfo();
    void UpdateTitleUI(bool canShowRemote); // sets title, camera view and menu for the players who are present
    void SetInvitationVisible(bool visible) { m_Invitation->SetActive(visible); }
    void SetAfterSessionSlideVisible(bool visible) { m_AfterSessionSlide->SetActive(visible); }

    void OnCreate() override;

private:
    void OnServerIPConfigChanged(const MyNetworkManager::ServerIPConfigChanged&) { UpdateHotspotInfo(); }
    void Show(const char* view, bool title);
    void OnEnterConnect(FSMState*) { Show("Connect", true); }
    void OnEnterMenu(FSMState*) { Show("Menu", false); }

    Ref<SceneObject> m_TitleUI, m_AfterSessionSlide;
    Ref<SceneObject> m_Invitation; // the address, for players who join later
    Ref<SceneObject> m_HotspotInfo;
    Ref<SceneObject> m_HelpIcon; // shows how to open help and options with gamepad and keyboard
    Ref<BriLocTextLocalizer> m_HospotNameText, m_HospotPasswordText, m_HospotIPText;

    bool m_HotspotCanBeVisible = false;

    CLASS(WrapServerUI, UIServerGameSpecific, m_TitleUI, m_AfterSessionSlide, m_Invitation, m_HotspotInfo, m_HelpIcon, m_HospotNameText,
          m_HospotPasswordText, m_HospotIPText)
};

// On the message that a photo is missing: names the player for whom everybody waits.
class MissingPhotoText : public BRGameObject {
public:
    void OnFrame() override;

    CLASS(MissingPhotoText, BRGameObject)
};

// Moves between views of the living room. The animator of its start module has one view for each trigger.
class WrapCameraController : public InLevel<MinigameCameraBase, IWrapSceneContextInjector> {
public:
    void MainCameraSwitchTo(const std::string& trigger); // "Connect", "Menu", "Celebrate", "ExitCelebrate"

    CLASS(WrapCameraController, MinigameCameraBase)
};
