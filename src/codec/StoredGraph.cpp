/*
 * Turns a stream of stored objects into a StoredGraph and back. StoredGraphReader goes through the
 * bytes record by record, collects the values of unfinished objects on one shared stack, and swaps
 * references for nodes once every record is in, since they may point forward. GraphWriter begins
 * at the root and works off a queue, so that it writes only what the root leads to. Both must keep
 * to the same order of parts within a record: a change to one side needs its counterpart in the
 * other. Malformed input ends in a CodecError.
 */
#include "codec/StoredGraph.h"

#include <algorithm>
#include <cstring>
#include <deque>
#include <unordered_map>

#include "base/Utf8.h"

// The format, as far as it occurs here; all numbers are little-endian:
//
//     stream:  header record… end
//     record:  [kind:1] and by its kind
//       class:       [id:4][name][count:4][member names…][member types…][library:4] members…
//       class again: [id:4][id of one of its kind:4] members…
//       array:       [id:4][length:4]…, elements
//       text:        [id:4][length: 7 bits a byte][UTF-8]
//       reference:   [id:4] of an object that stands elsewhere, often further on
//     A member or element of a primitive type is its bare bytes, any other one a record.
namespace VelmorGames::Codec {
namespace {

// These numbers are the kind bytes of the stream itself, so they can't be renumbered.
enum class RecordKind : uint8_t {
    Header = 0,
    ClassAgain = 1,
    SystemClass = 4,
    Class = 5,
    Text = 6,
    Array = 7,
    Primitive = 8,
    Reference = 9,
    Null = 10,
    End = 11,
    Library = 12,
    FewNulls = 13,
    Nulls = 14,
    PrimitiveArray = 15,
    ObjectArray = 16,
    TextArray = 17,
};

// Objects may stand within each other this deep; as a rule they only refer to each other.
constexpr int MAX_DEPTH = 32;
// Empty places cost no bytes, so their number needs a bound of its own.
constexpr size_t MAX_NULLS = 1 << 22;

// Bytes that a number takes in the stream. It throws for None and for a byte that names no listed
// type, since such a number has no known length.
size_t SizeOf(PrimitiveType type) {
    switch (type) {
        case PrimitiveType::Boolean:
        case PrimitiveType::Byte:
        case PrimitiveType::SByte:
            return 1;
        case PrimitiveType::Int16:
        case PrimitiveType::UInt16:
            return 2;
        case PrimitiveType::Int32:
        case PrimitiveType::UInt32:
        case PrimitiveType::Single:
            return 4;
        case PrimitiveType::Int64:
        case PrimitiveType::UInt64:
        case PrimitiveType::Double:
            return 8;
        case PrimitiveType::None:
            break;
    }
    throw CodecError("stored object: unknown kind of number");
}

}  // namespace

// Good for one Read: m_rest shrinks from the front as bytes are taken. On an error the graph is
// left half filled, which is why StoredGraph::Read hands it out only after success.
class StoredGraphReader {
public:
    StoredGraphReader(ByteView bytes, StoredGraph& graph) : m_rest(bytes), m_graph(graph) {}

    void Read() {
        if (Take<RecordKind>() != RecordKind::Header) Fail("no header");
        const int32_t root = Take<int32_t>();
        Take<int32_t>();
        if (Take<int32_t>() != 1 || Take<int32_t>() != 0) Fail("unknown version");
        // The end record is only looked at, not taken, and bytes behind it are ignored. A stream
        // that stops without one fails in PeekKind as cut short.
        while (PeekKind() != RecordKind::End) {
            if (PeekKind() == RecordKind::Library) {
                ReadLibrary();
            } else {
                ReadRecord(0);
            }
        }
        // This has to wait for the last record, since a reference may name an object that comes
        // later. One pass is enough: only texts, objects and arrays are registered, so Find never
        // returns another reference.
        for (StoredValue& value : m_graph.m_values) {
            if (value.m_kind == StoredValue::Kind::Reference)
                value = Find(static_cast<int32_t>(value.m_as.m_integer));
        }
        m_graph.m_root = Find(root);
    }

private:
    [[noreturn]] static void Fail(const char* why) { throw CodecError(std::string("stored object: ") + why); }

