/*
 * Turns the lines in a report's bands into rows of ObjectRows. For each line, elementOf cuts off
 * the caption, reads name and place and has applyWord translate the other words into column
 * values. ElementWriter::write then adds the keys and the band's class, applies the settings that
 * stand under the line and passes the row on. A line that can't be read ends the run with a
 * SourceError at its place.
 */
#include "ElementWriter.h"

#include <QRegularExpression>

namespace {

// The order here, not that of the map of sections, decides how rows are numbered. A section with
// another name gives no rows.
const std::pair<QString, QString> bands[] = {{"title", "RepTitle"},
                                             {"header", "RepHeader"},
                                             {"detail", "RepDetail"},
                                             {"summary", "RepSummary"},
                                             {"footer", "RepFooter"}};

// An element with one of these words shows the field of its name.
const std::map<QString, ColumnValues> fieldWords{
    {"text", {{"RowType", "EtText"}}},        {"number", {{"RowType", "EtNumber"}}},
    {"quantity", {{"RowType", "EtDecimal"}}}, {"amount", {{"RowType", "EtCurency"}}},
    {"date", {{"RowType", "EtDate"}}},        {"picture", {{"RowType", "EtImage"}}},
    {"barcode", {{"Model", "barcode"}}}};

// These words leave FieldName alone, so an element with only such words shows no field. Colours
// are stored as decimal text: 0xECECEC becomes 15527148.
const std::map<QString, ColumnValues> lookWords{{"line", {{"Model", "line"}}},
                                                {"box", {{"Model", "box"}}},
                                                {"total", {{"Model", "total"}}},
                                                {"centre", {{"Alignment", "tacenter"}}},
                                                {"end", {{"Alignment", "taleft"}}},
                                                {"figures", {{"RowType", "EtCurency"}}},
                                                {"bold", {{"PrintFieldFontStyle", "Bold"}}},
                                                {"shaded", {{"PrintFieldColor", QString::number(0xECECEC)}}},
                                                {"grey", {{"PrintFieldFontColor", QString::number(0x484848)}}},
                                                {"sum", {{"Footer", "fkSum"}}},
                                                {"required", {{"IsNull1", "0"}}}};

// Where two words set the same column, the later one wins: "centre end" leaves taleft.
void applyWord(const QString& word, const Place& place, ColumnValues& values) {
    static const QRegularExpression size(QStringLiteral(R"(^(\d+)pt$)"));
    if (const auto points = size.match(word); points.hasMatch()) {
        values["PrintFieldFontSize"] = points.captured(1);
        return;
    }
    const bool isField = fieldWords.contains(word);
    if (!isField && !lookWords.contains(word))
        throw SourceError(place, QStringLiteral("\"%1\" is no word for an element").arg(word));
    for (const auto& [column, value] : (isField ? fieldWords : lookWords).at(word)) values[column] = value;
    // Relies on elementOf having filled in RowName before it applies the words.
    if (isField) values["FieldName"] = values["RowName"];
}

ColumnValues elementOf(const FormContext& report, const SourceLine& line) {
    QString text = line.text;
    // The caption has to go first, as it may contain blanks and would otherwise be read as words.
    const QString caption = cutBehind(text, QStringLiteral(" : "));
    // With fewer than two words, value(1) is empty and splits into one part, so the check below
    // also protects words[0].
    const QStringList words = text.split(u' ', Qt::SkipEmptyParts), place = words.value(1).split(u',');
    if (place.size() != 4) throw SourceError(line.place, QStringLiteral("should read \"Name left,top,width,height\""));
    ColumnValues values{{"RowName", words[0]},    {"PrintLeft", place[0]},   {"PrintTop", place[1]},
                        {"PrintWidth", place[2]}, {"PrintHeight", place[3]}, {"Alignment", "taright"}};
    for (const QString& word : words.mid(2)) applyWord(word, line.place, values);

    // A caption without a bar fills RowCaption alone, and value() leaves the other two empty. With
    // a bar there must be three parts.
    const QStringList captions = caption.contains(u'|') ? captionsOf(caption, line.place) : QStringList{caption};
    values["RowCaption"] = captions.value(0);
    values["RowCaption2"] = captions.value(1);
    values["RowCaption3"] = captions.value(2);
    const QString field = values["FieldName"];
    // Only elements that show a field are checked, and only if the columns of the data set are
    // known.
    if (!field.isEmpty() && !report.gridColumns.empty() && !report.gridColumns.contains(field))
        throw SourceError(line.place, QStringLiteral("the data set of %1 has no column %2").arg(report.name, field));
    return values;
}

}  // namespace

ElementWriter::ElementWriter(sqlserver::Connection& main) : m_rows(main, QStringLiteral("ObjectRows"), {}) {}

void ElementWriter::write(FormContext& report, const std::map<QString, std::vector<SourceLine>>& sections) {
    int row = 0;
    for (const auto& [section, className] : bands) {
        if (!sections.contains(section)) continue;
        for (const SourceLine& line : sections.at(section)) {
            ColumnValues values = elementOf(report, line);
            // The count runs on through all bands: the third element of report 12 gets 12003,
            // whatever its band.
            values["ObjectRowID"] = QString::number(report.id * 1000 + ++row);
            values["ObjectID"] = QString::number(report.id);
            values["ClassName"] = className;
            values["OrderRow"] = QString::number(row);
            // Settings come last, so they can replace what the words or the lines above have set.
            report.applySettings(m_rows, line.children, values);
            m_rows.write(values, line.place);
        }
    }
}
