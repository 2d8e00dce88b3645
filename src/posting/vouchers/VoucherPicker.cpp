/*
 * Holds the suggestion and the checks behind a dialog in which the user picks a voucher. The
 * constructor fills in number, date and line count, and for a given date also the numbers allowed
 * on it. accept() turns the user's way of choosing into a number and a date, and stores them after
 * the last check has passed. The chosen way can be kept with remember() for the next time.
 */
#include "posting/vouchers/VoucherPicker.h"

#include "catalog/OwnQueries.h"
#include "posting/vouchers/VoucherChoice.h"
#include "posting/vouchers/VoucherHeader.h"
#include "posting/vouchers/VoucherLocks.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase outsideRange{u"با توجه به تعریف محدوده اسناد مجاز، شماره سند وارد شده صحیح نمی باشد",
                              u"This number is not among the vouchers of the date",
                              u"هذا الرقم ليس ضمن القيود المتاحة لهذا التاريخ"},
    badDate{u"تاریخ سند معتبر نیست", u"The voucher's date is not valid", u"تاريخ القيد غير صالح"};

QString withZeros(const QString& date) {
    // Blanks stand for missing digits: "1403/ 5/ 1" becomes "1403/05/01", which can then be
    // compared as text.
    return latinDigits(date).replace(u' ', u'0');
}

}  // namespace

VoucherPicker::VoucherPicker(const VoucherSeries& series, const QString& posted, int sType, int aType)
    : year(series.year), date(posted), m_series(series), m_sanadDate(posted) {
    // Without a date there is nothing to look up in the lists, so `allowed` stays empty and
    // accept() doesn't restrict the number.
    if (posted.trimmed().isEmpty()) {
        suggestLast();
        return;
    }
    const QString ownList = numberListOf(sType, aType);
    if (!ownList.isEmpty()) allowed = listedNumbers(ownList, year, date);
    // The general list counts only if the kind has no list of its own, or that list has nothing
    // for the date.
    if (allowed.isEmpty()) allowed = listedNumbers(QStringLiteral("SanadsList"), year, date);
    suggest();
}

void VoucherPicker::suggest() {
    if (!allowed.isEmpty()) {
        number = allowed[0];
        // Here `lines` shows how many numbers are allowed, not how many lines the voucher has.
        lines = QString::number(allowed.size());
        return;
    }
    const int suggested = automaticVoucher(year, date, NumberingRules::Suggestion);
    number = QString::number(suggested);
    lines = QString::number(voucherLines(year, suggested, true));
}

void VoucherPicker::suggestLast() {
    TZyQuery query = companyQuery();
    const int found =
        query.ExecSQL(sql(u"Select Top 1 SanadNum,SanadDate,UserName From Sanads Where %c And SanadYear=%n "
                          u"Order By SanadNum Desc",
                          ofLedgerHeaders(), year));
    // If the year has no voucher yet, number 1 is suggested with the working date and the current
    // user.
    number = found > 0 ? query.text(u"SanadNum") : QStringLiteral("1");
    date = found > 0 ? query.text(u"SanadDate") : session().WorkingDate;
    userName = found > 0 ? query.text(u"UserName") : session().CurrentUserFullName;
    lines = QString::number(voucherLines(year, number.toInt(), false));
}

VoucherPicker::Way VoucherPicker::rememberedWay() const {
    // remember() writes the enum's value as a number, so Append must be 2 and AppendToDate 4 to be
    // recognised. Anything else, even a missing marker, leads to LastVoucher.
    const QString way = markerLines(Marker::VoucherChoice).value(0).trimmed();
    return way == u"2" ? Append : way == u"4" ? AppendToDate : LastVoucher;
}

void VoucherPicker::remember(Way way) const {
    setMarker(Marker::VoucherChoice, QString::number(way));
}

std::optional<VoucherPicker::Refusal> VoucherPicker::accept(Way way, const QString& typedNumber,
                                                            const QString& numberDate, const QString& typedDate) {
    int chosen = 0;
    Field chosenBy = Field::None;
    QString chosenDate = m_sanadDate;
    if (way == LastVoucher) {
        // Takes the suggested number, which the user didn't type, so a refusal points to no field.
        chosen = number.toInt();
    } else if (way == AppendToDate) {
        const QString day = withZeros(typedDate);
        chosenBy = Field::Date;
        if (!IsValidDateText(day)) return Refusal{badDate, chosenBy};
        chosen = lastVoucherOf(m_series, day);
        // A day without a voucher leaves `chosen` at 0, which asks for the next free number, and
        // the typed day becomes its date. If the day has a voucher, the document's date stays.
        if (chosen == 0) chosenDate = day;
    } else {
        chosen = int(CleanTextToInt64(latinDigits(typedNumber)));
        chosenBy = Field::Number;
        // 0 must not get through from the number field, because it would mean a new voucher
        // instead of an existing one.
        if (chosen == 0) return Refusal{messageText(messages::enterVoucherNumber), chosenBy};
        // The number is turned back into text for the comparison, so a typed "007" matches "7" in
        // the list.
        if (!allowed.isEmpty() && !allowed.contains(QString::number(chosen))) return Refusal{outsideRange, chosenBy};
        chosenDate = withZeros(numberDate);
        if (!IsValidDateText(chosenDate)) return Refusal{badDate, Field::NumberDate};
    }
    // For 0 readHeader() returns kind 0, so a new voucher is judged like a note.
    if (!mayChange(readHeader(m_series, chosen, true).kind, VoucherUse::Picking))
        return Refusal{messageText(messages::voucherIsFinal), chosenBy};
    // Nothing is stored before this point, so a refused entry leaves the earlier choice untouched
    // and the user can correct it.
    m_sanadNum = chosen;
    m_sanadDate = chosenDate;
    return std::nullopt;
}
