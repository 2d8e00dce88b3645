/*
 * Finds a command by profile and name and runs it. The constructor indexes the rows of the
 * window's own and the common families; run() then looks up the row, builds the Call, spreads a
 * packed first parameter and calls the handler. The index holds pointers into the families'
 * arrays, so these must outlive the table.
 */
#include "actions/CommandTable.h"

#include "actions/StatementsBehind.h"
#include "actions/common/CommonCommands.h"
#include "catalog/users/ActionLog.h"

#include <QLoggingCategory>
#include <QScopedValueRollback>

namespace {

Q_LOGGING_CATEGORY(commandLog, "suite.commands")

void unpack(Call& call, const Unpack& rule) {
    if (rule.most == 0 || !call.p1.contains(u',')) return;
    call.packed = rule.trims ? itemsOf(call.p1, u",") : commaItems(call.p1);
    // Read only for its exception: too few items end the command here. A rule with `most` above 0
    // therefore needs `least` of 1 or more.
    call.packed[rule.least - 1];
    const std::array parameters{&call.p1, &call.p2, &call.p3};
    // With twoOrThreePacked, "a,b" replaces p1 and p2 and leaves p3 as given; "a,b,c,d" replaces
    // all three, and "d" is found only in `packed`.
    const auto replaced = std::min<qsizetype>({rule.most, call.packed.size(), qsizetype(parameters.size())});
    for (qsizetype index = 0; index < replaced; ++index) *parameters[size_t(index)] = call.packed[index];
}

}  // namespace

CommandTable::CommandTable(const char* title, In profiles, std::vector<CommandFamily> own)
    : m_title(title), m_profiles(profiles), m_families(std::move(own)) {
    for (const CommandFamily& family : commonFamilies()) m_families.push_back(family);
    for (const CommandFamily& family : m_families) {
        for (const Command& command : family.commands) {
            const In known = In(unsigned(command.profiles) & unsigned(profiles));
            if (known == In::Nowhere) continue;
            const QString name = QString::fromLatin1(command.name);
            // Rows of one name may stand side by side if their profiles don't overlap within this
            // table, so find() has one candidate for a single profile.
            if (find(known, name)) throw std::logic_error(std::string("two rows for the command ") + command.name);
            m_commands.insert(name, &command);
        }
    }
}

const Command* CommandTable::find(In profile, const QString& name) const {
    for (auto [row, end] = m_commands.equal_range(name); row != end; ++row)
        if (overlap((*row)->profiles, profile)) return *row;
    return nullptr;
}

bool CommandTable::run(In profile, CommandWindow& window, const QString& name, const QString& p1, const QString& p2,
                       const QString& p3, QString& result) const {
    const Command* command = find(profile, name);
    if (!command) return false;
    Call call{window, window.FormInfo, p1, p2, p3, result};
    unpack(call, command->unpack);
    // ScriptRun compares this depth to tell a step's own command from one that another command
    // runs. The rollback also lowers it when the handler throws.
    const QScopedValueRollback running(runningCommands, runningCommands + 1);
    command->handler(call);
    return true;
}

void logUnknownCommand(CommandWindow& window, const QString& name) {
    qCWarning(commandLog).noquote()
        << QStringLiteral("unknown command %1 in %2 (%3)").arg(name, window.FormInfo.Name, nameOf(window.profile()));
    WriteActionLog(window.FormInfo, QStringLiteral("? ") + name);
}
