/*
 * Checks the game's small widgets by building them from their real templates, feeding them heroes,
 * items, prices or notices, and comparing the sprite names and texts they then show. A test sets
 * data, lets the game run where pictures or a start are awaited, and mostly reads the parts as one
 * string through the fixture's Of. Expected names and levels come from templates and tables, so a
 * change there can fail a test while the code stays the same. CardTiles, ItemTiles and SmallParts
 * are aliases of one fixture and merely group the test names.
 */
#include <gmock/gmock.h>

#include "framework/RegisterFramework.h"
#include "framework/util/CanvasAdapter.h"
#include "platform/app/Application.h"
#include "platform/ui/Toggle.h"
#include "session/net/NewNoticeManager.h"
#include "support/Fields.h"
#include "ui/WidgetFixture.h"
#include "ui/core/UIMainCanvas.h"
#include "ui/popups/RewardTips.h"
#include "ui/widgets/CardSigns.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/PropertyComponent.h"
#include "ui/widgets/SmallWidgets.h"
#include "ui/widgets/StageBonus.h"
#include "ui/widgets/TabRow.h"
#include "ui/widgets/UICardEquipView.h"
#include "ui/widgets/UICardItemView.h"
#include "ui/widgets/UICardList.h"
#include "ui/widgets/UICurrency.h"
#include "ui/widgets/UIFilterControl.h"
#include "ui/widgets/UIFunction.h"
#include "ui/widgets/UIListGoodsView.h"
#include "ui/widgets/UINewNotice.h"
#include "ui/widgets/UIPlayerAvatarComponent.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using Stage = Template::DuplicateTemplateX;

// The id has to be in the hero table, since the card is used without a check. Quality and level
// replace what the template gave; a mindLink of -1 stands for a hero without a lent level.
std::shared_ptr<Card> Hero(int id, int quality, int level = 12, int mindLink = -1) {
    const std::shared_ptr<Card> card = Card::CreateFromTemplate(id);
    card->SetQuality(quality);
    card->SetLevel(level);
    card->SetMindLinkLevel(mindLink);
    return card;
}

// Makes a new model at each call, even for the same card, so a test that changes a property later
// has to keep the pointer. A null card is allowed and stands for an empty tile.
std::shared_ptr<UICardItemViewModel> Model(const std::shared_ptr<Card>& card) {
    return std::make_shared<UICardItemViewModel>(card);
}

// Parsing does not fail on a template that disagrees with its class; it leaves a warning in the
// log. So the templates are parsed first and the log is searched afterwards for lines that name a
// widget.
TEST_F(WidgetTest, TemplatesFitTheirClasses) {
    int count = 0;
    for (const std::string& key : Content::Keys()) {
        if (!key.starts_with("UI/Widgets/")) continue;
        Templates::Parse("all", "<Object from='" + key + "'/>");
        ++count;
    }
    // Without this a content folder with no widget templates would pass, as the loop would have
    // parsed nothing.
    EXPECT_GT(count, 10);
    for (const std::string& line : m_game.m_platform.Log.Lines(LogKind::Warning)) {
        if (line.find("there is no class") != std::string::npos) continue;  // drawn before its code
        EXPECT_EQ(line.find("UI/Widgets/"), std::string::npos) << line;
    }
}

// --- Heroes

using CardTiles = WidgetTest;

// Qualities go in pairs: an even one takes the background of the odd one below it and adds the
// plus, so 10 gives dise_9 with card_plus, while 11 gives dise_11 alone. Quality 0 has neither.
TEST_F(CardTiles, ShowTheHeroOnItsQuality) {
    struct Case {
        int m_quality;
        const char* m_background;
        const char* m_plus;
    };
    const Case cases[] = {{0, "-", "-"},      {1, "dise_1", "-"},          {2, "dise_1", "card_plus"},
                          {5, "dise_5", "-"}, {10, "dise_9", "card_plus"}, {11, "dise_11", "-"}};
    UICardItemView* const tile = Make<UICardItemView>();
    UICardIconComponent* const icon = Make<UICardIconComponent>();
    // One tile and one icon serve all cases, so leftovers show up too: the plus of quality 2 has
    // to be gone again at quality 5.
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_quality);
        const std::shared_ptr<Card> card = Hero(LION, c.m_quality);
        tile->SetViewModelObject(Model(card));
        icon->SetData(card);
        Settle();
        EXPECT_EQ(
            Of(tile, {"imgFrame", "rawImgRole", "imgFaction", "imgProfession", "labelLevel", "textName"}),
            "card_bian UI/Thumbs/Hero/lion zhenying_4 zhiye_3 Level 12 Leandro");
        EXPECT_EQ(Of(icon, {"imgThumb", "imgFaction", "imgProfession", "textLevel"}),
                  "UI/Thumbs/Hero/lion zhenying_4 zhiye_3 Level 12");
        EXPECT_EQ(Of(icon, "imgQualityBackground"), c.m_background);
        EXPECT_EQ(Of(tile, "imgQuality"), c.m_background);
        EXPECT_EQ(Of(tile, "objIsElite"), c.m_plus);
        EXPECT_EQ(Of(icon, "imgEliteFrame"), c.m_plus);
    }
    // Emptying comes after a filled state, so picture, quality and badges have to be taken away,
    // not merely left unset. The tile keeps a frame, card_hui in place of card_bian.
    tile->SetViewModelObject(Model(nullptr));
    icon->SetData(std::shared_ptr<Card>());
    Settle();
    EXPECT_EQ(Of(tile, {"imgFrame", "rawImgRole", "imgQuality", "objHaveRole"}), "card_hui - - -");
    EXPECT_EQ(Of(icon, {"imgThumb", "imgQualityBackground", "objCardInfo", "imgFaction", "imgProfession"}),
              "- - - - -");
}

