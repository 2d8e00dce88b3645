// Lists faults that sound books never have: in dates, accounts and amounts, and documents that their vouchers
// contradict. Nothing is repaired here.
#include "actions/library/books/BookFaults.h"

#include "actions/Command.h"
#include "admin/years/OldYear.h"
#include "catalog/BookLanguage.h"
#include "catalog/DocumentKinds.h"
#include "catalog/FiscalYear.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "dialogs/FindingsWindow.h"
#include "posting/vouchers/Unposted.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

constexpr Phrase findingsTitle{u"کنترل برگه‌ها، حساب‌ها و تاریخ‌ها",
                               u"Documents, accounts and dates", u"المستندات والحسابات والتواريخ"};

// The columns of the rows fill %1, %2 … {year} is the active one, {lines} are its voucher lines in use, {document} is a
// name for a row of Factor f or FactorRow f, {entries} and {exits} are the kinds that bring goods in and out, {moving}
// the rows f of both, {goods} those with an item that can be in stock, {posted} are the kinds of Factor whose amounts
// are booked, and {total} is what their rows sum to. {ofUser}
// keeps users apart who number their own documents.
struct Fault {
    // May use %1 to %9 only, as filled reads a single digit. A "%" before anything else would ask
    // for a column that isn't there.
    Phrase text;
    // Must select at least as many columns as the text names, in that order: the first column
    // fills %1, the second %2.
    const char* rows;
};

