#include "picture/render/exposure.h"

#include "base/clock.h"
#include "base/easing.h"
#include "picture/gl/program.h"
#include "picture/render/units.h"

GLuint Exposure::AdaptedTo(GLuint lastPicture, float unadapted, const Grading& grading) {
  static const Program program = Program::Computing("exposure");
  glUseProgram(program);
  glBindTextureUnit(SourceUnit, lastPicture);
  glBindBufferBase(GL_SHADER_STORAGE_BUFFER, 0, eye);
  glUniform3f(0, unadapted, grading.adaptation,
              Damp(0.f, 1.f, grading.adaptationSpeed, Clock::UnscaledFrameTime()));
  glUniform2f(1, grading.adaptationLimits.x, grading.adaptationLimits.y);
  glDispatchCompute(1, 1, 1);
  glMemoryBarrier(GL_BUFFER_UPDATE_BARRIER_BIT | GL_SHADER_STORAGE_BARRIER_BIT);
  return eye;
}
