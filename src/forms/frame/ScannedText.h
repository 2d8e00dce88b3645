// Text that came from the keyboard up to Enter or Tab, and whether a scanner typed it. A scan is recognised by its
// text, not by its speed: it is an item's barcode, a piece's serial number, or the code on the label of an item without
// a barcode.
#pragma once

#include "formbuilder/layout/ColumnRole.h"
#include "toolkit/query/ZyQuery.h"

struct ScannedText {
    enum Place { Item, Count, Other, Header, Nowhere };

    // `column`: the cell or field that was typed into; null if nothing could be typed. While the exit script of a cell
    // runs, it is that cell.
    ScannedText(const GridTable& rows, const ScanColumns& goods, const TZyColumn* column, const QString& keys);

    const TZyColumn* column;
    Place place = Nowhere;
    QString keys;    // as they were typed
    QString number;  // value of a cell or field for numbers, after the keys or a correction
    QString item;    // code of the row's item

    QString barcode() const;
    QString typedBefore(const QString& barcode) const;  // text that was typed right before a barcode
    QString unknownBarcode(bool isQuickSale) const;     // a barcode that no item has yet
    QString serial() const;                             // serial number of a piece of goods, in stock or not
    // Code of an item, from its label. Unless it was typed at the counter, the user is asked what the number is.
    QString codeOnLabel(bool atCounter) const;
    bool isMistaken() const;  // a quantity looks like a barcode, and the user doesn't mean it as a quantity

private:
    bool isNumber() const { return column && column->isNumber(); }
    bool isFigure() const { return isNumber() && (place == Other || place == Header); }
    bool isPrice(const QString& typed) const;
    QString misreadCode() const;
    bool countsPieces(const QString& typed) const;
    TZyQuery labelledItem(const QString& typed) const;  // the item on a label, or no row
};

QString itemOfSerial(const QString& serial);
