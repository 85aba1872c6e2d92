/*
 * Turns the table rows of an event into steps and shows each as an entry with rewards, a state and
 * a button. StepsOf builds the steps, ShowProgress hands them the server's records by id, and Show
 * condenses a record into two properties whose changes redraw the entry. For a check-in the finish
 * value is a time, and a countdown in the view makes the step ready when it has passed. Collecting
 * is left to whoever sets OnItemClicked; SetPicked then marks the step as collected.
 */
#include "features/tasks/ActivityTaskItem.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "framework/mvvm/MVVMKernelExtensions.h"
#include "framework/services/TimerUtil.h"
#include "framework/util/Split.h"
#include "platform/ui/Image.h"
#include "ui/core/Links.h"
#include "ui/core/Tips.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

using ItemType = Protocol::ItemChangeProto::ItemType;

// Items have a larger picture for the check-in beside their own.
std::string BigIconOf(const Goods& goods, int entryId) {
    // Equipment is named after the entry and other goods after themselves. Entry 7 gives
    // LoginAty_7.png, while an item with id 12 has each "12" in its icon path turned into
    // "LoginAty_12". An empty result means there is no large picture, and Refresh then keeps the
    // goods in the row.
    if (goods.Type == ItemType::Equip) return Format("UI/Thumbs/Item/LoginAty_{0}.png", entryId);
    if (goods.Type != ItemType::Item && goods.Type != ItemType::Resource) return "";
    const std::string id = std::to_string(goods.Id);
    return ReplaceAll(goods.Icon, id, "LoginAty_" + id);
}

}  // namespace

// --- Model

UIActivityTaskItemViewModel::UIActivityTaskItemViewModel(const Template::ActivityTemplate& row,
                                                         UIActivityTypeEnum type, int index)
    : Id(row.Id), Template(row), ItemType(type), Index(index), FinishValue(FinishConditionValue()) {}

void UIActivityTaskItemViewModel::Show(const Protocol::S2CActivityInfoAck::ActivityItemProto& progress) {
    // The flag and the values come before the properties: IsReady and IsPicked read them, and
    // whoever is notified reads the step again.
    m_isKnown = true;
    CurrentValue = progress.CurrentValue;
    FinishValue = progress.FinishValue;
    // For a check-in the clock has to be past FinishValue too. A day whose time is still ahead
    // gets no hot point, even if its CurrentValue already reaches that far.
    PickedCount = progress.PickedCount;
    const bool isToday = ItemType != UIActivityTypeEnum::LoginCheckIn ||
                         TimerUtil::CurDateTimeUnix() > static_cast<int64_t>(FinishValue);
    IsCompleteOrLockedProperty.SetAndNotify(IsPicked());
    IsHotPointLightProperty.SetAndNotify(!IsPicked() && IsReady() && isToday);
}
void UIActivityTaskItemViewModel::SetPicked() {
    // PickedCount stays as the server last told it, so IsPicked() doesn't change here. Views have
    // to read the property, and the next Show sets it from the count again.
    IsCompleteOrLockedProperty.SetAndNotify(true);
    IsHotPointLightProperty.SetAndNotify(false);
}
void UIActivityTaskItemViewModel::SetReady() {
    if (!m_isKnown || IsReady()) return;
    // Raising the value to the goal makes IsReady() true without a new record from the server. A
    // step the server hasn't told of is left alone above, since its goal is just the table's.
    CurrentValue = std::max(CurrentValue, FinishValue);
    IsHotPointLightProperty.SetAndNotify(!IsCompleteOrLockedProperty.Value());
}

std::string UIActivityTaskItemViewModel::Name() const {
    return LanguageManager::GetText(Template.TitleId);
}
UIShopPackageItemFinishConditionType UIActivityTaskItemViewModel::FinishConditionType() const {
    return UIShopPackageItemFinishConditionType(Template.FinishCondition ? Template.FinishCondition->Type
                                                                         : 0);
}
std::string UIActivityTaskItemViewModel::ProcessText() const {
    using Condition = UIShopPackageItemFinishConditionType;
    const Condition condition = FinishConditionType();
    if (condition == Condition::Integrate && ItemType == UIActivityTypeEnum::LoginCheckIn) return "";
    const bool countsParts = condition == Condition::Integrate || condition == Condition::Duplicate;
    // For these conditions the goal is shown in parts of the table's parameter: with CurrentValue
    // 3, FinishValue 50 and a parameter of 10 the text says 3 of 5. For other conditions it would
    // say 3 of 50. A parameter of 0 counts as 1, so nothing is divided by zero.
    const double part = countsParts && FinishConditionValue() != 0 ? FinishConditionValue() : 1;
    return Format("( {0}/{1} )", CurrentValue, FinishValue / part);
}
std::vector<Goods> UIActivityTaskItemViewModel::Rewards() const {
    std::vector<Goods> rewards;
    for (const auto& reward : Template.Rewards) {
        Goods& goods = rewards.emplace_back();
        // The goods must be filled in first, because BigIconOf reads their type, id and icon.
        goods.SetGoods(reward);
        if (ItemType == UIActivityTypeEnum::LoginCheckIn) goods.BigIcon = BigIconOf(goods, Id);
    }
    return rewards;
}

