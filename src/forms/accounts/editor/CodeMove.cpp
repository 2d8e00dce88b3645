#include "forms/accounts/editor/CodeMove.h"

#include "actions/engines/codes/CodeChanges.h"
#include "actions/engines/codes/CodeWrites.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "admin/tables/TableCopy.h"
#include "admin/years/CarriedCodes.h"
#include "admin/years/OldYear.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/ItemBarcodes.h"
#include "catalog/Options.h"
#include "catalog/codes/CodePlaces.h"
#include "catalog/codes/ServiceCodes.h"
#include "posting/DocumentStamp.h"
#include "posting/costing/ProductionCosts.h"
#include "session/MessageNumbers.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

#include <map>

namespace {

constexpr Phrase noParent{u"انتقال کد به دلیل عدم وجود کد سطح بالاتر [%1] امکانپذیر نمی باشد",
                          u"Cannot transfer the code because there is no higher level code [%1]",
                          u"لا يمكن نقل الرمز لعدم وجود الرمز الأعلى [%1]"},
    tooDeep{u"انتقال کد به کد فقط جهت انتقال کدها در دو سطح تعریف شده است",
            u"The Code-to-Code Transfer is only defined in two level", u"نقل الرموز ممكن لمستويين فقط"},
    isGroup{u"کد %1 زیرمجموعه می‌پذیرد، نه گردش. کد آزاد بعدی %2 است",
            u"Code %1 takes codes below it, not entries. The next free one is %2",
            u"الرمز %1 يقبل فروعا لا حركات. الرمز المتاح التالي هو %2"},
    movesGroup{u"%1 گروه است. کد موردنظر را با F10 پیدا کنید و همان را انتقال دهید",
               u"%1 is a group. Find what you mean with F10, and move that",
               u"%1 مجموعة. ابحث بالمفتاح F10 عن الرمز المقصود وانقله"},
    isInForms{
        u"فرم‌ها یا سال مالی جدید روی حساب %1 سند می‌زنند، پس کد آن نمی‌تواند عوض شود",
        u"Forms or the new fiscal year book on account %1, so it can't get another code",
        u"تقيد النماذج أو السنة المالية الجديدة على الحساب %1، فلا يمكن تغيير رمزه"};

bool isDigits(const QString& code) {
    return std::ranges::all_of(code, [](QChar letter) { return letter.isDigit(); });
}

int widthOf(const CodedTable& table, int level) {
    return optionNumber(QString(table.kind() + "Level" + QString::number(level)));
}

// The level whose codes have this length; -1: no level has.
int levelByLength(const CodedTable& table, const QString& code) {
    for (int level = 0, length = 0; widthOf(table, level) > 0; ++level)
        if ((length += widthOf(table, level)) == code.size()) return level;
    return -1;
}

QString parentByLength(const CodedTable& table, const QString& code) {
    const int level = levelByLength(table, code);
    return level <= 0 ? topCode : code.chopped(widthOf(table, level));
}

struct ChildMove {
    QString from, to;
};

// New codes for the children of the moved code. A child keeps its last digits. If the new parent has a child with these
// digits already, the two are merged if their names are equal, else the moved one gets the next free digits.
std::vector<ChildMove> childrenOf(const CodeMove& move) {
    const CodedTable& table = move.table;
    const int level = levelByLength(table, move.to) + 1, width = widthOf(table, level);
    const auto isOneWith = [&](const QString& code, const QString& name) {
        return code != move.from && !name.isEmpty() && comparableText(table.nameOf(code)) == comparableText(name) &&
               !table.hasChildren(code);
    };
    FreeCodes free = table.freeCodes(move.to, level);
    std::vector<ChildMove> children;
    TZyQuery rows = companyRecords(sql("Select %i,%i From %c Where ParentCode=%s Order By %i", table.codeField(),
                                       table.nameField(), table.name(), move.from, table.codeField()));
    for (; !rows.atEnd(); rows.next()) {
        const QString from = rows.text(0).trimmed(), piece = from.right(width).rightJustified(width, u'0');
        const bool keeps = free.take(piece) || isOneWith(move.to + piece, rows.text(1).trimmed());
        children.push_back({from, keeps ? move.to + piece : QString()});
    }
    for (ChildMove& child : children) {
        if (!child.to.isEmpty()) continue;
        const QString piece = free.next().piece;
        free.take(piece);
        child.to = move.to + piece;
    }
    return children;
}

// Where the new code exists already: nothing is booked on the old one from now on.
bool joinsWhole(const CodeMove& move) {
    return move.rows == CodeMove::Rows::Move && move.filter.isEmpty();
}

struct ChequeAccount {
    const char* column;  // of the bank
    QString from, to;
};

// The cheque accounts of a bank end in its own piece. Left behind, they would become those of the next new bank, and
// cheques would go on being paid by one that was merged into another.
std::vector<ChequeAccount> chequeAccountsWith(const CodeMove& move) {
    const BankAccounts bank = BankAccounts::named(QStringLiteral("BanksKol,AsnadD,AsnadP"));
    const CodedTable& table = move.table;
    const bool staysBank =
        table.is(u"Subject") && bank.serves(table.parentOf(move.from)) && bank.serves(parentByLength(table, move.to));
    std::vector<ChequeAccount> accounts;
    if (!staysBank || move.rows == CodeMove::Rows::Copy || (table.contains(move.to) && !joinsWhole(move)))
        return accounts;
    for (const auto& [column, parent] : {std::pair{"AsnadD", bank.received}, {"AsnadP", bank.payable}}) {
        const QString from = parent + move.from.mid(bank.banks.size()), known = table.value(move.to, column),
                      to = known.isEmpty() ? parent + move.to.mid(bank.banks.size()) : known;
        if (table.value(move.from, column) == from && to != from && (table.contains(move.to) || !table.contains(to)))
            accounts.push_back({column, from, to});
    }
    return accounts;
}

class Mover {
public:
    explicit Mover(const CodeMove& move) : m_move(move), m_table(move.table), m_places(move.table.name()) {}

