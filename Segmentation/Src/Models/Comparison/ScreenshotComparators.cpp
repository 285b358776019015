/*
 * Rates screenshots of one instance against the reading of the other, in two opposite ways. One
 * walks through the columns, incuts and wrapped areas of an instance and gives votes for each
 * screenshot that the other instance breaks up. The other one gives votes to an instance that
 * reads text where its rival has only weak, empty boxes for screenshots. Both are handed to
 * CompareRates, and in both a larger rating speaks for the instance that is rated.
 */
#include "Models/Comparison/ScreenshotComparators.h"

#include "Models/Columns/MarginTextDocumentModelInstance.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Columns/TwoColumnsWithLineNumbersColumnBetweenInstance.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/Framework/ModelInstances.h"
#include "Objects/CollectModelObjects.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <PageObjectsSource.h>
#include <QualityRamps.h>

namespace Folian {

namespace {

using CScreenshot = CScreenshotDocumentModelObject;
using CTextColumn = CTextColumnDocumentModelObject;

constexpr int MaxVotesOfBrokenScreenshot = 30;
// The limit for all boxes together, while the limit above holds for each broken screenshot.
constexpr int MaxVotesOfFalseScreenshots = 100;
// A screenshot without buttons needs at least this quality to count as sure.
const CQuality MinQualityWithoutButtons = 768;
// A box with a weaker frame is not considered as a false screenshot.
const CQuality MinFrameQuality = 512;
// From this quality on, a screenshot is no longer taken for a mere box around text.
const CQuality MinSureQuality = 615;

// Whether two levels of gray are so near that the ground of a window is that of the paper.
bool areLevelsNear(const CInstancesComparisonContext& context, int difference) {
    // The limit is stricter for a synthetic image, and the difference must stay below it: 7 is
    // near there, while 9 is still near on other images.
    return difference < (context.Context.GetPageObjects()->IsSourceImageSynthetic() ? 8 : 10);
}
int getLevelDifference(const CScreenshot& screenshot) {
    return std::abs(screenshot.GetContentLevel() - screenshot.GetPageLevel());
}

// An object with exactly the rectangle of the screenshot is another reading of the whole and no
// part of it, so it does not count. Neither does another screenshot inside.
bool holdsPartOf(const CTextColumn& column, const CScreenshot& screenshot) {
    const auto& objects = column.GetObjects();
    return std::ranges::any_of(objects, [&screenshot](const Kst::CPtr<CDocumentModelObject>& object) {
        return object->GetType() != MOT_Screenshot && object->GetRect() != screenshot.GetRect() &&
            screenshot.GetRect().IncludesRect(object->GetRect());
    });
}
// Only the instance itself is tested for columns. For one that wraps them the answer is false, and
// the blocks of the layout have to show the break.
bool isBrokenUpByColumns(const CScreenshot& screenshot, const CInstance& instance) {
    if (const auto* const columns = Kst::TryCast<const CMultyColumnDocumentModelInstance>(&instance)) {
        return std::ranges::any_of(columns->GetColumns(),
            [&screenshot](const Kst::CPtr<CTextColumn>& column) { return holdsPartOf(*column, screenshot); });
    }
    const auto* const column = Kst::TryCast<const CSingleColumnDocumentModelInstance>(&instance);
    return column != nullptr && holdsPartOf(column->GetTextColumn(), screenshot);
}

// The first block that settles the question decides, so the order of the blocks matters: a text
// that cuts into the screenshot answers true even if a block that holds it whole comes later.
// Pictures that overlap it in part settle nothing.
bool isBrokenUpByLayout(const CScreenshot& screenshot, const CInstance& instance) {
    for (const Kst::CPtr<const CFoundBlock>& block : GetLeafBlocks(instance)) {
        if (block->GetRect().IncludesRect(screenshot.GetRect()))
            return false;
        if (block->GetType() != FBT_Picture && block->GetRect().Intersects(screenshot.GetRect()))
            return true;
    }
    return false;
}

// Needs three signs at once: buttons or a high quality, a header that is confident or backed by a
// document image, and a ground that differs from the paper.
bool isSure(const CInstancesComparisonContext& context, const CScreenshot& screenshot) {
    const bool hasQuality = !screenshot.GetButtons().IsEmpty() || screenshot.GetQuality() >= MinQualityWithoutButtons;
    const bool hasHeader = screenshot.GetHeaderHeight() > 0 &&
        (screenshot.HasConfidentHeader() || screenshot.GetDocumentImage() != nullptr);
    return hasQuality && hasHeader && !areLevelsNear(context, getLevelDifference(screenshot));
}

// Rates the column's screenshots, as far as the other instance breaks them up.
int rateColumn(const CInstancesComparisonContext& context, const CTextColumn& column, const CInstance& other) {
    int votes = 0;
    for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
        if (object->GetType() != MOT_Screenshot)
            continue;
        const CScreenshot& screenshot = Kst::ClassCast<const CScreenshot>(object);
        // Parts found in the columns are proof enough for any screenshot. Blocks of the layout are
        // weaker evidence and count only against a screenshot that is sure by itself.
        if (isBrokenUpByColumns(screenshot, other) ||
            (isSure(context, screenshot) && isBrokenUpByLayout(screenshot, other)))
            votes += ToVotes(screenshot.GetQuality(), MaxVotesOfBrokenScreenshot);
    }
    return votes;
}

// Calls itself for incuts, main text, inner instances and areas. The other instance is passed on
// whole each time, so a screenshot deep inside is still held against the full reading of the
// rival. Kinds that are not listed give no votes.
int rateScreenshots(const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    int votes = 0;
    const auto addIncuts = [&](const Kst::CArray<CIncutEntry>& incuts) {
        for (const CIncutEntry& incut : incuts) {
            // An incut may come without an instance and then has nothing to rate.
            if (incut.Instance != nullptr)
                votes += rateScreenshots(context, *incut.Instance, other);
        }
    };
    if (const auto* const columns = Kst::TryCast<const CMultyColumnDocumentModelInstance>(&instance)) {
        for (const Kst::CPtr<CTextColumn>& column : columns->GetColumns())
            votes += rateColumn(context, *column, other);
        addIncuts(columns->GetIncuts());
    } else if (const auto* const column = Kst::TryCast<const CSingleColumnDocumentModelInstance>(&instance)) {
        // This assigns the votes, so it has to come before the incuts are added.
        votes = rateColumn(context, column->GetTextColumn(), other);
        addIncuts(column->GetIncuts());
    } else if (const auto* const marginText = Kst::TryCast<const CMarginTextDocumentModelInstance>(&instance)) {
        votes = rateScreenshots(context, marginText->GetMainInstance(), other);
        for (const CTextColumn* margin : {marginText->GetLeftColumn(), marginText->GetRightColumn()})
            votes += margin != nullptr ? rateColumn(context, *margin, other) : 0;
    } else if (instance.GetModel() == DM_ShadowModel || instance.GetModel() == DM_RunningTitlesModel) {
        if (instance.GetInnerInstance() != nullptr)
            votes = rateScreenshots(context, *instance.GetInnerInstance(), other);
    } else if (instance.GetModel() == DM_CompoundPageModel) {
        Kst::CArray<const CInstance*> areas;
        instance.CollectWrappedInstances(areas);
        for (const CInstance* area : areas)
            votes += rateScreenshots(context, *area, other);
    }
    return votes;
}

// Collects the columns that hold text, and what a business letter is made of.
Kst::CArray<Kst::CPtr<const CDocumentModelObject>> collectTextObjects(const CInstance& instance) {
    // Lists the objects in which screenshots can lie. The instances are collected kind by kind, as
    // each keeps its columns in another way.
    Kst::CArray<Kst::CPtr<const CDocumentModelObject>> objects;
    const auto add = [&objects](const CDocumentModelObject* object) {
        // Ignoring null here lets optional margins and right columns be added without a check at
        // each call.
        if (object != nullptr)
            objects.Add(object);
    };
    Kst::CArray<const CSingleColumnDocumentModelInstance*> singleColumns;
    CollectModelInstances(instance, singleColumns);
    for (const CSingleColumnDocumentModelInstance* column : singleColumns)
        add(&column->GetTextColumn());
    Kst::CArray<const CMultyColumnDocumentModelInstance*> columnSets;
    CollectModelInstances(instance, columnSets);
    for (const CMultyColumnDocumentModelInstance* columns : columnSets) {
        for (const Kst::CPtr<CTextColumn>& column : columns->GetColumns())
            add(column.Ptr());
    }
    Kst::CArray<const CInstance*> allInstances;
    CollectModelInstances(instance, allInstances);
    // Letters are recognised by their model rather than by their type, hence the pass over all
    // instances.
    for (const CInstance* part : allInstances) {
        if (part->GetModel() != DM_BusinessLetterModel)
            continue;
        Kst::CArray<Kst::CPtr<CDocumentModelObject>> letterObjects;
        part->GetObjects(letterObjects);
        for (const Kst::CPtr<CDocumentModelObject>& object : letterObjects)
            add(object.Ptr());
    }
    Kst::CArray<const CMarginTextDocumentModelInstance*> marginTexts;
    CollectModelInstances(instance, marginTexts);
    for (const CMarginTextDocumentModelInstance* marginText : marginTexts) {
        add(marginText->GetLeftColumn());
        add(marginText->GetRightColumn());
    }
    Kst::CArray<const CTwoColumnsWithLineNumbersColumnBetweenInstance*> numberedTexts;
    CollectModelInstances(instance, numberedTexts);
    for (const CTwoColumnsWithLineNumbersColumnBetweenInstance* numberedText : numberedTexts) {
        add(&numberedText->GetLeftColumn());
        add(numberedText->GetRightColumn());
    }
    return objects;
}

// The roles are turned round here: the rated instance is the one that reads text, and the
// screenshots come from the other.
int rateTextInScreenshots(
    const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    const int textHeight = GetCommonTextHeight(other, instance);
    if (textHeight == -1)
        return 0;
    Kst::CArray<const CScreenshot*> screenshots;
    CollectModelObjects(collectTextObjects(other), MOT_Screenshot, screenshots);
    const CLeafBlocks blocks = GetLeafBlocks(instance);
    int size = 0;
    for (const CScreenshot* screenshot : screenshots) {
        // What remains is a clear frame of doubtful quality, with no buttons, nothing inside and a
        // ground like the paper. The difference is doubled, so the limit is twice as strict here:
        // 4 levels pass and 5 do not, or 3 and 4 for a synthetic image.
        if (screenshot->GetBoxQuality() < MinFrameQuality || screenshot->GetQuality() >= MinSureQuality ||
            !screenshot->GetButtons().IsEmpty() || !screenshot->GetInnerObjects().IsEmpty() ||
            !areLevelsNear(context, 2 * getLevelDifference(*screenshot)))
            continue;
        const auto hasBlock = [&](TFoundBlockType type) {
            return std::ranges::any_of(blocks, [&](const Kst::CPtr<const CFoundBlock>& block) {
                return block->GetType() == type && block->GetRect().Intersects(screenshot->GetScreenshotRect());
            });
        };
        const CSRect& rect = screenshot->GetExtendedRect();
        // A picture or chart in the same place speaks for a real image, so only boxes where this
        // instance has nothing but text or tables, and some text, are counted, by their longer
        // side.
        if (!hasBlock(FBT_Picture) && !hasBlock(FBT_Chart) && hasBlock(FBT_Text))
            size += std::max(rect.Width(), rect.Height());
    }
    // The sides are summed first, so many small boxes weigh like one large one. With text of 20
    // pixels the votes rise between 100 and 4000 pixels.
    return ToVotes(RisingQuality(size, {5 * textHeight, 200 * textHeight}), MaxVotesOfFalseScreenshots);
}

}

int CompareByScreenshots(const CInstancesComparison& comparison) {
    return CompareRates<rateScreenshots>(comparison);
}

int CompareByFalseScreenshotOnSeparatorsBoxWithText(const CInstancesComparison& comparison) {
    return CompareRates<rateTextInScreenshots>(comparison);
}

}
