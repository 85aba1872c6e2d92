#pragma once

#include "framework/PlatformNames.h"
#include "platform/template/Description.h"

namespace VelmorGames {

class IGamePlayer;

// A marker in a battle's scene that binds itself to the battle once the level is loaded.
class ObjectProxy : public Component {
public:
    virtual bool BindToGame(IGamePlayer* /*player*/) { return true; }
};

}  // namespace VelmorGames
