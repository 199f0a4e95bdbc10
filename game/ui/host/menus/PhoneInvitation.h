#pragma once
#include "engine/ui/Graphic.h"
#include "game/loc/Localizers.h"

// Shows how phones can join this television: a QR code with the address below it. While the page for phones is being built, it shows the
// progress instead, and without a network, it says so.
class PhoneInvitation : public BRGameObject {
public:
    void OnAfterFrame() override; // others may activate it during the frame; it must not appear outdated

private:
    void ShowLost();
    void Show(const std::string& address, std::optional<int> progress);

    Ref<RawImage> m_Code;
    Ref<SceneObject> m_Number; // the address
    Ref<SceneObject> m_Own;    // above the address while there is no page: only the game's own phone windows can join
    Ref<SceneObject> m_Soon;   // replaces both while the page is being built
    Ref<Image> m_Phone;        // fills up with the progress
    Ref<FormattedText> m_Percent;
    Ref<SceneObject> m_Lost;                  // replaces everything while there is no network
    Ref<BriLocTextLocalizer> m_Reason;        // why there is none
    std::vector<Ref<SceneObject>> m_Cameras;  // optional: point at the code, and are hidden without it
    Ref<BriLocTextLocalizer> m_Title, m_Text; // optional: texts beside the code

    double m_NextLook = 0;
    std::string m_Address; // the address in the QR code

    CLASS(PhoneInvitation, BRGameObject, m_Code, m_Number, m_Own, m_Soon, m_Phone, m_Percent, m_Lost, m_Reason, m_Cameras, m_Title, m_Text)
};
