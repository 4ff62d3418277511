#include "HyxQelStreamQelImpl.h"
#include "HyxTalvexError.h"

void HyxQelStreamQelImpl::Select_PolyObjects_Dependencies(HyxQelStream& stream, HyxGeometry* geometry) {
  if (!_polyObjectsWriter) _polyObjectsWriter.reset(HyxCreateGeoPolyObjectsStreamManager(stream));
  if (_polyObjectsWriter) _polyObjectsWriter->AddPolyGeometry(geometry);
}

void HyxQelStreamQelImpl::Serialize_PolyObjects(HyxQelStream& stream) {
  stream.WriteBoolean(_polyObjectsWriter != nullptr);
  if (_polyObjectsWriter) _polyObjectsWriter->StreamPolyObjects();
}

void HyxQelStreamQelImpl::Unserialize_PolyObjects(HyxQelStream& stream) {
  unsigned char hasPolyObjects;
  stream.ReadBoolean(hasPolyObjects);
  if (!hasPolyObjects) return;
  if (!_polyObjectsReader) _polyObjectsReader.reset(HyxCreateGeoPolyObjectsUnstreamManager(stream));
  if (!_polyObjectsReader)
    HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "UnstreamPolyObjects",
                                  "HyxGeoPolyObjectsUnstreamManager");
  _polyObjectsReader->UnstreamPolyObjects();
}
