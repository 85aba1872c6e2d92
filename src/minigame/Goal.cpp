/*
 * Counts destroyed marbles by colour and shows the numbers. A counter signs up with the board when
 * it starts, and a goal takes it in through AddTargetCounter. When a marble is about to go, the
 * goal looks for counters of its colour and sends a flight to each, or counts at once where there
 * is none. An arriving flight calls Control, which finds the counters by the node it reached and
 * calls their OnCollected.
 */
#include "minigame/Goal.h"

#include "framework/util/Utils.h"
#include "minigame/MatchMarble.h"
#include "platform/motion/Tween.h"
#include "platform/ui/Label.h"
#include "ui/effects/ColoredSprite.h"

namespace VelmorGames::Marble {

// --- TargetCounter

void TargetCounter::Describe(Description& d) {
    d.Link("counter", counter)
        .Link("nodeTarget", nodeTarget)
        .Template("collectionEffect", collectionEffect, Optional);
    d.Field("itemColor", itemColor);
}

void TargetCounter::OnCreated() {
    animator = Object()->Get<ContentAnimator>();
}

void TargetCounter::OnStarted() {
    ShowValue("0");
    if (MatchMarble* const board = MatchMarble::Instance()) board->SubscribeGoal(this);
}

void TargetCounter::ShowValue(const std::string& text) {
    counter->SetText(text);
}

void TargetCounter::OnCollected() {
    ++m_count;
    ShowValue(std::to_string(m_count));
    m_hop.Complete();  // else it would begin, and end, at the size of a hop under way
    // Up to 1.25 and back again, 0.08 s each way: the two loops make one hop, and the number ends
    // at the size it began with.
    m_hop = Tween::To(counter.Get(), platform::TweenProperty::Scale, Vec3{1.25f, 1.25f, 1}, 0.08f)
                .SetLoops(2, platform::LoopKind::BackAndForth);
}

void TargetCounter::Complete() {
    complete = true;
    counter->Object()->SetActive(false);
    if (animator) animator->Play("Complete");
}

void TargetCounterColor::SetColor(ItemColor color) {
    itemColor = color;
    for (ColoredSprite* const sprite : Object()->InChildren<ColoredSprite>(true))
        sprite->SetColor(color, false);
}

void TargetCounterColor::OnStarted() {
    SetColor(itemColor);
    TargetCounter::OnStarted();
}

// --- ColorCollectionGoal

void ColorCollectionGoal::Describe(Description& d) {
    d.Template("counter", counter, Optional).Template("collectionEffect", collectionEffect, Optional);
}

void ColorCollectionGoal::Initialize() {
    sound = Object()->Get<ContentSound>();
    m_colorTarget.clear();
}

void ColorCollectionGoal::SubsribeToUpdate(TargetCounter* target) {
    counters.emplace_back(target);
    target->SetGoal(this);
}

void ColorCollectionGoal::AddTargetCounter(TargetCounter* target) {
    // The size before the counter is added is the place it will get: with two counters there, the
    // third is noted as 2.
    m_colorTarget[target->itemColor].push_back(static_cast<int>(counters.size()));
    SubsribeToUpdate(target);
}

void ColorCollectionGoal::OnSlotContentPrepareToDestroy(SimpleBall* ball) {
    if (!ball) return;
    // Goes through a copy, as OnCollected is virtual and could lead to a change of `counters`,
    // which would invalidate the loop's iterators.
    for (const Ref<TargetCounter>& target : std::vector<Ref<TargetCounter>>(counters)) {
        if (!target || target->itemColor != ball->color()) continue;
        // The goal's own effect only switches flights on; the one emitted is the counter's.
        CollectionEffect* const flight =
            collectionEffect ? MatchMarble::Emit(target->Flight(), ball->Object()->Position(), 1) : nullptr;
        if (!flight) {
            target->OnCollected();
            continue;
        }
        flight->SetItem(ball, ItemColor::Unknown);
        flight->SetTarget(target->NodeTarget());
        flight->Repaint(target->itemColor);
        // The flight may outlast the goal, so the handler holds a Ref and tests it on arrival
        // instead of relying on `this`.
        flight->OnReach
            .Subscribe([goal = Ref<ColorCollectionGoal>(this)](SceneObject* reached) {
                if (goal && reached) goal->Control(reached);
            })
            .ForGood();
        flight->Play();
    }
}

void ColorCollectionGoal::Control(const SceneObject* reached) {
    for (const Ref<TargetCounter>& target : std::vector<Ref<TargetCounter>>(counters)) {
        if (target && target->NodeTarget() == reached) target->OnCollected();
    }
}

void ColorCollectionGoal::Control() {
    std::erase_if(counters, [](const Ref<TargetCounter>& target) { return !target; });
}

std::string ColorCollectionGoal::GetName(std::string_view type) {
    return GetModeByName(type).empty() ? std::string() : Utils::NameFormat(type, "", postfix, true);
}
std::string_view ColorCollectionGoal::GetModeByName(std::string_view name) {
    return name == TypeName<ColorCollectionGoal>() ? TypeName<ColorCollectionGoal>() : std::string_view();
}

}  // namespace VelmorGames::Marble
