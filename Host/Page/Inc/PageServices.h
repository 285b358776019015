#pragma once

#include <Array.h>
#include <Object.h>
#include <ObjectsExtraction.h>
#include <Quality.h>
#include <Rect.h>

namespace Image {
class ICompoundCoordinatesConverter;
class IImage;
class IRegion;
}

namespace Scrivo {
class IHandwritingSource;
class IOrientation;
class IPageObjects;
class ITableBlock;
class ITextBlock;
class ITextOrientation;
}

namespace Folian {

// Where a double page is divided: anywhere between two columns of pixels.
class IDoublePageSplit : public virtual Kst::IObject {
public:
    virtual CQuality GetQuality() const = 0;
    virtual int GetLeft() const = 0;
    virtual int GetRight() const = 0;
    virtual int GetKind() const = 0;
};

// Settings that are kept for the caller. Registered as "Folian.OrientationDetectionParams".
class IOrientationDetectionParams : public virtual Kst::IObject {
public:
    virtual int GetFirst() const = 0;
    virtual void SetFirst(int value) = 0;
    virtual int GetSecond() const = 0;
    virtual void SetSecond(int value) = 0;
};

// The same for double pages, "Folian.DoublePageSplitDetectionParams".
class IDoublePageSplitDetectionParams : public virtual Kst::IObject {
public:
    virtual bool GetFirst() const = 0;
    virtual void SetFirst(bool value) = 0;
    virtual bool GetSecond() const = 0;
    virtual void SetSecond(bool value) = 0;
};

// Finds out how the text of a page or of a block stands. Parameters, sources and contexts may be null.
class IPageServicesSession : public virtual Kst::IObject {
public:
    // 1 when the text of the region is light on dark, else 0.
    virtual int DetectRegionInversion(const Image::IRegion& region, IExtractedObjects* objects) = 0;

    // One value for each word; -1 for a word whose surroundings are not on the page.
    virtual void DetectWordsInversion(
        Scrivo::IPageObjects* page, const CWords& words, Kst::CArray<int>& inversions) = 0;

    // These write what they find into the block and clear its request for it.
    virtual void DetectCellsInversion(Scrivo::IPageObjects* page, Scrivo::ITableBlock* table) = 0;
    virtual void DetectCellsOrientation(Scrivo::IPageObjects* page, Scrivo::IHandwritingSource* handwritingSource,
        IOrientationDetectionParams* params, Kst::IObject* imageContext, Scrivo::ITableBlock* table) = 0;
    virtual void DetectTextOrientation(Scrivo::IPageObjects* page, Scrivo::IHandwritingSource* handwritingSource,
        IOrientationDetectionParams* params, Kst::IObject* imageContext, Scrivo::ITextBlock* block) = 0;

    // Answers null for a single page.
    virtual Kst::CPtr<IDoublePageSplit> DetectDoublePageSplit(
        Scrivo::IPageObjects* page, Scrivo::IOrientation* orientation, IDoublePageSplitDetectionParams* params) = 0;
    virtual void DividePage(IDoublePageSplit* split, const Kst::CRect& rect, Kst::CRect& first, Kst::CRect& second) = 0;

    // Whether the left page of a double page is read first.
    virtual bool IsFirstPageFirst(Scrivo::ITextOrientation* first, Scrivo::ITextOrientation* second,
        Scrivo::IPageInfo* pageInfo, int splitKind) = 0;
};

// Offered by the session, by cast.
class IPageServicesSessionPrivate : public virtual Kst::IObject {
public:
    // The grey image of a part of the page image; the shift to it is appended to the converter, which may be null.
    virtual Kst::CPtr<Image::IImage> CutImage(
        const Kst::CRect& rect, Scrivo::IPageObjects* page, Image::ICompoundCoordinatesConverter* converter) = 0;
};

// Registered as "Folian.PageServices".
class IPageServices : public virtual Kst::IObject {
public:
    virtual Kst::CPtr<IPageServicesSession> CreateSession() = 0;
};

}
