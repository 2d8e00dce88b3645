/*
 * Reads a table over the connection VokOld and writes its rows into a coded table, in place of
 * what is there. recordOf makes a full record of each old row, with parent and level worked out
 * from the code. One CodeWrites carries the delete, the inserts and the count of children, and its
 * commit comes last.
 */
#include "forms/accounts/editor/OldCodes.h"

#include "actions/engines/codes/CodeWrites.h"
#include "catalog/DmLocal.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

struct Place {
    QString parent;
    int level;
};

// "1" goes to level 0 below topCode, "101" to level 1 below "1", "101003" to level 2 below "101".
// A code of any other length counts as level 3, below its first six characters.
Place placeOfAccount(const QString& code) {
    if (code.size() == 1) return {topCode, 0};
    if (code.size() == 3) return {code.left(1), 1};
    return code.size() == 6 ? Place{code.left(3), 2} : Place{code.left(6), 3};
}

TDualList recordOf(const CodedTable& table, const TZyQuery& old, const QString& oldTable) {
    static const QStringList ofAccounts =
        QStringLiteral("Mokhafaf,Tel,Fax,Mobile,Address,S2,S3,S4,S5,S6,S7,S8,S9,S10,S11,S12,BedAvalD,BesAvalD")
            .split(u',');
    const bool goods = sameName(oldTable, u"Material");
    const QString code = old.text(QString(oldTable + "Code")).trimmed(), name = old.text(QString(oldTable + "Name"));
    // Goods all go to level 2, below the first two characters of their code.
    const Place place = goods ? Place{code.left(2), 2} : placeOfAccount(code);
    TDualList record;
    put(record, table.codeField(), code);
    put(record, table.nameField(), name);
    put(record, "ParentCode", place.parent);
    put(record, table.own(u"Type"), QString::number(place.level), ftInteger);
    table.putLevels(record, code, place.level, name);
    if (goods) put(record, "M1", old.text(u"MaterialUnit"));
    for (const QString& field : goods ? QStringList() : ofAccounts) put(record, field, old.text(field));
    for (const QString& right : allRightColumns()) put(record, right, "1", ftBoolean);
    return record;
}

}  // namespace

void replaceByOldCodes(const CodedTable& table, const QString& oldTable) {
    const auto catalog = DmLocal().server().connect(QStringLiteral("VokOld"));
    TZyQuery old(catalog.get());
    const WaitBoxGuard waiting(old.ExecSQL(sql("Select * From %i Order By %i", oldTable, oldTable + "Code")));
    CodeWrites writes;
    writes.run(sql("Delete From %c", table.name()), noCopies);
    for (; !old.atEnd(); old.next()) {
        StepWaitBox(old.recNo());
        writes.insert(table, recordOf(table, old, oldTable), noCopies);
    }
    // Has to follow the last insert: it counts the rows that name a code as their parent.
    writes.run(sql("Update %c Set Nsub=(Select Count(*) From %c c Where c.ParentCode=%c.%i)", table.name(),
                   table.name(), table.name(), table.codeField()),
               noCopies);
    writes.commit();
}
