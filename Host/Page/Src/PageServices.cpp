#include "BuiltPage.h"
#include "GutterFinder.h"
#include "RunRows.h"
#include "StoredValues.h"
#include <Blocks.h>
#include <CoordinatesConverters.h>
#include <LanguageKind.h>
#include <ObjectFactory.h>
#include <PageServices.h>
#include <Region.h>
#include <Transformers.h>

#include <algorithm>

namespace Folian {

namespace {

class CDoublePageSplit final : public IDoublePageSplit {
public:
    CDoublePageSplit(int left, int right) : left(left), right(right) {}

    CQuality GetQuality() const override { return CQuality::BestQuality; }
    int GetLeft() const override { return left; }
    int GetRight() const override { return right; }
    int GetKind() const override { return 0; }

private:
    const int left;
    const int right;
};

// Two values of one type that are kept for the caller.
template <class TInterface, class TValue> class CValuesPair : public TInterface {
public:
    TValue GetFirst() const override { return first; }
    void SetFirst(TValue value) override { first = value; }
    TValue GetSecond() const override { return second; }
    void SetSecond(TValue value) override { second = value; }

    void Serialize(Kst::CArchive& archive) override { SerializeValues(archive, first, second); }

private:
    TValue first = {};
    TValue second = {};
};

class COrientationDetectionParams final : public CValuesPair<IOrientationDetectionParams, int> {};
class CDoublePageSplitDetectionParams final : public CValuesPair<IDoublePageSplitDetectionParams, bool> {};

// The pixels right around a rectangle, inside the page.
Kst::CPtr<Image::IRegion> createFrame(const CSRect& rect, const CSRect& page) {
    const Kst::CPtr<Image::IRegion> frame = Kst::CreateObject<Image::IRegion>(u"Image.Region");
    Kst::CRect outerRect = rect;
    outerRect.InflateRect(1, 1);
    frame->SetRect(outerRect);
    frame->SubtractRect(rect);
    frame->IntersectRect(page);
    return frame;
}

bool isMostlyBlack(Image::IImage& image, const Image::IRegion& region) {
    return 2 * CountBlackPixels(*GetRunsReader(image), region) > region.GetArea();
}

// Takes over how most text in a region of the image stands.
void detectOrientation(const CSourcePage& source, const Image::IRegion& region, Scrivo::ITextOrientation& orientation) {
    Kst::CRect bounds = region.GetBoundingRect();
    bounds.IntersectRect(source.GetImageRect());
    std::vector<const Scrivo::CDescribedWord*> words;
    source.FindWords(bounds, words);
    long long areas[8] = {}; // of the four rotations, then the same in vertical writing
    for (const Scrivo::CDescribedWord* word : words) {
        if (!word->Text.IsEmpty() && 2 * region.GetPixelCountInRect(word->Rect) >= word->Rect.Area())
            areas[4 * word->IsVerticalWriting + word->Rotation] += word->Rect.Area();
    }
    const int most = static_cast<int>(std::max_element(std::begin(areas), std::end(areas)) - std::begin(areas));
    orientation.SetTextDirection(most / 4);
    orientation.GetOrientation()->SetRotation(most % 4);
}

class CPageServicesSession final : public IPageServicesSession, public IPageServicesSessionPrivate {
public:
    int DetectRegionInversion(const Image::IRegion& region, IExtractedObjects* objects) override {
        Kst::Check(objects != nullptr);
        CWords words;
        objects->GetObjectsInRegion(region, words);
        long long ordinaryArea = 0;
        long long invertedArea = 0;
        for (const CWordFragment* word : words) {
            if (word->GetQuality() > CQuality::WorstQuality)
                (word->IsInverted() ? invertedArea : ordinaryArea) += word->GetRect().Area();
        }
        if (ordinaryArea + invertedArea > 0)
            return invertedArea > ordinaryArea ? 1 : 0;
        return isMostlyBlack(*objects->GetRunLengthImage(), region) ? 1 : 0;
    }

    void DetectWordsInversion(Scrivo::IPageObjects* page, const CWords& words, Kst::CArray<int>& inversions) override {
        Kst::Check(page != nullptr);
        IExtractedObjects* const objects = page->GetExtractedObjects();
        inversions.DeleteAll();
        for (const CWordFragment* word : words) {
            const Kst::CPtr<Image::IRegion> frame = createFrame(word->GetRect(), objects->GetPageRect());
            if (frame->IsEmpty())
                inversions.Add(-1);
            else
                inversions.Add(isMostlyBlack(*objects->GetRunLengthImage(), *frame) ? 1 : 0);
        }
    }

