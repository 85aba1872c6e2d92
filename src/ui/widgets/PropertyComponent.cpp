/*
 * Shows how much the player has of one resource and keeps the label up to date. A table has a row
 * for each known kind, with how to read the number, which signal to follow and how to write it.
 * Bind writes the present number and subscribes; later changes reach OnValueChanged, which counts
 * up to them or writes them at once. Both ways end in Write, which remembers the last number as
 * the start of the next count. The countdown variant adds a tick each second that reads the shared
 * EnergyCountdown.
 */
#include "ui/widgets/PropertyComponent.h"

#include <algorithm>
#include <iterator>

#include "config/Kinds.h"
#include "framework/services/TimerUtil.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "ui/core/Tips.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

// Short is LabelTextX::Format, as in 12K, and Digits the full number. Never leaves the label
// alone, though the number is still remembered.
enum class Written { Short, Digits, Time, Never };

// What the widget needs to know about one kind. Null functions mean that there is nothing to read
// or follow. Plain function pointers let the table be constexpr.
struct ResourceRow {
    ResourceKind m_kind;
    const char* m_name;
    Written m_written;
    int m_tipsItem;  // 0: none
    int64_t (*m_value)(PlayerInfo&);
    Subscription (*m_follow)(PlayerInfo&, PropertyComponent*);
};

// `Event` is a member signal of (old, new).
template <auto Event>
Subscription Follow(PlayerInfo& info, PropertyComponent* widget) {
    // The widget is held as a bare pointer, so the subscription must not outlive it. Bind ties it
    // to the widget's Disposer for that.
    return (info.*Event).Subscribe([widget](auto old, auto value) { widget->OnValueChanged(old, value); });
}
template <auto Number>
int64_t Read(PlayerInfo& info) {
    return (info.*Number)();
}

// Makes a row with its own Read and Follow. The kind's name is taken from KIND, while the number
// may be called otherwise: Wing reads ArenaInvitation.
#define VELMOR_RESOURCE(KIND, NUMBER, EVENT, WRITTEN, ITEM) \
    {ResourceKind::KIND, #KIND, Written::WRITTEN, ITEM, Read<&PlayerInfo::NUMBER>, Follow<&PlayerInfo::EVENT>}

using namespace GameDefines;
// None has to stay first, as RowOf falls back on it. Energy and ResourseStageEnergy read the same
// number but remain two kinds, because the countdown tells them apart.
constexpr ResourceRow RESOURCES[] = {
    {ResourceKind::None, "None", Written::Never, 0, nullptr, nullptr},
    VELMOR_RESOURCE(Gold, Gold, OnGoldChanged, Short, GOOD_ITEM_ID),
    VELMOR_RESOURCE(Crystal, Crystal, OnCrystalChanged, Digits, CRYSTAL_ITEM_ID),
    VELMOR_RESOURCE(Energy, Energy, OnEnergyChanged, Never, 0),
    VELMOR_RESOURCE(Contribution, GuildContribution, OnGuildContributionChanged, Short, 0),
    VELMOR_RESOURCE(Wing, ArenaInvitation, OnArenaInvitationChanged, Never, 0),
    VELMOR_RESOURCE(Reputation, ArenaReputation, OnArenaReputationChanged, Short, 0),
    VELMOR_RESOURCE(HeroExp, HeroExp, OnHeroExpChanged, Short, HERO_EXP_ITEM_ID),
    VELMOR_RESOURCE(MagicCrystal, MagicCrystal, OnMagicCrystalChanged, Short, MAGIC_CRYSTAL_ITEM_ID),
    VELMOR_RESOURCE(MindCrystal, MindCrystal, OnMindCrystalChanged, Short, MIND_CRYSTAL_ITEM_ID),
    VELMOR_RESOURCE(FriendShip, FriendShipValue, OnFriendshipPointChanged, Short, FRIEND_SHIP_ITEM_ID),
    VELMOR_RESOURCE(SummonCrystal, SummonCrystal, OnSummonCrystalChanged, Short, SUMMON_CRYSTAL_ITEM_ID),
    VELMOR_RESOURCE(SummonProfessionCrystal, SummonProfessionCrystal, OnSummonProfessionChanged, Short,
                    SUMMON_PROFESSION_ITEM_ID),
    VELMOR_RESOURCE(Trial, TrialCoin, OnTrialContributionChanged, Short, 0),
    VELMOR_RESOURCE(ChallengeCount, FriendBossChallengeCount, OnFriendBossChallengeCountChanged, Never, 0),
    VELMOR_RESOURCE(SkinChip, SkinChipCount, OnSkinChipCountChanged, Short, 0),
    VELMOR_RESOURCE(TechPoint, TechPointCount, OnTechPointCountChanged, Short, 0),
    VELMOR_RESOURCE(Token, TokenCurrency, OnTokenCountChanged, Never, 0),
    VELMOR_RESOURCE(SkipTime, BattleSkipTime, OnBattleSkipTimeChanged, Time, 0),
    VELMOR_RESOURCE(PeakWing, ArenaPeakInvitation, OnArenaPeakInvitationChanged, Never, 0),
    VELMOR_RESOURCE(PeakReputation, ArenaPeakReputation, OnArenaPeakReputationChanged, Short, 0),
    VELMOR_RESOURCE(WashingPoint, RuneWashingPoint, OnRuneWashingPointChanged, Short, 0),
    VELMOR_RESOURCE(WashingLock, RuneWashingLock, OnRuneWashingLockChanged, Short, 0),
    VELMOR_RESOURCE(WorldHeart, WorldHeart, OnWorldHeartChanged, Short, 0),
    VELMOR_RESOURCE(ResourseStageEnergy, Energy, OnEnergyChanged, Never, 0),
    VELMOR_RESOURCE(CommemorativeBadges, CommemorativeBadges, OnCommemorativeBadgesChanged, Short,
                    COMEMORATIVE_BADGES_ITEM_ID),
    VELMOR_RESOURCE(CorePower, CorePower, OnCorePowerChanged, Short, CORE_POWER_ITEM_ID),
    VELMOR_RESOURCE(ResetCrystal, ResetCrystal, OnResetCrystalChanged, Short, RESET_CRYSTAL_ITEM_ID),
};
#undef VELMOR_RESOURCE

// A kind without a row gets that of None, so callers needn't check the result, only its functions.
const ResourceRow& RowOf(ResourceKind kind) {
    const auto* const row = std::find_if(std::begin(RESOURCES), std::end(RESOURCES),
                                         [kind](const ResourceRow& known) { return known.m_kind == kind; });
    return row == std::end(RESOURCES) ? RESOURCES[0] : *row;
}

constexpr const char* NO_TIME = "00:00:00";

}  // namespace

