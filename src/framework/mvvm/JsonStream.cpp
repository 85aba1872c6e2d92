#include "framework/mvvm/JsonStream.h"

#include <limits>

namespace VelmorGames {

using platform::JsonValue;
using platform::Vec2;
using platform::Vec3;

int JsonStream::DeserializeInt(std::string_view name) const {
    const int64_t value = m_root[name].AsInt();
    const bool isInRange =
        value >= std::numeric_limits<int>::min() && value <= std::numeric_limits<int>::max();
    return isInRange ? static_cast<int>(value) : 0;
}

void JsonStream::SerializeVector2(std::string_view name, Vec2 value) {
    JsonValue vector;
    vector.Set("x", static_cast<double>(value.x)).Set("y", static_cast<double>(value.y));
    m_root.Set(name, std::move(vector));
}

void JsonStream::SerializeVector3(std::string_view name, const Vec3& value) {
    JsonValue vector;
    vector.Set("x", static_cast<double>(value.x)).Set("y", static_cast<double>(value.y));
    vector.Set("z", static_cast<double>(value.z));
    m_root.Set(name, std::move(vector));
}

Vec2 JsonStream::DeserializeVector2(std::string_view name) const {
    return DeserializeVector3(name).Xy();
}

Vec3 JsonStream::DeserializeVector3(std::string_view name) const {
    const JsonValue& vector = m_root[name];
    const auto read = [&](std::string_view axis) { return static_cast<float>(vector[axis].AsFloat()); };
    return {read("x"), read("y"), read("z")};
}

}  // namespace VelmorGames
