// Commands that bring records of another table into the document as rows. The records are found by a value of the form.
#include "actions/Command.h"
#include "actions/engines/loading/AppendRecords.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/KeepRows.h"
#include "admin/update/BooksUpdate.h"
#include "catalog/OwnQueries.h"
#include "catalog/PaperFields.h"
#include "catalog/codes/AccountNow.h"
#include "dialogs/ChoiceWindow.h"
#include "forms/document/commands/LookUps.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/UntouchedRow.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase fetchedBefore{u"«%1» در ردیف %2 آمده است", u"\"%1\" is in row %2 already", u"«%1» موجود في السطر %2"},
    notThere{u"«%1» پیدا نشد", u"\"%1\" was not found", u"لم يتم العثور على «%1»"},
    forAnother{
        u"ردیف‌ها برای %1 آمده‌اند و «%2» اکنون %3 است.\rهمین‌طور ذخیره شود؟ با «خیر» آنها را دوباره می‌آورید.",
        u"The rows were brought for %1, and \"%2\" is %3 now.\rSave them as they are? With No you bring them again.",
        u"جلبت الأسطر من أجل %1، و«%2» الآن %3.\rهل تحفظ كما هي؟ مع «لا» تجلبها من جديد."},
    whichOne{u"کدام «%1»؟", u"Which \"%1\"?", u"أي «%1»؟"};

bool warnOfRepeat(const Call& call, const QString& field, const QString& key) {
    const Column keys = Column::byField(call.grid(), field);
    for (const int row : call.grid().dataRows()) {
        if (keys.text(row) != key) continue;
        warn(call, fetchedBefore.text().arg(key, QString::number(row)));
        return true;
    }
    return false;
}

// Grid columns by which a row is compared with the records: those that a record fills. Others, such as a note, may
// differ.
std::vector<int> columnsOfRecords(const GridTable& grid, TZyQuery& records) {
    std::vector<int> columns;
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        if (column.FieldKind != fkData || !records.hasField(column.FieldName)) continue;
        for (records.first(); !records.atEnd(); records.next()) {
            if (records.text(column.FieldName).trimmed().isEmpty()) continue;
            columns.push_back(index);
            break;
        }
    }
    return columns;
}

// Positions of the records that no row of the document stands for yet. Two equal records need two rows.
std::vector<int> newRecords(GridTable& grid, TZyQuery& records) {
    const std::vector<int> columns = columnsOfRecords(grid, records);
    const auto standsFor = [&](int row) {
        return std::ranges::all_of(columns, [&](int index) {
            const TZyColumn& column = grid.column(index);
            const QString said = records.text(column.FieldName).trimmed(), held = grid.cell(index, row).trimmed();
            return said == held || (column.isNumber() && amountOrZero(said) == amountOrZero(held));
        });
    };
    std::vector<int> rows, found;
    for (const int row : grid.dataRows()) rows.push_back(row);
    for (int number = 1; number <= records.recordCount(); ++number) {
        records.setRecNo(number);
        const auto row = std::ranges::find_if(rows, standsFor);
        if (row == rows.end())
            found.push_back(number);
        else
            rows.erase(row);
    }
    return found;
}

// Position of the record that the user chooses from a list; 0: he takes none.
int chooseRecord(const Call& call, const QString& key, TZyQuery& records, const std::vector<int>& numbers) {
    QList<ListColumn> titles;
    QList<QStringList> rows(qsizetype(numbers.size()));
    for (const int index : call.grid().screenColumns()) {
        const TZyColumn& column = call.grid().column(index);
        if (index == 0 || !records.hasField(column.FieldName)) continue;
        QStringList texts;
        for (const int number : numbers) {
            records.setRecNo(number);
            const QString text = records.text(column.FieldName).trimmed();
            texts << (column.ColumnType == EtCurency ? FormatThousands(text) : text);
        }
        if (texts.join(QString()).isEmpty()) continue;
        titles.append({column.Title, column.Width, column.ColumnType == EtCurency});
        for (qsizetype row = 0; row < rows.size(); ++row) rows[row] << texts[row];
    }
    ChoiceWindow window(whichOne.text().arg(key), QStringLiteral("list-ul"), titles, call.window.widget());
    window.setRows(rows);
    return window.exec() == QDialog::Accepted ? numbers[size_t(window.current())] : 0;
}

// Moves `records` to the one that becomes a row. Records that the document has already are left out, and the user
// chooses from several. False: none is left, or he chose none.
bool findChosen(const Call& call, const QString& field, const QString& key, TZyQuery& records) {
    const std::vector<int> found = newRecords(call.grid(), records);
    if (found.empty()) return warnOfRepeat(call, field, key), false;
    const int chosen = found.size() == 1 ? found.front() : chooseRecord(call, key, records, found);
    if (chosen != 0) records.setRecNo(chosen);
    return chosen != 0;
}

