/*
 * Serves the framework with text parsing, ground and wall checks, area tests, render queues and
 * pictures, files, device values, random draws and trace heads. What lasts between calls is the
 * logger, the sprite loader, the cached data path and the global context, which holds the shared
 * URandom. These are made at first use, apart from the loader, which must be set before pictures
 * can load. Failed file calls answer with false or an empty text, while Parse throws.
 */
#include "framework/util/Utility.h"

#include <cmath>
#include <filesystem>
#include <fstream>
#include <regex>
#include <sstream>

#include "framework/kernel/GameDefines.h"
#include "framework/services/GameSettings.h"
#include "framework/services/InterfaceSDK.h"
#include "framework/services/LanguageManager.h"
#include "framework/util/GameObjectX.h"
#include "framework/util/MathUtil.h"
#include "platform/app/Application.h"
#include "platform/data/FormatError.h"
#include "platform/graphics/Drawable.h"
#include "platform/graphics/Texture.h"
#include "platform/ui/Image.h"

namespace VelmorGames {
namespace {

const DebugLogger& Logger() {
    static const DebugLogger logger("Utility");
    return logger;
}

ISpriteLoader* s_spriteLoader = nullptr;

constexpr Vec3 DOWN{0, -1, 0};
constexpr float STEP = GameDefines::COLLISION_TEST_RADIUS;

// from_chars leaves value at 0 when it can read nothing, and stops at the first character that
// does not fit: "1.2.3" gives 1.2.
float ToFloat(const std::string& digits) {
    float value = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), value);
    return value;
}

}  // namespace

void Utility::ReportError(std::string_view text) {
    Logger().Error(text);
}

// --- Texts

Int2 Utility::Parse(std::string_view raw) {
    static const std::regex PAIR(R"(\((-?\d+),\s*(-?\d+)\))");
    std::match_results<std::string_view::const_iterator> match;
    Int2 pair;
    const auto read = [&](int group, int& value) {
        // The match points into raw, so the digits are read in place. The pattern lets through
        // numbers of any length, and one beyond int fails here.
        const char* const begin = &*match[group].first;
        return std::from_chars(begin, begin + match[group].length(), value).ec == std::errc();
    };
    // The search has to come first, for read uses its groups. Text around the pair is allowed: "at
    // (3, -4)" gives 3 and -4.
    if (!std::regex_search(raw.begin(), raw.end(), match, PAIR) || !read(1, pair.x) || !read(2, pair.y)) {
        throw FormatError("Can't to parse \"" + std::string(raw) +
                          "\" to Vector2Int format. It must have next format: (int,int)");
    }
    return pair;
}

Colour Utility::ParseToColor(std::string_view raw) {
    static const std::regex RGBA(R"(RGBA\((-?[0-9.]+),\s*(-?[0-9.]+),\s*(-?[0-9.]+),\s*(-?[0-9.]+)\))");
    std::match_results<std::string_view::const_iterator> match;
    // Unlike Parse it does not throw: a text without the RGBA form gives a default Colour.
    if (!std::regex_search(raw.begin(), raw.end(), match, RGBA)) return {};
    return {ToFloat(match.str(1)), ToFloat(match.str(2)), ToFloat(match.str(3)), ToFloat(match.str(4))};
}

// --- Ground and obstacles

float Utility::SampleHeight(const Vec3& origin, uint32_t mask) {
    // The ray starts 20 above the origin and reaches down 100, so with y at 5 it covers 25 to -75.
    // Where it hits nothing, the ground height at x and z is taken, or 0 without one.
    constexpr float ABOVE = 20, DEPTH = 100;
    if (const std::optional<RayHit> hit = Physics::RayCast(origin + Vec3{0, ABOVE, 0}, DOWN, DEPTH, mask)) {
        return hit->m_point.y;
    }
    return Physics::GroundHeight(origin.x, origin.z).value_or(0.0f);
}

bool Utility::CheckCollisionWall(const Vec3& from, const Vec3& direction, float length,
                                 std::optional<RayHit>& hit) {
    // True means blocked here, whereas the CheckCollision methods answer true for a free way.
    hit = Physics::RayCast(from, direction, length, MASK_WALL);
    return hit.has_value();
}

