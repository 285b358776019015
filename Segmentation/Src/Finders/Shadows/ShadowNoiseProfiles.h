#pragma once

#include "Finders/Shadows/ShadowCommonStructures.h"
#include <PageInfo.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// How much text and how much noise lies over each column or row of the page.
struct CShadowNoiseProfiles {
    Kst::CArray<int> Text;
    Kst::CArray<int> Noise;
    Kst::CArray<int> Sum;
};

// Sorts the objects of a search into document and noise by their statuses and, where these tell nothing, by quality and
// size.
//
// The inner rectangle is the one around all inner areas. Noise counts only beside it: level with it on the tested axis,
// and outside it.
class CShadowNoiseProfilesBuilder {
public:
    CShadowNoiseProfilesBuilder(const Scrivo::IPageObjects& pageObjects, const CShadowSearchContext& context,
        const CShadowFinderResult& result);

    const CSRect& GetInnerRect() const { return innerRect; }

    // Profiles the objects within `limit`, a part of the document rectangle.
    void Build(bool isByRows, bool isTestedByRows, const CSRect& limit, CShadowNoiseProfiles& profiles) const;

private:
    class CProfile;
    struct CTask;

    const CShadowSearchContext& context;
    const CShadowFinderResult& result;
    const CSRect pageRect;
    const int resolution;
    const TLanguageKind languageKind;
    CSRect innerRect;

    bool isTextWord(const CWordFragment& word) const;
    CSRect clipWord(const CWordFragment& word, const CSRect& limit) const;
    void addWords(CTask& task) const;
    void addNoiseWord(const CWordFragment& word, CTask& task) const;
    void addBlackSeparators(CTask& task) const;
    void addDottedSeparators(CTask& task) const;
    void addInvertedZones(CTask& task) const;
};

}
