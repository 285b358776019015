/*
 * Searches clusters of ink for round seals and for signatures and collects their rectangles on the
 * page. Clusters that pass quick tests of size and thinness are put on a grid of coarse cells.
 * Circles through random places of the ink are tried first, because the rings they reveal have to
 * be erased before the rest is split into parts and tested for being a scribble. One finder serves
 * all clusters, so seals found earlier also keep out signatures that lie mostly inside them.
 */
#include "MarksFinder.h"
#include "RunRows.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <random>

namespace Folian {

namespace {

// Ink is looked at in square cells, which bridge small gaps in a line.
constexpr int CellsPerInch = 75;

// Cells.
constexpr int MinSealRadius = CellsPerInch * 3 / 10;
// In whole cells the radii run from 22 to 90. At 300 pixels per inch a cell has 4 pixels, which
// makes 88 to 360 pixels.
constexpr int MaxSealRadius = CellsPerInch * 12 / 10;
constexpr int WhiteDistance = 3; // beside the ring
constexpr int MaxClusterHeight = 4 * CellsPerInch;

constexpr int MaxRingsCount = 6; // in a cluster
constexpr int MaxComponentsCount = 300; // the same
constexpr std::size_t MaxStrokesCount = 12; // of a signature

constexpr int MaxGapInSignature = 4;

constexpr int DirectionsCount = 64;
// Out of 64, so a ring may have breaks in up to 7 directions.
constexpr int MinRingDirections = 57; // in which the ring has ink
// Ink in more directions than that, inside or outside, speaks for a filled area instead of a line.
constexpr int MaxBesideDirections = 48; // in which there is ink beside the ring
// When a ring holds a tenth of the ink, one attempt in a thousand has all three places on it,
// which makes about 15 here.
constexpr int CircleAttemptsCount = 15000;
constexpr int MinRingLetters = 6;
constexpr int MinRingOctants = 5; // that have letters

// Text heights.
constexpr int MinMarkHeight = 1;
constexpr int MaxSignatureHeight = 8;
constexpr int MinSignatureWidth = 3;
constexpr int MaxSignatureWidth = 22;

struct CPoint {
    int X;
    int Y;
};

struct CPart {
    // In cells, around all of the ink. findSignatures empties it to mark a part that has been
    // joined to another.
    CSRect Box;
    std::vector<CPoint> Ink;
};

struct CRing {
    double X = 0;
    double Y = 0;
    double Radius = 0;
    // In pixels of the page, while the centre and the radius are in cells of the grid in which the
    // ring was found.
    CSRect PageRect = {};
    std::vector<bool> Rings = {}; // at which distances from the centre there are rings
};

// The ink of a part of the page in cells.
class CInkGrid {
public:
    // The image may be that of the whole page or begin at the rectangle.
    CInkGrid(const Image::IImage& image, const CSRect& rect, const CPoint& origin, int cellSize)
        : cellSize(cellSize),
          left(rect.Left),
          top(rect.Top),
          width(rect.Width() / cellSize + 1),
          height(rect.Height() / cellSize + 1),
          cells(static_cast<std::size_t>(width) * height) {
        const Kst::CPtr<Image::IRLEImageReader> reader = GetRunsReader(image);
        // The column of the image at which the rectangle begins: 0 when the image was cut to it,
        // rect.Left when the image is that of the whole page.
        const int firstX = rect.Left - origin.X;
        for (int y = 0; y < rect.Height(); y++) {
            char* const row = cells.data() + static_cast<std::size_t>(y / cellSize) * width;
            const int imageY = rect.Top - origin.Y + y;
            for (const Image::CRleRun* run = reader->GetRow(imageY); !IsRowEnd(*run); run++) {
                const int begin = std::max(run->Start - firstX, 0);
                const int end = std::min(run->End - firstX, rect.Width());
                // One pixel is enough to ink a cell. With cells of 4 pixels, a run from 3 up to
                // but not including 9 fills the cells 0 to 2. Runs that end up empty after
                // clipping lie outside the rectangle and are left out.
                if (begin < end)
                    std::fill(row + begin / cellSize, row + (end - 1) / cellSize + 1, 1);
            }
            reader->ReleaseRow(imageY);
        }
    }

    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    // Places outside the grid count as white, so callers may look beyond the edge. Erase has no
    // such test and needs a place inside.
    bool IsInked(int x, int y) const {
        return x >= 0 && x < width && y >= 0 && y < height && cells[y * width + x] != 0;
    }
    void Erase(int x, int y) { cells[y * width + x] = 0; }

