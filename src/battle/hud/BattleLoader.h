#pragma once

#include <functional>
#include <memory>

#include "battle/level/LevelDesign.h"
#include "battle/level/LevelTheme.h"
#include "framework/kernel/SceneLoader.h"
#include "framework/services/DebugLogger.h"

namespace VelmorGames {

class BattleScene;
class IBattlePlayer;
class RecordPlayer;
class UIGameView;
class UIGameViewModel;
struct BattleSettings;

// The steps from a level's document to a battle that can begin, in their order. Each kind of battle fills in its own.
// When the level or the HUD can't be loaded the battle is called off, and the player is back in the lobby.
class BattleLoading {
protected:
    virtual ~BattleLoading() = default;

    Routine RunLoading(BattleScene* scene, IGamePlayer* player, ProgressDelegate progress);
    static Routine RunUnloading(IGamePlayer* player);

    // Grid, lanes, pieces, costs.
    virtual Routine LoadLevel();
    virtual void BuildField();
    virtual Routine LoadUI();
    // The scene's markers find their places in the battle.
    virtual Routine BindObject();
    virtual Routine LoadRecorder() { return {}; }
    virtual Routine SpawnHero() = 0;
    // Everybody whom this one's record knows. Null for no record.
    static Routine SpawnRecorded(RecordPlayer* player);
    Routine WaitLoading();
    // Waves, and what the stage makes of everybody.
    virtual Routine PostLoad();

    // What the HUD shows from the beginning.
    virtual void FillHud(UIGameViewModel& model);

    const DebugLogger m_logger{"BattleLoader"};
    BattleScene* m_scene = nullptr;
    IBattlePlayer* m_player = nullptr;
    BattleSettings* m_settings = nullptr;
    std::shared_ptr<LevelDesign> m_design;
    std::shared_ptr<const LevelTheme> m_theme;
    Ref<UIGameView> m_gameView;
};

template <class TScene, class TPlayer>
class BattleLoader : public SceneLoader<TScene, TPlayer>, protected BattleLoading {
protected:
    Routine LoadScene(TScene* scene, TPlayer* player, ProgressDelegate progress) override {
        return RunLoading(scene, player, std::move(progress));
    }
    Routine UnloadScene(TScene* /*scene*/, TPlayer* player, ProgressDelegate /*progress*/) override {
        return RunUnloading(player);
    }
};

}  // namespace VelmorGames
