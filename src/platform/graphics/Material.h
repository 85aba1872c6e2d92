#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>

#include "platform/math/Colour.h"
#include "platform/math/Vec.h"

namespace platform {

class Texture;

// A way of drawing, known by its name. What it makes of a material's properties is the renderer's affair.
class Shader {
public:
    explicit Shader(std::string_view name) : m_name(name) {}
    // Null for a name that the renderer doesn't know.
    static const Shader* Find(std::string_view name);
    std::string_view Name() const { return m_name; }

private:
    std::string_view m_name;
};

struct Vec4 {
    float x = 0, y = 0, z = 0, w = 0;
    bool operator==(const Vec4&) const = default;
};

// Named values for a shader. Whoever holds the same material sees the same values; Copy makes one's own.
//
// The renderer heeds "_Color" (times the colours), "_MaskColor" (mixed over them by its alpha), "_MainTex",
// and
// "_Alpha"; all others are kept for whoever reads them back.
class Material {
public:
    explicit Material(const Shader* shader, std::string name = {})
        : m_name(std::move(name)), m_shader(shader) {}
    std::shared_ptr<Material> Copy() const { return std::make_shared<Material>(*this); }

    const std::string& Name() const { return m_name; }
    const Shader* GetShader() const { return m_shader; }
    int RenderQueue() const { return m_renderQueue; }
    void SetRenderQueue(int queue) { m_renderQueue = queue; }

    bool Has(std::string_view property) const { return Value(property) != nullptr; }
    void SetFloat(std::string_view property, float value) { Set(property, value); }
    void SetInt(std::string_view property, int value) { Set(property, static_cast<float>(value)); }
    void SetVector(std::string_view property, const Vec4& value) { Set(property, value); }
    void SetColour(std::string_view property, const Colour& value) {
        Set(property, Vec4{value.r, value.g, value.b, value.a});
    }
    void SetTexture(std::string_view property, std::shared_ptr<Texture> texture) {
        Set(property, std::move(texture));
    }
    // What was set; zero, white and no texture otherwise.
    float Float(std::string_view property) const;
    int Int(std::string_view property) const { return static_cast<int>(Float(property)); }
    Vec4 Vector(std::string_view property) const;
    Colour GetColour(std::string_view property) const;
    std::shared_ptr<Texture> GetTexture(std::string_view property) const;

    std::shared_ptr<Texture> MainTexture() const { return GetTexture("_MainTex"); }
    void SetMainTexture(std::shared_ptr<Texture> texture) { SetTexture("_MainTex", std::move(texture)); }

private:
    using AnyValue = std::variant<float, Vec4, std::shared_ptr<Texture>>;
    void Set(std::string_view property, AnyValue value) {
        m_values[std::string(property)] = std::move(value);
    }
    const AnyValue* Value(std::string_view property) const;

    std::string m_name;
    const Shader* m_shader;
    int m_renderQueue = 2000;
    std::unordered_map<std::string, AnyValue> m_values;
};

}  // namespace platform
