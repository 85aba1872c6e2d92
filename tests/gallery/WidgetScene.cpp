/*
 * Builds one page that shows the widgets side by side in their styles and states. BuildWidgets
 * lays the background, title and panel, then hands the panel to one function for each group, and
 * these hang their widgets below it. Nearly everything goes through Put, which makes an object,
 * pins it to its parent's upper left corner and adds the component asked for. Each group has its
 * own fixed band of the panel's height, so a taller group means moving those below it.
 */
#include <string>
#include <vector>

#include "gallery/Scenes.h"
#include "look/Cards.h"
#include "platform/ui/Button.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "platform/ui/Mask.h"
#include "platform/ui/Slider.h"
#include "platform/ui/TextInput.h"
#include "platform/ui/Toggle.h"

namespace gallery {

using namespace platform;
using namespace look;

namespace {

// A picture that game code draws for itself.
class HeroCard : public Graphic {
public:
    CardLook m_look;
    // The look is read at the time of painting, so it has to be filled in before the first paint,
    // as AddPictures does right after Put.
    void Paint(UiPainter& paint, const Rect& rect) const override { PaintCard(paint, rect, m_look); }
};

// Left, top, width and height within the parent, as designers measure.
template <class T>
T* Put(SceneObject* parent, const Rect& place, const char* name = "widget") {
    SceneObject* const object = SceneObject::CreateUi(name, parent);
    // Anchor and pivot both sit in the upper left corner. Since y grows upwards in the parent, a
    // distance from the top turns negative: a top of 40 becomes -40.
    object->Rect()->SetAnchors({0, 1}, {0, 1});
    object->Rect()->SetPivot({0, 1});
    object->Rect()->SetSize(place.Size());
    object->Rect()->SetAnchoredPosition({place.x, -place.y});
    return object->Add<T>();
}

// Returns the label so that the caller can go on with alignment, wrapping or overflow, which are
// left as they are here.
Label* Words(SceneObject* parent, const Rect& place, std::string text, const char* style = "text.body") {
    Label* const label = Put<Label>(parent, place);
    label->SetStyle(style);
    label->SetText(std::move(text));
    return label;
}

// Without an icon an empty name is set. The button is returned so that a caller can lock it or
// turn it.
Button* Press(SceneObject* parent, const Rect& place, const char* text, const char* style,
              const char* icon = "") {
    Button* const button = Put<Button>(parent, place);
    button->SetStyle(style);
    button->SetText(text);
    button->SetIcon(icon);
    return button;
}

void AddButtons(SceneObject* panel) {
    // Each row runs from 40 to 980, which leaves 40 on both sides of the panel's 1020.
    Press(panel, {40, 40, 460, 130}, "Fight", "button.primary");
    Press(panel, {520, 40, 220, 130}, "Details", "button.secondary");
    Press(panel, {760, 40, 220, 130}, "Leave", "button.danger");
    Press(panel, {40, 190, 300, 110}, "Shop", "button.secondary", "shop");
    Press(panel, {360, 190, 300, 110}, "Locked", "button.primary")->SetInteractable(false);
    Press(panel, {680, 190, 110, 110}, "", "button.secondary", "cog");
    Press(panel, {810, 190, 170, 110}, "Skip", "button.plain");
}

void AddSwitches(SceneObject* panel) {
    const char* const names[] = {"Sound", "Music", "Shake"};
    for (int i = 0; i < 3; ++i) {
        Toggle* const toggle = Put<Toggle>(panel, {40 + 240 * static_cast<float>(i), 330, 220, 64});
        toggle->SetText(names[i]);
        // Sound and Shake are on and Music is off. Shake is then locked, which shows the state of
        // a switch that is on but can't be changed.
        toggle->SetOn(i != 1);
        if (i == 2) toggle->SetInteractable(false);
    }
    // Set up by hand because Put returns a single component, while this object takes a layout and
    // a toggle group and then serves as parent. The anchors follow the same rule as in Put.
    SceneObject* const tabs = SceneObject::CreateUi("tabs", panel);
    tabs->Rect()->SetAnchors({0, 1}, {0, 1});
    tabs->Rect()->SetPivot({0, 1});
    tabs->Rect()->SetSize({940, 90});
    tabs->Rect()->SetAnchoredPosition({40, -430});
    LayoutGroup* const row = tabs->Add<LayoutGroup>();
    row->SetKind(LayoutKind::Row);
    row->SetSpacing({12, 0});
    // Four tabs of 200 and three gaps of 12 take 836 of the 940, so the row has room left to
    // stretch into.
    row->SetStretches(true);
    tabs->Add<ToggleGroup>();
    for (const char* const name : {"All", "Tanks", "Blades", "Support"}) {
        // The position stays at zero because the row places its children itself.
        Toggle* const tab = Put<Toggle>(tabs, {0, 0, 200, 90});
        tab->SetStyle("tab");
        tab->SetText(name);
        // Compared as a string_view, since == on two plain character pointers would compare
        // addresses and not letters.
        if (std::string_view(name) == "Tanks") tab->SetOn(true);
    }
}

void AddBars(SceneObject* panel) {
    Slider* const slider = Put<Slider>(panel, {40, 560, 440, 56});
    slider->SetValue(0.6f);
    ProgressBar* const life = Put<ProgressBar>(panel, {520, 566, 460, 44});
    life->SetStyle("bar.life");
    life->SetValue(0.72f);
    // The text is set apart from the value, so the two have to be kept in step by hand.
    life->SetText("720 / 1000");
    ProgressBar* const little = Put<ProgressBar>(panel, {520, 630, 220, 30});
    little->SetStyle("bar.monster");
    // The two small bars show the extremes: 0.02 of 220 is a sliver of 4.4, narrower than the bar
    // is high, and the next one is full.
    little->SetValue(0.02f);
    ProgressBar* const honey = Put<ProgressBar>(panel, {760, 630, 220, 30});
    honey->SetStyle("bar.honey");
    honey->SetValue(1);
    ScrollBar* const scroll = Put<ScrollBar>(panel, {40, 640, 440, 16});
    scroll->SetVertical(false);
    scroll->SetValue(0.3f);
}

void AddTexts(SceneObject* panel) {
    Image* const well = Put<Image>(panel, {40, 690, 460, 250});
    well->SetStyle("well");
    // Tries colour, sign, size, wrapping and a second script in one label. Escape keeps the tag in
    // the name from being read as markup, so it appears as typed; text that a player enters needs
    // the same.
    Label* const text = Words(well->Object(), {20, 10, 420, 230},
                              "A <color=#FFE39A>rich</color> text with <sprite=1> signs that "
                              "<size=44>wraps</size>, 中文 too, and a name: " +
                                  Label::Escape("<b>Bob"));
    text->SetAnchor(TextAnchor::Middle);
    Image* const narrow = Put<Image>(panel, {520, 690, 460, 76});
    narrow->SetStyle("input");
    // The next two boxes have the same size but treat a line that is too long differently: this
    // one makes the letters smaller, the other turns wrapping off and cuts the line.
    Words(narrow->Object(), {20, 0, 420, 76}, "Shrinks until the whole line fits into here", "text.heading")
        ->SetOverflow(TextOverflow::Shrink);
    Image* const cut = Put<Image>(panel, {520, 782, 460, 76});
    cut->SetStyle("input");
    Label* const line = Words(cut->Object(), {20, 0, 420, 76}, "Ends where its box ends, whatever comes");
    line->SetWraps(false);
    line->SetOverflow(TextOverflow::Cut);
    Put<TextInput>(panel, {520, 874, 460, 76})->SetPlaceholder("Write here");
}

void AddPictures(SceneObject* panel) {
    const float top = 970;
    // 190 by 255 has nearly the proportions of the 241 by 323 used in PaintCards, so the card
    // keeps its shape.
    HeroCard* const card = Put<HeroCard>(panel, {40, top, 190, 255});
    card->m_look = {.quality = Quality::Gold,
                    .isPlus = true,
                    .element = Element::Gift,
                    .profession = Profession::Guard,
                    .icon = "griffin-symbol",
                    .name = "Gryphe",
                    .level = "Lv 12"};
    const char* const icons[] = {"two-coins", "cut-diamond", "chisel"};
    for (int i = 0; i < 3; ++i) {
        Image* const item = Put<Image>(panel, {260 + 140 * static_cast<float>(i), top, 120, 120});
        item->Show("Items/" + std::string(icons[i]));
        if (i == 2) item->SetGrey(true);
    }
    for (int i = 0; i < 3; ++i) {
        // The second row starts 135 below the first and ends at 255, level with the card on the
        // left.
        Image* const filled = Put<Image>(panel, {260 + 140 * static_cast<float>(i), top + 135, 120, 120});
        if (i > 0) filled->SetColour(palette::HONEY);
        filled->SetFillDirection(i == 0 ? FillFrom::Clock : i == 1 ? FillFrom::Bottom : FillFrom::Left);
        // Fills of 0.35, 0.55 and 0.75, each from another direction. Only the first shows a
        // picture; the others are plain honey areas.
        filled->SetFill(0.35f + 0.2f * static_cast<float>(i));
        if (i == 0) filled->Show("Heroes/lion");
    }

    // A turned widget on a mask, half out of it.
    Image* const window = Put<Image>(panel, {700, top, 280, 255});
    window->SetStyle("slot");
    window->Object()->Add<Mask>();
    // Reaches from 60 to 320 in a window 280 wide, so even unturned it would leave the mask on the
    // right.
    Button* const turned = Press(window->Object(), {60, 100, 260, 110}, "Turned", "button.primary");
    turned->Object()->SetLocalAngles({0, 0, 20});
    SceneObject* const faded = SceneObject::CreateUi("faded", window->Object());
    // The alpha sits on the parent and not on the button, to show that a group fades what is below
    // it. The parent keeps the rectangle that CreateUi gives it, and the button's -60 and -40
    // count from that rectangle's upper left corner.
    faded->Add<CanvasGroup>()->SetAlpha(0.4f);
    Press(faded, {-60, -40, 200, 90}, "Faint", "button.secondary");
}

void AddGrid(SceneObject* panel) {
    Image* const box = Put<Image>(panel, {40, 1255, 940, 250});
    box->SetStyle("panel.inner");
    LayoutGroup* const grid = box->Object()->Add<LayoutGroup>();
    grid->SetKind(LayoutKind::Grid);
    grid->SetCellSize({104, 104});
    // Padding leaves 908 of the 940. Seven cells with their gaps take 800 and eight would take
    // 916, so the thirteen pictures fall into a row of seven and one of six.
    grid->SetSpacing({12, 12});
    grid->SetPadding({16, 16, 16, 16});
    grid->SetAlign(LayoutAlign::Centre);
    constexpr const char* heroes[] = {"lion", "owl",  "badger", "swan",   "fox",  "raven",  "unicorn",
                                      "bear", "wolf", "turtle", "rabbit", "hawk", "octopus"};
    // The empty rectangle will do because the grid gives each cell its place and size. The 13 has
    // to match the list above.
    for (int i = 0; i < 13; ++i)
        Put<Image>(box->Object(), {})->Show(std::string("Heroes/") + heroes[i]);
}

}  // namespace

// Needs a canvas of 1080 by 1920 for the fixed places to fit. The background is added first so
// that it lies behind the rest.
void BuildWidgets(SceneObject* canvas) {
    Image* const night = Put<Image>(canvas, {0, 0, 1080, 1920});
    night->SetStyle("night");
    // Replaces the fixed size from Put, so the background follows the canvas.
    night->GetRect()->Stretch();
    Label* const title = Words(canvas, {30, 60, 1020, 90}, "Widgets", "text.outlined");
    title->SetFontSize(72);
    title->SetAlign(TextAlign::Centre);
    // The height of 1545 follows from the last group: the grid ends at 1255 + 250 = 1505, plus a
    // margin of 40.
    Image* const panel = Put<Image>(canvas, {30, 170, 1020, 1545});
    panel->SetStyle("panel");
    AddButtons(panel->Object());
    AddSwitches(panel->Object());
    AddBars(panel->Object());
    AddTexts(panel->Object());
    AddPictures(panel->Object());
    AddGrid(panel->Object());
    Image* const toast = Put<Image>(canvas, {140, 1765, 800, 96});
    toast->SetStyle("toast");
    Words(toast->Object(), {0, 0, 800, 96}, "Saved", "text.ink")->SetAlign(TextAlign::Centre);
}

}  // namespace gallery
