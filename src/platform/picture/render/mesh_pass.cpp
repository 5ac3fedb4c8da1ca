#include "picture/render/mesh_pass.h"

#include "picture/gl/program.h"
#include "picture/gl/textures.h"
#include "picture/render/orders.h"
#include "picture/render/running.h"
#include "picture/render/units.h"
#include "picture/renderer_test.h"
#include "picture/visual.h"

struct CardMesh {
  explicit CardMesh(const Mesh& mesh)
      : corners(MakeBufferOf(mesh.corners)),
        triangles(MakeBufferOf(mesh.triangles)),
        array(MakeVertexArray(corners, sizeof(Mesh::Corner),
                              {{3, GL_FLOAT, offsetof(Mesh::Corner, position)},
                               {3, GL_FLOAT, offsetof(Mesh::Corner, normal)},
                               {2, GL_FLOAT, offsetof(Mesh::Corner, texture)},
                               {4, GL_FLOAT, offsetof(Mesh::Corner, color)},
                               {4, GL_UNSIGNED_BYTE, offsetof(Mesh::Corner, weights), Attribute::AsShare},
                               {4, GL_UNSIGNED_BYTE, offsetof(Mesh::Corner, bones)}},
                              triangles)) {}

  static GLuint ArrayOf(const Mesh& mesh) {
    if (!mesh.onCard) mesh.onCard = std::make_shared<CardMesh>(mesh);
    return mesh.onCard->array;
  }

  GlBuffer corners, triangles;
  GlVertexArray array;
};

namespace {
enum MeshVariant : unsigned {
  CoverVariant = FirstOwnVariant,
  AddVariant = FirstOwnVariant * 2,
  SkinnedVariant = FirstOwnVariant * 4
};

// A value that a material's shader asks for.
struct Wanted {
  std::string name;
  GLint location;
  GLenum type;
};

struct MaterialProgram {
  const Program& program;
  std::vector<Wanted> wanted;
  bool takesLamps;
};

std::vector<Wanted> WantedBy(const Program& program) {
  GLint count = 0;
  if (program) glGetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
  std::vector<Wanted> wanted;
  for (GLint i = 0; i < count; i++) {
    char name[100];
    GLint length;
    GLenum type;
    glGetActiveUniform(program, GLuint(i), sizeof name, nullptr, &length, &type, name);
    const bool isValue =
        type == GL_FLOAT || type == GL_FLOAT_VEC3 || type == GL_FLOAT_VEC4 || type == GL_SAMPLER_2D;
    if (isValue && length == 1 && program.At(name) >= 0) wanted.push_back({name, program.At(name), type});
  }
  return wanted;
}

const MaterialProgram& ProgramOf(const Material& material, bool isSkinned, unsigned variant) {
  static std::map<std::string, ProgramFamily> families;
  static std::map<const Program*, MaterialProgram> programs;
  if (!families.contains(material.shader))
    families.emplace(material.shader,
                     ProgramFamily("mesh", material.shader, {"LOW", "LAMPS", "COVER", "ADD", "SKINNED"}));
  if (material.blending != Blending::Solid)
    variant |= material.blending == Blending::Add ? AddVariant : CoverVariant;
  if (isSkinned) variant |= SkinnedVariant;
  const Program& program = families.at(material.shader)[variant];
  if (!programs.contains(&program))
    programs.emplace(&program, MaterialProgram{program, WantedBy(program), program.At("lampCount") >= 0});
  return programs.at(&program);
}

template <class T>
const T* FirstOf(const std::string& name, std::span<const ShaderValues* const> sources) {
  for (const ShaderValues* values : sources)
    if (const auto found = values->find(name); found != values->end()) return std::get_if<T>(&found->second);
  return nullptr;
}

GLuint White() {
  static const std::uint8_t pixel[] = {255, 255, 255, 255};
  static const GlTexture white = MakeTexture(1, 1, pixel);
  return white;
}

// Every value is handed anew, since the program still holds those of the last mesh.
void Hand(const std::vector<Wanted>& wanted, std::span<const ShaderValues* const> sources) {
  GLuint unit = FirstMaterialUnit;
  for (const auto& [name, location, type] : wanted) {
    if (type == GL_FLOAT) {
      const float* number = FirstOf<float>(name, sources);
      glUniform1f(location, number ? *number : 0);
    } else if (type == GL_FLOAT_VEC3) {
      const Vector3 none, *vector = FirstOf<Vector3>(name, sources);
      glUniform3fv(location, 1, vector ? &vector->x : &none.x);
    } else if (type == GL_FLOAT_VEC4) {
      const Color white, *color = FirstOf<Color>(name, sources);
      glUniform4fv(location, 1, color ? &color->r : &white.r);
    } else {
      const Asset<Texture>* texture = FirstOf<Asset<Texture>>(name, sources);
      glBindTextureUnit(unit, texture && *texture ? OnCard(**texture) : White());
      glUniform1i(location, GLint(unit++));
    }
  }
}
}  // namespace

