/*
 * Converts C++ objects to and from a StoredGraph, choosing the form of each value by its C++ type
 * at compile time. WriteStored calls StoredAs<T>::Write, which goes down through members and
 * elements, adds nodes to the writer's graph, and turns it into bytes at the end. ReadStored
 * parses the bytes into a graph first, checks the root's class, and lets StoredAs<T>::Read fill a
 * default object. Described classes go through StoredClass, whose single instance per type is
 * built by DescribeStored at first use. Its address is also the key under which writer and reader
 * remember layouts and shared objects.
 */
#pragma once

#include <functional>
#include <list>
#include <map>
#include <memory>
#include <typeinfo>
#include <unordered_map>

#include "codec/StoredGraph.h"

// The game's own objects in the binary format of [MS-NRBF], from one description per
// class, beside that class:
//
//     inline void DescribeStored(Codec::StoredClass<Frame>& c) {
//         c.Name("VelmorGames.TowerDefense.FrameData", MAIN_LIBRARY);
//         c.Member("FrameSeq", &Frame::m_number);
//         c.Member("Snapshoots", &Frame::m_entities);
//     }
//
//     const Codec::Bytes bytes = Codec::WriteStored(report);
//     const std::optional<Report> report = Codec::ReadStored<Report>(bytes);
//
// Members may be numbers, texts, enums (described by their name alone), protocol records,
// other described classes, and lists and maps of these. A class held by value or in an Optional
// is written out at each place; std::shared_ptr keeps shared objects shared, and may hold one of
// several kinds derived from a base (StoredClass::Kinds). A std::list is stored as a linked list.
//
// Reading makes nothing but the described classes. Members are found by their names; one that
// the bytes don't have keeps its initial value.
namespace VelmorGames::Codec {

// A class as the format names it. The library is empty for the runtime's own.
struct StoredName {
    // For generic classes this includes the arguments in brackets, as ListName and MapName write
    // them.
    std::string m_class;
    std::string m_library{};
};

inline constexpr const char* MAIN_LIBRARY =
    "Velmor.TowerDefense, Version=0.0.0.0, Culture=neutral, PublicKeyToken=null";
inline constexpr const char* PROTOCOL_LIBRARY =
    "Velmor.Protocol, Version=0.0.0.0, Culture=neutral, PublicKeyToken=null";

// How values of one C++ type are stored.
template <class T>
struct StoredAs;

// Collects one object tree in a graph. Its caches hold indexes into that graph, so nodes and
// layouts may be added but not removed or reordered while it is in use.
class StoredWriter {
public:
    StoredGraph m_graph;

    StoredValue Text(std::string_view text);
    // The values must be as many as the layout's members and in the same order, since they are set
    // by position.
    StoredValue Object(const StoredLayout& layout, std::initializer_list<StoredValue> values);
    // The layout that `make` gives for this class, made once.
    size_t LayoutOf(const void* type, const std::function<StoredLayout()>& make);
    // Both descriptions of the element are needed: the name becomes part of the list's class name,
    // and the type declares the array inside. A number's StoredName alone doesn't say which
    // primitive it is.
    StoredValue List(const StoredName& element, const StoredType& elementType,
                     std::span<const StoredValue> values, bool isLinked = false);
    // Keys and values belong together by position, so both spans must have the same length.
    StoredValue Map(const StoredName& key, const StoredType& keyType, const StoredName& value,
                    const StoredType& valueType, std::span<const StoredValue> keys,
                    std::span<const StoredValue> values);
    StoredValue Enum(const StoredName& name, int32_t value);

    // Where shared objects went, by address and class.
    std::map<std::pair<const void*, const void*>, StoredValue> m_shared;

private:
    std::unordered_map<std::string, StoredValue> m_texts;
    // By the address of a RecordType or a StoredClass, which must therefore stay in place as long
    // as the writer is used.
    std::unordered_map<const void*, size_t> m_layouts;
    // By class name and number of values, for the layouts that Object is given.
    std::unordered_map<std::string, size_t> m_layoutsByClass;
};

// All its operations throw CodecError for what isn't as described.
class StoredReader {
public:
    explicit StoredReader(const StoredGraph& graph) : m_graph(graph) {}

