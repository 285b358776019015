#pragma once

#include <Array.h>
#include <Rect.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CAdditionalTextBlock;
class CChart;

// Joins the lines of charts to their text blocks. A chart inside another one gets the same blocks as that one, where
// these do not reach out of it:
//
//     CChartTextBuilder builder(pageObjects);
//     builder.AddChart(chart, barriers);
//     builder.Build();
class CChartTextBuilder {
public:
    explicit CChartTextBuilder(Scrivo::IPageObjects* pageObjects);
    ~CChartTextBuilder();

    void SetOneBlockPerLine(bool value) { isOneBlockPerLine = value; }

    // No text block runs across a barrier. The chart must outlive the builder.
    void AddChart(CChart* chart, Kst::CArray<CSRect>&& barriers);

    void Build(); // once

private:
    struct CChartText {
        CChart* Chart;
        Kst::CArray<CSRect> Barriers;
        bool HasBlocksForOthers = false;
        Kst::CArray<CSRect> LineRects; // of all lines, in order, when there are blocks for others
    };
    using CBlocks = Kst::CPointerArray<CAdditionalTextBlock>;

    Scrivo::IPageObjects* const pageObjects;
    bool isOneBlockPerLine = false;
    Kst::CArray<CChartText> texts;

    bool hasChartInside(const CChartText& text) const;
    bool takeTextFromContainingChart(const CChartText& text) const;
    static bool selectContainedBlocks(const CChartText& source, const CChartText& text, CBlocks& blocks);
    void buildText(const CChartText& text) const;
};

}
