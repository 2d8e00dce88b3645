/*
 * Decides which goods are weighed and enters the scale's weight as their quantity. An item is
 * weighed if a port is set, no WeighedBefore lives, and its unit is one of weight or missing.
 * countTaken() overwrites the quantity that its caller has entered, or leaves it alone if the
 * goods aren't weighed.
 */
#include "forms/document/goods/Weighing.h"

#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "catalog/Options.h"
#include "comm/serial/CounterDevices.h"
#include "forms/document/commands/LookUps.h"
#include "session/Services.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase sameWeight{
    u"ترازو دوباره %1 نشان می‌دهد.\rآیا این بسته دیگری است؟",
    u"The scale shows %1 again.\rIs this another bag?", u"يظهر الميزان %1 مرة أخرى.\rهل هذا كيس آخر؟"},
    typeQuantity{u"مقدار را خودتان وارد کنید.", u"Type the quantity.", u"اكتب الكمية."};

// Shared by the whole program, and a flag, not a count: two WeighedBefore mustn't overlap, since
// the end of either one turns weighing on again.
bool hasWeight = false;

QString scalePort() {
    return hasWeight ? QString() : placeholderNamed(u"CommPort").trimmed();
}

// "ک.گ" and "KG" are the same as "کگ" and "kg".
QString lettersOf(const QString& text) {
    QString letters;
    for (const QChar letter : persianLetters(text.toLower()))
        if (letter.isLetter()) letters += letter == QChar(0x064A) ? QChar(0x06CC) : letter;
    return letters;
}

bool isUnitOfWeight(const QString& unit) {
    // Compared with what lettersOf() leaves, so entries need small letters, the Persian ye, and no
    // dots or spaces: "K.G." arrives as "kg".
    static const QStringList units{"kilogram", "kilograms", "kilo",     "kilos",    "kg", "kgs", "کیلوگرم",
                                   "کیلو",     "کگ",        "کیلوغرام", "کیلوجرام", "کغ", "کغم", "کجم"};
    return units.contains(lettersOf(unit));
}

QString unitOf(const QString& item) {
    return codeTableValue("Material", "M1", item).trimmed();
}

}  // namespace

WeighedBefore::WeighedBefore() {
    hasWeight = true;
}

WeighedBefore::~WeighedBefore() {
    hasWeight = false;
}

bool isSoldByWeight(const QString& item) {
    const QString unit = unitOf(item);
    return unit.isEmpty() || isUnitOfWeight(unit);
}

bool isWeighed(const QString& item) {
    // The port is asked before the unit, which spares a counter without a scale the look into the
    // table of goods.
    return !item.isEmpty() && !scalePort().isEmpty() && isSoldByWeight(item);
}

Weighed countTaken(GridTable& grid, int row) {
    const Column item = Column::byName(grid, u"MaterialCode"), count = Column::byName(grid, u"FCount");
    if (!isWeighed(item.text(row))) return Weighed::Counted;
    Amount weight;
    try {
        weight = readScale(scalePort());
    } catch (const DeviceError& error) {
        // The weight is still 0 after this, so the row goes on as if the scale were empty.
        ShowAlertErr(error.reason() + u'\n' + typeQuantity.text());
    }
    if (weight <= Amount()) {
        // Goods without a unit may be sold by the piece and keep their quantity. Those with a unit
        // of weight lose it, or 1 piece would be sold as 1 kilogram.
        if (!isUnitOfWeight(unitOf(item.text(row)))) return Weighed::Counted;
        return count.set(row, {}), Weighed::Awaited;
    }
    // Nearest weighed row above. If its weight is the same, the cashier is asked: that bag may still lie on the scale.
    int before = row - 1;
    while (before > 0 && !isWeighed(item.text(before))) --before;
    // With 1.25 in that row and 1.25 on the scale, the cashier is asked; 1.30 is entered without a
    // question. Row 0 ends the search and is never compared.
    const bool isSame = before > 0 && count.amount(before) == weight;
    if (!isSame || confirm(sameWeight.text().arg(weight.text())))
        return count.set(row, weight.text()), Weighed::Counted;
    grid.Clear(row);
    return Weighed::SameBag;
}
