/*
 * Turns the drawn heroes over one after another and then offers to leave, share or draw ten more.
 * The view is a state machine run by OnUpdate: PreShow waits for the data and the lead-in, Showing
 * starts a tile per interval, PreFinish lets the last one turn, and Finished shows the buttons.
 * Each tile runs its own turn on timers, which ShowAllCards cuts short. The states share
 * m_viewTimer, set below zero where a wait should be longer. What the view executes on the model
 * reaches outside callbacks through the controller.
 */
#include "features/draws/UICardDrawShow.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "features/cards/ButtonFaces.h"
#include "features/draws/SummonView.h"
#include "features/draws/UIShareComponent.h"
#include "framework/util/DelegateX.h"
#include "platform/audio/Audio.h"
#include "platform/motion/Tween.h"
#include "platform/rx/Timers.h"
#include "platform/time/Time.h"
#include "platform/ui/Image.h"
#include "platform/ui/LocalLabel.h"
#include "ui/core/Links.h"
#include "ui/core/UIActionManager.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr int TAP_TO_LEAVE_REVEAL = 101000068;

constexpr float CARD_INTERVAL = 0.3f, BEFORE_FIRST_CARD = 0.6f, SPAWN_SECONDS = 0.1f, AFTER_LAST_CARD = 1;
constexpr float SUSPENSE = 0.5f;  // before a great hero turns
constexpr float ONE_SCALE = 1.5f, TEN_SCALE = 1.1f;
constexpr int MOST_CELLS = 10, CELLS_IN_ROW = 4;

constexpr const char* SCALE_TWEEN = "scale";

constexpr int GLITTERS_FROM = 4, GREAT_FROM = 5, MOST_HEARD = 7;  // qualities
constexpr float LIES_FACE_DOWN = 0.62f;                           // seconds, by the template

// Every second quality has a look of its own.
constexpr int LookQuality(int quality) {
    // Qualities 1 and 2 give 1, 3 and 4 give 3, 5 and 6 give 5, and 7 gives 7.
    return (quality - 1) / 2 * 2 + 1;
}

}  // namespace

// --- A tile

void UICardDrawShowItemView::Describe(Description& d) {
    VELMOR_LINKS(d, rawimgRole, imgBackground, imgLine, imgFaction, imgProfession, imgQuality, objNew,
                 objSelected, btnClick, tweenRoot, objHighEffect);
    d.Link("textName", textName, Optional);
    d.Field("sptBackgrounds", sptBackgrounds).Field("sptLines", sptLines);
    VELMOR_HANDLERS(d, OnItemClick);
}
void UICardDrawShowItemView::OnCreated() {
    // Collected once, in an order that Rewind relies on. A tween added to the tile later would not
    // be played.
    anims = Object()->InChildren<platform::TweenPlayer>(true);
}

void UICardDrawShowItemView::SetData(const std::shared_ptr<Card>& card, bool isNew) {
    SetSelected(false);
    btnClick->Object()->SetActive(ButtonEnlable);
    // The same card again refreshes only the selection and the button; pictures and the sign for
    // new heroes stay as they were.
    if (card == m_data) return;
    m_data = card;
    if (!card) return;
    ShowCardSigns(*card, imgProfession, imgFaction);
    if (card->Template()) {
        // This follows ShowCardSigns, which is handed the same image, so that the book's sign has
        // the last word.
        ShowSprite(imgFaction, "small_faction", Format("zhenying_book_{0}", card->Template()->Elemental));
        ShowTexture(rawimgRole, std::string(card->Template()->Icon));
    }
    ShowQuality(card->Quality());
    if (textName) textName->SetText(card->Name());
    objNew->SetActive(isNew);
}

void UICardDrawShowItemView::ShowQuality(int quality) {
    const int look = LookQuality(quality);
    ShowSprite(imgQuality, ATLAS_NAME_CARD, Format("kapai_{0}_B", look));
    // Looks 1, 3 and 5 take the first, second and third sprite, and 7 shares the third. A list
    // that is too short leaves the picture as it is.
    const size_t band = look > 4 ? 2 : look == 3 ? 1 : 0;
    if (band < sptBackgrounds.size()) imgBackground->Show(sptBackgrounds[band]);
    if (band < sptLines.size()) imgLine->Show(sptLines[band]);
    if (quality >= GLITTERS_FROM) objHighEffect->SetActive(true);
}

