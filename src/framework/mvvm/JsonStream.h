#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/mvvm/Serializable.h"
#include "framework/util/ClassRegistry.h"
#include "platform/data/JsonValue.h"
#include "platform/math/Colour.h"
#include "platform/math/Quaternion.h"
#include "platform/math/Vec.h"

namespace VelmorGames {

class ViewModel;

// Values by name, as an object writes its state.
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
    virtual void SerializeObject(std::string_view name, const IUFSerializable& value) = 0;
    virtual void SerializeObjectArray(std::string_view name,
                                      const std::vector<std::shared_ptr<IUFSerializable>>& value) = 0;
    template <class T>
    void SerializeArray(std::string_view name, const std::vector<std::shared_ptr<T>>& value) {
        SerializeObjectArray(name, {value.begin(), value.end()});
    }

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
    // Null when there was none, or none that can be made.
    virtual std::shared_ptr<IUFSerializable> DeserializeObject(std::string_view name) = 0;
    virtual std::vector<std::shared_ptr<IUFSerializable>> DeserializeObjectArray(std::string_view name) = 0;
    // The same for view models; null for anything else.
    std::shared_ptr<ViewModel> DeserializeViewModel(std::string_view name);
    std::vector<std::shared_ptr<ViewModel>> DeserializeViewModelArray(std::string_view name);

    virtual std::string Save() const = 0;
    // Throws FormatError, with nothing changed, for what the stream can't read.
    virtual void Load(std::string_view bytes) = 0;
};

// Finds or makes the objects that a stream names. A class is known by its name at run time.
class ITypeResolver {
public:
    virtual ~ITypeResolver() = default;
    // The class that a stored name stands for; "" for one that can't be made.
    virtual std::string GetType(std::string_view name) const = 0;
    // The name to store for a class.
    virtual std::string SetType(std::string_view className) const { return std::string(className); }
    // Null for an unknown name.
    virtual std::shared_ptr<IUFSerializable> CreateInstance(std::string_view name,
                                                            const std::string& identifier) const = 0;
};
// View models: the one that the container has under the identifier, else a new one of its controller.
class ViewModelResolver : public ITypeResolver {
public:
    std::string GetType(std::string_view name) const override;
    std::shared_ptr<IUFSerializable> CreateInstance(std::string_view name,
                                                    const std::string& identifier) const override;
};
// New objects of the classes that it was given.
class DefaultTypeResolver : public ITypeResolver {
public:
    template <class T>
    void Add() {
        m_types.Add<T>();
    }
    std::string GetType(std::string_view name) const override {
        return m_types.Contains(name) ? std::string(name) : std::string();
    }
    std::shared_ptr<IUFSerializable> CreateInstance(std::string_view name,
                                                    const std::string& /*identifier*/) const override {
        return m_types.Create(name);
    }

private:
    ClassRegistry<IUFSerializable> m_types{"serialized"};
};

// As one JSON object.
class JsonStream : public ISerializerStream {
public:
    std::shared_ptr<const ITypeResolver> TypeResolver = std::make_shared<ViewModelResolver>();
    // Objects inside are written with their state. Otherwise only which ones they are.
    bool DeepSerialize = false;
    // An object that comes again is written as a reference to the first. Objects are told apart by their
    // identifiers then.
    bool UseReferences = false;
    // What references are read as, by identifier. Objects that were read join by themselves.
    std::map<std::string, std::shared_ptr<IUFSerializable>> ReferenceObjects;

    void SerializeInt(std::string_view name, int value) override { m_node.Set(name, value); }
    void SerializeBool(std::string_view name, bool value) override { m_node.Set(name, value); }
    void SerializeString(std::string_view name, std::string_view value) override { m_node.Set(name, value); }
    void SerializeFloat(std::string_view name, float value) override {
        m_node.Set(name, static_cast<double>(value));
    }
    void SerializeDouble(std::string_view name, double value) override { m_node.Set(name, value); }
    void SerializeVector2(std::string_view name, platform::Vec2 value) override;
    void SerializeVector3(std::string_view name, const platform::Vec3& value) override;
    void SerializeQuaternion(std::string_view name, const platform::Quaternion& value) override;
    void SerializeColor(std::string_view name, const platform::Colour& value) override;
    void SerializeBytes(std::string_view name, const std::vector<uint8_t>& value) override;
    void SerializeObject(std::string_view name, const IUFSerializable& value) override;
    void SerializeObjectArray(std::string_view name,
                              const std::vector<std::shared_ptr<IUFSerializable>>& value) override;

    int DeserializeInt(std::string_view name) const override;
    bool DeserializeBool(std::string_view name) const override { return m_node[name].AsBool(); }
    std::string DeserializeString(std::string_view name) const override { return m_node[name].AsText(); }
    float DeserializeFloat(std::string_view name) const override {
        return static_cast<float>(m_node[name].AsFloat());
    }
    double DeserializeDouble(std::string_view name) const override { return m_node[name].AsFloat(); }
    platform::Vec2 DeserializeVector2(std::string_view name) const override;
    platform::Vec3 DeserializeVector3(std::string_view name) const override;
    platform::Quaternion DeserializeQuaternion(std::string_view name) const override;
    platform::Colour DeserializeColor(std::string_view name) const override;
    std::vector<uint8_t> DeserializeBytes(std::string_view name) const override;
    std::shared_ptr<IUFSerializable> DeserializeObject(std::string_view name) override;
    std::vector<std::shared_ptr<IUFSerializable>> DeserializeObjectArray(std::string_view name) override;

    std::string Save() const override { return m_node.Write(); }
    void Load(std::string_view bytes) override { m_node = platform::JsonValue::Parse(bytes); }

private:
    class Inside;
    platform::JsonValue WriteObject(const IUFSerializable& value);
    std::shared_ptr<IUFSerializable> ReadObject(const platform::JsonValue& json);

    // The object being written or read: the whole one, or one inside.
    platform::JsonValue m_node = platform::JsonValue::FromObject({});
    // Those under way, and with UseReferences all that were written.
    std::vector<const IUFSerializable*> m_written;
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
