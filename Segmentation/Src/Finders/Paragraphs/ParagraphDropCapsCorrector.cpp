/*
 * Decides which letters beside the paragraphs of a column stay drop capitals, and turns the rest
 * into incuts or free fragments. Correct gathers candidates from the paragraphs and from the left
 * incuts, thins them out by height, by the expert's verdict and by shared paragraphs, then undoes
 * the rejected ones and at last applies the accepted ones. The steps work on one CColumn of
 * references, so a change is seen at once by the next step and by the caller. Rejected letters
 * must be undone first, because applying a letter deletes paragraphs that a rejected one may still
 * name.
 */
#include "Finders/Paragraphs/ParagraphDropCapsCorrector.h"

#include "Finders/Lines/DropCapExpert.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CQuality MinLetterQuality = 512;
constexpr int MaxFreeSquareSide = 16; // points, of text between the letter and the edge of the column

// Adds up whole rectangles, so a part common to two of them counts twice. An empty list gives 0.
template <class TObjects> long long sumAreas(const TObjects& objects) {
    long long area = 0;
    for (const auto& object : objects)
        area += object->GetRect().Area();
    return area;
}

// Rates the candidates by their heights, as the letters of a column are of one height.
template <class TCandidates> void rateHeights(TCandidates& candidates, int toleranceDivisor) {
    if (candidates.IsEmpty())
        return;
    long long heightsSum = 0;
    for (const auto& candidate : candidates)
        heightsSum += candidate.Rect.Height();
    // Rounds the mean to the nearest pixel: heights of 40 and 41 give (162 + 2) / 4 = 41.
    const int mean = static_cast<int>((2 * heightsSum + candidates.Size()) / (2 * candidates.Size()));
    // For a mean of 100, the divisor 1 puts the ramps at 0 to 50 and 150 to 200, and the divisor 2
    // at 50 to 75 and 125 to 150. A lone candidate is its own mean and loses nothing.
    const int tolerance = mean / toleranceDivisor;
    for (auto& candidate : candidates) {
        const int height = candidate.Rect.Height();
        const CQuality notLow = RisingQuality(height, {mean - tolerance, mean - tolerance / 2});
        const CQuality notHigh = FallingQuality(height, {mean + tolerance / 2, mean + tolerance});
        // Multiplies what is there already, so a caller that wants the heights alone has to reset
        // the qualities first.
        candidate.Quality = candidate.Quality * (notLow * notHigh);
    }
}

// Runs backwards, so that a deletion does not shift candidates still to be looked at. The moved
// ones keep their rectangles, fragments and paragraphs, which are needed to undo them.
template <class TCandidates> void moveWeak(TCandidates& candidates, TCandidates& rejected) {
    for (int i = candidates.Size() - 1; i >= 0; i--) {
        if (candidates[i].Quality < MinLetterQuality) {
            rejected.Add(candidates[i]);
            candidates.DeleteAt(i);
        }
    }
}

}

// What is corrected.
struct CParagraphDropCapsCorrector::CColumn {
    CParagraphObjects& Paragraphs;
    CDropCaps& DropCaps;
    Kst::CArray<CTextColumnIncut>& Incuts;
    CFreeFragments& FreeFragments;
};

// Of the region only the bounding rectangle is kept, as a copy; the region itself is not needed
// after construction.
CParagraphDropCapsCorrector::CParagraphDropCapsCorrector(const Image::IRegion* column,
    Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer, bool recognitionOption)
    : columnRect(column->GetBoundingRect()),
      pageObjects(pageObjects),
      recognizer(recognizer),
      recognitionOption(recognitionOption) {
}

CParagraphDropCapsCorrector::~CParagraphDropCapsCorrector() = default;

