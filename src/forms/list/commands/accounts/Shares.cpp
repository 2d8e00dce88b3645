// The share register. A holder is a detail account; his voucher lines carry shares in (F28) and out (F29), and the
// register keeps their balance. A confirmed change of it voids the printed certificate, which moves into the history.
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/WholeRows.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/tokens/DateParts.h"
#include "forms/list/engines/Figures.h"
#include "session/Services.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/TypedNumber.h"

namespace {

// Works out from the voucher lines how many shares each holder has and writes that to the register
// or the listed rows, or marks the rows of holders who have none. Holdings adds the lines up once,
// up front; the commands then only look balances up, by holder and account or by holder alone.
// recountWithHistory also compares the new count with the holder's last TmpSaham entry and, once
// the user agrees, hands over to voidCertificate. shareOutProfit stands apart: it works on share
// figures already in the grid and writes its result only there.
class Holdings {
public:
    explicit Holdings(const QString& condition, const QString& in = "F28", const QString& out = "F29") {
        // The condition is bracketed so that an Or inside it can't let in lines without a holder.
        // The count over all years passes an empty condition.
        TZyQuery line =
            companyRecords(sql("Select SubjectCode, SubjectFreeCode, %c As SharesIn, %c As SharesOut From Documents "
                               "Where SubjectFreeCode<>'' And (%c)",
                               in, out, conditionOrAll(condition)));
        for (; !line.atEnd(); line.next()) {
            const Amount shares = amountOrZero(line.text(u"SharesIn")) - amountOrZero(line.text(u"SharesOut"));
            // Each line goes into both sums: 100 in and 30 out add 70 under account and holder
            // together, and 70 under the holder alone.
            m_inAccount[joinedKey({line.text(0), line.text(1)})] += shares;
            m_inAll[line.text(1).trimmed()] += shares;
        }
    }

    // A holder without voucher lines isn't in the hash and gets a default Amount, so callers
    // needn't test for him.
    Amount of(const QString& holder) const { return m_inAll.value(holder); }
    // The key has the account first, as the constructor builds it, while the arguments have the
    // holder first. A mix-up raises no error; it just finds nothing and reads as no shares.
    Amount of(const QString& holder, const QString& account) const {
        return m_inAccount.value(joinedKey({account, holder}));
    }

private:
    QHash<QString, Amount> m_inAccount, m_inAll;
};

struct RegisterRule {
    // Limits which voucher lines are added up, not which register rows are rewritten; the call's
    // optional sixth item chooses those.
    bool allYears = false;
};

// Rewrites the count of each register row that the condition admits. Holders without voucher lines
// are written too, so a count left from earlier doesn't survive.
void recountRegister(ListCall& call, const RegisterRule& rule) {
    const Items items = commaItems(call.p1);
    const QString table = items[0].trimmed(), start = items[4].trimmed();
    const QString prefix = start.contains(u'[') ? ResolvePlaceholder(start) : start;
    const Holdings holdings(rule.allYears ? QString() : inActiveYear(), items[2], items[3]);
    sqlserver::Transaction transaction(DmHesab().connection());
    TZyQuery holder = companyRecords(sql("Select * From %c Where %c", table, conditionOrAll(items.value(5))));
    for (; !holder.atEnd(); holder.next()) {
        // The account is put together from the call's start and the row's ParentCode: 31 and 05
        // look up account 3105.
        const Amount count = holdings.of(holder.text(QString(table + "Code")), prefix + holder.text(u"ParentCode"));
        holder.edit();
        holder.setField(items[1].trimmed(), roundedText(count));
        holder.post();
    }
    transaction.commit();
}

struct HolderRule {
    bool byPrefix = false;  // the second item begins the account's code, and a column ends it
};

void recountListedHolders(ListCall& call, const HolderRule& rule) {
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1);
    // One item with two uses: the name of the column that holds the whole account, or the leading
    // part of the account's code. A quote left in it would become part of the code and no balance
    // would be found.
    const QString named = call.form.ExpandSqlText(items[1], true).remove(u'\'').trimmed();
    const Column holder = Column::byField(rows, QString(items[0].trimmed() + "Code"));
    const Column account = Column::byField(rows, rule.byPrefix ? QStringLiteral("ParentCode") : named);
    const Column count = Column::byField(rows, items[2]), key = Column::byField(rows, items[4]);
    const Holdings holdings(inActiveYear());
    TZyQuery update = companyQuery();
    sqlserver::Transaction transaction(DmHesab().connection());
    forRows(rows, [&](int row) {
        const QString shares =
            roundedText(holdings.of(holder.text(row), (rule.byPrefix ? named : QString()) + account.text(row)));
        count.set(row, shares);
        // Without a key there is no record to address, so such a row shows its count in the list
        // but nothing is stored for it.
        if (key.text(row).isEmpty()) return;
        update.RunSQL(sql("Update %c Set %c=%n Where %c=%s", items[3], items[2], shares, items[4], key.text(row)));
    });
    transaction.commit();
}

