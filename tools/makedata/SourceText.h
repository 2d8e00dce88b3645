// Text files of data/ as lines that know where they stand, so that every mistake is reported with file and line.
// Lines beginning with # are comments; deeper indented lines belong to the line above them.
#pragma once

#include <QString>
#include <QStringList>

#include <stdexcept>
#include <vector>

struct Place {
    QString file;
    int line = 0;

    QString text() const;  // "file:line"
};

class SourceError : public std::runtime_error {
public:
    SourceError(const Place& place, const QString& message);
};

struct SourceLine {
    Place place;
    QString text;  // without its indentation
    std::vector<SourceLine> children;

    QStringList childTexts() const;  // of all levels, deeper ones keep their indentation
};

QString readText(const QString& file);
std::vector<SourceLine> readLines(const QString& file);
