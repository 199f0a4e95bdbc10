#include "CustomGameQueue.h"
#include "game/foundation/D.h"
#include <charconv>

std::string CustomGameQueue::Joined() const
{
    std::string all;
    for (const std::string& key : m_Keys)
        all += (all.empty() ? "" : ", ") + key;
    return all;
}

bool CustomGameQueue::Add(const std::string& gameKey)
{
    if (m_Keys.size() >= most)
        return false;
    D::CoreLog("Adding gameKey: " + gameKey + ", m_SelectedCustomGameKeys: " + Joined());
    m_Keys.push_back(gameKey);
    return true;
}

bool CustomGameQueue::Remove(const std::string& gameId)
{
    if (gameId.empty()) {
        D::CoreError("No game to remove.");
        return false;
    }
    const size_t level = gameId.find('_') + 1, end = level ? std::min(gameId.find('_', level), gameId.size()) : 0;
    const std::string key = gameId.substr(0, end);
    int number = 0;
    if (end < gameId.size())
        std::from_chars(gameId.data() + end + 1, gameId.data() + gameId.size(), number);
    D::CoreLog("Removing gameId: " + key + ", m_SelectedCustomGameKeys: " + Joined());
    for (auto at = m_Keys.begin(); at != m_Keys.end(); ++at)
        if (*at == key && number-- == 0) {
            m_Keys.erase(at);
            return true;
        }
    return false;
}
