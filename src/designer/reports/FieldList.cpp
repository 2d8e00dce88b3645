/*
 * Builds the tree of elements that a report layout can take, and turns a picked offer into an
 * element record. showFieldsOf empties and refills the list section by section, and the order
 * counts, because add drops an offer whose name and caption are already listed. Tree items hold
 * indices into m_offers, which current reads back, so tree and vector have to be cleared and
 * filled together. elementFor doesn't touch the list: it decides from the offer and the target
 * band what is bound, captioned and how large, and leaves position and insertion to its caller.
 */
#include "designer/reports/FieldList.h"

#include "catalog/Definition.h"
#include "catalog/Languages.h"
#include "catalog/OwnQueries.h"
#include "designer/forms/pages/Pages.h"
#include "designer/reports/Elements.h"
#include "reports/layout/ReportData.h"
#include "toolkit/values/Texts.h"

#include <QBoxLayout>
#include <QLineEdit>
#include <QTreeWidget>

namespace {

constexpr int offerRole = Qt::UserRole;
constexpr QSizeF textSize(200, 20), cellSize(96, 24), boxSize(120, 48);

// Shapes have no name, which is how elementFor tells them from fields. The first has no model
// either, so its caption is written as its text.
const std::vector<FieldOffer> plainShapes{{.captions = {"متن", "Text", "نص"}},
                                          {.captions = {"خط", "Line", "خط"}, .model = "line"},
                                          {.captions = {"کادر", "Box", "إطار"}, .model = "box"}};

// These have captions but no type, so outside the row and the column titles elementFor writes them
// as text: Page becomes "Page: [Page]" in English.
const std::vector<FieldOffer> commonValues{{"CorporationName", {"نام شرکت", "Company", "اسم الشركة"}},
                                           {"Title", {"عنوان", "Title", "العنوان"}},
                                           {"Date", {"تاریخ چاپ", "Date of printing", "تاريخ الطباعة"}},
                                           {"Time", {"ساعت چاپ", "Time of printing", "وقت الطباعة"}},
                                           {"UserName", {"کاربر", "User", "المستخدم"}},
                                           {"Page", {"صفحه", "Page", "الصفحة"}},
                                           {"Pages", {"تعداد صفحه‌ها", "Pages", "عدد الصفحات"}},
                                           {"Row", {"ردیف", "No.", "الرقم"}},
                                           {"Filter", {"فیلتر", "Filter", "التصفية"}}};

const QStringList captionColumns{"RowCaption", "RowCaption2", "RowCaption3"};

// The caller can come up again in the query's result. That does no harm, since add drops the
// repeated offers and opens no second section for them.
QList<int> formsPrinting(const Design& report, int callerId) {
    QList<int> forms{callerId};
    TZyQuery query = mainQuery();
    const QString name = report.name();
    for (const QString& id : query.ExecSQL(
             sql("Select ObjectID From Objects Where PrintName=%u Or PrintM=%u Or PrintBM=%u Order By ObjectID", name,
                 name, name),
             "ObjectID"))
        forms += id.toInt();
    return forms;
}

// A header field is read from the window where the data lacks it, or has the column of the document's rows by its name.
std::vector<FieldOffer> fieldsOf(const Definition& form, const QStringList& data) {
    const QStringList ofRows = tableColumns({form.object, {}, {}, {}}, {});
    const auto isKey = [](const QString& field) { return field.startsWith(u"Factor") || field.startsWith(u"Subject"); };
    std::vector<FieldOffer> offers;
    for (const TDualList& row : form.rows) {
        const QString className = row.ByName(u"ClassName"), field = row.ByName(u"FieldName").trimmed();
        const bool inHeader = className == u"MainRow", inData = data.contains(field, Qt::CaseInsensitive);
        // A header field is offered whether or not the data has it, a row field only when the data
        // does.
        if (field.isEmpty() || !(inHeader || (className == u"Row" && inData))) continue;
        if (inData && row.ByName(u"RowCaption").isEmpty()) continue;  // untitled columns are offered with the data's
        // With "Note" both in the data and among the row columns, a header field becomes
        // "Master.Note". "FactorNo" in the same position keeps its plain name, because the key
        // prefixes are exempt. A header field that the data lacks gets the prefix whatever its
        // name.
        const bool ofWindow = inHeader && (!inData || (ofRows.contains(field, Qt::CaseInsensitive) && !isKey(field)));
        FieldOffer& offer = offers.emplace_back(FieldOffer{.name = ofWindow ? "Master." + field : field});
        for (size_t language = 0; language < offer.captions.size(); ++language)
            offer.captions[language] = row.ByName(captionColumns[qsizetype(language)]).trimmed();
        offer.type = row.ByName(u"RowType");
    }
    return offers;
}

// A new label has no window that prints it yet: those of its table know what the columns are called.
std::vector<FieldOffer> asTheTablesWindowsCallThem(const QStringList& columns, const Design& report) {
    TZyQuery rows = mainQuery();
    rows.ExecSQL(
        sql("Select FieldName,RowType,RowCaption,RowCaption2,RowCaption3 From ObjectRows "
            "Where ClassName='Row' And RowCaption<>'' And ObjectID In (Select ObjectID From Objects "
            "Where Model=1 And DataSet<>'' And DataSet=%u) Order By ObjectRowID",
            report.object.ByName(u"DataSet").trimmed()));
    // Keyed by the lower-case name, as the windows and the statement may spell a column
    // differently.
    QHash<QString, FieldOffer> called;
    for (; !rows.atEnd(); rows.next()) {
        FieldOffer& offer = called[rows.text(u"FieldName").trimmed().toLower()];
        // The rows come in ObjectRowID order and the first with a caption wins; later windows
        // don't overwrite it.
        if (!offer.captions[0].isEmpty()) continue;
        for (size_t language = 0; language < offer.captions.size(); ++language)
            offer.captions[language] = rows.text(captionColumns[qsizetype(language)]).trimmed();
        offer.type = rows.text(u"RowType");
    }
    std::vector<FieldOffer> offers;
    for (const QString& column : columns) {
        // A column that no window names gets an empty offer here. The name is set afterwards, so
        // it keeps the spelling of the data and not the lower-case key.
        offers.push_back(called.value(column.toLower()));
        offers.back().name = column;
    }
    return offers;
}

// One above the highest number in use, without filling gaps: 1, 2 and 7 give 8, and a report
// without rows gives 1.
int nextOrder(const Design& report) {
    int last = 0;
    for (const TDualList& row : report.rows) last = std::max(last, row.ByName(u"OrderRow").toInt());
    return last + 1;
}

TDualList captionsOf(const FieldOffer& offer, const QString& pattern) {
    TDualList captions;
    for (size_t language = 0; language < offer.captions.size(); ++language) {
        const QString& caption = offer.captions[language];
        // A missing caption stays empty instead of leaving the bare pattern: "%1: [Price]" gives
        // "Fee: [Price]" for "Fee", but nothing for an empty caption, not ": [Price]".
        captions.AddItem(captionColumns[qsizetype(language)], caption.isEmpty() ? QString() : pattern.arg(caption));
    }
    return captions;
}

}  // namespace

