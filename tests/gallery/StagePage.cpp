/*
 * Builds a page around one hero: portraits choose the card, three tiles show places with a
 * progress bar, and two buttons play an effect and send coins to a counter. BuildStage registers
 * the view class, clones the parsed template and hands over the model. OnStarted then clones the
 * template's hidden patterns, selects the first hero and runs each button's action once by itself.
 * Show is the one place that changes the card, the texts and the rims, so they stay in step.
 */
#include <string>
#include <vector>

#include "config/ConfigManager.h"
#include "framework/services/LanguageManager.h"
#include "gallery/Scenes.h"
#include "platform/content/Content.h"
#include "platform/template/Classes.h"
#include "platform/template/Templates.h"
#include "platform/ui/Button.h"
#include "platform/ui/Image.h"
#include "platform/ui/Label.h"
#include "session/model/Card.h"
#include "ui/effects/NodeEffect.h"
#include "ui/effects/ParticleaCtrl.h"
#include "ui/effects/ShapedImages.h"
#include "ui/widgets/UICardModelComponent.h"

namespace gallery {

using namespace VelmorGames;

namespace {

constexpr int HEROES[] = {101001, 102002, 103001, 104001, 105002, 106002};

// The card sits in a property, so choosing another hero sets a value and leaves the model in
// place.
class StageModel : public ViewModel, public ICardViewModel {
public:
    Property<std::shared_ptr<Card>> m_card;
    Property<std::shared_ptr<Card>>& GetCardProperty() override { return m_card; }
};

// portrait, place and coin are inactive patterns that the view clones. OnCollect also needs an
// object called "gold" below the stage. No element written here has that name, so it has to come
// in through one of the "from" templates.
constexpr const char* STAGE = R"(
<Object name="stage" anchors="0,0,1,1">
  <Image style="night"/>
  <StageView/>
  <Object name="bar" from="UI/Widgets/CurrencyBar"/>
  <Object name="model" from="UI/Widgets/UICardModelComponent" anchors="0.5,1" pos="0,-580"/>
  <Object name="textName" anchors="0,1,1,1" offsets="60,-1110,-60,-1020"><Label style="text.title" align="centre"/></Object>
  <Object name="textHint" anchors="0,1,1,1" offsets="60,-1160,-60,-1110"><Label style="text.quiet" align="centre"/></Object>
  <Object name="portrait" anchors="0,1" pivot="0.5,0.5" size="140,140" active="false">
    <Button style="none"/>
    <Object name="rim" anchors="0,0,1,1"><CircleImage colour="#8E5A3C" touch="false"/></Object>
    <Object name="face" anchors="0.06,0.06,0.94,0.94"><CircleImage colour="#F3E6CB" touch="false"/></Object>
    <Object name="picture" anchors="0.14,0.14,0.86,0.86"><CircleImage touch="false"/></Object>
  </Object>
  <Object name="places" anchors="0,1,1,1" offsets="40,-1640,-40,-1390"/>
  <Object name="place" size="312,210" active="false"><RoundedImage Radius="44" TriangleNum="10" touch="false"/>
    <Object name="well" anchors="0,0,1,0" offsets="28,22,-28,44"><RoundedImage Radius="11" TriangleNum="6" colour="#0E1D26" touch="false"/>
      <Object name="done" anchors="0,0,1,1"><RoundedImage Radius="11" TriangleNum="6" colour="#F5AE3D" touch="false"/></Object></Object></Object>
  <Object name="coin" size="96,96" active="false"><TrailRenderer seconds="0.3" width="84" start="#FFD879E0" end="#F5AE3D00"/>
    <NodeEffect speedMin="1.1" speedMax="1.7" offsetDistanceMin="200" offsetDistanceMax="520" offsetAngleMin="100" offsetAngleMax="260"/>
    <Object name="picture" anchors="0,0,1,1"><Image sprite="UI/Thumbs/Item/two-coins" touch="false"/></Object></Object>
  <Object name="btnCheer" anchors="0,0" pivot="0,0" pos="60,70" size="400,130"><Button text="Cheer" style="button.secondary" click="OnCheer"/></Object>
  <Object name="btnCollect" anchors="1,0" pivot="1,0" pos="-60,70" size="520,130"><Button text="Collect" style="button.primary" click="OnCollect"/></Object>
</Object>)";

class StageView : public SampleView<StageModel> {
    VELMOR_CLASS(StageView);

