// The simple filter: its dialog, and the values it leaves. A cancelled filter leaves everything as it was.
#include "pickers/filter/FilterView.h"

#include "catalog/Definition.h"
#include "catalog/DmHesab.h"
#include "catalog/FormInfo.h"
#include "catalog/OwnQueries.h"
#include "dialogs/DialogFrame.h"
#include "pickers/TypedText.h"
#include "pickers/columns/SelectColumns.h"
#include "pickers/filter/FilterPanel.h"
#include "session/Markers.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QButtonGroup>
#include <QCheckBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollArea>
#include <QVBoxLayout>

namespace {

constexpr int mostFieldsHeight = 380;
constexpr Phrase outputs[] = {
    {u"نتيجه هر گزارش در فرم ديده شود.", u"Show the result on the screen.", u"عرض النتيجة على الشاشة."},
    {u"نتيجه هر گزارش در فرم چاپ ديده شود.", u"Show the result as a print preview.", u"عرض النتيجة في معاينة الطباعة."},
    {u"گزارش بدون وقفه مستقيما به چاپگر منتقل شود.", u"Send the report straight to the printer.",
     u"إرسال التقرير مباشرة إلى الطابعة."}};

QScrollArea* scrollBox(FilterPanel* panel) {
    auto* box = new QScrollArea;
    box->setObjectName(QStringLiteral("ScbSimpleFilter"));
    box->setFrameShape(QFrame::NoFrame);
    box->setFocusPolicy(Qt::NoFocus);
    box->setWidgetResizable(true);
    box->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    box->setWidget(panel);
    panel->setAutoFillBackground(false);
    box->viewport()->setAutoFillBackground(false);
    box->setMinimumWidth(panel->sizeHint().width() + 16);
    box->setFixedHeight(std::min(panel->sizeHint().height(), mostFieldsHeight));
    QObject::connect(qApp, &QApplication::focusChanged, panel, [=](QWidget*, QWidget* now) {
        if (now && now->parent() == panel) box->ensureWidgetVisible(now, 0, 8);
    });
    return box;
}

QVBoxLayout* addGroup(QHBoxLayout& groups, const QString& caption) {
    auto* group = new QVBoxLayout;
    group->setSpacing(4);
    groups.addLayout(group, 1);
    groups.setAlignment(group, Qt::AlignTop);
    group->addWidget(fieldLabel(caption));
    return group;
}

QCheckBox* addBox(QVBoxLayout& group, const QString& caption, bool on) {
    auto* box = new QCheckBox(caption);
    box->setChecked(on);
    group.addWidget(box);
    return box;
}

void addOutputs(QVBoxLayout& group, QButtonGroup& choice) {
    for (const Phrase& output : outputs) {
        auto* button = new QRadioButton(output);
        // The mark keeps the full stop at the end of the sentence.
        if (sessionDirection() == Qt::RightToLeft) button->setText(button->text() + QChar(0x200F));
        choice.addButton(button, int(choice.buttons().size()));
        group.addWidget(button);
    }
    choice.button(0)->setChecked(true);
}

// Views and outside tools read the end of the period from there.
void storeUpperDate(const QString& date) {
    if (date.isEmpty() || !DmHesab().isOpen()) return;
    TZyQuery query = companyQuery();
    if (query.ExecSQL(sql("Select DicId From Dictionary Where DicCode=712 And IsNull(DicValue2,'')<>%s", date)) > 0)
        query.RunSQL(sql("Update Dictionary Set DicValue2=%s Where DicCode=712", date));
    setMarker(Marker::FilterDates, QStringLiteral("[Date]\r\nto=%1\r\n").arg(date));
}

}  // namespace

TfrmFilterView& frmFilterView() {
    static TfrmFilterView view;
    return view;
}

QStringList TfrmFilterView::ShowSimpleFilter(int OpejctID, GridTable& MaStringGrid, bool IsFirst, const QString& Param,
                                             const QString& Param3, const QString& Title, bool ShowMondeh) {
    TFormInfo().SetValue(QStringLiteral("Variable.Var99"), QString::number(session().CurrentUserId));
    RdbOptions = 0;
    if (GrpRara) readGroupValues();

    FilterModel model(definition(OpejctID) ? filterFields(OpejctID) : filterFields(MaStringGrid));
    const QString owner = sql("%s %n %n", DmHesab().ServerDatabase, session().CurrentUserId, OpejctID);
    const bool silent = sameName(Param3.trimmed(), u"None") || (model.fields().isEmpty() && !GrpRara);
    const QList<FilterEntry> last = m_lastEntries.value(owner);
    const auto answer = std::exchange(m_answer, std::nullopt);
    if (answer && answer->first == OpejctID) {
        for (const auto& [column, entry] : answer->second.asKeyValueRange())
            if (model.indexOf(column) >= 0) model.setEntry(model.indexOf(column), entry);
    } else if (!silent) {
        if (!IsFirst && last.size() == model.fields().size())
            for (int field = 0; field < last.size(); ++field) model.setEntry(field, last[field]);
        if (!ask(model, Title, ShowMondeh)) {
            filterState().FilterDialogResult = 0;
            return {QStringLiteral("1=2")};
        }
    }

    m_lastEntries[owner].clear();
    for (int field = 0; field < model.fields().size(); ++field) m_lastEntries[owner] += model.entry(field);
    FilterResult result = model.result(Param);
    if (GrpRara) addGroups(result);
    leave(model, result);
    return result.conditions;
}

