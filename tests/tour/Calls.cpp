#include "Tour.h"
#include "features/draws/UIGetBonus.h"
#include "features/draws/UIPopupSelectCard.h"
#include "session/model/PackItem.h"
#include "ui/core/UIActionManager.h"

// Calling heroes, gains, and the mind link.
namespace VelmorGames {
namespace {

std::vector<std::shared_ptr<Item>> Gains(int count) {
    constexpr int IDS[] = {601001, 601002, 602001, 602004, 602006, 601006, 603002, 604011, 601008};
    std::vector<std::shared_ptr<Item>> gains;
    for (int i = 0; i < count; ++i) {
        if (i % 4 == 2) {
            gains.push_back(Card::CreateFromTemplate(i % 8 == 2 ? 103001 : 102001));
        } else {
            gains.push_back(std::make_shared<PackItem>(IDS[i % 9], 120 * (i + 1) * (i + 1), -1));
        }
    }
    return gains;
}

}  // namespace

TEST_F(Tour, Gains) {
    EnterVillage();
    for (const int count : {1, 4, 5, 19})
        Try("gains", [&] {
            ShowBonus(Gains(count));
            m_platform.Run(0.5f);
            Shot("gains-" + std::to_string(count) + "-0.5s");
            m_platform.Run(1);
            Shot("gains-" + std::to_string(count));
            m_platform.Key(Key::Back);
            m_platform.Run(0.3f);
            if (count == 4) Shot("gains-taken");
            m_platform.Run(1);
        });
    Try("new-hero", [&] {
        UIActionManager::Instance()->PushNewCardList(
            {Card::CreateFromTemplate(103001), Card::CreateFromTemplate(105009)});
        UIActionManager::Instance()->PopAction();
        WaitUntilShown("UIGetNewHero");
        m_platform.Run(0.6f);
        Shot("new-hero");
        m_platform.Key(Key::Back);
        m_platform.Run(1);
        Shot("new-hero-next");
        GoHome();
    });
    Try("hero", [&] {
        ShowCard(Card::CreateFromTemplate(103001));
        m_platform.Run(1.2f);
        Shot("card-show");
        GoHome();
    });
    Try("choose", [&] {
        AskPopup<UIPopupSelectCardViewModel>([](UIPopupSelectCardViewModel& popup) {
            for (int i = 0; i < 3; ++i)
                for (const auto* const hero : ConfigManager::Instance().GetExposeHeroTemplates())
                    popup.CardList.Add(std::make_shared<UICardItemViewModel>(Card::CreateFromTemplate(*hero)));
        });
        WaitUntilShown("UIPopupSelectCard/btnOK");
        m_platform.Tap("UIPopupSelectCard/rows/5");
        m_platform.Run(0.4f);
        Shot("choose-hero");
        GoHome();
    });
}

}  // namespace VelmorGames
