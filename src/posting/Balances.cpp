/*
 * Recomputes the stored balances of accounts and quantities of items, and creates accounts from a
 * template. Both recomputations take the same path: a grouped query gives sums by code, a Rollup
 * adds up the codes below each code, and updateCodes() writes the records whose stored text
 * differs. A Rollup must get all its add() calls, then close(), and can then be asked with of().
 * CreateLink() works apart from this, but builds its codes so that the new accounts count towards
 * their parent.
 */
#include "posting/Balances.h"

#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "posting/RecordItems.h"
#include "posting/costing/Costing.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <map>
#include <vector>

namespace {

// Serves as the sum of one code, as a running total and as the result. Only of() fills in the
// code.
struct CodeSum {
    QString code;
    Amount plus, minus;
};

// Sums of each account or item together with all codes that begin with its own. The class sorts the codes: those with
// the same beginning are then neighbours, so their sum is the difference of two running totals.
class Rollup {
public:
    // Repeated codes add up, which beroozKala() needs: it passes one sum for each item and kind.
    void add(const QString& code, Amount plus, Amount minus) {
        CodeSum& sum = m_own[code];
        sum.plus += plus;
        sum.minus += minus;
    }

    // Called when all codes are added. Notes for each code the sum of all codes before it.
    void close() {
        CodeSum running;
        for (const auto& [code, sum] : m_own) {
            m_codes.push_back(code);
            m_before.push_back(running);
            running.plus += sum.plus;
            running.minus += sum.minus;
        }
        // One entry more than there are codes: the grand total. It serves ranges that reach to the
        // last code.
        m_before.push_back(running);
    }

    // With codes 1, 11, 12, 2 and plus sums 5, 3, 4, 7, m_before holds 0, 5, 8, 12, 19. For code 1
    // the range is the first three codes: 12 - 0 = 12. For 11 it is 8 - 5 = 3. A code without any
    // entries gets an empty range and so zero, and a parent that has no entries itself still gets
    // the sum of those below it.
    CodeSum of(const QString& code) const {
        const auto first = std::lower_bound(m_codes.begin(), m_codes.end(), code);
        const auto last =
            std::partition_point(first, m_codes.end(), [&](const QString& c) { return c.startsWith(code); });
        const CodeSum &from = m_before[size_t(first - m_codes.begin())], &to = m_before[size_t(last - m_codes.begin())];
        return {code, to.plus - from.plus, to.minus - from.minus};
    }

private:
    std::map<QString, CodeSum> m_own;
    std::vector<QString> m_codes;
    std::vector<CodeSum> m_before;
};

// Kinds of documents that add to the stock, and below those that take from it. A kind in neither
// list changes nothing in beroozKala().
const KindList received(u"10-11-14-110-108");
const KindList issued(u"9-12-109-59");

// Updates accounts or items in one transaction, so that a run which is cut off leaves the former values.
// `statementFor` gives the statement for each selected record; "": none.
template <class Changed>
void updateCodes(const QString& select, Changed statementFor) {
    TZyQuery query = companyRecords(select);
    const sqlserver::ResultSet codes = query.rows();
    WaitBoxGuard waiting(codes.rowCount());
    sqlserver::Transaction transaction(DmHesab().connection());
    for (int row = 0; row < codes.rowCount(); ++row) {
        if (const QString statement = statementFor(codes, row); !statement.isEmpty()) companyQuery().RunSQL(statement);
        if (row % 100 == 0) StepWaitBox(row);
    }
    transaction.commit();
}

}  // namespace

