/*
 * Builds a flow chart element around a word, an inverted zone or a box of separators, and answers
 * geometric questions about it. Its rectangle is taken at construction. Overlap tests work with
 * that rectangle or with the region of the underlying object. Words, separators and text blocks
 * added later go into lists sorted by rectangle and do not change the element's own rectangle.
 */
#include "Objects/Charts/FlowChart.h"

#include "Objects/Text/AdditionalTextBlock.h"
#include <algorithm>
#include <PageAreas.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Inserts the object by its rectangle, behind those with an equal one.
template <class TObjects, class T> void insertByRect(TObjects& objects, T* object) {
    // The binary search needs a list that is already sorted, which holds as long as objects get in
    // only through this function.
    const auto place = std::upper_bound(objects.begin(), objects.end(), object,
        [](const CRectangularArea* a, const CRectangularArea* b) { return a->GetRect() < b->GetRect(); });
    objects.InsertAt(object, static_cast<int>(place - objects.begin()));
}

}

CFlowChartElement::CFlowChartElement(const CWordFragment* word) : rect(word->GetRect()), word(word) {
}

CFlowChartElement::CFlowChartElement(const CInvertedZone* zone) : rect(zone->GetRect()), zone(zone) {
}

CFlowChartElement::CFlowChartElement(const CSeparatorsBox& box) : rect(box.Rect), box(box) {
}

CFlowChartElement::~CFlowChartElement() = default;

const CSeparatorsBox& CFlowChartElement::GetSeparatorsBox() const {
    Kst::Check(HasSeparatorsBox());
    return box;
}

const CRegionObject* CFlowChartElement::getObject() const {
    if (word != nullptr)
        return word;
    return zone;
}

int CFlowChartElement::GetSize() const {
    return static_cast<int>(word != nullptr ? word->GetRegion()->GetArea() : rect.Area());
}

bool CFlowChartElement::IntersectsRect(const CSRect& other) const {
    return rect.Intersects(other) &&
        (zone == nullptr || !zone->HasFreeShape() || zone->GetOwnRegion()->IntersectsRect(other));
}

bool CFlowChartElement::IntersectsRegion(const Image::IRegion& region) const {
    const CRegionObject* const object = getObject();
    return object != nullptr ? DoesObjectIntersectRegion(*object, region) : region.IntersectsRect(rect);
}

// Asks the other element with the simplest exact shape of this one. Without a rectangular region
// there is surely an object, so getObject() is not null in the second case.
bool CFlowChartElement::Intersects(const CFlowChartElement& other) const {
    return HasRectangularRegion() ? other.IntersectsRect(rect) : other.IntersectsRegion(*getObject()->GetOwnRegion());
}

bool CFlowChartElement::HasRectangularRegion() const {
    return getObject() == nullptr || !getObject()->HasFreeShape();
}

void CFlowChartElement::AddObject(const CWordFragment* object) {
    insertByRect(wordFragments, object);
}

void CFlowChartElement::AddObject(const CBlackSeparator* object) {
    insertByRect(blackSeparators, object);
}

void CFlowChartElement::AddObject(const CDottedSeparator* object) {
    insertByRect(dottedSeparators, object);
}

void CFlowChartElement::AddTextBlock(CAdditionalTextBlock* block) {
    insertByRect(textBlocks, block);
}

CSRect CFlowChartElement::GetOuterTextRect() const {
    const CSRect text = UniteRects(textBlocks);
    if (text.IsEmpty() || rect.IncludesRect(text))
        return {};
    // The text sticks out upwards or downwards here, so only the part beyond that edge is
    // returned. Text that passes both edges is returned whole.
    if (rect.Left <= text.Left && text.Right <= rect.Right) {
        if (text.Bottom <= rect.Bottom)
            return {text.Left, text.Top, text.Right, rect.Top};
        return rect.Top < text.Top ? CSRect(text.Left, rect.Bottom, text.Right, text.Bottom) : text;
    }
    if (rect.Top <= text.Top && text.Bottom <= rect.Bottom) {
        // A side that sticks out keeps the edge of the text, the other ends at the element. With
        // an element from 100 to 200, text from 80 to 150 gives 80 to 100, text from 150 to 230
        // gives 200 to 230, and text from 80 to 230 stays whole.
        return {text.Left < rect.Left ? text.Left : rect.Right, text.Top,
            text.Right > rect.Right ? text.Right : rect.Left, text.Bottom};
    }
    // The text sticks out in both directions, and what is left of it need not be a rectangle.
    return text;
}

}
