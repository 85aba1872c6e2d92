#include "platform/template/Templates.h"

#include <algorithm>

#include "platform/content/Content.h"
#include "platform/data/XmlElement.h"
#include "platform/log/Log.h"
#include "platform/object/Scenes.h"
#include "platform/object/UiRect.h"
#include "platform/rx/Timers.h"
#include "platform/template/Classes.h"
#include "platform/template/Description.h"

namespace platform {
namespace {

constexpr const char* OBJECT = "Object";
// Holds the widgets that a template should have had. Inactive, so nobody sees or touches them, whatever the
// code does with each.
constexpr const char* STAND_INS = "standIns";

// The nearest object below `top` that has the first name of the path, and the rest of it below; only one that
// `fits`.
template <class F>
SceneObject* FindNearest(const SceneObject* top, std::string_view path, F&& fits) {
    // Searches level by level, so a nearer object wins over a deeper one, and `top` itself is not
    // tested. For "row/textName" the levels are searched for "row", and "textName" is then looked
    // up from there. A "row" whose rest is missing or does not fit doesn't end the search.
    const size_t slash = path.find('/');
    const std::string_view rest = slash == std::string_view::npos ? "" : path.substr(slash + 1);
    std::vector<SceneObject*> level = top->Children();
    while (!level.empty()) {
        std::vector<SceneObject*> next;
        for (SceneObject* object : level) {
            if (object->Name() == path.substr(0, slash)) {
                SceneObject* const found = object->FindPath(rest);
                // `fits` may fill a link as well as test, so nothing more may be tried after its
                // first success.
                if (found && fits(found)) return found;
            }
            next.insert(next.end(), object->Children().begin(), object->Children().end());
        }
        level.swap(next);
    }
    return nullptr;
}

// What stands below a widget under a name that the widget describes is the widget's own, not that of a view
// around it.
bool IsOwnOfAWidget(const SceneObject* object, const SceneObject* top, std::string_view name) {
    // Looks at the objects strictly between `object` and `top`. If a button below a view describes
    // a link "label", the "label" inside that button is not the view's; a "label" directly below
    // the view has nothing in between and is free.
    for (const SceneObject* above = object->Parent(); above && above != top; above = above->Parent()) {
        for (Component* const component : above->Components()) {
            const Description d(component, Description::Wanted::Fields);
            for (const Description::Entry& entry : d.Entries()) {
                if (entry.m_type->m_kind == FieldKind::Link && entry.m_name == name) return true;
            }
        }
    }
    return false;
}

// A link that waits until all objects stand, since it may point anywhere.
struct WaitingLink {
    // Not owned: the component has to live until Connect.
    Component* m_component;
    // A copy, but its m_field still leads into the component's data. A list must not be resized
    // between putting its links aside and connecting them.
    Description::Entry m_entry;
    std::string m_path;  // the link's own name when nothing was written
    std::string m_where;
    bool m_isSilent = false;
    int m_depth = 0;  // of stand-ins inside of each other

    void Connect() const {
        // Binding fills the field, so the rest deals with failure. An optional link "icon" that
        // nothing was written for stays empty without a word, but with icon="icon2" and no such
        // object it is warned of. A path equal to the link's name counts as not written, an empty
        // one as written.
        SceneObject* target = Bind();
        const bool isWritten = m_path != m_entry.m_name;
        if (!target && !m_isSilent && (isWritten || !m_entry.m_isOptional)) {
            Log::Warning(m_where + detail::ClassName(*m_component) + " finds nothing for its link \"" +
                             std::string(m_entry.m_name) + (isWritten ? "\": \"" + m_path : "") + "\"",
                         m_component->Object());
        }
        if (!target && !m_entry.m_isOptional) target = StandIn();
        if (target && m_entry.m_isTemplate) target->SetActive(false);
    }

private:
    static constexpr int DEEPEST_STAND_IN = 3;

    // Test and assignment in one: true means that the object serves the link.
    bool Bind(SceneObject* object) const { return m_entry.m_type->m_link->Bind(m_entry.m_field, object); }

