/*
 * Cuts stored scripts, assignments and lists into steps that other code runs or reads.
 * ParseActionScript() builds on ParseAlternatingList() and then fills in the kind codes of the
 * running form.
 */
#include "catalog/formulas/Scripts.h"

#include "catalog/FormInfo.h"
#include "catalog/Lines.h"
#include "catalog/OwnQueries.h"
#include "toolkit/values/TextRules.h"
#include "toolkit/values/Texts.h"

QList<ScriptStep> ParseAlternatingList(QStringView text, QChar separator) {
    QList<QStringView> items = text.split(separator);
    // A split gives at least one item, so this is valid for empty text too. "Print#A;B#Close##"
    // gives five items and, without the last, two steps; "Print" without a separator gives none.
    items.removeLast();
    QList<ScriptStep> steps;
    for (qsizetype i = 0; i < items.size(); i += 2) {
        steps += {RemoveLineBreaks(items[i].toString()), i + 1 < items.size() ? items[i + 1].toString() : QString()};
    }
    return steps;
}

QList<ScriptStep> ParseActionScript(const QString& script, TFormInfo* form) {
    QList<ScriptStep> steps = ParseAlternatingList(script, u'#');
    if (!form || !script.contains(u"[Forminfo.", Qt::CaseInsensitive)) return steps;
    // Codes are resolved after cutting, so a "#" in a resolved text can't shift the steps.
    for (ScriptStep& step : steps) {
        step.name = ResolveKindTokens(*form, step.name);
        step.params = ResolveKindTokens(*form, step.params);
    }
    return steps;
}

QString sharedScript(const QString& name) {
    return mainQuery()
        .ExecSQLScaler(sql("Select OnExitParam1 From Reference Where ReferenceName=%u", name.trimmed()), "OnExitParam1")
        .trimmed();
}

QList<ScriptStep> SplitAssignments(const QString& text) {
    QList<ScriptStep> assignments;
    const QStringList lines = textLines(text);
    for (const QString& line : lines) {
        if (line.isEmpty()) continue;
        const qsizetype equals = line.indexOf(u'=');
        // "a=b=c" gives the name "a" and the parameter "b=c".
        assignments += equals < 0 ? ScriptStep{line, {}} : ScriptStep{line.left(equals), line.mid(equals + 1)};
    }
    return assignments;
}

QStringList SplitLinesAndCommas(const QString& text) {
    return textLines(text).join(u',').split(u',');
}
