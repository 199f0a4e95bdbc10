#pragma once
#include "engine/ui/Graphic.h"
#include "game/foundation/BRFiniteStateMachine.h"
#include "game/net/GubboClientState.h"
#include "game/session/PlayerData.h"

class UIClientGeneric;

// A layer of one game's own on the phone's screen. It follows every change of screen; games with screens of their own derive from it and
// register them.
class UIClientGameSpecific : public BRFiniteStateMachine {
public:
    Ref<UIClientGeneric> GenericUI;

    virtual void SetClientState(Shared<GubboClientState> clientState) { m_ClientState = clientState; }
    // To choose one of the other players that are still in play.
    virtual std::vector<std::string> GetGuidsForPlayerChoice() const;
    virtual Ref<SceneObject> GetPlayerChoiceDescriptionObject() const { return {}; }
    std::vector<Ref<PlayerData>> GetPlayersForPlayerChoice() const;

    void OnCreate() override;

protected:
    Shared<GubboClientState> m_ClientState;

    CLASS(UIClientGameSpecific, BRFiniteStateMachine)
};

// How the phones' screens are set up.
class UIClientSettings : public Asset {
public:
    Ref<SceneObject> SpecificUIPrefab; // a UIClientGameSpecific, or none
    Ref<Texture> ButtonTexture2D;      // on the action button, in place of its own picture
    std::string WinGameText, LostGameText;
    std::vector<int32_t> ItemStarRequirementProgression; // stars for each next present, over and over

    CLASS(UIClientSettings, Asset, SpecificUIPrefab, ButtonTexture2D, WinGameText, LostGameText, ItemStarRequirementProgression)
};

// Shows what the player carries.
class UIClientSpriteReplacer : public Component {
public:
    void ChangeToNormal() { Toggle(false); }
    void ChangeToBeehive() { ChangeTo(BeehiveSprite); }
    void ChangeToBucket() { ChangeTo(BucketSprite); }
    void ChangeToPineapple() { ChangeTo(PineappleSprite); }
    void Toggle(bool show);

private:
    void ChangeTo(Ref<Sprite> picture);

    Ref<Image> Icon;
    Ref<Sprite> NormalSprite, BeehiveSprite, BucketSprite, PineappleSprite;

    CLASS(UIClientSpriteReplacer, Component, Icon, NormalSprite, BeehiveSprite, BucketSprite, PineappleSprite)
};
