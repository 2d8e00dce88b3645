// Rows go by what one or two of their cells hold: a text, a sign, a code's length. A column that the list lacks reads
// as empty.
#include "actions/Command.h"
#include "actions/engines/accounts/CodeLevels.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/KeepRows.h"
#include "catalog/OwnQueries.h"
#include "forms/list/ListRows.h"
#include "session/Session.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

namespace {

struct MatchRule {
    bool differs = false;
};

// Scripts write "and" or "or" last, or between the two conditions.
void dropByTwoCells(ListCall& call, const MatchRule& rule) {
    const Items items = commaItems(call.p1);
    const auto joins = [&](int item) {
        return sameName(items[item].trimmed(), u"and") || sameName(items[item].trimmed(), u"or");
    };
    const bool between = !joins(4) && joins(2);
    dropMatching(call.memory(), {.column = items[0],
                                 .value = items[1],
                                 .secondColumn = items[between ? 3 : 2],
                                 .secondValue = items[between ? 4 : 3],
                                 .join = items[between ? 2 : 4],
                                 .differs = rule.differs});
}

// An unknown mode keeps nothing.
bool hasSign(Amount amount, QStringView mode) {
    if (mode == u"0") return amount < Amount();
    if (mode == u"1") return amount > Amount();
    if (mode == u"2") return amount.isZero();
    if (mode == u"3") return !amount.isZero();
    return mode == u"4" && amount >= Amount();
}

struct SignRule {
    bool onShow = false;      // works on the grid; false: on the memory table
    bool readsTexts = false;  // mode 2 keeps empty cells, mode 5 those that hold the third item
};

void keepBySign(ListCall& call, const SignRule& rule) {
    GridTable& rows = rule.onShow ? call.grid() : call.memory();
    const Items items = commaItems(call.p1);
    const Column column = Column::byName(rows, items[0]);
    const QString mode = items[1];
    if (!rule.readsTexts || (mode != u"2" && mode != u"5")) {
        keepRows(rows, [&](int row) { return hasSign(column.amount(row), mode); });
        return;
    }
    const QString wanted = mode == u"5" ? sqlserver::withPersianLetters(items[2]) : QString();
    keepRows(rows, [&](int row) {
        return sqlserver::withPersianLetters(rule.onShow ? column.text(row) : rows.cell(column.index(), row)) == wanted;
    });
}

void showBySign(ListCall& call) {
    const Items items = commaItems(call.p1);
    const QString mode = items[1];
    const Column shown = Column::byName(call.grid(), items[0]), inMemory = Column::byField(call.memory(), items[0]);
    if (mode != u"2") return showKeptRows(call, [&](int row) { return hasSign(inMemory.amount(row), mode); });
    keepRows(call.grid(), [&](int row) { return shown.amount(row) > Amount(); });
}

struct FinalRule {
    bool knowsFilterValue = true;
};

void keepOneValue(ListCall& call, const FinalRule& rule) {
    const QString fallback = rule.knowsFilterValue ? call.form.filter.FilterLastValue : QString();
    const QString value = (call.p2.trimmed().isEmpty() ? fallback : call.value(call.p2.trimmed())).trimmed();
    const Column column = Column::byField(call.memory(), call.p1);
    if (!value.isEmpty()) keepRows(call.memory(), [&](int row) { return sameWords(column.text(row), value); });
}

void keepOneLevel(ListCall& call) {
    const Items items = commaItems(call.p1);
    const Column code = Column::byField(call.memory(), items[1]);
    const int length = codeLength(items[0].trimmed(), int(CleanTextToInt64(items[2])));
    keepRows(call.memory(), [&](int row) { return code.text(row).size() == length; });
}

void dropChildrenOfAccount(ListCall& call) {
    const Items items = commaItems(call.p1);
    const QString table = items[1].trimmed(), field = table + "Code", parent = ResolvePlaceholder(items[2].trimmed());
    TZyQuery query = companyQuery();
    QSet<QString> children;
    for (const QString& child :
         query.ExecSQL(sql("Select %i From %i Where ParentCode=%s", field, table, parent), field))
        children.insert(child.trimmed());
    const Column code = Column::byField(call.memory(), items[0]);
    keepRows(call.memory(), [&](int row) { return !children.contains(code.text(row)); });
}

constexpr const char* twoCells = "column, value, second column, second value, and|or";
constexpr Unpack valueNamePacked{2, 2, true};

}  // namespace

extern const Commands listDropByValueCommands = {
    {"DeletedRow", In::Lists, twoCells, "Drops the rows that hold the values", with(dropByTwoCells, {})},
    {"DeletedRowNot", In::List, twoCells, "Drops the rows whose cells differ from the values",
     with(dropByTwoCells, {.differs = true})},
    {"DeletingCount", In::PlainLists, "column, mode",
     "Keeps the rows whose number is below 0 (mode 0), above 0 (1), 0 (2), not 0 (3), not below 0 (4)",
     with(keepBySign, {})},
    {"DeletingCountTxt", In::List, "column, mode[, text]",
     "Keeps the rows whose number is below 0 (mode 0), above 0 (1), not 0 (3), not below 0 (4), or whose cell is "
     "empty (2) or is the text (5)",
     with(keepBySign, {.readsTexts = true})},
    {"DeletingCountSgMain", In::PlainLists, "column, mode",
     "Keeps the rows on show whose number is below 0 (mode 0), above 0 (1), 0 (2), not 0 (3), not below 0 (4)",
     with(keepBySign, {.onShow = true})},
    {"DeletingCountSgMainTxt", In::List, "column, mode[, text]",
     "Keeps the rows on show whose number is below 0 (mode 0), above 0 (1), not 0 (3), not below 0 (4), or whose "
     "cell is blank (2) or is the text (5)",
     with(keepBySign, {.onShow = true, .readsTexts = true})},
    {"DeletingCountSGGrid", In::List2, "column, mode",
     "Shows the rows that DeletingCount would keep; mode 2 keeps those on show that are above 0", showBySign},
    {"FilterFinal", In::PlainLists, "column; [value]", "Keeps the rows that hold the value, else the filter's last one",
     with(keepOneValue, {}), valueNamePacked},
    {"FilterFinal", In::TabbedList, "column; [value]", "Keeps the rows that hold the value, if one is named",
     with(keepOneValue, {.knowsFilterValue = false}), valueNamePacked},
    {"DeletingLevel", In::PlainLists, "kind of codes (Subject), column, level",
     "Keeps the rows whose code is of the level", keepOneLevel},
    {"DeletingBank", In::List, "column, table, [option with the parent's code]",
     "Drops the rows whose code stands right below the parent", dropChildrenOfAccount},
};
