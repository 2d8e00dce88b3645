// Columns of a document that Enter passes over until the row ends: a scanned barcode has filled them already.
#pragma once

#include <QStringList>

inline QStringList& moveOnlyUntilRowEnds() {  // field names; the window takes their marks away and empties the list
    static QStringList fields;
    return fields;
}
