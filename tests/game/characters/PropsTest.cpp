#include "engine/data/Resources.h"
#include "game/characters/AvatarCustomizeProps.h"
#include "game/characters/AvatarInfo.h"
#include "game/characters/PlayerAvatarFactory.h"
#include "game/session/TarvoxenSettings.h"
#include "tests/game/Fixture.h"

struct AvatarProps : GameTest {
    Ref<AvatarCustomizeProps> props = Resources::Load<AvatarCustomizeProps>("Avatars/Props");
};

TEST_F(AvatarProps, PropsAreFoundBySlotAndId)
{
    using enum EAvatarPropId;
    EXPECT_EQ(props->GetWornPropForSlot(EAvatarPropType::FEET, {19, 6, 22})->Id, FEET_OBJECT_DINOSHOES);
    EXPECT_EQ(props->GetWornPropForSlot(EAvatarPropType::BODY, {19, 22}), nullptr);
    const std::vector<EAvatarPropId> all = props->GetAllAvailableProps();
    EXPECT_EQ(std::count(all.begin(), all.end(), HEAD_OBJECT_TV), 0) << "the television is reserved for AI players";
    EXPECT_EQ(props->GetPropsByType(EAvatarPropType::HEAD).at(0).Id, NONE_HEAD);
    for (const EnumMember& member : EnumMembers<EAvatarPropId>())
        if (member.value != 0)
            EXPECT_TRUE(props->GetProp(static_cast<EAvatarPropId>(member.value))) << member.name;
}

TEST_F(AvatarProps, PropHidesAndRestoresBones)
{
    const Ref<AvatarCustomizeProps> own = New<AvatarCustomizeProps>();
    AvatarProp helmet;
    helmet.Id = EAvatarPropId::HEAD_OBJECT_ASTRONAUTHELMET;
    helmet.BonesToHide = {"b_tail", "b_head"};
    FindField(*own, "m_Props").As<std::vector<AvatarProp>>().push_back(helmet);
    const auto root = New<SceneObject>("Ape"), spine = New<SceneObject>("b_spine_00", root->transform());
    const auto head = New<SceneObject>("b_head", spine->transform());
    head->transform().SetLocalScale(Vector3(3));
    own->ChangeVisibilityOfBones(helmet.Id, root->transform(), false);
    EXPECT_NEAR(head->transform().LocalScale().x, .01f, 1e-6);
    EXPECT_TRUE(Logged("Can't find bone 'b_tail'"));
    own->ChangeVisibilityOfBones(helmet.Id, root->transform(), true);
    EXPECT_EQ(AvatarSkeletonInfo::GetBoneInCharacter(*root, AvatarSkeletonInfo::SkeletonBones::HEAD)->transform().LocalScale(), Vector3(1));
}

TEST_F(AvatarProps, ColorBlindModeUsesOtherColors)
{
    const Ref<AvatarInfo> green = Resources::Load<AvatarInfo>("Avatars/Green");
    const Color normal = green->AvatarColor();
    TarvoxenSettings::FlowConfig()->ColorBlindMode = true;
    EXPECT_NE(green->AvatarColor().ToHex(), normal.ToHex());
    EXPECT_EQ(green->GetAvatarMaterial(AvatarInfo::AvatarMaterialType::FUR)->name, "Fur green plain");
    TarvoxenSettings::FlowConfig()->ColorBlindMode = false;
    EXPECT_EQ(green->AvatarColor().ToHex(), normal.ToHex());
}

TEST_F(AvatarProps, MissingPropsAreLogged)
{
    const auto apes = Instantiate(Resources::Load<SceneObject>("persistent/Apes"))->Get<PlayerAvatarFactory>();
    EXPECT_FALSE(apes->InstantiateProp(EAvatarPropId::NONE));
    EXPECT_TRUE(Logged("No prop prefab for: NONE"));
    EXPECT_EQ(apes->InstantiateProp(EAvatarPropId::FEET_OBJECT_SOCKS)->PropType, EAvatarPropType::FEET);
    FindField(*apes, "m_AvatarCustomizeProps").As<Ref<AvatarCustomizeProps>>() = New<AvatarCustomizeProps>();
    EXPECT_TRUE(apes->InstantiateProp(EAvatarPropId::FEET_OBJECT_SOCKS)) << "a prop that is not in the list must still be created";
    EXPECT_TRUE(Logged("No prop set forFEET_OBJECT_SOCKS"));

    Instantiate(Resources::Load<SceneObject>("persistent/Apes"));
    Run();
    EXPECT_EQ(FindAll<PlayerAvatarFactory>(), std::vector{apes});
}