void markHoldersWithoutShares(ListCall& call, const HolderRule& rule) {
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1);
    const Column holder = Column::byField(rows, items[0]), parent = Column::byField(rows, items[2]);
    const Column notSummed = Column::byField(rows, u"NotSum");
    // The column is emptied on every row, whether or not its holder has shares.
    const QString cleared = items.size() == 5 ? items[4].trimmed() : QString();
    // With a prefix the second item is part of an account and no condition, so 1=1 takes its
    // place. The fourth item limits the lines to the active year when it reads as 0; another
    // number takes all years.
    const Holdings holdings(sql("(%c) And %c", rule.byPrefix ? QStringLiteral("1=1") : items[1],
                                CleanTextToInt64(items[3]) == 0 ? inActiveYear() : QStringLiteral("1=1")));
    forRows(rows, [&](int row) {
        if (!cleared.isEmpty()) rows.SetByField(cleared, row, {});
        const Amount shares = rule.byPrefix ? holdings.of(holder.text(row), items[1].trimmed() + parent.text(row))
                                            : holdings.of(holder.text(row));
        // Only a balance of exactly zero is marked: 100 in and 100 out give 1, while a negative
        // balance stays in the totals.
        notSummed.set(row, shares.isZero() ? oneText : zeroText);
    });
}

// voidCertificate copies these fields and recountWithHistory blanks them in the list. The Update
// in voidCertificate spells the same six out by hand, so a new field has to go in there as well.
constexpr QStringView certificateFields[] = {u"PrintSaham", u"PrintDate", u"SahamNo",
                                             u"SahamDate",  u"TSaham",    u"TDate"};

// `history` stands on the holder's last entry.
void voidCertificate(TZyQuery& history, const QString& table, const QString& holder, const QString& shares) {
    sqlserver::Transaction transaction(DmHesab().connection());
    TZyQuery record = companyRecords(sql("Select * From %c Where %cCode=%s", table, table, holder));
    history.edit();
    // The copy has to be posted before the Update below wipes the same fields. A null field is
    // passed over and leaves the entry's own value alone.
    for (const QStringView field : certificateFields)
        if (!record.isNull(field)) history.setField(field, record.text(field));
    history.setField(u"RDate", todayText());
    history.setField(u"RTime", timeText());
    history.post();
    record.RunSQL(
        sql("Update %c Set PrintSaham=0, PrintDate='', SahamNo=0, SahamDate='', TSaham=0, TDate='' "
            "Where %cCode=%s",
            table, table, holder));
    // This becomes the entry that the next recount compares with. Its certificate fields stay
    // unset here and are filled when it is voided in turn.
    record.RunSQL(sql("Insert Into TmpSaham (Code, Saham) Values (%s, %n)", holder, shares));
    transaction.commit();
}

bool confirmsChange(const QString& name, const QString& before, const QString& after) {
    static constexpr Phrase question{u"تغییر در تعداد سهام %1 از %2 به %3 تائید می شود؟",
                                     u"Confirm that the shares of %1 change from %2 to %3?",
                                     u"هل تؤكد تغيير أسهم %1 من %2 إلى %3؟"};
    // One arg call with three texts replaces all markers in a single pass, so a holder's name that
    // happens to contain %2 isn't filled in again.
    return confirm(question.text().arg(name, before, after), {}, BoxIcon::Warning);
}

