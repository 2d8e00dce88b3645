#include "admin/years/CarriedTrades.h"

#include "admin/tables/TableCopy.h"
#include "admin/years/CarriedCodes.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "posting/settling/OpenInvoices.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/ShownLines.h"
#include "toolkit/values/Texts.h"

namespace {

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

void warn(const Phrase& notice, const QStringList& lines) {
    if (!lines.isEmpty()) ShowInfoBox(notice.text().arg(shownLines(lines)));
}

// Cheques that may stay unpaid, by the customer's account: all in hand or at the bank, also bounced ones. Cheques that
// were passed on or collected are among them if they fell due from the tenth month on or have bounced in the new year.
std::map<QString, std::vector<ReceivedCheque>> uncertainCheques(sqlserver::Connection& newBooks) {
    std::map<QString, std::vector<ReceivedCheque>> cheques;
    const QString lastQuarter = session().ActiveYear + "/10";
    QStringList cameBack{"''"};
    for (const QString& number : TZyQuery(&newBooks).ExecSQL(
             sql("Select Distinct F8 From Documents Where SType=%n And AType=%n And IsNull(NotUse,'')<>'1'",
                 receivedChequeGroup, bouncedChequeKind),
             "F8"))
        cameBack += sql("%u", number);
    TZyQuery places = companyRecords(sql(
        "Select FC10, FC16, FC14, FC12, FC13, Price From ChequePlaces Where SanadYear=%n And FC10 Like '103%%' And "
        "FC16>'' And (FC7>='104' And FC7<'106' Or ChequeState Not In (%n,%n) And (FC14>=%s Or FC16 In (%c))) Union All "
        "Select SubjectCode, Number, Due, Bank, BankAccount, Amount From RegisterCheques Where IsHeld=1 And SubjectCode "
        "Like '103%%' And Number>'' Order By FC14, FC16",
        session().ActiveYear, chequeBackKind, bouncedChequeKind, lastQuarter, cameBack.join(u',')));
    for (; !places.atEnd(); places.next())
        cheques[places.text(0).trimmed()].push_back({places.text(1).trimmed(), places.text(2).trimmed(),
                                                     places.text(3).trimmed(), places.text(4).trimmed(),
                                                     amountOrZero(places.text(5))});
    return cheques;
}

// Number of an invoice with its year in front, "1405/17", as the next year's books name it.
QString inOtherYear(const QString& number) {
    return number.isEmpty() || number.contains(u'/') ? number : session().ActiveYear + u'/' + number;
}

// Carries open invoices and the cheques of uncertainCheques(), for settling in the new year. Rows of an earlier run
// keep the invoice numbers and joint-settlement groups that users have typed there, and their ids, by which an open
// window saves these.
class SettlementCarrier {
public:
    explicit SettlementCarrier(const NextYear& next) : m_books(next.books), m_year(next.year), m_codes(next) {}

    void renew(const InvoicesByCustomer& customers) {
        m_books.run("Update CarriedInvoice Set Amount=0 Update CarriedCheque Set Amount=0 Delete From CarriedRest");
        for (const auto& [code, customer] : customers) {
            const QString subject = m_codes.now("Subject", code);
            QSet<QString> groups;
            for (const ReceivedCheque& cheque : customer.cheques) {
                groups << cheque.group;
                write(subject, cheque);
            }
            for (const SaleInvoice& invoice : customer.invoices)
                if (!invoice.open.isZero()) write(subject, invoice, groups.contains(invoice.group));
            // Bounced cheques stand on an account of their own, whose opening brings them.
            m_books.run(sql(
                "Insert Into CarriedRest(SanadYear,SubjectCode,Amount,ExchangeName,AmountEx) Values(%n,%s,%n,%u,%n)",
                m_year, subject, (-(customer.rest + customer.bounced).rounded(2)).toDouble(), customer.restCurrency,
                (-customer.foreignRest).toDouble()));
        }
        m_books.run("Delete From CarriedInvoice Where Amount=0 Delete From CarriedCheque Where Amount=0");
        // Accounts that got no balance from the old year, since their opening was typed, get no open invoices, either.
        for (const char* table : {"CarriedInvoice", "CarriedCheque", "CarriedRest"})
            m_books.run(
                sql("Delete From %i Where SubjectCode In (Select d.SubjectCode From Documents d Where "
                    "d.SanadYear=%n And d.AvalDoreh='15' And IsNull(d.NotUse,'')<>'1') And SubjectCode Not In "
                    "(Select d.SubjectCode From Documents d Where d.SanadYear=%n And d.AvalDoreh='44' And "
                    "d.SubjectCode Is Not Null)",
                    table, m_year, m_year));
    }

private:
    QString idOf(const char* table, const char* key, const QString& condition, const QString& inserted) {
        TZyQuery known(&m_books);
        if (known.ExecSQL(
                sql("Select %i From %i Where SanadYear=%n And Amount=0 And %c", key, table, m_year, condition)))
            return known.text(0);
        return QString::number(m_books.run(sql("Insert Into %i %c", table, inserted)).identity);
    }

