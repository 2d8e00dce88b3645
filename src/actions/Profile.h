// The profiles of windows. A command's row says in which of them it is known; the definition's Type chooses one.
#pragma once

#include <QString>

#include <span>

// clang-format off
enum class In : unsigned {
    Nowhere = 0,
    Document = 1 << 0, Document2 = 1 << 1, QuickSale = 1 << 2,
    List = 1 << 3, List2 = 1 << 4, TabbedList = 1 << 5, Chart = 1 << 6,
    Entry = 1 << 7, Picture = 1 << 8, Entry2 = 1 << 9, TabbedEntry = 1 << 10,
    Browser = 1 << 11, Picker = 1 << 12, Tree = 1 << 13,
    Objects = 1 << 14, Select = 1 << 15, Search = 1 << 16,
    Reconcile = 1 << 17, Voucher = 1 << 18, Main = 1 << 19, Companies = 1 << 21,
    Library = 1 << 20,  // answers what a window doesn't know

    FullDocuments = Document | Document2, Documents = FullDocuments | QuickSale,
    PlainLists = List | List2, Lists = PlainLists | TabbedList,  // plain: without tabs
    PlainEntries = Entry | Picture | Entry2, Entries = PlainEntries | TabbedEntry,
};
// clang-format on

constexpr In operator|(In a, In b) {
    return In(unsigned(a) | unsigned(b));
}
constexpr bool overlap(In a, In b) {
    return (unsigned(a) & unsigned(b)) != 0;
}

struct ProfileName {
    In profile;
    const char* name;  // as lists of commands and cases write it
    int type;          // the first Objects.Type whose definitions open in such a window; -1: none do
};
std::span<const ProfileName> profileNames();
QString nameOf(In profile);
