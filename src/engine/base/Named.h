#pragma once

#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace engine {

/// What the records of classes and of enumerations have in common: they get their name from a description, and are found by it.
/// `Info` is `TypeInfo` or `EnumInfo`.
template <class Info>
class Named {
public:
    std::string name;    // with its namespaces and classes: "Zolten.ListView"; empty until it is described
    int number = 0;      // from 1, in the order of description

    bool IsDescribed() const { return !name.empty(); }
    /// The name without its namespaces.
    std::string_view ShortName() const { return std::string_view(name).substr(name.rfind('.') + 1); }
    /// For error texts: the name, or "undescribed" and what the compiler calls it.
    std::string GetLabel() const;

    /// Returns whether this is its first description; a later one must repeat the name. Throws for another name, and for one that
    /// another type has.
    bool Register(std::string fullName);

    /// By full name, else by a short name that only one has. Null otherwise; then `ExplainName` may say why.
    static const Info* Find(std::string_view name);
    /// To go behind "there is no ...": empty, or the full names among which a short one does not decide.
    static std::string ExplainName(std::string_view name);
    /// In the order of description.
    static const std::vector<const Info*>& All();
    /// Those too that code of this program asks for and nobody has described.
    static const std::vector<const Info*>& AllInUse();

protected:
    /// Takes the type of a pointer, which is known even where the class is only declared.
    explicit Named(const std::type_info& pointerType);
    Named(const Named&) = delete;

private:
    const std::type_info& pointerType;
};

}    // namespace engine
