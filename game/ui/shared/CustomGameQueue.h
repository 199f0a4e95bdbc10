#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// The games that players have chosen themselves, in order. A key is a theme and a level, such as "JUNGLE_Pong", and may occur repeatedly.
class CustomGameQueue {
public:
    static constexpr size_t most = 10;

    const std::vector<std::string>& Keys() const { return m_Keys; }
    bool Add(const std::string& gameKey);   // false if the queue is full
    bool Remove(const std::string& gameId); // "JUNGLE_Pong" removes the first one, "JUNGLE_Pong_2" the third; false if not found
    void Clear() { m_Keys.clear(); }

private:
    std::string Joined() const;

    std::vector<std::string> m_Keys;
};
