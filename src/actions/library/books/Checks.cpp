// Checks of the books. What can be derived is repaired, in one transaction a step; the rest is listed. Lines that a
// later posting has retired are no findings.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/stock/InvoiceCheck.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "dialogs/FindingsWindow.h"
#include "posting/vouchers/History.h"
#include "posting/vouchers/VoucherLocks.h"
#include "posting/vouchers/VoucherNumbers.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

// Three commands of this code check the active year: its vouchers, its cheques, and the accounts
// that its lines name. Each gathers its findings as finished lines of text and ends with a message
// when there are none, else with the findings window. The voucher and link checks write to the
// database, so they first ask mayChange, and they save their findings; the cheque check reads and
// shows. The voucher steps build on each other: the first gives stray lines a number, and the
// third creates the header that this number still lacks. The table at the end also passes two
// invoice commands on to checkInvoices.
constexpr Phrase title{u"کنترل اسناد", u"Check of the vouchers", u"فحص القيود"},
    doubleLine{u"وجود آرتیکل دوبله در سند %1", u"A line stands twice in voucher %1", u"سطر مكرر في القيد %1"},
    invalidCode{u"وجود کد نامعتبر در سند شماره %1", u"An invalid code in voucher %1", u"رمز غير صالح في القيد رقم %1"},
    headerRebuilt{u"رفع اشکال تاریخ در سند %1", u"The header of voucher %1 was rebuilt", u"أعيد إنشاء رأس القيد %1"},
    keptDate{u"بیشتر سطرهای سند %1 (%2) تاریخ %3 دارند. این سند قطعی است یا مجوز اصلاح آن را ندارید",
             u"Most lines of voucher %1 (%2) are of %3. The voucher is final, or closed to you",
             u"معظم أسطر القيد %1 (%2) بتاريخ %3. القيد نهائي أو مغلق أمامك"},
    unknownAccount{u"کد [%1] در سند شماره %2 در کدینگ حساب ها تعریف نشده است",
                   u"The account [%1] of voucher %2 is not defined", u"الحساب [%1] في القيد رقم %2 غير معرف"},
    receivedTwice{u" چك دریافتنی تكراري در سند شماره %1 شماره چك %2", u"Voucher %1 repeats the received cheque %2",
                  u"القيد رقم %1 يكرر الشيك المستلم %2"},
    issuedTwice{u" چك پرداختنی تكراري در سند شماره %1 شماره چك %2", u"Voucher %1 repeats the issued cheque %2",
                u"القيد رقم %1 يكرر الشيك الصادر %2"},
    debitLine{u" رديف بدهكار ", u", debit line", u"، سطر مدين"},
    creditLine{u" رديف بستانكار ", u", credit line", u"، سطر دائن"},
    allCorrect{u"صحت اطلاعات ثبت شده تائيد مي گردد", u"No cheque was entered twice", u"لا يوجد شيك مكرر"};

void run(const QString& statement) {
    DmHesab().connection().run(statement);
}

// The condition names its columns without a table, so it fits a query whose outer part reads
// Documents alone. A join with a second table that has SanadYear or NotUse must write it out with
// a prefix, as findForeignChanges does. A NotUse of NULL counts as in use.
QString linesInUse() {
    return sql("SanadYear=%n And IsNull(NotUse,'')<>'1'", session().ActiveYear);
}

// The findings are saved before the window opens, so they are kept whatever the user does there.
void keepAndShow(const QStringList& findings) {
    saveFindings(findings);
    showFindings(title, findings);
}

// Voucher lines whose form is gone get the form that posted the newest line of their kind. All others keep their form,
// since several forms write sales, and not each can show everything that another has stored. Lines of the cheque
// register have no form. The groups 4, 7, 18 and 19 are of shops' own forms.
void repairSourceForms() {
    // Each condition is put unchanged into both statements below, so the form is looked up among
    // the same kind of lines that it is then given to. Neither statement names a year.
    for (const char* kind : {"AType=1 And SType=2", "AType=2 And SType=6", "AType=1 And SType=3",
                             "AType=18 And SType=5", "AType=1 And SType=4", "AType=2 And SType=7", "SType=18",
                             "SType=19", "AType=9", "AType=10", "AType=11", "AType=12"}) {
        const int form =
            companyRecords(
                sql("Select Top 1 ObjectNum From Documents Where %c Order By SanadDate Desc,DocCode Desc", kind))
                .integer(u"ObjectNum");
        // With 0 there is no form to hand on, and the lines of this kind stay as they are.
        if (form == 0) continue;
        // The list of forms lies in the local database, hence the catalog name before the table. A
        // missing ObjectNum counts as 0 and is replaced too, unless a form has that number. The
        // test on IDCheck leaves out the lines of the cheque register.
        run(sql(
            "Update Documents Set ObjectNum=%n Where %c And IsNull(IDCheck,0)=0 And IsNull(ObjectNum,0) Not In (Select "
            "ObjectID From %i.dbo.Objects)",
            form, kind, DmLocal().connection().catalog()));
    }
}

