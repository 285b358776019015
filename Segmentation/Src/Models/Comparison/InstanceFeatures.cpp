#include "Models/Comparison/InstanceFeatures.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/Framework/BusinessDocument.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/DocumentModelInstance.h"
#include <algorithm>
#include <cmath>
#include <ExtractedObjects.h>
#include <Images.h>
#include <LanguageKind.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <ProbabilityImage.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CLeafBlocks = Kst::CArray<Kst::CPtr<const CFoundBlock>>;

const CQualityRange<long long> LostWordQualityRange{512, 819};

// Answers how much a word counts. A long one weighs more than a short one of the same height.
int calculateWordWeight(const CWordFragment& word) {
    const CSRect& rect = word.GetRect();
    const int shorterSide = std::min(rect.Width(), rect.Height());
    if (shorterSide < 1)
        return 0;
    const int elongation = std::max(std::max(rect.Width(), rect.Height()) / shorterSide, 1);
    const CQuality quality = RisingQuality(word.GetQuality().GetValue(), LostWordQualityRange);
    return static_cast<int>(std::round(quality.ToDouble() * elongation));
}

int calculateLostTextWeight(const CDocumentModelContext& context, const CDocumentModelInstance& instance) {
    const Kst::CPtr<Image::IRegion> lostArea = context.GetAnalysedArea()->Copy();
    lostArea->SubtractRegion(instance.GetRegion());
    if (lostArea->IsEmpty())
        return 0;

    const IExtractedObjects& objects = *context.GetPageObjects()->GetExtractedObjects();
    auto words = objects.GetWordFragments().FindInRect<CWordFragment>(context.GetAnalysedAreaRect());
    if (context.IsCjkLanguagePage())
        objects.GetVertWordFragments().GetObjectsIntersectingRect(context.GetAnalysedAreaRect(), words);
    int weight = 0;
    for (const CWordFragment* word : words) {
        if (DoesObjectIntersectRegion(*word, *lostArea))
            weight += calculateWordWeight(*word);
    }
    return weight;
}

void addBlockFeatures(const CLeafBlocks& blocks, CTempObjectFeatures& features) {
    int textBlocksCount = 0;
    bool hasPicture = false;
    bool hasTable = false;
    bool hasChart = false;
    bool hasScreenshot = false;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        switch (block->GetType()) {
        case FBT_Text:
            textBlocksCount++;
            break;
        case FBT_Table:
            hasTable = true;
            break;
        case FBT_Picture:
            if (Kst::ClassCast<const CFoundPictureBlock>(block).GetKind() == Scrivo::PIK_Screenshot)
                hasScreenshot = true;
            else
                hasPicture = true;
            break;
        case FBT_Chart:
            hasChart = true;
            break;
        default:
            break;
        }
    }
    features.AddFeatureValue(u"HasText", textBlocksCount > 0);
    features.AddFeatureValue(u"TextBlocksCount", textBlocksCount);
    features.AddFeatureValue(u"HasPicture", hasPicture);
    features.AddFeatureValue(u"HasTable", hasTable);
    features.AddFeatureValue(u"HasChart", hasChart);
    features.AddFeatureValue(u"HasScreenshot", hasScreenshot);
}

// Adds features that tell how well the blocks agree with what a network sees on the page.
void addNetworkFeatures(
    const CDocumentModelContext& context, const CLeafBlocks& blocks, CTempObjectFeatures& features) {
    const Kst::CPtr<Image::IRegion> textRegion = CreateRegion();
    const Kst::CPtr<Image::IRegion> tableRegion = CreateRegion();
    const Kst::CPtr<Image::IRegion> pictureRegion = CreateRegion();
    const Kst::CPtr<Image::IRegion> uncoveredRegion = context.GetAnalysedArea()->Copy();
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        const TFoundBlockType type = block->GetType();
        if (type == FBT_HandwrittenMark || type == FBT_Checkmark)
            continue;
        uncoveredRegion->SubtractRegion(*block->GetRegion());
        Image::IRegion& region = type == FBT_Text ? *textRegion : type == FBT_Table ? *tableRegion : *pictureRegion;
        region.Unite(*block->GetRegion());
    }

    const IExtractedObjects& objects = *context.GetPageObjects()->GetExtractedObjects();
    const CProbabilityImage& text = *objects.GetProbabilityImage(PIT_Text);
    const CProbabilityImage& picture = *objects.GetProbabilityImage(PIT_Picture);
    const CProbabilityImage& table = *objects.GetProbabilityImage(PIT_Table);
    Kst::Check(text.HasSameCoordinates(table) && text.HasSameCoordinates(picture));
    for (const Kst::CPtr<Image::IRegion>& region : {textRegion, tableRegion, pictureRegion, uncoveredRegion})
        text.ConvertFromExtractedObjectsToProbImage(*region);

    features.Add(u"MeanTextProbabilityByFLNet", [&] { return text.CalculateMeanPixelValue(*textRegion); });
    features.Add(u"MeanPictureProbabilityByFLNet", [&] { return picture.CalculateMeanPixelValue(*pictureRegion); });
    features.Add(u"MeanTableProbabilityByFLNet", [&] { return table.CalculateMeanPixelValue(*tableRegion); });
    features.Add(u"MeanBackgroundProbabilityByFLNet",
        [&] { return CProbabilityImage::CalculateMeanBackgroundPixelValue(*uncoveredRegion, text, table, picture); });

    // Regions grew when they were converted and may overlap now.
    const Kst::CPtr<Image::IRegion> restRegion = uncoveredRegion->Copy();
    restRegion->SubtractRegion(*tableRegion);
    features.Add(
        u"MeanTableProbabilityOutOfTableBlocksFLNet", [&] { return table.CalculateMeanPixelValue(*restRegion); });
    restRegion->SubtractRegion(*textRegion);
    features.Add(u"MeanTextProbabilityOutOfTextBlocksFLNet", [&] { return text.CalculateMeanPixelValue(*restRegion); });
    uncoveredRegion->SubtractRegion(*pictureRegion);
    features.Add(u"MeanPictureProbabilityOutOfPictureBlocksFLNet",
        [&] { return picture.CalculateMeanPixelValue(*uncoveredRegion); });

    features.Add(u"MeanTextOnPictureProbabilityByFLNet", [&] { return text.CalculateMeanPixelValue(*pictureRegion); });
    features.Add(
        u"MeanTableOnPictureProbabilityByFLNet", [&] { return table.CalculateMeanPixelValue(*pictureRegion); });
}

