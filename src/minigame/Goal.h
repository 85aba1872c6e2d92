#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/ILiveContent.h"
#include "framework/util/TypeName.h"
#include "minigame/Ball.h"
#include "minigame/ParticleEffect.h"
#include "ui/effects/ColoredSprite.h"

namespace platform {
class Label;
}

namespace VelmorGames::Marble {

class ColorCollectionGoal;

// Counts the collected marbles of its colour, and shows how many.
class TargetCounter : public Component, public IAnimated {
    VELMOR_CLASS(TargetCounter);

    ItemColor itemColor = ItemColor::Uncolored;
    SceneObject* NodeTarget() const { return nodeTarget.Get(); }  // where its marbles fly to
    CollectionEffect* Flight() const { return collectionEffect.Get(); }
    int Count() const { return m_count; }
    bool IsCompleted() const { return complete; }

    void SetGoal(ColorCollectionGoal* goal) { mode = goal; }
    void ShowValue(const std::string& text);
    // Its work is done: the number goes.
    void Complete();

    std::vector<std::string> GetAnimationNames() const override { return {"Complete"}; }
    void OnCreated() override;
    virtual void OnCollected();

    void OnStarted() override;
    void Describe(Description& d) override;

private:
    Link<platform::Label> counter;
    Link<SceneObject> nodeTarget;
    Link<CollectionEffect> collectionEffect;  // optional: without it marbles count at once
    Ref<ContentAnimator> animator;
    Ref<ColorCollectionGoal> mode;
    Tween m_hop;  // of the number
    int m_count = 0;
    bool complete = false;
};

class TargetCounterColor : public TargetCounter, public IColored {
    VELMOR_CLASS(TargetCounterColor);

    ItemColor color() const override { return itemColor; }
    void SetColor(ItemColor color) override;

    void OnStarted() override;
};

// The board's goal: how many marbles of each colour were collected. It has no end.
class ColorCollectionGoal : public ILiveContent {
    VELMOR_CLASS(ColorCollectionGoal);

    static constexpr const char* postfix = "Goal";
    static constexpr const char* targetCount_parameter = "count";
    static constexpr const char* collectionSize_parameter = "count_{0}";
    static constexpr const char* collectionSize_XMLattribute = "count";

    void SubsribeToUpdate(TargetCounter* counter);
    void AddTargetCounter(TargetCounter* counter);
    void OnSlotContentPrepareToDestroy(SimpleBall* ball);
    // A flight has arrived there.
    void Control(const SceneObject* reached);
    // Forgets counters that have gone.
    void Control();
    void ForceUpdateCounters() { Control(); }

    bool IsComplete() const { return false; }
    bool IsFailed() const { return false; }
    int GetAssess(const SimpleBall* /*ball*/) const { return 0; }
    const Signal<>* GetControlEvent() const { return nullptr; }
    void ShowValue(TargetCounter* /*counter*/) {}
    // "Color Collection" for "ColorCollectionGoal"; "" for what is no goal.
    static std::string GetName(std::string_view type);
    // Its class name, or "" for an unknown one.
    static std::string_view GetModeByName(std::string_view name);

    const std::vector<Ref<TargetCounter>>& Counters() const { return counters; }

    void Initialize() override;
    void OnStarted() override { Add(this); }
    void Describe(Description& d) override;

private:
    std::vector<Ref<TargetCounter>> counters;
    std::map<ItemColor, std::vector<int>> m_colorTarget;  // places in `counters`
    Ref<ContentSound> sound;
    Link<TargetCounterColor> counter;         // templates, both optional
    Link<CollectionEffect> collectionEffect;  // without it marbles count at once
};

}  // namespace VelmorGames::Marble
