#pragma once
#include "engine/data/Types.h"
#include "engine/net/Messages.h"

using namespace engine;

// An optional list in a synchronised record. To change it, assign a new SyncArray: only new lists are sent.
template<class T>
class SyncArray {
public:
    SyncArray() = default;
    SyncArray(std::vector<T> values) : m_Values(std::make_shared<const std::vector<T>>(std::move(values))) {}
    SyncArray(std::initializer_list<T> values) : SyncArray(std::vector<T>(values)) {}

    explicit operator bool() const { return m_Values != nullptr; }
    const std::vector<T>& operator*() const // an absent list reads as empty
    {
        static const std::vector<T> none;
        return m_Values ? *m_Values : none;
    }
    const std::vector<T>* operator->() const { return &**this; }
    bool IsSameAs(const SyncArray& other) const { return m_Values == other.m_Values; }
    // An absent list counts as equal to any other.
    bool HasEqualValues(const SyncArray& other) const { return !m_Values || !other.m_Values || *m_Values == *other.m_Values; }
    SyncArray Copied() const { return m_Values ? SyncArray(*m_Values) : SyncArray(); }

private:
    std::shared_ptr<const std::vector<T>> m_Values;
};

enum class SyncEnum : int {}; // an enum value as phones receive it: only its number, without its type

// A value of any enum. It counts assignments, so that assigning the same value again also causes a message.
class AssignedEnum {
public:
    template<class E>
        requires std::is_enum_v<E>
    AssignedEnum(E value) : m_Value(value),
                            m_Assignment(++s_Assignments)
    {
    }
    AssignedEnum(EnumValue value) : m_Value(value), m_Assignment(++s_Assignments) {}
    EnumValue Value() const { return m_Value; }
    int Number() const { return m_Value.Number(); }
    bool IsSameAssignment(const AssignedEnum& other) const { return m_Assignment == other.m_Assignment; }

private:
    static inline uint64_t s_Assignments = 0;
    EnumValue m_Value;
    uint64_t m_Assignment;
};

class SyncState;

// A property that is sent to phones.
struct SyncProperty {
    std::string_view name;
    void (*write)(const SyncState&, NetworkWriter&);
    void (*read)(SyncState&, NetworkReader&);
    bool (*isUnchanged)(const SyncState&, const SyncState&); // for lists: the same list object
    bool (*isEqual)(const SyncState&, const SyncState&);     // for lists: the same contents, or one of them is absent
    std::string (*text)(const SyncState&);
};

// A record that the host keeps for each phone and sends to it: first the whole record, then only changes.
class SyncState : public NetworkMessage {
public:
    uint8_t PlayerIndex = 0;
    std::string PlayerGuid; // the player whose phone gets this record; not sent
    SyncArray<std::string> OrderedPlayersGuids;

    virtual Shared<SyncState> Clone() const = 0; // lists are shared, not copied
    virtual bool IsEqual(const SyncState& other) const;
    virtual void CopyState(const SyncState& other); // copies the members that IsEqual compares

    void Serialize(NetworkWriter& to) const override;
    void Deserialize(NetworkReader& from) override; // stops at unreadable data, and keeps what it has read before

    void SerializeChangesOnly(bool changesOnly) { serializeChangesOnly = changesOnly; }
    bool isDirty() const { return !m_LastState || !IsEqual(*m_LastState); }
    void SetClean(); // call it after sending
    NetworkReader SerializeTest(bool changesOnly);

    bool IsSynchronizablePartEqualTo(const SyncState& other) const;
    void Print() const;

protected:
    // All properties of the record, sorted by name. Messages identify a property by its index in this list.
    virtual const std::vector<SyncProperty>& Properties() const = 0;
    static std::vector<SyncProperty> OwnProperties();

private:
    Shared<SyncState> m_LastState; // as last sent; null before that
    bool serializeChangesOnly = false;
};
