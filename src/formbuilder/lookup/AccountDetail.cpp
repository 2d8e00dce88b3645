// Detail panels of coded tables. Table names come from definitions; codes and names are always values.
#include "formbuilder/lookup/AccountDetail.h"

#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "formbuilder/layout/Captions.h"
#include "session/Markers.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "session/UserPath.h"
#include "toolkit/values/Texts.h"

#include <QFileInfo>

#include <cmath>

namespace {

// Leaves the query on the row it found, so callers read further fields from it straight away. The
// code column is named after the table: Subject has SubjectCode.
bool findCode(TZyQuery& query, const QString& table, const QString& code) {
    return query.ExecSQL(sql("Select * From %c Where %i=%s", table, table + QStringLiteral("Code"), code)) > 0;
}

// A line of the record grid is a column of its own, with a title and one value. The reference lets
// the caller refine its type or mask.
TZyColumn& addLine(GridTable& grid, const QString& title, const QString& value) {
    TZyColumn& column = grid.addColumn();
    column.Title = title;
    column.Font = column.TitleFont = FontSpec{.name = session().ProgramFontName, .size = 12, .bold = true};
    column.setValue(value);
    return column;
}

// "Name,Tel", "Name,Tel-12" or "12": which fields, and of which group when it isn't the parent's.
struct FieldChoice {
    QString group;
    QStringList names;  // empty: all

    FieldChoice(const QString& stored, const QString& parentCode) : group(parentCode) {
        const QString text = stored.trimmed();
        bool isNumber = false;
        text.toLongLong(&isNumber);
        // Tested first, since "12" would otherwise be taken for a field name. "Name,Tel-12" gives
        // the names Name and Tel with group 12; "Name" alone keeps the parent's group, and an
        // empty text means all fields of that group.
        if (isNumber) {
            group = text;
            return;
        }
        const QString list = text.section(u'-', 0, 0);
        if (text.contains(u'-')) group = text.section(u'-', 1);
        if (!list.isEmpty()) names = list.split(u',');
        for (QString& name : names) name = name.trimmed();
    }
    bool has(const QString& name) const { return names.isEmpty() || names.contains(name); }
};

struct DetailField {
    QString title, name, type;
};

std::vector<DetailField> detailFields(TZyQuery& query, const QString& table, const QString& group) {
    std::vector<DetailField> fields;
    const QString definitions = table + QStringLiteral("Detail");
    // FormatType 0 marks the fields shown beside the grid; the properties editor reads those with
    // 1. The group is resolved first, so a group without fields of its own uses those of one above
    // it.
    query.ExecSQL(sql("Select * From %c Where ParentCode=%s And FormatType=0 Order By Sorting", definitions,
                      groupWithFields(definitions, table, table + QStringLiteral("Code"), group)));
    for (; !query.atEnd(); query.next())
        fields.push_back({detailTitle(query), query.text(u"FieldName").trimmed(), query.text(u"ColumnType").trimmed()});
    return fields;
}

struct LevelRow {
    std::array<QString, 4> levels;
    QString balance;
};

// Takes the levels and balance from the view when parameter 3 names it and it has the code.
// Otherwise the coded table gives the levels and the balance stays empty. No value means that
// neither knows the code.
std::optional<LevelRow> readLevels(const TFormInfo& form, const QString& code) {
    const QString table = form.OnDetail.Param2.trimmed();
    TZyQuery query = companyQuery();
    // Reads Level0 to Level3 from whichever row the query stands on, so it serves the view and the
    // table alike.
    const auto levels = [&] {
        LevelRow row;
        for (int level = 0; level < 4; ++level)
            row.levels[size_t(level)] = query.text(QStringLiteral("Level") + QString::number(level)).trimmed();
        return row;
    };
    const QString view = form.OnDetail.Param3.trimmed();
    if (view.compare(QLatin1String("subjectmondeh"), Qt::CaseInsensitive) == 0 &&
        query.ExecSQL(sql("Select * From %c Where %i=%s", view, table + QStringLiteral("Code"), code)) > 0) {
        LevelRow row = levels();
        row.balance = query.text(u"Mondeh");
        return row;
    }
    if (!findCode(query, table, code)) return {};
    return levels();
}

// The sign moves into the suffix: in English -1500 ends in " Dr" and 1500 in " Cr", both with the
// amount unsigned, and zero ends in " --".
QString balanceText(const QString& balance) {
    const double value = CleanTextToReal(balance);
    return FormatRoundNumber(WithDecimals, std::abs(value)) + (value < 0   ? Phrase{u" بد", u" Dr", u" مدين"}.text()
                                                               : value > 0 ? Phrase{u" بس", u" Cr", u" دائن"}.text()
                                                                           : QStringLiteral(" --"));
}

}  // namespace