void UICardDrawShowItemView::SetSelected(bool isSelected) {
    objSelected->SetActive(isSelected);
}

void UICardDrawShowItemView::OnItemClick() {
    // A listener for selection takes the tap away from one for clicks, and is called even when the
    // tile has no card.
    if (OnSelected) {
        SetSelected(true);
        OnSelected(m_data);
    } else if (OnClicked && m_data) {
        OnClicked(m_data);
    }
}

float UICardDrawShowItemView::Suspense() const {
    // The view adds the same time to its wait after the last tile, so both must come from here.
    return m_data && m_data->Quality() >= GREAT_FROM ? SUSPENSE : 0;
}

void UICardDrawShowItemView::Play() {
    tweenRoot->SetActive(true);
    for (platform::TweenPlayer* const tween : anims)
        tween->PlayForward();
}

// Runs in two stages: the tweens on tweenRoot itself bring the tile in, and after the suspense all
// others turn it. A hero of quality 3 counts as turned after 0.62 seconds, one of quality 5 after
// 0.5 + 0.62 = 1.12.
void UICardDrawShowItemView::Play(const Vec2& position, float scale) {
    m_isTurned = false;
    tweenRoot->Rect()->SetAnchoredPosition(position);
    tweenRoot->SetActive(true);
    const auto restart = [this](bool isArrival) {
        for (platform::TweenPlayer* const tween : anims)
            if ((tween->Object() == tweenRoot.Get()) == isArrival) tween->Restart();
    };
    // The end value has to be in place before the tweens restart.
    for (platform::TweenPlayer* const tween : anims)
        if (tween->TweenId() == SCALE_TWEEN) tween->SetEndValue(Vec3{scale, scale, 1});
    restart(true);
    // m_turning holds first the suspense and then the turn itself, so ending it stops whichever is
    // still pending.
    m_turning = After(
        this, Suspense(),
        [this, restart] {
            restart(false);
            m_turning = After(
                this, LIES_FACE_DOWN,
                [this] {
                    m_isTurned = true;
                    Sound();
                },
                platform::TimerClock::Scaled);
        },
        platform::TimerClock::Scaled);
}

// The greater the hero, the more there is to hear.
void UICardDrawShowItemView::Sound() const {
    if (m_data)
        platform::Audio::PlayTouch("call", std::to_string(std::clamp(m_data->Quality(), 1, MOST_HEARD)));
}

void UICardDrawShowItemView::Finished(float scale) {
    // The timer ends first, or it would restart the tweens and sound the hero after the tile has
    // been completed.
    m_turning.End();
    m_isTurned = true;
    tweenRoot->SetActive(true);
    for (platform::TweenPlayer* const tween : anims) {
        if (tween->TweenId() == SCALE_TWEEN) tween->SetEndValue(Vec3{scale, scale, 1});
        tween->Complete();
    }
}

void UICardDrawShowItemView::Rewind() {
    // A turn still pending would otherwise play on a tile that has just been hidden.
    m_turning.End();
    for (platform::TweenPlayer* const tween :
         anims | std::views::reverse)  // the first one knows the beginning
        tween->Rewind();
    tweenRoot->SetActive(false);
}

// --- Controller

void UICardDrawShowController::Wire(UICardDrawShowViewModel& model) {
    UIActionManager::Instance()->HoldOffersFor(model.weak_from_this());
    // The subscriptions refer to the controller's own members, not to copies. Callbacks assigned
    // after Wire are therefore still called, and those cleared by EndShow fall silent.
    const auto on = [&](const Command<UICardDrawShowViewModel*>& command,
                        const std::function<void()>& callback) {
        command.Subscribe([&callback](UICardDrawShowViewModel*) { DelegateX::InvokeSafely(callback); })
            .EndWith(model.Bindings());
    };
    on(model.OnShowFirstCardCmd, OnShowFirstCard);
    on(model.OnShowOtherCardCmd, OnShowOtherCard);
    on(model.OnShowFinishedCmd, OnShowFinished);
}

