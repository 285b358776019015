#pragma once

#include "Finders/Lines/UnderlineExpert.h"
#include "Finders/Separators/SeparatorsConglomeratesSet.h"
#include "PageSimpleSplit.h"

namespace Folian::CompoundPageDocumentModelGenerator {

// What a split of a page area would tear apart, and what speaks for it. The split must be one of the area. A set of
// separator kinds is a word with bit k for the kind k of `TSeparatorKind`.

using CSeparatorVariants = Kst::CArray<CSeparatorVariant>;

// The lines that the separators of the area form, one set for all that are connected. A line joins a set when it crosses
// one other of it, or two. The groups are appended.
void BuildSeparatorsConglomerates(const CPageArea& area, bool withGradient, bool isOneCrossingEnough,
    Kst::CPointerArray<CSeparatorsConglomeratesSet>& groups);

// Finds the rectangle around all that stands in the area; empty when there is nothing. The resolution is in dots per
// inch.
CSRect CalculateContentRect(const CPageArea& area, int resolution);

// Tables, charts, separators boxes, word fragments or raster components that the split cuts.
int CountCrossedObjects(const CPageArea& area, TPageAreaObjectType type, const CPageSplit& split);

// How often separators across the strip cross those along it.
int CountSeparatorCrossings(const CPageSimpleSplit& split, bool withGradient);

// The separators beside the strip that begin and end where the longest one in it does.
int CountAlignedParallelSeparators(const CPageArea& area, const CPageSimpleSplit& split);

// The part of the split's length that has separators along it, 0 to 1. Of a simple split only the length of the content
// counts; the content may be empty.
double CalculateParallelSeparatorsShare(const CPageSimpleSplit& split, const CSRect& contentRect, unsigned kinds);
double CalculateExplicitSeparatorsShare(const CPageSplit& split, const CSRect& contentRect);

// Would the split tear the group apart? The threshold is in pixels.
bool IsSplitInsideConglomerate(int threshold, const CPageSplit& split, const CSeparatorsConglomeratesSet& group);
bool DoesConglomerateStickOutOfBox(int threshold, const CSRect& groupRect, const CSRect& boxRect);

// Dotted separators that lead from a text to another one, as in a table of contents. Above and below a horizontal split
// there must be some, and the answer is 1 then.
int CountLeaders(const CPageArea& area, const CSeparatorVariants& separators);
int CountTableOfContentsLeaders(const CPageArea& area, const CPageSimpleSplit& split);
int CountDottedSeparatorsLeftOfSplit(const CPageArea& area, const CPageSimpleSplit& split); // a vertical one

// Dotted separators that rather are the bullets of a list.
int CountBulletLikeSeparators(
    const CPageArea& area, IExtractedObjects* extractedObjects, const CSeparatorVariants& separators);

// Lines that the split parts from the separator that goes on at their base, or from the one below their words.
int CountBrokenLineExtensions(const CPageArea& area, const CUnderlineExpert& expert, const CPageSplit& split);
int CountBrokenUnderlines(const CPageArea& area, const CUnderlineExpert& expert, const CPageSplit& split);

}
