/*
 * Matches the invoices in a grid of bookings with the receipts, cheques and returned cheques that
 * pay them, and writes back what is paid, by which means and what is still open. Rows are tied
 * together by a tick, which holds an invoice's number, or by a group mark. Ticked payments are
 * applied first; then each group's overpayments and unticked payments are spread over its
 * invoices. The steps pass their results on partly in members and partly in the grid's own cells,
 * so each relies on those before it.
 */
#include "forms/entry/commands/ticks/Settlement.h"

#include "actions/engines/rows/BulkWrite.h"
#include "actions/engines/rows/Column.h"
#include "catalog/DocumentKinds.h"
#include "toolkit/values/AmountRules.h"

#include <list>

namespace {

// "001" is the mark for a group that has no number yet; collectGroups replaces it in the grid with
// the next free number.
const QString newGroup = QStringLiteral("001"), betweenNumbers = QStringLiteral(" و ");

QString unsignedText(Amount amount) {
    return magnitude(amount).text();
}

class Settlement {
public:
    // Rows are counted from 1 to the last one; row 0 is never read as a booking.
    Settlement(GridTable& grid, const SettlementRule& rule) : m_grid(grid), m_rule(rule), m_last(grid.rowCount() - 1) {}

    // The order matters. Ticks and group marks must be complete before anything is summed, and
    // rates must be settled before payments are applied. The open amounts must stand in the grid
    // before the groups read them, and the states come last because the groups still change those
    // amounts.
    void run() {
        if (m_rule.oneGroupMarkPerInvoice) clearRepeatedGroupMarks();
        linkChequesAndReturns();
        findInvoices();
        countAtInvoicesRates();
        if (showsMeans()) sumUpTicks();
        applyTickedPayments();
        for (const Invoice& invoice : std::as_const(m_invoices))
            if (invoice.row > 0) open.set(invoice.row, invoice.balance.text());
        collectGroups();
        pairReturnedCheques();
        netOverpayment();
        settleGroups();
        for (const Invoice& invoice : std::as_const(m_invoices))
            if (invoice.row > 0) state.set(invoice.row, stateOf(open.amount(invoice.row), invoice.total));
    }

private:
    static constexpr int none = -1;  // no kind, no sort

    // Rows with the same invoice number are added up here. Total stays as it was found, while
    // balance falls with each ticked payment.
    struct Invoice {
        Amount total, balance;
        int row = 0;  // its first one; 0: no row names it
    };
    // Tells settleGroup what to do with a cheque: None goes into the purse, ReturnedCheque counts
    // only as returned, and ItsReturn is passed over.
    enum class Pairing { None, ReturnedCheque, ItsReturn };
    struct Member {  // of a group
        QString group;
        int row;
        Pairing pairing = Pairing::None;
    };
    struct Payment {  // an invoice's payments by the same means
        Amount sum;
        QString date;
    };
    // Holds row numbers, not amounts: what is left of each payment stands in the grid column that
    // `left` refers to. A list lets draw erase rows while it walks through them.
    struct Purse {  // a group's payments by the same means that aren't used up
        const Column& left;
        std::list<int> rows = {};
        QString date = {};  // latest due date of these payments
        // True until the first draw, which is the one that has to meet each row.
        bool isFresh = true;
    };

    Column field(QStringView name) const { return Column::byField(m_grid, name); }
    // An empty cell gives -1, so it can't be mistaken for a real 0. The numbers are read once, at
    // construction; later changes to these two columns wouldn't be noticed.
    std::vector<int> numbersIn(QStringView name) const {
        const Column column = field(name);
        std::vector<int> numbers(size_t(m_last) + 1, none);
        for (int row = 1; row <= m_last; ++row)
            if (const QString text = column.text(row); !text.isEmpty()) numbers[size_t(row)] = text.toInt();
        return numbers;
    }
    bool hasKind(int row, int kind) const { return m_kinds[size_t(row)] == kind; }
    bool hasSort(int row, int sort) const { return m_sorts[size_t(row)] == sort; }
    bool is(int row, int kind, int sort) const { return hasKind(row, kind) && hasSort(row, sort); }
    bool isInvoice(int row) const { return is(row, saleKind, 1); }
    bool isReceivedCheque(int row) const { return is(row, receiptKind, 3); }
    bool isReturn(int row) const { return hasKind(row, chequeBackKind); }
    bool hasCheque(int row) const { return !chequeNumber.text(row).isEmpty() && chequeNumber.text(row) != u"0"; }
    // Debits are positive and credits negative. An invoice of 1000 and a receipt of 300 give 1000
    // and -300, so plain addition leaves the 700 still owed.
    Amount bookedOf(int row) const { return debit.amount(row) - credit.amount(row); }
    // Before countAtInvoicesRates has run, this is the booked amount for each row; afterwards,
    // payments in foreign currency have their worth at the invoice's rate.
    Amount amountOf(int row) const { return m_worth.value(row, bookedOf(row)); }
    Amount foreignOf(int row) const { return foreignDebit.amount(row) - foreignCredit.amount(row); }