// Checked from top to bottom, which is also the order of the findings. Small differences pass:
// 0.001 in the balance of a voucher, 0.0005 in quantities, 1 in totals of money. A comparison with
// Null is not true in SQL, so a check that has to see missing values wraps them in IsNull: a
// voucher line without an account is reported as one with the account "", while a Factor whose
// SubjectCode is Null is passed over.
constexpr Fault faults[] = {
    {{u"سند %1: تاریخ سند %2 است، اما سطری به تاریخ %3 دارد", u"Voucher %1 is of %2, but has a line of %3",
      u"القيد %1 بتاريخ %2، لكن فيه سطرا بتاريخ %3"},
     "Select Distinct d.SanadNum,h.SanadDate,d.SanadDate From {lines} Join Sanads h On h.SanadYear=d.SanadYear And "
     "h.SanadNum=d.SanadNum And IsNull(h.AnbarColCode,'') In ('',IsNull(d.AnbarColCode,'')) Where {inUse} And "
     "d.SanadDate<>'' And d.SanadDate<>IsNull(h.SanadDate,'')"},
    {{u"%1 به تاریخ %2 در سند %3 به تاریخ %4 است", u"%1 of %2 is in voucher %3 of %4",
      u"%1 بتاريخ %2 في القيد %3 بتاريخ %4"},
     "Select Distinct {document},f.FactorDate,d.SanadNum,d.SanadDate From {lines} Join Factor f On f.SanadYear=d.SanadYear "
     "And f.RasidNum=d.RasidNum And f.RasidNum<>0 Where {inUse} And d.SanadDate<>'' And d.SanadDate<>f.FactorDate"},
    {{u"سند %1 دو سرفصل دارد", u"Voucher %1 has two headers", u"للقيد %1 رأسان"},
     "Select SanadNum From Sanads Where SanadYear={year} Group By SanadNum,IsNull(AnbarColCode,'') Having Count(*)>1"},
    {{u"سند %1: حساب %2 گروه است", u"Voucher %1: the account %2 is a group", u"القيد %1: الحساب %2 مجموعة"},
     "Select Distinct d.SanadNum,d.SubjectCode From {lines} Where {inUse} And d.SubjectCode In (Select ParentCode From "
     "Subject Where ParentCode<>'')"},
    {{u"سند %1: حساب «%2» تعریف نشده است", u"Voucher %1: there is no account \"%2\"",
      u"القيد %1: الحساب «%2» غير معرف"},
     "Select Distinct d.SanadNum,IsNull(d.SubjectCode,'') From {lines} Where {inUse} And IsNull(d.SubjectCode,'') Not In "
     "(Select SubjectCode From Subject)"},
    {{u"سند %1: مرکز هزینه «%2» تعریف نشده است", u"Voucher %1: there is no cost centre \"%2\"",
      u"القيد %1: مركز التكلفة «%2» غير معرف"},
     "Select Distinct d.SanadNum,d.SubjectFreeCode From {lines} Where {inUse} And d.SubjectFreeCode<>'' And "
     "d.SubjectFreeCode Not In (Select SubjectFreeCode From SubjectFree) Union Select d.SanadNum,d.SubjectFree2Code From "
     "{lines} Where {inUse} And d.SubjectFree2Code<>'' And d.SubjectFree2Code Not In (Select SubjectFree2Code From SubjectFree2)"},
    {{u"سند %1: سطر «%2» هم بدهکار است و هم بستانکار", u"Voucher %1: the line \"%2\" has both debit and credit",
      u"القيد %1: السطر «%2» مدين ودائن معا"},
     "Select d.SanadNum,d.DocNote From {lines} Where {inUse} And d.Bedehkar<>0 And d.Bestankar<>0"},
    {{u"سند %1: سطر «%2» از فاکتور است، اما نشان افتتاح یا اختتام دارد",
      u"Voucher %1: the line \"%2\" is of an invoice, but marked as an opening or closing one",
      u"القيد %1: السطر «%2» من فاتورة لكنه معلّم افتتاحا أو إقفالا"},
     "Select d.SanadNum,d.DocNote From {lines} Where {inUse} And {ofInvoices} And d.AvalDoreh<>''"},
    {{u"سند %1 تراز نیست: تفاوت %2", u"Voucher %1 is out of balance by %2", u"القيد %1 غير متوازن بفارق %2"},
     "Select d.SanadNum,Round(Sum(IsNull(d.Bedehkar,0))-Sum(IsNull(d.Bestankar,0)),3) From {lines} Where {inUse} "
     "Group By d.SanadNum Having Abs(Sum(IsNull(d.Bedehkar,0))-Sum(IsNull(d.Bestankar,0)))>0.001"},
    {{u"سند %1 سطری از برگه‌ای دارد که دیگر نیست: «%2»",
      u"Voucher %1 has a line of a document that is gone: \"%2\"", u"في القيد %1 سطر لمستند لم يعد موجودا: «%2»"},
     "Select d.SanadNum,Min(d.DocNote) From {lines} Where {inUse} And d.RasidNum<>0 And d.MadrakNo<>0 And "
     "IsNull(d.VType,0) Not Between 1 And 299 "  // sheets without a document; those of copied forms begin with 300
     "And IsNull(d.IDMCheck,0)=0 And IsNull(d.AvalDoreh,'')='' And {postedLine} And Not Exists(Select "
     "f.FactorId From Factor f Where f.SanadYear=d.SanadYear And f.RasidNum=d.RasidNum) Group By d.SanadNum,d.RasidNum"},
    {{u"%1 سند %2 را می‌شناسد، اما در سند %3 است",
      u"%1 names voucher %2, but is in voucher %3", u"%1 يذكر القيد %2 لكنه في القيد %3"},
     "Select Distinct {document},IsNull(f.SanadNum,0),d.SanadNum From {lines} Join Factor f On f.SanadYear=d.SanadYear And "
     "f.RasidNum=d.RasidNum And f.RasidNum<>0 Where {inUse} And IsNull(f.SanadNum,0)<>d.SanadNum"},
    {{u"%1 در هیچ سندی نیست", u"%1 is in no voucher", u"%1 ليس في أي قيد"}, "Select {document} From ({unposted}) f"},
    {{u"%1 دو بار هست", u"%1 is there twice", u"%1 موجود مرتين"},
     "Select Min({document}) From Factor f Where f.SanadYear={year} Group By f.SType,f.AType,f.VType,f.FactorNum{ofUser} Having "
     "Count(*)>1"},
    {{u"%1: حساب «%2» تعریف نشده است", u"%1: there is no account \"%2\"", u"%1: الحساب «%2» غير معرف"},
     "Select {document},f.SubjectCode From Factor f Where f.SanadYear={year} And f.SubjectCode<>'' And f.SubjectCode Not In "
     "(Select SubjectCode From Subject)"},
    {{u"%1: ردیفی بدون برگه", u"%1: a row without its document", u"%1: سطر بلا مستند"},
     "Select Distinct {document} From FactorRow f Where f.SanadYear={year} And f.AType<>{transferIn} And Not Exists(Select h.FactorId "
     "From Factor h Where h.FactorId=f.FactorId)"},
    {{u"%1 به تاریخ %2 ردیفی به تاریخ %3 دارد", u"%1 of %2 has a row of %3", u"%1 بتاريخ %2 فيه سطر بتاريخ %3"},
     "Select Distinct {document},f.FactorDate,r.FactorDate From Factor f Join FactorRow r On r.FactorId=f.FactorId Where "
     "f.SanadYear={year} And r.FactorDate<>'' And r.FactorDate<>f.FactorDate"},
    {{u"%1: کالای «%2» تعریف نشده است", u"%1: there is no item \"%2\"", u"%1: الصنف «%2» غير معرف"},
     "Select Distinct {document},f.MaterialCode From FactorRow f Where f.SanadYear={year} And f.MaterialCode<>'' And "
     "f.MaterialCode Not In (Select MaterialCode From Material)"},
    {{u"%1: کالای %2 گروه است", u"%1: the item %2 is a group", u"%1: الصنف %2 مجموعة"},
     "Select Distinct {document},f.MaterialCode From FactorRow f Where f.SanadYear={year} And f.MaterialCode In (Select "
     "ParentCode From Material Where ParentCode<>'')"},
    {{u"حساب %1: گروه «%2» تعریف نشده است", u"Account %1: there is no group \"%2\"",
      u"الحساب %1: المجموعة «%2» غير معرفة"},
     "Select SubjectCode,ParentCode From Subject Where IsNull(ParentCode,'') Not In ('','0') And ParentCode Not In (Select "
     "SubjectCode From Subject)"},
    {{u"%1: انبار «%2» تعریف نشده است", u"%1: there is no store \"%2\"", u"%1: المخزن «%2» غير معرف"},
     "Select Distinct {document},f.AnbarColCode From FactorRow f Where f.SanadYear={year} And f.AnbarColCode<>'' And "
     "f.AnbarColCode Not In (Select AnbarColCode From AnbarCol)"},
    {{u"%1: تعداد ردیف %2 با گردش انبار نمی‌خواند",
      u"%1: the quantity of %2 isn't what moved the stock", u"%1: كمية %2 لا تطابق حركة المخزن"},
     "Select {document},f.MaterialCode From FactorRow f Where f.SanadYear={year} And {goods} And Abs("
     "IsNull(f.FCountSign,0)-IsNull(f.FCount,0)*Case When f.SType=1 And f.AType In ({exits}) Then -1 "
     "When f.SType In (1,23) And f.AType In ({entries}) Then 1 Else 0 End)>0.0005"},
    {{u"%1: ردیفی بدون کالا", u"%1: a row without an item", u"%1: سطر بلا صنف"},
     "Select Distinct {document} From FactorRow f Where f.SanadYear={year} And {moving} And IsNull(f.MaterialCode,'')=''"},
    {{u"%1: ردیف %2 بدون انبار", u"%1: the row of %2 has no store", u"%1: سطر %2 بلا مخزن"},
     "Select Distinct {document},f.MaterialCode From FactorRow f Where f.SanadYear={year} And {moving} And {goods} "
     "And IsNull(f.AnbarColCode,'')=''"},
    {{u"%1 ردیفی از سال %2 دارد", u"%1 has a row of the year %2", u"%1 فيه سطر من سنة %2"},
     "Select Distinct {document},IsNull(r.SanadYear,0) From Factor f Join FactorRow r On r.FactorId=f.FactorId Where "
     "f.SanadYear={year} And IsNull(r.SanadYear,0)<>f.SanadYear"},
    {{u"انتقال بین انبارها %1: آنچه رسید آنچه رفت نیست", u"Stock transfer %1: what arrived isn't what left",
      u"نقل المخزون %1: ما وصل ليس ما خرج"},
     "Select FactorNum From FactorRow Where SanadYear={year} And SType=1 And AType In ({transferOut},{transferIn}) Group By FactorNum Having "
     "Abs(Sum(FCountSign))>0.0005"},
    {{u"%1: جمع %2 است، اما ردیف‌ها %3", u"%1: the total is %2, but that of its rows %3",
      u"%1: المجموع %2 لكن مجموع الأسطر %3"},
     "Select Min({document}),Min({total}),Sum(IsNull(r.Price,0)) From Factor f Left Join FactorRow r On r.FactorId=f.FactorId "
     "Where f.SanadYear={year} And {posted} Group By f.FactorId Having Abs(Min(IsNull({total},0))-Sum(IsNull(r.Price,0)))>1"},
    {{u"%1: قابل پرداخت %2 است، اما باید %3 باشد", u"%1: the amount due is %2 and should be %3",
      u"%1: المستحق %2 ويجب أن يكون %3"},
     "Select {document},f.Total,f.Goods-f.Discount+f.Vat From InvoiceMoney f Where f.SanadYear={year} And "
     "Abs(f.Total-(f.Goods-f.Discount+f.Vat))>1"},
    {{u"%1: مانده %2 است، اما باید %3 باشد", u"%1: %2 stays open and should be %3", u"%1: المتبقي %2 ويجب أن يكون %3"},
     "Select {document},f.OnAccount,f.Total-f.InCash-f.ByBank From InvoiceMoney f Where f.SanadYear={year} And "
     "Abs(f.OnAccount-(f.Total-f.InCash-f.ByBank))>1"},
};

