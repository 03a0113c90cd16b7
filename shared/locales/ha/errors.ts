import type { Texts } from '../texts.ts';

export const errors: Texts = {
  'errors.invalid_credentials': 'Sunan mai amfani ko kalmar sirri ba daidai ba ne.',
  'errors.user_inactive': 'An kashe wannan asusun. Tambayi mai gudanarwa.',
  'errors.validation.use_time_like_0900': 'Yi amfani da lokaci kamar 09:00',
  'errors.validation.required': 'Akwai wurin da dole a cika',
  'errors.validation.field_required': 'Ana buƙatar {field}',
  'errors.validation.invalid': 'Bayanan da aka bayar ba daidai ba ne',
  'errors.validation.field_invalid': '{field} ba daidai ba ne',
  'errors.validation.username_least_3_characters': 'Sunan mai amfani dole ya kai aƙalla haruffa 3',
  'errors.validation.password_least_6_characters': 'Kalmar sirri dole ta kai aƙalla haruffa 6',
  'errors.validation.pin_4_8_digits': 'PIN dole ya zama lambobi 4 zuwa 8',
  'errors.auth.account_signs_password_code_from':
    'Wannan asusun yana shiga da kalmar sirri da lambar manhajar tantancewa.',
  'errors.auth.incorrect_pin': 'PIN ba daidai ba ne.',
  'errors.two_step.code_not_right_already_been_used':
    'Wannan lambar ba daidai ba ce, ko an riga an yi amfani da ita.',
};
