// The simple filter: its dialog, and its answer.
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
// The position is the button's id and ends up in RdbOptions: 0 for the screen, 1 for the preview,
// 2 for the printer.
constexpr Phrase outputs[] = {
    {u"نتيجه هر گزارش در فرم ديده شود.", u"Show the result on the screen.", u"عرض النتيجة على الشاشة."},
    {u"نتيجه هر گزارش در فرم چاپ ديده شود.", u"Show the result as a print preview.", u"عرض النتيجة في معاينة الطباعة."},
    {u"گزارش بدون وقفه مستقيما به چاپگر منتقل شود.", u"Send the report straight to the printer.",
     u"إرسال التقرير مباشرة إلى الطابعة."}};

// Shows the fields at their full height up to 380 pixels and scrolls beyond that. The panel
// belongs to the scroll area from setWidget on.
QScrollArea* scrollBox(FilterPanel* panel) {
    auto* box = new QScrollArea;
    box->setObjectName(QStringLiteral("ScbSimpleFilter"));
    box->setFrameShape(QFrame::NoFrame);
    box->setFocusPolicy(Qt::NoFocus);
    box->setWidgetResizable(true);
    box->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    box->setWidget(panel);
    // Must follow setWidget, which switches the panel's own background on.
    panel->setAutoFillBackground(false);
    box->viewport()->setAutoFillBackground(false);
    // There is no horizontal bar, so the box has to be as wide as the panel, with some room for
    // the vertical one.
    box->setMinimumWidth(panel->sizeHint().width() + 16);
    box->setFixedHeight(std::min(panel->sizeHint().height(), mostFieldsHeight));
    // Brings a field into view when it gets the focus, with 8 pixels above and below. The panel as
    // context ends the connection when it is destroyed.
    QObject::connect(qApp, &QApplication::focusChanged, panel, [=](QWidget*, QWidget* now) {
        if (now && now->parent() == panel) box->ensureWidgetVisible(now, 0, 8);
    });
    return box;
}

QVBoxLayout* addGroup(QHBoxLayout& groups, const QString& caption) {
    auto* group = new QVBoxLayout;
    group->setSpacing(4);
    groups.addLayout(group, 1);
    // Keeps a short group at the top beside a taller one.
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
        // The size is taken before the button is added, which gives the ids 0, 1 and 2. Left to
        // itself, QButtonGroup would give out negative ones.
        choice.addButton(button, int(choice.buttons().size()));
        group.addWidget(button);
    }
    choice.button(0)->setChecked(true);
}

// Views and outside tools read the end of the period from there.
void storeUpperDate(const QString& date) {
    if (date.isEmpty() || !DmHesab().isOpen()) return;
    TZyQuery query = companyQuery();
    // Writes only if the entry exists and holds another date. The marker below is set in either
    // case.
    if (query.ExecSQL(sql("Select DicId From Dictionary Where DicCode=712 And IsNull(DicValue2,'')<>%s", date)) > 0)
        query.RunSQL(sql("Update Dictionary Set DicValue2=%s Where DicCode=712", date));
    setMarker(Marker::FilterDates, QStringLiteral("[Date]\r\nto=%1\r\n").arg(date));
}

// The distinct values of the field in its order, without Null; an empty list when no grouping is
// asked for.
QStringList valuesOf(const FilterGroups& groups) {
    QStringList values;
    if (groups.field.isEmpty()) return values;
    TZyQuery query = companyRecords(sql("Select Distinct %c From %c Where %c Is Not Null Order By %c", groups.field,
                                        groups.table, groups.field, groups.field));
    for (; !query.atEnd(); query.next()) values += query.text(0).trimmed();
    return values;
}

// Crosses the values with the pages: 2 values and 3 pages give 6 conditions, the 3 pages of the
// first value first. Both lists grow in step, as a page's two conditions share an index. Without
// values the result stays as it was.
void addGroups(FilterResult& result, const QString& field, const QStringList& values) {
    if (values.isEmpty()) return;
    QStringList conditions, pageConditions;
    for (const QString& value : values) {
        const QString group = sql("(%c=%c)", field, quotedText(value));
        for (int page = 0; page < result.conditions.size(); ++page) {
            conditions += allOf({result.conditions[page].trimmed(), group});
            pageConditions += result.before == u"1=1" ? QString() : allOf({result.pageConditions[page], group});
        }
    }
    result.conditions = conditions;
    result.pageConditions = pageConditions;
}

