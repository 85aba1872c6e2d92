// protoc-gen-records: writes the game's records from the schema.
//
// For each schema file, a header with plain structs and a source with their field
// tables; for all of them together, the list of messages and that of table assets.

#include <google/protobuf/compiler/code_generator.h>
#include <google/protobuf/compiler/plugin.h>
#include <google/protobuf/descriptor.h>
#include <google/protobuf/io/zero_copy_stream.h>

#include <algorithm>
#include <map>
#include <memory>
#include <set>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

#include "options.pb.h"

namespace {

using google::protobuf::Descriptor;
using google::protobuf::EnumDescriptor;
using google::protobuf::EnumValueDescriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::FileDescriptor;

// Replaces each place where what stands. The search goes on behind the inserted text, so a
// replacement may hold what it replaces without an endless loop; what must not be empty.
std::string Replace(std::string text, const std::string& what, const std::string& with) {
    for (size_t at = 0; (at = text.find(what, at)) != std::string::npos; at += with.size()) {
        text.replace(at, what.size(), with);
    }
    return text;
}

// The package alone parts tables from messages; the namespace, the extension store and the
// registry key of a record hang on it.
bool IsTable(const FileDescriptor* file) {
    return file->package() == "tables";
}

std::string SpaceOf(const FileDescriptor* file) {
    return IsTable(file) ? "Template" : "Protocol";
}

std::string HeaderOf(const FileDescriptor* file) {
    // tables/Heros.proto becomes tables/Heros.h, both as the name of the output and in the
    // includes.
    return Replace(file->name(), ".proto", ".h");
}

template <class D>
std::string SchemaName(const D* descriptor) {
    // Cuts off the package and its dot: tables.Hero.Skill loses 7 letters and gives Hero.Skill.
    // Without a package the first letter of each name would go instead, so each file needs one.
    return descriptor->full_name().substr(descriptor->file()->package().size() + 1);
}

// Nested types stand beside their record, which has an alias for each: inside it, they
// would still lack their initial values where its members need them.
template <class D>
std::string CppName(const D* descriptor) {
    return Replace(SchemaName(descriptor), ".", "_");
}

// Only the first letter changes: playerId becomes PlayerId. WriteMember and the offsetof in
// WriteRecordTable both take the name from here, so that they agree.
std::string MemberName(const FieldDescriptor* field) {
    std::string name = field->name();
    name[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(name[0])));
    return name;
}

// An option can give a value another name in C++; the enum table then carries that name too.
std::string MemberName(const EnumValueDescriptor* value) {
    const auto& options = value->options();
    return options.HasExtension(schema::cpp_name) ? options.GetExtension(schema::cpp_name) : value->name();
}

// No copy is made: the reference points into the options, or to the default if the option is
// unset.
const std::string& TableOf(const Descriptor* record) {
    return record->options().GetExtension(schema::table);
}

// The list message of a table asset only serves to write its content.
bool IsAssetList(const Descriptor* message) {
    if (!IsTable(message->file())) return false;
    for (int i = 0; i < message->file()->message_type_count(); ++i) {
        // If a record names HerosConfig as its table, the message HerosConfig of the same file is
        // the list, and RecordsOf leaves it out.
        if (TableOf(message->file()->message_type(i)) == message->name()) return true;
    }
    return false;
}

// Ends the generation: GenerateAll catches the exception and hands its text to protoc, with the
// full name to find the field by.
[[noreturn]] void Fail(const FieldDescriptor* field, const std::string& why) {
    throw std::runtime_error(field->full_name() + ": " + why);
}

// protoc's kinds of field, as the codec knows them.
struct Kind {
    // The name of a member of Codec::FieldKind, for the field table.
    const char* m_kind;
    std::string m_type;
    // What follows the member's name, its equals sign included; lists and records don't use it.
    const char* m_initial;
};

