#pragma once

#include <DebugInfoLogger.h>
#include <Object.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundLayout;
class IPageServicesSession;

// Some text looks like a table as long as one sees nothing else of the page. This makes text of it again: lists that
// stand side by side, as at the foot of a web page, become a block each.
class CFalseTablesMender : private CDebugInfoLogger {
public:
    explicit CFalseTablesMender(Scrivo::IPageObjects* pageObjects);
    ~CFalseTablesMender() override;

    void Mend(CFoundLayout& foundLayout) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IPageServicesSession> pageServices;
};

}
