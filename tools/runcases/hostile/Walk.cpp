/*
 * Turns one case with a walk line into a case per command, and finds the command again when such a
 * case runs. Both directions go through commandsOf, and the text "profile command" in the line's
 * rest is all that passes between them.
 */
#include "Walk.h"

#include "app/CommandTables.h"

namespace {

// Both the command and its table must overlap the profile. An unknown name throws, so a misspelt
// profile can't pass as a walk without commands.
std::vector<const Command*> commandsOf(const QString& profile) {
    const auto named =
        std::ranges::find_if(profileNames(), [&](const ProfileName& row) { return profile == row.name; });
    if (named == profileNames().end()) throw CaseFailure("there is no profile " + profile);
    std::vector<const Command*> commands;
    for (const CommandTable* table : allCommandTables())
        for (const CommandFamily& family : table->families())
            for (const Command& command : family.commands)
                if (overlap(command.profiles, named->profile) && overlap(table->profiles(), named->profile))
                    commands.push_back(&command);
    return commands;
}

}  // namespace

std::vector<Case> casesOfWalk(const Case& source, const QString& profile) {
    // Only the first walk line is expanded; a later one is copied as it stands.
    const auto walk = std::ranges::find(source.lines, u"walk"_qs, &CaseLine::word);
    if (walk == source.lines.end()) return {source};
    const QString walked = walk->rest.isEmpty() ? profile : walk->rest;
    std::vector<Case> cases;
    for (const Command* command : commandsOf(walked)) {
        Case& one = cases.emplace_back(source);
        one.title += u": "_qs + command->name + u'.';
        one.lines[size_t(walk - source.lines.begin())].rest = walked + u' ' + command->name;
    }
    return cases;
}

const Command& walkedCommand(const CaseLine& line) {
    const std::vector<const Command*> commands = commandsOf(line.rest.section(u' ', 0, 0));
    // The line must be one that casesOfWalk has filled in, since the result of the search is used
    // without a test for the end. The profile ends at the first blank and the rest is the
    // command's name, which may have blanks itself.
    return **std::ranges::find_if(commands, [&](auto* command) { return line.rest.section(u' ', 1) == command->name; });
}