// Decides both the C++ type of a field and its kind in the table, so that the two can't drift
// apart. A type without a case here stops the generation.
Kind KindOf(const FieldDescriptor* field) {
    switch (field->type()) {
        case FieldDescriptor::TYPE_INT32:
            return {"Int32", "int32_t", " = 0"};
        case FieldDescriptor::TYPE_INT64:
            return {"Int64", "int64_t", " = 0"};
        case FieldDescriptor::TYPE_UINT64:
            return {"UInt64", "uint64_t", " = 0"};
        case FieldDescriptor::TYPE_BOOL:
            return {"Bool", "bool", " = false"};
        case FieldDescriptor::TYPE_DOUBLE:
            return {"Double", "double", " = 0"};
        case FieldDescriptor::TYPE_STRING:
            // A text with a default starts as the empty one, and LabelOf labels it Default unless
            // it is required; without a default it starts from {}. In a list, each element is a
            // plain string.
            return {"Text", field->is_repeated() ? "std::string" : "Codec::Text",
                    field->has_default_value() ? " = \"\"" : "{}"};
        case FieldDescriptor::TYPE_BYTES:
            return {"Bytes", "Codec::Optional<Codec::Bytes>", "{}"};
        case FieldDescriptor::TYPE_ENUM:
            // Starts at number 0, whether or not the enum has a member for it.
            return {"Enum", CppName(field->enum_type()), " = {}"};
        case FieldDescriptor::TYPE_MESSAGE:
            return {"Record", CppName(field->message_type()), ""};
        default:
            Fail(field, "the codec has no fields of this type");
    }
}

void Check(const FieldDescriptor* field) {
    const bool isListable = field->type() != FieldDescriptor::TYPE_BOOL &&
                            field->type() != FieldDescriptor::TYPE_BYTES &&
                            field->type() != FieldDescriptor::TYPE_ENUM;
    if (field->is_repeated() && !isListable) Fail(field, "the codec has no lists of this type");
    if (field->is_packed()) Fail(field, "lists are never written packed");
    // An explicit default passes only for int32, bool and the text types, and only if it is 0,
    // false or empty: a default of 5 fails, and so does one of an int64, a double or an enum, even
    // if it is zero.
    const bool isZero =
        !field->has_default_value() ||
        (field->cpp_type() == FieldDescriptor::CPPTYPE_INT32 && field->default_value_int32() == 0) ||
        (field->cpp_type() == FieldDescriptor::CPPTYPE_BOOL && !field->default_value_bool()) ||
        (field->cpp_type() == FieldDescriptor::CPPTYPE_STRING && field->default_value_string().empty());
    if (!isZero) Fail(field, "only zero and the empty text can be defaults");
}

// The records of a file, nested ones included, each after those that it holds.
class RecordsOf {
public:
    explicit RecordsOf(const FileDescriptor* file) : m_file(file) {
        for (int i = 0; i < file->message_type_count(); ++i)
            Add(file->message_type(i));
    }

    auto begin() const { return m_records.begin(); }
    auto end() const { return m_records.end(); }

private:
    // Goes depth first and lists a record only after those it needs, so that each struct is
    // complete where another uses it. If A holds B and C, and both hold D, the order is D, B, C,
    // A.
    void Add(const Descriptor* record) {
        const bool isKnown = std::find(m_records.begin(), m_records.end(), record) != m_records.end();
        if (isKnown || record->file() != m_file || IsAssetList(record)) return;
        // A record that is still open has been reached from itself: if A holds B and B holds A,
        // the second Add of A ends here. This goes for lists too, and for a nested record that
        // holds its outer one.
        if (!m_open.insert(record).second) {
            throw std::runtime_error(record->full_name() + ": records can't hold themselves");
        }
        // Nested records go first even if no field holds them, as the outer struct has an alias
        // for each.
        for (int i = 0; i < record->nested_type_count(); ++i)
            Add(record->nested_type(i));
        for (int i = 0; i < record->field_count(); ++i) {
            if (const Descriptor* held = record->field(i)->message_type()) Add(held);
        }
        m_open.erase(record);
        m_records.push_back(record);
    }

