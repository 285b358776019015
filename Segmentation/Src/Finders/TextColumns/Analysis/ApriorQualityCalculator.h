#pragma once

#include <Array.h>
#include <Map.h>
#include <Object.h>
#include <Quality.h>
#include <Region.h>

namespace Folian {
class CWordFragment;
}

namespace Folian::TextColumnAnalysis {

class CContext;

// Questions about what lies in a strip of a column. High answers say yes.
enum TApriorQualityKind : int {
    AQK_NoInnerWhiteGap, // no wide white rows near the middle
    AQK_ChartMarks, // tall marks, wide ones that are sparse or filled, or boxes of separators
    AQK_NoPictureWords, // no large mark that was badly read
    AQK_NoInnerVerticalSeparator, // near the middle
    AQK_InnerVerticalSeparator,
    AQK_NotMostlyText,
    AQK_NoJustifiedParagraphs // that fill the width
};

// Gives cheap evidence of what a strip is before anybody tries to read it. Answers are remembered by region.
class CApriorQualityCalculator {
public:
    explicit CApriorQualityCalculator(const CContext& context);
    ~CApriorQualityCalculator();

    CQuality CalculateQuality(TApriorQualityKind kind, const Image::IRegion& region);

    // The region, narrowed to the bounding rectangle of the words and separators that lie in it.
    const Image::IRegion& GetContentRegion(const Image::IRegion& region);

private:
    static constexpr int KindsCount = AQK_NoJustifiedParagraphs + 1;

    struct CAnswers {
        Kst::CPtr<const Image::IRegion> ContentRegion; // null: not asked yet
        CQuality Qualities[KindsCount]; // undefined: not asked yet
    };
    struct CRegionHash {
        static unsigned GetHash(const Kst::CPtr<const Image::IRegion>& region) {
            return Kst::CalculateHash(region->GetBoundingRect());
        }
        static bool IsEqual(const Kst::CPtr<const Image::IRegion>& a, const Kst::CPtr<const Image::IRegion>& b) {
            return a->Equals(*b);
        }
    };

    const CContext& context;
    Kst::CMap<Kst::CPtr<const Image::IRegion>, CAnswers, CRegionHash> answers;

    struct CPictureWord {
        const CWordFragment* Word;
        CQuality Quality; // how much it looks like a picture
    };
    Kst::CArray<CPictureWord> pictureWords; // of the whole area, once they are known
    bool arePictureWordsKnown = false;

    const Kst::CArray<CPictureWord>& getPictureWords();
    CAnswers& getAnswers(const Image::IRegion& region);
    CQuality calculateQuality(TApriorQualityKind kind, const Image::IRegion& region);
};

}
