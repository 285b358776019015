/*
 * Sifts the paragraphs of a column in two passes. The first judges each one, deletes the stray
 * ones at once and unites the rectangles of those that surely stay. The second decides about small
 * lines that had to wait, because that united rectangle is known only then. A judgement asks first
 * whether the line reads well as text, then whether it is small, and last where it stands. Objects
 * of other types are not removed, but they count when gaps are measured.
 */
#include "Objects/Text/StrayParagraphsRemover.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <algorithm>
#include <climits>
#include <ExtractedObjects.h>
#include <FuzzyInterval.h>
#include <LanguageKind.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MinLineHeight = 4; // points
constexpr CQuality MaxMarkQuality = 512; // what is surer to be a mark is no text
// Both factors are in kernel heights of the column: at a height of 20 pixels, a gap of more than
// 200 is far and an overhang of more than 40 is too much.
constexpr int MaxGapToKernelHeight = 10;
constexpr int MaxOverhangToKernelHeight = 2;

// How well words must be read. Marks that are read better than `MarkQuality` speak mostly for text.
struct CQualityLimits {
    CQuality MinQuality;
    CQuality MarkQuality;
};

CQualityLimits getQualityLimits(TLanguageKind languageKind) {
    // Intricate letters may be read worse and still pass as text, but a probable mark must then be
    // read better before it speaks for text.
    return HasIntricateLetters(languageKind) ? CQualityLimits{307, 409} : CQualityLimits{454, 275};
}

// Where the edges of words may lie, in kernel heights from the upper line and the base line.
struct CWordEdges {
    CFuzzyIntervalBase<Kst::rational> Top;
    CFuzzyIntervalBase<Kst::rational> Base;
};

CWordEdges getWordEdges(TLanguageKind languageKind) {
    using Kst::rational;
    if (languageKind == LGK_StackedLetters) {
        return {{rational(-23, 10), rational(-3, 2), rational(3, 2), 2},
            {-2, rational(-3, 2), rational(3, 2), rational(23, 10)}};
    }
    // In both sets `Base` is `Top` negated and in reverse order: -1, -1/2, 3/2, 2 becomes -2,
    // -3/2, 1/2, 1. Change the two together. Stacked letters get more room above the upper line
    // and below the base line.
    return {{-1, rational(-1, 2), rational(3, 2), 2}, {-2, rational(-3, 2), rational(1, 2), 1}};
}

// Sums what the words have in common horizontally, over all pairs.
int calculateHorzOverlaps(const Kst::CArray<const CWordFragment*>& words) {
    int sum = 0;
    for (int i = 0; i < words.Size(); i++) {
        // Takes each pair once. The zero keeps words that stand apart from offsetting overlaps
        // elsewhere: three words that all share the same 10 pixels give 30.
        for (int j = 0; j < i; j++) {
            sum += std::max(0,
                std::min(words[i]->GetRight(), words[j]->GetRight()) -
                    std::max(words[i]->GetLeft(), words[j]->GetLeft()));
        }
    }
    return sum;
}

}

CStrayParagraphsRemover::CStrayParagraphsRemover(const CColumn& column, const IExtractedObjects& extractedObjects,
    const Scrivo::IPageInfo& pageInfo, bool keepSmallCjkLines)
    : column(column),
      extractedObjects(extractedObjects),
      languageKind(pageInfo.GetLanguageKind()),
      keepSmallCjkLines(keepSmallCjkLines) {
}

void CStrayParagraphsRemover::Remove(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    CSRect textRect;
    Kst::CArray<const CDocumentModelObject*> waiting;
    // Backwards, so that a deletion moves only objects that were judged already. A deleted
    // paragraph no longer counts in the gaps of those judged after it.
    for (int i = objects.Size() - 1; i >= 0; i--) {
        if (objects[i]->GetType() != MOT_Paragraph)
            continue;
        const auto& paragraph = Kst::ClassCast<const CParagraphDocumentModelObject>(objects[i]);
        switch (judge(paragraph, objects)) {
        case V_Keep:
            textRect.UnionRect(paragraph.GetRect());
            break;
        case V_KeepNearText:
            // The plain pointer stays good, since a waiting paragraph remains in `objects` until
            // the second pass reaches it.
            waiting.Add(&paragraph);
            break;
        case V_Remove:
            objects.DeleteAt(i);
            break;
        }
    }
    for (int i = objects.Size() - 1; i >= 0; i--) {
        if (waiting.Find(objects[i].Ptr()) != -1 && !isInFrame(objects[i]->GetRect(), textRect))
            objects.DeleteAt(i);
    }
}