    std::vector<CPoint> GetInk() const {
        std::vector<CPoint> ink;
        for (int y = 0; y < height; y++) {
            for (int x = 0; x < width; x++) {
                if (IsInked(x, y))
                    ink.push_back({x, y});
            }
        }
        return ink;
    }

    // The right and bottom edges are exclusive in both systems: with a left edge at 100 and cells
    // of 4, the columns 2 to 5 become 108 to 120. The result may reach beyond the original
    // rectangle by a part of a cell.
    CSRect ToPage(const CSRect& box) const {
        return {left + box.Left * cellSize, top + box.Top * cellSize, left + box.Right * cellSize,
            top + box.Bottom * cellSize};
    }
    CSRect ToPage(const CRing& ring) const {
        const auto round = [](double value) { return static_cast<int>(std::lround(value)); };
        return ToPage(CSRect(round(ring.X - ring.Radius), round(ring.Y - ring.Radius), round(ring.X + ring.Radius) + 1,
            round(ring.Y + ring.Radius) + 1));
    }

private:
    const int cellSize;
    const int left;
    const int top;
    // The extra cell takes the pixels left over by the division: 10 pixels in cells of 4 need 3
    // cells.
    const int width;
    const int height;
    std::vector<char> cells;
};

class CRingFinder {
public:
    CRingFinder() {
        for (int i = 0; i < DirectionsCount; i++) {
            const double angle = 2 * std::numbers::pi * i / DirectionsCount;
            directions[i] = {std::cos(angle), std::sin(angle)};
        }
    }

    // Tries circles through three places of the ink. False when none of them is a ring.
    bool Find(const CInkGrid& grid, CRing& result) const {
        const std::vector<CPoint> ink = grid.GetInk();
        // This also keeps the remainders below from dividing by zero when there is no ink.
        if (ink.size() < DirectionsCount)
            return false;
        // Starts from the default seed each time, so the same ink gives the same rings.
        std::minstd_rand random;
        // One less than the minimum, so that the single comparison below asks both for enough
        // directions and for more than the best ring so far.
        int bestCount = MinRingDirections - 1;
        for (int i = 0; i < CircleAttemptsCount && bestCount < DirectionsCount; i++) {
            const CPoint& a = ink[random() % ink.size()];
            const CPoint& b = ink[random() % ink.size()];
            const CPoint& c = ink[random() % ink.size()];
            CRing ring;
            if (!makeCircle(a, b, c, ring))
                continue;
            // A circle that cannot beat the best one comes back as 0 early, which spares most of
            // the work on bad guesses.
            const int count = CountDirections(grid, ring, 0, bestCount);
            if (count <= bestCount || CountDirections(grid, ring, WhiteDistance, 0) > MaxBesideDirections ||
                CountDirections(grid, ring, -WhiteDistance, 0) > MaxBesideDirections)
                continue;
            bestCount = count;
            result = ring;
        }
        return bestCount >= MinRingDirections;
    }

