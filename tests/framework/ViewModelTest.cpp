/*
 * Checks how controllers, view models and views work together, and how objects are written to text
 * and read back. A controller makes and initialises a view model, a view binds to it along with
 * its parts, and subscriptions tied to the bindings end when the model is changed or the view
 * goes. The Mvvm tests run on a kernel held by their fixture, where early creation events wait for
 * Boot, and showing and destroying wait for Step. Views and parts report into the shared
 * s_journal, whose order is then compared.
 */
#include <gmock/gmock.h>

#include <cstdio>
#include <system_error>

#include "KernelFixture.h"
#include "framework/mvvm/JsonStream.h"
#include "framework/mvvm/MVVMKernelExtensions.h"
#include "framework/mvvm/SerializationExtensions.h"
#include "framework/mvvm/UIViewResolver.h"
#include "framework/mvvm/ViewBase.h"
#include "framework/mvvm/ViewComponentOf.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;

class UIShopViewModel : public ViewModel {
    VELMOR_CLASS(UIShopViewModel);
    using ViewModel::ViewModel;

    // GoldProperty isn't put into the stream, so its value doesn't survive a round trip, unlike
    // the identifier and m_chapterId.
    void Write(ISerializerStream& stream) const override {
        ViewModel::Write(stream);
        stream.SerializeInt("ChapterId", m_chapterId);
    }
    // The key must be the one used in Write. When it is missing the field becomes 0 and doesn't
    // keep its former value.
    void Read(ISerializerStream& stream) override {
        ViewModel::Read(stream);
        m_chapterId = stream.DeserializeInt("ChapterId");
    }

    Property<int> GoldProperty;
    int m_chapterId = 0;
};

class UIShopController : public Controller {
    VELMOR_CLASS(UIShopController);
    // Makes just the bare object. Its identifier is set by the time Initialize runs, which the
    // journal relies on.
    std::shared_ptr<ViewModel> CreateEmpty() override { return New<UIShopViewModel>(); }
    void Initialize(ViewModel& viewModel) override { m_journal.push_back("init " + viewModel.Identifier()); }
    // Runs on Dispose of a view model this controller made, while its identifier can still be
    // read.
    void DisposingViewModel(ViewModel& viewModel) override {
        m_journal.push_back("dispose " + viewModel.Identifier());
    }
    std::vector<std::string> m_journal;
};

// What happens to a view and its parts, in order.
std::vector<std::string> s_journal;

class UIShopView : public ViewBase<UIShopViewModel> {
    VELMOR_CLASS(UIShopView);

    void PreBind() override { s_journal.push_back("PreBind"); }
    void Bind() override {
        s_journal.push_back("Bind " + Model()->Identifier());
        // The lambda captures this, so the subscription is tied to Bindings(). Without that the
        // model would go on calling a view that shows something else or is already destroyed.
        Model()->GoldProperty.SubscribeChanges([this](int gold) { m_gold = gold; }).EndWith(Bindings());
    }
    void AfterBind() override { s_journal.push_back("AfterBind"); }
    void Unbind() override { s_journal.push_back("Unbind"); }
    void DoArrange() override { s_journal.push_back("DoArrange"); }
    // The base runs first, so whatever it sets off stands in the journal before "OnHidden".
    void OnHidden() override {
        ViewBase::OnHidden();
        s_journal.push_back("OnHidden");
    }
    int m_gold = 0;
};

class PricePart : public ViewComponent {
    // The view already has its new model when its parts are bound, so the pointer is used
    // unchecked. Setting a null model doesn't lead here.
    void Bind(IViewBase& view) override {
        s_journal.push_back("part " + view.ViewModelObject()->Identifier());
    }
};

class Mvvm : public testing::Test {
protected:
    // The journal is a global and would otherwise carry the entries of the preceding test into
    // this one.
    Mvvm() { s_journal.clear(); }
    // A fresh view model with this identifier.
    static std::shared_ptr<UIShopViewModel> Make(const std::string& identifier) {
        // No controller takes part here, so tests can have a view model without registering one.
        // The aggregator comes from the kernel, so m_game must exist by then.
        const auto viewModel = std::make_shared<UIShopViewModel>(GameKernel::EventAggregator());
        viewModel->SetIdentifier(identifier);
        return viewModel;
    }
    KernelFixture m_game;
};

