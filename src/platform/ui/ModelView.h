#pragma once

#include <memory>

#include "platform/render/PixelArea.h"
#include "platform/render/World.h"
#include "platform/ui/Graphic.h"

namespace platform {

class Texture;

// A window into a space with depth: shows the models that stand below its object, as they would look on the
// table. One unit of theirs is one of the canvas, so a piece of the table wants a scale of some hundred. They
// look along z: with yaw 180 their front is to the player.
class ModelView : public Graphic {
public:
    ModelView() { SetTakesTouches(false); }

    // What stands there, seen a little from above.
    World See() const;
    void Paint(UiPainter& paint, const Rect& rect) const override;
    void Describe(Description& d) override;
    void OnEnabled() override;
    void OnDisabled() override;

    // Brings the pictures of all of them up to date. Screen calls it before each picture.
    static void DrawAll();

private:
    void Draw();
    uint64_t LookOf(World& world) const;
    void Fit(Int2 size, const PixelArea& content);
    bool Follow(const World& world, uint64_t look, Int2 size);

    float m_fieldOfView = 24, m_tilt = 20;  // degrees
    std::shared_ptr<Texture> m_picture;
    Int2 m_size;          // of the whole window, in pixels of the picture
    PixelArea m_part;     // of it, which the picture shows: nothing stands elsewhere
    uint64_t m_look = 0;  // stands for what the picture shows

    // What stands there alone. While it stirs, its picture is laid where it stands now: that takes much less than
    // another one.
    struct Thing {
        uint64_t look = 0;  // 0: it isn't alone
        Matrix4 place;
        Vec2 foot, size{1, 1};  // in pixels of the whole window
    };
    static Thing OnlyThing(const World& world, Int2 window);
    Thing m_thing, m_thingNow;  // as the picture shows it; as it stands now
    uint64_t m_followed = 0;    // stands for the look and the size that the latter is from; 0: as it was made
    int m_stillCount = 0;       // pictures of the screen since then
};

}  // namespace platform
