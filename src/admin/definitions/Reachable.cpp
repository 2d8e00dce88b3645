/*
 * Works out which definitions of the main catalog are in use, and then deletes the others or
 * copies a chosen set to another catalog. The search begins with names that are known, set in
 * options, used by shared scripts or tied to stored documents, and follows the names found in each
 * definition it reaches until no new one turns up. Callers pass the rule that finds names in a
 * definition's records, so the same walk serves different rules. Sets of ids link the steps: the
 * search returns one, and the deletion and the copy turn it into an SQL condition. All company
 * databases are reached through the server of the main connection.
 */
#include "admin/definitions/Reachable.h"

#include "admin/definitions/MarkedNames.h"
#include "admin/definitions/MenuLinks.h"
#include "admin/tables/TableCopy.h"
#include "catalog/menus/Menus.h"
#include "sqlserver/Collation.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/values/Texts.h"

#include <QHash>
#include <QRegularExpression>

using sqlserver::Connection;

namespace {

// Each of these has an ObjectID column, so one condition from among() fits them all.
constexpr const char* definitionTables[] = {"Objects", "ObjectRows", "ObjectDoc", "MenuDesign"};

// Keys on both sides of a comparison have to come from here, or names that differ just in case,
// outer spaces or letter variants would count as different.
QString nameKey(const QString& name) {
    return sqlserver::withPersianLetters(name.trimmed()).toLower();
}

std::vector<TDualList> rowsOf(Connection& main, const char* table, int objectId) {
    std::vector<TDualList> rows;
    TZyQuery query(&main);
    for (query.ExecSQL(sql("Select * From %i Where ObjectID=%n", table, objectId)); !query.atEnd(); query.next())
        rows.emplace_back().FillDataBase(query);
    return rows;
}

// The leading 0 also keeps the list valid SQL for an empty set: {12, 40} gives "ObjectID In
// (0,12,40)", with the ids in any order, and {} gives "ObjectID In (0)".
QString among(const DefinitionIds& ids) {
    QStringList numbers{QStringLiteral("0")};  // 0: rows of no definition, which are kept and copied, too
    for (const int id : ids) numbers += QString::number(id);
    return sql("ObjectID In (%c)", numbers.join(u','));
}

// Names of definitions that a definition needs: those that the rule finds, and those into whose menus it links.
QStringList namesInDefinition(Connection& main, int id, const NameRule& namesIn) {
    const std::vector<TDualList> menus = rowsOf(main, "MenuDesign", id);
    // The id must exist in Objects, since at(0) throws when no row was read.
    QStringList names = namesIn(rowsOf(main, "Objects", id).at(0), rowsOf(main, "ObjectRows", id), menus);
    for (const TDualList& entry : menus) {
        // A code of 0 means that the entry links nowhere. Several definitions may hold the linked
        // code, and then the names of all of them are added.
        if (const int code = linkedCode(entry))
            names += TZyQuery(&main).ExecSQL(
                sql("Select Name From Objects Where ObjectID In (Select ObjectID From MenuDesign Where MenuCode=%n)",
                    code),
                "Name");
    }
    return names;
}

// Selecting from sysdatabases leaves out paths in MenuProgram for which the server has no
// database.
QStringList companyDatabases(Connection& main) {
    return TZyQuery(&main).ExecSQL(
        "Select name From master.dbo.sysdatabases Where name Like '%voksimple%' Or name In (Select AppPath From "
        "MenuProgram)",
        "name");
}

// Words in the options and print choices of all companies, where scripts may look up the definition to open.
QStringList namesInSettings(Connection& main) {
    // A value counts as a whole and in parts, because a name may itself contain a separator:
    // "Sanad;kala" gives "Sanad;kala", "Sanad" and "kala". Words that name no definition do no
    // harm, as the lookup ignores them.
    static const QRegularExpression separator(QStringLiteral(R"([,;=$&\-\r\n])"));
    constexpr const char* places[][2] = {
        {"Dictionary", "DicValue"}, {"Dictionary", "DicValue2"}, {"TChap", "FieldName1"}, {"TChap", "FieldName2"}};
    QStringList names;
    for (const QString& database : companyDatabases(main) + QStringList{main.catalog()}) {
        Connection books(main.server(), database);
        for (const auto& [table, column] : places) {
            // Databases found by their name pattern needn't have these tables, and selecting from
            // a missing one would fail.
            if (!hasTable(books, table)) continue;
            for (const QString& value : TZyQuery(&books).ExecSQL(sql("Select %i V From %i", column, table), "V"))
                names << value << value.split(separator, Qt::SkipEmptyParts);
        }
    }
    return names;
}

// Names wait in a list, and a definition leaves the map once it is reached. Definitions that name
// each other therefore can't cause an endless loop: if A names B and B names A, the second lookup
// of A finds nothing.
DefinitionIds reachableDefinitions(Connection& main, const QStringList& startNames, const NameRule& namesIn) {
    QHash<QString, int> unreached;
    TZyQuery objects(&main);
    for (objects.ExecSQL("Select ObjectID, Name From Objects Where Name<>''"); !objects.atEnd(); objects.next())
        unreached.insert(nameKey(objects.text(u"Name")), objects.integer(u"ObjectID"));

    DefinitionIds reached;
    for (QStringList open = startNames; !open.isEmpty();) {
        const int id = unreached.take(nameKey(open.takeLast()));
        // take() returns 0 for a name that is unknown or was reached before.
        if (id == 0) continue;
        reached += id;
        open += namesInDefinition(main, id, namesIn);
    }
    return reached;
}

// Names that the rule finds in the shared scripts, which any form may run. To the rule these scripts are fields of a
// definition.
QStringList namesInSharedScripts(Connection& main, const NameRule& namesIn) {
    std::vector<TDualList> events;
    TZyQuery scripts(&main);
    scripts.ExecSQL(
        "Select OnExit, OnExitParam1 OnExitP1, OnExitParam2 OnExitP2, OnExitParam3 OnExitP3, "
        "OnEnter, OnEnterParam1 OnEnterP1, OnEnterParam2 OnEnterP2, OnEnterParam3 OnEnterP3 From Reference");
    for (; !scripts.atEnd(); scripts.next()) events.emplace_back().FillDataBase(scripts);
    // The rule expects a definition's record, its fields and its menus. A record with just a name
    // stands in for the first, and there are no menus.
    TDualList owner;
    owner.AddItem("Name", "Reference");
    return namesIn(owner, events, {});
}

// SQL for forms without which some stored documents couldn't be opened, since no other form has their kind. Orders, for
// example, post nothing, so no voucher line names their form.
QString onlyFormsOfTheirKind(const QString& catalog) {
    // A missing VType counts as 0, so a form without one matches documents with 0 and the other
    // way round.
    const auto isOf = [](const char* form, const char* other) {
        return QStringLiteral("%1.SType=%2.SType And %1.AType=%2.AType And IsNull(%1.VType,0)=IsNull(%2.VType,0)")
            .arg(QLatin1String(form), QLatin1String(other));
    };
    // Runs in a company's database, where Factor is, and so names the main catalog for Objects.
    // Two forms of the same kind rule each other out: if forms 7 and 9 share SType, AType and
    // VType, neither is returned, as the documents could be opened with either.
    return sql(
        "Select o.ObjectID From %i.dbo.Objects o Where o.BaseTable='Factor' And Exists (Select f.FactorId From Factor f "
        "Where %c) And Not Exists (Select c.ObjectID From %i.dbo.Objects c Where c.ObjectID<>o.ObjectID And "
        "c.BaseTable='Factor' And %c)",
        catalog, isOf("f", "o"), catalog, isOf("c", "o"));
}

}  // namespace

