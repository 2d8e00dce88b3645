/*
 * Puts two built-in dialogs into the form registry by name. Each entry is a function that creates
 * a FixedWindow, whose showForm checks the user's right and then runs the dialog until it is
 * closed.
 */
#include "forms/FixedWindows.h"

#include "admin/users/Users.h"
#include "admin/users/UsersWindow.h"
#include "dialogs/tools/About.h"
#include "forms/FormRegistry.h"
#include "session/MessageNumbers.h"
#include "session/Services.h"
#include "session/Session.h"

namespace {

enum class OpenTo { Viewers, Supervisors };

template <class Dialog, OpenTo openTo = OpenTo::Viewers>
class FixedWindow : public FormWindow {
public:
    // Supervisor windows ask only for the supervisor mark, the others only for the right on
    // objectId. The answer is empty whether the dialog opened or not.
    QString showForm(int objectId, const QString&, const QString&) override {
        // Rights on the users' window would be no barrier: whoever passes it can give himself any.
        if (openTo == OpenTo::Supervisors && session().CurrentUserSupervisor != 1)
            ShowInfoBox(messageText(messages::noRight));
        else if (openTo == OpenTo::Supervisors || mayOpenWindow(objectId))
            Dialog().exec();
        return {};
    }
};

}  // namespace

void registerFixedWindows(FormRegistry& registry) {
    registry.add(QStringLiteral("FrmAbout"), [] { return new FixedWindow<TFrmAbout>; });
    registry.add(QStringLiteral("FrmUsers"), [] { return new FixedWindow<UsersWindow, OpenTo::Supervisors>; });
}