void UICardDrawShowController::DoRevoke(UIScreenViewModel* viewModel) {
    UIScreenControllerOf::DoRevoke(viewModel);
    EndShow();
}
void UICardDrawShowController::DoDispose() {
    UIScreenControllerOf::DoDispose();
    EndShow();
}
void UICardDrawShowController::EndShow() {
    OnShowFirstCard = OnShowOtherCard = OnShowFinished = nullptr;
    // Revoking and disposing both end up here. The exchange empties the member before the call, so
    // one callback runs only once.
    DelegateX::InvokeSafely(std::exchange(OnShowRevoke, nullptr));
}

// --- View

void UICardDrawShowView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, objShowOneMode, objShowTenMode, oneCardShowRoot, objCloseText, btnSkip, btnSummon,
                 textTenDrawCost, textConstClickSpace, imgTenDrawMaterial, transSpawner);
    d.Template("objItemView", objItemView).Field("tenCardShowRoot", tenCardShowRoot);
    d.Link("componentShare", componentShare, Optional).Link("textSummon", textSummon, Optional);
    d.Field("preAnimationLength", preAnimationLength);
    VELMOR_HANDLERS(d, OnCloseClick, OnSkipClick, OnSummonClick);
}

void UICardDrawShowView::Bind() {
    UIScreenView::Bind();
    SetShown(btnSummon, false);
    objCloseText->SetActive(false);
    LabelTextX::SetLocalText(textConstClickSpace, TAP_TO_LEAVE_REVEAL);
    m_isFinished = m_hasBegun = false;
    m_state = ViewState::PreShow;
    m_viewTimer = 0;
    // OnSkipClick sets this to 0, so a new show needs it back.
    m_loadInterval = CARD_INTERVAL;
    m_showIndex = 0;
}

void UICardDrawShowView::OnGetToForeground() {
    UIScreenView::OnGetToForeground();
    // The counterpart of OnItemClick, which has the bag hidden while a hero's page is open.
    SummonView::Show();
}

void UICardDrawShowView::OnUpdate() {
    const UICardDrawShowViewModel* const model = Model();
    if (!model) return;
    // Not before it is shown, and not while another screen lies over it.
    if (model->IsLeaving() && IsDoArrange() && model->Status() != ScreenState::OnBackground)
        return UIScreenView::OnReturnClicked();
    switch (m_state) {
        case ViewState::PreShow:
            // The lead-in counts from the arrival of the data, not from Bind.
            if (!model->DataReceived) return;
            m_viewTimer += Time::Delta().Seconds();
            if (m_viewTimer >= preAnimationLength) BuildCells();
            break;
        case ViewState::Showing:
            m_viewTimer += Time::Delta().Seconds();
            if (m_viewTimer < m_loadInterval) break;
            m_viewTimer = 0;
            ShowNextCard();
            break;
        case ViewState::PreFinish:
            // From here on the wait runs at normal speed, whatever the scale was while the tiles
            // came.
            Time::SetScale(1);
            m_viewTimer += Time::Delta().Seconds();
            if (m_viewTimer < AFTER_LAST_CARD) break;
            // Set before ShowBtnSummon, which shows the button in no other state.
            m_state = ViewState::Finished;
            SetFinished();
            objCloseText->SetActive(true);
            // Not before: the button would tell of a great hero who still lies face down.
            if (componentShare) componentShare->ShowShare(model->CardList.Items());
            ShowBtnSummon();
            break;
        case ViewState::Pending:
        case ViewState::Finished:
            break;
    }
}