    // Counts the directions in which there is ink at the radius, or within a cell of it. Gives up when `leastCount`
    // cannot be passed any more.
    int CountDirections(const CInkGrid& grid, const CRing& ring, int distance, int leastCount) const {
        int count = 0;
        // 13 and 64 have no common factor, so the steps 0, 13, 26, 39, 52, 1 and so on reach each
        // direction once. Gaps of a wrong circle then show after a few steps.
        for (int i = 0; i < DirectionsCount; i++) {
            // Far apart first
            const auto& direction = directions[i * 13 % DirectionsCount];
            const auto isInked = [&](double radius) {
                return grid.IsInked(static_cast<int>(ring.X + direction[0] * radius + 0.5),
                    static_cast<int>(ring.Y + direction[1] * radius + 0.5));
            };
            const double radius = ring.Radius + distance;
            // Only the ring itself gets the tolerance of a cell. Beside it the exact distance
            // counts, or else the ring's own thickness would be more easily taken for ink next to
            // it.
            count += isInked(radius) || (distance == 0 && (isInked(radius - 1) || isInked(radius + 1)));
            // With a least count of 56, the eighth direction without ink ends the count. The 0
            // then means too few, not that there was no ink.
            if (count + DirectionsCount - 1 - i <= leastCount)
                return 0;
        }
        return count;
    }

private:
    std::array<std::array<double, 2>, DirectionsCount> directions;

    // Computes the centre of the circle through the three places relative to the first one, then
    // shifts it back.
    static bool makeCircle(const CPoint& a, const CPoint& b, const CPoint& c, CRing& ring) {
        const double bx = b.X - a.X;
        const double by = b.Y - a.Y;
        const double cx = c.X - a.X;
        const double cy = c.Y - a.Y;
        const double d = 2 * (bx * cy - by * cx);
        // The determinant is four times the area of the triangle, so triangles below 121 cells are
        // refused. Their centre would be inexact, and equal places would lead to a division by
        // zero.
        if (std::abs(d) < MinSealRadius * MinSealRadius)
            return false; // too close or on one line
        const double b2 = bx * bx + by * by;
        const double c2 = cx * cx + cy * cy;
        const double x = (cy * b2 - by * c2) / d;
        const double y = (bx * c2 - cx * b2) / d;
        ring.X = a.X + x;
        ring.Y = a.Y + y;
        ring.Radius = std::hypot(x, y);
        return ring.Radius >= MinSealRadius && ring.Radius <= MaxSealRadius;
    }
};

class CMarksFinder {
public:
    CMarksFinder(const CExtendedRleImage& image, const Image::IImage& blackWhite,
        const std::vector<Kst::CPtr<CRasterComponent>>& components, int textHeight, int resolution)
        : image(image),
          blackWhite(blackWhite),
          components(components),
          textHeight(textHeight),
          cellSize(std::max(resolution / CellsPerInch, 1)) {}

    // The order of the steps matters: first the seals from all ink, then the signatures from what
    // the rings leave. Both kinds of marks are added to the result.
    void Look(const CCluster& cluster) {
        const CSRect& rect = cluster.Rect;
        if (static_cast<int>(cluster.Components.size()) > MaxComponentsCount ||
            rect.Height() > MaxClusterHeight * cellSize || !isDrawnThinly(cluster))
            return;
        // Half the diameter of the smallest seal is enough, and the component needs a hole, as a
        // closed ring has.
        const bool mayHaveSeal = std::ranges::any_of(cluster.Components, [this](const CRasterComponent* component) {
            const CSRect& part = component->GetRect();
            return component->Holes > 0 && std::min(part.Width(), part.Height()) >= MinSealRadius * cellSize;
        });
        const bool mayHaveSignature =
            std::ranges::any_of(cluster.Components, [this](const CRasterComponent* component) {
                return component->GetRect().Height() > textHeight && component->GetRect().Width() > 2 * textHeight;
            });
        if (!mayHaveSeal && !mayHaveSignature)
            return;
        const std::vector<CRing> rings = mayHaveSeal ? findSeals(rect) : std::vector<CRing>();
        const auto isInRing = [&rings](const CRasterComponent* component) {
            return std::ranges::any_of(rings, [component](const CRing& ring) {
                const CSRect& part = component->GetRect();
                // Small pieces inside a ring, such as its letters, are left out. A stroke at least
                // half as wide or high as the ring stays, since it may belong to a signature
                // written across.
                return ring.PageRect.IncludesRect(part) &&
                    2 * std::max(part.Width(), part.Height()) < ring.PageRect.Width();
            });
        };
        std::vector<CRasterComponent*> strokes;
        for (CRasterComponent* component : cluster.Components) {
            if (!isInRing(component))
                strokes.push_back(component);
        }
        // The limit on strokes holds only without a ring; at a seal there may be many more pieces.
        if (strokes.empty() || (rings.empty() && strokes.size() > MaxStrokesCount))
            return;
        // The image holds the strokes alone and begins at the rectangle, hence the origin. The
        // rectangle and the cell size have to be those used in findSeals, because the rings are
        // given in cells of that grid.
        CInkGrid grid(*image.CreateImage(rect, strokes), rect, {rect.Left, rect.Top}, cellSize);
        for (const CRing& ring : rings)
            eraseRings(grid, ring);
        findSignatures(grid, !rings.empty());
    }