// A voucher number for stray lines, far above the others, so that the user notices them.
int numberForStrayLines() {
    // The highest number is taken from the headers, not from the lines.
    const int last =
        companyRecords(sql("Select Max(SanadNum) As Number From Sanads Where SanadYear=%n", session().ActiveYear))
            .integer(u"Number");
    // With 352 as the last number the result is 10000; with 10000, left by an earlier run, it is
    // 10001. So stray lines of two runs don't end up in one voucher once the first has its header.
    return std::max(10000, last + 1);
}

// Deletes repeated headers of a voucher. The final header stays, else the first header, which windows read. A store's
// header beside the ledger's is no repetition.
void dropRepeatedHeaders() {
    // A header goes when another one of the same year, number and store beats it, by a higher
    // SanadKind or, at equal kinds, by a lower SanadId. Of the headers 5 (kind 1), 7 (kind 3) and
    // 9 (kind 3), 7 stays: it beats 5 by kind and 9 by its id. NULL and empty store codes count as
    // the same store, and a NULL kind as 0.
    run(sql(
        "Delete From Sanads Where SanadYear=%n And Exists (Select t.SanadId From Sanads t Where "
        "t.SanadYear=Sanads.SanadYear And t.SanadNum=Sanads.SanadNum And "
        "IsNull(t.AnbarColCode,'')=IsNull(Sanads.AnbarColCode,'') And (IsNull(t.SanadKind,0)>IsNull(Sanads.SanadKind,0) "
        "Or IsNull(t.SanadKind,0)=IsNull(Sanads.SanadKind,0) And t.SanadId<Sanads.SanadId))",
        session().ActiveYear));
}

// A header follows most of its lines, but to no day that isn't in the year; those of its own store count first. Final
// vouchers, and others that this user may not change, keep their date and are named.
QStringList repairDates() {
    // Gives 0 for a line of the header's own store and 1 for any other, so ascending order puts
    // the own lines first. The query needs the expression in Group By as well, since SQL Server
    // sorts a grouped query by grouped or aggregated values.
    const QString year = session().ActiveYear,
                  ofOthers = "Case When IsNull(d.AnbarColCode,'')=IsNull(h.AnbarColCode,'') Then 0 Else 1 End";
    // Read once before the loop, which then just looks each header up. The kind 3 is tested apart
    // from the user's rights, so a final voucher is closed to everybody here.
    const QStringList closed = companyQuery().ExecSQL(
        sql("Select SanadId From Sanads Where SanadYear=%n And (SanadKind=3 Or %c)", year, ofClosedHeaders()),
        "SanadId");
    // One row for each header and line date, with own and other stores' lines counted apart.
    // Within a header the best candidate comes first: own store, then most lines, then the date
    // that the header already has, then the earliest date. With three lines on the 7th and two on
    // the 5th the 7th leads; with two on each, a header of the 5th keeps its date. Dates that
    // aren't ten characters long don't vote.
    TZyQuery days = companyRecords(
        sql("Select h.SanadId,h.SanadNum,h.SanadDate,d.SanadDate As LineDate From Sanads h Join Documents d On "
            "d.SanadYear=h.SanadYear And d.SanadNum=h.SanadNum Where h.SanadYear=%n And Len(d.SanadDate)=10 And "
            "IsNull(d.NotUse,'')<>'1' Group By h.SanadId,h.SanadNum,h.SanadDate,d.SanadDate,%c Order By h.SanadNum,"
            "h.SanadId,%c,Count(*) Desc,Case When d.SanadDate=h.SanadDate Then 0 Else 1 End,d.SanadDate",
            year, ofOthers, ofOthers));
    QStringList findings;
    // The variable last holds the header that was settled most recently. It works because the
    // query keeps the rows of a header together.
    for (QString last; !days.atEnd(); days.next()) {
        const QString header = days.text(u"SanadId"), stored = days.text(u"SanadDate"), date = days.text(u"LineDate");
        // A header is settled by its first acceptable row. If the commonest date is invalid or
        // outside the year, last isn't set yet, so the next row of the same header gets its
        // chance. The date that is already stored passes without this test, since keeping it
        // changes nothing.
        if (last == header || (stored != date && !(IsValidDateText(date) && isInFiscalYear(date)))) continue;
        last = header;
        if (stored == date) continue;
        // A closed header is reported once with its stored date and the one its lines suggest; it
        // counts as settled, so no further candidate is tried.
        if (closed.contains(header))
            findings << keptDate.text().arg(days.text(u"SanadNum"), stored, date);
        else
            run(sql("Update Sanads Set SanadDate=%s Where SanadId=%n", date, header));
    }
    return findings;
}

