/*
 * Gathers rectangles of an area that may show pictures and joins the pieces that belong together.
 * Find starts from badly read words and paragraphs of low text quality, then adds image areas,
 * which count only when they hold one of these. Pieces are merged side by side first and then by
 * rows, so that the result is a list of bands from top to bottom with no rows in common. Small
 * pieces are dropped between the two merges, and bands that leave the region at the end. Both
 * merges need the list sorted by top edge, because they compare neighbours in it.
 */
#include "Finders/Pictures/Extraction/PictureCandidatesFinder.h"

#include <algorithm>
#include <ExtractedObjects.h>
#include <RectTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CQuality MaxNonTextQuality = 512; // of a paragraph
// A paragraph between the two limits is neither: it does not become a candidate, nor does it keep
// a word inside it from becoming one.
const CQuality MinTextQuality = 768;
const CQuality MinWordQuality = 768;
const CQuality MinPlainWordQuality = 1020;
constexpr int MaxTextBetweenBands = 16; // squares of a text height

void sortByTop(CPictureCandidates& candidates) {
    candidates.QuickSort(
        [](const CPictureCandidate* a, const CPictureCandidate* b) { return a->Rect.Top < b->Rect.Top; });
}

// The index must be the smaller of the two, so that DeleteAt leaves it valid. Rectangles and
// picture words are joined, while Quality and SeparatorsBox stay those of the candidate at the
// index.
void merge(CPictureCandidates& candidates, int index, int other) {
    candidates[index]->Rect.UnionRect(candidates[other]->Rect);
    candidates[index]->XPictureWords.Append(candidates[other]->XPictureWords);
    candidates.DeleteAt(other);
}

// Answers what a paragraph leaves of an image area above or below it.
CSRect cutByParagraph(CSRect rect, const CSRect& paragraph) {
    // The cut takes the full width, however narrow the paragraph is. Of rows 100 to 500, a
    // paragraph on rows 80 to 150 leaves 150 to 500; one on rows 200 to 250 lies inside and leaves
    // nothing.
    if (!DoRectsOverlap(rect, paragraph))
        return rect;
    if (paragraph.Top <= rect.Top)
        rect.Top = paragraph.Bottom;
    else if (paragraph.Bottom >= rect.Bottom)
        rect.Bottom = paragraph.Top;
    else
        return {};
    return rect.Top < rect.Bottom ? rect : CSRect();
}

}

void CPictureCandidatesFinder::Find(CPictureCandidates& candidates) const {
    candidates.DeleteAll();
    addWords(candidates);
    for (const CPicturesArea::CParagraph& paragraph : area.GetParagraphs()) {
        if (area.GetTextQuality(paragraph) < MaxNonTextQuality)
            candidates.Add(new CPictureCandidate(paragraph.GetRect()));
    }
    // Must follow the words and paragraphs, since an image area with no candidate inside is passed
    // over.
    addImageAreas(candidates);
    sortByTop(candidates);
    mergeNeighbours(candidates);

    const int textHeight = area.TextHeight;
    // Runs after neighbours are merged, so that the pieces of one picture are measured together.
    // At a text height of 20 the area limit is 2000: 30 by 60 pixels is dropped, 30 by 70 stays.
    RemoveCandidates(candidates, [textHeight](const CPictureCandidate& candidate) {
        const int side = std::min(candidate.Rect.Width(), candidate.Rect.Height());
        return side < textHeight / 2 ||
            (side < 2 * textHeight && candidate.Rect.Area() < 5ll * textHeight * textHeight);
    });
    MergeBands(candidates);
    if (!area.IsDigital) {
        for (CPictureCandidate* candidate : candidates)
            growByParagraphs(*candidate);
    }
    // Growing may have given the bands common rows again.
    MergeBands(candidates);
    RemoveCandidates(
        candidates, [this](const CPictureCandidate& candidate) { return !area.Region->ContainsRect(candidate.Rect); });
}

