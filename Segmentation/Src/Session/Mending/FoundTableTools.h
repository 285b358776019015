#pragma once

#include <Array.h>
#include <Rect.h>

namespace Folian {

class CFoundTableBlock;

// Between its cells.
bool HasVertRules(const CFoundTableBlock& table);
bool HasRules(const CFoundTableBlock& table);

// From left to right.
Kst::CArray<CSRect> GetColumns(const CFoundTableBlock& table);

}
