/*
 * Turns what devices report into per-frame state and into pointer, key and text calls on scene
 * objects. The sending functions append to a queue in the one static State, and nothing is handled
 * until RunPhase, which clears the last frame's changes and then takes the events in order through
 * Handle. An event that would hide the start or end of a press from somebody who looks once a
 * frame stays queued, with all that follow it, for the next phase. Handlers run in the middle of
 * this and may destroy objects, so presses and hovers hold theirs as Ref and test them again
 * between calls.
 */
#include "platform/input/Input.h"

#include <algorithm>
#include <array>
#include <bitset>
#include <utility>

#include "platform/app/Application.h"
#include "platform/app/Platform.h"
#include "platform/audio/Audio.h"
#include "platform/input/Pointer.h"
#include "platform/object/Runtime.h"
#include "platform/object/UiChanges.h"
#include "platform/ui/Canvas.h"
#include "platform/ui/CanvasPicture.h"
#include "platform/ui/FitCanvases.h"
#include "platform/ui/Selectable.h"

namespace platform {

namespace {

// Screen pixels from the place of the press to the pointer before a drag starts. Exactly 10 is
// enough, as MovePress compares with less-than.
constexpr float DRAG_DISTANCE = 10;
// Size of the per-button arrays. SendButton drops numbers outside 0 to 2, and the queries answer
// false for them.
constexpr int BUTTONS = 3;

// One queued report; the kind decides which fields count. A touch leaves button at 0, so Handle
// treats it and the left mouse button alike.
struct DeviceEvent {
    enum class Kind : uint8_t { Move, Down, Up, Wheel, Key, Text, LoseAll } kind;
    int finger = 0, button = 0;
    Vec2 position;  // of the wheel: x is how far it turned
    KeyEvent key;
    std::string text;
};

// One finger or mouse button that is down, and who hears of it.
struct Press {
    // Together these name a press: the mouse is finger 0 with all its buttons, so two held buttons
    // are two presses.
    int finger, button;
    Vec2 position, pressedAt;
    // Chosen when the press begins and not looked up again, so Up reaches the one that was pressed
    // wherever the pointer is by then.
    Ref<SceneObject> pressed, up, click, drag;
    bool isDragging = false;
};

// What is under the mouse, or under a finger that is down.
struct Hover {
    int finger;
    Vec2 position;
    // Nearest handlers of each kind, kept apart because an object may hear just one of the two.
    Ref<SceneObject> enter, exit;
};

struct State {
    std::vector<DeviceEvent> m_queue;
    std::vector<Touch> m_touches;
    std::vector<Press> m_presses;
    std::vector<Hover> m_hovers;
    Vec2 m_pointer;
    float m_wheel = 0;
    // m_isDown lasts from press to release; the other two mark the change and hold until the next
    // RunPhase.
    std::array<bool, BUTTONS> m_isDown{}, m_wentDown{}, m_wentUp{};
    // Indexed by CodeOf.
    std::bitset<256> m_keys;
    Ref<Component> m_focus;
    Ref<SceneObject> m_touchTarget;
    uint64_t m_uiMoves = 0, m_uiStructure = 0;
};

State& Now() {
    static State state;
    return state;
}

// Without a target the canvas of the pressed object supplies the camera, so a drag that has left
// all UI still gets one.
PointerEvent EventOf(const Press& press, Vec2 movement, SceneObject* target) {
    PointerEvent event;
    event.position = press.position;
    event.pressedAt = press.pressedAt;
    event.movement = movement;
    event.button = press.button;
    event.finger = press.finger;
    event.pressed = press.pressed.Get();
    event.target = target;
    SceneObject* const shown = target ? target : event.pressed;
    const Canvas* const canvas = shown ? shown->InParents<Canvas>() : nullptr;
    if (canvas && canvas->Root()->Mode() == CanvasMode::Camera) event.camera = canvas->Root()->GetCamera();
    return event;
}

// The nearest one that hears anything of a drag.
SceneObject* NearestDragged(SceneObject* object) {
    for (; object; object = object->Parent()) {
        for (const PointerKind kind : {PointerKind::Drag, PointerKind::BeginDrag, PointerKind::EndDrag}) {
            // NearestHandler climbs by itself, so equality is what shows that this very object has
            // the handler. One of the three kinds is enough.
            if (NearestHandler(object, kind) == object) return object;
        }
    }
    return nullptr;
}

// --- Hovering

void HoverOver(Hover& hover, SceneObject* target) {
    PointerEvent event;
    event.position = hover.position;
    event.finger = hover.finger;
    event.target = target;
    // Moving between two children of one handler finds the same handler again and sends nothing. A
    // null target finds none and leaves just the Exit.
    SceneObject* const exit = NearestHandler(target, PointerKind::Exit);
    SceneObject* const enter = NearestHandler(target, PointerKind::Enter);
    // The record is up to date before the first handler runs; from here on the function works with
    // its own copies.
    const Ref<SceneObject> left = std::exchange(hover.exit, exit),
                           entered = std::exchange(hover.enter, enter);
    // Handlers may start nothing that changes the list of hovers, but they may destroy both objects.
    const Ref<SceneObject> next = enter;
    if (left && left.Get() != exit) SendPointer(left.Get(), PointerKind::Exit, event);
    if (next && entered.Get() != next.Get()) SendPointer(next.Get(), PointerKind::Enter, event);
}

// Adds a record at a finger's first use. The reference holds until the list changes.
Hover& HoverOf(int finger) {
    std::vector<Hover>& hovers = Now().m_hovers;
    const auto found =
        std::find_if(hovers.begin(), hovers.end(), [&](const Hover& h) { return h.finger == finger; });
    return found != hovers.end() ? *found : hovers.emplace_back(Hover{finger, {}, {}, {}});
}

void LeaveHover(int finger) {
    std::vector<Hover>& hovers = Now().m_hovers;
    for (size_t i = 0; i < hovers.size(); ++i) {
        if (hovers[i].finger != finger) continue;
        // Copied and taken off the list first, so the Exit goes out when the finger is no longer
        // listed.
        Hover hover = hovers[i];
        hovers.erase(hovers.begin() + static_cast<ptrdiff_t>(i));
        return HoverOver(hover, nullptr);
    }
}

void MoveHover(int finger, Vec2 position) {
    Hover& hover = HoverOf(finger);
    hover.position = position;
    HoverOver(hover, Input::TopmostAt(position));
}

// --- Pressing

Touch* FindTouch(int finger) {
    std::vector<Touch>& touches = Now().m_touches;
    const auto found =
        std::find_if(touches.begin(), touches.end(), [&](const Touch& t) { return t.finger == finger; });
    return found == touches.end() ? nullptr : &*found;
}

void EndDrag(Press& press, Vec2 movement, SceneObject* target) {
    if (!press.isDragging) return;
    press.isDragging = false;
    // Cleared before the call, so this press sends no second EndDrag, and MovePress, finding no
    // drag, starts no new one.
    const Ref<SceneObject> drag = std::exchange(press.drag, {});
    if (drag) SendPointer(drag.Get(), PointerKind::EndDrag, EventOf(press, movement, target));
}

void PressDown(const DeviceEvent& event) {
    State& now = Now();
    // Hover comes first, so that a new finger sends Enter before Down. Those handlers may change
    // the UI, hence the fresh look for what is hit.
    MoveHover(event.finger, event.position);
    SceneObject* const hit = Input::TopmostAt(event.position);
    Press press{event.finger, event.button, event.position, event.position, hit, {}, {}, {}};
    press.up = NearestHandler(hit, PointerKind::Up);
    press.click = NearestHandler(hit, PointerKind::Click);
    press.drag = NearestDragged(hit);
    now.m_presses.push_back(press);
    now.m_touchTarget = hit;
    // Writing ends with a touch anywhere else.
    const Component* const focus = now.m_focus.Get();
    if (focus && !(hit && hit->IsUnder(focus->Object()))) Input::SetFocus(nullptr);
    SendPointer(NearestHandler(hit, PointerKind::Down), PointerKind::Down, EventOf(press, {}, hit));
}

void MovePress(Press& press, Vec2 position) {
    const Vec2 movement = position - press.position;
    press.position = position;
    // The position is stored even when nobody hears drags, because Release judges the click by it.
    if (!press.drag || movement == Vec2{}) return;
    SceneObject* const target = Input::TopmostAt(position);
    if (!press.isDragging) {
        // Pressed at (100, 100), a move to (106, 100) is 6 away and waits; the next to (112, 100)
        // is 12 away and starts the drag. BeginDrag and the Drag right after it both carry the
        // last step, (6, 0), not the whole 12.
        if (Vec2::Distance(position, press.pressedAt) < DRAG_DISTANCE) return;
        press.isDragging = true;
        // An object that hears both clicks and drags keeps its click, so letting go over it after
        // a drag still counts.
        if (press.click != press.drag) {
            // Whoever was pressed is let go at once, and gets no click.
            press.click = {};
            const Ref<SceneObject> up =
                press.up != press.drag ? std::exchange(press.up, {}) : Ref<SceneObject>();
            if (up) SendPointer(up.Get(), PointerKind::Up, EventOf(press, movement, target));
        }
        // The Up handler may have destroyed the dragged object; the same goes for BeginDrag below.
        if (press.drag)
            SendPointer(press.drag.Get(), PointerKind::BeginDrag, EventOf(press, movement, target));
    }
    if (press.drag && press.drag->IsActive()) {
        SendPointer(press.drag.Get(), PointerKind::Drag, EventOf(press, movement, target));
    }
}

void Release(int finger, int button, bool mayClick) {
    std::vector<Press>& presses = Now().m_presses;
    const auto found = std::find_if(presses.begin(), presses.end(),
                                    [&](const Press& p) { return p.finger == finger && p.button == button; });
    if (found == presses.end()) return;
    // A copy, taken off the list before handlers run. LoseEverything relies on each call
    // shortening the list.
    Press press = *found;
    presses.erase(found);
    SceneObject* const hit = Input::TopmostAt(press.position);
    const PointerEvent event = EventOf(press, {}, hit);
    // Decided before Up is sent, as its handler may alter what lies under the pointer. Click
    // handlers are compared, not the objects hit: pressing one child of a button and letting go
    // over another is a click.
    const bool isClick =
        mayClick && press.click && NearestHandler(hit, PointerKind::Click) == press.click.Get();
    if (press.up) SendPointer(press.up.Get(), PointerKind::Up, event);
    if (isClick && press.click && press.click->IsActive()) {
        Audio::PlayTouch("tap", press.click->Name());
        SendPointer(press.click.Get(), PointerKind::Click, event);
    }
    EndDrag(press, {}, event.target);
}

void LoseEverything() {
    State& now = Now();
    // Passing false for mayClick still sends Up and the end of a running drag, but no Click.
    while (!now.m_presses.empty())
        Release(now.m_presses.back().finger, now.m_presses.back().button, false);
    while (!now.m_hovers.empty())
        LeaveHover(now.m_hovers.back().finger);
    // Ended touches stay listed until the next RunPhase, so that others see them end.
    for (Touch& touch : now.m_touches)
        touch.phase = TouchPhase::Ended;
    for (int i = 0; i < BUTTONS; ++i) {
        now.m_wentUp[static_cast<size_t>(i)] = now.m_isDown[static_cast<size_t>(i)];
        now.m_isDown[static_cast<size_t>(i)] = false;
    }
    now.m_keys.reset();
}

// --- Keys

// In the middle, or at a corner: what a veil surrounds covers its middle.
bool IsInReach(const Selectable& button) {
    const Rect place = button.GetRect()->ScreenRect();
    const Int2 screen = Application::ScreenSize();
    // Cut to the screen and drawn in by 1 pixel, so that the corners lie inside. With x from -20
    // to 100 on a screen 800 wide, low.x is max(-20, 0) + 1 = 1 and high.x is min(100, 800) - 1 =
    // 99.
    const Vec2 low{std::max(place.x, 0.0f) + 1, std::max(place.y, 0.0f) + 1};
    const Vec2 high{std::min(place.XMax(), static_cast<float>(screen.x)) - 1,
                    std::min(place.YMax(), static_cast<float>(screen.y)) - 1};
    const Vec2 points[] = {place.Centre(), low, {low.x, high.y}, {high.x, low.y}, high};
    return std::ranges::any_of(points, [&button](Vec2 point) {
        const SceneObject* const hit = Input::TopmostAt(point);
        return hit && hit->IsUnder(button.Object());
    });
}

// The topmost button marked as such that a finger could reach.
void ClickBack() {
    const std::vector<Canvas*> canvases = Canvas::InDrawingOrder();
    // Goes backwards from the canvas drawn last. The first button that passes gets OnSubmit and
    // ends the search, so one key press submits one button at most.
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
        const std::vector<Selectable*> buttons = (*canvas)->Object()->InChildren<Selectable>();
        for (auto button = buttons.rbegin(); button != buttons.rend(); ++button) {
            if (!(*button)->IsBack() || !(*button)->CanInteract() || !(*button)->GetRect()) continue;
            ISubmit* const click = dynamic_cast<ISubmit*>(*button);
            if (click && IsInReach(**button)) return click->OnSubmit();
        }
    }
}

IKeyTaker* FocusedTaker() {
    Component* const focus = Now().m_focus.Get();
    // A focused component that is switched off takes nothing but keeps the focus; keys then go the
    // way they do without one.
    return focus && focus->IsActiveAndEnabled() ? dynamic_cast<IKeyTaker*>(focus) : nullptr;
}

size_t CodeOf(const KeyEvent& key) {
    // Named keys keep their number and characters get the upper half of the 256 bits: Key::Back is
    // 1, 'a' is 128 + 97 = 225. The mask keeps the sum at 255 or below.
    return key.key == Key::Character ? 128 + (static_cast<size_t>(key.character) & 127)
                                     : static_cast<size_t>(key.key);
}

void HandleKey(const KeyEvent& key) {
    State& now = Now();
    const size_t code = CodeOf(key);
    IKeyTaker* const taker = FocusedTaker();
    // Whoever writes presses no keys of the game.
    const bool isPressed = key.isDown && !taker;
    // While somebody writes, each key event clears its bit, so a key held since before doesn't
    // stay down when its release goes to the writer.
    now.m_keys.set(code, isPressed);
    if (taker) {
        return detail::Runtime::Get().CallHook(now.m_focus.Get(), "OnKeyTaken",
                                               [&] { taker->OnKeyTaken(key); });
    }
    // A held key repeats but clicks once. The key goes on to Platform::SendKey whether or not a
    // button was found.
    if (key.key == Key::Back && key.isDown && !key.isRepeat) ClickBack();
    Platform::SendKey(key);
}

// False when it has to wait for the next frame: whoever looks once a frame sees every touch begin and end.
bool Handle(const DeviceEvent& event) {
    State& now = Now();
    // SendButton has checked the range and touches leave it at 0, so this stays inside the arrays.
    const auto button = static_cast<size_t>(event.button);
    const bool isTouch = event.button == 0;
    switch (event.kind) {
        case DeviceEvent::Kind::Move: {
            now.m_pointer = event.position;
            if (Touch* const touch = FindTouch(event.finger); touch && touch->phase != TouchPhase::Ended) {
                // Several moves in one phase add up. A touch that has just begun stays Began
                // although it moves.
                touch->movement += event.position - touch->position;
                touch->position = event.position;
                if (touch->phase == TouchPhase::Stationary) touch->phase = TouchPhase::Moved;
            }
            // The mouse hovers without being pressed, other fingers while they touch.
            if (event.finger == 0 || FindTouch(event.finger)) MoveHover(event.finger, event.position);
            for (size_t i = 0; i < now.m_presses.size(); ++i) {
                if (now.m_presses[i].finger == event.finger) MovePress(now.m_presses[i], event.position);
            }
            return true;
        }
        case DeviceEvent::Kind::Down:
            // An ended touch of this finger is still on show, so the new one waits. If the touch
            // is still running, the second Down is dropped.
            if (isTouch && FindTouch(event.finger))
                return FindTouch(event.finger)->phase != TouchPhase::Ended;
            if (event.finger == 0) {
                // Already let go in this phase: pressing again waits, or one frame would show
                // both.
                if (now.m_wentUp[button]) return false;
                now.m_isDown[button] = now.m_wentDown[button] = true;
            }
            now.m_pointer = event.position;
            if (isTouch) now.m_touches.push_back({event.finger, event.position, {}, TouchPhase::Began});
            PressDown(event);
            return true;
        case DeviceEvent::Kind::Up:
            if (isTouch) {
                Touch* const touch = FindTouch(event.finger);
                if (!touch) return true;
                // When Down and Up of a tap arrive together, this frame shows Began and the Up is
                // handled in the next, after RunPhase has made the touch Stationary.
                if (touch->phase == TouchPhase::Began) return false;
                touch->phase = TouchPhase::Ended;
            }
            if (event.finger == 0) {
                // The same wait for the right and middle buttons, which have no touch.
                if (now.m_wentDown[button]) return false;
                now.m_wentUp[button] = now.m_isDown[button];
                now.m_isDown[button] = false;
            }
            Release(event.finger, event.button, true);
            // A lifted finger is nowhere any more, while the mouse goes on hovering.
            if (event.finger != 0) LeaveHover(event.finger);
            return true;
        case DeviceEvent::Kind::Wheel: {
            now.m_wheel += event.position.x;
            // Wheel events carry no position, so the last known one decides who scrolls.
            SceneObject* const hit = Input::TopmostAt(now.m_pointer);
            PointerEvent pointer;
            pointer.position = now.m_pointer;
            pointer.target = hit;
            pointer.wheel = event.position.x;
            SendPointer(NearestHandler(hit, PointerKind::Scroll), PointerKind::Scroll, pointer);
            return true;
        }
        case DeviceEvent::Kind::Key:
            HandleKey(event.key);
            return true;
        case DeviceEvent::Kind::Text:
            if (IKeyTaker* const taker = FocusedTaker()) {
                detail::Runtime::Get().CallHook(now.m_focus.Get(), "OnText",
                                                [&] { taker->OnText(event.text); });
            }
            return true;
        case DeviceEvent::Kind::LoseAll:
            LoseEverything();
            return true;
    }
    return true;
}

void Send(DeviceEvent event) {
    Now().m_queue.push_back(std::move(event));
}

}  // namespace

