/*
 * Makes a screen for a component class out of its description alone. Templates::Plain creates a
 * sample of the class, a FormWriter sorts its links into members and matches them with handlers of
 * the same meaning, and the write methods turn both into XML that Read takes as a template.
 * Captions, styles and closing buttons come from the words in names. The lists of members and
 * handlers are shared and shrink on the way: heading, way back and corner are taken out before
 * WriteParts writes the rest. Inner views get writers one level deeper.
 */
#include <algorithm>
#include <cctype>
#include <map>
#include <set>

#include "platform/content/Content.h"
#include "platform/data/XmlElement.h"
#include "platform/graphics/Camera.h"
#include "platform/object/UiRect.h"
#include "platform/template/Classes.h"
#include "platform/template/Description.h"
#include "platform/template/Templates.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/RecyclingList.h"
#include "platform/ui/Slider.h"
#include "platform/ui/TextInput.h"
#include "platform/ui/Toggle.h"

// A form from a description, written as a template and read like one:
//
//     +-----------------------------+
//     | Close    Bounty task        |   heading; a button that leads back
//     |  [pic] [pic]                |   pictures in rows
//     |  Player name         Marlow |   a line for each text
//     |  [ Help ]      [ Sort ]     |   buttons and switches in pairs
//     |  ( list )                   |
//     +-----------------------------+
//
// Objects of the form's own begin with "plain", so that no link is taken for one.
namespace platform {
namespace {

// Counted from 0 for the class that was asked for. A writer at depth 2 no longer fills in the
// views it links to, which also ends the descent when a class links to itself.
constexpr int DEEPEST = 3;  // views inside of views
// Heights, which HeightOf adds up before any layout has run: the nearer they are to what the parts
// really take, the better the panel fits. PICTURE is the width of a grid cell as well.
constexpr int LINE = 64, WIDGET = 104, PICTURE = 132, LIST = 760;
constexpr int PANEL_WIDTH = 940, LOWEST_PANEL = 360, HIGHEST_PANEL = 1560;
// What a grid reckons with inside of a panel. 940 less 40 on both sides of the form and 14 on both
// sides of the list leaves 832, and this stays a little below.
constexpr int LIST_WIDTH = 820;
constexpr int ROW_WIDTH = 880, ROW_PART = 92;  // of a row's sketch: it takes the width that it finds

// --- Names

// "btnQuickSave" and "OnQuickSaveClick" are both "Quick save".
std::vector<std::string> WordsOf(std::string_view name) {
    std::vector<std::string> words;
    for (size_t i = 0; i < name.size(); ++i) {
        // The cast is needed: the ctype functions are undefined for a negative char, which a byte
        // outside of ASCII can be.
        const auto c = static_cast<unsigned char>(name[i]);
        if (!std::isalnum(c)) continue;
        const auto before = static_cast<unsigned char>(i > 0 ? name[i - 1] : ' ');
        const auto after = static_cast<unsigned char>(i + 1 < name.size() ? name[i + 1] : ' ');
        // A word begins after a sign that is neither letter nor digit, at a capital that follows
        // no capital, at the last capital of a run if a small letter comes next, and at the first
        // digit of a number. "HPBar2" gives "hp", "bar" and "2".
        const bool begins = !std::isalnum(before) || (std::isupper(c) && !std::isupper(before)) ||
                            (std::isupper(c) && std::islower(after)) ||
                            (std::isdigit(c) && !std::isdigit(before));
        if (words.empty() || begins) words.emplace_back();
        words.back() += static_cast<char>(std::tolower(c));
    }
    return words;
}

// Cuts the words for kind and event off both ends, but leaves at least one, so "btnButton" still
// means "button". Names with an equal result are taken to belong together, which is how FormWriter
// finds the handler of a button.
std::vector<std::string> MeaningOf(std::string_view name) {
    static const std::set<std::string, std::less<>> FIRST = {
        "btn", "button", "text",   "txt",   "label", "lbl",   "img",  "image",  "obj",   "go",
        "tgl", "toggle", "slider", "input", "rect",  "rt",    "sr",   "trs",    "trans", "local",
        "m",   "on",     "do",     "click", "ui",    "popup", "list", "scroll", "bar"};
    static const std::set<std::string, std::less<>> LAST = {
        "click", "clicked", "change", "changed", "view", "button", "btn", "screen", "popup", "panel", "root"};
    // Slips that stand in names for good.
    static const std::map<std::string, std::string> SPELLING = {
        {"conent", "content"}, {"tect", "text"}, {"infomation", "information"}, {"owen", "owned"}};
    std::vector<std::string> words = WordsOf(name);
    while (words.size() > 1 && FIRST.contains(words.front()))
        words.erase(words.begin());
    while (words.size() > 1 && LAST.contains(words.back()))
        words.pop_back();
    // Spelling is put right after the cutting, so a "tect" in front is not cut off as "text" would
    // be: "tectName" means "text name".
    for (std::string& word : words) {
        const auto right = SPELLING.find(word);
        if (right != SPELLING.end()) word = right->second;
    }
    return words;
}

// The first word gets one capital, the short forms get all of theirs and other words none:
// "btnVipShop" becomes "VIP shop". A name without letters or digits gives an empty caption.
std::string CaptionOf(std::string_view name) {
    std::string caption;
    for (std::string word : MeaningOf(name)) {
        const bool isShort = word == "ok" || word == "vip" || word == "pvp" || word == "id" || word == "hp";
        const size_t capitals = isShort ? word.size() : caption.empty() ? 1 : 0;
        // WordsOf gives no empty words, so begin() + 1 stays inside of the word.
        std::transform(word.begin(), word.begin() + static_cast<ptrdiff_t>(capitals), word.begin(),
                       [](unsigned char c) { return static_cast<char>(std::toupper(c)); });
        caption += (caption.empty() ? "" : " ") + word;
    }
    return caption;
}

// Compares whole words: "btnBack" says "back", "btnBackpack" does not. It asks WordsOf and not
// MeaningOf, so words at the ends that MeaningOf would cut off count too. The wanted words have to
// be in small letters, because those of the name are.
bool Says(std::string_view name, std::initializer_list<std::string_view> wanted) {
    const std::vector<std::string> words = WordsOf(name);
    return std::any_of(words.begin(), words.end(), [&](const std::string& word) {
        return std::find(wanted.begin(), wanted.end(), word) != wanted.end();
    });
}

// "textContent" and the like: what is written there speaks for itself.
bool NeedsNoCaption(std::string_view name) {
    // It takes a single word of meaning: "txtName" goes without a caption, while "txtPlayerName"
    // keeps two words and is shown beside "Player name".
    const std::vector<std::string> words = MeaningOf(name);
    return words.size() == 1 &&
           Says(words[0], {"content", "text", "desc", "description", "detail", "info", "message", "msg",
                           "tip", "tips", "hint", "label", "value", "name", "notice"});
}

// Of an object that the code shows and hides: "objEmpty", "objLocked".
bool NamesAState(std::string_view name) {
    // One such word anywhere in the name is enough, but it has to be the whole word, so
    // "objUnlocked" is no match.
    return Says(name, {"empty", "lock",     "locked",   "select",   "selected", "new",     "tips",
                       "done",  "finish",   "finished", "complete", "max",      "free",    "limit",
                       "sold",  "received", "got",      "equipped", "used",     "current", "none"});
}

// Decides more than a style: WriteWayBack, TakeCorner and WriteFrame use it to pick the button
// that closes, and other buttons get their back attribute from it. A new word here can move a
// button out of the column.
bool LeadsBack(std::string_view name) {
    return Says(name, {"close", "return", "back", "exit", "cancel"});
}

const char* ButtonStyleFor(std::string_view name) {
    // Asked before the main words, so "btnClearSave" gets the danger style although "save" alone
    // would make it primary.
    if (Says(name, {"delete", "remove", "clear", "reset"})) return "button.danger";
    const bool isMain = Says(name, {"ok", "confirm", "start", "fight", "play", "enter", "login", "buy",
                                    "collect", "claim", "receive", "save", "send", "upgrade", "draw"});
    return isMain ? "button.primary" : "button.secondary";
}

// --- Classes

enum class Part { Place, Text, Picture, Button, Toggle, Slider, Input, Bar, List, Scroll, View };

// False for null too, since dynamic_cast of a null pointer gives null.
template <class T>
bool Is(const Component* component) {
    return dynamic_cast<const T*>(component) != nullptr;
}

// The order matters, because dynamic_cast also accepts derived classes. If Selectable were asked
// first, a toggle or slider derived from it would come out as a mere button; a special list would
// be lost to ScrollView in the same way. No component at all counts as a Place, and a class that
// nothing here knows is taken for a view with links of its own.
Part PartOf(const Component* c) {
    if (!c || Is<UiRect>(c)) return Part::Place;
    if (Is<TextInput>(c)) return Part::Input;
    if (Is<Toggle>(c)) return Part::Toggle;
    if (Is<Slider>(c)) return Part::Slider;
    if (Is<Selectable>(c)) return Part::Button;
    if (Is<ProgressBar>(c)) return Part::Bar;
    if (Is<Label>(c)) return Part::Text;
    if (Is<Image>(c) || Is<RawImage>(c)) return Part::Picture;
    if (Is<RecyclingList>(c)) return Part::List;
    if (Is<ScrollView>(c)) return Part::Scroll;
    return Part::View;
}

// --- Elements

using Attributes = std::vector<std::pair<std::string, std::string>>;

XmlElement Element(const std::string& name, const Attributes& attributes) {
    XmlElement element(name);
    for (const auto& [key, value] : attributes)
        element.SetAttribute(key, value);
    return element;
}

XmlElement Object(std::string_view name, const Attributes& place) {
    XmlElement object = Element("Object", {{"name", std::string(name)}});
    for (const auto& [key, value] : place)
        object.SetAttribute(key, value);
    return object;
}

std::string Size(int width, int height) {
    return std::to_string(width) + "," + std::to_string(height);
}

// Its children stand below each other, and it is as high as they are.
void MakeColumn(XmlElement& object, int padding, int spacing) {
    // HeightOf reads kind and padding back from this element, so a change to either has to be made
    // in both.
    object.Add(Element("LayoutGroup", {{"kind", "column"},
                                       {"stretch", "true"},
                                       {"padding", std::to_string(padding)},
                                       {"spacing", Size(0, spacing)}}));
    object.Add("FitToContent");
}

// Of what stands in a column, before any layout has run.
int HeightOf(const XmlElement& object) {
    // The caller adds 14 for every child, so -14 makes an object outside of the layout count for
    // nothing.
    if (object.First("IgnoreLayout")) return -14;
    const XmlElement* const group = object.First("LayoutGroup");
    if (group && group->Attribute("kind", "") == "column") {
        int padding = 0, height = 0;
        detail::ParseNumber(group->Attribute("padding", "0"), padding);
        // Each child brings its height and a gap of 14, the spacing of the main column. With
        // padding 20 and children of 48 and 104 the result is 62 + 118 + 40 = 220.
        for (const XmlElement* child : object.Children("Object"))
            height += HeightOf(*child) + 14;
        return height + 2 * padding;
    }
    // Whatever is no column counts with the height in its size attribute, even if FitToContent
    // changes it later. Such parts therefore carry a fair guess there.
    Vec2 size;
    ParseField(object.Attribute("size", "0"), size);
    return static_cast<int>(size.y);
}

// --- The form

class FormWriter {
public:
    // Everything that `component` describes, which lives in a template.
    FormWriter(Component* component, int depth) : m_depth(depth) {
        // Links are learned first and handlers gathered second, for the matching below needs both.
        // The members point to components that the writer does not own, so the sample has to
        // outlive it.
        const Description d(component);
        for (const Description::Entry& entry : d.Entries()) {
            if (entry.m_type->m_kind == FieldKind::Link) Learn(entry, component->Object());
        }
        for (const Description::HandlerEntry& handler : d.Handlers()) {
            // A class may describe anew what its base has.
            if (std::find(m_handlers.begin(), m_handlers.end(), handler.m_name) == m_handlers.end())
                m_handlers.emplace_back(handler.m_name);
            // Noted even if the name was known already, so it is enough that one of the
            // descriptions takes a value.
            if (handler.m_takesValue) m_switches.emplace(handler.m_name);
        }
        for (Member& member : m_members) {
            // "btnQuickSave" finds "OnQuickSaveClick", as both mean "quick save". The first
            // handler that fits is taken.
            const auto own = std::find_if(m_handlers.begin(), m_handlers.end(), [&](const std::string& name) {
                return MeaningOf(name) == MeaningOf(member.m_name);
            });
            const bool calls = member.m_part == Part::Button || member.m_part == Part::Toggle ||
                               member.m_part == Part::Slider || member.m_part == Part::Input;
            if (!calls || own == m_handlers.end()) continue;
            // Toggles, sliders and inputs get the bare name; just a button needs the value that
            // ClickOf may append.
            member.m_handler = member.m_part == Part::Button ? ClickOf(*own) : *own;
            // Taken out, or WriteParts would add a second button for it. Another member with the
            // same meaning finds nothing any more and keeps an empty handler.
            m_handlers.erase(own);
        }
    }