// `groups` holds the values that are offered, and then the chosen ones. False: cancelled.
bool ask(FilterModel& model, FilterAnswer& answer, const FilterRequest& request, const QString& startField,
         QStringList& groups) {
    DialogFrame dialog(QStringLiteral("funnel"),
                       request.title.isEmpty() ? Phrase{u"فیلتر", u"Filter", u"تصفية"}.text() : request.title,
                       Phrase{u"جستجو", u"Search", u"بحث"});
    dialog.setObjectName(QStringLiteral("frmFilterView"));
    auto* panel = new FilterPanel(model);
    dialog.body().addWidget(scrollBox(panel));
    // The panel takes over what was typed and decides whether the dialog may close; its refused
    // signal brings the reason to the user.
    dialog.mayConfirm = [&] { return panel->take(); };
    dialog.addButton(Phrase{u"پاک کردن", u"Clear", u"مسح"}, QStringLiteral("F4"), [&] { panel->clear(); });
    QObject::connect(panel, &FilterPanel::refused, &dialog, [&](const QString& reason) { dialog.refuse(reason); });

    auto* boxes = new QHBoxLayout;
    dialog.body().addSpacing(4);
    dialog.body().addLayout(boxes);
    QButtonGroup output;
    TfrmSelectColumns* values = nullptr;
    // Either the lists of groups or the choice of output is shown. In the first case the button
    // group stays empty.
    if (!request.groups.field.isEmpty()) {
        values = new TfrmSelectColumns(Phrase{u"گروه‌ها", u"Groups", u"المجموعات"},
                                       Phrase{u"انتخاب‌شده", u"Chosen", u"المختارة"});
        for (const QString& value : std::as_const(groups)) values->ListBoxSource->add(value, value);
        boxes->addWidget(values);
    } else {
        addOutputs(*addGroup(*boxes, Phrase{u"تنظيمات چاپ گزارش", u"Output", u"إعدادات الطباعة"}), output);
    }
    QCheckBox *noZero = nullptr, *noBefore = nullptr;
    if (request.balances) {
        QVBoxLayout& group = *addGroup(*boxes, Phrase{u"کنترل مانده", u"Balances", u"الأرصدة"});
        noZero =
            addBox(group, Phrase{u"مانده حساب صفر نمايش داده نشود", u"Hide zero balances", u"إخفاء الأرصدة الصفرية"},
                   answer.FilterHideZeroBalance);
        noBefore = addBox(
            group, Phrase{u"مانده از قبل نمايش داده نشود", u"Hide the balance brought forward", u"إخفاء الرصيد السابق"},
            answer.NoBroughtForward);
    }
    // Where the focus goes once the user has walked through the last field, and where it starts if
    // startField has no editor.
    QWidget* afterFields = values ? static_cast<QWidget*>(values->ListBoxSource) : &dialog.okButton();
    QObject::connect(panel, &FilterPanel::walkedThrough, &dialog, [&] { afterFields->setFocus(Qt::TabFocusReason); });

    QWidget* first = panel->editor(startField);
    // A cancelled dialog leaves before anything is written to the model, the answer or the groups.
    if (!dialog.run(first ? first : afterFields)) return false;
    model = panel->model();
    // Without buttons checkedId() is -1, which becomes 0 here.
    answer.RdbOptions = std::max(0, output.checkedId());
    // If nothing was chosen, groups keeps all the values that were offered, and each gets its
    // condition.
    if (values && !values->ListBoxDest->values().isEmpty()) groups = values->ListBoxDest->values();
    // Without its box this becomes false, whereas FilterHideZeroBalance keeps its earlier value.
    answer.NoBroughtForward = noBefore && noBefore->isChecked();
    if (noZero) answer.FilterHideZeroBalance = noZero->isChecked();
    return true;
}

// Else nobody would know from a balance, on paper least of all, that it isn't all of it.
FilterWords periodAlone() {
    return {Phrase{u"مانده‌ها", u"Balances", u"الأرصدة"}.text(), QStringLiteral("NoBroughtForward"),
            Phrase{u"بدون مانده از قبل", u"Without what was brought forward", u"بلا الرصيد السابق"}.text()};
}

// The key of m_entriesBehind: the definition's number, then field name and text of each word, on
// lines of their own. The same answer must go in for storing and for looking up, or nothing is
// found.
QString nameOf(int objectId, const FilterAnswer& answer) {
    QStringList parts{QString::number(objectId)};
    for (const FilterWords& each : answer.words) parts << each.fieldName << each.text;
    return parts.join(u'\n');
}

}  // namespace

