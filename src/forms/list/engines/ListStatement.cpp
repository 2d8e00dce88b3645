#include "forms/list/engines/ListStatement.h"

#include "actions/ScriptError.h"
#include "actions/engines/rows/Column.h"
#include "catalog/Options.h"
#include "forms/list/ListTitles.h"
#include "forms/list/engines/ListLoaders.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

namespace {

QString whereOf(ListState& state, const QString& condition, QString extra) {
    if (extra.trimmed() == condition.trimmed()) extra.clear();
    if (limitsNothing(state.Command)) state.Command.clear();
    if (const QString& advanced = state.SqlCommandFilterP; !advanced.isEmpty())
        extra = extra.trimmed().isEmpty() ? advanced : sql("(%c) And (%c)", extra, advanced);
    return whereOfAll({state.Command, condition, extra});
}

QString plainStatement(const ListCall& call, const QString& condition, const QString& extra, bool descending) {
    const QString columns = call.state.FillSGridSql.isEmpty() ? QStringLiteral("*") : call.state.FillSGridSql;
    const Clauses clauses = clausesOf(sql("Select %c From %c", columns, call.form.TableName), call.state.OrderByField,
                                      QLatin1String(descending ? " DESC" : ""));
    return clauses.select + whereOf(call.state, condition, extra) + u' ' + clauses.order;
}

bool loadRows(const ListCall& call, const QString& statement) {
    return call.state.RDataBreak ? FillGridSql(call, statement) : FillRDataSql(call, statement);
}

bool FillTarazSelect(const ListCall& call, const QString& condition) {
    const QString& keys = call.state.ShartTaraz;
    const Clauses clauses = clausesOf(
        sql("Select %c, Sum(Bedehkar) As SumBed, Sum(Bestankar) As SumBes From %c", keys, call.form.TableName),
        call.state.OrderByField);
    return loadRows(
        call, sql("%c%c Group By %c %c", clauses.select, whereOf(call.state, condition, {}), keys, clauses.order));
}

QString tableOfCode(QString code) {
    static const QRegularExpression name(R"(^\w+\z)");
    static constexpr Phrase noTable{u"این کد نام جدولی نیست: ", u"There is no table with this code: ",
                                    u"هذا الرمز ليس اسم جدول: "};
    if (code.startsWith(u'\'')) code.remove(0, 1);
    if (code.endsWith(u'\'')) code.chop(1);
    if (!name.match(code).hasMatch()) throw ScriptError(noTable.text() + code);
    return u'S' + code;
}

// Each code that is ticked in the filter has a table of its own.
bool FillPostSelect(const ListCall& call, const QString& condition) {
    const QString where = whereOf(call.state, condition, {});
    QStringList selects;
    for (const QString& code : SplitText(call.form.filter.FilterCheckedCodes, u";"))
        if (!code.isEmpty()) selects << sql("Select * From %i%c", tableOfCode(code), where);
    const QString statement = selects.join(u" Union All ") + u' ' + clausesOf({}, call.state.OrderByField).order;
    if (!call.state.FlagChartRara) return loadRows(call, statement);
    call.state.QryShowData = sourceQuery(call.form);
    return call.state.QryShowData.ExecSQL(statement) > 0;
}

}  // namespace

bool isSQL2008() {
    const QString version = mainQuery().ExecSQLScaler(QStringLiteral("Select @@version As V"), QStringLiteral("V"));
    return version.contains(u" 2008 ") || version.contains(u" 2014 ");
}

bool FillGridSelect(const ListCall& call, const QString& condition, const QString& extraCondition, bool descending) {
    ListState& state = call.state;
    descending |= state.FillGridFlag &&
                  (call.list.rules().chequesAlwaysDescend || (optionText(u"SortIndex").isEmpty() && !isSQL2008()));
    const QString statement = plainStatement(call, condition, extraCondition, descending);
    if (!state.FlagRara) return state.FillGridFlag ? FillGridLastState(call, statement) : loadRows(call, statement);
    state.SqlRara = statement;
    return false;
}

void FillGrid(const ListCall& call, const QString& condition, bool descending) {
    ListState& state = call.state;
    state.SubjectCode.clear();
    state.ShowSubjectTitles = false;
    const bool found = state.FlagTaraz  ? FillTarazSelect(call, condition)
                       : state.FlagTHC  ? FillMeterSummary(call, plainStatement(call, condition, {}, false))
                       : state.FlagPost ? FillPostSelect(call, condition)
                                        : FillGridSelect(call, condition, {}, descending);
    if (found && !state.FlagChartRara && state.SubjectTitleView) {
        const bool hasForwardRows = call.active().rowCount() > 2 && state.Flag2Here > 0;
        findOneAccount(state, call.form, call.active(), hasForwardRows ? state.StartLine + 1 : 1);
    }
    state.LastObjectID = call.form.ObjectId;
    scriptState().PendingOrderBy.clear();  // a list to pick from, opened next, has other columns
}
