/*
 * Supplies the French wording for supervisor approval by PIN, staff pictures, the licence page's
 * selling points and sign-in with a device. It is plain data: the import is type-only and leaves
 * nothing at run time, so the map does no work beyond being looked up by key.
 */
import type { Texts } from '../texts.ts';

/**
 * Keys are lookup identifiers and stay untranslated; just the values are French. Names in braces
 * are slots to be filled in, so they must keep their exact spelling: with name "Awa" and device
 * "Touch ID", person_device reads "Awa · Touch ID". The apostrophes inside the text are the curly
 * kind, because a straight one would end the single-quoted string.
 */
export const staff: Texts = {
  'staff.authorize.title': 'Approbation nécessaire',
  'staff.authorize.message': 'Un superviseur saisit son code PIN pour approuver.',
  'staff.authorize.pin': 'Code PIN du superviseur',
  'staff.authorize.authorize': 'Approuver',
  'staff.avatar.unknown': 'Personne inconnue',
  'staff.avatar.unreadable': 'Cette image n’a pas pu être lue. Choisissez-en une autre.',
  'staff.license.highlight.offline.title': 'Fonctionne sans Internet',
  'staff.license.highlight.offline.body':
    'Vendez, imprimez et suivez le stock hors ligne. Rien n’est perdu quand la connexion est coupée.',
  'staff.license.highlight.any_business.title': 'Une seule plateforme, toutes les entreprises',
  'staff.license.highlight.any_business.body':
    'Supermarché, restaurant, pharmacie, blanchisserie, atelier de réparation, entrepôt et plus encore.',
  'staff.license.highlight.fast.title': 'Rapide là où cela compte',
  'staff.license.highlight.fast.body':
    'Du code-barres au reçu en quelques secondes, au clavier ou sur un écran tactile.',
  'staff.license.tagline': 'Tout ce qui fait tourner votre entreprise, sur une seule caisse.',
  'staff.biometrics.sign_in_with': 'Se connecter avec {device}',
  'staff.biometrics.sign_in_as': 'Se connecter en tant que {name} avec {device}',
  'staff.biometrics.person_device': '{name} · {device}',
};
