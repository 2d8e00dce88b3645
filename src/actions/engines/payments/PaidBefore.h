// Payments that the books have already: in the invoice that they are for, or as somebody else has entered them.
#pragma once

#include "toolkit/values/Amount.h"

#include <QString>
#include <QStringList>

#include <vector>

struct Payment {
    QString party, name;
    Amount amount;
};

// The paper with the payments to look for.
struct PaymentPaper {
    int group = 0;  // its SType, such as cash received
    bool isReceipt = false;
    QString day = {}, centre = {};
    qint64 ownLines = 0;  // RasidNum of its voucher lines; 0: it has none yet
    // Account above the rows in which the parties stand, such as the lunch that they owe: two fees of one day may have
    // the same amount. Staff are paid from any account. "": the party stands above the rows.
    QString above = {};
};

// Names each payment that came before, with its paper: "Payment, Lena: 120 (Sale 1)". That is only looked for with
// customers, suppliers and staff, and not while the payer owes money: then equal sums may be instalments. Payments that
// the paper's own lines have already were asked about when it was saved before.
QStringList paidBefore(const PaymentPaper& paper, const std::vector<Payment>& payments);

// Whether two papers can be one that was typed twice: each branch has a rent of its own, also where it is the same. One
// that names no cost centre may be any branch's.
inline bool mayShareCentre(const QString& centre, const QString& other) {
    return centre.isEmpty() || other.isEmpty() || centre == other;
}

// Names goods or money with the paper that has them already: "pen 7 (Stock receipt 1)".
QString standsIn(const QString& what, const Amount& figure, const QString& paper);