    // Asked by InnerView, which gives no box to a class that links to nothing but plain objects
    // and has no handlers left.
    bool HasLooks() const {
        return !m_handlers.empty() ||
               std::any_of(m_members.begin(), m_members.end(),
                           [](const Member& member) { return member.m_part != Part::Place; });
    }

    // A whole view: heading, the way back, and the rest in a scrolling column. Returns how high it would like
    // to be.
    int WriteView(XmlElement& top, const std::string& caption, bool hasFrame) {
        // The first text with the word "title" becomes the heading and keeps its own name there,
        // so that a link to it still finds it.
        const auto title = std::find_if(m_members.begin(), m_members.end(), [](const Member& member) {
            return member.m_part == Part::Text && Says(member.m_name, {"title"});
        });
        // The 196 at both sides keep clear of the buttons: the way back ends 36 + 150 = 186 from
        // the left, and the corner reaches 30 + 92 = 122 in from the right.
        XmlElement heading = Object(title != m_members.end() ? title->m_name : "plainHeading",
                                    {{"anchors", "0,1,1,1"}, {"offsets", "196,-124,-196,-28"}});
        heading.Add(Widget(title != m_members.end() ? title->m_component : nullptr, "Label",
                           {{"text", caption},
                            {"style", "text.title"},
                            {"size", "56"},
                            {"align", "centre"},
                            {"anchor", "middle"},
                            {"overflow", "shrink"}}));
        // Not earlier, because name and component were still read through the iterator, and not
        // later, because WriteParts would write the title a second time.
        if (title != m_members.end()) m_members.erase(title);
        top.Add(std::move(heading));
        // Has to come before WriteParts as well, since it takes the button or handler that it uses
        // out of the lists.
        if (!hasFrame) WriteWayBack(top);

        XmlElement window = Object("plainForm", {{"anchors", "0,0,1,1"}, {"offsets", "40,40,-40,-140"}});
        window.Add(Element("ScrollView", {{"horizontal", "false"}, {"content", "plainColumn"}}));
        XmlElement column =
            Object("plainColumn", {{"anchors", "0,1,1,1"}, {"pivot", "0.5,1"}, {"size", "0,0"}});
        MakeColumn(column, 0, 14);
        WriteParts(column);
        // The window leaves 140 free above it for the heading and 40 below, which makes the 180: a
        // column of 700 asks for a panel of 880. Measured here because the column is moved away
        // next.
        const int height = HeightOf(column) + 180;
        window.Add(std::move(column));
        top.Add(std::move(window));
        return height;
    }