void UICardDrawShowView::BuildCells() {
    UICardDrawShowViewModel& model = *Model();
    const std::vector<std::shared_ptr<Card>>& cards = model.CardList.Items();
    // Cards beyond the tenth get no tile.
    const int count = std::min(model.CardList.Count(), MOST_CELLS);
    m_logger.LogFormat("CardShow====Card count: {0}", count);
    const bool isOne = cards.size() == 1;
    objShowOneMode->SetActive(isOne);
    objShowTenMode->SetActive(!isOne);
    m_showScale = isOne ? ONE_SCALE : TEN_SCALE;
    for (int i = 0; i < count; ++i) {
        const std::shared_ptr<Card>& card = cards[static_cast<size_t>(i)];
        // A single card is new as soon as any new id is there; among several, each is looked up by
        // its own id, so two of the same new hero both get the sign.
        const bool isNew =
            isOne ? !model.NewCardIds.empty() : std::ranges::count(model.NewCardIds, card->ConfigId) > 0;
        // Tiles 0 to 3, 4 to 7 and 8 to 9 go to the first, second and third row, so a full ten
        // needs three roots.
        AddCell(card, isNew,
                isOne ? oneCardShowRoot : tenCardShowRoot[static_cast<size_t>(i / CELLS_IN_ROW)]);
    }
    m_state = ViewState::Showing;
    // The first tile comes after 0.6 + 0.3 = 0.9 seconds and each further one 0.3 seconds later.
    m_viewTimer = -BEFORE_FIRST_CARD;
    model.OnShowFirstCardCmd.Execute(&model);
    // With no tiles ShowNextCard would return at once each time and never leave Showing, so an
    // empty draw goes straight on to its end.
    if (count == 0) m_state = ViewState::PreFinish;
}

void UICardDrawShowView::AddCell(const std::shared_ptr<Card>& card, bool isNew, SceneObject* parent) {
    SceneObject* const object = Clone(objItemView->Object(), parent);
    object->ResetLocal();
    object->SetActive(true);
    UICardDrawShowItemView* const cell = object->Get<UICardDrawShowItemView>();
    cell->OnClicked = [this](const std::shared_ptr<Card>& tapped) { OnItemClick(tapped); };
    cell->SetData(card, isNew);
    // Held as Refs: the loops over this list check each tile and pass over those that are gone.
    m_cardViewList.emplace_back(cell);
}

void UICardDrawShowView::ShowNextCard() {
    if (m_showIndex >= m_cardViewList.size()) return;
    if (m_showIndex > 0) Model()->OnShowOtherCardCmd.Execute(Model());
    // The index moves on even if the tile is gone, so one lost tile doesn't hold up the rest.
    const Ref<UICardDrawShowItemView> cell = m_cardViewList[m_showIndex++];
    if (cell) PlayAnimation(*cell, SPAWN_SECONDS);
    m_hasBegun = true;
    if (m_showIndex < m_cardViewList.size()) return;
    m_state = ViewState::PreFinish;
    // A last hero of quality 5 starts the timer at -0.5, which makes the wait 1.5 seconds. He
    // needs 0.1 + 0.5 + 0.62 = 1.22 to turn, so the buttons don't come before his face.
    if (cell) m_viewTimer = -cell->Suspense();
}

void UICardDrawShowView::PlayAnimation(UICardDrawShowItemView& cell, float time) {
    // The spawner's place is put into the tile's own coordinates, since Play sets a position
    // inside the tile.
    const Vec3 from = cell.Object()->ToLocal(transSpawner->Object()->ToWorld({}));
    m_lastCard = After(
        &cell, time, [this, &cell, from] { cell.Play(from.Xy(), m_showScale); },
        platform::TimerClock::Scaled);
}

void UICardDrawShowView::ShowAllCards() {
    // The finish is announced only if a tile has started, and the exchange keeps a second call
    // from repeating it. The pending start is ended too, or its Play would lay a completed tile
    // face down again.
    if (std::exchange(m_hasBegun, false)) {
        m_lastCard.End();
        Model()->OnShowFinishedCmd.Execute(Model());
    }
    const UICardDrawShowItemView* best = nullptr;
    for (const Ref<UICardDrawShowItemView>& cell : m_cardViewList) {
        if (!cell) continue;
        // Asked before Finished marks the tile as turned. Those already open have been heard, so
        // if a 3 is open and a 5 and a 4 are not, only the 5 sounds.
        if (!cell->IsTurned() && (!best || cell->Data()->Quality() > best->Data()->Quality()))
            best = cell.Get();
        cell->Finished(m_showScale);
    }
    if (best) best->Sound();  // for all of them
    // Not yet Finished: the text for closing, the share button and the summon button still come by
    // way of OnUpdate. SetFinished already lets taps on tiles open a hero's page.
    m_state = ViewState::PreFinish;
    SetFinished();
    SetShown(btnSkip, false);
}

void UICardDrawShowView::SetFinished() {
    // Only the first call notes the time, so the one from PreFinish doesn't push it back after
    // ShowAllCards. Real time is used because the scale of the show must not stretch the pause in
    // OnSummonClick.
    if (!std::exchange(m_isFinished, true)) m_finishedAt = Time::Real().Seconds();
}

