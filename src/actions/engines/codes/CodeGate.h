// The one gate for codes. Every save asks it, before anything is written: what was typed, pasted or read from a sheet
// must exist, and a group is no choice where its cell takes none. It only looks.
//
//     const auto refused = findRefusedCode(codesInRows(form, grid, rows), [&](const CodeToSave& code) { … });
//     if (refused) refuse(call, *refused);
#pragma once

#include "actions/engines/messages/Refusals.h"

#include <functional>

struct CodeToSave {
    QString table;  // "Subject"
    QString code;
    QString field;         // gets the cursor
    int row = 0;           // 0: a field of the header
    bool isStored = true;  // the field is one of the record's
    bool takesGroups = false;
    bool isSold = false;  // from that store
    int owner = 0;        // the id of who or what had it when it was chosen; 0: nobody knows
};
using CodesToSave = std::vector<CodeToSave>;

CodesToSave codesInRows(const TFormInfo& form, const GridTable& grid, const std::vector<int>& rows);
CodesToSave codesInHeader(const TFormInfo& form);

// Codes that the stored record has already are accepted, since they may be older than the table of codes. The record is
// only read for codes that a first statement hasn't found sound.
using HasAlready = std::function<bool(const CodeToSave&)>;
std::optional<Refusal> findRefusedCode(const CodesToSave& codes, const HasAlready& hasAlready);