    // What the view itself does to close goes before the frame's own way. Taken out of the rest.
    std::optional<XmlElement> TakeCorner() {
        // Looks only at handlers that no member has claimed. A closing button among the members
        // stays in the column of a framed form. Must be called before WriteView, which would turn
        // the handler into an ordinary button.
        const auto handler = std::find_if(m_handlers.begin(), m_handlers.end(),
                                          [](const std::string& name) { return LeadsBack(name); });
        if (handler == m_handlers.end()) return std::nullopt;
        XmlElement button = Object("plain" + *handler, {});
        button.Add(Element("Button", CornerLooks(*handler)));
        m_handlers.erase(handler);
        return button;
    }

    // Belongs to the writer of the frame class, while panel and corner come from that of the
    // framed view. A corner that is handed in wins; otherwise the frame's first button that leads
    // back is used, and with neither the panel has no corner button.
    void WriteFrame(XmlElement& top, XmlElement panel, std::optional<XmlElement> corner) const {
        std::string veil = "plainVeil";
        for (const Member& member : m_members) {
            // Among several plain objects the last one gives the veil its name.
            if (member.m_part == Part::Place) veil = member.m_name;
            if (corner || member.m_part != Part::Button || !LeadsBack(member.m_name)) continue;
            corner = Object(member.m_name, {});
            corner->Add(Widget(member.m_component, "Button", CornerLooks(member.m_handler)));
        }
        if (corner) {
            // Anchor and pivot are both the upper right corner, so pos is the gap to the panel's
            // edges: 30 from the right and 34 from the top.
            corner->SetAttribute("anchors", "1,1").SetAttribute("pivot", "1,1");
            corner->SetAttribute("pos", "-30,-34").SetAttribute("size", "92,84");
            panel.Add(std::move(*corner));
        }
        XmlElement around = Object(veil, {{"anchors", "0,0,1,1"}});
        around.Add(Element("Image", {{"style", "veil"}}));
        top.Add(std::move(around));
        top.Add(std::move(panel));
    }

