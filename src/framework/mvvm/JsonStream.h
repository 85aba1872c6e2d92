#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/data/JsonValue.h"
#include "platform/math/Colour.h"
#include "platform/math/Quaternion.h"
#include "platform/math/Vec.h"

namespace VelmorGames {

class ViewModel;

// Values by name, as a view model writes its state.
class ISerializerStream {
public:
    virtual ~ISerializerStream() = default;
    virtual void SerializeInt(std::string_view name, int value) = 0;
    virtual void SerializeBool(std::string_view name, bool value) = 0;
    virtual void SerializeString(std::string_view name, std::string_view value) = 0;
    virtual void SerializeFloat(std::string_view name, float value) = 0;
    virtual void SerializeDouble(std::string_view name, double value) = 0;
    virtual void SerializeVector2(std::string_view name, platform::Vec2 value) = 0;
    virtual void SerializeVector3(std::string_view name, const platform::Vec3& value) = 0;
    virtual void SerializeQuaternion(std::string_view name, const platform::Quaternion& value) = 0;
    virtual void SerializeColor(std::string_view name, const platform::Colour& value) = 0;
    virtual void SerializeBytes(std::string_view name, const std::vector<uint8_t>& value) = 0;
    virtual void SerializeObject(std::string_view name, const ViewModel& value) = 0;
    virtual void SerializeObjectArray(std::string_view name,
                                      const std::vector<std::shared_ptr<ViewModel>>& value) = 0;

    // A missing member reads as 0, false or "".
    virtual int DeserializeInt(std::string_view name) const = 0;
    virtual bool DeserializeBool(std::string_view name) const = 0;
    virtual std::string DeserializeString(std::string_view name) const = 0;
    virtual float DeserializeFloat(std::string_view name) const = 0;
    virtual double DeserializeDouble(std::string_view name) const = 0;
    virtual platform::Vec2 DeserializeVector2(std::string_view name) const = 0;
    virtual platform::Vec3 DeserializeVector3(std::string_view name) const = 0;
    virtual platform::Quaternion DeserializeQuaternion(std::string_view name) const = 0;
    virtual platform::Colour DeserializeColor(std::string_view name) const = 0;
    virtual std::vector<uint8_t> DeserializeBytes(std::string_view name) const = 0;
    // Null when there was none.
    virtual std::shared_ptr<ViewModel> DeserializeViewModel(std::string_view name) const = 0;
    virtual std::vector<std::shared_ptr<ViewModel>> DeserializeViewModelArray(
        std::string_view name) const = 0;

    virtual std::string Save() const = 0;
    // Throws FormatError, with nothing changed, for what the stream can't read.
    virtual void Load(std::string_view bytes) = 0;
};

// Finds or makes the view models that a stream names.
class ITypeResolver {
public:
    virtual ~ITypeResolver() = default;
    virtual std::shared_ptr<ViewModel> CreateInstance(std::string_view className,
                                                      const std::string& identifier) const = 0;
};
// The one that the container has under the identifier, else a new one of its controller.
class ViewModelResolver : public ITypeResolver {
public:
    std::shared_ptr<ViewModel> CreateInstance(std::string_view className,
                                              const std::string& identifier) const override;
};

// As one JSON object.
class JsonStream : public ISerializerStream {
public:
    // Also for the objects inside.
    std::shared_ptr<const ITypeResolver> TypeResolver = std::make_shared<ViewModelResolver>();

    void SerializeInt(std::string_view name, int value) override { m_root.Set(name, value); }
    void SerializeBool(std::string_view name, bool value) override { m_root.Set(name, value); }
    void SerializeString(std::string_view name, std::string_view value) override { m_root.Set(name, value); }
    void SerializeFloat(std::string_view name, float value) override {
        m_root.Set(name, static_cast<double>(value));
    }
    void SerializeDouble(std::string_view name, double value) override { m_root.Set(name, value); }
    void SerializeVector2(std::string_view name, platform::Vec2 value) override;
    void SerializeVector3(std::string_view name, const platform::Vec3& value) override;
    void SerializeQuaternion(std::string_view name, const platform::Quaternion& value) override;
    void SerializeColor(std::string_view name, const platform::Colour& value) override;
    void SerializeBytes(std::string_view name, const std::vector<uint8_t>& value) override;
    void SerializeObject(std::string_view name, const ViewModel& value) override;
    void SerializeObjectArray(std::string_view name,
                              const std::vector<std::shared_ptr<ViewModel>>& value) override;

    int DeserializeInt(std::string_view name) const override;
    bool DeserializeBool(std::string_view name) const override { return m_root[name].AsBool(); }
    std::string DeserializeString(std::string_view name) const override { return m_root[name].AsText(); }
    float DeserializeFloat(std::string_view name) const override {
        return static_cast<float>(m_root[name].AsFloat());
    }
    double DeserializeDouble(std::string_view name) const override { return m_root[name].AsFloat(); }
    platform::Vec2 DeserializeVector2(std::string_view name) const override;
    platform::Vec3 DeserializeVector3(std::string_view name) const override;
    platform::Quaternion DeserializeQuaternion(std::string_view name) const override;
    platform::Colour DeserializeColor(std::string_view name) const override;
    std::vector<uint8_t> DeserializeBytes(std::string_view name) const override;
    std::shared_ptr<ViewModel> DeserializeViewModel(std::string_view name) const override;
    std::vector<std::shared_ptr<ViewModel>> DeserializeViewModelArray(std::string_view name) const override;

    std::string Save() const override { return m_root.Write(); }
    void Load(std::string_view bytes) override { m_root = platform::JsonValue::Parse(bytes); }

private:
    std::shared_ptr<ViewModel> ReadViewModel(const platform::JsonValue& json) const;

    platform::JsonValue m_root = platform::JsonValue::FromObject({});
};

// Where a stream's bytes go and come from.
class ISerializerStorage {
public:
    virtual ~ISerializerStorage() = default;
    virtual void Load(ISerializerStream& stream) = 0;
    virtual void Save(const ISerializerStream& stream) = 0;
};

class StringSerializerStorage : public ISerializerStorage {
public:
    std::string Result;
    void Load(ISerializerStream& stream) override { stream.Load(Result); }
    void Save(const ISerializerStream& stream) override { Result = stream.Save(); }
};

// Throws std::system_error when the file can't be read or written.
class FileSerializerStorage : public ISerializerStorage {
public:
    explicit FileSerializerStorage(std::string filename) : Filename(std::move(filename)) {}
    std::string Filename;
    void Load(ISerializerStream& stream) override;
    void Save(const ISerializerStream& stream) override;
};

}  // namespace VelmorGames