    void run() {
        const auto children = childrenOf(m_move);
        m_isGroup = !children.empty();
        const auto chequeAccounts = chequeAccountsWith(m_move);
        const QString oldParent = m_table.parentOf(m_move.from);
        const bool merges = m_table.contains(m_move.to);
        moveOne(m_move.from, m_move.to, merges);
        for (const ChildMove& child : children) moveOne(child.from, child.to, merges);
        for (const ChequeAccount& account : chequeAccounts) {
            moveOne(account.from, account.to, false);
            if (merges) passOn(account);
        }
        if (m_move.rows != CodeMove::Rows::Stay && m_table.has("Nsub"))
            for (const QString& parent : {oldParent, parentByLength(m_table, m_move.to), m_move.from, m_move.to})
                m_writes.countChildren(m_table, parent);
        if (merges && m_table.holdsGoods()) ProductionCosts::followMarked();
        m_writes.commit();
        DmHesab().SetOptions();
    }

private:
    struct Step {
        QString from, to, name;
        bool renames = true;  // bookings take the new name, too
    };

    // Where a child of a code that is merged stays with entries or for a form, its other bookings get an account of
    // their own.
    void moveOne(const QString& from, const QString& to, bool merges) {
        const bool exists = m_table.contains(to), stays = !joinsWhole(m_move) || m_places.isInForms(from);
        const Step step{from, to, m_table.nameOf(exists ? to : from), exists || from == m_move.from};
        if (joinsWhole(m_move)) touchPapers(step);
        if (m_move.rows != CodeMove::Rows::Stay && !exists) {
            if (m_move.rows == CodeMove::Rows::Copy || (merges && stays))
                copyRow(from, to, step.name);
            else
                moveRow(step);
        }
        if (exists && joinsWhole(m_move)) joinDuties(step);
        if (m_move.movesBookings) moveBookings(step);
        // What was bought under either code is one stock from now on. Years that are over keep their figures.
        if (exists && m_move.movesBookings && m_table.holdsGoods())
            m_writes.run(ProductionCosts::marking(
                             sql("SanadYear=%n And FactorId In (Select FactorId From FactorRow Where MaterialCode=%s)",
                                 session().ActiveYear, step.to)),
                         noCopies);
    }

    void passOn(const ChequeAccount& account) {
        for (const auto& [bank, code] : {std::pair{m_move.to, account.to}, {m_move.from, QString()}})
            m_writes.run(sql("Update %c Set %i=%s Where %i=%s", m_table.name(), account.column, code,
                             m_table.codeField(), bank));
    }

