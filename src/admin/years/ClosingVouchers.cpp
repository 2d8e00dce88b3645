#include "admin/years/ClosingVouchers.h"

#include "admin/years/Checksum.h"
#include "admin/years/OldYear.h"
#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "posting/BookChanges.h"
#include "posting/vouchers/ClosingLines.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QHash>

#include <map>

namespace {

constexpr Phrase closingQuestion{
    u"این اسناد حساب‌های سال %1 را خالی می‌کنند:\n%2\nآیا سال را می‌بندند؟ با «بلی» سال بعد با مانده‌های پیش از آن‌ها "
    u"شروع می‌شود، و گزارش سود و فهرست بدهکاران هم آن‌ها را کنار می‌گذارند. اگر کسب‌وکار برچیده شده است یا سند برای "
    u"ضایعات کالاست، «خیر» را بزنید.",
    u"These vouchers empty the accounts of %1:\n%2\nDo they close the year? With Yes the next year begins with the "
    u"balances from before them, and profit and lists of debts leave them out, too. Answer No if the business "
    u"was wound up, or spoiled goods were written off.",
    u"هذه القيود تفرغ حسابات سنة %1:\n%2\nهل تقفل السنة؟ مع «نعم» تبدأ السنة التالية بالأرصدة التي قبلها، ويستبعدها أيضا "
    u"تقرير الأرباح وقائمة المدينين. أجب بلا إن كان النشاط قد صُفي أو كان القيد شطبا لبضاعة تالفة."};

// Sum of some accounts' balances without their signs, before and after a voucher.
struct Balances {
    Amount before = {}, after = {};

    void add(Amount was, Amount now) {
        before += magnitude(was);
        after += magnitude(now);
    }
    bool isUntouched() const { return before.isZero() && after.isZero(); }
    // A tenth of the balances may be left, since documents may have been corrected after the year was closed.
    bool areEmptied() const { return after * Amount(10) <= before; }
};

struct TypedVoucher {
    QString date = {}, number = {};
    // lasting: the voucher's accounts that go on into the next year, except stock and result accounts; ofYear: the
    // voucher's income and expense accounts
    Balances lasting = {}, ofYear = {};
    bool holdsResult = false, holdsClosing = false, holdsStock = false;

    // True: the voucher only books stock against accounts that start the next year at 0. `stockAccount` against the
    // result account alone is an opening.
    bool movesStock() const { return holdsStock && lasting.isUntouched() && (holdsClosing || !ofYear.isUntouched()); }
};

// Search for vouchers that emptied a group of accounts. It follows the sum of the accounts' balances without signs.
class Emptying {
public:
    void add(Amount was, Amount now) {
        m_size += magnitude(now) - magnitude(was);
        m_isTouched = true;
    }

    // Called behind each voucher and each day's documents. Notes a voucher that emptied the accounts, and drops earlier
    // ones if later entries show that they closed nothing.
    void endVoucher(const TypedVoucher& voucher) {
        if (!std::exchange(m_isTouched, false)) return;
        // A closing isn't followed by larger balances than it emptied. A voucher that only reversed the entry before it
        // was no closing either, if entries of a later day follow.
        std::erase_if(m_vouchers, [&](const Found& earlier) {
            return m_size > earlier.before || (earlier.followsOnlyOne && voucher.date > earlier.date);
        });
        if (voucher.number.toInt() != 0 && Balances{m_before, m_size}.areEmptied() && !m_before.isZero())
            m_vouchers.push_back({voucher.date, voucher.number, m_before, m_size, m_sinceEmpty == 1});
        m_sinceEmpty = m_size.isZero() ? 0 : m_sinceEmpty + 1;
        m_before = m_size;
    }

