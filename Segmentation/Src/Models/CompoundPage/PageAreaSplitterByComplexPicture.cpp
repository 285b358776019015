#include "PageAreaSplitterByComplexPicture.h"

#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/ComplexPictures/ComplexPictureSectionCreator.h"
#include "Models/Framework/LayoutDocumentModelGenerator.h"
#include "PageAreaAnalyzer.h"
#include <algorithm>
#include <Errors.h>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RegionTools.h>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

constexpr CQuality MinPictureQuality = 563;
constexpr CQuality SectionsSplitQuality = 870;
constexpr CQuality PictureWordsSplitQuality = 1013;
constexpr CQuality MinCandidateQuality = 512;

constexpr unsigned SectionModels = GetModelsMask(DM_InvertedModel, DM_SingleColumnModel, DM_ExhaustiveSingleColumnModel,
    DM_MultyColumnModel, DM_OnePictureModel, DM_EmptyPageModel, DM_ComplexPicturesModel);

bool isPicture(const CDocumentModelInstance& instance) {
    if (instance.GetModel() == DM_ComplexPicturesModel || instance.GetModel() == DM_OnePictureModel)
        return true;
    const auto* const column = dynamic_cast<const CSingleColumnDocumentModelInstance*>(&instance);
    if (column == nullptr || column->GetTextColumn().GetObjects().Size() != 1)
        return false;
    const TDocumentModelObjectType type = column->GetTextColumn().GetObjects()[0]->GetType();
    return type == MOT_Picture || type == MOT_Screenshot;
}

Kst::CArray<const CPageAreaObject*> getPictureWords(const CPageArea& area, const CSRect& rect) {
    Kst::CArray<const CPageAreaObject*> words;
    area.GetObjectsContainer().GetObjects(CPageAreaObjectRequest(1u << PAOT_WordFragment, rect), words);
    return words;
}

Kst::CPtr<Image::IRegion> uniteInArea(const Kst::CArray<const CPageAreaObject*>& objects, const CPageArea& area) {
    const Kst::CPtr<Image::IRegion> region = CreateRegion();
    for (const CPageAreaObject* object : objects)
        region->Unite(*object->GetRegion());
    region->Intersect(area.GetRegion());
    return region;
}

}

bool CPageAreaSplitterByComplexPicture::Split(CPageArea& area) const {
    return context.IsDigitalPage() ? splitByPictureWords(area) : splitBySections(area);
}

bool CPageAreaSplitterByComplexPicture::readAsPicture(CPageArea& area) const {
    if (area.GetParent() == nullptr ||
        !CPageAreaAnalyzer(context).AnalyzeArea(area, GetModelsMask(DM_ComplexPicturesModel)))
        return false;
    area.SetAnalysisState(PAAS_Analysed);
    return true;
}

bool CPageAreaSplitterByComplexPicture::splitBySections(CPageArea& area) const {
    Kst::CArray<const CRectangularObject*> seeds;
    area.GetObjectsContainer().GetRectangularObjects(area.GetRect(), seeds);
    if (seeds.IsEmpty())
        return false;
    Kst::CArray<CSRect> pictures;
    for (const CRectangularObject* seed : seeds)
        pictures.Add(seed->GetRect());
    constexpr unsigned ObstacleKinds = 1u << PAOT_LineFragment | 1u << PAOT_Table | 1u << PAOT_SeparatorsBox;
    Kst::CArray<const CPageAreaObject*> objects;
    area.GetObjectsContainer().GetObjects(
        CPageAreaObjectRequest::WithoutSpecks(ObstacleKinds, area.GetRect(), area.GetResolution()), objects);
    Kst::CArray<CSRect> obstacles;
    for (const CPageAreaObject* object : objects)
        obstacles.Add(object->GetRect());

    CComplexPictureSectionCreator creator(
        area.GetRegion(), context.GetPageObjects()->GetExtractedObjects(), coverage, pictures, obstacles);
    creator.CreateSections();
    if (creator.GetSectionCount() <= 1)
        return readAsPicture(area);
    struct CReadPicture {
        Kst::CPtr<Image::IRegion> Region;
        Kst::CPtr<CDocumentModelInstance> Instance;
    };
    Kst::CArray<CReadPicture> readPictures;
    for (int i = 0; i < creator.GetSectionCount(); i++) {
        if (!creator.GetSection(i).IsActive)
            continue;
        const Kst::CPtr<Image::IRegion> region = creator.GetSection(i).Region;
        const Kst::CPtr<CDocumentModelInstance> instance = readSection(*region);
        if (instance != nullptr && isPicture(*instance))
            readPictures.Add({region, instance});
        else
            creator.DeactivateSection(i);
    }
    if (readPictures.IsEmpty())
        return false;
    creator.MergeInactiveSections();
    if (creator.GetSectionCount() < 2)
        return false;
    for (int i = 0; i < creator.GetSectionCount(); i++) {
        const CComplexPictureSection& section = creator.GetSection(i);
        CPageArea* const part = new CPageArea(section.Region.Ptr(), area.GetResolution());
        area.AppendChild(part);
        if (!section.IsActive)
            continue;
        const CReadPicture* const picture = std::ranges::find_if(readPictures,
            [&section](const CReadPicture& candidate) { return candidate.Region->Equals(*section.Region); });
        Kst::Check(picture != readPictures.end());
        part->SetModelInstance(picture->Instance.Ptr());
        part->SetAnalysisState(PAAS_Analysed);
    }
    area.SetSplitQuality(SectionsSplitQuality);
    return true;
}

