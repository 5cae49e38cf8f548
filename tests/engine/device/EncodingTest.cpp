#include "engine/device/Encoding.h"

#include "engine/device/Device.h"

TEST(Encoding, Base64IsTheStandardOne) {
    for (const auto& [bytes, text] :
         {std::pair("", ""), {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xfb\xff", "+/8="}}) {
        EXPECT_EQ(Base64::Encode(bytes), text);
        EXPECT_EQ(Base64::Decode(text), bytes);
    }
    for (const char* text : {"Zg", "Zg=a", "====", "Z===", "Zm9v Zm9", "    ", "Zg==Zg=="})
        EXPECT_THROW(Base64::Decode(text), DataError) << text;
}

TEST(Encoding, HashesMatchThePublishedVectors) {
    EXPECT_EQ(ToHex(Sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(ToHex(HmacSha256("Jefe", "what do ya want for nothing?")),
              "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843");
    EXPECT_EQ(ToHex(HmacSha256({}, {})), "b613679a0814d9ec772f95d778c35fc5ff1697c493715653c6c712144292c5ad");
}

TEST(Encoding, UnzipsAnyWholeStreamUpToTheLimit) {
    const std::string large(100'000, 'a'), stream = GZip::Zip(large);
    EXPECT_EQ(GZip::Unzip(GZip::Zip("")), "");
    EXPECT_EQ(GZip::Unzip(stream + GZip::Zip("b")), large + "b");
    EXPECT_EQ(GZip::Unzip(stream, large.size()), large);
    EXPECT_THROW(GZip::Unzip(stream, large.size() - 1), DataError);
    for (const std::string& broken : {std::string(), std::string("plain text"), stream.substr(0, stream.size() - 1)})
        EXPECT_THROW(GZip::Unzip(broken), DataError);
}

TEST(Device, KnowsTheLanguageOfALocaleByTheBackendsNumber) {
    for (const auto& [locale, number] : {std::pair("af_ZA", 0),
                                         {"C.UTF-8", 10},
                                         {"de_DE@euro", 15},
                                         {"nb_NO", 26},
                                         {"pt_BR.UTF-8", 28},
                                         {"vi", 39},
                                         {"zh_TW.UTF-8", 41},
                                         {"fil_PH", 42}})
        EXPECT_EQ(static_cast<int>(LanguageOfLocale(locale)), number) << locale;
}
