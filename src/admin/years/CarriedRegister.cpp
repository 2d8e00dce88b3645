/*
 * Compares each cheque in three states, all held as checksums: in the old year, in the new year
 * and as remembered from the last run. Where only the old year has moved away from the remembered
 * state, the cheque's rows are deleted in the new books, copied afresh and given the new year's
 * codes. Where both have moved and differ, the cheque is left alone and its name goes into one
 * message at the end. Both years are read before the transaction begins, and each register has a
 * transaction of its own.
 */
#include "admin/years/CarriedRegister.h"

#include "admin/tables/TableCopy.h"
#include "admin/years/CarriedCodes.h"
#include "admin/years/Checksum.h"
#include "catalog/DmHesab.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int roomForLateOnes = 100'000;
// Columns that hold codes, with the table name under which CarriedCode lists their old and new
// values. It serves both directions: chequesIn() takes new codes back to old ones for comparing,
// renew() puts new codes into copied rows.
const QHash<QString, QString> codeTables{{"F4", "Subject"},     {"F11", "Subject"},    {"F18", "Subject"},
                                         {"F26", "Subject"},    {"F2", "SubjectFree"}, {"F22", "SubjectFree"},
                                         {"F24", "SubjectFree"}};

constexpr Phrase notCarried{
    u"این چک‌های دفتر چک در سال قدیم تغییر کرده‌اند، اما در سال جدید همان‌گونه ماندند:\n%1\n"
    u"آن‌ها را در یکی از دو سال اصلاح کنید تا دو بار در حساب‌ها نیایند.",
    u"The old year has changed these cheques of the register, but the new one keeps them as they are there:\n%1\nCorrect "
    u"them in one of the two years, so that none is booked twice.",
    u"تغيرت هذه الشيكات في سجل الشيكات في السنة القديمة، لكنها بقيت في السنة الجديدة كما هي:\n%1\n"
    u"صححها في إحدى السنتين كي لا تقيد مرتين."};

// Table names of one register. Rows of all three belong to a cheque by IDMCheck. Cheques and
// operations keep their ids when copied, parts don't.
struct Register {
    QString cheques, operations, parts;
};

struct Cheque {
    QString name, state;
};
using Cheques = QMap<int, Cheque>;  // cheques by id

class RegisterCarrier {
public:
    RegisterCarrier(const NextYear& next, const Register& tables)
        : m_old(DmHesab().connection()), m_books(next.books), m_tables(tables), m_codes(next) {}

    // Carries a cheque register over. Returns names of those that the old year may have changed, but that stay
    // as they are.
    QStringList run() {
        // Checksums of the cheques as they were last carried, by the cheques' ids.
        const QHash<QString, QString> states = m_codes.known(m_tables.cheques);
        const Cheques here = chequesIn(m_old), there = chequesIn(m_books);
        const QStringList unknown = withTakenNumbers();
        // The union also holds cheques that stand in one year only. For these, value() below gives
        // an empty state for the other year.
        Cheques all = there;
        all.insert(here);
        QStringList late, conflicts;
        sqlserver::Transaction transaction(m_books);
        // The remembered checksums were read above, before this deletes them; the loop writes them
        // anew.
        m_books.run(sql("Delete From CarriedCode Where CodeTable=%s", m_tables.cheques));
        for (const auto& [number, cheque] : all.asKeyValueRange()) {
            const QString id = QString::number(number), before = states.value(id), old = here.value(number).state,
                          now = there.value(number).state;
            // With A remembered, B in the old year and A in the new one, a cheque is late; with C
            // in the new one it is a conflict. With A, A and C, only the new year has changed it,
            // so it stays. A cheque that the old year has entered since the last run is empty both
            // in memory and in the new year, hence late. One deleted in the old year is late, too:
            // renewing it removes it and copies nothing.
            const bool isLate = old != now && now == before && !unknown.contains(id),
                       isConflict = old != now && !isLate && old != before;
            if (isLate) late << id;
            if (isConflict) conflicts << cheque.name;
            // A conflict keeps its former checksum. With the old year's present one, the next run
            // would take the old year as unchanged and no longer report the cheque.
            if (const QString known = isConflict ? before : old; !known.isEmpty())
                m_codes.remember(m_tables.cheques, id, known);
        }
        if (!late.isEmpty()) renew(sql("IDMCheck In (%c)", late.join(u',')));
        leaveRoom(m_tables.cheques, "IDMCheck");
        leaveRoom(m_tables.operations, "IDHCheck");
        transaction.commit();
        return conflicts;
    }

private:
    Cheques chequesIn(sqlserver::Connection& books) const {
        Cheques cheques;
        TZyQuery rows(&books);
        for (
            rows.ExecSQL(sql(
                "Select c.IDMCheck, c.F28, c.F10, c.F6, c.F7, c.F8, c.F13, IsNull(h.F4,c.F4) As F4, "
                "IsNull(h.F11,c.F11) As F11, h.F26, h.F2, h.F22, IsNull(h.AType,0) As Deed, h.F14, IsNull(h.EdtFlag,0) "
                "As Edited, IsNull(h.DelFlag,0) As Deleted, Case When h.F30>0 Then h.AcTiveYear End As Posted From %i c "
                "Left Join %i h On h.IDMCheck=c.IDMCheck Order By c.IDMCheck, h.IDHCheck",
                m_tables.cheques, m_tables.operations));
            !rows.atEnd(); rows.next()) {
            Cheque& cheque = cheques[rows.text(0).toInt()];
            cheque.name = rows.text(1) + " (" + FormatThousands(rows.text(2)) + u')';
            for (int field = 1; field < rows.fieldCount(); ++field) {
                const QString text = rows.text(field).trimmed(), table = codeTables.value(rows.fieldName(field));
                // A cheque has one row per operation, so its text grows row by row, in the order
                // of the query. The bar keeps the fields 1 and 23 apart from 12 and 3.
                cheque.state += (&books == &m_books ? m_codes.before(table, text) : text) + u'|';
            }
        }
        for (Cheque& cheque : cheques) cheque.state = checksumOf(cheque.state);
        return cheques;
    }

