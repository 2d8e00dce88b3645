#include "forms/document/saving/RowChecks.h"

#include "actions/Script.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/LastRow.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/SourceQueries.h"
#include "catalog/formulas/Formula.h"
#include "forms/document/saving/RowRecords.h"
#include "session/Markers.h"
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
    incompleteRow{u"لطفا اطلاعات مربوط به برگه را کامل نمائید", u"Please Complete The Data",
                  u"يرجى إكمال بيانات المستند"},
    isGone{u"«%1» دیگر وجود ندارد: حذف شده یا کد دیگری گرفته است",
           u"\"%1\" is no longer there: it was deleted or has another code",
           u"«%1» لم يعد موجودا: حذف أو أعطي رمزا آخر"},
    isGroup{u"«%1» زیرمجموعه گرفته است و خود آن دیگر انتخاب نمی‌شود",
            u"\"%1\" has got codes below it and can no longer be chosen itself",
            u"أصبحت للرمز «%1» فروع ولا يمكن اختياره نفسه"},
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

QString missingField(const GridTable& grid, int row) {
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const QString text = column.ValueRow(row).trimmed();
        if (mustBeFilled(column) && (column.isNumber() ? CleanTextToReal(text) == 0 : text.isEmpty()))
            return column.FieldName;
    }
    return {};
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

// The table in which a column's exit script finds the goods or the store that is typed.
QString tableBehind(const DocumentCall& call, const TZyColumn& column) {
    if (!sameName(column.OnExit.EventName, u"Functions")) return {};
    for (const Step& step : scriptSteps(column.OnExit.Param1, call.form))
        if ((step.name == u"SearchMaterial" || step.name == u"Select") && sameName(step.p1, column.FieldName))
            return step.p3.section(u',', 0, 0).trimmed();
    return {};
}

// What the stored row still has, too, isn't judged: it may come from before the codes.
bool isStoredWith(const DocumentCall& call, int row, const QString& field, const QString& code) {
    const qint64 key = CleanTextToInt64(call.grid().GetByField(u"FacCode", row));
    return key != 0 && call.query().ExecSQL(sql("Select FacCode From %c Where FacCode=%n And %i=%s",
                                                call.form.TableName, key, field, code)) > 0;
}

// One statement tells it of a sound document.
bool areAllKnown(const QString& table, const QSet<QString>& codes) {
    QStringList texts;
    for (const QString& code : codes) texts << sql("%s", code);
    return texts.isEmpty() || companyQuery().ExecSQL(sql("Select Distinct %cCode From %c Where %cCode In (%c)", table,
                                                         table, table, texts.join(u','))) == texts.size();
}

// Somebody may have deleted or recoded it since it was typed.
bool checkCodes(const DocumentCall& call) {
    const GridTable& grid = call.grid();
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const QString table = tableBehind(call, column);
        if (table.isEmpty()) continue;
        QSet<QString> codes;
        for (const int row : grid.dataRows()) codes << grid.cell(index, row).trimmed();
        codes.remove(QString());
        if (areAllKnown(table, codes)) continue;
        QSet<QString> known{QString()};
        for (const int row : grid.dataRows()) {
            const QString code = grid.cell(index, row).trimmed();
            if (known.contains(code)) continue;
            const QString record = sql("Select %cCode From %c Where %cCode=%s", table, table, table, code);
            if (companyQuery().ExecSQL(record) == 0 && !isStoredWith(call, row, column.FieldName, code))
                return failInRow(call, isGone.text().arg(code), column.FieldName, row);
            known << code;
        }
    }
    return true;
}

// The table of goods or accounts in which a typed code must be one without others below it.
QString tableOfLeaves(const DocumentCall& call, const TZyColumn& column) {
    if (!sameName(column.OnExit.EventName, u"Functions")) return {};
    for (const Step& step : scriptSteps(column.OnExit.Param1, call.form)) {
        if (!sameName(step.p1.section(u'.', -1), column.FieldName)) continue;
        if (step.name == u"SearchMaterial" && !isSet(Marker::GroupsAsGoods)) return QStringLiteral("Material");
        if (step.name == u"SearchHesab" && step.p3.startsWith(u"Subject,") && step.p3.endsWith(u",True"))
            return QStringLiteral("Subject");
    }
    return {};
}

