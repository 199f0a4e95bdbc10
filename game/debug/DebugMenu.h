#pragma once
#include "engine/core/Curves.h"
#include "engine/ui/Events.h"
#include "engine/ui/Label.h"
#include "game/foundation/BRMonoBehaviour.h"

// One number, bool or enum field of an object, as the menu shows and changes it.
class DebugMenuTweakable {
public:
    std::string name;

    DebugMenuTweakable(std::string_view name, FieldRef member, Vector2 range) : name(name), m_Member(member), m_Range(range) {}
    static bool IsSupported(const Type& type);

    std::string PrintableValue() const;
    // Adds `increment` to a number (to an integer at least 1), toggles a bool, or selects an enum's next or previous value.
    void UpdateValue(float increment);

private:
    FieldRef m_Member;
    Vector2 m_Range; // lowest and highest value of a number
};

// Edits the fields of one object while the game runs. F12 or a press on the gamepad's left stick opens it. Up and down choose a field, left
// and right change it, faster the longer they are held. The menu comes from `debug/Tweak menu` and shows the object that it is given:
//     DebugMenu::Instance()->TweakObject(drum, {{"m_RestTime", {0, 3}}});
class DebugMenu : public Component {
public:
    using Ranges = std::map<std::string, Vector2, std::less<>>; // lowest and highest value, for members with limits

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
    ValueCurve changeAmountCurve{{{0, .1f}, {5, .1f}, {30, 1}, {100, 20}}}; // step size over the number of repeats

    static inline Ref<DebugMenu> s_instance;
    Ref<Object> tweakedObject;
    std::vector<DebugMenuTweakable> tweakables;
    size_t selectedFieldIndex = 0;
    double nextActionTime = 0, repeatActionTime = 0; // game time
    int actionRepeats = 0;

    CLASS(DebugMenu, Component, canvas, objectNameText, fieldNameText, fieldValueText, changeAmountCurve)
};
