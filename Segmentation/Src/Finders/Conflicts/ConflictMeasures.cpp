/*
 * Supplies the measurements with which conflicting page objects can be compared: ratings on a
 * ramp, tests of table lines and empty cells, the tone of screenshots, and the region that
 * graphics cover. The functions keep no state and work from the objects and the context they are
 * given. For the graphics region the kind of page decides the source: a digital page yields its
 * drawn objects, another page its textures and the words that were poorly recognized. Either way
 * the pieces are gathered whole and cut to the requested rectangle at the end.
 */
#include "Finders/Conflicts/ConflictMeasures.h"

#include "Finders/Conflicts/ConflictRules.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include <algorithm>
#include <climits>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <PageAreas.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RegionTools.h>
#include <SeparatorVariant.h>
#include <WordFragment.h>
#include <XObjectInfo.h>

namespace Folian {

namespace {

constexpr int MinToneDifferenceOfSyntheticImage = 8; // grey levels
constexpr int MinToneDifference = 10;
constexpr int MinGraphicsWordSize = 3; // points
// Words at or above this quality count as text; lower ones may be graphics.
const CQuality MinTextQuality = 980;
const CQuality MinUnsureLanguageTextQuality = 614;

// Adds what was drawn in the rectangle of a digital page, which tells that by itself.
void addDrawnObjects(const CConflictContext& context, const CSRect& rect, Image::IRegion& region) {
    Kst::CArray<CSeparatorVariant> separators;
    for (bool isVertical : {false, true})
        CollectSeparatorVariants(
            *context.PageObjects->GetExtractedObjects(), rect, isVertical, {SK_Gradient}, separators);
    Kst::CArray<Kst::CRect> rects;
    for (const CSeparatorVariant& separator : separators) {
        // Without source information there is no drawn object whose rectangle could be taken.
        if (!separator.HasXInfo())
            continue;
        const CXObjectInfo& info = *separator.GetGradientSeparator()->GetXObjectInfo();
        for (int i = 0; i < info.Size(); i++) {
            // The cast relies on gradient separators carrying vector image objects. The whole
            // drawn object is taken, not just the part that formed the separator.
            Kst::CRect drawn = Kst::ClassCast<const CXVectorImageObjectInfo>(info[i]).GetRect();
            // The two conversions belong together and in this order; the rectangle must be in the
            // coordinates of the region before it is added.
            context.PageObjects->ConvertRectFromImage(drawn);
            context.PageObjects->ConvertRectFromImageFinish(drawn);
            rects.Add(drawn);
        }
    }
    region.Unite(*CreateRegionFromRects(rects));
}

void addUnrecognizedObjects(const CConflictContext& context, const CSRect& rect, Image::IRegion& region) {
    const IExtractedObjects& objects = *context.PageObjects->GetExtractedObjects();
    auto textures = objects.GetTextureAreas().FindInRect(rect);
    for (const CTextureArea* texture : textures)
        region.Unite(*texture->GetRegion());

    // Intricate letters are recognized with lower quality, so the limit drops from 980 to 614. A
    // word rated 700 is then still text, while elsewhere it would count as graphics.
    const bool isUnsure = HasIntricateLetters(context.PageObjects->GetPageInfo()->GetLanguageKind());
    const CQuality minQuality = isUnsure ? MinUnsureLanguageTextQuality : MinTextQuality;
    const int minSize = ConvertPointsToPixels(MinGraphicsWordSize, context.Resolution);
    auto words = objects.GetWordFragments().FindInRect(rect);
    Kst::CArray<CSRect> rects;
    for (const CWordFragment* word : words) {
        // The longer side decides, so a thin but long object is kept and specks are dropped.
        if (std::max(word->GetRect().Width(), word->GetRect().Height()) < minSize || word->GetQuality() >= minQuality)
            continue;
        // A free shape is added as its own region, since its rectangle would cover too much.
        if (word->HasFreeShape())
            region.Unite(*word->GetRegion());
        else
            rects.Add(word->GetRect());
    }
    region.Unite(*CreateRegionFromRects(rects));
}

}

// The values are narrowed to int, so callers must keep them in its range. The limits go from worst
// to best here and from best to worst in RateSmall().
CQuality RateLarge(long long value, long long low, long long high) {
    return RisingQuality(static_cast<int>(value), {static_cast<int>(low), static_cast<int>(high)});
}
CQuality RateSmall(long long value, long long good, long long bad) {
    return FallingQuality(static_cast<int>(value), {static_cast<int>(good), static_cast<int>(bad)});
}

CSRect InflateWithinPage(const CSRect& rect, int dx, int dy) {
    // The bound is the range of short, not the size of the page. A right edge of 32760 moved by 20
    // becomes 32767 instead of wrapping round to a negative number.
    const auto clamp = [](int value) { return static_cast<short>(std::clamp<int>(value, SHRT_MIN, SHRT_MAX)); };
    return {clamp(rect.Left - dx), clamp(rect.Top - dy), clamp(rect.Right + dx), clamp(rect.Bottom + dy)};
}

const CTableStructure& GetTableStructure(const CTableDocumentModelObject& table) {
    return *table.GetTableInfo().Structure;
}

const CTableSplits& GetSplits(const CTableStructure& table, bool areRows) {
    return areRows ? table.GetGrid().GetHorzSplits() : table.GetGrid().GetVertSplits();
}

bool AreSplitsDrawn(const CTableSplits& splits, unsigned kinds) {
    int drawnLength = 0;
    int length = 0;
    SumSplitPointLengths(splits, kinds, drawnLength, length);
    // More than a third must be drawn: of a length of 300, 100 is too little and 101 is enough.
    // Without any length the answer is false. The long long factor avoids overflow.
    return 3LL * drawnLength > length;
}

bool AreMostlyEmptyCells(const Kst::CArray<const CTableCell*>& cells) {
    int emptyCount = 0;
    int textlessCount = 0;
    for (const CTableCell* cell : cells) {
        // Adds two truth values: 2 means that the cell has neither content nor lines, 1 that just
        // one of the rectangles is empty.
        const int emptyRects = cell->GetContentRect().IsEmpty() + cell->GetLinesRect().IsEmpty();
        emptyCount += emptyRects == 2;
        textlessCount += emptyRects == 1;
    }
    const int count = cells.Size();
    const int sevenEighths = (7 * count + 4) / 8;
    // Of 24 cells at least 13 must be empty, and at least 22 empty or textless. For 3 cells the
    // rounded seven eighths is 3, which no sum can exceed, so the comparison with the count lets
    // small sets pass. No cells give false.
    return emptyCount > count / 2 && (emptyCount + textlessCount > sevenEighths || emptyCount + textlessCount == count);
}

bool HasManyEmptyCells(const CTableStructure& table, int distance) {
    const CTableCellsStructure& cells = table.GetCells();
    int count = 0;
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        // A cell with content but no lines counts as empty too when it is taller than twice the
        // distance.
        const bool isTallWithoutText = cell->GetRect().Height() > 2 * distance && cell->GetLinesRect().IsEmpty();
        count += cell->GetContentRect().IsEmpty() || isTallWithoutText;
    }
    // At least 5 such cells are needed however small the table is; with 40 cells it takes 11.
    return count > std::max(cells.GetCellsCount() / 4, 4);
}

bool IsScreenshotToned(const CConflictContext& context, const CScreenshotDocumentModelObject& screenshot) {
    const int minDifference =
        context.PageObjects->IsSourceImageSynthetic() ? MinToneDifferenceOfSyntheticImage : MinToneDifference;
    // The absolute value lets a screenshot be either darker or lighter than the page.
    return std::abs(screenshot.GetContentLevel() - screenshot.GetPageLevel()) >= minDifference;
}

Kst::CPtr<Image::IRegion> CreateGraphicsRegion(const CConflictContext& context, const CSRect& rect) {
    const Kst::CPtr<Image::IRegion> region = CreateRegion();
    if (IsDigitalPage(*context.PageObjects->GetPageInfo()))
        addDrawnObjects(context, rect, *region);
    else
        addUnrecognizedObjects(context, rect, *region);
    // Both helpers add objects that may extend beyond the rectangle, so the cut has to come after
    // them. The region may end up empty.
    region->IntersectRect(rect);
    return region;
}

}
