/*
 * Measures a screen with thousands of real UI objects: how long its frames take when all or a few
 * widgets change, how often idle frames allocate, and how much memory the objects need. FullScreen
 * starts the platform and builds the grid; Change and Move alter it, and Frame advances the clock,
 * runs the platform and returns the canvas's recorded list. Only the measurements that compare
 * drawing send that list to the renderer.
 */
#include <malloc.h>

#include <string>
#include <vector>

#include "bench/platform/Ratios.h"
#include "bench/support/DrawList.h"
#include "platform/app/Application.h"
#include "platform/app/Platform.h"
#include "platform/graphics/Screen.h"
#include "platform/render/Palette.h"
#include "platform/ui/Button.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/CanvasPicture.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"

namespace {

using namespace platform;

// A screen full of small widgets in a grid: a third each of buttons, icons and numbers.
class FullScreen {
public:
    explicit FullScreen(int count) {
        Application::Device().m_screenSize = {1080, 1920};
        Services services;
        services.m_clock = m_clock;
        Platform::Start(std::move(services));
        SceneObject* const canvas = SceneObject::CreateUi("canvas", nullptr);
        m_canvas = canvas->Add<Canvas>();
        SceneObject* const grid = SceneObject::CreateUi("grid", canvas);
        grid->Rect()->Stretch();
        m_layout = grid->Add<LayoutGroup>();
        m_layout->SetKind(LayoutKind::Grid);
        const int columns = count > 5000 ? 90 : 50;
        m_layout->SetColumns(columns);
        // 3,000 widgets fill 50 columns and 60 rows. The 1 more keeps room for a row that isn't
        // full, as with 10,000, where 90 columns give 111 rows and 10 widgets more. The 1.5 is the
        // spacing set below.
        m_cell = {1080 / static_cast<float>(columns) - 1.5f,
                  1920 / static_cast<float>(count / columns + 1) - 1.5f};
        m_layout->SetCellSize(m_cell);
        m_layout->SetSpacing({1.5f, 1.5f});
        for (int i = 0; i < count; ++i) {
            SceneObject* const object = SceneObject::CreateUi("widget", grid);
            if (i % 3 == 0) m_buttons.push_back(object->Add<Button>());
            if (i % 3 == 1) m_images.push_back(object->Add<Image>());
            if (i % 3 == 2) m_labels.push_back(object->Add<Label>());
        }
        for (Image* image : m_images)
            image->SetIcon("two-coins");
        for (Label* label : m_labels)
            label->SetFontSize(14);
        Change(1);
        for (int i = 0; i < 3; ++i)
            Frame();
    }
    ~FullScreen() { Platform::Stop(); }

    // One in `every` widgets gets another look or text.
    void Change(size_t every) {
        ++m_frame;
        // The start wanders with the frame, so that other widgets change each time: with 100,
        // frame 2 takes 2, 102 and so on to 3302. The number of images bounds all three vectors,
        // so the count must leave 0 or 1 when divided by 3.
        for (size_t i = m_frame % every; i < m_images.size(); i += every) {
            m_buttons[i]->SetSelected(!m_buttons[i]->IsSelected());
            m_images[i]->SetColour(m_images[i]->GetColour() == palette::HONEY ? palette::BONE
                                                                              : palette::HONEY);
            m_labels[i]->SetText(std::to_string((i + m_frame) % 1000));
        }
    }
    // The width switches with the parity of m_frame, which only Change raises; with one Change
    // before each Move, the cells get another size each time.
    void Move() { m_layout->SetCellSize(m_cell - Vec2{m_frame % 2 ? 0.5f : 0.0f, 0}); }
    const UiDrawList& Frame() {
        m_clock->Advance(TimeSpan::FromMs(16));
        Platform::RunFrame();
        return m_canvas->Picture().Record();
    }

private:
    std::shared_ptr<ManualClock> m_clock = std::make_shared<ManualClock>();
    Canvas* m_canvas;
    LayoutGroup* m_layout;
    Vec2 m_cell;
    std::vector<Button*> m_buttons;
    std::vector<Image*> m_images;
    std::vector<Label*> m_labels;
    size_t m_frame = 0;
};

void DrawAllChanging(benchmark::State& state) {
    FullScreen screen(3000);
    for (auto _ : state) {
        screen.Change(1);
        screen.Move();
        bench::Draw(screen.Frame());
    }
}

void DrawReadyBuffer(benchmark::State& state) {
    FullScreen screen(3000);
    const UiDrawList& list = screen.Frame();
    for (auto _ : state)
        bench::Draw(list);
}

// Nothing is drawn here, so that the changes and their frame alone are timed.
template <size_t EVERY>
void ChangeOneIn(benchmark::State& state) {
    FullScreen screen(10'000);
    for (auto _ : state) {
        screen.Change(EVERY);
        screen.Frame();
    }
}

double CountIdleAllocations() {
    FullScreen screen(3000);
    // The first drawing may allocate what later ones keep, so it comes before the count.
    Screen::Draw();
    const size_t before = AllocationCount();
    for (int i = 0; i < 100; ++i) {
        screen.Frame();
        Screen::Draw();
    }
    return static_cast<double>(AllocationCount() - before);
}

double MegabytesOfIdleObjects() {
    Platform::Start({});
    SceneObject* const root = SceneObject::CreateUi("root", nullptr);
    // Bytes in use on the heap, with the root already made; the second reading follows a frame, so
    // what the objects make in it counts too.
    const size_t before = mallinfo2().uordblks;
    for (int i = 0; i < 10'000; ++i)
        SceneObject::CreateUi("object", root)->Add<Image>();
    Platform::RunFrame();
    const size_t after = mallinfo2().uordblks;
    Platform::Stop();
    return static_cast<double>(after - before) / 1e6;
}

}  // namespace

void AddWidgetRatios() {
    // 15 megabytes for 10,000 objects allow 1,500 bytes each.
    bench::AddFigure("platform.megabytes_of_10000_objects", 15, MegabytesOfIdleObjects);
    bench::AddRatio("platform.changing_frame_of_3000_widgets", 1.5, DrawAllChanging, DrawReadyBuffer);
    bench::AddRatio("platform.frame_with_1_percent_changed", 0.1, ChangeOneIn<100>, ChangeOneIn<1>);
    bench::AddFigure("platform.allocations_in_idle_frames", 0, CountIdleAllocations);
}