    // The order of the tests decides. With a total of 1000, -50 is overpaid, 1000 is open, 0 is
    // settled and 400 is partly paid. A total of 0 with nothing open meets the second test, so it
    // counts as open.
    static QString stateOf(Amount open, Amount total) {
        return open < Amount() ? "مازاد" : open == total ? "باز" : open.isZero() ? "تسويه" : "قسمتي";
    }

    // In a run of neighbouring rows with one number that starts with a sale, only the first keeps
    // its group mark. With the numbers 12, 12, 13, the second row loses its mark and 13 starts a
    // new run. An empty number starts none.
    void clearRepeatedGroupMarks() {
        QString current;
        for (int row = 1; row <= m_last; ++row) {
            if (!current.isEmpty() && number.text(row) == current)
                group.set(row, {});
            else
                current = hasKind(row, saleKind) ? number.text(row) : QString();
        }
    }

    // Rows of the same cheque. If some of `others`, which share its number, have its due date and amount, too, only
    // they count.
    QList<int> sameCheque(int row, const QList<int>& others) const {
        QList<int> alike;
        // A cheque and its return have opposite signs, so equal amounts add up to zero: -500 and
        // 500.
        for (const int other : others)
            if (dueDate.text(other) == dueDate.text(row) && (amountOf(other) + amountOf(row)).isZero()) alike << other;
        return alike.isEmpty() ? others : alike;
    }

    void linkChequesAndReturns() {
        QHash<QString, QList<int>> cheques, returns;
        for (int row = 1; row <= m_last; ++row) {
            if (hasCheque(row) && hasKind(row, receiptKind)) cheques[chequeNumber.text(row)] << row;
            if (hasCheque(row) && isReturn(row)) returns[chequeNumber.text(row)] << row;
        }
        // Ticked cheques pass their marks to their returns first, then ticked returns to their
        // cheques. A return that was ticked in the first pass takes part in the second.
        for (const bool fromReturns : {false, true})
            for (int row = 1; row <= m_last; ++row) {
                if (tick.text(row).isEmpty() || !hasKind(row, fromReturns ? chequeBackKind : receiptKind)) continue;
                for (const int other :
                     sameCheque(row, (fromReturns ? cheques : returns).value(chequeNumber.text(row)))) {
                    const QString ofCheque = group.text(fromReturns ? other : row), own = group.text(row);
                    // The cheque's group goes before the return's own, and a pair with neither
                    // asks for a new group. In the first pass both names stand for the cheque's
                    // mark, so the return's mark is overwritten.
                    const QString shared = !ofCheque.isEmpty() ? ofCheque : !own.isEmpty() ? own : newGroup;
                    group.set(row, shared);
                    group.set(other, shared);
                    tick.set(other, tick.text(row));
                }
            }
        // Pairs without a tick are left over. A return without a group follows its cheque there,
        // so that pairReturnedCheques can find both in one group.
        for (const QList<int>& rows : std::as_const(cheques))
            for (const int row : rows)
                for (const int back : sameCheque(row, returns.value(chequeNumber.text(row))))
                    if ((tick.text(row) + tick.text(back) + group.text(back)).isEmpty())
                        group.set(back, group.text(row));
    }