    // Moves the marks out, so it is to be called once, after the last cluster.
    CFoundMarks TakeResult() { return std::move(result); }

private:
    const CExtendedRleImage& image;
    const Image::IImage& blackWhite;
    const std::vector<Kst::CPtr<CRasterComponent>>& components;
    const int textHeight;
    // Pixels, rounded down but at least 1: a resolution of 300 gives 4, and 200 gives 2.
    const int cellSize;
    const CRingFinder ringFinder;
    CFoundMarks result;

    bool isDrawnThinly(const CCluster& cluster) const {
        CRasterCounters counters;
        for (const CRasterComponent* component : cluster.Components)
            counters.Add(*component);
        // Ink has to cover less than a third of the rectangle, and the pixels for each run have to
        // average less than a quarter of the text height. With a text height of 40, 1000 runs in
        // rows and columns together allow fewer than 10000 black pixels.
        return 3LL * counters.BlackPixels < cluster.Rect.Area() &&
            4LL * counters.BlackPixels < static_cast<long long>(counters.RowRuns + counters.ColumnRuns) * textHeight;
    }

    bool isSignatureSize(const CSRect& rect) const {
        // For a text height of 40 this means more than 40 and up to 320 pixels in height, and 120
        // to 880 in width.
        return rect.Height() > MinMarkHeight * textHeight && rect.Height() <= MaxSignatureHeight * textHeight &&
            rect.Width() >= MinSignatureWidth * textHeight && rect.Width() <= MaxSignatureWidth * textHeight;
    }

    // Answers all rings. Text that was read may have taken a piece of one, so all ink counts.
    std::vector<CRing> findSeals(const CSRect& rect) {
        CInkGrid grid(blackWhite, rect, {0, 0}, cellSize);
        std::vector<CRing> rings;
        CRing ring;
        // Each ring is erased before the next search, which would otherwise find the same one
        // again.
        while (static_cast<int>(rings.size()) < MaxRingsCount && ringFinder.Find(grid, ring)) {
            ring.PageRect = grid.ToPage(ring);
            ring.Rings = findRings(grid, ring);
            // A ring without letters is no seal, but it is still answered, so that its line does
            // not end up in a signature.
            if (hasLettersAlongRing(ring.PageRect))
                result.Seals.push_back(ring.PageRect);
            eraseRings(grid, ring);
            rings.push_back(ring);
        }
        return rings;
    }

