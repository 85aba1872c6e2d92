/*
 * Turns the XML text of a level into a LevelDesign and back. Parse loads the text and hands its
 * root to Deserialize, which goes down the lists and lets each kind of setting read its own
 * element; Serialize walks the same tree the other way, and ToText prints it. Reader throws a
 * LevelError for an attribute that is missing or senseless, so such a level yields an exception
 * and not half a design. The size of the field, the reach of places and the number of monsters are
 * checked during the reading. Slots, lanes and areas also answer small questions about themselves
 * here.
 */
#include "battle/level/LevelDesign.h"

#include <algorithm>
#include <cmath>
#include <pugixml.hpp>
#include <sstream>

#include "battle/ParseNumber.h"
#include "battle/level/LevelTheme.h"
#include "battle/level/SlotContents.h"
#include "framework/util/Format.h"

namespace VelmorGames {

namespace {

// Reads one element's attributes; what is missing or makes no sense names itself in the error.
class Reader {
public:
    explicit Reader(pugi::xml_node element) : m_element(element) {}

    // A copy, so the text may outlive the XML document it came from.
    std::string Text(const char* name) const { return Needed(name).value(); }
    int Int(const char* name) const { return ToInt(name, Needed(name).value()); }
    Int2 Cell(const char* name) const {
        const std::string_view text = Needed(name).value();
        // "(3, -4)", wherever it stands
        for (size_t at = text.find('('); at != std::string_view::npos; at = text.find('(', at + 1)) {
            // Both are sought from this bracket on. In "a(b) (3, -4)" the first bracket finds its
            // end before the comma, so it is passed over and the second one gives the cell.
            const size_t comma = text.find(',', at), end = text.find(')', at);
            Int2 cell;
            if (comma != std::string_view::npos && end != std::string_view::npos && comma < end &&
                ParseNumber(text.substr(at + 1, comma - at - 1), cell.x) &&
                ParseNumber(text.substr(comma + 1, end - comma - 1), cell.y)) {
                return cell;
            }
        }
        Fail(name, "is no \"(int,int)\": " + std::string(text));
    }
    // A cell of a field, or not far from it.
    Int2 Place(const char* name) const {
        // Begins a whole MAX_FIELD below zero and is three of them long, which leaves about one
        // field of margin on every side of the largest field. Anything that loops over places or
        // sizes a grid by them can count on this bound.
        constexpr LevelArea REACH{{-LevelDesign::MAX_FIELD, -LevelDesign::MAX_FIELD},
                                  {3 * LevelDesign::MAX_FIELD, 3 * LevelDesign::MAX_FIELD}};
        const Int2 cell = Cell(name);
        if (!REACH.IsItInclude(cell)) Fail(name, "is too far off");
        return cell;
    }
    float Float(const char* name) const {
        float value = 0;
        if (!ParseNumber(Needed(name).value(), value)) Fail(name, "is no number");
        return value;
    }