bool TfrmFilterView::ask(FilterModel& model, const QString& title, bool balanceBoxes) {
    FilterState& state = filterState();
    DialogFrame dialog(QStringLiteral("funnel"), title.isEmpty() ? Phrase{u"فیلتر", u"Filter", u"تصفية"}.text() : title,
                       Phrase{u"جستجو", u"Search", u"بحث"});
    dialog.setObjectName(QStringLiteral("frmFilterView"));
    auto* panel = new FilterPanel(model);
    dialog.body().addWidget(scrollBox(panel));
    dialog.mayConfirm = [&] { return panel->take(); };
    dialog.addButton(Phrase{u"پاک کردن", u"Clear", u"مسح"}, QStringLiteral("F4"), [&] { panel->clear(); });
    QObject::connect(panel, &FilterPanel::refused, &dialog, [&](const QString& reason) { dialog.refuse(reason); });

    auto* groups = new QHBoxLayout;
    dialog.body().addSpacing(4);
    dialog.body().addLayout(groups);
    QButtonGroup output;
    TfrmSelectColumns* values = nullptr;
    if (GrpRara) {
        values = new TfrmSelectColumns(Phrase{u"گروه‌ها", u"Groups", u"المجموعات"},
                                       Phrase{u"انتخاب‌شده", u"Chosen", u"المختارة"});
        for (const QString& value : std::as_const(LstBoxAbfat))
            (LstBoxAbfatShow.contains(value) ? values->ListBoxDest : values->ListBoxSource)->add(value, value);
        groups->addWidget(values);
    } else {
        addOutputs(*addGroup(*groups, Phrase{u"تنظيمات چاپ گزارش", u"Output", u"إعدادات الطباعة"}), output);
    }
    QCheckBox *noZero = nullptr, *noBefore = nullptr;
    if (balanceBoxes) {
        QVBoxLayout& group = *addGroup(*groups, Phrase{u"کنترل مانده", u"Balances", u"الأرصدة"});
        noZero =
            addBox(group, Phrase{u"مانده حساب صفر نمايش داده نشود", u"Hide zero balances", u"إخفاء الأرصدة الصفرية"},
                   state.FilterHideZeroBalance);
        noBefore = addBox(
            group, Phrase{u"مانده از قبل نمايش داده نشود", u"Hide the balance brought forward", u"إخفاء الرصيد السابق"},
            state.NoBroughtForward);
    }
    QWidget* afterFields = values ? static_cast<QWidget*>(values->ListBoxSource) : &dialog.okButton();
    QObject::connect(panel, &FilterPanel::walkedThrough, &dialog, [&] { afterFields->setFocus(Qt::TabFocusReason); });

    QWidget* first = panel->editor(std::exchange(m_startField, {}));
    if (!dialog.run(first ? first : afterFields)) return false;
    model = panel->model();
    RdbOptions = std::max(0, output.checkedId());
    if (values) LstBoxAbfatShow = values->ListBoxDest->values();
    if (balanceBoxes) {
        state.FilterHideZeroBalance = noZero->isChecked();
        state.NoBroughtForward = noBefore->isChecked();
    }
    return true;
}

void TfrmFilterView::readGroupValues() {
    const QString &table = filterState().GroupFilterTable, &field = filterState().GroupFilterField;
    TZyQuery query = companyQuery();
    LstBoxAbfat.clear();
    query.ExecSQL(sql("Select Distinct %c From %c Where %c Is Not Null Order By %c", field, table, field, field));
    for (; !query.atEnd(); query.next()) LstBoxAbfat += query.text(0).trimmed();
    LstBoxAbfatShow.removeIf([&](const QString& value) { return !LstBoxAbfat.contains(value); });
}

void TfrmFilterView::addGroups(FilterResult& result) const {
    if (LstBoxAbfat.isEmpty()) return;
    QStringList conditions, pageConditions;
    for (const QString& value : LstBoxAbfatShow.isEmpty() ? LstBoxAbfat : LstBoxAbfatShow) {
        const QString group = sql("(%c=%c)", filterState().GroupFilterField, quotedText(value));
        for (int page = 0; page < result.conditions.size(); ++page) {
            conditions += allOf({result.conditions[page].trimmed(), group});
            pageConditions += result.before == u"1=1" ? QString() : allOf({result.pageConditions[page], group});
        }
    }
    result.conditions = conditions;
    result.pageConditions = pageConditions;
}

void TfrmFilterView::leave(const FilterModel& model, const FilterResult& result) {
    PersianCaption = FieldNames = PersianSQLCommand = {};
    for (const FilterWords& each : result.words) {
        PersianCaption += each.caption;
        FieldNames += each.fieldName;
        PersianSQLCommand += each.text;
    }
    MasterSqlFiled = result.pageColumn;
    MasterSqlNFiled = result.pageNameColumn;
    MasterSqlCode = result.pageCodes;
    MasterSqlName = result.pageNames;
    SubjectCommand = result.subject;
    SubjectLimit = model.entry(u"SubjectCode").from;
    filterState().FilterDialogResult = 1;
    model.leaveValues(result, filterState());
    storeUpperDate(filterState().FilterUpperDate);
}

QList<FilterWords> TfrmFilterView::words() const {
    QList<FilterWords> shown;
    for (int i = 0; i < PersianCaption.size(); ++i)
        if (PersianCaption[i] != u"NoShow")
            shown += {PersianCaption[i], FieldNames.value(i), PersianSQLCommand.value(i)};
    return shown;
}