    // Moves everything that books on the merged code to the remaining one. If the remaining item has a recipe already,
    // that stays as it is: with both recipes in one, twice the materials would be used up. An item never becomes a
    // material of itself.
    void joinDuties(const Step& step) {
        if (m_table.holdsGoods()) m_writes.run(sql("Exec JoinCounts %s,%s", step.from, step.to));
        for (CodePlace place : m_places.all()) {
            if (place.moves != CodePlace::WithBoth) continue;
            const bool ofProduct = place.column == u"MahsoulCode";
            if (ofProduct || (m_table.holdsGoods() && place.table.startsWith(u"[Analyze")))
                place.condition += sql(" And IsNull(%i,'')<>%s", ofProduct ? "MaterialCode" : "MahsoulCode", step.to);
            if (ofProduct)
                place.condition +=
                    sql(" And IsNull(FactorNum,0) Not In (Select IsNull(o.FactorNum,0) From %c o Where "
                        "o.MahsoulCode=%s)",
                        place.table, step.to);
            follow(step, place);
        }
        if (m_table.is(u"Subject") && has("VerifyOpen", "DateFrom")) joinStatements(step);
        joinAbbreviations(step);
    }

    // Notes a change of all documents with the moved code. A window that has such a document open would else write the
    // old code back, which may belong to another record by then.
    void touchPapers(const Step& step) {
        QStringList papers;
        for (const CodePlace& place : m_places.all())
            if ((place.table == u"[Factor]" || place.table == u"[FactorRow]") && mayHold(place, step.from))
                papers << sql("Select FactorId From %c Where %c", place.table, place.where(step.from));
        if (papers.isEmpty()) return;
        TZyQuery books = companyQuery();
        touchDocuments(books, papers.join(QStringLiteral(" Union ")));
    }

    // Short codes and barcodes of the merged record lead to the remaining record, in the same columns if these are
    // free.
    void joinAbbreviations(const Step& step) {
        const auto write = [&](const QString& code, const char* column, const QString& text) {
            TDualList record;
            put(record, m_table.codeField(), code);
            put(record, column, text);
            m_writes.update(m_table, record);
            if (m_table.is(u"Subject")) m_writes.update(accountTwins(), record, noCopies);
        };
        QStringList known;
        for (const char* column : abbreviationColumns) known << m_table.value(step.to, column);
        for (qsizetype own = 0; own < known.size(); ++own) {
            const QString text = m_table.value(step.from, abbreviationColumns[own]);
            if (text.isEmpty()) continue;
            write(step.from, abbreviationColumns[own], {});
            const qsizetype place = known[own].isEmpty() ? own : known.indexOf(QString(), 1);  // 0 is for a barcode
            if (place < 0 || known.contains(text)) continue;
            write(step.to, abbreviationColumns[place], text);
            known[place] = text;
        }
    }

    // The next statement goes on from the last one of each bank, so the older of the two stands beside the newer.
    void joinStatements(const Step& step) {
        const QString fields = "DateTo,Side,Balance,SanadDate,F8,DocNote,Bedehkar,Bestankar,Withdrawal,Deposit",
                      both = sql("SubjectCode In (%s,%s)", step.from, step.to),
                      newest = sql("(Select Max(DateFrom) From VerifyOpen Where %c)", both);
        m_writes.run(
            sql("Insert Into VerifyOpen (SubjectCode,DateFrom,%c) Select SubjectCode,%c,%c From VerifyOpen v "
                "Where %c And Side Not In (3,4,6) And DateFrom<%c And DateFrom=(Select Max(l.DateFrom) From VerifyOpen l "
                "Where l.SubjectCode=v.SubjectCode)",
                fields, newest, fields, both, newest),
            noCopies);
    }

    TDualList placed(const QString& code, const QString& name) const {
        const QString parent = parentByLength(m_table, code);
        const int level = levelByLength(m_table, code);
        TDualList record;
        put(record, m_table.codeField(), code);
        put(record, m_table.nameField(), name);
        put(record, m_table.own(u"Type"), QString::number(level), ftInteger);
        put(record, "ParentCode", parent);
        put(record, "ParentName", m_table.nameOf(parent));
        if (m_table.is(u"Subject")) put(record, "SubjectRelation", code);
        m_table.putLevels(record, code, level, name);
        return record;
    }

