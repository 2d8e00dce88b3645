#include "forms/document/saving/KeptAccounts.h"

#include "catalog/Definition.h"
#include "catalog/NewOptions.h"
#include "catalog/OwnQueries.h"
#include "forms/document/commands/LookUps.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase otherTill{
    u"پول این برگه در «%1» به حساب می‌آید، نه در صندوق شما.",
    u"The cash of this document counts in \"%1\", not in your till.", u"نقد هذا المستند يحسب في «%1» لا في صندوقك."},
    earlierDay{
        u"این مبلغ در تاریخ این برگه، %1، به حساب می‌آید، نه امروز: %2",
        u"This counts on %1, the day of this document, not today: %2", u"يحسب هذا بتاريخ المستند، %1، لا اليوم: %2"};

const QString goodsAccount = QStringLiteral("F41"), vatAccount = QStringLiteral("F43");

struct Booking {
    QString account, amount;  // header fields; amount "": the rule's amount isn't in the header
    bool isDebit = false;
    QString today = {};  // option with today's account, such as "[Sandogh]"; "": the document doesn't keep the account
};

QString headerFieldIn(const QString& ruleText) {
    return ruleText.startsWith(u"Master.") ? ruleText.mid(7).trimmed() : QString();
}

// Unresolved default of a hidden header field: "[Sandogh]", not today's till itself. "": the field isn't hidden or has
// no default. The window itself only has the option's value from when it opened.
QString todaysAccount(const Definition& definition, const QString& field) {
    for (const TDualList& row : definition.rows)
        if (row.ByName(u"ClassName") == u"MainRow" && row.ByName(u"FieldName") == field)
            return row.ByName(u"RowTops").toInt() == 0 ? row.ByName(u"DefaultRow").trimmed() : QString();
    return {};
}

std::vector<Booking> bookingsOf(const DocumentCall& call) {
    std::vector<Booking> bookings;
    const auto stored = designOf(call.form);
    if (!stored) return bookings;
    for (const TDualList& rule : stored->rules) {
        const QString debit = headerFieldIn(rule.ByName(u"Bedehkar")),
                      credit = headerFieldIn(rule.ByName(u"Bestankar"));
        Booking booking{headerFieldIn(rule.ByName(u"SubjectCode")), debit.isEmpty() ? credit : debit, !debit.isEmpty()};
        if (booking.account.isEmpty()) continue;
        booking.today = todaysAccount(*stored, booking.account);
        if (!booking.amount.isEmpty() || !booking.today.isEmpty()) bookings.push_back(booking);
    }
    return bookings;
}

// Text of a field in the stored header, or `otherwise` if the table has no such field. Posting rules may name fields
// that only the window works out.
QString keptText(const TZyQuery& stored, const QString& field, const QString& otherwise = {}) {
    return stored.hasField(field) ? stored.text(field) : otherwise;
}

// Finds the accounts in the voucher lines, for documents from before the header kept them. The lines are in the order
// of the posting rules, but a rule without an amount has no line.
QHash<QString, QString> accountsInVoucher(const std::vector<Booking>& bookings, const TZyQuery& stored) {
    QHash<QString, QString> accounts;
    if (!stored.hasField(u"RasidNum") || stored.integer(u"RasidNum") == 0) return accounts;
    TZyQuery lines = companyRecords(sql(
        "Select SubjectCode,Bedehkar,Bestankar From Documents Where SanadYear=%n And RasidNum=%n Order By SanadOrder",
        stored.text(u"SanadYear"), stored.text(u"RasidNum")));
    int next = 1;
    for (const Booking& booking : bookings) {
        const Amount amount = amountOrZero(keptText(stored, booking.amount));
        for (int line = next; !amount.isZero() && line <= lines.recordCount(); ++line) {
            lines.setRecNo(line);
            const Amount difference = amountOrZero(lines.text(booking.isDebit ? u"Bedehkar" : u"Bestankar")) - amount;
            if (difference <= Amount(-1) || difference >= Amount(1)) continue;  // voucher lines may be rounded
            accounts.insert(booking.account, lines.text(u"SubjectCode").trimmed());
            next = line + 1;
            break;
        }
    }
    return accounts;
}

