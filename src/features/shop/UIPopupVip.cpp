/*
 * Shows what each VIP level grants and lets the player collect its rewards. PrivilegesOf compares
 * a level with the one before it through the PRIVILEGES table, and UIVipInfoComponent draws the
 * result next to the level's rewards. Two popups share that component: UIPopupVipView turns
 * through the levels and tracks in PickedIds which rewards are taken, and UIPopupVipLevelupView
 * announces a new level. In the first, changes go into the model and are followed by MarkStale, so
 * that Refresh alone decides what is on show.
 */
#include "features/shop/UIPopupVip.h"

#include <algorithm>

#include "config/ConfigManager.h"
#include "framework/kernel/GameDefines.h"
#include "framework/util/Split.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/ScrollView.h"
#include "session/model/Card.h"
#include "session/model/Me.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {

using VipLevel = Template::VIPLevelTemplate;

namespace {

// Decides how ValueText writes a number. Visible has no number at all, as the privilege is either
// there or not.
enum class AdditionalType { AbsoluteValue, PercentValue, Visible, Time };
struct Privilege {
    // A pointer to a member, so one loop can read the same column from any level, as in
    // level.*one.m_column.
    int32_t VipLevel::* m_column;
    AdditionalType m_type;
    const char* m_key;
    bool m_isAdded = false;  // to what everybody has
};
// The order matters: privileges of equal status are listed in the order of this table.
constexpr Privilege PRIVILEGES[] = {
    {&VipLevel::HeroLimitIncrease, AdditionalType::AbsoluteValue, "UI_VIP_LEVEL_HERO_LIMIT", true},
    {&VipLevel::HangupGoldIncrease, AdditionalType::PercentValue, "UI_VIP_LEVEL_GOLD_INC", true},
    {&VipLevel::HangupHeroEXPIncrease, AdditionalType::PercentValue, "UI_VIP_LEVEL_HERO_EXP_INC", true},
    {&VipLevel::HangupLimitTime, AdditionalType::Time, "UI_VIP_LEVEL_HANG_UP_LIMIT"},
    {&VipLevel::QuickHangupLimit, AdditionalType::AbsoluteValue, "UI_VIP_LEVEL_FAST_HANGUP"},
    {&VipLevel::SingleBountyLimit, AdditionalType::AbsoluteValue, "UI_VIP_LEVEL_SINGLE_BOUNTY"},
    {&VipLevel::TeamBountyLimit, AdditionalType::AbsoluteValue, "UI_VIP_LEVEL_TEAM_BOUNTY"},
    {&VipLevel::PVPFreeLimit, AdditionalType::AbsoluteValue, "UI_VIP_LEVEL_PVP_FREE"},
    {&VipLevel::NormalMonthlyCardLevel, AdditionalType::AbsoluteValue, "UI_VIP_LEVEL_MONTH_CARD"},
    {&VipLevel::LuxuryMonthlyCardLevel, AdditionalType::AbsoluteValue, "UI_VIP_LEVEL_LUX_MONTH_CARD"},
    {&VipLevel::WildnessGoldIncrease, AdditionalType::PercentValue, "UI_VIP_LEVEL_MAZE_GLOD"},
    {&VipLevel::WildnessCoinIncrease, AdditionalType::PercentValue, "UI_VIP_LEVEL_MAZE_COIN"},
    {&VipLevel::BountyQuick, AdditionalType::Visible, "UI_VIP_LEVEL_UNLOCK_QUICKS"},
};

// Percentages are kept in hundredths, times in hours.
std::string ValueText(const Privilege& privilege, int value) {
    const std::string sign = privilege.m_isAdded ? "+" : "";
    switch (privilege.m_type) {
        case AdditionalType::AbsoluteValue:
            return sign + std::to_string(value);
        case AdditionalType::PercentValue:
            // Whole-number division drops the rest: 1500 becomes 15% and 1550 does too.
            return sign + Format("{0}%", value / 100);
        case AdditionalType::Visible:
            return "";
        case AdditionalType::Time: {
            const std::vector<std::string> units = Split(LanguageManager::GetText("COMMON_TIME_UNIT"), '|');
            // The units come from a translated text that may have fewer entries, so a missing one
            // gives an empty string instead of reading past the end.
            const auto unit = [&units](size_t i) { return i < units.size() ? units[i] : ""; };
            // Below a day the value stays in hours, so 12 is shown as 12. From 24 on it turns into
            // days with one decimal, so 36 becomes 1.5.
            return sign + (value < 24 ? Format("{0}{1}", value, unit(2))
                                      : Format("{0:N1} {1}", static_cast<float>(value) / 24, unit(1)));
        }
    }
    // Every case above returns, so only a value outside the enum gets here.
    return "";
}

}  // namespace

