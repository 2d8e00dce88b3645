/*
 * Checks settings before they are stored. An option's name decides what kind of value it takes,
 * and the value is then tested by its form or against the company's tables. An objection is a
 * refusal in words, and an empty text means that none was found. doubtOfOptions is apart from
 * this: it compares the new numbers of decimals with the present ones and the amounts already
 * booked, and returns a question that the user may answer with yes.
 */
#include "catalog/codes/OptionValues.h"

#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/SourceQueries.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

constexpr Phrase noAccount{u"حساب %1 تعریف نشده است یا زیرمجموعه دارد",
                           u"Account %1 doesn't exist or has accounts below it",
                           u"الحساب %1 غير معرّف أو له حسابات فرعية"},
    noGroup{u"حساب %1 تعریف نشده است یا زیرمجموعه ندارد", u"Account %1 doesn't exist or has no accounts below it",
            u"الحساب %1 غير معرّف أو ليس له حسابات فرعية"},
    noStore{u"انبار %1 تعریف نشده است", u"Store %1 doesn't exist", u"المخزن %1 غير معرّف"},
    noPercent{u"«%1» درصدی از 0 تا 100 نیست", u"\"%1\" is no percentage from 0 to 100", u"«%1» ليس نسبة من 0 إلى 100"},
    noDays{u"«%1» عدد روز نیست", u"\"%1\" is no number of days", u"«%1» ليس عدد أيام"},
    noKinds{u"کدهای نوع برگه با خط تیره از هم جدا می‌شوند، مانند 9-12-300",
            u"Codes of kinds stand with a dash between them, such as 9-12-300",
            u"رموز الأنواع تفصلها شرطة، مثل 9-12-300"},
    neededKinds{u"برنامه این نوع‌ها را خودش لازم دارد: %1",
                u"The program itself needs these kinds: %1", u"البرنامج نفسه يحتاج إلى هذه الأنواع: %1"},
    fewerDecimals{
        u"در دفترها مبلغ‌هایی مانند %1 هست. با اعشار کمتر، برگه‌هایی که دوباره ذخیره شوند اعشار خود را از دست "
        u"می‌دهند و بدهی‌ها و چک‌ها تا آخر تسویه نمی‌شوند. با این حال کمتر شود؟",
        u"The books have amounts such as %1. With fewer decimals papers that are saved again lose theirs, and debts "
        u"and cheques can't be settled to the end. Take fewer all the same?",
        u"في الدفاتر مبالغ مثل %1. مع كسور أقل تفقد المستندات التي تحفظ من جديد كسورها، ولا تسوى الديون والشيكات إلى "
        u"آخرها. هل تقلل مع ذلك؟"},
    moreDecimals{
        u"ارزش افزوده فاکتورهای امسال این اعشار را ندارد. فاکتوری که دوباره ذخیره شود آن‌ها را می‌گیرد و مبلغش "
        u"کمی تغییر می‌کند. ادامه می‌دهید؟",
        u"The VAT of this year's invoices lacks these decimals. An invoice that is saved again gets them, and its "
        u"amount changes a little. Continue?",
        u"ضريبة فواتير هذه السنة تنقصها هذه الكسور. الفاتورة التي تحفظ من جديد تأخذها ويتغير مبلغها قليلا. هل "
        u"تتابع؟"};

enum class Kind { Text, Account, Store, Percent, Days, DocumentKinds };

// Options for accounts are recognized by their entry under parent 1400 in the company's
// Dictionary, so one added there is checked without a change here. The fixed list names the other
// kinds. What neither knows is Text and passes unchecked.
Kind kindOf(const QString& option) {
    static const QHash<QString, Kind> others{
        {"DefaultAnbar", Kind::Store}, {"VatPercent", Kind::Percent},      {"GHDAY", Kind::Days},
        {"GHDAYFAC", Kind::Days},      {"InputType", Kind::DocumentKinds}, {"ExitType", Kind::DocumentKinds}};
    const bool isAccount =
        companyQuery().ExecSQL(sql("Select DicCode From Dictionary Where DicParent=1400 And DicName=%s", option)) > 0;
    return isAccount ? Kind::Account : others.value(option, Kind::Text);
}

// Relies on the key column being named after its table: Subject has SubjectCode, AnbarCol has
// AnbarColCode.
bool exists(const QString& table, const QString& code) {
    return companyQuery().ExistRecord(table, table + "Code", sql("%s", code));
}

// The whole value must fit, so "12a" is no number of days. In these patterns \d means 0 to 9 only,
// and a value in Persian digits is refused.
bool matches(const QString& value, const char* pattern) {
    return QRegularExpression(QRegularExpression::anchoredPattern(QLatin1String(pattern))).match(value).hasMatch();
}