    void write(const QString& subject, const SaleInvoice& invoice, bool sharesCheque) {
        const QString number = inOtherYear(invoice.number);
        const QString id = idOf("CarriedInvoice", "CarriedId", sql("SubjectCode=%s And InvoiceNum=%s", subject, number),
                                sql("(SanadYear,SubjectCode,InvoiceNum,Tick3) Values(%n,%s,%s,%s)", m_year, subject,
                                    number, sharesCheque ? inOtherYear(invoice.group) : QString()));
        m_books.run(
            sql("Update CarriedInvoice Set InvoiceDate=%s, DueDate=%s, Amount=%n, ExchangeName=%u, AmountEx=%n "
                "Where CarriedId=%n",
                invoice.date, invoice.dueDate, invoice.open.toDouble(), invoice.currency,
                invoice.foreignOpen.toDouble(), id));
    }

    void write(const QString& subject, const ReceivedCheque& cheque) {
        const QString id = idOf(
            "CarriedCheque", "ChequeId",
            sql("SubjectCode=%s And F8=%u And F10=%s And F7=%u", subject, cheque.number, cheque.dueDate, cheque.bank),
            sql("(SanadYear,SubjectCode,F8,F10,F7,Tick,Tick3) Values(%n,%s,%u,%s,%u,%s,%s)", m_year, subject,
                cheque.number, cheque.dueDate, cheque.bank, inOtherYear(cheque.invoice), inOtherYear(cheque.group)));
        m_books.run(sql("Update CarriedCheque Set F9=%u, ReceiptDate=%s, Amount=%n Where ChequeId=%n", cheque.account,
                        cheque.date, cheque.amount.toDouble(), id));
    }

    sqlserver::Connection& m_books;
    const QString m_year;
    const CarriedCodes m_codes;
};

// Lines for a warning: invoices of former years for which customers paid more in the new year than was open. An excess
// that comes from carried cheques doesn't count.
QStringList paidBeyond(sqlserver::Connection& newBooks, const QString& year) {
    // By customer and invoice: sum of the carried cheques, which doesn't count as overpaid.
    std::map<std::pair<QString, QString>, Amount> byCheques;
    TZyQuery cheques(&newBooks);
    for (cheques.ExecSQL("Select SubjectCode, Tick, Amount From CarriedCheque Where Tick>''"); !cheques.atEnd();
         cheques.next())
        byCheques[{cheques.text(0).trimmed(), cheques.text(1).trimmed()}] += amountOrZero(cheques.text(2));
    QStringList lines;
    for (const auto& [code, customer] : saleInvoices(newBooks, year)) {
        std::map<QString, Amount> overpaid;
        for (const auto& [number, amount] : customer.paidWithoutInvoice)
            overpaid[number] = amount - byCheques[{code, number}];
        for (const SaleInvoice& invoice : customer.invoices)
            overpaid[invoice.number] =
                invoice.overpaid - std::max(byCheques[{code, invoice.number}] - invoice.total, Amount());
        for (const auto& [number, amount] : overpaid)
            if (number.contains(u'/') && amount.rounded(4) > Amount())
                lines += TZyQuery(&newBooks).FindFiled("Subject", "SubjectCode", sql("%s", code), "SubjectName") +
                         ": " + number + " (" + FormatThousands(amount.rounded(4).text()) + u')';
    }
    return lines;
}

}  // namespace

