// What a document file keeps about its slices among its records, and how it knows them again after it was edited by
// hand.
#pragma once

#include "host/documents/document.h"
#include "host/documents/json_node.h"

// As the file says them, without the numbers of their groups. A Failure names the place of a wrong value.
std::vector<Slice> ReadSlices(const Node& root, int width, int height);

// Takes the record out of the document's and gives the slices their groups, and the options that the window kept.
void TakeSlicesRecord(const JSON& json, Document& document);

void AddSlicesRecord(const Document& document, DocumentRecords& records);
