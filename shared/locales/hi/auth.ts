/*
 * Supplies the Hindi wording for signing in, the sign-in slides and the idle sign-out, as a flat
 * map that the Hindi index spreads into one object. Values are either fixed sentences or ICU
 * message patterns whose counts and names are filled in later.
 */
import type { Texts } from '../texts.ts';

/**
 * In a plural pattern # stands for the count, and the other branch must always be present. CLDR
 * puts both 0 and 1 under one for Hindi, so digits_entered gives "0 अंक भरा गया" for 0 and "3 अंक
 * भरे गए" for 3. Both branches of idle.body keep the num tag around the count. Slide and caption
 * texts name the total first, so slide 2 of 5 reads "5 में से तस्वीर 2"; the named slots allow
 * that order.
 */
export const auth: Texts = {
  'auth.idle.body':
    'कुछ समय से कुछ छुआ नहीं गया। यह स्क्रीन {seconds, plural, one {<num>#</num> सेकंड} other {<num>#</num> सेकंड}} में साइन आउट हो जाएगी।',
  'auth.login.username': 'उपयोगकर्ता नाम',
  'auth.login.password': 'पासवर्ड',
  'auth.login.sign_in': 'साइन इन',
  'auth.login.use_password': 'उपयोगकर्ता नाम और पासवर्ड से',
  'auth.login.use_pin': 'इसके बजाय PIN से',
  'auth.login.no_pin_yet':
    'यहाँ अभी किसी के पास PIN नहीं है। साइन इन करें, फिर स्टाफ़ › उपयोगकर्ता और भूमिकाएँ में हर व्यक्ति को PIN दें, और PIN पैड यहाँ दिखेगा।',
  'auth.login.digits_entered': '{count, plural, one {# अंक भरा गया} other {# अंक भरे गए}}',
  'auth.login.delete_digit': 'अंतिम अंक मिटाएँ',
  'auth.login.code': 'आपके ऑथेंटिकेटर ऐप का कोड',
  'auth.login.code_hint': 'छह अंक। हर तीस सेकंड में नया दिखता है।',
  'auth.login.forgot': 'PIN या पासवर्ड भूल गए?',
  'auth.login.clock': 'आने या जाने का समय दर्ज करें',
  'auth.login.forgot_staff':
    'मैनेजर या मालिक से नया देने को कहें: स्टाफ़ › उपयोगकर्ता और भूमिकाएँ, आपका नाम, फिर पासवर्ड या PIN।',
  'auth.login.forgot_owner':
    'मालिक, जिनके पास पूछने को कोई और नहीं: Zorvaline सहायता व्यवसाय को नया पासवर्ड भेज सकती है। अपना व्यवसाय कोड तैयार रखें।',
  'auth.login.forgot_support': 'Zorvaline सहायता से संपर्क करें',
  'auth.sign_in.caption_number': '{total} में से कैप्शन {number}',
  'auth.sign_in.slide_number': '{total} में से तस्वीर {number}',
  'auth.sign_in.slides': 'तस्वीरें',
  'auth.sign_in.captions': 'कैप्शन',
  'auth.sign_in.previous': 'पिछला',
  'auth.sign_in.next': 'अगला',
  'auth.sign_in.pause': 'रोकें',
  'auth.sign_in.play': 'चलाएँ',
  'auth.sign_in.links': 'लिंक',
  'auth.sign_in.language': 'भाषा',
  'auth.idle.title': 'अभी भी यहाँ हैं?',
  'auth.idle.sign_out_now': 'अभी साइन आउट करें',
  'auth.idle.stay': 'साइन इन रहें',
  'auth.idle.leaving': 'साइन आउट हो रहा है…',
  'auth.idle.leaving_body': 'कुछ समय से यहाँ कोई नहीं था। साइन आउट पूरा होने तक स्क्रीन बंद रहती है।',
  'auth.idle.signed_out': 'साइन आउट हो गया',
  'auth.idle.signed_out_body': '{duration} तक कुछ छुआ नहीं गया।',
  'auth.login.clear': 'साफ़ करें',
  'auth.session.ended': '{name} का खाता बंद कर दिया गया है। व्यवस्थापक से पूछें।',
};
