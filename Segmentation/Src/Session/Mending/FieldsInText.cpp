#include "Session/Mending/FieldsInText.h"

#include "FoundLayout/FoundTableBlock.h"
#include "Session/Mending/RecognizedTextTools.h"
#include "Session/Mending/TextMeasures.h"
#include <algorithm>
#include <climits>
#include <Histogram.h>
#include <LineFragment.h>
#include <RegionTools.h>

namespace Folian {

namespace {

constexpr int MinFieldsCount = 2;
const Kst::rational MaxFieldStep(19, 10); // text heights
constexpr int MaxFieldGap = 2;
const Kst::rational MaxFieldToTextStep(9, 8);
constexpr int MaxKernelDifference = 2; // points
constexpr int MinTextLineWidth = 12; // kernel heights
constexpr int MaxTextStep = 4;
constexpr int MinSameSteps = 3;
constexpr int MaxStepDifference = 2; // points
constexpr int MinListLength = 2;

// How far below the line above it, among these lines, from top to bottom, a line stands; 0 for the first one.
int measureStep(const CLineFragment& line, const Kst::CArray<const CLineFragment*>& lines) {
    const int minStep = std::max(line.GetKernelHeight() / 2, 1);
    int step = 0;
    for (const CLineFragment* above : lines) {
        if (GetBase(line) - GetBase(*above) >= minStep)
            step = GetBase(line) - GetBase(*above);
    }
    return step;
}

// The least distance that some lines of running text as high as this one have in common; 0 when there are none.
int findTextStep(const CLineFragments& pageLines, int kernelHeight) {
    if (kernelHeight <= 0)
        return 0;
    Kst::CFastArray<int, 64> steps;
    for (const CLineFragment* line : pageLines) {
        const CSRect& rect = line->GetRect();
        if (std::abs(line->GetKernelHeight() - kernelHeight) > MaxKernelDifference ||
            rect.Width() < MinTextLineWidth * kernelHeight)
            continue;
        auto lines = pageLines.FindInRect(CSRect(
            rect.Left, GetBase(*line) + 1, rect.Left + kernelHeight, GetBase(*line) + MaxTextStep * kernelHeight));
        int step = INT_MAX;
        for (const CLineFragment* below : lines) {
            if (GetBase(*below) - GetBase(*line) > kernelHeight)
                step = std::min(step, GetBase(*below) - GetBase(*line));
        }
        if (step != INT_MAX)
            steps.Add(step);
    }
    steps.QuickSort();
    for (int i = MinSameSteps - 1; i < steps.Size(); i++) {
        if (steps[i] - steps[i - MinSameSteps + 1] <= MaxStepDifference)
            return steps[i];
    }
    return 0;
}

}

bool AreFieldsWithLists(const CRecognizedText& names, const CRecognizedText& texts) {
    const Kst::CUnicodeString* bullet = nullptr;
    int bulletsCount = 0;
    for (const CRecognizedLine& line : texts.Lines) {
        const Kst::CUnicodeString& text = GetText(line.Words.First());
        if (line.Words.Size() < 2 || text.Length() != 1 || !IsMark(text))
            continue;
        if (bullet == nullptr)
            bullet = &text;
        bulletsCount += text == *bullet;
    }
    if (names.Lines.IsEmpty() || bulletsCount < MinListLength)
        return false;
    const Kst::CUnicodeString& name = GetText(names.Lines.Last().Words.Last());
    return !name.IsEmpty() && name[name.Length() - 1] == u':';
}

bool AreFieldsInText(const CFoundTableBlock& table, const CRecognizedText& names, const CRecognizedText& text,
    const CLineFragments& pageLines) {
    if (text.Lines.IsEmpty())
        return false;
    Kst::CFastArray<int, 64> heights;
    for (const CRecognizedLine& line : text.Lines)
        heights.Add(GetLineRect(line).Height());
    const int height = CalculateMedian(heights);
    const Kst::CArray<const CRecognizedWord*> words = CollectWords(text);
    int gap = INT_MAX;
    int fieldsCount = 0;
    bool isNameOpen = false; // it goes on in the next line
    for (const CRecognizedLine& line : names.Lines) {
        const CRecognizedWord& last = line.Words.Last();
        const Kst::CUnicodeString& name = GetText(last);
        const bool hasColon = !name.IsEmpty() && name[name.Length() - 1] == u':';
        if (!hasColon && isNameOpen)
            return false;
        isNameOpen = !hasColon;
        fieldsCount += hasColon;
        gap = std::min(gap, MeasureGap(last, words));
    }
    if (isNameOpen || fieldsCount < MinFieldsCount || gap >= MaxFieldGap * height)
        return false;

    auto lines = pageLines.FindInRect(table.GetRect());
    lines.QuickSort([](const CLineFragment* a, const CLineFragment* b) { return GetBase(*a) < GetBase(*b); });
    const int textStep = findTextStep(pageLines, GetKernelHeight(lines));
    Kst::rational maxStep = MaxFieldStep * height;
    if (textStep > 0)
        maxStep = std::min(maxStep, MaxFieldToTextStep * textStep);
    return std::ranges::all_of(lines, [&](const CLineFragment* line) {
        return line->GetRect().Left >= table.GetVertSplitPosition(0) || measureStep(*line, lines) < maxStep;
    });
}

}