bool isHandwritingPicture(const CFoundBlock& block) {
    return block.GetType() == FBT_Picture && Kst::ClassCast<const CFoundPictureBlock>(&block).IsHandwriting();
}

Kst::CPtr<Image::IRegion> createHandwritingRegion(const CLeafBlocks& blocks) {
    const Kst::CPtr<Image::IRegion> result = CreateRegion();
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        if (block->GetType() == FBT_HandwrittenMark || isHandwritingPicture(*block))
            result->Unite(*block->GetRegion());
        if (block->GetType() != FBT_Text)
            continue;
        for (const Kst::CPtr<const Image::IRegion>& line :
            Kst::ClassCast<const CFoundTextBlock>(block).GetLineRegions())
            result->Unite(*line);
    }
    return result;
}

void addHandwritingFeatures(
    const CDocumentModelContext& context, const CLeafBlocks& blocks, CTempObjectFeatures& features) {
    auto words = context.GetPageObjects()->GetExtractedObjects()->GetHandwritingWords().FindInRect<CWordFragment>(
        context.GetAnalysedAreaRect());
    const Kst::CPtr<Image::IRegion> handwritingRegion = createHandwritingRegion(blocks);
    std::int64_t foundArea = 0;
    std::int64_t lostArea = 0;
    for (const CWordFragment* word : words) {
        const std::int64_t found = GetObjectAreaInRegion(*word, *handwritingRegion);
        foundArea += found;
        lostArea += GetObjectAreaInRegion(*word, *context.GetAnalysedArea()) - found;
    }
    const double area = std::max<double>(context.GetAnalysedArea()->GetArea(), 1);
    features.AddFeatureValue(u"HwFoundArea", foundArea / area);
    features.AddFeatureValue(u"HwLostArea", lostArea / area);
}

double calculateAreaRatio(const Scrivo::IPageObjects& page, const Image::IRegion& area) {
    const Kst::CPtr<Image::IImageInfo> image = GetPageImageSource(page)->GetImageInfo();
    const std::int64_t imageArea = static_cast<std::int64_t>(image->GetWidth()) * image->GetHeight();
    Kst::Check(imageArea >= 1);
    const Kst::CPtr<Image::IRegion> imageRegion = area.Copy();
    page.ConvertRegionToImagePrepare(*imageRegion);
    page.ConvertRegionToImage(*imageRegion);
    return static_cast<double>(imageRegion->GetArea()) / imageArea;
}

void addPageFeatures(const CDocumentModelContext& context, CTempObjectFeatures& features) {
    const Scrivo::IPageObjects& page = *context.GetPageObjects();
    const TLanguageKind languageKind = page.GetPageInfo()->GetLanguageKind();
    features.AddFeatureValue(u"IsHieroglyphic", IsCjkLanguageKind(languageKind));
    features.AddFeatureValue(u"IsRtl", IsRtlLanguageKind(languageKind));
    features.AddFeatureValue(u"IsRichDiacritics", IsRichDiacriticsLanguageKind(languageKind));
    features.AddFeatureValue(u"IsRectangularContextRegion", context.GetAnalysedArea()->IsRectangular());
    features.Add(u"ContextRegionAreaRatio", [&] { return calculateAreaRatio(page, *context.GetAnalysedArea()); });
    features.AddFeatureValue(
        u"BusinessDocumentProbability", GetBusinessDocumentProbability(page.GetDocumentImage()).ToDouble());
    features.AddFeatureValue(u"IsSourceImagePhoto", page.IsSourceImagePhoto());
    features.AddFeatureValue(u"IsSourceImageSynthetic", page.IsSourceImageSynthetic());
    features.AddFeatureValue(u"IsBWImage",
        page.GetBlackWhiteImageSource() != nullptr && page.GetGrayImageSource() == nullptr &&
            page.GetColorImageSource() == nullptr);
}

}

void AddInstanceFeatures(
    const CDocumentModelContext& context, const CDocumentModelInstance& instance, CTempObjectFeatures& features) {
    features.AddFeatureValue(u"Quality", instance.GetRawQuality().ToDouble());
    features.Add(u"LostTextWeight", [&] { return calculateLostTextWeight(context, instance); });
    for (int i = 0; i < DocumentModelsCount; i++) {
        const TDocumentModel model = static_cast<TDocumentModel>(i);
        features.AddFeatureValue(u"Is" + Kst::UnicodeStr(model), model == instance.GetModel());
    }

    CLeafBlocks blocks;
    instance.GetFoundLayout().GetLeafBlocks(blocks);
    addBlockFeatures(blocks, features);
    if (!context.IsDigitalPage())
        addNetworkFeatures(context, blocks, features);
    if (context.HasAnalysisFlag(AF_NeedHandwrittenTexts) && context.HasAnalysisFlag(AF_ThoroughMode))
        addHandwritingFeatures(context, blocks, features);
    addPageFeatures(context, features);
}

}
