#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"

// Numbers made of pictures, for texts that change often and are gone soon.
namespace VelmorGames {

// Where each character lies in a picture. Without a table of its own it has the game's digits, minus and plus.
class NcNumberFont : public Component {
    VELMOR_CLASS(NcNumberFont);

    struct XNumberGlyph {
        std::string m_Char;
        int m_OffsetX = 0, m_OffsetY = 0;  // pixels from the upper left
        int m_Width = 0, m_Height = 0;
        void Describe(Description& d);
    };

    // Its part of the texture, 0..1 from the lower left; none for a character that it lacks.
    std::optional<Rect> GetNumberGlyph(char character) const;
    Vec2 GetTextureSize() const { return {static_cast<float>(m_TexWidth), static_cast<float>(m_TexHeight)}; }
    // Null for a table of its own: then the prompt's image says which.
    const std::shared_ptr<platform::Texture>& Picture() const { return m_picture; }

    void Describe(Description& d) override;
    void OnCreated() override;

private:
    void TakeOwnDigits();

    int m_TexWidth = 0, m_TexHeight = 0;
    std::vector<XNumberGlyph> m_NumberFont;
    std::unordered_map<char, Rect> m_GlyphDict;
    std::shared_ptr<platform::Texture> m_picture;
};

// Shows a text in such a font, as the mesh of the RawImage beside it.
class NcNumberPrompt : public Component {
    VELMOR_CLASS(NcNumberPrompt);

    // Where its object's origin lies on the text.
    enum class Pivot { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };
    friend std::span<const EnumName<Pivot>> EnumNames(Pivot);

    const std::string& ShowPrompt() const { return m_ShowPrompt; }
    void SetShowPrompt(std::string text);
    void SetFontColor(const Colour& colour);
    // Draws it anew.
    void UpdatePromptStr(std::string_view text);
    Vec2 Size() const { return m_Size; }  // of the last text that wasn't empty

    void Describe(Description& d) override;
    void OnCreated() override;

private:
    std::string m_ShowPrompt;
    Link<SceneObject> m_FontTemplete;
    Ref<NcNumberFont> m_Font;
    Ref<platform::RawImage> m_image;
    Colour m_FontColor;
    Pivot m_Pivot = Pivot::Center;
    float m_FontSizeScale = 1;  // a hundredth of a unit for each pixel
    Vec2 m_Size;
};

// The label of an effect that speaks.
class NumberPrompt : public Component {
    VELMOR_CLASS(NumberPrompt);
    void SetText(std::string text) { label->SetText(std::move(text)); }
    void Describe(Description& d) override { d.Link("label", label); }

private:
    Link<platform::Label> label;
};

void RegisterNumberEffects();

}  // namespace VelmorGames
