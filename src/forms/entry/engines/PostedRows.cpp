/*
 * Rebuilds the rows of a posted document from its voucher lines and puts the window into the
 * matching state. linesWhere() fetches the lines, buildRows() gives each ColumnNum a grid row, and
 * LineReader copies every line into its row through the posting rule that fits it best.
 * showStoredDocument() wraps this for a document that is to be edited, and becomeNewReceipt()
 * takes that state back while the rows stay.
 */
#include "forms/entry/engines/PostedRows.h"

#include "actions/engines/rows/BulkWrite.h"
#include "catalog/Definition.h"
#include "catalog/formulas/RowTemplate.h"
#include "forms/entry/engines/EntryRows.h"
#include "forms/entry/engines/PanelValues.h"
#include "forms/entry/engines/RowKeys.h"
#include "posting/BookChanges.h"
#include "posting/PostingRules.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/Services.h"
#include "session/Session.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr TColor white = 0xFFFFFF;
constexpr Phrase idHasChanged{u"شناسه فرم تغییر نموده است ، مجددا وارد سند شوید و ویرایش نمایید",
                              u"The form id has been changed, re-enter the document, and edit",
                              u"تم تغيير النموذج ، وأعد إدخال المستند وتعديله"};

struct ReadBack {
    QStringList leftOut = {};  // columns of the lines
    QStringList taken = {};    // into the fields of their own name, whatever the rule says
};

// Each line is read by the rule that wrote it, so that the credit line of a row doesn't put its account and its empty
// debit in the place of the debit line's. Another computer numbers the rules anew, and so does whoever puts one in
// between: what the line says and holds tells its rule, and the number only where rules are alike.
class LineReader {
public:
    // The field and column numbers of each rule are looked up once here, not for every line.
    // Without a row rule, one rule without a definition is added: it still copies the fields in
    // `taken`, and copyTo() needs at least one rule, since it dereferences the best one.
    LineReader(const EntryCall& call, const TZyQuery& lines, const ReadBack& how)
        : m_grid(call.grid()), m_lines(lines) {
        const std::shared_ptr<const Definition> stored = designOf(call.form);
        for (size_t index = 0; stored && index < stored->rules.size(); ++index)
            if (const TDualList& rule = stored->rules[index]; isRowRule(rule))
                m_rules.push_back({rule.ByName(u"ObjectDocId").trimmed(), rule.ByName(u"Bedehkar").trimmed().isEmpty(),
                                   anyTextOf(sqlserver::withPersianLetters(rule.ByName(u"DocNote"))), bind(rule, how)});
        if (m_rules.empty()) m_rules.push_back({.pairs = bind({}, how)});
    }

    void copyTo(int row) const {
        // Of rules with equal points the first in the definition wins.
        const auto own = std::ranges::max_element(m_rules, {}, [this](const Rule& rule) { return likeness(rule); });
        for (const auto& [field, column] : own->pairs) m_grid.setCell(column, row, m_lines.text(field));
    }

private:
    using Pairs = std::vector<std::pair<int, int>>;  // field of the line, column of the grid
    struct Rule {
        QString id = {};
        bool credits = false;
        QRegularExpression note = {};
        Pairs pairs = {};
    };

    int likeness(const Rule& rule) const {
        constexpr int much = 1000;  // more than a rule has columns
        const bool credits = CleanTextToReal(m_lines.text(u"Bestankar")) != 0,
                   saysSo =
                       rule.note.match(sqlserver::withPersianLetters(m_lines.text(u"DocNote")).trimmed()).hasMatch();
        // The side counts more than note and number together, and these more than all columns. A
        // rule of the right side with five filled fields and two empty ones gets 4000 + 5 - 2 =
        // 4003. One of the wrong side whose note and number fit, with seven filled fields, gets
        // 3007 and loses.
        int points = (rule.credits == credits ? 4 * much : 0) + (saysSo ? 2 * much : 0) +
                     (rule.id == m_lines.text(u"RowName").trimmed() ? much : 0);
        for (const auto& [field, column] : rule.pairs) points += m_lines.text(field).trimmed().isEmpty() ? -1 : 1;
        return points;
    }

    Pairs bind(const TDualList& rule, const ReadBack& how) const {
        Pairs pairs;
        const auto add = [&](const QString& field, int column) {
            // Column 0 and unknown columns (below 0) are passed over, and so are fields that the
            // query didn't return.
            if (column > 0 && m_lines.hasField(field)) pairs.emplace_back(m_lines.fieldIndex(field), column);
        };
        for (const TDualItem& item : rule) {
            const QString target = item.Value.trimmed();
            if (target.isEmpty() || how.leftOut.contains(item.Name, Qt::CaseInsensitive)) continue;
            // A rule's target may be the field name of one column and the display name of another;
            // then both columns get the value.
            add(item.Name, m_grid.fieldIndex(target));
            if (m_grid.nameIndex(target) != m_grid.fieldIndex(target)) add(item.Name, m_grid.nameIndex(target));
        }
        // RowName is read back even where no rule mentions it, provided that the grid has such a
        // column.
        for (const QString& field : how.taken + QStringList{"RowName"}) add(field, m_grid.fieldIndex(field));
        return pairs;
    }

