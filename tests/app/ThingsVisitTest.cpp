/*
 * Plays the gear, artifact, album, gate and bag screens by tapping them against a local server,
 * and compares what the client holds afterwards with what the screen announced before. Each test
 * starts with Enter, which prepares the server's game, loads the village and notes the first
 * hero's LocalId in m_hero. Where Refuse is used, it comes before the real tap on the same screen:
 * it feeds in error answers and proves that nothing was lost, so the real request starts from
 * known belongings. Promised and Gains::Now bring forecast and outcome into maps with the same
 * keys, which can then be compared directly. The state is shared through Me, so its numbers must
 * be read before the tap that changes them.
 */
#include "app/Visit.h"
#include "features/cards/artifacts/UIPopupArtifactDetail.h"
#include "features/cards/artifacts/UIPopupArtifactList.h"
#include "features/cards/gear/UIEquipAdvanced.h"
#include "features/cards/gear/UIEquipIntensify.h"
#include "features/cards/gear/UIHeroEquipmentBack.h"
#include "features/cards/gear/UIPopupEquipList.h"
#include "features/cards/items/ItemPopups.h"
#include "features/cards/items/UIItemPack.h"
#include "features/cards/retreat/UIHeroRetreat.h"
#include "framework/services/LanguageManager.h"
#include "platform/ui/RecyclingList.h"
#include "session/requests/HeroRequests.h"
#include "ui/widgets/ItemView.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr int GOLD = 601001, DUST = 602003, STAR_IRON = 602007, CHEST = 604001, FEATHER = 604011;

// Gear, artifacts, the bag and the gate, with real taps. What a screen promises before a deed is what the
// server then does.
class Things : public Visit {
protected:
    // The first hero wears his blue gear and an artifact.
    void Enter() {
        // The game is changed on the server before EnterVillage, so that the client meets the gear
        // and the artifact as already worn. Tests that need more of the game changed do it before
        // they call Enter, for the same reason.
        m_server->Do([](LocalServer::Game& game) {
            LocalServer::Changes changes;
            game.GiveItem(STAR_IRON, 3, changes);
            const LocalServer::Hero& hero = game.m_player.m_heroes.front();
            for (LocalServer::Gear& piece : game.m_player.m_gear) {
                const auto& value = game.ValueOf(piece);
                // Both conditions have to hold: the piece fits the first hero's profession and is
                // of class 3. Later checks lean on this, such as the one that expects quality 3 in
                // slot 1 after the gear was taken off and put on again.
                if (value.Professional == game.RecordOf(hero).Profession && value.Class == 3)
                    piece.m_heroIndex = hero.m_index;
                if (piece.m_id == 310304) piece.m_id = 310354;  // it can advance
            }
            game.m_player.m_artifacts.front().m_heroIndex = hero.m_index;
        });
        EnterVillage();
        // The hero is kept by his LocalId and not by a pointer. Hero() looks him up anew at each
        // call, so a check after an answer sees the card that Me holds by then.
        m_hero = Me::Instance()->CardList()[0]->LocalId;
    }
    std::shared_ptr<Card> Hero() const { return Me::Instance()->GetCardByLocalId(m_hero); }
    std::shared_ptr<Equip> Worn(int slot) const { return Hero()->GetEquipBySlot(slot); }

    // Counts by item id, taken from two sources: the pack list, and GetItemCount for four ids that
    // are asked for by name. Those four are in the map even when their count is 0, while another
    // id is there only if the pack lists it.
    static std::map<int, int64_t> Bag() {
        std::map<int, int64_t> bag;
        for (const auto& [id, item] : Me::Instance()->PackList())
            bag[id] = item->Count;
        for (const int id : {GOLD, 601002, 602001, 602002})
            bag[id] = Me::Instance()->GetItemCount(id);
        return bag;
    }
    // What has come since then, without what went; gear and heroes by their ids.
    struct Gains {
        // Both members are filled when a Gains is made, so the place of its declaration is the
        // moment of the snapshot. It has to stand after the refusals and before the tap that asks
        // for the goods.
        std::map<int, int64_t> m_before = Bag();
        size_t m_heroes = Me::Instance()->CardList().Items().size();
        std::map<int, int64_t> Now() const {
            std::map<int, int64_t> gains;
            for (const auto& [id, count] : Bag()) {
                const auto before = m_before.find(id);
                // An id that was not there before counts from 0. From 5 to 8 gives 3 and is kept;
                // from 5 to 2 gives -3 and is left out, so the price of a deed does not show among
                // its gains.
                const int64_t more = count - (before == m_before.end() ? 0 : before->second);
                if (more > 0) gains[id] = more;
            }
            const auto& heroes = Me::Instance()->CardList().Items();
            // New heroes are taken to stand at the end of the list, behind the ones counted at the
            // start. If heroes have left and the list went from 10 to 4, the loop starts at 10 and
            // adds nothing. The key joins id and quality: 101001 at quality 6 becomes 10100106.
            for (size_t i = m_heroes; i < heroes.size(); ++i)
                ++gains[heroes[i]->Id * 100 + heroes[i]->Quality()];
            return gains;
        }
    };
    // Builds the same keys as Gains::Now, or the two maps could never be equal. Entries for one
    // item add up, so 100 and 50 of the same id become 150. A hero entry counts as one, whatever
    // its Count says, and other kinds of goods are passed over.
    static std::map<int, int64_t> Promised(const std::vector<Goods>& goods) {
        std::map<int, int64_t> promised;
        for (const Goods& thing : goods) {
            using Kind = Protocol::ItemChangeProto::ItemType;
            if (thing.Type == Kind::Item) promised[thing.Id] += thing.Count;
            if (thing.Type == Kind::Hero) ++promised[thing.Id * 100 + thing.Quality];
        }
        return promised;
    }

