#pragma once

#include <Object.h>

namespace Folian {

class CTableStructure;

// Asked after every structure that a table analysis generates.
class ITableAnalysisStopper : public Kst::CFastObject {
public:
    virtual void OnStructureGenerated(const CTableStructure& structure) = 0;
    virtual bool IsStopRequested() const = 0;
};

// Lets the analysis generate everything.
class CDefaultTableAnalysisStopper : public ITableAnalysisStopper {
public:
    void OnStructureGenerated(const CTableStructure&) override {}
    bool IsStopRequested() const override { return false; }
};

}
