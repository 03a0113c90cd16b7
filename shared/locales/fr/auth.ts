import type { Texts } from '../texts.ts';

export const auth: Texts = {
  'auth.idle.body':
    'Rien n’a été touché depuis un moment. Cet écran se déconnecte dans {seconds, plural, one {<num>#</num> seconde} other {<num>#</num> secondes}}.',
  'auth.login.username': 'Nom d’utilisateur',
  'auth.login.password': 'Mot de passe',
  'auth.login.sign_in': 'Se connecter',
  'auth.login.use_password': 'Utiliser un nom d’utilisateur et un mot de passe',
  'auth.login.use_pin': 'Utiliser plutôt un code PIN',
  'auth.login.no_pin_yet':
    'Personne n’a encore de code PIN ici. Connectez-vous, puis donnez-en un à chacun sous Équipe › Utilisateurs et rôles, et le pavé numérique apparaîtra ici.',
  'auth.login.digits_entered': '{count, plural, one {# chiffre saisi} other {# chiffres saisis}}',
  'auth.login.delete_digit': 'Effacer le dernier chiffre',
  'auth.login.code': 'Code de votre application d’authentification',
  'auth.login.code_hint': 'Six chiffres. Un nouveau s’affiche toutes les trente secondes.',
  'auth.login.forgot': 'Code PIN ou mot de passe oublié ?',
  'auth.login.clock': 'Pointer l’arrivée ou le départ',
  'auth.login.forgot_staff':
    'Demandez-en un nouveau à un responsable ou au propriétaire : Équipe › Utilisateurs et rôles, votre nom, puis Mot de passe ou PIN.',
  'auth.login.forgot_owner':
    'Pour le propriétaire qui n’a personne à qui demander : l’assistance Zorvaline peut envoyer un nouveau mot de passe à l’entreprise. Ayez votre code d’entreprise sous la main.',
  'auth.login.forgot_support': 'Contacter l’assistance Zorvaline',
  'auth.sign_in.caption_number': 'Légende {number} sur {total}',
  'auth.sign_in.slide_number': 'Image {number} sur {total}',
  'auth.sign_in.slides': 'Images',
  'auth.sign_in.captions': 'Légendes',
  'auth.sign_in.previous': 'Précédent',
  'auth.sign_in.next': 'Suivant',
  'auth.sign_in.pause': 'Pause',
  'auth.sign_in.play': 'Lecture',
  'auth.sign_in.links': 'Liens',
  'auth.sign_in.language': 'Langue',
  'auth.idle.title': 'Toujours là ?',
  'auth.idle.sign_out_now': 'Se déconnecter maintenant',
  'auth.idle.stay': 'Rester connecté',
  'auth.idle.leaving': 'Déconnexion…',
  'auth.idle.leaving_body':
    'Personne n’était là depuis un moment. L’écran reste fermé jusqu’à la fin de la déconnexion.',
  'auth.idle.signed_out': 'Déconnecté',
  'auth.idle.signed_out_body': 'Rien n’a été touché pendant {duration}.',
  'auth.login.clear': 'Effacer',
  'auth.session.ended': 'Le compte de {name} a été désactivé. Adressez-vous à un administrateur.',
};
