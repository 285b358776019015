/*
 * Judges a reading of a page area by a chain of fault tests and accepts it when none of them finds
 * a fault. Verify first turns away null, free text and low quality, then gathers the layout
 * blocks, objects and tables into one CReading, which each test in Faults gets by const reference.
 * The tests compare that reading with the words, separators, boxes, tables and charts extracted
 * from the page. A test made for columns answers false for a form and the other way round, and
 * table tests see nothing unless the reading is one column. The gathering therefore has to be
 * finished before the chain runs.
 */
#include "PageAreaModelInstanceVerifier.h"

#include "Finders/Pictures/PictureClassifier.h"
#include "Finders/Tables/TableQualityCalculator.h"
#include "FoundLayout/FoundChartBlock.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/KeyValue/KeyValuePageInstance.h"
#include "Models/KeyValue/KeyValueTableQualityCalculator.h"
#include "Models/Text/TextOnlyDocumentModelInstance.h"
#include "Objects/Charts/Chart.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <Errors.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <TextLayer.h>
#include <XObjectInfo.h>
#include <XTools.h>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

using CBlocks = Kst::CArray<Kst::CPtr<const CFoundBlock>>;
using CIntervals = Kst::CArray<CShortInterval>;
using CObjects = Kst::CArray<Kst::CPtr<CDocumentModelObject>>;

// With these limits a column of raw quality 600 is not refused outright, but hasManyTextIncuts,
// isWhiteColumnBetweenStyles and isWordCut all look at it. One of 650 is spared the first of
// these, and one of 716 or more is spared all three.
constexpr CQuality MinQuality = 512;
constexpr CQuality MinKeyValueQuality = 614;
constexpr CQuality MinUsualQuality = 614; // better ones are spared some tests
constexpr CQuality MinSureQuality = 716;
// Compared with the quality of a single chart, not with that of the reading.
constexpr CQuality MinChartQuality = 409;

// An empty rectangle gives the default interval, whatever its Left and Right hold.
CShortInterval getColumns(const CSRect& rect) {
    return rect.IsEmpty() ? CShortInterval() : CShortInterval(rect.Left, rect.Right);
}
CShortInterval getRows(const CSRect& rect) {
    return rect.IsEmpty() ? CShortInterval() : CShortInterval(rect.Top, rect.Bottom);
}
// Shared ends count as contained, so an interval contains itself.
bool contains(const CShortInterval& outer, const CShortInterval& inner) {
    return outer.Begin <= inner.Begin && inner.End <= outer.End;
}

template <class T, class TPredicate> bool anyOf(const T& container, TPredicate predicate) {
    return std::ranges::any_of(container, predicate);
}

// What a verifier knows, and the reading in question.
struct CReading {
    // Verify fills these members by position, so their order here must match its braced list.
    const CDocumentModelContext& Context;
    const CPageArea& Area;
    Scrivo::IPageObjects& Page;
    const IExtractedObjects& ExtractedObjects;
    const int TextHeight;

    const CDocumentModelInstance& Instance;
    CBlocks Blocks;
    // Of one column or of a form, else empty.
    CObjects Objects;
    // Raw pointers to structures that belong to the table objects, so they are good only as long
    // as the reading's instance lives.
    Kst::CArray<const CTableStructure*> Tables; // those of one column

    const CSRect& GetAreaRect() const { return Area.GetRect(); }
    bool IsColumn() const { return Instance.GetModel() == DM_SingleColumnModel; }
    bool IsForm() const { return Instance.GetModel() == DM_KeyValueModel; }
    bool IsBelow(CQuality quality) const { return Instance.GetRawQuality() < quality; }

