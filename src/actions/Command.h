// A command is a row: name, profiles, parameters, description and function. The program looks commands up in these
// rows, and makes the designer's list and doc/commands.md from them. A name whose rules differ between profiles has two
// rows. actions/common/RowFilters.cpp is a family to learn from.
//
// A saving command may take the statements behind it into its transaction (actions/StatementsBehind.h). If the books
// refuse the data of such a statement, the transaction is undone, and the command runs once more from its first line
// on. The user's answers and the chosen voucher are remembered. Everything else that the command does outside its
// transaction, such as opening a window or sending a message, must bear to happen twice.
#pragma once

#include "actions/Call.h"

#include <functional>
#include <span>
#include <vector>

// A function that takes the plain call or that of its kind of window; a lambda without captures will do.
class Handler {
public:
    template <class Function>
    Handler(Function function) : Handler(+function) {}
    template <class KindCall>
    Handler(void (*function)(KindCall&))
        : m_run([function](Call& call) {
              KindCall own{call};
              function(own);
          }) {}
    template <class KindCall, class Rule>
    Handler(void (*function)(KindCall&, const Rule&), const Rule& rule)
        : m_run([function, rule](Call& call) {
              KindCall own{call};
              function(own, rule);
          }) {}

    void operator()(Call& call) const { m_run(call); }

private:
    std::function<void(Call&)> m_run;
};

// One function for several commands: with(showBalance, {.afterSubtracts = true})
template <class KindCall, class Rule>
Handler with(void (*function)(KindCall&, const Rule&), const std::type_identity_t<Rule>& rule) {
    return Handler(function, rule);
}

struct Command {
    const char* name;  // exact, with its letter case
    In profiles;
    const char* parameters;  // "account[-detail]; amount": ";" between parameters, "," between items of one
    const char* effect;      // one line
    Handler handler;
    Unpack unpack = {};
};

using Commands = std::vector<Command>;

struct CommandFamily {
    const char* title;
    std::span<const Command> commands;
};
