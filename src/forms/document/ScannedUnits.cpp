#include "forms/document/ScannedUnits.h"

#include "catalog/BookLanguage.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "formbuilder/layout/ColumnRole.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

namespace {

// SQL condition on a FactorRow r: it isn't a row of a stock count. Counts write their rows as stock receipts and
// issues, perhaps with the number of such a paper. Headers are read for these kinds only, which spares the many sales.
QString isOfOwnKind() {
    return sql(
        "(r.AType Not In (%n,%n) Or "
        "Not Exists (Select f.FactorId From Factor f Where f.FactorId=r.FactorId And f.AType<>r.AType))",
        stockReceiptKind, stockIssueKind);
}

// SQL condition: the table Serial still names this document for the unit. Somebody else may have released and sold the
// unit since.
QString stillNamesDocument(const ScannedUnit& unit) {
    const QString& role = unit.role;
    return sql("SerialNo=%s And FactorNum%c=%n And ActiveYear%c=%n And SType%c=%n And AType%c=%n", unit.serial, role,
               unit.number, role, unit.year, role, unit.sType, role, unit.aType);
}

// The newest document of these kinds that has the unit in a row.
TZyQuery newestWith(const ScannedUnit& unit, const QString& kinds) {
    return companyRecords(sql(
        "Select Top 1 f.SanadYear,f.FactorNum,f.AType,f.ATypeText,f.STypeText,f.SubjectCode,f.SubjectName,f.FactorDate "
        "From FactorRow r Join Factor f On f.FactorId=r.FactorId "
        "Where r.MaterialCode=%s And r.FC9=%s And r.SType=1 And r.AType In (%c) And %c Order By f.FactorId Desc",
        unit.item, unit.serial, kinds, ScannedUnits::sinceBoughtBack(unit.serial)));
}

// Undoing a unit's last sale or return brings the documents before it back into the table Serial, which names just one
// sale and one return of each unit. Otherwise nobody could delete the earlier return. If these books don't have the
// earlier sale, the customer is taken from the return.
void recallReturn(ScannedUnit unit) {
    // The row of the unit's last return may name another item, if the unit's item was corrected since.
    const TZyQuery last = companyRecords(
        sql("Select r.MaterialCode From Serial s Join FactorRow r On r.SanadYear=s.ActiveYearBF And r.SType=1 And "
            "r.AType=s.ATypeBF And r.FactorNum=s.FactorNumBF And r.FC9=s.SerialNo Where s.SerialNo=%s",
            unit.serial));
    if (!last.atEnd()) unit.item = last.text(0).trimmed();
    const TZyQuery back = newestWith(unit, sql("%n,%n", saleReturnKind, stockReceiptKind));
    if (back.atEnd()) return;
    const auto kind = [](const TZyQuery& document) {
        return persianKind("Atype", document.text(u"AType"), document.text(u"ATypeText"));
    };
    const auto family = [](const TZyQuery& document) { return persianKind("Stype", "1", document.text(u"STypeText")); };
    QString values = sql("ActiveYearBF=%n,FactorNumBF=%n,STypeBF=1,ATypeBF=%n,ATypeTextBF=%u,STypeTextBF=%u",
                         back.text(0), back.text(1), back.text(2), kind(back), family(back));
    if (unit.role == u"F") {
        const TZyQuery exit =
            newestWith(unit, sql("%n,%n,%n,%n", saleKind, purchaseReturnKind, materialKind, stockIssueKind));
        const TZyQuery& party = exit.atEnd() ? back : exit;
        values +=
            sql(",FlagSaleBF=1,FlagSale=1,ActiveYearF=%n,FactorNumF=%n,STypeF=1,ATypeF=%n,ATypeTextF=%u,STypeTextF=%u,"
                "SubjectCode_O=%s,SubjectName_O=%u,FactorDate_O=%s",
                exit.text(0), exit.text(1), exit.text(2), kind(exit), family(exit), party.text(5), party.text(6),
                party.text(7));
    }
    companyQuery().RunSQL(sql("Update Serial Set %c Where SerialNo=%s And FactorNum%c=0 And IsNull(FlagSaleBF,0)=0",
                              values, unit.serial, unit.role));
}

void letGo(const ScannedUnit& unit) {
    TZyQuery books = companyQuery();
    sqlserver::Transaction withItsReturn(*books.connection());
    // When a return (BF) is undone, the unit is again the item that was sold, even if the purchase's item was corrected
    // meanwhile.
    const QString item = unit.role == u"BF" ? sql(",MaterialCode=%s", unit.item) : QString();
    const bool isFree = books.RunSQL(sql("Update Serial Set %c%c,UserLock=0 Where %c", ScannedUnits::release(unit.role),
                                         item, stillNamesDocument(unit))) > 0;
    if (isFree) recallReturn(unit);
    withItsReturn.commit();
}

// Whether a row has the unit. A row with another serial number may be a colleague's, who has a document of this number,
// too. One without any counts, since scripts store such rows.
bool standsInBooks(const ScannedUnit& unit, const QString& rowsBefore) {
    return companyQuery().ExecSQL(sql(
               "Select Top 1 FacCode From FactorRow r Where SanadYear=%n And SType=%n And AType=%n And FactorNum=%n "
               "And MaterialCode=%s And IsNull(r.FC9,'') In ('',%s) And FacCode>%n And %c",
               unit.year, unit.sType, unit.aType, unit.number, unit.item, unit.serial, rowsBefore, isOfOwnKind())) > 0;
}

}  // namespace

