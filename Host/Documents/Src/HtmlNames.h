#pragma once

#include <string>

namespace Scrivo {

// The names that HTML has for characters, as `&mdash;`, in the form of entity declarations.
std::string DeclareHtmlNames();

}
