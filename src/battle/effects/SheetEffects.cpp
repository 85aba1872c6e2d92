/*
 * Plays pictures from sheets and lets textures flow by changing the part of the texture that a
 * RawImage shows. Both kinds work alike: Begin finds the image and sets up the state, Move takes
 * the time on, and End disables, tells the listeners and may destroy the object. NcMeshUvAnimation
 * turns time into a growing sequence number, FrameOf makes a frame of it, PartOf a rectangle, and
 * Draw gives that to the image. SheetSprite carries such an image into the world, painted into a
 * texture of its own whenever its look has changed.
 */
#include "battle/effects/SheetEffects.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "framework/RegisterFramework.h"
#include "platform/app/Random.h"
#include "platform/graphics/Material.h"
#include "platform/graphics/Texture.h"
#include "platform/render/Renderer.h"
#include "platform/render/UiDrawList.h"
#include "platform/render/UiPainter.h"

namespace VelmorGames {

// --- In the world

void SheetSprite::Describe(Description& d) {
    SpriteRenderer::Describe(d);
    d.Link("image", m_image);
}
// How far the next picture has come through, in steps that are hard to tell apart.
static int Blended(const platform::RawImage& image) {
    constexpr float STEPS = 4;
    // Four steps, so that a blend costs at most four paintings for each frame: a weight of 0.6
    // gives 2.
    return image.GetMaterial() ? static_cast<int>(image.GetMaterial()->Float("_TweensWeight") * STEPS) : 0;
}
void SheetSprite::OnLateUpdate() {
    const bool isShown = m_image && m_image->IsActiveAndEnabled() && m_image->GetTexture();
    const Look look =
        isShown ? Look{m_image->GetTexture()->Look(), m_image->Uv(), m_image->GetColour(), Blended(*m_image)}
                : Look{};
    if (look == m_look) return;
    m_look = look;
    m_isPainted = false;
    // Another one each time: whoever compares pictures sees the change.
    const auto side = [](int length, float part) {
        // The texture gets as many pixels as the part has in the sheet: a quarter of 512 is 128.
        // Tiling beyond 1 doesn't make it larger, and a tiny part still gets one pixel.
        return std::max(1, static_cast<int>(static_cast<float>(length) * std::min(part, 1.0f)));
    };
    SetTexture(isShown ? platform::Texture::Target(side(m_image->GetTexture()->Width(), look.part.width),
                                                   side(m_image->GetTexture()->Height(), look.part.height),
                                                   "sheet")
                       : nullptr);
}
void SheetSprite::AddTo(platform::World& world) const {
    const auto& picture = GetTexture();
    // Painted when it is first added after a change; the flag is set in the same step, so further
    // calls reuse the texture.
    if (picture && m_image && !std::exchange(m_isPainted, true)) {
        platform::UiDrawList list;
        platform::UiPainter paint(list);
        m_image->Paint(paint,
                       {0, 0, static_cast<float>(picture->Width()), static_cast<float>(picture->Height())});
        platform::Renderer::PaintInto(*picture, list, true);
    }
    SpriteRenderer::AddTo(world);
}

// --- What both have

void TextureEffect::OnEnabled() {
    MovingComponent::OnEnabled();
    if (!m_Renderer) Begin();
}
void TextureEffect::ResetAnimation() {
    SetEnabled(true);
    Begin();
}
// Disables first, so that a listener that starts it again in Ended isn't undone. A listener may
// also destroy it, hence the Ref that is checked before m_bAutoDestruct is read.
void TextureEffect::End() {
    SetEnabled(false);
    m_hasEnded = true;
    const Ref<TextureEffect> self(this);
    Ended.Raise();
    if (self && m_bAutoDestruct) Object()->Destroy();
}

// --- Sheets

void NcSpriteFactory::Sequence::Describe(Description& d) {
    d.Field("frames", frames).Field("fps", fps).Field("loops", loops);
    d.Field("loopStart", loopStart).Field("loopLength", loopLength).Field("loopCount", loopCount);
}

std::span<const EnumName<NcMeshUvAnimation::TEXTURE_TYPE>> EnumNames(NcMeshUvAnimation::TEXTURE_TYPE) {
    using enum NcMeshUvAnimation::TEXTURE_TYPE;
    static constexpr EnumName<NcMeshUvAnimation::TEXTURE_TYPE> NAMES[] = {
        {TileTexture, "TileTexture"}, {TrimTexture, "TrimTexture"}, {SpriteFactory, "SpriteFactory"}};
    return NAMES;
}
std::span<const EnumName<NcMeshUvAnimation::PLAYMODE>> EnumNames(NcMeshUvAnimation::PLAYMODE) {
    using enum NcMeshUvAnimation::PLAYMODE;
    static constexpr EnumName<NcMeshUvAnimation::PLAYMODE> NAMES[] = {{DEFAULT, "DEFAULT"},
                                                                      {INVERSE, "INVERSE"},
                                                                      {PINGPONG, "PINGPONG"},
                                                                      {RANDOM, "RANDOM"},
                                                                      {SELECT, "SELECT"}};
    return NAMES;
}

void NcMeshUvAnimation::Describe(Description& d) {
    d.Field("m_TextureType", m_TextureType)
        .Field("m_PlayMode", m_PlayMode)
        .Field("m_fDelayTime", m_fDelayTime);
    d.Field("m_nStartFrame", m_nStartFrame)
        .Field("m_nFrameCount", m_nFrameCount)
        .Field("m_nSelectFrame", m_nSelectFrame);
    d.Field("m_bLoop", m_bLoop)
        .Field("m_nLoopStartFrame", m_nLoopStartFrame)
        .Field("m_nLoopFrameCount", m_nLoopFrameCount);
    d.Field("m_nLoopingCount", m_nLoopingCount)
        .Field("m_bAutoDestruct", m_bAutoDestruct)
        .Field("m_fFps", m_fFps);
    d.Field("m_nTilingX", m_nTilingX).Field("m_nTilingY", m_nTilingY).Field("m_bUseTweens", m_bUseTweens);
    d.Link("m_NcSpriteFactoryPrefab", m_NcSpriteFactoryPrefab, platform::Optional);
    d.Field("m_NcSpriteFrameInfos", m_NcSpriteFrameInfos)
        .Field("m_nSpriteFactoryIndex", m_nSpriteFactoryIndex);
}

void NcMeshUvAnimation::Begin() {
    m_Renderer = Object()->Get<platform::RawImage>();
    if (!m_Renderer) return SetEnabled(false);
    // The image's uv before any frame was drawn. Taken again later, it would already be cut to a
    // frame, and each restart would shrink the picture.
    if (!m_whole) m_whole = m_Renderer->Uv();
    if (m_TextureType == TEXTURE_TYPE::SpriteFactory && m_NcSpriteFrameInfos.empty()) TakeSequence();
    if (m_bUseTweens && !m_blending) {
        const auto& material = m_Renderer->GetMaterial();
        m_blending = material ? material->Copy() : std::make_shared<platform::Material>(nullptr, "sheet");
        m_Renderer->SetMaterial(m_blending);
    }
    ResetLocal();

    if (m_PlayMode == PLAYMODE::SELECT) return ShowFrame(m_nSelectFrame);
    if (m_fDelayTime > 0) return m_Renderer->SetEnabled(false);
    ShowFrame(m_PlayMode == PLAYMODE::RANDOM ? platform::Random::Range(0, m_nFrameCount - 1) : 0);
}
void NcMeshUvAnimation::ResetLocal() {
    StartTime();
    m_time = {};
    m_hasEnded = m_bInPartLoop = m_bBreakLoop = false;
    if (m_nFrameCount < 1) m_nFrameCount = GetMaxFrameCount();
    m_nLastIndex = NO_FRAME;
    m_nLastSeqIndex = -1;
}

void NcMeshUvAnimation::Move(TimeSpan delta) {
    if (!m_Renderer) return;
    m_time += delta;
    if (m_PlayMode != PLAYMODE::SELECT && m_fDelayTime > 0) {
        if (m_time.Seconds() < m_fDelayTime) return;
        // The delay is used up and takes no time from the frames; a later ResetAnimation starts
        // without it.
        m_time = {};
        m_fDelayTime = 0;
        m_Renderer->SetEnabled(true);
    }
    if (m_PlayMode == PLAYMODE::SELECT || m_PlayMode == PLAYMODE::RANDOM) {
        // Its texture may have come only now.
        if (m_nLastIndex == NO_FRAME && m_nLastSeqIndex >= 0) ShowFrame(m_nLastSeqIndex);
        return;
    }
    // At 10 frames a second, 0.37 seconds give 3.7: sequence 3, with the next picture 0.7 through.
    // The sequence grows without wrapping; FrameOf does that.
    const float frames = m_time.Seconds() * m_fFps;
    const int sequence = static_cast<int>(frames);
    if (m_blending) {
        m_blending->SetFloat("_TweensWeight", frames - std::trunc(frames));
        m_Renderer->MarkChanged();
    }
    if (m_nFrameCount < 1 || sequence >= SequenceLength()) {
        const Ref<NcMeshUvAnimation> self(this);
        // The factory's callback may start something else or destroy this; either way nothing more
        // is done here.
        const bool isTakenOver = HasAnotherTakenOver(sequence);
        if (!self || isTakenOver || m_nFrameCount < 1) return;
        if (!m_bLoop) return End();
    }
    ShowFrame(sequence);
}
// Asks the factory's LastFrame, with 0 for a sheet without frames, 1 for the end of one that
// doesn't loop and the number of rounds for one that does. True keeps Move from ending or drawing.
// No member is used after the callback, which may have destroyed this.
bool NcMeshUvAnimation::HasAnotherTakenOver(int sequence) const {
    const NcSpriteFactory* const factory = Factory();
    if (!factory || !factory->LastFrame) return false;
    if (m_nFrameCount < 1) return factory->LastFrame(0);
    if (!m_bLoop) return factory->LastFrame(1);
    const bool isPingPong = m_PlayMode == PLAYMODE::PINGPONG && m_nFrameCount > 1;
    const bool isLast = isPingPong ? sequence % (2 * m_nFrameCount - 2) == 1 : sequence % m_nFrameCount == 0;
    return isLast && factory->LastFrame(sequence / SequenceLength());
}

// Maps the sequence to a frame around the looped part. With a start of 2, a length of 3 and 2
// loops, sequences 0 to 9 give 0 1 2 3 4 2 3 4 5 6: sequence 7 is in loop (7 - 2) / 3 = 1 and
// gives 2 + 5 % 3 = 4, while 8 has done both loops and gives 8 - 3 * 1 = 5.
int NcMeshUvAnimation::GetPartLoopFrameIndex(int sequence) const {
    if (sequence < 0) return -1;
    const int length = PartLength(), loops = GetPartLoopCount(sequence);
    if (length < 1) return 0;
    if (loops < 0) return sequence;
    if (m_nLoopingCount != 0 && loops >= m_nLoopingCount) return sequence - length * (m_nLoopingCount - 1);
    return m_nLoopStartFrame + (sequence - m_nLoopStartFrame) % length;
}
// How many loops are complete; -1 before the looped part or without one. With m_nLoopingCount 0 it
// keeps growing, otherwise it stops at that count.
int NcMeshUvAnimation::GetPartLoopCount(int sequence) const {
    if (sequence < 0 || sequence < m_nLoopStartFrame || PartLength() < 1) return -1;
    const int loops = (sequence - m_nLoopStartFrame) / PartLength();
    return m_nLoopingCount != 0 ? std::min(loops, m_nLoopingCount) : loops;
}

int NcMeshUvAnimation::FrameOf(int sequence) const {
    const int count = m_nFrameCount;
    switch (m_PlayMode) {
        case PLAYMODE::DEFAULT:
            return (m_bLoop ? GetPartLoopFrameIndex(sequence) : sequence) % count;
        case PLAYMODE::SELECT:
            return sequence % count;
        case PLAYMODE::INVERSE:
            return count - 1 - sequence % count;
        case PLAYMODE::PINGPONG: {
            if (count == 1) return 0;
            // Four frames make a cycle of 6, 0 1 2 3 2 1, so that the ends aren't shown twice:
            // step 4 gives 8 - 2 - 4 = 2. A single frame would make the cycle 0 long, hence the
            // line above.
            const int step = sequence % (2 * count - 2);
            return step < count ? step : 2 * count - 2 - step;
        }
        case PLAYMODE::RANDOM:
            break;
    }
    return sequence;
}

void NcMeshUvAnimation::ShowFrame(int sequence) {
    if (!m_Renderer || m_nFrameCount < 1 || sequence < 0) return;
    // Kept even if Draw finds no texture yet, so that Move can try the same one again.
    m_nLastSeqIndex = sequence;
    int frame = FrameOf(sequence), loopsDone = 0;
    bool isOver = false;
    if (m_PlayMode == PLAYMODE::DEFAULT && m_bLoop && PartLength() > 0) {
        const int loops = GetPartLoopCount(sequence);
        if (std::exchange(m_bBreakLoop, false)) {
            frame = (m_nLoopStartFrame + PartLength()) % m_nFrameCount;
            isOver = true;
        } else if (m_nLoopingCount > 0 && loops >= m_nLoopingCount) {
            m_bInPartLoop = false;
            loopsDone = loops;
            // With 8 frames in the example of GetPartLoopFrameIndex, sequence 11 gives 8, which is
            // past the end; FrameOf has wrapped that to 0, so the last frame is set instead.
            isOver = GetPartLoopFrameIndex(sequence) >= m_nFrameCount;
            if (isOver) frame = m_nFrameCount - 1;
        } else if (loops >= 0) {
            m_bInPartLoop = true;
        }
    }
    // Draw raises FrameChanged and the parent gets a call; either may destroy this, so self is
    // checked before each further step.
    const Ref<NcMeshUvAnimation> self(this);
    if (frame != m_nLastIndex) Draw(frame, sequence);
    if (self && loopsDone > 0 && Object()->Parent())
        Object()->Parent()->Call("OnSpriteAnimationLoopEnd", loopsDone);
    if (self && isOver) End();
}

// Nothing for a place outside the frame table or a grid without columns or rows. In a grid of 4 by
// 4, place 5 is column 1 of the second row from above: x = 1 / 4 and y = (4 - 1 - 1) / 4 = 0.5.
std::optional<Rect> NcMeshUvAnimation::PartOf(int frame) const {
    const int place = frame + m_nStartFrame;
    if (m_TextureType != TEXTURE_TYPE::TileTexture) {
        if (place < 0 || std::cmp_greater_equal(place, m_NcSpriteFrameInfos.size())) return std::nullopt;
        return m_NcSpriteFrameInfos[static_cast<size_t>(place)].part;
    }
    if (m_nTilingX < 1 || m_nTilingY < 1) return std::nullopt;
    const auto columns = static_cast<float>(m_nTilingX), rows = static_cast<float>(m_nTilingY);
    // The first row is the upper one.
    return Rect{static_cast<float>(place % m_nTilingX) / columns,
                static_cast<float>(m_nTilingY - 1 - place / m_nTilingX) / rows, 1 / columns, 1 / rows};
}
void NcMeshUvAnimation::Draw(int frame, int sequence) {
    const std::optional<Rect> part = PartOf(frame);
    if (!part) return;
    NcSpriteFactory* const factory = Factory();
    if (m_TextureType == TEXTURE_TYPE::SpriteFactory) {
        const auto* const sheet = factory ? factory->Object()->Get<platform::RawImage>() : nullptr;
        if (!sheet || !sheet->GetTexture()) return;
        m_Renderer->SetTexture(sheet->GetTexture());
    }
    const Rect& whole = *m_whole;
    // Puts the image's first uv inside the frame: if it showed the right half, x 0.5 and width
    // 0.5, a frame at 0.5 with width 0.25 gives x 0.625 and width 0.125.
    m_Renderer->SetUv({part->x + whole.x * part->width, part->y + whole.y * part->height,
                       whole.width * part->width, whole.height * part->height});
    if (m_blending) {
        const Rect next = PartOf(FrameOf(sequence + 1)).value_or(*part);
        m_blending->SetVector("_TweensOffset", {1, 1, next.x - part->x, next.y - part->y});
    }
    // Set before the signal, so that a listener that shows a frame itself compares with this one.
    const int before = std::exchange(m_nLastIndex, frame);
    if (factory) factory->FrameChanged.Raise(before, frame, sequence / m_nFrameCount);
}

NcSpriteFactory* NcMeshUvAnimation::Factory() const {
    return (m_NcSpriteFactoryPrefab ? m_NcSpriteFactoryPrefab.Get() : Object())->Get<NcSpriteFactory>();
}
// Copies the chosen sequence over the component's own values, the speed included; an index out of
// range leaves them as they are.
void NcMeshUvAnimation::TakeSequence() {
    const NcSpriteFactory* const factory = Factory();
    if (!factory || m_nSpriteFactoryIndex < 0 ||
        std::cmp_greater_equal(m_nSpriteFactoryIndex, factory->Sequences().size())) {
        return;
    }
    const NcSpriteFactory::Sequence& sequence =
        factory->Sequences()[static_cast<size_t>(m_nSpriteFactoryIndex)];
    m_NcSpriteFrameInfos = sequence.frames;
    m_nStartFrame = 0;
    m_nFrameCount = static_cast<int>(sequence.frames.size());
    m_fFps = sequence.fps;
    m_bLoop = sequence.loops;
    m_nLoopStartFrame = sequence.loopStart;
    m_nLoopFrameCount = sequence.loopLength;
    m_nLoopingCount = sequence.loopCount;
}
// Draws nothing itself: the next Move does, but in the SELECT mode only after SetSelectFrame,
// since ResetLocal has forgotten the last sequence.
void NcMeshUvAnimation::SetSpriteFactoryIndex(int index) {
    if (!Factory()) return;
    m_nSpriteFactoryIndex = index;
    m_bAutoDestruct = false;
    TakeSequence();
    ResetLocal();
}
void NcMeshUvAnimation::SetSelectFrame(int frame) {
    m_nSelectFrame = frame;
    ShowFrame(frame);
}

bool NcMeshUvAnimation::IsEmptyFrame() const {
    return m_nSelectFrame >= 0 && std::cmp_less(m_nSelectFrame, m_NcSpriteFrameInfos.size()) &&
           m_NcSpriteFrameInfos[static_cast<size_t>(m_nSelectFrame)].isEmpty;
}
int NcMeshUvAnimation::GetMaxFrameCount() const {
    return m_TextureType == TEXTURE_TYPE::TileTexture ? m_nTilingX * m_nTilingY
                                                      : static_cast<int>(m_NcSpriteFrameInfos.size());
}
void NcMeshUvAnimation::SetEffectSpeed(float rate) {
    m_fDelayTime *= rate;
    m_fFps *= rate;
}
int NcMeshUvAnimation::GetAnimationState() const {
    if (!IsActiveAndEnabled()) return -1;
    return m_hasEnded ? 0 : 1;
}

// --- Flowing textures

namespace {
// Floor keeps negative values in range too: -0.25 gives 0.75.
float PartOfOne(float value) {
    return value - std::floor(value);
}
}  // namespace

void NcUv2Animation::Describe(Description& d) {
    d.Field("m_fScrollSpeedX", m_fScrollSpeedX).Field("m_fScrollSpeedY", m_fScrollSpeedY);
    d.Field("m_fTilingX", m_fTilingX).Field("m_fTilingY", m_fTilingY);
    d.Field("m_fOffsetX", m_fOffsetX).Field("m_fOffsetY", m_fOffsetY);
    d.Field("m_bUseSmoothDeltaTime", m_bUseSmoothDeltaTime).Field("m_bFixedTileSize", m_bFixedTileSize);
    d.Field("m_bRepeat", m_bRepeat).Field("m_bAutoDestruct", m_bAutoDestruct);
    d.Field("m_TexturepropertyName", m_TexturepropertyName);
    d.Field("m_OriginalScale", m_OriginalScale).Field("m_OriginalTiling", m_OriginalTiling);
}
void NcUv2Animation::Begin() {
    // An image has no other texture to move.
    if (m_TexturepropertyName == "_MainTex") m_Renderer = Object()->Get<platform::RawImage>();
    if (!m_Renderer) return SetEnabled(false);
    StartTime();
    m_hasEnded = false;
    m_smoothDelta = 0;
    // The way already gone, and below it where the offset stops. With an offset of 0 and a tiling
    // of 0.25 the way starts at 0.25 and reaches 1 after another 0.75; the offset then becomes 1 -
    // 0.25 = 0.75, where the visible part ends at the texture's edge.
    m_RepeatOffset = {PartOfOne(m_fOffsetX + m_fTilingX), PartOfOne(m_fOffsetY + m_fTilingY)};
    m_EndOffset = {1 - PartOfOne(m_fTilingX), 1 - PartOfOne(m_fTilingY)};
    m_Renderer->SetUv({m_fOffsetX, m_fOffsetY, m_fTilingX, m_fTilingY});
}
void NcUv2Animation::SetFixedTileSize(bool isFixed) {
    m_bFixedTileSize = isFixed;
    if (isFixed && m_OriginalScale == Vec3{}) RecordTileSize();
}
void NcUv2Animation::RecordTileSize() {
    const platform::Affine& world = Object()->World();
    m_OriginalScale = {world.m_x.Length(), world.m_y.Length(), world.m_z.Length()};
    m_OriginalTiling = {m_fTilingX, m_fTilingY};
}

void NcUv2Animation::Move(TimeSpan delta) {
    if (!m_Renderer) return;
    // Keeps the tiles as large as they were recorded while the object grows: a tiling of 2 at a
    // scale of 1 becomes 6 at 3. An axis that doesn't scroll keeps its tiling, and a recorded
    // scale of 0 is left out, since it is divided by.
    if (m_bFixedTileSize) {
        const platform::Affine& world = Object()->World();
        if (m_fScrollSpeedX != 0 && m_OriginalScale.x != 0) {
            m_fTilingX = m_OriginalTiling.x * world.m_x.Length() / m_OriginalScale.x;
        }
        if (m_fScrollSpeedY != 0 && m_OriginalScale.y != 0) {
            m_fTilingY = m_OriginalTiling.y * world.m_y.Length() / m_OriginalScale.y;
        }
    }
    const float seconds = delta.Seconds();
    constexpr float SMOOTHING = 0.2f;
    // 0 stands for no delta yet, so the first is taken whole. After that a fifth of the difference
    // goes in: 0.02 followed by 0.03 gives 0.022.
    m_smoothDelta = m_smoothDelta == 0 ? seconds : m_smoothDelta + (seconds - m_smoothDelta) * SMOOTHING;
    const float step = m_bUseSmoothDeltaTime ? m_smoothDelta : seconds;
    m_fOffsetX += step * m_fScrollSpeedX;
    m_fOffsetY += step * m_fScrollSpeedY;
    bool isAcross = false;
    if (m_bRepeat) {
        // It looks the same, and stays exact however long it flows.
        m_fOffsetX = PartOfOne(m_fOffsetX);
        m_fOffsetY = PartOfOne(m_fOffsetY);
    } else {
        m_RepeatOffset += Vec2{m_fScrollSpeedX, m_fScrollSpeedY} * seconds;
        // An axis whose way has left 0 to 1 is put on its end, and one of them is enough to end
        // the effect. An axis without speed stays within and doesn't stop it.
        const auto stop = [&](float way, float end, float& offset) {
            if (way >= 0 && way <= 1) return;
            offset = end;
            isAcross = true;
        };
        stop(m_RepeatOffset.x, m_EndOffset.x, m_fOffsetX);
        stop(m_RepeatOffset.y, m_EndOffset.y, m_fOffsetY);
    }
    m_Renderer->SetUv({m_fOffsetX, m_fOffsetY, m_fTilingX, m_fTilingY});
    // After SetUv, since End may destroy the object.
    if (isAcross) End();
}

void NcUv2Animation::SetEffectSpeed(float rate) {
    m_fScrollSpeedX *= rate;
    m_fScrollSpeedY *= rate;
}
// -1 for one that repeats and so doesn't end by itself, 1 while it runs, 0 once End has disabled
// it.
int NcUv2Animation::GetAnimationState() const {
    if (m_bRepeat) return -1;
    return IsActiveAndEnabled() ? 1 : 0;
}

void RegisterSheetEffects() {
    RegisterComponent<SheetSprite>();
    RegisterComponent<NcSpriteFactory>();
    RegisterComponent<NcMeshUvAnimation>();
    RegisterComponent<NcUv2Animation>();
}

}  // namespace VelmorGames
