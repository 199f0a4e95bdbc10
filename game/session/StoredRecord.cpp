#include "StoredRecord.h"
#include "engine/platform/Preferences.h"
#include "game/foundation/D.h"

bool LoadRecord(const std::string& name, const Type& type, void* record)
{
    if (!Preferences::Has(name))
        return false;
    const std::string text = Preferences::Get(name);
    if (!FromJson(text, type, record)) {
        D::CoreWarning("The stored " + name + " is unreadable, so the defaults are used. Its text is kept as " + name + ".damaged");
        Preferences::Set(name + ".damaged", text);
    }
    return true;
}

void SaveRecord(const std::string& name, const Type& type, const void* record)
{
    const std::string text = ToJson(type, record);
    Preferences::Set(name, text);
    if (!Preferences::Save())
        D::CoreError("Cannot save " + name);
    D::CoreLog("Saving:" + text);
}
