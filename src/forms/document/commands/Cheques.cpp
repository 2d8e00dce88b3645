// Commands for documents of cheques. They find the bank of a cheque, and ask whether it goes back to the right person,
// was entered before or has moved on.
#include "actions/Command.h"
#include "actions/engines/accounts/AccountFacts.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "catalog/BookLanguage.h"
#include "catalog/DocumentKinds.h"
#include "catalog/PaperFields.h"
#include "dialogs/ChoiceWindow.h"
#include "forms/document/commands/LookUps.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase ofOtherBank{u"چک «%1» از بانک «%2» است و در برگه «%3» نمی‌آید.",
                             u"Cheque \"%1\" is of the bank \"%2\" and can't stand in a document of \"%3\".",
                             u"الشيك «%1» من البنك «%2» ولا يدخل في مستند «%3»."},
    bankOfCheque{u"این چک از بانک «%1» است", u"This cheque is of the bank \"%1\"", u"هذا الشيك من البنك «%1»"},
    ofOtherPayer{u"چک «%1» را «%2» داده است.\rآیا به «%3» پس داده شود؟",
                 u"Cheque \"%1\" came from \"%2\".\rGive it back to \"%3\"?",
                 u"الشيك «%1» من «%2».\rهل يعاد إلى «%3»؟"},
    enteredTwice{
        u"چک «%1» با همین سررسید، بانک و مبلغ برای «%2» ثبت شده است.\rآیا چک دیگری است؟",
        u"A cheque \"%1\" of \"%2\" with this due date, bank and amount is entered already.\rIs this another one?",
        u"الشيك «%1» باسم «%2» بهذا الاستحقاق والبنك والمبلغ مسجل من قبل.\rهل هذا شيك آخر؟"},
    movedLater{
        u"چک «%1» را برگه‌ای با تاریخ بعدی، %2، جابه‌جا کرده است:\r%3\rآیا چک اکنون نزد «%4» است؟\rبا «خیر» ابتدا چک را از آن "
        u"برگه حذف و سپس هر دو را به ترتیب تاریخ وارد کنید.",
        u"A document of a later day, %2, has moved cheque \"%1\" already:\r%3\rIs the cheque now at \"%4\"?\rIf No, "
        u"delete it there first, and then enter both in the order of their days.",
        u"نقل مستند بتاريخ لاحق، %2، الشيك «%1» من قبل:\r%3\rهل الشيك الآن لدى «%4»؟\rإن كان الجواب «لا» فاحذفه من ذلك المستند "
        u"أولا ثم أدخل الاثنين حسب ترتيب تاريخهما."},
    whosePayment{u"بابت چک برگشتی کیست؟", u"For whose bounced cheque?", u"عن أي شيك مرتجع؟"},
    notKnownYet{u"هنوز معلوم نیست", u"Not known yet", u"غير معروف بعد"}, drawerTitle{u"صاحب چک", u"Drawer", u"الساحب"};
const QStringList looks{onCheque::number, onCheque::due, onCheque::bank, onCheque::bankAccount};

struct ChequeRow {
    GridTable& grid;
    int row;
    QString operator[](QStringView field) const { return Column::byField(grid, field).text(row); }
    QString number() const { return (*this)[onCheque::number]; }
    QString drawer() const { return (*this)[onCheque::drawer]; }
    Amount price() const { return Column::byField(grid, u"Price").amount(row); }
};

// SQL condition for a stored row `r` with the cheque's amount, and with the cheque's texts in `fields`.
QString agreesWith(const ChequeRow& cheque, const QStringList& fields) {
    QString same = sql("Abs(IsNull(r.Price,0)-%n)<1", cheque.price().toDouble());
    for (const QString& field : fields)
        same +=
            cheque[field].isEmpty() ? sql(" And IsNull(r.%i,'')=''", field) : sql(" And r.%i=%s", field, cheque[field]);
    return same;
}

// Whether the document on show was saved with this cheque, and for the account that the header has now.
bool isStored(const DocumentCall& call, const ChequeRow& cheque, const QStringList& fields) {
    const qint64 id = CleanTextToInt64(call.header(u"FactorId"));
    if (id == 0) return false;
    return companyQuery().ExecSQL(sql("Select r.FacCode From FactorRow r Join Factor f On f.FactorId=r.FactorId "
                                      "Where f.FactorId=%n And f.SubjectCode=%s And %c",
                                      id, call.header(u"SubjectCode"), agreesWith(cheque, fields))) > 0;
}

