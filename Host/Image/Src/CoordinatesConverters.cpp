/*
 * Maps points, rectangles and regions between the coordinates of a source image and those of the
 * image made from it. Each step is a CConversion, which knows how to convert an object and how to
 * give its own reverse. CConverter wraps one step, and CCompoundConverter keeps a flat list that
 * it applies first to last, or reversed from last to first when going backward. Only the compound
 * converter can be stored in an archive.
 */
#include <Archive.h>
#include <Errors.h>

#include <algorithm>
#include <climits>

#include "Converters.h"
#include "ProcessHeap.h"
#include "Registration.h"

namespace Image {

namespace {

// These numbers are written to archives by CCompoundConverter::Serialize, so existing ones must
// keep their meaning.
enum TConversion { C_Identity = 0, C_Shift = 1, C_Scale = 2 };

int toCoordinate(std::int64_t value) {
    return static_cast<int>(std::clamp<std::int64_t>(value, INT_MIN, INT_MAX));
}

// Rounds towards minus infinity for a positive divisor, where plain division rounds towards zero:
// -7 by 2 gives -3 with remainder -1, hence -4.
std::int64_t divideDown(std::int64_t value, std::int64_t divisor) {
    return value / divisor - (value % divisor < 0);
}

// One step between two images.
struct CConversion {
    int Kind = C_Identity;
    Kst::CSize From;
    Kst::CSize To;
    Kst::CPoint Offset;

    // Scaling divides by the source size, and its reverse by the result size, so neither may have
    // a side below 1. The other kinds divide by nothing and take all sizes.
    bool IsValid() const {
        if (Kind == C_Scale)
            return From.Width >= 1 && From.Height >= 1 && To.Width >= 1 && To.Height >= 1;
        return Kind == C_Identity || Kind == C_Shift;
    }

    // Rounding makes a scale and its reverse inexact: a point or rectangle need not return to
    // where it was.
    CConversion Reverse() const { return {Kind, To, From, {-Offset.X, -Offset.Y}}; }

    void Convert(Kst::CPoint& point) const {
        if (Kind == C_Shift) {
            point.X -= Offset.X;
            point.Y -= Offset.Y;
        } else if (Kind == C_Scale) {
            point.X = scaleCentre(point.X, From.Width, To.Width);
            point.Y = scaleCentre(point.Y, From.Height, To.Height);
        }
    }

    void Convert(Kst::CRect& rect) const {
        if (rect.IsEmpty()) {
            rect = {};
        } else if (Kind == C_Shift) {
            rect = {rect.Left - Offset.X, rect.Top - Offset.Y, rect.Right - Offset.X, rect.Bottom - Offset.Y};
        } else if (Kind == C_Scale) {
            // Rounds outwards, so that the result covers all pixels the source touches. From width
            // 3 to width 2, [1, 2) becomes [0, 2).
            rect = {scaleDown(rect.Left, From.Width, To.Width), scaleDown(rect.Top, From.Height, To.Height),
                scaleUp(rect.Right, From.Width, To.Width), scaleUp(rect.Bottom, From.Height, To.Height)};
        }
    }

    void Convert(IRegion& region) const {
        if (Kind == C_Shift) {
            region.Offset(-Offset.X, -Offset.Y);
        } else if (Kind == C_Scale && (From.Width != To.Width || From.Height != To.Height)) {
            // Rectangles that only touched may overlap after rounding outwards: from width 3 to
            // width 2, [0, 1) and [1, 2) become [0, 1) and [0, 2). SetRects gets them as they are.
            Kst::CArray<Kst::CRect> rects;
            region.GetRects(rects);
            for (Kst::CRect& rect : rects)
                Convert(rect);
            region.SetRects(rects);
        }
    }

private:
    // Scales the centre of the pixel, value + 1/2, and takes the pixel it falls in. Both are
    // doubled to stay in whole numbers. From 2 to 6, pixel 1 gives 3 * 6 / 4 = 4, the middle one
    // of pixels 3 to 5.
    static int scaleCentre(int value, int from, int to) {
        return toCoordinate(divideDown((2 * std::int64_t{value} + 1) * to, 2 * std::int64_t{from}));
    }
    static int scaleDown(int value, int from, int to) {
        return toCoordinate(divideDown(std::int64_t{value} * to, from));
    }
    // Rounds up by rounding the negated value down: 4 from 10 to 3 gives -12 / 10, down to -2,
    // hence 2. The value is widened before it is negated, so INT_MIN does not overflow.
    static int scaleUp(int value, int from, int to) {
        return toCoordinate(-divideDown(-std::int64_t{value} * to, from));
    }
};

class CConverter final : public ICoordinatesConverter, public CProcessHeapObject {
public:
    explicit CConverter(const CConversion& conversion) : conversion(conversion) { Kst::Check(conversion.IsValid()); }

    const CConversion& GetConversion() const { return conversion; }

