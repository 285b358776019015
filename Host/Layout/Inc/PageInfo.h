#pragma once

#include <Object.h>

enum TLanguageKind : int; // LanguageKind.h

namespace Scrivo {

// What was known about a page before its analysis. Created as "Scrivo.PageInfo" with all values 0 and false, copied
// with Kst::CopyObject; the information of a page comes with the page.
class IPageInfo : public virtual Kst::IObject {
public:
    virtual TLanguageKind GetLanguageKind() const = 0;

    // `TPageInfoKind`, not the kind that the page objects answer.
    virtual int GetPageKind() const = 0;

    virtual bool AreSeparatorsTrusted() const = 0;
    virtual bool IsVerticalTextPage() const = 0;
    virtual bool IsCleanPage() const = 0;
};

}
