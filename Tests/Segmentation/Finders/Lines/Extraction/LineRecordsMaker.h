#pragma once

#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include "Support/PageMaker.h"
#include <initializer_list>
#include <PageObjectsSource.h>
#include <RasterInfo.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Support {

// Lines and free fragments for one pass of the extraction of lines, on a page that may be empty:
//
//     CLineRecordsMaker maker;
//     Folian::CLineRecord& line = maker.AddLine(100, 120, {{10, 100, 50, 120}, {60, 100, 100, 120}});
//     const auto dot = maker.AddDot({110, 117, 113, 120});
//     Folian::CaptureSmallMarks(maker.Context, maker.Records);
class CLineRecordsMaker {
public:
    const Kst::CPtr<Scrivo::IPageObjects> Page;
    Folian::CLinesExtractionContext Context;
    Folian::CLineRecords Records;

    explicit CLineRecordsMaker(const CPageMaker& page = CPageMaker(400, 200), bool isInverted = false)
        : Page(page.Build()),
          Context(Folian::CreateRegion(Page->GetImageRect()).Ptr(), Page.Ptr(), nullptr, isInverted) {}

    // A page of a language, which may come from a text layer.
    static CPageMaker MakePage(int languageKind, bool isDigital) {
        CPageMaker page(400, 200);
        page.Description.LanguageKind = languageKind;
        page.Options.InfoKind = isDigital ? 2 : 0;
        return page;
    }

    Folian::CLineRecord& AddLine(int upperLine, int baseLine, std::initializer_list<CSRect> words) {
        Records.Add(Context.CreateRecord(upperLine, baseLine).Detach());
        for (const CSRect& word : words)
            Context.CaptureFragment(AddWord(word).Ptr(), *Records.Last());
        return *Records.Last();
    }

    Kst::CPtr<Folian::CWordFragment> AddWord(
        const CSRect& rect, Folian::CQuality quality = Folian::CQuality::BestQuality) const {
        const Kst::CPtr<Folian::CWordFragment> word = new Folian::CWordFragment(rect);
        word->SetInverted(Context.IsInverted);
        word->SetQuality(quality);
        word->SetSecondQuality(Folian::CQuality::WorstQuality);
        Context.Fragments->AddObject(word.Ptr());
        return word;
    }

    // A black rectangle that is no text.
    Kst::CPtr<Folian::CWordFragment> AddDot(const CSRect& rect) const {
        const Kst::CPtr<Folian::CWordFragment> dot = AddWord(rect, Folian::CQuality::WorstQuality);
        const Kst::CPtr<Folian::CRasterComponent> component = new Folian::CRasterComponent(rect);
        component->BlackPixels = static_cast<int>(rect.Area());
        component->RowRuns = rect.Height();
        component->ColumnRuns = rect.Width();
        const Kst::CPtr<Folian::CRasterObjectInfo> info = new Folian::CRasterObjectInfo;
        info->AddComponent(component.Ptr());
        dot->SetRasterInfo(info.Ptr());
        return dot;
    }
};

}