    // The type tag picks the objects and the cast confirms them: a tag that does not go with T
    // fails the Check instead of being skipped.
    template <class T> Kst::CArray<const T*> GetObjectsOfType(TDocumentModelObjectType type) const {
        Kst::CArray<const T*> result;
        for (const Kst::CPtr<CDocumentModelObject>& object : Objects) {
            if (object->GetType() != type)
                continue;
            const auto* const typedObject = dynamic_cast<const T*>(object.Ptr());
            Kst::Check(typedObject != nullptr);
            result.Add(typedObject);
        }
        return result;
    }
    // Unlike GetObjectsOfType this casts without a test, so the caller must name the T that
    // belongs to the block type.
    template <class T> Kst::CArray<const T*> GetBlocksOfType(TFoundBlockType type) const {
        Kst::CArray<const T*> result;
        for (const Kst::CPtr<const CFoundBlock>& block : Blocks) {
            if (block->GetType() == type)
                result.Add(static_cast<const T*>(block.Ptr()));
        }
        return result;
    }
    Kst::CArray<const CWhiteSeparator*> GetWhiteSeparators(const CSRect& rect) const {
        auto separators = ExtractedObjects.GetVertWhiteSeparators().FindInRect(rect);
        return separators;
    }
    Kst::CArray<const CWordFragment*> GetWords(const CSRect& rect) const {
        auto words = ExtractedObjects.GetWordFragments().FindInRect(rect);
        return words;
    }
    Kst::CArray<const CSeparatorsBox*> GetBoxes(const CSRect& rect) const {
        Kst::CArray<const CSeparatorsBox*> boxes;
        Area.GetObjectsContainer().GetSeparatorsBoxes(rect, boxes);
        return boxes;
    }
};

// Recognised by class and not by model, and refused by Verify whatever its quality.
bool isFreeText(const CReading& reading) {
    return dynamic_cast<const CTextOnlyDocumentModelInstance*>(&reading.Instance) != nullptr;
}
bool isBad(const CReading& reading) {
    return reading.IsBelow(reading.IsForm() ? MinKeyValueQuality : MinQuality);
}

// Whether the layout loses a table or chart of the area. A table must be a table there too, and a chart a chart: over
// three quarters of it, and with nothing else on it.
bool isTableOrChartLost(const CReading& reading, const CPageAreaObject& object) {
    const long long objectArea = object.GetRect().Area();
    bool isFound = false;
    // For a table of area 1000, a block sharing 250 or less is passed over. A table block sharing
    // 251 to 749 means the table was torn, and one sharing 750 or more keeps it.
    for (const Kst::CPtr<const CFoundBlock>& block : reading.Blocks) {
        const long long common = IntersectRects(block->GetRect(), object.GetRect()).Area();
        if (common <= objectArea / 4)
            continue;
        const bool isMostlyCovered = common >= 3 * objectArea / 4;
        if (object.GetType() == PAOT_Chart) {
            if (!isMostlyCovered)
                return true;
            isFound |= block->GetType() == FBT_Chart;
        } else if (block->GetType() == FBT_Table) {
            if (!isMostlyCovered)
                return true;
            isFound = true;
        } else if (block->GetType() == FBT_Chart) {
            // A chart may take the place of a table, but it has to cover more than three quarters
            // of it and be of strictly higher quality. With an area of 1000, sharing 750 is still
            // too little here, though it is enough for a table block.
            const CChart* const chart = static_cast<const CFoundChartBlock&>(*block).GetChart();
            const CQuality tableQuality = static_cast<const CPageAreaTable&>(object).GetObject()->GetQuality();
            if (common <= 3 * objectArea / 4 || chart == nullptr || chart->GetQuality() <= tableQuality)
                return true;
            isFound = true;
        } else {
            return true;
        }
    }
    // An object on which every block was passed over as too small, or on which there is no block,
    // is lost as well.
    return !isFound;
}
bool areTablesOrChartsLost(const CReading& reading) {
    Kst::CArray<const CPageAreaObject*> objects;
    reading.Area.GetObjectsContainer().GetObjects(
        CPageAreaObjectRequest(1u << PAOT_Table | 1u << PAOT_Chart, reading.GetAreaRect()), objects);
    return anyOf(objects, [&](const CPageAreaObject* object) { return isTableOrChartLost(reading, *object); });
}

// Finds a column of less than usual quality whose incuts are all plain text and have more than two
// leaf blocks between them. Two incuts with one and two text blocks make three, which is a fault.
// A single incut that is one object, comes from a separator box, keeps its own edge, has no
// instance or holds anything but text clears the whole reading.
bool hasManyTextIncuts(const CReading& reading) {
    if (!reading.IsColumn() || !reading.IsBelow(MinUsualQuality))
        return false;
    int count = 0;
    for (const CIncutEntry& entry :
        static_cast<const CSingleColumnDocumentModelInstance&>(reading.Instance).GetIncuts()) {
        const CTextColumnIncut& incut = entry.Incut;
        if (incut.IsSingleObject() || incut.IsFromSeparatorBox() || incut.KeepsOwnEdge() || entry.Instance == nullptr)
            return false;
        CBlocks blocks;
        entry.Instance->GetFoundLayout().GetLeafBlocks(blocks);
        if (anyOf(blocks, [](const auto& block) { return block->GetType() != FBT_Text; }))
            return false;
        count += blocks.Size();
    }
    return count > 2;
}

