/*
 * Checks when rows count as settled for a type of analyzer, by the mode of the stored interval and
 * the mask of types given with it.
 */
#include "Finders/TextColumns/Analysis/CutOffIntervalsManager.h"
#include <gtest/gtest.h>

using namespace Folian::TextColumnAnalysis;

TEST(CutOffIntervals, MatchByTheirMode) {
    struct CCase {
        TCutOffMode Mode;
        CShortInterval Rows; // 100 to 200 are settled for text
        bool IsCutOff;
    };
    // Ends are exclusive: rows from 200 on do not overlap 100 to 200, and an empty interval
    // overlaps nothing.
    for (const CCase& i : {CCase{COM_Equal, {100, 200}, true}, {COM_Equal, {101, 200}, false},
             {COM_Inside, {100, 200}, true}, {COM_Inside, {150, 199}, true}, {COM_Inside, {150, 201}, false},
             {COM_Overlap, {199, 300}, true}, {COM_Overlap, {200, 300}, false}, {COM_Overlap, {150, 150}, false}}) {
        CCutOffIntervalsManager manager;
        manager.AddCutOffInterval({100, 200}, i.Mode, 1u << AAT_Text);
        EXPECT_EQ(manager.IsCutOff(i.Rows, AAT_Text), i.IsCutOff) << i.Mode << " " << i.Rows.Begin;
        EXPECT_FALSE(manager.IsCutOff(i.Rows, AAT_Table));
        // A later interval counts when an earlier one does not match.
        manager.AddCutOffInterval({0, 1000}, COM_Inside, 1u << AAT_Text);
        // The rows in the cases lie within 0 to 1000, so only the empty ones stay uncut.
        EXPECT_EQ(manager.IsCutOff(i.Rows, AAT_Text), !i.Rows.IsEmpty());
    }
}
