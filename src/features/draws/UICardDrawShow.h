#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "features/draws/CardPackage.h"
#include "platform/routine/Routine.h"
#include "platform/rx/Collection.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"

namespace platform {
class Button;
class Image;
class Label;
class LocalLabel;
class TweenPlayer;
}  // namespace platform

namespace VelmorGames {

class Card;
class UIShareComponent;

// A hero's tile that can lie face down: one who answers a call, or one to be wished for.
class UICardDrawShowItemView : public Component {
    VELMOR_CLASS(UICardDrawShowItemView);

    // Of these two the first one counts. It marks the tile as chosen.
    std::function<void(const std::shared_ptr<Card>&)> OnSelected, OnClicked;
    bool ButtonEnlable = true;  // else touches go to what lies below

    void SetData(const std::shared_ptr<Card>& card, bool isNew);
    const std::shared_ptr<Card>& Data() const { return m_data; }
    void SetSelected(bool isSelected);
    void OnItemClick();

    // It comes from `position`, lies there for a breath, the longer the greater the hero, and turns.
    void Play(const Vec2& position, float scale);
    void Play();
    void Finished(float scale);  // all of it at once
    void Rewind();               // back into the bag
    bool IsTurned() const { return m_isTurned; }
    void Sound() const;
    // How much longer than others it lies face down, in seconds.
    float Suspense() const;

    void Describe(Description& d) override;
    void OnCreated() override;

private:
    void ShowQuality(int quality);

    Link<platform::Image> rawimgRole, imgBackground, imgLine, imgFaction, imgProfession, imgQuality;
    Link<SceneObject> objNew, objSelected, tweenRoot, objHighEffect;
    Link<platform::Button> btnClick;
    Link<platform::Label> textName;                     // optional
    std::vector<std::string> sptBackgrounds, sptLines;  // addresses for low, middle and high quality
    std::vector<platform::TweenPlayer*> anims;
    std::shared_ptr<Card> m_data;
    Subscription m_turning;
    bool m_isTurned = false;
};

// The heroes of one call. It opens before the server has answered.
class UICardDrawShowViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UICardDrawShowViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    Collection<std::shared_ptr<Card>> CardList;  // in the server's order
    std::vector<int> NewCardIds;                 // heroes' ids
    std::shared_ptr<UICardpackageViewModel> CardpackageViewModel;
    Command<std::shared_ptr<UICardpackageViewModel>> TenDrawCmd;  // ten more, please
    Command<UICardDrawShowViewModel*> OnShowFirstCardCmd, OnShowOtherCardCmd, OnShowFinishedCmd;
    bool DataReceived = false;  // set last

    // Nobody comes: the screen closes as soon as it can.
    void Leave() { m_isLeaving = true; }
    bool IsLeaving() const { return m_isLeaving; }

private:
    bool m_isLeaving = false;
};

class UICardDrawShowController : public UIScreenControllerOf<UICardDrawShowViewModel> {
    VELMOR_CLASS(UICardDrawShowController);
    UICardDrawShowController() { m_isFullScreen = false; }

    // Set by the opener for each call, and gone with the screen.
    std::function<void()> OnShowFirstCard, OnShowOtherCard, OnShowFinished, OnShowRevoke;

    void Wire(UICardDrawShowViewModel& model) override;
    void DoRevoke(UIScreenViewModel* viewModel) override;
    void DoDispose() override;

private:
    void EndShow();
};

class UICardDrawShowView : public UIScreenView<UICardDrawShowViewModel> {
    VELMOR_CLASS(UICardDrawShowView);
    enum class ViewState { Pending = 0, PreShow = 1, Showing = 2, PreFinish = 3, Finished = 4 };

    ViewState State() const { return m_state; }

    void OnReturnClicked() override;
    void OnCloseClick() { OnReturnClicked(); }
    void OnSkipClick();
    void OnSummonClick();
    void OnItemClick(const std::shared_ptr<Card>& card);

    void RefreshSummonButton();
    // All tiles go back and come again; LoadCards plays them one after another.
    void Reshow();
    Routine LoadCards();

    void OnGetToForeground() override;
    void OnUpdate() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void BuildCells();
    void AddCell(const std::shared_ptr<Card>& card, bool isNew, SceneObject* parent);
    void ShowNextCard();
    void PlayAnimation(UICardDrawShowItemView& cell, float time);
    void ShowAllCards();
    void SetFinished();
    void ShowBtnSummon();

    Link<SceneObject> objShowOneMode, objShowTenMode, oneCardShowRoot, objCloseText, btnSkip;
    std::vector<Link<SceneObject>> tenCardShowRoot;  // rows of four, four and two
    Link<UICardDrawShowItemView> objItemView;
    Link<platform::Button> btnSummon;
    Link<platform::Label> textTenDrawCost, textConstClickSpace;
    Link<platform::LocalLabel> textSummon;  // optional: what the button below does
    Link<platform::Image> imgTenDrawMaterial;
    Link<UiRect> transSpawner;              // from where the tiles come
    Link<UIShareComponent> componentShare;  // optional
    float preAnimationLength = 3;           // seconds in which the bag opens

    float m_showScale = 1;
    ViewState m_state = ViewState::Pending;
    float m_viewTimer = 0;
    float m_loadInterval = 0;
    bool m_isFinished = false;
    float m_finishedAt = 0;  // seconds of real time
    std::vector<Ref<UICardDrawShowItemView>> m_cardViewList;
    size_t m_showIndex = 0;
    Subscription m_lastCard;
    bool m_hasBegun = false;  // a tile has come since the start or the last skip
};

}  // namespace VelmorGames
