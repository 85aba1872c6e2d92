#pragma once

#include "battle/actors/ActorHud.h"
#include "framework/PlatformNames.h"

namespace VelmorGames {

class UIProgressorGroup;

// The small bar above heroes, creeps and treasures: shown for a while after each change of health, with a mark for
// each creep that a hero holds and a sign while its skill waits to be cast.
class UIActorHead : public ActorHud {
    VELMOR_CLASS(UIActorHead);

    static constexpr int DEFAULT_HUD_DISPLAY_TIME = 10000;  // ms
    static constexpr std::string_view PREFAB_PATH_RED = "UI/Game/UIActorHeadBloodRed.prefab";
    static constexpr std::string_view PREFAB_PATH_BLUE = "UI/Game/UIActorHeadBloodBlue.prefab";
    static constexpr float BLOCK_WIDTH = 76;

    using ActorHud::ActorHud;
    ~UIActorHead() override;

    void Start() override;
    void Stop() override;
    void OnRecycle() override;
    void OnUpdate(int time, int delta) override;
    void OnMasterDied(Actor* killer) override;
    void OnObjectLoaded(SceneObject* object) override;
    void SetBlockCount(int count) override;
    void SetVisible(bool isVisible);

private:
    void LoadPrefab();
    void Release();
    void OnHpChanged(int current, int max);
    void OnEpChanged(int current, int max);
    void Place();

    Ref<SceneObject> m_root, m_block, m_skillReady;
    Ref<UIProgressorGroup> m_progressor;
    Subscription m_loading;
    float m_hudHeight = 0;  // above the actor's feet
    int m_hudLeftTime = 0;  // ms
    Vec3 m_placedFor;
    Int2 m_placedIn;  // the screen's size
    bool m_isPlaced = false;
};

}  // namespace VelmorGames