// --- Frame

void Input::Reset() {
    // Drops queue, presses and focus without telling any handler.
    Now() = {};
}

void Input::RunPhase() {
    FitCanvases();
    State& now = Now();
    // This and the resets below must come before the queue, since Handle decides by phases and
    // button changes what has to wait.
    std::erase_if(now.m_touches, [](const Touch& touch) { return touch.phase == TouchPhase::Ended; });
    for (Touch& touch : now.m_touches) {
        touch.phase = TouchPhase::Stationary;
        touch.movement = {};
    }
    now.m_wentDown = now.m_wentUp = {};
    now.m_wheel = 0;

    for (size_t i = 0; i < now.m_presses.size(); ++i) {
        Press& press = now.m_presses[i];
        // An object switched off in mid-drag gets its EndDrag even if the pointer rests. The press
        // itself remains, so Up can still follow.
        if (press.isDragging && press.drag && !press.drag->IsActive()) EndDrag(press, {}, nullptr);
    }
    if (!now.m_queue.empty()) {
        // What handlers send meanwhile comes after what is waiting.
        std::vector<DeviceEvent> events;
        events.swap(now.m_queue);
        size_t done = 0;
        // Stops at the first event that has to wait; it and the rest return to the front of the
        // queue. A left click sent at once is queued as Move, Down, Move, Up: three are handled
        // now and Up in the next phase.
        while (done < events.size() && Handle(events[done]))
            ++done;
        now.m_queue.insert(now.m_queue.begin(),
                           std::make_move_iterator(events.begin() + static_cast<ptrdiff_t>(done)),
                           std::make_move_iterator(events.end()));
    }
    const detail::UiChanges& ui = detail::g_uiChanges;
    // UI can move under a resting pointer, so hovers are looked up again when either counter has
    // changed, and hit tests are saved when neither has.
    if (now.m_hovers.empty() || (now.m_uiMoves == ui.m_moves && now.m_uiStructure == ui.m_structure)) return;
    // Stored before handlers run: if they change the UI, the counters differ again and the next
    // phase looks once more.
    now.m_uiMoves = ui.m_moves;
    now.m_uiStructure = ui.m_structure;
    for (size_t i = 0; i < now.m_hovers.size(); ++i)
        HoverOver(now.m_hovers[i], TopmostAt(now.m_hovers[i].position));
}

