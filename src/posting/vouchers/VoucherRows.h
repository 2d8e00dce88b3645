// Voucher lines: a record is completed (stamps, account name, signed and currency amounts), refused if it has no
// amount, and written. An amount below 0 changes from debit to credit, or back.
#pragma once

#include "toolkit/table/ZyColumn.h"
#include "toolkit/values/Amount.h"

#include <QString>
#include <QStringList>

#include <vector>

// Delete voucher lines, or mark them as deleted. `condition` is SQL; the result is the number of lines.
QString DeleteDocument(const QString& table, const QString& condition);
QString DelMarkDocument(const QString& table, const QString& condition);

// Voucher lines are completed and written in two steps, since everything that looks up or refuses comes before the
// transaction of a posting.
enum class RowTarget { Company, SecondDatabase };
struct RowNotice {
    QString text;
    bool alert = false;  // the text only tells that nothing is booked
};
struct RowVerdict {
    bool accepted = false;
    std::vector<RowNotice> notices;
    QString reason;  // why the voucher line wasn't accepted
};
struct LineStamp {  // who first posted the document, and when
    QString user, date, time;
};
LineStamp stampOfNow();
RowVerdict completeVoucherRow(TDualList& record, RowTarget target, bool evenWithoutAmounts, const LineStamp& stamp);
// Writes a completed record. Returns the new line's key, or the number of updated lines.
QString InsertDocument(const QString& table, TDualList& record, TFormMode mode, RowTarget target);
void showNotices(const std::vector<RowNotice>& notices);

// SQL for voucher lines that count. Other lines were replaced when their document was posted again.
inline const QString lineIsInUse = QStringLiteral("IsNull(NotUse,'')<>'1'");

// SQL for lines that somebody typed into a voucher, instead of a document or a register of cheques or cash that posted
// them.
inline constexpr QStringView lineIsTyped = u"IsNull(ObjectNum,0)=0 And IsNull(IDCheck,0)=0 And IsNull(STypeText,'')=''";

bool loadCurrencyNames();  // into the session; false: the company has no base currency

// SQL for an Update of stored voucher lines: fills the columns of each currency from the lines' amounts and currency
// names.
QString currencyColumnsOfLines();
