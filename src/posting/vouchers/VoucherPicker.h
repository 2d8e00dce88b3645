// What the voucher dialog knows and decides, without its window: the suggestion, the ways to choose, and what may
// be chosen.
#pragma once

#include "posting/vouchers/VoucherSeries.h"

#include <QStringList>

#include <optional>

class VoucherPicker {
public:
    enum Way { LastVoucher = 1, Append = 2, AppendToDate = 4 };  // as remembered

    // For a document of that date. Types 0, 0: the general list of numbers.
    VoucherPicker(const VoucherSeries& series, const QString& date, int sType, int aType);

    // The suggested voucher, as shown.
    QString year, number, date, lines, userName;
    QStringList allowed;  // numbers given to the date; empty: any

    Way rememberedWay() const;
    void remember(Way way) const;  // for the next posting, also after a restart

    // Nothing when the choice stands and sanadNum() holds it; else the message that keeps the dialog open. Typed dates
    // may have blanks for zeros.
    std::optional<QString> accept(Way way, const QString& typedNumber, const QString& numberDate,
                                  const QString& typedDate);
    int sanadNum() const { return m_sanadNum; }  // 0: the next free number
    QString sanadDate() const { return m_sanadDate; }

private:
    void suggest();
    void suggestLast();

    const VoucherSeries m_series;
    int m_sanadNum = 0;
    QString m_sanadDate;  // the document's date, until the user types another
};
