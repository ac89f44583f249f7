// The plug-in may destroy an item or a dialog in any of its procedures, while our code and Qt's are still at work on
// it further up the stack. So destroying only marks the object, and Qt deletes it when the stack has unwound.
#pragma once

#include <QObject>
#include <QPointer>

namespace window {

class Mortal : public QObject {
 public:
  bool destroyed() const { return life_ == Life::kOver; }

 protected:
  // False when the end has begun already. Until EndLife the object still answers.
  bool BeginToDie() {
    if (life_ != Life::kLiving) return false;
    life_ = Life::kDying;
    return true;
  }
  void EndLife() {
    life_ = Life::kOver;
    deleteLater();
  }

 private:
  enum class Life { kLiving, kDying, kOver };
  Life life_ = Life::kLiving;
};

// A pointer that turns null when its object is destroyed. Take one before calling the plug-in, and ask it afterwards.
template <class T>
class Alive {
 public:
  Alive(T* object = nullptr) : object_(object) {}
  T* get() const { return object_ && !object_->destroyed() ? object_.data() : nullptr; }
  T* operator->() const { return get(); }
  explicit operator bool() const { return get() != nullptr; }

 private:
  QPointer<T> object_;
};

}  // namespace window
