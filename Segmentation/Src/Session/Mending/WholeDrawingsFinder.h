#pragma once

#include "Session/Mending/NewBlocks.h"
#include <Object.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// Drawings that hang together by their rules, as boxes with arrows between them and a plot in its frame, are found in
// pieces or not at all, for the rules may as well belong to the page. Here each becomes one block. Nothing in them was
// read as text, and there is more than rules.
class CWholeDrawingsFinder {
public:
    explicit CWholeDrawingsFinder(Scrivo::IPageObjects* pageObjects);
    ~CWholeDrawingsFinder();

    // Takes out the blocks that become a part of another one, and adds those of drawings that no block holds.
    void Complete(CFoundBlocks& blocks) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const int textHeight;

    Kst::CArray<CSRect> findOutlines() const;
    bool hasTextAround(const CFoundBlock& part) const;
    bool isDrawing(const CSRect& outline) const;
};

}
