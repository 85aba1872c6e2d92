/*
 * Sorts the tween players below the object into groups by id and plays, stops and replays them by
 * group. CollectTweens fills m_groups; the calls that take an id reach it through FindGroup, while
 * OnUpdate and the position methods work on what has been collected so far. Tweens are held as Ref
 * and tested before use, so a player that has gone is skipped.
 */
#include "framework/util/TweenManager.h"

#include "platform/time/Time.h"

namespace VelmorGames {

void TweenManager::CollectTweens() {
    // Once a group exists the search is not repeated, so tweens added later stay out; if none was
    // found, the next call looks again.
    if (!m_groups.IsEmpty()) return;
    for (TweenPlayer* tween : Object()->InChildren<TweenPlayer>(true)) {
        if (!tween->TweenId().empty()) m_groups[tween->TweenId()].m_tweens.push_back(tween);
    }
}

TweenManager::Group* TweenManager::FindGroup(std::string_view id) {
    CollectTweens();
    return m_groups.Find(id);
}

void TweenManager::Play(const Group& group) {
    for (const Ref<TweenPlayer>& tween : group.m_tweens) {
        if (!tween) continue;
        tween->Restart();
        tween->PlayForward();
    }
}

void TweenManager::PlayForwardById(std::string_view playId) {
    if (const Group* const group = FindGroup(playId)) Play(*group);
}

void TweenManager::PlayForward() {
    CollectTweens();
    for (const auto& [id, group] : m_groups)
        Play(group);
}

void TweenManager::Stop(std::string_view playId) {
    Group* const group = FindGroup(playId);
    if (!group) return;
    for (const Ref<TweenPlayer>& tween : group->m_tweens) {
        if (tween) tween->Pause();
    }
    // A zero interval is what makes OnUpdate pass the group by.
    group->m_replayInterval = group->m_sinceReplay = 0;
}

void TweenManager::AddTimerAndAutoNextPlay(std::string_view tweenId, float playDeltaOneTime) {
    if (Group* const group = FindGroup(tweenId)) group->m_replayInterval = playDeltaOneTime;
}

void TweenManager::OnUpdate() {
    const float delta = Time::Delta().Seconds();
    for (const auto& [id, group] : m_groups) {
        if (group.m_replayInterval <= 0) continue;
        group.m_sinceReplay += delta;
        if (group.m_sinceReplay < group.m_replayInterval) continue;
        Play(group);
        // The overshoot is dropped: at 0.3 seconds a frame, an interval of 1 replays every 1.2
        // seconds.
        group.m_sinceReplay = 0;
    }
}

float TweenManager::FullPosition() const {
    for (const auto& [id, group] : m_groups) {
        for (const Ref<TweenPlayer>& tween : group.m_tweens) {
            if (tween) return tween->FullPosition();
        }
    }
    return 0;
}

void TweenManager::SetFullPosition(float seconds) {
    for (const auto& [id, group] : m_groups) {
        for (const Ref<TweenPlayer>& tween : group.m_tweens) {
            if (tween) tween->SetFullPosition(seconds);
        }
    }
}

}  // namespace VelmorGames
