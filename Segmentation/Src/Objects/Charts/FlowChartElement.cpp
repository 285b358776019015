#include "Objects/Charts/FlowChart.h"

#include "Objects/Text/AdditionalTextBlock.h"
#include <PageAreas.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

CFlowChartElement::CFlowChartElement(const CWordFragment* word) : rect(word->GetRect()), word(word) {
}

CFlowChartElement::CFlowChartElement(const CInvertedZone* zone) : rect(zone->GetRect()), zone(zone) {
}

CFlowChartElement::CFlowChartElement(const CSeparatorsBox& box) : rect(box.Rect), box(box) {
}

CFlowChartElement::~CFlowChartElement() = default;

const CSeparatorsBox& CFlowChartElement::GetSeparatorsBox() const {
    Kst::Check(word == nullptr && zone == nullptr);
    return box;
}

int CFlowChartElement::GetSize() const {
    return static_cast<int>(word != nullptr ? word->GetRegion()->GetArea() : rect.Area());
}

void CFlowChartElement::AddTextBlock(CAdditionalTextBlock* block) {
    textBlocks.Add(block);
}

}