    void DetectCellsInversion(Scrivo::IPageObjects* page, Scrivo::ITableBlock* table) override {
        Kst::Check(page != nullptr);
        forEachCellText(table, [this, page](Scrivo::ITextBlock& text) {
            const Kst::CPtr<Image::IRegion> region = text.GetRegion()->Copy();
            page->ConvertRegionFromImage(*region);
            page->ConvertRegionFromImageFinish(*region);
            text.SetInversion(DetectRegionInversion(*region, page->GetExtractedObjects()));
            text.GetAnalysisParams()->SetDetectInversion(false);
        });
    }

    void DetectCellsOrientation(Scrivo::IPageObjects* page, Scrivo::IHandwritingSource* handwritingSource,
        IOrientationDetectionParams* params, Kst::IObject* imageContext, Scrivo::ITableBlock* table) override {
        forEachCellText(table, [&](Scrivo::ITextBlock& text) {
            DetectTextOrientation(page, handwritingSource, params, imageContext, &text);
        });
    }

    void DetectTextOrientation(Scrivo::IPageObjects* page, Scrivo::IHandwritingSource*, IOrientationDetectionParams*,
        Kst::IObject*, Scrivo::ITextBlock* block) override {
        Kst::Check(block != nullptr);
        const CSourcePage& source = Kst::ClassCast<CBuiltPage>(page).GetImageSource();
        detectOrientation(source, *block->GetRegion(), *block->GetTextOrientation());
        block->GetAnalysisParams()->SetDetectOrientation(false);
    }

    Kst::CPtr<IDoublePageSplit> DetectDoublePageSplit(
        Scrivo::IPageObjects* page, Scrivo::IOrientation*, IDoublePageSplitDetectionParams*) override {
        const CBuiltPage& builtPage = Kst::ClassCast<CBuiltPage>(page);
        const CPageOptions& options = builtPage.GetSource().Options;
        const bool isGutterKnown = options.GutterLeft > 0 && options.GutterLeft <= options.GutterRight &&
            options.GutterRight < builtPage.GetImageRect().Right;
        if (isGutterKnown)
            return builtPage.IsPart() ? nullptr : new CDoublePageSplit(options.GutterLeft, options.GutterRight);
        const std::optional<CShortInterval> gutter = FindGutter(*builtPage.GetExtractedObjects());
        return gutter ? new CDoublePageSplit(gutter->Begin, gutter->End) : nullptr;
    }

    void DividePage(IDoublePageSplit* split, const Kst::CRect& rect, Kst::CRect& first, Kst::CRect& second) override {
        Kst::Check(split != nullptr);
        const Kst::CRect whole = rect;
        const int centre = (split->GetLeft() + split->GetRight()) / 2;
        first = whole;
        first.IntersectRect({whole.Left, whole.Top, centre, whole.Bottom});
        second = whole;
        second.IntersectRect({centre, whole.Top, whole.Right, whole.Bottom});
    }

    bool IsFirstPageFirst(
        Scrivo::ITextOrientation*, Scrivo::ITextOrientation*, Scrivo::IPageInfo* pageInfo, int) override {
        Kst::Check(pageInfo != nullptr);
        return !IsRtlLanguageKind(pageInfo->GetLanguageKind());
    }

    Kst::CPtr<Image::IImage> CutImage(
        const Kst::CRect& rect, Scrivo::IPageObjects* page, Image::ICompoundCoordinatesConverter* converter) override {
        Kst::Check(page != nullptr);
        const auto params = Kst::CreateObject<Image::ICutRectParams>(u"Image.CutRectParams");
        params->SetRect(rect);
        Kst::CPtr<Image::IImage> result;
        Kst::CreateObject<Image::IImageTransformer>(u"Image.CutRectTransformer")
            ->Transform(result, *page->GetDocumentImage()->GetImage(), params.Ptr(), converter);
        Kst::Check(result != nullptr);
        return result;
    }

private:
    template <class TUse> static void forEachCellText(Scrivo::ITableBlock* table, TUse use) {
        Kst::Check(table != nullptr);
        for (int i = 0; i < table->GetCellCount(); i++)
            use(*Kst::InterfaceCast<Scrivo::ITextBlock>(table->GetCellAt(i)->GetContent()));
    }
};

class CPageServices final : public IPageServices {
public:
    Kst::CPtr<IPageServicesSession> CreateSession() override { return new CPageServicesSession; }
};

const Kst::CClassRegistrar<CPageServices> servicesRegistrar(u"Folian.PageServices");
const Kst::CClassRegistrar<COrientationDetectionParams> orientationParamsRegistrar(
    u"Folian.OrientationDetectionParams");
const Kst::CClassRegistrar<CDoublePageSplitDetectionParams> splitParamsRegistrar(
    u"Folian.DoublePageSplitDetectionParams");

}

}
