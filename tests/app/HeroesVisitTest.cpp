#include "app/Visit.h"
#include "features/cards/advance/UICardAdvanced.h"
#include "framework/services/LanguageManager.h"
#include "session/requests/HeroRequests.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

constexpr const char* TRAIN = "UICardDetails/objBtnInterfity";

// Heroes are trained and advance, with real taps. What a screen promises is what the server then does.
class Heroes : public Visit {
protected:
    // The best hero is two levels below one that opens a skill.
    void Enter(int level = 7) {
        m_server->Do([level](LocalServer::Game& game) {
            for (LocalServer::Hero& hero : game.m_player.m_heroes)
                hero.m_level = &hero == &game.m_player.m_heroes.front() ? level : 1;
        });
        EnterHero();
    }
    static std::shared_ptr<Card> Best() { return Me::Instance()->GetDescendCardListByLevel().front(); }
    int Asked(int32_t request) { return m_server->CountRequests(request); }
    test::TestFinger Hold(float seconds) {
        test::TestFinger finger = m_platform.Touch();
        finger.Down(test::TestPlatform::CentreOf(m_platform.Find(TRAIN)));
        m_platform.Run(seconds);
        return finger;
    }

    static std::string Belongings() {
        const Me& me = *Me::Instance();
        std::string all = Format("{0} {1} {2} {3}", me.PlayerInfo->Gold(), me.PlayerInfo->HeroExp(),
                                 me.PlayerInfo->Crystal(), me.BagMaxCount);
        for (const auto& card : me.CardList())
            all += Format("\n{0} {1} {2} {3}", card->LocalId, card->Level(), card->Quality(),
                          card->Equipments().size());
        return all;
    }
    // Taps one after another, of which the last one asks the server.
    template <class Request>
    void Refuse(const std::vector<std::string>& taps,
                std::initializer_list<std::pair<int, const char*>> reasons) {
        for (const auto& [code, key] : reasons) {
            SCOPED_TRACE(Format("{0}: {1}", taps.back(), code));
            const std::string before = Belongings();
            typename Request::Reply reply;
            reply.Code = static_cast<decltype(reply.Code)>(code);
            m_server->AnswerNext<typename Request::Request>(reply);
            for (const std::string& tap : taps) {
                WaitUntilShown(tap.c_str());
                m_platform.Tap(tap);
            }
            const int number = std::atoi(key);
            const std::string text =
                number ? LanguageManager::GetText(number) : LanguageManager::GetText(key);
            const auto isTold = [&](const char* place) {
                return m_platform.IsShown(place) && m_platform.TextOf(place).find(text) != std::string::npos;
            };
            WaitFor(key, [&] { return isTold("UITips") || isTold("UIPopupConfirm/txtConent"); });
            if (m_platform.IsShown("UIPopupConfirm/btnOK")) {
                WaitUntilShown("UIPopupConfirm/btnOK");
                m_platform.Tap("UIPopupConfirm/btnOK");
            }
            WaitFor("its end",
                    [&] { return !m_platform.IsShown("UITips") && !m_platform.IsShown("UIPopupConfirm"); });
            m_platform.Run(0.4f);
            EXPECT_EQ(before, Belongings());
        }
    }
};

