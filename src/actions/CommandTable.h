// The commands of one kind of window by profile and name, made from its families and those that kinds share.
#pragma once

#include "actions/Command.h"

#include <QHash>

#include <vector>

class CommandTable {
public:
    // Takes the rows of `own` and of actions/common/ for these profiles. A name twice for one profile throws.
    CommandTable(const char* title, In profiles, std::vector<CommandFamily> own);

    // False: the window's profile doesn't know the name.
    bool run(In profile, CommandWindow& window, const QString& name, const QString& p1, const QString& p2,
             const QString& p3, QString& result) const;
    const Command* find(In profile, const QString& name) const;

    const char* title() const { return m_title; }
    In profiles() const { return m_profiles; }
    const std::vector<CommandFamily>& families() const { return m_families; }

private:
    const char* m_title;
    In m_profiles;
    std::vector<CommandFamily> m_families;
    QMultiHash<QString, const Command*> m_commands;
};

// A name that nobody knows does nothing; it is one line in the developer's log (category "suite.commands").
void logUnknownCommand(CommandWindow& window, const QString& name);
