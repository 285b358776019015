/*
 * Holds the settings that CSeparatorsBoxesBuilder reads anew at each BuildBoxes, with their
 * defaults. Distances and sizes are in points and become pixels there, at the builder's
 * resolution. The setters store what they get without checking it.
 */
#pragma once

#include <SeparatorsBoxesBuildingParams.h>

namespace Folian {

class CSeparatorsBoxesBuildingParams : public ISeparatorsBoxesBuildingParams {
public:
    Kst::CPtr<ISeparatorsBoxesBuildingParams> Clone() const override;

    bool IsBuiltFromCorners() const override { return isBuiltFromCorners; }
    void SetBuiltFromCorners(bool value) override { isBuiltFromCorners = value; }
    Kst::rational GetSeparatorsDistance() const override { return separatorsDistance; }
    void SetSeparatorsDistance(const Kst::rational& distance) override { separatorsDistance = distance; }
    Kst::rational GetCornersDistance() const override { return cornersDistance; }
    void SetCornersDistance(const Kst::rational& distance) override { cornersDistance = distance; }
    bool AreOpenBoxesAllowed() const override { return areOpenBoxesAllowed; }
    void SetOpenBoxesAllowed(bool value) override { areOpenBoxesAllowed = value; }
    Kst::rational GetMinBoxHeight() const override { return minBoxHeight; }
    Kst::rational GetMinBoxWidth() const override { return minBoxWidth; }
    void SetMinBoxSize(const Kst::rational& width, const Kst::rational& height) override {
        minBoxWidth = width;
        minBoxHeight = height;
    }
    bool AreConflictingBoxesKept() const override { return areConflictingBoxesKept; }
    void SetConflictingBoxesKept(bool value) override { areConflictingBoxesKept = value; }
    bool AreCrossedBoxesKept() const override { return areCrossedBoxesKept; }
    void SetCrossedBoxesKept(bool value) override { areCrossedBoxesKept = value; }

private:
    /* 19/2 are 9.5 points, about 40 pixels at 300 dpi. */
    Kst::rational separatorsDistance{19, 2};
    Kst::rational cornersDistance{19, 2};
    /* A box of exactly the smallest size stays. With both sizes at 0 the builder leaves the filter
       out. */
    Kst::rational minBoxHeight = 7;
    Kst::rational minBoxWidth = 8;
    /* When set, the builder uses the two distances alone; the sizes and the flags below have no
       effect. */
    bool isBuiltFromCorners = false;
    bool areOpenBoxesAllowed = false;
    bool areConflictingBoxesKept = false;
    bool areCrossedBoxesKept = false;
};

}
