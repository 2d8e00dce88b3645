#include "admin/years/CarriedRegister.h"

#include "admin/tables/TableCopy.h"
#include "admin/years/CarriedCodes.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

#include <QCryptographicHash>

#include <map>

namespace {

constexpr Phrase changedInBoth{
    u"این چک‌های دفتر چک در هر دو سال تغییر کرده‌اند و در سال جدید همان‌گونه ماندند:\n%1\n"
    u"آن‌ها را در یکی از دو سال اصلاح کنید تا دو بار در حساب‌ها نیایند.",
    u"Both years have changed these cheques of the register, and the new one keeps them as they are there:\n%1\nCorrect "
    u"them in one of the two years, so that none is booked twice.",
    u"تغيرت هذه الشيكات في سجل الشيكات في كلتا السنتين وبقيت في السنة الجديدة كما هي:\n%1\n"
    u"صححها في إحدى السنتين كي لا تقيد مرتين."};

struct Register {
    QString cheques, history, parts;
};

struct Cheque {
    QString name, looks;
    QString state;            // what both years may change, but codes, which the new one may have moved
    QString entryPosted;      // in that year
    bool isWorkedOn = false;  // in the new year
};
using Cheques = std::map<int, Cheque>;  // by id

class RegisterCarrier {
public:
    RegisterCarrier(sqlserver::Connection& books, const QString& year, const QString& date, const Register& tables)
        : m_books(books), m_year(year), m_date(date), m_tables(tables), m_codes(books, year) {}

    // Answers the cheques that both years have changed.
    QStringList run() {
        const QHash<QString, QString> known = m_codes.known(m_tables.cheques);  // "id state" there, when it came over
        const Cheques here = chequesOf(DmHesab().connection());
        m_there = chequesOf(m_books);
        for (const QString& twin : known) m_taken << twin.section(u' ', 0, 0).toInt();
        sqlserver::Transaction transaction(m_books);
        m_books.run(sql("Delete From CarriedCode Where CodeTable=%s", m_tables.cheques));
        for (const auto& [id, cheque] : here) {
            const QString twin = known.value(QString::number(id));
            const int newId = twin.isEmpty() ? twinOf(id, cheque) : twin.section(u' ', 0, 0).toInt();
            carry(id, cheque, newId, twin.section(u' ', 1));
        }
        for (const auto& [id, twin] : known.asKeyValueRange())
            if (!here.contains(id.toInt()))
                carry(id.toInt(), {}, twin.section(u' ', 0, 0).toInt(), twin.section(u' ', 1));
        transaction.commit();
        return m_changedInBoth;
    }

private:
    Cheques chequesOf(sqlserver::Connection& books) const {
        Cheques cheques;
        TZyQuery rows(&books);
        rows.ExecSQL(sql(
            "Select c.IDMCheck, c.F28, c.F10, c.F6, c.F7, c.F8, c.F13, IsNull(h.AType,0), h.F14, IsNull(h.EdtFlag,0), "
            "IsNull(h.DelFlag,0), Case When h.F30>0 Then h.AcTiveYear End As Posted From %i c Left Join %i h On "
            "h.IDMCheck=c.IDMCheck Order By c.IDMCheck, h.IDHCheck",
            m_tables.cheques, m_tables.history));
        for (; !rows.atEnd(); rows.next()) {
            const auto [place, isNew] = cheques.try_emplace(rows.text(0).toInt());
            Cheque& cheque = place->second;
            const QString posted = rows.text(u"Posted");
            if (isNew)
                cheque = {rows.text(1) + " (" + FormatThousands(rows.text(2)) + u')',
                          rows.text(1) + u'|' + rows.text(2) + u'|' + rows.text(3),
                          {},
                          posted};
            for (int field = 1; field < rows.fieldCount(); ++field) cheque.state += rows.text(field).trimmed() + u'|';
            cheque.isWorkedOn = cheque.isWorkedOn || posted == m_year || rows.text(u"F14") >= m_date;
        }
        for (auto& [id, cheque] : cheques)
            cheque.state =
                QString::fromLatin1(QCryptographicHash::hash(cheque.state.toUtf8(), QCryptographicHash::Md5).toHex());
        return cheques;
    }

    // As the copy of the books brought it, or as somebody has typed it into both years. 0: there is none.
    int twinOf(int id, const Cheque& cheque) {
        const auto isTwin = [&](const auto& other) {
            return other.second.looks == cheque.looks && !m_taken.contains(other.first);
        };
        auto twin = m_there.find(id);
        if (twin == m_there.end() || !isTwin(*twin)) twin = std::ranges::find_if(m_there, isTwin);
        if (twin == m_there.end()) return 0;
        m_taken << twin->first;
        return twin->first;
    }

