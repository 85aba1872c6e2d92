#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/data/FormatError.h"

namespace platform {

// An XML element with all below it, to read or to build and write. Comments, processing
// instructions and white space between elements are dropped while reading.
class XmlElement {
public:
    using AttributeList = std::vector<std::pair<std::string, std::string>>;

    explicit XmlElement(std::string name = {}) : m_name(std::move(name)) {}

    // The document's root element. Throws FormatError with the line; a document type definition
    // and any but the five standard entities are refused.
    static XmlElement Parse(std::string_view text);

    const std::string& Name() const { return m_name; }
    const std::string& Text() const { return m_text; }  // its own, without that of its children
    int Line() const { return m_line; }                 // 0 when built by hand

    const AttributeList& Attributes() const { return m_attributes; }
    const std::string* Attribute(std::string_view name) const;  // null when absent
    std::string Attribute(std::string_view name, std::string_view fallback) const;

    const std::vector<XmlElement>& Children() const { return m_children; }
    std::vector<const XmlElement*> Children(std::string_view name) const;
    const XmlElement* First(std::string_view name) const;  // direct child, null when absent
    // At any depth, in document order.
    std::vector<const XmlElement*> Descendants(std::string_view name) const;

    // The reference holds until the next Add on the same element.
    XmlElement& Add(std::string name);
    XmlElement& Add(XmlElement child);
    XmlElement& SetText(std::string text);
    XmlElement& SetAttribute(std::string_view name, std::string value);

    // Indented by two blanks, without declaration.
    std::string Write() const;

private:
    friend class XmlTreeReader;

    std::string m_name;
    std::string m_text;
    AttributeList m_attributes;
    std::vector<XmlElement> m_children;
    int m_line = 0;
};

}  // namespace platform
