#pragma once

#include <Object.h>
#include <Rational.h>

namespace Folian {

// How boxes are built of separators. Created as "Folian.SeparatorsBoxesBuildingParamsClass"; lengths are in points. It
// cannot be kept in archives.
class ISeparatorsBoxesBuildingParams : public virtual Kst::IObject {
public:
    virtual Kst::CPtr<ISeparatorsBoxesBuildingParams> Clone() const = 0;

    // All four switches are off at first. Boxes can be searched from their corners instead of their sides.
    virtual bool IsBuiltFromCorners() const = 0;
    virtual void SetBuiltFromCorners(bool value) = 0;

    // How near separators must come to join: at first 19/2. The second distance only counts for corners.
    virtual Kst::rational GetSeparatorsDistance() const = 0;
    virtual void SetSeparatorsDistance(const Kst::rational& distance) = 0;
    virtual Kst::rational GetCornersDistance() const = 0;
    virtual void SetCornersDistance(const Kst::rational& distance) = 0;

    // One side may be missing.
    virtual bool AreOpenBoxesAllowed() const = 0;
    virtual void SetOpenBoxesAllowed(bool value) = 0;

    // Smaller boxes are dropped; at first 7 high and 8 wide.
    virtual Kst::rational GetMinBoxHeight() const = 0;
    virtual Kst::rational GetMinBoxWidth() const = 0;
    virtual void SetMinBoxSize(const Kst::rational& width, const Kst::rational& height) = 0;

    // Boxes that overlap or share separators, and boxes that a line crosses, are not dropped.
    virtual bool AreConflictingBoxesKept() const = 0;
    virtual void SetConflictingBoxesKept(bool value) = 0;
    virtual bool AreCrossedBoxesKept() const = 0;
    virtual void SetCrossedBoxesKept(bool value) = 0;
};

}
