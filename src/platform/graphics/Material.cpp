/*
 * Finds shaders by name in a fixed table and reads typed values out of a material's properties.
 * The getters share one lookup and fall back to a default when a property is absent or holds
 * another type.
 */
#include "platform/graphics/Material.h"

namespace platform {

// The table lives until the program ends, so the pointers stay valid and can be compared: one name
// gives one address.
const Shader* Shader::Find(std::string_view name) {
    static const Shader shaders[] = {
        Shader("UI/Default"),        Shader("Sprites/Default"),   Shader("DynamicAtlas/GraphicBlit"),
        Shader("Actor/Default"),     Shader("Actor/Transparent"), Shader("Custom/ActorMask"),
        Shader("Quor/GhostShadow"),  Shader("Particles/Glow"),    Shader("Mask"),
        Shader("Custom/CameraShow"),
    };
    for (const Shader& shader : shaders) {
        if (shader.Name() == name) return &shader;
    }
    return nullptr;
}

const Material::AnyValue* Material::Value(std::string_view property) const {
    const auto found = m_values.find(std::string(property));
    return found == m_values.end() ? nullptr : &found->second;
}

float Material::Float(std::string_view property) const {
    const AnyValue* const value = Value(property);
    const float* const number = value ? std::get_if<float>(value) : nullptr;
    return number ? *number : 0;
}

Vec4 Material::Vector(std::string_view property) const {
    const AnyValue* const value = Value(property);
    const Vec4* const vector = value ? std::get_if<Vec4>(value) : nullptr;
    return vector ? *vector : Vec4{};
}

// An absent colour must be told from a stored one, since Vector gives zeros for both absent and
// mistyped values. So a property set as a float reads as black with alpha 0, not as the default.
Colour Material::GetColour(std::string_view property) const {
    if (!Has(property)) return {};
    const Vec4 v = Vector(property);
    return {v.x, v.y, v.z, v.w};
}

std::shared_ptr<Texture> Material::GetTexture(std::string_view property) const {
    const AnyValue* const value = Value(property);
    const auto* const texture = value ? std::get_if<std::shared_ptr<Texture>>(value) : nullptr;
    return texture ? *texture : nullptr;
}

}  // namespace platform
