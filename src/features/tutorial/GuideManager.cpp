/*
 * Chooses the tutorial step for the screen or popup in front and follows it to its end. Screen,
 * popup and lobby changes become a lower-case name for TryStartGuide, which takes the first
 * candidate that Accept lets through and hands its story to StoryManager. While that can't begin,
 * OnUpdate asks again; at its end StoryFinishCallback marks the step and may report its group. The
 * groups own the steps; m_allAcionItems and m_runningGuide only point into them, so both must be
 * reset when a group is removed.
 */
#include "features/tutorial/GuideManager.h"

#include <algorithm>
#include <tuple>

#include "battle/hud/UIGameFinished.h"
#include "features/chapter/UIChapter.h"
#include "features/lineup/UILineupController.h"
#include "features/lineup/UILineupViewModel.h"
#include "features/modes/challenge/UIChallenge.h"
#include "features/shop/UIShopController.h"
#include "features/tutorial/StoryManager.h"
#include "features/tutorial/UIStory.h"
#include "framework/kernel/GameKernel.h"
#include "framework/kernel/GameManager.h"
#include "framework/mvvm/MVVMKernelExtensions.h"
#include "protocol/account.h"
#include "session/net/NetManager.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/UIViewManager.h"
#include "ui/widgets/LobbyPanelType.h"

