/*
 * Decides whether an inverted zone is dark matter from the edge of the scan. A zone around a
 * speckled kernel is noise at once; otherwise it has to run along a side of the page, and inverted
 * text of sufficient quality saves it. The lines of the context are asked first. For tall zones at
 * the left or right, in languages other than CJK, lines are built anew from the words inside the
 * zone.
 */
#include "Finders/Shadows/NoiseInvertedZoneTester.h"

#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <RasterInfo.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

constexpr int MaxSpecksInDocument = 20000;
const CQuality MaxNoiseTextQuality = 512;

}

// The text height is copied here while the context stays a reference. The context must therefore
// outlive the tester, and a later change of its text height does not reach the copy.
CNoiseInvertedZoneTester::CNoiseInvertedZoneTester(
    const Scrivo::IPageObjects& pageObjects, const CShadowContextObjects& contextObjects)
    : extractedObjects(*pageObjects.GetExtractedObjects()),
      pageInfo(*pageObjects.GetPageInfo()),
      pageRect(extractedObjects.GetPageRect()),
      contextObjects(contextObjects),
      textHeight(contextObjects.TextHeight) {
}

bool CNoiseInvertedZoneTester::IsNoise(const CInvertedZone& zone) const {
    if (isAroundSpeckledKernel(zone))
        return true;
    const CSRect& rect = zone.GetRect();
    if (!isAlongPageSide(zone) || hasInvertedText(*contextObjects.HorizontalLines, rect) ||
        hasInvertedText(*contextObjects.VerticalLines, rect))
        return false;

    // Text of the facing page may be read from top to bottom there.
    const bool isAtLeftOrRight = rect.Left <= textHeight || std::abs(pageRect.Right - rect.Right) <= textHeight;
    // Answers without building lines. A zone 100 wide and 200 high ends here; from a height of 201
    // on its words are joined to lines.
    if (!isAtLeftOrRight || rect.Height() <= 2 * rect.Width() || IsCjkLanguageKind(pageInfo.GetLanguageKind()))
        return true;
    const Kst::CPtr<CLineFragments> lines = buildZoneLines(zone);
    return lines == nullptr || !hasInvertedText(*lines, rect);
}

// Whether everything outside of the text has turned to black and specks.
bool CNoiseInvertedZoneTester::isAroundSpeckledKernel(const CInvertedZone& zone) const {
    const CSRect& kernelRect = contextObjects.TextKernel->Rect;
    const Kst::CPtr<const Image::IRegion> region = zone.GetRegion();
    // The zone must reach beyond the kernel and yet leave some of it free. One that covers the
    // kernel completely is not around it.
    if (!zone.GetRect().IncludesRect(kernelRect) || kernelRect.IncludesRect(CSRect(region->GetBoundingRect())) ||
        region->ContainsRect(kernelRect))
        return false;
    auto components = extractedObjects.GetRasterComponents().FindInRect(zone.GetRect());
    // The count for the whole rectangle is an upper bound for the count in the region, so a page
    // with few components is settled without testing each of them.
    return components.Size() > MaxSpecksInDocument &&
        std::ranges::count_if(components, [&](const CRasterComponent* component) {
            return region->IntersectsRect(component->GetRect());
        }) > MaxSpecksInDocument;
}

// Whether the zone is at least half as long as a side of the page, and close to it nearly all along.
bool CNoiseInvertedZoneTester::isAlongPageSide(const CInvertedZone& zone) const {
    const CSRect& rect = zone.GetRect();
    // Left and top serve as distances as they stand, which holds for a page rectangle that begins
    // at 0.
    const int left = rect.Left;
    const int top = rect.Top;
    const int right = std::abs(pageRect.Right - rect.Right);
    const int bottom = std::abs(pageRect.Bottom - rect.Bottom);
    const bool isAtLeftOrRight = left <= textHeight || right <= textHeight;
    const bool isAtTopOrBottom = top <= textHeight || bottom <= textHeight;
    const bool isWide = rect.Width() > rect.Height();
    const bool isTall = rect.Height() > rect.Width();
    if (!isAtLeftOrRight && !isAtTopOrBottom)
        return false;
    if (isWide && (!isAtTopOrBottom || 2 * rect.Width() < pageRect.Width()))
        return false;
    if (isTall && (!isAtLeftOrRight || 2 * rect.Height() < pageRect.Height()))
        return false;

    // A copy, because Transpose below changes the region itself.
    const Kst::CPtr<Image::IRegion> region = zone.GetRegion()->Copy();
    Kst::Check(CSRect(pageRect).IncludesRect(CSRect(region->GetBoundingRect())));
    // At most a fifth of the rows may lie away from the side: 200 for a height of 1000.
    if (isTall)
        return 5 * countRowsAwayFromSide(*region, left < right, pageRect.Right) <= rect.Height();
    // Turns columns into rows, so that the same counting serves for top and bottom.
    region->Transpose();
    return 5 * countRowsAwayFromSide(*region, top < bottom, pageRect.Bottom) <= rect.Width();
}

int CNoiseInvertedZoneTester::countRowsAwayFromSide(const Image::IRegion& region, bool isNearSide, int farSide) const {
    const Kst::CRect bounds = region.GetBoundingRect();
    int count = 0;
    for (int y = bounds.Top; y < bounds.Bottom; y++) {
        const Image::CRleRun* run = region.GetRowRuns(y);
        // A row without runs holds just the end mark. It does not count as away from the side.
        if (run->Start == Image::RleRowEnd.Start)
            continue;
        int distance = run->Start;
        if (!isNearSide) {
            // Goes on to the last run, whose end is the nearest to the far side. With farSide at
            // 2400 and an end at 2350 the distance is 50.
            while (run[1].Start != Image::RleRowEnd.Start)
                run++;
            distance = farSide - run->End;
        }
        count += distance > textHeight;
    }
    return count;
}

bool CNoiseInvertedZoneTester::hasInvertedText(const CLineFragments& lines, const CSRect& rect) const {
    auto found = lines.FindInRect(rect);
    return std::ranges::any_of(found,
        [](const CLineFragment* line) { return line->IsInverted() && line->GetTextQuality() > MaxNoiseTextQuality; });
}

// Joins the inverted words inside to lines. Null without any.
Kst::CPtr<CLineFragments> CNoiseInvertedZoneTester::buildZoneLines(const CInvertedZone& zone) const {
    const Kst::CPtr<Image::IRegion> region = zone.GetRegion();
    auto candidates = extractedObjects.GetRegionWordFragments(*region)->FindInRect<CWordFragment>(zone.GetRect());
    CWords words;
    for (CWordFragment* const word : candidates) {
        // The word must lie in the region too, not just in the rectangle, since the region may
        // leave parts of its rectangle free.
        if (word->IsInverted() && zone.GetRect().IncludesRect(word->GetRect()) && IsObjectInsideRegion(*word, *region))
            words.Add(word);
    }
    if (words.IsEmpty())
        return nullptr;
    return BuildShadowLines(words, {}, extractedObjects, pageInfo,
        {.B = !IsRichDiacriticsLanguageKind(pageInfo.GetLanguageKind()), .OptionB = false});
}

}