Kst::CPtr<CDocumentModelInstance> CPageAreaSplitterByComplexPicture::readSection(const Image::IRegion& region) const {
    CDocumentModelContext sectionContext = context;
    sectionContext.SetAnalysedArea(&region);
    sectionContext.SetRequestedModels(context.GetRequestedModels() & SectionModels);
    const Kst::CPtr<CLayoutDocumentModelGenerator> generator =
        new CLayoutDocumentModelGenerator(sectionContext.GetRxycPage());
    generator->EnsurePrepared(sectionContext);
    return generator->GetNextInstance(MinPictureQuality);
}

// Splits the area at the pictures of the source document, which are words.
bool CPageAreaSplitterByComplexPicture::splitByPictureWords(CPageArea& area) const {
    if (area.GetParent() != nullptr && isInsidePictureWords(area))
        return readAsPicture(area);

    const std::int64_t pixels = area.GetRegion().GetArea();
    const auto getSizeQuality = [pixels](std::int64_t wordPixels) {
        return RisingQuality(Kst::rational(wordPixels), {pixels / 15, pixels / 7});
    };
    Kst::CArray<const CPageAreaObject*> pictures;
    for (const CPageAreaObject* word : getPictureWords(area, area.GetRect())) {
        if (getSizeQuality(word->GetRegion()->GetArea()) >= MinCandidateQuality &&
            calculateSidesQuality(area, word->GetRect()) >= MinCandidateQuality)
            pictures.Add(word);
    }
    if (pictures.IsEmpty() || !hasBlockOfSureWords())
        return false;

    CRegions parts, plainParts;
    uniteInArea(pictures, area)->GetComponents(parts, false);
    const Kst::CPtr<Image::IRegion> rest = area.GetRegion().Copy();
    for (const Kst::CPtr<Image::IRegion>& part : parts)
        rest->SubtractRegion(*part);
    if (!rest->IsEmpty())
        rest->GetComponents(plainParts, false);
    if (parts.Size() + plainParts.Size() < 2)
        return false; // would be the same area again
    parts.Append(plainParts);
    for (const Kst::CPtr<Image::IRegion>& part : parts)
        area.AppendChild(new CPageArea(part.Ptr(), area.GetResolution()));
    area.SetSplitQuality(PictureWordsSplitQuality);
    return true;
}

bool CPageAreaSplitterByComplexPicture::isInsidePictureWords(const CPageArea& area) const {
    CRegions parts;
    uniteInArea(getPictureWords(*area.GetRoot(), area.GetRect()), area)->GetComponents(parts, false);
    return std::ranges::any_of(
        parts, [&area](const Kst::CPtr<Image::IRegion>& part) { return part->ContainsRegion(area.GetRegion()); });
}

// Rates whether the sides of the picture that lie inside the area leave lines, tables and charts whole. Cutting one by
// up to a text height is a small fault.
CQuality CPageAreaSplitterByComplexPicture::calculateSidesQuality(const CPageArea& area, const CSRect& rect) const {
    constexpr unsigned Kinds = 1u << PAOT_LineFragment | 1u << PAOT_Table | 1u << PAOT_Chart;
    const CSRect& areaRect = area.GetRect();
    CQuality quality = CQuality::BestQuality;
    const auto rateSide = [&](bool isInside, bool isHorizontal, int position) {
        if (!isInside)
            return;
        const CSRect line = isHorizontal ? CSRect(rect.Left, position, rect.Right, position + 1)
                                         : CSRect(position, rect.Top, position + 1, rect.Bottom);
        Kst::CArray<const CPageAreaObject*> objects;
        area.GetObjectsContainer().GetObjects(CPageAreaObjectRequest(Kinds, line), objects);
        for (const CPageAreaObject* object : objects) {
            const CSRect& objectRect = object->GetRect();
            const int depth = isHorizontal ? std::min(position - objectRect.Top, objectRect.Bottom - position)
                                           : std::min(position - objectRect.Left, objectRect.Right - position);
            quality = quality * FallingQuality(depth, {1, area.GetTextHeight() + 3});
        }
    };
    rateSide(rect.Top > areaRect.Top, true, rect.Top);
    rateSide(rect.Left > areaRect.Left, false, rect.Left);
    rateSide(rect.Right < areaRect.Right, false, rect.Right);
    rateSide(rect.Bottom < areaRect.Bottom, true, rect.Bottom);
    return quality;
}

bool CPageAreaSplitterByComplexPicture::hasBlockOfSureWords() const {
    return std::ranges::any_of(coverage.GetBlocks(), [](const CRxycBlock* block) {
        long long wordsArea = 0;
        for (const CWordFragment* word : block->GetWordFragments()) {
            if (word->GetQuality() == CQuality::BestQuality)
                wordsArea += word->GetRect().Area();
        }
        return 2 * wordsArea > block->GetRegion()->GetArea();
    });
}

}
