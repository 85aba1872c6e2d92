/*
 * Opens reward, new-hero and hero-choice windows on a simulated platform and checks what is shown
 * and what the callers get back. The fixture registers draws and tasks, adds the main canvas and
 * restores the views before a test body starts. A test then opens a window, lets time run, taps or
 * presses a key, lets time run again and looks objects up by their path. Results arrive through
 * callbacks that write into locals of the test, so they are read after the window has closed or
 * answered.
 */
#include "features/draws/RegisterDraws.h"
#include "features/draws/UIGetBonus.h"
#include "features/draws/UIPopupSelectCard.h"
#include "features/tasks/RegisterTasks.h"
#include "session/model/Card.h"
#include "session/model/PackItem.h"
#include "ui/WidgetFixture.h"
#include "ui/core/GainScreens.h"
#include "ui/core/Screens.h"
#include "ui/core/UIMainCanvas.h"

namespace VelmorGames {
namespace {

class GainsTest : public WidgetTest {
protected:
    static constexpr int GOLD = 601001, GEMS = 601002, BEAR = 101001;

    // Static, because it is handed to the base constructor before the fixture itself exists.
    static void Register(GameContainer& container) {
        RegisterDraws(container);
        RegisterTasks(container);  // the board on which heroes are shared
    }
    GainsTest() : WidgetTest(Register) {
        m_canvas->Add<UIMainCanvas>();
        m_views->Restore();
    }
    static std::shared_ptr<Item> Thing(int id) { return std::make_shared<PackItem>(id, 5, -1); }
    test::TestPlatform& Hand() { return m_game.m_platform; }
    int CellsIn(const char* root) { return static_cast<int>(Hand().Find(root)->Children().size()); }
    bool IsOpen() { return Hand().IsShown("UIGetBonus"); }
    // Has to return void for ASSERT_TRUE to compile. A failure there leaves this helper, while the
    // calling test goes on.
    void Open(const std::vector<std::shared_ptr<Item>>& gains, std::function<void()> closed = nullptr) {
        ShowBonus(gains, std::move(closed));
        Hand().Run(1);
        ASSERT_TRUE(IsOpen());
    }
};

TEST_F(GainsTest, RewardsAreLaidOutByTheirNumber) {
    const std::shared_ptr<Item> hero = Card::CreateFromTemplate(BEAR), gold = Thing(GOLD);
    struct Case {
        const char* m_what;
        std::vector<std::shared_ptr<Item>> m_gains;
        bool m_isLarge;
        int m_cells;
    };
    // Five gains switch to the large layout. The last case gives five gains but four cells: the
    // piece of gear counts for the choice of layout and gets no tile.
    const Case cases[] = {
        {"one hero", {hero}, false, 1},
        {"four", {gold, hero, Thing(GEMS), gold}, false, 4},
        {"five", {gold, hero, gold, hero, gold}, true, 5},
        {"what has no tile counts for the layout", {gold, gold, gold, gold, Equip::Create(310111)}, true, 4},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        Open(c.m_gains);
        // EXPECT_NE of two bools: the small layout must be shown exactly when the large one isn't
        // expected.
        EXPECT_NE(c.m_isLarge, Hand().IsShown("UIGetBonus/objModeOne"));
        EXPECT_EQ(c.m_cells,
                  CellsIn(c.m_isLarge ? "UIGetBonus/trsModeTwoItemRoot" : "UIGetBonus/trsModeOneItemRoot"));
        // Closes the window again, so that the next case starts without one.
        Hand().Key(platform::Key::Back);
        Hand().Run(1);
        EXPECT_FALSE(IsOpen());
    }
}

TEST_F(GainsTest, RewardsStayUntilTheyWereSeen) {
    int closed = 0;
    Open({Thing(GOLD)}, [&] { ++closed; });
    UIActionManager& queue = *UIActionManager::Instance();
    // Rewards that are open must survive a turn of the queue that has nothing to bring.
    queue.PopAction();
    Hand().Run(1);
    EXPECT_TRUE(IsOpen()) << "somebody looked for news and found none";

    UIScreenController::ShowPopupBonus({Thing(GEMS)});
    Hand().RunUntil([&] { return Hand().IsShown("UIPopupReward"); });
    Hand().Run(1);
    EXPECT_TRUE(IsOpen());
    // One tap is enough: after it the rewards below have closed too, and their callback has run
    // once.
    Hand().Tap({540, 300});
    Hand().Run(1);
    EXPECT_FALSE(IsOpen()) << "the last announcement lay over them";
    EXPECT_EQ(1, closed);

    // No time runs before the count is read, so with an empty list the callback has to be called
    // within ShowBonus itself.
    ShowBonus({}, [&] { ++closed; });
    EXPECT_EQ(2, closed) << "nothing to show";
}

TEST_F(GainsTest, OnlyGreatHeroesAreOfferedToFriends) {
    int done = 0;
    OpenScreen<UIGetNewHeroViewModel>([&](UIGetNewHeroViewModel& screen) {
        screen.CardList = {Card::CreateFromTemplate(LION), Card::CreateFromTemplate(103009),
                           Card::CreateFromTemplate(BEAR)};
        screen.CloseAction = [&] { ++done; };
    });
    Hand().Run(1);
    std::string seen;
    // Back moves on to the next hero, and after the third the window is gone, which ends the loop.
    // A name is followed by a plus where the share button is shown and by a comma where it isn't.
    for (; Hand().IsShown("UIGetNewHero"); Hand().Run(1)) {
        seen +=
            Hand().TextOf("UIGetNewHero/textName") + (Hand().IsShown("UIGetNewHero/btnShare") ? " + " : ", ");
        // CloseAction belongs to the whole list, so it mustn't run between two heroes.
        EXPECT_EQ(0, done);
        Hand().Key(platform::Key::Back);
    }
    EXPECT_EQ("Leandro + Fenn, Bruna + ", seen);
    EXPECT_EQ(1, done);
}

TEST_F(GainsTest, NobodyIsChosenUnseen) {
    DialogResult answer = DialogResult::None;
    std::shared_ptr<Card> chosen;
    AskPopup<UIPopupSelectCardViewModel>(
        [](UIPopupSelectCardViewModel& popup) {
            // Heroes of two friends may have the same number.
            for (const int id : {BEAR, LION, LION})
                popup.CardList.Add(std::make_shared<UICardItemViewModel>(Card::CreateFromTemplate(id)));
        },
        [&](DialogResult result, UIPopupSelectCardViewModel& popup) {
            answer = result;
            chosen = popup.SelectedCard;
        });
    // The rows appear some time after the window was asked for, and a tap needs its row to be
    // there.
    Hand().RunUntil([&] { return Hand().IsShown("UIPopupSelectCard/rows/2"); });
    Hand().Run(1);
    const auto isMarked = [&](const char* row) {
        return Hand().IsShown(Format("rows/{0}/objSelected", row));
    };
    Hand().Tap("UIPopupSelectCard/rows/1");
    EXPECT_TRUE(isMarked("1"));
    EXPECT_FALSE(isMarked("2"));
    // The filter takes away the earlier choice: OK then leaves the window open until a row that is
    // still in sight has been tapped.
    Hand().Press("UIPopupSelectCard/filterControl", "FilterProfession", 3);
    EXPECT_FALSE(Hand().IsShown("rows/2")) << "the bear has gone";
    Hand().Tap("UIPopupSelectCard/btnOK");
    Hand().Run(0.3f);
    EXPECT_TRUE(Hand().IsShown("UIPopupSelectCard")) << "who was chosen before may be out of sight";
    Hand().Tap("UIPopupSelectCard/rows/0");
    Hand().Tap("UIPopupSelectCard/btnOK");
    Hand().Run(1);
    EXPECT_EQ(DialogResult::Yes, answer);
    // Stops here if no card came back, as the next line dereferences it.
    ASSERT_TRUE(chosen);
    EXPECT_EQ(LION, chosen->ConfigId);
}

}  // namespace
}  // namespace VelmorGames
