/*
 * Merges blocks of typed text that stand side by side into one text block. Join reads each text
 * and each table without rules, starts from a text whose characters share one width, and has
 * collectColumns gather its neighbours of that width. The rectangle around them is then read once
 * more as a whole. Only if its lines still measure as typed does the first block grow to that
 * rectangle, while the others are noted and leave the layout at the end.
 */
#include "Session/Mending/TypedTextJoiner.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/Mending/FoundTableTools.h"
#include "Session/Mending/Listings.h"
#include "Session/Mending/MonospacedText.h"
#include "Session/Mending/NewBlocks.h"
#include "Session/Mending/RecognizedTextTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <ObjectFactory.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <PageServices.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <TextOrientation.h>

namespace Folian {

namespace {

constexpr int MaxColumnGap = 8; // characters, as a tab; programs side by side stand farther apart

struct CText {
    CFoundBlock* Block;
    Kst::CPtr<CRecognizedText> Words;
};

// Texts that are read together, and the rectangle around them.
struct CGroup {
    Kst::CArray<const CFoundBlock*> Blocks;
    CSRect Rect;

    bool Has(const CFoundBlock& block) const { return std::ranges::find(Blocks, &block) != Blocks.end(); }
};

// The middle of one must lie within the height of the other, so a short text beside a tall one
// passes. With a from 100 to 300 and b from 280 to 300, the middle of b, 290, lies in a, though
// that of a, 200, is not in b.
bool areSideBySide(const CSRect& a, const CSRect& b, double maxGap) {
    const int middleA = (a.Top + a.Bottom) / 2;
    const int middleB = (b.Top + b.Bottom) / 2;
    return !OverlapHorizontally(a, b) && CalculateHorzGap(a, b) <= maxGap &&
        ((a.Top <= middleB && middleB < a.Bottom) || (b.Top <= middleA && middleA < b.Bottom));
}

// What stands beside the first text or between its columns, in the same type.
CGroup collectColumns(const CText& first, const Kst::CArray<CText>& texts, double characterWidth) {
    CGroup group = {{first.Block}, first.Block->GetRect()};
    for (int i = 0; i < texts.Size(); i++) {
        const CFoundBlock& block = *texts[i].Block;
        const CSRect& rect = block.GetRect();
        // Overlap counts as well, because the grown rectangle may already cover a block that lies
        // between two columns.
        if (group.Has(block) ||
            !(areSideBySide(group.Rect, rect, MaxColumnGap * characterWidth) || DoRectsOverlap(group.Rect, rect)) ||
            !AreOfWidth(CollectWords(*texts[i].Words), characterWidth))
            continue;
        group.Blocks.Add(&block);
        group.Rect.UnionRect(rect);
        // Each restart follows a new block, which Has skips from then on, so the loop ends.
        i = -1; // those before may stand beside it
    }
    return group;
}

}

CTypedTextJoiner::CTypedTextJoiner(Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer)
    : pageObjects(pageObjects),
      recognizer(recognizer),
      pageServices(Kst::CreateObject<IPageServices>(u"Folian.PageServices")->CreateSession()) {
}

CTypedTextJoiner::~CTypedTextJoiner() = default;

Kst::CPtr<CRecognizedText> CTypedTextJoiner::recognize(const CSRect& rect) const {
    const bool isInverted =
        pageServices->DetectRegionInversion(*CreateRegion(rect), pageObjects->GetExtractedObjects()) == 1;
    return recognizer->Recognize(GetRecognitionRect(rect, *pageObjects, *recognizer), isInverted, Scrivo::RT_None, 0);
}

void CTypedTextJoiner::Join(CFoundLayout& foundLayout) const {
    if (recognizer == nullptr || !recognizer->IsAvailable())
        return;
    CFoundBlocks blocks;
    foundLayout.GetLeafBlocksForChange(blocks);
    Kst::CArray<CText> texts;
    for (const Kst::CPtr<CFoundBlock>& block : blocks) {
        const bool isText = block->GetType() == FBT_Text ||
            (block->GetType() == FBT_Table && !HasRules(Kst::ClassCast<const CFoundTableBlock>(block)));
        // A block that yields no text is left out here but stays in blocks, where it can still
        // prevent a join.
        if (const Kst::CPtr<CRecognizedText> words = isText ? recognize(block->GetRect()) : nullptr; words != nullptr)
            texts.Add({block.Ptr(), words});
    }
    Kst::CArray<const CFoundBlock*> removed;
    for (int i = 0; i < texts.Size(); i++) {
        // A copy, because RemoveIf below takes this entry out of texts while it is still needed.
        const CText first = texts[i];
        // A table can be taken into a group but cannot begin one, so the block that grows is
        // always a text.
        const double width = first.Block->GetType() == FBT_Text ? MeasureTypedCharacter(CollectWords(*first.Words)) : 0;
        if (width == 0)
            continue;
        const CGroup group = collectColumns(first, texts, width);
        // The region decides, not the rectangle alone: a block whose rectangle overlaps the group
        // while its region keeps clear of it is no obstacle.
        const bool hasOthers = std::ranges::any_of(blocks, [&](const Kst::CPtr<CFoundBlock>& block) {
            return !group.Has(*block) && DoRectsOverlap(block->GetRect(), group.Rect) &&
                block->GetRegion()->IntersectsRect(group.Rect);
        });
        if (group.Blocks.Size() == 1 || hasOthers ||
            !HasPrintOutside(pageObjects->GetExtractedObjects()->GetLineFragments(), group.Rect, width))
            continue;
        // Nothing has been changed for this group yet, so if the reading fails or is not typed,
        // its blocks stay as they are.
        const Kst::CPtr<CRecognizedText> text = recognize(group.Rect);
        if (text == nullptr || MeasureTypedLines(*text) == 0)
            continue;
        const auto isJoined = [&](const CFoundBlock& block) { return &block != first.Block && group.Has(block); };
        // The first block stays in blocks with its new rectangle and so can stand in the way of
        // later groups. The whole group leaves texts, the first one included, so none of it is
        // joined twice.
        RemoveIf(blocks, [&](const Kst::CPtr<CFoundBlock>& block) { return isJoined(*block); });
        RemoveIf(texts, [&](const CText& other) { return group.Has(*other.Block); });
        for (const CFoundBlock* block : group.Blocks) {
            if (isJoined(*block))
                removed.Add(block);
        }
        first.Block->SetRect(group.Rect);
        // The entries have moved, so the search starts over. It ends because each join takes at
        // least two texts away.
        i = -1;
    }
    RemoveBlocks(removed, foundLayout);
}

}