std::vector<VipPrivilege> PrivilegesOf(const VipLevel& level) {
    using Status = VipPrivilege::RuleStatus;
    const ConfigManager& config = ConfigManager::Instance();
    const VipLevel* const first = config.FindVIPLevelTemplate(0);
    // Levels 0 and 1 have nothing to compare with, so whatever they list counts as new.
    const VipLevel* const before = level.Level > 1 ? config.FindVIPLevelTemplate(level.Level - 1) : nullptr;
    std::vector<VipPrivilege> privileges;
    for (const Privilege& one : PRIVILEGES) {
        const int value = level.*one.m_column, earlier = before ? before->*one.m_column : 0;
        // Leaves out what a level doesn't grant and what is no different from level 0, since that
        // is no gain from VIP.
        if (value <= 0 || (first && value == first->*one.m_column)) continue;
        // Going from 0 to 5 is New, from 5 to 8 is Change, and from 8 to 8 is None. A value that
        // falls is None as well.
        const Status status = earlier < 1 ? Status::New : earlier < value ? Status::Change : Status::None;
        privileges.push_back({status, one.m_key, ValueText(one, value)});
    }
    // Puts higher Status values first, so the order of that enum's members decides the order on
    // screen. The sort is stable, which keeps the table's order within a status.
    std::ranges::stable_sort(privileges, std::greater(), &VipPrivilege::Status);
    return privileges;
}

// --- One level

void UIVipInfoComponent::Describe(Description& d) {
    VELMOR_LINKS(d, txtPrivilege, scrollRectRewards, scrollRectRules);
    d.Template("txtRule", txtRule)
        .Template("objItemPrefab", objItemPrefab)
        .Template("objCardPrefab", objCardPrefab);
    d.Field("itemScale", itemScale).Field("colorNew", colorNew).Field("colorNormal", colorNormal);
    d.Field("spNew", spNew).Field("spNormal", spNormal);
}

void UIVipInfoComponent::SetData(const VipLevel* level) {
    // A missing level leaves the earlier contents on show, so callers may pass the result of a
    // lookup straight in.
    if (!level) return;
    LabelTextX::SetTextKey(txtPrivilege, "UI_VIP_LEVEL_TITLE",
                           LabelTextX::GetString(std::to_string(level->Level), colorNew));
    BindRewards(*level);
    m_rules.Fill(txtRule.Get(), scrollRectRules->Content()->Object(), PrivilegesOf(*level),
                 [this](platform::Label& line, const VipPrivilege& privilege) {
                     using Status = VipPrivilege::RuleStatus;
                     const bool isNew = privilege.Status == Status::New,
                                isMore = privilege.Status == Status::Change;
                     // A raised privilege has only its value coloured, while a new one has its
                     // whole line coloured below.
                     const std::string value =
                         isMore ? LabelTextX::GetString(privilege.Value, colorNew) : privilege.Value;
                     line.SetText(LanguageManager::GetText(privilege.LanKey, value));
                     line.SetColour(isNew ? colorNew : colorNormal);
                     // The picture beside a line is optional in the template, so a line without
                     // one is still shown.
                     if (platform::Image* const sign = line.Object()->FirstInChildren<platform::Image>())
                         sign->Show(isNew ? spNew : spNormal);
                 });
    // Set after each fill, so that a level doesn't open where the last one was left scrolled.
    scrollRectRules->SetVerticalPosition(1);
}

// Sorts rewards by how they are drawn: heroes as cards, everything else as item tiles. A reward of
// another type, or one for which nothing could be created, is left out without a message.
void UIVipInfoComponent::BindRewards(const VipLevel& level) {
    using ItemType = Protocol::ItemChangeProto::ItemType;
    std::vector<std::shared_ptr<Card>> cards;
    std::vector<std::shared_ptr<Item>> items;
    for (const auto& reward : level.Rewardss) {
        const auto type = static_cast<ItemType>(reward.Type);
        if (type == ItemType::Hero) {
            if (const auto card = Card::CreateFromTemplate(reward.Id)) cards.push_back(card);
        } else if (type == ItemType::Equip) {
            if (const auto equip = Equip::Create(reward.Id)) items.push_back(equip);
        } else if (type == ItemType::Item || type == ItemType::Resource) {
            // Num is used only for items and resources. For a hero or a piece of equipment just
            // the id counts.
            if (const auto item = PackItem::Create(reward.Id, reward.Num)) items.push_back(item);
        }
    }
    // Both lists are placed under this one root, each with its own prefab.
    SceneObject* const root = scrollRectRewards->Content()->Object();
    const Vec3 scale{itemScale, itemScale, 1};
    m_cards.Fill(objCardPrefab.Get(), root, cards,
                 [&scale](UICardIconComponent& icon, const std::shared_ptr<Card>& card) {
                     icon.SetData(card);
                     icon.OnIconClicked = [](UICardIconComponent& tapped) { ShowCard(tapped.GetData()); };
                     icon.Object()->SetLocalScale(scale);
                 });
    m_items.Fill(objItemPrefab.Get(), root, items,
                 [&scale](ItemView& tile, const std::shared_ptr<Item>& item) {
                     tile.ShowItem(item);
                     tile.Object()->SetLocalScale(scale);
                 });
    scrollRectRewards->SetHorizontalPosition(0);
}

// --- All levels

void UIPopupVipView::Describe(Description& d) {
    VELMOR_LINKS(d, txtTitle, txtAfterLevel, btnGet, btnNext, btnPrevious, vipInfo);
    VELMOR_HANDLERS(d, PickRewardClick, OnNext, OnPrevious);
}

