#pragma once
#include "engine/ui/Graphic.h"
#include "game/loc/Localizers.h"

// Shows phones the way to this television: a picture for their cameras, with the address below it. Until the page for them is made, how far
// that is; without a network, that there is none.
class PhoneInvitation : public BRGameObject {
public:
    void OnAfterFrame() override; // whoever brings it in does so during the frame

private:
    void ShowLost();
    void Show(const std::string& address, std::optional<int> progress);

    Ref<RawImage> m_Code;
    Ref<SceneObject> m_Number; // the address
    Ref<SceneObject> m_Own;    // above it while there is no page: only phones of the game's own can join
    Ref<SceneObject> m_Soon;   // in place of both, with …
    Ref<Image> m_Phone;        // … one that fills up
    Ref<FormattedText> m_Percent;
    Ref<SceneObject> m_Lost;                  // in place of everything while no phone could come …
    Ref<BriLocTextLocalizer> m_Reason;        // … says why
    std::vector<Ref<SceneObject>> m_Cameras;  // what points at the code, if anything
    Ref<BriLocTextLocalizer> m_Title, m_Text; // what is said beside it, if anything

    double m_NextLook = 0;
    std::string m_Address; // what the code says

    CLASS(PhoneInvitation, BRGameObject, m_Code, m_Number, m_Own, m_Soon, m_Phone, m_Percent, m_Lost, m_Reason, m_Cameras, m_Title, m_Text)
};
