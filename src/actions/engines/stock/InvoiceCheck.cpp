/*
 * Compares invoices with their rows and vouchers and lists the disagreements as numbered lines.
 * findFaults() runs the checks in turn on one shared query, so a check has to finish with its
 * result, or copy it, before the next ExecSQL() replaces it. Invoices meet their vouchers by kinds
 * and number, and RasidNum separates documents that share a number. The kinds that the caller
 * names are compared line by line in checkVouchers(), the other posted kinds only by their sums in
 * checkOtherDocuments().
 */
#include "actions/engines/stock/InvoiceCheck.h"

#include "catalog/OwnQueries.h"
#include "catalog/PaperFields.h"
#include "dialogs/FindingsWindow.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QHash>
#include <QSet>

namespace {

constexpr Phrase rowStep{u"کنترل تعداد ، فی ، جمع کل", u"Quantity, price, total", u"الكمية والسعر والمجموع"},
    invoiceStep{u"کنترل فاکتورها با ریز فاکتور", u"Invoices and their rows", u"الفواتير وأسطرها"},
    voucherStep{u"کنترل فاکتورها با اسناد", u"Invoices and vouchers", u"الفواتير والقيود"},
    balanceStep{u"کنترل تراز بودن اسناد", u"Balance of the vouchers", u"توازن القيود"},
    noteStep{u"کنترل شرح های تکراری", u"Repeated descriptions", u"البيانات المكررة"},
    lineStep{u"کنترل اسناد با فاکتورها", u"Vouchers and invoices", u"القيود والفواتير"},
    title{u"کنترل فاکتورها", u"Invoice check", u"فحص الفواتير"}, fine{u"موردی یافت نشد", u"Nothing found", u"لا شيء"};

// arg() fills the places by number, so a translation may reorder or repeat them, as the first text
// of wrongTotal does with %2, but must not use others.
constexpr Phrase unbalanced{u"سند شماره %1 تراز نمي باشد", u"Voucher %1 is not balanced", u"القيد رقم %1 غير متوازن"},
    repeatedNote{u"سال مالی  %1- سند شماره %2 شرح تکراری دارد %3", u"- Year %1, voucher %2 repeats the line %3",
                 u"- السنة %1، القيد رقم %2 يكرر السطر %3"},
    wrongTotal{u"%1 %2 شماره%3 %2تعداد در فی با قیمت همخوانی ندارد",
               u"%1 %2 %3: quantity times price is not the amount", u"%1 %2 %3: الكمية في السعر لا تساوي المبلغ"},
    noRows{u"%1 %2 %3 فاقد ریز فاکتور میباشد", u"%1 %2 %3 has no rows", u"%1 %2 %3 بلا أسطر"},
    noVoucher{u"فاقد سند حسابداري مي باشد", u"has no voucher", u"بلا قيد"},
    otherAccount{u"عدم تطابق کد حساب", u"has another account in its voucher", u"الحساب غير مطابق"},
    otherAmount{u"عدم تطابق مبلغ", u"has another amount in its voucher", u"المبلغ غير مطابق"},
    overlaps{u"تداخل با فاکتور دیگر", u"is mixed up with another invoice", u"متداخلة مع فاتورة أخرى"},
    noInvoice{u"در ليست فاکتورها نمي باشد", u"is not among the invoices", u"ليست في قائمة الفواتير"};

// amount is Bedehkar plus Bestankar, so the side of the line is lost; document is its RasidNum.
struct VoucherLine {
    QString code, name;
    double amount;
    int document;
};
using VoucherLines = QHash<QString, QList<VoucherLine>>;  // by kinds and invoice number

// Where users number their own documents, several have one number. Their links (RasidNum) tell whose each line is.
constexpr auto linksOfTwins =
    "Select Distinct h.RasidNum From Factor h Join SameNumber s On s.FactorId=h.FactorId Where h.RasidNum<>0";

// Gives a key such as "9-1-0-152". The number is called MadrakNo in Documents and FactorNum in
// Factor, hence the parameter. The year is not in the key, so both sides must be read for the same
// year.
QString keyOf(const TZyQuery& row, QStringView number) {
    return QStringList({row.text(u"AType"), row.text(u"SType"), row.text(u"VType"), row.text(number)})
        .join(QLatin1Char('-'));
}

class Findings {
public:
    void add(const QString& text, const char* joint = "- ") { m_lines << QString::number(++m_number) + joint + text; }
    // Starts the numbers at 1 again for the next group of findings; the lines gathered so far
    // stay.
    void countAnew() { m_number = 0; }
    const QStringList& lines() const { return m_lines; }

private:
    QStringList m_lines;
    int m_number = 0;
};

// Ends with a space in both cases, because callers append their phrase directly.
QString labelOf(const TZyQuery& row, QStringView number) {
    const QString variant = row.text(u"VTypeText").trimmed();
    return QStringList({row.text(u"STypeText"), row.text(u"ATypeText"), row.text(number)}).join(u' ') +
           (variant.isEmpty() ? QStringLiteral(" ") : QStringLiteral(" (%1) ").arg(variant));
}

void checkBalances(TZyQuery& books, Findings& findings) {
    for (const QString& voucher :
         books.ExecSQL(sql("Select SanadNum From DocumentsLine Where SanadYear=%n And BedKol<>BesKol Order By SanadNum",
                           session().ActiveYear),
                       "SanadNum"))
        findings.add(unbalanced.text().arg(voucher));
}

// Unlike the other checks this one isn't limited to the active year, so each finding names its
// year.
void checkNotes(Findings& findings) {
    for (TZyQuery lines = repeatedLines(QStringLiteral("IsNull(NotUse,'')<>'1'")); !lines.atEnd(); lines.next()) {
        // One finding for each copy beyond the first: a line that stands there 3 times is reported
        // twice.
        for (int repeat = 1; repeat < lines.integer(u"Lines"); ++repeat)
            findings.add(repeatedNote.text().arg(lines.text(0), lines.text(1), lines.text(2).trimmed()), "");
    }
}

// Looks from the vouchers to the invoices, the opposite way to checkVouchers(). Grouping makes one
// finding of all the lines of a missing invoice, and Min() merely picks one of their texts.
void checkInvoicesExist(TZyQuery& books, const QString& kinds, Findings& findings) {
    books.ExecSQL(sql(
        "Select AType,MadrakNo,Min(STypeText) As STypeText,Min(ATypeText) As ATypeText,Min(VTypeText) As VTypeText "
        "From Documents d Where SanadYear=%n And IsNull(NotUse,'')<>'1' And Not Exists(Select FactorId From Factor f "
        "Where f.SanadYear=d.SanadYear And f.SType=d.SType And f.AType=d.AType And f.VType=d.VType "
        "And f.FactorNum=d.MadrakNo) Group By AType,SType,VType,MadrakNo Order By AType,SType,VType,MadrakNo",
        session().ActiveYear));
    const QStringList wanted = SplitText(kinds, u"-");
    for (; !books.atEnd(); books.next())
        if (wanted.contains(books.text(u"AType"))) findings.add(labelOf(books, u"MadrakNo") + noInvoice.text());
}

// Kinds whose form has a price rule of its own: saving doesn't compare them either.
QString withoutOwnPrices() {
    // Each part starts with " And", so the result can follow a Where condition directly, and it is
    // empty if there are no such kinds. IsNull is needed in the row's columns: a comparison with
    // null is unknown, Not leaves it unknown, and the row would drop out of the check.
    QString condition;
    TZyQuery kinds = mainQuery();
    for (kinds.ExecSQL("Select Distinct o.SType,o.AType From Objects o Join ObjectRows r On r.ObjectID=o.ObjectID "
                       "Where r.FieldName='ControlFiTed' And r.DefaultRow='*'");
         !kinds.atEnd(); kinds.next())
        condition += sql(" And Not (IsNull(SType,0)=%n And IsNull(AType,0)=%n)", kinds.integer(u"SType"),
                         kinds.integer(u"AType"));
    return condition;
}

void checkRows(TZyQuery& books, Findings& findings) {
    books.ExecSQL(sql("Select atypetext,stypetext,factornum,FCount,Fi,Price From Factorrow Where SanadYear=%n%c",
                      session().ActiveYear, withoutOwnPrices()));
    for (; !books.atEnd(); books.next()) {
        const double price = books.number(u"Fi");
        // Rounding may cost up to 1: 3 at 33.33 against 100 passes, 3 at 33 against 101 is
        // reported. A row whose Fi is 0 is passed over whatever its amount.
        if (price == 0 || std::abs(price * books.number(u"FCount") - books.number(u"Price")) <= 1) continue;
        const QString kind = books.text(u"atypetext");
        findings.add(wrongTotal.text().arg(books.text(u"stypetext"), kind, books.text(u"factornum")));
    }
}

// What a stock count (126) found too much are receipts (122).
void checkRowsExist(TZyQuery& books, Findings& findings) {
    // A row counts for an invoice if it has the same year, number and kinds, unless SameNumber
    // says that it belongs to a namesake. So of two documents with number 7, the one without rows
    // is still found. The last condition accepts rows linked by FactorId though their kinds
    // differ, as with stock counts.
    books.ExecSQL(
        sql("Select f.STypeText,f.ATypeText,f.FactorNum From Factor f Where f.SanadYear=%n And Not Exists "
            "(Select r.FactorNum From FactorRow r Where r.SanadYear=f.SanadYear And r.FactorNum=f.FactorNum "
            "And r.AType=f.AType And r.SType=f.SType And r.VType=f.VType And Not Exists (Select s.FactorId From "
            "SameNumber s Where s.FactorId=f.FactorId And s.OtherId=r.FactorId)) "
            "And Not Exists (Select r.FactorId From FactorRow r Where r.FactorId=f.FactorId) "  // of other kinds
            "Order By f.AType,f.SType,f.VType,f.FactorNum",
            session().ActiveYear));
    for (; !books.atEnd(); books.next()) {
        findings.add(noRows.text().arg(books.text(u"STypeText"), books.text(u"ATypeText"), books.text(u"FactorNum")));
    }
}

// Reads the year's lines once into a hash, which spares checkVouchers() a query for each invoice.
// Lines without a document number, or with NotUse set to 1, are left out.
VoucherLines readVouchers(TZyQuery& books) {
    VoucherLines lines;
    books.ExecSQL(
        sql("Select AType,SType,VType,MadrakNo,SubjectCode,SubjectName,Bedehkar,Bestankar,RasidNum "
            "From Documents Where SanadYear=%n And isnull(MadrakNo,0)<>0 And IsNull(NotUse,'')<>'1' Order By DocCode",
            session().ActiveYear));
    for (; !books.atEnd(); books.next()) {
        lines[keyOf(books, u"MadrakNo")].append({books.text(u"SubjectCode").trimmed(), books.text(u"SubjectName"),
                                                 books.number(u"Bedehkar") + books.number(u"Bestankar"),
                                                 books.integer(u"RasidNum")});
    }
    return lines;
}

// Of an invoice that was a gift, or paid at once and merged since, nothing is left in the customer's account.
bool leavesNothingOpen(const TZyQuery& invoice) {
    const Amount due = amountOrZero(invoice.text(invoiceMoney::total));
    // A total of zero is accepted only if T0 equals the whole SumFactor. Otherwise the payments
    // must cover the total exactly: 900 with 400 in cash and 500 by bank leaves nothing open, 900
    // with 400 and 400 does.
    if (due.isZero()) return amountOrZero(invoice.text(u"SumFactor")) == amountOrZero(invoice.text(u"T0"));
    return due == amountOrZero(invoice.text(invoiceMoney::inCash)) + amountOrZero(invoice.text(invoiceMoney::byBank));
}

bool accountAgrees(const QList<VoucherLine>& lines, const TZyQuery& invoice) {
    const QString account = invoice.text(u"SubjectCode").trimmed();
    bool found = false, namesAnother = false;
    for (const VoucherLine& line : lines) {
        // Such a line fails the invoice at once, even if another line has the right account.
        if (line.name == QLatin1String("NoName")) return false;
        found = found || line.code == account;
        // Codes with the same first three characters count as accounts of the same group. For
        // account 103005 a line on 103009 is another customer's and fails, while a voucher with no
        // 103 line at all passes if the invoice leaves nothing open.
        namesAnother = namesAnother || line.code.startsWith(account.left(3));
    }
    return found || (!namesAnother && leavesNothingOpen(invoice));
}

// The invoice's voucher lines stand on the accounts that the invoice names, as far as these accounts still exist.
bool standsOnItsAccounts(const QList<VoucherLine>& lines, const TZyQuery& invoice, const QSet<QString>& accounts) {
    for (const QString field : {"F41", "F42", "F43", "F44", "F45"}) {
        const QString kept = invoice.text(field).trimmed();
        const auto isOnIt = [&](const VoucherLine& line) { return line.code == kept; };
        // One missing account is enough to fail. A line on an account that none of the five fields
        // names is no objection here.
        if (accounts.contains(kept) && !std::ranges::any_of(lines, isOnIt)) return false;
    }
    return true;
}

bool amountAgrees(const QList<VoucherLine>& lines, double total) {
    return std::any_of(lines.begin(), lines.end(),
                       [total](const VoucherLine& line) { return std::trunc(line.amount) == std::trunc(total); });
}

// Lines without a link ahead of the first linked one are passed over: the documents 0, 5, 5 pass,
// while 5, 8 fail.
bool isOneDocument(const QList<VoucherLine>& lines) {
    int document = 0;
    for (const VoucherLine& line : lines) {
        if (document != 0 && line.document != document) return false;
        if (document == 0) document = line.document;
    }
    return true;
}

void checkVouchers(TZyQuery& books, const QString& kinds, Findings& findings) {
    // Vouchers, accounts and twins are copied out first, because all of them use books; the
    // invoices must be queried last, as the loop walks through that result.
    const VoucherLines vouchers = readVouchers(books);
    const QStringList codes = books.ExecSQL("Select SubjectCode From Subject", "SubjectCode");
    const QSet<QString> accounts(codes.begin(), codes.end());
    const QStringList twins = books.ExecSQL(linksOfTwins, "RasidNum");
    books.ExecSQL(sql(
        "Select SubjectCode,F41,F42,F43,F44,F45,SumFactor,T0,C1,C2,C3,SType,AType,VType,FactorNum,STypeText,ATypeText,"
        "VTypeText,RasidNum From Factor "
        "Where SanadYear=%n Order By SanadYear,AType,SType,VType,FactorNum",
        session().ActiveYear));
    const QStringList wanted = SplitText(kinds, u"-");
    for (; !books.atEnd(); books.next()) {
        if (!wanted.contains(books.text(u"AType"))) continue;
        const QString invoice = labelOf(books, u"FactorNum");
        // value() gives a copy, so the removal below doesn't touch the hash, where a twin with the
        // same key still needs its own lines.
        QList<VoucherLine> lines = vouchers.value(keyOf(books, u"FactorNum"));
        if (!twins.isEmpty())
            lines.removeIf([&](const VoucherLine& line) {
                // Only lines known to be a twin's are taken out. If invoices with the links 5 and
                // 8 share a number, the one with 5 loses the lines of 8, but a line of 6 that is
                // no twin's stays and is reported as an overlap.
                return line.document != books.integer(u"RasidNum") && twins.contains(QString::number(line.document));
            });
        if (lines.isEmpty()) {  // gifts, and invoices below one rial, have no voucher
            if (!amountOrZero(books.text(u"SumFactor")).truncated().isZero()) findings.add(invoice + noVoucher.text());
            // Without lines the comparisons below would fail as well and report the same lack
            // again.
            continue;
        }
        // Both tests of accounts share one finding, so an invoice gets at most three.
        if (!accountAgrees(lines, books) || !standsOnItsAccounts(lines, books, accounts))
            findings.add(invoice + otherAccount.text());
        if (!amountAgrees(lines, books.number(u"SumFactor"))) findings.add(invoice + otherAmount.text());
        if (!isOneDocument(lines)) findings.add(invoice + overlaps.text());
    }
}

// Kinds that the windows post, without those that are compared line by line. Where every rule posts the rows' own
// amounts the voucher must hold them.
struct PostedKinds {
    QStringList all, byRows;  // conditions on the document f
};

PostedKinds otherPostedKinds(const QStringList& compared) {
    PostedKinds kinds;
    TZyQuery rules = mainQuery();
    // Others is 0 only if every rule of the kind has nothing or Price on both sides. A single rule
    // with some other field makes the maximum 1, and the kind goes into all but not into byRows.
    rules.ExecSQL(
        "Select o.SType,o.AType,IsNull(o.VType,0) As VType,Max(Case When IsNull(d.Bedehkar,'') In ('','Price') And "
        "IsNull(d.Bestankar,'') In ('','Price') Then 0 Else 1 End) As Others From Objects o Join ObjectDoc d On "
        "d.ObjectID=o.ObjectID Group By o.SType,o.AType,IsNull(o.VType,0)");
    for (; !rules.atEnd(); rules.next()) {
        // Kinds in the caller's list are left to checkVouchers(), or they would be reported twice.
        if (compared.contains(rules.text(u"AType"))) continue;
        kinds.all << sql("f.SType=%n And f.AType=%n And IsNull(f.VType,0)=%n", rules.text(u"SType"),
                         rules.text(u"AType"), rules.text(u"VType"));
        if (rules.integer(u"Others") == 0) kinds.byRows << kinds.all.last();
    }
    return kinds;
}

// Cash, cheques, opening stock: a program that ended before the posting leaves no voucher, or that of an earlier save.
void checkOtherDocuments(TZyQuery& books, const QString& comparedKinds, Findings& findings) {
    const PostedKinds kinds = otherPostedKinds(SplitText(comparedKinds, u"-"));
    const auto any = [](const QStringList& conditions) {
        // An empty list must match nothing, and empty brackets would not be valid SQL. The
        // brackets keep the Or parts together inside the surrounding And.
        return conditions.isEmpty() ? QStringLiteral("1=2") : u'(' + conditions.join(QStringLiteral(" Or ")) + u')';
    };
    const QString year = session().ActiveYear;
    // The join with r leaves out documents without rows, which checkRowsExist() reports. Twin is 0
    // for ordinary lines and the link for those of twins, so a twin is compared with its own lines
    // only. Just Bedehkar is summed, since adding the other side would count a balanced voucher
    // twice. And binds before Or: a missing voucher is reported for all kinds, another amount only
    // for byRows, where rows of 1000 accept 999 but not 998.
    books.ExecSQL(
        sql("Select f.STypeText,f.ATypeText,f.VTypeText,f.FactorNum,d.Posted From Factor f Join (Select FactorId,"
            "Sum(Price) As Total From FactorRow Where SanadYear=%n Group By FactorId) r On r.FactorId=f.FactorId "
            "Left Join (%c) o On o.RasidNum=f.RasidNum Left Join (Select l.SType,l.AType,IsNull(l.VType,0) As VType,"
            "l.MadrakNo,IsNull(t.RasidNum,0) As Twin,Sum(l.Bedehkar) As Posted From Documents l Left Join (%c) t On "
            "t.RasidNum=l.RasidNum Where l.SanadYear=%n And IsNull(l.NotUse,'')<>'1' Group By l.SType,l.AType,"
            "IsNull(l.VType,0),l.MadrakNo,IsNull(t.RasidNum,0)) d On d.SType=f.SType And d.AType=f.AType And "
            "d.VType=IsNull(f.VType,0) And d.MadrakNo=f.FactorNum And d.Twin=IsNull(o.RasidNum,0) "
            "Where f.SanadYear=%n And %c And Abs(r.Total)>=1 And (d.Posted Is Null Or %c And Abs(d.Posted-r.Total)>1) "
            "Order By f.AType,f.SType,f.VType,f.FactorNum",
            year, linksOfTwins, linksOfTwins, year, year, any(kinds.all), any(kinds.byRows)));
    for (; !books.atEnd(); books.next())
        findings.add(labelOf(books, u"FactorNum") + (books.isNull(u"Posted") ? noVoucher : otherAmount).text());
}

QStringList findFaults(const QString& kinds, bool vouchersToo) {
    TZyQuery books = companyQuery();
    Findings findings;
    // The number must match the calls of step() below: three run in any case, three more with the
    // vouchers. checkOtherDocuments() has no step of its own.
    const WaitBoxGuard wait(vouchersToo ? 6 : 3);
    int done = 0;
    const auto step = [&](const Phrase& caption) { SetWaitDProgressText(done++, caption); };
    if (vouchersToo) {
        step(balanceStep);
        checkBalances(books, findings);
        // Balances and repeated lines are numbered separately; the checks after them share one
        // count.
        findings.countAnew();
        step(noteStep);
        checkNotes(findings);
        findings.countAnew();
    }
    step(rowStep);
    checkRows(books, findings);
    step(invoiceStep);
    checkRowsExist(books, findings);
    step(voucherStep);
    checkVouchers(books, kinds, findings);
    checkOtherDocuments(books, kinds, findings);
    if (vouchersToo) {
        step(lineStep);
        checkInvoicesExist(books, kinds, findings);
    }
    return findings.lines();
}

}  // namespace

