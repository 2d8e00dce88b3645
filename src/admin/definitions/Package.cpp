#include "admin/definitions/Package.h"

#include "admin/definitions/MenuLinks.h"
#include "admin/definitions/NameCheck.h"
#include "admin/definitions/PackageXml.h"
#include "admin/definitions/StarterScripts.h"
#include "catalog/Definition.h"
#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "session/SettingsFile.h"
#include "session/Texts.h"
#include "sheets/ZipArchive.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase foreignFile{u"فایل مرتبط با این نرم افزار نمیباشد", u"The file doesn't belong to this program",
                             u"الملف لا يخص هذا البرنامج"};
constexpr Phrase noSuchDefinition{u"فرمی با نام «%1» وجود ندارد.", u"No definition is named \"%1\".",
                                  u"لا يوجد نموذج باسم «%1»."};
constexpr Phrase otherScript{
    u"دستور مشترک %1 همان که اینجا هست می‌ماند، ولی این فرم‌ها آن را برای کار دیگری صدا می‌زنند: «%2». اگر دستور شما این "
    u"کار را نمی‌کند، به آن (و در فرم‌های خود) شماره دیگری بدهید و این فرم‌ها را دوباره وارد کنید.",
    u"Shared script %1 stays as you have it, but these forms call it for something else: \"%2\". Unless yours does that, "
    u"give it another number (also in your own forms), and import these forms once more.",
    u"يبقى الأمر المشترك %1 كما هو لديك، لكن هذه النماذج تستدعيه لعمل آخر: «%2». إن كان أمرك لا يؤدي هذا العمل فأعطه رقما "
    u"آخر (وفي نماذجك أيضا) ثم استورد هذه النماذج مرة أخرى."};
constexpr Phrase otherRule{
    u"دستور مشترک %1 («%2») همان که اینجا هست می‌ماند؛ آنجا قاعدهٔ دیگری دارد.",
    u"Shared script %1 (\"%2\") stays as you have it; where these forms come from it has another rule.",
    u"يبقى الأمر المشترك %1 («%2») كما هو لديك؛ وله قاعدة أخرى حيث أعدت هذه النماذج."};
constexpr qint64 largestEntry = 64 << 20;  // bytes that a file in a package may have; a large form has 300 kB
const QString formsEntry = QStringLiteral("ZYFormExport.xml"), referencesEntry = QStringLiteral("reference.txt"),
              neededEntry = QStringLiteral("scripts.txt");
const QStringList referenceColumns{"ReferenceName", "ReferenceDesc", "OnExit",  "OnExitParam1",
                                   "OnExitParam2",  "OnExitParam3",  "OnEnter", "OnEnterParam1",
                                   "OnEnterParam2", "OnEnterParam3", "Sorting"};

// Path of a file inside a package, which may have been zipped with its folder; "": the package lacks it.
QString entryNamed(const ZipArchive& zip, const QString& name) {
    for (const QString& entry : zip.entries()) {
        if (sameName(QString(entry).replace(u'\\', u'/').section(u'/', -1), name)) return entry;
    }
    return {};
}

std::vector<TDualList> storedReferences() {
    std::vector<TDualList> rows;
    TZyQuery query = mainQuery();
    query.ExecSQL(sql("Select %c From Reference Order By ReferenceId", referenceColumns.join(u',')));
    for (; !query.atEnd(); query.next()) rows.emplace_back().FillDataBase(query);
    return rows;
}

void addReference(const TDualList& row) {
    QStringList values;
    for (const QString& column : referenceColumns) values += sql("%u", row.ByName(column));
    DmLocal().connection().run(
        sql("Insert Into Reference (%c) Values (%c)", referenceColumns.join(u','), values.join(u',')));
}