    SceneObject* Bind() const {
        SceneObject* const own = m_component->Object();
        const auto bind = [this](SceneObject* object) { return Bind(object); };
        if (m_path.empty()) return nullptr;
        // The link's own name is looked for just below the component, not around it, or a missing
        // part could be taken from a neighbour.
        if (m_path == m_entry.m_name) {
            return FindNearest(own, m_path, [&](SceneObject* object) {
                // The order matters: Bind fills the field, so an object that belongs to another
                // widget has to be ruled out first.
                return !IsOwnOfAWidget(object, own, m_path) && Bind(object);
            });
        }
        if (m_path == ".") return Bind(own) ? own : nullptr;
        // Below the component's own object first, then in ever wider circles around it.
        for (SceneObject* around = own; around; around = around->Parent()) {
            if (SceneObject* const found = FindNearest(around, m_path, bind)) return found;
            // FindNearest leaves out the object it starts from, so that one gets its turn here,
            // after those below it.
            if (around->Name() == m_path && Bind(around)) return around;
        }
        return nullptr;
    }

    // The widget is made with what it describes itself, as far as there is an end to it.
    bool Fill(SceneObject* object) const {
        const LinkType& type = *m_entry.m_type->m_link;
        if (!type.StandIn(m_entry.m_field, object)) return false;
        // Null when the link holds something that is no component; then there are no further links
        // to fill.
        Component* const widget = dynamic_cast<Component*>(type.m_get(m_entry.m_field));
        if (!widget || m_depth == DEEPEST_STAND_IN) return true;
        const Description d(widget, Description::Wanted::Fields);
        for (const Description::Entry& entry : d.Entries()) {
            // Links that the widget has filled by itself are kept.
            if (entry.m_type->m_kind != FieldKind::Link || entry.m_type->m_link->m_get(entry.m_field))
                continue;
            // Goes back through Connect and may come to Fill again, one level deeper each time.
            WaitingLink{widget, entry, std::string(entry.m_name), m_where, true, m_depth + 1}.Connect();
        }
        return true;
    }

    SceneObject* StandIn() const {
        SceneObject* const own = m_component->Object();
        const std::string name(m_entry.m_name);
        // The object may be there and lack only the component.
        const auto isFree = [&](const SceneObject* other) { return !IsOwnOfAWidget(other, own, name); };
        // Only for a link that goes by its own name. A written path that led nowhere goes straight
        // to the shelf.
        SceneObject* object = m_path == name ? FindNearest(own, name, isFree) : nullptr;
        if (object && Fill(object)) return object;
        SceneObject* shelf = own->FindPath(STAND_INS);
        if (!shelf) {
            shelf = SceneObject::CreateUi(STAND_INS, own);
            shelf->SetActive(false);
        }
        object = SceneObject::CreateUi(name, shelf);
        if (Fill(object)) return object;
        Log::Error(m_where + "nothing can stand in for \"" + name + "\"", own);
        // The link stays empty in this case, and Connect has no target to switch off.
        object->Destroy();
        return nullptr;
    }
};

// Good for one Read, since m_waiting is not emptied afterwards.
class TemplateReader {
public:
    explicit TemplateReader(const std::string& address) : m_address(address) {}

    std::shared_ptr<SceneObject> Read(const XmlElement& root) {
        if (root.Name() != OBJECT) throw FormatError("a template begins with <Object>", root.Line());
        // The deleter takes the whole tree down, also when a FormatError leaves it half built.
        const std::shared_ptr<SceneObject> top(SceneObject::CreateTemplate(""),
                                               [](SceneObject* gone) { gone->DestroyNow(); });
        ReadObject(root, top.get());
        // Connect makes its inner links as temporaries and adds none to m_waiting, so the loop is
        // not disturbed.
        for (const WaitingLink& link : m_waiting)
            link.Connect();
        return top;
    }

private:
    // Which links are looked for that nothing was written for.
    enum class Links { All, OfList, Written };

    void Warn(const XmlElement& element, const std::string& text) const {
        Log::Warning(Where(element) + text);
    }
    void WarnOfValue(const XmlElement& element, const std::string& name, const std::string& text) const {
        Warn(element, name + " can't be \"" + text + "\"");
    }
    // Names the template being read at this moment, which inside a shared one is the shared file.
    std::string Where(const XmlElement& element) const {
        return m_address + ":" + std::to_string(element.Line()) + ": ";
    }

