import type { Texts } from '../texts.ts';

export const errors: Texts = {
  'errors.invalid_credentials': 'Esse nome de utilizador ou essa palavra-passe não está certo.',
  'errors.user_inactive': 'Esta conta está desativada. Fale com um administrador.',
  'errors.validation.use_time_like_0900': 'Use uma hora como 09:00',
  'errors.validation.required': 'Falta um campo obrigatório',
  'errors.validation.field_required': '{field} é obrigatório',
  'errors.validation.invalid': 'A informação indicada não é válida',
  'errors.validation.field_invalid': '{field} não é válido',
  'errors.validation.username_least_3_characters': 'O nome de utilizador tem de ter pelo menos 3 caracteres',
  'errors.validation.password_least_6_characters': 'A palavra-passe tem de ter pelo menos 6 caracteres',
  'errors.validation.pin_4_8_digits': 'O PIN tem de ter 4 a 8 algarismos',
  'errors.auth.account_signs_password_code_from':
    'Esta conta entra com uma palavra-passe e um código da aplicação de autenticação.',
  'errors.auth.incorrect_pin': 'PIN incorreto.',
  'errors.two_step.code_not_right_already_been_used': 'Esse código não está certo, ou já foi usado.',
};
