#include "TransitionEffect.h"
#include "engine/render/Graphics.h"

REGISTER(TransitionEffect)

float TransitionEffect::Settings::CalcXValue(float transitionValue, const Settings& a, const Settings& b, float alpha, float duration)
{
    const float delay = Lerp(a.m_Delay, b.m_Delay, alpha), power = Lerp(a.m_dampingPower, b.m_dampingPower, alpha);
    const float amount = std::abs(transitionValue);
    if (amount <= delay)
        return 0;
    duration = std::min(duration, 1 - delay);
    const float base = duration > 0 ? Clamp01((amount - delay) / duration) : 1;
    const float swing = std::cos(Lerp(Lerp(a.m_numOscilations, b.m_numOscilations, alpha) * 2 * Pi, 0, base));
    return std::copysign(std::pow(base, power), transitionValue) * swing;
}

void TransitionEffect::OnDestroy()
{
    if (m_backgroundTexture)
        Destroy(m_backgroundTexture);
}

// Renders the background without this image step and those after it.
void TransitionEffect::OnAfterFrame()
{
    const Ref<Camera> camera = object->Get<Camera>();
    if (m_transitionAmount == 0 || !camera)
        return;
    const int width = static_cast<int>(Graphics::TargetSize().x), height = static_cast<int>(Graphics::TargetSize().y);
    if (!m_backgroundTexture || m_backgroundTexture->width != width || m_backgroundTexture->height != height) {
        Destroy(m_backgroundTexture);
        m_backgroundTexture = New<RenderTexture>(width, height);
    }
    std::vector<Ref<ImageStep>> later = object->GetAll<ImageStep>();
    later.erase(later.begin(), std::ranges::find(later, Ref<ImageStep>(this)));
    std::erase_if(later, [](const Ref<ImageStep>& step) { return !step->IsEnabled(); });

    const LayerMask layers = std::exchange(camera->cullingMask, m_sceneBackgroundLayer);
    const Ref<RenderTexture> target = std::exchange(camera->target, m_backgroundTexture);
    for (const Ref<ImageStep>& step : later)
        step->SetEnabled(false);
    camera->Render();
    for (const Ref<ImageStep>& step : later)
        step->SetEnabled(true);
    camera->target = target;
    camera->cullingMask = layers;
}

void TransitionEffect::OnImage(Ref<RenderTexture> from, Ref<RenderTexture> to)
{
    if (m_transitionAmount == 0 || !m_backgroundTexture) {
        Graphics::Copy(from, to);
        return;
    }
    Graphics::Copy(m_backgroundTexture, to);
    if (!m_material)
        m_material = New<Material>(Shader::Load("Hidden/TransitionBandSlide"));
    m_material->mainTexture = from;

    std::vector<Quad> bands;
    const int count = std::max(1, m_numBands);
    const float duration = 1 - std::max(m_topSettings.m_Delay, m_bottomSettings.m_Delay), half = .5f / static_cast<float>(count);
    for (int i = 0; i < count; ++i) {
        const float share = count > 1 ? static_cast<float>(i) / static_cast<float>(count - 1) : 0;
        const float x = Settings::CalcXValue(m_transitionAmount, m_bottomSettings, m_topSettings, share, duration);
        const float middle = half * static_cast<float>(2 * i + 1), height = half * m_bandHeight, shown = Lerp(height, half, m_vHeight);
        Quad band(Rect{x, middle - height, 1, 2 * height}, {});
        band.part = {0, middle - shown, 1, 2 * shown};
        bands.push_back(band);
    }
    Graphics::SetTarget(to);
    Graphics::DrawQuads(bands, m_material, glm::translate(Matrix4(1), Vector3(-1, -1, 0)) * glm::scale(Matrix4(1), Vector3(2, 2, 1)));
}
