#include "SwHunterLevelObjects.h"
#include "SwHunter.h"

REGISTER(SwHunterBees)
REGISTER(SwHunterIceCube)
REGISTER(SwHunterWaitsForGo)
REGISTER(SwHunterTimedForceApplier)

void SwHunterBees::OnFirstFrame()
{
    for (SceneObject* bee : object->Children())
        m_Bees.push_back(bee->transform());
    m_Places.assign(m_Bees.size(), transform().Position());
}

void SwHunterBees::OnAfterFrame()
{
    const auto now = static_cast<float>(Time::game);
    const float angle = now * m_RoundSpeed;
    Vector3 ahead = transform().Position() + Vector3(std::cos(angle), std::sin(angle), 0) * m_Round;
    for (size_t i = 0; i < m_Bees.size(); ++i) {
        const Vector3 way = ahead - m_Places[i];
        const float distance = glm::length(way), apart = i == 0 ? 0 : m_Apart;
        if (distance > apart)
            m_Places[i] = MoveTowards(m_Places[i], ahead - way * (apart / distance), m_Speed * Time::delta);
        constexpr float sways = .12f, often = 11, behind = 1.4f; // metres; radians per second; metres behind the apes, to cover nobody
        const float sway = sways * std::sin(now * often + static_cast<float>(i) * 2);
        m_Bees[i]->SetPosition(m_Places[i] + Vector3(0, sway, behind));
        if (distance > 0)
            m_Bees[i]->SetRotation(LookRotation({way.x, way.y * .4f, way.z - distance})); // keeps their faces visible
        ahead = m_Places[i];
    }
}

void SwHunterIceCube::OnAfterFrame()
{
    const RigidBody& pelvis = *object->InParents<ServerPlayer>()->MovableRoot();
    const Quaternion turned = pelvis.transform().Rotation();
    transform().SetRotation(turned);
    transform().SetPosition(pelvis.transform().Position() - turned * Up * (m_BelowPelvis * transform().WorldScale().y));
}

void SwHunterWaitsForGo::OnCreate()
{
    BRGameObject::OnCreate();
    BREvents::AddListener(this, &SwHunterWaitsForGo::OnGameplay);
}

void SwHunterWaitsForGo::Go(bool goes)
{
    m_Movement->SetEnabled(goes);
    if (m_Collider)
        m_Collider->SetEnabled(goes);
}

void SwHunterTimedForceApplier::OnCreate()
{
    CyclingForceApplier::OnCreate();
    BREvents::AddListener(this, &SwHunterTimedForceApplier::OnEnterResult);
}

void SwHunterTimedForceApplier::Blow(bool on)
{
    CyclingForceApplier::Blow(on);
    StopAudio();
    if (on)
        m_AudioHandle = AudioHelper::PlayAudio(m_ActiveSound);
}
