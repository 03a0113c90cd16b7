/*
 * Holds the Hausa wording for supervisor approval, profile pictures, the licence highlights and
 * device sign-in, as one flat map from dotted key to text. It is plain data: braces in a value
 * mark a slot that is still unfilled here.
 */
import type { Texts } from '../texts.ts';

/**
 * Slots go by name, so {name} and {device} must keep their spelling while the words around them
 * may move. With Ana and Touch ID, sign_in_as reads "Shiga a matsayin Ana da Touch ID".
 */
export const staff: Texts = {
  'staff.authorize.title': 'Ana buƙatar amincewa',
  'staff.authorize.message': 'Mai kula yana rubuta PIN ɗinsa don amincewa.',
  'staff.authorize.pin': 'PIN na mai kula',
  'staff.authorize.authorize': 'Amince',
  'staff.avatar.unknown': 'Mutumin da ba a sani ba',
  'staff.avatar.unreadable': 'An kasa karanta wannan hoton. Zaɓi wani.',
  'staff.license.highlight.offline.title': 'Yana aiki ba tare da intanet ba',
  'staff.license.highlight.offline.body':
    'Sayar, buga kuma bi kaya ba tare da haɗi ba. Babu abin da ke ɓacewa idan haɗi ya yanke.',
  'staff.license.highlight.any_business.title': 'Manhaja ɗaya, kowane kasuwanci',
  'staff.license.highlight.any_business.body':
    'Babban kanti, gidan abinci, kantin magani, wurin wanki, wurin gyara, rumbun ajiya da sauransu.',
  'staff.license.highlight.fast.title': 'Sauri inda ake buƙata',
  'staff.license.highlight.fast.body':
    'Daga lambar sanda zuwa rasit cikin daƙiƙoƙi, da madannai ko allon taɓawa.',
  'staff.license.tagline': 'Duk abin da ke tafiyar da kasuwancinka, a wurin sayarwa ɗaya.',
  'staff.biometrics.sign_in_with': 'Shiga da {device}',
  'staff.biometrics.sign_in_as': 'Shiga a matsayin {name} da {device}',
  'staff.biometrics.person_device': '{name} · {device}',
};
