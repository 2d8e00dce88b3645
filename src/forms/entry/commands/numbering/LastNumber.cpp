#include "forms/entry/commands/numbering/LastNumber.h"

#include "forms/entry/engines/Splits.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

struct ChequeBook {
    qint64 first = 0, last = 0;

    bool hasRange() const { return first != 0 && last != 0; }
    QString numberBefore() const { return QString::number(first != 0 ? first - 1 : 0); }
};

class SeriesSearch {
public:
    SeriesSearch(const EntryCall& call, UsedNumber& used) : m_call(call), m_used(used), m_query(call.source()) {}

    void run(const NumberSearch& search) {
        readParameters();
        if (m_used.account.isEmpty()) return m_used.kind.clear();
        readBook();
        const QString posted = search.usesPostingAccount ? postingAccount() : m_used.account;
        m_used.number = postedLast(posted, m_used.detail).value_or(m_book.numberBefore());
        if (!m_extra.isEmpty()) m_used.number = largerNumber(m_used.number, m_linked ? ofLinked() : ofSecond());
    }

private:
    void readParameters() {
        const NamePair names = pairOf(m_call.p3, u'@');
        m_used.accountName = names.first;
        m_used.detailName = names.second;
        m_used.kind = sql("SType=%n", m_call.form.SType);
        for (const QStringView separator : {u"-", u"*"}) {
            const QStringList items = SplitText(m_used.accountName, separator);
            if (items.size() < 2) continue;
            m_used.accountName = items[0];
            m_extra = items[1];
            m_linked = separator == u"*";
            if (items.size() == 3) m_used.kind = m_call.form.ExpandSqlText(items[2], true);
        }
        m_used.account = m_call.value(m_used.accountName).trimmed();
        if (!m_used.detailName.isEmpty()) m_used.detail = m_call.value(m_used.detailName).trimmed();
    }

    void readBook() {
        const QString owner = m_used.detailName.isEmpty()
                                  ? sql("(SubjectCode=%s Or AsnadP=%s)", m_used.account, m_used.account)
                                  : sql("SubjectFreeCode=%s", m_used.detail);
        m_query.ExecSQL(
            sql("Select Top 1 SerialFrom,SerialTo From Cheque Where Active=0 And %c Order By CheqDId", owner));
        m_book = {CleanTextToInt64(m_query.text(0).trimmed()), CleanTextToInt64(m_query.text(1).trimmed())};
    }

    QString postingAccount() {
        m_query.ExecSQL(sql("Select AsnadP From Subject Where SubjectCode=%s", m_used.account));
        return m_query.text(0).trimmed().isEmpty() ? m_used.account : m_query.text(0).trimmed();
    }

    // The numbers are stored as texts, so the book's range is tested here: for the server "1000" lies below "990".
    std::optional<QString> postedLast(const QString& account, const QString& detail) {
        const auto [accountColumn, detailColumn] = pairOf(m_call.p2, u'@');
        QString owner = sql("%c=%s", accountColumn, account);
        if (!detailColumn.isEmpty()) owner += sql(" And %c=%s", detailColumn, detail);
        m_query.ExecSQL(sql("Select %c %c From Documents Where (%c) And %c Order By DocCode Desc",
                            m_book.hasRange() ? "" : "Top 1", m_call.p1, m_used.kind, owner));
        for (; !m_query.atEnd(); m_query.next()) {
            const QString text = m_query.text(0).trimmed();
            const qint64 number = CleanTextToInt64(text);
            if (!m_book.hasRange() || (number >= m_book.first && number <= m_book.last)) return text;
        }
        return {};
    }

    // Within a book it is the bank account itself, beside the one that its cheques are posted under.
    QString ofSecond() {
        const QString account = m_book.hasRange() ? m_used.account : m_call.value(m_extra).trimmed();
        return postedLast(account, m_used.detail).value_or(m_book.numberBefore());
    }

    QString ofLinked() {
        if (m_query.ExecSQL(sql("Select * From Subject Where %c=%s", m_extra, m_used.account)) == 0) return {};
        const QString account = m_query.text(u"SubjectCode");
        const QString detail = m_query.hasField(u"SubjectFreeCode") ? m_query.text(u"SubjectFreeCode") : m_used.detail;
        m_call.setValue("Variable." + m_extra, account);
        return postedLast(account, detail).value_or(QString());
    }

    const EntryCall& m_call;
    UsedNumber& m_used;
    TZyQuery m_query;
    ChequeBook m_book;
    QString m_extra;  // the second account's value name, or the column of Subject that links to the account
    bool m_linked = false;
};

QString kindCondition(const EntryCall& call, const NumberSearch& search) {
    QString condition = sql("SType=%n", search.SType.value_or(call.form.SType));
    if (search.ofOwnAType) condition += sql(" And AType=%n", call.form.AType);
    if (!search.ofAllYears) condition += sql(" And SanadYear=%n", session().ActiveYear);
    return condition;
}

}  // namespace

UsedNumber lastUsedNumber(const EntryCall& call, const NumberSearch& search) {
    UsedNumber used;
    if (call.p2.trimmed().isEmpty()) {
        used.accountName = call.p3.trimmed();
        used.number = largestInBooks(call, call.p1, kindCondition(call, search));
    } else {
        SeriesSearch(call, used).run(search);
    }
    if (used.number.isEmpty()) used.number = QStringLiteral("0");
    return used;
}

QString largestInBooks(const EntryCall& call, const QString& column, const QString& condition) {
    TZyQuery used = call.source();
    used.ExecSQL(sql("Select Max(%c) As MaxRec From Documents Where %c", column, condition));
    if (used.rows().column(0).type != sqlserver::Type::Text) return largerNumber(QStringLiteral("0"), used.text(0));
    QString largest = QStringLiteral("0");  // for the server the text "9" is larger than "10"
    for (used.ExecSQL(sql("Select Distinct %c From Documents Where %c", column, condition)); !used.atEnd(); used.next())
        largest = largerNumber(largest, used.text(0).trimmed());
    return largest;
}

// A whole number keeps all its digits, also the sixteen of a cheque.
QString numberAfter(const QString& number) {
    const qint64 whole = CleanTextToInt64(number.trimmed());
    const bool counts = whole != 0 && whole < std::numeric_limits<qint64>::max();
    return counts ? QString::number(whole + 1) : numberText(CleanTextToReal(number) + 1);
}

QString largerNumber(const QString& first, const QString& second) {
    return CleanTextToReal(second) > CleanTextToReal(first) ? second : first;
}

std::vector<int> columnsEnteredWith(const GridTable& grid, QStringView word) {
    std::vector<int> found;
    for (int index = 1; index < grid.columnCount(); ++index)
        if (const TEvents& script = grid.column(index).OnEnter;
            script.EventName.contains(word) || script.Param1.contains(word))
            found.push_back(index);
    return found;
}
