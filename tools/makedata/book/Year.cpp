/*
 * Plays a business year day by day and posts what happens to the Ledger until a requested number
 * of voucher lines is reached. run opens the books on day 0, lets chance choose the business of
 * each open day, and closes the books with the lines still left. Sales, purchases and payments
 * change the Shop's stock and debts, m_cash and m_bank along with the lines they post, and later
 * choices read these balances, so both have to change together.
 */
#include "Year.h"
#include "Accounts.h"

#include <algorithm>

namespace {

constexpr int vatPercent = 10;
constexpr qint64 cashForChange = 100'000'000;
constexpr int daysOfMonth[] = {31, 31, 31, 31, 31, 31, 30, 30, 30, 30, 30, 29};
constexpr int daysOfYear = 365;
constexpr int longestDocument = 8;  // voucher lines
const QString walkInCode = QStringLiteral("103001");

// As posting does: lines without an amount are dropped.
void addLine(Document& document, const LedgerLine& line) {
    if (line.debit != 0 || line.credit != 0) document.lines.push_back(line);
}

// Holds the address of kind, so kind has to outlive the document; keepAccounts also tells
// purchases by that address. Code and name are copied, so a temporary party will do.
Document documentOf(const DocumentKind& kind, const Party& party) {
    Document document;
    document.kind = &kind;
    document.party = party.code;
    document.partyName = party.name;
    return document;
}

// The rows and the discount have to be in place before the call. Rows of 1,000,000 with a discount
// of 50,000 give VAT of 95,000 and 1,045,000 due.
void addTotals(Document& document) {
    for (const DocumentRow& row : document.rows) document.total += row.amount;
    document.vatPercent = vatPercent;
    document.vat = (document.total - document.discount) * vatPercent / 100;
    document.due = document.total - document.discount + document.vat;
}

void keepAccounts(Document& document, const Account& goods, const Account& discount, const Account& vat) {
    const std::pair<const Account&, qint64> booked[]{{goods, document.total},
                                                     {discount, document.discount},
                                                     {vat, document.vat},
                                                     {till, document.cash},
                                                     {bank, document.card}};
    for (size_t i = 0; i < std::size(booked); ++i)
        if (booked[i].second != 0) document.accounts[i] = QString::fromUtf16(booked[i].first.code);
    if (document.kind != &purchase) document.walkIn = walkInCode;
}

}  // namespace

Year::Year(Ledger& ledger, Shop& shop, Random& random, int year, int voucherLines)
    : m_ledger(ledger), m_shop(shop), m_random(random), m_year(year), m_lines(voucherLines) {}

// day counts from 0: 31 is 02/01, and 364 less the 336 days of eleven months is 12/29. The loop
// stops at the last month, and min keeps a day beyond the year on its last date.
QString Year::dateOf(int day) const {
    int month = 0;
    while (month < 11 && day >= daysOfMonth[month]) day -= daysOfMonth[month++];
    return QStringLiteral("%1/%2/%3")
        .arg(m_year)
        .arg(month + 1, 2, 10, QLatin1Char('0'))
        .arg(std::min(day, daysOfMonth[month] - 1) + 1, 2, 10, QLatin1Char('0'));
}

bool Year::hasRoom() const {
    // A document of eight lines started with 17 free leaves nine, so it can't overrun the year,
    // and closeBooks still has the two lines it needs at least.
    return room() > 2 * longestDocument;
}

void Year::run() {
    for (m_day = 0; m_day < daysOfYear; ++m_day) {
        if (m_day % 7 == 6) continue;  // the year begins on a Saturday, Fridays are closed
        m_ledger.openDay(dateOf(m_day));
        if (m_day == 0) openBooks();
        bankTheCash();
        settleCheques();
        if (m_day % 30 == 29) payBills();
        // The goal grows with the day: of 10,000 lines, 5013 are due by the end of day 182. qint64
        // keeps the product from overflowing int with large line counts.
        businessOf(int(qint64(m_lines) * (m_day + 1) / daysOfYear));
    }
    closeBooks();
}