void CParagraphDropCapsCorrector::Correct(CParagraphObjects& paragraphs, CDropCaps& dropCaps,
    const CDropCaps& releasedDropCaps, Kst::CArray<CTextColumnIncut>& incuts, CFreeFragments& freeFragments) {
    CColumn column{paragraphs, dropCaps, incuts, freeFragments};
    CCandidates accepted = findCandidates(column);
    CCandidates rejected;
    rejectBadCandidates(accepted, rejected);

    // An accepted letter is no longer an incut. This comes before the calls of giveBack, because
    // canBecomeIncut refuses a place that touches an incut still in the list.
    for (int i = incuts.Size() - 1; i >= 0; i--) {
        const bool isLetter = std::ranges::any_of(
            accepted, [&](const CCandidate& candidate) { return DoRectsOverlap(candidate.Rect, incuts[i].GetRect()); });
        if (isLetter)
            incuts.DeleteAt(i);
    }
    // New incuts are gathered apart, so that letters of one batch do not block each other. They
    // are appended before the released drop capitals get their turn, so these do respect them.
    Kst::CArray<CTextColumnIncut> newIncuts;
    for (const CCandidate& candidate : rejected) {
        releaseDropCaps(candidate, column);
        giveBack(candidate.Rect, candidate.Fragments, column, newIncuts);
    }
    incuts.Append(newIncuts);
    newIncuts.DeleteAll();
    for (const Kst::CPtr<CDropCapDocumentModelObject>& dropCap : releasedDropCaps)
        giveBack(dropCap->GetRect(), dropCap->GetFragments(), column, newIncuts);
    incuts.Append(newIncuts);
    for (const CCandidate& candidate : accepted)
        apply(candidate, column);
}

// The letters already held by paragraphs come first, then those found in incuts. Both kinds may
// name the same paragraph; rejectBadCandidates settles that.
CParagraphDropCapsCorrector::CCandidates CParagraphDropCapsCorrector::findCandidates(const CColumn& column) const {
    CCandidates candidates;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : column.Paragraphs) {
        const CDropCapDocumentModelObject* dropCap = paragraph->GetDropCap();
        if (dropCap == nullptr)
            continue;
        CCandidate candidate;
        candidate.Rect = dropCap->GetRect();
        candidate.Fragments.Append(dropCap->GetFragments());
        candidate.Paragraphs.Add(paragraph);
        candidates.Add(candidate);
    }
    // Shared by all the incuts and only ever moved forward: once a letter is found, later incuts
    // start their search below its paragraphs. The test against the size keeps the search from
    // starting past the end.
    int index = 0;
    for (const CTextColumnIncut& incut : column.Incuts) {
        CCandidate candidate;
        if (index < column.Paragraphs.Size() && findCandidateInIncut(column, incut, index, candidate))
            candidates.Add(candidate);
    }
    return candidates;
}

// Looks from the paragraph at the index on. After a letter the next search starts below its paragraphs.
bool CParagraphDropCapsCorrector::findCandidateInIncut(
    const CColumn& column, const CTextColumnIncut& incut, int& index, CCandidate& candidate) const {
    const CParagraphObjects& paragraphs = column.Paragraphs;
    const CSRect& incutRect = incut.GetRect();
    if (!incut.IsLeft())
        return false;
    // Finds the lowest paragraph that starts above the bottom of the incut. With first lines
    // starting at 100, 200 and 300 and an incut that ends at 250, it is the second one.
    int last = index;
    while (last + 1 < paragraphs.Size() && paragraphs[last + 1]->GetLines().First()->GetUpperLine() < incutRect.Bottom)
        last++;
    const CParagraphDocumentModelObject& paragraph = *paragraphs[last];
    if (!OverlapVertically(paragraph.GetRect(), incutRect))
        return false;

    CFreeFragments letterFragments;
    long long insideArea = 0;
    selectLetterFragments(incutRect, paragraph, letterFragments, insideArea);
    // Pieces of one letter are all inverted or all not; a mixture is no letter.
    if (letterFragments.IsEmpty() ||
        std::ranges::any_of(letterFragments, [&](const Kst::CPtr<CWordFragment>& fragment) {
            return fragment->IsInverted() != letterFragments.First()->IsInverted();
        }))
        return false;
    letterFragments.QuickSort([](const Kst::CPtr<CWordFragment>& a, const Kst::CPtr<CWordFragment>& b) {
        return a->GetRight() < b->GetRight();
    });

    // The letter grows from its rightmost piece to the left.
    for (int i = letterFragments.Size() - 1; i >= 0; i--) {
        const CSRect& rect = letterFragments[i]->GetRect();
        // The pieces are sorted by their right edges, so none of the remaining ones can reach the
        // letter any more. Pieces left out here make the counts differ below, and the candidate
        // fails.
        if (!candidate.Fragments.IsEmpty() && rect.Right <= candidate.Rect.Left)
            break;
        if (candidate.Fragments.IsEmpty() || DoRectsOverlap(rect, candidate.Rect)) {
            candidate.Fragments.Add(letterFragments[i]);
            candidate.Rect.UnionRect(rect);
        }
    }
    Kst::Check(OverlapVertically(paragraph.GetRect(), candidate.Rect));

    int first = last;
    // Climbs over the paragraphs that the letter also stands beside. The letter must not begin in
    // the middle of one: with its top at 120, a paragraph with baselines at 100 and 130 makes the
    // search fail, while one that ends at 115 just stops the climb.
    while (first > 0) {
        const CLineObjects& lines = paragraphs[first - 1]->GetLines();
        if (lines.Last()->GetBaseLine() <= candidate.Rect.Top)
            break;
        if (lines.First()->GetBaseLine() <= candidate.Rect.Top)
            return false;
        first--;
    }
    // The pieces must all hang together and make up at least 7/8 of the area of everything inside
    // the incut. Of 800 pixels, 700 are enough and 699 are not.
    if (candidate.Fragments.Size() != letterFragments.Size() || 8 * sumAreas(letterFragments) < 7 * insideArea)
        return false;
    for (int i = first; i <= last; i++) {
        if (paragraphs[i]->IsInverted() != paragraph.IsInverted())
            return false;
        candidate.Paragraphs.Add(paragraphs[i]);
    }
    SortRectObjectsByPosition(candidate.Paragraphs, true);
    // Set only on success; after a failure the next incut starts from the same paragraph.
    index = last + 1;
    return true;
}