TEST_F(Mvvm, ControllersAnnounceWhatWasMadeBeforeThem) {
    const auto controller = std::make_shared<UIShopController>();
    RegisterController(GameKernel::Container(), controller);
    int announced = 0;
    // Subscribed before the first Create, so an announcement that came too early would be counted.
    GameKernel::EventAggregator().Receive<ViewModelCreatedEvent>().Subscribe(
        [&](const auto&) { ++announced; });
    controller->Create("one");
    controller->Create("two");
    EXPECT_EQ(announced, 0);

    // The events of the two early creations are held back and come out here; once booted, a
    // creation is announced at once.
    m_game.Boot();
    EXPECT_EQ(announced, 2);
    const std::shared_ptr<UIShopViewModel> made = CreateViewModel<UIShopViewModel>();
    EXPECT_EQ(announced, 3);
    // 36 is the length of a GUID as text, 32 hex digits and 4 hyphens: without a given name, a
    // view model gets an identifier of its own.
    EXPECT_EQ(made->Identifier().size(), 36u);
    const std::string id = made->Identifier();
    made->Dispose();
    EXPECT_THAT(controller->m_journal, ElementsAre("init one", "init two", "init " + id, "dispose " + id));
}

TEST_F(Mvvm, AViewModelNeedsItsController) {
    // No controller is registered in this test, so nothing can make the view model, and the call
    // throws instead of returning null.
    EXPECT_THROW(CreateViewModel<UIShopViewModel>(), std::logic_error);
    EXPECT_THROW(Controller().Create(), std::logic_error) << "the base knows no view model to make";
    ViewModelManager<UIShopViewModel> manager;
    const auto viewModel = Make("a");
    manager.Add(viewModel);
    // Adding the same object twice leaves one entry. A view model of another type is refused with
    // bad_cast and doesn't get into the list.
    manager.Add(viewModel);
    EXPECT_THROW(manager.Add(std::make_shared<ViewModel>()), std::bad_cast);
    EXPECT_THAT(manager.ViewModels(), ElementsAre(viewModel));
}

TEST_F(Mvvm, TextsBringAViewModelBack) {
    const auto before = Make("shop"), after = Make("");
    before->m_chapterId = 5107;
    after->DeserializeFromJSON(before->SerializeToJSON());
    EXPECT_EQ(after->Identifier(), "shop");
    EXPECT_EQ(after->m_chapterId, 5107);
    // An empty object resets the view model: "shop" and 5107 from the lines above are gone, not
    // kept.
    after->DeserializeFromJSON("{}");
    EXPECT_EQ(after->Identifier(), "");
    EXPECT_EQ(after->m_chapterId, 0);
    EXPECT_THROW(after->DeserializeFromJSON("shop"), FormatError);
}

TEST_F(Mvvm, ViewModelsMayHoldOthers) {
    RegisterController(GameKernel::Container(), std::make_shared<UIShopController>());
    const auto kept = Make("kept"), gone = Make("gone");
    // Registered under its identifier, kept is found again when the text is read, so the result is
    // the same object. gone isn't in the container and comes back as a new one.
    RegisterViewModel(GameKernel::Container(), kept, "kept");
    gone->m_chapterId = 7;
    JsonStream stream, read;
    // Has the fields of the view models written too, which is how the 7 reaches the rebuilt copy
    // of gone.
    stream.DeepSerialize = true;
    stream.SerializeObjectArray("all", {kept, gone});
    stream.SerializeBytes("bytes", {1, 2, 255});
    stream.SerializeVector3("place", {1, 2.5f, 3});
    stream.SerializeQuaternion("turn", {0, 0.6f, 0, 0.8f});
    // The fresh GUID keeps runs at the same time from sharing a file.
    const std::string file = "/tmp/velmor-view-models-" + NewGuid();
    FileSerializerStorage(file).Save(stream);
    FileSerializerStorage(file).Load(read);
    std::remove(file.c_str());
    // The failed Load must leave read as it was, since the checks below go on taking values that
    // the first Load brought.
    EXPECT_THROW(FileSerializerStorage(file).Load(read), std::system_error);

    const std::vector<std::shared_ptr<ViewModel>> all = read.DeserializeViewModelArray("all");
    ASSERT_EQ(all.size(), 2u);
    EXPECT_EQ(all[0], kept);
    EXPECT_NE(all[1], gone);
    EXPECT_EQ(static_cast<UIShopViewModel&>(*all[1]).m_chapterId, 7);
    EXPECT_EQ(read.DeserializeViewModel("none"), nullptr);
    EXPECT_EQ(read.DeserializeBytes("bytes"), (std::vector<uint8_t>{1, 2, 255}));
    EXPECT_EQ(read.DeserializeVector3("place"), (Vec3{1, 2.5f, 3}));
    EXPECT_EQ(read.DeserializeQuaternion("turn").w, 0.8f);
}