// The hero's own level is 12 and the lent one 40. The second argument decides which is written:
// true gives the coloured 40, false the plain 12, on the same tile.
TEST_F(CardTiles, ShowTheLevelThatTheMindLinkLends) {
    UICardItemView* const tile = Make<UICardItemView>();
    tile->SetBaseData(Hero(LION, 5, 12, 40), true);
    EXPECT_EQ(Of(tile, "labelLevel"), "<color=#67B3F3>Level 40");
    tile->SetBaseData(Hero(LION, 5, 12, 40), false);
    EXPECT_EQ(Of(tile, "labelLevel"), "Level 12");
}

// Binding a second model has to end the subscription to the first; otherwise a reused tile would
// react to a hero it no longer shows.
TEST_F(CardTiles, FollowTheirModelAndNoOther) {
    UICardItemView* const tile = Make<UICardItemView>();
    const auto first = Model(Hero(LION, 5)), second = Model(Hero(LION, 5));
    tile->SetViewModelObject(first);
    first->IsSelectedProperty.Set(true);
    EXPECT_NE(Of(tile, "objSelected"), "-");
    tile->SetViewModelObject(second);
    EXPECT_EQ(Of(tile, "objSelected"), "-");
    // The first model is already selected, so it is switched off before it is switched on again;
    // setting true twice might count as no change and prove nothing.
    first->IsSelectedProperty.Set(false);
    first->IsSelectedProperty.Set(true);
    EXPECT_EQ(Of(tile, "objSelected"), "-") << "the tile shows another hero now";

    // The flag is set while the tile already shows this model, so the tile is bound to the other
    // one and back to take it up. From then on a selection leaves the mark hidden.
    second->NonuseSelectedProperty = true;
    tile->SetViewModelObject(first);
    tile->SetViewModelObject(second);
    second->IsSelectedProperty.Set(true);
    EXPECT_EQ(Of(tile, "objSelected"), "-");
    // A call without arguments ends that hiding: the mark is seen although the model still has its
    // flag.
    tile->SetBaseData();
    EXPECT_NE(Of(tile, "objSelected"), "-");
}

TEST_F(CardTiles, MarkWhatAMissionHasBrought) {
    struct Case {
        const char* m_what;
        int m_star;
        Stage::State m_state;
        bool m_isBoss, m_isRaid;
        const char* m_marks;  // raid, stars, complete
    };
    // For a bonus of the third star the star count decides on the last mark: 3 completes it, 2
    // does not, though the state is kOpen both times. For others the state decides: kOpen
    // completes it with 0 stars, kUnLock does not even with 3.
    const Case cases[] = {
        {"boss with all stars", 3, Stage::State::kOpen, true, false, "- + +"},
        {"boss with two", 2, Stage::State::kOpen, true, true, "+ + -"},
        {"stage passed", 0, Stage::State::kOpen, false, false, "- - +"},
        {"stage not passed", 3, Stage::State::kUnLock, false, false, "- - -"},
    };
    UICardItemView* const tile = Make<UICardItemView>();
    ItemView* const item = Make<ItemView>();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        Stage stage;
        ProgressOf(stage).star = c.m_star;
        ProgressOf(stage).state = c.m_state;
        // Of fills the bonus from the stage; the two flags are then overwritten, so that a case
        // does not depend on what an empty stage would give.
        StageBonus bonus = StageBonus::Of(stage);
        bonus.m_isForThirdStar = c.m_isBoss;
        bonus.m_isOfRaid = c.m_isRaid;
        tile->SetMissionBonusData(Hero(LION, 5), bonus);
        EXPECT_EQ(Of(tile, {"imgTagRaid", "imgThreeStars", "imgComplete"}), c.m_marks);
        item->SetBounsData(PackItem::Create(601001, 5), bonus);
        // The item tile has its own part names but has to follow the same rules as the hero tile,
        // hence the same expected marks.
        EXPECT_EQ(Of(item, {"imgTagRaid", "imgThreeStar", "objComplete"}), c.m_marks);
    }
}

TEST_F(CardTiles, InListsAnswerUnlessTheyAreLocked) {
    UICardList* const list = Make<UICardList>();
    Collection<std::shared_ptr<UICardItemViewModel>> heroes;
    for (int i = 0; i < 40; ++i) {
        const std::shared_ptr<Card> card = Hero(LION, 5);
        // The heroes are alike except for this id, which also goes into the name of the cell:
        // index 3 has 17 + 3 = 20, so the cell is called "[3]_20".
        card->LocalId = 17 + i;
        heroes.Add(Model(card));
    }
    // Two separate properties put the same lock on a cell. Hero 1 gets the one that is lifted
    // later, hero 2 the one that stays.
    heroes[1]->IsLockProperty.Set(true);
    heroes[2]->IsLimitProperty.Set(true);
    std::vector<std::shared_ptr<UICardItemViewModel>> clicked;
    list->OnItemClicked = [&](UICardIconComponent& icon) { clicked.push_back(icon.GetCardModel()); };
    list->Bind(heroes);
    EXPECT_EQ(list->GetTransformFormIndex(3)->Name(), "[3]_20");
    const auto cell = [&](int i) { return list->GetTransformFormIndex(i)->Get<UICardListItem>(); };
    const auto isLocked = [&](int i) { return Of(cell(i), "objLock") != "-"; };
    EXPECT_TRUE(!isLocked(0) && isLocked(1) && isLocked(2));
    heroes[1]->IsLockProperty.Set(false);
    // Switching the lock on and off again must not open a cell that is still limited; the sign
    // depends on both properties together.
    heroes[2]->IsLockProperty.Set(true);
    heroes[2]->IsLockProperty.Set(false);
    EXPECT_TRUE(!isLocked(1) && isLocked(2));
    // All three cells are clicked, yet hero 2 must be missing from the result. Hero 1 answers,
    // since its lock was lifted after binding.
    for (int i = 0; i < 3; ++i)
        cell(i)->Icon()->OnClick();
    EXPECT_THAT(clicked, ElementsAre(heroes[0], heroes[1]));
}

