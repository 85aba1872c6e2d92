#include "framework/mvvm/JsonStream.h"

#include <fstream>
#include <iterator>
#include <limits>
#include <system_error>

#include "codec/Base64.h"
#include "framework/kernel/GameKernel.h"
#include "framework/mvvm/MVVMKernelExtensions.h"

namespace VelmorGames {

namespace {

constexpr const char* TYPE = "TypeName";

JsonValue Parts(std::initializer_list<std::pair<const char*, float>> parts) {
    JsonValue object;
    for (const auto& [name, value] : parts)
        object.Set(name, static_cast<double>(value));
    return object;
}

JsonValue WriteViewModel(const ViewModel& viewModel) {
    JsonStream inner;
    inner.SerializeString(TYPE, viewModel.ClassName());
    viewModel.Write(inner);
    return JsonValue::Parse(inner.Save());
}

std::system_error FileError(const std::string& filename) {
    return {errno, std::generic_category(), filename};
}

}  // namespace

std::shared_ptr<ViewModel> ViewModelResolver::CreateInstance(std::string_view className,
                                                             const std::string& identifier) const {
    const std::shared_ptr<ViewModel> known = GameKernel::Container().Resolve<ViewModel>(identifier);
    return known && known->ClassName() == className ? known : CreateViewModel(className, identifier);
}

std::shared_ptr<ViewModel> JsonStream::ReadViewModel(const JsonValue& json) const {
    if (!json.IsObject()) return nullptr;
    JsonStream inner;
    inner.TypeResolver = TypeResolver;
    inner.Load(json.Write());
    const std::shared_ptr<ViewModel> viewModel =
        TypeResolver->CreateInstance(inner.DeserializeString(TYPE), inner.DeserializeString("Identifier"));
    if (viewModel) viewModel->Read(inner);
    return viewModel;
}

int JsonStream::DeserializeInt(std::string_view name) const {
    const int64_t value = m_root[name].AsInt();
    const bool isInRange =
        value >= std::numeric_limits<int>::min() && value <= std::numeric_limits<int>::max();
    return isInRange ? static_cast<int>(value) : 0;
}

void JsonStream::SerializeVector2(std::string_view name, Vec2 value) {
    m_root.Set(name, Parts({{"x", value.x}, {"y", value.y}}));
}

void JsonStream::SerializeVector3(std::string_view name, const Vec3& value) {
    m_root.Set(name, Parts({{"x", value.x}, {"y", value.y}, {"z", value.z}}));
}

Vec2 JsonStream::DeserializeVector2(std::string_view name) const {
    return DeserializeVector3(name).Xy();
}

Vec3 JsonStream::DeserializeVector3(std::string_view name) const {
    const JsonValue& vector = m_root[name];
    const auto read = [&](std::string_view axis) { return static_cast<float>(vector[axis].AsFloat()); };
    return {read("x"), read("y"), read("z")};
}

void JsonStream::SerializeQuaternion(std::string_view name, const Quaternion& value) {
    m_root.Set(name, Parts({{"x", value.x}, {"y", value.y}, {"z", value.z}, {"w", value.w}}));
}

Quaternion JsonStream::DeserializeQuaternion(std::string_view name) const {
    const Vec3 axes = DeserializeVector3(name);
    return {axes.x, axes.y, axes.z, static_cast<float>(m_root[name]["w"].AsFloat())};
}

void JsonStream::SerializeColor(std::string_view name, const Colour& value) {
    m_root.Set(name, Parts({{"r", value.r}, {"g", value.g}, {"b", value.b}, {"a", value.a}}));
}

Colour JsonStream::DeserializeColor(std::string_view name) const {
    const JsonValue& colour = m_root[name];
    const auto read = [&](std::string_view part) { return static_cast<float>(colour[part].AsFloat()); };
    return {read("r"), read("g"), read("b"), read("a")};
}

void JsonStream::SerializeBytes(std::string_view name, const std::vector<uint8_t>& value) {
    m_root.Set(name, Codec::ToBase64(value));
}

std::vector<uint8_t> JsonStream::DeserializeBytes(std::string_view name) const {
    const Codec::Bytes bytes = Codec::FromBase64(m_root[name].AsText());
    return {bytes.begin(), bytes.end()};
}

void JsonStream::SerializeObject(std::string_view name, const ViewModel& value) {
    m_root.Set(name, WriteViewModel(value));
}

void JsonStream::SerializeObjectArray(std::string_view name,
                                      const std::vector<std::shared_ptr<ViewModel>>& value) {
    JsonValue list = JsonValue::FromArray({});
    for (const std::shared_ptr<ViewModel>& viewModel : value)
        list.Append(WriteViewModel(*viewModel));
    m_root.Set(name, std::move(list));
}

std::shared_ptr<ViewModel> JsonStream::DeserializeViewModel(std::string_view name) const {
    return ReadViewModel(m_root[name]);
}

std::vector<std::shared_ptr<ViewModel>> JsonStream::DeserializeViewModelArray(std::string_view name) const {
    std::vector<std::shared_ptr<ViewModel>> viewModels;
    for (const JsonValue& item : m_root[name].Items())
        viewModels.push_back(ReadViewModel(item));
    return viewModels;
}

// --- Files

void FileSerializerStorage::Load(ISerializerStream& stream) {
    std::ifstream file(Filename, std::ios::binary);
    if (!file) throw FileError(Filename);
    stream.Load(std::string(std::istreambuf_iterator<char>(file), {}));
}

void FileSerializerStorage::Save(const ISerializerStream& stream) {
    std::ofstream file(Filename, std::ios::binary | std::ios::trunc);
    if (!(file << stream.Save()).flush()) throw FileError(Filename);
}

}  // namespace VelmorGames