void berooz() {
    // Rows marked as not in use are left out; IsNull keeps those whose mark is null.
    TZyQuery query =
        companyRecords(QStringLiteral("Select SubjectCode,Sum(Bedehkar) As B1,Sum(Bestankar) As B2 From Documents "
                                      "Where IsNull(NotUse,'')<>'1' Group By SubjectCode"));
    const sqlserver::ResultSet sums = query.rows();
    Rollup rollup;
    for (int row = 0; row < sums.rowCount(); ++row)
        rollup.add(sums.text(row, 0), amountOrZero(sums.text(row, 1)), amountOrZero(sums.text(row, 2)));
    rollup.close();

    updateCodes(QStringLiteral("Select SubjectCode,SubjectBed,SubjectBes From Subject Order By SubjectCode"),
                [&rollup](const sqlserver::ResultSet& accounts, int row) {
                    const CodeSum sum = rollup.of(accounts.text(row, 0));
                    const Amount balance = sum.plus - sum.minus;
                    // One side takes the whole balance and the other gets 0: debits of 500 and
                    // credits of 700 give debit 0 and credit 200. A balance of zero gives 0 on
                    // both sides.
                    const QString debit = balance > Amount() ? balance.text() : QStringLiteral("0");
                    const QString credit = balance < Amount() ? (-balance).text() : QStringLiteral("0");
                    // Unchanged accounts get no statement, so a repeated run writes little.
                    if (accounts.text(row, 1) == debit && accounts.text(row, 2) == credit) return QString();
                    return sql(u"Update Subject Set SubjectBed=%n,SubjectBes=%n Where SubjectCode=%s", debit, credit,
                               accounts.text(row, 0));
                });
}

void BeroozWithNoeHesab() {
    berooz();
    // The marked accounts are read before the first update, so a mark moves down one level in a
    // call, not through the whole tree. The balances are already committed by then.
    updateCodes(
        QStringLiteral("Select SubjectCode,DaemMov From Subject Where IsNull(DaemMov,0)<>0 Order By SubjectCode"),
        [](const sqlserver::ResultSet& accounts, int row) {
            return sql(u"Update Subject Set DaemMov=%n Where ParentCode=%s", accounts.text(row, 1),
                       accounts.text(row, 0));
        });
}

void beroozKala() {
    TZyQuery query = companyRecords(
        QStringLiteral("Select MaterialCode,AType,Sum(FCount) As B1 From FactorRow Group By MaterialCode,AType"));
    const sqlserver::ResultSet sums = query.rows();
    Rollup rollup;
    for (int row = 0; row < sums.rowCount(); ++row) {
        const int kind = int(sums.number(row, 1));
        const Amount count = amountOrZero(sums.text(row, 2));
        // The kind decides the side: 30 received and 12 issued give a quantity of 18.
        rollup.add(sums.text(row, 0), received.contains(kind) ? count : Amount(),
                   issued.contains(kind) ? count : Amount());
    }
    rollup.close();

    updateCodes(QStringLiteral("Select MaterialCode,MaterialCount From Material Order By MaterialCode"),
                [&rollup](const sqlserver::ResultSet& items, int row) {
                    const CodeSum sum = rollup.of(items.text(row, 0));
                    const QString count = (sum.plus - sum.minus).text();
                    if (items.text(row, 1) == count) return QString();
                    return sql(u"Update Material Set MaterialCount=%n Where MaterialCode=%s", count,
                               items.text(row, 0));
                });
}

// An unknown parent account and a template without groups both count as success, with nothing
// created.
bool CreateLink(const QString& subjectCode, int templateNumber) {
    TZyQuery query = companyQuery();
    if (query.ExecSQL(sql(u"Select SubjectType From Subject Where SubjectCode=%s", subjectCode)) == 0) return true;
    const int level = query.integer(u"SubjectType") + 1;
    query.ExecSQL(sql(u"Select GroupCode,GroupName From Groups Where ParentCode=%n", templateNumber));
    const sqlserver::ResultSet groups = query.rows();

    sqlserver::Transaction transaction(DmHesab().connection());
    bool created = true;
    for (int row = 0; row < groups.rowCount(); ++row) {
        TZyQuery subjects = companyQuery();
        // The parent's code is the beginning of the new one, as 11 and 05 give 1105. By this
        // beginning the balances of the new accounts count towards the parent.
        const QString code = subjectCode + groups.text(row, 0);
        if (subjects.ExistRecord(QStringLiteral("Subject"), QStringLiteral("SubjectCode"), sqlserver::literal(code)))
            continue;
        TDualList account;
        account.AddItem(QStringLiteral("SubjectCode"), code);
        account.AddItem(QStringLiteral("ParentCode"), subjectCode);
        account.AddItem(QStringLiteral("SubjectName"), groups.text(row, 1));
        account.AddItem(QStringLiteral("SubjectType"), QString::number(level), ftInteger);
        // The insert stands before "&& created", so it is still tried after an earlier failure.
        // One failure makes the result false, but the other accounts are committed.
        created = subjects.ProInsert(session().CharsetText, QStringLiteral("Subject"), account, {}) > 0 && created;
    }
    transaction.commit();
    return created;
}