std::span<const platform::EnumName<ResourceKind>> EnumNames(ResourceKind) {
    // Built at the first call and static, so the span stays valid. Taking the names from RESOURCES
    // keeps the two from drifting apart; a kind without a row has no name.
    static const std::vector<platform::EnumName<ResourceKind>> names = [] {
        std::vector<platform::EnumName<ResourceKind>> all;
        for (const ResourceRow& row : RESOURCES)
            all.push_back({row.m_kind, row.m_name});
        return all;
    }();
    return names;
}

void PropertyComponent::Describe(Description& d) {
    d.Field("propertyType", propertyType).Link("lblProperty", lblProperty, Optional);
    d.Link("btnAdd", btnAdd, Optional);
}

void PropertyComponent::OnCreated() {
    ViewComponent::OnCreated();
    if (btnAdd) btnAdd->Clicked.Subscribe([this] { OnAddClick.Raise(); }).EndWith(Disposer());
}

void PropertyComponent::SetText(std::string_view text) const {
    if (lblProperty) lblProperty->SetText(std::string(text));
}

void PropertyComponent::Bind(IViewBase& view) {
    ViewComponent::Bind(view);
    // Comes before the early return, so that a widget bound anew with nothing to read doesn't go
    // on following its old number.
    m_changes.End();
    const ResourceRow& row = RowOf(propertyType);
    PlayerInfo* const info = Me::Instance() ? Me::Instance()->PlayerInfo.get() : nullptr;
    // The label keeps its text here, which leaves it free for SetText.
    if (!row.m_value || !info) return;
    // A count still running would write its older numbers over the one that follows.
    m_counting.Stop();
    // Sets m_written as well, from which the first rise will count.
    Write(row.m_value(*info));
    m_changes = row.m_follow(*info, this);
    m_changes.EndWith(Disposer());
}

void PropertyComponent::Unbind(IViewBase& view) {
    ViewComponent::Unbind(view);
    // Ends the following only; the label keeps its text, and the next Bind subscribes again.
    m_changes.End();
}

