/*
 * Takes pictures and the like at the sides of a form out of its area, and reads such a piece as a
 * layout of its own. CutOutSideIncuts gathers candidates from the finder and from source pictures,
 * settles their side, and subtracts the picture-like ones from AreaRegion. The accepted ones are
 * stored in page.Incuts with a null result, while ReadSideIncut works on the context and one incut
 * alone.
 */
#include "Models/KeyValue/KeyValueIncuts.h"

#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/TextColumns/TextColumnIncutsFinder.h"
#include "Models/Wrappers/InvertedLayoutDocumentModelGenerator.h"
#include <algorithm>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

constexpr unsigned IncutPasses = 0x7F; // separators, frames and inverted zones
constexpr CQuality MaxObjectQuality = 127; // above, it may be text

long long measureTextInStrip(const CKeyValuePage& page, const CSRect& strip, int minSize) {
    auto words = page.ExtractedObjects.GetWordFragments().FindInRect(strip);
    long long area = 0;
    for (const CWordFragment* word : words) {
        const CSRect& rect = word->GetRect();
        // Specks whose longer side is below minSize are no text. Of the other words just the part
        // inside the strip counts.
        if (std::max(rect.Width(), rect.Height()) >= minSize)
            area += IntersectRects(rect, strip).Area();
    }
    return area;
}

// Adds the pictures of the source document in the rows of other incuts.
void addPictureIncuts(const CKeyValuePage& page, Kst::CArray<CTextColumnIncut>& incuts) {
    const CSRect& areaRect = page.Context.GetAnalysedAreaRect();
    auto words = page.ExtractedObjects.GetWordFragments().FindInRect<CWordFragment>(page.AreaRect);
    for (CWordFragment* word : words) {
        // The list grows during the loop, so a picture added here can bring in a later one beside
        // it. With no incuts at the start, nothing is added.
        const bool isBesideIncut = std::ranges::any_of(
            incuts, [&](const CTextColumnIncut& incut) { return OverlapVertically(incut.GetRect(), word->GetRect()); });
        if (!isBesideIncut || !word->IsXPicture() || !areaRect.IncludesRect(word->GetRect()) ||
            !IsObjectInsideRegion(*word, page.AnalysedArea))
            continue;
        // One pixel of margin is taken, unless it would leave the area; then the bare rectangle
        // has to do.
        CSRect rect = InflatedRect(word->GetRect(), 1);
        if (!areaRect.IncludesRect(rect) || !page.AnalysedArea.ContainsRect(rect))
            rect = word->GetRect();
        CTextColumnIncut incut;
        incut.SetRect(rect);
        incut.SetWidth(rect.Width());
        incut.AddSource(IS_RasterImageFragment);
        // This flag lets isPictureLike accept the incut without looking at the words in it.
        incut.SetSingleObject(true);
        incut.SetObject(word);
        incuts.Add(incut);
    }
}

// Turns the incut to the side on which the text of the form does not stand.
void correctSide(const CKeyValuePage& page, int textHeight, CTextColumnIncut& incut) {
    const CSRect& areaRect = page.Context.GetAnalysedAreaRect();
    const CSRect& rect = incut.GetRect();
    const int margin = textHeight / 2;
    const int top = rect.Top - margin;
    const int bottom = rect.Bottom + margin;
    // The maximum keeps the strip from turning inside out when the incut reaches beyond the area.
    const long long leftText =
        measureTextInStrip(page, CSRect(areaRect.Left, top, std::max(areaRect.Left, rect.Left), bottom), margin);
    const long long rightText =
        measureTextInStrip(page, CSRect(rect.Right, top, std::max(rect.Right, areaRect.Right), bottom), margin);
    // About the square of the text height: for 20 the margin is 10 and the noise 400.
    const long long noise = 4LL * margin * margin;
    // Text on both sides or on neither tells nothing, so the incut keeps the side it came with.
    if ((leftText > noise) == (rightText > noise))
        return;
    // The lead must exceed the noise as well. With noise 400, 5000 at the left against 300 turns
    // the incut right, but 500 against 300 changes nothing.
    if (leftText > noise + rightText)
        incut.SetRight(true);
    else if (rightText > noise + leftText)
        incut.SetLeft(true);
}