// The codes of an option as the inside of an In list, such as "14,11". An empty option gives -1,
// because "In ()" is not valid SQL and would end the whole check with an error.
QString kindsIn(QStringView option) {
    const QStringList kinds = optionCodes(option);
    return kinds.isEmpty() ? QStringLiteral("-1") : kinds.join(u',');
}

// Fills in the names in braces. A statement without them comes back unchanged, and a name that
// isn't in this list would reach the server as it stands, so a new one used in the table has to be
// added here.
QString inWords(const QString& statement) {
    QString text = statement;
    if (text.contains("{document}"))  // the words for the document's kind cost a look-up each
        text.replace("{document}",
                     sql("IsNull(f.STypeText,'')+' '+%c+' '+Cast(f.FactorNum As nvarchar(20))", kindWordOf("f")));
    // The order counts: the text for {moving} holds {entries} and {exits}, so it has to go in
    // before these two are replaced. {year} is last, after all texts that might bring it in.
    return text.replace("{moving}", "f.SType In (1,23) And f.AType In ({entries},{exits})")
        .replace("{goods}",
                 "f.MaterialCode<>'' And Not Exists (Select s.Codes From Services s Where f.MaterialCode Like s.Codes)")
        .replace("{entries}", kindsIn(u"InputType"))
        .replace("{exits}", kindsIn(u"ExitType"))
        .replace("{lines}", "Documents d")
        .replace("{inUse}", sql("d.SanadYear=%n And IsNull(d.NotUse,'')<>'1'", session().ActiveYear))
        .replace("{total}", "Case When f.SType=1 Then f.SumFactor Else f.C1 End")
        .replace("{unposted}", unpostedRecords())
        .replace("{posted}", isOfPostedKind("f"))
        .replace("{postedLine}", isOfPostedKind("d"))
        .replace("{ofInvoices}", ofInvoices)
        .replace("{transferOut}", QString::number(transferOutKind))
        .replace("{transferIn}", QString::number(transferInKind))
        .replace("{instalmentPlan}", QString::number(instalmentPlanKind))
        .replace("{ofUser}", optionIs(u"Serial2User", u"on") ? ",f.UserId" : "")
        .replace("{year}", session().ActiveYear);
}

