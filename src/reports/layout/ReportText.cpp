/*
 * Carries a printed layout between the database and a text of lines. The first line is the object
 * id, the third the header row, and after MainMenu and ReportDetail come the menu and element
 * rows, as name~value items joined by |. On the way out storedReportText feeds reportTextLines,
 * which feeds writeReportFile; on the way in readReportText feeds storeReportText. reasonAgainst
 * judges the header's model and statements: reportTextLines asks it itself, while storeReportText
 * leaves that to its caller, who has to ask first.
 */
#include "reports/layout/ReportText.h"

#include "catalog/users/FirstRights.h"
#include "session/Texts.h"
#include "session/WholeFile.h"
#include "sqlserver/OnlyReads.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/values/Texts.h"

#include <QHash>
#include <QRegularExpression>

namespace {

constexpr int reportModel = 2;
constexpr Phrase nameOfWindow{u"%1 نام یک فرم برنامه است، نه فرم چاپی. چیزی تغییر نکرد.",
                              u"%1 is the name of a window, not of a printed layout. Nothing was changed.",
                              u"%1 اسم نافذة وليس نموذج طباعة. لم يتغير شيء."};
constexpr Phrase isWindow{u"این فایل یک فرم برنامه است، نه فرم چاپی. چیزی تغییر نکرد.",
                          u"This file holds a window, not a printed layout. Nothing was changed.",
                          u"يحوي هذا الملف نافذة وليس نموذج طباعة. لم يتغير شيء."},
    doesMore{
        u"فرم چاپی یک فایل فقط سطرهایش را با یک SELECT می‌خواند، بدون INTO. این یکی کار دیگری هم می‌کند. چیزی تغییر نکرد: %1",
        u"A printed layout from a file only reads its rows, by one SELECT without INTO. This one does more. "
        u"Nothing was changed: %1",
        u"نموذج الطباعة من ملف يقرأ سطوره فقط بعبارة SELECT واحدة بلا INTO. وهذا يفعل أكثر من ذلك. لم يتغير شيء: %1"};
constexpr Phrase notWritable{
    u"این متن «|» یا چند سطر دارد و در چنین فایلی جا نمی‌گیرد؛ گزارش را در یک بسته ببرید: %1",
    u"Such a file can't hold this text, for its \"|\" or its lines; use a package: %1",
    u"لا يحمل هذا الملف نصا فيه «|» أو عدة أسطر؛ استعمل حزمة: %1"};

// A statement means the same on one line, unless a comment ends at the break.
QString rowLine(const TDualList& row) {
    static const QRegularExpression lineBreak(QStringLiteral("[\r\n]+"));
    QStringList items;
    for (const TDualItem& item : row) {
        QString value = item.Value.trimmed();
        const bool isStatement = sameName(item.Name, u"SqlField") || sameName(item.Name, u"DataSet");
        // Joining the lines of a statement with a -- comment would turn what follows into comment,
        // so such a text keeps its breaks and is refused below. A ~ in a value needs no refusal,
        // since readRow splits an item at its first one only.
        if (isStatement && !value.contains(u"--")) value.replace(lineBreak, QStringLiteral(" "));
        if (value.contains(u'|') || value.contains(lineBreak))
            throw std::runtime_error(notWritable.text().arg(value.simplified()).toStdString());
        items += item.Name + u'~' + value;
    }
    return items.join(u'|');
}

// A null is left out, since the reader makes new rows of them.
std::vector<TDualList> storedRows(TZyQuery& query, const char* table, const char* order, int objectId) {
    std::vector<TDualList> rows;
    query.ExecSQL(sql("Select * From %i Where ObjectID=%n Order By %c", table, objectId, order));
    for (; !query.atEnd(); query.next()) {
        TDualList& row = rows.emplace_back();
        for (int field = 0; field < query.fieldCount(); ++field) {
            if (!query.isNull(query.fieldName(field))) row.AddItem(query.fieldName(field), query.text(field));
        }
    }
    return rows;
}

std::optional<TDualList> readRow(const QString& line) {
    TDualList row;
    for (const QString& item : SplitText(line, u"|")) {
        if (item.isEmpty()) continue;
        // An item without ~ makes the whole line unreadable; a blank line gives no row either, and
        // readReportText tells the two apart.
        if (!item.contains(u'~')) return {};
        const QString name = item.section(u'~', 0, 0).trimmed(), value = item.section(u'~', 1).trimmed();
        if (TDualItem* known = row.ItemByName(name))
            known->Value = value;  // a column may stand in the text several times: the last value counts
        else
            row.AddItem(name, value);
    }
    return row.Count() > 0 ? std::optional(row) : std::nullopt;
}

void assign(TZyQuery& record, const TDualList& row) {
    for (const TDualItem& item : row) {
        record.fieldIndex(item.Name);  // a column that the table lacks is an error
        if (record.canModify(item.Name)) record.setField(item.Name, item.Value);
    }
}

int storeHeader(TZyQuery& record, const ReportText& report) {
    // Ids differ between installations: the file's may belong to a window here, or to somebody's own layout.
    const QString name = report.header.ByName(u"Name");
    // A name decides where there is one. Without it the id counts, but only together with the
    // model, so that a window with the same id isn't found and a new object is appended instead.
    const bool exists = record.ExecSQL(name.isEmpty() ? sql("Select * From Objects Where ObjectID=%n And Model=%n",
                                                            report.objectId, reportModel)
                                                      : sql("Select * From Objects Where Name=%u", name)) > 0;
    if (exists && record.integer(u"Model") != reportModel)
        throw sqlserver::Error(sqlserver::ErrorKind::Name, nameOfWindow.text().arg(record.text(u"Name")));
    exists ? record.edit() : record.append();
    assign(record, report.header);
    // Set after assign, so that it overrules whatever model the file names.
    record.setField(u"Model", QString::number(reportModel));
    record.post();
    const int objectId = record.integer(u"ObjectID");
    // Only a new object gets first rights; an existing one isn't given them again.
    if (!exists) giveFirstRights(*record.connection(), objectId);
    return objectId;
}

// Leaves the new rows open, in their order.
void replaceRows(TZyQuery& record, const char* table, int objectId, const std::vector<TDualList>& rows) {
    record.RunSQL(sql("Delete From %i Where ObjectID=%n", table, objectId));
    // Opened after the delete, the record starts without rows and then holds the appended ones in
    // the order of the list, which renewParents relies on.
    record.ExecSQL(sql("Select * From %i Where ObjectID=%n", table, objectId));
    for (const TDualList& row : rows) {
        record.append();
        assign(record, row);
        record.setField(u"ObjectID", QString::number(objectId));
        record.post();
    }
}

// The entries got new codes, and those below them must follow.
void renewParents(TZyQuery& stored, const std::vector<TDualList>& menus) {
    QHash<QString, QString> newCodes;
    stored.first();
    // Pairs the nth menu with the nth stored row, so the record must still be open on exactly
    // these rows. All codes are gathered before any parent is changed, because a child may stand
    // before its parent.
    for (const TDualList& menu : menus) {
        if (menu.ItemByName(u"MenuCode")) newCodes.insert(menu.ByName(u"MenuCode"), stored.text(u"MenuCode"));
        stored.next();
    }
    for (stored.first(); !stored.atEnd(); stored.next()) {
        // The row still holds the parent code of the file. If menus 10 and 11, the second below
        // the first, were stored as 501 and 502, parent 10 becomes 501; a parent that isn't in the
        // list becomes 0.
        const QString parent = newCodes.value(stored.text(u"ParentCode"), QStringLiteral("0"));
        stored.edit();
        stored.setField(u"ParentCode", parent);
        stored.post();
    }
}

}  // namespace