// Something that is no view model and may point to another of its kind.
struct Page : IUFSerializable {
    VELMOR_CLASS(Page);
    const std::string& Identifier() const override { return m_identifier; }
    void Write(ISerializerStream& stream) const override {
        stream.SerializeInt("Number", m_number);
        // A null link is left out of the text. Read then gets null for the missing key, and
        // dynamic_pointer_cast passes it on; an object of another type would become null as well.
        if (m_next) stream.SerializeObject("Next", *m_next);
    }
    void Read(ISerializerStream& stream) override {
        m_identifier = stream.DeserializeString("Identifier");
        m_next = std::dynamic_pointer_cast<Page>(stream.DeserializeObject("Next"));
        m_number = stream.DeserializeInt("Number");
    }
    std::string m_identifier;
    int m_number = 0;
    std::shared_ptr<Page> m_next;
};

TEST_F(Mvvm, ObjectsMayPointToEachOther) {
    const auto first = std::make_shared<Page>(), second = std::make_shared<Page>();
    first->m_identifier = "first";
    second->m_identifier = "second";
    first->m_number = 1;
    second->m_number = 2;
    // With this ring, writing each page in full wherever it is met would never end, hence
    // UseReferences below. The ring also consists of shared pointers and has to be cut by hand at
    // the end.
    first->m_next = second;
    second->m_next = first;
    const auto types = std::make_shared<DefaultTypeResolver>();
    // No controller makes a Page, so the resolver has to know the class before the reading stream
    // can build one from its name.
    types->Add<Page>();

    for (const bool isDeep : {true, false}) {
        SCOPED_TRACE(isDeep);
        JsonStream stream, read;
        stream.DeepSerialize = isDeep;
        stream.UseReferences = true;
        stream.TypeResolver = read.TypeResolver = types;
        // The null entry keeps its place, so the array comes back with three elements.
        stream.SerializeArray<Page>("pages", {first, second, nullptr});
        read.Load(stream.Save());
        const std::vector<std::shared_ptr<IUFSerializable>> pages = read.DeserializeObjectArray("pages");
        ASSERT_EQ(pages.size(), 3u);
        const auto one = std::dynamic_pointer_cast<Page>(pages[0]),
                   two = std::dynamic_pointer_cast<Page>(pages[1]);
        ASSERT_TRUE(one && two);
        EXPECT_EQ(pages[2], nullptr);
        // Written deep, the numbers and links return, and each link leads to the very object in
        // pages, not to a further copy. Written shallow, the pages are made but keep 0 and null.
        EXPECT_EQ(one->m_number, isDeep ? 1 : 0);
        EXPECT_EQ(one->m_next, isDeep ? two : nullptr);
        EXPECT_EQ(two->m_next, isDeep ? one : nullptr);
        // Cutting one link is enough to break the ring; otherwise the two read pages would keep
        // each other alive for good.
        one->m_next = nullptr;
    }
    first->m_next = nullptr;

    JsonStream hostile;
    // In turn: a class that exists but isn't one to be made here, a name that is unknown, and a
    // number in place of an object; "d" is missing altogether. Each reads as null without an
    // exception.
    hostile.Load(R"({"a":{"TypeName":"UIShopController"},"b":{"TypeName":"Nobody"},"c":7})");
    for (const char* name : {"a", "b", "c", "d"})
        EXPECT_EQ(hostile.DeserializeObject(name), nullptr) << name;
}