bool Utility::CheckCollision(const Vec3& from, const Vec3& direction, float radius, float length,
                             uint32_t layerMask, std::optional<RayHit>& hit) {
    // A hit at radius or beyond counts as free, yet it is still handed back in hit.
    hit = Physics::RayCast(from, direction, length, layerMask);
    return !hit || hit->m_distance >= radius;
}

bool Utility::CheckCollision(const Vec3& from, const Vec3& to, const Vec3& direction,
                             std::optional<RayHit>* hit) {
    std::optional<RayHit> found;
    bool isFree = false;
    // A rise of more than STEP is refused without a ray, and the hit is then empty; a drop of any
    // depth goes on to the rays.
    if (to.y - from.y <= STEP) {
        // The first ray starts a STEP above the height sampled at from, the second a STEP above to
        // itself. The second is cast only when the first is free, so found tells of the last ray
        // cast.
        const Vec3 start{from.x, SampleHeight(from, MASK_SLOT) + STEP, from.z};
        isFree = CheckCollision(start, direction, STEP, STEP, MASK_GROUND, found) &&
                 CheckCollision(to + Vec3{0, STEP, 0}, direction, STEP, STEP, MASK_GROUND, found);
    }
    if (hit) *hit = found;
    return isFree;
}

// --- Areas

bool Utility::IsPointIsInLine(const Vec3& point, const Vec3& p1, const Vec3& p2, double range) {
    if (point.y != p1.y) return false;
    const double dx = p2.x - p1.x, dz = p2.z - p1.z;
    const double along = (point.x - p1.x) * dx + (point.z - p1.z) * dz;
    const double square = dx * dx + dz * dz;
    // along is the distance along the line times its length, so 0 and square stand for the two
    // ends, which are left out. Equal ends make both 0 and return here, before the division.
    if (along <= 0 || along >= square) return false;
    // In x and z, with p1 at (0, 0), p2 at (4, 0) and the point at (1, 2), along is 4 and square
    // 16, so the foot lies at (1, 0) and the distance is 2.
    const double footX = p1.x + dx * along / square, footZ = p1.z + dz * along / square;
    return std::hypot(point.x - footX, point.z - footZ) <= range;
}

bool Utility::IsPointInSphere(const IUtilityActor* dstActor, const Vec3& center, float radius,
                              bool ignoreHeight) {
    if (!dstActor) return false;
    Vec3 way = dstActor->GetPosition() - center;
    if (ignoreHeight) way.y = 0;
    // The actor's own radius widens the sphere, so its centre may lie outside. A distance of
    // exactly reach does not count.
    const float reach = dstActor->GetCapsuleRadius() + radius;
    return way.SquareLength() < reach * reach;
}

bool Utility::IsPointInDirRectangle(const Vec3& dstPoint, const Vec3& startPoint, const Vec3& normallizeDir,
                                    float length, float halfWidth, float deltHeight) {
    return MathUtil::IsPointInDirRectangle(dstPoint, startPoint, normallizeDir, length, halfWidth,
                                           deltHeight);
}

bool Utility::IsPointInFunShape(const IUtilityActor* dstActor, const Vec3& center, const Vec3& normallizeDir,
                                float length, int angle, float deltHeight) {
    if (!dstActor) return false;
    const Vec3 way = dstActor->GetPosition() - center;
    if (std::fabs(way.y) > deltHeight) return false;
    const Vec3 flat{way.x, 0, way.z};
    const float distance = flat.Length();
    if (distance > dstActor->GetCapsuleRadius() + length) return false;
    // At the centre itself every direction is right.
    if (distance == 0) return true;
    // angle is counted to either side of normallizeDir, so 45 covers a fan of 90 degrees. The
    // direction must have length 1, or the comparison with the cosine no longer holds.
    return Vec3::Dot(flat / distance, normallizeDir) >=
           std::cos(static_cast<float>(angle) * MathUtil::TO_RADIANS);
}

// --- Pictures

void Utility::ChangeRenderQuene(SceneObject* obj, int addRenderQueue) {
    if (!obj) return;
    for (const MeshRenderer* renderer : obj->InChildren<MeshRenderer>(true)) {
        for (const std::shared_ptr<Material>& material : renderer->Materials()) {
            if (material) material->SetRenderQueue(material->RenderQueue() + addRenderQueue);
        }
    }
}

