#pragma once

#include <functional>
#include <optional>
#include <string>

#include "session/model/ChatsInfo.h"
#include "ui/lists/VerticalAdaptiveScrollRect.h"

namespace platform {
class Image;
class Label;
class LayoutGroup;
}  // namespace platform

namespace VelmorGames {

// When something was said, for above its bubble: "21:40", "Yesterday 21:40", "Tuesday 21:40". Empty when the
// one before it is less than half an hour older, and of a first one that is as fresh.
std::string ChatTime(int64_t time, std::optional<int64_t> previous);

// Where things stand in the bubbles of one side, from the middle of the head.
struct ChatPostion {
    Vec3 HeadPosition, NamePosition, ContentPosition;
    Vec2 ContentPivot;  // a bubble grows away from the head
    int ContentLeftPadding = 0;
    Colour FrameColour, ContentColor;
    void Describe(Description& d);
};

// A message: others' to the left with their name, the player's own to the right.
class UIChatItemView : public VerticalAdaptiveItem {
    VELMOR_CLASS(UIChatItemView);

    static constexpr int64_t INTERVAL_TIME = 1'800'000;  // ms without a word, after which the time is told

    std::function<void(const Protocol::PlayerSummaryInfoProto&)> OnHeadAcion;

    // Without a sender it is the player's own.
    void SetData(const Protocol::PlayerSummaryInfoProto* sender, const ChatsInfo::ChatMessage& message,
                 const std::string& time);
    float GetHeight() override;
    void OnHeadClick();
    void Describe(Description& d) override;

private:
    void RefreshUI(bool hasTime);

    Link<SceneObject> objTime, defHeadIcon;
    Link<platform::Label> txtTime, txtPlayerName, txtContent;
    Link<platform::Image> headIcon, imgContent;
    Link<UiRect> rectChat, rectHead;
    ChatPostion leftPosition, rightPosition;
    float chatPosY = 0, noTimeChatPosY = 0;
    float minConentHeight = 0;
    std::optional<Protocol::PlayerSummaryInfoProto> player;
};

// Somebody with whom the player has talked, and the last thing that was said.
class UIChatPlayerView : public ViewComponent {
    VELMOR_CLASS(UIChatPlayerView);

    std::function<void(const ChatsInfo::ChatPlayerPtr&)> OnSelected;

    void SetData(const ChatsInfo::ChatPlayerPtr& partner);
    void OnClick();
    void Describe(Description& d) override;

private:
    Link<platform::Label> txtTime, txtPlayerName, txtLevel, txtContent;
    Link<platform::Image> headIcon;
    Link<SceneObject> defHeadIcon, objNewNotice;
    ChatsInfo::ChatPlayerPtr chatPlayer;
};

}  // namespace VelmorGames
