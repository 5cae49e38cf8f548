#pragma once

#include "engine/core/Task.h"
#include "engine/data/Json.h"

namespace Orvalib::JsonAsync {

// Reads JSON on a worker, so T must hold no Event or Ref. The task throws DataError, which names the asset.
template <class T>
Task<T> DeserializeObject(std::string source, std::string asset) {
    return RunOnWorker([source = std::move(source), asset = std::move(asset)] {
        T data{};
        ReadJson(data, source, asset);
        return data;
    });
}

}  // namespace Orvalib::JsonAsync
