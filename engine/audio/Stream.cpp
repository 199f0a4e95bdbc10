#include "Stream.h"

namespace engine {
constexpr int64_t PieceFrames = 16384;

Stream::Stream(const Samples& beginning, double position)
    : m_File(beginning.file),
      m_Beginning(beginning.Frames()),
      m_Frames(beginning.framesInFile),
      m_Channels(beginning.channels),
      m_Count((m_Frames - m_Beginning + PieceFrames - 1) / PieceFrames),
      m_Position(std::fmod(position, m_Frames)) // wraps around, as the voice does in a loop
{
    if (position == 0)
        return;
    Lock nobodyElse;
    for (int i = 0; i < 2; ++i) // two pieces, because the first one may end right after `position`
        DecodeNext(nobodyElse);
}

int64_t Stream::Start(int piece) const { return std::min(m_Frames, m_Beginning + piece * PieceFrames); }

FrameRange Stream::FindRange(int64_t frame) const
{
    const int number = (frame - m_Beginning) / PieceFrames;
    for (const Piece& piece : m_Pieces)
        if (piece.number == number)
            return {piece.values.data(), Start(number), Start(number + 1)};
    return {};
}

// Finds the next piece that the voice needs and that is not loaded (`wanted`), and a piece in memory that it can replace.
Stream::Piece* Stream::FindOutdated(int& wanted)
{
    const int now = std::max<int64_t>(0, m_Position - 1 - m_Beginning) / PieceFrames; // interpolation also needs the frame before
    const auto steps = [&](int piece) { return (piece - now + m_Count) % m_Count; };
    std::array<bool, std::tuple_size_v<decltype(m_Pieces)>> isThere{};
    Piece* outdated = nullptr;
    for (Piece& piece : m_Pieces)
        if (piece.number >= 0 && steps(piece.number) < std::ssize(isThere))
            isThere[steps(piece.number)] = true;
        else
            outdated = &piece;
    const int next = std::ranges::find(isThere, false) - isThere.begin();
    wanted = (now + next) % m_Count;
    return next < m_Count ? outdated : nullptr;
}

bool Stream::DecodeNext(Lock& lock)
{
    Piece next;
    Piece* place = nullptr;
    {
        const LockGuard hold(lock);
        place = FindOutdated(next.number);
        if (!place)
            return false;
        place->number = -1;
        next.values.swap(place->values);
    }
    if (!m_Reader)
        m_Reader.emplace(m_File);
    next.values.resize((Start(next.number + 1) - Start(next.number)) * m_Channels);
    if (m_Reader->IsSound())
        m_Reader->Read(Start(next.number), next.values);
    const LockGuard hold(lock);
    std::swap(*place, next);
    return true;
}
}
