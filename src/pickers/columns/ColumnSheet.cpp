/*
 * Lays the settings of another grid's columns out as editable cells and writes back the ones that
 * were changed. settingRows describes each setting once, with its editor, limits, reader and
 * writer, and the constructor, problem() and apply() all work through it. Cells hold display text
 * made by cellText, and changedValue turns a cell back into a number only if its text differs from
 * what the column would show now. Call problem() and get an empty answer before apply(), which
 * checks no limits itself. The sheet keeps bare pointers, so the columns must outlive it.
 */
#include "pickers/columns/ColumnSheet.h"

#include "dialogs/DialogFrame.h"
#include "dialogs/DialogLook.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/look/Theme.h"
#include "toolkit/values/Texts.h"

#include <QKeyEvent>

namespace {

// Column 0 of the sheet is the row number and column 1 the title, so setting i stands in column
// firstSetting + i. The row limit affects the size hint, not how many rows there are.
constexpr int firstSetting = 2, mostRowsShown = 14;

// The stored number has blue in its highest byte and red in its lowest: yellow is 0xC0FFFF, with
// full red and green and less blue.
struct NamedColour {
    Phrase name;
    TColor stored;
};
// A name is both what the user picks and the key for finding the number again, so within one
// language no two names may be equal.
constexpr NamedColour colours[] = {
    {{u"بی‌رنگ", u"None", u"بلا لون"}, 0xFFFFFF},
    {{u"زرد", u"Yellow", u"أصفر"}, 0xC0FFFF},
    {{u"سبز", u"Green", u"أخضر"}, 0xC0FFC0},
    {{u"آبی", u"Blue", u"أزرق"}, 0xFFE0C0},
    {{u"قرمز", u"Red", u"أحمر"}, 0xC0C0FF},
    {{u"نارنجی", u"Orange", u"برتقالي"}, 0xA0D0FF},
    {{u"بنفش", u"Violet", u"بنفسجي"}, 0xFFC0E0},
    {{u"خاکستری", u"Grey", u"رمادي"}, 0xD0D0D0},
};
// Shown for a stored colour that has no entry above. It isn't in the pick list, and changedValue
// finds no number for it, so such a column keeps its colour.
constexpr Phrase ownColour{u"رنگ فرم", u"As designed", u"لون النموذج"};

// Every setting is a whole number; a tick is 0 or 1.
struct SettingRow {
    const char* name;
    Phrase title;
    TVelmoraEditorModel model;
    // Both ends are allowed. Limits apply to changed cells alone, see changedValue.
    int least, most;
    int (*read)(const TZyColumn&);
    void (*write)(TZyColumn&, int);
};
// clang-format off
constexpr SettingRow settingRows[] = {  // in the order of ColumnSetting
    {"Shown", {u"نمایش", u"Shown", u"ظاهر"}, EmCheckbox, 0, 1,
     [](const TZyColumn& c) { return int(c.Visible()); }, [](TZyColumn& c, int v) { c.setVisible(v); }},
    {"Width", {u"پهنا", u"Width", u"العرض"}, EmNone, 10, 2000,
     [](const TZyColumn& c) { return c.Width; }, [](TZyColumn& c, int v) { c.Width = v; }},
    {"Sort", {u"اولويت", u"Priority", u"الأولوية"}, EmNone, 0, 20,
     [](const TZyColumn& c) { return c.SortIndex; }, [](TZyColumn& c, int v) { c.SortIndex = v; }},
    {"FontSize", {u"قلم", u"Font size", u"الخط"}, EmNone, 8, 12,
     [](const TZyColumn& c) { return c.Font.size; }, [](TZyColumn& c, int v) { c.Font.size = v; }},
    {"TitleSize", {u"قلم عنوان", u"Title size", u"خط العنوان"}, EmNone, 8, 12,
     [](const TZyColumn& c) { return c.TitleFont.size; }, [](TZyColumn& c, int v) { c.TitleFont.size = v; }},
    {"Colour", {u"رنگ", u"Colour", u"اللون"}, EmComboBox, 0, 0xFFFFFF,
     [](const TZyColumn& c) { return c.Color; }, [](TZyColumn& c, int v) { c.Color = v; }},
    {"Printed", {u"چاپ", u"Printed", u"يطبع"}, EmCheckbox, 0, 1,
     [](const TZyColumn& c) { return int(c.PrintVisible); }, [](TZyColumn& c, int v) { c.PrintVisible = v; }},
    {"PrintWidth", {u"پهنای چاپ", u"Print width", u"عرض الطباعة"}, EmNone, 0, 2000,
     [](const TZyColumn& c) { return c.PrintWidth; }, [](TZyColumn& c, int v) { c.PrintWidth = v; }},
};
// clang-format on

QString cellText(const SettingRow& setting, int value) {
    // A tick is the text "-" and no tick is the empty text; changedValue relies on this and takes
    // any text as a tick.
    if (setting.model == EmCheckbox) return value ? QStringLiteral("-") : QString();
    if (setting.model == EmNone) return QString::number(value);
    for (const NamedColour& colour : colours)
        if (colour.stored == value) return colour.name;
    return ownColour;
}

// Nothing for a cell that says what the column has already: stored values stay, however odd they are.
std::optional<qint64> changedValue(const SettingRow& setting, const TZyColumn& column, const QString& cell) {
    // A stored font size of 14 lies outside 8 to 12, but its cell reads "14" as well, so it is
    // neither refused nor rewritten. Typing 13 over it gives 13, which problem() refuses.
    if (cell == cellText(setting, setting.read(column))) return {};
    if (setting.model == EmCheckbox) return !cell.isEmpty();
    // The result stays 64 bits wide so that problem() can compare a very long number with the
    // limits before apply() narrows it to int.
    if (setting.model == EmNone) return CleanTextToInt64(cell);
    for (const NamedColour& colour : colours)
        if (colour.name.text() == cell) return colour.stored;
    return {};
}

void addSetting(GridTable& table, const SettingRow& setting) {
    TZyColumn& column = table.addColumn();
    column.FieldName = column.DisplayName = QLatin1String(setting.name);
    column.Title = setting.title;
    column.ColumnModel = setting.model;
    // The editor decides the data type: plain cells are numbers, tick boxes are booleans, and the
    // colour list is text because its cells hold names.
    column.ColumnType = setting.model == EmNone ? EtNumber : setting.model == EmCheckbox ? EtBoolean : EtText;
    column.Alignment = taCenter;
    column.Width = setting.model == EmCheckbox ? 65 : setting.model == EmComboBox ? 110 : 85;
    column.MaxLength = 20;
    if (setting.model != EmComboBox) return;
    for (const NamedColour& colour : colours) column.PickList += colour.name;
}

}  // namespace