    // The one place where m_rest moves on, and so the one bounds check that every read goes
    // through. The size is compared with what is left before anything is cut off.
    ByteView TakeBytes(size_t size) {
        if (size > m_rest.size()) Fail("cut short");
        const ByteView taken = m_rest.first(size);
        m_rest = m_rest.subspan(size);
        return taken;
    }
    template <class T>
    T Take() {
        T value;
        // Copied rather than cast, because a number may stand at an unaligned address. The bytes
        // are taken as they are, which needs a little-endian machine.
        std::memcpy(&value, TakeBytes(sizeof(T)).data(), sizeof(T));
        return value;
    }
    RecordKind PeekKind() const {
        if (m_rest.empty()) Fail("cut short");
        return static_cast<RecordKind>(m_rest.front());
    }
    std::string_view TakeText() {
        size_t length = 0;
        for (int shift = 0;; shift += 7) {
            // Five bytes of 7 bits are the most a length may have, with shifts 0 to 28. For
            // example 0xAC 0x02 reads as 44 + (2 << 7) = 300.
            if (shift > 28) Fail("endless length");
            const uint8_t byte = Take<uint8_t>();
            length |= static_cast<size_t>(byte & 0x7F) << shift;
            if (byte < 0x80) break;
        }
        const ByteView bytes = TakeBytes(length);
        return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
    }

    // Every number is widened to one of two forms, integer or real, and its width survives only in
    // the PrimitiveType. A UInt64 is taken with its bits as signed, so the largest one arrives as
    // -1; PutPrimitive copies the same 8 bytes back.
    StoredValue TakePrimitive(PrimitiveType type) {
        switch (type) {
            case PrimitiveType::Boolean:
                return StoredValue::Integer(Take<uint8_t>() != 0);
            case PrimitiveType::Byte:
                return StoredValue::Integer(Take<uint8_t>());
            case PrimitiveType::SByte:
                return StoredValue::Integer(Take<int8_t>());
            case PrimitiveType::Int16:
                return StoredValue::Integer(Take<int16_t>());
            case PrimitiveType::UInt16:
                return StoredValue::Integer(Take<uint16_t>());
            case PrimitiveType::Int32:
                return StoredValue::Integer(Take<int32_t>());
            case PrimitiveType::UInt32:
                return StoredValue::Integer(Take<uint32_t>());
            case PrimitiveType::Int64:
            case PrimitiveType::UInt64:
                return StoredValue::Integer(Take<int64_t>());
            case PrimitiveType::Single:
                return StoredValue::Real(Take<float>());
            case PrimitiveType::Double:
                return StoredValue::Real(Take<double>());
            case PrimitiveType::None:
                break;
        }
        Fail("unknown kind of number");
    }

    void ReadLibrary() {
        // Skips the kind byte, which the callers have only peeked at.
        Take<RecordKind>();
        const int32_t id = Take<int32_t>();
        // The name remains a view into the input, which must outlive the reader. A library id that
        // occurs again replaces the earlier one, whereas a repeated object id is an error in
        // Register.
        m_libraries.insert_or_assign(id, TakeText());
    }
    std::string_view TakeLibrary() {
        const auto library = m_libraries.find(Take<int32_t>());
        if (library == m_libraries.end()) Fail("unknown library");
        return library->second;
    }

    // Reads what follows a type's kind, which depends on that kind and may be nothing. An unknown
    // kind must fail here, as the length of its details can't be told and all later reads would be
    // out of step.
    void TakeTypeDetails(StoredType& type) {
        switch (type.m_kind) {
            case StoredType::Kind::Primitive:
            case StoredType::Kind::PrimitiveArray:
                type.m_primitive = Take<PrimitiveType>();
                return;
            case StoredType::Kind::SystemClass:
                type.m_class = TakeText();
                return;
            case StoredType::Kind::Class:
                type.m_class = TakeText();
                type.m_library = TakeLibrary();
                return;
            case StoredType::Kind::String:
            case StoredType::Kind::Object:
            case StoredType::Kind::ObjectArray:
            case StoredType::Kind::StringArray:
                return;
        }
        Fail("unknown kind of type");
    }

    // An id must be unique in the stream, or a reference to it would have two meanings.
    void Register(int32_t id, StoredValue node) {
        if (!m_nodesById.emplace(id, node).second) Fail("two objects of one id");
    }
    StoredValue Find(int32_t id) const {
        const auto node = m_nodesById.find(id);
        if (node == m_nodesById.end()) Fail("reference to nothing");
        return node->second;
    }