void Utility::SetRenderQuene(SceneObject* obj, int renderQueue) {
    if (!obj) return;
    for (const MeshRenderer* renderer : obj->InChildren<MeshRenderer>(true)) {
        for (const std::shared_ptr<Material>& material : renderer->Materials()) {
            if (material) material->SetRenderQueue(renderQueue);
        }
    }
}

void Utility::SetSpriteLoader(ISpriteLoader* loader) {
    s_spriteLoader = loader;
}

void Utility::LoadSprite(Image* image, const std::string& atlasName, const std::string& spriteName,
                         bool setNativeSize) {
    if (image && s_spriteLoader) s_spriteLoader->LoadSprite(image, atlasName, spriteName, setNativeSize);
}

void Utility::LoadTexture(Image* image, const std::string& address) {
    if (!image || !s_spriteLoader) return;
    s_spriteLoader->LoadTexture(image, address, [image = Ref<Image>(image)] {
        if (image) GameObjectX::SetVisibility(image.Get(), true);
    });
}

std::shared_ptr<Texture> Utility::CreateDyanmicAtlasRenderTexture(int width, int height) {
    return Texture::Target(width, height);
}

// --- Paths and files

std::string Utility::StreamingAssetsPath() {
    return "jar:file://" + Application::ShippedFolder() + "!/assets";
}

const std::string& Utility::PersistentDataPath() {
    static std::string path;
    if (!path.empty()) return path;
    path = Application::DataFolder();
    constexpr uint8_t PROBE[] = {0, 0};
    // A probe write decides whether the data folder can be used; if it fails, or the path is
    // shorter than two characters, the SD card path is taken and kept for later calls.
    if (path.size() < 2 || !WriteData(PROBE, path + "/Try.txt")) path = InterfaceSDK::getSDCardPath();
    return path;
}

std::string Utility::FixUrl(std::string_view url) {
    if (url.empty()) Logger().Error("FixUrl : strUrl is NULL!\r\n");
    std::string fixed;
    for (const char c : url) {
        // Only spaces are escaped, so a %20 that is there already stays as it is.
        if (c == ' ') {
            fixed += "%20";
        } else {
            fixed += c;
        }
    }
    return fixed;
}

void Utility::EnsureDir(const std::string& filePath) {
    // "/a/b/c.txt" makes "/a/b"; a name without a folder, or right under the root, needs nothing.
    const size_t slash = filePath.rfind('/');
    if (slash == std::string::npos || slash == 0) return;
    const std::string folder = filePath.substr(0, slash);
    if (!IsDirExist(folder)) Mkdir(folder);
}

bool Utility::IsDirExist(const std::string& path) {
    std::error_code error;
    return std::filesystem::is_directory(path, error);
}

bool Utility::Mkdir(const std::string& path) {
    std::error_code error;
    std::filesystem::create_directories(path, error);
    // create_directories also returns false when the folder is there already, so error decides,
    // not the result.
    if (error) Logger().ErrorFormat("{0} can't be made: {1}", path, error.message());
    return !error;
}

bool Utility::WriteData(std::span<const uint8_t> data, const std::string& fileName) {
    std::ofstream file(fileName, std::ios::binary | std::ios::trunc);
    file.write(reinterpret_cast<const char*>(data.data()), static_cast<std::streamsize>(data.size()));
    // Closing writes out what is still buffered, so the test comes after it to catch a late
    // failure such as a full disk.
    file.close();
    if (!file) Logger().ErrorFormat("{0} can't be written", fileName);
    return !file.fail();
}

std::string Utility::ReadData(const std::string& filePath) {
    std::ifstream file(filePath, std::ios::binary);
    if (!file) return {};
    std::ostringstream text;
    text << file.rdbuf();
    std::string content = std::move(text).str();
    constexpr std::string_view UTF8_MARK = "\xEF\xBB\xBF";
    if (content.starts_with(UTF8_MARK)) content.erase(0, UTF8_MARK.size());
    return content;
}

std::string Utility::RemoveFileExtension(std::string_view path) {
    // Without a dot rfind gives npos and the whole path is kept; "b.tar.gz" becomes "b.tar".
    return std::string(path.substr(0, path.rfind('.')));
}

