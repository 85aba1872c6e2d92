/*
 * Takes a story from its first step to its end. Either CheckStart picks the first step, Play hands
 * it to the screen, the screen fetches the following ones with GetNext, and Finish clears the
 * state for the next story. m_curStoryTemplate holds the present step, while m_storyIsRunning says
 * that the screen was given one. Besides, it loads and saves the points that steps refer to, and
 * starts the forced battles.
 */
#include "features/tutorial/StoryManager.h"

#include <algorithm>

#include "battle/IBattlePlayer.h"
#include "battle/actors/Actor.h"
#include "battle/actors/ActorProperty.h"
#include "battle/hud/BattleScene.h"
#include "battle/hud/UIGame.h"
#include "battle/hud/UIGameCardViews.h"
#include "features/tutorial/UIStory.h"
#include "framework/kernel/GameKernel.h"
#include "framework/kernel/GameManager.h"
#include "framework/services/AssetManager.h"
#include "framework/util/Files.h"
#include "platform/content/Content.h"
#include "platform/time/Time.h"
#include "platform/ui/Layout.h"
#include "platform/ui/PopupLayer.h"
#include "session/net/NetManager.h"
#include "session/requests/SocialRequests.h"
#include "ui/core/Tips.h"
#include "ui/core/UIViewManager.h"

