/*
 * Starts the game's framework inside the gallery and, once the tables are loaded, builds the page
 * asked for by name. StartGamePage registers the services, creates the kernel with its components
 * and subscribes to two events: the first starts the loading of the configs, the second fills the
 * player and calls a builder. The builders create cards, items and equipment, so they wait for
 * that second event. They place widgets through Put, measured from the upper left corner of the
 * page.
 */
#include <string>
#include <vector>

#include "config/ConfigManager.h"
#include "config/Kinds.h"
#include "config/service/ConfigService.h"
#include "framework/RegisterFramework.h"
#include "framework/kernel/GameKernel.h"
#include "framework/services/AssetManager.h"
#include "framework/services/LanguageManager.h"
#include "framework/services/TimerUtil.h"
#include "gallery/Scenes.h"
#include "platform/object/Scenes.h"
#include "platform/template/Templates.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "session/model/Me.h"
#include "ui/RegisterScreens.h"
#include "ui/core/UIActionManager.h"
#include "ui/core/UIMainCanvas.h"
#include "ui/core/UIViewManager.h"
#include "ui/widgets/ItemView.h"
#include "ui/widgets/UICardEquipView.h"
#include "ui/widgets/UICardItemView.h"
#include "ui/widgets/UICardList.h"
#include "ui/widgets/UICurrency.h"
#include "ui/widgets/UIFilterControl.h"
#include "ui/widgets/UIListGoodsView.h"

