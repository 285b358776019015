#include <Classification.h>

namespace Folian {

const Kst::CUnicodeString& CClassificationTargets::GetName(int index) const {
    Kst::Check(index >= 0 && index < names.Size());
    return names[index];
}

int CClassificationTargets::Find(const Kst::CUnicodeString& name) const {
    for (int i = 0; i < names.Size(); i++) {
        if (names[i].CompareNoCase(name) == 0)
            return i;
    }
    return -1;
}

}

namespace Kst {

CUnicodeString UnicodeStr(Folian::TPairClassificationTarget target) {
    switch (target) {
    case Folian::PCT_FirstBetter:
        return u"FirstBetter";
    case Folian::PCT_SecondBetter:
        return u"SecondBetter";
    }
    GenerateInternalError(std::source_location::current());
}

CUnicodeString UnicodeStr(Folian::TPageObject object) {
    Check(object == Folian::PO_Handwriting);
    return u"Handwriting";
}

}
