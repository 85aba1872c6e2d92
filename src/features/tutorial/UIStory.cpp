/*
 * Runs a story as a chain of steps held in one view model: the controller or the view puts a step
 * in, and the view's subscription draws it. A tap, a finished guide, the auto toggle or a placed
 * hero then fetches the next step from StoryManager. A null step makes the view execute
 * OnFinishCmd, which takes the controller through DoRevoke to StoryManager's Finish. While
 * CurrentRegNotice isn't None the step waits for the battle, and taps don't move the story on.
 */
#include "features/tutorial/UIStory.h"

#include <algorithm>

#include "base/Utf8.h"
#include "features/tutorial/GuideCtrl.h"
#include "features/tutorial/GuideManager.h"
#include "features/tutorial/StoryManager.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/InputManager.h"
#include "framework/util/DelegateX.h"
#include "platform/input/Input.h"
#include "platform/time/Time.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/Layout.h"
#include "platform/ui/PopupLayer.h"
#include "platform/ui/Toggle.h"
#include "ui/core/Links.h"
#include "ui/core/UIViewManager.h"
#include "ui/popups/UIPopupConfirm.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

using Action = Template::StoryTemplateExt::ActionTypeEnum;

constexpr const char* VIEW = "UIStoryView";
constexpr int SKIP_QUESTION = 101000052;

// Steps at these points are over once somebody stands on the field.
bool WaitsForAHero(const Template::StoryTemplateExt& step) {
    return step.PointPosition == 26 || step.PointPosition == 27 || step.PointPosition == 85;
}

// Above the popup that a guide leads through, but not above questions and notices: one of them may end the
// session.
void BringToFront(SceneObject& story) {
    // The order matters: the story goes to the end of the row first, then each confirm popup's
    // message box goes behind it in the row and so is drawn above it.
    story.MoveLast();
    for (const auto* const popup : platform::PopupLayer::Canvas()->InChildren<UIPopupConfirmView>())
        popup->Object()->InParents<UIMessageBoxView>()->Object()->MoveLast();
}

}  // namespace

// === The controller

void UIStoryController::Initialize(ViewModel& viewModel) {
    Controller::Initialize(viewModel);
    m_ForceClose = false;
    auto& model = dynamic_cast<UIStoryViewModel&>(viewModel);
    // OnViewLoaded compares against this pointer to tell the current load from an outdated one.
    m_viewModel = std::static_pointer_cast<UIStoryViewModel>(model.shared_from_this());
    model.TemplateProperty
        .Subscribe([&model](const Step* step) {
            // From here TryNext refuses to go on, and only the hero's notice fetches the next
            // step.
            if (step && WaitsForAHero(*step)) model.SetCurrentRegNotice(GuideNoticeEvent::HeroPutOn);
        })
        .EndWith(model.Bindings());
    model.OnFinishCmd.Subscribe([this](UIStoryViewModel* ending) { DoRevoke(*ending); })
        .EndWith(model.Bindings());
    OnEvent<GuideNoticeEvent>()
        .Subscribe([this, &model](const GuideNoticeEvent& event) {
            // A view model that has been replaced may still be subscribed; its events must not
            // move the current story.
            if (m_viewModel.get() == &model) OnGuideNoticeEvent(event);
        })
        .EndWith(model.Bindings());
}

void UIStoryController::DisposingViewModel(ViewModel& viewModel) {
    m_logger.Log("story DisposingViewModel");
    Controller::DisposingViewModel(viewModel);
}

// Reuses the view model when there is one, whether its view is shown, hidden or still loading;
// otherwise it creates one and starts a load. Clearing m_ForceClose first cancels a close that was
// put off during loading, so the new story keeps that view.
bool UIStoryController::Perform(const Step& step) {
    m_ForceClose = false;
    if (m_viewModel) {
        // The old wait is cleared before the step is set, because setting the step may start a
        // wait of its own.
        m_viewModel->SetCurrentRegNotice(GuideNoticeEvent::None);
        if (m_BindView) m_BindView->PanelObject()->SetActive(true);
        m_viewModel->SetTemplate(&step);
        SetViewAsLastSibling();
        return m_BindView.Get() != nullptr;
    }
    const auto viewModel = std::dynamic_pointer_cast<UIStoryViewModel>(Create());
    viewModel->SetTemplate(&step);
    // The callback holds its own view model, so a load that ends late can be recognised even after
    // m_viewModel has changed.
    UIViewManager::Instance()->LoadPanel(
        [this, viewModel](IPanelView* view) { OnViewLoaded(view, viewModel); }, viewModel,
        platform::PopupLayer::Canvas());
    return false;
}

