#include "admin/years/CarriedLoans.h"

#include "admin/tables/TableCopy.h"
#include "admin/years/CarriedCodes.h"
#include "admin/years/Checksum.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/ShownLines.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase deletedBefore{
    u"این وام‌ها در سال قبل حذف شده‌اند، ولی سال جدید هنوز آن‌ها را دارد:\n%1\nاز سال جدید هم حذف شوند؟ با «خیر» "
    u"آنجا می‌مانند و دیگر پرسیده نمی‌شود.",
    u"These loans were deleted in the old year, but the new one still has them:\n%1\nDelete them there, too? With "
    u"No they stay, and you aren't asked again.",
    u"حذفت هذه القروض من السنة السابقة، لكنها ما زالت في السنة الجديدة:\n%1\nهل تحذف منها أيضا؟ مع «لا» تبقى فيها ولا يتكرر "
    u"السؤال."},
    repaidThere{u"%1 (پرداخت‌شده در سال جدید: %2)", u"%1 (repaid in the new year: %2)",
                u"%1 (المسدد في السنة الجديدة: %2)"};

class LoanCarrier {
public:
    explicit LoanCarrier(const NextYear& next)
        : m_books(next.books),
          m_year(next.year),
          m_bySelf(next.bySelf),
          m_codes(next),
          m_newIds(m_codes.known("Vam")) {}

    void run() {
        TZyQuery loans = companyRecords("Select VamId, OtherFreeCode, TPrice From Vam Order By VamId");
        // Checksums of the loans' terms as they were last carried, by the loans' ids.
        const QHash<QString, QString> carried = m_codes.known("VamTerms");
        const QHash<QString, Terms> here = termsIn(DmHesab().connection()), there = termsIn(m_books);
        // Old ids of carried loans that the old year has deleted since, by their copies' ids in the new books. A loan
        // that is typed anew can take over such a copy.
        QHash<QString, QString> deleted;
        for (const QString& id : m_newIds.keys())
            if (isGone(here[id], there[m_newIds[id]], carried[id])) deleted[m_newIds.take(id)] = id;
        sqlserver::Transaction transaction(m_books);
        m_books.run("Delete From CarriedCode Where CodeTable='VamTerms'");
        for (; !loans.atEnd(); loans.next()) {
            const QString id = loans.text(0), person = m_codes.now("Subject", loans.text(1).trimmed());
            QString before = carried.value(id);
            if (!m_newIds.contains(id)) {
                const QString twin = twinOf(person, loans.number(u"TPrice"));
                m_newIds[id] = twin.isEmpty() ? copy(id, person) : twin;
                m_codes.forget("Vam", m_newIds[id]);  // it no longer stands for the deleted loan
                m_codes.remember("Vam", id, m_newIds[id]);
                before = carried.value(deleted.value(twin));
            }
            // Loan terms changed only in the old year are copied, even if it retyped the loan for the same person and
            // sum.
            const QString terms = here[id].checksum;
            if (terms != before && there[m_newIds[id]].checksum == before) renewTerms(id, m_newIds[id], person);
            m_codes.remember("VamTerms", id, terms);
            renewInstalments(id, m_newIds[id], person);
        }
        transaction.commit();
        for (const QString& newId : std::as_const(m_newIds)) deleted.remove(newId);
        if (m_bySelf)
            for (const auto& [newId, id] : QHash(deleted).asKeyValueRange())
                if (there[newId].checksum == carried.value(id) && isUntouched(newId)) {
                    m_codes.forget("Vam", newId);
                    drop({newId});
                    deleted.remove(newId);
                }
        if (!deleted.isEmpty()) offerToDelete(deleted.keys());
    }

private:
    struct Terms {
        QString person, checksum;  // checksum: shows whether the debtor, amount or terms of repayment were corrected
    };

    // Whether a carried loan is no longer in the old year. After a restore of the old year, another person's loan may
    // have its id there; this is assumed if both years have changed the loan and now name different persons. `before`:
    // checksum when it was carried.
    static bool isGone(const Terms& now, const Terms& copy, const QString& before) {
        const bool changedInBoth = !copy.checksum.isEmpty() && now.checksum != before && copy.checksum != before;
        return now.checksum.isEmpty() || (changedInBoth && now.person != copy.person);
    }

    // True: the new year has neither lent the money itself nor taken an instalment.
    bool isUntouched(const QString& newId) {
        TZyQuery loan(&m_books);
        return loan.ExecSQL(
                   sql("Select VamId From Vam Where VamId=%n And AcTiveYear<%n And VamId Not In (Select i.VamId From "
                       "LoanInstalment i Where i.SanadYear>=%n)",
                       newId, m_year, m_year)) > 0;
    }

    void drop(const QStringList& ids) {
        for (const char* table : {"LoanInstalment", "Vam"})
            m_books.run(sql("Delete From %i Where VamId In (%c)", table, ids.join(u',')));
    }

