#pragma once

namespace Folian {

// The usual measures of the text on a page, in pixels and above 0. Whatever is looked for between columns is compared
// with them.
struct CPageTextMeasures {
    int TextHeight = 0;
    int LineGap = 0; // white between two lines
    int WordGap = 0; // white between two words
};

}