// --- Device and publisher

std::string Utility::GetChannelId() {
    try {
        return InterfaceSDK::getChannelId();
    } catch (const std::exception&) {
        return "0001";
    }
}

std::string Utility::GetInviteCode() {
    try {
        return InterfaceSDK::getInviteCode();
    } catch (const std::exception& error) {
        Logger().ErrorFormat("Get invite code error, {0}.", error.what());
        return {};
    }
}

// clang-format off
std::string Utility::GetDeviceId() { return Application::DeviceId(); }
std::string Utility::GetDeviceModel() { return Application::DeviceModel(); }
std::string Utility::GetDeviceName() { return Application::DeviceName(); }
std::string Utility::GetSdkPlatformId() { return InterfaceSDK::getPlatformId(); }
std::string Utility::GetSdkDeviceId() { return InterfaceSDK::getDeviceId(); }
std::string Utility::GetSdkLanguage() { return InterfaceSDK::getLanguage(); }
std::string Utility::GetSdkCountry() { return InterfaceSDK::getCountry(); }
std::string Utility::GetNetwork() { return InterfaceSDK::getNetWork(); }
std::string Utility::GetDeviceModelName() { return InterfaceSDK::getDeviceModelName(); }
std::string Utility::GetSystemVersion() { return InterfaceSDK::getSystemVersion(); }
// clang-format on

// --- Chance

std::shared_ptr<SystemContext>& Utility::GlobalContext() {
    // Handed out by reference, so that the caller can put another context in its place.
    static std::shared_ptr<SystemContext> context;
    return context;
}

URandom& Utility::GetRandom() {
    std::shared_ptr<SystemContext>& context = GlobalContext();
    // Fills in whatever is missing, with a URandom of any seed. For repeatable draws a seeded one
    // has to be set in the context beforehand.
    if (!context) context = std::make_shared<SystemContext>();
    if (!context->Get<URandom>()) context->Set(std::make_shared<URandom>());
    return *context->Get<URandom>();
}

bool Utility::CheckProbability(float probability, float& randNum) {
    randNum = 0;
    // A certain event draws nothing: randNum stays 0 and the sequence does not move.
    return probability >= 1 || GetRandom().Chance(probability, randNum);
}

std::string Utility::GenerateKey(int length) {
    // These are 62 characters, so LIMIT is 4 * 62 = 248 and the bytes 248 to 255 are dropped.
    constexpr std::string_view ALPHABET = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ1234567890";
    // Bytes beyond the last whole round of the alphabet would favour its beginning.
    constexpr size_t LIMIT = 256 / ALPHABET.size() * ALPHABET.size();
    std::string key;
    const size_t wanted = static_cast<size_t>(std::max(length, 0));
    // Dropped bytes leave the key short, so each round asks only for what is missing. A length of
    // 0 or less gives an empty key.
    while (key.size() < wanted) {
        for (const uint8_t byte : SecureRandom(wanted - key.size())) {
            if (byte < LIMIT) key += ALPHABET[byte % ALPHABET.size()];
        }
    }
    return key;
}

// --- Battle trace

bool Utility::IsTraceOn() {
    const GameSettings* const settings = GameSettings::Instance();
    // Without settings the trace is on.
    return !settings || settings->EnableLog();
}

std::string Utility::TraceHead(const IUtilityActor* source, const IUtilityActor* target,
                               const IUtilityAbility* ability, std::string_view type) {
    // source, target and ability may be null, and their parts are then left out; without an
    // ability the head begins as for an active one.
    std::string head = ability && ability->IsPassive() ? "【被动技能触发】 " : "【主动技能触发】 ";
    head += Format("【{0}】：【", type);
    if (source) head += Format("来源名称={0}, 来源ID={1}, ", source->GetAka(), source->GetActorId());
    if (ability) {
        head += Format("技能名称={0}, 技能ID={1}", LanguageManager::GetText(ability->GetNameTextId()),
                       ability->GetConfigId());
    }
    head += "】";
    if (target) head += Format("【目标名称={0}; 目标ID={1}】", target->GetAka(), target->GetActorId());
    return head;
}

}  // namespace VelmorGames
