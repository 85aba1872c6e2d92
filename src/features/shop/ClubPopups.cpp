/*
 * Fills two popups around a club event: one sells the missing mileage of a club's ladder for
 * crystals, the other lists what a club's pass brings and starts its purchase. Both read their
 * view model in Bind, so it has to be filled before that, and both hand their season end to
 * CloseAfter. The first compares the price with the balance, asks the server and writes the new
 * score back into its model before it closes. The second leaves paying to the listeners of
 * PurchaseCmd and closes right after the command.
 */
#include "features/shop/ClubPopups.h"

#include <algorithm>
#include <cmath>

#include "config/ConfigManager.h"
#include "framework/services/DebugLogger.h"
#include "platform/ui/Button.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/core/Tips.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr ReplyTip NOT_ACCELERATED[] = {{2, "TEXT_CRYSTAL_LESS"}, {3, "UI_MSG_ACTIVITY_END"}};

void ShowBadge(int clubId, SceneObject* hero, SceneObject* mystery) {
    // The event id is the club id: 1011 lights the hero badge, 1012 the mystery badge, and with
    // another id both are off.
    hero->SetActive(clubId == static_cast<int>(BountyClub::Hero));
    mystery->SetActive(clubId == static_cast<int>(BountyClub::Mystery));
}

}  // namespace

// --- To the end of the ladder

void UIPopupAccelerateRewardsView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, objHeroBadge, objMysteryBadge, textMileage, textCost, btnAccelerate);
}

void UIPopupAccelerateRewardsView::Bind() {
    UIPopupViewBase::Bind();
    const UIPopupAccelerateRewardsViewModel& model = *Model();
    const auto* const club = ConfigManager::Instance().GetActivityChapter(model.ActivityChapterId);
    ShowBadge(model.ActivityChapterId, objHeroBadge.Get(), objMysteryBadge.Get());
    LabelTextX::SetNumber(textMileage, model.NeedMileage);
    textCost->SetText("");
    // The price is emptied and the button set before the early return below, so an event id
    // without a config row leaves a popup that names no price and can't be pressed.
    btnAccelerate->SetInteractable(club != nullptr);
    if (!club) return DebugLogger("Bounty").Error(Format("There is no club {0}.", model.ActivityChapterId));
    LabelTextX::SetCost(textCost, ResourceKind::Crystal, club->Price, {.m_format = true});
    CloseAfter(model.SeasonEnd, "UI_PVP_SEASON_OVER");
    // It may have been paid for when the connection was lost: the club shows it.
    WhenReconnected(*Model(), [this] { SetResult(DialogResult::Close); });
    // The price is captured by value, so the click compares the same number that the label got
    // here and needs no pointer into the config.
    btnAccelerate->Clicked.Subscribe([this, price = club->Price] { OnAccelerateClick(price); })
        .EndWith(Bindings());
}

void UIPopupAccelerateRewardsView::OnAccelerateClick(double price) {
    // A balance equal to the price is enough: at a price of 300, 299 crystals stop here and 300 go
    // on. The server can still refuse, and reply 2 in NOT_ACCELERATED carries the same text.
    if (price > static_cast<double>(Me::Instance()->PlayerInfo->Crystal()))
        return VelmorGames::ShowPrompt(HintSign::Gems, "TEXT_CRYSTAL_LESS");
    Accelerate();
}

void UIPopupAccelerateRewardsView::Accelerate() {
    Ask(Network::BountyClubSpeedUp(Model()->Type), NOT_ACCELERATED, [this](const auto& reply) {
        // The score is set before the result, so listeners to the property have the new value when
        // the popup closes.
        Model()->AccelerateScoreProperty.SetAndNotify(reply.Score);
        SetResult(DialogResult::OK);
    });
}

// --- The pass

std::vector<Goods> UIPopupAdvancedRewardsViewModel::AdvancedRewards(int clubId, int level,
                                                                    std::optional<int> score) {
    std::vector<Goods> rewards;
    // Steps are walked in config order and equal goods are added up: a step with 100 of a thing
    // and a later one with 50 of it give one entry with a Count of 150, at the place where it
    // first came up.
    for (const auto* const step :
         ConfigManager::Instance().FindBountyClubTemplateByActivityChapterId(clubId, level)) {
        // A step whose condition equals the score counts as reached: with a score of 200 and
        // conditions of 100, 200 and 300, the first two remain. Without a score no step is left
        // out.
        if (score && *score < step->Condition) continue;
        for (const auto& reward : step->AdvancedRewards) {
            Goods goods;
            goods.SetGoods(reward);
            const auto known = std::ranges::find_if(
                rewards, [&goods](const Goods& one) { return one.Type == goods.Type && one.Id == goods.Id; });
            // The cast to void gives both branches the same type, since push_back returns nothing.
            known == rewards.end() ? rewards.push_back(goods) : void(known->Count += goods.Count);
        }
    }
    return rewards;
}

void UIPopupAdvancedRewardsView::Describe(Description& d) {
    UIPopupViewBase::Describe(d);
    VELMOR_LINKS(d, objHeroBadge, objMysteryBadge, btnPurchase, txtPrice, objRewardsAtOnceRoot,
                 objRewardsRoot, objRewardsCurrentRoot);
    d.Template("objRewardItem", objRewardItem).Template("objRewardCurrentItem", objRewardCurrentItem);
}

void UIPopupAdvancedRewardsView::Bind() {
    UIPopupViewBase::Bind();
    const VelmorGames::ShopItem& pass = Model()->ShopItem;
    const auto show = [](UIListGoodsView& cell, const Goods& goods) { cell.Bind(goods); };
    CloseAfter(pass->SeasonEnd, "UI_PVP_SEASON_OVER");
    ShowBadge(pass->ActivityId, objHeroBadge.Get(), objMysteryBadge.Get());
    txtPrice->SetText(pass->PriceFormat());
    m_atOnce.Fill(objRewardItem.Get(), objRewardsAtOnceRoot.Get(), pass->Items,
                  [](UIListGoodsView& cell, const std::optional<Goods>& goods) {
                      if (goods) cell.Bind(*goods);
                  });
    // ActivityVar0 goes in as the level. No score is given here, so this list covers the whole
    // ladder; the next one adds ActivityVar1 as the score and keeps what is reached by now.
    m_all.Fill(objRewardItem.Get(), objRewardsRoot.Get(),
               Model()->AdvancedRewards(pass->ActivityId, pass->ActivityVar0), show);
    const std::vector<Goods> reached =
        Model()->AdvancedRewards(pass->ActivityId, pass->ActivityVar0, pass->ActivityVar1);
    m_current.Fill(objRewardCurrentItem.Get(), objRewardsCurrentRoot.Get(), reached, show);
    // The parent is switched instead of the root, so what surrounds the list disappears with it
    // when no step is reached.
    objRewardsCurrentRoot->Parent()->SetActive(!reached.empty());
    btnPurchase->Clicked
        .Subscribe([this] {
            Model()->PurchaseCmd.Execute(Model()->ShopItem);
            SetResult(DialogResult::OK);
        })
        .EndWith(Bindings());
}

}  // namespace VelmorGames
