/*
 * Checks what raising a signal and scrolling a long list cost. Signals are held against plain
 * std::function calls, and a list of 10,000 rows against one of 60, so that a cost that grows with
 * the rows shows up. A ScrolledList starts the platform, settles, and then runs one frame for each
 * Step; a third check counts the allocations of such frames.
 */
#include <array>
#include <functional>

#include "bench/platform/Ratios.h"
#include "platform/app/Platform.h"
#include "platform/content/Content.h"
#include "platform/rx/Signal.h"
#include "platform/template/Templates.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/RecyclingList.h"

namespace {

using namespace platform;

void RaiseSignal(benchmark::State& state) {
    Signal<int> signal;
    int64_t sum = 0;
    for (int i = 0; i < 8; ++i)
        signal.Subscribe([&sum, i](int value) { sum += value ^ i; }).ForGood();
    for (auto _ : state)
        signal.Raise(1);
    benchmark::DoNotOptimize(sum);
}

// The same eight listeners, called directly: the reference for what the signal itself adds.
void CallFunctions(benchmark::State& state) {
    std::array<std::function<void(int)>, 8> functions;
    int64_t sum = 0;
    for (int i = 0; i < 8; ++i)
        functions[static_cast<size_t>(i)] = [&sum, i](int value) { sum += value ^ i; };
    // Keeps the compiler from working out the targets and inlining the calls.
    benchmark::DoNotOptimize(functions);
    for (auto _ : state) {
        for (const std::function<void(int)>& function : functions)
            function(1);
    }
    benchmark::DoNotOptimize(sum);
}

// A list that a finger keeps moving up and down by nearly a row in each frame.
class ScrolledList {
public:
    explicit ScrolledList(int rows) {
        Services services;
        // The clock is shared with the platform, so that Step can advance it by hand.
        services.m_clock = m_clock;
        Platform::Start(std::move(services));
        SceneObject* const canvas = SceneObject::CreateUi("canvas", nullptr);
        canvas->Add<Canvas>();
        // The template goes before the first frame, and with it the last thing that is freed.
        m_list = Clone(Templates::Parse("List", R"(
            <Object name="list" size="900,1200"><RecyclingList/>
              <Object name="row" size="880,100"><Image/><Object name="a"/><Object name="b"/></Object></Object>)"),
                       canvas)
                     ->Get<RecyclingList>();
        m_list->SetFill([this](SceneObject*, int index) { m_sum += index; });
        m_list->SetCount(rows);
        m_list->Refill(rows / 2);
        // Two and a half swings of 40 frames, so that later steps meet a list that has settled.
        for (int i = 0; i < 100; ++i)
            Step();
    }
    ~ScrolledList() { Platform::Stop(); }

    void Step() {
        UiRect* const content = m_list->Scroll()->Content();
        // Frames 1 to 19 add 90 to the place, 20 to 39 take it away, 40 to 59 add it again: the
        // content swings between -90 and +1710 around its start.
        content->SetAnchoredPosition(content->AnchoredPosition() +
                                     Vec2{0, ++m_frame / 20 % 2 ? -90.0f : 90.0f});
        m_clock->Advance(TimeSpan::FromMs(16));
        Platform::RunFrame();
    }

private:
    std::shared_ptr<ManualClock> m_clock = std::make_shared<ManualClock>();
    RecyclingList* m_list;
    int m_frame = 0;
    int64_t m_sum = 0;
};

template <int ROWS>
void Scroll(benchmark::State& state) {
    ScrolledList list(ROWS);
    for (auto _ : state)
        list.Step();
}

double CountScrollAllocations() {
    ScrolledList list(10'000);
    // Taken after the constructor's steps, so that set-up isn't counted; the teardown comes after
    // the result is worked out.
    const size_t before = AllocationCount();
    for (int i = 0; i < 1000; ++i)
        list.Step();
    return static_cast<double>(AllocationCount() - before);
}

}  // namespace

void AddObjectRatios() {
    bench::AddRatio("platform.signal_to_8_listeners", 3.0, RaiseSignal, CallFunctions);
    bench::AddRatio("platform.scrolling_10000_rows_not_60", 1.3, Scroll<10'000>, Scroll<60>);
    bench::AddFigure("platform.allocations_while_scrolling", 0, CountScrollAllocations);
}
