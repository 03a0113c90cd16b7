/*
 * Holds the Arabic wording of errors about sign-in, PINs, two-step codes and input that fails
 * validation, looked up by key.
 */
import type { Texts } from '../texts.ts';

/**
 * Two validation errors come in pairs, one that names the {field} and one for when there is no
 * name to give. The limits of 3 characters, 6 characters and 4 to 8 digits are written into the
 * sentences, so a changed limit needs new wording here too.
 */
export const errors: Texts = {
  'errors.invalid_credentials': 'اسم المستخدم أو كلمة المرور غير صحيح.',
  'errors.user_inactive': 'هذا الحساب موقوف. اسأل مسؤولًا.',
  'errors.validation.use_time_like_0900': 'استخدم وقتًا مثل 09:00',
  'errors.validation.required': 'حقل مطلوب ناقص',
  'errors.validation.field_required': '{field} مطلوب',
  'errors.validation.invalid': 'المعلومات المقدمة غير صالحة',
  'errors.validation.field_invalid': '{field} غير صالح',
  'errors.validation.username_least_3_characters': 'يجب أن يتكون اسم المستخدم من 3 أحرف على الأقل',
  'errors.validation.password_least_6_characters': 'يجب أن تتكون كلمة المرور من 6 أحرف على الأقل',
  'errors.validation.pin_4_8_digits': 'يجب أن يتكون رقم PIN من 4 إلى 8 أرقام',
  'errors.auth.account_signs_password_code_from': 'يدخل هذا الحساب بكلمة مرور ورمز من تطبيق المصادقة.',
  'errors.auth.incorrect_pin': 'رقم PIN غير صحيح.',
  'errors.two_step.code_not_right_already_been_used': 'هذا الرمز غير صحيح، أو سبق استخدامه.',
};
