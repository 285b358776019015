// Preloaded into the program, makes the analysis tell which readings compete for the page and its areas. `readings` uses it.

#include <Setup.h>

namespace {

const bool isReady = [] {
    Kst::CSetup<bool>(u"Folian.Segmentation\\Trace", u"Readings", false).SetValue(true);
    return true;
}();

}