namespace VelmorGames {
namespace {

using Step = Template::GuideTemplate;

constexpr const char* LOBBY = "lobbyscene";

std::string ToLower(std::string_view text) {
    std::string lower(text);
    std::ranges::transform(lower, lower.begin(),
                           [](char c) { return c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c; });
    return lower;
}

// A class called "UIShopController" gives "uishop", which Candidates compares with the step's
// UICondition in lower case.
std::string NameOf(const UIScreenController& screen) {
    return ToLower(ReplaceAll(screen.ClassName(), "Controller", ""));
}

template <class Controller>
std::shared_ptr<Controller> FindController() {
    return GameKernel::Container().Resolve<Controller>();
}

// --- What a screen does before one of its steps begins. False: the step isn't meant for what it shows.

bool ShowStage(const Step& step) {
    if (const auto chapter = FindController<UIChapterController>())
        chapter->CenterToDuplicateOrder(step.ScrollScreen);
    return true;
}
// Turns a step down only when the lineup is known to show another stage: type 1 with Param 12
// fails while DuplicateId is 11. Without a condition, or without a model to ask, it passes.
bool IsForThisStage(const Step& step) {
    constexpr int STAGE = 1;
    if (!step.ClientOpenConditon || step.ClientOpenConditon->Type != STAGE) return true;
    const auto lineup = FindController<UILineupController>();
    const auto model =
        lineup ? std::dynamic_pointer_cast<UILineupViewModel>(lineup->GetViewModel()) : nullptr;
    return !model || model->DuplicateId == step.ClientOpenConditon->Param;
}
bool IsForThisResult(const Step& step) {
    constexpr int LOST = 2;
    if (!step.ClientOpenConditon || step.ClientOpenConditon->Type != LOST) return true;
    const auto result = FindController<UIGameFinishedController>();
    const auto model =
        result ? std::dynamic_pointer_cast<UIGameFinishedViewModel>(result->GetViewModel()) : nullptr;
    return !model || model->BattleResult == BattleResult::Lose;
}
bool RollVillage(const Step& step) {
    if (auto* const lobby = GameManager::GetActiveScene<ILobbyPanels>())
        lobby->DoRollMap(step.ScrollScreen == 1);
    return true;
}
bool RollTrials(const Step& step) {
    if (const auto trials = FindController<UIChallengeController>())
        trials->DoRollScroll(step.ScrollScreen == 2);
    return true;
}
bool RollShop(const Step& step) {
    const auto shop = FindController<UIShopController>();
    if (shop && step.ScrollScreen == 3) shop->MoveTab2Right();
    return true;
}

// Looked up by UICondition in its exact case, unlike the comparison in Candidates. Accept lets the
// steps of an unlisted screen through.
constexpr struct {
    std::string_view m_screen;
    bool (*m_prepare)(const Step& step);
} SCREENS[] = {
    {"UIChapter", ShowStage},    {"UILineup", IsForThisStage}, {"UIGameFinished", IsForThisResult},
    {"LobbyScene", RollVillage}, {"UIChallenge", RollTrials},  {"UIShop", RollShop},
};

}  // namespace

// === The groups

void GuideManager::OnCreated() {
    SystemServiceComponent::OnCreated();
    Guides::Provide(this);
}

void GuideManager::Setup() {
    SystemServiceComponent::Setup();
    OnEvent<ScreenSwitchEvent>()
        .Subscribe([this](const auto& event) { OnScreenViewSwitch(event); })
        .EndWith(Disposer());
    OnEvent<PopupSwitchEvent>()
        .Subscribe([this](const auto& event) { OnPopupViewSwitch(event); })
        .EndWith(Disposer());
    OnEvent<SceneLoaderEvent>()
        .Subscribe([this](const auto& event) { OnSceneLoaderEvent(event); })
        .EndWith(Disposer());
    // What the last connection has lost is told again.
    if (NetManager* const net = NetManager::Instance()) {
        net->OnRecvReconnectMessage
            .Subscribe([this] {
                for (const int id : m_submitted)
                    Network::NetGuide(id).Send();
            })
            .EndWith(Disposer());
    }
}

void GuideManager::Shutdown() {
    // An empty list closes every group and stops the running step's story. It has to come before
    // m_runningGuide is cleared, since Abandon is only reached while a step is set.
    Init({});
    m_runningGuide = nullptr;
    m_isWaiting = false;
    SystemServiceComponent::Shutdown();
}

void GuideManager::Init(const Protocol::PlayerAllInfoProto_GuideInfoProto& info) {
    RefreshGuideList(info.GuideIds, false);
}

void GuideManager::RefreshGuideList(const std::vector<int32_t>& guideIds, bool isNtf) {
    // An id that the server no longer lists is forgotten, one still listed stays held back: of {7,
    // 8} submitted, a list of {8, 9} leaves {8}.
    std::erase_if(m_submitted, [&](int id) { return std::ranges::count(guideIds, id) == 0; });
    std::vector<int> closed;
    for (const auto& [id, group] : m_guideDic) {
        if (std::ranges::find(guideIds, id) == guideIds.end()) closed.push_back(id);
    }
    for (const int id : closed) {
        // Done while the group still exists, because GroupOf reads the running step, which lives
        // in it.
        if (m_runningGuide && GroupOf(*m_runningGuide) == id) Abandon();
        m_guideDic.Remove(id);
    }
    m_allAcionItems.clear();
    for (const int32_t id : guideIds) {
        const Step* const main = ConfigManager::Instance().FindGuideTemplate(id);
        if (!main) continue;
        // A group that was open before is kept, with its IsFinished flags and the address that
        // m_runningGuide may hold.
        if (!m_guideDic.Contains(id)) m_guideDic.Set(id, MakeGroup(*main));
        GuideAciton& group = **m_guideDic.Find(id);
        m_allAcionItems.push_back(&group.MainGuide);
        for (GuideAcitonItem& child : group.ChildGuides)
            m_allAcionItems.push_back(&child);
    }
    if (isNtf) TryRefreshGuide();
}

// Links the children in a second pass: push_back in the first may move them, which would leave
// earlier pointers dangling. The links hold as long as ChildGuides doesn't change its size.
std::unique_ptr<GuideManager::GuideAciton> GuideManager::MakeGroup(const Step& main) {
    auto group = std::make_unique<GuideAciton>();
    group->MainGuide.Tempalte = &main;
    for (const Step* const child : ConfigManager::Instance().FindGuideChildTemplates(main.Id))
        group->ChildGuides.push_back({child, false, {}});
    for (GuideAcitonItem& child : group->ChildGuides) {
        for (const int id : child.Tempalte->PreIds) {
            const auto first =
                std::ranges::find(group->ChildGuides, id, [](const auto& item) { return item.Tempalte->Id; });
            // An id that isn't a sibling holds nothing back: with PreIds {11, 99} and only 11 in
            // the group, the child waits for 11 alone.
            if (first != group->ChildGuides.end()) child.PreGuideAcitons.push_back(&*first);
        }
    }
    return group;
}

int GuideManager::GroupOf(const GuideAcitonItem& step) {
    return step.Tempalte->ParentId > 0 ? step.Tempalte->ParentId : step.Tempalte->Id;
}

// === What the player sees

void GuideManager::OnScreenViewSwitch(const ScreenSwitchEvent& event) {
    // While a popup is open its steps go first, so a screen coming forward behind it starts
    // nothing.
    if (m_guideDic.IsEmpty() || event.State != ScreenState::OnForeground || !m_lastPopupName.empty()) return;
    TryStartGuide(NameOf(*event.Screen));
}

void GuideManager::OnPopupViewSwitch(const PopupSwitchEvent& event) {
    std::string name = event.PopupName;
    if (event.Model) {
        // Whether to skip the story: it goes on behind that.
        if (const auto stories = FindController<UIStoryController>();
            stories && stories->IsOwnQuestion(event.Model.get()))
            return;
        name = ToLower(ReplaceAll(event.Model->ClassName(), "ViewModel", ""));
    } else if (!name.empty()) {
        m_logger.Warning("OnPopupViewSwitch TryStartGuide " + name);
    }
    // Also when only that question has closed.
    if (name == m_lastPopupName) return;
    // Stored before anything starts, as TryRefreshGuide returns at once while a popup name is set.
    m_lastPopupName = name;
    if (!name.empty()) return TryStartGuide(name);
    TryRefreshGuide();
}

void GuideManager::TryRefreshGuide() {
    const UIViewManager* const views = UIViewManager::Instance();
    if (!m_lastPopupName.empty() || !views || !views->IsActive()) return;
    const UIScreenController* const top = views->Peek();
    if (!top) return OnLobbyScene();
    const std::shared_ptr<UIScreenViewModel> model = top->GetViewModel();
    const ScreenState state = model ? model->Status() : ScreenState::None;
    if (state == ScreenState::Perform || state == ScreenState::Performed ||
        state == ScreenState::OnForeground)
        TryStartGuide(NameOf(*top));
}

void GuideManager::OnLobbyScene() {
    // A popup may lie over it, or be on its way with what the last screen has brought: its end comes back here.
    const UIViewManager* const views = UIViewManager::Instance();
    if (LobbyLoaded && !(views && views->HasPopup())) TryStartGuide(LOBBY);
}

// === Steps

std::vector<GuideManager::GuideAcitonItem*> GuideManager::Candidates(std::string_view uiName) const {
    std::vector<GuideAcitonItem*> candidates;
    // Steps without a story are left out, and only children have predecessors to check. Submitted
    // groups are held back, or they could start again before the server answers.
    std::ranges::copy_if(m_allAcionItems, std::back_inserter(candidates), [&](const GuideAcitonItem* item) {
        const Step& step = *item->Tempalte;
        return step.StoryId > 0 && ToLower(step.UICondition) == uiName &&
               !m_submitted.contains(GroupOf(*item)) &&
               (step.ParentId == 0 || IsAllFinish(item->PreGuideAcitons));
    });
    // False sorts before true, so finished steps come first, then the lower Order: a finished one
    // with Order 5 precedes an unfinished one with Order 1. The stable sort keeps the server's
    // order among equals.
    std::ranges::stable_sort(candidates, {}, [](const GuideAcitonItem* item) {
        return std::tuple(!item->IsFinished, item->Tempalte->Order);
    });
    return candidates;
}

bool GuideManager::IsAllFinish(const std::vector<const GuideAcitonItem*>& preItems) {
    // True for an empty list, so a child without predecessors may begin at once.
    return std::ranges::all_of(preItems, &GuideAcitonItem::IsFinished);
}

void GuideManager::Abandon() {
    // A step that is still waiting has no story of its own yet, so the current one must go on.
    if (!m_isWaiting) StoryManager::Instance()->StopCurStory(false);
    m_isWaiting = false;
    m_runningGuide = nullptr;
}

void GuideManager::TryStartGuide(const std::string& uiName) {
    // Coming back to the same screen only brings the story to the top. Any other name abandons the
    // step, even if none is found for the new screen.
    if (m_runningGuide) {
        const Step& running = *m_runningGuide->Tempalte;
        if (ToLower(running.UICondition) == uiName) {
            StoryManager::Instance()->SetStoryAsLastSibling();
            return m_logger.LogFormat("当前引导[{0}]面板调至最上层.", running.Id);
        }
        m_logger.LogFormat("当前引导[{0}]未完成, {1}->{2}重置引导.", running.Id, running.UICondition, uiName);
        Abandon();
    }
    for (GuideAcitonItem* const candidate : Candidates(uiName)) {
        if (!Accept(*candidate->Tempalte)) continue;
        m_runningGuide = candidate;
        return TryStartStory();
    }
}

bool GuideManager::Accept(const Step& step) {
    const auto* const screen = std::ranges::find(SCREENS, std::string_view(step.UICondition),
                                                 &std::remove_cvref_t<decltype(SCREENS[0])>::m_screen);
    return screen == std::end(SCREENS) || screen->m_prepare(step);
}

// === Their stories

void GuideManager::TryStartStory() {
    // A step that is left over then was skipped.
    const auto finish = [this] {
        StoryFinishCallback(StoryManager::Instance()->CurStoryTemplate() != nullptr);
    };
    // When CheckStart returns false, OnUpdate comes back here. The step stays in m_runningGuide
    // meanwhile, so another screen can still abandon it.
    m_isWaiting =
        m_runningGuide && !StoryManager::Instance()->CheckStart(m_runningGuide->Tempalte->StoryId, finish);
}

void GuideManager::OnUpdate(int time, int delta) {
    SystemServiceComponent::OnUpdate(time, delta);
    if (m_isWaiting) TryStartStory();
}

void GuideManager::StoryFinishCallback(bool isSkipped) {
    // Another story was told until now.
    if (!m_runningGuide || m_isWaiting) return;
    // Cleared first, so that a touch and the story's own end don't both count: the second call
    // finds no running step and returns.
    GuideAcitonItem& step = *std::exchange(m_runningGuide, nullptr);
    step.IsFinished = true;
    // With Submit 0 and a normal end only this step is marked; Submit 1, or a skip, goes on to
    // close the whole group.
    if (step.Tempalte->Submit != 1 && !isSkipped) return;
    const int id = GroupOf(step);
    if (const auto* const group = m_guideDic.Find(id)) {
        (*group)->MainGuide.IsFinished = true;
        for (GuideAcitonItem& child : (*group)->ChildGuides)
            child.IsFinished = true;
    }
    // Until a list without this id arrives, it blocks the group in Candidates and is sent again
    // after a reconnect.
    m_submitted.insert(id);
    Network::NetGuide(id).Send();
}

bool GuideManager::IsHangupGuide() const {
    constexpr int IDLE_REWARDS[] = {400, 2400, 2500};
    // Compares ParentId, so only child steps count: a main step, with ParentId 0, gives false.
    return m_runningGuide && std::ranges::count(IDLE_REWARDS, m_runningGuide->Tempalte->ParentId) > 0;
}

}  // namespace VelmorGames