    // Everything that a refusal must leave alone.
    static std::string Belongings() {
        // All is written into one string, so that a single comparison covers it and a failure
        // prints both states in full. Gear is written with its experience and cards with level and
        // quality, which catches a refusal that changes a thing without removing it.
        const Me& me = *Me::Instance();
        std::string all;
        for (const auto& [id, count] : Bag())
            all += Format("{0}x{1} ", id, count);
        for (const auto& card : me.CardList()) {
            all += Format("\n{0} {1} {2}", card->LocalId, card->Level(), card->Quality());
            for (const auto& piece : card->Equipments())
                all += Format(" {0}/{1}", piece->Id, piece->EXP());
            if (card->GetArtifact()) all += Format(" {0}", card->GetArtifact()->Id);
        }
        return all + Format("\n{0}", me.PlayerInfo->AutoDecompose);
    }
    // Taps one after another, of which the last one asks the server.
    template <class Request>
    void Refuse(const std::vector<std::string>& taps,
                std::initializer_list<std::pair<int, const char*>> reasons) {
        // Each reason is a full round of its own: snapshot, prepared answer, all the taps, the
        // message, its end, and the comparison. The screen must therefore be left by one refusal
        // in a state where the first tap of the list works again.
        for (const auto& [code, key] : reasons) {
            SCOPED_TRACE(Format("{0}: {1}", taps.back(), code));
            const std::string before = Belongings();
            // The key may be a number or a name. atoi turns "101000129" into that number, and
            // gives 0 for "TEXT_ERROR_DATA", which does not start with a digit; 0 then means that
            // the text is looked up by its name.
            const int number = std::atoi(key);
            const std::string text =
                number ? LanguageManager::GetText(number) : LanguageManager::GetText(key);
            typename Request::Reply reply;
            // Only the code of the reply is set. The cast is needed because the type of Code
            // belongs to the reply of each request. Code 0 is used here as a refusal like the
            // others, with a message of its own to be shown.
            reply.Code = static_cast<decltype(reply.Code)>(code);
            // The answer has to be waiting before the taps begin, since the last of them sends the
            // request. It serves for the next request only, so a real tap after Refuse gets the
            // server's own answer.
            m_server->AnswerNext<typename Request::Request>(reply);
            for (const std::string& tap : taps) {
                WaitUntilShown(tap.c_str());
                m_platform.Tap(tap);
            }
            // Looks for the text as a part of what is shown, so a message may have more words
            // around it. The place is asked for its text only once it is shown.
            const auto isTold = [&](const char* place) {
                return m_platform.IsShown(place) && m_platform.TextOf(place).find(text) != std::string::npos;
            };
            // A refusal may be told in a passing tip or in a dialog, and either will do. The
            // dialog stays until its button is tapped, so it is closed here, while the tip is only
            // waited out.
            WaitFor(key, [&] { return isTold("UITips") || isTold("UIPopupConfirm/txtConent"); });
            if (isTold("UIPopupConfirm/txtConent")) {
                WaitUntilShown("UIPopupConfirm/btnOK");
                m_platform.Tap("UIPopupConfirm/btnOK");
            }
            // The old message must be gone before the next round. Two codes can share one text, as
            // 0 and 5 do for the forge, and a message still standing would then pass for the
            // answer to the next code.
            WaitFor("its end",
                    [&] { return !m_platform.IsShown("UITips") && !m_platform.IsShown("UIPopupConfirm"); });
            m_platform.Run(0.4f);
            EXPECT_EQ(before, Belongings());
        }
    }
    void Leave(const char* screen) {
        m_platform.Key(Key::Back);
        WaitFor("the way back", [&] { return !m_platform.IsShown(screen); });
        m_platform.Run(0.5f);
    }

    int m_hero = 0;
};