// In one pass: what somebody typed may hold a "%2", too.
QString filled(const QString& text, const TZyQuery& row) {
    QString result;
    // Walks through the text only, never through what was put in. "%2" takes the digit 2, reads
    // column 1 and appends it; a "%1" inside that value is then plain text. A "%" at the very end
    // is copied.
    for (qsizetype at = 0; at < text.size(); ++at)
        if (text[at] == u'%' && at + 1 < text.size())
            result += row.text(text[++at].digitValue() - 1).trimmed();
        else
            result += text[at];
    // An empty column would leave two spaces side by side, for example in the name of a document
    // without an STypeText.
    return result.simplified();
}

// Adds one finding for each row of the statement, so a statement without rows adds nothing.
// Everything that is looked for passes through here and thereby through inWords, which is why the
// callers may leave names in braces in their statements.
void find(const Phrase& text, const QString& statement, QStringList& findings) {
    for (TZyQuery rows = companyRecords(inWords(statement)); !rows.atEnd(); rows.next())
        findings << filled(text.text(), rows);
}

// Each day is read once, however many rows it has.
void findDates(QStringList& findings) {
    static constexpr Phrase wrongVoucher{u"سند %1: «%2» تاریخی در این سال مالی نیست",
                                         u"Voucher %1: \"%2\" is no date of this fiscal year",
                                         u"القيد %1: «%2» ليس تاريخا في هذه السنة المالية"},
        wrongDocument{u"%1: «%2» تاریخی در این سال مالی نیست", u"%1: \"%2\" is no date of this fiscal year",
                      u"%1: «%2» ليس تاريخا في هذه السنة المالية"};
    // Either end may be empty; then that side of the year isn't checked.
    const auto [first, last] = storedYear();
    // Days are compared as text, which is right only if all have the same form, hence the test for
    // ten characters first. "1402/5/1" has eight and is wrong, though it could be read as a date;
    // an empty day is wrong for the same reason.
    const auto isWrong = [&](const QString& day) {
        return day.size() != 10 || !IsValidDateText(day) || (!first.isEmpty() && day < first) ||
               (!last.isEmpty() && day > last);
    };
    // First the different days, then the rows of each wrong one. The text in rows has to end with
    // the expression for the day, because the comparison is appended to it.
    const auto search = [&](const Phrase& text, const QString& days, const QString& rows) {
        for (TZyQuery day = companyRecords(inWords(days)); !day.atEnd(); day.next())
            if (isWrong(day.text(0))) find(text, rows + sql("=%s", day.text(0)), findings);
    };
    // Both statements turn Null into '' in the same way. Otherwise a missing date would be found
    // among the days, but no row would match it afterwards.
    search(wrongVoucher, "Select Distinct IsNull(d.SanadDate,'') From {lines} Where {inUse}",
           "Select Distinct d.SanadNum,d.SanadDate From {lines} Where {inUse} And IsNull(d.SanadDate,'')");
    // An instalment plan keeps the day on which it was agreed, perhaps in an earlier year.
    search(wrongDocument,
           "Select Distinct IsNull(FactorDate,'') From Factor Where SanadYear={year} And AType<>{instalmentPlan}",
           "Select {document},f.FactorDate From Factor f Where f.SanadYear={year} And f.AType<>{instalmentPlan} And "
           "IsNull(f.FactorDate,'')");
}

