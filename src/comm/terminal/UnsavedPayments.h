// What was sent to this machine's card terminal for documents that aren't stored. It is written down before it is sent
// and outlasts the window and the program, so that nobody pays twice. A payment ends when the terminal refuses it, when
// its document is stored, or when somebody says so.
#pragma once

#include "toolkit/values/Amount.h"

#include <QLockFile>

#include <vector>

struct UnsavedPayment {
    QString id = {};  // when it was sent
    Amount amount = {};
    QString payer = {};      // whose sale it was then
    bool isCertain = false;  // the terminal or the cashier says that it was paid
    bool wasNamed = false;   // once somebody was asked about it, only sales of its amount are
    bool isSettled = false;  // its own sale is stored without it, as its cashier wants it: it is named only once more
    QString time = {};       // "14:05", and the day of an earlier one
};

// Of the last 30 days, and for 24 hours more once they were named. The payer's own come first, then the latest.
std::vector<UnsavedPayment> unsavedPayments(const QString& payer);

QString notePayment(const Amount& amount, const QString& payer);  // answers its id
void noteAgain(const UnsavedPayment& payment);                    // its document is gone, or it changed
void changeNoted(const UnsavedPayment& payment);                  // unless somebody has dropped it meanwhile
bool dropPayment(const QString& id);                              // false: it isn't noted

// While the customer stands at the terminal, and the window of his sale is open. Nobody else is asked about that, in
// another window or at another till of the same folder.
class PaymentInProgress {
public:
    explicit PaymentInProgress(const QString& id);
    static bool is(const QString& id);

private:
    QLockFile m_lock;
};
