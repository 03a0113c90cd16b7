/*
 * Supplies the French wording for a first-run setup wizard as one flat, constant table from dotted
 * message key to display text. The key's middle part groups texts by screen or topic: language,
 * business, activity type, workshop, branch and administrator steps, plus the routes that restore
 * a backup, recover an online copy or join with a company code. Nothing is computed here; values
 * in braces stay literal until a formatter outside the table fills them. Groups are not
 * contiguous, since some join, bring_in and admin entries sit apart from their siblings, so search
 * by key prefix before adding one.
 */
import type { Texts } from '../texts.ts';

/**
 * Keep keys and brace names such as {step} or {device} unchanged when rewording; only the French
 * around them is free to move. 'onboarding.existing.lead' uses ICU plural syntax: count 0 takes
 * the =0 branch, 1 takes one, and 3 takes other, where # prints 3. The =0 branch matters because
 * French puts 0 in the "one" category, so without it zero would read as one other computer.
 * Apostrophes are typographic (’) because a straight one would end the single-quoted literal.
 * Hints quoting limits, such as 4 to 8 PIN digits, enforce nothing and must follow the real
 * checks.
 */
export const onboarding: Texts = {
  'onboarding.branch.default_name': 'Établissement principal',
  'onboarding.bring_in.looking': 'Recherche des sauvegardes en ligne de vos caisses…',
  'onboarding.join.title': 'Rejoindre avec le code de l’entreprise',
  'onboarding.bring_in.with_key': 'Utiliser une clé de récupération',
  'onboarding.progress': 'Étape {step} sur {total}',
  'onboarding.step.language': 'Langue',
  'onboarding.step.business': 'Entreprise',
  'onboarding.step.type': 'Type d’activité',
  'onboarding.step.atelier': 'Votre atelier',
  'onboarding.step.branch': 'Établissement',
  'onboarding.step.admin': 'Administrateur',
  'onboarding.back': 'Retour',
  'onboarding.continue': 'Continuer',
  'onboarding.finish': 'Terminer l’installation',
  'onboarding.language.title': 'Choisissez votre langue',
  'onboarding.language.description':
    'Les écrans, reçus et documents l’utilisent. Chacun peut choisir la sienne ensuite, et vous pouvez en changer à tout moment dans Paramètres › Langue et région.',
  'onboarding.language.group': 'Langues',
  'onboarding.language.detected': 'Proposée d’après cet ordinateur',
  'onboarding.language.machine_note':
    'Les traductions autres que l’anglais ont été faites par traduction automatique. Vous pourrez corriger n’importe quel texte dans Paramètres › Traductions.',
  'onboarding.business.title': 'Parlez-nous de votre entreprise',
  'onboarding.business.description':
    'Ces informations figurent sur les reçus et les rapports. Vous pourrez les modifier dans Paramètres.',
  'onboarding.business.name': 'Nom de l’entreprise',
  'onboarding.business.phone': 'Téléphone',
  'onboarding.business.email': 'E-mail',
  'onboarding.business.address': 'Adresse',
  'onboarding.business.country': 'Pays',
  'onboarding.business.currency': 'Devise',
  'onboarding.business.search_currencies': 'Rechercher une devise…',
  'onboarding.business.no_currency': 'Aucune devise ne correspond',
  'onboarding.business.tax_rate': 'Taux de taxe (%)',
  'onboarding.business.tax_inclusive': 'Les prix comprennent déjà la taxe',
  'onboarding.business.tax_inclusive_hint':
    'Activez cette option si le prix affiché en rayon est celui que paie le client.',
  'onboarding.type.title': 'Quelle est votre activité ?',
  'onboarding.type.description':
    'Ce choix règle vos menus, la disposition de la caisse, le vocabulaire et les fonctions activées.',
  'onboarding.type.menu': 'Le menu que vous aurez',
  'onboarding.type.included': 'Inclus pour « {type} » : {modules}.',
  'onboarding.type.also_does': 'Fait aussi',
  'onboarding.atelier.title': 'Votre atelier',
  'onboarding.atelier.description':
    'Ce que fabrique la maison décide des menus que vous aurez. Tout peut être modifié ensuite dans Paramètres › Maison de couture.',
  'onboarding.atelier.what_make': 'Que fabriquez-vous ?',
  'onboarding.atelier.switches_on': 'Active : {features}.',
  'onboarding.atelier.measure_in': 'Mesurer en',
  'onboarding.atelier.inches': 'Pouces',
  'onboarding.atelier.centimetres': 'Centimètres',
  'onboarding.atelier.deposit': 'Acompte demandé sur une nouvelle commande (%)',
  'onboarding.atelier.opens': 'Ouverture de l’atelier',
  'onboarding.atelier.closes': 'Fermeture de l’atelier',
  'onboarding.atelier.pay_model': 'Comment les ouvriers sont payés',
  'onboarding.atelier.pay.salary': 'Salaire',
  'onboarding.atelier.pay.piece_rate': 'À la pièce, par étape ou par vêtement',
  'onboarding.atelier.pay.commission': 'Commission sur les ventes',
  'onboarding.atelier.pay.mixed': 'Un mélange',
  'onboarding.atelier.messaging': 'Écrire aux clients par',
  'onboarding.atelier.messaging.whatsapp': 'WhatsApp',
  'onboarding.atelier.messaging.sms': 'SMS',
  'onboarding.atelier.messaging.both': 'WhatsApp et SMS',
  'onboarding.atelier.messaging.none': 'Pas du tout',
  'onboarding.atelier.pickup': 'Les vêtements ne sont remis qu’une fois entièrement payés',
  'onboarding.atelier.pickup_hint': 'Un responsable peut tout de même en remettre un, et c’est noté.',
  'onboarding.branch.title': 'Votre premier établissement',
  'onboarding.branch.description':
    'Chaque vente et chaque mouvement de stock appartient à un établissement. Vous pourrez en ajouter d’autres.',
  'onboarding.branch.name': 'Nom de l’établissement',
  'onboarding.branch.code': 'Code',
  'onboarding.branch.code_hint': 'Un nom court pour cette succursale, dans les listes',
  'onboarding.branch.sample': 'Charger des données d’exemple pour ce type d’activité',
  'onboarding.branch.sample_hint':
    'Des produits, des clients et une semaine de ventes pour découvrir. Vous pourrez les effacer ensuite.',
  'onboarding.admin.title': 'Créez l’administrateur',
  'onboarding.admin.description': 'Ce compte peut tout faire, y compris ajouter d’autres utilisateurs.',
  'onboarding.admin.full_name': 'Nom complet',
  'onboarding.admin.username': 'Nom d’utilisateur',
  'onboarding.admin.password': 'Mot de passe',
  'onboarding.admin.password_hint': 'Au moins 6 caractères',
  'onboarding.admin.confirm': 'Confirmer le mot de passe',
  'onboarding.admin.mismatch': 'Les mots de passe ne sont pas identiques',
  'onboarding.admin.pin': 'PIN rapide',
  'onboarding.bring_in.offer':
    'Vous vendez déjà avec Zorvaline sur une caisse ? Récupérez cette entreprise au lieu d’en créer une nouvelle.',
  'onboarding.backup.offer': 'Avez-vous une sauvegarde, sur une clé USB par exemple ?',
  'onboarding.backup.found': 'Il y a sur cet ordinateur une sauvegarde de {business} du {when}.',
  'onboarding.backup.restore_found': 'La restaurer',
  'onboarding.backup.not_restored': 'La sauvegarde n’a pas été restaurée',
  'onboarding.bring_in.title': 'Récupérer mon entreprise',
  'onboarding.bring_in.opening': 'Ouverture de votre entreprise…',
  'onboarding.bring_in.none': 'Aucune sauvegarde en ligne de vos caisses n’a encore été trouvée.',
  'onboarding.bring_in.none_hint':
    'Sur la caisse, ouvrez Paramètres › Sauvegarde, vérifiez que les sauvegardes en ligne sont activées, puis choisissez Sauvegarder maintenant. Réessayez ensuite ici.',
  'onboarding.bring_in.lead':
    'Vos produits, votre personnel, vos clients et vos ventes viennent de la dernière sauvegarde en ligne de vos caisses. Le personnel se connecte ensuite avec son PIN ou mot de passe habituel.',
  'onboarding.bring_in.replaces':
    'Pour un ordinateur qui en remplace un autre. Si l’autre reste en service, rejoignez plutôt avec le code de l’entreprise.',
  'onboarding.bring_in.copies': 'Sauvegardes en ligne trouvées :',
  'onboarding.bring_in.secret': 'Clé de récupération ou phrase secrète de sauvegarde',
  'onboarding.bring_in.secret_hint':
    'Jusqu’à 10 caractères. Sur la caisse ou l’ordinateur qui envoie les sauvegardes, ouvrez Paramètres › Sauvegarde et choisissez Afficher la clé de récupération.',
  'onboarding.bring_in.submit': 'Récupérer mon entreprise',
  'onboarding.bring_in.no_copy_opened':
    'Aucune de vos sauvegardes ne s’est ouverte ainsi. Chacune est verrouillée avec la clé de l’appareil qui l’a envoyée :',
  'onboarding.bring_in.where_device':
    '{device} : sur cet appareil, ouvrez Paramètres › Sauvegarde et choisissez Afficher la clé de récupération.',
  'onboarding.bring_in.where_passphrase':
    '{device} : verrouillée avec la phrase secrète de sauvegarde de l’entreprise, définie sur cet appareil dans Paramètres › Sauvegarde.',
  'onboarding.bring_in.where_reinstalled':
    '{device} : faite sur cet ordinateur avant que Zorvaline y soit réinstallé. Sa clé a disparu avec l’ancienne installation ; la clé que cet ordinateur affiche maintenant est nouvelle et ne l’ouvre pas.',
  'onboarding.bring_in.join_instead': 'Rejoindre plutôt avec le code de l’entreprise',
  'onboarding.bring_in.join_instead_hint':
    'Aucune clé nécessaire : une des caisses ouvertes de l’entreprise envoie ses données à cet ordinateur.',
  'onboarding.join.lead':
    'Saisissez le code de l’entreprise, puis le nom d’utilisateur et le mot de passe ou PIN de votre connexion à la caisse. Une des caisses ouvertes de l’entreprise envoie ses données à cet ordinateur : les mêmes produits, personnel, clients et ventes.',
  'onboarding.join.code': 'Code de l’entreprise',
  'onboarding.join.code_hint':
    'Six chiffres, affichés sous le nom de l’entreprise en haut du menu sur n’importe laquelle de ses caisses.',
  'onboarding.join.username': 'Votre nom d’utilisateur à la caisse',
  'onboarding.join.username_hint':
    'Le nom d’utilisateur avec lequel vous vous connectez à la caisse, pas une adresse e-mail. Un propriétaire ou un administrateur : eux seuls peuvent ajouter un ordinateur.',
  'onboarding.join.password': 'Votre mot de passe à la caisse',
  'onboarding.join.pin': 'Votre PIN à la caisse',
  'onboarding.join.pin_hint': 'Les 4 à 8 chiffres avec lesquels vous vous connectez à la caisse.',
  'onboarding.join.sign_in_with': 'Se connecter avec',
  'onboarding.join.kind_password': 'Mot de passe',
  'onboarding.join.kind_pin': 'PIN',
  'onboarding.join.who':
    'Votre mot de passe ou PIN est vérifié une fois et jamais conservé sur cet ordinateur.',
  'onboarding.join.submit': 'Rejoindre l’entreprise',
  'onboarding.join.not_email':
    'C’est une adresse e-mail. Utilisez le nom d’utilisateur avec lequel vous vous connectez à la caisse, par exemple celui qu’un administrateur vous a donné.',
  'onboarding.join.checking': 'Vérification…',
  'onboarding.join.waiting_title': 'En attente des données des caisses de {business}',
  'onboarding.join.waiting_hint':
    'Gardez Zorvaline ouvert sur une de ses caisses déjà installées. Cela prend d’habitude moins d’une minute.',
  'onboarding.join.no_till_open':
    'Aucune caisse de {business} n’a été en ligne ces dernières minutes. Ouvrez Zorvaline sur une caisse déjà installée et laissez-le ouvert : elle envoie les données en moins d’une minute.',
  'onboarding.join.offline':
    'Cet ordinateur n’arrive pas à joindre Zorvaline pour le moment. Il continue d’essayer.',
  'onboarding.join.waiting': 'Connecté en tant que {person}. En attente…',
  'onboarding.join.opening': 'Ouverture des données de {business}…',
  'onboarding.join.refused': 'La caisse a refusé.',
  'onboarding.join.expired':
    'Aucune caisse de {business} n’a répondu à temps. Ouvrez Zorvaline sur une de ses caisses, puis réessayez.',
  'onboarding.join.from_tills': 'Récupérer les données de nos caisses',
  'onboarding.business.tax_rate_hint': '0 si vous ne facturez pas de taxe',
  'onboarding.atelier.feature.atelier': 'commandes sur mesure et mensurations',
  'onboarding.atelier.feature.production': 'lots de production',
  'onboarding.admin.pin_hint':
    '4 à 8 chiffres pour une connexion rapide à la caisse ; il approuve aussi les remboursements et les annulations (facultatif)',
  'onboarding.existing.title': 'Cette entreprise est déjà sur Zorvaline',
  'onboarding.existing.lead':
    '{count, plural, =0 {Ses caisses gardent leurs données en ligne.} one {Un autre ordinateur y travaille déjà.} other {# autres ordinateurs y travaillent déjà.}} Récupérez-la, et cet ordinateur continue avec les mêmes produits, personnel, clients et ventes.',
  'onboarding.business.name_placeholder': 'p. ex. Boutique du Coin',
  'onboarding.bring_in.where_web':
    '{device} : la version web. Connectez-vous-y, ouvrez Paramètres › Sauvegarde et choisissez Afficher la clé de récupération.',
  'onboarding.problem.two_characters': 'Utilisez au moins 2 caractères',
  'onboarding.problem.currency': 'Choisissez une devise',
  'onboarding.problem.percentage': 'Saisissez un nombre de 0 à 100',
  'onboarding.problem.branch_code': 'Donnez un code court à l’établissement',
  'onboarding.admin.username_hint': 'Lettres, chiffres, points, tirets et tirets bas',
};
