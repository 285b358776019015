#pragma once

#include "Finders/Shadows/Comparison/ShadowHypothesesPair.h"
#include <array>

namespace Folian {

// Each compares two hypotheses by one aspect; above 0 speaks for the first one. Scores go from -100 to 100.

// Text, pictures and lines at the sides.
int CompareByAnotherPage(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
int CompareByPictureOnSide(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
int CompareByExplicitPageBorder(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
int CompareByVertLines(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
std::array<double, 13> CompareByNumericalRT(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
enum TLostTextKind { LTK_Recognized, LTK_CJK, LTK_Other };
int CompareByLostText(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data, TLostTextKind kind);
int CompareByWhiteFrame(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
std::array<double, 4> CompareByWhiteIsolation(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);

// Objects that one of the hypotheses loses or cuts.
int CompareByTextBoxes(
    const CShadowHypothesesPair& pair, const CComparatorsCommonData& data); // above 0: the SECOND one
int CompareByTables(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
int CompareByPictureObjects(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
int CompareByIsolatedObjects(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
std::array<double, 8> CompareByCharts(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
int CompareByDividedText(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
std::array<double, 5> CompareByDividedInvertedZones(
    const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
std::array<double, 2> CompareByDividedBlackSeparators(
    const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
std::array<double, 6> CompareByDividedNonTextWords(
    const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);

// Noise that one of the hypotheses removes.
int CompareByRemovedSmallElongatedNoise(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
int CompareByRemovedPunchNoise(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
int CompareByRemovedBinarizationNoise(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
int CompareByRemovedMarginNoise(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
std::array<double, 8> CompareByRemovedSeparatorsNoise(
    const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
std::array<double, 8> CompareByRemovedHWTextNoise(
    const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);
std::array<double, 8> CompareByRemovedWordNoise(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);

// How near a separator runs to the border of the frame: 1024 is noise at the edge of a scan.
CQuality CalculateNoiseSeparatorBorderQuality(const CBlackSeparator& separator, Scrivo::IPageObjects& pageObjects,
    const Image::IRegion& area, bool isDoublePagePart, int textHeight);

// The text lines of a region, read anew from its words. Null where there are none.
Kst::CPtr<CLineFragments> CollectShadowRegionLines(Scrivo::IPageObjects& pageObjects, const Image::IRegion& region);

}
