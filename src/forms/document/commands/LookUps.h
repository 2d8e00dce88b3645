// Common look-ups of commands that ask the books while a document is typed, or check the typed values.
#pragma once

#include "catalog/OwnQueries.h"
#include "forms/document/DocumentCall.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/Texts.h"
#include "toolkit/values/Amount.h"

bool lookUpsAreOff();  // an installation with a slow line does without stock, prices and balances

Amount amountOf(const Call& call, const QString& name);  // of a value name; no name: 0
QString currentCell(const Call& call, QStringView field);
QString storedRowKey(const Call& call);          // FacCode of the current row; "" while it isn't saved
bool itemWasReplaced(const DocumentCall& call);  // the current row was saved with another item
QString itemCodeList(const Call& call);          // codes of all rows, quoted for "In (…)"; "": no row has one

// A column of one record in a table of codes, whose key is the table's name with "Code" behind it.
QString codeTableValue(const QString& table, const QString& column, const QString& code);

// Of a group, or of all goods. Where there are none it is the one before the first: the group's code and zeros.
QString lastGoodsCode(const QString& table, const QString& group);

// A figure into up to four places: with its sign, its word, without sign, and as a plain number.
enum class Places { HeaderFields, ValueNames };
void showFigure(DocumentCall& call, const QString& names, Places places, Amount figure, const QString& word);

void deleteCurrentRow(DocumentCall& call);  // without a question, and without the scripts of its cells

inline constexpr Phrase countMissing{u"لطفاً تعداد را وارد نمائید", u"Please fill the column", u"يرجى إدخال الكمية"},
    beyondStore{u"تعداد وارد شده از موجودی انبار بیشتر می باشد", u"The quantity exceeds the stock of the store",
                u"الكمية المدخلة أكبر من رصيد المخزن"};
void warn(const Call& call, const QString& text);  // in a box, and afterwards in the status bar
void holdCursorAndStop(DocumentCall& call);
bool mayWrite(const DocumentCall& call);  // by the right that saving the document asks for; false: refused
