/*
 * Rates a letter by its text in two ways. One builds a region from the text lines, columns and
 * seals and measures the text lost outside it. The other multiplies the qualities of the columns,
 * gives up when they are poor, and then weighs in the texts themselves, lost text, spacing,
 * likeness of other texts to the body, and overlapping seals. Both use the same kind of calculator
 * and need letter.TextHeight.
 */
#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Models/BusinessDocuments/Letter/LetterQuality.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <climits>
#include <MixinOptionGuard.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Rounding.h>

namespace Folian {

namespace {

constexpr unsigned AllAlignments = 0b11111;
// Below this the columns are taken for no body at all, and the remaining ratings are not
// calculated.
const CQuality MinColumnsQuality = 341;
const CQuality MinCutQuality = 960;
const CQuality UnalignedShare = 896;
const CQuality AlignmentBonus = 128;

CTextColumnQualityCalculator makeCalculator(const CDocumentModelContext& context) {
    return {context.GetPageObjects(), context.HasAnalysisFlag(AF_RotatedImage)};
}

// Combines the qualities of the texts, which count by their area.
CQuality calculateTextsQuality(const CBusinessLetter& letter) {
    Kst::CArray<CQualityPerPiece> pieces;
    for (const auto& column : letter.Columns) {
        const CQuality quality = column->GetQuality();
        // Alignment works in opposite directions: a column loses without one, while a paragraph
        // further down gains with one.
        pieces.Add({column->GetPredominantAlignment() == PA_None ? quality * UnalignedShare : quality,
            column->GetRect().Area()});
    }
    for (const auto& paragraph : letter.Paragraphs) {
        const CQuality quality = paragraph->GetQuality();
        pieces.Add(
            {paragraph->GetAlignment() == PA_None ? quality : quality | AlignmentBonus, paragraph->GetRect().Area()});
    }
    return CQuality::CombineQualities(pieces);
}

// Rates a column by the page cuts inside it and by its separators.
CQuality calculateColumnQuality(const CDocumentModelContext& context, const CTextColumnDocumentModelObject& column) {
    // A column without a region of its own is rated over its whole rectangle.
    const Kst::CPtr<const Image::IRegion> region =
        column.GetRegion() != nullptr ? column.GetRegion() : CreateRegion(Kst::CRect(column.GetRect()));
    const Kst::CPtrOwner<CRxycCoverage> coverage =
        context.GetRxycPage()->CreateCoverage(*region, MinCutQuality, nullptr);
    const CTextColumnQualityCalculator calculator = makeCalculator(context);
    const CQuality quality = calculator.CalculateRxycPageQuality(*coverage, column);
    // The worst quality could not recover by a further factor, so the separators are not examined
    // then.
    return quality <= CQuality::WorstQuality
        ? CQuality::WorstQuality
        : quality * calculator.CalculateColumnSeparatorsQuality(column.GetTextLines(AllAlignments), column);
}

// Lowers the quality for wide texts one below the other that touch.
CQuality calculateSpacingQuality(const CBusinessLetter& letter) {
    const int textHeight = letter.TextHeight;
    CQuality quality = CQuality::BestQuality;
    const auto rate = [&](const CSRect& a, const CSRect& b) {
        // Each text must end more than 30 text heights to the right of where the other begins. At
        // a height of 10, texts from 0 to 1000 and from 450 to 550 pass, both with 550.
        if (a.Left + 30 * textHeight >= b.Right || b.Left >= a.Right - 30 * textHeight)
            return;
        // Negative where the texts share rows, which rates like touching.
        const int gap = std::max(a.Top, b.Top) - std::min(a.Bottom, b.Bottom);
        // The falling ramp is turned round: at a text height of 40, a gap up to 10 is worst and
        // one from 30 on is best.
        quality = quality * GetOppositeQuality(FallingQuality(gap, {textHeight / 4, 3 * textHeight / 4}));
    };
    for (int i = 0; i < letter.Paragraphs.Size(); i++) {
        for (int j = i + 1; j < letter.Paragraphs.Size(); j++)
            rate(letter.Paragraphs[i]->GetRect(), letter.Paragraphs[j]->GetRect());
        // Columns are compared with paragraphs but not with one another.
        for (const auto& column : letter.Columns)
            rate(letter.Paragraphs[i]->GetRect(), column->GetRect());
    }
    return quality;
}

// Rates how clearly the other texts differ from the body. Those near it and as wide are rather parts of it.
CQuality calculateDistinctionQuality(const CBusinessLetter& letter) {
    CSRect body;
    long long areasSum = 0;
    long long heightsSum = 0;
    for (const auto& column : letter.Columns) {
        body.UnionRect(column->GetRect());
        areasSum += column->GetRect().Area();
        heightsSum += column->GetRect().Height();
    }
    // Without columns there is no body to differ from, and the division below would have no
    // divisor.
    if (heightsSum <= 0)
        return CQuality::WorstQuality;
    // The mean width weighted by height: columns of 600 by 900 and 300 by 100 give 570000 / 1000 =
    // 570.
    const int width = DivideRounded(areasSum, heightsSum);
    // The worst quality is the neutral start for |, by which each similar paragraph can raise the
    // likeness.
    CQuality likeness = CQuality::WorstQuality;
    for (const auto& paragraph : letter.Paragraphs) {
        const CSRect& rect = paragraph->GetRect();
        const int distance = std::max(rect.Top, body.Top) - std::min(rect.Bottom, body.Bottom);
        // A paragraph must be both wide and near. For a body width of 570, one up to 380 wide does
        // not count, nor does one 8 text heights away.
        likeness = likeness |
            RisingQuality(rect.Width(), {2 * width / 3, 4 * width / 3}) *
                FallingQuality(distance, {2 * letter.TextHeight, 8 * letter.TextHeight});
    }
    return GetOppositeQuality(likeness);
}

// Compares the summed areas of the seals with the area they cover together; the difference is what
// is covered more than once.
CQuality calculateSealsOverlapQuality(const CBusinessLetter& letter) {
    if (letter.Seals.IsEmpty())
        return CQuality::BestQuality;
    Kst::CArray<CSRect> rects;
    long long areasSum = 0;
    for (const auto& seal : letter.Seals) {
        rects.Add(seal->GetRect());
        areasSum += seal->GetRect().Area();
    }
    const long long area = CreateRegionFromRects(rects)->GetArea();
    const auto toInt = [](long long value) { return static_cast<int>(std::min<long long>(value, INT_MAX)); };
    // Two equal seals of 10000 on one spot have an excess of 10000 over an area of 10000, the
    // worst. Sharing 5000, they cover 15000, and the excess stays below the ramp's start of 7500.
    return FallingQuality(toInt(areasSum - area), {toInt(area / 2), toInt(area)});
}

}

CQuality CalculateLetterTextQuality(const CDocumentModelContext& context, const CBusinessLetter& letter) {
    CLineObjects lines;
    for (const auto& paragraph : letter.Paragraphs)
        lines.Append(paragraph->GetLines());
    for (const auto& column : letter.Columns)
        lines.Append(column->GetTextLines(AllAlignments));
    // The lines were gathered text by text, so they are put in order before the region is built
    // from them.
    SortLinesByBaseLine(lines);
    const CMixinOptionGuard guard(context.GetPageObjects()->GetExtractedObjects(), false);
    const CTextColumnQualityCalculator calculator = makeCalculator(context);
    const Kst::CPtr<Image::IRegion> region = calculator.CreateColumnsRegion(lines, letter.Columns);
    // Otherwise what lies under seals and signatures would count as lost text.
    for (const auto& seal : letter.Seals)
        region->UniteRect(seal->GetRect());
    return calculator.CalculateLostTextQuality(*context.GetAnalysedArea(), *region, letter.TextHeight, false);
}

CQuality CalculateLetterColumnsQuality(const CDocumentModelContext& context, const CBusinessLetter& letter) {
    CQuality columnsQuality = CQuality::BestQuality;
    for (const auto& column : letter.Columns)
        columnsQuality = columnsQuality * calculateColumnQuality(context, *column);
    // Stops before the costlier ratings; one bad column is enough, as the qualities are
    // multiplied.
    if (columnsQuality < MinColumnsQuality)
        return CQuality::WorstQuality;

    // Made of full rectangles, unlike the region in CalculateLetterTextQuality that is built from
    // lines, so gaps inside a text count as covered here.
    const Kst::CPtr<Image::IRegion> region = CreateRegion();
    const auto addRects = [&region](const auto& objects) {
        for (const auto& object : objects)
            region->UniteRect(object->GetRect());
    };
    addRects(letter.Columns);
    addRects(letter.Paragraphs);
    addRects(letter.Seals);
    const CMixinOptionGuard guard(context.GetPageObjects()->GetExtractedObjects(), false);
    const CQuality aroundQuality = makeCalculator(context).CalculateLostTextQuality(
                                       *context.GetAnalysedArea(), *region, letter.TextHeight, false) *
        calculateSpacingQuality(letter) * calculateDistinctionQuality(letter) * calculateSealsOverlapQuality(letter);
    // What surrounds the texts weighs four times as much as their own quality. The columns are a
    // factor on top, so good surroundings cannot make up for a poor body.
    return CQuality::CombineQualities(calculateTextsQuality(letter), 1, aroundQuality, 4) * columnsQuality;
}

}
