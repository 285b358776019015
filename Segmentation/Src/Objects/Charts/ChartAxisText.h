#pragma once

#include <Array.h>
#include <LineFragment.h>
#include <Rect.h>

namespace Folian {

// The labels or the title of an axis: whole lines, and words that belong to none of them. Each object is held once.
struct CChartAxisText {
    CSRect Rect; // of everything that was added
    Kst::CArray<Kst::CPtr<CLineFragment>> Lines;
    Kst::CArray<Kst::CPtr<CWordFragment>> Words;

    void AddLine(CLineFragment* line);
    void AddWord(CWordFragment* word);
    void MergeText(const CChartAxisText& other);
    void Clear();
    void MoveTo(CChartAxisText& target); // replaces the text there and leaves this one empty

    // The order in which objects were added does not count.
    bool operator==(const CChartAxisText& other) const;
};

}
