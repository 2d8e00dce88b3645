// What a typed text is compared with. A search has three steps: rows that have the text as an abbreviation; only
// without any, rows that hold it in a name; and only without those, names that are the same but for blanks and marks of
// vowels. Words joined by "+" must all be found. Letter forms, the half-space and the script of digits are the
// database's business.
#pragma once

#include "actions/engines/codes/CodedTable.h"

struct SearchRules {
    int abbreviations = 7;                // Mokhafaf, Mokhafaf1 … that take part
    bool goodsHaveOwnOption = true;       // SearchInMaterial says whether their names match from the start
    bool firstAbbreviationSeeks = false;  // in the first step of an opening text, Mokhafaf matches from its start
};

struct SearchSteps {  // conditions; empty for a text without a word
    QString exact, pattern, bare;
};

SearchSteps openingSearch(const CodedTable& table, const SearchRules& rules, const QString& text);  // names
SearchSteps lineSearch(const CodedTable& table, const SearchRules& rules, const QString& text);     // also codes
QString contactSearch(const CodedTable& table, const QString& text);  // telephones, address and the free texts

QString startsWithCondition(const QString& column, const QString& text);
QString containsCondition(const QString& column, const QString& text);
