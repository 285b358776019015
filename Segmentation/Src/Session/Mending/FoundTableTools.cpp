#include "Session/Mending/FoundTableTools.h"

#include "FoundLayout/FoundTableBlock.h"
#include <Region.h>

namespace Folian {

namespace {

bool isRule(const CSplitPoint& split) {
    return (split.GetPartKinds() & (SPK_BlackSeparator | SPK_DottedSeparator)) != 0;
}

}

bool HasVertRules(const CFoundTableBlock& table) {
    for (int i = 0; i < table.GetVertSplitsCount(); i++) {
        if (isRule(*table.GetVertSplit(i)))
            return true;
    }
    return false;
}

bool HasRules(const CFoundTableBlock& table) {
    for (int i = 0; i < table.GetHorzSplitsCount(); i++) {
        if (isRule(*table.GetHorzSplit(i)))
            return true;
    }
    return HasVertRules(table);
}

Kst::CArray<CSRect> GetColumns(const CFoundTableBlock& table) {
    Kst::CArray<CSRect> columns;
    CSRect column = table.GetRect();
    for (int i = 0; i < table.GetVertSplitsCount(); i++) {
        column.Right = static_cast<short>(table.GetVertSplitPosition(i));
        columns.Add(column);
        column.Left = column.Right;
    }
    column.Right = table.GetRect().Right;
    columns.Add(column);
    return columns;
}

}
