/*
 * Keeps the lobby in step with the screens opened over it: the player's numbers, the locks, the
 * bar, the darkness behind screens and the village. Changes of the player's data and screen
 * switches mostly raise one of two flags, and the next playing frame redraws once, however many
 * came in. A tap on the bar goes through ShowPanel, which settles the chosen button before
 * OpenPanel opens the screen, since the slide direction is taken from the old and new button.
 * Afterwards SwitchBottomBar reads the open screens and sets the bar without notifying, so that no
 * second opening follows.
 */
#include "app/lobby/LobbyScene.h"

#include <algorithm>

#include "app/lobby/ConnectionWatch.h"
#include "app/lobby/GainCounter.h"
#include "app/lobby/SideBox.h"
#include "app/lobby/mail/UIMailBox.h"
#include "app/lobby/map/UIMap.h"
#include "app/lobby/village/Village.h"
#include "app/start/StartConfig.h"
#include "config/ConfigManager.h"
#include "features/cards/advance/UICardAdvanced.h"
#include "features/chapter/UIChapter.h"
#include "features/lineup/UIFormationSet.h"
#include "features/shop/UIShopController.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/GameSettings.h"
#include "framework/services/InterfaceSDK.h"
#include "framework/util/DelegateX.h"
#include "platform/motion/Tween.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "session/interfaces/RedDots.h"
#include "session/interfaces/RewardQueue.h"
#include "session/interfaces/Tutorial.h"
#include "session/model/Me.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/core/SortingLayers.h"
#include "ui/core/UIViewManager.h"
#include "ui/lists/ScrollViews.h"
#include "ui/lists/UISlidingButton.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/UIFunction.h"
#include "ui/widgets/UIPlayerAvatarComponent.h"

