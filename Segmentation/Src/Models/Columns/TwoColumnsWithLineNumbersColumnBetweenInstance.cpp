#include "Models/Columns/TwoColumnsWithLineNumbersColumnBetweenInstance.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/Framework/DocumentModelContext.h"
#include <algorithm>
#include <PageObjectsSource.h>
#include <RegionTools.h>

namespace Folian {

CTwoColumnsWithLineNumbersColumnBetweenInstance::CTwoColumnsWithLineNumbersColumnBetweenInstance(
    const CDocumentModelContext& context, CTextColumnDocumentModelObject* leftColumn,
    CTextColumnDocumentModelObject* rightColumn, CNumberingColumnDocumentModelObject* numberingColumn, CQuality quality)
    : CDocumentModelInstance(context, quality),
      leftColumn(leftColumn),
      rightColumn(rightColumn),
      numberingColumn(numberingColumn) {
    Kst::Check(leftColumn != nullptr && numberingColumn != nullptr);
}

CTwoColumnsWithLineNumbersColumnBetweenInstance::~CTwoColumnsWithLineNumbersColumnBetweenInstance() = default;

int CTwoColumnsWithLineNumbersColumnBetweenInstance::GetKernelHeight() const {
    return combineMeasures(&CTextColumnDocumentModelObject::GetKernelHeight);
}

int CTwoColumnsWithLineNumbersColumnBetweenInstance::GetInterlineDistance() const {
    return combineMeasures(&CTextColumnDocumentModelObject::GetInterlineDistance);
}

int CTwoColumnsWithLineNumbersColumnBetweenInstance::combineMeasures(
    int (CTextColumnDocumentModelObject::*getMeasure)() const) const {
    const int left = ((*leftColumn).*getMeasure)();
    const int right = rightColumn == nullptr ? -1 : ((*rightColumn).*getMeasure)();
    if (left == -1 || right == -1)
        return std::max(left, right);
    const int leftHeight = leftColumn->GetRect().Height();
    const int rightHeight = rightColumn->GetRect().Height();
    return (left * leftHeight + right * rightHeight) / (leftHeight + rightHeight);
}

void CTwoColumnsWithLineNumbersColumnBetweenInstance::GetObjects(
    Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    objects.Add(leftColumn);
    if (rightColumn != nullptr)
        objects.Add(rightColumn);
    objects.Add(numberingColumn);
}

Kst::CPtr<CFoundLayout> CTwoColumnsWithLineNumbersColumnBetweenInstance::CreateFoundLayout() const {
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    creator.AddDocumentModelObject(leftColumn.Ptr(), leftColumn->GetRegion());
    if (rightColumn != nullptr)
        creator.AddDocumentModelObject(rightColumn.Ptr(), rightColumn->GetRegion());
    creator.AddTextRegion(numberingColumn->GetRegion(), GetAnalysedArea(), 0, FTK_NotAnalysed);
    return creator.GetLayout();
}

// Creates the region of the columns, which are joined to the numbers in the rows that they have in common.
Kst::CPtr<const Image::IRegion> CTwoColumnsWithLineNumbersColumnBetweenInstance::CreateRegion() const {
    const CSRect& numbers = numberingColumn->GetRect();
    const Kst::CPtr<Image::IRegion> region = Folian::CreateRegion(numbers);
    for (const Kst::CPtr<CTextColumnDocumentModelObject>& column : {leftColumn, rightColumn}) {
        if (column == nullptr)
            continue;
        const CSRect& rect = column->GetRect();
        const bool isLeft = column == leftColumn;
        region->UniteRect(Kst::CRect(isLeft ? rect.Left : numbers.Left, std::max(numbers.Top, rect.Top),
            isLeft ? numbers.Right : rect.Right, std::min(numbers.Bottom, rect.Bottom)));
        region->UniteRect(rect);
    }
    return region;
}

}
