/*
 * Finds rows of CJK numbers among the fragments of a region and fits them in among the text lines
 * already recorded. The numbers are sought with a typical character size taken from the fragments
 * and are built into rows. Each row is then judged against the records from the last to the first.
 * It becomes a new line, possibly in place of lines it covers, or lends its free fragments to the
 * line it stands in, or changes nothing. The records must come in page order, because the
 * neighbours of a line are found by index.
 */
#include "Finders/Lines/Extraction/CjkNumeralLines.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <RectTools.h>

namespace Folian {

namespace {

// Weighs each height by the width of its word, so a few wide words count for more than many
// specks. A kernel height of -1 means that none is known, and the full height of the word stands
// in for it. Without words the result is -1.
int calculateCharacterSize(const Kst::CArray<CWordFragment*>& words) {
    Kst::CArray<CWeightedValue> heights;
    for (const CWordFragment* word : words) {
        const int kernelHeight = word->GetKernelHeight();
        heights.Add({kernelHeight != -1 ? kernelHeight : word->GetRect().Height(), word->GetRect().Width()});
    }
    return heights.IsEmpty() ? -1 : CalculateWeightedMedian(heights);
}

void findNumerals(const CLinesExtractionContext& context, Kst::CPointerArray<CCjkNumeral>& numerals) {
    Kst::CArray<CWordFragment*> words;
    for (CWordFragment* word : *context.Fragments)
        words.Add(word);
    const IExtractedObjects& objects = context.ExtractedObjects;
    const CCjkNumeralsFinder finder(words, context.IsInverted, objects.GetHorzBlackSeparators(),
        objects.GetVertBlackSeparators(), calculateCharacterSize(words), context.Options.IsImageRotated);
    finder.FindNumerals(numerals);
}

template <class TAction>
void forEachFreeFragment(
    const CLinesExtractionContext& context, const CCjkNumeralLine& numeralLine, const TAction& action) {
    for (const CCjkNumeral* numeral : numeralLine.Numerals) {
        Kst::Check(numeral->IsInverted() == context.IsInverted);
        for (CWordFragment* fragment : numeral->Fragments) {
            if (!IsFragmentUsed(*fragment))
                action(fragment);
        }
    }
}

// Gives a line the numbers near it. Each one widens the line for the next.
void attachNumeralLine(
    const CLinesExtractionContext& context, const CCjkNumeralLine& numeralLine, CLineRecord& record) {
    // Repeats until a pass adds nothing, since a number too far away at first may come within
    // reach once others have widened the line. This ends only if capturing marks a fragment as
    // used; a free one would be captured again on each pass.
    int previousCount;
    do {
        previousCount = record.Fragments.Size();
        forEachFreeFragment(context, numeralLine, [&](CWordFragment* fragment) {
            const CSRect& rect = fragment->GetRect();
            // The gap may reach about 4/3 of the longer side. With a side of 30, a gap of 39 gives
            // 117 / 4 = 29 and passes, while 40 gives 30 and fails.
            if (3 * CalculateHorzGap(rect, record.GetRect()) / 4 < std::max(rect.Width(), rect.Height()))
                context.CaptureFragment(fragment, record);
        });
    } while (record.Fragments.Size() > previousCount);
}

// The line of numbers lies within the rows of the line, and most of it within its letters.
bool extendsLine(const CCjkNumeralLine& numeralLine, const CLineRecord& record) {
    const CSRect& rect = record.GetRect();
    // A kernel height of 45 allows 3 rows of overhang on either side, one below 15 allows none.
    const int tolerance = record.Line->GetKernelHeight() / 15;
    if (rect.Top - tolerance > numeralLine.BoundingRect.Top ||
        numeralLine.BoundingRect.Bottom > rect.Bottom + tolerance)
        return false;
    const int overlap = std::min(rect.Bottom, numeralLine.Rect.Bottom) - std::max(rect.Top, numeralLine.Rect.Top);
    return 2 * overlap >= std::min(rect.Height(), numeralLine.Rect.Height());
}

// Whether the line of numbers covers the line and meets neither of its neighbours, which may be null.
bool canReplace(const CLinesExtractionContext& context, const CCjkNumeralLine& numeralLine, const CLineRecord& record,
    const CLineRecord* previous, const CLineRecord* next, bool areNumeralsSingle) {
    const CSRect& rect = numeralLine.BoundingRect;
    const int tolerance = context.Resolution / 100;
    if ((previous != nullptr && previous->Line->GetBaseLine() > rect.Top) ||
        (next != nullptr && next->Line->GetUpperLine() < rect.Bottom))
        return false;
    // Unless the numbers are single, the row must also be more than 4/3 as high as the kernel. For
    // a kernel of 30 rows, 41 is enough (123 > 120) and 40 is not.
    return record.Line->GetBaseLine() <= rect.Bottom + tolerance &&
        record.Line->GetUpperLine() >= rect.Top - tolerance &&
        (areNumeralsSingle || 3 * rect.Height() > 4 * record.Line->GetKernelHeight());
}

// Whether the numbers make a line of their own. `replaced` gets the indices of the lines that it replaces, from the
// last to the first.
bool acceptNumeralLine(const CLinesExtractionContext& context, const CCjkNumeralLine& numeralLine,
    const CLineRecords& records, Kst::CArray<int>& replaced) {
    const bool areNumeralsSingle = !context.Options.IsImageRotated &&
        std::ranges::all_of(
            numeralLine.Numerals, [](const CCjkNumeral* numeral) { return numeral->Fragments.Size() <= 1; });
    // The nearest line below that stays. Sure lines and lines clear of the row end up here,
    // whereas a replaced line is skipped, so the line above it is not measured against something
    // about to go.
    const CLineRecord* next = nullptr;
    for (int i = records.Size() - 1; i >= 0; i--) {
        CLineRecord& record = *records[i];
        if (!record.Line->IsSure() && OverlapVertically(record.GetRect(), numeralLine.BoundingRect)) {
            const CLineRecord* const previous = i > 0 ? records[i - 1] : nullptr;
            if (canReplace(context, numeralLine, record, previous, next, areNumeralsSingle)) {
                replaced.Add(i);
                continue;
            }
            // One overlapped line that cannot be replaced settles the matter: the row makes no
            // line of its own, and indices gathered so far are ignored by the caller. The row may
            // still have widened this line.
            if (extendsLine(numeralLine, record))
                attachNumeralLine(context, numeralLine, record);
            return false;
        }
        next = &record;
    }
    // Numbers of at most one fragment each are weak evidence, so they need company and must not
    // stand close together.
    return !areNumeralsSingle || (numeralLine.Numerals.Size() != 1 && !numeralLine.HasCloseNumerals());
}

// Both intervals exclude their end, so a row that ends at 20 does not meet a band that begins at
// 20.
bool meetsBarrier(const CLinesExtractionContext& context, const CSRect& rect) {
    return std::ranges::any_of(context.BarrierBands,
        [&rect](const CShortInterval& band) { return rect.Top < band.End && band.Begin < rect.Bottom; });
}

}

void BuildCjkNumeralLines(const CLinesExtractionContext& context, CLineRecords& records) {
    Kst::CPointerArray<CCjkNumeral> numerals;
    findNumerals(context, numerals);
    Kst::CPointerArray<CCjkNumeralLine> numeralLines;
    CCjkNumeralLinesBuilder(numerals).Build(numeralLines);
    AddCjkNumeralLines(context, numeralLines, records);
}

void AddCjkNumeralLines(const CLinesExtractionContext& context, const Kst::CPointerArray<CCjkNumeralLine>& numeralLines,
    CLineRecords& records) {
    CLineRecords newRecords;
    for (const CCjkNumeralLine* numeralLine : numeralLines) {
        Kst::CArray<int> replaced;
        if (meetsBarrier(context, numeralLine->BoundingRect) ||
            !acceptNumeralLine(context, *numeralLine, records, replaced))
            continue;
        // The indices run downwards, so each deletion leaves the remaining ones valid. The
        // fragments are freed first, because the new line below takes only free ones.
        for (const int index : replaced) {
            for (const Kst::CPtr<CWordFragment>& fragment : records[index]->Fragments)
                SetFragmentUsed(*fragment, false);
            records.DeleteAt(index);
        }
        newRecords.Add(context.CreateRecord(numeralLine->BoundingRect.Top, numeralLine->BoundingRect.Bottom).Detach());
        newRecords.Last()->Line->SetSure(true);
        forEachFreeFragment(context, *numeralLine,
            [&](CWordFragment* fragment) { context.CaptureFragment(fragment, *newRecords.Last()); });
    }
    // Appended only after the loop: the new lines would break the page order on which the search
    // for neighbours relies.
    records.AppendAllFrom(newRecords);
}

}
