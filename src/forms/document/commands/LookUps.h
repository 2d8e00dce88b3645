// Common look-ups for commands that ask the books while a document is typed, or check the typed values.
#pragma once

#include "catalog/OwnQueries.h"
#include "forms/document/DocumentCall.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/Texts.h"
#include "toolkit/values/Amount.h"

bool lookUpsAreOff();  // true: the line is slow, so this installation does without stock, prices and balances

Amount amountOf(const Call& call, const QString& name);  // amount of the value with this name; no name: 0
QString currentCell(const Call& call, QStringView field);
QString storedRowKey(const Call& call);          // FacCode of the current row; "" while it isn't saved
bool itemWasReplaced(const DocumentCall& call);  // the current row was saved with another item
QString itemCodeList(const Call& call);          // codes of all rows, quoted for "In (…)"; "": no row has one

// A field of the record with this code in a table of codes. The table's key is its own name with "Code" behind it.
QString codeTableValue(const QString& table, const QString& column, const QString& code);

// Highest item code in a group, or of all goods. Without any goods it is the code before the first one: the group's
// code and zeros.
QString lastGoodsCode(const QString& table, const QString& group);

// Writes a figure into up to four places: with its sign, as the word for its side, without its sign, and as a plain
// number.
enum class Places { HeaderFields, ValueNames };
void showFigure(DocumentCall& call, const QString& names, Places places, Amount figure, const QString& word);

// Deletes without a question, and without running the scripts of the row's cells.
void deleteCurrentRow(DocumentCall& call);

inline constexpr Phrase countMissing{u"لطفاً تعداد را وارد نمائید", u"Please fill the column", u"يرجى إدخال الكمية"},
    beyondStore{u"تعداد وارد شده از موجودی انبار بیشتر می باشد", u"The quantity exceeds the stock of the store",
                u"الكمية المدخلة أكبر من رصيد المخزن"};
void warn(const Call& call, const QString& text);  // shows the text in a box, and afterwards in the status bar
void holdCursorAndStop(DocumentCall& call);
// Tests the right that a save of the document needs; false: the user was refused.
bool mayWrite(const DocumentCall& call);