DefinitionIds neededDefinitions(Connection& main, const QStringList& startNames, const NameRule& namesIn) {
    const QStringList wizardPages = TZyQuery(&main).ExecSQL("Select Name From Objects Where Name Like 'Mw%'", "Name");
    const DefinitionIds posted = definitionsThatPosted(main);
    const QStringList names = definitionsKnownByName() + wizardPages + namesInSettings(main) +
                              definitionNames(main, posted) + namesInSharedScripts(main, namesIn) + startNames;
    // The posted ids are added once more because the walk goes by name and can't reach a
    // definition whose name is empty.
    return reachableDefinitions(main, names, namesIn) + posted;
}

QStringList definitionNames(Connection& main, const DefinitionIds& ids) {
    return TZyQuery(&main).ExecSQL(sql("Select Name From Objects Where %c Order By Name", among(ids)), "Name");
}

// Tests every other definition with the rule for marked names, and with its menu links, which
// takes several queries per definition. The shared scripts and the settings are reported under the
// names of the forms "FrmReference" and "Options".
QStringList placesThatName(Connection& main, const QString& name) {
    const auto holdsIt = [key = nameKey(name)](const QStringList& names) {
        return std::ranges::any_of(names, [&](const QString& each) { return nameKey(each) == key; });
    };
    QStringList places;
    TZyQuery others(&main);
    for (others.ExecSQL(sql("Select ObjectID, Name From Objects Where Name<>%u Order By Name", name)); !others.atEnd();
         others.next()) {
        if (holdsIt(namesInDefinition(main, others.integer(u"ObjectID"), markedNames))) places += others.text(u"Name");
    }
    if (holdsIt(namesInSharedScripts(main, markedNames))) places += "FrmReference";
    if (holdsIt(namesInSettings(main))) places += "Options";
    return places;
}

