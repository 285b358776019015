/*
 * Checks tables of contents made of entries, each with a title, a number and an optional leader,
 * and of lines outside the entries. Calculate takes the area of the table, sorts the entries,
 * measures them together with the lines and forms the region. After something is added, it has to
 * run again before the measures are read, or an internal error is raised.
 */
#include "Objects/Text/TableOfContentsDocumentModelObject.h"

#include <gtest/gtest.h>
#include <RegionTools.h>
#include <Segmentation/Objects/Text/LineMaker.h>
#include <Support/Exceptions.h>

using namespace Folian;
using Support::CLineMaker;

namespace {

using CEntry = CTableOfContentsDocumentModelObject::CEntry;

// Title and number stand in the same rows, so the entry is as high as either of them.
CEntry makeEntry(const CLineMaker& maker, int top, int bottom) {
    return CEntry(maker.MakeLine(CSRect(0, top, 60, bottom)).Ptr(), maker.MakeLine(CSRect(90, top, 100, bottom)).Ptr());
}

}

TEST(TableOfContentsDocumentModelObject, MeasuresItsEntriesAndLines) {
    const CLineMaker maker;
    const Kst::CPtr<Image::IRegion> area = CreateRegion({0, 0, 200, 200});
    const auto contents = CTableOfContentsDocumentModelObject::Create(maker.Page.Ptr());
    EXPECT_EQ(contents->GetAlignment(), PA_None);
    EXPECT_EQ(contents->GetMedianLineHeight(), -1);

    contents->AddLine(maker.MakeLine(CSRect(20, 10, 80, 22)).Ptr());
    EXPECT_TRUE(Support::IsInternalError([&] { contents->GetAlignment(); }));
    contents->Calculate(*area);
    EXPECT_EQ(contents->GetAlignment(), PA_None);
    EXPECT_EQ(contents->GetMedianLineHeight(), 12);
    // A single line has no neighbour to measure the distance to.
    EXPECT_EQ(contents->GetMedianInterlineDistance(), -1);

    contents->AddEntry(makeEntry(maker, 70, 90));
    contents->AddEntry(makeEntry(maker, 40, 50));
    contents->AddEntry(makeEntry(maker, 45, 60)); // overlaps the one before: no distance
    contents->Calculate(*area);
    EXPECT_EQ(contents->GetAlignment(), PA_Justified);
    // The line outside the entries counts along with them, and of four heights the upper middle
    // one is taken.
    EXPECT_EQ(contents->GetMedianLineHeight(), 15); // 10, 12, 15, 20
    // The line ends at 22 and the first entry begins at 40, which makes 18; from 60 to 70 it is
    // 10.
    EXPECT_EQ(contents->GetMedianInterlineDistance(), 18); // 10, 18
    EXPECT_EQ(contents->GetEntries().First().GetBottom(), 50);
    EXPECT_TRUE(contents->GetRect() == CSRect(0, 10, 100, 90));
    Kst::CArray<const CDocumentModelObject*> parts;
    contents->CollectParts(parts);
    // The one line, and a title and a number for each of three entries.
    EXPECT_EQ(parts.Size(), 7);
}

TEST(TableOfContentsDocumentModelObject, HangsTogetherWhereTheAreaIsInterrupted) {
    const CLineMaker maker;
    const auto contents = CTableOfContentsDocumentModelObject::Create(maker.Page.Ptr());
    contents->AddLine(maker.MakeLine(CSRect(20, 10, 80, 20)).Ptr());
    contents->AddLine(maker.MakeLine(CSRect(10, 30, 50, 40)).Ptr());
    contents->AddLine(maker.MakeLine(CSRect(40, 60, 90, 70)).Ptr());
    // The first two lines lie in one part of the area, the last one in another.
    contents->Calculate(*CreateRegionFromRects(Kst::CArray<CSRect>{{0, 0, 100, 45}, {0, 55, 100, 100}}));
    // Lines within one part of the area give their common rectangle, here from 10 to 80. The gap
    // between the parts, from 40 to 60, is filled by a bridge as wide as both sides together, from
    // 10 to 90, so that the region stays in one piece.
    const Kst::CPtr<Image::IRegion> expected =
        CreateRegionFromRects(Kst::CArray<CSRect>{{10, 10, 80, 40}, {10, 40, 90, 60}, {40, 60, 90, 70}});
    EXPECT_TRUE(contents->GetRegion()->Equals(*expected));
}

TEST(TableOfContentsDocumentModelObject, RefusesUnsoundEntries) {
    CLineMaker maker;
    const auto line = maker.MakeLine(CSRect(0, 0, 60, 20));
    maker.IsInverted = true;
    const auto invertedLine = maker.MakeLine(CSRect(70, 10, 90, 30));
    maker.IsVertical = true;
    const auto verticalLine = maker.MakeLine(CSRect(70, 10, 90, 30));
    EXPECT_TRUE(Support::IsInternalError([&] { CEntry(line.Ptr(), nullptr); }));
    // verticalLine is inverted as well, but it is the direction that is refused: the next entry
    // mixes inversions and can be made.
    EXPECT_TRUE(Support::IsInternalError([&] { CEntry(verticalLine.Ptr(), line.Ptr()); }));
    const CEntry entry(line.Ptr(), invertedLine.Ptr());
    // Title and number disagree, so there is no single answer; the error comes with the question,
    // not with the entry.
    EXPECT_TRUE(Support::IsInternalError([&] { entry.IsInverted(); }));
    // From 0 to 30 over both lines, though each is 20 high.
    EXPECT_EQ(entry.GetHeight(), 30);

    const CDottedSeparator leader({60, 40, 70, 42}, false);
    // The leader reaches below both lines, so a bottom of 42 shows that it belongs to the
    // rectangle.
    EXPECT_TRUE(CEntry(line.Ptr(), invertedLine.Ptr(), &leader).GetRect() == CSRect(0, 0, 90, 42));
}