TEST_F(Things, TheForgeKeepsItsWord) {
    Enter();
    OpenScreen<UIEquipIntensifyViewModel>([&](auto& forge) { forge.ReactivePropertyEquip.Set(Worn(1)); });
    WaitUntilShown("UIEquipIntensify/btnFill");
    const auto model = GameKernel::Container().Resolve<UIEquipIntensifyController>()->Model();
    // One real visit to the forge with whatever is chosen at the moment. Price, level and rest are
    // read before the tap, because the model is cleared by the answer: NeedGold falling to 0 is
    // the sign that it came. Something with a price must be chosen beforehand, or the wait would
    // be over at once.
    const auto forge = [&] {
        const int64_t gold = Me::Instance()->PlayerInfo->Gold(), price = model->NeedGold;
        const int level = model->FillLevel;
        // At the highest level no experience is carried over, so 0 is expected there instead of
        // the model's FillExp.
        const int64_t left = level < Worn(1)->MaxLevel() ? model->FillExp : 0;
        m_platform.Tap("UIEquipIntensify/btnSubmit");
        WaitFor("the forge", [&] { return model->NeedGold == 0; });
        EXPECT_EQ(gold - price, Me::Instance()->PlayerInfo->Gold());
        EXPECT_EQ(level, Worn(1)->Level());
        EXPECT_EQ(left, Worn(1)->EXP());
        m_platform.Run(0.5f);
    };
    m_platform.Tap("UIEquipIntensify/btnFill");
    // The gear is filled in once, before Refuse, and not as one of its taps. All five refusals and
    // the real forging after them work on this one choice, which proves that a refusal does not
    // clear it.
    Refuse<Network::EquipIntensify>({"UIEquipIntensify/btnSubmit"}, {{0, "TEXT_ERROR_DATA"},
                                                                     {2, "UI_MSG_NOT_ENOUGH"},
                                                                     {3, "TEXT_GOLD_LESS"},
                                                                     {4, "UI_EQUIP_ADVANCED_EXP_MAX"},
                                                                     {5, "TEXT_ERROR_DATA"}});
    EXPECT_GT(model->NeedGold, 0) << "the choice is still there";
    forge();

    // Two more by hand, one of them gear that nobody wears.
    const int dust = static_cast<int>(Me::Instance()->GetItemCount(DUST));
    const int spare = Me::Instance()->EquipList().Count();
    // The tile is looked up anew for each tap by its place in the list. Places 0 and 2 are one
    // dust and one loose piece of gear, as the two counts after the forging show: each has gone
    // down by exactly one.
    const auto tiles = [&](int place) {
        return m_platform.Find("UIEquipIntensify/equipIntensifyList")
            ->FirstInChildren<UIEquipIntensifyList>(true)
            ->GetTransformFormIndex(place);
    };
    m_platform.Tap(tiles(0));
    m_platform.Tap(tiles(2));
    forge();
    EXPECT_EQ(dust - 1, Me::Instance()->GetItemCount(DUST));
    EXPECT_EQ(spare - 1, Me::Instance()->EquipList().Count());

    // To the very top, where more is refused and nothing too much is paid for.
    while (model->FillLevel < Worn(1)->MaxLevel())
        m_platform.Tap("UIEquipIntensify/btnFill");
    // Finds the first tile that still has something to give, since a tap on a used-up one would
    // prove nothing about the limit. The search relies on something being left over once the
    // highest level is reached.
    int rest = 0;
    while (model->ItemConllection[rest]->Rest() == 0)
        ++rest;
    m_platform.Tap(tiles(rest));
    m_platform.Run(0.1f);
    EXPECT_THAT(m_platform.TextOf("UITips"), HasSubstr("needs no more"));
    forge();
    EXPECT_TRUE(Worn(1)->isMaxLevel());
    EXPECT_FALSE(m_platform.IsShown("UIEquipIntensify/btnSubmit"));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Things, TheFireGivesBackWhatItPromises) {
    Enter();
    OpenScreen<UIHeroEquipmentBackViewModel>([&](auto& fire) { fire.LocalId = m_hero; });
    WaitUntilShown("UIHeroEquipmentBack/gear1");
    m_platform.Tap("UIHeroEquipmentBack/gear1");
    m_platform.Tap("UIHeroEquipmentBack/gear4");
    m_platform.Run(0.1f);
    Refuse<Network::EquipmentBack>({"UIHeroEquipmentBack/btnReset"},
                                   {{0, "101000129"}, {2, "TEXT_CRYSTAL_LESS"}});
    // The promise is read after the refusals and before the real tap, while the chosen gear is
    // still in the model. The snapshot in Gains follows at once, so that both speak of the same
    // moment.
    const auto promised =
        Promised(GameKernel::Container().Resolve<UIHeroEquipmentBackController>()->Model()->BackItems);
    const Gains gains;
    m_platform.Tap("UIHeroEquipmentBack/btnReset");
    CloseRewards();
    EXPECT_EQ(promised, gains.Now());
    // The chosen piece in slot 1 falls to quality 1. Slot 2 was not chosen and has to keep its 3.
    EXPECT_EQ(1, Worn(1)->Quality());
    EXPECT_EQ(3, Worn(2)->Quality());
    EXPECT_FALSE(m_platform.IsShown("UIHeroEquipmentBack"));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Things, ALostAnswerPaysForNothingTwice) {
    Enter();
    // Only the reply is dropped, so the deed itself is expected to be done. The player sees a tip,
    // the session recovers, and the count of requests must have grown by exactly one: a client
    // that sent it again could pay twice. The checks after each call then look for the result, and
    // for a single price.
    const auto lose = [&](const char* button, int32_t request) {
        const int before = m_server->CountRequests(request);
        m_server->DropReplyTo(request);
        m_platform.Tap(button);
        WaitFor("the loss", [&] { return m_platform.IsShown("UITips"); });
        WaitFor("the session", [] { return !IsServerAwaited(); });
        m_platform.Run(0.5f);
        EXPECT_EQ(before + 1, m_server->CountRequests(request));
    };
    const int64_t dust = Me::Instance()->GetItemCount(DUST), gold = Me::Instance()->PlayerInfo->Gold();
    OpenScreen<UIEquipIntensifyViewModel>([&](auto& forge) { forge.ReactivePropertyEquip.Set(Worn(1)); });
    WaitUntilShown("UIEquipIntensify/btnFill");
    m_platform.Tap("UIEquipIntensify/btnFill");
    lose("UIEquipIntensify/btnSubmit", Protocol::C2SEquipmentLevelupReq::MESSAGE_ID);
    EXPECT_EQ(2, Worn(1)->Level());
    EXPECT_EQ(dust - 1, Me::Instance()->GetItemCount(DUST));
    EXPECT_EQ(gold - 2000, Me::Instance()->PlayerInfo->Gold());
    // The screen stayed open through the loss, so its texts have to follow the recovered state as
    // well as the data in Me does.
    EXPECT_EQ("Level 2", m_platform.TextOf("UIEquipIntensify/textCurLevel"));
    EXPECT_EQ("39", m_platform.TextOf("UIEquipIntensify/cells/textSelectedNum"));
    Leave("UIEquipIntensify");

    OpenScreen<UIEquipAdvancedViewModel>([&](auto& forge) { forge.ReactivePropertyEquip.Set(Worn(4)); });
    WaitUntilShown("UIEquipAdvanced/btnAdvance");
    lose("UIEquipAdvanced/btnAdvance", Protocol::C2SEquipmentUpgrateReq::MESSAGE_ID);
    EXPECT_EQ(4, Worn(4)->Quality());
    EXPECT_TRUE(m_platform.IsShown("UIEquipAdvanced/objAdvancedSuccess"));
    Leave("UIEquipAdvanced");

    const int64_t gems = Me::Instance()->PlayerInfo->Crystal();
    OpenScreen<UIHeroEquipmentBackViewModel>([&](auto& fire) { fire.LocalId = m_hero; });
    WaitUntilShown("UIHeroEquipmentBack/gear1");
    m_platform.Tap("UIHeroEquipmentBack/gear1");
    m_platform.Run(0.1f);
    lose("UIHeroEquipmentBack/btnReset", Protocol::C2SEquipmentBackReq::MESSAGE_ID);
    EXPECT_EQ(gems - 50, Me::Instance()->PlayerInfo->Crystal());
    EXPECT_EQ(1, Worn(1)->Quality());
    EXPECT_FALSE(m_platform.IsShown("UIHeroEquipmentBack/gear1/objSelected"));
    Leave("UIHeroEquipmentBack");

    OpenScreen("UIHeroRetreat");
    WaitUntilShown("UIHeroRetreat/cards/card");
    m_platform.Tap("UIHeroRetreat/cards/card");
    m_platform.Run(0.1f);
    m_platform.Tap("UIHeroRetreat/btnReset");
    // The reset button only opens a question. The request goes out with the button that confirms
    // it, so this is the one handed to lose.
    WaitUntilShown("UIPopupCrystalCost/btnConfirm");
    lose("UIPopupCrystalCost/btnConfirm", Protocol::C2SHeroResetReq::MESSAGE_ID);
    EXPECT_FALSE(m_platform.IsShown("UIHeroRetreat/btnReset")) << "he has begun anew already";
}

