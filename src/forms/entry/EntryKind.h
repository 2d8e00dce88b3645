// What the rest of the program knows of the data-entry windows.
#pragma once

#include "forms/entry/EntryProfile.h"

#include <memory>

class FormFrame;
class FormRegistry;
struct EntryToShow;

void registerEntryWindows(FormRegistry& registry);
const EntryProfile* entryProfileOf(int type);  // by Objects.Type; null for the other kinds of window
void ShowFromSanad(const EntryToShow& document);
std::unique_ptr<FormFrame> newestPostedRows(int objectId, const EntryProfile& profile);  // see forms/FormKinds.h
