// What the name checks learn from the running program: its options, forms and tables.
#include "admin/definitions/NameCheck.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/SourceQueries.h"
#include "catalog/codes/OptionValues.h"
#include "catalog/tokens/ValueNames.h"
#include "posting/PostingOptions.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

constexpr Phrase kindOfOthers{
    u"کد نوع %1 از آن «%2» است و این برگه‌ها میان آن‌ها شمرده می‌شود",
    u"%1 is the kind \"%2\", and these documents will count among them",
    u"الرمز %1 للنوع «%2» وستعد هذه المستندات بينها"};

QStringList dataColumns(const TDualList& object) {
    const QString none = emptySelection(object);
    QStringList columns;
    try {
        TZyQuery rows = GetSourceQuery(object.ByName(u"Source").toInt());
        if (!none.isEmpty()) rows.ExecSQL(none);
        for (int index = 0; index < rows.fieldCount(); ++index) columns << rows.fieldName(index);
    } catch (const sqlserver::Error&) {  // the columns stay unknown, such as those of a table that a script will make
    }
    return columns;
}

bool isInAnyHeader(const QString& field) {
    return mainQuery().ExecSQL(
               sql("Select Top 1 ObjectID From ObjectRows Where ClassName='MainRow' And FieldName=%u", field)) > 0;
}

bool hasTable(const QString& table, int source) {
    try {
        GetSourceQuery(source).ExecSQL(sql("Select Top 0 * From %i", table));
        return true;
    } catch (const sqlserver::Error& error) {
        if (error.kind() != sqlserver::ErrorKind::Name) throw;
        return false;
    }
}

bool hasSharedScript(const QString& name) {
    return mainQuery().ExecSQL(sql("Select ReferenceId From Reference Where ReferenceName=%u", name)) > 0;
}

// True: some form has the field ("Master.C1", "Price"), or the option exists ("Option.VatPercent"). Variables count as
// known.
bool isKnownToSomeForm(const QString& name) {
    static const QStringList ofForms{"Master", "Main", "Top", "Bottom"};
    const QString place = name.contains(u'.') ? name.section(u'.', 0, 0) : QStringLiteral("Main"),
                  field = name.section(u'.', -1);
    if (place == u"Option") return isOption(field);
    return !ofForms.contains(place) ||
           mainQuery().ExecSQL(sql("Select Top 1 ObjectID From ObjectRows Where ClassName In ('Row','MainRow') And "
                                   "(FieldName=%u Or RowName=%u)",
                                   field, field)) > 0;
}

// Whether a form's table is missing. A list's "Taraz" may stand for "Taraz0", since the menu entry that opens it adds a
// digit. SQL statements in place of a name aren't checked.
bool lacksTable(const QString& table, int source) {
    static const QRegularExpression plainName(QStringLiteral("^[A-Za-z]\\w*$"));
    return plainName.match(table).hasMatch() && !hasTable(table, source) && !hasTable(table + u'0', source);
}

// What other definitions call the kind of documents that has this definition's codes; "": no conflict.
QString nameOfForeignKind(const TDualList& object) {
    const QString name = object.ByName(u"ATypeText").trimmed();
    const QString same = sql("AType=%n And SType=%n And ObjectID<>%n", object.ByName(u"AType").toInt(),
                             object.ByName(u"SType").toInt(), object.ByName(u"ObjectID").toInt());
    if (object.ByName(u"AType").toInt() == 0 || name.isEmpty()) return {};
    TZyQuery query = mainQuery();
    query.ExecSQL(
        sql("Select Top 1 ATypeText From Objects Where %c And IsNull(ATypeText,'')<>'' And Not Exists "
            "(Select ObjectID From Objects Where %c And ATypeText=%u) Order By ObjectID",
            same, same, name));
    return query.atEnd() ? QString() : query.text(u"ATypeText").trimmed();
}

QString objectionToKind(const TDualList& object) {
    if (const QString lacks = whatItsKindLacks(object); !lacks.isEmpty()) return lacks;
    const QString other = nameOfForeignKind(object);
    return other.isEmpty() ? QString() : kindOfOthers.text().arg(object.ByName(u"AType").trimmed(), other);
}

}  // namespace

// Costs and profit leave out documents of a kind from 300 to 399, but not variants of the program's kinds.
QString whatItsKindLacks(const TDualList& object) {
    static constexpr Phrase lacks{
        u"برنامه نوع %1 را نمی‌شناسد: بهای تمام‌شده، سود، برگشت‌ها و سال بعد این برگه‌ها را نمی‌بینند. نوع فرم اصلی را نگه دارید و "
        u"کد گونه‌ای از 300 تا 399 بدهید",
        u"the program doesn't know the kind %1: costs, profit, returns and the next year pass these documents over. Keep the "
        u"original's kind, and give a code of the variant from 300 to 399",
        u"لا يعرف البرنامج النوع %1: التكلفة والربح والمرتجعات والسنة التالية لا ترى هذه المستندات. أبق نوع النموذج الأصلي وأعط "
        u"رمز صنف من 300 إلى 399"};
    const int kind = object.ByName(u"AType").toInt();
    return isOfShop(kind) ? lacks.text().arg(kind) : QString();
}

QStringList nameProblems(const Design& design) {
    NameSources sources{isPlaceholder, isOption, dataColumns, isInAnyHeader};
    sources.hasSharedScript = hasSharedScript;
    if (DmHesab().isOpen()) {
        sources.objectionToAccount = [](const QString& code) { return objectionToAccount({}, code); };
        sources.lacksTable = lacksTable;
        sources.objectionToKind = objectionToKind;
        sources.salesNameTheirNumber = !isOn(PostingOption::UncheckedSales);
    }
    return nameProblems(design, sources);
}

QStringList nameProblems(const QStringList& storedDefinitions) {
    QStringList found;
    for (const QString& name : storedDefinitions)
        if (const std::optional<Design> design = loadDesign(name))
            for (const QString& problem : nameProblems(*design)) found << name + QStringLiteral(" - ") + problem;
    return found;
}

QStringList nameProblemsOfShared(const QString& script, const QStringList& others) {
    QStringList found;
    for (const QString& name : namesInFormulas(script))
        if (!isKnownToSomeForm(name)) found << Unknown::name.text().arg(name);
    for (const QString& name : sharedScriptsIn(script))
        if (!others.contains(name)) found << Unknown::script.text().arg(name);
    return found;
}
