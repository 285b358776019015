#pragma once

#include <string>
#include <string_view>

namespace Scrivo {

// A document in UTF-8, whatever encoding it declares. Text that does not fit its encoding throws a CReason.
std::string ConvertToUtf8(std::string_view document);

}