// The clicks come at 300, 400 and 700 ms, and the one at 400 is dropped. The last is 300 ms after
// the dropped click and 400 ms after the taken one, so the test leaves open from which of them the
// pause is counted.
TEST_F(CardTiles, TakeOneOfTwoQuickClicks) {
    UICardIconComponent* const icon = Make<UICardIconComponent>();
    int clicks = 0;
    icon->OnIconClicked = [&](UICardIconComponent&) { ++clicks; };
    const auto clickAfter = [&](int ms) {
        m_game.Step(ms);
        icon->OnPointerClick({});
    };
    clickAfter(300);
    clickAfter(100);
    EXPECT_EQ(clicks, 1);
    clickAfter(300);
    EXPECT_EQ(clicks, 2);
}

TEST_F(CardTiles, HaveADotForBetterGear) {
    // Stands in for the real advice. The test keeps the pointer, so it can change the answer after
    // the container has been given the object. CheckEnhanceable says yes throughout, and the first
    // check shows that this alone brings no dot.
    struct Advice : ICardAdvice {
        bool HasBetterEquip(const Card&) const override { return m_isBetter; }
        bool CheckEnhanceable(const Artifact&) const override { return true; }
        bool m_isBetter = false;
    };
    const auto advice = std::make_shared<Advice>();
    GameKernel::Container().RegisterInstance<ICardAdvice>(advice);
    std::vector<std::shared_ptr<Card>> cards;
    for (int i = 0; i < 7; ++i) {
        // Levels fall from 90 to 84, so the order of strength is plain: index 5 is the sixth hero
        // and index 6 the seventh.
        cards.push_back(Hero(LION, 5, 90 - i));
        cards.back()->LocalId = i + 1;
        Me::Instance()->AddCard(cards.back());
    }
    UICardIconComponent* const icon = Make<UICardIconComponent>();
    const auto hasDot = [&](int i) {
        icon->SetData(cards[static_cast<size_t>(i)]);
        // The dot is worked out by this call, so it is made again after each change of the advice
        // or the hero.
        icon->CheckHotDot();
        return Of(icon, "objHot") != "-";
    };
    EXPECT_FALSE(hasDot(0));
    advice->m_isBetter = true;
    EXPECT_TRUE(hasDot(0) && hasDot(5));
    EXPECT_FALSE(hasDot(6)) << "not among the six best";
    // Beyond the six best a mind link can earn the dot as well, but level 1 is not enough; it
    // begins at 2.
    cards[6]->SetMindLinkLevel(1);
    EXPECT_FALSE(hasDot(6));
    cards[6]->SetMindLinkLevel(2);
    EXPECT_TRUE(hasDot(6));
}

// --- Equipment and things

using ItemTiles = WidgetTest;

TEST_F(ItemTiles, ShowEquipment) {
    UICardEquipView* const slot = Make<UICardEquipView>();
    ItemView* const tile = Make<ItemView>();
    std::vector<std::shared_ptr<Equip>> clicked;
    const auto click = [&](const std::shared_ptr<Equip>& equip) { clicked.push_back(equip); };
    struct Case {
        int m_quality, m_level, m_count;
        const char *m_frame, *m_plus, *m_max, *m_text, *m_stars;
    };
    // Qualities 5 and 6 share a frame and differ by the plus. A count of 1 is not written, 4 is.
    // Stars not yet reached are drawn as star_di, so level 3 of 5 gives three full and two empty
    // ones.
    const Case cases[] = {
        {5, 3, 1, "kuang_zhuangbei_3", "-", "-", "", "star star star star_di star_di"},
        {6, 5, 4, "kuang_zhuangbei_3", "card_plus", "+", "4", "star star star star star"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_quality);
        const std::shared_ptr<Equip> equip = Equip::Create(310531);
        // The rows rest on this: with another highest level, level 5 would not bring out objMax
        // and the row of stars would not fit.
        ASSERT_EQ(equip->MaxLevel(), 5);
        equip->SetQuality(c.m_quality);
        equip->SetLevel(c.m_level);
        equip->Count = c.m_count;
        slot->SetData(equip, click, true);
        tile->SetData(equip);
        Settle();
        EXPECT_EQ(Of(slot, {"imgQuality", "imgAdvanced", "objMax"}),
                  std::string(c.m_frame) + " " + c.m_plus + " " + c.m_max);
        EXPECT_EQ(Of(slot, "textCount"), c.m_text);
        EXPECT_EQ(Of(tile, {"imgQuality", "objAdvanced", "imgProfession"}),
                  std::string(c.m_frame) + " " + c.m_plus + " zhiye_1");
        for (const Component* const widget : {static_cast<Component*>(slot), static_cast<Component*>(tile)})
            EXPECT_EQ(Of(widget, {"star1", "star2", "star3", "star4", "star5"}), c.m_stars);
    }
    slot->OnPointerClick({});
    // An empty slot still answers: the handler is called with a null pointer, so handlers have to
    // expect one. No time passes between the two clicks, and both count.
    slot->SetData(nullptr, click);
    slot->OnPointerClick({});
    EXPECT_EQ(Of(slot, {"objLock", "objEquip"}), "+ -");
    // Stops the test here if a click is missing, because the next line reads both entries.
    ASSERT_EQ(clicked.size(), 2u);
    EXPECT_TRUE(clicked[0] && !clicked[1]);
}

