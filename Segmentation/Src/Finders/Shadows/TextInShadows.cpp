/*
 * Decides which words over a shadow are print, then cuts them from the shadows or adds them to the
 * document. Both ways go through findText, which moves words in passes from a list of candidates
 * to a list of kept ones. HasMuchText needs only the words that were read well enough and compares
 * their lengths in heights, so large print does not outweigh small print. Vertical words take part
 * with their axes swapped.
 */
#include "Finders/Shadows/TextInShadows.h"

#include "Finders/Shadows/ShadowExpert.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <PageAreas.h>
#include <RectTools.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr CQuality MinWordQuality = 614; // what was read worse may be noise
const Kst::rational MaxTextInShadows(1, 4); // of all text

// Adds the marks and gaps beside the word in its line.
CSRect widen(const CWordFragment& word) {
    CSRect rect = word.GetRect();
    rect.InflateRect(word.IsVertical() ? 0 : rect.Height(), word.IsVertical() ? rect.Width() : 0);
    return rect;
}

// A lone narrow letter or a full stop gives less than the height of its line, so widenToNextLines
// also looks at the usual height.
int getHeightInLine(const CWordFragment& word) {
    return std::min(word.GetRect().Width(), word.GetRect().Height());
}

// Adds the white above and below that parts the word from the next lines. These are also far from a lone full stop.
CSRect widenToNextLines(const CWordFragment& word, int usualHeight) {
    CSRect rect = widen(word);
    const int distance = 2 * std::max(getHeightInLine(word), usualHeight);
    rect.InflateRect(word.IsVertical() ? distance : 0, word.IsVertical() ? 0 : distance);
    return rect;
}

// Turns the rectangle as if all lines ran from left to right.
CSRect getRectInLine(const CWordFragment& word) {
    const CSRect& rect = word.GetRect();
    return word.IsVertical() ? CSRect(rect.Top, rect.Left, rect.Bottom, rect.Right) : rect;
}

bool areNeighboursInLine(const CWordFragment& first, const CWordFragment& second) {
    const CSRect a = getRectInLine(first);
    const CSRect b = getRectInLine(second);
    // Words 20 and 30 high need a common height of 10 and a gap of at most 60.
    return first.IsVertical() == second.IsVertical() && 2 * GetCommonHeight(a, b) >= std::min(a.Height(), b.Height()) &&
        CalculateHorzGap(a, b) <= 2 * std::max(a.Height(), b.Height());
}

Kst::CArray<const CWordFragment*> findWords(const IExtractedObjects& extractedObjects, const Image::IRegion& region) {
    // The search goes by the bounding rectangle, so a word may lie outside the region itself.
    // Callers that need more must test the region.
    const CSRect rect(region.GetBoundingRect());
    Kst::CArray<const CWordFragment*> words;
    extractedObjects.GetWordFragments().GetObjectsIntersectingRect(rect, words);
    extractedObjects.GetVertWordFragments().GetObjectsIntersectingRect(rect, words);
    RemoveIf(words, [](const CWordFragment* word) { return word->GetQuality() < MinWordQuality; });
    return words;
}

