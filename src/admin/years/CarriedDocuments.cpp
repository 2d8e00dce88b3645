#include "admin/years/CarriedDocuments.h"

#include "admin/tables/TableCopy.h"
#include "admin/years/CarriedCodes.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <map>

namespace {

constexpr Phrase renumbered{
    u"شماره این سفارش‌ها و حواله‌ها در سال جدید گرفته شده بود و عوض شد:\n%1",
    u"The numbers of these orders and notes were taken in the new year, and changed:\n%1",
    u"كانت أرقام هذه الطلبات والأذون مستعملة في السنة الجديدة فتغيرت:\n%1"},
    correctedThere{
        u"این سفارش‌ها در سال جدید اصلاح یا تحویل شده‌اند و همان‌طور می‌مانند، هرچند باقی‌مانده سال قبل چیز دیگری است: %1",
        u"These orders were corrected or delivered in the new year and stay as they are, though the old year's rest differs: "
        u"%1",
        u"عدلت هذه الطلبات أو سلمت في السنة الجديدة وتبقى كما هي، مع أن المتبقي من السنة السابقة مختلف: %1"},
    billedThere{
        u"این حواله‌ها در سال جدید فاکتور یا اصلاح شده‌اند و همان‌طور می‌مانند، هرچند در سال قبل دیگر به همین صورت باز "
        u"نیستند: %1",
        u"These notes were billed or corrected in the new year and stay as they are, though the old year no longer has them "
        u"open like that: %1",
        u"فوترت هذه الأذون أو عدلت في السنة الجديدة وتبقى كما هي، مع أنها لم تعد مفتوحة هكذا في السنة السابقة: %1"},
    planKept{
        u"این دفترچه‌های اقساط در سال قبل حذف شده‌اند، ولی در سال جدید اصلاح شده‌اند و آنجا می‌مانند: %1",
        u"These instalment plans were deleted in the old year, but corrected in the new one, and stay there: %1",
        u"حذفت جداول الأقساط هذه من السنة السابقة، لكنها عدلت في السنة الجديدة وتبقى فيها: %1"};

struct OrderLine {
    QString key, item, id;  // the line's FacCode, MaterialCode and LineId
    Amount left;
    double price = 0;
};
struct Order {
    QString number;
    std::vector<OrderLine> lines;  // lines that aren't wholly delivered or billed
};
using Orders = std::map<QString, Order>;  // orders or notes by FactorId

QString ofOpenYear(const QString& kind) {
    return sql("SanadYear=%n And AType=%n", session().ActiveYear, kind);
}

Orders openDocuments(const QString& kind) {
    Orders orders;
    TZyQuery lines = companyRecords(sql(
        "Select l.FactorId, l.FactorNum, l.FacCode, l.MaterialCode, l.Rest, r.Fi, r.LineId From OpenLines l Join FactorRow r On "
        "r.FacCode=l.FacCode Where l.SanadYear=%n And l.AType=%n Order By l.FacCode",
        session().ActiveYear, kind));
    for (; !lines.atEnd(); lines.next()) {
        Order& order = orders[lines.text(u"FactorId")];
        order.number = lines.text(u"FactorNum");
        order.lines.push_back({lines.text(u"FacCode"), lines.text(u"MaterialCode").trimmed(), lines.text(u"LineId"),
                               amountOrZero(lines.text(u"Rest")), lines.number(u"Fi")});
    }
    return orders;
}

// Deliveries or bills that the new year has made of carried documents.
struct WorkThere {
    QString taken;  // select on the new books: order or note, item, quantity delivered or billed, LineId
    Phrase stays;   // message about documents that a repeated carry-over can't renew
};

class DocumentCarrier {
public:
    explicit DocumentCarrier(const NextYear& next)
        : m_books(next.books), m_year(next.year), m_date(next.date), m_codes(next), m_newIds(carriedBefore()) {}

