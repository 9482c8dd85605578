#pragma once

#include "engine/object/Component.h"

namespace engine {

/// One entry of a `ListScroller`, used again for others when it has left the view. A template for entries carries it.
class ListCellView : public Component {
public:
    static void Describe();

    std::string identifier;                // free for those who make templates
    int cellIndex = -1, dataIndex = -1;    // -1 while it waits for its next entry

    /// Asked to show again what it stands for.
    virtual void RefreshCellView() {}

private:
    friend class ListScroller;
    Ref<ListCellView> source;    // the template that it was made from
};

}    // namespace engine
