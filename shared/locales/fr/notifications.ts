/*
 * Supplies the French wording of alerts, customer messages and emails about sales, stock, backups,
 * synchronisation and similar events. The strings form one flat map typed by `Texts`, and the key
 * prefix separates the uses: `notice` for short alerts, `event` for the names of alert kinds,
 * `email` for message parts, and `payment_reminder`, `statement` and `gym_dues` for customer
 * messages. Many notices come as a headline plus a second key holding the detail or advice, often
 * ending in `_help` or `_why`. Values arrive through named placeholders in braces, and counts,
 * ordinals and some dates use ICU message syntax, so grammar is settled when a message is
 * formatted.
 */
import type { Texts } from '../texts.ts';

/**
 * Placeholder names and ICU keywords such as `plural`, `one` and `other` must survive translation
 * unchanged; only the words around them are French. In `count_result`, 12 lines and 1 product give
 * « 12 lignes comptées, 1 produit ajusté. », and French plural rules put 0 under `one` too.
 * `called_again` uses ordinals: 1 gives « 1er appel », 2 gives « 2e appel ». `{date, date}`
 * formats a date value, whereas plain `{date}` or `{due_date}` inserts what it is given, so that
 * text must already be readable. `{percent}` is followed by its own % sign, so the value must come
 * without one. `\n` is a real line break.
 */
