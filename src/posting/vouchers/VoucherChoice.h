// Choice of the voucher that receives a document: a number that an administrator has assigned to the date, the open
// voucher of the day, the next number, or what the user says in a dialog. chooseVoucher() takes no number yet: that
// happens when the voucher lines are written.
#pragma once

#include "posting/vouchers/VoucherSeries.h"

#include <QStringList>

struct VoucherChoice {
    enum Outcome { Chosen = 1, Closed = 2, Aborted = 3, RefusedOutcome = -1 };
    Outcome outcome = Chosen;
    int number = 0;          // voucher number; 0: the next free number
    bool automatic = false;  // true: automatic numbering picks the voucher later, when the lines are written
    bool existing = false;   // the voucher exists already, so it needs no new header
    QString refusal{};
    QString date{};  // date for the voucher: the document's, or the one that the user has typed
};

VoucherChoice chooseVoucher(const VoucherSeries& series, const QString& date, int sType, int aType);

// Asks the user for a voucher in a window. Scripts put an object of their own in its place, which remembers his
// answers, so that a repeated step doesn't ask again.
class VoucherQuestions {
public:
    virtual ~VoucherQuestions() = default;
    virtual VoucherChoice askForVoucher(const VoucherSeries& series, const QString& date, int sType, int aType);
};
VoucherQuestions*& voucherQuestions();

// How automaticVoucher() counts. A mere suggestion for the voucher dialog ignores the first number from the options
// (SanadStart), and the lines of stores.
enum class NumberingRules { Automatic, Suggestion };
int automaticVoucher(const QString& year, const QString& date, NumberingRules rules = NumberingRules::Automatic,
                     bool forOpening = false);
int voucherLines(const QString& year, int number, bool ledgerOnly);
// Number of the day's last voucher; 0: the day has none. Where each class of users numbers its own vouchers, only
// vouchers of the user's class count.
int lastVoucherOf(const VoucherSeries& series, const QString& date);

// Voucher numbers that an administrator has assigned to dates. Sales and purchases may have lists of their own.
QString numberListOf(int sType, int aType);  // table with the list; "" if the kind has no own list
QStringList listedNumbers(const QString& list, const QString& year, const QString& date);

// Chooses a voucher, creates its header and locks it, for windows that write voucher lines themselves. Returns a
// VoucherChoice::Outcome; `sanadNum` becomes the voucher's number, or 0.
int ControlSanad(const VoucherSeries& series, const QString& date, int sType, int aType, int& sanadNum);
