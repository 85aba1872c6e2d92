/*
 * Drives the lobby screen: paging through the unlocked campaign chapters, the idle rewards with
 * their running time, the doors to other screens and the start of story battles. The view keeps
 * the chapter list and the place in it; Turn moves that place and marks the view stale, which
 * leads to ShowChapter. Controller and view share isForeground, which the controller clears for
 * popups and the background, and which OnUpdate reads before it writes the time. A battle goes
 * from BattleStart over the server's reply to StartFight; a refused or lost request ends in
 * LeaveForLobby.
 */
#include "app/lobby/UILobby.h"

#include <algorithm>

#include "battle/flow/PVEPlayer.h"
#include "battle/hud/OpenBattle.h"
#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "features/chapter/UIChapter.h"
#include "features/draws/UIGetBonus.h"
#include "features/idle/IdlePopups.h"
#include "features/lineup/UIFormation.h"
#include "framework/services/TimerUtil.h"
#include "framework/util/TweenManager.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/interfaces/RewardQueue.h"
#include "session/interfaces/SceneFlow.h"
#include "session/model/Me.h"
#include "session/net/NewNoticeManager.h"
#include "session/requests/BattleRequests.h"
#include "ui/core/Ask.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

// In milliseconds, like the times it limits: 12 hours are 43,200,000.
constexpr int64_t LONGEST_IDLE_TIME = 12 * 3'600'000;
constexpr int CURRENT_PROGRESS = 101000135;
constexpr const char* HINT_TWEENS = "HourglassAnim";
constexpr float SECONDS_BETWEEN_HINTS = 2;

// Whoever has just logged in stands behind the loading view, and others on a battle that is over: neither can
// stay there.
void LeaveForLobby(const std::string& reason) {
    ShowTip(reason);
    if (!SceneFlow::Current().IsLobbyActive()) SceneFlow::Current().OpenLobby();
}

}  // namespace

// --- Controller

UILobbyController::UILobbyController() {
    m_isSlidePanel = true;
    StoryBattles::Provide(this);
}

void UILobbyController::Wire(UILobbyViewModel& model) {
    model.OpenHangingUpChestCmd.Subscribe([this] { OpenShowHangUpBonus(); }).EndWith(model.Bindings());
    model.OpenFastHangingUpCmd
        .Subscribe([this] {
            GetHangUpBuyCount();
            OpenFastHangUp();
        })
        .EndWith(model.Bindings());
}

void UILobbyController::OnGetToForeground(UIScreenViewModel* viewModel) {
    UIScreenControllerOf::OnGetToForeground(viewModel);
    if (auto* const model = dynamic_cast<UILobbyViewModel*>(viewModel)) model->isForeground.Set(true);
}
void UILobbyController::OnGetToBackground(UIScreenViewModel* viewModel) {
    UIScreenControllerOf::OnGetToBackground(viewModel);
    if (const auto model = Model()) model->isForeground.Set(false);
}

void UILobbyController::BattleStart(const Protocol::C2SDuplicateBattleBeginReq& request, bool isFrist) {
    // The request may be gone when the reply comes, so its id is copied into the callback. The
    // subscription is not tied to the view model's bindings, so closing the lobby does not end it.
    Network::MissionBattleBegin(request)
        .SendAsObservable()
        .Subscribe(
            [this, id = request.DuplicateId, isFrist](const Protocol::S2CDuplicateBattleBeginAck& reply) {
                // A refusal is a regular reply and must be caught here; the second callback is for
                // exceptions.
                if (!Network::MissionBattleBegin::IsSuccess(reply))
                    return LeaveForLobby(LanguageManager::GetText(LanguageManager::MSG_ERROR));
                battleToken = reply.BattleToken;
                StartFight(id, reply, isFrist);
            },
            [](const std::exception_ptr&) { LeaveForLobby(LanguageManager::GetText("NETWORK_LOST")); })
        .ForGood();
}