    // `isPresent`: it came with a shared template and is only changed here.
    void ReadObject(const XmlElement& element, SceneObject* object, bool isPresent = false) {
        const std::string* const shared = element.Attribute("from");
        // Has to come first, so that what the element says itself is written over what was shared.
        if (shared) ReadShared(element, *shared, object);
        object->SetName(element.Attribute("name", object->Name()));
        ReadPlace(element, object);
        // Counted before the loop below adds more. Components from this index on are new, and a
        // second element of their class makes another one instead of changing them.
        const size_t brought = shared || isPresent ? object->Components().size() : 0;
        // Components first: a widget may make the object a part of the UI, and with it those below.
        for (const XmlElement& child : element.Children()) {
            if (child.Name() != OBJECT) ReadComponent(child, object, brought);
        }
        for (const XmlElement& child : element.Children()) {
            if (child.Name() != OBJECT) continue;
            const std::string* const place = child.Attribute("at");
            // Searched after the shared content stands. A path that leads nowhere is warned of,
            // and the child is then read as a new object.
            SceneObject* const part = place ? object->FindPath(*place) : nullptr;
            if (place && !part) Warn(child, "there is nothing at \"" + *place + "\" to be changed");
            ReadObject(child, part ? part : SceneObject::Create("", object), part != nullptr);
        }
    }

    // What another template has, before what this one says of the same object.
    void ReadShared(const XmlElement& element, const std::string& address, SceneObject* object) {
        const std::optional<std::string> text = Content::ReadNow(address, ".xml");
        // Also ends a template that includes itself: eight levels are read, the ninth is refused.
        // The object still gets what its own element says.
        if (!text || m_depth == DEEPEST_SHARED) {
            Warn(element,
                 (text ? "too many templates inside of each other at " : "there is no template ") + address);
            return;
        }
        // Warnings and waiting links inside name the shared file; the old address is put back for
        // the rest of this one.
        const std::string own = std::exchange(m_address, address);
        ++m_depth;
        // Reads into the same object, so the shared root adds no level to the tree.
        ReadObject(XmlElement::Parse(*text), object);
        --m_depth;
        m_address = own;
    }

    template <class T, class F>
    void Read(const XmlElement& element, const char* name, F&& use) const {
        // A missing attribute changes nothing, which lets an element override just a part of what
        // a shared template set.
        const std::string* const text = element.Attribute(name);
        if (!text) return;
        T value{};
        if (FieldTypeOf<T>().m_parse(&value, *text)) {
            use(value);
        } else {
            WarnOfValue(element, name, *text);
        }
    }

    // "0,0,1,1" are two corners; "0,1" stands for both.
    template <class F>
    void ReadCorners(const XmlElement& element, const char* name, F&& use) const {
        const std::string* const text = element.Attribute(name);
        if (!text) return;
        // The second comma parts the corners. In "0,0,1,1" it is at 3, giving "0,0" and "1,1";
        // "0,1" has none, so the whole text is read for both. Without any comma npos + 1 wraps to
        // 0 and the search again finds nothing.
        const size_t middle = text->find(',', text->find(',') + 1);
        Vec2 low, high;
        const bool isPair = middle != std::string::npos;
        if (ParseField(std::string_view(*text).substr(0, middle), low) &&
            ParseField(isPair ? std::string_view(*text).substr(middle + 1) : *text, high)) {
            use(low, high);
        } else {
            WarnOfValue(element, name, *text);
        }
    }

