#include "Finders/Lines/VerticalWords.h"
#include <AbstractObjectBuilder.h>
#include <ExtractedObjects.h>
#include <RasterInfo.h>
#include <Rational.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

#include <algorithm>
#include <ArrayTools.h>

namespace Folian {

namespace {

class CBuiltVerticalWord : public Kst::CListNode<CBuiltVerticalWord>, public CRectangularArea {
public:
    using CRectangularArea::CRectangularArea;
};

// Joins pieces that stand one below the other.
class CVertCrudeXWordBuilder : public CAbstractObjectBuilder<CBuiltVerticalWord> {
protected:
    void SortObjects(Kst::CList<CBuiltVerticalWord>& list) override {
        SortList(
            list, [](const CBuiltVerticalWord& a, const CBuiltVerticalWord& b) { return a.GetTop() < b.GetTop(); });
    }

    bool TryMerge(CBuiltVerticalWord& word, CBuiltVerticalWord* other) override {
        const CSRect& a = word.GetRect();
        const CSRect& b = other->GetRect();
        const int overlap = std::min(a.Right, b.Right) - std::max(a.Left, b.Left);
        const int gap = std::max(a.Top, b.Top) - std::min(a.Bottom, b.Bottom);
        const auto [minWidth, maxWidth] = std::minmax({a.Width(), b.Width()});
        if (overlap < 1 || overlap < MinOverlap * minWidth || gap > MaxGap * minWidth || maxWidth > MaxWidth * minWidth)
            return false;
        word.SetRect(UniteRects(a, b));
        delete other;
        return true;
    }

    bool CanFollow(const CBuiltVerticalWord& word, const CBuiltVerticalWord& next) const override {
        return next.GetTop() <= word.GetBottom() + (MaxGap * word.GetRect().Width()).Floor();
    }

private:
    // In widths of the narrower piece.
    static constexpr Kst::rational MinOverlap{2, 3};
    static constexpr Kst::rational MaxGap{1};
    static constexpr Kst::rational MaxWidth{2};
};

// Takes in the marks that the rectangle covers for the greater part, with a pixel around.
CSRect widenByComponents(const CSRect& rect, const CRasterComponents& components) {
    auto nearComponents = components.FindInRect(rect);
    CSRect result = rect;
    for (const CRasterComponent* component : nearComponents) {
        if (IntersectRects(InflatedRect(component->GetRect(), 1), rect).Area() >= component->GetRect().Area() / 2)
            result.UnionRect(component->GetRect());
    }
    return result;
}

Kst::CPtr<Image::IRegion> buildVerticalTextRegion(const CWords& seeds, const CRasterComponents& components) {
    Kst::CList<CBuiltVerticalWord> builtWords;
    for (const CWordFragment* seed : seeds)
        builtWords.Append(new CBuiltVerticalWord(widenByComponents(seed->GetRect(), components)));
    CVertCrudeXWordBuilder().Build(builtWords);

    Kst::CArray<CSRect> rects;
    for (const CBuiltVerticalWord* word = builtWords.GetFirst(); word != nullptr; word = builtWords.GetNext(word))
        rects.Add(word->GetRect());
    return CreateRegionFromRects(rects);
}

}

void CollectVerticalWords(const IExtractedObjects& extractedObjects, const Image::IRegion& region, CWords& words) {
    const CSRect regionRect(region.GetBoundingRect());
    CWords seeds;
    extractedObjects.GetVertWordFragments().GetObjectsIntersectingRect(regionRect, seeds);
    RemoveIf(seeds, [&](const auto& seed) {
        return !regionRect.IncludesRect(seed->GetRect()) || !IsObjectInsideRegion(*seed, region);
    });
    if (seeds.IsEmpty())
        return;

    const Kst::CPtr<Image::IRegion> textRegion = buildVerticalTextRegion(seeds, extractedObjects.GetRasterComponents());
    CWords found;
    extractedObjects.GetRegionWordFragments(*textRegion)->GetObjectsIntersectingRect(regionRect, found);
    for (CWordFragment* word : found) {
        if (word->IsVertical() && regionRect.IncludesRect(word->GetRect()) && textRegion->ContainsRect(word->GetRect()))
            words.Add(word);
    }
}

}
