// A file of cases, cut into cases and their lines. tests/README.md explains the words.
#pragma once

#include <QStringList>

#include <stdexcept>
#include <vector>

struct CaseLine {
    int number;
    QString word, rest;  // "run" and "DelRow#;;#"
    QStringList block;   // the indented lines below it
};

struct Case {
    QString title;
    std::vector<CaseLine> lines;  // those of the file's head first
};

struct CaseFailure : std::runtime_error {
    explicit CaseFailure(const QString& what) : std::runtime_error(what.toStdString()) {}
};

std::vector<Case> readCases(const QStringList& paths);  // several read as one file

QStringList cellsOf(const QString& line);                       // "a | b", trimmed
std::pair<QString, QString> nameAndValue(const QString& line);  // "a = b", trimmed
