// The document windows as the rest of the program meets them.
#pragma once

#include "forms/document/DocumentProfile.h"

#include <memory>

class FormFrame;
class FormRegistry;

void registerDocumentWindows(FormRegistry& registry);  // and installs services().documents
std::unique_ptr<FormFrame> newestDocument(int objectId, const DocumentProfile& profile);  // see forms/FormKinds.h
