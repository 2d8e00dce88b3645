// Cheques of the business year: received ones are collected or bounce when they fall due, issued ones are paid.
#include "Accounts.h"
#include "Year.h"

#include <algorithm>

namespace {

constexpr Phrase banks[] = {{u"بانک ملی شعبه مرکزی", u"National Bank, Main Street"},
                            {u"بانک ملت شعبه بازار", u"City Bank, Market Square"},
                            {u"بانک صادرات شعبه میدان", u"Union Bank, Station Road"}};

// The held account is the one the cheque lies in before it is settled, so the row names
// chequesInHand even when the money goes to the bank.
DocumentRow rowOf(const Cheque& cheque, qint64 amount, const Account& held) {
    DocumentRow row;
    row.amount = amount;
    row.cashCode = QString::fromUtf16(held.code);
    row.cashName = named(held.name);
    row.cheque = cheque;
    return row;
}

// Of the two lines of each document here, one carries the cheque: that of the cheque account when
// it is received or issued, that of the bank or of the bounced cheques when it is settled.
LedgerLine carrying(LedgerLine line, const Cheque& cheque) {
    line.cheque = cheque;
    return line;
}

// As the forms write it.
QString noteOf(const char16_t* what, const Cheque& cheque, const Document& document) {
    // The document needs its partyName before this: the customer or supplier at first, the name of
    // the account once the cheque is settled.
    return described(what, cheque.number) +
           described(u" سررسید [%1]، [%2] - [%3]", cheque.due, cheque.bank, document.partyName);
}

Document documentOf(const DocumentKind& kind, const QString& code, const QString& name, qint64 amount) {
    Document document;
    document.kind = &kind;
    document.party = code;
    document.partyName = name;
    document.total = document.due = amount;
    return document;
}

// For settlements, where the account that the cheque goes to or is paid from stands as the party.
Document documentOf(const DocumentKind& kind, const Account& account, qint64 amount) {
    return documentOf(kind, QString::fromUtf16(account.code), named(account.name), amount);
}

}  // namespace

// Received and issued cheques share one running number. Braces evaluate from left to right, so the
// bank is drawn before the second number; another order would change what a given random sequence
// yields.
Cheque Year::newCheque(const Party& drawer, int dueDay) {
    return {QString::number(++m_chequeNumber),
            m_random.pick(banks),
            QString::number(m_random.between(1000000, 9999999)),
            dateOf(dueDay),
            drawer.code,
            drawer.name};
}

// The customer's debt falls at once, not when the cheque is collected. A later bounce moves the
// amount to the bounced account and leaves owesUs alone.
void Year::receiveCheque(Party& customer, qint64 amount) {
    const int dueDay = m_day + m_random.between(10, 90);
    const Cheque cheque = newCheque(customer, dueDay);
    Document document = documentOf(chequeIn, customer.code, customer.name, amount);
    document.rows.push_back(rowOf(cheque, amount, chequesInHand));
    const QString note = noteOf(u"دریافت چک [%1]", cheque, document);
    document.lines = {carrying(chequesInHand.debit(amount, note), cheque), credit(customer, amount, note)};
    m_ledger.post(document);
    customer.owesUs -= amount;
    m_received.push_back({dueDay, amount, cheque});
}

// The mirror of receiveCheque: what we owe a supplier is a negative owesUs, so paying 500 of -500
// gives 0.
void Year::issueCheque(Party& supplier, qint64 amount) {
    const int dueDay = m_day + m_random.between(20, 60);
    const Cheque cheque = newCheque(supplier, dueDay);
    Document document = documentOf(chequeOut, supplier.code, supplier.name, amount);
    document.rows.push_back(rowOf(cheque, amount, chequesPayable));
    const QString note = noteOf(u"صدور چک [%1]", cheque, document);
    document.lines = {debit(supplier, amount, note), carrying(chequesPayable.credit(amount, note), cheque)};
    m_ledger.post(document);
    supplier.owesUs += amount;
    m_issued.push_back({dueDay, amount, cheque});
}

void Year::settleCheques() {
    const auto takeDue = [&](std::deque<Pending>& cheques) {
        std::vector<Pending> due;
        // The whole queue is searched, as random terms leave it unsorted by due day. A cheque is
        // due on the day itself; one that isn't due or finds no room stays for a later call.
        std::erase_if(cheques, [&](const Pending& cheque) {
            if (cheque.dueDay > m_day || !hasRoom()) return false;
            due.push_back(cheque);
            return true;
        });
        return due;
    };
    for (const Pending& pending : takeDue(m_received)) {
        const bool bounces = m_random.percent(6);
        // The one draw decides the kind, the debited account and the note together. Either way the
        // amount leaves chequesInHand.
        const Account& target = bounces ? bounced : bank;
        Document document = documentOf(bounces ? chequeBounce : chequeCollect, target, pending.amount);
        document.rows.push_back(rowOf(pending.cheque, pending.amount, chequesInHand));
        const QString note = noteOf(bounces ? u"برگشت خوردن چک [%1]" : u"وصول چک [%1]", pending.cheque, document);
        document.lines = {carrying(target.debit(pending.amount, note), pending.cheque),
                          chequesInHand.credit(pending.amount, note)};
        m_ledger.post(document);
        // m_bank follows the postings to the bank account, so a bounced cheque must not raise it.
        if (!bounces) m_bank += pending.amount;
    }
    for (const Pending& pending : takeDue(m_issued)) {
        Document document = documentOf(chequePass, bank, pending.amount);
        document.rows.push_back(rowOf(pending.cheque, pending.amount, chequesPayable));
        const QString note = noteOf(u"پاس شدن چک [%1]", pending.cheque, document);
        // Clears the debt that issueCheque put on chequesPayable; the supplier's balance was
        // settled then and isn't touched again.
        document.lines = {chequesPayable.debit(pending.amount, note),
                          carrying(bank.credit(pending.amount, note), pending.cheque)};
        m_ledger.post(document);
        m_bank -= pending.amount;
    }
}
