#include "Finders/Tables/TableHypothesesFinder.h"

#include "Finders/Tables/Hypotheses/TableColumnsBuilder.h"
#include "Finders/Tables/Hypotheses/TableHypothesesByWhiteRectsFinder.h"
#include "Finders/Tables/Hypotheses/TableHypothesesInputs.h"
#include "Finders/Tables/Hypotheses/TableHypothesesSearch.h"
#include "Finders/Tables/TableHypothesesFinderParams.h"
#include <algorithm>
#include <AreaAnswersCache.h>
#include <ArrayTools.h>
#include <LanguageKind.h>
#include <PageKind.h>
#include <RecognizerTools.h>
#include <Region.h>
#include <Rounding.h>
#include <utility>

namespace Folian {

namespace {

constexpr int UsualLineHeight = 5; // in points

using CAreaColumnsCache = CAreaAnswersCache<bool, Kst::CArray<CTableColumnInfo>>; // by `allowWidePairs`

constinit thread_local CAreaColumnsCache* areaColumns = nullptr;

void buildAreaTableColumns(const Image::IRegion& area, Scrivo::IPageObjects& pageObjects, bool allowWidePairs,
    Kst::CArray<CTableColumnInfo>& columns) {
    const Kst::CPtr<Scrivo::IPageInfo> pageInfo = pageObjects.GetPageInfo();
    CTableHypothesesInputs inputs(area, pageObjects);
    inputs.CollectSeparators(true);
    inputs.AddBordersOfInvertedZones();
    inputs.ExtractLines();
    CTableHypothesesFinder::BuildTableColumns(pageObjects.GetExtractedObjects(), pageInfo->GetLanguageKind(),
        *inputs.Lines, allowWidePairs, IsDigitalPage(*pageInfo), columns);
}

}

CTableHypothesesFinder::CTableHypothesesFinder(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects)
    : area(area), pageObjects(pageObjects), params(new CTableHypothesesFinderParams) {
}

CTableHypothesesFinder::~CTableHypothesesFinder() = default;

void CTableHypothesesFinder::CreateStaticCache() {
    CTableHypothesesInputs::CreateCache();
    areaColumns = new CAreaColumnsCache;
    areaColumns->Enable();
}

void CTableHypothesesFinder::DestroyStaticCache() {
    delete std::exchange(areaColumns, nullptr);
    CTableHypothesesInputs::DestroyCache();
}

ITableHypothesesFinderParams& CTableHypothesesFinder::GetParams() {
    return *params;
}

void CTableHypothesesFinder::SetParams(const ITableHypothesesFinderParams& newParams) {
    params = newParams.Clone();
}

void CTableHypothesesFinder::AddWhiteSeparators(const Kst::CArray<Kst::CPtr<CWhiteSeparator>>& separators) {
    whiteSeparators.Append(separators);
}

void CTableHypothesesFinder::AddTableColumns(const Kst::CArray<CTableColumnInfo>& columns) {
    tableColumns.Append(columns);
    hasTableColumns = true;
}

void CTableHypothesesFinder::SetLines(CLineFragments* newLines) {
    lines = newLines;
}

void CTableHypothesesFinder::FindHypotheses(Kst::CArray<CTableSplitLine>& hypotheses) {
    hypotheses.DeleteAll();
    Kst::Check(area != nullptr);
    const IExtractedObjects& extractedObjects = *pageObjects->GetExtractedObjects();
    const Kst::CPtr<Scrivo::IPageInfo> pageInfo = pageObjects->GetPageInfo();
    const bool isDigitalPage = IsDigitalPage(*pageInfo);

    CTableHypothesesInputs inputs(*area, *pageObjects);
    inputs.CollectSeparators(!params->GetSkipGradientSeparators());
    if (!params->GetSkipInvertedZones())
        inputs.AddBordersOfInvertedZones();
    if (params->GetUseTextLayout())
        inputs.AddJoinedSeparators();
    if (lines != nullptr)
        inputs.Lines = lines;
    else
        inputs.ExtractLines();
    if (isDigitalPage) {
        for (CLineFragment* line : *inputs.Lines) {
            int upper = -1;
            int base = -1;
            line->CalculateKernelByLetters(IsCjkLanguageKind(pageInfo->GetLanguageKind()), true, upper, base);
            line->SetKernelLines(upper, base);
        }
    }
    const int lineHeight = CalculateAverageLineHeight(pageInfo->GetLanguageKind(), *inputs.Lines);
    if (lineHeight != -1) {
        inputs.RemoveShortSeparators(lineHeight);
        inputs.RemoveUnderlines(lineHeight);
    }

    const CHypothesisRectFitter fitter(*area, extractedObjects.GetWordFragments());
    CTableHypothesesSearch search = {
        *params, extractedObjects, *pageInfo, fitter, *inputs.Lines, lineHeight, inputs.DrawnSeparators};
    if (!params->GetSkipSeparatorGroups())
        FindTablesBySeparatorGroups(search, inputs.WhiteSeparators, hypotheses);
    for (const Kst::CPtr<CWhiteSeparator>& separator : whiteSeparators)
        inputs.WhiteSeparators.Add(separator.Ptr());
    if (lineHeight != -1 && !(params->GetSkipTextColumns() && params->GetSkipWhiteSeparators()))
        inputs.RemoveWhiteSeparatorsBesideUnderlines(lineHeight);

    if (!params->GetSeparatorTablesOnly()) {
        if (!params->GetSkipTextColumns() && !search.IsFull())
            FindTablesByTextColumns(search, inputs.WhiteSeparators, tableColumns, hypotheses);
        if (!params->GetSkipTextColumns() && hasTableColumns && !search.IsFull())
            FindTablesByKeyRows(search, inputs.WhiteSeparators, hypotheses);
        if (!params->GetSkipWhiteSeparators() && !search.IsFull() &&
            (params->GetUseTextLayout() || params->GetWhiteSeparatorsAlways()))
            FindTablesByWhiteSeparators(search, inputs.WhiteSeparators, hypotheses);
        if (!params->GetSkipWhiteRects() && !search.IsFull() && params->GetUseTextLayout()) {
            Kst::CArray<CTableSplitLine> found;
            CTableHypothesesByWhiteRectsFinder(fitter.GetAreaRect(), pageObjects.Ptr(), *inputs.Lines, lineHeight)
                .FindHypotheses(found);
            CTableHypothesesSearch::Append(found, hypotheses);
        }
    }
    if (isDigitalPage)
        removePictures(lineHeight, hypotheses);
}

// Drops lines of which two opposite edges are those of a large picture.
void CTableHypothesesFinder::removePictures(int lineHeight, Kst::CArray<CTableSplitLine>& hypotheses) const {
    const IExtractedObjects& extractedObjects = *pageObjects->GetExtractedObjects();
    const int distance =
        lineHeight != -1 ? lineHeight : ConvertPointsToPixels(UsualLineHeight, extractedObjects.GetResolution());
    const auto areClose = [distance](int a, int b) { return std::abs(a - b) <= distance; };
    RemoveIf(hypotheses, [&](const CTableSplitLine& hypothesis) {
        const CSRect& rect = hypothesis.Rect;
        auto words = extractedObjects.GetWordFragments().FindInRect(rect);
        return std::ranges::any_of(words, [&](const CWordFragment* word) {
            const CSRect& picture = word->GetRect();
            return word->GetQuality() == CQuality::WorstQuality && word->IsXPicture() &&
                std::min(picture.Width(), picture.Height()) >= 5 * distance &&
                ((areClose(picture.Top, rect.Top) && areClose(picture.Bottom, rect.Bottom)) ||
                    (areClose(picture.Left, rect.Left) && areClose(picture.Right, rect.Right)));
        });
    });
}

// Averages the heights of the lines. Wide lines count for more. Marks that were hardly read say nothing.
int CTableHypothesesFinder::CalculateAverageLineHeight(TLanguageKind languageKind, const CLineFragments& lines) {
    const CQuality minWordQuality = HasIntricateLetters(languageKind) ? 512 : 47;
    long long areaSum = 0;
    long long widthSum = 0;
    for (const CLineFragment* line : lines) {
        const auto& words = line->GetWordFragments();
        if (words.Size() == 1 && words.First()->GetQuality() < minWordQuality)
            continue;
        const CSRect& rect = line->GetRect();
        areaSum += static_cast<long long>(rect.Width()) * rect.Height();
        widthSum += rect.Width();
    }
    return widthSum == 0 ? -1 : static_cast<int>(DivideRounded(areaSum, widthSum));
}

void CTableHypothesesFinder::BuildTableColumns(IExtractedObjects* extractedObjects, TLanguageKind languageKind,
    const CLineFragments& lines, bool allowWidePairs, bool isDigitalPage, Kst::CArray<CTableColumnInfo>& columns) {
    const int lineHeight = CalculateAverageLineHeight(languageKind, lines);
    if (lineHeight == -1)
        return;
    CTableColumnsBuilder builder(*extractedObjects, languageKind, isDigitalPage, lineHeight, allowWidePairs);
    for (const CLineFragment* line : lines)
        builder.AddLine(*line);
    builder.Build(columns);
    columns.QuickSort([](const CTableColumnInfo& a, const CTableColumnInfo& b) { return a.Rect.Left < b.Rect.Left; });
}

void CTableHypothesesFinder::BuildAreaTableColumns(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects,
    bool allowWidePairs, Kst::CArray<CTableColumnInfo>& columns) {
    Kst::Check(area != nullptr && pageObjects != nullptr);
    if (areaColumns == nullptr) {
        buildAreaTableColumns(*area, *pageObjects, allowWidePairs, columns);
        return;
    }
    if (const Kst::CArray<CTableColumnInfo>* const known = areaColumns->Find(pageObjects, *area, allowWidePairs)) {
        columns = *known;
        return;
    }
    buildAreaTableColumns(*area, *pageObjects, allowWidePairs, columns);
    areaColumns->Add(pageObjects, *area, allowWidePairs, columns);
}

}