    [[noreturn]] static void Fail(const std::string& why);

    int64_t Integer(StoredValue value) const;
    double Real(StoredValue value) const;
    // Null gives an empty text. Not const, unlike the other plain reads, because it charges the
    // text's length.
    std::string_view Text(StoredValue value);
    int32_t Enum(StoredValue value) const;
    // The elements of a list or linked list; none for null.
    std::span<const StoredValue> List(StoredValue value, size_t elementSize);
    // The pairs of a map; none for null.
    std::vector<std::pair<StoredValue, StoredValue>> Map(StoredValue value, size_t pairSize);

    bool IsOf(StoredValue value, std::string_view className) const;
    const StoredNode& Object(StoredValue value, std::string_view className) const;
    // Null when the object has no such member.
    StoredValue Member(const StoredNode& object, std::string_view name) const;

    // Several references may lead to one object, and each makes a copy where it isn't shared: this
    // bounds what few bytes can grow to.
    void Charge(size_t bytes);

    // Held while an object's members are read.
    class Level {
    public:
        // Throws when the limit is reached. Objects, lists, maps and records each take one, so a
        // list of objects uses two levels.
        explicit Level(StoredReader& reader);
        ~Level() { --m_reader.m_depth; }

    private:
        StoredReader& m_reader;
    };

    // Only referred to: the graph must outlive the reader and whatever views it hands out.
    const StoredGraph& m_graph;
    // By node index and description, so a node gives the same object at each place that reads it
    // as the same class. The description in the key is what makes the cast back from void right.
    std::map<std::pair<int64_t, const void*>, std::shared_ptr<void>> m_shared;

private:
    // Never lowered, not even when an object that was read is dropped again.
    size_t m_charged = 0;
    int m_depth = 0;
};

// The description of one C++ class: either a stored name with members, or the kinds that may stand
// for it behind a std::shared_ptr. The members are kept as functions that know their C++ type, so
// that Fill and Read can treat them alike.
template <class T>
class StoredClass {
public:
    // For classes without kinds of their own, and for enums.
    void Name(std::string name, std::string library) { m_name = {std::move(name), std::move(library)}; }

    // The class of the member pointer is deduced apart from T, since a pointer to an inherited
    // member has the type of the base that declares it. The order of these calls is the order in
    // which members are stored.
    template <class M, class B>
    void Member(std::string name, M B::* member) {
        // The type is kept as a function and asked for only when a layout is made. Asking here
        // would call Get for the member's class, and for a class that holds a list of itself or a
        // pointer to itself that would enter Get again while its description is still being built.
        m_members.push_back({std::move(name), [] { return StoredAs<M>::Type(); },
                             [member](const T& object, StoredWriter& writer) {
                                 return StoredAs<M>::Write(object.*member, writer);
                             },
                             [member](T& object, StoredValue value, StoredReader& reader) {
                                 StoredAs<M>::Read(value, reader, object.*member);
                             }});
    }

    // The classes that a std::shared_ptr<T> may hold.
    template <class... Ks>
    void Kinds() {
        (AddKind<Ks>(), ...);
    }

    // Built once, on the first call, and kept until the program ends, so its address can serve as
    // a key. DescribeStored is found through the namespace of T, which is why it can stand beside
    // the class.
    static const StoredClass& Get() {
        static const StoredClass description = [] {
            StoredClass c;
            DescribeStored(c);
            return c;
        }();
        return description;
    }

    const StoredName& GetName() const { return m_name; }