// The styles of the source text of some lines; the first one when all are equal.
struct CStyles {
    bool IsEmpty = true;
    bool AreEqual = true;
    int First = 0;

    void Add(const CLineFragment& line) {
        for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
            ForEachTextRun(word->GetXObjectInfo(), [this](const CXTextRunObjectInfo& run) {
                const int style = run.GetRun()->GetStyle();
                // The order of these three steps matters: IsEmpty must still be true when the
                // first style arrives, or that style would be compared with the initial 0. Styles
                // 3, 3, 5 leave First at 3 and AreEqual false.
                AreEqual &= IsEmpty || style == First;
                First = IsEmpty ? style : First;
                IsEmpty = false;
            });
        }
    }
};
// Whether text blocks run over a white column between texts of different styles.
bool isWhiteColumnBetweenStyles(const CReading& reading) {
    if (!reading.IsColumn() || !reading.IsBelow(MinSureQuality) || !reading.Page.IsSourceImageSynthetic() ||
        reading.ExtractedObjects.GetWordFragments().IsEmpty())
        return false;
    return anyOf(reading.GetWhiteSeparators(reading.GetAreaRect()), [&](const CWhiteSeparator* separator) {
        // The separator is widened sideways to reach the lines next to it. With a text height of
        // 20, one from 500 to 540 takes in the lines between 440 and 600.
        const CSRect rect = InflatedRect(separator->GetRect(), 3 * reading.TextHeight, 0);
        Kst::CArray<const CLineFragment*> lines;
        reading.Area.GetObjectsContainer().GetLineFragments(rect, lines);
        const CSRect linesRect = UniteRects(lines);
        // One text block has to hold all these lines together. If they are spread over several
        // blocks, the layout already keeps the sides apart.
        if (!linesRect.IsEmpty() && !anyOf(reading.Blocks, [&](const auto& block) {
                return block->GetType() == FBT_Text && block->GetRect().IncludesRect(linesRect);
            }))
            return false;
        // A line that touches the middle bridges the gap, so the gap does not divide two texts and
        // the separator is dropped.
        const int middle = (separator->GetLeft() + separator->GetRight()) / 2;
        CStyles left, right;
        for (const CLineFragment* line : lines) {
            if (line->GetRight() >= middle && line->GetLeft() <= middle)
                return false;
            (line->GetRight() < middle ? left : right).Add(*line);
        }
        // Both sides need styled text and at least one must be uniform. Style 3 against style 5 is
        // a fault, and so is style 3 against a mixture; 3 against 3, or two mixtures, prove
        // nothing.
        return !left.IsEmpty && !right.IsEmpty && (left.AreEqual || right.AreEqual) &&
            (left.AreEqual != right.AreEqual || left.First != right.First);
    });
}

// Forms

