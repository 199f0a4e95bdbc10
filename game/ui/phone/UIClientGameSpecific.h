#pragma once
#include "engine/ui/Graphic.h"
#include "game/foundation/BRFiniteStateMachine.h"
#include "game/net/GubboClientState.h"
#include "game/session/PlayerData.h"

class UIClientGeneric;

// A layer on the phone's screen for a single minigame. It changes its state together with UIClientGeneric. Games with screens of their own
// derive a class from it and register these screens as states.
class UIClientGameSpecific : public BRFiniteStateMachine {
public:
    Ref<UIClientGeneric> GenericUI;

    virtual void SetClientState(Shared<GubboClientState> clientState) { m_ClientState = clientState; }
    // The other players who are still in the game, to choose one from.
    virtual std::vector<std::string> GetGuidsForPlayerChoice() const;
    virtual Ref<SceneObject> GetPlayerChoiceDescriptionObject() const { return {}; }
    std::vector<Ref<PlayerData>> GetPlayersForPlayerChoice() const;

    void OnCreate() override;

protected:
    Shared<GubboClientState> m_ClientState;

    CLASS(UIClientGameSpecific, BRFiniteStateMachine)
};

// Settings of the phones' screens.
class UIClientSettings : public Asset {
public:
    Ref<SceneObject> SpecificUIPrefab; // has a UIClientGameSpecific; may be null
    Ref<Texture> ButtonTexture2D;      // replaces the action button's own icon; may be null
    std::string WinGameText, LostGameText;
    std::vector<int32_t> ItemStarRequirementProgression; // stars needed for each present; repeats after the last one

    CLASS(UIClientSettings, Asset, SpecificUIPrefab, ButtonTexture2D, WinGameText, LostGameText, ItemStarRequirementProgression)
};

// Shows the item that the player carries.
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