QStringList reportColumns(const Design& report) {
    QStringList columns;
    try {
        const ReportLayout layout = readLayout({0, report.object, {}, {}});
        TZyQuery query = companyQuery();
        if (layout.statement.isEmpty()) return {};
        // The condition is false for each row, so the statement is run for its column names and
        // not for data.
        query.ExecSQL(withCondition(layout.statement, "1=2"));
        for (int index = 0; index < query.fieldCount(); ++index) columns += query.fieldName(index);
    } catch (const sqlserver::Error&) {  // the preview tells why
    }
    return columns;
}

// In the row a field is a cell, and among the column titles its title. Elsewhere it stands behind its caption, and both
// go where it has no value.
TDualList elementFor(const FieldOffer& offer, int band, const Design& report) {
    TDualList element = newRecord("ObjectRows");
    const auto write = [&](const TDualList& values) {
        for (const TDualItem& item : values) setValue(element, item.Name, item.Value);
    };
    // From here on a cell means a field in the row or titles band; a shape dropped there stays a
    // plain shape.
    const bool isShape = offer.name.isEmpty(), isCell = !isShape && (band == rowBand || band == titlesBand);
    const bool isPicture = offer.type == u"EtImage", isAmount = offer.type == u"EtCurency";
    // Decides whether the element is bound to the field. In the row band each field is; in the
    // titles band none is. Elsewhere pictures and amounts are, and so are fields without a first
    // caption, which would have no text to stand behind.
    const bool isValue =
        !isShape && band != titlesBand && (isCell || isPicture || isAmount || offer.captions[0].isEmpty());
    if (isValue) setValue(element, "FieldName", offer.name);
    if (isValue && !offer.type.isEmpty()) setValue(element, "RowType", offer.type);
    if (isCell || !offer.model.isEmpty()) setValue(element, "Model", isCell ? QStringLiteral("box") : offer.model);
    // Lines, boxes, row cells and pictures that show their value get no caption. A text shape, a
    // column title and a bound amount get the bare caption; an ordinary field elsewhere gets its
    // caption followed by its name in brackets, which takes the place of FieldName.
    if (offer.model.isEmpty() && !(isValue && (isCell || isPicture)))
        write(captionsOf(offer, isShape || isCell || isValue ? "%1" : "%1: [" + offer.name + u']'));
    // A shape has no field name, so its English caption serves. LayoutPage finds an element again
    // by this name together with OrderRow.
    setValue(element, "RowName", isShape ? offer.captions[1] : offer.name);
    setValue(element, "Alignment", "taright");
    setValue(element, "OrderRow", QString::number(nextOrder(report)));

    // The cell test comes first, so a picture in the row band gets the cell size and not that of a
    // box.
    QSizeF size = isCell ? cellSize : isPicture || offer.model == u"box" ? boxSize : textSize;
    if (offer.model == u"line") size = {layoutWidth(report), 0};
    // The width is cut to the layout's and the height is kept: in a layout 80 wide a cell of 96 by
    // 24 becomes 80 by 24. The corner is at zero until the caller places the element.
    setPlace(element, band, {{}, size.boundedTo({layoutWidth(report), size.height()})});
    return element;
}

