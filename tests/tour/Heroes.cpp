/*
 * Goes through the list of heroes, the page of a single hero and the advancing screen, and takes
 * pictures of their states. The tests move as a player would, by taps, and wait for a named part
 * of a window before they go on. HeroMoments alone writes levels and qualities into the server
 * first, as its states would take long to play for.
 */
#include "tour/Tour.h"

#include "platform/ui/RecyclingList.h"

namespace VelmorGames {
namespace {

TEST_F(Tour, Heroes) {
    EnterVillage();
    m_platform.Tap("Lobby/bar/heroes");
    WaitUntilShown("UIPack/cards/card");
    m_platform.Run(0.5f);
    Shot("heroes-bag");
    Try("places", [&] {
        m_platform.Tap("UIPack/btnPackAdd");
        WaitUntilShown("UIPopupPackAdd/btnSure");
        Shot("heroes-places");
        Back();
    });
    Try("teams", [&] {
        m_platform.Tap("UIPack/tabFormation");
        m_platform.Run(0.5f);
        Shot("heroes-teams");
        m_platform.Tap("UIPack/tabIllustrated");
        m_platform.Run(0.5f);
        Shot("heroes-album");
        m_platform.Tap("UIPack/tabHero");
        m_platform.Run(0.5f);
    });
    m_platform.Tap("UIPack/cards/card/icon");
    WaitUntilShown("UICardDetails/objBtnInterfity");
    m_platform.Run(0.6f);
    Shot("hero");
    Try("skill", [&] {
        m_platform.Tap("UICardDetails/skill1");
        m_platform.Run(0.3f);

        Shot("hero-skill");
        // A tap away from the skill's text closes it; the same is done below for the properties,
        // at a spot near the top. Left open, they could catch the next tap.
        m_platform.Tap(m_platform.At({540, 1500}));
        m_platform.Run(0.3f);
        m_platform.Tap("UICardDetails/btnHelp");
        m_platform.Run(0.4f);
        Shot("hero-properties");
        m_platform.Tap(m_platform.At({540, 60}));
        m_platform.Run(0.3f);
    });
    Try("gear", [&] {
        m_platform.Tap("UICardDetails/btnAutoEquip");
        m_platform.Run(1);
        Shot("hero-dressed");
        // There is a piece in this place only after btnAutoEquip has dressed the hero, so the
        // order of the two taps matters.
        m_platform.Tap("UICardDetails/gear1/icon");
        m_platform.Run(0.5f);
        Shot("hero-gear");
        Back();
    });
    Try("training", [&] {
        // The button is held and not tapped: the finger stays down for 0.5 s, a picture is taken
        // in the middle of training, and it is lifted after 1.7 s in all. Without Up the training
        // would not be let go before the last picture.
        test::TestFinger finger = m_platform.Touch();
        finger.Down(m_platform.CentreOf(m_platform.Find("UICardDetails/objBtnInterfity")));
        m_platform.Run(0.5f);
        Shot("hero-training");
        m_platform.Run(1.2f);
        finger.Up();
        m_platform.Run(0.5f);
        Shot("hero-trained");
    });
}

// A skill opens, levels end, and heroes whom nobody has.
TEST_F(Tour, HeroMoments) {
    m_server->Do([](LocalServer::Game& game) {
        // The three heroes are reached by index through a bare pointer, so the player must own at
        // least three.
        LocalServer::Hero* const heroes = game.m_player.m_heroes.data();
        heroes[0].m_level = 19;
        heroes[1].m_level = 40, heroes[1].m_quality = 3;
        heroes[2].m_level = 18, heroes[2].m_quality = 8;
    });
    EnterHeroes();
    m_platform.Tap("UIPack/filterControl/faction1");
    m_platform.Run(0.3f);
    Shot("heroes-element");
    m_platform.Tap("UIPack/filterControl/btnSwitch");
    m_platform.Tap("UIPack/filterControl/profession3");
    m_platform.Run(0.3f);
    Shot("heroes-profession");
    // Changes the filter once more before a card is opened, since the filter decides which card
    // stands first in the list.
    m_platform.Tap("UIPack/filterControl/profession0");
    m_platform.Tap("UIPack/cards/card/icon");
    WaitUntilShown("UICardDetails/modelComponent");
    m_platform.Run(0.5f);
    Shot("hero-at-his-limit");
    m_platform.Tap("UICardDetails/btnNextCard");
    m_platform.Run(0.5f);
    m_platform.Tap("UICardDetails/skill3");
    m_platform.Run(0.3f);
    Shot("hero-locked-skill");
    Back();
    Try("skill", [&] {
        m_platform.Tap("UICardDetails/objBtnInterfity");
        WaitUntilShown("UIPopupSkillUpgradeDetail/btnSure");
        Shot("hero-skill-question");
        m_platform.Tap("UIPopupSkillUpgradeDetail/btnSure");
        WaitUntilShown("UICardDetails/intensifySkillSuccessView");
        Shot("hero-skill-opens");
        m_platform.Tap(m_platform.At({540, 300}));
        // Short on purpose: the tap moves the success view on, and the picture is to catch it 0.2
        // s later, before it is over.
        m_platform.Run(0.2f);
        Shot("hero-skill-light");
        m_platform.Run(1);
    });
    // This card is made from a template and not taken from the player's heroes, so it shows the
    // page of somebody he does not own.
    ShowCard(Card::CreateFromTemplate(104001));
    m_platform.Run(1);
    Shot("hero-of-nobody");
}

TEST_F(Tour, Advancing) {
    EnterVillage();
    OpenScreen("UICardAdvanced");
    WaitUntilShown("UICardAdvanced/cells/cardIcon");
    m_platform.Run(0.5f);
    Shot("advance-empty");
    Try("quick", [&] {
        m_platform.Tap("UICardAdvanced/btnAutoAdvacned");
        WaitUntilShown("UIPopupCardAutoAdvanced/btnOk");
        Shot("advance-quick");
        Back();
    });
    const auto tap = [&](int place) {
        // Cells are taken by their place among the children, because they share one name and a
        // path would not tell them apart.
        m_platform.Tap(m_platform.Find("UICardAdvanced/cells")->Child(place));
        m_platform.Run(0.6f);
    };
    tap(0);
    Shot("advance-chosen");
    Try("advance", [&] {
        // Whoever wears a plus.
        for (int i = 0; i < 5 && m_platform.IsShown("UICardAdvanced/cells/m_particleaCtrl/plus"); ++i) {
            // The plus is looked up anew each round, because a chosen helper may lose it and
            // another cell becomes the first to show one. The loop ends when no plus is left, or
            // after five taps if they do not go away.
            m_platform.Tap(m_platform.CentreOf(m_platform.Find("UICardAdvanced/cells/m_particleaCtrl/plus")));
            m_platform.Run(0.4f);
        }
        Shot("advance-helpers");
        m_platform.Tap("UICardAdvanced/btnAdvacned");
        m_platform.Run(0.6f);
        Shot("advance-preview");
        m_platform.Tap("UICardAdvanced/advancedPreview/btnSure");
        m_platform.Run(0.6f);
        Shot("advance-question");
        // The question does not come up for every choice of helpers, so it is answered only if it
        // is there. Either way the success view must follow.
        if (m_platform.IsShown("UIPopupConfirm/btnOK")) m_platform.Tap("UIPopupConfirm/btnOK");
        WaitUntilShown("UICardAdvanced/advancedSuccessView");
        Shot("advance-success");
        m_platform.Tap(m_platform.At({540, 100}));
        m_platform.Run(1);
        Shot("advance-after");
    });
}

}  // namespace
}  // namespace VelmorGames
