// The record of one object: a head that says which object it is, its links, and its values.
#include "HyxGuards.h"
#include "HyxQelContainer.h"
#include "HyxQelObject.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelVersionDefinition.h"
#include "HyxStreamedType.h"
#include "HyxTalvexError.h"

namespace {

// For the comments of a dump. Without a dump nobody reads it.
const char* ClassOf(const HyxQelObject& object, const HyxMathStreamImpl& stream) {
  return stream.IsDumping() ? object.IsA() : "";
}

[[noreturn]] void RaiseUnknownType(short type) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnknownObjectType, type);
}

bool HasSmallHeader(HyxQelObject& object, short type) {
  const bool isInTable = type >= 1 && type <= HyxQelVersionDefinition::LastType;
  const signed char known = isInTable ? HyxQelStreamSmallHeaders()[type] : -1;
  return known == 1 || (known == 0 && object.IsSmallerThan255BytesOnDisk());
}

}

void HyxQelStreamQelImpl::Serialize_Object(HyxQelStream& stream, HyxQelObject* object) {
  if (!object) HyxQelnull();
  const bool isPartial = GetPartialStream();
  if (object->IsRemoved() || (!isPartial && object->IsAlreadyStreamed())) return;
  const short type = object->GetType();
  const HyxDumpComment comment(stream, DumpXMLFormat() ? ClassOf(*object, *this) : "HyxQelObject::StreamObject");

  HyxQelHeaderObjectStream header;
  u64 headerPosition;
  WriteHeadAndLinks(header, type, object, headerPosition);
  WriteDataEnd(header, type, stream, object, headerPosition);
  if (!isPartial) object->SetAlreadyStreamed();
}

void HyxQelStreamQelImpl::WriteHeadAndLinks(HyxQelHeaderObjectStream& header, short type, HyxQelObject* object,
                                            u64& headerPosition) {
  if (!object) HyxQelnull();
  PrepareToProcessAnObject(0);
  header = {};
  header.type = type;
  object->FillStreamHeader(header);
  if (GetAssociatedQelReplay()) {
    header.flags |= HyxQelHeaderObjectStream::HasExtendedBits;
    header.extended.bits = (object->GetTouched() ? HyxQelHeaderExtraBits::Touched : 0) |
                           (object->IsPermanentFrozen() ? HyxQelHeaderExtraBits::PermanentlyFrozen : 0) |
                           (object->IsPersistent() ? HyxQelHeaderExtraBits::Persistent : 0);
  }
  if ((GetStrControl().flags & HyxQelStreamControl::SmallObjectHeaders) && HasSmallHeader(*object, type))
    header.extended.bits |= HyxQelHeaderExtraBits::SmallHeader;
  OpenWriteObjectHeader(header, headerPosition, "OpenObjectHeader");
}

void HyxQelStreamQelImpl::WriteDataEnd(const HyxQelHeaderObjectStream&, short type, HyxQelStream& stream,
                                       HyxQelObject* object, u64 headerPosition) {
  HyxQelVersionDefinition::StreamFct write;
  if (!GetWrittenVersion().GetStreaming(type, write)) RaiseUnknownType(type);
  {
    const HyxDumpComment comment(stream, ClassOf(*object, *this), HyxDumpComment::NotInXml);
    const HyxScopedValue current(_CurrentObject, object->GetInterface());
    if (write) write(*object, stream);
    else object->Stream(stream);
  }
  CloseWriteHeaderData(headerPosition);
}

HyxQelObject* HyxQelStreamQelImpl::CreateObject(HyxQelContainer* container, short type,
                                                const HyxQelVersionDefinition* version) {
  HyxQelVersionDefinition::Creator create;
  if (!version->GetConstructor(type, create) || !create) return nullptr;
  return HyxQelObject::GetImpl(static_cast<HyxIQelUnknown*>(create(container)));
}

void HyxQelStreamQelImpl::CreateObjectUnStream(HyxQelContainer* container, HyxQelObject*& object,
                                               const HyxQelVersionDefinition* version, unsigned char isNewTag,
                                               const HyxQelHeaderObjectStream& header, int dumpLevel) {
  if (!container) HyxQelnull();
  if (!object) {
    if (!version) HyxQelnull();
    if (header.type == HyxStreamedType::RootContainer) RaiseUnknownType(header.type);
    HyxQelObject* const created = CreateObject(container, header.type, version);
    if (!created && header.type == HyxStreamedType::ImplicitSurface)
      HyxQelOutput::GetOut() << " **** Error **** Unstream failed because HyxImplicitSurface is not compatible on Kb. "
                             << std::endl;
    if (!created) RaiseUnknownType(header.type);
    const HyxAtScopeEnd endUnlessAdded([&] {
      if (!object) created->SelfDestruction();
    });
    const auto kept = HyxKeep(isNewTag ? created : nullptr);   // whoever hears of an injected object may remove it
    if (isNewTag) container->Add(created, HyxQelContainer::WithNewTag);
    else container->AddLoaded(created, header.tag);
    object = created;
    if (object->IsRemoved()) CorruptedContainerThrow();
  }
  object->TakeStreamHeader(header);
  if (IsDumping()) {
    const std::string text = std::string("Creation of ") + ClassOf(*object, *this) + " " + std::to_string(header.tag);
    DumpComment(text.c_str(), dumpLevel);
  }
}

HyxQelObject* HyxQelStreamQelImpl::Unserialize_Object(HyxQelStream&, HyxQelContainer* container,
                                                      const HyxQelVersionDefinition* version, u64 headerPosition,
                                                      unsigned char isNewTag, const HyxQelHeaderObjectStream& header) {
  HyxQelObject* object = nullptr;
  CreateObjectUnStream(container, object, version, isNewTag, header, /*dumpLevel*/ 0);
  container->QuickTagInsert(header.tag, object, headerPosition);
  return object;
}

bool HyxQelStreamQelImpl::UnStreamObject(HyxQelStream& stream, HyxQelContainer* container, short type,
                                         HyxQelObject* object, HyxListPtrHyxIQelObject& links,
                                         const HyxQelVersionDefinition* version) {
  if (!container || !object || !version) HyxQelnull();
  HyxQelVersionDefinition::UnstreamFct read;
  int needsCorrection;
  if (!version->GetUnstreaming(type, read, needsCorrection)) RaiseUnknownType(type);
  {
    const HyxDumpComment comment(stream, ClassOf(*object, *this));
    const HyxScopedValue current(_CurrentObject, object->GetInterface());
    if (read) read(*object, links, stream);
    else object->UnStream(stream, links);
  }
  // The load of a container goes on with its objects.
  if (!object->IsContainer() && !object->IsBetweenTwoLevelsOfUnstream()) object->SetFinishUnstream();
  if (HasReadBeyondObject()) HyxTalvexInternalError::Raise(HyxTalvexInternalError::CorruptedContainer);
  SkipRemainingInformationsToRead();
  return needsCorrection;
}