// The order of the fields matters because the test below fills a Chapter by position.
struct Chapter {
    enum class Kind { Story, Trial };
    Kind Is = Kind::Story;
    int16_t Stars = 3;
    Vec2 Place;
    std::vector<std::string> Names;
    std::shared_ptr<Chapter> Next;
    // One walk serves writing and reading, since each gets the field itself and can assign to it.
    // The order of the calls is the order of the keys in the text, and a field left out here would
    // be neither written nor read.
    template <class Each>
    void Properties(Each&& each) {
        each("Is", Is);
        each("Stars", Stars);
        each("Place", Place);
        each("Names", Names);
        each("Next", Next);
    }
};

TEST(SerializationExtensions, TurnAnyObjectIntoATreeAndBack) {
    using namespace SerializationExtensions;
    Chapter chapter{Chapter::Kind::Trial, 5, {1, 2.5f}, {"a", "b"}, std::make_shared<Chapter>()};
    const std::string text = SerializeObject(chapter).Write();
    // An enum is written as its number, so Trial is 1. The inner Chapter shows the defaults, and
    // its null Next ends the nesting.
    EXPECT_EQ(text, R"({"Is":1,"Stars":5,"Place":{"x":1.0,"y":2.5},"Names":["a","b"],)"
                    R"("Next":{"Is":0,"Stars":3,"Place":{"x":0.0,"y":0.0},"Names":[],"Next":null}})");
    const auto copy = DeserializeObject<Chapter>(text);
    // Chapter has no operator==, so the copy is compared through its text.
    EXPECT_EQ(SerializeObject(copy).Write(), text);
    EXPECT_EQ(DeserializeObject<Chapter>(R"({"Is":1})").Stars, 3) << "what isn't there stays as it begins";
    // An int16_t ends at 32,767. For 70,000 the result is 0, neither the default 3 nor the 4,464
    // that cutting to 16 bits would give.
    EXPECT_EQ(DeserializeObject<Chapter>(R"({"Stars":70000})").Stars, 0) << "no such number";
}

TEST_F(Mvvm, ViewsBindInOrder) {
    SceneObject* const object = SceneObject::Create("UIShop");
    UIShopView* const view = object->Add<UIShopView>();
    object->Add<PricePart>();
    const auto first = Make("first"), second = Make("second");

    view->SetViewModelObject(first);
    // Setting the same model again does nothing: the journal gains no entry and the model isn't
    // counted twice.
    view->SetViewModelObject(first);
    EXPECT_EQ(first->References, 1);
    object->Add<PricePart>();  // the view is bound already
    view->SetViewModelObject(second);
    // Null unbinds the view but leaves it marked as bound, so setting first afterwards calls
    // Unbind again. That makes the two in a row in the journal, and Unbind must cope with Model()
    // being null.
    view->SetViewModelObject(nullptr);
    EXPECT_TRUE(view->IsBound());
    EXPECT_EQ(view->Model(), nullptr);
    view->SetViewModelObject(first);
    // Parts are bound before the view's own PreBind, Bind and AfterBind. The second "part first"
    // comes from the part added to a view that was bound already and is caught up at once.
    EXPECT_THAT(s_journal,
                ElementsAre("part first", "PreBind", "Bind first", "AfterBind", "part first",  //
                            "Unbind", "part second", "PreBind", "Bind second", "AfterBind",    //
                            "Unbind", "Unbind", "part first", "PreBind", "Bind first", "AfterBind"));
    EXPECT_THROW(view->SetViewModelObject(std::make_shared<ViewModel>()), std::bad_cast);
}