// Stores all shared scripts of a package; a stored script of the same name is replaced. Stored scripts of other names
// stay, since other forms may need them.
void replaceReferences(const std::vector<TDualList>& rows) {
    for (const TDualList& row : rows)
        DmLocal().connection().run(
            sql("Delete From Reference Where IsNull(ReferenceName,'')=%u", row.ByName(u"ReferenceName")));
    for (const TDualList& row : rows) addReference(row);
}

QString withoutBlanks(const QString& script) {
    return script.simplified().remove(u' ');
}

struct OwnScript {
    QString script, purpose;
};

// Tells whether a script is one of the starter's that no shop has changed, and the starter has renewed it since as
// `other`.
bool isFormerOf(const QString& name, const QString& script, const QString& other) {
    const int edition = starterEdition(name, script);
    return edition >= 0 && edition < starterEdition(name, other);
}

// The stored script of the same name as the package's `row`, if it stays; nothing: the package's is taken. With
// PackageOf::Starter, a script that the shop hasn't changed gives way to the starter's newer one; with PackageOf::Shop
// none does.
std::optional<OwnScript> ownScript(const TDualList& row, PackageOf whom) {
    TZyQuery stored = mainQuery();
    if (stored.ExecSQL(sql("Select OnExitParam1,ReferenceDesc From Reference Where ReferenceName=%u",
                           row.ByName(u"ReferenceName"))) == 0)
        return {};
    if (whom == PackageOf::Starter &&
        isFormerOf(row.ByName(u"ReferenceName"), stored.text(0), row.ByName(u"OnExitParam1")))
        return {};
    return OwnScript{withoutBlanks(stored.text(0)), stored.text(1).trimmed()};
}

// Stores the package's shared scripts, except where ownScript() lets the stored one stay.
void addMissingReferences(const std::vector<TDualList>& rows, PackageOf whom) {
    for (const TDualList& row : rows) {
        if (ownScript(row, whom)) continue;
        DmLocal().connection().run(sql("Delete From Reference Where ReferenceName=%u", row.ByName(u"ReferenceName")));
        addReference(row);
    }
}

// Shared scripts that the definitions call, and the scripts that these call in turn.
std::vector<TDualList> referencesFor(const std::vector<Design>& designs) {
    QStringList called;
    const auto add = [&](const QStringList& names) {
        for (const QString& name : names)
            if (!called.contains(name)) called << name;
    };
    for (const Design& design : designs) add(scriptsCalledBy(design));
    std::vector<TDualList> rows = storedReferences();
    const auto isCalled = [&](const TDualList& row) { return called.contains(row.ByName(u"ReferenceName").trimmed()); };
    for (qsizetype known = -1; known != called.size();) {
        known = called.size();
        for (const TDualList& row : rows)
            if (isCalled(row))
                for (const TDualItem& item : row) add(sharedScriptsIn(item.Value));
    }
    std::erase_if(rows, [&](const TDualList& row) { return !isCalled(row); });
    return rows;
}

// Writes the definitions that an import will replace into a package of their own, and returns its file; "": there was
// nothing to keep.
QString keepReplaced(const std::vector<Design>& designs, bool withReferences) {
    QStringList names;
    for (const Design& design : designs)
        if (definitionId(design.name()) != 0) names += design.name();
    if (names.isEmpty() && !withReferences) return {};
    QDir().mkpath(replacedForms());
    const QString file = replacedForms() + QDateTime::currentDateTime().toString(u"'/'yyyyMMdd-HHmmsszzz'.dll'");
    exportPackage(file, names, withReferences ? SharedScripts::Replacing : SharedScripts::None);
    return file;
}

