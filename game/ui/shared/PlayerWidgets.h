#pragma once
#include "PlayerColored.h"

// Blends its graphic between two colours. Animation clips change m_ColorValue.
class ColoredAnimationHandler : public BRGameObject {
public:
    Color m_TintColor, m_CurrentColor{1, 0, 1, 1}; // colours at m_ColorValue 1 and at 0
    float m_ColorValue = 0;

    void OnCreate() override;
    void OnFrame() override;

private:
    Ref<Graphic> m_Graphic;
    float m_LastColorValue = 0;

    CLASS(ColoredAnimationHandler, BRGameObject, m_TintColor, m_CurrentColor, m_ColorValue)
};

// An image in the colour of the phone's own player.
class LocalPlayerImageAvatarColor : public BRGameObject {
public:
    void SetColor(Color color);

    void OnCreate() override;
    void OnFirstFrame() override;

    CLASS(LocalPlayerImageAvatarColor, BRGameObject)
};

// A player's photo on a phone.
class UIPlayerAvatarWidget_Client : public BRGameObject {
public:
    void UpdatePlayer(Ref<PlayerData> player);
    void UpdatePhoto(Ref<Texture> photo);

    void OnEnable() override;
    void OnDisable() override;

private:
    void OnPlayerDataUpdated(const ::OnPlayerDataUpdated& event);

    Ref<RawImage> m_Picture;
    std::vector<Ref<Image>> m_ImagesToTint;

    Ref<PlayerData> m_Player;
    Ref<Texture> m_DummyPicture; // until there is a photo

    CLASS(UIPlayerAvatarWidget_Client, BRGameObject, m_Picture, m_ImagesToTint)
};
