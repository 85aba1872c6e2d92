/*
 * Builds in a StoredGraph the node shapes that lists, dictionaries, enums and protocol records
 * have in the stored format, and takes them apart again. StoredWriter appends nodes to its graph
 * and keeps caches, so that equal texts share a node and layouts are reused. StoredReader checks
 * the kind of a value before it follows the value's index, and counts size and depth over the
 * whole read. Protocol records go field by field through their type tables: WriteStoredRecord and
 * WriteField call each other for nested records, as do ReadStoredRecord and ReadField. Member
 * names must be the same on both sides.
 */
#include "codec/StoredObject.h"

#include <cstring>

namespace VelmorGames::Codec {
namespace {

// What the runtime's own classes are found in. Readers don't depend on the version.
constexpr const char* CORE_LIBRARY =
    "mscorlib, Version=4.0.0.0, Culture=neutral, PublicKeyToken=b77a5c561934e089";
// ListName gives this library to linked lists. The other generic names made here leave the library
// empty, which stands for the core one.
constexpr const char* SYSTEM_LIBRARY =
    "System, Version=4.0.0.0, Culture=neutral, PublicKeyToken=b77a5c561934e089";

// The number behind the backtick is how many type arguments follow. StoredReader compares the list
// and dictionary names as prefixes, so it accepts them with whatever arguments.
constexpr std::string_view LIST = "System.Collections.Generic.List`1";
constexpr std::string_view LINKED_LIST = "System.Collections.Generic.LinkedList`1";
constexpr std::string_view DICTIONARY = "System.Collections.Generic.Dictionary`2";
constexpr std::string_view PAIR = "System.Collections.Generic.KeyValuePair`2";
constexpr std::string_view COMPARER = "System.Collections.Generic.GenericEqualityComparer`1";

// "List`1[[Element, its library]]"
std::string Generic(std::string_view name, std::initializer_list<const StoredName*> arguments) {
    std::string text(name);
    // With two arguments this is '[' and then ',', which gives "Name`2[[K, library],[V, library]]"
    // once the last bracket closes the outer pair.
    char before = '[';
    for (const StoredName* argument : arguments) {
        text += before;
        // The arguments are part of one text, with no kind beside them to mark a runtime class, so
        // an empty library has to be spelled out here.
        text += '[' + argument->m_class + ", " +
                (argument->m_library.empty() ? CORE_LIBRARY : argument->m_library) + ']';
        before = ',';
    }
    return text + ']';
}

// The declared type of an array member. Numbers and texts have array kinds of their own; for
// everything else the array is a class named after its element, such as "Space.Frame[]", in the
// element's library.
StoredType ArrayOf(const StoredName& element, const StoredType& type) {
    switch (type.m_kind) {
        case StoredType::Kind::Primitive:
            return {StoredType::Kind::PrimitiveArray, type.m_primitive};
        case StoredType::Kind::String:
            return {StoredType::Kind::StringArray};
        default:
            return TypeOfClass({element.m_class + "[]", element.m_library});
    }
}

}  // namespace

// An empty library is what marks a runtime class, so the kind follows from it and the two can't
// disagree.
StoredType TypeOfClass(const StoredName& name) {
    const auto kind = name.m_library.empty() ? StoredType::Kind::SystemClass : StoredType::Kind::Class;
    return {kind, PrimitiveType::None, name.m_class, name.m_library};
}

StoredName ListName(const StoredName& element, bool isLinked) {
    if (isLinked) return {Generic(LINKED_LIST, {&element}), SYSTEM_LIBRARY};
    return {Generic(LIST, {&element})};
}

StoredName MapName(const StoredName& key, const StoredName& value) {
    return {Generic(DICTIONARY, {&key, &value})};
}

// --- Writing

StoredValue StoredWriter::Text(std::string_view text) {
    // The null only holds the place until AddText gives the node. Later calls with an equal text
    // get that same node, so a text used a thousand times is stored once.
    const auto [place, isNew] = m_texts.try_emplace(std::string(text), StoredValue::Null());
    if (isNew) place->second = m_graph.AddText(text);
    return place->second;
}

size_t StoredWriter::LayoutOf(const void* type, const std::function<StoredLayout()>& make) {
    const auto known = m_layouts.find(type);
    if (known != m_layouts.end()) return known->second;
    // `make` runs before the layout is appended, and the index is taken after it, so it is that of
    // the layout just added.
    m_graph.m_layouts.push_back(make());
    return m_layouts[type] = m_graph.m_layouts.size() - 1;
}

// For classes whose layout is put together at each call, so there is no lasting address to know
// them by, as LayoutOf needs. The key is the class and the number of values: a linked list is
// found under ".../2" when empty and ".../3" otherwise. The first layout given for a key serves
// all later objects with that key.
StoredValue StoredWriter::Object(const StoredLayout& layout, std::initializer_list<StoredValue> values) {
    // An empty linked list has a member less than others of its class.
    const std::string key = layout.m_class + '/' + std::to_string(values.size());
    // The size before the push is the index that a new layout gets on the next line.
    const auto [place, isNew] = m_layoutsByClass.try_emplace(key, m_graph.m_layouts.size());
    if (isNew) m_graph.m_layouts.push_back(layout);
    const StoredValue object = m_graph.AddObject(place->second);
    size_t index = 0;
    for (const StoredValue value : values)
        m_graph.SetValue(object, index++, value);
    return object;
}

StoredValue StoredWriter::List(const StoredName& element, const StoredType& elementType,
                               std::span<const StoredValue> values, bool isLinked) {
    const StoredName name = ListName(element, isLinked);
    const StoredValue count = StoredValue::Integer(std::ssize(values));
    // Without elements there is no "Data" member at all, rather than a null one.
    // StoredReader::List returns at a count of zero before it looks for the elements, so this form
    // reads back.
    if (isLinked && values.empty()) {
        return Object({name.m_class,
                       name.m_library,
                       {{"Version", StoredAs<int32_t>::Type()}, {"Count", StoredAs<int32_t>::Type()}}},
                      {count, count});
    }
    // The array has exactly as many places as there are values, so the count written beside it
    // equals its length. The version member is given the same number.
    const StoredValue items = m_graph.AddArray(elementType, values.size());
    for (size_t i = 0; i < values.size(); ++i)
        m_graph.SetValue(items, i, values[i]);
    const StoredType array = ArrayOf(element, elementType);
    if (isLinked) {
        return Object(
            {name.m_class,
             name.m_library,
             {{"Version", StoredAs<int32_t>::Type()}, {"Count", StoredAs<int32_t>::Type()}, {"Data", array}}},
            {count, count, items});
    }
    return Object(
        {name.m_class,
         {},
         {{"_items", array}, {"_size", StoredAs<int32_t>::Type()}, {"_version", StoredAs<int32_t>::Type()}}},
        {items, count, count});
}

// A map is stored as an array of pairs, each a small object with a key and a value. Three entries
// give an array of three pairs, with 3 as both "Version" and "HashSize".
StoredValue StoredWriter::Map(const StoredName& key, const StoredType& keyType, const StoredName& value,
                              const StoredType& valueType, std::span<const StoredValue> keys,
                              std::span<const StoredValue> values) {
    const StoredName pairName{Generic(PAIR, {&key, &value})};
    const StoredType pairType = TypeOfClass(pairName);
    // Marked as a value, since a pair stands inside the array that holds it instead of being
    // referred to.
    const StoredLayout pair{pairName.m_class, {}, {{"key", keyType}, {"value", valueType}}, true};
    const StoredValue pairs = m_graph.AddArray(pairType, keys.size());
    for (size_t i = 0; i < keys.size(); ++i)
        m_graph.SetValue(pairs, i, Object(pair, {keys[i], values[i]}));

    const StoredName comparerName{Generic(COMPARER, {&key})};
    // The comparer is an object without members; its class name, made from the key's, is all it
    // says.
    const StoredValue comparer = Object({comparerName.m_class}, {});
    const StoredValue count = StoredValue::Integer(std::ssize(keys));
    return Object({MapName(key, value).m_class,
                   {},
                   {{"Version", StoredAs<int32_t>::Type()},
                    {"Comparer", TypeOfClass(comparerName)},
                    {"HashSize", StoredAs<int32_t>::Type()},
                    {"KeyValuePairs", ArrayOf(pairName, pairType)}}},
                  {count, comparer, count, pairs});
}

// An enum is a value object around one number, in a member called "value__", which
// StoredReader::Enum looks up by that name.
StoredValue StoredWriter::Enum(const StoredName& name, int32_t value) {
    return Object({name.m_class, name.m_library, {{"value__", StoredAs<int32_t>::Type()}}, true},
                  {StoredValue::Integer(value)});
}

// --- Reading

void StoredReader::Fail(const std::string& why) {
    throw CodecError("stored object: " + why);
}

StoredReader::Level::Level(StoredReader& reader) : m_reader(reader) {
    constexpr int MAX_DEPTH = 64;
    // Checked before counting: when a constructor throws, its destructor doesn't run, so a depth
    // raised first would never be lowered again. The 64th nested level still passes and the 65th
    // fails.
    if (reader.m_depth >= MAX_DEPTH) Fail("nested too deeply");
    ++reader.m_depth;
}

void StoredReader::Charge(size_t bytes) {
    // 268,435,456 bytes for everything one reader makes, added up over all calls.
    constexpr size_t MAX_CHARGED = size_t{256} << 20;
    m_charged += bytes;
    if (m_charged > MAX_CHARGED) Fail("grows too large");
}

int64_t StoredReader::Integer(StoredValue value) const {
    // Kinds aren't converted into each other: a whole number stored for a fraction fails in Real,
    // and a fraction fails here. Null fails in both, which is also how a member that Member didn't
    // find ends up.
    if (value.m_kind != StoredValue::Kind::Integer) Fail("no whole number");
    return value.m_as.m_integer;
}

double StoredReader::Real(StoredValue value) const {
    if (value.m_kind != StoredValue::Kind::Real) Fail("no fraction");
    return value.m_as.m_real;
}

// The result points into the graph's characters, so it must be copied before the graph goes away.
// It is charged at each call, because each caller may make a copy of the same node.
std::string_view StoredReader::Text(StoredValue value) {
    if (value.m_kind == StoredValue::Kind::Null) return {};
    if (value.m_kind != StoredValue::Kind::Node || m_graph.NodeAt(value).m_kind != StoredNode::Kind::Text) {
        Fail("no text");
    }
    const std::string_view text = m_graph.TextOf(m_graph.NodeAt(value));
    Charge(text.size());
    return text;
}

int32_t StoredReader::Enum(StoredValue value) const {
    if (value.m_kind != StoredValue::Kind::Node || m_graph.NodeAt(value).m_kind != StoredNode::Kind::Object) {
        Fail("no enum");
    }
    return static_cast<int32_t>(Integer(Member(m_graph.NodeAt(value), "value__")));
}

// Compares the whole class name, arguments included, but not the library. Null and plain numbers
// are of no class.
bool StoredReader::IsOf(StoredValue value, std::string_view className) const {
    if (value.m_kind != StoredValue::Kind::Node) return false;
    const StoredNode& node = m_graph.NodeAt(value);
    return node.m_kind == StoredNode::Kind::Object && m_graph.m_layouts[node.m_type].m_class == className;
}

const StoredNode& StoredReader::Object(StoredValue value, std::string_view className) const {
    if (!IsOf(value, className)) Fail("no " + std::string(className));
    return m_graph.NodeAt(value);
}

StoredValue StoredReader::Member(const StoredNode& object, std::string_view name) const {
    const std::vector<StoredMember>& members = m_graph.m_layouts[object.m_type].m_members;
    for (size_t i = 0; i < members.size(); ++i) {
        // A layout's members and an object's values run in parallel, so the index found in one is
        // valid in the other.
        if (members[i].m_name == name) return m_graph.ValuesOf(object)[i];
    }
    return StoredValue::Null();
}

// Gives a view of the elements without copying them. The order of the checks matters: null and a
// count of zero end early, the array is checked next, and the count is compared with its length
// before anything is charged or cut off.
std::span<const StoredValue> StoredReader::List(StoredValue value, size_t elementSize) {
    if (value.m_kind == StoredValue::Kind::Null) return {};
    if (value.m_kind != StoredValue::Kind::Node || m_graph.NodeAt(value).m_kind != StoredNode::Kind::Object) {
        Fail("no list");
    }
    const StoredNode& list = m_graph.NodeAt(value);
    const std::string& name = m_graph.m_layouts[list.m_type].m_class;
    if (!name.starts_with(LINKED_LIST) && !name.starts_with(LIST)) Fail("no list but " + name);
    // Old writers gave linked lists the other one's name.
    const bool isLinked = Member(list, "_size").m_kind == StoredValue::Kind::Null;

    const int64_t count = Integer(Member(list, isLinked ? "Count" : "_size"));
    const StoredValue items = Member(list, isLinked ? "Data" : "_items");
    if (count == 0) return {};
    if (items.m_kind != StoredValue::Kind::Node || m_graph.NodeAt(items).m_kind != StoredNode::Kind::Array) {
        Fail("list without elements");
    }
    const std::span<const StoredValue> values = m_graph.ValuesOf(m_graph.NodeAt(items));
    // The array may be longer than the list, as with 3 elements in an array of 4 places; then the
    // first 3 are returned. A negative count must fail here, before the casts below make it a huge
    // number.
    if (count < 0 || count > std::ssize(values)) Fail("list longer than its elements");
    Charge(static_cast<size_t>(count) * elementSize);
    return values.first(static_cast<size_t>(count));
}

// Takes the length from the array of pairs alone; the counts stored beside it aren't looked at. A
// dictionary whose pairs are null or not there reads as empty. Equal keys are passed on, and it is
// up to the caller to refuse them.
std::vector<std::pair<StoredValue, StoredValue>> StoredReader::Map(StoredValue value, size_t pairSize) {
    std::vector<std::pair<StoredValue, StoredValue>> pairs;
    if (value.m_kind == StoredValue::Kind::Null) return pairs;
    if (value.m_kind != StoredValue::Kind::Node || m_graph.NodeAt(value).m_kind != StoredNode::Kind::Object ||
        !m_graph.m_layouts[m_graph.NodeAt(value).m_type].m_class.starts_with(DICTIONARY)) {
        Fail("no map");
    }
    const StoredValue stored = Member(m_graph.NodeAt(value), "KeyValuePairs");
    if (stored.m_kind == StoredValue::Kind::Null) return pairs;
    if (stored.m_kind != StoredValue::Kind::Node ||
        m_graph.NodeAt(stored).m_kind != StoredNode::Kind::Array) {
        Fail("map without entries");
    }
    for (const StoredValue pair : m_graph.ValuesOf(m_graph.NodeAt(stored))) {
        if (pair.m_kind != StoredValue::Kind::Node ||
            m_graph.NodeAt(pair).m_kind != StoredNode::Kind::Object) {
            Fail("no entry");
        }
        Charge(pairSize);
        pairs.emplace_back(Member(m_graph.NodeAt(pair), "key"), Member(m_graph.NodeAt(pair), "value"));
    }
    return pairs;
}

// --- Protocol records: each field is a member with an underscore before its name.

namespace {

constexpr const char* EXTENSION_MEMBER = "extensionObject";

// Nested classes follow their outer one behind a plus.
StoredName NestedName(std::string_view space, std::string_view name) {
    std::string text(name);
    for (char& c : text)
        c = c == '.' ? '+' : c;
    return {std::string(space) + '.' + text, PROTOCOL_LIBRARY};
}

// Calls `f` with the C++ type that holds a field of this kind, which turns the run-time kind into
// a template argument. Records and enums have no such type and end in the throw, so callers deal
// with them first.
template <class F>
auto WithType(const FieldType& field, F f) {
    switch (field.m_kind) {
        case FieldKind::Int32:
            return f.template operator()<int32_t>();
        case FieldKind::Int64:
            return f.template operator()<int64_t>();
        case FieldKind::UInt64:
            return f.template operator()<uint64_t>();
        case FieldKind::Double:
            return f.template operator()<double>();
        case FieldKind::Text:
            return f.template operator()<std::string>();
        case FieldKind::Bool:
            return f.template operator()<bool>();
        default:
            throw CodecError("stored object: no form for " + std::string(field.m_name));
    }
}

// The name goes into the generic name of a list, the type into the declaration of a member or an
// array.
struct FieldForm {
    StoredName m_name;
    StoredType m_type;
};

// For a list field this describes one element, not the list. Enums take the namespace of the
// record that has the field.
FieldForm ElementForm(const RecordType& record, const FieldType& field) {
    if (field.m_kind == FieldKind::Record) {
        const StoredName name = RecordName(*field.m_record);
        return {name, TypeOfClass(name)};
    }
    if (field.m_kind == FieldKind::Enum) {
        const StoredName name = NestedName(record.m_space, field.m_enum->m_name);
        return {name, TypeOfClass(name)};
    }
    return WithType(field, []<class T>() { return FieldForm{StoredAs<T>::Name(), StoredAs<T>::Type()}; });
}

StoredValue WriteField(const RecordType& type, const FieldType& field, const void* record,
                       StoredWriter& writer) {
    if (field.m_kind == FieldKind::Record) {
        // The field is reached through an untyped pointer, so its accessor says how many records
        // it holds and where the first one is; the others follow at steps of m_size bytes.
        const RecordAccess::Items items = field.m_access->m_items(&field.In<char>(record));
        std::vector<StoredValue> values;
        for (size_t i = 0; i < items.m_count; ++i) {
            const char* held = static_cast<const char*>(items.m_first) + i * field.m_record->m_size;
            values.push_back(WriteStoredRecord(*field.m_record, held, writer));
        }
        // A single record that isn't there becomes null, while a list without records still
        // becomes a list.
        if (!field.IsList()) return values.empty() ? StoredValue::Null() : values.front();
        const FieldForm element = ElementForm(type, field);
        return writer.List(element.m_name, element.m_type, values);
    }
    if (field.m_kind == FieldKind::Enum) {
        // The C++ enum's own type isn't known here, so its four bytes are copied instead of being
        // read through a pointer of another type.
        int32_t value;
        std::memcpy(&value, &field.In<char>(record), sizeof(value));
        return writer.Enum(ElementForm(type, field).m_name, value);
    }
    // A single text is held as a Text, which can be absent, but the texts of a list are
    // std::string. This has to come before WithType, which would take the field for a std::string.
    if (field.m_kind == FieldKind::Text && !field.IsList()) {
        return StoredAs<Text>::Write(field.In<Text>(record), writer);
    }
    return WithType(field, [&]<class T>() {
        if constexpr (!std::is_same_v<T, bool>) {
            if (field.IsList())
                return StoredAs<std::vector<T>>::Write(field.In<std::vector<T>>(record), writer);
        }
        return StoredAs<T>::Write(field.In<T>(record), writer);
    });
}

void ReadField(const FieldType& field, StoredValue value, StoredReader& reader, void* record) {
    if (field.m_kind == FieldKind::Record) {
        void* member = &field.In<char>(record);
        if (!field.IsList()) {
            // A null leaves the member as it was; nothing is added to it.
            if (value.m_kind == StoredValue::Kind::Null) return;
            ReadStoredRecord(*field.m_record, value, reader, field.m_access->m_add(member, 1));
            return;
        }
        const std::span<const StoredValue> values = reader.List(value, field.m_record->m_size);
        if (values.empty()) return;
        // All records are added in one go and then filled in place, so `held` stays valid while
        // the loop steps through them.
        char* held = static_cast<char*>(field.m_access->m_add(member, values.size()));
        for (size_t i = 0; i < values.size(); ++i) {
            ReadStoredRecord(*field.m_record, values[i], reader, held + i * field.m_record->m_size);
        }
        return;
    }
    if (field.m_kind == FieldKind::Enum) {
        const int32_t number = reader.Enum(value);
        // A number that the enum's table doesn't list fails the whole read.
        if (!field.m_enum->Find(number))
            reader.Fail("unlisted value of " + std::string(field.m_enum->m_name));
        std::memcpy(&field.In<char>(record), &number, sizeof(number));
        return;
    }
    if (field.m_kind == FieldKind::Text && !field.IsList()) {
        return StoredAs<Text>::Read(value, reader, field.In<Text>(record));
    }
    WithType(field, [&]<class T>() {
        // Keeps std::vector<bool> from being instantiated: its emplace_back returns a proxy, which
        // can't bind to the bool& that reading an element needs.
        if constexpr (!std::is_same_v<T, bool>) {
            if (field.IsList())
                return StoredAs<std::vector<T>>::Read(value, reader, field.In<std::vector<T>>(record));
        }
        StoredAs<T>::Read(value, reader, field.In<T>(record));
    });
}

}  // namespace

StoredName RecordName(const RecordType& type) {
    return NestedName(type.m_space, type.m_name);
}

// The layout has one member more than the record has fields. With three fields the object gets
// four values, and the last, the extension object, stays null because the loop sets only the first
// three.
StoredValue WriteStoredRecord(const RecordType& type, const void* record, StoredWriter& writer) {
    const StoredValue node = writer.m_graph.AddObject(writer.LayoutOf(&type, [&type] {
        const StoredName name = RecordName(type);
        StoredLayout layout{name.m_class, name.m_library};
        for (const FieldType& field : type.m_fields) {
            const FieldForm element = ElementForm(type, field);
            layout.m_members.push_back(
                {'_' + std::string(field.m_name),
                 field.IsList() ? TypeOfClass(ListName(element.m_name, false)) : element.m_type});
        }
        layout.m_members.push_back(
            {EXTENSION_MEMBER, TypeOfClass({"Velmor.Protocol.IExtension", PROTOCOL_LIBRARY})});
        return layout;
    }));
    // Nested records add nodes and layouts while this runs. The object is held by its index, which
    // stays right when the graph's vectors move.
    for (size_t i = 0; i < type.m_fields.size(); ++i) {
        writer.m_graph.SetValue(node, i, WriteField(type, type.m_fields[i], record, writer));
    }
    return node;
}

void ReadStoredRecord(const RecordType& type, StoredValue value, StoredReader& reader, void* record) {
    const StoredNode& node = reader.Object(value, RecordName(type).m_class);
    const StoredReader::Level level(reader);
    const std::vector<StoredMember>& members = reader.m_graph.m_layouts[node.m_type].m_members;
    const std::span<const StoredValue> values = reader.m_graph.ValuesOf(node);
    // Goes by the stored members, not by the fields: "_hp" looks for the field "hp", and names
    // without an underscore or without a field are skipped. Fields that no stored member names
    // keep their value.
    for (size_t i = 0; i < members.size(); ++i) {
        const FieldType* field = members[i].m_name.starts_with('_')
                                     ? type.FindField(std::string_view(members[i].m_name).substr(1))
                                     : nullptr;
        if (field) ReadField(*field, values[i], reader, record);
    }
}

}  // namespace VelmorGames::Codec
