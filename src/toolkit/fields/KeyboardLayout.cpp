/*
 * Switches the desktop's keyboard layout under X11 and tells which one is in use. The names of the
 * layouts are read from a property of the root window, and a name's place in that list is the
 * group number that Xkb locks or reports. Each switch notes its group and request number for
 * lastLayoutChange(). Without an X11 display nothing is switched, and the session's language
 * stands in for the layout.
 */
#include "toolkit/fields/KeyboardLayout.h"

#include "session/Direction.h"
#include "session/Session.h"
#include "toolkit/values/LatinKeys.h"

#include <QGuiApplication>

#include <algorithm>

// Xlib comes last, since its macros redefine names such as None and Bool.
#include <X11/XKBlib.h>
#include <X11/Xatom.h>

namespace {

// The root window names rules, model, layouts, variants and options, each ended by a zero; the layouts as "us,ir".
QByteArrayList layoutsOf(Display* display) {
    constexpr long mostWords = 256;
    constexpr int layoutsPlace = 2;
    Atom type = 0;
    int format = 0;
    unsigned long length = 0, unread = 0;
    unsigned char* names = nullptr;
    XGetWindowProperty(display, DefaultRootWindow(display), XInternAtom(display, "_XKB_RULES_NAMES", False), 0,
                       mostWords, False, XA_STRING, &type, &format, &length, &unread, &names);
    if (!names) return {};
    const QByteArray text(reinterpret_cast<const char*>(names), qsizetype(length));
    XFree(names);
    // From "evdev", "pc105", "us,ir" the third piece gives "us" as group 0 and "ir" as group 1.
    // value() returns an empty piece if there are fewer.
    return text.split('\0').value(layoutsPlace).split(',');
}

Display* desktop() {
    const auto* x11 = qGuiApp ? qGuiApp->nativeInterface<QNativeInterface::QX11Application>() : nullptr;
    return x11 ? x11->display() : nullptr;
}

bool writesArabic() {
    Display* display = desktop();
    if (!display) return session().CurrentLanguageId == 3;
    XkbStateRec state{};
    XkbGetState(display, XkbUseCoreKbd, &state);
    return layoutsOf(display).value(state.group) == "ara";
}

LayoutChange lastChange;

void useFirstOf(std::initializer_list<const char*> wanted) {
    Display* display = desktop();
    if (!display) return;
    const QByteArrayList layouts = layoutsOf(display);
    // The order is the preference: the first name that the desktop has wins, and if it has none,
    // the layout stays.
    for (const char* name : wanted) {
        const qsizetype group = layouts.indexOf(name);
        if (group < 0) continue;
        XkbLockGroup(display, XkbUseCoreKbd, unsigned(group));
        // The lock was the last request queued, so its number is one below the next. Another
        // request in between would spoil it.
        lastChange = {unsigned(group), uint32_t(XNextRequest(display) - 1)};
        XFlush(display);
        return;
    }
}

}  // namespace

void SetFarsiKeyboard() {
    useFirstOf({"ir", "af", "ara"});
}

void SetEnglishKeyboard() {
    useFirstOf({"us", "gb"});
}

void setKeyboardForField(bool isLatin) {
    if (isLatin)
        SetEnglishKeyboard();
    else if (!readsFromLeft())
        SetFarsiKeyboard();
}

const LayoutChange& lastLayoutChange() {
    return lastChange;
}

QString latinKeys(const QString& typed) {
    return latinKeys(typed, writesArabic());
}

bool isBlank(const QString& typed) {
    return std::ranges::all_of(typed, [](QChar key) { return key.isSpace() || key.category() == QChar::Other_Format; });
}
