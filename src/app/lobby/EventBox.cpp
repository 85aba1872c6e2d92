/*
 * Keeps one sign in the grid for each open event and each time-limited offer that EventOf turns
 * into an item. BindLimitEvent fills the grid at the start; after that, changes in Me and the end
 * command of each event add or remove single signs. m_signs holds references to the clones, and
 * Remove drops those whose object is gone. Changes end in Fit, which adapts the box to its new
 * height.
 */
#include "app/lobby/EventBox.h"

#include <algorithm>

#include "app/lobby/SideBox.h"
#include "platform/object/UiRect.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"

namespace VelmorGames {
namespace {

constexpr float MOST_HEIGHT = 1130;  // canvas units

}  // namespace

void EventBox::Describe(Description& d) {
    VELMOR_LINKS(d, leftGrid);
    d.Template("objLimitItem", objLimitItem);
}

void EventBox::OnStarted() {
    Me& me = *Me::Instance();
    BindLimitEvent();
    me.OnOpenInfoChanged
        .Subscribe(
            [this](int32_t operate, const EventInfo::OpenInfo& info) { OnOpenInfoChanged(operate, info); })
        .EndWith(Disposer());
    me.OnTimeLimitPackageItemChanged.Subscribe([this](const auto&) { OnTimeLimitPackageItemChanged(); })
        .EndWith(Disposer());
}

void EventBox::BindLimitEvent() {
    // The partition moves events that are not in popup mode to the front and keeps the order
    // within both groups: popup A, plain B, popup C, plain D become B, D, A, C.
    std::vector<EventItem> events = OpenEvents();
    // The first week goes first.
    std::ranges::stable_partition(events, [](const EventItem& event) { return !event->IsPopupMode(); });
    for (const EventItem& event : events)
        AddActivityListItemItem(event);
    for (const auto& [endTime, offer] : Me::Instance()->Events.TimeLimitPackageItems)
        if (const EventItem event = EventOf(*offer)) AddActivityListItemItem(event);
    // Set before Fit, which has the side box take up its state.
    Me::Instance()->IsLobbyToolbarLeftOpened = true;
    Fit();
}

void EventBox::AddActivityListItemItem(const EventItem& event) {
    event->ActivityEndCmd.Subscribe([this](UIActivityListItemViewModel* ended) { OnEventLimtItemEnd(ended); })
        .EndWith(Disposer());
    UIActivityListItemView* const sign = Clone(objLimitItem.Get(), leftGrid.Get());
    m_signs.push_back(sign);
    sign->Object()->SetActive(true);
    sign->SetViewModelObject(event);
}

template <class Condition>
void EventBox::Remove(Condition isMeant) {
    // Only the first sign that matches is destroyed. The loop leaves the vector itself alone; the
    // emptied references are erased after it.
    for (const Ref<UIActivityListItemView>& sign : m_signs) {
        if (!sign || !isMeant(*sign->Model())) continue;
        sign->Object()->Destroy();
        break;
    }
    std::erase_if(m_signs, [](const Ref<UIActivityListItemView>& sign) { return !sign; });
    Fit();
}
void EventBox::OnEventLimtItemEnd(const UIActivityListItemViewModel* event) {
    // Compares addresses, not ids, so that of several offers with the same id just the one that
    // ended goes.
    Remove([event](const UIActivityListItemViewModel& sign) { return &sign == event; });
}

void EventBox::OnOpenInfoChanged(int32_t operate, const EventInfo::OpenInfo& info) {
    enum { ADDED = 0, REMOVED = 1 };
    // An operation other than these two changes no sign, and neither does an added event for which
    // EventOf gives null.
    const EventItem event = operate == ADDED ? EventOf(info) : nullptr;
    if (event) AddActivityListItemItem(event);
    if (operate == REMOVED) {
        Remove([&info](const UIActivityListItemViewModel& sign) {
            return sign.Id == static_cast<int>(info.Type);
        });
    }
    Fit();
}

// An offer that was bought has left the player model.
void EventBox::OnTimeLimitPackageItemChanged() {
    const auto& offers = Me::Instance()->Events.TimeLimitPackageItems;
    const auto isOffer = [](const UIActivityListItemViewModel& sign) {
        return sign.ActivityType() == UIActivityTypeEnum::ValuePackage;
    };
    // Walks over a copy, because OnEventLimtItemEnd erases from m_signs during the loop.
    for (const Ref<UIActivityListItemView>& sign : std::vector(m_signs)) {
        const UIActivityListItemViewModel& event = *sign->Model();
        if (isOffer(event) && !offers.Contains(event.OverTime)) OnEventLimtItemEnd(&event);
    }
    for (const auto& [endTime, offer] : offers) {
        // Offers are told apart by their end time. With signs for 100 and 200 and offers for 200
        // and 300, the first loop removes 100 and this one adds 300. The type is checked too, as
        // another event may end at the same time.
        const bool isShown =
            std::ranges::any_of(m_signs, [&, end = endTime](const Ref<UIActivityListItemView>& sign) {
                return isOffer(*sign->Model()) && sign->Model()->OverTime == end;
            });
        const EventItem event = isShown ? nullptr : EventOf(*offer);
        if (event) AddActivityListItemItem(event);
    }
    Fit();
}

// Many of them are smaller, so that they end above the buttons below.
void EventBox::Fit() {
    SideBox* const box = Object()->Get<SideBox>();
    if (!box) return;
    box->SlideBoxStateKeep();
    // The scale from the layout is read once. Reading it again after shrinking would make the box
    // smaller with each call.
    if (m_scale == 0) m_scale = Object()->LocalScale().x;
    // With a layout scale of 1, a height of 2260 gives 0.5, while 900 would give 1.26 and stays at
    // 1: the box never grows beyond its layout.
    const float scale = std::min(m_scale, MOST_HEIGHT / Object()->Rect()->Size().y);
    Object()->SetLocalScale({scale, scale, 1});
}

}  // namespace VelmorGames
