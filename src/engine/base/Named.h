#pragma once

#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace engine {

/// The common part of the records of classes and enumerations: a description gives them a name, by which they can be found.
/// `Info` is `TypeInfo` or `EnumInfo`.
template <class Info>
class Named {
public:
    std::string name;    // with namespaces and outer classes: "Zolten.ListView"; empty until it is described
    int number = 0;      // in the order of description, from 1

    bool IsDescribed() const { return !name.empty(); }
    /// The name without its namespaces.
    std::string_view ShortName() const { return std::string_view(name).substr(name.rfind('.') + 1); }
    /// For error messages: the name, or "undescribed" and the C++ name.
    std::string GetLabel() const;

    /// Returns true for the first description, and false if it is repeated with the same name. Throws if the type has another
    /// name, or another type has this one.
    bool Register(std::string fullName);

    /// Finds a full name, or otherwise a short name that only one type has. If this returns null, `ExplainName` may tell why.
    static const Info* Find(std::string_view name);
    /// To be appended to "there is no ...": if a short name is ambiguous, this lists the full names; otherwise it is empty.
    static std::string ExplainName(std::string_view name);
    /// In the order of description.
    static const std::vector<const Info*>& All();
    /// All types used by the code of this program, including those without a description.
    static const std::vector<const Info*>& AllInUse();

protected:
    /// Takes the type of a pointer, as that also exists for a class that is only declared.
    explicit Named(const std::type_info& pointerType);
    Named(const Named&) = delete;

private:
    const std::type_info& pointerType;
};

}    // namespace engine
