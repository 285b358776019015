#include "Finders/Pictures/Extraction/PicturesArea.h"

#include "Finders/Lines/SharedLines.h"
#include "Finders/Pictures/Extraction/PictureMeasures.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <ExtractedObjects.h>
#include <FuzzyInterval.h>
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageAreas.h>
#include <PageKind.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <SeparatorsBoxesBuildingParams.h>

namespace Folian {

namespace {

const CQuality MinParagraphBonus = 682;
const Kst::rational FrameDistance = 12; // points
const Kst::rational BoxDistance = 2;
const Kst::rational CornersDistance(3, 2);
const Kst::rational DigitalBoxDistance = 1;

// Rates a measure between a quarter of the usual one, below zero as above, and sixteen times as much.
CQuality rateMeasure(int value, int usual) {
    return FallingQuality(value, {4 * usual, 16 * usual}) * RisingQuality(value, {-(usual / 4), usual / 4});
}

CSRect grow(const CSRect& rect, int distance) {
    const auto limit = [](int side) { return std::clamp<int>(side, SHRT_MIN, SHRT_MAX); };
    return {limit(rect.Left - distance), limit(rect.Top - distance), limit(rect.Right + distance),
        limit(rect.Bottom + distance)};
}

// Whether a table or the like holds the separator over its whole thickness.
bool isOccupied(const CSeparatorVariant& separator, const Kst::CArray<CSRect>& occupiedRects) {
    const CSRect& rect = separator.GetRect();
    return std::ranges::any_of(occupiedRects, [&](const CSRect& occupied) {
        if (!DoRectsOverlap(occupied, rect))
            return false;
        return separator.IsVertical() ? occupied.Left <= rect.Left + 1 && rect.Right - 1 <= occupied.Right
                                      : occupied.Top <= rect.Top + 1 && rect.Bottom - 1 <= occupied.Bottom;
    });
}

}

const CSRect& CPicturesArea::CParagraph::GetRect() const {
    return Object->GetRect();
}

CPicturesArea::CPicturesArea(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects,
    const CParagraphs& paragraphObjects, const Kst::CArray<CSRect>& occupiedRects,
    const Kst::CArray<const CWordFragment*>& areaWords, int textHeight)
    : Region(region),
      Rect(region->GetBoundingRect()),
      PageObjects(pageObjects),
      ExtractedObjects(*pageObjects->GetExtractedObjects()),
      TextHeight(textHeight),
      IsDigital(IsDigitalPage(*pageObjects->GetPageInfo())),
      IsStrict(!HasIntricateLetters(pageObjects->GetPageInfo()->GetLanguageKind())),
      OccupiedRects(occupiedRects),
      QualityCalculator(*pageObjects, *region, textHeight),
      words(areaWords.Size()) {
    Kst::Check(textHeight != -1);
    for (const CWordFragment* word : areaWords) {
        if (HoldsWord(*word))
            words.AddObject(word);
    }
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphObjects)
        paragraphs.Add({paragraph, {}});
    if (pageObjects->GetTextLayer() != nullptr)
        collectXPictures();
}

CPicturesArea::~CPicturesArea() = default;

int CPicturesArea::ToPixels(int points) const {
    return ConvertPointsToPixels(points, ExtractedObjects.GetResolution());
}

bool CPicturesArea::HoldsWord(const CWordFragment& word) const {
    return Rect.IncludesRect(word.GetRect()) && (Region->IsRectangular() || IsObjectInsideRegion(word, *Region));
}

// Whether the rectangle may be a picture of the area. A single thing may reach around what has been cut out, as a vase
// that text flows around.
bool CPicturesArea::HoldsPicture(const CSRect& rect) const {
    if (Region->ContainsRect(rect))
        return true;
    return Rect.IncludesRect(rect) && words.HasAreaInRect(rect, [&rect](const CRectangularArea& word) {
        return 10 * IntersectRects(word.GetRect(), rect).Area() >= 9 * rect.Area();
    });
}

