/*
 * Shows the event for a first purchase: a hero, the rewards beside him, and one button that
 * collects or leads to the shop. Bind shows the first step as it is known, then asks the server,
 * whose reply sets only the button anew. SetViewModel sets canPick together with the caption, and
 * OnActionClick goes by that flag. Collecting runs through the board, whose NetRespCmd then locks
 * the button and closes the page.
 */
#include "features/tasks/UIActivityFirstCharge.h"

#include <algorithm>

#include "features/draws/UIGetBonus.h"
#include "framework/kernel/GameManager.h"
#include "session/model/Card.h"
#include "session/model/Item.h"
#include "session/requests/ShopRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/LobbyPanelType.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

// The cells in the column. HeroOf looks one place further, as the hero may stand fifth and then
// gets no cell.
constexpr size_t MOST_REWARDS = 4;
constexpr auto FIRST_CHARGE = Protocol::OperateTypeEnum::FirstChargePackage;

// The last one of the first five.
int HeroOf(const std::vector<Goods>& rewards) {
    using ItemType = Protocol::ItemChangeProto::ItemType;
    // Stays 0 without a hero. The loop does not stop at the first: with heroes in the first and
    // the fifth place the fifth wins, and a sixth is not looked at.
    int hero = 0;
    for (size_t i = 0; i < std::min(rewards.size(), MOST_REWARDS + 1); ++i)
        if (rewards[i].Type == ItemType::Hero || rewards[i].Type == ItemType::AssignHero)
            hero = rewards[i].Id;
    return hero;
}

}  // namespace

void UIActivityFirstChargeComponent::Describe(Description& d) {
    ActivityPage::Describe(d);
    m_hero.Describe(d);
    VELMOR_LINKS(d, btnAction, textButtonAction, objModel, rewardColumn);
    d.Template("itemReward", itemReward);
    VELMOR_HANDLERS(d, OnActionClick, OnGetReward);
}

void UIActivityFirstChargeComponent::Bind() {
    ActivityPage::Bind();
    if (!Board()) return;
    m_packages = StepsOf(Board()->ActionTypeProperty.Value());
    // Has to be false until a step was read, because OnActionClick takes m_packages.front()
    // whenever it is true.
    canPick = false;
    m_hero.Show(nullptr);
    objModel->SetActive(false);
    Board()
        ->NetRespCmd
        .Subscribe([this] {
            // Keeps another click from sending the same request again.
            canPick = false;
            btnAction->SetInteractable(false, "UI_WHY_DONE");
            Board()->CloseCmd.Execute(DialogResult::OK);
        })
        .EndWith(Bindings());
    // Everything below takes the first step, so an empty list ends here with the button hidden and
    // no request.
    if (m_packages.empty()) return SetShown(btnAction.Get(), false);
    SetModel(*m_packages.front());
    SetViewModel(*m_packages.front());
    Look(*Board(), Network::NetActivityInfo(FIRST_CHARGE),
         [self = Ref<UIActivityFirstChargeComponent>(this)](const auto& reply) {
             if (!self) return;
             ShowProgress(self->m_packages, reply);
             // The hero and the cells stay as SetModel made them; only progress has come with the
             // reply.
             self->SetViewModel(*self->m_packages.front());
         });
}

void UIActivityFirstChargeComponent::SetModel(const UIActivityTaskItemViewModel& package) {
    std::vector<Goods> rewards = package.Rewards();
    const std::shared_ptr<Card> hero = Card::CreateFromTemplate(HeroOf(rewards));
    m_hero.Show(hero.get());
    // Without a hero the place for his model is hidden, and the board's card is set to null below.
    objModel->SetActive(hero != nullptr);
    Board()->ReactivePropertyCard.SetAndNotify(hero);  // his model follows
    // Cut only now, after HeroOf has seen the fifth reward. The minimum keeps a shorter list from
    // being filled up with empty goods.
    rewards.resize(std::min(rewards.size(), MOST_REWARDS));
    m_rewards.Fill(itemReward.Get(), rewardColumn.Get(), rewards,
                   [](UIListGoodsView& cell, const Goods& reward) { cell.Bind(reward); });
}
void UIActivityFirstChargeComponent::SetViewModel(const UIActivityTaskItemViewModel& package) {
    canPick = package.IsReady();
    SetShown(btnAction.Get(), !package.IsPicked());
    LabelTextX::SetLanguageText(textButtonAction,
                                canPick ? LanguageManager::BUTTON_COLLECT : LanguageManager::BUTTON_GO);
}

void UIActivityFirstChargeComponent::OnActionClick() {
    if (canPick) {
        // The step exists here: canPick becomes true only in SetViewModel, which is called with
        // the first step. Its id is stored before the command starts.
        Board()->TaskItemId = m_packages.front()->Id;
        return Board()->PickCmd.Execute(FIRST_CHARGE);
    }
    Board()->CloseCmd.Execute(DialogResult::Close);
    // The shop belongs to the lobby's bar, which other screens cover.
    RevokeToBottom([] {
        // The lobby is looked up when the callback runs, not at the click. Without one the shop
        // does not open.
        if (ILobbyPanels* const lobby = GameManager::GetActiveScene<ILobbyPanels>())
            lobby->OpenScreen("UIShop", nullptr, false);
    });
}

void UIActivityFirstChargeComponent::OnGetReward(int id) {
    constexpr ReplyTip TIPS[] = {{2, "UI_MSG_NO_COMPLETE"}, {3, "UI_MSG_ALREADY_PICKED"}};
    Ask(Network::NetActivityRewardPick(id, FIRST_CHARGE), TIPS,
        [self = Ref<UIActivityFirstChargeComponent>(this)](const auto& reply) {
            // Only closing needs the page. The bonus is shown even when the page has gone in the
            // meantime.
            if (self && self->Board()) self->Board()->CloseCmd.Execute(DialogResult::Close);
            ShowBonus(Item::CreateAll(reply.Changes));
        });
}

}  // namespace VelmorGames