    void findInvoices() {
        const Column results[] = {cashPaid,   cashDate,      chequesPaid,      chequesReturned,
                                  chequeDate, chequeNumbers, field(u"RASDate")};
        for (int row = 1; row <= m_last; ++row) {
            // Results are cleared on each row, not just on invoices, so that nothing from an
            // earlier run stays behind.
            for (const Column& result : results) result.set(row, {});
            if (!isInvoice(row) || number.text(row).isEmpty()) continue;
            // An invoice without a tick gets its own number, so it can be found by the same tick
            // as its payments.
            if (tick.text(row).isEmpty() || tick.text(row) == u"0") tick.set(row, number.text(row));
            Invoice& invoice = m_invoices[number.text(row)];
            // Total grows with each row of the number and balance is set to the same sum: rows of
            // 600 and 400 give 1000 in both.
            invoice.balance = invoice.total += amountOf(row);
        }
        // Going backwards, the topmost row is written last and so wins: with rows 2 and 5, the
        // invoice ends up with row 2. The search goes by tick, so an invoice that no invoice row
        // names keeps row 0 and run writes nothing for it.
        for (int row = m_last; row > 0; --row)
            if (const auto named = isInvoice(row) ? m_invoices.find(tick.text(row)) : m_invoices.end();
                named != m_invoices.end())
                named->row = row;
    }

    // An invoice in dollars is paid once its dollars are, whatever the rate on that day. Dollars beyond the invoice
    // count with their booked value.
    void countAtInvoicesRates() {
        struct Owed {
            int invoice;
            Amount foreign, rate;
        };
        std::vector<Owed> owed;
        // Only amounts above zero are taken, which also keeps the division for the rate away from
        // zero.
        for (int row = 1; row <= m_last; ++row)
            if (isInvoice(row) && foreignOf(row) > Amount())
                owed.push_back({row, foreignOf(row), bookedOf(row) / foreignOf(row)});
        if (owed.empty()) return;
        // Ticked rows are served first, by their tick, then the unticked ones by their group. What
        // the first pass used up is no longer owed in the second.
        for (const bool byGroup : {false, true})
            for (int row = 1; row <= m_last; ++row) {
                // The sign is turned so that a payment is positive here; it is turned back when
                // the worth is stored.
                Amount left = -foreignOf(row);
                if (isInvoice(row) || left.isZero() || tick.text(row).isEmpty() != byGroup) continue;
                const Column& mark = byGroup ? group : tick;
                const Amount rate = bookedOf(row) / foreignOf(row);
                Amount worth;
                // Suppose an invoice of 100 dollars booked at 5000, so at a rate of 50, and a
                // payment of 120 booked at 7200, so at 60. The first 100 count 5000 and the other
                // 20 count 1200, so m_worth gets -6200. Several invoices with the same mark are
                // served in row order.
                for (Owed& one : owed) {
                    if (mark.text(row).isEmpty() || mark.text(one.invoice) != mark.text(row) ||
                        currency.text(one.invoice) != currency.text(row))
                        continue;
                    const Amount paid = std::min(left, one.foreign);  // what was given back is owed again
                    worth += paid * one.rate;
                    one.foreign -= paid;
                    left -= paid;
                }
                m_worth[row] = -(worth + left * rate);
            }
    }

    bool showsMeans() const {
        const Column means[] = {cashPaid,   cashDate,      chequesPaid, chequesReturned,
                                chequeDate, chequeNumbers, otherPaid,   settledOn};
        // One of these columns is enough to make the sums worthwhile; a grid with none of them
        // skips the work.
        return std::ranges::any_of(means, &Column::exists);
    }

    void sumUpTicks() {
        QHash<QString, QList<int>> rowsOfTick;
        for (int row = 1; row <= m_last; ++row)
            if (!tick.text(row).isEmpty()) rowsOfTick[tick.text(row)] << row;
        for (const QList<int>& rows : std::as_const(rowsOfTick)) {
            // The sums go to the first invoice row of the tick. A tick without an invoice is
            // summed up on its first row, but only if the rule asks for it.
            const auto invoice = std::ranges::find_if(rows, [&](int row) { return isInvoice(row); });
            if (invoice != rows.end())
                sumUp(rows, *invoice);
            else if (m_rule.sumsTicksWithoutInvoice)
                sumUp(rows, rows.first());
        }
    }

