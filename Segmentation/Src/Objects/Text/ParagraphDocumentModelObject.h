#pragma once

#include "Objects/DocumentModelObject.h"
#include <PageInfo.h>
#include <Quality.h>

namespace Folian {

class CDropCapDocumentModelObject;
class CLineDocumentModelObject;

// How the edges of lines agree. Left is where the text begins: the top of vertical text.
enum TParagraphAlignment { PA_None, PA_Left, PA_Right, PA_Justified, PA_Centre };

// How a paragraph was formed.
enum TParagraphKind {
    PK_LeftOver, // lines that fit nowhere
    PK_Regular, // by the layout of the text around it
    PK_OwnLayout,
    PK_WholeBlock // a short block or a centred title
};

// Text lines that belong together, with what they have in common. It is filled first and calculated then:
//
//     const Kst::CPtr<CParagraphDocumentModelObject> paragraph = CParagraphDocumentModelObject::Create(pageObjects);
//     paragraph->SetAlignment(PA_Left);
//     for (CLineDocumentModelObject* line : lines)
//         paragraph->AddLine(line);
//     paragraph->Calculate(languageKind);
class CParagraphDocumentModelObject : public CDocumentModelObject {
public:
    static Kst::CPtr<CParagraphDocumentModelObject> Create(Scrivo::IPageObjects* pageObjects);
    // These are calculated. The copy keeps edges and indent, but not the attached objects.
    static Kst::CPtr<CParagraphDocumentModelObject> CreateFromLine(
        CLineDocumentModelObject* line, TParagraphAlignment alignment);
    static Kst::CPtr<CParagraphDocumentModelObject> Copy(
        const CParagraphDocumentModelObject& source, TLanguageKind languageKind, TParagraphKind kind);
    ~CParagraphDocumentModelObject() override;

    bool IsInverted() const { return isInverted; }
    void SetInverted(bool value) { isInverted = value; }
    bool IsVertical() const { return isVertical; }
    void SetVertical(bool value) { isVertical = value; }
    TParagraphAlignment GetAlignment() const { return alignment; }
    void SetAlignment(TParagraphAlignment value) { alignment = value; }
    TParagraphKind GetKind() const { return kind; }
    void SetKind(TParagraphKind value) { kind = value; }

    // After any of these the paragraph must be calculated again. Lines have the flags of the paragraph. The rectangle
    // grows over the drop capital, which may be null, and the attached objects: handwriting inside the paragraph.
    void AddLine(CLineDocumentModelObject* line);
    void AddAttachedObject(CDocumentModelObject* object);
    CDropCapDocumentModelObject* GetDropCap() const { return dropCap.Ptr(); }
    void SetDropCap(CDropCapDocumentModelObject* newDropCap);

    void Calculate(TLanguageKind languageKind);

    // These need a calculated paragraph. The measures are medians over the lines, the gap is a mean; -1 is unknown.
    const Kst::CArray<Kst::CPtr<CLineDocumentModelObject>>& GetLines() const; // by base line
    const Kst::CArray<Kst::CPtr<CDocumentModelObject>>& GetAttachedObjects() const;
    int GetKernelHeight() const;
    int GetInterlineDistance() const;
    int GetTypicalGap() const;

    CQuality GetQuality() const { return quality; } // undefined until calculated
    const CSRect& GetLinesRect() const { return linesRect; } // of the lines alone

    // Medians over the lines, the left edge without the first and the right edge without the last line.
    int GetMedianLeft() const { return medianLeft; }
    int GetMedianRight() const { return medianRight; }
    int GetMedianCentre() const { return medianCentre; }
    void SetEdges(int left, int right, int centre); // 0 <= left <= centre <= right
    // How far the first line begins from the median left edge; 0 when it is not set off.
    int GetFirstLineIndent() const { return firstLineIndent; }
    void SetFirstLineIndent(int value) { firstLineIndent = value; }

    void CollectParts(Kst::CArray<const CDocumentModelObject*>& parts) const override; // the lines, the drop capital

private:
    CQuality quality;
    TParagraphAlignment alignment = PA_None;
    TParagraphKind kind = PK_LeftOver;
    int kernelHeight = -1;
    int interlineDistance = -1;
    int typicalGap = -1;
    int firstLineIndent = 0;
    int medianLeft = -1;
    int medianRight = -1;
    int medianCentre = -1;
    Kst::CArray<Kst::CPtr<CLineDocumentModelObject>> lines;
    Kst::CPtr<CDropCapDocumentModelObject> dropCap;
    CSRect linesRect;
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> attachedObjects;
    bool isInverted = false;
    bool isVertical = false;
    bool isCalculated = false;

    explicit CParagraphDocumentModelObject(Scrivo::IPageObjects* pageObjects);

    void calculateRects();
    void calculateMeasures();
    void calculateEdges();
    CQuality calculateQuality(TLanguageKind languageKind) const;
    CQuality calculateLinesQuality() const;
    CQuality calculateCentringQuality() const;
    int calculateSidewaysGaps() const;
    CQuality calculateKernelsQuality(TLanguageKind languageKind) const;
    CQuality calculateAlignmentQuality() const;
};

}