TEST_F(Things, GearAndArtifactsChangeHands) {
    Enter();
    const int other = Me::Instance()->CardList()[1]->LocalId;
    const auto choose = [&](int hero) {
        AskPopup<UIPopupEquipListViewModel>([&](auto& popup) {
            popup.CurrentSelectCard = Me::Instance()->GetCardByLocalId(hero);
            popup.Profession = Hero()->Profession();
            popup.Slot = 1;
        });
    };
    choose(m_hero);
    Refuse<Network::NetEquipEquipment>({"UIPopupEquipList/objBtnEquip"},
                                       {{0, "TEXT_ERROR_DATA"}, {2, "TEXT_ERROR_DATA"}});
    // The piece is remembered by its LocalId, and a different one in slot 1 is the sign that the
    // exchange is done.
    const int blue = Worn(1)->LocalId;
    m_platform.Tap("UIPopupEquipList/objBtnEquip");
    WaitFor("the other sword", [&] { return Worn(1)->LocalId != blue; });
    WaitFor("the popup's end", [&] { return !m_platform.IsShown("UIPopupEquipList"); });
    m_platform.Run(0.5f);

    // This one object is held to the end of the test and handed to both detail popups. Its Star is
    // read after the enhancement without a new lookup, so the client has to update the artifact it
    // has and not put another in its place.
    const std::shared_ptr<Artifact> artifact = Hero()->GetArtifact();
    AskPopup<UIPopupArtifactListViewModel>(
        [&](auto& popup) { popup.CurrentSelectCard = Me::Instance()->GetCardByLocalId(other); });
    Refuse<Network::NetArtifactEquip>({"UIPopupArtifactList/objBtnEquip"},
                                      {{0, "TEXT_ERROR_DATA"}, {2, "TEXT_ERROR_DATA"}});
    m_platform.Tap("UIPopupArtifactList/objBtnEquip");
    WaitFor("an artifact", [&] { return Me::Instance()->GetCardByLocalId(other)->GetArtifact() != nullptr; });
    WaitFor("the popup's end", [&] { return !m_platform.IsShown("UIPopupArtifactList"); });
    m_platform.Run(0.5f);

    AskPopup<UIPopupArtifactDetailViewModel>([&](auto& popup) { popup.Item = artifact; });
    // The refused removal leaves the popup open, and the way to the enhancement goes on from
    // there. The real removal comes last, because the enhancement needs the artifact first.
    Refuse<Network::NetArtifactUnEquip>({"UIPopupArtifactDetail/objBtnRemove"}, {{0, "TEXT_ERROR_DATA"}});
    m_platform.Tap("UIPopupArtifactDetail/objBtnEnhance");
    Refuse<Network::NetArtifactUpgrate>(
        {"UIArtifactEnhance/btnEnhance"},
        {{0, "101000129"}, {2, "UI_MSG_NOT_ENOUGH"}, {3, "BUTTON_ARTIFACT_UP_MAX"}});
    m_platform.Tap("UIArtifactEnhance/btnEnhance");
    WaitUntilShown("UIArtifactEnhance/objSuccessView");
    EXPECT_EQ(2, artifact->Star());
    m_platform.Tap("UIArtifactEnhance/objSuccessView");
    m_platform.Run(0.5f);
    EXPECT_FALSE(m_platform.IsShown("UIArtifactEnhance/objSuccessView"));
    Leave("UIArtifactEnhance");

    AskPopup<UIPopupArtifactDetailViewModel>([&](auto& popup) { popup.Item = artifact; });
    WaitUntilShown("UIPopupArtifactDetail/objBtnRemove");
    m_platform.Tap("UIPopupArtifactDetail/objBtnRemove");
    WaitFor("the empty place", [&] { return !Hero()->GetArtifact(); });
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Things, AHerosPageFollowsWhatHeWears) {
    Enter();
    m_platform.Tap("Lobby/bar/heroes");
    WaitUntilShown("UIPack/cards/card");
    m_platform.Tap("UIPack/cards/card");
    WaitUntilShown("UICardDetails/gear1/icon");
    // The whole test taps the first card of the list and checks Hero(). If these were two
    // different heroes, nothing after this would mean anything, so the test stops here.
    ASSERT_EQ(Hero()->Name(), m_platform.TextOf("UICardDetails/sign/textName"));
    constexpr const char* PANEL = "UICardDetails/equipDetailsView";

    // Off, and on again.
    m_platform.Tap("UICardDetails/gear1/icon");
    WaitUntilShown("UICardDetails/btnUnequip");
    Refuse<Network::NetUnEquipEquipment>({"UICardDetails/btnUnequip"}, {{0, "TEXT_ERROR_DATA"}});
    // Even a refused removal closes the panel, which is why the gear is tapped again before the
    // real one. Once the slot is empty, the same tap opens the list of gear instead of the panel.
    EXPECT_FALSE(m_platform.IsShown(PANEL));
    m_platform.Tap("UICardDetails/gear1/icon");
    WaitUntilShown("UICardDetails/btnUnequip");
    m_platform.Tap("UICardDetails/btnUnequip");
    WaitUntilShown("UICardDetails/gear1/objAdd");
    EXPECT_FALSE(m_platform.IsShown(PANEL));
    m_platform.Tap("UICardDetails/gear1");
    WaitUntilShown("UIPopupEquipList/objBtnEquip");
    m_platform.Tap("UIPopupEquipList/objBtnEquip");
    WaitUntilShown("UICardDetails/gear1/icon");
    EXPECT_EQ(3, Worn(1)->Quality());

    // Whoever leaves with the panel open has left it as well.
    m_platform.Tap("UICardDetails/gear1/icon");
    m_platform.Run(0.5f);
    m_platform.Tap(test::TestPlatform::CentreOf(m_platform.Find("UICardDetails/gear1/icon")));
    Leave("UICardDetails");
    // The change is announced by hand while the page is closed, with the same hero as both
    // arguments. A panel remembered from the last visit would show itself when the page is opened
    // again.
    Me::Instance()->OnCardChanged.Raise(Hero(), Hero());
    m_platform.Tap("UIPack/cards/card");
    WaitUntilShown("UICardDetails/gear1/icon");
    EXPECT_FALSE(m_platform.IsShown(PANEL));

    // Another one in its place, and to the forge and back.
    m_platform.Tap("UICardDetails/gear1/icon");
    WaitUntilShown("UICardDetails/btnReplace");
    m_platform.Tap("UICardDetails/btnReplace");
    WaitUntilShown("UIPopupEquipList/objBtnEquip");
    EXPECT_TRUE(m_platform.IsShown("UIPopupEquipList/objEquiped"));
    m_platform.Tap("UIPopupEquipList/objBtnEquip");
    WaitFor("the other one", [&] { return Worn(1)->Quality() == 1; });
    WaitFor("the panel's end", [&] { return !m_platform.IsShown(PANEL); });
    m_platform.Run(0.5f);
    m_platform.Tap("UICardDetails/gear1/icon");
    WaitUntilShown("UICardDetails/btnIntensify");
    m_platform.Tap("UICardDetails/btnIntensify");
    WaitUntilShown("UIEquipIntensify/btnFill");
    m_platform.Tap("UIEquipIntensify/btnFill");
    m_platform.Tap("UIEquipIntensify/btnSubmit");
    WaitFor("the forge", [&] { return Worn(1)->Level() > 0; });
    m_platform.Run(0.5f);
    Leave("UIEquipIntensify");
    EXPECT_FALSE(m_platform.IsShown(PANEL));

    // The artifact's place answers in two ways: worn, it opens the details, and empty, it opens
    // the list to choose from. The waits for objAdd and icon make sure that the place has changed
    // over before the next step.
    m_platform.Tap("UICardDetails/artifact");
    WaitUntilShown("UIPopupArtifactDetail/objBtnRemove");
    m_platform.Tap("UIPopupArtifactDetail/objBtnRemove");
    WaitUntilShown("UICardDetails/artifact/objAdd");
    m_platform.Tap("UICardDetails/artifact");
    WaitUntilShown("UIPopupArtifactList/objBtnEquip");
    m_platform.Tap("UIPopupArtifactList/objBtnEquip");
    WaitUntilShown("UICardDetails/artifact/icon");
    EXPECT_TRUE(Hero()->GetArtifact());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Things, TheAlbumGivesEachGiftOnce) {
    // The archive holds this one hero, with his gift not yet taken. So there is one gift to
    // collect, and both hot points must go out once it is.
    m_server->Do([](LocalServer::Game& game) { game.m_player.m_archive = {{101001, false}}; });
    Enter();
    m_platform.Tap("Lobby/bar/heroes");
    WaitUntilShown("UIPack/tabIllustrated");
    m_platform.Tap("UIPack/tabIllustrated");
    WaitUntilShown("UIPack/itemExhibits/objHotPoint");
    m_platform.Tap("UIPack/itemExhibits");
    Refuse<Network::NetHeroArchiveReward>(
        {"UIHandbookDetails/btnCollect"},
        {{0, "101000129"}, {2, "UI_MSG_NO_COMPLETE"}, {3, "UI_MSG_ALREADY_PICKED"}});
    const int64_t gems = Me::Instance()->PlayerInfo->Crystal();
    m_platform.Tap("UIHandbookDetails/btnCollect");
    CloseRewards();
    EXPECT_EQ(gems + 50, Me::Instance()->PlayerInfo->Crystal());
    EXPECT_TRUE(m_platform.IsShown("UIHandbookDetails/textAlreadyCollected"));
    EXPECT_FALSE(m_platform.IsShown("UIHandbookDetails/btnPrevCard"));
    m_platform.Tap("UIHandbookDetails/btnNextCard");
    m_platform.Run(0.1f);
    m_platform.Tap("UIHandbookDetails/btnCollect");  // nobody whom the player has met
    m_platform.Run(0.5f);
    // Three refusals and one real collection make 4. The tap on the next hero's button must not
    // have sent a fifth.
    EXPECT_EQ(4, m_server->CountRequests(Protocol::C2SPlayerHeroArchiveRewardReq::MESSAGE_ID));
    Leave("UIHandbookDetails");
    EXPECT_FALSE(m_platform.IsShown("UIPack/itemExhibits/objHotPoint"));
    EXPECT_FALSE(m_platform.IsShown("UIPack/tabIllustrated/objHotPoint"));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Things, TheGateGivesBackWhatItPromises) {
    m_server->Do([](LocalServer::Game& game) {
        LocalServer::Changes changes;
        // Makes two heroes of the same id, one at quality 8 and one at 9, for the gate to send
        // back. Those below quality 3 get level 3 and a piece of gear, so that retiring them has
        // to return more than the bare hero is worth.
        const int id = game.m_player.m_heroes.front().m_id;
        game.m_player.m_heroes.front().m_quality = 8;
        game.AddHero(id, changes).m_quality = 9;
        for (LocalServer::Hero& hero : game.m_player.m_heroes) {
            if (hero.m_quality >= 3) continue;
            hero.m_level = 3;
            game.AddGear(LocalServer::GearId(game.RecordOf(hero).Profession, 1, 0, 1), changes).m_heroIndex =
                hero.m_index;
        }
    });
    Enter();
    OpenScreen("UIHeroRetreat");
    WaitUntilShown("UIHeroRetreat/cards/card");
    const auto chosen = [] {
        return GameKernel::Container().Resolve<UIHeroRetreatController>()->Model()->TempCard();
    };

    m_platform.Tap("UIHeroRetreat/cards/card");
    m_platform.Run(0.1f);
    // The card is held here because the choice in the model is empty after the reset. Its LocalId
    // then finds the hero again in Me.
    const std::shared_ptr<Card> reset = chosen();
    Refuse<Network::HeroReset>({"UIHeroRetreat/btnReset", "UIPopupCrystalCost/btnConfirm"},
                               {{0, "101000129"}, {2, "TEXT_CRYSTAL_LESS"}});
    {
        // The refund is worked out while the card still has its level and gear; afterwards the
        // level is 1 and the gear is off. The block keeps the promise and the snapshot to this one
        // deed.
        const auto promised = Promised(ResetRefund(*reset));
        const Gains gains;
        m_platform.Tap("UIHeroRetreat/btnReset");
        WaitUntilShown("UIPopupCrystalCost/btnConfirm");
        m_platform.Tap("UIPopupCrystalCost/btnConfirm");
        CloseRewards();
        EXPECT_EQ(promised, gains.Now());
        EXPECT_EQ(1, Me::Instance()->GetCardByLocalId(reset->LocalId)->Level());
        EXPECT_THAT(Me::Instance()->GetCardByLocalId(reset->LocalId)->Equipments(), IsEmpty()) << "back, too";
    }
    EXPECT_FALSE(chosen());

    m_platform.Tap("UIHeroRetreat/tglRetreat");
    m_platform.Run(0.3f);
    m_platform.Tap("UIHeroRetreat/cards/card");
    m_platform.Run(0.1f);
    Refuse<Network::HeroRollback>({"UIHeroRetreat/btnRetreat", "UIPopupCrystalCost/btnConfirm"},
                                  {{0, "101000129"},
                                   {2, "TEXT_CRYSTAL_LESS"},
                                   {3, "UI_HERO_RETREAT_MSG_QUALITY_MAX"},
                                   {4, "UI_HERO_RETREAT_MSG_QUALITY_LESS"}});
    {
        const std::shared_ptr<Card> card = chosen();
        auto promised = Promised(RetreatRefund(*card));
        // The refund lists the hero himself at quality 6, but he never leaves the list, so Gains
        // does not count him as new. One is taken off his key: 1 becomes 0 and the key is erased,
        // since Now() holds no zeros, while 3 would stay as 2.
        if (--promised[card->Id * 100 + 6] == 0) promised.erase(card->Id * 100 + 6);  // the hero himself
        const Gains gains;
        m_platform.Tap("UIHeroRetreat/btnRetreat");
        WaitUntilShown("UIPopupCrystalCost/btnConfirm");
        m_platform.Tap("UIPopupCrystalCost/btnConfirm");
        CloseRewards();
        EXPECT_EQ(promised, gains.Now());
        EXPECT_EQ(6, Me::Instance()->GetCardByLocalId(card->LocalId)->Quality());
    }
    EXPECT_TRUE(m_platform.IsOn("UIHeroRetreat/tglReset")) << "nobody else can go back";
    m_platform.Tap("UIHeroRetreat/tglRetreat");
    WaitUntilShown("UIPopupHelp/btnClose");
    m_platform.Tap("UIPopupHelp/btnClose");
    m_platform.Run(0.5f);

    m_platform.Tap("UIHeroRetreat/tglRetire");
    m_platform.Run(0.3f);
    // The test counts on nobody of this faction being there to retire, which brings up the text
    // for an empty list. The filter is set back to faction0 before Fill, so that the six heroes
    // can be chosen.
    m_platform.Tap("UIHeroRetreat/filterControl/faction5");
    m_platform.Run(0.1f);
    EXPECT_EQ(LanguageManager::GetText("UI_RETREAT_NOBODY_OF_KIND"),
              m_platform.TextOf("UIHeroRetreat/objEmpty/text"));
    m_platform.Tap("UIHeroRetreat/filterControl/faction0");
    m_platform.Tap("UIHeroRetreat/btnFill");
    m_platform.Run(0.1f);
    Refuse<Network::HeroDecompose>({"UIHeroRetreat/btnRetire", "UIPopupItemsInfo/btnConfirm"},
                                   {{0, "101000129"}});
    const int heroes = Me::Instance()->CardList().Count();
    // The cards are collected before the real tap, because Me no longer has them once they are
    // retired.
    Cards leaving;
    for (const int localId : GameKernel::Container().Resolve<UIHeroRetreatController>()->Model()->HeroIndexes)
        leaving.push_back(Me::Instance()->GetCardByLocalId(localId));
    // The list is kept beside the map made from it. The popup shows one tile for each entry, and
    // the map could not tell how many there are, since it joins entries of the same id.
    const std::vector<Goods> rewards = RetireRewards(leaving);
    const auto promised = Promised(rewards);
    const Gains gains;
    m_platform.Tap("UIHeroRetreat/btnRetire");
    WaitUntilShown("UIPopupItemsInfo/btnConfirm");
    m_platform.Tap("UIPopupItemsInfo/btnConfirm");
    WaitUntilShown("UIPopupReward");
    EXPECT_EQ(rewards.size(), m_platform.Find("UIPopupReward")->InChildren<ItemView>(false).size())
        << "their gear, too";
    CloseRewards();
    EXPECT_EQ(heroes - 6, Me::Instance()->CardList().Count());
    EXPECT_EQ(promised, gains.Now());

    // The switch must fall back after the refusal, so the next tap turns it on and not off. One
    // refused and one real request make the 2 counted at the end.
    Refuse<Network::HeroDecomposeAuto>({"UIHeroRetreat/tglAutomaticRetire"}, {{0, "101000129"}});
    EXPECT_FALSE(m_platform.IsOn("UIHeroRetreat/tglAutomaticRetire"));
    m_platform.Tap("UIHeroRetreat/tglAutomaticRetire");
    WaitFor("the switch", [] { return Me::Instance()->PlayerInfo->AutoDecompose; });
    EXPECT_EQ(2, m_server->CountRequests(Protocol::C2SHeroDecomposeAutoReq::MESSAGE_ID));
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

TEST_F(Things, WhatTheBagHoldsIsOpened) {
    Enter();
    m_platform.Tap("toolbox/pack");
    WaitUntilShown("UIItemPack/tabs");
    // The place of an item in the model's collection is also the number of its cell in the list.
    // It is worked out at each call, as using things up may move the others. The item must be in
    // the bag, for there is no cell for a place past the end.
    const auto open = [&](int item) {
        const auto& items = GameKernel::Container().Resolve<UIItemPackController>()->Model()->ItemCollection;
        const auto place = std::ranges::find(items, item, [](const auto& listed) { return listed->Id; });
        m_platform.Tap(m_platform.Find("UIItemPack/list")
                           ->Get<platform::RecyclingList>()
                           ->CellOf(static_cast<int>(place - items.begin())));
        WaitUntilShown("UIPopupItemInfos/btnUse");
    };
    open(CHEST);
    Refuse<Network::NetConsumeItemUse>({"UIPopupItemInfos/btnUse"}, {{0, "TEXT_ERROR_DATA"}});
    const int64_t gold = Me::Instance()->PlayerInfo->Gold();
    open(CHEST);
    // The popup starts with all 10 chests, and one tap takes it down to 9. That gives 9 * 5000 =
    // 45000 gold and leaves one chest.
    m_platform.Tap("UIPopupItemInfos/btnSub");
    m_platform.Tap("UIPopupItemInfos/btnUse");
    CloseRewards();
    EXPECT_EQ(gold + 9 * 5000, Me::Instance()->PlayerInfo->Gold());
    EXPECT_EQ(1, Me::Instance()->GetItemCount(CHEST));

    const int heroes = Me::Instance()->CardList().Count();
    open(FEATHER);
    m_platform.Tap("UIPopupItemInfos/btnUse");
    CloseRewards();
    EXPECT_EQ(heroes + 1, Me::Instance()->CardList().Count());
    EXPECT_EQ(15, Me::Instance()->GetItemCount(FEATHER));

    // After a restart the client has to load everything again, so these checks show that the
    // chests and the new hero were kept and not merely displayed.
    Restart();
    EnterVillage();
    EXPECT_EQ(1, Me::Instance()->GetItemCount(CHEST));
    EXPECT_EQ(heroes + 1, Me::Instance()->CardList().Count());

    const int64_t gems = Me::Instance()->PlayerInfo->Crystal(), tokens = Me::Instance()->GetItemCount(603002);
    OpenScreen("UIArenaChallengeList");
    WaitUntilShown("UIArenaChallengeList/tickets");
    m_platform.Tap("UIArenaChallengeList/tickets");
    WaitUntilShown("UIPopupItemBuy/btnPurchase");
    // One tap raises the number to buy from 1 to 2. Two tokens for 100 gems make 50 for each.
    m_platform.Tap("UIPopupItemBuy/btnAdd");
    m_platform.Tap("UIPopupItemBuy/btnPurchase");
    WaitFor("the tokens", [&] { return Me::Instance()->GetItemCount(603002) == tokens + 2; });
    EXPECT_EQ(gems - 100, Me::Instance()->PlayerInfo->Crystal());
    EXPECT_THAT(m_platform.Log.Lines(LogKind::Error), IsEmpty());
}

}  // namespace
}  // namespace VelmorGames