TEST_F(Mvvm, SubscriptionsEndWithEitherSide) {
    SceneObject* const object = SceneObject::Create("UIShop");
    UIShopView* const view = object->Add<UIShopView>();
    const auto first = Make("first"), second = Make("second");
    view->SetViewModelObject(first);
    first->GoldProperty.Set(7);
    EXPECT_EQ(view->m_gold, 7);
    // Ends the subscription from the model's side while the view is alive and still shows this
    // model.
    first->Unbind();
    EXPECT_FALSE(first->GoldProperty.HasListeners());

    // A cell that shows something else no longer hears of what it showed before.
    view->SetViewModelObject(second);
    view->SetViewModelObject(first);
    EXPECT_FALSE(second->GoldProperty.HasListeners());
    int destroyed = 0;
    // Subscribed after the switches above, so just what follows Destroy is counted.
    GameKernel::EventAggregator().Receive<ViewModelDestroyedEvent>().Subscribe([&](const auto& event) {
        EXPECT_EQ(event.ViewModel, first.get());
        ++destroyed;
    });
    object->Destroy();
    // Destroy takes effect with this Step. The test still holds first, so the event doesn't mean
    // that its memory is gone, and the property can be asked afterwards.
    m_game.Step();
    EXPECT_EQ(destroyed, 1);
    EXPECT_FALSE(first->GoldProperty.HasListeners());
}

class GoldPart : public ViewComponentOf<UIShopViewModel> {
    VELMOR_CLASS(GoldPart);
    void Bind() override {
        Model()->GoldProperty.Subscribe([this](int gold) { m_gold = gold; }).EndWith(Bindings());
    }
    int m_gold = 0;
};

TEST_F(Mvvm, PartsOfAViewFollowItsPresentModelAlone) {
    SceneObject* const object = SceneObject::Create("UIShop");
    UIShopView* const view = object->Add<UIShopView>();
    const auto* const part = object->Add<GoldPart>();
    const auto first = Make("first"), second = Make("second");
    view->SetViewModelObject(first);
    first->GoldProperty.Set(7);
    EXPECT_EQ(part->m_gold, 7);
    view->SetViewModelObject(second);
    second->GoldProperty.Set(9);
    // The old model is set last: a subscription left over from it would turn the 9 into 8.
    first->GoldProperty.Set(8);
    EXPECT_EQ(part->m_gold, 9);
    EXPECT_EQ(part->Model(), second.get());

    view->SetViewModelObject(nullptr);  // closed and kept
    second->GoldProperty.Set(10);
    EXPECT_EQ(part->m_gold, 9);
    EXPECT_EQ(part->Model(), nullptr);
}

TEST_F(Mvvm, ViewsAreLaidOutBeforeTheyAreSeen) {
    SceneObject* const object = SceneObject::Create("UIShop");
    object->SetLocalPosition({1, 2, 3});
    UIShopView* const view = object->Add<UIShopView>();
    view->Prepare();
    EXPECT_FALSE(object->IsActive());

    // Show only starts the work. The first Step activates the object 100,000 away in z, where 3
    // becomes 100,003, and the second Step puts it back.
    view->Show([] { s_journal.push_back("shown"); });
    EXPECT_FALSE(object->IsActive()) << "not inside the call";
    m_game.Step();
    EXPECT_TRUE(object->IsActive());
    EXPECT_EQ(object->LocalPosition(), (Vec3{1, 2, 100003}));
    m_game.Step();
    EXPECT_EQ(object->LocalPosition(), (Vec3{1, 2, 3}));
    view->Hide([] { s_journal.push_back("hidden"); });
    // Hide is finished within its call, as no Step lies between it and this check. Unbind runs
    // even though no model was set.
    EXPECT_THAT(s_journal, ElementsAre("DoArrange", "shown", "hidden", "Unbind", "OnHidden"));

    // The object goes before the showing can finish, so the waiting callback has to be dropped.
    // Two Steps follow because that is how long the showing above took.
    view->Show([] { s_journal.push_back("never"); });
    object->Destroy();
    m_game.Step();
    m_game.Step();
    EXPECT_NE(s_journal.back(), "never");
}

}  // namespace
}  // namespace VelmorGames
