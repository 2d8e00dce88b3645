// The small spreadsheet file that every program reads: one sheet of numbers and texts, one byte a letter. Letters that
// the Arabic code page lacks become their nearest ones.
#pragma once

#include "session/WholeFile.h"

#include <QString>

class PlainSheetWriter {
public:
    explicit PlainSheetWriter(const QString& file);  // errors are those of storage
    void WriteXlsLabel(int col, int row, const QString& text);
    void WriteXlsNumber(int col, int row, double value);
    void finish();  // only now an older file of that name is replaced

private:
    void beginCell(int kind, int size, int row, int col);
    void numbers(std::initializer_list<int> values);
    WholeFile m_file;
};

// The cells of such a file, row by row.
QList<QStringList> readPlainSheet(const QByteArray& content);
