/*
 * Turns parsed form sources into rows of Objects, ObjectRows, MenuDesign, ObjectDoc and Captions.
 * The constructor loads the shared columns and the option names, then write() takes one form at a
 * time. Its order matters: writeObject sets the id, a macro and the known table columns that the
 * later steps use, and posting rules are checked against the fields gathered before them. Names of
 * forms and references to forms pile up over the calls, so missingForms() gives its full answer
 * only after the last form.
 */
#include "FormWriter.h"

#include "sqlserver/Server.h"

#include <QFileInfo>
#include <QRegularExpression>

namespace {

// Words behind a field's name. One word may set two columns.
struct FieldWord {
    const char* word;
    const char* column;
    const char* value;
};
constexpr FieldWord fieldWords[] = {
    {"text", "RowType", "EtText"},      {"text", "Alignment", "taright"},        {"number", "RowType", "EtNumber"},
    {"amount", "RowType", "EtCurency"}, {"date", "RowType", "EtDate"},           {"time", "RowType", "EtTime"},
    {"tick", "RowType", "EtBoolean"},   {"tick", "Model", "EmCheckbox"},         {"required", "IsNull1", "0"},
    {"readonly", "ReadOnly", "1"},      {"calculated", "Frame", "fkCalculated"}, {"sum", "Footer", "fkSum"},
    {"hidden", "RowVisible", "0"},      {"hidden", "PrintVisible", "0"},         {"noprint", "PrintVisible", "0"},
    {"sorted", "Orderbys", "1"},        {"equal", "Mahiat", "maSearch"},         {"range", "Mahiat", "maSearchUD"},
};

// Where the fields of a section stand and what they are without a word.
struct SectionRow {
    const char* name;
    const char* className;
    const char* rowTops;
    const char* words;
};
// write() goes through the sections in this order, so it also decides how ObjectRowID is counted.
// The words of a section are applied before those of a line. Being "calculated", filter fields
// need no column in the form's table.
constexpr SectionRow sections[] = {
    {"top", "MainRow", "1", ""},
    {"bottom", "MainRow", "2", ""},
    {"kept", "MainRow", "0", "hidden"},
    {"grid", "Row", "0", ""},
    {"filter", "Row", "0", "hidden calculated"},
    {"group", "Group", "0", ""},
};
// Lower limit for the width of a header field whose line gives none.
constexpr int narrowestControl = 150;

// Values in brackets that are no options.
const QStringList placeholders{
    QStringLiteral("Date"),         QStringLiteral("DateEmrooz"),  QStringLiteral("DateFarda"),
    QStringLiteral("DatePasFarda"), QStringLiteral("Date7rooz"),   QStringLiteral("DateDirooz"),
    QStringLiteral("DateHadaf"),    QStringLiteral("DateFrom"),    QStringLiteral("DateTo"),
    QStringLiteral("SanadDate"),    QStringLiteral("SelectDate"),  QStringLiteral("Time"),
    QStringLiteral("ActiveYear"),   QStringLiteral("ActiveMonth"), QStringLiteral("ActiveDay"),
    QStringLiteral("ActiveDate"),   QStringLiteral("UserID"),      QStringLiteral("UserName"),
    QStringLiteral("ParentCode")};

// Goes through the whole table, since stopping at the first match would give "hidden" its
// RowVisible but not its PrintVisible. An unknown word changes nothing, so words from a file have
// to pass isFieldWord first.
void applyWord(const QString& word, ColumnValues& values) {
    for (const FieldWord& row : fieldWords) {
        if (word == QLatin1String(row.word)) values[QLatin1String(row.column)] = QLatin1String(row.value);
    }
}

bool isFieldWord(const QString& word) {
    return std::any_of(std::begin(fieldWords), std::end(fieldWords),
                       [&](const FieldWord& row) { return word == QLatin1String(row.word); });
}

// Cuts what stands behind a mark off the line.
QString cutBehind(QString& line, const QString& mark) {
    // Cuts at the first mark, so a second one stays in the part that is returned. A missing mark
    // and nothing behind the mark both give an empty string.
    const qsizetype position = line.indexOf(mark);
    if (position < 0) return {};
    const QString behind = line.mid(position + mark.size()).trimmed();
    line.truncate(position);
    return behind;
}

// "Step#P1;P2;P3#", one after the other. A parameter may have several lines, but neither "#" nor ";".
void checkScript(const QString& event, const QString& script, const Place& place) {
    if (!event.startsWith(QLatin1String("Functions"))) return;
    // \G ties each step to the end of the one before, so matching stops at the first bad step. In
    // "Save#a;b;c#Load#a;b#" the end stays at 11 of 20 characters, and the message quotes
    // "Load#a;b#". An empty script passes.
    static const QRegularExpression step(QStringLiteral(R"(\G\s*\w+#[^#;]*;[^#;]*;[^#;]*#\s*)"));
    qsizetype end = 0;
    for (auto steps = step.globalMatch(script); steps.hasNext();) end = steps.next().capturedEnd();
    if (end < script.size())
        throw SourceError(place, QStringLiteral("a step should read \"Name#P1;P2;P3#\", not \"%1\"")
                                     .arg(script.mid(end).section(QLatin1Char('\n'), 0, 0)));
}

// Three parts are required, but a part may be empty: "| Name |" gives an empty first and last
// caption.
QStringList captionsOf(const QString& text, const Place& place) {
    QStringList captions = text.split(QLatin1Char('|'));
    if (captions.size() != 3) throw SourceError(place, QStringLiteral("captions are Persian | English | Arabic"));
    for (QString& caption : captions) caption = caption.trimmed();
    return captions;
}

}  // namespace

