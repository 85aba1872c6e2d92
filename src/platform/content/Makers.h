#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>

#include "platform/math/Colour.h"
#include "platform/math/Vec.h"

namespace platform {

class UiPainter;
class VectorPath;
struct AudioClip;
struct Model;

using IconId = uint32_t;
// The side of the square that every icon's outline lies in.
inline constexpr float ICON_UNITS = 512;

// A picture that has no pixels of its own: it is painted afresh, sharp at every size.
class IArt {
public:
    virtual ~IArt() = default;
    virtual Vec2 Size() const = 0;  // its native one
    virtual void Paint(UiPainter& paint, const Rect& rect, Colour tint = {}) const = 0;
};

// Who makes what no file shows or plays yet. The program's look puts its own in, once and before the platform
// starts. Until then nothing stands in for missing pictures, icons draw nothing, and missing sounds are
// silent.
struct Makers {
    std::optional<IconId> (*m_findIcon)(std::string_view name);
    const VectorPath& (*m_iconPath)(IconId icon);  // of one that was found
    std::shared_ptr<const IArt> (*m_art)(std::string_view address);
    std::shared_ptr<const Model> (*m_model)(std::string_view address);
    std::shared_ptr<const AudioClip> (*m_sound)(std::string_view name);  // never null
    bool (*m_isMusic)(std::string_view name);                            // what plays round and round
    // Declares templates with Content::StandIn. Called with each start of the platform.
    void (*m_addStandIns)();

    static const Makers& Get();
    static void Use(const Makers& makers);
};

}  // namespace platform