// Whether the purchase's VAT is a part of the goods' cost, since the shop isn't registered and gets no VAT back.
// Returns follow their invoice, and stored VAT stays what it was.
bool isVatCost(const DocumentCall& call, const std::vector<Booking>& bookings, const TZyQuery* stored) {
    const auto isOfPurchase = [](const Booking& booking) {
        return booking.account == vatAccount && booking.today == u"[VatBuy]";
    };
    if (std::ranges::none_of(bookings, isOfPurchase) || !call.hasHeader(goodsAccount) ||
        amountOrZero(call.header(u"SumArzesh")).isZero())
        return false;
    if (stored && !amountOrZero(keptText(*stored, "SumArzesh")).isZero())
        return !amountOrZero(keptText(*stored, "VatCost")).isZero();
    return call.form.own<PurchaseVat>().isInvoicesCost.value_or(amountOrZero(call.value("[VatPercent]")).isZero());
}

bool isKnown(const QString& account) {
    return companyQuery().ExecSQL(sql("Select SubjectCode From Subject Where SubjectCode=%s", account)) > 0;
}

// Tells the user that money which he adds to an older document counts on that document's day. Whoever counts the till
// would look for it today. Cash and card amount are named apart, since one may have come back as the other was paid.
void tellOfEarlierDay(const DocumentCall& call, const std::vector<Booking>& bookings, const TZyQuery& stored) {
    const QString day = call.header(u"FactorDate");
    if (day.isEmpty() || day >= session().WorkingDate) return;
    Amount added;
    QStringList ways;
    for (const Booking& booking : bookings) {
        if (booking.today != u"[Sandogh]" && booking.today != u"[KartKhan]") continue;
        const Amount more = amountOrZero(call.header(booking.amount)) - amountOrZero(keptText(stored, booking.amount));
        added += more;
        const QString way = call.titleOf(booking.amount);
        if (!more.isZero()) ways << QStringLiteral("%1 \u2066%2\u2069").arg(way, FormatThousands(more.text()));
    }
    if (added > Amount()) ShowAlert(earlierDay.text().arg(day, ways.join(Phrase{u"، ", u", ", u"، "}.text())));
}

}  // namespace

QStringList keptAccounts(const DocumentCall& call) {
    QStringList fields;
    for (const Booking& booking : bookingsOf(call))
        if (!booking.today.isEmpty() && !fields.contains(booking.account)) fields << booking.account;
    if (call.form.own<PurchaseVat>().isCost) fields.removeOne(vatAccount);
    return fields;
}

void fillKeptAccounts(const DocumentCall& call, const QString& idField) {
    const std::vector<Booking> bookings = bookingsOf(call);
    bool& isCost = call.form.own<PurchaseVat>().isCost;
    isCost = false;
    if (std::ranges::all_of(bookings, [](const Booking& booking) { return booking.today.isEmpty(); })) return;
    takeNewOptions(Taken::Values);
    TZyQuery stored = call.query();
    const bool isStored =
        call.state.FactorMode == FmEditMode && CleanTextToInt64(call.header(idField)) != 0 &&
        stored.ExecSQL(sql("Select * From %c Where %c=%n", call.form.BaseTable, idField, call.header(idField))) > 0;
    if (isStored) tellOfEarlierDay(call, bookings, stored);
    isCost = isVatCost(call, bookings, isStored ? &stored : nullptr);
    // Whether anything is booked on the field's account. Several posting rules may name it, each with its own amount.
    const auto isBooked = [&](const QString& field, const auto& valueOf) {
        return std::ranges::any_of(bookings, [&](const Booking& booking) {
            return booking.account == field &&
                   (booking.amount.isEmpty() || !amountOrZero(valueOf(booking.amount)).isZero());
        });
    };
    std::optional<QHash<QString, QString>> inVoucher;
    for (const QString& field : keptAccounts(call)) {
        const Booking& booking = *std::ranges::find(bookings, field, &Booking::account);
        const QString& today = booking.today;
        QString account;
        if (isStored && isBooked(field, [&](const QString& amount) { return keptText(stored, amount, "1"); })) {
            account = keptText(stored, field).trimmed();
            if (account.isEmpty()) {
                if (!inVoucher) inVoucher = accountsInVoucher(bookings, stored);
                account = inVoucher->value(field);
            }
        }
        if (!isBooked(field, [&](const QString& amount) { return call.header(amount); }))
            account.clear();
        else if (account.isEmpty() || !isKnown(account))
            account = call.value(today).trimmed();
        else if (today == u"[Sandogh]" && account != call.value(today).trimmed() &&
                 amountOrZero(call.header(booking.amount)) > amountOrZero(keptText(stored, booking.amount)))
            ShowAlert(otherTill.text().arg(codeTableValue("Subject", "SubjectName", account)));
        call.setHeader(field, account);
    }
    if (isCost) call.setHeader(vatAccount, call.header(goodsAccount));
}
