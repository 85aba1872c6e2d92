#pragma once

#include <memory>
#include <string>

#include "platform/object/SceneObject.h"

namespace look {

using namespace platform;

// What stands in for a model's template: the model of "models.txt" with an Animator, a collider for picking,
// and empty objects where effects are bound: Root, Foot, Body, Head, WeaponL, WeaponR. The game may add
// components.
std::shared_ptr<SceneObject> MakeModelTemplate(const std::string& address);
// The same for effects, by "effects.txt".
std::shared_ptr<SceneObject> MakeEffectTemplate(const std::string& address);
// And for effects on canvases, in their units.
std::shared_ptr<SceneObject> MakeScreenEffectTemplate(const std::string& address);

// These templates for addresses that lead nowhere.
void AddStandIns();

}  // namespace look