    // The value that the next record stands for.
    StoredValue ReadRecord(int depth) {
        // Bounds the recursion through ReadObject and ReadArray, so that a deeply nested input
        // can't exhaust the stack. The outermost record has depth 0.
        if (depth > MAX_DEPTH) Fail("nested too deeply");
        // Libraries may also stand right before a nested record: GraphWriter puts them there when
        // an object held by value is the first to need one.
        while (PeekKind() == RecordKind::Library)
            ReadLibrary();
        switch (Take<RecordKind>()) {
            case RecordKind::SystemClass:
                return ReadClass(false, depth);
            case RecordKind::Class:
                return ReadClass(true, depth);
            case RecordKind::ClassAgain: {
                const int32_t id = Take<int32_t>();
                // Any earlier object of the class may be named here, not just the one that brought
                // the description, because ReadObject notes the layout under each object's id.
                const auto layout = m_layoutsById.find(Take<int32_t>());
                if (layout == m_layoutsById.end()) Fail("unknown class");
                return ReadObject(id, layout->second, depth);
            }
            case RecordKind::Text: {
                const int32_t id = Take<int32_t>();
                const StoredValue text = m_graph.AddText(base::ToUtf8(TakeText()));
                Register(id, text);
                return text;
            }
            case RecordKind::Primitive:
                return TakePrimitive(Take<PrimitiveType>());
            case RecordKind::Reference:
                // The id is kept as it is for now and resolved at the end of Read.
                return StoredValue::Reference(Take<int32_t>());
            case RecordKind::Null:
                return StoredValue::Null();
            case RecordKind::Array:
                return ReadTypedArray(depth);
            case RecordKind::PrimitiveArray: {
                // Taken into locals one by one, because the order in which function arguments are
                // evaluated isn't fixed and the id must be read before the length.
                const int32_t id = Take<int32_t>();
                const int32_t length = Take<int32_t>();
                return ReadArray(id, length, {StoredType::Kind::Primitive, Take<PrimitiveType>()}, depth);
            }
            case RecordKind::ObjectArray: {
                const int32_t id = Take<int32_t>();
                return ReadArray(id, Take<int32_t>(), {StoredType::Kind::Object}, depth);
            }
            case RecordKind::TextArray: {
                const int32_t id = Take<int32_t>();
                return ReadArray(id, Take<int32_t>(), {StoredType::Kind::String}, depth);
            }
            // Runs of nulls end up here too when they stand outside an array, as does an end
            // record in the middle of an object.
            default:
                Fail("unknown record");
        }
    }

    StoredValue ReadClass(bool hasLibrary, int depth) {
        const int32_t id = Take<int32_t>();
        StoredLayout layout{std::string(TakeText())};
        // Each member has at least the length of its name and the kind of its type.
        const int32_t count = Take<int32_t>();
        // Checked before the resize, so that a false count can't claim much memory: with 10 bytes
        // left, 5 members are the most there can be.
        if (count < 0 || static_cast<size_t>(count) > m_rest.size() / 2) Fail("more members than bytes");
        layout.m_members.resize(static_cast<size_t>(count));
        // Names, kinds and details are three separate runs in the stream, not one group for each
        // member, hence the three loops.
        for (StoredMember& member : layout.m_members)
            member.m_name = TakeText();
        for (StoredMember& member : layout.m_members)
            member.m_type.m_kind = Take<StoredType::Kind>();
        for (StoredMember& member : layout.m_members)
            TakeTypeDetails(member.m_type);
        if (hasLibrary) layout.m_library = TakeLibrary();
        m_graph.m_layouts.push_back(std::move(layout));
        return ReadObject(id, m_graph.m_layouts.size() - 1, depth);
    }

    StoredValue ReadObject(int32_t id, size_t layout, int depth) {
        // Noted before the members are read, since a member may hold an object of the same class
        // that already refers back to this id.
        m_layoutsById.emplace(id, layout);
        const size_t first = m_open.size();
        for (size_t i = 0; i < m_graph.m_layouts[layout].m_members.size(); ++i) {
            // Looked up by index on every round, because reading a member can add further layouts.
            // The reference isn't used after the nested read.
            const StoredType& type = m_graph.m_layouts[layout].m_members[i].m_type;
            const bool isPrimitive = type.m_kind == StoredType::Kind::Primitive;
            // ReadRecord leaves m_open as long as it found it, so above `first` there are only
            // this object's own values, in member order.
            m_open.push_back(isPrimitive ? TakePrimitive(type.m_primitive) : ReadRecord(depth + 1));
        }
        // The node is made only now, after all nodes within it, so its values lie side by side in
        // m_values.
        return Close(id, m_graph.AddObject(layout), first);
    }

