/*
 * Plays the game with random input from one seeded generator, so that a game's number settles its
 * dice, and then checks what is left. Monkey acts on whatever is on the screen, waits until
 * nothing is blocked and compares two texts, one built from the client's model and one from the
 * local server. MonkeyInBattle takes over its dice, game counter and log check: it seeds, gets
 * into a battle, acts until the battle stops or its deeds run out, leaves and compares. Seeding
 * has to come before the first draw, and getting into a battle of the road draws already.
 */
#include <random>

#include "battle/actors/Actor.h"
#include "battle/actors/ActorManager.h"
#include "features/lineup/UILineupViewModel.h"
#include "platform/time/Time.h"
#include "platform/ui/Button.h"
#include "session/model/Me.h"
#include "tour/Tour.h"

namespace VelmorGames {
namespace {

// Taps about without a plan while answers are late or lost and the connection breaks. Afterwards nothing is
// blocked, and the player has here what he has at the server. Each repetition plays another game:
//
//     MONKEY=17 tour --gtest_filter=Monkey.* --gtest_repeat=200 --gtest_brief=1     games 17 to 216
class Monkey : public Tour {
protected:
    // The counter is set on the first call and then grows for the whole process, whichever test
    // asks: MONKEY=17 gives 17, then 18. Without MONKEY it starts at 1. The number a test gets
    // thus depends on the tests run before it.
    static unsigned NextGame() {
        static unsigned game = std::getenv("MONKEY") ? unsigned(std::atoi(std::getenv("MONKEY"))) : 1;
        return game++;
    }
    // Gives 0 to count - 1. A count of 0 would be a division by zero, so those who pick from a
    // list check first that it has something.
    int Any(int count) { return int(m_random() % unsigned(count)); }

    // Mostly a button that can be reached.
    Vec2 SomePlace() {
        std::vector<Vec2> places;
        // Three times in four the lobby's buttons are looked at. Otherwise, or without a lobby,
        // the list stays empty and a random point is taken below.
        const SceneObject* const lobby = Any(4) ? m_platform.Find("Lobby") : nullptr;
        for (const platform::Button* const button :
             lobby ? lobby->InChildren<platform::Button>() : std::vector<platform::Button*>()) {
            const Vec2 centre = test::TestPlatform::CentreOf(button->Object());
            // A button counts only if a touch at its centre would land on something of its own,
            // which leaves out buttons covered by something else.
            const SceneObject* const hit = Input::TopmostAt(centre);
            if (hit && hit->IsUnder(button->Object())) places.push_back(centre);
        }
        return places.empty() ? m_platform.At({float(Any(1080)), float(Any(1920))})
                              : places[size_t(Any(int(places.size())))];
    }

    // One deed in twenty for each of the numbers 0 to 4, and a plain tap for the other fifteen.
    // The place is drawn even for deeds that don't use it.
    void DoSomething() {
        const Vec2 place = SomePlace();
        test::TestFinger finger = m_platform.Touch(1 + Any(2));
        switch (Any(20)) {
            case 0:
                return m_server->DropConnections();
            case 1:
                return m_platform.Key(Key::Back);
            case 2:  // held
                finger.Down(place);
                m_platform.Run(0.1f * float(Any(10)));
                finger.Up();
                return;
            case 3:  // dragged
                // The last move is measured from the first place, not from the short move before
                // it, and ends between -400 and 399 away in y.
                finger.Down(place)
                    .MoveTo(place + Vec2{0, 40})
                    .MoveTo(place + Vec2{0, float(Any(800) - 400)})
                    .Up();
                return;
            case 4:  // and waits for the answer, perhaps for too long
                // Held for 0 to 14.5 seconds. Release belongs to the same deed, so that the hold
                // doesn't reach into the next one.
                m_server->Hold();
                m_platform.Tap(place);
                m_platform.Run(0.5f * float(Any(30)));
                return m_server->Release();
            default:
                return m_platform.Tap(place);
        }
    }