// Selects the fragments inside the incut that may begin the paragraph.
void CParagraphDropCapsCorrector::selectLetterFragments(const CSRect& incutRect,
    const CParagraphDocumentModelObject& paragraph, CFreeFragments& letterFragments, long long& insideArea) const {
    auto fragments = pageObjects->GetExtractedObjects()->GetWordFragments().FindInRect<CWordFragment>(incutRect);
    // Fragments that merely stick into the incut do not count, neither as pieces nor in the area.
    RemoveIf(fragments, [&](const auto& fragment) { return !incutRect.IncludesRect(fragment->GetRect()); });
    // Measured before the selection, so that the caller can tell how much of the incut is
    // something other than the letter.
    insideArea = sumAreas(fragments);

    // The expert works without the recognizer here and judges single pieces; the joined letter is
    // judged with the recognizer in rejectBadCandidates.
    const CDropCapExpert expert(pageObjects.Ptr(), nullptr, recognitionOption);
    const CLineDocumentModelObject& line = *paragraph.GetLines().First();
    for (CWordFragment* fragment : fragments) {
        const CSRect& rect = fragment->GetRect();
        // Leaving the loop counts on the fragments coming from top to bottom.
        if (rect.Top >= paragraph.GetBottom())
            break;
        // The piece must share height with the first line, end above the bottom of the paragraph
        // and end at most ten kernel heights left of the line. For a line that starts at 300 with
        // a kernel height of 20, its right edge lies above 100 and up to 300.
        const bool isBesideFirstLine = line.GetUpperLine() < rect.Bottom && rect.Bottom < paragraph.GetBottom() &&
            rect.Top < line.GetBaseLine() && line.GetLeft() - 10 * line.GetKernelHeight() < rect.Right &&
            rect.Right <= line.GetLeft();
        if (!isBesideFirstLine || std::max(rect.Width(), rect.Height()) < 2 * paragraph.GetKernelHeight() ||
            expert.CalculateQuality(*fragment) < MinLetterQuality)
            continue;
        // True for a line that starts above the bottom of the piece and shares some of its width.
        // Lines that start lower may run under the letter.
        const bool isTextBelow =
            std::ranges::any_of(paragraph.GetLines(), [&](const Kst::CPtr<CLineDocumentModelObject>& other) {
                return other->GetUpperLine() < rect.Bottom && OverlapHorizontally(other->GetRect(), rect);
            });
        if (!isTextBelow)
            letterFragments.Add(fragment);
    }
}