// --- What others ask

const std::vector<Touch>& Input::Touches() {
    return Now().m_touches;
}
Vec2 Input::PointerPosition() {
    return Now().m_pointer;
}
bool Input::IsButtonDown(int button) {
    return button >= 0 && button < BUTTONS && Now().m_isDown[static_cast<size_t>(button)];
}
bool Input::ButtonWentDown(int button) {
    return button >= 0 && button < BUTTONS && Now().m_wentDown[static_cast<size_t>(button)];
}
bool Input::ButtonWentUp(int button) {
    return button >= 0 && button < BUTTONS && Now().m_wentUp[static_cast<size_t>(button)];
}
bool Input::IsKeyDown(Key key) {
    return Now().m_keys[static_cast<size_t>(key)];
}
float Input::Wheel() {
    return Now().m_wheel;
}

std::vector<SceneObject*> Input::HitTest(Vec2 point) {
    std::vector<SceneObject*> hits;
    const std::vector<Canvas*>& canvases = Canvas::InDrawingOrder();
    // The canvas drawn last is asked first, which puts its hits at the front.
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas)
        (*canvas)->Picture().Hit(point, hits);
    return hits;
}

SceneObject* Input::TopmostAt(Vec2 point) {
    const std::vector<Canvas*>& canvases = Canvas::InDrawingOrder();
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
        if (SceneObject* const hit = (*canvas)->Picture().TopmostAt(point)) return hit;
    }
    return nullptr;
}

