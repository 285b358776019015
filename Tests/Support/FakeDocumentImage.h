#pragma once

#include <TextLayer.h>

namespace Support {

// An image of the source document.
class CFakeDocumentImage final : public Sidelo::IDocumentImage {
public:
    explicit CFakeDocumentImage(const Kst::CRect& rect = {}, int order = 0) : rect(rect), order(order) {}

    unsigned GetNumber() const override { return 0; }
    void GetRect(Kst::CRect& out) const override { out = rect; }
    int GetOrder() const override { return order; }
    bool IsBackground() const override { return false; }

private:
    const Kst::CRect rect;
    const int order;
};

}
