// What came from the keyboard up to Enter or Tab, and whether a scanner typed it. That is known by the text alone,
// however fast it came: the barcode of an item, the number of a piece, or the code on the label of an item that has no
// barcode.
#pragma once

#include "formbuilder/layout/ColumnRole.h"
#include "toolkit/query/ZyQuery.h"

struct ScannedText {
    enum Place { Item, Count, Other, Header, Nowhere };

    // `column`: null where nothing could be typed. While the exit script of a cell of the rows runs, that is it.
    ScannedText(const GridTable& rows, const ScanColumns& goods, const TZyColumn* column, const QString& keys);

    const TZyColumn* column;
    Place place = Nowhere;
    QString keys;    // as they came
    QString number;  // what a number keeps of them, and all that it has after a correction
    QString item;    // of the row

    QString barcode() const;
    QString typedBefore(const QString& barcode) const;  // without an Enter between them
    QString unknownBarcode(bool isQuickSale) const;     // that no item has yet
    QString serial() const;                             // of one piece of goods, whether that is in stock or not
    // The item's own code, from a label. Where there is time to look, the user says what the number is.
    QString codeOnLabel(bool isQuickSale) const;
    bool isMistaken() const;  // a quantity that looks like a barcode, and the user says that it is none

private:
    bool isNumber() const { return column && column->isNumber(); }
    bool isFigure() const { return isNumber() && (place == Other || place == Header); }
    bool isPrice(const QString& typed) const;
    QString misreadCode() const;
    bool countsPieces(const QString& typed) const;
    TZyQuery labelledItem(const QString& typed) const;  // or no row
};

QString itemOfSerial(const QString& serial);