void UIStoryController::OnViewLoaded(IPanelView* view, const std::shared_ptr<UIStoryViewModel>& viewModel) {
    // This load belongs to a view model that is no longer the current one, so its result is
    // ignored.
    if (viewModel != m_viewModel) return;
    m_BindView = view;
    if (!view) {
        m_logger.Error("The story can't be shown.");
        // After a failed load the controller lets go of the view model before disposing of it,
        // then tells StoryManager to finish, so that no story waits for a view that won't come.
        m_viewModel = nullptr;
        viewModel->Dispose();
        return StoryManager::Instance()->Finish();
    }
    view->Show(
        [this] {
            // A hide or revoke that came during loading is carried out here, once the view has
            // been shown. The exchange resets the flag, so it counts only once.
            if (std::exchange(m_ForceClose, false)) Revoke(nullptr);
        },
        true);
}

void UIStoryController::SetViewAsLastSibling() const {
    if (m_BindView) BringToFront(*m_BindView->PanelObject());
}

// A performed view is only switched off and keeps its view model, so that Perform can switch it on
// again. In any other state the closing is left to the callback in OnViewLoaded.
void UIStoryController::HideView() {
    DropQuestion();
    if (!m_viewModel) return;
    m_viewModel->SetCurrentRegNotice(GuideNoticeEvent::None);
    // One that is still on its way would show itself all the same.
    if (m_BindView && m_viewModel->Status() == ScreenState::Performed) {
        m_BindView->PanelObject()->SetActive(false);
    } else {
        m_ForceClose = true;
    }
}

void UIStoryController::ForceRevoke() {
    Revoke(nullptr);
}

// With a bound view both pointers are cleared before the screen is unregistered, so the next
// Perform starts afresh. Without one, a pending load is marked to close later. The callback runs
// in each case, even while the view is still loading.
void UIStoryController::Revoke(const std::function<void()>& callback) {
    DropQuestion();
    if (m_BindView) {
        m_BindView->PanelObject()->SetActive(false);
        m_BindView = nullptr;
        m_viewModel = nullptr;
        UIViewManager::Instance()->UnregisterScreen(VIEW, false);
    } else if (m_viewModel) {
        m_ForceClose = true;
    }
    DelegateX::InvokeSafely(callback);
}

// A null step means the story has run out and always passes. A step that is still set passes only
// with Skip 1; with Skip 0, for example, the call returns and the story stays.
void UIStoryController::DoRevoke(UIStoryViewModel& viewModel) {
    if (viewModel.Template() && viewModel.Template()->Skip != 1) return;
    // The call goes through a function object of its own, so the stored callback may be replaced
    // while it runs. It comes before Revoke, whose callback finishes the story.
    DelegateX::InvokeSafely(std::function(StoryManager::Instance()->StoryFinishCallback()));
    Revoke([] { StoryManager::Instance()->Finish(); });
}

// --- Heroes, and the question

bool UIStoryController::IsHeroAwaited() const {
    return m_viewModel && m_viewModel->CurrentRegNotice() == GuideNoticeEvent::HeroPutOn;
}

void UIStoryController::OnGuideNoticeEvent(const GuideNoticeEvent& event) {
    if (event.Notice != GuideNoticeEvent::HeroPutOn || !IsHeroAwaited()) return;
    // Clearing must come first: if the next step also waits for a hero, setting it starts that
    // wait, and clearing afterwards would wipe it out.
    m_viewModel->SetCurrentRegNotice(GuideNoticeEvent::None);
    m_viewModel->SetTemplate(StoryManager::Instance()->GetNext());
}

void UIStoryController::AskToSkip() {
    m_answer = AskPopup<UIPopupConfirmViewModel>(
        [this](UIPopupConfirmViewModel& question) {
            question.ContentTextID = SKIP_QUESTION;
            // Held weakly, so the controller doesn't keep a closed popup alive.
            m_question = std::static_pointer_cast<UIMessageBoxContentViewModel>(question.shared_from_this());
        },
        [this](DialogResult result) {
            // The story may have ended while the question was open, so the view model is checked
            // again.
            if (result != DialogResult::OK || !m_viewModel) return;
            m_viewModel->OnFinishCmd.Execute(m_viewModel.get());
            StoryManager::Instance()->RemindOfTheHand();
        });
}

