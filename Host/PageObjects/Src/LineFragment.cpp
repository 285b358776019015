#include <Errors.h>
#include <FuzzyInterval.h>
#include <LineFragment.h>
#include <TextExtents.h>
#include <TextLayer.h>

#include <algorithm>
#include <cstdint>
#include <utility>

namespace Folian {

namespace {

// Components smaller than this part of the largest one are marks, not letters.
constexpr int MinLetterPart = 3;

constexpr unsigned PassedOverCharacter = 2;
constexpr char16_t NoCharacter = 0xFFFD;

using CWeightedValues = Kst::CFastArray<std::pair<int, int>, 32>; // values with weights

// The first value, in ascending order, that leaves at most half of the weight behind it.
int getWeightedMedian(CWeightedValues& values) {
    std::sort(values.begin(), values.end());
    std::int64_t total = 0;
    for (const auto& [value, weight] : values)
        total += weight;
    std::int64_t sum = 0;
    for (const auto& [value, weight] : values) {
        sum += weight;
        if (2 * sum >= total)
            return value;
    }
    return values.Last().first;
}

template <class Action> void forEachTextRun(const CWordFragment& word, Action action) {
    const CXObjectInfo* info = word.GetXObjectInfo();
    for (int i = 0; info != nullptr && i < info->Size(); i++)
        if (const auto* run = Kst::TryCast<CXTextRunObjectInfo>((*info)[i]))
            action(*run);
}

bool isPureText(const CWordFragment& word) {
    const CXObjectInfo* info = word.GetXObjectInfo();
    if (info == nullptr || info->Size() == 0)
        return false;
    for (int i = 0; i < info->Size(); i++)
        if (Kst::TryCast<CXTextRunObjectInfo>((*info)[i]) == nullptr)
            return false;
    return true;
}

int countCharacters(const CWordFragment& word) {
    int count = 0;
    bool hasText = false;
    forEachTextRun(word, [&](const CXTextRunObjectInfo& run) {
        count += run.GetEnd() - run.GetBegin();
        hasText = true;
    });
    if (!hasText && word.GetRasterInfo() != nullptr) {
        const int height = GetExtentAcross(word.GetRect(), word.IsVertical()).Length();
        for (const Kst::CPtr<CRasterComponent>& component : word.GetRasterInfo()->GetComponents())
            if (GetExtentAcross(component->GetRect(), word.IsVertical()).Length() * MinLetterPart >= height)
                count++;
    }
    return std::max(count, 1);
}

bool overlaps(const Kst::CRect& a, const Kst::CRect& b) {
    return a.Left < b.Right && b.Left < a.Right && a.Top < b.Bottom && b.Top < a.Bottom;
}

void appendCharacters(const CXTextRunObjectInfo& run, const Kst::CRect& imageRect, Kst::CUnicodeString& text) {
    for (int i = run.GetBegin(); i < run.GetEnd(); i++) {
        CXCharacter character;
        run.GetRun()->GetCharacter(i, character);
        if ((character.Flags & PassedOverCharacter) != 0 || character.Char == NoCharacter)
            continue;
        if (overlaps(character.OwnRect.IsEmpty() ? character.Rect : character.OwnRect, imageRect))
            text += character.Char;
    }
}

CFuzzyIntervalBase<int> placeInterval(const CFuzzyIntervalBase<Kst::rational>& interval, int line, int kernelHeight) {
    const auto place = [&](const Kst::rational& offset) { return line + (offset * kernelHeight).Round(); };
    return {
        place(interval.SupportBegin), place(interval.CoreBegin), place(interval.CoreEnd), place(interval.SupportEnd)};
}

}

CLineFragment::CLineFragment(CWordFragment* word) {
    Kst::Check(word != nullptr);
    words.Add(word);
    CRectangularArea::SetRect(word->GetRect());
    isInverted = word->IsInverted();
    isVertical = word->IsVertical();
    setBaseLinesByWordFragments();
}

void CLineFragment::SetVertical(bool value) {
    isVertical = value;
    forgetMeasures();
}

void CLineFragment::SetRect(const CSRect& rect) {
    CRectangularArea::SetRect(rect);
    forgetMeasures();
}

void CLineFragment::AddWordFragment(CWordFragment* word) {
    addWord(word);
    setBaseLinesByWordFragments();
}

void CLineFragment::AddWordFragments(const Kst::CArray<CWordFragment*>& newWords) {
    for (CWordFragment* word : newWords)
        addWord(word);
    setBaseLinesByWordFragments();
}

void CLineFragment::addWord(CWordFragment* word) {
    Kst::Check(word != nullptr);
    words.Add(word);
    CSRect rect = GetRect();
    rect.UnionRect(word->GetRect());
    CRectangularArea::SetRect(rect);
}

void CLineFragment::forgetMeasures() {
    textQuality.Forget();
    positionQuality.Forget();
    wordsHeight.Forget();
}

void CLineFragment::SetKernelLines(int upper, int base) {
    upperLine = upper;
    baseLine = base;
    forgetMeasures();
}

int CLineFragment::GetKernelHeight() const {
    return upperLine == -1 || baseLine == -1 ? -1 : baseLine - upperLine;
}

CSRect CLineFragment::GetKernelRect() const {
    return MakeKernelRect(GetRect(), isVertical, upperLine, baseLine);
}

CSRect CLineFragment::CalculateRoughKernelRect() const {
    int upper, base;
    getKnownKernel(upper, base);
    return MakeRoughKernelRect(GetRect(), isVertical, upper, base);
}

void CLineFragment::getKnownKernel(int& upper, int& base) const {
    upper = upperLine;
    base = baseLine;
    if (upper == -1 || base == -1)
        CalculateKernelByLetters(false, false, upper, base);
}

void CLineFragment::findBodyWords(CWords& bodyWords) const {
    for (const Kst::CPtr<CWordFragment>& word : words)
        if (!word->GetRect().IsEmpty() && word->GetSecondQuality() <= word->GetQuality())
            bodyWords.Add(word.Ptr());
    if (!bodyWords.IsEmpty())
        return;
    for (const Kst::CPtr<CWordFragment>& word : words)
        if (!word->GetRect().IsEmpty())
            bodyWords.Add(word.Ptr());
}

void CLineFragment::setBaseLinesByWordFragments() {
    CWords bodyWords;
    findBodyWords(bodyWords);
    int upper = -1;
    int base = -1;
    findKernelByWords(bodyWords, upper, base);
    SetKernelLines(upper, base);
}

// Finds the kernel as the medians of its words. These keep the upper line above the base line, as every word does.
bool CLineFragment::findKernelByWords(const CWords& bodyWords, int& upper, int& base) const {
    CWeightedValues upperLines;
    CWeightedValues baseLines;
    for (const CWordFragment* word : bodyWords) {
        if (word->GetKernelHeight() <= 0)
            continue;
        const int length = GetExtentAlong(word->GetRect(), isVertical).Length();
        upperLines.Add({word->GetUpperLine(), length});
        baseLines.Add({word->GetBaseLine(), length});
    }
    if (upperLines.IsEmpty())
        return false;
    upper = getWeightedMedian(upperLines);
    base = getWeightedMedian(baseLines);
    return true;
}

// Finds the kernel by the letters' typical edges. Marks and other small components do not count.
bool CLineFragment::findKernelByComponents(const CWords& bodyWords, int& upper, int& base) const {
    Kst::CFastArray<CShortInterval, 128> extents;
    int maxSize = 0;
    for (const CWordFragment* word : bodyWords) {
        if (word->GetRasterInfo() == nullptr)
            continue;
        for (const Kst::CPtr<CRasterComponent>& component : word->GetRasterInfo()->GetComponents()) {
            extents.Add(GetExtentAcross(component->GetRect(), isVertical));
            maxSize = std::max(maxSize, extents.Last().Length());
        }
    }
    Kst::CFastArray<short, 128> begins;
    Kst::CFastArray<short, 128> ends;
    for (const CShortInterval& extent : extents) {
        if (extent.Length() * MinLetterPart < maxSize)
            continue;
        begins.Add(extent.Begin);
        ends.Add(extent.End);
    }
    if (begins.IsEmpty())
        return false;
    std::sort(begins.begin(), begins.end());
    std::sort(ends.begin(), ends.end());
    upper = begins[begins.Size() / 2];
    base = ends[(ends.Size() - 1) / 2];
    return true;
}

void CLineFragment::CalculateKernelByLetters(bool isCjk, bool /*isDigitalPage*/, int& upper, int& base) const {
    upper = -1;
    base = -1;
    if (GetRect().IsEmpty())
        return;
    const CShortInterval extent = GetExtentAcross(GetRect(), isVertical);
    const auto clip = [&] {
        upper = std::max<int>(upper, extent.Begin);
        base = std::min<int>(base, extent.End);
        return upper < base;
    };
    if (!isCjk) {
        CWords bodyWords;
        findBodyWords(bodyWords);
        if (findKernelByWords(bodyWords, upper, base) && clip())
            return;
        if (findKernelByComponents(bodyWords, upper, base) && clip())
            return;
    }
    upper = extent.Begin;
    base = extent.End;
}

CQuality CLineFragment::GetTextQuality() const {
    return textQuality.GetOrCalculate([this] { return calculateTextQuality().GetValue(); });
}

CQuality CLineFragment::calculateTextQuality() const {
    Kst::CFastArray<CQualityPerPiece, 32> pieces;
    for (const Kst::CPtr<CWordFragment>& word : words) {
        const CQuality quality = word->GetQuality().IsDefined() ? word->GetQuality() : CQuality::WorstQuality;
        pieces.Add({quality, std::max<std::int64_t>(word->GetRect().Area(), 1)});
    }
    return CQuality::CombineQualities(pieces);
}

CQuality CLineFragment::GetWordFragmentsPositionQuality() const {
    return positionQuality.GetOrCalculate([this] { return calculateWordFragmentsPositionQuality().GetValue(); });
}

// Rates whether each word lies in the row, which reaches one kernel height above and below the kernel, and is free of
// the words before it.
CQuality CLineFragment::calculateWordFragmentsPositionQuality() const {
    CWords bodyWords;
    findBodyWords(bodyWords);
    if (bodyWords.Size() < 2)
        return CQuality::BestQuality;
    std::stable_sort(bodyWords.begin(), bodyWords.end(), [this](const CWordFragment* a, const CWordFragment* b) {
        return GetExtentAlong(a->GetRect(), isVertical).Begin < GetExtentAlong(b->GetRect(), isVertical).Begin;
    });

    int upper, base;
    getKnownKernel(upper, base);
    const int kernelHeight = std::max(base - upper, 1);
    const int rowBegin = upper - kernelHeight;
    const int rowEnd = base + kernelHeight;

    Kst::CFastArray<CQualityPerPiece, 32> pieces;
    int lastEnd = GetExtentAlong(bodyWords.First()->GetRect(), isVertical).Begin;
    for (const CWordFragment* word : bodyWords) {
        const CShortInterval across = GetExtentAcross(word->GetRect(), isVertical);
        const CShortInterval along = GetExtentAlong(word->GetRect(), isVertical);
        const int inRow = std::min<int>(across.End, rowEnd) - std::max<int>(across.Begin, rowBegin);
        const int covered = std::min<int>(lastEnd, along.End) - along.Begin;
        const CQuality row(std::max(inRow, 0), across.Length());
        const CQuality free(along.Length() - std::max(covered, 0), along.Length());
        pieces.Add({row * free, word->GetRect().Area()});
        lastEnd = std::max<int>(lastEnd, along.End);
    }
    return CQuality::CombineQualities(pieces);
}

int CLineFragment::GetWordsHeight() const {
    return wordsHeight.GetOrCalculate([this] {
        CWords bodyWords;
        findBodyWords(bodyWords);
        if (bodyWords.IsEmpty())
            return -1;
        CWeightedValues heights;
        for (const CWordFragment* word : bodyWords)
            heights.Add({GetExtentAcross(word->GetRect(), isVertical).Length(),
                GetExtentAlong(word->GetRect(), isVertical).Length()});
        return getWeightedMedian(heights);
    });
}

int CLineFragment::GetCharactersCount() const {
    int count = 0;
    for (const Kst::CPtr<CWordFragment>& word : words)
        count += countCharacters(*word);
    return count;
}

CQuality CLineFragment::CalculateWordFragmentCorrelationQuality(const CWordFragment& word,
    const CFuzzyIntervalBase<Kst::rational>& top, const CFuzzyIntervalBase<Kst::rational>& base) const {
    int upperLine, baseLine;
    getKnownKernel(upperLine, baseLine);
    const int kernelHeight = std::max(baseLine - upperLine, 1);
    const CShortInterval extent = GetExtentAcross(word.GetRect(), isVertical);
    return placeInterval(top, upperLine, kernelHeight).CalculateQuality(extent.Begin) *
        placeInterval(base, baseLine, kernelHeight).CalculateQuality(extent.End);
}

bool CLineFragment::IsPurePDFTextContainer() const {
    return !words.IsEmpty() &&
        std::ranges::all_of(words, [](const Kst::CPtr<CWordFragment>& word) { return isPureText(*word); });
}

int CLineFragment::ExtractOrientationByXInfo(bool isMajorityEnough) const {
    static constexpr int CodesCount = 4;
    static constexpr int Rotations[CodesCount] = {0, 1, 3, 2}; // of the orientation codes
    std::int64_t weights[CodesCount] = {};
    int codesFound = 0;
    int bestCode = -1;
    for (const Kst::CPtr<CWordFragment>& word : words)
        forEachTextRun(*word, [&](const CXTextRunObjectInfo& run) {
            const int code = run.GetRun()->GetOrientationCode();
            Kst::Check(code >= 0 && code < CodesCount);
            codesFound |= 1 << code;
            weights[code] += run.GetEnd() - run.GetBegin();
        });
    for (int code = 0; code < CodesCount; code++)
        if ((codesFound & 1 << code) != 0 && (bestCode == -1 || weights[code] > weights[bestCode]))
            bestCode = code;
    if (bestCode == -1 || (!isMajorityEnough && codesFound != 1 << bestCode))
        return -1;
    return Rotations[bestCode];
}

Kst::CUnicodeString CLineFragment::ExtractXText(const Kst::CRect& imageRect) const {
    Kst::CUnicodeString text;
    for (const Kst::CPtr<CWordFragment>& word : words) {
        Kst::CUnicodeString wordText;
        forEachTextRun(*word, [&](const CXTextRunObjectInfo& run) { appendCharacters(run, imageRect, wordText); });
        if (!text.IsEmpty() && !wordText.IsEmpty())
            text += u' ';
        text += wordText;
    }
    return text;
}

void CLineFragment::SplitAtPosition(int x, Kst::CPtr<CLineFragment>& left, Kst::CPtr<CLineFragment>& right) const {
    left = nullptr;
    right = nullptr;
    if (isVertical)
        return;
    for (const Kst::CPtr<CWordFragment>& word : words) {
        Kst::CPtr<CLineFragment>& side = (word->GetLeft() + word->GetRight()) / 2 < x ? left : right;
        if (!side) {
            side = new CLineFragment;
            side->isInverted = isInverted;
            side->mustReextractWords = mustReextractWords;
        }
        side->AddWordFragment(word.Ptr());
    }
}

}
