#pragma once

#include <string>
#include <vector>

#include "codec/Codec.h"

// Objects in the binary format of [MS-NRBF], as plain data: reading makes nothing but
// numbers, texts and names. "codec/StoredObject.h" turns them into the game's own classes.
namespace VelmorGames::Codec {

enum class PrimitiveType : uint8_t {
    None = 0,
    Boolean = 1,
    Byte = 2,
    Double = 6,
    Int16 = 7,
    Int32 = 8,
    Int64 = 9,
    SByte = 10,
    Single = 11,
    UInt16 = 14,
    UInt32 = 15,
    UInt64 = 16,
};

// What a member or an array's element is declared as.
struct StoredType {
    enum class Kind : uint8_t {
        Primitive = 0,
        String = 1,
        Object = 2,
        SystemClass = 3,
        Class = 4,
        ObjectArray = 5,
        StringArray = 6,
        PrimitiveArray = 7,
    };
    Kind m_kind = Kind::Object;
    PrimitiveType m_primitive = PrimitiveType::None;
    std::string m_class{};
    std::string m_library{};  // empty for the runtime's own classes
};

struct StoredMember {
    std::string m_name;
    StoredType m_type;
};

struct StoredLayout {
    std::string m_class;
    std::string m_library{};
    std::vector<StoredMember> m_members{};
    bool m_isValue = false;  // enums and pairs, which stand inside what holds them
};

struct StoredValue {
    // A reference is a node that isn't known yet; there are none left in a graph that was read.
    enum class Kind : uint8_t { Null, Integer, Real, Node, Reference };

    static StoredValue Null() { return {Kind::Null, {0}}; }
    static StoredValue Integer(int64_t value) { return {Kind::Integer, {value}}; }
    static StoredValue Real(double value) { return {Kind::Real, {.m_real = value}}; }
    static StoredValue Node(size_t index) { return {Kind::Node, {static_cast<int64_t>(index)}}; }
    static StoredValue Reference(int32_t id) { return {Kind::Reference, {id}}; }

    Kind m_kind;
    union {
        int64_t m_integer;  // unsigned numbers by their bits; a node's index
        double m_real;
    } m_as;
};

// A text, an array or an object of some layout.
struct StoredNode {
    enum class Kind : uint8_t { Text, Array, Object };
    Kind m_kind;
    uint32_t m_type = 0;  // index of an object's layout, or of an array's element type
    size_t m_first = 0;   // of its values; of its characters
    size_t m_count = 0;
};

class StoredGraph {
public:
    // Throws CodecError for whatever isn't sound. Bytes after the end of the record are ignored.
    static StoredGraph Read(ByteView bytes);
    Bytes Write() const;

    const StoredNode& NodeAt(StoredValue value) const {
        return m_nodes[static_cast<size_t>(value.m_as.m_integer)];
    }
    std::string_view TextOf(const StoredNode& node) const {
        return std::string_view(m_characters).substr(node.m_first, node.m_count);
    }
    std::span<const StoredValue> ValuesOf(const StoredNode& node) const {
        return std::span(m_values).subspan(node.m_first, node.m_count);
    }

    StoredValue AddText(std::string_view text);
    // With room for that many values, null at first.
    StoredValue AddObject(size_t layout) {
        return AddNode(StoredNode::Kind::Object, layout, m_layouts[layout].m_members.size());
    }
    StoredValue AddArray(StoredType elements, size_t count) {
        m_elementTypes.push_back(std::move(elements));
        return AddNode(StoredNode::Kind::Array, m_elementTypes.size() - 1, count);
    }
    void SetValue(StoredValue node, size_t index, StoredValue value) {
        m_values[NodeAt(node).m_first + index] = value;
    }

    StoredValue m_root = StoredValue::Null();
    std::vector<StoredLayout> m_layouts;
    std::vector<StoredType> m_elementTypes;

private:
    friend class StoredGraphReader;

    StoredValue AddNode(StoredNode::Kind kind, size_t type, size_t count);

    std::vector<StoredNode> m_nodes;
    std::vector<StoredValue> m_values;
    std::string m_characters;
};

}  // namespace VelmorGames::Codec
