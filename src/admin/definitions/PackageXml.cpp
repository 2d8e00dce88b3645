#include "admin/definitions/PackageXml.h"

#include "admin/definitions/Package.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

namespace {

constexpr Phrase damaged{u"بسته آسیب دیده است (سطر %1): %2", u"The package is damaged (line %1): %2",
                         u"الحزمة تالفة (السطر %1): %2"};
const QString rootName = QStringLiteral("ZYFormExportRoot"), formName = QStringLiteral("Form");
// Attribute of packages whose line breaks are exact. In a package without it, every line feed stands for CR LF.
const QString exactBreaks = QStringLiteral("ExactLineBreaks");

// Limits far above all real packages. Without them a small hostile file could fill the memory: each tiny element needs
// many times its size.
constexpr int mostRecords = 50'000, mostFields = 500, mostFieldsInAll = 2'000'000, mostValuesInATag = 2'000;

void refuseTooLarge(QXmlStreamReader& xml) {
    xml.raiseError(Phrase{u"بیش از اندازه بزرگ است", u"it is too large", u"حجمه أكبر من المسموح"});
}

struct Section {
    const char* name;
    std::vector<TDualList> Design::* records;
    const char* column = "";  // column that decides which element a row becomes; "": the table has only one
    const char* value = "";
};

// The XML element for each kind of row: a field of the ClassName "Row" becomes a "Detail", for example. A row with an
// unknown ClassName or MenuType gets the first element listed for its table.
constexpr Section sections[] = {
    {"Detail", &Design::rows, "ClassName", "Row"},       {"DetailH", &Design::rows, "ClassName", "RowH"},
    {"DetailGrp", &Design::rows, "ClassName", "RowGrp"}, {"MainDetail", &Design::rows, "ClassName", "MainRow"},
    {"Group", &Design::rows, "ClassName", "Group"},      {"DocDetail", &Design::rules},
    {"PopMenu", &Design::menus, "MenuType", "0"},        {"MainMenu", &Design::menus, "MenuType", "1"},
    {"MainMenuR", &Design::menus, "MenuType", "2"},
};

QString sectionOf(std::vector<TDualList> Design::* records, const TDualList& record) {
    QString name;
    for (const Section& section : sections) {
        if (section.records != records) continue;
        if (name.isEmpty() || record.ByName(QString(section.column)).trimmed() == section.value) name = section.name;
    }
    return name;
}

int typeNumber(const TDualItem& item) {
    if (item.FieldType == ftUnknown && item.Value.isEmpty()) return 0;
    return item.FieldType == ftInteger ? 3 : item.FieldType == ftBoolean ? 5 : item.FieldType == ftFloat ? 6 : 1;
}

void writeRecord(QXmlStreamWriter& xml, const QString& section, const TDualList& record) {
    xml.writeStartElement(section);
    // Translations become attributes, since they aren't columns of the record's table.
    for (const QString& name : {EnglishCaption, ArabicCaption}) {
        if (record.ItemByName(name)) xml.writeAttribute(name, record.ByName(name));
    }
    for (const TDualItem& item : record) {
        if (item.Name == EnglishCaption || item.Name == ArabicCaption) continue;
        xml.writeStartElement(item.Name);
        xml.writeTextElement("Value", item.Value);
        xml.writeTextElement("Type", QString::number(typeNumber(item)));
        xml.writeEndElement();
    }
    xml.writeEndElement();
    xml.writeCharacters("\n");
}

void check(const QXmlStreamReader& xml) {
    if (xml.hasError())
        throw std::runtime_error(damaged.text().arg(xml.lineNumber()).arg(xml.errorString()).toStdString());
}

// Whether a tag has too many attributes. This is tested before the XML reader runs: it compares each attribute with all
// others of the tag, which could take very long.
bool hasCrowdedTag(QByteArrayView text) {
    int values = -1;  // attributes of the current tag; -1: outside of tags
    char quote = 0;
    for (const char letter : text) {
        if (letter == '<') values = 0, quote = 0;
        if (values < 0 || (quote && letter != quote)) continue;
        if (letter == '>') values = -1;
        if (letter == '"' || letter == '\'') quote = quote ? 0 : letter;
        if (letter == '=' && ++values > mostValuesInATag) return true;
    }
    return false;
}

void goToRoot(QXmlStreamReader& xml, const QByteArray& text) {
    if (hasCrowdedTag(text)) refuseTooLarge(xml);
    while (!xml.atEnd() && xml.readNext() != QXmlStreamReader::StartElement) {
        if (xml.isDTD()) xml.raiseError(QStringLiteral("DOCTYPE"));
    }
    check(xml);
}

// Reads a field of a record: its first child, a text or an element, is the value, and its last child the type.
TDualItem readField(QXmlStreamReader& xml) {
    TDualItem item{.Name = xml.name().toString(), .Value = {}};
    QStringList children;
    QString text;
    while (!xml.atEnd() && xml.readNext() != QXmlStreamReader::EndElement) {
        if (xml.isCharacters()) text += xml.text();
        if (!xml.isStartElement()) continue;
        if (children.isEmpty() && !text.trimmed().isEmpty()) children += text;
        // An element inside this child raises an error, or a package could nest elements to any depth.
        children += xml.readElementText();
        if (children.size() > mostFields) refuseTooLarge(xml);
    }
    item.Value = children.isEmpty() ? text : children.first();
    if (children.size() > 1 && children.last() == u"0") item.FieldType = ftUnknown;
    return item;
}

TDualList readRecord(QXmlStreamReader& xml, bool breaksAreExact) {
    TDualList record;
    for (const QString& name : {EnglishCaption, ArabicCaption}) {
        if (xml.attributes().hasAttribute(name)) record.AddItem(name, xml.attributes().value(name).toString());
    }
    while (xml.readNextStartElement()) {
        TDualItem& item = record.Add() = readField(xml);
        if (!breaksAreExact) item.Value.replace("\r\n", "\n").replace("\n", "\r\n");
        if (record.Count() > mostFields) refuseTooLarge(xml);
    }
    return record;
}

void addRecord(Design& design, const QString& name, TDualList record) {
    for (const Section& section : sections) {
        if (name != section.name) continue;
        if (*section.column && !record.ItemByName(QString(section.column)))
            record.AddItem(section.column, section.value);
        (design.*section.records).push_back(record);
    }
}

}  // namespace