// What the steps of one write() share. The source is held by reference and must outlive it.
struct FormWriter::Current {
    const FormSource& source;
    Macros macros;
    QString name;
    int id = 0;
    // Counted over all sections, and over menu and keys together, because ids are made from them.
    // In form 12 the third field gets 12003 and the third menu entry 1203, which leaves room for
    // 999 fields and 99 entries before the numbers of form 13 begin.
    int rows = 0, menus = 0;
    std::set<QString, CaseInsensitiveLess> headerColumns{}, gridColumns{};  // of the tables behind it; empty: not checked
    // Filled by fieldOf and read by writePosting, which tells fields of the header and of the grid
    // apart.
    std::set<QString, CaseInsensitiveLess> headerFields{}, gridFields{};
};

FormWriter::FormWriter(sqlserver::Connection& main, sqlserver::Connection& company, const QString& sharedColumns)
    : m_main(main),
      m_company(company),
      m_objects(main, QStringLiteral("Objects"), {sharedColumns, 0}),
      m_rows(main, QStringLiteral("ObjectRows"), {sharedColumns, 0}),
      m_menu(main, QStringLiteral("MenuDesign"), {sharedColumns, 0}),
      m_posting(main, QStringLiteral("ObjectDoc"), {sharedColumns, 0}),
      m_captions(main, QStringLiteral("Captions"), {sharedColumns, 0}) {
    for (const SourceTable& table : readRows(sharedColumns)) {
        for (const SourceRow& row : table.rows) {
            // value() gives an empty string for an index outside the list, so a row without a Type
            // ends up in the error below.
            const auto cell = [&](const char* column) { return row.cells.value(table.column(QLatin1String(column))); };
            if (!isFieldWord(cell("Type")))
                throw SourceError(row.place, QStringLiteral("there is no type \"%1\"").arg(cell("Type")));
            ColumnValues& values = m_shared[cell("Name")];
            // Set before the type is applied, because "text" replaces it with taright.
            values[QStringLiteral("Alignment")] = QStringLiteral("tacenter");
            applyWord(cell("Type"), values);
            values[QStringLiteral("RowWidth")] = cell("Width");
            values[QStringLiteral("RowCaption")] = cell("Persian");
            values[QStringLiteral("RowCaption2")] = cell("English");
            values[QStringLiteral("RowCaption3")] = cell("Arabic");
        }
    }
    const auto options = company.select(QStringLiteral("SELECT DicName FROM Dictionary WHERE DicName <> ''"));
    for (int row = 0; row < options.rowCount(); ++row) m_options.insert(options.text(row, 0));
}

