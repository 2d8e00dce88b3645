/*
 * Settles customers' payments against their sale invoices. saleInvoices() reads the lines with one
 * statement and hands each to the Account of its customer; when all are in, settled() matches
 * cheques with their returns and lets settle() share out the money. Money waits in a Purse for
 * each invoice, for each group and for the rest, and what one level leaves goes on to the next.
 * Lines come by due date and invoices keep that order, so the first due is paid first.
 */
#include "posting/settling/OpenInvoices.h"

#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "toolkit/query/ZyQuery.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <unordered_map>

namespace {

// Foreign amounts smaller than this count as nothing, since divisions by a rate can leave crumbs.
const Amount cent(0.01);

// A customer's money that isn't used for invoices yet, by currency. It pays invoices in the same currency at their
// rate, and others by its value in the books.
class Purse {
public:
    // Debits come in as amounts below 0. Money without a foreign amount joins the part with no
    // currency, even if a currency is named.
    void add(const QString& currency, Amount amount, Amount foreign) {
        if (amount.isZero() && foreign.isZero()) return;
        Part& part = partIn(foreign.isZero() ? QString() : currency);
        part.amount += amount;
        part.foreign += foreign;
    }

    void take(Purse& other) {
        for (const Part& part : other.m_parts) add(part.currency, part.amount, part.foreign);
        // Emptied, as the money is in this purse now and would otherwise count twice.
        other.m_parts.clear();
    }

    // Uses the customer's credits to pay his debits, in whatever currency.
    void net() {
        // Debits are collected first, then taken from the credits. With 100 foreign units worth
        // 5000 and a debit of 2000 in the books' currency, 60 units worth 3000 are left.
        Amount owed;
        for (Part& part : m_parts) {
            // True: the foreign money is used up, and what is left in the books' currency comes from a changed rate.
            const bool isSpent = !part.currency.isEmpty() && magnitude(part.foreign) < cent;
            if (part.amount < Amount() && !isSpent) owed -= part.amount;
            if (part.amount < Amount() || isSpent) part.amount = part.foreign = Amount();
        }
        for (Part& part : m_parts) owed -= spend(part, std::min(owed, part.amount));
        if (!owed.isZero()) add({}, -owed, {});
    }

    void pay(SaleInvoice& invoice) {
        // Money in the invoice's currency comes first, and each side shrinks at its own rate. If
        // 60 units worth 3300 meet an invoice of 100 units worth 5000, then 40 units and 2000 stay
        // open and the part is used up. The difference of 300 comes from the changed rate and is
        // dropped.
        for (Part& part : m_parts) {
            if (part.currency.isEmpty() || part.currency != invoice.currency || part.foreign <= Amount()) continue;
            const Amount paid = std::min(part.foreign, std::max(invoice.foreignOpen, Amount()));
            part.amount -= part.amount * paid / part.foreign;
            part.foreign -= paid;
            invoice.foreignOpen -= paid;
            invoice.open = invoice.foreignOpen < cent ? Amount() : invoice.open - paid * rateOf(invoice);
        }
        // What is left pays by its value in the books. With 2000 and 40 units open at a rate of
        // 50, a payment of 500 leaves 1500 and 30 units.
        for (Part& part : m_parts) {
            const Amount paid = spend(part, std::min(part.amount, invoice.open));
            if (paid.isZero()) continue;
            invoice.open -= paid;
            if (!invoice.foreignTotal.isZero()) invoice.foreignOpen -= paid / rateOf(invoice);
        }
    }

    Amount sum() const {
        Amount sum;
        for (const Part& part : m_parts) sum += part.amount;
        return sum;
    }

    void writeRest(CustomerInvoices& customer) const {
        customer.rest = sum();
        const auto isLeft = [](const Part& part) { return !part.amount.isZero(); };
        // A currency is told only if all that is left lies in one part. `part` may be the end, so
        // the count is tested before it is used.
        if (const auto part = std::ranges::find_if(m_parts, isLeft);
            std::ranges::count_if(m_parts, isLeft) == 1 && !part->currency.isEmpty()) {
            customer.restCurrency = part->currency;
            customer.foreignRest = part->foreign;
        }
    }

private:
    struct Part {
        QString currency;
        Amount amount, foreign;
    };

