#include "forms/document/ScannedUnits.h"

#include "catalog/OwnQueries.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

namespace {

// Somebody else may have released it since, and sold it.
QString stillNamesDocument(const ScannedUnit& unit) {
    const QString& role = unit.role;
    return sql("SerialNo=%s And FactorNum%c=%n And ActiveYear%c=%n And SType%c=%n And AType%c=%n", unit.serial, role,
               unit.number, role, unit.year, role, unit.sType, role, unit.aType);
}

void letGo(const ScannedUnit& unit) {
    companyQuery().RunSQL(
        sql("Update Serial Set %c Where %c", ScannedUnits::release(unit.role), stillNamesDocument(unit)));
}

// Scripts have other ways to store a document than the window's own.
bool cameIntoBooks(const ScannedUnit& unit) {
    return companyQuery().ExecSQL(
               sql("Select Top 1 FacCode From FactorRow Where SanadYear=%n And SType=%n And AType=%n And FactorNum=%n "
                   "And MaterialCode=%s And FacCode>%n",
                   unit.year, unit.sType, unit.aType, unit.number, unit.item, unit.rowsBefore)) > 0;
}

}  // namespace

QString ScannedUnits::release(const QString& role) {
    return sql("FactorNum%c=0,FlagSale%c=0,AType%c=0,SType%c=0,ATypeText%c=''", role, role == u"F" ? QString() : role,
               role, role, role);
}

void ScannedUnits::add(ScannedUnit unit) {
    unit.rowsBefore = companyQuery().ExecSQLScaler("Select IsNull(Max(FacCode),0) As Newest From FactorRow", "Newest");
    m_units.push_back(unit);
}

// What a stored document holds is free only once that is saved without it.
bool ScannedUnits::leave(int row, const QString& item) {
    const auto unit = std::ranges::find(m_units, row, &ScannedUnit::row);
    if (unit == m_units.end() || unit->item == item) return false;
    if (unit->isStored) {
        unit->row = 0;
    } else {
        letGo(*unit);
        m_units.erase(unit);
    }
    return true;
}

void ScannedUnits::rowDeleted(int row) {
    leave(row);
    for (ScannedUnit& unit : m_units)
        if (unit.row > row) --unit.row;
}

void ScannedUnits::rowInserted(int row) {
    for (ScannedUnit& unit : m_units)
        if (unit.row >= row) ++unit.row;
}

void ScannedUnits::saved(qint64 number) {
    const QString stored = QString::number(number);
    for (ScannedUnit& unit : m_units) {
        if (unit.row == 0) {
            letGo(unit);
        } else if (unit.number != stored) {
            companyQuery().RunSQL(
                sql("Update Serial Set FactorNum%c=%n Where %c", unit.role, stored, stillNamesDocument(unit)));
            unit.number = stored;
        }
        unit.isStored = true;
    }
    std::erase_if(m_units, [](const ScannedUnit& unit) { return unit.row == 0; });
}

void ScannedUnits::documentLeft() {
    for (const ScannedUnit& unit : std::exchange(m_units, {}))
        if (!unit.isStored && !cameIntoBooks(unit)) letGo(unit);
}