void FormWriter::write(const FormSource& form) {
    Current current{form, Macros(form.values), {}};
    writeObject(current);
    for (const SectionRow& section : sections) {
        const auto lines = form.fields.find(QLatin1String(section.name));
        if (lines != form.fields.end()) writeFields(current, lines->first, lines->second);
    }
    // Both lists start at parent 0 and differ in their MenuType, 1 for the menu and 0 for the
    // keys.
    writeMenu(current, form.menu, 1, 0);
    writeMenu(current, form.keys, 0, 0);
    int number = 0;
    for (const PostingLine& posting : form.posting) writePosting(current, posting, ++number);
}

// A form may refer to one that is written later, so references are only collected while writing
// and compared here.
QStringList FormWriter::missingForms() const {
    QStringList missing;
    for (const QString& name : m_wanted) {
        if (m_forms.count(name) == 0) missing << name;
    }
    return missing;
}

void FormWriter::writeObject(Current& current) {
    const auto& settings = current.source.settings;
    const auto plain = [&](const char* name) {
        const auto setting = settings.find(QLatin1String(name));
        return setting == settings.end() ? QString() : setting->second.text;
    };
    const auto kind = [&](const char* name) { return plain(name).isEmpty() ? QStringLiteral("0") : plain(name); };
    // Has to be set before the settings are expanded below, as they may use it. A form with SType
    // 3 and neither of the others gets "(SType=3) And (AType=0) And (VType=0)".
    current.macros.set(
        QStringLiteral("K"),
        QStringLiteral("(SType=%1) And (AType=%2) And (VType=%3)").arg(kind("SType"), kind("AType"), kind("VType")));
    // toInt() gives 0 for a missing or unreadable number, so the check below catches these
    // together with zero and negative ids.
    current.id = plain("ObjectID").toInt();
    current.name = plain("Name");
    if (current.id <= 0 || current.name.isEmpty())
        throw SourceError(current.source.place, QStringLiteral("[form] needs an ObjectID and a Name"));
    if (QFileInfo(current.source.place.file).completeBaseName() != current.name)
        throw SourceError(settings.at(QStringLiteral("Name")).place, QStringLiteral("the file should have the form's name"));
    // Also registers the form for missingForms(), which takes it off the wanted ones.
    if (!m_forms.insert(current.name).second)
        throw SourceError(current.source.place, QStringLiteral("another form is named %1, too").arg(current.name));

    // Defaults only: a setting of the same name replaces them in the loop.
    ColumnValues values{{QStringLiteral("Model"), QStringLiteral("1")},
                        {QStringLiteral("RowHeight"), QStringLiteral("28")}};
    for (const auto& [column, value] : settings) {
        if (column == QLatin1String("Caption")) {
            const QStringList captions = captionsOf(value.text, value.place);
            writeCaptions(QStringLiteral("Objects"), current.id, captions, value.place);
            // The row itself keeps the first caption, while all three go to Captions under the
            // form's id.
            values[column] = captions.first();
        } else {
            applySetting(m_objects, column, value, current.macros, values);
        }
        static const QStringList formColumns{
            QStringLiteral("FFrosh"),       QStringLiteral("FKharid"),      QStringLiteral("FCP"),
            QStringLiteral("FCD"),          QStringLiteral("FNP"),          QStringLiteral("FND"),
            QStringLiteral("FKala"),        QStringLiteral("FHesab"),       QStringLiteral("SanadName"),
            QStringLiteral("AsnadDName"),   QStringLiteral("AsnadPName"),   QStringLiteral("PrintName"),
            QStringLiteral("PortraitName"), QStringLiteral("LandscapeName")};
        // Only the part before the first comma is the name of a form: "Invoice,2" asks for
        // Invoice.
        if (formColumns.contains(column) && !values[column].isEmpty())
            m_wanted.insert(values[column].section(QLatin1Char(','), 0, 0));
    }
    // Written before the lookups below, which may add empty entries for Type and Source to the
    // values.
    m_objects.write(values, settings.at(QStringLiteral("Name")).place);

    // Documents and data entry store their fields, so each needs its column. Lists also show what their steps work out.
    const int type = values[QStringLiteral("Type")].toInt(), source = values[QStringLiteral("Source")].toInt();
    // A form without a Type reads as 0 here and is checked as well. For other types both sets stay
    // empty, which switches the check in fieldOf off.
    if (type != 11 && type != 0) return;
    const auto columns = [&](const QString& setting) {
        const auto table = settings.find(setting);
        return table == settings.end() ? std::set<QString, CaseInsensitiveLess>()
                                       : columnsOf(values[setting], source, table->second.place);
    };
    // Grid fields are checked against DataSet, header fields against BaseTable. A setting that is
    // not there leaves its set empty.
    current.gridColumns = columns(QStringLiteral("DataSet"));
    current.headerColumns = columns(QStringLiteral("BaseTable"));
}

