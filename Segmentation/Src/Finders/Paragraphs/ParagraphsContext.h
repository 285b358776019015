#pragma once

#include "Objects/Text/LineMeasures.h"
#include <Array.h>
#include <Object.h>
#include <SeparatorVariant.h>

namespace Scrivo {
class IPageInfo;
class IPageObjects;
}

namespace Folian {

class CDropCapDocumentModelObject;
class CWordFragment;

using CDropCaps = Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>>;
using CFreeFragments = Kst::CPreallocatedArray<Kst::CPtr<CWordFragment>, 1>;

// What all steps of building paragraphs know of the page.
struct CParagraphsContext {
    Kst::CPtr<Scrivo::IPageObjects> PageObjects;
    const Scrivo::IPageInfo* PageInfo = nullptr;
    int Resolution = 0;
    bool ArePlainClusters = false; // short blocks and centred titles are not looked for
    // Horizontal rules that belong to the text around them, so that they part nothing.
    Kst::CArray<CSeparatorVariant> TextRules;

    bool HasTextRuleBetween(const CLineDocumentModelObject& upper, const CLineDocumentModelObject& lower) const;
};

// The first line of [from, to) below the rows [top, bottom); -1 when there is none or the rows cut through a line.
int FindFirstLineBelow(const CLineObjects& lines, int from, int to, int top, int bottom);

// Does the letter stand beside the kernel of the line?
bool IsLineBesideDropCap(const CLineDocumentModelObject& line, const CDropCapDocumentModelObject& dropCap);

// The horizontal black and dotted separators of the page that may stand between some of the lines, by top.
Kst::CArray<CSeparatorVariant> CollectSeparatorsAmongLines(
    const Scrivo::IPageObjects& pageObjects, const CLineObjects& lines);

}
