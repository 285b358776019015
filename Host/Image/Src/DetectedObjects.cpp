/*
 * Decides whether a checkbox is ticked by the share of ink inside it, and provides the list that
 * holds detected objects. IsTicked shrinks the box to leave out its outline, clips it to the image
 * and has countInk count the pixels there, row by row, from gray bytes or from runs. The
 * classifier keeps no state between calls.
 */
#include <DetectedObjects.h>
#include <Errors.h>
#include <Images.h>

#include <algorithm>

#include "ProcessHeap.h"
#include "Registration.h"

namespace Image {

namespace {

// Taken off at each side: a box 50 pixels wide is examined over its middle 30. Below 5 pixels the
// division gives 0 and nothing is taken off.
constexpr int OutlineShare = 5; // of the side of a box: its outline with the blur around it
constexpr int MaxSpecksShare = 32; // of the inside
constexpr int MaxInkBrightness = 127;

// The rectangle must lie within the image, because its rows and columns are used unchecked.
int countInk(const IImage& image, const Kst::CRect& rect) {
    int ink = 0;
    const Kst::CPtr<IImageReader> reader = image.GetReader();
    if (auto* const grayReader = Kst::TryCast<IGrayImageReader>(reader)) {
        for (int y = rect.Top; y < rect.Bottom; y++) {
            const unsigned char* const row = grayReader->GetRow(y);
            ink += static_cast<int>(std::count_if(
                row + rect.Left, row + rect.Right, [](unsigned char pixel) { return pixel <= MaxInkBrightness; }));
            grayReader->ReleaseRow(y);
        }
        return ink;
    }
    const auto runsReader = Kst::InterfaceCast<IRLEImageReader>(reader);
    for (int y = rect.Top; y < rect.Bottom; y++) {
        // The terminator is known by its negative End. Each run counts only with its part inside
        // the rectangle, and the outer max turns the negative length of a run beside it into 0.
        for (const CRleRun* run = runsReader->GetRow(y); run->End >= 0; run++)
            ink += std::max(std::min<int>(run->End, rect.Right) - std::max<int>(run->Start, rect.Left), 0);
        runsReader->ReleaseRow(y);
    }
    return ink;
}

class CCheckmarkClassifier final : public ICheckmarkClassifier, public CProcessHeapObject {
public:
    bool IsCheckmark(const IImage& image, const Kst::CRect& rect) override {
        const Kst::CPtr<IImageInfo> info = image.GetImageInfo();
        return rect.Intersects({0, 0, info->GetWidth(), info->GetHeight()});
    }
    bool IsTicked(const IImage& image, const Kst::CRect& box) override {
        const Kst::CPtr<IImageInfo> info = image.GetImageInfo();
        Kst::CRect inside = box;
        inside.InflateRect(-(box.Width() / OutlineShare), -(box.Height() / OutlineShare));
        // Must come before countInk, which would otherwise read beyond the image for a box that
        // sticks out.
        inside.IntersectRect({0, 0, info->GetWidth(), info->GetHeight()});
        // Ink has to exceed 1/32 of the area. Of 30 by 30 = 900 pixels, 28 are too few (896) and
        // 29 are enough (928). A box with nothing left inside is not ticked.
        return !inside.IsEmpty() && MaxSpecksShare * countInk(image, inside) > inside.Area();
    }
};

class CDetectedObjects final : public IDetectedObjects, public CProcessHeapObject {
public:
    void AddObject(IDetectedObject* object) override {
        Kst::Check(object != nullptr);
        const CProcessHeapScope scope;
        objects.Add(object);
    }
    const Kst::CArray<Kst::CPtr<IDetectedObject>>& GetObjects() const override { return objects; }

private:
    // Objects stay in the order they were added, never null, and an object added twice is listed
    // twice.
    Kst::CArray<Kst::CPtr<IDetectedObject>> objects;
};

const CSharedObjectRegistrar<CCheckmarkClassifier> classifierRegistrar(u"Image.CheckmarkClassifier");
const Kst::CClassRegistrar<CDetectedObjects> objectsRegistrar(u"Image.Analysis.DetectedObjects");

}

}