void FormWriter::writeFields(Current& current, const QString& section, const std::vector<SourceLine>& lines) {
    int order = 0;
    for (const SourceLine& line : lines) {
        ColumnValues values = fieldOf(current, section, line);
        // The id runs on through the sections while OrderRow starts again in each. If "top" of
        // form 12 has five fields, the first one in "bottom" gets ObjectRowID 12006 and OrderRow
        // 1.
        values[QStringLiteral("ObjectRowID")] = QString::number(current.id * 1000 + ++current.rows);
        values[QStringLiteral("ObjectID")] = QString::number(current.id);
        values[QStringLiteral("OrderRow")] = QString::number(++order);
        m_rows.write(values, line.place);
    }
}

// Builds the values in layers, each replacing what the one before has set: shared column,
// captions, words of the section, words of the line, nested settings.
ColumnValues FormWriter::fieldOf(Current& current, const QString& section, const SourceLine& line) {
    const SectionRow& place = *std::find_if(std::begin(sections), std::end(sections),
                                            [&](const SectionRow& row) { return section == QLatin1String(row.name); });
    const bool header = QLatin1String(place.className) == QLatin1String("MainRow");

    QString text = line.text;
    // The captions go first because they may contain spaces and would otherwise be split into
    // words. At least one word must be left for takeFirst().
    const QString caption = cutBehind(text, QStringLiteral(" : "));
    QStringList words = text.split(QLatin1Char(' '), Qt::SkipEmptyParts);
    const QString name = words.takeFirst();

    const auto shared = m_shared.find(name);
    ColumnValues values;
    // Without a shared column, a field may lack captions only if its own line says "hidden" or it
    // stands in "kept". A filter field is hidden by its section, but still needs them.
    if (shared != m_shared.end())
        values = shared->second;
    else if (caption.isEmpty() && !words.contains(QStringLiteral("hidden")) && section != QLatin1String("kept"))
        throw SourceError(line.place,
                          QStringLiteral("%1 is no shared column (shared/columns.rows), so it needs captions: "
                                         "%1 : Persian | English | Arabic")
                              .arg(name));
    values[QStringLiteral("FieldName")] = values[QStringLiteral("RowName")] = name;
    values[QStringLiteral("ClassName")] = QLatin1String(place.className);
    values[QStringLiteral("RowTops")] = QLatin1String(place.rowTops);
    if (!caption.isEmpty()) {
        const QStringList captions = captionsOf(caption, line.place);
        values[QStringLiteral("RowCaption")] = captions[0];
        values[QStringLiteral("RowCaption2")] = captions[1];
        values[QStringLiteral("RowCaption3")] = captions[2];
    }

    for (const QString& word : QString::fromLatin1(place.words).split(QLatin1Char(' '), Qt::SkipEmptyParts))
        applyWord(word, values);
    bool ownWidth = false;
    for (const QString& word : std::as_const(words)) {
        bool isWidth = false;
        // Any whole number among the words is the width, wherever it stands.
        word.toInt(&isWidth);
        if (isWidth) {
            values[QStringLiteral("RowWidth")] = word;
            ownWidth = true;
        } else if (word == QLatin1String("focus")) {
            values[header ? QStringLiteral("SetFocusItem") : QStringLiteral("SetFocusGrid")] = QStringLiteral("1");
        } else if (word.startsWith(QLatin1Char('='))) {
            // The "=" is dropped here, but the brackets below stay in TitleName. Words are split
            // at spaces, so a value with a space has to come as a nested setting.
            values[QStringLiteral("DefaultRow")] = word.mid(1);
        } else if (word.startsWith(QLatin1Char('['))) {
            values[QStringLiteral("TitleName")] = word;
        } else if (isFieldWord(word)) {
            applyWord(word, values);
        } else {
            throw SourceError(line.place, QStringLiteral("\"%1\" is no word for a field").arg(word));
        }
    }
    // A shared width of 80, or none, becomes 150 in the header, while a grid field keeps its own.
    // A line that says 80 itself keeps 80, and a nested RowWidth is applied later and not raised
    // either.
    if (header && !ownWidth)
        values[QStringLiteral("RowWidth")] =
            QString::number(std::max(narrowestControl, values[QStringLiteral("RowWidth")].toInt()));

    // Has to be set anew for each field before its nested settings are expanded. A header field
    // Total gives "Master.Total", the same field in the grid just "Total".
    current.macros.set(QStringLiteral("this"), header ? QStringLiteral("Master.") + name : name);
    applySettings(m_rows, line.children, current.macros, values);
    // Checked after the nested settings, since these may have replaced both values.
    checkOptions(values[QStringLiteral("DefaultRow")], line.place);
    checkOptions(values[QStringLiteral("TitleName")], line.place);

    const auto& columns = header ? current.headerColumns : current.gridColumns;
    // "Calculated" counts from wherever it came: the section, a word, the shared column or a
    // nested setting.
    if (values[QStringLiteral("Frame")] != QLatin1String("fkCalculated") && !columns.empty() &&
        columns.count(name) == 0)
        throw SourceError(line.place, QStringLiteral("the form's table has no column %1; is it calculated?").arg(name));
    (header ? current.headerFields : current.gridFields).insert(name);
    return values;
}

