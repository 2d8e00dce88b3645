// Invoices that disagree with their rows or with the vouchers posted from them. Three passes, one query each.
#include "catalog/DmHesab.h"
#include "dialogs/FindingsWindow.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/company/MenuForm.h"
#include "toolkit/values/Texts.h"

#include <QHash>

namespace {

constexpr Phrase rowStep{u"کنترل تعداد ، فی ، جمع کل", u"Quantity, price, total", u"الكمية والسعر والمجموع"},
    invoiceStep{u"کنترل فاکتورها با ریز فاکتور", u"Invoices and their rows", u"الفواتير وصفوفها"},
    voucherStep{u"کنترل فاکتورها با اسناد", u"Invoices and vouchers", u"الفواتير والقيود"},
    title{u"کنترل فاکتورها", u"Invoice check", u"فحص الفواتير"}, fine{u"موردی یافت نشد", u"Nothing found", u"لا شيء"};

// The amount is Bedehkar and Bestankar added together, so a line can be compared with an invoice
// total whichever of the two columns it fills.
struct VoucherLine {
    QString code, name;
    double amount;
    int document;
};
using VoucherLines = QHash<QString, QList<VoucherLine>>;  // by kinds and invoice number

// Invoices and voucher lines meet through this key, "9-1-0-57" for example. The number comes from
// FactorNum on one side and from MadrakNo on the other; the three kinds are part of the key
// because the number alone doesn't identify an invoice.
QString keyOf(const TZyQuery& row, QStringView number) {
    return QStringList({row.text(u"AType"), row.text(u"SType"), row.text(u"VType"), row.text(number)})
        .join(QLatin1Char('-'));
}

class Findings {
public:
    // The number is taken before the line is appended, so the first finding is 1. One Findings
    // object goes through all passes, which keeps the numbering continuous.
    void add(const QString& text) { m_lines << QStringLiteral("%1- %2").arg(m_lines.size() + 1).arg(text); }
    const QStringList& lines() const { return m_lines; }

private:
    QStringList m_lines;
};

void checkRows(TZyQuery& books, Findings& findings) {
    books.ExecSQL(sql("Select atypetext,stypetext,factornum,FCount,Fi,Price From Factorrow Where SanadYear=%n",
                      session().ActiveYear));
    WaitBoxGuard wait(books.recordCount());
    for (; !books.atEnd(); books.next()) {
        StepWaitBoxText(books.recNo(), rowStep);
        const double price = books.number(u"Fi");
        // Rows without a price are passed over. A difference of up to 1 counts as rounding: 3
        // times 33.5 is 100.5, which agrees with a stored 100 but not with 99.
        if (price == 0 || std::abs(price * books.number(u"FCount") - books.number(u"Price")) <= 1) continue;
        const QString kind = books.text(u"atypetext");
        findings.add(QStringLiteral("%1 %2 شماره%3 %2تعداد در فی با قیمت همخوانی ندارد")
                         .arg(books.text(u"stypetext"), kind, books.text(u"factornum")));
    }
}

void checkRowsExist(TZyQuery& books, Findings& findings) {
    StepWaitBoxText(0, invoiceStep);
    // The rows are matched by year, number and all three kinds; a row of another kind with the
    // same number doesn't count as the invoice's own.
    books.ExecSQL(
        sql("Select f.STypeText,f.ATypeText,f.FactorNum From Factor f Where f.SanadYear=%n And Not Exists "
            "(Select r.FactorNum From FactorRow r Where r.SanadYear=f.SanadYear And r.FactorNum=f.FactorNum "
            "And r.AType=f.AType And r.SType=f.SType And r.VType=f.VType) "
            "Order By f.AType,f.SType,f.VType,f.FactorNum",
            session().ActiveYear));
    for (; !books.atEnd(); books.next()) {
        findings.add(QStringLiteral("%1 %2 %3 فاقد ریز فاکتور میباشد")
                         .arg(books.text(u"STypeText"), books.text(u"ATypeText"), books.text(u"FactorNum")));
    }
}

// Groups the year's voucher lines by invoice in one query, so that no query per invoice is needed.
// Lines whose MadrakNo is null or 0 belong to no invoice and are left out. Everything is copied
// into the hash, because the caller runs its next query on the same object.
VoucherLines readVouchers(TZyQuery& books) {
    VoucherLines lines;
    books.ExecSQL(
        sql("Select AType,SType,VType,MadrakNo,SubjectCode,SubjectName,Bedehkar,Bestankar,RasidNum "
            "From Documents Where SanadYear=%n And isnull(MadrakNo,0)<>0 Order By DocCode",
            session().ActiveYear));
    for (; !books.atEnd(); books.next()) {
        lines[keyOf(books, u"MadrakNo")].append({books.text(u"SubjectCode").trimmed(), books.text(u"SubjectName"),
                                                 books.number(u"Bedehkar") + books.number(u"Bestankar"),
                                                 books.integer(u"RasidNum")});
    }
    return lines;
}

// One line with the invoice's account is enough, but a line named NoName fails the whole invoice,
// even when another line matches.
bool accountAgrees(const QList<VoucherLine>& lines, const QString& account) {
    bool found = false;
    for (const VoucherLine& line : lines) {
        if (line.name == QLatin1String("NoName")) return false;
        found = found || line.code == account;
    }
    return found;
}

// Fractions are cut off, not rounded: 1500.9 agrees with 1500.2, but 1499.9 does not agree with
// 1500. A single line must carry the total, as lines are not added up.
bool amountAgrees(const QList<VoucherLine>& lines, double total) {
    return std::any_of(lines.begin(), lines.end(),
                       [total](const VoucherLine& line) { return std::trunc(line.amount) == std::trunc(total); });
}

// Zeros at the beginning are passed over until the first real number, which the later lines must
// repeat: 0, 12, 12 gives true, and 12, 15 gives false.
bool isOneDocument(const QList<VoucherLine>& lines) {
    int document = 0;
    for (const VoucherLine& line : lines) {
        if (document != 0 && line.document != document) return false;
        if (document == 0) document = line.document;
    }
    return true;
}

void checkVouchers(TZyQuery& books, const QString& kinds, Findings& findings) {
    const VoucherLines vouchers = readVouchers(books);
    books.ExecSQL(
        sql("Select SubjectCode,SumFactor,SType,AType,VType,FactorNum,STypeText,ATypeText,VTypeText From Factor "
            "Where SanadYear=%n Order By SanadYear,AType,SType,VType,FactorNum",
            session().ActiveYear));
    // The kinds are compared as whole entries, so "1" is not found in "9-10-11-12".
    const QStringList wanted = SplitText(kinds, u"-");
    WaitBoxGuard wait(books.recordCount());
    for (; !books.atEnd(); books.next()) {
        // The step comes before the filter, because the wait box counts the skipped invoices too.
        StepWaitBoxText(books.recNo(), voucherStep);
        if (!wanted.contains(books.text(u"AType"))) continue;
        const QString variant = books.text(u"VTypeText").trimmed();
        const QString invoice =
            QStringList({books.text(u"STypeText"), books.text(u"ATypeText"), books.text(u"FactorNum")})
                .join(QLatin1Char(' ')) +
            (variant.isEmpty() ? QStringLiteral(" ") : QStringLiteral(" (%1) ").arg(variant));
        const QList<VoucherLine> lines = vouchers.value(keyOf(books, u"FactorNum"));
        // An invoice without voucher lines gets this one finding. The account and amount tests
        // would also fail on an empty list and report the same lack again.
        if (lines.isEmpty()) {
            findings.add(invoice + QStringLiteral("فاقد سند حسابداري مي باشد"));
            continue;
        }
        // These three tests are independent, so one invoice may yield up to three findings.
        if (!accountAgrees(lines, books.text(u"SubjectCode").trimmed()))
            findings.add(invoice + QStringLiteral("عدم تطابق کد حساب"));
        if (!amountAgrees(lines, books.number(u"SumFactor"))) findings.add(invoice + QStringLiteral("عدم تطابق مبلغ"));
        if (!isOneDocument(lines)) findings.add(invoice + QStringLiteral("تداخل با فاکتور دیگر"));
    }
}

}  // namespace

// The passes share one query object and each replaces the result of the one before, so they must
// run in turn. `kinds` narrows the voucher pass alone; the first two look at all invoices of the
// year.
void checkInvoices(const QString& kinds) {
    TZyQuery& books = DmHesab().QryProcedure;
    Findings findings;
    checkRows(books, findings);
    checkRowsExist(books, findings);
    checkVouchers(books, kinds, findings);
    books.close();
    showFindings(title, findings.lines().isEmpty() ? QStringList(fine) : findings.lines());
}
