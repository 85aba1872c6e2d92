#pragma once

#include <optional>
#include <string>

#include "battle/BattleTypes.h"
#include "framework/mvvm/ViewBase.h"
#include "framework/services/DebugLogger.h"
#include "look/Cards.h"
#include "platform/input/Pointer.h"
#include "platform/template/Description.h"
#include "platform/ui/Graphic.h"
#include "ui/widgets/CardKinds.h"

namespace platform {
class Image;
class Label;
}  // namespace platform

namespace VelmorGames {

class Actor;
class BattleScene;
class IBattlePlayer;
class TweenManager;
class UIGameView;

// A card in the player's hand, painted whole.
class HandCardFace : public platform::Graphic {
    VELMOR_CLASS(HandCardFace);

    // `icon`: a content address, whose last part is the icon's name.
    void SetCard(const std::string& icon, int quality, int elemental, int profession);
    void SetCost(int cost, bool isTooDear);
    void Paint(platform::UiPainter& paint, const Rect& rect) const override;

private:
    std::string m_icon, m_cost;
    look::CardLook m_look;
    bool m_isTooDear = false;
};

class UIGameActorHeadViewModel : public ViewModel,
                                 public IItemProfessionalModel,
                                 public IItemElementalModel,
                                 public IItemQualityModel {
    VELMOR_CLASS(UIGameActorHeadViewModel);
    using ViewModel::ViewModel;

    VelmorGames::CardProfession CardProfession = VelmorGames::CardProfession::Monster;
    VelmorGames::CardElemental CardElemental = VelmorGames::CardElemental::Neutral;
    VelmorGames::CardQuality CardQuality = VelmorGames::CardQuality::White;
    // Of props
    int ActiveCost = 0;
    int CooldownTime = 0;  // ms
    int Max = 0;           // how many may be on the field

    VelmorGames::CardProfession GetProfession() const override { return CardProfession; }
    VelmorGames::CardElemental GetItemElemental() const override { return CardElemental; }
    VelmorGames::CardQuality GetItemQuality() const override { return CardQuality; }
};

// A card of the battle's hand: what it costs and whether that is there, how long it still waits, and its way onto the
// field. While it is dragged its actor follows the finger over the cells that take it; let go elsewhere, card and
// actor go back.
class UIGameActorHeadView : public SampleView<UIGameActorHeadViewModel>,
                            public platform::IPointerClick,
                            public platform::IBeginDrag,
                            public platform::IDrag,
                            public platform::IEndDrag {
    VELMOR_CLASS(UIGameActorHeadView);

    enum class ActorStatus {
        Pending = 0,
        Locked = 1,
        Undeployable = 2,
        Deployable = 3,
        InCombat = 4,
        Cooldown = 5
    };

    std::string ThumbPath;
    int InitialCost = 0;

    void SetActor(Actor* actor);
    Actor* GetActor() const { return m_actor.Get(); }
    uint64_t GetActorId() const;
    ActorStatus Status() const { return m_curStatus; }
    void SetStatus(ActorStatus newStatus);
    void SetLock(bool locked);
    // Nothing more can be placed until a hero leaves.
    virtual void SetTableFull(bool isFull) { SetLock(isFull); }
    bool IsLocked() const { return m_locked; }
    bool IsUndeployable() const { return m_curStatus == ActorStatus::Undeployable; }
    void MoveTo(const Vec3& worldPosition);
    // Of its cost's pulse, so that all cards pulse together; 0 while it rests.
    float PulsePosition() const;

    // Tells how it is played, or why it can't be.
    void OnPointerClick(const platform::PointerEvent& event) override;
    void OnBeginDrag(const platform::PointerEvent& event) override;
    // Of the finger that took it; others may touch the card as well.
    void OnDrag(const platform::PointerEvent& event) override;
    void OnEndDrag(const platform::PointerEvent& event) override;

    // Works out how it stands, after the automatic player has stopped.
    virtual void CheckStatus() {}
    // Its own test of a cell that fits.
    virtual bool TestAvailable(Int2 /*point*/) { return true; }
    // On this cell without a drag, as stories do.
    virtual void PutOn(Int2 /*gridPosition*/) {}
    virtual int ActiveCost() const { return Model() ? Model()->ActiveCost : 0; }
    virtual bool IsActivable() const;
    virtual bool IsDeployable() const;
    virtual int CooldownTime() const { return Model() ? Model()->CooldownTime : 0; }
    virtual void OnInCombat();

    void Describe(Description& d) override;
    void OnUpdate() override;
    void OnDestroyed() override;

    // The cost rule, after each change.
    void OnCostChanged();

protected:
    void Bind() override;
    // Somebody else has put the actor on the field.
    void LetGo();
    // The key of a word about it.
    virtual const char* HowToPlay() const;
    // It hangs on the finger from now on.
    virtual void OnTaken() {}
    // Whoever is dragged leaves the finger.
    // `isRefused`: it would have fitted there, but TestAvailable said no.
    virtual void OnDragged(bool /*isPlaced*/, bool /*isRefused*/) {}
    // The wait is over, unless this says no.
    virtual bool IsRested() const { return true; }
    // False, with the actor sent back, when the battle refuses.
    bool PlaceOn(Int2 cell);
    void SendBack();
    void ShowRange(bool isShown);

    static IBattlePlayer* Player();
    static BattleScene* Scene();
    UIGameView* GameView() const { return m_gameView.Get(); }
    const DebugLogger m_logger{"UIGameActorHeadView"};
    Ref<Actor> m_actor;
    AreaType m_cardAreaType = AreaType::Placement;
    Link<SceneObject> objSkill;

private:
    void ShowCost(bool isDeployable);
    void OnCooldown();
    void EndDrag(bool mayPlace);
    std::string Refusal() const;
    std::string RefusalBy(Int2 cell) const;

    Link<HandCardFace> face;
    Link<SceneObject> objCd, objDeployable;
    Link<TweenManager> activateCostAnim;
    Link<platform::Image> cdProgressor;
    Link<platform::Label> cdTimeText;
    Ref<UIGameView> m_gameView;
    ActorStatus m_curStatus = ActorStatus::Pending;
    bool m_locked = false;
    bool m_isPulled = false;  // by a finger, whether it comes along or not
    bool m_isDragged = false;
    int m_finger = 0;                                   // that drags it
    std::optional<Int2> m_under;                        // the cell under the finger
    std::optional<Int2> m_target;                       // the same, when it takes the actor
    float m_deathSleepTime = 15, m_deathSleepLeft = 0;  // seconds
};

}  // namespace VelmorGames
