#pragma once

#include <PageInfo.h>

namespace Folian {

// The text of an area that may be divided into columns. Lengths are in pixels.
struct CDivisionMeasures {
    int TextHeight = -1; // of the bodies
    int LineGap = -1; // between the bodies of two lines
    int Resolution = 0;
    TLanguageKind LanguageKind = {};
};

}
