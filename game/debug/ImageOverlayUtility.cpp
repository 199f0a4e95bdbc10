#include "ImageOverlayUtility.h"
#include "engine/render/Graphics.h"
#include "game/foundation/RididiEnvironment.h"

REGISTER(ImageOverlayUtility)

void ImageOverlayUtility::OnCreate()
{
    if (!RididiEnvironment::IsDevelopment())
        SetEnabled(false);
}

void ImageOverlayUtility::OnImage(Ref<RenderTexture> from, Ref<RenderTexture> to)
{
    if (!RididiEnvironment::IsDevelopment()) {
        Graphics::Copy(from, to);
        return SetEnabled(false);
    }
    Ref<Material>& material = m_Materials[overlayWindowMode];
    if (!material)
        material = New<Material>(Shader::Load("Hidden/ImageOverlayUtility/" + std::string(EnumName(overlayWindowMode))));
    material->Set("_Overlay", overlayTexture);
    material->Set("_Intensity", intensity);
    Graphics::Copy(from, to, material);
}
