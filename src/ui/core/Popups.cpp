/*
 * Opens, orders, hides and closes the view manager's popups, and turns the reward queue's
 * announcements into popups or screens. ShowPopup makes a view model and starts loading its
 * template at once, whether or not anybody subscribes to the result. LoadPopup then places the
 * frame, binds it and publishes the opening, while the disposer set in ShowPopup later releases
 * the template and publishes the closing. Touches are blocked from the request until the frame has
 * been shown. An announcement must report to the queue on every way out, also when nothing could
 * be opened.
 */
#include <algorithm>

#include "framework/kernel/GameKernel.h"
#include "framework/mvvm/MVVMKernelExtensions.h"
#include "framework/services/AssetManager.h"
#include "platform/ui/PopupLayer.h"
#include "session/model/Card.h"
#include "session/model/PackItem.h"
#include "ui/core/GainScreens.h"
#include "ui/core/Screens.h"
#include "ui/core/UIPopupView.h"
#include "ui/core/UIViewManager.h"
#include "ui/popups/UIPopupConfirm.h"
#include "ui/popups/UIPopupCrystalCost.h"
#include "ui/popups/UIPopupHelp.h"
#include "ui/popups/UIPopupItemDetail.h"
#include "ui/popups/UIPopupReward.h"

// The view manager's popups.
namespace VelmorGames {
namespace {

// Put before the popup's name both for the load and for the release, so the two addresses must
// stay alike: "UI/Popups/UIPopupActivityBoard", for example.
constexpr const char* FOLDER = "UI/Popups/";
constexpr const char* ACTIVITY_BOARD = "UIPopupActivityBoard";
constexpr float DOUBLE_CLICK = 0.3f, UNTIL_SEEN = 1;  // seconds

// The second click of a double click is not meant for what the first one has uncovered.
void RestTouches(UIViewManager& manager, float seconds = DOUBLE_CLICK) {
    // The timer's function shares ownership of the block, which so outlives this call and is
    // released when the seconds are over.
    const auto block = std::make_shared<InputBlock>(manager.Block());
    After(&manager, seconds, [block] { block->Release(); });
}

// Shows the popup of that content, filled.
template <class Content, class Fill>
Observable<DialogResult> ShowFilled(UIViewManager& manager, const Fill& fill) {
    // The content is filled before ShowPopup gets it, so the view is never bound to a half-filled
    // model. `fill` runs within this call and may therefore capture the caller's locals by
    // reference.
    const std::shared_ptr<Content> content = UIMessageBoxController::Current().CreateContent<Content>();
    fill(*content);
    return manager.ShowPopup(PopupNameOf<Content>(), content);
}

// The popup that was asked for last belongs on top, whichever template came first.
void PlaceInOrder(const UIMessageBoxView& frame, const std::shared_ptr<UIMessageBoxViewModel>& popup) {
    const auto& popups = UIMessageBoxController::Current().MessageBoxViewModels();
    // From here to the end of the list stand this popup and those asked for after it. If A was
    // asked for before B but B's template came first, A finds B's frame in that range and takes
    // its sibling index, so that B stays above. If A came first, B finds no later one and stays
    // where it was created.
    const auto own = std::find(popups.begin(), popups.end(), popup);
    for (const UIMessageBoxView* const other : PopupLayer::Canvas()->InChildren<UIMessageBoxView>(true)) {
        if (std::find(own, popups.end(), other->ViewModelObject()) == popups.end()) continue;
        return frame.Object()->SetSiblingIndex(other->Object()->SiblingIndex());
    }
}

}  // namespace

// The result comes through the returned observable, once, and then it completes. The observable
// holds the popup weakly, so subscribing doesn't keep it alive, and a subscription made after it
// has gone gets nothing.
Observable<DialogResult> UIViewManager::ShowPopup(std::string popupName,
                                                  std::shared_ptr<UIMessageBoxContentViewModel> content) {
    UIMessageBoxController& host = UIMessageBoxController::Current();
    const auto popup = std::dynamic_pointer_cast<UIMessageBoxViewModel>(host.Create());
    if (!popup) throw std::logic_error("the popups' controller makes no popups");
    popup->PopupName = std::move(popupName);
    popup->ContentViewModel = std::move(content);
    // The name must be set before this, as the address is built from it here. The disposer that
    // the popup came with is moved into the new one and called from there.
    popup->Disposer = [views = Ref<UIViewManager>(this), &host, address = FOLDER + popup->PopupName,
                       first = std::move(popup->Disposer)](ViewModel& ending) {
        // Runs even when the view manager has gone; the rest needs the manager and is left out
        // then.
        first(ending);
        if (!views) return;  // the program ends
        RestTouches(*views);
        // The counterpart of the load in LoadPopup, one release for each popup.
        if (AssetManager* const assets = AssetManager::Instance()) assets->Release(address);
        // Read only after the first disposer has run. If the popup just closed was the only one,
        // the event carries null; otherwise it carries the content of the last in the list.
        const auto& left = host.MessageBoxViewModels();
        GameKernel::Publish(
            PopupSwitchEvent{left.empty() ? nullptr : left.back()->ContentViewModel, false, ""});
    };
    LoadPopup(popup);

    return Observable<DialogResult>([views = Ref<UIViewManager>(this), &host,
                                     popup = std::weak_ptr(popup)](const Emitter<DialogResult>& out) {
        const std::shared_ptr<UIMessageBoxViewModel> asked = popup.lock();
        if (!asked) return;
        host.AddHandler(asked.get(), [out](DialogResult result) {
            out.Next(result);
            out.Complete();
        });
        // Giving up the subscription takes away the handler; it doesn't close the popup.
        out.OnAbort([views, &host, popup] {
            if (views) host.RemoveHandler(popup.lock().get());  // else the program ends
        });
    });
}

// Loads the template and shows the frame in the reply. The block is shared by both callbacks, the
// one for the load and the one for the finished showing, so it spans the whole wait.
void UIViewManager::LoadPopup(const std::shared_ptr<UIMessageBoxViewModel>& popup) {
    const auto block = std::make_shared<InputBlock>(Block());
    const auto show = [this, popup, block](bool, const std::string& address,
                                           const std::shared_ptr<SceneObject>& original) {
        SceneObject* const object = original ? PopupLayer::Create(popup->PopupName, original) : nullptr;
        UIMessageBoxView* const frame = object ? object->Get<UIMessageBoxView>() : nullptr;
        // Reached when the template is missing, when no object was made of it, and when the object
        // carries no UIMessageBoxView.
        if (!frame) {
            m_logger.ErrorFormat("{0} gives no popup.", address);
            if (object) object->Destroy();
            // Whoever asked still gets an answer.
            popup->DialogResultProperty.Set(DialogResult::Close);
            popup->CloseCmd.Execute(popup.get());
            // Brings the disposer from ShowPopup into play, so a failed popup gives back its
            // address like any other.
            popup->Dispose();
            return;
        }
        PlaceInOrder(*frame, popup);
        frame->SetViewModelObject(popup);
        frame->Show([this, popup, block] {
            // What may come under the player's finger is seen before a tap closes or decides it.
            const UIMessageBoxContentViewModel* const content = popup->ContentViewModel.get();
            // An unasked popup rests touches for 1 second, a reward for 0.3, any other not at all.
            // The unasked case is tested first, so a reward that comes unasked gets the longer
            // rest.
            if (content && content->ComesUnasked) {
                RestTouches(*this, UNTIL_SEEN);
            } else if (dynamic_cast<const UIPopupRewardViewModel*>(content)) {
                RestTouches(*this);
            }
            // Released after the rest has begun: the count of blocks goes from 1 to 2 and back to
            // 1, and no tap slips in between.
            block->Release();
            Publish(PopupSwitchEvent{popup->ContentViewModel, true, ""});
        });
    };
    AssetManager::Instance()->LoadObjectAsync<SceneObject>(FOLDER + popup->PopupName, show);
}

bool UIViewManager::HasPopup() const {
    // Resolved from the container and tested for null, so that without a controller the answer is
    // simply no.
    const std::shared_ptr<UIMessageBoxController> host =
        GameKernel::Container().Resolve<UIMessageBoxController>();
    return host && !host->MessageBoxViewModels().empty();
}

void UIViewManager::CloseQuestions() {
    // A copy, because a result that is set can close its popup and change the controller's list
    // during the loop.
    const std::vector<std::shared_ptr<UIMessageBoxViewModel>> popups =
        UIMessageBoxController::Current().MessageBoxViewModels();
    for (const auto& popup : popups) {
        const auto* const content =
            dynamic_cast<const UIPopupConfirmViewModel*>(popup->ContentViewModel.get());
        // Only a confirm popup without a cancel button counts as a notice and stays. Popups of
        // every other kind, and those without content, are answered with Close.
        const bool isNotice = content && content->HideCancelButton;
        if (!isNotice) popup->DialogResultProperty.Set(DialogResult::Close);
    }
}

// Puts the frames found on the layer out of sight and files them under the screen's address, which
// serves only as a key. The overload of ShowPopup that takes a screen must be given the same
// object to bring them back.
void UIViewManager::HidePopup(const ViewModel& screen) {
    HiddenPopups hidden{&screen, {}};
    for (const UIMessageBoxView* const frame : PopupLayer::Canvas()->InChildren<UIMessageBoxView>()) {
        frame->Object()->SetActive(false);
        hidden.m_frames.push_back(frame->Object());
    }
    m_hiddenPopups.push_back(std::move(hidden));
}

void UIViewManager::ShowPopup(const ViewModel& screen) {
    const auto hidden = std::find_if(m_hiddenPopups.begin(), m_hiddenPopups.end(),
                                     [&](const HiddenPopups& each) { return each.m_screen == &screen; });
    if (hidden == m_hiddenPopups.end()) return;
    // Taken out before the record is erased, since erasing ends the iterator. The list is thus
    // already up to date when the frames wake.
    const std::vector<Ref<SceneObject>> frames = std::move(hidden->m_frames);
    m_hiddenPopups.erase(hidden);
    for (const Ref<SceneObject>& frame : frames) {
        // A frame that was destroyed while hidden has an empty Ref and is passed over.
        if (frame) frame->SetActive(true);
    }
}

// --- Those that all features share

Observable<DialogResult> UIViewManager::ShowConfirm(const std::string& title, const std::string& content,
                                                    bool isPrompt) {
    return ShowFilled<UIPopupConfirmViewModel>(*this, [&](UIPopupConfirmViewModel& popup) {
        popup.Title = title;
        popup.Content = content;
        // This flag also makes the popup a notice that CloseQuestions leaves open.
        popup.HideCancelButton = isPrompt;
    });
}

Observable<DialogResult> UIViewManager::ShowBuyPopup(int cost, const std::string& key,
                                                     const std::string& ext) {
    return ShowFilled<UIPopupCrystalCostViewModel>(*this, [&](UIPopupCrystalCostViewModel& popup) {
        popup.CostCrystal = cost;
        popup.ContentTextKey = key;
        popup.ExtText = ext;
    });
}

Observable<DialogResult> UIViewManager::ShowPopupBonus(const std::vector<std::shared_ptr<Item>>& collection,
                                                       bool isDecompose) {
    return ShowFilled<UIPopupRewardViewModel>(*this, [&](UIPopupRewardViewModel& popup) {
        popup.ItemCollection.AddRange(collection);
        popup.isNeedBottom = isDecompose;
    });
}

Observable<DialogResult> UIViewManager::ShowPopupHelp(int title, int description, const std::string& ext) {
    return ShowFilled<UIPopupHelpViewModel>(*this, [&](UIPopupHelpViewModel& popup) {
        popup.TitleId = title;
        popup.DescriptionId = description;
        popup.Ext = ext;
    });
}

Observable<DialogResult> UIViewManager::ShowPopupItem(int id, int count) {
    return ShowPopupItem(std::make_shared<PackItem>(id, count, -1));
}

Observable<DialogResult> UIViewManager::ShowPopupItem(std::shared_ptr<PackItem> item) {
    return ShowFilled<UIPopupItemDetailViewModel>(
        *this, [&](UIPopupItemDetailViewModel& popup) { popup.Item = std::move(item); });
}

Observable<DialogResult> UIViewManager::ShowPopupItem(std::shared_ptr<Equip> item) {
    return ShowFilled<UIPopupItemDetailViewModel>(
        *this, [&](UIPopupItemDetailViewModel& popup) { popup.Equip = std::move(item); });
}

void UIViewManager::ShowCard(const std::shared_ptr<Card>& card, Callback callback, bool playEnterEffects,
                             std::shared_ptr<Protocol::PlayerSummaryInfoProto> ower) {
    OpenScreen<UICardShowViewModel>(
        [&](UICardShowViewModel& screen) {
            screen.Card = card;
            screen.Ower = std::move(ower);
        },
        {.PlayEnterEffects = playEnterEffects}, std::move(callback));
}

bool HasActivityBoard() {
    return UIMessageBoxController::Contents().Contains(ACTIVITY_BOARD);
}

// The board is known here only by its name and by the ActivityBoardRequest interface. When no such
// content can be made, the result is false and neither `fill` nor `answer` is called, so the
// caller has to deal with that case.
bool OpenActivityBoard(const std::function<void(ActivityBoardRequest&)>& fill,
                       std::function<void(DialogResult)> answer) {
    const std::shared_ptr<UIMessageBoxContentViewModel> content =
        UIMessageBoxController::Current().CreateContent(ACTIVITY_BOARD);
    auto* const board = dynamic_cast<ActivityBoardRequest*>(content.get());
    if (!board) return false;
    fill(*board);
    // ForGood, since nobody here keeps the subscription and the answer must still arrive.
    detail::AskPopup(ACTIVITY_BOARD, content, std::move(answer)).ForGood();
    return true;
}

// --- What the reward queue announces. Each tells the queue when it has been closed.

namespace {

std::function<void()> Done(const UIActionManager::ActionPointer& param) {
    return [param] { UIActionManager::Instance()->OnActionDone(param); };
}

std::function<void(DialogResult)> DoneWithAnyResult(const UIActionManager::ActionPointer& param) {
    // The result is dropped: Close, which LoadPopup also sets for a template that fails, moves the
    // queue on just as OK does.
    return [done = Done(param)](DialogResult) { done(); };
}

// A screen that can't be opened is done at once.
template <class Model, class Fill>
void OpenAnnouncement(const UIActionManager::ActionPointer& param, const Fill& fill) {
    // Posted instead of called, so that the queue isn't told of the end from inside its own call
    // to open.
    const auto giveUp = [param] { Post(UIActionManager::Instance(), Done(param)); };
    // HasScreen goes by the controller's name: UIPlayerLevelUpViewModel becomes
    // UIPlayerLevelUpController.
    const std::string controller = ReplaceAll(TypeName<Model>(), "ViewModel", "Controller");
    const bool isOpening = OpenScreen<Model>(
        [&](Model& screen) {
            fill(screen);
            // Set after `fill`, which therefore can't replace it. On the normal way this is what
            // tells the queue.
            screen.CloseAction = Done(param);
        },
        {},
        [giveUp, controller] {
            // The callback alone doesn't prove that the screen is there, so the manager is asked;
            // without the screen no CloseAction would be awaited.
            if (!UIViewManager::Instance()->HasScreen(controller)) giveUp();
        });
    if (!isOpening) giveUp();
}

}  // namespace

void UIViewManager::OpenRewardListView(const std::shared_ptr<UIActionManager::ParamRewardList>& param) {
    ShowPopupBonus(param->ItemList, param->IsDecompose).Subscribe(DoneWithAnyResult(param)).ForGood();
}

void UIViewManager::OpenTeamLevelUpDlg(const std::shared_ptr<UIActionManager::ParamTeamLevelUp>& param) {
    AskPopup<UIPopupLevelupViewModel>(
        [&](UIPopupLevelupViewModel& popup) {
            popup.OldLevel = param->level;
            popup.NewLevel = param->newLevel;
        },
        [this, done = Done(param)](DialogResult result) {
            // OK only adds a line to the log; the queue is told for every result.
            if (result == DialogResult::OK) m_logger.Log("popup levelup close.");
            done();
        });
}

void UIViewManager::OpenPlayerVipLevelUpView(
    const std::shared_ptr<UIActionManager::ParamPlayerVipLevelUp>& param) {
    AskPopup<UIPopupVipLevelupViewModel>(
        [&](UIPopupVipLevelupViewModel& popup) {
            popup.OldLevel = param->oldLevel;
            popup.NewLevel = param->newLevel;
        },
        DoneWithAnyResult(param));
}

void UIViewManager::OpenPopupActivityBoardView(
    const std::shared_ptr<UIActionManager::ParamTimeLimitPackage>& param, UIActivityTypeEnum type) {
    const bool isOpening = OpenActivityBoard(
        [&](ActivityBoardRequest& board) {
            board.ActionTypeProperty.SetAndNotify(type);
            board.EndTime = param->endTime;
            // The content was created as a UIMessageBoxContentViewModel, so casting the interface
            // back succeeds. The flag earns the board the longer rest of touches in LoadPopup.
            dynamic_cast<UIMessageBoxContentViewModel&>(board).ComesUnasked = true;
        },
        DoneWithAnyResult(param));
    // Without a board no answer will come, so the queue is told from here.
    if (!isOpening) Post(this, Done(param));
}

void UIViewManager::OpenPlayerLevelUpView(const std::shared_ptr<UIActionManager::ParamPlayerLevelUp>& param) {
    OpenAnnouncement<UIPlayerLevelUpViewModel>(param, [&](UIPlayerLevelUpViewModel& screen) {
        screen.oldLevel = param->oldLevel;
        screen.newLevel = param->newLevel;
    });
}

void UIViewManager::OpenNewCardListView(const std::shared_ptr<UIActionManager::ParamNewCardList>& param) {
    OpenAnnouncement<UIGetNewHeroViewModel>(param, [&](UIGetNewHeroViewModel& screen) {
        screen.CardList = param->newCardList;
        screen.curNewCardIndex = 0;
    });
}

}  // namespace VelmorGames