CStrayParagraphsRemover::TVerdict CStrayParagraphsRemover::judge(
    const CParagraphDocumentModelObject& paragraph, const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    if (paragraph.GetKind() == PK_Regular || paragraph.GetLines().Size() > 1)
        return V_Keep;
    // A paragraph that is not regular must have a line; an empty one fails here.
    Kst::Check(paragraph.GetLines().Size() == 1);
    // Good reading outweighs size and place: such a line stays however small or far out it is.
    if (isConfidentTextLine(*paragraph.GetLines().First()))
        return V_Keep;
    // At a column height of 20 the bound is 13, so a kernel height of 12 is small and 13 is not.
    // Small lines are never asked whether they stand apart. Without a known height only the place
    // decides.
    if (column.KernelHeight != -1 && paragraph.GetKernelHeight() < 2 * column.KernelHeight / 3)
        return isSmallTextLine(paragraph) ? V_KeepNearText : V_Remove;
    return isApart(paragraph, objects) ? V_Remove : V_Keep;
}

bool CStrayParagraphsRemover::isSmallTextLine(const CParagraphDocumentModelObject& paragraph) const {
    return keepSmallCjkLines && IsCjkLanguageKind(languageKind) &&
        paragraph.GetRect().Width() >= 2 * column.KernelHeight / 3 && !hasSeparatorsInRect(paragraph.GetRect());
}

// Whether the paragraph stands beside the usual line, where no longer paragraph reaches either: the last brace of code
// stands left of most of its lines.
bool CStrayParagraphsRemover::isBesideText(
    const CParagraphDocumentModelObject& paragraph, const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    // Edges that merely touch count as beside. In a column without text both means are -1, so a
    // paragraph starting at 0 or further right does not meet them.
    if (column.Right > paragraph.GetLeft() && paragraph.GetRight() > column.Left)
        return false;
    return std::ranges::none_of(objects, [&paragraph](const Kst::CPtr<CDocumentModelObject>& object) {
        return object->GetType() == MOT_Paragraph && OverlapHorizontally(object->GetRect(), paragraph.GetRect()) &&
            Kst::ClassCast<const CParagraphDocumentModelObject>(object).GetLines().Size() > 1;
    });
}

// Whether the paragraph stands beside the text, or at the top or bottom of the column and far out.
bool CStrayParagraphsRemover::isApart(
    const CParagraphDocumentModelObject& paragraph, const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    if (isBesideText(paragraph, objects))
        return true;
    // Inside the column a line that has text above or below it stays without any measuring. For
    // those at an end, `isFarFromOthers` can expect neighbours on one side only.
    if (paragraph.GetTop() != column.Rect.Top && paragraph.GetBottom() != column.Rect.Bottom)
        return false;
    // A negative indent moves the left bound outwards: with a left mean of 100, an indent of -30
    // and a height of 20, a line is apart when it starts before 70 - 40 = 30. The test for -1
    // comes first below, so the bounds are not used without a kernel height.
    const int maxOverhang = MaxOverhangToKernelHeight * column.KernelHeight;
    return column.KernelHeight == -1 || paragraph.GetRight() > column.Right + maxOverhang ||
        paragraph.GetLeft() < std::min(column.Left, column.Left + column.Indent) - maxOverhang ||
        isFarFromOthers(paragraph, objects);
}

bool CStrayParagraphsRemover::isFarFromOthers(
    const CParagraphDocumentModelObject& paragraph, const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    int gapAbove = INT_MAX;
    int gapBelow = INT_MAX;
    // The paragraph itself needs no exception, as it lies neither above nor below itself. Objects
    // that share rows with it are passed over in the same way.
    for (const Kst::CPtr<CDocumentModelObject>& object : objects) {
        if (object->GetBottom() < paragraph.GetTop())
            gapAbove = std::min(gapAbove, paragraph.GetTop() - object->GetBottom());
        else if (paragraph.GetBottom() < object->GetTop())
            gapBelow = std::min(gapBelow, object->GetTop() - paragraph.GetBottom());
    }
    Kst::Check(gapAbove == INT_MAX || gapBelow == INT_MAX); // the paragraph is at an end of the column
    // At most one of the two was found, and the minimum picks it. A paragraph with no neighbour on
    // either side keeps `INT_MAX` and is not far from anything.
    const int gap = std::min(gapAbove, gapBelow);
    return gap != INT_MAX && gap > MaxGapToKernelHeight * column.KernelHeight;
}

