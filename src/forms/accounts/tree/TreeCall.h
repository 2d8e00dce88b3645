// The tree window as its commands see it.
#pragma once

#include "actions/Command.h"
#include "catalog/OwnQueries.h"
#include "catalog/SourceQueries.h"
#include "forms/accounts/codes/CodeNodes.h"

struct TreeState {
    QString Caption, Code, Parent;  // the fields of a node
    bool isNew = false;             // the record on show isn't stored yet
};

class TreeView {
public:
    virtual ~TreeView() = default;
    virtual TreeState& state() = 0;
    virtual TreeFace& tree() = 0;
    virtual void loadTree() = 0;                          // the chosen node stays where it still exists
    virtual QMap<QString, QString> changedOptions() = 0;  // values by DicCode, of all groups
};

struct TreeCall : Call {
    explicit TreeCall(Call& call) : Call(call), view(dynamic_cast<TreeView&>(call.window)), state(view.state()) {}

    TreeView& view;
    TreeState& state;
};