// The parameter is a condition on Documents. The inner query counts equal lines for each RasidNum,
// and TooMany is 1 if a document has more of them than rows with that amount, within 1. Three rows
// of 500 may thus post three equal lines, but a fourth is too many. The outer query adds the
// counts over all documents and keeps repeats if one of the lines has no link or one document has
// too many. Equal lines from two documents, one each, are therefore not listed.
TZyQuery repeatedLines(const QString& lines) {
    // Both levels must group by the same columns, so the list is written once. Centre stands for
    // SubjectFreeCode with null turned into an empty text, which makes the two equal.
    const QString line =
        QStringLiteral("SanadYear,SanadNum,DocNote,SubjectCode,Centre,Bedehkar,Bestankar,BedehkarEx,BestankarEx");
    return companyRecords(sql(
        "Select SanadYear,SanadNum,DocNote,Sum(Lines) As Lines From (Select p.*,Case When p.Lines>1 And Exists "
        "(Select f.FactorId From Factor f Where f.RasidNum=p.Paper) And p.Lines>(Select Count(*) From Factor f "
        "Join FactorRow r On r.FactorId=f.FactorId Where f.RasidNum=p.Paper And "
        "Abs(r.Price-IsNull(p.Bedehkar,0)-IsNull(p.Bestankar,0))<1) Then 1 Else 0 End As TooMany From (Select %c,"
        "IsNull(RasidNum,0) As Paper,Count(*) As Lines From (Select *,IsNull(SubjectFreeCode,'') As Centre From Documents "
        "Where %c) d Group By %c,IsNull(RasidNum,0)) p) l "
        "Group By %c Having Sum(Lines)>1 And (Min(Paper)=0 Or Max(TooMany)=1) Order By SanadNum,DocNote",
        line, lines, line, line));
}

void checkInvoices(const QString& kinds, CheckScope scope) {
    const QStringList findings = findFaults(kinds, scope == CheckScope::VouchersToo);
    // With no findings the window shows a single line that says so, rather than an empty list.
    showFindings(title, findings.isEmpty() ? QStringList(fine) : findings);
}
