/*
 * Tests the components that show a hero's 3D model for a card: one at a time, from a pool, or
 * several in slots. A card arrives through SetData or through the view model of a surrounding
 * view, the model is loaded by its asset path, and Settle gives the load time to finish. Besides
 * what is visible, the tests count references to the asset, since each change of card must give
 * back what it no longer shows.
 */
#include "platform/graphics/Drawable.h"
#include "platform/motion/Clips.h"
#include "platform/template/Classes.h"
#include "platform/ui/ModelView.h"
#include "session/model/Card.h"
#include "support/Fields.h"
#include "ui/WidgetFixture.h"
#include "ui/widgets/UICardModelComponent.h"

namespace VelmorGames {
namespace {

// Offers one card and a collection of cards through separate interfaces, so the same model can
// feed the single component and the one with slots.
class HeroesModel : public ViewModel, public ICardViewModel, public ICardCollectionViewModel {
public:
    Property<std::shared_ptr<Card>> m_card;
    Collection<std::shared_ptr<Card>> m_cards;
    Property<std::shared_ptr<Card>>& GetCardProperty() override { return m_card; }
    Collection<std::shared_ptr<Card>>& GetCardsCollection() override { return m_cards; }
};
class HeroesView : public SampleView<HeroesModel> {
    VELMOR_CLASS(HeroesView);
};

class HeroModelTest : public WidgetTest {
protected:
    static constexpr int OWL = 104001;

