// What isn't a cashier's: he neither reads nor changes it. All of it runs in the program's thread.
#pragma once

#include "reports/PrintCapture.h"

class Others {
public:
    Others();  // marks in the books what his rights close

    QString shown(const Printout& paper);  // where one of the marks is, also in the clipboard; empty: nowhere
    QStringList changed() const;           // rows that were there before him and are gone, or not the same

private:
    QStringList m_rows;
    std::shared_ptr<const ReportPages> m_lastPaper;
};