    // Adds the object with all its values null. It is apart from Fill so that WriteShared can note
    // the node before the members are written.
    StoredValue Add(StoredWriter& writer) const {
        return writer.m_graph.AddObject(writer.LayoutOf(this, [this] {
            StoredLayout layout{m_name.m_class, m_name.m_library};
            for (const MemberType& member : m_members)
                layout.m_members.push_back({member.m_name, member.m_type()});
            return layout;
        }));
    }
    void Fill(StoredValue node, const T& object, StoredWriter& writer) const {
        // The layout was made from these same members in this order, so one index serves both.
        for (size_t i = 0; i < m_members.size(); ++i) {
            writer.m_graph.SetValue(node, i, m_members[i].m_write(object, writer));
        }
    }
    void Read(StoredValue value, StoredReader& reader, T& object) const {
        const StoredNode& node = reader.Object(value, m_name.m_class);
        const StoredReader::Level level(reader);
        const std::vector<StoredMember>& stored = reader.m_graph.m_layouts[node.m_type].m_members;
        const std::span<const StoredValue> values = reader.m_graph.ValuesOf(node);
        // Goes by the described members, so stored ones without a description are ignored. With A,
        // B, C described and A, C stored, B finds C in its place, searches, reaches the end and
        // keeps its initial value; C is past the end at index 2 and is found by the search at 1.
        for (size_t i = 0; i < m_members.size(); ++i) {
            // Nearly always they stand in the described order.
            size_t at = i;
            if (at >= stored.size() || stored[at].m_name != m_members[i].m_name) {
                for (at = 0; at < stored.size() && stored[at].m_name != m_members[i].m_name;)
                    ++at;
            }
            // A stored null isn't the same as no member: it is passed on, and the member's type
            // decides whether it clears the value or fails.
            if (at < stored.size()) m_members[i].m_read(object, values[at], reader);
        }
    }

    StoredValue WriteShared(const std::shared_ptr<T>& object, StoredWriter& writer) const {
        if (!object) return StoredValue::Null();
        // With kinds, the object is handed to the description of its actual class, which notes it
        // under its own address and layout.
        for (const KindType& kind : m_kinds) {
            if (kind.m_is(*object)) return kind.m_write(object, writer);
        }
        if (!m_kinds.empty()) throw CodecError("stored object: a kind without a description");
        // The class belongs to the key because an object and its first member can have the same
        // address.
        const auto [place, isNew] = writer.m_shared.try_emplace({object.get(), this}, StoredValue::Null());
        if (isNew) {
            // The node is noted before the members are written. A member that leads back to this
            // object then finds the node instead of writing the object again without end.
            const StoredValue node = place->second = Add(writer);
            Fill(node, *object, writer);
            return node;
        }
        return place->second;
    }
    std::shared_ptr<T> ReadShared(StoredValue value, StoredReader& reader) const {
        if (value.m_kind == StoredValue::Kind::Null) return nullptr;
        for (const KindType& kind : m_kinds) {
            if (reader.IsOf(value, kind.m_class)) return kind.m_read(value, reader);
        }
        if (!m_kinds.empty()) reader.Fail("not of a described kind");
        if constexpr (std::is_default_constructible_v<T>) {
            // Checks the class before the map gets an entry or an object is made.
            reader.Object(value, m_name.m_class);
            std::shared_ptr<void>& shared = reader.m_shared[{value.m_as.m_integer, this}];
            if (shared) return std::static_pointer_cast<T>(shared);
            // Charged once per shared object, since later references return above without making
            // anything.
            reader.Charge(sizeof(T));
            const auto object = std::make_shared<T>();
            // Set before the members are read, so that a reference back to this node gets this
            // object, though it may be only partly filled at that moment. The reference into the
            // std::map stays valid while nested reads add entries.
            shared = object;
            Read(value, reader, *object);
            return object;
        } else {
            // A base that can't be constructed, such as an abstract one, still has to compile
            // here; it can be read through its kinds alone.
            reader.Fail("no class to make");
        }
    }

private:
    struct MemberType {
        std::string m_name;
        StoredType (*m_type)();
        // These two carry the member pointer with them, so they can't be plain function pointers
        // like m_type.
        std::function<StoredValue(const T&, StoredWriter&)> m_write;
        std::function<void(T&, StoredValue, StoredReader&)> m_read;
    };
    // Nothing is captured by these functions, because the kind's class is fixed at compile time in
    // AddKind.
    struct KindType {
        std::string m_class;
        bool (*m_is)(const T&);
        StoredValue (*m_write)(const std::shared_ptr<T>&, StoredWriter&);
        std::shared_ptr<T> (*m_read)(StoredValue, StoredReader&);
    };

