#pragma once

#include <string>

#include "core/Client.h"

namespace engine {
class Button;
class Text;
}    // namespace engine

namespace client {

/// The combined report: one text to which each profile adds its section. A button asks for it, and in the private network
/// it comes by itself, ten minutes after the player has entered the game and twice more.
class WebGLGenerateReports {
public:
    static void SetView(Button& generateBtn, Text& text);
    static void OnClickGenerateReporstBtn();

    // From the hub, while that is open.
    static void Update();
    static void OnEnterGameScene();
    static void OnGameStop();

private:
    struct Run;
    static Run run;

    static void StartReport();
    static void GenerateBaseInfo();
    static void StepReport();
    static void StepReportComplete();
};

}    // namespace client
