// Names in braces stand for texts of the form's [let] section: {BALANCE}. A line that is nothing else becomes all lines
// of the text. {K} is the condition that tells documents of the form's kind, {this} the value name of the field.
#pragma once

#include "../SourceText.h"

#include <map>

class Macros {
public:
    explicit Macros(const std::map<QString, SourceLine>& values) : m_values(values) {}

    bool has(const QString& name) const { return m_values.contains(name); }
    void set(const QString& name, const QString& text);
    // `before`: the lines of its script above it
    QStringList expand(const QString& line, const Place& place, int depth = 0, const QStringList& before = {}) const;
    QString expandAll(const SourceLine& value) const;  // with the lines below it, joined by line breaks

private:
    std::map<QString, SourceLine> m_values;

    QStringList linesOf(const QString& name, const Place& place, int depth) const;
    QStringList expandChildren(const SourceLine& value, int depth, QStringList lines = {}) const;
    void checkGuarded(const QString& before, const QString& name, const Place& place, const QStringList& text) const;
};