// Shelves start full, valued at cost and without VAT. The opening account is credited with stock,
// cash and bank and then debited with their sum, so it ends at zero and the capital account holds
// the whole amount.
void Year::openBooks() {
    Document stock;
    stock.kind = &openingStock;
    stock.party = QString::fromUtf16(stockOpening.code);
    stock.partyName = named(stockOpening.name);
    stock.opening = QStringLiteral("10");
    for (Item& item : m_shop.items) {
        item.stock = item.shelf;
        stock.rows.push_back(
            {item.code, item.name, item.unit, item.stock, 1, item.cost, item.stock * item.cost, {}, {}, {}});
        stock.total += item.stock * item.cost;
    }
    stock.due = stock.total;
    const QString note = described(u"موجودی اول دوره [%1]", QStringLiteral("1"));
    stock.lines = {stockOpening.debit(stock.total, note), opening.credit(stock.total, note)};
    m_ledger.post(stock);

    m_cash = 200'000'000;
    m_bank = 3'000'000'000;
    m_ledger.postByHand(Phrase{u"افتتاح حساب‌ها", u"Opening of the accounts"},
                        {till.debit(m_cash), bank.debit(m_bank), opening.credit(m_cash + m_bank),
                         opening.debit(m_cash + m_bank + stock.total), capital.credit(m_cash + m_bank + stock.total)},
                        QStringLiteral("15"));
}

// A step that finds no fitting debtor, creditor or stock turns into sell or restock instead. The
// last document may pass the day's goal by some lines; the next day then has fewer to write.
void Year::businessOf(int lines) {
    while (m_ledger.lineCount() < lines && hasRoom()) {
        const int chance = m_random.below(100);
        if (chance < 68)
            sell();
        else if (chance < 78)
            restock();
        else if (chance < 81)
            takeBack();
        else if (chance < 93)
            receiveMoney();
        else
            payMoney();
    }
}

// The year ends with exactly as many lines as were asked for.
void Year::closeBooks() {
    // All but one of the lines left become debits, and the last credits their sum to the bank: 12
    // free lines make 11 debits and one credit. With fewer than two, no balanced voucher is
    // possible.
    const int lines = room();
    if (lines < 2) return;
    std::vector<LedgerLine> last;
    qint64 total = 0;
    for (int i = 1; i < lines; ++i) {
        const qint64 amount = m_random.between(5, 60) * 100'000;
        total += amount;
        last.push_back(bills[size_t(i) % std::size(bills)].debit(amount));
    }
    last.push_back(bank.credit(total));
    m_ledger.postByHand(Phrase{u"هزینه‌های پایان سال", u"Expenses at the end of the year"}, last);
}

void Year::sell() {
    const bool regular = m_random.percent(60);
    Party walkIn{walkInCode, named(u"مشتری متفرقه")};
    Party& customer = regular ? m_shop.customers[size_t(m_random.below(int(m_shop.customers.size())))] : walkIn;
    Document invoice = documentOf(sale, customer);
    for (int i = m_random.between(1, 5); i > 0; --i) {
        Item& item = m_shop.items[size_t(m_random.below(int(m_shop.items.size())))];
        // Stock can't fall below 0 here: an item that is sold out gives 0 and is passed over. If
        // that happens to all drawn items, the sale becomes a purchase.
        const int count = std::min(m_random.between(1, 12), item.stock);
        if (count == 0) continue;
        item.stock -= count;
        invoice.rows.push_back(
            {item.code, item.name, item.unit, count, -1, item.price, count * item.price, {}, {}, {}});
    }
    if (invoice.rows.empty()) return restock();
    // Five percent of the first row, cut to thousands: 2,390,000 gives 119,000. addTotals needs it
    // for the VAT.
    if (m_random.percent(20)) invoice.discount = invoice.rows.front().amount / 20 / 1000 * 1000;
    addTotals(invoice);
    // Walk-in customers pay everything, so no debt is lost with the local walkIn. Of the regular
    // ones about 30 percent do, 21 percent pay half by card, and 49 percent leave the whole amount
    // open.
    if (!regular || m_random.percent(30)) {
        (m_random.percent(70) ? invoice.card : invoice.cash) = invoice.due;
    } else if (m_random.percent(30)) {
        invoice.card = invoice.due / 2;
    }
    customer.owesUs += invoice.due - invoice.cash - invoice.card;
    m_cash += invoice.cash;
    m_bank += invoice.card;

    const QString number = QString::number(m_ledger.nextNumber(sale));
    const QString full = described(u"فاکتور فروش [%1] - [%2]", number, customer.name);
    const QString inCash = described(u"دریافت نقد فاکتور فروش [%1]", number),
                  byCard = described(u"دریافت با کارت فاکتور فروش [%1]", number);
    // The customer is debited with the full amount even when paying at once; the payment lines
    // credit it again. The first four lines balance because due is total less discount plus VAT.
    addLine(invoice, debit(customer, invoice.due, full));
    addLine(invoice, salesDiscount.debit(invoice.discount, described(u"تخفیف فاکتور فروش [%1]", number)));
    addLine(invoice, sales.credit(invoice.total, full));
    addLine(invoice, vatSale.credit(invoice.vat, described(u"ارزش افزوده فاکتور فروش [%1]", number)));
    addLine(invoice, till.debit(invoice.cash, inCash));
    addLine(invoice, credit(customer, invoice.cash, inCash));
    addLine(invoice, bank.debit(invoice.card, byCard));
    addLine(invoice, credit(customer, invoice.card, byCard));
    keepAccounts(invoice, sales, salesDiscount, vatSale);
    m_ledger.post(invoice);
}

