#pragma once
#include "engine/ui/Graphic.h"
#include "game/loc/Localizers.h"

// Shows how phones can join this television: a QR code with the address below it. While the page for phones is being built, it shows the
// progress instead, and without a network, it says so.
class PhoneInvitation : public BRGameObject {
public:
    void OnAfterFrame() override; // not OnFrame, because windows that open during a frame must not show an old address
    void OnDestroy() override;

private:
    void ShowNoNetwork();
    void Show(const std::string& address, std::optional<int> progress);

    Ref<RawImage> m_Code;
    Ref<SceneObject> m_AddressText;
    Ref<SceneObject> m_NoPageSign;    // above the address while there is no page: only the game's own phone windows can join
    Ref<SceneObject> m_BuildProgress; // replaces the code and the address while the page for phones is being built
    Ref<Image> m_ProgressImage;       // fills up with the progress
    Ref<FormattedText> m_Percent;
    Ref<SceneObject> m_NoNetwork;             // replaces everything while there is no network
    Ref<BriLocTextLocalizer> m_Reason;        // why there is no network
    std::vector<Ref<SceneObject>> m_Cameras;  // optional: images that show how to scan the code; hidden without a code
    Ref<BriLocTextLocalizer> m_Title, m_Text; // optional: texts beside the code

    double m_NextUpdate = 0;
    std::string m_Address; // the address in the QR code
    Ref<Texture> m_CodeTexture;

    CLASS(PhoneInvitation, BRGameObject, m_Code, m_AddressText, m_NoPageSign, m_BuildProgress, m_ProgressImage, m_Percent, m_NoNetwork,
          m_Reason, m_Cameras, m_Title, m_Text)
};
