/*
 * Translates the starter names in a company's tables with pairs of Farsi and translated texts from
 * Captions. The constructor loads the pairs, `of` translates one text, and the public write hands
 * table after table to the private one, which updates only rows that change. For Persian, or with
 * the marker FirstLanguageCaptions, there are no pairs: names stay, but BooksLanguage is still
 * written.
 */
#include "catalog/StarterNames.h"

#include "session/Markers.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

struct Table {
    const char *name, *key, *ownNames;
};

constexpr const char* namesOfTree =
    "FullName ParentName NLevel0 NLevel1 NLevel2 NLevel3 NLevel4 NLevel5 NLevel6 NLevel7";
constexpr Table tables[] = {
    {"Subject", "SubjectCode", "SubjectName"},
    {"SubjectF", "SubjectCode", "SubjectName"},
    {"SubjectFree", "SubjectFreeCode", "SubjectFreeName"},
    {"Material", "MaterialCode", "MaterialName"},
    {"AnbarCol", "AnbarColCode", "AnbarColName"},
};

}  // namespace

StarterNames::StarterNames(sqlserver::Connection& catalog) {
    // The name of the column in Captions, chosen by the session's language.
    const QString column = Phrase{u"Farsi", u"English", u"Arabic"};
    if (column == u"Farsi" || isSet(Marker::FirstLanguageCaptions)) return;
    const auto captions = catalog.select(sql("Select Farsi,%i From Captions Where TableName='Names'", column));
    for (int row = 0; row < captions.rowCount(); ++row) m_names.insert(captions.text(row, 0), captions.text(row, 1));
}

// A list of units has one a line.
QString StarterNames::of(const QString& stored) const {
    // A line is looked up without the blanks round it, but an unknown one keeps them, so a text
    // without known lines comes back unchanged and causes no update.
    QStringList lines = stored.split(u'\n');
    for (QString& line : lines)
        if (const QString name = m_names.value(line.trimmed()); !name.isEmpty()) line = name;
    return lines.join(u'\n');
}

void StarterNames::write(sqlserver::Connection& company) const {
    for (const Table& table : tables)
        write(company, table.name, table.key, SplitText(QString(namesOfTree), u" ") << table.ownNames);
    write(company, "MaterialDetail", "FieldName", {"DefaultRow"});
    // The condition leaves the other entries of Dictionary alone, even if their text equals a
    // caption.
    write(company, "Dictionary", "DicName", {"DicValue"}, "DicName In ('DefaultAnbarName','Rial','FRial')");
    for (const char* currencies : {"ExchangeBasic", "ExchangeBasicFirst"})  // the options name the base currency, too
        write(company, currencies, "ExchangeID", {"ExchangeName"});
    company.run(
        sql("Update Dictionary Set DicValue=%s Where DicName='BooksLanguage'", Phrase{u"1", u"2", u"3"}.text()));
}

// Column 0 of the result is the key, hence columns[column - 1]. The update finds its row by the
// key alone and doesn't repeat `condition`, so the key must be unique in the whole table.
void StarterNames::write(sqlserver::Connection& company, const QString& table, const QString& key,
                         const QStringList& columns, const QString& condition) const {
    const auto rows = company.select(sql("Select %i,%c From %i Where %c", key, columns.join(u','), table, condition));
    for (int row = 0; row < rows.rowCount(); ++row) {
        QStringList changes;
        for (int column = 1; column <= columns.size(); ++column)
            if (const QString stored = rows.text(row, column), name = of(stored); name != stored)
                changes << sql("%i=%u", columns[column - 1], name);
        if (!changes.isEmpty())
            company.run(sql("Update %i Set %c Where %i=%u", table, changes.join(u','), key, rows.text(row, 0)));
    }
}
