// The commands of the main window and of the company list. Like every window they hand other names to the library.
#pragma once

#include "actions/CommandTable.h"

const CommandTable& shellCommands();

// The context in which a window of the shell runs its commands.
template <class Window>
class ShellContext : public CommandWindow {
public:
    ShellContext(Window& window, In profile) : owner(window), m_profile(profile) {}
    Window& owner;

    In profile() const override { return m_profile; }
    QWidget* widget() override { return &owner; }
    void ActionForm(const QString& name, const QString& p1, const QString& p2, const QString& p3,
                    QString& result) override {
        if (!shellCommands().run(m_profile, *this, name, p1, p2, p3, result))
            CommandWindow::ActionForm(name, p1, p2, p3, result);
    }

private:
    In m_profile;
};

template <class Window>
struct ShellCall : Call {
    explicit ShellCall(Call& call) : Call(call), owner(dynamic_cast<ShellContext<Window>&>(call.window).owner) {}
    Window& owner;
};