// Stores each row's count first and asks afterwards. A refusal therefore keeps the new count in
// the register but leaves the certificate and the last entry as they were, and the next run asks
// about the same difference again.
void recountWithHistory(ListCall& call) {
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1), mark = itemsOf(items[5], u":");
    const QString table = items[0].trimmed();
    const Column code = Column::byField(rows, QString(table + "Code")), count = Column::byField(rows, items[1]);
    const Column name = Column::byField(rows, QString(table + "Name"));
    // The account is fixed and no year is given, so the lines of all years count and the holder
    // alone is enough to look up his balance.
    const Holdings holdings(sql("SubjectCode=%s", items[4].trimmed()), items[2], items[3]);
    TZyQuery writer = companyQuery();
    for (const int row : rows.dataRows()) {
        const QString holder = code.text(row), shares = roundedText(holdings.of(holder));
        count.set(row, shares);
        TZyQuery history = companyRecords(sql("Select * From TmpSaham Where Code=%s Order By Id Desc", holder));
        sqlserver::Transaction transaction(DmHesab().connection());
        writer.RunSQL(sql("Update %c Set %c=%n, %c=%u Where %cCode=%s", table, items[1], shares, mark[0], mark[1],
                          table, holder));
        // A holder's first count only starts his history. The query was read before this Insert
        // and still stands at its end, which is why the test further down skips the question for
        // him.
        if (history.atEnd())
            writer.RunSQL(sql("Insert Into TmpSaham (Code, Saham, RDate, RTime) Values (%s, %n, %s, %s)", holder,
                              shares, todayText(), timeText()));
        // Committed before the question, so the transaction isn't held open while the user makes
        // up his mind.
        transaction.commit();

        // Both counts pass through roundedText, so comparing them as text doesn't take a different
        // way of writing the same number for a change.
        const QString before = roundedText(amountOrZero(history.text(u"Saham")));
        if (history.atEnd() || before == shares || !confirmsChange(name.text(row), before, shares)) continue;
        voidCertificate(history, table, holder, shares);
        for (const QStringView field : certificateFields)
            rows.SetByField(field, row, field == u"SahamNo" ? zeroText : QString());
    }
}

void shareOutProfit(ListCall& call) {
    static constexpr Phrase title{u"مبلغ سود را وارد نمائيد", u"Enter the profit to share out", u"أدخل مبلغ الربح"},
        label{u"سود", u"Profit", u"الربح"};
    if (!showsRows(call, NeededRows::All)) return;
    GridTable& grid = call.grid();
    const Items items = commaItems(call.p1);
    const Column shares = Column::byName(grid, items[0]), part = Column::byName(grid, items[1]);
    const TypedNumber typed = readTypedNumber(askValue(title.text(), label.text()), {.isMoney = true});
    if (!typed.fault.isEmpty()) return refuse(call, {typed.fault});
    const Amount profit = amountOrZero(typed.text);
    // Zero or a negative profit ends the command before the profit column is touched.
    if (profit <= Amount()) return;
    const Amount total = sumOfRun(shares, {1, dataRowCount(grid)});
    Amount rest = total.isZero() ? Amount() : profit;
    int lastHolder = 0;
    forRows(grid, [&](int row) {
        // Multiplying before dividing keeps the precision until the one rounding. If parts round
        // to whole numbers, a profit of 100 over three holders with one share each gives 33 three
        // times.
        part.set(row, roundedText(shares.amount(row) * profit / total));
        // The part is read back from the cell, so what is subtracted is the rounded figure on
        // show; in the example 1 is left over.
        rest -= part.amount(row);
        if (!shares.amount(row).isZero()) lastHolder = row;
    });
    // The remainder goes to the last row that has shares, not simply to the last row: 33 becomes
    // 34 and the column adds up to the profit.
    if (lastHolder > 0) part.set(lastHolder, (part.amount(lastHolder) + rest).text());
    grid.CalCulateFooter();
}

constexpr const char* registerItems = "register, count field, in field, out field, start of the accounts[, condition]";

}  // namespace

// A name that stands twice is told apart by the kind of list, and the rule passed along decides
// how the same items are read.
extern const Commands listShareCommands = {
    {"SahamCount", In::PlainLists, registerItems, "Stores each holder's shares of the year in the register",
     with(recountRegister, {})},
    {"SahamCount", In::TabbedList, registerItems, "Stores each holder's shares of all years in the register",
     with(recountRegister, {.allYears = true})},
    {"MohasebehSaham", In::PlainLists, "register, count field, in field, out field, account, field:text",
     "Stores the listed holders' shares; a change that is confirmed voids the certificate and enters the history",
     needs(Right::Edit, recountWithHistory)},
    {"MohasebehSaham1", In::List, "register, account column, count column, table, key column",
     "Stores the listed holders' shares of the year", with(recountListedHolders, {})},
    {"MohasebehSaham1", In::List2, "register, start of the accounts, count column, table, key column",
     "Stores the listed holders' shares of the year; ParentCode ends the account",
     with(recountListedHolders, {.byPrefix = true})},
    {"ShowZeroSaham", In::List, "holder column, condition, unused, 1 for all years[, column to empty]",
     "Leaves holders without shares out of the totals", with(markHoldersWithoutShares, {})},
    {"ShowZeroSaham", In::List2,
     "holder column, start of the accounts, column with their end, 1 for all years[, column to empty]",
     "Leaves holders without shares out of the totals", with(markHoldersWithoutShares, {.byPrefix = true})},
    {"TashimSoodSaham", In::PlainLists, "shares column, profit column",
     "Asks for a profit and divides it by the shares; what rounding leaves is the last holder's", shareOutProfit},
};
