#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// The games that players have picked themselves, in order. A key is a theme and a level, "JUNGLE_Pong"; the same may be in it again.
class CustomGameQueue {
public:
    static constexpr size_t most = 10;

    const std::vector<std::string>& Keys() const { return m_Keys; }
    bool Add(const std::string& gameKey);   // false: it is full
    bool Remove(const std::string& gameId); // the first of that key, or with "_2" behind it the third; false: nothing like it there
    void Clear() { m_Keys.clear(); }

private:
    std::string Joined() const;

    std::vector<std::string> m_Keys;
};
