/*
 * Works out what the forms of a package need that cannot be found here, and returns it as lines of
 * text to show before an import. missingHere() first gathers the known script names, then takes
 * the designs one by one through the table check, the picture check, the scripts they call and the
 * definitions they open. The checks append to one shared list and change neither the package nor
 * the database. Something the package brings along itself, such as another of its forms, counts as
 * present.
 */
#include "designer/forms/pages/PackageNeeds.h"

#include "admin/definitions/NameCheck.h"
#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/SourceQueries.h"
#include "designer/forms/DesignCheck.h"
#include "designer/forms/Property.h"
#include "session/Markers.h"
#include "session/UserPath.h"
#include "toolkit/values/Texts.h"

#include <QFileInfo>
#include <QRegularExpression>

namespace {

// In each phrase %1 is the form and %2 the table, picture or form that was not found; noColumn
// also takes the column names as %3.
constexpr Phrase noColumn{u"%1: جدول «%2» این ستون‌ها را ندارد: %3",
                          u"%1: the table \"%2\" lacks the columns %3", u"%1: ينقص الجدول «%2» هذه الأعمدة: %3"},
    noTable{u"%1: جدول «%2» وجود ندارد", u"%1: there is no table \"%2\"", u"%1: لا يوجد الجدول «%2»"},
    noPicture{u"%1: تصویر «%2» وجود ندارد", u"%1: there is no picture \"%2\"", u"%1: لا توجد الصورة «%2»"},
    noForm{u"%1: فرم یا گزارش «%2» وجود ندارد", u"%1: there is no form or report \"%2\"",
           u"%1: لا يوجد النموذج أو التقرير «%2»"};

// Lists only read, and may work their columns out.
void checkTables(const Design& design, QStringList& missing) {
    if (!overlap(profileOf(design.object.ByName(u"Type").toInt(), design.name()), In::Documents | In::Entries)) return;
    // With the company's database closed its columns cannot be read, and an empty column list
    // would be reported below as a table that does not exist.
    if (isCompanySource(design.object.ByName(u"Source").toInt()) && !DmHesab().isOpen()) return;
    const QString loaded = design.object.ByName(u"LoadEventP1");
    // Collects the names by table, so that a table with several absent columns yields one line,
    // and the map's sorting puts the lines in order of table name.
    QMap<QString, QStringList> lacking;
    for (const TDualList& field : design.rows) {
        const QString name = field.ByName(u"FieldName").trimmed(), frame = field.ByName(u"Frame").trimmed();
        const bool isHeader = field.ByName(u"ClassName") == u"MainRow";
        // Only MainRow and Row fields that have a name, sit in no frame or in fkData, and are not
        // marked maTChap are compared with table columns.
        if ((!isHeader && field.ByName(u"ClassName") != u"Row") || name.isEmpty() ||
            (!frame.isEmpty() && frame != u"fkData") || field.ByName(u"Mahiat") == u"maTChap")
            continue;
        // Header fields belong to BaseTable and row fields to DataSet, so one form can be checked
        // against two tables.
        const QString table = design.object.ByName(isHeader ? u"BaseTable" : u"DataSet").trimmed();
        if (table.isEmpty()) continue;
        const QStringList columns = tableColumns(design, field);
        // A column that the opening statement produces under an alias, as in " As Total" for the
        // field Total, need not exist in the table.
        const bool isFromStatement = loaded.contains(" As " + name, Qt::CaseInsensitive);
        // An empty text stands for "the table has no columns at all". It cannot be confused with a
        // column, because fields without a name were skipped above, so testing the first name is
        // enough to choose between the two messages.
        if (!isFromStatement && (columns.isEmpty() || !columns.contains(name, Qt::CaseInsensitive)))
            lacking[table] += columns.isEmpty() ? QString() : name;
    }
    for (const auto& [table, names] : lacking.asKeyValueRange())
        missing += names.first().isEmpty() ? noTable.text().arg(design.name(), table)
                                           : noColumn.text().arg(design.name(), table, names.join(", "));
}

void checkPictures(const Design& design, QStringList& missing) {
    // The name shown and the path tested are separate, so the message carries the text from the
    // design and not the mapped path. An empty name means that no picture is set and is not
    // reported.
    const auto check = [&](const QString& picture, const QString& file) {
        if (!picture.trimmed().isEmpty() && !QFileInfo(file).isFile())
            missing += noPicture.text().arg(design.name(), picture.trimmed());
    };
    // Keeps only what follows the last backslash, so "Pictures\blue.jpg" is looked for as
    // "blue.jpg" in the Bin folder.
    const QString background = design.object.ByName(u"Background").section(u'\\', -1).trimmed(),
                  plan = design.object.ByName(u"Pelan");
    // Only kind 2 refers to a file; for the stock pictures the same field holds a number, which
    // would wrongly be reported as an absent file.
    if (design.object.ByName(u"BackgroundKind").toInt() == 2) check(background, mappedPath("Bin\\" + background));
    check(plan, mappedPath(plan));
    for (const TDualList& entry : design.menus) {
        bool isNumber = false;  // the text is the number of a picture that the program draws
        const QString tile = entry.ByName(u"ThumbnailImage").trimmed();
        tile.toInt(&isNumber);
        if (!isNumber) check(tile, userPath(tile));
    }
}

// Definitions that this one opens or prints on, but for names that a script works out at run time.
QStringList definitionsIn(const Design& design) {
    // The first pattern finds calls written in a script: "ShowObject#Sale;" gives Sale, with
    // spaces allowed around the parts and either ; or # as the end. The second accepts a text only
    // if all of it is word characters.
    static const QRegularExpression call(QStringLiteral(R"(\bShowObject\s*#\s*(\w+)\s*[;#])")),
        name(QStringLiteral(R"(\A\w+\z)"));
    QStringList names{design.object.ByName(u"PrintName").trimmed()};
    const auto read = [&](const TDualList& record) {
        for (const TDualItem& item : record) {
            if (!item.Name.endsWith(u"P1")) continue;
            // A field ending in P1 is the first parameter of the event named by the rest: for
            // LoadEventP1 the action is in LoadEvent. If that action is ShowObject, the whole
            // parameter is the name of a definition.
            if (sameName(record.ByName(item.Name.chopped(2)).trimmed(), u"ShowObject")) names += item.Value.trimmed();
            // The parameter of an event can also be a script, so each P1 text is searched for
            // calls, whatever its action is.
            for (const QRegularExpressionMatch& match : call.globalMatch(item.Value)) names += match.captured(1);
        }
    };
    read(design.object);
    for (const auto* records : {&design.rows, &design.menus}) std::ranges::for_each(*records, read);
    names.removeDuplicates();
    // Drops empty names and expressions, which could not be looked up as a definition.
    return names.filter(name);
}

}  // namespace

QStringList missingHere(const Package& package, bool takesReferences) {
    QStringList missing, scripts = mainQuery().ExecSQL("Select ReferenceName From Reference", "ReferenceName");
    // The package must have references when takesReferences is true, as they are dereferenced
    // here. If the user declines them they do not count, and a form that relies on one is
    // reported.
    if (takesReferences)
        for (const TDualList& script : *package.references) scripts += script.ByName(u"ReferenceName").trimmed();
    for (const TDualList& script : package.needed) scripts += script.ByName(u"ReferenceName").trimmed();
    for (const Design& design : package.designs) {
        checkTables(design, missing);
        checkPictures(design, missing);
        for (const QString& script : scriptsCalledBy(design))
            if (!scripts.contains(script)) missing += design.name() + ": " + Unknown::script.text().arg(script);
        // A definition is reported only if it is neither stored here nor among the package's own
        // designs, so two new forms that open each other cause no message.
        for (const QString& name : definitionsIn(design))
            if (definitionId(name) == 0 && std::ranges::none_of(package.designs, [&](const Design& other) {
                    return sameName(other.name(), name);
                }))
                missing += noForm.text().arg(design.name(), name);
    }
    return otherScriptsHere(package, PackageOf::Shop) + missing;
}
