// The report designer. A stored layout has two pages in it, its elements and its own row; a form has one, the printed
// columns of its grid. Only layouts are made, copied and deleted here.
#pragma once

#include "designer/forms/DesignerFrame.h"

class ColumnsPage;
class FieldList;
class FormRegistry;
class LayoutPage;
class QPushButton;

class TfrmReportWizard : public DesignerFrame {
public:
    enum Page { ElementsPage = 1, OwnRowPage, PrintColumnsPage };

    explicit TfrmReportWizard(const TUserAccess& rights);
    using DesignerFrame::ShowForm;
    // Modal. For a form: the layout that it prints with, or else its printed columns.
    void ShowForm(int FObjectID);

private:
    bool opens(const Design&) const override { return true; }
    QString designOf(const QString& chosen) const override;
    Design blankDesign() const override;
    void draftReplaced(bool byAnother) override;
    void fillPages() override;
    void enterPage(int page) override;
    bool enterOnPage() override;
    bool maySave() override;
    void store() override;
    bool isWholeDefinition() const override { return !m_hasDraft || m_draft.design.isReport(); }
    bool takesKey(const QKeyEvent& key) override;

    void preview();
    void setUpPage();
    void writeFile();
    void readFile();

    int m_callerId = 0;  // the form whose window gives the preview its data
    FieldList* m_fields;
    LayoutPage* m_elements = nullptr;
    PropertySheet* m_report = nullptr;
    ColumnsPage* m_columns = nullptr;
    QList<QPushButton*> m_layoutButtons;
};

// The definition "ReportWizard": its first option names what to open, the second the page.
void registerReportDesigner(FormRegistry& registry);
void showReportDesigner(int objectId);  // for that definition, where the user has the right