QString nameOf(const QString& account) {
    return codeTableValue("Subject", "SubjectName", account).trimmed();
}

bool isBank(const QString& account, const QString& ofCheques) {
    return companyQuery().ExecSQL(
               sql("Select SubjectCode From Subject Where SubjectCode=%s And %c", account, banks(ofCheques))) > 0;
}

// Bank of a cheque: that of the account in its row, or for a saved cheque the header's. "": the account is no bank's. A
// bank's cheques are booked on the bank itself or on an account that it has for them.
QString bankOf(const DocumentCall& call, const ChequeRow& cheque) {
    const QString account = cheque[call.p1];
    if (account.isEmpty()) return {};
    QString bank =
        companyRecords(sql("Select SubjectCode From Subject Where %i=%s", call.p2, account)).text(0).trimmed();
    if (bank.isEmpty() && isBank(account, call.p2)) bank = account;
    // A saved cheque was booked with the header's bank and stays with it, even if its account is another bank's by now.
    return !bank.isEmpty() && isStored(call, cheque, {onCheque::number, call.p1}) ? call.header(u"SubjectCode") : bank;
}

// Whether the bank of the cheques may replace the header's account: only if that account is empty, the field's default
// or a bank. If the header names a supplier or the till, the cheques came back or were paid in cash, and may be of
// several banks.
bool isPaidByBank(const DocumentCall& call) {
    const QString account = call.header(u"SubjectCode");
    const TZyColumn* field = call.form.MasterColumn.ColumnByField(u"SubjectCode");
    return account.isEmpty() || (field && account == ResolvePlaceholder(field->Default).trimmed()) ||
           isBank(account, call.p2);
}

void takeBankOfCheques(DocumentCall& call) {
    if (call.p2.isEmpty() || !isPaidByBank(call)) return;
    QString bank;
    for (const int row : call.grid().dataRows()) {
        const ChequeRow cheque{call.grid(), row};
        const QString own = bankOf(call, cheque);
        if (own.isEmpty() || own == bank) continue;
        if (bank.isEmpty()) {
            bank = own;
            continue;
        }
        const QString refusal = ofOtherBank.text().arg(cheque.number(), nameOf(own), nameOf(bank));
        if (call.p3 != u"drop") return refuse(call, {refusal, call.p1, row});
        warn(call, refusal);
        return call.grid().DelRow(row);
    }
    if (bank.isEmpty() || bank == call.header(u"SubjectCode")) return;
    call.setHeader(u"SubjectCode", bank);
    call.run("SrchSubjectCode");
    ShowAlert(bankOfCheque.text().arg(call.header(u"SubjectName")));
}

void takeOnlyBank(Call& call) {
    if (!call.value(call.p1).trimmed().isEmpty()) return;
    const TZyQuery accounts = companyRecords(sql("Select Distinct %i From Subject Where %i<>''", call.p3, call.p3));
    if (accounts.recordCount() != 1) return;
    call.setValue(call.p1, accounts.text(0).trimmed());
    call.setValue(call.p2, nameOf(accounts.text(0).trimmed()));
}

// Replaces a bank in the rows by the account on which the bank's cheques are booked. A bank that the row was stored
// with isn't replaced.
void takeAccountsOfCheques(DocumentCall& call) {
    for (const int row : call.grid().dataRows()) {
        const ChequeRow cheque{call.grid(), row};
        const QString bank = cheque[call.p1], account = codeTableValue("Subject", call.p3, bank).trimmed();
        if (bank.isEmpty() || account.isEmpty() ||
            companyQuery().ExecSQL(
                sql("Select FacCode From FactorRow Where FacCode=%n And %i=%s", cheque[u"FacCode"], call.p1, bank)) > 0)
            continue;
        Column::byField(call.grid(), call.p1).set(row, account);
        Column::byField(call.grid(), call.p2).set(row, nameOf(account));
    }
}

void askOtherPayer(DocumentCall& call) {
    const QString party = call.header(u"SubjectCode");
    for (const int row : call.grid().dataRows()) {
        const ChequeRow cheque{call.grid(), row};
        const QString payer = cheque.drawer();
        if (payer.isEmpty() || payer == party || isStored(call, cheque, looks + QStringList{onCheque::drawer}))
            continue;
        if (!confirm(ofOtherPayer.text().arg(cheque.number(), nameOf(payer), call.header(u"SubjectName"))))
            return call.stop();
    }
}