    GridTable& m_grid;
    const TZyQuery& m_lines;
    std::vector<Rule> m_rules;
};

TZyQuery linesWhere(const EntryCall& call, const QString& condition, const char* order) {
    TZyQuery lines = call.books();
    // The condition stands in brackets, so that an Or in it can't get round the year and the check
    // for lines in use.
    lines.ExecSQL(sql("Select * From Documents Where (%c) And SanadYear=%n And %c Order By %c", condition,
                      session().ActiveYear, lineIsInUse, order));
    return lines;
}

// Goes through the lines twice: first to number the rows, then to fill them. Rows follow the first
// appearance of their ColumnNum, so the query's order decides theirs: 7, 7, 0, 3 gives grid row 1
// for both lines with 7, row 2 for 3, and none for 0.
bool buildRows(EntryCall& call, TZyQuery& lines, const ReadBack& how) {
    GridTable& grid = call.grid();
    call.entry.rowsReplaced();
    // Two rows are the heading and one empty row. This is what remains on show if no line has a
    // ColumnNum.
    grid.setRowCount(2);
    grid.Clear();
    QHash<int, int> rowOf;
    for (lines.first(); !lines.atEnd(); lines.next())
        if (const int number = lines.integer(u"ColumnNum"); number != 0 && !rowOf.contains(number))
            rowOf.insert(number, int(rowOf.size()) + 1);
    if (rowOf.isEmpty()) return false;

    const BulkWrite writing(grid);
    const LineReader reader(call, lines, how);
    grid.setRowCount(int(rowOf.size()) + 1);
    for (lines.first(); !lines.atEnd(); lines.next())
        if (const int row = rowOf.value(lines.integer(u"ColumnNum"))) reader.copyTo(row);
    return true;
}

void setDocumentId(const EntryCall& call, int rasidNum) {  // where the header has the field; 0: a new document
    if (TZyColumn* id = call.form.MasterColumn.ColumnByField(u"RasidNum")) id->setValue(QString::number(rasidNum));
}

}  // namespace

bool LoadDocumentByCondition(EntryCall& call, const QString& condition) {
    TZyQuery lines = linesWhere(call, condition, "DocCode");
    const bool built = buildRows(call, lines, {});
    call.grid().updateTotals();
    return built;
}

bool LoadDocumentByResid(EntryCall& call, int rasidNum) {
    GridTable& grid = call.grid();
    // SanadOrder comes first in the sorting and so settles the order of the rebuilt rows.
    TZyQuery lines = linesWhere(call, sql("RasidNum=%n", rasidNum), "SanadOrder,DocCode");
    // Read before buildRows(), which moves the query through all its lines and leaves it at the
    // end.
    const QString voucher = lines.text(u"SanadNum");
    ReadBack how{.leftOut = {"ExchangeName", "ExchangeCode", "ExchangeCodeS"}};
    // These fields are taken by their own names only where the grid has the columns for them.
    if (grid.fieldIndex(editMarkField) >= 0) how.taken << "RasIdNum";
    if (grid.fieldIndex(u"ColumnNum") >= 0) how.taken << "ColumnNum";
    if (!call.form.HelpKeyword.isEmpty() && grid.fieldIndex(u"STypeTarkibi") >= 0)
        how.taken << "STypeTarkibi"
                  << "ATypeTarkibi"
                  << "VTypeTarkibi"
                  << "STypeText";
    if (!buildRows(call, lines, how)) {
        // Lines that all lack a ColumnNum also build no row, but they prove that the document
        // exists. Only a result without any line brings the message.
        if (lines.recordCount() == 0 && !call.entry.rules().hasTabs) {
            ++bookChanges;  // windows that still show the document are out of date
            ShowInfoBox(idHasChanged);
        }
        return false;
    }
    for (const int row : grid.dataRows()) {
        grid.setRowColor(row, white);
        grid.SetByName(u"SanadNumVar", row, voucher);
    }
    return true;
}

// The steps after the load run even if no row was built; the result merely tells the caller so.
// markSaved() stands last, after everything here that writes to the grid or the panel.
bool showStoredDocument(EntryCall& call, int rasidNum) {
    call.grid().Readonly = false;
    const bool built = LoadDocumentByResid(call, rasidNum);
    setDocumentId(call, rasidNum);
    call.grid().updateTotals();
    showOtherRowOnPanel(call);
    call.state.ResidMode = FmEditMode;
    call.state.CanEditForm = true;
    // The keys are taken after the id and the panel are filled, because a key may contain values
    // from outside the rows.
    rememberRowKeys(call);
    call.entry.markSaved();
    return built;
}

// Id 0 marks the document as new. With CanEditForm off, rowKeepsItsKey() is false for every row,
// and with dayAsRead empty isEarlierDays() is false, too.
void becomeNewReceipt(EntryCall& call, int number) {
    setDocumentId(call, 0);
    call.state.ResidMode = FmNewMode;
    call.state.ResidNumber = number;
    call.state.CanEditForm = call.state.isLookedAt = false;
    call.state.dayAsRead.clear();
}
