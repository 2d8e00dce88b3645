#include "posting/KeptCells.h"

#include "posting/RecordItems.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QHash>
#include <QRegularExpression>
#include <QSet>

#include <algorithm>
#include <array>

namespace {

// Columns of a voucher line that people fill: some of the program's columns, and all that a company has added. A
// company's columns come behind SNDTime, the program's last one.
std::vector<int> typedColumns(const TZyQuery& lines) {
    static const QRegularExpression typed("^(SubjectFree2?(Code|Name)|ProjectCode|DocNoteR|F([1-4]?\\d))$",
                                          QRegularExpression::CaseInsensitiveOption);
    std::vector<int> columns;
    bool isOwn = false;
    for (int field = 0; field < lines.fieldCount(); ++field) {
        const QString name = lines.rows().column(field).name;
        if (isOwn || typed.match(name).hasMatch()) columns.push_back(field);
        isOwn |= sameName(name, u"SNDTime");
    }
    return columns;
}

bool isSameAmount(const TDualList& record, const TZyQuery& line) {
    return std::ranges::all_of(std::array{u"Bedehkar", u"Bestankar"}, [&](QStringView side) {
        return amountOrZero(record.ByName(side)) == amountOrZero(line.text(side));
    });
}

void addCells(TDualList& record, const TZyQuery& line, const std::vector<int>& columns) {
    for (const int field : columns) {
        const sqlserver::Column& column = line.rows().column(field);
        if (const QString text = line.text(field).trimmed(); !text.isEmpty())
            addMissingItem(record, column.name, text, column.type == sqlserver::Type::Text ? ftString : ftInteger);
    }
}

}  // namespace

void keepUnknownCells(PostedLines& lines, const GridTable& rows, TZyQuery& stored) {
    const std::vector<int> columns = typedColumns(stored);
    QHash<QString, QList<PostedLine*>> unserved;  // new lines whose old line isn't found yet, by account
    for (PostedLine& line : lines)
        if (line.gridRow > 0 && line.isWritten()) unserved[line.record.ByName(u"SubjectCode").trimmed()] << &line;
    QSet<int> taken;
    // Ways to tell which old line of the account a new line replaces. If the amount was corrected, the line's place in
    // the document tells.
    enum class By { Row, Amount, Place, Account };
    const QString rowKey = QStringLiteral("ColumnNum");
    const QList<By> ways = rows.fieldIndex(rowKey) >= 0 ? QList{By::Row} : QList{By::Amount, By::Place, By::Account};
    for (const By by : ways)
        for (stored.first(); !stored.atEnd(); stored.next()) {
            if (taken.contains(stored.recNo())) continue;
            QList<PostedLine*>& candidates = unserved[stored.text(u"SubjectCode").trimmed()];
            const auto line = std::ranges::find_if(candidates, [&](const PostedLine* each) {
                return by == By::Row      ? rows.GetByField(rowKey, each->gridRow).trimmed() == stored.text(rowKey)
                       : by == By::Amount ? isSameAmount(each->record, stored)
                       : by == By::Place  ? each - lines.data() == stored.recNo() - 1
                                          : true;
            });
            if (line == candidates.end()) continue;
            taken << stored.recNo();
            addCells((*line)->record, stored, columns);
            candidates.erase(line);
        }
}
