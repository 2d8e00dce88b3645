/*
 * Replaces the names in the starter tables by their captions, row by row, and writes back only
 * what differs. nameStarterData lists the tables and columns, and Names reads each row, looks its
 * texts up and updates it by its key.
 */
#include "shell/start/StarterNames.h"

#include "catalog/Languages.h"
#include "sqlserver/Connection.h"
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

class Names {
public:
    // A list of units has one a line.
    QString of(const QString& stored) const {
        // Each line is looked up by itself and put back in its place, so a list keeps its order
        // and its number of lines.
        QStringList lines = stored.split(u'\n');
        for (QString& line : lines) line = m_names.shown(0, line);
        return lines.join(u'\n');
    }

    void write(sqlserver::Connection& company, const QString& table, const QString& key, const QStringList& columns,
               const QString& condition = QStringLiteral("1=1")) const {
        // The key comes first in the result, so the names begin at column 1 and belong to
        // columns[column - 1].
        const auto rows =
            company.select(sql("Select %i,%c From %i Where %c", key, columns.join(u','), table, condition));
        for (int row = 0; row < rows.rowCount(); ++row) {
            QStringList changes;
            for (int column = 1; column <= columns.size(); ++column)
                if (const QString stored = rows.text(row, column), name = of(stored); name != stored)
                    changes << sql("%i=%u", columns[column - 1], name);
            // The row is found by its key alone, without `condition`, so the key has to tell the
            // rows of a table apart.
            if (!changes.isEmpty())
                company.run(sql("Update %i Set %c Where %i=%u", table, changes.join(u','), key, rows.text(row, 0)));
        }
    }

private:
    CaptionTable m_names{u"Names"};
};

}  // namespace

void nameStarterData(sqlserver::Connection& company) {
    const Names names;
    for (const Table& table : tables)
        names.write(company, table.name, table.key, SplitText(QString(namesOfTree), u" ") << table.ownNames);
    names.write(company, "MaterialDetail", "FieldName", {"DefaultRow"});
    names.write(company, "Dictionary", "DicName", {"DicValue"}, "DicName='DefaultAnbarName'");
}
