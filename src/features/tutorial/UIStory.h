#pragma once

#include <functional>
#include <string>

#include "config/Templates.h"
#include "framework/mvvm/Controller.h"
#include "session/interfaces/Tutorial.h"
#include "ui/core/UIMessageBoxController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Button;
class CanvasGroup;
class Image;
class Label;
class Toggle;
}  // namespace platform

namespace VelmorGames {

class GuideCtrl;

class UIStoryViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIStoryViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    using Step = VelmorGames::Template::StoryTemplateExt;
    using NoticeType = GuideNoticeEvent::NoticeType;

    Command<UIStoryViewModel*> OnFinishCmd;         // the story wants to end
    Property<const Step*> TemplateProperty;         // null: it is over
    Property<NoticeType> CurrentRegNoticeProperty;  // what the step waits for

    const Step* Template() const { return TemplateProperty.Value(); }
    void SetTemplate(const Step* step) { TemplateProperty.SetAndNotify(step); }
    NoticeType CurrentRegNotice() const { return CurrentRegNoticeProperty.Value(); }
    void SetCurrentRegNotice(NoticeType notice) { CurrentRegNoticeProperty.Set(notice); }
};

// Shows the steps of stories above screens and popups. It has one view at a time, from a story's first step
// to its end; one that is only stopped leaves it hidden for the next. Steps go to a view that is still being
// loaded, too.
class UIStoryController : public Controller {
    VELMOR_CLASS(UIStoryController);
    using ViewModelType = UIStoryViewModel;
    using Step = UIStoryViewModel::Step;

    // --- For the story manager
    // The first step of a story. False while its view has to be loaded.
    bool Perform(const Step& step);
    void HideView();
    void ForceRevoke();
    void SetViewAsLastSibling() const;
    // Until the player has put somebody on the field.
    bool IsHeroAwaited() const;
    void OnGuideNoticeEvent(const GuideNoticeEvent& event);

    // Asks whether the story shall be skipped.
    void AskToSkip();
    // Whether this popup is that question.
    bool IsOwnQuestion(const UIMessageBoxContentViewModel* popup) const;

    void Revoke(const std::function<void()>& callback);
    // The story is over, or the player skips it; a step that can't be skipped goes on.
    void DoRevoke(UIStoryViewModel& viewModel);

    using Controller::CreateEmpty;
    std::shared_ptr<ViewModel> CreateEmpty() override { return New<UIStoryViewModel>(); }
    void Initialize(ViewModel& viewModel) override;
    void DisposingViewModel(ViewModel& viewModel) override;

private:
    void OnViewLoaded(IPanelView* view, const std::shared_ptr<UIStoryViewModel>& viewModel);
    void DropQuestion();

    const DebugLogger m_logger{"UIStoryController"};
    Ref<IPanelView> m_BindView;
    std::shared_ptr<UIStoryViewModel> m_viewModel;  // from its first step until its view has gone
    bool m_ForceClose = false;                      // as soon as it has been loaded
    std::weak_ptr<UIMessageBoxContentViewModel> m_question;
    platform::Subscription m_answer;
};

// What somebody says, with his tile and his name.
class TalkItem : public Component {
    VELMOR_CLASS(TalkItem);

    void SetActive(bool isActive) { root->SetActive(isActive); }
    // Null for a voice without a face.
    void SetSpeaker(const VelmorGames::Template::StoryTemplate& step);
    void SetTalkStyle(bool hasHead, bool hasNext);
    platform::Label* Text() const { return txtContent; }

    void Describe(Description& d) override;

private:
    static constexpr float NO_HEAD_POS_Y = 50;

    Link<SceneObject> root, objName, objNext, objStyle;
    Link<platform::Image> imgHead;
    Link<platform::Label> txtName, txtContent;
};

// A story's step: a talk box whose text writes itself, a full picture, or a hand above the dark.
class UIStoryView : public UIScreenView<UIStoryViewModel> {
    VELMOR_CLASS(UIStoryView);

    static constexpr float CH_CHAT_SPEED = 0.1f, EN_CHAT_SPEED = 0.08f;  // seconds for each character

    void OnStoryClick();
    void OnSkipClick();
    // The player has used what the hand shows.
    void OnGuideFinish();
    // False while the step waits for something else.
    bool TryNext();
    // Lets the touches of a drag through to the game.
    void SetStoryCanvasGroup(bool block);

    void Describe(Description& d) override;
    void OnUpdate() override;

protected:
    void Bind() override;
    void Unbind() override;
    void PlayShowAnimation(Callback callback, bool instantAction) override;

private:
    using Step = UIStoryViewModel::Step;

    void BindData();
    void PlayGuide(const Step& step);
    void ShowPicture(const Step& step);

    void SetText(platform::Label* uiText, const std::string& text);
    void TryWordPrint(float seconds);
    void DoWordPrint();
    void CompleteText();  // at once
    void FinishPrinting();
    void ForceTextRectContent();
    void RefreshStoryBlockView();
    void EnabledStoryButton(bool value);
    void TryShowGuideView();
    void TryAutoPlay(float seconds);

    static float ChatSpeed();

    Link<SceneObject> guidePanel, bg, objPopImage;
    Link<SceneObject> storyBolckBg;  // optional
    Link<GuideCtrl> guideCtrl;
    Link<platform::Button> btnStoryPanel, btnSkip;
    Link<platform::Toggle> toggleAuto;
    Link<TalkItem> topTalkItem, bottomTalkItem;
    Link<platform::Image> popImage;
    Ref<platform::CanvasGroup> m_canvasGroup;
    bool m_isEditing = false;  // for those who place its pointers: the story stays where it is

    bool m_isPrinting = false;
    std::string m_printString;                           // what is still to be written
    float m_lastPrintTime = 0, m_lastAutoClickTime = 0;  // seconds since
    Link<platform::Label> m_printUIText;
    Ref<platform::UiRect> m_parentTextRect;
};

}  // namespace VelmorGames
