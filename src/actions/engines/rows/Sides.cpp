#include "actions/engines/rows/Sides.h"

#include "session/MessageNumbers.h"
#include "session/NumberFormat.h"
#include "session/Texts.h"

QString roundedText(Amount amount) {
    return amount.rounded(numberFormat().roundNumber).text();
}

QString amountText(Amount amount, SideDecimals decimals) {
    return decimals == SideDecimals::All ? amount.text() : roundedText(amount);
}

void setSides(const Column& debit, const Column& credit, int row, Amount balance, SideDecimals decimals) {
    debit.set(row, amountText(std::max(balance, Amount()), decimals));
    credit.set(row, amountText(std::max(-balance, Amount()), decimals));
}

void writeRunningBalance(const RunningBalance& columns, int lastRow) {
    const QString debitSide = messageText(messages::debitShort), creditSide = messageText(messages::creditShort);
    const QString noSide = QStringLiteral("--");
    Amount balance;
    for (int row = 1; row <= lastRow; ++row) {
        balance += columns.debit.amount(row) - columns.credit.amount(row);
        const bool isCredit = balance < Amount();
        columns.balance.set(row, amountText(columns.side && isCredit ? -balance : balance, columns.decimals));
        if (columns.side) columns.side->set(row, balance.isZero() ? noSide : isCredit ? creditSide : debitSide);
    }
}
