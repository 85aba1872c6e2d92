/*
 * Puts one template on a page and fills it with samples in several passes. ShowAllData feeds the
 * widgets it knows, ShowSamples then applies the template's Sample components and may clone rows,
 * ShowHidden calls the motions, and TellMissing checks the finished tree. The order matters, since
 * later passes work on what earlier ones set or created. All sample heroes and things are drawn by
 * one shared counter, so the order of the walk decides which of them a widget gets.
 */
#include <algorithm>
#include <cctype>
#include <cstdio>
#include <fstream>
#include <iterator>
#include <set>
#include <string>
#include <vector>

#include "config/Kinds.h"
#include "framework/mvvm/ViewBase.h"
#include "gallery/Scenes.h"
#include "look/Icons.h"
#include "platform/graphics/Texture.h"
#include "platform/local/Localisation.h"
#include "platform/log/Log.h"
#include "platform/template/Description.h"
#include "platform/template/Templates.h"
#include "platform/ui/Button.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "platform/ui/Slider.h"
#include "platform/ui/Toggle.h"
#include "platform/ui/ViewMotion.h"
#include "session/model/Artifact.h"
#include "session/model/Card.h"
#include "session/model/Equip.h"
#include "session/model/Goods.h"
#include "session/model/PackItem.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/Sample.h"
#include "ui/widgets/UICardEquipView.h"
#include "ui/widgets/UICardIconComponent.h"
#include "ui/widgets/UICardItemView.h"
#include "ui/widgets/UICardModelComponent.h"
#include "ui/widgets/UICurrency.h"
#include "ui/widgets/UIItemIconComponent.h"
#include "ui/widgets/UIListGoodsView.h"
#include "ui/widgets/UIPlayerAvatarComponent.h"

