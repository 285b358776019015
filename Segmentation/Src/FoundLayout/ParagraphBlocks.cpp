/*
 * Turns text made of lines into text blocks: paragraphs, captions, running titles and tables of
 * contents. The text is measured first, which gives its rectangle, its median line height and the
 * median gap between lines. Paragraphs and contents are then cut into sections with these
 * measures, while a running title stays whole. For each section the rectangles of its lines are
 * gathered as parts, formRegion draws one outline around them, and AddTextBlocks receives that
 * outline with the attributes of the text. The measures belong to the whole text, so its sections
 * share them.
 */
#include "FoundLayout/ParagraphBlocks.h"
#include "FoundLayout/FoundTextBlock.h"
#include "FoundLayout/TextBlocks.h"
#include "FoundLayout/TextSections.h"
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include "Objects/RegionFormer.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/DropCapDocumentModelObject.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"
#include <algorithm>
#include <Histogram.h>
#include <RegionTools.h>

namespace Folian {

namespace {

using CParagraphs = CFoundLayoutCreator::CParagraphs;
using CRegions = CFoundLayoutCreator::CRegions;
using CEntry = CTableOfContentsDocumentModelObject::CEntry;

// Medians keep a single large heading or one wide gap from setting the scale for the whole text.
// When no paragraph knows its line distance, Gap keeps the value that CTextMetrics starts with.
CTextMetrics calculateParagraphsMetrics(const CParagraphs& paragraphs) {
    CTextMetrics result;
    Kst::CArray<int> heights;
    Kst::CArray<int> gaps;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : paragraphs) {
        result.Rect.UnionRect(paragraph->GetRect());
        heights.Add(paragraph->GetKernelHeight());
        // -1 means that the paragraph has no line distance. Taken in as a number, it would pull
        // the median down.
        if (paragraph->GetInterlineDistance() != -1)
            gaps.Add(paragraph->GetInterlineDistance());
    }
    result.Height = std::max(CalculateMedian(heights), 0); // -1 when most paragraphs have no lines
    if (!gaps.IsEmpty())
        result.Gap = CalculateMedian(gaps);
    return result;
}

// Measures the text by the kernels of its lines.
CTextMetrics calculateLinesMetrics(const CSRect& rect, Kst::CArray<CShortInterval>& kernels) {
    // The gaps are taken between neighbours, so the kernels must be in order from top to bottom;
    // the caller's array is sorted in place. Kernels that overlap, such as two pieces of one
    // printed line, yield no gap. For 10-30, 12-30 and 50-70 the heights are 20, 18 and 20, and
    // the one gap is 50 - 30 = 20, so the result is height 20 and gap 20.
    kernels.QuickSort([](const CShortInterval& a, const CShortInterval& b) { return a.Begin < b.Begin; });
    Kst::CArray<int> heights;
    Kst::CArray<int> gaps;
    for (int i = 0; i < kernels.Size(); i++) {
        heights.Add(kernels[i].Length());
        if (i > 0 && kernels[i].Begin >= kernels[i - 1].End)
            gaps.Add(kernels[i].Begin - kernels[i - 1].End);
    }
    return {rect, CalculateMedian(heights), gaps.IsEmpty() ? -1 : CalculateMedian(gaps)};
}

CTextMetrics calculateRunningTitleMetrics(const CRunningTitleDocumentModelObject& title) {
    CSRect rect;
    Kst::CArray<CShortInterval> kernels;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : title.GetLines()) {
        rect.UnionRect(line->GetRect());
        kernels.Add({line->GetUpperLine(), line->GetBaseLine()});
    }
    return calculateLinesMetrics(rect, kernels);
}

// Entries and other lines go into one list before measuring, because they can alternate down the
// page and a gap counts only between true neighbours.
CTextMetrics calculateTableOfContentsMetrics(const CTableOfContentsDocumentModelObject& contents) {
    CSRect rect;
    Kst::CArray<CShortInterval> kernels;
    for (const CEntry& entry : contents.GetEntries()) {
        rect.UnionRect(entry.GetRect());
        kernels.Add({entry.GetTop(), entry.GetBottom()});
    }
    for (const Kst::CPtr<CLineDocumentModelObject>& line : contents.GetOtherLines()) {
        rect.UnionRect(line->GetRect());
        kernels.Add({line->GetUpperLine(), line->GetBaseLine()});
    }
    return calculateLinesMetrics(rect, kernels);
}

