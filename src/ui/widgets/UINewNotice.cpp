/*
 * Shows a mark while the counts of the watched kinds of notice add up to more than zero.
 * UINewNotice holds the kinds and the style from the template and hands them to a
 * UINewNoticeComponent. That one reads the starting counts from RedDots, then follows
 * NewNoticeManager's changes and redraws after those that concern it. The EnumNames overloads pair
 * the enum values with their names as text.
 */
#include "ui/widgets/UINewNotice.h"

#include "platform/ui/Label.h"
#include "session/net/NewNoticeManager.h"
#include "ui/core/Links.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {

// The parameter only selects the overload by its type; its value isn't read.
std::span<const platform::EnumName<NewNoticeType>> EnumNames(NewNoticeType) {
    using T = NewNoticeType;
    // Static because the returned span points into the array, which has to outlive the call.
    // Templates write kinds by these names, so the spelling has to stay as it is, "DarwRewardItem"
    // included.
    static constexpr platform::EnumName<T> NAMES[] = {
        {T::Shop, "Shop"},
        {T::Friend, "Friend"},
        {T::Mail, "Mail"},
        {T::Task, "Task"},
        {T::GuildJoined, "GuildJoined"},
        {T::TaskDaily, "TaskDaily"},
        {T::TaskWeekly, "TaskWeekly"},
        {T::FastHangup, "FastHangup"},
        {T::FristChargeEvent, "FristChargeEvent"},
        {T::Activity, "Activity"},
        {T::BountyPersonReward, "BountyPersonReward"},
        {T::BountyTeamReward, "BountyTeamReward"},
        {T::MonumentMainDuplicate, "MonumentMainDuplicate"},
        {T::MonumentPvp, "MonumentPvp"},
        {T::MonumentWorldBoss, "MonumentWorldBoss"},
        {T::MonumentPower, "MonumentPower"},
        {T::MonumentCustemDuplicate, "MonumentCustemDuplicate"},
        {T::MateGroup, "MateGroup"},
        {T::TaskGuide, "TaskGuide"},
        {T::VipReward, "VipReward"},
        {T::CardLevelUp, "CardLevelUp"},
        {T::CardBreakthrough, "CardBreakthrough"},
        {T::CardEquipmentLevelup, "CardEquipmentLevelup"},
        {T::CardEquipmentBreak, "CardEquipmentBreak"},
        {T::DarwRewardItem, "DarwRewardItem"},
        {T::CardDarwNormal, "CardDarwNormal"},
        {T::CardDarwProfession, "CardDarwProfession"},
        {T::CardDarwAdvance, "CardDarwAdvance"},
        {T::CardHandbook, "CardHandbook"},
        {T::CardDarwFriendShip, "CardDarwFriendShip"},
        {T::MindlinkUnlock, "MindlinkUnlock"},
        {T::FriendAdd, "FriendAdd"},
        {T::NewChat, "NewChat"},
        {T::BorrowHero, "BorrowHero"},
        {T::NewFriend, "NewFriend"},
        {T::BorrowNotice, "BorrowNotice"},
        {T::ShopEnter, "ShopEnter"},
        {T::ShopDaily, "ShopDaily"},
        {T::ShopWeekly, "ShopWeekly"},
        {T::ShopMonthly, "ShopMonthly"},
        {T::ShopMonthCard, "ShopMonthCard"},
        {T::RecruitTrainingTaskDay1, "RecruitTrainingTaskDay1"},
        {T::RecruitTrainingTaskDay2, "RecruitTrainingTaskDay2"},
        {T::RecruitTrainingTaskDay3, "RecruitTrainingTaskDay3"},
        {T::RecruitTrainingTaskDay4, "RecruitTrainingTaskDay4"},
        {T::RecruitTrainingTaskDay5, "RecruitTrainingTaskDay5"},
        {T::Activity_1003, "Activity_1003"},
        {T::Activity_1011, "Activity_1011"},
        {T::Activity_1012, "Activity_1012"},
        {T::Activity_1030, "Activity_1030"},
    };
    return NAMES;
}

std::span<const platform::EnumName<UINewNoticeComponent::HotStyle>> EnumNames(
    UINewNoticeComponent::HotStyle) {
    using Style = UINewNoticeComponent::HotStyle;
    static constexpr platform::EnumName<Style> NAMES[] = {
        {Style::Help, "Help"}, {Style::Number, "Number"}, {Style::Point, "Point"}};
    return NAMES;
}

// --- UINewNoticeComponent

void UINewNoticeComponent::Describe(Description& d) {
    VELMOR_LINKS(d, objHotPoint, objHotPointNumber);
    VELMOR_LINKS(d, objHotHelp, lblHotNumber);
}

void UINewNoticeComponent::OnCreated() {
    if (NewNoticeManager* const notices = NewNoticeManager::Instance()) {
        // The lambda holds this, so EndWith ties the subscription to the component's Disposer.
        // Without a manager nothing is subscribed, and the counts stay as Bind read them.
        notices->OnChanged
            .Subscribe([this](NewNoticeType type, int count) { OnNewNoticeChanged(type, count); })
            .EndWith(Disposer());
    }
}

void UINewNoticeComponent::Bind(const std::vector<NewNoticeType>& types, HotStyle style) {
    hotStyle = style;
    for (const NewNoticeType type : types) {
        // A kind that is already there keeps its count, which OnNewNoticeChanged updates. Kinds
        // left out of a later list aren't removed and still count.
        if (!data_.Contains(type)) data_.Set(type, RedDots::Current().GetNewNoticeCount(type));
    }
    RefreshHotPoint();
}

void UINewNoticeComponent::OnNewNoticeChanged(NewNoticeType type, int count) {
    // News of kinds that were never bound must not enter the map, or they would join the sum.
    if (!data_.Contains(type)) return;
    data_.Set(type, count);
    RefreshHotPoint();
}

void UINewNoticeComponent::RefreshHotPoint() {
    // Mail 2 and Friend 3 give 5: style Number shows its dot with 5, and the other two marks stay
    // hidden. At a sum of 0 all three are hidden, whatever the style.
    int sum = 0;
    for (const auto& [type, count] : data_)
        sum += count;
    SetShown(objHotPoint, sum > 0 && hotStyle == HotStyle::Point);
    SetShown(objHotPointNumber, sum > 0 && hotStyle == HotStyle::Number);
    SetShown(objHotHelp, sum > 0 && hotStyle == HotStyle::Help);
    if (hotStyle == HotStyle::Number) LabelTextX::SetNumber(lblHotNumber, sum);
}

// --- UINewNotice

void UINewNotice::Describe(Description& d) {
    d.Field("m_Types", m_Types).Field("m_style", m_style);
    d.Link("newNoticeComponent", newNoticeComponent, Optional);
}

void UINewNotice::BindTypes() {
    // What the search finds is stored in the link, so later calls don't search again.
    if (!newNoticeComponent) newNoticeComponent.Set(Object()->FirstInChildren<UINewNoticeComponent>(true));
    // The kinds stay in m_Types, so a later call can still bind them.
    if (!newNoticeComponent) return m_logger.Error("Not find UINewNoticeComponent.");
    newNoticeComponent->Bind(m_Types, m_style);
}

void UINewNotice::AddNoticeType(NewNoticeType type) {
    m_Types.push_back(type);
    // Passes the whole list again, which is harmless because Bind skips kinds that it has. For the
    // same reason a kind added before OnStarted, or added twice, counts once.
    BindTypes();
}

}  // namespace VelmorGames
