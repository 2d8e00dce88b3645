// Choice of the voucher that receives a document: a number that an administrator has assigned to the date, the open
// voucher of the day, the next number, or what the user says in a dialog. chooseVoucher() doesn't take the number
// yet, so another station may still get it.
#pragma once

#include "posting/vouchers/VoucherSeries.h"

#include <QStringList>

struct VoucherChoice {
    enum Outcome { Chosen = 1, Closed = 2, Aborted = 3, RefusedOutcome = -1 };
    Outcome outcome = Chosen;
    int number = 0;          // voucher number; 0: the next free number, unless `automatic` is set
    bool automatic = false;  // true: automaticVoucher() is still to find the number
    bool existing = false;   // true: if the voucher has a header, takeVoucher() and its checks are left out
    QString refusal{};
    QString date{};  // date wanted for the voucher; "": the document's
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

// Whether automaticVoucher() finds the voucher for a posting, or a mere suggestion for the voucher dialog. A suggestion
// ignores the option SanadStart (first number), and counts no lines of stores when it checks whether a voucher is full.
enum class NumberingRules { Automatic, Suggestion };
int automaticVoucher(const QString& year, const QString& date, NumberingRules rules = NumberingRules::Automatic,
                     bool forOpening = false);
int voucherLines(const QString& year, int number, bool ledgerOnly);
// Number of the day's last voucher in the ledger; 0: none. With the option NumbersByClass, only vouchers of the user's
// class count.
int lastVoucherOf(const VoucherSeries& series, const QString& date);

// Voucher numbers that an administrator has assigned to dates. Sales and purchases, each with their returns, may have
// lists of their own.
QString numberListOf(int sType, int aType);  // table with the list; "" if the kind has no own list
QStringList listedNumbers(const QString& list, const QString& year, const QString& date);

// Chooses a voucher and takes it with NewSanad(), for windows that write voucher lines themselves. Returns a
// VoucherChoice::Outcome. `sanadNum` becomes the voucher's number; 0: none was taken, even if the outcome is Chosen.
int ControlSanad(const VoucherSeries& series, const QString& date, int sType, int aType, int& sanadNum);
