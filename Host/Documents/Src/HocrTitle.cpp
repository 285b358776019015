#include "HocrTitle.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace Scrivo {

namespace {

constexpr std::string_view spaces = " \t\r\n";
constexpr std::string_view wordEnds = "; \t\r\n";

void skipSpaces(std::string_view& text) {
    text.remove_prefix(std::min(text.find_first_not_of(spaces), text.size()));
}

std::string_view takeQuotedValue(std::string_view& text) {
    text.remove_prefix(1);
    const std::string_view value = text.substr(0, text.find('"'));
    text.remove_prefix(std::min(value.size() + 1, text.size()));
    skipSpaces(text);
    return value;
}

template <class T> T parseNumber(std::string_view name, std::string_view value) {
    T number = 0;
    const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), number);
    if (error == std::errc::result_out_of_range)
        throw CReason{"value of \"" + std::string(name) + "\" out of range"};
    if (error != std::errc() || end != value.data() + value.size() || !std::isfinite(static_cast<double>(number)))
        throw CReason{"value of \"" + std::string(name) + "\" is no number"};
    return number;
}

}

std::string_view TakeToken(std::string_view& text, std::string_view ends) {
    skipSpaces(text);
    const std::string_view token = text.substr(0, text.find_first_of(ends));
    text.remove_prefix(token.size());
    skipSpaces(text);
    return token;
}

CTitle::CTitle(std::string_view text) {
    while (!text.empty()) {
        CProperty property{TakeToken(text, wordEnds), {}};
        const bool isPlain = !text.empty() && text.front() != '"' && text.front() != ';';
        if (property.Name == "image" && isPlain) { // may hold spaces
            const std::string_view name = TakeToken(text, ";");
            property.Values.push_back(name.substr(0, name.find_last_not_of(spaces) + 1));
        }
        while (!text.empty() && text.front() != ';')
            property.Values.push_back(text.front() == '"' ? takeQuotedValue(text) : TakeToken(text, wordEnds));
        text.remove_prefix(std::min<size_t>(1, text.size()));
        if (!property.Name.empty())
            properties.push_back(std::move(property));
    }
}

const std::vector<std::string_view>* CTitle::Find(std::string_view name) const {
    const std::vector<std::string_view>* found = nullptr;
    for (const CProperty& property : properties) {
        if (property.Name != name)
            continue;
        if (found != nullptr)
            throw CReason{"\"" + std::string(name) + "\" is given twice"};
        found = &property.Values;
    }
    return found;
}

const std::vector<std::string_view>* CTitle::findValues(std::string_view name, size_t count) const {
    const std::vector<std::string_view>* const values = Find(name);
    if (values != nullptr && values->size() != count)
        throw CReason{
            "\"" + std::string(name) + "\" needs " + std::to_string(count) + " value" + (count == 1 ? "" : "s")};
    return values;
}

std::optional<double> CTitle::FindNumber(std::string_view name) const {
    const auto* const values = findValues(name, 1);
    return values == nullptr ? std::nullopt : std::optional(parseNumber<double>(name, values->front()));
}

std::vector<double> CTitle::FindNumbers(std::string_view name) const {
    std::vector<double> numbers;
    if (const auto* const values = Find(name)) {
        for (const std::string_view value : *values)
            numbers.push_back(parseNumber<double>(name, value));
    }
    return numbers;
}

std::optional<int> CTitle::FindInteger(std::string_view name, int min, int max) const {
    const auto* const values = findValues(name, 1);
    if (values == nullptr)
        return std::nullopt;
    const int value = parseNumber<int>(name, values->front());
    if (value < min || max < value)
        throw CReason{"value of \"" + std::string(name) + "\" out of range"};
    return value;
}

std::vector<int> CTitle::GetIntegers(std::string_view name, size_t count) const {
    const auto* const values = findValues(name, count);
    if (values == nullptr)
        throw CReason{"\"" + std::string(name) + "\" is missing"};
    std::vector<int> numbers;
    for (const std::string_view value : *values)
        numbers.push_back(parseNumber<int>(name, value));
    return numbers;
}

Kst::CRect CTitle::GetBox() const {
    const auto* const values = findValues("bbox", 4);
    if (values == nullptr)
        throw CReason{"\"bbox\" is missing"};
    const auto parse = [](std::string_view value, double (*round)(double)) {
        const double number = round(parseNumber<double>("bbox", value));
        if (std::abs(number) > std::numeric_limits<int>::max())
            throw CReason{"value of \"bbox\" out of range"};
        return static_cast<int>(number);
    };
    return {parse((*values)[0], std::floor), parse((*values)[1], std::floor), parse((*values)[2], std::ceil),
        parse((*values)[3], std::ceil)};
}

}
