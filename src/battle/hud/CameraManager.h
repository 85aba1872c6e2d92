#pragma once

#include <initializer_list>

#include "battle/level/ObjectProxy.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/TypeName.h"
#include "platform/graphics/Camera.h"
#include "platform/graphics/Drawable.h"
#include "platform/template/Description.h"

namespace VelmorGames {

class Actor;

// The battle's main camera: shakes when the crystal is hit, puts a veil between the table and an actor who is singled
// out, and tells what lies under a point of the screen.
class CameraManager {
public:
    static constexpr int SHAKE_TIMES = 20;
    static constexpr float SHAKE_LENGTH = 0.05f;
    static constexpr int SHAKE_INTERVAL = 50;  // ms
    static constexpr int OUTLINED_LAYER = 25;

    // Where it stands now is where it looks from. Null for none.
    void Bind(SceneObject* camera);
    bool IsValid() const { return m_camera.Get() != nullptr; }

    void OnUpdate(int time, int delta);
    void BeginShake(int times = SHAKE_TIMES) { m_shakeTimes = times; }
    void ClearShake();

    // Raised after each step of a shake.
    platform::Signal<> OnCameraMove;

    // --- How near the player wants to be: between two lengths, both 0 or below. The table is always seen as a whole, so
    // the camera stays where it is.
    void ZoomIn();
    void ZoomOut();
    void SetZoomRange(float min, float max);
    void SetZoomable(bool isZoomable) { m_zoomable = isZoomable; }
    void SetZoomStatus(bool isFar) { m_userLength = isFar ? m_zoomLengthMax : m_zoomLengthMin; }
    float UserLength() const { return m_userLength; }

    // All but these actors behind the veil, or all as before.
    void Show(bool isSingledOut, std::initializer_list<Actor*> actors);
    void SetMaskVisible(bool isVisible);
    // The actor is drawn so much later.
    static void ChangeRenderQuene(Actor* actor, int quene);
    // A line around the actor, or around nobody. On the layer that the camera's outline is for.
    void Outline(Actor* actor);

    // A ray without direction, with an error in the log, while there is no camera.
    platform::Ray ScreenPointToRay(Vec2 point) const;

private:
    void RefreshCamera();

    const DebugLogger m_logger{"CameraManager"};
    Ref<platform::Camera> m_camera;
    Vec3 m_focus, m_shakeExtent;
    int m_shakeTimes = 0, m_sinceShake = 0;
    bool m_zoomable = true;
    float m_userLength = 0, m_zoomLengthMin = -3, m_zoomLengthMax = 0, m_zoomLengthSpeed = -0.02f;
    Ref<platform::SpriteRenderer> m_veil;
    Ref<SceneObject> m_outlined;
    int m_layerBefore = 0;
};

// On the camera of a battle's scene.
class CameraProxy : public ObjectProxy {
    VELMOR_CLASS(CameraProxy);

public:
    void Describe(platform::Description& d) override { d.Link("maskObj", m_maskObj, platform::Optional); }
    bool BindToGame(IGamePlayer* player) override;
    platform::SpriteRenderer* Veil() const { return m_maskObj.Get(); }

private:
    platform::Link<platform::SpriteRenderer> m_maskObj;  // right before the lens
};

}  // namespace VelmorGames