TfrmFilterView& frmFilterView() {
    static TfrmFilterView view;
    return view;
}

// The last entries are copied before the answer is laid down, as ShowSimpleFilter will overwrite
// them with the given ones.
AnsweredFilter::AnsweredFilter(int objectId, const QHash<QString, FilterEntry>& entries, bool noBroughtForward)
    : m_proposals(frmFilterView().m_lastEntries) {
    frmFilterView().m_answer = {objectId, entries, noBroughtForward};
}

// Takes back an answer that no filter has fetched, and restores the last entries of all
// definitions, not just of this one.
AnsweredFilter::~AnsweredFilter() {
    frmFilterView().m_answer.reset();
    frmFilterView().m_lastEntries = m_proposals;
}

// Gathers the entries from a given answer, the dialog or the defaults, and builds the conditions
// from them in the same way for all three. A cancelled dialog returns nothing and leaves
// form.filter and the last entries alone.
std::optional<QStringList> TfrmFilterView::ShowSimpleFilter(const FilterRequest& request) {
    TFormInfo& form = request.form;
    form.SetValue(QStringLiteral("Variable.Var99"), QString::number(session().CurrentUserId));
    QStringList groups = valuesOf(request.groups);

    FilterModel model(designOf(form) ? filterFields(form) : filterFields(request.grid));
    // A copy, which goes back into the form only at the end. The output choice starts at 0 each
    // time and isn't carried over.
    FilterAnswer answer = form.filter;
    answer.RdbOptions = 0;
    const QString owner =
        sql("%s %n %n %s", DmHesab().ServerDatabase, session().CurrentUserId, form.ObjectId, session().WorkingDate);
    const bool asks = request.asks && (!model.fields().isEmpty() || !request.groups.field.isEmpty());
    const QList<FilterEntry> last = m_lastEntries.value(owner);
    // Fetched once and emptied, so the answer serves a single filter. If that one belongs to
    // another definition, the answer lapses.
    const auto given = std::exchange(m_answer, std::nullopt);
    if (given && given->objectId == form.ObjectId) {
        for (const auto& [column, entry] : given->entries.asKeyValueRange())
            if (model.indexOf(column) >= 0) model.setEntry(model.indexOf(column), entry);
        answer.NoBroughtForward = given->noBroughtForward;
    } else if (asks) {
        // Last entries are kept by position, so they're used only while the number of fields is
        // the same.
        if (!request.fromDefaults && last.size() == model.fields().size())
            for (int field = 0; field < last.size(); ++field) model.setEntry(field, last[field]);
        // The start field is used up by this showing; without a dialog it waits for the next one.
        if (!ask(model, answer, request, std::exchange(m_startField, {}), groups)) return {};
    }

    // Happens without a dialog too, so defaults and given entries replace the last ones as well.
    m_lastEntries[owner].clear();
    for (int field = 0; field < model.fields().size(); ++field) m_lastEntries[owner] += model.entry(field);
    FilterResult result = model.result(request.fixed);
    addGroups(result, request.groups.field, groups);
    model.leaveValues(result, answer);
    // Has to come before rememberEntries, whose key is made of these words: a later lookup with
    // form.filter would miss the entries otherwise.
    if (answer.NoBroughtForward) answer.words += periodAlone();
    rememberEntries(form.ObjectId, model, answer);
    form.filter = answer;
    storeUpperDate(answer.FilterUpperDate);
    return result.conditions;
}

// An answer with the same words replaces the earlier entries. Empty ones are left out, and the
// rest go by column rather than by position, the form that AnsweredFilter takes.
void TfrmFilterView::rememberEntries(int objectId, const FilterModel& model, const FilterAnswer& answer) {
    QHash<QString, FilterEntry>& entries = m_entriesBehind[nameOf(objectId, answer)];
    entries.clear();
    for (int field = 0; field < model.fields().size(); ++field)
        if (!model.entry(field).isEmpty()) entries[model.fields()[field].column] = model.entry(field);
}

// An answer that was never remembered gives an empty hash.
QHash<QString, FilterEntry> TfrmFilterView::entriesBehind(int objectId, const FilterAnswer& answer) const {
    return m_entriesBehind.value(nameOf(objectId, answer));
}
