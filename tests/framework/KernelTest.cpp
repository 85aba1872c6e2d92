/*
 * Checks the kernel's boot order, its refusal of a second kernel, its clocks and its pause, then
 * DisposeWith and the container that services are looked up in. A kernel test makes a
 * KernelFixture, adds its components, calls Boot, which runs frames until the game is ready, and
 * then moves time by hand with Step. The services made here record what is done to them, in
 * s_journal or in lists of their own, and the test compares that record with what it expects. The
 * container tests need neither kernel nor frames and work on small types that show how they were
 * built.
 */
#include <gmock/gmock.h>

#include "KernelFixture.h"

namespace VelmorGames {
namespace {

using testing::ElementsAre;

// Outlives the fixtures, so that notes written while a kernel is torn down can still be read. A
// test that compares it has to clear it first.
std::vector<std::string> s_journal;
void Note(std::string text) {
    s_journal.push_back(std::move(text));
}

// A service whose set-up takes a frame and which notes all that is done to it.
template <char NAME>
class NotingService : public SystemServiceComponent<NotingService<NAME>> {
public:
    // The letter is a template argument, so each letter is a type of its own with its own
    // Instance().
    std::string Name() const { return std::string(1, NAME); }
    void Setup() override { Note(Name() + ".Setup"); }
    Routine SetupAsync() override {
        Note(Name() + ".begin");
        // The wait stretches the set-up over a frame. Without it the journal couldn't show whether
        // the kernel waits for one service before it begins the next.
        co_await NextFrame();
        Note(Name() + ".end");
    }
    void KernelLoaded() override { Note(Name() + ".KernelLoaded"); }
    void Shutdown() override { Note(Name() + ".Shutdown"); }
};

// A service without a scene object: the loader puts it into the container, and the kernel finds it
// there by its interface.
class NotingContainerService : public SystemService {
public:
    explicit NotingContainerService(std::string name) : m_name(std::move(name)) {}
    void Setup() override { Note(m_name + ".Setup"); }
    Routine SetupAsync() override {
        co_await NextFrame();
        Note(m_name + ".end");
    }
    std::string m_name;
};

class NotingLoader : public SystemLoader {
public:
    void Load() override {
        // Both members have to point at the kernel's own objects by the time Load runs, since a
        // loader registers through them.
        EXPECT_EQ(Container, &GameKernel::Container());
        EXPECT_EQ(EventAggregator, &GameKernel::EventAggregator());
        Note("Load");
        for (const char* name : {"C", "D"}) {
            Container->RegisterInstance<ISystemService>(std::make_shared<NotingContainerService>(name), name);
        }
        // Without a name nobody sets it up.
        Container->RegisterInstance<ISystemService>(std::make_shared<NotingContainerService>("nameless"));
    }
};

TEST(GameKernel, BootsInAFixedOrder) {
    // Other tests use NotingService too and leave their notes behind.
    s_journal.clear();
    {
        // The inner block ends the fixture before the journal is compared, because the two
        // Shutdown notes come when the kernel goes down.
        KernelFixture game;
        game.Add<NotingLoader>();
        game.Add<NotingService<'A'>>();
        // Switched off before the boot, X must not appear in the journal at all, not even with its
        // Setup.
        game.Add<NotingService<'X'>>()->SetEnabled(false);
        game.Add<NotingService<'B'>>();

        // The kernel's broker is there as soon as the fixture is made, and subscribing before Boot
        // is what lets the test hear the loader's events.
        MessageBroker& events = GameKernel::EventAggregator();
        events.Receive<SystemLoaderEvent>().Subscribe([](const SystemLoaderEvent& event) {
            Note(event.State == SystemState::Loading ? "Loading" : "Loaded");
        });
        int64_t loadedAt = 0, readyAt = 0;
        events.Receive<GameKernelLoadedEvent>().Subscribe([&](const GameKernelLoadedEvent& event) {
            EXPECT_EQ(event.Kernel, GameKernel::Instance());
            EXPECT_TRUE(GameKernel::IsKernelLoaded());
            loadedAt = Time::Frame();
            Note("KernelLoaded");
        });
        events.Receive<GameReadyEvent>().Subscribe([&](const GameReadyEvent&) {
            readyAt = Time::Frame();
            Note("Ready");
        });
        game.Boot();
        EXPECT_EQ(readyAt - loadedAt, 1) << "the ends of two frames";
    }
    // The loader runs first. Then the components get Setup one after another, and only after that
    // their SetupAsync, each run to its end before the next begins. The container's named services
    // follow, with Setup and SetupAsync together for C and then for D. Shutdown goes backwards, B
    // before A.
    EXPECT_THAT(s_journal,
                ElementsAre("Loading", "Load", "Loaded", "A.Setup", "B.Setup", "A.begin", "A.end", "B.begin",
                            "B.end", "C.Setup", "C.end", "D.Setup", "D.end", "KernelLoaded", "A.KernelLoaded",
                            "B.KernelLoaded", "Ready", "B.Shutdown", "A.Shutdown"));
}

TEST(GameKernel, RefusesASecondOne) {
    KernelFixture game;
    const auto* const service = game.Add<NotingService<'A'>>();
    game.Boot();
    GameKernel* const first = GameKernel::Instance();
    // The template carries a service ahead of its kernel and another on a child, so both orders of
    // coming to life are tried against the kernel that is already there.
    SceneObject* const second = SceneObject::CreateTemplate("Second");
    second->Add<NotingService<'A'>>();  // comes to life before the kernel that is refused
    second->Add<GameKernel>();
    SceneObject::Create("", second)->Add<NotingService<'A'>>();
    Clone(second, nullptr);
    second->DestroyNow();
    // The running service must still be the registered one, although two more of its type have
    // just been cloned.
    EXPECT_EQ(NotingService<'A'>::Instance(), service) << "its services neither";
    EXPECT_THAT(game.m_platform.Log.Lines(LogKind::Exception),
                ElementsAre(testing::HasSubstr("Loading Kernel twice is not a good practice!")));
    // Asked again after a frame, so that a clean-up of the refused copy that comes late can't take
    // the first kernel or its service with it unnoticed.
    game.Step();
    EXPECT_EQ(GameKernel::Instance(), first);
    EXPECT_EQ((NotingService<'A'>::Instance()), service);
}

// Notes the clocks that it is updated with.
template <int KIND>
class ClockService : public SystemServiceComponent<ClockService<KIND>> {
public:
    // KIND 0 follows the scaled clock, 1 the unscaled one, and 2 wants no updates of either sort.
    bool IgnoreTimeScale() const override { return KIND == 1; }
    bool IgnoreUpdate() const override { return KIND == 2; }
    void OnUpdate(int time, int delta) override { m_updates.push_back({time, delta}); }
    void OnFixedUpdate(int time, int delta) override { m_fixedUpdates.push_back({time, delta}); }
    std::vector<std::pair<int, int>> m_updates, m_fixedUpdates;
};

TEST(GameKernel, KeepsItsClocksInWholeMilliseconds) {
    KernelFixture game;
    const auto* const scaled = game.Add<ClockService<0>>();
    const auto* const unscaled = game.Add<ClockService<1>>();
    const auto* const idle = game.Add<ClockService<2>>();
    game.Boot();
    EXPECT_TRUE(scaled->m_updates.empty()) << "nothing runs before the game is ready";

    // Later times are compared as offsets from this one, so the test doesn't depend on how long
    // the boot took.
    const int start = static_cast<int>(Time::Now().MsDown());
    game.Step(10);
    ASSERT_EQ(scaled->m_updates.size(), 1u);
    EXPECT_EQ(scaled->m_updates[0], std::pair(start + 10, start + 10))
        << "the first delta is all time so far";

    // At half speed 25 ms become 12.5. The scaled clock goes from start + 10 to start + 22.5,
    // which is told as 22 with a delta of 12; the next step brings it to start + 35 with a delta
    // of 13. The half millisecond is carried over, and the deltas add up to 25.
    Time::SetScale(0.5f);
    game.Step(25);  // 12.5 ms of game time
    EXPECT_EQ(scaled->m_updates.back(), std::pair(start + 22, 12));
    EXPECT_EQ(unscaled->m_updates.back(), std::pair(start + 35, 25));
    game.Step(25);
    EXPECT_EQ(scaled->m_updates.back(), std::pair(start + 35, 13));
    Time::SetScale(1);

    for (const std::pair<int, int>& step : scaled->m_fixedUpdates) {
        EXPECT_EQ(step.first % 20, 0);
        EXPECT_EQ(step.second, 20);
    }
    // Ignoring the time scale changes OnUpdate alone; fixed steps are the same for both services.
    EXPECT_EQ(scaled->m_fixedUpdates, unscaled->m_fixedUpdates);
    EXPECT_TRUE(idle->m_updates.empty() && idle->m_fixedUpdates.empty());
}

TEST(GameKernel, StandsStillWhilePaused) {
    KernelFixture game;
    const auto* const service = game.Add<ClockService<0>>();
    game.Boot();
    game.Step();
    std::vector<bool> told;
    GameKernel::Instance()->OnPause.Subscribe([&](bool isPaused) { told.push_back(isPaused); });
    const int before = GameKernel::GetGameTime();
    const size_t updates = service->m_updates.size(), fixedUpdates = service->m_fixedUpdates.size();

    // The argument of Pause is no on-off switch: after Pause(false) the game still stands still.
    // Four calls tell three values, as the two Pause calls account for a single true between them.
    GameKernel::Continue();
    GameKernel::Pause(true);
    GameKernel::Pause(false);
    game.m_platform.Run(3);
    EXPECT_EQ(service->m_updates.size(), updates);
    EXPECT_EQ(service->m_fixedUpdates.size(), fixedUpdates);
    GameKernel::Continue();
    game.Step();
    // The three seconds of the pause are neither in the time nor in the first delta after it.
    EXPECT_EQ(service->m_updates.back(), std::pair(before + 20, 20)) << "the pause leaves no trace";
    EXPECT_THAT(told, ElementsAre(false, true, false));
}

// The class name given here is the one that turns up in the error message below.
class Subscriber : public SystemService {
    VELMOR_CLASS(Subscriber);
};

TEST(DisposeWith, RefusesAnOwnerThatHasEnded) {
    Subscriber owner;
    const Signal<> signal;
    // DisposeWith ties the subscription to its owner, so that disposing of the owner ends it.
    DisposeWith(signal.Subscribe([] {}), owner);
    owner.Dispose();
    EXPECT_FALSE(signal.HasListeners());
    try {
        DisposeWith(signal.Subscribe([] {}), owner);
        FAIL();
    } catch (const std::logic_error& error) {
        EXPECT_STREQ(error.what(), "DisposeWith on Subscriber object is already disposed");
    }
    // Reset makes a disposed owner usable again, and it can take subscriptions once more.
    owner.Reset();
    EXPECT_NO_THROW(DisposeWith(signal.Subscribe([] {}), owner));
}

// --- Container

struct Base {
    virtual ~Base() = default;
};
struct Part : Base {};
// Counts how often it is constructed, which shows whether the container built one behind the
// scenes.
struct Counting : Part {
    Counting() { ++s_made; }
    static inline int s_made = 0;
};
// m_built tells which constructor ran: "one", "two", or the number of Bases handed over. The third
// constructor leaves both pointers null.
struct Whole {
    Whole(std::shared_ptr<Part> part) : m_built("one"), m_part(part) {}
    Whole(std::shared_ptr<Part> part, std::shared_ptr<Base> base)
        : m_built("two"), m_part(part), m_base(base) {}
    Whole(std::vector<std::shared_ptr<Base>> all, std::shared_ptr<Part>, std::shared_ptr<Part>)
        : m_built(std::to_string(all.size())) {}
    std::string m_built;
    std::shared_ptr<Part> m_part;
    std::shared_ptr<Base> m_base;
};

TEST(GameContainer, FindsByTypeAndName) {
    GameContainer container;
    const auto first = std::make_shared<Part>(), second = std::make_shared<Part>(),
               third = std::make_shared<Part>();
    container.RegisterInstance<Base>(first, "first");
    container.RegisterInstance<Base>(second, "second");
    container.RegisterInstance<Base>(third);
    container.RegisterInstance<Part>(third, "part");
    EXPECT_EQ(container.Resolve<Base>(), third);
    EXPECT_EQ(container.Resolve<Base>("second"), second);
    EXPECT_EQ(container.Resolve<Base>(""), nullptr) << "no name and an empty one are two keys";
    container.RegisterInstance<Base>(third, "first");
    // The third object is registered under several keys but comes once, in the place that "first"
    // had.
    EXPECT_THAT(container.ResolveAll<Base>(), ElementsAre(third, second))
        << "a new one keeps the old one's place";
}

TEST(GameContainer, BuildsWhatIsMappedOnly) {
    GameContainer container;
    container.Register<Base, Part>("derived");
    // With true as the second argument the mapping isn't used, and there is no instance to find.
    EXPECT_EQ(container.Resolve<Base>("derived", true), nullptr);
    EXPECT_NE(container.Resolve<Base>("derived"), container.Resolve<Base>("derived"))
        << "a new one each time";
    EXPECT_EQ(container.ResolveAll<Base>().size(), 1u);
    EXPECT_TRUE(container.ResolveAll<Part>().empty()) << "the mapping is one of Base";
    container.Register<Part, Counting>("counting");
    container.ResolveAll<Whole>();
    // Counting isn't related to Whole, and the container has to know that without making one to
    // look at.
    EXPECT_EQ(Counting::s_made, 0) << "nothing is made for another type's sake";
    EXPECT_EQ(container.ResolveAll<Base>().size(), 2u) << "a Part is a Base";
    container.Clear();
    container.Register<Base, Part>("derived");

    const auto part = std::make_shared<Part>(), named = std::make_shared<Part>();
    container.RegisterInstance<Part>(part);
    container.RegisterInstance<Base>(named, "base");
    // The names given in a description are used to look up the parameters. Nothing is registered
    // as "part", so the nameless Part serves there, while "base" finds its instance by name.
    container.Describe<Whole>(Constructor<Part>{{"part"}});
    container.Describe<Whole>(Constructor<Part, Base>{{"part", "base"}});
    const std::shared_ptr<Whole> whole = container.CreateInstance<Whole>();
    EXPECT_EQ(whole->m_built, "two");
    EXPECT_EQ(whole->m_part, part);
    EXPECT_EQ(whole->m_base, named) << "by the parameter's name";
    // One argument given by the caller selects the constructor with one parameter.
    EXPECT_EQ(container.CreateInstance<Whole>(named)->m_built, "one");
    container.Describe<Whole>(Constructor<AllOf<Base>, Part, Part>{{"all", "a", "b"}});
    EXPECT_EQ(container.CreateInstance<Whole>()->m_built, "2") << "an instance and a mapping";

    // Arguments that are known at run time only.
    container.Register<Whole, Whole>();
    // An argument counts with the pointer type it is given as. Here part is turned into a pointer
    // to Base first, as the second parameter asks for; two pointers to Part match no description
    // and throw below.
    const ConstructorArguments arguments{named, std::shared_ptr<Base>(part)};
    const std::shared_ptr<Whole> given = container.Resolve<Whole>({}, false, arguments);
    EXPECT_EQ(given->m_part, named);
    EXPECT_EQ(given->m_base, part);
    EXPECT_THROW(container.CreateInstance<Whole>(ConstructorArguments{part, part}), std::logic_error)
        << "a Part is given where a Base is asked for";

    EXPECT_EQ((container.ResolveRelation<Whole, Base>()), nullptr);
    // A relation is looked up by the pair of types, here Whole and Base, and gives null until that
    // pair is registered.
    container.RegisterRelation<Whole, Base, Part>();
    EXPECT_NE((container.ResolveRelation<Whole, Base>()), nullptr);
}

}  // namespace
}  // namespace VelmorGames
