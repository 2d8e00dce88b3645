// The document windows as the rest of the program meets them.
#pragma once

#include "forms/document/DocumentProfile.h"

#include <memory>

class FormFrame;
class FormRegistry;

// Also sets services().documents, by which other windows find the document on show.
void registerDocumentWindows(FormRegistry& registry);
// Last document that the form has stored this year, in a window that isn't shown; null: none.
std::unique_ptr<FormFrame> newestDocument(int objectId, const DocumentProfile& profile);
