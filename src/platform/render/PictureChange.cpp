#include "platform/render/PictureChange.h"

#include <utility>

#include "platform/render/CoverageAtlas.h"
#include "platform/render/GpuTextures.h"
#include "platform/render/UiBatches.h"
#include "platform/render/UiDrawList.h"

namespace platform {

void PictureChange::Begin(Int2 size, Colour background, bool isNew) {
    m_next.size = size;
    m_next.background = background;
    m_next.count = 0;
    m_change.Begin(size);
    m_next.windows.clear();
    m_isComparing = true;
    m_isCompared = false;
    if (isNew) m_isKnown = false;
    if (!m_isKnown || size != m_shown.size || !(background == m_shown.background)) ChangeAll();
}

PictureChange::Part& PictureChange::NextPart(bool isWorld, uint64_t look) {
    if (m_next.parts.size() == m_next.count) m_next.parts.emplace_back();
    Part& part = m_next.parts[m_next.count++];
    part.isWorld = isWorld;
    part.look = look;
    return part;
}

const PictureChange::Part* PictureChange::Before(const Part& part) const {
    const auto place = static_cast<size_t>(&part - m_next.parts.data());
    if (!m_isKnown || place >= m_shown.count || m_shown.parts[place].isWorld != part.isWorld) return nullptr;
    return &m_shown.parts[place];
}

void PictureChange::Add(const World& world, bool canRest) {
    Part& part = NextPart(true, world.Fingerprint());
    if (!world.decals.empty())
        m_next.windows.push_back({GpuTextures::ChangeCount(), PixelArea::Of(m_next.size)});
    const Part* const before = Before(part);
    if (before && before->look == part.look) return;
    part.trace = world.Trace(m_next.size);
    if (before && canRest && m_next.count == 1) {
        part.trace.AddChange(before->trace, m_change);
    } else {
        ChangeAll();
    }
}

void PictureChange::Add(const UiDrawList& list) {
    Part& part = NextPart(false, list.Revision());
    const PixelArea screen = PixelArea::Of(m_next.size);
    size_t from = 0;
    for (const UiDrawList::Run& run : list.Runs()) {
        for (; from < run.end; ++from) {
            if (run.texture)
                m_next.windows.push_back(
                    {GpuTextures::ContentOf(*run.texture), AreaOf(list.Records()[from], screen)});
        }
    }
    const Part* const before = Before(part);
    if (before && before->look == part.look) return;
    part.records = list.Records();
    if (before) {
        AddChange(before->records, part.records, screen, m_change);
    } else {
        ChangeAll();
    }
}

bool PictureChange::End() {
    if (!std::exchange(m_isComparing, false)) return false;
    m_next.textures = GpuTextures::ChangeCount();
    m_next.atlas = CoverageAtlas::Get().Age();
    bool isSame = m_isKnown && m_next.count == m_shown.count && m_next.size == m_shown.size &&
                  m_next.background == m_shown.background && m_next.atlas == m_shown.atlas;
    if (!isSame) ChangeAll();
    if (m_next.textures != m_shown.textures) {
        const std::vector<Window>& before = m_shown.windows;
        for (size_t i = 0; i < m_next.windows.size(); ++i) {
            if (i < before.size() && before[i].content == m_next.windows[i].content) continue;
            m_change.Add(m_next.windows[i].area);
            isSame = false;
        }
    }
    for (size_t i = 0; isSame && i < m_next.count; ++i) {
        isSame = m_next.parts[i].look == m_shown.parts[i].look &&
                 m_next.parts[i].isWorld == m_shown.parts[i].isWorld;
    }
    // What was recorded anew may look as it did.
    isSame = isSame || (m_isKnown && m_change.IsEmpty());
    // Nobody draws that one again; whoever draws does so for another reason, and perhaps another picture.
    m_isCompared = !isSame;
    return isSame;
}

const std::vector<PixelArea>& PictureChange::Take(Int2 size) {
    m_isKnown = std::exchange(m_isCompared, false) && m_next.size == size;
    m_taken.assign(1, PixelArea::Of(size));
    if (!m_isKnown) return m_taken;
    // What has stayed the same was not noted again.
    for (size_t i = 0; i < std::min(m_next.count, m_shown.count); ++i) {
        Part &now = m_next.parts[i], &before = m_shown.parts[i];
        if (now.look != before.look || now.isWorld != before.isWorld) continue;
        std::swap(now.records, before.records);
        std::swap(now.trace, before.trace);
    }
    std::swap(m_shown, m_next);
    return m_taken = m_change.Areas();
}

}  // namespace platform
