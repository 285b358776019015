#pragma once

#include <DebugInfoLogger.h>

namespace Folian {

// Judges one aspect of two competitors: instances of models, structures of tables, text columns ...
template <class TContext, class TPair> class CStructuresComparatorBase : private CDebugInfoLogger {
public:
    ~CStructuresComparatorBase() override = default;

    // Above 0 when the first of the pair is better, below 0 when the second is; 0 without preference.
    virtual int Compare(const TPair& pair) const = 0;

protected:
    explicit CStructuresComparatorBase(const TContext& context) : context(context) {}

    const TContext& GetContext() const { return context; }

private:
    const TContext context;
};

}
