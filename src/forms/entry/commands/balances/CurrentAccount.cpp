// The balance of the current row's account, in the tool strip and in the row, while a receipt is typed.
#include "actions/Command.h"
#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/rows/Sides.h"
#include "forms/entry/EntryCall.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "sqlserver/Collation.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

using sqlserver::withPersianLetters;

constexpr TColor red = 0x2121B1, green = 0x008000;
constexpr Phrase balanceCaption{u"مانده حساب", u"Acc. Balance", u"رصيد الحساب"};

// The side and the colour come from the signed balance, the digits from `shown`, which may have
// lost its sign. For a balance of -1500 shown as 1500 the text has the digits of 1500 with the
// side word of -1500, in green. Above zero the note is red, and zero gets colour 0.
BalanceNote noteOf(const Phrase& caption, Amount balance, Amount shown, const QString& currency) {
    const QString text = QStringList{FormatThousands(shown.text()), currency, sideOfBalance(balance)}.join(u' ');
    return {caption, text, balance.isZero() ? 0 : balance > Amount() ? red : green};
}

// `names` are the account's and, perhaps, those of the values for amount and side.
void writeBalance(const Call& call, const Items& names, Amount balance, Amount shown, bool keepsFilled = false) {
    // An empty name means that the script gave no target, and nothing is written. With keepsFilled
    // a target that already holds more than blanks keeps its text.
    const auto write = [&](const QString& name, const QString& text) {
        if (!name.isEmpty() && (!keepsFilled || call.value(name).trimmed().isEmpty())) call.setValue(name, text);
    };
    // names[0] is the account and is never written. In "Acc-Amt-Side" the amount goes to Amt and
    // the side to Side; value() gives an empty name for a part that is absent.
    write(names.value(1), FormatThousands(shown.text()));
    write(names.value(2), sideOfBalance(balance));
}

// What sets the commands on showBalance apart; all false is ShowMondeh outside In::Entry.
struct BalanceRule {
    // The amount keeps its minus in the strip and in the row; otherwise its magnitude is shown and
    // only the side word tells the direction.
    bool keepsSign = false;
    bool inRowCurrency = false;  // balance in the currency of BedF21; filled values stay
    bool adjusts = false;        // the third parameter may go on "^+^value" or "^-^value"
};

// Takes the packed parameters apart, sums the account's lines, puts one note into the tool strip
// and writes the targets. p1 names the account, p2 is the code field and p3 the table.
void showBalance(EntryCall& call, const BalanceRule& rule) {
    QString account = call.p1, source = call.p3.trimmed();
    Amount change;
    // For "Documents^+^Fee-Total" the parts are "Documents", "+" and "Fee-Total". The text before
    // the minus, Fee, names the value to add, and the rest is put back behind the table, so that
    // source becomes "Documents-Total" and is split below like an ordinary one. A sign other than
    // + or - changes nothing.
    if (const Items parts = itemsOf(source, u"^"); rule.adjusts && parts.size() > 1) {
        const QString adjustment = parts[2].section(u'-', 0, 0);
        change = parts[1] == u"+"   ? amountOrZero(call.value(adjustment))
                 : parts[1] == u"-" ? -amountOrZero(call.value(adjustment))
                                    : Amount();
        source = parts[0] + parts[2].mid(adjustment.size());
    } else if (source.startsWith(u'^')) {
        // With "^table" the second name is a value to deduct and not a target. "Acc-Sum" leaves
        // only "Acc" as account, so writeBalance finds no targets and the balance appears in the
        // strip alone.
        const Items names = itemsOf(account, u"-");
        change = -amountOrZero(call.value(names[1]));
        account = names[0];
        source.remove(0, 1);
    }
    // "Acc-Amt-Side*Det" gives the names Acc, Amt and Side and the detail Det. The star has to be
    // split off first, or Det would stick to the last name.
    const Items parts = itemsOf(account, u"*"), names = itemsOf(parts[0], u"-"), table = itemsOf(source, u"-");
    const QString code = call.value(names[0]).trimmed(),
                  detail = parts.size() > 1 ? call.value(parts[1]).trimmed() : QString();
    // The result is set before the early return, so it is answered even when no balance is
    // computed. In that case the strip keeps its earlier note.
    call.result = table.size() > 1 ? call.value(table[1]) : code;
    if (code.isEmpty() || call.result.trimmed().isEmpty()) return;

    const QString currency = rule.inRowCurrency ? call.value("BedF21").trimmed() : placeholderNamed(u"MoneyName");
    QString lines = linesOfAccount(call.p2, code, detail);
    if (rule.inRowCurrency && detail.isEmpty()) lines += sql(" And ExchangeName=%u", currency);
    // The change is added to the signed balance before the magnitude is taken, so it can turn the
    // side and the colour: 100 with a change of -300 shows as 200 on the other side.
    const Amount balance = balanceOfLines(table[0], lines, rule.inRowCurrency ? Money::OfLine : Money::Base) + change;
    const Amount shown = rule.keepsSign ? balance : magnitude(balance);
    // Notes the row that the balances in the strip belong to.
    call.state.RowMondeh = call.row();
    call.state.balances = {noteOf(balanceCaption, balance, shown, currency)};
    // Only the commands in the row's currency spare values that are already filled; the others
    // overwrite them.
    writeBalance(call, names, balance, shown, rule.inRowCurrency);
}

