/*
 * Measures what the game kernel costs in a frame in which its services have nothing to do. Its
 * time is set against a platform frame with a full screen of widgets and against one with as many
 * plain components, and its allocations are counted. Running starts and stops the platform around
 * each measurement; RunningKernel puts the kernel and its services on top.
 */
#include <cstdlib>
#include <memory>
#include <utility>

#include "bench/support/Allocations.h"
#include "bench/support/RatioBench.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/InputManager.h"
#include "platform/app/Platform.h"
#include "platform/graphics/Screen.h"
#include "platform/ui/Button.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"

namespace VelmorGames {
namespace {

constexpr int SERVICES = 26, WIDGETS = 1000;

// Each is a class of its own, as in the game.
template <int NUMBER>
class IdleService : public SystemServiceComponent<IdleService<NUMBER>> {};
template <int NUMBER>
class IdleComponent : public Component {
public:
    void OnUpdate() override {}
    void OnFixedStep() override {}
};
// The template parameter is itself a template, so one helper serves services and components. The
// fold adds T<0>, T<1> and so on, in that order.
template <template <int> class T, int... NUMBERS>
void AddAll(SceneObject* object, std::integer_sequence<int, NUMBERS...>) {
    (object->Add<T<NUMBERS>>(), ...);
}

class Running {
public:
    Running() {
        Services services;
        // The clock is shared and not handed over: RunFrame() still has to advance it after the
        // services have been moved away.
        services.m_clock = m_clock;
        Platform::Start(std::move(services));
    }
    ~Running() {
        Platform::Stop();
        GameKernel::Forget();
    }
    void RunFrame() const {
        // A manual clock stands still by itself, so without this each frame would take no time.
        m_clock->Advance(TimeSpan::FromMs(20));
        Platform::RunFrame();
    }

private:
    std::shared_ptr<ManualClock> m_clock = std::make_shared<ManualClock>();
};

class RunningKernel : public Running {
public:
    RunningKernel() {
        SceneObject* const kernel = SceneObject::Create("Kernel");
        kernel->Add<GameKernel>();
        kernel->Add<InputManager>();
        // One fewer than SERVICES, as InputManager above is the remaining one: 25 and 1 make 26.
        AddAll<IdleService>(kernel, std::make_integer_sequence<int, SERVICES - 1>());
        // Twenty frames of 20 ms are 400 ms of game time. Work done once at the start is over by
        // then, and a kernel that never got going would make every figure look too good.
        for (int frame = 0; frame < 20; ++frame)
            RunFrame();
        if (GameKernel::GetGameTime() == 0) std::abort();  // it must be running
    }
    // Calls the kernel directly, one fixed step and one update, so the platform's own frame is not
    // in its time.
    static void RunKernel() {
        GameKernel::Instance()->OnFixedStep();
        GameKernel::Instance()->OnUpdate();
    }
};

void RunKernel(benchmark::State& state) {
    const RunningKernel game;
    for (auto _ : state)
        game.RunKernel();
}

// A screen full of widgets that nobody touches.
void RunPlatform(benchmark::State& state) {
    const Running platform;
    SceneObject* const canvas = SceneObject::CreateUi("Canvas", nullptr);
    canvas->Add<Canvas>();
    for (int i = 0; i < WIDGETS; ++i) {
        SceneObject* const widget = SceneObject::CreateUi("widget", canvas);
        // The kinds take turns, which gives 334 images, 333 labels and 333 buttons.
        if (i % 3 == 0) widget->Add<Image>();
        if (i % 3 == 1) widget->Add<Label>();
        if (i % 3 == 2) widget->Add<Button>();
    }
    const auto runFrame = [&] {
        platform.RunFrame();
        Screen::Draw();  // as in a window
    };
    // The first frame has new widgets to deal with, so it runs before the timing.
    runFrame();
    for (auto _ : state)
        runFrame();
}

// As many components that the platform updates by itself.
void RunComponents(benchmark::State& state) {
    const Running platform;
    AddAll<IdleComponent>(SceneObject::Create("Components"), std::make_integer_sequence<int, SERVICES>());
    platform.RunFrame();
    for (auto _ : state)
        platform.RunFrame();
}

double CountAllocations() {
    const RunningKernel game;
    // Read only after the constructor has warmed the kernel up. The figure is the sum over all
    // 1000 frames, so a single allocation already shows against the limit of 0.
    const size_t before = AllocationCount();
    for (int frame = 0; frame < 1000; ++frame)
        game.RunKernel();
    return static_cast<double>(AllocationCount() - before);
}

}  // namespace
}  // namespace VelmorGames

int main(int argc, char** argv) {
    using namespace VelmorGames;
    bench::AddRatio("framework.idle_kernel_frame", 0.05, RunKernel, RunPlatform);
    bench::AddRatio("framework.services_beside_components", 1.5, RunKernel, RunComponents);
    bench::AddFigure("framework.idle_kernel_allocations", 0, CountAllocations);
    return bench::RunRatios(argc, argv);
}
