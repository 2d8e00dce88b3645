// Paper, direction, margins and printer of a report. Who may edit the report keeps the paper with it for everybody,
// else it is that of this print. The printer is kept on this station.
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