void UILobbyController::StartFight(int duplicateId, const Protocol::S2CDuplicateBattleBeginAck& reply,
                                   bool /*isFrist*/) {
    const auto* const design = ConfigManager::Instance().FindDuplicateDesignTemplate(duplicateId);
    // The design names the scene and the level to load, so without one there is no battle to open.
    if (!design) return LeaveForLobby("找不到关卡配置文件，请先导出");
    const auto settings = std::make_shared<PVESettings>();
    settings->DuplicateId = duplicateId;
    settings->BattleToken = reply.BattleToken;
    settings->HeroInfos = reply.HeroInfos;
    settings->Name = design->SceneName;
    settings->LevelDesignPath = design->DesignName;
    settings->Template = ConfigManager::Instance().FindDuplicateTemplate(duplicateId);
    OpenBattle<PVEPlayer>(settings);
}

void UILobbyController::BattleEnd(const Protocol::C2SDuplicateBattleEndReq& request) {
    Ask(Network::MissionBattleEnd(request));
}

// The running time stands still while a popup is open.
void UILobbyController::OnPopupClosed(DialogResult result) {
    const auto model = Model();
    if (model && result == DialogResult::Close) model->isForeground.Set(true);
}

void UILobbyController::OpenShowHangUpBonus() {
    if (const auto model = Model()) model->isForeground.Set(false);
    AskPopup<UIPopupHangingUpBonusViewModel>(
        [this](UIPopupHangingUpBonusViewModel& popup) { TryShowHangUpBonus(popup); },
        [this](DialogResult result) {
            OnPopupClosed(result);
            // Looking and taking are two requests: the popup's list comes from PlayerHangUpDrop,
            // and only Yes sends the one that collects.
            if (result == DialogResult::Yes) GetHangUpBonus();
        });
}

void UILobbyController::OpenFastHangUp() {
    if (const auto model = Model()) model->isForeground.Set(false);
    AskPopup<UIPopupFastRewardViewModel>(nullptr, [this](DialogResult result) { OnPopupClosed(result); });
}

void UILobbyController::TryShowHangUpBonus(UIPopupHangingUpBonusViewModel& popup) {
    Look(popup, Network::PlayerHangUpDrop(), [&popup](const auto& reply) {
        using Type = Protocol::ItemChangeProto::ItemType;
        // Other kinds of change are left out of the popup: a reply with one item, one resource and
        // one change of another type gives two entries.
        for (const auto& change : reply.Items) {
            if (change.Type == Type::Item || change.Type == Type::Resource)
                popup.packItemList.push_back(std::make_shared<PackItem>(change.Id, change.Count, -1));
        }
        popup.SetDataCommand.Execute();
    });
}

void UILobbyController::GetHangUpBonus() {
    // What is shown comes from this reply and not from the popup's list, as more may have gathered
    // since.
    Ask(Network::PlayerHangUpDropPick(), [](const auto& reply) { ShowBonus(Item::CreateAll(reply.Items)); });
}

// --- View

void UILobbyView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, btnQuest, btnMail, btnPack, btnFriend, btnPrevChapter, btnNextChapter, textCurChapterName,
                 textCueChapterProgress, textHangUpTime, textConstProgress, imgCurChapter, tweenManager,
                 dynamicCanvas);
    VELMOR_HANDLERS(d, SelectAChapter, OnClick_HangingUpChest, OnClick_FastReward, OnClick_Shop,
                    OnActivityClick, OnClick_Advance, OnClick_ZuoZhan, OnClick_PVP, OnClick_Library,
                    OnBountyClick, OnSpiritualLinkClick, OnHeroRetreatClick);
}