// Repeated headers go first, so that repairDates neither moves nor reports a header that is about
// to be deleted.
QStringList repairHeaders() {
    dropRepeatedHeaders();
    const QStringList findings = repairDates();
    repairSourceForms();
    // Lines with the number 0 or none are gathered in one voucher on the working date. It has no
    // header at this point; findInvalidCodes finds it without one in the third step, creates it
    // and reports it.
    run(sql("Update Documents Set SanadNum=%n,SanadDate=%s Where SanadYear=%n And IsNull(SanadNum,0)=0",
            numberForStrayLines(), session().WorkingDate, session().ActiveYear));
    // SanadYearC and SanadNumC are text copies of the year and the number. They must be renewed
    // after the stray lines got their number, or those would keep a stale copy. The comparison
    // limits the update to rows that differ.
    for (const char* table : {"Sanads", "Documents"})
        run(
            sql("Update %i Set SanadYearC=SanadYear,SanadNumC=SanadNum Where IsNull(SanadYearC,'')<>Cast(SanadYear As "
                "nvarchar(20)) Or IsNull(SanadNumC,'')<>Cast(SanadNum As nvarchar(20))",
                table));
    return findings;
}

QStringList findDoubleLines() {
    QStringList findings;
    // The voucher is listed as often as the query's count says: a Lines of 3 adds the same finding
    // three times.
    for (TZyQuery twins = repeatedLines(linesInUse()); !twins.atEnd(); twins.next())
        findings << QStringList(twins.integer(u"Lines"), doubleLine.text().arg(twins.text(u"SanadNum")));
    return findings;
}

QStringList findInvalidCodes() {
    QStringList findings;
    // Either name may hold the mark, and leading blanks don't hide it. A voucher is listed once
    // for each such line.
    for (TZyQuery lines =
             companyRecords(sql("Select SanadNum From Documents Where %c And 'noname' In (LTrim(SubjectName),"
                                "LTrim(SubjectFreeName)) Order By SanadNum",
                                linesInUse()));
         !lines.atEnd(); lines.next())
        findings << invalidCode.text().arg(lines.text(0));
    const QString year = session().ActiveYear;
    // Finds numbers that have lines but no header. IsNull in the inner query matters: a single
    // NULL among the header numbers would make Not In true for no line at all, and nothing would
    // be found. Retired lines count here too, because they also belong to a voucher.
    for (TZyQuery lost = companyRecords(
             sql("Select SanadNum,Min(SanadDate) From Documents Where SanadYear=%n And SanadNum Not In "
                 "(Select IsNull(SanadNum,0) From Sanads Where SanadYear=%n) Group By SanadNum Order By 1",
                 year, year));
         !lost.atEnd(); lost.next()) {
        // The earliest date of the lines becomes the header's date. The text copies of year and
        // number are written here as well, since the step that renews them has already run.
        run(sql(
            "Insert Into Sanads(SanadYear,SanadNum,SanadDate,SanadYearC,SanadNumC,SanadState) Values(%n,%n,%s,%s,%s,'SAVE')",
            year, lost.text(0), lost.text(1), year, lost.text(0)));
        findings << headerRebuilt.text().arg(lost.text(0));
    }
    return findings;
}

