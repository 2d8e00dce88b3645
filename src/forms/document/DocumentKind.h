// The document windows as the rest of the program meets them.
#pragma once

#include "forms/document/DocumentProfile.h"

#include <memory>

class FormFrame;
class FormRegistry;

// Also sets services().documents, by which other windows find the document on show.
void registerDocumentWindows(FormRegistry& registry);
// Copy of this year's document of the form's kinds with the highest number, in a window that isn't shown; null: none.
std::unique_ptr<FormFrame> newestDocument(int objectId, const DocumentProfile& profile);
