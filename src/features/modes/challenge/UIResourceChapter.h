#pragma once

#include <functional>
#include <string>
#include <vector>

#include "config/Templates.h"
#include "framework/services/TimerUtil.h"
#include "ui/core/UIScreenController.h"
#include "ui/core/UIScreenView.h"
#include "ui/lists/RowList.h"

namespace platform {
class Button;
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

// On which days a supply chapter is open. Its day numbers count the names of "TEXT_DAY_OF_WEEK", which begin
// with Saturday.
struct ResourceDays {
    static bool IsOpenOn(const Template::ChapterTemplateX& chapter, Weekday day);
    static std::string Names(
        const Template::ChapterTemplateX& chapter);  // "Sunday Tuesday "; "" for every day
};

// Chapters that bring supplies, again and again, for energy.
class UIResourceChapterViewModel : public UIScreenViewModel {
    VELMOR_CLASS(UIResourceChapterViewModel);
    using UIScreenViewModel::UIScreenViewModel;

    std::vector<const Template::ChapterTemplateX*> ChapterCollection;
};

class UIResourceChapterController : public UIScreenControllerOf<UIResourceChapterViewModel> {
    VELMOR_CLASS(UIResourceChapterController);
    UIResourceChapterController() { m_help = {101000171, 101000172}; }
    void Wire(UIResourceChapterViewModel& model) override;
};

class UIResourceChapterItem : public Component {
    VELMOR_CLASS(UIResourceChapterItem);

    std::function<void(UIResourceChapterItem&)> onClick;

    void SetData(const Template::ChapterTemplateX& chapter);
    // By the place in the view's list of chapters.
    void ShowLand(size_t index);
    void SetSprites(const std::string& background, const std::string& reward);
    int ChapterId() const { return m_data ? m_data->ID : 0; }
    void OnClick_Enter();
    void Describe(Description& d) override;

private:
    Link<platform::Label> textTitle, textLimit;
    Link<platform::Button> btnEnter;
    Link<SceneObject> objClosed, lands;
    Link<platform::Image> imgBackground, imgReward;
    const Template::ChapterTemplateX* m_data = nullptr;
};

class UIResourceChapterView : public UIScreenView<UIResourceChapterViewModel> {
    VELMOR_CLASS(UIResourceChapterView);
    void Refresh() override;
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    enum class ResourceChapterMode {
        Gold = 5301,
        ExpHero = 5302,
        EquipmentIntensify = 5303,
        EquipmentAdvance = 5304
    };
    friend std::span<const platform::EnumName<ResourceChapterMode>> EnumNames(ResourceChapterMode);
    // The pictures of the chapter of that number.
    struct ChapterItem {
        ResourceChapterMode mode{};
        std::string sprBackground, sprReward;
        void Describe(Description& d) {
            d.Field("mode", mode).Field("sprBackground", sprBackground).Field("sprReward", sprReward);
        }
    };

    std::vector<ChapterItem> chapters;
    Link<UIResourceChapterItem> objItem;
    Link<SceneObject> content;
    RowList<UIResourceChapterItem> itemViews;
};

}  // namespace VelmorGames
