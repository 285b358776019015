#pragma once

#include <PageInfo.h>

namespace Folian {

// The page information as the page builder fills it.
class CPageInfo final : public Scrivo::IPageInfo {
public:
    TLanguageKind LanguageKind = {};
    int PageKind = 0;
    bool HasTrustedSeparators = false;
    bool HasVerticalText = false;
    bool IsClean = false;

    TLanguageKind GetLanguageKind() const override { return LanguageKind; }
    int GetPageKind() const override { return PageKind; }
    bool AreSeparatorsTrusted() const override { return HasTrustedSeparators; }
    bool IsVerticalTextPage() const override { return HasVerticalText; }
    bool IsCleanPage() const override { return IsClean; }

    void Serialize(Kst::CArchive& archive) override;
};

}
