/*
 * Reads a page once as a business letter and gives at most one instance. readLetter fills a
 * CBusinessLetter step by step: body rectangles, seals, the text blocks around them, then columns
 * and paragraphs. calculateQuality rates the result, and an instance is made when the rating is
 * above the worst. Handwritten marks travel beside the letter in a list of their own, from which
 * the body columns take theirs before the paragraphs get the rest.
 */
#include "Models/BusinessDocuments/BusinessLetterDocumentModelGenerator.h"

#include "Finders/Marks/HandwrittenMarksResolver.h"
#include "Finders/Marks/SealsLocation.h"
#include "Finders/TextColumns/TextColumnExtractor.h"
#include "Models/BusinessDocuments/BusinessLetterDocumentModelInstance.h"
#include "Models/BusinessDocuments/Letter/LetterBodyFinder.h"
#include "Models/BusinessDocuments/Letter/LetterQuality.h"
#include "Models/BusinessDocuments/Letter/LetterTexts.h"
#include "Models/Framework/BusinessDocument.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <ExtractedObjects.h>
#include <MixinOptionGuard.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RegionTools.h>

namespace Folian {

namespace {

const CModelGeneratorMaker maker(DM_BusinessLetterModel,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CBusinessLetterDocumentModelGenerator; });

constexpr CQuality MinBusinessDocumentProbability = 204;
constexpr CQuality MinLayoutQuality = 512;
constexpr int MaxTextBlocks = 30;
constexpr int MinHandwritingHeight = 16; // points

// Of the texts around a letter without seal and signature.
constexpr int MinLinesCount = 4;
constexpr int MinLinesArea = 16; // squares of a text height

// Whether the body of the letter is large beside what stands around it.
bool isBodyLarge(const CBusinessLetter& letter, const Kst::CPointerArray<CAdditionalTextBlock>& blocks) {
    // Seals are measured as one united region, so overlapping ones count once, while body
    // rectangles and block regions are summed one by one. With a body of 1000 square pixels the
    // seals may cover up to 1500 and the blocks up to 2000.
    long long bodyArea = 0;
    for (const CSRect& rect : letter.BodyRects)
        bodyArea += rect.Area();
    long long blocksArea = 0;
    for (const CAdditionalTextBlock* block : blocks)
        blocksArea += block->GetRegion()->GetArea();
    Kst::CArray<CSRect> sealRects;
    for (const auto& seal : letter.Seals)
        sealRects.Add(seal->GetRect());
    return CreateRegionFromRects(sealRects)->GetArea() <= 3 * bodyArea / 2 && blocksArea <= 2 * bodyArea;
}

bool hasEnoughTexts(const CBusinessLetter& letter) {
    // Both limits must be met. With a text height of 30 the lines need 16 * 30 * 30 = 14400 square
    // pixels, which four lines of 30 by 120 just reach; three lines fail whatever their area.
    int linesCount = 0;
    long long area = 0;
    for (const auto& paragraph : letter.Paragraphs) {
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph->GetLines()) {
            linesCount++;
            area += line->GetRect().Area();
        }
    }
    return linesCount >= MinLinesCount &&
        area >= static_cast<long long>(MinLinesArea) * letter.TextHeight * letter.TextHeight;
}

}

CBusinessLetterDocumentModelGenerator::CBusinessLetterDocumentModelGenerator() = default;
CBusinessLetterDocumentModelGenerator::~CBusinessLetterDocumentModelGenerator() = default;

Kst::CPtr<CDocumentModelInstance> CBusinessLetterDocumentModelGenerator::DoGenerateNextInstance() {
    // Comes first so that the generator is finished on each way out, also when the page is
    // rejected below.
    SetStopped();
    const CDocumentModelContext& context = GetContext();
    Scrivo::IPageObjects* const page = context.GetPageObjects();
    if (GetBusinessDocumentProbability(page->GetDocumentImage()) < MinBusinessDocumentProbability)
        return nullptr;
    const CMixinOptionGuard guard(page->GetExtractedObjects(), context.IsAccurateModeForLanguage());
    CBusinessLetter letter;
    if (!readLetter(letter))
        return nullptr;
    const CQuality quality = calculateQuality(letter);
    if (quality <= CQuality::WorstQuality)
        return nullptr;
    return new CBusinessLetterDocumentModelInstance(context, letter, quality);
}

bool CBusinessLetterDocumentModelGenerator::readLetter(CBusinessLetter& letter) const {
    const CDocumentModelContext& context = GetContext();
    const bool withSeals = areSealsExpected();
    if (!CLetterBodyFinder(context, withSeals).Find(letter))
        return false;
    CHandwrittenMarkObjects marks;
    if (withSeals)
        FindLetterSeals(context, letter, marks);
    Kst::CPointerArray<CAdditionalTextBlock> blocks;
    BuildLetterTextBlocks(context, letter, blocks);
    // A body with neither texts nor seals around it is not taken for a letter. Thirty blocks still
    // pass, thirty-one do not.
    if (blocks.Size() > MaxTextBlocks || (blocks.IsEmpty() && letter.Seals.IsEmpty()) || !isBodyLarge(letter, blocks))
        return false;
    // Must come before the resolver below: it takes the marks of the body out of the list, so that
    // ResolveInParagraphs gets just those left over.
    extractColumns(marks, letter);
    if (letter.Columns.IsEmpty())
        return false;
    BuildLetterParagraphs(context, blocks, letter);
    const Scrivo::IPageObjects& page = *context.GetPageObjects();
    CHandwrittenMarksResolver(
        letter.TextHeight, page.GetPageInfo()->GetLanguageKind(), page.GetExtractedObjects()->GetResolution())
        .ResolveInParagraphs(marks, letter.Paragraphs);
    TidyLetterSeals(letter);
    // One seal is enough by itself; without any, the paragraphs have to be substantial. The list
    // is looked at after TidyLetterSeals, so the answer rests on the seals as that call leaves
    // them.
    return !letter.Seals.IsEmpty() || hasEnoughTexts(letter);
}

