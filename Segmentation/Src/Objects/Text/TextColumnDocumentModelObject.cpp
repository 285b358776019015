/*
 * Gathers the objects of a text column and derives from them its usual text height, line distance,
 * word gap, edges and indent. Adding something only stores it and clears isFinalized; Finalize
 * then sorts, unites, measures and picks the alignment, and the getters that depend on this check
 * the flag. RemoveStrayParagraphs runs the same measuring step on its own, because it judges
 * paragraphs by these figures. The sums are kept by CMeasurer, a helper that lives for one
 * measurement and reads the column's rectangle and incut intervals.
 */
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/AlignmentCalculator.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/StrayParagraphsRemover.h"
#include <Histogram.h>
#include <IntervalTools.h>
#include <RectTools.h>
#include <Region.h>
#include <Rounding.h>

namespace Folian {

namespace {

const Kst::rational WordGapQuantile(1, 4);

// An average in which a value can count for several lines: left edges of 100 for three lines and
// 108 for one give (300 + 108) / 4 = 102. While the weights sum up to 0, GetOr answers the
// fallback instead of dividing.
struct CMean {
    int Sum = 0;
    int Count = 0;

    void Add(int value, int weight = 1) {
        Sum += value * weight;
        Count += weight;
    }
    int GetOr(int unknown) const { return Count == 0 ? unknown : DivideRounded(Sum, Count); }
};

// Objects that cannot have captions fail the cast and are passed over, so callers can hand in an
// object without asking for its type.
template <class TAction> void forEachCaptionParagraph(const CDocumentModelObject& object, const TAction& action) {
    const auto* const captioned = Kst::TryCast<const ICaptionedDocumentModelObject>(&object);
    if (captioned == nullptr)
        return;
    for (int position = 0; position < ICaptionedDocumentModelObject::CaptionPositionsCount; position++) {
        if (!captioned->HasCaption(position))
            continue;
        for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph :
            captioned->GetCaption(position).GetParagraphs())
            action(*paragraph);
    }
}

}

// Collects what the objects of a column tell about its text.
class CTextColumnDocumentModelObject::CMeasurer {
public:
    explicit CMeasurer(const CTextColumnDocumentModelObject& column) : column(column) {}

    CMeasures Measure() {
        // The counts start at 0 and not at -1, so a column without objects reports no regular
        // paragraphs and lines while its other measures stay at -1.
        result.RegularParagraphsCount = 0;
        result.RegularLinesCount = 0;
        if (column.objects.IsEmpty())
            return result;
        for (const Kst::CPtr<CDocumentModelObject>& object : column.objects)
            addObject(*object);
        result.KernelHeight = kernelHeight.GetOr(-1);
        result.InterlineDistance = interlineDistance.GetOr(-1);
        // The lower quartile keeps a few widely spaced lines from stretching the gap as they would
        // stretch a mean.
        if (!wordGaps.IsEmpty())
            result.WordGap = CalculateQuantile(wordGaps, WordGapQuantile);
        setEdges();
        return result;
    }

private:
    const CTextColumnDocumentModelObject& column;
    CMeasures result;
    CMean kernelHeight;
    CMean interlineDistance;
    CMean left;
    CMean right;
    CMean centre;
    Kst::CArray<int> wordGaps;

    void addObject(const CDocumentModelObject& object) {
        if (object.GetType() == MOT_Paragraph) {
            addParagraph(Kst::ClassCast<const CParagraphDocumentModelObject>(&object));
        } else {
            // Anything but a paragraph votes once with its box, so a picture weighs as much as a
            // single line of text.
            left.Add(object.GetLeft());
            right.Add(object.GetRight());
            centre.Add((object.GetLeft() + object.GetRight()) / 2);
        }
        if (object.GetType() == MOT_TableOfContents)
            addTableOfContents(Kst::ClassCast<const CTableOfContentsDocumentModelObject>(&object));
        if (object.GetType() == MOT_Table)
            addTable(Kst::ClassCast<const CTableDocumentModelObject>(&object));
        // Captions tell only the text height; their edges, word gaps and line distances are left
        // out.
        forEachCaptionParagraph(object, [this](const CParagraphDocumentModelObject& paragraph) {
            kernelHeight.Add(paragraph.GetKernelHeight(), paragraph.GetLines().Size());
        });
    }

