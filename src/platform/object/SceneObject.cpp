/*
 * Keeps a tree of named objects that own their components and children, works out where they stand
 * in the world, and copies whole branches. New objects are attached first and then handed to the
 * Runtime, which calls their hooks; templates skip the Runtime. Destroying takes a branch out of
 * the tree and marks it, and the Runtime receives it through Bury. World transforms are cached: a
 * change marks the branch below as moved and World() recomputes on demand. Changes that concern a
 * UiRect also raise the counters in g_uiChanges.
 */
#include "platform/object/SceneObject.h"

#include <algorithm>
#include <cassert>
#include <cmath>
#include <unordered_map>

#include "platform/object/Runtime.h"
#include "platform/object/UiChanges.h"
#include "platform/object/UiRect.h"
#include "platform/rx/Timers.h"
#include "platform/template/Description.h"

namespace platform {
namespace {

// The first id is 1. The counter has no lock, so objects must be made on one thread.
int NextId() {
    static int lastId = 0;
    return ++lastId;
}

}  // namespace

SceneObject::SceneObject(std::string name) : m_name(std::move(name)), m_id(NextId()) {}

// Deletes the whole branch but leaves the list that holds this object alone. An attached object
// must go through Detach first, or its parent would keep a dangling pointer.
SceneObject::~SceneObject() {
    for (Component* component : m_components)
        delete component;
    for (SceneObject* child : m_children)
        delete child;
}

// Attach comes before Bring because it settles the parent, the scene and the template flag, which
// decides whether hooks run at all.
SceneObject* SceneObject::Create(std::string name, SceneObject* parent) {
    SceneObject* const object = new SceneObject(std::move(name));
    object->Attach(parent, nullptr);
    if (!object->m_isTemplate) detail::Runtime::Get().Bring(object);
    return object;
}

SceneObject* SceneObject::CreateUi(std::string name, SceneObject* parent) {
    SceneObject* const object = Create(std::move(name), parent);
    object->Add<UiRect>();
    return object;
}

// Skips Attach, so a template root has neither parent nor scene. Children attached below it take
// over the flag.
SceneObject* SceneObject::CreateTemplate(std::string name) {
    SceneObject* const object = new SceneObject(std::move(name));
    object->m_isTemplate = true;
    return object;
}

// Joins the names from the root down, such as "a/b/c"; the scene's name isn't part of it.
std::string SceneObject::Path() const {
    return m_parent ? m_parent->Path() + "/" + m_name : m_name;
}

bool SceneObject::IsInUi() const {
    const SceneObject* object = this;
    while (object && !object->m_rect)
        object = object->m_parent;
    return object != nullptr;
}

// --- Life

void SceneObject::MarkDestroyedDeep() {
    // Marking the whole branch makes a later Destroy() on a descendant return at once, so it isn't
    // buried a second time beside the root that owns it.
    MarkDestroyed();
    if (m_rect) ++detail::g_uiChanges.m_structure;
    for (Component* component : m_components)
        component->MarkDestroyed();
    for (SceneObject* child : m_children)
        child->MarkDestroyedDeep();
}

// Deletes nothing itself. Detach must run while m_parent and m_scene still tell which list holds
// the object.
void SceneObject::Destroy() {
    if (IsDestroyed()) return;
    Detach();
    MarkDestroyedDeep();
    detail::Runtime::Get().Bury(this);
}

// Runs the end hooks at once instead of leaving them to the Runtime; the object stays on the
// buried list. Templates had no hooks run, so they get none here.
void SceneObject::DestroyNow() {
    Destroy();
    if (!m_isTemplate) detail::Runtime::Get().RunEndHooks(this);
}

void SceneObject::DestroyAfter(float seconds) {
    After(this, seconds, [this] { Destroy(); }, TimerClock::Scaled);
}

void SceneObject::DestroyChildren() {
    // A copy, because Destroy() detaches the child and so erases it from m_children during the
    // loop.
    const std::vector<SceneObject*> children = m_children;
    for (SceneObject* child : children)
        child->Destroy();
}

void SceneObject::SetActive(bool isActive) {
    if (isActive == m_isActiveSelf) return;
    m_isActiveSelf = isActive;
    // Only the object's own flag is stored here; RefreshActive works out what it means for the
    // branch below.
    detail::Runtime::Get().RefreshActive(this);
}

// --- Tree

SceneObject* SceneObject::Root() {
    SceneObject* root = this;
    while (root->m_parent)
        root = root->m_parent;
    return root;
}

// The list that holds this object: the parent's children or the scene's roots. An object with
// neither gets a shared list that must stay empty, which makes searching or erasing harmless;
// Attach sets a parent or scene before it pushes.
std::vector<SceneObject*>& SceneObject::Siblings() const {
    static std::vector<SceneObject*> none;
    if (m_parent) return m_parent->m_children;
    return m_scene ? m_scene->m_roots : none;
}

void SceneObject::Attach(SceneObject* parent, Scene* scene) {
    m_parent = parent;
    m_scene = nullptr;
    if (parent) {
        m_isTemplate = parent->m_isTemplate;
    } else {
        // A root needs a scene to hold it, so one is made if none is current.
        if (!scene && !Scenes::Current()) Scenes::Create("");
        m_scene = scene ? scene : Scenes::Current();
    }
    Siblings().push_back(this);
    MarkStructure();
    // Clears the flag so that MarkMoved() doesn't return early: a new parent must count as a move
    // even if the object was already out of date.
    m_hasMoved = false;
    MarkMoved();
}

// Looks at the parent too, so it must run while the link is in place: before Detach clears it and
// after Attach sets it.
void SceneObject::MarkStructure() const {
    if (m_rect || (m_parent && m_parent->m_rect)) ++detail::g_uiChanges.m_structure;
}

void SceneObject::Detach() {
    MarkStructure();
    std::erase(Siblings(), this);
    m_parent = nullptr;
    m_scene = nullptr;
}

void SceneObject::SetParent(SceneObject* parent, Keep keep) {
    if (parent == m_parent || IsDestroyed()) return;
    assert((!parent || !parent->IsUnder(this)) && "an object can't be put into itself");
    assert((!parent || parent->m_isTemplate == m_isTemplate) && "live objects and loaded content don't mix");
    // Taken by value before Detach, since World() returns a reference to a cache that the new
    // parent will change.
    const Affine world = World();
    const Vec3 localPosition = LocalPosition();
    Detach();
    Attach(parent, nullptr);
    if (keep == Keep::World) {
        // The new local transform undoes the parent's: with an unturned, unscaled parent at x =
        // 10, an object at world x = 12 gets local x = 2.
        const Affine local = parent ? parent->World().Inverse() * world : world;
        m_angles = local.Angles();
        m_scale = {local.m_x.Length(), local.m_y.Length(), local.m_z.Length()};
        SetLocalPosition(local.m_origin);
    } else if (!m_rect) {
        SetLocalPosition(localPosition);
    }
    MarkMoved();
    // The new parent may be inactive where the old one was active, or the other way round.
    detail::Runtime::Get().RefreshActive(this);
}

// Gives 0 for an object that is in no list, as the shared list is empty.
int SceneObject::SiblingIndex() const {
    const std::vector<SceneObject*>& siblings = Siblings();
    return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
    std::vector<SceneObject*>& siblings = Siblings();
    const auto self = std::find(siblings.begin(), siblings.end(), this);
    if (self == siblings.end()) return;
    const int last = static_cast<int>(siblings.size()) - 1;
    MarkStructure();
    // An index out of range means the last place. In A B C D, moving D to 1 gives A D B C, and
    // moving A to 2 gives B C A D; the others keep their order.
    const auto target = siblings.begin() + (index < 0 || index > last ? last : index);
    if (target < self) {
        std::rotate(target, self, self + 1);
    } else {
        std::rotate(self, self + 1, target + 1);
    }
}

// An object counts as under itself, which SetParent's check relies on. A null ancestor gives
// false.
bool SceneObject::IsUnder(const SceneObject* ancestor) const {
    const SceneObject* object = this;
    while (object && object != ancestor)
        object = object->m_parent;
    return object != nullptr;
}

// An empty path gives this object. Takes the first child with a matching name at each level and
// doesn't go back: if only the second of two children "a" has a "b", "a/b" finds nothing. Inactive
// children are found too.
SceneObject* SceneObject::FindPath(std::string_view path) const {
    const SceneObject* object = this;
    while (!path.empty()) {
        const size_t slash = path.find('/');
        const std::string_view name = path.substr(0, slash);
        const auto child = std::find_if(object->m_children.begin(), object->m_children.end(),
                                        [&](const SceneObject* c) { return c->m_name == name; });
        if (child == object->m_children.end()) return nullptr;
        object = *child;
        // Without the npos case, npos + 1 would wrap to 0 and the last name would be looked up
        // again one level down.
        path = slash == std::string_view::npos ? std::string_view() : path.substr(slash + 1);
    }
    return const_cast<SceneObject*>(object);
}

// Depth first, with the object itself before its children. An inactive object hides its whole
// branch, but inactive ancestors above the starting point aren't looked at.
SceneObject* SceneObject::FindDeep(std::string_view name) {
    if (!m_isActiveSelf) return nullptr;
    if (m_name == name) return this;
    for (SceneObject* child : m_children) {
        if (SceneObject* const found = child->FindDeep(name)) return found;
    }
    return nullptr;
}

void SceneObject::SetLayerDeep(int layer) {
    SetLayer(layer);
    for (SceneObject* child : m_children)
        child->SetLayerDeep(layer);
}

// --- Components

Component* SceneObject::Put(const detail::ComponentType& type) {
    // Makes and binds the component without running hooks, so that Cloner can fill in the fields
    // first. The type is kept by address and must outlive the component.
    assert(type.m_create && "this class can't be made by itself");
    Component* const component = type.m_create();
    component->m_object = this;
    component->m_type = &type;
    m_components.push_back(component);
    // Types are compared by address, which needs a single ComponentType per class. A rectangle
    // changes what LocalPosition() returns, hence the marks.
    if (&type == &detail::TypeOf<UiRect>()) {
        assert(!m_rect && "one rectangle is enough");
        m_rect = static_cast<UiRect*>(component);
        MarkStructure();
        MarkMoved();
    }
    return component;
}

Component* SceneObject::AddByType(const detail::ComponentType& type) {
    Component* const component = Put(type);
    if (!m_isTemplate) {
        detail::Runtime::Get().BringOne(component);
        detail::Runtime::Get().RefreshEnabled(component);
    }
    return component;
}

bool SceneObject::Call(std::string_view method) {
    return Call(method, EventValue());
}

bool SceneObject::Call(std::string_view method, const EventValue& argument) {
    // A handler may add or remove components, so the loop walks a copy and skips those that an
    // earlier handler destroyed. It goes on after the first receiver.
    const std::vector<Component*> components = m_components;
    bool hasReceiver = false;
    for (Component* component : components) {
        if (!component->IsDestroyed() && CallHandler(component, method, argument)) hasReceiver = true;
    }
    return hasReceiver;
}

// --- Place in the world

void SceneObject::MarkMoved() const {
    // Whoever is out of date has everything below out of date as well.
    if (m_hasMoved) return;
    m_hasMoved = true;
    // Counts changes from up to date to out of date, not single moves: two moves with no World()
    // between them count once.
    ++m_moveCount;
    if (m_rect) ++detail::g_uiChanges.m_moves;
    for (const SceneObject* child : m_children)
        child->MarkMoved();
}

const Affine& SceneObject::World() const {
    // Asking the parent first brings all ancestors up to date, which keeps the rule that
    // MarkMoved() relies on: nothing up to date stands below something out of date.
    if (m_hasMoved) {
        const Affine local = Affine::FromParts(LocalPosition(), m_angles, m_scale);
        m_world = m_parent ? m_parent->World() * local : local;
        m_hasMoved = false;
    }
    return m_world;
}

Vec3 SceneObject::LocalPosition() const {
    if (!m_rect) return m_position;
    // With a rectangle, x and y come from it and only z from m_position: anchor point (100, 50)
    // plus position (10, -5) gives (110, 45).
    const Vec2 flat = m_rect->AnchorPoint() + m_rect->m_position;
    return {flat.x, flat.y, m_position.z};
}

void SceneObject::SetLocalPosition(const Vec3& position) {
    m_position = position;
    // The reverse of LocalPosition(): (110, 45) with the anchor point at (100, 50) stores (10,
    // -5).
    if (m_rect) m_rect->m_position = position.Xy() - m_rect->AnchorPoint();
    MarkMoved();
}

void SceneObject::SetPosition(const Vec3& position) {
    SetLocalPosition(m_parent ? m_parent->ToLocal(position) : position);
}

void SceneObject::SetLocalAngles(const Vec3& angles) {
    m_angles = angles;
    MarkMoved();
}

Vec3 SceneObject::Angles() const {
    return World().Angles();
}

void SceneObject::SetAngles(const Vec3& angles) {
    if (!m_parent) return SetLocalAngles(angles);
    const Affine wanted = Affine::FromParts({}, angles, {1, 1, 1});
    // Works on pure rotations, leaving scale out. With a parent turned 30 degrees about z, a
    // wanted 90 about z becomes a local 60.
    SetLocalAngles((Affine::FromParts({}, m_parent->Angles(), {1, 1, 1}).Inverse() * wanted).Angles());
}

void SceneObject::SetLocalScale(const Vec3& scale) {
    m_scale = scale;
    MarkMoved();
}

void SceneObject::ResetLocal() {
    m_angles = {};
    m_scale = {1, 1, 1};
    // Comes last because it also marks the move for the angles and scale set directly above.
    SetLocalPosition({});
}

void SceneObject::TurnAboutOwnAxis(const Vec3& axis, float degrees) {
    // Turns the axis onto z, about z, and back again.
    const Vec3 way = axis.Normalised();
    // A zero axis has no direction to turn about.
    if (way == Vec3{}) return;
    constexpr float TO_DEGREES = 57.29577951f;
    // Pitch and yaw that carry z onto the axis: (1, 0, 0) gives yaw 90, and (0, 1, 0) gives pitch
    // -90. The clamp matters because rounding can push y just past 1, where asin gives NaN.
    const Vec3 toAxis{-std::asin(std::clamp(way.y, -1.0f, 1.0f)) * TO_DEGREES,
                      std::atan2(way.x, way.z) * TO_DEGREES, 0};
    const Affine there = Affine::FromParts({}, toAxis, {1, 1, 1});
    const Affine turn = there * Affine::FromParts({}, {0, 0, degrees}, {1, 1, 1}) * there.Inverse();
    // The turn is multiplied on the right, so the axis is read in the object's own frame, not the
    // parent's.
    SetLocalAngles((Affine::FromParts({}, m_angles, {1, 1, 1}) * turn).Angles());
}

// --- Copies

// Makes the copy first, then points what pointed into the original into the copy.
class Cloner {
public:
    // Objects that were copied together point to each other's copies, once all of them are there.
    std::vector<SceneObject*> Run(const std::vector<SceneObject*>& originals, SceneObject* parent) {
        std::vector<SceneObject*> copies;
        for (const SceneObject* const original : originals) {
            SceneObject* const copy = copies.emplace_back(new SceneObject(original->m_name));
            // Set before CopyInto because the children take the flag from the copy as they are
            // attached.
            copy->m_isTemplate = parent && parent->m_isTemplate;
            CopyInto(copy, original);
            copy->Attach(parent, nullptr);  // only now: the parent may stand inside the original
        }
        // Fields wait until all the originals have copies, as a link may point to an object that
        // comes later.
        for (const auto& [from, to] : m_components)
            CopyFields(from, to);
        return copies;
    }

private:
    void CopyInto(SceneObject* copy, const SceneObject* original) {
        m_copies[original] = copy;
        copy->m_isActiveSelf = original->m_isActiveSelf;
        copy->m_layer = original->m_layer;
        copy->m_position = original->m_position;
        copy->m_angles = original->m_angles;
        copy->m_scale = original->m_scale;
        copy->m_components.reserve(original->m_components.size());
        for (Component* component : original->m_components) {
            // Put rather than AddByType: hooks must not run while the fields are still unset.
            Component* const twin = copy->Put(*component->m_type);
            twin->m_isEnabled = component->m_isEnabled;
            m_copies[component] = twin;
            m_components.emplace_back(component, twin);
        }
        copy->m_children.reserve(original->m_children.size());
        for (const SceneObject* child : original->m_children) {
            SceneObject* const twin = new SceneObject(child->m_name);
            // Attached before it is filled, so the template flag passes down level by level.
            twin->Attach(copy, nullptr);
            CopyInto(twin, child);
        }
    }

