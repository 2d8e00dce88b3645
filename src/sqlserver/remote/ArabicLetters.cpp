#include "sqlserver/remote/ArabicLetters.h"

#include <QRegularExpression>

namespace sqlserver {
namespace {

// Most words end in a Yeh with dots; those that don't are few.
constexpr QStringView words =
    u"إلى حتى لدى متى أخرى أولى أعلى أدنى أقصى مستوى حلوى يبقى تبقى يرجى ألغى مستشفى مقهى مبنى";
constexpr QStringView names = u"مصطفى موسى عيسى يحيى ليلى سلمى سلوى نجوى هدى ندى نهى منى";

QRegularExpression endingsWithoutDots(const QString& more) {
    const auto stems = [](QStringView of) { return of.toString().remove(u'ى').replace(u' ', u'|'); };
    return QRegularExpression(u"(?<!\\w)([وف]?(?:ال)?(?:%1|%2)|%3)ي(?!\\w)"_qs.arg(stems(words), more, stems(names)),
                              QRegularExpression::UseUnicodePropertiesOption);
}

// A cell may hold several files behind "^".
bool isPath(const std::string& text) {
    return text.starts_with('/') || text.starts_with('^') || text.find('\\') != text.npos;
}

}  // namespace

Spelling spellingOf(const QString& catalog, const QString& column) {
    if (column == u"Arabic" || column.endsWith(u"Caption3")) return Spelling::ArabicCaption;
    const bool isOfBooks = catalog.compare(u"VOK", Qt::CaseInsensitive) != 0,
               namesUserOrCompany = column == u"U5" || column == u"U5A" || column == u"Company";
    return readerIsArabic && (isOfBooks || namesUserOrCompany) ? Spelling::Arabic : Spelling::OfServer;
}

void spell(std::string& text, Spelling spelling) {
    // "علي" is a name, but in captions and before an account or a bank it's the word "on".
    static const QRegularExpression inCaptions = endingsWithoutDots(u"عل"_qs),
                                    elsewhere = endingsWithoutDots(u"عل(?=ي (?:ال)?(?:حساب|بنك))"_qs);
    if (spelling == Spelling::OfServer || isPath(text)) return;
    if (text.find("ی") == text.npos && text.find("ک") == text.npos) return;
    text = QString::fromStdString(text)
               .replace(u'ی', u'ي')
               .replace(u'ک', u'ك')
               .replace(spelling == Spelling::ArabicCaption ? inCaptions : elsewhere, u"\\1ى"_qs)
               .toStdString();
}

}  // namespace sqlserver