QByteArray designsToXml(const std::vector<Design>& designs) {
    QByteArray text;
    QXmlStreamWriter xml(&text);
    xml.writeStartDocument();
    xml.writeStartElement(rootName);
    xml.writeAttribute(exactBreaks, "1");
    for (const Design& design : designs) {
        writeRecord(xml, formName, design.object);
        for (const auto records : {&Design::rows, &Design::rules, &Design::menus}) {
            for (const TDualList& record : design.*records) writeRecord(xml, sectionOf(records, record), record);
        }
    }
    xml.writeEndDocument();
    if (xml.hasError()) throw std::runtime_error("a definition holds a control character that a package can't carry");
    return text.replace('\r', "&#13;");  // a bare carriage return would be read as a line feed
}

std::vector<Design> designsFromXml(const QByteArray& text) {
    QXmlStreamReader xml(text);
    goToRoot(xml, text);
    if (xml.name() != rootName) throw NotAPackage();
    const bool breaksAreExact = xml.attributes().hasAttribute(exactBreaks);
    std::vector<Design> designs;
    for (int records = 1, fields = 0; xml.readNextStartElement(); ++records) {
        const QString name = xml.name().toString();
        const TDualList record = readRecord(xml, breaksAreExact);
        if ((fields += record.Count()) > mostFieldsInAll || records > mostRecords) refuseTooLarge(xml);
        if (name == formName) {
            designs.emplace_back().object = record;
        } else if (designs.empty()) {
            xml.raiseError(name);  // a row without a definition in front of it
        } else {
            addRecord(designs.back(), name, record);
        }
    }
    check(xml);
    return designs;
}

QByteArray recordsetToXml(const std::vector<TDualList>& rows) {
    const QString rowset = QStringLiteral("urn:schemas-microsoft-com:rowset"), schema = QStringLiteral("#RowsetSchema");
    QByteArray text;
    QXmlStreamWriter xml(&text);
    xml.setAutoFormatting(true);
    xml.writeNamespace(rowset, "rs");
    xml.writeNamespace(schema, "z");
    xml.writeStartElement("xml");
    xml.writeStartElement(rowset, "data");
    for (const TDualList& row : rows) {
        xml.writeEmptyElement(schema, "row");
        for (const TDualItem& item : row) xml.writeAttribute(item.Name, item.Value);
    }
    xml.writeEndDocument();
    return text;
}

std::vector<TDualList> recordsetFromXml(const QByteArray& text) {
    QXmlStreamReader xml(text);
    goToRoot(xml, text);
    std::vector<TDualList> rows;
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != u"row") continue;
        TDualList& row = rows.emplace_back();
        for (const QXmlStreamAttribute& column : xml.attributes())
            row.AddItem(column.name().toString(), column.value().toString());
        if (row.ByName(u"ReferenceName").trimmed().isEmpty()) xml.raiseError(QStringLiteral("ReferenceName"));
        if (std::ssize(rows) > mostRecords || row.Count() > mostFields) refuseTooLarge(xml);
    }
    check(xml);
    return rows;
}