    void sumUp(const QList<int>& rows, int target) {
        Payment cheques, cash;
        Amount returned, other;
        QStringList numbers;
        for (const int row : rows) {
            // Dates are compared as text, which gives the latest one only if they are written year
            // first and with fixed width. The rows include the invoice itself, so a date can stand
            // here without any cash payment.
            if (dueDate.text(row).isEmpty()) cash.date = std::max(cash.date, date.text(row));
            if (hasCheque(row)) {
                (isReturn(row) ? returned : cheques.sum) += amountOf(row);
                numbers << chequeNumber.text(row);
                cheques.date = std::max(cheques.date, dueDate.text(row));
            } else if (is(row, saleReturnKind, 1) || is(row, voucherKind, 18)) {
                other += amountOf(row);
            } else if (is(row, receiptKind, 2) || is(row, receiptKind, 32)) {
                cash.sum += amountOf(row);
            }
        }
        // Without cheques their columns stay as findInvoices cleared them.
        if (!cheques.sum.isZero()) writeCheques(target, cheques, returned, numbers.join(betweenNumbers));
        otherPaid.set(target, unsignedText(other));
        writeCash(target, cash);
        // A date counts only if something was paid by that means; otherwise the invoice's own date
        // could pass for the day of settlement.
        const auto dateOf = [](const Payment& paid) { return paid.sum.isZero() ? QString() : paid.date; };
        settledOn.set(target, std::max(dateOf(cash), dateOf(cheques)));
    }

    void writeCheques(int row, const Payment& paid, Amount returned, const QString& numbers) {
        chequesPaid.set(row, unsignedText(paid.sum));
        chequesReturned.set(row, unsignedText(returned));
        chequeNumbers.set(row, numbers);
        chequeDate.set(row, paid.date);
    }

    void writeCash(int row, const Payment& paid) {
        // With nothing paid, the cells keep what they hold, so a group without cash doesn't wipe
        // out what sumUp wrote for the ticks.
        if (paid.sum.isZero()) return;
        cashPaid.set(row, unsignedText(paid.sum));
        cashDate.set(row, paid.date);
    }

    // Payments are taken in row order, each against the balance that the earlier ones left.
    void applyTickedPayments() {
        for (int row = 1; row <= m_last; ++row) {
            if (isInvoice(row) || hasKind(row, none)) continue;
            Amount left = amountOf(row);
            if (const auto invoice = m_invoices.find(tick.text(row)); invoice != m_invoices.end()) {
                // Uses the balance before this payment. With 700 open, a payment of 1000 leaves
                // -300, the part not used; a next payment finds the invoice overpaid, so max gives
                // 0 and it keeps its whole amount. Below zero means money left over.
                left += std::max(invoice->balance, Amount());
                invoice->balance += amountOf(row);
            }
            if (isReceivedCheque(row)) chequeLeft.set(row, left.text());
            // Rows of sort 3 that aren't received cheques get neither rest.
            if (!hasSort(row, 3)) cashLeft.set(row, left.text());
        }
    }

    // Collects rows by group, and numbers new groups. A payment that names an invoice leaves its group, since it
    // belongs to that invoice.
    void collectGroups() {
        qint64 highest = 0;
        for (int row = 1; row <= m_last; ++row) {
            if (group.text(row).isEmpty() || (isInvoice(row) && number.text(row).isEmpty())) continue;
            m_members.push_back({group.text(row), row});
            // The mark "001" is kept out of the highest number, since it only stands for a group
            // to come.
            if (group.text(row) != newGroup) highest = std::max(highest, group.text(row).toLongLong());
        }
        // Brings the rows of a group next to each other, which the loops over groups below depend
        // on, and keeps them in grid order within it.
        std::ranges::stable_sort(m_members, {}, &Member::group);
        // The test also writes to the grid. With the groups 3, 7 and "001", the rows marked "001"
        // get 8 there, while their members keep "001" as a key, which still holds them together.
        // Sales and rows of sort 1 stay in their group even if ticked, as each numbered invoice
        // is.
        std::erase_if(m_members, [&](const Member& member) {
            const bool leaves =
                !tick.text(member.row).isEmpty() && !hasKind(member.row, saleKind) && !hasSort(member.row, 1);
            if (leaves || member.group == newGroup)
                group.set(member.row, leaves ? QString() : QString::number(highest + 1));
            return leaves;
        });
    }