    void renew(const QString& kind, const WorkThere& there) {
        Orders orders = openDocuments(kind);
        // Carried documents that the old year has deleted or finished since count as orders without lines, so that they
        // can go from the new year, too.
        for (const QString& id : m_newIds.keys())
            if (valueOf(sql("Select AType From Factor Where FactorId=%n", m_newIds[id])) == kind) orders[id];
        QStringList moved, kept;
        sqlserver::Transaction transaction(m_books);
        std::map<QString, Quantities> taken = quantities(there.taken);
        for (auto& [id, order] : orders) {
            for (OrderLine& line : order.lines) line.item = m_codes.now("Material", line.item);
            if (!m_newIds.contains(id)) {
                if (order.lines.empty()) continue;
                const QString number = copyHeader(id, m_date);
                if (number != order.number) moved += order.number + QStringLiteral(" → ") + number;
            }
            const QString newId = m_newIds[id];
            TZyQuery header(&m_books);
            // A document that was deleted in the new year isn't copied again.
            if (header.ExecSQL(sql("Select * From Factor Where FactorId=%n", newId)) == 0) continue;
            if (header.integer(u"UserIdEdit") == 0 && covers(quantitiesOf(order), taken[newId])) {
                renewHeader(id, newId);
                writeLines(newId, order);
            } else if (!isAsThere(quantitiesOf(order),
                                  quantities(sql("Select FactorId, MaterialCode, FCount, LineId From FactorRow Where "
                                                 "FactorId=%n",
                                                 newId))[newId])) {
                kept += header.text(u"FactorNum");
            }
        }
        if (!orders.empty()) m_codes.bringBackUsed("FactorRow", sql("u.AType=%n", kind));
        transaction.commit();
        if (!moved.isEmpty()) ShowInfoBox(renumbered.text().arg(moved.join(u'\n')));
        if (!kept.isEmpty()) ShowInfoBox(there.stays.text().arg(kept.join(u", ")));
    }

    void renewPlans(const QString& kind) {
        const QString isPaid = "IsNull(Tick,'') Not In ('','0')", ofPlan = " And FactorId=Factor.FactorId";
        const QStringList plans =
            companyQuery().ExecSQL(sql("Select FactorId From Factor Where %c And Exists (Select "
                                       "FacCode From FactorRow Where Not (%c)%c) Order By FactorId",
                                       ofOpenYear(kind), isPaid, ofPlan),
                                   "FactorId");
        sqlserver::Transaction transaction(m_books);
        const QStringList kept = dropDeletedPlans(kind);
        for (const QString& id : plans)
            if (!m_newIds.contains(id)) {
                copyHeader(id, {});
                copyRows(sql("FactorId=%n", id), m_newIds[id]);
            }
        // Instalments that the old year has marked as paid get the mark in the new year, too.
        for (TZyQuery paid = companyRecords(
                 sql("Select FactorId, FC14, Tick From FactorRow Where %c And %c", ofOpenYear(kind), isPaid));
             !paid.atEnd(); paid.next())
            if (const QString newId = m_newIds.value(paid.text(0)); !newId.isEmpty())
                m_books.run(sql("Update FactorRow Set Tick=%s Where FactorId=%n And FC14=%s And Not (%c)", paid.text(2),
                                newId, paid.text(1), isPaid));
        if (!plans.isEmpty()) m_codes.bringBackUsed("FactorRow", sql("u.AType=%n", kind));
        transaction.commit();
        if (!kept.isEmpty()) ShowInfoBox(planKept.text().arg(kept.join(u", ")));
    }

private:
    // Quantities by item and LineId. Under an empty LineId stands the item's total.
    using Quantities = std::map<std::pair<QString, QString>, Amount>;

    // Documents that earlier runs have carried. After a restore of the old year, another document may have the id of a
    // carried one; that one then counts as deleted, under an id that no document has.
    QHash<QString, QString> carriedBefore() {
        // Codes of other tables, which the Case leaves out, may be no numbers.
        const auto id = [](const char* code) {
            return sql("Case When c.CodeTable='Factor' Then Cast(c.%i As int) End", code);
        };
        m_books.run(sql(
            "Update c Set OldCode='-'+c.OldCode From CarriedCode c Join Factor n On n.FactorId=%c Join %i.dbo.Factor "
            "o On o.FactorId=%c Where o.AType<>n.AType Or o.UserDate<>n.UserDate Or o.UserTime<>n.UserTime",
            id("NewCode"), DmHesab().connection().catalog(), id("OldCode")));
        return m_codes.known("Factor");
    }

    QString valueOf(const QString& statement) {
        TZyQuery query(&m_books);
        query.ExecSQL(statement);
        return query.text(0);
    }

    // Deletes carried plans that the old year has deleted since. Returns the numbers of those that stay, since a user
    // has changed them in the new year; later runs don't name them again.
    QStringList dropDeletedPlans(const QString& kind) {
        const QStringList stored =
            companyQuery().ExecSQL("Select FactorId From Factor Where " + ofOpenYear(kind), "FactorId");
        QStringList kept;
        for (const auto& [id, newId] : m_newIds.asKeyValueRange()) {
            TZyQuery header(&m_books);
            if (stored.contains(id) ||
                header.ExecSQL(sql("Select * From Factor Where FactorId=%n And AType=%n", newId, kind)) == 0)
                continue;
            if (header.integer(u"UserIdEdit") == 0) {
                writeLines(newId, {});
            } else {
                kept += header.text(u"FactorNum");
                m_codes.forget("Factor", newId);
            }
        }
        return kept;
    }

