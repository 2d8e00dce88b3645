// Codes are written in some hundred columns beside their own table. None of them may point nowhere.
#include "actions/engines/codes/CodeChanges.h"
#include "catalog/codes/CodePlaces.h"
#include "forms/accounts/editor/CodeMove.h"
#include "support/OpenCompany.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

#include <gtest/gtest.h>

#include <random>

namespace {

// Column names are built from these names by adding "Code", so a table can join the list only if
// its code column is called that way.
const QStringList codedTables{"Subject", "SubjectFree", "SubjectFree2", "Material", "AnbarCol", "Project", "Seller"};

// The fixture gives goods, free accounts and accounts enough codes to move, then offers two
// helpers: one writes codes into the places that the catalogue knows, the other lists those that
// no longer exist in their own table.
class Codes : public testing::Test {
protected:
    Codes() {
        for (const QString group : {"10", "11", "12"}) {
            // The sample company may have these groups already, so they are deleted before they
            // are added.
            run(sql("Delete From Material Where MaterialCode=%s Delete From SubjectFree Where SubjectFreeCode=%s",
                    group, group));
            add("Material", group, "0", 0);
            add("SubjectFree", group, "0", 0);
            for (const QString piece : {"0001", "0002", "0003"}) {
                add("Material", group + piece, group, 1);
                add("SubjectFree", group + piece, group, 1);
            }
        }
        for (const QString code : {"103002", "103003", "110003", "301001", "301002"})
            add("Subject", code, code.left(3), 2);
    }

    static void run(const QString& statement) { companyQuery().RunSQL(statement); }
    // The table name also makes the names of the columns, so only tables with Code, Name, Type and
    // ParentCode in this pattern can be filled. The name is put into the statement as it stands.
    static void add(const QString& table, const QString& code, const QString& parent, int level) {
        run(sql("Insert Into %c (%cCode,%cName,%cType,ParentCode) Values (%s,%s,%n,%s)", table, table, table, table,
                code, "name of " + code, level, parent));
    }

    // Every place gets every code that entries can stand on.
    static void writeEverywhere(const QString& table) {
        // A row must satisfy the condition of its place, or the place wouldn't see it. From
        // "SType=2 And AType In (5,6)" this takes SType with 2 and AType with 5, the first number
        // of the list being enough.
        static const QRegularExpression fixed(QStringLiteral("([A-Z]\\w+)(?:=| In \\()(\\d+)"));
        const CodePlaces places(table);
        for (const CodePlace& place : places.all()) {
            if (place.table.contains(u'.') || place.condition.contains(u"Dic") || place.table == u"[Subject]" ||
                place.table == u"[Material]" || place.column == u"ParentCode")
                continue;  // these rows are there
            QString columns = sql("%i", place.column), values = table + "Code";
            for (const auto& match : fixed.globalMatch(place.condition)) {
                columns += u',' + match.captured(1);
                values += u',' + match.captured(2);
            }
            if (place.table == u"[LoanInstalment]")
                columns += ",VamId,SanadYear,PayMonth", values += ",SubjectId,1405,1";
            // Codes that are the parent of another are left out, since entries stand on the lowest
            // level only.
            run(
                sql("Insert Into %c (%c) Select %c From %c t Where Not Exists (Select * From %c c Where "
                    "c.ParentCode=t.%cCode)",
                    place.table, columns, values, table, table, table));
        }
    }

    // Each find names its place, such as "[FactorRow].MaterialCode: 100004". An empty code and "0"
    // mean no code and are not lost. Places marked as Stays are passed over, because there a code
    // may outlive its row.
    static QStringList lostCodes() {
        QStringList lost;
        for (const QString& table : codedTables) {
            const CodePlaces places(table);
            for (const CodePlace& place : places.all())
                if (place.deletion != CodePlace::Stays)
                    for (
                        const QString& code : companyQuery().ExecSQL(
                            sql("Select Distinct %i From %c Where IsNull(%i,'') Not In ('','0') And (%c) And %i Not In "
                                "(Select %cCode From %c)",
                                place.column, place.table, place.column, place.condition, place.column, table, table),
                            place.column))
                        lost << place.table + '.' + place.column + ": " + code;
        }
        return lost;
    }

    OpenCompany company;
};

}  // namespace

