/*
 * Takes the player's gear, items, heroes and artifacts through the screens that improve, melt,
 * return or show them, with a picture after each step. Each test that needs a special state writes
 * it into the local server before EnterVillage, then works on what the client shows. The blocks of
 * one test share that state, so what the forge or the fire uses up is gone for the blocks after
 * it. The small shot helpers wait before they take the picture, so a step may be followed by shot
 * at once.
 */
#include "features/cards/artifacts/UIArtifactEnhance.h"
#include "features/cards/artifacts/UIPopupArtifactDetail.h"
#include "features/cards/artifacts/UIPopupArtifactList.h"
#include "features/cards/gear/UIEquipAdvanced.h"
#include "features/cards/gear/UIEquipIntensify.h"
#include "features/cards/gear/UIHeroEquipmentBack.h"
#include "features/cards/gear/UIPopupEquipList.h"
#include "features/cards/items/ItemPopups.h"
#include "tour/Tour.h"

namespace VelmorGames {
namespace {

TEST_F(Tour, Gear) {
    m_server->Do([](LocalServer::Game& game) {
        LocalServer::Changes changes;
        game.GiveItem(602007, 3, changes);
        const LocalServer::Hero& hero = game.m_player.m_heroes.front();
        // Dresses the first hero in the class 3 pieces of his profession by writing his index into
        // them. A piece belongs to a hero through m_heroIndex alone here, so nothing has to be
        // noted on the hero.
        for (LocalServer::Gear& piece : game.m_player.m_gear) {
            const auto& value = game.ValueOf(piece);
            if (value.Professional == game.RecordOf(hero).Profession && value.Class == 3)
                piece.m_heroIndex = hero.m_index;
            // The id changes after the fit was judged, so the piece is worn or not by the values
            // of 310304. The swap happens whether or not the hero wears it.
            if (piece.m_id == 310304) piece.m_id = 310354;  // a charm that can advance
        }
        game.m_player.m_artifacts.front().m_heroIndex = hero.m_index;
    });
    EnterVillage();
    std::shared_ptr<Card> hero;
    // Takes the last card that wears anything, as the loop does not stop at the first. If none
    // does, hero keeps its old value, which is null before the first call. The blocks below
    // capture hero by reference and so see the card found last.
    const auto findHero = [&] {
        for (const auto& card : Me::Instance()->CardList())
            if (!card->Equipments().empty()) hero = card;
    };
    findHero();
    const auto shot = [&](const char* name) {
        m_platform.Run(1.2f);
        Shot(name);
    };
    Try("forge", [&] {
        // The forge gets the first piece the hero wears, so he must still wear at least one.
        OpenScreen<UIEquipIntensifyViewModel>(
            [&](auto& forge) { forge.ReactivePropertyEquip.Set(hero->Equipments().front()); });
        WaitUntilShown("UIEquipIntensify/btnSubmit");
        shot("gear-forge");
        m_platform.Tap("UIEquipIntensify/btnFill");
        shot("gear-forge-filled");
        // Two more taps after the one above make the three in the picture's name.
        m_platform.Tap("UIEquipIntensify/btnFill");
        m_platform.Tap("UIEquipIntensify/btnFill");
        shot("gear-forge-filled-3");
        m_platform.Tap("UIEquipIntensify/btnSubmit");
        // The forge blocks the screen while it works. Once that ends, one picture follows after
        // 0.25 s and another 1.2 s later, for the light of success and for the rest after it.
        WaitFor("the forge", [&] { return !UIViewManager::Instance()->IsBlock(); });
        m_platform.Run(0.25f);
        Shot("gear-forge-done-0.25s");
        shot("gear-forge-done");
        GoHome();
    });
    Try("advance", [&] {
        OpenScreen<UIEquipAdvancedViewModel>(
            [&](auto& screen) { screen.ReactivePropertyEquip.Set(hero->Equipments().front()); });
        WaitUntilShown("UIEquipAdvanced/btnAdvance");
        shot("gear-advance");
        m_platform.Tap("UIEquipAdvanced/btnAdvance");
        shot("gear-advance-done");
        GoHome();
    });
    Try("melt", [&] {
        OpenScreen<UIHeroEquipmentBackViewModel>([&](auto& fire) { fire.LocalId = hero->LocalId; });
        WaitUntilShown("UIHeroEquipmentBack/btnReset");
        shot("gear-melt");
        // Only two pieces are chosen, so that the hero may keep others for the blocks below.
        m_platform.Tap("UIHeroEquipmentBack/gear1");
        m_platform.Tap("UIHeroEquipmentBack/gear2");
        shot("gear-melt-chosen");
        m_platform.Tap("UIHeroEquipmentBack/btnReset");
        WaitUntilShown("UIPopupReward");
        shot("gear-melt-done");
        GoHome();
        // The fire has taken pieces off the hero, so the card that wears something is looked up
        // again.
        findHero();
    });
    Try("list", [&] {
        // Asks for pieces for slot 1 without the one worn there. GetEquipBySlot(1) is used at
        // once, so the hero must wear something in that slot.
        AskPopup<UIPopupEquipListViewModel>([&](auto& popup) {
            popup.CurrentSelectCard = hero;
            popup.Profession = hero->Profession();
            popup.Slot = 1;
            popup.Except = hero->GetEquipBySlot(1)->LocalId;
        });
        shot("gear-list");
        GoHome();
        // With only the hero set, the profession, the slot and the exception keep their defaults,
        // which is how the empty list is reached.
        AskPopup<UIPopupEquipListViewModel>([&](auto& popup) { popup.CurrentSelectCard = hero; });
        shot("gear-list-empty");
        GoHome();
    });
    Try("artifacts", [&] {
        // The setup gave the first artifact to a hero; front() below needs the list to hold at
        // least one.
        const auto owned = Me::Instance()->GetArtifacts().Items();
        AskPopup<UIPopupArtifactListViewModel>([&](auto& popup) { popup.CurrentSelectCard = hero; });
        shot("artifact-list");
        GoHome();
        AskPopup<UIPopupArtifactDetailViewModel>([&](auto& popup) { popup.Item = owned.front(); });
        shot("artifact-detail");
        GoHome();
        OpenScreen<UIArtifactEnhanceViewModel>([&](auto& screen) { screen.SetItem(owned.front()); });
        WaitUntilShown("UIArtifactEnhance/btnEnhance");
        shot("artifact-polish");
        m_platform.Tap("UIArtifactEnhance/btnEnhance");
        WaitUntilShown("UIArtifactEnhance/objSuccessView");
        shot("artifact-polished");
        GoHome();
    });
}

TEST_F(Tour, Items) {
    EnterVillage();
    const auto shot = [&](const char* name) {
        m_platform.Run(1);
        Shot(name);
    };
    Try("bag", [&] {
        m_platform.Tap("toolbox/pack");
        WaitUntilShown("UIItemPack/tabs");
        shot("items");
        m_platform.Tap("UIItemPack/tglEquipment");
        shot("items-gear");
    });
    for (const int item : {604001, 604004, 604011, 603002})
        Try("item", [&] {
            AskPopup<UIPopupItemInfosViewModel>(
                [&](auto& popup) { popup.ModePackItem = Me::Instance()->GetItem(item); });
            // The text made by Format lives until the end of this statement, which is long enough
            // for shot to use the pointer. Kept in a const char* for later, it would dangle.
            shot(Format("items-{0}", item).c_str());
            Back();
        });
    Try("tickets", [&] {
        AskPopup<UIPopupItemBuyViewModel>([](auto& popup) { popup.ItemId = 603002; });
        shot("items-buy");
        Back();
    });
}

TEST_F(Tour, Gate) {
    m_server->Do([](LocalServer::Game& game) {
        LocalServer::Changes changes;
        for (LocalServer::Hero& hero : game.m_player.m_heroes) {
            // Only the first hero with a DefaultClass of 5 or more is used; the ones before him
            // are passed over.
            if (game.RecordOf(hero).DefaultClass < 5) continue;
            // AddHero may move the heroes in memory, which would leave hero dangling. So his id is
            // copied and his quality set before the call, and only copy is used after it.
            const int id = hero.m_id;
            hero.m_quality = 9;
            LocalServer::Hero& copy = game.AddHero(id, changes);
            copy.m_quality = 8;
            copy.m_level = 40;
            // The class 3 pieces of the profession go to the copy and not to the first hero, so
            // the copy comes to the gate dressed and at level 40.
            for (LocalServer::Gear& piece : game.m_player.m_gear)
                if (game.ValueOf(piece).Professional == game.RecordOf(copy).Profession &&
                    game.ValueOf(piece).Class == 3)
                    piece.m_heroIndex = copy.m_index;
            // Needed for more than speed: the list has grown inside its own loop, so going on
            // could use stale iterators.
            break;
        }
    });
    EnterVillage();
    const auto shot = [&](const char* name) {
        m_platform.Run(1);
        Shot(name);
    };
    Try("gate", [&] {
        OpenScreen("UIHeroRetreat");
        WaitUntilShown("UIHeroRetreat/tabs");
        shot("gate-reset");
        m_platform.Tap("UIHeroRetreat/cards/card");
        shot("gate-reset-chosen");
        m_platform.Tap("UIHeroRetreat/btnReset");
        shot("gate-reset-ask");
        // Resetting and returning are confirmed in UIPopupCrystalCost, retiring in
        // UIPopupItemsInfo. Each of the three ends in UIPopupReward, which Back has to close
        // before the next tab can be tapped.
        m_platform.Tap("UIPopupCrystalCost/btnConfirm");
        WaitUntilShown("UIPopupReward");
        shot("gate-reset-done");
        Back(1.5f);
        m_platform.Tap("UIHeroRetreat/tglRetire");
        shot("gate-retire");
        m_platform.Tap("UIHeroRetreat/btnFill");
        shot("gate-retire-filled");
        m_platform.Tap("UIHeroRetreat/btnRetire");
        shot("gate-retire-ask");
        m_platform.Tap("UIPopupItemsInfo/btnConfirm");
        WaitUntilShown("UIPopupReward");
        shot("gate-retire-done");
        Back(1.5f);
        m_platform.Tap("UIHeroRetreat/tglRetreat");
        shot("gate-return");
        m_platform.Tap("UIHeroRetreat/cards/card");
        shot("gate-return-chosen");
        m_platform.Tap("UIHeroRetreat/btnRetreat");
        m_platform.Run(1);
        m_platform.Tap("UIPopupCrystalCost/btnConfirm");
        WaitUntilShown("UIPopupReward");
        shot("gate-return-done");
        Back(1.5f);
        // Taken on the same tab once the chosen hero has been returned.
        shot("gate-return-none");
    });
}

TEST_F(Tour, Album) {
    m_server->Do([](LocalServer::Game& game) {
        auto& archive = game.m_player.m_archive;
        // Each round erases what is first by then, so of five entries the fourth and fifth stay,
        // and the fourth is set to true below. The archive must hold at least four, or erase and
        // begin() would reach past its end.
        for (int i = 0; i < 3; ++i)
            archive.erase(archive.begin());
        archive.begin()->second = true;
    });
    EnterVillage();
    const auto shot = [&](const char* name) {
        m_platform.Run(1);
        Shot(name);
    };
    Try("album", [&] {
        m_platform.Tap("Lobby/bar/heroes");
        WaitUntilShown("UIPack/tabIllustrated");
        m_platform.Tap("UIPack/tabIllustrated");
        shot("album");
        m_platform.Tap("UIPack/objIllustratedView/itemExhibits");
        WaitUntilShown("UIHandbookDetails/btnNextCard");
        shot("album-hero");
        // Four taps from the first exhibit lead to the fifth. If the album keeps the archive's
        // order, that is past the three erased entries and the one set to true, at the first one
        // left as it was.
        for (int i = 0; i < 4; ++i)
            m_platform.Tap("UIHandbookDetails/btnNextCard");
        shot("album-hero-gift");
        m_platform.Tap("UIHandbookDetails/skill1");
        shot("album-skill");
        // A tap on a bare spot puts the skill's text away, so that btnAttr can be reached.
        m_platform.Tap(m_platform.At({540, 200}));
        m_platform.Run(0.3f);
        m_platform.Tap("UIHandbookDetails/btnAttr");
        shot("album-properties");
        Back();
        m_platform.Tap("UIHandbookDetails/btnCollect");
        // Collecting brings up rewards, which have to be closed before the hero can be seen again.
        CloseRewards();
        shot("album-hero-collected");
    });
}

TEST_F(Tour, Dressed) {
    m_server->Do([](LocalServer::Game& game) {
        const LocalServer::Hero& hero = game.m_player.m_heroes.front();
        for (LocalServer::Gear& piece : game.m_player.m_gear) {
            const auto& value = game.ValueOf(piece);
            const bool fits = value.Professional == game.RecordOf(hero).Profession && value.Class == 3;
            // Position 3 stays empty on purpose: gear1 then opens the piece that is worn, while
            // gear3 opens the choice of pieces for an empty place.
            if (fits && value.Position != 3) piece.m_heroIndex = hero.m_index;
        }
        game.m_player.m_artifacts.front().m_heroIndex = hero.m_index;
    });
    EnterVillage();
    const auto shot = [&](const char* name) {
        m_platform.Run(1);
        Shot(name);
    };
    Try("dressed", [&] {
        m_platform.Tap("Lobby/bar/heroes");
        WaitUntilShown("UIPack/cards/card");
        m_platform.Tap("UIPack/cards/card");
        WaitUntilShown("UICardDetails/gear1");
        shot("dressed");
        m_platform.Tap("UICardDetails/gear1");
        shot("dressed-piece");
        Back();
        m_platform.Tap("UICardDetails/gear3");
        shot("dressed-choose");
        Back();
        m_platform.Tap("UICardDetails/artifact");
        shot("dressed-artifact");
    });
}

}  // namespace
}  // namespace VelmorGames
