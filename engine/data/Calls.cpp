#include "Calls.h"
#include "ReadContext.h"
#include "Track.h"

namespace engine {
void CallList::operator()() const
{
    if (!m_FromFile.empty()) {
        NestedCall nested;
        const std::vector<FileCall> calls = m_FromFile; // copied, because a handler may destroy the owner of this list
        const Delegate<> others = *this;
        for (const FileCall& call : calls)
            if (call.on)
                Call(*call.on, call.method, call.argument);
        others();
        return;
    }
    Delegate<>::operator()();
}

bool Read(const Yaml& from, Argument& value)
{
    const std::string_view text = from.Text();
    if (text == "yes" || text == "no")
        value = text == "yes";
    else if (const auto number = ParseNumber(text); !number)
        value = std::string(text);
    else if (text.find_first_of(".e") == text.npos)
        value = static_cast<int>(*number);
    else
        value = *number;
    return true;
}

namespace {
bool IsNothing(const Argument& argument)
{
    const auto text = std::get_if<std::string>(&argument);
    return argument.index() == 0 || (text && text->empty());
}

// Converts the argument to the method's parameter type. Empty if the method does not accept such a value.
std::optional<Argument> Fit(const Method& method, const Argument& argument)
{
    const auto text = std::get_if<std::string>(&argument);
    const auto flag = std::get_if<bool>(&argument);
    std::optional<float> number;
    if (auto whole = std::get_if<int>(&argument))
        number = static_cast<float>(*whole);
    else if (auto real = std::get_if<float>(&argument))
        number = *real;
    else if (text)
        number = ParseNumber(*text);

    if (IsNothing(argument) && method.takesNothing)
        return Argument();
    if (method.takesBool && (flag || (text && (*text == "yes" || *text == "no"))))
        return flag ? *flag : *text == "yes";
    if (method.takesInt && number && *number == std::floor(*number))
        return static_cast<int>(*number);
    if (method.takesFloat && number)
        return *number;
    if (method.takesString && text)
        return *text;
    return {};
}

struct FittingCall {
    Ref<Component> on;
    const Method* method;
    Argument argument;
};

// Finds the method on all components that have it and accept the argument: two components may use one name for different things.
// Empty if no component has the method. Throws if some have it, but none accepts the argument.
std::vector<FittingCall> FindMethods(const SceneObject& object, std::string_view name, const Argument& argument)
{
    std::vector<FittingCall> found;
    bool isKnown = false;
    for (Component* component : object.Components())
        if (const Class* type = Class::Find(typeid(*component)))
            if (const Method* method = type->FindMethod(name)) {
                isKnown = true;
                if (const auto fitting = Fit(*method, argument))
                    found.push_back({component, method, *fitting});
            }
    if (!isKnown || !found.empty())
        return found;
    if (IsNothing(argument))
        throw Error(std::string(name) + " needs an argument");
    const auto text = std::get_if<std::string>(&argument);
    throw Error(std::string(name) + " does not accept this argument" + (text ? ": " + *text : ""));
}

// Parses `/Exit window.SetVisibility yes`. Names may contain spaces and dots, so it tries to split at each dot.
void LookUp(const ReadContext& reading, std::string_view text, SceneObject* own, CallList::FileCall& call)
{
    SceneObject* object = nullptr;
    std::string_view missing;
    for (size_t point = text.find('.', text.starts_with("./") ? 1 : 0); point != text.npos; point = text.find('.', point + 1)) {
        SceneObject* found = point == 0 ? own : reading.Find(text.substr(0, point), own);
        if (!found)
            continue;
        object = found;
        const std::string_view rest = text.substr(point + 1);
        const size_t space = rest.find(' ');
        missing = rest.substr(0, space);
        const std::string argument(space == rest.npos ? "" : rest.substr(rest.find_first_not_of(' ', space)));
        if (missing == "SetActive") {
            call = {object, "SetActive", argument != "no"};
            return;
        }
        if (!FindMethods(*found, missing, argument).empty()) {
            call = {object, std::string(missing), argument};
            return;
        }
    }
    if (!object)
        reading.Require(text.substr(0, text.rfind('.')), own); // throws, and suggests similar names
    std::vector<std::string_view> names;
    for (const Component* component : object->Components())
        for (const Class* type = Class::Find(typeid(*component)); type; type = type->base)
            for (const Method& method : type->methods)
                names.push_back(method.name);
    throw Error("'" + object->name + "' has no method '" + std::string(missing) + "'" + DidYouMean(missing, names));
}
}

bool Call(SceneObject& on, std::string_view name, const Argument& argument)
{
    if (name == "SetActive" && std::holds_alternative<bool>(argument)) {
        on.SetActive(std::get<bool>(argument));
        return true;
    }
    const std::vector<FittingCall> found = FindMethods(on, name, argument);
    for (const FittingCall& call : found)
        if (call.on)
            call.method->call(*call.on, call.argument);
    return !found.empty();
}

bool Read(const Yaml& from, CallList& value)
{
    std::vector<Yaml> calls;
    for (auto [key, call] : from)
        calls.push_back(call);
    if (!from.Text().empty())
        calls.push_back(from);
    ReadContext::ForgetReferences(typeOf<CallList>, &value);
    value.m_FromFile.assign(calls.size(), {});
    for (size_t i = 0; i < calls.size(); ++i) {
        CallList::FileCall& call = value.m_FromFile[i];
        ReadContext::CallAtEnd(
            calls[i],
            [&call, text = calls[i].Text(), reading = ReadContext::Current(), own = ReadContext::Current()->object] {
                LookUp(*reading, text, own, call);
            },
            &call.on);
    }
    return true;
}
}
