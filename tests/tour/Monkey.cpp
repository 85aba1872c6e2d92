#include <random>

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
    static unsigned NextGame() {
        static unsigned game = std::getenv("MONKEY") ? unsigned(std::atoi(std::getenv("MONKEY"))) : 1;
        return game++;
    }
    int Any(int count) { return int(m_random() % unsigned(count)); }

    // Mostly a button that can be reached.
    Vec2 SomePlace() {
        std::vector<Vec2> places;
        const SceneObject* const lobby = Any(4) ? m_platform.Find("Lobby") : nullptr;
        for (const platform::Button* const button :
             lobby ? lobby->InChildren<platform::Button>() : std::vector<platform::Button*>()) {
            const Vec2 centre = test::TestPlatform::CentreOf(button->Object());
            const SceneObject* const hit = Input::TopmostAt(centre);
            if (hit && hit->IsUnder(button->Object())) places.push_back(centre);
        }
        return places.empty() ? Vec2{float(Any(1080)), float(Any(1920))} : places[size_t(Any(int(places.size())))];
    }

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
                finger.Down(place).MoveTo(place + Vec2{0, 40}).MoveTo(place + Vec2{0, float(Any(800) - 400)}).Up();
                return;
            case 4:  // and waits for the answer, perhaps for too long
                m_server->Hold();
                m_platform.Tap(place);
                m_platform.Run(0.5f * float(Any(30)));
                return m_server->Release();
            default:
                return m_platform.Tap(place);
        }
    }

    static std::string HereHas() {
        const Me& me = *Me::Instance();
        std::set<std::string> heroes;
        for (const auto& card : me.CardList())
            heroes.insert(Format("{0} of level {1}, quality {2}", card->LocalId, card->Level(), card->Quality()));
        return TextOf(me.PlayerInfo->Gold(), me.PlayerInfo->HeroExp(), me.PlayerInfo->Crystal(), me.BagMaxCount, heroes);
    }
    std::string ServerHas() {
        std::string all;
        m_server->Do([&](LocalServer::Game& game) {
            std::set<std::string> heroes;
            for (const LocalServer::Hero& hero : game.m_player.m_heroes)
                heroes.insert(Format("{0} of level {1}, quality {2}", hero.m_index, hero.m_level, hero.m_quality));
            all = TextOf(game.Count(LocalServer::GOLD), game.Count(LocalServer::HERO_EXP),
                         game.Count(LocalServer::GEMS), game.HeroBagSize(), heroes);
        });
        return all;
    }
    static std::string TextOf(int64_t gold, int64_t experience, int64_t gems, int places,
                              const std::set<std::string>& heroes) {
        std::string text = Format("gold {0}\nexperience {1}\ngems {2}\nplaces {3}\n", gold, experience, gems, places);
        for (const std::string& hero : heroes)
            text += hero + "\n";
        return text;
    }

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
        if (Any(2)) m_platform.Run(0.05f * float(Any(20)));
    }
    m_platform.Run(30);  // what was lost is asked for again
    WaitFor("the end of all waiting", [] { return !UIViewManager::Instance()->IsBlock(); });
    if (!NetManager::IsConnected()) return;  // logged out, or asked whether to try again
    EXPECT_EQ(ServerHas(), HereHas());
    for (const std::string& line : m_platform.Log.Lines(LogKind::Error)) {
        const auto tells = [&](const char* text) { return line.find(text) != std::string::npos; };
        EXPECT_TRUE(tells("Send request failed") || tells("Connector[") || tells("Abort ")) << line;
    }
}

}  // namespace
}  // namespace VelmorGames
