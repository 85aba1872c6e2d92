#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/services/DebugLogger.h"
#include "platform/graphics/Material.h"
#include "platform/graphics/Texture.h"
#include "platform/template/FieldType.h"

namespace VelmorGames {

struct AtlasConfig {
    // How images get the pages: as textures, or else as materials that show them. For the whole game; set it
    // before the first atlas.
    static inline bool kUsingCopyTexture = false;
};

// The edge of the pages in pixels.
enum class DynamicAtlasGroup { Size_256 = 256, Size_512 = 512, Size_1024 = 1024, Size_2048 = 2048 };
std::span<const EnumName<DynamicAtlasGroup>> EnumNames(DynamicAtlasGroup);

// Pixels of a page, counted from its lower left.
struct IntegerRectangle {
    int x = 0, y = 0, width = 0, height = 0;

    int Right() const { return x + width; }
    int Top() const { return y + height; }
    bool operator==(const IntegerRectangle&) const = default;
};

// The page and the part of it, 0 to 1, that shows the picture of this address. Without picture the page is
// null and the rectangle empty.
using OnCallBackTexRect =
    std::function<void(const std::shared_ptr<Texture>& tex, const Rect& b, const std::string& path)>;
using OnCallBackMetRect =
    std::function<void(const std::shared_ptr<Material>& a, const Rect& b, const std::string& path)>;

// Packs separate pictures at run time into a few large pages, so that many images are drawn from one texture.
// Pictures are shared by their content address and counted: each answer is a reference, to be given back with
// RemoveImage. Pages are only added, never dropped.
//
// There is one atlas for each page size, made by UIDynamicAtlasManager.
class UIDynamicAtlas : public std::enable_shared_from_this<UIDynamicAtlas> {
public:
    // `topFirst`: free space is split into a low piece at the right and a wide one above, and the lowest
    // fitting piece is taken; else upright pieces and the narrowest.
    UIDynamicAtlas(DynamicAtlasGroup group, bool topFirst);

    // A picture that the caller has already. Answers inside the call.
    void SetTexture(const std::string& path, const std::shared_ptr<Texture>& texture,
                    OnCallBackTexRect callback);
    void SetTexture(const std::string& path, const std::shared_ptr<Texture>& texture,
                    OnCallBackMetRect callback);
    // The picture at a content address: at once when it is placed, else when it has been loaded. One address
    // is loaded at a time.
    void GetImage(const std::string& path, OnCallBackTexRect callback);
    void GetImage(const std::string& path, OnCallBackMetRect callback);
    // One reference less; the space is free again after the last one. `isClearRange` wipes it as well.
    void RemoveImage(const std::string& path, bool isClearRange = false);
    // Forgets all addresses. What images still show stays where it is, so that space is not used again.
    void Clear() { m_usingRect.clear(); }

    void ClearTexture(int index, const IntegerRectangle& rect);
    // Wipes all free space.
    void ClearTextureWithBlit();

    // Draws `source` over the part `rc` of `dest`, 0 to 1, as the material's main texture. All passes look
    // alike.
    static void GLBlit(const Rect& rc, const std::shared_ptr<Texture>& source, Texture& dest,
                       Material& fxMaterial, int passNr);

    int PageCount() const { return static_cast<int>(m_pages.size()); }
    const std::shared_ptr<Texture>& PageTexture(int index) const { return m_pages[size_t(index)].m_texture; }
    const std::vector<IntegerRectangle>& GetFreeAreas(int index) const {
        return m_pages[size_t(index)].m_freeAreas;
    }
    int ReferenceCount(const std::string& path) const;  // 0 for one that isn't placed

private:
    struct Page {
        std::shared_ptr<Texture> m_texture;
        std::shared_ptr<Material> m_material;  // null when images get the texture itself
        std::vector<IntegerRectangle> m_freeAreas;
    };
    struct SaveImageData {
        int m_texIndex = 0;
        int m_referenceCount = 0;
        Rect m_rect;                   // to be drawn, 0 to 1
        IntegerRectangle m_rectangle;  // taken, with the padding
    };
    struct GetImageData {
        std::string m_path;
        OnCallBackTexRect m_callback;  // one of the two, or none
        OnCallBackMetRect m_blitCallback;
    };
    struct FreeArea {
        size_t m_page, m_slot;
        bool m_isJustRightSize;
    };

    void SetTexture(GetImageData request, const std::shared_ptr<Texture>& texture);
    void GetImage(GetImageData request);
    bool AnswerPlaced(const GetImageData& request);
    void AnswerEmpty(const GetImageData& request) const;
    void Answer(const GetImageData& request, int texIndex, const Rect& rect) const;

    void OnGetImage();
    void OnRenderTexture(const std::string& path, const std::shared_ptr<Texture>& texture);
    std::vector<GetImageData> TakeRequests(const std::string& path);

    void CreateNewAtlas();
    FreeArea GetFreeArea(int width, int height);
    IntegerRectangle InsertArea(int width, int height, int& index);
    bool MergeOnce(IntegerRectangle& target, std::vector<IntegerRectangle>& areas) const;

    DebugLogger m_logger{"UIDynamicAtlas"};
    int m_size;
    bool m_topFirst;
    bool m_isLoading = false;
    std::vector<Page> m_pages;
    std::unordered_map<std::string, SaveImageData> m_usingRect;
    std::vector<GetImageData> m_getImageTasks;  // the first one is being loaded
};

}  // namespace VelmorGames
