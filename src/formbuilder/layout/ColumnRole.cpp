#include "formbuilder/layout/ColumnRole.h"

#include "catalog/FormInfo.h"
#include "catalog/formulas/Scripts.h"
#include "session/Markers.h"
#include "toolkit/values/Texts.h"

namespace {

struct ExitStep {
    QString name;
    QStringList parameters;
    QString operator[](int index) const { return parameters.value(index).trimmed(); }
};

class ExitSteps {
public:
    explicit ExitSteps(TFormInfo& form) : m_form(form) {}

    std::vector<ExitStep> of(const TEvents& exit) {
        m_steps.clear();
        m_followed.clear();
        add({exit.EventName.trimmed(), {exit.Param1, exit.Param2, exit.Param3}});
        return m_steps;
    }

private:
    void add(const ExitStep& step) {
        if (sameName(step.name, u"Functions")) return addScript(step.parameters.value(0));
        if (step.name != u"ReferenceGo") return m_steps.push_back(step);
        const ExitStep call{{}, step[0].contains(u',') ? step[0].split(u',') : step.parameters};
        add({call[0], {call[2]}});
        if (!std::exchange(m_followed[call[1]], true)) addScript(shared(call[1]));  // one may name itself
    }
    void addScript(const QString& script) {
        for (const ScriptStep& step : ParseActionScript(script, &m_form))
            add({step.name.trimmed(), SplitText(step.params, u";")});
    }
    const QString& shared(const QString& name) {
        const auto known = m_shared.constFind(name);
        return known != m_shared.cend() ? *known : *m_shared.insert(name, sharedScript(name));
    }

    TFormInfo& m_form;
    std::vector<ExitStep> m_steps;
    QHash<QString, bool> m_followed;
    QHash<QString, QString> m_shared;
};

// "Price" and "Main.Price" in the rows, "Master.Price" in the header.
bool isNameOf(const TZyColumn& column, const QString& name) {
    const bool isOfHeader = column.Grid()->kind() == TableKind::ColumnList;
    const QString field = name.section(u'.', -1);
    return name.startsWith(u"Master.") == isOfHeader && !field.isEmpty() &&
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
LookUp lookUpOf(const std::vector<ExitStep>& steps, const TZyColumn& column) {
    LookUp found;
    for (const ExitStep& step : steps) {
        const LookUp lookUp = isNameOf(column, step[0]) ? lookUpOf(step) : LookUp();
        if (lookUp.first.isEmpty()) continue;
        if (!found.first.isEmpty() && !sameName(found.first, lookUp.first)) return {};
        found = lookUp;
    }
    return found;
}

ColumnRole roleBy(const std::vector<ExitStep>& steps, const TZyColumn& column) {
    ColumnRole role;
    std::tie(role.table, role.takesGroups) = lookUpOf(steps, column);
    for (const ExitStep& step : steps) {
        role.findsGoods |= step.name == u"SearchMaterial" && isNameOf(column, step[0]);
        role.splitsLabels |= step.name.startsWith(u"dividebarcode") || step.name == u"BarcodeVazni";
        if (step.name == u"SearchInGrid" && isNameOf(column, step[1])) role.uniqueWith += SplitText(step[0], u",");
        if (step.name == u"InsertSerial" || step.name == u"InsertSerialBR" || step.name == u"InsertSerialBF")
            role.units = {step[0], step.name.endsWith(u"BF") ? QStringLiteral("BF") : QStringLiteral("F"), step[1]};
    }
    return role;
}

bool canBeTyped(const TZyColumn& column) {
    return column.Visible() && !column.ReadOnly && column.RowTops() == 0;
}

// The first column that finds goods, and the quantity behind it.
ScanColumns scanColumnsBy(const std::vector<ColumnRole>& roles, const GridTable& rows) {
    ScanColumns found;
    for (int index = 1; index < rows.columnCount(); ++index) {
        const TZyColumn& column = rows.column(index);
        if (!canBeTyped(column)) continue;
        if (found.item.isEmpty() && roles[size_t(index)].findsGoods) found.item = column.FieldName;
        if (found.item.isEmpty() || !column.isNumber()) continue;
        if (found.count.isEmpty() || sameName(column.FieldName, u"FCount")) found.count = column.FieldName;
    }
    return found;
}

const TZyColumn* firstWith(const GridTable& rows, const std::function<bool(const ColumnRole&)>& isMeant) {
    for (int index = 0; index < rows.columnCount(); ++index)
        if (isMeant(roleOf(rows.column(index)))) return &rows.column(index);
    return nullptr;
}

}  // namespace

void workOutRoles(TFormInfo& form, GridTable& table) {
    ExitSteps exitSteps(form);
    std::vector<ColumnRole> roles;
    std::optional<ScanColumns> named;
    for (int index = 0; index < table.columnCount(); ++index) {
        const TZyColumn& column = table.column(index);
        const std::vector<ExitStep> steps = exitSteps.of(column.OnExit);
        roles.push_back(roleBy(steps, column));
        for (const ExitStep& step : steps)
            if (step.name == u"TakeScan" && !named) named = {step[0], step[1]};
    }
    const ScanColumns goods = named ? *named : scanColumnsBy(roles, table);
    for (int index = 0; index < table.columnCount(); ++index) {
        TZyColumn& column = table.column(index);
        ColumnRole& role = roles[size_t(index)];
        role.isItem = !goods.item.isEmpty() && sameName(column.FieldName, goods.item);
        role.isQuantity = !goods.count.isEmpty() && sameName(column.FieldName, goods.count);
        column.Role = std::make_shared<ColumnRole>(std::move(role));
    }
}

const ColumnRole& roleOf(const TZyColumn& column) {
    static const ColumnRole none;
    return column.Role ? *column.Role : none;
}

std::optional<ScanColumns> scanColumnsOf(const GridTable& rows) {
    const TZyColumn *item = firstWith(rows, &ColumnRole::isItem), *count = firstWith(rows, &ColumnRole::isQuantity);
    return item && count ? std::optional(ScanColumns{item->FieldName, count->FieldName}) : std::nullopt;
}

std::optional<UnitScan> unitScanOf(const GridTable& rows) {
    const TZyColumn* item = firstWith(rows, [](const ColumnRole& role) { return role.units.has_value(); });
    return item ? roleOf(*item).units : std::nullopt;
}
