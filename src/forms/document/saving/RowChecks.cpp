#include "forms/document/saving/RowChecks.h"

#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/ProposedRow.h"
#include "catalog/DocumentKinds.h"
#include "catalog/Options.h"
#include "catalog/formulas/Formula.h"
#include "forms/document/saving/CodeChecks.h"
#include "forms/document/saving/RowRecords.h"
#include "session/Services.h"
#include "toolkit/table/RequiredColumns.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase wrongDiscount{u"اشکال در تخفیف", u"Error in Data", u"خطأ في الخصم"},
    wrongAmount{u"قیمت کل با مبلغ و تعداد برابر نیست", u"The amount isn't price × quantity",
                u"المبلغ الإجمالي لا يساوي السعر في الكمية"},
    ownRule{
        u"اگر فرم قاعده قیمت خود را دارد، به ستون ControlFiTed با پیش‌فرض * نیاز دارد",
        u"a form with a price rule of its own needs a column ControlFiTed with the default *",
        u"النموذج الذي له قاعدة سعر خاصة يحتاج إلى عمود ControlFiTed بالقيمة الافتراضية *"},
    incompleteRow{u"ردیف %1 کامل نیست: «%2» را وارد کنید", u"Record # %1 is incomplete. Complete \"%2\"",
                  u"السطر %1 غير مكتمل: أدخل «%2»"},
    tooLarge{u"عدد بیش از 15 رقم دارد", u"The number has more than 15 digits", u"العدد يتجاوز 15 رقما"},
    inRow{u"%1 :  ردیف %2", u"%1 :  Record # %2", u"%1 :  صف %2"};

bool fail(const DocumentCall& call, const QString& text, const QString& field, int row) {
    ShowInfoBox(text);
    call.window.focusCell(field, row);
    call.window.showProblem(text);
    call.abandon();
    return false;
}

bool failInRow(const DocumentCall& call, const QString& what, const QString& field, int row) {
    return fail(call, inRow.text().arg(what).arg(row), field, row);
}

bool refuseIncomplete(const DocumentCall& call, int row) {
    const TZyColumn& unfilled = *unfilledColumn(call.grid(), row);
    const QString title = unfilled.Title.trimmed(), name = title.isEmpty() ? unfilled.FieldName : title;
    return fail(call, incompleteRow.text().arg(QString::number(row), name), unfilled.FieldName, row);
}

// The books keep 15 digits: a longer number would be stored, added up and posted as three different ones.
bool isTooLarge(const TZyColumn& column, const QString& text) {
    const bool isSummed = column.ColumnType == EtCurency || sameName(column.FieldName, u"FCount");
    return isSummed && text.size() > 15 && StripSeparators(text).remove(u'-').section(u'.', 0, 0).trimmed().size() > 15;
}

bool checkSizes(const DocumentCall& call) {
    const GridTable& grid = call.grid();
    for (const int row : grid.dataRows())
        for (int index = 1; index < grid.columnCount(); ++index)
            if (const TZyColumn& column = grid.column(index); isTooLarge(column, grid.cell(index, row)))
                return failInRow(call, tooLarge, column.FieldName, row);
    for (int index = 0; index < call.form.MasterColumn.columnCount(); ++index)
        if (const TZyColumn& field = call.form.MasterColumn.column(index);
            field.FieldKind == fkData && isTooLarge(field, field.Value()))
            return fail(call, field.Title + QStringLiteral(": ") + tooLarge.text(), {}, grid.currentRow());
    return true;
}

bool refuseWith(const DocumentCall& call, const Refusal& refusal) {
    refuse(call, refusal);
    call.abandon();
    return false;
}

bool checkCodes(const DocumentCall& call) {
    std::vector<int> rows;
    for (const int row : call.grid().dataRows()) rows.push_back(row);
    const std::optional<Refusal> refused = refusedCode(call, rows);
    return !refused || refuseWith(call, *refused);
}

class AmountColumns {
public:
    AmountColumns(GridTable& grid, AmountCheck check)
        : m_count(Column::byName(grid, u"FCount")),
          m_price(Column::byName(grid, u"Fi")),
          m_amount(Column::byName(grid, u"Price")),
          m_rest(Column::byName(grid, u"AmountRest")),
          m_exact(check == AmountCheck::Exact) {}

    // Whether the row lacks its amount, though quantity × price gives one: its goods would cost nothing.
    bool isMissing(int row) const {
        return m_amount.exists() && m_amount.text(row).isEmpty() &&
               std::abs(read(m_count, row).toDouble() * read(m_price, row).toDouble()) >= 1;
    }

    // Whether the row's amount is quantity × price. An unfilled row passes unchecked, and so may the row after it, or
    // the first row if the second is unfilled or has the price 0: shops' own forms may rely on that.
    bool agree(int row) const {
        if (std::abs(read(m_count, row).toDouble() * read(m_price, row).toDouble()) > 1e20) return false;
        if (m_amount.exists() && m_amount.text(row).isEmpty()) return true;
        if (!isFilled(row) || !isFilled(row == 1 ? 2 : row - 1)) return true;
        if (row == 1 && !m_exact && m_price.text(2) == u"0") return true;
        const Amount product = read(m_count, row) * read(m_price, row) + m_rest.amount(row),
                     amount = read(m_amount, row);
        if (asInvoiced(product) == amount) return true;
        return m_exact ? product == amount : product.truncated() == amount.truncated();
    }

