/*
 * Compares recording and drawing a new UI list in each frame with drawing one that is ready.
 * Record fills the list with 3,000 widgets that depend on the frame number, and the ratio shows
 * what the recording adds to the drawing: at most half as much again.
 */
#include <array>
#include <string>
#include <vector>

#include "bench/platform/Ratios.h"
#include "bench/support/DrawList.h"
#include "platform/render/Palette.h"
#include "platform/render/Style.h"
#include "platform/text/TextLayout.h"

namespace {

using namespace platform;

constexpr int WIDGETS = 3000, COLUMNS = 50;

// A third each: buttons, icons and numbers.
void Record(UiDrawList& list, int frame) {
    static const Style& button = Style::Find("button.primary");
    // Laid out once, so that the measurement has the drawing of texts but not their layout.
    static const std::vector<TextLayout> numbers = [] {
        std::vector<TextLayout> all;
        for (int i = 0; i < 100; ++i)
            all.emplace_back(std::to_string(i), TextStyle{.size = 16}, Vec2{});
        return all;
    }();
    list.Clear();
    UiPainter paint(list);
    for (int i = 0; i < WIDGETS; ++i) {
        // Widget 157 stands in column 7 and row 3, at 150.5, 96.
        const Vec2 place{static_cast<float>(i % COLUMNS) * 21.5f, static_cast<float>(i / COLUMNS) * 32};
        paint.SetTransform(Affine2::Translation(place));
        const Rect rect{0, 0, 20, 30};
        // One in seven looks different, and with each frame it is another one.
        if (i % 3 == 0) paint.Part(rect, button, (i + frame) % 7 ? LookState::Normal : LookState::Pressed);
        if (i % 3 == 1)
            paint.Icon(rect, "two-coins", IconLook::Plain((i + frame) % 7 ? palette::HONEY : palette::BONE));
        if (i % 3 == 2) paint.Text(numbers[static_cast<size_t>(i + frame) % 100], {0, 30});
    }
}

void RunChangingFrame(benchmark::State& state) {
    UiDrawList list;
    int frame = 0;
    for (auto _ : state) {
        Record(list, frame++);
        bench::Draw(list);
    }
}

void RunReadyBuffer(benchmark::State& state) {
    UiDrawList list;
    Record(list, 0);
    for (auto _ : state)
        bench::Draw(list);
}

}  // namespace

void AddUiRatios() {
    bench::AddRatio("platform.changing_ui_frame", 1.5, RunChangingFrame, RunReadyBuffer);
}
