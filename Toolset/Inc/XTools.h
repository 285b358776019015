#pragma once

#include <PageObjectsSource.h>
#include <TextLayer.h>
#include <WordFragment.h>
#include <XObjectInfo.h>

namespace Kst {
class CUnicodeSet;
}

namespace Folian {

class CWordFragments;
class IExtractedObjects;

// Questions to the text layer of a page, that is the text and the pictures of the source document.

// The more exact rectangle, if there is one.
const Kst::CRect& GetLetterRect(const CXCharacter& character);

// The text runs among what an object of the page comes from; null comes from nothing.
template <class TFunction> void ForEachTextRun(const CXObjectInfo* info, const TFunction& function) {
    for (int i = 0; info != nullptr && i < info->Size(); i++) {
        if (const auto* const run = Kst::TryCast<const CXTextRunObjectInfo>((*info)[i]))
            function(*run);
    }
}
// Whether the word comes from the text of the source document.
bool HasTextRun(const CWordFragment& word);

template <class TFunction> void ForEachCharacter(const CXTextRunObjectInfo& run, const TFunction& function) {
    for (int i = run.GetBegin(); i < run.GetEnd(); i++) {
        CXCharacter character;
        run.GetRun()->GetCharacter(i, character);
        function(character);
    }
}
// Calls the function for the characters that lie in the word, whose runs may be longer.
template <class TFunction>
void ForEachCharacter(const CWordFragment& word, const Scrivo::IPageObjects& pageObjects, const TFunction& function) {
    Kst::CRect rect = word.GetRect();
    pageObjects.ConvertRectToImagePrepare(rect);
    pageObjects.ConvertRectToImage(rect);
    ForEachTextRun(word.GetXObjectInfo(), [&](const CXTextRunObjectInfo& run) {
        ForEachCharacter(run, [&](const CXCharacter& character) {
            if (GetLetterRect(character).Intersects(rect))
                function(character);
        });
    });
}

// The first character of the set among those that are not to be passed over. `character` changes only when there is one.
bool FindFirstLetterInSet(const CXTextRunObjectInfo& info, const Kst::CUnicodeSet& set, char16_t& character);

// Has any character an exact rectangle? Not without a text layer.
bool HasLetterRects(const IXTextLayer* textLayer);

// The place in the drawing order of the text drawn last; -1 without text. All words must come from the text layer.
int GetMaxTextRunOrder(const CWordFragments& words);

// Is the page in fact one picture that is drawn over all of its text and covers more than eight tenths of it?
bool IsCoveredByTopXPicture(const IExtractedObjects& extractedObjects);

}
