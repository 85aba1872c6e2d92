/*
 * Plays through what can happen to a hero, against the local server: training, gear, artifacts,
 * advancing at the forge, the bag and leaving. The fixture prepares heroes on the server, enters
 * the game and works the screens by their paths. The tests then compare what a screen shows, what
 * the client's model holds and how many requests the server has counted. Refusals come from
 * replies prepared in advance, and lost answers from replies that the server is told to drop.
 */
#include "app/Visit.h"
#include "features/cards/UIPack.h"
#include "features/cards/advance/AdvanceViews.h"
#include "features/cards/advance/UICardAdvanced.h"
#include "features/cards/items/UIItemPack.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/RecyclingList.h"
#include "session/requests/HeroRequests.h"
#include "ui/widgets/LabelTextX.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr const char* TRAIN = "UICardDetails/objBtnInterfity";

// Heroes are trained and advance, with real taps. What a screen promises is what the server then does.
class Heroes : public Visit {
protected:
    // The best hero is two levels below one that opens a skill.
    void Enter(int level = 7) {
        // The levels are set on the server before the player goes in, so the client starts with
        // them. The comparison is by address: only the first hero gets the level, even if another
        // has the same id.
        m_server->Do([level](LocalServer::Game& game) {
            for (LocalServer::Hero& hero : game.m_player.m_heroes)
                hero.m_level = &hero == &game.m_player.m_heroes.front() ? level : 1;
        });
        EnterHero();
    }
    // Sorted anew at each call, so it can be another card once levels have changed or somebody has
    // left. A test that follows one hero for long keeps his LocalId instead. There has to be at
    // least one card.
    static std::shared_ptr<Card> Best() { return Me::Instance()->GetDescendCardListByLevel().front(); }
    int Asked(int32_t request) { return m_server->CountRequests(request); }
    // The finger comes back still pressed, and the caller ends the hold with Up. In these tests
    // 0.3 seconds show one level more and 0.6 seconds show three.
    test::TestFinger Hold(float seconds) {
        test::TestFinger finger = m_platform.Touch();
        finger.Down(test::TestPlatform::CentreOf(m_platform.Find(TRAIN)));
        m_platform.Run(seconds);
        return finger;
    }

    void Leave(const char* screen) {
        m_platform.Key(Key::Back);
        WaitFor(screen, [&] { return !m_platform.IsShown(screen); });  // its end
        m_platform.Run(0.5f);
    }
    // Drags the list until the first hero like that can be tapped. False when there is none.
    template <class IsWanted>
    bool TapHero(const UICardAdvancedViewModel& model, const IsWanted& isWanted) {
        // The position in the model's collection is used as the index in the list, so the hero is
        // found here first and only then looked for on the screen.
        const auto& heroes = model.CardItemCollection.Items();
        const auto wanted = std::ranges::find_if(heroes, isWanted);
        if (wanted == heroes.end()) return false;
        const SceneObject* const list = m_platform.Find("UICardAdvanced/uiCardAdvanceList");
        const Vec2 middle = test::TestPlatform::CentreOf(list);
        for (int i = 0; i < 20; ++i) {
            // There may be no cell for a hero who is scrolled away, and a cell may also lie
            // outside the visible part. Its centre has to be inside the list's rectangle, or the
            // tap would land on something else.
            const SceneObject* const cell = list->Get<UICardAdvanceList>()->GetTransformFormIndex(
                static_cast<int>(wanted - heroes.begin()));
            if (cell && list->Rect()->ScreenRect().Contains(test::TestPlatform::CentreOf(cell))) {
                m_platform.Tap(cell);
                m_platform.Run(0.1f);
                return true;
            }
            // Every drag goes the same way by 230 at most, and the second afterwards lets the list
            // come to rest before the cell is looked for again. Twenty drags cover 4600 at most; a
            // hero further away gives false, just like one who isn't there.
            m_platform.Touch().Down(middle).MoveTo(middle + Vec2{0, 30}).MoveTo(middle + Vec2{0, 230}).Up();
            m_platform.Run(1);
        }
        return false;
    }
    // The first with a red dot, helped by whoever fits.
    std::shared_ptr<UICardItemViewModel> ChooseForAdvance() {
        const auto model = GameKernel::Container().Resolve<UICardAdvancedController>()->Model();
        EXPECT_TRUE(TapHero(*model, [](const auto& hero) { return hero->ShowNewNotice(); }));
        // The condition is asked anew after each tap, since choosing one helper can change who
        // still fits. The loop ends only when no listed hero has the effect any more, so a tap has
        // to take it from somebody.
        while (TapHero(*model, [](const auto& hero) { return hero->PlayEffectProperty.Value(); })) {
        }
        return model->AdvancedCardProperty.Value();
    }
    void Confirm() {
        m_platform.Tap("UICardAdvanced/advancedPreview/btnSure");
        // The question isn't asked for every advance, so either outcome ends the wait. When it is
        // asked, this returns right after the answer to it, and the caller has to wait for the
        // result himself.
        WaitFor("the question or the answer", [&] {
            return m_platform.IsShown("UIPopupConfirm/btnOK") ||
                   m_platform.IsShown("UICardAdvanced/advancedSuccessView");
        });
        if (m_platform.IsShown("UIPopupConfirm/btnOK")) {
            WaitUntilShown("UIPopupConfirm/btnOK");
            m_platform.Tap("UIPopupConfirm/btnOK");
        }
    }
    void Advance() {
        const auto chosen = ChooseForAdvance();
        // Copied before the advance, because the chosen view model follows its card: its Quality
        // is already the new one afterwards, and quality + 1 would then compare with the wrong
        // number.
        const int localId = chosen->CardLocalId, quality = chosen->Quality;
        m_platform.Tap("UICardAdvanced/btnAdvacned");
        WaitUntilShown("UICardAdvanced/advancedPreview/btnSure");
        // The five numbers stand in a fixed order: power, highest level, health, attack, defence.
        // The list built from the card below has to keep it. The space after each one keeps 1 and
        // 23 apart from 12 and 3.
        std::string promised;
        for (const char* const number : {"next0", "next1", "next2", "next3", "next4"})
            promised += m_platform.TextOf(std::string("UICardAdvanced/advancedPreview/") + number) + " ";
        Confirm();
        WaitUntilShown("UICardAdvanced/advancedSuccessView");
        const Card& card = *Me::Instance()->GetCardByLocalId(localId);
        EXPECT_EQ(quality + 1, card.Quality());
        std::string is;
        for (const int64_t number :
             {card.GetPowerValue(), card.MaxLevel(), card.GetPropertieValue(PropertyType::Hp),
              card.GetPropertieValue(PropertyType::Attack), card.GetPropertieValue(PropertyType::Defence)})
            is += LabelTextX::Format(number) + " ";
        EXPECT_EQ(promised, is);
        m_platform.Tap({540, 100});
        m_platform.Run(0.5f);
        // Not every advance brings a reward, so the popup is closed only if it has come. Left
        // open, it would cover the forge for the steps that follow.
        if (m_platform.IsShown("UIPopupReward")) CloseRewards();
        EXPECT_FALSE(m_platform.IsShown("UICardAdvanced/objRoot"));
    }

