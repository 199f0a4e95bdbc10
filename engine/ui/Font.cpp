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
    for (Entry& entry : faces)
        entry.face = Face::Find(entry.file);
}

Ref<Font> Fonts::Default() { return Resources::Load<Font>("Party Text"); }

const Font::Entry& Font::EntryFor(char32_t character) const
{
    for (const Entry& entry : faces)
        if (entry.face && entry.face->GlyphIndex(character))
            return entry;
    return faces.front();
}
}
