/*
 * Gathers small helpers for a scene object's placement and for finding its relatives. The setters
 * and adjusters of a single axis go through one private Change, which takes a pointer to the
 * coordinate and whether the value replaces it or is added. They work on the local position, as
 * SetLocalPosition does, while SetPosition works on the world position.
 */
#pragma once

#include <string_view>
#include <vector>

#include "framework/PlatformNames.h"

namespace VelmorGames {

// Places of objects, one coordinate at a time, and their relatives.
struct TransformX {
    // The first active match, depth first, itself included.
    static SceneObject* DeepFind(SceneObject* trans, std::string_view name) { return trans->FindDeep(name); }
    template <class T>
    static T* FindChild(const SceneObject* trans, std::string_view name) {
        // A missing child ends in null, so callers have to test the result.
        const SceneObject* const child = trans->FindPath(name);
        return child ? child->Get<T>() : nullptr;
    }
    template <class T>
    static T* GetComponentInParent(const SceneObject* trans) {
        return trans->InParents<T>();
    }
    // With includeInactive false, children that are not active are left out.
    static std::vector<SceneObject*> GetChildList(const SceneObject* trans, bool includeInactive);
    static void DestroyAllChildren(SceneObject* trans) { trans->DestroyChildren(); }

    static void SetLocalX(SceneObject* trans, float x) { Change(trans, &Vec3::x, x, false); }
    static void SetLocalY(SceneObject* trans, float y) { Change(trans, &Vec3::y, y, false); }
    static void SetLocalZ(SceneObject* trans, float z) { Change(trans, &Vec3::z, z, false); }
    static void AdjustLocalX(SceneObject* trans, float delta) { Change(trans, &Vec3::x, delta, true); }
    static void AdjustLocalY(SceneObject* trans, float delta) { Change(trans, &Vec3::y, delta, true); }
    static void AdjustLocalZ(SceneObject* trans, float delta) { Change(trans, &Vec3::z, delta, true); }
    // z stays as it is unless it is asked for.
    static void SetLocalPosition(SceneObject* trans, Vec3 position, bool includeZ);
    static void SetPosition(SceneObject* trans, Vec3 position, bool includeZ);
    // Negates the x scale when horizontal, else the y scale; a second flip brings the first state
    // back.
    static void Flip(SceneObject* trans, bool isHorizontal);
    static void Reset(SceneObject* trans) { trans->ResetLocal(); }
    static void CopyFrom(SceneObject* trans, const SceneObject* rhs);

private:
    static void Change(SceneObject* trans, float Vec3::* axis, float value, bool isRelative);
};

}  // namespace VelmorGames