    // Gets the kind's description at once, to copy its class name. So describing a kind must not
    // itself ask for the description of this base; a member that points to the base is fine, as
    // its type is looked up later.
    template <class K>
    void AddKind() {
        // Compares the exact class of the object, for which T needs a virtual function. An object
        // of a class derived from K doesn't count as a K.
        m_kinds.push_back({StoredClass<K>::Get().GetName().m_class,
                           [](const T& object) { return typeid(object) == typeid(K); },
                           [](const std::shared_ptr<T>& object, StoredWriter& writer) {
                               return StoredClass<K>::Get().WriteShared(std::static_pointer_cast<K>(object),
                                                                        writer);
                           },
                           [](StoredValue value, StoredReader& reader) -> std::shared_ptr<T> {
                               return StoredClass<K>::Get().ReadShared(value, reader);
                           }});
    }

    StoredName m_name;
    std::vector<MemberType> m_members;
    // Once there is one, WriteShared and ReadShared go through these alone and fail for whatever
    // matches none.
    std::vector<KindType> m_kinds;
};

StoredType TypeOfClass(const StoredName& name);
StoredName RecordName(const RecordType& type);
// `record` must point to an object of the C++ class that `type` describes, because its fields are
// reached through the untyped pointer.
StoredValue WriteStoredRecord(const RecordType& type, const void* record, StoredWriter& writer);
void ReadStoredRecord(const RecordType& type, StoredValue value, StoredReader& reader, void* record);

// --- Described classes and enums.

template <class T>
struct StoredAs {
    static StoredName Name() { return StoredClass<T>::Get().GetName(); }
    static StoredType Type() { return TypeOfClass(Name()); }
    static StoredValue Write(const T& value, StoredWriter& writer) {
        if constexpr (std::is_enum_v<T>) {
            // The stored member is a 32-bit number, so the enum's values must fit into one.
            return writer.Enum(Name(), static_cast<int32_t>(value));
        } else {
            const StoredValue node = StoredClass<T>::Get().Add(writer);
            StoredClass<T>::Get().Fill(node, value, writer);
            return node;
        }
    }
    // Null fails here, for classes and enums alike, as neither can be absent. Optional and
    // std::shared_ptr handle null before they get this far.
    static void Read(StoredValue value, StoredReader& reader, T& result) {
        if constexpr (std::is_enum_v<T>) {
            result = static_cast<T>(reader.Enum(value));
        } else {
            StoredClass<T>::Get().Read(value, reader, result);
        }
    }
};

// Records bring their own table, RECORD_TYPE, and so need no DescribeStored. This narrower
// template is preferred to the general one for them.
template <IsRecord T>
struct StoredAs<T> {
    static StoredName Name() { return RecordName(T::RECORD_TYPE); }
    static StoredType Type() { return TypeOfClass(Name()); }
    static StoredValue Write(const T& value, StoredWriter& writer) {
        return WriteStoredRecord(T::RECORD_TYPE, &value, writer);
    }
    static void Read(StoredValue value, StoredReader& reader, T& result) {
        ReadStoredRecord(T::RECORD_TYPE, value, reader, &result);
    }
};

template <class T>
struct StoredAs<std::shared_ptr<T>> {
    // Where T has kinds, this is the name the base is declared under; the object itself carries
    // the name of its kind.
    static StoredName Name() { return StoredClass<T>::Get().GetName(); }
    static StoredType Type() { return TypeOfClass(Name()); }
    static StoredValue Write(const std::shared_ptr<T>& value, StoredWriter& writer) {
        return StoredClass<T>::Get().WriteShared(value, writer);
    }
    static void Read(StoredValue value, StoredReader& reader, std::shared_ptr<T>& result) {
        result = StoredClass<T>::Get().ReadShared(value, reader);
    }
};

// Name and type are those of T, so an absent value differs from a present one only by being null.
template <class T>
struct StoredAs<Optional<T>> : StoredAs<T> {
    static StoredValue Write(const Optional<T>& value, StoredWriter& writer) {
        return value ? StoredAs<T>::Write(*value, writer) : StoredValue::Null();
    }
    static void Read(StoredValue value, StoredReader& reader, Optional<T>& result) {
        // Clears first, so a stored null removes an initial value, and a stored object is read
        // into a fresh one.
        result.reset();
        if (value.m_kind != StoredValue::Kind::Null) StoredAs<T>::Read(value, reader, result.Make());
    }
};

// --- Numbers.

template <PrimitiveType TYPE>
struct StoredNumber {
    static StoredType Type() { return {StoredType::Kind::Primitive, TYPE}; }
    template <class T>
    static StoredValue Write(T value, StoredWriter&) {
        if constexpr (std::is_floating_point_v<T>) {
            return StoredValue::Real(value);
        } else {
            // Unsigned 64-bit numbers keep their bits: the largest one is held as -1 and becomes
            // itself again when it is cast back.
            return StoredValue::Integer(static_cast<int64_t>(value));
        }
    }
    template <class T>
    static void Read(StoredValue value, StoredReader& reader, T& result) {
        if constexpr (std::is_floating_point_v<T>) {
            result = static_cast<T>(reader.Real(value));
        } else {
            result = static_cast<T>(reader.Integer(value));
            // Casting back shows whether anything was lost. 300 read as uint8_t gives 44, which
            // isn't 300 and fails; 2 read as bool gives 1 and fails too. A uint64_t passes
            // whatever its top bit.
            if (static_cast<int64_t>(result) != reader.Integer(value)) reader.Fail("number out of range");
        }
    }
};

// clang-format off
template <> struct StoredAs<bool> : StoredNumber<PrimitiveType::Boolean> { static StoredName Name() { return {"System.Boolean"}; } };
// The name goes into the class names of lists and maps, as in "List`1[[System.Byte, ...]]", and
// the type declares members and array elements. A number type without a line here falls to the
// general template, which wants a DescribeStored.
template <> struct StoredAs<uint8_t> : StoredNumber<PrimitiveType::Byte> { static StoredName Name() { return {"System.Byte"}; } };
template <> struct StoredAs<int16_t> : StoredNumber<PrimitiveType::Int16> { static StoredName Name() { return {"System.Int16"}; } };
template <> struct StoredAs<int32_t> : StoredNumber<PrimitiveType::Int32> { static StoredName Name() { return {"System.Int32"}; } };
template <> struct StoredAs<uint32_t> : StoredNumber<PrimitiveType::UInt32> { static StoredName Name() { return {"System.UInt32"}; } };
template <> struct StoredAs<int64_t> : StoredNumber<PrimitiveType::Int64> { static StoredName Name() { return {"System.Int64"}; } };
template <> struct StoredAs<uint64_t> : StoredNumber<PrimitiveType::UInt64> { static StoredName Name() { return {"System.UInt64"}; } };
template <> struct StoredAs<float> : StoredNumber<PrimitiveType::Single> { static StoredName Name() { return {"System.Single"}; } };
template <> struct StoredAs<double> : StoredNumber<PrimitiveType::Double> { static StoredName Name() { return {"System.Double"}; } };
// clang-format on

// --- Texts. Null reads as an empty text, or as an absent one where the type knows the difference.

template <>
struct StoredAs<std::string> {
    static StoredName Name() { return {"System.String"}; }
    static StoredType Type() { return {StoredType::Kind::String}; }
    static StoredValue Write(const std::string& value, StoredWriter& writer) { return writer.Text(value); }
    static void Read(StoredValue value, StoredReader& reader, std::string& result) {
        result = reader.Text(value);
    }
};

template <>
struct StoredAs<Text> : StoredAs<std::string> {
    static StoredValue Write(const Text& value, StoredWriter& writer) {
        // A text that is empty but not absent still gets a node, which is how Read can tell the
        // two apart.
        return value.IsAbsent() ? StoredValue::Null() : writer.Text(value);
    }
    static void Read(StoredValue value, StoredReader& reader, Text& result) {
        result = value.m_kind == StoredValue::Kind::Null ? Text() : Text(reader.Text(value));
    }
};

// --- Lists and maps. Null reads as an empty one.

template <class L, bool IS_LINKED>
struct StoredList {
    using Element = typename L::value_type;

