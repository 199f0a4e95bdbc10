#include "UIClientGameSpecific.h"
#include "game/net/ClientPrefs.h"
#include "game/net/MyNetworkManager.h"
#include "UIClientGeneric.h"

REGISTER(UIClientGameSpecific)
REGISTER(UIClientSettings)
REGISTER(UIClientSpriteReplacer, ChangeToNormal, ChangeToBeehive, ChangeToBucket, ChangeToPineapple)

void UIClientGameSpecific::OnCreate()
{
    BRFiniteStateMachine::OnCreate();
    CreateState(UIClientStates::EMPTY);
}

std::vector<std::string> UIClientGameSpecific::GetGuidsForPlayerChoice() const
{
    std::vector<std::string> guids;
    if (m_ClientState && m_ClientState->AlivePlayerGUIDs)
        for (const std::string& guid : *m_ClientState->AlivePlayerGUIDs)
            if (guid != MyNetworkManager::Instance()->LocalGuid())
                guids.push_back(guid);
    return guids;
}

std::vector<Ref<PlayerData>> UIClientGameSpecific::GetPlayersForPlayerChoice() const
{
    std::vector<Ref<PlayerData>> players;
    for (const std::string& guid : GetGuidsForPlayerChoice())
        players.push_back(MyNetworkManager::Instance()->GetPlayerData(guid, true));
    return players;
}

void UIClientSpriteReplacer::Toggle(bool show)
{
    if (Icon->object->OwnActive() != show)
        Icon->object->SetActive(show);
}

void UIClientSpriteReplacer::ChangeTo(Ref<Sprite> picture)
{
    Icon->picture = picture;
    Toggle(true);
}