// What a form's posting rules make of a stored document, as far as they name accounts, and plain columns of its header
// and rows.
class PostedAmounts {
public:
    // Keeps references to both records, so they have to outlive this object.
    PostedAmounts(const QString& form, const TZyQuery& header, const TZyQuery& rows)
        : m_form(form), m_header(header), m_rows(rows) {}

    // Takes one line of the posting rules and turns it into a Select of what it should have
    // booked. All lines of a form must be added before differences or lost is asked, since one
    // later line can still rule the form out.
    void add(const TZyQuery& rule) {
        // A line with something in Bedehkar is a debit one, and its Bestankar isn't looked at
        // then.
        const bool debit = !rule.text(u"Bedehkar").trimmed().isEmpty();
        const QString amount = column(rule.text(debit ? u"Bedehkar" : u"Bestankar").trimmed());
        const QString code = rule.text(u"SubjectCode").trimmed();
        // An account is either a code, which goes in as quoted text, or the name of the column
        // that holds it.
        const QString account = isCode(code) ? sql("%s", code) : column(code);
        // Some lines book only rows that are marked, or not marked, in another field.
        const bool ofSomeRows = !rule.text(u"ObjectDocSum").isEmpty() || !rule.text(u"NoSanadForLine").isEmpty();
        // One line that can't be read rules out the whole form for good. Without its amount the
        // sums would be short, and every sound document of the form would be reported.
        if (amount.isEmpty() || account.isEmpty() || ofSomeRows) return void(m_isPlain = false);
        // Debits count as plus and credits as minus, the reverse of how differences reads the
        // voucher. The rows are joined only if a column of theirs is named: with a join, an amount
        // of the header would count once for each row of the document.
        m_selects << sql("Select f.FactorId,%c As Account,%cIsNull(%c,0) As Amount From Factor f%c Where {these}",
                         account, debit ? "" : "-", amount,
                         (amount + account).contains(u"r.") ? " Join FactorRow r On r.FactorId=f.FactorId" : "");
        // Invoices of earlier versions don't hold their accounts.
        if (!amount.startsWith(u"f.")) return void(m_ofHeader = false);
        // Only debits are gathered, for lost compares them with the debit side of the voucher
        // alone.
        if (debit) m_debits << sql("IsNull(%c,0)", amount);
        // True for a document that holds this account or has no amount to book on it.
        if (account.startsWith(u"f.")) m_known << sql("(IsNull(%c,'')<>'' Or IsNull(%c,0)=0)", account, amount);
    }

