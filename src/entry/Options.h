#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>

namespace karvo {

// What the command line says.
struct Options {
  std::string server = "127.0.0.1:8104";
  std::string update = "http://127.0.0.1:8106";
  std::filesystem::path assets;  // empty: where the program finds them
  std::filesystem::path data;    // empty: the player's own folders

  int width = 1280;
  int height = 720;
  bool isHeadless = false;
  bool isConsole = false;  // headless too
  std::string controller;  // empty: as the device has it
  std::string device = "linux";
  std::string bundle;                   // of an edition with services; empty: there are none
  std::filesystem::path traceServices;  // where each call into them is written down
  bool isSocialTest = false;            // invented friends stand in for a social network

  std::string battle;  // "MAP[,TYPE]" or "deathmatch": joined as soon as the lobby stands
  bool showsRobots = false;

  std::string scene;
  std::string sceneArgument;
  std::filesystem::path script;
  std::filesystem::path shot;
  int frames = 0;  // 0: until the player leaves
  std::optional<uint32_t> seed;
  bool isClockFixed = false;
  bool hasMetrics = false;

  bool printMessages = false;
  bool printMembers = false;
  std::filesystem::path traceMessages;
};

// Nothing when the program has said what was asked and should end with the code.
std::optional<Options> readOptions(int count, char** arguments, int& exitCode);

}  // namespace karvo
