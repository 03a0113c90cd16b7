/*
 * Swahili wording for staff screens: a supervisor's PIN approval, profile pictures, the selling
 * points beside the licence tagline, and sign-in with a biometric device. It is a plain lookup
 * table, and a key missing from it is spoken in English.
 */
import type { Texts } from '../texts.ts';

/**
 * {name} and {device} are filled in later and must keep their spelling, though a translation may
 * move them within the sentence.
 */
export const staff: Texts = {
  'staff.authorize.title': 'Idhini inahitajika',
  'staff.authorize.message': 'Msimamizi anaandika PIN yake ili kuidhinisha.',
  'staff.authorize.pin': 'PIN ya msimamizi',
  'staff.authorize.authorize': 'Idhinisha',
  'staff.avatar.unknown': 'Mtu asiyejulikana',
  'staff.avatar.unreadable': 'Picha hii haikuweza kusomwa. Chagua nyingine.',
  'staff.license.highlight.offline.title': 'Hufanya kazi bila intaneti',
  'staff.license.highlight.offline.body':
    'Uza, chapisha na fuatilia bidhaa bila mtandao. Hakuna kinachopotea mtandao ukikatika.',
  'staff.license.highlight.any_business.title': 'Mfumo mmoja, biashara yoyote',
  'staff.license.highlight.any_business.body':
    'Supamaketi, mgahawa, duka la dawa, dobi, kituo cha ukarabati, ghala na zaidi.',
  'staff.license.highlight.fast.title': 'Haraka pale inapohitajika',
  'staff.license.highlight.fast.body':
    'Kutoka msimbopau hadi risiti kwa sekunde chache, kwa kibodi au skrini ya kugusa.',
  'staff.license.tagline': 'Kila kinachoendesha biashara yako, kwenye kaunta moja.',
  'staff.biometrics.sign_in_with': 'Ingia kwa {device}',
  'staff.biometrics.sign_in_as': 'Ingia kama {name} kwa {device}',
  'staff.biometrics.person_device': '{name} · {device}',
};
