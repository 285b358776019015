/*
 * Builds layout blocks for the tests, each with its region, mode and the values a test would
 * otherwise have to set by hand. The functions build on each other: a text or table block starts
 * as a general block, and a layout takes finished blocks as children of its root.
 */
#pragma once

#include <Layout.h>
#include <ObjectFactory.h>

// Blocks in one call each.
namespace Scrivo {

inline Kst::CPtr<Image::IRegion> MakeRegion(const Kst::CRect& rect) {
    const Kst::CPtr<Image::IRegion> region = Kst::CreateObject<Image::IRegion>(u"Image.Region");
    region->SetRect(rect);
    return region;
}

// T must be an interface that the object created under this name supports.
template <class T> Kst::CPtr<T> MakeBlock(const char16_t* name, const Kst::CRect& rect, int mode = 1) {
    const Kst::CPtr<T> block = Kst::CreateObject<T>(name);
    block->SetRegion(MakeRegion(rect).Ptr());
    block->SetMode(mode);
    return block;
}

inline Kst::CPtr<ITextBlock> MakeText(const Kst::CRect& rect, int rotation = 0) {
    const auto text = MakeBlock<ITextBlock>(u"Scrivo.TextBlock", rect);
    text->GetTextOrientation()->GetOrientation()->SetRotation(rotation);
    text->SetInversion(0);
    return text;
}

// Without any span.
inline Kst::CPtr<ITableBlock> MakeTable(
    const Kst::CRect& rect, std::initializer_list<int> columnSeparators, std::initializer_list<int> rowSeparators) {
    const auto table = MakeBlock<ITableBlock>(u"Scrivo.TableBlock", rect);
    // Pass positions in ascending order, since the table refuses one below its predecessor. Spans
    // may be set only after this, as they fix the grid.
    for (const int x : columnSeparators)
        table->AddColumnSeparator(x);
    for (const int y : rowSeparators)
        table->AddRowSeparator(y);
    return table;
}

inline Kst::CPtr<ILayout> MakeLayout(const Kst::CRect& rect, std::initializer_list<Kst::CPtr<IBlock>> blocks) {
    const auto layout = Kst::CreateObject<ILayout>(u"Scrivo.Layout");
    layout->GetRoot()->SetRegion(MakeRegion(rect).Ptr());
    layout->GetRoot()->SetMode(1);
    for (const Kst::CPtr<IBlock>& block : blocks)
        layout->GetRoot()->AppendChild(block.Ptr());
    // With its initial state a layout does not count as a valid object for the validation
    // services.
    layout->SetState(1);
    return layout;
}

}
