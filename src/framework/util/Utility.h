#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "framework/kernel/SystemContext.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/Format.h"
#include "framework/util/Side.h"
#include "framework/util/URandom.h"
#include "platform/math/Colour.h"
#include "platform/physics/Physics.h"
#include "platform/template/Description.h"

namespace platform {
class Image;
class Texture;
}  // namespace platform

namespace VelmorGames {

// What the helpers below need to know of a unit on the battle field, and of an ability.
class IUtilityActor {
public:
    virtual ~IUtilityActor() = default;
    virtual Vec3 GetPosition() const = 0;
    virtual float GetCapsuleRadius() const = 0;
    virtual uint64_t GetActorId() const = 0;
    virtual std::string_view GetAka() const = 0;
};
class IUtilityAbility {
public:
    virtual ~IUtilityAbility() = default;
    virtual uint32_t GetConfigId() const = 0;
    virtual int GetNameTextId() const = 0;
    virtual bool IsPassive() const = 0;
};

// Fills the screens' pictures. The UI implements it and hands itself over with Utility::SetSpriteLoader.
class ISpriteLoader {
public:
    virtual ~ISpriteLoader() = default;
    virtual void LoadSprite(platform::Image* image, const std::string& atlasName,
                            const std::string& spriteName, bool setNativeSize) = 0;
    virtual void LoadTexture(platform::Image* image, const std::string& assetPath,
                             std::function<void()> callback) = 0;
};

// Small helpers that battle, screens and login share.
struct Utility {
    // --- Texts of level designs. "(3, -4)"; throws FormatError without such a pair.
    static Int2 Parse(std::string_view raw);
    // "RGBA(1, 0.5, 0, 1)"; white for anything else.
    static Colour ParseToColor(std::string_view raw);
    template <class... Args>
    static std::string FormatText(std::string_view text, const Args&... values) {
        return Format(text, values...);
    }

    // --- Ground and obstacles. Masks are of layers: terrain and colliders, terrain alone, the slots' layer.
    static constexpr uint32_t MASK_GROUND = 0x20100;
    static constexpr uint32_t MASK_WALL = 0x100;
    static constexpr uint32_t MASK_SLOT = 0x8;

    // 0 where there is nothing.
    static float SampleHeight(const Vec3& origin, uint32_t mask = MASK_GROUND);
    // True when there is a wall.
    static bool CheckCollisionWall(const Vec3& from, const Vec3& direction, float length,
                                   std::optional<RayHit>& hit);
    // True when the way is free: nothing there, or not closer than `radius`.
    static bool CheckCollision(const Vec3& from, const Vec3& direction, float radius, float length,
                               uint32_t layerMask, std::optional<RayHit>& hit);
    // True when a step from one point to the other is free and doesn't climb.
    static bool CheckCollision(const Vec3& from, const Vec3& to, const Vec3& direction,
                               std::optional<RayHit>* hit = nullptr);

    // --- Areas on the ground
    static bool IsPointIsInLine(const Vec3& point, const Vec3& p1, const Vec3& p2, double range);
    static bool IsPointInSphere(const IUtilityActor* dstActor, const Vec3& center, float radius,
                                bool ignoreHeight);
    static bool IsPointInDirRectangle(const Vec3& dstPoint, const Vec3& startPoint, const Vec3& normallizeDir,
                                      float length, float halfWidth, float deltHeight);
    // Within `angle` degrees to either side of the direction.
    static bool IsPointInFunShape(const IUtilityActor* dstActor, const Vec3& center,
                                  const Vec3& normallizeDir, float length, int angle, float deltHeight);