// Calls itself for nested entries and hands down the code of the entry above as their parent.
// MenuOrder starts again at 1 in each list.
void FormWriter::writeMenu(Current& current, const std::vector<SourceLine>& lines, int menuType, int parent) {
    int order = 0;
    for (const SourceLine& line : lines) {
        // Takes "F5" as well as "Ctrl+Shift+S". The key must begin with a capital letter, which
        // keeps a mistyped lowercase word from passing as a shortcut.
        static const QRegularExpression shortCut(QStringLiteral(R"(^((Ctrl|Shift|Alt)\+)*[A-Z][A-Za-z0-9]*$)"));
        QString text = line.text;
        // The event stands behind the captions, so it is cut first. The other way round, the
        // captions would swallow it.
        const QString event = cutBehind(text, QStringLiteral(" -> "));
        const QString caption = cutBehind(text, QStringLiteral(" : "));
        ColumnValues values{{QStringLiteral("ObjectID"), QString::number(current.id)},
                            {QStringLiteral("MenuType"), QString::number(menuType)},
                            {QStringLiteral("ParentCode"), QString::number(parent)},
                            {QStringLiteral("MenuOrder"), QString::number(++order)}};
        // The counter moves on even if the line brings its own number, so giving an entry a fixed
        // code does not shift the computed codes of those after it.
        int code = current.id * 100 + ++current.menus;

        for (const QString& word : text.split(QLatin1Char(' '), Qt::SkipEmptyParts)) {
            bool isNumber = false;
            const int number = word.toInt(&isNumber);
            if (isNumber) {
                code = number;
            } else if (word == QLatin1String("-") || word.startsWith(QLatin1Char('['))) {
                // A separator or a value in brackets goes into the row as it is and gets no entry
                // in Captions.
                values[QStringLiteral("MenuCaption")] = word;
            } else if (word == QLatin1String("button")) {
                values[QStringLiteral("MenuShakhes")] = QStringLiteral("1");
            } else if (word.startsWith(QLatin1String("tile="))) {
                values[QStringLiteral("Thumbnail")] = QStringLiteral("1");
                values[QStringLiteral("ThumbnailImage")] = word.mid(5);
            } else if (shortCut.match(word).hasMatch()) {
                values[QStringLiteral("ShortCut")] = word;
            } else {
                throw SourceError(line.place, QStringLiteral("\"%1\" is no word for a menu entry").arg(word));
            }
        }
        values[QStringLiteral("MenuCode")] = QString::number(code);
        if (!caption.isEmpty()) {
            const QStringList captions = captionsOf(caption, line.place);
            if (captions.join(QString()).contains(QLatin1Char('-')))
                throw SourceError(line.place,
                                  QStringLiteral("a menu shows only what stands behind the \"-\" of a caption"));
            values[QStringLiteral("MenuCaption")] = captions.first();
            writeCaptions(QStringLiteral("MenuDesign"), code, captions, line.place);
        }
        // Nested settings are applied further down, so a MenuCaption among them does not satisfy
        // this check.
        if (values[QStringLiteral("MenuCaption")].isEmpty())
            throw SourceError(line.place, QStringLiteral("this entry has no caption"));

        std::vector<SourceLine> settings, entries;
        for (const SourceLine& child : line.children) {
            // Nested lines that read as "Column = value" belong to this entry, the others are
            // entries below it.
            QString name, value;
            (splitSetting(child.text, name, value) ? settings : entries).push_back(child);
        }
        // The event goes in before the nested settings, so these can replace or add to what it
        // sets. It is passed without children, or applySetting would take the nested lines for its
        // first parameter.
        if (!event.isEmpty())
            applySetting(m_menu, QStringLiteral("MenuEvent"), {line.place, event, {}}, current.macros, values);
        applySettings(m_menu, settings, current.macros, values);
        m_menu.write(values, line.place);
        // The code is final only here, as a number in the line may have replaced the computed one.
        writeMenu(current, entries, menuType, code);
    }
}