    void copyRow(const QString& from, const QString& to, const QString& name) {
        TDualList record = placed(to, name);
        for (const QString& right : allRightColumns())
            if (m_table.has(right)) put(record, right, isTrue(m_table.value(from, right)) ? "1" : "", ftBoolean);
        if (m_table.has("DaemMov")) put(record, "DaemMov", m_table.value(from, "DaemMov"), ftInteger);
        m_writes.insert(m_table, record);
        if (m_table.is(u"Subject")) m_writes.insert(accountTwins(), record, noCopies);
    }

    void moveRow(const Step& step) {
        const auto rename = [&](const QString& table, const QString& column, Copies copies = noCopies) {
            m_writes.run(sql("Update %c Set %i=%s Where %i=%s", table, column, step.to, column, step.from), copies);
        };
        moveLinks(step);
        rename(m_table.name(), m_table.codeField(), {});
        m_writes.update(m_table, placed(step.to, step.name));
        followAll(step, CodePlace::WithRow);
        followAll(step, CodePlace::WithBoth);
        if (!m_table.is(u"Subject")) return;
        for (const char* column : {"SubjectCode", "SubjectRelation"}) rename("SubjectF", column);
        m_writes.update(accountTwins(), placed(step.to, step.name), noCopies);
    }

    // Moves links between codes, in which accounts and goods are the parents. Two tables may have the same code, so
    // links stay whose type is known to belong to other tables. Links inherited from the old parent now come from the
    // new one.
    void moveLinks(const Step& step) {
        const bool ofAccounts = m_table.is(u"Subject");
        const char* side = ofAccounts || m_table.holdsGoods() ? "Parent" : "Code";
        const char* ofOthers = m_table.is(u"SubjectFree")    ? "'Tafsil2'"
                               : m_table.is(u"SubjectFree2") ? "'Tafsil'"
                                                             : "'Tafsil','Tafsil2'";
        const QString its =
            sql("%c=%s And %c", side, step.from, ofAccounts ? "1=1" : sql("IsNull(Type,'') Not In (%c)", ofOthers));
        if (const QString parent = m_table.parentOf(step.from); !isTopCode(parent))
            m_writes.run(sql("Update Link Set ParentCodeCol=%s Where ParentCodeCol=%s And %c",
                             parentByLength(m_table, step.to), parent, its),
                         noCopies);
        m_writes.run(sql("Update Link Set %c=%s Where %c", side, step.to, its), noCopies);
    }

    void moveBookings(const Step& step) {
        const bool all = m_move.filter.isEmpty();
        const QString code = m_table.codeField(), filter = all ? QStringLiteral("1=1") : m_move.filter;
        if (m_table.holdsGoods()) tellRowsApart(step);
        if (m_table.holdsGoods() && step.renames)
            m_writes.run(sql("Update FactorRow Set FullName=%u Where MaterialCode=%s And (%c)",
                             m_table.value(m_table.contains(step.to) ? step.to : step.from, "FullName"), step.from,
                             filter));
        followAll(step, CodePlace::WithEntries);
        for (const auto& [column, nameColumn] : m_move.columns) {
            const QString table = column.contains(u'.') ? column.section(u'.', 0, 0) : QStringLiteral("Documents"),
                          field = column.section(u'.', -1);
            if (has(table, field))
                follow(step, {sql("%i", table), field, has(table, nameColumn) ? nameColumn : QString(), filter});
        }
        if (m_table.holdsGoods() && isService(step.from) && !isService(step.to)) countAsGoods(step.to);
        if (!all) return;
        tellCarryOver(step);
        if (m_table.holdsGoods())  // the costing run's kept results
            m_writes.run(sql("Delete From TmpRep Where MaterialCode=%s", step.from), noCopies);
    }

