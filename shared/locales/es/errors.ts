import type { Texts } from '../texts.ts';

export const errors: Texts = {
  'errors.invalid_credentials': 'Ese nombre de usuario o esa contraseña no es correcto.',
  'errors.user_inactive': 'Esta cuenta está desactivada. Pida ayuda a un administrador.',
  'errors.validation.use_time_like_0900': 'Use una hora como 09:00',
  'errors.validation.required': 'Falta un campo obligatorio',
  'errors.validation.field_required': '{field} es obligatorio',
  'errors.validation.invalid': 'La información indicada no es válida',
  'errors.validation.field_invalid': '{field} no es válido',
  'errors.validation.username_least_3_characters': 'El nombre de usuario debe tener al menos 3 caracteres',
  'errors.validation.password_least_6_characters': 'La contraseña debe tener al menos 6 caracteres',
  'errors.validation.pin_4_8_digits': 'El PIN debe tener de 4 a 8 cifras',
  'errors.auth.account_signs_password_code_from':
    'Esta cuenta entra con una contraseña y un código de la aplicación de autenticación.',
  'errors.auth.incorrect_pin': 'PIN incorrecto.',
  'errors.two_step.code_not_right_already_been_used': 'Ese código no es correcto, o ya se ha usado.',
};
