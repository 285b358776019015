#include "Models/Columns/MultyColumn/BoundedColumns.h"

#include "Finders/ColumnGaps/IntercolumnBoundCreator.h"
#include "Models/Columns/MultyColumn/ColumnSetRating.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQuality MaxBadBoundQuality = 256;
const Kst::rational RegionMargin(3, 2); // points
constexpr int MinWordSide = 6; // points, of words that were not read surely
constexpr CQuality MaxMarkQuality = 512;
constexpr int MaxShortColumnLines = 15; // longer columns need no measured gap

struct CWordThresholds {
    CQuality Doubtful;
    CQuality Sure;
};
constexpr CWordThresholds UsualThresholds = {446, 868};
constexpr CWordThresholds IntricateThresholds = {307, 614};

int getKernelHeight(const CDocumentModelObject& object) {
    return object.GetType() == MOT_Paragraph
        ? Kst::ClassCast<const CParagraphDocumentModelObject>(&object).GetKernelHeight()
        : -1;
}

// How well the gap between the columns keeps apart what stands side by side. Only short columns are in doubt.
CQuality rateGutter(const CTextColumnDocumentModelObject& left, const CTextColumnDocumentModelObject& right) {
    if (left.GetRegularLinesCount() > MaxShortColumnLines && right.GetRegularLinesCount() > MaxShortColumnLines)
        return CQuality::BestQuality;
    if (left.GetKernelHeight() == -1 || right.GetKernelHeight() == -1)
        return CQuality::BestQuality;
    const int minKernelHeight = std::max(std::min(left.GetKernelHeight(), right.GetKernelHeight()), 1);
    const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& rightObjects = right.GetObjects();

    CQuality quality = CQuality::BestQuality;
    int first = 0;
    for (const Kst::CPtr<CDocumentModelObject>& object : left.GetObjects()) {
        while (first < rightObjects.Size() && rightObjects[first]->GetBottom() < object->GetTop())
            first++;
        const CDocumentModelObject* partner = nullptr;
        int partnerOverlap = -1;
        for (int i = first; i < rightObjects.Size() && rightObjects[i]->GetTop() <= object->GetBottom(); i++) {
            const int overlap = GetCommonLength(
                {object->GetTop(), object->GetBottom()}, {rightObjects[i]->GetTop(), rightObjects[i]->GetBottom()});
            if (overlap > partnerOverlap) {
                partner = rightObjects[i].Ptr();
                partnerOverlap = overlap;
            }
        }
        if (partner == nullptr)
            continue;
        const int kernelHeight =
            std::max(std::min(getKernelHeight(*object), getKernelHeight(*partner)), minKernelHeight);
        quality = quality * RisingQuality(partner->GetLeft() - object->GetRight(), {-(kernelHeight / 2), kernelHeight});
    }
    return quality;
}

}

CBoundedColumnsReader::CBoundedColumnsReader(CColumnsSearch& search)
    : search(search), area(search.Area), textRect(area.TextRect) {
}

CBoundedColumnsReader::~CBoundedColumnsReader() = default;

Kst::CPtr<CMultyColumnDocumentModelInstance> CBoundedColumnsReader::Read(int columnsCount) {
    CBounds bounds;
    COuterParts outerParts;
    CRegions regions;
    CColumnSet columnSet;
    Kst::CArray<CColumnIncut> columnIncuts;
    if (!findBounds(columnsCount, bounds) || !separateUpperPart(bounds, outerParts.Upper) ||
        !createRegions(bounds, regions) || !readColumns(regions, columnSet.Columns, columnIncuts))
        return nullptr;
    columnSet.Incuts = ReadIncuts(area, search.NestedAnalysis, columnIncuts, {}, outerParts);
    columnSet.UpperPart = outerParts.Upper;

    CQuality quality = CQuality::BestQuality;
    for (int i = 0; i < bounds.Size(); i++) {
        if (!bounds[i]->IsFromSeparator())
            quality = quality * rateGutter(*columnSet.Columns[i], *columnSet.Columns[i + 1]);
    }
    return CreateMultyColumnInstance(area, columnSet, quality);
}

// Bounds

bool CBoundedColumnsReader::findBounds(int columnsCount, CBounds& bounds) {
    int left = textRect.Left;
    for (int i = 1; i < columnsCount; i++) {
        const int x = textRect.Left + textRect.Width() * i / columnsCount;
        const CShortInterval limits(left + 1, textRect.Right - 1);
        const bool isFramed = std::ranges::any_of(area.FrameRects, [&](const CSRect& frame) {
            return frame.Left + area.Measures.TextHeight < x && x < frame.Right - area.Measures.TextHeight;
        });
        CIntercolumnsBound* const bound = isFramed ? nullptr : findBound(x, limits);
        if (bound == nullptr || bound->GetBottom() < textRect.Bottom)
            return false;
        bounds.Add(bound);
        left = bound->GetInterval().End;
    }
    return true;
}

