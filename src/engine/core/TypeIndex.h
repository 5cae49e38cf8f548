#pragma once

#include <string>
#include <typeinfo>

// A small number for each class of a family, for arrays that hold one thing of each class. The numbers come with the
// first use, so they belong in no file.
template <class Family>
class TypeIndex {
public:
    template <class T>
    static int Of() {
        static const int index = count++;
        return index;
    }

private:
    static inline int count = 0;
};

// "ProfileManager": without its namespace.
const std::string& ShortClassName(const std::type_info& type);

template <class T>
const std::string& ShortClassName() {
    return ShortClassName(typeid(T));
}