    // The other value stands in for an absent attribute; one that is there but empty stays empty.
    std::string Text(const char* name, const char* otherwise) const {
        return m_element.attribute(name).as_string(otherwise);
    }
    int Int(const char* name, int otherwise) const {
        const pugi::xml_attribute attribute = m_element.attribute(name);
        // An attribute that is there must still be a number: the default covers absence, not
        // mistakes.
        return attribute ? ToInt(name, attribute.value()) : otherwise;
    }
    bool Bool(const char* name, bool otherwise) const {
        const pugi::xml_attribute attribute = m_element.attribute(name);
        if (!attribute) return otherwise;
        std::string text(Trimmed(attribute.value()));
        // "True" and "TRUE" pass as well. The character goes in as unsigned because std::tolower
        // is undefined for negative values.
        std::transform(text.begin(), text.end(), text.begin(),
                       [](unsigned char c) { return std::tolower(c); });
        if (text != "true" && text != "false") Fail(name, "is neither true nor false");
        return text == "true";
    }

private:
    [[noreturn]] void Fail(const char* name, const std::string& why) const {
        // Gives, for example, "level: size of level is missing".
        throw LevelError(Format("level: {0} of {1} {2}", name, m_element.name(), why));
    }
    pugi::xml_attribute Needed(const char* name) const {
        const pugi::xml_attribute attribute = m_element.attribute(name);
        // Asked before the value is taken, since pugixml gives an empty string for an absent
        // attribute and for an empty one alike.
        if (!attribute) Fail(name, "is missing");
        return attribute;
    }
    int ToInt(const char* name, std::string_view text) const {
        int value = 0;
        if (!ParseNumber(text, value)) Fail(name, "is no whole number");
        return value;
    }
    pugi::xml_node m_element;
};

// Forgiving about the form but not about the numbers: text without "RGBA(...)", a part with other
// characters or fewer than four parts gives white, while a part made of the right characters that
// is still no number throws. Parts after the fourth are ignored.
platform::Colour ParseColour(std::string_view text) {
    const platform::Colour white{1, 1, 1, 1};
    const size_t begin = text.find("RGBA(");
    // Carries a missing "RGBA(" over into end, so that the one test below catches both a missing
    // start and a missing bracket.
    const size_t end = begin == std::string_view::npos ? begin : text.find(')', begin);
    if (end == std::string_view::npos) return white;
    std::string_view rest = text.substr(begin + 5, end - begin - 5);
    float parts[4];
    for (float& part : parts) {
        const size_t comma = rest.find(',');
        const std::string_view number = Trimmed(rest.substr(0, comma));
        // An exponent is refused too: "1e-3" has an "e" in it and makes the whole colour white.
        if (number.empty() || number.find_first_not_of("-.0123456789") != std::string_view::npos)
            return white;
        if (!ParseNumber(number, part)) throw LevelError("level: a colour with a bad number");
        // After the last comma the rest is empty, so the next round finds an empty number.
        // "RGBA(1, 0.5)" comes out white that way.
        rest = comma == std::string_view::npos ? std::string_view() : rest.substr(comma + 1);
    }
    return {parts[0], parts[1], parts[2], parts[3]};
}

std::string CellText(Int2 cell) {
    return Format("({0}, {1})", cell.x, cell.y);
}
// The shortest text that reads back as the same float, with a decimal point added to whole
// numbers: 3 becomes "3.0", 0.1 stays "0.1".
std::string FloatText(float value) {
    char text[32];
    const auto [end, error] = std::to_chars(text, text + sizeof(text), value);
    std::string shortest(text, error == std::errc() ? end : text);
    if (shortest.find_first_of(".e") == std::string::npos) shortest += ".0";
    return shortest;
}
// In the form that ParseColour takes. Three decimals are kept, so 0.12345 comes back as 0.123.
std::string ColourText(const platform::Colour& c) {
    char text[64];
    std::snprintf(text, sizeof(text), "RGBA(%.3f, %.3f, %.3f, %.3f)", static_cast<double>(c.r),
                  static_cast<double>(c.g), static_cast<double>(c.b), static_cast<double>(c.a));
    return text;
}

// Appends one element to the parent at once and then fills in its attributes. A pugixml node is a
// light handle, so Element() gives access to the same element and not to a copy of it.
class Writer {
public:
    Writer(pugi::xml_node parent, const char* name) : m_element(parent.append_child(name)) {}
    Writer& Set(const char* name, const std::string& text) {
        m_element.append_attribute(name) = text.c_str();
        return *this;
    }
    // Needed for literals: without it a const char* would rather turn into bool than into
    // std::string, and every such text would be written as a truth value.
    Writer& Set(const char* name, const char* text) { return Set(name, std::string(text)); }
    Writer& Set(const char* name, int value) { return Set(name, std::to_string(value)); }
    Writer& Set(const char* name, bool value) { return Set(name, value ? "true" : "false"); }
    Writer& Set(const char* name, Int2 cell) { return Set(name, CellText(cell)); }
    pugi::xml_node Element() const { return m_element; }

private:
    pugi::xml_node m_element;
};

// Takes each child element whatever its name, and skips comments and loose text. A list that is
// absent is a null node without children, so it gives an empty vector and no error.
template <class T>
std::vector<T> ReadAll(pugi::xml_node list) {
    std::vector<T> all;
    for (const pugi::xml_node child : list.children()) {
        if (child.type() == pugi::node_element) all.push_back(T::Deserialize(child));
    }
    return all;
}
template <class T>
void WriteAll(pugi::xml_node parent, const char* listName, const char* name, const std::vector<T>& all) {
    // The list element is written even when there is nothing in it. Deserialize depends on that
    // for "parameters", which it refuses to do without.
    const pugi::xml_node list = parent.append_child(listName);
    for (const T& one : all)
        one.Serialize(list, name);
}
}  // namespace

// --- Parameters, contents, slots

LevelParameter LevelParameter::Deserialize(pugi::xml_node element) {
    const Reader read(element);
    // Name, value and coord must all be there, even where a parameter uses just one of them; the
    // text inside the element may be missing.
    LevelParameter parameter(read.Text("name"));
    parameter.Float = read.Float("value");
    parameter.Coordinate = read.Cell("coord");
    parameter.Text = element.text().as_string();
    return parameter;
}
pugi::xml_node LevelParameter::Serialize(pugi::xml_node parent, const char* elementName) const {
    Writer write(parent, elementName);
    write.Set("name", name).Set("value", FloatText(Float)).Set("coord", Coordinate);
    if (!Text.empty()) write.Element().text() = Text.c_str();
    return write.Element();
}
// Rounds to the nearest whole number, halves to the even one in the usual rounding mode: 2.5 gives
// 2 and 3.5 gives 4.
int LevelParameter::Int() const {
    // A float beyond the range of int must not be cast. The largest int itself would not do as a
    // limit, because as a float it rounds up to 2147483648, one too many.
    constexpr float MOST = 2e9f;
    return static_cast<int>(std::nearbyint(std::clamp(Float, -MOST, MOST)));
}

SlotContentSetting SlotContentSetting::Deserialize(pugi::xml_node element) {
    const Reader read(element);
    // The kind is stored as its number, so renumbering Type would change the meaning of saved
    // levels.
    SlotContentSetting content(read.Text("name"), static_cast<Type>(read.Int("type")));
    for (const pugi::xml_node p : element.children("p"))
        content.parameters.push_back(LevelParameter::Deserialize(p));
    return content;
}
pugi::xml_node SlotContentSetting::Serialize(pugi::xml_node parent, const char* name) const {
    Writer write(parent, name);
    write.Set("name", Name).Set("type", static_cast<int>(ContentType));
    for (const LevelParameter& parameter : parameters)
        parameter.Serialize(write.Element(), "p");
    return write.Element();
}
// Adds the parameter when it is missing, so a mere question belongs to HasParameter. Of two with
// the same name the first one counts. The reference holds until the list grows again.
LevelParameter& SlotContentSetting::operator[](std::string_view name) {
    const auto it = std::ranges::find(parameters, name, &LevelParameter::name);
    return it != parameters.end() ? *it : parameters.emplace_back(std::string(name));
}
// Null passes through each cast as null and ends as Unknown.
SlotContentSetting::Type SlotContentSetting::GetContentType(const LevelContents::SlotContent* content) {
    if (dynamic_cast<const LevelContents::Chip*>(content)) return Type::Chip;
    if (dynamic_cast<const LevelContents::Block*>(content)) return Type::Block;
    return dynamic_cast<const LevelContents::SlotModifier*>(content) ? Type::Modifier : Type::Unknown;
}
bool SlotContentSetting::HasParameter(std::string_view name) const {
    return std::ranges::find(parameters, name, &LevelParameter::name) != parameters.end();
}

SlotSetting SlotSetting::Deserialize(pugi::xml_node element) {
    const Reader read(element);
    SlotSetting slot(read.Place("position"));
    // A slot that says nothing about it is inactive.
    slot.IsActive = read.Bool("isActive", false);
    for (const pugi::xml_node c : element.children("c"))
        slot.Content.push_back(SlotContentSetting::Deserialize(c));
    return slot;
}
pugi::xml_node SlotSetting::Serialize(pugi::xml_node parent, const char* name) const {
    Writer write(parent, name);
    write.Set("isActive", IsActive).Set("position", Position);
    for (const SlotContentSetting& content : Content)
        content.Serialize(write.Element(), "c");
    return write.Element();
}
// The pointer leads into Content and is good until that list changes; null when there is none of
// the type.
const SlotContentSetting* SlotSetting::First(ContentType type) const {
    const auto it = std::ranges::find(Content, type, &SlotContentSetting::ContentType);
    return it == Content.end() ? nullptr : &*it;
}
// Removes every content of the type and then puts the new one, if given, at the end of the list.
// With no content it just clears the type. The content comes by value, so it may even be a copy of
// one that is removed here.
void SlotSetting::SetOnly(ContentType type, std::optional<SlotContentSetting> content) {
    std::erase_if(Content, [=](const SlotContentSetting& one) { return one.ContentType == type; });
    if (!content) return;
    // The type asked for wins over the one the content brought along, or the next SetOnly for this
    // type would not find it.
    content->ContentType = type;
    Content.push_back(std::move(*content));
}
// What lies on top: a block hides a modifier, and a modifier hides a chip. Null when the slot has
// none of the three.
const SlotContentSetting* SlotSetting::Current() const {
    if (const SlotContentSetting* const block = Block()) return block;
    const SlotContentSetting* const modifier = Modifier();
    return modifier ? modifier : Chip();
}
const SlotContentSetting* SlotSetting::GetSlotContent(std::string_view name) const {
    const auto it = std::ranges::find(Content, name, &SlotContentSetting::Name);
    return it == Content.end() ? nullptr : &*it;
}
SlotSetting SlotSetting::Clone() const {
    SlotSetting copy = *this;
    // Chip and block are asked of this slot and not of the copy, whose list is being changed.
    if (const SlotContentSetting* const chip = Chip()) copy.SetChip(*chip);
    if (const SlotContentSetting* const block = Block()) copy.SetBlock(*block);
    return copy;
}

BigObjectSetting BigObjectSetting::Deserialize(pugi::xml_node element) {
    // Just the first "c" counts, since a big object holds a single content.
    const pugi::xml_node content = element.child("c");
    if (!content) throw LevelError("level: a big object without content");
    return {Reader(element).Place("position"), SlotContentSetting::Deserialize(content)};
}
pugi::xml_node BigObjectSetting::Serialize(pugi::xml_node parent, const char* name) const {
    Writer write(parent, name);
    write.Set("position", Position);
    Content.Serialize(write.Element(), "c");
    return write.Element();
}

// --- Lanes and waves

LaneSetting LaneSetting::Deserialize(pugi::xml_node element) {
    const Reader read(element);
    LaneSetting lane(read.Int("id"));
    lane.StartIndex = read.Int("start");
    lane.EndIndex = read.Int("end");
    // The attribute must be there, though one that does not look like a colour still gives white.
    lane.LineColor = ParseColour(read.Text("lineColor"));
    lane.EnablePathfinding = read.Bool("enablePathfinding", false);
    for (const pugi::xml_node p : element.children("p"))
        lane.Points.push_back({Reader(p).Place("position")});
    return lane;
}
pugi::xml_node LaneSetting::Serialize(pugi::xml_node parent, const char* name) const {
    Writer write(parent, name);
    write.Set("id", LaneId).Set("start", StartIndex).Set("end", EndIndex);
    write.Set("lineColor", ColourText(LineColor)).Set("enablePathfinding", EnablePathfinding);
    for (const LanePointParameter& point : Points)
        Writer(write.Element(), "p").Set("position", point.Position);
    return write.Element();
}
// Turns the lane upside down and leaves x alone, so the width plays no part.
LaneSetting LaneSetting::Flip(int /*width*/, int height) const {
    LaneSetting mirrored(LaneId);
    mirrored.EnablePathfinding = EnablePathfinding;
    mirrored.LineColor = LineColor;
    for (const LanePointParameter& point : Points) {
        // Rows count from 0, hence the 1: in a height of 8, row 0 becomes 7 and row 2 becomes 5.
        mirrored.Points.push_back({{point.Position.x, height - 1 - point.Position.y}});
    }
    return mirrored;
}
// The index comes straight from the document and may point nowhere. With three points, a start of
// -1 or 3 gives an empty Int2 instead of a read outside the list.
Int2 LaneSetting::StartPosition() const {
    return StartIndex >= 0 && StartIndex < static_cast<int>(Points.size())
               ? Points[static_cast<size_t>(StartIndex)].Position
               : Int2{};
}

CommandSetting CommandSetting::Deserialize(pugi::xml_node element) {
    const Reader read(element);
    // The values in braces go by position, so their order must follow the fields of
    // CommandSetting.
    return {read.Int("delay"), read.Text("commandStr"), read.Text("commandAttr")};
}
pugi::xml_node CommandSetting::Serialize(pugi::xml_node parent, const char* name) const {
    Writer write(parent, name);
    write.Set("delay", Delay).Set("commandStr", CommandStr).Set("commandAttr", CommandAttr);
    return write.Element();
}

WaveSetting WaveSetting::Deserialize(pugi::xml_node element) {
    const Reader read(element);
    WaveSetting wave;
    wave.WaveId = read.Int("id");
    wave.LaneId = read.Int("laneId");
    wave.MonsterId = read.Int("monsterId");
    wave.MonsterLevel = read.Int("monsterLevel");
    wave.MonsterCount = read.Int("monsterCount");
    wave.StartTime = read.Int("startTime");
    wave.SpawnInterval = read.Int("spawnInterval");
    wave.SpawnManual = read.Bool("spawnManual", false);
    wave.ShowWarning = read.Bool("showWarning", false);
    // From here on zero stands for an attribute that is absent, whereas the ids, counts and times
    // above must be given.
    wave.RewardCost = read.Int("rewardCost", 0);
    wave.TreasureId = read.Int("treasureId", 0);
    wave.TreasureAliveTime = read.Int("treasureAliveTime", 0);
    wave.SkillRange = read.Int("skillRange", 0);
    wave.UseInternalProperty = read.Bool("useInternalProperty", false);
    // ReadAll does not fit here: a modifier fills itself in after it is made, instead of coming
    // from a static Deserialize.
    for (const pugi::xml_node p : element.child("modifiers").children()) {
        if (p.type() != pugi::node_element) continue;
        try {
            wave.PropertyModifiers.emplace_back().Deserialize(p);
        } catch (const std::invalid_argument& error) {
            // Passed on as a LevelError, so that a bad modifier reaches the caller as the same
            // kind of error as a bad attribute. The wave read so far is dropped.
            throw LevelError(std::string("level: ") + error.what());
        }
    }
    wave.Commands = ReadAll<CommandSetting>(element.child("commands"));
    return wave;
}
pugi::xml_node WaveSetting::Serialize(pugi::xml_node parent, const char* name) const {
    Writer write(parent, name);
    write.Set("id", WaveId)
        .Set("laneId", LaneId)
        .Set("monsterId", MonsterId)
        .Set("monsterLevel", MonsterLevel);
    write.Set("monsterCount", MonsterCount).Set("startTime", StartTime).Set("spawnInterval", SpawnInterval);
    write.Set("spawnManual", SpawnManual).Set("showWarning", ShowWarning).Set("rewardCost", RewardCost);
    write.Set("treasureId", TreasureId)
        .Set("treasureAliveTime", TreasureAliveTime)
        .Set("skillRange", SkillRange);
    write.Set("useInternalProperty", UseInternalProperty);
    const pugi::xml_node skills = write.Element().append_child("skills");
    for (const int skill : SkillIds)
        Writer(skills, "skill").Set("id", skill);
    WriteAll(write.Element(), "modifiers", "p", PropertyModifiers);
    WriteAll(write.Element(), "commands", "c", Commands);
    return write.Element();
}

// --- Extensions

std::shared_ptr<LevelExtension> LevelExtension::CteateAndDeserialize(pugi::xml_node element) {
    // One fresh object of each kind per call, so the one returned is shared with no other
    // extension. A new kind needs an entry here and a ClassOfDocument of its own; otherwise its
    // elements end in the error below.
    const std::shared_ptr<LevelExtension> kinds[] = {
        std::make_shared<LevelExtension>(), std::make_shared<LevelExtensionBox>(),
        std::make_shared<LevelExtensionBuff>(), std::make_shared<LevelExtensionTrap>()};
    const std::string type = Reader(element).Text("type");
    for (const auto& kind : kinds) {
        // The kinds name themselves, and Serialize writes the same name as "type", which keeps
        // reading and writing in step.
        if (type != kind->ClassOfDocument()) continue;
        kind->Deserialize(element);
        return kind;
    }
    throw LevelError("level: unknown extension " + type);
}
// The part common to all kinds; the derived ones call it first and then read their own columns.
void LevelExtension::Deserialize(pugi::xml_node element) {
    const Reader read(element);
    Cost = read.Int("cost");
    Cooltime = read.Int("cooltime");
    Max = read.Int("max");
}
pugi::xml_node LevelExtension::Serialize(pugi::xml_node parent, const char* name) const {
    Writer write(parent, name);
    write.Set("type", ClassOfDocument()).Set("cost", Cost).Set("cooltime", Cooltime).Set("max", Max);
    return write.Element();
}

namespace {
// Ties the name of an attribute to the int field that holds it. Reading and writing go over the
// same table, so a new field needs one more row and the two cannot drift apart.
template <class T>
struct Column {
    const char* m_name;
    int T::* m_field;
};
// Each of these must be in the document, because they are read without a default; a new row
// therefore makes older levels without it fail.
constexpr Column<LevelExtensionBuff> BUFF_COLUMNS[] = {
    {"buffType", &LevelExtensionBuff::BuffType},       {"useTarget", &LevelExtensionBuff::UseTarget},
    {"persistTime", &LevelExtensionBuff::PersistTime}, {"param1", &LevelExtensionBuff::Param1},
    {"param2", &LevelExtensionBuff::Param2},
};
constexpr Column<LevelExtensionTrap> TRAP_COLUMNS[] = {
    {"effectHolding", &LevelExtensionTrap::EffectHolding},
    {"effectExplode", &LevelExtensionTrap::EffectExplode},
    {"persistTime", &LevelExtensionTrap::PersistTime},
    {"checkInterval", &LevelExtensionTrap::CheckInterval},
    {"impactRange", &LevelExtensionTrap::ImpactRange},
    {"param1", &LevelExtensionTrap::Param1},
    {"param2", &LevelExtensionTrap::Param2},
    {"param3", &LevelExtensionTrap::Param3},
    {"param4", &LevelExtensionTrap::Param4},
    {"attackType", &LevelExtensionTrap::AttackType},
};
}  // namespace

void LevelExtensionBuff::Deserialize(pugi::xml_node element) {
    LevelExtension::Deserialize(element);
    for (const auto& [name, field] : BUFF_COLUMNS)
        this->*field = Reader(element).Int(name);
}
pugi::xml_node LevelExtensionBuff::Serialize(pugi::xml_node parent, const char* name) const {
    // The base makes the element and writes the common attributes, so it has to come before the
    // columns.
    const pugi::xml_node element = LevelExtension::Serialize(parent, name);
    // The handle is const and append_attribute is not, hence the temporary copy; it still writes
    // to the same element.
    for (const auto& [column, field] : BUFF_COLUMNS)
        pugi::xml_node(element).append_attribute(column) = this->*field;
    return element;
}
std::string LevelExtensionBuff::ToString() const {
    return BuffType == 1 ? Name + " - 持续流血" : Name;
}
void LevelExtensionTrap::Deserialize(pugi::xml_node element) {
    LevelExtension::Deserialize(element);
    // Stands outside the table because it may be absent, and is 0 then.
    Id = Reader(element).Int("id", 0);
    for (const auto& [name, field] : TRAP_COLUMNS)
        this->*field = Reader(element).Int(name);
}
pugi::xml_node LevelExtensionTrap::Serialize(pugi::xml_node parent, const char* name) const {
    const pugi::xml_node element = LevelExtension::Serialize(parent, name);
    pugi::xml_node(element).append_attribute("id") = Id;
    for (const auto& [column, field] : TRAP_COLUMNS)
        pugi::xml_node(element).append_attribute(column) = this->*field;
    return element;
}

// --- Areas

bool LevelArea::IsItInclude(Int2 cell) const {
    // All four edges belong to the area.
    return cell.x >= Left() && cell.x <= Right() && cell.y >= Down() && cell.y <= Up();
}
bool LevelArea::IsItInclude(const LevelArea& area) const {
    // Two opposite corners are enough, since the sides run along the axes.
    return IsItInclude(area.Position) && IsItInclude(Int2{area.Right(), area.Up()});
}
// On each axis the later start must not lie beyond the earlier end. Columns 0 to 3 and 3 to 5
// meet, as 3 <= 3; 0 to 3 and 4 to 5 do not, as 4 > 3. Both axes have to agree.
bool LevelArea::IsItIntersect(const LevelArea& area) const {
    return std::max(Left(), area.Left()) <= std::min(Right(), area.Right()) &&
           std::max(Down(), area.Down()) <= std::min(Up(), area.Up());
}
std::string LevelArea::ToString() const {
    return "position:" + CellText(Position) + " size:" + CellText(Size);
}
// Column by column from the left, each from the bottom up: two by two from the origin gives (0,
// 0), (0, 1), (1, 0), (1, 1).
std::vector<Int2> LevelArea::GetPoints() const {
    std::vector<Int2> points;
    for (int x = Left(); x <= Right(); ++x) {
        for (int y = Down(); y <= Up(); ++y)
            points.push_back({x, y});
    }
    return points;
}

// --- The whole document

std::shared_ptr<LevelDesign> LevelDesign::Deserialize(pugi::xml_node root) {
    const Reader read(root);
    auto design = std::make_shared<LevelDesign>();
    LevelDesign& d = *design;
    d.ThemePath = read.Text("themePath");
    d.Number = read.Int("number");
    // Read as a plain cell and not as a place, for it has limits of its own just below.
    d.FieldSize = read.Cell("size");
    // The shorter side must reach the least size and the longer one stay within the greatest, so
    // this covers both sides.
    if (std::min(d.Width(), d.Height()) < MIN_FIELD || std::max(d.Width(), d.Height()) > MAX_FIELD) {
        throw LevelError("level: a field of " + CellText(d.FieldSize));
    }
    d.Path = read.Text("path");
    d.CostGrowSpeed = read.Int("growSpeed");
    d.CostInitial = read.Int("initCost");
    d.CostMax = read.Int("maxCost");
    d.MaxHero = read.Int("maxHero", 0);
    d.CrystalLevel = read.Int("level");
    d.DuplicateID = read.Int("duplicateID", 0);
    d.SceneName = read.Text("sceneName", "");
    d.IsBaked = read.Bool("isBaked", false);
    d.RecommendedLevel = read.Int("recommendedLevel", 0);
    // The element has to be there, though it may be empty. The other lists may be left out
    // altogether.
    if (!root.child("parameters")) throw LevelError("level: no parameters");
    d.Parameters = ReadAll<LevelParameter>(root.child("parameters"));
    d.SlotSettings = ReadAll<SlotSetting>(root.child("slots"));
    d.BigObjectSettings = ReadAll<BigObjectSetting>(root.child("bigObjects"));
    d.LaneSettings = ReadAll<LaneSetting>(root.child("lanes"));
    d.WaveSettings = ReadAll<WaveSetting>(root.child("waves"));
    // Wider than int, because a few waves of two thousand million each would overflow it before
    // the limit is checked. A negative count adds nothing, so it cannot make up for a large one in
    // another wave.
    int64_t monsters = 0;
    for (const WaveSetting& wave : d.WaveSettings)
        monsters += std::max(wave.MonsterCount, 0);
    if (monsters > MAX_MONSTERS) throw LevelError(Format("level: {0} monsters", monsters));
    // Not by ReadAll, since an extension comes as a pointer to one of several classes, chosen by
    // its type.
    for (const pugi::xml_node child : root.child("extensions").children()) {
        if (child.type() == pugi::node_element)
            d.Extensions.push_back(LevelExtension::CteateAndDeserialize(child));
    }
    return design;
}

std::shared_ptr<LevelDesign> LevelDesign::Parse(std::string_view document) {
    pugi::xml_document xml;
    const pugi::xml_parse_result result = xml.load_buffer(document.data(), document.size());
    if (!result) throw LevelError(std::string("level: ") + result.description());
    // The root may have any name. The document goes away on return, and the texts read through
    // Reader are copies by then.
    return Deserialize(xml.document_element());
}

pugi::xml_node LevelDesign::Serialize(pugi::xml_node parent, const char* name) const {
    Writer write(parent, name);
    write.Set("type", Type ? Type->Object()->Name() : "")
        .Set("themePath", Theme ? Theme->AssetPath : ThemePath);
    write.Set("number", Number).Set("size", FieldSize).Set("path", Path);
    write.Set("growSpeed", CostGrowSpeed).Set("initCost", CostInitial).Set("maxCost", CostMax);
    write.Set("maxHero", MaxHero).Set("level", CrystalLevel).Set("duplicateID", DuplicateID);
    write.Set("sceneName", SceneName).Set("isBaked", IsBaked).Set("recommendedLevel", RecommendedLevel);
    const pugi::xml_node root = write.Element();
    WriteAll(root, "parameters", "param", Parameters);
    WriteAll(root, "slots", "slot", SlotSettings);
    WriteAll(root, "bigObjects", "bigObject", BigObjectSettings);
    WriteAll(root, "lanes", "lane", LaneSettings);
    WriteAll(root, "waves", "wave", WaveSettings);
    const pugi::xml_node extensions = pugi::xml_node(root).append_child("extensions");
    // Each one writes its own columns through the virtual call. The list must hold no null here,
    // nor in Clone.
    for (const auto& extension : Extensions)
        extension->Serialize(extensions, "exten");
    return root;
}
std::shared_ptr<LevelDesign> LevelDesign::Clone() const {
    // This copies the pointers to the extensions, not the extensions, so without the loop below a
    // change to the copy would show in the original.
    auto copy = std::make_shared<LevelDesign>(*this);
    for (SlotSetting& slot : copy->SlotSettings)
        slot = slot.Clone();
    for (auto& extension : copy->Extensions)
        extension = extension->Clone();
    return copy;
}
std::string LevelDesign::ToText() const {
    pugi::xml_document xml;
    Serialize(xml, "level");
    std::ostringstream text;
    // Without the declaration the text begins with the level element itself. Parse reads it in
    // this form.
    xml.save(text, "  ", pugi::format_default | pugi::format_no_declaration);
    return text.str();
}

}  // namespace VelmorGames
