/*
 * Collects what the column finders need to know of the analysed area: its text blocks, typical
 * text measures, vertical separators, text rectangle, frames and incuts. `Prepare` runs the steps
 * in a fixed order, because later ones read what earlier ones stored: the measures come from the
 * blocks that garbage removal leaves, and the separator, frame and incut steps depend on the
 * measured text height. The text rectangle is widened by fill-in rules before its width is tested
 * and the region is cut to it. `FindColumnCounts` comes last, as it needs the excluded counts that
 * `Prepare` keeps.
 */
#include "Models/Columns/MultyColumn/ColumnsArea.h"

#include "Finders/Lines/UnderlineExpert.h"
#include "Finders/PageCuts/GarbageRxycBlocksRemover.h"
#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/TextColumns/TextColumnIncutsFinder.h"
#include "Models/Columns/MultyColumn/ColumnCounts.h"
#include "Models/Columns/MultyColumn/TextExtent.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <LineFragment.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQuality MinCutQuality = 768;
constexpr CQuality MinBlockQuality = 768;
constexpr CQuality MinCrossingWordQuality = 640;
constexpr CQuality MinWhiteSeparatorQuality = 614;
constexpr int ManyWhiteSeparators = 9; // of so many only the tallest ones count
constexpr int UnderlineReach = 12; // points
constexpr int DefaultTextHeight = 12; // points
// One bit per kind of separator, at the position of its enumerator; `findIncuts` passes the mask
// to the finder as its options.
constexpr unsigned IncutPasses = 1u << IS_SeparatorBox | 1u << IS_BlackSeparator | 1u << IS_DottedSeparator |
    1u << IS_GradientSeparator | 1u << IS_WhiteSeparator;

// Answers the width of the text in the block, as far as it was surely read.
int getConfidentTextWidth(const CRxycBlock& block) {
    // A word adds its width in proportion to its quality, so doubtful text weighs little. Vertical
    // words are left out, since the width of their rectangle isn't the length of their text. The
    // sum is the weight of the block in the page medians.
    std::int64_t width = 0;
    for (const CWordFragment* word : block.GetWordFragments()) {
        if (!word->IsVertical())
            width += word->GetQuality().Scale(word->GetRect().Width());
    }
    return static_cast<int>(width);
}

Kst::CPtr<CLineFragments> buildLines(const CWords& words, Scrivo::IPageInfo& pageInfo, IExtractedObjects& objects) {
    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(pageInfo.GetLanguageKind());
    return extraction->CreateSession(&pageInfo)->BuildLines(words, {}, &objects, params.Ptr(), nullptr);
}

}

CPageTextMeasures CalculatePageTextMeasures(
    const Kst::CArray<CRxycBlock*>& blocks, int resolution, bool isDigitalPage) {
    // A block that answers -1 has no such measure and gives no sample. The rest are weighted by
    // their confident text, so a few small blocks can't outvote the body text: 20 with weight 900
    // and 48 with weight 100 give 20. The result is at least 1, which keeps it apart from the -1
    // for no samples.
    const auto calculateMedian = [&blocks](int (CRxycBlock::*getMeasure)() const) {
        Kst::CArray<CWeightedValue> samples;
        for (const CRxycBlock* block : blocks) {
            const int value = (block->*getMeasure)();
            if (value != -1)
                samples.Add({value, getConfidentTextWidth(*block)});
        }
        return samples.IsEmpty() ? -1 : std::max(CalculateWeightedMedian(samples), 1);
    };
    int textHeight = calculateMedian(&CRxycBlock::GetTextHeight);
    int lineGap = calculateMedian(&CRxycBlock::GetLineGap);
    int wordGap = calculateMedian(&CRxycBlock::GetWordGap);
    // The height must be settled first, because the other two defaults derive from it. Without
    // samples at 300 dpi, 12 points make a height of 50 pixels; the line gap is then 16 on a
    // digital page and 75 on others, the word gap 50 or 100.
    if (textHeight == -1)
        textHeight = ConvertPointsToPixels(DefaultTextHeight, resolution);
    if (lineGap == -1)
        lineGap = std::max(isDigitalPage ? textHeight / 3 : 3 * textHeight / 2, 1);
    if (wordGap == -1)
        wordGap = isDigitalPage ? textHeight : 2 * textHeight;
    return {textHeight, lineGap, wordGap};
}

