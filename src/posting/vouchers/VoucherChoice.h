// Which voucher receives a document: a number that an administrator gave to the date, the open voucher of the day, the
// next one, or what the user says in a dialog. Deciding writes nothing; the number is taken when the lines are written.
#pragma once

#include "posting/vouchers/VoucherSeries.h"

#include <QStringList>

struct VoucherChoice {
    enum Outcome { Chosen = 1, Closed = 2, Aborted = 3, RefusedOutcome = -1 };
    Outcome outcome = Chosen;
    int number = 0;          // 0: the next free one
    bool automatic = false;  // by the rules of automatic numbering, asked again when the number is taken
    bool existing = false;   // the document, or the one before it, stands in that voucher already
    QString refusal{};
    QString date{};  // the document's date, or another that the user has typed
};

VoucherChoice chooseVoucher(const VoucherSeries& series, const QString& date, int sType, int aType);

// Asks the user in a window. A script puts its memory in front, so that a repeated step doesn't ask him again.
class VoucherQuestions {
public:
    virtual ~VoucherQuestions() = default;
    virtual VoucherChoice askForVoucher(const VoucherSeries& series, const QString& date, int sType, int aType);
};
VoucherQuestions*& voucherQuestions();

// Rules of automatic numbering. The dialog suggests by the plain ones.
enum class NumberingRules { Automatic, Suggestion };
int automaticVoucher(const QString& year, const QString& date, NumberingRules rules = NumberingRules::Automatic,
                     bool forOpening = false);
int voucherLines(const QString& year, int number, bool ledgerOnly);
// 0: the day has none. Where each class of users numbers its own vouchers, that of the user's class.
int lastVoucherOf(const VoucherSeries& series, const QString& date);

// Numbers that an administrator gave to a date, in the list that serves documents of this kind.
QString numberListOf(int sType, int aType);  // "SanadsList2", "SanadsList1" or ""
QStringList listedNumbers(const QString& list, const QString& year, const QString& date);

// Chooses, takes the number with its header and locks it: for windows that write voucher lines themselves.
int ControlSanad(const VoucherSeries& series, const QString& date, int sType, int aType, int& sanadNum);