    // Moves the values read since `first` into their node.
    StoredValue Close(int32_t id, StoredValue node, size_t first) {
        // The node must already have room for exactly the values above `first`. Cutting m_open
        // back to `first` then gives the enclosing object its stack as it was.
        std::copy(m_open.begin() + first, m_open.end(),
                  m_graph.m_values.begin() + m_graph.NodeAt(node).m_first);
        m_open.resize(first, StoredValue::Null());
        Register(id, node);
        return node;
    }

    StoredValue ReadTypedArray(int depth) {
        const int32_t id = Take<int32_t>();
        // Only the plain shape 0 with a single dimension is read; other shapes would carry more
        // numbers before the elements.
        if (Take<uint8_t>() != 0 || Take<int32_t>() != 1) Fail("array of several dimensions");
        const int32_t length = Take<int32_t>();
        StoredType elements{Take<StoredType::Kind>()};
        TakeTypeDetails(elements);
        return ReadArray(id, length, std::move(elements), depth);
    }

    StoredValue ReadArray(int32_t id, int32_t length, StoredType elements, int depth) {
        if (length < 0) Fail("negative length");
        // The claimed length reserves nothing. The values pile up in m_open as they are read, and
        // the node gets its room only when all are there.
        const size_t count = static_cast<size_t>(length);
        const size_t first = m_open.size();
        while (m_open.size() - first < count) {
            // Primitive elements come first because they have no kind byte: a number whose first
            // byte is 13 or 14 would otherwise pass for a run of nulls.
            if (elements.m_kind == StoredType::Kind::Primitive) {
                m_open.push_back(TakePrimitive(elements.m_primitive));
            } else if (PeekKind() == RecordKind::FewNulls || PeekKind() == RecordKind::Nulls) {
                TakeNulls(count - (m_open.size() - first));
            } else {
                m_open.push_back(ReadRecord(depth + 1));
            }
        }
        return Close(id, m_graph.AddArray(std::move(elements), count), first);
    }

    void TakeNulls(size_t room) {
        const bool areFew = Take<RecordKind>() == RecordKind::FewNulls;
        const int32_t count = areFew ? Take<uint8_t>() : Take<int32_t>();
        // A run may fill no more than what is left of its array, and all runs of the stream share
        // one budget. With 5 places and 2 of them read, a run of 3 fits and one of 4 fails.
        if (count < 1 || static_cast<size_t>(count) > std::min(room, m_nullsLeft)) Fail("too many nulls");
        m_nullsLeft -= static_cast<size_t>(count);
        m_open.resize(m_open.size() + static_cast<size_t>(count), StoredValue::Null());
    }

    ByteView m_rest;
    StoredGraph& m_graph;
    size_t m_nullsLeft = MAX_NULLS;
    // Values of the objects and arrays that are being read, the innermost last. Memory is taken
    // only for what has really been read, whatever a count claims.
    std::vector<StoredValue> m_open;
    std::unordered_map<int32_t, std::string_view> m_libraries;
    std::unordered_map<int32_t, StoredValue> m_nodesById;
    std::unordered_map<int32_t, size_t> m_layoutsById;
};

namespace {

// Objects are written one after the other, each as soon as an earlier one has referred to it;
// texts, enums and pairs stand where they are first used.
class GraphWriter {
public:
    explicit GraphWriter(const StoredGraph& graph) : m_graph(graph) {}

