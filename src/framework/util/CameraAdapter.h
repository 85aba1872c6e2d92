#pragma once

#include <memory>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/math/Colour.h"
#include "platform/template/CurveField.h"
#include "platform/template/Description.h"

namespace platform {
class Camera;
class Material;
}  // namespace platform

namespace VelmorGames {

// Widens the orthographic camera beside it, and the cameras below, on screens that are taller than
// the reference, so that the reference's width stays in view.
class CameraAdapter : public Component {
    VELMOR_CLASS(CameraAdapter);

    // Again, after the screen has changed.
    void Resize();

    void OnStarted() override;
    void Describe(Description& d) override { d.Field("referenceResolution", m_referenceResolution); }

private:
    std::vector<Camera*> SubCameras() const;

    Vec2 m_referenceResolution{1080, 1920};
    Ref<Camera> m_camera;
    float m_startSize = 0;  // the camera's, in world units
};

// Fades what the cameras see from one colour to another, once, from its start on. The colour's alpha
// tells how much it covers.
class CameraFade : public Component {
    VELMOR_CLASS(CameraFade);

    bool IsFading() const { return m_isFading; }
    // Its "_MaskColor" is the present colour.
    const std::shared_ptr<Material>& GetMaterial() const { return m_material; }

    void OnEnabled() override;
    void OnDisabled() override;
    void OnStarted() override;
    void OnUpdate() override;
    void Describe(Description& d) override;

private:
    Colour m_from{0, 0, 0, 1}, m_to{0, 0, 0, 0};
    float m_delay = 0, m_duration = 1;  // seconds
    Curve m_curve;
    std::shared_ptr<Material> m_material;
    bool m_isFading = false;
    float m_timer = 0;
};

}  // namespace VelmorGames
