#include "RididiEnvironment.h"
#include "engine/data/Resources.h"

BriBuildRuntimeEnvironment& BriBuildRuntimeEnvironment::Instance()
{
    static BriBuildRuntimeEnvironment instance = [] {
        BriBuildRuntimeEnvironment made;
        made.LoadFromResources("BriBuildRuntimeEnvironment");
        return made;
    }();
    return instance;
}

void BriBuildRuntimeEnvironment::LoadFromResources(std::string_view path)
{
    const Ref<TextFile> file = Resources::Load<TextFile>(path);
    std::optional<Json> values = file ? Json::Parse(file->text) : std::nullopt;
    if (values && std::holds_alternative<Json::Map>(values->value))
        m_RuntimeEnvironment = std::move(*values);
    else
        Log::Write(LogKind::Warning,
                   "BriBuild: '" + std::string(path) + "' is missing or contains no JSON object, so all build values have their defaults");
}

void BriBuildRuntimeEnvironment::WarnOfType(std::string_view key, const Json& found, const Json& expected)
{
    static constexpr const char* names[] = {"null", "bool", "whole number", "number", "text", "list", "map"};
    Log::Write(LogKind::Warning, Format("BriBuild: Variable with key {0} is of unexpected type: {1}. Expected type: {2}", key,
                                        names[found.value.index()], names[expected.value.index()]));
}

std::vector<std::string> BriBuildRuntimeEnvironment::GetTexts(std::string_view key) const
{
    std::vector<std::string> texts;
    for (const Json& element : GetValue(key, Json::List())) {
        const auto* text = std::get_if<std::string>(&element.value);
        texts.push_back(text ? *text : element.Text());
    }
    return texts;
}

static const BriBuildRuntimeEnvironment& Build() { return BriBuildRuntimeEnvironment::Instance(); }

bool RididiEnvironment::IsDevelopment() { return Build().GetValue("IS_DEVELOPMENT", false); }
bool RididiEnvironment::IsClient() { return Build().GetValue("IS_CLIENT", false); }
std::string RididiEnvironment::CompleteVersion() { return Build().GetValue("COMPLETE_VERSION", std::string()); }
int RididiEnvironment::BuildNumber() { return static_cast<int>(Build().GetValue("BUILD_VERSION", int64_t())); }
bool RididiEnvironment::ShouldDisableAllLogging() { return Build().GetValue("DISABLE_ALL_LOGGING", false) || !IsDevelopment(); }
bool RididiEnvironment::TrophiesEnabled() { return Build().GetValue("QZ5_USE_TROPHIES", false); }
bool RididiEnvironment::SharePlayEnabled() { return Build().GetValue("QZ5_SHARE_PLAY_ENABLED", false); }
std::string RididiEnvironment::SKU() { return Build().GetValue("SKU", std::string()); }
bool RididiEnvironment::FartsEnabled() { return Build().GetValue("FARTS_ENABLED", false); }
std::string RididiEnvironment::PrivacyService() { return Build().GetValue("PRIVACY_SERVICE", std::string()); }
std::string RididiEnvironment::WebPages() { return Build().GetValue("WEB_PAGES", std::string()); }
std::vector<std::string> RididiEnvironment::BroadcastSKUs() { return Build().GetTexts("QZ5_BROADCAST_IDS"); }
std::vector<std::string> RididiEnvironment::BuildFlags() { return Build().GetTexts("BUILD_CMD_FLAG_LIST"); }
std::vector<std::string> RididiEnvironment::GetIncludedLanguages() { return Build().GetTexts("LANGUAGES_AVAILABLE"); }