void PropertyComponent::OnValueChanged(int64_t /*old*/, int64_t value) {
    constexpr float SECONDS = 0.5f;
    // Stopping first leaves m_written at the number now on the label, so that a second rise goes
    // on from there without a jump.
    m_counting.Stop();
    // A reconnection fills the model anew, from nothing, while the player still sees what he has.
    const int64_t seen = m_written;
    // Only a rise on an active object is counted. A fall, an equal number or a hidden widget is
    // written at once.
    if (value <= seen || !Object()->IsActive()) return Write(value);
    m_counting = platform::Tween::Run(this, SECONDS, [this, seen, value](float share) {
        // From 100 to 300, a share of 0.5 writes 200. The end writes the value itself, so that
        // rounding can't leave the label short of it.
        Write(share < 1 ? seen + static_cast<int64_t>(static_cast<double>(value - seen) * share) : value);
    });
    // The half second stays the same when the game's time is slowed or stopped.
    m_counting.IgnoreTimeScale();
}

void PropertyComponent::Write(int64_t value) {
    // Kept before the label is looked at, so that widgets without one, and kinds that are never
    // written, remember their number too.
    m_written = value;
    if (!lblProperty) return;
    switch (RowOf(propertyType).m_written) {
        case Written::Short:
            return LabelTextX::SetShortNumber(lblProperty, value);
        case Written::Digits:
            return LabelTextX::SetNumber(lblProperty, value);
        case Written::Time:
            // The number is taken as seconds and has to fit an int.
            return lblProperty->SetText(TimerUtil::FormatHMS(static_cast<int>(value)));
        case Written::Never:
            return;
    }
}

void PropertyComponent::OnPointerDown(const PointerEvent& /*event*/) {
    // An item of 0 means that the kind has no tips, and the press does nothing.
    if (const int item = RowOf(propertyType).m_tipsItem) ShowItemTips(item, Object());
}

void PropertyComponent::OnPointerUp(const PointerEvent& /*event*/) {
    HideItemTips();
}

// --- Countdown

void PropertyCountdownComponent::Describe(Description& d) {
    PropertyComponent::Describe(d);
    d.Link("textCountdownTimer", textCountdownTimer);
    d.Handler("OnShowOrHideClick", &PropertyCountdownComponent::OnShowOrHideClick);
}

void PropertyCountdownComponent::Bind(IViewBase& view) {
    PropertyComponent::Bind(view);
    textCountdownTimer->SetText(NO_TIME);
    // Ends the timer of an earlier Bind, or two would tick side by side. NO_TIME stands on the
    // label until the first tick.
    m_ticks.End();
    m_ticks = Every(this, 1, [this] { Tick(); });
    if (view.ViewModelObject()) view.ViewModelObject()->AddBinding(m_ticks);
}

// Zero for other kinds, and while there is no EnergyCountdown. Tick takes zero as nothing left to
// wait for.
TimeSpan PropertyCountdownComponent::Left() const {
    const EnergyCountdown* const energy = EnergyCountdown::Instance;
    return energy && propertyType == ResourceKind::ResourseStageEnergy ? energy->CooldownTime : TimeSpan();
}

// IsShow belongs to the shared EnergyCountdown, not to this widget, so widgets of this kind show
// or hide their countdown together.
bool PropertyCountdownComponent::IsCountdownShown() const {
    const EnergyCountdown* const energy = EnergyCountdown::Instance;
    return energy && propertyType == ResourceKind::ResourseStageEnergy && energy->IsShow;
}

void PropertyCountdownComponent::Tick() {
    const TimeSpan left = Left();
    // The label's parent is what gets hidden, so whatever else stands in it goes too. This needs
    // the label to have a parent made for it.
    SceneObject* const box = textCountdownTimer->Object()->Parent();
    if (left == TimeSpan()) {
        SetShown(box, false);
        return textCountdownTimer->SetText(NO_TIME);
    }
    SetShown(box, IsCountdownShown());
    // Parts of a second are cut: 125.9 seconds become 2 minutes and 5 seconds. Hours aren't split
    // off, so 3725 seconds are passed on as 62 and 5.
    const auto seconds = static_cast<int>(left.Us() / 1'000'000);
    textCountdownTimer->SetText(TimerUtil::FormatMS(seconds / 60, seconds % 60));
}

void PropertyCountdownComponent::OnShowOrHideClick() {
    if (IsCountdownShown() && Left() == TimeSpan()) return;
    if (propertyType == ResourceKind::Energy && EnergyCountdown::Instance)
        EnergyCountdown::Instance->IsShow = !IsCountdownShown();
}

}  // namespace VelmorGames