bool isFirstKeyMissing(const CReading& reading) {
    // Looks at a form with exactly one table and asks whether the first cell of it has an empty
    // rectangle. A form with several tables passes, while one without a table block fails the
    // Check.
    if (!reading.IsForm())
        return false;
    const auto tables = reading.GetBlocksOfType<CFoundTableBlock>(FBT_Table);
    Kst::Check(!tables.IsEmpty());
    return tables.Size() == 1 && !tables[0]->GetCells().IsEmpty() && tables[0]->GetCells()[0]->GetRect().IsEmpty();
}
// Multiplies the key alignment qualities of all the form's tables into one before comparing it, so
// the tables are judged together. Without table objects the best quality stays and the form
// passes.
bool areKeysUnaligned(const CReading& reading) {
    if (!reading.IsForm())
        return false;
    CQuality quality = CQuality::BestQuality;
    for (const CTableDocumentModelObject* table : reading.GetObjectsOfType<CTableDocumentModelObject>(MOT_Table))
        quality = quality *
            CKeyValueTableQualityCalculator::CalculateKeyCellsAlignmentQuality(*table->GetTableInfo().Structure);
    return quality < MinKeyValueQuality;
}
bool isWhiteColumnInsideKeys(const CReading& reading) {
    if (!reading.IsForm())
        return false;
    for (const CFoundTableBlock* table : reading.GetBlocksOfType<CFoundTableBlock>(FBT_Table)) {
        for (const CWhiteSeparator* separator : reading.GetWhiteSeparators(table->GetRect())) {
            const CSRect& rect = separator->GetRect();
            // Takes the cells that have -1 as their left split. The white column must lie within
            // such a cell from side to side and run beside it for more than one text height, so a
            // small gap between two words of a key does not count.
            if (anyOf(table->GetCells(), [&](const Kst::CPtr<CFoundTableCell>& cell) {
                    return cell->GetLeftSplitIndex() == -1 &&
                        GetCommonLength(getRows(rect), getRows(cell->GetRect())) > reading.TextHeight &&
                        contains(getColumns(cell->GetRect()), getColumns(rect));
                }))
                return true;
        }
    }
    return false;
}
bool hasParagraphWithWideGap(const CReading& reading) {
    if (!reading.IsForm())
        return false;
    return anyOf(reading.GetObjectsOfType<CParagraphDocumentModelObject>(MOT_Paragraph),
        [](const CParagraphDocumentModelObject* paragraph) {
            // A height of -1 would make the limit below -5, which every gap exceeds.
            if (paragraph->GetKernelHeight() == -1)
                return false;
            CIntervals extents;
            for (const auto& line : paragraph->GetLines()) {
                for (const auto& word : line->GetFragments())
                    extents.Add(getColumns(word->GetRect()));
            }
            // The words of all lines are laid over each other, so a gap is left only where no line
            // has a word. It thus runs through the whole paragraph. With a kernel height of 10, a
            // gap of 50 passes and one of 51 is a fault.
            MergeIntervals(extents, 0);
            CIntervals gaps;
            GetIntervalGaps(extents, gaps);
            return anyOf(gaps,
                [paragraph](const CShortInterval& gap) { return gap.Length() > 5 * paragraph->GetKernelHeight(); });
        });
}
// Whether a paragraph of a form has rules beside it, which are those of a table.
bool isParagraphAmongRules(const CReading& reading) {
    if (!reading.IsForm())
        return false;
    const CSRect& areaRect = reading.Context.GetAnalysedAreaRect();
    return anyOf(reading.GetObjectsOfType<CParagraphDocumentModelObject>(MOT_Paragraph),
        [&](const CParagraphDocumentModelObject* paragraph) {
            const CSRect& rect = paragraph->GetRect();
            // Searches a strip as high as the paragraph but as wide as the whole analysed area,
            // since the rules are expected beside the text and not on it.
            auto rules = reading.ExtractedObjects.GetHorzBlackSeparators().FindInRect(
                CSRect(areaRect.Left, rect.Top, areaRect.Right, rect.Bottom));
            // It takes two rules, each within the area and reaching more than four text heights
            // past the paragraph on one side. With a text height of 20 and a paragraph ending at
            // 700, a rule that ends at 790 counts, whereas one that ends at 780 has to stick out
            // on the left instead.
            return std::ranges::count_if(rules, [&](const CBlackSeparator* rule) {
                return areaRect.IncludesRect(rule->GetRect()) &&
                    IsObjectInsideRegion(*rule, *reading.Context.GetAnalysedArea()) &&
                    std::max(rule->GetRight() - rect.Right, rect.Left - rule->GetLeft()) > 4 * reading.TextHeight;
            }) > 1;
        });
}

// Tables of one column

template <bool (*IsBad)(const CReading&, const CTableStructure&)> bool isAnyTable(const CReading& reading) {
    // The table test is a template argument, so each instance is a plain function of the signature
    // that Faults needs. Without tables the answer is false.
    return anyOf(reading.Tables, [&](const CTableStructure* table) { return IsBad(reading, *table); });
}

// Answers where the cut runs between cells and not through one.
CIntervals getFreeExtents(const CTableSplitPoint& split) {
    // Takes the stretches covered by cells that span the cut away from its full extent. An extent
    // of 0 to 100 with such cells at 20 to 40 and 60 to 100 leaves 0 to 20 and 40 to 60. Without
    // spanning cells the whole extent is free.
    const bool isVertical = split.IsVertical();
    const CShortInterval extent = CSplitPoint::GetExtentAlong(isVertical, split.GetSplitPoint().GetRect());
    CIntervals covered;
    for (const CTableCell* cell : split.GetSegments().CellsAcross)
        covered.Add(CSplitPoint::GetExtentAlong(isVertical, cell->GetRect()));
    RemoveEmptyIntervals(covered);
    MergeIntervals(covered, 0);
    CIntervals free;
    int begin = extent.Begin;
    for (const CShortInterval& interval : covered) {
        if (begin < interval.Begin)
            free.Add({begin, std::min(interval.Begin, extent.End)});
        // The maximum keeps the start from moving back when a cell ends before the extent begins.
        begin = std::max<int>(begin, interval.End);
    }
    if (begin < extent.End)
        free.Add({begin, extent.End});
    RemoveEmptyIntervals(free);
    return free;
}
CSRect getSplitLine(const CTableSplitPoint& split) {
    // A strip one unit wide along the full length of the cut, so that a search in it finds the
    // words that the cut meets.
    const CSRect& rect = split.GetSplitPoint().GetRect();
    const int position = split.GetPosition();
    return split.IsVertical() ? CSRect(position, rect.Top, position + 1, rect.Bottom)
                              : CSRect(rect.Left, position, rect.Right, position + 1);
}