    void addLines(int linesCount, int linesKernelHeight, int linesInterlineDistance) {
        // Without this return, no lines would give the distance a weight of -1.
        if (linesCount == 0)
            return;
        kernelHeight.Add(linesKernelHeight, linesCount);
        // Between n lines lie n - 1 distances, so a single line adds none. Three lines at 40 and
        // five at 46 give (2 * 40 + 4 * 46) / 6 = 44.
        interlineDistance.Add(linesInterlineDistance, linesCount - 1);
    }

    void addWordGap(const CLineDocumentModelObject& line) {
        // A line without a typical gap has -1, which would pull the quartile down.
        if (line.GetTypicalGap() != -1)
            wordGaps.Add(line.GetTypicalGap());
    }

    void addTable(const CTableDocumentModelObject& table) {
        const int textHeight = table.GetTableInfo().Structure->GetTextHeight();
        // A table counts once, however many rows it has, and a height that is not positive is
        // ignored.
        if (textHeight > 0)
            kernelHeight.Add(textHeight);
    }

    void addTableOfContents(const CTableOfContentsDocumentModelObject& table) {
        // An entry counts as one line here, although its title and its number each bring a word
        // gap below.
        addLines(table.GetEntries().Size() + table.GetOtherLines().Size(), table.GetMedianLineHeight(),
            table.GetMedianInterlineDistance());
        for (const CTableOfContentsDocumentModelObject::CEntry& entry : table.GetEntries()) {
            addWordGap(entry.GetTitleLine());
            addWordGap(entry.GetNumberLine());
        }
        for (const Kst::CPtr<CLineDocumentModelObject>& line : table.GetOtherLines())
            addWordGap(*line);
    }

    // Edges count where nothing cuts into the column, and only those that the alignment keeps.
    void addParagraph(const CParagraphDocumentModelObject& paragraph) {
        const int linesCount = paragraph.GetLines().Size();
        // Heights and distances come from paragraphs of every kind, so this stands before the
        // return for those that are not regular.
        addLines(linesCount, paragraph.GetKernelHeight(), paragraph.GetInterlineDistance());
        const CShortInterval rows(paragraph.GetTop(), paragraph.GetBottom());
        // The search needs ascending intervals, which measure() prepares before the measurer runs.
        const bool isLeftFree = !IntersectsSortedIntervals(column.leftIncutIntervals, rows);
        const bool isRightFree = !IntersectsSortedIntervals(column.rightIncutIntervals, rows);
        const TParagraphAlignment alignment = paragraph.GetAlignment();
        // A cut on either side would shift the middle of the lines, so both sides must be free.
        if (alignment == PA_Centre && isLeftFree && isRightFree)
            centre.Add(paragraph.GetMedianCentre(), linesCount);
        if (paragraph.GetKind() != PK_Regular)
            return;

        result.RegularParagraphsCount++;
        result.RegularLinesCount += linesCount;
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph.GetLines())
            addWordGap(*line);
        if ((alignment == PA_Left || alignment == PA_Justified) && isLeftFree)
            left.Add(paragraph.GetMedianLeft(), linesCount);
        // One line alone says little about the right edge: in a justified paragraph it is also the
        // last line, which may end early.
        if ((alignment == PA_Right || alignment == PA_Justified) && linesCount >= 2 && isRightFree)
            right.Add(paragraph.GetMedianRight(), linesCount);
    }

    void setEdges() {
        const CSRect& rect = column.GetRect();
        result.Left = left.GetOr(rect.Left);
        result.Right = right.GetOr(rect.Right);
        result.Centre = centre.GetOr((rect.Left + rect.Right) / 2);
        // The two means can come from different objects and may meet or cross, for example at 420
        // and 400. The rectangle's edges then replace both, and these must differ.
        if (result.Left >= result.Right) {
            result.Left = rect.Left;
            result.Right = rect.Right;
            Kst::Check(result.Left < result.Right);
        }
        // The centre has its own sources and can fall outside the edges. With edges 100 and 400, a
        // centre of 450 becomes 250.
        if (result.Centre < result.Left || result.Centre > result.Right)
            result.Centre = (result.Left + result.Right) / 2;
    }
};

