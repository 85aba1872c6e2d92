/*
 * Draws the maze screen with its rooms and buffs, and turns taps into model calls or into commands
 * for the controller. Rooms stand on a grid of cells that winds upwards; LayGround paints the
 * ground, and ShowLevels puts the rooms, the player's piece and the chest on the same coordinates.
 * Refresh goes through timer, rooms, offers, bag and buttons, but rebuilds rooms and offers only
 * if their lists hold other objects than before. SelectedLevel and TempBuff aren't watched, so
 * redraws rely on the model changing its collections and properties along with them.
 */
#include "features/modes/maze/UIMazeView.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "config/ConfigManager.h"
#include "features/shop/UIShopController.h"
#include "features/shop/UIVarietyStore.h"
#include "framework/kernel/GameDefines.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Me.h"
#include "session/net/NetNotifyManager.h"
#include "ui/core/Links.h"
#include "ui/core/Screens.h"
#include "ui/core/UIScreenController.h"
#include "ui/popups/AttrItemView.h"
#include "ui/widgets/LabelTextX.h"
#include "ui/widgets/Pictures.h"

namespace VelmorGames {
namespace {

constexpr const char* LEVEL_ATLAS = "mission_atlas";
constexpr const char* ALL_HEROES = "UI_MAZE_TEXT_BUFF_PROPERTY_ALL";

// --- The maze in cells: rooms stand in every other one, with walls around them.
//     7         the chest, behind the last room
//     6 5 4     upwards, to the right and to the left in turn
//     1 2 3
constexpr float CELL = 140;
constexpr int ROOMS_IN_ROW = 3;
// Three rooms take 2 * 3 + 1 = 7 columns: rooms in columns 1, 3 and 5, and ways or walls in 0, 2,
// 4 and 6.
constexpr int COLUMNS = 2 * ROOMS_IN_ROW + 1;
constexpr int MARGIN = 1;       // cells of wall beyond the screen's sides
constexpr int ROWS_ABOVE = 2;   // behind the screen's head
constexpr int ROWS_BELOW = 4;   // behind what the room offers
constexpr int ROWS_BEYOND = 4;  // of wall, for a tall screen
constexpr uint32_t WALL = 0x7F69AD, SECOND_WALL = 0x735F9D, FLOOR = 0x3D3560, WAY = 0xCDA26E,
                   WAY_AHEAD = 0x6B5750;

// Takes the room's position from 0. Odd rows run backwards, so that a row's first room stands
// right above the last one of the row below: room 2 is at {5, 5}, room 3 at {5, 7} and room 5 at
// {1, 7}. Neighbours are thus always two cells apart in one direction, which LayGround needs to
// find the way between them.
Int2 CellOf(int room) {
    const int row = room / ROOMS_IN_ROW, step = room % ROOMS_IN_ROW;
    return {1 + 2 * (row % 2 == 0 ? step : ROOMS_IN_ROW - 1 - step), ROWS_BELOW + 1 + 2 * row};
}
// Gives the centre of a cell, with x counted from the middle column and y from the bottom edge:
// {1, 5} becomes (-280, 770).
Vec2 PlaceOf(Int2 cell) {
    return {(static_cast<float>(cell.x) - (COLUMNS - 1) / 2.0f) * CELL,
            (static_cast<float>(cell.y) + 0.5f) * CELL};
}

// The light ends a few steps around the player.
Colour Lit(uint32_t tone, Vec2 way) {
    constexpr float REACH = 900, BRIGHTEST = 1.0f, DARKEST = 0.28f;
    const float distance = std::hypot(way.x, way.y) / REACH;
    // Falls with the square of the distance: 450 units away is 0.5 of the reach and leaves 0.75 of
    // the light. From about 764 units on, the lower bound of 0.28 holds, so far cells stay
    // visible.
    const float light = std::max(DARKEST, BRIGHTEST - distance * distance);
    return Colour::Hex(tone) * Colour{light, light, light, 1};
}

const char* ColourOf(PropertyType type) {
    switch (type) {
        case PropertyType::Hp:
            return "#FF5D5D";
        case PropertyType::Attack:
            return "#FFC000";
        case PropertyType::Defence:
            return "#68FFFA";
        case PropertyType::MagicDefence:
            return "#F08FFF";
        default:
            return "#FFFFFF";
    }
}

}  // namespace

// --- A room

void UIMazeLevelItemView::Describe(Description& d) {
    VELMOR_LINKS(d, img, textLevel, objSelected);
    VELMOR_HANDLERS(d, OnClick);
}
void UIMazeLevelItemView::Bind() {
    SampleView::Bind();
    // State and Level are settled before a room gets into LevelCollection; after that only the
    // selection can change what Refresh draws.
    RefreshOn(Model()->IsSelectedProperty);
}
void UIMazeLevelItemView::Refresh() {
    const UIMazeLevelItemViewModel& level = *Model();
    using State = UIMazeLevelItemViewModel::StateEnum;
    // State is a set of flags. Passed and current rooms get the bright picture and can be tapped,
    // the rest are ahead and locked. The last room has a picture of its own and hides its number.
    const bool isLast = level.State & State::Last,
               isAhead = !(level.State & (State::Passed | State::Current));
    ShowSprite(img, LEVEL_ATLAS, std::string(isLast ? "jiedian_3" : "jiedian_1") + (isAhead ? "_B" : "_A"));
    LabelTextX::SetNumber(textLevel, level.Level);
    textLevel->SetColour(Colour::Hex(isAhead ? 0x8FA5AA : 0x3A2B22));
    textLevel->Object()->SetActive(!isLast);
    objSelected->SetActive(level.IsSelectedProperty.Value());
    Object()->Get<platform::Button>()->SetInteractable(!isAhead, "UI_CHAPTER_STAGE_LOCKED_HINT");
}
void UIMazeLevelItemView::OnClick() {
    if (OnItemClicked) OnItemClicked();
}

// --- A buff

void UIMazeBuffItemView::Describe(Description& d) {
    VELMOR_LINKS(d, objSelected, objBuffFrameAll, textPropertyName, textPropertyEffect);
    VELMOR_HANDLERS(d, OnClick);
    d.Field("imgProfessions", imgProfessions);
}
void UIMazeBuffItemView::Bind() {
    SampleView::Bind();
    RefreshOn(Model()->IsSelectedProperty);
}

std::string UIMazeBuffItemView::GetPropertyName(const MazeBuff& buff) {
    const std::string name =
        LanguageManager::GetText(PropertyTextKey(static_cast<PropertyType>(buff.PropertyType)));
    // A type without a text falls back to the wording for all heroes, so the name isn't left
    // blank.
    return name.empty() ? LanguageManager::GetText(ALL_HEROES) : name;
}
std::string UIMazeBuffItemView::GetPropertyValue(const MazeBuff& buff) {
    constexpr int PER_CENT = 2;
    if (buff.AdditionalType != PER_CENT) return LabelTextX::Format(buff.PropertyValue);
    // Percentages come in hundredths of a per cent: 1500 / 100 is shown as 15%.
    return Format("{0}%", static_cast<float>(buff.PropertyValue) / 100);
}

void UIMazeBuffItemView::Refresh() {
    const UIMazeBuffItemViewModel& model = *Model();
    objSelected->SetActive(model.IsSelectedProperty.Value());
    // The code below takes front(), so an entry without buffs stops here with only its selection
    // drawn.
    if (model.Buffs.empty()) return;
    const MazeBuff& first = model.Buffs.front();
    const std::vector<int32_t>& professions = first.Professions;
    objBuffFrameAll->SetActive(professions.empty());
    // Images without a profession are hidden. Professions beyond the number of images get no
    // picture, but a single buff still names them in its text.
    for (size_t i = 0; i < imgProfessions.size(); ++i) {
        SetShown(imgProfessions[i].Get(), i < professions.size());
        if (i < professions.size()) ShowProfession(imgProfessions[i], professions[i]);
    }

    const std::string all = LanguageManager::GetText(ALL_HEROES),
                      up = LanguageManager::GetText("UI_MAZE_TEXT_PROFESSION_INCREASED");
    const auto effectOf = [&up](const MazeBuff& buff) {
        return GetPropertyName(buff) + up + GetPropertyValue(buff);
    };
    std::string who, effect;
    // A room that gives all its buffs has one card with a line for each effect; who stays empty
    // there, so the text speaks of all heroes. A single buff is headed by its property in that
    // property's colour and names its professions.
    if (model.HasAllBuffs) {
        textPropertyName->SetText(all);
        for (const MazeBuff& buff : model.Buffs)
            effect += "\n" + effectOf(buff);
    } else {
        const auto type = static_cast<PropertyType>(first.PropertyType);
        textPropertyName->SetText(Format("<color={0}>{1}</color>", ColourOf(type), GetPropertyName(first)));
        for (const int32_t id : professions) {
            // A profession without a record is left out of the names.
            const auto* const profession = ConfigManager::Instance().FindProfessionTemplate(id);
            if (profession) who += (who.empty() ? "" : " ") + LanguageManager::GetText(profession->NameText);
        }
        effect = effectOf(first);
    }
    LabelTextX::SetTextKey(textPropertyEffect, "UI_MAZE_TEXT_PROFESSION_DESCRIPTION", who.empty() ? all : who,
                           effect);
}
void UIMazeBuffItemView::OnClick() {
    if (OnItemClicked) OnItemClicked();
}

// --- The screen

void UIMazeView::Describe(Description& d) {
    UIScreenView::Describe(d);
    VELMOR_LINKS(d, objRound1, objRound2, timerCountdown, scrollRect, objLevelRoot, ground, btnChest,
                 chestClosed, chestOpen, piece, imgPiece, textRoom, textHint, textBag, textNoBuffs,
                 objBuffRoot, objBuffBag, bagPanel, objBuffBagRoot, textConstClickSpace, objRoundReward,
                 btnFight, btnMysteryTour);
    VELMOR_HANDLERS(d, OnFightClick, OnExchangeClick, OnRoundRewardClick, OnBagClick, OnBagCloseClick,
                    OnHelpClick, OnJourneyClick, OnStoreClick);
    d.Template("cell", cell).Template("objItemLevel", objItemLevel).Template("objItemBuff", objItemBuff);
}

void UIMazeView::Bind() {
    UIScreenView::Bind();
    const UIMazeViewModel& model = *Model();
    LabelTextX::SetLanguageText(textConstClickSpace, GameDefines::TEXT_CLICK_CLOSE);
    objBuffBag->SetActive(false);
    btnFight->SetText(LanguageManager::GetText("UI_MAZE_ENTER"));
    btnMysteryTour->Object()->SetActive(UIShopController::IsOpenOrHasPack(UIShopSubTypeEnum::MysteryTour));
    timerCountdown->OnGetDateString = UIUpdateTimerUTC::DaysAndHours;
    // When time runs out no property changes, yet IsEnd() does. Marking the view stale lets
    // Refresh hide the timer and lock the buttons.
    timerCountdown->OnTimerEnd = [this](UIUpdateTimerUTC&) { MarkStale(); };
    // SelectedLevel and TempBuff are plain members. Choosing a room refills BuffCollection, and
    // picking or confirming a buff refills the bag, and that is how the view hears of them.
    RefreshOn(model.LevelCollection, model.BuffCollection, model.BuffBagCollection, model.RoundProperty,
              model.FightProperty, model.RoundRewardProperty, model.EndTimeProperty);
    // The manager is shared and may outlive this view, so the subscription ends with the view's
    // Bindings(). A maze refresh told by the server goes through ReloadCmd to the controller's
    // GetMazeInfo.
    NetNotifyManager::Instance()
        ->OnRefreshTime
        .Subscribe([this](RefreshInfo::RefreshTypeEnum type, int64_t) {
            if (type == RefreshInfo::RefreshTypeEnum::Maze) Model()->ReloadCmd.Execute();
        })
        .EndWith(Bindings());
}

void UIMazeView::Refresh() {
    UIScreenView::Refresh();
    const UIMazeViewModel& model = *Model();
    objRound1->SetActive(model.RoundProperty.Value() == 1);
    objRound2->SetActive(model.RoundProperty.Value() == 2);
    SetTimer();
    ShowLevels();
    // The lists are compared by pointer. A tap on a buff changes only IsSelectedProperty, which
    // the item follows itself, so the offers aren't rebuilt for it.
    if (m_shownBuffs != model.BuffCollection.Items()) {
        m_shownBuffs = model.BuffCollection.Items();
        ShowBuffs(buffs, objBuffRoot.Get(), m_shownBuffs);
    }
    ShowBag();
    ShowTheWayOn();
}

// As high as what it holds, up to where it scrolls.
void UIMazeView::ShowBag() {
    constexpr int IN_ROW = 3, MOST_ROWS = 4;
    constexpr float ROW = 302, FRAME = 172;
    const auto& bag = Model()->BuffBagCollection;
    ShowBuffs(buffsBag, objBuffBagRoot.Get(), bag.Items());
    LabelTextX::SetNumber(textBag, bag.Count());
    textNoBuffs->Object()->SetActive(bag.IsEmpty());
    // Rounds up to whole rows: 7 buffs take (7 + 2) / 3 = 3 rows and a height of 172 + 3 * 302 =
    // 1078. An empty bag keeps one row, where textNoBuffs shows, and more than 12 buffs stay at
    // four rows and scroll.
    const int rows = std::clamp((bag.Count() + IN_ROW - 1) / IN_ROW, 1, MOST_ROWS);
    bagPanel->Rect()->SetSize({bagPanel->Rect()->Size().x, FRAME + ROW * static_cast<float>(rows)});
}

void UIMazeView::SetTimer() {
    const int64_t end = Model()->EndTime();
    // Shown or hidden first, since the next line asks whether it is active. An end time of 0 means
    // that none is known and hides the timer.
    timerCountdown->Object()->SetActive(end > 0 && !Model()->IsEnd());
    // Refresh runs for many reasons; a timer that already counts to this end isn't started over.
    if (timerCountdown->EndUTCTime() == end || !timerCountdown->Object()->IsActiveSelf()) return;
    timerCountdown->SetEndTimeFromUTC(end);
    timerCountdown->BeginUpdate();
}

void UIMazeView::ShowLevels() {
    const UIMazeViewModel& model = *Model();
    // SetMazeInfo creates new room objects for each answer, so these pointers differ after each
    // one, even if the rooms are the same. Choosing a room leaves them alone, and the ground isn't
    // painted again.
    if (m_shownLevels == model.LevelCollection.Items()) return;
    m_shownLevels = model.LevelCollection.Items();
    // Comes after m_shownLevels is set, as LayGround takes the number of rooms from it.
    LayGround();
    levels.Fill(objItemLevel.Get(), objLevelRoot.Get(), m_shownLevels,
                [this](UIMazeLevelItemView& view, const LevelPtr& level) {
                    view.SetViewModelObject(level);
                    view.OnItemClicked = [this, level] { Model()->OnMazeLevelClick(level); };
                });
    int room = 0;
    // Hidden until a current room is found, so an empty maze shows no piece.
    piece->SetActive(false);
    for (const UIMazeLevelItemView* const view : levels.Views()) {
        // Rooms are placed by their position in the list, while LayGround colours the way by
        // CurrentLevel. The two match as long as the room at position 0 has Level 1, the next one
        // Level 2, and so on.
        const Vec2 place = PlaceOf(CellOf(room++));
        view->Object()->Rect()->SetAnchoredPosition(place);
        if (!(view->Model()->State & UIMazeLevelItemViewModel::Current)) continue;
        piece->SetActive(true);
        piece->Rect()->SetAnchoredPosition(place);
    }
    ShowTexture(imgPiece, Me::Instance()->HeadIcon());
    piece->MoveLast();
    btnChest->Object()->SetActive(room > 0);
    // After the loop room is the number of rooms, which is the first position behind the last one:
    // with six rooms the chest stands at CellOf(6), cell {1, 9}.
    btnChest->Object()->Rect()->SetAnchoredPosition(PlaceOf(CellOf(room)));
}

void UIMazeView::LayGround() {
    const int rooms = static_cast<int>(m_shownLevels.size()), reached = Model()->CurrentLevel;
    // The chest's row, one more to turn it into a count, one of wall above it and ROWS_ABOVE. Six
    // rooms give 9 + 2 + 2 = 13 rows and a height of 1820.
    const int rows = CellOf(rooms).y + 2 + ROWS_ABOVE;
    objLevelRoot->Rect()->SetSize({objLevelRoot->Rect()->Size().x, static_cast<float>(rows) * CELL});

    std::map<std::pair<int, int>, uint32_t> tones;
    // Walls also cover the margin at both sides and ROWS_BEYOND above the scrolled height, so a
    // wide or tall screen doesn't look past the ground.
    for (int y = 0; y < rows + ROWS_BEYOND; ++y) {
        for (int x = -MARGIN; x < COLUMNS + MARGIN; ++x) {
            // Some ways lead nowhere.
            const bool isOpen = x > 0 && x < COLUMNS - 1 && y > 0 && (x + y) % 2 && (x * 5 + y * 3) % 7 < 2;
            // Rooms have odd x and odd y, so their sum is even and a dead end never falls on a
            // room's cell. Cell {3, 2} is open, as 5 is odd and (15 + 6) % 7 is 0. Other cells
            // take the two wall tones in turn.
            tones[{x, y}] = isOpen ? FLOOR : (x + y) % 2 ? WALL : SECOND_WALL;
        }
    }
    // Painted after the walls, so that the way replaces their tones. The loop runs one past the
    // rooms to include the chest, and not at all without rooms. With CurrentLevel 3 positions 0 to
    // 2 are bright; the chest's cell is bright only when its reward waits.
    for (int room = 0; room <= rooms && rooms; ++room) {
        const bool isReached = room < reached || Model()->RoundRewardProperty.Value();
        const Int2 to = CellOf(room), from = CellOf(std::max(room - 1, 0));
        // The cell halfway between two rooms: from {1, 5} to {3, 5} it is {2, 5}. It takes the
        // tone of the room it leads to.
        if (room) tones[{(from.x + to.x) / 2, (from.y + to.y) / 2}] = isReached ? WAY : WAY_AHEAD;
        tones[{to.x, to.y}] = isReached ? WAY : WAY_AHEAD;
    }
    // The light stands where the player is: CurrentLevel counts from 1 and positions from 0.
    const Vec2 lamp = PlaceOf(CellOf(reached - 1));
    m_cells.Fill(cell.Get(), ground.Get(), tones, [lamp](platform::Image& image, const auto& entry) {
        const Vec2 place = PlaceOf({entry.first.first, entry.first.second});
        image.SetColour(Lit(entry.second, place - lamp));
        image.Object()->Rect()->SetAnchoredPosition(place);
    });
}

void UIMazeView::ShowBuffs(RowList<UIMazeBuffItemView>& rows, SceneObject* root,
                           const std::vector<BuffPtr>& shown) {
    rows.Fill(objItemBuff.Get(), root, shown, [this](UIMazeBuffItemView& view, const BuffPtr& buff) {
        view.SetViewModelObject(buff);
        view.OnItemClicked = [this, buff] {
            // Offers and bag share this method, but bag entries are objects of their own and
            // aren't found in BuffCollection, so a tap on them does nothing.
            if (Model()->BuffCollection.IndexOf(buff) >= 0) Model()->OnMazeBuffClick(buff);
        };
    });
}

// What can be done next, and in words why nothing can.
void UIMazeView::ShowTheWayOn() {
    const UIMazeViewModel& model = *Model();
    const LevelPtr& level = model.SelectedLevel;
    // Neither property looks at the clock, so the end of the maze is checked here on top of them.
    const bool canFight = model.FightProperty.Value() && !model.IsEnd(),
               hasReward = model.RoundRewardProperty.Value() && !model.IsEnd();
    textRoom->SetText(level ? LanguageManager::GetText(level->Duplicate->NameText) : "");
    objRoundReward->SetActive(hasReward);
    // The second argument is the reason for a locked chest: the model's hint if the maze is over
    // or done, otherwise that it is too early.
    btnChest->SetInteractable(hasReward, model.IsEnd() || model.IsDone() ? model.Hint() : "UI_WHY_NOT_YET");
    // IsDone covers the rooms of both rounds, so the open chest appears only after the whole maze.
    // After the first chest round 2 begins with a closed one.
    const bool isFetched = model.IsDone() && !hasReward;
    chestClosed->SetActive(!isFetched);
    chestOpen->SetActive(isFetched);
    // A passed room offers no fight, so the button goes away; in a room not passed it stays,
    // locked with a hint until a buff is chosen.
    btnFight->Object()->SetActive(level && !level->IsPassed);
    btnFight->SetInteractable(canFight, model.Hint());
    LabelTextX::SetTextValue(textHint, model.Hint());
}

void UIMazeView::DoArrange() {
    UIScreenView::DoArrange();
    // Scrolls to the piece only after the base has arranged the screen. Without a current room the
    // scroll position is left as it is.
    if (piece->IsActiveSelf()) scrollRect->CenterOnChild(piece.Get());
}

void UIMazeView::OnHelpClick() {
    constexpr int TITLE = 101000218, RULES = 101000219;
    UIScreenController::ShowPopupHelp(TITLE, RULES);
}
void UIMazeView::OnJourneyClick() {
    OpenShop(UIShopSubTypeEnum::MysteryTour);
}
void UIMazeView::OnStoreClick() {
    OpenScreen<UIVarietyStoreViewModel>(
        [](UIVarietyStoreViewModel& store) { store.StoreTypeProperty.Set(ShopType::Maze); });
}

}  // namespace VelmorGames