void MeshPass::Add(const Mesh& mesh, const Material& material, const ShaderValues& values, const mat4& pose,
                   std::span<const Ref<SceneObject>> bones, bool isInstanced) {
  using enum RendererTest::Priority;
  const Box& box = mesh.Bounds();
  const bool isSolid = material.blending == Blending::Solid;
  if (box.IsEmpty() || !RendererTest::Draws(isSolid ? SceneOpaque : SceneAlpha)) return;
  Draw& draw = draws.emplace_back(&mesh, &material, &values, poses.size(),
                                  std::clamp(mesh.restPoses.size(), size_t(1), MostPoses),
                                  BallAround(box, pose), isInstanced && mesh.restPoses.empty());
  for (size_t i = 0; i < draw.poseCount; i++) {
    const bool hasBone = draw.IsSkinned() && i < bones.size() && bones[i];
    const mat4 moved = hasBone ? MatrixOf(*bones[i]) * MatrixOf(Placement{Inverse(mesh.restPoses[i])}) : pose;
    poses.emplace_back(moved);
    draw.ball.Grow(BallAround(box, moved));
  }
}

void MeshPass::Gather(const View& view) {
  draws.clear();
  poses.clear();
  for (const MeshVisual* visual : Running<MeshVisual>::All())
    if (visual->mesh && visual->material && view.Shows(visual->Object()))
      Add(*visual->mesh, *visual->material, visual->values, MatrixOf(visual->Object()), visual->bones,
          visual->isInstanced);
  for (const Orders::OneMesh& order : Orders::OfThisFrame().meshes)
    if (view.layers >> order.layer & 1)
      Add(*order.mesh, *order.material, order.values, MatrixOf(order.place));
  if (view.warmsUp) AddEveryMaterial();
  std::ranges::stable_sort(draws, std::greater(), [&](const Draw& draw) {
    return std::pair(-draw.material->queue, distance(draw.ball.middle, view.eye));
  });
  JoinInstanced(view);
}

bool MeshPass::Draw::LooksLike(const Draw& other) const {
  return mesh == other.mesh && material == other.material && *values == *other.values;
}

// Only neighbours in that order, or what blends would cover the wrong things.
void MeshPass::JoinInstanced(const View& view) {
  size_t count = 0;
  for (Draw& next : draws) {
    next.isInstanced = next.isInstanced && view.Sees(next.ball);
    Draw* last = count > 0 ? &draws[count - 1] : nullptr;
    if (!last || !last->isInstanced || !next.isInstanced || last->poseCount == MostPoses ||
        !last->LooksLike(next)) {
      draws[count++] = next;
      continue;
    }
    if (last->firstPose + last->poseCount < poses.size()) {
      poses.push_back(poses[last->firstPose]);
      last->firstPose = poses.size() - 1;
    }
    poses.push_back(poses[next.firstPose]);
    last->poseCount++;
    last->ball.Grow(next.ball);
  }
  draws.erase(draws.begin() + std::ptrdiff_t(count), draws.end());
}

// Skinned meshes belong to their map, and are there from the start.
void MeshPass::AddEveryMaterial() {
  static const Asset<Mesh> quad = Mesh::Load("Quad");
  materials = Material::All();
  for (const Asset<Material>& material : materials) Add(*quad, *material, material->values, mat4(1));
}

void MeshPass::DrawPosed(const Draw& draw) const {
  HandPoses(std::span(poses).subspan(draw.firstPose, draw.poseCount));
  glBindVertexArray(CardMesh::ArrayOf(*draw.mesh));
  DrawTriangles(0, draw.mesh->triangles.size(), draw.isInstanced ? draw.poseCount : 1);
}

void MeshPass::DrawShadows(const View& view) const {
  for (const Draw& draw : draws) {
    if (draw.material->blending != Blending::Solid || !(view.warmsUp || view.shadows.Covers(draw.ball)))
      continue;
    view.shadows.UseProgram(draw.IsSkinned());
    DrawPosed(draw);
  }
}

void MeshPass::DrawOne(const View& view, const Draw& draw) const {
  if (view.warmsUp)
    for (const unsigned extra : {0u, unsigned(LampsVariant)}) DrawLit(view, draw, {}, extra);
  else if (view.Sees(draw.ball))
    DrawLit(view, draw, view.lamps.ShiningOn(draw.ball));
}

void MeshPass::DrawLit(const View& view, const Draw& draw, const LampChoice& lamps, unsigned extra) const {
  const Material& material = *draw.material;
  const MaterialProgram& made = ProgramOf(material, draw.IsSkinned(), view.VariantFor(lamps) | extra);
  glUseProgram(made.program);
  Hand(made.wanted, std::array{draw.values, &material.values, &SharedValues::All()});
  if (made.takesLamps) view.lamps.Hand(lamps);
  if (material.isTwoSided) glDisable(GL_CULL_FACE);
  if (material.showsThroughWalls) glDisable(GL_DEPTH_TEST);
  DrawPosed(draw);
  glEnable(GL_CULL_FACE);
  glEnable(GL_DEPTH_TEST);
}

void MeshPass::DrawSolid(const View& view) const {
  for (auto draw = draws.rbegin(); draw != draws.rend(); ++draw)
    if (draw->material->blending == Blending::Solid) DrawOne(view, *draw);
}

void MeshPass::DrawBlended(const View& view) const {
  for (const Draw& draw : draws)
    if (draw.material->blending != Blending::Solid) DrawOne(view, draw);
}
