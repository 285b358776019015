#pragma once

#include "Finders/Pictures/Extraction/PictureCandidate.h"
#include "Finders/Pictures/Extraction/PicturesArea.h"

namespace Folian {

// Collects what may be pictures, or parts of them: badly read words, paragraphs that are hardly text, large image areas.
class CPictureCandidatesFinder {
public:
    explicit CPictureCandidatesFinder(const CPicturesArea& area) : area(area) {}

    void Find(CPictureCandidates& candidates) const;

    // Joins candidates that have rows in common, and those above one another that show the same pictures.
    void MergeBands(CPictureCandidates& candidates) const;

private:
    const CPicturesArea& area;

    void addWords(CPictureCandidates& candidates) const;
    void addImageAreas(CPictureCandidates& candidates) const;
    void mergeNeighbours(CPictureCandidates& candidates) const;
    void joinAdjacentBands(CPictureCandidates& candidates) const;
    bool areBandsApart(const CPictureCandidate& above, const CPictureCandidate& below) const;
    void growByParagraphs(CPictureCandidate& candidate) const;
};

// Deletes those that the predicate names. The others keep their order.
template <class TPredicate> void RemoveCandidates(CPictureCandidates& candidates, const TPredicate& predicate) {
    for (int i = candidates.Size() - 1; i >= 0; i--) {
        if (predicate(*candidates[i]))
            candidates.DeleteAt(i);
    }
}

}
