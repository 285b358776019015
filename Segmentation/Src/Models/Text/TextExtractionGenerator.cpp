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

bool contains(const CUnconstrainedText& outer, const CUnconstrainedText& inner) {
    if (!outer.GetRect().IncludesRect(inner.GetRect()))
        return false;
    const Image::IRegion* const outerRegion = outer.GetOwnRegion();
    if (outerRegion == nullptr)
        return true;
    const Image::IRegion* const innerRegion = inner.GetOwnRegion();
    return innerRegion == nullptr ? outerRegion->ContainsRect(inner.GetRect())
                                  : outerRegion->ContainsRegion(*innerRegion);
}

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
    const CWordRefs words = CTextWordsCollector(*this, area).Collect(WordsRules, areWordsDetected);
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
        Kst::CArray<const CWhiteSeparator*> separators;
        page.GetExtractedObjects()->GetVertWhiteSeparators().GetObjectsIntersectingRect(
            GetContext().GetAnalysedAreaRect(), separators);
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

bool CTextExtractionGenerator::IsMostlyInsideArea(const CDocumentModelGenerator& generator, const CWordFragment& word) {
    const CDocumentModelContext& context = generator.GetContext();
    const CSRect& rect = word.GetRect();
    if (!context.GetAnalysedAreaRect().Intersects(rect))
        return false;
    const long long inside = GetObjectAreaInRegion(word, *context.GetAnalysedArea());
    const long long total = word.GetOwnRegion() != nullptr ? word.GetOwnRegion()->GetArea() : rect.Area();
    return 5 * inside > 4 * total;
}

void CTextExtractionGenerator::RemoveEnclosedTexts(Kst::CArray<Kst::CPtr<CUnconstrainedText>>& texts) {
    CRectangularAreasMapBody map(texts.Size());
    for (const Kst::CPtr<CUnconstrainedText>& text : texts)
        map.AddObject(text.Ptr());
    for (int i = texts.Size() - 1; i >= 0; i--) {
        const CUnconstrainedText& text = *texts[i];
        Kst::CFastArray<const CUnconstrainedText*, 16> others;
        CollectObjectsIntersectingRect(map, text.GetRect(), others);
        const bool isEnclosed = std::any_of(others.begin(), others.end(),
            [&text](const CUnconstrainedText* other) { return other != &text && contains(*other, text); });
        if (!isEnclosed)
            continue;
        map.DeleteObject(&text);
        texts.DeleteAt(i);
    }
}

void CTextExtractionGenerator::CollectObjectRegions(
    const CTextExtractionObjects& objects, Kst::CArray<Kst::CPtr<Image::IRegion>>& regions) {
    for (const auto& picture : objects.Pictures)
        regions.Add(picture->GetPictureRect().Region->Copy());
    for (const auto& table : objects.Tables)
        regions.Add(CreateRegion(table->GetTableInfo().Rect));
    for (const auto& chart : objects.Charts)
        regions.Add(CreateRegion(chart->GetChartRect()));
    for (const auto& screenshot : objects.Screenshots)
        regions.Add(CreateRegion(screenshot->GetRect()));
    for (const auto& mark : objects.HandwrittenMarks)
        regions.Add(mark->GetRegion()->Copy());
    for (const auto& checkmark : objects.Checkmarks)
        regions.Add(checkmark->GetRegion()->Copy());
}

Kst::CPtr<CWordFragment> CTextExtractionGenerator::CopyAsHorizontalWord(const CWordFragment& verticalWord) {
    Kst::Check(verticalWord.IsVertical());
    const Kst::CPtr<CWordFragment> word = new CWordFragment(verticalWord.GetRect());
    word->SetInverted(verticalWord.IsInverted());
    word->SetQuality(verticalWord.GetQuality());
    word->SetSecondQuality(verticalWord.GetSecondQuality());
    if (const CRasterObjectInfo* const source = verticalWord.GetRasterInfo()) {
        const Kst::CPtr<CRasterObjectInfo> info = new CRasterObjectInfo;
        for (const Kst::CPtr<CRasterComponent>& component : source->GetComponents())
            info->AddComponent(component.Ptr());
        word->SetRasterInfo(info.Ptr());
    }
    return word;
}

CTextExtractionGenerator::CWordPtrs CTextExtractionGenerator::GetWordsIntersectingRegion(
    const CWordRefs& words, const Image::IRegion& region, CQuality minQuality) {
    CWordPtrs result;
    const CSRect regionRect(region.GetBoundingRect());
    for (const Kst::CPtr<CWordFragment>& word : words) {
        if (word != nullptr && word->GetQuality() >= minQuality && regionRect.Intersects(word->GetRect()) &&
            region.Intersects(*word->GetRegion()))
            result.Add(word.Ptr());
    }
    return result;
}

Kst::CArray<CShortInterval> CTextExtractionGenerator::GetWordExtents(const CWordPtrs& words, bool isVertical) {
    Kst::CArray<CShortInterval> extents;
    for (const CWordFragment* word : words) {
        const Kst::CRect rect = word->GetRegion()->GetBoundingRect();
        extents.Add(isVertical ? CShortInterval(rect.Left, rect.Right) : CShortInterval(rect.Top, rect.Bottom));
    }
    MergeIntervals(extents, 0);
    return extents;
}

bool CTextExtractionGenerator::IsCoveredByBetterWord(
    const CWordFragment& word, const CWordPtrs& words, CQuality minQuality) {
    const Kst::CPtr<Image::IRegion> region = word.GetRegion();
    return std::any_of(words.begin(), words.end(), [&](const CWordFragment* other) {
        return other->GetQuality() >= minQuality && other->GetRegion()->ContainsRegion(*region);
    });
}

void CTextExtractionGenerator::RemoveWeakerCoveredWords(
    CWordRefs& words, const CWordFragment& newWord, CWordRefs& removedWords) {
    const Kst::CPtr<Image::IRegion> newRegion = newWord.GetRegion();
    const CQuality maxQuality = newWord.GetQuality() * 512;
    for (Kst::CPtr<CWordFragment>& word : words) {
        if (word == nullptr || word == &newWord)
            continue;
        if (word->GetQuality() <= maxQuality && word->GetSecondQuality() <= word->GetQuality() &&
            newWord.GetRect().Intersects(word->GetRect()) && newRegion->ContainsRegion(*word->GetRegion())) {
            removedWords.Add(std::move(word));
            word = nullptr;
        }
    }
}

}