// Adds the words that no good paragraph covers.
void CPictureCandidatesFinder::addWords(CPictureCandidates& candidates) const {
    Kst::CArray<CSRect> texts;
    for (const CPicturesArea::CParagraph& paragraph : area.GetParagraphs()) {
        if (area.GetTextQuality(paragraph) < MinTextQuality)
            continue;
        // The paragraph is shrunk on each side, so that a word that merely touches its edge still
        // counts as outside.
        const int margin = area.TextHeight / 4;
        const CSRect& rect = paragraph.GetRect();
        const int left = rect.Left + margin;
        const int top = rect.Top + margin;
        texts.Add({left, top, std::max(left, rect.Right - margin), std::max(top, rect.Bottom - margin)});
    }
    const CQuality minQuality = area.IsStrict ? MinPlainWordQuality : MinWordQuality;
    for (const CRectangularArea* wordArea : area.GetWords().GetObjects()) {
        const auto& word = *static_cast<const CWordFragment*>(wordArea);
        if (word.GetQuality() >= minQuality)
            continue;
        // A word of free shape is tested by its own region, so text that lies just within its
        // bounding box does not hide it.
        const bool isInText = std::ranges::any_of(texts, [&word](const CSRect& text) {
            return DoRectsOverlap(text, word.GetRect()) &&
                (!word.HasFreeShape() || word.GetOwnRegion()->IntersectsRect(text));
        });
        if (!isInText)
            candidates.Add(new CPictureCandidate(word.GetRect()));
    }
}

// Adds the parts of image areas that hold a candidate, and no text or table.
void CPictureCandidatesFinder::addImageAreas(CPictureCandidates& candidates) const {
    auto imageAreas = area.ExtractedObjects.GetImageAreas().FindInRect(area.Rect);
    const auto isAnyInside = [&candidates](const CSRect& rect) {
        return std::ranges::any_of(candidates, [&rect](const CPictureCandidate* candidate) {
            return candidate->Rect.IsEmpty() || rect.IncludesRect(candidate->Rect);
        });
    };
    // Kept apart until the loop ends, so that an added area can neither justify another one nor
    // shield a paragraph from the cut.
    Kst::CArray<CSRect> found;
    for (const CRectangularObject* imageArea : imageAreas) {
        const CSRect& rect = imageArea->GetRect();
        CSRect part = IntersectRects(rect, area.Rect);
        if (std::max(rect.Width(), rect.Height()) <= area.TextHeight || !isAnyInside(part))
            continue;
        for (const CPicturesArea::CParagraph& paragraph : area.GetParagraphs()) {
            const CSRect& text = paragraph.GetRect();
            const bool isInCandidate = std::ranges::any_of(
                candidates, [&text](const CPictureCandidate* candidate) { return candidate->Rect.IncludesRect(text); });
            if (!text.IsEmpty() && !isInCandidate)
                part = cutByParagraph(part, text);
        }
        const bool isOccupied = std::ranges::any_of(
            area.OccupiedRects, [&part](const CSRect& occupied) { return DoRectsOverlap(part, occupied); });
        // The share is taken of the whole image area, including what lies outside the searched
        // one. Of 500 rows, losing 40 to a paragraph leaves 92 percent and passes; losing 60
        // leaves 88 percent and fails.
        if (!part.IsEmpty() && !isOccupied && 10 * part.Area() >= 9 * rect.Area())
            found.Add(part);
    }
    for (const CSRect& rect : found)
        candidates.Add(new CPictureCandidate(rect));
}

// Merges candidates that have rows in common and stand close beside each other.
void CPictureCandidatesFinder::mergeNeighbours(CPictureCandidates& candidates) const {
    for (int i = candidates.Size() - 1; i >= 0; i--) {
        for (int j = i + 1; j < candidates.Size();) {
            const CSRect& a = candidates[i]->Rect;
            const CSRect& b = candidates[j]->Rect;
            // The list is sorted by top, so the ones after this start no higher and cannot share
            // rows either.
            if (!OverlapVertically(a, b))
                break;
            // The narrower one sets the reach: widths of 100 and 30 merge across a gap of less
            // than 60 pixels.
            const int distance = 2 * std::min(a.Width(), b.Width());
            if (a.Left - distance >= b.Right || b.Left >= a.Right + distance) {
                j++;
                continue;
            }
            merge(candidates, i, j);
            // The grown rectangle may reach candidates that were skipped before, so the search
            // starts again. Its top stays the same, which keeps the list sorted.
            j = i + 1;
        }
    }
}

