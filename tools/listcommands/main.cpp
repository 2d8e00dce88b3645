// Prints the commands that the program knows.
//     listcommands               a line a command and profile: profile, name, parameters, effect, shipped forms,
//                                with tabs between them
//     listcommands --markdown    the same by family, as doc/commands.md has it
#include "FormUse.h"
#include "app/CommandTables.h"

#include <cstdio>
#include <cstring>

namespace {

// A profile is named only if both the command and its table apply to it. The list can be empty,
// and then neither way of printing shows the command.
QStringList profilesOf(const Command& command, const CommandTable& table) {
    QStringList names;
    for (const ProfileName& row : profileNames())
        if (overlap(row.profile, command.profiles) && overlap(row.profile, table.profiles())) names << row.name;
    return names;
}

// A command with three profiles gets three lines that differ only in the first column. The loops
// go by reference, since filesOf knows a command by its address.
void printLines(const CommandTable& table, const FormUse& use) {
    for (const CommandFamily& family : table.families())
        for (const Command& command : family.commands)
            for (const QString& profile : profilesOf(command, table))
                std::printf("%s\t%s\t%s\t%s\t%s\n", qPrintable(profile), command.name, command.parameters,
                            command.effect, qPrintable(use.filesOf(command)));
}

// In a Markdown table "|" would end the cell, "*" could begin emphasis and "<" an HTML tag.
QByteArray cell(const char* text) {
    return QByteArray(text).replace("|", "\\|").replace("*", "\\*").replace("<", "&lt;");
}

void printChapter(const CommandTable& table, const FormUse& use) {
    std::printf("\n## %s\n", table.title());
    for (const CommandFamily& family : table.families()) {
        // The heading waits for the first command that has a profile, so a family without one
        // leaves no empty table behind.
        bool titled = false;
        for (const Command& command : family.commands) {
            const QStringList profiles = profilesOf(command, table);
            if (profiles.isEmpty()) continue;
            // exchange returns the old value: false the first time, which prints the heading, and
            // true from then on.
            if (!std::exchange(titled, true))
                std::printf(
                    "\n### %s\n\n| Command | In | Parameters | Effect | Shipped forms |\n|---|---|---|---|---|\n",
                    family.title);
            // The name stands between backticks and isn't escaped. The arrays that cell() returns
            // live until printf is done, so their constData() may be passed.
            std::printf("| `%s` | %s | %s%s | %s | %s |\n", command.name, qPrintable(profiles.join(u", ")),
                        cell(command.parameters).constData(), command.unpack.most > 0 ? " ¹" : "",
                        cell(command.effect).constData(), qPrintable(use.filesOf(command)));
        }
    }
}

}  // namespace

int main(int argc, char** argv) {
    // Any other first argument, or none, gives the plain lines.
    const bool markdown = argc > 1 && std::strcmp(argv[1], "--markdown") == 0;
    if (markdown) {
        std::puts(
            "# Commands\n\nWritten by `listcommands --markdown`. A script is `Name#first;second;third#Name#…#`; a name "
            "that the window doesn't know\n"
            "goes to the function library. \";\" stands between parameters, \",\" between the items of one, [ ] round "
            "what may be missing.\n"
            "¹ marks commands whose parameters may also stand together in the first one, with commas between them.\n\n"
            "The last column names the files of `data/forms` that use the command; no shipped form uses one without any: those are\n"
            "for forms that a shop makes itself.\n\n"
            "In the sources a command is a row of its family, and each heading below is a family. A new family is a file, and two\n"
            "lines where the families of its windows are listed, its declaration and its heading: `forms/KIND/commands/Commands.cpp`,\n"
            "for several kinds of windows `actions/common/CommonCommands.cpp`, for all `actions/library/Library.cpp`.");
    }
    const std::vector<const CommandTable*> tables = allCommandTables();
    // Reads all forms once, before the first table is printed, and then serves every table.
    const FormUse use(tables);
    // Both functions take the same parameters, so the choice between them fits into the call. The
    // chapters follow the order of allCommandTables.
    for (const CommandTable* table : tables) (markdown ? printChapter : printLines)(*table, use);
}