struct CodesFound {
    qsizetype count = 0;
    QString group;
};

// A code's first child may have come since it was typed. One that has entries became a group all the same, as the user
// said.
CodesFound findCodes(const QString& table, const QSet<QString>& codes) {
    QStringList texts;
    for (const QString& code : codes)
        if (!code.isEmpty()) texts << sql("%s", code);
    if (texts.isEmpty()) return {};
    const QString code = table + "Code", entries = table == u"Material" ? "FactorRow" : "Documents";
    const QStringList groups = companyQuery().ExecSQL(
        sql("Select Case When Exists(Select 1 From %i c Where c.ParentCode=t.%i) And Not Exists(Select 1 From %i e "
            "Where e.%i=t.%i) Then t.%i Else '' End As GroupCode From %i t Where t.%i In (%c) Order By t.%i",
            table, code, entries, code, code, code, table, code, texts.join(u','), code),
        "GroupCode");
    const auto group = std::ranges::find_if(groups, [](const QString& each) { return !each.trimmed().isEmpty(); });
    return {groups.size(), group == groups.end() ? QString() : group->trimmed()};
}

bool isStoredInHeader(const DocumentCall& call, const QString& field, const QString& code) {
    const qint64 id = CleanTextToInt64(call.header(u"FactorId"));
    return id != 0 && call.query().ExecSQL(sql("Select FactorId From %c Where FactorId=%n And %i=%s",
                                               call.form.BaseTable, id, field, code)) > 0;
}

// Goods and accounts that were typed; a document that posts nothing has no other judge of its party.
bool checkLeaves(const DocumentCall& call) {
    const GridTable& grid = call.grid();
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const QString table = tableOfLeaves(call, column);
        if (table.isEmpty()) continue;
        QSet<QString> codes;
        for (const int row : grid.dataRows()) codes << grid.cell(index, row).trimmed();
        const QString group = findCodes(table, codes).group;
        if (group.isEmpty()) continue;
        for (const int row : grid.dataRows())
            if (grid.cell(index, row).trimmed() == group)
                return failInRow(call, isGroup.text().arg(group), column.FieldName, row);
    }
    for (int index = 0; index < call.form.MasterColumn.columnCount(); ++index) {
        const TZyColumn& field = call.form.MasterColumn.column(index);
        const QString table = tableOfLeaves(call, field);
        const QString code = field.Value().trimmed();
        if (table.isEmpty() || code.isEmpty()) continue;
        const CodesFound found = findCodes(table, {code});
        if (found.count == 0 && !isStoredInHeader(call, field.FieldName, code))
            return fail(call, isGone.text().arg(code), {}, grid.currentRow());
        if (!found.group.isEmpty()) return fail(call, isGroup.text().arg(code), {}, grid.currentRow());
    }
    return true;
}

class AmountColumns {
public:
    AmountColumns(GridTable& grid, AmountCheck check)
        : m_count(Column::byName(grid, u"FCount")),
          m_price(Column::byName(grid, u"Fi")),
          m_amount(Column::byName(grid, u"Price")),
          m_exact(check == AmountCheck::Exact) {}

    // A row is tested only beside another filled one, but none may leave its goods unbilled.
    bool agree(int row) const {
        if (std::abs(read(m_count, row).toDouble() * read(m_price, row).toDouble()) > 1e20) return false;
        if (m_amount.exists() && m_amount.text(row).isEmpty())
            return (read(m_count, row) * read(m_price, row)).truncated().isZero();
        if (!isFilled(row) || !isFilled(row == 1 ? 2 : row - 1)) return true;
        if (row == 1 && !m_exact && m_price.text(2) == u"0") return true;
        const Amount product = read(m_count, row) * read(m_price, row), amount = read(m_amount, row);
        if (asInvoiced(product) == amount) return true;
        return m_exact ? product == amount : product.truncated() == amount.truncated();
    }

private:
    bool isFilled(int row) const {
        return !m_count.text(row).isEmpty() && !m_price.text(row).isEmpty() && !m_amount.text(row).isEmpty();
    }
    Amount read(const Column& column, int row) const {
        const QString text = m_exact ? column.text(row).section(u'/', 0, 3) : column.text(row);
        return amountOrZero(QString(text).remove(u'/'));
    }

