// The example of docs/library.md; example_test.cpp runs it, and sees that the page shows this text.
#pragma once

#include "messaging/endpoints/endpoint.h"
#include "messaging/messaging.h"

// Belongs to one program, which gives it to its endpoint and pumps. Answers a script with its length.
class Meter : public Tanager::MsgHandler {
 public:
  int32_t Handle(Tanager::MessageKind kind, Tanager::Message& message, std::string& reply) override {
    if (kind == Tanager::MessageKind::kRequest) reply = std::to_string(message.body.size());
    return 0;  // or an error's number
  }
};

// Belongs to another: keeps the answer.
class Asker : public Tanager::MsgHandler {
 public:
  int32_t Handle(Tanager::MessageKind kind, Tanager::Message& message, std::string&) override {
    if (kind == Tanager::MessageKind::kResult) answer = message.body;
    return 0;
  }

  std::string answer;
};

// Starts the program "meter-1.0" if it doesn't run. Without an answer the text stays empty.
inline std::string AskMeter(const std::string& script) {
  const auto asker = std::make_shared<Asker>();
  const Tanager::StEndpoint endpoint("asker-1.0", asker, Tanager::Hubline::Role::kMain);
  Tanager::Message question;
  question.target = "meter-1.0";
  question.body = script;
  question.response_request = "Result";
  endpoint->Send(question, {.may_launch = true, .wait_seconds = 10});
  return asker->answer;
}
