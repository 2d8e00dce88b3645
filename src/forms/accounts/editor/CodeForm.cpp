/*
 * Builds the lines on which one record of a coded table is entered, and tells afterwards what was
 * typed. The constructor lays out the lines from stored field definitions, or with a built-in code
 * and name if the definitions lack the code field. For an existing record, load fills the lines
 * and keeps a copy of them. After ask has shown the lines, piece gives the typed code and record
 * the values that differ from that copy; without load the copy is empty, so nothing is held back
 * as unchanged. All of them rely on m_code, which points to the code's line within m_lines.
 */
#include "forms/accounts/editor/CodeForm.h"

#include "actions/engines/codes/UsualUnit.h"
#include "catalog/Options.h"
#include "catalog/SourceQueries.h"
#include "dialogs/details/GetRow.h"
#include "formbuilder/layout/Captions.h"
#include "formbuilder/lookup/AccountDetail.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int longestCode = 10, longestName = 200;
constexpr QStringView usualUnit = u"عدد";
constexpr Phrase levelTitle{u"سطح", u"Level", u"المستوى"}, codeTitle{u"کد", u"Code", u"الرمز"},
    nameTitle{u"نام", u"Name", u"الاسم"};

// The prefix selects the set of fields: "Title" reads TitleFontName and an empty one FontName. An
// empty name or a size of 0 keeps what the font had.
void takeFont(FontSpec& font, const TZyQuery& field, const QString& prefix) {
    if (const QString name = field.text(QString(prefix + "FontName")).trimmed(); !name.isEmpty()) font.name = name;
    if (const int size = field.integer(QString(prefix + "FontSize")); size > 0) font.size = size;
    setFontStyle(font, field.text(QString(prefix + "FontStyle")));
}

QString startValue(const TZyColumn& line) {
    const QString preset = line.Default.trimmed();
    // Gives the year and leaves month and day blank: in the year 1403 the line starts with "1403/
    // /  ".
    if (line.ColumnType == EtDate && preset == u"Empty") return session().ActiveYear.trimmed() + "/  /  ";
    // No preset counts as today. Any other text on a date line falls through and is used as it
    // stands.
    if (line.ColumnType == EtDate && (preset.isEmpty() || preset == u"Date"))
        return DateToCalendarText(QDate::currentDate());
    if (line.ColumnType == EtTime && (preset.isEmpty() || preset == u"Time"))
        return QTime::currentTime().toString(u"HH:mm");
    // From here on the preset is the usual unit. Languages 1 and 4 get the option PVahed, or the
    // preset if that option is empty; the others get the line's own title.
    if (preset != usualUnit) return preset;
    const int language = session().CurrentLanguageId;
    if (language != 1 && language != 4) return line.Title;
    return optionText(u"PVahed").isEmpty() ? preset : optionText(u"PVahed");
}

// The choices are the lines of the default value, or the rows of a table: "shown field[,stored field]".
void fillChoices(TZyColumn& line) {
    if (line.Default.contains(u'\r') || line.Default.contains(u'\n')) {
        // std::exchange empties Default, so the list isn't taken for a start value later. A "\r\n"
        // turns into two breaks: "Box\r\nKilo" leaves an empty piece between the two, which the
        // next line removes.
        line.PickList = SplitText(std::exchange(line.Default, {}).replace(u'\r', u'\n'), u"\n");
        line.PickList.removeAll(QString());
        line.Default = usualUnitOf(line.PickList);
    }
    if (line.LookupTable.isEmpty() || line.LookupFiledName.isEmpty()) return;
    // One name serves as both first and last, so "Name" shows and stores the same field, while
    // "Name,Id" shows Name and stores Id.
    const QStringList fields = SplitText(line.LookupFiledName, u",");
    TZyQuery rows = GetSourceQuery(line.LookupSource);
    rows.ExecSQL(sql("Select * From %c Where %c Order By %c", line.LookupTable,
                     line.Extention.isEmpty() ? QStringLiteral("1=1") : line.Extention, line.LookupFiledName));
    // Choices from the default value are dropped here, since the table takes precedence.
    for (line.PickList.clear(); !rows.atEnd(); rows.next()) {
        line.PickList << rows.text(fields.first()).trimmed();
        // Has to grow in step with PickList: an entry's position links the shown text to its
        // stored value.
        if (line.ColumnType == EtNumber) line.IndexList << rows.text(fields.last()).trimmed();
    }
}

}  // namespace

