#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "platform/math/Affine.h"
#include "platform/object/Component.h"

namespace platform {

class Scene;
class UiRect;
class EventValue;

enum class Keep { Local, World };

// A named place in a scene: owns its children and components, which do the work.
// Everybody else holds a Ref. Main thread only.
class SceneObject final : public Trackable {
public:
    // An empty object, active, as last child of `parent`; without one, a root of the current scene.
    static SceneObject* Create(std::string name, SceneObject* parent = nullptr);
    // A UI object: the same with a UiRect of 100 x 100.
    static SceneObject* CreateUi(std::string name, SceneObject* parent);
    // A root outside every scene, for loaded content: searched and read like others, but
    // no hook runs in it. Whoever made it frees it with DestroyNow.
    static SceneObject* CreateTemplate(std::string name);

    int Id() const { return m_id; }
    const std::string& Name() const { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }
    std::string Path() const;  // "UIShop/list/btnBuy"

    // At once: no child any more, found by no search, every Ref empty, no further
    // update, input or routine step. Its hooks and the freeing wait for the frame's end.
    void Destroy();
    // Hooks inside the call; the memory still waits.
    void DestroyNow();
    void DestroyAfter(float seconds);  // scaled
    void DestroyChildren();

    bool IsActiveSelf() const { return m_isActiveSelf; }
    bool IsActive() const { return m_isActive && !IsDestroyed(); }
    void SetActive(bool isActive);
    bool IsTemplate() const { return m_isTemplate; }

    SceneObject* Parent() const { return m_parent; }
    SceneObject* Root();
    void SetParent(SceneObject* parent, Keep keep = Keep::World);
    // In drawing and search order. Copy it before anything that may add or take children.
    const std::vector<SceneObject*>& Children() const { return m_children; }
    int ChildCount() const { return static_cast<int>(m_children.size()); }
    SceneObject* Child(int index) const { return m_children[static_cast<size_t>(index)]; }
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    void MoveFirst() { SetSiblingIndex(0); }
    void MoveLast() { SetSiblingIndex(-1); }
    bool IsUnder(const SceneObject* ancestor) const;  // itself included

    // Direct children by exact name, step by step, inactive ones too; "" is itself.
    SceneObject* FindPath(std::string_view path) const;
    // The first active match, depth first, itself included.
    SceneObject* FindDeep(std::string_view name);

    int Layer() const { return m_layer; }
    void SetLayer(int layer) { m_layer = static_cast<uint8_t>(layer); }
    void SetLayerDeep(int layer);

    // `T` may be an interface in the searches.
    template <class T>
    T* Add();
    Component* AddByType(const detail::ComponentType& type);
    template <class T>
    T* Get() const;
    template <class T>
    T* GetOrAdd() {
        T* const present = Get<T>();
        return present ? present : Add<T>();
    }
    template <class T>
    std::vector<T*> GetAll() const;
    template <class T>
    T* InParents() const;  // this object first, then the nearest
    template <class T>
    std::vector<T*> InChildren(bool withInactive = false) const;  // this object first, depth first
    template <class T>
    T* FirstInChildren(bool withInactive = false) const;
    const std::vector<Component*>& Components() const { return m_components; }

    // Runs the described handler of that name on each component; no receiver is fine.
    // True when there was one.
    bool Call(std::string_view method);
    bool Call(std::string_view method, const EventValue& argument);

    // --- Place in the world. Changes count at once.
    Vec3 LocalPosition() const;
    void SetLocalPosition(const Vec3& position);
    Vec3 Position() const { return World().m_origin; }
    void SetPosition(const Vec3& position);
    const Vec3& LocalAngles() const { return m_angles; }
    void SetLocalAngles(const Vec3& angles);
    Vec3 Angles() const;
    void SetAngles(const Vec3& angles);
    const Vec3& LocalScale() const { return m_scale; }
    void SetLocalScale(const Vec3& scale);
    void ResetLocal();
    Vec3 ToWorld(const Vec3& local) const { return World().Point(local); }
    Vec3 ToLocal(const Vec3& world) const { return World().Inverse().Point(world); }
    Vec3 Forward() const { return World().m_z.Normalised(); }
    Vec3 Right() const { return World().m_x.Normalised(); }
    Vec3 Up() const { return World().m_y.Normalised(); }
    void TurnAboutOwnAxis(const Vec3& axis, float degrees);
    const Affine& World() const;
    // Another number after each change of World, or of the size of a UI object.
    uint32_t MoveCount() const { return m_moveCount; }

