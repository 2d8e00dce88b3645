// The form designer: the definitions, six pages of the chosen one, and the properties of what is chosen there. All
// changes go into a draft; nothing is stored before it is saved, and reloading undoes them.
#pragma once

#include "designer/forms/PropertySheet.h"
#include "dialogs/DialogFrame.h"

class DefinitionList;
class FormRegistry;
class PackagesPage;
class QStackedWidget;
class QTabBar;
class RecordPage;

class TFrmFormWizard : public DialogFrame {
public:
    enum Page { FormPage = 1, FieldsPage, GroupsPage, MenusPage, TemplatesPage, PackagePage };

    // `rights` are the user's on the definition "FormWizard": he may look with any, and needs them to store.
    TFrmFormWizard(std::vector<const CommandTable*> commandTables, const TUserAccess& rights);
    void ShowForm(const QString& name, int page);  // modal; without a name the user chooses

private:
    void buildPages();
    void buildButtons();
    std::function<void()> guarded(void (TFrmFormWizard::*action)());

    void showPage(int page);
    void showDraft();
    void open(const QString& name);
    void openChosen();
    void reload();
    bool mayLeaveDraft();
    QString askName(const QString& title, const QString& preset);

    void create();
    void copy();
    void begin(const Design& design);
    void save();
    bool agreesToProblems();
    bool agreesToOverwrite();
    void remove();
    void tryRules();
    void exportPackage();
    void importPackage();

    void reject() override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool takesKey(const QKeyEvent& key);
    bool enter();

    Draft m_draft;
    QString m_storedName;  // "" for a draft that was never saved
    bool m_hasDraft = false;
    TUserAccess m_rights;
    DefinitionList* m_definitions;
    QTabBar* m_tabs;
    QStackedWidget* m_pages;
    PropertySheet* m_form = nullptr;
    QList<RecordPage*> m_recordPages;
    PackagesPage* m_packages = nullptr;
};

// `mainCommands` are those that the start menu may call; `startMenuChanged` follows a change of its definition.
void registerFormDesigner(FormRegistry& registry, const CommandTable& mainCommands,
                          std::function<void()> startMenuChanged);