    template <class T>
    T* AddShow(std::initializer_list<std::pair<std::string_view, std::string_view>> fields = {}) {
        SceneObject* const object = SceneObject::CreateUi("show", m_canvas);
        object->Rect()->SetSize({800, 800});
        T* const show = object->Add<T>();
        test::SetFields(show, fields);
        return show;
    }
    static std::shared_ptr<Card> Hero(int id) { return Card::CreateFromTemplate(id); }
    static std::string ModelOf(const UICardModelComponent* show) {
        return show->Model() ? show->Model()->FirstInChildren<MeshRenderer>()->ModelAddress() : "none";
    }
    // Counts mesh renderers below the component's object, so a leftover model shows up as a number
    // above 1.
    static int ModelCount(const Component* show) {
        return static_cast<int>(show->Object()->InChildren<MeshRenderer>(true).size());
    }
    int References(int hero) const {
        return AssetManager::Instance()->Collector().RefCount(
            ConfigManager::Instance().FindHeroTemplate(hero)->AssetPath);
    }
    std::string AddressOf(int hero) const {
        return ConfigManager::Instance().FindHeroTemplate(hero)->AssetPath;
    }
};

TEST_F(HeroModelTest, ShowsTheNewestHeroAndHoldsNoOther) {
    auto* const show = AddShow<UICardModelComponent>({{"modelScale", "2"}, {"modelOffset", "-100"}});
    // Holding the lion's content keeps its load open while the owl is requested and shown. When it
    // is let go later, the late model must neither replace the owl nor keep a reference.
    m_game.m_platform.Content.Hold(AddressOf(LION));
    show->SetData(Hero(LION));
    // Setting the same hero twice must not count twice. The reference exists from the request on,
    // since the lion's content is still held back.
    show->SetData(Hero(LION));
    EXPECT_EQ(References(LION), 1);
    show->SetData(Hero(OWL));
    Settle();
    m_game.m_platform.Content.Let(AddressOf(LION));
    Settle();
    EXPECT_EQ(ModelOf(show), AddressOf(OWL));
    EXPECT_EQ(ModelCount(show), 1);
    EXPECT_EQ(show->Model()->LocalPosition(), (Vec3{0, -100, 0}));
    EXPECT_EQ(show->Model()->LocalScale(), (Vec3{720, 720, 720}));
    EXPECT_EQ(show->Model()->FirstInChildren<Animator>()->State(), "Show");
    EXPECT_EQ(References(LION), 0);
    EXPECT_EQ(References(OWL), 1);

    show->SetData(nullptr);
    EXPECT_EQ(ModelOf(show), "none");
    EXPECT_EQ(References(OWL), 0);
    show->SetData(Hero(OWL));
    // The object dies while the owl is still loading; the reference taken by the request must be
    // returned all the same.
    show->Object()->Destroy();
    Settle();
    EXPECT_EQ(References(OWL), 0) << "gone before the model came";
}

TEST_F(HeroModelTest, FollowsTheCardOfItsView) {
    HeroesView* const view = SceneObject::CreateUi("view", m_canvas)->Add<HeroesView>();
    auto* const show = SceneObject::CreateUi("show", view->Object())->Add<UICardModelComponent>();
    const auto model = std::make_shared<HeroesModel>();
    view->SetViewModelObject(model);
    model->m_card.Set(Hero(LION));
    Settle();
    EXPECT_EQ(ModelOf(show), AddressOf(LION));
    // Unbind does two things that the last check covers together: it removes the lion already
    // shown, and it stops following the property, so the owl set next never appears.
    show->Unbind(*view);
    model->m_card.Set(Hero(OWL));
    Settle();
    EXPECT_EQ(ModelOf(show), "none");
}

TEST_F(HeroModelTest, TurnsWhileAFingerDrags) {
    auto* const show = AddShow<UICardModelComponent>();
    show->SetData(Hero(LION));
    Settle();
    const auto yaw = [&] { return show->Model()->Angles().y; };
    const float before = yaw();
    auto finger = m_game.m_platform.Touch();
    // Reading the angle after the last move separates the drag itself from the turning that goes
    // on while the finger rests: one step with no movement adds -6 degrees. Lifting the finger
    // must stop this at once.
    finger.Down({540, 960}).MoveTo({560, 960}).MoveTo({572.8f, 960});
    const float moved = yaw();
    m_game.Step();
    EXPECT_NEAR(yaw() - moved, -6, 0.01f) << "a finger that rests goes on turning";
    finger.Up();
    const float after = yaw();
    m_game.Step();
    EXPECT_EQ(yaw(), after);
    EXPECT_NE(after, before);
}

TEST_F(HeroModelTest, AModelWithoutAnimatorStaysOutOfSight) {
    // Replaces the lion's content with an object that has a mesh but no Animator. Such a model is
    // loaded and kept, but stands at x = -10000.
    m_game.m_platform.Content.Add(AddressOf(LION) + ".xml",
                                  "<Object name='statue'><MeshRenderer model='Scenery/rock'/></Object>");
    auto* const show = AddShow<UICardModelComponent>();
    show->SetData(Hero(LION));
    Settle();
    ASSERT_TRUE(show->Model());
    EXPECT_EQ(show->Model()->LocalPosition().x, -10000);
}

TEST_F(HeroModelTest, ThePoolKeepsWhatWasShown) {
    const auto original = Templates::Parse("pooled", R"(
<Object size="800,800"><UICardModelPoolComponent/><Object name="poolComponent"><UIPoolComponent/></Object></Object>)");
    SceneObject* const page = Clone(original, m_canvas);
    auto* const show = page->Get<UICardModelPoolComponent>();
    const UIPoolComponent* const pool = page->Child(0)->Get<UIPoolComponent>();
    // The lion comes back after the owl, so its second showing must reuse the pooled model: its
    // reference count stays 1. The owl then waits in the pool under its asset path.
    for (const int hero : {LION, OWL, LION}) {
        show->SetData(Hero(hero));
        Settle();
        EXPECT_EQ(ModelOf(show), AddressOf(hero));
        EXPECT_EQ(ModelCount(show), 1);
    }
    EXPECT_EQ(References(LION), 1) << "loaded once";
    EXPECT_TRUE(pool->IsInPool(AddressOf(OWL)));
}

TEST_F(HeroModelTest, SeveralHeroesStandInTheirSlots) {
    // The template below names HeroesView as a tag, so the class has to be registered before
    // Parse.
    Classes::Add<HeroesView>("HeroesView");
    const auto original = Templates::Parse("heroes", R"(
<Object name="heroes" size="900,900"><HeroesView/>
  <UICardModelMultiComponent><slots root="a" offsetAngle="0,170,0" pendant="level"/><slots root="b"/></UICardModelMultiComponent>
  <Object name="a" size="400,400"/><Object name="b" size="400,400"/>
  <Object name="level" active="false"><Label/></Object>
</Object>)");
    SceneObject* const page = Clone(original, m_canvas);
    const auto model = std::make_shared<HeroesModel>();
    // Cards go to slots by position: the lion to a, the empty card leaves b without a model, and
    // the owl at index 2 finds no slot. That makes one model in all.
    model->m_cards.AddRange({Hero(LION), nullptr, Hero(OWL)});
    model->m_cards[0]->SetLevel(12);
    HeroesView* const view = page->Get<HeroesView>();
    view->SetViewModelObject(model);
    Settle();
    auto* const heroes = page->Get<UICardModelMultiComponent>();
    EXPECT_EQ(ModelCount(heroes), 1) << "there is no third slot";
    EXPECT_EQ(page->FindPath("a")->Child(0)->LocalAngles().y, 170);
    EXPECT_NE(Of(heroes, "level").find("12"), std::string::npos);
    EXPECT_TRUE(page->FindPath("a")->Get<ModelView>());
    heroes->Unbind(*view);
    Settle();
    EXPECT_EQ(ModelCount(heroes), 0);
    EXPECT_EQ(References(LION) + References(OWL), 0);
}

}  // namespace
}  // namespace VelmorGames
