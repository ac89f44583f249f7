// Finds suites, tables and constants by four-character codes.
#pragma once

#include <cstdint>

#include "imaging/suites/suite_table.h"

struct BottleneckSuiteRecord {
  uint32_t code;
  uint16_t version;
  SuiteTable procedures;  // empty slots are null
};

// For the suites whose procedures live in other folders: "filt", "hilv" and "path". Nothing is called yet.
void RegisterSuiteTable(uint32_t code, SuiteTable (*get_table)());

// Null for an unknown code.
const BottleneckSuiteRecord* FindSuite(uint32_t code);

// Answers a number, a code or an address for a key: signature "7QIM" has constants and tables, "7QXM" the records of
// suites. An unknown pair answers false and leaves `value` as it is.
bool GetBottleneckProperty(uint32_t signature, uint32_t key, uintptr_t* value);
