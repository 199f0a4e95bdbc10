#include "Camera.h"
#include "Display.h"
#include "engine/core/Core.h"
#include "engine/data/Registry.h"
#include "Gl.h"
#include "Post.h"
#include "SceneRenderer.h"

namespace engine {
REGISTER(Camera)
REGISTER(ImageStep) // registered here, because phones have cameras too, but no PostProcessor

bool View::Sees(const Bounds& bounds) const
{
    // The bounds are outside if they lie completely beyond one of the six planes.
    const Vector4 center = worldToClip * Vector4(bounds.center, 1);
    const Matrix4 rows = glm::transpose(worldToClip);
    for (int axis = 0; axis < 3; ++axis)
        for (float side : {-1.f, 1.f}) {
            const Vector4 plane = rows[3] + rows[axis] * side;
            const float reach = glm::dot(glm::abs(Vector3(plane)), bounds.extents);
            if (center.w + center[axis] * side + reach < 0)
                return false;
        }
    return true;
}

static std::vector<Camera*> enabledCameras; // in the order of enabling; kept, because searching the whole scene is slow

void Camera::OnEnable() { enabledCameras.push_back(this); }
void Camera::OnDisable() { std::erase(enabledCameras, this); }

std::vector<Ref<Camera>> Camera::All()
{
    std::vector<Ref<Camera>> cameras(enabledCameras.begin(), enabledCameras.end());
    std::stable_sort(cameras.begin(), cameras.end(), [](const Ref<Camera>& a, const Ref<Camera>& b) { return a->depth < b->depth; });
    return cameras;
}

Ref<Camera> Camera::Main()
{
    const auto isMain = [](const Camera* camera) { return camera->object->tag == "MainCamera"; };
    const auto found = std::ranges::find_if(enabledCameras, isMain);
    if (found != enabledCameras.end())
        return *found;
    for (const Ref<Camera>& camera : FindAll<Camera>()) // while a scene wakes, this may be called before the camera wakes
        if (camera->IsEnabled() && isMain(camera.Get()))
            return camera;
    return {};
}

float Camera::Aspect() const { return target ? static_cast<float>(target->width) / target->height : Display::size.x / Display::size.y; }

View Camera::CurrentView() const
{
    View view;
    const Quaternion rotation = transform().Rotation();
    view.eye = transform().Position();
    view.right = rotation * Right;
    view.up = rotation * Up;
    view.forward = rotation * Forward;
    view.nearClip = std::max(nearClip, .001f);
    view.farClip = std::max(farClip, view.nearClip * 1.01f);
    view.aspect = Aspect();
    view.layers = cullingMask;
    const float angle = glm::radians(std::clamp(fieldOfView, .01f, 179.f));
    view.tangent = std::tan(angle / 2);
    view.toView = glm::translate(glm::mat4_cast(glm::conjugate(rotation)), -view.eye);
    view.toClip = glm::perspectiveLH_NO(angle, view.aspect, view.nearClip, view.farClip);
    view.worldToClip = view.toClip * view.toView;
    return view;
}

Vector3 Camera::WorldToViewport(Vector3 world) const
{
    const View view = CurrentView();
    const Vector3 seen(view.toView * Vector4(world, 1));
    const float height = std::max(std::abs(seen.z), 1e-6f) * view.tangent * 2 * (seen.z < 0 ? -1 : 1);
    return {.5f + seen.x / (height * view.aspect), .5f + seen.y / height, seen.z};
}

Vector3 Camera::ViewportToWorld(Vector3 viewport) const
{
    const View view = CurrentView();
    const float height = viewport.z * view.tangent * 2;
    return view.eye + view.forward * viewport.z + view.right * ((viewport.x - .5f) * height * view.aspect) +
           view.up * ((viewport.y - .5f) * height);
}

Vector3 Camera::WorldToScreen(Vector3 world) const
{
    const Vector3 viewport = WorldToViewport(world);
    const Vector2 picture = target ? Vector2(target->width, target->height) : Display::size;
    return {Vector2(viewport) * picture, viewport.z};
}

void Camera::Render()
{
    // A camera that sees nothing only exists so that code can find it.
    const bool seesNothing = cullingMask == LayerMask{0} && background == Background::Transparent;
    if (!Display::draws || seesNothing)
        return;
    gl::EnsureContext();
    const gl::TargetRestorer keep;
    SceneRenderer::Draw(*this);
}
}
