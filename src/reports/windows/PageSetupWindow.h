// Sets paper, direction, margins and printer of a report. The paper holds for everybody if the user may edit the
// report, else for this print alone. The printer holds for this station.
#pragma once

#include "dialogs/DialogFrame.h"
#include "reports/ReportPage.h"

class QComboBox;
class QDoubleSpinBox;
class QGridLayout;

class PageSetupWindow : public DialogFrame {
public:
    static bool ask(ReportPage& page, int reportId, const QString& reportName, QWidget* parent = nullptr);

    void accept() override;

private:
    PageSetupWindow(const ReportPage& page, const QString& printer, QWidget* parent);
    void addField(const QString& label, QWidget* editor, int row, int column, int span = 1);
    QDoubleSpinBox* addMeasure(const QString& label, double value, double most, int row, int column);
    void takePaper();
    ReportPage page() const;

    QGridLayout* m_fields;
    QComboBox *m_paper, *m_direction, *m_printer;
    QDoubleSpinBox *m_width, *m_height, *m_top, *m_bottom, *m_right, *m_left;
};