    // Cheques whose operations can't be copied, since operations on other cheques have their ids in the new year.
    // Earlier versions left no ids free.
    QStringList withTakenNumbers() {
        return TZyQuery(&m_books).ExecSQL(
            sql("Select o.IDMCheck From %i.dbo.%i o Join %i n On n.IDHCheck=o.IDHCheck Where n.IDMCheck<>o.IDMCheck",
                m_old.catalog(), m_tables.operations, m_tables.operations),
            "IDMCheck");
    }

    void renew(const QString& cheques) {
        QStringList codes;
        // A code without an entry in CarriedCode stays as it is. The update below must reach only
        // rows just copied, since others have new codes already.
        for (const auto& [column, table] : codeTables.asKeyValueRange())
            codes +=
                sql("%i=IsNull((Select Max(c.NewCode) From CarriedCode c Where c.CodeTable=%s And c.OldCode=%i),%i)",
                    column, table, column, column);
        for (const QString& table : {m_tables.cheques, m_tables.operations, m_tables.parts}) {
            copyTable(m_old, m_books,
                      {.table = table, .deleted = cheques, .selected = cheques, .keepsKeys = table != m_tables.parts});
            m_books.run(sql("Update %i Set %c Where %c", table, codes.join(u','), cheques));
        }
    }

    // Lets new records of the new year begin at a higher id, so that records that the old year still gets can keep
    // theirs there.
    void leaveRoom(const QString& table, const QString& key) {
        TZyQuery last(&m_books);
        // If the highest id is 5000 in the old year and 5020 in the new one, the seed becomes
        // 105000. If the new year has already reached 105200, that is taken instead, so that no id
        // in use is given out again.
        last.ExecSQL(
            sql("Select Max(n.Number) From (Select IsNull(Max(%i),0)+%n As Number From %i.dbo.%i Union All Select "
                "Max(%i) From %i) n",
                key, roomForLateOnes, m_old.catalog(), table, key, table));
        m_books.run(sql("DBCC CHECKIDENT (%s, RESEED, %n)", table, last.text(0)));
    }

    sqlserver::Connection &m_old, &m_books;
    const Register m_tables;
    CarriedCodes m_codes;
};

}  // namespace

void carryRegisters(const NextYear& next) {
    QStringList changed;
    for (const Register& tables : {Register{"MCheck", "HCheck", "RCheck"}, Register{"MPCheck", "HPCheck", "RPCheck"}})
        if (hasTable(DmHesab().connection(), tables.operations) && hasTable(next.books, tables.operations))
            changed += RegisterCarrier(next, tables).run();
    if (!changed.isEmpty()) ShowInfoBox(notCarried.text().arg(changed.join(u'\n')));
}
