#pragma once

#include <set>

#include "References.h"
#include "engine/object/SceneObject.h"

namespace builder {

/// Turns the assets of a bundle into the file that the client loads. Creates each asset once with the client's own classes, so
/// that a wrong field is found here and not on a phone.
class BundleCompiler {
public:
    BundleCompiler(const Content& content, const References& references) : content(content), references(references) {}

    /// Bundles that the client loads before all others. They are never listed as dependencies.
    std::set<std::string> alwaysThere;
    /// Those of `alwaysThere` to which assets of other bundles refer; complete once all bundles are compiled. The client must
    /// never unload them.
    std::set<std::string> usedByOthers;
    /// The content installed with the app. Assets may refer to it as well.
    const Content* installed = nullptr;

    std::string Compile(const std::string& bundle);
    /// Other bundles that must be loaded with this one; complete once all are compiled.
    std::set<std::string> NeedsOf(const std::string& bundle) const;

private:
    class Resolver;
    engine::Ref<engine::SceneObject> MakeTemplate(const std::string& bundle, const Asset& asset);
    void Check(const std::string& bundle, const Asset& asset);

    const Content& content;
    const References& references;
    std::map<const Asset*, engine::Ref<engine::SceneObject>> templates;    // null while the template is being created
    std::map<std::string, std::set<std::string>> needs;                    // the bundles to which a bundle's own assets refer
};

}    // namespace builder