    static std::string Belongings() {
        const Me& me = *Me::Instance();
        // Puts what the player owns into one text, so that two moments can be compared with a
        // single EXPECT_EQ and a failure shows the difference. A hero counts with his id, level,
        // quality and number of pieces of gear, but not with which pieces they are.
        std::string all = Format("{0} {1} {2} {3}", me.PlayerInfo->Gold(), me.PlayerInfo->HeroExp(),
                                 me.PlayerInfo->Crystal(), me.BagMaxCount);
        // An item whose GetItemCount differs from the count in the pack is left out. The
        // currencies that matter here are already at the start of the text.
        for (const auto& [id, item] : me.PackList())
            if (me.GetItemCount(id) == item->Count)
                all += Format(" {0}x{1}", id, item->Count);  // no currency
        for (const auto& [id, isTaken] : me.HandBookList())
            if (isTaken) all += Format(" {0}", id);
        for (const auto& card : me.CardList())
            all += Format("\n{0} {1} {2} {3}", card->LocalId, card->Level(), card->Quality(),
                          card->Equipments().size());
        return all;
    }
    // Taps one after another, of which the last one asks the server.
    template <class Request>
    void Refuse(const std::vector<std::string>& taps,
                std::initializer_list<std::pair<int, const char*>> reasons) {
        // Each reason goes through all the taps from the first one on. A refusal therefore has to
        // leave the player where the first button can be tapped again.
        for (const auto& [code, key] : reasons) {
            SCOPED_TRACE(Format("{0}: {1}", taps.back(), code));
            const std::string before = Belongings();
            typename Request::Reply reply;
            reply.Code = static_cast<decltype(reply.Code)>(code);
            // The reply has to be waiting before the taps, since the last of them sends the
            // request that it answers.
            m_server->AnswerNext<typename Request::Request>(reply);
            for (const std::string& tap : taps) {
                WaitUntilShown(tap.c_str());
                m_platform.Tap(tap);
            }
            // A key is either a number or a name, and atoi tells them apart: "101000129" gives its
            // number, while "UI_MSG_NOT_ENOUGH" gives 0 and is looked up as a text.
            const int number = std::atoi(key);
            const std::string text =
                number ? LanguageManager::GetText(number) : LanguageManager::GetText(key);
            const auto isTold = [&](const char* place) {
                return m_platform.IsShown(place) && m_platform.TextOf(place).find(text) != std::string::npos;
            };
            // Some refusals are told in a passing hint and others in a popup with a button. Both
            // places are accepted, as long as the expected text is part of what they say.
            WaitFor(key, [&] { return isTold("UITips") || isTold("UIPopupConfirm/txtConent"); });
            if (m_platform.IsShown("UIPopupConfirm/btnOK")) {
                WaitUntilShown("UIPopupConfirm/btnOK");
                m_platform.Tap("UIPopupConfirm/btnOK");
            }
            // The message has to be gone before the next round, or its text could be taken for the
            // answer to the next reply. Only then are the belongings compared.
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
    // Down and up follow each other with no time between them. The screen goes from 7 to 8 at
    // once, before the server has answered anything.
    m_platform.Press("UICardDetails", "OnPointDown");
    m_platform.Press("UICardDetails", "OnPointUp");
    EXPECT_EQ(8, ShownLevel()) << "only to be looked at";
    test::TestFinger finger = Hold(0.3f);
    EXPECT_EQ(8, ShownLevel());
    EXPECT_EQ(0, Asked(ASKED)) << "nothing is paid before the end";
    m_platform.Run(0.5f);
    // The hold stops by itself at 9, because level 10 opens a skill and is asked about first. Two
    // levels have gone into one request.
    WaitUntilShown("UIPopupSkillUpgradeDetail/btnSure");
    finger.Up();
    EXPECT_EQ(9, Best()->Level());
    EXPECT_EQ(1, Asked(ASKED));
    // Read now, while the popup is open, and compared with the real power once level 10 has been
    // reached.
    const std::string promised = m_platform.TextOf("UIPopupSkillUpgradeDetail/upgradedPower");
    m_platform.Tap("UIPopupSkillUpgradeDetail/btnCancel");
    WaitFor("the popup's end", [&] { return !m_platform.IsShown("UIPopupSkillUpgradeDetail"); });
    m_platform.Run(0.5f);
    EXPECT_EQ(9, ShownLevel());

    // Cancelling has only put the question off: at level 9 the next tap brings it up again.
    m_platform.Tap(TRAIN);
    WaitUntilShown("UIPopupSkillUpgradeDetail/btnSure");
    m_platform.Tap("UIPopupSkillUpgradeDetail/btnSure");
    WaitUntilShown("UICardDetails/intensifySkillSuccessView/unlockSkillItem");
    EXPECT_EQ(10, Best()->Level());
    EXPECT_EQ(promised, std::to_string(Best()->GetPowerValue()));
    // The new skill stays hidden on the page while the success view shows it, and appears there
    // once that view has closed.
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
    // The hold pays 60 + 290 + 710 = 1060 of the 1500 and leaves 440. The fifth level costs 1400,
    // so 1400 - 440 = 960 are missing, and that is the number the popup has to name.
    EXPECT_THAT(m_platform.TextOf("UIPopupConfirm/txtConent"), HasSubstr("960"));
    finger.Up();
    m_platform.Tap("UIPopupConfirm/btnOK");
    m_platform.Run(0.5f);
    EXPECT_EQ(4, ShownLevel());
    EXPECT_EQ(4, Best()->Level());
    EXPECT_EQ(440, Me::Instance()->PlayerInfo->Gold());
    // All three levels were sent as one request, although the money ended the hold before the
    // finger was lifted.
    EXPECT_EQ(1, Asked(ASKED));

    // The next one doesn't get this one's levels, nor what they have brought.
    EXPECT_TRUE(m_platform.IsShown("UICardDetails/attrUp"));
    m_platform.Tap("UICardDetails/btnNextCard");
    EXPECT_FALSE(m_platform.IsShown("UICardDetails/attrUp"));
    m_platform.Run(0.3f);
    test::TestFinger other = Hold(0.3f);
    // The hero is changed while the finger is still down. The level gained so far is sent for the
    // one who was trained, which makes the second request, and the one now shown stays at 1.
    m_platform.Press("UICardDetails", "NextCard");
    m_platform.Run(0.5f);
    other.Up();
    m_platform.Run(0.5f);
    EXPECT_EQ(1, ShownLevel());
    EXPECT_EQ(2, Asked(ASKED));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Heroes, WhoeverCanTrainNoMoreIsLedToTheForge) {
    m_server->Do([](LocalServer::Game& game) {
        LocalServer::Hero& best = game.m_player.m_heroes.front();
        // The limit comes from the table row of the hero's own quality, so he starts exactly as
        // high as he can get and the page offers the forge in place of training.
        best.m_level = game.m_tables.m_heroClasses.Find(best.m_quality)->LevelLimit;
    });
    EnterHeroes();
    m_platform.Tap("UIPack/cards/card/icon");
    WaitUntilShown("UICardDetails/btnAdvanced");
    EXPECT_FALSE(m_platform.IsShown(TRAIN));
    m_platform.Tap("UICardDetails/btnAdvanced");
    WaitUntilShown("UICardAdvanced/cells/cardIcon");
}

TEST_F(Heroes, AHoldBelongsToOneFingerAndOneHero) {
    constexpr int32_t ASKED = Protocol::C2SHeroLevelUpReq::MESSAGE_ID;
    Enter(1);
    const Vec2 train = test::TestPlatform::CentreOf(m_platform.Find(TRAIN));
    // A second finger taps while the first one may still be holding. Neither its press nor its
    // release may begin, speed up or end the first finger's hold.
    const auto other = [&](const char* button) {
        m_platform.Touch(2).Down(test::TestPlatform::CentreOf(m_platform.Find(button))).Up();
    };
    test::TestFinger finger = Hold(0.1f);
    other(TRAIN);
    m_platform.Run(0.3f);
    other(TRAIN);
    m_platform.Run(0.2f);
    // 0.1 + 0.3 + 0.2 seconds make three levels, from 1 to 4, as if the second finger had never
    // tapped.
    EXPECT_EQ(4, ShownLevel());
    EXPECT_EQ(0, Asked(ASKED)) << "the first finger is still there";
    finger.Up();
    m_platform.Run(0.2f);
    EXPECT_EQ(4, Best()->Level());
    EXPECT_EQ(1, Asked(ASKED));
    platform::Input::SendButton(1, true, train);
    m_platform.Run(0.5f);
    platform::Input::SendButton(1, false, train);
    m_platform.Run(0.2f);
    EXPECT_EQ(1, Asked(ASKED)) << "the mouse's other button";

    // Pressed for the one, let go on the other.
    finger.Down(train);
    // No time runs between pressing, changing the hero and letting go. Nobody may be trained by
    // this, neither the one who was pressed nor the one under the finger at the end, so the count
    // stays at 1.
    other("UICardDetails/btnNextCard");
    finger.Up();
    m_platform.Run(0.5f);
    EXPECT_EQ(1, Asked(ASKED));
    m_platform.Tap("UICardDetails/btnPrevCard");
    finger.Down(train);
    m_platform.Run(0.3f);
    // The hero vanishes in the middle of his own training. His levels have nobody to go to any
    // more, so no request is sent and the page moves on to another hero at his real level.
    Me::Instance()->RemCard(Best()->LocalId);
    m_platform.Run(0.5f);
    finger.Up();
    m_platform.Run(0.5f);
    EXPECT_EQ(Best()->Name(), m_platform.TextOf("UICardDetails/textName")) << "somebody else shows";
    EXPECT_EQ(1, ShownLevel());
    EXPECT_EQ(1, Asked(ASKED));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());

    finger.Down(train);
    m_platform.Run(0.3f);
    // During a hold the new levels exist only on the screen. When the connection breaks before
    // they are sent, the page has to fall back to the level that the server knows.
    m_server->DropConnections();
    m_platform.Run(0.5f);
    EXPECT_EQ(1, ShownLevel()) << "nobody hears of the levels";
    finger.Up();
}

TEST_F(Heroes, TheBagShowsWhoIsThere) {
    EnterHeroes();
    const auto model = GameKernel::Container().Resolve<UIPackController>()->Model();
    const auto shown = [&](auto field) {
        // A set keeps each value once. ElementsAre(3) therefore holds only if somebody is shown
        // and all who are shown have that value; an empty list would fail.
        std::set<int> values;
        for (const auto& hero : model->CardItemCollection)
            values.insert(std::invoke(field, *hero));
        return values;
    };
    const int all = model->CardItemCollection.Count();
    m_platform.Tap("UIPack/filterControl/faction3");
    EXPECT_THAT(shown(&UICardItemViewModel::Faction), ElementsAre(3));
    m_platform.Tap("UIPack/filterControl/btnSwitch");
    EXPECT_EQ(all, model->CardItemCollection.Count());
    m_platform.Tap("UIPack/filterControl/profession2");
    EXPECT_THAT(shown(&UICardItemViewModel::Profession), ElementsAre(2));
    EXPECT_TRUE(m_platform.IsShown("UIPack/filterControl/professionChosen2"));

    // Two join, of whom one has that profession, and one leaves.
    const int guards = model->CardItemCollection.Count();
    const auto join = [](int hero, int localId) {
        const std::shared_ptr<Card> card = Card::CreateFromTemplate(hero);
        card->LocalId = localId;
        Me::Instance()->AddCard(card);
    };
    join(102001, 901);
    join(103002, 902);
    m_platform.Run(0.1f);
    // The filter stays in force for newcomers: the list grows by one although two have joined,
    // while the number in textCurNum counts everybody. When 901 leaves, both go down by one, so he
    // was the one who passed the filter.
    EXPECT_EQ(guards + 1, model->CardItemCollection.Count());
    EXPECT_EQ(std::to_string(all + 2), m_platform.TextOf("UIPack/textCurNum"));
    Me::Instance()->RemCard(901);
    m_platform.Run(0.1f);
    EXPECT_EQ(guards, model->CardItemCollection.Count());
    EXPECT_EQ(std::to_string(all + 1), m_platform.TextOf("UIPack/textCurNum"));

    // Whoever comes back sees everybody. A skill's tooltip outlives a double tap and is left before its screen.
    m_platform.Tap("UIPack/cards/card/icon");
    WaitUntilShown("UICardDetails/skill1");
    const Vec2 skill = test::TestPlatform::CentreOf(m_platform.Find("UICardDetails/skill1"));
    m_platform.Tap(skill);
    m_platform.Tap(skill);
    WaitUntilShown("UICardDetails/SkillTooltip");
    // The back key takes only the tooltip away. The hero's page has to stay open, as the next tap
    // goes to another skill on it.
    m_platform.Key(Key::Back);
    m_platform.Run(0.5f);
    EXPECT_FALSE(m_platform.IsShown("SkillTooltip"));
    m_platform.Tap("UICardDetails/skill2");
    WaitUntilShown("UICardDetails/SkillTooltip");
    m_platform.Tap({540, 1500});
    m_platform.Run(0.1f);
    EXPECT_FALSE(m_platform.IsShown("SkillTooltip"));
    Leave("UICardDetails");
    // Leaving the hero's page has reset the filter, so the list holds everybody again: those from
    // the start and 902, who has stayed.
    EXPECT_EQ(all + 1, model->CardItemCollection.Count());
    EXPECT_TRUE(m_platform.IsShown("UIPack/filterControl/professionChosen0"));

    // One purchase below GetCountPriceMax already counts as the end, so the button answers with a
    // hint and no popup opens.
    Me::Instance()->TotalBagBuyCount = ConfigManager::Instance().GetCountPriceMax() - 1;
    m_platform.Tap("UIPack/btnPackAdd");
    m_platform.Run(0.2f);
    EXPECT_THAT(m_platform.TextOf("UITips"), HasSubstr("any bigger"));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

// The way to an artifact leads from a hero's page into a battle.
TEST_F(Heroes, ABattleLeadsBackToTheSameHero) {
    EnterHero();
    m_platform.Tap("UICardDetails/btnNextCard");
    m_platform.Run(0.1f);
    const std::string name = m_platform.TextOf("UICardDetails/textName");
    OpenScreen("UISurvivalChallenge");
    WaitUntilShown("UISurvivalChallenge/btnBack");
    // The screens are torn down and built again, as they are around a battle. The hero's page lies
    // under the challenge and has to remember whom it showed.
    UIViewManager::Instance()->SaveAndRelease();
    UIViewManager::Instance()->Restore();
    WaitUntilShown("UISurvivalChallenge/btnBack");
    m_platform.Tap("UISurvivalChallenge/btnBack");
    WaitUntilShown("UICardDetails/objBtnInterfity");
    EXPECT_EQ(name, m_platform.TextOf("UICardDetails/textName"));
    // Without this the test would also pass if the page had simply opened at the best hero, which
    // is where it starts.
    EXPECT_NE(name, Best()->Name());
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
    // After the prepared refusals the same button reaches the server's own answer, and the four
    // pieces give the removal below something to take off.
    m_platform.Tap("UICardDetails/btnAutoEquip");
    WaitFor("the gear", [] { return Best()->Equipments().size() == 4; });
    Refuse<Network::NetUnEquipEquipment>({"UICardDetails/btnAutoRemove"}, {{0, "TEXT_ERROR_DATA"}});
    const Vec2 off = test::TestPlatform::CentreOf(m_platform.Find("UICardDetails/btnAutoRemove"));
    // The second tap comes when the gear is already off or on its way off. It must not lead to a
    // request that the server would refuse with a hint.
    for (int i = 0; i < 2; ++i) {
        m_platform.Tap(off);
        m_platform.Run(0.2f);
    }
    EXPECT_TRUE(Best()->Equipments().empty());
    EXPECT_FALSE(m_platform.IsShown("UITips")) << "a double tap is one";
    m_platform.Key(Key::Back);
    WaitUntilShown("UIPack/btnPackAdd");
    Refuse<Network::NetHeroBagBuy>(
        {"UIPack/btnPackAdd", "UIPopupPackAdd/btnSure"},
        {{0, "101000129"}, {2, "TEXT_CRYSTAL_LESS"}, {3, "UI_CARDPACK_EXTEND_LIMIT_HINT"}});
    // After three refusals the bag still has its 100 places; the purchase that follows then adds
    // five.
    EXPECT_EQ("100", m_platform.TextOf("UIPack/textMaxNum"));
    m_platform.Tap("UIPack/btnPackAdd");
    WaitUntilShown("UIPopupPackAdd/btnSure");
    m_platform.Tap("UIPopupPackAdd/btnSure");
    WaitFor("the places", [&] { return m_platform.TextOf("UIPack/textMaxNum") == "105"; });

    OpenScreen<UICardAdvancedViewModel>();
    WaitUntilShown("UICardAdvanced/btnAutoAdvacned");
    ChooseForAdvance();
    // The preview is opened once, outside Refuse, which taps only its confirm button. It has to
    // stay open through all three refusals for that to work.
    m_platform.Tap("UICardAdvanced/btnAdvacned");
    Refuse<Network::NetCardAdvanced>(
        {"UICardAdvanced/advancedPreview/btnSure"},
        {{0, "101000129"}, {2, "UI_MSG_NOT_ENOUGH"}, {3, "TEXT_CARD_ADVANCE_MAX_QUALITY"}});
    m_platform.Tap("UICardAdvanced/advancedPreview/btnCancel");
    EXPECT_TRUE(m_platform.IsShown("UICardAdvanced/objRoot")) << "they are still chosen";
    m_platform.Tap("UICardAdvanced/btnHelp");
    WaitUntilShown("UIPopupHelp/btnClose");
    m_platform.Tap("UIPopupHelp/btnClose");
    m_platform.Run(0.5f);
    Refuse<Network::NetCardsAdvanced>({"UICardAdvanced/btnAutoAdvacned", "UIPopupCardAutoAdvanced/btnOk"},
                                      {{0, "101000129"}});
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Heroes, ALostAnswerRaisesNobodyTwice) {
    constexpr int32_t ASKED = Protocol::C2SHeroLevelUpReq::MESSAGE_ID;
    Enter(2);
    const int64_t gold = Me::Instance()->PlayerInfo->Gold();
    // The server does its work and only the answer is lost. The client asks again by itself, which
    // explains the second request.
    m_server->DropReplyTo(ASKED);
    m_platform.Tap(TRAIN);
    WaitFor("it again", [&] { return Asked(ASKED) == 2; });
    WaitFor("the session", [] { return !IsServerAwaited(); });
    m_platform.Run(0.2f);
    EXPECT_FALSE(m_platform.IsShown("UITips")) << "nothing went wrong";
    EXPECT_EQ(3, Best()->Level());
    EXPECT_EQ(3, ShownLevel());
    // Level 3 is paid once with 290. Had the repeated request counted as a new one, the hero would
    // be at 4 and another 710 would be gone.
    EXPECT_EQ(gold - 290, Me::Instance()->PlayerInfo->Gold());
}

TEST_F(Heroes, AdvanceAsTheyWerePromised) {
    EnterVillage();
    m_platform.Tap("Signs/forge");
    WaitUntilShown("UICardAdvanced/cells/cardIcon");
    ChooseForAdvance();
    m_platform.Tap("UICardAdvanced/cross");
    m_platform.Run(0.2f);
    // The cross takes back the whole choice, so Advance can start from nothing and choose again.
    EXPECT_FALSE(m_platform.IsShown("UICardAdvanced/objRoot")) << "nobody is chosen";
    Advance();
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Heroes, TheForgeFollowsWhatHappensMeanwhile) {
    constexpr int32_t ASKED = Protocol::C2SHeroBreakthroughReq::MESSAGE_ID;
    EnterVillage();
    m_platform.Tap("Signs/forge");
    WaitUntilShown("UICardAdvanced/cells/cardIcon");
    const auto model = GameKernel::Container().Resolve<UICardAdvancedController>()->Model();
    ChooseForAdvance();
    m_platform.Tap("UICardAdvanced/btnAdvacned");
    WaitUntilShown("UICardAdvanced/advancedPreview/btnSure");
    // A helper disappears while the preview is open. Confirming must then close it and clear the
    // choice without asking the server, as the price can't be paid any more.
    Me::Instance()->RemCard(model->HelperIds().front());
    m_platform.Tap("UICardAdvanced/advancedPreview/btnSure");
    m_platform.Run(0.1f);
    EXPECT_FALSE(m_platform.IsShown("UICardAdvanced/advancedPreview")) << "a helper has gone";
    EXPECT_EQ(nullptr, model->AdvancedCardProperty.Value());
    EXPECT_EQ(0, Asked(ASKED));

    const auto chosen = ChooseForAdvance();
    const int quality = chosen->Quality;
    m_platform.Tap("UICardAdvanced/btnAdvacned");
    WaitUntilShown("UICardAdvanced/advancedPreview/btnSure");
    // Unlike training, an advance isn't sent again when its answer is lost. The player gets a
    // hint, and the count stays at 1.
    m_server->DropReplyTo(ASKED);
    Confirm();
    WaitFor("the hint", [&] {
        return m_platform.IsShown("UITips") &&
               m_platform.TextOf("UITips") == LanguageManager::GetText("NETWORK_WAS_LOST");
    });
    EXPECT_EQ(1, Asked(ASKED)) << "he would have been paid for twice";
    // The advance did happen on the server, and the client learns of it without the lost answer:
    // the view model chosen before shows the new quality.
    EXPECT_EQ(quality + 1, chosen->Quality);
    EXPECT_FALSE(m_platform.IsShown("UICardAdvanced/advancedPreview"));
}

// All that the player can do for his heroes, one after another, and still there the next day.
TEST_F(Heroes, GrowOnEveryWayAndStayAsTheyAre) {
    m_server->Do([](LocalServer::Game& game) {
        // Somebody who can go back: he is there twice, and better.
        LocalServer::Changes changes;
        game.m_player.m_heroes.front().m_quality = 8;
        // The second one is a copy by id with a higher quality. He is added before Enter sets the
        // levels, so he begins at 1 and the first hero stays the best.
        game.AddHero(game.m_player.m_heroes.front().m_id, changes).m_quality = 9;
    });
    Enter(8);
    // The id is kept because later steps change levels and remove cards. The lambda below looks
    // the card up at each call and so sees its present state.
    const int best = Best()->LocalId;
    const auto hero = [&] { return Me::Instance()->GetCardByLocalId(best); };
    {
        test::TestFinger finger = Hold(0.5f);  // past the level that opens a skill
        WaitUntilShown("UIPopupSkillUpgradeDetail/btnSure");
        finger.Up();
    }
    m_platform.Tap("UIPopupSkillUpgradeDetail/btnSure");
    WaitUntilShown("UICardDetails/intensifySkillSuccessView");
    m_platform.Tap({540, 300});
    m_platform.Run(1);
    // The count so far: the long hold went from 8 to 9 and stopped, the confirmed popup gave 10,
    // and this short hold gives 11.
    Hold(0.3f).Up();
    WaitFor("more levels", [&] { return hero()->Level() == 11; });

    m_platform.Tap("UICardDetails/btnAutoEquip");
    WaitFor("the gear", [&] { return hero()->Equipments().size() == 4; });
    m_platform.Run(0.3f);
    m_platform.Tap("UICardDetails/gear1/icon");
    WaitUntilShown("UICardDetails/equipDetailsView/btnIntensify");
    m_platform.Tap("UICardDetails/equipDetailsView/btnIntensify");
    WaitUntilShown("UIEquipIntensify/btnFill");
    m_platform.Tap("UIEquipIntensify/btnFill");
    m_platform.Tap("UIEquipIntensify/btnSubmit");
    // Slot 1 is the piece whose icon was tapped as gear1. A level above 0 shows that the material
    // filled in has been used up for it.
    WaitFor("the forged sword", [&] { return hero()->GetEquipBySlot(1)->Level() > 0; });
    Leave("UIEquipIntensify");

    m_platform.Tap("UICardDetails/artifact");
    WaitUntilShown("UIPopupArtifactList/objBtnEquip");
    m_platform.Tap("UIPopupArtifactList/arifactIcon");
    WaitUntilShown("UIPopupArtifactDetail/txtEffect");  // what it does, before it is chosen
    // A look from the list gives only the description. The buttons belong to an artifact that the
    // hero already wears, as in the second visit below.
    EXPECT_FALSE(m_platform.IsShown("UIPopupArtifactDetail/objButtons"));
    m_platform.Key(Key::Back);
    m_platform.Run(0.5f);
    m_platform.Tap("UIPopupArtifactList/objBtnEquip");
    WaitFor("the artifact", [&] { return hero()->GetArtifact() != nullptr; });
    WaitFor("the popup's end", [&] { return !m_platform.IsShown("UIPopupArtifactList"); });
    m_platform.Run(0.5f);
    m_platform.Tap("UICardDetails/artifact");
    WaitUntilShown("UIPopupArtifactDetail/objBtnEnhance");
    m_platform.Tap("UIPopupArtifactDetail/objBtnEnhance");
    WaitUntilShown("UIArtifactEnhance/btnEnhance");
    m_platform.Tap("UIArtifactEnhance/btnEnhance");
    WaitUntilShown("UIArtifactEnhance/objSuccessView");
    EXPECT_EQ(2, hero()->GetArtifact()->Star());
    m_platform.Tap("UIArtifactEnhance/objSuccessView");
    m_platform.Run(0.5f);
    Leave("UIArtifactEnhance");
    Leave("UICardDetails");

    m_platform.Tap("UIPack/tabIllustrated");
    m_platform.Run(0.3f);
    m_platform.Tap("UIPack/objIllustratedView/sectionRoot/itemExhibits");
    WaitUntilShown("UIHandbookDetails/btnCollect");
    m_platform.Tap("UIHandbookDetails/btnCollect");
    CloseRewards();
    Leave("UIHandbookDetails");
    m_platform.Tap("Lobby/bar/lobby");
    WaitFor("the village", [&] { return !m_platform.IsShown("UIPack"); });
    m_platform.Run(0.5f);

    m_platform.Tap("Signs/forge");
    WaitUntilShown("UICardAdvanced/cells/cardIcon");
    Advance();
    m_platform.Tap("UICardAdvanced/btnAutoAdvacned");
    WaitUntilShown("UIPopupCardAutoAdvanced/btnOk");
    m_platform.Tap("UIPopupCardAutoAdvanced/list/toggle");  // this one's helpers stay
    m_platform.Run(0.1f);
    // The promise is read before the popup closes. How many have really left is known only
    // afterwards, from the difference of the two card counts, and the same text is then built from
    // that number.
    const std::string leaving = m_platform.TextOf("UIPopupCardAutoAdvanced/textLeaving");
    const int before = Me::Instance()->CardList().Count();
    m_platform.Tap("UIPopupCardAutoAdvanced/btnOk");
    CloseRewards();
    EXPECT_EQ(
        LanguageManager::GetText("UI_CARD_ADVANCE_LEAVING", before - Me::Instance()->CardList().Count()),
        leaving);
    Leave("UICardAdvanced");

    m_platform.Tap("Signs/gate");
    WaitUntilShown("UIHeroRetreat/cards/card");
    // Resetting and retreating both cost crystals and share this way: the button, the question
    // about the price, then the rewards. Retiring asks with another popup and is tapped by hand.
    const auto pay = [&](const char* button) {
        m_platform.Tap(button);
        WaitUntilShown("UIPopupCrystalCost/btnConfirm");
        m_platform.Tap("UIPopupCrystalCost/btnConfirm");
        CloseRewards();
    };
    const int heroes = Me::Instance()->CardList().Count();
    m_platform.Tap("UIHeroRetreat/cards/card");
    m_platform.Run(0.1f);
    pay("UIHeroRetreat/btnReset");
    m_platform.Tap("UIHeroRetreat/tglRetire");
    m_platform.Run(0.3f);
    m_platform.Tap("UIHeroRetreat/btnFill");
    m_platform.Run(0.1f);
    m_platform.Tap("UIHeroRetreat/btnRetire");
    WaitUntilShown("UIPopupItemsInfo/btnConfirm");
    m_platform.Tap("UIPopupItemsInfo/btnConfirm");
    CloseRewards();
    // The count was taken before the reset, so the reset and the filled retirement together have
    // cost exactly six heroes.
    EXPECT_EQ(heroes - 6, Me::Instance()->CardList().Count());
    m_platform.Tap("UIHeroRetreat/tglRetreat");
    m_platform.Run(0.3f);
    m_platform.Tap("UIHeroRetreat/cards/card");
    m_platform.Run(0.1f);
    pay("UIHeroRetreat/btnRetreat");
    // Sending one hero back gives more cards than it takes, so the number rises above what the
    // retirement had left.
    EXPECT_LT(heroes - 6, Me::Instance()->CardList().Count()) << "his helpers are back";
    Leave("UIHeroRetreat");

    constexpr int CHEST = 604001;
    const int64_t chests = Me::Instance()->GetItemCount(CHEST);
    m_platform.Tap("toolbox/pack");
    WaitUntilShown("UIItemPack/tabs");
    const auto& items = GameKernel::Container().Resolve<UIItemPackController>()->Model()->ItemCollection;
    // The chest's position in the model's collection is the index of its cell in the list. It has
    // to be among the listed items, or there would be no cell to tap.
    const auto place = std::ranges::find(items, CHEST, [](const auto& listed) { return listed->Id; });
    m_platform.Tap(m_platform.Find("UIItemPack/list")
                       ->Get<platform::RecyclingList>()
                       ->CellOf(static_cast<int>(place - items.begin())));
    WaitUntilShown("UIPopupItemInfos/btnUse");
    // The popup begins with all of them, and this takes one off. With 5 chests 4 are opened, and
    // the one left over shows that the chosen number was kept to.
    m_platform.Tap("UIPopupItemInfos/btnSub");
    m_platform.Tap("UIPopupItemInfos/btnUse");
    CloseRewards();
    EXPECT_EQ(1, Me::Instance()->GetItemCount(CHEST)) << "of " << chests;

    // Taken after everything above and compared once the game has been restarted, so a change that
    // lived only in the client would show up as a difference.
    const std::string all = Belongings();
    Restart();
    EnterVillage();
    EXPECT_EQ(all, Belongings());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

}  // namespace
}  // namespace VelmorGames