    // The statement that compares rules and vouchers account by account, or nothing if the form
    // can't be compared. A rule that debits 500 gives +500, the voucher line with a debit of 500
    // gives -500, and the account sums to 0. A line on an account that no rule names has nothing
    // against it and is found as well. Sums of up to 1 either way pass.
    QString differences() const {
        if (!m_isPlain || m_selects.isEmpty()) return {};
        QString statement = sql(
            "Select Min({document}),Min(f.SanadNum),t.Account,Round(Abs(Sum(t.Amount)),3) From (%c Union All Select f.FactorId,"
            "d.SubjectCode,IsNull(d.Bestankar,0)-IsNull(d.Bedehkar,0) From Factor f Join Documents d On d.SanadYear=f.SanadYear "
            "And d.RasidNum=f.RasidNum And {inUse} Where {these}) t Join Factor f On f.FactorId=t.FactorId Group By "
            "t.FactorId,t.Account Having Abs(Sum(t.Amount))>1",
            m_selects.join(u" Union All "));
        // The same condition goes into each Select and into the voucher's side. If one of them
        // took in other documents, all of those would seem to differ.
        return statement.replace("{these}", (QStringList(postedHere()) + m_known).join(u" And "));
    }

    // Of invoices that don't hold their accounts, only the sums can be compared. Each line may be rounded.
    QString lost() const {
        // Without a header account in the rules there is no document to look for, and the "Not
        // (%c)" below would stay empty, which SQL doesn't accept.
        if (!m_isPlain || !m_ofHeader || m_debits.isEmpty() || m_known.isEmpty()) return {};
        // What the rules debit less what the voucher debits. With debits of 1000 and 90 and a
        // voucher of 1000 it is 90; a document without voucher lines would count as 0 there,
        // thanks to IsNull.
        const QString missing = sql(
            "%c-IsNull((Select Sum(d.Bedehkar) From Documents d Where d.SanadYear=f.SanadYear And d.RasidNum=f.RasidNum And "
            "{inUse}),0)",
            m_debits.join(u'+'));
        // Takes just the documents that differences leaves out: those with an amount whose account
        // is missing. So none is reported by both. The limit grows by 1 with each debit line, so
        // 90 missing from two lines is more than 2 and is reported. A voucher with too much isn't.
        return sql("Select {document},f.SanadNum,Round(%c,3) From Factor f Where %c And Not (%c) And %c>%n", missing,
                   postedHere(), m_known.join(u" And "), missing, int(m_debits.size()));
    }

private:
    // A document belongs to the form with the lowest ObjectNum among its voucher lines in use; 0
    // doesn't count. So it is measured by the rules of one form only, even if lines of several
    // forms share its RasidNum. Without any such line the minimum is Null and the document is left
    // out.
    QString postedHere() const {
        return sql(
            "f.SanadYear={year} And f.RasidNum<>0 And (Select Min(d.ObjectNum) From Documents d Where d.SanadYear=f.SanadYear And "
            "d.RasidNum=f.RasidNum And d.ObjectNum<>0 And IsNull(d.NotUse,'')<>'1')=%n",
            m_form);
    }

