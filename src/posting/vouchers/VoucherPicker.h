// The voucher dialog without its window: the voucher that it suggests, the ways to choose one, and the check of the
// choice.
#pragma once

#include "posting/vouchers/VoucherSeries.h"

#include <QStringList>

#include <optional>

class VoucherPicker {
public:
    enum Way { LastVoucher = 1, Append = 2, AppendToDate = 4 };  // values as stored by remember()
    enum class Field { None, Number, NumberDate, Date };         // typed texts, in the order of accept()
    struct Refusal {
        QString message;
        Field field = Field::None;  // the text to correct; None: the suggested voucher is refused
    };

    // `date`: the document's date. `sType`, `aType`: the document's kind, which may have its own list of assigned
    // voucher numbers.
    VoucherPicker(const VoucherSeries& series, const QString& date, int sType, int aType);

    // Texts that the dialog shows about the suggested voucher. `lines`: the number of its lines, but if there are
    // `allowed` vouchers, the number of these.
    QString year, number, date, lines, userName;
    QStringList allowed;  // voucher numbers assigned to the date; empty: any number

    Way rememberedWay() const;
    void remember(Way way) const;  // the dialog proposes this way next time, also after a restart

    // Checks the user's choice. Nothing: it is accepted, and sanadNum() returns it. Else a message says why it is
    // refused, and the dialog stays open. Typed dates may have blanks for zeros.
    std::optional<Refusal> accept(Way way, const QString& typedNumber, const QString& numberDate,
                                  const QString& typedDate);
    int sanadNum() const { return m_sanadNum; }  // the chosen voucher; 0: the next free number
    QString sanadDate() const { return m_sanadDate; }

private:
    void suggest();
    void suggestLast();

    const VoucherSeries m_series;
    int m_sanadNum = 0;
    QString m_sanadDate;  // date for a new voucher: the document's, or the one that the user typed
};