// Lays the tiles back for another run but leaves m_state alone, so in Finished OnUpdate starts
// nothing by itself.
void UICardDrawShowView::Reshow() {
    m_showIndex = 0;
    m_isFinished = false;
    for (const Ref<UICardDrawShowItemView>& cell : m_cardViewList)
        if (cell) cell->Rewind();
}

// Plays the tiles by a routine instead of OnUpdate. It uses the plain Play, which has no suspense,
// no sound and no mark for being turned.
Routine UICardDrawShowView::LoadCards() {
    constexpr float AT_THE_END = 0.3f;
    for (size_t i = 0; i < m_cardViewList.size(); ++i) {
        if (m_cardViewList[i]) m_cardViewList[i]->Play();
        co_await platform::Seconds(m_loadInterval);
    }
    co_await platform::Seconds(AT_THE_END);
    SetFinished();
    ShowBtnSummon();
}

// --- Ten more

void UICardDrawShowView::ShowBtnSummon() {
    SetShown(btnSkip, false);
    // After a skip the tiles are still coming; then only the skip button goes, and OnUpdate calls
    // this again at the end.
    if (m_state != ViewState::Finished) return;
    SetShown(btnSummon, Model()->CardpackageViewModel != nullptr);
    // It calls ten, also after a single one.
    if (textSummon) textSummon->SetKey(m_cardViewList.size() == 1 ? "UI_SUMMON_CALL_TEN" : "UI_SUMMON_AGAIN");
    RefreshSummonButton();
}

void UICardDrawShowView::RefreshSummonButton() {
    const std::shared_ptr<UICardpackageViewModel>& package = Model()->CardpackageViewModel;
    if (!package || !package->DrawItemCost) return;
    const CallPurse purse = UICardpackageViewModel::Purse(*package);
    const UICardpackageViewModel::CostItem& cost = package->CostOf(true, purse);
    ShowSprite(imgTenDrawMaterial, cost.CostAtlasName, cost.CostSpriteName);
    LabelTextX::SetCost(textTenDrawCost, cost.ItemId ? purse.m_items : purse.m_crystals, cost.TenPrice);
    // Without an item id the price is in crystals, and the button and its ink are left as they
    // are.
    if (!cost.ItemId) return;
    const bool hasEnough = purse.m_items >= cost.TenPrice;
    btnSummon->SetInteractable(hasEnough, "UI_SUMMON_NOT_ENOUGH");
    if (textSummon) textSummon->SetColour(InkOfButton(hasEnough));
}

// --- Taps

void UICardDrawShowView::OnReturnClicked() {
    if (m_state == ViewState::Showing) return ShowAllCards();
    // Touches are held off while the answer is awaited: who can tap before it comes waits for nothing.
    const bool isInVain = m_state == ViewState::PreShow && !Model()->DataReceived;
    // In PreFinish, and during the lead-in once the data is there, the tap does nothing.
    if (m_state == ViewState::Finished || isInVain) UIScreenView::OnReturnClicked();
}
void UICardDrawShowView::OnSkipClick() {
    // With no interval OnUpdate starts one tile per frame, so the heroes still come in order but
    // close together.
    m_loadInterval = 0;
    ShowBtnSummon();
}
void UICardDrawShowView::OnSummonClick() {
    // The first tap only reveals what is left. If that was at 20.0 seconds, a tap at 20.3 is
    // ignored and one from 20.5 on draws again.
    if (!m_isFinished) return ShowAllCards();
    // "Call ten" was in this place: a tap too many pays for nothing.
    constexpr float LEAST = 0.5f;
    if (Time::Real().Seconds() < m_finishedAt + LEAST) return;
    Model()->TenDrawCmd.Execute(Model()->CardpackageViewModel);
}
void UICardDrawShowView::OnItemClick(const std::shared_ptr<Card>& card) {
    // As long as tiles lie face down, a tap turns them.
    if (!m_isFinished) return ShowAllCards();
    // While it leaves for ten more, his page would get in between.
    if (card && Model()->Status() != ScreenState::Revoke) ShowCard(card, SummonView::Hide);
}

}  // namespace VelmorGames
