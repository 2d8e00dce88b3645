// Which value names lead anywhere in a form. At work a name that nobody knows is blank, without a word; whoever saves a
// definition or posts a document asks here first.
#pragma once

#include <QSet>
#include <QString>
#include <QStringList>

#include <functional>

class FormNames {
public:
    // `isPlaceholder`: whether "[name]" is an option or a value of the session.
    explicit FormNames(std::function<bool(QStringView)> isPlaceholder) : m_isPlaceholder(std::move(isPlaceholder)) {}

    void addColumn(const QString& name) { m_columns << name.trimmed().toLower(); }
    void addHeaderField(const QString& name) { m_header << name.trimmed().toLower(); }

    bool hasColumn(QStringView name) const { return m_columns.contains(name.trimmed().toString().toLower()); }
    bool hasHeaderField(QStringView name) const { return m_header.contains(name.trimmed().toString().toLower()); }
    bool isPlaceholder(QStringView name) const { return m_isPlaceholder(name); }
    // "Master.Price", "[Sandogh]", "Price". Variables come to be at work, so each of them is known.
    bool knows(QStringView name) const;

private:
    std::function<bool(QStringView)> m_isPlaceholder;
    QSet<QString> m_columns, m_header;  // by either of their names
};

// What a posting rule reads an account or amount from, such as "Sum(Price,3)" or "Kol(Master.SubjectCode)+[Sandogh]".
// Texts that begin with a digit are values.
QStringList namesInRule(const QString& text);
QStringList unknownNamesInRule(const QString& text, const FormNames& names);
