/*
 * Builds document objects for tests on top of the line maker: paragraphs out of lines, pictures
 * out of rectangles, and columns out of both. Each object is filled first and calculated or
 * finalized last, so what is returned is ready to use.
 */
#pragma once

#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <initializer_list>
#include <RegionTools.h>

namespace Support {

// Makes text columns and what stands in them:
//
//     Support::CColumnMaker maker;
//     const auto column = maker.MakeColumn({maker.MakeParagraph({100, 100, 300, 120}, 3),
//         maker.MakePicture({100, 200, 300, 400})});
class CColumnMaker : public CLineMaker {
public:
    using CObject = Kst::CPtr<Folian::CDocumentModelObject>;

    // Lines one below the other, from base line to base line 3/2 of their height.
    Kst::CPtr<Folian::CParagraphDocumentModelObject> MakeParagraph(const CSRect& firstLine, int linesCount,
        Folian::TParagraphAlignment alignment = Folian::PA_Left,
        Folian::TParagraphKind kind = Folian::PK_Regular) const {
        const Kst::CPtr<Folian::CParagraphDocumentModelObject> paragraph =
            Folian::CParagraphDocumentModelObject::Create(Page.Ptr());
        // Inversion is a state of the maker, not an argument, so it holds for later paragraphs too
        // until it is changed.
        paragraph->SetInverted(IsInverted);
        paragraph->SetAlignment(alignment);
        paragraph->SetKind(kind);
        for (int i = 0; i < linesCount; i++) {
            // Multiplied before dividing, so that rounding does not add up. A first line from 100
            // to 120 is 20 high, and three lines start at 100, 130 and 160; with a height of 15
            // the offsets are 0, 22 and 45.
            const int offset = i * firstLine.Height() * 3 / 2;
            paragraph->AddLine(
                MakeLine({firstLine.Left, firstLine.Top + offset, firstLine.Right, firstLine.Bottom + offset}).Ptr());
        }
        // Comes after the loop, since it has to see all the lines.
        paragraph->Calculate(PageInfo->GetLanguageKind());
        return paragraph;
    }

    // Of the best quality.
    Kst::CPtr<Folian::CPictureDocumentModelObject> MakePicture(const CSRect& rect) const {
        const Kst::CPtr<Folian::CPictureDocumentModelObject> picture =
            Folian::CPictureDocumentModelObject::Create(Folian::CreateRegion(rect).Ptr(), Page.Ptr(), true);
        picture->UpdateRect();
        return picture;
    }

    // Objects are added in the order of the list, and the column is finalized once, after the last
    // of them.
    Kst::CPtr<Folian::CTextColumnDocumentModelObject> MakeColumn(std::initializer_list<CObject> objects) const {
        const Kst::CPtr<Folian::CTextColumnDocumentModelObject> column =
            Folian::CTextColumnDocumentModelObject::Create(Page.Ptr());
        for (const CObject& object : objects)
            column->AddObject(object.Ptr());
        column->Finalize();
        return column;
    }
};

}
