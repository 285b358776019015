/*
 * Builds a flow chart from elements kept in order of size and, at the end, hands them the objects
 * and text blocks that lie in them. The order by size decides who gets what: the search starts
 * with the smallest element, and whatever is taken leaves the chart. What no element holds stays
 * with the chart.
 */
#include "Objects/Charts/FlowChart.h"

#include "Objects/Text/AdditionalTextBlock.h"
#include <algorithm>
#include <LineFragment.h>
#include <RectTools.h>
#include <Region.h>
#include <Separators.h>
#include <TextExtents.h>

namespace Folian {

namespace {

constexpr int BorderTolerance = 10; // pixels

bool isAlongSide(const CBlackSeparator& separator, const CSRect& box) {
    const bool isVertical = separator.IsVertical();
    const CShortInterval across = GetExtentAcross(separator.GetRect(), isVertical);
    const CShortInterval along = GetExtentAlong(separator.GetRect(), isVertical);
    const CShortInterval boxAcross = GetExtentAcross(box, isVertical);
    const CShortInterval boxAlong = GetExtentAlong(box, isVertical);
    const auto isAt = [&across](int side) {
        // The whole thickness of the separator must lie within the tolerance of one side. For a
        // side at 100 that is 90 to 110, so 92 to 97 fits and 85 to 95 does not.
        return side - BorderTolerance <= across.Begin && across.End <= side + BorderTolerance;
    };
    return boxAlong.Begin <= along.Begin && along.End <= boxAlong.End && (isAt(boxAcross.Begin) || isAt(boxAcross.End));
}

bool hasSameShape(const CWordFragment& a, const CWordFragment& b) {
    // Words that are different objects still match when rectangle and region are equal.
    return &a == &b || (a.GetRect() == b.GetRect() && a.GetRegion()->Equals(*b.GetRegion()));
}

bool isBySize(const CFlowChartElement* a, const CFlowChartElement* b) {
    return a->GetSize() < b->GetSize();
}

}

CFlowChart::~CFlowChart() = default;

void CFlowChart::AddSeparatorsBoxElement(const CSeparatorsBox& box) {
    addElement(new CFlowChartElement(box));
}

void CFlowChart::AddInvertedZoneElement(const CInvertedZone* zone) {
    addElement(new CFlowChartElement(zone));
}

void CFlowChart::AddWordFragmentElement(const CWordFragment* word) {
    addElement(new CFlowChartElement(word));
}

void CFlowChart::addElement(CFlowChartElement* element) {
    Kst::CPtrOwner<CFlowChartElement> owner(element);
    // Elements of equal size keep the order in which they came, as the new one goes behind them.
    const auto place = std::upper_bound(elements.begin(), elements.end(), element, isBySize);
    elements.InsertAt(element, static_cast<int>(place - elements.begin()));
    owner.Detach();
    uniteRect(element->GetRect());
}

void CFlowChart::Finalize() {
    // The order matters. Border separators go first, while the frame is still an element, so that
    // its lines go too and none is handed out as content. The base class needs all text blocks in
    // the chart to find the words they cover, so the blocks are distributed last.
    dropBorderSeparators();
    dropFrameElements();
    CChart::Finalize();
    dropElementWordFragments();
    distributeObjects();
    distributeTextBlocks();
}

void CFlowChart::dropBorderSeparators() {
    for (int i = GetBlackSeparators().Size() - 1; i >= 0; i--) {
        const CBlackSeparator& separator = *GetBlackSeparators()[i];
        const bool isBorder = std::ranges::any_of(elements, [&separator](const CFlowChartElement* element) {
            return element->GetWordFragment() == nullptr && isAlongSide(separator, element->GetRect());
        });
        if (isBorder)
            RemoveBlackSeparator(i);
    }
}

// Drops boxes that are as large as the chart, and so no part of it.
void CFlowChart::dropFrameElements() {
    const CSRect& rect = GetRect();
    const int textHeight = GetMedianTextHeight();
    // A text height of 30 allows 15 pixels. Without text, a chart of 1280 by 640 allows 640 / 64 =
    // 10.
    const int tolerance = textHeight != -1 ? textHeight / 2 : std::min(rect.Width(), rect.Height()) / 64;
    for (int i = elements.Size() - 1; i >= 0; i--) {
        const CSRect& element = elements[i]->GetRect();
        // The largest of the four distances decides, so an element that reaches three sides but
        // ends 40 pixels before the fourth stays with a tolerance of 15.
        const int margin = std::max({element.Left - rect.Left, element.Top - rect.Top, rect.Right - element.Right,
            rect.Bottom - element.Bottom});
        if (margin <= tolerance)
            elements.DeleteAt(i);
    }
}

void CFlowChart::dropElementWordFragments() {
    for (int i = GetWordFragments().Size() - 1; i >= 0; i--) {
        const CWordFragment& word = *GetWordFragments()[i];
        // Such a word is the outline of an element and would otherwise be distributed as content.
        // If its element was dropped as a frame, the word stays.
        const bool isElement = std::ranges::any_of(elements, [&word](const CFlowChartElement* element) {
            return element->GetWordFragment() != nullptr && hasSameShape(word, *element->GetWordFragment());
        });
        if (isElement)
            RemoveWordFragment(i);
    }
}

// Gives each object to the smallest element that holds it.
void CFlowChart::distributeObjects() {
    const int tolerance = std::max(GetMedianTextHeight() / 2, 0);
    // The smaller elements come first and a taken object leaves the chart, so a larger box around
    // them no longer sees it.
    for (CFlowChartElement* element : elements) {
        const CSRect reach = InflatedRect(element->GetRect(), tolerance);
        const auto moveObjects = [&](const auto& objects, const auto& removeAt) {
            for (int i = objects.Size() - 1; i >= 0; i--) {
                const CSRect& rect = objects[i]->GetRect();
                // The object must touch the shape of the element, and may stick out of its
                // rectangle by no more than the tolerance.
                if (!element->IntersectsRect(rect) || !reach.IncludesRect(rect))
                    continue;
                // The object is added before its removal, after which this index means another
                // one. Going backwards keeps the indices still to come valid.
                element->AddObject(objects[i]);
                removeAt(i);
            }
        };
        moveObjects(GetWordFragments(), [this](int index) { RemoveWordFragment(index); });
        moveObjects(GetBlackSeparators(), [this](int index) { RemoveBlackSeparator(index); });
        moveObjects(GetDottedSeparators(), [this](int index) { RemoveDottedSeparator(index); });
    }
}

void CFlowChart::distributeTextBlocks() {
    for (int i = GetTextBlocks().Size() - 1; i >= 0; i--) {
        const CAdditionalTextBlock& block = *GetTextBlocks()[i];
        // A line height of 30 gives 10 pixels, and a height of 2 still gives 1.
        const int tolerance = std::max(block.GetMedianLineHeight() / 3, 1);
        const Kst::CRect textRect = block.GetRegion()->GetBoundingRect();
        const auto holder = std::ranges::find_if(elements, [&](const CFlowChartElement* element) {
            const CSRect reach = InflatedRect(element->GetRect(), tolerance);
            // The bounds of the text region have to fit, and at least one line must touch the
            // element. A block that meets it only between its lines is not taken.
            return element->IntersectsRect(block.GetRect()) && Kst::CRect(reach).IncludesRect(textRect) &&
                std::ranges::any_of(block.GetLines(), [element](const Kst::CPtr<CLineFragment>& line) {
                    return element->IntersectsRect(line->GetRect());
                });
        });
        if (holder != elements.end())
            (*holder)->AddTextBlock(detachTextBlock(i));
    }
}

void CFlowChart::mergeWith(CChart& other) {
    elements.AppendAllFrom(Kst::ClassCast<CFlowChart>(&other).elements);
    elements.QuickSort(isBySize);
    // Duplicates have equal sizes, so each element is compared only with those of its size before
    // it. With sizes 50, 80, 80, 80 the last is compared with two others at most. A word and a box
    // with the same rectangle both stay if their sizes differ.
    for (int i = elements.Size() - 1; i > 0; i--) {
        for (int j = i - 1; j >= 0 && elements[j]->GetSize() == elements[i]->GetSize(); j--) {
            if (elements[j]->GetRect() == elements[i]->GetRect()) {
                elements.DeleteAt(i);
                break;
            }
        }
    }
}

}