// Thorough mode decides without a search of the words. Otherwise a handwriting-like word of the
// minimal height is needed: 16 points are about 67 pixels at 300 dpi.
bool CBusinessLetterDocumentModelGenerator::areSealsExpected() const {
    const CDocumentModelContext& context = GetContext();
    const IExtractedObjects& objects = *context.GetPageObjects()->GetExtractedObjects();
    return context.HasAnalysisFlag(AF_ThoroughMode) ||
        HasHandwritingLikeWord(objects, context.GetAnalysedAreaRect(),
            ConvertPointsToPixels(MinHandwritingHeight, objects.GetResolution()));
}

void CBusinessLetterDocumentModelGenerator::extractColumns(
    CHandwrittenMarkObjects& marks, CBusinessLetter& letter) const {
    for (const CSRect& rect : letter.BodyRects) {
        const Kst::CPtr<CTextColumnDocumentModelObject> column = extractColumn(rect, marks);
        if (column != nullptr)
            letter.Columns.Add(column);
    }
    SortRectObjectsByTop(letter.Columns);
}

// Extracts the text column in the rectangle. Marks that lie mostly in the text belong to it.
Kst::CPtr<CTextColumnDocumentModelObject> CBusinessLetterDocumentModelGenerator::extractColumn(
    const CSRect& rect, CHandwrittenMarkObjects& marks) const {
    const CDocumentModelContext& context = GetContext();
    const Kst::CPtr<Image::IRegion> region = CreateRegion(Kst::CRect(rect));
    region->Intersect(*context.GetAnalysedArea());
    CHandwrittenMarkObjects ownMarks;
    // Runs backwards because DeleteAt closes the gap: the marks that move down an index have been
    // visited already.
    for (int i = marks.Size() - 1; i >= 0; i--) {
        const Image::IRegion& markRegion = *marks[i]->GetRegion();
        // Exactly half is not enough: of a mark with an area of 100, 50 in common leave it in the
        // list and 51 take it.
        if (region->GetCommonArea(markRegion) <= markRegion.GetArea() / 2)
            continue;
        // The whole mark joins the region, also its part outside the rectangle, and the marks
        // still to come are measured against the grown region.
        region->Unite(markRegion);
        ownMarks.Add(marks[i]);
        marks.DeleteAt(i);
    }

    CTextColumnExtractor extractor(region.Ptr(), context.GetPageObjects(), context.GetRecognizer(),
        context.HasAnalysisFlag(AF_RotatedImage), context.HasAnalysisFlag(AF_VerticallyMirroredImage));
    extractor.SetTablesAllowed(!context.HasAnalysisFlag(AF_ProhibitTables));
    extractor.SetPicturesAllowed(!context.HasAnalysisFlag(AF_ProhibitPictures));
    extractor.SetAggressiveTableDetection(context.HasAnalysisFlag(AF_AggressiveTableExtraction));
    // The marks taken above are handed over in thorough mode when handwriting is wanted; otherwise
    // the extractor is told whether to search for itself.
    if (context.HasAnalysisFlag(AF_ThoroughMode) && context.HasAnalysisFlag(AF_NeedHandwrittenTexts))
        extractor.SetHandwrittenMarks(ownMarks);
    else
        extractor.SetHandwrittenMarksSearch(context.HasAnalysisFlag(AF_NeedHandwrittenTexts));
    Kst::CArray<CTextColumnIncut> noIncuts;
    return extractor.ExtractColumn(context.GetRxycPage(), {}, {}, noIncuts);
}

CQuality CBusinessLetterDocumentModelGenerator::calculateQuality(const CBusinessLetter& letter) const {
    const CDocumentModelContext& context = GetContext();
    const CQuality layoutQuality = CalculateLetterLayoutQuality(context, letter);
    if (layoutQuality < MinLayoutQuality)
        return CQuality::WorstQuality;
    const CQuality textQuality = CalculateLetterTextQuality(context, letter);
    const CQuality separatorsQuality = CalculateLetterSeparatorsQuality(context, letter);
    // The quality of the columns is left out here, so that it is calculated below just for letters
    // that still have a chance without it.
    if (textQuality * separatorsQuality * layoutQuality <= CQuality::WorstQuality)
        return CQuality::WorstQuality;
    return textQuality * (CalculateLetterColumnsQuality(context, letter) * layoutQuality) * separatorsQuality;
}

}