    const FileDescriptor* m_file;
    std::vector<const Descriptor*> m_records;
    std::set<const Descriptor*> m_open;
};

// Enums of the file itself, then those inside its records. Enums nested in an asset list are left
// out with the list.
std::vector<const EnumDescriptor*> EnumsOf(const FileDescriptor* file) {
    std::vector<const EnumDescriptor*> enums;
    for (int i = 0; i < file->enum_type_count(); ++i)
        enums.push_back(file->enum_type(i));
    for (const Descriptor* record : RecordsOf(file)) {
        for (int i = 0; i < record->enum_type_count(); ++i)
            enums.push_back(record->enum_type(i));
    }
    return enums;
}

class Writer {
public:
    // One line, indented.
    template <class... Parts>
    void Line(const Parts&... parts) {
        if constexpr (sizeof...(parts) > 0) {
            m_text << std::string(m_depth * 4, ' ');
            (m_text << ... << parts);
        }
        m_text << '\n';
    }
    // In and Out must be paired: the depth is unsigned, and going below zero would wrap it to a
    // huge indentation.
    void In() { ++m_depth; }
    void Out() { --m_depth; }
    std::string Text() const { return m_text.str(); }

    template <class D>
    void Comment(const D* descriptor) {
        google::protobuf::SourceLocation location;
        if (!descriptor->GetSourceLocation(&location)) return;
        std::istringstream lines(location.leading_comments + location.trailing_comments);
        // The schema's comment keeps the space behind its slashes, so none is added here.
        for (std::string line; std::getline(lines, line);)
            Line("//", line);
    }

private:
    std::ostringstream m_text;
    size_t m_depth = 0;
};

void WriteEnum(Writer& out, const EnumDescriptor* type) {
    out.Comment(type);
    out.Line("enum class ", CppName(type), " : int32_t {");
    out.In();
    for (int i = 0; i < type->value_count(); ++i) {
        out.Line(MemberName(type->value(i)), " = ", type->value(i)->number(), ",");
    }
    out.Out();
    out.Line("};");
}

// A single int32 named level gives int32_t Level = 0; and a repeated one gives a vector of
// int32_t. A single record is wrapped in an Optional, so that it can be absent.
void WriteMember(Writer& out, const FieldDescriptor* field) {
    Check(field);
    out.Comment(field);
    const Kind kind = KindOf(field);
    const std::string& type = kind.m_type;
    if (field->is_repeated()) {
        out.Line("std::vector<", type, "> ", MemberName(field), "{};");
    } else if (field->type() == FieldDescriptor::TYPE_MESSAGE) {
        out.Line("Codec::Optional<", type, "> ", MemberName(field), "{};");
    } else {
        out.Line(type, " ", MemberName(field), kind.m_initial, ";");
    }
}

