// A user setting as content describes it: its widget, its range and its default.
#pragma once
#include <string>
#include <vector>

#include "base/members.h"
#include "base/value.h"

ENUMERATION(SettingWidget, Toggle, Dropdown, Slider, Text);
ENUMERATION(SettingPage, None, Picture, Sound, Controls, Camera, Crosshair, Display, Rooms, NewRoom, Practice,
            HumanBots, AlienBots);

struct SettingDescription {
  MEMBERS(SettingDescription);
  FIELD(std::string, settingName);
  FIELD(SettingWidget, widget){};
  FIELD(std::string, defaultValue) = "0";
  FIELD(std::string, defaultValue_PC);      // where desktops differ from phones
  FIELD(bool, saveAndPersistValue) = true;  // otherwise it lasts until the next scene is loaded

  // On the settings screens
  FIELD(SettingPage, page){};        // on none while it changes nothing
  FIELD(std::string, needs);         // another setting, a switch: while that is off, this one does nothing
  FIELD(bool, isForPhones) = false;  // only
  FIELD(bool, isForDesktops) = false;
  FIELD(std::string, label);
  FIELD(bool, showRawValue) = false;  // otherwise in percent
  FIELD(std::vector<std::string>, options);
  FIELD(float, min) = 0;
  FIELD(float, max) = 1;
  FIELD(bool, wholeNumbers) = false;

  bool CanBeChosen() const;  // on this device

  // Each gives a bool, an int, a float or a text, by the widget; or nothing where it can't.
  Value Default() const;
  Value Fitted(const Value& value) const;
  Value Parsed(std::string_view text) const;  // also "on", "off" and the names of options

  static const std::vector<SettingDescription>& All();
  static const SettingDescription* Named(std::string_view settingName);
};