void carryConsignments(const NextYear& next, const QString&) {
    sqlserver::Transaction transaction(next.books);
    CarriedCodes codes(next);
    TZyQuery listed(&next.books);
    listed.ExecSQL(
        sql("Select Distinct AType, SubjectCode, MaterialCode, AnbarColCode From CarriedConsignment "
            "Where SanadYear=%n And AType=%n",
            next.year, consignmentInKind));
    codes.replaceRows("CarriedConsignment",
                      sql("Select AType, SubjectCode, MaterialCode, AnbarColCode, Round(Sum(Moved),6) As Amount From "
                          "ConsignedMoves Where SanadYear=%n Group By AType, SubjectCode, MaterialCode, AnbarColCode "
                          "Having Abs(Sum(Moved))>0.0005",
                          session().ActiveYear));
    // Others' goods on consignment that are gone from the old year stay listed with 0: by this row, a purchase of the
    // new year is recognised as their bill. These rows have the new year's codes already.
    for (; !listed.atEnd(); listed.next())
        next.books.run(
            sql("Insert Into CarriedConsignment(SanadYear,AType,SubjectCode,MaterialCode,AnbarColCode,Amount) "
                "Values(%n,%n,%s,%s,%s,0)",
                next.year, listed.text(0), listed.text(1), listed.text(2), listed.text(3)));
    codes.bringBackUsed("CarriedConsignment", "1=1");
    transaction.commit();
    TZyQuery missing(&next.books);
    QStringList lines;
    for (missing.ExecSQL(sql("Select SubjectName, MaterialName, Rest From ConsignedGoods Where SanadYear=%n And Rest<0 "
                             "Order By SubjectName, MaterialName",
                             next.year));
         !missing.atEnd(); missing.next())
        lines += missing.text(0) + ": " + missing.text(1) + " (" + QString::number(-missing.number(u"Rest")) + u')';
    warn(endedTwice, lines);
}

void carryPieces(const NextYear& next, const QString&) {
    const auto& [newBooks, year, date, bySelf] = next;
    sqlserver::Connection& old = DmHesab().connection();
    const QString theirs = sql("%i.dbo.Serial", old.catalog()), ours = sql("%i.dbo.Serial", newBooks.catalog());
    QStringList isUntouched;
    for (const char* column : {"ActiveYear", "ActiveYearF", "ActiveYearBF", "ActiveYearBR", "ActiveYearBH"})
        isUntouched += sql("IsNull(%i,0)<%n", column, year);
    // What became of a piece before the new year bought it back stays, too: the old books still have it as sold.
    isUntouched +=
        sql("Not Exists (Select n.SerialId From Serial n Where n.SerialNo=Serial.FormerNo And n.ActiveYear>=%n)", year);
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
    // Warns of pieces that have left the stock in the new year, though the old year no longer leaves them there. A
    // piece that came back in the new year may rightly have left once more.
    warn(
        goneTwice,
        TZyQuery(&newBooks).ExecSQL(
            sql("Select n.SerialNo From %c n Where n.ActiveYear<%n And n.ActiveYearF>=%n And Not Exists (Select "
                "o.SerialNo From %c o Where o.SerialNo=IsNull(n.FormerNo,n.SerialNo) And (IsNull(o.FlagSale,0)=0 Or o.FlagSaleBF=1)) And "
                "Not Exists (Select r.FacCode From %i.dbo.FactorRow r Where r.MaterialCode=n.MaterialCode And "
                "r.FC9=IsNull(n.FormerNo,n.SerialNo) And r.AType In (%n,%n)) Order By n.SerialNo",
                ours, year, year, theirs, newBooks.catalog(), saleReturnKind, stockReceiptKind),
            "SerialNo"));
}

void carryInvoices(const NextYear& next, const QString&) {
    // Without the option UseSettling, invoices are carried only if an earlier run has done so, since its rows must fit
    // the new opening.
    if (next.books
            .select("Select DicCode From Dictionary Where DicName='UseSettling' And DicValue='yes' Union All Select Id "
                    "From CarriedRest")
            .rowCount() == 0)
        return;
    const InvoicesByCustomer customers =
        saleInvoices(DmHesab().connection(), session().ActiveYear, {}, uncertainCheques(next.books));
    sqlserver::Transaction transaction(next.books);
    SettlementCarrier(next).renew(customers);
    transaction.commit();
    warn(paidTwice, paidBeyond(next.books, next.year));
}

void carryLeave(const NextYear& next, const QString& perMonth) {
    sqlserver::Transaction transaction(next.books);
    CarriedCodes(next).replaceRows(
        "CarriedLeave",
        sql("Select SubjectCode, Sum(Carried)+Sum(1-IsCarried)*(%n)-Sum(LeaveDays) As Days From LeaveOfYear Where "
            "ActiveYear=%n Group By SubjectCode",
            perMonth, session().ActiveYear));
    next.books.run("Delete From CarriedLeave Where Days=0");
    transaction.commit();
}

void carryAgents(const NextYear& next) {
    sqlserver::Transaction transaction(next.books);
    CarriedCodes(next).replaceRows(
        "CarriedAgent",
        "Select a.SubjectCode, a.VizitorCode As SellerCode From AgentOfCustomer a Join Subject c "
        "On c.SubjectCode=a.SubjectCode Where IsNull(c.S18,'')='' And a.VizitorCode>''");
    next.books.run("Delete From CarriedAgent Where SellerCode Not In (Select SellerCode From Seller)");
    transaction.commit();
}
