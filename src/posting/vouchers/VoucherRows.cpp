/*
 * Voucher lines go through two stages here. completeVoucherRow() fills a record in place and
 * returns a verdict with notices; InsertDocument() later writes the record without looking at that
 * verdict, so the caller has to. What differs between the company's books and the second database
 * is gathered in RowRules, which the helpers receive or look up by target. The currency columns
 * rest on the session's list of currencies, filled by loadCurrencyNames(): a name's place in it is
 * the number of its column, both for single lines and in the SQL of currencyColumnsOfLines(), so
 * the two must number alike.
 */
#include "posting/vouchers/VoucherRows.h"

#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "posting/PostingOptions.h"
#include "posting/RecordItems.h"
#include "posting/StatementMirror.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QTime>

#include <algorithm>

namespace {

const QString bedehkar = QStringLiteral("Bedehkar");
const QString bestankar = QStringLiteral("Bestankar");
const QString rowKey = QStringLiteral("DocCode");

constexpr Phrase unknownAccount{u"خطا در ذخیره سازی سند، کد حساب وارد شده نامعتبر می باشد.",
                                u"The voucher names an account that doesn't exist.",
                                u"خطأ في حفظ القيد: رمز الحساب غير صالح."},
    unknownCurrency{u"هشدار خطرناک - ارز مربوطه در سند ذخیره نشد",
                    u"Warning: the currency was not stored in the voucher", u"تحذير: لم تحفظ العملة في القيد"},
    documentNotNamed{u"اشکال در ذخیره سازی", u"Could not be saved", u"تعذر الحفظ"};
const Phrase noAccount{u"حساب مشخص نیست", u"the account is missing", u"الحساب غير محدد"};
const Phrase noNumber{u"شرح سند شماره برگه %1 را ندارد", u"the description lacks the document's number %1",
                      u"لا يرد رقم المستند %1 في البيان"};
const Phrase noDescription{u"شرح سند مشخص نیست", u"the description is missing", u"البيان غير محدد"};

// Rules for voucher lines, which differ between the company's books and the second database.
struct RowRules {
    bool sharedStamp;        // all lines of a posting carry the same time
    int shortestCode;        // digits of the shortest code that is looked up among the accounts
    bool changesSides;       // amounts below 0 change from debit to credit, or back
    bool byKind;             // kind 14 doesn't fill the column MablaghG, and kind 114 doesn't fill Mablagh
    bool points;             // lines without amounts count if they carry a customer's points
    bool needsDocument;      // checks for the fields AType, MadrakNo and DocNote, and for a sale's number in DocNote
    QStringList noCurrency;  // accounts for whose lines an unknown currency isn't reported
};

const RowRules& rulesOf(RowTarget target) {
    // The values stand in the order of the fields of RowRules. Four of them are bool in a row, so
    // a field that is moved or inserted there shifts the meanings here and still compiles.
    static const RowRules company{true, 3, true, true, true, true, {QStringLiteral("610"), QStringLiteral("620")}};
    static const RowRules second{
        false, 0, false, false, false, false, {QStringLiteral("610"), QStringLiteral("114"), QStringLiteral("620")}};
    return target == RowTarget::Company ? company : second;
}

TZyQuery queryOf(RowTarget target) {
    return booksQuery(target != RowTarget::Company);
}

// A UserName that the record already has is kept, but the three SND fields are overwritten.
void addStamp(TDualList& record, const LineStamp& stamp) {
    addMissingItem(record, QStringLiteral("UserName"), session().CurrentUserFullName);
    setItem(record, QStringLiteral("SNDOpt"), stamp.user);
    setItem(record, QStringLiteral("SNDDate"), stamp.date);
    setItem(record, QStringLiteral("SNDTime"), stamp.time);
}

// Looks the name up only if the record has none. In the company's books a code such as "12" is too
// short to be looked up, so its name stays empty and completeVoucherRow() refuses the line; the
// second database looks up even an empty code.
void addAccountName(TDualList& record, RowTarget target, RowVerdict& verdict) {
    const RowRules& rules = rulesOf(target);
    const QString code = record.ByName(u"SubjectCode");
    if (!record.ByName(u"SubjectName").isEmpty() || code.length() < rules.shortestCode) return;
    TZyQuery account = queryOf(target);
    if (account.ExecSQL(sql(u"Select SubjectName From Subject Where SubjectCode=%s", code)) == 0)
        return verdict.notices.append(unknownAccount.text() + QStringLiteral(" , ") + code);
    // An account without a name still gets a text, because completeVoucherRow() takes an empty
    // SubjectName for a missing account.
    const QString name = account.text(u"SubjectName");
    setItem(record, QStringLiteral("SubjectName"), name.isEmpty() ? QStringLiteral("NoName") : name);
}

// A line's amount as one number: a credit above 0, a debit below.
Amount signedAmount(const TDualList& record, QStringView debit, QStringView credit) {
    // A credit other than 0 decides alone, and the debit counts only without one: debit 500 and
    // credit 0 give -500, credit 300 and debit 0 give 300.
    const Amount amount = amountOrZero(record.ByName(credit));
    return amount.isZero() ? -amountOrZero(record.ByName(debit)) : amount;
}

// One minus sign on either side is enough to exchange both, each with its sign reversed: debit
// -300 and credit 0 become debit 0 and credit 300. Both amounts are read before the first is
// stored, or the second would be taken from the new value.
void changeSides(TDualList& record) {
    if (!record.ByName(bedehkar).contains(u'-') && !record.ByName(bestankar).contains(u'-')) return;
    const Amount debit = amountOrZero(record.ByName(bedehkar)), credit = amountOrZero(record.ByName(bestankar));
    setItem(record, bestankar, (-debit).text(), ftInteger);
    setItem(record, bedehkar, (-credit).text(), ftInteger);
}

// Without `byKind` the kind stays empty and matches neither number, so both columns are filled.
void addSignedAmounts(TDualList& record, const QString& amount, bool byKind) {
    const QString kind = byKind ? record.ByName(u"AType").trimmed() : QString();
    if (kind != u"114") setItem(record, QStringLiteral("Mablagh"), amount, ftInteger);
    if (kind != u"14") setItem(record, QStringLiteral("MablaghG"), amount, ftInteger);
}

// Name of a currency for comparisons, with the Persian Yeh: some names are stored with the Arabic one.
QString currencyName(const QString& text) {
    return text.trimmed().replace(QChar(0x064A), QChar(0x06CC));
}

// Place in the list of currencies, from 1; 0: unknown. Lines without a currency ("") get the first free place.
int placeOfCurrency(const QString& currency) {
    // The stored names are normalized during the search, but `currency` is not: the caller must
    // pass it through currencyName() first. With two currencies in the list, a line without a
    // currency gets place 3.
    const auto& names = session().CurrencyNames;
    const auto found = std::ranges::find(names, currency, currencyName);
    return found == names.end() ? 0 : int(found - names.begin()) + 1;
}

// Puts a line's amounts into the columns of its currency, so that balances per currency are plain sums. An
// unknown currency may have been added since the company was opened, so the list is read again.
void addCurrencyAmounts(TDualList& record, const QString& amount, const RowRules& rules, RowVerdict& verdict) {
    if (!session().MultiCurrency) return;
    const auto column = [](const char* name, int slot) { return QLatin1String(name) + QString::number(slot); };
    for (int slot = 1; slot <= 8; ++slot) {
        if (slot <= 5) addMissingItem(record, column("ArzMab", slot), QStringLiteral("0"), ftInteger);
        addMissingItem(record, column("ArzMabEx", slot), QStringLiteral("0"), ftInteger);
    }
    const QString currency = currencyName(record.ByName(u"ExchangeName"));
    int place = placeOfCurrency(currency);
    if (place == 0) {
        loadCurrencyNames();
        place = placeOfCurrency(currency);
    }
    // For place 2 and the amount -500, slot 1 is set to 0 and slot 2 to -500, and the method
    // returns. So the end of the loop is reached only if no slot matched; all the slots have then
    // been set to 0, and the notice tells that the currency is lost.
    for (int slot = 1; slot <= 8; ++slot) {
        record.SetByName(column("ArzMab", slot), slot == place ? amount : QStringLiteral("0"));
        record.SetByName(column("ArzMabEx", slot), slot == place
                                                       ? signedAmount(record, u"BedehkarEx", u"BestankarEx").text()
                                                       : QStringLiteral("0"));
        if (slot == place) return;
    }
    if (!rules.noCurrency.contains(record.ByName(u"SubjectCode"))) verdict.notices << unknownCurrency;
}

bool carriesSomething(const TDualList& record, bool points) {
    for (const QStringView name :
         {QStringView(u"BedehkarEx"), QStringView(u"BestankarEx"), QStringView(bedehkar), QStringView(bestankar)}) {
        // The texts are compared, not the numbers: only an empty field or exactly "0" counts as
        // nothing.
        const QString text = record.ByName(name);
        if (!text.isEmpty() && text != u"0") return true;
    }
    // Both score fields must exist, and one of them must differ from 0.
    return points && record.ItemByName(u"ScoreP") && record.ItemByName(u"ScoreM") &&
           !(amountOrZero(record.ByName(u"ScoreP")).isZero() && amountOrZero(record.ByName(u"ScoreM")).isZero());
}

// False: the description of a sale's line lacks the invoice's number. With the option UncheckedSales, the result is
// always true.
bool namesItsDocument(const TDualList& record) {
    const QString document = record.ByName(u"MadrakNo");
    return isOn(PostingOption::UncheckedSales) || record.ByName(u"AType").toInt() != saleKind || document.isEmpty() ||
           record.ByName(u"DocNote").contains(document);
}

// The first failed check decides the reason. A verdict can have a reason without a notice, as when
// a field is missing, so callers learn of a refusal from `accepted`, not from the notices.
bool passesChecks(const TDualList& record, const RowRules& rules, bool evenWithoutAmounts, RowVerdict& verdict) {
    if (!evenWithoutAmounts && !carriesSomething(record, rules.points)) {
        verdict.reason = messageText(messages::rowWithoutAmount);
        verdict.notices << verdict.reason;
        return false;
    }
    if (!rules.needsDocument) return true;
    // This asks whether the fields exist, not whether they are filled: an empty MadrakNo passes
    // here and in namesItsDocument() too.
    if (!record.ItemByName(u"AType") || !record.ItemByName(u"MadrakNo") || !record.ItemByName(u"DocNote")) {
        verdict.reason = noDescription.text();
        return false;
    }
    if (namesItsDocument(record)) return true;
    verdict.reason = noNumber.text().arg(record.ByName(u"MadrakNo"));
    verdict.notices << documentNotNamed;
    return false;
}

}  // namespace