    Bytes Write() {
        Put(RecordKind::Header);
        // The root's id, then three numbers of which the reader checks the last two. The root is
        // sure to get id 1, because Refer below is the first to ask for one.
        for (const int32_t number : {1, -1, 1, 0})
            Put(number);
        Refer(m_graph.m_root);
        // Writing a node can add more to the queue; the loop ends when nothing new has been
        // referred to. Since an object is queued only when it gets its id, cycles end too and
        // shared objects are written once.
        while (!m_waiting.empty()) {
            const StoredValue node = m_waiting.front();
            m_waiting.pop_front();
            WriteNode(node);
        }
        Put(RecordKind::End);
        return std::move(m_out);
    }

private:
    template <class T>
    void Put(T value) {
        const auto* bytes = reinterpret_cast<const uint8_t*>(&value);
        m_out.insert(m_out.end(), bytes, bytes + sizeof(T));
    }
    void PutText(std::string_view text) {
        size_t length = text.size();
        // The low 7 bits go first, with the top bit set while more follow: a length of 300 becomes
        // 0xAC 0x02. The cast drops the higher bits, which the next rounds write.
        for (; length >= 0x80; length >>= 7)
            Put(static_cast<uint8_t>(length | 0x80));
        Put(static_cast<uint8_t>(length));
        m_out.insert(m_out.end(), text.begin(), text.end());
    }

    void PutPrimitive(PrimitiveType type, StoredValue value) {
        // A Single is held as a wider real, whose low bytes aren't those of a float, so it has to
        // be converted first.
        if (type == PrimitiveType::Single) return Put(static_cast<float>(value.m_as.m_real));
        // Little-endian, so the low bytes of the widest form are the number itself.
        const auto* bytes = reinterpret_cast<const uint8_t*>(&value.m_as);
        m_out.insert(m_out.end(), bytes, bytes + SizeOf(type));
    }

    // Its id, given when it is first asked for.
    int32_t& IdOf(StoredValue node) { return m_ids[node.m_as.m_integer]; }
    int32_t Refer(StoredValue node) {
        int32_t& id = IdOf(node);
        if (id == 0) {
            id = ++m_lastId;
            m_waiting.push_back(node);
        }
        return id;
    }

    // Libraries are introduced before the record that needs them.
    void Introduce(const std::string& library) {
        // An empty name means a system class, which has no library record. Libraries draw their
        // ids from the same counter as objects and texts, so no number is given twice.
        if (library.empty() || m_libraries.contains(library)) return;
        m_libraries.emplace(library, ++m_lastId);
        Put(RecordKind::Library);
        Put(m_lastId);
        PutText(library);
    }

    void PutTypeDetails(const StoredType& type) {
        switch (type.m_kind) {
            case StoredType::Kind::Primitive:
            case StoredType::Kind::PrimitiveArray:
                return Put(type.m_primitive);
            case StoredType::Kind::SystemClass:
                return PutText(type.m_class);
            case StoredType::Kind::Class:
                PutText(type.m_class);
                // The library must have been introduced by now, otherwise at() throws.
                return Put(m_libraries.at(type.m_library));
            default:
                return;
        }
    }

    bool IsValue(const StoredNode& node) const {
        // The kind has to be checked first: m_type counts into m_layouts only for objects, while
        // for arrays it counts into m_elementTypes.
        return node.m_kind == StoredNode::Kind::Object && m_graph.m_layouts[node.m_type].m_isValue;
    }

    // Chooses how a member or element appears: bare bytes, a null, the object itself or a
    // reference. The declared type decides only about primitives, all else depends on the node.
    // Each empty place gets its own null record, never a run.
    void WriteValue(const StoredType& type, StoredValue value) {
        if (type.m_kind == StoredType::Kind::Primitive) return PutPrimitive(type.m_primitive, value);
        if (value.m_kind == StoredValue::Kind::Null) return Put(RecordKind::Null);
        const StoredNode& node = m_graph.NodeAt(value);
        // Objects held by value are written out in place at each use, with a fresh id every time,
        // and never enter the queue.
        if (IsValue(node)) {
            IdOf(value) = --m_lastValueId;
            // This recurses, so a value within a value is written inside it.
            WriteNode(value);
        } else if (node.m_kind == StoredNode::Kind::Text && IdOf(value) == 0) {
            IdOf(value) = ++m_lastId;
            Put(RecordKind::Text);
            Put(m_lastId);
            PutText(m_graph.TextOf(node));
        } else {
            const int32_t id = Refer(value);
            Put(RecordKind::Reference);
            Put(id);
        }
    }

    void WriteNode(StoredValue value) {
        const StoredNode& node = m_graph.NodeAt(value);
        if (node.m_kind == StoredNode::Kind::Object) {
            WriteObject(IdOf(value), node);
        } else {
            WriteArray(IdOf(value), node);
        }
    }