    void WriteParts(XmlElement& column) {
        // Templates are rows for a list. If there is a list, ListBox puts them into it; if not,
        // they are written into the column like other parts.
        const bool hasList = std::any_of(m_members.begin(), m_members.end(),
                                         [](const Member& member) { return member.m_part == Part::List; });
        for (const Member& member : m_members) {
            if (!member.m_isTemplate) {
                WritePart(column, member);
            } else if (!hasList) {
                column.Add(Row(member));
            }
        }
        // No member calls these handlers, so each gets a button here; otherwise nothing in the
        // form would lead to them.
        for (const std::string& handler : m_handlers) {
            XmlElement button = Object("plain" + handler, {});
            button.Add(Element("Button", {{"text", CaptionOf(handler)},
                                          {"style", ButtonStyleFor(handler)},
                                          {"back", LeadsBack(handler) ? "true" : "false"},
                                          {"click", ClickOf(handler)}}));
            m_halves.push_back(std::move(button));
        }
        // Pictures and buttons that still wait would be lost without this last call.
        Flush(column);
    }

    // All parts side by side, in as many lines as they need; as wide as whatever holds the row.
    void WriteRow(XmlElement& row) {
        row.Add(Element("Image", {{"style", "row"}}));
        struct Line {
            std::vector<std::pair<XmlElement, float>> m_parts;  // with their widths
            float m_width = 0;
            int m_texts = 0;
        };
        // 880 less 24 is 856. Four parts of 190 take 760 and fit; a fifth would make 950 and opens
        // a new line.
        constexpr float ROOM = ROW_WIDTH - 24;
        std::vector<Line> lines(1);
        const auto add = [&](XmlElement object, Part part) {
            // 104 for a picture, 130 for a plain object, 190 for the rest. Each is narrower than
            // ROOM, so a new line is opened only after one that holds something.
            const float width = part == Part::Picture ? ROW_PART + 12 : part == Part::Place ? 130 : 190;
            if (lines.back().m_width + width > ROOM) lines.emplace_back();
            lines.back().m_parts.emplace_back(std::move(object), width);
            lines.back().m_width += width;
            lines.back().m_texts += part == Part::Text ? 1 : 0;
        };
        for (const Member& member : m_members) {
            if (member.m_isTemplate) {
                row.Add(Row(member));
            } else {
                add(RowPart(member), member.m_part);
            }
        }
        for (const std::string& handler : m_handlers) {
            XmlElement button = Object("plain" + handler, {});
            button.Add(Element("Button", {{"text", CaptionOf(handler)},
                                          {"style", ButtonStyleFor(handler)},
                                          {"click", ClickOf(handler)}}));
            add(std::move(button), Part::Button);
        }
        const int count = static_cast<int>(lines.size());
        // A line takes 92 and a gap of 8, with 16 more for the edges: one line makes 116, two make
        // 216. This replaces the size that Row had put there.
        row.SetAttribute("size", Size(0, count * (ROW_PART + 8) + 16)).SetAttribute("anchors", "0,1,1,1");
        row.SetAttribute("pivot", "0.5,1");
        for (int i = 0; i < count; ++i) {
            Line& line = lines[static_cast<size_t>(i)];
            // Texts take what is left of the line; without any, buttons stand at its end.
            const float spare = ROOM - line.m_width;
            // A picture, a text and a button take 104 + 190 + 190 = 484 of the 856. The 372 that
            // are left go to the text, which becomes 562 wide; several texts would share them
            // evenly.
            const float more = line.m_texts > 0 ? spare / static_cast<float>(line.m_texts) : 0;
            // Either way the line ends at 16 + 856 = 872: texts fill it from 16 on, and without
            // any it starts later by the spare room.
            float left = 16 + (line.m_texts > 0 ? 0 : spare);
            for (auto& [object, width] : line.m_parts) {
                // The width is asked too, because the tag of an object such as "objEmpty" also
                // holds a Label. That one is 130 wide and must not grow, for it was not counted
                // among the texts.
                if (object.First("Label") && width == 190) width += more;
                // Shares of the row instead of fixed places let the line stretch with it: 440
                // becomes 0.5, the middle of a row of whatever width.
                const auto share = [](float x) { return detail::PrintNumber(x / ROW_WIDTH); };
                // The first line begins 12 below the upper edge, each further one 100 lower. The
                // -12 in the offsets keeps neighbours apart.
                const int top = -12 - i * (ROW_PART + 8);
                object.SetAttribute("anchors", share(left) + ",1," + share(left + width) + ",1")
                    .SetAttribute("offsets", Size(0, top - ROW_PART) + "," + Size(-12, top));
                left += width;
                row.Add(std::move(object));
            }
        }
    }

    // A small view inside of a row: pictures on the left, all else below each other.
    void WriteTile(XmlElement& tile) const {
        const auto isPicture = [](const Member& member) { return member.m_part == Part::Picture; };
        const auto pictures = std::count_if(m_members.begin(), m_members.end(), isPicture);
        const auto others = static_cast<ptrdiff_t>(m_members.size()) - pictures;
        // The share of the width that belongs to the pictures: none if there are no pictures, all
        // if there is nothing else, otherwise half.
        const float middle = pictures == 0 ? 0 : others == 0 ? 1 : 0.5f;
        const auto share = [](ptrdiff_t part, ptrdiff_t all) {
            return static_cast<float>(part) / static_cast<float>(all);
        };
        ptrdiff_t picture = 0, other = 0;
        for (const Member& member : m_members) {
            XmlElement part = RowPart(member);
            Vec2 low, high;
            if (isPicture(member)) {
                // Two pictures beside other parts get 0 to 0.25 and 0.25 to 0.5 of the width, both
                // at full height. The left edge has to be worked out before the counter moves on.
                low = {middle * share(picture, pictures), 0};
                high = {middle * share(++picture, pictures), 1};
            } else {
                // Heights count from the bottom, so the first part goes to the top: of two it gets
                // 0.5 to 1, the second 0 to 0.5. Here the upper edge is the one that needs the old
                // counter.
                high = {1, 1 - share(other, others)};
                low = {middle, 1 - share(++other, others)};
            }
            part.SetAttribute("anchors", PrintField(low) + "," + PrintField(high));
            tile.Add(std::move(part));
        }
    }

private:
    // One link of the class, with the kind that Learn found for it. The name must stay that of the
    // link, because the object in the template is called by it.
    struct Member {
        std::string m_name;
        Part m_part;
        Component* m_component;  // a sample; null for an object
        bool m_isTemplate;
        std::string m_handler{};  // which it calls
    };