// The order of the settings given here is the order of the sheet's columns, and m_settings[i] is
// how every later step finds its way back from a cell to its setting.
ColumnSheet::ColumnSheet(QList<TZyColumn*> columns, QList<ColumnSetting> settings)
    : m_columns(std::move(columns)), m_settings(std::move(settings)) {
    GridTable& sheet = table();
    // Reuses a first column that the table may already have. Otherwise the title would land in
    // column 2 and every setting one place too far right.
    TZyColumn& number = sheet.columnCount() == 0 ? sheet.addColumn() : sheet.column(0);
    number.Title = Phrase{u"رديف", u"No.", u"رقم"};
    number.Width = 45;
    TZyColumn& title = sheet.addColumn();
    title.FieldName = title.DisplayName = QStringLiteral("Title");
    title.Title = Phrase{u"عنوان", u"Title", u"العنوان"};
    title.Width = 190;
    title.ReadOnly = true;
    title.Alignment = sessionDirection() == Qt::RightToLeft ? taRightJustify : taLeftJustify;
    // The enum value is the index into settingRows, so a new ColumnSetting needs its row at the
    // same position.
    for (const ColumnSetting setting : std::as_const(m_settings)) addSetting(sheet, settingRows[int(setting)]);
    sheet.columnsChanged();
    sheet.AdvOptions = DualColor;
    colourRows(sheet);

    // Row 0 holds the titles, so column n of the other grid is row n + 1 when counted from 0. Five
    // columns make 6 rows; none still makes 2, which leaves one empty row for the cursor.
    sheet.setRowCount(std::max(2, int(m_columns.size()) + 1));
    for (int row = 1; row <= m_columns.size(); ++row) {
        const TZyColumn& column = *m_columns[row - 1];
        // A column without a title is listed by its field name, or its row could not be told from
        // others.
        sheet.setCell(1, row, column.Title.trimmed().isEmpty() ? column.FieldName : column.Title);
        for (int i = 0; i < m_settings.size(); ++i) {
            const SettingRow& setting = settingRows[int(m_settings[i])];
            sheet.setCell(firstSetting + i, row, cellText(setting, setting.read(column)));
        }
    }
    sheet.placeCursor(firstSetting, 1);
    sheet.FirstShow = true;
    setDefaultRowHeight(Measure::row);
    setMinimumSize(sizeHint());
}

