/*
 * Gathers the form tables, then the shell's and the library's, as pointers to tables that must
 * outlive the list.
 */
#include "app/CommandTables.h"

#include "actions/library/Library.h"
#include "forms/FormKinds.h"
#include "shell/ShellCommands.h"

std::vector<const CommandTable*> allCommandTables() {
    std::vector<const CommandTable*> tables = formCommandTables();
    tables.push_back(&shellCommands());
    tables.push_back(&libraryCommands());
    return tables;
}
