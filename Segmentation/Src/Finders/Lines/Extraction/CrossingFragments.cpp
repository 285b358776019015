/*
 * Splits fragments that run across several text lines, such as letters of neighbouring lines that
 * touch, and hands the parts to the lines. A fragment is cut in the emptiest rows between kernels,
 * each part is recognized anew as a word, and the parts are then placed all together or not at
 * all. A part may also bring back a line that was given up, which then moves in among the other
 * records. Kernels and records must both be sorted from top to bottom. A fragment whose parts were
 * placed is marked as used, and the parts join the fragment list in its stead.
 */
#include "Finders/Lines/Extraction/CrossingFragments.h"
#include "Finders/Lines/Extraction/ComponentRuns.h"
#include "Finders/Lines/Extraction/FragmentToLineTests.h"
#include "Finders/Lines/Extraction/LinesExtractionContext.h"
#include <algorithm>
#include <ArrayTools.h>
#include <Histogram.h>
#include <numeric>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <RectObjects.h>
#include <RectTools.h>

namespace Folian {

namespace {

using CFragments = Kst::CArray<Kst::CPtr<CWordFragment>>;

// A fragment with a free shape is left whole when its quality is below this.
constexpr CQuality MinFreeShapeQuality = 256;

bool hasVectorImage(const CXObjectInfo& info) {
    for (int i = 0; i < info.Size(); i++) {
        if (dynamic_cast<const CXVectorImageObjectInfo*>(info[i]) != nullptr)
            return true;
    }
    return false;
}

// Whether it may be text of several lines. Pictures and good text of the source document are not.
bool joinsLines(const CLinesExtractionContext& context, const CWordFragment& fragment) {
    if (IsFragmentUsed(fragment) || (fragment.Marks & FM_Crossing) == 0 ||
        (fragment.GetQuality() < MinFreeShapeQuality && fragment.HasFreeShape()))
        return false;
    // Fragments without such info qualify at once. The others must have a quality no better than
    // the worst, and on a digital page they must be neither a picture nor hold a vector image.
    const CXObjectInfo* const info = fragment.GetXObjectInfo();
    return info == nullptr ||
        (fragment.GetQuality() <= CQuality::WorstQuality &&
            !(context.IsDigitalPage && (fragment.IsXPicture() || hasVectorImage(*info))));
}

void moveBy(CRectangularArea& area, int dx, int dy) {
    CSRect rect = area.GetRect();
    rect.OffsetRect(dx, dy);
    area.SetRect(rect);
}

// Cuts a fragment between the lines over which it reaches.
class CFragmentCutter {
public:
    // Keeps references into the fragment, which must outlive the cutter. Its raster info is
    // dereferenced here, so the caller has to rule out null first.
    CFragmentCutter(const CLinesExtractionContext& context, const CLineKernels& kernels, const CWordFragment& fragment)
        : context(context), kernels(kernels), rect(fragment.GetRect()), info(*fragment.GetRasterInfo()) {}

    // False when its pixels do not lie mainly in the kernels of several lines.
    bool Cut(IObjectsExtractionSession& session, CFragments& pieces) const {
        if (!fillsKernels())
            return false;
        // Each piece begins where the last one ended, so the pieces tile the fragment. For rows
        // 100 to 200 and kernels 105-130 and 165-190, a cut at 147 gives pieces 100-147 and
        // 147-200. The first and last piece keep whatever sticks out above or below the kernels.
        int top = rect.Top;
        for (int i = 0; i < kernels.Size() && kernels[i].Upper <= rect.Bottom; i++) {
            if (kernels[i].Base <= rect.Top)
                continue;
            const bool isLast = i + 1 == kernels.Size() || kernels[i + 1].Upper > rect.Bottom;
            const int bottom = isLast ? rect.Bottom : findCutRow(kernels[i].Base, kernels[i + 1].Upper);
            addPiece(session, {rect.Left, top, rect.Right, bottom}, pieces);
            top = bottom;
        }
        return !pieces.IsEmpty();
    }

private:
    const CLinesExtractionContext& context;
    const CLineKernels& kernels;
    const CSRect& rect;
    const CRasterObjectInfo& info;

