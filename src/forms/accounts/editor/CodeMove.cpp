#include "forms/accounts/editor/CodeMove.h"

#include "catalog/Options.h"
#include "forms/accounts/codes/CodeWrites.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase invalid{u"کد وارد شده معتبر نمی باشد", u"Entered code is incorrect", u"الرمز المدخل غير صحيح"},
    noParent{u"انتقال کد به دلیل عدم وجود کد سطح بالاتر [%1] امکانپذیر نمی باشد",
             u"Cannot transfer the code because there is no higher level code [%1]",
             u"لا يمكن نقل الرمز لعدم وجود الرمز الأعلى [%1]"},
    tooDeep{u"انتقال کد به کد فقط جهت انتقال کدها در دو سطح تعریف شده است",
            u"The Code-to-Code Transfer is only defined in two level", u"نقل الرموز ممكن لمستويين فقط"};

int widthOf(const CodedTable& table, int level) {
    return optionNumber(QString(table.kind() + "Level" + QString::number(level)));
}

// -1: its length is that of no level.
int levelByLength(const CodedTable& table, const QString& code) {
    for (int level = 0, length = 0; widthOf(table, level) > 0; ++level)
        if ((length += widthOf(table, level)) == code.size()) return level;
    return -1;
}

QString parentByLength(const CodedTable& table, const QString& code) {
    const int level = levelByLength(table, code);
    return level <= 0 ? topCode : code.chopped(widthOf(table, level));
}

QStringList childrenOf(const CodeMove& move) {
    const QString code = move.table.codeField();
    return booksQuery().ExecSQL(sql("Select %i From %c Where ParentCode=%s", code, move.table.name(), move.from), code);
}

QString newCodeOfChild(const CodeMove& move, const QString& child) {
    const int width = widthOf(move.table, levelByLength(move.table, move.to) + 1);
    return move.to + child.trimmed().right(width).rightJustified(width, u'0');
}

class Mover {
public:
    explicit Mover(const CodeMove& move) : m_move(move), m_table(move.table) {}

    void run() {
        const QStringList children = childrenOf(m_move);
        const QString oldParent = m_table.parentOf(m_move.from);
        const bool merges = m_table.contains(m_move.to);
        moveOne(m_move.from, m_move.to, merges);
        for (const QString& child : children) moveOne(child.trimmed(), newCodeOfChild(m_move, child), merges);
        if (m_move.rows != CodeMove::Rows::Stay && m_table.has("Nsub"))
            for (const QString& parent : {oldParent, parentByLength(m_table, m_move.to), m_move.to})
                m_writes.countChildren(m_table, parent);
        m_writes.commit();
    }

private:
    // Below a code that exists already, a child that it lacks is added: its bookings need an account.
    void moveOne(const QString& from, const QString& to, bool merges) {
        const QString name = m_table.nameOf(m_table.contains(to) ? to : from);
        if (m_move.rows != CodeMove::Rows::Stay && !m_table.contains(to)) {
            if (merges || m_move.rows == CodeMove::Rows::Copy)
                copyRow(from, to, name);
            else
                moveRow(from, to, name);
        }
        if (m_move.movesBookings) moveBookings(from, to, name);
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

    // Accounts and goods are the parents in a link, other codes hang on them.
    void moveRow(const QString& from, const QString& to, const QString& name) {
        const auto rename = [&](const QString& table, const QString& column, Copies copies = noCopies) {
            m_writes.run(sql("Update %c Set %i=%s Where %i=%s", table, column, to, column, from), copies);
        };
        rename(m_table.name(), m_table.codeField(), {});
        m_writes.update(m_table, placed(to, name));
        if (m_table.is(u"Subject")) {
            for (const char* column : {"AsnadD", "AsnadP"}) rename("Subject", column, {});
            for (const char* column : {"SubjectCode", "SubjectRelation"}) rename("SubjectF", column);
            m_writes.update(accountTwins(), placed(to, name), noCopies);
            rename("DontLink", "Parent");
        }
        if (m_table.is(u"SubjectFree")) rename("SubjectF", "SubjectFreeCode");
        if (m_table.is(u"Subject") || m_table.holdsGoods()) return rename("Link", "Parent");
        for (const char* column : {"Code", "ParentCodeCol"}) rename("Link", column);
    }

    void moveBookings(const QString& from, const QString& to, const QString& name) {
        const QString code = m_table.codeField(), named = m_table.nameField(),
                      filter = m_move.filter.isEmpty() ? QStringLiteral("1=1") : m_move.filter;
        const auto follow = [&](const CodedTable& books, const QString& column, const QString& nameColumn,
                                const QString& condition) {
            if (!books.has(column)) return;
            QString values = sql("%i=%s", column, to);
            if (books.has(nameColumn)) values += sql(",%i=%u", nameColumn, name);
            if (m_table.holdsGoods() && books.has("FullName"))
                values += sql(",FullName=%u", m_table.value(m_table.contains(to) ? to : from, "FullName"));
            m_writes.run(sql("Update %c Set %c Where %i=%s And (%c)", books.name(), values, column, from, condition));
        };
        for (const CodedTable* books : {&m_lines, &m_invoices, &m_shares}) follow(*books, code, named, filter);
        for (const auto& [column, nameColumn] : m_move.columns) follow(m_lines, column, nameColumn, filter);
        const bool repeatsHeader = !m_move.filter.isEmpty() && m_invoices.has(code);
        follow(m_invoiceRows, code, named,
               repeatsHeader ? sql("FactorId In (Select FactorId From Factor Where %i=%s)", code, to) : filter);
    }

    const CodeMove& m_move;
    const CodedTable& m_table;
    const CodedTable m_lines{"Documents", {}}, m_invoices{"Factor", {}}, m_invoiceRows{"FactorRow", {}},
        m_shares{"Sahm", {}};
    CodeWrites m_writes;
};

}  // namespace

QString obstacleTo(const CodeMove& move) {
    const int level = levelByLength(move.table, move.to);
    if (level < 0 || move.to == move.from || move.to.contains(u' ') || isTopCode(move.to)) return invalid;
    const QString parent = parentByLength(move.table, move.to);
    if (move.to.startsWith(move.from) || (level > 0 && !move.table.contains(parent)))
        return noParent.text().arg(parent);
    QSet<QString> newCodes;
    for (const QString& child : childrenOf(move)) {
        if (move.table.hasChildren(child)) return tooDeep;
        const QString code = newCodeOfChild(move, child);
        if (code == move.to || newCodes.contains(code)) return invalid;  // the level below has no room for them
        newCodes << code;
    }
    return {};
}

void moveCode(const CodeMove& move) {
    Mover(move).run();
}
