// What was sold or bought, under the line of a statement that stands for the invoice; and its totals by currency.
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/rows/RowRuns.h"
#include "actions/engines/rows/Sides.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "forms/list/engines/RowWalk.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/TextRules.h"

#include <QRegularExpression>

namespace {

// Widths for PadRightText(), used to line up item names inside a note.
constexpr int shortName = 35, longName = 45;

// Options by which the FillFactor commands differ. The table below names them in designated
// initializers, which C++ accepts only in the order of declaration, so a new member must not
// disturb that order.
struct ItemRule {
    // Separate widths because an item shows either its FullName or, without one, its MaterialName.
    int fullNameWidth = longName, nameWidth = longName;
    bool checksTotal = false;
    // Looks up the items of a line of kind 108 under kind 11.
    bool takes108AsPurchase = false;
    bool dropsDigits = false;  // items get the line's note without its digits
    bool inCurrency = false;   // prices and amounts in the columns that end in "Ex"; only the items of the account
    // Joined straight onto a list of names that ends in "SubjectName", so a text that isn't empty
    // must begin with "-".
    const char* alsoCopied = "";
};

QString withoutDigits(QString text) {
    // Matches only 0 to 9; Persian digits stay in the text.
    static const QRegularExpression digit("[0-9]");
    return text.remove(digit);
}

QString itemName(const TZyQuery& item, int fullNameWidth, int nameWidth) {
    const QString full = item.text(u"FullName").trimmed();
    return full.isEmpty() ? PadRightText(item.text(u"MaterialName").trimmed(), nameWidth)
                          : PadRightText(full, fullNameWidth);
}

// Parameter: one item of the command's own, the columns of year, group, kind and number, and perhaps a sixth.
class InvoiceRows {
public:
    // Members are set up in the order of their declaration: m_keys reads rows and items, so these
    // two must stay declared before it.
    InvoiceRows(const ListCall& call, const QString& alsoCopied)
        : rows(call.memory()),
          items(commaItems(call.p1)),
          m_keys(fieldsOf<5>(rows, items)),
          m_copied(joinedFields(rows,
                                "RasIdNum-ObjectNum-AvalDoreh-AType-VType-SType-SanadYear-MadrakNo-SanadNum-"
                                "SanadDate-SubjectCode-SubjectName" +
                                    alsoCopied)),
          m_new(rows, call.grid()) {}

    // Refers to the call's own table, so this object may not outlive the call.
    TRamTable& rows;
    const Items items;

    bool hasSixthItem() const { return items.size() > 5; }
    Column column(const QString& name) const { return Column::byField(rows, name); }
    // Meaningful only when the first item names the column of the side. For replaceByItems() that
    // item is a kind of invoice, and side() isn't used there.
    QString side(int row) const { return m_keys[0].text(row); }

    // Builds the condition that finds one invoice from the row's year, group, kind and number.
    // With the switch on, a row of kind 108 asks for AType=11, while the row itself keeps its 108.
    QString invoiceOf(int row, bool takes108AsPurchase = false) const {
        const QString kind = m_keys[3].text(row);
        return sql("SanadYear=%n And SType=%n And AType=%n And FactorNum=%n", m_keys[1].text(row), m_keys[2].text(row),
                   takes108AsPurchase && kind == u"108" ? QStringLiteral("11") : kind, m_keys[4].text(row));
    }

    // Creates a row meant to stand under the given one and returns the number by which to fill it.
    // The callers go on using the numbers of the old rows until place(), so nothing may be moved
    // before that.
    int addBelow(int row) {
        const int added = m_new.before(row + 1);
        // Lists differ in their columns, so those that are missing here are skipped.
        for (const Column& copied : m_copied)
            if (copied.exists()) copied.set(added, copied.text(row));
        column("Tag").set(added, zeroText);
        return added;
    }

    // Always writes both sides, so no copied or older amount is left on the other one. The ending
    // "Ex" leads to BedehkarEx and BestankarEx.
    void setAmount(int row, const QString& amount, bool isCredit, const QString& ending = {}) const {
        column("Bedehkar" + ending).set(row, isCredit ? zeroText : amount);
        column("Bestankar" + ending).set(row, isCredit ? amount : zeroText);
    }