TEST_F(Heroes, HoldingTrainsUntilASkillOpens) {
    constexpr int32_t ASKED = Protocol::C2SHeroLevelUpReq::MESSAGE_ID;
    Enter();
    test::TestFinger finger = Hold(0.3f);
    EXPECT_EQ(8, ShownLevel());
    EXPECT_EQ(0, Asked(ASKED)) << "nothing is paid before the end";
    m_platform.Run(0.5f);
    WaitUntilShown("UIPopupSkillUpgradeDetail/btnSure");
    finger.Up();
    EXPECT_EQ(9, Best()->Level());
    EXPECT_EQ(1, Asked(ASKED));
    const std::string promised = m_platform.TextOf("UIPopupSkillUpgradeDetail/upgradedPower");
    m_platform.Tap("UIPopupSkillUpgradeDetail/btnCancel");
    WaitFor("the popup's end", [&] { return !m_platform.IsShown("UIPopupSkillUpgradeDetail"); });
    m_platform.Run(0.5f);
    EXPECT_EQ(9, ShownLevel());

    m_platform.Tap(TRAIN);
    WaitUntilShown("UIPopupSkillUpgradeDetail/btnSure");
    m_platform.Tap("UIPopupSkillUpgradeDetail/btnSure");
    WaitUntilShown("UICardDetails/intensifySkillSuccessView/unlockSkillItem");
    EXPECT_EQ(10, Best()->Level());
    EXPECT_EQ(promised, std::to_string(Best()->GetPowerValue()));
    EXPECT_FALSE(m_platform.IsShown("UICardDetails/skill2/imageSkill"));
    m_platform.Tap({540, 300});
    m_platform.Run(2);
    EXPECT_FALSE(m_platform.IsShown("UICardDetails/intensifySkillSuccessView"));
    EXPECT_TRUE(m_platform.IsShown("UICardDetails/skill2/imageSkill")) << "out of the light";
    EXPECT_EQ(2, Asked(ASKED));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Heroes, AHoldEndsWithTheMoneyAndWithTheHero) {
    constexpr int32_t ASKED = Protocol::C2SHeroLevelUpReq::MESSAGE_ID;
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_items[601001] = 1500; });
    Enter(1);
    const std::string name = Best()->Name();
    // 60 for the second level, 290, 710, and then 1400.
    test::TestFinger finger = Hold(0.9f);
    WaitUntilShown("UIPopupConfirm/btnOK");
    EXPECT_THAT(m_platform.TextOf("UIPopupConfirm/txtConent"), HasSubstr("960"));
    finger.Up();
    m_platform.Tap("UIPopupConfirm/btnOK");
    m_platform.Run(0.5f);
    EXPECT_EQ(4, ShownLevel());
    EXPECT_EQ(4, Best()->Level());
    EXPECT_EQ(440, Me::Instance()->PlayerInfo->Gold());
    EXPECT_EQ(1, Asked(ASKED));

    // The next one doesn't get this one's levels.
    m_platform.Tap("UICardDetails/btnNextCard");
    m_platform.Run(0.3f);
    test::TestFinger other = Hold(0.3f);
    m_platform.Press("UICardDetails", "NextCard");
    m_platform.Run(0.5f);
    other.Up();
    m_platform.Run(0.5f);
    EXPECT_EQ(1, ShownLevel());
    EXPECT_EQ(2, Asked(ASKED));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Heroes, RefusalsAreToldAndChangeNothing) {
    Enter(2);
    Refuse<Network::CardIntensify>({TRAIN}, {{0, "101000129"},
                                             {2, "UI_MSG_NOT_ENOUGH"},
                                             {3, "UI_CARD_MSG_UPGRADE_LEVEL_LIMIT"},
                                             {4, "UI_SPIRITUALLINK_MSG_UNUPGRADE"}});
    EXPECT_EQ(2, ShownLevel());
    Refuse<Network::NetEquipEquipment>({"UICardDetails/btnAutoEquip"},
                                       {{0, "TEXT_ERROR_DATA"}, {3, "TEXT_ERROR_DATA"}});
    m_platform.Tap("UICardDetails/btnAutoEquip");
    WaitFor("the gear", [] { return Best()->Equipments().size() == 4; });
    Refuse<Network::NetUnEquipEquipment>({"UICardDetails/btnAutoRemove"}, {{0, "TEXT_ERROR_DATA"}});
    m_platform.Key(Key::Back);
    WaitUntilShown("UIPack/btnPackAdd");
    Refuse<Network::NetHeroBagBuy>(
        {"UIPack/btnPackAdd", "UIPopupPackAdd/btnSure"},
        {{0, "101000129"}, {2, "TEXT_CRYSTAL_LESS"}, {3, "UI_CARDPACK_EXTEND_LIMIT_HINT"}});
    EXPECT_EQ("100", m_platform.TextOf("UIPack/textMaxNum"));
    m_platform.Tap("UIPack/btnPackAdd");
    WaitUntilShown("UIPopupPackAdd/btnSure");
    m_platform.Tap("UIPopupPackAdd/btnSure");
    WaitFor("the places", [&] { return m_platform.TextOf("UIPack/textMaxNum") == "105"; });

    OpenScreen<UICardAdvancedViewModel>();
    WaitUntilShown("UICardAdvanced/btnAutoAdvacned");
    Refuse<Network::NetCardsAdvanced>({"UICardAdvanced/btnAutoAdvacned", "UIPopupCardAutoAdvanced/btnOk"},
                                      {{0, "101000129"}});
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Heroes, ALostAnswerRaisesNobodyTwice) {
    constexpr int32_t ASKED = Protocol::C2SHeroLevelUpReq::MESSAGE_ID;
    Enter(2);
    m_server->DropReplyTo(ASKED);
    m_platform.Tap(TRAIN);
    WaitFor("the loss", [&] { return m_platform.IsShown("UITips"); });
    WaitFor("the session", [] { return !IsServerAwaited(); });
    m_platform.Run(4);
    EXPECT_EQ(1, Asked(ASKED));
    EXPECT_EQ(3, Best()->Level());
    EXPECT_EQ(3, ShownLevel());
}

}  // namespace
}  // namespace VelmorGames
