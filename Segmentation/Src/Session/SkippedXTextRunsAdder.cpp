#include "Session/SkippedXTextRunsAdder.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundTextBlock.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LineFragment.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <PunctuationChar.h>
#include <RecognizerTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <TextExtents.h>
#include <TextOrientation.h>
#include <XTools.h>

namespace Folian {

namespace {

constexpr CQuality MinLineTextQuality = 960;
constexpr int MaxThinLinePoints = 1;

// When a line is thin, its words with too little text quality or too high a mark quality do not count as text.
constexpr CQuality MinWordTextQuality = 128;
constexpr CQuality MaxWordMarkQuality = 896;

bool isPunctuation(const CXTextRunObjectInfo& info) {
    bool areAll = true;
    ForEachCharacter(info, [&](const CXCharacter& character) { areAll = areAll && IsPunctuationChar(character.Char); });
    return areAll;
}

bool ConsistsOfPunctuation(const CXObjectInfo& info) {
    for (int i = 0; i < info.Size(); i++) {
        const auto* const runInfo = Kst::TryCast<const CXTextRunObjectInfo>(info[i]);
        if (runInfo == nullptr || !isPunctuation(*runInfo))
            return false;
    }
    return true;
}

const CXObjectInfo& getXObjectInfo(const CWordFragment& word) {
    Kst::Check(word.GetXObjectInfo() != nullptr);
    return *word.GetXObjectInfo();
}

// Whether there is more than punctuation: rules and rows of dots also come as text.
bool hasTextBesidePunctuation(const CLineFragment& line) {
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        const CXObjectInfo& info = getXObjectInfo(*word);
        const bool isText = word->GetQuality() >= MinWordTextQuality || word->GetSecondQuality() <= MaxWordMarkQuality;
        if (isText && !ConsistsOfPunctuation(info))
            return true;
    }
    return false;
}

bool hasVerticalWriting(const CLineFragment& line) {
    bool isVertical = false;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        const CXObjectInfo& info = getXObjectInfo(*word);
        if (!ConsistsOfPunctuation(info))
            ForEachTextRun(&info, [&isVertical](const CXTextRunObjectInfo& run) {
                isVertical |= run.GetRun()->GetWritingMode() == Scrivo::WM_Vertical;
            });
    }
    return isVertical;
}

Kst::CPtr<Scrivo::ITextOrientation> createTextOrientation(const CLineFragment& line) {
    const auto orientation = Kst::CreateObject<Scrivo::ITextOrientation>(u"Scrivo.TextOrientation");
    const int rotation = line.ExtractOrientationByXInfo(true);
    orientation->GetOrientation()->SetRotation(rotation == Scrivo::RT_Undefined ? Scrivo::RT_None : rotation);
    orientation->SetTextDirection(hasVerticalWriting(line) ? Scrivo::WM_Vertical : Scrivo::WM_Horizontal);
    return orientation;
}

bool isVerticalText(const CFoundTextBlock& block) {
    if (block.IsVertical())
        return true;
    const Scrivo::ITextOrientation* const orientation = block.GetTextOrientation();
    Kst::Check(orientation != nullptr);
    const int rotation = orientation->GetOrientation()->GetRotation();
    return rotation == Scrivo::RT_Clockwise || rotation == Scrivo::RT_Counterclockwise;
}

}

CSkippedXTextRunsAdder::CSkippedXTextRunsAdder(Scrivo::IPageObjects* pageObjects, const Image::IRegion* area)
    : pageObjects(pageObjects), area(area) {
}

CSkippedXTextRunsAdder::~CSkippedXTextRunsAdder() = default;

void CSkippedXTextRunsAdder::AddSkippedXTextRuns(CFoundLayout& foundLayout) const {
    CBlocks horizontalBlocks;
    CBlocks verticalBlocks;
    collectTextBlocks(*foundLayout.GetRoot(), horizontalBlocks, verticalBlocks);

    IExtractedObjects* const extractedObjects = pageObjects->GetExtractedObjects();
    CRuns horizontalRuns;
    CRuns verticalRuns;
    collectSkippedRuns(extractedObjects->GetXWords(), horizontalBlocks, horizontalRuns);
    collectSkippedRuns(extractedObjects->GetVertXWords(), verticalBlocks, verticalRuns);
    if (horizontalRuns.IsEmpty() && verticalRuns.IsEmpty())
        return;

    CFoundLayoutCreator creator(extractedObjects);
    creator.AddLayout(&foundLayout, AM_AsOne);
    addTextBlocks(*extractLines(horizontalRuns), creator);
    addTextBlocks(*extractLines(verticalRuns), creator);
    foundLayout.SetRoot(creator.GetLayout()->GetRoot());
}

