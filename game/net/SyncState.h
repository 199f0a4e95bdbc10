#pragma once
#include "engine/data/Types.h"
#include "engine/net/Messages.h"

using namespace engine;

// A list in a synchronised record: absent, or there, and then never changed but replaced. Only a new one is sent.
template<class T>
class SyncArray {
public:
    SyncArray() = default;
    SyncArray(std::vector<T> values) : m_Values(std::make_shared<const std::vector<T>>(std::move(values))) {}
    SyncArray(std::initializer_list<T> values) : SyncArray(std::vector<T>(values)) {}

    explicit operator bool() const { return m_Values != nullptr; }
    const std::vector<T>& operator*() const // an absent one reads as empty
    {
        static const std::vector<T> none;
        return m_Values ? *m_Values : none;
    }
    const std::vector<T>* operator->() const { return &**this; }
    bool IsSameAs(const SyncArray& other) const { return m_Values == other.m_Values; }
    bool HasEqualValues(const SyncArray& other) const
    {
        return !m_Values || !other.m_Values || *m_Values == *other.m_Values;
    } // absent: says nothing
    SyncArray Copied() const { return m_Values ? SyncArray(*m_Values) : SyncArray(); }

private:
    std::shared_ptr<const std::vector<T>> m_Values;
};

enum class SyncEnum : int {}; // a member as phones get it: its number alone

// A member of any enumeration that remembers its assignment: the same value given again causes a message too.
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

// A property that travels.
struct SyncProperty {
    std::string_view name;
    void (*write)(const SyncState&, NetworkWriter&);
    void (*read)(SyncState&, NetworkReader&);
    bool (*isUnchanged)(const SyncState&, const SyncState&); // lists: the very same one
    bool (*isEqual)(const SyncState&, const SyncState&);     // lists: the same contents, or absent in one
    std::string (*text)(const SyncState&);
};

// A record that the host keeps for each phone and sends to it: first whole, then only what changed.
class SyncState : public NetworkMessage {
public:
    uint8_t PlayerIndex = 0;
    std::string PlayerGuid; // whose phone it is for; does not travel
    SyncArray<std::string> OrderedPlayersGuids;

    virtual Shared<SyncState> Clone() const = 0; // lists are shared, not copied
    virtual bool IsEqual(const SyncState& other) const;
    virtual void CopyState(const SyncState& other); // takes over what IsEqual compares

    void Serialize(NetworkWriter& to) const override;
    void Deserialize(NetworkReader& from) override; // what cannot be read ends the reading; all before it counts

    void SerializeChangesOnly(bool changesOnly) { serializeChangesOnly = changesOnly; }
    bool isDirty() const { return !m_LastState || !IsEqual(*m_LastState); }
    void SetClean(); // it has been sent
    NetworkReader SerializeTest(bool changesOnly);

    bool IsSynchronizablePartEqualTo(const SyncState& other) const;
    void Print() const;

protected:
    // Sorted by name: a property's index on the wire is its place among all names of the record.
    virtual const std::vector<SyncProperty>& Properties() const = 0;
    static std::vector<SyncProperty> OwnProperties();

private:
    Shared<SyncState> m_LastState; // none until it is sent
    bool serializeChangesOnly = false;
};
