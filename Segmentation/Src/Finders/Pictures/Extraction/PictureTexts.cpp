#include "Finders/Pictures/Extraction/PictureTexts.h"

#include "Finders/Pictures/InvertedParts.h"
#include "Finders/Pictures/PictureTextFetcher.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageAreas.h>
#include <RectObjects.h>
#include <RegionTools.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr int MinHoles = 32; // of a large word
const CQuality MinSeparatorQuality = 128;
constexpr int MinEdgeStrength = 40;

bool hasLargeWord(const CPicturesArea& area, const CSRect& rect) {
    return area.GetWords().HasAreaInRect(rect, [&area](const CRectangularArea& found) {
        const auto& word = static_cast<const CWordFragment&>(found);
        const int width = word.GetRect().Width();
        const int height = word.GetRect().Height();
        return word.GetRasterInfo() != nullptr && std::min(width, height) > area.TextHeight &&
            std::max(width, height) > 4 * area.TextHeight && word.GetRasterInfo()->Holes > MinHoles;
    });
}

Kst::CPtr<CLineFragments> extractLines(const CWords& words, Scrivo::IPageObjects& page, int textHeight) {
    const IExtractedObjects& objects = *page.GetExtractedObjects();
    const CSRect rect = objects.GetPageRect();
    CAreas obstacles;
    CollectAreasIntersectingRect(objects.GetVertBlackSeparators().GetMap(), rect, obstacles);
    auto edges = objects.GetVertGradientSeparators().FindInRect(rect);
    for (const CGradientSeparator* edge : edges) {
        if (edge->GetQuality() > MinSeparatorQuality || edge->GetStrength() > MinEdgeStrength)
            obstacles.Add(edge);
    }
    auto gaps = objects.GetVertWhiteSeparators().FindInRect(rect);
    for (const CWhiteSeparator* gap : gaps) {
        if (gap->GetQuality() > MinSeparatorQuality)
            obstacles.Add(gap);
    }
    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<ILinesExtractionParams> params =
        extraction->CreateParameters(page.GetPageInfo()->GetLanguageKind());
    params->SetMaxWordGap(1);
    params->SetTextHeight(textHeight);
    return extraction->CreateSession(page.GetPageInfo())
        ->BuildLines(words, obstacles, page.GetExtractedObjects(), params.Ptr());
}

void fetchLightTexts(
    const CPicturesArea& area, const CSRect& pictureRect, Kst::CArray<Kst::CPtr<CUnconstrainedText>>& texts) {
    Scrivo::IPageObjects& page = *area.PageObjects;
    Kst::CRect rect = pictureRect;
    const Kst::CPtr<Image::IRegion> areaRegion = area.Region->Copy();
    page.ConvertRegionToImagePrepare(*areaRegion);
    page.ConvertRegionToImage(*areaRegion);
    page.ConvertRectToImagePrepare(rect);
    page.ConvertRectToImage(rect);
    const Kst::CPtr<Image::IRegion> region = CreateRegion(rect);
    region->Intersect(*areaRegion);
    region->Intersect(*page.GetRegion());
    if (region->IsEmpty())
        return;
    const Kst::CPtr<Scrivo::IPageObjects> lightPage = GetInvertedPart(page, *region);
    lightPage->ConvertRectFromImage(rect);
    lightPage->ConvertRectFromImageFinish(rect);

    CWords words;
    for (CWordFragment* word : lightPage->GetExtractedObjects()->GetWordFragments()) {
        if (!word->IsInverted() && CSRect(rect).IncludesRect(word->GetRect()))
            words.Add(word);
    }
    const Kst::CPtr<CLineFragments> lines = extractLines(words, *lightPage, area.TextHeight);
    CPictureTextFetcher fetcher(CreateRegion(rect).Ptr(), lightPage.Ptr());
    fetcher.CollectLines(*lines);
    Kst::CArray<Kst::CPtr<CUnconstrainedText>> found;
    fetcher.FetchText(true, found);
    for (const Kst::CPtr<CUnconstrainedText>& text : found) {
        text->ConvertCoordinates(*lightPage, page);
        text->SetInverted(true);
        texts.Add(text);
    }
}

}

void FetchPictureTexts(const CPicturesArea& area, const CPicturesEvidence& evidence, CPictureCandidate& candidate) {
    const Kst::CPtr<Image::IRegion> region = area.Region->Copy();
    region->IntersectRect(candidate.Rect);
    CPictureTextFetcher fetcher(region.Ptr(), area.PageObjects.Ptr());
    const bool isLarge = hasLargeWord(area, candidate.Rect);
    if (isLarge) {
        auto lines = evidence.Lines->FindInRect<CLineFragment>(candidate.Rect);
        RemoveIf(lines, [](const CLineFragment* line) { return line->IsInverted(); });
        fetcher.SetLines(lines);
    } else {
        fetcher.CollectLines(*evidence.Lines);
    }
    fetcher.FetchText(true, candidate.Texts);
    if (isLarge)
        fetchLightTexts(area, candidate.Rect, candidate.Texts);
}

}
