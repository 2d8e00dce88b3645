/*
 * Shows a heading and, under it, the names of the rows in Users that reload() reads. The
 * constructor leaves the list empty and the plate hidden, and reload() doesn't show it either:
 * whoever wants it seen must do both.
 */
#include "shell/window/UserList.h"

#include "catalog/OwnQueries.h"
#include "session/Texts.h"
#include "toolkit/look/Fonts.h"

#include <QLabel>
#include <QListWidget>
#include <QVBoxLayout>

UserList::UserList(QWidget* parent) : Plate(parent), m_list(new QListWidget(this)) {
    auto* caption = new QLabel(Phrase{u"کاربران", u"Users", u"المستخدمون"}, this);
    caption->setFont(textFont(10.5, true));
    m_list->setFrameShape(QFrame::NoFrame);
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(12, 8, 12, 12);
    all->addWidget(caption);
    all->addWidget(m_list);
    hide();
}

void UserList::reload() {
    constexpr Phrase loggedOn{u"%1 (در برنامه)", u"%1 (logged on)", u"%1 (متصل)"};
    // Items are only ever added below, so a second call without this would name everybody twice.
    m_list->clear();
    TZyQuery users = mainQuery();
    users.ExecSQL(QStringLiteral("Select U5,U9 From Users Where ParentCode=6 Order By Sorting"));
    for (; !users.atEnd(); users.next()) {
        const QString name = users.text(u"U5").trimmed();
        // U9 picks the phrase, and %1 in it takes the name.
        m_list->addItem(users.boolean(u"U9") ? loggedOn.text().arg(name) : name);
    }
}