// Looks for a well recognised word on a vertical cut. The rows of the word must lie within one
// free extent, as a word in a cell that spans the cut is not cut by it.
bool isWordCut(const CReading& reading, const CTableStructure& table) {
    if (!reading.IsBelow(MinSureQuality))
        return false;
    constexpr CQuality MinSureWordQuality = 717;
    return anyOf(table.GetGrid().GetVertSplits(), [&](const CTableSplitPoint* split) {
        const CIntervals free = getFreeExtents(*split);
        return anyOf(reading.GetWords(getSplitLine(*split)), [&](const CWordFragment* word) {
            return word->GetQuality() >= MinSureWordQuality && anyOf(free, [word](const CShortInterval& interval) {
                return contains(interval, getRows(word->GetRect()));
            });
        });
    });
}

// Whether the cut runs through something large that was read as a word but is none: a picture, probably.
bool isLargeObjectCutBy(const CReading& reading, const CTableStructure& table, const CTableSplitPoint& split) {
    const CIntervals free = getFreeExtents(split);
    const int reach = reading.TextHeight / 2;
    // The object must reach at least half a text height past the cut on both sides, so one that
    // merely touches it is left alone. With a text height of 20 and a cut at 300, it has to cover
    // 290 to 310.
    const CShortInterval band(split.GetPosition() - reach, split.GetPosition() + reach);
    return !free.IsEmpty() && anyOf(reading.GetWords(getSplitLine(split)), [&](const CWordFragment* word) {
        const CSRect& rect = word->GetRect();
        // Both qualities must be the worst possible, and even the shorter side must exceed two
        // text heights, which keeps out ordinary letters that were badly read.
        if (!table.GetRect().IncludesRect(rect) || word->GetQuality() != CQuality::WorstQuality ||
            word->GetSecondQuality() != CQuality::WorstQuality ||
            std::min(rect.Width(), rect.Height()) <= 2 * reading.TextHeight)
            return false;
        const CShortInterval along = CSplitPoint::GetExtentAlong(split.IsVertical(), rect);
        return contains(CSplitPoint::GetExtentAcross(split.IsVertical(), rect), band) &&
            anyOf(free, [&along](const CShortInterval& interval) { return contains(interval, along); });
    });
}
bool isLargeObjectCut(const CReading& reading, const CTableStructure& table) {
    const auto isCutBy = [&](const CTableSplitPoint* split) { return isLargeObjectCutBy(reading, table, *split); };
    return anyOf(table.GetGrid().GetVertSplits(), isCutBy) || anyOf(table.GetGrid().GetHorzSplits(), isCutBy);
}