std::optional<ReportText> readReportText(const QStringList& lines) {
    ReportText report;
    bool isNumber = false;
    report.objectId = lines.value(0).trimmed().toInt(&isNumber);
    // value() gives an empty string past the end, so a text that is too short is refused here like
    // a wrong one.
    const auto header = readRow(lines.value(2));
    if (!isNumber || lines.value(1).trimmed() != u"ReportHeader" || !header) return {};
    report.header = *header;
    // Without this line the report has a header only, and storing it removes the rows that an
    // existing layout had.
    if (lines.value(3).trimmed() != u"MainMenu") return report;

    std::vector<TDualList>* section = &report.menus;
    for (const QString& line : lines.mid(4)) {
        if (line.trimmed() == u"ReportDetail")
            section = &report.elements;
        else if (const auto row = readRow(line))
            section->push_back(*row);
        else if (!line.trimmed().isEmpty())
            return {};
    }
    return report;
}

QString reasonAgainst(const ReportText& report) {
    for (const TDualItem& item : report.header) {
        const bool isTable = sameName(item.Name, u"DataSet"), isStatement = sameName(item.Name, u"SqlField");
        // A Model that isn't a number counts as 0 and so as a window; a header without one passes,
        // and storeHeader fills it in.
        if (sameName(item.Name, u"Model") && item.Value.toInt() != reportModel) return isWindow;
        if (item.Value.isEmpty() || !(isTable || isStatement)) continue;
        // A DataSet that doesn't start with select is taken for a table name and completed to a
        // statement, so that onlyReads gets something whole to judge.
        const bool isName = isTable && !item.Value.startsWith(u"select", Qt::CaseInsensitive);
        if (!sqlserver::onlyReads(isName ? "Select * From " + item.Value : item.Value))
            return doesMore.text().arg(item.Value);
    }
    return {};
}