    bool hasLettersAlongRing(const CSRect& seal) const {
        const double centreX = (seal.Left + seal.Right) / 2.0;
        const double centreY = (seal.Top + seal.Bottom) / 2.0;
        const double radius = seal.Width() / 2.0;
        int lettersCount = 0;
        std::array<bool, 8> octants{};
        // Goes through all given components, not just those of the cluster, since letters of the
        // seal may have been grouped elsewhere.
        for (const Kst::CPtr<CRasterComponent>& component : components) {
            const CSRect& rect = component->GetRect();
            if (!seal.IncludesRect(rect) || std::max(rect.Width(), rect.Height()) > radius / 2 ||
                std::max(rect.Width(), rect.Height()) < radius / 16)
                continue;
            const double x = (rect.Left + rect.Right) / 2.0 - centreX;
            const double y = (rect.Top + rect.Bottom) / 2.0 - centreY;
            const double distance = std::hypot(x, y);
            // Only centres in the outer half of the radius count, which leaves out an emblem or
            // text in the middle.
            if (distance < radius / 2 || distance > radius)
                continue;
            lettersCount++;
            // The angle is mapped to 0 to 8. Straight to the right gives 4; straight to the left
            // gives 8, which the remainder folds back to 0.
            octants[static_cast<int>((std::atan2(y, x) / std::numbers::pi + 1) * 4) % 8] = true;
        }
        // Letters in five of eight octants run around the seal; a line of text that merely crosses
        // it reaches fewer.
        return lettersCount >= MinRingLetters && std::ranges::count(octants, true) >= MinRingOctants;
    }

    // The ring itself and those inside it.
    std::vector<bool> findRings(const CInkGrid& grid, const CRing& ring) const {
        const int outerRadius = static_cast<int>(std::lround(ring.Radius));
        // Indexed by the distance from the centre. Two more than the radius leave room for the
        // neighbour that is marked outside the outer ring.
        std::vector<bool> isRing(outerRadius + 2);
        for (int radius = outerRadius; radius >= MinSealRadius / 2; radius--) {
            const CRing inner{ring.X, ring.Y, static_cast<double>(radius)};
            // The outer ring is taken without a count, and inner ones need ink in 48 of 64
            // directions. The neighbours are marked too, so an outer radius of 50 covers 49 to 51.
            // The loop stops at 11, far enough from 0 for the lower neighbour.
            if (radius == outerRadius || ringFinder.CountDirections(grid, inner, 0, 0) >= 3 * DirectionsCount / 4)
                isRing[radius] = isRing[radius + 1] = isRing[radius - 1] = true;
        }
        return isRing;
    }

    static void eraseRings(CInkGrid& grid, const CRing& ring) {
        // The ink is a copy of the places, so cells can be erased during the loop. Places farther
        // out than the list of rings reaches are kept.
        for (const CPoint& place : grid.GetInk()) {
            const int radius = static_cast<int>(std::lround(std::hypot(place.X - ring.X, place.Y - ring.Y)));
            if (radius < static_cast<int>(ring.Rings.size()) && ring.Rings[radius])
                grid.Erase(place.X, place.Y);
        }
    }

    // A scribble with the strokes around it that hang together with it, or did before the ring was taken away.
    void findSignatures(CInkGrid& grid, bool isAtSeal) {
        std::vector<CPart> parts;
        for (const CPoint& start : grid.GetInk()) {
            // An earlier part may have taken this place since the list was made.
            if (grid.IsInked(start.X, start.Y))
                parts.push_back(takePart(grid, start));
        }
        // The largest part comes first, so that a scribble collects the smaller strokes around it.
        // Parts of equal size keep their order on the grid.
        std::stable_sort(
            parts.begin(), parts.end(), [](const CPart& a, const CPart& b) { return a.Ink.size() > b.Ink.size(); });
        for (std::size_t i = 0; i < parts.size(); i++) {
            if (parts[i].Box.IsEmpty() || !isSignatureSize(grid.ToPage(parts[i].Box)) ||
                !isScribble(parts[i], isAtSeal))
                continue;
            // Erased rings cut the strokes that cross them, so at a seal the pieces may lie twice
            // as far apart.
            const int maxGap = isAtSeal ? 2 * MaxGapInSignature : MaxGapInSignature;
            CSRect box = parts[i].Box;
            // The box grows as strokes join, so later parts are compared with the larger box, but
            // those already passed over are not tried again. A stroke that would make the whole
            // too large for a signature stays out and can still be tested by itself.
            for (std::size_t j = i + 1; j < parts.size(); j++) {
                CSRect near = parts[j].Box;
                near.InflateRect(maxGap, maxGap);
                CSRect both = box;
                both.UnionRect(parts[j].Box);
                if (parts[j].Box.IsEmpty() || !near.Intersects(box) || !isSignatureSize(grid.ToPage(both)))
                    continue;
                box = both;
                parts[j].Box = CSRect();
            }
            const CSRect rect = grid.ToPage(box);
            // The seal is passed by value because it is cut down to the common area. A signature
            // with more than three quarters of its area in a seal is dropped as a piece of that
            // seal.
            const bool isInSeal = std::ranges::any_of(result.Seals, [&rect](CSRect seal) {
                seal.IntersectRect(rect);
                return 4 * seal.Area() > 3 * rect.Area();
            });
            if (!isInSeal)
                result.Signatures.push_back(rect);
        }
    }

