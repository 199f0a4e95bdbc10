#pragma once
#include "engine/render/Material.h"
#include "game/foundation/BRMonoBehaviour.h"

// The colours of one ape. Its file's name is the player's name: Blue, Purple, Orange or Green.
class AvatarInfo : public Asset {
public:
    enum class AvatarMaterialType { NORMAL, FUR, HAIR, LIMBS };

    // These return other colours while the colour-blind mode is on.
    Color AvatarColor() const { return Choose(m_avatarColor, m_colorBlindAvatarColor); }
    Color UIColor() const { return Choose(m_uiColor, m_colorBlindUIColor); }
    Color UISecondaryColor() const { return Choose(m_UISecondaryColor, m_colorBlindUISecondaryColor); }
    Color PaintColor() const { return Choose(m_PaintColor, m_colorBlindPaintColor); }
    Ref<Material> GetAvatarMaterial(AvatarMaterialType type) const;
    std::string LocalizedPlayerName() const;

    int32_t AvatarID = -1;     // its index in AvatarDistributor
    Ref<Texture> DefaultPhoto; // of AI players

private:
    static const Color& Choose(const Color& normal, const Color& colorBlind);

    std::vector<Ref<Material>> m_avatarMaterial, m_avatarColorBlindMaterial;
    Color m_avatarColor, m_uiColor, m_UISecondaryColor, m_PaintColor;
    Color m_colorBlindAvatarColor, m_colorBlindUIColor, m_colorBlindUISecondaryColor, m_colorBlindPaintColor;

    CLASS(AvatarInfo, Asset, m_avatarMaterial, m_avatarColorBlindMaterial, m_avatarColor, m_uiColor, m_UISecondaryColor, m_PaintColor,
          m_colorBlindAvatarColor, m_colorBlindUIColor, m_colorBlindUISecondaryColor, m_colorBlindPaintColor, DefaultPhoto)
};

// All colours that players can have. A player's avatar identifier is an index into this list.
class AvatarDistributor : public BRGameObject {
public:
    static Ref<AvatarDistributor> Instance() { return m_instance; }

    const std::vector<Ref<AvatarInfo>>& Avatars() const { return m_avatars; }
    Ref<AvatarInfo> GetAvatarFromId(int avatarId) const; // null, with a warning, if there is no such index

    void OnCreate() override;

private:
    static inline Ref<AvatarDistributor> m_instance;

    std::vector<Ref<AvatarInfo>> m_avatars;

    CLASS(AvatarDistributor, BRGameObject, m_avatars)
};
