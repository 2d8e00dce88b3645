#include "sqlserver/remote/ArabicLetters.h"

#include <QRegularExpression>

namespace sqlserver {
namespace {

// Most words end in a Yeh with dots; those that don't are few.
QRegularExpression wordsWithoutDots(QStringView more) {
    return QRegularExpression(
        u"(?<!\\w)([وف]?(?:ال)?(?:إل|حت|لد|مت|أخر|أول|أعل|أدن|أقص|مستو|حلو|يبق|تبق|يرج|ألغ|"
        u"مستشف|مقه|مبن|كبر|صغر|دعو|مصطف|موس|عيس|يحي|ليل|سلم|سلو|نجو|لبن|بشر|هد|ند|نه|من|"
        u"%1))ي(?!\\w)"_qs.arg(more),
        QRegularExpression::UseUnicodePropertiesOption);
}

}  // namespace

bool holdsArabicCaptions(const QString& column) {
    return column == u"Arabic" || column.endsWith(u"Caption3");
}

void spellInArabic(std::string& text, bool isCaption) {
    // "علي" is a name, but in captions and before an account or a bank it's the word "on".
    static const QRegularExpression inCaptions = wordsWithoutDots(u"عل"),
                                    elsewhere = wordsWithoutDots(u"عل(?=ي (?:ال)?(?:حساب|بنك))");
    const bool isPath = text.starts_with('/') || text.find('\\') != text.npos;
    if (isPath || (text.find("ی") == text.npos && text.find("ک") == text.npos)) return;
    text = QString::fromStdString(text)
               .replace(u'ی', u'ي')
               .replace(u'ک', u'ك')
               .replace(isCaption ? inCaptions : elsewhere, u"\\1ى"_qs)
               .toStdString();
}

}  // namespace sqlserver
