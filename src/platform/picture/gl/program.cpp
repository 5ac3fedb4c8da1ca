#include "picture/gl/program.h"

#include "base/bake.h"
#include "base/content.h"
#include "base/log.h"

static const bool isEntered = Baker::EnterVerbatim({".vert", ".frag", ".comp", ".glsl"});

namespace {
// Numbers the files as it meets them, since that is all that a compiler's message can name.
struct ShaderText {
  std::string text = "#version 450 core\n";
  std::vector<std::string> files;

  void Append(const std::string& file) {
    constexpr std::string_view Include = "#include \"";
    if (std::ranges::count(files, file)) return;
    const std::optional<std::string_view> source = Content::All().Find("shaders/" + file);
    if (!source) {
      text += Text("#error there is no shaders/", file, "\n");
      return;
    }
    const size_t number = files.size();
    files.push_back(file);
    text += Text("#line 1 ", number, "\n");
    int lineNumber = 1;
    for (const std::string& line : Split(*source, "\n")) {
      lineNumber++;
      if (line.starts_with(Include)) {
        Append(line.substr(Include.size(), line.rfind('"') - Include.size()));
        text += Text("#line ", lineNumber, " ", number, "\n");
      } else {
        text += line + "\n";
      }
    }
  }
};

bool Attach(GLuint program, GLenum kind, const std::string& file, const std::string& defines) {
  ShaderText source;
  for (const std::string& word : Split(defines, " "))
    if (!word.empty()) source.text += "#define " + word + "\n";
  source.Append(file);
  const GLuint shader = glCreateShader(kind);
  const char* text = source.text.c_str();
  glShaderSource(shader, 1, &text, nullptr);
  glCompileShader(shader);
  GLint works = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &works);
  if (works) {
    glAttachShader(program, shader);
  } else {
    char complaint[2000] = "";
    glGetShaderInfoLog(shader, sizeof complaint, nullptr, complaint);
    Log::Error("shader ", file, " (files from 0: ", Join(source.files, ", "), "): ", complaint);
  }
  glDeleteShader(shader);
  return works;
}

bool Link(GLuint program, const std::string& name) {
  glLinkProgram(program);
  GLint works = 0;
  glGetProgramiv(program, GL_LINK_STATUS, &works);
  if (works) return true;
  char complaint[2000] = "";
  glGetProgramInfoLog(program, sizeof complaint, nullptr, complaint);
  Log::Error("shaders ", name, ": ", complaint);
  return false;
}
}  // namespace

const Program& Program::Named(const std::string& vertex, const std::string& fragment,
                              const std::string& defines) {
  static std::map<std::string, Program> all;
  const auto [entry, isNew] = all.try_emplace(Text(vertex, " ", fragment, " ", defines));
  if (!isNew) return entry->second;
  Program made(glCreateProgram());
  if (Attach(made, GL_VERTEX_SHADER, vertex + ".vert", defines) &&
      Attach(made, GL_FRAGMENT_SHADER, fragment + ".frag", defines) && Link(made, entry->first))
    entry->second = std::move(made);
  return entry->second;
}

Program Program::Computing(const std::string& name) {
  Program made(glCreateProgram());
  return Attach(made, GL_COMPUTE_SHADER, name + ".comp", "") && Link(made, name) ? std::move(made)
                                                                                 : Program();
}

void Program::WarmUp(GLuint vertexArray) const {
  glUseProgram(*this);
  glBindVertexArray(vertexArray);
  glEnable(GL_SCISSOR_TEST);
  glScissor(0, 0, 0, 0);
  glDrawArrays(GL_TRIANGLES, 0, 3);
  glDisable(GL_SCISSOR_TEST);
}

ProgramFamily::ProgramFamily(std::string vertex, std::string fragment, std::vector<std::string> defines)
    : vertex(std::move(vertex)),
      fragment(std::move(fragment)),
      defines(std::move(defines)),
      made(1 << this->defines.size()) {}

const Program& ProgramFamily::operator[](unsigned variant) {
  if (!made[variant]) {
    std::string chosen;
    for (size_t bit = 0; bit < defines.size(); bit++)
      if (variant >> bit & 1) chosen += defines[bit] + " ";
    made[variant] = &Program::Named(vertex, fragment, chosen);
  }
  return *made[variant];
}
