/*
 * Keeps a canvas as one flat array of records and, beside it, runs that split this array by
 * texture. A run stores only its end, so it starts where the one before it stopped, and both
 * arrays have to grow together. Add makes single records for UiPainter, Append copies ranges out
 * of another list, and the stored atlas age lets IsStale tell when to record anew.
 */
#include "platform/render/UiDrawList.h"

#include <algorithm>

#include "platform/graphics/Texture.h"
#include "platform/render/CoverageAtlas.h"

namespace platform {

namespace {
uint64_t NextRevision() {
    static uint64_t last = 0;
    return ++last;
}
}  // namespace

UiDrawList::UiDrawList() : m_revision(NextRevision()) {}

void UiDrawList::Clear() {
    m_records.clear();
    m_runs.clear();
    m_revision = NextRevision();
    m_atlasAge = CoverageAtlas::Get().Age();
}

void UiDrawList::Append(const UiDrawList& part, size_t first, size_t end) {
    if (first >= end) return;
    if (IsEmpty()) m_atlasAge = part.m_atlasAge;
    if (part.m_atlasAge != m_atlasAge) m_atlasAge = 0;  // one of both is stale already
    const size_t before = m_records.size();
    m_records.insert(m_records.end(), part.m_records.begin() + static_cast<ptrdiff_t>(first),
                     part.m_records.begin() + static_cast<ptrdiff_t>(end));
    // The first run that ends after `first` holds that record: with ends 3 and 7, record 3 is in
    // the second.
    auto run = std::upper_bound(part.m_runs.begin(), part.m_runs.end(), first,
                                [](size_t record, const Run& r) { return record < r.end; });
    for (size_t from = first; from < end; ++run) {
        Run* const last = m_runs.empty() ? nullptr : &m_runs.back();
        const size_t until = std::min(run->end, end);
        if (last && (last->texture == run->texture || !last->texture || !run->texture)) {
            if (!last->texture) last->texture = run->texture;
            // With 10 records before, copying 3 up to 7 ends the run at 14.
            last->end = before + until - first;
        } else {
            m_runs.push_back({run->texture, before + until - first});
        }
        from = until;
    }
    m_revision = NextRevision();
}

bool UiDrawList::IsStale() const {
    return !IsEmpty() && m_atlasAge != CoverageAtlas::Get().Age();
}

UiRecord& UiDrawList::Add(const std::shared_ptr<Texture>& texture) {
    if (m_records.empty()) m_atlasAge = CoverageAtlas::Get().Age();
    if (m_runs.empty()) {
        m_runs.push_back({texture, 0});
    } else if (texture && m_runs.back().texture != texture) {
        // Shapes without a texture of their own join whatever run they come to.
        if (m_runs.back().texture) {
            m_runs.push_back({texture, 0});
        } else {
            m_runs.back().texture = texture;
        }
    }
    // An empty emplace_back zeroes the record. The reference returned lasts until the next Add,
    // which may move the array.
    m_records.emplace_back();
    m_runs.back().end = m_records.size();
    return m_records.back();
}

}  // namespace platform
