#pragma once

#include <cstdint>
#include <vector>

#include "platform/math/Colour.h"
#include "platform/render/PixelArea.h"
#include "platform/render/UiRecord.h"
#include "platform/render/World.h"

namespace platform {

class UiDrawList;

// Tells where the screen's next picture differs from the one that is there. Whoever wants to draw only that
// part shows all of the next picture here first, and then draws the very same.
class PictureChange {
public:
    // `isNew`: all of the picture that is there has to be drawn again.
    void Begin(Int2 size, Colour background, bool isNew);
    // `canRest`: the picture of its scenery is still at hand, so that only what moved has to be drawn.
    void Add(const World& world, bool canRest);
    void Add(const UiDrawList& list);
    bool IsComparing() const { return m_isComparing; }
    Int2 Size() const { return m_next.size; }
    // Whether the picture would come out again.
    bool End();

    // Where the picture that is drawn now has to be drawn: all of it, unless it was compared just before.
    const std::vector<PixelArea>& Take(Int2 size);
    // The same for one of its worlds and lists, without what others cover.
    const std::vector<PixelArea>& AreasOf(size_t part) const;

private:
    // A world or a list.
    struct Part {
        uint64_t look = 0;
        bool isWorld = false;
        std::vector<UiRecord> records;
        WorldTrace trace;
        PixelTiles opaque;  // nothing below shows there
        PixelTiles change;  // since the picture that is there
    };
    // A place where a texture shows.
    struct Window {
        uint64_t content = 0;
        PixelArea area;
        size_t part = 0;
    };
    struct Picture {
        Int2 size;
        Colour background;
        uint32_t atlas = 0;  // its age: letters have moved since
        std::vector<Window> windows;
        std::vector<Part> parts;
        size_t count = 0;  // of the parts in use; the others keep their memory
    };
    Part& NextPart(bool isWorld, uint64_t look);
    // The part in the same place of the picture that is there, or null.
    const Part* Before(size_t part) const;
    // Whether that one looks the same, and so was not noted again.
    bool HasStayed(size_t part) const;

    Picture m_shown, m_next;
    bool m_isKnown = false;     // m_shown is what the screen shows
    bool m_isCompared = false;  // m_next is what will be drawn next
    bool m_isComparing = false;
    PixelTiles m_change;   // where they differ
    bool m_isNew = false;  // all of it is drawn, whatever its parts say
    std::vector<PixelArea> m_taken;
    std::vector<std::vector<PixelArea>> m_takenParts;
};

}  // namespace platform
