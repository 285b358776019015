#pragma once

#include <optional>
#include <Rect.h>
#include <string>
#include <string_view>
#include <vector>

namespace Scrivo {

// Why a document is refused. The reader adds the place.
struct CReason {
    std::string Text;
};

// Takes the text before the first of the characters `ends` from the front, white space around it too.
std::string_view TakeToken(std::string_view& text, std::string_view ends = " \t\r\n");

// The properties in a title: `name value value; name "a value"; ...`. Faults in those that are asked for throw a
// CReason.
class CTitle {
public:
    explicit CTitle(std::string_view text);

    // The values of a property; null without the property.
    const std::vector<std::string_view>* Find(std::string_view name) const;

    // The one value of a property within its limits, if it is there.
    std::optional<int> FindInteger(std::string_view name, int min, int max) const;
    std::optional<double> FindNumber(std::string_view name) const;
    // All values of a property; none without it.
    std::vector<double> FindNumbers(std::string_view name) const;

    // All values of a property that must be there.
    std::vector<int> GetIntegers(std::string_view name, size_t count) const;
    // The box, which may have decimals, in whole pixels around it.
    Kst::CRect GetBox() const;

private:
    struct CProperty {
        std::string_view Name;
        std::vector<std::string_view> Values;
    };
    std::vector<CProperty> properties;

    const std::vector<std::string_view>* findValues(std::string_view name, size_t count) const;
};

}
