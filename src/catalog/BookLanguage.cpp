/*
 * Picks the language for texts in the books and on paper, and translates dates, the currency's
 * name and kinds of documents to or from what is stored. Text that can't be recognised comes back
 * as it was stored.
 */
#include "catalog/BookLanguage.h"

#include "catalog/DmHesab.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "session/Direction.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

int booksLanguage() {
    const int language = optionNumber(u"BooksLanguage");
    // Any value but 2 and 3 counts as Persian.
    return language == 2 || language == 3 ? language : 1;
}

QString dayOnPaper(const QString& text) {
    QDate day;
    // The text is returned untouched unless all three tests hold; `day` only serves the last of
    // them.
    const bool isSolar = HasDateTextShape(text) && readDateText(text) && TryShamsiTextToDate(text, day);
    if (!isSolar || booksLanguage() == 1) return text;
    const QString mark = readsFromLeft() ? QString() : QString(QChar(0x200F));  // no letter says where reading starts
    return mark + QStringLiteral("%1 (%2)").arg(ShamsiTextToMiladiText(text), text);
}

// The option has the name in the language of the first start, or as a user has typed it.
QString moneyName(int language) {
    static constexpr Phrase rials{u"ریال", u"rials", u"ريال"}, tomans{u"تومان", u"tomans", u"تومان"};
    const QString name = optionText(u"Rial");
    if (name.isEmpty()) return phraseIn(language, rials);
    // The stored name is compared in all three languages, so "تومان" is returned as "tomans" for
    // language 2. A name that matches none is the user's own and isn't translated.
    for (const Phrase& money : {rials, tomans})
        for (const int of : {1, 2, 3})
            if (name == phraseIn(of, money)) return phraseIn(language, money);
    return name;
}

QString withMoneyName(const Phrase& text, int language) {
    // The word is listed with the Persian and the Arabic letter ye, which are different
    // characters. If the currency's own name contains one of these words, the text stays as
    // written.
    static const QRegularExpression rials(QStringLiteral("ریال|ريال|[Rr]ials"));
    const QString name = moneyName(language), written = phraseIn(language, text);
    return rials.match(name).hasMatch() ? written : QString(written).replace(rials, name);
}

QString persianKind(const QString& model, const QString& code, const QString& stored) {
    const auto caption = [&](int language) { return DmHesab().kindCaption(model, code, language).trimmed(); };
    // Without the test for empty text, a kind that lacks a caption in language 2 or 3 would match
    // an empty stored one and be given the Persian caption.
    const bool isTranslated = !stored.isEmpty() && (stored == caption(2) || stored == caption(3));
    return isTranslated ? caption(1) : stored;
}

static TZyQuery kindWords(int language) {
    // Rows with an empty word are left out, so that such kinds fall back to their stored text.
    return companyRecords(
        sql("Select Code,Word From KindWords Where Word>'' And Lang=%s", phraseIn(language, {u"1", u"2", u"3"})));
}

QString kindWord(int kind, const QString& stored, int language) {
    // The query is spared only if both the wanted language and the user's are Persian.
    if (language <= 1 && session().CurrentLanguageId <= 1) return stored;
    for (TZyQuery words = kindWords(language); !words.atEnd(); words.next())
        if (words.integer(u"Code") == kind) return words.text(u"Word");
    return stored;
}

QString kindWordOf(const QString& row) {
    QString words;
    // Each word becomes a branch of the Case, as in "When 3 Then ...", so the statement needs no
    // join. Kinds without a word show ATypeText, with null read as empty.
    for (TZyQuery word = kindWords(session().CurrentLanguageId); !word.atEnd(); word.next())
        words += sql(" When %n Then %u", word.integer(u"Code"), word.text(u"Word"));
    return sql("Case %c.AType%c Else IsNull(%c.ATypeText,'') End", row, words, row);
}