void CPicturesArea::CollectPageWords(const CSRect& rect, Kst::CArray<CWordFragment*>& found) const {
    ExtractedObjects.GetWordFragments().GetObjectsIntersectingRect(rect, found);
}

CQuality CPicturesArea::GetTextQuality(const CParagraph& paragraph) const {
    if (!paragraph.TextQuality.IsDefined())
        paragraph.TextQuality = rateByTextHeight(*paragraph.Object, calculateTextQuality(*paragraph.Object));
    return paragraph.TextQuality;
}

CQuality CPicturesArea::calculateTextQuality(const CParagraphDocumentModelObject& paragraph) const {
    const CQuality shapeQuality =
        IsDigital ? CQuality(CQuality::BestQuality) : QualityCalculator.CalculateParagraphQuality(paragraph);
    return (paragraph.GetQuality() | MinParagraphBonus) * shapeQuality * calculateFreeQuality(paragraph.GetRect());
}

// Rates how much of the rectangle is free of words that no line holds.
CQuality CPicturesArea::calculateFreeQuality(const CSRect& rect) const {
    CAreasList found;
    words.FindAreasInRect(rect, found);
    long long sum = 0;
    for (const CRectangularArea* area : found) {
        const auto& word = *static_cast<const CWordFragment*>(area);
        const long long common = IntersectRects(word.GetRect(), rect).Area();
        sum += word.HasFreeShape() ? (common + word.GetOwnRegion()->GetPixelCountInRect(rect)) / 2 : common;
    }
    return RateFall(sum, 0, rect.Area() / 4);
}

CQuality CPicturesArea::rateByTextHeight(const CParagraphDocumentModelObject& paragraph, CQuality quality) const {
    const int width = paragraph.GetRect().Width();
    const int height = paragraph.GetRect().Height();
    const int kernelHeight = paragraph.GetKernelHeight();
    const int interlineDistance = paragraph.GetInterlineDistance();
    quality = quality * RisingQuality(height, {TextHeight / 4, 3 * TextHeight / 4}) *
        RisingQuality(std::max(width, height), {TextHeight / 4, 5 * TextHeight / 4}) *
        rateMeasure(kernelHeight, TextHeight);
    return interlineDistance == -1 ? quality : quality * rateMeasure(interlineDistance, std::max(kernelHeight, 0));
}

void CPicturesArea::collectXPictures() {
    for (const CWordFragments* container :
        {&ExtractedObjects.GetWordFragments(), &ExtractedObjects.GetTextLayerWords()}) {
        auto found = container->FindInRect(Rect);
        for (const CWordFragment* word : found) {
            if (word->IsXPicture() && 10 * IntersectRects(word->GetRect(), Rect).Area() <= 9 * Rect.Area())
                xPictures.AddObject(word);
        }
    }
}

CPicturesEvidence::CPicturesEvidence(const CPicturesArea& area) {
    const IExtractedObjects& objects = area.ExtractedObjects;
    const CSRect surroundings = grow(area.Rect, area.TextHeight);
    const auto isNear = [&](const CSRect& rect) {
        return surroundings.IncludesRect(rect) && DoRectsOverlap(rect, area.Rect) && area.Region->IntersectsRect(rect);
    };

    Kst::CArray<CSeparatorVariant> separators;
    const auto addSeparators = [&](const auto& container) {
        for (const auto* separator : container) {
            const CSeparatorVariant variant(separator);
            if (isNear(separator->GetRect()) && !isOccupied(variant, area.OccupiedRects))
                separators.Add(variant);
        }
    };
    addSeparators(objects.GetHorzBlackSeparators());
    addSeparators(objects.GetVertBlackSeparators());
    addSeparators(objects.GetHorzDottedSeparators());
    addSeparators(objects.GetVertDottedSeparators());
    addSeparators(objects.GetHorzGradientSeparators());
    addSeparators(objects.GetVertGradientSeparators());
    buildBoxes(area, separators);
    for (const CSeparatorsBox& box : Boxes)
        BoxRects.Add(box.Rect);
    for (const CSeparatorVariant& separator : separators) {
        if (std::ranges::none_of(
                Boxes, [&separator](const CSeparatorsBox& box) { return box.HasSeparator(separator); }))
            FreeSeparators.Add(separator.GetRect());
    }

    for (const CInvertedZone* zone : objects.GetInvertedZones()) {
        if (isNear(zone->GetRect()))
            InvertedZones.Add(zone->GetRect());
    }
    auto textures = objects.GetTextureAreas().FindInRect(area.Rect);
    for (const CTextureArea* texture : textures) {
        if (area.Rect.IncludesRect(texture->GetRect()) && IsObjectInsideRegion(*texture, *area.Region))
            TextureAreas.Add(texture->GetRect());
    }
    for (const CPicturesArea::CParagraph& paragraph : area.GetParagraphs()) {
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph.Object->GetLines())
            ParagraphLines.Add(line->GetRect());
    }
    extractLines(area);
}