// The columns are read from the database itself, so a new table with a column of codes fails here
// until it is added to the places or, if it holds no such codes, to the exceptions.
TEST_F(Codes, EveryColumnOfCodesIsKnown) {
    // Archives and logs, work tables, and numbers that are called codes.
    static const QRegularExpression otherTables(
        QStringLiteral("^(all|tmp|rara|.*del$|.*ebt|.*ebtrow|sms|groups|carried|link$)"),
        QRegularExpression::CaseInsensitiveOption);
    // Entries have to be in lower case, as the column is lowered before it is looked up.
    const QStringList otherColumns{"doccode",   "faccode",       "exchangecode", "exchangecodes",  "diccode",
                                   "gocode",    "parentcodecol", "shelfcode",    "anbargroupcode", "driver_code",
                                   "modircode", "usercode",      "mellicode",    "jobcode",        "sahamcode"};
    QSet<QString> known;
    for (const QString& table : codedTables) {
        const CodePlaces places(table);
        for (const CodePlace& place : places.all())
            known << (place.table.mid(1).chopped(1) + '.' + place.column).toLower();
    }
    QStringList unknown;
    TZyQuery columns = companyRecords(
        "Select o.name, c.name As column_name From sysobjects o Join syscolumns c On c.id=o.id Where o.xtype='U' And "
        "(c.name Like '%code' Or c.name Like '%code%[_]o' Or c.name Like 'Asnad%')");
    for (; !columns.atEnd(); columns.next()) {
        const QString table = columns.text(0), column = columns.text(1), name = (table + '.' + column).toLower();
        const bool isOwn = codedTables.contains(table) || table == u"SubjectF" || table == u"SubjectTel";
        if (!isOwn && !otherTables.match(table).hasMatch() && !otherColumns.contains(column.toLower()) &&
            !known.contains(name))
            unknown << name;
    }
    // Joined into one standard string, the unknown names can be read in the message of a failure.
    EXPECT_EQ(unknown.join(' ').toStdString(), "");
}

// Random changes are made one after another, because a code lost by one of them may depend on what
// the earlier ones left behind.
TEST_F(Codes, NothingPointsNowhereAfterMovesMergesAndDeletions) {
    for (const QString& table : codedTables) writeEverywhere(table);
    // These two statements fill columns of Subject and Material, which writeEverywhere leaves
    // alone, and the next one does so for the users' database.
    run("Update Subject Set SubjectFreeCode='100002' Where SubjectCode='103001' Update Material Set CodeHesab='110001'");
    run("Update VOK.dbo.Users Set sandogh='110003',AsnadB='104002'");
    // Codes that were lost from the start would otherwise be blamed on the first changes.
    ASSERT_EQ(lostCodes().join('\n').toStdString(), "");
    // The seed is fixed, and the numbers are used directly rather than through a distribution, so
    // a failure comes back at the same step everywhere.
    std::mt19937 random(29);
    const auto any = [&](const QStringList& list) { return list.value(int(random() % unsigned(list.size()))); };
    int moved = 0, merged = 0, deleted = 0;
    // Many steps are refused and change nothing, so the steps have a limit of their own beside the
    // 200 changes.
    for (int step = 0; step < 5000 && moved + merged + deleted < 200; ++step) {
        const QString name = any({"Subject", "Subject", "Material", "SubjectFree"});
        const CodedTable table(name, name);
        // The codes are read anew in each step, since the one before may have moved or deleted
        // some.
        const QStringList codes = companyQuery().ExecSQL(sql("Select %cCode From %c", name, name), name + "Code");
        const QString code = any(codes), parent = table.parentOf(code), other = any(codes);
        // Unused codes have to be supplied all the time, as only those can be deleted. A child of
        // the top has no digits of a parent before its own.
        if (random() % 3 == 0) {  // a new one that nobody uses yet
            const int level = table.levelOf(code);
            const QString piece = table.nextChild(parent, level).piece;
            if (!piece.isEmpty()) add(name, isTopCode(parent) ? piece : parent + piece, parent, level);
        } else if (random() % 2 == 0) {
            const CodePlaces places(name);
            const CodeDeletion deletion{table, places, code, parent, name == u"Material" ? "FactorRow" : "Documents"};
            // Only a code without children and without use may be deleted; the others are left for
            // a later step.
            if (table.hasChildren(code) || deletion.useOf(code) != CodeUse::None) continue;
            deleteCode(deletion);
            ++deleted;
        } else {
            const bool merges = random() % 3 == 0;
            const QString piece = table.nextChild(other, table.levelOf(other) + 1).piece;
            // A merge goes onto a code that exists, a move to a free one below it: with 11 as the
            // other and 0004 as the next piece, the code becomes 110004.
            const CodeMove move{table, code, merges ? other : other + piece};
            const QStringList parents = parentsAfter(move);
            // Besides the moves that are refused, those are left out that would put a first child
            // under a code on which a place awaits entries, as that code would turn into a group.
            if (!obstacleTo(move).isEmpty() || std::ranges::any_of(parents, [&](const QString& above) {
                    return !table.hasChildren(above) && CodePlaces(name).awaitsEntries(above);
                }))
                continue;
            moveCode(move);
            ++(merges ? merged : moved);
        }
        // The search runs through every place of every table, so it is made only after each tenth
        // change. The number after the assertion tells how far the run had come.
        if ((moved + merged + deleted) % 10 > 0) continue;
        ASSERT_EQ(lostCodes().join('\n').toStdString(), "") << moved + merged + deleted;
    }
    // If nearly all steps of one kind were refused, the test would pass without having tried it.
    EXPECT_GT(std::min({moved, merged, deleted}), 20) << moved << ' ' << merged << ' ' << deleted;
}

