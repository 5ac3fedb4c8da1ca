// A server instance's sign of life: it echoes each line that another program writes to its pipe.
#pragma once
#include "device/line_pipe.h"
#include "objects/component.h"

class Pipes : public Component {
  MEMBERS(Pipes);
  FIELD(std::string, pipeName) = "MP9";

 private:
  LinePipe server;
  bool isConnected = false, isClosed = false;
  void Enabled() override;
  void Update() override;
  void Disabled() override { Close(); }
  void Close();
};
