import type { Texts } from '../texts.ts';

export const auth: Texts = {
  'auth.idle.body':
    'Hakuna kilichoguswa kwa muda. Skrini hii itatoka baada ya {seconds, plural, one {sekunde <num>#</num>} other {sekunde <num>#</num>}}.',
  'auth.login.username': 'Jina la mtumiaji',
  'auth.login.password': 'Nenosiri',
  'auth.login.sign_in': 'Ingia',
  'auth.login.use_password': 'Tumia jina la mtumiaji na nenosiri',
  'auth.login.use_pin': 'Tumia PIN badala yake',
  'auth.login.no_pin_yet':
    'Hakuna mtu hapa mwenye PIN bado. Ingia, kisha mpe kila mtu PIN kwenye Wafanyakazi › Watumiaji na majukumu, na vitufe vya namba vitaonekana hapa.',
  'auth.login.digits_entered': '{count, plural, one {tarakimu # imeingizwa} other {tarakimu # zimeingizwa}}',
  'auth.login.delete_digit': 'Futa tarakimu ya mwisho',
  'auth.login.code': 'Msimbo kutoka programu yako ya uthibitishaji',
  'auth.login.code_hint': 'Tarakimu sita. Mpya huonekana kila sekunde thelathini.',
  'auth.login.forgot': 'Umesahau PIN au nenosiri?',
  'auth.login.clock': 'Weka saa ya kuingia au kutoka',
  'auth.login.forgot_staff':
    'Mwombe meneja au mmiliki akupe mpya: Wafanyakazi › Watumiaji na majukumu, jina lako, kisha Nenosiri au PIN.',
  'auth.login.forgot_owner':
    'Kwa mmiliki asiye na mtu wa kumuuliza: msaada wa Zorvaline unaweza kutuma nenosiri jipya kwa biashara. Kuwa na msimbo wa biashara yako tayari.',
  'auth.login.forgot_support': 'Wasiliana na msaada wa Zorvaline',
  'auth.sign_in.caption_number': 'Maelezo {number} kati ya {total}',
  'auth.sign_in.slide_number': 'Picha {number} kati ya {total}',
  'auth.sign_in.slides': 'Picha',
  'auth.sign_in.captions': 'Maelezo',
  'auth.sign_in.previous': 'Iliyotangulia',
  'auth.sign_in.next': 'Ifuatayo',
  'auth.sign_in.pause': 'Sitisha',
  'auth.sign_in.play': 'Cheza',
  'auth.sign_in.links': 'Viungo',
  'auth.sign_in.language': 'Lugha',
  'auth.idle.title': 'Bado upo?',
  'auth.idle.sign_out_now': 'Toka sasa',
  'auth.idle.stay': 'Baki umeingia',
  'auth.idle.leaving': 'Inatoka…',
  'auth.idle.leaving_body':
    'Hakuna aliyekuwa hapa kwa muda. Skrini inabaki imefungwa hadi kutoka kukamilike.',
  'auth.idle.signed_out': 'Umetoka',
  'auth.idle.signed_out_body': 'Hakuna kilichoguswa kwa {duration}.',
  'auth.login.clear': 'Futa',
  'auth.session.ended': 'Akaunti ya {name} imezimwa. Muulize msimamizi.',
};
