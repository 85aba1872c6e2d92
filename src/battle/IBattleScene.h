#pragma once

#include <vector>

#include "battle/BattleTypes.h"
#include "platform/object/SceneObject.h"
#include "platform/rx/Signal.h"

namespace VelmorGames {

class Actor;
class UIGameView;
namespace Protocol {
struct S2CDuplicateBattleEndAck;
}

// What a battle player may ask of the scene that shows it, and what it tells it.
class IBattleScene {
public:
    virtual ~IBattleScene() = default;

    // Where slots' contents and large objects stand.
    virtual platform::SceneObject* GetPropRoot() = 0;
    // Where health bars hang, below its children "Red" and "Blue".
    virtual platform::SceneObject* GetAttachRoot() = 0;
    virtual bool BindMainCamera(platform::SceneObject* object) = 0;
    virtual platform::SceneObject* GetSceneObject() = 0;
    template <class T>
    std::vector<T*> GetComponentsInChildren(bool includeInactive) {
        return GetSceneObject()->template InChildren<T>(includeInactive);
    }
    virtual void OnBattleStateChanged(BattleState prevState, BattleState nextState) = 0;
    // Sets the program's time scale to the speed that was chosen.
    virtual void RefreshPlaySpeed() = 0;
    // The player holds a card over the field.
    virtual bool IsDragging() const { return false; }

    virtual void OnCrystalHurt() {}
    virtual void OnActorDied(Actor* /*died*/, Actor* /*killer*/) {}
    virtual void OnRemainingHeroCountChanged(int /*remaining*/) {}
    // The server's answer to the battle's result. It may be a refusal.
    virtual void ShowGameResult(const Protocol::S2CDuplicateBattleEndAck& /*ack*/) {}

    // For objects of the level: a hero comes or leaves, with its cell; a frame of play in ms.
    platform::Signal<Actor*, platform::Int2> OnActorPutOn, OnActorPutOff;
    platform::Signal<int, int> OnBattlePlaying;
};

// What a replay asks of the scene that shows it.
class IRecordable {
public:
    virtual ~IRecordable() = default;
    virtual platform::SceneObject* GetPropRoot() = 0;
    virtual void SetGameView(UIGameView* view) = 0;
};

}  // namespace VelmorGames