// Collects up to twelve items whose stock is below half the shelf, from a random start and round
// the end of the list. When there is none, the item at the start is bought, so buy has a first row
// to read.
void Year::restock() {
    std::vector<Item*> goods;
    const size_t start = size_t(m_random.below(int(m_shop.items.size())));
    for (size_t i = 0; i < m_shop.items.size() && goods.size() < 12; ++i) {
        Item& item = m_shop.items[(start + i) % m_shop.items.size()];
        if (item.stock * 2 < item.shelf) goods.push_back(&item);
    }
    if (goods.empty()) goods.push_back(&m_shop.items[start]);
    buy(m_shop.suppliers[size_t(m_random.below(int(m_shop.suppliers.size())))], goods);
}

void Year::buy(Party& supplier, const std::vector<Item*>& goods) {
    Document invoice = documentOf(purchase, supplier);
    for (Item* item : goods) {
        item->cost = item->cost * m_random.between(99, 103) / 100 / 100 * 100;  // prices rise slowly
        // Raises the price to 120 percent of the new cost, cut to thousands, but doesn't lower it:
        // a cost of 187,200 asks for at least 224,000.
        item->price = std::max(item->price, item->cost * 120 / 100 / 1000 * 1000);
        // The minimum of ten matters for the item restock takes when no shelf is low; a full shelf
        // would give a count of 0.
        const int count = std::max(item->shelf - item->stock, 10);
        item->stock += count;
        invoice.rows.push_back(
            {item->code, item->name, item->unit, count, 1, item->cost, count * item->cost, {}, {}, {}});
    }
    if (m_random.percent(30)) invoice.discount = invoice.rows.front().amount / 50 / 1000 * 1000;
    addTotals(invoice);
    supplier.owesUs -= invoice.due;

    const QString number = QString::number(m_ledger.nextNumber(purchase));
    const QString full = described(u"فاکتور خرید [%1] - [%2]", number, supplier.name);
    addLine(invoice, purchases.debit(invoice.total, full));
    addLine(invoice, vatBuy.debit(invoice.vat, described(u"ارزش افزوده فاکتور خرید [%1]", number)));
    addLine(invoice, purchaseDiscount.credit(invoice.discount, described(u"تخفیف فاکتور خرید [%1]", number)));
    addLine(invoice, credit(supplier, invoice.due, full));
    keepAccounts(invoice, purchases, purchaseDiscount, vatBuy);
    m_ledger.post(invoice);
}

// The amount is taken off the customer's debt; no money moves. The discount stays 0, so
// keepAccounts leaves its slot empty.
void Year::takeBack() {
    Party* customer = debtor(1'000'000);
    if (!customer) return sell();
    Document note = documentOf(saleReturn, *customer);
    Item& item = m_shop.items[size_t(m_random.below(int(m_shop.items.size())))];
    const int count = m_random.between(1, 3);
    item.stock += count;
    note.rows.push_back({item.code, item.name, item.unit, count, 1, item.price, count * item.price, {}, {}, {}});
    addTotals(note);
    customer->owesUs -= note.due;

    const QString number = QString::number(m_ledger.nextNumber(saleReturn));
    const QString full = described(u"برگشت از فروش [%1] - [%2]", number, customer->name);
    addLine(note, salesReturned.debit(note.total, full));
    addLine(note, vatSale.debit(note.vat, described(u"ارزش افزوده برگشت از فروش [%1]", number)));
    addLine(note, credit(*customer, note.due, full));
    keepAccounts(note, salesReturned, salesDiscount, vatSale);
    m_ledger.post(note);
}