std::vector<ActivityStep> StepsOf(UIActivityTypeEnum type) {
    std::vector<ActivityStep> steps;
    // The index is the number of steps made so far, so it runs 0, 1, 2 in the table's order. A
    // step keeps a reference to its row and not a copy, so the configuration has to outlive it.
    for (const auto* const row : ConfigManager::Instance().GetActivities(static_cast<int>(type)))
        steps.push_back(
            std::make_shared<UIActivityTaskItemViewModel>(*row, type, static_cast<int>(steps.size())));
    return steps;
}
void ShowProgress(const std::vector<ActivityStep>& steps, const Protocol::S2CActivityInfoAck& reply) {
    for (const auto& progress : reply.Items) {
        const auto step = std::ranges::find(steps, progress.Id, &UIActivityTaskItemViewModel::Id);
        // A record without a matching step is ignored. A step without a record keeps its state,
        // and if it never had one it can't become ready.
        if (step != steps.end()) (*step)->Show(progress);
    }
}

// --- View

void UIActivityTaskItemView::Describe(Description& d) {
    SampleView::Describe(d);
    VELMOR_LINKS(d, textName, textNum, btnGet, objAlreadyPick, objActiveIndicator, objHotPoint,
                 objRewardsRoot);
    d.Template("objRewardItem", objRewardItem)
        .Link("timerCountDown", timerCountDown, Optional)
        .Link("imgActiveGet", imgActiveGet, Optional)
        .Link("imgIcon", imgIcon, Optional)
        .Link("objPopRewardsPanel", objPopRewardsPanel, Optional)
        .Link("objRewardsPopupRoot", objRewardsPopupRoot, Optional)
        .Link("objPopRewardsRoot", objPopRewardsRoot, Optional)
        .Link("objRewardsPopupShowRoot", objRewardsPopupShowRoot, Optional)
        .Template("objRewardPopItem", objRewardPopItem, Optional);
    d.Field("normalColor", normalColor).Field("activeColor", activeColor);
    VELMOR_HANDLERS(d, OnButtonGetClick);
}

void UIActivityTaskItemView::Bind() {
    SampleView::Bind();
    RefreshOn(Model()->IsCompleteOrLockedProperty, Model()->IsHotPointLightProperty);
    SetCountDown();
}

void UIActivityTaskItemView::SetCountDown() {
    if (!timerCountDown) return;
    // A started day counts as a whole one: 90,000 seconds are one full day and an hour, and 2 is
    // shown. Below 86,400 seconds the text changes to hours, minutes and seconds. The unit is the
    // second part of a text split at '|', or nothing if there is no second part.
    timerCountDown->OnGetDateString = [](TimeSpan left) {
        const auto seconds = static_cast<int>(left.Us() / 1'000'000);
        const int days = seconds / 86400;
        if (days < 1) return TimerUtil::FormatHMS(seconds);
        const std::vector<std::string> units = Split(LanguageManager::GetText("COMMON_TIME_UNIT"), '|');
        return Format("{0} {1} {2}", LanguageManager::GetText("UI_ACTIVITY_LOGIN_REWARDS_TIME"), days + 1,
                      units.size() > 1 ? units[1] : "");
    };
    timerCountDown->OnTimerEnd = [this](UIUpdateTimerUTC& timer) {
        timer.Object()->SetActive(false);
        Model()->SetReady();
    };
    // An earlier countdown may have hidden the timer when it ended. The callbacks are set before
    // the timer starts, so that they are in place even if the time has already passed.
    timerCountDown->Object()->SetActive(true);
    // The time is read once, at binding. Progress therefore has to be shown to the step before
    // that if the server's time is to count and not the table's.
    timerCountDown->SetEndTimeFromUTC(static_cast<int64_t>(Model()->FinishValue));
    timerCountDown->BeginUpdate();
}