QString detailTitle(const TZyQuery& fields) {
    const int language = session().CurrentLanguageId;
    const QString own = QStringLiteral("FTitle") + QString::number(language);
    // Language 2 looks for FTitle2. The column may be absent from the table, so it is checked
    // before it is read; a blank title falls through to FTitle.
    if (language > 1 && fields.hasField(own) && !isSet(Marker::FirstLanguageCaptions)) {
        const QString title = fields.text(own).trimmed();
        if (!title.isEmpty()) return title;
    }
    return fields.text(u"FTitle").trimmed();
}

QString groupWithFields(const QString& definitions, const QString& table, const QString& codeField,
                        const QString& group) {
    TZyQuery groups = companyQuery();
    // Codes are built by prefix, so every group above is a beginning of this one, and the longest
    // is the nearest. For group 1203 with fields defined for 1 and 12, the answer is 12. The inner
    // Select keeps out parents that aren't codes of the table. Without a match the group comes
    // back unchanged.
    const bool has =
        groups.ExecSQL(sql("Select Top 1 ParentCode From %c Where FormatType=0 And %s Like ParentCode+'%%' "
                           "And ParentCode In (Select %i From %c) Order By Len(ParentCode) Desc",
                           definitions, group, codeField, table)) > 0;
    return has ? groups.text(0).trimmed() : group;
}

void hideUngiven(TZyColumn& line, const TZyQuery& card, const QString& field) {
    // The column's type in the query's result decides, not the value; lines of other types keep
    // their mask.
    if (card.rows().column(card.fieldIndex(field)).type == sqlserver::Type::Float) line.Editmask = u'?';
}

QString FillDetailGrid(const TFormInfo& form, const QString& code, GridTable& grid) {
    const QString table = form.OnDetail.Param2.trimmed();
    // Without a code or table the grid keeps what it shows. The later return, for a code that
    // isn't found or has no parent, leaves only the heading line.
    if (code.trimmed().isEmpty() || table.isEmpty()) return {};
    grid.clearColumns();
    addLine(grid, messageText(messages::title), messageText(messages::value));

    TZyQuery record = companyQuery();
    const QString parent = findCode(record, table, code) ? record.text(u"ParentCode").trimmed() : QString();
    if (parent.isEmpty()) return {};
    const QString nameField = table + QStringLiteral("Name");
    TZyQuery query = companyQuery();
    QString parentName;
    // Parent "0" is the top and gives a blank group line. A parent that has no row of its own is
    // shown by its code.
    if (parent != QLatin1String("0")) parentName = findCode(query, table, parent) ? query.text(nameField) : parent;
    addLine(grid, messageText(messages::group), parentName);

    const FieldChoice choice(form.OnDetail.Param3, parent);
    // Runs on the second query because record must stay on the code's row: the values are read
    // from it in the loop below.
    const std::vector<DetailField> fields = detailFields(query, table, choice.group);
    const QString codeField = table + QStringLiteral("Code");
    const bool showsCode = std::any_of(fields.begin(), fields.end(), [&](const DetailField& field) {
        return field.name.compare(codeField, Qt::CaseInsensitive) == 0;
    });
    // Code and name get lines of their own only where the group defines no field for the code.
    if (!showsCode) {
        const bool english = form.Alignment == QLatin1String("LeftToRight");
        addLine(grid, english ? QStringLiteral("Code") : QStringLiteral("كـــــد"), code);
        addLine(grid, english ? QStringLiteral("Comment") : QStringLiteral("شــــرح"), record.text(nameField));
    }
    QString picture;
    for (const DetailField& field : fields) {
        if (!choice.has(field.name)) continue;
        const QString value = record.text(field.name);
        const TVelmoraEditorType type = EditorTypeFromCaption(field.type);
        TZyColumn& line = addLine(grid, field.title, value);
        if (type == EtCurency) line.ColumnType = type;
        hideUngiven(line, record, field.name);
        // The line is already added, so an image field shows its path too. Only a file that exists
        // counts as the picture, and of several the last one wins.
        if (type != EtImage || value.trimmed().isEmpty()) continue;
        const QString file = userPath(value);
        if (QFileInfo::exists(file)) picture = file;
    }
    grid.refresh();
    return picture;
}

