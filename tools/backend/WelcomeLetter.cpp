#include "tools/backend/WelcomeLetter.h"

namespace Backend {
namespace {

struct Translation {
    const char *language, *title, *greeting, *invitation, *signature;
};

constexpr Translation translations[] = {
    {"en", "Welcome, gardener!",
     "The garden has slept for a long time, and so have we. Now that you are here, the dew is back on the leaves.",
     "Come by whenever you like. We will keep everything as you left it.", "Yours, Tavi"},
    {"ru", "Добро пожаловать!", "Сад долго спал, и мы вместе с ним. Теперь ты здесь, и на листьях снова роса.",
     "Заходи, когда захочешь. У нас всё останется на своих местах.", "Обнимаю, Тави"},
    {"it", "Che bello averti qui!",
     "Il giardino ha dormito a lungo, e noi con lui. Ora che sei qui, la rugiada è tornata sulle foglie.",
     "Passa quando vuoi. Terremo tutto come l'hai lasciato.", "Un abbraccio, Tavi"},
    {"de", "Willkommen im Garten!",
     "Der Garten hat lange geschlafen, und wir auch. Jetzt bist du da, und auf den Blättern liegt wieder Tau.",
     "Komm vorbei, wann immer du magst. Wir lassen alles so, wie es war.", "Alles Liebe, Tavi"},
    {"es", "¡Qué bien que estés aquí!",
     "El jardín ha dormido mucho tiempo, y nosotros también. Ahora que estás aquí, el rocío ha vuelto a las hojas.",
     "Ven cuando quieras. Lo guardaremos todo como lo dejaste.", "Un abrazo, Tavi"},
    {"mx", "¡Qué bueno que llegaste!",
     "El jardín durmió mucho tiempo, y nosotros también. Ahora que estás aquí, el rocío volvió a las hojas.",
     "Ven cuando quieras. Vamos a cuidar todo tal como lo dejaste.", "Un abrazo, Tavi"},
    {"fr", "Bienvenue au jardin\u00A0!",
     "Le jardin a longtemps dormi, et nous aussi. Maintenant que tu es là, la rosée est revenue sur les feuilles.",
     "Passe quand tu veux. Nous garderons tout comme tu l’as laissé.", "À bientôt, Tavi"},
    {"pt", "Que bom ter você aqui!",
     "O jardim dormiu por muito tempo, e nós também. Agora que você chegou, o orvalho voltou às folhas.",
     "Apareça quando quiser. Vamos guardar tudo como você deixou.", "Um abraço, Tavi"},
    {"tr", "Hoş geldin, bahçıvan!", "Bahçe uzun süre uyudu, biz de öyle. Sen gelince yapraklara yeniden çiy düştü.",
     "Ne zaman istersen uğra. Her şeyi bıraktığın gibi saklarız.", "Sevgiler, Tavi"},
};

}  // namespace

App::LetterData WelcomeLetter(IsoDateTime now) {
    App::LetterData letter{.id = welcomeLetterId,
                           .status = App::LetterStatus::active,
                           .createTime = now,
                           .updateTime = now,
                           .mailTemplate = App::LetterTemplate::text};
    for (const auto& [language, title, greeting, invitation, signature] : translations) {
        letter.title[language] = title;
        letter.contentText[language] = fmt::format("{}\n\n{}\n\n{}", greeting, invitation, signature);
    }
    return letter;
}

}  // namespace Backend
