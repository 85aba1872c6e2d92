/*
 * Checks that records which list their fields in Describe survive the way to JSON and back, and
 * that a failed read changes nothing. ToJson serves twice: as the text under test, and as a
 * snapshot that compares a whole record at once.
 */
#include "platform/data/Records.h"

#include <gtest/gtest.h>

#include "platform/math/Colour.h"

using namespace platform;

namespace {

enum class Mood { Calm, Angry };
// The unnamed argument only picks the overload for Mood. The array is static, so the returned span
// outlives the call.
std::span<const EnumName<Mood>> EnumNames(Mood) {
    static constexpr EnumName<Mood> NAMES[] = {{Mood::Calm, "Calm"}, {Mood::Angry, "Angry"}};
    return NAMES;
}

struct Item {
    int m_id = 7;
    std::string m_name;
    void Describe(Description& d) { d.Field("id", m_id).Field("name", m_name); }
};

struct Save {
    int64_t m_gold = 0;
    bool m_isNew = false;
    float m_volume = 0.5f;
    Mood m_mood = Mood::Calm;
    Colour m_colour;
    Item m_best;
    std::vector<Item> m_items;
    std::vector<std::vector<int>> m_grid;
    void Describe(Description& d) {
        d.Field("gold", m_gold).Field("isNew", m_isNew).Field("volume", m_volume).Field("mood", m_mood);
        d.Field("colour", m_colour).Field("best", m_best).Field("items", m_items).Field("grid", m_grid);
    }
};

}  // namespace

TEST(Records, GoThroughJsonAndBack) {
    Save save;
    // 2^53 + 1, which a double can't hold: a detour through one would end in 992.
    save.m_gold = 9007199254740993;
    save.m_isNew = true;
    save.m_volume = 0.1f;
    save.m_mood = Mood::Angry;
    save.m_items = {{1, "a \"b\""}, {2, ""}};
    save.m_grid = {{1, 2}, {}};
    const std::string text = ToJson(save);
    EXPECT_EQ(
        text,
        R"({"gold":9007199254740993,"isNew":true,"volume":0.1,"mood":"Angry","colour":"#FFFFFFFF",)"
        R"("best":{"id":7,"name":""},"items":[{"id":1,"name":"a \"b\""},{"id":2,"name":""}],"grid":[[1,2],[]]})");
    Save back;
    FromJson(text, back);
    EXPECT_EQ(ToJson(back), text);
}

TEST(Records, KeepWhatADocumentLacksAndRefuseWrongTypesWhole) {
    Save save;
    save.m_gold = 5;
    save.m_items = {{3, "old"}};
    // Names match by case, so "Gold" leaves the 5 alone, while the text "0.25" is taken for a
    // number.
    FromJson(R"({"Gold":1,"unknown":[{}],"volume":"0.25","isNew":null,"best":{"name":"n"},"items":[{}]})",
             save);
    EXPECT_EQ(save.m_gold, 5);
    EXPECT_EQ(save.m_volume, 0.25f);
    EXPECT_EQ(save.m_best.m_id, 7);
    EXPECT_EQ(save.m_best.m_name, "n");
    ASSERT_EQ(save.m_items.size(), 1u);
    EXPECT_EQ(save.m_items[0].m_id, 7) << "a list is replaced, its new records begin with their defaults";

    const std::string before = ToJson(save);
    // Where a valid gold precedes the bad field, reading straight into the record would leave 1
    // instead of 5. For an int64_t, 1.5 has a fraction and 1e300 is out of range.
    for (const char* const text :
         {R"([])", R"({"gold":1,"isNew":3})", R"({"gold":1,"best":[]})", R"({"gold":1,"items":[1]})",
          R"({"gold":1.5})", R"({"gold":1e300})", R"({"gold":1,"mood":"Sad"})"}) {
        EXPECT_THROW(FromJson(text, save), FormatError) << text;
        EXPECT_EQ(ToJson(save), before) << text;
    }
}
