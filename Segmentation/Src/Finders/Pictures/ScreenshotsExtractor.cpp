/*
 * Turns the window pictures found in a region into finished screenshot objects with their buttons,
 * callouts and, on request, text. The constructor analyses the region once, and both ways of
 * extraction work from that shared state. Extract lets screenshots in the same rows compete,
 * completes the winners and filters them by quality twice. ExtractOne completes just the largest
 * candidate and neither compares rows nor checks quality. Callouts are sought only when the set of
 * screenshots is settled, as they are attached to its members.
 */
#include "Finders/Pictures/ScreenshotsExtractor.h"

#include "Finders/Pictures/PictureTextFetcher.h"
#include "Finders/Pictures/Screenshots/CalloutsFinder.h"
#include "Finders/Pictures/Screenshots/ScreenshotButtonsFinder.h"
#include "Finders/Pictures/Screenshots/ScreenshotCandidatesFinder.h"
#include "Finders/Pictures/Screenshots/ScreenshotMeasures.h"
#include "Finders/Pictures/Screenshots/ScreenshotOutlines.h"
#include "Finders/Pictures/Screenshots/ScreenshotsArea.h"
#include "Finders/Pictures/Screenshots/ScreenshotsComparison.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Text/UnconstrainedText.h"
#include <algorithm>
#include <ArrayTools.h>
#include <IntervalTools.h>

namespace Folian {

namespace {

constexpr int MaxCommonHeight = 4; // text heights that two screenshots may share

void removeWeakScreenshots(CQuality minQuality, CScreenshotsExtractor::CScreenshots& screenshots) {
    RemoveIf(screenshots, [minQuality](const auto& screenshot) { return screenshot->GetQuality() < minQuality; });
}

}

// The fields are built in the order of their declaration, and the later ones take the earlier ones
// as arguments. Moving Area or Outlines down would hand unbuilt objects to the finders.
struct CScreenshotsExtractor::CSearch {
    CSearch(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects, int textHeight)
        : Area(region, pageObjects, textHeight),
          Outlines(Area),
          Boxes(CScreenshotBoxesFinder(Area, Outlines).Find()),
          ButtonsFinder(Area, Outlines) {}

    const CScreenshotsArea Area;
    const CScreenshotOutlines Outlines;
    CScreenshotBoxes Boxes;
    const CScreenshotButtonsFinder ButtonsFinder;

    void FindCandidates(CScreenshots& screenshots) {
        CScreenshotCandidatesFinder(Area, Outlines, Boxes).Find(screenshots);
    }
};

CScreenshotsExtractor::CScreenshotsExtractor(
    const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, int textHeight)
    : search(new CSearch(area, pageObjects, textHeight)) {
}

CScreenshotsExtractor::~CScreenshotsExtractor() = default;

void CScreenshotsExtractor::CreateCache() {
    CreateScreenshotLevelsCache();
}

void CScreenshotsExtractor::DestroyCache() {
    DestroyScreenshotLevelsCache();
}

void CScreenshotsExtractor::Extract(CQuality minQuality, CScreenshots& screenshots) {
    search->FindCandidates(screenshots);
    resolveOverlaps(screenshots);
    for (const Kst::CPtr<CScreenshotDocumentModelObject>& screenshot : screenshots)
        search->ButtonsFinder.FindButtons(*screenshot);
    // This pass comes before the callouts, so that a screenshot about to be dropped cannot claim
    // any.
    removeWeakScreenshots(minQuality, screenshots);
    attachCallouts(screenshots);
    if (isTextFetched) {
        for (const Kst::CPtr<CScreenshotDocumentModelObject>& screenshot : screenshots)
            fetchText(*screenshot);
    }
    // Callouts and text may have been added since the first pass, so the finished screenshots must
    // reach the quality again.
    removeWeakScreenshots(minQuality, screenshots);
}

Kst::CPtr<CScreenshotDocumentModelObject> CScreenshotsExtractor::ExtractOne() {
    CScreenshots candidates;
    search->FindCandidates(candidates);
    if (candidates.IsEmpty())
        return nullptr;
    // max_element needs the check for emptiness above. The winner goes into an array of its own
    // because attachCallouts takes an array, and so no other candidate competes for the callouts.
    CScreenshots largest{*std::ranges::max_element(
        candidates, [](const auto& a, const auto& b) { return a->GetRect().Area() < b->GetRect().Area(); })};
    search->ButtonsFinder.FindButtons(*largest.First());
    attachCallouts(largest);
    if (isTextFetched)
        fetchText(*largest.First());
    return largest.First();
}

// Leaves the better one of two screenshots that share too many rows.
void CScreenshotsExtractor::resolveOverlaps(CScreenshots& screenshots) const {
    // Both loops run backwards, so deleting at j moves only screenshots that were already compared
    // with i. After i itself is deleted the inner loop must stop, as that index now holds another
    // screenshot.
    for (int i = screenshots.Size() - 1; i >= 0; i--) {
        for (int j = screenshots.Size() - 1; j > i; j--) {
            const CSRect& a = screenshots[i]->GetRect();
            const CSRect& b = screenshots[j]->GetRect();
            // Only rows count, so windows side by side compete too. With heights of 200 and 400
            // and a text height of 20 the limit is min(50, 80) = 50 common rows; with 600 and 800
            // it is min(150, 80) = 80.
            if (GetCommonLength({a.Top, a.Bottom}, {b.Top, b.Bottom}) <=
                std::min(std::min(a.Height(), b.Height()) / 4, MaxCommonHeight * search->Area.TextHeight))
                continue;
            if (!IsScreenshotPreferred(search->Area, *screenshots[i], *screenshots[j])) {
                screenshots.DeleteAt(i);
                break;
            }
            screenshots.DeleteAt(j);
        }
    }
}

void CScreenshotsExtractor::attachCallouts(CScreenshots& screenshots) const {
    Kst::CPointerArray<CScreenshotCallouts> callouts;
    CCalloutsFinder(search->Area, search->Boxes.Closed, screenshots).Find(callouts);
    for (CScreenshotCallouts* found : callouts) {
        for (const CAdditionalTextBlock* text : found->Texts) {
            found->Screenshot->AddInnerObject(
                CUnconstrainedText::CreateFromAdditionalTextBlock(*text, false, search->Area.PageObjects.Ptr()).Ptr());
        }
        // The screenshot takes one list of connectors, so both kinds are joined before the list is
        // moved into it.
        found->LabelConnectors.Append(found->Connectors);
        found->Screenshot->SetCalloutConnectors(std::move(found->LabelConnectors));
        found->Screenshot->UpdateProperties();
    }
}

void CScreenshotsExtractor::fetchText(CScreenshotDocumentModelObject& screenshot) const {
    // The region is copied because the cut to the screenshot's rectangle would otherwise shrink
    // the shared area for the screenshots that follow.
    const Kst::CPtr<Image::IRegion> region = search->Area.Region->Copy();
    region->IntersectRect(screenshot.GetScreenshotRect());
    Scrivo::IPageObjects* const pageObjects = search->Area.PageObjects.Ptr();
    CPictureTextFetcher fetcher(region.Ptr(), pageObjects);
    fetcher.CollectLines(search->Area.GetLines());
    Kst::CArray<Kst::CPtr<CUnconstrainedText>> texts;
    fetcher.FetchText(true, texts);
    for (const Kst::CPtr<CUnconstrainedText>& text : texts)
        screenshot.AddTextObject(text.Ptr());
    screenshot.UpdateProperties();
}

}