// Number of voucher lines with this cheque and the header's party in other documents, under the condition `kind`. F7 to
// F10 have the cheque's bank, number, account and due date, and F4 the party.
int linesOf(const DocumentCall& call, const ChequeRow& cheque, const QString& kind) {
    const qint64 own = CleanTextToInt64(call.header(u"RasidNum"));
    return companyQuery().ExecSQL(sql(
        "Select DocCode From Documents Where SanadYear=%n And SType=%n And (%c) And IsNull(NotUse,'')<>'1' And F8=%s "
        "And IsNull(F10,'')=%s And IsNull(F7,'')=%s And IsNull(F9,'')=%s And F4=%s And "
        "Abs(IsNull(Bedehkar,0)+IsNull(Bestankar,0)-%n)<1 And IsNull(RasidNum,0)<>%n",
        session().ActiveYear, call.form.SType, kind, cheque.number(), cheque[onCheque::due], cheque[onCheque::bank],
        cheque[onCheque::bankAccount], call.header(u"SubjectCode"), cheque.price().toDouble(), own == 0 ? -1 : own));
}

bool repeatsEarlierRow(const ChequeRow& cheque, const QStringList& fields) {
    for (int row = 1; row < cheque.row; ++row) {
        const ChequeRow other{cheque.grid, row};
        const auto agrees = [&](const QString& field) { return other[field] == cheque[field]; };
        if (other.price() == cheque.price() && std::ranges::all_of(fields, agrees)) return true;
    }
    return false;
}

// Asks whether a cheque that was entered before is another one. A cheque that was given back may come again without a
// question.
void askEnteredTwice(DocumentCall& call) {
    const QStringList fields = call.p1.isEmpty() ? looks : looks + QStringList{call.p1};
    const QString returned = sql("AType=%n", chequeBackKind);
    for (const int row : call.grid().dataRows()) {
        const ChequeRow cheque{call.grid(), row};
        const QString ofBank = call.p1.isEmpty() ? "1=1" : sql("SubjectCode=%s", cheque[call.p1]);
        const QString entered = sql("(AType=%n Or AvalDoreh='44') And %c", call.form.AType, ofBank);
        if (cheque.number().isEmpty() || isStored(call, cheque, fields)) continue;
        if (!repeatsEarlierRow(cheque, fields) && linesOf(call, cheque, entered) <= linesOf(call, cheque, returned))
            continue;
        if (!confirm(enteredTwice.text().arg(cheque.number(), call.header(u"SubjectName")))) {
            call.window.focusCell(onCheque::number, row);
            return call.stop();
        }
    }
}

// Asks before a paper moves a cheque that a paper of a later day has moved already: the paper that is entered last
// decides where the cheque is. Cheques that the stored paper has already aren't asked about.
void askMovedLater(DocumentCall& call) {
    for (const int row : call.grid().dataRows()) {
        const ChequeRow cheque{call.grid(), row};
        if (cheque.number().isEmpty()) continue;
        const TZyQuery later = companyRecords(sql(
            "Select Top 1 f.FactorDate,%c+' '+Cast(f.FactorNum As nvarchar(20))+' - '+IsNull(f.SubjectName,'') "
            "From FactorRow r Join Factor f On f.FactorId=r.FactorId Where r.SanadYear=%n And r.SType=%n "
            "And r.AType Not In (%n,%n,%n) And f.FactorDate>%s And %c And Not Exists (Select o.FacCode From FactorRow o "
            "Where o.FactorId=%n And o.FC16=r.FC16) Order By f.FactorId Desc",
            kindWordOf("f"), session().ActiveYear, call.form.SType, receiptKind, openingKind, issuedChequeKind,
            call.header(u"FactorDate"), agreesWith(cheque, looks + QStringList{onCheque::drawer}),
            CleanTextToInt64(call.header(u"FactorId"))));
        if (later.atEnd() ||
            confirm(movedLater.text().arg(cheque.number(), later.text(0), later.text(1), call.header(u"SubjectName"))))
            continue;
        call.window.focusCell(onCheque::number, row);
        return call.stop();
    }
}

