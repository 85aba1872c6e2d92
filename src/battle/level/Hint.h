#pragma once

#include "battle/level/SlotContents.h"
#include "platform/graphics/Drawable.h"

namespace VelmorGames {

class Actor;
class IBattleScene;
class ZoneManager;
struct SlotContentSetting;

// Marks a cell where the player had better put somebody: from a moment of the battle on, until a hero stands there,
// and again when he leaves. Without a moment it waits for the first one who leaves.
class Hint : public LevelContents::SlotModifier {
    VELMOR_CLASS(Hint);

    // Its "showTime".
    void SetContent(const SlotContentSetting& content);
    // Hides it, and listens from now on.
    void Bind(IBattleScene& scene, const ZoneManager& zones);
    // To the battle that is being played.
    void OnStarted() override;

private:
    void OnBattlePlaying(int delta);
    void OnActorPutOn(Actor* hero, Int2 cell);
    void OnActorPutOff(const Actor* hero);

    int m_showTime = 0;  // ms left
    Ref<Actor> m_actor;  // the last one who stood here
    Int2 m_cell;
};

// What is seen of one.
class HintLight : public platform::Drawable {
    VELMOR_CLASS(HintLight);
    void AddTo(platform::World& world) const override;
};

}  // namespace VelmorGames