CTextColumnDocumentModelObject::CTextColumnDocumentModelObject(Scrivo::IPageObjects* pageObjects)
    : CDocumentModelObject(MOT_TextColumn, pageObjects) {
}

CTextColumnDocumentModelObject::~CTextColumnDocumentModelObject() = default;

Kst::CPtr<CTextColumnDocumentModelObject> CTextColumnDocumentModelObject::Create(Scrivo::IPageObjects* pageObjects) {
    return new CTextColumnDocumentModelObject(pageObjects);
}

// Objects feed the measures directly, marks only through the rectangle. Types in neither list end
// in an internal error, so a new type has to be sorted into one of them.
void CTextColumnDocumentModelObject::AddObject(CDocumentModelObject* object) {
    Kst::Check(object != nullptr);
    switch (object->GetType()) {
    case MOT_Paragraph:
    case MOT_Table:
    case MOT_TableOfContents:
    case MOT_Picture:
    case MOT_Screenshot:
    case MOT_Chart:
    case MOT_IndependentCellsAgglomerate:
    case MOT_TwinTables:
    case MOT_Requisites:
    case MOT_Checkmark:
        objects.Add(object);
        break;
    case MOT_HandwrittenMark:
    case MOT_SealSignature:
        marks.Add(object);
        break;
    default:
        Kst::GenerateInternalError(std::source_location::current());
    }
    isFinalized = false;
}

// Intervals may come in any order and overlap, since measure() merges them; only empty ones are
// refused.
void CTextColumnDocumentModelObject::AddLeftIncutInterval(const CShortInterval& interval) {
    Kst::Check(!interval.IsEmpty());
    leftIncutIntervals.Add(interval);
    isFinalized = false;
}

void CTextColumnDocumentModelObject::AddRightIncutInterval(const CShortInterval& interval) {
    Kst::Check(!interval.IsEmpty());
    rightIncutIntervals.Add(interval);
    isFinalized = false;
}

void CTextColumnDocumentModelObject::RemoveStrayParagraphs(
    const IExtractedObjects& extractedObjects, const Scrivo::IPageInfo& pageInfo, bool keepSmallCjkLines) {
    // A lone object is kept, as the column has nothing to compare it with.
    if (objects.Size() < 2)
        return;
    // The column may not be finalized yet, so the figures are made afresh and read from the
    // fields, not through the checking getters.
    measure();
    const CStrayParagraphsRemover remover({GetRect(), measures.KernelHeight, measures.InterlineDistance, measures.Left,
                                              measures.Right, calculateTypicalIndent()},
        extractedObjects, pageInfo, keepSmallCjkLines);
    const int count = objects.Size();
    remover.Remove(objects);
    // The measures and the alignment still include the dropped paragraphs, so the column must be
    // finalized again. If none was dropped, the flag keeps its value.
    if (objects.Size() < count)
        isFinalized = false;
}

// This overwrites the quality, so a value from SetQuality lasts only if it is set afterwards.
void CTextColumnDocumentModelObject::Finalize() {
    measure();
    predominantAlignment = SelectPredominantAlignment(objects);
    quality = CQuality::BestQuality;
    isFinalized = true;
}

Image::IRegion* CTextColumnDocumentModelObject::GetRegion() const {
    return region.Ptr();
}

// Null is refused, so a shape can be replaced but not taken away. The rectangle does not follow
// it, and the column stays finalized.
void CTextColumnDocumentModelObject::SetRegion(Image::IRegion* value) {
    Kst::Check(value != nullptr);
    region = value;
}

// Without the check a caller could get objects in the order of adding instead of from top to
// bottom.
const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& CTextColumnDocumentModelObject::GetObjects() const {
    Kst::Check(isFinalized);
    return objects;
}

const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& CTextColumnDocumentModelObject::GetMarks() const {
    Kst::Check(isFinalized);
    return marks;
}

