#include "catalog/BookLanguage.h"

#include "catalog/DmHesab.h"
#include "catalog/Options.h"

#include <QRegularExpression>

int booksLanguage() {
    const int language = optionNumber(u"BooksLanguage");
    return language == 2 || language == 3 ? language : 1;
}

// The option itself is also stored in papers and rows, so it isn't translated.
QString moneyName(int language) {
    constexpr Phrase rials{u"ریال", u"rials", u"ريال"}, tomans{u"تومان", u"tomans", u"تومان"};
    const QString name = optionText(u"Rial");
    if (name.isEmpty() || name == phraseIn(1, rials)) return phraseIn(language, rials);
    return name == phraseIn(1, tomans) ? phraseIn(language, tomans) : name;
}

QString withMoneyName(const Phrase& text, int language) {
    static const QRegularExpression rials(QStringLiteral("ریال|ريال|[Rr]ials"));
    const QString name = moneyName(language), written = phraseIn(language, text);
    return rials.match(name).hasMatch() ? written : QString(written).replace(rials, name);
}

QString persianKind(const QString& model, const QString& code, const QString& stored) {
    const auto caption = [&](int language) { return DmHesab().kindCaption(model, code, language).trimmed(); };
    const bool isTranslated = !stored.isEmpty() && (stored == caption(2) || stored == caption(3));
    return isTranslated ? caption(1) : stored;
}