void appendChosen(const Call& call, const QString& field, const QString& key, TZyQuery& records) {
    if (!findChosen(call, field, key, records)) return;
    appendRecord(call.grid(), RecordCopier(call.grid(), records, {}));
    call.grid().CalCulateFooter();
}

// Gives a row whose key was corrected the record of the new key. If the document has that record already, or the user
// chooses none, the row keeps its former key and record.
void replaceRecord(const Call& call, const QString& field, const QString& before, TZyQuery& records) {
    GridTable& grid = call.grid();
    const Column keys = Column::byField(grid, field);
    const int row = grid.currentRow();
    const QString key = keys.text(row);
    keys.set(row, before);
    if (!findChosen(call, field, key, records)) return;
    RecordCopier(grid, records, {}).copyTo(row);
    grid.CalCulateFooter();
}

// Brings the record of a key that the user typed into the current row. The empty last row is filled with it. In any
// other row it replaces what stands there, also if the key had been emptied before, since the row still holds the
// former record's amount.
void bringInItsPlace(const Call& call, const QString& field, const QString& key, TZyQuery& records) {
    GridTable& grid = call.grid();
    const Column keys = Column::byField(grid, field);
    const int row = grid.currentRow(), col = grid.currentCol();
    if (records.atEnd()) return;
    keys.set(row, {});
    const bool isNew = row == grid.rowCount() - 1 && isUntouched(grid, row);
    if (isNew) appendChosen(call, field, key, records);
    const bool isBrought = isNew && !keys.text(row).isEmpty();
    if (keys.text(row).isEmpty()) keys.set(row, key);
    const QString before = leftCell() && leftCell()->changed ? leftCell()->before.trimmed() : key;
    if (!isNew && before != key) replaceRecord(call, field, before, records);
    grid.placeCursor(col, row);
    // The cells behind the key are filled, so Enter leads to the key of the next row.
    if (isBrought) call.run("GoBelow", field, {}, {});
}

// Removes the rows of an earlier fetch, such as a recipe's materials for another quantity. The rows fetched in their
// place get the stores that the user had chosen for the goods, and are marked with the new quantity.
class FetchedAgain {
public:
    FetchedAgain(DocumentCall& call, const QString& markField)
        : m_grid(call.grid()), m_mark(Column::byField(m_grid, markField)) {
        if (!m_mark.exists()) return;
        for (const int row : m_grid.dataRows())
            if (isFetched(row)) m_stores[m_item.text(row)] = {m_store.text(row), m_name.text(row)};
        for (int row = m_grid.rowCount() - 1; row > 0; --row)
            if (isFetched(row)) call.state.scannedUnits.rowDeleted(row);
        if (keepRows(m_grid, [this](int row) { return !isFetched(row); }) > 0) m_grid.updateTotals();
    }

    void markWith(const Amount& factor) const {
        for (const int row : m_grid.dataRows()) {
            if (!isFetched(row)) continue;
            m_mark.set(row, factor.text());
            const auto known = m_stores.constFind(m_item.text(row));
            if (known == m_stores.cend()) continue;
            m_store.set(row, known->first);
            m_name.set(row, known->second);
        }
    }

private:
    bool isFetched(int row) const { return !m_mark.text(row).isEmpty(); }

    GridTable& m_grid;
    const Column m_mark, m_item = Column::byField(m_grid, u"MaterialCode"),
                         m_store = Column::byField(m_grid, u"AnbarColCode"),
                         m_name = Column::byField(m_grid, u"AnbarColName");
    QHash<QString, std::pair<QString, QString>> m_stores;
};

// This year's records with the key.
TZyQuery recordsWithKey(const QString& table, const QString& field, const QString& key) {
    // "+0" keeps the server from searching by the year, which would read all records of the year.
    return companyRecords(
        sql("Select * From %c Where SanadYear+0=%n And %c=%s Order By 1", table, session().ActiveYear, field, key));
}

// SQL for a column of last year's cheques. Accounts may have got other codes and names since, so this year's are taken.
QString thisYears(const QString& column) {
    static const QHash<QString, QString> accounts{
        {"FC7", "FC7"}, {"FC8", "FC7"}, {onCheque::drawer, onCheque::drawer}, {onCheque::drawerName, onCheque::drawer}};
    const QString own = sql("l.%i", column), account = accounts.value(column.toUpper());
    if (account.isEmpty()) return own;
    const QString code = accountNow("l." + account);
    return sameName(column, account)
               ? code
               : sql("IsNull((Select a.SubjectName From Subject a Where a.SubjectCode=%c),%c)", code, own);
}

