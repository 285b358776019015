/*
 * Checks that the lines beside a drop capital are built from free words to the right of the
 * letter, and that other words stay available. The context is filled from the page first and its
 * fragments are then copied by top. The letter and one word are marked as used before the
 * extraction, and the words left over are examined after it.
 */
#include "Finders/Lines/Extraction/FragmentsIntake.h"
#include "Finders/Lines/Extraction/LinesBesideDropCaps.h"
#include "Finders/Lines/Extraction/LinesBuilding.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include "Segmentation/Finders/Lines/LinesExtraction.h"

using namespace Folian;

TEST(LinesBesideDropCaps, TakeOnlyFreeWordsAndLoseNone) {
    // A note in the margin, a drop capital and three lines beside it.
    Support::CPageMaker maker;
    maker.AddLine(20, 200, u"note");
    maker.TextSize = 80;
    const Kst::CRect letter = maker.AddLine(200, 230, u"T");
    maker.TextSize = 20;
    for (const int baseLine : {130, 180, 230})
        maker.AddLine(300, baseLine, u"some words of a text");
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<Image::IRegion> region = CreateRegion({0, 0, 1600, 600});
    CLinesExtractionContext context(region.Ptr(), page.Ptr(), nullptr, false);
    TakeFragmentsOfPage(context);
    Kst::CArray<Kst::CPtr<CWordFragment>> fragments;
    CopyFragmentsByTop(context, fragments);
    // One note, one letter and three lines of five words.
    ASSERT_EQ(fragments.Size(), 17);

    // The letter belongs to the drop capital, and one word to another line.
    const Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>> dropCaps = {
        CDropCapDocumentModelObject::Create(page.Ptr())};
    CWordFragment* usedWord = nullptr;
    for (const Kst::CPtr<CWordFragment>& word : fragments) {
        if (word->GetRect() == CSRect(letter)) {
            dropCaps.First()->AddFragment(word.Ptr());
            SetFragmentUsed(*word, true);
        } else if (word->GetLeft() == 300 && usedWord == nullptr) {
            // Takes the first word of the topmost line. The plain pointer stays valid because the
            // array keeps the word until RemoveUsedFragments.
            usedWord = word.Ptr();
            SetFragmentUsed(*word, true);
        }
    }

    CLineRecords records;
    CEmptyKernels emptyKernels;
    // The rows from 90 to 250 also contain the note, whose base line is 200, so only its place
    // left of the letter keeps it out of the lines.
    ExtractLinesBesideDropCaps(context, {90, 250}, dropCaps, records, emptyKernels, fragments);
    ASSERT_EQ(records.Size(), 3);
    int wordsCount = 0;
    for (const CLineRecord* record : records) {
        EXPECT_GE(record->GetRect().Left, letter.Right);
        EXPECT_EQ(record->Fragments.Find(usedWord), -1);
        wordsCount += record->Fragments.Size();
    }
    // Three lines of five words, less the one that was already used.
    EXPECT_EQ(wordsCount, 14);
    // The extraction marks the words it takes but leaves them in the array; RemoveUsedFragments
    // drops them, and only the note at 20 remains.
    EXPECT_EQ(fragments.Size(), 17);
    RemoveUsedFragments(fragments);
    ASSERT_EQ(fragments.Size(), 1);
    EXPECT_EQ(fragments.First()->GetLeft(), 20);
}
