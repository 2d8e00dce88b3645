// Commands for the sale kind, which chooses one of an item's five price lists: its number, its caption, and new prices
// for all rows.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/appending/Source.h"
#include "toolkit/values/SameWords.h"

namespace {

// Captions of the sale kinds. Documents store them, so they are the same in every language.
const QStringList captions{"فروش عمده", "فروش جزيي", "ليست 5%", "فروش ناخالص", "قيمت کارخانه"};

// False: a third parameter is ignored, and the answer is the sale kind itself.
struct LimitRule {
    bool namesResult = true;
};

// With 5 as the highest, a 7 is written back as 5 and answered as 5. A 0, a negative number or a
// text without a number is answered as "1", but the field keeps what it holds.
void limitKind(Call& call, const LimitRule& rule) {
    const qint64 kind = CleanTextToInt64(call.value(call.p1));
    if (kind > CleanTextToInt64(call.p2)) call.setValue(call.p1, call.p2);
    call.result = kind > 0 ? call.value(call.p1) : "1";
    if (rule.namesResult && !call.p3.isEmpty()) call.result = call.value(call.p3);
}

// The position in the list is the kind, counted from 1: the third caption sets KindSale to 3. A
// caption that isn't in the list leaves KindSale as it is.
void kindFromCaption(Call& call) {
    call.result = call.value("Master.F27");
    for (qsizetype index = 0; index < captions.size(); ++index)
        if (sameWords(captions[index], call.result)) call.setValue("Master.KindSale", QString::number(index + 1));
}

void captionFromKind(Call& call) {
    // value() gives an empty text outside the list, so a kind of 0 or 6 leaves F27 alone.
    const QString caption = captions.value(CleanTextToInt64(call.value("Master.KindSale")) - 1);
    if (!caption.isEmpty()) call.setValue("Master.F27", caption);
    call.result = call.value("Master.SubjectCode");
}

void priceAllRows(Call& call) {
    // Kinds outside 1 to 5 move to the nearest end, so an empty kind prices by the first column.
    // The third parameter must name a column for each kind that can occur.
    const qint64 kind = std::clamp<qint64>(CleanTextToInt64(call.value(call.p2)), 1, captions.size());
    takeItemPrices(call, itemsOf(call.p3, u"-")[kind - 1], u"MaterialCode", call.p1);
}

// Choice 2 copies Fr2 to Fi and tt2 to TakhfifKK. Without an item in the row, or with another
// choice, both fields stay as they are.
void takePriceAndDiscount(Call& call) {
    const QString choice = call.value(call.p1).trimmed();
    if (currentCell(call, u"MaterialCode").isEmpty() || (choice != u"1" && choice != u"2")) return;
    call.setValue("Fi", call.value("Fr" + choice));
    call.setValue("TakhfifKK", call.value("tt" + choice));
}

// Goods with a price aren't free, so their mark in Fc21 goes. The grid counts as modified only if
// a mark was really cleared.
void unmarkPricedGifts(Call& call) {
    GridTable& grid = call.grid();
    const Column price = Column::byField(grid, u"Fi"), gift = Column::byField(grid, u"Fc21");
    for (const int row : grid.dataRows()) {
        if (price.amount(row).isZero() || gift.text(row).isEmpty()) continue;
        gift.set(row, {});
        grid.Modify = true;
    }
    // The cursor goes to the last row in the same column, whether or not a mark was cleared.
    grid.placeCursor(grid.currentCol(), grid.rowCount() - 1);
    call.result.clear();
}

}  // namespace

// ChkKindSale stands here twice, since in a quick sale a third parameter must not replace the
// answer.
extern const Commands documentSaleKindCommands = {
    {"ChkKindSale", In::FullDocuments, "sale kind; highest kind; result",
     "Keeps the sale kind within the highest; answers it, or the third value", with(limitKind, {})},
    {"ChkKindSale", In::QuickSale, "sale kind; highest kind", "Keeps the sale kind within the highest and answers it",
     with(limitKind, {.namesResult = false})},
    {"ChkKindSaleNext", In::Document, "", "KindSale follows the caption in F27", kindFromCaption},
    {"ChkKindSaleNext1", In::Document, "", "F27 takes the caption of KindSale", captionFromKind},
    {"ReplaceFiKindSale", In::FullDocuments, "price column; sale kind; item's column of kind 1-of kind 2…",
     "Every row takes its item's price for the sale kind", priceAllRows},
    {"SetFiTakh", In::FullDocuments, "choice, 1 or 2", "Price and discount from Fr1 and tt1, or Fr2 and tt2",
     takePriceAndDiscount},
    {"ScanEshantion", In::Document, "", "Rows with a price lose the mark of free goods", unmarkPricedGifts},
};
