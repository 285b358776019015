#pragma once

#include "Finders/Marks/HandwrittenText.h"
#include <AbstractObjectBuilder.h>

namespace Folian {

// Merges the handwriting around the word candidates into them. The second pass reaches farther.
class CHandwrittenTextBuilder : public CAbstractObjectBuilder<CHandwrittenText> {
public:
    CHandwrittenTextBuilder(int textHeight, bool areRegionsLinked, bool isSecondPass)
        : textHeight(textHeight), areRegionsLinked(areRegionsLinked), isSecondPass(isSecondPass) {}

protected:
    void SortObjects(Kst::CList<CHandwrittenText>& list) override;
    bool CanStartMerging(const CHandwrittenText& text) const override { return text.IsWordCandidate; }
    bool TryMerge(CHandwrittenText& text, CHandwrittenText* other) override;
    bool CanFollow(const CHandwrittenText& text, const CHandwrittenText& next) const override;
    bool CanPrecede(const CHandwrittenText& text, const CHandwrittenText& previous) const override;

private:
    const int textHeight;
    const bool areRegionsLinked;
    const bool isSecondPass;

    int getMaxVertGap() const { return isSecondPass ? textHeight / 4 : 1; }
    int getMaxHorzGap(const CSRect& a, const CSRect& b) const;
};

}
