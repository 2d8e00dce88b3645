/*
 * Runs a script once up to its filter line and then by the page conditions that the filter
 * answered. runPages() runs the lines before the filter, then the filter itself; a PageLoop takes
 * over the full list, empties the lines that narrow every page and hands the rest to the rule's
 * runPage, whose PageTurn picks the next page. The pages travel as one text with a carriage return
 * behind each, which pageLines() writes and runPages() takes apart. The loop has to be built after
 * the filter has run, because it copies the form's filter answer then.
 */
#include "actions/engines/loading/PagedRun.h"

#include "actions/ScriptError.h"
#include "actions/engines/loading/SelectClauses.h"
#include "catalog/OwnQueries.h"
#include "pickers/filter/FilterView.h"
#include "session/Services.h"
#include "session/Session.h"
#include "sqlserver/language/Lexer.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

// A picker's plain answer may be a cell that somebody typed: it must not reach past the brackets round it.
QString checkedCondition(const QString& answer) {
    static constexpr Phrase noCondition{u"«%1» شرط نیست", u"\"%1\" is not a condition", u"«%1» ليس شرطا"};
    const QString bracketed = u'(' + answer + u')';
    sqlserver::Literals literals;
    // For "a) Or (b" the text is "(a) Or (b)": depth falls to 0 at the third character, short of
    // the end, and the answer is refused. "(a" never gets back to 0 and is refused too. An empty
    // answer passes.
    int depth = 0;
    for (const sqlserver::Token& token : sqlserver::tokensOf(bracketed, literals)) {
        depth += token.isSymbol(u"(") - token.isSymbol(u")");
        if (depth == 0 && token.end == bracketed.size()) return answer;
        if (depth == 0) break;
    }
    throw ScriptError(noCondition.text().arg(answer));
}

// The brackets keep an Or inside either condition from reaching over the And. Where neither limits
// anything, the first is returned unless it is blank.
QString both(const QString& first, const QString& second) {
    if (limitsNothing(second) && !first.trimmed().isEmpty()) return first;
    return limitsNothing(first) ? second : sql("(%c) And (%c)", first, second);
}

class PageLoop {
public:
    PageLoop(Call& call, const PagedRunRule& rule, Steps steps, QStringList pages)
        : m_call(call), m_rule(rule), m_steps(std::move(steps)), m_pages(std::move(pages)) {}

    void run(size_t afterFilter) {
        takeOwnLines(afterFilter);
        const qsizetype count = m_pages.size();
        for (qsizetype page = 0; page < count;) {
            const PageTurn turn = m_pages[page].isEmpty() ? PageTurn::Onward : runPage(page);
            if (turn == PageTurn::End) return;
            // With 3 pages, PreviousOrLast leads from 0 to 2, and from 2 to 4, which wraps to 1.
            // Onward isn't wrapped, so behind the last page it leaves the loop.
            page += turn == PageTurn::PreviousOrLast ? count - 1 : 1;
            if (turn != PageTurn::Onward) page %= count;
        }
    }

private:
    // Reads the lines in their fixed order, starting behind the filter. A line that is taken is
    // replaced by an empty step instead of being removed, so the others keep their positions.
    void takeOwnLines(size_t next) {
        std::fill_n(m_steps.begin(), next, Step());
        const auto take = [&](QStringView name) -> std::optional<QString> {
            if (next == m_steps.size() || m_steps[next].name != name) return {};
            return std::exchange(m_steps[next++], {}).p1;
        };
        const auto picker = take(u"Select");
        m_picked = picker ? askCodes(*picker) : take(u"Selected").value_or(QString());
        if (const auto where = take(u"Where"))
            m_where = m_rule.readWhere ? m_rule.readWhere(where->trimmed())
                                       : m_call.form.ExpandSqlText(where->trimmed(), true);
        while (take(u"Path")) continue;
    }

    bool namesAccounts(const QString& condition) const {
        return condition.contains(u"SubjectCode") || condition.contains(u"SubjectFreeCode") ||
               condition.contains(m_rule.picksForAnyLevel ? QStringView(u"Level") : QStringView(u"SLevel")) ||
               (m_rule.picksForSecondDetail && condition.contains(u"SubjectFree2Code"));
    }

    // "picker,table,columns"
    QString askCodes(const QString& line) const {
        // Emptied before the early return as well, so no earlier selection lingers. It is a
        // reference: what a picker writes to SelectedCondition shows up in `picked` below.
        QString& picked = scriptState().SelectedCondition = {};
        if (!namesAccounts(m_pages.first())) return {};
        const Items items = itemsOf(line, u",");
        // Everything behind the second comma is the column list, so "P,T,A,B" selects A,B from T.
        const QString answer = ShowObject(items[0],
                                          sql("Select DISTINCT %c FROM %c WHERE %c ORDER BY 1", line.section(u',', 2),
                                              items[1], m_filter.SubjectCommand),
                                          {}, m_filter);
        if (picked.isEmpty() && m_rule.takesPickersAnswer) picked = checkedCondition(answer);
        return picked == u"NoShow" ? QString() : picked;
    }

    // Sums beside the rows are of what the page's own lines leave, too.
    QString narrowed(const QString& condition) const {
        // A condition that limits nothing is passed on as it is, without Where or the picked
        // codes.
        return limitsNothing(condition) ? condition : both(m_where, both(condition, m_picked));
    }