    // Tabs and switches tell their handlers that they are on; a button has to say it in their place.
    std::string ClickOf(const std::string& handler) const {
        // "OnSort" becomes "OnSort:true" if it takes a value, and stays as it is if not.
        return m_switches.contains(handler) ? handler + ":true" : handler;
    }

    static Attributes CornerLooks(const std::string& handler) {
        return {{"text", "\u00D7"}, {"style", "button.secondary"}, {"back", "true"}, {"click", handler}};
    }

    // Learns what a link wants by giving it something: m_standIn works on a fresh object, and the
    // last component found there afterwards tells the kind. A name that is known already is passed
    // over, so the first entry counts.
    void Learn(const Description::Entry& entry, SceneObject* sample) {
        const bool isKnown = std::any_of(m_members.begin(), m_members.end(),
                                         [&](const Member& m) { return m.m_name == entry.m_name; });
        if (isKnown) return;
        SceneObject* const object = SceneObject::CreateUi(std::string(entry.m_name), sample);
        entry.m_type->m_link->m_standIn(entry.m_field, object);
        Component* const last = object->Components().back();
        const Part part = PartOf(last);
        // A second camera would be seen; an optional part too deep down would only take room.
        if (Is<Camera>(last) || (entry.m_isOptional && part == Part::View && m_depth + 1 >= DEEPEST)) return;
        m_members.push_back(
            {std::string(entry.m_name), part, part == Part::Place ? nullptr : last, entry.m_isTemplate});
    }

    // The component with those of the attributes that its class knows.
    static XmlElement Widget(Component* sample, const std::string& fallback, const Attributes& attributes) {
        // With a sample the element is named after the real class, so that a derived one is not
        // replaced by its base, and attributes that its description does not list are left out.
        // Without a sample or a registered name the fallback gets all attributes as they are.
        const std::string name = sample ? Classes::NameOf(*sample) : fallback;
        XmlElement element(name.empty() ? fallback : name);
        if (!sample || name.empty()) return Element(fallback, attributes);
        const Description d(sample, Description::Wanted::Fields);
        for (const auto& [key, value] : attributes) {
            const bool isKnown = std::any_of(d.Entries().begin(), d.Entries().end(),
                                             [&key = key](const auto& entry) { return entry.m_name == key; });
            if (isKnown) element.SetAttribute(key, value);
        }
        return element;
    }

    static XmlElement MemberWidget(const Member& member, const std::string& caption) {
        // Only lists reach the default. Places and views do not come here, for WritePart and
        // RowPart deal with them before.
        switch (member.m_part) {
            case Part::Text:
                return Widget(member.m_component, "Label",
                              {{"align", "right"}, {"anchor", "middle"}, {"overflow", "shrink"}});
            case Part::Picture:
                return Widget(member.m_component, "Image", {{"style", "slot"}, {"keepAspect", "true"}});
            case Part::Button:
                return Widget(member.m_component, "Button",
                              {{"text", caption},
                               {"style", ButtonStyleFor(member.m_name)},
                               {"back", LeadsBack(member.m_name) ? "true" : "false"},
                               {"click", member.m_handler}});
            case Part::Toggle:
                return Widget(member.m_component, "Toggle",
                              {{"text", caption}, {"change", member.m_handler}});
            case Part::Slider:
                return Widget(member.m_component, "Slider", {{"change", member.m_handler}});
            case Part::Input:
                return Widget(member.m_component, "TextInput",
                              {{"placeholder", caption}, {"change", member.m_handler}});
            case Part::Bar:
                return Widget(member.m_component, "ProgressBar", {});
            case Part::Scroll:
                return Widget(member.m_component, "ScrollView", {});
            default:
                return Widget(member.m_component, "RecyclingList", {});
        }
    }

    static XmlElement Caption(const std::string& caption, const Attributes& place, const char* style) {
        XmlElement object = Object("plainCaption", place);
        object.Add(Element(
            "Label", {{"text", caption}, {"style", style}, {"anchor", "middle"}, {"overflow", "shrink"}}));
        return object;
    }

    // A class that was never registered comes as a stand-in, when the links are filled.
    static void AddClass(XmlElement& object, const Member& member) {
        const std::string name = member.m_component ? Classes::NameOf(*member.m_component) : "";
        if (!name.empty()) object.Add(name);
    }

    // An object that the code shows and hides, such as "objEmpty": its name is its content. Hidden until then,
    // for a wrong word is worse than none.
    static void AddTag(XmlElement& object, const std::string& caption) {
        object.SetAttribute("active", "false");
        object.Add(Element("Label", {{"text", caption},
                                     {"style", "text.quiet"},
                                     {"align", "centre"},
                                     {"anchor", "middle"},
                                     {"overflow", "shrink"}}));
    }

