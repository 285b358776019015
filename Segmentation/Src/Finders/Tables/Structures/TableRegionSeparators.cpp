/*
 * Gathers the separators that may divide a table region into cells. White separators are first
 * searched between the lines of the region and completed with narrow ones already known for the
 * page. The caller passes them to the collecting function, which filters the black, dotted and
 * gradient separators of the page and appends the white ones unfiltered. The filter rejects what
 * belongs to a picture, a shade, an enclosing object or the decoration of text.
 */
#include "Finders/Tables/Structures/TableRegionSeparators.h"

#include "Finders/Tables/TableCellPicturesExtractor.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageAreas.h>
#include <PageKind.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

const Kst::rational MinWhiteSeparatorLength = 3; // text heights

// Decides which separators belong to something other than the table. It keeps references to the
// page's objects and the lines, so it must not outlive them; the pictures of the region are
// gathered once, on construction.
class CForeignSeparators {
public:
    CForeignSeparators(
        const CSRect& rect, Scrivo::IPageObjects& pageObjects, const CLineFragments& lines, int lineHeight)
        : extractedObjects(*pageObjects.GetExtractedObjects()),
          lines(lines),
          lineHeight(lineHeight),
          isDigitalPage(IsDigitalPage(*pageObjects.GetPageInfo())),
          pictures(CTableCellPicturesExtractor(&pageObjects).GetCellPictures(rect)) {}

    bool Has(const CSeparatorVariant& separator) const {
        // Pictures and shades are tested for separators of several kinds, the other two tests for
        // black ones only. IsBlack must come before isTextDecoration, which uses the black
        // separator without checking for it.
        return isInPicture(separator) || isInTexture(separator) ||
            (separator.IsBlack() &&
                (HasObjectContainingRect(extractedObjects.GetEnclosingObjects().GetMap(), separator.GetRect()) ||
                    isTextDecoration(separator)));
    }

private:
    const IExtractedObjects& extractedObjects;
    const CLineFragments& lines;
    const int lineHeight;
    const bool isDigitalPage;
    const Kst::CArray<CSRect> pictures;

    bool isInPicture(const CSeparatorVariant& separator) const {
        // On a digital page a separator with XInfo is kept even inside a picture. Pictures lower
        // than a line are ignored; with a line height of -1 none is too low.
        return !(isDigitalPage && separator.HasXInfo()) && std::ranges::any_of(pictures, [&](const CSRect& picture) {
            return picture.IncludesRect(separator.GetRect()) && picture.Height() >= lineHeight;
        });
    }

    // The edge or a row of dots of a shade.
    bool isInTexture(const CSeparatorVariant& separator) const {
        // Only gradients and horizontal dotted separators can be part of a shade; vertical dotted
        // ones pass.
        if (!separator.IsGradient() && !(separator.IsDotted() && !separator.IsVertical()))
            return false;
        auto areas = extractedObjects.GetTextureAreas().FindInRect<CTextureArea>(separator.GetRect());
        return std::ranges::any_of(areas, [&separator](const CTextureArea* area) {
            // More than half of the separator must lie in a single area; shares in several areas
            // are not added up.
            return 2 * GetObjectAreaInRect(*area, separator.GetRect()) > separator.GetRect().Area();
        });
    }

    // A horizontal rule that the source document calls an underline, or might, when it lies in a line.
    bool isTextDecoration(const CSeparatorVariant& separator) const {
        const CXObjectInfo* const info = separator.GetBlackSeparator()->GetXObjectInfo();
        if (separator.IsVertical() || info == nullptr)
            return false;
        for (int i = 0; i < info->Size(); i++) {
            const auto* const item = dynamic_cast<const CXVectorImageObjectInfo*>((*info)[i]);
            if (item == nullptr)
                continue;
            const int state = item->GetTextDecorationState();
            // State 1 is enough by itself, while -1 also needs a line that contains the whole
            // separator. Other states leave the decision to the remaining items.
            if (state == 1 || (state == -1 && HasObjectContainingRect(lines.GetMap(), separator.GetRect())))
                return true;
        }
        return false;
    }
};

// Adds white separators of the page between lines that stand near to each other, where only the words show that columns
// meet.
void addNarrowSeparators(const CSRect& rect, const IExtractedObjects& extractedObjects, CWhiteSeparators& separators) {
    auto candidates = extractedObjects.GetVertWhiteSeparators().FindInRect<CWhiteSeparator>(rect);
    for (const CWhiteSeparator* candidate : candidates) {
        const CSRect part = IntersectRects(candidate->GetRect(), rect);
        // A candidate may be cut at the top or bottom of the region but not at its sides. Accepted
        // ones join the set that is searched here, so a later candidate in the same place is
        // dropped.
        if (part.Width() == candidate->GetRect().Width() && separators.FindInRect<CWhiteSeparator>(part).IsEmpty())
            separators.AddObject(new CWhiteSeparator(part, true, candidate->GetQuality()));
    }
}

}

void CollectTableRegionSeparators(const CSRect& rect, Scrivo::IPageObjects& pageObjects, const CLineFragments& lines,
    int lineHeight, const CWhiteSeparators& whiteSeparators, Kst::CArray<CSeparatorVariant>& separators) {
    const IExtractedObjects& extractedObjects = *pageObjects.GetExtractedObjects();
    const CForeignSeparators foreignSeparators(rect, pageObjects, lines, lineHeight);
    Kst::CArray<CSeparatorVariant> candidates;
    // Horizontal separators are collected before vertical ones, and the filter keeps that order.
    for (const bool isVertical : {false, true})
        CollectSeparatorVariants(extractedObjects, rect, isVertical, {SK_Black, SK_Dotted, SK_Gradient}, candidates);
    for (const CSeparatorVariant& candidate : candidates) {
        if (!foreignSeparators.Has(candidate))
            separators.Add(candidate);
    }
    auto white = whiteSeparators.FindInRect<CWhiteSeparator>(rect);
    for (const CWhiteSeparator* separator : white)
        separators.Add(separator);
}

Kst::CPtr<CWhiteSeparators> FindTableRegionWhiteSeparators(
    const CSRect& rect, Scrivo::IPageObjects& pageObjects, const CLineFragments& lines) {
    auto regionLines = lines.FindInRect<CLineFragment>(rect);
    // Without lines the result is an empty set, not null, and the separators of the page are not
    // consulted either.
    if (regionLines.IsEmpty())
        return new CWhiteSeparators;
    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<IWhiteSeparatorsParams> params = extraction->CreateWhiteSeparatorsParams();
    params->SetFlag(!IsDigitalPage(*pageObjects.GetPageInfo()));
    params->SetMinLength(MinWhiteSeparatorLength);
    const IExtractedObjects& extractedObjects = *pageObjects.GetExtractedObjects();
    const Kst::CPtr<CWhiteSeparators> separators =
        extraction->CreateSession(pageObjects.GetPageInfo())
            ->FindWhiteSeparators(regionLines, {}, extractedObjects.GetResolution(), params.Ptr());
    // Has to follow the search, because a separator of the page is added only where the search
    // found none.
    addNarrowSeparators(rect, extractedObjects, *separators);
    return separators;
}

}