// Unlike showBalance it takes no detail and no adjustment, and the result is the account's code. A
// blank code returns early and leaves the strip as it was.
void showBalanceWithCheques(EntryCall& call) {
    static constexpr Phrase pendingCaption{u"اسناد معوق", u"Pending cheques", u"الأوراق المعلقة"},
        totalCaption{u"جمع مانده حساب", u"Sum of Acc. Balance", u"مجموع رصيد الحساب"};
    const Items names = itemsOf(call.p1, u"-");
    call.result = call.value(names[0]);
    if (call.result.trimmed().isEmpty()) return;
    const Amount booked = balanceOfLines(call.p3, linesOfAccount(call.p2, call.result.trimmed()));
    // Variable.SumPrice is only read here, so it has to be filled before this command runs; a
    // value that is no amount counts as zero.
    const Amount pending = amountOrZero(call.value("Variable.SumPrice")), total = booked + pending;
    call.state.RowMondeh = call.row();
    // The first two amounts keep their sign and have no side word. The sum is shown without sign,
    // with its side, currency and colour.
    call.state.balances = {{balanceCaption, FormatThousands(booked.text())},
                           {pendingCaption, FormatThousands(pending.text())},
                           noteOf(totalCaption, total, magnitude(total), placeholderNamed(u"MoneyName"))};
    // The targets take the sum including Variable.SumPrice, not the booked balance, and are
    // overwritten even when filled.
    writeBalance(call, names, total, magnitude(total));
}

struct BeforeAndAfterRule {
    bool receives = false;  // the row raises the balance, and the words are seen from the other side
};

// Finds the balance before, from the books or from the typed value, adds the signed amount and
// writes both without sign. The sign survives only in the side word that goes into BedF20.
void balanceBeforeAndAfter(EntryCall& call, const BeforeAndAfterRule& rule) {
    // With this marker set no value is computed or written; the editors are still refreshed.
    if (isSet(Marker::NoStockLookups)) return call.window.refreshEditors();
    const Items account = itemsOf(call.p1, u"-"), targets = itemsOf(call.p2, u"-");
    const bool hasAccount = !account[0].isEmpty();
    Amount amount = amountOrZero(call.value(call.p3.section(u'*', 0, 0).trimmed())), before;
    // A star behind the amount's name turns its sign, except for a receipt with an account. For a
    // payment with an account, a balance of 500 and "Amt*" with 200, the amount is -200 and the
    // balance after is 300.
    if (call.p3.contains(u'*') && !(hasAccount && rule.receives)) amount = -amount;
    if (hasAccount) {
        const QString lines = sql("SubjectCode=%s", call.value(account[0]).trimmed());
        const QString currency = account.size() > 1 ? call.value(account[1]).trimmed() : QString();
        // "0" sums in the base currency, another currency only its own lines and in their own
        // money. A blank currency reads no lines, so the balance before is zero.
        if (currency == u"0")
            before = balanceOfLines("Documents", lines);
        else if (!currency.isEmpty())
            before = balanceOfLines("Documents", sql("%c And ExchangeName=%u", lines, currency), Money::OfLine);
        call.setValue(targets[0], roundedText(magnitude(before)));
    } else {
        // Without an account the balance before is taken from its target, which holds no sign; the
        // side word in BedF18 supplies it. Both words go through withPersianLetters, so that
        // variants of a letter don't make equal words differ.
        const bool isCredit =
            withPersianLetters(call.value("BedF18").trimmed()) == withPersianLetters(sideOfBalance(Amount(-1)));
        // Positive means credit for a receipt and debit for a payment. A receipt with 500 on the
        // credit side starts at 500; an unstarred amount of 200 makes 700, and the side is asked
        // for -700, which is credit again.
        before =
            isCredit == rule.receives ? amountOrZero(call.value(targets[0])) : -amountOrZero(call.value(targets[0]));
    }
    const Amount after = before + amount;
    call.setValue(targets[1], roundedText(magnitude(after)));
    call.setValue("BedF20", sideOfBalance(rule.receives ? -after : after, " --- "));
    call.window.refreshEditors();
}

