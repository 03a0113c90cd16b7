/*
 * Chinese wording for sign-in and validation errors, keyed by error code; a code without an entry
 * here is shown in English.
 */
import type { Texts } from '../texts.ts';

/**
 * {field} receives the field's label, so 用户名 gives "用户名 为必填项". The numeric limits are text only
 * and must match the real checks.
 */
export const errors: Texts = {
  'errors.invalid_credentials': '用户名或密码不正确。',
  'errors.user_inactive': '此账户已停用。请联系管理员。',
  'errors.validation.use_time_like_0900': '请使用 09:00 这样的时间',
  'errors.validation.required': '缺少必填项',
  'errors.validation.field_required': '{field} 为必填项',
  'errors.validation.invalid': '提供的信息无效',
  'errors.validation.field_invalid': '{field} 无效',
  'errors.validation.username_least_3_characters': '用户名至少需要 3 个字符',
  'errors.validation.password_least_6_characters': '密码至少需要 6 个字符',
  'errors.validation.pin_4_8_digits': 'PIN 码必须为 4 到 8 位数字',
  'errors.auth.account_signs_password_code_from': '此账户需使用密码和验证器应用中的验证码登录。',
  'errors.auth.incorrect_pin': 'PIN 码不正确。',
  'errors.two_step.code_not_right_already_been_used': '该验证码不正确，或已被使用。',
};
