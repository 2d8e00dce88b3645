// Marks an order as complete if two quantity columns of the rows on show agree, and no item of the order is missing.
// In the column KalaTarkib, the row of a composite item has 1 to 8, and the rows of its parts have numbers above 10
// that begin with the same digit.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "forms/document/commands/LookUps.h"
#include "forms/document/commands/upkeep/StoredWrites.h"
#include "toolkit/values/Texts.h"

#include <QSet>

namespace {

struct OrderRows {
    explicit OrderRows(const Call& call)
        : end(call.grid().rowCount()),
          item(Column::byField(call.grid(), u"MaterialCode")),
          mark(Column::byField(call.grid(), u"KalaTarkib")),
          first(Column::byField(call.grid(), call.p2)),
          second(Column::byField(call.grid(), call.p3)) {}

    bool isComposite(int row) const { return mark.amount(row) > Amount() && mark.amount(row) < Amount(9); }
    bool isPart(int row) const { return mark.amount(row) > Amount(10); }

    int end;
    Column item, mark, first, second;
};

// Whether the second quantity of each composite item is the sum of its parts' first ones. False also if the rows have
// no composite items.
bool compositesAgree(const OrderRows& rows) {
    QHash<QString, Amount> parts;
    for (int row = 1; row < rows.end; ++row)
        if (rows.isPart(row)) parts[rows.mark.text(row).left(1)] += rows.first.amount(row);
    bool found = false;
    for (int row = 1; row < rows.end; ++row) {
        if (!rows.isComposite(row)) continue;
        if (rows.second.amount(row) != parts.value(rows.mark.text(row))) return false;
        found = true;
    }
    return found;
}

// Whether both quantities are the same text in each row. If some row has only the first one, its item may be split over
// several rows, so the sums of each item are compared instead.
bool quantitiesAgree(const OrderRows& rows) {
    QHash<QString, Amount> differences;
    bool isSplit = false, sameTexts = true;
    for (int row = 1; row < rows.end; ++row) {
        const Amount first = rows.first.amount(row), second = rows.second.amount(row);
        differences[rows.item.text(row)] += first - second;
        isSplit |= second.isZero() && !first.isZero() && !rows.item.text(row).isEmpty();
        sameTexts &= rows.first.text(row) == rows.second.text(row);
    }
    return isSplit ? std::ranges::all_of(differences, &Amount::isZero) : sameTexts;
}

// Whether the rows have all items of the order. With `composite`, the answer is true as soon as one row is a part of a
// composite item. If items are missing, the first of them decides: it may stand in the stored rows that `elsewhere`
// selects.
bool hasAllItems(const OrderRows& rows, bool composite, const QString& order, const QString& elsewhere) {
    QSet<QString> items;
    for (int row = 1; row < rows.end; ++row) {
        if (composite && rows.isPart(row)) return true;
        if (!composite || rows.mark.amount(row) < Amount(9)) items << rows.item.text(row);
    }
    TZyQuery query = companyQuery();
    for (const QString& code :
         query.ExecSQL(sql("Select MaterialCode From FactorRow Where %c Order By FacCode", order), "MaterialCode"))
        if (!items.contains(code.trimmed()))
            return !elsewhere.isEmpty() &&
                   query.ExecSQL(sql("Select Top 1 MaterialCode From FactorRow Where (%c) And MaterialCode=%s",
                                     elsewhere, code)) > 0;
    return true;
}

void markCompletion(DocumentCall& call) {
    if (!mayStore(call)) return;
    const OrderRows rows(call);
    const Items conditions = itemsOf(call.p1, u"-");
    const QString order = ResolveFormTokensInSql(call.form, conditions[0]);
    const bool composite = compositesAgree(rows);
    const bool complete = (composite || quantitiesAgree(rows)) &&
                          hasAllItems(rows, composite, order, ResolveFormTokensInSql(call.form, conditions.value(1)));
    companyQuery().RunSQL(sql("Update Factor Set FlagVaziat=%n,Vaziat=%u Where %c", complete ? 2 : 1,
                              complete ? "تکمیل" : "تکمیل نشده", order));
}

}  // namespace

extern const Commands documentCompletionCommands = {
    {"ControlMoavagh", In::Documents, "condition of the order[-where a missing item may stand]; quantity; quantity",
     "Marks the order as complete when the two columns agree and the rows have all its items, else as not complete",
     markCompletion, threePacked},
};