// Who still owes a bounced cheque, this document left aside: codes, and names beside them. `isWhole`: the amount is
// that of one of these cheques.
struct BouncedDrawers {
    QStringList codes, names;
    bool isWhole = false;
};

BouncedDrawers bouncedDrawers(const DocumentCall& call, const Amount& paid) {
    BouncedDrawers drawers;
    TZyQuery owed = companyRecords(sql(
        "Select b.SubjectCode,Max(s.SubjectName),Sum(Case When Abs(b.Bounced)=%n Then b.Bounced Else 0 End) From "
        "BouncedCheques b Left Join Subject s On s.SubjectCode=b.SubjectCode Where b.SanadYear=%n And b.SubjectCode>'' "
        "And b.DocCode Not In (Select DocCode From Documents Where SanadYear=%n And RasidNum=%n And RasidNum>0) "
        "Group By b.SubjectCode Having Sum(b.Bounced)>0 Order By Min(b.Due)",
        paid.toDouble(), session().ActiveYear, session().ActiveYear, CleanTextToInt64(call.header(u"RasidNum"))));
    for (; !owed.atEnd(); owed.next()) {
        drawers.codes << owed.text(0).trimmed();
        drawers.names << owed.text(1).trimmed();
        drawers.isWhole |= amountOrZero(owed.text(2)) > Amount();
    }
    return drawers;
}

// Money from the account of bounced cheques names nobody. Lists find out whose it is by its amount; of another amount,
// such as a part, the rows keep it: that of the only one who owes such a cheque, or of whom the user names.
void askWhoseCheque(DocumentCall& call) {
    const Column drawer = Column::byField(call.grid(), call.p1), amount = Column::byField(call.grid(), call.p2);
    std::vector<int> rows;
    for (const int row : call.grid().dataRows()) rows.push_back(row);
    QString named;
    if (call.header(u"SubjectCode") == placeholderNamed(u"AsnadB").trimmed() && !rows.empty()) {
        const BouncedDrawers owing = bouncedDrawers(call, amount.amount(rows.front()));
        const bool isClear = owing.codes.isEmpty() || (owing.isWhole && rows.size() == 1);
        if (!isClear) named = owing.codes.front();
        if (!isClear && owing.codes.size() > 1) {
            ChoiceWindow window(whosePayment, QStringLiteral("list-ul"), {{drawerTitle, 400}}, call.window.widget());
            QList<QStringList> lines{{notKnownYet}};
            for (const QString& name : owing.names) lines << QStringList{name};
            window.setRows(lines);
            window.setCurrent(int(owing.codes.indexOf(drawer.text(rows.front()))) + 1);
            window.guard();
            if (window.exec() != QDialog::Accepted) return call.stop();
            named = owing.codes.value(window.current() - 1);
        }
    }
    for (const int row : rows) drawer.set(row, named);
}

}  // namespace

extern const Commands documentChequeCommands = {
    {"BankOfCheques", In::Documents, "column of the cheques' account; that of the banks in Subject; drop",
     "The header's account becomes the bank of the cheques if it is the preset one or a bank. One of a second bank is "
     "refused; with \"drop\" its row goes",
     takeBankOfCheques},
    {"AccountOfCheques", In::Documents, "column; column of its name; that of the banks in Subject",
     "A bank in the rows gives way to the account that it has for its cheques; stored rows keep theirs",
     takeAccountsOfCheques},
    {"OnlyBank", In::Documents, "column; column of its name; that of the banks in Subject",
     "An empty cell takes the account that the only bank has for its cheques; with several banks it stays empty",
     takeOnlyBank},
    {"AskOtherPayer", In::Documents, "", "Asks before a cheque goes back to another account than it came from",
     askOtherPayer},
    {"AskEnteredTwice", In::Documents, "column of the bank's account",
     "Asks whether a cheque is another one when number, due date, bank, account and amount were entered before",
     askEnteredTwice},
    {"AskMovedLater", In::Documents, "",
     "Asks whether a cheque that a paper of a later day has moved already is now where this one takes it",
     askMovedLater},
    {"AskWhoseCheque", In::Documents, "column of the drawer; column of the amount",
     "Names whose bounced cheque is paid by money from the account of these, when none has its amount; of several people who "
     "owe one the user chooses",
     askWhoseCheque},
};
