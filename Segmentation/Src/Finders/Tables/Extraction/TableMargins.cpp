/*
 * Tells whether the space to the left and right of a table, out to the edges of the area, holds
 * words or rules. AreFree cuts the two strips and asks hasContent, which looks for words and then
 * for rules. TableGrower uses this to turn down rectangles, and RemoveTablesWithNeighbours to drop
 * tables with something beside them, unless rules frame them.
 */
#include "Finders/Tables/Extraction/TableMargins.h"

#include "Objects/Tables/SplitPointTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian::TablesExtractor {

namespace {

constexpr int UsualTextHeight = 8; // points
constexpr int MaxSmallWordsArea = 7; // squares of the size of a letter

int getLongerSide(const CSRect& rect) {
    return std::max(rect.Width(), rect.Height());
}

int getShorterSide(const CSRect& rect) {
    return std::min(rect.Width(), rect.Height());
}

// The frame must be explicit, and the collected rules must not reach out of the table. If no rules
// are collected, the frame alone decides.
bool isFramedWithRules(const CTableStructure& structure, const CTableMargins::CCollectRules& collectRules) {
    if (!IsTableFramedBySplitPointKinds(structure, ExplicitKinds))
        return false;
    Kst::CArray<CSeparatorVariant> rules;
    collectRules(structure.GetRect(), rules);
    return std::ranges::all_of(rules,
        [&structure](const CSeparatorVariant& rule) { return structure.GetRect().IncludesRect(rule.GetRect()); });
}

}

CTableMargins::CTableMargins(const Image::IRegion& area, const Scrivo::IPageObjects& pageObjects)
    : area(area),
      areaRect(area.GetBoundingRect()),
      pageObjects(pageObjects),
      extractedObjects(*pageObjects.GetExtractedObjects()),
      usualTextHeight(ConvertPointsToPixels(UsualTextHeight, extractedObjects.GetResolution())),
      minSmallWordQuality(HasIntricateLetters(pageObjects.GetPageInfo()->GetLanguageKind()) ? 768 : 53) {
}

void CTableMargins::RemoveTablesWithNeighbours(
    int textHeight, const CCollectRules& collectRules, CFoundTables& tables) const {
    RemoveIf(tables, [&](const CFoundTable& table) {
        const int ownHeight = table.Structure->GetTextHeight();
        // Leaves out what lies close to the table: with a text height of 20, the 40 pixels next to
        // either side do not count. Height -1 means unknown, and the usual one is used.
        const CSRect rect = InflatedRect(table.GetRect(), 2 * (ownHeight == -1 ? usualTextHeight : ownHeight), 0);
        return !AreFree(rect, textHeight) && !isFramedWithRules(*table.Structure, collectRules);
    });
}

bool CTableMargins::AreFree(const CSRect& rect, int textHeight) const {
    return !hasContent({areaRect.Left, rect.Top, rect.Left, rect.Bottom}, textHeight) &&
        !hasContent({rect.Right, rect.Top, areaRect.Right, rect.Bottom}, textHeight);
}

bool CTableMargins::hasContent(const CSRect& strip, int textHeight) const {
    const int size = std::min(usualTextHeight, textHeight);
    return !strip.IsEmpty() && (hasWords(strip, textHeight, size) || hasRules(strip, size));
}

// One proper word is enough. Smaller or doubtful ones count by their area together, so that a few
// specks do not matter but many do.
bool CTableMargins::hasWords(const CSRect& strip, int textHeight, int size) const {
    const CSRect trustedRect = getTrustedRect(textHeight);
    auto words = extractedObjects.GetWordFragments().FindInRect(strip);
    long long smallWordsArea = 0;
    for (const CWordFragment* word : words) {
        const CSRect& rect = word->GetRect();
        if (getLongerSide(rect) < size / 2 || (word->IsXPicture() && word->GetRasterInfo() == nullptr) ||
            !areaRect.IncludesRect(rect) || !IsObjectInsideRegion(*word, area) || !trustedRect.IncludesRect(rect))
            continue;
        if (getLongerSide(rect) >= size && getShorterSide(rect) >= size / 2 &&
            (word->GetXObjectInfo() != nullptr || word->GetQuality() >= minSmallWordQuality))
            return true;
        // Good quality can raise the weight of a word above its plain area. With size 16 the limit
        // is 7 * 256 = 1792, so poor words of 20 by 8 pass it with the twelfth, at 1920.
        smallWordsArea += std::max<long long>(rect.Area(), word->GetQuality().Scale(2 * rect.Area()));
        if (smallWordsArea > static_cast<long long>(MaxSmallWordsArea) * size * size)
            return true;
    }
    return false;
}

// Answers the part of the page where ink counts. The background of a photographed page shows at its edges.
CSRect CTableMargins::getTrustedRect(int textHeight) const {
    CSRect rect = extractedObjects.GetPageRect();
    // A text height of 20 takes 11 pixels off each edge.
    if (pageObjects.IsSourceImagePhoto() && pageObjects.HasSkew())
        rect.InflateRect(-(textHeight / 2 + 1), -(textHeight / 2 + 1));
    return rect;
}

// Adds up the lengths of the horizontal and of the vertical rules, and compares each sum with the
// strip.
bool CTableMargins::hasRules(const CSRect& strip, int size) const {
    int width = 0;
    int height = 0;
    for (const bool isVertical : {false, true}) {
        Kst::CArray<CSeparatorVariant> rules;
        CollectSeparatorVariants(extractedObjects, strip, isVertical, {SK_Black, SK_Dotted}, rules);
        for (const CSeparatorVariant& rule : rules) {
            const CSRect& rect = rule.GetRect();
            if (getLongerSide(rect) >= size / 2 && strip.IncludesRect(rect) && area.ContainsRect(rect))
                (isVertical ? height : width) += isVertical ? rect.Height() : rect.Width();
        }
    }
    // In a strip of 100 by 400 with size 16, horizontal rules need more than 100 together, so one
    // alone cannot do, but two of 60 can. Vertical ones need more than max(200, 64) = 200.
    return width > std::max(strip.Width(), 2 * size) || height > std::max(strip.Height() / 2, 4 * size);
}

}