bool CStrayParagraphsRemover::isConfidentTextLine(const CLineDocumentModelObject& line) const {
    const Kst::CArray<Kst::CPtr<CWordFragment>>& fragments = line.GetFragments();
    if (line.IsSure() || std::ranges::any_of(fragments, [](const Kst::CPtr<CWordFragment>& fragment) {
            return fragment->GetXObjectInfo() != nullptr;
        }))
        return true;
    // At 300 dots per inch this is about 17 pixels. Sure lines and those with an X-object fragment
    // were accepted before and may be lower.
    if (line.GetRect().Height() < ConvertPointsToPixels(MinLineHeight, extractedObjects.GetResolution()))
        return false;

    const CQualityLimits limits = getQualityLimits(languageKind);
    const CWordEdges edges = getWordEdges(languageKind);
    long long goodArea = 0;
    long long badArea = 0;
    Kst::CFastArray<const CWordFragment*, 32> words;
    Kst::CFastArray<CQualityPerPiece, 32> textQualities;
    Kst::CFastArray<CQualityPerPiece, 32> positionQualities;
    for (const Kst::CPtr<CWordFragment>& fragment : fragments) {
        const long long area = fragment->GetRect().Area();
        // Sorts the area of each fragment into good and bad. Only fragments that are no probable
        // marks become words, whose reading and position are rated below, weighted by area.
        if (fragment->GetSecondQuality() <= MaxMarkQuality) {
            words.Add(fragment.Ptr());
            textQualities.Add({fragment->GetQuality(), area});
            positionQualities.Add({line.CalculateRectFitQuality(*fragment, edges.Top, edges.Base), area});
            goodArea += area;
        } else if (fragment->GetQuality() > limits.MarkQuality) {
            // A well read mark counts mostly for text: an area of 100 gives 80 good and 20 bad.
            goodArea += 4 * area / 5;
            badArea += area / 5;
        } else {
            badArea += area;
        }
    }
    // The good area must be more than five times the bad one: 505 against 100 passes, 500 does
    // not. Marks bring only four to one, so they need enough words beside them.
    if (words.IsEmpty() || goodArea / 5 <= badArea)
        return false;

    const CQuality textQuality = CQuality::CombineQualities(textQualities);
    const CQuality positionQuality = CQuality::CombineQualities(positionQualities);
    if (textQuality < limits.MinQuality || positionQuality < limits.MinQuality)
        return false;
    const CSRect& rect = line.GetRect();
    // The shape matters too: the ramp runs from a line as wide as high to one twice as wide.
    const CQuality quality =
        positionQuality * textQuality * RisingQuality(Kst::rational(rect.Width(), rect.Height()), {1, 2});
    if (IsCjkLanguageKind(languageKind))
        return quality >= limits.MinQuality;
    const int maxOverlaps = std::max(1, IsRichDiacriticsLanguageKind(languageKind) ? rect.Width() : rect.Width() / 10);
    return quality * FallingQuality(calculateHorzOverlaps(words), {0, maxOverlaps}) >= limits.MinQuality;
}

bool CStrayParagraphsRemover::hasSeparatorsInRect(const CSRect& rect) const {
    return HasObjectIntersectingRect(extractedObjects.GetHorzBlackSeparators().GetMap(), rect) ||
        HasObjectIntersectingRect(extractedObjects.GetVertBlackSeparators().GetMap(), rect) ||
        HasObjectIntersectingRect(extractedObjects.GetHorzDottedSeparators().GetMap(), rect) ||
        HasObjectIntersectingRect(extractedObjects.GetVertDottedSeparators().GetMap(), rect);
}

// Whether the rectangle lies within the text that stays, or one line above or below it.
bool CStrayParagraphsRemover::isInFrame(const CSRect& rect, const CSRect& textRect) const {
    // Widened only up and down, so a line that sticks out sideways of the kept text goes. A kernel
    // height of 20 and a distance of 10 give 30 pixels on either side; if one of them is unknown,
    // nothing is added.
    Kst::CRect frame = textRect;
    if (column.KernelHeight != -1 && column.InterlineDistance != -1)
        frame.InflateRect(0, column.KernelHeight + column.InterlineDistance);
    return frame.IncludesRect(rect);
}

}
