/*
 * Holds the few values a template gives for a material and builds the material from them.
 */
#pragma once

#include <memory>
#include <string>

#include "platform/graphics/Material.h"
#include "platform/template/Description.h"

namespace VelmorGames {

// What a template says of a material.
struct MaterialLook {
    std::string name, shader = "Actor/Default";
    platform::Colour colour, mask{0, 0, 0, 0};

    void Describe(platform::Description& d) {
        d.Field("name", name).Field("shader", shader).Field("colour", colour).Field("mask", mask);
    }
    // Makes a new material with each call, so changing one leaves the others made from this look
    // alone.
    std::shared_ptr<platform::Material> Make() const {
        const auto material = std::make_shared<platform::Material>(platform::Shader::Find(shader), name);
        material->SetColour("_Color", colour);
        material->SetColour("_MaskColor", mask);
        return material;
    }
};

}  // namespace VelmorGames