    void pairReturnedCheques() {
        // Holds pointers into m_members, so nothing may be added to or removed from that vector
        // until the pairing is done.
        QHash<std::pair<QString, QString>, QList<Member*>> returns;
        for (Member& member : m_members)
            if (isReturn(member.row)) returns[{member.group, chequeNumber.text(member.row)}] << &member;
        for (Member& member : m_members) {
            if (!isReceivedCheque(member.row)) continue;
            // Each return is used once: with two cheques of one number and a single return, only
            // the first cheque is paired and the second still counts as a payment.
            QList<Member*>& waiting = returns[{member.group, chequeNumber.text(member.row)}];
            if (waiting.isEmpty()) continue;
            member.pairing = Pairing::ReturnedCheque;
            waiting.first()->pairing = Pairing::ItsReturn;
            chequeLeft.set(waiting.takeFirst()->row, {});
        }
    }

    // Uses an invoice's overpayment for the other invoices of its group.
    void netOverpayment() {
        for (auto from = m_members.begin(), to = from; from != m_members.end(); from = to) {
            to = std::find_if(from, m_members.end(), [&](const Member& member) { return member.group != from->group; });
            // This position only moves forwards. Rows it has passed owe nothing, and nothing in
            // the loop makes them owe again.
            auto owing = from;
            for (auto overpaid = from; overpaid != to; ++overpaid)
                while (open.amount(overpaid->row) < Amount()) {
                    owing = std::find_if(owing, to, [&](const Member& one) { return open.amount(one.row) > Amount(); });
                    if (owing == to) break;
                    // Each turn brings one of the two amounts to zero. With -300, 200 and 500, the
                    // first turn leaves -100 and 0, the second 0 and 400. If nobody in the group
                    // owes any more, the overpayment stays where it is.
                    const Amount sum = open.amount(overpaid->row) + open.amount(owing->row);
                    open.set(overpaid->row, std::min(sum, Amount()).text());
                    open.set(owing->row, std::max(sum, Amount()).text());
                }
        }
    }

    void settleGroups() {
        for (auto from = m_members.begin(), to = from; from != m_members.end(); from = to) {
            std::vector<Member> cheques;
            std::vector<int> invoices, others;
            for (; to != m_members.end() && to->group == from->group; ++to) {
                // Cheques whose rest is empty are used up and left out. Other rows of sort 3 join
                // none of the three lists.
                if ((isReceivedCheque(to->row) && !chequeLeft.text(to->row).isEmpty()) ||
                    is(to->row, chequeBackKind, 3))
                    cheques.push_back(*to);
                else if (!hasSort(to->row, 3))
                    (isInvoice(to->row) ? invoices : others).push_back(to->row);
            }
            settleGroup(invoices, cheques, others);
        }
    }

    // Spreads a group's payments over its invoices, cheques first. Each invoice takes its open amount; the last takes
    // the whole rest.
    void settleGroup(const std::vector<int>& invoices, const std::vector<Member>& cheques,
                     const std::vector<int>& others) {
        const auto isOpen = [&](int row) { return open.amount(row) > Amount(); };
        // Fixed before anything is paid. With onlyLastIsOverpaid it is the group's last invoice
        // even if that one is already settled; then the loop skips it and no invoice takes more
        // than it owes.
        const auto last =
            m_rule.onlyLastIsOverpaid ? invoices.rbegin() : std::find_if(invoices.rbegin(), invoices.rend(), isOpen);
        QStringList numbers;
        for (const Member& cheque : cheques) numbers << chequeNumber.text(cheque.row);
        numbers.removeAll(QString());
        numbers.removeDuplicates();
        const QString numbersText = numbers.join(betweenNumbers);
        // An empty list of invoices ends here too, so the loop below can always dereference
        // `last`.
        if (std::ranges::none_of(invoices, isOpen)) return;

        Amount returned;
        Purse ofCheques{chequeLeft}, ofOthers{cashLeft};
        for (const int other : others) add(ofOthers, other);
        for (const Member& cheque : cheques) {
            if (cheque.pairing == Pairing::None) add(ofCheques, cheque.row);
            // A returned cheque pays nothing: its amount goes into the returned sum and its rest
            // is emptied. Its return is skipped, or the same cheque would count twice.
            if (cheque.pairing != Pairing::ReturnedCheque) continue;
            returned += chequeLeft.amount(cheque.row);
            chequeLeft.set(cheque.row, {});
        }
        for (const int invoice : invoices) {
            if (!isOpen(invoice)) continue;
            const Payment byCheque = draw(ofCheques, invoice, invoice == *last);
            // Each invoice that is still open shows all the cheque numbers of the group, not just
            // those of the cheques that paid it.
            if (!numbers.isEmpty()) writeCheques(invoice, byCheque, returned, numbersText);
            if (isOpen(invoice)) writeCash(invoice, draw(ofOthers, invoice, invoice == *last));
        }
    }

