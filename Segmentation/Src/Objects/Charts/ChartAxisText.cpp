/*
 * Collects the lines and words of an axis text so that a word is held either by its line or on its
 * own. The result is the same whichever of the two is added first.
 */
#include "Objects/Charts/ChartAxisText.h"
#include <algorithm>
#include <ArrayTools.h>
#include <Errors.h>
#include <utility>

namespace Folian {

namespace {

template <class T> bool hasSameObjects(const Kst::CArray<Kst::CPtr<T>>& a, const Kst::CArray<Kst::CPtr<T>>& b) {
    // Equal sizes and a search in one direction are enough only because no object is held twice.
    return a.Size() == b.Size() &&
        std::ranges::all_of(b, [&a](const Kst::CPtr<T>& object) { return a.Find(object) != -1; });
}

}

void CChartAxisText::AddLine(CLineFragment* line) {
    Kst::Check(line != nullptr);
    if (Lines.Find(line) != -1)
        return;
    Lines.Add(line);
    // The line brings its words with it, so those added singly before must go.
    RemoveIf(Words, [line](const Kst::CPtr<CWordFragment>& word) { return line->GetWordFragments().Find(word) != -1; });
    Rect.UnionRect(line->GetRect());
}

void CChartAxisText::AddWord(CWordFragment* word) {
    Kst::Check(word != nullptr);
    const bool isInLine = std::ranges::any_of(
        Lines, [word](const Kst::CPtr<CLineFragment>& line) { return line->GetWordFragments().Find(word) != -1; });
    if (isInLine || Words.Find(word) != -1)
        return;
    Words.Add(word);
    Rect.UnionRect(word->GetRect());
}

void CChartAxisText::MergeText(const CChartAxisText& other) {
    if (&other == this)
        return;
    for (const Kst::CPtr<CLineFragment>& line : other.Lines)
        AddLine(line.Ptr());
    for (const Kst::CPtr<CWordFragment>& word : other.Words)
        AddWord(word.Ptr());
    Rect.UnionRect(other.Rect);
}

void CChartAxisText::Clear() {
    *this = CChartAxisText();
}

void CChartAxisText::MoveTo(CChartAxisText& target) {
    // Without this check the text would be moved onto itself and then cleared.
    if (&target == this)
        return;
    target = std::move(*this);
    // A move does not promise to leave its source empty.
    Clear();
}

bool CChartAxisText::operator==(const CChartAxisText& other) const {
    return Rect == other.Rect && hasSameObjects(Lines, other.Lines) && hasSameObjects(Words, other.Words);
}

}
