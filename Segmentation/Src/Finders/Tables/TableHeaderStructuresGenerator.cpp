#include "Finders/Tables/TableHeaderStructuresGenerator.h"

#include "Finders/Tables/Headers/DendriticHeaderSearch.h"
#include "Finders/Tables/Headers/RowOfColumnNumbers.h"
#include "Finders/Tables/Headers/TableHeaderStructuresComparator.h"
#include "Finders/Tables/Headers/VexlorHeaderModel.h"
#include "Objects/Tables/TableWordSpacingCalculator.h"
#include <ObjectsCache.h>

namespace Folian {

namespace {

using CHypotheses = Kst::CArray<CTableHeaderStructureHypothesis>;

struct CFoundHeaders {
    CTableHeaderAnalysisCommonParams Params;
    unsigned Models;
    TTableHeaderSide Side;
    CHypotheses Headers;
};

class CFoundHeadersCache : public CObjectsCache<CFoundHeaders> {
public:
    void Add(const CFoundHeaders& headers) { addEntry(headers); }
    const CHypotheses* Find(
        const CTableHeaderAnalysisCommonParams& params, unsigned models, TTableHeaderSide side) const {
        for (const CFoundHeaders* entry : getEntries()) {
            if (entry->Models == models && entry->Side == side && entry->Params.IsEqual(params))
                return &entry->Headers;
        }
        return nullptr;
    }
};

constinit thread_local CFoundHeadersCache* foundHeaders = nullptr;

// The words of the lines in the table, but for pieces of its rules.
void collectWords(const CTableHeaderAnalysisCommonParams& params, Kst::CArray<CSeparatedObject>& words) {
    for (const CLineFragment* line : *params.Lines) {
        const auto isRule = [&](const Kst::CPtr<CSplitPoint>& splitPoint) {
            return splitPoint->IsDrawn() && IsLineCrossedBySplitPoint(params.LineHeight, *splitPoint, *line);
        };
        if (!params.Rect.IncludesRect(line->GetRect()) || std::ranges::any_of(params.HorzSplitPoints, isRule))
            continue;
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            if (!word->GetRect().IsEmpty())
                words.Add(CSeparatedObject(word.Ptr(), false));
        }
    }
}

template <class T, class TObjects>
CIrregularGrid<T> makeGrid(const CTableHeaderAnalysisCommonParams& params, const TObjects& objects) {
    const auto getPositions = [](const Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints) {
        Kst::CArray<short> positions;
        for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints)
            positions.Add(static_cast<short>(splitPoint->GetPosition()));
        return positions;
    };
    CIrregularGrid<T> grid(params.Rect, getPositions(params.HorzSplitPoints), getPositions(params.VertSplitPoints));
    for (const T& object : objects)
        grid.AddObject(&object);
    return grid;
}

void findGaps(const Kst::CArray<CSeparatedObject>& words, Kst::CArray<CTableGap>& gaps) {
    Kst::CArray<CSRect> rects;
    for (const CSeparatedObject& word : words)
        rects.Add(word.GetRect());
    Kst::CArray<CIndexedWhiteRect> whiteRects;
    FindWhiteRects(rects, whiteRects);
    for (const CIndexedWhiteRect& whiteRect : whiteRects)
        gaps.Add(CTableGap(whiteRect.Rect));
}

}

CTableHeaderStructuresGenerator::CTableHeaderStructuresGenerator(const CTableHeaderAnalysisCommonParams& params)
    : params(params) {
}

CTableHeaderStructuresGenerator::~CTableHeaderStructuresGenerator() = default;

void CTableHeaderStructuresGenerator::CreateCache() {
    Kst::Check(foundHeaders == nullptr);
    const Kst::CMemoryManagerSwitcher switcher(Kst::GetDefaultMemoryManager());
    foundHeaders = new CFoundHeadersCache;
    foundHeaders->Enable();
}

void CTableHeaderStructuresGenerator::DestroyCache() {
    Kst::Check(foundHeaders != nullptr);
    delete std::exchange(foundHeaders, nullptr);
}

