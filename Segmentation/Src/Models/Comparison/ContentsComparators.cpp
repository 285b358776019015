#include "Models/Comparison/ContentsComparators.h"

#include "Finders/Conflicts/DocumentObjectsConflictsResolver.h"
#include "Models/Columns/MarginTextDocumentModelInstance.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/SpecialPages/TableOfContentsDocumentModelGenerator.h"
#include "Objects/CollectModelObjects.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

using CContents = CTableOfContentsDocumentModelObject;
using CContentsPage = CTableOfContentsDocumentModelInstance;
using CColumn = CTextColumnDocumentModelObject;

constexpr int MaxVotesOfContentsPage = 20;
constexpr int MaxVotesOfNarrowNumbers = 50;
constexpr int MaxVotesOfWideNumbers = 25;
constexpr int MaxVotesOfText = 24;
constexpr int MaxVotesOfOtherObject = 64;
constexpr int ConflictDistance = 6; // points

int rateContentsAgainstLetter(const CInstancesComparisonContext&, const CInstance& instance, const CInstance& other) {
    const auto* const page = FindModelInstance<CContentsPage>(&instance);
    if (page == nullptr || FindInstanceOfModel(&other, DM_BusinessLetterModel) == nullptr)
        return 0;
    return std::max(ToVotes(page->GetRawQuality(), 2 * MaxVotesOfContentsPage) - MaxVotesOfContentsPage, 0);
}

int getNumbersWidth(const CContents& contents) {
    CSRect rect;
    for (const CContents::CEntry& entry : contents.GetEntries())
        rect.UnionRect(entry.GetNumberLine().GetRect());
    return rect.Width();
}

int rateContentsInMargin(const CInstancesComparisonContext&, const CInstance& instance, const CInstance& other) {
    const auto* const marginText = FindModelInstance<CMarginTextDocumentModelInstance>(&other);
    if (marginText == nullptr || FindModelInstance<CMarginTextDocumentModelInstance>(&instance) != nullptr)
        return 0;
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    instance.GetObjects(objects);
    Kst::CArray<const CContents*> tables;
    CollectModelObjects(objects, MOT_TableOfContents, tables);
    for (const CContents* contents : tables) {
        for (const CColumn* margin : {marginText->GetLeftColumn(), marginText->GetRightColumn()}) {
            if (margin == nullptr || !DoRectsOverlap(margin->GetRect(), contents->GetRect()))
                continue;
            const int height = margin->GetKernelHeight();
            const CQuality quality = FallingQuality(
                std::min<int>(margin->GetRect().Width(), getNumbersWidth(*contents)), {3 * height + 1, 8 * height + 1});
            return ToVotes(quality, MaxVotesOfNarrowNumbers + MaxVotesOfWideNumbers) - MaxVotesOfWideNumbers;
        }
    }
    return 0;
}

bool isText(const CDocumentModelObject& object) {
    return object.GetType() == MOT_Paragraph || object.GetType() == MOT_UnconstrainedText ||
        object.GetType() == MOT_Line;
}

// Rates what stands in the place of a table of contents: text speaks for it, anything else against it.
int rateContentsOverColumn(
    const CDocumentObjectsConflictsResolver& resolver, const CContents& contents, const CColumn& column) {
    const CSRect& rect = contents.GetRect();
    if (!DoRectsOverlap(rect, column.GetRect()))
        return 0;
    int votes = 0;
    for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
        const TDocumentModelObjectType type = object->GetType();
        if (!DoRectsOverlap(rect, object->GetRect()) || type == MOT_TableOfContents || type == MOT_DropCap ||
            type == MOT_RunningTitle)
            continue;
        if (type == MOT_TextColumn) {
            votes += rateContentsOverColumn(resolver, contents, Kst::ClassCast<const CColumn>(object));
            continue;
        }
        const int commonHeight = GetCommonHeight(rect, object->GetRect());
        const bool isPreferred = isText(*object) ||
            (CDocumentObjectsConflictsResolver::HasPairRule(MOT_TableOfContents, type) &&
                resolver.IsFirstPreferred(contents, *object));
        votes += isPreferred ? std::max(1, MaxVotesOfText * commonHeight / rect.Height())
                             : -std::max(1, MaxVotesOfOtherObject * commonHeight / rect.Height());
    }
    return votes;
}

int rateContentsAgainstColumn(
    const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    const auto sumOfAreas = [](const CInstance& page, const auto& rate) {
        Kst::CArray<const CInstance*> areas;
        page.CollectWrappedInstances(areas);
        int votes = 0;
        for (const CInstance* area : areas)
            votes += rate(*area);
        return votes;
    };
    if (const CInstance* const page = FindInstanceOfModel(&instance, DM_CompoundPageModel))
        return sumOfAreas(
            *page, [&](const CInstance& area) { return rateContentsAgainstColumn(context, area, other); });
    const auto* const contentsPage = FindModelInstance<CContentsPage>(&instance);
    const auto* const columnPage = FindModelInstance<CSingleColumnDocumentModelInstance>(&instance);
    if (contentsPage == nullptr && columnPage == nullptr)
        return 0;
    const auto* const otherColumnPage = FindModelInstance<CSingleColumnDocumentModelInstance>(&other);
    if (otherColumnPage == nullptr) {
        const CInstance* const page = FindInstanceOfModel(&other, DM_CompoundPageModel);
        return page == nullptr ? 0 : sumOfAreas(*page, [&](const CInstance& area) {
            return rateContentsAgainstColumn(context, instance, area);
        });
    }

    Scrivo::IPageObjects* const pageObjects = context.Context.GetPageObjects();
    const CDocumentObjectsConflictsResolver resolver(pageObjects, context.Context.GetRecognizer(),
        ConvertPointsToPixels(ConflictDistance, pageObjects->GetExtractedObjects()->GetResolution()));
    const CColumn& column = otherColumnPage->GetTextColumn();
    if (contentsPage != nullptr)
        return rateContentsOverColumn(resolver, contentsPage->GetTableOfContents(), column);
    int votes = 0;
    for (const Kst::CPtr<CDocumentModelObject>& object : columnPage->GetTextColumn().GetObjects()) {
        if (const auto* const contents = Kst::TryCast<const CContents>(object))
            votes += rateContentsOverColumn(resolver, *contents, column);
    }
    return votes;
}

}

int CompareBusinessLetterWithTableOfContents(const CInstancesComparison& comparison) {
    return CompareRates<rateContentsAgainstLetter>(comparison);
}

int CompareMarginTextWithTableOfContents(const CInstancesComparison& comparison) {
    return CompareRates<rateContentsInMargin>(comparison);
}

int CompareColumnWithTableOfContents(const CInstancesComparison& comparison) {
    return CompareRates<rateContentsAgainstColumn>(comparison);
}

}
