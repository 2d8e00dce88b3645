// What the writers of a form's parts share: its number and texts, the fields it has, and the rules for settings that
// are written as "Column = value".
#pragma once

#include "../TableWriter.h"
#include "Macros.h"

#include <set>

using Names = std::set<QString, CaseInsensitiveLess>;
using NamePlaces = std::map<QString, Place, CaseInsensitiveLess>;

struct FormContext {
    int id;
    QString name;  // of the form or report; the line at fault may stand in another one that it is like
    Macros macros;
    const Names& options;     // of the company
    const Names& accounts;    // the values of its default accounts
    NamePlaces& wantedForms;  // that menus and buttons open

    Names headerColumns{}, gridColumns{};  // of the tables behind the form; empty: not checked
    Names headerFields{}, gridFields{};

    void applySettings(const TableWriter& table, const std::vector<SourceLine>& lines, ColumnValues& values);
    void applySetting(const TableWriter& table, const QString& column, const SourceLine& value, ColumnValues& values);
    void checkOptions(const QString& text, const Place& place) const;   // every [Name] in it
    void checkAccounts(const QString& text, const Place& place) const;  // none that a setting names
};

bool isOptionOrValue(const Names& options, const QString& name);  // "[name]"
QString cutBehind(QString& line, const QString& mark);            // takes what stands behind the mark off the line
QStringList captionsOf(const QString& text, const Place& place);  // Persian | English | Arabic