CIntercolumnsBound* CBoundedColumnsReader::findBound(int x, const CShortInterval& limits) {
    if (limits.Length() < 2 || x <= limits.Begin || x >= limits.End)
        return nullptr;
    const int reach = area.Measures.WordGap * (area.PageObjects.IsSourceImagePhoto() ? 7 : 4) / 2;
    const CSRect window(std::max({x - reach, +textRect.Left, +limits.Begin}), textRect.Top,
        std::min({x + reach, +textRect.Right, +limits.End}), textRect.Bottom);
    for (int nearX = window.Left; nearX <= window.Right; nearX++) {
        CIntercolumnsBound** const known = boundsByX.Find(nearX);
        if (known == nullptr)
            continue;
        const bool isInLimits = *known != nullptr && limits.Begin <= (*known)->GetInterval().Begin &&
            (*known)->GetInterval().End <= limits.End;
        return isInLimits ? *known : nullptr;
    }
    Kst::CPtrOwner<CIntercolumnsBound> bound = createBound(x, window);
    if (bound != nullptr && bound->GetInterval().IsEmpty())
        bound.Reset();
    CIntercolumnsBound* const result = bound.Ptr();
    if (result != nullptr)
        knownBounds.Add(bound.Detach());
    boundsByX.Add(x, result);
    return result;
}

Kst::CPtrOwner<CIntercolumnsBound> CBoundedColumnsReader::createBound(int x, const CSRect& window) const {
    const IExtractedObjects& extractedObjects = area.ExtractedObjects;
    auto found = extractedObjects.GetWordFragments().FindInRect<CWordFragment>(window);
    Kst::CArray<CWordFragment*> words;
    for (CWordFragment* word : found) {
        if (window.Top <= word->GetTop() && word->GetBottom() <= window.Bottom)
            words.Add(word);
    }
    SortRectObjectsByPosition(words, true);
    Kst::CArray<CSeparatorVariant> horzSeparators;
    CollectSeparatorVariantsOfFirstSet(extractedObjects, window, {SK_Black, SK_Dotted}, horzSeparators);
    auto whiteSeparators = extractedObjects.GetVertWhiteSeparators().FindInRect<CWhiteSeparator>(window);
    auto blackSeparators = extractedObjects.GetVertBlackSeparators().FindInRect<CBlackSeparator>(window);

    const CSRect& areaRect = area.Context.GetAnalysedAreaRect();
    const CSRect rect(window.Left, areaRect.Top, window.Right, areaRect.Bottom);
    const auto create = [&] {
        return CIntercolumnBoundCreator(area.Resolution, area.PageObjects.IsSourceImagePhoto())
            .CreateBound(x, rect, words, whiteSeparators, blackSeparators, horzSeparators, area.Measures);
    };
    Kst::CPtrOwner<CIntercolumnsBound> bound = create();
    if (bound == nullptr || isAcceptable(*bound))
        return bound;
    const CShortInterval interval = bound->GetInterval();
    if ((interval.Begin <= x && x < interval.End) || whiteSeparators.IsEmpty())
        return {};
    // The separators led away from x: without them the words decide.
    whiteSeparators.DeleteAll();
    blackSeparators.DeleteAll();
    bound = create();
    if (bound != nullptr && !isAcceptable(*bound))
        bound.Reset();
    return bound;
}

bool CBoundedColumnsReader::isAcceptable(const CIntercolumnsBound& bound) const {
    const int height = std::min<int>(bound.GetBottom(), textRect.Bottom) - std::max<int>(bound.GetTop(), textRect.Top);
    return 2 * height > textRect.Height() && bound.GetQuality() > MaxBadBoundQuality;
}

// The text above the columns

// Finds where text crosses a gap: the columns begin below it. All begin at one height, and what is above is read by
// itself.
bool CBoundedColumnsReader::separateUpperPart(CBounds& bounds, Kst::CPtr<CDocumentModelInstance>& upperPart) {
    int minTop = textRect.Bottom;
    int maxTop = textRect.Top;
    for (const CIntercolumnsBound* bound : bounds) {
        const int top = findTextTop(*bound);
        minTop = std::min(minTop, top);
        maxTop = std::max(maxTop, top);
    }
    if (2 * (minTop - textRect.Top) >= textRect.Height())
        return false;
    if (minTop == textRect.Top) {
        return maxTop == textRect.Top || std::ranges::none_of(bounds, [this](const CIntercolumnsBound* bound) {
            return bound->GetTop() > textRect.Top;
        });
    }
    for (CIntercolumnsBound* bound : bounds)
        bound->SetTop(minTop);
    upperPart = search.NestedAnalysis.ReadPart({textRect.Left, textRect.Top, textRect.Right, minTop});
    return upperPart != nullptr;
}

