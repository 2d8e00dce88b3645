// The first question of the program. It stands in English and in each language's own words, since nothing is chosen
// yet.
#include "shell/start/LanguageWindow.h"

#include "catalog/Languages.h"
#include "dialogs/ChoiceWindow.h"
#include "dialogs/keyboard/OpeningKeys.h"
#include "session/Direction.h"
#include "session/Session.h"
#include "toolkit/fields/KeyboardLayout.h"

#include <QScopedValueRollback>

bool chooseLanguageAtStart() {
    if (useStoredLanguage()) return true;
    const QList<ProgramLanguage> languages = programLanguages();
    static const QHash<QString, QString> ownNames{{QStringLiteral("Persian"), QStringLiteral("فارسی")},
                                                  {QStringLiteral("Arabic"), QStringLiteral("العربية")}};
    QList<QStringList> rows;
    for (const ProgramLanguage& language : languages) {
        rows << QStringList{language.name, ownNames.value(language.name, language.name)};
    }
    ChoiceWindow window(QStringLiteral("Select Language"), QStringLiteral("chat-dots"),
                        {{QStringLiteral("Language"), 220}, {QStringLiteral("زبان"), 220}});
    window.passed = [&](int row) {  // buttons take the language of the row with the cursor
        const QScopedValueRollback language(session().CurrentLanguageId, languages[row].LanguageId);
        window.speak();
    };
    window.choose = [&](int) {
        keepKeysForNextWindow(window);
        window.accept();
    };
    window.setRows(rows);
    window.setCurrent(offeredLanguage(languages));
    window.passed(window.current());
    if (window.exec() != QDialog::Accepted) return false;
    chooseLanguage(languages[window.current()]);
    if (readsFromLeft()) SetEnglishKeyboard();  // this window, still Persian, may have changed the keyboard
    return true;
}
