/*
 * Turns blocks of lines into free texts, cleans and orders them, and passes them on with the other
 * objects found in text extraction. Texts that lie wholly inside another are removed after
 * creation and again after handwritten marks were resolved. Margins depend on what stands around a
 * text, so they are set against the complete list. The last functions hand over the result as a
 * list of objects, as covered rectangles or as blocks of a layout, where pictures go their own way
 * because they are split into connected parts.
 */
#include "Models/Text/FreeTexts.h"

#include "Finders/Marks/HandwrittenMarksResolver.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include "Objects/Text/UnconstrainedText.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <LineFragment.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr int SmallMargin = 2; // pixels, for what stands close to something else

// Smaller parts of a picture are dropped.
const Kst::rational MinPictureSize(3, 2); // points
constexpr int MinPictureThickness = 3; // pixels

void addRects(const Image::IRegion& region, Kst::CArray<Kst::CRect>& rects) {
    Kst::CArray<Kst::CRect> regionRects;
    region.GetRects(regionRects);
    rects.Append(regionRects);
}

bool contains(const CUnconstrainedText& outer, const CUnconstrainedText& inner) {
    // The rectangles settle most cases cheaply. An outer text without a region of its own fills
    // its rectangle, so nothing more is needed then.
    if (!outer.GetRect().IncludesRect(inner.GetRect()))
        return false;
    const Image::IRegion* const outerRegion = outer.GetOwnRegion();
    if (outerRegion == nullptr)
        return true;
    const Image::IRegion* const innerRegion = inner.GetOwnRegion();
    return innerRegion == nullptr ? outerRegion->ContainsRect(inner.GetRect())
                                  : outerRegion->ContainsRegion(*innerRegion);
}

}

void AddLineBlocks(const Kst::CArray<Kst::CPtr<CLineFragment>>& lines, CTextBlocks& blocks) {
    for (const Kst::CPtr<CLineFragment>& line : lines) {
        // Each line gets a block of its own that takes over its rectangle, inversion and
        // direction.
        blocks.Add(new CAdditionalTextBlock(line->GetRect(), line->IsInverted(), line->IsVertical(), true));
        blocks.Last()->AddLine(line.Ptr());
    }
}

void RemoveEnclosedTexts(CFreeTexts& texts) {
    CRectangularAreasMapBody map(texts.Size());
    for (const Kst::CPtr<CUnconstrainedText>& text : texts)
        map.AddObject(text.Ptr());
    // Runs backwards so that a deletion does not shift the texts still to be visited. Of two texts
    // that cover the same place the earlier one stays: the later is deleted first, and then
    // nothing encloses the other.
    for (int i = texts.Size() - 1; i >= 0; i--) {
        const CUnconstrainedText& text = *texts[i];
        Kst::CFastArray<const CUnconstrainedText*, 16> others;
        CollectObjectsIntersectingRect(map, text.GetRect(), others);
        const bool isEnclosed = std::ranges::any_of(
            others, [&text](const CUnconstrainedText* other) { return other != &text && contains(*other, text); });
        if (!isEnclosed)
            continue;
        // Must come before the deletion from the list, which may destroy the text, and keeps a
        // removed text from enclosing others.
        map.DeleteObject(&text);
        texts.DeleteAt(i);
    }
}

CFreeTexts CreateFreeTexts(const CTextBlocks& blocks, Scrivo::IPageObjects* page) {
    CFreeTexts texts;
    for (const CAdditionalTextBlock* block : blocks)
        texts.Add(CUnconstrainedText::CreateFromAdditionalTextBlock(*block, false, page));
    RemoveEnclosedTexts(texts);
    return texts;
}

void TakeHandwrittenMarks(
    Scrivo::IPageObjects& page, int lineHeight, CFreeTexts& texts, CTextExtractionObjects& objects) {
    const CHandwrittenMarksResolver resolver(
        lineHeight, page.GetPageInfo()->GetLanguageKind(), page.GetExtractedObjects()->GetResolution());
    resolver.ResolveInFreeTexts(objects.HandwrittenMarks, texts);
    // The resolver may have changed the texts, so some may now lie inside others.
    RemoveEnclosedTexts(texts);
    resolver.ResolveInTables(objects.HandwrittenMarks, objects.Tables);
}

void SortFreeTexts(TLanguageKind languageKind, CFreeTexts& texts) {
    CFreeTexts verticalTexts;
    CFreeTexts horizontalTexts;
    for (const Kst::CPtr<CUnconstrainedText>& text : texts)
        (text->IsVertical() ? verticalTexts : horizontalTexts).Add(text);

    const bool isRightToLeft = IsRtlLanguageKind(languageKind);
    horizontalTexts.QuickSort([isRightToLeft](const auto& a, const auto& b) {
        // Tops are compared exactly: a text one pixel lower comes later even if it stands further
        // to the left. The language kind matters only for equal tops.
        if (a->GetTop() != b->GetTop())
            return a->GetTop() < b->GetTop();
        return isRightToLeft ? a->GetLeft() > b->GetLeft() : a->GetLeft() < b->GetLeft();
    });
    // Vertical texts are ordered by their left edge alone, whatever the language, and follow all
    // horizontal ones.
    verticalTexts.QuickSort([](const auto& a, const auto& b) { return a->GetLeft() < b->GetLeft(); });
    texts = std::move(horizontalTexts);
    texts.Append(verticalTexts);
}

