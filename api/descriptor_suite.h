/* Action descriptors: an ordered collection of typed values, each under a four-letter key. What the editor records of
   a run, and gives back when it is replayed. Plain C. */
#ifndef TRIMWELL_API_DESCRIPTOR_SUITE_H
#define TRIMWELL_API_DESCRIPTOR_SUITE_H

#include "api/host_types.h"

#define kVDDescriptorSuiteName "Vandel Action Descriptor Suite"
#define kVDDescriptorSuiteVersion 2

/* Unit of a value in percent. */
#define kVDUnitPercent VD_CODE('#', 'P', 'r', 'c')

typedef struct VDDescriptorBody* VDDescriptor;
typedef struct VDListBody* VDList;

/* A read gives kVDErrorMissingKey or kVDErrorWrongType and changes nothing when there is no such value. A write
   replaces the value of a key that is there already, at its old place; the bytes are copied. An alias is the path of a
   file or folder, in UTF-8; a zero byte may end it. */
typedef struct VDDescriptorSuite {
  uint32_t size;
  uint32_t version;

  /* A new, empty descriptor; the caller frees it. */
  VDError (*Make)(VDDescriptor* descriptor);
  VDError (*Free)(VDDescriptor descriptor);

  /* A new descriptor out of its stream form; the caller frees it and keeps the handle. Damaged bytes are refused. */
  VDError (*FromHandle)(VDHandle handle, VDDescriptor* descriptor);

  /* The stream form in a new handle, which belongs to the caller. */
  VDError (*ToHandle)(VDDescriptor descriptor, VDHandle* handle);

  /* Both may be null: this plug-in never lists a recording. */
  VDError (*GetCount)(VDDescriptor descriptor, uint32_t* count);
  VDError (*GetKey)(VDDescriptor descriptor, uint32_t index, VDCode* key); /* index from 0 */

  VDError (*GetInteger)(VDDescriptor descriptor, VDCode key, int32_t* value);
  VDError (*GetFloat)(VDDescriptor descriptor, VDCode key, double* value);
  VDError (*GetUnitFloat)(VDDescriptor descriptor, VDCode key, VDCode* unit, double* value);
  VDError (*GetBoolean)(VDDescriptor descriptor, VDCode key, uint8_t* value); /* 0 or 1 */
  /* The length of a text in bytes, without its final zero. */
  VDError (*GetStringLength)(VDDescriptor descriptor, VDCode key, int64_t* length);
  /* As much of the text as fits, always ended by a zero byte; `capacity` counts that byte too. */
  VDError (*GetString)(VDDescriptor descriptor, VDCode key, char* text, int64_t capacity);
  VDError (*GetEnumerated)(VDDescriptor descriptor, VDCode key, VDCode* type, VDCode* value);
  /* A new handle with the alias's bytes; the caller disposes of it. */
  VDError (*GetAlias)(VDDescriptor descriptor, VDCode key, VDHandle* alias);
  /* A copy of the list; the caller frees it. */
  VDError (*GetList)(VDDescriptor descriptor, VDCode key, VDList* list);
  VDError (*GetDataLength)(VDDescriptor descriptor, VDCode key, int64_t* length);
  /* All of the data, which GetDataLength measures. */
  VDError (*GetData)(VDDescriptor descriptor, VDCode key, void* data);

  VDError (*PutInteger)(VDDescriptor descriptor, VDCode key, int32_t value);
  VDError (*PutFloat)(VDDescriptor descriptor, VDCode key, double value);
  VDError (*PutUnitFloat)(VDDescriptor descriptor, VDCode key, VDCode unit, double value);
  VDError (*PutBoolean)(VDDescriptor descriptor, VDCode key, uint8_t value);
  VDError (*PutString)(VDDescriptor descriptor, VDCode key, const char* text);
  VDError (*PutEnumerated)(VDDescriptor descriptor, VDCode key, VDCode type, VDCode value);
  VDError (*PutAlias)(VDDescriptor descriptor, VDCode key, VDHandle alias); /* the caller keeps the handle */
  VDError (*PutList)(VDDescriptor descriptor, VDCode key, VDList list);     /* the caller keeps the list */
  VDError (*PutData)(VDDescriptor descriptor, VDCode key, int64_t length, const void* data);
} VDDescriptorSuite;

#endif
