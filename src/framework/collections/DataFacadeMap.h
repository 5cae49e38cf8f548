#pragma once

#include <fmt/core.h>

#include <functional>

#include "engine/core/TypeIndex.h"
#include "engine/data/Subtypes.h"

namespace Orvalib {

// Sends records to handlers by the kind that each names in Type(). It also knows the class of each kind, for whoever
// reads such a record.
template <class BaseData, class Context>
class DataFacadeMap {
public:
    // A later handler of a kind replaces the earlier one.
    template <class Data = BaseData>
    void Add(std::string_view name, std::type_identity_t<std::function<void(const Data&, Context&)>> handler) {
        Facade& facade = facades[name];
        facade.dataType = SubtypeOf<BaseData, Data>(ShortClassName<Data>());
        facade.handler = [handler = std::move(handler)](const BaseData& data, Context& context) {
            const auto* expected = dynamic_cast<const Data*>(&data);
            if (!expected)
                throw std::invalid_argument(fmt::format("Not compatible data type: expected {}, got {}",
                                                        ShortClassName<Data>(), ShortClassName(typeid(data))));
            handler(*expected, context);
        };
    }

    const Subtype& GetType(std::string_view type) const {
        const Facade* facade = facades.Find(type);
        if (!facade) throw std::invalid_argument(fmt::format("Can't find {} data type", type));
        return facade->dataType;
    }

    // A record of a kind that nobody handles is passed over.
    void Handle(const BaseData& data, Context& context) const {
        if (const Facade* facade = facades.Find(data.Type())) facade->handler(data, context);
    }

private:
    struct Facade {
        Subtype dataType{};
        std::function<void(const BaseData&, Context&)> handler;
    };
    OrderedMap<std::string, Facade> facades;
};

}  // namespace Orvalib