    // Call it once, after the last addBelow(): row numbers taken earlier no longer hold
    // afterwards.
    void place() { m_new.place(); }

private:
    const std::array<Column, 5> m_keys;
    const std::vector<Column> m_copied;
    NewRows m_new;
};

// The line's Tag tells whether it has any.
TZyQuery itemsOfLine(const InvoiceRows& list, int row, const ItemRule& rule) {
    TZyQuery items = companyQuery();
    // A line without a side runs no statement. Its query then counts as being at the end, so the
    // line gets Tag "0" and the callers find no items.
    if (!list.side(row).isEmpty()) {
        QString where = list.invoiceOf(row, rule.takes108AsPurchase);
        where += sql(" And VType=%n", list.column("VType").text(row));
        if (rule.inCurrency) where += sql(" And SubjectCode=%s", list.column("SubjectCode").text(row));
        items.ExecSQL(
            sql("Select FullName,MaterialName,FCount,MaterialUnit,Fi,FiEx,ExchangeName,FC2,FC1,FactorDate,FiTamam,"
                "Price,PriceEx From FactorRow Where %c Order By FacCode",
                where));
    }
    list.column("Tag").set(row, items.atEnd() ? "0" : "1");
    return items;
}

// With a sixth item all of it goes into the note, else each value into its column.
void describeItem(const InvoiceRows& list, int row, const TZyQuery& item, const QString& note, const ItemRule& rule) {
    const auto field = [&](const QString& name) { return item.text(name).trimmed(); };
    const QString name = itemName(item, rule.fullNameWidth, rule.nameWidth), price = rule.inCurrency ? "FiEx" : "Fi";
    // The padding makes the words line up between rows. The return leaves the other columns of the
    // row untouched.
    if (list.hasSixthItem()) {
        QStringList words{name, PadRightText(field("FCount"), 7), PadRightText(field("MaterialUnit"), 7), "فی",
                          PadRightText(field(price), 12)};
        if (rule.inCurrency) words << field("ExchangeName");
        list.column("DocNote").set(row, (words << note).join(u' '));
        return;
    }
    list.column("DocNote").set(row, name.trimmed() + u' ' + note);
    list.column("MaterialName").set(row, field(field("FullName").isEmpty() ? "MaterialName" : "FullName"));
    // Each name serves as both the field of the query and the column of the list; price is "Fi" or
    // "FiEx" in both roles.
    for (const QString& copied : QStringList{"MaterialUnit", "FCount", price, "FC2", "FC1", "FactorDate", "FiTamam"})
        list.column(copied).set(row, field(copied));
    if (rule.inCurrency) list.column("ExchangeName").set(row, field("ExchangeName"));
}

// Walks the original lines, adds a row for each item found and places them all at the end. The
// checks of the total work on the line's own amount.
void insertItems(ListCall& call, const ItemRule& rule) {
    static constexpr Phrase wrongTotal{u" خطا در قیمت فاکتور ", u": the invoice's items don't add up to its amount",
                                       u" خطأ في مبلغ الفاتورة "};
    InvoiceRows list(call, rule.alsoCopied);
    const QString ending = rule.inCurrency ? "Ex" : "", price = "Price" + ending;
    // last is fixed before the first row is added, so the new rows are not taken for invoice lines
    // themselves.
    for (int row = 1, last = list.rows.rowCount() - 1; row <= last; ++row) {
        TZyQuery item = itemsOfLine(list, row, rule);
        // Lines without items end here, so they never raise the message about the total.
        if (item.atEnd()) continue;
        const QString note = list.column("DocNote").text(row);
        // The line's amount from both sides. A line of 500 with items of 300 and 150 leaves 50 and
        // is reported; items above the amount leave a negative rest and are reported too. This
        // start value is not in currency, so checksTotal doesn't go together with inCurrency.
        Amount unexplained = list.column("Bedehkar").amount(row) + list.column("Bestankar").amount(row);
        for (; !item.atEnd(); item.next()) {
            const int added = list.addBelow(row);
            describeItem(list, added, item, rule.dropsDigits ? withoutDigits(note) : note, rule);
            list.setAmount(added, item.text(price), list.side(row) == u"-", ending);
            unexplained -= amountOrZero(item.text(price));
        }
        if (rule.checksTotal && !unexplained.isZero())
            ShowInfoBox(list.column("MadrakNo").text(row) + wrongTotal.text());
    }
    // Only now may rows move, since the loop relied on their numbers.
    list.place();
}

// For a list that has a line for each item already.
void describeItemLines(ListCall& call) {
    const ItemRule rule{.nameWidth = shortName};
    const InvoiceRows list(call, {});
    // The loop head has no step: the row advances inside, once for each item. If the invoice at
    // row 4 has three items, rows 4 to 6 are filled and the next lookup is for row 7.
    for (int row = 1; row < list.rows.rowCount();) {
        TZyQuery item = itemsOfLine(list, row, rule);
        // Read before the loop, because describeItem() overwrites the DocNote of this same row;
        // all rows of the invoice get this first note.
        const QString note = list.column("DocNote").text(row);
        // Without this step a line that has no items would be looked up forever.
        if (item.atEnd()) ++row;
        for (; !item.atEnd() && row < list.rows.rowCount(); item.next(), ++row) {
            // Takes back the "1" that itemsOfLine() has just set on the first row.
            list.column("Tag").set(row, zeroText);
            describeItem(list, row, item, note, rule);
        }
    }
}

// Adds the item rows first and removes the replaced lines afterwards, guided by one flag for each
// row.
void replaceByItems(ListCall& call) {
    InvoiceRows list(call, {});
    const auto [kind, note, tag, matched, order, first, second] =
        fieldsOf<7>(list.rows, commaItems("AType,DocNote,Tag,TagFactor,Order,FC1,FC2"));
    TZyQuery item = companyQuery();
    // The first flag is for row 0, which holds no data. If row 1 is of another kind and row 2 has
    // two items, the flags become true, true, false, true, true, and only row 2 goes.
    std::vector<bool> stays{true};  // in the order that the rows will have
    for (int row = 1, last = list.rows.rowCount() - 1; row <= last; ++row) {
        for (const Column& mark : {tag, matched}) mark.set(row, zeroText);
        for (const Column& value : {first, second}) value.set(row, {});
        order.set(row, "1");
        stays.push_back(true);
        if (kind.text(row) != list.items[0].trimmed()) continue;
        item.ExecSQL(sql("Select FullName,MaterialName,FC2,FCount,Fi,FiTamam From FactorInfo Where %c Order By FacCode",
                         list.invoiceOf(row)));
        // An invoice without items keeps its line, so its amount doesn't vanish from the list.
        stays.back() = item.atEnd();
        for (; !item.atEnd(); item.next()) {
            const int added = list.addBelow(row);
            // FiTamam is the price unless it is zero; then Fi is. With FCount 3, FiTamam 0 and Fi
            // 200 the amount is 600.
            const Amount price =
                amountOrZero(item.text(amountOrZero(item.text(u"FiTamam")).isZero() ? u"Fi" : u"FiTamam"));
            // Old lines carry "1" in this column and the added ones zero, which tells them apart.
            order.set(added, zeroText);
            note.set(added, note.text(row) + u' ' + itemName(item, shortName, shortName));
            second.set(added, item.text(u"FC2"));
            // In this command a sixth item puts the amounts on the credit side; it has nothing to
            // do with the notes.
            list.setAmount(added, roundedText(amountOrZero(item.text(u"FCount")) * price), list.hasSixthItem());
            stays.push_back(true);
        }
    }
    // Must come before keepRows(), as the flags follow the final order of the rows.
    list.place();
    keepRows(list.rows, [&](int row) { return bool(stays[size_t(row)]); });
}

void hideSaleNumbers(ListCall& call) {
    constexpr QStringView sale = u"فروش";
    constexpr int numberWidth = 6;
    const Column note = Column::byField(call.memory(), u"DocNote");
    forRows(call.memory(), [&](int row) {
        QString text = note.text(row);
        if (!text.contains(sale)) return note.set(row, {});
        const qsizetype behind = text.indexOf(sale) + sale.size();
        // Only the six characters behind the first "فروش" lose their digits: " 1234 " becomes two
        // spaces, and digits further on remain. Near the end of the text Qt shortens both ranges
        // to what is left.
        note.set(row, text.replace(behind, numberWidth, withoutDigits(text.mid(behind, numberWidth))));
    });
}

using CurrencyBalances = std::vector<std::pair<QString, Amount>>;

// Replaces the whole content of TmpExchange; without balances the table ends up empty. Deleting
// and inserting share one transaction, so they take effect together.
void storeBalances(const CurrencyBalances& balances) {
    sqlserver::Transaction transaction(DmHesab().connection());
    TZyQuery query = companyQuery();
    query.RunSQL("Delete From TmpExchange");
    // The sign picks the column: a balance of -70 is stored as 0 in BedehkarEx and 70 in
    // BestankarEx.
    for (const auto& [name, balance] : balances)
        query.RunSQL(sql("Insert Into TmpExchange (ExchangeName,BedehkarEx,BestankarEx) Values (%u,%n,%n)", name,
                         roundedText(std::max(balance, Amount())), roundedText(std::max(-balance, Amount()))));
    transaction.commit();
}

void totalByCurrency(ListCall& call) {
    TRamTable& rows = call.memory();
    // "F30-" stands for column F30; the dash only asks for rows instead of the table.
    const auto [debit, credit, currency, note, notSummed] =
        fieldsOf<5>(rows, Items({call.p1, call.p2, call.p3.section(u'-', 0, 0), "DocNote", "NotSum"}));
    CurrencyBalances balances;
    forRows(rows, [&](int row) {
        auto own = std::ranges::find(balances, currency.text(row), &CurrencyBalances::value_type::first);
        // A linear search keeps the currencies in the order of their first appearance. The
        // iterator is assigned anew because emplace may move the vector's storage.
        if (own == balances.end()) own = balances.emplace(own, currency.text(row), Amount());
        own->second += debit.amount(row) - credit.amount(row);
    });
    if (!call.p3.contains(u'-')) return storeBalances(balances);

    // The number is read before AppRow(), when the count equals the index of the row to come.
    // NotSum marks the row so that the balances can be told from ordinary lines.
    const auto append = [&] {
        const int row = rows.rowCount();
        rows.AppRow(row, call.grid());
        notSummed.set(row, notSummedMark.toString());
        rows.setColor(row, notSummedColor);
        return row;
    };
    // The heading is left out when there are no currencies. The balances are complete by now, so
    // the appended rows can't flow into them.
    if (!balances.empty()) note.set(append(), messageText(messages::balancesByCurrency) + " ...");
    // A balance of -70 shows as 70 in the credit column; zero and positive ones go to the debit
    // column.
    for (const auto& [name, balance] : balances) {
        const int row = append();
        currency.set(row, name);
        (balance < Amount() ? credit : debit).set(row, roundedText(magnitude(balance)));
    }
}

constexpr const char* invoiceColumns = "columns of side, year, group, kind, number[, anything: all in the note]";

}  // namespace