CodeForm::CodeForm(const CodedTable& table, const FieldChoice& choice) : m_table(table), m_choice(choice) {
    m_lines.addColumn();  // the row-state column
    // Added without a field name, which is how load knows to pass over it.
    if (const QString level = table.levelCaption(choice.level); !level.isEmpty())
        m_lines.AddItem(levelTitle, {}, level, EtText).ReadOnly = true;

    TZyQuery fields = companyQuery();
    if (!choice.definitions.isEmpty())
        fields.ExecSQL(sql("Select * From %c Where ParentCode=%s And FormatType=0 Order By Sorting", choice.definitions,
                           groupWithFields(choice.definitions, table.name(), table.codeField(), choice.group)));
    const bool hasFields = fields.recordCount() > 0;
    // Without definitions the built-in code can be typed. If definitions exist but lack the code
    // field, it is read-only unless long codes are allowed.
    if (!hasFields || !fields.locate("FieldName", table.codeField())) {
        addCode().ReadOnly = hasFields && !choice.longCodes;
        addName();
    }
    for (int row = 1; row <= fields.recordCount(); ++row) {
        // Rows are set by number because locate may have moved the position.
        fields.setRecNo(row);
        const QString name = fields.text(u"FieldName").trimmed();
        // An empty list of shown fields means all of them. The code field is let in even when the
        // list omits it, because m_code would otherwise stay unset and the lines after the loop
        // use it.
        const bool isWanted =
            choice.shown.isEmpty() || choice.shown.contains(name) || sameName(name, table.codeField());
        if (isWanted) addDefined(fields);
    }
    // Overrides what a definition says about the code: it must be filled, and its length follows
    // the table's level. piece pads to this length.
    m_code->IsNull = false;
    m_code->MaxLength = choice.longCodes ? longestCode : table.width(choice.level);
    if (!choice.longCodes) m_code->OnSaveColumn = &TFrmGetRow::FixSize;
}

TZyColumn& CodeForm::addCode() {
    return *(m_code = &m_lines.AddItem(codeTitle, m_table.codeField(), {}, EtText));
}

void CodeForm::addName() {
    TZyColumn& name = m_lines.AddItem(nameTitle, m_table.nameField(), {}, EtText);
    name.MaxLength = longestName;
    name.IsNull = false;
    name.IsSetFocus = true;  // the code field has the next free code already
}

void CodeForm::addDefined(const TZyQuery& field) {
    const auto text = [&](QStringView column) { return field.text(column).trimmed(); };
    TZyColumn& line =
        m_lines.AddItem(detailTitle(field), text(u"FieldName"), {}, EditorTypeFromCaption(text(u"ColumnType")),
                        EditorModelFromCaption(text(u"ColumnModel")));
    line.MaxLength = field.integer(u"MaxLength");
    line.Default = text(u"DefaultRow");
    line.IsNull = field.boolean(u"IsNull1");
    line.ReadOnly = field.boolean(u"ReadOnly");
    line.Hiden = field.boolean(u"Visible");  // the stored field "Visible" means hidden
    line.setVisible(!line.Hiden);
    line.LookupSource = field.integer(u"LookupSource");
    line.LookupTable = text(u"LookupTable");
    line.LookupFiledName = text(u"LookupField");
    line.Extention = text(u"Mahiat");
    line.OnExit = {text(u"OnExit"), text(u"OnExitP1"), text(u"OnExitP2"), text(u"OnExitP3")};
    if (text(u"Alignment") == u"tacenter") line.Alignment = taCenter;
    takeFont(line.Font, field, {});
    takeFont(line.TitleFont, field, QStringLiteral("Title"));
    // Goes before startValue, because fillChoices may empty or replace the Default that startValue
    // reads.
    if (line.isCombo()) fillChoices(line);
    line.setValue(startValue(line));
    // A code field from the definitions takes the place of the built-in one.
    if (sameName(line.FieldName, m_table.codeField())) m_code = &line;
}

void CodeForm::load(const QString& code) {
    TZyQuery row = companyRecords(sql("Select * From %c Where %i=%s", m_table.name(), m_table.codeField(), code));
    for (int index = 0; index < m_lines.columnCount(); ++index) {
        TZyColumn& line = m_lines.column(index);
        if (line.FieldName.isEmpty()) continue;
        hideUngiven(line, row, line.FieldName);
        const QString value = row.text(line.FieldName).trimmed();
        // A true boolean is shown as a dash and a false one as empty text, the same marks as for
        // ticked rows.
        line.setValue(line.ColumnType != EtBoolean ? value : isTrue(value) ? QStringLiteral("-") : QString());
    }
    // Shows just the last piece of the code, the part that belongs to this level.
    if (!m_choice.longCodes) m_code->setValue(m_table.pieces(code, m_choice.level).last());
    // The code of an existing record is fixed. The demand for a value and the hook on saving, both
    // set up for new codes, are lifted as well.
    m_code->ReadOnly = m_code->IsNull = true;
    m_code->OnSaveColumn = {};
    // Comes last, when the lines have their loaded values. It needs m_loaded to be empty still,
    // since record leaves out whatever equals it; a form is therefore loaded once.
    m_loaded = record();
}

bool CodeForm::ask(const QString& heading, TFormMode mode) {
    return services().editRecord(heading, m_lines, mode);
}

QString CodeForm::piece() const {
    const QString typed = latinDigits(m_code->Value()).trimmed();
    // Pads with zeros on the left: at a length of 3, "7" becomes "007". Longer text isn't cut, and
    // long codes stay as typed.
    return m_choice.longCodes ? typed : typed.rightJustified(m_code->MaxLength, u'0');
}

TDualList CodeForm::record() const {
    TDualList record;
    for (const TDualItem& item : m_lines.ToDualList(true)) {
        const TDualItem* before = m_loaded.ItemByName(item.Name);
        // Both sides are trimmed, so added blanks don't count as a change. A line that the user
        // emptied does count and comes out with an empty value.
        if (!before || before->Value != item.Value.trimmed())
            put(record, item.Name, item.Value.trimmed(), item.FieldType);
    }
    return record;
}