bool Input::IsOverUi(int finger) {
    const Touch* const touch = FindTouch(finger);
    if (touch) return IsOverUi(touch->position);
    // Finger 0 has no touch while the left button is up, so the pointer's position counts. Another
    // finger that isn't touching is over nothing.
    return finger == 0 && IsOverUi(Now().m_pointer);
}

SceneObject* Input::CurrentTouchTarget() {
    return Now().m_touchTarget.Get();
}

void Input::SetFocus(Component* taker) {
    State& now = Now();
    if (now.m_focus.Get() == taker) return;
    // Focus() already gives the new component when OnFocusLost runs. If the former one has been
    // destroyed, nobody is told.
    const Ref<Component> before = std::exchange(now.m_focus, taker);
    if (!before) return;
    if (IKeyTaker* const loser = dynamic_cast<IKeyTaker*>(before.Get())) {
        detail::Runtime::Get().CallHook(before.Get(), "OnFocusLost", [&] { loser->OnFocusLost(); });
    }
}

Component* Input::Focus() {
    return Now().m_focus.Get();
}

// --- Devices

void Input::SendPointerMove(Vec2 position) {
    Send({.kind = DeviceEvent::Kind::Move, .position = position, .key = {}, .text = {}});
}

void Input::SendButton(int button, bool isDown, Vec2 position) {
    if (button < 0 || button >= BUTTONS) return;
    // The move brings the press to this place before an Up is handled, because Release goes by the
    // position of the press, not of the event.
    SendPointerMove(position);
    Send({.kind = isDown ? DeviceEvent::Kind::Down : DeviceEvent::Kind::Up,
          .button = button,
          .position = position,
          .key = {},
          .text = {}});
}