    // Null for an object that is no part of the UI.
    UiRect* Rect() const { return m_rect; }
    // It or something above it is a UI object: canvases draw it, cameras don't.
    bool IsInUi() const;

private:
    friend class Component;
    friend class Scene;
    friend class Scenes;
    friend class UiRect;
    friend class detail::Runtime;
    friend SceneObject* Clone(SceneObject* original, SceneObject* parent);
    friend class Cloner;

    explicit SceneObject(std::string name);
    ~SceneObject() override;

    std::vector<SceneObject*>& Siblings() const;
    void Attach(SceneObject* parent, Scene* scene);
    void Detach();
    void MarkDestroyedDeep();
    void MarkMoved() const;
    void MarkStructure() const;
    Component* Put(const detail::ComponentType& type);
    template <class T, class F>
    static bool Visit(const SceneObject* object, bool withInactive, F&& visit);

    std::string m_name;
    SceneObject* m_parent = nullptr;
    Scene* m_scene = nullptr;  // of a root
    std::vector<SceneObject*> m_children;
    std::vector<Component*> m_components;
    UiRect* m_rect = nullptr;
    Vec3 m_position, m_angles, m_scale{1, 1, 1};
    mutable Affine m_world;
    int m_id;
    mutable uint32_t m_moveCount = 0;
    uint8_t m_layer = 0;
    bool m_isActiveSelf = true;
    bool m_isActive = false;  // with all ancestors
    bool m_isTemplate = false;
    mutable bool m_hasMoved = true;  // m_world is out of date, as in everything below
};

// At once, as last child. `original` is loaded content or any live object. References
// inside the copy point into the copy; described fields are copied, all else is as
// constructed; name and active flag are kept.
SceneObject* Clone(SceneObject* original, SceneObject* parent);
template <class T>
T* Clone(T* original, SceneObject* parent) {
    return Clone(original->Object(), parent)->template Get<T>();
}

template <class T>
T* SceneObject::Add() {
    return static_cast<T*>(AddByType(detail::TypeOf<T>()));
}

template <class T>
T* SceneObject::Get() const {
    if constexpr (std::is_base_of_v<Component, T>) {
        const detail::ComponentType* const type = &detail::TypeOf<T>();
        for (Component* component : m_components) {
            if (component->m_type == type) return static_cast<T*>(component);
        }
    }
    for (Component* component : m_components) {
        if (T* const found = dynamic_cast<T*>(component)) return found;
    }
    return nullptr;
}

template <class T>
std::vector<T*> SceneObject::GetAll() const {
    std::vector<T*> all;
    for (Component* component : m_components) {
        if (T* const found = dynamic_cast<T*>(component)) all.push_back(found);
    }
    return all;
}

template <class T>
T* SceneObject::InParents() const {
    for (const SceneObject* object = this; object; object = object->m_parent) {
        if (T* const found = object->Get<T>()) return found;
    }
    return nullptr;
}

template <class T, class F>
bool SceneObject::Visit(const SceneObject* object, bool withInactive, F&& visit) {
    if (!withInactive && !object->m_isActiveSelf) return false;
    for (Component* component : object->m_components) {
        if (T* const found = dynamic_cast<T*>(component)) {
            if (visit(found)) return true;
        }
    }
    for (const SceneObject* child : object->m_children) {
        if (Visit<T>(child, withInactive, visit)) return true;
    }
    return false;
}

template <class T>
std::vector<T*> SceneObject::InChildren(bool withInactive) const {
    std::vector<T*> all;
    Visit<T>(this, withInactive, [&](T* found) {
        all.push_back(found);
        return false;
    });
    return all;
}

template <class T>
T* SceneObject::FirstInChildren(bool withInactive) const {
    T* first = nullptr;
    Visit<T>(this, withInactive, [&](T* found) {
        first = found;
        return true;
    });
    return first;
}

}  // namespace platform