// This year's cheques with the key, and last year's that the table `allKnown` lacks. Two years may have a cheque of the
// same number, so the other data of the cheques are compared, too.
TZyQuery withLastYears(const TZyQuery& records, const QString& table, const QString& field, const QString& key,
                       const QString& allKnown, const QString& lastYear) {
    QString same = sql("k.%c=l.%c And Abs(IsNull(k.Price,0)-IsNull(l.Price,0))<1", field, field);
    for (const QString& look : {onCheque::drawer, onCheque::bank, onCheque::bankAccount, onCheque::due})
        same += sql(" And IsNull(k.%c,'')=IsNull(%c,'')", look, thisYears(look));
    QStringList columns;
    for (int at = 0; at < records.fieldCount(); ++at) columns << thisYears(records.fieldName(at));
    return companyRecords(
        sql("Select * From %c Where SanadYear+0=%n And %c=%s Union All Select %c From %i.dbo.%c l "
            "Where l.%c=%s And Not Exists (Select k.%c From %c k Where k.SanadYear+0=%n And %c) "
            "Order By SanadYear Desc,FC14,FC10,FC7,FC12,FC13,Price",
            table, session().ActiveYear, field, key, columns.join(u','), lastYear, table, field, key, field, allKnown,
            session().ActiveYear, same));
}

void appendByKey(DocumentCall& call) {
    const Items fields = itemsOf(call.p1, u"-"), values = itemsOf(call.p2, u"-"), source = itemsOf(call.p3, u"-");
    if (source.size() > 1) call.result = call.value(source[1]);
    const QString key = call.value(values[0]);
    if (key.isEmpty()) return;
    TZyQuery records = recordsWithKey(source[0], fields[0], key);
    const bool isAgain = source.value(2) == u"again";
    if (const QString allKnown = source.value(3); !allKnown.isEmpty() && !isAgain)
        if (const auto lastYear = lastYearsUpdatedBooks())
            records = withLastYears(records, source[0], fields[0], key, allKnown, lastYear->catalog());
    const bool isChosen = source.value(2) == u"choose", comesOnce = source.value(2) == u"once",
               isTypedByHand = isChosen || isAgain || comesOnce || source.value(2) == u"all";
    if (values[0] == QStringLiteral("Main.") + fields[0]) return bringInItsPlace(call, fields[0], key, records);
    const FetchedAgain again(call, isAgain ? source.value(3) : QString());
    if (records.atEnd()) return isTypedByHand ? warn(call, notThere.text().arg(key)) : void();
    if (isChosen) return appendChosen(call, fields[0], records.text(fields[0]).trimmed(), records);
    if (comesOnce && warnOfRepeat(call, fields[0], records.text(fields[0]).trimmed())) return;
    AppendRule rule{.multiplied = fields.all().mid(1, 2), .factor = amountOf(call, values.value(1))};
    if (isTypedByHand)
        // A grid column that the table lacks stays empty. Without this function it would be an error.
        rule.fieldFor = [&](const TZyColumn&, const QString& field) {
            return records.hasField(field) ? field : QString();
        };
    const Column once = Column::byField(call.grid(), isAgain ? source.value(4) : QString());
    QSet<QString> kept;
    if (once.exists())
        for (const int row : call.grid().dataRows()) kept << once.text(row).trimmed();
    if (!kept.isEmpty()) rule.isWanted = [&] { return !kept.contains(records.text(source[4]).trimmed()); };
    appendRecords(call.grid(), records, rule);
    again.markWith(rule.factor);
}

// Asks whether rows may stay that were fetched for another quantity, such as a product's materials. If they may, they
// count as fetched for the new one.
void askWhetherFetchedFor(DocumentCall& call) {
    const Column mark = Column::byField(call.grid(), call.p2);
    const Amount now = amountOf(call, call.p1);
    const QString field = call.p1.section(u'.', -1);
    QString before;
    for (const int row : call.grid().dataRows())
        if (const Amount factor = mark.amount(row); !factor.isZero() && factor != now) before = factor.text();
    if (before.isEmpty()) return;
    if (!confirm(forAnother.text().arg(before, call.titleOf(field), now.text()))) {
        call.window.focusField(field);
        return call.stop();
    }
    for (const int row : call.grid().dataRows())
        if (!mark.amount(row).isZero()) mark.set(row, now.text());
}

}  // namespace

extern const Commands documentFetchedRowCommands = {
    {"SearchMahsoul", In::Documents,
     "key field[-multiplied field[-another]]; key[-multiplier]; table[-value that is the result[-once, all, choose[-table] "
     "or again-mark[-column]]]",
     "Adds a row for each of this year's records with the key; with \"once\" not when a row has that key, with \"choose\" "
     "only the one that the user takes, with \"all\" in any case, with \"again\" in place of the rows that have a mark, "
     "whose goods stay in their stores, but for records that a row without it has in that column. They say so when there is none. Last year's cheques count too, unless the second "
     "table has them. With \"Main.\" and the key field as the key, the row in which it was typed becomes its record",
     appendByKey},
    {"AskFetchedFor", In::Documents, "multiplier; mark",
     "Asks whether rows may stand that SearchMahsoul has fetched \"again\" for another multiplier",
     askWhetherFetchedFor},
};