    // Papers with both items have several rows of the remaining item afterwards. Later papers name the row that they
    // took from, so the rows get marks that tell them apart.
    void tellRowsApart(const Step& step) {
        const QString either = sql("MaterialCode In (%s,%s)", step.from, step.to),
                      onPapersOfBoth =
                          sql("From FactorRow f Join FactorRow t On t.FactorId=f.FactorId Where f.MaterialCode=%s And "
                              "t.MaterialCode=%s",
                              step.from, step.to);
        const int numbered = m_writes.run(
            sql("Update FactorRow Set LineId=(Select IsNull(Max(m.LineId),0) From FactorRow m Where "
                "m.FactorId=FactorRow.FactorId)+(Select Count(*) From FactorRow n Where n.FactorId=FactorRow.FactorId "
                "And n.LineId Is Null And n.FacCode<=FactorRow.FacCode) Where LineId Is Null And %c And FactorId In "
                "(Select f.FactorId %c)",
                either, onPapersOfBoth));
        if (numbered == 0) return;
        m_writes.run(sql(
            "Update FactorRow Set LineTaken=(Select Min(o.LineId) From FactorRow o Where "
            "o.SanadYear=FactorRow.SanadYear And o.SType=1 And o.AType=Case FactorRow.AType When %n Then %n When %n "
            "Then %n Else FactorRow.AType-1 End And o.MaterialCode=FactorRow.MaterialCode And "
            "o.FactorNum=Case When Len(FactorRow.FC17)<10 And FactorRow.FC17 Not Like '%%[^0-9]%%' Then "
            "Cast(FactorRow.FC17 As int) End) Where IsNull(LineTaken,0)=0 And %c And %c And "
            "FC17 In (Select Cast(f.FactorNum As nvarchar(20)) %c)",
            saleKind, saleOrderKind, purchaseKind, supplierOrderKind, either, ofInvoices, onPapersOfBoth));
    }

    // The documents of a service moved no stock.
    void countAsGoods(const QString& item) {
        const QStringList entries = optionCodes(u"InputType"), exits = optionCodes(u"ExitType");
        QStringList signs;
        for (const char* count : {"FCount", "FCountK", "FCountJ", "FCountB"})
            signs << sql("%cSign=Case When AType In (%c) Then -%c Else %c End", count, exits.join(u','), count, count);
        m_writes.run(sql("Update FactorRow Set %c Where MaterialCode=%s And FCountSign=0 And AType In (%c)",
                         signs.join(u','), item, (entries + exits).join(u',')));
    }

    // A filter speaks of voucher lines and of documents. The rows of a document repeat its header.
    void followAll(const Step& step, CodePlace::Moves moves) {
        static const QStringList filtered{"[Documents]", "[Factor]", "[FactorRow]", "[Sahm]"};
        const bool takesFilter = moves == CodePlace::WithEntries && !m_move.filter.isEmpty();
        for (CodePlace place : m_places.all()) {
            if (place.moves != moves || (takesFilter && !filtered.contains(place.table))) continue;
            if (takesFilter) {
                const QString code = m_table.codeField();
                const bool repeatsHeader = place.table == u"[FactorRow]" && place.column == code && has("Factor", code);
                place.condition =
                    sql("(%c) And (%c)", place.condition,
                        repeatsHeader ? sql("FactorId In (Select FactorId From Factor Where %i=%s)", code, step.to)
                                      : m_move.filter);
            }
            follow(step, place);
        }
    }

    // What the next carry-over from the year before must know, and that to the year behind, lest they bring the old
    // code back or the thing under its new one once more.
    void tellCarryOver(const Step& step) {
        forgetDeclined(DmHesab().connection());
        if (const QString code = m_table.codeField(); has("CarriedStock", code))
            m_writes.run(sql("Update CarriedStock Set %i=%s Where %i=%s", code, step.to, code, step.from), noCopies);
        if (has("CarriedCode", "NewCode"))
            m_writes.run(sql("Update CarriedCode Set NewCode=%s Where NewCode=%s And CodeTable=%s", step.to, step.from,
                             m_table.name()),
                         noCopies);
        if (m_carried.isEmpty() || m_table.contains(step.from)) return;
        const auto named = [&](const QString& code) {
            return sql("CodeTable=%s And OldCode=%s", m_table.name(), code);
        };
        m_writes.run(sql("Delete From %c Where %c", m_carried, named(step.to)), noCopies);  // left by a deleted record
        m_writes.run(sql("Update %c Set OldCode=%s Where %c", m_carried, step.to, named(step.from)), noCopies);
    }

