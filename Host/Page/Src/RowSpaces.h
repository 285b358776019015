#pragma once

#include <Array.h>
#include <Rect.h>

#include <vector>

namespace Folian {

// The white between neighbours in the rows of a page, and what is usual between words.
class CRowSpaces {
public:
    struct CSpace {
        int Left; // the texts beside it
        int Right;
        CSRect Rect;
    };

    // The texts come by left, then top. Narrower white than the given width may part words.
    CRowSpaces(const Kst::CArray<CSRect>& texts, int textHeight, int minWidth);

    const std::vector<CSpace>& GetSpaces() const { return spaces; }

    // Than those of its own row, and than is usual for letters of this height.
    bool IsWiderThanSpaces(const CSpace& space) const;

    // Whether the next spaces in the row, if there are any, are about as wide, or wider.
    bool IsAsNarrowAsNeighbours(const CSpace& space) const {
        return isSimilar(space, nearest[space.Left], true) && isSimilar(space, nearestAfter[space.Right], true);
    }

    // Words of listings stand far apart, but all of them. So do the numbers in the columns of a dense table.
    template <class TIsName> bool IsInListing(const CSpace& space, const TIsName& isName) const {
        int count = 0;
        bool hasName = isName(texts[space.Left]) || isName(texts[space.Right]);
        const auto countSimilar = [&](const std::vector<const CSpace*>& beside, int CSpace::*text) {
            for (const CSpace* other = beside[space.*text]; count < MinSimilarCount && isSimilar(space, other);
                 other = beside[other->*text]) {
                count++;
                hasName = hasName || isName(texts[other->*text]);
            }
        };
        countSimilar(before, &CSpace::Left);
        countSimilar(after, &CSpace::Right);
        return hasName && count >= MinSimilarCount && space.Rect.Width() < 2 * minWidth;
    }

    // The space before the text, up to the nearest text of its row, or null.
    const CSpace* GetNearest(int text) const { return nearest[text]; }

    // The width of the other spaces in the row of the text, or of any when there is none.
    int GetUsualWidth(int text) const;

private:
    static constexpr int MinSimilarCount = 2;

    const Kst::CArray<CSRect>& texts;
    const int minWidth;
    std::vector<CSpace> spaces;
    std::vector<const CSpace*> before; // the widest beside each text, without that between columns
    std::vector<const CSpace*> after;
    std::vector<const CSpace*> nearest; // before each text
    std::vector<const CSpace*> nearestAfter;
    int usualShare;

    static void keepWider(const CSpace& space, const CSpace*& widest);
    static void keepNarrower(const CSpace& space, const CSpace*& narrowest);
    static bool isSimilar(const CSpace& space, const CSpace* other, bool isWithoutOther = false);
    int getHeight(const CSpace& space) const;
    void findSpaces(int textHeight);
};

}
