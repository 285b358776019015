#pragma once

#include <Object.h>

// What the host knows about the language of a page: 0..14. 4 to 6 are Chinese, Japanese and Korean, 8 and 9 are
// written from right to left.
enum TLanguageKind : int {};

namespace Scrivo {

// What was known about a page before its analysis. Created as "Scrivo.PageInfo" with all values 0 and false, copied
// with Kst::CopyObject; the information of a page comes with the page.
class IPageInfo : public virtual Kst::IObject {
public:
    virtual TLanguageKind GetLanguageKind() const = 0;

    // 2: a digital page whose words come from its text layer. Not the kind that the page objects answer.
    virtual int GetPageKind() const = 0;

    virtual bool AreSeparatorsTrusted() const = 0;
    virtual bool IsVerticalTextPage() const = 0;
    virtual bool IsCleanPage() const = 0;
};

}
