#pragma once
#include "HyxQelClassPool.h"
#include "HyxUnicodeString.h"

class HyxError;
class HyxQelOutput;
class HyxQelStream;

// What a record keeps of the error that ended a run. An error itself can't be stored.
class HyxGMErrorInfo {
  HyxDeclareClassPool(HyxGMErrorInfo, 5, hyxqelPoolTEMP)

  // Without an error, all texts are empty and the id is 0. `removeObjects` tells a replay to remove the objects of the
  // failed run.
  explicit HyxGMErrorInfo(HyxError* = nullptr, bool removeObjects = false);
  virtual ~HyxGMErrorInfo() = default;

  virtual bool IsTopErrorInfo() { return false; }   // whether it is the record of a topological operator
  virtual void Write(HyxQelStream&);
  virtual void Read(HyxQelStream&);   // into a new record
  // Compares this record, the reference, with the one of a replay. Answers 0 when they agree; otherwise it says on the
  // output what differs, and answers 1. A reference without a message id agrees with any.
  virtual int MapErrorInfo(HyxGMErrorInfo* result, HyxQelOutput&);
  virtual void Dump(HyxQelOutput&);

  const char* GetClassNameError() const { return _className.CastToCharPtr(); }
  const char* GetMsgCatalog() const { return _catalog.CastToCharPtr(); }
  const char* GetMsgId() const { return _messageId.CastToCharPtr(); }
  short GetId() const { return _id; }
  void SetRemoveObjects(bool remove) { _removeObjects = remove; }

private:
  HyxUnicodeString _className, _catalog, _messageId, _messageText;
  short _id = 0;
  bool _removeObjects;
};