// Whether the incut is a picture or looks like one: only these are set in. Framed text may as well be a part of the
// form.
bool isPictureLike(const CKeyValuePage& page, const CTextColumnIncut& incut, int textHeight) {
    if (incut.IsSingleObject())
        return true;
    const CSRect& rect = incut.GetRect();
    const CSRect surroundings = InflatedRect(rect, textHeight);
    auto words = page.ExtractedObjects.GetWordFragments().FindInRect(rect);
    // One object has to fill more than three quarters of the incut and stick out by no more than
    // the text height. For an incut of 100 by 80 that is an overlap above 6000 pixels.
    return std::ranges::any_of(words, [&](const CWordFragment* word) {
        return surroundings.IncludesRect(word->GetRect()) &&
            IntersectRects(word->GetRect(), rect).Area() > rect.Area() * 3 / 4 &&
            (word->GetQuality() <= MaxObjectQuality || word->IsXPicture());
    });
}

}

void CutOutSideIncuts(CKeyValuePage& page) {
    // Has to run before MeasureColumns, which sets LineHeight: the lines are built from
    // AreaRegion, and those of the incuts should not be measured with the form.
    Kst::Check(page.LineHeight == -1);
    const CDocumentModelContext& context = page.Context;
    const int measuredHeight = context.GetRxycPage()->GetRootBlock().GetTextHeight();
    // Without a measured text height, 8 points are assumed.
    const int textHeight = measuredHeight == -1 ? page.ToPixels(8) : measuredHeight;

    CTextColumnIncutsFinder finder(&page.AnalysedArea, &page.PageObjects, context.GetRecognizer(),
        page.PageObjects.GetTextLayer() != nullptr, page.IsDigital, context.HasAnalysisFlag(AF_VerticallyMirroredImage),
        *context.GetRxycPage());
    finder.SetOptions(IncutPasses);
    Kst::CArray<CTextColumnIncut> incuts;
    finder.FindIncutsWithLineHeight(textHeight, incuts);
    addPictureIncuts(page, incuts);

    for (CTextColumnIncut& incut : incuts) {
        correctSide(page, textHeight, incut);
        // Asked after correctSide, because an incut may get its side just there. One without a
        // side stays in the form.
        if (!(incut.IsLeft() || incut.IsRight()) || !isPictureLike(page, incut, textHeight))
            continue;
        page.Incuts.Add({incut, nullptr});
        // The cut runs on to the edge, so no strip is left between the incut and the side of the
        // page. The rows above and below it stay in the region.
        CSRect rect = incut.GetRect();
        if (incut.IsLeft())
            rect.Left = 0;
        else
            rect.Right = static_cast<short>(context.GetAnalysedAreaRect().Right + 1);
        page.AreaRegion->SubtractRect(rect);
    }
    // The rectangle shrinks just where whole rows or columns at its border are gone. Beside an
    // incut it may still cover removed parts, so later code has to ask AreaRegion as well.
    page.AreaRect.IntersectRect(CSRect(page.AreaRegion->GetBoundingRect()));
}

Kst::CPtr<CDocumentModelInstance> ReadSideIncut(const CDocumentModelContext& context, const CTextColumnIncut& incut) {
    const Kst::CPtr<Image::IRegion> region = IntersectRegions(*context.GetAnalysedArea(), *incut.GetRegion());
    if (region->IsEmpty())
        return nullptr;
    // The changes go into a copy, so the context of the form keeps its own area, models and flags.
    CDocumentModelContext incutContext = context;
    incutContext.SetAnalysedArea(region.Ptr());
    incutContext.SetRequestedModels(NestedModelsMask);
    // Keeps the nested reading from searching for incuts inside the incut.
    incutContext.AddAnalysisFlags(AF_ProhibitIncuts | AF_IsIncut);
    const Kst::CPtr<COrDocumentModelGenerator> generator =
        MakeLayoutGenerator(incut.KeepsOwnEdge(), context.GetRxycPage());
    generator->EnsurePrepared(incutContext);
    return generator->GetNextInstance(CQuality::WorstQuality);
}

}