QStringList reportTextLines(const ReportText& report) {
    if (const QString reason = reasonAgainst(report); !reason.isEmpty()) throw std::runtime_error(reason.toStdString());
    QStringList lines{QString::number(report.objectId), "ReportHeader", rowLine(report.header), "MainMenu"};
    for (const TDualList& menu : report.menus) lines += rowLine(menu);
    lines += "ReportDetail";
    for (const TDualList& element : report.elements) lines += rowLine(element);
    return lines;
}

void writeReportFile(const QString& path, const QStringList& lines) {
    WholeFile file(path);
    // The conditions run from left to right and stop at the first failure, so a failed write isn't
    // committed.
    if (!file.open(QIODevice::WriteOnly) || file.write((lines.join("\r\n") + "\r\n").toUtf8()) < 0 || !file.commit())
        throw std::runtime_error((path + ": " + file.errorString()).toStdString());
}

// The header names every column: the reader changes an existing row, and what it isn't told would stay as it was.
ReportText storedReportText(sqlserver::Connection& main, int objectId) {
    TZyQuery query(&main);
    ReportText report{objectId, {}, {}, {}};
    query.ExecSQL(sql("Select * From Objects Where ObjectID=%n", objectId));
    report.header.FillDataBase(query);
    report.menus = storedRows(query, "MenuDesign", "MenuCode", objectId);
    report.elements = storedRows(query, "ObjectRows", "ClassName,OrderRow,ObjectRowID", objectId);
    return report;
}

int storeReportText(sqlserver::Connection& main, const ReportText& report) {
    TZyQuery record(&main);
    // The header comes first because it yields the id for the rows, and renewParents has to follow
    // the menus at once, before record is opened on ObjectRows. An exception on the way leaves
    // commit() uncalled.
    sqlserver::Transaction transaction(main);
    const int objectId = storeHeader(record, report);
    replaceRows(record, "MenuDesign", objectId, report.menus);
    renewParents(record, report.menus);
    replaceRows(record, "ObjectRows", objectId, report.elements);
    transaction.commit();
    return objectId;
}
