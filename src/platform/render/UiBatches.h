#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "platform/render/PixelArea.h"
#include "platform/render/UiRecord.h"

namespace platform {

class Texture;
class UiDrawList;

// The pixels of `screen` that a record may touch.
PixelArea AreaOf(const UiRecord& record, const PixelArea& screen);
// Those behind which nothing shows; not all of them.
PixelArea OpaqueAreaOf(const UiRecord& record, const PixelArea& screen);
// Adds those that may differ between two lists of records.
void AddChange(const std::vector<UiRecord>& before, const std::vector<UiRecord>& now, const PixelArea& screen,
               PixelTiles& change);

// A draw list as it goes to the graphics card, where every pixel costs:
// - what lies under something opaque is left out;
// - the inside of a box needs no thought of its edges;
// - shapes of one kind and texture are drawn together. They change places only with such as they don't touch.
// The picture stays the same.
class UiBatches {
public:
    struct Batch {
        UiKind kind;
        const Texture* texture;  // of the list's
        size_t end;              // in Records
    };
    // What shows of it within `areas`, of which none lies over another.
    void Sort(const UiDrawList& list, const std::vector<PixelArea>& areas);
    const std::vector<UiRecord>& Records() const { return m_records; }
    const std::vector<Batch>& All() const { return m_batches; }

private:
    // A part of a record's shape.
    struct Piece {
        uint32_t record, batch;
        PixelArea area;
        UiKind kind;
        bool isCut;
    };
    // Which parts of the screen a batch touches: a bit for each of 64 columns, in 64 rows.
    using Touched = std::array<uint64_t, 64>;

    void Cut(const Piece& piece, const PixelArea& inside, size_t cover);
    uint32_t BatchFor(UiKind kind, const Texture* texture, const PixelArea& area);

    PixelArea m_area;  // around all
    std::vector<Piece> m_pieces;
    std::vector<PixelArea> m_covers;  // opaque ones
    std::vector<Batch> m_batches;
    std::vector<Touched> m_touched;
    std::vector<UiRecord> m_records;
};

}  // namespace platform