// Lays the content of all cells onto the horizontal axis and looks for a column that none of it
// touches. Content of a cell that spans several columns counts for each column it reaches.
bool isColumnWithoutContent(const CTableStructure& table) {
    CIntervals extents;
    const CTableCellsStructure& cells = table.GetCells();
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        const CSRect content = IntersectRects(cell->GetContentRect(), table.GetRect());
        if (!content.IsEmpty())
            extents.Add(getColumns(content));
    }
    MergeIntervals(extents, 0);
    const auto& splits = table.GetGrid().GetVertSplits();
    // Each column is taken between two neighbouring cuts, so the ones before the first cut and
    // after the last are not tested here. With fewer than two cuts the answer is false.
    for (int i = 1; i < splits.Size(); i++) {
        const CShortInterval column(
            splits[i - 1]->GetSplitPoint().GetRect().Right, splits[i]->GetSplitPoint().GetRect().Left);
        if (!IntersectsSortedIntervals(extents, column))
            return true;
    }
    return false;
}
// Finds a box that takes up more than half of the table without framing it. With a text height of
// 20 and a table of 1000 by 500, a box over the left 700 is a fault. A box 5 units inside the
// table on every side still covers the deflated rectangle and counts as its frame.
bool isCutByBox(const CReading& reading, const CSRect& tableRect) {
    const CSRect outer = InflatedRect(tableRect, reading.TextHeight / 2);
    CSRect inner = tableRect;
    inner.DeflateRect(reading.TextHeight);
    return anyOf(reading.GetBoxes(tableRect), [&](const CSeparatorsBox* box) {
        return outer.IncludesRect(box->Rect) && !box->Rect.IncludesRect(inner) &&
            tableRect.Area() < 2 * box->Rect.Area();
    });
}
// Counts the cuts from the first to the last drawn one. -1 without any.
int getDrawnCutsDistance(const Kst::CPointerArray<CTableSplitPoint>& splits) {
    const auto first = std::ranges::find_if(splits, &CTableSplitPoint::IsDrawn);
    if (first == splits.end())
        return -1;
    auto last = splits.end() - 1;
    // Needs no bound, because the search above has already found a drawn cut at which this stops.
    while (!IsDrawn(*last))
        last--;
    // Cuts in between count whether drawn or not: drawn ones at indices 1 and 3 give 2, and a
    // single drawn one gives 0.
    return static_cast<int>(last - first);
}
bool isBadTable(const CReading& reading, const CTableStructure& table) {
    if (isColumnWithoutContent(table) || isCutByBox(reading, table.GetRect()))
        return true;
    // An explicit bound spares the table the test of its drawn cuts, but not the two tests above.
    if (table.IsBoundExplicit())
        return false;
    const int rows = getDrawnCutsDistance(table.GetGrid().GetHorzSplits());
    const int columns = getDrawnCutsDistance(table.GetGrid().GetVertSplits());
    // Drawn cuts in both directions with no explicit bound are a fault once they span more than
    // one cell. Distances of 1 and 1 pass, 2 and 1 do not, and a single drawn cut in either
    // direction makes the product 0.
    return rows != -1 && columns != -1 && rows * columns > 1;
}

bool isTextOverWhiteColumn(const CReading& reading) {
    if (!reading.IsColumn())
        return false;
    return anyOf(reading.Blocks, [&](const Kst::CPtr<const CFoundBlock>& block) {
        const CSRect& rect = block->GetRect();
        return block->GetType() == FBT_Text &&
            anyOf(reading.GetWhiteSeparators(rect), [&](const CWhiteSeparator* separator) {
                // The smaller of the two margins decides, so there must be plenty of text on both
                // sides. With a text height of 20, the block must go on for 200 to the left and to
                // the right, and the white column may miss at most 20 of its height.
                const int margin = std::min(separator->GetLeft() - rect.Left, rect.Right - separator->GetRight());
                const int common = GetCommonLength(getRows(separator->GetRect()), getRows(rect));
                return margin >= 10 * reading.TextHeight && rect.Height() - common <= reading.TextHeight;
            });
    });
}

// Whether there are drawn tables beside white ones, which do not occur together.
bool areTableStylesMixed(const CReading& reading) {
    bool hasWhite = false;
    bool hasDrawn = false;
    for (const CTableStructure* table : reading.Tables) {
        int drawnLength = 0;
        int length = 0;
        for (const bool isHorizontal : {false, true}) {
            int splitsDrawnLength, splitsLength, longCount, count;
            GetSplitPointsLengthsInRect(*table, ExplicitKinds, table->GetRect(), isHorizontal, 0, true,
                splitsDrawnLength, splitsLength, longCount, count);
            drawnLength += splitsDrawnLength;
            length += splitsLength;
        }
        // White means that less than a tenth of the cuts' length is drawn: 99 of 1000 is white,
        // 100 is not. A table that is neither white nor one of explicit separators counts for
        // neither side. The long constant keeps the product from overflowing.
        const bool isWhite = 10LL * drawnLength < length;
        hasWhite |= isWhite;
        hasDrawn |= !isWhite && table->IsExplicitSeparatorsTable();
    }
    return hasWhite && hasDrawn;
}

// Calculates the table's quality anew from the geometry of its cells alone, so a good overall
// quality cannot hide a poor grid.
bool isGeometryBad(const CReading& reading, const CTableStructure& table) {
    CTableQualityCalculatorParams params;
    params.SetPage(&reading.Page);
    params.Lines = &table.GetLines();
    params.SecondaryThresholds = true;
    params.AnalysisOptions = 0;
    return CTableQualityCalculator(table, params).CalculateTableQuality(1u << TQC_CellsGeometry) < MinQuality;
}