TEST_F(ItemTiles, ShowThingsAndWhatIsNeededOfThem) {
    ItemView* const tile = Make<ItemView>();
    // Equipment is put in first, so that its parts have to vanish when an ordinary thing takes
    // over the tile; objEquipRoot is checked for that.
    tile->SetData(Equip::Create(310531));
    tile->SetData(PackItem::Create(601001, 24'000));
    Settle();
    EXPECT_EQ(Of(tile, {"rawImg", "imgQuality", "textUnselectedNum", "objEquipRoot"}),
              "UI/Thumbs/Item/two-coins kuang_zhuangbei_1 24K -");
    EXPECT_STREQ(ItemFrameOf(0), "kuang_daoju");
    EXPECT_STREQ(ItemFrameOf(3), "kuang_zhuangbei_2");

    // Of gives the text alone, so the colour is read from the label itself.
    const auto colour = [&] {
        return tile->Object()->FindDeep("textSelectedNum")->Get<Label>()->GetColour();
    };
    // The number 3 is below the count of 5 and gets the warning colour; 5 against 5 is already
    // white, so equality counts as enough.
    tile->SetRequired(PackItem::Create(601001, 5), 3);
    EXPECT_EQ(Of(tile, {"textUnselectedNum", "textSelectedNum", "textCurHaveNum"}), "- 3 5");
    EXPECT_EQ(colour(), GameDefines::COST_LESS_COLOR);
    tile->SetRequired(PackItem::Create(601001, 5), 5);
    EXPECT_EQ(colour(), (Colour{1, 1, 1, 1}));
}

// The second SetData has no handler and so has to let go of the first one too; if the old handler
// stayed, it would take the tap and no popup would come.
TEST_F(ItemTiles, TellWhatTheyAreUnlessSomebodyElseAnswers) {
    ItemView* const tile = Make<ItemView>();
    int clicks = 0;
    tile->SetData(PackItem::Create(601001, 1), [&](ItemView&) { ++clicks; });
    tile->OnPointerClick({});
    // Half a second is given before looking, so that a popup that opens with a delay would be
    // noticed here as well.
    m_game.m_platform.Run(0.5f);
    EXPECT_EQ(clicks, 1);
    EXPECT_FALSE(m_views->HasPopup());
    tile->SetData(PackItem::Create(601001, 1));
    tile->OnPointerClick({});
    m_game.m_platform.Run(0.5f);
    EXPECT_TRUE(m_views->HasPopup());
}

TEST_F(ItemTiles, OfArtifactsHaveTheirStars) {
    UIArtifactIconComponent* const icon = Make<UIArtifactIconComponent>();
    icon->SetData(Artifact::Create(700103));
    Settle();
    // Missing stars are hidden here, unlike those of equipment, which are drawn empty.
    EXPECT_EQ(Of(icon, {"star1", "star2", "star3", "star4", "star5", "objLock"}), "star star star - - -");
    EXPECT_EQ(Of(icon, "imgThumb"), "UI/Thumbs/Artifact/oil-drum.png");
    icon->SetData(nullptr);
    EXPECT_EQ(Of(icon, {"star1", "imgThumb", "objLock"}), "- - +");
}

TEST_F(ItemTiles, ShowGoodsOfEveryKind) {
    using Kind = Protocol::ItemChangeProto::ItemType;
    // SetGoods takes this local struct, so it goes by the names of the members; they have to stay
    // as they are.
    struct Row {
        int Id, Num;
        Kind Type;
    };
    const auto goods = [](const Row& row) {
        Goods made;
        made.SetGoods(row);
        return made;
    };
    UIListGoodsView* const cell = Make<UIListGoodsView>();
    const SceneObject* const box = cell->Object()->FindPath("trans");
    // Fetches the tile anew and checks that it is alone, so a tile left over from another kind of
    // goods fails at once.
    const auto icon = [&] {
        EXPECT_EQ(box->ChildCount(), 1) << "nothing of what was shown before";
        return box->Child(0);
    };
    cell->Bind(goods({LION, 1, Kind::Hero}));
    EXPECT_EQ(Of(icon()->Get<UICardIconComponent>(), "textLevel"), "Level 1");
    EXPECT_EQ(icon()->Get<UICardIconComponent>()->GetData()->Quality(), 5);
    EXPECT_EQ(cell->Object()->FindPath("textName")->Get<Label>()->Text(), "Leandro");
    const Vec3 heroScale = box->LocalScale();

    cell->Bind(goods({601001, 1200, Kind::Item}));
    SceneObject* const item = icon();
    EXPECT_EQ(item->Get<ItemView>()->GetItem()->Count, 1200);
    std::string tapped;
    // Set after Bind and still heard, so the cell looks up its handlers at the tap. Once
    // OnItemClicked is set it goes first, and the tile's action is not called as well: the result
    // is "tile cell " and not "tile tile cell ".
    cell->itemViewAction = [&](ItemView&) { tapped += "tile "; };
    item->Get<ItemView>()->OnPointerClick({});
    cell->OnItemClicked = [&](SceneObject*) { tapped += "cell "; };
    item->Get<ItemView>()->OnPointerClick({});
    EXPECT_EQ(tapped, "tile cell ") << "as it was set when the player tapped";
    EXPECT_NE(box->LocalScale(), heroScale);
    // Set before Bind, which then shows the mask over the new goods.
    cell->IsDisabled = true;
    cell->Bind(goods({601002, 5, Kind::Resource}));
    EXPECT_EQ(icon(), item) << "the tile is used again";
    EXPECT_EQ(item->Get<ItemView>()->GetItem()->Id, 601002);
    EXPECT_NE(Of(cell, "objMask"), "-");

    cell->Bind(goods({310531, 1, Kind::Equip}));
    EXPECT_TRUE(icon()->Get<ItemView>()->GetEquip());
    // A scale of zero would make the icon vanish, so it is not taken over as it stands.
    cell->SetIconScale({});
    EXPECT_NE(box->LocalScale(), Vec3{});
    // No hero has this id. The cell still makes its icon but leaves it without a card.
    cell->Bind(goods({999, 1, Kind::Hero}));
    EXPECT_FALSE(icon()->Get<UICardIconComponent>()->GetData());
}

TEST_F(ItemTiles, StandInAStripAboveWhatWasTapped) {
    m_canvas->Add<UIMainCanvas>();
    UIRewardTips* const tips = Make<UIRewardTips>();
    SceneObject* const chest = SceneObject::CreateUi("chest", m_canvas);
    chest->Rect()->SetSize({100, 60});
    const auto width = [&](const char* part) { return FindPart(tips->Object(), part)->Rect()->Size().x; };
    struct Case {
        const char* m_what;
        float m_x;
        size_t m_rewards;
        float m_container, m_left, m_right, m_root;
    };
    // With rewards in it the container is 156 wide plus 100 for each: 356 for two, 456 for three,
    // 656 for five. The two borders together are 44 narrower, and a shifted strip divides them
    // unevenly: 94 + 318 = 412 = 456 - 44.
    const Case cases[] = {
        {"in the middle, up to its edge", -340, 2, 356, 156, 156, -340},
        {"far on the left", -341, 3, 456, 94, 318, -221},
        {"far on the right", 340, 3, 456, 318, 94, 220},
        {"farther, with more than there is room for", 410, 5, 656, 508, 104, 200},
        {"nothing in it keeps the last width", 0, 0, 656, 200, 200, 0},
    };
    // The order of the rows matters, as one strip is used throughout: the last row has no rewards
    // and expects the 656 that the row before it left.
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        chest->Rect()->SetAnchoredPosition({c.m_x, 100});
        Goods gold;
        gold.Id = 601001;
        tips->SetData(std::vector<Goods>(c.m_rewards, gold), "Chest", chest);
        EXPECT_EQ(width("rtContainer"), c.m_container);
        EXPECT_EQ(width("rectBordLeft"), c.m_left);
        EXPECT_EQ(width("rectBordRight"), c.m_right);
        // At -340 the strip stands right above the chest; at -341 it moves 120 inwards, to -221,
        // and at 340 likewise to 220. From 410 that would give 290, and half of 656 would reach
        // 618, past the canvas edge at 540; so it stops at 200, where it ends at 528.
        EXPECT_EQ(FindPart(tips->Object(), "root")->LocalPosition(), (Vec3{c.m_root, 280, 0}));
        EXPECT_EQ(FindPart(tips->Object(), "objRewardsRoot")->InChildren<UIListGoodsView>(true).size(),
                  c.m_rewards);
    }

    // With the pivot on its right edge and a width of 100, the chest at 50 reaches from -50 to 50.
    // Its middle is 0, and the strip has to go by that and not by the position.
    chest->Rect()->SetPivot({1, 0.5f});
    chest->Rect()->SetAnchoredPosition({50, 100});
    tips->SetData({}, "Chest", chest);
    EXPECT_EQ(FindPart(tips->Object(), "root")->LocalPosition().x, 0) << "above its middle";

    // No room above.
    chest->Rect()->SetAnchoredPosition({0, m_canvas->Rect()->Size().y / 2 - 100});
    // The chest is at 960 - 100 = 860. Standing 180 higher, as in the rows above, the strip would
    // be at 1040, over the upper edge at 960; so it goes below, and the pointer that shows upwards
    // is used.
    tips->SetData({}, "Chest", chest);
    EXPECT_LT(FindPart(tips->Object(), "root")->LocalPosition().y, chest->LocalPosition().y);
    EXPECT_TRUE(FindPart(tips->Object(), "objPointerUp")->IsActiveSelf());
}

// --- Currencies, filter, locks

using SmallParts = WidgetTest;

// A bare screen with nothing of its own, for currency bars that need a view with a model above
// them.
class Screen : public SampleView<ViewModel> {
    VELMOR_CLASS(Screen);
};

TEST_F(SmallParts, PricesShowTheirCurrency) {
    Me::Instance()->PlayerInfo->SetCrystal(1000);
    struct Case {
        int m_currency, m_amount;
        const char *m_icon, *m_text;
    };
    // The player has 1000 crystals and nothing else. A price of exactly 1000 is affordable and
    // stays plain, 15'000 is coloured, and so is a single 602001. A price of 0 is not coloured
    // even when nothing is owned.
    const Case cases[] = {
        {601001, 0, "icon_jingbi", "0"},
        {601002, 1000, "icon_zuanshi", "1000"},
        {601002, 15'000, "icon_zuanshi", "<color=#FE5F60>15K</color>"},
        {601008, 0, "UI/Thumbs/Item/601008.png", "0"},
        {602001, 1, "icon_heroexp", "<color=#FE5F60>1</color>"},
        {605005, 0, "icon_605005", "0"},
    };
    UICurrency* const price = Make<UICurrency>();
    for (const Case& c : cases) {
        price->SetData(c.m_currency, c.m_amount);
        Settle();
        EXPECT_EQ(Of(price, {"imgIcon", "textValue"}), std::string(c.m_icon) + " " + c.m_text);
    }
    // The size is read after the last row, so the icon has to have shrunk back from the badge that
    // was shown in between.
    EXPECT_EQ(price->Object()->FindDeep("imgIcon")->Rect()->Size(), (Vec2{56, 56}))
        << "badges have larger ones";
    test::SetFields(price, {{"highLightWhenResNotEnough", "false"}});
    price->SetData(601002, 15'000);
    EXPECT_EQ(Of(price, "textValue"), "15K");
}

TEST_F(SmallParts, ALatePictureDoesNotCoverANewerSprite) {
    constexpr const char* BADGE = "UI/Thumbs/Item/601008.png";
    UICurrency* const price = Make<UICurrency>();
    price->SetData(601001, 0);
    Settle();
    // The badge is held back until the price has changed to another currency. When it is let go,
    // its answer belongs to an older request and has to be dropped.
    m_game.m_platform.Content.Hold(BADGE);
    price->SetData(601008, 0);
    price->SetData(601001, 0);
    m_game.m_platform.Content.Let(BADGE);
    Settle();
    EXPECT_EQ(Of(price, "imgIcon"), "icon_jingbi");
}

TEST_F(SmallParts, NothingStandsThereUntilTheFirstPictureHasCome) {
    constexpr const char* BADGE = "UI/Thumbs/Item/601008.png";
    m_game.m_platform.Content.Hold(BADGE);
    Image* const image = SceneObject::CreateUi("picture", m_canvas)->Add<Image>();
    m_views->LoadTexture(image, BADGE);
    ASSERT_TRUE(image->GetSprite()) << "a white rectangle";
    EXPECT_EQ(image->GetSprite()->Name(), "empty");
    RawImage* const bare = SceneObject::CreateUi("bare", m_canvas)->Add<RawImage>();
    m_views->LoadTexture(bare, BADGE);
    m_game.m_platform.Content.Let(BADGE);
    Settle();
    EXPECT_EQ(image->GetSprite()->Name(), BADGE);
    EXPECT_TRUE(bare->GetTexture()) << "still a white rectangle";
}

TEST_F(SmallParts, CurrenciesInBarsAreAlwaysThePresentOnes) {
    Screen* const screen = m_canvas->Add<Screen>();
    screen->SetViewModelObject(std::make_shared<ViewModel>());
    PlayerInfo& info = *Me::Instance()->PlayerInfo;
    info.SetGold(12'500);
    info.SetCrystal(12'500);
    // The type is written into the template before cloning, so the component has it from the start
    // and does not begin with another currency.
    const auto make = [&](const char* type) {
        const auto original =
            Templates::Parse("bar", std::string("<Object from='UI/Widgets/PropertyComponent'>") +
                                        "<PropertyComponent propertyType='" + type + "'/></Object>");
        return Clone(original, m_canvas)->Get<PropertyComponent>();
    };
    PropertyComponent* const gold = make("Gold");
    PropertyComponent* const crystal = make("Crystal");
    PropertyComponent* const skip = make("SkipTime");
    PropertyComponent* const energy = make("Energy");
    PropertyComponent* const trial = make("Trial");
    // Gold is shortened and cut off, 12'500 to 12K, while crystals are written in full.
    EXPECT_EQ(Of(gold, "lblProperty") + " " + Of(crystal, "lblProperty"), "12K 12500");
    info.SetGold(8);
    info.SetCrystal(9);
    info.SetBattleSkipTime(3725);
    info.SetEnergy(5);
    info.SetTrialCoin(6);
    m_game.m_platform.Run(1);  // gains are counted up
    EXPECT_EQ(Of(gold, "lblProperty") + " " + Of(crystal, "lblProperty"), "8 9");
    // Reset must not be seen in the bars. Shortly afterwards crystals still show the old 9 and go
    // on from there to 10, where a bar that had followed the reset would count up from 0.
    info.Reset();  // after a lost connection
    info.SetGold(8);
    info.SetCrystal(10);
    m_game.m_platform.Run(0.1f);
    EXPECT_EQ(Of(gold, "lblProperty") + " " + Of(crystal, "lblProperty"), "8 9");
    m_game.m_platform.Run(1);
    EXPECT_EQ(Of(crystal, "lblProperty"), "10");
    // 3725 seconds are 1 hour (3600), 2 minutes (120) and 5 seconds.
    EXPECT_EQ(Of(skip, "lblProperty"), "01:02:05");
    EXPECT_EQ(Of(energy, "lblProperty"), "0") << "as the template has it";
    EXPECT_EQ(Of(trial, "lblProperty"), "6");
    // After this the bar no longer listens, so it keeps 6 although the player has 7.
    trial->Unbind(*screen);
    info.SetTrialCoin(7);
    m_game.m_platform.Run(1);
    EXPECT_EQ(Of(trial, "lblProperty"), "6");
}

TEST_F(SmallParts, TheFilterTellsOfNewChoicesAlone) {
    UIFilterControl* const filter = Make<UIFilterControl>();
    std::vector<int> chosen;
    // A choice of faction is noted as -1, so that a call for the wrong group would show up in the
    // list.
    filter->FilterCallback = [&](bool isFaction, int id) { chosen.push_back(isFaction ? -1 : id); };
    m_game.Step();
    EXPECT_EQ(Of(filter, "textConstProfessionAll"), "All");
    EXPECT_NE(Of(filter, "chosen0"), "-");
    m_game.m_platform.Tap(filter->Object()->FindDeep("entry3"));
    // The second tap hits the entry that is already chosen, so the callback must not come again.
    m_game.m_platform.Tap(filter->Object()->FindDeep("entry3"));
    EXPECT_THAT(chosen, ElementsAre(3));
    EXPECT_EQ(Of(filter, "chosen0"), "-");
    EXPECT_NE(Of(filter, "chosen3"), "-");

    const auto lion = Model(Hero(LION, 5));
    // The filter holds faction first, then profession, and 0 lets anything through. The hero has 4
    // and 3, so a mismatch in either number is enough to leave it out.
    EXPECT_TRUE((CardFilter{4, 3}.Matches(*lion)) && (CardFilter{0, 0}.Matches(*lion)));
    EXPECT_FALSE((CardFilter{3, 0}.Matches(*lion)) || (CardFilter{4, 1}.Matches(*lion)));
}

TEST_F(SmallParts, LockedFunctionsSayWhatIsMissing) {
    using Function = Template::UnlockFunctionType;
    Me::Instance()->SetLevel(1);
    EXPECT_EQ(UIFunction::UnlockText(Function::AdvanceDraw), "Opens at level 15");
    const auto* const stage = ConfigManager::Instance().FindDuplicateTemplate(510107);
    EXPECT_EQ(UIFunction::UnlockText(Function::Tower), "Opens after stage " + stage->Tip);
    // The text is worked out at each call from the present progress, so it turns empty as soon as
    // the stage is open, though the player is still at level 1.
    ProgressOf(*stage).state = Stage::State::kOpen;
    EXPECT_EQ(UIFunction::UnlockText(Function::Tower), "");
    ProgressOf(*stage).state = Stage::State::kLock;

    UIFunction* const button = Make<UIFunction>();
    test::SetFields(button, {{"panelType", "BD_Robotized"}});
    // Locked, the button hides its dot behind the lock; unlocking brings the dot out again.
    button->SetStatus(false);
    EXPECT_EQ(Of(button, {"objLock", "objHotdot"}), "+ -");
    button->OnPointerClick({});  // has no function to tell of
    button->SetStatus(true);
    EXPECT_NE(Of(button, "objHotdot"), "-");
}

TEST_F(SmallParts, TabsTellOfThePlayersChoiceAlone) {
    using Function = Template::UnlockFunctionType;
    // The values have gaps, so a row that took a kind for the position of its tab would fail here.
    enum class Kind { Near = 3, Far = 7, High = 9 };
    SceneObject* const object = Clone(Templates::Parse("test", R"(<Object name="row" from="UI/Widgets/TabRow">
                                      <Object name="near" from="UI/Widgets/Tab"><Toggle on="true"/></Object>
                                      <Object name="far" from="UI/Widgets/Tab"/>
                                      <Object name="high" from="UI/Widgets/Tab"/></Object>)"),
                                      m_canvas);
    TabRow* const row = object->Get<TabRow>();
    const auto toggle = [&](const char* name) { return object->FindDeep(name)->Get<platform::Toggle>(); };
    const auto tap = [&](const char* name) {
        platform::SendPointer(object->FindDeep(name), platform::PointerKind::Click, {});
    };
    Me::Instance()->SetLevel(1);
    std::vector<Kind> heard;
    row->Bind<Kind>({{Kind::Near, "near"}, {Kind::Far, "far"}, {Kind::High, "high", Function::Tower}},
                    [&](Kind kind) { heard.push_back(kind); });
    // A choice made by code moves the toggles but is not reported, and neither is a tap on the tab
    // that is already on.
    row->Choose(Kind::Near);
    tap("near");
    EXPECT_THAT(heard, testing::IsEmpty());
    tap("far");
    EXPECT_THAT(heard, ElementsAre(Kind::Far));
    row->Choose(Kind::Near);
    EXPECT_TRUE(toggle("near")->IsOn());
    EXPECT_FALSE(toggle("far")->IsOn());

    const Component* const high = toggle("high");
    EXPECT_EQ(Of(high, "objLock"), "+");
    // A tap on a locked tab leaves the choice where it was. The lock is checked again at the tap,
    // so no new Bind is needed once the stage is open.
    tap("high");
    EXPECT_TRUE(toggle("near")->IsOn());
    Me::Instance()->SetLevel(20);
    ProgressOf(*ConfigManager::Instance().FindDuplicateTemplate(510107)).state = Stage::State::kOpen;
    tap("high");  // it has been opened meanwhile
    EXPECT_EQ(Of(high, "objLock"), "-");
    EXPECT_THAT(heard, ElementsAre(Kind::Far, Kind::High));
}

TEST_F(SmallParts, RedDotsShowTheSumOfTheirKinds) {
    NewNoticeManager* const notices = m_game.Add<NewNoticeManager>();
    // The number is set before the widget exists, so the widget has to fetch it when it starts and
    // cannot rely on hearing of a change.
    notices->SetNewNotice(NewNoticeType::Mail, 2);
    SceneObject* const button =
        Clone(Templates::Parse(
                  "test",
                  R"(<Object name="button"><UINewNotice m_style="Number"><m_Types>Mail</m_Types></UINewNotice>
                                      <Object name="notice" from="UI/Widgets/UINewNotice"/></Object>)"),
              m_canvas);
    m_game.Step();
    UINewNotice* const marked = button->Get<UINewNotice>();
    EXPECT_EQ(Of(marked, {"objHotPoint", "lblHotNumber", "objHotHelp"}), "- 2 -");
    notices->SetNewNotice(NewNoticeType::Task, 3);
    EXPECT_EQ(Of(marked, "lblHotNumber"), "2");
    // Until now a change of Task left the dot alone. Adding the kind counts it in at once: 2 + 3 =
    // 5. When both are 0 the number is hidden rather than written as 0.
    marked->AddNoticeType(NewNoticeType::Task);
    EXPECT_EQ(Of(marked, "lblHotNumber"), "5");
    notices->SetNewNotice(NewNoticeType::Mail, 0);
    notices->SetNewNotice(NewNoticeType::Task, 0);
    EXPECT_EQ(Of(marked, "lblHotNumber"), "-");
}

TEST_F(SmallParts, HeadsHaveTheColourOfTheirHero) {
    UIPlayerAvatarComponent* const avatar = Make<UIPlayerAvatarComponent>();
    int taps = 0;
    avatar->OnPointerClick({});  // nobody listens yet
    avatar->OnAvatarClick.Subscribe([&taps] { ++taps; });
    avatar->SetHead(LION);
    Settle();
    const int quality = ConfigManager::Instance().FindHeroTemplate(LION)->DefaultClass;
    // Rounds an even quality down to the odd one below, as the hero tiles do: 6 - 1 + 0 = 5, and 5
    // - 1 + 1 = 5.
    EXPECT_EQ(Of(avatar, {"iconQuality", "defaultAvatar"}), Format("dise_{0} -", quality - 1 + quality % 2));
    avatar->SetHead(0);
    EXPECT_EQ(Of(avatar, {"iconQuality", "iconAvatar"}), "- -");
    // A head of 0 empties the picture, but the tap is still reported. The earlier tap had no
    // listener and is not made up for, so the count is 1.
    avatar->OnPointerClick({});
    EXPECT_EQ(taps, 1);
}

TEST_F(SmallParts, BackgroundsReachTheEdgesOfTallScreens) {
    struct Case {
        int m_height;
        const char* m_type;
        Vec2 m_moved;  // lower and upper edge
    };
    // On a 2400 high screen the safe area takes 2208, which leaves 192, or 96 at each end.
    // ScreenBottom moves the lower edge down by that much and ScreenTop the upper edge up; the
    // other edge stays.
    for (const Case& c : {Case{2400, "ScreenBottom", {-96, 0}}, Case{2400, "ScreenTop", {0, 96}},
                          Case{2400, "None", {}}, Case{1920, "ScreenTop", {}}}) {
        SCOPED_TRACE(c.m_type);
        platform::Application::Device().m_screenSize = {1080, c.m_height};
        SceneObject* const canvas = SceneObject::CreateUi("tall", nullptr);
        canvas->Add<Canvas>();
        canvas->Add<CanvasScaler>();
        SceneObject* const safe = SceneObject::CreateUi("safe", canvas);
        test::SetFields(safe->Add<CanvasAdapter>(), {{"isFixed", "false"}});
        SceneObject* const back = SceneObject::CreateUi("rect", safe);
        back->Rect()->Stretch();
        UISetBGPositon* const stretch = safe->Add<UISetBGPositon>();
        // The component is added by code and not read from a template, so its links are filled by
        // hand.
        Templates::FillLinks(stretch);
        test::SetFields(stretch, {{"positionType", c.m_type}});
        // The edges are moved in this step, so links and type have to be set before it.
        m_game.Step();
        EXPECT_FLOAT_EQ(safe->Get<CanvasAdapter>()->GetSafeHeight(), c.m_height > 1920 ? 2208.0f : 2160.0f);
        EXPECT_NEAR(back->Rect()->OffsetMin().y, c.m_moved.x, 0.1);
        EXPECT_NEAR(back->Rect()->OffsetMax().y, c.m_moved.y, 0.1);
    }
}

// The components need no scene object for this, as they work out the name from the model alone. A
// model that is not a hero's, or a hero of quality 0, gives an empty name.
TEST_F(SmallParts, TinyPicturesComeFromTheModel) {
    const auto lion = Model(Hero(LION, 6));
    EXPECT_EQ(UIItemQualityComponent().GetSpriteName(*lion), "dise_5");
    EXPECT_EQ(UIItemProfessionComponent().GetSpriteName(*lion), "zhiye_3");
    EXPECT_EQ(UIItemFactionComponent().GetSpriteName(*lion), "zhenying_4");
    EXPECT_EQ(UIItemFactionComponent().GetSpriteName(ViewModel()), "");
    EXPECT_EQ(UIItemQualityComponent().GetSpriteName(*Model(Hero(LION, 0))), "");
}

}  // namespace
}  // namespace VelmorGames
