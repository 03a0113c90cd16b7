/*
 * Holds the Arabic wording for a supervisor's approval by PIN, for staff pictures, for the selling
 * points around the licence and for signing in with a biometric device.
 */
import type { Texts } from '../texts.ts';

/**
 * Each licence highlight is a title and a body under the same stem, so the two are added or
 * dropped together. 'staff.biometrics.person_device' has no words to translate: it only sets the
 * name and the device side by side with a dot between them.
 */
export const staff: Texts = {
  'staff.authorize.title': 'تلزم موافقة',
  'staff.authorize.message': 'يكتب المشرف رقم PIN الخاص به للموافقة.',
  'staff.authorize.pin': 'رقم PIN للمشرف',
  'staff.authorize.authorize': 'موافقة',
  'staff.avatar.unknown': 'شخص غير معروف',
  'staff.avatar.unreadable': 'تعذّرت قراءة هذه الصورة. اختر غيرها.',
  'staff.license.highlight.offline.title': 'يعمل بلا إنترنت',
  'staff.license.highlight.offline.body': 'بِع واطبع وتابع المخزون دون اتصال. لا يضيع شيء عند انقطاعه.',
  'staff.license.highlight.any_business.title': 'منصة واحدة لكل نشاط',
  'staff.license.highlight.any_business.body': 'سوبرماركت ومطعم وصيدلية ومغسلة ومركز صيانة ومستودع وغيرها.',
  'staff.license.highlight.fast.title': 'سريع حيث تهم السرعة',
  'staff.license.highlight.fast.body': 'من الرمز الشريطي إلى الإيصال في ثوانٍ، بلوحة المفاتيح أو بشاشة اللمس.',
  'staff.license.tagline': 'كل ما يسيّر عملك، في نقطة بيع واحدة.',
  'staff.biometrics.sign_in_with': 'تسجيل الدخول بواسطة {device}',
  'staff.biometrics.sign_in_as': 'تسجيل الدخول باسم {name} بواسطة {device}',
  'staff.biometrics.person_device': '{name} · {device}',
};
