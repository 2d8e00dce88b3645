// Every command that the starter definitions name is known to their window or to the library.
#include "app/CommandTables.h"
#include "catalog/formulas/Scripts.h"
#include "designer/forms/DesignCheck.h"
#include "support/OpenCompany.h"
#include "toolkit/values/Texts.h"

#include <gtest/gtest.h>

namespace {

class Names {
public:
    QStringList unknown;
    // Counts the names looked up, nested ones included, so that the test can tell a clean result
    // from one where nothing was read.
    int seen = 0;

    // The words of the runners and of the start menu are no commands.
    void check(In profile, const QString& where, const QString& name, const QString& p1) {
        static const QStringList runnerWords{"",      "reference", "ShowWait", "CloseWait",
                                             "Where", "Path",      "Selected", "ShowArz"};
        // The empty word is in the list, so an event without a command is passed over and not
        // counted.
        if (runnerWords.contains(name.trimmed(), Qt::CaseInsensitive)) return;
        ++seen;
        const bool isOwn = isKnown(profile, name);
        // A name is sought among the window's own commands first and then in the library; it is
        // unknown only if both lack it.
        if (!isOwn && !isKnown(In::Library, name)) unknown << where + ": " + name;
        const In inner = isOwn ? profile : In::Library;  // the library's runner passes the window's commands by
        // Such a command carries a script in p1, whose steps are checked in turn, to any depth.
        // The part of a step's parameters before the first semicolon becomes its own p1: of
        // "A;B;C" that is "A".
        if (name.startsWith(u"Functions"))
            for (const ScriptStep& step : ParseActionScript(p1))
                check(inner, where, step.name, step.params.section(u';', 0, 0));
        // Outside the main window, p1 of Execute is split into assignments instead, and a step's
        // parameters are passed on whole.
        if (name == u"Execute" && profile != In::Main)
            for (const ScriptStep& step : SplitAssignments(p1)) check(inner, where, step.name, step.params);
    }

    // Expects beside each event column one with P1 added, as MenuEventP1 beside MenuEvent. The
    // object joined to the row decides in which profile the name is sought.
    void checkEvents(const char* table, const QStringList& events) {
        for (const QString& event : events) {
            TZyQuery rows = mainQuery();
            rows.ExecSQL(
                sql("Select O.Name,O.Type,E.%i Event,E.%i P1 From %i E Join Objects O On O.ObjectID=E.ObjectID Where "
                    "O.Model=1 And O.Type<>0",
                    event, event + "P1", table));
            for (; !rows.atEnd(); rows.next())
                check(profileOf(rows.integer(u"Type"), rows.text(u"Name")), rows.text(u"Name"), rows.text(u"Event"),
                      rows.text(u"P1"));
        }
    }

private:
    static bool isKnown(In profile, const QString& name) {
        // One table is enough, if it serves the profile and finds the name for it.
        return std::ranges::any_of(allCommandTables(), [&](const CommandTable* table) {
            return overlap(table->profiles(), profile) && table->find(profile, name);
        });
    }
};

}  // namespace

TEST(StarterDefinitions, NameOnlyCommandsThatExist) {
    OpenCompany company;
    Names names;
    names.checkEvents("Objects", {"LoadEvent", "CloseEvent"});
    names.checkEvents("ObjectRows", {"OnButton", "OnEnter", "OnExit", "OnClick"});
    names.checkEvents("MenuDesign", {"MenuEvent"});
    // These scripts belong to no event, so each is passed as p1 of a "Functions" command, which
    // makes check go through its steps.
    for (const QString& script : mainQuery().ExecSQL("Select OnExitParam1 From Reference", "OnExitParam1"))
        names.check(In::Document, "Reference", "Functions", script);
    names.unknown.removeDuplicates();
    // Were the queries to bring no rows, unknown would be empty too and the test would pass; this
    // demands that enough was read.
    EXPECT_GT(names.seen, 500);
    EXPECT_EQ(names.unknown.join(u'\n').toStdString(), "");
}

// In the list they stand sorted by window: the command above may be another one there.
TEST(CommandList, EachCommandSaysItselfWhatItDoes) {
    // EXPECT_FALSE does not stop the loop, so one run names all commands whose effect leans on a
    // neighbour.
    for (const CommandTable* table : allCommandTables())
        for (const CommandFamily& family : table->families())
            for (const Command& command : family.commands)
                EXPECT_FALSE(QByteArray(command.effect).startsWith("The same")) << command.name;
}
