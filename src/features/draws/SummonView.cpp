/*
 * Plays the bag's clips, sounds and effects for the steps of a draw. Play turns a step into one of
 * the methods below, each of which starts its clip through Act and then switches effects or
 * schedules a burst. A failure is the one step that ends by itself: OnUpdate waits for its clip
 * and goes back to Idle.
 */
#include "features/draws/SummonView.h"

#include "platform/audio/Audio.h"
#include "platform/graphics/Drawable.h"
#include "platform/motion/Clips.h"
#include "platform/rx/Timers.h"
#include "platform/ui/Canvas.h"
#include "ui/core/Links.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr float OUT_OF_SIGHT = 10000;
constexpr float FIRST_BURST = 0.9f, BURST_SECONDS = 3;

}  // namespace

Ref<SummonView> SummonView::m_instance;

void SummonView::Show() {
    if (m_instance) m_instance->Object()->SetLocalPosition({});
}
void SummonView::Hide() {
    // Moved away rather than switched off, so OnUpdate can still bring a failed bag back to Idle
    // meanwhile.
    if (m_instance) m_instance->Object()->SetLocalPosition({0, 0, OUT_OF_SIGHT});
}

void SummonView::Describe(Description& d) {
    VELMOR_LINKS(d, animator, effectRoot, idleEffectPrefab, objModel);
    d.Template("oepnEffectPrefab", oepnEffectPrefab, Optional).Field("sorting", sorting);
}

void SummonView::OnCreated() {
    m_instance = this;
    // The orders are noted before Resorting first changes them. It adds to these numbers each
    // time, so repeated calls don't pile up.
    for (Marble::SetSortingLayer* const sorted : Object()->InChildren<Marble::SetSortingLayer>(true))
        m_orders.emplace_back(sorted, sorted->SortingOrder());
}

void SummonView::OnUpdate() {
    if (m_isFailing && !animator->IsPlaying()) Idle();
}

void SummonView::Play(SummonStep step) {
    switch (step) {
        case SummonStep::Opened:
            return Open();
        case SummonStep::First:
            return Open2();
        case SummonStep::Next:
            return Open3();
        case SummonStep::Closed:
            return Idle();
        case SummonStep::Skipped:
            return Stop();
        case SummonStep::Failed:
            return Fail();
    }
}

void SummonView::Act(const char* clip) {
    // Any new clip calls off the wait for a failure's end, which is why Fail sets the flag only
    // after Act.
    m_isFailing = false;
    animator->Play(clip);
}
void SummonView::Idle() {
    Act("Idle");
    SetShown(idleEffectPrefab, true);
    SetShown(effectRoot, false);
}
void SummonView::Open() {
    Act("Open");
    platform::Audio::PlayTouch("bag", "opens");
    SetShown(effectRoot, true);
    SetShown(idleEffectPrefab, false);
}
void SummonView::Open2() {
    Act("Open2");
    // The first burst waits until the bag is open; the later ones come at once and hang on the bag
    // itself.
    Burst(effectRoot, FIRST_BURST);
}
void SummonView::Open3() {
    Act("Open3");
    Burst(Object(), 0);
}
void SummonView::Stop() {
    Act("Open_2_Idle");
    SetShown(effectRoot, false);
}
void SummonView::Fail() {
    Act("Fail");
    platform::Audio::PlayTouch("bag", "stays");
    m_isFailing = true;
}
void SummonView::Finish() {
    Act("Finish");
}

void SummonView::Burst(SceneObject* parent, float delay) {
    if (!oepnEffectPrefab) return;
    // The parent may be gone when the delay is over, so it is held as a Ref and checked again.
    After(this, delay, [this, parent = Ref<SceneObject>(parent)] {
        if (!parent) return;
        SceneObject* const burst = Clone(oepnEffectPrefab.Get(), parent.Get());
        burst->SetActive(true);
        burst->DestroyAfter(BURST_SECONDS);
    });
}

void SummonView::Resorting() {
    const Canvas* const canvas = Object()->InParents<Canvas>();
    // With an order of 5 on a canvas at 20, drawables get 25 and a sorter set up with 2 gets 27.
    // Sorters on another layer keep theirs.
    const int order = sorting.order + (canvas ? canvas->Order() : 0);
    for (platform::Drawable* const drawable : objModel->InChildren<platform::Drawable>())
        drawable->SetSorting(sorting.layerID, order);
    for (const auto& [sorted, ownOrder] : m_orders) {
        if (sorted && sorted->Sorting().layerID == sorting.layerID) sorted->SetSortingOrder(ownOrder + order);
    }
}

}  // namespace VelmorGames