void WriteStruct(Writer& out, const Descriptor* record) {
    const auto& options = record->options();
    out.Comment(record);
    out.Line("struct ", CppName(record), " {");
    out.In();
    out.Line("static const Codec::RecordType RECORD_TYPE;");
    out.Line("using SchemaRecord = ", CppName(record), ";");
    if (options.HasExtension(schema::message_id)) {
        out.Line("static constexpr int32_t MESSAGE_ID = ", options.GetExtension(schema::message_id), ";");
    }
    // With these aliases, Hero::Skill means Hero_Skill, so code can name a nested type as the
    // schema does.
    for (int i = 0; i < record->enum_type_count(); ++i) {
        out.Line("using ", record->enum_type(i)->name(), " = ", CppName(record->enum_type(i)), ";");
    }
    for (int i = 0; i < record->nested_type_count(); ++i) {
        out.Line("using ", record->nested_type(i)->name(), " = ", CppName(record->nested_type(i)), ";");
    }
    out.Line();
    for (int i = 0; i < record->field_count(); ++i)
        WriteMember(out, record->field(i));
    if (record->field_count() > 0) out.Line();
    if (IsTable(record->file())) {
        if (options.HasExtension(schema::key)) {
            // The option's text goes into the code as it stands but for its dots, so it must use
            // the C++ member names: Base.Id gives Base->Id, which reaches through the Optional
            // around a record.
            out.Line("int32_t RegistryKey() const { return ",
                     Replace(options.GetExtension(schema::key), ".", "->"), "; }");
        }
        out.Line("void Init() {}");
    } else {
        // WriteRecordTable takes the offset of this member, so both places must keep the same name
        // and the same condition.
        out.Line("Codec::ExtensionStore Extensions{};");
        out.Line(
            "std::string* GetExtensionObject(bool createIfMissing) { return Extensions.Get(createIfMissing); "
            "}");
    }
    // Compares by way of RECORD_TYPE, so a new field needs no code of its own here.
    out.Line("friend bool operator==(const ", CppName(record), "& a, const ", CppName(record),
             "& b) { return Codec::AreEqual(RECORD_TYPE, &a, &b); }");
    out.Out();
    out.Line("};");
}

std::string Header(const FileDescriptor* file) {
    Writer out;
    out.Line("// Made from ", file->name(), ".");
    out.Line("#pragma once");
    out.Line();
    out.Line("#include \"codec/Record.h\"");
    for (int i = 0; i < file->dependency_count(); ++i) {
        // Imports of another package, such as that of the options, get no include, so a record can
        // only hold types of its own package.
        if (file->dependency(i)->package() == file->package()) {
            out.Line("#include \"", HeaderOf(file->dependency(i)), "\"");
        }
    }
    out.Line();
    out.Line("namespace VelmorGames::", SpaceOf(file), " {");
    out.Line();
    for (const EnumDescriptor* type : EnumsOf(file)) {
        WriteEnum(out, type);
        out.Line();
    }
    for (const Descriptor* record : RecordsOf(file)) {
        WriteStruct(out, record);
        out.Line();
    }
    // The overloads lead from an enum's C++ type to its table; the table itself stands in the
    // source.
    for (const EnumDescriptor* type : EnumsOf(file)) {
        out.Line("extern const Codec::EnumType ", CppName(type), "_ENUM;");
        out.Line("inline const Codec::EnumType& GetEnumType(", CppName(type), ") { return ", CppName(type),
                 "_ENUM; }");
    }
    out.Line();
    out.Line("}  // namespace VelmorGames::", SpaceOf(file));
    return out.Text();
}

void WriteEnumTable(Writer& out, const EnumDescriptor* type) {
    // Sorted by number, with one entry for each: if two names share a number, emplace keeps the
    // first and the later one is missing from the table.
    std::map<int, const EnumValueDescriptor*> members;
    for (int i = 0; i < type->value_count(); ++i)
        members.emplace(type->value(i)->number(), type->value(i));
    out.Line("constexpr Codec::EnumMember ", CppName(type), "_MEMBERS[] = {");
    for (const auto& [number, value] : members)
        out.Line("    {\"", MemberName(value), "\", ", number, "},");
    out.Line("};");
    // constinit makes the compiler refuse a table that would need code at start-up, so the tables
    // can be used before main.
    out.Line("constinit const Codec::EnumType ", CppName(type), "_ENUM = {\"", SchemaName(type), "\", ",
             CppName(type), "_MEMBERS};");
}

// The order counts: a list is a list whatever else it is, and only a text that isn't required can
// be Default. An optional int32 with a default of 0 is still Optional.
std::string LabelOf(const FieldDescriptor* field) {
    if (field->is_repeated()) return "List";
    if (field->is_required()) return "Required";
    const bool isTextWithDefault =
        field->type() == FieldDescriptor::TYPE_STRING && field->has_default_value();
    return isTextWithDefault ? "Default" : "Optional";
}

