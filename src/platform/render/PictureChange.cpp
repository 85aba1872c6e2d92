/*
 * Compares the next picture with the one that is shown, and gives the rectangles that must be
 * drawn. A round is Begin, then Add for each world and list from the lowest up, then End; if End
 * returns false, the drawing starts with Take and asks AreasOf for each part. The Adds fill m_next
 * and look at m_shown, and Take swaps the two, which makes the drawn picture the next one to
 * compare with. A Take without such a round gives the whole picture and forgets what is known.
 */
#include "platform/render/PictureChange.h"

#include <utility>

#include "platform/graphics/Texture.h"
#include "platform/render/CoverageAtlas.h"
#include "platform/render/GpuTextures.h"
#include "platform/render/UiBatches.h"
#include "platform/render/UiDrawList.h"

namespace platform {

void PictureChange::Begin(Int2 size, Colour background, bool isNew) {
    m_next.size = size;
    m_next.background = background;
    m_next.count = 0;
    m_next.windows.clear();
    m_isComparing = true;
    m_isCompared = false;
    if (isNew) m_isKnown = false;
    m_isNew = !m_isKnown || size != m_shown.size || !(background == m_shown.background);
}

// The reference holds only until the next call, as the vector may grow. Parts beyond the count are
// left from earlier pictures and are used again.
PictureChange::Part& PictureChange::NextPart(bool isWorld, uint64_t look) {
    if (m_next.parts.size() == m_next.count) m_next.parts.emplace_back();
    Part& part = m_next.parts[m_next.count++];
    part.isWorld = isWorld;
    part.look = look;
    part.change.Begin(m_next.size);
    return part;
}

// The kind has to match as well, because a world leaves a trace and a list leaves records, and
// neither can be compared with the other.
const PictureChange::Part* PictureChange::Before(size_t part) const {
    const bool isKnown =
        m_isKnown && part < m_shown.count && m_shown.parts[part].isWorld == m_next.parts[part].isWorld;
    return isKnown ? &m_shown.parts[part] : nullptr;
}

bool PictureChange::HasStayed(size_t part) const {
    const Part* const before = Before(part);
    return before && before->look == m_next.parts[part].look;
}

void PictureChange::Add(const World& world, bool canRest) {
    // Taken before NextPart raises the count, so it is this part's index.
    const size_t place = m_next.count;
    Part& part = NextPart(true, world.Fingerprint());
    const PixelArea screen = PixelArea::Of(m_next.size);
    // Those that nobody draws into look different once their pixels change.
    uint64_t content = 0;
    // The order counts: contents 5 and 7 give 5 * 31 + 7 = 162, the other way round 222.
    for (const Decal& decal : world.decals) {
        if (decal.texture && decal.texture->IsTarget())
            content = content * 31 + GpuTextures::ContentOf(*decal.texture);
    }
    // Noted before the return below, since a target's pixels can change while the world's
    // fingerprint stays.
    m_next.windows.push_back({content, screen, place});
    if (HasStayed(place)) return;
    part.trace = world.Trace(m_next.size);
    // No square is added to it, so a world never hides what is below.
    part.opaque.Begin(m_next.size);
    const Part* const before = Before(place);
    // Only the lowest part is compared in detail, and only while its scenery can be used again;
    // otherwise the whole screen counts as changed.
    if (before && canRest && place == 0) {
        part.trace.AddChange(before->trace, part.change);
    } else {
        part.change.Add(screen);
    }
}

void PictureChange::Add(const UiDrawList& list) {
    const size_t place = m_next.count;
    Part& part = NextPart(false, list.Revision());
    const PixelArea screen = PixelArea::Of(m_next.size);
    // Runs on across the runs, whose ends count records from the start: ends of 3 and 5 mean
    // records 0 to 2 and 3 to 4.
    size_t from = 0;
    for (const UiDrawList::Run& run : list.Runs()) {
        for (; from < run.end; ++from) {
            // Shapes without a picture are in the same runs.
            if (run.texture && HasPicture(KindOf(list.Records()[from])))
                m_next.windows.push_back(
                    {GpuTextures::ContentOf(*run.texture), AreaOf(list.Records()[from], screen), place});
        }
    }
    if (HasStayed(place)) return;
    part.records = list.Records();
    part.opaque.Begin(m_next.size);
    for (const UiRecord& record : part.records)
        part.opaque.AddInside(OpaqueAreaOf(record, screen));
    if (const Part* const before = Before(place)) {
        AddChange(before->records, part.records, screen, part.change);
    } else {
        part.change.Add(screen);
    }
}

bool PictureChange::End() {
    if (!std::exchange(m_isComparing, false)) return false;
    m_next.atlas = CoverageAtlas::Get().Age();
    // Windows are matched by their index. One more in between shifts those after it, which may
    // then count as changed: too much is drawn, never too little.
    for (size_t i = 0; i < m_next.windows.size(); ++i) {
        const Window& window = m_next.windows[i];
        if (i < m_shown.windows.size() && m_shown.windows[i].content == window.content) continue;
        m_next.parts[window.part].change.Add(window.area);
    }
    m_change.Begin(m_next.size);
    // Parts that came or went have no partner to compare with, and moved letters make old records
    // point to other places of the atlas.
    if (m_isNew || m_next.count != m_shown.count || m_next.atlas != m_shown.atlas)
        m_change.Add(PixelArea::Of(m_next.size));
    // From the top down, so that the covers are known.
    PixelTiles covers;
    covers.Begin(m_next.size);
    // A change below an opaque square of a higher part cannot be seen and is dropped. A part's own
    // cover is added only after its change was counted. If it stayed, its cover is still in
    // m_shown.
    for (size_t i = m_next.count; i-- > 0;) {
        PixelTiles& change = m_next.parts[i].change;
        change.Remove(covers);
        m_change.Add(change);
        covers.Add((HasStayed(i) ? m_shown : m_next).parts[i].opaque);
    }
    const bool isSame = m_change.IsEmpty();
    // Nobody draws that one again; whoever draws does so for another reason, and perhaps another picture.
    m_isCompared = !isSame;
    return isSame;
}

const std::vector<PixelArea>& PictureChange::Take(Int2 size) {
    m_taken.assign(1, PixelArea::Of(size));
    m_takenParts.clear();
    // One comparison serves one Take, and only for the size it was made for.
    const bool isCompared = std::exchange(m_isCompared, false) && m_next.size == size;
    if (!isCompared) {
        m_isKnown = false;
        return m_taken;
    }
    // What has stayed the same was not noted again.
    for (size_t i = 0; i < m_next.count; ++i) {
        if (!HasStayed(i)) continue;
        // Add returned early for these parts, so their notes are still with the old picture and
        // have to move over before the swap.
        std::swap(m_next.parts[i].records, m_shown.parts[i].records);
        std::swap(m_next.parts[i].trace, m_shown.parts[i].trace);
        std::swap(m_next.parts[i].opaque, m_shown.parts[i].opaque);
    }
    m_isKnown = true;
    std::swap(m_shown, m_next);
    m_taken = m_change.Areas();
    m_takenParts.resize(m_shown.count);
    // From the top down again: a part gets its areas before its own opaque squares are taken out,
    // so it still draws them, while those below leave them out.
    for (size_t i = m_shown.count; i-- > 0;) {
        m_takenParts[i] = m_change.Areas();
        m_change.Remove(m_shown.parts[i].opaque);
    }
    return m_taken;
}

const std::vector<PixelArea>& PictureChange::AreasOf(size_t part) const {
    // After a Take without a comparison there are no lists for parts, and each gets the whole
    // picture.
    return part < m_takenParts.size() ? m_takenParts[part] : m_taken;
}

}  // namespace platform