int GetMinColumnWidth(const CPageTextMeasures& measures) {
    // Two text heights or three word gaps, whichever is more, but at most eight text heights, so
    // that a large word gap can't demand too much. With height 20, a word gap of 10 gives 40, and
    // one of 100 gives 160 instead of 300.
    return std::min(std::max(2 * measures.TextHeight, 3 * measures.WordGap), 8 * measures.TextHeight);
}

// Members are initialised in the order of their declaration, and the page objects, extracted
// objects and resolution are each taken from the member before, so that order in the header must
// stay. The context must have page objects.
CColumnsArea::CColumnsArea(const CDocumentModelContext& context)
    : Context(context),
      PageObjects(*context.GetPageObjects()),
      ExtractedObjects(*PageObjects.GetExtractedObjects()),
      Resolution(ExtractedObjects.GetResolution()),
      IsDigitalPage(context.IsDigitalPage()) {
}

CColumnsArea::~CColumnsArea() = default;

bool CColumnsArea::Prepare() {
    const Image::IRegion& area = *Context.GetAnalysedArea();
    Coverage = Context.GetRxycPage()->CreateCoverage(area, MinCutQuality, nullptr);
    // This has to come before the measuring, or blocks that are no text would take part in the
    // medians.
    CGarbageRxycBlocksRemover(
        &area, &ExtractedObjects, PageObjects.GetPageInfo(), Context.HasAnalysisFlag(AF_RotatedImage))
        .RemoveGarbageBlocks(MinBlockQuality, *Coverage, GarbageBlocks);
    Measures = CalculatePageTextMeasures(Coverage->GetBlocks(), Resolution, IsDigitalPage);

    collectSeparators();
    // Kept beyond the search for the rectangle, because it also tells the excluded column counts
    // at the end.
    CTextExtent extent(*this);
    TextRect = extent.Find();
    addUnderlines();
    // Two columns of the least width must fit. The test follows `addUnderlines`, since a rule to
    // be filled in may add the missing width. After a false answer, the region, frames and incuts
    // are not filled.
    if (TextRect.Width() < 2 * GetMinColumnWidth(Measures))
        return false;
    // A copy, because the intersection changes the region in place and the analysed area belongs
    // to the context.
    TextRegion = area.Copy();
    TextRegion->IntersectRect(TextRect);
    if (TextRegion->IsEmpty())
        return false;

    findFrames();
    findIncuts();
    excludedColumnCounts = extent.GetExcludedCounts();
    return true;
}

void CColumnsArea::FindColumnCounts() {
    // Before `Prepare` the excluded set is still 0 and the text rectangle is not known.
    ColumnCounts = FindPossibleColumnCounts(*this, excludedColumnCounts);
}

void CColumnsArea::collectSeparators() {
    CollectSeparatorVariantsOfSecondSet(
        ExtractedObjects, Context.GetAnalysedAreaRect(), {SK_Black, SK_Dotted, SK_Gradient}, Separators);
    // Backwards, so that deleting doesn't shift the entries still to be visited. With a text
    // height of 20, a separator of 60 pixels goes and one of 61 stays, unless a horizontal
    // separator or a word crosses it.
    for (int i = Separators.Size() - 1; i >= 0; i--) {
        const CSRect& rect = Separators[i].GetRect();
        if (rect.Height() <= 3 * Measures.TextHeight || isCrossedByHorzSeparator(rect) || isCrossingWord(rect))
            Separators.DeleteAt(i);
    }
    collectWhiteSeparators();
}