void WriteRecordTable(Writer& out, const Descriptor* record) {
    const std::string name = CppName(record);
    // Sorted by field number, in whatever order the schema names them.
    std::map<int, const FieldDescriptor*> fields;
    for (int i = 0; i < record->field_count(); ++i)
        fields.emplace(record->field(i)->number(), record->field(i));
    // C++ has no arrays of length zero, so a record without fields gets no array and an empty {}
    // below.
    if (!fields.empty()) {
        out.Line("constexpr Codec::FieldType ", CppName(record), "_FIELDS[] = {");
        for (const auto& [number, field] : fields) {
            std::string rest;
            if (const Descriptor* held = field->message_type()) {
                rest = ", &" + CppName(held) +
                       "::RECORD_TYPE, &Codec::" + (field->is_repeated() ? "RECORD_LIST<" : "ONE_RECORD<") +
                       CppName(held) + ">";
            } else if (const EnumDescriptor* type = field->enum_type()) {
                // The two nullptrs fill the places of the record type and its function, so that
                // the enum's table lands in its own.
                rest = ", nullptr, nullptr, &" + CppName(type) + "_ENUM";
            }
            // An optional int32 level with number 3 in Hero gives {"level", 3,
            // Codec::FieldKind::Int32, Codec::FieldLabel::Optional, offsetof(Hero, Level)}: the
            // schema's name as text, the C++ name for the offset.
            out.Line("    {\"", field->name(), "\", ", number, ", Codec::FieldKind::", KindOf(field).m_kind,
                     ", Codec::FieldLabel::", LabelOf(field), ", offsetof(", name, ", ", MemberName(field),
                     ")", rest, "},");
        }
        out.Line("};");
    }
    const auto& options = record->options();
    const bool hasSpace = options.HasExtension(schema::space);
    const std::string space = hasSpace                  ? options.GetExtension(schema::space)
                              : IsTable(record->file()) ? "VelmorGames.ConfigGenerator.Template"
                                                        : "VelmorGames.Protocol";
    // sizeof and offsetof are left to the compiler of the generated code, so the table matches the
    // real layout there.
    out.Line(
        "constinit const Codec::RecordType ", name, "::RECORD_TYPE = {\"", space, "\", \"",
        SchemaName(record), "\", ", options.GetExtension(schema::message_id), ", sizeof(", name, "), ",
        IsTable(record->file()) ? "Codec::RecordType::NO_EXTENSIONS" : "offsetof(" + name + ", Extensions)",
        ", ", fields.empty() ? "{}" : CppName(record) + "_FIELDS", ", Codec::MakeRecord<", name, ">};");
    out.Line();
}

std::string Source(const FileDescriptor* file) {
    Writer out;
    out.Line("// Made from ", file->name(), ".");
    out.Line("#include \"", HeaderOf(file), "\"");
    out.Line();
    out.Line("#include <cstddef>");
    out.Line();
    out.Line("#include \"codec/RecordType.h\"");
    out.Line();
    out.Line("// The records hold strings and vectors, for which every compiler that we use has offsetof.");
    out.Line("#pragma GCC diagnostic ignored \"-Winvalid-offsetof\"");
    out.Line();
    out.Line("namespace VelmorGames::", SpaceOf(file), " {");
    out.Line();
    for (const EnumDescriptor* type : EnumsOf(file)) {
        WriteEnumTable(out, type);
        out.Line();
    }
    for (const Descriptor* record : RecordsOf(file))
        WriteRecordTable(out, record);
    out.Line("}  // namespace VelmorGames::", SpaceOf(file));
    return out.Text();
}

