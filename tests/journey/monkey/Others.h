// What isn't his who has rights of his own: he neither reads nor changes it. All of it runs in the program's thread.
#pragma once

#include "Monkey.h"
#include "admin/users/Users.h"
#include "reports/PrintCapture.h"

Rights rightsOf(Role role);

class Others {
public:
    explicit Others(Role role);  // marks in the books what his rights close

    QString shown(const Printout& paper);  // where one of the marks is, also in the clipboard; empty: nowhere
    QStringList changed() const;           // rows that were there before him and are gone, or not the same

private:
    Role m_role;
    QStringList m_rows;
    std::shared_ptr<const ReportPages> m_lastPaper;
};
