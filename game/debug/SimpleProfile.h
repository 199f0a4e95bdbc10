#pragma once
#include "engine/core/Core.h"

// Logs how long named actions took and how much memory is in use.
struct SimpleProfile {
    static void MarkAction(const std::string& actionName); // starts or restarts the action's timer
    static void FinishAction(const std::string& actionName);
    static void PrintMemoryUsage();

private:
    static inline std::map<std::string, double> m_StartTimes; // seconds
};
