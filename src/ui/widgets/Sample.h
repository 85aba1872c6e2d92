#pragma once

#include <string>
#include <vector>

#include "framework/PlatformNames.h"
#include "framework/util/TypeName.h"
#include "platform/template/Description.h"

namespace VelmorGames {

// What a template shows in its picture before there is code for it; the game itself never looks at it:
//
//     <Sample row="itemPrefab" into="itemRoot" count="8">
//       <set at="textName" to="Bruna|Marlow|Wickert"/><set at="objSoldout" to="off|on"/></Sample>
//
// "gallery template UI/UIShop out.png" fills it in, see tests/gallery/TemplatePage.cpp.
class Sample : public Component {
    VELMOR_CLASS(Sample);

    struct Value {
        std::string At;  // an object below the row, or below the sample's own; "." is that object itself
        std::string To;  // one for each row in turn, divided by "|"
        void Describe(Description& d) { d.Field("at", At).Field("to", To); }
    };
    std::string Row, Into;  // Into: the row's parent unless told
    int Count = 1;
    std::vector<Value> Values;

    void Describe(Description& d) override {
        d.Field("row", Row).Field("into", Into).Field("count", Count).Field("set", Values);
    }
};

}  // namespace VelmorGames