    void Flush(XmlElement& column) {
        // Pictures come first and buttons second, whatever their order was since the last call.
        // The size names one row of pictures, and that is what HeightOf counts, since a grid is no
        // column.
        if (!m_pictures.empty()) {
            XmlElement grid = Object("plainPictures", {{"size", Size(0, PICTURE)}});
            grid.Add(Element("LayoutGroup",
                             {{"kind", "grid"}, {"cell", Size(PICTURE, PICTURE)}, {"spacing", "14,14"}}));
            grid.Add("FitToContent");
            for (XmlElement& picture : m_pictures)
                grid.Add(std::move(picture));
            column.Add(std::move(grid));
            m_pictures.clear();
        }
        // Three buttons give one line of two and a last one with a line to itself. The offsets -8
        // and 8 make a gap of 16 between a pair.
        for (size_t i = 0; i < m_halves.size(); i += 2) {
            XmlElement line = Object("plainLine", {{"size", Size(0, WIDGET)}});
            const bool isAlone = i + 1 == m_halves.size();
            m_halves[i].SetAttribute("anchors", isAlone ? "0,0,1,1" : "0,0,0.5,1");
            if (!isAlone) m_halves[i].SetAttribute("offsets", "0,0,-8,0");
            line.Add(std::move(m_halves[i]));
            if (!isAlone) {
                m_halves[i + 1].SetAttribute("anchors", "0.5,0,1,1").SetAttribute("offsets", "8,0,0,0");
                line.Add(std::move(m_halves[i + 1]));
            }
            column.Add(std::move(line));
        }
        // The elements have been moved from, so the list must be emptied before the next group
        // gathers.
        m_halves.clear();
    }

    void WriteWayBack(XmlElement& top) {
        // The name stays empty until it is clear who leads back. A button of the class goes before
        // a bare handler; with neither, the object is dropped and nothing is added.
        XmlElement button =
            Object("", {{"anchors", "0,1"}, {"pivot", "0,1"}, {"pos", "36,-34"}, {"size", "150,84"}});
        const auto member = std::find_if(m_members.begin(), m_members.end(), [](const Member& m) {
            return m.m_part == Part::Button && !m.m_isTemplate && LeadsBack(m.m_name);
        });
        const auto handler = std::find_if(m_handlers.begin(), m_handlers.end(),
                                          [](const std::string& name) { return LeadsBack(name); });
        const auto looks = [](const std::string& name, const std::string& call) -> Attributes {
            return {
                {"text", CaptionOf(name)}, {"style", "button.secondary"}, {"back", "true"}, {"click", call}};
        };
        if (member != m_members.end()) {
            button.SetAttribute("name", member->m_name);
            button.Add(Widget(member->m_component, "Button", looks(member->m_name, member->m_handler)));
            m_members.erase(member);
        } else if (handler != m_handlers.end()) {
            button.SetAttribute("name", "plain" + *handler);
            button.Add(Element("Button", looks(*handler, *handler)));
            m_handlers.erase(handler);
        } else {
            return;
        }
        top.Add(std::move(button));
    }

    void WritePart(XmlElement& column, const Member& member) {
        const std::string caption = CaptionOf(member.m_name);
        // Buttons, switches and pictures are only gathered here. The next part of another kind
        // calls Flush, which puts them above it, so they share lines and still stay between the
        // parts that surround them in the class.
        if (member.m_part == Part::Button || member.m_part == Part::Toggle) {
            XmlElement half = Object(member.m_name, {});
            half.Add(MemberWidget(member, caption));
            m_halves.push_back(std::move(half));
            return;
        }
        if (member.m_part == Part::Picture) {
            XmlElement picture = Object(member.m_name, {});
            picture.Add(MemberWidget(member, caption));
            m_pictures.push_back(std::move(picture));
            return;
        }
        Flush(column);
        switch (member.m_part) {
            case Part::Text:
                // Such a text takes the full width and is centred. 110 is the guess for HeightOf,
                // FitToContent finds the real height. Any other text goes on to the line with a
                // caption.
                if (NeedsNoCaption(member.m_name)) {
                    XmlElement text = Object(member.m_name, {{"size", Size(0, 110)}});
                    text.Add(MemberWidget(member, caption)).SetAttribute("align", "centre");
                    text.Add("FitToContent");
                    column.Add(std::move(text));
                    return;
                }
                [[fallthrough]];
            case Part::Slider:
            case Part::Bar: {
                // 64 for a text, 80 for a slider or bar. The caption has the left 40 percent and
                // the value the rest, less 8 above and below, which leaves a text 48.
                const int height = member.m_part == Part::Text ? LINE : WIDGET - 24;
                XmlElement line = Object("plainLine", {{"size", Size(0, height)}});
                line.Add(Caption(caption, {{"anchors", "0,0,0.4,1"}, {"offsets", "12,0,0,0"}}, "text.quiet"));
                XmlElement value =
                    Object(member.m_name, {{"anchors", "0.4,0,1,1"}, {"offsets", "12,8,-12,-8"}});
                value.Add(MemberWidget(member, caption));
                line.Add(std::move(value));
                column.Add(std::move(line));
                return;
            }
            case Part::Input: {
                XmlElement line = Object(member.m_name, {{"size", Size(0, WIDGET)}});
                line.Add(MemberWidget(member, caption));
                column.Add(std::move(line));
                return;
            }
            case Part::List:
            case Part::Scroll:
                if (!NeedsNoCaption(member.m_name))
                    column.Add(Caption(caption, {{"size", Size(0, LINE)}}, "text.heading"));
                column.Add(ListBox(member));
                return;
            case Part::View:
                column.Add(IsGrid(member) ? GridBox(member) : InnerView(member, caption));
                return;
            default:
                column.Add(Place(member, caption));
        }
    }

