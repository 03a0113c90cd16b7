import type { Texts } from '../texts.ts';

export const errors: Texts = {
  'errors.invalid_credentials': 'Ce nom d’utilisateur ou ce mot de passe n’est pas le bon.',
  'errors.user_inactive': 'Ce compte est désactivé. Adressez-vous à un administrateur.',
  'errors.validation.use_time_like_0900': 'Utilisez une heure comme 09:00',
  'errors.validation.required': 'Un champ obligatoire manque',
  'errors.validation.field_required': '{field} est obligatoire',
  'errors.validation.invalid': 'Les informations fournies ne sont pas valables',
  'errors.validation.field_invalid': '{field} n’est pas valable',
  'errors.validation.username_least_3_characters': 'Le nom d’utilisateur doit avoir au moins 3 caractères',
  'errors.validation.password_least_6_characters': 'Le mot de passe doit avoir au moins 6 caractères',
  'errors.validation.pin_4_8_digits': 'Le code PIN doit avoir de 4 à 8 chiffres',
  'errors.auth.account_signs_password_code_from':
    'Ce compte se connecte avec un mot de passe et un code de l’application d’authentification.',
  'errors.auth.incorrect_pin': 'Code PIN incorrect.',
  'errors.two_step.code_not_right_already_been_used': 'Ce code n’est pas le bon, ou a déjà été utilisé.',
};