void SetFreeTextMargins(const CFreeTexts& texts, const std::function<bool(const Image::IRegion& region)>& meetsMark) {
    CRectangularAreasMapBody map(texts.Size());
    for (const Kst::CPtr<CUnconstrainedText>& text : texts)
        map.AddObject(text.Ptr());
    for (const Kst::CPtr<CUnconstrainedText>& text : texts) {
        // An extracted text with an attribute other than zero gets no margin, whatever its
        // neighbours. A missing attribute counts as zero.
        if (text->IsFromTextExtraction() && text->GetOptionalAttribute().value_or(0) != 0) {
            text->SetMargin(0);
            continue;
        }
        // A copy is inflated, so the region of the text itself stays as it was.
        const Kst::CPtr<Image::IRegion> region = GetObjectRegion(*text)->Copy();
        region->Inflate(text->GetMargin(), text->GetMargin());
        Kst::CFastArray<CUnconstrainedText*, 16> neighbours;
        CollectObjectsIntersectingRect(map, CSRect(region->GetBoundingRect()), neighbours);
        const bool meetsText = std::ranges::any_of(neighbours, [&](const CUnconstrainedText* other) {
            return other != text.Ptr() && region->Intersects(*GetObjectRegion(*other));
        });
        // A text that meets neither another text nor a mark keeps the margin it had.
        if (meetsText || meetsMark(*region))
            text->SetMargin(SmallMargin);
    }
}

void CollectObjects(
    const CFreeTexts& texts, const CTextExtractionObjects& objects, Kst::CArray<Kst::CPtr<CDocumentModelObject>>& out) {
    const auto add = [&out](const auto& list) {
        for (const auto& object : list)
            out.Add(object.Ptr());
    };
    // Handwritten marks are not handed out here; AddToLayout adds them.
    add(texts);
    add(objects.Pictures);
    add(objects.Tables);
    add(objects.Charts);
    add(objects.Screenshots);
    add(objects.Checkmarks);
}

void CollectCoveredRects(
    const CFreeTexts& texts, const CTextExtractionObjects& objects, Kst::CArray<Kst::CRect>& rects) {
    for (const Kst::CPtr<CUnconstrainedText>& text : texts) {
        // A region gives its own rectangles, so gaps in the shape of a text do not count as
        // covered.
        if (text->GetOwnRegion() != nullptr)
            addRects(*text->GetOwnRegion(), rects);
        else
            rects.Add(text->GetRect());
    }
    for (const Kst::CPtr<CPictureDocumentModelObject>& picture : objects.Pictures)
        addRects(*picture->GetPictureRect().Region, rects);
    const auto add = [&rects](const auto& list) {
        for (const auto& object : list)
            rects.Add(object->GetRect());
    };
    // Checkmarks and handwritten marks are not counted as covering anything.
    add(objects.Tables);
    add(objects.Charts);
    add(objects.Screenshots);
}

void AddPictureToLayout(const CPictureDocumentModelObject& picture, const Image::IRegion& region,
    Scrivo::TPictureKind kind, int resolution, CFoundLayoutCreator& creator) {
    const int minSize = ConvertPointsToPixels(MinPictureSize, resolution);
    Kst::CArray<Kst::CPtr<Image::IRegion>> parts;
    region.GetComponents(parts, false);
    for (const Kst::CPtr<Image::IRegion>& part : parts) {
        const Kst::CRect rect = part->GetBoundingRect();
        // The list form of minmax returns values. The form with two arguments would return
        // references to temporaries that are gone by the next line.
        const auto [smallerSide, largerSide] = std::minmax({rect.Width(), rect.Height()});
        // Example: at 300 pixels per inch 3/2 points are about 6 pixels. A part of 2 by 100 is too
        // thin and one of 4 by 5 too small, while one of 3 by 100 stays.
        if (smallerSide < MinPictureThickness || largerSide <= minSize)
            continue;
        const Kst::CPtr<CFoundPictureBlock> block = new CFoundPictureBlock(part.Ptr(), kind);
        block->SetFirstFlag(picture.IsBackground());
        block->SetDocumentImages(picture.GetXPictures());
        creator.AddBlock(block.Ptr());
    }
    // The inner objects are added once, against the whole region, even if all parts were dropped.
    for (const Kst::CPtr<CDocumentModelObject>& object : picture.GetInnerObjects())
        creator.AddDocumentModelObject(object.Ptr(), &region);
}

void AddToLayout(const CFreeTexts& texts, const CTextExtractionObjects& objects, const Image::IRegion* area,
    CFoundLayoutCreator& creator) {
    const auto add = [&](const auto& list) {
        for (const auto& object : list)
            creator.AddDocumentModelObject(object.Ptr(), area);
    };
    // Pictures are left to AddPictureToLayout, which needs a region and a kind for each.
    add(texts);
    add(objects.Tables);
    add(objects.Charts);
    add(objects.Screenshots);
    add(objects.HandwrittenMarks);
    add(objects.Checkmarks);
}

}