    // Limits the sums that a page brings forward to the page's own account.
    QString beforeCondition(qsizetype page) const {
        const QString own = m_filter.FilterPageConditions.value(page), before = m_filter.FilterBeforeCondition;
        return narrowed(limitsNothing(own) || limitsNothing(before) ? before : sql("%c AND %c", own, before));
    }

    QList<FilterWords> titleValues(qsizetype page) const {
        QList<FilterWords> values = m_filter.words;
        // Page 2 starts with the code and name at index 2; past the end of the lists a word keeps
        // its text.
        qsizetype code = page, name = page;
        for (FilterWords& value : values) {
            if (m_filter.MasterSqlFiled.trimmed().isEmpty()) break;
            if (value.fieldName == m_filter.MasterSqlFiled)
                value.text = m_filter.MasterSqlCode.value(code++, value.text);
            if (value.fieldName == m_filter.MasterSqlNFiled)
                value.text = m_filter.MasterSqlName.value(name++, value.text);
        }
        // Finds "(A=N'x''y')", which gives x'y, and "(A=12)", which gives 12. Only one of the two
        // value groups takes part in a match, so joining them gives the value whole.
        static const QRegularExpression equality(R"(\((\w+)=\s*(?:N?'((?:[^']|'')*)'|(\d+)))");
        for (const QRegularExpressionMatch& match : equality.globalMatch(m_pages[page]))
            showValue(values, match.captured(1), match.captured(2).replace("''", "'") + match.captured(3));
        return values;
    }

    // "(SubjectCode='1001')" shows 1001 above the grid, and the account's name where the column looks one up.
    void showValue(QList<FilterWords>& values, const QString& field, const QString& code) const {
        const TZyColumn* column = m_call.grid().ColumnByField(field);
        for (FilterWords& value : values) {
            if (sameName(value.fieldName, field) && value.text.trimmed().isEmpty()) value.text = code;
            if (!column || column->LookupTable.isEmpty() || !sameName(value.fieldName, "Master" + field)) continue;
            TZyQuery query = companyRecords(
                sql("Select %c From %c Where %i=%u", column->LookupFiledName, column->LookupTable, field, code));
            value.text = query.text(0);
        }
    }

    PageTurn runPage(qsizetype page) {
        // Starting from the untouched copy keeps the narrowing of an earlier page, or of an
        // earlier visit to this one, from piling up.
        FilterAnswer& filter = m_call.form.filter = m_filter;
        filter.PageSqlCommand = m_pages[page];
        filter.FilterBeforeCondition = beforeCondition(page);
        filter.FilterSumCondition = narrowed(m_filter.FilterSumCondition);
        return m_rule.runPage(
            {both(m_where, both(m_pages[page], m_picked)), titleValues(page), m_filter.RdbOptions, m_steps});
    }

    Call& m_call;
    const PagedRunRule& m_rule;
    Steps m_steps;
    const QStringList m_pages;
    // Copied from the form through m_call, which therefore has to be declared before it.
    const FilterAnswer m_filter = m_call.form.filter;
    QString m_picked, m_where;
};

}  // namespace

bool runPages(Call& call, const PagedRunRule& rule) {
    const Steps steps = assignmentSteps(call.p1);
    const auto filter = std::ranges::find(steps, QStringLiteral("ShowFilter"), &Step::name);
    QString ignored, answer;
    if (!runScript(call.window, {steps.begin(), filter}, rule.firstLines, ignored)) return false;
    if (filter == steps.end()) return true;

    // Empty steps stand in for the lines that have run, so the filter keeps its position in the
    // list.
    Steps asking(size_t(filter - steps.begin()));
    asking.push_back(*filter);
    if (!runScript(call.window, asking, rule.firstLines, answer)) return false;
    QStringList pages = SplitText(answer, u"\r");
    while (!pages.isEmpty() && pages.last().isEmpty()) pages.removeLast();
    if (pages.isEmpty() || pages.first().trimmed() == cancelledPages.first()) return false;
    PageLoop(call, rule, steps, pages).run(asking.size());
    return true;
}

std::optional<QStringList> askPages(const Call& call, GridTable& fields, const QString& caption, bool fromDefaults) {
    const Items items = commaItems(call.p1);
    // Missing parts come as empty texts, so the filter asks unless the third part is None. Of a
    // caption such as "A+B" only A becomes the title.
    return frmFilterView().ShowSimpleFilter({.form = call.form,
                                             .grid = fields,
                                             .title = caption.section(u'+', 0, 0).trimmed(),
                                             .fixed = ResolveFormTokensInSql(call.form, items.value(0).trimmed()),
                                             .fromDefaults = fromDefaults,
                                             .asks = !sameName(items.value(2).trimmed(), u"None"),
                                             .balances = isTrue(items.value(1).trimmed())});
}

QString pageLines(const QStringList& pages) {
    QString lines;
    // A carriage return inside a condition would split it into two pages.
    for (QString condition : pages) lines += condition.replace(u'\r', u' ') + u'\r';
    return lines;
}

void forgetPendingLoad() {
    scriptState().NewSqlText = scriptState().LoadDataKey = {};
    scriptState().LoadDataSwitch = 0;
}