    // Whether the stored amount wasn't quantity × price either: a form with a price rule of its own has saved the row.
    bool hadOwnRule(const DocumentCall& call, int row) const {
        const auto stored = [&](const Column& column) {
            return plain(call.state.storedRows.storedCell(call.grid(), row, column.index()));
        };
        const Amount product = stored(m_count) * stored(m_price) + stored(m_rest), amount = stored(m_amount);
        return !amount.isZero() && asInvoiced(product) != amount && product.truncated() != amount.truncated();
    }

private:
    bool isFilled(int row) const {
        return !m_count.text(row).isEmpty() && !m_price.text(row).isEmpty() && !m_amount.text(row).isEmpty();
    }
    Amount read(const Column& column, int row) const {
        return plain(m_exact ? column.text(row).section(u'/', 0, 3) : column.text(row));
    }
    static Amount plain(QString text) { return amountOrZero(text.remove(u'/')); }

    Column m_count, m_price, m_amount, m_rest;
    bool m_exact;
};

bool checksAreOn(const GridTable& grid) {
    const QString foreignPrice = grid.GetByName(u"FiEx", 1).trimmed();
    return (foreignPrice.isEmpty() || foreignPrice == u"0") && !optionIs(u"ControlFiTed", u"off") &&
           grid.GetByName(u"ControlFiTed", 1).trimmed() != u"*";
}

// Whether the document can be saved with this incomplete row. If the save would leave the row out, it must hold nothing
// that somebody has typed, since totals and voucher count it all the same.
bool mayStayIncomplete(const DocumentCall& call, int row, bool onlyIfEmpty) {
    GridTable& grid = call.grid();
    const Column goods = Column::byName(grid, goodsColumn(call));
    if (onlyIfEmpty && (goods.exists() ? !goods.text(row).isEmpty() : !isUntouched(grid, row))) return false;
    const bool lacksCount = !goods.text(row).isEmpty() && sameName(unfilledColumn(grid, row)->FieldName, u"FCount");
    if (lacksCount && optionIs(u"ZeroCount", u"no")) return false;  // this shop accepts no goods without a quantity
    if (isStoredRow(call, row) || hasSpecialRecords(call, row)) return true;
    const int id = grid.rowId(row);
    return holdsOnlyProposals(grid, row) ||
           (call.state.filledByKey.contains(id) && !call.state.typed.rows.contains(id));
}

}  // namespace

bool checkFirstRow(const DocumentCall& call) {
    return !saveRules(call.profile).needsFirstRow || call.grid().CanSaveRow(1) || refuseIncomplete(call, 1);
}

bool checkRows(const DocumentCall& call) {
    if (!checkSizes(call) || !checkCodes(call)) return false;
    const SaveRules& rules = saveRules(call.profile);
    GridTable& grid = call.grid();
    const bool checksAmounts = checksAreOn(grid), on = rules.amounts != AmountCheck::None && checksAmounts;
    // Delivery notes may have any amounts or none. So may AType 3 of SType 1, a kind of shops' own forms.
    // (chequeAtBankKind is also 3, but of the SType of cheques.)
    const bool freeAmounts = rules.amounts == AmountCheck::WholeParts && call.form.SType == 1 &&
                             (call.form.AType == deliveryNoteKind || call.form.AType == 3);
    const AmountColumns amounts(grid, rules.amounts);
    const Column price = Column::byName(grid, u"Fi"), discount = Column::byName(grid, u"RTKK"),
                 control = Column::byName(grid, u"Err_RTKK");
    // Err_RTKK is a column of shops' own forms. The discount RTKK must equal it under AmountCheck::Exact, and must
    // differ from it under AmountCheck::WholeParts.
    const bool mustEqualControl = rules.amounts == AmountCheck::Exact;

    for (const int row : grid.dataRows()) {
        if (on && control.exists() && !price.text(row).isEmpty() &&
            (control.text(row) == discount.text(row)) != mustEqualControl)
            return failInRow(call, wrongDiscount, "RTKK", row);
        const auto isTouched = [&] { return !call.state.storedRows.isUntouched(grid, row); };
        if (checksAmounts && !freeAmounts && amounts.isMissing(row) && isTouched())
            return refuseWith(call, {.text = wrongAmount, .field = "Fi", .row = row});
        if (on && !freeAmounts && !amounts.agree(row) && isTouched() && !amounts.hadOwnRule(call, row))
            return fail(call, QStringLiteral("%1 (%2)").arg(inRow.text().arg(wrongAmount).arg(row), ownRule), "Fi",
                        row);
        if (!grid.CanSaveRow(row) && !mayStayIncomplete(call, row, on && rules.needsEveryRow))
            return refuseIncomplete(call, row);
    }
    return true;
}
