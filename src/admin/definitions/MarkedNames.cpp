#include "admin/definitions/MarkedNames.h"

#include <QRegularExpression>

namespace {

// Patterns for script steps that name definitions; the captured text holds the names.
const std::vector<QRegularExpression>& markers() {
    static const auto pattern = [](const char* text) {
        return QRegularExpression(QLatin1String(text), QRegularExpression::CaseInsensitiveOption);
    };
    static const std::vector<QRegularExpression> all{
        pattern(R"((?:ShowObject|ShowChart|GoToArtikl|Print\w*|\w*Comment\w*|ShowReport|DocumentDetail|SearchHesab|)"
                R"(SelectMahsoul)\s*#([^;#]*))"),
        pattern(R"((?:ShowObject|NextLevel|ShowDetail|ADCAnbar|GoToArtikl|DocumentDetail|Print\w*)\s*=([^\r\n;#]*))"),
        pattern(R"(Main:([^,;#\r\n]*))"),
        pattern(R"(ShowSearch\s*#[^:#]*:([^,;#]*))"),
        pattern(
            R"((?:Search\w+|Select)\s*#[^;#]*;[^;#]*;[^,#]*,([^,#]*))"),  // such as "Search…#code;name;table,picker"
        pattern(R"(SearchSeller\s*#[^;#]*;([^;#]*))"),
    };
    return all;
}

void addNames(const QString& text, QStringList& names) {
    static const QRegularExpression separator(QStringLiteral(R"([,\s?&^$+\-])"));
    if (text.isEmpty()) return;
    names += text;
    names += text.split(separator, Qt::SkipEmptyParts);
}

QStringList namesInScript(const QString& script) {
    QStringList names;
    for (const QRegularExpression& marker : markers())
        for (const QRegularExpressionMatch& match : marker.globalMatch(script)) addNames(match.captured(1), names);
    return names;
}

// Adds all that may name a definition in a row. A cell can be such a name by itself, as for a tab. An event fills four
// columns: OnExit has its command, OnExitP1 to OnExitP3 its parameters.
void addRow(const TDualList& row, QStringList& names) {
    for (const TDualItem& cell : row) {
        if (!cell.Value.isEmpty()) names += cell.Value;
        if (!cell.Name.endsWith(u"P1")) continue;
        const QString event = cell.Name.chopped(2);
        names += namesInScript(row.ByName(event) + u'#' + cell.Value + u';' + row.ByName(event + "P2") + u';' +
                               row.ByName(event + "P3") + u'#');
    }
}

}  // namespace

QStringList markedNames(const TDualList& object, const std::vector<TDualList>& fields,
                        const std::vector<TDualList>& menus) {
    QStringList names;
    for (const QStringView column :
         {u"AsnadDName", u"AsnadPName", u"SanadName", u"PrintName", u"PortraitName", u"LandscapeName", u"FKharid",
          u"FFrosh", u"FND", u"FNP", u"FCD", u"FCP", u"FHesab", u"FKala"})
        addNames(object.ByName(column), names);
    addRow(object, names);
    for (const TDualList& field : fields) addRow(field, names);
    for (const TDualList& menu : menus) addRow(menu, names);
    return names;
}
