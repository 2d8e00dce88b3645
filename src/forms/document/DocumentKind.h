// The document windows as the rest of the program meets them.
#pragma once

#include "forms/document/DocumentProfile.h"

#include <memory>

class FormFrame;
class FormRegistry;

void registerDocumentWindows(FormRegistry& registry);  // also makes the windows reachable as services().documents
// Newest stored document of a form, in a window that isn't shown; null: none.
std::unique_ptr<FormFrame> newestDocument(int objectId, const DocumentProfile& profile);