void CTableHeaderStructuresGenerator::Generate(CHypotheses& hypotheses) {
    findOrGenerate(TCS_Top, hypotheses);
}

void CTableHeaderStructuresGenerator::GenerateLeftHeader(CHypotheses& hypotheses) {
    findOrGenerate(TCS_Left, hypotheses);
}

void CTableHeaderStructuresGenerator::findOrGenerate(TTableHeaderSide side, CHypotheses& hypotheses) const {
    const CHypotheses* const known = foundHeaders == nullptr ? nullptr : foundHeaders->Find(params, Models, side);
    if (known != nullptr) {
        hypotheses = *known;
        return;
    }
    hypotheses.DeleteAll();
    if (side == TCS_Top)
        generate(hypotheses);
    else
        generateLeftHeader(hypotheses);
    if (foundHeaders != nullptr)
        foundHeaders->Add({params, Models, side, hypotheses});
}

void CTableHeaderStructuresGenerator::generateLeftHeader(CHypotheses& hypotheses) const {
    Kst::Check(params.WantedHeaders != WH_All);
    if (params.VertSplitPoints.IsEmpty() || (Models & 1u << THM_VexlorModel) == 0)
        return;
    Kst::CArray<Kst::CPtr<CTableHeaderStructure>> headers;
    GenerateVexlorHeader(params, makeGrid<CSeparatedObject>(params, Kst::CArray<CSeparatedObject>()), false, headers);
    if (!headers.IsEmpty())
        hypotheses.Add({headers.First(), 0});
}

void CTableHeaderStructuresGenerator::generate(CHypotheses& hypotheses) const {
    if (params.HorzSplitPoints.IsEmpty())
        return;
    Kst::CArray<CSeparatedObject> words;
    collectWords(params, words);
    const CTableWordsGrid wordsGrid = makeGrid<CSeparatedObject>(params, words);
    CTableHeaderCellPenaltiesCalculator penaltiesCalculator(params, wordsGrid);

    Kst::CArray<Kst::CPtr<CTableHeaderStructure>> headers;
    if ((Models & 1u << THM_WithRowOfColumnNumbers) != 0)
        GenerateHeadersWithRowOfColumnNumbers(params, wordsGrid, headers);
    if ((Models & 1u << THM_Dendritic) != 0) {
        Kst::CArray<CTableGap> gaps;
        findGaps(words, gaps);
        const CTableGapsGrid gapsGrid = makeGrid<CTableGap>(params, gaps);
        CDendriticHeaderSearch(params, wordsGrid, gapsGrid, penaltiesCalculator).Generate(headers);
    }
    if ((Models & 1u << THM_VexlorModel) != 0)
        GenerateVexlorHeader(params, wordsGrid, true, headers);
    if (headers.IsEmpty())
        return;
    if (params.WantedHeaders == WH_All || headers.Size() == 1) {
        for (const Kst::CPtr<CTableHeaderStructure>& header : headers)
            hypotheses.Add({header, 0});
        return;
    }

    CTableCellLinesExtractor linesExtractor(
        params.ExtractedObjects.Ptr(), params.PageInfo.Ptr(), params.LineHeight, true);
    const int wordSpacing = CTableWordSpacingCalculator(params.Rect, params.LineHeight, params.GetResolution(), words)
                                .Calculate(params.VertSplitPoints);
    const CTableHeaderStructuresComparator comparator(
        {params, wordsGrid, linesExtractor, penaltiesCalculator, wordSpacing});
    Kst::CArray<int> candidates;
    for (int i = 0; i < headers.Size(); i++)
        candidates.Add(i);
    Kst::CArray<CPenalizedIndex> ranked;
    RankCandidates(
        candidates, params.WantedHeaders == WH_Best,
        [&](int a, int b) { return comparator.Compare(*headers[a], *headers[b]); }, ranked);
    for (const CPenalizedIndex& header : ranked)
        hypotheses.Add({headers[header.Index], header.Penalty});
}

}