    // Copies rows of a table. The statement has to name all columns that both years have, so it is kept for further
    // documents.
    void copy(const QString& table, const QString& selected) {
        const QString rows = QStringLiteral("/*rows*/");
        QString& statement = m_copies[table];
        if (statement.isEmpty())
            statement = copyStatement(
                DmHesab().connection(), m_books,
                {.table = table, .selected = rows, .orderBy = table == u"Factor" ? "" : "FacCode", .keepsKeys = false});
        m_books.run(QString(statement).replace(rows, selected));
    }

    // Copies a document's header and returns the document's number in the new year: another one, if its old number is
    // taken there. With an empty `date` the document keeps its date.
    QString copyHeader(const QString& id, const QString& date) {
        copy("Factor", sql("FactorId=%n", id));
        const QString newId = valueOf("Select Max(FactorId) From Factor"), own = sql("FactorId=%n", newId);
        const QString others = sql(
            "From Factor Where SanadYear=%n And FactorId<>%n And AType=(Select k.AType From Factor k Where k.%c) And "
            "SType=(Select k.SType From Factor k Where k.%c)",
            m_year, newId, own, own);
        QString number = valueOf("Select FactorNum From Factor Where " + own);
        if (valueOf(sql("Select Count(*) %c And FactorNum=%n", others, number)) != u"0")
            number = valueOf(sql("Select Max(FactorNum)+1 %c", others));
        m_books.run(
            sql("Update Factor Set SanadYear=%n, FactorNum=%n, SanadNum=0, RasidNum=0, UserLock=0, UserIdEdit=Null, "
                "SubjectCode=%s Where %c",
                m_year, number,
                m_codes.now("Subject", valueOf("Select SubjectCode From Factor Where " + own).trimmed()), own));
        if (!date.isEmpty()) m_books.run(sql("Update Factor Set FactorDate=%s Where %c", date, own));
        m_codes.remember("Factor", id, m_newIds[id] = newId);
        return number;
    }

    // Takes over a document's party and note, which may have been corrected in the old year.
    void renewHeader(const QString& id, const QString& newId) {
        TZyQuery old = companyQuery();
        if (old.ExecSQL(sql("Select SubjectCode, SubjectName, FactorNote From Factor Where FactorId=%n", id)) == 0)
            return;
        // The new time of change makes a window that has the document open ask before it overwrites the change.
        // UserIdEdit stays empty: it would say that a user has corrected the document in the new year.
        m_books.run(
            sql("Update Factor Set SubjectCode=%s, SubjectName=%u, FactorNote=%u, DateEdit=%s, TimeEdit=%s Where "
                "FactorId=%n",
                m_codes.now("Subject", old.text(0).trimmed()), old.text(1), old.text(2),
                DateToCalendarText(QDate::currentDate()), QTime::currentTime().toString(u"HH:mm:ss"), newId));
    }

    void copyRows(const QString& selected, const QString& newId) {
        const QString last = valueOf("Select IsNull(Max(FacCode),0) From FactorRow");
        copy("FactorRow", selected);
        QStringList values{sql("FactorId=%n", newId)};
        for (const char* column : {"SanadYear", "FactorNum", "FactorDate", "SubjectCode"})
            values += sql("%i=(Select h.%i From Factor h Where h.FactorId=%n)", column, column, newId);
        m_books.run(sql("Update FactorRow Set %c Where FacCode>%n", values.join(u','), last));
    }

    void writeLines(const QString& newId, const Order& order) {
        const QString header = sql("Factor Where FactorId=%n", newId), rows = sql("FactorRow Where FactorId=%n", newId);
        m_books.run("Delete From " + rows);
        // The old year has deleted or finished the document, so it goes here, too. Without its entry in CarriedCode, a
        // later run can carry it again.
        if (order.lines.empty()) {
            m_books.run("Delete From " + header);
            m_codes.forget("Factor", newId);
            return;
        }
        for (const OrderLine& line : order.lines) {
            copyRows(sql("FacCode=%n", line.key), newId);
            const double left = line.left.toDouble();
            const QString price = FormatRoundFactor(WithDecimals, left * line.price);
            // If goods in cartons and packs were partly delivered, the rest is counted in loose pieces.
            QStringList values{
                sql("MaterialCode=%s, FCount=%n, SHCountSign=Sign(SHCountSign)*(%n), Price=%n, PriceWithSlash=%s",
                    line.item, left, left, amountOrZero(price).toDouble(), FormatThousands(price)),
                sql("PriceEx=FiEx*(%n)", left),
                sql("FCountJ=Case When FCount=%n Then FCountJ When FCountK<>0 Or FCountB<>0 Or FCountJ<>0 Then %n "
                    "Else 0 End",
                    left, left)};
            for (const char* packs : {"FCountK", "FCountB"})
                values += sql("%i=Case When FCount=%n Then %i Else 0 End", packs, left, packs);
            m_books.run(sql("Update FactorRow Set %c Where FacCode=(Select Max(r.FacCode) From FactorRow r)",
                            values.join(u',')));
        }
        const Amount sum = amountOrZero(valueOf("Select Sum(Price) From " + rows)),
                     rate = amountOrZero(valueOf("Select ArzeshAfzoode From " + header)),
                     vat = amountOrZero(FormatRoundFactor(WithDecimals, (sum * rate / Amount(100)).toDouble()));
        m_books.run(
            sql("Update Factor Set SumFactor=%n, SumArzesh=%n, C1=Case When C1<>0 Then %n Else C1 End Where "
                "FactorId=%n",
                sum.toDouble(), vat.toDouble(), (sum + vat).toDouble(), newId));
    }

