#include "Models/Text/TextExtractionGenerator.h"

#include "Finders/Paragraphs/TextBlockBuilder.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Models/Text/TextExtractionInstance.h"
#include "Models/Text/TextExtractionTools.h"
#include "Models/Text/TextWordsCollector.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include "Objects/Text/UnconstrainedText.h"
#include <algorithm>
#include <IntervalTools.h>
#include <LineFragment.h>
#include <MixinOptionGuard.h>
#include <PageObjectsSource.h>
#include <RectObjects.h>
#include <RegionTools.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr int MinTextPoints = 6;
constexpr CTextWordsRules WordsRules = {768, 819, false};
constexpr CQuality MinSureWhiteSeparatorQuality = 1024;
constexpr CQuality MinWhiteSeparatorQuality = 738;
const Kst::rational MaxWordGap(4, 3); // text heights
constexpr CTextLineThresholds LineThresholds = {776, 294};

// What lines may conflict with, as sets of TDocumentModelObjectType.
constexpr unsigned TableTypes = 1u << MOT_Table;
constexpr unsigned PictureTypes =
    1u << MOT_Picture | 1u << MOT_Screenshot | 1u << MOT_Chart | 1u << MOT_HandwrittenMark;
constexpr unsigned CheckmarkTypes = 1u << MOT_Checkmark;

const CModelGeneratorMaker maker(DM_TextExtraction,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CTextExtractionGenerator; });

}

CTextExtractionGenerator::~CTextExtractionGenerator() = default;

void CTextExtractionGenerator::DoPrepare() {
    const CSRect& rect = GetContext().GetAnalysedAreaRect();
    if (std::min(rect.Width(), rect.Height()) <= 1)
        SetStopped();
}

Kst::CPtr<CDocumentModelInstance> CTextExtractionGenerator::DoGenerateNextInstance() {
    const CDocumentModelContext& context = GetContext();
    Scrivo::IPageObjects* const page = context.GetPageObjects();
    const CMixinOptionGuard guard(page->GetExtractedObjects(), context.HasAnalysisFlag(AF_ThoroughMode));
    const CTextOnlyArea area(context, MinTextPoints);

    bool areWordsDetected = false;
    const CWordRefs words = CTextWordsCollector(context, area).Collect(WordsRules, areWordsDetected);
    CObstacles obstacles = collectObstacles(area, words);
    CLineRefs lines = extractLines(area, obstacles.All, words, false);
    CTextExtractionObjects objects;
    findNonTextObjects(area, lines, words, objects);
    reextractConflictingLines(area, objects, lines, obstacles.All);

    CTextBlocks blocks;
    if (areWordsDetected)
        AddLineBlocks(lines, blocks);
    else
        buildTextBlocks(lines, obstacles.Sure, objects, blocks);
    CFreeTexts texts = CreateFreeTexts(blocks, page);
    if (!objects.HandwrittenMarks.IsEmpty())
        TakeHandwrittenMarks(*page, area.CalculateMedianLineHeight(lines), texts, objects);

    SetStopped();
    return new CTextExtractionInstance(context, std::move(texts), objects);
}

CTextExtractionGenerator::CObstacles CTextExtractionGenerator::collectObstacles(
    const CTextOnlyArea& area, const CWordRefs& words) const {
    const Scrivo::IPageObjects& page = *GetContext().GetPageObjects();
    CObstacles obstacles;
    area.AddDottedSeparators(obstacles.Sure);
    area.AddGradientSeparators(obstacles.Sure);
    area.AddBlackSeparators(page.GetPageInfo()->AreSeparatorsTrusted(), obstacles.Sure);

    CAreas doubtfulSeparators;
    if (!GetContext().HasAnalysisFlag(AF_RotatedImage) || !page.GetPageInfo()->IsVerticalTextPage()) {
        auto separators =
            page.GetExtractedObjects()->GetVertWhiteSeparators().FindInRect(GetContext().GetAnalysedAreaRect());
        const CRecognizedWords recognizedWords(words);
        for (const CWhiteSeparator* separator : separators) {
            if (separator->GetQuality() < MinWhiteSeparatorQuality || recognizedWords.DoCover(*separator))
                continue;
            const bool isSure = separator->GetQuality() >= MinSureWhiteSeparatorQuality;
            (isSure ? obstacles.Sure : doubtfulSeparators).Add(separator);
        }
    }
    obstacles.All = obstacles.Sure;
    obstacles.All.Append(doubtfulSeparators);
    return obstacles;
}

CTextExtractionGenerator::CLineRefs CTextExtractionGenerator::extractLines(const CTextOnlyArea& area,
    const CAreas& obstacles, const CWordRefs& words, bool areCheckmarksAmongObstacles) const {
    const Kst::CPtr<ILinesExtractionParams> params = area.CreateAllTextLinesParams(MaxWordGap);
    params->SetFlagB(areCheckmarksAmongObstacles);
    return area.ExtractTextLines(words, obstacles, *params, LineThresholds);
}

void CTextExtractionGenerator::reextractConflictingLines(
    const CTextOnlyArea& area, CTextExtractionObjects& objects, CLineRefs& lines, CAreas& obstacles) const {
    if (objects.IsEmpty())
        return;
    unsigned objectTypes = TableTypes;
    if (!GetContext().IsDigitalPage()) {
        objectTypes |= PictureTypes;
        if (GetContext().HasAnalysisFlag(AF_ThoroughMode))
            objectTypes |= CheckmarkTypes;
    }
    bool areCheckmarksAdded = false;
    const CWordRefs freedWords =
        ReleaseConflictingWords(GetContext(), objectTypes, objects, lines, obstacles, areCheckmarksAdded);
    lines.Append(extractLines(area, obstacles, freedWords, areCheckmarksAdded));
}

void CTextExtractionGenerator::buildTextBlocks(
    const CLineRefs& lines, const CAreas& obstacles, const CTextExtractionObjects& objects, CTextBlocks& blocks) const {
    CTextBlockBuilder::CLines plainLines;
    for (const Kst::CPtr<CLineFragment>& line : lines)
        plainLines.Add(line.Ptr());
    CTextBlockBuilder::CRegions regions;
    CollectObjectRegions(objects, regions);
    CTextBlockBuilder builder(GetContext().GetPageObjects(), plainLines, obstacles, regions);
    builder.Params.Mode = TextBlockBuilder::TBM_TextExtraction;
    builder.Params.IsAccurate = GetContext().HasAnalysisFlag(AF_ThoroughMode);
    builder.Build(blocks);
}

}
