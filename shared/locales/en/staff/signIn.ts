/**
 * Holds the sign-in tagline and the wording for signing in with a fingerprint or face reader. The
 * device name is a slot, so one sentence serves differently named readers. With name "Ada" and
 * device "Touch ID", the texts read "Sign in as Ada with Touch ID" and "Ada · Touch ID".
 */
export const staffSignIn = {
  'staff.license.tagline': 'Everything your business runs on, at one till.',
  'staff.biometrics.sign_in_with': 'Sign in with {device}',
  'staff.biometrics.sign_in_as': 'Sign in as {name} with {device}',
  'staff.biometrics.person_device': '{name} · {device}',
} as const;
