#pragma once

namespace Folian {

// The common base of the classes that do the work of an analysis: finders, extractors, calculators, generators. They
// keep references to what they work on and are never copied. Nothing is logged.
class CDebugInfoLogger {
public:
    CDebugInfoLogger(const CDebugInfoLogger&) = delete;
    CDebugInfoLogger& operator=(const CDebugInfoLogger&) = delete;

protected:
    CDebugInfoLogger() = default;
    virtual ~CDebugInfoLogger() = default;
};

}