    static StoredName Name();
    static StoredType Type() { return TypeOfClass(Name()); }
    // The elements are written first, so their nodes exist when List puts them into its array.
    static StoredValue Write(const L& list, StoredWriter& writer) {
        std::vector<StoredValue> values;
        values.reserve(list.size());
        for (const Element& element : list)
            values.push_back(StoredAs<Element>::Write(element, writer));
        return writer.List(StoredAs<Element>::Name(), StoredAs<Element>::Type(), values, IS_LINKED);
    }
    static void Read(StoredValue value, StoredReader& reader, L& list) {
        // Lists count towards the depth on their own, so lists within lists are bounded even with
        // no class between them.
        const StoredReader::Level level(reader);
        // Elements that the object started with don't mix with the stored ones, and null leaves
        // the list empty.
        list.clear();
        for (const StoredValue element : reader.List(value, sizeof(Element))) {
            // Each element is read in place, in a default one added at the end, so it must be
            // default constructible. The whole length was already charged by reader.List.
            StoredAs<Element>::Read(element, reader, list.emplace_back());
        }
    }
};

template <class T>
struct StoredAs<std::vector<T>> : StoredList<std::vector<T>, false> {};
template <class T>
struct StoredAs<std::list<T>> : StoredList<std::list<T>, true> {};

StoredName ListName(const StoredName& element, bool isLinked);
StoredName MapName(const StoredName& key, const StoredName& value);

template <class L, bool IS_LINKED>
StoredName StoredList<L, IS_LINKED>::Name() {
    // Goes inwards for nested lists: the name of a list of lists contains the full name of the
    // inner list as its argument.
    return ListName(StoredAs<Element>::Name(), IS_LINKED);
}

// For std::map and whatever else has keys, values and emplace.
template <class M>
    requires requires { typename M::mapped_type; }
// Chosen for each type that has a mapped_type. Reading also needs an emplace that tells whether
// the key was new, which maps with repeated keys don't offer.
struct StoredAs<M> {
    using Key = typename M::key_type;
    using Value = typename M::mapped_type;

