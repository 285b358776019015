#pragma once

#include <ExtractedObjects.h>
#include <MixinOptionGuard.h>
#include <WordFragment.h>

namespace Folian {

constexpr CQuality MinLineWordQuality = 204;

// Appends the well enough read words of the page that lie under lines, or under other words, and that the predicate
// accepts. Each line takes the words of its own direction. A word under two lines comes twice.
template <class TFragment, class TPredicate>
void CollectLinesWordFragments(IExtractedObjects& extractedObjects, const TPredicate& predicate,
    const Kst::CArray<Kst::CPtr<TFragment>>& lines, Kst::CArray<Kst::CPtr<CWordFragment>>& words) {
    const CMixinOptionGuard guard(&extractedObjects, 0);
    for (const Kst::CPtr<TFragment>& line : lines) {
        const CWordFragments& pageWords =
            line->IsVertical() ? extractedObjects.GetVertWordFragments() : extractedObjects.GetWordFragments();
        auto lineWords = pageWords.FindInRect<CWordFragment>(line->GetRect());
        for (CWordFragment* word : lineWords) {
            if (word->GetQuality() >= MinLineWordQuality && predicate(*word))
                words.Add(word);
        }
    }
}

}