// Without a kind that the program's own documents have, their goods would no longer count in the stock.
QString objectionToKinds(const QString& option, const QString& value) {
    if (!matches(value, "\\d+(-\\d+)*")) return noKinds;
    const QStringList typed = value.split(u'-');
    QStringList missing;
    // Looks only at kinds that the option holds now, so adding is free. If it holds 9, 12 and 300
    // and "9-300" is typed, 12 is missing: that is an objection if the Dictionary lists 12 as an
    // Atype, otherwise 12 may go.
    for (const QString& kind : optionCodes(option)) {
        const bool isOurs = companyQuery().ExecSQL(
                                sql("Select DicCode From Dictionary Where DicModel='Atype' And DicValue=%s", kind)) > 0;
        if (isOurs && !typed.contains(kind)) missing << kind;
    }
    return missing.isEmpty() ? QString() : neededKinds.text().arg(missing.join(QStringLiteral(", ")));
}

// An amount of this year with more decimals than the option would leave; "": all amounts fit.
QString amountBeyond(int decimals) {
    // With 0 decimals an amount of 12.5 is 0.5 away from its rounded value and is returned; with 1
    // decimal it fits. Differences up to 0.0001 count as none. Any one such amount will do as the
    // example in the question.
    return companyQuery().ExecSQLScaler(
        sql("Select Top 1 Bedehkar+Bestankar As Amount From Documents Where SanadYear=%n And "
            "Abs(Bedehkar+Bestankar-Round(Bedehkar+Bestankar,%n))>0.0001",
            session().ActiveYear, decimals),
        "Amount");
}

bool hasCutTax() {
    // Works the tax out again from the invoice's sum and percentage. A base of 1005 at 9 percent
    // gives 90.45; if 90 is stored, the difference of 0.45 shows that decimals were cut.
    return companyQuery().ExecSQL(
               sql("Select Top 1 FactorId From Factor Where SanadYear=%n And SType=1 And AType In (%n,%n) "
                   "And Abs((SumFactor-T0)*ArzeshAfzoode/100-SumArzesh)>=0.01",
                   session().ActiveYear, saleKind, purchaseKind)) > 0;
}

}  // namespace

// The parents of the banks and of their cheques get an account for each bank.
QString objectionToAccount(const QString& option, const QString& code) {
    const bool isGroup = sameName(option, u"BanksKol") || sameName(option, u"AsnadD") || sameName(option, u"AsnadP");
    // A group option needs an account with others below it, any other option one without. A code
    // that doesn't exist fails in the same way and gets the same message.
    const bool fits = exists(QStringLiteral("Subject"), code) && HasChildRows("Subject", code) == isGroup;
    return fits ? QString() : (isGroup ? noGroup : noAccount).text().arg(code);
}

QString objectionToOption(const QString& option, const QString& value) {
    switch (kindOf(option)) {
        case Kind::Account:
            return objectionToAccount(option, value);
        case Kind::Store:
            return exists(QStringLiteral("AnbarCol"), value) ? QString() : noStore.text().arg(value);
        case Kind::Percent:
            // The pattern admits no sign, so only the upper limit is left to test: "12.5" passes,
            // while "-5", ".5" and "100.5" are refused.
            return matches(value, "\\d+(\\.\\d+)?") && value.toDouble() <= 100 ? QString()
                                                                               : noPercent.text().arg(value);
        case Kind::Days:
            // One to four digits, thus 0 to 9999; an empty value is refused.
            return matches(value, "\\d{1,4}") ? QString() : noDays.text().arg(value);
        case Kind::DocumentKinds:
            return objectionToKinds(option, value);
        case Kind::Text:
            break;
    }
    return {};
}

QString doubtOfOptions(const QMap<QString, QString>& values) {
    for (const QString name : {"RoundFactor", "RoundSanad"}) {
        // An option missing from the map keeps its present number, so neither question below
        // arises for it. The first doubt ends the search, and RoundFactor comes before RoundSanad.
        const int before = optionNumber(name), decimals = values.value(name, QString::number(before)).toInt();
        const QString lost = decimals < before ? amountBeyond(decimals) : QString();
        if (!lost.isEmpty()) return fewerDecimals.text().arg(lost);
        // More decimals raise a question only for invoices, whose tax would be worked out anew;
        // for RoundSanad they pass without one.
        if (decimals > before && name == u"RoundFactor" && hasCutTax()) return moreDecimals;
    }
    return {};
}

bool isPlainOption(const QString& option) {
    // Lists of document kinds count as plain as well, though dashes stand between their numbers.
    return kindOf(option) != Kind::Text;
}
