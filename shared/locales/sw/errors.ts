import type { Texts } from '../texts.ts';

export const errors: Texts = {
  'errors.invalid_credentials': 'Jina la mtumiaji au nenosiri si sahihi.',
  'errors.user_inactive': 'Akaunti hii imezimwa. Muulize msimamizi.',
  'errors.validation.use_time_like_0900': 'Tumia saa kama 09:00',
  'errors.validation.required': 'Sehemu inayohitajika haipo',
  'errors.validation.field_required': '{field} inahitajika',
  'errors.validation.invalid': 'Taarifa zilizotolewa si sahihi',
  'errors.validation.field_invalid': '{field} si sahihi',
  'errors.validation.username_least_3_characters': 'Jina la mtumiaji lazima liwe na angalau herufi 3',
  'errors.validation.password_least_6_characters': 'Nenosiri lazima liwe na angalau herufi 6',
  'errors.validation.pin_4_8_digits': 'PIN lazima iwe na tarakimu 4 hadi 8',
  'errors.auth.account_signs_password_code_from':
    'Akaunti hii huingia kwa nenosiri na msimbo kutoka programu ya uthibitishaji.',
  'errors.auth.incorrect_pin': 'PIN si sahihi.',
  'errors.two_step.code_not_right_already_been_used': 'Msimbo huo si sahihi, au umeshatumika.',
};
