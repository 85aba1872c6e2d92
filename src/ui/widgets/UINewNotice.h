#pragma once

#include <span>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/services/DebugLogger.h"
#include "framework/util/OrderedMap.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"
#include "session/interfaces/RedDots.h"

namespace platform {
class Label;
}

namespace VelmorGames {

std::span<const platform::EnumName<NewNoticeType>> EnumNames(NewNoticeType);

// The mark itself: a red dot, a dot with a number, or a help mark, while anything of its kinds is new.
class UINewNoticeComponent : public Component {
    VELMOR_CLASS(UINewNoticeComponent);

    enum class HotStyle { Help, Number, Point };
    friend std::span<const platform::EnumName<HotStyle>> EnumNames(HotStyle);

    // Adds kinds to those that it has.
    void Bind(const std::vector<NewNoticeType>& types, HotStyle style);
    void OnNewNoticeChanged(NewNoticeType type, int count);

    void OnCreated() override;
    void Describe(Description& d) override;

private:
    void RefreshHotPoint();

    Link<SceneObject> objHotPoint, objHotPointNumber, objHotHelp;
    Link<platform::Label> lblHotNumber;
    OrderedMap<NewNoticeType, int> data_;  // counts
    HotStyle hotStyle = HotStyle::Help;
};

// Says on a button or a row what its mark stands for:
//     <UINewNotice m_style="Number"><m_Types>Mail</m_Types></UINewNotice>
//     <Object name="notice" from="UI/Widgets/UINewNotice"/>
class UINewNotice : public Component {
    VELMOR_CLASS(UINewNotice);

    void AddNoticeType(NewNoticeType type);

    void OnStarted() override { BindTypes(); }
    void Describe(Description& d) override;

private:
    void BindTypes();

    DebugLogger m_logger{"UINewNotice"};
    std::vector<NewNoticeType> m_Types;
    UINewNoticeComponent::HotStyle m_style = UINewNoticeComponent::HotStyle::Point;
    Link<UINewNoticeComponent> newNoticeComponent;  // else the first one at or below
};

}  // namespace VelmorGames