void FormWriter::writePosting(Current& current, const PostingLine& posting, int number) {
    const SourceLine& line = posting.line;
    QString text = line.text;
    const QString note = cutBehind(text, QStringLiteral(" : "));
    const QStringList words = text.split(QLatin1Char(' '), Qt::SkipEmptyParts);
    // value() copes with an empty line, and the size is tested before words[0] is read.
    const bool debit = words.value(0) == QLatin1String("debit");
    if (words.size() != 3 || (!debit && words[0] != QLatin1String("credit")) || note.isEmpty())
        throw SourceError(line.place, QStringLiteral("should read \"debit ACCOUNT AMOUNT : description\", or credit"));

    // A debit for each row gives RowToSanad, "BedRow" and an amount in Bedehkar. A credit over the
    // sum gives SumToSanad, "Bes" and an amount in Bestankar.
    ColumnValues values{
        {QStringLiteral("ObjectDocId"), QString::number(current.id * 100 + number)},
        {QStringLiteral("ObjectID"), QString::number(current.id)},
        {QStringLiteral("ObjectDocPro"), posting.eachRow ? QStringLiteral("RowToSanad") : QStringLiteral("SumToSanad")},
        {QStringLiteral("ObjectDocDetail"), (debit ? QStringLiteral("Bed") : QStringLiteral("Bes")) +
                                                (posting.eachRow ? QStringLiteral("Row") : QString())},
        {QStringLiteral("SubjectCode"), words[1]},
        {debit ? QStringLiteral("Bedehkar") : QStringLiteral("Bestankar"), words[2]},
        {QStringLiteral("DocNote"), note}};
    applySettings(m_posting, line.children, current.macros, values);
    checkOptions(words[1], line.place);

    // Fields that the rule reads must exist, or the voucher would lack an account or an amount without a word.
    static const QRegularExpression field(QStringLiteral(R"((?:^|\[|\+)(Master\.)?([A-Za-z]\w*)(?=\]|\+|$))"));
    for (const QString& read : {words[1], words[2], note}) {
        // Its name has been looked up by checkOptions above and need not be a field of the form.
        if (read.startsWith(QLatin1Char('[')) && read == words[1]) continue;  // an option
        for (auto found = field.globalMatch(read); found.hasNext();) {
            const auto match = found.next();
            // Relies on write() having been through all sections, as a field not yet inserted
            // would be refused.
            const auto& fields = match.capturedLength(1) > 0 ? current.headerFields : current.gridFields;
            if (fields.count(match.captured(2)) == 0)
                throw SourceError(
                    line.place, QStringLiteral("the form has no field %1%2").arg(match.captured(1), match.captured(2)));
        }
    }
    m_posting.write(values, line.place);
}

