#pragma once

#include "Finders/Paragraphs/TextCluster.h"

namespace Folian {

struct CExtractedLines;

// Turns the text lines of a column or the like into paragraphs:
//
//     CParagraphsBuilder builder(pageObjects, lines);
//     builder.Build(paragraphs, releasedDropCaps);
//
// The lines may be laid out in several ways, as a whole and in parts. Each reading gives other paragraphs, and those of
// the best one are taken.
class CParagraphsBuilder {
public:
    CParagraphsBuilder(Scrivo::IPageObjects* pageObjects, CExtractedLines& source);
    ~CParagraphsBuilder();

    // Set before `Build`.
    bool ArePlainClusters = false; // short blocks and centred titles are not looked for
    bool KeepWeakParagraphs = false; // else they are dissolved

    // The paragraphs come from top to bottom. Afterwards the source holds exactly their lines and drop capitals; the
    // words of dissolved paragraphs are among its fragments. Drop capitals that belong to no paragraph are appended to
    // `releasedDropCaps`.
    void Build(CParagraphObjects& paragraphs, CDropCaps& releasedDropCaps);

private:
    // One layout of the whole text, with a reading of every range.
    struct CHypothesis {
        CTextClusterParams Params;
        Kst::CArray<Kst::CPtr<CTextCluster>> Clusters;
    };
    struct CReading {
        CLineObjects Lines;
        CFreeFragments Fragments;
        CParagraphObjects Paragraphs;
    };
    using CHypotheses = Kst::CArray<CHypothesis>;

    CExtractedLines& source;
    CParagraphsContext context;

    void findTextRules();
    bool isTextRule(const CSeparatorVariant& separator, int medianKernelHeight) const;
    void appendHypotheses(
        const CTextClusterParams& textParams, const Kst::CArray<CLineRange>& ranges, CHypotheses& hypotheses) const;
    static void shareEqualClusters(CHypotheses& hypotheses);
    void buildClusters(CHypothesis& hypothesis) const;
    CReading createReading(const CHypothesis& hypothesis) const;
    void adjustKind(const CTextClusterParams& params, Kst::CPtr<CParagraphDocumentModelObject>& paragraph) const;
    CQuality calculateQuality(const CTextClusterParams& params, const CParagraphObjects& paragraphs) const;
    CQuality calculateTextRulesQuality(const CParagraphObjects& paragraphs) const;
    static void dissolveWeakParagraphs(CReading& reading);
    void emit(const CReading& reading, CParagraphObjects& paragraphs, CDropCaps& releasedDropCaps);
};

}
