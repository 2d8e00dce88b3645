/*
 * Holds the rules by which "Column = value" lines become column values, and the checks on what
 * such values name. applySettings splits each line and leaves the rest to applySetting, which
 * expands macros and, for an event, spreads name and parameters over several columns. Forms opened
 * by events are gathered in wantedForms along the way. The functions at the end serve the readers
 * of field and element lines.
 */
#include "FormContext.h"

#include "FormFile.h"

#include <QRegularExpression>

namespace {

// Values in brackets that are no options.
const QStringList placeholders =
    QStringLiteral(
        "Date DateEmrooz DateFarda DatePasFarda Date7rooz DateDirooz DateHadaf DateFrom DateTo SanadDate "
        "SelectDate Time ActiveYear ActiveMonth ActiveDay ActiveDate UserID UserName ParentCode LanguageNo "
        "MoneyName")
        .split(QLatin1Char(' '));

// "Step#P1;P2;P3#", one after the other. A parameter may have several lines, but neither "#" nor ";".
void checkScript(const QString& event, const QString& script, const Place& place) {
    if (!event.startsWith(QLatin1String("Functions"))) return;
    // \G makes each step begin where the last one ended, so nothing can hide between them.
    // "Save#a;;# Close#;;#" matches to its end; "Save#a;b#" lacks a semicolon and matches nothing.
    // An empty script passes.
    static const QRegularExpression step(QStringLiteral(R"(\G\s*\w+#[^#;]*;[^#;]*;[^#;]*#\s*)"));
    qsizetype end = 0;
    for (auto steps = step.globalMatch(script); steps.hasNext();) end = steps.next().capturedEnd();
    // The message shows the first line of what is left behind the last good step.
    if (end < script.size())
        throw SourceError(place, QStringLiteral("a step should read \"Name#P1;P2;P3#\", not \"%1\"")
                                     .arg(script.mid(end).section(QLatin1Char('\n'), 0, 0)));
}

}  // namespace

void FormContext::applySettings(const TableWriter& table, const std::vector<SourceLine>& lines, ColumnValues& values) {
    for (const SourceLine& line : lines) {
        QString column, value;
        if (!splitSetting(line.text, column, value))
            throw SourceError(line.place, QStringLiteral("should read \"Column = value\""));
        applySetting(table, column, {line.place, value, line.children}, values);
    }
}

// An event "ShowObject; Orders; 1" puts ShowObject into the column itself, Orders into its P1 and
// 1 into its P2.
void FormContext::applySetting(const TableWriter& table, const QString& column, const SourceLine& value,
                               ColumnValues& values) {
    if (!table.isEvent(column)) {
        values[column] = macros.expandAll(value);
        return;
    }
    const QStringList parts = value.text.split(QStringLiteral("; "));
    // Lines below the event become its first parameter, so it may not have parameters on its own
    // line as well.
    if (parts.size() > 4 || (parts.size() > 1 && !value.children.empty()))
        throw SourceError(value.place, QStringLiteral("an event has a name and at most three parameters"));
    values[column] = parts.first();
    for (int i = 1; i < parts.size(); ++i)
        values[QStringLiteral("%1P%2").arg(column).arg(i)] = macros.expandAll({value.place, parts[i].trimmed(), {}});
    const QString firstParameter = column + QStringLiteral("P1");
    if (!value.children.empty()) values[firstParameter] = macros.expandAll({value.place, {}, value.children});
    // Runs after the macros are expanded, so the steps they bring in are checked, too.
    checkScript(parts.first(), values[firstParameter], value.place);
    checkAccounts(values[firstParameter], value.place);
    // emplace keeps the place where a form was first asked for. The name is taken as written,
    // before macros.
    if (parts.first() == QLatin1String("ShowObject")) wantedForms.emplace(parts.value(1), value.place);
}

void FormContext::checkOptions(const QString& text, const Place& place) const {
    static const QRegularExpression option(QStringLiteral(R"(\[(\w+)\])"));
    for (auto found = option.globalMatch(text); found.hasNext();) {
        const QString named = found.next().captured(1);
        if (!isOptionOrValue(options, named))
            throw SourceError(place, QStringLiteral("there is no option %1").arg(named));
    }
}

// Whoever chooses another account in the settings would be passed over.
void FormContext::checkAccounts(const QString& text, const Place& place) const {
    // A number counts only if it fills its whole part: "=1101;" is found, "x1101" is not. The end
    // is merely looked at, not consumed, so in "1101;1102" the semicolon can still open the second
    // match.
    static const QRegularExpression code(QStringLiteral(R"((?:^|[;'=])(\d+)(?=[;'#]|$))"));
    for (auto found = code.globalMatch(text); found.hasNext();) {
        const QString account = found.next().captured(1);
        if (accounts.count(account) > 0)
            throw SourceError(place,
                              QStringLiteral("account %1 is one of the settings; write its option").arg(account));
    }
}

// Options are compared without regard to case, placeholders exactly.
bool isOptionOrValue(const Names& options, const QString& name) {
    return options.count(name) > 0 || placeholders.contains(name) || name.startsWith(QLatin1String("Variable."));
}

// Cuts at the first mark. Without one, the line stays as it is and the result is empty.
QString cutBehind(QString& line, const QString& mark) {
    const qsizetype position = line.indexOf(mark);
    if (position < 0) return {};
    const QString behind = line.mid(position + mark.size()).trimmed();
    line.truncate(position);
    return behind;
}

// Empty captions count as well, so "A||" is accepted as three.
QStringList captionsOf(const QString& text, const Place& place) {
    QStringList captions = text.split(QLatin1Char('|'));
    if (captions.size() != 3) throw SourceError(place, QStringLiteral("captions are Persian | English | Arabic"));
    for (QString& caption : captions) caption = caption.trimmed();
    return captions;
}
