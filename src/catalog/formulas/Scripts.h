// Cuts stored texts into their steps and parts. There is no escape: a separator always ends an item.
#pragma once

#include <QList>
#include <QString>
#include <QStringList>

class TFormInfo;

struct ScriptStep {
    QString name;
    QString params;  // undivided, since each runner divides its parameters in its own way
    bool operator==(const ScriptStep&) const = default;
};

// "Print#A;B#Close##": name and parameters in turn. Line breaks count in parameters only; what stands behind the last
// "#" is no step. Kind codes "[Forminfo.AType]" are those of the running form. All other tokens stay for the
// step's command: only it knows whether its parameter is a statement.
QList<ScriptStep> ParseActionScript(const QString& script, TFormInfo* form = nullptr);

// ParseActionScript() with another separator: "key:value:key:value:".
QList<ScriptStep> ParseAlternatingList(QStringView text, QChar separator);

QString sharedScript(const QString& name);  // a script that all forms may run by "ReferenceGo"; "": it doesn't exist

// "name=value", one a line. Further "=" belong to the value; a line without one is a name alone; empty lines are none.
QList<ScriptStep> SplitAssignments(const QString& text);

QStringList SplitLinesAndCommas(const QString& text);  // not trimmed; "" is one empty item