    // The set sorts the lines, so the order in which either side keeps its heroes doesn't matter.
    // The format has to stay the same as in ServerHas, or equal heroes would differ.
    static std::string HereHas() {
        const Me& me = *Me::Instance();
        std::set<std::string> heroes;
        for (const auto& card : me.CardList())
            heroes.insert(
                Format("{0} of level {1}, quality {2}", card->LocalId, card->Level(), card->Quality()));
        return TextOf(me.PlayerInfo->Gold(), me.PlayerInfo->HeroExp(), me.PlayerInfo->Crystal(),
                      me.BagMaxCount, heroes);
    }
    std::string ServerHas() {
        std::string all;
        // The text leaves through a captured local, which relies on the lambda having run when Do
        // returns.
        m_server->Do([&](LocalServer::Game& game) {
            std::set<std::string> heroes;
            for (const LocalServer::Hero& hero : game.m_player.m_heroes)
                heroes.insert(
                    Format("{0} of level {1}, quality {2}", hero.m_index, hero.m_level, hero.m_quality));
            all = TextOf(game.Count(LocalServer::GOLD), game.Count(LocalServer::HERO_EXP),
                         game.Count(LocalServer::GEMS), game.HeroBagSize(), heroes);
        });
        return all;
    }
    static std::string TextOf(int64_t gold, int64_t experience, int64_t gems, int places,
                              const std::set<std::string>& heroes) {
        std::string text =
            Format("gold {0}\nexperience {1}\ngems {2}\nplaces {3}\n", gold, experience, gems, places);
        for (const std::string& hero : heroes)
            text += hero + "\n";
        return text;
    }

    // An empty log passes. Any error line without one of these three texts fails the test and is
    // printed.
    void ExpectOnlyLostConnections() const {
        for (const std::string& line : m_platform.Log.Lines(LogKind::Error)) {
            const auto tells = [&](const char* text) { return line.find(text) != std::string::npos; };
            EXPECT_TRUE(tells("Send request failed") || tells("Connector[") || tells("Abort ")) << line;
        }
    }

    // All draws come from here in one sequence, so one more draw anywhere changes the rest of a
    // game with the same number.
    std::mt19937 m_random;
};

TEST_F(Monkey, Plays) {
    constexpr int DEEDS = 300;
    const unsigned game = NextGame();
    SCOPED_TRACE(Format("game {0}", game));
    m_random.seed(game);
    EnterVillage();
    for (int i = 0; i < DEEDS; ++i) {
        DoSomething();
        // Half of the deeds are followed by 0 to 0.95 seconds of play, the others directly by the
        // next deed.
        if (Any(2)) m_platform.Run(0.05f * float(Any(20)));
    }
    m_platform.Run(30);  // what was lost is asked for again
    WaitFor("the end of all waiting", [] { return !UIViewManager::Instance()->IsBlock(); });
    if (!NetManager::IsConnected()) return;  // logged out, or asked whether to try again
    EXPECT_EQ(ServerHas(), HereHas());
    ExpectOnlyLostConnections();
}

// Somebody without patience in a battle of the road, up to its end and back to the map.
class MonkeyInBattle : public Monkey {
protected:
    // Some stage of the road, with heroes of any strength.
    void GoToSomeBattle() {
        EnterVillage();
        // Heroes and stages change at the server while the client already runs, hence the restart
        // and the second entry before a battle is chosen.
        m_server->Do([this](LocalServer::Game& game) {
            for (LocalServer::Hero& hero : game.m_player.m_heroes)
                hero.m_level = 1 + Any(80);
            // If Any gives 3, stages 510203, 510202 and 510201 are entered; if it gives 0, none
            // is. There is never a gap below the highest.
            for (int stage = Any(10); stage > 0; --stage)
                game.m_player.m_stages[510200 + stage] = {3, 1};
        });
        Restart();
        EnterVillage();
        EnterChapter();
        GoToBattle(NextStage());
    }

    static Vec2 OnScreen(const Vec3& place) {
        const Vec3 point = platform::Camera::Main()->WorldToScreen(place);
        return {point.x, point.y};
    }
    Vec2 OnField() {
        const ZoneManager& zones = *Battle()->GetZoneManager();
        const Int2 cell{Any(zones.numberOfRows), Any(zones.numberOfColumns)};
        return OnScreen(zones.ZoneToWorld(cell));
    }
    Vec2 OnSomeCard() {
        std::vector<Vec2> places;
        // The list can hold empty places, which are skipped. Without any card the field is taken.
        for (const auto& card : GameManager::GetActiveScene<BattleScene>()->GameView()->Cards()) {
            if (card) places.push_back(test::TestPlatform::CentreOf(card->Object()));
        }
        return places.empty() ? OnField() : places[size_t(Any(int(places.size())))];
    }
    Vec2 OnSomebody() {
        const std::vector<Actor*> all = Battle()->GetActorManager()->GetUpdateList();
        if (all.empty()) return OnField();
        return OnScreen(all[size_t(Any(int(all.size())))]->GetPosition() + Vec3{0, 0.3f, 0});
    }
    Vec2 OnSomeButton() {
        static constexpr const char* BUTTONS[] = {
            "UIGame/btnPutOff",  "UIGame/btnPause",          "UIGame/btnSpeed",     "UIGame/btnTakeOver",
            "UIGame/toggleAuto", "UIPopupConfirm/btnCancel", "UIPopupConfirm/btnOK"};
        // The last entry, btnOK, is left out nine times in ten and then is one of seven, so it
        // comes up once in seventy draws. Further buttons belong before it.
        const int seldomLeaves = Any(10) ? 1 : 0;
        const char* const button = BUTTONS[Any(int(std::size(BUTTONS)) - seldomLeaves)];
        return m_platform.IsShown(button) ? test::TestPlatform::CentreOf(m_platform.Find(button))
                                          : OnSomebody();
    }

