/*
 * Packs single pictures into large shared pages and counts the references to each. A request for a
 * path that is already placed is answered at once; otherwise it waits in m_getImageTasks until its
 * texture is handed over or loaded, and then all requests waiting for that path get the same
 * place. The free room of a page is a list of rectangles, which InsertArea splits and RemoveImage
 * joins again. Whoever gets a picture in an answer holds one reference and gives it back with
 * RemoveImage.
 */
#include "ui/atlas/UIDynamicAtlas.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "framework/util/DelegateX.h"
#include "framework/util/Pictures.h"
#include "platform/content/Content.h"

namespace VelmorGames {

std::span<const EnumName<DynamicAtlasGroup>> EnumNames(DynamicAtlasGroup) {
    // Static, because the returned span points into this array after the function has ended.
    static constexpr EnumName<DynamicAtlasGroup> NAMES[] = {{DynamicAtlasGroup::Size_256, "256"},
                                                            {DynamicAtlasGroup::Size_512, "512"},
                                                            {DynamicAtlasGroup::Size_1024, "1024"},
                                                            {DynamicAtlasGroup::Size_2048, "2048"}};
    return NAMES;
}

namespace {

constexpr int PADDING = 3;  // to the right of and above each picture
constexpr int OFFSET = 1;   // the outermost pixel isn't drawn, so that neighbours never shine through

Rect ToRect(const IntegerRectangle& r) {
    return {static_cast<float>(r.x), static_cast<float>(r.y), static_cast<float>(r.width),
            static_cast<float>(r.height)};
}

const Texture& Transparent() {
    // Made at the first clearing and then shared by all atlases.
    static const Texture transparent(Bitmap(2, 2), "transparent");
    return transparent;
}

}  // namespace

UIDynamicAtlas::UIDynamicAtlas(DynamicAtlasGroup group, bool topFirst)
    : m_size(static_cast<int>(group)), m_topFirst(topFirst) {
    // There is a first page from the start, before any picture is asked for.
    CreateNewAtlas();
}

void UIDynamicAtlas::CreateNewAtlas() {
    Page page;
    page.m_texture = Utility::CreateDyanmicAtlasRenderTexture(m_size, m_size);
    // Whether a page has a material decides later, in Answer, which kind of callback is served.
    if (!AtlasConfig::kUsingCopyTexture) {
        page.m_material =
            std::make_shared<Material>(Shader::Find("UI/Default"), Format("DynamicAtlas {0} -- {0}", m_size));
        page.m_material->SetMainTexture(page.m_texture);
    }
    // A new page is one free rectangle of full size, which is also how GetFreeArea recognises an
    // empty page.
    page.m_freeAreas.push_back({0, 0, m_size, m_size});
    m_pages.push_back(std::move(page));
}

// --- Requests

void UIDynamicAtlas::SetTexture(const std::string& path, const std::shared_ptr<Texture>& texture,
                                OnCallBackTexRect callback) {
    // A request has room for both kinds of callback and leaves one null, so both forms share one
    // queue.
    SetTexture({path, std::move(callback), nullptr}, texture);
}
void UIDynamicAtlas::SetTexture(const std::string& path, const std::shared_ptr<Texture>& texture,
                                OnCallBackMetRect callback) {
    SetTexture({path, nullptr, std::move(callback)}, texture);
}
void UIDynamicAtlas::GetImage(const std::string& path, OnCallBackTexRect callback) {
    GetImage({path, std::move(callback), nullptr});
}
void UIDynamicAtlas::GetImage(const std::string& path, OnCallBackMetRect callback) {
    GetImage({path, nullptr, std::move(callback)});
}

void UIDynamicAtlas::SetTexture(GetImageData request, const std::shared_ptr<Texture>& texture) {
    // Refused before it is queued, so other requests waiting for the same path go on waiting for
    // their load.
    if (!texture || texture->Width() > m_size || texture->Height() > m_size) {
        m_logger.Log("Texture Does not meet the standard:" + request.m_path);
        return AnswerEmpty(request);
    }
    if (AnswerPlaced(request)) return;
    // A copy, because the request is moved into the queue and then taken out of it while the path
    // is still needed.
    const std::string path = request.m_path;
    m_getImageTasks.push_back(std::move(request));
    OnRenderTexture(path, texture);
}

void UIDynamicAtlas::GetImage(GetImageData request) {
    if (AnswerPlaced(request)) return;
    m_getImageTasks.push_back(std::move(request));
    // Only one load runs at a time. While one is under way the request just waits, and the end of
    // that load starts the next.
    if (!m_isLoading) OnGetImage();
}

bool UIDynamicAtlas::AnswerPlaced(const GetImageData& request) {
    const auto placed = m_usingRect.find(request.m_path);
    if (placed == m_usingRect.end()) return false;
    if (!request.m_callback && !request.m_blitCallback) return true;
    // Counted before the answer, so that a callback which removes the picture at once finds its
    // own reference.
    ++placed->second.m_referenceCount;
    Answer(request, placed->second.m_texIndex, placed->second.m_rect);
    return true;
}

// Of the two callbacks only the one that fits the kind of pages is called.
void UIDynamicAtlas::Answer(const GetImageData& request, int texIndex, const Rect& rect) const {
    const Page& page = m_pages[size_t(texIndex)];
    if (page.m_material) {
        DelegateX::InvokeSafely(request.m_blitCallback, std::shared_ptr(page.m_material), rect,
                                request.m_path);
    } else {
        DelegateX::InvokeSafely(request.m_callback, std::shared_ptr(page.m_texture), rect, request.m_path);
    }
}

void UIDynamicAtlas::AnswerEmpty(const GetImageData& request) const {
    // Without a page there is no kind to choose by, so both callbacks are tried. No reference is
    // counted for an empty answer.
    DelegateX::InvokeSafely(request.m_callback, nullptr, Rect{}, request.m_path);
    DelegateX::InvokeSafely(request.m_blitCallback, nullptr, Rect{}, request.m_path);
}

void UIDynamicAtlas::OnGetImage() {
    if (m_getImageTasks.empty()) return;
    m_isLoading = true;
    // Others may answer this request while it loads: the result belongs to its own address all the same.
    const std::string path = m_getImageTasks.front().m_path;
    // The load gets a weak pointer, so waiting for it doesn't keep the atlas alive.
    Content::Load<Texture>(path).Then(weak_from_this(), [this, path](const LoadHandle<Texture>& load) {
        OnRenderTexture(path, load.Result());
        // Reset only after the answers have gone out: a callback that asks for another picture
        // then just queues it, and the next line starts the load.
        m_isLoading = false;
        OnGetImage();
    });
}

std::vector<UIDynamicAtlas::GetImageData> UIDynamicAtlas::TakeRequests(const std::string& path) {
    // The requests for other paths keep their order. From A1, B, A2 a call for A leaves B in the
    // queue and returns A2, A1.
    const auto others = std::stable_partition(m_getImageTasks.begin(), m_getImageTasks.end(),
                                              [&](const GetImageData& r) { return r.m_path != path; });
    std::vector<GetImageData> taken(std::make_move_iterator(others),
                                    std::make_move_iterator(m_getImageTasks.end()));
    m_getImageTasks.erase(others, m_getImageTasks.end());
    std::reverse(taken.begin(), taken.end());  // the newest is answered first
    return taken;
}

void UIDynamicAtlas::OnRenderTexture(const std::string& path, const std::shared_ptr<Texture>& texture) {
    const std::vector<GetImageData> requests = TakeRequests(path);
    // Happens when a texture handed over by SetTexture has already served everyone who waited for
    // this load.
    if (requests.empty()) return;
    const bool isTooLarge = texture && (texture->Width() > m_size || texture->Height() > m_size);
    if (isTooLarge) {
        m_logger.ErrorFormat("ERROR 图片尺寸大于图集大小: 图片大小为{0}x{1}  图集大小为{2}x{2}",
                             texture->Width(), texture->Height(), m_size);
    }
    if (!texture || isTooLarge) {
        for (const GetImageData& request : requests)
            AnswerEmpty(request);
        return;
    }

    SaveImageData placed;
    // Also sets the page index, which the lines below rely on. The rectangle includes the padding,
    // and RemoveImage later frees it as a whole.
    placed.m_rectangle = InsertArea(texture->Width(), texture->Height(), placed.m_texIndex);
    // All waiting requests are counted before the first answer. With three of them the count
    // starts at 3, so a removal inside one callback can't free the place the others are about to
    // get.
    placed.m_referenceCount = static_cast<int>(requests.size());
    const IntegerRectangle pixels{placed.m_rectangle.x, placed.m_rectangle.y, texture->Width(),
                                  texture->Height()};
    Blit(*texture, *m_pages[size_t(placed.m_texIndex)].m_texture, ToRect(pixels));
    const float unit = 1.0f / static_cast<float>(m_size);
    // A picture of 64x64 at the origin of a page of 1024 is copied to 0, 0, 64, 64, but the part
    // handed out is 1, 1, 62, 62, each divided by 1024.
    const Rect drawn =
        ToRect({pixels.x + OFFSET, pixels.y + OFFSET, pixels.width - 2 * OFFSET, pixels.height - 2 * OFFSET});
    placed.m_rect = {drawn.x * unit, drawn.y * unit, drawn.width * unit, drawn.height * unit};

    const int texIndex = placed.m_texIndex;
    const Rect rect = placed.m_rect;
    // Entered before the answers, so that a callback asking for the same path finds it placed.
    m_usingRect.insert_or_assign(path, placed);
    for (const GetImageData& request : requests)
        Answer(request, texIndex, rect);
}

// --- Space

UIDynamicAtlas::FreeArea UIDynamicAtlas::GetFreeArea(int width, int height) {
    // A side fits if it fills the room exactly or leaves at least the padding. For a side of 64,
    // rooms of 64 and of 67 or more will do, but 65 and 66 won't.
    const auto isExact = [](int length, int room) { return length == room || length + PADDING == room; };
    const auto fits = [](int length, int room) { return length == room || length + PADDING <= room; };
    for (size_t page = 0; page < m_pages.size(); ++page) {
        const std::vector<IntegerRectangle>& areas = m_pages[page].m_freeAreas;
        const IntegerRectangle* best = nullptr;
        for (const IntegerRectangle& area : areas) {
            if (!fits(width, area.width) || !fits(height, area.height)) continue;
            const auto slot = static_cast<size_t>(&area - areas.data());
            // A perfect match ends the search at once. Otherwise the tightest area of this page is
            // taken, by height or by width depending on m_topFirst, and later pages are looked at
            // only if this one has none.
            if (width == area.width && height == area.height) return {page, slot, true};
            if (!best || (m_topFirst ? area.height < best->height : area.width < best->width)) best = &area;
        }
        if (best) {
            return {page, static_cast<size_t>(best - areas.data()),
                    isExact(width, best->width) && isExact(height, best->height)};
        }
    }
    // On an empty page a picture needs no padding at the far edges.
    const IntegerRectangle whole{0, 0, m_size, m_size};
    const auto empty = std::find_if(m_pages.begin(), m_pages.end(), [&](const Page& page) {
        return page.m_freeAreas.size() == 1 && page.m_freeAreas[0] == whole;
    });
    // Worked out before a page is added, which may make the iterator invalid. If no page is empty,
    // the index equals the old page count, which is just where the new page goes: with two pages
    // it is 2.
    const size_t index = static_cast<size_t>(empty - m_pages.begin());
    if (empty == m_pages.end()) CreateNewAtlas();
    return {index, 0, false};
}

IntegerRectangle UIDynamicAtlas::InsertArea(int width, int height, int& index) {
    const FreeArea found = GetFreeArea(width, height);
    index = static_cast<int>(found.m_page);
    // Fetched only after GetFreeArea, which may have added a page.
    std::vector<IntegerRectangle>& areas = m_pages[found.m_page].m_freeAreas;
    const IntegerRectangle area = areas[found.m_slot];
    areas.erase(areas.begin() + static_cast<std::ptrdiff_t>(found.m_slot));
    if (found.m_isJustRightSize) return area;

    // The padding is cut off at the edge of the area: a width of 1022 on an empty page of 1024
    // takes 1024, not 1025.
    const IntegerRectangle taken{area.x, area.y, std::min(area.width, width + PADDING),
                                 std::min(area.height, height + PADDING)};
    // The rest is split in two without overlap, and m_topFirst gives the shared corner to the
    // upper part. After 64x64 on an empty page of 1024, the taken square is 67x67; the right part
    // is then 957x67 and the upper one 1024x957. Otherwise they are 957x1024 and 67x957.
    const IntegerRectangle right{taken.Right(), taken.y, area.Right() - taken.Right(),
                                 m_topFirst ? taken.height : area.height};
    const IntegerRectangle top{area.x, taken.Top(), m_topFirst ? area.width : taken.width,
                               area.Top() - taken.Top()};
    if (right.width > 0) areas.push_back(right);
    if (top.height > 0) areas.push_back(top);
    return taken;
}

// Joins `target` with the first free neighbour that has a whole edge in common with it.
bool UIDynamicAtlas::MergeOnce(IntegerRectangle& target, std::vector<IntegerRectangle>& areas) const {
    for (auto area = areas.begin(); area != areas.end(); ++area) {
        const bool isBeside = area->y == target.y && area->height == target.height &&
                              (target.Right() == area->x || area->Right() == target.x);
        const bool isStacked = area->x == target.x && area->width == target.width &&
                               (target.Top() == area->y || area->Top() == target.y);
        if (!isBeside && !isStacked) continue;
        // The smaller corner and the sum of the lengths along the common direction give the joined
        // rectangle.
        target = {std::min(target.x, area->x), std::min(target.y, area->y),
                  isBeside ? target.width + area->width : target.width,
                  isBeside ? target.height : target.height + area->height};
        // Erasing makes the iterator invalid, so each call joins one neighbour at most and the
        // caller repeats it.
        areas.erase(area);
        return true;
    }
    return false;
}

void UIDynamicAtlas::RemoveImage(const std::string& path, bool isClearRange) {
    const auto placed = m_usingRect.find(path);
    // An unknown path is ignored, and the place stays until the last reference is gone.
    if (placed == m_usingRect.end() || --placed->second.m_referenceCount > 0) return;
    const int index = placed->second.m_texIndex;
    IntegerRectangle freed = placed->second.m_rectangle;
    m_usingRect.erase(placed);
    if (isClearRange) ClearTexture(index, freed);
    std::vector<IntegerRectangle>& areas = m_pages[size_t(index)].m_freeAreas;
    // Each join can make a new whole edge match. A freed 67x67 joins 957x67 to become 1024x67,
    // then 1024x957 to fill the page, which counts as empty again. The loop ends because each join
    // uses up one free area.
    while (MergeOnce(freed, areas)) {
    }
    areas.push_back(freed);
}

void UIDynamicAtlas::ClearTexture(int index, const IntegerRectangle& rect) {
    // Covers the padding as well when it is given a freed rectangle.
    Blit(Transparent(), *m_pages[size_t(index)].m_texture, ToRect(rect));
}

void UIDynamicAtlas::ClearTextureWithBlit() {
    for (int i = 0; i < PageCount(); ++i) {
        // Only free areas are cleared, so placed pictures stay as they are.
        for (const IntegerRectangle& area : GetFreeAreas(i))
            ClearTexture(i, area);
    }
}

void UIDynamicAtlas::GLBlit(const Rect& rc, const std::shared_ptr<Texture>& source, Texture& dest,
                            Material& fxMaterial, int /*passNr*/) {
    fxMaterial.SetTexture("_MainTex", source);
    // The target is given in fractions of the texture: 0.5 across a width of 1024 is pixel 512.
    const auto width = static_cast<float>(dest.Width()), height = static_cast<float>(dest.Height());
    Blit(*source, dest, {rc.x * width, rc.y * height, rc.width * width, rc.height * height});
}

int UIDynamicAtlas::ReferenceCount(const std::string& path) const {
    const auto placed = m_usingRect.find(path);
    // Also 0 for a path that is still waiting for its texture.
    return placed == m_usingRect.end() ? 0 : placed->second.m_referenceCount;
}

}  // namespace VelmorGames
