#include "Font.h"
#include "engine/data/AssetFolder.h"
#include "engine/data/Resources.h"

namespace engine {
REGISTER(Font)
REGISTER(TextLook)

static const AssetFolder<Font> fonts("fonts");
static const AssetFolder<TextLook> textLooks("fonts", ".look"); // beside the fonts, as both are added and removed together

void Font::OnLoad()
{
    for (Link& link : faces)
        link.face = Face::Find(link.file);
}

Ref<Font> Fonts::Usual() { return Resources::Load<Font>("Party Text"); }

const Font::Link& Font::LinkFor(char32_t character) const
{
    for (const Link& link : faces)
        if (link.face && link.face->NumberOf(character))
            return link;
    return faces.front();
}
}