// Finds voucher lines that another program has written. Their notes hold symbols that nobody types, or they contradict
// the history of former states: older than their copy there, or another amount with the same stamp.
QStringList findForeignChanges() {
    // Static, so the string is set up once and not for each line's note.
    static const QString symbols = QStringLiteral("☺☻♥♦♣♠•◘○◙♂♀♪♫☼►◄↕‼¶§↨↑↓→←∟↔▲▼");
    QStringList findings;
    for (TZyQuery lines =
             companyRecords(sql("Select SanadNum,DocNote From Documents Where %c Order By SanadNum", linesInUse()));
         !lines.atEnd(); lines.next()) {
        if (std::ranges::any_of(lines.text(1), [](QChar letter) { return symbols.contains(letter); }))
            findings << messageText(messages::faultInVoucher) + lines.text(0);
    }
    // A line is compared with its copies under the same DocCode, year and number. Stamps are date
    // and time joined as text, so they sort correctly as long as both have a fixed width. A line
    // without a stamp counts as older than any stamped copy. At equal stamps and notes, a
    // different debit or credit is enough. Distinct keeps a line with several such copies from
    // being listed several times.
    for (
        TZyQuery lines = companyRecords(sql(
            "Select Distinct d.SanadNum,d.DocCode From %c h Join Documents d On d.DocCode=h.DocCode Where "
            "d.SanadYear=%n And h.SanadYear=d.SanadYear And h.SanadNum=d.SanadNum And IsNull(d.NotUse,'')<>'1' And "
            "(IsNull(d.SaveDate,'')+IsNull(d.SaveTime,'')<h.SaveDate+h.SaveTime Or (d.SaveDate=h.SaveDate And "
            "d.SaveTime=h.SaveTime And d.DocNote=h.DocNote And (d.Bedehkar<>h.Bedehkar Or d.Bestankar<>h.Bestankar))) Order By 1",
            historyTable(), session().ActiveYear));
        !lines.atEnd(); lines.next())
        findings << messageText(messages::faultInVoucher) + lines.text(0);
    return findings;
}

void checkVouchers(Call& call) {
    if (!mayChange(call, Right::Edit)) return;
    // The order matters. Step 3 relies on the numbers that step 1 gives to stray lines, and step 4
    // joins on numbers, so it has to see the repaired ones.
    const std::pair<Phrase, QStringList (*)()> steps[] = {
        {{u"گام ۱: تاریخ و شماره اسناد", u"Step 1 : Date Match , ObjectId Set", u"الخطوة 1: تواريخ القيود وأرقامها"},
         repairHeaders},
        {{u"گام ۲: سطرهای تکراری", u"Step 2 : Double Artickl", u"الخطوة 2: الأسطر المكررة"}, findDoubleLines},
        {{u"گام ۳: کدهای نامعتبر و تاریخ اسناد", u"Step 3 : InValid Codes , Document Date ",
          u"الخطوة 3: الرموز غير الصالحة وتواريخ القيود"},
         findInvalidCodes},
        {{u"گام ۴: اسناد نامعتبر", u"Step 4 : Invalid Documents", u"الخطوة 4: القيود غير الصالحة"},
         findForeignChanges}};
    QStringList findings;
    for (const auto& [caption, step] : steps) {
        ShowInfoBox(caption);
        const WaitBoxGuard wait(1);
        // Opened after the step's caption and committed before the next one, so no transaction
        // stays open while a box or the findings window is on show. What one step has committed
        // remains when a later step fails.
        sqlserver::Transaction transaction(DmHesab().connection());
        findings << step();
        transaction.commit();
    }
    findings.isEmpty() ? ShowInfoBox(messageText(messages::done)) : keepAndShow(findings);
}

// What sets received and issued cheques apart. The member identity is appended to the select list
// as it stands, so it is empty or starts with a comma. The member finding is a reference and needs
// a phrase that outlives the call, like the constants above.
struct ChequeKind {
    QString lines;
    const char *order, *identity;
    const Phrase& finding;
};

void findRepeatedCheques(const ChequeKind& kind, QStringList& findings) {
    // Every selected column after SanadNum becomes part of the key below, so a column added here
    // also makes the comparison stricter.
    TZyQuery lines =
        companyRecords(sql("Select SanadNum,Bedehkar,Bestankar,F8,F4,F10,F12,F15%c From Documents Where %c And %c "
                           "Order By %c,SanadDate,SanadNum,SanadOrder",
                           kind.identity, linesInUse(), kind.lines, kind.order));
    QSet<QString> seen;
    for (; !lines.atEnd(); lines.next()) {
        if (lines.text(u"F8").trimmed().isEmpty()) continue;  // the line of the party, which names no cheque
        const bool isDebit = lines.number(u"Bedehkar") != 0;
        QStringList key;
        // Starts at 1 to skip the voucher number; otherwise a cheque entered again in another
        // voucher would go unnoticed. Debit and credit are in the key, so the same cheque booked
        // once on each side is no repetition.
        for (int field = 1; field < lines.fieldCount(); ++field) key << lines.text(field).trimmed();
        // The line break between the fields keeps 1 and 23 apart from 12 and 3. The first line of
        // a cheque isn't reported, just its repetitions: three equal lines give two findings. The
        // order of the query makes the earliest date the first.
        if (seen.contains(key.join(u'\n')))
            findings << QStringLiteral("%1- ").arg(findings.size() + 1) +
                            kind.finding.text().arg(lines.text(0), lines.text(u"F8").trimmed()) +
                            (isDebit ? debitLine : creditLine).text();
        seen << key.join(u'\n');
    }
}

