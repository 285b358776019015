/*
 * Stateless helpers that read layout instances for the code that compares them. They turn points
 * into pixels at the resolution of the extracted objects, look through wrapped instances, and
 * gather blocks, tables, lines and line numbers. An unknown height is -1, and a search without a
 * match gives null or an empty array.
 */
#include "Models/Comparison/ComparisonTools.h"

#include "FoundLayout/FoundLayout.h"
#include "Models/BusinessDocuments/LegalPreprintedDocumentModelInstance.h"
#include "Models/Columns/TwoColumnsWithLineNumbersColumnBetweenInstance.h"
#include "Models/Framework/ModelInstances.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/NumberingColumnDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>

namespace Folian {

const IExtractedObjects& GetExtractedObjects(const CInstancesComparisonContext& context) {
    return *context.Context.GetPageObjects()->GetExtractedObjects();
}

int ToPixels(const CInstancesComparisonContext& context, int points) {
    return ConvertPointsToPixels(points, GetExtractedObjects(context).GetResolution());
}

int ToPixels(const CInstancesComparisonContext& context, const Kst::rational& points) {
    return ConvertPointsToPixels(points, GetExtractedObjects(context).GetResolution());
}

// Only -1 counts as unknown, so a known height of 0 is returned as it is.
int GetKernelHeight(const CInstancesComparisonContext& context, int knownHeight, int usualPoints) {
    return knownHeight != -1 ? knownHeight : ToPixels(context, usualPoints);
}

CLeafBlocks GetLeafBlocks(const CInstance& instance) {
    CLeafBlocks blocks;
    instance.GetFoundLayout().GetLeafBlocks(blocks);
    return blocks;
}

CLeafBlocks GetLeafBlocks(const CInstance& instance, TFoundBlockType type) {
    CLeafBlocks blocks;
    for (const Kst::CPtr<const CFoundBlock>& block : GetLeafBlocks(instance)) {
        if (block->GetType() == type)
            blocks.Add(block);
    }
    return blocks;
}

int GetCommonTextHeight(const CInstance& first, const CInstance& second) {
    // Heights of 0 and below become -1, which the minimum leaves out: 0 and 24 give 24, not 0.
    const auto getHeight = [](const CInstance& instance) {
        const int height = instance.GetKernelHeight();
        return height < 1 ? -1 : height;
    };
    return MinIgnoringUndefined(getHeight(first), getHeight(second));
}

void CollectTables(
    const CTextColumnDocumentModelObject& column, Kst::CArray<const CTableDocumentModelObject*>& tables) {
    // Only tables directly in the column are found. The array gets plain pointers, which do not
    // keep the tables alive.
    for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
        if (object->GetType() == MOT_Table)
            tables.Add(&Kst::ClassCast<const CTableDocumentModelObject>(object));
    }
}

const CInstance* FindInstanceOfModel(const CInstance* instance, TDocumentModel model) {
    // Goes from the outside in, so the outermost match wins. A null instance gives null.
    while (instance != nullptr && instance->GetModel() != model)
        instance = instance->GetInnerInstance();
    return instance;
}

CLineObjects GetTextLines(const CTextColumnDocumentModelObject& column) {
    constexpr unsigned allAlignments = 0b11111;
    CLineObjects lines;
    // CollectTextLines needs a place for the entries of tables of contents, but they are dropped
    // here, so a caller that wants them has to read those objects itself.
    Kst::CArray<CTableOfContentsDocumentModelObject::CEntry> entries;
    column.CollectTextLines(lines, entries, allAlignments);
    return lines;
}

const CNumberingColumnDocumentModelObject* FindNumberingColumn(const CInstance& instance) {
    // This model is asked first, so its column wins if the instance should hold both.
    if (const auto* const page = FindModelInstance<CLegalPreprintedDocumentModelInstance>(&instance))
        return &page->GetNumberingColumn();
    const auto* const columns = FindModelInstance<CTwoColumnsWithLineNumbersColumnBetweenInstance>(&instance);
    return columns == nullptr ? nullptr : &columns->GetNumberingColumn();
}

}
