/*
 * Supplies the French wording of a help panel with a guide, a search prompt and a form for asking
 * for assistance. The wording is one flat map from dotted keys to strings, typed by the shared
 * `Texts` type, so it holds no logic and depends on no call order. Labels and form texts sit
 * directly under `help.`, problem kinds under `help.area.`, and guide articles under
 * `help.topic.<topic>.`. Each article combines a `title`, a `tags` string of search-style words
 * and steps numbered from `step.1` without gaps. Data enters only through the `{reference}`
 * placeholder in the message confirming that a request was sent.
 */
import type { Texts } from '../texts.ts';

/**
 * Keys are identifiers and stay untranslated; only the values are French. Step numbers carry the
 * order of work: in `taking_sale`, a session is opened with F7 in step 1 before F8 takes payment
 * in step 4, so inserting a step means renumbering those after it. Names between « » and paths
 * such as Paramètres › Sauvegarde point the reader to screen labels, so a renamed label needs the
 * same change here. Tags are lowercase words separated by spaces and add terms the title lacks,
 * such as « monnaie » for « Faire une vente ». The curly apostrophe matters: a straight one would
 * end the single-quoted literal.
 */
export const help: Texts = {
  'help.title': 'Aide',
  'help.tab.guide': 'Comment ça marche',
  'help.tab.support': 'Demander de l’aide',
  'help.search': 'Que cherchez-vous à faire ?',
  'help.empty.title': 'Rien ici à ce sujet',
  'help.manual': 'Ouvrir le manuel',
  'help.support.area': 'Quel type de problème',
  'help.support.subject': 'En quelques mots',
  'help.support.contact': 'Comment vous joindre',
  'help.support.contact_hint': 'Facultatif — un numéro de téléphone ou une adresse e-mail.',
  'help.support.send': 'Envoyer à l’assistance',
  'help.support.sent': 'Envoyé · {reference}',
  'help.support.failed': 'Envoi impossible',
  'help.empty.message':
    'Essayez moins de mots, ou demandez de l’aide dans l’autre onglet et quelqu’un vous répondra.',
  'help.keys_note':
    'Les touches de la caisse sont écrites sur ses propres boutons, et Ctrl K mène à tous les écrans par leur nom.',
  'help.manual_hint':
    'Toutes les fonctions, où les trouver et comment les utiliser, étape par étape. Ouvre le site web de Zorvaline.',
  'help.support.intro':
    'Ceci va à la personne qui s’occupe du système pour vous. C’est d’abord noté sur cette machine : rien n’est perdu si la boutique n’a pas de connexion, et cela part dès qu’il y en a une.',
  'help.support.subject_placeholder': 'L’imprimante de reçus s’est arrêtée après la mise à jour',
  'help.support.body': 'Ce qui s’est passé',
  'help.support.body_hint':
    'Ce que vous avez fait, ce que vous attendiez, et ce qui est arrivé. La version et l’écran où vous étiez sont joints pour vous.',
  'help.support.sent_body':
    'La personne qui s’occupe de ce système l’a reçu, dans ses notifications ici et par e-mail si c’est configuré.',
  'help.area.broken': 'Quelque chose ne marche plus',
  'help.area.cannot': 'Je n’arrive pas à faire ce qu’il me faut',
  'help.area.figure': 'Un chiffre semble faux',
  'help.area.hardware': 'Impression ou matériel',
  'help.area.other': 'Autre chose',
  'help.topic.taking_sale.title': 'Faire une vente',
  'help.topic.taking_sale.tags':
    'vendre caisse encaisser payer paiement espèces carte scanner code-barres reçu monnaie panier',
  'help.topic.taking_sale.step.1':
    'Ouvrez « Caisse ». Si aucune session n’est ouverte, ouvrez-en d’abord une avec F7.',
  'help.topic.taking_sale.step.2':
    'Scannez chaque article, touchez sa tuile, ou appuyez sur F1 et tapez son nom.',
  'help.topic.taking_sale.step.3':
    'Touchez une ligne du panier pour la modifier. F2 ajoute un client. F6 accorde une remise sur toute la vente, si votre rôle le permet.',
  'help.topic.taking_sale.step.4':
    'Appuyez sur F8 pour payer, choisissez comment le client paie et, en espèces, saisissez ce qu’il vous donne. Appuyez encore une fois sur F8, puis sur « Confirmer ». Si le client fait l’appoint en espèces, F9 vous mène directement à « Confirmer ».',
  'help.topic.taking_sale.step.5':
    'Rendez la monnaie affichée. « Imprimer le reçu » l’imprime, et vous êtes prêt pour le client suivant.',
  'help.topic.holding_sale.title': 'Mettre une vente en attente et y revenir',
  'help.topic.holding_sale.tags': 'attente suspendre mettre de côté reprendre plus tard',
  'help.topic.holding_sale.step.1':
    'Avec les articles dans le panier, appuyez sur F4 ou « Attente ». Le panier est libre pour le client suivant.',
  'help.topic.holding_sale.step.2': 'Appuyez sur F3 ou « En attente » pour voir les ventes qui attendent.',
  'help.topic.holding_sale.step.3': 'Appuyez sur « Reprendre » pour en remettre une dans le panier.',
  'help.topic.refunds.title': 'Rembourser, annuler et offrir',
  'help.topic.refunds.tags': 'remboursement retour annuler rendre argent erreur gratuit offert',
  'help.topic.refunds.step.1':
    'Pour reprendre de la marchandise, appuyez sur F1 à la caisse, saisissez le numéro du reçu et appuyez sur Entrée, ou ouvrez la vente sous « Récentes » à la caisse ou dans « Ventes ». Appuyez sur « Reprendre des articles », puis saisissez combien reviennent et pourquoi.',
  'help.topic.refunds.step.2':
    'Pour annuler une vente faite par erreur, ouvrez-la et appuyez sur « Annuler la vente ». Les remboursements et les annulations demandent tous deux le PIN d’un superviseur, qui se définit dans Paramètres › Superviseurs.',
  'help.topic.refunds.step.3':
    'Pour offrir quelque chose, touchez sa ligne à la caisse, appuyez sur « Remise », choisissez « Offrir » et dites pourquoi.',
  'help.topic.refunds.step.4':
    'Pour défaire un retour mal saisi, encaissez de nouveau les mêmes articles, payés de la façon dont ils ont été remboursés.',
  'help.topic.drawer.title': 'Ouvrir et clôturer la caisse',
  'help.topic.drawer.tags': 'session caisse fonds espèces compter clôturer ouvrir écart excédent manque',
  'help.topic.drawer.step.1':
    'À la caisse, appuyez sur F7, puis sur « Ouvrir une session ». Saisissez le « Fonds de caisse » et appuyez sur « Ouvrir la session ».',
  'help.topic.drawer.step.2':
    'Notez l’argent qui entre dans le tiroir ou en sort sans vente avec « Entrée d’espèces » et « Sortie d’espèces », dans « Session ». S’il a été dépensé, saisissez-le aussi dans « Dépenses » et choisissez ces espèces dans « Payé depuis ».',
  'help.topic.drawer.step.3':
    'À la fin, appuyez sur « Clôturer la session », comptez le tiroir et saisissez les « Espèces comptées ». Vous voyez tout de suite s’il y en a trop ou s’il en manque.',
  'help.topic.drawer.step.4':
    'Les sessions précédentes et leurs rapports sont dans « Espèces et sessions », sous « Ventes ».',
  'help.topic.drawer.step.5':
    'De l’argent qui manquait lors d’un comptage peut réapparaître plus tard, par exemple chez un livreur. Ouvrez-y cette session, appuyez sur « Corriger le comptage » et saisissez le comptage avec cet argent. Mettez-le ensuite dans le tiroir avec « Entrée d’espèces ».',
  'help.topic.adding_stock.title': 'Ajouter des produits et fixer leurs prix',
  'help.topic.adding_stock.tags':
    'produit article prix achat coût code-barres nouveau importer tableur quantité ajuster',
  'help.topic.adding_stock.step.1': 'Ouvrez « Produits » et appuyez sur le bouton avec le signe plus.',
  'help.topic.adding_stock.step.2':
    'Saisissez son nom, son « Prix d’achat » et son « Prix de vente », et scannez son code dans « Code-barres ».',
  'help.topic.adding_stock.step.3':
    'Saisissez le « Stock de départ ». Si l’on vous demande « D’où cela vient-il ? », indiquez si c’est nouveau. Ajoutez un « Seuil de réapprovisionnement » pour être prévenu quand il baisse, puis enregistrez.',
  'help.topic.adding_stock.step.4':
    'Pour beaucoup de produits à la fois, enregistrez votre tableau au format CSV et appuyez sur « Importer ». Pour corriger une quantité ensuite, appuyez sur « Ajuster » dans « Stock ».',
  'help.topic.counting.title': 'Compter les rayons',
  'help.topic.counting.tags': 'inventaire compter comptage stock rayon manquant écart',
  'help.topic.counting.step.1':
    'Ouvrez « Inventaire », dans « Stock », et appuyez sur « Commencer un inventaire ».',
  'help.topic.counting.step.2':
    'Choisissez « Inventaire complet » ou « Inventaire tournant » et appuyez sur « Commencer ». Pour ne compter que certains produits, sélectionnez-les dans « Produits » et appuyez sur « Compter ».',
  'help.topic.counting.step.3':
    'Choisissez « Devant les rayons, maintenant » ou « D’après une liste papier », puis tapez à côté de chaque produit ce que vous avez compté. « Enregistrer l’avancement » le garde pour plus tard.',
  'help.topic.counting.step.4':
    'Appuyez sur « Appliquer maintenant » pour régler le stock sur ce que vous avez compté.',
  'help.topic.buying.title': 'Acheter du stock',
  'help.topic.buying.tags': 'achat commande fournisseur réapprovisionner réception livraison marchandise',
  'help.topic.buying.step.1':
    'Dans « Achats », appuyez sur « Nouvelle commande fournisseur », ou laissez « Proposer un réapprovisionnement » la calculer d’après vos ventes.',
  'help.topic.buying.step.2':
    'Ouvrez la commande, appuyez sur « Approuver », puis sur « Marquer comme commandée » une fois que le fournisseur l’a.',
  'help.topic.buying.step.3':
    'Quand la marchandise arrive, appuyez sur « Réceptionner la marchandise » et saisissez ce qui est arrivé. Le stock et ce que vous devez au fournisseur augmentent.',
  'help.topic.reading_day.title': 'Lire la journée',
  'help.topic.reading_day.tags': 'tableau de bord rapport recette bénéfice résumé fin de journée exporter',
  'help.topic.reading_day.step.1':
    'Le « Tableau de bord » montre la recette, les meilleures ventes et ce qui demande votre attention. Choisissez la période en haut.',
  'help.topic.reading_day.step.2':
    '« Rapports » donne le détail. Choisissez un rapport et ses jours ; « Exporter en CSV » l’enregistre pour un tableur.',
  'help.topic.reading_day.step.3':
    'Pour recevoir un bilan chaque soir, appuyez sur « Nouvel envoi programmé » dans Paramètres › Notifications. L’e-mail ou WhatsApp doit d’abord y être configuré.',
  'help.topic.offline.title': 'Travailler hors ligne, et se rattraper',
  'help.topic.offline.tags': 'internet connexion réseau synchronisation synchroniser cloud coupure',
  'help.topic.offline.step.1':
    'Continuez à vendre : les données sont sur cet ordinateur. Seule une caisse reliée a besoin que sa caisse principale soit allumée.',
  'help.topic.offline.step.2':
    'Les messages et les changements pour les autres ordinateurs attendent, et partent tout seuls quand la connexion revient.',
  'help.topic.offline.step.3':
    'Paramètres › Synchronisation montre les modifications qui attendent encore, et « Synchroniser maintenant » les envoie tout de suite. Les messages en attente sont dans Paramètres › Notifications.',
  'help.topic.permissions.title': 'Qui peut faire quoi',
  'help.topic.permissions.tags': 'utilisateur personnel rôle autorisation droit pin mot de passe superviseur',
  'help.topic.permissions.step.1':
    'Ouvrez « Utilisateurs et rôles », dans « Paramètres », appuyez sur « Ajouter une personne » et donnez-lui un rôle, un mot de passe et un PIN.',
  'help.topic.permissions.step.2':
    'Appuyez sur « Rôles » pour voir ce que chaque rôle peut faire, et là sur « Nouveau rôle » pour créer le vôtre.',
  'help.topic.permissions.step.3':
    'À la caisse, le PIN d’un superviseur autorise ce que quelqu’un ne peut pas faire seul, comme un remboursement ou une remise sur une ligne. Le « Journal d’audit », aussi dans « Paramètres », montre qui a fait quoi.',
  'help.topic.own.title': 'L’adapter à vous',
  'help.topic.own.tags': 'logo couleur thème sombre langue texte reçu module fonction',
  'help.topic.own.step.1':
    'Mettez votre logo et vos couleurs dans Paramètres › Image de marque, et choisissez clair ou sombre dans Paramètres › Apparence.',
  'help.topic.own.step.2':
    'Composez votre reçu dans Paramètres › Reçus, et changez n’importe quel mot des écrans dans Paramètres › Traductions.',
  'help.topic.own.step.3':
    'Activez et désactivez des fonctions dans Paramètres › Modules. Avant de commencer à vendre, effacez les données d’exemple dans Paramètres › Remise à zéro.',
  'help.topic.restaurant.title': 'Tables, commandes et cuisine',
  'help.topic.restaurant.tags': 'table commande serveur cuisine addition partager convive salle',
  'help.topic.restaurant.step.1':
    'Dans « Tables », touchez une table libre et dites combien il y a de convives.',
  'help.topic.restaurant.step.2':
    'Touchez les plats et envoyez-les en cuisine. Imprimez chaque bon qui s’affiche, ou fermez-le si la cuisine a un écran ; « Déplacer », « Réunir » et « Partager » sont sur la commande.',
  'help.topic.restaurant.step.3':
    'Quand les convives veulent payer, appuyez sur le bouton avec le montant de l’addition, puis sur « Encaisser à la caisse ».',
  'help.topic.restaurant.step.4':
    'Au comptoir, saisissez les plats, appuyez sur « Tables » puis sur « À emporter », et envoyez-les en cuisine. Ce qui est payé tout de suite à la caisse n’arrive pas en cuisine.',
  'help.topic.kds.title': 'L’écran de cuisine',
  'help.topic.kds.tags': 'cuisine écran bon poste cuisinier prêt servi',
  'help.topic.kds.step.1':
    'Ouvrez « Cuisine », ou appuyez sur « Écran de cuisine » dans « Tables » pour une fenêtre à part. Choisissez votre poste en haut.',
  'help.topic.kds.step.2':
    'Appuyez sur « Accepter » quand vous commencez un bon, sur « Prêt » quand il peut être emporté, et sur « Servi » quand il est parti.',
  'help.topic.laundry.title': 'Les tickets de pressing',
  'help.topic.laundry.tags': 'pressing laver nettoyage à sec vêtement linge ticket collecte retirer',
  'help.topic.laundry.step.1':
    'Dans « Tickets », appuyez sur « Nouveau ticket », choisissez le client et ajoutez chaque vêtement avec son service.',
  'help.topic.laundry.step.2': 'Ouvrez le ticket pour le faire passer d’étape en étape jusqu’à « Prêt ».',
  'help.topic.laundry.step.3':
    'Quand le client vient le retirer, encaissez-le à la caisse depuis le ticket, ou avec F5 à la caisse. Pour être payé en partie avant, remplissez « Acompte à demander » sur le ticket.',
  'help.topic.repair.title': 'Les réparations',
  'help.topic.repair.tags': 'réparation appareil téléphone panne technicien pièce main-d’œuvre',
  'help.topic.repair.step.1':
    'Dans « Réparations », appuyez sur « Nouvelle réparation » et saisissez le client, l’objet et la « Panne signalée ».',
  'help.topic.repair.step.2':
    'Ouvrez la réparation pour changer son étape. « Ajouter une pièce » prend une pièce en stock, et « Modifier » contient le diagnostic et la main-d’œuvre.',
  'help.topic.repair.step.3':
    'Quand elle est prête, encaissez-la à la caisse depuis la réparation, ou avec F5 à la caisse.',
  'help.topic.pharmacy.title': 'Délivrance et péremption',
  'help.topic.pharmacy.tags': 'pharmacie ordonnance médicament lot péremption délivrer ordonnancier',
  'help.topic.pharmacy.step.1':
    'Ouvrez « Délivrance », dans « Stock », et ajoutez les médicaments. Le lot qui périme en premier est pris en premier.',
  'help.topic.pharmacy.step.2':
    'Pour un médicament sur ordonnance, saisissez le prescripteur et le numéro d’ordonnance. Encaissez-le ensuite à la caisse.',
  'help.topic.pharmacy.step.3':
    '« Péremption » montre les lots bientôt périmés, et « Ordonnancier » ce qui a été délivré. Désactivez-y « Sur ordonnance seulement » pour tout voir.',
  'help.topic.warehouse.title': 'Prélever, emballer et expédier',
  'help.topic.warehouse.tags': 'entrepôt emplacement prélever préparation emballer expédier ranger',
  'help.topic.warehouse.step.1':
    'Ouvrez « Entrepôt », dans « Stock ». Ajoutez vos étagères dans « Emplacements », puis appuyez sur « Ranger » à côté de la marchandise arrivée.',
  'help.topic.warehouse.step.2':
    'Dans « Préparation », appuyez sur « Nouvelle liste de préparation » et ajoutez la marchandise. Si elle est déjà vendue, saisissez le numéro du reçu dans « Référence », sinon elle sort deux fois du stock. Prélevez chaque ligne dans son emplacement, puis emballez et expédiez.',
  'help.topic.deliveries.title': 'Livraisons',
  'help.topic.deliveries.tags': 'livraison livreur coursier adresse envoyer expédier',
  'help.topic.deliveries.step.1':
    'Ajoutez le client à la vente avec F2. Une fois la vente terminée, appuyez sur « Envoyer en livraison », saisissez l’adresse et appuyez sur « Envoyer ».',
  'help.topic.deliveries.step.2':
    'Dans « Livraisons », nommez le livreur et appuyez sur « Envoyer ». Appuyez sur « Livrée » quand elle est arrivée.',
  'help.topic.appointments.title': 'Rendez-vous',
  'help.topic.appointments.tags': 'rendez-vous réservation agenda calendrier service client',
  'help.topic.appointments.step.1':
    'Dans « Rendez-vous », choisissez le jour et appuyez sur « Prendre rendez-vous ». Indiquez le client, le service et l’heure.',
  'help.topic.appointments.step.2':
    'Appuyez sur « Arrivé » quand le client arrive, sur « Terminé » quand vous avez fini, puis sur « Encaisser à la caisse ».',
  'help.topic.layby.title': 'Mise de côté',
  'help.topic.layby.tags': 'mise de côté réservation acompte payer en plusieurs fois tempérament',
  'help.topic.layby.step.1':
    'Mettez les articles dans le panier et ajoutez le client avec F2. Appuyez ensuite sur F3, choisissez « Commencer une mise de côté » et encaissez l’acompte.',
  'help.topic.layby.step.2':
    'Retrouvez-la dans « En attente » : « Payer » encaisse un autre paiement, et « Remettre » replace les articles dans le panier, où F8 encaisse le reste. Elle est remise là où elle a commencé.',
  'help.topic.serials.title': 'Numéros de série et IMEI',
  'help.topic.serials.tags': 'série imei garantie unité appareil',
  'help.topic.serials.step.1':
    'Modifiez le produit, activez « Chaque pièce a un numéro de série » et enregistrez. Scannez les numéros à la réception de la marchandise, ou modifiez de nouveau le produit et ajoutez-les dans « Numéros de série ».',
  'help.topic.serials.step.2':
    'La caisse demande quelle unité vous remettez. Ctrl K retrouve un numéro de série plus tard.',
  'help.topic.backups.title': 'Garder vos données en sécurité',
  'help.topic.backups.tags': 'sauvegarde restaurer copie usb cloud récupération perdu',
  'help.topic.backups.step.1':
    'Dans Paramètres › Sauvegarde, activez « Sauvegarder tous les jours » et choisissez un dossier, de préférence sur un autre disque.',
  'help.topic.backups.step.2':
    '« Sauvegarder maintenant » fait une copie tout de suite. Avec un compte cloud, « Garder aussi une copie en ligne » protège du vol et du feu.',
  'help.topic.backups.step.3':
    'Pour revenir à une copie, appuyez sur « Restaurer » à côté d’elle. Ce qui a été saisi après cette copie n’est plus dans le programme.',
  'help.topic.till_trade_work.title': 'Encaisser tickets, réparations et commandes à la caisse',
  'help.topic.till_trade_work.tags': 'travail ticket réparation commande encaisser solde retirer facture',
  'help.topic.till_trade_work.step.1': 'À la caisse, appuyez sur F5 ou « Travaux en cours ».',
  'help.topic.till_trade_work.step.2':
    'Trouvez le ticket, la réparation ou la commande par son numéro, ou par le nom ou le téléphone du client.',
  'help.topic.till_trade_work.step.3':
    'Choisissez-le. Si l’on vous demande « Ce qui est payé maintenant », choisissez « Solde ».',
  'help.topic.till_trade_work.step.4':
    'Ses lignes vont dans le panier, moins l’acompte déjà payé. Vous pouvez ajouter d’autres articles.',
  'help.topic.till_trade_work.step.5': 'Appuyez sur F8 et encaissez comme pour toute vente.',
  'help.topic.till_trade_work.step.6':
    'Le travail est marqué comme payé, et un ticket ou une réparation comme retiré. Si la vente est annulée, il est de nouveau à payer.',
  'help.topic.till_deposits.title': 'Encaisser un acompte à la caisse',
  'help.topic.till_deposits.tags': 'acompte avance arrhes paiement partiel',
  'help.topic.till_deposits.step.1':
    'Avec un panier vide, appuyez sur F5 et choisissez le ticket, la réparation ou la commande. Une réparation qui n’est pas prête n’apparaît que si elle a un « Acompte à demander ».',
  'help.topic.till_deposits.step.2':
    'Si le programme demande « Ce qui est payé maintenant », choisissez « Acompte ». Saisissez ensuite le montant et appuyez sur « Ajouter à la vente ».',
  'help.topic.till_deposits.step.3':
    'Appuyez sur F8, choisissez comment il est payé et, en espèces, saisissez ce qu’on vous donne. Appuyez sur « Encaisser l’acompte », puis sur « Confirmer ». Un acompte ne peut pas se payer avec d’autres articles.',
  'help.topic.till_deposits.step.4': 'Le client reçoit un reçu d’acompte.',
  'help.topic.till_deposits.step.5': 'Quand le travail est encaissé, l’acompte est déduit de la note.',
  'help.topic.working_hours.title': 'Changer les horaires de travail',
  'help.topic.working_hours.tags': 'horaires heures supplémentaires retard paie salaire',
  'help.topic.working_hours.step.1':
    'Dans « Employés », ouvrez « Réglages » et saisissez les nouveaux horaires.',
  'help.topic.working_hours.step.2':
    'Si « Ces horaires valent à partir du » apparaît, choisissez leur premier jour. Pour corriger une erreur, choisissez le premier jour qui était faux.',
  'help.topic.working_hours.step.3':
    'Si la paie de ces jours est préparée mais pas encore payée, ouvrez-la, appuyez sur « Abandonner » et préparez-la de nouveau.',
};