    static void add(Quantities& quantities, const QString& item, const QString& line, Amount quantity) {
        quantities[{item, {}}] += quantity;
        if (!line.isEmpty()) quantities[{item, line}] += quantity;
    }

    static Quantities quantitiesOf(const Order& order) {
        Quantities quantities;
        for (const OrderLine& line : order.lines) add(quantities, line.item, line.id, line.left);
        return quantities;
    }

    // Tells whether the document in the new year holds the quantities that the old year leaves open. Rows that got a
    // LineId only in the old year, after the copy, are no difference.
    static bool isAsThere(Quantities left, const Quantities& there) {
        return std::ranges::all_of(there, [&](const auto& one) { return one.second == left[one.first]; }) &&
               std::ranges::all_of(left, [&](const auto& one) {
                   return !one.first.second.isEmpty() || one.second.isZero() || there.contains(one.first);
               });
    }

    static bool covers(Quantities left, const Quantities& taken) {
        return std::ranges::all_of(taken, [&](const auto& item) { return item.second <= left[item.first]; });
    }

    // Reads the result of a Select of document, item, quantity and LineId; returns quantities by document.
    std::map<QString, Quantities> quantities(const QString& select) {
        std::map<QString, Quantities> found;
        TZyQuery rows(&m_books);
        for (rows.ExecSQL(select); !rows.atEnd(); rows.next())
            add(found[rows.text(0)], rows.text(1).trimmed(), rows.text(3), amountOrZero(rows.text(2)));
        return found;
    }

    sqlserver::Connection& m_books;
    const QString m_year, m_date;
    CarriedCodes m_codes;
    QHash<QString, QString> m_newIds;  // FactorIds in the new books by those in the open books
    QHash<QString, QString> m_copies;  // statements of copy() by table
};

}  // namespace

void carryOrders(const NextYear& next, const QString& kinds) {
    const QString kind = kinds.section(u';', 0, 0).trimmed(), deliveryKind = kinds.section(u';', 1, 1).trimmed();
    DocumentCarrier(next).renew(
        kind,
        {sql("Select t.FactorId, t.MaterialCode, t.Taken, r.LineId From LinesTaken t Join FactorRow r On r.FacCode=t.FacCode "
             "Where t.AType=%n And t.TakenBy=%n And t.TakenIn=%n And t.Taken>0",
             kind, deliveryKind, next.year),
         correctedThere});
}

void carryNotes(const NextYear& next, const QString& kinds) {
    const WorkThere billed{
        sql("Select FactorId, MaterialCode, Taken, Null As LineId From LinesTaken Where AType In (%n,%n) Union All Select "
            "FactorId, MaterialCode, FCount, Null From FactorRow Where FactorId In (Select n.FactorId From NotesClosed n)",
            deliveryNoteKind, goodsReceivedKind),
        billedThere};
    for (const QString& kind : kinds.split(u',')) DocumentCarrier(next).renew(kind.trimmed(), billed);
}

void carryPlans(const NextYear& next, const QString& kind) {
    DocumentCarrier(next).renewPlans(kind);
}

void carryDebts(const NextYear& next, const QString&) {
    sqlserver::Transaction transaction(next.books);
    CarriedCodes(next).replaceRows(
        "CarriedDebt",
        sql("Select SubjectCode, FactorBDate As DebtDate, C5 As Amount From OpenDebts Where SanadYear=%n "
            "Order By SubjectCode, FactorBDate",
            session().ActiveYear));
    // Accounts that got no balance from the old year, as when their opening was typed, get no open debts, either.
    next.books.run(
        sql("Delete From CarriedDebt Where SanadYear=%n And SubjectCode Not In (Select d.SubjectCode From "
            "Documents d Where d.SanadYear=%n And d.AvalDoreh='44' And d.SubjectCode Is Not Null)",
            next.year, next.year));
    transaction.commit();
}
