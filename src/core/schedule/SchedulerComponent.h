#pragma once

#include "core/schedule/FrameTasks.h"
#include "core/util/ComponentSingleton.h"

namespace client {

/// A scheduler on an object of its own that survives scene loads. T defines its `rules`. All functions are static and accept
/// work before the component exists, but only the component's frame call runs the work: create it with `Instance`.
template <class T>
class SchedulerComponent : public Component {
public:
    using Task = FrameTasks::Task;
    using FrameListener = FrameTasks::FrameListener;

    static T& Instance() {
        if (!instance) instance = &AddKeptComponent<T>("Scheduler");
        return *instance;
    }

    static FrameListener AddFrameListener(Task listener) { return Tasks().AddFrameListener(std::move(listener)); }
    static void RemoveFrameListener(FrameListener listener) { Tasks().RemoveFrameListener(listener); }
    /// Any thread. Runs in the next frame.
    static void PostTask(Task task) { Tasks().PostTask(std::move(task)); }
    static void Delay(Task task) { Tasks().DelayToNextFrame(std::move(task)); }
    static void Delay(Task task, float seconds) { Tasks().DelayBySeconds(std::move(task), seconds); }
    static int RunRoutine(Routine routine) { return Instance().StartRoutine(std::move(routine)); }

    // A second component would run everything twice a frame.
    void OnFrame() override {
        if (instance.Get() == this) Tasks().RunPass();
    }
    void OnDestroyed() override {
        if (instance.Get() == this) Tasks().Clear();
    }

protected:
    static FrameTasks& Tasks() {
        static FrameTasks* const tasks = new FrameTasks(T::rules);
        return *tasks;
    }

private:
    static inline Ref<T> instance;
};

}    // namespace client