    // Link names must match the object names in STAGE, and handler names its click attributes.
    // Renaming one side means renaming the other.
    void Describe(Description& d) override {
        d.Link("textName", m_name).Link("textHint", m_hint).Link("portrait", m_portrait);
        d.Link("place", m_place).Link("coin", m_coin).Link("btnCollect", m_collect);
        d.Handler("OnCheer", &StageView::OnCheer).Handler("OnCollect", &StageView::OnCollect);
    }
    void OnStarted() override {
        // The portraits stand 170 apart, from x = 115 to 965. At 140 wide that leaves 30 between
        // neighbours.
        for (size_t i = 0; i < std::size(HEROES); ++i) {
            SceneObject* const portrait = Clone(m_portrait.Get(), Object());
            portrait->Rect()->SetAnchoredPosition({115 + static_cast<float>(i) * 170, -1270});
            portrait->SetActive(true);
            portrait->FindDeep("picture")->Get<Image>()->Show(
                ConfigManager::Instance().FindHeroTemplate(HEROES[i])->Icon);
            // Added in the order of HEROES, so one index serves both the hero and its rim.
            m_rims.push_back(portrait->FindDeep("rim")->Get<Image>());
            portrait->Get<Button>()->Clicked.Subscribe([this, i] { Show(i); }).EndWith(Disposer());
        }
        constexpr const char* PLACES[] = {"UI/Thumbs/ShareHeroes/pride", "Guide/Image/harbour",
                                          "Story/library"};
        // The places stand at -336, 0 and 336, which leaves 24 between tiles 312 wide. The clips
        // are 0, 90 and 180, against a bar 256 wide: 312 less 28 on both sides.
        for (int i = 0; i < 3; ++i) {
            SceneObject* const place = Clone(m_place.Get(), Object()->FindDeep("places"));
            place->Rect()->SetAnchoredPosition({static_cast<float>(i - 1) * 336, 0});
            place->SetActive(true);
            place->Get<RoundedImage>()->Show(PLACES[i]);
            // As far as the player has got there.
            place->FindDeep("done")->Get<RoundedImage>()->SetClipRight(i * 90);
        }
        // Has to follow the portrait loop: with m_rims still empty, no rim would be marked as
        // chosen.
        Show(0);
        // The ninth coin starts 0.4 s after the first, at 0.95 s, so all are on their way before
        // the cheer at 1.2 s.
        After(this, 0.55f, [this] { OnCollect(); });
        After(this, 1.2f, [this] { OnCheer(); });
    }
    void Show(size_t which) {
        const std::shared_ptr<Card> card = Card::CreateFromTemplate(HEROES[which]);
        Model()->m_card.Set(card);
        m_name->SetText(card->Name());
        m_hint->SetText("Drag to turn the tile");
        for (size_t i = 0; i < m_rims.size(); ++i)
            m_rims[i]->SetColour(Colour::Hex(i == which ? 0xFFD879 : 0x8E5A3C));
    }
    // The clone arrives later, so its position and playback are set in the continuation, where it
    // exists.
    void OnCheer() {
        Content::CloneAsync("Effect/prefab/UnlockHeroSkillEffect.prefab", Object())
            .Then(this, [](const CloneHandle& load) {
                load.Result()->SetLocalPosition({0, 330, 0});
                load.Result()->Get<ParticleaCtrl>()->Play(true);
            });
    }
    void OnCollect() {
        SceneObject* const counter = Object()->FindDeep("gold");
        for (int i = 0; i < 9; ++i) {
            After(this, static_cast<float>(i) * 0.05f, [this, counter] {
                // Start position, pattern and target are all set before Play.
                auto* const coin = Clone(m_coin.Get(), Object())->Get<Marble::NodeEffect>();
                coin->Object()->SetPosition(m_collect->Object()->Position());
                coin->SetOriginal(m_coin);
                coin->SetTarget(counter);
                Marble::ILiveContent::Add(coin);
                coin->Play();
            });
        }
    }

private:
    Link<Label> m_name, m_hint;
    Link<SceneObject> m_portrait, m_place, m_coin;
    Link<Button> m_collect;
    std::vector<Image*> m_rims;  // of the portraits
};

}  // namespace

// The class is registered first because the template names StageView as an element. The model must
// be there by the time OnStarted runs, as Show(0) writes to it.
void BuildStage(SceneObject* canvas) {
    Classes::Add<StageView>("StageView");
    Clone(Templates::Parse("stage", STAGE), canvas)
        ->Get<StageView>()
        ->SetViewModelObject(std::make_shared<StageModel>());
}

}  // namespace gallery
