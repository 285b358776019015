#include "Models/SpecialPages/TwinTablesDocumentModelGenerator.h"
#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Finders/Lines/ExtractedLines.h"
#include "Finders/Lines/LinesBuilderForTableAnalysis.h"
#include "Finders/Lines/LinesExtractor.h"
#include "Finders/Paragraphs/ParagraphsBuilder.h"
#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include "Finders/Tables/TableAnalyzer.h"
#include "Finders/Tables/TableHypothesesFinder.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Objects/Text/AlignmentCalculator.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <climits>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageRecognizer.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CModelGeneratorMaker maker(DM_TwinTablesModel,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CTwinTablesDocumentModelGenerator; });

// Counts the rules in columns [from, to) of the profile. One that ends at `limit` or behind is the edge of the frame.
int countRules(const Kst::CArray<int>& profile, int from, int to, int limit = INT_MAX) {
    int count = 0;
    for (int x = from; x < to; x++) {
        if (profile[x] == 0)
            continue;
        x = FindFirstNotGreater(profile.GetPtr(), x, to, 0);
        if (x >= limit)
            break;
        count++;
    }
    return count;
}

}

CTwinTablesDocumentModelGenerator::CTwinTablesDocumentModelGenerator() = default;
CTwinTablesDocumentModelGenerator::~CTwinTablesDocumentModelGenerator() = default;

void CTwinTablesDocumentModelGenerator::DoPrepare() {
    if (!findFrame())
        SetStopped();
}

bool CTwinTablesDocumentModelGenerator::findFrame() {
    const Image::IRegion* const area = GetContext().GetAnalysedArea();
    const IExtractedObjects& extractedObjects = *GetContext().GetPageObjects()->GetExtractedObjects();
    CSeparatorsBoxesBuilder builder(area, extractedObjects.GetResolution(), {}, {});
    builder.AddBlackSeparators(true, extractedObjects);
    Kst::CArray<CSeparatorsBox> boxes;
    builder.BuildBoxes(boxes, nullptr);
    if (boxes.Size() != 1 || !area->ContainsRect(boxes.First().Rect))
        return false;
    boxRect = boxes.First().Rect;
    const Kst::CArray<int> profile = buildRulesProfile();
    middleRule = findMiddleRule(profile);
    if (middleRule.IsEmpty())
        return false;
    const CSRect inner = boxes.First().GetInnerRect();
    const int margin = std::max(inner.Left - boxRect.Left, boxRect.Right - inner.Right);
    const int end = profile.Size() - margin;
    return countRules(profile, margin, middleRule.Begin - boxRect.Left) ==
        countRules(profile, middleRule.End - boxRect.Left, end, end - margin);
}

// The length of vertical rules in each column of the frame, weighted with their qualities.
Kst::CArray<int> CTwinTablesDocumentModelGenerator::buildRulesProfile() const {
    const int width = boxRect.Width();
    Kst::CArray<int> profile;
    profile.SetSize(width + 1);
    auto rules = GetContext().GetPageObjects()->GetExtractedObjects()->GetVertBlackSeparators().FindInRect(boxRect);
    for (const CBlackSeparator* rule : rules) {
        const int begin = std::max(rule->GetLeft() - boxRect.Left, 0);
        const int end = std::min(rule->GetRight() - boxRect.Left, width);
        if (begin >= end)
            continue;
        const int length = GetCommonLength({rule->GetTop(), rule->GetBottom()}, {boxRect.Top, boxRect.Bottom});
        const int weight = static_cast<int>(rule->GetQuality().Scale(length));
        profile[begin] += weight;
        profile[end] -= weight;
    }
    AccumulateInPlace(profile.GetPtr(), 0, profile.Size());
    return profile;
}

// The long rule that is nearest to the middle, in the middle third. Empty without any.
CShortInterval CTwinTablesDocumentModelGenerator::findMiddleRule(const Kst::CArray<int>& profile) const {
    const int width = boxRect.Width();
    const int middle = width / 2;
    const int minLength = boxRect.Height() / 3;
    for (int i = 0; i < width / 6; i++) {
        for (const int x : {middle - i, middle + i}) {
            if (profile[x] >= minLength)
                return {boxRect.Left + FindLastNotGreater(profile.GetPtr(), 0, x, 0),
                    boxRect.Left + FindFirstNotGreater(profile.GetPtr(), x, width, 0)};
        }
    }
    return {};
}

Kst::CPtr<CDocumentModelInstance> CTwinTablesDocumentModelGenerator::DoGenerateNextInstance() {
    if (tableLines == nullptr) {
        if (!readTableLines())
            SetStopped();
    } else if (!areParagraphsRead) {
        const CSRect& rect = GetContext().GetAnalysedAreaRect();
        paragraphsAbove = readParagraphs(rect.Top, boxRect.Top);
        paragraphsBelow = readParagraphs(boxRect.Bottom, rect.Bottom);
        areParagraphsRead = true;
    } else if (!surroundingsQuality.IsDefined()) {
        surroundingsQuality = calculateSurroundingsQuality();
    } else if (twinTables == nullptr) {
        if (!analyseTables())
            SetStopped();
    } else {
        SetStopped();
        return new CTwinTablesModelInstance(GetContext(), twinTables.Ptr(), paragraphsAbove, paragraphsBelow,
            twinTables->GetQuality() * surroundingsQuality * calculateSurroundingsWeight());
    }
    return nullptr;
}