void Input::SendWheel(float amount) {
    Send({.kind = DeviceEvent::Kind::Wheel, .position = {amount, 0}, .key = {}, .text = {}});
}

void Input::SendTouch(int finger, TouchPhase phase, Vec2 position) {
    const auto send = [&](DeviceEvent::Kind kind) {
        Send({.kind = kind, .finger = finger, .position = position, .key = {}, .text = {}});
    };
    // Ended gives Move and then Up. Began gives Down alone, which sets the position itself;
    // Stationary is sent as a plain Move.
    if (phase != TouchPhase::Began) send(DeviceEvent::Kind::Move);
    if (phase == TouchPhase::Began) send(DeviceEvent::Kind::Down);
    if (phase == TouchPhase::Ended) send(DeviceEvent::Kind::Up);
}

void Input::SendKey(const KeyEvent& event) {
    Send({.kind = DeviceEvent::Kind::Key, .position = {}, .key = event, .text = {}});
}

void Input::SendText(std::string text) {
    Send({.kind = DeviceEvent::Kind::Text, .position = {}, .key = {}, .text = std::move(text)});
}

void Input::LoseAll() {
    // Queued like the rest, so what was sent earlier still takes effect before everything is let
    // go.
    Send({.kind = DeviceEvent::Kind::LoseAll, .position = {}, .key = {}, .text = {}});
}

}  // namespace platform
