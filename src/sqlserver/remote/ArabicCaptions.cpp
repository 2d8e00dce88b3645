#include "sqlserver/remote/ArabicCaptions.h"

#include <QRegularExpression>

namespace sqlserver {

bool holdsArabicCaptions(const QString& column) {
    return column == u"Arabic" || column.endsWith(u"Caption3");
}

// Most words end in a Yeh with dots; those that don't are few.
QString withArabicLetters(QString text) {
    static const QRegularExpression withoutDots(
        u"(?<!\\w)([وف]?(?:ال)?(?:إل|عل|حت|لد|مت|أخر|أول|أعل|أدن|أقص|مستو|حلو|يبق|تبق|يرج|ألغ))ي(?!\\w)"_qs,
        QRegularExpression::UseUnicodePropertiesOption);
    return text.replace(u'ی', u'ي').replace(u'ک', u'ك').replace(withoutDots, u"\\1ى"_qs);
}

}  // namespace sqlserver