void checkCheques(Call&) {
    QStringList findings;
    // Both kinds write to one list, and the numbering follows its size: after two findings on
    // received cheques, the first issued one is number 3.
    findRepeatedCheques(
        {sql("SType=%n And AType=%n", receivedChequeGroup, receiptKind), "F4,F8,F9,F10", ",F7,F9", receivedTwice},
        findings);
    findRepeatedCheques(
        {sql("SType=%n And AType=%n", issuedChequeGroup, issuedChequeKind), "F4,F10,F8", "", issuedTwice}, findings);
    findings.isEmpty() ? ShowInfoBox(allCorrect) : showFindings(title, findings);
}

void repairLinksAndNames() {
    const WaitBoxGuard wait(1);
    sqlserver::Transaction transaction(DmHesab().connection());
    // And binds before Or, so there are three separate reasons to delete a link: its parent is
    // neither an account nor an item, or its code is missing from SubjectFree for Tafsil, or from
    // SubjectFree2 for Tafsil2. An item counts as a parent just for links of other types.
    run("Delete From Link Where Not Exists(Select SubjectCode From Subject Where SubjectCode=Link.Parent) "
        "And Not Exists(Select MaterialCode From Material Where MaterialCode=Link.Parent And Link.[Type] Not In ('Tafsil','Tafsil2')) "
        "Or [Type]='Tafsil' And Not Exists(Select ParentCode From SubjectFree Where SubjectFreeCode=Link.Code) "
        "Or [Type]='Tafsil2' And Not Exists(Select ParentCode From SubjectFree2 Where SubjectFree2Code=Link.Code)");
    // The table's name is also the stem of its columns, so one argument fills every %1, as in
    // SubjectCode and SubjectName. Accounts without a parent are left out, and lines whose name
    // already agrees aren't written. No year is named, so lines of other years are renewed too.
    for (const char* table : {"Subject", "SubjectFree", "SubjectFree2"})
        run(QStringLiteral("Update d Set %1Name=a.%1Name From Documents d Join %1 a On a.%1Code=d.%1Code Where "
                           "IsNull(a.ParentCode,'') Not In ('','0') And IsNull(d.%1Name,'')<>a.%1Name")
                .arg(table));
    transaction.commit();
}

void checkLinks(Call& call) {
    if (!mayChange(call, Right::Edit)) return;
    // Commits its repairs before the query below runs, so they stay even if accounts turn out to
    // be missing.
    repairLinksAndNames();
    QStringList findings;
    // An undefined account can't be derived from anything, so it is just listed, once for each
    // line that uses it.
    for (TZyQuery lines =
             companyRecords(sql("Select SubjectCode,SanadNum From Documents d Where %c And Not Exists(Select "
                                "SubjectCode From Subject s Where s.SubjectCode=d.SubjectCode) Order By SanadNum",
                                linesInUse()));
         !lines.atEnd(); lines.next())
        findings << unknownAccount.text().arg(lines.text(0), lines.text(1));
    findings.isEmpty() ? ShowInfoBox(messageText(messages::done)) : keepAndShow(findings);
}

}  // namespace

// Without extern a const object would be visible in this file alone, and no other could link to
// the table.
extern const Commands bookCheckFunctions = {
    {"Control", In::Library, "",
     "Repairs the vouchers' dates and headers; lists double lines, invalid codes and changes made from outside",
     checkVouchers},
    {"ControlMadarek", In::Library, "", "Lists the cheques that were entered twice this year", checkCheques},
    {"ControlLink", In::Library, "",
     "Drops links to missing accounts, renews the names in voucher lines and lists lines without an account",
     checkLinks},
    {"ControlFactorBaSanad", In::Library, "kind-kind…",
     "Lists unbalanced vouchers, repeated lines, and invoices and vouchers that disagree",
     [](Call& call) { checkInvoices(call.p1, CheckScope::VouchersToo); }},
    {"ControlFactorBaSanadSP", In::Library, "kind-kind…",
     "Lists invoices that disagree with their rows or their vouchers", [](Call& call) { checkInvoices(call.p1); }},
};
