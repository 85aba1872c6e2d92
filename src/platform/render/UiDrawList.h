#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/render/UiRecord.h"

namespace platform {

class Texture;

// What one canvas looks like: a flat list of shapes, glyphs, icons and pictures, back to front.
// UiPainter fills it. It holds plain memory and needs no window; the renderer draws it in one go. A canvas
// on which nothing changed hands over the same list again, and nothing is worked out or uploaded anew.
class UiDrawList {
public:
    UiDrawList();

    // A run of records that needs no other texture than this one.
    struct Run {
        std::shared_ptr<Texture> texture;
        size_t end = 0;
    };

    void Clear();
    // Puts a copy of `part` on top, as recorded: for widgets that keep their own pieces.
    void Append(const UiDrawList& part) { Append(part, 0, part.Count()); }
    // The same with the records from `first` up to `end`.
    void Append(const UiDrawList& part, size_t first, size_t end);
    bool IsEmpty() const { return m_records.empty(); }
    size_t Count() const { return m_records.size(); }
    // True once the letters and icons it refers to have lost their place in the atlas: record it again.
    bool IsStale() const;

    const std::vector<UiRecord>& Records() const { return m_records; }
    const std::vector<Run>& Runs() const { return m_runs; }
    // Changes with every change of content, and is different for each list.
    uint64_t Revision() const { return m_revision; }

private:
    friend class UiPainter;
    UiRecord& Add(const std::shared_ptr<Texture>& texture);

    std::vector<UiRecord> m_records;
    std::vector<Run> m_runs;
    uint64_t m_revision;
    uint32_t m_atlasAge = 0;
};

}  // namespace platform