// With its story; a later one would cover it.
void UIStoryController::DropQuestion() {
    // The subscription ends before the popup is closed, so that this closing isn't taken for the
    // player's answer.
    m_answer.End();
    if (const auto question = m_question.lock()) AnswerPopup(*question, DialogResult::Close);
}

bool UIStoryController::IsOwnQuestion(const UIMessageBoxContentViewModel* popup) const {
    // The null check is needed: once the question has gone, lock() gives null, and a null popup
    // would otherwise count as the question.
    return popup && m_question.lock().get() == popup;
}

// === A talk box

void TalkItem::Describe(Description& d) {
    VELMOR_LINKS(d, root, objName, objNext, objStyle, imgHead, txtName, txtContent);
}

void TalkItem::SetSpeaker(const Template::StoryTemplate& step) {
    const bool hasHead = step.HeroHead > 0;
    objName->SetActive(hasHead);
    const auto* const speaker = hasHead ? ConfigManager::Instance().GetNPCTemplate(step.HeroHead) : nullptr;
    if (!speaker) return;
    txtName->SetText(LanguageManager::GetText(speaker->Name));
    ShowTexture(imgHead, "Guide/Header/" + std::string(speaker->Head));
}

void TalkItem::SetTalkStyle(bool hasHead, bool hasNext) {
    imgHead->Object()->Parent()->SetActive(hasHead);
    platform::UiRect& body = *objStyle->Rect();
    // Only the height changes: y is 0 beside a head and 50 without one, while x stays as the
    // layout has it.
    body.SetAnchoredPosition({body.AnchoredPosition().x, hasHead ? 0 : NO_HEAD_POS_Y});
    objNext->SetActive(hasNext);
}

// === The view

void UIStoryView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, guidePanel, bg, guideCtrl, btnStoryPanel, btnSkip, toggleAuto, topTalkItem,
                 bottomTalkItem, objPopImage, popImage);
    d.Link("storyBolckBg", storyBolckBg, Optional).Field("isEditing", m_isEditing);
}

void UIStoryView::Bind() {
    UIScreenView::Bind();
    m_canvasGroup = Object()->Get<platform::CanvasGroup>();
    guideCtrl->OnFinish = [this] { OnGuideFinish(); };
    toggleAuto->SetSilently(false);
    btnSkip->Clicked.Subscribe([this] { OnSkipClick(); }).EndWith(Bindings());
    btnStoryPanel->Clicked.Subscribe([this] { OnStoryClick(); }).EndWith(Bindings());
    Model()
        ->CurrentRegNoticeProperty
        .Subscribe([this](GuideNoticeEvent::NoticeType notice) {
            if (notice == GuideNoticeEvent::None) SetStoryCanvasGroup(true);
        })
        .EndWith(Bindings());
    Model()
        ->TemplateProperty
        .Subscribe([this](const Step* step) {
            // Done for a null step too, so no hand animation stays behind when the story ends.
            guideCtrl->HideGuideAnim();
            step ? BindData() : Model()->OnFinishCmd.Execute(Model());
        })
        .EndWith(Bindings());
}

void UIStoryView::Unbind() {
    // This callback captures the view and isn't part of Bindings, so it has to be cleared by hand.
    guideCtrl->OnFinish = nullptr;
    UIScreenView::Unbind();
}

// Among the popups, by its place in their row.
void UIStoryView::PlayShowAnimation(Callback callback, bool instantAction) {
    UIScreenView::PlayShowAnimation(std::move(callback), instantAction);
    Object()->Get<platform::Canvas>()->SetOwnSorting(false);
}

void UIStoryView::SetStoryCanvasGroup(bool block) {
    m_canvasGroup->SetInteractable(block);
    m_canvasGroup->SetBlocksTouches(block);
}

// --- Showing a step

