#include <PunctuationChar.h>

#include <algorithm>
#include <iterator>

namespace Folian {

namespace {

struct CCharRange {
    char16_t First;
    char16_t Last;
};

constexpr CCharRange PunctuationRanges[] = {
    {u'!', u'"'}, {u'\'', u'\''}, {u',', u'.'}, {u'?', u'?'}, {u'^', u'`'},
    {0x00A1, 0x00A1}, // inverted exclamation mark
    {0x00B2, 0x00B4}, // raised 2 and 3, acute accent
    {0x00B7, 0x00B7}, // middle dot
    {0x00B9, 0x00BA}, // raised 1, masculine ordinal
    {0x00BF, 0x00BF}, // inverted question mark
    {0x2010, 0x2015}, // dashes
    {0x2018, 0x201F}, // quotation marks
    {0x2022, 0x2022}, // bullet
    {0x2024, 0x2027}, // leaders and hyphenation point
    {0x2032, 0x2037}, // primes
    {0x203E, 0x203E}, // overline
    {0x2043, 0x2043}, // hyphen bullet
    {0x3002, 0x3002}, // ideographic full stop
};

}

bool IsPunctuationChar(char16_t character) {
    return std::any_of(std::begin(PunctuationRanges), std::end(PunctuationRanges),
        [&](const CCharRange& range) { return range.First <= character && character <= range.Last; });
}

}
