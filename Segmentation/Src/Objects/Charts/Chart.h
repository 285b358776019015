#pragma once

#include <Array.h>
#include <HashTable.h>
#include <Quality.h>
#include <RectangularArea.h>

namespace Sidelo {
class IDocumentImage;
}

namespace Folian {

class CAdditionalTextBlock;
class CBlackSeparator;
class CDottedSeparator;
class CLineFragment;
class CWordFragment;

enum TChartType { CT_Graphic = 0, CT_Flow = 1, CT_Bar = 2, CT_Unknown = 3 };

// Objects of the page, each once, in the order in which they came.
template <class T> class CChartObjects {
public:
    int Size() const { return list.Size(); }
    bool IsEmpty() const { return list.IsEmpty(); }
    const T* operator[](int index) const { return list[index]; }
    const T* const* begin() const { return list.begin(); }
    const T* const* end() const { return list.end(); }
    bool Has(const T* object) const { return set.Has(object); }

    bool Add(const T* object) { // false: it is there
        const bool isNew = set.Add(object);
        if (isNew)
            list.Add(object);
        return isNew;
    }
    void RemoveAt(int index) {
        Kst::Check(index >= 0 && index < list.Size());
        set.Delete(list[index]);
        list.DeleteAt(index);
    }
    void DeleteAll() {
        list.DeleteAll();
        set.DeleteAll();
    }

private:
    Kst::CArray<const T*> list;
    Kst::CHashTable<const T*> set;
};

// A chart: a part of the page with its text and with what else was found in it. It refers to the objects of the page,
// which must outlive it, and owns its text blocks.
//
// An extractor adds objects, which widen the rectangle, and merges charts that turn out to be one. At first every line
// is a text block. Then real text blocks take their place and the chart is finalized; lines cannot be added any more.
class CChart : public CRectangularObject {
public:
    using CWordFragments = CChartObjects<CWordFragment>;
    using CDottedSeparators = CChartObjects<CDottedSeparator>;
    using CBlackSeparators = CChartObjects<CBlackSeparator>;
    using CXPictures = Kst::CHashTable<const Sidelo::IDocumentImage*>;

    ~CChart() override;

    virtual TChartType GetType() const = 0;
    CQuality GetQuality() const { return quality; }
    void SetQuality(CQuality value) { quality = value; }

    // These answer false when the object is there already. A line of the same rectangle counts as the same.
    bool AddLine(CLineFragment* line);
    bool AddWordFragmentAsLine(CWordFragment* word);
    bool AddWordFragment(const CWordFragment* word);

    void AddWordFragments(const Kst::CArray<const CWordFragment*>& objects);
    void AddDottedSeparators(const Kst::CArray<const CDottedSeparator*>& objects);
    void AddBlackSeparators(const Kst::CArray<const CBlackSeparator*>& objects);

    const CWordFragments& GetWordFragments() const { return wordFragments; }
    const CDottedSeparators& GetDottedSeparators() const { return dottedSeparators; }
    const CBlackSeparators& GetBlackSeparators() const { return blackSeparators; }

    // The rectangle stays as it is.
    void RemoveWordFragment(int index) { wordFragments.RemoveAt(index); }
    void RemoveDottedSeparator(int index) { dottedSeparators.RemoveAt(index); }
    void RemoveBlackSeparator(int index) { blackSeparators.RemoveAt(index); }

    // The images of the source document inside the chart, and whether they cover most of it.
    const CXPictures& GetXPictures() const { return xPictures; }
    bool IsCoveredByXPictures() const { return isCoveredByXPictures; }
    void SetXPictures(bool areCovering, const CXPictures& images);

    // Until the text is built the blocks are ordered by their rectangles.
    const Kst::CPointerArray<CAdditionalTextBlock>& GetTextBlocks() const { return textBlocks; }
    void SetTextBlocks(Kst::CPointerArray<CAdditionalTextBlock>&& blocks); // once
    bool IsTextBuilt() const { return isTextBuilt; }
    int GetMedianTextHeight() const; // -1 without text

    // Removes the words that belong to a text block.
    virtual void Finalize();

    // Takes everything from another chart of the same type.
    void Merge(CChart& other);

protected:
    CChart();

    // The part of a merge that only charts of this type have.
    virtual void mergeWith(CChart& other) = 0;

    void uniteRect(const CSRect& other);

    // Gives a text block away, as to an element of the chart, which must keep it as long as the chart lives. The text
    // height stays that of all blocks.
    CAdditionalTextBlock* detachTextBlock(int index);

private:
    CQuality quality;
    bool isTextBuilt = false;
    Kst::CPointerArray<CAdditionalTextBlock> textBlocks;
    Kst::CHashTable<const CLineFragment*> textLines;
    bool isCoveredByXPictures = false;
    CXPictures xPictures;
    CWordFragments wordFragments;
    CDottedSeparators dottedSeparators;
    CBlackSeparators blackSeparators;
    mutable int medianTextHeight = -1;

    template <class T> void addObjects(const Kst::CArray<const T*>& objects, CChartObjects<T>& to);
    void updateTextLines();
    bool isInTextBlock(const CWordFragment& word) const;
    void mergeTextBlocks(CChart& other);
    int calculateMedianTextHeight() const;
};

}
