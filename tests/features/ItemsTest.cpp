/*
 * Checks the rules for using items and for what the bag shows, and then one bag window from tap to
 * request. ItemsTest works on small tables and calls the rules directly, with no window open.
 * BagPopupTest builds the widgets on a simulated platform, taps through the window for choosing
 * professions and reads the use requests it hands back. In both, the local id tells which stack of
 * the player is meant.
 */
#include <gmock/gmock.h>

#include "config/Tables.h"
#include "features/cards/items/ItemPopups.h"
#include "features/cards/items/RegisterItems.h"
#include "features/cards/items/UIPopupItemProfessionDraw.h"
#include "session/model/Me.h"
#include "support/TestPlatform.h"
#include "ui/WidgetFixture.h"
#include "ui/core/Screens.h"
#include "ui/core/UIMainCanvas.h"

namespace VelmorGames {
namespace {

constexpr int GOLD = 601001, CHEST = 1, FEATHER = 2, HOURGLASS = 3, BROKEN_FEATHER = 4, NOTE = 5, STILL = 6,
              STONE = 7, COIN = 8, HIDDEN = 9;

class ItemsTest : public RegistryTest {
protected:
    ItemsTest() {
        using namespace Template;
        // The effects differ in how they count. CHEST gives a fixed 500 gold for each one used.
        // FEATHER needs ten pieces for one hero. HOURGLASS gives 120 minutes of idle yield, but
        // its items 77 and 78 have no usable rate. BROKEN_FEATHER lacks the number of pieces, and
        // each piece then counts as a unit. STILL has the effect of an hourglass but another item
        // type.
        Load<ItemTemplate>(
            "ItemsConfig",
            {{.Id = CHEST, .Type = 2, .ItemEffects = {{.Type = 1, .Param1 = GOLD, .Num = 500}}},
             {.Id = FEATHER, .Type = 5, .ItemEffects = {{.Type = 4, .Param1 = 10, .Param2 = 9001, .Num = 1}}},
             {.Id = HOURGLASS,
              .Type = 4,
              .ItemEffects = {{.Type = 2, .Param1 = GOLD, .Num = 120},
                              {.Type = 2, .Param1 = 77, .Num = 1},
                              {.Type = 2, .Param1 = 78, .Num = 1}}},
             {.Id = BROKEN_FEATHER, .Type = 5, .ItemEffects = {{.Type = 4}}},
             {.Id = NOTE, .Type = 2},
             {.Id = STILL, .Type = 2, .ItemEffects = {{.Type = 2, .Param1 = GOLD, .Num = 120}}},
             {.Id = STONE, .Type = 3, .ItemEffects = {{.Type = 5, .Num = 20}}},
             {.Id = COIN, .Type = 1},
             {.Id = HIDDEN, .Type = 6}});
        // 50 gold for each 60000 milliseconds, which is one minute. Item 78 has no time, so no
        // rate can be worked out for it.
        Load<HangUpTemplate>(
            "HangUpsConfig",
            {{.ID = 510101, .ItemDraws = {{.Id = GOLD, .Num = 50, .Time = 60000}, {.Id = 78, .Num = 1}}}});
        Load<EquipValueTemplate>(
            "EquipValuesConfig",
            {{.LevelId = 310651, .Class = 6, .Level = 5, .Professional = 1, .Position = 1},
             {.LevelId = 310351, .Class = 3, .Level = 5, .Professional = 1, .Position = 1},
             {.LevelId = 310161, .Class = 1, .Level = 6, .Professional = 1, .Position = 1}});
        Me::Create();
        // Selects the row above: idle yield goes by the main stage passed last.
        Me::Instance()->PVE.CurrentMainChapterPassDuplicateId = 510101;
    }
    ~ItemsTest() override { Me::Destroy(); }

