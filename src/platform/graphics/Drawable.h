#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/graphics/Material.h"
#include "platform/object/Component.h"
#include "platform/render/World.h"
#include "platform/time/Time.h"

namespace platform {

class Texture;

// Something that can be seen in the world while its object is active. Below a UI object only a ModelView
// shows it.
class Drawable : public Component {
public:
    // Pictures of a higher layer, then of a higher order, cover others at the same depth.
    int SortingLayer() const { return m_sortingLayer; }
    int Order() const { return m_order; }
    void SetSorting(int layer, int order) {
        m_sortingLayer = layer;
        m_order = order;
    }

    // The world is drawn in the order of these; 2000 is the usual one. A mesh asks its first material instead.
    int RenderQueue() const { return m_renderQueue; }
    void SetRenderQueue(int queue) { m_renderQueue = queue; }

    // Adds what it looks like right now to the frame's list.
    virtual void AddTo(World& world) const = 0;

    static const std::vector<Drawable*>& All();

    void OnEnabled() override;
    void OnDisabled() override;

private:
    size_t m_index = 0;
    int m_sortingLayer = 0, m_order = 0, m_renderQueue = USUAL_QUEUE;
};

// Shows a model by its address. An Animator at or above the object poses it: a state whose name speaks of an
// attack tips it forward, one that speaks of death lets it sink.
class MeshRenderer : public Drawable {
public:
    const std::string& ModelAddress() const { return m_address; }
    void SetModel(std::string address);
    void SetModel(std::shared_ptr<const Model> model) { m_model = std::move(model); }
    const std::shared_ptr<const Model>& GetModel() const { return m_model; }
    // The highest point, in the object's units: where a life bar goes.
    Vec3 Top() const { return m_model ? m_model->top : Vec3{}; }

    // Never empty. Those of one model are shared until somebody puts in a copy.
    const std::vector<std::shared_ptr<Material>>& Materials() const { return m_materials; }
    void SetMaterials(std::vector<std::shared_ptr<Material>> materials);

    void SetCastsShadow(bool casts) { m_casts = casts; }

    MeshRenderer();
    void Describe(Description& d) override;
    void OnCreated() override;
    void AddTo(World& world) const override;

private:
    std::string m_address;
    std::shared_ptr<const Model> m_model;
    std::vector<std::shared_ptr<Material>> m_materials;
    mutable std::optional<TimeSpan> m_diedAt;
    bool m_casts = true, m_hasOwnMaterials = false;
};

// A ribbon of even width through some points, always turned to the viewer.
class LineRenderer : public Drawable {
public:
    void SetPoints(std::vector<Vec3> points) { m_points = std::move(points); }
    const std::vector<Vec3>& Points() const { return m_points; }
    void SetWidth(float width) { m_width = width; }
    void SetColours(Colour start, Colour end) {
        m_start = start;
        m_end = end;
    }

    void Describe(Description& d) override;
    void AddTo(World& world) const override;

private:
    std::vector<Vec3> m_points;
    float m_width = 0.1f;
    Colour m_start, m_end;
    bool m_isInWorld = true;  // else the points are in the object's units
};

// A picture in the world.
class SpriteRenderer : public Drawable {
public:
    // Loads the texture of that address; of several requests the newest wins.
    void Show(std::string address);
    void SetTexture(std::shared_ptr<Texture> texture) { m_texture = std::move(texture); }
    const std::shared_ptr<Texture>& GetTexture() const { return m_texture; }
    void SetColour(Colour colour) { m_colour = colour; }
    Colour GetColour() const { return m_colour; }
    void SetSize(Vec2 size) { m_size = size; }
    // Always turned to the camera, like a sign.
    void SetFacesViewer(bool facesViewer) { m_facesViewer = facesViewer; }
    // Where its middle is, seen from its object, however that is turned.
    void SetOffset(const Vec2& offset) { m_offset = offset; }

    void Describe(Description& d) override;
    void OnCreated() override;
    void AddTo(World& world) const override;

private:
    std::string m_address;
    std::shared_ptr<Texture> m_texture;
    Colour m_colour;
    Vec2 m_size{1, 1}, m_offset;
    bool m_liesOnGround = false, m_facesViewer = false;
};

// The lamp on the table: the light that falls off around this object.
class Lamp : public Drawable {
public:
    void SetPower(float power) { m_power = power; }
    void Describe(Description& d) override;
    void AddTo(World& world) const override;

private:
    Colour m_colour = Colour::Hex(0xFFAE55);
    float m_power = 1.5f, m_reach = 4;
};

// The names that templates use.
void RegisterGraphics();

}  // namespace platform