// Faults a table with more than two cells above its first horizontal cut that have neither content
// nor lines. Without a horizontal cut there is no such row to test.
bool areFirstCellsEmpty(const CReading&, const CTableStructure& table) {
    if (table.GetGrid().GetHorzSplits().IsEmpty())
        return false;
    const auto& cells = table.GetGrid().GetHorzSplits()[0]->GetSegments().CellsBefore;
    return std::ranges::count_if(cells, [](const CTableCell* cell) {
        return cell->GetContentRect().IsEmpty() && cell->GetLinesRect().IsEmpty();
    }) > 2;
}

bool areHeaderCellsSplit(const CReading&, const CTableStructure& table) {
    // A text height of 0 would give a merging distance of -1 below.
    if (table.GetTextHeight() < 1 || table.GetGrid().GetHorzSplits().IsEmpty())
        return false;
    const CSRect headerRect = table.GetTopHeaderRect();
    int gapsCount = 0;
    const CTableCellsStructure& cells = table.GetCells();
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        // A cell without lines would have no rows and take one off the count of gaps.
        if (!headerRect.IncludesRect(cell->GetRect()) || cell->GetLines().IsEmpty())
            continue;
        CIntervals rows;
        for (const CLineFragment* line : cell->GetLines())
            rows.Add(getRows(line->GetRect()));
        // Lines at ordinary spacing melt into one group, and each further group in a cell means
        // one wide gap. With a text height of 10 the merging distance is 19. Three groups in one
        // cell, or two groups in each of two cells, give two gaps and so a fault.
        MergeIntervals(rows, 2 * table.GetTextHeight() - 1);
        gapsCount += rows.Size() - 1;
    }
    return gapsCount > 1;
}

// Boxes open on a side are not counted, as they may be mere parts of the table's own rules.
bool hasSeveralBoxes(const CReading& reading, const CTableStructure& table) {
    const auto boxes = reading.GetBoxes(table.GetRect());
    return std::ranges::count_if(boxes, [](const auto* box) { return box->GetSidesCount() == 4; }) > 1;
}

// The cells before each vertical cut, together with those after the last one, make up all the
// columns. Here a column is empty when its cells have no text lines, whereas
// isColumnWithoutContent goes by the content rectangles.
bool hasEmptyColumn(const CReading&, const CTableStructure& table) {
    const auto isEmpty = [](const Kst::CArray<const CTableCell*>& cells) {
        return std::ranges::all_of(cells, [](const CTableCell* cell) { return cell->GetLinesInfo().LinesCount < 1; });
    };
    const auto& splits = table.GetGrid().GetVertSplits();
    return !splits.IsEmpty() && (anyOf(splits, [&](const CTableSplitPoint* split) {
        return isEmpty(split->GetSegments().CellsBefore);
    }) || isEmpty(splits.Last()->GetSegments().CellsAfter));
}

// Whether the table has two white columns, and so may as well be two columns of text.
bool hasTwoWhiteColumns(const CReading&, const CTableStructure& table) {
    // Three drawn borders are enough to take it for a real table, as are explicit separators.
    const int drawnBorders = static_cast<int>(std::count_if(std::begin(TableCellSides), std::end(TableCellSides),
        [&table](TTableCellSide side) { return IsDrawn(table.GetGrid().GetBorder(side)); }));
    return !table.IsExplicitSeparatorsTable() && drawnBorders < 3 && table.GetColumnsCount() == 2;
}

// Pictures of one column

bool hasBadChart(const CObjects& objects) {
    // Goes down into nested text columns, so a poor chart is found at whatever depth it stands.
    return anyOf(objects, [](const Kst::CPtr<CDocumentModelObject>& object) {
        if (object->GetType() == MOT_Chart)
            return static_cast<const CChartDocumentModelObject&>(*object).GetQuality() < MinChartQuality;
        return object->GetType() == MOT_TextColumn &&
            hasBadChart(static_cast<const CTextColumnDocumentModelObject&>(*object).GetObjects());
    });
}
// Counts the charts of incuts too.
bool hasBadChart(const CReading& reading) {
    if (!reading.IsColumn())
        return false;
    // The objects are asked from the instance again, because those in the reading were taken from
    // its main text column alone.
    CObjects objects;
    reading.Instance.GetObjects(objects);
    return hasBadChart(objects);
}

