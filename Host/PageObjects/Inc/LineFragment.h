#pragma once

#include <Array.h>
#include <ObjectsContainer.h>
#include <Quality.h>
#include <UnicodeString.h>
#include <WordFragment.h>

#include <atomic>
#include <climits>

namespace Kst {
class rational;
}

namespace Folian {

template <class T> class CFuzzyIntervalBase;

// A text line, or a part of one: words one after another, with the kernel lines (see `CWordFragment`) and measures
// that they have in common.
//
// Its body words are those that are text rather than marks, or all when there is no text; each counts by its length.
class CLineFragment : public CRectangularObject {
public:
    CLineFragment() = default;
    explicit CLineFragment(CWordFragment* word);

    bool IsInverted() const { return isInverted; }
    void SetInverted(bool value) { isInverted = value; }
    bool IsVertical() const { return isVertical; }
    void SetVertical(bool value);
    bool MustReextractWords() const { return mustReextractWords; }
    void SetMustReextractWords(bool value) { mustReextractWords = value; }
    void SetRect(const CSRect& rect);

    // A new word widens the rectangle and sets the kernel lines anew.
    const Kst::CArray<Kst::CPtr<CWordFragment>>& GetWordFragments() const { return words; }
    void AddWordFragment(CWordFragment* word);
    void AddWordFragments(const Kst::CArray<CWordFragment*>& newWords); // quicker than one by one

    int GetUpperLine() const { return upperLine; }
    int GetBaseLine() const { return baseLine; }
    void SetKernelLines(int upper, int base);
    int GetKernelHeight() const; // -1 while a line is unset
    CSRect GetKernelRect() const; // all 0 while a line is unset

    // The kernel inside the line, by the letters when it is unset, or the whole line when there is none.
    CSRect CalculateRoughKernelRect() const;

    // Takes the kernel lines from the body words, -1 when none has a kernel.
    void setBaseLinesByWordFragments();

    // The kernel by the words or, without theirs, by the letters. For a line that is not empty upper < base.
    void CalculateKernelByLetters(bool isCjk, bool isDigitalPage, int& upper, int& base) const;

    // The measures are computed once and remembered until the line changes. They are never undefined.
    CQuality GetTextQuality() const;
    CQuality calculateTextQuality() const;

    // Whether the words stand in one row, one after another.
    CQuality GetWordFragmentsPositionQuality() const;
    CQuality calculateWordFragmentsPositionQuality() const;

    int GetWordsHeight() const; // -1 without words
    int GetCharactersCount() const;

    // How well the edges of a word across the text fit the kernel lines. The intervals are relative to these, in
    // kernel heights.
    CQuality CalculateWordFragmentCorrelationQuality(const CWordFragment& word,
        const CFuzzyIntervalBase<Kst::rational>& top, const CFuzzyIntervalBase<Kst::rational>& base) const;

    // Whether all words come from the text of the source document alone.
    bool IsPurePDFTextContainer() const;

    // The rotation 0 to 3 of the source text: that of most characters, or only one that all agree on; else -1.
    int ExtractOrientationByXInfo(bool isMajorityEnough) const;

    // The source text inside a rectangle of the image, with one space between words.
    Kst::CUnicodeString ExtractXText(const Kst::CRect& imageRect) const;

    // Deals the words of a horizontal line out by their middles. A side without words is null.
    void SplitAtPosition(int x, Kst::CPtr<CLineFragment>& left, Kst::CPtr<CLineFragment>& right) const;

private:
    // A number that a measure computes once, also when several threads ask for it.
    class CRememberedNumber {
    public:
        CRememberedNumber() = default;
        CRememberedNumber(const CRememberedNumber& other) : number(other.number.load(std::memory_order_relaxed)) {}
        CRememberedNumber& operator=(const CRememberedNumber& other) {
            number.store(other.number.load(std::memory_order_relaxed), std::memory_order_relaxed);
            return *this;
        }

        template <class Measure> int GetOrCalculate(Measure measure) const {
            int value = number.load(std::memory_order_relaxed);
            if (value == Unknown) {
                value = measure();
                number.store(value, std::memory_order_relaxed);
            }
            return value;
        }
        void Forget() { number.store(Unknown, std::memory_order_relaxed); }

    private:
        static constexpr int Unknown = INT_MIN;
        mutable std::atomic<int> number = Unknown;
    };

    Kst::CArray<Kst::CPtr<CWordFragment>> words;
    int upperLine = -1;
    int baseLine = -1;
    bool isInverted = false;
    bool isVertical = false;
    bool mustReextractWords = false;
    CRememberedNumber textQuality;
    CRememberedNumber positionQuality;
    CRememberedNumber wordsHeight;

    using CWords = Kst::CFastArray<const CWordFragment*, 32>;

    void addWord(CWordFragment* word);
    void forgetMeasures();
    void findBodyWords(CWords& bodyWords) const;
    bool findKernelByWords(const CWords& bodyWords, int& upper, int& base) const;
    bool findKernelByComponents(const CWords& bodyWords, int& upper, int& base) const;
    void getKnownKernel(int& upper, int& base) const;
};

class CLineFragments : public CRectangularObjectsContainer<CLineFragment> {
public:
    using CRectangularObjectsContainer::CRectangularObjectsContainer;
};

}