void UIStoryView::BindData() {
    const Step& step = *Model()->Template();
    BringToFront(*Object());
    guidePanel->SetActive(false);
    topTalkItem->SetActive(false);
    bottomTalkItem->SetActive(false);
    objPopImage->SetActive(false);
    toggleAuto->Object()->SetActive(step.Auto == 1);
    btnSkip->Object()->SetActive(step.Skip == 1);
    m_isPrinting = false;
    m_lastAutoClickTime = 0;
    PlayGuide(step);
    // Without a text or a hand there is nothing else to be touched.
    if (step.StoryText <= 0) return EnabledStoryButton(!guidePanel->IsActiveSelf());

    TalkItem& talk = step.TextBox == 1 ? *topTalkItem : *bottomTalkItem;
    talk.SetActive(true);
    talk.SetSpeaker(step);
    talk.SetTalkStyle(step.HeroHead > 0, step.NextTempate != nullptr);
    SetText(talk.Text(), LanguageManager::GetText(step.StoryText));
    // A card may be dragged while somebody still explains it.
    if (step.GetActionType() == Action::Darg) EnabledStoryButton(false);
}

// PointPosition has two uses: for most actions it places the hand, but for DialogueAndImage it is
// the number of the picture. A step with neither use of the hand gets the background instead, and
// the guide is cleared.
void UIStoryView::PlayGuide(const Step& step) {
    const Action action = step.GetActionType();
    const bool hasPointer =
        step.PointPosition > 0 && action != Action::DialogueAndImage && action != Action::CloseHeroMenu;
    bg->SetActive(!hasPointer);
    guideCtrl->Object()->SetActive(hasPointer);
    if (action == Action::DialogueAndImage) ShowPicture(step);
    if (!hasPointer) return guideCtrl->Clear();
    guideCtrl->PointMode = step.PointMode;
    guidePanel->SetActive(true);
    guideCtrl->Guide(step);
}

void UIStoryView::ShowPicture(const Step& step) {
    objPopImage->SetActive(true);
    // PointPosition 3, for example, gives "Guide/Image/yindao_3".
    ShowTexture(popImage, Format("Guide/Image/yindao_{0}", step.PointPosition));
}

// --- Writing its text

float UIStoryView::ChatSpeed() {
    return LanguageManager::IsEnglish() ? EN_CHAT_SPEED : CH_CHAT_SPEED;
}

void UIStoryView::SetText(platform::Label* uiText, const std::string& text) {
    uiText->SetText("");
    m_printUIText = uiText;
    m_printString = text;
    // A label outside a layout group leaves this null, and ForceTextRectContent then does nothing.
    const auto* const column = uiText->Object()->InParents<platform::LayoutGroup>();
    m_parentTextRect = column ? column->Object()->Rect() : nullptr;
    m_isPrinting = true;
    m_lastPrintTime = 0;
    EnabledStoryButton(true);
}

void UIStoryView::OnUpdate() {
    UIScreenView::OnUpdate();
    if (!Model() || !Model()->Template()) return;
    // Unscaled, so text and auto play keep their pace when the game's time is slowed or stopped.
    const float seconds = platform::Time::UnscaledDelta().Seconds();
    // Where a card may be dragged meanwhile, nothing else hears a tap.
    const bool isTapped = std::ranges::count(platform::Input::Touches(), platform::TouchPhase::Began,
                                             &platform::Touch::phase) > 0;
    if (m_isPrinting && isTapped && !btnStoryPanel->Object()->IsActiveSelf()) return CompleteText();
    m_isPrinting ? TryWordPrint(seconds) : TryAutoPlay(seconds);
}

// Writes at most one character a frame and drops the time left over. At 0.1 s a character and
// frames of 0.04 s, the sum passes the limit at 0.12 s, so each character takes three frames.
void UIStoryView::TryWordPrint(float seconds) {
    m_lastPrintTime += seconds;
    if (m_lastPrintTime <= ChatSpeed()) return;
    m_lastPrintTime = 0;
    DoWordPrint();
}

// The next character, together with the tags before it.
void UIStoryView::DoWordPrint() {
    if (m_printString.empty()) return FinishPrinting();
    size_t length = 0;
    while (length < m_printString.size() && m_printString[length] == '<') {
        const size_t end = m_printString.find('>', length);
        // A '<' that is never closed is written like any other character.
        if (end == std::string::npos) break;
        length = end + 1;
    }
    const bool isCharacter = length < m_printString.size();
    // The length is in bytes and at least 1, so printing moves on even when no valid character is
    // found.
    if (isCharacter)
        length += std::max<size_t>(1, base::CharacterLength(std::string_view(m_printString).substr(length)));
    m_printUIText->SetText(m_printUIText->Text() + m_printString.substr(0, length));
    m_printString.erase(0, length);
    ForceTextRectContent();
    if (!isCharacter) FinishPrinting();
}

