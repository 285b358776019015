/*
 * Joins a chart with its texts and captions and computes two rectangles, one without the captions
 * and one with them. Adding a text or setting a caption updates neither, so `UpdateRect` must
 * follow.
 */
#include "Objects/Charts/ChartDocumentModelObject.h"

#include "Objects/Charts/Chart.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/UnconstrainedText.h"

namespace Folian {

CChartDocumentModelObject::CChartDocumentModelObject(CChart* chart, Scrivo::IPageObjects* pageObjects)
    : CCaptionedDocumentModelObject(MOT_Chart, pageObjects), chart(chart) {
    // Only the chart counts here, as there are no texts yet. The object's own rectangle and its
    // quality are left to `UpdateRect`.
    updateChartRect();
}

CChartDocumentModelObject::~CChartDocumentModelObject() = default;

Kst::CPtr<CChartDocumentModelObject> CChartDocumentModelObject::Create(
    CChart* chart, Scrivo::IPageObjects* pageObjects) {
    return new CChartDocumentModelObject(chart, pageObjects);
}

void CChartDocumentModelObject::AddText(CUnconstrainedText* text) {
    Kst::Check(text != nullptr);
    texts.Add(text);
}

void CChartDocumentModelObject::UpdateRect() {
    updateChartRect();
    SetRect(uniteWithCaptions(chartRect));
    quality = chart->GetQuality();
}

void CChartDocumentModelObject::updateChartRect() {
    chartRect = chart->GetRect();
    for (const Kst::CPtr<CUnconstrainedText>& text : texts)
        chartRect.UnionRect(text->GetRect());
}

Kst::CPtr<CChartDocumentModelObject> CChartDocumentModelObject::Clone() const {
    const Kst::CPtr<CChartDocumentModelObject> clone = Create(chart.Ptr(), GetPageObjects());
    // The pointers are copied, so both objects share the texts.
    clone->texts = texts;
    for (int i = 0; i < CaptionPositionsCount; i++) {
        if (HasCaption(i))
            clone->SetCaption(new CCaption(GetCaption(i)), i);
    }
    clone->UpdateRect();
    return clone;
}

}
