/*
 * Declares the popup that shares out a calling item among professions, and the row it repeats for
 * each of them. The opener puts the stack into DrawItem and reads SelectResult after OK; in
 * between, the counts live in the rows and not in the model. A row knows its profession from the
 * template, and the view sums the rows to hold them to the stack's size.
 */
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "protocol/heroes.h"
#include "ui/core/UIPopupView.h"

namespace platform {
class Button;
class Label;
}  // namespace platform

namespace VelmorGames {

class ItemView;
class PackItem;

// Calls out of the bag: so many of each profession.
class UIPopupItemProfessionDrawViewModel : public UIMessageBoxContentViewModel {
    VELMOR_CLASS(UIPopupItemProfessionDrawViewModel);
    std::shared_ptr<PackItem> DrawItem;                        // that of the bag
    // Filled only by OnUseClick, with no entry for a profession left at 0.
    std::vector<Protocol::C2SConsumeItemUseReq> SelectResult;  // to be asked for after OK
};

class DrawProfessionItem : public Component {
    VELMOR_CLASS(DrawProfessionItem);
    using Action = std::function<void(DrawProfessionItem&)>;

    // To be called once for each row, because every call adds another subscription to both
    // buttons.
    void Init(Action addClick, Action subClick);
    int Profession() const { return DrawProfeessionId; }
    int SelectCount() const { return selectCount; }
    // Takes the count as given; callers keep it within 0 and what is owned.
    void SetSelectCount(int count);
    void Describe(Description& d) override;

private:
    int DrawProfeessionId = 0;  // by the template
    Link<platform::Label> textNumber;
    Link<platform::Button> btnAdd, btnSum;
    int selectCount = 0;
};

class UIPopupItemProfessionDrawView : public UIPopupViewBase<UIPopupItemProfessionDrawViewModel> {
    VELMOR_CLASS(UIPopupItemProfessionDrawView);
    void OnUseClick();
    void Describe(Description& d) override;

protected:
    void Bind() override;

private:
    void Add(DrawProfessionItem& row);
    void Subtract(DrawProfessionItem& row);
    // Summed from the rows each time, so there is no total that could disagree with them.
    int CountAll() const;
    void ShowState() const;

    Link<platform::Label> textItemName;
    Link<ItemView> itemView;
    std::vector<Link<DrawProfessionItem>> drawProfessions;
    Link<platform::Button> btnUsed;
};

}  // namespace VelmorGames
