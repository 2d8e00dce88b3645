#include "admin/years/CarriedTrades.h"

#include "admin/tables/TableCopy.h"
#include "admin/years/CarriedCodes.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int mostShown = 10;
constexpr Phrase endedTwice{
    u"از این کالاهای امانی در سال جدید بیشتر از آن برگشته یا فاکتور شده است که از سال قبل می‌آید:\n%1\n"
    u"برگه‌های یکی از دو سال را اصلاح کنید.",
    u"More of these goods on consignment came back or was billed in the new year than comes over from the old one:\n%1\n"
    u"Correct the papers of one of the two years.",
    u"عاد من بضاعة الأمانة هذه أو فوتر في السنة الجديدة أكثر مما يأتي من السنة السابقة:\n%1\n"
    u"صحح مستندات إحدى السنتين."},
    goneTwice{
        u"این سریال‌ها در سال جدید از انبار خارج شده‌اند، ولی سال قبل دیگر آن‌ها را در انبار نمی‌گذارد:\n%1\n"
        u"برگه‌های یکی از دو سال را اصلاح کنید.",
        u"These serial numbers left the stock in the new year, though the old one no longer leaves them there:\n%1\n"
        u"Correct the papers of one of the two years.",
        u"خرجت هذه الأرقام التسلسلية من المخزون في السنة الجديدة، لكن السنة السابقة لم تعد تتركها فيه:\n%1\n"
        u"صحح مستندات إحدى السنتين."},
    paidTwice{
        u"در سال جدید برای این فاکتورها بیشتر از آن دریافت شده است که از سال قبل باز می‌ماند:\n%1\n"
        u"برگه‌های یکی از دو سال را اصلاح کنید.",
        u"More was paid for these invoices in the new year than the old one leaves open:\n%1\n"
        u"Correct the papers of one of the two years.",
        u"دفع لهذه الفواتير في السنة الجديدة أكثر مما تركته السنة السابقة مفتوحا:\n%1\n"
        u"صحح مستندات إحدى السنتين."};

void warn(const Phrase& notice, QStringList lines) {
    if (lines.isEmpty()) return;
    if (const qsizetype all = lines.size(); all > mostShown)
        lines = lines.first(mostShown) << QStringLiteral("... (%1)").arg(all);
    ShowInfoBox(notice.text().arg(lines.join(u'\n')));
}

// One invoice of a customer. Those of the years before have their year in front of the number.
struct Invoice {
    QString number, group, date, dueDate;
    Amount open;
};

// The invoices of one customer and what is left of them, as the window that settles them has it: a payment pays the
// invoice that it names, and others the invoices of their group, the first one due first. Where nobody has said what
// any payment is for, all together are a group.
class Account {
public:
    QString name;

    void add(const TZyQuery& line) {
        const QString number = line.text(u"MadrakNo").trimmed(), tick = line.text(u"Tick").trimmed(),
                      group = line.text(u"Tick3").trimmed(), cheque = line.text(u"F8").trimmed();
        const Amount amount = amountOrZero(line.text(u"Bedehkar")) - amountOrZero(line.text(u"Bestankar"));
        const int kind = line.integer(u"AType");
        m_isSettled = m_isSettled || (line.integer(u"Kind") != invoiceKind && !(tick + group).isEmpty());
        if (kind == invoiceKind && !number.isEmpty()) {
            if (!m_byNumber.contains(number)) {
                m_byNumber[number] = m_invoices.size();
                m_invoices.push_back({number, group, line.text(u"SanadDate"), line.text(u"DueDate"), Amount()});
            }
            find(number)->open += amount;
        } else {
            if (kind == received && !cheque.isEmpty() && !m_byCheque.contains(cheque))
                m_byCheque[cheque] = m_payments.size();
            m_payments.push_back({kind, tick, group, cheque, amount});
        }
    }

    // Invoices of years before, with what was paid for them beyond what is open.
    std::map<QString, Amount> paidTooMuch() const {
        std::map<QString, Amount> paid;
        for (const Payment& payment : m_payments)
            if (const QString& number = paperOf(payment).tick; number.contains(u'/')) paid[number] -= payment.amount;
        for (const Invoice& invoice : m_invoices)
            if (paid.contains(invoice.number)) paid[invoice.number] -= invoice.open;
        std::erase_if(paid, [](const auto& invoice) { return invoice.second.rounded(4) <= Amount(); });
        return paid;
    }

