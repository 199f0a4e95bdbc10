#include "ModularCamera.h"

REGISTER(ModularCamera)

static const ValueCurve defaultInterpolation = ValueCurve::EaseInOut(0, 0, 1, 1);

void ModularCamera::OnCreate() { m_Camera = object->GetOrAdd<engine::Camera>(); }

ModularCamera::Pose ModularCamera::PoseOf(const BaseCameraModule& module)
{
    return {module.GetPosition(), module.GetRotation(), module.GetFOV()};
}

void ModularCamera::ApplyPose(const Pose& pose)
{
    transform().SetPosition(pose.position);
    transform().SetRotation(pose.rotation);
    m_NonAdditive = pose;
    if (b_FOVFromModules)
        m_Camera->fieldOfView = pose.fieldOfView;
}

void ModularCamera::MakeCurrent(Ref<BaseCameraModule> module)
{
    m_CurrentModule = module;
    m_CurrentInterpolationDuration = 0;
    module->SetLoaded(true, this);
}

float ModularCamera::LoadModule(Ref<BaseCameraModule> module, float interpolationDuration, const ValueCurve& interpolationCurve)
{
    if (!m_CurrentModule && !m_NextModule) { // the previous module may have been destroyed
        ApplyPose(PoseOf(*module));
        MakeCurrent(module);
    } else if (interpolationDuration > 0) {
        m_NextModule = module;
        m_InterpolationTimer = 0;
        m_CurrentInterpolationDuration = interpolationDuration;
        m_CurrentInterpolationCurve = interpolationCurve.keys.empty() ? defaultInterpolation : interpolationCurve;
        m_InterpolationStart = {m_NonAdditive.position, m_NonAdditive.rotation, m_Camera->fieldOfView};
        b_InterpolatingBetweenModules = true;
        module->SetLoaded(true, this);
    } else {
        b_InterpolatingBetweenModules = false;
        m_NextModule = nullptr;
        if (m_CurrentModule)
            m_CurrentModule->SetLoaded(false, this);
        MakeCurrent(module);
    }
    return m_CurrentInterpolationDuration;
}

void ModularCamera::SetValuesFromModule(BaseCameraModule& module)
{
    const Pose pose = PoseOf(module);
    m_CurrentModule->SetPosAndRot(pose.position, pose.rotation);
    m_CurrentModule->SetFOV(pose.fieldOfView);
    ApplyPose(pose);
    m_Camera->fieldOfView = pose.fieldOfView;
}

void ModularCamera::OnFrame()
{
    for (const Ref<BaseCameraModule>& module : {m_CurrentModule, m_NextModule})
        if (module)
            module->UpdateModule();
    if (b_InterpolatingBetweenModules)
        Interpolate();
    if (!b_InterpolatingBetweenModules && m_CurrentModule)
        ApplyPose(PoseOf(*m_CurrentModule));
    m_NonAdditive = {transform().Position(), transform().Rotation()};
    AddAdditives();
}

// Moves from a fixed start pose to the next module, which may itself move meanwhile.
void ModularCamera::Interpolate()
{
    if (!m_NextModule) { // the next module was destroyed before it was reached
        b_InterpolatingBetweenModules = false;
        return;
    }
    if (m_InterpolationTimer < m_CurrentInterpolationDuration) {
        const float done = Clamp01(m_InterpolationTimer / m_CurrentInterpolationDuration);
        const float weight = Clamp01(m_CurrentInterpolationCurve.Evaluate(done));
        const Pose target = PoseOf(*m_NextModule);
        ApplyPose({Lerp(m_InterpolationStart.position, target.position, weight),
                   Slerp(m_InterpolationStart.rotation, target.rotation, weight),
                   Lerp(m_InterpolationStart.fieldOfView, target.fieldOfView, weight)});
    } else {
        b_InterpolatingBetweenModules = false;
        if (m_CurrentModule && m_CurrentModule != m_NextModule) // the camera may have returned to its current module
            m_CurrentModule->SetLoaded(false, this);
        m_CurrentModule = std::exchange(m_NextModule, nullptr);
    }
    m_InterpolationTimer += Time::delta;
}

// Additive modules

void ModularCamera::LoadAdditiveModule(Ref<BaseAdditiveCameraModule> module, float duration)
{
    if (std::ranges::any_of(m_AdditiveModules, [&](const Additive& additive) { return additive.module == module; }))
        return;
    module->SetLoaded(true, this);
    module->transform().SetParent(&transform(), false);
    m_AdditiveModules.push_back({module, 0, duration});
}

void ModularCamera::RemoveAdditiveModule(Ref<BaseAdditiveCameraModule> module)
{
    for (size_t i = 0; i < m_AdditiveModules.size(); ++i)
        if (m_AdditiveModules[i].module == module)
            return Remove(i);
}

void ModularCamera::Remove(size_t index)
{
    const Ref<BaseAdditiveCameraModule> module = m_AdditiveModules[index].module;
    m_AdditiveModules.erase(m_AdditiveModules.begin() + static_cast<ptrdiff_t>(index));
    if (!module) // other code has destroyed its object
        return;
    module->transform().SetParent({}, false);
    module->SetLoaded(false, this);
}

void ModularCamera::AddAdditives()
{
    for (Additive& additive : m_AdditiveModules) {
        if (additive.module) {
            transform().SetPosition(transform().Position() + additive.module->GetPosition());
            transform().SetRotation(transform().Rotation() * additive.module->GetRotation());
        }
        additive.age += Time::realDelta;
    }
    for (size_t i = m_AdditiveModules.size(); i-- > 0;)
        if (const Additive& additive = m_AdditiveModules[i];
            !additive.module || (additive.duration >= 0 && additive.age >= additive.duration))
            Remove(i);
}
