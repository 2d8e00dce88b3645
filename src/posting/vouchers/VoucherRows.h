// Voucher lines: completes a record (stamps, account name, signed and currency amounts), refuses what carries nothing,
// and writes it. Amounts below zero change sides.
#pragma once

#include "toolkit/table/ZyColumn.h"
#include "toolkit/values/Amount.h"

#include <QString>
#include <QStringList>

#include <vector>

// `condition` is SQL. Both answer how many rows they met.
QString DeleteDocument(const QString& table, const QString& condition);
QString DelMarkDocument(const QString& table, const QString& condition);

// Two steps, since everything that asks, looks up or refuses comes before the transaction of a posting.
enum class RowTarget { Company, SecondDatabase };
struct RowNotice {
    QString text;
    bool alert = false;  // shown in passing; false: in a message box
};
struct RowVerdict {
    bool accepted = false;
    std::vector<RowNotice> notices;
    QString reason;  // why it wasn't accepted, also where no notice says so
};
struct LineStamp {  // who first posted the document, and when
    QString user, date, time;
};
LineStamp stampOfNow();
RowVerdict completeVoucherRow(TDualList& record, RowTarget target, bool evenWithoutAmounts, const LineStamp& stamp);
// Of a completed record: the new row's key, or how many rows were updated.
QString InsertDocument(const QString& table, TDualList& record, TFormMode mode, RowTarget target);
void showNotices(const std::vector<RowNotice>& notices);

// SQL for the lines that count: the others were replaced when their document was posted again.
inline const QString lineIsInUse = QStringLiteral("IsNull(NotUse,'')<>'1'");

// SQL for the lines that somebody typed into a voucher: neither a document nor a register of cheques or cash posted
// them.
inline constexpr QStringView lineIsTyped = u"IsNull(ObjectNum,0)=0 And IsNull(IDCheck,0)=0 And IsNull(STypeText,'')=''";

bool loadCurrencyNames();  // from the company's list, for the session; false: none is the base currency

// For an Update of stored lines: their pairs of currency columns, from their amounts and the name of their currency.
QString currencyColumnsOfLines();
