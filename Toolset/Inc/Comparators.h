#pragma once

#include <algorithm>
#include <Array.h>

namespace Folian {

// Functions that say which of two candidates is better, each by one aspect. A family of them is one table; the choice
// between two candidates and the ranking of many both read it:
//
//     using CColumnsComparison = CComparison<CColumnContext, CColumnsPair>;
//     int CompareByWidth(const CColumnsComparison& comparison);
//     int CompareByRows(const CColumnsComparison& comparison, TRowsMode mode);
//
//     constexpr CComparatorRow<CColumnContext, CColumnsPair> Comparators[] = {
//         {u"DiffByWidth", nullptr, Vote<CompareByWidth>},
//         {u"DiffByEmptyRow", u"ByEmptyRowsPenalty(EmptyRow)", Vote<CompareByRows, RM_EmptyRow>},
//     };
template <class TContext, class TPair> struct CComparison {
    const TContext& Context; // what is known besides the pair
    const TPair& Pair;
};

template <class TContext, class TPair> struct CComparatorRow {
    const char16_t* PairFeature; // what the choice between two calls it, or null
    const char16_t* PenaltyFeature; // what the ranking of many calls it, or null
    char (*Vote)(const CComparison<TContext, TPair>&); // -100 to 100, above 0 for the first of the pair
};

constexpr int MaxVote = 100;

// What a row holds: the comparator with its mode, its result cut to the range of votes.
template <auto Compare, auto... Mode>
constexpr auto Vote = [](const auto& comparison) -> char {
    return static_cast<char>(std::clamp<int>(Compare(comparison, Mode...), -MaxVote, MaxVote));
};

// Puts `count` candidates in their order: vote(i, j) is above 0 when the i-th is better than the j-th. The best one has
// no penalty, each of the others that of the one before it and the vote between the two. Asks no pair twice.
template <class TVote> Kst::CArray<int> CalculatePenalties(int count, TVote vote) {
    constexpr int Unknown = MaxVote + 1;
    Kst::CArray<int> votes; // a row for each first candidate
    votes.SetSize(count * count);
    std::fill(votes.begin(), votes.end(), Unknown);
    const auto getVote = [&](int first, int second) {
        int& known = votes[first * count + second];
        if (known == Unknown) {
            known = vote(first, second);
            votes[second * count + first] = -known;
        }
        return known;
    };

    Kst::CArray<int> order;
    for (int i = 0; i < count; i++) {
        int position = i;
        while (position > 0 && getVote(i, order[position - 1]) > 0)
            position--;
        order.InsertAt(i, position);
    }

    Kst::CArray<int> penalties;
    penalties.SetSize(count);
    for (int i = 1; i < count; i++)
        penalties[order[i]] = penalties[order[i - 1]] + getVote(order[i - 1], order[i]);
    return penalties;
}

}