    // `before` is empty for a twin that no carry-over knows yet; an empty cheque was deleted in the old year.
    void carry(int id, const Cheque& cheque, int newId, const QString& before) {
        const auto twin = m_there.find(newId);
        const Cheque there = twin == m_there.end() ? Cheque() : twin->second;
        const bool isOurs = before.isEmpty() ? there.isWorkedOn : there.state != before,
                   isChanged = before.isEmpty() ? there.entryPosted == m_year && !cheque.entryPosted.isEmpty()
                                                : cheque.state != before;
        QString state = cheque.state;
        if (isOurs && there.state != cheque.state) {
            if (isChanged) {
                m_changedInBoth << (there.name.isEmpty() ? cheque.name : there.name);
                state = before;
            }
        } else if (there.state != cheque.state) {
            if (newId != 0) remove(newId);
            newId = cheque.state.isEmpty() ? 0 : copy(id);
        }
        if (newId != 0 && !state.isEmpty())
            m_codes.remember(m_tables.cheques, QString::number(id), QString::number(newId) + u' ' + state);
    }

    void remove(int newId) {
        for (const QString& table : {m_tables.parts, m_tables.history, m_tables.cheques})
            m_books.run(sql("Delete From %i Where IDMCheck=%n", table, newId));
    }

    int copy(int id) {
        const int newId = copyRows(m_tables.cheques, "IDMCheck", id).begin()->second;
        const std::map<int, int> operations = copyRows(m_tables.history, "IDHCheck", id);
        for (const auto& [old, now] : operations)
            m_books.run(sql("Update %i Set IDMCheck=%n Where IDHCheck=%n", m_tables.history, newId, now));
        for (const auto& [old, now] : copyRows(m_tables.parts, "IDRCheck", id)) {
            TZyQuery part(&m_books);
            part.ExecSQL(sql("Select IDHCheck From %i Where IDRCheck=%n", m_tables.parts, now));
            const auto operation = operations.find(part.text(0).toInt());
            m_books.run(sql("Update %i Set IDMCheck=%n,IDHCheck=%n Where IDRCheck=%n", m_tables.parts, newId,
                            operation == operations.end() ? 0 : operation->second, now));
        }
        return newId;
    }

    // Each row's old key and the new one.
    std::map<int, int> copyRows(const QString& table, const char* key, int cheque) {
        std::map<int, int> keys;
        for (const QString& old :
             companyQuery().ExecSQL(sql("Select %i From %i Where IDMCheck=%n Order By 1", key, table, cheque), key)) {
            m_books.run(copyStatement(DmHesab().connection(), m_books,
                                      {.table = table, .selected = sql("%i=%n", key, old), .keepsKeys = false}));
            TZyQuery newest(&m_books);
            newest.ExecSQL(sql("Select Max(%i) From %i", key, table));
            keys[old.toInt()] = newest.text(0).toInt();
            takeNewCodes(table, sql("%i=%n", key, newest.text(0)));
        }
        return keys;
    }

    void takeNewCodes(const QString& table, const QString& row) {
        TZyQuery codes(&m_books);
        codes.ExecSQL(sql("Select F4,F11,F18,F26,F2,F22,F24 From %i Where %c", table, row));
        for (int field = 0; field < codes.fieldCount(); ++field) {
            const QString code = codes.text(field).trimmed(),
                          now = m_codes.now(field < 4 ? "Subject" : "SubjectFree", code);
            if (now != code) m_books.run(sql("Update %i Set %i=%s Where %c", table, codes.fieldName(field), now, row));
        }
    }

    sqlserver::Connection& m_books;
    const QString m_year, m_date;
    const Register m_tables;
    CarriedCodes m_codes;
    Cheques m_there;
    QSet<int> m_taken;  // twins of other cheques
    QStringList m_changedInBoth;
};

}  // namespace

void carryRegisters(sqlserver::Connection& newBooks, const QString& year, const QString& date) {
    QStringList changed;
    for (const Register& tables : {Register{"MCheck", "HCheck", "RCheck"}, Register{"MPCheck", "HPCheck", "RPCheck"}})
        if (hasTable(DmHesab().connection(), tables.history) && hasTable(newBooks, tables.history))
            changed += RegisterCarrier(newBooks, year, date, tables).run();
    if (!changed.isEmpty()) ShowInfoBox(changedInBoth.text().arg(changed.join(u'\n')));
}