    // A second finger may hold another card meanwhile.
    void DragSomeCard(bool withAnother) {
        auto finger = m_platform.Touch(1), other = m_platform.Touch(2);
        // Both cards are drawn even for one finger, and they may be the same card.
        const Vec2 from = OnSomeCard(), next = OnSomeCard(), to = OnField();
        finger.Down(from).MoveTo(from + Vec2{0, 60}).MoveTo(to);
        if (withAnother) other.Down(next).MoveTo(next + Vec2{0, 60}).MoveTo(OnField());
        // One time in four the card hangs over the field for 0 to 1.9 seconds before it is let go.
        if (!Any(4)) m_platform.Run(0.1f * float(Any(20)));
        finger.MoveTo(to).Up();
        if (withAnother) other.Up();
    }

    void DoSomethingInBattle() {
        // One draw decides: 3 to 6 tap a card, 7 to 12 a button, 13 to 16 an actor, and 17 to 39
        // drag a card, where 17 and 18 use both fingers.
        const int deed = Any(40);
        if (deed == 0) return m_server->DropConnections();
        if (deed == 1) return m_platform.Key(Key::Back);
        if (deed == 2) return Battle()->AddCost(100);
        if (deed < 7) return m_platform.Tap(OnSomeCard());
        if (deed < 13) return m_platform.Tap(OnSomeButton());
        if (deed < 17) return m_platform.Tap(OnSomebody());
        DragSomeCard(deed < 19);
    }

    bool IsBack() const {
        return m_platform.IsShown("Lobby/btnPlay") || m_platform.IsShown("UIChapter/btnBack") ||
               m_platform.IsShown("UIPVP/btnBack");
    }
    void Leave() {
        // Each round looks afresh, since one tap can bring up the next question. After 120 rounds
        // it gives up without a word, so the caller has to check IsBack.
        for (int seconds = 0; seconds < 120 && !IsBack(); ++seconds) {
            if (m_platform.IsShown("UIGameBossWarning")) m_platform.Tap(m_platform.At({540, 300}));
            if (State() == BattleState::Playing) Battle()->QuitBattle();
            for (const char* const way :
                 {"UIPopupConfirm/btnOK", "UIGameFinished/btnBack", "Entry/btnEnter"}) {
                if (m_platform.IsShown(way))
                    m_platform.Tap(test::TestPlatform::CentreOf(m_platform.Find(way)));
            }
            m_platform.Run(1);
        }
    }

    // Comes first in a test, before anything draws. The number is kept for the trace in
    // PlayToTheEnd.
    void SeedNextGame() {
        m_game = NextGame();
        m_random.seed(m_game);
    }
    void PlayToTheEnd() {
        constexpr int DEEDS = 600;
        SCOPED_TRACE(Format("game {0}", m_game));
        for (int i = 0; i < DEEDS && State() == BattleState::Playing; ++i) {
            DoSomethingInBattle();
            if (Any(2)) m_platform.Run(0.05f * float(Any(20)));
        }
        Leave();
        ASSERT_TRUE(IsBack());
        // Speed and pause are among the buttons tapped, so the time scale has to be back at 1
        // here.
        EXPECT_EQ(1, platform::Time::Scale());
        m_platform.Run(5);
        EXPECT_EQ(OwnedAtServer(), OwnedInGame());
        ExpectOnlyLostConnections();
    }

private:
    unsigned m_game = 0;
};

TEST_F(MonkeyInBattle, Fights) {
    SeedNextGame();
    GoToSomeBattle();
    PlayToTheEnd();
}
TEST_F(MonkeyInBattle, FightsARival) {
    SeedNextGame();
    EnterVillage();
    const auto rival = std::make_shared<Player>();
    rival->ID = "neighbour-3";
    OpenScreen<UILineupViewModel>([&](UILineupViewModel& lineup) {
        lineup.BattleMode = BattleMode::PVPNormal;
        lineup.TargetPlayer = rival;
    });
    WaitUntilShown("UILineup/btnFight");
    m_platform.Tap("UILineup/btnAutoFilling");
    m_platform.Tap("UILineup/btnFight");
    // PlayToTheEnd would stop at once in any other state, so the battle must have begun.
    WaitFor("the battle", [] { return State() == BattleState::Playing; });
    PlayToTheEnd();
}

}  // namespace
}  // namespace VelmorGames
