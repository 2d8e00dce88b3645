// The form designer: the definitions, six pages of the chosen one, and the properties of what is chosen there.
#pragma once

#include "designer/forms/DesignerFrame.h"

class FormRegistry;
class PackagesPage;
class RecordPage;

class TFrmFormWizard : public DesignerFrame {
public:
    enum Page { FormPage = 1, FieldsPage, GroupsPage, MenusPage, TemplatesPage, PackagePage };

    TFrmFormWizard(std::vector<const CommandTable*> commandTables, const TUserAccess& rights);

private:
    bool opens(const Design& design) const override { return !design.isReport(); }
    Design blankDesign() const override;
    void draftReplaced(bool byAnother) override;
    void fillPages() override;
    void enterPage(int page) override;
    bool needsDraft(int page) const override { return page != PackagePage; }
    bool enterOnPage() override;
    bool maySave() override;

    void tryRules();
    void exportPackage();
    void importPackage();

    PropertySheet* m_form = nullptr;
    QList<RecordPage*> m_recordPages;
    PackagesPage* m_packages = nullptr;
};

// `mainCommands` are those that the start menu may call; `startMenuChanged` follows a change of its definition.
void registerFormDesigner(FormRegistry& registry, const CommandTable& mainCommands,
                          std::function<void()> startMenuChanged);
