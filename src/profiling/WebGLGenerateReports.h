#pragma once

#include <string>

#include "core/Client.h"

namespace engine {
class Button;
class Text;
}    // namespace engine

namespace client {

/// The combined report: one text to which each profile adds a section. A button creates it. In the internal network it is also
/// created automatically, three times at intervals of ten minutes, after the player has entered the game.
class WebGLGenerateReports {
public:
    static void SetView(Button& generateBtn, Text& text);
    static void OnClickGenerateReporstBtn();

    // Called by the hub while it is open.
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