    void ReadPlace(const XmlElement& element, SceneObject* object) const {
        constexpr std::string_view UI[] = {"size", "anchors", "offsets", "pivot"};
        constexpr std::string_view ALL[] = {"name",   "active", "layer", "pos",
                                            "angles", "scale",  "from",  "at"};
        // Decides how "pos" is read: two numbers from the anchors in the UI, three in space
        // elsewhere. A single UI attribute is enough to make the object a part of the UI.
        bool isUi = object->Rect() || (object->Parent() && object->Parent()->Rect());
        for (const auto& [name, text] : element.Attributes()) {
            if (std::find(std::begin(UI), std::end(UI), name) != std::end(UI)) {
                isUi = true;
            } else if (std::find(std::begin(ALL), std::end(ALL), name) == std::end(ALL)) {
                Warn(element, "an object has no \"" + name + "\"");
            }
        }
        Read<bool>(element, "active", [&](bool isOn) { object->SetActive(isOn); });
        Read<int>(element, "layer", [&](int layer) { object->SetLayer(std::clamp(layer, 0, 31)); });
        Read<Vec3>(element, "angles", [&](const Vec3& angles) { object->SetLocalAngles(angles); });
        Read<Vec3>(element, "scale", [&](const Vec3& scale) { object->SetLocalScale(scale); });
        if (!isUi) {
            Read<Vec3>(element, "pos", [&](const Vec3& place) { object->SetLocalPosition(place); });
            return;
        }
        // Offsets count from the anchors and need the pivot, so these come first.
        UiRect* const rect = object->GetOrAdd<UiRect>();
        Read<Vec2>(element, "pivot", [&](Vec2 pivot) { rect->SetPivot(pivot); });
        ReadCorners(element, "anchors", [&](Vec2 low, Vec2 high) {
            rect->SetAnchors(low, high);
            // What is held on both sides is as large as its parent unless told.
            const Vec2 size = rect->SizeDelta();
            // With "0,0,1,0" the width is held on both sides and becomes 0 more than the parent's,
            // while the height keeps its value. A written size comes after this and wins.
            rect->SetSizeDelta({low.x == high.x ? size.x : 0, low.y == high.y ? size.y : 0});
        });
        Read<Vec2>(element, "size", [&](Vec2 size) { rect->SetSizeDelta(size); });
        Read<Vec2>(element, "pos", [&](Vec2 place) { rect->SetAnchoredPosition(place); });
        // Last, so offsets win over size and pos when both are written.
        ReadCorners(element, "offsets", [&](Vec2 low, Vec2 high) { rect->SetOffsets(low, high); });
    }

    void ReadComponent(const XmlElement& element, SceneObject* object, size_t brought) {
        const detail::ComponentType* const type = Classes::Find(element.Name());
        if (!type || !type->m_create) {
            Warn(element, "there is no class \"" + element.Name() + "\"");
            return;
        }
        // One that the shared template brought gets what is written here, and keeps the rest.
        Component* present = nullptr;
        for (size_t i = 0; i < brought; ++i) {
            // Without a break, the last of several brought components of one class is the one
            // changed.
            if (&object->Components()[i]->Type() == type) present = object->Components()[i];
        }
        Component* const component = present ? present : object->AddByType(*type);
        // The unwritten links of a brought component were put aside when its own template was
        // read. One written again here waits behind the earlier entry and is connected after it.
        ReadFields(element, Description(component, Description::Wanted::Fields), component,
                   present ? Links::Written : Links::All);
    }

    // Attributes are fields; an element inside is a described record, or one entry of a list:
    //     <TabBar selected="1"><tabs title="Heroes" page="pageHeroes"/><tabs title="Items"/></TabBar>
    void ReadFields(const XmlElement& element, const Description& d, Component* component, Links links) {
        const auto find = [&](std::string_view name) -> const Description::Entry* {
            // From the back: of two entries with the same name, the one described later gets the
            // text.
            const auto entry = std::find_if(d.Entries().rbegin(), d.Entries().rend(),
                                            [&](const auto& field) { return field.m_name == name; });
            if (entry != d.Entries().rend()) return &*entry;
            Warn(element, element.Name() + " has no \"" + std::string(name) + "\"");
            return nullptr;
        };
        for (const auto& [name, text] : element.Attributes()) {
            if (const Description::Entry* const entry = find(name))
                ReadText(element, *entry, text, component);
        }
        std::vector<std::string_view> seen;
        for (const XmlElement& child : element.Children()) {
            // The first child of a name deals with the whole list, so the others are passed over.
            if (std::find(seen.begin(), seen.end(), child.Name()) != seen.end()) continue;
            seen.push_back(child.Name());
            const Description::Entry* const entry = find(child.Name());
            if (!entry) continue;
            const FieldType& type = *entry->m_type;
            if (type.m_kind != FieldKind::List) {
                ReadElement(child, *entry, component, false);
                continue;
            }
            // All at once: links keep their places in the list.
            const std::vector<const XmlElement*> all = element.Children(child.Name());
            // The list takes the number of entries written here: with three brought and two
            // written, two remain.
            type.m_resize(entry->m_field, all.size());
            for (size_t i = 0; i < all.size(); ++i) {
                // Keeps the name and flags of the list but has the type and place of one entry, so
                // a warning names the list.
                Description::Entry one = *entry;
                one.m_type = type.m_element;
                one.m_field = type.m_at(entry->m_field, i);
                ReadElement(*all[i], one, component, true);
            }
        }
        // A link that nothing was written for goes by its own name, which in a list would be that of all.
        for (const Description::Entry& entry : d.Entries()) {
            if (entry.m_type->m_kind != FieldKind::Link || element.Attribute(entry.m_name)) continue;
            if (links == Links::Written || (links == Links::OfList && entry.m_isOptional)) continue;
            Wait(element, entry, links == Links::OfList ? "" : entry.m_name, component);
        }
    }