// Hides menu entries from the same users as before the import. The package's own list is of no use, since it may have
// the user numbers of another installation.
void keepHiddenEntries(Design& design, const std::vector<TDualList>& storedEntries) {
    const auto action = [](const TDualList& entry) {
        const QString event = entry.ByName(u"MenuEvent").trimmed();
        return event.isEmpty() ? entry.ByName(u"MenuCaption") : event + u'#' + entry.ByName(u"MenuEventP1").trimmed();
    };
    // Code and caption identify a menu entry whose command has changed.
    const auto place = [](const TDualList& entry) {
        return entry.ByName(u"MenuCode") + u'\n' + entry.ByName(u"MenuCaption").trimmed();
    };
    QHash<QString, QString> byAction, byCode, byPlace;
    for (const TDualList& entry : storedEntries) {
        byAction[action(entry).toLower()] = entry.ByName(u"Opt");
        byCode[entry.ByName(u"MenuCode") + action(entry).toLower()] = entry.ByName(u"Opt");
        byPlace[place(entry)] = entry.ByName(u"Opt");
    }
    for (TDualList& entry : design.menus) {
        const QString key = action(entry).toLower();
        setValue(entry, "Opt",
                 byCode.value(entry.ByName(u"MenuCode") + key, byAction.value(key, byPlace.value(place(entry)))));
    }
}

// If a menu entry now opens a new definition instead of a stored one, the new one gets the rights on the stored one.
void passRightsOn(std::vector<Design>& designs) {
    for (const Design& menu : designs) {
        for (const TDualList& entry : menu.menus) {
            const QString opened = entry.ByName(u"MenuEventP1").trimmed();
            const auto isOpened = [&](const Design& design) { return sameName(design.name(), opened); };
            const auto design = std::ranges::find_if(designs, isOpened);
            if (opened.isEmpty() || design == designs.end() || definitionId(opened) != 0) continue;
            const QString before = mainQuery().ExecSQLScaler(
                sql("Select o.ObjectID From MenuDesign m Join Objects o On o.Name=m.MenuEventP1 "
                    "Where m.MenuEvent='ShowObject' And m.MenuCode=%n And m.MenuCaption=%u",
                    entry.ByName(u"MenuCode"), entry.ByName(u"MenuCaption")),
                "ObjectID");
            if (!before.isEmpty()) design->copiedFrom = before.toInt();
        }
    }
}

}  // namespace

NotAPackage::NotAPackage() : std::runtime_error(foreignFile.text().toStdString()) {}

QString installationCode() {
    return setting("packages", "installationCode").trimmed().left(4);
}

QString packagePassword() {
    const QString code = installationCode();
    return code.isEmpty() ? setting(Setting::PackagePassword) : setting("packages", "passwordPrefix", "wyn@") + code;
}

void exportPackage(const QString& file, const QStringList& names, SharedScripts scripts) {
    std::vector<Design> designs;
    for (const QString& name : names) {
        const auto design = loadDesign(name);
        if (!design) throw std::runtime_error(noSuchDefinition.text().arg(name).toStdString());
        designs.push_back(*design);
    }
    const QByteArray forms = designsToXml(designs);
    const bool withScripts = scripts != SharedScripts::None;
    const bool replaces = scripts == SharedScripts::Replacing;
    const QByteArray references =
        withScripts ? recordsetToXml(replaces ? storedReferences() : referencesFor(designs)) : QByteArray();
    ZipArchive zip(file, ZipArchive::Write);
    zip.setPassword(packagePassword());
    zip.addContent(forms, formsEntry);
    if (withScripts) zip.addContent(references, replaces ? referencesEntry : neededEntry);
    zip.finish();
}

Package readPackage(const QString& file) {
    ZipArchive zip(file, ZipArchive::Read);
    zip.setPassword(packagePassword());
    // A package made where installationCode() is "" has the common password.
    if (zip.isLocked()) zip.setPassword(setting(Setting::PackagePassword));
    const QString forms = entryNamed(zip, formsEntry), references = entryNamed(zip, referencesEntry),
                  needed = entryNamed(zip, neededEntry);
    if (forms.isEmpty()) throw NotAPackage();
    Package package{.designs = designsFromXml(zip.read(forms, largestEntry))};
    if (!references.isEmpty()) package.references = recordsetFromXml(zip.read(references, largestEntry));
    if (!needed.isEmpty()) package.needed = recordsetFromXml(zip.read(needed, largestEntry));
    // An empty list of shared scripts replaces nothing, so it counts as none.
    if (package.references && package.references->empty()) package.references.reset();
    return package;
}