    // Most places have no index. Those of a thousand goods are read once, not once for each.
    bool mayHold(const CodePlace& place, const QString& code) {
        if (!m_isGroup || place.beginsText) return true;
        const auto inOneForm = [](const QString& text) { return comparableText(latinDigits(text)); };
        const QString key = place.table + u'.' + place.column;
        auto held = m_held.find(key);
        if (held == m_held.end()) {
            held = m_held.insert(key, {});
            for (const QString& each :
                 companyQuery().ExecSQL(sql("Select Distinct %i As Code From %c", place.column, place.table), "Code"))
                *held << inOneForm(each);
        }
        return held->contains(inOneForm(code));
    }

    void follow(const Step& step, const CodePlace& place) {
        if (!mayHold(place, step.from)) return;
        QString values = place.changeTo(step.to);
        if (step.renames && !place.name.isEmpty()) values += sql(",%i=%u", place.name, step.name);
        const bool inCopies = !place.table.contains(u'.') && place.table != u"[SubjectF]";
        m_writes.run(sql("Update %c Set %c Where %c", place.table, values, place.where(step.from)),
                     inCopies ? Copies() : noCopies);
    }

    // Not every company has all tables.
    bool has(const QString& table, const QString& column) {
        if (!m_others.contains(table))
            m_others.emplace(table, CodedTable(hasTable(DmHesab().connection(), table) ? table : QString(), {}));
        return m_others.at(table).has(column);
    }

    const CodeMove& m_move;
    const CodedTable& m_table;
    const CodePlaces m_places;
    const QString m_carried = carriedCodesOfNextYear();
    bool m_isGroup = false;
    QHash<QString, QSet<QString>> m_held;  // codes by their places
    std::map<QString, CodedTable> m_others;
    CodeWrites m_writes;
};

}  // namespace

QString obstacleTo(const CodeMove& move) {
    const int level = levelByLength(move.table, move.to);
    if (level < 0 || move.to == move.from || move.to.contains(u' ') || isTopCode(move.to)) return phrases::noSuchCode;
    const QString parent = parentByLength(move.table, move.to);
    const bool exists = move.table.contains(move.to),
               mayBeNew = isWellFormedCode(move.to) &&
                          (isDigits(move.to) || !isDigits(move.from) ||
                           (level > 0 && move.to == parent + move.table.nextChild(parent, level).piece));
    // Somebody may have deleted the code meanwhile.
    if (!exists && (!mayBeNew || !move.table.contains(move.from))) return phrases::noSuchCode;
    const bool isGroupOfGoods =
        move.table.holdsGoods() && (move.table.hasChildren(move.from) || move.table.value(move.from, "M1").isEmpty());
    if (isGroupOfGoods && level > levelByLength(move.table, move.from) && widthOf(move.table, level + 1) == 0)
        return movesGroup.text().arg(move.from);
    const bool awaitsItems = move.table.holdsGoods() && level < levelByLength(move.table, move.from) &&
                             move.table.value(move.to, "M1").isEmpty();
    if (exists && (awaitsItems || move.table.hasChildren(move.to)) && !move.table.hasChildren(move.from))
        return isGroup.text().arg(move.to, move.to + move.table.nextChild(move.to, level + 1).piece);
    if (!exists && level > 0 && !move.table.ownerOf(move.to).isEmpty()) return messageText(messages::codeExists);
    if (move.to.startsWith(move.from) || (level > 0 && !move.table.contains(parent)))
        return noParent.text().arg(parent);
    const CodePlaces places(move.table.name());
    const auto staysPut = [&](const QString& code) {
        return move.rows == CodeMove::Rows::Move && !exists && !move.changesForms && places.isInForms(code);
    };
    if (staysPut(move.from)) return isInForms.text().arg(move.from);
    for (const ChildMove& child : childrenOf(move)) {
        if (move.table.hasChildren(child.from)) return tooDeep;
        if (staysPut(child.from)) return isInForms.text().arg(child.from);
        if (levelByLength(move.table, child.to) != level + 1) return phrases::noSuchCode;  // no room below the new code
    }
    return {};
}

QStringList parentsAfter(const CodeMove& move) {
    QStringList parents;
    if (!move.table.contains(move.to)) parents << parentByLength(move.table, move.to);
    if (move.table.hasChildren(move.from)) parents << move.to;
    return parents;
}

void moveCode(const CodeMove& move) {
    Mover(move).run();
}
