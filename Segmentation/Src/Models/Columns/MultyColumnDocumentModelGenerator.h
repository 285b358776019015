#pragma once

#include "Models/Framework/DocumentModelGenerator.h"

namespace Folian {

class CBoundedColumnsReader;
class CColumnsSearch;

// Reads an area as 2 to 8 text columns side by side, with objects that interrupt them and text above and below. It tries
// three ways: the blocks of the page in columns of equal width, white ways traced through the page, and gaps near the
// boundaries of equal columns. A good result of one way spares the next ones.
class CMultyColumnDocumentModelGenerator : public CDocumentModelGenerator {
public:
    CMultyColumnDocumentModelGenerator();
    ~CMultyColumnDocumentModelGenerator() override;

    bool IsEqual(const CDocumentModelGenerator& other) const override;

protected:
    void DoPrepare() override;
    Kst::CPtr<CDocumentModelInstance> DoGenerateNextInstance() override;
    CQuality DoGetNextInstanceUpperQuality() const override;

private:
    enum TStage { S_ColumnCounts, S_EvenColumns, S_TracedColumns, S_BoundedColumns };

    Kst::CPtrOwner<CColumnsSearch> search;
    Kst::CPtrOwner<CBoundedColumnsReader> boundedColumnsReader;
    TStage stage = S_ColumnCounts;
    int columnsCount = 0; // the next to be tried in this stage
    bool isGoodInstanceFound = false;

    template <class TRead> Kst::CPtr<CDocumentModelInstance> readNextCount(unsigned& counts, const TRead& read);
};

}