    test::TestPlatform m_platform;
};

// What the label says after each tap: "+" and "-" are the buttons, "|" is the slider's middle.
TEST_F(ItemsTest, EachTapChoosesWholeUnits) {
    constexpr const char *NONE_CHOSEN = "UI_MAZE_MSG_EXCHANGE_COUNT_NOT_ENOUGH",
                         *TOO_FEW = "UI_MSG_NOT_ENOUGH";
    // A choice starts at the most that can be used in whole units: with 25 feathers at ten each
    // that is 20, not 25. The share is measured against that maximum, so 10 chosen is 0.5. With 7
    // feathers no unit is complete: the label shows 7 of 10 in red, and neither button changes it.
    const struct {
        const char* m_what;
        int m_item, m_owned;
        const char* m_taps;
        const char* m_texts;
        const char* m_whyNot;
        float m_share;
    } cases[] = {
        {"all of a chest", CHEST, 3, "", "3/3 ", "", 1},
        {"no more than there are", CHEST, 3, "+", "3/3 3/3 ", "", 1},
        {"none", CHEST, 3, "----", "3/3 2/3 1/3 0/3 0/3 ", NONE_CHOSEN, 0},
        {"whole heroes", FEATHER, 25, "+--+", "20/25 20/25 10/25 0/25 10/25 ", "", 0.5f},
        {"none of them", FEATHER, 25, "--", "20/25 10/25 0/25 ", NONE_CHOSEN, 0},
        {"too few pieces", FEATHER, 7, "+-",
         "<color=#FE5F60>7</color>/10 <color=#FE5F60>7</color>/10 <color=#FE5F60>7</color>/10 ", TOO_FEW, 0},
        {"a table without their number", BROKEN_FEATHER, 2, "-", "2/2 1/2 ", "", 0.5f},
        {"the slider", FEATHER, 25, "|", "20/25 10/25 ", "", 0.5f},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_what);
        UseChoice choice(PackItem(c.m_item, c.m_owned, 1));
        // The label before the first tap is recorded as well, so there is one text more than there
        // are taps.
        std::string texts = choice.Text() + " ";
        for (const char tap : std::string(c.m_taps)) {
            tap == '+' ? choice.Add(1) : tap == '-' ? choice.Sub() : choice.SetShare(0.5f);
            texts += choice.Text() + " ";
        }
        EXPECT_EQ(c.m_texts, texts);
        EXPECT_EQ(c.m_whyNot, choice.WhyNot());
        // A choice can be used exactly when there is no reason against it.
        EXPECT_EQ(choice.WhyNot().empty(), choice.CanUse());
        EXPECT_FLOAT_EQ(c.m_share, choice.Share());
    }
}

TEST_F(ItemsTest, TellsWhatComesOut) {
    // The place is the index into the item's effects. The item must be in the table, as the result
    // of the lookup is dereferenced.
    const auto amount = [](int item, size_t place, int count) {
        return AmountGiven(*ConfigManager::Instance().FindItemTemplate(item), place, count, *Me::Instance());
    };
    EXPECT_EQ(1500, amount(CHEST, 0, 3));
    // Two hourglasses of 120 minutes at 50 gold a minute.
    EXPECT_EQ(12000, amount(HOURGLASS, 0, 2));
    EXPECT_EQ(-1, amount(HOURGLASS, 1, 1));  // nothing of the kind comes in there
    EXPECT_EQ(-1, amount(HOURGLASS, 2, 1));  // without a time
    EXPECT_EQ(-1, amount(STILL, 0, 1));
    // No row of idle yield belongs to stage 0, so even the gold of the hourglass can't be told.
    Me::Instance()->PVE.CurrentMainChapterPassDuplicateId = 0;
    EXPECT_EQ(-1, amount(HOURGLASS, 0, 1));
}

TEST_F(ItemsTest, OnlyWhatIsOwnedAndDoesSomethingIsOpened) {
    using Type = UIPopupItemInfosView::ItemInfoType;
    // A local id of -1 means the item isn't in the bag, and then a chest gets the simple window
    // too. NOTE has no effects; STONE has one, but gets the simple window as well.
    for (const auto& [item, localId, type] : {std::tuple{CHEST, 1, Type::kCombination},
                                              {CHEST, -1, Type::kSimple},
                                              {FEATHER, 1, Type::kCombination},
                                              {NOTE, 1, Type::kSimple},
                                              {STONE, 1, Type::kSimple}}) {
        EXPECT_EQ(type, UIPopupItemInfosView::InfoTypeOf(PackItem(item, 1, localId))) << item;
    }
}

TEST_F(ItemsTest, TheBagHoldsNoMoney) {
    Me& me = *Me::Instance();
    for (const int item : {HIDDEN, STONE, COIN, CHEST})
        me.ModifyItemCount(item, 1, item, true);
    for (const int piece : {310351, 310651, 310161})
        me.AddEquip({.Id = piece, .Index = piece, .Number = 1});
    std::vector<int> ids;
    for (const auto& item : BagItems(me))
        ids.push_back(item->Id);
    for (const auto& piece : SpareGear(me))
        ids.push_back(piece->Id);
    // COIN and HIDDEN are left out. Gear is ordered by level before quality: 310161 leads with
    // level 6 although its quality is 1, and the other two, both of level 5, follow with quality 6
    // before 3.
    EXPECT_THAT(ids, testing::ElementsAre(STONE, CHEST, 310161, 310651, 310351));
}

class BagPopupTest : public WidgetTest {
protected:
    BagPopupTest() : WidgetTest(RegisterItems) {}
};

TEST_F(BagPopupTest, CallsOutOfTheBagAreSharedOut) {
    m_canvas->Add<UIMainCanvas>();
    m_views->Restore();
    test::TestPlatform& hand = m_game.m_platform;
    std::vector<Protocol::C2SConsumeItemUseReq> uses;
    AskPopup<UIPopupItemProfessionDrawViewModel>(
        [](UIPopupItemProfessionDrawViewModel& popup) {
            // Three pieces from the stack with local id 77, which comes back as the Index of the
            // requests.
            popup.DrawItem = std::make_shared<PackItem>(602006, 3, 77);
        },
        [&](DialogResult result, UIPopupItemProfessionDrawViewModel& popup) {
            // Any other answer leaves the list empty, and the check of its size then fails.
            if (result == DialogResult::OK) uses = popup.SelectResult;
        });
    hand.RunUntil([&] { return hand.IsShown("UIPopupItemProfessionDraw/btnUsed"); });
    hand.Run(1);
    hand.Tap("UIPopupItemProfessionDraw/btnUsed");
    hand.Run(1);
    ASSERT_TRUE(hand.IsShown("UIPopupItemProfessionDraw")) << "nothing was chosen yet";
    // Four taps for three pieces: the first three use them up, and the last, on row1, has to stay
    // without effect.
    for (const char* const row : {"row4", "row2", "row4", "row1"})
        hand.Tap(Format("UIPopupItemProfessionDraw/{0}/btnAdd", row));
    EXPECT_EQ("0", hand.TextOf("UIPopupItemProfessionDraw/row1/textNumber"))
        << "there are no more than three";
    hand.Tap("UIPopupItemProfessionDraw/btnUsed");
    hand.Run(1);
    // Two taps on row4 become one request with a count of 2. Requests follow the order of the
    // rows, not of the taps, and a row without a piece makes none.
    ASSERT_EQ(2u, uses.size());
    EXPECT_EQ((std::vector{77, 1, 2}), (std::vector{uses[0].Index, uses[0].Count, uses[0].Ext}));
    // The last number, Ext, is the row that was chosen.
    EXPECT_EQ((std::vector{77, 2, 4}), (std::vector{uses[1].Index, uses[1].Count, uses[1].Ext}));
}

}  // namespace
}  // namespace VelmorGames