    static CPart takePart(CInkGrid& grid, const CPoint& start) {
        CPart part{{}, {start}};
        grid.Erase(start.X, start.Y);
        // The ink found so far serves as the queue of the search. It grows inside the loop, which
        // is why the loop uses an index and a copy of the place instead of references.
        for (std::size_t i = 0; i < part.Ink.size(); i++) {
            const CPoint place = part.Ink[i];
            part.Box.UnionRect(CSRect(place.X, place.Y, place.X + 1, place.Y + 1));
            // Looking two cells away joins strokes across one white cell.
            for (int y = place.Y - 2; y <= place.Y + 2; y++) {
                for (int x = place.X - 2; x <= place.X + 2; x++) {
                    if (grid.IsInked(x, y)) {
                        // Erased as soon as it is found, so that no cell gets into the part twice.
                        grid.Erase(x, y);
                        part.Ink.push_back({x, y});
                    }
                }
            }
        }
        return part;
    }

    // Lines that go up and down again and again, and few that are straight.
    static bool isScribble(const CPart& part, bool isAtSeal) {
        const CSRect& box = part.Box;
        std::vector<int> columns(box.Width());
        std::vector<char> cells(static_cast<std::size_t>(box.Area()));
        for (const CPoint& place : part.Ink) {
            columns[place.X - box.Left]++;
            cells[(place.Y - box.Top) * box.Width() + place.X - box.Left] = 1;
        }
        int strokesCount = 0; // in all rows
        int straightInk = 0;
        for (int y = 0; y < box.Height(); y++) {
            int run = 0;
            // Goes one column past the edge, so that a run that touches it is closed and counted
            // too.
            for (int x = 0; x <= box.Width(); x++) {
                if (x < box.Width() && cells[y * box.Width() + x] != 0) {
                    run++;
                    continue;
                }
                strokesCount += run > 0;
                // A run longer than a third of the width counts as straight, as does below a
                // column with ink in more than four fifths of the height. Ink may be counted in
                // both ways.
                straightInk += 3 * run > box.Width() ? run : 0;
                run = 0;
            }
        }
        for (int x = 0; x < box.Width(); x++)
            straightInk += 5 * columns[x] > 4 * box.Height() ? columns[x] : 0;
        const int ink = static_cast<int>(part.Ink.size());
        // A part 20 cells high needs 70 runs over all its rows, or 30 at a seal, where the erased
        // ring has taken some away. Straight ink has to stay below two fifths of all ink, and the
        // ink below half of the box.
        return 2 * strokesCount >= (isAtSeal ? 3 : 7) * box.Height() && 5 * straightInk < 2 * ink &&
            2 * ink < box.Area();
    }
};

}

CFoundMarks FindMarks(const CExtendedRleImage& image, const Image::IImage& blackWhite,
    const std::vector<Kst::CPtr<CRasterComponent>>& components, const std::vector<CCluster>& clusters, int textHeight,
    int resolution) {
    CMarksFinder finder(image, blackWhite, components, textHeight, resolution);
    // The order of the clusters has an effect: a signature is compared only with seals found up to
    // then.
    for (const CCluster& cluster : clusters)
        finder.Look(cluster);
    return finder.TakeResult();
}

}