void CParagraphDropCapsCorrector::rejectBadCandidates(CCandidates& candidates, CCandidates& rejected) const {
    // Each round of rating starts from full quality, so the coarse ratio of heights does not weigh
    // on the verdict of the expert.
    const auto resetQualities = [&candidates] {
        for (CCandidate& candidate : candidates)
            candidate.Quality = CQuality::BestQuality;
    };
    resetQualities();
    rateHeights(candidates, 1);
    moveWeak(candidates, rejected);

    resetQualities();
    const CDropCapExpert expert(pageObjects.Ptr(), recognizer.Ptr(), recognitionOption);
    for (CCandidate& candidate : candidates)
        candidate.Quality = candidate.Quality * expert.CalculateQuality(candidate.Fragments);
    moveWeak(candidates, rejected);
    // Now the mean comes from the survivors alone and the tolerance is halved. Nothing is dropped
    // for this rating; it only shifts the order of the contest below.
    rateHeights(candidates, 2);

    // A paragraph has one letter: the best.
    candidates.QuickSort([](const CCandidate& a, const CCandidate& b) { return a.Quality > b.Quality; });
    for (int i = 0; i < candidates.Size(); i++) {
        // Only candidates that are still in the list can push out others. If the best shares a
        // paragraph with the second, and the second another one with the third, the second goes
        // and the third stays.
        for (int j = candidates.Size() - 1; j > i; j--) {
            const CParagraphObjects& others = candidates[j].Paragraphs;
            const bool isShared = std::ranges::any_of(
                candidates[i].Paragraphs, [&](const Kst::CPtr<CParagraphDocumentModelObject>& paragraph) {
                    return others.Find(paragraph) != -1;
                });
            if (isShared) {
                rejected.Add(candidates[j]);
                candidates.DeleteAt(j);
            }
        }
    }
}

// Has to follow a change of the lines or of the drop capital, as the paragraph is not updated by
// itself here.
void CParagraphDropCapsCorrector::recalculate(CParagraphDocumentModelObject& paragraph) const {
    paragraph.Calculate(pageObjects->GetPageInfo()->GetLanguageKind());
}

void CParagraphDropCapsCorrector::releaseDropCaps(const CCandidate& candidate, CColumn& column) const {
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : candidate.Paragraphs) {
        // Holds because letters are released before apply deletes the paragraphs it has joined,
        // and because accepted candidates share none.
        Kst::Check(column.Paragraphs.Find(paragraph) != -1);
        const Kst::CPtr<CDropCapDocumentModelObject> dropCap = paragraph->GetDropCap();
        if (dropCap == nullptr)
            continue;
        paragraph->SetDropCap(nullptr);
        recalculate(*paragraph);
        const int index = column.DropCaps.Find(dropCap);
        if (index != -1)
            column.DropCaps.DeleteAt(index);
    }
}

// Whether the letter can become an incut: it stands alone at the left of the lines and reaches to the edge of the
// column.
bool CParagraphDropCapsCorrector::canBecomeIncut(const CSRect& rect, const CColumn& column) const {
    if (areIncutsProhibited)
        return false;
    bool isLineLeft = false;
    bool isLineRight = false;
    // The free strip around the letter reaches up and down to the nearest paragraphs that share
    // its width, or else to the edges of the column.
    int top = columnRect.Top;
    int bottom = columnRect.Bottom;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : column.Paragraphs) {
        if (OverlapHorizontally(paragraph->GetRect(), rect)) {
            if (paragraph->GetBottom() <= rect.Top)
                top = std::max(top, paragraph->GetBottom());
            if (paragraph->GetTop() >= rect.Bottom)
                bottom = std::min(bottom, paragraph->GetTop());
        }
        if (!OverlapVertically(paragraph->GetRect(), rect))
            continue;
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph->GetLines()) {
            if (!OverlapVertically(line->GetRect(), rect))
                continue;
            if (OverlapHorizontally(line->GetRect(), rect))
                return false;
            isLineLeft |= GetLineCentre(*line) <= (rect.Left + rect.Right) / 2;
            isLineRight |= GetLineCentre(*line) >= (rect.Left + rect.Right) / 2;
        }
    }
    // Lines on both sides mean that the letter stands within the text.
    if (isLineLeft && isLineRight)
        return false;

    // The incut would take the whole strip from the edge of the column to the right side of the
    // letter, so no other incut may lie there.
    const CSRect extended(Kst::CRect{columnRect.Left, top, rect.Right, bottom});
    if (std::ranges::any_of(
            column.Incuts, [&](const CTextColumnIncut& incut) { return DoRectsOverlap(incut.GetRect(), extended); }))
        return false;
    const auto sumFreeAreas = [&column](const CSRect& area) {
        long long sum = 0;
        // A fragment that touches the area counts with its full size, not just with the common
        // part.
        for (const Kst::CPtr<CWordFragment>& fragment : column.FreeFragments)
            sum += DoRectsOverlap(fragment->GetRect(), area) ? fragment->GetRect().Area() : 0;
        return sum;
    };
    const long long side =
        ConvertPointsToPixels(MaxFreeSquareSide, pageObjects->GetExtractedObjects()->GetResolution());
    // What touches the letter itself counts on both sides and cancels out, so only other free text
    // in the strip is limited. At 300 dpi, 16 points are about 67 pixels, which allows roughly
    // 4,500 square pixels.
    return sumFreeAreas(extended) <= sumFreeAreas(rect) + side * side;
}

