/**
 * Holds the English wording for signing in, from the business code and the PIN pad to the owner's
 * account, the idle sign-out and the hints about tills that have not synced. The const assertion
 * keeps keys and texts as literal types and makes them read-only to the compiler. Counted texts
 * need just the "one" and "other" branches: 1 gives "1 digit entered", while 0 and 4 give "0
 * digits entered" and "4 digits entered". The username hint quotes 'auth.org.use_code' word for
 * word, so both change together. A renamed key or placeholder has to be renamed in the
 * translations as well.
 */
export const auth = {
  'auth.idle.body':
    'Nothing has been touched for a while. This screen signs out in {seconds, plural, one {<num>#</num> second} other {<num>#</num> seconds}}.',
  'auth.login.username': 'Username',
  'auth.login.password': 'Password',
  'auth.login.sign_in': 'Sign in',
  'auth.workspace.starting': 'Starting Zorvaline…',
  'auth.login.use_password': 'Use username and password',
  'auth.login.use_pin': 'Use a PIN instead',
  'auth.login.no_pin_yet':
    'Nobody here has a PIN yet. Sign in, then give each person one under Settings › Users & Roles, and the PIN pad appears here.',
  'auth.login.digits_entered': '{count, plural, one {# digit entered} other {# digits entered}}',
  'auth.login.delete_digit': 'Delete last digit',
  'auth.org.code': 'Business code',
  'auth.org.code_placeholder': 'Code',
  'auth.login.code': 'Code from your authenticator app',
  'auth.login.code_hint': 'Six digits. A new one shows every thirty seconds.',
  'auth.login.forgot': 'Forgot your PIN or password?',
  // The system's own prompt continues its sentence with it: "Zorvaline is trying to …".
  'auth.login.fingerprint_reason': 'sign in to Zorvaline as {name}',
  'auth.login.clock': 'Clock in or out',
  'auth.login.forgot_staff':
    'Ask an administrator or the owner to give you a new one: Settings › Users & Roles, your name, then Password or PIN.',
  'auth.login.forgot_owner':
    'The owner, with nobody else to ask: Zorvaline support can send the business a new password. Have your business code ready.',
  'auth.login.forgot_support': 'Contact Zorvaline support',
  'auth.org.signed_in_code': 'Business code {code}',
  'auth.workspace.signed_in_to': 'Signed in to {business}',
  'auth.workspace.switch': 'Switch business',
  'auth.sign_in.caption_number': 'Caption {number} of {total}',
  'auth.sign_in.slide_number': 'Picture {number} of {total}',
  'auth.sign_in.slides': 'Pictures',
  'auth.sign_in.captions': 'Captions',
  'auth.sign_in.previous': 'Previous',
  'auth.sign_in.next': 'Next',
  'auth.sign_in.pause': 'Pause',
  'auth.sign_in.play': 'Play',
  'auth.sign_in.links': 'Links',
  'auth.sign_in.language': 'Language',
  'auth.workspace.title': 'Sign in to your business',
  'auth.org.who_lead': 'Now sign in as yourself: your username, then your PIN or password.',
  'auth.org.lead': 'Enter your business code, then your PIN or username.',
  'auth.owner_needed.other_code': 'Use a different business code',
  'auth.org.use_account': 'Owner? Sign in with your Zorvaline account',
  'auth.workspace.handoff_expired':
    'That link has been used or has expired. Sign in with your email and password — or confirm your email first if you have only just signed up.',
  'auth.workspace.handoff_failed':
    'Your business could not be opened from that link. Sign in with your email and password — or confirm your email first if you have only just signed up.',
  'auth.workspace.email': 'Business email',
  'auth.workspace.password': 'Password',
  'auth.workspace.code': 'Two-step code',
  'auth.workspace.code_hint': 'The six-digit code from your authenticator app, or a recovery code.',
  'auth.workspace.username_hint':
    'Were you given a username and password for the till? Choose “Sign in with a business code” below.',
  'auth.workspace.submit': 'Continue',
  'auth.workspace.opening': 'Opening your business…',
  'auth.org.use_code': 'Sign in with a business code',
  'auth.workspace.forgot': 'Forgot your password?',
  'auth.owner_needed.lead':
    'The owner signs in once with their Zorvaline account to bring the business in from its tills. After that, staff sign in here with the business code and their own PIN or password.',
  'auth.sync_hint.title': 'Made on a till?',
  'auth.sync_hint.what_to_do':
    'People made on a till appear here once it syncs: on the till, open Settings › Synchronization and choose Sync now, or ask the owner to ask the tills to sync.',
  'auth.idle.title': 'Still there?',
  'auth.idle.sign_out_now': 'Sign out now',
  'auth.idle.stay': 'Stay signed in',
  'auth.workspace.sign_out_business': 'Sign out of {business}',
  'auth.idle.leaving': 'Signing out…',
  'auth.idle.leaving_body':
    'Nobody was here for a while. The screen stays closed until the sign-out has gone through.',
  'auth.idle.signed_out': 'Signed out',
  'auth.idle.signed_out_body': 'Nothing was touched for {duration}.',
  'auth.login.clear': 'Clear',
  'auth.owner_needed.title': '{business} is not on the web yet',
  'auth.sync_hint.never':
    '{count, plural, one {This business has # till} other {This business has # tills}}, and not all have shared their records yet.',
  'auth.sync_hint.last':
    '{count, plural, one {This business has # till} other {This business has # tills}}; they last shared their records {when}.',
  'auth.workspace.lead':
    'Use the Zorvaline account of the business’s owner, the one for the Zorvaline web site.',
  'auth.session.ended': '{name}’s account was switched off. Ask an administrator.',
} as const;
