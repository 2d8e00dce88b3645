/*
 * Asks for a set of grid columns in a dialog that lives for one call, and packs the answer into
 * one text. addList fills a tick list in the order of the columns given, with the title as the
 * visible name and the field name as the value. ShowForm uses that list alone; ShowFormExecl adds
 * two boxes that tick many lines at once and insists on at least one tick.
 */
#include "pickers/columns/SelectItem.h"

#include "dialogs/DialogFrame.h"
#include "pickers/PickList.h"
#include "pickers/columns/ColumnChoice.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/table/GridTable.h"

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

namespace {

// The dialog's layout takes the list over, so the returned reference is good only as long as the
// dialog. Row n must stay columns[n], because addTickBoxes looks columns up by row.
PickList& addList(DialogFrame& dialog, const QList<TZyColumn*>& columns) {
    auto* list = new PickList(PickList::Ticks);
    for (const TZyColumn* column : columns)
        list->add(column->Title.trimmed().isEmpty() ? column->FieldName : column->Title.trimmed(),
                  column->FieldName.trimmed());
    list->showRows(std::clamp(list->count(), 4, 14));
    list->setMinimumWidth(360);
    dialog.body().addWidget(list);
    dialog.body().addWidget(fieldLabel(
        Phrase{u"کلید فاصله تیک می‌زند", u"The space bar ticks", u"المسافة تضع العلامة"}));
    setKeyName(&dialog.okButton(), QStringLiteral("Enter"));
    return *list;
}

// The handlers are tied to clicked, which setChecked doesn't send, so each box can clear the other
// without setting off its handler. The columns are captured by value, since the handlers run after
// this function has returned.
void addTickBoxes(DialogFrame& dialog, PickList& list, const QList<TZyColumn*>& columns) {
    auto* all = new QCheckBox(Phrase{u"انتخاب همه", u"All", u"اختيار الكل"});
    auto* shown = new QCheckBox(Phrase{u"ستون هاي فعال در فرم", u"Columns shown in the form", u"الأعمدة الظاهرة"});
    QObject::connect(all, &QCheckBox::clicked, &list, [&list, shown](bool on) {
        shown->setChecked(false);
        for (int row = 0; row < list.count(); ++row) list.setTicked(row, on);
    });
    QObject::connect(shown, &QCheckBox::clicked, &list, [&list, columns, all](bool on) {
        all->setChecked(false);
        // Columns with RealCol() of 0 or less lose their tick even if it was set by hand.
        // Unticking the box clears all lines.
        for (int row = 0; row < list.count(); ++row) list.setTicked(row, on && columns[row]->RealCol() > 0);
    });
    auto* boxes = new QHBoxLayout;
    boxes->addWidget(all);
    boxes->addWidget(shown, 1);
    // Position 0 puts the boxes above the list, which is in the body already.
    dialog.body().insertLayout(0, boxes);
    // A click, unlike setChecked, runs the handler and so ticks every line; it has to come after
    // the connections.
    all->click();
}

}  // namespace

QString TFrmSelectItem::ShowForm(GridTable& Grid, const QString& Command) {
    if (Command != u"Show") return {};
    DialogFrame dialog(QStringLiteral("check2-square"),
                       Phrase{u"انتخاب ستون تجمیع", u"Choose the columns to group by", u"اختيار عمود التجميع"});
    PickList& list = addList(dialog, usableColumns(Grid));
    return dialog.run(&list) ? list.tickedValues().join(u':') : QString();
}

QString TFrmSelectItem::ShowFormExecl(GridTable& Grid, const QString& Command, const QString& NoOpt) {
    if (Command != u"Show") return {};
    const bool reading = NoOpt == u"1";
    DialogFrame dialog(QStringLiteral("file-earmark-spreadsheet"),
                       reading
                           ? Phrase{u"دریافت اطلاعات از اکسل", u"Read from a spreadsheet", u"استيراد من جدول بيانات"}
                           : Phrase{u"ارسال اطلاعات به فایل اکسل", u"Send to a spreadsheet", u"تصدير إلى جدول بيانات"});
    const QList<TZyColumn*> columns = sheetColumns(Grid);
    PickList& list = addList(dialog, columns);
    addTickBoxes(dialog, list, columns);
    // With nothing ticked the answer would be a lone "-", which a caller could not tell from a
    // cancel by testing for "".
    dialog.mayConfirm = [&] {
        if (!list.tickedValues().isEmpty()) return true;
        dialog.refuse(Phrase{u"لطفا حداقل یک ستون جهت خروجی گزارش انتخاب نمایید", u"Please tick at least one column",
                             u"اختر عمودا واحدا على الأقل"});
        return false;
    };
    if (!dialog.run(&list)) return {};
    // For two columns the answer is "-Title1-Title2" when reading and "Field1-Field2-" when
    // sending.
    return reading ? u'-' + list.tickedNames().join(u'-') : list.tickedValues().join(u'-') + u'-';
}