void CParagraphDropCapsCorrector::giveBack(const CSRect& rect, const Kst::CArray<Kst::CPtr<CWordFragment>>& fragments,
    CColumn& column, Kst::CArray<CTextColumnIncut>& newIncuts) const {
    // The letter ends up in one place only, as free fragments or as an incut. Fragments freed here
    // count at once when the next letter is tested.
    if (!canBecomeIncut(rect, column)) {
        column.FreeFragments.Append(fragments);
        return;
    }
    CTextColumnIncut incut;
    incut.SetRect(rect);
    incut.SetLeft(true);
    incut.SetSingleObject(true);
    incut.AddSource(IS_ParagraphDropCap);
    newIncuts.Add(incut);
}

// Joins the paragraphs beside the letter. The lowest one takes the letter and the lines of the others.
void CParagraphDropCapsCorrector::apply(const CCandidate& candidate, CColumn& column) const {
    Kst::CPtr<CDropCapDocumentModelObject> dropCap;
    int dropCapsCount = 0;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : candidate.Paragraphs) {
        if (paragraph->GetDropCap() != nullptr) {
            dropCap = paragraph->GetDropCap();
            dropCapsCount++;
        }
    }
    // The existing object is used again only if it is the sole one and covers exactly the accepted
    // letter. It leaves the list for now, since it is added at the end in either case.
    if (dropCapsCount == 1 && dropCap->GetRect() == candidate.Rect) {
        const int index = column.DropCaps.Find(dropCap);
        if (index != -1)
            column.DropCaps.DeleteAt(index);
    } else {
        // Also reached when a rejected rival shared a paragraph and its release took the drop
        // capital away. The candidate has kept the fragments, so the letter can be made anew.
        dropCap = CDropCapDocumentModelObject::Create(pageObjects.Ptr());
        dropCap->SetInverted(!candidate.Fragments.IsEmpty() && candidate.Fragments.First()->IsInverted());
        for (const Kst::CPtr<CWordFragment>& fragment : candidate.Fragments)
            dropCap->AddFragment(fragment.Ptr());
        dropCap->Finalize();
        releaseDropCaps(candidate, column);
    }

    // The paragraphs of a candidate stand from top to bottom, so the last is the lowest.
    const Kst::CPtr<CParagraphDocumentModelObject> target = candidate.Paragraphs.Last();
    for (int i = column.Paragraphs.Size() - 1; i >= 0; i--) {
        const Kst::CPtr<CParagraphDocumentModelObject> paragraph = column.Paragraphs[i];
        if (paragraph == target || candidate.Paragraphs.Find(paragraph) == -1)
            continue;
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph->GetLines())
            target->AddLine(line.Ptr());
        column.Paragraphs.DeleteAt(i);
    }
    target->SetDropCap(dropCap.Ptr());
    // Comes after both the lines and the letter have been handed over, so that the paragraph is
    // calculated just once from its final content.
    recalculate(*target);
    column.DropCaps.Add(dropCap);
}

}