// Outlines the parts in the text's rectangle.
Kst::CPtr<Image::IRegion> formRegion(const CContainerFiller& filler, const CTextMetrics& metrics, int margin,
    const Image::IRegion& clipRegion, const CRegions& parts, const CRegions& obstacles) {
    // The base is the rectangle of the whole text, even when the parts come from one section; the
    // parts and obstacles narrow it down. Clipping has to follow the inflation, or the margin
    // would reach beyond the clip region. An empty outline fails the check, so the parts must
    // leave something inside the clip region.
    const Kst::CPtr<Image::IRegion> baseRegion = CreateRegion(metrics.Rect);
    baseRegion->Inflate(margin, margin);
    baseRegion->Intersect(clipRegion);
    const CRegionFormer former(baseRegion.Ptr(), filler.GetResolution(), metrics.Height, parts, obstacles);
    Kst::CPtr<Image::IRegion> region = former.FormRegion(margin);
    Kst::Check(!region->IsEmpty());
    return region;
}

// Handles the paragraphs from `from` up to but not including `to`. The range must not be empty,
// since the first paragraph supplies the attributes.
void addSectionBlocks(const CContainerFiller& filler, const CParagraphs& paragraphs, int from, int to,
    const CTextMetrics& metrics, const Image::IRegion& clipRegion, int kind, const CRegions& obstacles) {
    CRegions parts;
    CRegions marks;
    for (int i = from; i < to; i++) {
        const CParagraphDocumentModelObject& paragraph = *paragraphs[i];
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph.GetLines())
            parts.Add(CreateRegion(line->GetRect()));
        if (const CDropCapDocumentModelObject* const dropCap = paragraph.GetDropCap())
            parts.Add(CreateRegion(dropCap->GetRect()));
        // An attached object must be a handwritten mark, or the cast fails. The marks are clipped
        // here because they serve twice: as parts, so that the outline takes them in, and as line
        // regions, which a text block accepts only when they lie within it.
        for (const Kst::CPtr<CDocumentModelObject>& object : paragraph.GetAttachedObjects())
            marks.Add(
                IntersectRegions(*Kst::ClassCast<CHandwrittenMarkDocumentModelObject>(object).GetRegion(), clipRegion));
    }
    parts.Append(marks);

    CTextAttributes attributes;
    attributes.Kind = kind;
    attributes.Inverted = paragraphs[from]->IsInverted(); // as all of the section
    attributes.IsOrientationOpen = paragraphs[from]->IsVertical();
    Kst::CArray<Kst::CPtr<const Image::IRegion>> lineRegions;
    for (const Kst::CPtr<Image::IRegion>& mark : marks)
        lineRegions.Add(mark);
    AddTextBlocks(filler, *formRegion(filler, metrics, filler.GetMargin(), clipRegion, parts, obstacles), attributes,
        lineRegions);
}

// Unlike the other texts, contents get an outline with margin 0.
void addContentsSectionBlocks(const CContainerFiller& filler, const CTableOfContentsDocumentModelObject& contents,
    const CShortInterval& section, const CTextMetrics& metrics, const Image::IRegion& clipRegion) {
    CRegions parts;
    int invertedMinusPlain = 0;
    // Overlap is enough, so an entry across a section boundary counts in both sections. With the
    // section 100-200, an entry at 180-220 belongs to it, but one at 200-220 does not, as mere
    // touching is no overlap.
    const auto isInSection = [&section](int top, int bottom) { return section.Begin < bottom && top < section.End; };
    // Lines of a section may differ in inversion, so they vote, an entry counting once. Three
    // inverted and two plain ones give 1, which makes the block inverted; a tie gives 0 and leaves
    // it plain.
    const auto countInversion = [&invertedMinusPlain](bool isInverted) { invertedMinusPlain += isInverted ? 1 : -1; };
    for (const CEntry& entry : contents.GetEntries()) {
        if (!isInSection(entry.GetTop(), entry.GetBottom()))
            continue;
        countInversion(entry.IsInverted());
        parts.Add(CreateRegion(entry.GetTitleLine().GetRect()));
        parts.Add(CreateRegion(entry.GetNumberLine().GetRect()));
        if (!entry.GetLeader().IsEmpty())
            parts.Add(CreateRegion(entry.GetLeader().GetRect()));
    }
    for (const Kst::CPtr<CLineDocumentModelObject>& line : contents.GetOtherLines()) {
        if (!isInSection(line->GetUpperLine(), line->GetBaseLine()))
            continue;
        countInversion(line->IsInverted());
        parts.Add(CreateRegion(line->GetRect()));
    }

    CTextAttributes attributes;
    attributes.Kind = FTK_TableOfContents;
    attributes.Inverted = invertedMinusPlain > 0;
    AddTextBlocks(filler, *formRegion(filler, metrics, 0, clipRegion, parts, {}), attributes);
}

}

