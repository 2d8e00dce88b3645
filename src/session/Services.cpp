#include "session/Services.h"

#include <QDesktopServices>
#include <QUrl>

#include <stdexcept>

namespace {

// Stands in for every service that nobody has installed.
class StandIn : MessageBoxes, WaitBoxes, Alerts, Definitions, Prompts, BackupQuestions {
public:
    enum Manner { Throws, Silent };
    explicit StandIn(Manner manner) : m_manner(manner) {}

    Services standIns() {
        Services all;
        all.messages = this;
        all.waiting = this;
        all.alerts = this;
        all.definitions = this;
        all.prompts = this;
        all.backupQuestions = this;
        standIn(all.editCell, "editCell");
        standIn(all.editRecord, "editRecord");
        standIn(all.chooseColumns, "chooseColumns");
        standIn(all.menuOpened, "menuOpened");
        standIn(all.sendToMirror, "sendToMirror");
        return all;
    }

private:
    template <class Result = void>
    Result missing(const char* name, const QString& about = {}) const {
        if (m_manner == Silent) return Result();
        const QString reason =
            QStringLiteral("The service \"%1\" is not installed. %2").arg(QLatin1String(name), about);
        throw std::logic_error(reason.trimmed().toStdString());
    }
    template <class Result, class... Arguments>
    void standIn(std::function<Result(Arguments...)>& service, const char* name) const {
        service = [this, name](Arguments...) { return missing<Result>(name); };
    }

    int show(const QString&, const QString& notes, BoxIcon, BoxButtons buttons, int) override {
        missing("messages", notes);
        return buttons == BoxButtons::One ? AnswerYes : AnswerCancel;
    }
    void open(int) override { missing("waiting"); }
    void step(int, const QString&) override { missing("waiting"); }
    void close() override {}  // called from destructors
    void show(const QString& text, const QString&, bool) override { missing("alerts", text); }
    QString open(const QString& name, const QString&, const QString&, const Opening&) override {
        return missing<QString>("definitions", name);
    }
    QString open(int, const QString&, const QString&, const Opening&) override {
        return missing<QString>("definitions");
    }
    QString run(const QString& action, const QString&, const QString&, const QString&) override {
        return missing<QString>("definitions", action);
    }
    QString askValue(const ValueQuestion& question) override { return missing<QString>("prompts", question.title); }
    std::optional<QString> askNote(const QString& title, const QString&) override {
        return missing<std::optional<QString>>("prompts", title);
    }
    void showError(const QString& text) override { silentPrompts().showError(text); }  // called in catch blocks
    QString chooseFile(const QString&, const QString&) override { return missing<QString>("backupQuestions"); }
    QString newPassword() override { return missing<QString>("backupQuestions"); }
    QString password(const QString&) override { return missing<QString>("backupQuestions"); }

    const Manner m_manner;
};

struct StockBox {
    int title, notes;
    BoxIcon icon;
    BoxButtons buttons;
};

// Title and text of the stock questions are numbers of the message table; 0 is an empty text.
StockBox stockBox(int kind) {
    if (kind == 1) return {22, 24, BoxIcon::Error, BoxButtons::YesNo};
    if (kind == 3) return {17, 0, BoxIcon::Error, BoxButtons::One};
    return {21, 25, BoxIcon::Question, BoxButtons::YesNo};
}

}  // namespace

Services missingServices() {
    static StandIn loud(StandIn::Throws);
    return loud.standIns();
}

Services silentServices() {
    static StandIn quiet(StandIn::Silent);
    return quiet.standIns();
}

Services& services() {
    static Services current = missingServices();
    return current;
}

int ShowDialogBox(const QString& title, const QString& notes, BoxIcon icon, BoxButtons buttons, int defaultButton) {
    return services().messages->show(title, notes, icon, buttons, defaultButton);
}

void ShowInfoBox(const QString& text) {
    ShowDialogBox({}, text, BoxIcon::Information, BoxButtons::One);
}

void tellOfFile(const QString& text, const QString& file) {
    if (ShowDialogBox({}, text.arg(file), BoxIcon::Information, BoxButtons::OneOrOpen) == AnswerNo)
        QDesktopServices::openUrl(QUrl::fromLocalFile(file));
}

bool confirm(const QString& question, const QString& title, BoxIcon icon) {
    return ShowDialogBox(title, question, icon, BoxButtons::YesNo, 1) == AnswerYes;
}

bool confirmUsual(const QString& question, const QString& title, BoxIcon icon) {
    return ShowDialogBox(title, question, icon, BoxButtons::YesNo) == AnswerYes;
}

int ShowConfirmBox(int kind) {
    const StockBox box = stockBox(kind);
    return ShowDialogBox(messageText(box.title), messageText(box.notes), box.icon, box.buttons);
}

void ShowWaitBox(int maximum) {
    services().waiting->open(maximum);
}
void StepWaitBox(int value) {
    services().waiting->step(value, {});
}
void SetWaitDProgressText(int value, const QString& caption) {
    services().waiting->step(value, caption);
}
void CloseWaitBox() {
    services().waiting->close();
}
void ShowAlert(const QString& text, const QString& header) {
    services().alerts->show(text, header, false);
}
void ShowAlertErr(const QString& text, const QString& header) {
    services().alerts->show(text, header, true);
}

bool documentWindowShows() {
    return services().documents->onShow() || services().vouchers->Visible();
}

QString ShowObject(const QString& name, const QString& option1, const QString& option2, const Opening& opening) {
    return services().definitions->open(name, option1, option2, opening);
}

QString ShowObject(int objectId, const QString& option1, const QString& option2, const Opening& opening) {
    return services().definitions->open(objectId, option1, option2, opening);
}
