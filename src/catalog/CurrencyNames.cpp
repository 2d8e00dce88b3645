/*
 * Matches what people type, or what titles of a list say, to currencies by a table of spellings.
 * spellingsOf() answers the address of a line in that table, so two names mean the same currency
 * when their addresses are equal, and null means an unknown name. currenciesNamed() goes from
 * typed text to stored names. The other two public functions pick known words out of titles with
 * currenciesIn() and compare their lines with the foreign currencies or with the books' own money.
 */
#include "catalog/CurrencyNames.h"

#include "catalog/BookLanguage.h"
#include "catalog/OwnQueries.h"
#include "toolkit/values/SameWords.h"

#include <QMap>
#include <QRegularExpression>
#include <QSet>

namespace {

// A line is one currency. The case of letters doesn't count, nor whether a keyboard is Persian or Arabic.
const QStringList spellings[] = {
    {"دالر", "دلار", "دولار", "دلار آمریکا", "بالدولار", "dollar", "dollars", "us dollar", "usd", "us$", "$"},
    {"یورو", "اورو", "باليورو", "euro", "euros", "eur", "€"},
    {"درهم", "درهم امارات", "بالدرهم", "dirham", "dirhams", "aed"},
    {"پوند", "پاوند", "pound", "pounds", "gbp", "£"},
    {"ریال", "rial", "rials", "irr", "﷼"},
    {"تومان", "toman", "tomans"},
    {"افغانی", "afghani", "afn"},
    {"کالدار", "کلدار", "روپیه", "rupee", "pkr"},
    {"یوان", "yuan", "cny", "¥"},
    // No money, but books aren't kept in them, and balances "in thousand rials" would come in a thousandth.
    {"هزار", "بالآلاف", "thousand", "thousands"},
    {"میلیون", "بالملايين", "million", "millions"},
};

bool isSame(const QString& one, const QString& other) {
    return sameWords(one.toLower(), other.toLower());
}

// The line in which the name stands; null: none.
const QStringList* spellingsOf(const QString& name) {
    const auto line = std::ranges::find_if(spellings, [&](const QStringList& names) {
        return std::ranges::any_of(names, [&](const QString& known) { return isSame(known, name); });
    });
    return line == std::end(spellings) ? nullptr : &*line;
}

bool holds(const QString& name, const QString& typed) {
    const auto plain = [](const QString& text) { return sqlserver::withPersianLetters(text.toLower()); };
    return plain(name).contains(plain(typed));
}

// By the word that names each.
QMap<QString, const QStringList*> currenciesIn(const QStringList& titles) {
    // Either a currency sign, with "US" before it if it's there, or the letters of a word without
    // an ending ye: "ریالی" gives "ریال", and "Price (USD)" gives "Price" and "USD". The option
    // makes \b take Persian letters for parts of words; without it no word of theirs would end
    // where it should.
    static const QRegularExpression word(QStringLiteral(R"((US)?\p{Sc}|\p{L}+?(?=[یي]?\b))"),
                                         QRegularExpression::UseUnicodePropertiesOption);
    QMap<QString, const QStringList*> named;
    for (const QString& title : titles)
        for (const QRegularExpressionMatch& match : word.globalMatch(title))
            if (const QStringList* currency = spellingsOf(match.captured())) named[match.captured()] = currency;
    return named;
}

}  // namespace

QStringList currenciesNamed(const QString& typed) {
    const QString name = typed.trimmed();
    if (name.isEmpty()) return {};
    const QStringList* meant = spellingsOf(name);
    QStringList alike, holding;
    for (TZyQuery currencies =
             companyRecords("Select ExchangeName,Active From ExchangeBasic Order By Sorting,ExchangeID");
         !currencies.atEnd(); currencies.next()) {
        const QString stored = currencies.text(0).trimmed();
        // The name itself beats all spellings, so the search ends here and drops what was
        // gathered, even if this currency isn't active.
        if (isSame(stored, name)) return {stored};
        // "usd" finds a stored "دلار" this way, since both stand in the first line. The test of
        // `meant` keeps two unknown names, both null, from counting as alike.
        if (meant && spellingsOf(stored) == meant) alike << stored;
        if (currencies.boolean(u"Active") && holds(stored, name)) holding << stored;
    }
    return alike.isEmpty() ? holding : alike;
}

bool nameForeignCurrency(const QStringList& titles) {
    const QMap<QString, const QStringList*> words = currenciesIn(titles);
    const QSet<const QStringList*> named(words.begin(), words.end());
    if (named.isEmpty()) return false;
    // A stored name without a line of spellings gives null here, which `named` never holds, so it
    // matches nothing.
    for (TZyQuery foreign = companyRecords("Select ExchangeName From ExchangeBasic Where IsNull(BaseCurrency,0)=0");
         !foreign.atEnd(); foreign.next())
        if (named.contains(spellingsOf(foreign.text(0)))) return true;
    return false;
}

// Canada and Australia write "$", too: a sign differs only from money whose own sign is known.
QString otherMoneyIn(const QStringList& told) {
    static constexpr Phrase differs{u"رقم‌های این فهرست به %1 است و دفترها به %2",
                                    u"The figures of this list are in %1, and the books in %2",
                                    u"أرقام هذه القائمة بـ%1 والدفاتر بـ%2"};
    const QString own = moneyName(session().CurrentLanguageId);
    const QStringList* ours = spellingsOf(own);
    // The words come in the order of the map, not of the titles, and the first that differs is
    // told. With books in rials, "in thousand rials" is told for "thousand". With books in a money
    // that has no line, "$" passes but "USD" is told.
    for (const auto& [word, currency] : currenciesIn(told).asKeyValueRange())
        if (currency != ours && (ours || word.front().isLetter())) return differs.text().arg(word, own);
    return {};
}
