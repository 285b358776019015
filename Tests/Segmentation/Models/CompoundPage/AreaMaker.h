#pragma once

#include "Models/CompoundPage/PageArea.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Support/PageMaker.h"
#include <initializer_list>
#include <RegionTools.h>

namespace Support {

// An area of a page, 1000 pixels wide and high at 300 dpi, and what lies in it:
//
//     CAreaMaker maker;
//     maker.AddLine({100, 100, 300, 120});
//     maker.AddBox({50, 50, 350, 200});
//     CSimpleSplitsGenerator(maker.Context, maker.Area, kinds).Generate(splits);
class CAreaMaker {
public:
    explicit CAreaMaker(const CPageMaker& page = CPageMaker(1000, 1000)) : Area(makeRegion().Ptr(), 300) {
        Area.SetTextHeight(20);
        Area.SetLineSpacing(40);
        Context.SetPageObjects(page.Build().Ptr());
        Context.SetAnalysedArea(&Area.GetRegion());
    }

    Folian::CDocumentModelContext Context;
    Folian::CompoundPageDocumentModelGenerator::CPageArea Area;

    const Folian::CLineFragment* AddLine(const CSRect& rect, int quality = 1000, int secondQuality = 0) {
        const Kst::CPtr<Folian::CWordFragment> word = new Folian::CWordFragment(rect);
        word->SetQuality(quality);
        word->SetSecondQuality(secondQuality);
        const Kst::CPtr<const Folian::CLineFragment> line = new Folian::CLineFragment(word.Ptr());
        add<Folian::CompoundPageDocumentModelGenerator::CPageAreaLine>(line.Ptr());
        return line.Ptr();
    }
    void AddWord(const CSRect& rect) {
        add<Folian::CompoundPageDocumentModelGenerator::CPageAreaWord>(
            Kst::CPtr<const Folian::CWordFragment>(new Folian::CWordFragment(rect)));
    }
    void AddObject(const CSRect& rect) {
        add<Folian::CompoundPageDocumentModelGenerator::CPageAreaRectangularObject>(
            new Folian::CRectangularObject(rect));
    }
    void AddTable(Folian::CTableStructure& structure) {
        const auto table = Folian::CTableDocumentModelObject::Create(
            &structure, Folian::CQuality::BestQuality, true, Context.GetPageObjects());
        table->CalculateTableInfo();
        add<Folian::CompoundPageDocumentModelGenerator::CPageAreaTable>(
            Kst::CPtr<const Folian::CTableDocumentModelObject>(table));
    }
    void AddPicture(const CSRect& rect) {
        const auto picture = Folian::CPictureDocumentModelObject::Create(
            Folian::CreateRegion(rect).Ptr(), Context.GetPageObjects(), true);
        picture->UpdateRect();
        add<Folian::CompoundPageDocumentModelGenerator::CPageAreaPicture>(
            Kst::CPtr<const Folian::CPictureDocumentModelObject>(picture));
    }
    void AddInvertedZone(const CSRect& rect) {
        add<Folian::CompoundPageDocumentModelGenerator::CPageAreaInvertedZone>(
            Kst::CPtr<const Folian::CInvertedZone>(new Folian::CInvertedZone(rect)));
    }
    // Longer sides are the direction.
    template <class TSeparator> const TSeparator* AddSeparator(const CSRect& rect, int quality = 1000) {
        const Kst::CPtr<const TSeparator> separator =
            new TSeparator(rect, rect.Height() > rect.Width(), Folian::CQuality(quality));
        separators.Add(Kst::CPtr<const Folian::CPageSeparator>(separator));
        add<Folian::CompoundPageDocumentModelGenerator::CPageAreaSeparator>(Folian::CSeparatorVariant(separator.Ptr()));
        return separator.Ptr();
    }
    // With black rules of 4 pixels on all sides.
    Folian::CSeparatorsBox AddBox(const CSRect& rect) {
        const auto makeSide = [&](const CSRect& sideRect) {
            Folian::CSeparatorsBoxSide side;
            side.Separators.Add(AddSeparator<Folian::CBlackSeparator>(sideRect));
            side.RecalculateRect();
            return side;
        };
        Folian::CSeparatorsBox box;
        box.Rect = rect;
        box.SetSides(makeSide({rect.Left, rect.Top, rect.Left + 4, rect.Bottom}),
            makeSide({rect.Left, rect.Top, rect.Right, rect.Top + 4}),
            makeSide({rect.Right - 4, rect.Top, rect.Right, rect.Bottom}),
            makeSide({rect.Left, rect.Bottom - 4, rect.Right, rect.Bottom}));
        add<Folian::CompoundPageDocumentModelGenerator::CPageAreaSeparatorsBox>(box);
        return box;
    }

private:
    Kst::CArray<Kst::CPtr<const Folian::CPageSeparator>> separators;

    static Kst::CPtr<Image::IRegion> makeRegion() { return Folian::CreateRegion(CSRect(0, 0, 1000, 1000)); }

    template <class TPageAreaObject, class TObject> void add(const TObject& object) {
        namespace Compound = Folian::CompoundPageDocumentModelGenerator;
        Area.AddObject(Kst::CPtrOwner<Compound::CPageAreaObject>(
            new TPageAreaObject(Compound::CPageAreaClip(Area.GetRegion()), object)));
    }
};

}
