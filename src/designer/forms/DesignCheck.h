// What is probably wrong with a definition, found before it is saved: at work an unknown command does nothing,
// silently.
#pragma once

#include "actions/CommandTable.h"
#include "admin/definitions/Design.h"
#include "toolkit/table/ZyColumn.h"

// The commands that the scripts of one definition can call: those of its kind of window, then the library's.
class Vocabulary {
public:
    Vocabulary(const std::vector<const CommandTable*>& tables, const Design& design);

    std::vector<const Command*> commands() const;  // by name
    QStringList problems(const TEvents& event) const;

private:
    const Command* find(In profile, const QString& name) const;
    void check(In profile, const QString& name, const QString& parameter, QStringList& found) const;
    void checkScript(In profile, const QString& script, QStringList& found) const;

    std::vector<const CommandTable*> m_tables;
    In m_profile;
};

In profileOf(int type, const QString& name);  // profile of the window that shows such a definition
TEvents eventOf(const TDualList& record, const QString& column);
bool takesScript(const QString& command);  // the command's first parameter is a script: "Name#parameters#…"
QString stepByLine(const QString& script);

QStringList designProblems(const Design& design, const Vocabulary& vocabulary);  // each with its place
