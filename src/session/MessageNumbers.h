// What the texts of the message table say (data/main/2-messages.rows), by number: messageText(messages::noRight).
#pragma once

#include "session/Texts.h"

namespace messages {
enum Number {
    attention = 3,
    confirmation,
    error,
    welcome = 9,
    voucherIsFinal = 11,  // the voucher's number follows
    notValid,
    noRight,
    rowIncomplete = 16,
    notDone,
    done,
    saveTitle = 21,
    deleteQuestion,
    saveQuestion = 25,
    inUse = 29,  // an account's name stands before it
    pleaseWait = 31,
    levelsTooLong = 33,
    noFreeCode,
    deleted = 36,
    enterVoucherNumber,
    codeExists,
    nothingFound = 40,
    chooseGroup = 45,
    rowWithoutAmount = 50,
    saveFirst = 55,
    requiredFields,
    voucherNumber = 66,
    voucherClosed = 76,
    leaveUnsaved = 78,
    debit = 82,
    credit,
    debitShort,
    creditShort,
    supervisorCode = 93,
    supervisorTitle,
    beyondStock = 105,
    belowListPrice,  // the price follows, then the next text
    belowListPriceEnd,
    balancesByCurrency,
    faultInVoucher,  // the voucher's number follows
    title = 112,
    value,
    group,
    openingStock,
    dateAndTime = 118,
    userName,
};
}

QString messageTextOr(int number, const Phrase& designed);  // `designed` where the catalog has none
