// Card payments whose document isn't stored yet. Each is written down before the terminal gets it, and outlasts window
// and program, so that no customer pays twice. A payment leaves the list when the terminal refuses it, when its
// document is stored, or when the cashier denies it.
#pragma once

#include "toolkit/values/Amount.h"

#include <QLockFile>

#include <vector>

struct UnsavedPayment {
    QString id = {};  // when it was sent
    Amount amount = {};
    QString payer = {};      // the customer whose name stood on the sale
    bool isCertain = false;  // the terminal or the cashier says that it was paid
    bool wasNamed = false;   // once somebody was asked about it, only sales of its amount are
    bool isSettled = false;  // the cashier stored the sale without this payment, which is named only once more
    QString time = {};       // "14:05", and the day of an earlier one
};

// Of the last 30 days, and for 24 hours more once they were named. The payer's own come first, then the latest.
std::vector<UnsavedPayment> unsavedPayments(const QString& payer);

QString notePayment(const Amount& amount, const QString& payer);  // answers its id
void noteAgain(const UnsavedPayment& payment);                    // the payment changed, or its document is gone
void changeNoted(const UnsavedPayment& payment);                  // does nothing if the payment was dropped meanwhile
bool dropPayment(const QString& id);                              // false: the list has no such payment

// While the customer stands at the terminal, and the window of his sale is open. Nobody else is asked about that, in
// another window or at another till of the same folder.
class PaymentInProgress {
public:
    explicit PaymentInProgress(const QString& id);
    static bool is(const QString& id);

private:
    QLockFile m_lock;
};
