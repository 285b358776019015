#pragma once

#include "Objects/Text/LineMeasures.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"

namespace Image {
class IRegion;
}

namespace Folian {

class IExtractedObjects;

// A column of running text with everything that stands in it. It is filled first and finalized then:
//
//     const Kst::CPtr<CTextColumnDocumentModelObject> column = CTextColumnDocumentModelObject::Create(pageObjects);
//     for (CParagraphDocumentModelObject* paragraph : paragraphs)
//         column->AddObject(paragraph);
//     column->Finalize();
class CTextColumnDocumentModelObject : public CDocumentModelObject {
public:
    static Kst::CPtr<CTextColumnDocumentModelObject> Create(Scrivo::IPageObjects* pageObjects);
    ~CTextColumnDocumentModelObject() override;

    CQuality MonospaceQuality; // of the column's area

    // After any of these the column must be finalized again. Handwriting and seals lie on the column as marks; lines,
    // drop capitals, running titles, columns, free texts and numbering columns cannot be part of one.
    void AddObject(CDocumentModelObject* object);
    // Adds rows in which something cuts into the column from that side.
    void AddLeftIncutInterval(const CShortInterval& interval);
    void AddRightIncutInterval(const CShortInterval& interval);
    // Drops doubtful paragraphs of one line. On Chinese, Japanese and Korean pages small ones may stay near the text.
    void RemoveStrayParagraphs(
        const IExtractedObjects& extractedObjects, const Scrivo::IPageInfo& pageInfo, bool keepSmallCjkLines);

    // Sorts the objects from top to bottom, sets the rectangle, measures the text and sets the best quality.
    void Finalize();

    const CQuality& GetQuality() const { return quality; } // undefined until finalized
    void SetQuality(CQuality value) { quality = value; }
    Image::IRegion* GetRegion() const; // the exact shape or null
    void SetRegion(Image::IRegion* value);

    // All of these need a finalized column.
    const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& GetObjects() const;
    const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& GetMarks() const;
    const Kst::CArray<CShortInterval>& GetLeftIncutIntervals() const; // ascending and disjoint
    const Kst::CArray<CShortInterval>& GetRightIncutIntervals() const;
    TParagraphAlignment GetPredominantAlignment() const;

    // These are means over the text; a column without text has -1 and the edges of its objects, one without objects
    // only -1.
    int GetKernelHeight() const { return getMeasures().KernelHeight; }
    int GetInterlineDistance() const { return getMeasures().InterlineDistance; }
    int GetWordGap() const { return getMeasures().WordGap; } // the lower quartile of the lines' typical gaps
    int GetAverageLeft() const { return getMeasures().Left; }
    int GetAverageRight() const { return getMeasures().Right; }
    int GetAverageCentre() const { return getMeasures().Centre; }
    int GetRegularParagraphsCount() const { return getMeasures().RegularParagraphsCount; }
    int GetRegularLinesCount() const { return getMeasures().RegularLinesCount; }

    // Appends the lines of all paragraphs, also those in captions, whose alignment is in the set (bit i for value i), and
    // the entries of the tables of contents. The lines are sorted by base line.
    void CollectTextLines(CLineObjects& lines, Kst::CArray<CTableOfContentsDocumentModelObject::CEntry>& entries,
        unsigned alignments) const;

    // The lines without the entries.
    CLineObjects GetTextLines(unsigned alignments = ~0u) const;

    void CollectParts(Kst::CArray<const CDocumentModelObject*>& parts) const override; // the objects

private:
    struct CMeasures {
        int KernelHeight = -1;
        int InterlineDistance = -1;
        int WordGap = -1;
        int Left = -1;
        int Right = -1;
        int Centre = -1;
        int RegularParagraphsCount = -1;
        int RegularLinesCount = -1;
    };
    class CMeasurer;

    CQuality quality;
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> marks;
    Kst::CArray<CShortInterval> leftIncutIntervals;
    Kst::CArray<CShortInterval> rightIncutIntervals;
    TParagraphAlignment predominantAlignment = PA_None;
    CMeasures measures;
    Kst::CPtr<Image::IRegion> region;
    bool isFinalized = false;

    explicit CTextColumnDocumentModelObject(Scrivo::IPageObjects* pageObjects);

    const CMeasures& getMeasures() const;
    void measure();
    void calculateRect();
    int calculateTypicalIndent() const;
};

}
