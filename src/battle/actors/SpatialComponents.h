#pragma once

#include <vector>

#include "battle/actors/ActorComponent.h"
#include "framework/PlatformNames.h"
#include "framework/services/DebugLogger.h"

namespace platform {
class ProgressBar;
class UiRect;
}  // namespace platform

namespace VelmorGames {

// Keeps its actor registered in the cell where it stands, so that others find it there.
class ActorZone : public ActorComponent {
    VELMOR_CLASS(ActorZone);
    using ActorComponent::ActorComponent;

    bool Init() override;
    void Shutdown() override { ReleaseZone(); }
    void Reset() override;
    void Start() override;
    void Stop() override;
    void OnRecycle() override { ReleaseZone(); }
    virtual void OnObjectBind(SceneObject* object);
    virtual void RefreshZone(const Vec3& position);
    virtual void ReleaseZone();

    Int2 GetZonePos() const { return m_zonePos; }  // (-1, -1) while it stands nowhere
    void SetVpos(int vpos) { m_vPos = vpos; }
    int GetVpos() const { return m_vPos; }
    int GetHpos() const { return m_zonePos.x; }

protected:
    Int2 m_zonePos{-1, -1};
    bool m_addedToZone = false;

private:
    int m_vPos = 0;
    Subscription m_moving;
};

// Tells its actor who comes into the cells that its attack reaches, and who leaves them.
class ActorVision : public ActorComponent {
    VELMOR_CLASS(ActorVision);
    static constexpr int CHECK_INTERVAL = 200;  // ms
    using ActorComponent::ActorComponent;

    bool Init() override { return true; }
    void OnUpdate(int time, int delta) override;
    void CheckVision();

private:
    const DebugLogger m_logger{"ActorVision"};
    int m_checkTime = 0;
    std::vector<Ref<Actor>> m_vision;  // in the order in which they came
};

// Lets a hero hold the enemies that reach it, as many as it can.
class ActorCollision : public ActorComponent {
    VELMOR_CLASS(ActorCollision);
    static constexpr int BLOCK_CHECK_INTERVAL = 200;   // ms
    static constexpr float BLOCK_CHECK_RADIUS = 0.7f;  // beyond the enemy's own
    using ActorComponent::ActorComponent;

    bool Init() override;
    void OnUpdate(int time, int delta) override;

    void CheckBlock();
    // It is put on the field: everybody is free, and it may block as many as its numbers say.
    void SetVpos(int vpos);
    void ReleaseBlock();
    void TryReleaseBlcok();
    std::vector<Actor*> GetBlocked() const;
    void OnBlockedDied(Actor* target);
    void OnBlockActor(Actor* target);

private:
    void StrikeWhoIsHeld();
    bool Reaches(const Actor& target, bool isHeld) const;
    void Forget(Actor& target);
    void OnBlockedChanged();

    int m_checkBlockTime = 0;
    int m_vPos = 0;
    std::vector<Ref<Actor>> m_blocked;
    int m_blockCount = 0;
};

// A bar above the actor that shows how far it is with something. Whoever makes the widget hands it over; without
// one all of this does nothing.
class ActorAtb : public ActorComponent {
    VELMOR_CLASS(ActorAtb);
    static constexpr std::string_view PREFAB_PATH = "UI/Game/UIActorHeadAtb.prefab";
    using ActorComponent::ActorComponent;

    bool Init() override { return true; }
    void Start() override;
    void Stop() override;
    void OnRecycle() override;
    void OnMasterDied(Actor* killer) override;
    virtual void OnObjectLoaded(SceneObject* object);
    virtual void SetVisible(bool isVisible);
    virtual void SetProgressor(float value);
    virtual void OnPositionChanged(float x, float y, float z);

    // Places it within `canvas`, and destroys it with the actor.
    void SetBar(platform::ProgressBar* bar, platform::UiRect* canvas);

private:
    Vec3 m_hudHeight;
    Ref<platform::ProgressBar> m_progressor;
    Ref<platform::UiRect> m_canvasRect;
    Subscription m_moving;
};

}  // namespace VelmorGames
