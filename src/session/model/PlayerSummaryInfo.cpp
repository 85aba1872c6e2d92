#include "session/model/PlayerSummaryInfo.h"

#include <algorithm>
#include <cstdlib>

#include "framework/services/LanguageManager.h"

namespace VelmorGames {

std::string PlayerName(const std::string& name, bool isRobot) {
    if (!isRobot) return name;
    std::string joined;
    for (size_t begin = 0; begin <= name.size();) {
        const size_t end = std::min(name.find('|', begin), name.size());
        joined += LanguageManager::GetText(std::atoi(name.substr(begin, end - begin).c_str()));
        begin = end + 1;
    }
    return joined.empty() ? name : joined;
}

}  // namespace VelmorGames