    Column m_count, m_price, m_amount;
    bool m_exact;
};

bool checksAreOn(const GridTable& grid) {
    const QString foreignPrice = grid.GetByName(u"FiEx", 1).trimmed();
    return (foreignPrice.isEmpty() || foreignPrice == u"0") && !optionIs(u"ControlFiTed", u"off") &&
           grid.GetByName(u"ControlFiTed", 1).trimmed() != u"*";
}

// Without goods, a required text is what a row stands for: the number of a cheque, the account of a payment.
bool namesItsRecord(const GridTable& grid, int row) {
    for (int index = 1; index < grid.columnCount(); ++index) {
        const TZyColumn& column = grid.column(index);
        const QString text = column.ValueRow(row).trimmed();
        if (mustBeFilled(column) && column.ColumnType == EtText && !text.isEmpty() && text != column.Default.trimmed())
            return true;
    }
    return false;
}

// A row that isn't stored would still count in the totals and the voucher, so it may carry no amount.
bool mayStayIncomplete(const DocumentCall& call, int row, bool strictly) {
    GridTable& grid = call.grid();
    const Column goods = Column::byName(grid, goodsColumn(call));
    if (strictly && (goods.exists() ? !goods.text(row).isEmpty() : !isUntouched(grid, row))) return false;
    const bool lacksCount = !goods.text(row).isEmpty() && sameName(missingField(grid, row), u"FCount");
    if (lacksCount && optionIs(u"ZeroCount", u"no")) return false;  // the goods would leave unbilled
    if (isStoredRow(call, row) || hasSpecialRecords(call, row)) return true;
    return Column::byName(grid, u"Price").amount(row).isZero() && (goods.exists() || !namesItsRecord(grid, row));
}

}  // namespace

bool checkFirstRow(const DocumentCall& call) {
    const SaveRules& rules = saveRules(call.profile);
    return !rules.needsFirstRow || call.grid().CanSaveRow(1) ||
           fail(call, rules.incomplete, missingField(call.grid(), 1), 1);
}

bool checkRows(const DocumentCall& call) {
    if (!checkSizes(call) || !checkCodes(call) || !checkLeaves(call)) return false;
    const SaveRules& rules = saveRules(call.profile);
    GridTable& grid = call.grid();
    const bool on = rules.amounts != AmountCheck::None && checksAreOn(grid);
    const bool freeAmounts = rules.amounts == AmountCheck::WholeParts && call.form.SType == 1 &&
                             (call.form.AType == 28 || call.form.AType == 3);
    const AmountColumns amounts(grid, rules.amounts);
    const Column price = Column::byName(grid, u"Fi"), discount = Column::byName(grid, u"RTKK"),
                 control = Column::byName(grid, u"Err_RTKK");
    // The invoice's control column holds the discount that is forbidden, the second document's the one that is due.
    const bool controlIsDue = rules.amounts == AmountCheck::Exact;

    for (const int row : grid.dataRows()) {
        if (on && control.exists() && !price.text(row).isEmpty() &&
            (control.text(row) == discount.text(row)) != controlIsDue)
            return failInRow(call, wrongDiscount, "RTKK", row);
        if (on && !freeAmounts && !amounts.agree(row))
            return fail(call, QStringLiteral("%1 (%2)").arg(inRow.text().arg(wrongAmount).arg(row), ownRule), "Fi",
                        row);
        if (!grid.CanSaveRow(row) && !mayStayIncomplete(call, row, on && rules.needsEveryRow))
            return failInRow(call, incompleteRow, missingField(grid, row), row);
    }
    return true;
}