    QStringList vouchers() const {
        QStringList numbers;
        for (const Found& voucher : m_vouchers) numbers += voucher.number;
        return numbers;
    }
    // Found vouchers whose accounts are still nearly empty at the year's end. Behind a closing only late documents
    // follow; after other vouchers the year went on.
    QStringList lastVouchers() const {
        QStringList numbers;
        for (const Found& voucher : m_vouchers)
            if ((m_size - voucher.after) * Amount(20) <= voucher.before) numbers += voucher.number;
        return numbers;
    }
    bool hasVoucherOf(const QString& date) const {
        return std::ranges::find(m_vouchers, date, &Found::date) != m_vouchers.end();
    }

private:
    struct Found {
        QString date, number;
        Amount before = {}, after = {};
        bool followsOnlyOne = false;
    };

    Amount m_size, m_before;
    bool m_isTouched = false;
    // Number of vouchers and days' documents since the accounts were last empty. 1: a voucher that now empties the
    // accounts may only reverse the entry before.
    int m_sinceEmpty = 0;
    std::vector<Found> m_vouchers;
};

// Search for the vouchers that closed the open year. Vouchers that already have the mark of a closing count in the
// balances, too, since late documents may have been closed by a further one.
class ClosingSearch {
public:
    explicit ClosingSearch(const CarryRules& rules) : m_rules(rules) {}

    void readYear() {
        const std::map<QString, Entries> days = entriesOfYear();
        for (const auto& [date, entries] : days)
            for (const auto& [number, lines] : entries) {
                endVoucher({date, QString::number(number)});
                for (const auto& [account, debit] : lines) addLine(account, debit);
            }
        endVoucher({});
    }

    // Vouchers that emptied all accounts until the year's end. readYear() finds them; closing() has them, too.
    QStringList emptyingAll() const { return m_books.lastVouchers(); }
    QStringList closing() const { return m_found + m_books.vouchers() + m_ofYear.vouchers() + stockMoves(true); }
    QStringList writingOff() const { return stockMoves(false); }

private:
    using Lines = std::map<QString, Amount>;  // debit less credit by account
    using Entries = std::map<int, Lines>;     // lines by voucher number; 0: lines of documents

    // Sums of the year by day, voucher and account. Lines of documents stand under number 0, before the day's typed
    // vouchers.
    static std::map<QString, Entries> entriesOfYear() {
        std::map<QString, Entries> days;
        const QString lines = sql("From Documents Where SanadYear=%n And %c", session().ActiveYear, lineIsInUse),
                      debit = "Sum(IsNull(Bedehkar,0)-IsNull(Bestankar,0))";
        // The server sums all lines quickly, from an index alone, but not by voucher. So only typed lines are read by
        // voucher, and taken off these sums.
        TZyQuery query = companyRecords(
            sql("Select SubjectCode,IsNull(SanadDate,''),%c %c Group By SubjectCode,SanadDate", debit, lines));
        for (; !query.atEnd(); query.next())
            days[query.text(1)][0][query.text(0).trimmed()] += amountOrZero(query.text(2)).rounded(4);
        for (query.ExecSQL(
                 sql("Select SubjectCode,IsNull(SanadDate,''),%c,SanadNum %c And (AType=0 Or AType Is Null) And %c "
                     "Group By SubjectCode,SanadDate,SanadNum",
                     debit, lines, lineIsTyped.toString()));
             !query.atEnd(); query.next()) {
            const QString account = query.text(0).trimmed();
            const Amount typed = amountOrZero(query.text(2)).rounded(4);
            days[query.text(1)][0][account] -= typed;
            days[query.text(1)][query.text(3).toInt()][account] += typed;
        }
        for (auto& [date, entries] : days) {
            std::erase_if(entries[0], [](const auto& line) { return line.second.isZero(); });
            if (entries[0].empty()) entries.erase(0);
        }
        return days;
    }

    void addLine(const QString& account, Amount debit) {
        Amount& balance = m_balances[account];
        const Amount was = balance;
        balance += debit;
        m_books.add(was, balance);
        const auto begins = [&](const QString& start) { return !start.isEmpty() && account.startsWith(start); };
        const bool isClosingStock = m_rules.startsAtZeroBeside(m_rules.stockAccount, account),
                   isSummary = m_rules.startsAtZeroBeside(m_rules.closingAccount, account);
        m_voucher.holdsStock |= isClosingStock || begins(m_rules.stockAccount);
        if (isClosingStock || begins(m_rules.closingAccount) || isSummary)
            m_voucher.holdsClosing = true;
        else if (begins(m_rules.resultAccount))
            m_voucher.holdsResult = true;
        else if (begins(m_rules.stockAccount))  // the stock doesn't count as a lasting account: a closing may book it
            return;
        else if (std::ranges::any_of(m_rules.closed, begins))
            m_voucher.ofYear.add(was, balance), m_ofYear.add(was, balance);
        else
            m_voucher.lasting.add(was, balance);
    }