// The game's own widgets, with the game's tables: "tiles", and "heroes" with a list of 5,000.
namespace gallery {

using namespace VelmorGames;

namespace {

// A view with currencies, for they are bound with one.
class PageView : public SampleView<ViewModel> {
    VELMOR_CLASS(PageView);
};

SceneObject* Put(SceneObject* parent, const char* address, float left, float top, float scale = 1) {
    const std::shared_ptr<SceneObject> original =
        Templates::Parse(address, "<Object from=\"UI/Widgets/" + std::string(address) + "\"/>");
    SceneObject* const object = Clone(original, parent);
    // Anchor and pivot are both the upper left corner, so left and top give that corner of the
    // widget whatever its scale. y points up, hence the minus sign.
    object->Rect()->SetAnchors({0, 1}, {0, 1});
    object->Rect()->SetPivot({0, 1});
    object->Rect()->SetAnchoredPosition({left, -top});
    object->SetLocalScale({scale, scale, 1});
    return object;
}

std::shared_ptr<Card> Hero(size_t which, int quality, int level) {
    constexpr int HEROES[] = {101001, 101002, 101009, 102001, 102002, 102009, 103001, 103002, 103009,
                              104001, 104002, 104009, 105001, 105002, 105009, 106001, 106002, 106009};
    // The index wraps around the 18 heroes, so callers may pass any number: 4999 gives 4999 % 18 =
    // 13, which is 105002.
    const std::shared_ptr<Card> card = Card::CreateFromTemplate(HEROES[which % std::size(HEROES)]);
    card->SetLevel(level);
    card->SetQuality(quality);
    return card;
}

void Heading(SceneObject* parent, const char* text, float top) {
    Label* const label = SceneObject::CreateUi("heading", parent)->Add<Label>();
    label->SetStyle("text.quiet");
    label->SetText(text);
    label->GetRect()->SetAnchors({0, 1}, {0, 1});
    label->GetRect()->SetPivot({0, 1});
    label->GetRect()->SetAnchoredPosition({36, -top});
    label->GetRect()->SetSize({1000, 44});
}

void BuildCards(SceneObject* page) {
    // Six tiles to a row: i = 7 is column 1 of row 1, at left 208 and top 532.
    for (int i = 0; i < 12; ++i) {
        UICardItemView* const tile = Put(page, "UICardItemView", 38 + static_cast<float>(i % 6) * 170,
                                         300 + static_cast<float>(i / 6) * 232, 0.78f)
                                         ->Get<UICardItemView>();
        // The first tile has no card and shows the empty state. The others take i as quality, from
        // 1 to 11, and levels from 6 to 56.
        const auto model = std::make_shared<UICardItemViewModel>(
            i == 0 ? nullptr : Hero(static_cast<size_t>(i), i, 5 * i + 1));
        model->IsSelectedProperty.Set(i == 5);
        model->SetShowNewNotice(i == 3);
        tile->SetViewModelObject(model);
    }
}

void BuildItems(SceneObject* page) {
    const int items[] = {GameDefines::GOOD_ITEM_ID, GameDefines::CRYSTAL_ITEM_ID, 602003, 604011};
    for (int i = 0; i < 4; ++i) {
        ItemView* const tile =
            Put(page, "ItemView", 38 + static_cast<float>(i) * 170, 830, 0.85f)->Get<ItemView>();
        // The amounts are 24,000, 60, 112 and 164. The last tile sets its 164 against a required
        // 40, so it shows a need that is met.
        const auto item = std::make_shared<PackItem>(items[i], i == 0 ? 24'000 : 8 + 52 * i, -1);
        i == 3 ? tile->SetRequired(item, 40) : tile->SetData(item);
    }
    std::vector<std::shared_ptr<Equip>> equips;
    for (const int record : {310421, 330732, 340943, 351154})
        equips.push_back(Equip::Create(record));
    for (size_t i = 0; i < 2; ++i) {
        ItemView* const tile =
            Put(page, "ItemView", 718 + static_cast<float>(i) * 170, 830, 0.85f)->Get<ItemView>();
        // The equipment is shared with the slots below, so this count holds for them too.
        equips[i]->Count = 1;
        tile->SetData(equips[i]);
    }
    for (size_t i = 0; i < 4; ++i) {
        UICardEquipView* const slot =
            Put(page, "UICardEquipView", 38 + static_cast<float>(i) * 170, 1040, 0.95f)
                ->Get<UICardEquipView>();
        // The third slot is left empty on purpose, between filled ones.
        slot->SetData(i < equips.size() && i != 2 ? equips[i] : nullptr, nullptr, true);
        slot->SetHot(i == 0);
    }
}

void BuildRewards(SceneObject* page) {
    // SetGoods can't know a type local to this function, so it works with the members by name;
    // keep Type, Id and Num.
    struct Row {
        Protocol::ItemChangeProto::ItemType Type;
        int Id, Num;
    };
    using Type = Protocol::ItemChangeProto::ItemType;
    const Row rows[] = {{Type::Item, GameDefines::GOOD_ITEM_ID, 1200},
                        {Type::Hero, Hero(8, 1, 1)->Id, 1},
                        {Type::Item, 602007, 12},
                        {Type::Item, 606001, 3}};
    float left = 38;
    for (const Row& row : rows) {
        Goods goods;
        goods.SetGoods(row);
        UIListGoodsView* const cell = Put(page, "UIListGoodsView", left, 1290)->Get<UIListGoodsView>();
        cell->Bind(goods);
        // The cells start at 38, 258, 478 and 698, so only the last one is picked. Changing the
        // spacing can change which.
        cell->SetPick(left > 600);
        left += 220;
    }
}

void BuildTiles(SceneObject* canvas) {
    Image* const night = SceneObject::CreateUi("page", canvas)->Add<Image>();
    night->SetStyle("night");
    night->GetRect()->Stretch();
    SceneObject* const page = night->Object();
    // The view and its model are on the page before any widget is put below it.
    page->Add<PageView>()->SetViewModelObject(std::make_shared<ViewModel>());
    Clone(Templates::Parse("bar", "<Object from='UI/Widgets/CurrencyBar'/>"), page);
    Put(page, "UIFilterControl", 60, 130)->Get<UIFilterControl>()->SetFilterProfession(2);
    Heading(page, "Heroes of each quality", 250);
    BuildCards(page);
    Heading(page, "Things and equipment", 780);
    BuildItems(page);
    Heading(page, "Rewards", 1240);
    BuildRewards(page);
    UICurrency* const price = Put(page, "UICurrency", 60, 1600)->Get<UICurrency>();
    price->SetData(ResType::JingBi, 12'000);
    Put(page, "UICurrency", 320, 1600)->Get<UICurrency>()->SetData(ResType::ZuanShi, 99'000);
}

void BuildHeroes(SceneObject* canvas) {
    Image* const night = SceneObject::CreateUi("page", canvas)->Add<Image>();
    night->SetStyle("night");
    night->GetRect()->Stretch();
    SceneObject* const page = night->Object();
    page->Add<PageView>()->SetViewModelObject(std::make_shared<ViewModel>());
    Clone(Templates::Parse("bar", "<Object from='UI/Widgets/CurrencyBar'/>"), page);
    UICardList* const list = Put(page, "UICardList", 32, 150)->Get<UICardList>();
    list->Object()->Rect()->SetSize({1016, 1700});
    // Static, so that the collection outlives this function while the list shows it. It is cleared
    // below so that another call starts from nothing.
    static Collection<std::shared_ptr<UICardItemViewModel>> heroes;
    heroes.Clear();
    for (int i = 0; i < 5000; ++i) {
        // Quality falls from 11 to 1 in runs of twelve and starts over at i = 132, where 132 / 12
        // % 11 is 0 again. Level drops by one every 60 heroes, from 99 to 99 - 4999 / 60 = 16.
        const auto model = std::make_shared<UICardItemViewModel>(
            Hero(static_cast<size_t>(i), 11 - i / 12 % 11, 99 - i / 60));
        model->IsLockProperty.Set(i % 13 == 6);
        heroes.Add(model);
    }
    // A click flips the flag of that one model and leaves the others alone, so several heroes can
    // be selected at once.
    list->OnItemClicked = [](UICardIconComponent& icon) {
        Property<bool>& isSelected = icon.GetCardModel()->IsSelectedProperty;
        isSelected.Set(!isSelected.Value());
    };
    list->Bind(heroes);
}

void FillPlayer() {
    TimerUtil::SetServerTimeInfo(1'700'000'000'000, 0);
    // Has to come before Instance() is dereferenced on the next line.
    Me::Create();
    PlayerInfo& info = *Me::Instance()->PlayerInfo;
    info.SetGold(48'200);
    info.SetCrystal(1260);
    info.SetHeroExp(9120);
}

}  // namespace

void StartGamePage(const std::string& name, SceneObject* canvas) {
    RegisterFramework();
    RegisterConfig();
    RegisterScreenFramework();
    RegisterScreenControllers(GameKernel::Container());
    canvas->Add<UIMainCanvas>();
    SceneObject* const kernel = SceneObject::Create("Kernel");
    kernel->Add<GameKernel>();
    SceneObject::Create("", kernel)->Add<AssetManager>();
    SceneObject::Create("", kernel)->Add<LanguageManager>();
    // Kept because the handler for GameReadyEvent starts the loading through it.
    ConfigService* const config = SceneObject::Create("", kernel)->Add<ConfigService>();
    SceneObject::Create("", kernel)->Add<UIViewManager>();
    SceneObject::Create("", kernel)->Add<UIActionManager>();
    GameKernel::EventAggregator()
        .Receive<GameReadyEvent>()
        .Subscribe([config](const auto&) { config->Start(config->LoadAllConfigs()); })
        .ForGood();
    // The handler runs after this function has returned, so it holds its own copy of the name,
    // which came in as a reference.
    GameKernel::EventAggregator()
        .Receive<ConfigLoadedEvent>()
        .Subscribe([name, canvas](const auto&) {
            // The player's gold and crystal are set before any page with a currency bar is built.
            FillPlayer();
            if (name.starts_with("template:")) {
                // "template:UI/UIStore>shot.png" has its '>' at 19, so the address is the 10
                // characters from 9 and the picture "shot.png". Without a '>' both limits fall
                // back to the length of the name, and the picture is empty.
                const size_t under = std::min(name.find('>'), name.size());
                return ShowTemplate(name.substr(9, under - 9), name.substr(std::min(under + 1, name.size())),
                                    canvas);
            }
            // Any other name gets the tiles, including those that start with "popup.".
            name == "stage"    ? BuildStage(canvas)
            : name == "heroes" ? BuildHeroes(canvas)
                               : BuildTiles(canvas);
            // The popup is therefore opened after the tiles have been built, with the rest of the
            // name as its page.
            if (name.starts_with("popup.")) ShowPopupPage(std::string_view(name).substr(6));
        })
        .ForGood();
}

}  // namespace gallery