void showNotices(const QStringList& notices) {
    for (const QString& notice : notices) ShowInfoBox(notice);
}

LineStamp stampOfNow() {
    return {session().CurrentUserFullName, DateToCalendarText(QDate::currentDate()),
            QTime::currentTime().toString(QStringLiteral("HH:mm:ss"))};
}

// The record is changed step by step, so a refused line is left partly or wholly completed. The
// company's lines take the caller's `stamp`; those of the second database ignore it and read the
// clock for each line.
RowVerdict completeVoucherRow(TDualList& record, RowTarget target, bool evenWithoutAmounts, const LineStamp& stamp) {
    const RowRules& rules = rulesOf(target);
    RowVerdict verdict;
    addStamp(record, rules.sharedStamp ? stamp : stampOfNow());
    addAccountName(record, target, verdict);
    // Up to here only addAccountName() can have added a notice, so the last one, if any, names the
    // unknown account. Otherwise there was no code, or one too short to look up.
    if (record.ByName(u"SubjectCode").isEmpty() || record.ByName(u"SubjectName").isEmpty()) {
        verdict.reason = verdict.notices.isEmpty() ? noAccount.text() : verdict.notices.last();
        return verdict;
    }

    // Taken once, before the sides change, and used for the plain and the currency columns alike.
    // For a line with one amount the order makes no difference: debit -300 gives 300 here, and so
    // would the credit of 300 that changeSides() makes of it.
    const QString amount = signedAmount(record, bedehkar, bestankar).text();
    if (rules.changesSides) changeSides(record);
    addSignedAmounts(record, amount, rules.byKind);
    addCurrencyAmounts(record, amount, rules, verdict);
    setItem(record, QStringLiteral("SanadYearC"), record.ByName(u"SanadYear"));
    setItem(record, QStringLiteral("SanadNumC"), record.ByName(u"SanadNum"));
    verdict.accepted = passesChecks(record, rules, evenWithoutAmounts, verdict);
    return verdict;
}

