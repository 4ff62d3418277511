// Meshes of a million nodes and a million elements.
#include "HyxMathStream.h"
#include "HyxQelOrmModel.h"
#include "Memory.h"
#include "NsPerItem.h"
#include <memory>
#include <vector>

namespace {

constexpr int count = 1'000'000;

// The deleter is a plain function pointer, so it has to be handed over with the mesh, as MakeMesh
// does.
typedef std::unique_ptr<HyxQelOrmModel, decltype(&HyxQelOrmModel::Remove)> Mesh;
Mesh MakeMesh() { return {HyxQelOrmModel::Create(3), HyxQelOrmModel::Remove}; }

void AddNodes(HyxQelOrmModel& mesh) {
  for (int id = 0; id < count; ++id) {
    // Floats hold whole numbers exactly up to 2^24, about 16.7 million, so no two nodes fall
    // together.
    const float coordinates[] = {static_cast<float>(id), 1, 2}, density = 0.5F;
    mesh.AddNodes(1, id, coordinates, &density);
  }
}

// One call for each node.
void MeshAddNode(benchmark::State& state) {
  const KeptMemory memory;
  AddNodes(*MakeMesh());   // uses the memory for the first time
  // The mesh is a temporary that ends with the statement, so its creation and removal are timed
  // too.
  for (auto _ : state) AddNodes(*MakeMesh());
  ReportNsPerItem(state, count);
}
BENCHMARK(MeshAddNode)->Unit(benchmark::kMillisecond);

void MeshNodeById(benchmark::State& state) {
  const Mesh mesh = MakeMesh();
  AddNodes(*mesh);
  HyxMathPoint point;
  float density;
  for (auto _ : state) {
    for (int id = 0; id < count; ++id) {
      mesh->GetNodeCoordinatesFromId(id, point);
      mesh->GetNodeDensityFromId(id, density, nullptr);
      benchmark::DoNotOptimize(point);
      benchmark::DoNotOptimize(density);
    }
  }
  ReportNsPerItem(state, count);
}
BENCHMARK(MeshNodeById)->Unit(benchmark::kMillisecond);

void MeshWriteAndRead(benchmark::State& state) {
  const KeptMemory memory;
  const Mesh mesh = MakeMesh();
  AddNodes(*mesh);
  std::vector<int> ids, nodes;
  for (int id = 0; id < count; ++id) {
    ids.push_back(id);
    // The steps 0, 1, 4 and 9 give an element four different nodes: element 7 has 7, 8, 11 and 16.
    // The remainder wraps the last ones, so element 999999 has 999999, 0, 3 and 8.
    for (int i = 0; i < 4; ++i) nodes.push_back((id + i * i) % count);
  }
  mesh->AddElements(count, HyxQelOrmModel::Tetrahedron, ids.data(), nodes.data(), nullptr);
  const auto writeAndRead = [&] {
    HyxMathStream stream(new HyxMathStreamImpl);
    mesh->Stream(stream);
    stream.Reset();
    MakeMesh()->UnStream(stream);
  };
  writeAndRead();   // uses the memory for the first time
  for (auto _ : state) writeAndRead();
  // Nodes and elements both count as items, a million of each.
  ReportNsPerItem(state, 2 * count);
}
BENCHMARK(MeshWriteAndRead)->Unit(benchmark::kMillisecond);

}
