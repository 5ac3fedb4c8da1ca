/*
 * Runs a compute shader once for each picture, which moves a small state kept in a buffer on the
 * card towards what suits the last picture. The picture is only measured at intervals, while the
 * state goes on adapting in every frame between.
 */
#include "picture/render/exposure.h"

#include "base/clock.h"
#include "base/easing.h"
#include "picture/gl/program.h"
#include "picture/render/units.h"

GLuint Exposure::AdaptedTo(GLuint lastPicture, float unadapted, const Grading& grading) {
  constexpr int MostPoints = 32;  // the workers of the shader
  static const Program program = Program::Computing("exposure");
  const Adaptation& wanted = grading.adaptation;
  const float frame = Clock::UnscaledFrameTime();
  if (wanted.startsAnew) {
    eye = MakeBuffer(AtFirst, sizeof AtFirst);
    sinceLook = 0;  // the last picture showed something else
  }
  sinceLook += frame;
  // sinceLook starts out infinite, so the very first picture that exists is measured at once.
  const bool looks = lastPicture && sinceLook >= wanted.interval;
  const auto share = [](float rate, float seconds) { return Damp(0.f, 1.f, rate, seconds); };
  // No points at all tells the shader to leave the picture alone this time.
  const auto points = [&](int count) { return looks ? std::clamp(count, 1, MostPoints) : 0; };
  glUseProgram(program);
  glBindTextureUnit(SourceUnit, lastPicture);
  glBindBufferBase(GL_SHADER_STORAGE_BUFFER, 0, eye);
  glUniform2f(0, unadapted, wanted.strength);
  glUniform2f(1, wanted.limits.x, wanted.limits.y);
  // Noticing covers all the time since the last look, while the spring and speeds go by the frame.
  // That is why sinceLook is reset only after this.
  glUniform2f(2, share(wanted.noticing.x, sinceLook), share(wanted.noticing.y, sinceLook));
  glUniform3f(3, share(wanted.spring, frame), wanted.speeds.x * frame, wanted.speeds.y * frame);
  glUniform2i(4, points(wanted.points), points(wanted.middlePoints));
  glUniform3f(5, wanted.weight, wanted.middleWeight, wanted.middleRadius);
  if (looks) sinceLook = 0;
  glDispatchCompute(1, 1, 1);
  // Makes the result visible to a later copy out of the buffer and to the next run of the shader.
  glMemoryBarrier(GL_BUFFER_UPDATE_BARRIER_BIT | GL_SHADER_STORAGE_BARRIER_BIT);
  return eye;
}
