#include "Controller.h"
#include "engine/data/Resources.h"
#include "engine/data/Track.h"

namespace engine {
int AnimatorController::FindParameter(const HashedName& name) const
{
    const auto found = m_Parameters.find(name.hash);
    return found == m_Parameters.end() ? -1 : found->second;
}

int AnimatorController::FindState(const Layer& layer, const HashedName& name) const
{
    for (size_t i = 0; i < layer.states.size(); ++i)
        if (layer.states[i].hash == name.hash || Animator::Hash(layer.states[i].name) == name.hash)
            return i;
    for (size_t i = 0; i < layer.states.size(); ++i)
        for (const std::string& also : layer.states[i].also)
            if (Animator::Hash(also) == name.hash)
                return i;
    return -1;
}

// A name that is used in a condition is not a trigger, even if a state has the same name.
int AnimatorController::FindOrAddParameter(std::string_view name, ParameterKind kind, float initial)
{
    const auto [found, isNew] = m_Parameters.emplace(Animator::Hash(name), parameters.size());
    if (isNew)
        parameters.push_back({std::string(name), kind, initial});
    Parameter& parameter = parameters[found->second];
    if (parameter.name != name)
        throw Error("'" + parameter.name + "' and '" + std::string(name) + "' have the same hash: rename one of them");
    if (kind != ParameterKind::Trigger && parameter.kind == ParameterKind::Trigger) {
        parameter.kind = kind;
        parameter.initial = initial;
    }
    return found->second;
}

// `Shown`, `!Shown`, `StarsWon=3`, `Speed>.5`
AnimatorController::Condition AnimatorController::ReadCondition(std::string_view word)
{
    if (word.starts_with('!'))
        return {FindOrAddParameter(word.substr(1), ParameterKind::Bool), Condition::Kind::IsNot};
    const size_t sign = word.find_first_of("=<>");
    if (sign == word.npos)
        return {FindOrAddParameter(word, ParameterKind::Bool), Condition::Kind::Is};
    const auto number = ParseNumber(word.substr(sign + 1));
    if (!number)
        throw Error("the condition '" + std::string(word) + "' must compare with a number");
    const bool isEqual = word[sign] == '=';
    return {FindOrAddParameter(word.substr(0, sign), isEqual ? ParameterKind::Integer : ParameterKind::Float),
            isEqual             ? Condition::Kind::Equals
            : word[sign] == '>' ? Condition::Kind::Above
                                : Condition::Kind::Below,
            *number};
}

AnimatorController::State& AnimatorController::ReadState(Layer& layer, std::string_view name, std::string_view line, float blend)
{
    const auto isKeyword = [](std::string_view word) {
        for (std::string_view keyword : {"of", "also", "when", "then", "if", "by", "speed", "blend", "tag"})
            if (word == keyword)
                return true;
        return false;
    };
    const auto words = SplitWords(line);
    size_t at = 0;
    const auto hasMore = [&] { return at < words.size() && !isKeyword(words[at]); };
    const auto next = [&](std::string_view after) {
        if (!hasMore())
            throw Error("a word is missing after '" + std::string(after) + "'");
        return words[at++];
    };
    const auto number = [&](std::string_view after) {
        const std::string_view word = next(after);
        const auto value = ParseNumber(word);
        if (!value)
            throw Error("'" + std::string(word) + "' is not a number, but '" + std::string(after) + "' needs one");
        return *value;
    };

    State state;
    state.name = name;
    state.hash = Animator::Hash(layer.name + "." + state.name);
    state.blend = blend;
    FindOrAddParameter(name, ParameterKind::Trigger);
    if (hasMore()) {
        const std::string_view clip = next("");
        const bool isMirrored = clip.starts_with('~');
        state.clip = Resources::Load<AnimationClip>(clip.substr(isMirrored));
        if (!state.clip)
            throw Error("there is no clip '" + std::string(clip.substr(isMirrored)) + "'");
        if (isMirrored)
            state.clip = state.clip->Mirrored();
    }
    while (at < words.size()) {
        const std::string_view keyword = words[at++];
        if (keyword == "of")
            state.child = next(keyword);
        else if (keyword == "also")
            do {
                state.also.emplace_back(next(keyword));
                FindOrAddParameter(state.also.back(), ParameterKind::Trigger);
            } while (hasMore());
        else if (keyword == "when")
            do
                state.when.push_back(ReadCondition(next(keyword)));
            while (hasMore());
        else if (keyword == "then") {
            state.leavesAtEnd = true;
            while (hasMore()) {
                state.then.push_back({std::string(next(keyword)), {}});
                if (at < words.size() && words[at] == "if")
                    state.then.back().conditions.push_back(ReadCondition(next(words[at++])));
            }
        } else if (keyword == "by") {
            state.timeParameter = FindOrAddParameter(next(keyword), ParameterKind::Float);
            state.timeFrom = number(keyword);
            state.timeTo = number(keyword);
        } else if (keyword == "speed") {
            const std::string_view value = next(keyword);
            if (const auto constant = ParseNumber(value))
                state.speed = *constant;
            else
                state.speedParameter = FindOrAddParameter(value, ParameterKind::Float, 1);
        } else if (keyword == "blend")
            state.blend = number(keyword);
        else if (keyword == "tag")
            state.tag = next(keyword);
        else
            throw Error("the word '" + std::string(keyword) + "' is not expected here");
    }

    // A state that replaces an older one keeps the older one's alternative names, because code uses them in every game.
    for (State& older : layer.states)
        if (older.name == name) {
            for (std::string& also : older.also)
                if (!Contains(state.also, also))
                    state.also.push_back(std::move(also));
            older = std::move(state);
            return older;
        }
    return layer.states.emplace_back(std::move(state));
}

void AnimatorController::CopyFrom(const AnimatorController& base)
{
    layers = base.layers;
    parameters = base.parameters;
    m_Parameters = base.m_Parameters;
}

void AnimatorController::Finish()
{
    m_StatesByTrigger.clear();
    for (const Layer& layer : layers) {
        auto& triggered = m_StatesByTrigger.emplace_back(parameters.size(), -1);
        for (size_t i = 0; i < parameters.size(); ++i)
            if (parameters[i].kind == ParameterKind::Trigger)
                triggered[i] = FindState(layer, parameters[i].name);
        for (const State& state : layer.states)
            for (const Next& next : state.then)
                if (FindState(layer, next.state) < 0)
                    throw Error("'" + state.name + "' leads to '" + next.state + "', but the layer '" + layer.name + "' has no such state");
    }
}
}
