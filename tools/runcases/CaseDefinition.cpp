/*
 * Turns the lines of a case into a stored definition: one record in Objects, and one in ObjectRows
 * for each field that the case names. The fields are gathered in memory first, because several
 * lines may add to the same field, and are stored once the ObjectID is known. writeTabsAround
 * comes after writeDefinition, since its only row refers to the stored definition by name.
 */
#include "CaseDefinition.h"
#include "catalog/OwnQueries.h"

#include "../makedata/forms/FieldWords.h"
#include "catalog/Definition.h"
#include "catalog/menus/Menus.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int reconciliationType = 13;  // its header fields are the columns of its grid

using Record = QMap<QString, QString>;

struct Field {
    QString name;
    Record record;
};

int insert(const QString& table, const Record& record, const QString& key) {
    TDualList values;
    for (const auto& [name, value] : record.asKeyValueRange()) values.AddItem(name, value);
    return mainQuery().ProInsert({}, table, values, key);
}

// Finds a field by name and class, so a header field and a column of the same name are two
// records. The reference points into the vector: use it before the next call, which may append and
// move the records.
Record& fieldNamed(std::vector<Field>& fields, const QString& name, bool header) {
    const QString className = header ? "MainRow" : "Row";
    for (Field& field : fields)
        if (field.name == name && field.record["ClassName"] == className) return field.record;
    // Header fields and columns are counted together in the order of their first mention: with two
    // fields present, the new one gets OrderRow 3.
    const Record plain{{"ClassName", className},
                       {"RowName", name},
                       {"FieldName", name},
                       {"RowCaption", name},
                       {"RowType", "EtText"},
                       {"RowWidth", "100"},
                       {"RowTops", header ? "1" : "0"},
                       {"OrderRow", QString::number(fields.size() + 1)}};
    return fields.emplace_back(name, plain).record;
}

// "Price amount sum" gives words, "Price.OnExit = Functions" a column of ObjectRows.
void describe(std::vector<Field>& fields, const QString& line, bool header) {
    if (line.contains(u'=')) {
        const auto [name, value] = nameAndValue(line);
        fieldNamed(fields, name.section(u'.', 0, 0), header)[name.section(u'.', 1)] = value;
        return;
    }
    // The first word is the field's name. There is one, since readLines drops blank lines.
    QStringList words = line.split(u' ', Qt::SkipEmptyParts);
    Record& record = fieldNamed(fields, words.takeFirst(), header);
    for (const QString& word : words) {
        if (std::ranges::none_of(fieldWords, [&](const FieldWord& row) { return word == row.word; }))
            throw CaseFailure("no field is \"" + word + '"');
        // A word may stand in several rows and then sets several columns, so the loop doesn't end
        // at the first match.
        for (const FieldWord& row : fieldWords)
            if (word == row.word) record[row.column] = row.value;
    }
}

}  // namespace

// Reads the whole case, including lines that run later, so a column first named in a "rows" block
// below the "window" line is there when the window opens.
int writeDefinition(const Case& source, int type) {
    const bool isInner = mainQuery().ExistRecord("Objects", "Name", "'Case'");
    Record object{
        {"Name", isInner ? "InnerCase" : "Case"}, {"Caption", "Case"}, {"Model", "1"}, {"Type", QString::number(type)}};
    std::vector<Field> fields;
    for (const CaseLine& line : source.lines) {
        if (line.word == u"object") {
            for (const QString& setting : line.block)
                object[nameAndValue(setting).first] = nameAndValue(setting).second;
        } else if (line.word == u"columns" || line.word == u"fields") {
            for (const QString& field : line.block) describe(fields, field, line.word == u"fields");
        } else if (line.word == u"rows" || line.word == u"grid" || line.word == u"bank") {
            // In a reconciliation the ledger's names become header fields and those of "bank"
            // become columns. Other types get columns from all three words.
            const bool ofLedger = type == reconciliationType && line.word != u"bank";
            for (const QString& name : cellsOf(line.block.value(0))) fieldNamed(fields, name, ofLedger);
        } else if (line.word == u"set" && line.rest.startsWith(u"Master.")) {
            // "set Master.Price = 5" makes sure that there is a header field Price.
            fieldNamed(fields, nameAndValue(line.rest).first.section(u'.', 1), true);
        }
    }
    const int objectId = insert("Objects", object, "ObjectID");
    mainQuery().RunSQL(
        sql("Insert Into UserRules (ParentCode,ObjectID,CanView,CanInsert,CanEdit,CanDelete) "
            "Values (1,%n,1,1,1,1)",
            objectId));
    for (Field& field : fields) {
        // fieldNamed gave the header fields a "1" here. This type shows them as columns of a grid,
        // so it is taken back.
        if (type == reconciliationType) field.record["RowTops"] = "0";
        field.record["ObjectID"] = QString::number(objectId);
        insert("ObjectRows", field.record, "ObjectRowID");
    }
    forgetMenus();
    return objectId;
}

int writeTabsAround(int objectId, int type) {
    const int tabs =
        insert("Objects", {{"Name", "CaseTabs"}, {"Caption", "Case"}, {"Model", "1"}, {"Type", QString::number(type)}},
               "ObjectID");
    insert("ObjectRows",
           {{"ObjectID", QString::number(tabs)},
            {"ClassName", "Row"},
            {"RowCaption", "Case"},
            {"FieldName", definition(objectId)->object.ByName(u"Name")}},
           "ObjectRowID");
    forgetMenus();
    return tabs;
}
