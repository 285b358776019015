/*
 * Checks that whole layouts survive copying, comparing and storing. One function builds a layout
 * with many nested blocks and set values; tests copy it between heaps or change one value at a
 * time and compare the serialized forms. Further tests cover tables loaded from altered bytes, the
 * sharing of property values, and the language and validation services.
 */
#include "LayoutBuilder.h"

#include <Archive.h>
#include <gtest/gtest.h>
#include <MemoryManagers.h>
#include <Support/Exceptions.h>

using namespace Scrivo;

namespace {

// A layout with every kind of block and no value at its default.
Kst::CPtr<ILayout> makeFullLayout() {
    const auto text = MakeText({10, 10, 200, 60}, RT_Counterclockwise);
    text->GetTextOrientation()->SetTextDirection(1);
    text->GetAnalysisParams()->SetDetectOrientation(true);
    text->GetHandwritingSource()->SetFlags(0x80002000);
    text->SetFromTextExtraction(true);
    text->SetOptionalFlag(0);
    text->SetTextKind(5);
    text->SetHandwritingMark(2);
    text->AddTextRegion(MakeRegion({10, 10, 50, 30}).Ptr());
    // Cuts out the bottom right corner, so that the region is no longer a plain rectangle and a
    // bounding box would not be enough to restore it.
    text->GetRegion()->SubtractRect({150, 40, 200, 60});

    const auto table = MakeTable({10, 100, 200, 200}, {60, 90}, {150});
    // Joins the first two places of the top row: 3 by 2 places become 5 cells.
    table->SetCellSpan(0, 2, 0, 1);
    Kst::InterfaceCast<ITextBlock>(table->GetCell(2, 1)->GetContent())->SetInversion(1);
    Kst::TryCast<IPropertySet>(table)->SetProperty(u"Note", MakeText({0, 0, 1, 1}).Ptr());

    const auto picture = MakeBlock<IRasterPictureBlock>(u"Scrivo.RasterPictureBlock", {10, 210, 90, 280});
    picture->SetPictureKind(3);
    picture->AddImage(7);
    const auto separator = MakeBlock<ISeparatorBlock>(u"Scrivo.SeparatorBlock", {10, 300, 200, 303}, 0);
    separator->SetStart({10, 301});
    separator->SetEnd({200, 301});
    separator->SetStyle(1);
    separator->SetThickness(3);
    separator->SetInverted(true);
    const auto separatorsBox = MakeBlock<ISeparatorsBoxBlock>(u"Scrivo.SeparatorsBoxBlock", {10, 300, 200, 303}, 0);
    separatorsBox->AppendChild(separator.Ptr());
    const auto checkmark = MakeBlock<ICheckmarkBlock>(u"Scrivo.CheckmarkBlock", {210, 10, 230, 30}, 2);
    checkmark->SetCheckmarkKind(3);
    checkmark->SetInversion(1);
    checkmark->GetOrientation()->SetRotation(1);
    const auto container = MakeBlock<IContainerBlock>(u"Scrivo.ContainerBlock", {0, 0, 300, 310});
    container->AppendChild(text.Ptr());
    container->AppendChild(separatorsBox.Ptr());

    // The order matters: later tests reach the children of the root by index, with the container
    // at 0, the table at 1, the picture at 2 and the checkmark at 3.
    const auto layout = MakeLayout({0, 0, 400, 400},
        {container, table, picture, checkmark, MakeBlock<IBlock>(u"Scrivo.VectorPictureBlock", {0, 0, 9, 9}, 0)});
    const auto whiteSeparators = MakeBlock<IContainerBlock>(u"Scrivo.ContainerBlock", {0, 0, 400, 400});
    Kst::TryCast<IPropertySet>(layout)->SetProperty(u"VertWhiteSeparators", whiteSeparators.Ptr());
    return layout;
}

TEST(Layout, ACopyOutlivesTheHeapOfItsSource) {
    const auto result = Kst::CreateObject<ILayout>(u"Scrivo.Layout");
    const IContainerBlock* const root = result->GetRoot();
    result->GetRoot()->AppendChild(MakeText({0, 0, 3, 3}).Ptr()); // is replaced
    const Kst::CPtr<ILayout> expected = makeFullLayout();
    Kst::CHeapManager heap;
    heap.Create(1 << 20);
    {
        // Objects made from here on take their memory from the separate heap. The locals are
        // destroyed in reverse order, so the source is released while this heap is current again.
        const Kst::CMemoryManagerSwitcher inHeap(&heap);
        const Kst::CPtr<ILayout> source = makeFullLayout();
        // Back to the default memory for the copy, as the result has to live on after the heap is
        // gone.
        const Kst::CMemoryManagerSwitcher outside(Kst::GetDefaultMemoryManager());
        Kst::CopyObject(source.Ptr(), result.Ptr());
    }
    // Zero shows both that the source was released completely and that no part of the copy lies in
    // this heap.
    EXPECT_EQ(heap.GetBlockCount(), 0);
    heap.Destroy(true);

    EXPECT_EQ(result->GetRoot(), root); // filled in place
    EXPECT_TRUE(Kst::IsEqualBySerialization(result.Ptr(), expected.Ptr()));
    // The five blocks of the source; the text appended to the result beforehand is gone.
    ASSERT_EQ(result->GetRoot()->GetChildCount(), 5);
    const auto table = Kst::InterfaceCast<ITableBlock>(result->GetRoot()->GetChild(1));
    EXPECT_EQ(table->GetCellCount(), 5);
    EXPECT_EQ(table->GetCell(1, 0), table->GetCell(0, 0));
    EXPECT_TRUE(Kst::TryCast<IPropertySet>(table)->GetProperty(u"Note"));
}

// Each change is made to a newly built layout, so the changes cannot hide one another. The picture
// gets image 7 a second time, which shows that duplicates in its list are kept and count.
TEST(Layout, EveryValueCounts) {
    typedef void (*TChange)(ILayout&);
    const TChange changes[] = {[](ILayout& layout) { layout.SetState(0); },
        [](ILayout& layout) {
            layout.GetRoot()->GetRegion()->SubtractRect({0, 0, 1, 1});
        },
        [](ILayout& layout) {
            layout.GetRoot()->AppendChild(MakeText({0, 0, 3, 3}).Ptr());
        },
        [](ILayout& layout) { Kst::TryCast<IPropertySet>(&layout)->SetProperty(u"VertWhiteSeparators", nullptr); },
        [](ILayout& layout) {
            // An unset flag must differ from the stored 0, so the serialized form has to tell the
            // two apart.
            Kst::InterfaceCast<ITextBlock>(layout.GetRoot()->GetChild(0)->GetChild(0))->SetOptionalFlag(std::nullopt);
        },
        [](ILayout& layout) {
            const auto table = Kst::InterfaceCast<ITableBlock>(layout.GetRoot()->GetChild(1));
            Kst::InterfaceCast<ITextBlock>(table->GetCell(1, 1)->GetContent())->SetTextKind(2);
        },
        [](ILayout& layout) { Kst::InterfaceCast<IRasterPictureBlock>(layout.GetRoot()->GetChild(2))->AddImage(7); },
        [](ILayout& layout) {
            Kst::InterfaceCast<ICheckmarkBlock>(layout.GetRoot()->GetChild(3))->GetOrientation()->SetMirroring(1);
        }};
    const Kst::CPtr<ILayout> layout = makeFullLayout();
    for (size_t i = 0; i < std::size(changes); i++) {
        const Kst::CPtr<ILayout> changed = makeFullLayout();
        // Two untouched layouts have to be equal first; otherwise the difference checked below
        // would prove nothing about the change.
        ASSERT_TRUE(Kst::IsEqualBySerialization(layout.Ptr(), changed.Ptr()));
        changes[i](*changed);
        EXPECT_FALSE(Kst::IsEqualBySerialization(layout.Ptr(), changed.Ptr())) << i;
    }
}

TEST(Layout, AskingForCellsDoesNotChangeATable) {
    const auto first = MakeTable({0, 0, 90, 90}, {30}, {30});
    const auto second = MakeTable({0, 0, 90, 90}, {30}, {30});
    // Makes the cells of this table only. They are all in their plain state, so the stored form
    // must match that of a table without any made yet.
    second->GetCellCount();
    EXPECT_TRUE(Kst::IsEqualBySerialization(first.Ptr(), second.Ptr()));
    first->AddColumnSeparator(60); // storing has not fixed the grid
}

TEST(Layout, DamagedTablesHaveEachPlaceOnce) {
    const auto table = MakeTable({0, 0, 90, 90}, {30}, {30});
    // The right column becomes one cell of two rows, so 3 cells cover the 4 places: 1 + 2 + 1.
    table->SetCellSpan(1, 1, 0, 2);
    Kst::CArchive stored(u"table");
    table->Serialize(stored);
    int refusedCount = 0;
    // Damages one byte per round in a fresh copy of the data. Loading must either raise a check
    // exception or give a table that still covers 4 places. If a cell in the left column became 2
    // wide, it would overlap the high one and the sum would be 5.
    for (int i = 0; i < stored.GetData().Size(); i++) {
        Kst::CArray<unsigned char> data = stored.GetData();
        data[i] = 2; // also as the width of the cell beside the high one
        Kst::CArchive archive(u"table", data.GetPtr(), data.Size());
        const auto loaded = Kst::CreateObject<ITableBlock>(u"Scrivo.TableBlock");
        if (Support::Catch<Kst::CCheckException>([&] { loaded->Serialize(archive); }) != nullptr) {
            refusedCount++;
            continue;
        }
        int placeCount = 0;
        for (int cell = 0; cell < loaded->GetCellCount(); cell++)
            placeCount += loaded->GetCellAt(cell)->GetColumnCount() * loaded->GetCellAt(cell)->GetRowCount();
        EXPECT_EQ(placeCount, 4) << i;
    }
    // Makes sure that the loop has met damage that loading notices.
    EXPECT_GT(refusedCount, 0);
}

TEST(Layout, PropertiesAreReplacedAndShared) {
    const auto from = MakeTable({0, 0, 9, 9}, {}, {});
    const auto to = MakeTable({0, 0, 9, 9}, {}, {});
    const auto value = MakeText({0, 0, 9, 9});
    auto& properties = Kst::ClassCast<IPropertySet>(to);
    properties.SetProperty(u"old", value.Ptr());
    Kst::ClassCast<IPropertySet>(from).SetProperty(u"Name", value.Ptr());
    // Replaces the whole set and does not merge: "old" disappears. Names are case-sensitive, and
    // the value is the same object, not a duplicate.
    properties.CopyProperties(Kst::ClassCast<IPropertySet>(from));
    EXPECT_FALSE(properties.GetProperty(u"old"));
    EXPECT_FALSE(properties.GetProperty(u"name"));
    EXPECT_TRUE(properties.GetProperty(u"Name") == value);
    // Setting null removes the entry, but only here: the sets share their values, not their
    // entries.
    properties.SetProperty(u"Name", nullptr);
    EXPECT_FALSE(properties.GetProperty(u"Name"));
    EXPECT_TRUE(Kst::ClassCast<IPropertySet>(from).GetProperty(u"Name"));
}

TEST(LayoutServices, AnswerForEachLanguageKindAndObject) {
    const auto languages = Kst::CreateObject<ILanguageServices>(u"Scrivo.LanguageServices");
    const auto validation = Kst::CreateObject<IValidationServices>(u"Scrivo.ValidationServices");
    // Goes one step beyond both ends of the valid range, 0 to 14. Kinds 4 to 6 are the ones that
    // are not alphabetic, and that question is put for valid kinds only.
    for (int kind = -1; kind <= 15; kind++) {
        EXPECT_EQ(validation->IsValidLanguageKind(kind), 0 <= kind && kind <= 14);
        if (validation->IsValidLanguageKind(kind)) {
            EXPECT_EQ(languages->IsAlphabetic(kind, 0), kind < 4 || kind > 6);
        }
    }
    const auto layout = Kst::CreateObject<ILayout>(u"Scrivo.Layout");
    EXPECT_FALSE(validation->IsValidObject(nullptr));
    // A root container alone does not pass, and neither does a new layout until its state is set
    // to 1.
    EXPECT_FALSE(validation->IsValidObject(layout->GetRoot()));
    EXPECT_FALSE(validation->IsValidObject(layout.Ptr()));
    layout->SetState(1);
    EXPECT_TRUE(validation->IsValidObject(layout.Ptr()));
}

}
