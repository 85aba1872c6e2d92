#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace VelmorGames {

// The options of skills and statuses, as their tables write them: "0:1.5,2&1:300". Pieces without exactly one
// colon are passed over, a later key takes an earlier one's place.
class OptionMap {
public:
    void Add(std::string_view options);
    void Set(std::string_view name, std::string value);
    void Clear() { m_options.clear(); }

    // Null for a missing one.
    const std::string* Find(std::string_view name) const;
    // Part `index` of a value with commas; nothing when there is none.
    std::string_view Part(std::string_view name, size_t index, std::string_view otherwise = {}) const;
    size_t PartCount(std::string_view name) const;  // 0 for a missing or empty one

    // A whole value or one part of it; `otherwise` when it is missing or no number.
    static int ToInt(std::string_view text, int otherwise);
    static float ToFloat(std::string_view text, float otherwise);

    // In the order of the table.
    const std::vector<std::pair<std::string, std::string>>& All() const { return m_options; }

private:
    std::vector<std::pair<std::string, std::string>> m_options;
};

}  // namespace VelmorGames