void UIActivityTaskItemView::Refresh() {
    SampleView::Refresh();
    const UIActivityTaskItemViewModel& step = *Model();
    const std::vector<Goods> rewards = step.Rewards();
    // The property is asked and not IsPicked(), because SetPicked changes just the property.
    const bool isPicked = step.IsCompleteOrLockedProperty.Value(), isReady = !isPicked && step.IsReady();
    const bool isCheckIn = step.ItemType == UIActivityTypeEnum::LoginCheckIn;
    LabelTextX::SetTextValue(textName, step.Name());
    textName->SetColour(isCheckIn && isReady ? activeColor : normalColor);
    LabelTextX::SetTextValue(textNum, rewards.empty() ? "" : Format("X{0}", rewards.front().Count));
    objAlreadyPick->SetActive(isPicked);
    objHotPoint->SetActive(step.IsHotPointLightProperty.Value());
    objActiveIndicator->SetActive(isReady || (isPicked && !isCheckIn));
    // A day that hasn't come tells what it brings; a step that can't be reached yet shows a grey button.
    SetShown(btnGet.Get(), isCheckIn ? isReady : !isPicked);
    btnGet->SetInteractable(isReady, "UI_WHY_NOT_YET");
    SetShown(imgActiveGet, isReady);

    // Takes the first ShowRewardNum rewards, or fewer if there aren't that many: with 3 rewards
    // and the default of 1, one is shown.
    std::vector<Goods> shown(rewards.begin(),
                             rewards.begin() + std::min<std::ptrdiff_t>(ShowRewardNum, std::ssize(rewards)));
    if (imgIcon) {
        // A reward with a large picture goes to imgIcon and is then taken out of the row, so it
        // doesn't appear twice. Without an imgIcon all of them stay in the row.
        const auto hasBigIcon = [](const Goods& goods) { return !goods.BigIcon.empty(); };
        for (const Goods& goods : shown)
            if (hasBigIcon(goods)) ShowTexture(imgIcon, goods.BigIcon);
        std::erase_if(shown, hasBigIcon);
    }
    m_rewards.Fill(objRewardItem.Get(), objRewardsRoot.Get(), shown,
                   [this, isCheckIn](UIListGoodsView& cell, const Goods& goods) {
                       cell.Bind(goods);
                       // The day itself takes the touch.
                       if (isCheckIn) cell.OnItemClicked = [this](SceneObject*) { OnPointerClick({}); };
                   });
}

void UIActivityTaskItemView::OnPointerClick(const PointerEvent&) {
    // Recharge steps ignore a tap on the entry and are collected through the button alone. For the
    // others a tap collects what is ready; if it is collected or not ready yet, a check-in day
    // opens its reward panel and other steps do nothing.
    if (Model()->ItemType == UIActivityTypeEnum::CumulativeRecharge) return;
    const bool isPicked = Model()->IsCompleteOrLockedProperty.Value();
    if (isPicked || !Model()->IsReady()) {
        if (Model()->ItemType == UIActivityTypeEnum::LoginCheckIn) CreatePopRewardItems();
    } else if (OnItemClicked) {
        OnItemClicked(*Model());
    }
}
void UIActivityTaskItemView::OnButtonGetClick() {
    // Readiness isn't tested here: it relies on Refresh, which keeps the button from being pressed
    // until the step is ready.
    if (OnItemClicked) OnItemClicked(*Model());
}

void UIActivityTaskItemView::CreatePopRewardItems() {
    if (!objPopRewardsPanel || !objRewardsPopupRoot || !objRewardPopItem) return;
    // A tap while the panel is open closes it. Where entries share one panel, that holds for a tap
    // on another entry too, so it takes a second tap to see that one's rewards.
    if (objPopRewardsPanel->IsActive()) return objPopRewardsPanel->SetActive(false);
    const std::vector<Goods> rewards = Model()->Rewards();
    if (rewards.empty()) return;
    objRewardsPopupRoot->DestroyChildren();  // another day's
    m_allRewards.Fill(objRewardPopItem.Get(), objRewardsPopupRoot.Get(), rewards,
                      [](UIListGoodsView& cell, const Goods& goods) { cell.Bind(goods); });
    if (objPopRewardsRoot && objRewardsPopupShowRoot) {
        // The panel is first put under objPopRewardsRoot with its local placement reset, which
        // moves it to this entry. It then changes to the other parent with its world placement
        // kept, so it stays at that spot. It is activated last and isn't seen on the way.
        objPopRewardsPanel->SetParent(objPopRewardsRoot, Keep::Local);
        objPopRewardsPanel->ResetLocal();
        objPopRewardsPanel->SetParent(objRewardsPopupShowRoot, Keep::World);
    }
    objPopRewardsPanel->SetActive(true);
}

}  // namespace VelmorGames
