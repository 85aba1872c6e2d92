#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "ui/ScreenFixture.h"

namespace VelmorGames {
namespace {

constexpr PerformOptions REPLACING{.HidePreviousScreen = true};

TEST(ScreenStack, CoveringScreensStandDeeperAndDeeperAndReturnInOrder) {
    ScreenFixture game;
    game.Open<UIInnViewModel>();
    game.Open<UIShopViewModel>();
    game.TakeEvents();
    game.Open<UIForgeViewModel>();
    game.Open<UIMapViewModel>();
    EXPECT_EQ(game.Stack(), "Inn 20, Shop 40, Forge 70, Map 110");
    EXPECT_EQ(game.TakeEvents(),
              "ShopBackground ForgeInit ForgeForeground ForgePerform ForgePerformed "
              "ForgeBackground MapInit MapForeground MapPerform MapPerformed ");
    EXPECT_FALSE(OpenScreen<UIMapViewModel>()) << "on top already";

    const Ref<SceneObject> mapView = game.Get<UIMapController>().GetBindView()->PanelObject();
    EXPECT_EQ(mapView->Get<Canvas>()->Order(), 110);
    bool isClosed = false;
    game.Get<UIMapController>().Revoke([&] { isClosed = true; });
    game.Settle();
    EXPECT_TRUE(isClosed);
    EXPECT_FALSE(mapView);
    EXPECT_EQ(game.TakeEvents(), "MapRevoke MapBackground ForgeForeground MapDestroyed ");
    EXPECT_EQ(game.Stack(), "Inn 20, Shop 40, Forge 70");

    game.Get<UIInnController>().Revoke();
    EXPECT_EQ(game.Complaints("not top of the stack"), 1);
    EXPECT_EQ(game.Stack(), "Inn 20, Shop 40, Forge 70");
    EXPECT_FALSE(game.m_views->IsBlock());
}

}  // namespace
}  // namespace VelmorGames