// FillFactor stands here twice: in In::List it checks the total and looks up kind 108 as 11, in
// In::List2 it does neither and uses the short names.
extern const Commands listInvoiceLineCommands = {
    {"FillFactor", In::List, invoiceColumns, "Puts each invoice's items under its line, and tells when they differ",
     with(insertItems, {.checksTotal = true, .takes108AsPurchase = true})},
    {"FillFactor", In::List2, invoiceColumns, "Puts each invoice's items under its line",
     with(insertItems, {.fullNameWidth = shortName, .nameWidth = shortName})},
    {"FillFactorNoNumber", In::List, invoiceColumns,
     "Puts each invoice's items under its line, with the line's note without its digits",
     with(insertItems, {.dropsDigits = true})},
    {"FillFactorKavrint", In::List, invoiceColumns,
     "Puts each invoice's items under its line; they repeat the line's free fields",
     with(insertItems, {.nameWidth = shortName, .alsoCopied = "-F37-F38-F34-F39-F42-F47-F40-F43-F44-F45"})},
    {"FillFactorAfg", In::List, invoiceColumns,
     "Puts each invoice's items under its line, with prices and amounts in the invoice's currency",
     with(insertItems, {.nameWidth = shortName, .inCurrency = true, .alsoCopied = "-F47-F48"})},
    {"FillFactorRizFactor", In::List, invoiceColumns, "Writes an invoice's items into its line and those below",
     describeItemLines},
    {"FillFactorType", In::PlainLists, "kind, columns of year, group, kind, number[, anything: on the credit side]",
     "Replaces the lines of one kind of invoice by their items", replaceByItems},
    {"FactorNoNumber", In::List, "", "Takes the number out of the notes of sales, and empties the other notes",
     hideSaleNumbers, threePacked},
    {"ExchangeExeSgmain", In::List, "debit column; credit column; currency column[-]",
     "Stores the balance of each currency in TmpExchange; with \"-\" appends them as rows", totalByCurrency,
     threePacked},
};