    void ConvertPoint(Kst::CPoint& point, bool backward) const override { convert(point, backward); }
    void ConvertRect(Kst::CRect& rect, bool backward) const override { convert(rect, backward); }
    void ConvertRegion(IRegion& region, bool backward) const override { convert(region, backward); }
    Kst::CSize GetFinalSize() const override { return conversion.To; }

private:
    const CConversion conversion;

    template <class T> void convert(T& object, bool backward) const {
        (backward ? conversion.Reverse() : conversion).Convert(object);
    }
};

class CCompoundConverter final : public ICompoundCoordinatesConverter, public CProcessHeapObject {
public:
    void ConvertPoint(Kst::CPoint& point, bool backward) const override { convert(point, backward); }
    void ConvertRect(Kst::CRect& rect, bool backward) const override {
        // Done here as well as in each step, since without steps the loop would leave an empty
        // rectangle with its old coordinates.
        if (rect.IsEmpty())
            rect = {};
        convert(rect, backward);
    }
    void ConvertRegion(IRegion& region, bool backward) const override { convert(region, backward); }
    Kst::CSize GetFinalSize() const override;
    void AddConverter(const ICoordinatesConverter* converter) override;
    void Serialize(Kst::CArchive& archive) override;

private:
    // In the order from source to result. Added compound converters are dissolved into their
    // steps, so there is no nesting.
    Kst::CArray<CConversion> parts;

    template <class T> void convert(T& object, bool backward) const {
        if (backward) {
            for (int i = parts.Size() - 1; i >= 0; i--)
                parts[i].Reverse().Convert(object);
        } else {
            for (const CConversion& part : parts)
                part.Convert(object);
        }
    }
};

Kst::CSize CCompoundConverter::GetFinalSize() const {
    for (int i = parts.Size() - 1; i >= 0; i--) {
        // Identity steps are passed over because those from CreateResolutionConverter carry no
        // sizes. Without any other step the size is (0, 0).
        if (parts[i].Kind != C_Identity)
            return parts[i].To;
    }
    return {};
}

void CCompoundConverter::AddConverter(const ICoordinatesConverter* converter) {
    const CProcessHeapScope scope;
    if (const CConverter* const single = Kst::TryCast<const CConverter>(converter)) {
        parts.Add(single->GetConversion());
        return;
    }
    // A copy, so that a converter can also be appended to itself without reading the array while
    // it grows.
    const Kst::CArray<CConversion> added = Kst::ClassCast<const CCompoundConverter>(converter).parts;
    parts.Append(added);
}

// One path both stores and loads, which keeps the two in the same order: the count, then seven
// integers for each step. The steps are gathered in `result`, and `parts` is replaced only after
// the last one has been checked.
void CCompoundConverter::Serialize(Kst::CArchive& archive) {
    int count = parts.Size();
    archive.SerializeInt(count);
    archive.CheckData(count >= 0);
    const CProcessHeapScope scope;
    Kst::CArray<CConversion> result;
    for (int i = 0; i < count; i++) {
        // A copy also when storing, as SerializeInt takes a variable it can write to.
        CConversion part = archive.IsStoring() ? parts[i] : CConversion();
        for (int* value : {&part.Kind, &part.From.Width, &part.From.Height, &part.To.Width, &part.To.Height,
                 &part.Offset.X, &part.Offset.Y}) {
            archive.SerializeInt(*value);
        }
        archive.CheckData(part.IsValid());
        result.Add(part);
    }
    parts = std::move(result);
}

class CConvertersCreator final : public ICoordinatesConvertersCreator, public CProcessHeapObject {
public:
    Kst::CPtr<ICoordinatesConverter> CreateScaleConverter(const Kst::CSize& from, const Kst::CSize& to) override {
        // The qualification is needed: without it the method would call itself.
        return Image::CreateScaleConverter(from, to);
    }
    Kst::CPtr<ICoordinatesConverter> CreateShiftConverter(
        const Kst::CSize& from, const Kst::CSize& to, const Kst::CPoint& offset) override {
        return Image::CreateShiftConverter(from, to, offset);
    }
    // A change of resolution leaves the coordinates as they are, so the arguments are not used.
    Kst::CPtr<ICoordinatesConverter> CreateResolutionConverter(int, int) override {
        return new CConverter(CConversion());
    }
};

const CSharedObjectRegistrar<CConvertersCreator> creatorRegistrar(u"Image.CoordinatesConvertersCreator");
const Kst::CClassRegistrar<CCompoundConverter> compoundRegistrar(u"Image.CompoundCoordinatesConverter");

}

Kst::CPtr<ICoordinatesConverter> CreateScaleConverter(const Kst::CSize& from, const Kst::CSize& to) {
    return new CConverter({C_Scale, from, to, {}});
}

Kst::CPtr<ICoordinatesConverter> CreateShiftConverter(
    const Kst::CSize& from, const Kst::CSize& to, const Kst::CPoint& offset) {
    return new CConverter({C_Shift, from, to, offset});
}

}
