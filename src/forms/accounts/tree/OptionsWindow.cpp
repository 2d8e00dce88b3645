/*
 * Edits options as lines of a name and a value, one group at a time. Choosing a group runs
 * showNode, which first gathers what was typed into m_changed and then builds the lines anew
 * through addLine. m_lines describes the group on show, while m_changed holds the values that
 * differ from the stored ones, over all groups. Choices are shown in the user's language and
 * turned back into their codes by position. Loading the tree drops whatever wasn't saved.
 */
#include "forms/accounts/tree/OptionsWindow.h"

#include "forms/accounts/tree/CodeTree.h"
#include "forms/accounts/tree/OlderForms.h"
#include "forms/accounts/tree/TreeRecords.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/grids/ZyRStringGrid.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr int captionWidth = 340;
constexpr QSize usualSize(860, 560);
constexpr Phrase notAChoice{
    u"«%1» از انتخاب‌های «%2» نیست و ذخیره نمی‌شود. F2 فهرست آن‌ها را باز می‌کند.",
    u"\"%1\" isn't a choice of \"%2\" and isn't saved. F2 lists the choices.",
    u"«%1» ليس من خيارات «%2» ولن يحفظ. يفتح F2 قائمتها."};
constexpr Phrase saveChanges{u"تغییرات ذخیره شود؟", u"Save the changes?", u"هل تريد حفظ التغييرات؟"};

// Choices are stored in Persian alone.
constexpr Phrase usualChoices[] = {
    {u"بلی", u"Yes", u"نعم"},
    {u"خیر", u"No", u"لا"},
    {u"فعال", u"On", u"مفعل"},
    {u"غیرفعال", u"Off", u"معطل"},
    {u"خودکار", u"Automatic", u"تلقائي"},
    {u"با پرسش", u"Ask", u"بالسؤال"},
    {u"تک‌کاربره", u"Single user", u"مستخدم واحد"},
    {u"شبکه", u"Network", u"شبكة"},
    {u"هشدار", u"Warn", u"تنبيه"},
    {u"جلوگیری", u"Refuse", u"منع"},
    {u"مجاز", u"Allowed", u"مسموح"},
    {u"غیرمجاز", u"Not allowed", u"غير مسموح"},
    {u"اولین صادره از اولین وارده", u"First in, first out", u"الوارد أولا يصرف أولا"},
    {u"میانگین متحرک", u"Moving average", u"المتوسط المتحرك"},
    {u"آخرین خرید", u"Last purchase", u"آخر شراء"},
    {u"نوار", u"Ribbon", u"شريط"},
    {u"منوی ساده", u"Plain menu", u"قائمة بسيطة"},
    {u"داشبورد", u"Dashboard", u"لوحة المعلومات"},
    {u"خاکستری", u"Grey", u"رمادي"},
    {u"آبی", u"Blue", u"أزرق"},
    {u"قرمز", u"Red", u"أحمر"},
    {u"سبز", u"Green", u"أخضر"},
    {u"زرد", u"Yellow", u"أصفر"},
    {u"صورتی", u"Pink", u"وردي"},
    {u"فارسی", u"Persian", u"الفارسية"},
    {u"انگلیسی", u"English", u"الإنجليزية"},
    {u"عربی", u"Arabic", u"العربية"},
};

// A choice that isn't in the table above is shown as it is stored.
QString shownChoice(const QString& stored) {
    const auto known =
        std::ranges::find_if(usualChoices, [&](const Phrase& choice) { return sameWords(stored, choice.persian); });
    return known == std::end(usualChoices) ? stored : known->text();
}

}  // namespace

OptionsWindow::OptionsWindow(const TreeProfile& profile) : TreeWindow(profile) {
    m_record->setTitleWidth(captionWidth);
    resize(usualSize);
}

// The form gives no columns here, since showNode makes them for each group. The field names that
// TreeWindow::buildLayout would find aren't set either, so readNodes and showNode name the Dic
// columns themselves.
FormLayout OptionsWindow::buildLayout() {
    return {};
}

// A group is a row that some other row names as its parent. Options without children don't appear
// in the tree.
CodeNodes OptionsWindow::readNodes() const {
    TZyQuery groups = sourceQuery(FormInfo);
    groups.ExecSQL(sql("Select * From %c Where DicCode In (Select DicParent From %c) Order By DicCode",
                       FormInfo.TableName, FormInfo.TableName));
    CodeNodes nodes;
    for (; !groups.atEnd(); groups.next())
        nodes.push_back({groups.text(u"DicCode"), groups.text(u"DicParent"), optionCaption(groups)});
    return nodes;
}

void OptionsWindow::loadTree() {
    // Must come before the base call, which chooses a node and so gets to showNode and
    // changedOptions. With lines left over, the old values on show would be gathered as changes
    // again.
    m_lines.clear();
    m_changed.clear();
    TreeWindow::loadTree();
    if (m_lines.empty() && m_tree->nodes().size() > 1)
        m_tree->choose(m_tree->nodes()[1].key);  // the root has no options
}

