#pragma once

#include "engine/object/Component.h"

namespace engine {

/// A cell of a `ListScroller`, reused for another entry when it has left the view. Add it to the template of the cells.
class ListCellView : public Component {
public:
    static void Describe();

    std::string identifier;                // free for the designers of templates
    int cellIndex = -1, dataIndex = -1;    // -1 while it shows no entry

    /// Shows the data of its entry again.
    virtual void RefreshCellView() {}

private:
    friend class ListScroller;
    Ref<ListCellView> source;    // the template that it was made from
};

}    // namespace engine
