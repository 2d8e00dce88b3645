// Range of document numbers that a run covers; all from 1 if the user isn't asked. A file keeps the last range that ran
// to its end, and the next question shows it: so a long year can be done in pieces.
#pragma once

#include <QString>

#include <limits>

class NumberRange {
public:
    explicit NumberRange(QString file) : m_file(std::move(file)) {}

    bool ask(const QString& title, const QString& lowerLabel, const QString& upperLabel);  // false: the user cancelled
    void remember() const;

    qint64 lower() const { return m_lower; }
    qint64 upper() const { return m_upper; }
    QString narrow(const QString& condition, const QString& field) const;

private:
    QString lastRange() const;

    QString m_file;
    qint64 m_lower = 1, m_upper = std::numeric_limits<qint64>::max();
    bool m_asked = false;
};
