#include "shell/company/Reminders.h"

#include "catalog/DmHesab.h"
#include "catalog/OwnQueries.h"
#include "catalog/menus/Menus.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/values/Texts.h"

#include <QLabel>
#include <QListWidget>
#include <QVBoxLayout>

namespace {

constexpr Phrase title{u"یادآوری‌ها", u"Reminders", u"التذكيرات"};

}  // namespace

Reminders::Reminders(QWidget* parent) : Plate(parent), m_list(new QListWidget(this)) {
    auto* caption = new QLabel(title, this);
    caption->setFont(textFont(10.5, true));
    m_list->setFrameShape(QFrame::NoFrame);
    m_list->setWordWrap(true);
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(12, 8, 12, 12);
    all->addWidget(caption);
    all->addWidget(m_list);
    connect(m_list, &QListWidget::itemChanged, this, [](const QListWidgetItem* item) {
        companyQuery().RunSQL(sql("Update Warning Set Tik=%n Where ID=%n", item->checkState() == Qt::Checked ? 1 : 0,
                                  item->data(Qt::UserRole).toInt()));
    });
    hide();
}

int Reminders::count() const {
    return m_list->count();
}

void Reminders::reload() {
    const QSignalBlocker quiet(m_list);
    m_list->clear();
    if (session().ChkWarningFlag && DmHesab().isOpen()) {
        TZyQuery lines = companyRecords(
            QStringLiteral("Select Top 100 ID,Sharh From Warning Where isnull(Tik,0)=0 Order By ID Desc"));
        const bool mayTick = !lines.atEnd() && mayChangeForAll();
        for (; !lines.atEnd(); lines.next()) {
            auto* item = new QListWidgetItem(lines.text(u"Sharh"), m_list);
            item->setData(Qt::UserRole, lines.integer(u"ID"));
            item->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsUserCheckable);
            if (mayTick) item->setCheckState(Qt::Unchecked);
        }
    }
    setVisible(m_list->count() > 0);
}