QString ScannedUnits::release(const QString& role) {
    return sql("FactorNum%c=0,FlagSale%c=0,ActiveYear%c=0,AType%c=0,SType%c=0,ATypeText%c=''", role,
               role == u"F" ? QString() : role, role, role, role, role);
}

QString ScannedUnits::isFree(const QString& role) {
    return role == u"BF" ? QStringLiteral(
                               "FlagSale=1 And IsNull(FlagSaleBF,0)=0 And "
                               "FormerNo Is Null And IsNull(ATypeTextF,'')<>'برگشت از خرید'")
                         : QStringLiteral("(IsNull(FlagSale,0)=0 Or FlagSaleBF=1)");
}

QString ScannedUnits::sinceBoughtBack(const QString& serial) {
    return sql(
        "r.FactorId>IsNull((Select s.PurchaseId From Serial s Where s.SerialNo=%s And s.ActiveYear=%n And Exists "
        "(Select b.SerialId From Serial b Where b.FormerNo=s.SerialNo)),0)",
        serial, session().ActiveYear);
}

bool ScannedUnits::canTake(const QString& serial, const QString& role) const {
    const auto isLeft = [&](const ScannedUnit& unit) { return unit.row == 0 && unit.serial == serial; };
    return std::ranges::any_of(m_units, isLeft) ||
           companyQuery().ExecSQL(sql("Select SerialNo From Serial Where SerialNo=%s And %c", serial, isFree(role))) >
               0;
}

void ScannedUnits::add(ScannedUnit unit) {
    unit.rowsBefore = companyQuery().ExecSQLScaler("Select IsNull(Max(FacCode),0) As Newest From FactorRow", "Newest");
    m_units.push_back(unit);
}

void ScannedUnits::addStored(const GridTable& rows, ScannedUnit document) {
    const std::optional<UnitScan> scan = unitScanOf(rows);
    if (!scan || scan->field.isEmpty()) return;
    document.role = scan->role;
    document.isStored = true;
    for (const int row : rows.dataRows()) {
        document.serial = rows.GetByField(scan->field, row).trimmed();
        document.item = rows.GetByField(u"MaterialCode", row).trimmed();
        document.row = row;
        if (!document.serial.isEmpty()) m_units.push_back(document);
    }
}

bool ScannedUnits::takeAgain(const QString& serial, int row) {
    const auto unit = std::ranges::find_if(
        m_units, [&](const ScannedUnit& known) { return known.row == 0 && known.serial == serial; });
    if (unit == m_units.end()) return false;
    unit->row = row;
    return true;
}

// Takes a unit out of its row. A stored unit stays with the document until the next save.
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

void ScannedUnits::store(qint64 number) const {
    for (const ScannedUnit& unit : m_units)
        if (unit.row == 0)
            letGo(unit);
        else if (!unit.isStored || unit.number != QString::number(number))
            companyQuery().RunSQL(sql("Update Serial Set FactorNum%c=%n,UserLock=0 Where %c", unit.role, number,
                                      stillNamesDocument(unit)));
}

