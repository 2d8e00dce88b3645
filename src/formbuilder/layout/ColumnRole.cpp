/*
 * Flattens a column's exit event into a plain list of steps and reads from them what the column's
 * values stand for. roleOf is the way in: it collects the names under which scripts may address
 * the column, add unfolds nested and shared scripts, and readRole matches the steps against those
 * names. Roles and script texts stay in two tables of the whole program, so forgetRoles has to run
 * before the columns of a newly opened window are asked. The functions at the end combine the
 * roles of a table's columns into answers about scans, quantities and values that mustn't repeat.
 */
#include "formbuilder/layout/ColumnRole.h"

#include "catalog/formulas/Scripts.h"
#include "session/Markers.h"
#include "toolkit/values/Texts.h"

namespace {

// The key joins the column's names with the event and its parameters, since one script gives
// different columns different roles. Shared scripts and markers aren't part of it: a change in
// them shows only after forgetRoles.
QHash<QStringList, ColumnRole> knownRoles;
QHash<QString, QString> knownScripts;  // shared ones: many columns run the same

struct ExitStep {
    QString name;
    QStringList parameters;
    // A parameter that isn't there reads as an empty text, so a short step can be asked for any of
    // them.
    QString operator[](int index) const { return parameters.value(index).trimmed(); }
};

// Collects the steps that an exit event runs. `followed` has the shared scripts on the way, since one may call itself.
void add(std::vector<ExitStep>& steps, const ExitStep& step, QStringList& followed) {
    QString script = step.parameters.value(0);
    if (step.name == u"ReferenceGo") {
        // The call may sit in one parameter or be spread over three: "Functions,S1,X" and the
        // parameters Functions, S1 and X both give call[0] = Functions, call[1] = S1, call[2] = X.
        const ExitStep call{{}, step[0].contains(u',') ? step[0].split(u',') : step.parameters};
        // The step named in the call goes ahead of the shared script. The order counts, because in
        // readRole a later step mostly overwrites what an earlier one set.
        add(steps, {call[0], {call[2]}}, followed);
        if (!knownScripts.contains(call[1])) knownScripts[call[1]] = sharedScript(call[1]);
        // Names stay in `followed` until the whole event is read, so a shared script is unfolded
        // once for it, whether it calls itself or is called again further on.
        script = followed.contains(call[1]) ? QString() : knownScripts[call[1]];
        followed << call[1];
    } else if (!sameName(step.name, u"Functions")) {
        return steps.push_back(step);
    }
    for (const ScriptStep& inner : ParseActionScript(script))
        add(steps, {inner.name.trimmed(), SplitText(inner.params, u";")}, followed);
}

// As scripts write them.
QStringList namesOf(const TZyColumn& column) {
    const bool isOfHeader = column.Grid() && column.Grid()->kind() == TableKind::ColumnList;
    QStringList names;
    for (const QString& place : isOfHeader ? QStringList{"Master."} : QStringList{"", "Main.", "Top."})
        names << place + column.FieldName << place + column.DisplayName;
    return names;
}

// The table, and whether its groups are a choice.
std::pair<QString, bool> lookUpOf(const ExitStep& step) {
    static const QHash<QString, QString> ownTables{{"SearchHesab", "Subject"},     {"SearchFree", "SubjectFree"},
                                                   {"SearchMaterial", "Material"}, {"SearchSeller", "Seller"},
                                                   {"SearchStore", "AnbarCol"},    {"Select", ""}};
    const auto own = ownTables.find(step.name);
    if (own == ownTables.end()) return {};
    const bool isSeller = step.name == u"SearchSeller";
    const QStringList source = SplitText(isSeller ? QString() : step[2], u",");
    // "Subject,x,0" gives the table Subject and the flag "0", so groups are refused. "Subject"
    // alone leaves the flags empty, and groups are accepted. "Select" without a table here ends
    // with none, and readRole passes over it.
    const QString table = source[0].isEmpty() ? *own : source[0], flags = source.value(2);
    const bool ofGoods = table == u"Material";
    const bool leavesOnly =
        isSeller || ofGoods || flags == u"True" || flags == u"0" || flags == u"CodeHesab" || flags.contains(u'@');
    // Goods count as leaves in the line above whatever their flags say, so for them the marker
    // alone decides.
    return {table, !leavesOnly || (ofGoods && isSet(Marker::GroupsAsGoods))};
}

ColumnRole readRole(const QStringList& names, const ExitStep& exit) {
    const auto isOwn = [&](const QString& name) {
        // A column without a display name puts an empty name in the list. Without the first test,
        // a step that lacks the parameter would match it.
        return !name.isEmpty() && names.contains(name, Qt::CaseInsensitive);
    };
    std::vector<ExitStep> steps;
    QStringList followed;
    add(steps, exit, followed);
    ColumnRole role;
    bool isClear = true;  // two look-ups in one script depend on other values, which only the script knows
    for (const ExitStep& step : steps) {
        if (const auto [table, takesGroups] = lookUpOf(step); !table.isEmpty() && isOwn(step[0])) {
            // Compares before the next line replaces the table. Once false it stays false:
            // Subject, Seller, Seller still ends without a table.
            isClear = isClear && (role.table.isEmpty() || sameName(role.table, table));
            role.table = table;
            role.takesGroups = takesGroups;
            // "Master.F6=MaterialName" names one column. A row of goods takes more, and its script completes it.
            const QString source = step[1].section(u'=', 1).trimmed();
            const bool isName = source.isEmpty() || sameName(source, QString(table + "Name"));
            // The part before "=" loses its prefix: "Master.F6" becomes "F6".
            role.nameField = isName ? step[1].section(u'=', 0, 0).section(u'.', -1) : QString();
        }
        role.findsGoods |= step.name == u"SearchMaterial" && isOwn(step[0]);
        role.splitsLabels |= step.name.startsWith(u"dividebarcode") || step.name == u"BarcodeVazni";
        if (step.name == u"SearchInGrid" && isOwn(step[1])) role.uniqueWith += SplitText(step[0], u",");
        if (step.name == u"SearchStore" && isOwn(step[0])) role.nameOfStore = step[1].section(u'.', -1);
        if (step.name == u"ControlMA" && isOwn(step[2])) role.uniqueWith += SplitText(step[0], u"-");
        if (step.name == u"AskCurrency" && isOwn(step[0])) role.passedWithout = step[2];
        if (step.name == u"TakePercentage" && isOwn(step[0])) role.shareOf = step[1].section(u'.', -1);
        if (step.name == u"TakeScan") role.scans = {step[0], step[1]};
        // "InsertSerialBF" gives BF, every other ending gives F. The step isn't checked for the
        // column's own name; unitScanOf asks the column MaterialCode alone.
        if (step.name.startsWith(u"InsertSerial"))
            role.pieces = {step[0], step.name.endsWith(u"BF") ? "BF" : "F", step[1]};
    }
    if (!isClear) role.table.clear();
    return role;
}

}  // namespace

