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
        // finds "Picker" in "Search…#Code;Name;Table,Picker"
        pattern(R"((?:Search\w+|Select)\s*#[^;#]*;[^;#]*;[^,#]*,([^,#]*))"),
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

// Adds all texts of a row that may be names of definitions: whole cells, and words in scripts. A script fills four
// columns, such as OnExit with the command, and OnExitP1 to OnExitP3 with its parameters.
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
