/*
 * Supplies the French wording for signing in and out: the username, password and PIN forms, the
 * company code, the owner's account, the idle countdown and the hints about tills that have not
 * synchronised. The whole file is one flat object from dotted keys to message text, with no logic
 * of its own. Several messages are patterns in ICU MessageFormat syntax, so the final sentence
 * depends on the values supplied with the key. A wrong brace or a renamed slot therefore breaks a
 * message only when it is formatted, not when this file loads.
 */
import type { Texts } from '../texts.ts';

/**
 * Plural patterns pick a branch by French rules, where 0 and 1 both take "one": a count of 0 gives
 * "0 chiffre saisi" and 2 gives "2 chiffres saisis". The # prints the count, and the num tags in
 * the idle text must stay paired around it, because whatever renders that message has to recognise
 * them. In the sync_hint.last text the plural closes before the colon, so {when} is shared by both
 * branches instead of being repeated. Apostrophes are typographic, since a straight one would end
 * the single-quoted string and also acts as an escape character in ICU patterns.
 */
export const auth: Texts = {
  'auth.idle.body':
    'Rien n’a été touché depuis un moment. Cet écran se déconnecte dans {seconds, plural, one {<num>#</num> seconde} other {<num>#</num> secondes}}.',
  'auth.login.username': 'Nom d’utilisateur',
  'auth.login.password': 'Mot de passe',
  'auth.login.sign_in': 'Se connecter',
  'auth.workspace.starting': 'Démarrage de Zorvaline…',
  'auth.login.use_password': 'Utiliser le nom d’utilisateur et le mot de passe',
  'auth.login.use_pin': 'Utiliser plutôt un PIN',
  'auth.login.no_pin_yet':
    'Personne n’a encore de PIN ici. Connectez-vous, puis donnez-en un à chacun dans Paramètres › Utilisateurs et rôles, et le clavier PIN apparaîtra ici.',
  'auth.login.digits_entered': '{count, plural, one {# chiffre saisi} other {# chiffres saisis}}',
  'auth.login.delete_digit': 'Effacer le dernier chiffre',
  'auth.org.code': 'Code de l’entreprise',
  'auth.org.code_placeholder': 'Code',
  'auth.login.code': 'Code de votre application d’authentification',
  'auth.login.code_hint': 'Six chiffres. Un nouveau s’affiche toutes les trente secondes.',
  'auth.login.forgot': 'PIN ou mot de passe oublié ?',
  'auth.login.fingerprint_reason': 'se connecter à Zorvaline en tant que {name}',
  'auth.login.clock': 'Pointer l’arrivée ou le départ',
  'auth.login.forgot_staff':
    'Demandez-en un nouveau à un administrateur ou au propriétaire : Paramètres › Utilisateurs et rôles, votre nom, puis Mot de passe ou PIN.',
  'auth.login.forgot_owner':
    'Vous êtes le propriétaire et n’avez personne à qui demander : l’assistance Zorvaline peut envoyer un nouveau mot de passe à l’entreprise. Ayez votre code d’entreprise sous la main.',
  'auth.login.forgot_support': 'Contacter l’assistance Zorvaline',
  'auth.org.signed_in_code': 'Code de l’entreprise {code}',
  'auth.workspace.signed_in_to': 'Connecté à {business}',
  'auth.workspace.switch': 'Changer d’entreprise',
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
  'auth.workspace.title': 'Connectez-vous à votre entreprise',
  'auth.org.who_lead':
    'Identifiez-vous maintenant : votre nom d’utilisateur, puis votre PIN ou mot de passe.',
  'auth.org.lead': 'Saisissez le code de votre entreprise, puis votre PIN ou nom d’utilisateur.',
  'auth.owner_needed.other_code': 'Utiliser un autre code d’entreprise',
  'auth.org.use_account': 'Propriétaire ? Connectez-vous avec votre compte Zorvaline',
  'auth.workspace.handoff_expired':
    'Ce lien a déjà servi ou a expiré. Connectez-vous avec votre e-mail et votre mot de passe — ou confirmez d’abord votre e-mail si vous venez de vous inscrire.',
  'auth.workspace.handoff_failed':
    'Votre entreprise n’a pas pu être ouverte depuis ce lien. Connectez-vous avec votre e-mail et votre mot de passe — ou confirmez d’abord votre e-mail si vous venez de vous inscrire.',
  'auth.workspace.email': 'E-mail de l’entreprise',
  'auth.workspace.password': 'Mot de passe',
  'auth.workspace.code': 'Code de vérification',
  'auth.workspace.code_hint':
    'Le code à six chiffres de votre application d’authentification, ou un code de secours.',
  'auth.workspace.username_hint':
    'On vous a donné un nom d’utilisateur et un mot de passe pour la caisse ? Choisissez « Se connecter avec un code d’entreprise » ci-dessous.',
  'auth.workspace.submit': 'Continuer',
  'auth.workspace.opening': 'Ouverture de votre entreprise…',
  'auth.org.use_code': 'Se connecter avec un code d’entreprise',
  'auth.workspace.forgot': 'Mot de passe oublié ?',
  'auth.owner_needed.lead':
    'Le propriétaire se connecte une fois avec son compte Zorvaline pour récupérer l’entreprise depuis ses caisses. Ensuite, le personnel se connecte ici avec le code de l’entreprise et son propre PIN ou mot de passe.',
  'auth.sync_hint.title': 'Créé sur une caisse ?',
  'auth.sync_hint.what_to_do':
    'Les personnes créées sur une caisse apparaissent ici après sa synchronisation : sur la caisse, ouvrez Paramètres › Synchronisation et choisissez Synchroniser maintenant, ou demandez au propriétaire de le faire.',
  'auth.idle.title': 'Toujours là ?',
  'auth.idle.sign_out_now': 'Se déconnecter maintenant',
  'auth.idle.stay': 'Rester connecté',
  'auth.workspace.sign_out_business': 'Se déconnecter de {business}',
  'auth.idle.leaving': 'Déconnexion…',
  'auth.idle.leaving_body':
    'Personne n’était là depuis un moment. L’écran reste fermé jusqu’à la fin de la déconnexion.',
  'auth.idle.signed_out': 'Déconnecté',
  'auth.idle.signed_out_body': 'Rien n’a été touché pendant {duration}.',
  'auth.login.clear': 'Effacer',
  'auth.owner_needed.title': '{business} n’est pas encore sur le web',
  'auth.sync_hint.never':
    '{count, plural, one {Cette entreprise a # caisse} other {Cette entreprise a # caisses}}, et toutes n’ont pas encore partagé leurs données.',
  'auth.sync_hint.last':
    '{count, plural, one {Cette entreprise a # caisse ; dernier partage des données} other {Cette entreprise a # caisses ; dernier partage des données}} : {when}.',
  'auth.workspace.lead':
    'Utilisez le compte Zorvaline du propriétaire de l’entreprise, celui du site web de Zorvaline.',
  'auth.session.ended': 'Le compte de {name} a été désactivé. Demandez à un administrateur.',
};