QStringList definitionsKnownByName() {
    // The text is split at single spaces, so each part of the literal but the last must end with
    // one, or two names would fuse into one.
    QStringList names =
        QStringLiteral(
            "Main About Help Options Users Wizard FormWizard ReportWizard FrmReference Sanad ListSanad "
            "subject tafsil tafsil2 kala anbarcolselect SubjectView1 SubjectSimpleMCallerID ListAsnadDMoavaghSadrBed "
            "DefineArzSetup DefineArzSetupEng TanzimatChap TanzimatChapAr TanzimatDefault "
            "ListReport ListReportEng LandscapeReport FrmMojodiFifo2VFiT selectsalever1 ErsaleSMSMaliSimpleGrp1ard")
            .split(u' ');
    for (int layout = 1; layout <= 20; ++layout) names += "FormChap" + QString::number(layout);
    return names;
}

// Unlike the walk, this compares without nameKey(): the list ignores case, and MenuProgram follows
// the database's collation.
bool opensByName(Connection& main, const QString& name) {
    return definitionsKnownByName().contains(name, Qt::CaseInsensitive) ||
           main.select(sql("Select AppForm From MenuProgram Where AppForm=%u", name)).rowCount() > 0;
}

// The books must have Documents, and also Factor if they have KindForm.
DefinitionIds definitionsInBooks(Connection& books) {
    QString statement = "Select Distinct ObjectNum From Documents Where ObjectNum>0";
    // KindForm is looked up first, since a statement that names a missing table fails as a whole.
    if (books.select("Select id From sysobjects Where name='KindForm'").rowCount() > 0)
        statement += " Union Select k.ObjectNum From KindForm k Join Factor f On f.SType=k.SType And f.AType=k.AType";
    DefinitionIds ids;
    for (const QString& id : TZyQuery(&books).ExecSQL(statement, "ObjectNum")) ids += id.toInt();
    return ids;
}

DefinitionIds definitionsThatPosted(Connection& main) {
    DefinitionIds ids;
    for (const QString& company : companyDatabases(main)) {
        Connection books(main.server(), company);
        // The name pattern may also match databases that aren't a company's books; those without
        // both tables are passed over.
        if (!hasTable(books, "Documents") || !hasTable(books, "Factor")) continue;
        ids += definitionsInBooks(books);
        for (const QString& id : TZyQuery(&books).ExecSQL(onlyFormsOfTheirKind(main.catalog()), "ObjectID"))
            ids += id.toInt();
    }
    return ids;
}

// Whatever isn't in the set is deleted, so an empty set leaves just the rows with ObjectID 0.
void keepDefinitions(Connection& main, const DefinitionIds& kept) {
    sqlserver::Transaction transaction(main);
    // Objects has to be cut down before MenuProgram, whose statement looks for the names that are
    // left. Its test Name<>'' also drops null names; a single null in the list would make Not In
    // match no row.
    for (const char* table : definitionTables) main.run(sql("Delete From %i Where Not %c", table, among(kept)));
    // In the list of companies (MenuProgram), entries that open no form, such as "close", stay.
    main.run(
        "Delete From MenuProgram Where AppForm Not In ('','close','DelCompany') And "
        "AppForm Not In (Select Name From Objects Where Name<>'')");
    transaction.commit();
    // Comes after the commit, so an exception during the deletion skips it.
    forgetMenus();
}

// The database has to exist before the target connection opens, and SQL Server doesn't allow
// Create Database inside a transaction, so both come before it begins.
void copyDefinitions(Connection& main, const QString& catalog, const DefinitionIds& copied) {
    if (main.select(sql("Select name From master.dbo.sysdatabases Where name=%u", catalog)).rowCount() == 0)
        main.run(sql("Create Database %i", catalog));
    Connection target(main.server(), catalog);
    const auto copy = [&](const char* table, const QString& rows) {
        // The condition 1=2 matches no row, so this creates an empty table with the same columns.
        // Select Into brings no keys or indexes along.
        if (!hasTable(target, table)) main.run(sql("Select * Into %i.dbo.%i From %i Where 1=2", catalog, table, table));
        copyTable(main, target, {.table = table, .deleted = rows, .selected = rows});
    };
    sqlserver::Transaction transaction(target);
    for (const char* table : definitionTables) copy(table, among(copied));
    // Has to follow the definition tables: the condition names Objects without a catalog, so in
    // the target it depends on the names just copied there.
    copy("MenuProgram", sql("AppForm In (Select Name From Objects Where %c)", among(copied)));
    transaction.commit();
}