    std::vector<Invoice> openInvoices() {
        if (!m_isSettled) {
            for (Invoice& invoice : m_invoices) invoice.group = common;
            for (Payment& payment : m_payments) payment.group = common;
        }
        QHash<QString, Amount> ofGroups;
        for (const Payment& payment : m_payments) {
            const Payment& paper = paperOf(payment);
            if (Invoice* invoice = find(paper.tick))
                invoice->open += payment.amount;
            else if (!paper.group.isEmpty())
                ofGroups[paper.group] += payment.amount;
        }
        for (Invoice& invoice : m_invoices)
            if (!invoice.group.isEmpty() && invoice.open < Amount())
                ofGroups[invoice.group] += std::exchange(invoice.open, Amount());
        for (Invoice& invoice : m_invoices) {
            if (invoice.group.isEmpty()) continue;
            Amount& paid = ofGroups[invoice.group];
            const Amount taken = std::min(invoice.open, std::max(-paid, Amount()));
            invoice.open -= taken;
            paid += taken;
        }
        std::erase_if(m_invoices, [](const Invoice& invoice) { return invoice.open.rounded(4) <= Amount(); });
        return std::move(m_invoices);
    }

private:
    static constexpr int invoiceKind = 9, received = 1, bounced = 7;
    static constexpr QLatin1String common{"-"};
    struct Payment {
        int kind;
        QString tick, group, cheque;
        Amount amount;
    };

    Invoice* find(const QString& number) {
        const auto found = m_byNumber.constFind(number);
        return found == m_byNumber.constEnd() ? nullptr : &m_invoices[*found];
    }

    // What says for what it is: of a bounced cheque its receipt.
    const Payment& paperOf(const Payment& payment) const {
        if (payment.kind != bounced) return payment;
        const auto found = m_byCheque.constFind(payment.cheque);
        return found == m_byCheque.constEnd() ? payment : m_payments[*found];
    }

    std::vector<Invoice> m_invoices;
    std::vector<Payment> m_payments;
    QHash<QString, size_t> m_byNumber, m_byCheque;
    bool m_isSettled = false;
};

std::map<QString, Account> accountsToSettle(sqlserver::Connection& books, const QString& year) {
    std::map<QString, Account> accounts;
    TZyQuery lines(&books);
    lines.ExecSQL(sql(
        "Select SubjectCode, SubjectName, MadrakNo, Tick, Tick3, F8, Bedehkar, Bestankar, AType, Kind, SanadDate, "
        "DueDate From SettlingLines Where SanadYear=%n And SubjectCode<>%s Order By DueDate, SanadNum, DocCode, PaperNum",
        year, DmLocal().GetOption(QStringLiteral("CashCustomer")).trimmed()));
    for (; !lines.atEnd(); lines.next()) {
        Account& account = accounts[lines.text(0).trimmed()];
        account.name = lines.text(u"SubjectName");
        account.add(lines);
    }
    return accounts;
}

}  // namespace

void carryConsignments(sqlserver::Connection& newBooks, const QString& year) {
    CarriedCodes codes(newBooks, year);
    TZyQuery goods = companyQuery();
    goods.ExecSQL(sql("Select AType, SubjectCode, MaterialCode, Rest From ConsignedGoods Where SanadYear=%n",
                      session().ActiveYear));
    sqlserver::Transaction transaction(newBooks);
    newBooks.run("Delete From CarriedConsignment");
    for (; !goods.atEnd(); goods.next())
        newBooks.run(sql(
            "Insert Into CarriedConsignment(SanadYear,AType,SubjectCode,MaterialCode,Amount) Values(%n,%n,%s,%s,%n)",
            year, goods.text(0), codes.now("Subject", goods.text(1).trimmed()),
            codes.now("Material", goods.text(2).trimmed()), goods.number(u"Rest")));
    if (goods.recordCount() > 0) codes.bringBackUsed("CarriedConsignment", "1=1");
    transaction.commit();
    TZyQuery missing(&newBooks);
    QStringList lines;
    for (missing.ExecSQL(sql("Select SubjectName, MaterialName, Rest From ConsignedGoods Where SanadYear=%n And Rest<0 "
                             "Order By SubjectName, MaterialName",
                             year));
         !missing.atEnd(); missing.next())
        lines += missing.text(0) + ": " + missing.text(1) + " (" + QString::number(-missing.number(u"Rest")) + u')';
    warn(endedTwice, lines);
}