namespace VelmorGames {
namespace {

using Stage = Template::DuplicateTemplateX;

constexpr const char* POINTS_DOCUMENT = "Guide/guide.xml";
constexpr int LAST_FORCED_STAGE = 510001;

std::shared_ptr<UIStoryController> StoryScreen() {
    return GameKernel::Container().Resolve<UIStoryController>();
}

// Empty without a battle, an actor or its properties, which is not the same as a health of 0: the
// triggers pass over such an actor.
std::optional<int> HealthOf(uint64_t actorId) {
    auto* const battle = GameManager::GetActivePlayer<IBattlePlayer>();
    const Actor* const actor = battle ? battle->FindActor(actorId) : nullptr;
    if (!actor || !actor->GetActorProperty()) return std::nullopt;
    return actor->GetActorProperty()->GetPercentHP();
}

// A hero who could still be put on the field, now or when he can be paid for. Whoever has fallen rests as
// long as the battle stands still.
bool IsAnybodyLeft(const BattleScene& scene, const IBattlePlayer& battle) {
    using Status = UIGameActorHeadView::ActorStatus;
    if (!scene.GameView() || !battle.IsPutable()) return false;
    return std::ranges::any_of(scene.GameView()->Cards(), [](const auto& card) {
        return dynamic_cast<const UIGameCardView*>(card.Get()) &&
               (card->Status() == Status::Deployable || card->Status() == Status::Undeployable);
    });
}

}  // namespace

void StoryManager::OnCreated() {
    SystemServiceComponent::OnCreated();
    Story::Provide(this);
}

Routine StoryManager::SetupAsync() {
    co_await SystemServiceComponent::SetupAsync();
    const auto take = [this](bool, const std::string&, const std::shared_ptr<platform::TextAsset>& points) {
        if (!points) return;
        try {
            const platform::XmlElement root = platform::XmlElement::Parse(points->Text());
            // Parsing is complete before the first point is taken over, so a malformed document
            // adds none.
            LoadXml(&root);
        } catch (const platform::FormatError& fault) {
            m_logger.ErrorFormat("{0}: {1}", POINTS_DOCUMENT, fault.what());
        }
    };
    co_await AssetManager::Instance()->LoadAssetAsync<platform::TextAsset>(POINTS_DOCUMENT, take);
    // The points are copies by now and need nothing from the asset.
    AssetManager::Instance()->Release(POINTS_DOCUMENT);
}

void StoryManager::Shutdown() {
    StopCurStory(true);
    SystemServiceComponent::Shutdown();
}

// --- Beginning

bool StoryManager::CheckStart(int32_t storyId, const StoryBattle& battle, bool& passed) {
    passed = false;
    if (m_storyIsRunning) return false;
    const Step* const first = ConfigManager::Instance().FindStoryTemplateFirst(storyId);
    if (!first) return false;
    const Stage* const stage = battle.Duplicate;
    // A step with NewMonster 1 is not told in a stage that has a star already. `passed` tells this
    // apart from a story whose time has yet to come.
    if (stage && first->NewMonster == 1 && ProgressOf(*stage).star >= 1) {
        passed = true;
        return false;
    }
    const float seconds = platform::Time::Delta().Seconds();
    // Without triggers the story may begin at once. Fire is more than a question: it also moves
    // its waits on by this frame.
    if (!first->Triggers.empty() && !m_triggers.Fire(first->Triggers, battle, seconds, HealthOf))
        return false;
    // Tested after the triggers but before their reset, so waits that are over stay over, and the
    // story can begin as soon as the sign glows.
    if (PointsAtADullSign(*first)) return false;

    m_triggers.Reset();
    // Stories tell of the hand, which a picked hero's panel would cover.
    if (const auto* const scene = GameManager::GetActiveScene<BattleScene>(); scene && scene->GameView())
        scene->GameView()->Pick(nullptr);
    m_curStoryTemplate = first;
    m_uplog = stage && ProgressOf(*stage).state != Stage::State::kOpen;
    // Action 0 marks the beginning; the later entries come from GetNext, with numbers above 0.
    if (m_uplog) SendLog(storyId, 0);
    Play();
    return true;
}

bool StoryManager::CheckStart(int32_t storyId, std::function<void()> finishCallback) {
    // Asks for the step and not for m_storyIsRunning, so it also refuses while a step with neither
    // text nor point waits for its end.
    if (m_curStoryTemplate) return false;
    m_storyFinishCallback = std::move(finishCallback);
    m_curStoryTemplate = ConfigManager::Instance().FindStoryTemplateFirst(storyId);
    m_uplog = true;
    Play();
    return true;
}

void StoryManager::Play() {
    const Step* const step = m_curStoryTemplate;
    if (!step) return;
    if (step->PointPosition == 0 && step->StoryText == 0) {
        // There only for those whom the field gets with it.
        constexpr int FRAMES = 2;
        // Within these frames the story may be stopped or another one begun; the comparison keeps
        // this call from ending the wrong one.
        platform::AfterFrames(this, FRAMES, [this, step] {
            if (m_curStoryTemplate == step) Finish();
        });
        return;
    }
    // Set before Perform: if the screen ended the story during that call, setting it afterwards
    // would leave it running for good.
    m_storyIsRunning = true;
    if (const auto screen = StoryScreen()) {
        screen->Perform(*step);
    } else {
        m_logger.Error("There is no screen for stories.");
        // Otherwise m_storyIsRunning would stay set, and battles could begin no further story.
        Finish();
    }
}

// --- Going on, and ending

const StoryManager::Step* StoryManager::GetNext() {
    if (!m_curStoryTemplate) return nullptr;
    // Logs the step that is being left, so it has to happen before the pointer moves on. Behind
    // the last step the pointer is null, but m_storyIsRunning stays set until Finish.
    if (m_uplog && m_curStoryTemplate->PointPosition > 0)
        SendLog(m_curStoryTemplate->StoryID, m_curStoryTemplate->PointPosition);
    return m_curStoryTemplate = m_curStoryTemplate->NextTempate;
}

void StoryManager::Finish() {
    // Drops the callback without running it. Whoever wants to run it must copy it first, as
    // StoryFinishCallback returns a reference to the field that is emptied here.
    m_curStoryTemplate = nullptr;
    m_storyIsRunning = false;
    m_storyFinishCallback = nullptr;
}

void StoryManager::StopCurStory(bool force) {
    const auto screen = StoryScreen();
    if (!screen) return;
    force ? screen->ForceRevoke() : screen->HideView();
    Finish();
}

void StoryManager::SetStoryAsLastSibling() const {
    if (const auto screen = StoryScreen()) screen->SetViewAsLastSibling();
}

void StoryManager::SendLog(int storyId, int actionId) const {
    // Without a connection the entry is dropped, not kept for later.
    if (NetManager::IsConnected()) Network::NetGuideLog(storyId, actionId).Send();
}

// --- Heroes in the hand, and on the field

// What the player shall tap there is a hero's sign: it glows neither in the hand nor right after it was used.
bool StoryManager::PointsAtADullSign(const Step& step) const {
    const auto* const scene = GameManager::GetActiveScene<BattleScene>();
    const GuidePoint* const point = GetGuidePoint(step.PointPosition);
    if (!scene || !scene->GameView() || !point ||
        step.GetActionType() != Step::ActionTypeEnum::DialogueAndFoce)
        return false;
    const platform::UiRect* const overlay = platform::PopupLayer::Canvas()->Rect();
    // Points are measured from the middle of a screen 1920 high; the shift keeps their distance
    // from the lower edge. On an overlay 2400 high it is (1920 - 2400) / 2 = -240, so y -500
    // becomes -740: 460 above the edge in both cases.
    const Vec2 place =
        GuidePoint::CentreOf(point->Position) + Vec2{0, (SCREEN_HEIGHT - overlay->Size().y) / 2};
    return std::ranges::any_of(scene->GameView()->Cards(), [&](const auto& each) {
        const auto* const card = dynamic_cast<const UIGameCardView*>(each.Get());
        if (!card || card->SkillUsable()) return false;
        const auto centre = platform::ScreenToLocal(overlay, card->Object()->Rect()->ScreenRect().Centre());
        // The sign counts as meant when its centre is nearer than half the point's width: less
        // than 60 for a width of 120. The height plays no part.
        return centre && Vec2::Distance(*centre, place) < GuidePoint::WidthOf(point->Position) / 2;
    });
}

void StoryManager::RemindOfTheHand() const {
    const auto* const scene = GameManager::GetActiveScene<BattleScene>();
    const auto* const battle = GameManager::GetActivePlayer<IBattlePlayer>();
    if (scene && battle && IsAnybodyLeft(*scene, *battle)) ShowPrompt("UI_BATTLE_DRAG_HINT");
}

bool StoryManager::IsHeroAwaited() const {
    const auto screen = m_storyIsRunning ? StoryScreen() : nullptr;
    return screen && screen->IsHeroAwaited();
}

void StoryManager::OnUpdate(int /*time*/, int /*delta*/) {
    // IsHeroAwaited has just found a screen, which is why GoOnWithoutAHero uses it without a test.
    if (IsHeroAwaited()) GoOnWithoutAHero();
}

void StoryManager::GoOnWithoutAHero() {
    const auto* const scene = GameManager::GetActiveScene<BattleScene>();
    const auto* const battle = GameManager::GetActivePlayer<IBattlePlayer>();
    // With nobody left to put on the field, the step would wait for something that can't happen,
    // so the screen is told that it has. During a drag this holds off, as that hero may still
    // land.
    if (scene && battle && !scene->IsDragging() && !IsAnybodyLeft(*scene, *battle))
        StoryScreen()->OnGuideNoticeEvent({GuideNoticeEvent::HeroPutOn});
}

// --- A new player's first battles

bool StoryManager::IsForceDuplicate(const Stage* stage) const {
    return stage && stage->Chapter == FORCE_CHAPTER_ID && stage->ID <= LAST_FORCED_STAGE;
}

bool StoryManager::CheckNewPlayer(bool first) {
    // Battles can be played without a server, too.
    if (!Me::Exists() || !NetManager::IsConnected()) return false;
    const auto* const chapter = ConfigManager::Instance().FindChapterTemplateX(FORCE_CHAPTER_ID);
    if (!chapter) return false;
    // Starts the first forced stage, in the map's order, whose state isn't kOpen, and looks no
    // further. True means that a battle was asked for.
    for (const auto& [id, stage] : chapter->dictMission) {
        if (!IsForceDuplicate(stage) || ProgressOf(*stage).state == Stage::State::kOpen) continue;
        StartForcedBattle(stage->ID, first);
        return true;
    }
    return false;
}

void StoryManager::StartForcedBattle(int stage, bool first) {
    Protocol::C2SDuplicateBattleBeginReq request;
    request.DuplicateId = stage;
    // Captures copies, because Revoke gets this as a callback and may run it after this function
    // has returned.
    const auto start = [request, first] { StoryBattles::Current().BattleStart(request, first); };
    const auto battle = GameKernel::Container().Resolve<UIGameController>();
    const UIViewManager* const views = UIViewManager::Instance();
    // The battle's screen must have a view and be on top of the active views; otherwise there is
    // nothing to close, and the new battle starts directly.
    const bool isShown =
        battle && battle->GetBindView() && views->IsActive() && views->Peek() == battle.get();
    // What lies above the last battle leaves with it.
    if (first || !isShown) return start();
    battle->Revoke(start);
}

// --- Places

void StoryManager::LoadXml(const platform::XmlElement* root) {
    if (root) ReadGuidePoints(*root, m_guidePointMap);
}

void StoryManager::UpdateGuidePoint(int id, const GuidePoint::Corners& corners, GuideImageType guideType,
                                    float /*angle*/) {
    // Builds the point anew instead of changing the old one, so its Angle is 0 again.
    m_guidePointMap.Set(id, {.Id = id, .Position = corners, .GuideType = guideType});
}

void StoryManager::SaveGuide() const {
    // An empty map would otherwise replace a file written earlier with one that has no points.
    if (m_guidePointMap.Count() == 0) return;
    const std::string file = Utility::PersistentDataPath() + "/Package/" + POINTS_DOCUMENT;
    const std::string text = WriteGuidePoints(m_guidePointMap).Write();
    Utility::EnsureDir(file);
    Utility::WriteData({reinterpret_cast<const uint8_t*>(text.data()), text.size()}, file);
}

void StoryManager::GMResetPosion() {
    constexpr int FIRST_CONTROL = 100;
    for (const Step* const step : ConfigManager::Instance().GetStoryTemplates()) {
        GuidePoint* const point =
            step->PointMode >= FIRST_CONTROL ? m_guidePointMap.Find(step->PointMode) : nullptr;
        if (!point) continue;
        // Taken before the loop, which changes the corners it is worked out from. Corners at x 40
        // and 160 have their centre at 100 and become -60 and 60. A point that several steps share
        // stays put the second time, its centre being 0 by then.
        const platform::Vec2 centre = GuidePoint::CentreOf(point->Position);
        for (platform::Vec2& corner : point->Position)
            corner = corner - centre;
    }
    SaveGuide();
}

}  // namespace VelmorGames