    void endVoucher(const TypedVoucher& next) {
        const auto& [date, number, lasting, ofYear, holdsResult, holdsClosing, holdsStock] = m_voucher;
        const bool movesResult = holdsClosing || (holdsResult && !ofYear.before.isZero() && lasting.isUntouched()),
                   endsYear = movesResult && lasting.areEmptied() && ofYear.areEmptied();
        if (number.toInt() != 0 && endsYear)
            m_found += number;
        else if (number.toInt() != 0 && m_voucher.movesStock())
            m_stockMoves.emplace_back(date, number);
        m_books.endVoucher(m_voucher);
        m_ofYear.endVoucher(m_voucher);
        m_voucher = next;
    }

    // Vouchers that only move stock. They belong to a closing if a voucher of the same day emptied all accounts, or if
    // none of the whole year did. `ofClosing` asks for these, else for the others.
    QStringList stockMoves(bool ofClosing) const {
        QStringList numbers;
        for (const auto& [date, number] : m_stockMoves)
            if ((m_books.vouchers().isEmpty() || m_books.hasVoucherOf(date)) == ofClosing) numbers += number;
        return numbers;
    }

    const CarryRules& m_rules;
    QHash<QString, Amount> m_balances;
    Emptying m_books, m_ofYear;  // m_books: emptying of all accounts; m_ofYear: of income and expenses
    TypedVoucher m_voucher;
    QStringList m_found;
    std::vector<std::pair<QString, QString>> m_stockMoves;  // dates and numbers of vouchers that only move stock
};

void askAbout(const QStringList& vouchers, const QStringList& emptyingAll, bool bySelf) {
    if (vouchers.isEmpty()) return;
    const QString year = session().ActiveYear,
                  lines = sql("SanadYear=%n And SanadNum In (%c) And %c And %c And %c", year, vouchers.join(u','),
                              lineIsTyped.toString(), lineIsInUse, lineIsNoClosing);
    QStringList names;
    bool emptiesAll = false;  // true: a voucher emptied all accounts, so Yes is proposed
    TZyQuery query = companyRecords("Select SanadNum, Max(SanadDate), Max(DocNote) From Documents Where " + lines +
                                    " Group By SanadNum Order By SanadNum");
    for (; !query.atEnd(); query.next()) {
        names += QStringLiteral("%1  %2  %3").arg(query.text(0), query.text(1), query.text(2)).trimmed();
        emptiesAll |= emptyingAll.contains(query.text(0));
    }
    if (names.isEmpty()) return;  // the found vouchers have the mark of a closing already
    const QString question = closingQuestion.text().arg(year, names.join(u'\n')), note = QStringLiteral("NoClosing"),
                  sum = checksumOf(names.join(u'\n')), declined = DmHesab().DicValue(note);
    if (bySelf && declined.contains(sum)) return;
    if (!(emptiesAll ? confirmUsual(question) : confirm(question))) {
        constexpr int room = 1000;
        if (!declined.contains(sum))
            noteInBooks(DmHesab().connection(), note, (declined.right(room) + u' ' + sum).trimmed());
        return;
    }
    query.RunSQL(sql("Update Documents Set AvalDoreh=%s Where %c", closingPeriod, lines));
    ++bookChanges;
}

}  // namespace

void askForClosingVouchers(const CarryRules& rules, bool bySelf) {
    ClosingSearch search(rules);
    search.readYear();
    for (const QStringList& vouchers : {search.closing(), search.writingOff()})
        askAbout(vouchers, search.emptyingAll(), bySelf);
}
