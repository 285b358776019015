/*
 * Answers questions about a letter that has been read and turns it into a found layout. Text
 * measures are medians over columns and paragraphs, weighted by lines, so that the long body
 * outweighs short texts. For the layout the objects are dealt into three groups by their place
 * relative to the body, each group is ordered, and the groups are handed to the creator one after
 * the other.
 */
#include "Models/BusinessDocuments/BusinessLetterDocumentModelInstance.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <Histogram.h>
#include <PageObjectsSource.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

using CObjects = Kst::CArray<Kst::CPtr<CDocumentModelObject>>;

template <class TGetValue> int calculateMedian(const CBusinessLetter& letter, const TGetValue& getValue) {
    // A value of -1 means unknown and is left out; it is also the answer when nothing is known. A
    // column of 30 lines with 20 and paragraphs of 3 lines with 14 and 2 lines with 12 give 20. A
    // column without regular lines still weighs 1.
    Kst::CArray<CWeightedValue> values;
    const auto add = [&values](int value, int linesCount) {
        if (value != -1)
            values.Add({value, linesCount});
    };
    for (const auto& column : letter.Columns)
        add(getValue(*column), std::max(column->GetRegularLinesCount(), 1));
    for (const auto& paragraph : letter.Paragraphs)
        add(getValue(*paragraph), paragraph->GetLines().Size());
    return values.IsEmpty() ? -1 : CalculateWeightedMedian(values);
}

// Where objects sorted along an axis part: the index behind the widest gap between them, 0 when there is none.
template <class TGetInterval> int findWidestGap(const CObjects& objects, const TGetInterval& getInterval) {
    // The intervals 0-10, 5-30, 32-40 and 60-70 give 3: the second overlaps, the third leaves a
    // gap of 2, the fourth one of 20. Touching objects have a gap of 0 and do part; of equal gaps
    // the first wins. The list must not be empty.
    int index = 0;
    int widestGap = -1;
    int end = getInterval(*objects.First()).End;
    for (int i = 1; i < objects.Size(); i++) {
        const CShortInterval interval = getInterval(*objects[i]);
        if (interval.Begin - end > widestGap) {
            index = i;
            widestGap = interval.Begin - end;
        }
        // Keeps the farthest end so far, as a long object may reach past the ones that begin after
        // it.
        end = std::max<int>(end, interval.End);
    }
    return index;
}

// Puts the objects in their order of reading: what stands above before what stands below. Where no white row parts
// them, as an address and the references beside it, the widest white column does.
void orderAsRead(CObjects& objects) {
    if (objects.Size() < 2)
        return;
    SortRectObjectsByPosition(objects, true);
    int index = findWidestGap(objects,
        [](const CDocumentModelObject& object) { return CShortInterval(object.GetTop(), object.GetBottom()); });
    if (index == 0) {
        SortRectObjectsByLeft(objects);
        index = findWidestGap(objects,
            [](const CDocumentModelObject& object) { return CShortInterval(object.GetLeft(), object.GetRight()); });
    }
    // Neither axis parts the objects, so the order by left from the second try is replaced by the
    // one by position.
    if (index == 0)
        return SortRectObjectsByPosition(objects, true);
    // The tail is copied before SetSize cuts it off. The index lies between 1 and the last one, so
    // both parts are smaller than the whole and the recursion ends.
    CObjects rest;
    for (int i = index; i < objects.Size(); i++)
        rest.Add(objects[i]);
    objects.SetSize(index);
    orderAsRead(objects);
    orderAsRead(rest);
    objects.Append(rest);
}

}

CBusinessLetterDocumentModelInstance::CBusinessLetterDocumentModelInstance(
    const CDocumentModelContext& context, const CBusinessLetter& letter, CQuality quality)
    : CDocumentModelInstance(context, quality), letter(letter) {
}

CBusinessLetterDocumentModelInstance::~CBusinessLetterDocumentModelInstance() = default;

int CBusinessLetterDocumentModelInstance::GetKernelHeight() const {
    return calculateMedian(letter, [](const auto& text) { return text.GetKernelHeight(); });
}

int CBusinessLetterDocumentModelInstance::GetInterlineDistance() const {
    return calculateMedian(letter, [](const auto& text) { return text.GetInterlineDistance(); });
}

void CBusinessLetterDocumentModelInstance::GetObjects(CObjects& objects) const {
    for (const auto& column : letter.Columns)
        objects.Add(column);
    for (const auto& paragraph : letter.Paragraphs)
        objects.Add(paragraph);
    for (const auto& seal : letter.Seals)
        objects.Add(seal);
}

Kst::CPtr<CFoundLayout> CBusinessLetterDocumentModelInstance::CreateFoundLayout() const {
    // With a body from 500 to 1500, a text at 450-600 goes above, one at 600-1600 below and one at
    // 500-1500 beside. One at 450-1600 goes above, because the top is tested first.
    const CSRect body = UniteRects(letter.Columns);
    CObjects above;
    CObjects beside;
    CObjects below;
    const auto deal = [&](const auto& objects) {
        for (const auto& object : objects) {
            const CSRect& rect = object->GetRect();
            (rect.Top < body.Top ? above : rect.Bottom > body.Bottom ? below : beside).Add(object);
        }
    };
    deal(letter.Paragraphs);
    deal(letter.Seals);
    orderAsRead(above);
    orderAsRead(beside);
    orderAsRead(below);
    // The columns join the middle group after the dealing, and the sort sets them among the texts
    // beside them by position.
    for (const auto& column : letter.Columns)
        beside.Add(column);
    SortRectObjectsByPosition(beside, true);

    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    for (const CObjects* objects : {&above, &beside, &below}) {
        for (const Kst::CPtr<CDocumentModelObject>& object : *objects)
            creator.AddDocumentModelObject(object.Ptr(), GetAnalysedArea());
    }
    return creator.GetLayout();
}

Kst::CPtr<const Image::IRegion> CBusinessLetterDocumentModelInstance::CreateRegion() const {
    // Needs the namespace, since the method itself hides the free function of this name.
    const Kst::CPtr<Image::IRegion> region = Folian::CreateRegion();
    for (const auto& column : letter.Columns) {
        if (column->GetRegion() != nullptr)
            region->Unite(*column->GetRegion());
        else
            region->UniteRect(column->GetRect());
    }
    for (const auto& paragraph : letter.Paragraphs)
        region->UniteRect(paragraph->GetRect());
    for (const auto& seal : letter.Seals)
        region->UniteRect(seal->GetRect());
    return region;
}

}
