#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/ComplexPictures/ComplexPicturesDocumentModelInstance.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"
#include <RegionTools.h>

using namespace Folian;

// A picture, a text that overlaps it, and an area of text that was read as a column.
TEST(ComplexPicturesDocumentModelInstance, ShowsPicturesAndBlocks) {
    const Support::CReadingsMaker readings;
    CComplexPicturesDocumentModelInstance::CContent content;
    content.Pictures.Add(CPictureDocumentModelObject::Create(
        CreateRegion(Kst::CRect(100, 100, 500, 500)).Ptr(), readings.Context.GetPageObjects(), true));
    content.Pictures.Last()->UpdateRect();
    content.Blocks.Add(new CFoundTextBlock(CreateRegion(Kst::CRect(400, 400, 600, 500)).Ptr()));
    const Kst::CPtr<CDocumentModelInstance> column =
        readings.MakeColumn({readings.Objects.MakeParagraph({400, 400, 600, 500}, 5)});
    content.TextAreas.Add(column);
    content.LineHeight = 20;
    const Kst::CPtr<CDocumentModelInstance> page =
        new CComplexPicturesDocumentModelInstance(readings.Context, std::move(content), 900);

    EXPECT_EQ(page->GetRegion().GetArea(), 400 * 400 + 100 * 100);
    EXPECT_EQ(page->GetKernelHeight(), 20);
    EXPECT_EQ(page->GetInterlineDistance(), -1);

    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> columnObjects;
    page->GetObjects(objects);
    column->GetObjects(columnObjects);
    EXPECT_EQ(objects.Size(), 1 + columnObjects.Size());

    // The blocks of the column are not asked for: the instance has its own.
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    page->GetFoundLayout().GetLeafBlocks(blocks);
    ASSERT_EQ(blocks.Size(), 2);
    EXPECT_EQ(blocks[0]->GetType(), FBT_Picture);
    EXPECT_EQ(blocks[1]->GetType(), FBT_Text);
}