const Kst::CArray<CShortInterval>& CTextColumnDocumentModelObject::GetLeftIncutIntervals() const {
    Kst::Check(isFinalized);
    return leftIncutIntervals;
}

const Kst::CArray<CShortInterval>& CTextColumnDocumentModelObject::GetRightIncutIntervals() const {
    Kst::Check(isFinalized);
    return rightIncutIntervals;
}

TParagraphAlignment CTextColumnDocumentModelObject::GetPredominantAlignment() const {
    Kst::Check(isFinalized);
    return predominantAlignment;
}

const CTextColumnDocumentModelObject::CMeasures& CTextColumnDocumentModelObject::getMeasures() const {
    Kst::Check(isFinalized);
    return measures;
}

void CTextColumnDocumentModelObject::CollectTextLines(
    CLineObjects& lines, Kst::CArray<CTableOfContentsDocumentModelObject::CEntry>& entries, unsigned alignments) const {
    const auto addParagraph = [&](const CParagraphDocumentModelObject& paragraph) {
        // The shift binds tighter than the &, so this reads one bit: the set 5 (bits 0 and 2)
        // takes the alignments 0 and 2 but not 1.
        if ((alignments >> paragraph.GetAlignment() & 1) != 0)
            lines.Append(paragraph.GetLines());
    };
    // Reads the field and not GetObjects(), so this also works before the column is finalized.
    for (const Kst::CPtr<CDocumentModelObject>& object : objects) {
        if (object->GetType() == MOT_Paragraph)
            addParagraph(Kst::ClassCast<const CParagraphDocumentModelObject>(object));
        if (object->GetType() == MOT_TableOfContents)
            entries.Append(Kst::ClassCast<const CTableOfContentsDocumentModelObject>(object).GetEntries());
        forEachCaptionParagraph(*object, addParagraph);
    }
    // Sorts the whole array, including lines that the caller had put in before. The entries stay
    // in the order of the objects.
    SortLinesByBaseLine(lines);
}

CLineObjects CTextColumnDocumentModelObject::GetTextLines(unsigned alignments) const {
    CLineObjects lines;
    Kst::CArray<CTableOfContentsDocumentModelObject::CEntry> entries;
    CollectTextLines(lines, entries, alignments);
    return lines;
}

// Needs a finalized column, because it goes through GetObjects(). The pointers are bare and do not
// keep the objects alive; marks are left out.
void CTextColumnDocumentModelObject::CollectParts(Kst::CArray<const CDocumentModelObject*>& parts) const {
    for (const Kst::CPtr<CDocumentModelObject>& object : GetObjects())
        parts.Add(object.Ptr());
}

// Marks count too, so a seal that sticks out of the text widens the column.
void CTextColumnDocumentModelObject::calculateRect() {
    SetRect(UniteRects(UniteRects(objects), UniteRects(marks)));
}

// The order matters: the measurer searches the merged intervals and falls back on the rectangle
// for missing edges, so both come first. The flag is left to the callers.
void CTextColumnDocumentModelObject::measure() {
    objects.QuickSort([](const Kst::CPtr<CDocumentModelObject>& a, const Kst::CPtr<CDocumentModelObject>& b) {
        return a->GetTop() < b->GetTop();
    });
    MergeIntervals(leftIncutIntervals, 0);
    MergeIntervals(rightIncutIntervals, 0);
    calculateRect();
    measures = CMeasurer(*this).Measure();
}

// Answers the median indent over the lines of regular paragraphs.
int CTextColumnDocumentModelObject::calculateTypicalIndent() const {
    Kst::CFastArray<CWeightedValue, 32> indents;
    for (const Kst::CPtr<CDocumentModelObject>& object : objects) {
        if (object->GetType() != MOT_Paragraph)
            continue;
        const auto& paragraph = Kst::ClassCast<const CParagraphDocumentModelObject>(object);
        // Weighting by lines lets long paragraphs decide: an indent of 30 with five lines and one
        // of 0 with two give 30.
        if (paragraph.GetKind() == PK_Regular)
            indents.Add({paragraph.GetFirstLineIndent(), paragraph.GetLines().Size()});
    }
    return indents.IsEmpty() ? 0 : CalculateWeightedMedian(indents);
}

}