void UILobbyView::Bind() {
    UIScreenView::Bind();
    // The button's callback keeps the bare pointer, so pass only names that live as long as the
    // binding; literals do.
    const auto opens = [this](platform::Button& button, const char* screen) {
        button.Clicked.Subscribe([screen] { OpenScreen(screen); }).EndWith(Bindings());
    };
    opens(*btnQuest, "UITask");
    opens(*btnMail, "UIMailBox");
    opens(*btnPack, "UIItemPack");
    opens(*btnFriend, "UIFriends");
    btnNextChapter->Clicked.Subscribe([this] { NextChapter(); }).EndWith(Bindings());
    btnPrevChapter->Clicked.Subscribe([this] { PrevChapter(); }).EndWith(Bindings());
    LabelTextX::SetLanguageText(textConstProgress, CURRENT_PROGRESS);
    LoadAssetFinish();

    if (NewNoticeManager* const notices = NewNoticeManager::Instance()) {
        notices->OnChanged
            .Subscribe([this](NewNoticeType type, int count) { OnNewNoticeChanged(type, count); })
            .EndWith(Bindings());
    }
    // Called once by hand for the count that already stood before the subscription.
    OnNewNoticeChanged(NewNoticeType::FastHangup,
                       RedDots::Current().GetNewNoticeCount(NewNoticeType::FastHangup));
}

// Puts the selection back to the player's current chapter; Turn moves on from there. The order in
// which the config gives the chapters is the order of paging.
void UILobbyView::LoadAssetFinish() {
    curSelectedChapterId = Me::Instance()->GetCurrentChapterId();
    curSelectedChapterIndex = 0;
    unLockChapters.clear();
    for (const auto& [id, chapter] : ConfigManager::Instance().GetChapterTemplates()) {
        if (chapter->Type != ChapterType::Campaign || ProgressOf(*chapter).state != Chapter::State::kUnLock)
            continue;
        // The chapter is added below, so the size now is the index it will get: with two in the
        // list before it, 2.
        if (id == curSelectedChapterId) curSelectedChapterIndex = unLockChapters.size();
        unLockChapters.push_back(chapter);
    }
    MarkStale();
}

void UILobbyView::Refresh() {
    UIScreenView::Refresh();
    ShowChapter();
}

void UILobbyView::ShowChapter() {
    btnPrevChapter->Object()->SetActive(curSelectedChapterIndex > 0);
    // With three chapters the index 2 hides the button, as 2 + 1 is not below 3. Adding on the
    // left, rather than taking 1 from the size, keeps an empty list from wrapping round.
    btnNextChapter->Object()->SetActive(curSelectedChapterIndex + 1 < unLockChapters.size());
    const auto* const chapter = ConfigManager::Instance().FindChapterTemplateX(curSelectedChapterId);
    if (!chapter) return;
    LabelTextX::SetLanguageText(textCurChapterName, chapter->ChapterNameText);
    PVEChapter* const progress = Me::Instance()->PVE.GetPVEChapter(curSelectedChapterId);
    const PVELevel* const stage = progress ? progress->GetLastOpenLevel() : nullptr;
    textCueChapterProgress->SetText(stage ? stage->Tip() : "");
    CreateChapterObj(curSelectedChapterId);
}

void UILobbyView::CreateChapterObj(int chapterId) {
    if (const auto* const chapter = ConfigManager::Instance().FindChapterTemplateX(chapterId))
        ShowTexture(imgCurChapter, std::string(chapter->ChapterPrefer));
}

void UILobbyView::Turn(int step) {
    // A step of -1 becomes the largest size_t and wraps in the sum: from 2 it gives 1, from 0 a
    // huge number, which the check below turns away. One test thus covers both ends and the empty
    // list.
    const size_t next = curSelectedChapterIndex + static_cast<size_t>(step);
    if (next >= unLockChapters.size()) return;
    curSelectedChapterIndex = next;
    curSelectedChapterId = unLockChapters[next]->ID;
    MarkStale();
}

void UILobbyView::SelectAChapter() {
    if (!ConfigManager::Instance().FindChapterTemplateX(curSelectedChapterId)) return;
    OpenScreen<UIChapterViewModel>(
        [this](UIChapterViewModel& chapter) { chapter.ChapterId = curSelectedChapterId; });
}