    // Books' currency for one foreign unit, such as 5000 / 100 = 50. `foreignTotal` mustn't be 0.
    static Amount rateOf(const SaleInvoice& invoice) { return invoice.total / invoice.foreignTotal; }

    // `amount` mustn't exceed the part's amount, which also keeps the divisor above 0. The foreign
    // share is lowered first, since it is worked out from the amount before the payment.
    static Amount spend(Part& part, Amount amount) {
        if (amount <= Amount()) return {};
        part.foreign -= part.foreign * amount / part.amount;
        part.amount -= amount;
        return amount;
    }

    // The reference holds only until the next new part, which can move the vector's contents.
    Part& partIn(const QString& currency) {
        const auto found = std::ranges::find(m_parts, currency, &Part::currency);
        return found != m_parts.end() ? *found : m_parts.emplace_back(Part{currency, {}, {}});
    }

    std::vector<Part> m_parts;
};

// The received cheque that is most like the sought one. The numbers must agree. Other values may differ, for example
// because the amount was corrected, or a later document lacks the bank.
template <class Cheques, class Test>
auto sameCheque(Cheques& cheques, const ReceivedCheque& sought, Test isFree) {
    auto best = cheques.end();
    int fit = -1;
    for (auto cheque = cheques.begin(); cheque != cheques.end(); ++cheque) {
        const ReceivedCheque& own = cheque->cheque;
        if (own.number != sought.number || !isFree(*cheque)) continue;
        // The weights make a match in the amount outdo the other three together, 8 against 4 + 2 +
        // 1 = 7, and likewise further down.
        const int likeness = 8 * (own.amount == sought.amount) + 4 * (own.dueDate == sought.dueDate) +
                             2 * (own.bank == sought.bank) + (own.account == sought.account);
        // `fit` starts at -1, so a cheque that agrees in nothing but the number is taken, too.
        // Among equals the first wins.
        if (likeness > fit) best = cheque, fit = likeness;
    }
    return best;
}

// One customer's lines. add() books sale lines as invoices at once, but keeps payments and cheques
// until settled(), as they may name an invoice that comes later. settled() moves the result out,
// so it can be called just once.
class Account {
public:
    // Columns of a line, in the order of the statement in saleInvoices(): a long list would look for each name in each
    // row.
    enum Field {
        Customer,
        Debit,
        Credit,
        Currency,
        ForeignDebit,
        ForeignCredit,
        Kind,
        Date,
        DueDate,
        Invoice,
        Group,
        ChequeBank,
        ChequeNumber,
        ChequeAccount,
        ChequeDue,
        Bounced
    };

    void add(const TZyQuery& line) {
        const auto text = [&](Field field) { return line.text(field).trimmed(); };
        const auto balance = [&](Field debit, Field credit) {
            return amountOrZero(line.text(debit)) - amountOrZero(line.text(credit));
        };
        Payment payment{.invoice = text(Invoice),
                        .group = text(Group),
                        .currency = text(Currency),
                        .amount = -balance(Debit, Credit),
                        .foreign = -balance(ForeignDebit, ForeignCredit),
                        .bounced = amountOrZero(line.text(Bounced))};
        const int kind = line.text(Kind).toInt();
        // A sale line without an invoice number goes on like a payment; if it debits the customer,
        // it uses up his money.
        if (kind == saleKind && !payment.invoice.isEmpty()) return addInvoice(payment, line);
        // A typed or opening line that names a currency, but no amount in it, books a changed rate and pays nothing.
        if ((kind == voucherKind || kind == openingKind) && !payment.currency.isEmpty() && payment.foreign.isZero())
            return;
        const QString number = kind == chequeBackKind || kind == receiptKind ? text(ChequeNumber) : QString();
        if (number.isEmpty()) return m_payments.push_back(payment);
        // The amount goes in without its sign, since a receipt is a credit and its return a debit,
        // and sameCheque() compares the two.
        const ReceivedCheque cheque{
            number,     text(ChequeDue), text(ChequeBank), text(ChequeAccount), magnitude(payment.amount),
            text(Date), payment.invoice, payment.group};
        (kind == chequeBackKind ? m_returns : m_receipts).push_back({cheque, payment});
    }

