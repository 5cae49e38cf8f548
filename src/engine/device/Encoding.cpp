#include "engine/device/Encoding.h"

#include <libdeflate.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>
#include <openssl/sha.h>

#include <algorithm>
#include <cstring>
#include <memory>

#include "engine/data/TypeTable.h"

namespace {

constexpr int compressionLevel = 6;

const unsigned char* In(std::string_view bytes) {
    return reinterpret_cast<const unsigned char*>(bytes.empty() ? "" : bytes.data());
}
unsigned char* Out(std::string& bytes) { return reinterpret_cast<unsigned char*>(bytes.data()); }

// A stream ends with the size of its last member; for one of several, or a forged one, that is only a guess.
std::size_t ClaimedSize(std::string_view stream) {
    constexpr std::size_t bestRatio = 1032;
    std::uint32_t size = 0;
    if (stream.size() >= sizeof size) std::memcpy(&size, stream.end() - sizeof size, sizeof size);
    return std::min<std::size_t>(size, stream.size() * bestRatio);
}

}  // namespace

std::string GZip::Zip(std::string_view bytes) {
    // Setting up its tables costs more than packing a small save, so each thread keeps one.
    thread_local std::unique_ptr<libdeflate_compressor, decltype(&libdeflate_free_compressor)> compressor(
        nullptr, libdeflate_free_compressor);
    if (!compressor) compressor.reset(libdeflate_alloc_compressor(compressionLevel));
    if (!compressor) throw std::bad_alloc();
    const std::size_t room = libdeflate_gzip_compress_bound(compressor.get(), bytes.size());
    const auto stream = std::make_unique_for_overwrite<char[]>(room);
    return {stream.get(), libdeflate_gzip_compress(compressor.get(), In(bytes), bytes.size(), stream.get(), room)};
}

std::string GZip::Unzip(std::string_view stream, std::size_t mostBytes) {
    const std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)> decompressor(
        libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
    if (!decompressor) throw std::bad_alloc();
    std::string bytes(std::min(ClaimedSize(stream), mostBytes), '\0');
    std::size_t filled = 0;
    while (true) {
        std::size_t read = 0, written = 0;
        const libdeflate_result result = libdeflate_gzip_decompress_ex(
            decompressor.get(), In(stream), stream.size(), Out(bytes) + filled, bytes.size() - filled, &read, &written);
        if (result == LIBDEFLATE_INSUFFICIENT_SPACE) {
            if (bytes.size() == mostBytes) throw DataError("the gzip stream holds too much");
            bytes.resize(std::min(2 * bytes.size() + 4096, mostBytes));
            continue;
        }
        if (result != LIBDEFLATE_SUCCESS) throw DataError("this is no gzip stream");
        filled += written;
        stream.remove_prefix(read);
        if (stream.empty()) break;
    }
    bytes.resize(filled);
    return bytes;
}

std::string Base64::Encode(std::string_view bytes) {
    std::string text((bytes.size() + 2) / 3 * 4, '\0');
    EVP_EncodeBlock(Out(text), In(bytes), static_cast<int>(bytes.size()));
    return text;
}

std::string Base64::Decode(std::string_view text) {
    const std::size_t padding = text.size() - std::min(text.find('='), text.size());
    std::string bytes(text.size() / 4 * 3, '\0');
    const bool wellFormed = text.size() % 4 == 0 && padding <= 2 && (padding == 0 || text.back() == '=');
    if (!wellFormed || EVP_DecodeBlock(Out(bytes), In(text), static_cast<int>(text.size())) != std::ssize(bytes))
        throw DataError("this is not Base64");
    bytes.resize(bytes.size() - padding);
    return bytes;
}

std::string Sha1(std::string_view bytes) {
    std::string hash(SHA_DIGEST_LENGTH, '\0');
    SHA1(In(bytes), bytes.size(), Out(hash));
    return hash;
}

std::string Sha256(std::string_view bytes) {
    std::string hash(SHA256_DIGEST_LENGTH, '\0');
    SHA256(In(bytes), bytes.size(), Out(hash));
    return hash;
}

std::string HmacSha256(std::string_view key, std::string_view bytes) {
    std::string hash(SHA256_DIGEST_LENGTH, '\0');
    if (!HMAC(EVP_sha256(), In(key), static_cast<int>(key.size()), In(bytes), bytes.size(), Out(hash), nullptr))
        throw std::runtime_error("HMAC-SHA256 is not available");
    return hash;
}

std::string SecretBytes(std::size_t count) {
    std::string bytes(count, '\0');
    if (RAND_bytes(Out(bytes), static_cast<int>(count)) != 1) throw std::runtime_error("The system gives no entropy");
    return bytes;
}

std::string ToHex(std::string_view bytes) {
    std::string text;
    for (const unsigned char byte : bytes) text.append({"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]});
    return text;
}