    // Counts the runs of the fragment in each row: every kernel has some, and all of them at least half.
    bool fillsKernels() const {
        CComponentRuns runs(context.GetImage(), rect);
        runs.AddComponents(info);
        Kst::CArray<int> profile;
        profile.SetSize(rect.Height());
        runs.ForEach([&profile](int row, const Image::CRleRun&) { profile[row]++; });
        // At a resolution of 300 the radius is 3 rows. Below 100 it is 0 and the profile stays as
        // counted.
        const int radius = GetImageResolution(*context.GetImage().GetImage()) / 100;
        if (radius > 0)
            SmoothByMovingAverage(profile.GetPtr(), profile.Size(), radius);

        int kernelsCount = 0;
        int kernelsSum = 0;
        for (const CLineKernel& kernel : kernels) {
            if (kernel.Upper >= rect.Bottom || kernel.Base <= rect.Top)
                continue;
            // The kernel is clipped to the fragment and counted from its top, as the profile is.
            const int from = std::max<int>(kernel.Upper, rect.Top) - rect.Top;
            const int to = std::min<int>(kernel.Base, rect.Bottom) - rect.Top;
            const int sum = std::accumulate(profile.begin() + from, profile.begin() + to, 0);
            // A kernel without a run means that the fragment does not really stand in that line,
            // so cutting it there would be wrong.
            if (sum == 0)
                return false;
            kernelsCount++;
            kernelsSum += sum;
        }
        // With 100 runs in total, kernels holding 20 and 25 fail, since 90 < 100. Text has most of
        // its strokes in the kernels, unlike a shape that merely passes through.
        return kernelsCount > 1 && 2 * kernelsSum >= std::accumulate(profile.begin(), profile.end(), 0);
    }

    // The middle of the thickest band of rows with the fewest black pixels.
    int findCutRow(int from, int to) const {
        // Guarantees at least one row to choose from, so the kernels on both sides must neither
        // touch nor overlap.
        Kst::Check(from < to);
        const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(*context.GetImage().GetImage());
        Kst::CArray<int> black;
        for (int y = from; y < to; y++) {
            // Reads the page image itself, so black of other objects between the sides of the
            // fragment counts as well.
            black.Add(SumBlackInRange(reader->GetRow(y), 1, rect.Left, rect.Right));
            reader->ReleaseRow(y);
        }
        const int minBlack = black[FindMinIndex(black.GetPtr(), 0, black.Size())];
        // Turns the emptiest rows into zeros, so that the search for zero runs finds them even
        // when no row is quite white.
        for (int& value : black)
            value -= minBlack;
        Kst::CArray<CShortInterval> bands;
        FindZeroRuns(black.GetPtr(), 0, black.Size(), bands);
        const CShortInterval& band = *std::ranges::max_element(
            bands, [](const CShortInterval& a, const CShortInterval& b) { return a.Length() < b.Length(); });
        // The band is counted from `from` and excludes its end. With `from` 130 and a band of 10
        // to 25, that is rows 140 to 154, the result is (260 - 1 + 35) / 2 = 147. Of equally thick
        // bands the uppermost is taken.
        return (2 * from - 1 + band.Begin + band.End) / 2;
    }

    void addPiece(IObjectsExtractionSession& session, const CSRect& pieceRect, CFragments& pieces) const {
        const Kst::CPtr<Image::IImage> image = context.GetImage().CreateImage(pieceRect, info.GetComponents());
        if (!image)
            return;
        const Kst::CPtr<CWordFragment> piece = session.CreateWordFragment(image.Ptr(), context.IsInverted);
        if (!piece)
            return;
        // It was found on an image of its own.
        moveBy(*piece, pieceRect.Left, pieceRect.Top);
        // The components have rectangles of their own, which do not follow that of the piece.
        for (const Kst::CPtr<CRasterComponent>& component : piece->GetRasterInfo()->GetComponents())
            moveBy(*component, pieceRect.Left, pieceRect.Top);
        pieces.Add(piece);
    }
};

// The first record that passes any of the three tests wins, even if a later one would fit better.
CLineRecord* findLineOfPiece(
    const CLinesExtractionContext& context, const CWordFragment& piece, const CLineRecords& records) {
    const auto line = std::ranges::find_if(records, [&](const CLineRecord* record) {
        return CanJoinLine(context, *record->Line, piece, false) ||
            (CalculateMarkFit(context, piece, *record) >= MinMarkFit && IsWayToLineFree(context, piece, *record)) ||
            IsFragmentOfRecord(context, piece, *record);
    });
    return line == records.end() ? nullptr : *line;
}

// The place of the new record among the others by base line, -1 when the kernels would overlap.
int findInsertPosition(const CLineRecords& records, const CLineRecord& newRecord) {
    // Looks for the first record whose base line is below the upper line of the new one. Among
    // kernels 10-30 and 70-90, a new 40-60 gets position 1, while 40-75 reaches into the second
    // and gets -1. Kernels that just touch are accepted.
    const CLineDocumentModelObject& line = *newRecord.Line;
    for (int i = 0; i < records.Size(); i++) {
        if (records[i]->Line->GetBaseLine() > line.GetUpperLine())
            return records[i]->Line->GetUpperLine() < line.GetBaseLine() ? -1 : i;
    }
    return records.Size();
}

// The pieces of a fragment get a line each, or stay without effect.
class CPiecesPlacer {
public:
    CPiecesPlacer(const CLinesExtractionContext& context, CLineRecords& records, CLineRecords& emptyRecords)
        : context(context), records(records), emptyRecords(emptyRecords) {}

