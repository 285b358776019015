#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Folian {

class CLineDocumentModelObject;
class CLineFragment;
class CSeparatorVariant;
class CWordFragment;
class IExtractedObjects;

// Tells whether a horizontal separator belongs to the text beside it, as an underline, a line to be filled in or a rule
// under two lines, and is no part of a table or frame.
//
//     CUnderlineExpert expert(page->GetExtractedObjects());
//     if (expert.IsUnderline(separator, CUnderlineExpert::CLineInfo(line))) ...
class CUnderlineExpert {
public:
    // A text line. Its words must outlive it. The kernel is known when both of its ends are, that is not -1.
    struct CLineInfo {
        using CWords = Kst::CArray<Kst::CPtr<CWordFragment>>;

        CSRect Rect;
        int KernelBottom = -1;
        int KernelTop = -1;
        const CWords* Words;

        CLineInfo(const CSRect& rect, const CWords& words) : Rect(rect), Words(&words) {}
        CLineInfo(const CSRect& rect, int kernelBottom, int kernelTop, const CWords& words)
            : Rect(rect), KernelBottom(kernelBottom), KernelTop(kernelTop), Words(&words) {}
        explicit CLineInfo(const CLineFragment& line);
        explicit CLineInfo(const CLineDocumentModelObject& line);

        // The height of the kernel, without one that of the line.
        int GetTextHeight() const;
        int GetBase() const;
        bool HasKernel() const { return KernelTop != -1 && KernelBottom != -1; }
    };

    explicit CUnderlineExpert(const IExtractedObjects* extractedObjects);

    // A separator that meets vertical ones belongs to a grid and not to text. This drops that test.
    bool SkipIsolationTest = false;

    // Whether the separator runs at the base of the line, close before or behind a good word.
    bool IsUnderline(const CSeparatorVariant& separator, const CLineInfo& line) const;
    // Whether the separator runs at the base of the line, from the first to the last of the words above it.
    bool IsTextUnderline(const CSeparatorVariant& separator, const CLineInfo& line) const;
    bool IsUnderlineOrTextUnderline(const CSeparatorVariant& separator, const CLineInfo& line) const;
    // Whether the separator underlines text or just runs near the bottom of the line, whatever words stand there.
    bool IsUnderlineOrNearLineBottom(const CSeparatorVariant& separator, const CLineInfo& line) const;

    // The index of the first line, or -1.
    int FindUnderlinedLine(const CSeparatorVariant& separator, const Kst::CArray<CLineInfo>& lines) const;
    int FindTextUnderlinedLine(const CSeparatorVariant& separator, const Kst::CArray<CLineInfo>& lines) const;
    int FindUnderlinedOrTextUnderlinedLine(
        const CSeparatorVariant& separator, const Kst::CArray<CLineInfo>& lines) const;
    // Whether the separator underlines one of the lines by any of the tests above.
    bool HasUnderlinedLine(const CSeparatorVariant& separator, const Kst::CArray<CLineInfo>& lines) const;

    // Whether the separator runs from the start of the first line to the end of the second one beside it, under both.
    bool IsCommonUnderline(const CSeparatorVariant& separator, const CLineInfo& first, const CLineInfo& second) const;

    // Whether the separator covers the whole line from above, closer than half the reference height.
    bool IsSeparatorJustAboveLine(const CSeparatorVariant& separator, const CLineInfo& line, int referenceHeight) const;

private:
    const Kst::CPtr<const IExtractedObjects> extractedObjects;

    bool isLoneHorizontal(const CSeparatorVariant& separator) const;
    template <class TTest>
    bool test(const CSeparatorVariant& separator, const CLineInfo& line, TTest isUnderline) const;
    template <class TTest>
    int find(const CSeparatorVariant& separator, const Kst::CArray<CLineInfo>& lines, TTest isUnderline) const;
};

}
