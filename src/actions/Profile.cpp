/*
 * Lists the single profiles with their names and definition types, and finds a profile's name in
 * that list. The array is static, so the span stays valid after the return.
 */
#include "actions/Profile.h"

std::span<const ProfileName> profileNames() {
    static constexpr ProfileName names[] = {
        {In::Document, "document", 11},
        {In::Document2, "document2", 19},
        {In::QuickSale, "quicksale", 27},
        {In::List, "list", 6},
        {In::List2, "list2", 15},
        {In::TabbedList, "tabbedlist", 23},
        {In::Chart, "chart", 24},
        {In::Entry, "entry", 0},
        {In::Picture, "picture", 28},
        {In::Entry2, "entry2", -1},
        {In::TabbedEntry, "tabbedentry", 22},
        {In::Browser, "browser", 9},
        {In::Picker, "picker", 26},
        {In::Tree, "tree", 3},
        {In::Objects, "objects", 4},
        {In::Select, "select", 10},
        {In::Search, "search", 8},
        {In::Reconcile, "reconcile", 13},
        {In::Voucher, "voucher", -1},
        {In::Main, "main", -1},
        {In::Companies, "companies", -1},
        {In::Library, "library", -1},
    };
    return names;
}

QString nameOf(In profile) {
    // Compares for equality, not overlap: a combination such as In::Lists has no row and gets an
    // empty name, as would a new profile without a row here.
    for (const ProfileName& row : profileNames())
        if (row.profile == profile) return QString::fromLatin1(row.name);
    return {};
}