// Looks at top-level messages only, and takes those with a message id or a table, in the order of
// the files.
std::vector<const Descriptor*> Collect(const std::vector<const FileDescriptor*>& files, bool areTables) {
    std::vector<const Descriptor*> records;
    for (const FileDescriptor* file : files) {
        if (IsTable(file) != areTables) continue;
        for (int i = 0; i < file->message_type_count(); ++i) {
            const Descriptor* record = file->message_type(i);
            const auto& options = record->options();
            if (options.HasExtension(schema::message_id) || options.HasExtension(schema::table)) {
                records.push_back(record);
            }
        }
    }
    return records;
}

void IncludeAll(Writer& out, const std::vector<const FileDescriptor*>& files, bool areTables) {
    for (const FileDescriptor* file : files) {
        if (IsTable(file) == areTables) out.Line("#include \"", HeaderOf(file), "\"");
    }
}

// Gives the messages of all files in ascending order of their ids, as the comment in the generated
// header promises; the map does the sorting.
std::vector<const Descriptor*> MessagesById(const std::vector<const FileDescriptor*>& files) {
    std::map<int, const Descriptor*> byId;
    for (const Descriptor* message : Collect(files, false)) {
        const int id = message->options().GetExtension(schema::message_id);
        const auto [taken, isNew] = byId.emplace(id, message);
        // Two messages with one id stop the generation, and the error names both.
        if (!isNew) {
            throw std::runtime_error(message->full_name() + ": " + taken->second->full_name() +
                                     " has its message id");
        }
    }
    std::vector<const Descriptor*> messages;
    for (const auto& [id, message] : byId)
        messages.push_back(message);
    return messages;
}

std::string MessageIdsHeader(const std::vector<const FileDescriptor*>& files) {
    Writer out;
    out.Line("// Made from the schema.");
    out.Line("#pragma once");
    out.Line();
    out.Line("#include <cstdint>");
    out.Line("#include <span>");
    out.Line();
    out.Line("namespace VelmorGames::Codec {");
    // A declaration is enough here, as the span holds pointers; the source includes the full
    // records.
    out.Line("struct RecordType;");
    out.Line("}");
    out.Line();
    out.Line("namespace VelmorGames::Protocol {");
    out.Line();
    out.Line("struct MessageIds {");
    out.In();
    for (const Descriptor* message : MessagesById(files)) {
        out.Line("static constexpr int32_t MsgId_", message->name(), " = ",
                 message->options().GetExtension(schema::message_id), ";");
    }
    out.Out();
    out.Line("};");
    out.Line();
    out.Line("// In ascending order of their ids.");
    out.Line("std::span<const Codec::RecordType* const> AllMessages();");
    out.Line();
    out.Line("}  // namespace VelmorGames::Protocol");
    return out.Text();
}

std::string MessageIdsSource(const std::vector<const FileDescriptor*>& files) {
    Writer out;
    out.Line("// Made from the schema.");
    out.Line("#include \"protocol/MessageIds.h\"");
    out.Line();
    IncludeAll(out, files, false);
    out.Line();
    out.Line("namespace VelmorGames::Protocol {");
    out.Line();
    out.Line("std::span<const Codec::RecordType* const> AllMessages() {");
    out.In();
    out.Line("static constexpr const Codec::RecordType* MESSAGES[] = {");
    for (const Descriptor* message : MessagesById(files)) {
        out.Line("    &", CppName(message), "::RECORD_TYPE,");
    }
    out.Line("};");
    out.Line("return MESSAGES;");
    out.Out();
    out.Line("}");
    out.Line();
    out.Line("}  // namespace VelmorGames::Protocol");
    return out.Text();
}

std::string TableAssetsHeader() {
    Writer out;
    out.Line("// Made from the schema.");
    out.Line("#pragma once");
    out.Line();
    out.Line("#include \"codec/RecordType.h\"");
    out.Line();
    out.Line("namespace VelmorGames::Template {");
    out.Line();
    out.Line("// Every table asset, in the order of the schema.");
    out.Line("std::span<const Codec::TableAsset> AllTableAssets();");
    out.Line();
    out.Line("}  // namespace VelmorGames::Template");
    return out.Text();
}

