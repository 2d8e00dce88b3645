#include "toolkit/fields/LatinShortcuts.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QWindow>

#include <string_view>

// As a key of the desktop: shortcuts first, then the field. Only the headers for Qt's tests declare it.
QT_BEGIN_NAMESPACE
Q_GUI_EXPORT void qt_handleKeyEvent(QWindow* window, QEvent::Type type, int key, Qt::KeyboardModifiers modifiers,
                                    const QString& text, bool isRepeated, ushort count);
QT_END_NAMESPACE

namespace {

struct LetterRow {
    quint32 firstKey;  // as X11 and Wayland number them
    std::string_view letters;
};
constexpr LetterRow letterRows[] = {{24, "QWERTYUIOP"}, {38, "ASDFGHJKL"}, {52, "ZXCVBNM"}};

char letterInPlace(quint32 key) {
    for (const LetterRow& row : letterRows)
        if (key >= row.firstKey && key - row.firstKey < row.letters.size()) return row.letters[key - row.firstKey];
    return 0;
}

class LatinShortcuts : public QObject {
public:
    using QObject::QObject;

private:
    bool eventFilter(QObject* receiver, QEvent* event) override {
        const QEvent::Type type = event->type();
        const bool isQuestion = type == QEvent::ShortcutOverride;
        const bool isKey = (type == QEvent::KeyPress || type == QEvent::KeyRelease) && receiver->isWindowType();
        if (!isQuestion && !isKey) return false;
        const auto& key = *static_cast<QKeyEvent*>(event);
        const bool isForeignLetter = key.key() > 0xFF && key.key() < Qt::Key_Escape;
        if (!isForeignLetter || !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier))) return false;
        const char letter = letterInPlace(key.nativeScanCode());
        if (!letter) return false;
        // Cells complete their text when they hear of a command. They are asked again, with the Latin letter.
        if (isQuestion) return true;
        // With a Latin layout, Ctrl writes a control character, and Alt a small letter.
        const QString text(QChar(char16_t(key.modifiers() & Qt::ControlModifier ? letter & 0x1F : letter | 0x20)));
        if (event->spontaneous()) {
            qt_handleKeyEvent(static_cast<QWindow*>(receiver), type, letter, key.modifiers(), text, key.isAutoRepeat(),
                              ushort(key.count()));
        } else {  // a kept key is sent at once, or the keys behind it would overtake it
            QKeyEvent latin(type, letter, key.modifiers(), text, key.isAutoRepeat(), ushort(key.count()));
            QCoreApplication::sendEvent(receiver, &latin);
        }
        return true;
    }
};

}  // namespace

void findShortcutsWithoutLatinLayout() {
    qGuiApp->installEventFilter(new LatinShortcuts(qGuiApp));
}
