/*
 * Draws short texts as one mesh of textured rectangles. The font turns its glyph table, given in
 * pixels, into parts of the texture when it is created; the prompt asks it for each character,
 * lines the rectangles up and gives the mesh to the RawImage on its own object. The font has to be
 * created before the prompt, which takes the picture and the glyphs from it in OnCreated.
 */
#include "battle/effects/NumberEffects.h"

#include <algorithm>

#include "framework/RegisterFramework.h"
#include "framework/services/DebugLogger.h"
#include "look/Sheets.h"
#include "platform/graphics/Texture.h"

namespace VelmorGames {

void NcNumberFont::XNumberGlyph::Describe(Description& d) {
    d.Field("m_Char", m_Char).Field("m_OffsetX", m_OffsetX).Field("m_OffsetY", m_OffsetY);
    d.Field("m_Width", m_Width).Field("m_Height", m_Height);
}
void NcNumberFont::Describe(Description& d) {
    d.Field("m_TexWidth", m_TexWidth).Field("m_TexHeight", m_TexHeight).Field("m_NumberFont", m_NumberFont);
}
void NcNumberFont::OnCreated() {
    // Comes before the size is read, since it sets the size too.
    if (m_NumberFont.empty()) TakeOwnDigits();
    m_GlyphDict.clear();
    const Vec2 size = GetTextureSize();
    for (const XNumberGlyph& glyph : m_NumberFont) {
        // Pixels count from the top, the texture's parts from the bottom: in a texture 64 high a
        // glyph at 0 with height 16 gets y = 1 - 16 / 64 = 0.75.
        const Rect part{static_cast<float>(glyph.m_OffsetX) / size.x,
                        1 - static_cast<float>(glyph.m_Height + glyph.m_OffsetY) / size.y,
                        static_cast<float>(glyph.m_Width) / size.x,
                        static_cast<float>(glyph.m_Height) / size.y};
        // Only the first byte of m_Char is the key. The first bad glyph ends the loop, so those
        // after it are missing and those before it stay.
        if (glyph.m_Char.empty() || !m_GlyphDict.try_emplace(glyph.m_Char[0], part).second) {
            return DebugLogger("NcNumberFont")
                .ErrorFormat("No character for a glyph, or a second one: {0}", glyph.m_Char);
        }
    }
}
void NcNumberFont::TakeOwnDigits() {
    const look::DigitSheet& sheet = look::Digits();
    m_picture = sheet.texture;
    m_TexWidth = sheet.texture->Width();
    m_TexHeight = sheet.texture->Height();
    for (const auto& [character, x, width] : sheet.digits) {
        m_NumberFont.push_back({std::string(1, character), x, 0, width, m_TexHeight});
    }
}
std::optional<Rect> NcNumberFont::GetNumberGlyph(char character) const {
    const auto it = m_GlyphDict.find(character);
    return it == m_GlyphDict.end() ? std::nullopt : std::optional(it->second);
}

std::span<const EnumName<NcNumberPrompt::Pivot>> EnumNames(NcNumberPrompt::Pivot) {
    using enum NcNumberPrompt::Pivot;
    static constexpr EnumName<NcNumberPrompt::Pivot> NAMES[] = {
        {TopLeft, "TopLeft"},        {Top, "Top"},     {TopRight, "TopRight"},     {Left, "Left"},
        {Center, "Center"},          {Right, "Right"}, {BottomLeft, "BottomLeft"}, {Bottom, "Bottom"},
        {BottomRight, "BottomRight"}};
    return NAMES;
}

void NcNumberPrompt::Describe(Description& d) {
    d.Field("m_ShowPrompt", m_ShowPrompt).Link("m_FontTemplete", m_FontTemplete, platform::Optional);
    d.Field("m_FontColor", m_FontColor).Field("m_Pivot", m_Pivot).Field("m_FontSizeScale", m_FontSizeScale);
}
void NcNumberPrompt::OnCreated() {
    m_image = Object()->Get<platform::RawImage>();
    m_Font = m_FontTemplete ? m_FontTemplete->Get<NcNumberFont>() : nullptr;
    if (m_image && m_Font && m_Font->Picture()) m_image->SetTexture(m_Font->Picture());
    UpdatePromptStr(m_ShowPrompt);
}
void NcNumberPrompt::SetShowPrompt(std::string text) {
    if (text == m_ShowPrompt) return;
    m_ShowPrompt = std::move(text);
    UpdatePromptStr(m_ShowPrompt);
}
// The colour is in the vertices, so the mesh has to be built again.
void NcNumberPrompt::SetFontColor(const Colour& colour) {
    m_FontColor = colour;
    UpdatePromptStr(m_ShowPrompt);
}

// Draws a text without keeping it: the next SetFontColor brings m_ShowPrompt back. An empty one
// hides the image and leaves m_Size as it was.
void NcNumberPrompt::UpdatePromptStr(std::string_view text) {
    if (!m_image || !m_Font) return;
    m_image->SetEnabled(!text.empty());
    if (text.empty()) return;
    platform::UiMesh mesh;
    m_Size = {};
    // Turns a part of the texture into units: 32 pixels at a scale of 1 are 0.32.
    const Vec2 scale = m_Font->GetTextureSize() * (m_FontSizeScale * 0.01f);
    float pen = 0;
    for (const char character : text) {
        const std::optional<Rect> part = m_Font->GetNumberGlyph(character);
        if (!part) continue;  // neither seen nor a gap
        const Vec2 size = part->Size() * scale;
        const int first = static_cast<int>(mesh.vertices.size());
        mesh.AddVertex({pen, 0}, m_FontColor, {part->x, part->YMax()});
        mesh.AddVertex({pen + size.x, 0}, m_FontColor, {part->XMax(), part->YMax()});
        mesh.AddVertex({pen, -size.y}, m_FontColor, {part->x, part->y});
        mesh.AddVertex({pen + size.x, -size.y}, m_FontColor, {part->XMax(), part->y});
        mesh.AddTriangle(first, first + 1, first + 2);
        mesh.AddTriangle(first + 2, first + 1, first + 3);
        pen += size.x;
        m_Size = {pen, std::max(m_Size.y, size.y)};
    }
    // Columns and rows of the nine places.
    const int place = static_cast<int>(m_Pivot);
    // Center is 4, in column 1 and row 1: the text goes left by half its width and up by half its
    // height. The order of Pivot's values has to stay, as this counts on it.
    const Vec2 move{m_Size.x * static_cast<float>(place % 3) / -2,
                    m_Size.y * static_cast<float>(place / 3) / 2};
    for (platform::UiVertex& vertex : mesh.vertices)
        vertex.position += move;
    m_image->SetMesh(std::move(mesh));
}

void RegisterNumberEffects() {
    RegisterComponent<NcNumberFont>();
    RegisterComponent<NcNumberPrompt>();
    RegisterComponent<NumberPrompt>();
}

}  // namespace VelmorGames