void UIPopupVipView::Bind() {
    UIPopupViewBase::Bind();
    // A player without VIP starts at level 1, since level 0 is only the base for comparison.
    Model()->CurrentVipLevel = std::max(1, Me::Instance()->PlayerInfo->VIPLevel);
    LoadPicked();
    // After a lost connection the list is fetched anew, as it may have changed in the meantime.
    WhenReconnected(*Model(), [this] { LoadPicked(); });
    MarkStale();
}

void UIPopupVipView::LoadPicked() {
    Look(*Model(), Network::VipRewardInfoReq(),
         [self = Ref<UIPopupVipView>(this)](const Protocol::S2CVipRewardInfoAck& reply) {
             // The reply can arrive when the popup is gone or has lost its model, so both are
             // tested before use.
             if (!self || !self->Model()) return;
             // Until the first reply PickedIds is unset, which keeps btnGet hidden and makes
             // PickRewardClick return at once.
             self->Model()->PickedIds = reply.PickedIds;
             self->MarkStale();
         });
}

void UIPopupVipView::Refresh() {
    const ConfigManager& config = ConfigManager::Instance();
    const int shown = Model()->CurrentVipLevel;
    // The last level isn't stored anywhere: it is the one after which no template is found.
    btnNext->Object()->SetActive(config.FindVIPLevelTemplate(shown + 1) != nullptr);
    btnPrevious->Object()->SetActive(shown > 1);
    const VipLevel* const level = config.FindVIPLevelTemplate(shown);
    // Appears only if the level exists, the picked list has come, there are rewards, and the
    // player has got that far. A player at level 3 who looks at level 4 sees the rewards without
    // the button.
    btnGet->Object()->SetActive(level && Model()->PickedIds && !level->Rewardss.empty() &&
                                Me::Instance()->PlayerInfo->VIPLevel >= shown);
    // The three buttons are settled by now, so they are right even for a level without a template.
    if (!level) return;
    vipInfo->SetData(level);
    LabelTextX::SetNumber(txtAfterLevel, shown);
    LabelTextX::SetTextKey(txtTitle, "UI_VIP_LEVEL_REWARD_TITLE",
                           LabelTextX::GetString(std::to_string(shown), vipInfo->colorNew));
    // A collected level keeps its button, but greyed out and with another text.
    const bool isPicked = Model()->PickedIds && std::ranges::count(*Model()->PickedIds, shown);
    btnGet->SetInteractable(!isPicked, "UI_WHY_DONE");
    btnGet->SetText(LanguageManager::GetText(isPicked ? "TEXT_PICKED" : "BUTTON_GET_REWARD"));
}

void UIPopupVipView::Turn(int levels) {
    const VipLevel* const level =
        ConfigManager::Instance().FindVIPLevelTemplate(Model()->CurrentVipLevel + levels);
    // Without a template for the target the page stays as it is, so turning past the last level
    // has no effect.
    if (!level) return;
    Model()->CurrentVipLevel = level->Level;
    MarkStale();
}

void UIPopupVipView::PickRewardClick() {
    constexpr ReplyTip TIPS[] = {{3, "UI_MSG_ALREADY_PICKED"}};
    // Kept for the reply, because the player may have turned to another level by then and
    // CurrentVipLevel would mark the wrong one.
    const int level = Model()->CurrentVipLevel;
    if (!Model()->PickedIds || std::ranges::count(*Model()->PickedIds, level)) return;
    Ask(Network::VipRewardPickReq(level), TIPS, [this, level](const Protocol::S2CVipRewardPickAck& reply) {
        // Noted locally, so the button changes at once without asking for the whole list again.
        Model()->PickedIds->push_back(level);
        MarkStale();
        UIScreenController::ShowPopupBonus(Item::CreateAll(reply.Changes));
    });
}

// --- A new level

void UIPopupVipLevelupView::Describe(Description& d) {
    VELMOR_LINKS(d, textConstClickSpace, textPrevLevel, textCurLevel, textPrevLevelName, textCurLevelName,
                 vipInfo);
}

void UIPopupVipLevelupView::Bind() {
    UIPopupViewBase::Bind();
    // The levels are written once here, as this popup has no Refresh: both have to be in the model
    // before it is bound.
    LabelTextX::SetNumber(textPrevLevel, Model()->OldLevel);
    LabelTextX::SetNumber(textCurLevel, Model()->NewLevel);
    LabelTextX::SetTextKey(textPrevLevelName, "UI_VIP_LEVEL_NAEM", Model()->OldLevel);
    LabelTextX::SetTextKey(textCurLevelName, "UI_VIP_LEVEL_NAEM", Model()->NewLevel);
    LabelTextX::SetLanguageText(textConstClickSpace, GameDefines::TEXT_CLICK_CLOSE);
    // Takes the level from PlayerInfo and not from NewLevel, so the player's data has to be up to
    // date before this popup opens.
    vipInfo->SetData(ConfigManager::Instance().FindVIPLevelTemplate(Me::Instance()->PlayerInfo->VIPLevel));
}

}  // namespace VelmorGames