void FormWriter::applySettings(const TableWriter& table, const std::vector<SourceLine>& lines, const Macros& macros,
                               ColumnValues& values) {
    for (const SourceLine& line : lines) {
        QString name, value;
        // Unlike in a menu, a nested line that is no setting is an error here.
        if (!splitSetting(line.text, name, value))
            throw SourceError(line.place, QStringLiteral("should read \"Column = value\""));
        applySetting(table, name, {line.place, value, line.children}, macros, values);
    }
}

// Handles two kinds of column. A plain one takes its text together with the nested lines, an event
// is split into a name and parameters in columns of their own.
void FormWriter::applySetting(const TableWriter& table, const QString& column, const SourceLine& value,
                              const Macros& macros, ColumnValues& values) {
    if (!table.isEvent(column)) {
        QStringList lines = value.childTexts();
        // An empty text is left out if nested lines follow, so the value begins with the first of
        // them. With neither, one empty line remains and the column is set to an empty value.
        if (!value.text.isEmpty() || lines.isEmpty()) lines.prepend(value.text);
        values[column] = macros.expandAll(lines, value.place);
        return;
    }
    // "ShowObject; Invoice; 5" for MenuEvent sets MenuEvent to ShowObject, MenuEventP1 to Invoice
    // and MenuEventP2 to 5. Only a semicolon with a space behind it separates, so the ones in
    // "Step#a;b;c#" stay within their parameter.
    const QStringList parts = value.text.split(QStringLiteral("; "));
    // Nested lines become the first parameter, so they cannot be combined with parameters in the
    // line itself.
    if (parts.size() > 4 || (parts.size() > 1 && !value.children.empty()))
        throw SourceError(value.place, QStringLiteral("an event has a name and at most three parameters"));
    values[column] = parts.first();
    for (int i = 1; i < parts.size(); ++i)
        values[QStringLiteral("%1P%2").arg(column).arg(i)] = macros.expandAll({parts[i].trimmed()}, value.place);
    const QString firstParameter = column + QStringLiteral("P1");
    if (!value.children.empty()) values[firstParameter] = macros.expandAll(value.childTexts(), value.place);
    // Looks at the text with its macros expanded, as the steps may come from them. For an event
    // without parameters the lookup adds an empty P1, which passes.
    checkScript(parts.first(), values[firstParameter], value.place);
    if (parts.first() == QLatin1String("ShowObject")) m_wanted.insert(parts.value(1));
}

void FormWriter::writeCaptions(const QString& table, int key, const QStringList& captions, const Place& place) {
    // Table and key together tell whose captions these are, since ids of forms and codes of menu
    // entries may coincide. The three entries are there because captionsOf accepts no other
    // number.
    m_captions.write({{QStringLiteral("TableName"), table},
                      {QStringLiteral("RowKey"), QString::number(key)},
                      {QStringLiteral("Farsi"), captions[0]},
                      {QStringLiteral("English"), captions[1]},
                      {QStringLiteral("Arabic"), captions[2]}},
                     place);
}

void FormWriter::checkOptions(const QString& text, const Place& place) const {
    // Matches only letters, digits and underscores between the brackets, so "[Master.Total]" is
    // passed over because of its dot. Text without brackets passes.
    static const QRegularExpression option(QStringLiteral(R"(\[(\w+)\])"));
    for (auto found = option.globalMatch(text); found.hasNext();) {
        const QString name = found.next().captured(1);
        if (m_options.count(name) == 0 && !placeholders.contains(name))
            throw SourceError(place, QStringLiteral("there is no option %1").arg(name));
    }
}

std::set<QString, CaseInsensitiveLess> FormWriter::columnsOf(const QString& table, int source, const Place& place) {
    static const QList<int> companySources{0, 1, 2, 5};
    // The Source of the form decides which database is asked. A form without one comes here with 0
    // and so asks the company.
    sqlserver::Connection& connection = companySources.contains(source) ? m_company : m_main;
    std::set<QString, CaseInsensitiveLess> columns;
    try {
        const auto none =
            connection.select(QStringLiteral("SELECT * FROM %1 WHERE 1=2").arg(sqlserver::identifier(table)));
        for (int i = 0; i < none.columnCount(); ++i) columns.insert(none.column(i).name);
    } catch (const sqlserver::Error& error) {
        // Thrown again with the place of the setting, so that a mistyped table name is reported
        // where it was written.
        throw SourceError(place, error.message());
    }
    return columns;
}