    CustomerInvoices settled(const std::vector<ReceivedCheque>& leftOut) {
        for (const ReceivedCheque& cheque : leftOut)
            if (const auto receipt = sameCheque(m_receipts, cheque, [](const Cheque& one) { return !one.isLeftOut; });
                receipt != m_receipts.end()) {
                receipt->isLeftOut = true;
                m_customer.cheques.push_back(receipt->cheque);
            }
        // The return of a cheque counts for the invoice or group that the cheque had paid, so that these are open
        // again.
        for (Cheque& back : m_returns) {
            const auto receipt = sameCheque(m_receipts, back.cheque, [](const Cheque& one) { return !one.cameBack; });
            if (receipt != m_receipts.end()) {
                receipt->cameBack = true;
                // If the receipt pays nothing, its return mustn't debit the customer either.
                back.isLeftOut = receipt->isLeftOut;
                if (!(receipt->payment.invoice + receipt->payment.group).isEmpty()) {
                    back.payment.invoice = receipt->payment.invoice;
                    back.payment.group = receipt->payment.group;
                }
            }
        }
        for (const auto* cheques : {&m_receipts, &m_returns})
            for (const Cheque& cheque : *cheques)
                if (!cheque.isLeftOut) m_payments.push_back(cheque.payment);
        settle();
        return std::move(m_customer);
    }

private:
    struct Payment {
        QString invoice, group, currency;
        Amount amount, foreign;  // payment in the books' currency, and in its own; below 0: the customer was debited
        Amount bounced;          // of a cheque that bounced, and lies on an account of its own
    };
    struct Cheque {
        ReceivedCheque cheque;
        Payment payment;
        bool isLeftOut = false, cameBack = false;
    };

    void addInvoice(const Payment& line, const TZyQuery& row) {
        if (!m_byNumber.contains(line.invoice)) {
            // An index, since a growing vector can move its invoices. It is taken before the new
            // one is added, and so is that one's place.
            m_byNumber[line.invoice] = m_customer.invoices.size();
            SaleInvoice& added = m_customer.invoices.emplace_back();
            added.number = line.invoice;
            added.group = line.group;
            added.date = row.text(Date);
            added.dueDate = row.text(DueDate);
            added.currency = line.currency;
        }
        SaleInvoice& invoice = m_customer.invoices[m_byNumber[line.invoice]];
        // A sale's amount is below 0 here, so subtracting raises the total: lines of -300 and -200
        // make 500. `open` follows the total until settle() lowers it.
        invoice.open = invoice.total -= line.amount;
        invoice.foreignOpen = invoice.foreignTotal -= line.foreign;
    }

