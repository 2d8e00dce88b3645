// All columns that hold codes of accounts, goods, stores and the like: in documents, registers, settings, users. Moving
// and deleting a code, or putting others below it, rely on this list; a test compares it with the tables. Archives
// aren't in it, since they keep the codes of their day.
#pragma once

#include <QSet>
#include <QString>

#include <vector>

struct CodePlace {
    enum Moves { WithEntries, WithRow, WithBoth };  // the code's own row. Both: it says where the next entries go
    // Keeps: a code that stands here can't be deleted. The others: what becomes of the row or the cell.
    enum Deletion { Keeps, Goes, Empties, Stays };

    QString table;  // SQL name; a table of the main catalog has the catalog in front
    QString column;
    QString name;       // column with the code's name; "": no such column
    QString condition;  // SQL: in other rows the column means something else
    Moves moves = WithEntries;
    Deletion deletion = Keeps;
    bool takesEntries = false;  // later documents are booked on the code
    bool beginsText = false;    // more text follows the code and a colon: "103002:17"

    QString where(const QString& code) const;
    QString changeTo(const QString& code) const;  // "column=..." in an Update
};

enum class CodeUse { None, Entries, Program };  // the program: settings, users and forms

class CodePlaces {
public:
    explicit CodePlaces(const QString& codedTable);  // "Subject"

    const std::vector<CodePlace>& all() const { return m_places; }  // places whose tables these books have
    CodeUse useOf(const QString& code) const;                       // reasons against deleting the code
    QSet<QString> used() const;                                     // codes that can't be deleted
    bool awaitsEntries(const QString& code) const;  // settings, users or forms book on it, so nothing may hang below it
    bool isInForms(const QString& code) const { return m_inForms.contains(code); }  // a move doesn't change forms

private:
    std::vector<CodePlace> m_places;
    QSet<QString> m_inForms;
};