// One template as a player would see it, without any code of its view: "template UI/UIStore". Heroes, things,
// heads and prices get samples by themselves, all else what the template's <Sample> says.
namespace gallery {

using namespace VelmorGames;

namespace {

constexpr int HEROES[] = {101001, 103002, 105009, 102001, 106002, 104009, 101009, 105002, 103009, 102009};
constexpr int THINGS[] = {602003, 604011, GameDefines::CRYSTAL_ITEM_ID, 602007, GameDefines::GOOD_ITEM_ID,
                          606001};
// Hero and ThingOf advance it even when an id is given, so their calls also shift the samples of
// the widgets after them.
int s_next = 0;  // hero or thing

class TemplateView : public SampleView<ViewModel> {
    VELMOR_CLASS(TemplateView);
};

std::vector<std::string> Split(const std::string& text, char divider) {
    // Starts with one empty part, so the result is never empty: "" gives one part and "a||b" gives
    // three. Put relies on this when it takes a remainder by the size.
    std::vector<std::string> parts{""};
    for (const char c : text)
        c == divider ? static_cast<void>(parts.emplace_back()) : parts.back().push_back(c);
    return parts;
}

// "602003:12" is twelve of them, "103002:5:40" a hero of quality 5 and level 40.
std::vector<int> Numbers(const std::string& text) {
    // Empty text gives a list with a single 0, not an empty list. The samples for "nothing wanted"
    // therefore need {}, as ShowAllData passes it.
    std::vector<int> numbers;
    for (const std::string& part : Split(text, ':'))
        numbers.push_back(std::atoi(part.c_str()));
    return numbers;
}

std::shared_ptr<Card> Hero(const std::vector<int>& wanted) {
    const size_t next = static_cast<size_t>(s_next++);
    const auto card =
        Card::CreateFromTemplate(!wanted.empty() ? wanted[0] : HEROES[next % std::size(HEROES)]);
    if (!card) return card;
    // Missing numbers are spread by the counter: quality runs from 2 to 8 and level from 12 to 71.
    // With next = 3 the quality is 2 + 15 % 7 = 3 and the level 12 + 51 % 60 = 63.
    card->SetQuality(wanted.size() > 1 ? wanted[1] : 2 + static_cast<int>(next * 5 % 7));
    card->SetLevel(wanted.size() > 2 ? wanted[2] : 12 + static_cast<int>(next * 17 % 60));
    return card;
}

struct Thing {
    Protocol::ItemChangeProto::ItemType Type;
    int Id, Num;
};
// The kind follows from the id alone: between 100,000 and 200,000 it is a hero, any other below
// 400,000 is equipment, the rest are items. So 310421 is equipment and 602003 an item. A missing
// amount lies between 1 and 40; next = 6 gives 42 % 40 + 1 = 3.
Thing ThingOf(const std::vector<int>& wanted) {
    const size_t next = static_cast<size_t>(s_next++);
    const int id = !wanted.empty() ? wanted[0] : THINGS[next % std::size(THINGS)];
    const bool isHero = id > 100'000 && id < 200'000;
    using Type = Protocol::ItemChangeProto::ItemType;
    return {isHero         ? Type::Hero
            : id < 400'000 ? Type::Equip
                           : Type::Item,
            id, wanted.size() > 1 ? wanted[1] : static_cast<int>(next * 7 % 40 + 1)};
}

// A widget of the game's with data of its own; false for all others.
bool ShowData(SceneObject* object, const std::vector<int>& wanted) {
    // The first component found decides, so the order of these cases counts for an object that has
    // several. An empty list asks for a sample; otherwise the first number is the id.
    if (auto* const tile = object->Get<UICardItemView>()) {
        tile->SetBaseData(Hero(wanted), false);
    } else if (auto* const icon = object->Get<UICardIconComponent>()) {
        icon->SetData(Hero(wanted));
    } else if (auto* const stand = object->Get<UICardModelComponent>()) {
        stand->SetData(Hero(wanted));
    } else if (auto* const worn = object->Get<UICardEquipView>()) {
        // Without an id this slot is shown empty, unlike the other widgets, which get a sample.
        worn->SetData(wanted.empty() ? nullptr : Equip::Create(wanted[0]));
    } else if (auto* const artifact = object->Get<UIArtifactIconComponent>()) {
        artifact->SetData(Artifact::Create(wanted.empty() ? 700103 : wanted[0]));
    } else if (auto* const head = object->Get<UIPlayerAvatarComponent>()) {
        head->SetHead(wanted.empty() ? HEROES[static_cast<size_t>(s_next++) % std::size(HEROES)] : wanted[0]);
    } else if (auto* const price = object->Get<UICurrency>()) {
        price->SetData(wanted.empty() ? 601002 : wanted[0], wanted.size() > 1 ? wanted[1] : 120);
    } else if (auto* const goods = object->Get<UIListGoodsView>()) {
        // A copy of a row doesn't know the icon that came with it.
        if (SceneObject* const place = object->FindPath("trans")) place->DestroyChildren();
        Goods sample;
        sample.SetGoods(ThingOf(wanted));
        goods->Bind(sample);
    } else if (auto* const item = object->Get<ItemView>()) {
        const Thing thing = ThingOf(wanted);
        // Everything but equipment goes in as a pack item, even a hero's id. If no equipment can
        // be created for the id, the widget stays as it was.
        if (thing.Type == Protocol::ItemChangeProto::ItemType::Equip) {
            const auto equip = Equip::Create(thing.Id);
            if (equip) item->SetData(equip);
        } else {
            item->SetData(std::make_shared<PackItem>(thing.Id, thing.Num, -1));
        }
    } else {
        return false;
    }
    return true;
}

void ShowAllData(SceneObject* object) {
    // What such a widget holds inside is its own.
    if (ShowData(object, {})) return;
    // Walks a copy of the list, because showing data can add or remove children.
    for (SceneObject* const child : std::vector(object->Children()))
        ShowAllData(child);
}

// Tries the path from the top itself, then from each child in turn, depth first. The first match
// wins, and null means there is none.
SceneObject* Find(SceneObject* top, const std::string& path) {
    if (path == ".") return top;
    if (SceneObject* const found = top->FindPath(path)) return found;
    for (SceneObject* const child : top->Children())
        if (SceneObject* const found = Find(child, path)) return found;
    return nullptr;
}

// A page that the game loads into a screen: "UI/Shop/Gems".
void PutPage(SceneObject* object, const std::string& address) {
    // Held in a variable so that the pattern lives until Clone is done with it.
    const auto original = Templates::Parse("page", "<Object from=\"" + address + "\"/>");
    SceneObject* const page = Clone(original.get(), object);
    page->SetActive(true);
    ShowAllData(page);
}

void Put(SceneObject* top, const Sample::Value& value, size_t turn) {
    SceneObject* const object = Find(top, value.At);
    if (!object) {
        std::printf("Sample: there is no \"%s\" below %s\n", value.At.c_str(), top->Name().c_str());
        return;
    }
    // Alternatives are dealt out by row: with "a|b|c", row 4 takes 4 % 3 = 1, which is "b".
    const std::vector<std::string> all = Split(value.To, '|');
    const std::string& to = all[turn % all.size()];
    // Fixed words come first, then numbers for widgets with data, then pages, and plain text or
    // pictures last. So "on" can't be a label's text, while "12" still reaches a label, as
    // ShowData returns false for it.
    if (to == "on" || to == "off") {
        object->SetActive(to == "on");
    } else if (auto* const control = object->Get<Selectable>(); control && to == "disabled") {
        control->SetInteractable(false);
    } else if (auto* const toggle = object->Get<Toggle>(); toggle && to == "chosen") {
        toggle->SetOn(true);
    } else if ((to.empty() || std::isdigit(static_cast<unsigned char>(to[0]))) &&
               ShowData(object, Numbers(to))) {
        return;  // a widget with data of its own; a hero's tile is a button, too
    } else if (to.starts_with("UI/") && !object->Get<Image>()) {
        PutPage(object, to);
    } else if (auto* const label = object->Get<Label>()) {
        label->SetText(to);
    } else if (auto* const button = object->Get<Button>(); button && !object->Get<Image>()) {
        button->SetText(to);
    } else if (toggle && !object->Get<Image>()) {
        toggle->SetText(to);
    } else if (auto* const bar = object->Get<platform::ProgressBar>()) {
        bar->SetValue(std::strtof(to.c_str(), nullptr));
    } else if (auto* const image = object->Get<Image>()) {
        const size_t sprite = to.find(':');  // "Atlas/CardAtlas:card_hui"
        if (sprite != std::string::npos) return image->Show(to.substr(0, sprite), to.substr(sprite + 1));
        // With a slash the text is an address, without one the name of an icon.
        to.find('/') != std::string::npos ? image->Show(to) : image->SetIcon(to);
    }
}

// Declared ahead because Fill and ShowSamples call each other.
void ShowSamples(SceneObject* object);

void Fill(SceneObject* object, const Sample& sample) {
    // A copied row is filled by Fill and met again by the walk that goes on below. Marking the
    // sample before the work keeps its values and rows from being applied twice.
    static std::set<const Sample*> done;
    if (!done.insert(&sample).second) return;
    // Without a row the values go to objects that are already there, each with its first
    // alternative.
    if (sample.Row.empty()) {
        for (const Sample::Value& value : sample.Values)
            Put(object, value, 0);
        return;
    }
    SceneObject* const row = Find(object, sample.Row);
    // Copies go beside the row unless Into names another box. A missing row leaves box null as
    // well, so one check covers both.
    SceneObject* const box = !row ? nullptr : sample.Into.empty() ? row->Parent() : Find(object, sample.Into);
    if (!box) {
        std::printf("Sample: row or box is missing: \"%s\", \"%s\"\n", sample.Row.c_str(),
                    sample.Into.c_str());
        return;
    }
    // Lists that code fills put their rows in place themselves.
    if (sample.Count > 0 && !box->Get<LayoutGroup>()) {
        // What already stands in the box ignores layout from now on, so the added grid doesn't
        // move it. The cells take the size of the row.
        for (const SceneObject* const part : box->Children())
            part->Rect()->SetIgnoresLayout(true);
        LayoutGroup* const grid = box->Add<LayoutGroup>();
        grid->SetKind(LayoutKind::Grid);
        grid->SetCellSize(row->Rect()->Size());
        grid->SetSpacing({16, 16});
        grid->SetAlign(LayoutAlign::Top);
    }
    // The row is only a pattern from here on. It is hidden even with a count of 0, which shows the
    // list as empty.
    row->SetActive(false);
    for (int i = 0; i < sample.Count; ++i) {
        SceneObject* const copy = Clone(row, box);
        copy->SetActive(true);
        // General samples first, then samples nested in the row, and this sample's own values
        // last, so that they override both.
        ShowAllData(copy);
        ShowSamples(copy);
        for (const Sample::Value& value : sample.Values)
            Put(copy, value, static_cast<size_t>(i));
    }
}

void ShowSamples(SceneObject* object) {
    // Filled before the children are copied below, so rows and pages that a sample creates under
    // this object are walked too.
    for (const Sample* const sample : object->GetAll<Sample>())
        Fill(object, *sample);
    for (SceneObject* const child : std::vector(object->Children()))
        ShowSamples(child);
}

// Runs after the samples, so the motions on cloned rows are included.
void ShowHidden(SceneObject* object) {
    for (ViewMotion* const motion : object->GetAll<ViewMotion>())
        motion->Show(true);
    for (SceneObject* const child : object->Children())
        ShowHidden(child);
}

// Icons that don't exist, and texts that nobody has written yet.
void TellMissing(const SceneObject* object) {
    for (Component* const component : object->Components()) {
        const platform::Description d(component, platform::Description::Wanted::Fields);
        for (const auto& entry : d.Entries()) {
            const bool isIcon = entry.m_name == "icon";
            // Works on any component by its described fields: those named "icon" or "key" count if
            // their type can be printed as text.
            if ((!isIcon && entry.m_name != "key") || !entry.m_type->m_print) continue;
            const std::string name = entry.m_type->m_print(entry.m_field);
            static std::set<std::string> told;
            // The insertion comes last, so only names that are really missing are remembered, and
            // each is printed once.
            if (name.empty() ||
                (isIcon ? look::FindIcon(name).has_value() : Localisation::Find(name) != nullptr) ||
                !told.insert(name).second)
                continue;
            std::printf(isIcon ? "There is no icon %s\n" : "No text yet for %s\n", name.c_str());
        }
    }
    for (const SceneObject* const child : object->Children())
        TellMissing(child);
}

// What a designer should hear. Classes of views and rows will be written later.
void TellWarnings() {
    Log::AddSink([](const LogEntry& entry) {
        static std::set<std::string> told;
        if (entry.m_kind == LogKind::Plain || !told.insert(entry.m_text).second) return;
        if (entry.m_text.find("there is no class") != std::string::npos) return;  // yet
        std::printf("%s\n", entry.m_text.c_str());
    });
}

}  // namespace

void ShowTemplate(const std::string& address, const std::string& behind, SceneObject* canvas) {
    // Comes before the parsing below, so that warnings from it are heard.
    TellWarnings();
    Image* const night = SceneObject::CreateUi("page", canvas)->Add<Image>();
    night->SetStyle("night");
    night->GetRect()->Stretch();
    // Screens stand in a column as wide as a phone.
    canvas->Get<CanvasScaler>()->SetFits(true);
    SceneObject* const page = SceneObject::CreateUi("column", canvas);
    // Both anchors share the middle in x and span the full height in y, so the column is 1080 wide
    // and as tall as the canvas.
    page->Rect()->SetAnchors({0.5f, 0}, {0.5f, 1});
    page->Rect()->SetSizeDelta({1080, 0});
    if (!behind.empty()) {
        std::ifstream file(behind, std::ios::binary);
        const std::string bytes{std::istreambuf_iterator<char>(file), {}};
        // Created before the template's clone, so it is the earlier child of the column.
        SceneObject* const picture = SceneObject::CreateUi("behind", page);
        picture->Rect()->Stretch();
        picture->Add<RawImage>()->SetTexture(
            Texture::FromFile({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()}));
    }
    // Currencies are bound with a view.
    page->Add<TemplateView>()->SetViewModelObject(std::make_shared<ViewModel>());
    const auto original = Templates::Parse("shown", "<Object from=\"" + address + "\"/>");
    SceneObject* const shown = Clone(original.get(), page);
    shown->SetActive(true);
    // Samples follow the general data so that they can replace it, and the check for missing names
    // comes last so that it sees what the samples have set.
    ShowAllData(shown);
    ShowSamples(shown);
    ShowHidden(shown);
    TellMissing(shown);
}

}  // namespace gallery
