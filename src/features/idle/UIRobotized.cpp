/*
 * Loads what has come in while the player was away, shows it with the rates and a running clock,
 * and collects it. The controller sends both requests and changes the model; the view draws again
 * when the model's SetDataCommand runs. A tap goes the other way, from the view through
 * CollectCommand to the controller. After collecting, the screen closes or, during the guide for
 * it, stays open with an empty list.
 */
#include "features/idle/UIRobotized.h"

#include "config/ConfigManager.h"
#include "framework/services/TimerUtil.h"
#include "platform/ui/Label.h"
#include "session/interfaces/Tutorial.h"
#include "session/model/Me.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {
namespace {

constexpr ReplyTip NOT_COLLECTED[] = {{ReplyTip::ANY, "TEXT_ERROR_DATA"}};
constexpr float COLLECTED_TILE_SCALE = 0.88f;

// From 24 hours on, days are split off: 93,784,000 ms are 93,784 s, so 26 hours, which read as 1
// day, 2 hours, 3 minutes and 4 seconds.
std::string IdleTimeText(int64_t milliseconds) {
    const int64_t seconds = milliseconds / 1000, hours = seconds / 3600, minutes = seconds / 60 % 60;
    return hours < 24
               ? TimerUtil::FormatHMS(static_cast<int>(seconds))
               : LanguageManager::GetText("TEXT_DAY_TIME_MSG", hours / 24, hours % 24, minutes, seconds % 60);
}

}  // namespace

// --- Controller

UIRobotizedController::UIRobotizedController() {
    m_isFullScreen = false;
}
void UIRobotizedController::Wire(UIRobotizedViewModel& model) {
    LoadData(model);
    model.CollectCommand.Subscribe([this](UIRobotizedViewModel* asked) { DoCollect(*asked); })
        .EndWith(model.Bindings());
}
void UIRobotizedController::LoadData(UIRobotizedViewModel& model) {
    Look(model, Network::PlayerHangUpDrop(), {}, [&model](const auto& reply) {
        model.ItemList = Item::CreateAll(reply.Items);
        // Set together with the list and before the command, because the view reads both when it
        // draws.
        model.IsKnown = true;
        model.SetDataCommand.Execute();
    });
}
void UIRobotizedController::DoCollect(UIRobotizedViewModel& model) {
    if (model.ItemList.empty()) return;
    // The screen may be closed or opened anew before the answer comes. The bonus is shown in any
    // case, but only the model that asked, if it is still the current one, is changed or closed.
    const std::weak_ptr<UIRobotizedViewModel> asked = Model();
    Ask(Network::PlayerHangUpDropPick(), NOT_COLLECTED, [this, asked](const auto& reply) {
        // Shows what the server handed out, not the list loaded earlier, which may have grown
        // since.
        ShowPopupBonus(Item::CreateAll(reply.Items));
        const auto open = asked.lock();
        if (!open || open != Model()) return;
        if (!open->NotAutoClose) return Revoke();
        open->ItemList.clear();
        open->SetDataCommand.Execute();
    });
}

// --- View

void UIRobotizedView::Describe(Description& d) {
    UIScreenView::Describe(d);
    m_summary.Describe(d);
    VELMOR_LINKS(d, textDupTips, objCollect, objNoCollect);
    VELMOR_HANDLERS(d, Receive, OnReturnClicked);
}

void UIRobotizedView::Bind() {
    UIScreenView::Bind();
    Model()->SetDataCommand.Subscribe([this] { SetData(); }).EndWith(Bindings());
    SetData();
}
void UIRobotizedView::DoArrange() {
    UIScreenView::DoArrange();
    Model()->NotAutoClose = Guides::Current().IsHangupGuide();
}
void UIRobotizedView::DoOnscreen() {
    UIScreenView::DoOnscreen();
    m_summary.List().SetVerticalPosition(1);
}

void UIRobotizedView::SetData() {
    const auto& items = Model()->ItemList;
    textDupTips->SetText("");
    objCollect->SetActive(!items.empty());
    // An empty list before the first answer means not known yet, so neither of the two objects
    // shows then.
    objNoCollect->SetActive(items.empty() && Model()->IsKnown);
    m_summary.ShowTexts();

    limitHangupTime = LongestIdleTime();
    // A limit of 0 comes from a missing rank template or a rank without idle time: no tiles or
    // rates are drawn, and the clock stays at 0.
    if (limitHangupTime == 0) return;
    std::vector<std::shared_ptr<Item>> shown;
    for (const auto& item : items) {
        // Other kinds of item get no tile here, though they still count for the collect button
        // above.
        if (std::dynamic_pointer_cast<PackItem>(item) || std::dynamic_pointer_cast<Equip>(item))
            shown.push_back(item);
    }
    m_summary.ShowItems(shown, COLLECTED_TILE_SCALE);
    ShowRates();
}

// Goes by the last main stage won. If that stage or its idle row is missing, the hint stays empty,
// as SetData has just cleared it.
void UIRobotizedView::ShowRates() {
    const auto& config = ConfigManager::Instance();
    const auto* const stage =
        config.FindDuplicateTemplate(Me::Instance()->PVE.CurrentMainChapterPassDuplicateId);
    if (!stage || !config.FindHangUpTemplate(stage->ID)) return;
    LabelTextX::SetTextKey(textDupTips, "UI_TEXT_IDLE_RATE_HINT", stage->Tip);
    m_summary.ShowRates(IdleRatesOf(stage, config.FindVIPLevelTemplate(Me::Instance()->PlayerInfo->VIPLevel)),
                        "+{0}/m");
}

void UIRobotizedView::OnUpdate() {
    UIScreenView::OnUpdate();
    if (Model()) m_summary.ShowTime(IdleTimeText(IdleTime(limitHangupTime)));
}

void UIRobotizedView::Receive() {
    if (!Model()->ItemList.empty()) Model()->CollectCommand.Execute(Model());
}

}  // namespace VelmorGames
