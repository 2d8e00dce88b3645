// A command is a row. The rows are the look-up table, the list for those who write forms, and doc/commands.md.
// Where one name differs between profiles it has two rows; actions/common/RowFilters.cpp is a family to learn from.
//
// A command that saves and takes the statements behind it along (actions/StatementsBehind.h) runs twice when the books
// refuse their data: from its first line on, after its transaction was undone. What the user answered or typed when it
// asked, and the voucher that he chose, are remembered. Whatever else it does outside that transaction, such as another
// window, a message that is sent or a document stored before, must bear to come a second time.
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