std::string UILobbyView::GetHangUpTime() const {
    const int64_t begin = Me::Instance()->HangUpStartTime();
    // Zero stands for no start; counting from it would show the full twelve hours.
    if (begin == 0) return "";
    // A start ahead of the clock counts as 0, and a long absence stops at the limit: 15 hours
    // become 43,200,000 ms, thus 43,200 seconds. The limit also keeps the value within int for the
    // cast.
    const int64_t passed = std::clamp<int64_t>(TimerUtil::CurDateTimeUnix() - begin, 0, LONGEST_IDLE_TIME);
    return TimerUtil::FormatHMS(static_cast<int>(passed / 1000));
}
int64_t UILobbyView::GetHangUpingMin() const {
    const int64_t begin = Me::Instance()->HangUpStartTime();
    // Whole minutes, without the twelve-hour limit: 150,000 ms passed give 2.
    return begin == 0 ? 0 : (TimerUtil::CurDateTimeUnix() - begin) / 60'000;
}

void UILobbyView::OnUpdate() {
    // While the flag is off the label keeps its last text, so the time only seems to stand still;
    // it is worked out from the start again afterwards.
    if (Model() && Model()->isForeground.Value()) LabelTextX::SetTextValue(textHangUpTime, GetHangUpTime());
}

void UILobbyView::OnGetToForeground() {
    UIScreenView::OnGetToForeground();
    dynamicCanvas->SetActive(true);
    // Asked at each return, since the function may have been unlocked on another screen.
    btnFriend->Object()->SetActive(Me::Instance()->FunctionIsOpen(Template::UnlockFunctionType::Friend));
    RewardQueue::Current().PopAction();
}
void UILobbyView::OnGetToBackground() {
    UIScreenView::OnGetToBackground();
    dynamicCanvas->SetActive(false);
}

void UILobbyView::OnNewNoticeChanged(NewNoticeType type, int count) {
    if (type != NewNoticeType::FastHangup) return;
    if (count < 1) return tweenManager->Stop(HINT_TWEENS);
    tweenManager->PlayForwardById(HINT_TWEENS);
    tweenManager->AddTimerAndAutoNextPlay(HINT_TWEENS, SECONDS_BETWEEN_HINTS);
}

void UILobbyView::OnClick_HangingUpChest() {
    // The view only runs the command; the flag, the popup and the request are the controller's
    // work.
    Model()->OpenHangingUpChestCmd.Execute();
}
void UILobbyView::OnClick_FastReward() {
    Model()->OpenFastHangingUpCmd.Execute();
}
void UILobbyView::OnClick_Shop() {
    OpenScreen("UIShop");
}
void UILobbyView::OnActivityClick() {
    OpenScreen("UIActivity");
}
void UILobbyView::OnClick_Advance() {
    OpenScreen("UICardAdvanced");
}
void UILobbyView::OnClick_ZuoZhan() {
    OpenScreen("UIResourceChapter");
}
void UILobbyView::OnClick_PVP() {
    constexpr int FIRST_PLACE = 540101;
    // The button starts no fight itself: it opens the formation with the place and the mode filled
    // in.
    OpenScreen<UIFormationViewModel>([](UIFormationViewModel& formation) {
        formation.DuplicateId = FIRST_PLACE;
        formation.BattleMode = BattleMode::PVPNormal;
    });
}
void UILobbyView::OnClick_Library() {
    OpenScreen("UIMateGroup");
}
void UILobbyView::OnBountyClick() {
    OpenScreen("UIBounty");
}
void UILobbyView::OnSpiritualLinkClick() {
    OpenScreen("UISpiritualLink");
}
void UILobbyView::OnHeroRetreatClick() {
    OpenScreen("UIHeroRetreat");
}

}  // namespace VelmorGames
