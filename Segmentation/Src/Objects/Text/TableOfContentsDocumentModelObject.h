#pragma once

#include "Objects/CaptionedDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <SeparatorVariant.h>

namespace Image {
class IRegion;
}

namespace Folian {

class CLineDocumentModelObject;

// A table of contents: titles with their page numbers, and the other lines between them. It is filled first and then
// calculated; any change makes that necessary again.
class CTableOfContentsDocumentModelObject : public CCaptionedDocumentModelObject {
public:
    // A title, its page number and the dots between them, if any.
    class CEntry {
    public:
        CEntry(CLineDocumentModelObject* titleLine, CLineDocumentModelObject* numberLine,
            const CSeparatorVariant& leader = CSeparatorVariant());
        CEntry(const CEntry& other);
        CEntry(CEntry&& other) noexcept;
        CEntry& operator=(CEntry other) noexcept;
        ~CEntry();

        CLineDocumentModelObject& GetTitleLine() const;
        CLineDocumentModelObject& GetNumberLine() const;
        const CSeparatorVariant& GetLeader() const { return leader; }

        // The rows of the kernels of the lines.
        int GetTop() const;
        int GetBottom() const;
        int GetHeight() const { return GetBottom() - GetTop(); }
        CSRect GetRect() const; // of everything
        bool IsInverted() const; // both lines must agree

    private:
        Kst::CPtr<CLineDocumentModelObject> titleLine;
        Kst::CPtr<CLineDocumentModelObject> numberLine;
        CSeparatorVariant leader;
    };

    static Kst::CPtr<CTableOfContentsDocumentModelObject> Create(Scrivo::IPageObjects* pageObjects);
    ~CTableOfContentsDocumentModelObject() override;

    const Kst::CArray<CEntry>& GetEntries() const { return entries; }
    void AddEntry(const CEntry& entry);
    const Kst::CArray<Kst::CPtr<CLineDocumentModelObject>>& GetOtherLines() const { return otherLines; }
    void AddLine(CLineDocumentModelObject* line);
    const Kst::CArray<CSeparatorVariant>& GetSeparators() const { return separators; } // all rows of dots
    void AddSeparator(const CSeparatorVariant& separator);

    // Sorts the entries and lines from top to bottom, forms the region and measures and rates the whole. The lines hang
    // together in the region where the area is free between them.
    void Calculate(const Image::IRegion& area);

    CQuality GetQuality() const { return quality; }
    void SetQuality(CQuality value) { quality = value; }
    const CSRect& GetContentRect() const { return contentRect; } // without the captions
    const Image::IRegion* GetRegion() const; // null before the first calculation

    // These three need a calculated object.
    TParagraphAlignment GetAlignment() const; // justified when there are entries
    int GetMedianLineHeight() const; // -1 without lines
    int GetMedianInterlineDistance() const; // -1 without any

    void CollectParts(Kst::CArray<const CDocumentModelObject*>& parts) const override; // all lines

private:
    CQuality quality;
    CSRect contentRect;
    Kst::CPtr<Image::IRegion> region;
    Kst::CArray<CEntry> entries;
    Kst::CArray<Kst::CPtr<CLineDocumentModelObject>> otherLines;
    Kst::CArray<CSeparatorVariant> separators;
    TParagraphAlignment alignment = PA_None;
    int medianLineHeight = -1;
    int medianInterlineDistance = -1;
    bool isCalculated = true;

    explicit CTableOfContentsDocumentModelObject(Scrivo::IPageObjects* pageObjects);

    void onCaptionChanged() override { isCalculated = false; }
    void calculateContentRect();
    Kst::CPtr<Image::IRegion> createRegion(const Image::IRegion& area) const;
    void calculateMedians();
    CQuality calculateQuality() const;
};

}
