#include "toolkit/values/TotalWord.h"

#include "toolkit/values/Texts.h"

#include <QRegularExpression>

#include <algorithm>

bool namesTotal(const QString& text) {
    static const QRegularExpression words(
        QStringLiteral(
            R"(\A\W*(((grand|page|overall)\s+)?(sub\W?)?totals?|sum|(جمع|مجموع)(\s+(کل[یي]?|نها[یي][یي]|صفحه|روز|ماه|گروه|بخش))?|(ال)?(مجموع|[إا]جمال[یي])(\s+(الکل[یي]|الفرع[یي]))?)\W*\z)"),
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    return words.match(persianLetters(text).simplified()).hasMatch();
}

bool beginsWithTotal(const QString& text) {
    return namesTotal(text) || namesTotal(text.simplified().section(u' ', 0, 1));
}

bool mentionsTotal(const QString& text) {
    static const QRegularExpression words(
        QStringLiteral(
            R"(\b((sub)?totals?|sum|turnover|balance|(brought|carried)\s+(forward|down|over)|جمع|مجموع|گردش|مانده|نقل|منقول|(ال)?(مجموع|[إا]جمال[یي]|رص[یي]د|حرک[ةه]))\b)"),
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    return words.match(persianLetters(text).simplified()).hasMatch();
}

bool isLineOfSums(const QStringList& cells, const std::function<CellHolds(qsizetype place)>& holds) {
    if (std::ranges::none_of(cells, beginsWithTotal)) return false;
    bool hasAmount = false;
    for (qsizetype place = 0; place < cells.size(); ++place) {
        const CellHolds kind = cells[place].trimmed().isEmpty() ? CellHolds::Nothing : holds(place);
        if (kind == CellHolds::Text && !beginsWithTotal(cells[place])) return false;
        hasAmount = hasAmount || kind == CellHolds::Amount;
    }
    return hasAmount;
}
