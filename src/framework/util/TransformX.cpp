/*
 * Moves, flips and copies the placement of scene objects by reading a whole vector, altering the
 * part asked for and writing it back. Objects are used without a null check, so callers must pass
 * real ones.
 */
#include "framework/util/TransformX.h"

#include <algorithm>

namespace VelmorGames {

std::vector<SceneObject*> TransformX::GetChildList(const SceneObject* trans, bool includeInactive) {
    std::vector<SceneObject*> list = trans->Children();
    if (!includeInactive) std::erase_if(list, [](const SceneObject* child) { return !child->IsActive(); });
    return list;
}

// axis picks the coordinate: with &Vec3::x, x at 3 and value 2, the result is 5 when relative and
// 2 when not.
void TransformX::Change(SceneObject* trans, float Vec3::* axis, float value, bool isRelative) {
    Vec3 position = trans->LocalPosition();
    position.*axis = isRelative ? position.*axis + value : value;
    trans->SetLocalPosition(position);
}

void TransformX::SetLocalPosition(SceneObject* trans, Vec3 position, bool includeZ) {
    if (!includeZ) position.z = trans->LocalPosition().z;
    trans->SetLocalPosition(position);
}

void TransformX::SetPosition(SceneObject* trans, Vec3 position, bool includeZ) {
    if (!includeZ) position.z = trans->Position().z;
    trans->SetPosition(position);
}

void TransformX::Flip(SceneObject* trans, bool isHorizontal) {
    const Vec3 scale = trans->LocalScale();
    trans->SetLocalScale(isHorizontal ? Vec3{-scale.x, scale.y, scale.z} : Vec3{scale.x, -scale.y, scale.z});
}

// Local values are copied, so under a different parent the object can end up elsewhere in the
// world.
void TransformX::CopyFrom(SceneObject* trans, const SceneObject* rhs) {
    trans->SetLocalPosition(rhs->LocalPosition());
    trans->SetLocalAngles(rhs->LocalAngles());
    trans->SetLocalScale(rhs->LocalScale());
}

}  // namespace VelmorGames