namespace VelmorGames {
namespace {

// Only the width differs, so a new choice shifts the neighbours and the row has to be laid out
// again.
constexpr Vec2 TOGGLE_SIZE{200, 344}, CHOSEN_TOGGLE_SIZE{288, 344};
constexpr float BAR_REST_SECONDS = 0.1f;  // after a switch
constexpr float NIGHT_SECONDS = 0.15f;

// "UIMap" is looked up as "UIMapController". The result is null when nothing is found or when what
// is found is no screen controller.
std::shared_ptr<UIScreenController> FindScreen(std::string_view stem) {
    return std::dynamic_pointer_cast<UIScreenController>(
        GameKernel::Container().Resolve<Controller>(std::string(stem) + "Controller"));
}

// Whether it stays. One that is being hidden counts as gone.
bool IsOpen(const UIScreenController& screen) {
    // Without a model there is no status to say that it is going, so it counts as open.
    const std::shared_ptr<UIScreenViewModel> model = screen.GetViewModel();
    return !model || (model->Status() != ScreenState::Revoke && model->Status() != ScreenState::Destroyed);
}

// Top first.
std::vector<UIScreenController*> OpenScreens() {
    std::vector<UIScreenController*> screens = UIViewManager::Instance()->GetScreens(0, 0);
    // Erasing keeps the order, so callers may take their first match for the topmost one.
    std::erase_if(screens, [](const UIScreenController* screen) { return !IsOpen(*screen); });
    return screens;
}

// The way back from FindScreen: "UIMapController" becomes "UIMap". The class name has to end in
// "Controller", as its last ten characters are cut without being compared.
std::string StemOf(const UIScreenController& screen) {
    std::string_view name = screen.ClassName();
    name.remove_suffix(std::string_view("Controller").size());
    return std::string(name);
}

bool LiesBehindTheBar(const UIScreenController& screen) {
    if (screen.IsSlidePanel()) return true;  // also before its view is there
    const IPanelView* const view = screen.GetBindView();
    // Other screens are judged by their canvas. With no view or no canvas the answer is no, and
    // the screen counts as standing before the bar.
    const auto* const canvas = view ? view->PanelObject()->Get<platform::Canvas>() : nullptr;
    return canvas && canvas->SortingLayer() == static_cast<int>(SortingLayer::Background);
}

// Also a panel over other screens may stand on a ground of its own and leave nothing of them to be seen.
bool Covers(const UIScreenController& screen) {
    // Until the view is bound only IsFullScreen can tell; a ground of its own is found later, when
    // FollowScreens runs again.
    const IPanelView* const view = screen.GetBindView();
    return screen.IsFullScreen() || (view && view->PanelObject()->FindPath("ground"));
}

bool BringsCounter(const UIScreenController& panel) {
    const IPanelView* const view = panel.GetBindView();
    return view && view->PanelObject()->FindPath("first");
}

// By partner, as the dot on the chat shows them.
void CountUnreadChats() {
    const auto& partners = Me::Instance()->ChatsInfo.ChatPlayers;
    // Counted afresh instead of raised by one: a further message from a partner who is already
    // marked as new leaves the number as it was.
    const auto unread = std::ranges::count_if(partners, [](const auto& partner) { return partner->IsNew; });
    RedDots::Current().SetNewNotice(NewNoticeType::NewChat, static_cast<int>(unread));
}

}  // namespace

void LobbyScene::Describe(Description& d) {
    Scene::Describe(d);
    // Apart from the two scroll links below, which are tested for null, the code uses links such
    // as these directly.
    VELMOR_LINKS(d, horizontalLayout, backgrounRoot, avatarComponent, gold, crystal, textName, textLevel,
                 textPower, textStage, imgPlayerExp, grButtom, animBottom, animTop, power, objCrystalAdd,
                 debugView, village, nightBehindPanels, nightBehindScreens, lineupLock);
    d.Link("scrollRect", scrollRect, Optional).Link("scrollCenter", scrollCenter, Optional);
    d.Field("functionList", functionList)
        .Field("slidingButtons", slidingButtons)
        .Field("sideBoxes", sideBoxes);
    VELMOR_HANDLERS(d, OnClick_Shop, OnClick_VarietyStore, OnAddCrystalClick, OnClick_Activity, OnClick_Quest,
                    OnClick_Mail, OnClick_Pack, OnClick_Friend, OnClick_HangingUpChest, OnClick_FastReward,
                    OnClick_Lineup, OnClick_Play, OnManorToggleValueChanged, OnMailBoxToggleValueChanged,
                    OnLobbyToggleValueChanged, OnCardToggleValueChanged, OnChallengeToggleValueChanged,
                    OnFightToggleValueChanged);
}

// --- Life

void LobbyScene::KernelLoaded() {
    Scene::KernelLoaded();
    InterfaceSDK::uploadLog("70_open_lobby_end");
    // What ends with Disposer() is subscribed once in KernelLoaded. What follows the player's data
    // hangs on m_visit instead and is renewed at each start.
    avatarComponent->OnAvatarClick.Subscribe([this] { OnClickProfile(); }).EndWith(Disposer());
    for (const auto& toggle : slidingButtons) {
        toggle->onValueChanged
            .Subscribe([this](UISlidingButton& button, bool isOn) { OnSlidingButtonToggle(button, isOn); })
            .EndWith(Disposer());
        // The shop's button also answers to plain clicks, which lead to OnClick_Shop: that opens
        // the shop, or shows the tip while it is locked.
        if (toggle->PanelType() == LobbyPanelType::BD_Shop) {
            toggle->onClicked.Subscribe([this](UISlidingButton& button) { OnSlidingButtonClicked(button); })
                .EndWith(Disposer());
        }
    }
    OnEvent<ScreenSwitchEvent>()
        .Subscribe([this](const ScreenSwitchEvent& event) { OnScreenViewSwitch(event); })
        .EndWith(Disposer());
    debugView->SetActive(StartConfig::Read().EnableTestLogin);
    // A first picture only; OnGamePlayerStart marks the player as stale, so the first playing
    // frame draws it again.
    ShowPlayer();
}

void LobbyScene::OnGamePostLoad() {
    Scene::OnGamePostLoad();
    ShowUnlocked();
    SelectToggle();
    // SelectToggle resizes only when the choice has changed, so the sizes are set here in any
    // case.
    ResizeToggles();
    if (scrollRect && scrollCenter) scrollRect->CenterOnChild(scrollCenter);
    FollowScreens();
}

void LobbyScene::OnGamePlayerStart() {
    Scene::OnGamePlayerStart();
    // Counterpart of Dispose in OnGamePlayerStop; it has to come before the first subscription
    // that ends with m_visit.
    m_visit.Rearm();
    Me& me = *Me::Instance();
    // Takes arguments of any kind, so one lambda serves signals that carry different values. It
    // only marks: gold, crystal and level changing in one frame cost a single ShowPlayer.
    const auto mark = [this](const auto&...) { m_isPlayerStale = true; };
    me.PlayerInfo->OnPowerChanged.Subscribe(mark).EndWith(m_visit);
    me.PlayerInfo->OnGoldChanged.Subscribe(mark).EndWith(m_visit);
    me.PlayerInfo->OnCrystalChanged.Subscribe(mark).EndWith(m_visit);
    me.PlayerInfo->OnExpTotalChanged.Subscribe(mark).EndWith(m_visit);
    me.PlayerInfo->OnLevelChanged.Subscribe(mark).EndWith(m_visit);
    me.OnCardChanged.Subscribe(mark).EndWith(m_visit);
    // The stored chats have to be there before the count below, or their unread ones would be
    // missing from the dot.
    me.ChatsInfo.LoadLocalDatas();
    me.ChatsInfo.OnReceived.Subscribe([](const auto&, const auto&) { CountUnreadChats(); }).EndWith(m_visit);
    CountUnreadChats();
    m_isPlayerStale = true;  // after all that has come in while the lobby was loading
    Object()->GetOrAdd<ConnectionWatch>()->Begin();
    RewardQueue::Current().PopAction();  // what has been gained elsewhere
    // With a screen still open the guide waits; OnScreenViewSwitch calls it once the last one
    // goes.
    if (OpenScreens().empty()) Guides::Current().OnLobbyScene();
}

void LobbyScene::OnGamePlayerPlaying(int time, int delta) {
    Scene::OnGamePlayerPlaying(time, delta);
    // The flag is cleared before the work, not after it, so a change that is marked during the
    // redraw is kept for the next frame.
    if (std::exchange(m_isPlayerStale, false)) {
        ShowPlayer();
        ShowUnlocked();
    }
    // Cover raises this flag again when a night has finished moving, which brings one more pass to
    // put the village to rest or wake it.
    if (std::exchange(m_areScreensStale, false)) {
        FollowScreens();
        SwitchBottomBar();
    }
}

void LobbyScene::OnGamePlayerStop() {
    m_visit.Dispose();
    Scene::OnGamePlayerStop();
}

// --- What is seen

void LobbyScene::OnScreenViewSwitch(const ScreenSwitchEvent& event) {
    // A slide panel must have its view bound by Init, as it is moved below the lobby's own root
    // here.
    if (event.State == ScreenState::Init && event.Screen->IsSlidePanel())
        event.Screen->GetBindView()->ResetParent(backgrounRoot);
    // These states alter which screens count as open. Performed does not, and Revoke is dealt with
    // below.
    if (event.State == ScreenState::Init || event.State == ScreenState::Destroyed) m_areScreensStale = true;
    if (event.State == ScreenState::Performed && scrollRect && scrollCenter) {
        // Movement left over from the player's swipe would carry the content away from the centre
        // again.
        scrollRect->StopMovement();
        scrollRect->CenterOnChild(scrollCenter);
    }
    if (event.State != ScreenState::Revoke) return;

    // The player may come back with other numbers or newly opened functions, so both parts are
    // redrawn.
    m_areScreensStale = m_isPlayerStale = true;
    for (const auto& box : sideBoxes)
        box->SlideBoxStateKeep();
    // A screen whose status is Revoke no longer counts as open, so the guide is called when the
    // last one leaves and not while others remain.
    if (IsActivate() && OpenScreens().empty()) Guides::Current().OnLobbyScene();
}

void LobbyScene::FollowScreens() {
    const std::vector<UIScreenController*> screens = OpenScreens();
    // Asks whether an open screen covers what lies on its side of the bar. A full panel behind the
    // bar gives true for covers(true) alone: the village goes dark and the bars stay. A full
    // screen in front gives true for covers(false), and both bars slide away.
    const auto covers = [&screens](bool behindTheBar) {
        return std::ranges::any_of(screens, [behindTheBar](const UIScreenController* screen) {
            return Covers(*screen) && LiesBehindTheBar(*screen) == behindTheBar;
        });
    };
    const bool isVillageCovered = covers(true), areBarsCovered = covers(false);
    Cover(nightBehindPanels, m_panelsNight, isVillageCovered);
    Cover(nightBehindScreens, m_screensNight, areBarsCovered);
    // Both bars stay for panels, of which the top one is seen. It brings nothing but a first counter of its own.
    const auto panel = std::ranges::find_if(screens, [](const auto* s) { return LiesBehindTheBar(*s); });
    // The first match is the topmost panel. Without a panel, or with one that has no counter, the
    // lobby's own stays.
    power->SetActive(panel == screens.end() || !BringsCounter(**panel));
    Slide(*animTop, m_isTopShown, !areBarsCovered);
    Slide(*animBottom, m_isBottomShown, !areBarsCovered);
    // Behind the night there is nothing to be drawn; as soon as it lifts the village is there again.
    const auto isDark = [](const Night& night) { return night.m_isFallen && !night.m_motion.IsRunning(); };
    // One finished night is enough to hide the village. While a night is still falling the village
    // is drawn, since the image is not yet opaque; m_isFallen turns false as soon as lifting
    // begins, so the village is back before the light is.
    village->SetShown(!isDark(m_panelsNight) && !isDark(m_screensNight));
}

void LobbyScene::Cover(platform::Image* image, Night& night, bool isCovered) {
    // FollowScreens runs far more often than the answer changes. Without this return each pass
    // would start the motion anew.
    if (std::exchange(night.m_isFallen, isCovered) == isCovered) return;
    // Two motions must not pull at the same alpha, nor may an older one switch the image off at
    // its end while the new one is falling.
    night.m_motion.Stop();  // in a hurry it is on its way yet
    // Needed before the fall, as the image was switched off at the end of the last lifting.
    image->Object()->SetActive(true);
    // Panels are there at once, and so is the night between their parts; with a screen it comes slowly.
    if (isCovered && image == nightBehindPanels.Get()) image->SetAlpha(1);
    // It starts from the alpha reached so far, so a night turned round halfway does not jump. For
    // panels going dark it runs from 1 to 1 and matters only for what happens at its end.
    night.m_motion = Tween::To(image, TweenProperty::Alpha, isCovered ? 1.0f : 0.0f, NIGHT_SECONDS);
    // Independent of the time scale, so the night also moves while the game's time stands still.
    night.m_motion.IgnoreTimeScale().OnFinished([this, image, isCovered] {
        image->Object()->SetActive(isCovered);
        m_areScreensStale = true;  // the village may rest now
    });
}

// Shares its two flags with FollowScreens, so the bars stay as set here only until the next change
// of screens; then the open screens decide again.
void LobbyScene::ShowToolbar(bool show) {
    Slide(*animTop, m_isTopShown, show);
    Slide(*animBottom, m_isBottomShown, show);
}

void LobbyScene::Slide(platform::TweenPlayer& bar, bool& isShown, bool show) {
    // Forward takes a bar away and backward brings it back. The flag is compared first, so asking
    // for the state it is in already does not replay the motion.
    if (std::exchange(isShown, show) != show) show ? bar.PlayBackward() : bar.PlayForward();
}

void LobbyScene::ShowUnlocked() {
    // A locked one still answers, and says why.
    for (const auto& toggle : slidingButtons)
        toggle->SetIsLocked(!IsFuncOpened(toggle->PanelType()));
    for (const auto& function : functionList)
        function->SetStatus(IsFuncOpened(function->PanelType()));
    // The other way round from the lines above: the lock is seen as long as the function is
    // closed.
    lineupLock->SetActive(!Me::Instance()->FunctionIsOpen(Template::UnlockFunctionType::FormationTeams));
    // A tab of the shop may have opened with a gift.
    if (const auto shop = GameKernel::Container().Resolve<UIShopController>()) shop->CalculateHotPoint();
}

bool LobbyScene::IsFuncOpened(LobbyPanelType panel) {
    const Template::UnlockFunctionType function = LobbyPanelOf(panel).Function;
    // A panel without a function of its own, marked None, is open from the start; for the others
    // the player's progress decides.
    return function == Template::UnlockFunctionType::None || Me::Instance()->FunctionIsOpen(function);
}

void LobbyScene::ShowPlayer() {
    const Me& me = *Me::Instance();
    const PlayerInfo& numbers = *me.PlayerInfo;
    const ConfigManager& config = ConfigManager::Instance();
    avatarComponent->SetHead(me.HeadIconId);
    LabelTextX::SetPlayerText(textName, me.RoleName);
    gold->Show(numbers.Gold());
    crystal->Show(numbers.Crystal());
    LabelTextX::SetShortNumber(textPower, me.GetPlayerPower());
    LabelTextX::SetNumber(textLevel, me.Level());

    int32_t level = 0;
    // Also writes the level reached into `level`; what it returns is the experience gained beyond
    // that level.
    const auto rest = static_cast<float>(config.GetCurRemainPlayerExp(numbers.ExpTotal(), level));
    const auto* const next = config.FindPlayerLevelTemplate(level + 1);
    // With 30 of the 120 points for the next level the bar stands at 0.25. It is full when there
    // is no next level or when that asks for less than one point, which also keeps zero out of the
    // division.
    imgPlayerExp->SetFill(next && next->EXP >= 1 ? std::min(rest / static_cast<float>(next->EXP), 1.0f) : 1);

    // The village depends on the cards, which is why OnCardChanged marks the player as stale as
    // well.
    village->SetHeroes(me.GetDescendCardListByRealLevel());
    objCrystalAdd->SetActive(IsCrystalShopOpen());
    ShowStage();
}

void LobbyScene::ShowStage() {
    // Without a chapter, or without an open level in it, the label is emptied instead of keeping
    // the last stage.
    PVEChapter* const chapter = Me::Instance()->PVE.GetPVEChapter(Me::Instance()->GetCurrentChapterId());
    const PVELevel* const stage = chapter ? chapter->GetLastOpenLevel() : nullptr;
    LabelTextX::SetTextValue(
        textStage,
        stage ? Format("{0}  {1}", stage->Tip(), LanguageManager::GetText(stage->Template()->NameText)) : "");
}

bool LobbyScene::IsCrystalShopOpen() {
    // Both are needed: the shop itself unlocked, and in it the gem deals open or with a pack to
    // offer.
    return IsFuncOpened(LobbyPanelType::BD_Shop) &&
           UIShopController::IsOpenOrHasPack(UIShopSubTypeEnum::GemDeals);
}

// --- The bar

UISlidingButton* LobbyScene::FindToggle(LobbyPanelType panel) const {
    const auto it =
        std::ranges::find(slidingButtons, panel, [](const auto& toggle) { return toggle->PanelType(); });
    // Null is a normal answer, as not every panel has a button in the bar.
    return it == slidingButtons.end() ? nullptr : it->Get();
}

UISlidingButton* LobbyScene::FindToggle(std::string_view screen) const {
    // The table leads from the screen's name to its type, and the type to the button. A name
    // outside the table and a panel without a button both give null.
    for (const LobbyPanel& panel : LobbyPanels()) {
        if (panel.Screen == screen) return FindToggle(panel.Type);
    }
    return nullptr;
}

void LobbyScene::OnSlidingButtonToggle(UISlidingButton& button, bool isOn) {
    ShowPanel(button.PanelType(), isOn);
}
void LobbyScene::ShowPanel(LobbyPanelType panel, bool isOn) {
    // A switch reports the button that goes off as well as the one that comes on; only the latter
    // opens something.
    if (!isOn || !IsActivate()) return;
    // Has to come before OpenPanel, which asks GetSlideType: that compares the previous button
    // with the current one, and both are set here.
    SelectToggle();
    if (panel == LobbyPanelType::BD_Lobby)
        return RevokeToBottom(nullptr, {.PlayEnterEffects = false, .PlayExitEffects = false});
    OpenPanel(LobbyPanelOf(panel));
}

void LobbyScene::OnSlidingButtonClicked(UISlidingButton& button) {
    if (button.PanelType() == LobbyPanelType::BD_Shop) OnClick_Shop();
}

void LobbyScene::OpenPanel(const LobbyPanel& panel) {
    const std::string controller = std::string(panel.Screen) + "Controller";
    UIViewManager& views = *UIViewManager::Instance();
    // Whatever comes of it, the bar shows where the player is in the end.
    const auto follow = [self = Ref<LobbyScene>(this)] {
        // The answer may come after the scene has gone; the reference is then empty and nothing is
        // marked.
        if (self) self->m_areScreensStale = true;
    };
    if (views.HasScreen(controller)) {
        // Already open, perhaps below others: the way leads back down to it, and no second one is
        // made.
        return views.RevokeToTargetScreen(controller, follow,
                                          {.PlayEnterEffects = false, .PlayExitEffects = false});
    }
    const std::shared_ptr<UIScreenController> screen = FindScreen(panel.Screen);
    // The model is made here and not left to Perform, because the slide direction must be in it
    // before the panel appears.
    const auto model = screen ? std::dynamic_pointer_cast<UIScreenViewModel>(screen->Create()) : nullptr;
    if (ISlide* const slide = dynamic_cast<ISlide*>(model.get())) slide->SlideType = GetSlideType();
    if (!screen) VelmorGames::OpenScreen(panel.Screen);  // says that it isn't there yet
    // Once this succeeds, model and callback are in the screen's hands. If it fails, both are
    // settled below.
    if (screen && screen->Perform(model, {.PlayEnterEffects = false}, follow)) return;
    if (model) model->Dispose();  // no view will do it
    // The tapped button is already on although nothing opened. Marking the screens as stale lets
    // SwitchBottomBar put the bar back.
    follow();
}

void LobbyScene::SelectToggle() {
    const auto on = std::ranges::find_if(slidingButtons, [](const auto& toggle) { return toggle->isOn(); });
    // If no button is on at the moment, the last choice stands.
    UISlidingButton* const chosen = on == slidingButtons.end() ? m_current.Get() : on->Get();
    // One tap comes here twice, from ShowPanel and later from SwitchBottomBar. The second call
    // must not overwrite m_prev with the current button, or the direction would be lost.
    if (chosen == m_current.Get()) return;
    m_prev = m_current;
    m_current = chosen;
    ResizeToggles();
    // For a tenth of a second the bar takes no touches, so a quick second tap cannot start another
    // switch on top of this one.
    grButtom->SetTakesTouches(false);
    After(this, BAR_REST_SECONDS, [this] { grButtom->SetTakesTouches(true); });
}

void LobbyScene::ResizeToggles() {
    for (const auto& toggle : slidingButtons)
        toggle->SetSizeDelta(toggle.Get() == m_current.Get() ? CHOSEN_TOGGLE_SIZE : TOGGLE_SIZE);
    // With five buttons, say, the row needs 4 * 200 + 288 = 1088 units besides any spacing, and
    // all those after the chosen one move.
    RebuildLayout(horizontalLayout);
}

VelmorGames::SlideType LobbyScene::GetSlideType() const {
    // Before the first real switch there is no previous button, hence no direction.
    if (!m_prev || !m_current) return SlideType::None;
    // Going from the button at index 1 to that at index 3, the panel comes from the right; on the
    // way back, from the left.
    const bool isRightward = m_current->Object()->SiblingIndex() > m_prev->Object()->SiblingIndex();
    return isRightward ? SlideType::FromRight : SlideType::FromLeft;
}

void LobbyScene::SwitchBottomBar() {
    // The village's own button is the answer if no panel is open. The list must not be empty.
    UISlidingButton* place = slidingButtons.front();
    for (const UIScreenController* const screen : OpenScreens()) {
        UISlidingButton* const toggle = FindToggle(StemOf(*screen));
        // Screens without a button are passed over, so with the profile open above the shop the
        // bar still shows the shop.
        if (!toggle || toggle == slidingButtons.front()) continue;
        place = toggle;
        break;
    }
    // With a notification, ShowPanel would open the panel once more. As it is left out,
    // SelectToggle has to be called by hand.
    place->SetIsOnWithoutNotify(true);
    SelectToggle();
}

// --- Opening screens

void LobbyScene::OpenScreen(LobbyPanelType panel) {
    const std::string_view screen = LobbyPanelOf(panel).Screen;
    // A type without a screen of its own cannot be opened this way; it is logged and nothing else
    // happens.
    if (screen.empty())
        return m_logger.ErrorFormat("面板不存在：{0}",
                                    platform::FieldTypeOf<LobbyPanelType>().m_print(&panel));
    const bool isBelowOthers = UIViewManager::Instance()->HasScreen(std::string(screen) + "Controller");
    if (isBelowOthers) return OpenPanel(LobbyPanelOf(panel));
    // The namespace has to be written out, as the member functions of the same name hide the free
    // one.
    VelmorGames::OpenScreen(screen);
}

void LobbyScene::OpenScreen(std::string_view screen, const std::shared_ptr<UIScreenViewModel>& viewModel,
                            bool hidePreviousScreen) {
    const std::shared_ptr<UIScreenController> controller = FindScreen(screen);
    // Only a slide panel that has a button goes by way of the bar; anything else is opened
    // directly with the caller's model and options.
    UISlidingButton* const toggle = controller && controller->IsSlidePanel() ? FindToggle(screen) : nullptr;
    if (!toggle) {
        VelmorGames::OpenScreen(screen, {.HidePreviousScreen = hidePreviousScreen}, nullptr, viewModel);
        return;
    }
    // The caller must not use the model after this, and what it had set in it does not reach the
    // panel.
    if (viewModel) viewModel->Dispose();  // the bar makes its own
    const LobbyPanel& panel = LobbyPanelOf(toggle->PanelType());
    // A locked panel only shows its tip. Otherwise switching the button on leads through ShowPanel
    // to OpenPanel; if it is on already no change would be reported, so OpenPanel is called
    // directly.
    if (!IsFuncOpened(panel.Type)) return UIFunction::ShowTips(panel.Function);
    // Below others it may be open already.
    toggle->isOn() ? OpenPanel(panel) : toggle->SetIsOn(true);
}

void LobbyScene::OpenScreen(const std::string& screen, std::function<void()> callback) {
    constexpr RevokeOptions AT_ONCE{.PlayEnterEffects = false, .PlayExitEffects = false};
    if (screen.empty()) return DelegateX::InvokeSafely(callback);
    UIViewManager& views = *UIViewManager::Instance();
    const std::shared_ptr<UIScreenController> controller = FindScreen(screen);
    if (controller && views.HasScreen(controller->ClassName())) {
        // A panel of the bar is closed together with everything else, while another screen is
        // uncovered and kept.
        if (controller->IsSlidePanel()) return views.RevokeToBottom(callback, AT_ONCE);
        return views.RevokeToTargetScreen(controller->ClassName(), callback, AT_ONCE);
    }
    // The new screen is opened only when the old ones are gone. The lambda holds the controller
    // and the callback until then.
    views.RevokeToBottom(
        [controller, callback] {
            // Perform takes over the callback if it succeeds. Without a controller, or when it
            // refuses, the callback is run here, so the caller is not left waiting.
            if (!controller || !controller->Perform(nullptr, {}, callback)) DelegateX::InvokeSafely(callback);
        },
        AT_ONCE);
}

SceneObject* LobbyScene::FindButton(LobbyPanelType panel) const {
    for (const auto& function : functionList) {
        // Function buttons come first: a panel that has one there and another in the bar gives the
        // former.
        if (function->PanelType() == panel) return function->Object();
    }
    const UISlidingButton* const toggle = FindToggle(panel);
    return toggle ? toggle->Object() : nullptr;
}

Vec3 LobbyScene::GetChapterWorldPostion(int chapterId) const {
    // The map's controller must have been registered, as RegisterLobbyControllers does.
    return GameKernel::Container().Resolve<UIMapController>()->GetChapterWorldPostion(chapterId);
}

void LobbyScene::DoRollMap(bool top) {
    if (scrollRect) scrollRect->SetVerticalPosition(top ? 1.0f : 0.0f);
}

void LobbyScene::OnClickProfile() {
    VelmorGames::OpenScreen("UIProfile");
}
void LobbyScene::OnClick_Shop() {
    if (IsFuncOpened(LobbyPanelType::BD_Shop)) return OpenScreen(LobbyPanelType::BD_Shop);
    UIFunction::ShowTips(LobbyPanelOf(LobbyPanelType::BD_Shop).Function);
}
void LobbyScene::OnClick_VarietyStore() {
    OnClick_Shop();
}
void LobbyScene::OnAddCrystalClick() {
    OpenShop(UIShopSubTypeEnum::GemDeals);
}
void LobbyScene::OnClick_Activity() {
    VelmorGames::OpenScreen("UIActivity");
}
void LobbyScene::OnClick_Quest() {
    VelmorGames::OpenScreen("UITask");
}
void LobbyScene::OnClick_Mail() {
    VelmorGames::OpenScreen("UIMailBox");
}
void LobbyScene::OnClick_Pack() {
    VelmorGames::OpenScreen("UIItemPack");
}
void LobbyScene::OnClick_Friend() {
    VelmorGames::OpenScreen("UIFriends");
}
void LobbyScene::OnClick_HangingUpChest() {
    // Goes by type, so a screen that is already open below others is returned to.
    OpenScreen(LobbyPanelType::BD_Robotized);
}
void LobbyScene::OnClick_FastReward() {
    OpenPopup("UIPopupFastReward");
}
// To the first of the saved teams.
void LobbyScene::OnClick_Lineup() {
    constexpr auto TEAMS = Template::UnlockFunctionType::FormationTeams;
    if (!Me::Instance()->FunctionIsOpen(TEAMS)) return UIFunction::ShowTips(TEAMS);
    VelmorGames::OpenScreen<UIFormationSetViewModel>([](UIFormationSetViewModel& editor) {
        // Read only when the editor's model is being filled. At least one team has to exist by
        // then.
        const auto& first = *Me::Instance()->FormationTeamsInfo.FormationTeams.front();
        editor.TeamId = first.Slot;
        editor.Team = first.Cards();
    });
}

// Right to the stage that is next, or into one of a new player's first battles.
void LobbyScene::OnClick_Play() {
    if (Story::Current().CheckNewPlayer(true)) return;
    PVEChapter* const chapter = Me::Instance()->PVE.GetPVEChapter(Me::Instance()->GetCurrentChapterId());
    const PVELevel* const stage = chapter ? chapter->GetLastOpenLevel() : nullptr;
    // The same stage that ShowStage names on the label; 0 when there is none.
    VelmorGames::OpenScreen<UIChapterViewModel>(
        [stage](UIChapterViewModel& map) { map.NextId = stage ? stage->DuplicateId : 0; });
}

void LobbyScene::OnManorToggleValueChanged() {
    // The log is copied into the last lambda, which therefore does not need the scene when it
    // runs.
    VelmorGames::OpenScreen<UICardAdvancedViewModel>(
        [this](UICardAdvancedViewModel& advancing) { advancing.SlideType = GetSlideType(); }, {},
        [log = m_logger] { log.Log("CardAdvanced"); });
}
void LobbyScene::OnMailBoxToggleValueChanged(bool isOn) {
    if (!isOn) return;
    constexpr int BLANK_LETTERS = 20;  // until the player's own are there
    const auto fill = [](UIMailBoxViewModel& box) {
        for (int i = 0; i < BLANK_LETTERS; ++i) {
            const auto letter = std::make_shared<UIMailBoxItemViewModel>();
            letter->title = Format("这是第{0}份邮件", i);
            // Marked as read, so the twenty blanks, numbered 0 to 19, do not pass for new mail.
            letter->IsReadProperty.Set(true);
            box.MailCollection.Add(letter);
        }
    };
    VelmorGames::OpenScreen<UIMailBoxViewModel>(fill, {.PlayEnterEffects = false});
}
void LobbyScene::OnChallengeToggleValueChanged(bool isOn) {
    // Asks for the lock first, unlike the lobby, card and fight toggles, which go straight to
    // ShowPanel. While it is locked nothing happens, not even a tip.
    if (IsFuncOpened(LobbyPanelType::BD_Challenge)) ShowPanel(LobbyPanelType::BD_Challenge, isOn);
}

}  // namespace VelmorGames
