#include "formbuilder/layout/ColumnRole.h"

#include "catalog/formulas/Scripts.h"
#include "session/Markers.h"
#include "toolkit/values/Texts.h"

namespace {

struct Known {
    QHash<QStringList, ColumnRole> roles;
    QHash<QString, QString> scripts;  // shared ones: many columns run the same
};
Known& known() {
    static Known all;
    return all;
}

QString knownScript(const QString& name) {
    QHash<QString, QString>& scripts = known().scripts;
    if (!scripts.contains(name)) scripts[name] = sharedScript(name);
    return scripts[name];
}

struct ExitStep {
    QString name;
    QStringList parameters;
    QString operator[](int index) const { return parameters.value(index).trimmed(); }
};

// All that an exit event runs, one step after the other.
class ExitSteps {
public:
    explicit ExitSteps(const TEvents& exit) {
        add({exit.EventName.trimmed(), {exit.Param1, exit.Param2, exit.Param3}});
    }
    auto begin() const { return m_steps.begin(); }
    auto end() const { return m_steps.end(); }

private:
    void add(const ExitStep& step) {
        if (sameName(step.name, u"Functions")) return addScript(step.parameters.value(0));
        if (step.name != u"ReferenceGo") return m_steps.push_back(step);
        const ExitStep call{{}, step[0].contains(u',') ? step[0].split(u',') : step.parameters};
        add({call[0], {call[2]}});
        if (m_followed.contains(call[1])) return;  // a shared script may name itself
        m_followed << call[1];
        addScript(knownScript(call[1]));
    }
    void addScript(const QString& script) {
        for (const ScriptStep& step : ParseActionScript(script))
            add({step.name.trimmed(), SplitText(step.params, u";")});
    }

    std::vector<ExitStep> m_steps;
    QStringList m_followed;
};

bool isOfHeader(const TZyColumn& column) {
    return column.Grid() && column.Grid()->kind() == TableKind::ColumnList;
}

// "Price" and "Main.Price" in the rows, "Master.Price" in the header.
bool isNameOf(const TZyColumn& column, const QString& name) {
    const QString field = name.section(u'.', -1);
    return name.startsWith(u"Master.") == isOfHeader(column) && !field.isEmpty() &&
           (sameName(field, column.FieldName) || sameName(field, column.DisplayName));
}

// The table, and whether its groups are a choice.
using LookUp = std::pair<QString, bool>;

LookUp lookUpOf(const ExitStep& step) {
    static const QHash<QString, QString> ownTables{{"SearchHesab", "Subject"},
                                                   {"SearchFree", "SubjectFree"},
                                                   {"SearchMaterial", "Material"},
                                                   {"SearchSeller", "Seller"},
                                                   {"Select", ""}};
    const auto own = ownTables.find(step.name);
    if (own == ownTables.end()) return {};
    const bool isSeller = step.name == u"SearchSeller";
    const QStringList source = SplitText(isSeller ? QString() : step[2], u",");
    const QString table = source[0].isEmpty() ? *own : source[0], flags = source.value(2);
    const bool ofGoods = table == u"Material";
    const bool leavesOnly =
        isSeller || ofGoods || flags == u"True" || flags == u"0" || flags == u"CodeHesab" || flags.contains(u'@');
    return {table, !leavesOnly || (ofGoods && isSet(Marker::GroupsAsGoods))};
}

// Two look-ups in one script depend on other values, which only the script knows.
LookUp lookUpOf(const ExitSteps& steps, const TZyColumn& column) {
    LookUp found;
    for (const ExitStep& step : steps) {
        const LookUp lookUp = isNameOf(column, step[0]) ? lookUpOf(step) : LookUp();
        if (lookUp.first.isEmpty()) continue;
        if (!found.first.isEmpty() && !sameName(found.first, lookUp.first)) return {};
        found = lookUp;
    }
    return found;
}

ColumnRole readRole(const TZyColumn& column) {
    const ExitSteps steps(column.OnExit);
    ColumnRole role;
    std::tie(role.table, role.takesGroups) = lookUpOf(steps, column);
    for (const ExitStep& step : steps) {
        role.findsGoods |= step.name == u"SearchMaterial" && isNameOf(column, step[0]);
        role.splitsLabels |= step.name.startsWith(u"dividebarcode") || step.name == u"BarcodeVazni";
        if (step.name == u"SearchInGrid" && isNameOf(column, step[1])) role.uniqueWith += SplitText(step[0], u",");
        if (step.name == u"TakeScan") role.scans = {step[0], step[1]};
        if (step.name == u"InsertSerial" || step.name == u"InsertSerialBR" || step.name == u"InsertSerialBF")
            role.pieces = {step[0], step[1], step.name.endsWith(u"BF")};
    }
    return role;
}

bool canBeTyped(const TZyColumn& column) {
    return column.Visible() && !column.ReadOnly && column.RowTops() == 0;
}

}  // namespace

ColumnRole roleOf(const TZyColumn& column) {
    const TEvents& exit = column.OnExit;
    if (exit.EventName.isEmpty()) return {};
    const QStringList key{column.FieldName, column.DisplayName, isOfHeader(column) ? "Master" : "Main",
                          exit.EventName,   exit.Param1,        exit.Param2,
                          exit.Param3};
    const auto found = known().roles.constFind(key);
    return found != known().roles.cend() ? *found : *known().roles.insert(key, readRole(column));
}

void forgetRoles() {
    known() = {};
}

std::optional<ScanColumns> scanColumnsOf(const GridTable& rows) {
    const TZyColumn *item = nullptr, *count = nullptr;
    for (int index = 1; index < rows.columnCount(); ++index) {
        const TZyColumn& column = rows.column(index);
        const ColumnRole role = roleOf(column);
        if (role.scans) return role.scans;
        if (!canBeTyped(column)) continue;
        if (!item && role.findsGoods) item = &column;
        if (item && column.isNumber() && (!count || sameName(column.FieldName, u"FCount"))) count = &column;
    }
    return item && count ? std::optional(ScanColumns{item->FieldName, count->FieldName}) : std::nullopt;
}
