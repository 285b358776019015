#include "Session/Mending/FalsePicturesExpert.h"

#include "FoundLayout/FoundChartBlock.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Objects/Charts/Chart.h"
#include "Session/Mending/MendingMeasures.h"
#include "Session/Mending/UnreadLines.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RleImageTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Points.
constexpr int MaxFieldHeight = 20;
constexpr int MaxMenuHeight = 26;
constexpr int FrameMargin = 2;

const Kst::rational MinFieldWidth(3, 2); // heights
constexpr int MinMenuWidth = 8;
constexpr int MinPageHeadWidth = 5;

const Kst::rational MinFrameLine(4, 5); // of a side

constexpr int MinTextShare = 12; // one part in so many

template <class TObjects> bool hasAny(const TObjects& objects, const CSRect& rect) {
    return objects.GetMap().HasAreaInRect(rect, [](const CRectangularArea&) { return true; });
}

}

CFalsePicturesExpert::CFalsePicturesExpert(Scrivo::IPageObjects* pageObjects, const CFoundBlocks& blocks)
    : pageObjects(pageObjects), blocks(blocks) {
}

CFalsePicturesExpert::~CFalsePicturesExpert() = default;

bool CFalsePicturesExpert::IsFalsePicture(const CFoundBlock& block) const {
    const CSRect& rect = block.GetRect();
    if (block.GetType() == FBT_Chart) {
        const CChart* const chart = Kst::ClassCast<const CFoundChartBlock>(&block).GetChart();
        return chart != nullptr && chart->GetType() == CT_Graphic && isText(rect);
    }
    if (block.GetType() != FBT_Picture)
        return false;
    const CFoundPictureBlock& picture = Kst::ClassCast<const CFoundPictureBlock>(&block);
    return picture.GetKind() == Scrivo::PIK_Picture && picture.GetDocumentImages().IsEmpty() &&
        (isField(rect) || isMenu(rect) || isPageHead(rect) || isText(rect) ||
            AreLinesOfList(rect, *pageObjects->GetExtractedObjects()) ||
            AreRestsOfLines(rect, *pageObjects->GetExtractedObjects()));
}

// Whether the rectangle is an input field: a frame as high as a line of text with a margin. The buttons of a row may be
// open above.
bool CFalsePicturesExpert::isField(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const int resolution = objects.GetResolution();
    if (rect.Height() > ConvertPointsToPixels(MaxFieldHeight, resolution) ||
        rect.Width() < MinFieldWidth * rect.Height())
        return false;
    const int margin = ConvertPointsToPixels(FrameMargin, resolution);
    const auto hasLineIn = [&](int y) { return hasLineAt({rect.Left, y - margin, rect.Right, y + margin}, false); };
    const auto hasSideAt = [&](int x) { return hasLineAt({x - margin, rect.Top, x + margin, rect.Bottom}, true); };
    return hasLineIn(rect.Bottom) && (hasLineIn(rect.Top) || hasSideAt(rect.Left) || hasSideAt(rect.Right));
}

// Whether a row or column of pixels in the stripe is nearly black.
bool CFalsePicturesExpert::hasLineAt(const CSRect& stripe, bool isVertical) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const CSRect band = IntersectRects(stripe, objects.GetPageRect());
    const auto isBlack = [&objects](const CSRect& line) {
        return CountBlackPixelsInRect(*objects.GetRunLengthImage(), line) >= MinFrameLine * line.Area();
    };
    for (int i = isVertical ? band.Left : band.Top; i < (isVertical ? band.Right : band.Bottom); i++) {
        if (isBlack(isVertical ? CSRect(i, band.Top, i + 1, band.Bottom) : CSRect(band.Left, i, band.Right, i + 1)))
            return true;
    }
    return false;
}

// Whether the rectangle is a menu: a little higher than a field, with a bar in it or mostly empty, as no line of text
// would be.
bool CFalsePicturesExpert::isMenu(const CSRect& rect) const {
    if (rect.Height() > ConvertPointsToPixels(MaxMenuHeight, pageObjects->GetExtractedObjects()->GetResolution()) ||
        rect.Width() < MinMenuWidth * rect.Height())
        return false;
    const int middle = (rect.Top + rect.Bottom) / 2;
    return 2 * findWidestGap(rect) >= rect.Width() || hasLineAt({rect.Left, middle, rect.Right, middle + 1}, false);
}

// Whether the rectangle is the head of the page: a low strip with a text of the page in it, and marks on no more than
// half of its width. A drawing is none, as its labels have no blocks.
bool CFalsePicturesExpert::isPageHead(const CSRect& rect) const {
    const auto isTextInside = [&rect](const Kst::CPtr<CFoundBlock>& block) {
        return block->GetType() == FBT_Text && rect.IncludesRect(block->GetRect());
    };
    if (rect.Width() < MinPageHeadWidth * rect.Height() || std::ranges::none_of(blocks, isTextInside))
        return false;
    auto words = pageObjects->GetExtractedObjects()->GetWordFragments().FindInRect(rect);
    Kst::CArray<CShortInterval> marks;
    for (const CWordFragment* word : words) {
        const CSRect part = IntersectRects(word->GetRect(), rect);
        if (!IsReadText(*word))
            marks.Add({part.Left, part.Right});
    }
    MergeIntervals(marks, 0);
    return 2 * CalculateIntervalsLength(marks) <= rect.Width();
}

int CFalsePicturesExpert::findWidestGap(const CSRect& rect) const {
    Kst::CArray<CShortInterval> extents = {{rect.Left, rect.Left}, {rect.Right, rect.Right}};
    for (const CRasterComponent* component : CollectComponents(rect, *pageObjects->GetExtractedObjects()))
        extents.Add({component->GetRect().Left, component->GetRect().Right});
    extents.QuickSort([](const CShortInterval& a, const CShortInterval& b) { return a.Begin < b.Begin; });
    int widest = 0;
    int end = rect.Left;
    for (const CShortInterval& extent : extents) {
        widest = std::max(widest, extent.Begin - end);
        end = std::max<int>(end, extent.End);
    }
    return widest;
}

// Whether the picture is text: nothing in it is larger than a letter, and much of it was read.
bool CFalsePicturesExpert::isText(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    return !hasAny(objects.GetHorzBlackSeparators(), rect) && !hasAny(objects.GetVertBlackSeparators(), rect) &&
        !hasAny(objects.GetExtraRasterComponents(), rect) && MinTextShare * GetTextArea(rect, objects) >= rect.Area();
}

}
