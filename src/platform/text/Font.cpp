/*
 * Chooses a font file for each letter, tells its advance and kerning, and draws it. All public
 * functions go through one FontFiles, which opens a face when it is first needed and remembers the
 * glyphs and kernings it has found. A glyph's `face` is an index into FACE_FILES and goes back to
 * DrawGlyph together with `index`. Advances and kerning are in ems, so one stored value serves
 * every size. A face has one glyph slot that each load overwrites, so a loaded glyph must be used
 * before the next load.
 */
#include "platform/text/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <hb.h>

#include <array>
#include <cmath>
#include <filesystem>
#include <string>
#include <unordered_map>

#include "platform/log/Log.h"

namespace platform {

namespace {

struct FaceFile {
    const char* m_file;
    float m_bolder;                   // in ems, for a font that has no heavy cut
    const char* m_newFile = nullptr;  // its name since the font's second edition
};
// These are indices into FACE_FILES and must keep its order.
enum : uint8_t { TITLE, BODY, BODY_HEAVY, CHINESE, CHINESE_HEAVY, SIGNS, FACE_COUNT };
// The two Chinese entries open the same file as separate faces and differ only in how much
// DrawGlyph thickens them.
constexpr FaceFile FACE_FILES[FACE_COUNT] = {
    {"NationalPark-Heavy.otf", 0, "NationalPark-ExtraBold.otf"},
    {"Lato-Bold.ttf", 0},
    {"Lato-Black.ttf", 0},
    {"wqy-microhei.ttc", 0.015f},
    {"wqy-microhei.ttc", 0.028f},
    {"Symbola_hint.ttf", 0.02f},
};
constexpr std::array<uint8_t, 4> ORDER[] = {
    {TITLE, BODY_HEAVY, CHINESE_HEAVY, SIGNS},
    {BODY, CHINESE, CHINESE, SIGNS},
};

// What only says how the signs beside it look: joiners, coloured or plain, shades of skin.
bool IsHint(char32_t character) {
    return character == 0x200D || (character >= 0xFE00 && character <= 0xFE0F) ||
           (character >= 0x1F3FB && character <= 0x1F3FF);
}

// The title font comes without any, which shows in words such as "Vesper" and "Tower".
float TitleKerning(char32_t first, char32_t second) {
    constexpr std::u32string_view round = U"acdegoqsu", low = U".,";
    const bool isRound = round.find(second) != std::u32string_view::npos;
    const bool isLow = low.find(second) != std::u32string_view::npos;
    switch (first) {
        case U'V':
        case U'W':
        case U'Y':
            // In ems: at a size of 50, "Ve" moves together by 3.5 pixels.
            return isRound ? -0.07f : isLow ? -0.1f : 0;
        case U'T':
            return isRound ? -0.08f : isLow ? -0.1f : 0;
        case U'F':
        case U'P':
            return isLow ? -0.09f : 0;
        default:
            return 0;
    }
}

std::string FindFontFile(std::string_view name) {
    namespace fs = std::filesystem;
    // Compares the bare file name in all subfolders and takes the first match. A folder that is
    // missing or can't be read sets `error`, and the search goes on with the next.
    for (const char* folder : {"/usr/share/fonts", "/usr/local/share/fonts"}) {
        std::error_code error;
        for (fs::recursive_directory_iterator it(folder, error), end; !error && it != end;
             it.increment(error)) {
            if (it->path().filename() == name) return it->path().string();
        }
    }
    return {};
}

class FontFiles {
public:
    FT_Face Get(uint8_t face) {
        if (!m_tried[face]) {
            // Set before the search, so that a missing font costs one walk through the folders and
            // one log entry, not one for each letter.
            m_tried[face] = true;
            std::string file = FindFontFile(FACE_FILES[face].m_file);
            if (file.empty() && FACE_FILES[face].m_newFile) file = FindFontFile(FACE_FILES[face].m_newFile);
            if (file.empty() || FT_New_Face(FontLibrary(), file.c_str(), 0, &m_faces[face]) != 0) {
                m_faces[face] = nullptr;
                Log::Error(std::string("font: not installed: ") + FACE_FILES[face].m_file);
            }
        }
        return m_faces[face];
    }

    FontGlyph Find(FontFace font, char32_t character) {
        const auto [it, isNew] = m_glyphs[size_t(font)].try_emplace(character);
        if (isNew) it->second = Search(font, character);
        return it->second;
    }