    // The user decides, since instalments may have been taken in the new year, or the loan been typed there, too.
    void offerToDelete(const QStringList& ids) {
        QStringList lines;
        TZyQuery loans(&m_books);
        loans.ExecSQL(sql(
            "Select IsNull(s.SubjectName,v.OtherFreeCode) As Person, v.TPrice, (Select Sum(i.Amount) From LoanInstalment "
            "i Where i.VamId=v.VamId And i.SanadYear>=%n) As Repaid From Vam v Left Join Subject s On "
            "s.SubjectCode=v.OtherFreeCode Where v.VamId In (%c) Order By v.VamId",
            m_year, ids.join(u',')));
        for (; !loans.atEnd(); loans.next()) {
            const QString loan = loans.text(0) + ": " + FormatThousands(loans.text(1)), repaid = loans.text(2);
            lines += amountOrZero(repaid).isZero() ? loan : repaidThere.text().arg(loan, FormatThousands(repaid));
        }
        if (lines.isEmpty()) return;
        const bool goes = confirm(deletedBefore.text().arg(shownLines(lines)), {}, BoxIcon::Warning);
        sqlserver::Transaction transaction(m_books);
        for (const QString& id : ids) m_codes.forget("Vam", id);
        if (goes) drop(ids);
        transaction.commit();
    }

    // Loan of this person and amount that the new books have already, copied or typed, and that stands for no other
    // loan yet. Empty: there is none.
    QString twinOf(const QString& person, double amount) {
        const QStringList alike = TZyQuery(&m_books).ExecSQL(
            sql("Select VamId From Vam Where IsNull(OtherFreeCode,'')=%s And Abs(IsNull(TPrice,0)-(%n))<0.01 Order By VamId",
                person, amount),
            "VamId");
        for (const QString& id : alike)
            if (m_newIds.key(id).isEmpty()) return id;
        return {};
    }

    QHash<QString, Terms> termsIn(sqlserver::Connection& books) const {
        QHash<QString, Terms> terms;
        TZyQuery loans(&books);
        loans.ExecSQL(
            "Select VamId, OtherFreeCode, TPrice, FGhest, TGhest, StartMonths, IsNull(FromYear,AcTiveYear) From Vam");
        for (; !loans.atEnd(); loans.next()) {
            const QString code = loans.text(1).trimmed(),
                          person = &books == &m_books ? m_codes.before("Subject", code) : code;
            QStringList texts{person};
            for (int field = 2; field < loans.fieldCount(); ++field) texts += loans.text(field);
            terms[loans.text(0)] = {person, checksumOf(texts.join(u'|'))};
        }
        return terms;
    }

    // Takes over a loan's debtor, amount and terms of repayment. What was repaid stays.
    void renewTerms(const QString& id, const QString& newId, const QString& person) {
        m_books.run(
            sql("Update n Set OtherFreeCode=%s,TPrice=o.TPrice,FGhest=o.FGhest,TGhest=o.TGhest,"
                "StartMonths=o.StartMonths,FromYear=o.FromYear,AcTiveYear=o.AcTiveYear From Vam n Join "
                "%i.dbo.Vam o On o.VamId=%n Where n.VamId=%n",
                person, DmHesab().connection().catalog(), id, newId));
    }

    // Copies a loan and returns its new VamId. The instalments come along, since the repaid amount contains them.
    QString copy(const QString& id, const QString& person) {
        sqlserver::Connection& old = DmHesab().connection();
        m_books.run(copyStatement(old, m_books, {.table = "Vam", .selected = sql("VamId=%n", id), .keepsKeys = false}));
        const QString newId = TZyQuery(&m_books).ExecSQLScaler("Select Max(VamId) As Newest From Vam", "Newest");
        m_books.run(sql("Update Vam Set OtherFreeCode=%s Where VamId=%n", person, newId));
        copyInstalments(id, newId, person, "1=1");
        return newId;
    }

    // Replaces the instalments that were paid before the new year by those of the open books. Instalments whose payroll
    // line was deleted in the open year are left out.
    void renewInstalments(const QString& id, const QString& newId, const QString& person) {
        const QString earlier = sql("From LoanInstalment Where VamId=%n And SanadYear<%n", newId, m_year);
        const auto count = [&](const char* sign) {
            m_books.run(
                sql("Update Vam Set TMondeh=IsNull(TMondeh,0)%c IsNull((Select Sum(Amount) %c),0) Where VamId=%n", sign,
                    earlier, newId));
        };
        count("-");
        m_books.run("Delete " + earlier);
        copyInstalments(id, newId, person,
                        sql("SanadYear<>%n Or SubjectCode In (Select l.SubjectCode From RepayingLine l Where "
                            "l.SanadYear=i.SanadYear And l.PayMonth=i.PayMonth)",
                            session().ActiveYear));
        count("+");
    }

    void copyInstalments(const QString& id, const QString& newId, const QString& person, const QString& condition) {
        TZyQuery rows = companyRecords(
            sql("Select SanadYear, PayMonth, Amount From LoanInstalment i Where VamId=%n And SanadYear<%n And (%c)", id,
                m_year, condition));
        for (; !rows.atEnd(); rows.next())
            m_books.run(
                sql("Insert Into LoanInstalment(VamId,SanadYear,PayMonth,SubjectCode,Amount) Values(%n,%n,%n,%s,%n)",
                    newId, rows.text(0), rows.text(1), person, rows.number(u"Amount")));
    }

    sqlserver::Connection& m_books;
    QString m_year;
    const bool m_bySelf;
    CarriedCodes m_codes;
    QHash<QString, QString> m_newIds;  // VamIds in the new books by those in the open books
};

}  // namespace

void carryLoans(const NextYear& next, const QString&) {
    if (hasTable(DmHesab().connection(), "LoanInstalment") && hasTable(next.books, "LoanInstalment"))
        LoanCarrier(next).run();
}
