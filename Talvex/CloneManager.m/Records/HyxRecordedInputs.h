#pragma once
#include <functional>
#include <vector>

class HyxAssociation;
class HyxGeoFactory;
class HyxIQelObject;
class HyxMapGeoToAssoc;
class HyxQelStream;

// The inputs of a clone or transformation manager as its record holds them, with the images that they have already. A
// record begins with its flags. Behind them come the objects, and then the positions of the images among these; in
// between stand fields of the manager.
class HyxRecordedInputs {
public:
  enum Flag : short {
    HasInputs = 1,
    HasImages = 8,
    AreFromElsewhere = 16   // the inputs lie in one factory, and the manager works in another
  };

  // Takes the inputs from a manager that works in that factory. `imageOf` answers the image with which an input goes
  // into the next run, or null.
  typedef std::function<HyxIQelObject*(const HyxAssociation&)> ImageForNextRun;
  HyxRecordedInputs(const HyxMapGeoToAssoc&, HyxGeoFactory* target, const ImageForNextRun& imageOf);
  short GetFlags() const { return _flags; }
  // Inputs of several factories can't be written together, and raise HyxMathStreamError::InvalidValue.
  void WriteObjects(HyxQelStream&) const;
  void WritePositions(HyxQelStream&) const;

  // To read a record with these flags. The replay that reads it closes the factories that come with it. Damaged data
  // raises HyxMathStreamError.
  explicit HyxRecordedInputs(short flags) : _flags(flags) {}
  void ReadObjects(HyxQelStream&);
  void ReadPositions(HyxQelStream&);
  HyxGeoFactory* GetTarget() const { return _target; }   // null when there are no inputs

  // Calls add(input, image) for each input that was there when the record was written. The image may be null.
  template <class Add> void ForEach(Add add) const {
    for (size_t i = 0; i < _inputs.size(); ++i)
      if (_inputs[i]) add(_inputs[i], ImageOf(i));
  }

private:
  typedef std::vector<HyxIQelObject*> Objects;

  bool Has(Flag flag) const { return _flags & flag; }
  HyxIQelObject* ImageOf(size_t input) const;
  static void WriteList(HyxQelStream&, const Objects&);
  void ReadTarget(HyxQelStream&);

  short _flags = 0;
  HyxGeoFactory* _target = nullptr;
  Objects _inputs;               // null for one that has been removed
  Objects _images;               // each once
  std::vector<int> _positions;   // of each input's image among the images, from 1 on; 0 for none
};