    // --- Pictures. Materials are shared: everything that uses them changes too.
    static void SetRenderQuene(SceneObject* obj, int renderQueue);
    static void ChangeRenderQuene(SceneObject* obj, int addRenderQueue);
    static std::shared_ptr<platform::Texture> CreateDyanmicAtlasRenderTexture(int width, int height);
    static void SetSpriteLoader(ISpriteLoader* loader);  // not owned; null for none
    static void LoadSprite(platform::Image* image, const std::string& atlasName,
                           const std::string& spriteName, bool setNativeSize = false);
    // The image is shown once it has its picture.
    static void LoadTexture(platform::Image* image, const std::string& address);

    // --- Paths and files
    static std::string StreamingAssetsPath();            // of the shipped files, for Http::Get
    static const std::string& PersistentDataPath();      // a folder that was found writable
    static std::string FixUrl(std::string_view url);     // blanks become %20
    static void EnsureDir(const std::string& filePath);  // makes the folder of this file
    static bool IsDirExist(const std::string& path);
    // False, with the reason in the log, when that fails.
    static bool Mkdir(const std::string& path);
    static bool WriteData(std::span<const uint8_t> data, const std::string& fileName);
    static std::string ReadData(const std::string& filePath);  // "" when there is no such file
    static std::string RemoveFileExtension(std::string_view path);

    // --- Device and publisher, as the login sends them
    static std::string GetChannelId();  // "0001" when the SDK refuses
    static std::string GetDeviceId();
    static std::string GetDeviceModel();
    static std::string GetDeviceName();
    static std::string GetSdkPlatformId();
    static std::string GetSdkDeviceId();
    static std::string GetSdkLanguage();
    static std::string GetSdkCountry();
    static std::string GetNetwork();
    static std::string GetDeviceModelName();
    static std::string GetSystemVersion();
    static std::string GetInviteCode();  // "" when the SDK refuses

    // --- Chance outside battles
    static std::shared_ptr<SystemContext>& GlobalContext();
    static URandom& GetRandom();
    // A certain thing draws no number; `randNum` is 0 then.
    static bool CheckProbability(float probability, float& randNum);
    // Letters and digits that nobody can guess.
    static std::string GenerateKey(int length);

    // --- Collections and described records
    // -1 when it isn't there. Throws for an empty list.
    template <class List, class T>
    static int IndexOf(const List& list, const T& value) {
        if (std::empty(list)) throw std::invalid_argument("Array is null or empty");
        const auto it = std::find(std::begin(list), std::end(list), value);
        return it == std::end(list) ? -1 : static_cast<int>(it - std::begin(list));
    }
    // A new map of the pairs for which the condition is false.
    template <class Map, class Condition>
    static Map RemoveAll(const Map& dictionary, Condition condition) {
        Map kept;
        for (const auto& pair : dictionary) {
            if (!condition(pair)) kept.insert(pair);
        }
        return kept;
    }
    // Nothing, with an error in the log, when the record describes no T of that name.
    template <class T, class Record>
    static std::optional<T> GetPropertyValue(const Record& record, std::string_view propertyName) {
        const Description description = Description::OfRecord(const_cast<Record&>(record));
        for (const Description::Entry& entry : description.Entries()) {
            if (entry.m_name == propertyName && entry.m_type == &FieldTypeOf<T>()) {
                return *static_cast<const T*>(entry.m_field);
            }
        }
        ReportError(Format("No such property: {0}", propertyName));
        return std::nullopt;
    }

    // --- One line for each effect that an ability triggers, while the settings' log switch is on. The
    // values fill the caller's `format` alone.
    template <class... Args>
    static void Log(const DebugLogger& log, const IUtilityActor* source, const IUtilityActor* target,
                    const IUtilityAbility* ability, std::string_view type, std::string_view format,
                    const Args&... args) {
        if (IsTraceOn()) log.Log(TraceHead(source, target, ability, type) + Format(format, args...));
    }

private:
    static void ReportError(std::string_view text);
    static bool IsTraceOn();
    static std::string TraceHead(const IUtilityActor* source, const IUtilityActor* target,
                                 const IUtilityAbility* ability, std::string_view type);
};

}  // namespace VelmorGames