void UIStoryView::CompleteText() {
    m_printUIText->SetText(m_printUIText->Text() + std::exchange(m_printString, ""));
    ForceTextRectContent();
    FinishPrinting();
}

void UIStoryView::FinishPrinting() {
    m_isPrinting = false;
    // The auto pause counts from the last character, not from the start of the step.
    m_lastAutoClickTime = 0;
    RefreshStoryBlockView();
    TryShowGuideView();
}

void UIStoryView::ForceTextRectContent() {
    if (m_parentTextRect) platform::RebuildLayout(m_parentTextRect.Get());
}

// From now on the touch belongs to what the hand shows.
void UIStoryView::RefreshStoryBlockView() {
    const Step* const step = Model()->Template();
    EnabledStoryButton(step && step->StoryText > 0 && !guideCtrl->IsRaycast);
}

void UIStoryView::EnabledStoryButton(bool value) {
    if (storyBolckBg) storyBolckBg->SetActive(value);
    btnStoryPanel->Object()->SetActive(value);
}

void UIStoryView::TryShowGuideView() {
    const Step* const step = Model()->Template();
    if (!step || step->StoryText <= 0) return;
    const Action action = step->GetActionType();
    if (action == Action::DialogueAndFoce || action == Action::DialogueAndFoceDownUp)
        guideCtrl->TryShowGuideView();
}

// --- Going on

bool UIStoryView::TryNext() {
    // Goes on only when the guide isn't locked, nobody is editing, the hand doesn't claim the
    // touch and no notice is awaited. It returns true even if the next step is null, which ends
    // the story.
    m_logger.LogFormat(
        "===StoryView TryNext ： guideCtrl.IsLock={0}，isEditing={1}, Model.CurrentRegNotice={2}, "
        "guideCtrl.IsRaycast={3}",
        guideCtrl->IsLock(), m_isEditing, static_cast<int>(Model()->CurrentRegNotice()),
        guideCtrl->IsRaycast);
    if (guideCtrl->IsLock() || m_isEditing || guideCtrl->IsRaycast) return false;
    if (Model()->CurrentRegNotice() != GuideNoticeEvent::None) return false;
    Model()->SetTemplate(StoryManager::Instance()->GetNext());
    return true;
}

void UIStoryView::OnStoryClick() {
    // A tap takes over from auto play. While text is being written it only completes it; the next
    // tap goes on.
    toggleAuto->SetOn(false);
    m_logger.LogFormat("===OnStoryClick, isPrinting={0}====", m_isPrinting);
    if (m_isPrinting) return CompleteText();
    const Step* const step = Model()->Template();
    if (step && step->GetActionType() == Action::CloseHeroMenu) {
        constexpr Vec3 BESIDE_THE_SCREEN{-400, -500, 0};
        InputManager::Instance()->DoButtonClick(BESIDE_THE_SCREEN);
    }
    TryNext();
}

void UIStoryView::OnGuideFinish() {
    if (!guideCtrl->IsRaycast) return OnStoryClick();
    // The battle tells when somebody stands there.
    if (Model()->CurrentRegNotice() != GuideNoticeEvent::None) return;
    // TryNext can't be used here, since it refuses while IsRaycast is set.
    Model()->SetTemplate(StoryManager::Instance()->GetNext());
    GuideManager::Instance()->TryFinishGuide();
}

void UIStoryView::TryAutoPlay(float seconds) {
    constexpr float PAUSE = 1;
    // A question above it comes first.
    if (!toggleAuto->IsOn() || Object()->Parent()->Children().back() != Object()) return;
    m_lastAutoClickTime += seconds;
    if (m_lastAutoClickTime <= PAUSE) return;
    m_lastAutoClickTime = 0;
    // A refusal turns auto off, so it doesn't try again each second. OnStoryClick isn't used for
    // going on, because it would switch the toggle off every time.
    if (!TryNext()) toggleAuto->SetOn(false);
}

void UIStoryView::OnSkipClick() {
    if (!Model() || !Model()->Template()) return;
    if (Model()->Template()->Skip != 1) return Model()->OnFinishCmd.Execute(Model());
    GameKernel::Container().Resolve<UIStoryController>()->AskToSkip();
}

}  // namespace VelmorGames
