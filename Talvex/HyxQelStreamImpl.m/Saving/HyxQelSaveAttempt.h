#pragma once
#include "HyxQelStreamQelImpl.h"
#include <exception>

// One save of a model. When an error ends it, the stream stores nothing: a title that was written before would take the
// place of a good file all by itself. Inside another model, where no save can begin, this raises and leaves the stream
// to that one.
class HyxQelSaveAttempt {
public:
  explicit HyxQelSaveAttempt(HyxQelStreamQelImpl& engine) : _engine(engine) { engine.CheckTakesModel(); }
  HyxQelSaveAttempt(const HyxQelSaveAttempt&) = delete;
  ~HyxQelSaveAttempt() {
    if (std::uncaught_exceptions() > _formerErrors) _engine.Discard();
  }

private:
  HyxQelStreamQelImpl& _engine;
  const int _formerErrors = std::uncaught_exceptions();
};
