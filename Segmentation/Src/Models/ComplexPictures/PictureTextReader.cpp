#include "Models/ComplexPictures/PictureTextReader.h"

#include "Finders/Pictures/InvertedParts.h"
#include "Finders/Pictures/PictureTextFetcher.h"
#include "Models/ComplexPictures/PictureAreaText.h"
#include <algorithm>
#include <ArrayTools.h>
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <RasterInfo.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

using CTexts = Kst::CArray<Kst::CPtr<CUnconstrainedText>>;
using CRegions = Kst::CArray<Kst::CPtr<Image::IRegion>>;

const CQuality SureWordQuality = 528;
const CQuality SureIntricateWordQuality = 921;
constexpr int MaxHolesInMark = 32; // a dark area with more of them has light text

class CPictureTextReader {
public:
    CPictureTextReader(const CComplexPicturesPage& page, const CPictureRegion& picture)
        : page(page),
          picture(picture),
          languageKind(page.PageObjects.GetPageInfo()->GetLanguageKind()),
          extraction(Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction")),
          params(extraction->CreateParameters(languageKind)) {
        params->SetRatioA({2, 3});
        params->SetRatioB(IsCjkLanguageKind(languageKind) ? Kst::rational(3, 5) : Kst::rational(4, 3));
        params->SetFlagA(true);
        params->SetFlagB(true);
    }

    CTexts ReadWords(bool isInverted) const {
        CWords words = CollectWordsInRegion(page, *picture.Region, isInverted);
        RemoveIf(words, [this](const CWordFragment* word) { return isInTextArea(*word) || isInTable(*word); });
        removeDoubtfulWords(words);
        const Kst::CPtr<IObjectsExtractionOptions> options = extraction->CreateOptions();
        options->SetFlagA(true);
        options->SetFlagB(false);
        options->SetFlagC(false);
        options->SetFlagD(true);
        return makeTexts(words, *picture.Region, page.PageObjects, options.Ptr());
    }

    bool HasDarkArea() const {
        const Kst::CArray<CWordFragment*> words = FindObjects(page.Objects.GetWordFragments(), picture.Rect);
        return std::ranges::any_of(words, [this](const CWordFragment* word) {
            const auto [smaller, larger] = std::minmax({word->GetRect().Width(), word->GetRect().Height()});
            return word->GetRasterInfo() != nullptr && smaller > page.TextHeight && larger > 4 * page.TextHeight &&
                word->GetRasterInfo()->Holes > MaxHolesInMark;
        });
    }

    // Inverts the picture and reads it as a page of its own.
    CTexts ReadInvertedPicture() const {
        if (!HasLightWords(page.Objects, picture.Rect))
            return {};
        const Kst::CPtr<Image::IRegion> region = picture.Region->Copy();
        region->Intersect(page.Area);
        convertToImage(*region);
        region->Intersect(*page.PageObjects.GetRegion());
        if (region->IsEmpty())
            return {};
        const Kst::CPtr<Scrivo::IPageObjects> invertedPage = GetInvertedPart(page.PageObjects, *region);
        const auto convertFromImage = [&invertedPage](Image::IRegion& converted) {
            invertedPage->ConvertRegionFromImage(converted);
            invertedPage->ConvertRegionFromImageFinish(converted);
        };
        convertFromImage(*region);
        CRegions otherTexts = collectOtherTexts();
        for (const Kst::CPtr<Image::IRegion>& text : otherTexts) {
            convertToImage(*text);
            convertFromImage(*text);
        }
        CWords words;
        for (CWordFragment* word : invertedPage->GetExtractedObjects()->GetWordFragments()) {
            const bool isOther = std::ranges::any_of(otherTexts,
                [word](const Kst::CPtr<Image::IRegion>& text) { return DoesObjectIntersectRegion(*word, *text); });
            if (!word->IsInverted() && !isOther)
                words.Add(word);
        }
        CTexts texts = makeTexts(words, *region, *invertedPage, nullptr);
        for (const Kst::CPtr<CUnconstrainedText>& text : texts) {
            text->ConvertCoordinates(*invertedPage, page.PageObjects);
            text->SetInverted(true);
        }
        return texts;
    }

private:
    const CComplexPicturesPage& page;
    const CPictureRegion& picture;
    const TLanguageKind languageKind;
    const Kst::CPtr<IObjectsExtraction> extraction;
    const Kst::CPtr<ILinesExtractionParams> params;

    bool isInTextArea(const CWordFragment& word) const {
        return std::ranges::any_of(page.TextAreas, [&word](const CTextArea& area) {
            return DoRectsOverlap(area.Context.GetAnalysedAreaRect(), word.GetRect()) &&
                std::ranges::any_of(area.Blocks, [&word](const CTextArea::CBlock& block) {
                    return DoRectsOverlap(block.Block->GetRect(), word.GetRect()) &&
                        DoesObjectIntersectRegion(word, *block.Block->GetRegion());
                });
        });
    }

    bool isInTable(const CWordFragment& word) const {
        return std::ranges::any_of(picture.Tables, [&word](const Kst::CPtr<CTableDocumentModelObject>& table) {
            return DoRectsOverlap(table->GetRect(), word.GetRect());
        });
    }

    // Where some words are surely read, others count only when they are not much higher.
    void removeDoubtfulWords(CWords& words) const {
        const CQuality minQuality = HasIntricateLetters(languageKind) ? SureIntricateWordQuality : SureWordQuality;
        int maxHeight = -1;
        for (const CWordFragment* word : words) {
            if (word->GetQuality() >= minQuality)
                maxHeight = std::max(maxHeight, word->GetRect().Height());
        }
        if (maxHeight == -1)
            return;
        RemoveIf(words, [&](const CWordFragment* word) {
            return word->GetQuality() < minQuality &&
                (word->HasFreeShape() || word->GetRect().Height() >= 2 * maxHeight);
        });
    }

    // Collects the blocks of the text areas and tables on the picture, as new regions.
    CRegions collectOtherTexts() const {
        CRegions regions;
        for (const CTextArea& area : page.TextAreas) {
            for (const CTextArea::CBlock& block : area.Blocks) {
                if (block.Block->GetRegion()->Intersects(*picture.Region))
                    regions.Add(block.Block->GetRegion()->Copy());
            }
        }
        for (const Kst::CPtr<CTableDocumentModelObject>& table : picture.Tables)
            regions.Add(CreateRegion(table->GetRect()));
        return regions;
    }

    void convertToImage(Image::IRegion& region) const {
        page.PageObjects.ConvertRegionToImagePrepare(region);
        page.PageObjects.ConvertRegionToImage(region);
    }

    CTexts makeTexts(const CWords& words, const Image::IRegion& region, Scrivo::IPageObjects& pageObjects,
        IObjectsExtractionOptions* options) const {
        CTexts texts;
        if (words.IsEmpty())
            return texts;
        const Kst::CPtr<CLineFragments> lines =
            BuildLinesInRect(words, CSRect(region.GetBoundingRect()), pageObjects, *params, options, true);
        CPictureTextFetcher fetcher(&region, &pageObjects);
        fetcher.CollectLines(*lines);
        fetcher.FetchText(!picture.IsText, texts);
        return texts;
    }
};

}

void ReadPictureText(const CComplexPicturesPage& page, CPictureRegion& picture) {
    const CPictureTextReader reader(page, picture);
    CTexts texts = reader.ReadWords(false);
    const bool isHiddenTextAllowed = !page.Context.HasAnalysisFlag(AF_ProhibitHiddenText);
    texts.Append(isHiddenTextAllowed && reader.HasDarkArea() ? reader.ReadInvertedPicture() : reader.ReadWords(true));
    picture.Texts.Append(texts);
}

}
