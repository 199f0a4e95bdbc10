#pragma once
#include "engine/core/Curves.h"
#include "engine/ui/Events.h"
#include "engine/ui/Label.h"
#include "game/foundation/BRMonoBehaviour.h"

// A number, a switch or a choice of some object, as the menu shows and changes it.
class DebugMenuTweakable {
public:
    std::string name;

    DebugMenuTweakable(std::string_view name, FieldRef member, Vector2 range) : name(name), m_Member(member), m_Range(range) {}
    static bool IsSupported(const Type& type);

    std::string PrintableValue() const;
    void UpdateValue(float increment); // numbers by as much, whole ones by 1 at least; switches turn, choices go one on or back

private:
    FieldRef m_Member;
    Vector2 m_Range; // of a number: lowest and highest
};

// Changes one object while the game runs. F12 or a press on the pad's left stick opens it; up and down choose what, left and right change
// it, the faster the longer they are held. It comes from `debug/Tweak menu`, and shows whatever it is given:
//     DebugMenu::Instance()->TweakObject(drum, {{"m_RestTime", {0, 3}}});
class DebugMenu : public Component {
public:
    using Ranges = std::map<std::string, Vector2, std::less<>>; // lowest and highest, for members that have such

    static Ref<DebugMenu> Instance() { return s_instance; }
    void TweakObject(Ref<Object> inputObject, const Ranges& ranges = {});

    void OnCreate() override;
    void OnFrame() override;

private:
    void ResetView();
    void ShowMember();
    void FollowAxes(const InputModule& input);
    void SelectMember(int step);
    void ChangeMember(float amount);

    Ref<SceneObject> canvas;
    Ref<Label> objectNameText, fieldNameText, fieldValueText;
    ValueCurve changeAmountCurve{{{0, .1f}, {5, .1f}, {30, 1}, {100, 20}}}; // over how often it was repeated

    static inline Ref<DebugMenu> s_instance;
    Ref<Object> tweakedObject;
    std::vector<DebugMenuTweakable> tweakables;
    size_t selectedFieldIndex = 0;
    double nextActionTime = 0, repeatActionTime = 0; // game time
    int actionRepeats = 0;

    CLASS(DebugMenu, Component, canvas, objectNameText, fieldNameText, fieldValueText, changeAmountCurve)
};
