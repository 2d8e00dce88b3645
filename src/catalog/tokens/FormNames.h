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

    void addColumn(const QString& field, const QString& displayName) {
        m_columns << field.trimmed().toLower() << displayName.trimmed().toLower();
        m_shown << displayName.trimmed().toLower();
    }
    void addHeaderField(const QString& name) { m_header << name.trimmed().toLower(); }

    bool hasColumn(QStringView name) const { return m_columns.contains(name.trimmed().toString().toLower()); }
    bool hasShownColumn(QStringView name) const { return m_shown.contains(name.trimmed().toString().toLower()); }
    bool hasHeaderField(QStringView name) const { return m_header.contains(name.trimmed().toString().toLower()); }
    bool isPlaceholder(QStringView name) const { return m_isPlaceholder(name); }
    // "Master.Price", "[Sandogh]", "Price". Variables come to be at work, so each of them is known.
    bool knows(QStringView name) const;

private:
    std::function<bool(QStringView)> m_isPlaceholder;
    QSet<QString> m_columns, m_shown, m_header;  // columns by either name, and by the one that sums and "Main." know
};

// Of what a posting rule reads an account or amount from, such as "Sum(Price,3)" or
// "Kol(Master.SubjectCode)+[Sandogh]". Texts that begin with a digit are values.
QStringList unknownNamesInRule(const QString& text, const FormNames& names);
