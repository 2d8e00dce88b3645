// A form as it is written down (forms/*.form), with the parts it includes and the form it is like already merged: what
// stands further down replaces what has the same name further up. data/README.md describes the notation.
#pragma once

#include "../SourceText.h"

#include <map>

struct PostingLine {
    bool eachRow = false;  // one voucher line for each grid row, else one for the document
    SourceLine line;
};

struct FormSource {
    Place place;
    std::map<QString, SourceLine> settings;             // columns of Objects
    std::map<QString, SourceLine> values;               // of [let]
    std::map<QString, std::vector<SourceLine>> fields;  // by section
    std::vector<SourceLine> menu, keys;
    std::vector<PostingLine> posting;
};

// "Column = value"; false when the line doesn't read so.
bool splitSetting(const QString& line, QString& name, QString& value);

// Subfolders only keep order: files go by their names alone, here and in [like] and [include].
QStringList filesBelow(const QString& folder, const QString& pattern);
FormSource readForm(const QString& file, const QString& folder);
