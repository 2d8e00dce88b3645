// Choice of the voucher that receives a document: a number that an administrator has assigned to the date, the open
// voucher of the day, the next number, or what the user says in a dialog. Choosing writes nothing; the number is taken
// when the voucher lines are written.
#pragma once

#include "posting/vouchers/VoucherSeries.h"

#include <QStringList>

struct VoucherChoice {
    enum Outcome { Chosen = 1, Closed = 2, Aborted = 3, RefusedOutcome = -1 };
    Outcome outcome = Chosen;
    int number = 0;          // voucher number; 0: the next free number
    bool automatic = false;  // automatic numbering decides, when the lines are written
    bool existing = false;   // the voucher exists already, so it needs no new header
    QString refusal{};
    QString date{};  // the document's date, or the date that the user has typed
};

VoucherChoice chooseVoucher(const VoucherSeries& series, const QString& date, int sType, int aType);

// Asks the user for a voucher in a window. Scripts put a memory of his answers in front, so that a repeated step
// doesn't ask again.
class VoucherQuestions {
public:
    virtual ~VoucherQuestions() = default;
    virtual VoucherChoice askForVoucher(const VoucherSeries& series, const QString& date, int sType, int aType);
};
VoucherQuestions*& voucherQuestions();

// Rules of automatic numbering. Suggestions in the voucher dialog leave out the option SanadStart, and lines of stores.
enum class NumberingRules { Automatic, Suggestion };
int automaticVoucher(const QString& year, const QString& date, NumberingRules rules = NumberingRules::Automatic,
                     bool forOpening = false);
int voucherLines(const QString& year, int number, bool ledgerOnly);
// Number of the day's last voucher; 0: the day has none. Where each class of users numbers its own vouchers, only
// vouchers of the user's class count.
int lastVoucherOf(const VoucherSeries& series, const QString& date);

// Voucher numbers that an administrator has assigned to dates. Sales and purchases have lists of their own.
QString numberListOf(int sType, int aType);  // table with the list; "" if the kind has no own list
QStringList listedNumbers(const QString& list, const QString& year, const QString& date);

// Chooses a voucher, creates its header and locks it, for windows that write voucher lines themselves.
int ControlSanad(const VoucherSeries& series, const QString& date, int sType, int aType, int& sanadNum);