QString ShowSubjectLevels(const TFormInfo& form, const QString& code, GridTable& high, GridTable& low) {
    const QString table = form.OnDetail.Param2.trimmed();
    if (code.trimmed().isEmpty() || table.isEmpty()) return {};
    // Both grids are emptied before the look-up, so an unknown code doesn't leave the levels of
    // the previous one on show. Row 0 is the heading and row 1 the first, still blank, row.
    for (GridTable* grid : {&high, &low}) {
        grid->ClearAll();
        grid->setRowCount(2);
    }
    const std::optional<LevelRow> row = readLevels(form, code);
    if (!row) return {};

    TZyQuery names = companyQuery();
    QString levelCode;
    bool shown = false;
    for (int level = 0; level < 4; ++level) {
        const QString& part = row->levels[size_t(level)];
        // Skips an empty part as well as one of zeros, and adds neither to the code. Levels "11",
        // "02", "003" and "0000" give 11 and 1102 in the high grid and 1102003 in the low one.
        if (part.count(u'0') == part.size()) continue;  // codes may have letters
        levelCode += part;
        GridTable& grid = level < 2 ? high : low;
        // A blank row 1 is filled first; after that each level goes behind the last row.
        const int place = grid.GetByField(u"SubjectCode", 1).isEmpty() ? 1 : grid.rowCount();
        grid.setRowCount(place + 1);
        grid.SetByField(u"SubjectCode", place, levelCode);
        // A level that has no row in the table still shows its code, without a name.
        if (findCode(names, table, levelCode))
            grid.SetByField(u"SubjectName", place, names.text(table + QStringLiteral("Name")));
        shown = true;
    }
    for (GridTable* grid : {&high, &low}) {
        grid->RowMove(1);
        grid->refresh();
    }
    return shown ? balanceText(row->balance) : QString();
}

void EditSubjectProperties(const TFormInfo& form, GridTable& grid, const QString& subjectCode) {
    TZyQuery query = companyQuery();
    // The fields belong to the group, so the code's parent is passed on. An unknown code opens
    // nothing.
    if (findCode(query, QStringLiteral("Subject"), subjectCode))
        ShowDetailPropertiesEditor(form, grid, query.text(u"ParentCode"));
}

// Copies the current row's extra fields into a separate list, lets the user edit that, and writes
// them back only if the dialog is confirmed. Only fields defined for this very group count: groups
// above aren't searched, unlike in FillDetailGrid.
void ShowDetailPropertiesEditor(const TFormInfo& form, GridTable& grid, const QString& groupCode) {
    const QString table = form.OnDetail.Param2.trimmed();
    if (table.isEmpty()) return;
    TZyQuery fields = companyQuery();
    if (fields.ExecSQL(sql("Select * From %c Where ParentCode=%s And FormatType=1", table + QStringLiteral("Detail"),
                           groupCode)) == 0)
        return;

    TZyColumnList record;
    record.addColumn();  // the row's number, which isn't shown
    for (; !fields.atEnd(); fields.next()) {
        TZyColumn& column = record.addColumn();
        column.Title = detailTitle(fields);
        column.FieldName = fields.text(u"FieldName");
        column.ColumnType = EditorTypeFromCaption(fields.text(u"ColumnType"));
        column.ColumnModel = EditorModelFromCaption(fields.text(u"ColumnModel"));
        column.Language = LanguageFromCaption(fields.text(u"Languages"));
        if (!fields.text(u"OnButton").isEmpty())
            column.OnButton = {fields.text(u"OnButton"), fields.text(u"OnButtonP1"), fields.text(u"OnButtonP2"),
                               fields.text(u"OnButtonP3")};
        column.setValue(grid.GetByField(column.FieldName, grid.currentRow()));
    }
    if (!services().editRecord(Phrase{u"مشخصات حساب", u"Account details", u"بيانات الحساب"}, record, FmEditMode))
        return;
    // Starts at 1 because column 0 is the row's number and has no field to write to.
    for (int index = 1; index < record.columnCount(); ++index)
        grid.SetByField(record.column(index).FieldName, grid.currentRow(), record.column(index).Value());
    ShowAlert(Phrase{u"مشخصات حساب ثبت شد", u"The account details were saved", u"تم حفظ بيانات الحساب"});
}