    void ReadElement(const XmlElement& element, const Description::Entry& entry, Component* component,
                     bool isListed) {
        if (entry.m_type->m_kind != FieldKind::Record)
            return ReadText(element, entry, element.Text(), component);
        // A record is no component, so it describes itself into an empty Description. Its links
        // still wait with the component around it, and their search starts from that one's object.
        Description d(nullptr, Description::Wanted::Fields);
        entry.m_type->m_describe(entry.m_field, d);
        ReadFields(element, d, component, isListed ? Links::OfList : Links::All);
    }

    void ReadText(const XmlElement& element, const Description::Entry& entry, const std::string& text,
                  Component* component) {
        // A link's text is a path and can't be judged yet. Kinds without a parser can't be written
        // as text and are warned of.
        if (entry.m_type->m_kind == FieldKind::Link) {
            Wait(element, entry, text, component);
        } else if (!entry.m_type->m_parse || !entry.m_type->m_parse(entry.m_field, text)) {
            WarnOfValue(element, std::string(entry.m_name), text);
        }
    }

    void Wait(const XmlElement& element, const Description::Entry& entry, std::string_view path,
              Component* component) {
        // The place is made into text now, since m_address may be another file's when the link is
        // connected.
        m_waiting.push_back({component, entry, std::string(path), Where(element)});
    }

    static constexpr int DEEPEST_SHARED = 8;

    std::string m_address;
    int m_depth = 0;  // templates inside of each other
    std::vector<WaitingLink> m_waiting;
};

// Without its scenes the game would never start again, and a damaged download may be the reason.
void LoadScene(const std::string& address, const std::function<void(SceneObject*)>& build, bool isSecondTry) {
    // Copies what it needs, because the load may finish after LoadScene has returned.
    const auto finish = [address, build, isSecondTry](LoadHandle<SceneObject>& load) {
        // After the second try `build` is called in any case, with null if that failed too, so it
        // has to cope with null.
        if (load.Result() || isSecondTry) return build(load.Result().get());
        Content::ClearCache();
        // Posted, so that the new load does not start inside the callback of the failed one. The
        // flag ends it after one repetition.
        Post(Owner::Program(), [address, build] { LoadScene(address, build, true); });
    };
    Content::Load<SceneObject>(address).Then(Owner::Program(), finish);
}

}  // namespace

std::shared_ptr<SceneObject> Templates::Parse(const std::string& address, std::string_view xml) {
    return TemplateReader(address).Read(XmlElement::Parse(xml));
}

void Templates::FillLinks(Component* component) {
    const Description d(component, Description::Wanted::Fields);
    for (const Description::Entry& entry : d.Entries()) {
        // Links that code has set already are kept. Those inside records and lists are not
        // visited.
        if (entry.m_type->m_kind != FieldKind::Link || entry.m_type->m_link->m_get(entry.m_field)) continue;
        // No file to name, so the place is empty. The path is the link's own name, so a missing
        // optional link passes in silence.
        WaitingLink{component, entry, std::string(entry.m_name), ""}.Connect();
    }
}

void Templates::Register() {
    Content::Define<SceneObject>(
        {"template",
         {".xml"},
         [](const AssetKind::Source& source) { return Parse(source.m_address, source.m_bytes); },
         nullptr});
    Scenes::UseBuilder([](const std::string& address, const std::function<void(SceneObject*)>& build) {
        LoadScene(address, build, false);
    });
}

}  // namespace platform
