// What the rest of the program knows of the data-entry windows.
#pragma once

#include "forms/entry/EntryProfile.h"

class FormRegistry;
struct EntryToShow;

void registerEntryWindows(FormRegistry& registry);
const EntryProfile* entryProfileOf(int type);  // by Objects.Type; null for the other kinds of window
void ShowFromSanad(const EntryToShow& document);