// What is typed at once is the first option's, or that of the option whose code the window was opened with.
void OptionsWindow::shown() {
    TreeWindow::shown();
    TZyQuery option = sourceQuery(FormInfo);
    option.ExecSQL(sql("Select DicParent From %c Where DicCode=%n", FormInfo.TableName, Option1.toInt()));
    // Choosing the group has already filled m_lines through showNode. The added 1 skips the
    // header: the third option of a group has index 2 and stands in column 3.
    if (!option.atEnd() && m_tree->choose(option.text(0).trimmed()))
        m_record->table().placeCursor(1, 1 + int(std::ranges::find(m_lines, Option1, &Line::key) - m_lines.begin()));
    m_record->setFocus();
}

void OptionsWindow::showNode(const QString& key) {
    TZyQuery options = sourceQuery(FormInfo);
    // For the root, or a group without options, the lines of the former group stay on show and can
    // still be edited.
    if (key == u"0" ||
        options.ExecSQL(sql("Select * From %c Where %c Order By DicCode", FormInfo.TableName, settingsOf(key))) == 0)
        return;
    // Gathers the values of the group being left. It needs the old columns together with the old
    // m_lines, so it can't come after either is cleared.
    changedOptions();
    GridTable& grid = m_record->table();
    grid.clearColumns();
    m_lines.clear();
    // The grid is turned: its columns are the lines on the screen. Column 0 is the header, and the
    // option at m_lines[i] is column i + 1.
    TZyColumn& header = grid.addColumn();
    header.Title = Phrase{u"نام", u"Name", u"الاسم"};
    header.setValue(Phrase{u"مقدار", u"Value", u"القيمة"});
    for (; !options.atEnd(); options.next()) addLine(options);
    for (int index = 0; index < grid.columnCount(); ++index)
        grid.column(index).Alignment = isRightToLeft() ? taRightJustify : taLeftJustify;
    grid.columnsChanged();
    grid.placeCursor(1, 1);
}

void OptionsWindow::addLine(const TZyQuery& option) {
    Line& line = m_lines.emplace_back(option.text(u"DicCode"), option.text(u"DicValue").trimmed(), QStringList());
    TZyColumn& column = m_record->table().addColumn();
    column.Title = optionCaption(option);
    column.FieldName = column.DisplayName = option.text(u"DicName").trimmed();
    if (option.text(u"DicValue2").contains(u'='))
        TDmLocal::StrToLists(option.text(u"DicValue2"), column.PickList, line.codes);
    for (QString& choice : column.PickList) choice = shownChoice(choice.trimmed());
    if (!column.PickList.isEmpty()) {
        column.ColumnModel = EmComboBox;
        column.Style = true;  // takes its choices only, of which a value that a script has stored is one
        // A stored value outside the list is added to both lists, which must stay equally long:
        // the position in one finds the partner in the other.
        if (!line.codes.contains(line.stored)) {
            line.codes << line.stored;
            column.PickList << line.stored;
        }
    }
    // A change made earlier, before the user went to another group, goes before the stored value.
    const QString value = m_changed.value(line.key, line.stored);
    // An option without choices has no codes, so indexOf gives -1 and the value itself is shown.
    column.setValue(column.PickList.value(line.codes.indexOf(value), value));
}

QMap<QString, QString> OptionsWindow::changedOptions() {
    m_record->finishEdit();
    for (size_t index = 0; index < m_lines.size(); ++index) {
        const Line& line = m_lines[index];
        TZyColumn& column = m_record->table().column(int(index) + 1);
        const QString shown = column.Value().trimmed();
        // What isn't a choice is put back to the last good value and told to the user; the other
        // lines are still gathered.
        if (column.isCombo() && !column.PickList.contains(shown)) {
            const QString before = m_changed.value(line.key, line.stored);
            column.setValue(column.PickList.value(line.codes.indexOf(before), before));
            ShowInfoBox(notAChoice.text().arg(shown, column.Title));
            continue;
        }
        // With the codes yes and no shown as "Yes" and "No", "No" is found at 1 and becomes "no".
        // If two choices read alike, the first one's code is taken. Free text stays as typed.
        const QString value = line.codes.value(column.PickList.indexOf(shown), shown);
        // An option set back to its stored value is no longer a change, so closing doesn't ask
        // about it.
        if (value == line.stored)
            m_changed.remove(line.key);
        else
            m_changed[line.key] = value;
    }
    return m_changed;
}

bool OptionsWindow::mayClose() {
    // Without the right to edit, the window closes unasked and changes are dropped. Otherwise
    // changedOptions takes in the text still being typed, so m_changed is complete when it is
    // stored below.
    if (!UserAccess.CanEdit || changedOptions().isEmpty()) return true;
    const int answer = ShowDialogBox({}, saveChanges, BoxIcon::Question, BoxButtons::YesNoCancel);
    try {
        if (answer == AnswerYes) return storeOptions(FormInfo, m_changed);
    } catch (const std::exception& error) {
        // The window stays open after an error, as it does when storeOptions refuses, and the
        // changes are kept.
        return showError(error), false;
    }
    return answer != AnswerCancel;
}