// Finds text on dark ground, as it was printed there, with all of its lines. Lines at the very edge of the document belong
// to it.
Kst::CArray<const CWordFragment*> findText(
    const IExtractedObjects& extractedObjects, const Image::IRegion& document, const Image::IRegion& shadows) {
    Kst::CArray<const CWordFragment*> words = findWords(extractedObjects, shadows);
    Kst::CArray<const CWordFragment*> kept;
    // Moves the matching words from one list to the other, so no word is kept twice and later
    // passes see only the rest.
    const auto keepIf = [&](const auto& isKept) {
        RemoveIf(words, [&](const CWordFragment* word) {
            if (!isKept(*word))
                return false;
            kept.Add(word);
            return true;
        });
    };
    const auto getHeight = [](const CWordFragment* word) { return getHeightInLine(*word); };
    const int usualHeight = MedianOf(extractedObjects.GetWordFragments(), getHeight, 0);
    const auto touchesDocument = [&](const CWordFragment& word) {
        return document.IntersectsRect(widenToNextLines(word, usualHeight));
    };
    // If all words touch the document, the last pass keeps them anyway and the ground need not be
    // examined.
    if (!std::ranges::all_of(words, [&](const CWordFragment* word) { return touchesDocument(*word); }))
        keepIf([&](const CWordFragment& word) { return IsOnDarkGround(word, extractedObjects); });
    // The list grows during the loop, so kept words bring in their own neighbours: A takes B, then
    // B takes C, up to the ends of the line.
    for (int i = 0; i < kept.Size(); i++) {
        const CWordFragment& neighbour = *kept[i];
        keepIf([&neighbour](const CWordFragment& word) { return areNeighboursInLine(neighbour, word); });
    }
    // This comes after the spreading, so a word that only touches the document does not pull in
    // the rest of its line.
    keepIf(touchesDocument);
    return kept;
}

// Measures the length of the words, in heights.
int measureText(const IExtractedObjects& extractedObjects, const Image::IRegion& region) {
    int length = 0;
    for (const CWordFragment* word : findWords(extractedObjects, region)) {
        const CSRect rect = getRectInLine(*word);
        // Only words with more than half of their area in the region count. A word 100 long and 20
        // high adds 6.
        if (2 * region.GetPixelCountInRect(word->GetRect()) > rect.Area())
            length += rect.Width() / std::max<int>(rect.Height(), 1) + 1;
    }
    return length;
}

}

void TakeTextOutOfShadows(
    const IExtractedObjects& extractedObjects, const Image::IRegion& document, Image::IRegion& shadows) {
    for (const CWordFragment* word : findText(extractedObjects, document, shadows))
        shadows.SubtractRect(widen(*word));
}

Kst::CPtr<Image::IRegion> CreateRegionWithText(
    const IExtractedObjects& extractedObjects, const CShadowOnDocument& document) {
    const Kst::CPtr<Image::IRegion> region = document.Region->Copy();
    const Kst::CPtr<Image::IRegion> shadows = document.Sheet->Copy();
    shadows->SubtractRegion(*region);
    const CSRect documentRect(region->GetBoundingRect());
    CSRect rect = documentRect;
    const auto isOnFacingPage = [&document](const CSRect& thing) {
        return OverlapHorizontally(thing, document.FacingTextRect);
    };
    for (const CWordFragment* word : findText(extractedObjects, *region, *shadows)) {
        // findText also answers words that only share the bounding rectangle with the shadows.
        if (!shadows->IntersectsRect(word->GetRect()) || isOnFacingPage(word->GetRect()))
            continue;
        rect.UnionRect(word->GetRect());
        region->UniteRect(word->GetRect());
        for (const CRectangularArea* panel : extractedObjects.GetInvertedZones().FindInRect(word->GetRect())) {
            if (!isOnFacingPage(panel->GetRect())) {
                rect.UnionRect(panel->GetRect());
                region->UniteRect(panel->GetRect());
            }
        }
    }
    Kst::CArray<CSRect> strips;
    // If a word ends at 120 beside a document that ends at 100, the ground between joins too, not
    // just the word.
    GetUncoveredRectParts(documentRect, rect, strips);
    for (const CSRect& strip : strips)
        region->UniteRect(strip);
    // Panels and strips may reach beyond the sheet, so the cut comes last.
    region->Intersect(*document.Sheet);
    return region;
}

bool HasMuchText(const IExtractedObjects& extractedObjects, const Image::IRegion& part, const Image::IRegion& whole) {
    // With 40 in the whole, a part needs more than 10. Without any text the answer is no.
    return measureText(extractedObjects, part) > MaxTextInShadows * measureText(extractedObjects, whole);
}

}
