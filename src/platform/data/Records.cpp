/*
 * Moves values between a JSON tree and a record's fields, led by the record's description in both
 * directions. Reading goes from ReadRecord through ReadFields to ReadField, which calls itself for
 * list elements and ReadFields for nested records; writing alternates between WriteRecord and
 * WriteField in the same way. Single values cross as text, through the field type's m_parse and
 * m_print. Reading fills fields as it goes, so an exception leaves the given record half read, and
 * FromJson therefore works on a copy.
 */
#include "platform/data/Records.h"

namespace platform::detail {
namespace {

[[noreturn]] void Refuse(std::string_view name, const char* wanted) {
    throw FormatError("JSON: \"" + std::string(name) + "\" is no " + wanted);
}

void ReadField(const JsonValue& json, std::string_view name, void* field, const FieldType& type, int depth);

// The entries point into `record`, so it must outlive the description.
Description Describe(const FieldType& type, void* record) {
    Description d(nullptr, Description::Wanted::Fields);
    type.m_describe(record, d);
    return d;
}

// As the fields' own readers want it; "" for what is no number.
std::string NumberText(const JsonValue& json) {
    if (json.IsText()) return json.AsText();
    // 5.0 becomes "5", which a whole-number field can take. 5.5 is cut to 5, differs and is
    // written as it is; so is 1e300, for which AsInt gives its fallback 0.
    const bool isWhole =
        json.GetKind() == JsonValue::Kind::Float && json.AsFloat() == static_cast<double>(json.AsInt());
    if (isWhole) return std::to_string(json.AsInt());
    return json.IsNumber() ? json.Write() : "";
}

void ReadFields(const JsonValue& json, const Description& record, int depth) {
    // A record may hold lists of its own type, so the document sets the depth, not the type.
    if (depth > MAX_DOCUMENT_DEPTH) throw FormatError("JSON: nested too deeply");
    for (const Description::Entry& entry : record.Entries()) {
        const JsonValue* const value = json.Find(entry.m_name);
        if (value && !value->IsNull()) ReadField(*value, entry.m_name, entry.m_field, *entry.m_type, depth);
    }
}

void ReadField(const JsonValue& json, std::string_view name, void* field, const FieldType& type, int depth) {
    // A number or truth value may also come as text: "5", "true".
    const auto parse = [&](std::string_view text, const char* wanted) {
        if (!type.m_parse(field, text)) Refuse(name, wanted);
    };
    switch (type.m_kind) {
        case FieldKind::Bool:
            if (json.GetKind() == JsonValue::Kind::Bool)
                return parse(json.AsBool() ? "true" : "false", "truth value");
            return parse(json.AsText(), "truth value");
        case FieldKind::Integer:
            return parse(NumberText(json), "whole number in range");
        case FieldKind::Number:
            return parse(NumberText(json), "number");
        case FieldKind::Text:
            if (json.IsText()) return parse(json.AsText(), "text");
            if (json.IsArray() || json.IsObject()) Refuse(name, "text");
            return parse(json.Write(), "text");
        case FieldKind::Enum:
            return parse(json.AsText(), "known name");
        case FieldKind::Value:
            return parse(json.AsText(), "such value");
        case FieldKind::Link:
            return;  // nothing to point to in a document
        case FieldKind::Record: {
            if (!json.IsObject()) Refuse(name, "object");
            return ReadFields(json, Describe(type, field), depth + 1);
        }
        case FieldKind::List: {
            if (!json.IsArray()) Refuse(name, "list");
            // Emptied first, so that elements start fresh: otherwise a name missing in the
            // document would keep the value of the old element at that place.
            type.m_resize(field, 0);
            type.m_resize(field, json.Items().size());
            for (size_t i = 0; i < json.Items().size(); ++i) {
                // Elements have no name of their own, so errors give the list's.
                ReadField(json.Items()[i], name, type.m_at(field, i), *type.m_element, depth + 1);
            }
            return;
        }
    }
}

JsonValue WriteField(void* field, const FieldType& type) {
    switch (type.m_kind) {
        case FieldKind::Bool:
        case FieldKind::Integer:
            // Parsing the printed text gives a JSON number or truth value instead of quoted text.
            return JsonValue::Parse(type.m_print(field));
        case FieldKind::Number: {
            const std::string text = type.m_print(field);
            // "inf" and "nan" contain one of these letters, finite numbers do not. They become
            // null, which ReadFields passes over.
            return text.find_first_of("in") == std::string::npos ? JsonValue::Parse(text) : JsonValue();
        }
        case FieldKind::Text:
        case FieldKind::Enum:
        case FieldKind::Value:
            return type.m_print(field);
        case FieldKind::Link:
            return {};
        case FieldKind::Record:
            return WriteRecord(Describe(type, field));
        case FieldKind::List: {
            JsonValue::Array items;
            for (size_t i = 0; i < type.m_count(field); ++i) {
                items.push_back(WriteField(type.m_at(field, i), *type.m_element));
            }
            return JsonValue::FromArray(std::move(items));
        }
    }
    return {};
}

}  // namespace

void ReadRecord(const JsonValue& json, const Description& record) {
    // Checked here because Find gives null on other kinds, and the record would silently stay as
    // it was.
    if (!json.IsObject()) throw FormatError("JSON: no object");
    ReadFields(json, record, 1);
}

JsonValue WriteRecord(const Description& record) {
    JsonValue::Object members;
    for (const Description::Entry& entry : record.Entries()) {
        members.push_back({std::string(entry.m_name), WriteField(entry.m_field, *entry.m_type)});
    }
    return JsonValue::FromObject(std::move(members));
}

}  // namespace platform::detail
