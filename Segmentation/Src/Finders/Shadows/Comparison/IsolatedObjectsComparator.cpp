/*
 * Rewards a hypothesis for keeping isolated large objects at the side of a page that the other one
 * cuts off. The strips between the two documents are searched for large words that are neither
 * punch holes nor handwriting. Those of one strip are joined to a single rectangle, which is rated
 * by its isolation, size and ink. The rated areas of the strips are summed up and turned into a
 * score relative to the text height.
 */
#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/ShadowMeasures.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <QualityRamps.h>

namespace Folian {

namespace {

bool isNoise(const CWordFragment& word, const CShadowContextObjects& contextObjects) {
    for (const CShadowPunchHypothesis* const hole : contextObjects.PunchHoles) {
        // Compares addresses: the word must be the very object that the hole or the handwriting
        // lists.
        if (hole->Objects.Find(&word) != -1)
            return true;
    }
    const Kst::CList<CHandwrittenText>& texts = contextObjects.HandwrittenTexts;
    for (const CHandwrittenText* text = texts.GetFirst(); text != nullptr; text = texts.GetNext(text)) {
        if (text->WordFragments.Find(&word) != -1)
            return true;
    }
    return false;
}

// The area of the large words in a strip, as far as they fill their rectangle and stand alone in white space: a page
// number, a note or a stamp.
long long measureIsolatedWords(
    const CSRect& strip, const CSRect& keeping, const CSRect& removing, const CComparatorsCommonData& data) {
    const CShadowContextObjects& contextObjects = *data.ContextObjects;
    const int textHeight = contextObjects.TextHeight;
    auto words = data.PageObjects->GetExtractedObjects()->GetWordFragments().FindInRect(strip);
    CSRect rect;
    int blackPixels = 0;
    for (const CWordFragment* const word : words) {
        const CSRect& wordRect = word->GetRect();
        // The longer side decides here, so a narrow but tall digit passes. A word that sticks out
        // of the strip is left out.
        if (std::max(wordRect.Width(), wordRect.Height()) < 2 * textHeight || !strip.IncludesRect(wordRect) ||
            isNoise(*word, contextObjects))
            continue;
        // Joined, so that the digits of a number are rated as one object. Words far apart give a
        // large rectangle with little ink and are rated low for it.
        rect.UnionRect(wordRect);
        if (word->GetRasterInfo() != nullptr)
            blackPixels += word->GetRasterInfo()->BlackPixels;
    }
    // The object must be lost entirely on one side and kept entirely on the other. This also ends
    // the case without words, before the area is used.
    if (rect.IsEmpty() || rect.Intersects(removing) || !keeping.IncludesRect(rect))
        return 0;

    const int area = static_cast<int>(rect.Area());
    const CQuality isolation =
        CalculateRectIsolationQuality(rect, *contextObjects.NonTextImage, *contextObjects.TransposedNonTextImage,
            textHeight * textHeight / 3, 2 * textHeight, {textHeight, 2 * textHeight});
    // The smaller side counts, against lines and strokes. At a text height of 30, the ramp runs
    // from 60 to 210 pixels.
    const CQuality size = RisingQuality(std::min(rect.Width(), rect.Height()), {2 * textHeight, 7 * textHeight});
    // From a tenth to a third of the rectangle must be black. Adding 1 keeps the ends of the ramp
    // apart for tiny areas.
    const CQuality ink = RisingQuality(blackPixels, {area / 10, area / 3 + 1});
    return (isolation * size * ink).Scale(area);
}

}

// Compares what each hypothesis keeps of the strips that the other one removes.
int CompareByIsolatedObjects(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    const long long unit = GetSquaredTextHeight(data);
    return CompareMerits(pair, [&](const CShadowHypothesis& keeping, const CShadowHypothesis& removing) {
        Kst::CFastArray<CSRect, 4> strips;
        GetUncoveredRectParts(removing, keeping, strips);
        long long sum = 0;
        for (const CSRect& strip : strips)
            sum += measureIsolatedWords(strip, keeping.FinderResult->Rect, removing.FinderResult->Rect, data);
        // The limits grow with the square of the text height, like the areas. At a height of 30
        // the unit is 900 pixels, and the ramp runs from 27000 to 90000.
        return GetScore(RisingQuality(sum, {30 * unit, 100 * unit}));
    });
}

}
