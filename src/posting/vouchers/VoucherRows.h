// Completes, checks, writes and deletes voucher lines. Completing adds user and time, the account's name,
// signed amounts and those per currency.
#pragma once

#include "toolkit/table/ZyColumn.h"
#include "toolkit/values/Amount.h"

#include <QString>
#include <QStringList>

#include <vector>

// Deletes voucher lines. `condition` is SQL; the result is the number of lines.
QString DeleteDocument(const QString& table, const QString& condition);
// Marks voucher lines as deleted, with the same parameters and result.
QString DelMarkDocument(const QString& table, const QString& condition);

enum class RowTarget { Company, SecondDatabase };
struct RowVerdict {
    bool accepted = false;
    QStringList notices;
    QString reason;  // why the voucher line wasn't accepted
};
struct LineStamp {  // user and time in a voucher line; a document posted again may keep its first old line's
    QString user, date, time;
};
LineStamp stampOfNow();
// Completes and checks a voucher line, but writes nothing: so a posting can check all lines before its transaction.
RowVerdict completeVoucherRow(TDualList& record, RowTarget target, bool evenWithoutAmounts, const LineStamp& stamp);
// Inserts or updates a completed voucher line. Returns the new line's key, or the number of updated lines.
QString InsertDocument(const QString& table, TDualList& record, TFormMode mode, RowTarget target);
void showNotices(const QStringList& notices);

// SQL for voucher lines that count. The others were replaced when their document was posted again.
inline const QString lineIsInUse = QStringLiteral("IsNull(NotUse,'')<>'1'");

// SQL for lines that somebody typed into a voucher, not those that the program has written there.
inline constexpr QStringView lineIsTyped = u"IsNull(ObjectNum,0)=0 And IsNull(IDCheck,0)=0 And IsNull(STypeText,'')=''";

bool loadCurrencyNames();  // reads the company's currencies into the session; false: none of them is the base currency

// SQL for an Update of stored voucher lines: fills the columns of each currency from the lines' amounts and currency
// names.
QString currencyColumnsOfLines();
