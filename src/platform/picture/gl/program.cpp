/*
 * Puts shader sources together, compiles and links them, and keeps the programs that Named makes
 * in a map until the process ends. The map's key is the recipe: both file names and the defines.
 * Through it SourceOf gets from a program's number back to its text, from which From builds a copy
 * in another context. Where Named or Computing fails, the log says why and the Program is empty,
 * with the number 0.
 */
#include "picture/gl/program.h"

#include "base/bake.h"
#include "base/content.h"
#include "base/log.h"
#include "picture/gl/context.h"

static const bool shadersAreEntered = Baker::EnterVerbatim({".vert", ".frag", ".comp", ".glsl"});

namespace {
// Numbers the files as it meets them, since that is all that a compiler's message can name.
struct ShaderText {
  std::string text = "#version 450 core\n";
  std::vector<std::string> files;

  ShaderText(const std::string& file, std::string_view defines) {
    // GLSL wants #version before all else, and the defines must precede the code that tests them.
    // ProgramFamily ends its list with a space, which can leave an empty word here.
    for (const std::string& word : Split(defines, " "))
      if (!word.empty()) text += "#define " + word + "\n";
    if (GlContext::IsSoftware()) text += "#define SOFTWARE\n";
    if (file.ends_with(".frag")) text += "#define FOR_PIXELS\n";
    Append(file);
  }

  void Append(const std::string& file) {
    constexpr std::string_view Include = "#include \"";
    // Each file goes in once, so shared includes need no guards. As a file is listed before its
    // lines are read, files that include each other come to an end too.
    if (std::ranges::count(files, file)) return;
    const std::optional<std::string_view> source = Content::All().Find("shaders/" + file);
    if (!source) {
      // Makes the compiler fail with the missing name in its message, which AttachFile then logs.
      text += Text("#error there is no shaders/", file, "\n");
      return;
    }
    const size_t number = files.size();
    files.push_back(file);
    text += Text("#line 1 ", number, "\n");
    int lineNumber = 1;
    for (const std::string& line : Split(*source, "\n")) {
      lineNumber++;
      // Only an include at the very start of a line is recognized.
      if (line.starts_with(Include)) {
        Append(line.substr(Include.size(), line.rfind('"') - Include.size()));
        text += Text("#line ", lineNumber, " ", number, "\n");
      } else {
        text += line + "\n";
      }
    }
  }
};

// Returns the compiler's complaint, if it has one.
std::optional<std::string> Attach(GLuint program, GLenum kind, const std::string& source) {
  const GLuint shader = glCreateShader(kind);
  const char* text = source.c_str();
  glShaderSource(shader, 1, &text, nullptr);
  glCompileShader(shader);
  GLint works = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &works);
  char complaint[2000] = "";
  if (works)
    glAttachShader(program, shader);
  else
    glGetShaderInfoLog(shader, sizeof complaint, nullptr, complaint);
  // An attached shader is only marked by this and lives until it is detached; one that failed to
  // compile goes at once.
  glDeleteShader(shader);
  return works ? std::nullopt : std::optional<std::string>(complaint);
}

bool AttachFile(GLuint program, GLenum kind, const std::string& file, std::string_view defines) {
  const ShaderText source(file, defines);
  const std::optional<std::string> complaint = Attach(program, kind, source.text);
  if (complaint) Log::Error("shader ", file, " (files from 0: ", Join(source.files, ", "), "): ", *complaint);
  return !complaint;
}

// A linked program works without them, and they take a tenth of its memory.
void DropShaders(GLuint program) {
  // Room for a vertex and a fragment shader, the most that a program gets here.
  GLuint shaders[2];
  GLsizei count = 0;
  glGetAttachedShaders(program, std::size(shaders), &count, shaders);
  for (const GLuint shader : std::span(shaders, count)) glDetachShader(program, shader);
}