ColumnRole roleOf(const TZyColumn& column) {
    const auto& [event, first, second, third] = column.OnExit;
    if (event.isEmpty()) return {};
    const QStringList names = namesOf(column), key = names + QStringList{event, first, second, third};
    if (!knownRoles.contains(key)) knownRoles[key] = readRole(names, {event.trimmed(), {first, second, third}});
    return knownRoles[key];
}

void forgetRoles() {
    knownRoles.clear();
    knownScripts.clear();
}

std::vector<int> uniqueColumnsOf(const TZyColumn& column) {
    std::vector<int> columns;
    // Drops index 0, the row number in grids that buildColumns fills, and negative ones. The
    // column must stand in a grid as soon as its role has such names.
    for (const QString& name : roleOf(column).uniqueWith)
        if (const int index = column.Grid()->nameIndex(name); index > 0) columns.push_back(index);
    return columns;
}

std::optional<UnitScan> unitScanOf(const GridTable& rows) {
    const int item = rows.fieldIndex(u"MaterialCode");
    return item < 0 ? std::nullopt : roleOf(rows.column(item)).pieces;
}

std::optional<ScanColumns> scanColumnsOf(const GridTable& rows) {
    const TZyColumn *item = nullptr, *count = nullptr;
    for (int index = 1; index < rows.columnCount(); ++index) {
        const TZyColumn& column = rows.column(index);
        const ColumnRole role = roleOf(column);
        // Stands before the next test on purpose: a script's own choice counts even on a hidden or
        // read-only column, and even when item and quantity are already found.
        if (role.scans) return role.scans;
        if (!column.Visible() || column.ReadOnly || column.RowTops() != 0) continue;
        if (!item && role.findsGoods) item = &column;
        // The first number column from the item on is taken until an FCount turns up: item, price,
        // FCount gives FCount; item, price, weight gives price.
        if (item && column.isNumber() && (!count || sameName(column.FieldName, u"FCount"))) count = &column;
    }
    return item && count ? std::optional(ScanColumns{item->FieldName, count->FieldName}) : std::nullopt;
}

bool countsGoods(const TZyColumn& column) {
    const std::optional<ScanColumns> goods = column.Grid() ? scanColumnsOf(*column.Grid()) : std::nullopt;
    return goods && sameName(column.FieldName, goods->count);
}