// Estimates the quality that is still possible: what is not known yet is taken to be good.
CQuality CTwinTablesDocumentModelGenerator::DoGetNextInstanceUpperQuality() const {
    CQuality quality = areParagraphsRead ? CQuality::BestQuality : calculateSurroundingsWeight();
    if (twinTables != nullptr)
        quality = quality * twinTables->GetQuality();
    return surroundingsQuality.IsDefined() ? quality * surroundingsQuality : quality;
}

bool CTwinTablesDocumentModelGenerator::readTableLines() {
    Scrivo::IPageObjects* const pageObjects = GetContext().GetPageObjects();
    tableLines = CLinesBuilderForTableAnalysis(CreateRegion(boxRect).Ptr(), pageObjects).BuildLines();
    if (tableLines == nullptr)
        return false;
    const Kst::CPtr<IObjectsExtraction> extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    textHeight = extraction->CreateSession(pageObjects->GetPageInfo())
                     ->MeasureTextHeight(*tableLines, GetContext().IsDigitalPage(),
                         pageObjects->GetExtractedObjects()->GetResolution());
    return textHeight != -1;
}

CTwinTablesDocumentModelGenerator::CParagraphs CTwinTablesDocumentModelGenerator::readParagraphs(
    int top, int bottom) const {
    CParagraphs paragraphs;
    const CDocumentModelContext& context = GetContext();
    const CSRect& rect = context.GetAnalysedAreaRect();
    const Kst::CPtr<Image::IRegion> region = context.GetAnalysedArea()->Copy();
    region->IntersectRect(CSRect(rect.Left, top, rect.Right, bottom));
    if (region->IsEmpty())
        return paragraphs;
    CLinesExtractor extractor(region.Ptr(), context.GetPageObjects());
    extractor.SetSkipLinesMerging(true);
    CExtractedLines lines;
    extractor.Extract(lines);
    CParagraphsBuilder builder(context.GetPageObjects(), lines);
    builder.KeepWeakParagraphs = true;
    CDropCaps releasedDropCaps;
    builder.Build(paragraphs, releasedDropCaps);
    return paragraphs;
}

// Whether the paragraphs have all the text around the frame and are not rather columns.
CQuality CTwinTablesDocumentModelGenerator::calculateSurroundingsQuality() const {
    Kst::CArray<CSRect> rects{boxRect};
    for (const CParagraphs* paragraphs : {&paragraphsAbove, &paragraphsBelow}) {
        for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : *paragraphs) {
            for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph->GetLines())
                rects.Add(line->GetRect());
        }
    }
    const CQuality coverageQuality = CTextColumnQualityCalculator(GetContext().GetPageObjects(), false)
                                         .CalculateLostTextQuality(*GetContext().GetAnalysedArea(),
                                             *CreateRegionFromRects(rects), textHeight, false);
    return calculateSideQuality(paragraphsAbove) * coverageQuality * calculateSideQuality(paragraphsBelow);
}

CQuality CTwinTablesDocumentModelGenerator::calculateSideQuality(const CParagraphs& paragraphs) const {
    if (paragraphs.IsEmpty())
        return CQuality::BestQuality;
    CTextColumnQualityCalculator::CColumnDescription column;
    column.KernelHeight = textHeight;
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs) {
        column.Lines.Append(paragraph->GetLines());
        column.Rect.UnionRect(paragraph->GetRect());
        objects.Add(paragraph.Ptr());
    }
    column.Alignment = SelectPredominantAlignment(objects);
    return CTextColumnQualityCalculator(GetContext().GetPageObjects(), false).CalculateSeparatorsQuality(column);
}

// Estimates the quality of the page with a perfect frame: the paragraphs around it are as good as they are, and all
// weigh by their heights.
CQuality CTwinTablesDocumentModelGenerator::calculateSurroundingsWeight() const {
    Kst::CArray<CQualityPerPiece> pieces{{CQuality::BestQuality, boxRect.Height()}};
    for (const CParagraphs* paragraphs : {&paragraphsAbove, &paragraphsBelow}) {
        for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : *paragraphs)
            pieces.Add({paragraph->GetQuality(), paragraph->GetRect().Height()});
    }
    return CQuality::CombineQualities(pieces);
}

// Finds the structures of both tables, which have the middle rule as a border.
bool CTwinTablesDocumentModelGenerator::analyseTables() {
    const CDocumentModelContext& context = GetContext();
    Scrivo::IPageObjects* const pageObjects = context.GetPageObjects();
    Kst::CArray<CTableColumnInfo> columns;
    CTableHypothesesFinder::BuildTableColumns(pageObjects->GetExtractedObjects(),
        pageObjects->GetPageInfo()->GetLanguageKind(), *tableLines, false, context.IsDigitalPage(), columns);
    const auto analyse = [&](int left, int right) {
        const CSRect rect(left, boxRect.Top, right, boxRect.Bottom);
        return CTableAnalyzer(rect, pageObjects, context.GetRecognizer(), 0, tableLines.Ptr(), columns)
            .Analyze(GetEnabledTableStructureModels(context.GetTableAnalysisParams()));
    };
    const Kst::CPtr<CTableStructure> first = analyse(boxRect.Left, middleRule.End);
    const Kst::CPtr<CTableStructure> second = first == nullptr ? nullptr : analyse(middleRule.Begin, boxRect.Right);
    if (second == nullptr)
        return false;
    twinTables = CTwinTablesDocumentModelObject::Create(first.Ptr(), second.Ptr(), pageObjects);
    twinTables->Calculate();
    return true;
}

}
