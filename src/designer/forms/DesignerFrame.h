// What the form designer and the report designer share: the list of definitions beside the pages, the draft with its
// five buttons, and the rights. Nothing is stored before the draft is saved, and reloading undoes its changes.
#pragma once

#include "catalog/DmLocal.h"
#include "designer/forms/DefinitionList.h"
#include "designer/forms/DesignerParts.h"
#include "designer/forms/PropertySheet.h"
#include "dialogs/DialogFrame.h"

class QLabel;
class QStackedWidget;
class QTabBar;
class TFormInfo;

struct DesignerLook {
    const char* icon;
    const char* definition;  // its own
    Phrase title, create, remove;
    DefinitionList::Use list;
    int listWidth;
};

class DesignerFrame : public DialogFrame {
public:
    void ShowForm(const QString& name, int page);  // modal; without a name the user chooses

protected:
    // `rights` are the user's on the designer's own definition: he may look with any, and needs them to store.
    DesignerFrame(const DesignerLook& look, const TUserAccess& rights);

    virtual bool opens(const Design& design) const = 0;
    virtual QString designOf(const QString& chosen) const { return chosen; }  // the definition to open for the choice
    virtual Design blankDesign() const = 0;
    virtual void draftReplaced(bool /*byAnother*/) {}  // false: the same definition was read again
    virtual void fillPages() = 0;
    virtual void enterPage(int page) = 0;  // from 1; gives it the keyboard
    virtual bool enterOnPage() { return false; }
    virtual bool maySave() { return true; }
    virtual void store() { storeDesign(m_draft.design); }
    virtual bool needsDraft(int /*page*/) const { return true; }  // false: the page shows before a definition is chosen
    virtual bool isWholeDefinition() const { return true; }       // only such a draft is copied or deleted
    virtual bool takesKey(const QKeyEvent& key);

    void addPage(const Phrase& title, QWidget* page);
    void addDraftButtons(const std::function<void()>& addOwn = {});  // `addOwn` adds a designer's buttons behind "Save"
    ButtonMaker pageButtons();
    std::function<void()> guarded(std::function<void()> action);
    // Mistakes that the stored definition has already aren't asked about again.
    bool agreesToProblems(const std::function<QStringList(const Design&)>& problemsOf);
    static void require(bool holds, const QString& otherwise);
    void requireRightToImport() const;

    void showPage(int page);
    void showNextPage(int step);
    void open(const QString& name);
    void reload();
    bool mayLeaveDraft();

    Draft m_draft;
    QString m_storedName;  // "" for a draft that was never saved
    bool m_hasDraft = false;
    DefinitionList* m_definitions;
    QBoxLayout* m_side;  // the column of that list
    QTabBar* m_tabs;

private:
    void showDraft();
    void turnPage();
    void openChosen();
    QString askName(const QString& title, const QString& preset);
    void create();
    void copy();
    void begin(const Design& design);
    void hint(const QString& text);  // "": none
    void save();
    bool agreesToOverwrite();
    void remove();

    void reject() override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool enter();

    DesignerLook m_look;
    TUserAccess m_rights;
    QStackedWidget* m_pages;
    QLabel* m_hint;  // tells what a copy still needs, or what its kind lacks
    QList<QPushButton*> m_wholeButtons;
};

// The user's rights on a designer's own definition; nothing, and he is told so, where he may not open it.
std::optional<TUserAccess> designerRights(int objectId);
TFormInfo* formOnShow(int objectId);  // form of the definition's open window; null: no window shows it
