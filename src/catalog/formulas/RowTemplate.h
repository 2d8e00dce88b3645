// Texts made from one record: voucher descriptions, list titles, search conditions.
#pragma once

#include "toolkit/table/ZyColumn.h"

#include <QRegularExpression>
#include <QString>

// "[name]" is a value of the record. A part in braces vanishes when its values joined are empty or "0", so
// "فاکتور [FactorNum]{، چک [ChequeNum]}" only speaks of a cheque where there is one.
// `year` is what "[ActiveYear]" means, when not the user's.
QString ExpandRowTemplate(const QString& text, const TDualList& values, const QString& year = {});
QRegularExpression anyTextOf(const QString& text);  // matches the expanded text of any record
// Expands an option of a definition that is opened. Where the option reads as a condition, no value can change that.
QString ExpandRowOption(const QString& text, const TDualList& values);

// "(Name Like '%ali%')", exact or for other types "(Qty=1250)": one condition of a search.
QString BuildFieldCondition(const TZyColumn& column, const QString& value, bool exact);