    static StoredName Name() { return MapName(StoredAs<Key>::Name(), StoredAs<Value>::Name()); }
    static StoredType Type() { return TypeOfClass(Name()); }
    static StoredValue Write(const M& map, StoredWriter& writer) {
        std::vector<StoredValue> keys, values;
        for (const auto& [key, value] : map) {
            keys.push_back(StoredAs<Key>::Write(key, writer));
            values.push_back(StoredAs<Value>::Write(value, writer));
        }
        return writer.Map(StoredAs<Key>::Name(), StoredAs<Key>::Type(), StoredAs<Value>::Name(),
                          StoredAs<Value>::Type(), keys, values);
    }
    static void Read(StoredValue value, StoredReader& reader, M& map) {
        const StoredReader::Level level(reader);
        map.clear();
        for (const auto& [storedKey, storedValue] : reader.Map(value, sizeof(Key) + sizeof(Value))) {
            // Key and value are read into locals first, because a key in a map can't be changed
            // after it is placed.
            Key key{};
            Value mapped{};
            StoredAs<Key>::Read(storedKey, reader, key);
            StoredAs<Value>::Read(storedValue, reader, mapped);
            // A repeated key fails the read instead of being dropped silently.
            if (!map.emplace(std::move(key), std::move(mapped)).second) reader.Fail("two entries of one key");
        }
    }
};

// --- Whole objects.

template <class T>
Bytes WriteStored(const T& object) {
    StoredWriter writer;
    // The graph is completed before any bytes are made, since Write needs the root and all
    // layouts.
    writer.m_graph.m_root = StoredAs<T>::Write(object, writer);
    return writer.m_graph.Write();
}

// Nothing when the bytes hold a sound object, but of another class. Throws CodecError when they
// hold none. What follows the object is ignored.
template <class T>
std::optional<T> ReadStored(ByteView bytes) {
    // Declared before the reader, which refers to it. The object returned has its own copies of
    // the texts, so it doesn't depend on the graph.
    const StoredGraph graph = StoredGraph::Read(bytes);
    StoredReader reader(graph);
    // Only the root is checked this mildly; a wrong class further down throws. A null root gives
    // nothing as well.
    if (!reader.IsOf(graph.m_root, StoredAs<T>::Name().m_class)) return std::nullopt;
    // Starts from a default object, so members that aren't stored have their initial values.
    std::optional<T> object(std::in_place);
    StoredAs<T>::Read(graph.m_root, reader, *object);
    return object;
}

}  // namespace VelmorGames::Codec
