#pragma once

#include <Array.h>
#include <Object.h>
#include <PageInfo.h>
#include <Rational.h>

namespace Image {
class IImage;
}

namespace Folian {

class CBlackSeparators;
class CExtendedRleImage;
class CGradientRleImage;
class CLineFragment;
class CLineFragments;
class CRectangularArea;
class CWhiteSeparators;
class CWordFragment;
class CWordFragments;
class IExtractedObjects;

using CWords = Kst::CArray<CWordFragment*>;
using CAreas = Kst::CArray<const CRectangularArea*>;

// How words are joined to lines. This host heeds two settings: the text height, which it measures when it is -1, and
// ratio A, the largest gap between words in text heights. What the others mean is up to the host, so they have letters
// for names. Ours ignores them; callers set them all the same, to values that were found to serve them best, for hosts
// that do not.
//
// As created: text height -1, ratios 3/2, 1 and 2, all flags false.
class ILinesExtractionParams : public virtual Kst::IObject {
public:
    virtual int GetTextHeight() const = 0;
    virtual void SetTextHeight(int height) = 0;

    virtual const Kst::rational& GetRatioA() const = 0;
    virtual void SetRatioA(const Kst::rational& ratio) = 0;
    virtual const Kst::rational& GetRatioB() const = 0;
    virtual void SetRatioB(const Kst::rational& ratio) = 0;
    virtual const Kst::rational& GetRatioC() const = 0;
    virtual void SetRatioC(const Kst::rational& ratio) = 0;

    virtual bool GetFlagA() const = 0;
    virtual void SetFlagA(bool flag) = 0;
    virtual bool GetFlagB() const = 0;
    virtual void SetFlagB(bool flag) = 0;
    virtual bool GetFlagC() const = 0;
    virtual void SetFlagC(bool flag) = 0;
    virtual bool GetFlagD() const = 0;
    virtual void SetFlagD(bool flag) = 0;
    virtual bool GetFlagE() const = 0;
    virtual void SetFlagE(bool flag) = 0;

    virtual Kst::CPtr<ILinesExtractionParams> Clone() const = 0;
    virtual bool IsEqual(const ILinesExtractionParams* other) const = 0;
};

// Further switches of the same kind, all false at first. This host ignores every one of them.
class IObjectsExtractionOptions : public virtual Kst::IObject {
public:
    virtual bool GetFlagA() const = 0;
    virtual void SetFlagA(bool flag) = 0;
    virtual bool GetFlagB() const = 0;
    virtual void SetFlagB(bool flag) = 0;
    virtual bool GetFlagC() const = 0;
    virtual void SetFlagC(bool flag) = 0;
    virtual bool GetFlagD() const = 0;
    virtual void SetFlagD(bool flag) = 0;
    virtual bool GetFlagE() const = 0;
    virtual void SetFlagE(bool flag) = 0;

    virtual Kst::CPtr<IObjectsExtractionOptions> Clone() const = 0;
    virtual bool IsEqual(const IObjectsExtractionOptions* other) const = 0;
};

// How white separators are found. As created: flag true, length 3/1, tolerance 1/10.
class IWhiteSeparatorsParams : public virtual Kst::IObject {
public:
    virtual bool GetFlag() const = 0;
    virtual void SetFlag(bool isScannedPage) = 0; // false for a page of kind 2: narrower separators count
    virtual const Kst::rational& GetMinLength() const = 0;
    virtual void SetMinLength(const Kst::rational& textHeights) = 0;
    virtual const Kst::rational& GetTolerance() const = 0;
    virtual void SetTolerance(const Kst::rational& tolerance) = 0; // ignored by this host
};

// Joins words to lines, measures text and finds separators. Words are horizontal or vertical by their own flag.
class IObjectsExtractionSession : public virtual Kst::IObject {
public:
    // Every word gets into exactly one line; the lines hold the given objects, not copies. Words are not joined over an
    // obstacle that stands between them. Horizontal lines come first, by top, then vertical ones, by left. `options`
    // may be null.
    virtual Kst::CPtr<CLineFragments> BuildLines(const CWords& words, const CAreas& obstacles,
        IExtractedObjects* objects, ILinesExtractionParams* params, IObjectsExtractionOptions* options) = 0;
    virtual Kst::CPtr<CLineFragments> BuildLinesAtResolution(
        const CWords& words, const CAreas& obstacles, int resolution, ILinesExtractionParams* params) = 0;
    virtual Kst::CPtr<CLineFragments> RebuildLines(
        const CLineFragments& lines, IExtractedObjects* objects, IObjectsExtractionOptions* options) = 0;

    virtual Kst::CPtr<CWordFragments> ExtractWordFragments(
        const CLineFragments& lines, IExtractedObjects* objects, IObjectsExtractionOptions* options) = 0;
    virtual Kst::CPtr<CWordFragments> ExtractWordFragments(
        const CLineFragment& line, CExtendedRleImage* image, int resolution) = 0;

    // One word of all black pixels of the image; null when it has none.
    virtual Kst::CPtr<CWordFragment> CreateWordFragment(Image::IImage* image, bool isInverted) = 0;

    // Measures in pixels, at least 1; -1 without a usable word. `flag` changes nothing.
    // Line gap: usual white between rows. Word gap: the largest gap that still belongs to running text.
    virtual int MeasureTextHeight(const CWords& words, bool flag, int resolution) = 0;
    virtual int MeasureTextHeight(const CLineFragments& lines, bool flag, int resolution) = 0;
    virtual int MeasureVerticalTextHeight(const CWords& words, bool flag, int resolution) = 0;
    virtual int MeasureLineGap(const CWords& words, bool flag, int resolution, int textHeight) = 0;
    virtual int MeasureLineGap(const CLineFragments& lines, bool flag, int resolution, int textHeight) = 0;
    virtual int MeasureWordGap(const CWords& words, const CAreas& separators, int resolution, int textHeight) = 0;

    // Vertical white bands between text lines, by left, then top.
    virtual Kst::CPtr<CWhiteSeparators> FindWhiteSeparators(const Kst::CArray<CLineFragment*>& lines,
        const CAreas& obstacles, int resolution, IWhiteSeparatorsParams* params) = 0;

    // See IPageGrayImage::GetGradientImages.
    virtual void CreateGradientImages(
        Image::IImage* gray, Kst::CPtr<CGradientRleImage>& first, Kst::CPtr<CGradientRleImage>& second) = 0;
};

// Offered by the session, by cast.
class IObjectsExtractionSessionPrivate : public virtual Kst::IObject {
public:
    // Rules on a black-and-white image, horizontal ones first, each with a region. The only mode is 1.
    virtual Kst::CPtr<CBlackSeparators> FindBlackSeparators(Image::IImage* image, int mode) = 0;
};

// Registered as "Folian.ObjectsExtraction"; without state.
class IObjectsExtraction : public virtual Kst::IObject {
public:
    virtual Kst::CPtr<IObjectsExtractionSession> CreateSession(Scrivo::IPageInfo* pageInfo) = 0;
    virtual Kst::CPtr<ILinesExtractionParams> CreateParameters(TLanguageKind languageKind) = 0;
    virtual Kst::CPtr<IObjectsExtractionOptions> CreateOptions() = 0;
    virtual Kst::CPtr<IWhiteSeparatorsParams> CreateWhiteSeparatorsParams() = 0;
};

}