int CBoundedColumnsReader::findTextTop(const CIntercolumnsBound& bound) const {
    const CSRect gapRect = IntersectRects(
        textRect, {bound.GetInterval().Begin, bound.GetTop(), bound.GetInterval().End, bound.GetBottom()});
    const int maxOverlap = std::min(area.Measures.TextHeight / 4, gapRect.Width() / 2);
    auto words = area.ExtractedObjects.GetWordFragments().FindInRect(gapRect);
    int textBottom = -1;
    for (const CWordFragment* word : words) {
        const int overlap = GetCommonLength({word->GetLeft(), word->GetRight()}, {gapRect.Left, gapRect.Right});
        if (overlap <= maxOverlap || word->HasFreeShape() || !isSureWord(*word))
            continue;
        if (2 * (word->GetBottom() - textRect.Top) >= textRect.Height())
            return gapRect.Top;
        textBottom = std::max(textBottom, word->GetBottom());
    }
    if (textBottom != -1)
        return moveOffWords(textBottom, true);
    return gapRect.Top > textRect.Top ? moveOffWords(gapRect.Top, false) : gapRect.Top;
}

int CBoundedColumnsReader::moveOffWords(int y, bool isDown) const {
    while (textRect.Top < y && y < textRect.Bottom) {
        auto words =
            area.ExtractedObjects.GetWordFragments().FindInRect(CSRect(textRect.Left, y, textRect.Right, y + 1));
        int freeY = y;
        for (const CWordFragment* word : words) {
            if (!word->HasFreeShape() && isSureWord(*word))
                freeY = isDown ? std::max(freeY, word->GetBottom()) : std::min(freeY, word->GetTop() - 1);
        }
        if (freeY == y)
            return y;
        y = freeY;
    }
    return std::clamp<int>(y, textRect.Top, textRect.Bottom);
}

bool CBoundedColumnsReader::isSureWord(const CWordFragment& word) const {
    const CWordThresholds& thresholds =
        HasIntricateLetters(area.PageObjects.GetPageInfo()->GetLanguageKind()) ? IntricateThresholds : UsualThresholds;
    if (word.GetQuality() > thresholds.Sure)
        return true;
    const int minSide = ConvertPointsToPixels(MinWordSide, area.Resolution);
    return word.GetQuality() >= thresholds.Doubtful && word.GetSecondQuality() <= MaxMarkQuality &&
        word.GetRect().Area() > minSide * minSide;
}

// Columns

bool CBoundedColumnsReader::createRegions(const CBounds& bounds, CRegions& regions) const {
    const int columnsCount = bounds.Size() + 1;
    const int minWidth = textRect.Width() / columnsCount / 2;
    for (int i = 0; i < columnsCount; i++) {
        const Kst::CPtr<Image::IRegion> region = createRegion(bounds, i);
        region->Intersect(*area.Context.GetAnalysedArea());
        if (region->IsEmpty() || region->GetBoundingRect().Width() < minWidth)
            return false;
        regions.Add(region);
    }
    return true;
}

Kst::CPtr<Image::IRegion> CBoundedColumnsReader::createRegion(const CBounds& bounds, int column) const {
    const int margin = ConvertPointsToPixels(RegionMargin, area.Resolution);
    const CIntercolumnsBound* const left = column > 0 ? bounds[column - 1] : nullptr;
    const CIntercolumnsBound* const right = column < bounds.Size() ? bounds[column] : nullptr;
    int top = textRect.Top - margin;
    int bottom = textRect.Bottom + margin;
    for (const CIntercolumnsBound* bound : {left, right}) {
        if (bound == nullptr)
            continue;
        top = std::max(top, bound->GetTop());
        bottom = std::min(bottom, bound->GetBottom());
    }
    if (top >= bottom)
        return CreateRegion();
    const CSRect& areaRect = area.Context.GetAnalysedAreaRect();
    if (left == nullptr)
        return right->CreateRegionLeftOf(areaRect.Left, top, bottom);
    if (right == nullptr)
        return left->CreateRegionRightOf(areaRect.Right, top, bottom);
    return CIntercolumnsBound::CreateRegionBetween(*left, *right, top, bottom);
}

bool CBoundedColumnsReader::readColumns(
    const CRegions& regions, CTextColumns& columns, Kst::CArray<CColumnIncut>& columnIncuts) {
    for (int i = 0; i < regions.Size(); i++) {
        const CReadColumn column = search.ColumnReader.ReadPlainly(*regions[i]);
        if (column.Column == nullptr)
            return false;
        const CSRect& rect = column.Column->GetRect();
        const auto canStandBeside = [&](int neighbour) {
            if (neighbour < 0 || neighbour >= regions.Size())
                return true;
            const Kst::CRect region = regions[neighbour]->GetBoundingRect();
            return (rect.Left < region.Left || region.Right < rect.Right) && rect.Width() >= region.Width() / 3 &&
                rect.Width() <= 3 * region.Width();
        };
        if (!canStandBeside(i - 1) || !canStandBeside(i + 1))
            return false;
        columns.Add(column.Column);
        for (const CTextColumnIncut& incut : column.Incuts)
            columnIncuts.Add({incut, regions[i]});
    }
    return true;
}

}