void AddParagraphBlocks(const CContainerFiller& filler, const CParagraphs& paragraphs, const Image::IRegion& clipRegion,
    int kind, const CRegions& obstacles) {
    const CTextMetrics metrics = calculateParagraphsMetrics(paragraphs);
    const Kst::CArray<int> boundaries = FindParagraphSectionBoundaries(filler, paragraphs, metrics);
    // Neighbouring boundaries enclose a section. Boundaries 0, 3, 3, 7 give paragraphs 0-2 and
    // 3-6; the equal pair is skipped, since a section needs a first paragraph. Fewer than two
    // boundaries add nothing.
    for (int i = 1; i < boundaries.Size(); i++) {
        if (boundaries[i - 1] < boundaries[i])
            addSectionBlocks(
                filler, paragraphs, boundaries[i - 1], boundaries[i], metrics, clipRegion, kind, obstacles);
    }
}

// Every caption is measured and cut into sections by itself, so a caption above the object does
// not affect the one below.
void AddCaptionBlocks(const CContainerFiller& filler, const ICaptionedDocumentModelObject& object,
    const Image::IRegion& clipRegion, const CRegions& obstacles) {
    for (int position = 0; position < ICaptionedDocumentModelObject::CaptionPositionsCount; position++) {
        if (object.HasCaption(position))
            AddParagraphBlocks(filler, object.GetCaption(position).GetParagraphs(), clipRegion, FTK_Caption, obstacles);
    }
}

// The lines are not cut into sections: one outline covers them all, and the inversion, quality and
// direction of the title hold for all of its text.
void AddRunningTitleBlocks(
    const CContainerFiller& filler, const CRunningTitleDocumentModelObject& title, const Image::IRegion& clipRegion) {
    CRegions parts;
    for (const Kst::CPtr<CLineDocumentModelObject>& line : title.GetLines())
        parts.Add(CreateRegion(line->GetRect()));
    CTextAttributes attributes;
    attributes.Kind = FTK_RunningTitle;
    attributes.Inverted = title.IsInverted();
    attributes.IsOrientationOpen = title.IsVertical();
    attributes.Quality = title.GetTextQuality();
    attributes.IsVertical = title.IsVertical();
    const CTextMetrics metrics = calculateRunningTitleMetrics(title);
    AddTextBlocks(filler, *formRegion(filler, metrics, filler.GetMargin(), clipRegion, parts, {}), attributes);
}

void AddTableOfContentsBlocks(const CContainerFiller& filler, const CTableOfContentsDocumentModelObject& contents,
    const Image::IRegion& clipRegion) {
    // The sections are collected in an inner filler, while captions go straight to the outer one
    // and so stay apart from the body. The body is attached last, when it is filled and the
    // captions are in place.
    const CContainerFiller body = filler.CreateInner();
    const CTextMetrics metrics = calculateTableOfContentsMetrics(contents);
    for (const CShortInterval& section : FindTableOfContentsSections(filler, contents, metrics))
        addContentsSectionBlocks(body, contents, section, metrics, clipRegion);
    AddCaptionBlocks(filler, contents, clipRegion);
    filler.Attach(body);
}

}