// Sorts the texts by their direction. Tables stand among both, as they take text of either.
void CSkippedXTextRunsAdder::collectTextBlocks(
    const CFoundContainerBlock& container, CBlocks& horizontalBlocks, CBlocks& verticalBlocks) {
    for (const Kst::CPtr<CFoundBlock>& block : container.GetBlocks()) {
        switch (block->GetType()) {
        case FBT_Container:
            collectTextBlocks(Kst::ClassCast<const CFoundContainerBlock>(block), horizontalBlocks, verticalBlocks);
            break;
        case FBT_Text:
            (isVerticalText(Kst::ClassCast<const CFoundTextBlock>(block)) ? verticalBlocks : horizontalBlocks)
                .Add(block.Ptr());
            break;
        case FBT_Table:
            horizontalBlocks.Add(block.Ptr());
            verticalBlocks.Add(block.Ptr());
            break;
        case FBT_Picture:
        case FBT_Chart:
        case FBT_HandwrittenMark:
        case FBT_Checkmark:
            break;
        default:
            Kst::GenerateInternalError(std::source_location::current());
        }
    }
}

// Whether half of the run lies in the area, and no block covers more than three quarters of that.
bool CSkippedXTextRunsAdder::isSkipped(const CWordFragment& run, const CBlocks& blocks) const {
    const CSRect& rect = run.GetRect();
    const Image::IRegion* const region = run.GetOwnRegion();
    const bool hasRegion = region != nullptr && !region->IsEmpty();
    const std::int64_t size = hasRegion ? region->GetArea() : rect.Area();
    const auto getCommonArea = [&](const Image::IRegion& other) {
        return hasRegion ? other.GetCommonArea(*region) : other.GetPixelCountInRect(rect);
    };
    const std::int64_t sizeInArea = getCommonArea(*area);
    if (2 * sizeInArea < size)
        return false;
    return std::ranges::none_of(blocks, [&](const CFoundBlock* block) {
        return block->GetRect().Intersects(rect) && getCommonArea(*block->GetRegion()) > 3 * sizeInArea / 4;
    });
}

void CSkippedXTextRunsAdder::collectSkippedRuns(
    const CWordFragments& runs, const CBlocks& blocks, CRuns& skippedRuns) const {
    for (CWordFragment* const run : runs) {
        if (isSkipped(*run, blocks))
            skippedRuns.Add(run);
    }
}

Kst::CPtr<CLineFragments> CSkippedXTextRunsAdder::extractLines(const CRuns& runs) const {
    Scrivo::IPageInfo* const pageInfo = pageObjects->GetPageInfo();
    const auto extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<IObjectsExtractionSession> session = extraction->CreateSession(pageInfo);
    const Kst::CPtr<ILinesExtractionParams> params = extraction->CreateParameters(pageInfo->GetLanguageKind());
    params->SetFlagB(false);
    params->SetFlagC(false);
    params->SetFlagD(false);
    params->SetFlagE(true);
    return session->BuildLinesAtResolution(runs, {}, pageObjects->GetExtractedObjects()->GetResolution(), params.Ptr());
}

void CSkippedXTextRunsAdder::addTextBlocks(const CLineFragments& lines, CFoundLayoutCreator& creator) const {
    for (const CLineFragment* const line : lines) {
        if (const Kst::CPtr<CFoundTextBlock> block = createTextBlock(*line))
            creator.AddBlock(block.Ptr());
    }
}

// Makes a block of the line; null when that is no text.
Kst::CPtr<CFoundTextBlock> CSkippedXTextRunsAdder::createTextBlock(const CLineFragment& line) const {
    if (line.GetTextQuality() < MinLineTextQuality)
        return nullptr;
    const CSRect& rect = line.GetRect();
    const int maxThinLine =
        ConvertPointsToPixels(MaxThinLinePoints, pageObjects->GetExtractedObjects()->GetResolution()) + 1;
    const int thickness = GetSizeAcross(rect, line.IsVertical());
    if (thickness <= maxThinLine && !hasTextBesidePunctuation(line))
        return nullptr;

    const Kst::CPtr<CFoundTextBlock> block = new CFoundTextBlock(CreateRegion(rect).Ptr());
    block->SetTextOrientation(createTextOrientation(line).Ptr());
    block->SetModeFlag(true);
    block->SetKind(FTK_Text);
    block->SetInverted(line.IsInverted());
    block->SetFromTextExtraction(false);
    block->SetOptionalFlag(std::nullopt);
    return block;
}

}