    XmlElement ListBox(const Member& member) const {
        // 760 in the form itself and 380 in a view inside of it.
        XmlElement box = Object("plainBox", {{"size", Size(0, m_depth == 0 ? LIST : LIST / 2)}});
        box.Add(Element("Image", {{"style", "panel.inner"}}));
        XmlElement list = Object(member.m_name, {{"anchors", "0,0,1,1"}, {"offsets", "14,14,-14,-14"}});
        XmlElement widget = MemberWidget(member, "");
        if (member.m_part == Part::List) {
            widget.SetAttribute("spacing", "0,12");
            // The view's own row templates stand in its first list, and are as wide as that.
            const auto row = std::find_if(m_members.begin(), m_members.end(),
                                          [](const Member& m) { return m.m_isTemplate; });
            // Further lists get the name of the same template, though the object stands in the
            // first list alone.
            if (row != m_members.end()) widget.SetAttribute("row", row->m_name);
            list.Add(std::move(widget));
            // The comparison below is one of addresses, so member has to be a reference into
            // m_members; with a copy no list would take the rows. As member is a list from there
            // itself, the search cannot fail.
            const auto first = std::find_if(m_members.begin(), m_members.end(),
                                            [](const Member& m) { return m.m_part == Part::List; });
            for (const Member& own : m_members) {
                if (own.m_isTemplate && &*first == &member) list.Add(Row(own));
            }
            // Without a template the row attribute stays unset, and the list gets an empty row of
            // 120 instead.
            if (row == m_members.end()) {
                XmlElement plain =
                    Object("row", {{"anchors", "0,1,1,1"}, {"pivot", "0.5,1"}, {"size", "0,120"}});
                plain.Add(Element("Image", {{"style", "row"}}));
                list.Add(std::move(plain));
            }
        } else {
            // Scrolls over an empty column that grows with what is put into it.
            widget.SetAttribute("content", "plainContent");
            list.Add(std::move(widget));
            XmlElement content =
                Object("plainContent", {{"anchors", "0,1,1,1"}, {"pivot", "0.5,1"}, {"size", "0,0"}});
            content.Add(Element("LayoutGroup", {{"kind", "column"}, {"align", "top"}, {"spacing", "0,12"}}));
            content.Add("FitToContent");
            list.Add(std::move(content));
        }
        box.Add(std::move(list));
        return box;
    }

    // A list that puts its cells into places of their own, and has to know how large those are.
    static bool IsGrid(const Member& member) {
        // A class without a registered name is no grid, because GridBox needs that name for its
        // element.
        if (!member.m_component || !*Classes::NameOf(*member.m_component)) return false;
        const Description d(member.m_component, Description::Wanted::Fields);
        return std::any_of(d.Entries().begin(), d.Entries().end(),
                           [](const auto& entry) { return entry.m_name == "cell_x"; });
    }
    XmlElement GridBox(const Member& member) const {
        // A writer for the list's own class, one level down. Only its templates are used, as
        // cells.
        const FormWriter inner(member.m_component, m_depth + 1);
        XmlElement widget(Classes::NameOf(*member.m_component));
        XmlElement list = Object(member.m_name, {{"anchors", "0,0,1,1"}, {"offsets", "14,14,-14,-14"}});
        for (const Member& cell : inner.m_members) {
            if (!cell.m_isTemplate) continue;
            XmlElement row = inner.Row(cell);
            const std::string address = row.Attribute("from", "");
            // A row that refers to a shared template has no size of its own, so the size is read
            // from there. SharedTemplate gives out an address only after it has found the content.
            const XmlElement original =
                address.empty() ? row : XmlElement::Parse(*Content::ReadNow(address, ".xml"));
            Vec2 size;
            ParseField(original.Attribute("size", "0,0"), size);
            // A width of 0 stands for the full width of the list, and must not reach the division
            // below. A cell of 260 by 150 gives cell_x 260, cell_y 162 and 820 / 260 = 3 to a
            // line; one wider than 820 still gets a line of one.
            const int width = size.x > 0 ? static_cast<int>(size.x) : LIST_WIDTH;
            widget.SetAttribute("cell_x", std::to_string(width));
            widget.SetAttribute("cell_y", std::to_string(static_cast<int>(size.y) + 12));
            widget.SetAttribute("ConstraintCount", std::to_string(std::max(LIST_WIDTH / width, 1)));
            list.Add(std::move(row));
        }
        // Added after the loop, which still sets its attributes. With several templates the
        // numbers of the last one stay.
        list.Add(std::move(widget));
        XmlElement box = Object("plainBox", {{"size", Size(0, m_depth == 0 ? LIST : LIST / 2)}});
        box.Add(Element("Image", {{"style", "panel.inner"}}));
        box.Add(std::move(list));
        return box;
    }

    // Views that look alike on every screen have a template of their own.
    static std::string SharedTemplate(const Member& member) {
        // The result is empty if the member has no component, its class no name, or the name no
        // content under UI/Widgets. Callers take that as the sign to build the view themselves.
        const std::string name = member.m_component ? Classes::NameOf(*member.m_component) : "";
        const std::string address = "UI/Widgets/" + name;
        return !name.empty() && Content::ReadNow(address, ".xml") ? address : "";
    }
    static XmlElement SharedView(const Member& member, const std::string& address) {
        const XmlElement shared = XmlElement::Parse(*Content::ReadNow(address, ".xml"));
        const std::string size = shared.Attribute("size", "0,104");
        // "300,96" gives "96". Without a comma, find returns npos and npos + 1 is 0, so the whole
        // text is taken as the height.
        const std::string height = size.substr(size.find(',') + 1);
        // The line states the height once more, because HeightOf does not look into the template
        // that the object refers to.
        XmlElement line = Object("plainLine", {{"size", "0," + height}});
        line.Add(Object(member.m_name, {{"from", address}}));
        return line;
    }

    XmlElement InnerView(const Member& member, const std::string& caption) const {
        if (const std::string address = SharedTemplate(member); !address.empty())
            return SharedView(member, address);
        XmlElement view = Object(member.m_name, {{"size", "0,0"}});
        AddClass(view, member);
        FormWriter inner(member.m_component, m_depth + 1);
        // The object and its class are written in any case, so that the link to them is kept. With
        // nothing to show, or too deep down, IgnoreLayout keeps them from taking room, and
        // HeightOf counts them as nothing.
        if (!inner.HasLooks() || m_depth + 1 >= DEEPEST) {
            view.Add("IgnoreLayout");
            return view;
        }
        view.Add(Element("Image", {{"style", "panel.inner"}}));
        MakeColumn(view, 20, 10);
        view.Add(Caption(caption, {{"size", Size(0, LINE - 16)}}, "text.heading"));
        // Leads back to this method for views further inside, each time with a depth one higher.
        inner.WriteParts(view);
        return view;
    }