    void WriteObject(int32_t id, const StoredNode& node) {
        const StoredLayout& layout = m_graph.m_layouts[node.m_type];
        // Entered before the members are written, so an object of the same layout nested in this
        // one already takes the short form, as the reader expects.
        const auto [first, isNew] = m_firstOfLayout.emplace(node.m_type, id);
        if (isNew) {
            // All libraries must be out before the kind byte, as no other record may stand inside
            // the class description. The members' types need theirs as much as the class itself.
            Introduce(layout.m_library);
            for (const StoredMember& member : layout.m_members)
                Introduce(member.m_type.m_library);
            Put(layout.m_library.empty() ? RecordKind::SystemClass : RecordKind::Class);
            Put(id);
            PutText(layout.m_class);
            Put(static_cast<int32_t>(layout.m_members.size()));
            for (const StoredMember& member : layout.m_members)
                PutText(member.m_name);
            for (const StoredMember& member : layout.m_members)
                Put(member.m_type.m_kind);
            for (const StoredMember& member : layout.m_members)
                PutTypeDetails(member.m_type);
            if (!layout.m_library.empty()) Put(m_libraries.at(layout.m_library));
        } else {
            Put(RecordKind::ClassAgain);
            Put(id);
            // The id of the first object with this layout, under which the reader finds the names
            // and types that aren't repeated here.
            Put(first->second);
        }
        const std::span<const StoredValue> values = m_graph.ValuesOf(node);
        for (size_t i = 0; i < values.size(); ++i)
            WriteValue(layout.m_members[i].m_type, values[i]);
    }

    void WriteArray(int32_t id, const StoredNode& node) {
        const StoredType& elements = m_graph.m_elementTypes[node.m_type];
        const int32_t length = static_cast<int32_t>(node.m_count);
        switch (elements.m_kind) {
            case StoredType::Kind::Primitive:
                Put(RecordKind::PrimitiveArray);
                Put(id);
                Put(length);
                Put(elements.m_primitive);
                break;
            case StoredType::Kind::String:
                Put(RecordKind::TextArray);
                Put(id);
                Put(length);
                break;
            // Arrays of Object elements take this general form as well, rather than ObjectArray;
            // the reader accepts either.
            default:
                Introduce(elements.m_library);
                Put(RecordKind::Array);
                Put(id);
                Put(uint8_t{0});  // one dimension that begins at 0
                Put(int32_t{1});
                Put(length);
                Put(elements.m_kind);
                PutTypeDetails(elements);
        }
        for (const StoredValue value : m_graph.ValuesOf(node))
            WriteValue(elements, value);
    }

    const StoredGraph& m_graph;
    Bytes m_out;
    int32_t m_lastId = 0;
    int32_t m_lastValueId = -1;  // values have negative ids, from -2 down
    // Objects and arrays that have an id but aren't written yet, in the order in which they were
    // first referred to.
    std::deque<StoredValue> m_waiting;
    std::unordered_map<int64_t, int32_t> m_ids;
    std::unordered_map<std::string, int32_t> m_libraries;
    // From a layout's index to the id of the first object written with it.
    std::unordered_map<uint32_t, int32_t> m_firstOfLayout;
};

}  // namespace

StoredGraph StoredGraph::Read(ByteView bytes) {
    StoredGraph graph;
    StoredGraphReader(bytes, graph).Read();
    return graph;
}

Bytes StoredGraph::Write() const {
    return GraphWriter(*this).Write();
}

StoredValue StoredGraph::AddText(std::string_view text) {
    // The start is the length before the text is added, so the node has to be made first. With 5
    // characters stored, "abc" gets start 5 and size 3. Keeping positions instead of pointers lets
    // m_characters grow freely.
    m_nodes.push_back({StoredNode::Kind::Text, 0, m_characters.size(), text.size()});
    m_characters += text;
    return StoredValue::Node(m_nodes.size() - 1);
}

// Reserves a run of `count` places at the end of m_values, all null until they are filled. As in
// AddText, the start must be taken before the resize.
StoredValue StoredGraph::AddNode(StoredNode::Kind kind, size_t type, size_t count) {
    m_nodes.push_back({kind, static_cast<uint32_t>(type), m_values.size(), count});
    m_values.resize(m_values.size() + count, StoredValue::Null());
    return StoredValue::Node(m_nodes.size() - 1);
}

}  // namespace VelmorGames::Codec