    // Looks at the first character only: names of columns begin with a letter, so a digit means a
    // code.
    static bool isCode(const QString& account) { return !account.isEmpty() && account.front().isDigit(); }

    // "Master.C1" is a column of the header, "Price" one of the rows. Anything else can't be read from here.
    QString column(const QString& name) const {
        // The end is \z because $ would also accept a line break after the name. "Master.C1" and
        // "Price" match; "Price*2" doesn't, and the empty answer makes add give up the form.
        static const QRegularExpression plain(R"(^(Master\.)?([A-Za-z]\w*)\z)");
        const QRegularExpressionMatch match = plain.match(name);
        if (!match.hasMatch()) return {};
        const bool ofHeader = !match.captured(1).isEmpty();
        // The name must also be a column of the table it points to. One that exists only on the
        // form would make the statement fail and end the script.
        if (!(ofHeader ? m_header : m_rows).hasField(match.captured(2))) return {};
        // "Master.C1" becomes "f.C1" and "Price" becomes "r.Price". The statements of add rely on
        // these two letters for Factor and FactorRow, and add tells header and rows apart by them.
        return QLatin1String(ofHeader ? "f." : "r.") + match.captured(2);
    }

    const QString m_form;
    const TZyQuery &m_header, &m_rows;  // records whose columns the checks name
    // The Select of each rule line, the conditions under which a document holds its accounts, and
    // the debit amounts of the header. The last two stay empty for lines whose amount comes from
    // the rows.
    QStringList m_selects, m_known, m_debits;
    bool m_isPlain = true, m_ofHeader = true;  // each amount is a column; none of the rows
};

