/*
 * Finds the block of text to the right of a table by growing it from the words in the table's
 * rows. Strips above and below are added as long as the white gap to whatever stands left of the
 * text holds, and the result is given up if a rule runs into it from the left. Only words that lie
 * wholly in the column are considered.
 */
#include "Finders/TextColumns/TextBesideTable.h"

#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <RectTools.h>
#include <Region.h>
#include <SeparatorVariant.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MaxLineDistance = 2; // gaps

Kst::CArray<const CWordFragment*> collectWords(
    const Image::IRegion& column, const IExtractedObjects& extractedObjects, int top, int bottom) {
    Kst::CArray<const CWordFragment*> words;
    extractedObjects.GetWordFragments().GetObjectsInHorzStrip(top, bottom, words);
    RemoveIf(words, [&column](const CWordFragment* word) { return !column.ContainsRect(word->GetRect()); });
    return words;
}

// A rule that runs on into the text joins it to the table.
bool isReachedByRule(const IExtractedObjects& extractedObjects, const CSRect& rect) {
    Kst::CArray<CSeparatorVariant> rules;
    CollectSeparatorVariantsOfFirstSet(extractedObjects, rect, true, true, false, rules);
    return std::ranges::any_of(rules, [&rect](const CSeparatorVariant& rule) { return rule.GetLeft() < rect.Left; });
}

}

CSRect FindTextBesideTable(
    const Image::IRegion& column, const IExtractedObjects& extractedObjects, const CSRect& table, int minGap) {
    const auto uniteWords = [&](int top, int bottom, int left) {
        CSRect rect;
        for (const CWordFragment* word : collectWords(column, extractedObjects, top, bottom)) {
            if (word->GetLeft() >= left)
                rect.UnionRect(word->GetRect());
        }
        return rect;
    };
    // The right end of what stands left of the text in its rows, at least the table's own edge. It
    // must be computed anew whenever the text grows, since new rows can bring new neighbours.
    const auto findLeftEnd = [&](const CSRect& text) {
        int end = table.Right;
        for (const CWordFragment* word : collectWords(column, extractedObjects, text.Top, text.Bottom)) {
            if (word->GetLeft() < text.Left)
                end = std::max<int>(end, word->GetRight());
        }
        return end;
    };

    CSRect text = uniteWords(table.Top, table.Bottom, table.Right + minGap);
    if (text.IsEmpty() || findLeftEnd(text) + minGap > text.Left)
        return {};
    const int distance = MaxLineDistance * minGap;
    // Tries two gaps' height on each side until neither adds a word. A strip that would narrow the
    // white too much is dropped as a whole.
    for (bool isGrown = true; isGrown;) {
        isGrown = false;
        for (const bool isAbove : {true, false}) {
            const int top = isAbove ? text.Top - distance : text.Bottom;
            const CSRect grown = UniteRects(text, uniteWords(top, top + distance, findLeftEnd(text) + minGap));
            if (grown == text || findLeftEnd(grown) + minGap > grown.Left)
                continue;
            text = grown;
            isGrown = true;
        }
    }
    // With the left end at 400 and the text at 440 the cut is at 420.
    const CSRect rect((findLeftEnd(text) + text.Left) / 2, text.Top, column.GetBoundingRect().Right, text.Bottom);
    return isReachedByRule(extractedObjects, rect) ? CSRect() : rect;
}

}
