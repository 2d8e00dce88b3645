// Look-ups and other small helpers for commands that work while a document is typed.
#pragma once

#include "catalog/OwnQueries.h"
#include "forms/document/DocumentCall.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/Texts.h"
#include "toolkit/values/Amount.h"

bool lookUpsAreOff();  // true: a marker file says that commands should look up no stock, prices or balances

Amount amountOf(const Call& call, const QString& name);  // amount of the value with this name; 0 if `name` is empty
QString currentCell(const Call& call, QStringView field);
QString storedRowKey(const Call& call);  // FacCode of the current row; "": it isn't saved yet
struct SavedGoods {
    QString item, price;
};
// What the current row was saved with; nothing: it isn't saved yet, or stands for several records.
std::optional<SavedGoods> savedGoods(const DocumentCall& call);
bool itemWasReplaced(const DocumentCall& call);  // true: the current row was saved with another item
QString itemCodeList(const Call& call);          // item codes of the rows, quoted for SQL's "In (…)"; "": none

// Value of `column` in the record with this code. The key of `table` must be called like the table with "Code" behind
// it, such as SubjectCode in Subject.
QString codeTableValue(const QString& table, const QString& column, const QString& code);

// Last item code without Latin letters, as texts are sorted, in a group, or with "" of all goods. If there is none, the
// group's code with zeros behind it, so that the next code is the group's first.
QString lastGoodsCode(const QString& table, const QString& group);

// How the list for showFigure() names its places: as fields of the header, or as values such as "Variable.X".
enum class Places { HeaderFields, ValueNames };
// Shows a figure in the places that `names` lists with commas: the first takes the figure, the second `word`, the third
// the figure without its sign, the fourth the figure without separators of thousands.
void showFigure(DocumentCall& call, const QString& names, Places places, Amount figure, const QString& word);

// Deletes the current row and updates the totals below the grid. The user isn't asked, and the scripts of the row's
// cells don't run.
void deleteCurrentRow(DocumentCall& call);

inline constexpr Phrase countMissing{
    u"لطفاً تعداد را وارد نمائید. سطر اضافی را با Ctrl+Del حذف کنید.",
    u"Please fill the column of quantities. Ctrl+Del deletes a row that shouldn't be there.",
    u"أدخل الكمية. احذف السطر الزائد بـ Ctrl+Del."},
    beyondStore{u"تعداد وارد شده از موجودی انبار بیشتر می باشد", u"The quantity exceeds the stock of the store",
                u"الكمية المدخلة أكبر من رصيد المخزن"};
void warn(const Call& call, const QString& text);  // shows the text in a box, and afterwards in the status bar
void holdCursorAndStop(DocumentCall& call);
// Tests the right to save the document. False: the user lacks it, and was told so.
bool mayWrite(const DocumentCall& call);
