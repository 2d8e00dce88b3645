/*
 * Keeps typed values in the settings section "registry" under a path of root, key and name, with
 * the number of the type in front of the text. A write settles the type first and stores last, so
 * a refused value leaves the old one untouched.
 */
#include "catalog/chores/RegistryValues.h"

#include "session/SettingsFile.h"
#include "session/Texts.h"
#include "toolkit/values/ConversionError.h"

namespace {

// Stored as "1:text", the type in front.
QString storedName(const QString& root, QString key, const QString& name) {
    key.replace(u'\\', u'/');
    // Dropping empty parts gives one path for all spellings: "\A\\B\" and "A/B" both become "A/B".
    QStringList parts = key.split(u'/', Qt::SkipEmptyParts);
    return QStringList{root, parts.join(u'/'), name}.join(u'/');
}

QString stored(const QString& root, const QString& key, const QString& name) {
    return setting(QStringLiteral("registry"), storedName(root, key, name));
}

}  // namespace

void WriteRegistryValue(const QString& root, const QString& key, const QString& name, const QVariant& value,
                        RegistryType type) {
    // The number before the first colon is the old type: "3:15" gives Integer. A text without a
    // number there gives 0, which is Unknown and is refused below.
    if (type == RegistryType::Unknown) type = RegistryType(stored(root, key, name).section(u':', 0, 0).toInt());
    bool valid = type != RegistryType::Unknown;
    QString text = value.toString();
    if (type == RegistryType::Integer) text = QString::number(value.toInt(&valid));
    if (!valid)
        throw ConversionError(
            Phrase{u"«%1» را نمی توان نوشت", u"\"%1\" can't be written", u"تعذرت كتابة «%1»"}.text().arg(name));
    setSetting(QStringLiteral("registry"), storedName(root, key, name), QString::number(int(type)) + u':' + text);
}