bool Link(GLuint program, const std::string& name) {
  glLinkProgram(program);
  // Only after linking, which needs the shaders attached. They were marked for deletion in Attach,
  // so detaching frees them.
  DropShaders(program);
  GLint works = 0;
  glGetProgramiv(program, GL_LINK_STATUS, &works);
  if (works) return true;
  char complaint[2000] = "";
  glGetProgramInfoLog(program, sizeof complaint, nullptr, complaint);
  Log::Error("shaders ", name, ": ", complaint);
  return false;
}

using Recipe = std::array<std::string, 3>;  // vertex shader, fragment shader, defines
std::map<Recipe, Program> all;

// Only for programs that Named has made and linked: the search has no answer for others. The
// reference stays valid, as entries of a std::map don't move.
const Recipe& RecipeOf(GLuint program) {
  return std::ranges::find(all, program, [](const auto& entry) { return GLuint(entry.second); })->first;
}
}  // namespace

const Program& Program::Named(std::string_view vertex, std::string_view fragment, std::string_view defines) {
  // Enters an empty Program before compiling, so a failure is kept as well, and is neither tried
  // nor logged again. Defines are compared as text: "LOW ROCK" and "ROCK LOW" become two programs.
  const auto [entry, isNew] =
      all.try_emplace({std::string(vertex), std::string(fragment), std::string(defines)});
  if (!isNew) return entry->second;
  Program made(glCreateProgram());
  // Stops at the first step that fails; the destructor of made then deletes the unfinished
  // program.
  if (AttachFile(made, GL_VERTEX_SHADER, Text(vertex, ".vert"), defines) &&
      AttachFile(made, GL_FRAGMENT_SHADER, Text(fragment, ".frag"), defines) &&
      Link(made, Text(vertex, " ", fragment, " ", defines)))
    entry->second = std::move(made);
  return entry->second;
}

Program Program::Computing(const std::string& name) {
  Program made(glCreateProgram());
  // Not entered in the map, so each call compiles anew and the caller owns the result.
  return AttachFile(made, GL_COMPUTE_SHADER, name + ".comp", "") && Link(made, name) ? std::move(made)
                                                                                     : Program();
}

Program::Source Program::SourceOf(GLuint program) {
  const auto& [vertex, fragment, defines] = RecipeOf(program);
  return {ShaderText(vertex + ".vert", defines).text, ShaderText(fragment + ".frag", defines).text};
}

// The copy belongs to the caller and isn't in the map, so SourceOf and NameOf can't be asked about
// it.
Program Program::From(const Source& source) {
  Program made(glCreateProgram());
  Attach(made, GL_VERTEX_SHADER, source.vertex);
  Attach(made, GL_FRAGMENT_SHADER, source.fragment);
  glLinkProgram(made);
  return made;
}

std::string Program::NameOf(GLuint program) {
  const auto& [vertex, fragment, defines] = RecipeOf(program);
  return Text(vertex, " ", fragment, " ", defines);
}

// One place for each set of defines: three defines make 8 variants, 0 to 7. The size comes from
// the member, since the parameter of the same name has been moved from by then; so defines must
// stay declared before made.
ProgramFamily::ProgramFamily(std::string vertex, std::string fragment, std::vector<std::string> defines)
    : vertex(std::move(vertex)),
      fragment(std::move(fragment)),
      defines(std::move(defines)),
      made(1 << this->defines.size()) {}

const Program& ProgramFamily::operator[](unsigned variant) {
  if (!made[variant]) {
    std::string chosen;
    // With the defines LOW and ROCK, variant 2 gives "ROCK " and 3 gives "LOW ROCK ". The variant
    // must be below 1 << defines.size().
    for (size_t bit = 0; bit < defines.size(); bit++)
      if (variant >> bit & 1) chosen += defines[bit] + " ";
    // The pointer can be kept, since Named never removes or moves an entry. A variant that failed
    // is remembered as well, as an empty Program.
    made[variant] = &Program::Named(vertex, fragment, chosen);
  }
  return *made[variant];
}
