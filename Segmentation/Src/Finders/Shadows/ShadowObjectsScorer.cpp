/*
 * Gives the objects of a page a score for belonging to the document, starting from a quality of
 * their own and multiplying it by a factor for each ground of doubt. ScoreObjects takes the text
 * kernel first and then the other kinds of objects one after another. The place of an object,
 * handwriting over it and the text in it are rated by separate helpers, and each kind uses just
 * those that suit it. The results go into the caller's score table, and the scorer itself keeps no
 * state between calls.
 */
#include "Finders/Shadows/ShadowObjectsScorer.h"

#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <RasterInfo.h>
#include <RectTools.h>

namespace Folian {

namespace {

// Factors.
const CQuality BehindBorder = 918;
const CQuality BesideAnotherPage = 454;
const CQuality UnderHandwriting = 256;
const CQuality Separator = 256;
const CQuality FullAreaPicture = 182;

// Inverted zones start from this score instead of the best one, before their place is looked at.
const CQuality InvertedZoneScore = 299;
const CQuality MinTexturedTextQuality = 716;
const CQuality MinSureTextQuality = 922;
const Kst::rational PictureMargin = Kst::rational::FromDouble(2.543045462426279); // text heights

}

CShadowObjectsScorer::CShadowObjectsScorer(
    const IExtractedObjects& extractedObjects, TLanguageKind languageKind, const CShadowContextObjects& contextObjects)
    : extractedObjects(extractedObjects),
      isCjk(IsCjkLanguageKind(languageKind)),
      contextObjects(contextObjects),
      pageRect(extractedObjects.GetPageRect()) {
}

// The address of an object's rectangle is the key of its score, so the objects must stay where
// they are in memory while the scores are in use. Handwriting lowers kernel objects, separator
// boxes, text blocks and vertical lines; the other kinds are scored without it.
void CShadowObjectsScorer::ScoreObjects(
    const Kst::CArray<CInvertedZone*>& invertedZones, CShadowObjectScores& scores) const {
    scoreKernelObjects(scores);
    for (const CSeparatorsBox& box : contextObjects.SeparatorsBoxes)
        scores.Set(&box.Rect,
            dampByHandwriting(dampByPlace(CQuality::BestQuality, box.Rect) * calculateTextAmount(box.Rect), box.Rect));
    for (const CSeparatorsConglomeratesSet* const set : contextObjects.SeparatorsConglomerates)
        scores.Set(
            &set->GetRect(), dampByPlace(CQuality::BestQuality, set->GetRect()) * calculateTextAmount(set->GetRect()));
    for (const CPictureLikeObject& picture : contextObjects.PictureLikeObjects) {
        // A picture over the whole text is still scored, but its own quality counts only after
        // this reduction.
        const CQuality size = isCoveringKernel(picture.Rect) ? FullAreaPicture : CQuality::BestQuality;
        scores.Set(&picture.Rect, dampByPlace(CQuality::BestQuality, picture.Rect) * size * picture.Quality);
    }
    for (const CAdditionalTextBlock* const block : contextObjects.TextBlocks) {
        const CSRect& rect = block->GetRect();
        const CQuality quality = dampByPlace(calculateBlockQuality(*block), rect);
        scores.Set(&rect, dampByHandwriting(quality, rect));
    }
    for (const CLineFragment* const line : contextObjects.SureVerticalLines) {
        const CSRect& rect = line->GetRect();
        scores.Set(
            &rect, dampByHandwriting(dampByPlace(CQuality::BestQuality, rect) * calculateLineQuality(*line), rect));
    }
    for (const CInvertedZone* const zone : invertedZones)
        scores.Set(&zone->GetRect(), dampByPlace(InvertedZoneScore, zone->GetRect()));
    for (const CTableSplitLine& table : contextObjects.TableHypotheses) {
        const CQuality quality = dampByPlace(CQuality::BestQuality, table.Rect) * calculateTextAmount(table.Rect) *
            CalculateUnreadWordsQuality(table.Rect, extractedObjects) *
            CalculateOuterRulesQuality(table.Rect, extractedObjects, contextObjects.TextHeight);
        // A table hypothesis of the worst quality gets no entry at all, whereas the other kinds
        // are entered with whatever score they have.
        if (quality != CQuality::WorstQuality)
            scores.Set(&table.Rect, quality);
    }
    for (const Kst::CPtr<CChart>& chart : contextObjects.Charts)
        scores.Set(&chart->GetRect(), dampByPlace(CQuality::BestQuality, chart->GetRect()) * chart->GetQuality());
    for (const CWordFragment* const bullet : contextObjects.Bullets)
        scores.Set(&bullet->GetRect(), dampByPlace(CQuality::BestQuality, bullet->GetRect()));
}

// Kernel objects are not lowered for lying beside another page, as dampByPlace would do; only the
// borders, handwriting and being a separator count here.
void CShadowObjectsScorer::scoreKernelObjects(CShadowObjectScores& scores) const {
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfFirstSet(extractedObjects, pageRect, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    CollectSeparatorVariantsOfSecondSet(extractedObjects, pageRect, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    // Kernel objects are matched with separators by the address of their area, not by position, so
    // a separator counts only if the very same object is in the kernel.
    Kst::CHashTable<const CRectangularArea*> separatorAreas;
    for (const CSeparatorVariant& separator : separators)
        separatorAreas.Add(separator.GetRectangularArea());
    for (const CRectangularArea* const object : contextObjects.TextKernel->Objects) {
        CQuality quality = separatorAreas.Has(object) ? Separator : CQuality::BestQuality;
        if (isBehindBorder(object->GetRect()))
            quality = quality * BehindBorder;
        scores.Set(&object->GetRect(), dampByHandwriting(quality, object->GetRect()));
    }
}

// Both reductions can apply to one rectangle and then multiply.
CQuality CShadowObjectsScorer::dampByPlace(CQuality quality, const CSRect& rect) const {
    if (isBehindBorder(rect))
        quality = quality * BehindBorder;
    if (OverlapHorizontally(rect, contextObjects.AnotherPageTextKernel->Rect))
        quality = quality * BesideAnotherPage;
    return quality;
}

// Only the centre decides, so an object that straddles a border counts as behind it once its
// middle has crossed. A rectangle from 100 to 140 is tested at 120. One border is enough, and a
// border that was not found excludes nothing.
bool CShadowObjectsScorer::isBehindBorder(const CSRect& rect) const {
    const int x = (rect.Left + rect.Right) / 2;
    const int y = (rect.Top + rect.Bottom) / 2;
    // GetSide answers with a sign, and the sign of the outer side differs between the borders, so
    // each call below has to pass the one that fits its border.
    const auto isBehind = [&](const Kst::CPtrOwner<CShadowDocumentBorderHypothesis>& border, int outerSide) {
        return border != nullptr && border->GetSide(x, y, pageRect) == outerSide;
    };
    return isBehind(contextObjects.LeftBorder, 1) || isBehind(contextObjects.RightBorder, -1) ||
        isBehind(contextObjects.TopBorder, -1) || isBehind(contextObjects.BottomBorder, 1);
}

CQuality CShadowObjectsScorer::dampByHandwriting(CQuality quality, const CSRect& rect) const {
    const Kst::CList<CHandwrittenText>& texts = contextObjects.HandwrittenTexts;
    for (const CHandwrittenText* text = texts.GetFirst(); text != nullptr; text = texts.GetNext(text)) {
        // Each text that touches the rectangle lowers the quality again, so two of them apply the
        // factor twice.
        if (text->GetRect().Intersects(rect))
            quality = quality * UnderHandwriting;
    }
    return quality;
}

// Whether the picture covers all of the text. It may be the whole scan then, and no part of the page.
bool CShadowObjectsScorer::isCoveringKernel(const CSRect& rect) const {
    // The picture may fall short of the text by this much on each side and still cover it. With a
    // text height of 20 the margin is 51 pixels.
    const int margin = (contextObjects.TextHeight * PictureMargin).Round();
    return InflatedRect(rect, margin).IncludesRect(contextObjects.TextKernel->Rect);
}

CQuality CShadowObjectsScorer::calculateTextAmount(const CSRect& rect) const {
    return CalculateTextAmount(contextObjects, rect, {5, 20});
}

// Rates whether the line is readable text, without texture under it and without foreign ink.
CQuality CShadowObjectsScorer::calculateLineQuality(const CLineFragment& line) const {
    const CSRect& rect = line.GetRect();
    // Length along the direction of the line divided by its thickness. Only a line whose box runs
    // clearly against its direction loses quality: a horizontal one 30 wide and 300 high has 1/10,
    // which lies on the ramp, while a single square letter has 1 and is not lowered. Lines in CJK
    // languages skip this test.
    const Kst::rational elongation =
        line.IsVertical() ? Kst::rational(rect.Height(), rect.Width()) : Kst::rational(rect.Width(), rect.Height());
    const CQuality shapeQuality =
        isCjk ? CQuality::BestQuality : RisingQuality(elongation, {Kst::rational(1, 20), Kst::rational(1, 7)});

    const CQuality texturedShare(CalculateTexturedArea(rect, extractedObjects), rect.Area());
    // The minimum is joined by "or", so texture under the whole line lowers the quality but cannot
    // wipe it out.
    const CQuality textureQuality = MinTexturedTextQuality | GetOppositeQuality(texturedShare);
    // The ink is examined only for lines whose text is in doubt; text that is sure enough counts
    // as proof by itself.
    const CQuality inkQuality = line.GetTextQuality() >= MinSureTextQuality
        ? CQuality::BestQuality
        : CalculateInkQuality(line, extractedObjects, {Kst::rational(1, 5), Kst::rational(1, 2)});
    return textureQuality * shapeQuality * line.GetTextQuality() * inkQuality;
}

// Rates the text of a block. One away from the edge of the page is trusted more.
CQuality CShadowObjectsScorer::calculateBlockQuality(const CAdditionalTextBlock& block) const {
    // Lines are weighted by their longer side, so a long good line outweighs a short bad one,
    // whichever way they run.
    Kst::CFastArray<CQualityPerPiece, 16> pieces;
    for (const Kst::CPtr<CLineFragment>& line : block.GetLines())
        pieces.Add({calculateLineQuality(*line), std::max(line->GetRect().Width(), line->GetRect().Height())});
    const CQuality textQuality = CQuality::CombineQualities(pieces);
    const CSRect& rect = block.GetRect();
    // Distance to the nearest edge of the page, with the sign dropped so that a block reaching
    // past the edge is measured too.
    const int distance = std::min({std::abs(pageRect.Left - rect.Left), std::abs(pageRect.Top - rect.Top),
        std::abs(pageRect.Right - rect.Right), std::abs(pageRect.Bottom - rect.Bottom)});
    // At the very edge the text quality is in effect squared, and from one text height inwards it
    // counts once. A block of half quality thus keeps a half inside the page and a quarter at the
    // edge.
    return (RisingQuality(distance, {0, contextObjects.TextHeight}) | textQuality) * textQuality;
}

}
