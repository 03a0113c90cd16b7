/*
 * Gives the Hindi sentences for failed sign-ins and rejected form input, keyed by dotted error
 * names and merged into the Hindi texts by the index.
 */
import type { Texts } from '../texts.ts';

/**
 * The limits of 3 and 6 characters and 4 to 8 digits are written into the sentences, so no
 * run-time value can alter them. Only {field} is a slot.
 */
export const errors: Texts = {
  'errors.invalid_credentials': 'वह उपयोगकर्ता नाम या पासवर्ड सही नहीं है।',
  'errors.user_inactive': 'यह खाता बंद है। व्यवस्थापक से पूछें।',
  'errors.validation.use_time_like_0900': '09:00 जैसा समय लिखें',
  'errors.validation.required': 'एक ज़रूरी जानकारी नहीं भरी गई',
  'errors.validation.field_required': '{field} ज़रूरी है',
  'errors.validation.invalid': 'दी गई जानकारी मान्य नहीं है',
  'errors.validation.field_invalid': '{field} मान्य नहीं है',
  'errors.validation.username_least_3_characters': 'उपयोगकर्ता नाम में कम से कम 3 अक्षर हों',
  'errors.validation.password_least_6_characters': 'पासवर्ड में कम से कम 6 अक्षर हों',
  'errors.validation.pin_4_8_digits': 'PIN में 4 से 8 अंक हों',
  'errors.auth.account_signs_password_code_from': 'यह खाता पासवर्ड और ऑथेंटिकेटर ऐप के कोड से साइन इन करता है।',
  'errors.auth.incorrect_pin': 'गलत PIN।',
  'errors.two_step.code_not_right_already_been_used': 'वह कोड सही नहीं है, या पहले इस्तेमाल हो चुका है।',
};
