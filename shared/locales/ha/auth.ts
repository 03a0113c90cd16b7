import type { Texts } from '../texts.ts';

export const auth: Texts = {
  'auth.idle.body':
    'Ba a taɓa komai ba na ɗan lokaci. Wannan allon zai fita bayan {seconds, plural, one {daƙiƙa <num>#</num>} other {daƙiƙa <num>#</num>}}.',
  'auth.login.username': 'Sunan mai amfani',
  'auth.login.password': 'Kalmar sirri',
  'auth.login.sign_in': 'Shiga',
  'auth.login.use_password': 'Yi amfani da suna da kalmar sirri',
  'auth.login.use_pin': 'Yi amfani da PIN maimakon haka',
  'auth.login.no_pin_yet':
    'Babu wanda ke da PIN a nan tukuna. Shiga, sannan ka ba kowa PIN a Ma’aikata › Masu amfani da matsayi, sai maɓallan lambobi su bayyana a nan.',
  'auth.login.digits_entered': '{count, plural, one {an shigar da lamba #} other {an shigar da lambobi #}}',
  'auth.login.delete_digit': 'Goge lambar ƙarshe',
  'auth.login.code': 'Lamba daga manhajar tantancewa',
  'auth.login.code_hint': 'Lambobi shida. Sabuwa tana bayyana kowane daƙiƙa talatin.',
  'auth.login.forgot': 'Ka manta PIN ko kalmar sirri?',
  'auth.login.clock': 'Yi rajistar shigowa ko fita aiki',
  'auth.login.forgot_staff':
    'Nemi sabo daga manaja ko mai shago: Ma’aikata › Masu amfani da matsayi, sunanka, sannan Kalmar sirri ko PIN.',
  'auth.login.forgot_owner':
    'Ga mai shago da ba shi da wanda zai tambaya: tallafin Zorvaline zai iya aika wa kasuwancin sabuwar kalmar sirri. Ka shirya lambar kasuwancinka.',
  'auth.login.forgot_support': 'Tuntuɓi tallafin Zorvaline',
  'auth.sign_in.caption_number': 'Bayani {number} cikin {total}',
  'auth.sign_in.slide_number': 'Hoto {number} cikin {total}',
  'auth.sign_in.slides': 'Hotuna',
  'auth.sign_in.captions': 'Bayanai',
  'auth.sign_in.previous': 'Na baya',
  'auth.sign_in.next': 'Na gaba',
  'auth.sign_in.pause': 'Dakata',
  'auth.sign_in.play': 'Kunna',
  'auth.sign_in.links': 'Hanyoyin haɗi',
  'auth.sign_in.language': 'Harshe',
  'auth.idle.title': 'Kana nan har yanzu?',
  'auth.idle.sign_out_now': 'Fita yanzu',
  'auth.idle.stay': 'Ci gaba da kasancewa a ciki',
  'auth.idle.leaving': 'Ana fita…',
  'auth.idle.leaving_body': 'Babu kowa a nan na ɗan lokaci. Allon zai kasance a rufe har sai an gama fita.',
  'auth.idle.signed_out': 'An fita',
  'auth.idle.signed_out_body': 'Ba a taɓa komai ba tsawon {duration}.',
  'auth.login.clear': 'Share',
  'auth.session.ended': 'An kashe asusun {name}. Tambayi mai gudanarwa.',
};
