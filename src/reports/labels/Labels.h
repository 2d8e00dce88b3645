// Goods labels with a barcode, for thermal label printers. Each row of labels is one page, as wide as the roll.
#pragma once

#include <QList>
#include <QString>

struct Label {
    QString KalaName, BarCodeTxt, Desc;  // the goods, the barcode's text, the seller
};

// Three labels side by side, for one to three different goods.
void printLabelStrip(const QList<Label>& labels, bool preview);

struct LabelSheet {  // millimetres
    int BarCodeCount = 1;
    int PaperWidth = 0;  // 0: one label of 35
    int MarginLeft = 0, Margintop = 0;
};

// One label so many times, in as many columns as the paper takes.
void printLabelSheet(const Label& label, const LabelSheet& sheet, bool preview);
