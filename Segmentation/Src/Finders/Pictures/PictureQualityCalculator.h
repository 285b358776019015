#pragma once

#include <Array.h>
#include <PageObjectsSource.h>
#include <Quality.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Folian {

class CLineDocumentModelObject;
class CLineFragment;
class CParagraphDocumentModelObject;
class CWordFragment;

// Rates places of the page as pictures by the text on them: a rectangle full of well-read words of the usual size is no
// picture. Every measure is a factor: the best quality says nothing against a picture.
class CPictureQualityCalculator {
public:
    using CWordPtrs = Kst::CArray<const CWordFragment*>;
    using CLinePtrs = Kst::CArray<const CLineFragment*>;

    // The text height is -1 when it is unknown. The page and the area must outlive the calculator.
    CPictureQualityCalculator(const Scrivo::IPageObjects& pageObjects, const Image::IRegion& area, int textHeight);
    ~CPictureQualityCalculator();

    // By the words in the rectangle.
    CQuality CalculateQuality(const CSRect& rect, const CWordPtrs& words) const;
    CQuality CalculateSizeQuality(const CSRect& rect) const;
    CQuality CalculateConfidentWordsQuality(const CWordPtrs& words, bool isConfirmed) const;
    // The worst when text of the source document lies in the rectangle beside its pictures.
    CQuality CalculateTextLayerQuality(const CSRect& rect) const;

    // A picture may hold scattered text, but neither columns nor long blocks of it.
    CQuality CalculateTextLayoutQuality(
        const CSRect& rect, bool isConfirmed, bool hasXPictures, const CLinePtrs& lines) const;

    // How sure it is that these are text.
    CQuality CalculateParagraphQuality(const CParagraphDocumentModelObject& paragraph) const;
    CQuality CalculateLineQuality(const CLineFragment& line, int height) const;

private:
    const Scrivo::IPageObjects& pageObjects;
    const Image::IRegion& area;
    const int textHeight;
    const bool isDigitalPage;
    const bool isStrict; // letters are plain, so text is read surely
    const CQuality minWordQuality; // of a word that counts as read

    int limitTextHeight(long long weightedHeights, long long totalArea) const;
    int calculateTextHeight(const CWordPtrs& words) const;
    int calculateTextHeight(const CLinePtrs& lines) const;
    bool isReliable(const CWordFragment& word) const;
    Kst::CPtr<Image::IRegion> createSourceRegion(const CSRect& rect) const;
    CQuality calculateLineObjectQuality(const CLineDocumentModelObject& line) const;
    CQuality calculateBigLinesQuality(const CLinePtrs& lines) const;
};

}
