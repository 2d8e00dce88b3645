// Deleting and its sisters: rows go by their mark, by the level of their account, or because their cheque is not in the
// state that the script names instead of a column. A column that the list lacks is an error here, before any row goes.
#include "actions/Command.h"
#include "actions/ScriptError.h"
#include "actions/engines/accounts/CodeLevels.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/KeepRows.h"
#include "catalog/DocumentKinds.h"
#include "forms/list/ListRows.h"
#include "session/Texts.h"

namespace {

using RowTest = std::function<bool(int row)>;

Column neededColumn(GridTable& rows, const QString& name) {
    for (const Column& column : {Column::byField(rows, name), Column::byName(rows, name)})
        if (column.exists()) return column;
    throw ScriptError(phrases::noListColumn.text().arg(name));
}

// Tests of single cells, from which the states of cheques are put together.
struct Cells {
    GridTable& rows;

    RowTest oneOf(const QString& name, const QStringList& texts) const {
        return [column = neededColumn(rows, name), texts](int row) { return texts.contains(column.text(row)); };
    }
    RowTest noneOf(const QString& name, const QStringList& texts) const { return std::not_fn(oneOf(name, texts)); }
    RowTest beginsWith(const QString& name, const QString& start) const {
        return [column = neededColumn(rows, name), start](int row) { return column.text(row).startsWith(start); };
    }
};

RowTest both(const RowTest& one, const RowTest& other) {
    return [=](int row) { return one(row) && other(row); };
}

RowTest either(const RowTest& one, const RowTest& other) {
    return [=](int row) { return one(row) || other(row); };
}

QStringList kindCodes(std::initializer_list<int> kinds) {
    QStringList texts;
    for (const int kind : kinds) texts << QString::number(kind);
    return texts;
}

struct ChequeAccounts {
    QString inHand = placeholderNamed(u"AsnadDNS"), banks = placeholderNamed(u"AsnadD");
    QString bounced = placeholderNamed(u"AsnadB");
};

struct DeletingRule {
    bool banksOnlyAsParent = false;  // false: the account of cheques at banks counts, with all levels below it
    bool keepsKind19 = false;        // kind 19, which only shops' own forms store, counts as an open issued cheque
    bool onlyTagByValue = false;     // only the column "Tag"; false: each column with "Tag" in its name
};

// Which rows stay; nothing when the name is no state of cheques.
RowTest chequesInState(const Cells& cells, const QString& state, const DeletingRule& rule) {
    const auto [inHand, banks, bounced] = ChequeAccounts();
    const QString code = QStringLiteral("SubjectCode"), parent = QStringLiteral("ParentCode"), kind = "AType";
    const QStringList banksItself = rule.banksOnlyAsParent ? QStringList() : QStringList{banks};
    const auto atBank = [&, banks = banks] {
        if (rule.banksOnlyAsParent) return cells.oneOf(parent, {banks});
        return either(cells.beginsWith(parent, banks), cells.oneOf(code, {banks}));
    };
    if (state == u"ExeAsnadDNB") return both(cells.noneOf(code, {inHand}), atBank());
    if (state == u"ExeAsnadVN") return cells.oneOf(kind, kindCodes({cashedChequeKind}));
    if (state == u"ExeKharj") return cells.oneOf(kind, kindCodes({passedOnChequeKind}));
    if (state == u"ExeEsterdad") return cells.oneOf(kind, kindCodes({chequeBackKind}));
    if (state == u"ExeBargasht") return cells.oneOf(code, {bounced});
    if (state == u"ExeAsnadDNS") return cells.oneOf(code, {inHand});
    if (state == u"ExePasShod")
        return cells.noneOf(kind, rule.keepsKind19 ? kindCodes({clearedChequeKind, chequeBackKind})
                                                   : kindCodes({clearedChequeKind, 19, chequeBackKind}));
    if (state == u"ExeAsnadMoavagh")
        return either(cells.oneOf(code, QStringList{bounced, inHand} + banksItself), cells.oneOf(parent, {banks}));
    if (state == u"ExeAsnadAmani")
        return cells.noneOf(code, {placeholderNamed(u"ChkPAT"), placeholderNamed(u"ChkDAT")});
    return {};
}

// ChequesInState() for any column, with the accounts that the script gives, joined by "-".
RowTest chequesInAccounts(const Cells& cells, const QString& state, const QString& key, const QString& given) {
    const ChequeAccounts usual;
    const auto account = [&](int item, const QString& otherwise) {
        if (given.isEmpty()) return otherwise;
        const QString text = itemsOf(given, u"-")[item];
        return text.startsWith(u'[') ? ResolvePlaceholder(text) : text;
    };
    if (state == u"ExeAsnadDNB")
        return both(cells.beginsWith(key, account(0, usual.inHand)),
                    cells.oneOf("SubjectCode", {account(1, usual.banks)}));
    if (state == u"ExeAsnadVN") return cells.oneOf("AType", kindCodes({cashedChequeKind, collectedChequeKind}));
    if (state == u"ExeBargasht") return cells.oneOf(key, {account(0, usual.bounced)});
    if (state == u"ExeAsnadDNS") return cells.beginsWith(key, account(0, usual.inHand));
    if (state == u"ExeAsnadMoavagh")
        return either(cells.oneOf(key, {account(0, usual.inHand), account(2, usual.bounced)}),
                      cells.oneOf("ParentCode", {account(1, usual.banks)}));
    return chequesInState(cells, state, {.keepsKind19 = true});
}

// "Tag-Flag" is the column Flag.
RowTest withoutValue(const Cells& cells, const QString& name, const QString& value) {
    return cells.noneOf(name.contains(u'-') ? itemsOf(name, u"-")[1] : name, {value.trimmed()});
}

RowTest outsideLevels(GridTable& rows, const QString& name, const QString& levels) {
    return [code = neededColumn(rows, name), lengths = accountCodeLengths(levels)](int row) {
        return !lengths.contains(int(code.text(row).size()));
    };
}

void dropFromMemory(ListCall& call, const DeletingRule& rule) {
    const Items items = commaItems(call.p1);
    const QString name = items[0].trimmed(), value = items[1];
    const Cells cells{call.memory()};
    const bool byValue = rule.onlyTagByValue ? name.section(u'-', 0, 0) == u"Tag" : name.contains(u"Tag");
    RowTest keeps = chequesInState(cells, name, rule);
    if (!keeps) keeps = byValue ? withoutValue(cells, name, value) : outsideLevels(call.memory(), name, value);
    keepRows(call.memory(), keeps);
}

void dropFromShow(ListCall& call) {
    const Items items = commaItems(call.p1);
    const QString name = items[0].trimmed(), value = items[1];
    if (const RowTest keeps = chequesInState({call.memory()}, name, {})) return showKeptRows(call, keeps);
    keepRows(call.grid(), withoutValue({call.grid()}, name, value));
}

void dropByGivenAccounts(ListCall& call) {
    const Items items = commaItems(call.p1), keyAndValue = itemsOf(items[1], u":");
    const bool namesKey = keyAndValue.size() > 1;
    const QString name = items[0].trimmed(), value = keyAndValue[namesKey ? 1 : 0];
    const Cells cells{call.memory()};
    RowTest keeps = chequesInAccounts(cells, name, namesKey ? keyAndValue[0] : "SubjectCode", value);
    if (!keeps) keeps = name == u"Tag" ? withoutValue(cells, name, value) : outsideLevels(call.memory(), name, value);
    keepRows(call.memory(), keeps);
}

void keepLastFiveOfKinds(ListCall& call) {
    constexpr int most = 5;
    TRamTable& rows = call.memory();
    const Items items = commaItems(call.p1);
    const Column kind = Column::byField(rows, u"AType"), tag = neededColumn(rows, "Tag");
    std::pair<Items, int> lists[] = {{itemsOf(items[0], u";"), 0}, {itemsOf(items[1], u";"), 0}};
    for (int row = rows.rowCount() - 1; row >= 1; --row) {
        bool stays = false;
        for (auto& [kinds, found] : lists)
            if (found < most && kinds.all().contains(kind.text(row))) ++found, stays = true;
        tag.set(row, stays ? QStringLiteral("95763102") : QStringLiteral("0"));
    }
    dropTagged(rows, u"0");
}

constexpr const char* dropsRows =
    "Drops the rows with the mark or of the levels (2, 1-3, 2>, 3<), or keeps the cheques in the state";

}  // namespace

extern const Commands listDropByKindCommands = {
    {"Deleting", In::PlainLists, "Tag[-column] or column of codes or state of cheques, mark or levels", dropsRows,
     with(dropFromMemory, {})},
    {"Deleting", In::TabbedList, "Tag[-column] or column of codes or state of cheques, mark or levels", dropsRows,
     with(dropFromMemory, {.banksOnlyAsParent = true, .keepsKind19 = true, .onlyTagByValue = true})},
    {"DeletingSgMain", In::List, "column or state of cheques, value",
     "Drops the rows on show that hold the value, or shows the memory table's cheques in the state", dropFromShow},
    {"DeletingT", In::PlainLists, "Tag or column of codes or state of cheques, [key column:]mark or levels or accounts",
     "Drops the rows with the mark or of the levels (2, 1-3, 2>, 3<), or keeps the cheques in the state, by "
     "accounts that the script gives",
     dropByGivenAccounts},
    {"Deleting5Last", In::List, "kinds joined by \";\", kinds joined by \";\"",
     "Keeps the last five rows of each of the two lists of kinds", keepLastFiveOfKinds},
};
