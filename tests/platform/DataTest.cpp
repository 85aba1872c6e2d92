/*
 * Takes JSON and XML through reader and writer in both directions: text is parsed, the tree is
 * queried, and Write must give back the same text. A JSON tree filled by hand with bytes and
 * numbers the format can't hold is written and read again. Damaged, ambiguous or far too deeply
 * nested input must end in a FormatError, whose line is compared for XML.
 */
#include <gtest/gtest.h>

#include <limits>
#include <string>

#include "platform/data/JsonValue.h"
#include "platform/data/XmlElement.h"

using namespace platform;

TEST(Json, KeepsOrderKindsAndBigNumbers) {
    // Spelled just as Write puts it without indentation, keys in this order and 1.0 with its
    // fraction, since the two are compared byte for byte below.
    const std::string text =
        R"({"z":1,"a":-9223372036854775808,"id":18446744073709551615,"half":0.5,"one":1.0,)"
        R"("list":[true,null,"\"\\\n\u0001é"],"empty":{},"none":[]})";
    const JsonValue value = JsonValue::Parse(text);

    EXPECT_EQ(value["a"].AsInt(), std::numeric_limits<int64_t>::min());
    EXPECT_EQ(value["id"].AsUInt(), std::numeric_limits<uint64_t>::max());
    EXPECT_EQ(value["id"].AsInt(-1), -1) << "out of range";
    EXPECT_EQ(value["one"].GetKind(), JsonValue::Kind::Float);
    EXPECT_EQ(value["missing"]["deeper"].AsText("fallback"), "fallback");
    EXPECT_EQ(value.Write(), text);
    EXPECT_EQ(JsonValue::Parse(value.Write(true)), value);
}

TEST(Json, WritesValidTextWhateverItHolds) {
    JsonValue value;
    // Each undecodable byte becomes one U+FFFD: FF, C0 and 80 make three before the z, and the
    // cut-off sequence E4 BD makes two after it.
    value.Set("bad", std::string("a\xFF\xC0\x80z\xE4\xBD"));
    value.Set("nan", std::numeric_limits<double>::quiet_NaN());
    // Set hands back the stored value; Append turns the 1 into an array that holds only the new
    // text.
    value.Set("bad2", 1).Append("now an array");
    const JsonValue back = JsonValue::Parse(value.Write());
    EXPECT_EQ(back["bad"].AsText(), "a\uFFFD\uFFFD\uFFFDz\uFFFD\uFFFD");
    EXPECT_TRUE(back["nan"].IsNull());
    EXPECT_EQ(back["bad2"].Items().size(), 1u);
}

TEST(Json, LastOfTwoEqualKeysWinsInLargeObjectsToo) {
    std::string text = "{";
    // The last round leaves a comma for the repeated k3 and k90 to follow; they replace values, so
    // the count stays 100.
    for (int i = 0; i < 100; ++i)
        text += "\"k" + std::to_string(i) + "\":" + std::to_string(i) + ",";
    const JsonValue value = JsonValue::Parse(text + R"("k3":"new","k90":"new"})");
    EXPECT_EQ(value.Count(), 100u);
    EXPECT_EQ(value["k3"].AsText(), "new");
    EXPECT_EQ(value["k90"].AsText(), "new");
}

TEST(Json, RefusesDamagedAndBottomlessText) {
    // The last text, 100,000 open brackets, must fail by its depth and not by using up the stack.
    for (const std::string& text :
         {std::string(""), std::string("{\"a\":1"), std::string("{} x"), std::string("{a:1}"),
          std::string("[1,]"), std::string("\"\xFF\""), std::string(100'000, '[')}) {
        EXPECT_THROW(JsonValue::Parse(text), FormatError) << text.substr(0, 20);
    }
}

TEST(Xml, ReadsWhatItWrites) {
    XmlElement root("Level");
    root.SetAttribute("name", "<\"5 & 6\"\n>");
    XmlElement& lane = root.Add("Lane");
    lane.SetAttribute("id", "1");
    lane.Add("Wave").SetText("a < b && c");
    root.Add("Wave");

    const std::string text = root.Write();
    EXPECT_EQ(text,
              "<Level name=\"&lt;&quot;5 &amp; 6&quot;&#10;&gt;\">\n"
              "  <Lane id=\"1\">\n"
              "    <Wave>a &lt; b &amp;&amp; c</Wave>\n"
              "  </Lane>\n"
              "  <Wave />\n"
              "</Level>");
    const XmlElement back = XmlElement::Parse("\xEF\xBB\xBF<?xml version=\"1.0\"?>\n<!-- & -->" + text);
    EXPECT_EQ(back.Write(), text);
    EXPECT_EQ(*back.Attribute("name"), "<\"5 & 6\"\n>");
    ASSERT_EQ(back.Descendants("Wave").size(), 2u);
    EXPECT_EQ(back.Descendants("Wave")[0]->Text(), "a < b && c");
    EXPECT_EQ(back.Descendants("Wave")[0]->Line(), 4);
    // First looks at direct children, so it finds the empty Wave under Level and not the one
    // inside Lane.
    EXPECT_EQ(back.First("Wave")->Text(), "");
    EXPECT_EQ(back.First("Nothing"), nullptr);
}

TEST(Xml, RefusesWhatItCannotTrustAndSaysWhere) {
    struct Case {
        const char* m_what;
        std::string m_text;
        int m_line;
    };
    const Case cases[] = {
        {"empty", "", 1},
        {"cut off", "<a>\n<b>", 2},
        {"crossed ends", "<a>\n<b></a></b>", 2},
        {"two roots", "<a/>\n<b/>", 2},
        {"attribute twice", "<a>\n\n<b x='1' x='2'/></a>", 3},
        {"own entities", "<!DOCTYPE a [<!ENTITY x 'y'>]><a>&amp;</a>", 0},
        {"unknown entity", "<a>\n<![CDATA[ & ]]>&x;</a>", 2},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.m_what);
        try {
            XmlElement::Parse(c.m_text);
            ADD_FAILURE() << "was accepted";
        } catch (const FormatError& e) {
            EXPECT_EQ(e.Line(), c.m_line) << e.what();
        }
    }
    // Well formed, so its depth is the only reason to refuse it.
    std::string deep;
    for (int i = 0; i < 50'000; ++i)
        deep += "<a>";
    for (int i = 0; i < 50'000; ++i)
        deep += "</a>";
    EXPECT_THROW(XmlElement::Parse(deep), FormatError);
}
