#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/graphics/Drawable.h"
#include "platform/motion/MovingComponent.h"
#include "platform/template/Description.h"
#include "platform/ui/Image.h"

// Effects that move the texture of their object's RawImage. docs/battle.md shows one in the world.
namespace VelmorGames {

// A picture in the world of what an image below it shows. The image has an object of its own, since cameras
// leave out what belongs to the UI.
class SheetSprite : public platform::SpriteRenderer {
    VELMOR_CLASS(SheetSprite);
    void Describe(Description& d) override;
    void OnLateUpdate() override;
    void AddTo(platform::World& world) const override;

private:
    struct Look {
        uint64_t texture = 0;
        Rect part;
        Colour colour;
        int blended = 0;
        bool operator==(const Look&) const = default;
    };

    Link<platform::RawImage> m_image;
    Look m_look;
    mutable bool m_isPainted = true;
};

// Begins with its first activation, before anybody sees the whole texture.
class TextureEffect : public platform::MovingComponent {
public:
    Signal<> Ended;
    void ResetAnimation();
    void OnEnabled() override;

protected:
    virtual void Begin() = 0;
    void End();

    Ref<platform::RawImage> m_Renderer;  // null until it begins
    bool m_bAutoDestruct = false, m_hasEnded = false;
};

// Sequences of pictures on one texture, that of the RawImage beside it. Many effects may show them.
class NcSpriteFactory : public Component {
    VELMOR_CLASS(NcSpriteFactory);

    struct Frame {
        bool isEmpty = false;
        Rect part{0, 0, 1, 1};
        void Describe(Description& d) { d.Field("empty", isEmpty).Field("part", part); }
    };
    struct Sequence {
        std::vector<Frame> frames;
        float fps = 10;
        bool loops = true;
        int loopStart = 0, loopLength = 0, loopCount = 0;
        void Describe(Description& d);
    };

    // An effect shows another frame: the one before, the new one, and how often it has been through.
    Signal<int, int, int> FrameChanged;
    // An effect has been through so many times. True when somebody else goes on with it.
    std::function<bool(int)> LastFrame;

    const std::vector<Sequence>& Sequences() const { return m_sequences; }
    void Describe(Description& d) override { d.Field("sequences", m_sequences); }

private:
    std::vector<Sequence> m_sequences;
};

// Plays the pictures of a sheet, one after another.
class NcMeshUvAnimation : public TextureEffect {
    VELMOR_CLASS(NcMeshUvAnimation);

    enum class TEXTURE_TYPE { TileTexture, TrimTexture, SpriteFactory };
    enum class PLAYMODE { DEFAULT, INVERSE, PINGPONG, RANDOM, SELECT };
    friend std::span<const EnumName<TEXTURE_TYPE>> EnumNames(TEXTURE_TYPE);
    friend std::span<const EnumName<PLAYMODE>> EnumNames(PLAYMODE);

    void SetSelectFrame(int frame);
    void SetSpriteFactoryIndex(int index);
    // Leaves the part that loops with the next frame, and ends.
    void SetBreakLoop() { m_bBreakLoop = true; }
    bool IsInPartLoop() const { return m_bInPartLoop; }

    int GetShowIndex() const { return m_nLastIndex + m_nStartFrame; }
    float GetDurationTime() const { return static_cast<float>(SequenceLength()) / m_fFps; }
    bool IsEmptyFrame() const;
    int GetMaxFrameCount() const;
    int GetValidFrameCount() const { return GetMaxFrameCount() - m_nStartFrame; }
    // Where the looping part leads, and how often it has been through by then; -1 before it.
    int GetPartLoopFrameIndex(int sequence) const;
    int GetPartLoopCount(int sequence) const;

    void SetEffectSpeed(float rate);
    int GetAnimationState() const;  // 1 running, 0 ended, -1 neither

    void Describe(Description& d) override;

private:
    static constexpr int NO_FRAME = -999;

    void Begin() override;
    void Move(TimeSpan delta) override;
    void ResetLocal();
    void TakeSequence();
    NcSpriteFactory* Factory() const;
    int SequenceLength() const {
        return m_PlayMode == PLAYMODE::PINGPONG ? 2 * m_nFrameCount - 1 : m_nFrameCount;
    }
    int PartLength() const {
        return m_nLoopFrameCount == 0 ? m_nFrameCount - m_nLoopStartFrame : m_nLoopFrameCount;
    }
    int FrameOf(int sequence) const;
    std::optional<Rect> PartOf(int frame) const;
    void ShowFrame(int sequence);
    void Draw(int frame, int sequence);
    bool HasAnotherTakenOver(int sequence) const;

    TEXTURE_TYPE m_TextureType = TEXTURE_TYPE::TileTexture;
    PLAYMODE m_PlayMode = PLAYMODE::DEFAULT;
    float m_fDelayTime = 0, m_fFps = 10;
    int m_nStartFrame = 0, m_nFrameCount = 0, m_nSelectFrame = 0;
    bool m_bLoop = true;
    int m_nLoopStartFrame = 0, m_nLoopFrameCount = 0, m_nLoopingCount = 0;
    int m_nTilingX = 2, m_nTilingY = 2;
    Link<SceneObject> m_NcSpriteFactoryPrefab;  // its own object when empty
    std::vector<NcSpriteFactory::Frame> m_NcSpriteFrameInfos;
    int m_nSpriteFactoryIndex = 0;
    bool m_bUseTweens = false;

    TimeSpan m_time;
    std::shared_ptr<platform::Material> m_blending;  // the image's own, to mix two pictures
    std::optional<Rect> m_whole;                     // what the image showed of its texture at first
    int m_nLastIndex = NO_FRAME, m_nLastSeqIndex = -1;
    bool m_bInPartLoop = false, m_bBreakLoop = false;
};

// Lets a texture flow over its image, without end or once across.
class NcUv2Animation : public TextureEffect {
    VELMOR_CLASS(NcUv2Animation);

    // Tiles keep their size when the object is scaled: that of now, unless the template says another.
    void SetFixedTileSize(bool isFixed);
    void RecordTileSize();

    void SetEffectSpeed(float rate);
    int GetAnimationState() const;  // 1 running, 0 ended, -1 endless

    void Describe(Description& d) override;

private:
    void Begin() override;
    void Move(TimeSpan delta) override;

    float m_fScrollSpeedX = 1, m_fScrollSpeedY = 0;
    float m_fTilingX = 1, m_fTilingY = 1, m_fOffsetX = 0, m_fOffsetY = 0;
    bool m_bUseSmoothDeltaTime = false, m_bFixedTileSize = false, m_bRepeat = true;
    std::string m_TexturepropertyName = "_MainTex";
    Vec3 m_OriginalScale;
    Vec2 m_OriginalTiling, m_EndOffset, m_RepeatOffset;
    float m_smoothDelta = 0;
};

void RegisterSheetEffects();

}  // namespace VelmorGames