    void CopyFields(Component* from, Component* to) {
        const Description source(from, Description::Wanted::Fields);
        const Description target(to, Description::Wanted::Fields);
        CopyEntries(source, target);
    }

    void CopyEntries(const Description& source, const Description& target) {
        assert(source.Entries().size() == target.Entries().size() &&
               "a description never depends on the instance");
        for (size_t i = 0; i < source.Entries().size(); ++i) {
            // Pairs entries by position, which works because both sides have the same type and so
            // the same description.
            CopyField(*source.Entries()[i].m_type, target.Entries()[i].m_field, source.Entries()[i].m_field);
        }
    }

    void CopyField(const FieldType& type, void* to, void* from) {
        if (type.m_kind == FieldKind::Link) {
            Trackable* const target = type.m_link->m_get(from);
            const auto twin = m_copies.find(target);
            // A link to something copied in this run turns to its twin; a link to anything else,
            // null included, keeps its target.
            type.m_link->m_set(to, twin == m_copies.end() ? target : twin->second);
        } else if (type.m_kind == FieldKind::List) {
            const size_t count = type.m_count(from);
            type.m_resize(to, count);
            for (size_t i = 0; i < count; ++i)
                CopyField(*type.m_element, type.m_at(to, i), type.m_at(from, i));
        } else if (type.m_kind == FieldKind::Record) {
            Description source(nullptr, Description::Wanted::Fields),
                target(nullptr, Description::Wanted::Fields);
            // Copies the whole record first, then walks its entries, since the plain copy leaves
            // links pointing into the original.
            type.m_copy(to, from);
            type.m_describe(from, source);
            type.m_describe(to, target);
            CopyEntries(source, target);
        } else {
            type.m_copy(to, from);
        }
    }

    // From original to copy, for objects and components alike, across all the originals of one
    // run.
    std::unordered_map<const Trackable*, Trackable*> m_copies;
    std::vector<std::pair<Component*, Component*>> m_components;
};

// Bring comes after Run, so OnCreated sees fields and links complete. A template cloned without a
// parent gives a live object in the current scene.
SceneObject* Clone(SceneObject* original, SceneObject* parent) {
    SceneObject* const copy = Cloner().Run({original}, parent).front();
    if (!copy->m_isTemplate) detail::Runtime::Get().Bring(copy);
    return copy;
}

void detail::Runtime::BringCopies(const std::vector<SceneObject*>& originals) {
    // Run finishes all the copies before the first Bring, so a hook in one can already follow its
    // links into the others.
    for (SceneObject* const copy : Cloner().Run(originals, nullptr))
        Bring(copy);
}

}  // namespace platform
