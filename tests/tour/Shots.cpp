/*
 * Saves pictures of the running game and prints a line for each text that looks doubtful in them.
 * The constructor takes window size, language and folder from the environment. Take then walks the
 * root canvases in drawing order, works out for each label where its letters fall and what its
 * parents leave visible, and compares it with the labels before it. Findings are only printed and
 * fail no test.
 */
#include "tour/Shots.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <set>

#include "platform/app/Application.h"
#include "platform/object/UiRect.h"
#include "platform/store/Store.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Label.h"
#include "platform/ui/Mask.h"
#include "platform/ui/Selectable.h"

namespace VelmorGames {
namespace {

using platform::Label;
using platform::Rect;
using platform::SceneObject;

constexpr float SMALLEST_TEXT = 20;  // in units of the 1080 that a window has

// Rectangles that don't meet give a negative size: with 0 to 10 and 15 to 20 the width is 10 - 15
// = -5. Those who call it have to test the size, as IsThere does.
Rect Common(const Rect& a, const Rect& b) {
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::min(a.XMax(), b.XMax()) - x, std::min(a.YMax(), b.YMax()) - y};
}
bool IsThere(const Rect& rect) {
    return rect.width > 3 && rect.height > 3;
}

// What an object's parents leave of the window for it; nothing when they hide it.
Rect Window(const SceneObject* object, const Rect& screen) {
    Rect window = screen;
    for (const SceneObject* o = object; o; o = o->Parent()) {
        const auto* const group = o->Get<platform::CanvasGroup>();
        // Each group is judged alone and the alphas aren't multiplied: two nested groups of 0.5
        // still count as visible.
        if (group && (group->IsHidden() || group->Alpha() < 0.3f)) return {};
        // A mask cuts what is below it, so the object's own mask is passed over.
        if (o != object && o->Get<platform::Mask>() && o->Rect())
            window = Common(window, o->Rect()->ScreenRect());
    }
    return window;
}

// The screen, popup or bubble that an object is part of: those may cover each other.
const SceneObject* ScreenOf(const SceneObject* object) {
    // Climbs until the parent is one of the boxes: for a label in screens/UITask this gives
    // UITask. Without such a parent it ends at the root.
    for (; object->Parent(); object = object->Parent()) {
        const std::string& above = object->Parent()->Name();
        if (above == "screens" || above == "panels" || above.ends_with("Canvas")) break;
    }
    return object;
}

// What is open, from the bottom up.
std::string ScreensOn(const platform::Canvas& canvas) {
    std::string names;
    // Each name brings its own leading space, so that Take can print the list right behind the
    // picture's name.
    const auto add = [&names](const SceneObject* box) {
        for (const SceneObject* const screen : box->Children())
            if (screen->IsActive() && screen->Name().starts_with("UI")) names += " " + screen->Name();
    };
    add(canvas.Object());
    for (const char* const box : {"panels", "screens"})
        if (const SceneObject* const found = canvas.Object()->FindDeep(box)) add(found);
    return names;
}

struct SeenText {
    const Label* m_label;
    const SceneObject* m_screen;
    Rect m_ink;     // on the screen
    Rect m_window;  // what its masks leave free
};

// Where the letters are, which may be more or less than the label's box.
Rect InkOf(const Label& label, float scale) {
    const Rect box = label.GetRect()->ScreenRect();
    const platform::Vec2 size = label.Layout().Size() * scale;
    // The side is 0, 1 or 2 for begin, middle and end. With room 100 and length 40 the text starts
    // at 0, 30 or 60; with length 140 in the middle it starts 20 before the box.
    const auto along = [](float begin, float room, float length, int side) {
        return begin + (room - length) * 0.5f * float(side);
    };
    // The anchor counts against the direction of y, hence the 2 minus.
    return {along(box.x, box.width, size.x, int(label.Align())),
            along(box.y, box.height, size.y, 2 - int(label.Anchor())), size.x, size.y};
}

// Screen pixels for one unit of the label. A label without width would divide by zero and gets 1.
float ScaleOf(const Label& label) {
    const float size = label.GetRect()->Size().x;
    return size > 0 ? label.GetRect()->ScreenRect().width / size : 1;
}

}  // namespace

Shots::Shots() {
    if (const char* const size = std::getenv("LOOK_SIZE")) {
        platform::Int2 s{1080, 1920};
        // A number that can't be read keeps its default: LOOK_SIZE=540 gives 540x1920.
        std::sscanf(size, "%dx%d", &s.x, &s.y);
        platform::Application::Device().m_screenSize = s;
    }
    if (const char* const language = std::getenv("LOOK_LANGUAGE"))
        platform::Store::SetText("PrefsLanguage", language);
    m_dir = std::getenv("LOOK_DIR") ? std::getenv("LOOK_DIR") : "shots";
    std::filesystem::create_directories(m_dir);
}

void Shots::Take(const test::TestPlatform& platform, const std::string& name) const {
    platform.Screenshot(m_dir + "/" + name + ".png");
    std::string screens;
    for (const platform::Canvas* const canvas : platform::Canvas::InDrawingOrder())
        if (canvas->IsRoot()) screens += ScreensOn(*canvas);
    std::printf("SHOT %s%s\n", name.c_str(), screens.c_str());

    const auto tell = [&name](const char* what, const Label& label) {
        std::printf("TEXT %s: %s: %s \"%.40s\"\n", what, name.c_str(), label.Object()->Path().c_str(),
                    label.Text().c_str());
    };
    const platform::Int2 size = platform::Application::Device().m_screenSize;
    const Rect screen{0, 0, float(size.x), float(size.y)};
    for (const platform::Canvas* const canvas : platform::Canvas::InDrawingOrder()) {
        if (!canvas->IsRoot()) continue;
        // Starts anew for each canvas, so texts of different canvases are never held against each
        // other.
        std::vector<SeenText> seen;
        for (const Label* const label : canvas->Object()->InChildren<Label>()) {
            if (label->Text().empty() || label->Alpha() < 0.3f || !label->IsActiveAndEnabled()) continue;
            const float scale = ScaleOf(*label);
            const SeenText text{label, ScreenOf(label->Object()), InkOf(*label, scale),
                                Window(label->Object(), screen)};
            if (!IsThere(Common(text.m_ink, text.m_window))) continue;
            const float unit = float(size.x) / 1080;
            // A narrow window lowers the limit, a wide one doesn't raise it: at 540 it is 10
            // pixels, from 1080 on 20.
            if (label->Layout().FontSize() * scale < SMALLEST_TEXT * std::min(unit, 1.0f))
                tell("tiny", *label);
            if (text.m_ink.x < -2 || text.m_ink.XMax() > screen.width + 2) tell("outside", *label);
            if (label->Overflow() == platform::TextOverflow::Cut &&
                label->Layout().Size().x > label->GetRect()->Size().x + 2)
                tell("cut", *label);
            // Only earlier labels are looked at, so each pair is told once, under the later one.
            for (const SeenText& other : seen) {
                if (other.m_screen != text.m_screen) continue;
                const Rect both =
                    Common(Common(text.m_ink, other.m_ink), Common(text.m_window, other.m_window));
                // Lines may touch a little: for texts 20 and 40 high, the overlap must be higher
                // than 6 and wider than 4.
                if (both.width > 4 && both.height > 0.3f * std::min(text.m_ink.height, other.m_ink.height))
                    tell(("over \"" + other.m_label->Text().substr(0, 20) + "\"").c_str(), *label);
            }
            seen.push_back(text);
        }
    }
    std::fflush(stdout);
}

}  // namespace VelmorGames
