/*
 * Turns objects into one JSON tree and back, and moves its text to and from files. m_node is the
 * shared cursor: plain values go straight into it, while each nested object swaps in a node of its
 * own for as long as it is written or read. Nested objects carry a class name and an identifier,
 * from which the type resolver finds or makes the instance on reading. Repeated or cyclic objects
 * are cut short as references.
 */
#include "framework/mvvm/JsonStream.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <limits>
#include <system_error>
#include <utility>

#include "codec/Base64.h"
#include "framework/kernel/GameKernel.h"
#include "framework/mvvm/MVVMKernelExtensions.h"

namespace VelmorGames {

namespace {

// What every object inside begins with.
constexpr const char* TYPE = "TypeName";
constexpr const char* IDENTIFIER = "Identifier";
constexpr const char* IS_REFERENCE = "IsReference";

JsonValue Parts(std::initializer_list<std::pair<const char*, float>> parts) {
    JsonValue object;
    for (const auto& [name, value] : parts)
        object.Set(name, static_cast<double>(value));
    return object;
}

// Takes errno as it stands, so call it right after the failed operation, before anything else can
// change it.
std::system_error FileError(const std::string& filename) {
    return {errno, std::generic_category(), filename};
}

}  // namespace

// Only the view model's name counts. "UIShopViewModel" finds a controller whose class is
// "UIShopController", so the name is returned; "UIShopController" finds the same one, but the
// names are equal and the result is "".
std::string ViewModelResolver::GetType(std::string_view name) const {
    // A controller is registered under its view model's name and under its own.
    const auto controller = GameKernel::Container().Resolve<Controller>(std::string(name));
    return controller && controller->ClassName() != name ? std::string(name) : std::string();
}

// An existing view model is reused only if its class matches too, and ReadObject then reads the
// stored state into that very object. A name without a controller gives null instead of the
// exception from CreateViewModel.
std::shared_ptr<IUFSerializable> ViewModelResolver::CreateInstance(std::string_view name,
                                                                   const std::string& identifier) const {
    const std::shared_ptr<ViewModel> known = GameKernel::Container().Resolve<ViewModel>(identifier);
    if (known && known->ClassName() == name) return known;
    const std::string type = GetType(name);
    return type.empty() ? nullptr : CreateViewModel(type, identifier);
}

// A number outside int reads as 0 and does not wrap: 3000000000 gives 0.
int JsonStream::DeserializeInt(std::string_view name) const {
    const int64_t value = m_node[name].AsInt();
    const bool isInRange =
        value >= std::numeric_limits<int>::min() && value <= std::numeric_limits<int>::max();
    return isInRange ? static_cast<int>(value) : 0;
}

void JsonStream::SerializeVector2(std::string_view name, Vec2 value) {
    m_node.Set(name, Parts({{"x", value.x}, {"y", value.y}}));
}

void JsonStream::SerializeVector3(std::string_view name, const Vec3& value) {
    m_node.Set(name, Parts({{"x", value.x}, {"y", value.y}, {"z", value.z}}));
}

// The missing z reads as 0 and is dropped by Xy.
Vec2 JsonStream::DeserializeVector2(std::string_view name) const {
    return DeserializeVector3(name).Xy();
}

Vec3 JsonStream::DeserializeVector3(std::string_view name) const {
    const JsonValue& vector = m_node[name];
    const auto read = [&](std::string_view axis) { return static_cast<float>(vector[axis].AsFloat()); };
    return {read("x"), read("y"), read("z")};
}

void JsonStream::SerializeQuaternion(std::string_view name, const Quaternion& value) {
    m_node.Set(name, Parts({{"x", value.x}, {"y", value.y}, {"z", value.z}, {"w", value.w}}));
}

Quaternion JsonStream::DeserializeQuaternion(std::string_view name) const {
    const Vec3 axes = DeserializeVector3(name);
    return {axes.x, axes.y, axes.z, static_cast<float>(m_node[name]["w"].AsFloat())};
}

void JsonStream::SerializeColor(std::string_view name, const Colour& value) {
    m_node.Set(name, Parts({{"r", value.r}, {"g", value.g}, {"b", value.b}, {"a", value.a}}));
}

Colour JsonStream::DeserializeColor(std::string_view name) const {
    const JsonValue& colour = m_node[name];
    const auto read = [&](std::string_view part) { return static_cast<float>(colour[part].AsFloat()); };
    return {read("r"), read("g"), read("b"), read("a")};
}

void JsonStream::SerializeBytes(std::string_view name, const std::vector<uint8_t>& value) {
    m_node.Set(name, Codec::ToBase64(value));
}

std::vector<uint8_t> JsonStream::DeserializeBytes(std::string_view name) const {
    const Codec::Bytes bytes = Codec::FromBase64(m_node[name].AsText());
    return {bytes.begin(), bytes.end()};
}

// --- Objects inside

// Whatever is written or read while this lives is the inner object's.
class JsonStream::Inside {
public:
    // The outer node is kept here and put back by the destructor, also when an exception passes
    // through, so nested objects unwind in the order of the calls.
    Inside(JsonStream& stream, JsonValue node)
        : m_stream(stream), m_outer(std::exchange(stream.m_node, std::move(node))) {}
    ~Inside() { m_stream.m_node = std::move(m_outer); }
    Inside(const Inside&) = delete;
    Inside& operator=(const Inside&) = delete;

private:
    JsonStream& m_stream;
    JsonValue m_outer;
};

// Objects count as already written by address. Without UseReferences m_written holds just the
// chain of objects under way: one that contains itself ends in a reference, while one that appears
// twice side by side is written in full both times. With UseReferences the entry stays, so the
// second becomes a reference, also in later calls on this stream.
JsonValue JsonStream::WriteObject(const IUFSerializable& value) {
    const Inside inside(*this, JsonValue::FromObject({}));
    SerializeString(TYPE, TypeResolver->SetType(value.ClassName()));
    SerializeString(IDENTIFIER, value.Identifier());
    if (!DeepSerialize || std::find(m_written.begin(), m_written.end(), &value) != m_written.end()) {
        SerializeBool(IS_REFERENCE, true);
        return std::exchange(m_node, {});
    }
    m_written.push_back(&value);
    value.Write(*this);
    if (!UseReferences) m_written.pop_back();
    // The finished node is moved out before inside is destroyed and puts the outer one back.
    return std::exchange(m_node, {});
}

// Anything but a JSON object gives null. A reference is looked up among the known objects first;
// if it is not there, the resolver is asked for it as for a full object, and the result is
// remembered under its identifier.
std::shared_ptr<IUFSerializable> JsonStream::ReadObject(const JsonValue& json) {
    if (!json.IsObject()) return nullptr;
    const Inside inside(*this, json);
    const std::string identifier = DeserializeString(IDENTIFIER);
    const bool isReference = DeserializeBool(IS_REFERENCE);
    if (isReference) {
        const auto known = ReferenceObjects.find(identifier);
        if (known != ReferenceObjects.end()) return known->second;
    }
    const std::shared_ptr<IUFSerializable> object =
        TypeResolver->CreateInstance(DeserializeString(TYPE), identifier);
    if (!object) return nullptr;
    // Before it is read: what it holds may refer to it.
    ReferenceObjects[identifier] = object;
    // A reference has no state stored with it, so reading it would replace the object's values
    // with zeros and empty strings.
    if (!isReference) object->Read(*this);
    return object;
}

void JsonStream::SerializeObject(std::string_view name, const IUFSerializable& value) {
    // Finished before Set, because m_node is the inner object's until WriteObject returns.
    JsonValue written = WriteObject(value);
    m_node.Set(name, std::move(written));
}

// A null pointer keeps its place as an empty value, so the other objects keep their index.
void JsonStream::SerializeObjectArray(std::string_view name,
                                      const std::vector<std::shared_ptr<IUFSerializable>>& value) {
    JsonValue list = JsonValue::FromArray({});
    for (const std::shared_ptr<IUFSerializable>& object : value)
        list.Append(object ? WriteObject(*object) : JsonValue());
    m_node.Set(name, std::move(list));
}

std::shared_ptr<IUFSerializable> JsonStream::DeserializeObject(std::string_view name) {
    return ReadObject(JsonValue(m_node[name]));
}

std::vector<std::shared_ptr<IUFSerializable>> JsonStream::DeserializeObjectArray(std::string_view name) {
    std::vector<std::shared_ptr<IUFSerializable>> objects;
    // Held by value, since ReadObject swaps m_node while the loop is still going through the
    // items.
    const JsonValue list = m_node[name];
    for (const JsonValue& item : list.Items())
        objects.push_back(ReadObject(item));
    return objects;
}

std::shared_ptr<ViewModel> ISerializerStream::DeserializeViewModel(std::string_view name) {
    return std::dynamic_pointer_cast<ViewModel>(DeserializeObject(name));
}

// Items that are null or no view models stay in the list as null, so positions match the stored
// array.
std::vector<std::shared_ptr<ViewModel>> ISerializerStream::DeserializeViewModelArray(std::string_view name) {
    std::vector<std::shared_ptr<ViewModel>> viewModels;
    for (const std::shared_ptr<IUFSerializable>& object : DeserializeObjectArray(name))
        viewModels.push_back(std::dynamic_pointer_cast<ViewModel>(object));
    return viewModels;
}

// --- Files

void FileSerializerStorage::Load(ISerializerStream& stream) {
    // Binary mode keeps the bytes as they are, without translating line ends.
    std::ifstream file(Filename, std::ios::binary);
    if (!file) throw FileError(Filename);
    stream.Load(std::string(std::istreambuf_iterator<char>(file), {}));
}

// The flush brings out write errors here, where they can be thrown; the destructor would swallow
// them. A file that did not open fails the same check, as nothing can be written to it.
void FileSerializerStorage::Save(const ISerializerStream& stream) {
    std::ofstream file(Filename, std::ios::binary | std::ios::trunc);
    if (!(file << stream.Save()).flush()) throw FileError(Filename);
}

}  // namespace VelmorGames
