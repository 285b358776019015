#pragma once

#include "Finders/Paragraphs/LineRanges.h"
#include "Finders/Paragraphs/TextClusterParams.h"

namespace Folian {

using CParagraphObjects = Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>;

// A range of lines read under one layout. Hypotheses that read it alike share it.
class CTextCluster : public Kst::CFastObject {
public:
    CLineRange Range;
    CTextClusterParams Params;
    CLineObjects Lines; // stray specks at their ends may be cut off
    CFreeFragments Fragments; // the specks
    CDropCaps DropCaps;
    CParagraphObjects Paragraphs;

    // Forms the paragraphs. Lines, drop capitals and a valid layout must be there.
    void BuildParagraphs(const CParagraphsContext& context);
};

}
