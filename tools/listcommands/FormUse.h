// Which files of data/forms name a command: a form by its name, a part that several forms include as NAME.part.
#pragma once

#include "actions/CommandTable.h"

#include <QSet>

class FormUse {
public:
    explicit FormUse(const std::vector<const CommandTable*>& tables);

    QString filesOf(const Command& command) const;  // with commas between them

private:
    QHash<const Command*, QSet<QString>> m_files;
};
