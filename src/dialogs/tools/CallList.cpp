/*
 * Keeps the list of calls in two markers: PhoneList, which the user may edit in the window, and
 * CallLog, which gets the calls alone. The window reads the list when it is made and writes it
 * back when it hides. addToCallList writes to both markers and also into a visible window, whose
 * text would otherwise overwrite the new call on hiding.
 */
#include "dialogs/tools/CallList.h"

#include "catalog/menus/Menus.h"
#include "dialogs/DialogFrame.h"
#include "session/Markers.h"

#include <QBoxLayout>
#include <QPointer>
#include <QTextEdit>

namespace {

// Until PhoneList is set, the list starts from the plain log.
QStringList storedList() {
    return markerLines(isSet(Marker::PhoneList) ? Marker::PhoneList : Marker::CallLog);
}

void store(Marker file, const QStringList& lines) {
    const QString text = lines.join(u'\n');
    setMarker(file, text.isEmpty() ? text : text + u'\n');
}

class TFrmListTel : public DialogFrame {
public:
    TFrmListTel() : DialogFrame("telephone") {
        setAttribute(Qt::WA_DeleteOnClose);
        setHeading(Phrase{u"ليست تماسها", u"Calls", u"قائمة المكالمات"});
        Memo->setAcceptRichText(false);
        Memo->setTabChangesFocus(true);
        Memo->setPlaceholderText(Phrase{
            u"هنوز تماسی ثبت نشده است. مودم کالر آی‌دی در منوی «درگاه کالر آی‌دی» تنظیم می‌شود.",
            u"No calls yet. The caller-ID modem is set under \"Caller ID port\".",
            u"لا مكالمات بعد. يضبط مودم إظهار المتصل من «منفذ إظهار المتصل»."});
        Memo->setPlainText(storedList().join(u'\n'));
        Memo->moveCursor(QTextCursor::End);
        body().addWidget(Memo);
        addClose();
        Memo->setReadOnly(!mayChangeForAll());
        if (!Memo->isReadOnly())
            addButton(Phrase{u"حذف ليست", u"Delete the list", u"حذف القائمة"}, {}, [this] {
                Memo->clear();
                // The log must go too, or storedList would fall back to it; PhoneList is emptied
                // by hideEvent.
                clearMarker(Marker::CallLog);
            });
        resize(720, 420);
    }
    // Hiding here still reaches this class's hideEvent, with Memo alive; in the base destructor
    // the override would no longer be called.
    ~TFrmListTel() override { hide(); }  // when it goes with the window below it

    QTextEdit* Memo = new QTextEdit(this);

private:
    void hideEvent(QHideEvent*) override {
        if (!Memo->isReadOnly()) store(Marker::PhoneList, {Memo->toPlainText()});
    }
};

QPointer<TFrmListTel> window;

}  // namespace

// Made anew over the active window: one that belongs to another would take no input.
void showCallList() {
    // Closing first saves the old window's text, which the new one then reads.
    if (window) window->close();
    window = new TFrmListTel;
    window->show();
    window->activateWindow();
}

void addToCallList(const QString& line) {
    // Before the log is written: with PhoneList unset, storedList reads the log and would
    // otherwise hold the new line twice.
    store(Marker::PhoneList, storedList() << line);
    store(Marker::CallLog, markerLines(Marker::CallLog) << line);
    if (!window || !window->isVisible()) return;
    QTextCursor end(window->Memo->document());
    end.movePosition(QTextCursor::End);
    // A memo that ends in an empty line takes the call there, without a further line break.
    end.insertText(end.atBlockStart() ? line : u'\n' + line);
}