    void settle() {
        std::vector<SaleInvoice>& invoices = m_customer.invoices;
        std::vector<Purse> named(invoices.size());
        QHash<QString, Purse> groups;
        Purse others;
        for (const Payment& payment : m_payments) {
            m_customer.bounced += payment.bounced;
            const auto invoice = m_byNumber.constFind(payment.invoice);
            const bool isKnown = invoice != m_byNumber.constEnd();
            if (!isKnown && !payment.invoice.isEmpty())
                m_customer.paidWithoutInvoice[payment.invoice] += payment.amount;
            // The invoice goes before the group. A payment for an unknown invoice falls back to
            // its group, or else to the rest.
            Purse& purse = isKnown ? named[*invoice] : payment.group.isEmpty() ? others : groups[payment.group];
            purse.add(payment.currency, payment.amount, payment.foreign);
        }
        for (size_t index = 0; index < invoices.size(); ++index) {
            SaleInvoice& invoice = invoices[index];
            Purse& purse = named[index];
            purse.net();
            purse.pay(invoice);
            // Taken before the corrections below: with 1200 paid for an invoice of 1000 it is 200;
            // with 300 paid and 500 given back it is -200, and 1200 will be open.
            invoice.overpaid = purse.sum();
            if (invoice.open < Amount()) purse.add({}, -std::exchange(invoice.open, Amount()), {});
            // The customer got back more than he had paid for this invoice.
            if (const Amount back = -purse.sum(); back > Amount()) {
                if (!invoice.foreignTotal.isZero()) invoice.foreignOpen += back * invoice.foreignTotal / invoice.total;
                invoice.open += back;
                // The invoice holds this debt now; left in the purse, it would be claimed again.
                purse = {};
            }
            (invoice.group.isEmpty() ? others : groups[invoice.group]).take(purse);
        }
        for (auto group = groups.begin(); group != groups.end(); ++group) {
            group->net();
            for (SaleInvoice& invoice : invoices)
                if (invoice.group == group.key()) group->pay(invoice);
            others.take(*group);
        }
        others.net();
        // This reaches invoices in groups, too, if their group's money didn't suffice.
        for (SaleInvoice& invoice : invoices) {
            others.pay(invoice);
            if (invoice.open.rounded(2).isZero()) invoice.open = Amount();
        }
        others.writeRest(m_customer);
    }

    CustomerInvoices m_customer;
    QHash<QString, size_t> m_byNumber;
    std::vector<Payment> m_payments;
    std::vector<Cheque> m_receipts, m_returns;
};

}  // namespace

Amount CustomerInvoices::balance() const {
    // A debt in `rest` is below 0 and so adds to the sum. `bounced` is debit less credit: a cheque
    // credited with 300 gives -300 and raises the debt by 300.
    Amount owed = -rest - bounced;
    for (const SaleInvoice& invoice : invoices) owed += invoice.open;
    return owed;
}

InvoicesByCustomer saleInvoices(sqlserver::Connection& books, const QString& year, const QStringList& customers,
                                const std::map<QString, std::vector<ReceivedCheque>>& withoutCheques) {
    QStringList codes;
    for (const QString& code : customers) codes += sql("%s", code);
    const QString ofCustomers = sql("SanadYear=%n And SubjectCode<>%s%c", year, optionText(u"CashCustomer").trimmed(),
                                    codes.isEmpty() ? QString() : sql(" And SubjectCode In (%c)", codes.join(u',')));
    TZyQuery lines(&books);
    // Both halves must give the same columns, in the order of Account::Field. The last three are
    // there for the sorting, since a union can be sorted only by what it selects.
    lines.ExecSQL(sql(
        "Select SubjectCode, Bedehkar, Bestankar, ExchangeName, BedehkarEx, BestankarEx, AType, SanadDate, DueDate, "
        "Tick, Tick3, F7, F8, F9, F10, Case When Kind=8 And DocCode Is Null Then Bedehkar-Bestankar End As Bounced, "
        "SanadNum, DocCode, PaperNum From PaymentLines Where %c Union All "
        "Select SubjectCode, Bedehkar, Bestankar, ExchangeName, BedehkarEx, BestankarEx, AType, SanadDate, DueDate, "
        "MadrakNo, Tick3, Null, Null, Null, Null, Null, SanadNum, DocCode, Null From SaleLines Where %c "
        "Order By SubjectCode, DueDate, SanadNum, DocCode, PaperNum",
        ofCustomers, ofCustomers));
    std::unordered_map<QString, Account> accounts;
    for (; !lines.atEnd(); lines.next()) accounts[lines.text(Account::Customer).trimmed()].add(lines);
    InvoicesByCustomer result;
    for (auto& [code, account] : accounts) {
        // Customers without a line get no entry, even if cheques of theirs are to be left out.
        const auto leftOut = withoutCheques.find(code);
        result[code] =
            account.settled(leftOut == withoutCheques.end() ? std::vector<ReceivedCheque>() : leftOut->second);
    }
    return result;
}