    float Kerning(FontFace font, char32_t first, char32_t second) {
        // The order counts, so the first letter takes the upper half of the key: "AV" and "VA" are
        // separate entries.
        const uint64_t key = uint64_t{first} << 32 | second;
        const auto [it, isNew] = m_kerning[size_t(font)].try_emplace(key);
        if (isNew) it->second = ShapePair(font, first, second);
        return it->second;
    }

private:
    float ShapePair(FontFace font, char32_t first, char32_t second) {
        const FontGlyph a = Find(font, first), b = Find(font, second);
        // Letters from different files have no common kerning table, and a missing letter has no
        // place in one.
        if (a.face != b.face || a.index == 0 || b.index == 0) return 0;
        if (a.face == TITLE) return TitleKerning(first, second);
        hb_font_t*& shaper = m_shapers[a.face];
        if (!shaper) {
            // Only the title face has a second file name, and it has returned above, so m_file is
            // enough here.
            hb_blob_t* const blob = hb_blob_create_from_file(FindFontFile(FACE_FILES[a.face].m_file).c_str());
            hb_face_t* const face = hb_face_create(blob, 0);
            shaper = hb_font_create(face);
            // HarfBuzz counts references: the font holds the face and the face holds the blob, so
            // both live on after these calls.
            hb_face_destroy(face);
            hb_blob_destroy(blob);
        }
        hb_buffer_t* const buffer = hb_buffer_create();
        hb_buffer_add(buffer, first, 0);
        hb_buffer_add(buffer, second, 1);
        hb_buffer_set_content_type(buffer, HB_BUFFER_CONTENT_TYPE_UNICODE);
        hb_buffer_guess_segment_properties(buffer);
        // A ligature would turn a pair such as "fi" into one glyph, and there would be no distance
        // left to read.
        const hb_feature_t noLigatures{HB_TAG('l', 'i', 'g', 'a'), 0, 0, HB_FEATURE_GLOBAL_END};
        hb_shape(shaper, buffer, &noLigatures, 1);
        unsigned count = 0;
        const hb_glyph_position_t* const places = hb_buffer_get_glyph_positions(buffer, &count);
        const float em = static_cast<float>(hb_face_get_upem(hb_font_get_face(shaper)));
        // The advance in the pair less the advance alone. With 2000 units per em, 1100 units
        // against 0.58 em give 0.55 - 0.58 = -0.03. Thickening is left out of both, so it doesn't
        // count as kerning.
        const float shift =
            count == 2 ? static_cast<float>(places[0].x_advance) / em - Advance(Get(a.face), a.index) : 0;
        hb_buffer_destroy(buffer);
        return shift;
    }
    FontGlyph Search(FontFace font, char32_t character) {
        const uint8_t first = ORDER[size_t(font)][0];
        // Takes the glyph of a space with no advance, so a hint neither shows a box nor leaves a
        // gap.
        if (IsHint(character)) return {first, Get(first) ? FT_Get_Char_Index(Get(first), ' ') : 0, 0};
        for (const uint8_t face : ORDER[size_t(font)]) {
            const FT_Face file = Get(face);
            const uint32_t index = file ? FT_Get_Char_Index(file, character) : 0;
            // Index 0 is a font's box for missing letters, so it means "try the next face". A
            // thickened letter is wider, and its advance grows by the same share.
            if (index != 0) return {face, index, Advance(file, index) + FACE_FILES[face].m_bolder};
        }
        // No face has the letter: the box of the first one, or half an em of room if that file
        // isn't installed.
        return {first, 0, Get(first) ? Advance(Get(first), 0) : 0.5f};
    }
    static float Advance(FT_Face file, uint32_t index) {
        // Loads in font units, so the result doesn't depend on the size DrawGlyph last set.
        if (FT_Load_Glyph(file, index, FT_LOAD_NO_SCALE) != 0) return 0;
        return static_cast<float>(file->glyph->metrics.horiAdvance) / static_cast<float>(file->units_per_EM);
    }

    std::array<FT_Face, FACE_COUNT> m_faces{};
    std::array<bool, FACE_COUNT> m_tried{};
    std::array<hb_font_t*, FACE_COUNT> m_shapers{};
    std::unordered_map<char32_t, FontGlyph> m_glyphs[2];
    std::unordered_map<uint64_t, float> m_kerning[2];
};

FontFiles& Files() {
    static FontFiles files;
    return files;
}

}  // namespace

FontGlyph FindGlyph(FontFace font, char32_t character) {
    return Files().Find(font, character);
}

float Kerning(FontFace font, char32_t first, char32_t second) {
    return Files().Kerning(font, first, second);
}

const FontMetrics& MetricsOf(FontFace font) {
    static const std::array<FontMetrics, 2> metrics = [] {
        std::array<FontMetrics, 2> all;
        for (size_t i = 0; i < all.size(); ++i) {
            const FT_Face file = Files().Get(ORDER[i][0]);
            // A missing font keeps the default metrics, so that lines still have a height.
            if (!file) continue;
            const float em = static_cast<float>(file->units_per_EM);
            // FreeType gives the descender as a negative number, below the baseline.
            all[i] = {static_cast<float>(file->ascender) / em, static_cast<float>(-file->descender) / em,
                      static_cast<float>(file->height) / em};
        }
        return all;
    }();
    return metrics[size_t(font)];
}

// `face` must come from FindGlyph, as it indexes the tables directly. Gives an empty bitmap if the
// font is missing, the size isn't above 0 or the glyph has no outline.
CoverageBitmap DrawGlyph(uint8_t face, uint32_t index, float size, float shift, float stroke) {
    const FT_Face file = Files().Get(face);
    if (!file || size <= 0) return {};
    // At 72 dots per inch a point is a pixel, so 20.5 pixels are passed as 1312 units.
    FT_Set_Char_Size(file, 0, std::lround(size * 64), 72, 72);
    if (FT_Load_Glyph(file, index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return {};
    if (file->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return {};
    FT_Outline& outline = file->glyph->outline;
    if (FACE_FILES[face].m_bolder > 0) {
        // In 1/64 pixel: 0.028 em at a size of 50 is 1.4 pixels, or 90 units. This and the shift
        // alter the outline in the face's slot, which the load above refills on each call.
        FT_Outline_Embolden(&outline, std::lround(FACE_FILES[face].m_bolder * size * 64));
    }
    FT_Outline_Translate(&outline, std::lround(shift * 64), 0);
    return Rasterise(outline, stroke);
}

}  // namespace platform