    void add(Purse& purse, int payment) const {
        purse.rows.push_back(payment);
        purse.date = std::max(purse.date, dueDate.text(payment));
    }

    // The first invoice meets every row, since debits among them raise what it owes. Later ones stop when they are
    // paid.
    Payment draw(Purse& purse, int invoice, bool takesAll) {
        // The flag is read and cleared in one step, so only the first call on this purse finds it
        // set.
        const bool meetsAll = std::exchange(purse.isFresh, false) || takesAll;
        Amount sum;
        for (auto row = purse.rows.begin(); row != purse.rows.end() && (meetsAll || open.amount(invoice) > Amount());) {
            sum += pay(invoice, takesAll, *row, purse.left);
            // pay empties the cell of a payment that is used up, and its row leaves the purse. One
            // with something left stays for the next invoice.
            row = purse.left.text(*row).isEmpty() ? purse.rows.erase(row) : std::next(row);
        }
        return {sum, purse.date};
    }

    // With 300 owed and -100 offered, 200 stays open and the payment is used up. With -500
    // offered, the payment keeps -200; the invoice then closes at 0 and 300 is returned, or, if it
    // takes all, it shows -200 and 500 is returned.
    Amount pay(int invoice, bool takesAll, int payment, const Column& left) {
        const Amount owed = open.amount(invoice), offered = left.amount(payment), rest = owed + offered;
        const bool isCapped = rest < Amount() && !takesAll;
        // A payment can't keep more than it offered: if the invoice already stood at -200, an
        // offer of -100 makes the rest -300, and max leaves the payment its -100.
        left.set(payment, rest < Amount() ? std::max(rest, offered).text() : QString());
        open.set(invoice, (isCapped ? Amount() : rest).text());
        return isCapped ? owed : magnitude(offered);
    }

    // These three must stay declared first: members are initialised in this order, and the numbers
    // and columns below already use the grid and the last row.
    GridTable& m_grid;
    const SettlementRule m_rule;
    const int m_last;
    const std::vector<int> m_kinds = numbersIn(u"AType"), m_sorts = numbersIn(u"SType");
    const Column number = field(u"MadrakNo"), date = field(u"SanadDate");
    const Column debit = field(u"Bedehkar"), credit = field(u"Bestankar"), chequeNumber = field(u"F8"),
                 dueDate = field(u"F10");
    const Column tick = field(u"Tick"), state = field(u"Tick1"), open = field(u"Tick2"), group = field(u"Tick3");
    const Column currency = field(u"ExchangeName"), foreignDebit = field(u"BedehkarEx"),
                 foreignCredit = field(u"BestankarEx");
    const Column cashPaid = field(u"NPrice"), cashDate = field(u"NDate"), otherPaid = field(u"ChOther"),
                 settledOn = field(u"TDate");
    const Column chequesPaid = field(u"ChPrice"), chequesReturned = field(u"ChRPrice"), chequeDate = field(u"ChDate"),
                 chequeNumbers = field(u"ChNum");
    const Column chequeLeft = field(u"ChRemain"), cashLeft = field(u"NRemain");
    QHash<QString, Invoice> m_invoices;  // invoices by number
    QHash<int, Amount> m_worth;          // of rows that pay in an invoice's currency
    std::vector<Member> m_members;       // by group, then by row
};

}  // namespace

void settleInvoices(GridTable& grid, const SettlementRule& rule) {
    // A named variable, so that it lives until run has returned; a temporary would end before the
    // first cell is written.
    const BulkWrite writing(grid);
    Settlement(grid, rule).run();
}