std::string TableAssetsSource(const std::vector<const FileDescriptor*>& files) {
    Writer out;
    out.Line("// Made from the schema.");
    out.Line("#include \"tables/TableAssets.h\"");
    out.Line();
    IncludeAll(out, files, true);
    out.Line();
    out.Line("namespace VelmorGames::Template {");
    out.Line();
    out.Line("std::span<const Codec::TableAsset> AllTableAssets() {");
    out.In();
    out.Line("static constexpr Codec::TableAsset ASSETS[] = {");
    for (const Descriptor* record : Collect(files, true)) {
        const auto& options = record->options();
        const std::string& file = options.GetExtension(schema::file);
        // The last flag is turned round, since the option marks what is not loaded while the asset
        // says what is.
        out.Line("    {\"", TableOf(record), "\", \"", file.empty() ? TableOf(record) : file, "\", \"",
                 options.GetExtension(schema::rows), "\", &", CppName(record), "::RECORD_TYPE, ",
                 options.GetExtension(schema::single) ? "true" : "false", ", ",
                 options.GetExtension(schema::unloaded) ? "false" : "true", "},");
    }
    out.Line("};");
    out.Line("return ASSETS;");
    out.Out();
    out.Line("}");
    out.Line();
    out.Line("}  // namespace VelmorGames::Template");
    return out.Text();
}

// protoc's plugin library calls GenerateAll with the files together, as the lists of messages and
// table assets need to see them all; an id taken twice in two files would not be found otherwise.
class RecordGenerator : public google::protobuf::compiler::CodeGenerator {
public:
    bool Generate(const FileDescriptor* file, const std::string& parameter,
                  google::protobuf::compiler::GeneratorContext* context, std::string* error) const override {
        return GenerateAll({file}, parameter, context, error);
    }

    bool GenerateAll(const std::vector<const FileDescriptor*>& files, const std::string&,
                     google::protobuf::compiler::GeneratorContext* context,
                     std::string* error) const override {
        const auto write = [context](const std::string& name, const std::string& text) {
            // The caller owns the stream, and its destruction finishes the file before the next
            // one is opened.
            std::unique_ptr<google::protobuf::io::ZeroCopyOutputStream> stream(context->Open(name));
            void* data = nullptr;
            int size = 0;
            size_t done = 0;
            // Next hands out a buffer of the stream's own size. For 10,000 letters and buffers of
            // 8,192, the parts are 8,192 and 1,808.
            while (done < text.size() && stream->Next(&data, &size)) {
                const size_t part = std::min(text.size() - done, static_cast<size_t>(size));
                text.copy(static_cast<char*>(data), part, done);
                done += part;
                // Returns the unused end of the last buffer, 6,384 bytes in that case; without it
                // they would end up in the file.
                if (part < static_cast<size_t>(size)) stream->BackUp(size - static_cast<int>(part));
            }
        };
        // Check, RecordsOf and MessagesById throw from deep within the writing; here that becomes
        // protoc's way of failing, a text and false.
        try {
            for (const FileDescriptor* file : files) {
                write(HeaderOf(file), Header(file));
                write(Replace(HeaderOf(file), ".h", ".cpp"), Source(file));
            }
            write("protocol/MessageIds.h", MessageIdsHeader(files));
            write("protocol/MessageIds.cpp", MessageIdsSource(files));
            write("tables/TableAssets.h", TableAssetsHeader());
            write("tables/TableAssets.cpp", TableAssetsSource(files));
        } catch (const std::exception& failure) {
            *error = failure.what();
            return false;
        }
        return true;
    }
};

}  // namespace

int main(int argc, char** argv) {
    const RecordGenerator generator;
    // Reads protoc's request from standard input and writes the answer to standard output, so
    // nothing else here may print to it.
    return google::protobuf::compiler::PluginMain(argc, argv, &generator);
}
