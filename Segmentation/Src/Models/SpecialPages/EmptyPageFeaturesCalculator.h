#pragma once

#include <Array.h>
#include <Object.h>
#include <Quality.h>
#include <WordFragment.h>

namespace Folian {

class CDocumentModelContext;
class CFeaturesSet;
class CObjectFeatures;

// Measures how much an area of the page looks like one without content: how credible its best words are, how much large
// words and boxes of separators cover, and how much dark matter it holds. These are the features "EmptyPageFeatures".
class CEmptyPageModelFeaturesCalculator {
public:
    static constexpr int MostPromisingMaxWordsCount = 16;

    struct CPromisingWord {
        Kst::CPtr<const CWordFragment> Word;
        CQuality PreQuality; // by its reading and size
    };
    using CPromisingWords = Kst::CArray<CPromisingWord>;

    // The analysed area must not be empty. The context must outlive the calculator.
    explicit CEmptyPageModelFeaturesCalculator(const CDocumentModelContext& context);
    ~CEmptyPageModelFeaturesCalculator();

    CObjectFeatures CalculateFeatures(const CFeaturesSet& set) const;

    // What the features are made of.
    const CDocumentModelContext& GetContext() const { return context; }
    int GetLargeWordSize() const { return largeWordSize; }
    const CPromisingWords& GetMostPromisingWords() const { return mostPromisingWords; } // the best ones first
    CQuality CalculateGradientQuality(const CPromisingWord& word) const; // by the strong edges in it

private:
    const CDocumentModelContext& context;
    const int smallWordSize;
    const int largeWordSize;
    CPromisingWords mostPromisingWords;

    void findMostPromisingWords();
    CQuality calculateWordPreQuality(const CWordFragment& word) const;
};

}