void CColumnsArea::collectWhiteSeparators() {
    const CSRect& areaRect = Context.GetAnalysedAreaRect();
    // Counts just the part inside the area, since a white separator may reach beyond it above and
    // below; its sides must lie within.
    const auto getHeight = [&areaRect](const CWhiteSeparator* separator) {
        return std::max(
            std::min(areaRect.Bottom, separator->GetRect().Bottom) - std::max(areaRect.Top, separator->GetRect().Top),
            0);
    };
    auto found = ExtractedObjects.GetVertWhiteSeparators().FindInRect(areaRect);
    Kst::CArray<const CWhiteSeparator*> separators;
    int maxHeight = 0;
    for (const CWhiteSeparator* separator : found) {
        const CSRect& rect = separator->GetRect();
        if (rect.Left < areaRect.Left || rect.Right > areaRect.Right ||
            separator->GetQuality() < MinWhiteSeparatorQuality || isCrossedByHorzSeparator(rect))
            continue;
        separators.Add(separator);
        maxHeight = std::max(maxHeight, getHeight(separator));
    }

    const auto removeLowerThan = [&](int minHeight) {
        RemoveIf(separators, [&](const auto& separator) { return getHeight(separator) < minHeight; });
    };
    // The limits are relative to the tallest separator. If that has 1000 pixels, those below 500
    // go; if nine or more are left, those below 750 go too.
    removeLowerThan(maxHeight / 2);
    if (separators.Size() >= ManyWhiteSeparators)
        removeLowerThan(3 * maxHeight / 4);
    for (const CWhiteSeparator* separator : separators)
        Separators.Add(separator);
}