bool hasPictureOfNothing(const CReading& reading) {
    if (!reading.IsColumn())
        return false;
    CPictureClassifier classifier(&reading.Page);
    return anyOf(reading.GetObjectsOfType<CPictureDocumentModelObject>(MOT_Picture),
        [&classifier](const CPictureDocumentModelObject* picture) {
            // The classifier comes last and is asked only about pictures of low quality that have
            // no source picture, no box and are no background.
            return picture->GetXPictures().IsEmpty() && !picture->IsBackground() && !picture->HasSeparatorsBox() &&
                picture->GetQuality() <= 512 &&
                classifier.GetPictureQuality(*picture->GetPictureRect().Region, u"Pictures.PictureDescriptive") < 256;
        });
}

// The ground of a program window differs from that of the page.
bool hasFalseScreenshot(const CReading& reading) {
    if (!reading.IsColumn())
        return false;
    return anyOf(reading.GetObjectsOfType<CScreenshotDocumentModelObject>(MOT_Screenshot),
        [&reading](const CScreenshotDocumentModelObject* screenshot) {
            // Applies to a screenshot of moderate quality with a good box but neither a source
            // image nor inner objects. Its level must differ from that of the page by less than 4
            // on a synthetic image and by less than 5 on another.
            return screenshot->GetQuality() <= 614 && screenshot->GetBoxQuality() >= 512 &&
                screenshot->GetDocumentImage() == nullptr && screenshot->GetInnerObjects().IsEmpty() &&
                2 * std::abs(screenshot->GetContentLevel() - screenshot->GetPageLevel()) <
                (reading.Page.IsSourceImageSynthetic() ? 8 : 10);
        });
}

// Cheap ones that see more come first.
constexpr bool (*Faults[])(const CReading&) = {areTablesOrChartsLost, hasManyTextIncuts, isWhiteColumnBetweenStyles,
    isFirstKeyMissing, areKeysUnaligned, isAnyTable<isWordCut>, isAnyTable<isLargeObjectCut>, hasBadChart,
    isWhiteColumnInsideKeys, isAnyTable<isBadTable>, isTextOverWhiteColumn, areTableStylesMixed,
    hasParagraphWithWideGap, isAnyTable<isGeometryBad>, isAnyTable<areFirstCellsEmpty>, isAnyTable<areHeaderCellsSplit>,
    hasPictureOfNothing, isAnyTable<hasSeveralBoxes>, isAnyTable<hasEmptyColumn>, hasFalseScreenshot,
    isAnyTable<hasTwoWhiteColumns>, isParagraphAmongRules};

}

// The extracted objects are reached through the page, so page has to stay declared before
// extractedObjects in the class. The context must have page objects, as they are dereferenced
// here.
CPageAreaModelInstanceVerifier::CPageAreaModelInstanceVerifier(
    const CDocumentModelContext& context, const CPageArea& area)
    : context(context),
      area(area),
      page(*context.GetPageObjects()),
      extractedObjects(*page.GetExtractedObjects()),
      textHeight(area.GetTextHeight()) {
    // The tests measure margins, gaps and reaches in text heights, and with 0 these limits would
    // vanish.
    Kst::Check(textHeight > 0);
}

bool CPageAreaModelInstanceVerifier::Verify(const CDocumentModelInstance* instance) const {
    if (instance == nullptr)
        return false;
    CReading reading{context, area, page, extractedObjects, textHeight, *instance, {}, {}, {}};
    // Done before the layout is gathered, since a refused reading needs none of it.
    if (isFreeText(reading) || isBad(reading))
        return false;
    instance->GetFoundLayout().GetLeafBlocks(reading.Blocks);
    // For any other model Objects and Tables stay empty, and then areTablesOrChartsLost is the one
    // test that can find a fault.
    if (reading.IsColumn()) {
        const auto* const column = dynamic_cast<const CSingleColumnDocumentModelInstance*>(instance);
        Kst::Check(column != nullptr);
        // Must be set before the loop below, which picks the tables out of it.
        reading.Objects = column->GetTextColumn().GetObjects();
        for (const auto* table : reading.GetObjectsOfType<CTableDocumentModelObject>(MOT_Table))
            reading.Tables.Add(table->GetTableInfo().Structure.Ptr());
    } else if (reading.IsForm()) {
        instance->GetObjects(reading.Objects);
    }
    // Stops at the first fault, so the order of Faults affects the cost but not the answer.
    return std::none_of(std::begin(Faults), std::end(Faults), [&reading](auto hasFault) { return hasFault(reading); });
}

}
