#include "toolkit/values/LatinKeys.h"

#include <algorithm>

QString latinKeys(const QString& typed, bool isArabic) {
    // Of the standard keyboards, row by row; then with Shift, and the signs beside and above the letters.
    static const QString persian = QStringLiteral(
        u"ضصثقفغعهخحشسیبلاتنمظطزرذدپ"
        u"\u0652\u064C\u064D\u064B\u064F\u0650\u064E\u0651][ؤئيإأآة»«ك\u0653ژ\u0670\u200C\u0654ءجچکگو؛؟٬٫﷼٪،ـ");
    static const QString persianPlaces =
        QStringLiteral("qwertyuiopasdfghjklzxcvbnmQWERTYUIOPASDFGHJKLZXCVBNM[];',\"?@#$%&_");
    static const QString arabic = QStringLiteral(
        u"ضصثقفغعهخحشسيبلاتنمئءؤر\uFEFBىة"
        u"\u064E\u064B\u064F\u064C\uFEF9إ`÷×؛\u0650\u064D][\uFEF7أـ،/~\u0652}{\uFEF5آ'جدكطوزظذ؟یک");
    static const QString arabicPlaces =
        QStringLiteral("qwertyuiopasdfghjklzxcvbnmQWERTYUIOPASDFGHJKLZXCVBNM[];',./`?d;");
    const auto isForeign = [](QChar key) { return key.script() == QChar::Script_Arabic || key == QChar(0x200C); };
    if (std::ranges::none_of(typed, isForeign)) return typed;  // brackets may be meant
    const QString &letters = isArabic ? arabic : persian, &places = isArabic ? arabicPlaces : persianPlaces;
    QString keys = typed;
    for (const QChar ofOneKey : {u'\uFEFB', u'\uFEF7', u'\uFEF9', u'\uFEF5'})  // Lam with Alef
        if (isArabic) keys.replace(QString(ofOneKey).normalized(QString::NormalizationForm_KC), ofOneKey);
    for (QChar& key : keys)
        if (const qsizetype place = letters.indexOf(key); place >= 0) key = places[place];
    return keys;
}
