#include "Subtitles.h"
#include "game/foundation/D.h"
#include "GlobalAudioManager.h"
#include <charconv>

REGISTER(SubtitlePlayer)

static std::string_view Trimmed(std::string_view text)
{
    const size_t start = text.find_first_not_of(" \t\v\f\r\n");
    return start == text.npos ? std::string_view() : text.substr(start, text.find_last_not_of(" \t\v\f\r\n") - start + 1);
}

// Lines end with "\n", "\r\n" or "\r".
static std::optional<std::string_view> TakeLine(std::string_view& text)
{
    if (text.empty())
        return {};
    const size_t end = std::min(text.find_first_of("\r\n"), text.size());
    const std::string_view line = text.substr(0, end);
    text.remove_prefix(end + (text.substr(end).starts_with("\r\n") ? 2 : end < text.size() ? 1 : 0));
    return line;
}

// Reads [days.]hours:minutes[:seconds[.fraction]]. Returns seconds, or −0.001 if the text is unreadable.
static float ReadTime(std::string_view text)
{
    constexpr float unreadable = -.001f;
    std::string plain(Trimmed(text));
    std::replace(plain.begin(), plain.end(), ',', '.');
    int64_t days = 0;
    if (const size_t point = plain.find('.'); point < plain.find(':')) {
        days = std::atoll(plain.c_str());
        plain.erase(0, point + 1);
    }
    std::vector<int64_t> parts;
    const char *at = plain.data(), *end = at + plain.size();
    for (int64_t part = 0; parts.size() < 3; ++at) {
        const auto [next, error] = std::from_chars(at, end, part);
        if (error != std::errc() || part < 0)
            return unreadable;
        parts.push_back(part);
        at = next;
        if (at == end || *at != ':')
            break;
    }
    int64_t milliseconds = 0;
    if (at != end) { // a fraction; digits beyond milliseconds are cut off
        if (*at != '.' || parts.size() != 3 || end - at < 2 || end - at > 8)
            return unreadable;
        for (int digit = 1; digit <= 3; ++digit)
            milliseconds = milliseconds * 10 + (at + digit < end ? at[digit] - '0' : 0);
        if (std::any_of(at + 1, end, [](unsigned char c) { return !std::isdigit(c); }))
            return unreadable;
    }
    if (parts.size() < 2 || parts[0] > 23 || parts[1] > 59 || (parts.size() == 3 && parts[2] > 59))
        return unreadable;
    const int64_t seconds = ((days * 24 + parts[0]) * 60 + parts[1]) * 60 + (parts.size() == 3 ? parts[2] : 0);
    return static_cast<float>((seconds * 1000 + milliseconds) / 1000.);
}

static void ReadTimes(std::string_view line, SubtitleItem& item)
{
    item.StartTime = item.EndTime = -.001f;
    std::vector<std::string_view> parts;
    for (;;) {
        size_t at = line.npos, length = 0;
        for (const std::string_view separator : {"-->", "- >", "->"})
            if (const size_t found = line.find(separator); found < at)
                at = found, length = separator.size();
        parts.push_back(line.substr(0, at));
        if (at == line.npos)
            break;
        line.remove_prefix(at + length);
    }
    if (parts.size() == 2) {
        item.StartTime = ReadTime(parts[0]);
        item.EndTime = ReadTime(parts[1]);
    }
}

std::vector<SubtitleItem> SrtParser::ParseItems(std::string_view data)
{
    if (data.starts_with("\xef\xbb\xbf")) // skip the byte order mark
        data.remove_prefix(3);
    std::vector<SubtitleItem> items;
    while (const auto first = TakeLine(data)) {
        const std::string_view number = Trimmed(*first);
        if (number.empty())
            continue;
        SubtitleItem item;
        if (std::from_chars(number.data(), number.data() + number.size(), item.Index).ptr != number.data() + number.size())
            throw Error("a subtitle begins with '" + std::string(number) + "' instead of its number");
        ReadTimes(TakeLine(data).value_or(""), item);
        for (auto line = TakeLine(data); line && !Trimmed(*line).empty(); line = TakeLine(data))
            item.Text += (item.Text.empty() ? "" : "\n") + std::string(Trimmed(*line));
        if (!item.Text.empty())
            items.push_back(std::move(item));
    }
    return items;
}

void SubtitlePlayer::StartSubtitles(std::vector<SubtitleItem> items)
{
    ClearSubtitles();
    m_Items = std::move(items);
    m_StartAudioTime = GlobalAudioManager::Instance()->PausableAudioTime();
}

void SubtitlePlayer::ClearSubtitles()
{
    D::LocLog("ClearSubtitles - time: " + ToText(static_cast<float>(Time::game)));
    m_Items.clear();
    m_VisibleSubtitles.clear();
    m_Index = 0;
}

void SubtitlePlayer::OnFrame()
{
    if (m_Items.empty())
        return;
    const float time = GlobalAudioManager::Instance()->PausableAudioTime() - m_StartAudioTime;
    for (size_t i = m_VisibleSubtitles.size(); i-- > 0;) {
        const int shown = m_VisibleSubtitles[i];
        if (m_Items[shown].EndTime >= time)
            continue;
        D::LocLog(Format("Hiding sub at time {0}, m_Index: {1}, index: {2}", time, m_Index, shown));
        m_VisibleSubtitles.erase(m_VisibleSubtitles.begin() + i);
        OnSubtitleEnded(shown, m_Items[shown].Text);
        if (m_Items.empty()) // a listener has cleared them
            return;
    }
    if (m_Index < m_Items.size() && m_Items[m_Index].StartTime < time) { // one per frame, in the file's order
        const int next = static_cast<int>(m_Index++);
        m_VisibleSubtitles.push_back(next);
        OnSubtitleStarted(next, m_Items[next].Text);
    }
}
