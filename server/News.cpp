#include <algorithm>

#include "protocol/profile.h"
#include "server/Game.h"
#include "server/Records.h"

namespace VelmorGames::LocalServer {

using namespace Protocol;

std::map<int32_t, int32_t> CountNews(const Game& game) {
    std::map<int32_t, int32_t> news;
    news[int32_t(NewNoticeProto_TypeEnum::Mail)] = 0;
    return news;
}

}  // namespace VelmorGames::LocalServer