    static XmlElement Place(const Member& member, const std::string& caption) {
        // A state needs a line of 64 for its word. Any other object starts without height and
        // grows with its content.
        XmlElement place = Object(member.m_name, {{"size", Size(0, NamesAState(member.m_name) ? LINE : 0)}});
        if (NamesAState(member.m_name)) {
            AddTag(place, caption);
        } else {
            // The code puts something there.
            place.Add(Element("LayoutGroup", {{"kind", "column"}, {"align", "top"}, {"spacing", "0,12"}}));
            place.Add("FitToContent");
        }
        return place;
    }

    XmlElement Row(const Member& member) const {
        if (const std::string address = SharedTemplate(member); !address.empty())
            return Object(member.m_name, {{"from", address}});
        XmlElement row =
            Object(member.m_name, {{"anchors", "0,1,1,1"}, {"pivot", "0.5,1"}, {"size", "0,120"}});
        AddClass(row, member);
        // WriteRow sets the height anew by its number of lines. A view too deep down, or a
        // template of another kind such as a button, keeps the 120 and holds just its class.
        if (member.m_part == Part::View && m_depth + 1 < DEEPEST) {
            FormWriter(member.m_component, m_depth + 1).WriteRow(row);
        } else if (member.m_part == Part::Place) {
            row.Add(Element("Image", {{"style", "row"}}));
        }
        return row;
    }

    XmlElement RowPart(const Member& member) const {
        const std::string caption = CaptionOf(member.m_name);
        XmlElement object = Object(member.m_name, {});
        // An object that names no state stays empty, but is still written, so that it has its
        // place in the line.
        if (member.m_part == Part::Place) {
            if (NamesAState(member.m_name)) AddTag(object, caption);
        } else if (const std::string address = SharedTemplate(member); !address.empty()) {
            object.SetAttribute("from", address);
        } else if (member.m_part == Part::View) {
            AddClass(object, member);
            // WriteTile comes back here for each part of the small view, until DEEPEST leaves a
            // view with its class alone.
            if (m_depth + 1 < DEEPEST) FormWriter(member.m_component, m_depth + 1).WriteTile(object);
        } else {
            XmlElement& widget = object.Add(MemberWidget(member, caption));
            // MemberWidget sets texts to the right, opposite their caption. There is no caption in
            // a row, so they begin at the left. Asked first, so that a class that does not know
            // the attribute is not given it.
            if (widget.Attribute("align")) widget.SetAttribute("align", "left");
        }
        return object;
    }

    // 0 for the class that was asked for and one more for each view inside; a frame starts at
    // DEEPEST.
    int m_depth;
    // In the order of the description. WriteView and WriteWayBack take out what they place
    // themselves.
    std::vector<Member> m_members;
    // Only those that no member calls; TakeCorner and WriteWayBack remove the one that they use.
    std::vector<std::string> m_handlers;
    std::set<std::string> m_switches;              // handlers that take a value
    std::vector<XmlElement> m_halves, m_pictures;  // not yet put into lines
};

}  // namespace

std::shared_ptr<SceneObject> Templates::Plain(const std::string& address, std::string_view className,
                                              std::string_view frameClassName) {
    const detail::ComponentType* const type = Classes::Find(className);
    const detail::ComponentType* const frame = Classes::Find(frameClassName);
    // A class that is unknown or cannot be created gives no form. A frame that is missing is no
    // failure: the view is then written without one.
    if (!type || !type->m_create) return nullptr;
    // Stands before the form, whose members point into it, and is therefore destroyed after it.
    // The deleter calls DestroyNow, as a scene object is not simply deleted here.
    const std::shared_ptr<SceneObject> sample(SceneObject::CreateTemplate(""),
                                              [](SceneObject* gone) { gone->DestroyNow(); });
    FormWriter form(sample->AddByType(*type), 0);
    // The last part of the address: "UI/Shop/ItemRow" gives "ItemRow". Without a slash the whole
    // address is the name.
    const std::string caption = CaptionOf(className), name = address.substr(address.rfind('/') + 1);

    XmlElement top = Object(name, {{"anchors", "0,0,1,1"}});
    const bool isFramed = frame && frame->m_create;
    // The outermost object carries the frame's class if there is one; the class of the view then
    // sits on the panel.
    top.Add(std::string(isFramed ? frameClassName : className));
    // A class with such a word in its name is written as a row: no heading, no panel and no way
    // back, just its parts side by side.
    if (!isFramed && Says(className, {"item", "cell", "row", "icon", "slot"})) {
        form.WriteRow(top);
        return Read(address, top.Write(), true);
    }
    XmlElement panel = Object("plainPanel", {});
    if (isFramed) panel.Add(std::string(className));
    panel.Add(Element("Image", {{"style", "panel"}}));
    std::optional<XmlElement> corner = isFramed ? form.TakeCorner() : std::nullopt;
    const int height = form.WriteView(panel, caption, isFramed);
    // A form that asks for 250 gets a panel of 360. A framed one stays a panel at any height, at
    // most 1560 high, and its column scrolls for the rest; without a frame, 1560 or more fills the
    // whole screen.
    if (isFramed || height < HIGHEST_PANEL) {
        panel.SetAttribute("size", Size(PANEL_WIDTH, std::clamp(height, LOWEST_PANEL, HIGHEST_PANEL)));
    } else {
        top.Add(Element("Image", {{"style", "night"}}));
        panel.SetAttribute("anchors", "0,0,1,1");
    }
    if (isFramed) {
        // The frame's class joins the same sample. Read at DEEPEST, its optional views are passed
        // over, for it only has to supply the veil and, if the view brought none, the corner
        // button.
        FormWriter(sample->AddByType(*frame), DEEPEST).WriteFrame(top, std::move(panel), std::move(corner));
    } else {
        top.Add(std::move(panel));
    }
    return Read(address, top.Write(), true);
}

}  // namespace platform