void carryPieces(sqlserver::Connection& newBooks, const QString& year) {
    sqlserver::Connection& old = DmHesab().connection();
    const QString theirs = sql("%i.dbo.Serial", old.catalog()), ours = sql("%i.dbo.Serial", newBooks.catalog());
    QStringList isUntouched;
    for (const char* column : {"ActiveYear", "ActiveYearF", "ActiveYearBF", "ActiveYearBR", "ActiveYearBH"})
        isUntouched += sql("IsNull(%i,0)<%n", column, year);
    sqlserver::Transaction transaction(newBooks);
    newBooks.run("Delete From Serial Where " + isUntouched.join(" And "));
    const qint64 last =
        TZyQuery(&newBooks).ExecSQLScaler("Select IsNull(Max(SerialId),0) As Last From Serial", "Last").toLongLong();
    newBooks.run(copyStatement(
        old, newBooks,
        {.table = "Serial",
         .selected = sql("SerialNo Not In (Select n.SerialNo From %c n Where n.SerialNo Is Not Null)", ours),
         .keepsKeys = false}));
    for (const auto& [column, table] : {std::pair{"MaterialCode", "Material"}, {"SubjectCode_O", "Subject"}}) {
        const QString moved =
            sql("From CarriedCode c Where c.CodeTable=%s And c.OldCode=Serial.%i And c.NewCode<>c.OldCode",
                QString(table), column);
        newBooks.run(
            sql("Update Serial Set %i=(Select Max(c.NewCode) %c) Where SerialId>%n And Exists (Select c.NewCode %c)",
                column, moved, last, moved));
    }
    transaction.commit();
    // One that came back there in between may have left again.
    warn(goneTwice,
         TZyQuery(&newBooks).ExecSQL(
             sql("Select n.SerialNo From %c n Where n.ActiveYear<%n And n.ActiveYearF>=%n And Not Exists (Select "
                 "o.SerialNo From %c o Where o.SerialNo=n.SerialNo And (IsNull(o.FlagSale,0)=0 Or o.FlagSaleBF=1)) And "
                 "Not Exists (Select r.FacCode From %i.dbo.FactorRow r Where r.MaterialCode=n.MaterialCode And "
                 "r.FC9=n.SerialNo And r.AType In (10,122)) Order By n.SerialNo",
                 ours, year, year, theirs, newBooks.catalog()),
             "SerialNo"));
}

void carryInvoices(sqlserver::Connection& newBooks, const QString& year) {
    if (newBooks.select("Select DicValue From Dictionary Where DicName='UseSettling' And DicValue='yes'").rowCount() ==
        0)
        return;
    const CarriedCodes codes(newBooks, year);
    QHash<QString, QString> ids;  // by account and invoice. Who settles them there right now saves by these
    TZyQuery known(&newBooks);
    for (known.ExecSQL(sql("Select CarriedId, SubjectCode, InvoiceNum From CarriedInvoice Where SanadYear=%n", year));
         !known.atEnd(); known.next())
        ids[known.text(1) + u' ' + known.text(2)] = known.text(0);
    std::map<QString, Account> accounts = accountsToSettle(DmHesab().connection(), session().ActiveYear);
    sqlserver::Transaction transaction(newBooks);
    newBooks.run("Update CarriedInvoice Set Amount=0");
    for (auto& [code, account] : accounts)
        for (const Invoice& invoice : account.openInvoices()) {
            const QString subject = codes.now("Subject", code);
            const QString number =
                invoice.number.contains(u'/') ? invoice.number : session().ActiveYear + u'/' + invoice.number;
            QString id = ids.value(subject + u' ' + number);
            if (id.isEmpty())
                id = QString::number(
                    newBooks
                        .run(sql(
                            "Insert Into CarriedInvoice(SanadYear,SubjectCode,InvoiceNum,Tick3) Values(%n,%s,%s,'')",
                            year, subject, number))
                        .identity);
            newBooks.run(sql("Update CarriedInvoice Set InvoiceDate=%s, DueDate=%s, Amount=%n Where CarriedId=%n",
                             invoice.date, invoice.dueDate, invoice.open.toDouble(), id));
        }
    // An account that was opened by hand there got nothing from here.
    newBooks.run(
        sql("Delete From CarriedInvoice Where Amount=0 Or SubjectCode Not In (Select d.SubjectCode From Documents d "
            "Where d.SanadYear=%n And d.AvalDoreh='44' And d.SubjectCode Is Not Null)",
            year));
    transaction.commit();
    QStringList lines;
    for (const auto& [code, account] : accountsToSettle(newBooks, year))
        for (const auto& [number, amount] : account.paidTooMuch())
            lines += account.name + ": " + number + " (" + FormatThousands(amount.text()) + u')';
    warn(paidTwice, lines);
}

void carryLeave(sqlserver::Connection& newBooks, const QString& year, const QString& perMonth) {
    const CarriedCodes codes(newBooks, year);
    TZyQuery people = companyQuery();
    people.ExecSQL(sql(
        "Select SubjectCode, Sum(Carried)+Sum(1-IsCarried)*(%n)-Sum(LeaveDays) As Days From LeaveOfYear Where ActiveYear=%n "
        "Group By SubjectCode",
        perMonth, session().ActiveYear));
    sqlserver::Transaction transaction(newBooks);
    newBooks.run("Delete From CarriedLeave");
    for (; !people.atEnd(); people.next()) {
        if (people.number(u"Days") == 0) continue;
        newBooks.run(sql("Insert Into CarriedLeave(SanadYear,SubjectCode,Days) Values(%n,%s,%n)", year,
                         codes.now("Subject", people.text(0).trimmed()), people.number(u"Days")));
    }
    transaction.commit();
}
