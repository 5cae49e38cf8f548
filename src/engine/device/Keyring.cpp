#include "engine/device/Keyring.h"

#include <libsecret/secret.h>

#include "engine/core/Frame.h"
#include "engine/core/Version.h"
#include "engine/device/Desktop.h"

namespace {

const SecretSchema schema{"games.isleofdew.Secret", SECRET_SCHEMA_NONE, {{"name", SECRET_SCHEMA_ATTRIBUTE_STRING}}};

struct Secrets {
    std::map<std::string, std::string> known;
};

void Report(GError* error) {
    if (!error) return;
    LogWarning("There is no keyring, so secrets are forgotten when the game ends: {}", error->message);
    g_error_free(error);
}

}  // namespace

std::string Keyring::Get(const std::string& name) {
    const auto [place, isNew] = Frame::Current().Room<Secrets>().known.try_emplace(name);
    if (!isNew || !Desktop::IsPresent()) return place->second;
    GError* error = nullptr;
    if (gchar* stored = secret_password_lookup_sync(&schema, nullptr, &error, "name", name.c_str(), nullptr)) {
        place->second = stored;
        secret_password_free(stored);
    }
    Report(error);
    return place->second;
}

void Keyring::Set(const std::string& name, const std::string& secret) {
    if (std::exchange(Frame::Current().Room<Secrets>().known[name], secret) == secret || !Desktop::IsPresent()) return;
    const std::string label = fmt::format("{}: {}", applicationName, name);
    GError* error = nullptr;
    if (secret.empty()) secret_password_clear_sync(&schema, nullptr, &error, "name", name.c_str(), nullptr);
    else
        secret_password_store_sync(&schema, SECRET_COLLECTION_DEFAULT, label.c_str(), secret.c_str(), nullptr, &error,
                                   "name", name.c_str(), nullptr);
    Report(error);
}
