/*
 * Lets tests put words, separators, zones and lines down by hand instead of having them found in
 * an image. `CShadowScene` keeps the objects alive and lists them in `AreaObjects`, while text
 * lines go to `ContextObjects`; `CreateCreator` hands both over together with the page and the
 * area. The free functions draw spots and folds for tests that do analyse an image, and turn
 * results into vectors that can be compared with expected rects.
 */
#pragma once

#include "Finders/Shadows/ShadowSearchContextCreator.h"
#include "Support/PageMaker.h"
#include <PageAreas.h>
#include <RegionTools.h>
#include <Separators.h>

#include <cmath>
#include <vector>

namespace Support {

// A page of 1000 x 1400 pixels whose objects are put down by hand. The text height is 20 pixels.
class CShadowScene {
public:
    CShadowScene() {
        ContextObjects.TextKernel.Reset(new Folian::CShadowTextKernel);
        ContextObjects.AnotherPageTextKernel.Reset(new Folian::CAnotherPageTextKernel);
        ContextObjects.HorizontalLines = new Folian::CLineFragments;
        ContextObjects.VerticalLines = new Folian::CLineFragments;
        ContextObjects.TextHeight = 20;
    }

    // The page stays blank: objects added to the scene are entered in `AreaObjects` and leave no
    // ink here.
    const Kst::CPtr<Scrivo::IPageObjects> Page = CPageMaker(1000, 1400).Build();
    Kst::CPtr<Image::IRegion> Area = Folian::CreateRegion(Kst::CRect(0, 0, 1000, 1400));
    Folian::CShadowContextObjects ContextObjects;
    Folian::CShadowAreaObjects AreaObjects;

    Folian::CWordFragment* AddWord(const CSRect& rect, int quality = 1000) {
        Folian::CWordFragment* const word = keep(words, new Folian::CWordFragment(rect));
        word->SetQuality(quality);
        word->SetSecondQuality(0);
        AreaObjects.Words.Add(word);
        return word;
    }
    Folian::CBlackSeparator* AddSeparator(const CSRect& rect) {
        Folian::CBlackSeparator* const separator =
            keep(separators, new Folian::CBlackSeparator(rect, rect.Height() > rect.Width(), 1024));
        AreaObjects.BlackSeparators.Add(separator);
        return separator;
    }
    Folian::CInvertedZone* AddInvertedZone(const CSRect& rect) {
        Folian::CInvertedZone* const zone = keep(zones, new Folian::CInvertedZone(rect));
        zone->SetQuality(1024);
        AreaObjects.InvertedZones.Add(zone);
        return zone;
    }
    // A sure text line of five words.
    void AddLine(const CSRect& rect) {
        const Kst::CPtr<Folian::CLineFragment> line = new Folian::CLineFragment;
        // A line from 200 to 800 has a step of 120, so its words are 200 to 310, 320 to 430 and so
        // on, with gaps of 10 pixels. The last word runs to the right border and takes up what the
        // division drops. Lines narrower than 55 pixels would give words without width.
        const int step = rect.Width() / 5;
        for (int i = 0; i < 5; i++) {
            const int left = rect.Left + i * step;
            line->AddWordFragment(
                AddWord(CSRect(left, rect.Top, i == 4 ? +rect.Right : left + step - 10, rect.Bottom)));
        }
        ContextObjects.HorizontalLines->AddObject(line.Ptr());
    }

    // `Area` is read at this call, so a test that replaces it has to do so first.
    Folian::CShadowSearchContextCreator CreateCreator() const {
        return Folian::CShadowSearchContextCreator(*Area, *Page, false, ContextObjects, AreaObjects);
    }

private:
    // These arrays own what the scene creates. The pointers that the Add methods return are good
    // for as long as the scene lives.
    Kst::CArray<Kst::CPtr<Folian::CWordFragment>> words;
    Kst::CArray<Kst::CPtr<Folian::CBlackSeparator>> separators;
    Kst::CArray<Kst::CPtr<Folian::CInvertedZone>> zones;

    template <class T> static T* keep(Kst::CArray<Kst::CPtr<T>>& objects, T* object) {
        objects.Add(object);
        return object;
    }
};

// A round spot that fills the rectangle, as a punched hole leaves it.
inline void AddDisc(CPageMaker& maker, const Kst::CRect& rect) {
    const int middle = rect.Left + rect.Width() / 2;
    for (int y = rect.Top; y < rect.Bottom; y++) {
        // Taken at the middle of the row, hence the 0.5, which keeps the share between -1 and 1
        // and the root real. For a spot of 60 x 60 the first row has a share of -0.983 and a half
        // width of 5, the middle one of 30. Rows are twice the half width, so only rects of even
        // width are filled exactly.
        const double share = (y - rect.Top + 0.5 - rect.Height() / 2.0) / (rect.Height() / 2.0);
        const int half = static_cast<int>(std::lround(rect.Width() / 2.0 * std::sqrt(1 - share * share)));
        maker.AddBlackRect({middle - half, y, middle + half, y + 1});
    }
}

// A dark band from top to bottom, moved by `slope` for each row. Its edges lie elsewhere in every row.
inline void AddFold(CPageMaker& maker, int middle, int height, double slope = 0, int roughness = 40) {
    for (int y = 0; y < height; y++) {
        const int x = middle + static_cast<int>(std::lround(slope * y));
        // The half width jumps by 13 and wraps at `roughness`: 15, 28, 41, 54, 27 for the first
        // rows at 40. As 13 and 40 have no common factor, 40 rows go through all offsets from 0 to
        // 39. Zero is handled apart because it can't be a divisor; it gives straight edges 30
        // pixels apart.
        const int half = 15 + (roughness == 0 ? 0 : 13 * y % roughness);
        maker.AddBlackRect({x - half, y, x + half, y + 1});
    }
}

template <class T> std::vector<CSRect> GetRects(const T& objects) {
    std::vector<CSRect> rects;
    for (const auto& object : objects)
        rects.push_back(object->GetRect());
    return rects;
}
inline std::vector<CSRect> ToVector(const Kst::CArray<CSRect>& rects) {
    return {rects.begin(), rects.end()};
}

}
