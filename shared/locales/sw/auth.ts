/*
 * Holds the Swahili wording for signing in, choosing a business, the idle lock and the hints about
 * records not yet shared. It contains no logic: the values are message templates whose braces,
 * tags and plural branches are filled in when a text is shown. Related keys are not always next to
 * each other, as the auth.idle and auth.workspace texts show, so search for the full key before
 * adding one. TypeScript rejects a key written twice in an object literal like this one.
 */
import type { Texts } from '../texts.ts';

/**
 * Plural branches follow Swahili agreement. In auth.login.digits_entered a count of 1 gives
 * "Tarakimu 1 imewekwa" and a count of 4 gives "Tarakimu 4 zimewekwa": the noun stays and the verb
 * changes. Where both branches read the same, as in auth.idle.body, the plural is still needed,
 * because the catalogue test records it as a part of the message and a plain {seconds} would not
 * match. The num tag around the number there is required for the same reason, though its words and
 * position are free.
 */
export const auth: Texts = {
  'auth.idle.body':
    'Hakuna kilichoguswa kwa muda. Skrini hii itatoka baada ya {seconds, plural, one {sekunde <num>#</num>} other {sekunde <num>#</num>}}.',
  'auth.login.username': 'Jina la mtumiaji',
  'auth.login.password': 'Nenosiri',
  'auth.login.sign_in': 'Ingia',
  'auth.workspace.starting': 'Zorvaline inaanza…',
  'auth.login.use_password': 'Tumia jina la mtumiaji na nenosiri',
  'auth.login.use_pin': 'Tumia PIN badala yake',
  'auth.login.no_pin_yet':
    'Hakuna mtu mwenye PIN hapa bado. Ingia, kisha mpe kila mtu PIN kwenye Mipangilio › Watumiaji na Majukumu, na vitufe vya PIN vitaonekana hapa.',
  'auth.login.digits_entered': '{count, plural, one {Tarakimu # imewekwa} other {Tarakimu # zimewekwa}}',
  'auth.login.delete_digit': 'Futa tarakimu ya mwisho',
  'auth.org.code': 'Msimbo wa biashara',
  'auth.org.code_placeholder': 'Msimbo',
  'auth.login.code': 'Msimbo kutoka programu yako ya uthibitishaji',
  'auth.login.code_hint': 'Tarakimu sita. Mpya huonekana kila sekunde thelathini.',
  'auth.login.forgot': 'Umesahau PIN au nenosiri?',
  'auth.login.fingerprint_reason': 'kuingia Zorvaline kama {name}',
  'auth.login.clock': 'Anza au maliza kazi',
  'auth.login.forgot_staff':
    'Muombe Msimamizi Mkuu au mmiliki akupe mpya: Mipangilio › Watumiaji na Majukumu, jina lako, kisha Nenosiri au PIN.',
  'auth.login.forgot_owner':
    'Mmiliki ambaye hana mwingine wa kumuomba: usaidizi wa Zorvaline unaweza kutumia biashara nenosiri jipya. Uwe na msimbo wa biashara tayari.',
  'auth.login.forgot_support': 'Wasiliana na usaidizi wa Zorvaline',
  'auth.org.signed_in_code': 'Msimbo wa biashara {code}',
  'auth.workspace.signed_in_to': 'Umeingia kwenye {business}',
  'auth.workspace.switch': 'Badilisha biashara',
  'auth.sign_in.caption_number': 'Maelezo {number} kati ya {total}',
  'auth.sign_in.slide_number': 'Picha {number} kati ya {total}',
  'auth.sign_in.slides': 'Picha',
  'auth.sign_in.captions': 'Maelezo ya picha',
  'auth.sign_in.previous': 'Nyuma',
  'auth.sign_in.next': 'Mbele',
  'auth.sign_in.pause': 'Simamisha',
  'auth.sign_in.play': 'Cheza',
  'auth.sign_in.links': 'Viungo',
  'auth.sign_in.language': 'Lugha',
  'auth.workspace.title': 'Ingia kwenye biashara yako',
  'auth.org.who_lead': 'Sasa ingia kama wewe mwenyewe: jina lako la mtumiaji, kisha PIN au nenosiri lako.',
  'auth.org.lead': 'Weka msimbo wa biashara, kisha PIN au jina lako la mtumiaji.',
  'auth.owner_needed.other_code': 'Tumia msimbo mwingine wa biashara',
  'auth.org.use_account': 'Wewe ni mmiliki? Ingia kwa akaunti yako ya Zorvaline',
  'auth.workspace.handoff_expired':
    'Kiungo hicho kimeshatumika au kimeisha muda. Ingia kwa barua pepe na nenosiri — au thibitisha kwanza barua pepe yako kama umejisajili sasa hivi.',
  'auth.workspace.handoff_failed':
    'Biashara yako imeshindwa kufunguka kupitia kiungo hicho. Ingia kwa barua pepe na nenosiri — au thibitisha kwanza barua pepe yako kama umejisajili sasa hivi.',
  'auth.workspace.email': 'Barua pepe ya biashara',
  'auth.workspace.password': 'Nenosiri',
  'auth.workspace.code': 'Msimbo wa hatua mbili',
  'auth.workspace.code_hint':
    'Msimbo wa tarakimu sita kutoka programu yako ya uthibitishaji, au msimbo wa kurejesha.',
  'auth.workspace.username_hint':
    'Ulipewa jina la mtumiaji na nenosiri la kaunta? Chagua “Ingia kwa msimbo wa biashara” hapa chini.',
  'auth.workspace.submit': 'Endelea',
  'auth.workspace.opening': 'Inafungua biashara yako…',
  'auth.org.use_code': 'Ingia kwa msimbo wa biashara',
  'auth.workspace.forgot': 'Umesahau nenosiri?',
  'auth.owner_needed.lead':
    'Mmiliki huingia mara moja kwa akaunti yake ya Zorvaline ili kuleta biashara kutoka kwenye kaunta zake. Baada ya hapo, wafanyakazi huingia hapa kwa msimbo wa biashara na PIN au nenosiri lao.',
  'auth.sync_hint.title': 'Aliongezwa kwenye kaunta?',
  'auth.sync_hint.what_to_do':
    'Watu walioongezwa kwenye kaunta huonekana hapa ikishasawazisha: kwenye kaunta, fungua Mipangilio › Usawazishaji na uchague Sawazisha sasa, au mwambie mmiliki aziombe kaunta zisawazishe.',
  'auth.idle.title': 'Bado upo?',
  'auth.idle.sign_out_now': 'Toka sasa',
  'auth.idle.stay': 'Endelea kutumia',
  'auth.workspace.sign_out_business': 'Toka kwenye {business}',
  'auth.idle.leaving': 'Inatoka…',
  'auth.idle.leaving_body': 'Hapakuwa na mtu kwa muda. Skrini itabaki imefungwa hadi kutoka kukamilike.',
  'auth.idle.signed_out': 'Umetolewa',
  'auth.idle.signed_out_body': 'Hakuna kilichoguswa kwa {duration}.',
  'auth.login.clear': 'Futa',
  'auth.owner_needed.title': '{business} haiko kwenye wavuti bado',
  'auth.sync_hint.never':
    '{count, plural, one {Biashara hii ina kaunta #} other {Biashara hii ina kaunta #}}, na si zote zimeshiriki rekodi zake bado.',
  'auth.sync_hint.last':
    '{count, plural, one {Biashara hii ina kaunta #} other {Biashara hii ina kaunta #}}; rekodi zilishirikiwa mwisho {when}.',
  'auth.workspace.lead': 'Tumia akaunti ya Zorvaline ya mmiliki wa biashara, ile ya tovuti ya Zorvaline.',
  'auth.session.ended': 'Akaunti ya {name} imezimwa. Muulize msimamizi mkuu.',
};
