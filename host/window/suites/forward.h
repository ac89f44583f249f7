// Turns members of our classes into the plain functions of a suite's table. The first argument is the handle: a null
// or destroyed one answers zero. The others and the result are converted between the interface's values and Qt's.
#pragma once

#include <functional>
#include <type_traits>

#include "host/window/conversions.h"

namespace window {
namespace forwarding {

template <class T>
decltype(auto) In(T value) {
  if constexpr (std::is_same_v<T, const char*> || std::is_same_v<T, KVXRect> || std::is_same_v<T, KVXPoint> ||
                std::is_same_v<T, KVXColor>) {
    return ToQt(value);
  } else {
    return value;
  }
}

template <class Result, class T>
Result Out(const T& value) {
  if constexpr (std::is_same_v<T, QString>) {
    return AnswerText(value);
  } else if constexpr (std::is_same_v<T, QRect> || std::is_same_v<T, QPoint> || std::is_same_v<T, QColor>) {
    return ToKVX(value);
  } else {
    return value;
  }
}

template <class Result>
Result Nothing() {
  if constexpr (std::is_same_v<Result, const char*>) {
    return "";
  } else {
    return Result();
  }
}

}  // namespace forwarding

// `kMember` is a member function, a data member (read without an argument, written with one) or a function whose first
// parameter is the object. The table's slot gives the types.
template <class Object, auto kMember, class Result, class Handle, class... Arguments>
Result Forward(Handle handle, Arguments... arguments) {
  Object* object = Object::From(handle);
  if (object == nullptr) return forwarding::Nothing<Result>();
  if constexpr (std::is_member_object_pointer_v<decltype(kMember)> && sizeof...(Arguments) == 1) {
    ((object->*kMember = forwarding::In(arguments)), ...);
  } else if constexpr (std::is_void_v<Result>) {
    std::invoke(kMember, *object, forwarding::In(arguments)...);
  } else {
    return forwarding::Out<Result>(std::invoke(kMember, *object, forwarding::In(arguments)...));
  }
}

}  // namespace window
