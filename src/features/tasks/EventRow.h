#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "framework/mvvm/ViewBase.h"
#include "platform/input/Pointer.h"
#include "platform/template/Description.h"
#include "session/model/EventInfo.h"
#include "tables/players.h"
#include "ui/core/GainScreens.h"
#include "ui/core/UIMessageBoxController.h"
#include "ui/widgets/UIUpdateTimerUTC.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class UINewNotice;

std::span<const platform::EnumName<UIActivityTypeEnum>> EnumNames(UIActivityTypeEnum);

// An event that is open: the lobby's signs and the list of events show the same ones.
class UIActivityListItemViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIActivityListItemViewModel);

    // Of the table of events, which may lack it.
    explicit UIActivityListItemViewModel(int activityChapterId);
    // Those that have no row there: the first week, and offers that run out.
    explicit UIActivityListItemViewModel(UIActivityTypeEnum type) : m_type(type) {}

    UIActivityTypeEnum ActivityType() const { return Id > 0 ? UIActivityTypeEnum(Id) : m_type; }
    std::string Name() const;
    std::string Icon() const;  // "" for none
    bool IsPopupMode() const { return ActivityType() != UIActivityTypeEnum::RecruitTraining; }

    // Opens its page, or its screen.
    void Open();
    // It is over, or everything has been collected: it leaves the player model, and all lists.
    void End();
    Command<UIActivityListItemViewModel*> ActivityEndCmd;

    const int Id = 0;
    const Template::ActivityChapterTemplate* const Template = nullptr;
    int ShopId = 0;         // what an offer sells
    int64_t OverTime = 0;   // Unix milliseconds: the end that is told
    int64_t CloseTime = 0;  // when it leaves the lists
    bool IsActivityEnd = false;

private:
    UIActivityTypeEnum m_type{};
};

using EventItem = std::shared_ptr<UIActivityListItemViewModel>;

// Null for one that isn't listed: closed, unknown, or sold in the shop.
EventItem EventOf(const EventInfo::OpenInfo& info);
// Null for an offer that has run out, or whose goods nobody knows.
EventItem EventOf(const EventInfo::TimeLimitPackageInfo& offer);
// All that are open to the player, in the server's order and without offers. The first week stands last.
std::vector<EventItem> OpenEvents();

// One of them, with its picture, its red dot and the time that is left.
class UIActivityListItemView : public SampleView<UIActivityListItemViewModel>, public IPointerClick {
    VELMOR_CLASS(UIActivityListItemView);

    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void BindNewNotice();
    void SetTime(UIUpdateTimerUTC& timer, int64_t time, bool isShown);

    Link<UIUpdateTimerUTC> timerEnd, timerClose;
    Link<Label> textName;
    Link<platform::Image> icon;  // optional, as the next
    Link<UINewNotice> newNotice;
    Link<SceneObject> objMask, objEffectBg, rectText;
    bool hideUnLimitTime = false;  // else an event without an end says so
};

}  // namespace VelmorGames
