#include "look/StandIns.h"

#include <cstdlib>

#include "look/ArtTable.h"
#include "platform/content/Content.h"
#include "platform/graphics/Drawable.h"
#include "platform/motion/Clips.h"
#include "platform/motion/Effects.h"
#include "platform/object/UiRect.h"
#include "platform/physics/Physics.h"

namespace look {

namespace {

std::shared_ptr<SceneObject> MakeTemplate(const std::string& address) {
    const std::string name = address.substr(address.rfind('/') + 1);
    return {SceneObject::CreateTemplate(name.substr(0, name.rfind('.'))),
            [](SceneObject* gone) { gone->DestroyNow(); }};
}

Colour ReadColour(const std::string& text) {
    return Colour::Parse(text).value_or(Colour());
}

void AddSparks(SceneObject* object, const ArtLine& line, float perSecond, float duration, SparkLook look) {
    ParticleSystem* const sparks = object->Add<ParticleSystem>();
    look.m_startColour = ReadColour(line.Word(1)).WithAlpha(0.9f);
    look.m_endColour = ReadColour(line.Word(2)).WithAlpha(0);
    sparks->SetLook(look);
    sparks->SetEmissionRate(perSecond);
    sparks->SetDuration(duration > 0 ? duration : 1);
    sparks->SetLoops(duration == 0);
    sparks->SetLifetime(0.6f);
}

// A disc with the sign of a status, on whoever has it: higher up, it would be taken for a neighbour's. Of several, each
// has a place of its own.
void AddSign(SceneObject* object, const ArtLine& line) {
    const auto place = static_cast<float>(std::atoi(line.Word(3).c_str()));
    SpriteRenderer* const picture = SceneObject::Create("sign", object)->Add<SpriteRenderer>();
    picture->SetOffset({0.3f * (place - 1), -0.2f});
    picture->Show("status/" + line.Word(1) + "/" + line.Word(2));
    picture->SetSize({0.34f, 0.34f});
    picture->SetFacesViewer(true);
}

// A picture on top of a boss, which his behaviour may take from him.
void AddWorn(SceneObject* object, const ArtLine& line, const Vec3& top) {
    SceneObject* const worn = SceneObject::Create(line.Word(2), object);
    worn->SetLocalPosition({0, top.y, 0});
    SpriteRenderer* const picture = worn->Add<SpriteRenderer>();
    picture->Show("worn/" + line.Word(3));
    picture->SetSize({0.7f, 0.7f});
    picture->SetFacesViewer(true);
}

}  // namespace

std::shared_ptr<SceneObject> MakeModelTemplate(const std::string& address) {
    std::shared_ptr<SceneObject> object = MakeTemplate(address);
    object->Add<Animator>();
    MeshRenderer* const mesh = object->Add<MeshRenderer>();
    mesh->SetModel(address);
    const Vec3 top = mesh->Top();
    CapsuleCollider* const body = object->Add<CapsuleCollider>();
    body->m_radius = 0.42f;
    body->m_height = std::max(top.y, 0.84f);
    body->m_centre = {0, body->m_height / 2, 0};

    const ArtLine* const line = FindArtLine("models.txt", address);
    const bool isMonster = line && (line->Word(0) == "monster" || line->Word(0) == "boss");
    // Where effects are bound. The piece leans back, so its top lies farther away than its foot.
    const struct {
        const char* m_name;
        Vec3 m_place;
    } nodes[] = {
        {"Root", {}},
        {"Foot", {0, 0.02f, 0}},
        // On heroes, above the top of the next one on the lane. The hero whom a monster fights stands before its foot,
        // and a flyer is high above it.
        {"Signs", isMonster ? top : Vec3{0, 0.14f, 0}},
        {"Body", {0, top.y / 2, 0}},
        {"Head", top},
        {"WeaponL", {-0.3f, top.y / 2, -0.3f}},
        {"WeaponR", {0.3f, top.y / 2, -0.3f}},
    };
    for (const auto& node : nodes)
        SceneObject::Create(node.m_name, object.get())->SetLocalPosition(node.m_place);
    if (line && line->Word(0) == "boss" && !line->Word(2).empty()) AddWorn(object.get(), *line, top);
    return object;
}

namespace {

void AddEffect(SceneObject* object, const std::string& address) {
    const ArtLine* const line = FindArtLine("effects.txt", address);
    if (!line) return;
    const std::string& kind = line->Word(0);
    if (kind == "sign") AddSign(object, *line);
    if (kind == "rise")
        AddSparks(object, *line, 14, 0,
                  {.m_speed = 0.9f, .m_spread = 22, .m_startSize = 0.3f, .m_endSize = 0.05f});
    if (kind == "burst")
        AddSparks(
            object, *line, 160, 0.12f,
            {.m_speed = 1.6f, .m_spread = 95, .m_gravity = 2.5f, .m_startSize = 0.26f, .m_endSize = 0.04f});
    if (kind == "dust") {
        // At the foot of a piece, not before its face.
        SceneObject* const foot = SceneObject::Create("foot", object);
        foot->SetLocalPosition({0, 0.04f, -0.5f});
        AddSparks(
            foot, *line, 150, 0.1f,
            {.m_speed = 1.1f, .m_spread = 100, .m_gravity = 2, .m_startSize = 0.2f, .m_endSize = 0.06f});
    }
    if (kind == "pool")
        AddSparks(object, *line, 8, 0,
                  {.m_speed = 0.5f, .m_spread = 60, .m_startSize = 0.8f, .m_endSize = 0.5f});
    if (kind == "dart")
        AddSparks(object, *line, 60, 0.1f,
                  {.m_speed = 0.3f, .m_spread = 180, .m_startSize = 0.22f, .m_endSize = 0.02f});
}

}  // namespace

std::shared_ptr<SceneObject> MakeEffectTemplate(const std::string& address) {
    std::shared_ptr<SceneObject> object = MakeTemplate(address);
    AddEffect(object.get(), address);
    return object;
}

std::shared_ptr<SceneObject> MakeScreenEffectTemplate(const std::string& address) {
    constexpr float CELL = 260;  // what one cell of the table measures on a screen
    std::shared_ptr<SceneObject> object = MakeTemplate(address);
    object->Add<UiRect>();
    const auto addPart = [&](const char* name) {
        SceneObject* const part = SceneObject::CreateUi(name, object.get());
        part->SetLocalScale({CELL, CELL, CELL});
        return part;
    };
    const ArtLine* const line = FindArtLine("effects.txt", address);
    if (line && line->Word(0) == "burst") {
        // Seen from close by: a flash, and sparks that fly wide.
        AddSparks(addPart("flash"), *line, 20, 0.05f, {.m_speed = 0, .m_startSize = 0.8f, .m_endSize = 3});
        AddSparks(
            addPart("sparks"), *line, 900, 0.06f,
            {.m_speed = 2.6f, .m_spread = 180, .m_gravity = 3, .m_startSize = 0.16f, .m_endSize = 0.05f});
    } else {
        AddEffect(addPart("sparks"), address);
    }
    return object;
}

void AddStandIns() {
    for (const char* const folder : {"Heroes/", "Monsters/", "Props/", "Scenery/", "Moving/", "Models/"}) {
        Content::StandIn<SceneObject>(folder, MakeModelTemplate);
    }
    Content::StandIn<SceneObject>("Effects/", MakeEffectTemplate);
    Content::StandIn<SceneObject>("Effect/", MakeScreenEffectTemplate);
}

}  // namespace look
