// Subtotals of the ledger's lines by the first characters of a code. They are made in the memory table: among the rows
// on show they would be matched and listed as if they were movements.
#include "actions/Command.h"
#include "actions/engines/accounts/CodeLevels.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/rows/RowRuns.h"
#include "actions/engines/rows/Sides.h"
#include "catalog/SourceQueries.h"
#include "forms/reconcile/ReconcileCall.h"
#include "toolkit/values/Texts.h"

namespace {

// The constructor reads just the parameter and the code lengths. The columns are looked up in
// add(), so the table may be filled in between, as sumLedger does.
class Subtotals {
public:
    Subtotals(GridTable& rows, const Items& items) : m_rows(rows), m_items(items) {
        m_items[CFlag];  // fewer items are an error
        m_table = item(OneField).contains(u"Free") ? "SubjectFree" : "Subject";
        // At least one character, since an empty prefix would put different accounts into one
        // group.
        m_prefixLength = std::max(1, codeLength(m_table, number(SLevel)));
        m_levelLength = codeLength(m_table, number(SLevel) + 1);
    }

    void add(const GridTable& defaults) {
        const Column tag = field(u"Tag"), date = field(u"SanadDate");
        // Read before the new rows are placed, since a subtotal may then stand in row 1.
        const QString firstDate = date.text(1);
        if (tag.text(1) == u"5") column(MBedField).set(1, column(BedField).text(1));  // balance brought forward
        NewRows added(m_rows, defaults);
        // groups() is complete before the first row is added, and the new rows move to their
        // places in place(), so the firstRow of later groups still holds in this loop.
        for (const Group& group : groups()) write(group, added);
        added.place();
        // Only now may the lines go: dropping them earlier would shift the rows that firstRow
        // points to. groups() gave them the tag 2.
        if (number(KindDel) != 0) dropTagged(m_rows, u"2");
        for (const int row : m_rows.dataRows()) date.set(row, firstDate);
    }

private:
    // clang-format off
    enum Item { OneField, TwoField, BedField, MBedField, BesField, MBesField, SLevel, KindSum, KindDel, FWhere, OWhere,
                AWhere, CFlag, NotSum };
    // clang-format on
    struct Group {
        QString prefix, second;
        int firstRow = 0;
        Amount debit = {}, credit = {};
    };

    QString item(Item which) const { return m_items.value(which).trimmed(); }
    int number(Item which) const { return int(CleanTextToInt64(item(which))); }
    Column field(QStringView name) const { return Column::byField(m_rows, name); }
    Column column(Item which) const { return field(item(which)); }

    // Compares text and not numbers, so 100 comes before 20. With a field but an unknown sign, no
    // row passes.
    bool passesFilter(int row) const {
        if (item(FWhere).isEmpty()) return true;
        const int order = column(FWhere).text(row).compare(item(AWhere));
        const QString how = item(OWhere);
        return (how == u":" && order == 0) || (how == u">" && order > 0) || (how == u"<" && order < 0);
    }

    // Takes the length of a code. With a prefix of 3 and a next level of 5 characters, level 1
    // counts codes of 3 and 5 but not of 8; with CFlag, or at a level other than 1 and 2, 8 counts
    // too. Codes shorter than the prefix don't.
    bool counts(qsizetype codeLength) const {
        const bool anyDepth = item(CFlag) == u"True" || (number(SLevel) != 1 && number(SLevel) != 2);
        return codeLength == m_prefixLength ||
               (codeLength > m_prefixLength && (anyDepth || codeLength == m_levelLength));
    }

    // Groups of neighbouring rows with the same codes. A row that doesn't count doesn't end a group.
    std::vector<Group> groups() const {
        std::vector<Group> found;
        const Column code = column(OneField), second = column(TwoField), debit = column(BedField),
                     credit = column(BesField), tag = field(u"Tag");
        for (const int row : m_rows.dataRows()) {
            if (!counts(code.text(row).size()) || !passesFilter(row)) continue;
            const Group own{code.text(row).left(m_prefixLength), second.text(row), row};
            // Only the last group is compared. Accounts in the order A, A, B, A give three groups,
            // so the lines must be sorted for one subtotal per account.
            if (found.empty() || found.back().prefix != own.prefix || found.back().second != own.second)
                found.push_back(own);
            found.back().debit += debit.amount(row);
            found.back().credit += credit.amount(row);
            // Just the lines that went into a sum are marked for dropping; those that the filter
            // passed over stay.
            if (number(KindDel) != 0 && tag.text(row) == u"0") tag.set(row, QStringLiteral("2"));
        }
        return found;
    }

    void write(const Group& group, NewRows& added) const {
        // One row holds both sums, even if they are zero. Otherwise debit and credit get a row
        // each, told apart by BedFlag, and a side without a sum gets none.
        if (number(KindSum) != 0) return writeRow(oneRowOf(group, added), group, "0");
        if (!group.debit.isZero())
            writeRow(added.before(group.firstRow), {group.prefix, group.second, 0, group.debit, {}}, "0");
        if (!group.credit.isZero())
            writeRow(added.before(group.firstRow), {group.prefix, group.second, 0, {}, group.credit}, "1");
    }

    // Row for the sums of a group. If the lines are filtered and have a subtotal already, that row takes the sums.
    int oneRowOf(const Group& group, NewRows& added) const {
        // The subtotal may stand above the group's first line or be that line itself. For a group
        // that begins in row 1, the first candidate is the heading row 0, which is passed over.
        for (const int row : {group.firstRow - 1, group.firstRow})
            if (row >= 1 && !item(FWhere).isEmpty() && field(u"Tag").text(row) == u"1" &&
                column(OneField).text(row) == group.prefix)
                return row;
        return added.before(group.firstRow);
    }

    void writeRow(int row, const Group& sums, const char* bedFlag) const {
        column(OneField).set(row, sums.prefix);
        column(TwoField).set(row, sums.second);
        // The sums go into columns of their own and the movements are set to 0, so that a subtotal
        // adds nothing to the debits and credits of the lines.
        for (const Item movement : {BedField, BesField}) column(movement).set(row, QStringLiteral("0"));
        column(MBedField).set(row, roundedText(sums.debit));
        column(MBesField).set(row, roundedText(sums.credit));
        field(u"BedFlag").set(row, QString::fromLatin1(bedFlag));
        field(u"Tag").set(row, QStringLiteral("1"));
        // Set only for an account with others below it.
        if (item(NotSum) == u"True" && HasChildRows(m_table, sums.prefix))
            field(u"NotSum").set(row, QStringLiteral("1"));
    }

    GridTable& m_rows;
    const Items m_items;
    QString m_table;
    int m_prefixLength = 1, m_levelLength = 0;
};

void sumLedger(ReconcileCall& call) {
    Subtotals subtotals(call.state.RData, commaItems(call.p1));
    // The work is done on a copy, so the ledger on show keeps its rows. It also serves add() as
    // the model for new rows.
    call.state.RData.Assign(call.ledger);
    subtotals.add(call.ledger);
}

}  // namespace

extern const Commands reconcileSubtotalCommands = {
    {"Summing", In::Reconcile,
     "code, second key, debit, debit sum, credit, credit sum, level, one row, drop lines, filter field, : > or <, "
     "value, all depths[, mark groups]",
     "Copies the ledger's lines into the memory table, with a subtotal above each run of one account", sumLedger},
};