void CPictureCandidatesFinder::MergeBands(CPictureCandidates& candidates) const {
    sortByTop(candidates);
    // Going upwards, the bands below are already free of common rows. The inner loop repeats
    // because a merged band may reach down into the next one too.
    for (int i = candidates.Size() - 2; i >= 0; i--) {
        while (i + 1 < candidates.Size() && OverlapVertically(candidates[i]->Rect, candidates[i + 1]->Rect))
            merge(candidates, i, i + 1);
    }
    joinAdjacentBands(candidates);
}

void CPictureCandidatesFinder::joinAdjacentBands(CPictureCandidates& candidates) const {
    // Going upwards, a joined band is compared again with the one above it, so a chain of three
    // can become one.
    for (int i = candidates.Size() - 1; i > 0; i--) {
        if (!areBandsApart(*candidates[i - 1], *candidates[i]))
            merge(candidates, i - 1, i);
    }
}

// Whether two candidates show other pictures, or a rule or text stands between them.
bool CPictureCandidatesFinder::areBandsApart(const CPictureCandidate& above, const CPictureCandidate& below) const {
    // Candidates made by Find carry no picture words, so no bands are joined here during that
    // call.
    const bool haveCommonPicture = std::ranges::any_of(above.XPictureWords, [&below](const CWordFragment* a) {
        return std::ranges::any_of(
            below.XPictureWords, [a](const CWordFragment* b) { return DoRectsOverlap(a->GetRect(), b->GetRect()); });
    });
    if (!haveCommonPicture)
        return true;
    const CSRect gap(std::min(above.Rect.Left, below.Rect.Left), above.Rect.Bottom,
        std::max(above.Rect.Right, below.Rect.Right), below.Rect.Top);
    auto rules = area.ExtractedObjects.GetHorzBlackSeparators().FindInRect(gap);
    if (std::ranges::any_of(rules, [&gap](const CBlackSeparator* rule) {
            const CSRect& rect = rule->GetRect();
            return rect.Left <= gap.Left && rect.Right >= gap.Right && rect.Top >= gap.Top && rect.Bottom <= gap.Bottom;
        }))
        return true;
    // A paragraph counts with its full area, even where it reaches into a band. At a text height
    // of 20 the limit is 6400 pixels, such as a line of 320 by 20.
    long long textArea = 0;
    for (const CPicturesArea::CParagraph& paragraph : area.GetParagraphs()) {
        const CSRect& rect = paragraph.GetRect();
        if (rect.Top < below.Rect.Top && rect.Bottom > above.Rect.Bottom &&
            area.GetTextQuality(paragraph) >= MinTextQuality)
            textArea += rect.Area();
    }
    return textArea >= static_cast<long long>(MaxTextBetweenBands) * area.TextHeight * area.TextHeight;
}

// Grows the candidate over paragraphs that reach into it by more than their edge.
void CPictureCandidatesFinder::growByParagraphs(CPictureCandidate& candidate) const {
    const int margin = 3 * area.TextHeight / 4;
    for (const CPicturesArea::CParagraph& paragraph : area.GetParagraphs()) {
        const CSRect& text = paragraph.GetRect();
        // A reference, so later paragraphs are compared with the grown rectangle; those passed
        // over earlier are not tried again.
        const CSRect& rect = candidate.Rect;
        if (DoRectsOverlap(text, rect) && text.Left + margin < rect.Right && rect.Left < text.Right - margin &&
            text.Top + margin < rect.Bottom && rect.Top < text.Bottom - margin)
            candidate.Rect.UnionRect(text);
    }
}

}