// Builds full frames, and the smaller boxes beside them.
void CPicturesEvidence::buildBoxes(const CPicturesArea& area, const Kst::CArray<CSeparatorVariant>& separators) {
    CSeparatorsBoxesBuilder builder(area.Region.Ptr(), area.ExtractedObjects.GetResolution(), {}, {});
    for (const CSeparatorVariant& separator : separators)
        builder.AddSeparatorVariant(separator);
    builder.GetParams().SetSeparatorsDistance(FrameDistance);
    builder.GetParams().SetOpenBoxesAllowed(true);
    builder.BuildBoxes(Boxes, nullptr);
    RemoveIf(Boxes, [](const CSeparatorsBox& box) { return box.GetSidesCount() < 4; });

    builder.GetParams().SetSeparatorsDistance(area.IsDigital ? DigitalBoxDistance : BoxDistance);
    builder.GetParams().SetCornersDistance(area.IsDigital ? DigitalBoxDistance : CornersDistance);
    builder.GetParams().SetBuiltFromCorners(true);
    Kst::CArray<CSeparatorsBox> others;
    builder.BuildBoxes(others, nullptr);
    const int framesCount = Boxes.Size();
    for (const CSeparatorsBox& box : others) {
        if (std::none_of(Boxes.begin(), Boxes.begin() + framesCount,
                [&box](const CSeparatorsBox& frame) { return DoRectsOverlap(box.Rect, frame.Rect); }))
            Boxes.Add(box);
    }
}

void CPicturesEvidence::extractLines(const CPicturesArea& area) {
    CWords words;
    area.CollectPageWords(area.Rect, words);
    RemoveIf(words, [&area](const CWordFragment* word) { return !area.HoldsWord(*word); });
    CAreas obstacles;
    for (const CSeparatorsBox& box : Boxes) {
        if (!area.Region->ContainsRect(box.Rect))
            continue;
        for (const CSeparatorsBoxSide* side :
            {&box.GetLeftSide(), &box.GetTopSide(), &box.GetRightSide(), &box.GetBottomSide()}) {
            for (const CSeparatorVariant& separator : side->Separators)
                obstacles.Add(separator.GetRectangularArea());
        }
    }
    Scrivo::IPageInfo* const pageInfo = area.PageObjects->GetPageInfo();
    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(pageInfo->GetLanguageKind());
    params->SetFlagA(true);
    Lines = BuildSharedLines(
        *extraction, pageInfo, words, obstacles, area.PageObjects->GetExtractedObjects(), params.Ptr());
    Kst::Check(Lines != nullptr);
}

void CPicturesEvidence::CollectLines(const CSRect& rect, Kst::CArray<const CLineFragment*>& found) const {
    Lines->GetObjectsIntersectingRect(rect, found);
}

Kst::CArray<CSRect> CPicturesEvidence::GetDrawnRects() const {
    Kst::CArray<CSRect> rects = InvertedZones;
    rects.Append(BoxRects);
    rects.Append(FreeSeparators);
    return rects;
}

}