// Any mode but FmNewMode updates. Only lines of the company's books are copied, and only with the
// option CopyStatements.
QString InsertDocument(const QString& table, TDualList& record, TFormMode mode, RowTarget target) {
    const QString& charset = session().CharsetText;
    const bool copied = target == RowTarget::Company && isOn(PostingOption::CopyStatements);
    if (mode == FmNewMode) {
        const QString id = QString::number(queryOf(target).ProInsert(charset, table, record, rowKey));
        if (copied) {
            // The key is known only after the first insert. It goes into the record before the
            // copy's statement is built, so that the copy can carry the same DocCode; the caller's
            // record keeps it afterwards.
            setItem(record, rowKey, id, ftInteger);
            mirrorStatement([&] { return TZyQuery::ProInsertWS(charset, table, record, QStringLiteral("GoCode")); });
        }
        return id;
    }
    // The update is limited to the line's own year as well as its key, so the record must hold
    // SanadYear.
    const QString year = sql(u"SanadYear=%n", record.ByName(u"SanadYear"));
    const int changed = queryOf(target).proUpdate(charset, table, record, rowKey, year);
    if (copied) mirrorStatement([&] { return TZyQuery::proUpdateWS(charset, table, record, rowKey, year); });
    return QString::number(changed);
}

bool loadCurrencyNames() {
    Session& now = session();
    // The list is emptied first, so that no names of a longer, older list remain behind the new
    // ones. Free places must be empty, as lines without a currency look for them.
    now.CurrencyNames.fill({});
    TZyQuery currencies =
        companyRecords(QStringLiteral("Select ExchangeName,BaseCurrency From ExchangeBasic Order By Sorting"));
    // One stored currency is enough to turn the currency columns on. This has to be asked before
    // the loop moves the query to its end.
    now.MultiCurrency = !currencies.atEnd();
    bool hasBase = false;
    for (size_t place = 0; !currencies.atEnd(); currencies.next(), ++place) {
        // Currencies beyond the size of the list get no place, but they are still searched for the
        // base currency.
        if (place < now.CurrencyNames.size()) now.CurrencyNames[place] = currencies.text(u"ExchangeName").trimmed();
        hasBase = hasBase || currencies.boolean(u"BaseCurrency");
    }
    return hasBase;
}