QStringList importPackage(const Package& package, const ImportRule& rule) {
    std::vector<Design> taken = package.designs;
    // Menu entries of declined definitions get local codes, too, since menus of the accepted ones may link to them.
    useLocalMenuCodes(taken);
    std::erase_if(taken, [&](const Design& design) {
        return rule.mayReplace && definitionId(design.name()) != 0 && !rule.mayReplace(design.name());
    });
    const bool takesReferences = package.references && rule.takesReferences;
    // If the import renews shared scripts, the former ones are kept with the replaced forms, which need them.
    const bool renewsScripts = std::ranges::any_of(package.needed, [&](const TDualList& row) {
        return ownScript(row, PackageOf::Shop) && !ownScript(row, rule.whom);
    });
    const QString kept = keepReplaced(taken, takesReferences || renewsScripts);
    sqlserver::Transaction whole(DmLocal().connection());
    if (takesReferences) replaceReferences(*package.references);
    addMissingReferences(package.needed, rule.whom);
    passRightsOn(taken);
    QStringList names;
    for (Design& design : taken) {
        const Design before = loadDesign(design.name()).value_or(Design());
        setValue(design.object, "ObjectID", before.object.ByName(u"ObjectID"));
        keepHiddenEntries(design, before.menus);
        storeDesign(design, design.object.ItemByName(u"DesignDate") ? ChangedBy::Package : ChangedBy::User);
        names += design.name();
    }
    settleMenuLinks(taken);
    whole.commit();
    if (rule.kept && !kept.isEmpty()) rule.kept(kept);
    return names;
}

// Forms call shared scripts by steps such as "ReferenceGo#Reference;2;Price#", by events that are such a step, with its
// parameters in the columns behind them, and by a column's exit event "Reference".
QStringList scriptsCalledBy(const Design& design) {
    QStringList names;
    const auto read = [&](const TDualList& record) {
        for (const TDualItem& item : record) {
            names += sharedScriptsIn(item.Value);
            if (!item.Name.endsWith(u"P1")) continue;
            const QString event = item.Name.chopped(2);
            names += sharedScriptsIn(record.ByName(event).trimmed() + u'#' + item.Value + u';' +
                                     record.ByName(event + "P2") + u';');
        }
    };
    read(design.object);
    for (const auto* records : {&design.rows, &design.menus}) std::ranges::for_each(*records, read);
    for (const TDualList& field : design.rows)
        if (sameName(field.ByName(u"OnExit").trimmed(), u"Reference")) names += field.ByName(u"OnExitP1").trimmed();
    names.removeDuplicates();
    return names;
}

QStringList otherScriptsHere(const Package& package, PackageOf whom) {
    // Shared scripts for amounts and totals. Shops may change these scripts, so a difference is told only for another
    // shop's package.
    static const QStringList madeToBeChanged{"1", "2", "3"};
    QStringList said;
    for (const TDualList& row : package.needed) {
        const QString name = row.ByName(u"ReferenceName").trimmed();
        const QString theirs = row.ByName(u"OnExitParam1");
        const std::optional<OwnScript> own = ownScript(row, whom);
        if (!own || own->script == withoutBlanks(theirs)) continue;
        const QString purpose = row.ByName(u"ReferenceDesc").trimmed();
        const bool isRule = madeToBeChanged.contains(name);
        // No warning if both rules are the starter's, and the stored one is newer than the package's.
        if (isRule && whom == PackageOf::Shop && !isFormerOf(name, theirs, own->script))
            said << otherRule.text().arg(name, purpose);
        else if (!isRule && own->purpose != purpose)
            said << otherScript.text().arg(name, purpose);
    }
    return said;
}

QString replacedForms() {
    return mappedPath("MyDesign\\Replaced");
}
