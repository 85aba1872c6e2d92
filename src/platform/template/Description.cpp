/*
 * Collects what a component's Describe offers and calls its handlers by name. CallHandler builds a
 * Description narrowed to one method, so that only handlers of that name are listed, and
 * CallNearestHandler repeats this up the parents. LinkType fills links from an object and its
 * components. The rest turns numbers, colours and vectors into the texts of described fields and
 * back.
 */
#include "platform/template/Description.h"

#include <array>

#include "base/Hex.h"
#include "platform/log/Log.h"
#include "platform/template/Classes.h"

namespace platform {

Description::Description(Component* component, Wanted wanted, std::string_view handler)
    : m_component(component), m_wanted(wanted), m_handler(handler) {
    // Describe calls back into this object, which works because all members are set up before the
    // body runs. Without a component the lists stay empty, and OfRecord fills them itself.
    if (component) component->Describe(*this);
}

Description& Description::Put(const Entry& entry) {
    // Fields are dropped here when only handlers are wanted; handlers were already sifted by
    // IsWanted.
    if (m_wanted != Wanted::Handlers) m_entries.push_back(entry);
    return *this;
}

Description& Description::Put(HandlerEntry handler) {
    m_handlers.push_back(std::move(handler));
    return *this;
}

bool CallHandler(Component* component, std::string_view method, const EventValue& argument) {
    const Description d(component, Description::Wanted::Handlers, method);
    if (d.Handlers().empty()) return false;
    try {
        // A class that handles what its base handled comes after it.
        d.Handlers().back().m_call(argument);
    } catch (...) {
        // A handler that throws still counts as found, so the result is true and the search
        // upwards ends.
        Log::Caught(std::string(Classes::NameOf(*component)) + "::" + std::string(method),
                    component->Object());
    }
    return true;
}

bool CallNearestHandler(SceneObject* object, std::string_view method, const EventValue& argument) {
    for (; object; object = object->Parent()) {
        const std::vector<Component*> components = object->Components();
        for (Component* component : components) {
            // The first component on an object that has the method takes the event; parents are
            // asked only if none here does.
            if (CallHandler(component, method, argument)) return true;
        }
    }
    return false;
}

// --- FieldType.h

template const FieldType& FieldTypeOf<bool>();
// Each line answers an extern template in FieldType.h; without it the linker would miss the
// function.
template const FieldType& FieldTypeOf<int>();
template const FieldType& FieldTypeOf<float>();
template const FieldType& FieldTypeOf<std::string>();
template const FieldType& FieldTypeOf<std::vector<std::string>>();

bool LinkType::Bind(void* link, SceneObject* object) const {
    // Without a class the link may want the object itself. If not, the first loop matches nothing
    // and the second takes the first component that casts to the wanted interface.
    if (!m_class && m_set(link, object)) return true;
    // The very class goes before those derived from it.
    for (Component* component : object->Components()) {
        if (&component->Type() == m_class) return m_set(link, component);
    }
    for (Component* component : object->Components()) {
        if (m_set(link, component)) return true;
    }
    // Casting null gives null, so this empties the link and returns false.
    return m_set(link, nullptr);
}

bool LinkType::StandIn(void* link, SceneObject* object) const {
    if (Bind(link, object)) return true;
    // Reached only when nothing fitted. A link without a class, or a class without m_create, can't
    // be given a new component.
    return m_class && m_class->m_create && m_set(link, object->AddByType(*m_class));
}

namespace detail {

std::string_view TrimText(std::string_view text) {
    const size_t first = text.find_first_not_of(" \t\r\n");
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
}

std::string PrintNumber(double value) {
    // A float that came from "0.1" prints as such.
    const float narrow = static_cast<float>(value);
    char buffer[32];
    const auto result = static_cast<double>(narrow) == value
                            ? std::to_chars(buffer, buffer + sizeof buffer, narrow)
                            : std::to_chars(buffer, buffer + sizeof buffer, value);
    return std::string(buffer, result.ptr);
}

}  // namespace detail

namespace {

// "1,2,3"; one number stands for all.
template <class T, size_t N>
bool ParseList(std::string_view text, std::array<T, N>& values) {
    // Filled apart from the result, so a bad text leaves the caller's values alone. With N = 3,
    // "5" gives 5,5,5, while "1,2" ends with a count of 2 and is refused.
    std::array<T, N> parsed{};
    size_t count = 0;
    while (count < N) {
        const size_t comma = text.find(',');
        if (!detail::ParseNumber(text.substr(0, comma), parsed[count])) return false;
        ++count;
        if (comma == std::string_view::npos) {
            text = {};
            break;
        }
        text = text.substr(comma + 1);
        // A comma after the last place means too many numbers, or a stray comma at the end.
        if (count == N) return false;
    }
    if (count == 1) parsed.fill(parsed[0]);
    if (count != 1 && count != N) return false;
    values = parsed;
    return true;
}

}  // namespace

bool ParseField(std::string_view text, Colour& value) {
    const std::optional<Colour> colour = Colour::Parse(detail::TrimText(text));
    if (colour) value = *colour;
    return colour.has_value();
}

std::string PrintField(const Colour& value) {
    std::string text = "#";
    // Clamped first so that each part fits a byte: 1.2 becomes 1, then 255, then FF. Alpha is
    // always written, which gives eight digits.
    for (const float part : {value.r, value.g, value.b, value.a})
        base::AppendHex(text, static_cast<uint8_t>(RoundEven(Clamp01(part) * 255)), base::UPPER_HEX);
    return text;
}

bool ParseField(std::string_view text, Vec2& value) {
    std::array<float, 2> v{};
    if (!ParseList(text, v)) return false;
    value = {v[0], v[1]};
    return true;
}

std::string PrintField(const Vec2& value) {
    return detail::PrintNumber(value.x) + "," + detail::PrintNumber(value.y);
}

bool ParseField(std::string_view text, Vec3& value) {
    std::array<float, 3> v{};
    if (!ParseList(text, v)) return false;
    value = {v[0], v[1], v[2]};
    return true;
}

std::string PrintField(const Vec3& value) {
    return PrintField(value.Xy()) + "," + detail::PrintNumber(value.z);
}

bool ParseField(std::string_view text, Int2& value) {
    // Parsed as int, so "1.5" is refused, not rounded.
    std::array<int, 2> v{};
    if (!ParseList(text, v)) return false;
    value = {v[0], v[1]};
    return true;
}

std::string PrintField(const Int2& value) {
    return std::to_string(value.x) + "," + std::to_string(value.y);
}

}  // namespace platform
