/*
 * Holds the Hausa text for getting into and out of a business: signing in by PIN, password or
 * business code, opening a workspace with an owner account, the idle countdown, and hints for
 * people who do not show up yet. The values are message templates in ICU style, with named slots
 * and plural branches that are resolved when a message is formatted, not here. Entries are found
 * by key, so their order in the map carries no meaning, and related keys such as the auth.idle
 * ones sit in separate places.
 */
import type { Texts } from '../texts.ts';

/**
 * In a plural, # becomes the count and the other branch must stay, as it catches numbers without a
 * branch of their own: in auth.idle.body, seconds = 1 gives "daƙiƙa <num>1</num>" and 20 gives
 * "daƙiƙu <num>20</num>". The num tags are part of the template and must stay paired in both
 * branches. Some texts quote another label: auth.workspace.username_hint tells the reader to pick
 * “Shiga da lambar kasuwanci”, which is the value of auth.org.use_code, so reword the two
 * together. Menu paths such as Saituna › Mutane da muƙamai likewise have to match the wording of
 * the screens they point to.
 */
export const auth: Texts = {
  'auth.idle.body':
    'Ba a taɓa komai ba na ɗan lokaci. Wannan allo zai fita cikin {seconds, plural, one {daƙiƙa <num>#</num>} other {daƙiƙu <num>#</num>}}.',
  'auth.login.username': 'Sunan shiga',
  'auth.login.password': 'Kalmar sirri',
  'auth.login.sign_in': 'Shiga',
  'auth.workspace.starting': 'Ana kunna Zorvaline…',
  'auth.login.use_password': 'Yi amfani da sunan shiga da kalmar sirri',
  'auth.login.use_pin': 'Yi amfani da PIN maimakon haka',
  'auth.login.no_pin_yet':
    'Babu mai PIN a nan tukuna. Ka shiga, sannan ka ba kowa nasa a Saituna › Mutane da muƙamai, sai wurin rubuta PIN ya bayyana a nan.',
  'auth.login.digits_entered': '{count, plural, one {An shigar da lamba #} other {An shigar da lambobi #}}',
  'auth.login.delete_digit': 'Goge lambar ƙarshe',
  'auth.org.code': 'Lambar kasuwanci',
  'auth.org.code_placeholder': 'Lamba',
  'auth.login.code': 'Lamba daga manhajar tabbatarwa',
  'auth.login.code_hint': 'Lambobi shida. Sabuwa na fitowa duk bayan daƙiƙa talatin.',
  'auth.login.forgot': 'Ka manta PIN ko kalmar sirri?',
  'auth.login.fingerprint_reason': 'shiga Zorvaline a matsayin {name}',
  'auth.login.clock': 'Rubuta zuwa ko tashi daga aiki',
  'auth.login.forgot_staff':
    'Ka nemi sabo daga mai gudanarwa ko mai shago: Saituna › Mutane da muƙamai, sunanka, sannan Kalmar sirri ko PIN.',
  'auth.login.forgot_owner':
    'Mai shago wanda ba shi da wanda zai tambaya: tallafin Zorvaline na iya aika wa kasuwancin sabuwar kalmar sirri. Ka shirya lambar kasuwancinka.',
  'auth.login.forgot_support': 'Tuntuɓi tallafin Zorvaline',
  'auth.org.signed_in_code': 'Lambar kasuwanci {code}',
  'auth.workspace.signed_in_to': 'An shiga {business}',
  'auth.workspace.switch': 'Canja kasuwanci',
  'auth.sign_in.caption_number': 'Rubutu {number} cikin {total}',
  'auth.sign_in.slide_number': 'Hoto {number} cikin {total}',
  'auth.sign_in.slides': 'Hotuna',
  'auth.sign_in.captions': 'Rubutun hoto',
  'auth.sign_in.previous': 'Na baya',
  'auth.sign_in.next': 'Na gaba',
  'auth.sign_in.pause': 'Dakata',
  'auth.sign_in.play': 'Kunna',
  'auth.sign_in.links': 'Hanyoyi',
  'auth.sign_in.language': 'Harshe',
  'auth.workspace.title': 'Shiga kasuwancinka',
  'auth.org.who_lead': 'Yanzu ka shiga da kanka: sunan shiga, sannan PIN ko kalmar sirri.',
  'auth.org.lead': 'Shigar da lambar kasuwanci, sannan PIN ko sunan shiga.',
  'auth.owner_needed.other_code': 'Yi amfani da wata lambar kasuwanci',
  'auth.org.use_account': 'Kai ne mai shagon? Shiga da asusunka na Zorvaline',
  'auth.workspace.handoff_expired':
    'An riga an yi amfani da wannan hanyar ko ta daina aiki. Shiga da imel da kalmar sirri — ko ka fara tabbatar da imel ɗinka idan yanzu ka yi rajista.',
  'auth.workspace.handoff_failed':
    'Ba a iya buɗe kasuwancinka daga wannan hanyar ba. Shiga da imel da kalmar sirri — ko ka fara tabbatar da imel ɗinka idan yanzu ka yi rajista.',
  'auth.workspace.email': 'Imel na kasuwanci',
  'auth.workspace.password': 'Kalmar sirri',
  'auth.workspace.code': 'Lambar mataki na biyu',
  'auth.workspace.code_hint': 'Lambobi shida daga manhajar tabbatarwa, ko lambar maidowa.',
  'auth.workspace.username_hint':
    'An ba ka sunan shiga da kalmar sirri na kanta? Zaɓi “Shiga da lambar kasuwanci” a ƙasa.',
  'auth.workspace.submit': 'Ci gaba',
  'auth.workspace.opening': 'Ana buɗe kasuwancinka…',
  'auth.org.use_code': 'Shiga da lambar kasuwanci',
  'auth.workspace.forgot': 'Ka manta kalmar sirri?',
  'auth.owner_needed.lead':
    'Mai shago zai shiga sau ɗaya da asusunsa na Zorvaline don kawo kasuwancin daga kantoci. Bayan haka, ma’aikata suna shiga a nan da lambar kasuwanci da PIN ko kalmar sirrinsu.',
  'auth.sync_hint.title': 'An yi shi a kanta?',
  'auth.sync_hint.what_to_do':
    'Mutanen da aka ƙara a kanta suna bayyana a nan idan ta daidaita: a kantar, buɗe Saituna › Daidaitawa ka zaɓi Daidaita yanzu, ko ka ce mai shago ya nemi kantoci su daidaita.',
  'auth.idle.title': 'Kana nan?',
  'auth.idle.sign_out_now': 'Fita yanzu',
  'auth.idle.stay': 'Ci gaba da zama',
  'auth.workspace.sign_out_business': 'Fita daga {business}',
  'auth.idle.leaving': 'Ana fita…',
  'auth.idle.leaving_body': 'Babu kowa a nan na ɗan lokaci. Allon zai kasance a rufe har a gama fita.',
  'auth.idle.signed_out': 'An fita',
  'auth.idle.signed_out_body': 'Ba a taɓa komai ba tsawon {duration}.',
  'auth.login.clear': 'Goge',
  'auth.owner_needed.title': '{business} ba ta kan yanar gizo tukuna',
  'auth.sync_hint.never':
    '{count, plural, one {Wannan kasuwanci yana da kanta #} other {Wannan kasuwanci yana da kantoci #}}, kuma ba duka suka aiko bayanansu ba tukuna.',
  'auth.sync_hint.last':
    '{count, plural, one {Wannan kasuwanci yana da kanta #} other {Wannan kasuwanci yana da kantoci #}}; sun aiko bayanansu na ƙarshe {when}.',
  'auth.workspace.lead':
    'Yi amfani da asusun Zorvaline na mai kasuwancin, wanda ake amfani da shi a shafin Zorvaline.',
  'auth.session.ended': 'An kashe asusun {name}. Tambayi mai gudanarwa.',
};
