// Lists of goods to order again: only the items stay whose stock has fallen below their limit.
#include "actions/Command.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/rows/WholeRows.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "forms/list/ListCall.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// M16 takes the limit that the opening stock named for the item: in its store when the filter names one, else in all.
void fillOpeningLimits(const ListCall& call) {
    const bool byStore = call.state.SqlCommandFilter.contains(u"AnbarColCode");
    const auto keyOf = [&](const QString& item, const QString& store) {
        return std::pair(item.trimmed().toLower(), byStore ? CleanTextToInt64(store) : 0);
    };
    QHash<std::pair<QString, qint64>, Amount> limits;
    TZyQuery opening =
        companyRecords(sql("Select MaterialCode, AnbarColCode, FC4 From FactorRow Where %c", ofOpeningStock));
    for (; !opening.atEnd(); opening.next()) {
        const auto key = keyOf(opening.text(0), opening.text(1));
        if (!byStore || !limits.contains(key)) limits[key] += amountOrZero(opening.text(2));
    }
    TRamTable& rows = call.memory();
    const Column item = Column::byField(rows, u"MaterialCode"), store = Column::byField(rows, u"AnbarColCode");
    const Column limit = Column::byField(rows, u"M16");
    for (const int row : rows.dataRows()) {
        const auto found = limits.constFind(keyOf(item.text(row), store.text(row)));
        limit.set(row, found == limits.constEnd() ? QString() : found->text());
    }
}

struct LimitRule {
    bool readsOpeningLimits = false;
    bool dropsMarked = false;  // rows go whose second number is below the first; else those stay where it is above
};

// The list keeps its title, and its totals are now those of few items.
void tellOfLimit(ListCall& call) {
    const QString name = QStringLiteral("ReorderLimit");
    call.state.titleValues.removeIf([&](const FilterWords& each) { return each.fieldName == name; });
    call.state.titleValues.append({Phrase{u"موجودی", u"Stock", u"الرصيد"}.text(), name,
                                   Phrase{u"زیر نقطه سفارش", u"Below the reorder level", u"تحت حد الطلب"}.text()});
}

void keepByLimit(ListCall& call, const LimitRule& rule) {
    if (!showsRows(call, NeededRows::All)) return;  // who searched for an item would take its rows for all that run out
    TRamTable& rows = call.memory();
    const Items names = commaItems(call.p1);
    const auto column = [&](QStringView name) { return Column::byField(rows, name); };
    const Column first = column(names[0]), second = column(names[1]), third = column(names.value(2));
    const Column hasLimit = column(u"M16"), tag = column(u"Tag");
    const bool testsThird = !names.value(2).trimmed().isEmpty();
    if (rule.readsOpeningLimits) fillOpeningLimits(call);
    keepRows(rows, [&](int row) {
        const bool beyond = rule.dropsMarked
                                ? second.amount(row) < first.amount(row)
                                : second.amount(row) > first.amount(row) && hasLimit.amount(row) > Amount();
        const bool marked = beyond || (testsThird && third.amount(row).isZero());
        tag.set(row, marked ? QStringLiteral("1") : QStringLiteral("0"));
        return marked != rule.dropsMarked;
    });
    if (!rule.dropsMarked) tellOfLimit(call);
}

}  // namespace

extern const Commands listReorderCommands = {
    {"ControlLimit", In::List, "stock column, limit column[, column]",
     "Keeps the items below their limit whose M16 is above 0, and those with 0 in the third column",
     with(keepByLimit, {})},
    {"ControlLimit", In::List2, "limit column, value column[, column]",
     "Drops the rows whose value is below the limit, and those with 0 in the third column",
     with(keepByLimit, {.dropsMarked = true})},
    {"ControlLimitNesbati", In::List, "stock column, limit column[, column]",
     "Reads each item's limit in M16 from the opening stock, then keeps the items below theirs, and those with 0 "
     "in the third column",
     with(keepByLimit, {.readsOpeningLimits = true})},
};
