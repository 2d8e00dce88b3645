// Picture, fields, tab pages and insert button of a plan.
#include "formbuilder/layout/PlanLayout.h"

#include "catalog/FormInfo.h"
#include "formbuilder/editors/FieldControls.h"
#include "formbuilder/editors/PanelWalk.h"
#include "session/Markers.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

#include <QFileInfo>
#include <QLabel>
#include <QPushButton>
#include <QTabWidget>

namespace {

// Each tab page carries its tab name in this property; the handler in makePages() copies it to the
// form when the page is shown.
constexpr const char* kindProperty = "HelpKeyword";

// Builds a plan in a fixed order of calls. The constructor sets the panel's height from the
// picture, add() places the fields and notes how far down they reach, and fitWithoutPicture() uses
// that if there was no picture. addInsertButton() comes last because it measures from the final
// height.
class PlanBuilder {
public:
    PlanBuilder(TFormInfo& form, QWidget* panel)
        : m_form(form), m_panel(panel), m_leftToRight(form.Alignment == QLatin1String("LeftToRight")) {
        panel->resize(panel->window()->width(), panel->height());  // no layout has done that yet
        const QString file = mappedPath(form.Pelan);
        // Leaving here keeps m_picture null, which is how the other methods know that there is no
        // picture.
        if (!QFileInfo::exists(file) || !m_picture.load(file)) return;
        // Centres the picture: 800 wide in a window of 1000, it starts at x 100. One that is as
        // wide as the window or wider starts at 5.
        const int free = panel->window()->width() - m_picture.width();
        m_at = {free > 0 ? free / 2 : 5, 5};
        addPicture(panel, m_at);
        panel->setFixedHeight(m_picture.height() + 10);
    }

    void add(TZyColumn& column, int index, const QString& problem) {
        if (!column.PelanVisible) return;
        QWidget* parent = column.TabName.isEmpty() ? m_panel : page(column.TabName);
        const FieldControls field = createFieldControls(column, parent, index, FieldUse::Plan, problem);
        // Fields without a stored place stand two to a row, 25 apart: numbers 0 and 1 at y 5, 2
        // and 3 at y 30. Even ones go to the right, or to the left when the form reads left to
        // right.
        const QPoint next((index % 2 == 0) != m_leftToRight ? m_panel->width() - 300 : 120, index / 2 * 25 + 5);
        // A PelanLeft of 0 means no stored place, and PelanTop is then ignored.
        const QPoint at = column.PelanLeft != 0 ? QPoint(column.PelanLeft, column.PelanTop) : next;
        placeFieldControls(field, {at, QSize(column.Width, editorHeight)}, m_leftToRight);
        m_fieldsEnd = std::max(m_fieldsEnd, at.y() + editorHeight);
    }

    // Where the picture's file is missing, the fields still need their room, and the tabs and the button theirs.
    void fitWithoutPicture() {
        if (!m_picture.isNull()) return;
        m_panel->setFixedHeight(m_fieldsEnd + (m_pages ? 90 : 50));
        // The tabs took the panel's size when they were made, before this height was known.
        if (m_pages) m_pages->resize(m_panel->size());
    }

    void addInsertButton(const TEvents& insert) {
        const QString kind = insert.EventName.trimmed();
        if (kind == QLatin1String("NoButton")) return;
        auto* button = new QPushButton(Phrase{u"ثبت اطلاعات", u"Save", u"حفظ"}, m_panel);
        button->setObjectName(QStringLiteral("BtnInsert"));
        button->adjustSize();
        // Bottom left by default. Only "Button" reads the parameters, and each may be empty on its
        // own: with just Param1 given, the button moves sideways and keeps its height.
        QPoint at(5, m_panel->height() - button->height() - 10);
        if (kind == QLatin1String("Button")) {
            if (!insert.Param1.trimmed().isEmpty()) at.setX(int(CleanTextToInt64(insert.Param1)));
            if (!insert.Param2.trimmed().isEmpty()) at.setY(int(CleanTextToInt64(insert.Param2)));
        }
        button->move(at);
    }

private:
    void addPicture(QWidget* parent, QPoint at) {
        auto* image = new QLabel(parent);
        image->setObjectName(QStringLiteral("ImgPelan"));
        image->setPixmap(m_picture);
        image->move(at);
        image->lower();
    }

    QWidget* page(const QString& tabName) {
        if (!m_pages) makePages();
        const QString title = TFormInfo::GetTabSAV(tabName, u't');
        // Pages are found by title, in any case of letters. Fields whose tab names give the same
        // title share a page, which keeps the tab name of the first.
        for (int index = 0; index < m_pages->count(); ++index)
            if (m_pages->tabText(index).compare(title, Qt::CaseInsensitive) == 0) return m_pages->widget(index);
        auto* panel = new QWidget;
        // Must precede addTab(): the first page becomes current at once, and the handler then
        // reads this property.
        panel->setProperty(kindProperty, tabName);
        // The tabs cover the panel, so each page needs a picture of its own.
        if (!m_picture.isNull()) addPicture(panel, m_at + QPoint(0, 10));
        m_pages->addTab(panel, title);
        return panel;
    }

    void makePages() {
        m_pages = new QTabWidget(m_panel);
        m_pages->resize(m_panel->size());
        MirrorPageControl(m_pages);
        // Holds a pointer to the form, which must therefore outlive the tabs.
        QObject::connect(m_pages, &QTabWidget::currentChanged, m_pages, [pages = m_pages, form = &m_form] {
            if (const QWidget* page = pages->currentWidget())
                form->HelpKeyword = page->property(kindProperty).toString();
        });
    }

    TFormInfo& m_form;
    QWidget* m_panel;
    QTabWidget* m_pages = nullptr;
    QPixmap m_picture;
    QPoint m_at{5, 5};
    int m_fieldsEnd = 0;
    bool m_leftToRight;
};

}  // namespace

// Can be called again for the same panel, as the old controls are removed first. With no Pelan in
// the form the panel stays empty and hidden.
void buildPlan(TFormInfo& form, QWidget* panel, const std::vector<PlacedField>& fields) {
    if (!panel) return;
    DestroyChildControls(panel);
    form.HelpKeyword.clear();
    panel->hide();  // controls that are made on a showing panel stay invisible
    if (form.Pelan.trimmed().isEmpty()) return;

    PlanBuilder plan(form, panel);
    int index = 0;
    // Hidden fields use up a number too, so their places in the default arrangement stay free and
    // the others don't move up.
    for (const PlacedField& field : fields) plan.add(*field.column, index++, field.problem);
    plan.fitWithoutPicture();
    plan.addInsertButton(form.OnDetail);
    panel->show();
}