// The search box is built from *m_list, so m_list has to be declared before m_search in the class.
FieldList::FieldList()
    : m_list(recordList({Phrase{u"فیلد", u"Field", u"الحقل"}, Said::name})),
      m_search(searchBox(*m_list, Phrase{u"جستجوی فیلد", u"Search the fields", u"ابحث عن حقل"})) {
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(0, 0, 0, 0);
    all->addWidget(m_search);
    all->addWidget(m_list);
    m_list->setColumnWidth(0, 125);
    m_list->setColumnWidth(1, 60);  // the last column also takes the width that is left
    m_list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_list->setDragDropMode(QAbstractItemView::DragOnly);
    // The call is unguarded, and an empty std::function throws, so the owner has to set taken
    // before the list is used.
    connect(m_list, &QTreeWidget::itemDoubleClicked, this, [this] { taken(); });
}

void FieldList::showFieldsOf(const Design& report, int callerId) {
    m_search->clear();
    m_list->clear();
    m_offers.clear();
    if (!report.isReport()) return;
    const QStringList columns = reportColumns(report);
    add(Phrase{u"شکل‌ها", u"Shapes", u"الأشكال"}, plainShapes);
    // The caller's form comes first, so where two forms give a field the same caption, it stands
    // in the caller's section. A form whose definition isn't found is left out.
    for (const int id : formsPrinting(report, callerId)) {
        if (const auto form = definition(id))
            add(CaptionTable(u"Objects").shown(id, form->object.ByName(u"Caption")), fieldsOf(*form, columns));
    }
    add(Phrase{u"عمومی", u"General", u"عام"}, commonValues);
    QStringList unlisted = columns;
    // Names are compared exactly, so a column that is listed only as "Master.Note" still counts as
    // unlisted and is offered under "Note" below.
    unlisted.removeIf([this](const QString& column) {
        return std::ranges::any_of(m_offers, [&](const FieldOffer& offer) { return offer.name == column; });
    });
    const std::vector<FieldOffer> others = asTheTablesWindowsCallThem(unlisted, report);
    add(Phrase{u"ستون‌های دیگر", u"Other columns", u"أعمدة أخرى"}, others);
    m_list->expandAll();
}

// A name is listed once under each caption that it has.
void FieldList::add(const QString& title, const std::vector<FieldOffer>& offers) {
    // Created with the first offer that is really added, so a group with nothing new leaves no
    // empty heading.
    QTreeWidgetItem* section = nullptr;
    for (const FieldOffer& offer : offers) {
        // An offer without a first caption is dropped as soon as its name is listed; one with a
        // caption needs the same caption too. Only the Persian caption is compared, so a
        // difference in the others makes no second entry. The shapes, all with an empty name, are
        // told apart by it.
        const auto isSame = [&](const FieldOffer& listed) {
            return listed.name == offer.name &&
                   (offer.captions[0].isEmpty() || listed.captions[0] == offer.captions[0]);
        };
        if (std::ranges::any_of(m_offers, isSame)) continue;
        if (!section) section = addSection(*m_list, title);
        const QString caption =
            shownCaption(captionsOf(offer, "%1"), captionColumns[0], captionColumns[1], captionColumns[2]);
        auto* item = new QTreeWidgetItem(
            section, caption.isEmpty() ? QStringList{offer.name} : QStringList{caption, offer.name});
        // The size before push_back is the index that the offer is about to get: the first item
        // holds 0.
        item->setData(0, offerRole, int(m_offers.size()));
        m_offers.push_back(offer);
    }
}

std::optional<FieldOffer> FieldList::current() const {
    const QTreeWidgetItem* item = m_list->currentItem();
    // An item without a parent is a section heading. A hidden item can still be the current one,
    // and must not be added unseen.
    if (!item || !item->parent() || item->isHidden()) return std::nullopt;
    return m_offers[item->data(0, offerRole).toUInt()];
}

void FieldList::focusSearch() {
    // The old text is selected so that typing replaces it.
    m_search->setFocus();
    m_search->selectAll();
}

// LayoutPage asks this to decide whether Enter adds the current field and whether Escape goes back
// to the canvas.
bool FieldList::hasKeyboard() const {
    return m_search->hasFocus() || m_list->hasFocus();
}
