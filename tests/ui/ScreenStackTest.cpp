/*
 * Puts the stack of screens through scripts of opening, covering, replacing, closing, failing, and
 * saving and restoring around a battle. A script moves time on with Open, Settle or RunUntil and
 * then compares the stack, the events or the visibility of a screen. Two more screens are defined
 * here: one throws in its own steps, the other counts its drawings. After every script the fixture
 * checks that stack, views and models agree in number, so a screen that leaks or gets lost fails
 * the script that caused it.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/rx/Collection.h"
#include "ui/ScreenFixture.h"

namespace VelmorGames {
namespace {

// Sends the screens below away instead of covering them; the other options keep their defaults.
constexpr PerformOptions REPLACING{.HidePreviousScreen = true};

// Fails in every step of its own.
class UIRuinViewModel : public UIScreenViewModel, public ISlide {
    VELMOR_CLASS(UIRuinViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    // Throws while the screen is being saved, so the way through SaveAndRelease and Restore is put
    // to the test as well.
    void Write(ISerializerStream&) const override { throw std::runtime_error("ruin"); }
};
class UIRuinController : public UIScreenControllerOf<UIRuinViewModel> {
    VELMOR_CLASS(UIRuinController);
    // Static, so that the view can fail by the same means without having a controller at hand.
    static void Fail() { throw std::runtime_error("ruin"); }
    void SetData(ViewModel*) override { Fail(); }
    void ClearData() override { Fail(); }
    void OnGetToForeground(UIScreenViewModel*) override { Fail(); }
    void OnGetToBackground(UIScreenViewModel*) override { Fail(); }
    void DoRevoke(UIScreenViewModel*) override { Fail(); }
};
class UIRuinView : public UIScreenView<UIRuinViewModel> {
    VELMOR_CLASS(UIRuinView);

protected:
    void Bind() override {
        // The base is bound first, so the view fails with its ordinary bindings already made.
        UIScreenView::Bind();
        UIRuinController::Fail();
    }
};

// Counts how often it is drawn, and what it shows.
class UILedgerViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UILedgerViewModel);
    using UIScreenViewModel::UIScreenViewModel;
    // Entries is what a test changes, SumProperty what the controller makes of it. Drawings and
    // Shown are written by the view and kept in the model, where a test can still read them after
    // the view is gone.
    Property<int> SumProperty;
    Collection<int> Entries;
    int Drawings = 0, Shown = 0;
};
class UILedgerController : public UIScreenControllerOf<UILedgerViewModel> {
    VELMOR_CLASS(UILedgerController);
    void Wire(UILedgerViewModel& model) override {
        // Called for each added entry with its index and value: adding 1 and 2 takes the sum from
        // 0 to 1 to 3. It reaches the model through Model(), which must therefore be set whenever
        // an entry is added.
        const auto add = [this](int, int entry) {
            Model()->SumProperty.Set(Model()->SumProperty.Value() + entry);
        };
        // Ends with the model's bindings, so a late entry doesn't call into a controller that has
        // no model any more.
        model.Entries.Added.Subscribe(add).EndWith(model.Bindings());
    }
};
class UILedgerView : public UIScreenView<UILedgerViewModel> {
    VELMOR_CLASS(UILedgerView);
    void Refresh() override {
        UIScreenView::Refresh();
        ++Model()->Drawings;
        Model()->Shown = Model()->SumProperty.Value();
    }

protected:
    void Bind() override {
        UIScreenView::Bind();
        // Three kinds of source, a property, a collection and a bare signal, lead to the same
        // redraw. Their changes are gathered until the next frame.
        RefreshOn(Model()->SumProperty, Model()->Entries, m_stamped);
    }

public:
    Signal<int, int> m_stamped;
};

// Every script ends with nothing held back and no view left over.
class ScreenStack : public ScreenFixture, public testing::Test {
protected:
    void TearDown() override {
        // Lets closings that are still under way finish before the numbers are compared.
        Settle();
        EXPECT_FALSE(m_views->IsBlock());
        // A view without a stack entry, or an entry without a view, shows up here. The models must
        // be equal in number to the views, so a closed screen must have given up its model too.
        EXPECT_EQ(LivingViews(), m_views->GetScreensCount());
        const auto models = GameKernel::Container().Resolve<IViewModelManager>("UIScreenViewModel");
        EXPECT_EQ(models->All().size(), static_cast<size_t>(LivingViews()));
    }
    int NumberOf(UIScreenController& screen) {
        const auto inn = std::dynamic_pointer_cast<UIInnViewModel>(screen.GetViewModel());
        // -1 stands for a screen whose model is missing or isn't an Inn's; a null model comes
        // through the cast as null.
        return inn ? inn->Number : -1;
    }
};

TEST_F(ScreenStack, CoveringScreensStandDeeperAndDeeperAndReturnInOrder) {
    Open<UIInnViewModel>();
    Open<UIShopViewModel>();
    TakeEvents();
    Open<UIForgeViewModel>();
    Open<UIMapViewModel>();
    // The distance grows with the height of the stack: 20, then 30, then 40 between neighbours.
    EXPECT_EQ(Stack(), "Inn 20, Shop 40, Forge 70, Map 110");
    EXPECT_EQ(TakeEvents(),
              "ShopBackground ForgeInit ForgeForeground ForgePerform ForgePerformed "
              "ForgeBackground MapInit MapForeground MapPerform MapPerformed ");
    // A screen can stand on the stack once. Asking for it again is refused, whether it is on top
    // or covered.
    EXPECT_FALSE(OpenScreen<UIMapViewModel>()) << "on top already";
    EXPECT_FALSE(OpenScreen<UIInnViewModel>()) << "open below the others";

    // A Ref and not a bare pointer, because it is asked after the closing whether the object still
    // lives.
    const Ref<SceneObject> mapView = Get<UIMapController>().GetBindView()->PanelObject();
    EXPECT_EQ(mapView->Get<Canvas>()->Order(), 110);
    Canvas* const loaded = SceneObject::CreateUi("loaded", mapView.Get())->Add<Canvas>();
    // Content that is loaded later has to be lifted above its screen's own depth. The second call
    // for the same object must not lift it again.
    for (int i = 0; i < 2; ++i)
        mapView->Get<UIMapView>()->AddOrderLayerTo(loaded->Object());
    EXPECT_EQ(loaded->Order(), mapView->Get<UIMapView>()->AddOrderLayer()) << "lifted with the screen, once";
    bool isClosed = false;
    Get<UIMapController>().Revoke([&] { isClosed = true; });
    Settle();
    EXPECT_TRUE(isClosed);
    EXPECT_FALSE(mapView);
    // The screen below comes to the foreground before the closed one is destroyed, so the player
    // isn't left without a screen in between.
    EXPECT_EQ(TakeEvents(), "MapRevoke MapBackground ForgeForeground MapDestroyed ");
    EXPECT_EQ(Stack(), "Inn 20, Shop 40, Forge 70");

    // Revoke is the game's own call, and on a covered screen it is a mistake worth a log line.
    // DoRevoke is the player's way: for a covered or closed screen it does nothing and stays
    // silent.
    Get<UIInnController>().Revoke();
    EXPECT_EQ(Complaints("This screen is not top of the stack."), 1);
    // A player who taps twice does nothing wrong.
    Get<UIInnController>().DoRevoke(nullptr);
    Get<UIMapController>().DoRevoke(nullptr);
    EXPECT_EQ(Complaints("This screen is not top of the stack."), 1);
    EXPECT_EQ(Stack(), "Inn 20, Shop 40, Forge 70");
}

TEST_F(ScreenStack, AReplacingScreenSendsTheOthersAwayForGood) {
    Open<UIInnViewModel>();
    Open<UIShopViewModel>();
    TakeEvents();
    Open<UIForgeViewModel>(REPLACING);
    EXPECT_EQ(Stack(), "Forge 10");
    // The old screens leave from the bottom up, before the new one begins. Inn has no
    // InnBackground, as the shop had sent it there already.
    EXPECT_EQ(TakeEvents(),
              "InnRevoke InnDestroyed ShopRevoke ShopBackground ShopDestroyed "
              "ForgeInit ForgeForeground ForgePerform ForgePerformed ");
    Open<UIMapViewModel>();
    EXPECT_EQ(Stack(), "Forge 10, Map 20");
    // The name means past the lowest screen: nothing is left on the stack.
    m_views->RevokeToBottom();
    Settle();
    EXPECT_EQ(Stack(), "");
}

TEST_F(ScreenStack, AScreenThatIsStillOpeningIsNotReplaced) {
    Open<UIInnViewModel>();
    OpenScreen<UIShopViewModel>();
    // The shop is on the stack, but not yet shown.
    m_game.RunUntil([&] { return m_views->GetScreensCount() == 2; });
    OpenScreen<UIForgeViewModel>(nullptr, REPLACING);
    Settle();
    // REPLACING removes nothing while a screen is still opening: the forge joins the other two, at
    // the same depth as the shop.
    EXPECT_EQ(Stack(), "Inn 20, Shop 40, Forge 40");
    m_views->RevokeCurrentScreen();
    Settle();
    EXPECT_EQ(Stack(), "Inn 20, Shop 40");
    // The shop was overtaken while it opened, so it must be made visible when the forge has gone.
    EXPECT_EQ(Get<UIShopController>().GetViewModel()->GroupAlpha(), 1);
}

TEST_F(ScreenStack, AScreenThatLeavesWhileItComesUncoversTheOneBelow) {
    Open<UIInnViewModel>();
    OpenScreen<UIShopViewModel>();
    m_game.RunUntil([&] { return m_views->GetScreensCount() == 2; });
    // A tenth of a second into the opening. The closing must win, and Inn must be neither left
    // hidden nor covered.
    m_game.m_platform.Run(0.1f);
    Get<UIShopController>().Revoke();
    Settle();
    EXPECT_EQ(Stack(), "Inn 20");
    EXPECT_EQ(Get<UIInnController>().GetViewModel()->GroupAlpha(), 1);
}

TEST_F(ScreenStack, AScreenThatTwoWantToOpenOpensOnce) {
    Open<UIInnViewModel>();
    int opened = 0;
    for (int number : {1, 2}) {
        // Both requests are made before a frame has passed. One screen opens and one callback is
        // called, and the controller must not be left with a model other than the one that is
        // bound.
        OpenScreen<UIShopViewModel>([&](UIShopViewModel& shop) { shop.Number = number; }, REPLACING,
                                    [&] { ++opened; });
    }
    Settle();
    EXPECT_EQ(Stack(), "Shop 10");
    EXPECT_EQ(opened, 1);
    EXPECT_EQ(Get<UIShopController>().Model(), Get<UIShopController>().GetViewModel());
}

TEST_F(ScreenStack, OnlyFullScreensMakeTheOneBelowInvisible) {
    Open<UIInnViewModel>();
    const auto inn = Get<UIInnController>().GetViewModel();
    Get<UIShopController>().SetFullScreen(false);
    Open<UIShopViewModel>();
    EXPECT_EQ(inn->GroupAlpha(), 1);
    Open<UIForgeViewModel>();
    // A full screen hides everything below it, not just its neighbour: Inn was visible past the
    // small shop until the forge came.
    EXPECT_EQ(inn->GroupAlpha(), 0) << "it was seen beside the shop";
    m_views->RevokeCurrentScreen();
    // Checked without Settle: the screens below are visible again as soon as the closing begins,
    // not when it ends.
    EXPECT_EQ(inn->GroupAlpha(), 1);
    Settle();
    m_views->RevokeCurrentScreen();
    Settle();
    Open<UIForgeViewModel>();
    EXPECT_EQ(inn->GroupAlpha(), 0);
    // An invisible screen must not catch touches either.
    EXPECT_FALSE(Get<UIInnController>().GetBindView()->PanelObject()->Get<CanvasGroup>()->BlocksTouches());
    Get<UIForgeController>().Revoke();
    EXPECT_EQ(inn->GroupAlpha(), 1) << "from the moment in which the cover begins to go";
}

TEST_F(ScreenStack, ATemplateThatIsMissingLeavesThePlayerWhereTheyWere) {
    m_game.m_platform.Content.Fail("UI/UIMap");
    Open<UIInnViewModel>();
    // 7 marks this Inn. A new one would have 0, so the check below shows that its state has
    // survived the failed opening.
    std::dynamic_pointer_cast<UIInnViewModel>(Get<UIInnController>().GetViewModel())->Number = 7;
    struct Case {
        const char* m_what;
        PerformOptions m_options;
    };
    // Covering and replacing must end alike. With REPLACING, the failure comes for a screen that
    // was to take Inn's place, and Inn must still be there at the end.
    for (const Case& c : {Case{"covering", {}}, Case{"replacing", REPLACING}}) {
        SCOPED_TRACE(c.m_what);
        int answers = 0;
        OpenScreen<UIMapViewModel>(nullptr, c.m_options, [&] { ++answers; });
        Settle();
        Settle();
        // The opener is answered once although nothing opened, so whoever waits for the callback
        // isn't held up.
        EXPECT_EQ(answers, 1);
        EXPECT_FALSE(m_views->IsBlock());
        EXPECT_EQ(Stack(), "Inn 20");
        EXPECT_EQ(NumberOf(Get<UIInnController>()), 7);
        EXPECT_EQ(Get<UIInnController>().GetViewModel()->GroupAlpha(), 1);
    }
    EXPECT_EQ(Complaints("UIMapController could not be opened."), 2);
}

TEST_F(ScreenStack, AScreenThatFailsInItsOwnStepsStillOpensAndCloses) {
    Register<UIRuinController, UIRuinView>();
    // Registered after the game has booted, unlike the four screens of the fixture, so Setup is
    // called by hand.
    Get<UIRuinController>().Setup();
    Open<UIInnViewModel>();
    Open<UIRuinViewModel>();
    Open<UIShopViewModel>();
    // Restore follows at once, without time for the release to settle. The ruin can't write its
    // data, yet it has to return to its place between the others.
    m_views->SaveAndRelease();
    m_views->Restore();
    Settle();
    Settle();
    EXPECT_EQ(Stack(), "Inn 20, Ruin 40, Shop 70");
    bool isEmpty = false;
    m_views->RevokeToBottom([&] { isEmpty = true; });
    Settle();
    Settle();
    EXPECT_TRUE(isEmpty);
    // The failures must not vanish: they are caught on the way and end up in the log.
    EXPECT_FALSE(m_game.m_platform.Log.Lines(platform::LogKind::Exception).empty());
}

TEST_F(ScreenStack, AScreenComesByTheSideThatItsOpenerChose) {
    Register<UIRuinController, UIRuinView>();
    Get<UIRuinController>().Setup();
    OpenScreen<UIRuinViewModel>([](UIRuinViewModel& ruin) { ruin.SlideType = SlideType::FromRight; });
    // Gives 0 while there is no view yet, so the wait below ends when the view exists and stands
    // off its place.
    const auto place = [this] {
        IPanelView* const view = Get<UIRuinController>().GetBindView();
        return view ? view->PanelObject()->Rect()->AnchoredPosition().x : 0;
    };
    m_game.RunUntil([&] { return place() != 0; });
    // FromRight starts at a positive x and ends at 0. The ruin serves here because its model is an
    // ISlide; its failures don't stop the slide.
    EXPECT_GT(place(), 0);
    Settle();
    EXPECT_EQ(place(), 0);
    EXPECT_FALSE(m_game.m_platform.Log.Lines(platform::LogKind::Exception).empty());
}

TEST_F(ScreenStack, AViewIsDrawnOnceForAllChangesOfAFrame) {
    Register<UILedgerController, UILedgerView>();
    UILedgerController& ledger = Get<UILedgerController>();
    ledger.Setup();
    OpenScreen<UILedgerViewModel>([&](UILedgerViewModel& model) {
        // The model must belong to the controller before the opener fills it, or the entries added
        // next would find no sum to add to.
        EXPECT_EQ(ledger.Model().get(), &model);
        model.Entries.AddRange({1, 2});
    });
    m_game.RunUntil([&] { return ledger.IsPresent(); });
    const std::shared_ptr<UILedgerViewModel> model = ledger.Model();
    EXPECT_EQ(model->Shown, 3);
    // Two entries were added before the view came, and it is drawn once with the result.
    EXPECT_EQ(model->Drawings, 1);

    const auto* const view = dynamic_cast<const UILedgerView*>(ledger.GetBindView());
    // 3 + 4 + 5 + 6 = 18. Three entries and a raised signal make four reasons to draw, and still
    // the view draws once, in a later frame.
    model->Entries.AddRange({4, 5, 6});
    view->m_stamped.Raise(1, 2);
    EXPECT_EQ(model->Drawings, 1);
    m_game.Step();
    m_game.Step();
    EXPECT_EQ(model->Shown, 18);
    EXPECT_EQ(model->Drawings, 2);
    // SetDirty doesn't wait for the frame, unlike the changes above.
    model->SetDirty();
    EXPECT_EQ(model->Drawings, 3) << "at once";

    ledger.Revoke();
    Settle();
    EXPECT_EQ(ledger.Model(), nullptr);
    // The test still holds the closed model. A new entry must reach neither the controller, whose
    // Model() is null by now, nor the view.
    model->Entries.Add(7);
    m_game.Step();
    EXPECT_EQ(model->Drawings, 3);
}

TEST_F(ScreenStack, ThePlayersCloseAndTheGamesDoNotGetInEachOthersWay) {
    Open<UIInnViewModel>();
    Open<UIShopViewModel>();
    // Twice on the return button, and then the game wants everything closed.
    const auto shop = Get<UIShopController>().GetViewModel();
    shop->RevokeCmd.Execute(shop.get());
    shop->RevokeCmd.Execute(shop.get());
    bool isEmpty = false;
    // The shop is closing already from the first command. The second adds nothing, and the
    // callback must still come once the rest is gone.
    m_views->RevokeToBottom([&] { isEmpty = true; });
    Settle();
    EXPECT_TRUE(isEmpty);
    EXPECT_EQ(Stack(), "");

    // A new screen comes over one that is just closing.
    Open<UIInnViewModel>();
    Open<UIShopViewModel>();
    Get<UIShopController>().Revoke();
    OpenScreen<UIForgeViewModel>();
    Settle();
    // The shop was still on the stack when the forge was opened, so the forge has the depth of a
    // third screen, 70, and keeps it.
    EXPECT_EQ(Stack(), "Inn 20, Forge 70");
}

TEST_F(ScreenStack, ClosesDownToOneScreenOrOpensIt) {
    Open<UIInnViewModel>();
    Open<UIShopViewModel>();
    Open<UIForgeViewModel>();
    int answers = 0;
    m_views->RevokeToTargetScreen<UIInnController>([&] { ++answers; });
    Settle();
    EXPECT_EQ(Stack(), "Inn 20");
    // The map isn't open, so Inn is closed as well and the map is opened in its place. The
    // callback comes in both cases.
    m_views->RevokeToTargetScreen<UIMapController>([&] { ++answers; });
    Settle();
    EXPECT_EQ(Stack(), "Map 10");
    EXPECT_EQ(answers, 2);
    // A name that no screen has is refused instead of waited for.
    EXPECT_FALSE(OpenScreen("UINowhere"));
}

TEST_F(ScreenStack, ThreeScreensComeBackAfterABattle) {
    Open<UIInnViewModel>();
    std::dynamic_pointer_cast<UIInnViewModel>(Get<UIInnController>().GetViewModel())->Number = 7;
    Open<UIShopViewModel>();
    Open<UIForgeViewModel>();
    bool isSaved = false, isBack = false;
    m_views->SaveAndRelease([&] { isSaved = true; });
    Settle();
    // Saving takes the views away too. Until Restore the stack refuses to open anything, and no
    // block may be left behind.
    EXPECT_TRUE(isSaved);
    EXPECT_EQ(m_views->GetScreensCount(), 0);
    EXPECT_EQ(LivingViews(), 0);
    EXPECT_FALSE(OpenScreen<UIMapViewModel>()) << "the stack is switched off";
    EXPECT_FALSE(m_views->IsBlock());

    m_views->Restore([&] { isBack = true; });
    Settle();
    Settle();
    EXPECT_TRUE(isBack);
    EXPECT_EQ(Stack(), "Inn 20, Shop 40, Forge 70");
    // The 7 has gone through the model's Write and Read, since the old model was released with its
    // screen.
    EXPECT_EQ(NumberOf(Get<UIInnController>()), 7);

    // Both answer in the wrong state too: loaders wait for them.
    int answers = 0;
    m_views->Restore([&] { ++answers; });
    m_views->ReleaseAllPanel([&] { ++answers; });
    m_views->SaveAndRelease([&] { ++answers; });
    // Checked without a Settle: the calls answer before they return, even when there is nothing to
    // restore or to save.
    EXPECT_EQ(answers, 3);
}

TEST_F(ScreenStack, ABattleThatBeginsDuringTheReturnKeepsTheScreensAway) {
    Open<UIInnViewModel>();
    Open<UIShopViewModel>();
    m_views->SaveAndRelease();
    Settle();
    int answers = 0;
    m_views->Restore([&] { ++answers; });
    // One of the two saved screens is back, so the release falls into the middle of the return.
    m_game.RunUntil([&] { return m_views->GetScreensCount() == 1; });
    m_views->ReleaseAllPanel();
    // Switching the stack on again must not let the broken-off return go on. Its callback still
    // comes, once.
    m_views->SetIsActive(true);
    Settle();
    EXPECT_EQ(answers, 1);
    EXPECT_EQ(Stack(), "");
}

TEST_F(ScreenStack, TheReturnGoesOnWhenSomebodyOpensOneOfTheScreensMeanwhile) {
    Open<UIInnViewModel>();
    Open<UIShopViewModel>();
    m_views->SaveAndRelease();
    Settle();
    // The return is stuck at its first screen, Inn, while the shop is opened from outside. When it
    // goes on, it finds the shop open and must neither open it twice nor stop there.
    m_game.m_platform.Content.Hold("UI/UIInn");
    bool isBack = false;
    m_views->Restore([&] { isBack = true; });
    Open<UIShopViewModel>();
    m_game.m_platform.Content.Let("UI/UIInn");
    Settle();
    EXPECT_TRUE(isBack);
    EXPECT_EQ(m_views->GetScreensCount(), 2);
}

TEST_F(ScreenStack, AScreenSavedBeforeItWasShownGetsItsViewWhenItComesToTheTop) {
    Open<UIInnViewModel>();
    OpenScreen<UIForgeViewModel>([](UIForgeViewModel& forge) { forge.Number = 3; });
    m_game.RunUntil([&] { return m_views->GetScreensCount() == 2; });
    OpenScreen<UIShopViewModel>(nullptr, REPLACING);
    // Three screens are on the stack, though REPLACING was asked for: the forge was still opening
    // and so stays.
    m_game.RunUntil([&] { return m_views->GetScreensCount() == 3; });
    m_views->SaveAndRelease();
    Settle();
    EXPECT_EQ(m_views->GetScreensCount(), 0);
    m_views->Restore();
    Settle();
    Settle();
    EXPECT_EQ(m_views->GetScreensCount(), 3);
    // The forge comes back as an entry without a view, because it is covered and had not been
    // shown before the save.
    EXPECT_EQ(Get<UIForgeController>().GetBindView(), nullptr);

    bool isBack = false;
    // Closing the shop brings the forge to the top. It must now be loaded, and with the data its
    // opener gave it: Number is 3.
    m_views->RevokeCurrentScreen([&] { isBack = true; });
    Settle();
    EXPECT_TRUE(isBack);
    ASSERT_TRUE(Get<UIForgeController>().Model());
    EXPECT_EQ(Get<UIForgeController>().Model()->Number, 3);
}

TEST_F(ScreenStack, EverythingGoesAtOnceWhenABattleBegins) {
    Open<UIInnViewModel>();
    Open<UIShopViewModel>();
    int answers = 0;
    OpenScreen<UIForgeViewModel>(nullptr, {}, [&] { ++answers; });
    m_game.RunUntil([&] { return m_views->GetScreensCount() == 3; });
    m_views->ReleaseAllPanel([&] { ++answers; });
    // Both callbacks have run by the time ReleaseAllPanel returns: the one of the forge, which was
    // still opening, and its own.
    EXPECT_EQ(answers, 2) << "whoever opened the last one hears of it too";
    EXPECT_FALSE(m_views->IsActive());
    EXPECT_EQ(m_views->GetScreensCount(), 0);
    Settle();
    m_views->SetIsActive(true);
    Open<UIForgeViewModel>();
    // The depth starts anew: 20, as for the first screen on a fresh stack.
    EXPECT_EQ(Stack(), "Forge 20");
}

TEST_F(ScreenStack, SlidePanelsKeepTheirViewAndItsOrder) {
    Get<UIMapController>().SetSlidePanel(true);
    Open<UIMapViewModel>(REPLACING);
    IPanelView* const view = Get<UIMapController>().GetBindView();
    // A weak pointer, so that the test itself doesn't keep the old model alive.
    const std::weak_ptr<UIScreenViewModel> first = Get<UIMapController>().GetViewModel();
    for (int i = 0; i < 3; ++i) {
        Open<UIInnViewModel>(REPLACING);
        EXPECT_TRUE(first.expired()) << "a kept view keeps no old model";
        Open<UIMapViewModel>(REPLACING);
        // A slide panel's view isn't destroyed when it is replaced but used again, and its canvas
        // must come back to order 10 each time instead of climbing.
        EXPECT_EQ(Get<UIMapController>().GetBindView(), view);
        EXPECT_EQ(view->PanelObject()->Get<Canvas>()->Order(), 10);
    }
}

TEST_F(ScreenStack, APreparedPanelOpensWithoutBeingLoaded) {
    Get<UIMapController>().SetSlidePanel(true);
    m_views->Start(m_views->PreloadPanel<UIMapController>());
    Settle();
    // The view exists before anybody has opened the screen.
    EXPECT_EQ(LivingViews(), 1);
    // Loading would fail from here on, so the map can open only with the prepared view.
    m_game.m_platform.Content.Fail("UI/UIMap");
    Open<UIMapViewModel>();
    EXPECT_EQ(Stack(), "Map 20");
}

TEST_F(ScreenStack, AViewThatGoesWithItsSceneLetsGoOfThePlayer) {
    bool isAnswered = false;
    OpenScreen<UIShopViewModel>(nullptr, {}, [&] { isAnswered = true; });
    m_game.RunUntil([&] { return m_views->GetScreensCount() == 1; });
    // Takes the view away from under a screen that is still opening, as a change of scene does.
    // The opener must get its answer, the entry must leave the stack, and the same screen must
    // open again afterwards.
    UIMainCanvas::MainCanvas()->Object()->DestroyChildren();
    Settle();
    EXPECT_TRUE(isAnswered);
    EXPECT_EQ(m_views->GetScreensCount(), 0);
    Open<UIShopViewModel>();
    EXPECT_EQ(Stack(), "Shop 20");
}

}  // namespace
}  // namespace VelmorGames
