#pragma once

#include <Array.h>
#include <Object.h>
#include <RectangularArea.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CCaption;

enum TDocumentModelObjectType {
    MOT_Line,
    MOT_DropCap,
    MOT_RunningTitle,
    MOT_Paragraph,
    MOT_TextColumn,
    MOT_Table,
    MOT_TableOfContents,
    MOT_Picture,
    MOT_Screenshot,
    MOT_Chart,
    MOT_UnconstrainedText,
    MOT_IndependentCellsAgglomerate,
    MOT_HandwrittenMark,
    MOT_NumberingColumn,
    MOT_TwinTables,
    MOT_Requisites,
    MOT_SealSignature,
    MOT_Checkmark
};

// Something that a document model found on the page: a line, a table, a picture ... Its rectangle is set by the
// derived class.
class CDocumentModelObject : public CRectangularObject {
public:
    // The page objects are those that the object was found on and must not be null.
    CDocumentModelObject(TDocumentModelObjectType type, Scrivo::IPageObjects* pageObjects);
    ~CDocumentModelObject() override;

    TDocumentModelObjectType GetType() const { return type; }
    Scrivo::IPageObjects* GetPageObjects() const;

    // Appends the objects that this one directly consists of, as the lines of a paragraph. Captions do not belong to
    // them.
    virtual void CollectParts(Kst::CArray<const CDocumentModelObject*>& parts) const;

private:
    TDocumentModelObjectType type;
    Kst::CPtr<Scrivo::IPageObjects> pageObjects;
};

// Offered by the objects that may have captions: tables, pictures, charts ... There are four places for them: 0 above,
// 1 below, 2 and 3 at the sides.
class ICaptionedDocumentModelObject {
public:
    static constexpr int CaptionPositionsCount = 4;

    virtual bool HasCaption(int position) const = 0;
    virtual const CCaption& GetCaption(int position) const = 0; // there must be one
    // Takes the caption over and deletes the one that was there.
    virtual void SetCaption(CCaption* caption, int position) = 0;

protected:
    ~ICaptionedDocumentModelObject() = default;
};

}
