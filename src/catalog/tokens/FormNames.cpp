#include "catalog/tokens/FormNames.h"

#include "catalog/FormInfo.h"
#include "catalog/tokens/ValueNames.h"
#include "toolkit/values/Texts.h"

namespace {

// "Sum(Price,3)", "Moein(X)" and "Kol(X)" read X.
QString withoutFunction(const QString& text) {
    for (const QStringView function : {u"Sum(", u"Moein(", u"Kol("})
        if (text.startsWith(function, Qt::CaseInsensitive) && text.endsWith(u')'))
            return text.mid(function.size()).chopped(1).section(u',', 0, 0).trimmed();
    return text;
}

}  // namespace

FormNames::FormNames(const TFormInfo& form) {
    const auto addAll = [](const GridTable& table, QSet<QString>& names) {
        for (int index = 0; index < table.columnCount(); ++index)
            names << table.column(index).FieldName.trimmed().toLower()
                  << table.column(index).DisplayName.trimmed().toLower();
        names.remove({});
    };
    if (form.Grid) addAll(*form.Grid, m_columns);
    addAll(form.MasterColumn, m_header);
}

bool FormNames::knows(QStringView name) const {
    name = name.trimmed();
    if (name.startsWith(u'[') && name.endsWith(u']')) return isPlaceholder(name.sliced(1).chopped(1));
    const qsizetype point = name.indexOf(u'.');
    if (point < 0) return hasColumn(name);
    const QStringView place = name.first(point), field = name.sliced(point + 1);
    if (place == u"Master") return hasHeaderField(field);
    if (place == u"Main" || place == u"Top" || place == u"Bottom" || place == u"Default") return hasColumn(field);
    return isPlaceOfValues(place);
}

QStringList namesInRule(const QString& text) {
    QStringList names;
    for (const QString& part : SplitText(text.trimmed(), u"+")) {
        const QString name = withoutFunction(part.trimmed());
        if (name.startsWith(u'[') || (!name.isEmpty() && name[0].isLetter())) names << name;
    }
    return names;
}

QStringList unknownNamesInRule(const QString& text, const FormNames& names) {
    QStringList unknown = namesInRule(text);
    unknown.removeIf([&](const QString& name) { return names.knows(name); });
    return unknown;
}
