#pragma once

#include <functional>
#include <vector>

#include "config/Templates.h"
#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

// One stage on the map: whether it can be played, and how well it was.
class MissionIdView : public Component {
    VELMOR_CLASS(MissionIdView);
    using Stage = Template::DuplicateTemplateX;

    void SetData(const Stage& stage, std::function<void(const Stage&)> clicked);
    // One of the pieces of lane that lead here, until the next data.
    void AddLane(platform::Image* piece) { m_lanes.emplace_back(piece); }
    void UpdateMyself();
    int DuplicateId() const { return m_stage ? m_stage->ID : 0; }
    const Stage* GetStage() const { return m_stage; }
    void OnClick();
    void Describe(Description& d) override;

    // The picture of a stage of that kind.
    static std::string SpriteOf(int type, bool isLocked);  // "" for a kind without one

private:
    void PlayUnlockEffect();

    Link<platform::Image> img;
    Link<SceneObject> objIsCur;  // on the stage that comes next
    Link<platform::Label> textName;
    std::vector<Link<platform::Image>> imgStarList;  // three, and one for the raid
    std::vector<Ref<platform::Image>> m_lanes;
    const Stage* m_stage = nullptr;
    std::function<void(const Stage&)> m_action;
};

}  // namespace VelmorGames