// Widths are added up: with Shown and Width as settings that is 20 + 45 + 190 + 65 + 85 = 405. The
// height counts at least 4 and at most 14 rows, so 30 columns ask for no more room than 14.
QSize ColumnSheet::sizeHint() const {
    int width = 20;
    for (int index = 0; index < table().columnCount(); ++index) width += table().column(index).Width;
    return {width, Measure::columnTitles + std::clamp(int(m_columns.size()), 4, mostRowsShown) * Measure::row + 4};
}

// One setting is changed down the columns, so Enter goes down.
bool ColumnSheet::gridKey(QKeyEvent& event) {
    if (!isEnter(event)) return TZyStringGrid::gridKey(event);
    // When the edit can't be finished the cursor stays in its cell, and the key still counts as
    // handled.
    if (!finishEdit()) return true;
    if (table().currentRow() + 1 < table().rowCount())
        table().setCurrentRow(table().currentRow() + 1);
    else if (afterLastRow)
        afterLastRow->setFocus(Qt::TabFocusReason);
    return true;
}

QString ColumnSheet::problem() {
    constexpr Phrase outside{u"ردیف %1، %2: عددی از %3 تا %4 بنویسید", u"Row %1, %2: enter a number from %3 to %4",
                             u"السطر %1، %2: اكتب رقما من %3 إلى %4"};
    // Text still in an open editor has to reach its cell first, because the loop reads cells only.
    finishEdit();
    for (int row = 1; row <= m_columns.size(); ++row)
        for (int i = 0; i < m_settings.size(); ++i) {
            const SettingRow& setting = settingRows[int(m_settings[i])];
            const auto value = changedValue(setting, *m_columns[row - 1], table().cell(firstSetting + i, row));
            if (!value || (*value >= setting.least && *value <= setting.most)) continue;
            // Stops at the first bad cell, row by row, and puts the cursor there so that the
            // message and the selection match.
            table().select(firstSetting + i, row);
            setFocus();
            return outside.text().arg(row).arg(setting.title.text()).arg(setting.least).arg(setting.most);
        }
    return {};
}

// Asks changedValue again instead of keeping a list of changes, so untouched cells write nothing.
// The narrowing to int loses nothing once problem() has passed, since the highest limit is
// 0xFFFFFF.
void ColumnSheet::apply() {
    for (int row = 1; row <= m_columns.size(); ++row)
        for (int i = 0; i < m_settings.size(); ++i) {
            const SettingRow& setting = settingRows[int(m_settings[i])];
            TZyColumn& column = *m_columns[row - 1];
            if (const auto value = changedValue(setting, column, table().cell(firstSetting + i, row)))
                setting.write(column, int(*value));
        }
}