// Compares stored documents with their vouchers, using the posting rules of the forms that made
// them. It has three stages: collect the forms in use, gather the rules of each, then run the
// statements that each form's rules allow.
void findPostedAmounts(QStringList& findings) {
    static constexpr Phrase differs{u"%1 و سند %2 در حساب %3 به اندازه %4 تفاوت دارند",
                                    u"%1 and voucher %2 differ on account %3 by %4",
                                    u"%1 والقيد %2 يختلفان في الحساب %3 بمقدار %4"},
        isLost{u"%3 از %1 در سند %2 نیست", u"%3 of %1 is missing in voucher %2", u"%3 من %1 غير موجود في القيد %2"};
    // "1=2" brings no record, but the result still has its columns, and hasField asks for no more.
    const TZyQuery header = companyRecords("Select Top 1 * From Factor Where 1=2"),
                   rows = companyRecords("Select Top 1 * From FactorRow Where 1=2");
    // The forms that have voucher lines in use this year. The rules come through mainQuery and the
    // vouchers through companyQuery, so the two are matched here in the program and not by a join.
    const QStringList used =
        companyQuery().ExecSQL(inWords("Select Distinct d.ObjectNum From {lines} Where {inUse}"), "ObjectNum");
    std::map<QString, PostedAmounts> forms;
    TZyQuery rule = mainQuery();
    for (rule.ExecSQL("Select d.* From ObjectDoc d Join Objects o On o.ObjectID=d.ObjectID Where o.BaseTable='Factor'");
         !rule.atEnd(); rule.next()) {
        const QString form = rule.text(u"ObjectID");
        // The first rule of a form creates its entry and later ones find it again, so the rules of
        // a form needn't come one after another.
        if (used.contains(form)) forms.try_emplace(form, form, header, rows).first->second.add(rule);
    }
    for (const auto& [form, amounts] : forms) {
        // The two statements cover different documents of the same form, and either may be
        // missing: differences needs accounts that can be compared, lost needs header amounts and
        // documents without their accounts.
        if (const QString statement = amounts.differences(); !statement.isEmpty()) find(differs, statement, findings);
        if (const QString statement = amounts.lost(); !statement.isEmpty()) find(isLost, statement, findings);
    }
}

void checkBooks(Call&) {
    // The search shows its own progress but no result. What was found is shown here, and a list
    // without findings gives a short message instead of an empty window.
    const QStringList findings = bookFaults();
    findings.isEmpty() ? ShowInfoBox(messageText(messages::done)) : showFindings(findingsTitle, findings);
}

}  // namespace

// Only reads and returns the findings, ready to be shown in the user's language. Dates come first,
// then the table of faults, then the amounts against the posting rules. An error of the database
// in any check ends the whole run, so a list that comes back is from all of them.
QStringList bookFaults() {
    static constexpr Phrase outdated{
        u"سال قبل پس از گرفتن افتتاحیهٔ این سال تغییر کرده است. افتتاحیه هماهنگ می‌شود وقتی مسئول سیستم این سال را دوباره باز کند",
        u"Last year has changed since this year took its opening balances. They follow when a supervisor opens this year again",
        u"تغيرت السنة السابقة بعد أن أخذت هذه السنة أرصدتها الافتتاحية. تتبعها حين يفتح مشرف هذه السنة من جديد"};
    QStringList findings;
    if (isOpeningOutdated()) findings << outdated;
    // One step for each entry of the table and one for the posted amounts. The search for dates
    // runs before the first step and isn't counted, so an entry added to the table needs no change
    // here.
    const WaitBoxGuard wait(int(std::size(faults)) + 1);
    int step = 0;
    findDates(findings);
    for (const Fault& fault : faults) {
        SetWaitDProgressText(++step, findingsTitle);
        find(fault.text, fault.rows, findings);
    }
    // The last step, equal to the size of the table plus one, which fills the box as it was
    // opened.
    SetWaitDProgressText(++step, findingsTitle);
    findPostedAmounts(findings);
    return findings;
}

extern const Commands bookFaultFunctions = {
    {"ControlBooks", In::Library, "",
     "Lists wrong dates, accounts and amounts of the year, and documents that differ from their vouchers", checkBooks},
};
