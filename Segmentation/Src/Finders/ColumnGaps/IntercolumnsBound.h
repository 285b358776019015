#pragma once

#include <Array.h>
#include <Object.h>
#include <Quality.h>
#include <Rect.h>
#include <SeparatorVariant.h>

namespace Image {
class IRegion;
}

namespace Folian {

class CWhiteSeparator;
class CWordFragment;

// The corridor that parts two neighbouring text columns, over some rows of the page. Columns are cut out between the
// bounds beside them:
//
//     const Kst::CPtr<Image::IRegion> column = CIntercolumnsBound::CreateRegionBetween(left, right, top, bottom);
//
// Its quality falls with the words and horizontal separators that it runs through, and rises with white separators.
class CIntercolumnsBound {
public:
    // The corridor must not be empty. One that follows a printed rule suffers more from separators that cross it.
    CIntercolumnsBound(const Image::IRegion& corridor, bool isFromSeparator);
    CIntercolumnsBound(const CIntercolumnsBound&) = delete;
    CIntercolumnsBound& operator=(const CIntercolumnsBound&) = delete;
    ~CIntercolumnsBound();

    bool IsFromSeparator() const { return isFromSeparator; }
    int GetTop() const { return top; }
    int GetBottom() const { return bottom; }
    // The columns of pixels that it takes, within the limits given to `Build`; (0, 0) when it lies outside of them.
    const CShortInterval& GetInterval() const { return interval; }
    CQuality GetQuality() const { return quality; } // undefined before `Build`

    // These cut the corridor; at least one row is left. One that begins lower is extended up to the new top.
    void SetTop(int y);
    void SetBottom(int y);

    // Takes in what lies along the corridor; to be called once, before regions are made. The words are sorted by top.
    // What is given must live as long as the bound.
    void Build(const CShortInterval& limits, const Kst::CArray<CWordFragment*>& words,
        const Kst::CArray<CWhiteSeparator*>& whiteSeparators, const Kst::CArray<CSeparatorVariant>& crossingSeparators);

    // The rows [from, to) of a column, which all bounds beside it must reach. The column takes two thirds of the white
    // on its side. It is empty when it has no width somewhere.
    static Kst::CPtr<Image::IRegion> CreateRegionBetween(
        const CIntercolumnsBound& left, const CIntercolumnsBound& right, int from, int to);
    Kst::CPtr<Image::IRegion> CreateRegionRightOf(int right, int from, int to) const;
    Kst::CPtr<Image::IRegion> CreateRegionLeftOf(int left, int from, int to) const;

private:
    const Kst::CPtr<Image::IRegion> corridor;
    const bool isFromSeparator;
    int top;
    int bottom;
    CShortInterval interval;
    Kst::CArray<const CWordFragment*> crossingWords;
    Kst::CArray<const CWhiteSeparator*> whiteSeparators;
    Kst::CArray<CSeparatorVariant> crossingSeparators;
    CQuality quality;
    bool isBuilt = false;

    void addWhiteSeparator(const CWhiteSeparator* separator);
    CQuality calculateCoverage(const CWhiteSeparator& separator) const;
    CQuality calculateQuality() const;
    void checkRows(int from, int to) const;
};

}