    bool Place(const CFragments& pieces) {
        // Only looks up lines at first and changes nothing until each piece has one. Two pieces in
        // the same line mean that the cut did not separate lines, so the whole placing fails.
        Kst::CArray<CLineRecord*> lines;
        for (const Kst::CPtr<CWordFragment>& piece : pieces) {
            CLineRecord* line = findLineOfPiece(context, *piece, records);
            if (line == nullptr)
                line = findEmptyLine(*piece);
            if (line == nullptr || lines.Find(line) != -1)
                return false;
            lines.Add(line);
        }
        for (int i = 0; i < pieces.Size(); i++)
            context.CaptureFragment(pieces[i].Ptr(), *lines[i]);
        // Runs backwards because promoting takes the record out of this array.
        for (int i = emptyRecords.Size() - 1; i >= 0; i--) {
            if (lines.Find(emptyRecords[i]) != -1)
                promoteEmptyLine(i);
        }
        return true;
    }

private:
    const CLinesExtractionContext& context;
    CLineRecords& records;
    CLineRecords& emptyRecords;

    CLineRecord* findEmptyLine(const CWordFragment& piece) const {
        for (CLineRecord* record : emptyRecords) {
            // The first empty line that the piece can join decides. If its kernel would overlap
            // that of a record, the search ends without a result.
            if (CanJoinLine(context, *record->Line, piece, true))
                return findInsertPosition(records, *record) == -1 ? nullptr : record;
        }
        return nullptr;
    }

    void promoteEmptyLine(int index) {
        // Computed again, since lines promoted earlier may have shifted the places.
        const int position = findInsertPosition(records, *emptyRecords[index]);
        Kst::Check(position != -1);
        CLineRecord* const record = emptyRecords.DetachAt(index);
        records.InsertAt(record, position);
        // Giving the line up had freed its fragments, so they must be claimed again.
        for (const Kst::CPtr<CWordFragment>& fragment : record->Fragments)
            SetFragmentUsed(*fragment, true);
    }
};

// Lines that were given up still know their fragments, but drop capitals may have taken some of them.
void removeTakenFragments(CLineRecord& record) {
    const int count = record.Fragments.Size();
    RemoveIf(record.Fragments, [](const Kst::CPtr<CWordFragment>& fragment) { return IsFragmentUsed(*fragment); });
    if (record.Fragments.Size() == count)
        return;
    record.Line->SetRect(UniteRects(record.Fragments));
}

}

void SplitCrossingFragments(const CLinesExtractionContext& context, const CLineKernels& kernels, CLineRecords& records,
    CLineRecords& emptyRecords, CFragments& fragments) {
    // Has to come before any promotion, which marks all fragments of a record as used. A fragment
    // taken by a drop capital would otherwise belong to both.
    for (CLineRecord* record : emptyRecords)
        removeTakenFragments(*record);
    Kst::CPtr<IObjectsExtractionSession> session;
    CFragments allPieces;
    for (int i = fragments.Size() - 1; i >= 0; i--) {
        const CWordFragment& fragment = *fragments[i];
        if (!joinsLines(context, fragment))
            continue;
        // Such a fragment is not cut. It is just marked as used, so that later steps do not treat
        // it as free.
        if (fragment.GetXObjectInfo() != nullptr) {
            SetFragmentUsed(fragment, true);
            continue;
        }
        if (fragment.GetRasterInfo() == nullptr)
            continue;
        // Created for the first fragment that needs it and then shared by the rest.
        if (!session) {
            session = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction")
                          ->CreateSession(context.PageInfo.Ptr());
        }
        CFragments pieces;
        // If either step fails, the pieces are dropped and the fragment stays whole and free.
        if (CFragmentCutter(context, kernels, fragment).Cut(*session, pieces) &&
            CPiecesPlacer(context, records, emptyRecords).Place(pieces)) {
            SetFragmentUsed(fragment, true);
            allPieces.Append(pieces);
        }
    }
    // Appending breaks the order by top, which is restored here.
    if (!allPieces.IsEmpty()) {
        fragments.Append(allPieces);
        SortRectObjectsByTop(fragments);
    }
}

}
