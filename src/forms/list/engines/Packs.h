// A quantity in packing units: packs and the rest, or cartons, packs and the rest. Exact to a thousandth.
#pragma once

#include "actions/engines/rows/Column.h"
#include "toolkit/values/AmountRules.h"

#include <cmath>

inline constexpr qint64 oneUnit = 1000;

inline qint64 thousandths(Amount amount) {  // halves go to the even one
    return std::llrint((amount * Amount(oneUnit)).toDouble());
}

struct Packs {
    qint64 whole = 0;
    Amount rest = {};
};

inline Packs packsOf(Amount quantity, Amount perPack) {
    const qint64 all = thousandths(quantity), one = thousandths(perPack);
    if (one == 0) return {};
    return {all / one, Amount(double(all % one)) / Amount(oneUnit)};
}

struct ThreeUnits {
    Column cartons, packs, pieces, perPack, perCarton;
    bool keepsCartons = false;  // an item without cartons keeps the cell

    void write(int row, const QString& quantity) const {
        const Amount inPack = perPack.amount(row);
        const Packs split = packsOf(amountOrZero(quantity), inPack);
        const qint64 inCarton = thousandths(perCarton.amount(row)) / oneUnit;
        pieces.set(row, split.rest.text());
        packs.set(row, QString::number(inCarton == 0 ? split.whole : split.whole % inCarton));
        if (inCarton != 0 || inPack.isZero() || !keepsCartons)
            cartons.set(row, QString::number(inCarton == 0 ? 0 : split.whole / inCarton));
    }
};
