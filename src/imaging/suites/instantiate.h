// For the files that hold a suite's templates: compiles the instances that its header promises.
#pragma once

#include <cstdint>

#define INSTANTIATE_PROCEDURE(...) template decltype(__VA_ARGS__) __VA_ARGS__

#define INSTANTIATE_FOR_INTEGERS(Name)  \
  INSTANTIATE_PROCEDURE(Name<uint8_t>); \
  INSTANTIATE_PROCEDURE(Name<uint16_t>)

#define INSTANTIATE_FOR_ALL_DEPTHS(Name) \
  INSTANTIATE_FOR_INTEGERS(Name);        \
  INSTANTIATE_PROCEDURE(Name<float>)