export const notifications: Texts = {
  'notifications.notice.backup_done': 'Sauvegarde quotidienne terminée',
  'notifications.notice.backup_failed': 'La sauvegarde quotidienne a échoué',
  'notifications.notice.sample_failed': 'Les données d’exemple n’ont pas pu être chargées',
  'notifications.notice.sample_later':
    'Votre entreprise est configurée. Vous pouvez réessayer dans Paramètres › Apparence.',
  'notifications.notice.check_backup_folder': 'Vérifiez le dossier des sauvegardes dans Paramètres.',
  'notifications.notice.backup_folder_missing': 'Le dossier de sauvegarde est inutilisable',
  'notifications.notice.backup_kept_here':
    'La sauvegarde du jour est sur cet ordinateur. Vérifiez le dossier de sauvegarde dans les paramètres.',
  'notifications.notice.backup_spoilt':
    'La dernière sauvegarde qu’il contient est endommagée. Utilisez une autre clé USB.',
  'notifications.notice.backup_only_here': 'Vos sauvegardes sont seulement sur cet ordinateur',
  'notifications.notice.backup_only_here_why':
    'S’il tombe en panne ou est volé, elles sont perdues avec lui. Choisissez une clé USB dans Paramètres › Sauvegarde.',
  'notifications.notice.backup_no_room':
    'Le disque est plein. Libérez de l’espace pour que les sauvegardes reprennent.',
  'notifications.notice.backup_restored': '{name} a restauré une sauvegarde',
  'notifications.notice.backup_restored_lost':
    'Ventes faites depuis et désormais manquantes : {count}, pour {amount}. Les données remplacées sont conservées dans {path}',
  'notifications.notice.backup_restored_others': 'Manquera aussi : {list}',
  'notifications.notice.backup_restored_laybys':
    'Ces mises de côté ont été commencées, payées ou terminées depuis : {list}. Comparez-les avec vos reçus',
  'notifications.notice.backup_restored_customers':
    'Ces clients ont payé, renouvelé, retiré ou modifié quelque chose depuis : {list}. Saisissez-le à nouveau. D’ici là, ils ne reçoivent aucun rappel à ce sujet',
  'notifications.notice.layby_missing': 'Des mises de côté sont plus récentes que la sauvegarde',
  'notifications.notice.backup_restored_website':
    'Le site web ne propose pas ce qui a été vendu depuis, tant que vous ne l’avez pas compté ici',
  'notifications.notice.numbers_skipped': 'Les nouveaux reçus ont désormais des numéros plus élevés',
  'notifications.notice.numbers_skipped_why':
    'Des clients ont peut-être des reçus plus récents que la sauvegarde. Leurs numéros ne sont pas attribués une seconde fois.',
  'notifications.notice.reminders_held':
    'Les clients ne reçoivent aucun rappel de paiement automatique avant le {date, date}. Saisissez d’ici là ce qu’ils ont payé depuis',
  'notifications.notice.computer_replaced': 'Cet ordinateur a pris la place de l’ancien',
  'notifications.notice.enter_passwords_again':
    'Saisissez de nouveau les mots de passe de vos comptes e-mail, SMS et WhatsApp dans Paramètres › Notifications. D’ici là, aucun message ne part',
  'notifications.notice.add_webhooks_again':
    'Supprimez vos webhooks et ajoutez-les de nouveau dans Paramètres › Webhooks',
  'notifications.notice.lost_computer_found':
    'Si Zorvaline tourne de nouveau sur l’ancien ordinateur, il enverra des rappels et modifiera votre site web d’après ses anciennes données. Supprimez-le de cet ordinateur. Si vous ne l’avez plus, changez les mots de passe de vos comptes e-mail et SMS, et supprimez ses clés API dans le site web',
  'notifications.notice.backup_ends':
    'La dernière vente de la sauvegarde est {number}, du {date, date}. Saisissez ce qui a été vendu ensuite',
  'notifications.notice.backup_comes_back':
    'Vos autres ordinateurs partagent ces données. Quand Paramètres › Synchronisation n’indique plus de problème, saisissez seulement ce qui manque encore',
  'notifications.notice.backup_cash':
    'Ce que vous saisissez comme payé en espèces compte comme présent dans la caisse. Ne l’incluez pas dans le fonds de caisse et, s’il est déjà ailleurs, enregistrez-le comme « Sortie d’espèces »',
  'notifications.notice.backup_recovered':
    'Une sauvegarde a été restaurée car les données ne s’ouvraient pas',
  'notifications.notice.backup_recovered_lost':
    'Impossible de savoir combien de ventes manquent. Les données remplacées sont conservées dans {path}',
  'notifications.notice.online_copy_not_sent': 'Copie de sauvegarde en ligne non envoyée',
  'notifications.notice.online_copy_later': 'Un nouvel essai aura lieu à la prochaine sauvegarde.',
  'notifications.notice.books_need_checking': 'Les données sont à vérifier',
  'notifications.notice.books_problem':
    'Zorvaline a trouvé un problème dans ses données et les vérifiera de nouveau à son prochain démarrage. Gardez vos sauvegardes.',
  'notifications.notice.sale_voided': 'Vente {number} annulée',
  'notifications.notice.sale_voided_because': '{amount} annulés : {reason}',
  'notifications.notice.sale_voided_amount': '{amount} annulés',
  'notifications.notice.booked_twice':
    '{name} a deux rendez-vous en même temps le {date, date} : {first}, {second}',
  'notifications.notice.booked_twice_help':
    'Ils ont été pris sur deux ordinateurs. Changez l’heure ou la personne de l’un d’eux.',
  'notifications.notice.charged_twice': '{first} et {second} facturent la même commande',
  'notifications.notice.charged_twice_help':
    'Elles ont été faites sur deux ordinateurs. Annulez l’une des deux là où elle a été faite et rendez l’argent s’il a été encaissé deux fois.',
  'notifications.notice.counted_apart': '{name} est peut-être deux fois en stock',
  'notifications.notice.counted_apart_help':
    'Vérifiez le rayon. Un inventaire avait déjà trouvé à peu près autant en trop, ou quelqu’un l’avait ajouté à la main, avant qu’un autre ordinateur, qui n’en savait rien, n’enregistre la livraison.',
  'notifications.notice.deposit_left': 'L’acompte {receipt} de {amount} est arrivé trop tard pour {ref}',
  'notifications.notice.deposit_left_help':
    'Il a été encaissé sur un ordinateur pendant qu’un autre remettait ou annulait le travail. Ouvrez {ref}, annulez l’acompte et rendez l’argent.',
  'notifications.notice.former_reader': '{name} ne peut plus se connecter, mais reçoit toujours des rapports',
  'notifications.notice.former_reader_help':
    'Des rapports ou des alertes partent à {address}. Retirez cette adresse des paramètres de notification, sauf si quelqu’un d’autre la lit.',
  'notifications.notice.work_untaxed': '« {name} » est vendu sans taxe',
  'notifications.notice.work_untaxed_help':
    'Votre taxe habituelle est {tax}. Si elle s’applique aussi à ce travail, choisissez-la pour ce produit. Les clients paient toujours autant.',
  'notifications.notice.paid_twice': '{first} et {second} paient la même chose',
  'notifications.notice.paid_twice_help':
    'Elles ont été saisies sur deux ordinateurs avec des montants différents. Supprimez l’une des deux dépenses, sauf si les deux ont été payées.',
  'notifications.notice.received_apart': 'Les articles de {number} ont été reçus sur deux ordinateurs',
  'notifications.notice.received_apart_help':
    'Aucun ne savait rien de l’autre. S’il s’agissait d’une seule livraison, ouvrez la commande et indiquez-le sous « Réceptions ».',
  'notifications.notice.received_twice': 'Les articles de {number} ont été reçus deux fois',
  'notifications.notice.received_twice_help':
    'Ils ont été saisis sur deux ordinateurs. Le stock et le solde du fournisseur n’en comptent pas plus qu’il n’en avait été commandé. Comptez les articles.',
  'notifications.notice.returned_twice': 'Les articles de {number} ont été repris deux fois',
  'notifications.notice.returned_twice_help':
    'La vente a été retournée ou annulée sur deux ordinateurs. Le stock et le compte du client ne le comptent qu’une fois. Vérifiez si de l’argent a été rendu deux fois.',
  'notifications.notice.sent_back_apart':
    'Les articles de {number} ont été retournés au fournisseur sur deux ordinateurs',
  'notifications.notice.sent_back_apart_help':
    'Aucun ne savait rien de l’autre. S’il s’agissait d’un seul retour, commandez et recevez de nouveau ce qui a été saisi deux fois.',
  'notifications.notice.sent_back_twice': 'Les articles de {number} ont été renvoyés deux fois',
  'notifications.notice.sent_back_twice_help':
    'Ils ont été retournés au fournisseur sur deux ordinateurs. Le stock et le solde du fournisseur n’en comptent pas plus qu’il n’en était arrivé. Comptez les articles.',
  'notifications.notice.entered_twice': '{first} et {second} disent la même chose',
  'notifications.notice.entered_twice_help':
    'Ils ont été saisis sur deux ordinateurs qui ne savaient rien l’un de l’autre. Si cela n’a eu lieu qu’une fois, annulez l’un des deux.',
  'notifications.notice.recorded_twice': 'Le paiement « {reference} » de {amount} a été saisi deux fois',
  'notifications.notice.recorded_twice_help':
    'Il a été saisi sur deux ordinateurs et compte une seule fois. Si l’argent est arrivé deux fois, saisissez de nouveau le second paiement.',
  'notifications.notice.supplier_paid_twice': '{name} a été payé {amount} sur deux ordinateurs',
  'notifications.notice.supplier_paid_twice_help':
    'Vérifiez si l’argent est sorti deux fois. Sinon, saisissez l’un des paiements comme remboursement.',
  'notifications.notice.customer_paid_apart':
    'Un paiement de {amount} de {name} a été saisi sur deux ordinateurs',
  'notifications.notice.customer_paid_apart_help':
    'Vérifiez si l’argent est arrivé deux fois. Sinon, annulez l’un des paiements.',
  'notifications.notice.card_overspent': 'La carte cadeau {number} a été dépassée de {amount}',
  'notifications.notice.card_overspent_help':
    'Des caisses pas encore synchronisées l’ont acceptée. Si vous connaissez le client, demandez-lui le reste et rechargez la carte.',
  'notifications.notice.wages_paid_twice': '{first} et {second} paient les mêmes jours',
  'notifications.notice.wages_paid_twice_help':
    'Elles ont été payées sur deux ordinateurs. Retirez celle qui n’a jamais été versée, ou enregistrez une retenue pour qui a été payé deux fois.',
  'notifications.notice.barcode_shared': '{first} et {second} ont le même code-barres',
  'notifications.notice.barcode_shared_help':
    'Ils ont été ajoutés sur deux ordinateurs, et chaque caisse peut vendre l’un ou l’autre. S’il s’agit du même article, mettez le stock de l’un à 0, ajoutez-le à celui de l’autre, puis supprimez le premier.',
  'notifications.notice.sale': 'Vente {number}',
  'notifications.notice.sale_amount': 'Terminée pour {amount}',
  'notifications.notice.refund': 'Remboursement {number}',
  'notifications.notice.refund_because': '{amount} rendus : {reason}',
  'notifications.notice.refund_amount': '{amount} rendus',
  'notifications.notice.large_discount': 'Grosse remise sur {number}',
  'notifications.notice.large_discount_amount': '{discount} de remise sur un sous-total de {subtotal}',
  'notifications.notice.online_order': 'Nouvelle commande en ligne n° {number}',
  'notifications.notice.online_order_check': 'Vérifiez la commande en ligne n° {number}',
  'notifications.notice.online_order_stopped': 'Une commande en ligne n’a pas pu être reprise',
  'notifications.notice.online_store_check': 'Vérifiez des produits de la boutique en ligne',
  'notifications.notice.online_store_no_cost': 'De nouveaux produits du site n’ont pas de prix d’achat',
  'notifications.notice.online_store_enter_cost':
    'Saisissez ce que vous les payez avant de les vendre, sinon leurs ventes comptent comme pur bénéfice. S’ils sont nombreux, exportez vos produits, remplissez la colonne « cost_price » et importez ce fichier.',
  'notifications.notice.online_cash_on_delivery': 'Qui encaisse les paiements à la livraison ?',
  'notifications.notice.online_cash_on_delivery_help':
    'Ils sont enregistrés comme argent en banque. Si vous les encaissez vous-même, indiquez-le dans les réglages de la boutique en ligne.',
  'notifications.notice.online_store_stopped': 'La boutique en ligne n’a pas pu être synchronisée',
  'notifications.notice.online_order_items': 'Articles commandés sur le site : {count}',
  'notifications.notice.shift_opened': 'Session ouverte par {name}',
  'notifications.notice.shift_float': 'Fonds de caisse {amount}',
  'notifications.notice.drawer_short': 'Il manque de l’argent dans le tiroir à la clôture',
  'notifications.notice.drawer_over': 'Il y a trop d’argent dans le tiroir à la clôture',
  'notifications.notice.drawer_difference': '{name} a clôturé avec un écart de {amount}',
  'notifications.notice.shift_balanced': 'Session n° {number} clôturée, le compte est juste',
  'notifications.notice.shift_over': 'Session n° {number} clôturée avec un excédent',
  'notifications.notice.shift_short': 'Session n° {number} clôturée avec un manque',
  'notifications.notice.shift_figures':
    'Caissier : {cashier}\nVentes : {sales}\nAttendu : {expected}\nCompté : {counted}\nÉcart : {difference}',
  'notifications.notice.unknown': 'Inconnu',
  'notifications.notice.a_cashier': 'un caissier',
  'notifications.notice.cashier_first': 'Un caissier',
  'notifications.notice.a_customer': 'un client',
  'notifications.notice.a_supplier': 'un fournisseur',
  'notifications.notice.customer': 'Client',
  'notifications.notice.low_stock': 'Stock faible : {name}',
  'notifications.notice.low_stock_left': 'Il n’en reste que {left} (seuil de réapprovisionnement {level})',
  'notifications.notice.branch_sold_out': 'Épuisé à {branch} : {name}',
  'notifications.notice.other_branches_have': 'Il en reste {left} dans toute l’entreprise',
  'notifications.notice.many_low':
    '{count, plural, one {# produit en stock faible} other {# produits en stock faible}}',
  'notifications.notice.many_low_among': 'Parmi eux : {names}',
  'notifications.notice.count_completed': 'Inventaire {number} terminé',
  'notifications.notice.count_result':
    '{lines, plural, one {# ligne comptée} other {# lignes comptées}}, {products, plural, one {# produit ajusté} other {# produits ajustés}}.',
  'notifications.notice.count_stopped': 'Inventaire {number} arrêté',
  'notifications.notice.count_run_again':
    '{problem} Ce qui était déjà ajusté le reste : corrigez, puis relancez-le.',
  'notifications.notice.issue_asked_from': 'Stock demandé à {place}',
  'notifications.notice.issue_on_its_way': '{number} est en route vers {place}',
  'notifications.notice.issue_sign': 'Signez à son arrivée',
  'notifications.notice.issue_short': '{number} est arrivée incomplète',
  'notifications.notice.issue_short_line': '{name} : {received} sur {issued}',
  'notifications.notice.waiting_for_level': '{number} attend l’approbation « {level} »',
  'notifications.notice.waiting_for_approval': '{number} attend une approbation',
  'notifications.notice.level_of': 'Niveau {level} sur {total}',
  'notifications.notice.approved': '{number} : approuvé',
  'notifications.notice.turned_down_at': '{number} : refusé au niveau « {level} »',
  'notifications.notice.turned_down': '{number} : refusé',
  'notifications.notice.approval': 'approbation',
  'notifications.notice.cheque_can_be_banked': 'Chèque {cheque} ({name}) : à remettre en banque',
  'notifications.notice.cheque_due': 'Le chèque {cheque} à {name} va être présenté',
  'notifications.notice.cheque_amount_due': '{amount}, échéance le {due, date}',
  'notifications.notice.cheque_bounced': 'Le chèque {cheque} a été rejeté',
  'notifications.notice.machine_down': '{name} est en panne',
  'notifications.notice.support_request': 'Demande d’assistance {number}',
  'notifications.notice.not_sent': 'Envoi au serveur impossible : {record}',
  'notifications.notice.not_sent_help':
    'Tous les essais ont échoué. Ouvrez Paramètres › Synchronisation pour réessayer.',
  'notifications.notice.job_ready': 'La réparation {number} est prête à être retirée',
  'notifications.notice.laundry_to_deliver': 'Le ticket {number} est prêt à livrer',
  'notifications.notice.laundry_ready': 'Le ticket {number} est prêt à être retiré',
  'notifications.notice.laundry_status': 'Ticket {number} — {status}',
  'notifications.notice.order_ready_for': '{number} est prête pour {name}',
  'notifications.notice.balance_to_collect': 'Solde à encaisser : {amount}',
  'notifications.notice.paid_in_full': 'Entièrement payé',
  'notifications.notice.kitchen_ticket': '{station} : nouveau bon {number}',
  'notifications.notice.kitchen': 'Cuisine',
  'notifications.notice.takeaway': 'À emporter',
  'notifications.notice.items': '{count, plural, one {# article} other {# articles}}',
  'notifications.notice.guests': '{count, plural, one {# convive} other {# convives}}',
  'notifications.notice.order_ahead': 'Nouvelle commande à l’avance : {name}',
  'notifications.notice.table_order': 'Nouvelle commande : {table}',
  'notifications.notice.a_qr_code': 'un code QR',
  'notifications.notice.off_menu': 'Plats qui ne sont plus à la carte : {count}',
  'notifications.notice.qr_order_at': 'Commande QR : {table}',
  'notifications.notice.new_order_at': 'Nouvelle commande : {table}',
  'notifications.notice.items_added_at':
    '{count, plural, one {# article ajouté} other {# articles ajoutés}} : {table}',
  'notifications.notice.being_prepared': 'En préparation : {table}',
  'notifications.notice.about_minutes': 'environ {minutes} min',
  'notifications.notice.ready_to_serve': 'Prêt à servir : {table}',
  'notifications.notice.called_again':
    '{call, selectordinal, one {#er} other {#e}} appel, prêt à servir : {table}',
  'notifications.notice.asks_for_you': '{table} vous demande',
  'notifications.notice.look_after': 'Vous vous occupez maintenant de {tables}',
  'notifications.notice.more_tables': '{count} tables de plus',
  'notifications.notice.tables_handed_over': 'Des tables vous ont été confiées',
  'notifications.notice.covering_tables': 'Vous remplacez à {count} tables',
  'notifications.notice.not_picked_up': 'Personne n’est venu chercher les plats de {table}',
  'notifications.notice.unanswered':
    'prêt depuis {minutes} min, {calls, plural, one {# rappel} other {# rappels}} sans réponse',
  'notifications.event.sale_completed': 'Vente terminée',
  'notifications.event.sale_voided': 'Vente annulée',
  'notifications.event.sale_refunded': 'Remboursement ou retour',
  'notifications.event.large_discount': 'Grosse remise',
  'notifications.event.shift_opened': 'Session ouverte',
  'notifications.event.shift_closed_difference': 'Écart de caisse à la clôture',
  'notifications.event.low_stock': 'Stock bientôt épuisé',
  'notifications.event.sync_failed': 'Synchronisation échouée',
  'notifications.payment_reminder.subject': 'Rappel de paiement de {business}',
  'notifications.payment_reminder.body':
    'Bonjour {customer},\n\nNous vous rappelons que {balance} restent dus à {business}, la première partie avant le {due_date}.\n\nSi vous avez déjà payé, merci, et ne tenez pas compte de ce message.\n\n{business}',
  'notifications.payment_reminder.sms':
    '{business} : Bonjour {customer}, {balance} restent dus, la première partie avant le {due_date}. Merci.',
  'notifications.statement.subject': 'Votre relevé de {business}',
  'notifications.statement.body':
    'Bonjour {customer},\n\nVotre relevé de {business} est joint. Vous devez {balance}.',
  'notifications.gym_dues.subject': 'Votre abonnement {plan} se termine le {date}',
  'notifications.gym_dues.body':
    'Bonjour {name}, votre abonnement {plan} chez {business} se termine le {date}. Renouvelez-le à l’accueil pour continuer à venir sans interruption.',
  'notifications.gym_dues.sms':
    '{business} : bonjour {name}, votre abonnement {plan} se termine le {date}. Renouvelez-le à l’accueil pour continuer.',
  'notifications.email.statement.headline': 'Votre relevé de {business}',
  'notifications.email.invoice.subject': 'Devis {invoice_no} de {business}',
  'notifications.email.dear': 'Bonjour {name},',
  'notifications.email.invoice.intro':
    'Veuillez trouver notre devis {invoice_no} ci-dessous et en pièce jointe. Il est valable jusqu’au {date}.',
  'notifications.email.attached': 'Le document est joint à cet e-mail pour vos dossiers.',
  'notifications.email.reason_marketing':
    'Vous recevez ce message parce que vous avez accepté d’avoir des nouvelles de {business}.',
  'notifications.email.reason_report':
    'Vous recevez ce message parce que cette adresse est destinataire d’un rapport de {business}.',
  'notifications.email.report.eyebrow': 'Rapport programmé',
  'notifications.email.report.rows': 'Lignes',
  'notifications.email.report.prepared': 'Préparé {time}',
  'notifications.email.report.attached': 'Les chiffres complets sont joints dans un fichier pour tableur.',
  'notifications.email.test.subject': 'Message de test de {business}',
  'notifications.email.reason_staff':
    'Vous recevez ce message parce que cette adresse est dans la liste de notifications de {business}.',
  'notifications.email.receipt_no': 'Numéro du reçu',
  'notifications.email.outlet': 'Point de vente',
  'notifications.email.cashier': 'Caissier',
  'notifications.email.total': 'Total',
  'notifications.email.discount_reason': 'Motif de la remise',
  'notifications.email.note': 'Note',
  'notifications.email.someone': 'Un membre du personnel',
  'notifications.email.sale.headline': 'Vente {receipt_no} : {amount}',
  'notifications.email.sale.intro_at': '{cashier} a terminé une vente de {amount} à {outlet}.',
  'notifications.email.sale.intro': '{cashier} a terminé une vente de {amount}.',
  'notifications.email.discount.headline': 'Grosse remise sur {receipt_no}',
  'notifications.email.discount.intro':
    '{discount} déduits d’un sous-total de {subtotal} ({percent} %), sur une vente de {cashier}.',
  'notifications.email.discount.caption': '{percent} % de {subtotal}',
  'notifications.email.void.headline': 'La vente {receipt_no} a été annulée',
  'notifications.email.void.intro_reason':
    'Une vente de {amount} a été annulée après avoir été terminée. Motif donné : {reason}',
  'notifications.email.void.intro': 'Une vente de {amount} a été annulée après avoir été terminée.',
  'notifications.email.void.cancelled': 'Annulée',
  'notifications.email.refund.number': 'Numéro du remboursement',
  'notifications.email.refund.original': 'Vente d’origine',
  'notifications.email.refund.by': 'Traité par',
  'notifications.email.refund.method': 'Remboursé par',
  'notifications.email.refund.restocked': 'Remis en stock',
  'notifications.email.yes': 'Oui',
  'notifications.email.no': 'Non',
  'notifications.email.reason': 'Motif',
  'notifications.email.refund.items': 'Articles repris',
  'notifications.email.refund.headline': 'Remboursement {return_no} : {amount}',
  'notifications.email.refund.intro': '{amount} rendus à {customer} sur la vente {receipt_no}.',
  'notifications.email.refund.total': 'Remboursé',
  'notifications.email.shift.opened': 'Ouverture',
  'notifications.email.shift.float': 'Fonds de caisse',
  'notifications.email.shift.opened_intro': '{name} a ouvert une caisse avec un fonds de {amount}.',
  'notifications.email.shift.closed': 'Clôture',
  'notifications.email.shift.closed_by': 'Clôturée par',
  'notifications.email.shift.cash': 'Espèces dans le tiroir',
  'notifications.email.shift.expected': 'Attendu',
  'notifications.email.shift.counted': 'Compté',
  'notifications.email.shift.difference': 'Écart',
  'notifications.email.shift.short_headline': 'Il manque {amount} dans le tiroir',
  'notifications.email.shift.over_headline': '{amount} en trop dans le tiroir',
  'notifications.email.shift.closed_intro':
    '{name} a clôturé une session, avec {amount} d’écart entre les espèces comptées et attendues.',
  'notifications.email.shift.caption': 'Attendu {expected}, compté {counted}',
  'notifications.email.stock.sku': 'SKU',
  'notifications.email.stock.in_stock': 'En stock',
  'notifications.email.stock.reorder_level': 'Seuil de réapprovisionnement',
  'notifications.email.stock.category': 'Catégorie',
  'notifications.email.stock.supplier': 'Fournisseur',
  'notifications.email.stock.by_location': 'Par lieu',
  'notifications.email.stock.others': 'Aussi bientôt épuisés',
  'notifications.email.stock.headline': '{name} est bientôt épuisé',
  'notifications.email.stock.intro':
    'Il ne reste que {count} de {name}, à son seuil de réapprovisionnement de {level} ou en dessous.',
  'notifications.email.stock.caption': 'Seuil de réapprovisionnement {level}',
  'notifications.email.stock.closing':
    'Les niveaux de stock sont dans Stock, à la caisse ; une commande au fournisseur en fait revenir.',
  'notifications.email.sync.intro':
    'Un changement fait à la caisse n’a pas pu être envoyé au serveur central après tous les essais. Il est gardé en sécurité sur la caisse.',
  'notifications.email.sync.record': 'Ce que c’était',
  'notifications.email.sync.since': 'En attente depuis',
  'notifications.email.sync.attempts': 'Essais',
  'notifications.email.sync.error': 'Dernière erreur',
  'notifications.email.sync.closing': 'Ouvrez Paramètres › Synchronisation sur la caisse pour réessayer.',
  'notifications.email.loyalty_points': 'Points de fidélité',
  'notifications.email.receipt.preheader': '{amount} · reçu {receipt_no}',
  'notifications.email.receipt.headline_name': 'Merci, {name}',
  'notifications.email.receipt.headline': 'Merci pour votre achat',
  'notifications.email.receipt.intro': 'Voici votre reçu de {business}. Le reçu imprimé est aussi joint.',
  'notifications.email.reply_hint': 'Une question ? Répondez simplement à cet e-mail.',
  'notifications.email.receipt.subject': 'Votre reçu {receipt_no} de {business}',
  'notifications.email.invoice.number': 'Numéro du devis',
  'notifications.email.issue_date': 'Date',
  'notifications.email.valid_until': 'Valable jusqu’au',
  'notifications.email.invoice.preheader': 'Devis {invoice_no} · {amount}',
  'notifications.email.invoice.headline': 'Devis {invoice_no}',
  'notifications.email.invoice.next_phone':
    'Pour accepter, ou pour toute question, répondez à cet e-mail ou appelez-nous au {phone}.',
  'notifications.email.invoice.next': 'Pour accepter, ou pour toute question, répondez à cet e-mail.',
  'notifications.email.report.intro': 'Voici « {name} » de {business}.',
  'notifications.email.report.first_rows':
    '{count, plural, one {La première ligne} other {Les # premières lignes}}',
  'notifications.email.test.body':
    'Ceci est un message de test, envoyé à {time}.\n\nSi vous pouvez le lire, les messages de Zorvaline vous arrivent.',
  'notifications.event.sale_completed_hint':
    'Chaque vente terminée. Utile à un propriétaire loin du comptoir, bruyant sur une caisse animée.',
  'notifications.event.sale_voided_hint': 'Une vente terminée a été annulée après coup.',
  'notifications.event.sale_refunded_hint': 'De l’argent a été rendu à un client.',
  'notifications.event.large_discount_hint':
    'Une vente avec une remise de {percent} % ou plus de son sous-total.',
  'notifications.event.shift_opened_hint': 'Un caissier a ouvert une caisse avec un fonds.',
  'notifications.event.shift_closed_difference_hint':
    'Une session clôturée avec des espèces comptées différentes des espèces attendues.',
  'notifications.event.low_stock_hint': 'Un produit a atteint son seuil de réapprovisionnement.',
  'notifications.event.sync_failed_hint':
    'Un changement n’a pas pu être envoyé au serveur central après tous les essais.',
};