bool CColumnsArea::isCrossedByHorzSeparator(const CSRect& rect) const {
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfFirstSet(ExtractedObjects, rect, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    // To cross, a horizontal separator must span the full width of the rectangle and lie within
    // its height. One that ends inside or merely touches a side doesn't count.
    return std::ranges::any_of(separators, [&rect](const CSeparatorVariant& separator) {
        return separator.GetLeft() <= rect.Left && rect.Right <= separator.GetRight() &&
            rect.Top <= separator.GetTop() && separator.GetBottom() <= rect.Bottom;
    });
}

bool CColumnsArea::isCrossingWord(const CSRect& rect) const {
    auto words = ExtractedObjects.GetWordFragments().FindInRect(rect);
    // A word that sticks out over the upper or lower end doesn't count, as the separator may just
    // end at it.
    return std::ranges::any_of(words, [&rect](const CWordFragment* word) {
        return word->GetQuality() >= MinCrossingWordQuality && rect.Top <= word->GetTop() &&
            word->GetBottom() <= rect.Bottom;
    });
}

// Widens the text over rules under its ends that reach out of the words: these are lines to be filled in.
void CColumnsArea::addUnderlines() {
    const int reach = ConvertPointsToPixels(UnderlineReach, Resolution);
    const CSRect& areaRect = Context.GetAnalysedAreaRect();
    // Wider to the sides but not higher, to find rules that begin at the ends of the text lines.
    const CSRect searchRect = InflatedRect(TextRect, reach, 0);
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfFirstSet(ExtractedObjects, searchRect, {SK_Black, SK_Dotted}, separators);

    for (int i = separators.Size() - 1; i >= 0; i--) {
        const CSRect& rect = separators[i].GetRect();
        // Vertical separators this near to a rule suggest a table or a frame, so such a rule is
        // dropped below. So is one already inside the text, which couldn't widen it, and one that
        // leaves the analysed area.
        const CSRect surroundings = InflatedRect(rect, rect.Height());
        Kst::CArray<CSeparatorVariant> vertSeparators;
        CollectSeparatorVariantsOfSecondSet(
            ExtractedObjects, surroundings, {SK_Black, SK_Dotted, SK_Gradient}, vertSeparators);
        if (TextRect.IncludesRect(rect) || rect.IsEmpty() || !areaRect.IncludesRect(rect) || !vertSeparators.IsEmpty())
            separators.DeleteAt(i);
    }
    CWords words;
    for (const CSeparatorVariant& separator : separators) {
        const CSRect& rect = separator.GetRect();
        // Strips left and right of the rule, from one reach above it down to its bottom: the text
        // that a blank belongs to stands before or after it. At 300 dpi the reach is 50 pixels.
        const CSRect ends[] = {{rect.Left - reach, rect.Top - reach, rect.Left, rect.Bottom},
            {rect.Right, rect.Top - reach, rect.Right + reach, rect.Bottom}};
        for (const CSRect& end : ends) {
            CWords found;
            ExtractedObjects.GetWordFragments().GetObjectsIntersectingRect(end, found);
            for (CWordFragment* word : found) {
                if (words.Find(word) == -1) // it may stand beside several rules
                    words.Add(word);
            }
        }
    }
    if (words.IsEmpty())
        return;

    // The expert judges a rule against a line of text, so lines are built from the words found at
    // the rules alone.
    const Kst::CPtr<CLineFragments> lines = buildLines(words, *PageObjects.GetPageInfo(), ExtractedObjects);
    CUnderlineExpert expert(&ExtractedObjects);
    expert.SkipIsolationTest = true;
    for (const CSeparatorVariant& separator : separators) {
        for (const CLineFragment* line : *lines) {
            if (expert.IsUnderline(separator, CUnderlineExpert::CLineInfo(line->GetRect(), line->GetWordFragments())))
                TextRect.UnionRect(separator.GetRect());
        }
    }
}

void CColumnsArea::findFrames() {
    const CSRect& areaRect = Context.GetAnalysedAreaRect();
    Kst::CArray<CSeparatorVariant> found;
    CollectSeparatorVariantsOfFirstSet(ExtractedObjects, areaRect, {SK_Black, SK_Dotted, SK_Gradient}, found);
    Kst::CArray<CSeparatorVariant> separators;
    for (const CSeparatorVariant& separator : found) {
        if (separator.GetRect().IsEmpty() || areaRect.IncludesRect(separator.GetRect()))
            separators.Add(separator);
    }

    // A separator may belong to several frames but is stored once. If rule 0 matches rule 1, and
    // rule 1 matches rule 2, but 0 doesn't match 2, there are two overlapping frames, and the
    // separators are stored in the order 1, 0, 2.
    Kst::CDynamicBitSet taken;
    const auto take = [&](int index) {
        if (!taken.Has(index))
            FrameSeparators.Add(separators[index]);
        taken.Include(index);
    };
    for (int i = 0; i < separators.Size(); i++) {
        CSRect frameRect = separators[i].GetRect();
        bool hasPartner = false;
        for (int j = i + 1; j < separators.Size(); j++) {
            if (!AreSeparatorsParallelAndApart(
                    separators[i], separators[j], Measures.TextHeight / 2, 3 * Measures.TextHeight))
                continue;
            hasPartner = true;
            take(j);
            frameRect.UnionRect(separators[j].GetRect());
        }
        // The last separator of a group finds no partner after it and opens no frame; an earlier
        // one has already included it.
        if (hasPartner) {
            take(i);
            FrameRects.Add(frameRect);
        }
    }
}

void CColumnsArea::findIncuts() {
    if (Context.HasAnalysisFlag(AF_ProhibitIncuts))
        return;
    CTextColumnIncutsFinder finder(Context.GetAnalysedArea(), &PageObjects, Context.GetRecognizer(),
        PageObjects.GetTextLayer() != nullptr, IsDigitalPage, Context.HasAnalysisFlag(AF_VerticallyMirroredImage),
        *Context.GetRxycPage());
    finder.SetOptions(IncutPasses);
    Kst::CArray<CTextColumnIncut> incuts;
    finder.FindIncutsWithLineHeight(Measures.TextHeight, incuts);
    for (const CTextColumnIncut& incut : incuts)
        IncutRects.Add(incut.GetRect());
}

}