// What a shipped form stores from a cell that looks codes up follows a move, in the form's own kind of document.
TEST_F(Codes, EveryCodeThatAFormStoresIsFoundByAMove) {
    // The text of a cell names the field that is filled and the table that is searched:
    // "SearchMaterial#Row.MaterialCode;Name;Material," gives MaterialCode and Material.
    static const QRegularExpression lookUp(QStringLiteral(
        "(?:SearchHesab|SearchFree|SearchMaterial|SearchStore|Select)#(?:\\w+\\.)?(\\w+);[^;#]*;(\\w+),"));
    QStringList forgotten;
    int checked = 0;
    TZyQuery fields = mainQuery();
    fields.ExecSQL(
        "Select o.Name,o.SType,o.AType,o.DataSet,o.BaseTable,r.ClassName,r.FieldName,r.OnExitP1 From Objects o Join "
        "ObjectRows r On r.ObjectID=o.ObjectID Where IsNull(r.Frame,'') In ('','fkData') And r.OnExitP1 Like '%#%'");
    for (; !fields.atEnd(); fields.next()) {
        const QString field = fields.text(u"FieldName").trimmed(),
                      table = fields.text(fields.text(u"ClassName") == u"Row" ? u"DataSet" : u"BaseTable").trimmed();
        for (const auto& match : lookUp.globalMatch(fields.text(u"OnExitP1"))) {
            // Look-ups that fill another field than their own, or search a table without codes,
            // don't count.
            const bool isOwn = match.captured(1) == field && codedTables.contains(match.captured(2));
            if (!isOwn ||
                companyQuery().ExecSQL(sql("Select id From sysobjects Where xtype='U' And name=%s", table)) == 0)
                continue;
            const CodePlaces places(match.captured(2));
            const bool isKnown = std::ranges::any_of(places.all(), [&](const CodePlace& place) {
                // The database judges the condition on a single made-up row with the form's two
                // types. That row must have every column that conditions of such places name,
                // otherwise the statement fails.
                return place.table == u'[' + table + u']' && place.column.compare(field, Qt::CaseInsensitive) == 0 &&
                       companyQuery().ExecSQL(
                           sql("Select 1 From (Select %n As SType,%n As AType,1 As OfAccount,'' As OtherFreeCode) t "
                               "Where %c",
                               fields.text(u"SType"), fields.text(u"AType"), place.condition)) > 0;
            });
            ++checked;
            if (!isKnown) forgotten << fields.text(u"Name") + ": " + table + '.' + field;
        }
    }
    EXPECT_EQ(forgotten.join('\n').toStdString(), "");
    // A change in how the cells are written could leave the pattern without finds, and the empty
    // list above would then pass for nothing.
    EXPECT_GT(checked, 40);
}
