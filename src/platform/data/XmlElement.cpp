/*
 * Turns XML text into a tree of elements, answers searches in it and writes it back as text. Parse
 * lets pugixml read the text first, then scans the raw text for entities, checks the top level and
 * has XmlTreeReader copy the nodes depth first; the result owns its strings and outlives pugixml's
 * document. Error lines come from offsets into the original text. Searches return pointers into
 * the tree, which hold until the vector they point into changes or the tree goes away.
 */
#include "platform/data/XmlElement.h"

#include <algorithm>
#include <pugixml.hpp>

namespace platform {

// Copies pugixml's tree into ours and keeps the lines.
class XmlTreeReader {
public:
    explicit XmlTreeReader(std::string_view text) {
        // Noted once, so that LineAt can search by halves instead of counting from the start for
        // each element.
        for (size_t i = 0; i < text.size(); ++i) {
            if (text[i] == '\n') m_lineEnds.push_back(i);
        }
    }

    int LineAt(ptrdiff_t offset) const {
        const auto end = std::lower_bound(m_lineEnds.begin(), m_lineEnds.end(), static_cast<size_t>(offset));
        return static_cast<int>(end - m_lineEnds.begin()) + 1;
    }

    void Read(const pugi::xml_node& from, XmlElement& to, int depth) const {
        to.m_name = from.name();
        // Set before the depth check, whose error reports it.
        to.m_line = LineAt(from.offset_debug());
        if (depth > MAX_DOCUMENT_DEPTH) throw FormatError("XML: nested too deeply", to.m_line);
        for (const pugi::xml_attribute& attribute : from.attributes()) {
            // pugixml accepts repeated attributes, so they are looked up among those already
            // copied.
            if (to.Attribute(attribute.name())) {
                throw FormatError("XML: attribute \"" + std::string(attribute.name()) + "\" comes twice",
                                  to.m_line);
            }
            to.m_attributes.emplace_back(attribute.name(), attribute.value());
        }
        size_t count = 0;
        for (const pugi::xml_node& child : from.children()) {
            if (child.type() == pugi::node_element) ++count;
        }
        // With the room reserved, adding a child does not move the finished subtrees before it.
        to.m_children.reserve(count);
        for (const pugi::xml_node& child : from.children()) {
            if (child.type() == pugi::node_element) {
                Read(child, to.m_children.emplace_back(), depth + 1);
            } else if (child.type() == pugi::node_pcdata || child.type() == pugi::node_cdata) {
                // Pieces around child elements run together: "<a>x<b/>y</a>" gives the text "xy",
                // and where the child stood is lost.
                to.m_text += child.value();
            }
        }
    }

private:
    std::vector<size_t> m_lineEnds;
};

namespace {

// The reader itself would leave an unknown entity in the text as it stands.
void RefuseUnknownEntities(std::string_view text, const XmlTreeReader& reader) {
    size_t i = 0;
    while ((i = text.find_first_of("<&", i)) != std::string_view::npos) {
        const std::string_view rest = text.substr(i);
        // Comments, CDATA sections and processing instructions may hold a bare &, so the scan
        // jumps to their end. The end marks contain neither < nor &, so the search can go on from
        // there.
        const std::string_view close = rest.starts_with("<!--")        ? "-->"
                                       : rest.starts_with("<![CDATA[") ? "]]>"
                                       : rest.starts_with("<?")        ? "?>"
                                                                       : "";
        if (!close.empty()) {
            i = text.find(close, i);
            if (i == std::string_view::npos) return;
            continue;
        }
        if (rest[0] == '&') {
            // The named ones must match with their semicolon; "&#" lets numeric references such as
            // &#233; through. "&nbsp;" and "a & b" are refused.
            constexpr std::string_view KNOWN[] = {"&lt;", "&gt;", "&amp;", "&quot;", "&apos;", "&#"};
            const bool isKnown =
                std::any_of(std::begin(KNOWN), std::end(KNOWN),
                            [&](std::string_view entity) { return rest.starts_with(entity); });
            if (!isKnown) {
                throw FormatError("XML: unknown entity or a bare &",
                                  reader.LineAt(static_cast<ptrdiff_t>(i)));
            }
        }
        // Steps past this character, or the search would find it again without end.
        ++i;
    }
}

void WriteEscaped(std::string& out, std::string_view text, bool isAttribute) {
    for (const char c : text) {
        switch (c) {
            case '&':
                out += "&amp;";
                break;
            case '<':
                out += "&lt;";
                break;
            case '>':
                out += "&gt;";
                break;
            // Written as a reference because XML readers turn a plain carriage return into a line
            // feed.
            case '\r':
                out += "&#13;";
                break;
            case '"':
                out += isAttribute ? "&quot;" : "\"";
                break;
            // In an attribute a plain line end or tab would be read back as a blank; in text both
            // survive as they are.
            case '\n':
                out += isAttribute ? "&#10;" : "\n";
                break;
            case '\t':
                out += isAttribute ? "&#9;" : "\t";
                break;
            // The cast matters where char is signed: bytes of UTF-8 from 0x80 up would be negative
            // and get lost.
            default:
                // XML has no way to write the other control characters.
                if (static_cast<unsigned char>(c) >= 0x20) out += c;
        }
    }
}

// Without `isIndented` everything stays on one line: text beside elements would grow otherwise.
void WriteElement(std::string& out, const XmlElement& element, int depth, bool isIndented) {
    out += '<' + element.Name();
    for (const auto& [name, value] : element.Attributes()) {
        out += ' ' + name + "=\"";
        WriteEscaped(out, value, true);
        out += '"';
    }
    if (element.Text().empty() && element.Children().empty()) {
        out += " />";
        return;
    }
    out += '>';
    // Text goes before the children, wherever it stood in a document that was read.
    WriteEscaped(out, element.Text(), false);
    // Handed on to the children, so once an element has text, nothing below it is indented either.
    const bool isIndentedInside = isIndented && element.Text().empty();
    const auto newLine = [&](int indent) {
        if (!isIndentedInside) return;
        out += '\n';
        out.append(static_cast<size_t>(indent) * 2, ' ');
    };
    for (const XmlElement& child : element.Children()) {
        newLine(depth + 1);
        WriteElement(out, child, depth + 1, isIndentedInside);
    }
    if (!element.Children().empty()) newLine(depth);
    out += "</" + element.Name() + '>';
}

// A child is added before its own descendants, which gives document order. The starting element is
// not among the results.
void CollectDescendants(const XmlElement& element, std::string_view name,
                        std::vector<const XmlElement*>& found) {
    for (const XmlElement& child : element.Children()) {
        if (child.Name() == name) found.push_back(&child);
        CollectDescendants(child, name, found);
    }
}

}  // namespace

XmlElement XmlElement::Parse(std::string_view text) {
    if (text.size() > MAX_DOCUMENT_BYTES) throw FormatError("XML text too long");
    const XmlTreeReader reader(text);
    pugi::xml_document document;
    // By default pugixml skips a document type silently; parse_doctype keeps it as a node, so that
    // the loop below can refuse it. Fixing the encoding to UTF-8 avoids a conversion that would
    // shift the offsets.
    const pugi::xml_parse_result result = document.load_buffer(
        text.data(), text.size(), pugi::parse_default | pugi::parse_doctype, pugi::encoding_utf8);
    if (!result) throw FormatError(std::string("XML: ") + result.description(), reader.LineAt(result.offset));
    RefuseUnknownEntities(text, reader);

    // Exists at this point: load_buffer reports a text without an element as an error.
    const pugi::xml_node root = document.document_element();
    for (const pugi::xml_node& node : document.children()) {
        if (node.type() == pugi::node_doctype) throw FormatError("XML: document types are not accepted");
        // pugixml itself accepts several elements at the top level.
        if (node.type() == pugi::node_element && node != root) {
            throw FormatError("XML: more than one root element", reader.LineAt(node.offset_debug()));
        }
    }
    XmlElement element;
    reader.Read(root, element, 1);
    return element;
}

const std::string* XmlElement::Attribute(std::string_view name) const {
    for (const auto& [key, value] : m_attributes) {
        if (key == name) return &value;
    }
    return nullptr;
}

// The fallback is for absent attributes; one that is present but empty gives "".
std::string XmlElement::Attribute(std::string_view name, std::string_view fallback) const {
    const std::string* const value = Attribute(name);
    return value ? *value : std::string(fallback);
}

std::vector<const XmlElement*> XmlElement::Children(std::string_view name) const {
    std::vector<const XmlElement*> found;
    for (const XmlElement& child : m_children) {
        if (child.m_name == name) found.push_back(&child);
    }
    return found;
}

const XmlElement* XmlElement::First(std::string_view name) const {
    for (const XmlElement& child : m_children) {
        if (child.m_name == name) return &child;
    }
    return nullptr;
}

std::vector<const XmlElement*> XmlElement::Descendants(std::string_view name) const {
    std::vector<const XmlElement*> found;
    CollectDescendants(*this, name, found);
    return found;
}

// Returns the new child, while SetText and SetAttribute return the element itself, so calls can be
// chained into the child.
XmlElement& XmlElement::Add(XmlElement child) {
    return m_children.emplace_back(std::move(child));
}

XmlElement& XmlElement::Add(std::string name) {
    return m_children.emplace_back(std::move(name));
}

XmlElement& XmlElement::SetText(std::string text) {
    m_text = std::move(text);
    return *this;
}

// Replacing in place keeps the order and avoids a second attribute of the same name, which Parse
// would refuse.
XmlElement& XmlElement::SetAttribute(std::string_view name, std::string value) {
    for (auto& [key, old] : m_attributes) {
        if (key == name) {
            old = std::move(value);
            return *this;
        }
    }
    m_attributes.emplace_back(name, std::move(value));
    return *this;
}

std::string XmlElement::Write() const {
    std::string out;
    WriteElement(out, *this, 0, true);
    return out;
}

}  // namespace platform