// The message appears only for a sum above zero, but the result is set either way, so the script
// goes on with the value it named.
void warnOfReturnedCheques(EntryCall& call) {
    TZyQuery sums = call.books();
    // The parentheses keep an Or inside the script's condition from reaching past the restriction
    // to the one account.
    sums.ExecSQL(sql("Select Sum(Bedehkar) As SB From Documents Where (%c) And SubjectCode=%s",
                     call.form.ExpandSqlText(call.p1, true), placeholderNamed(u"AsnadB")));
    // The fraction is cut off before the comparison, so a sum of 0.4 gives no message. Without
    // matching rows SQL's Sum is NULL, which is read through amountOrZero.
    const Amount returned = amountOrZero(sums.text(u"SB")).truncated();
    if (returned > Amount())
        ShowInfoBox(QStringList{call.p2, FormatThousands(returned.text()), placeholderNamed(u"MoneyName")}.join(u' '));
    call.result = call.value(call.p3);
}

// The rows with the current row's key form one group, and its uncovered amount stands in the
// current row alone.
void writeUncoveredPart(EntryCall& call) {
    GridTable& grid = call.grid();
    const auto column = [&](QStringView name) { return Column::byName(grid, name); };
    // Both columns make up the key, passed through withPersianLetters so that variants of a letter
    // don't split a group.
    const auto keyOf = [&](int row) {
        return withPersianLetters(column(u"BedF44").text(row) + u' ' + column(u"BedF5").text(row));
    };
    const QString key = keyOf(call.row());
    Amount uncovered;
    // BedF40 is emptied in the whole group, the current row included, so that an amount written
    // from another row earlier doesn't stay beside the new one. Rows of other groups aren't
    // touched.
    for (const int row : grid.dataRows()) {
        if (keyOf(row) != key) continue;
        uncovered += column(u"BedF12").amount(row) - column(u"BedF48").amount(row);
        column(u"BedF40").set(row, {});
    }
    // Rows with 100 against 60 and 50 against 20 give 40 + 30 = 70 in the current row. A surplus
    // in one row offsets a shortage in another, and a sum of zero or less leaves the whole group
    // empty.
    if (uncovered > Amount()) column(u"BedF40").set(call.row(), uncovered.text());
}

constexpr auto balanceParameters =
    "account[-amount target-side target][*detail]; code field; table[-value that is the result]";
constexpr auto showsBalance =
    "Shows the balance of an account with all below it, or of one of its details; \"^table\" deducts the second value";
constexpr auto beforeAndAfter = "[account-currency, 0 for the base]; value before-value after; amount[*]";

}  // namespace

extern const Commands entryBalanceCommands = {
    {"ShowMondeh", In::Entry, balanceParameters, showsBalance, with(showBalance, {.keepsSign = true})},
    {"ShowMondeh", In::Picture | In::Entry2 | In::TabbedEntry, balanceParameters, showsBalance, with(showBalance, {})},
    {"ShowMondehAfg", In::Entry, balanceParameters,
     "Shows the balance of an account in the currency of BedF21, into empty values only",
     with(showBalance, {.inRowCurrency = true})},
    {"ShowMondehAfgN", In::Entry,
     "account[-amount target-side target][*detail]; code field; table[^+^value or ^-^value][-value that is the result]",
     "Shows the balance of an account in the currency of BedF21 with a value added or deducted, into empty values "
     "only",
     with(showBalance, {.inRowCurrency = true, .adjusts = true})},
    {"ShowMondehChk", In::PlainEntries, "account[-amount target-side target]; code field; table",
     "Shows the balance, Variable.SumPrice and their sum", showBalanceWithCheques},
    {"RemainTAPar", In::Entry, beforeAndAfter, "The balance before and after a payment; its side goes into BedF20",
     with(balanceBeforeAndAfter, {})},
    {"RemainTADar", In::Entry, beforeAndAfter, "The balance before and after a receipt; its side goes into BedF20",
     with(balanceBeforeAndAfter, {.receives = true})},
    {"ControlBargashti", In::PlainEntries, "condition; words; value that is the result",
     "Tells the sum of returned cheques, when there are any", warnOfReturnedCheques},
    {"ControlTotalSum", In::Entry, "",
     "BedF40 takes what BedF12 exceeds BedF48 by, over the rows with the same BedF44 and BedF5", writeUncoveredPart},
};