void Year::receiveMoney() {
    Party* customer = debtor(2'000'000);
    if (!customer) return sell();
    const qint64 amount = m_random.percent(50) ? customer->owesUs : customer->owesUs / 2;
    if (m_random.percent(40)) return receiveCheque(*customer, amount);

    Document receipt = documentOf(cashIn, *customer);
    // A reference, because the next line compares its address to choose the balance; with a copy
    // the money would go to m_bank every time.
    const Account& where = m_random.percent(50) ? till : bank;
    (&where == &till ? m_cash : m_bank) += amount;
    customer->owesUs -= amount;
    receipt.total = receipt.due = amount;
    DocumentRow row;
    row.amount = amount;
    row.cashCode = QString::fromUtf16(where.code);
    row.cashName = named(where.name);
    receipt.rows.push_back(row);
    const QString note =
        described(u"رسید دریافت [%1] - [%2]", QString::number(m_ledger.nextNumber(cashIn)), customer->name);
    receipt.lines = {where.debit(amount, note), credit(*customer, amount, note)};
    m_ledger.post(receipt);
}

void Year::payMoney() {
    Party* supplier = creditor(5'000'000);
    if (!supplier) return restock();
    const qint64 owed = -supplier->owesUs;
    // A cheque for half is also issued when the bank can't cover the debt, so the direct payment
    // below doesn't take m_bank under 0.
    if (m_random.percent(50) || m_bank < owed) return issueCheque(*supplier, owed / 2);

    Document payment = documentOf(cashOut, *supplier);
    supplier->owesUs += owed;
    m_bank -= owed;
    payment.total = payment.due = owed;
    DocumentRow row;
    row.amount = owed;
    row.cashCode = QString::fromUtf16(bank.code);
    row.cashName = named(bank.name);
    payment.rows.push_back(row);
    const QString note =
        described(u"برگه پرداخت [%1] - [%2]", QString::number(m_ledger.nextNumber(cashOut)), supplier->name);
    payment.lines = {debit(*supplier, owed, note), bank.credit(owed, note)};
    m_ledger.post(payment);
}

// What the till doesn't need for change goes to the bank.
void Year::bankTheCash() {
    // Whole millions above the reserve: 123,456,789 in the till moves 23,000,000. The transfer
    // uses the payment form with the bank as party, so it takes its number from the same series as
    // payments to suppliers.
    const qint64 amount = (m_cash - cashForChange) / 1'000'000 * 1'000'000;
    if (amount <= 0 || !hasRoom()) return;
    m_cash -= amount;
    m_bank += amount;
    Document transfer = documentOf(cashOut, {QString::fromUtf16(bank.code), named(bank.name)});
    transfer.total = transfer.due = amount;
    DocumentRow row;
    row.amount = amount;
    row.cashCode = QString::fromUtf16(till.code);
    row.cashName = named(till.name);
    transfer.rows.push_back(row);
    const QString note =
        described(u"برگه پرداخت [%1] - [%2]", QString::number(m_ledger.nextNumber(cashOut)), transfer.partyName);
    transfer.lines = {bank.debit(amount, note), till.credit(amount, note)};
    m_ledger.post(transfer);
}

void Year::payBills() {
    if (!hasRoom()) return;
    std::vector<LedgerLine> lines;
    qint64 total = 0;
    for (const Account& bill : bills) {
        const qint64 amount = m_random.between(10, 100) * 100'000 * std::max(1, m_lines / 1000);
        total += amount;
        lines.push_back(bill.debit(amount));
    }
    // One credit for the sum balances the debits of all bills.
    lines.push_back(bank.credit(total));
    m_bank -= total;
    m_ledger.postByHand(Phrase{u"هزینه‌های ماه", u"Expenses of the month"}, lines);
}

// Starts at a random customer and goes once round, so the first in the list isn't favoured.
// Callers change the debt through the pointer; nullptr means that no one owes that much.
Party* Year::debtor(qint64 atLeast) {
    const size_t count = m_shop.customers.size(), start = size_t(m_random.below(int(count)));
    for (size_t i = 0; i < count; ++i) {
        Party& customer = m_shop.customers[(start + i) % count];
        if (customer.owesUs >= atLeast) return &customer;
    }
    return nullptr;
}

// Debts to suppliers are negative, so the smallest value is the largest debt. The list mustn't be
// empty, as the result is dereferenced; Shop makes at least six suppliers.
Party* Year::creditor(qint64 atLeast) {
    const auto most = std::min_element(m_shop.suppliers.begin(), m_shop.suppliers.end(),
                                       [](const Party& a, const Party& b) { return a.owesUs < b.owesUs; });
    return -most->owesUs >= atLeast ? &*most : nullptr;
}
