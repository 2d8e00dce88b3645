#include "session/Services.h"

namespace {

// Stand here until the program has windows: nobody is asked, so every question is answered with the careful answer.
struct NoMessages : MessageBoxes {
    int show(const QString&, const QString&, BoxIcon, BoxButtons buttons, int) override {
        return buttons == BoxButtons::One ? AnswerYes : AnswerCancel;
    }
};
struct NoWaiting : WaitBoxes {
    void open(int) override {}
    void step(int, const QString&) override {}
    void close() override {}
};
struct NoAlerts : Alerts {
    void show(const QString&, const QString&, bool) override {}
};
struct NoDefinitions : Definitions {
    QString open(const QString&, const QString&, const QString&) override { return {}; }
    QString open(int, const QString&, const QString&) override { return {}; }
    QString run(const QString&, const QString&, const QString&, const QString&) override { return {}; }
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

Services silentServices() {
    static NoMessages messages;
    static NoWaiting waiting;
    static NoAlerts alerts;
    static NoDefinitions definitions;
    return {&messages, &waiting, &alerts, &definitions};
}

Services& services() {
    static Services current = silentServices();
    return current;
}

int ShowDialogBox(const QString& title, const QString& notes, BoxIcon icon, BoxButtons buttons, int defaultButton) {
    return services().messages->show(title, notes, icon, buttons, defaultButton);
}

void ShowInfoBox(const QString& text) {
    ShowDialogBox({}, text, BoxIcon::Information, BoxButtons::One);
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
void StepWaitBoxText(int value, const QString& caption) {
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

QString ShowObject(const QString& name, const QString& option1, const QString& option2) {
    return services().definitions->open(name, option1, option2);
}

QString ShowObject(int objectId, const QString& option1, const QString& option2) {
    return services().definitions->open(objectId, option1, option2);
}