void ScannedUnits::stored(qint64 number) {
    std::erase_if(m_units, [](const ScannedUnit& unit) { return unit.row == 0; });
    for (ScannedUnit& unit : m_units) {
        unit.number = QString::number(number);
        unit.isStored = true;
    }
}

void ScannedUnits::rowsDeleted() {
    for (const ScannedUnit& unit : m_units)
        if (unit.isStored && !standsInBooks(unit, "0")) letGo(unit);
}

// Releases units whose document has no row for them. A row with the unit's item and no serial number counts as the
// unit's row, since scripts store such rows.
void ScannedUnits::releaseUnsaved(const QString& users) {
    for (const QString role : {"F", "BF"}) {
        TZyQuery lost = companyRecords(sql(
            "Select SerialNo,MaterialCode,SType%c,AType%c,ActiveYear%c,FactorNum%c From Serial s Where UserLock In (%c) "
            "And IsNull(FlagSaleBF,0)=%n And Not Exists (Select r.FacCode From FactorRow r Where "
            "r.SanadYear=s.ActiveYear%c And r.MaterialCode=s.MaterialCode And r.SType=s.SType%c And r.AType=s.AType%c And "
            "r.FactorNum=s.FactorNum%c And IsNull(r.FC9,'') In ('',s.SerialNo) And %c)",
            role, role, role, role, users, int(role == u"BF"), role, role, role, role, isOfOwnKind()));
        for (; !lost.atEnd(); lost.next())
            letGo({lost.text(0).trimmed(), lost.text(1).trimmed(), role, lost.text(2).toInt(), lost.text(3).toInt(),
                   lost.text(4), lost.text(5)});
    }
    companyQuery().RunSQL(sql("Update Serial Set UserLock=0 Where UserLock In (%c)", users));
}

// Releases units whose document has no row for them. Only units in documents of the active year are released, since
// other years may have lost their rows. The statement reads the rows once for all units, which keeps it fast. Rows of a
// unit that came back may have the item that its purchase named before a correction.
void ScannedUnits::releaseLost() {
    const QString year = session().ActiveYear;
    for (const QString role : {"F", "BF"}) {
        const QString documents = sql(
            "Select Distinct MaterialCode,SType,AType,FactorNum From FactorRow r Where SanadYear=%n And MaterialCode In "
            "(Select MaterialCode From Serial Where ActiveYear%c=%n) And %c",
            year, role, year, isOfOwnKind());
        companyQuery().RunSQL(sql(
            "Update Serial Set %c Where ActiveYear%c=%n And FactorNum%c<>0 And SerialId Not In (Select s.SerialId From "
            "Serial s Join (%c) r On r.MaterialCode=s.MaterialCode And r.SType=s.SType%c And r.AType=s.AType%c And "
            "r.FactorNum=s.FactorNum%c) And Not Exists (Select r.FacCode From FactorRow r Where r.SanadYear=%n And "
            "r.MaterialCode=Serial.MaterialCode And r.FC9=IsNull(Serial.FormerNo,Serial.SerialNo)) And Not Exists (Select r.FacCode From FactorRow "
            "r Where r.SanadYear=%n And r.SType=Serial.SType%c And r.AType=Serial.AType%c And "
            "r.FactorNum=Serial.FactorNum%c And r.FC9=IsNull(Serial.FormerNo,Serial.SerialNo))",
            release(role), role, year, role, documents, role, role, role, year, year, role, role, role));
    }
}

void ScannedUnits::storedStay() {
    std::erase_if(m_units, &ScannedUnit::isStored);
}

// Releases unsaved units, unless the books have a new row for them: scripts can store a document without the window's
// save.
void ScannedUnits::documentLeft() {
    for (const ScannedUnit& unit : std::exchange(m_units, {})) {
        if (unit.isStored) continue;
        if (standsInBooks(unit, unit.rowsBefore))
            companyQuery().RunSQL(sql("Update Serial Set UserLock=0 Where %c", stillNamesDocument(unit)));
        else
            letGo(unit);
    }
}