// Currency columns hold a credit above 0 and a debit below.
QString currencyColumnsOfLines() {
    const auto& names = session().CurrencyNames;
    QString place = QStringLiteral("Case LTrim(IsNull(ExchangeName,''))");
    // Free places yield When '' too, and SQL takes the first branch that matches. So a line
    // without a currency gets the first free place, as in placeOfCurrency().
    for (size_t slot = 0; slot < names.size(); ++slot)
        place += sql(" When %u Then %n", names[slot].trimmed(), slot + 1);
    place += " End";
    // Each slot yields two assignments, ArzMab from the plain amounts and ArzMabEx from those
    // ending in Ex. An unknown name makes the inner Case Null, which IsNull turns into 0; as slots
    // start at 1, all its columns become 0. For slot 2, a line in the second currency with debit
    // 500 and no credit gets 0-500 = -500.
    QStringList columns;
    for (size_t slot = 1; slot <= names.size(); ++slot)
        for (const char* suffix : {"", "Ex"})
            columns +=
                sql("ArzMab%c%n=Case When IsNull(%c,0)<>%n Then 0 When Bestankar%c<>0 Then Bestankar%c "
                    "Else 0-IsNull(Bedehkar%c,0) End",
                    suffix, slot, place, slot, suffix, suffix, suffix);
    return columns.join(u',');
}

QString DeleteDocument(const QString& table, const QString& condition) {
    // The same text is run here and handed to mirrorStatement(), so `condition` must select the
    // same lines in the copy.
    const QString statement = sql(u"Delete From %i Where %c", table, condition);
    const int deleted = companyQuery().RunSQL(statement);
    mirrorStatement([&] { return statement; });
    return QString::number(deleted);
}

// The lines stay in the table. Lines that were marked before are counted again if they meet the
// condition.
QString DelMarkDocument(const QString& table, const QString& condition) {
    return QString::number(companyQuery().RunSQL(sql(u"Update %i Set DelMark=1 Where %c", table, condition)));
}
