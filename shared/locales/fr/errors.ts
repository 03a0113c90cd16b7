/*
 * Supplies the French wording for failures, refusals and validation problems across the
 * application, along with some status results such as a successful printer test or a finished
 * website synchronisation. It is one flat object from dotted keys to text, where the part after
 * "errors." groups messages by area. Most entries are complete sentences, but some are fragments
 * meant to be placed inside another message's slot. Others are ICU MessageFormat patterns that
 * choose wording from a count or a status value. No code runs here, so the correctness of a
 * sentence rests on the slot names and branch words matching the values supplied.
 */
import type { Texts } from '../texts.ts';

/**
 * Branch words inside select are data values and stay untranslated; "other" catches whatever is
 * not listed. In delivery_d_status, "failed" gives the failure sentence, while an unlisted status
 * reads as cancelled, so a new status needs its own branch. Fragments omit the capital or full
 * stop because the outer text supplies the rest: level_approved_by with level 2, name "Achats" and
 * who "quelqu’un qui a le rôle Gérant" gives "Niveau 2, Achats : à approuver par quelqu’un qui a
 * le rôle Gérant." The "missing" texts are separate whole sentences because Ce, Cet or Cette must
 * agree with each noun.
 */
export const errors: Texts = {
  'errors.session_ended': 'Votre connexion a pris fin. Connectez-vous à nouveau.',
  'errors.unauthenticated': 'Connectez-vous d’abord.',
  'errors.permission_named':
    'Il faut pour cela le droit « {right} », que votre rôle n’a pas. Une personne qui gère les utilisateurs peut le donner.',
  'errors.permission': 'Vous n’êtes pas autorisé à faire cela. Demandez à un administrateur.',
  'errors.forbidden': 'Vous n’êtes pas autorisé à faire cela.',
  'errors.invalid_credentials': 'Ce nom d’utilisateur ou ce mot de passe n’est pas bon.',
  'errors.user_inactive': 'Ce compte est désactivé. Demandez à un administrateur.',
  'errors.duplicate': 'Quelque chose a déjà le même nom, code ou numéro.',
  'errors.in_use': 'Cela sert encore ailleurs et ne peut donc pas être retiré.',
  'errors.busy': 'Vos données sont occupées pour le moment. Réessayez dans un instant.',
  'errors.schema':
    'Vos données ne conviennent pas à cette version de Zorvaline. Redémarrez-le, et contactez l’assistance si cela persiste.',
  'errors.disk_full': 'Il n’y a plus de place sur le disque. Libérez de l’espace, puis réessayez.',
  'errors.not_writable':
    'Rien ne peut être enregistré à cet endroit. Choisissez un autre dossier ou un autre nom.',
  'errors.unexpected': 'Une erreur est survenue. Réessayez.',
  'errors.ipc.action_not_available': 'Cette action n’est pas disponible.',
  'errors.ipc.action_not_available_version': 'Cette action n’est pas disponible dans cette version.',
  'errors.ipc.feature_not_enabled_your_business': 'Cette fonction n’est pas activée pour votre entreprise.',
  'errors.validation.one_decimal_place': 'Utilisez au plus une décimale',
  'errors.validation.listed_once': 'Chaque élément ne peut figurer qu’une fois',
  'errors.validation.margin_under_100': 'Une marge doit être inférieure à 100 %.',
  'errors.validation.use_8_10_characters': 'Utilisez 8 à 10 caractères',
  'errors.validation.use_8_10_letters_digits': 'Utilisez 8 à 10 lettres ou chiffres',
  'errors.validation.choose_time_such_as_0730': 'Choisissez une heure comme 07:30',
  'errors.validation.use_date_or_month_day': 'Utilisez AAAA-MM-JJ, ou MM-JJ pour chaque année',
  'errors.validation.business_code_six_digits': 'Le code de l’entreprise a six chiffres',
  'errors.validation.use_date_yyyy_mm_dd': 'Utilisez une date au format AAAA-MM-JJ',
  'errors.validation.use_time_like_0900': 'Utilisez une heure comme 09:00',
  'errors.validation.not_custom_field': 'Ce n’est pas un champ personnalisé',
  'errors.validation.too_many_custom_fields': 'Trop de champs personnalisés',
  'errors.validation.use_language_code': 'Utilisez un code de langue comme fr ou yo',
  'errors.validation.use_hex_colour': 'Utilisez une couleur hexadécimale à six chiffres, par exemple #4f46e5',
  'errors.validation.choose_time_zone': 'Choisissez un fuseau horaire dans la liste',
  'errors.validation.name_every_level': 'Donnez un nom à chaque niveau',
  'errors.validation.ten_levels_most': 'Dix niveaux au plus',
  'errors.validation.workflow_needs_level': 'Un circuit activé demande au moins un niveau',
  'errors.validation.name_every_department': 'Donnez un nom à chaque service',
  'errors.validation.thirty_departments_most': 'Trente services au plus',
  'errors.validation.department_listed_once': 'Chaque service ne figure qu’une fois',
  'errors.validation.use_currency_code': 'Utilisez un code de devise à trois lettres',
  'errors.validation.offer_one_period': 'Proposez au moins une période',
  'errors.validation.default_period_offered':
    'La période d’ouverture du tableau de bord doit être l’une de celles proposées',
  'errors.validation.use_phone_digits': 'Utilisez des chiffres, avec un + devant si nécessaire',
  'errors.validation.use_time_hh_mm': 'Utilisez une heure au format HH:MM',
  'errors.validation.required': 'Un champ obligatoire est vide',
  'errors.validation.field_required': '{field} : obligatoire',
  'errors.validation.invalid': 'Les informations données ne sont pas valables',
  'errors.validation.field_invalid': '{field} : non valable',
  'errors.validation.add_item_cart': 'Ajoutez au moins un article au panier',
  'errors.validation.add_item_quote': 'Ajoutez au moins un article au devis',
  'errors.validation.give_field_label': 'Donnez un libellé au champ',
  'errors.validation.label_under_80_characters': 'Le libellé doit faire moins de 80 caractères',
  'errors.validation.field_most_100_choices': 'Un champ peut avoir au plus 100 choix',
  'errors.validation.pattern_under_200_characters': 'Le modèle doit faire moins de 200 caractères',
  'errors.validation.add_one_garment': 'Ajoutez au moins un vêtement',
  'errors.validation.enter_valid_email': 'Saisissez une adresse e-mail valable',
  'errors.validation.username_least_3_characters': 'Le nom d’utilisateur doit faire au moins 3 caractères',
  'errors.validation.use_username_characters': 'Utilisez des lettres, chiffres, points, tirets ou tirets bas',
  'errors.validation.password_least_6_characters': 'Le mot de passe doit faire au moins 6 caractères',
  'errors.validation.pin_4_8_digits': 'Le PIN doit avoir 4 à 8 chiffres',
  'errors.validation.assign_one_role': 'Attribuez au moins un rôle',
  'errors.validation.add_one_measurement': 'Ajoutez au moins une mesure',
  'errors.validation.say_why_order_cancelled': 'Dites pourquoi la commande est annulée',
  'errors.validation.choose_weekday_send': 'Choisissez le jour de la semaine pour l’envoi',
  'errors.validation.choose_month_day_send': 'Choisissez le jour du mois pour l’envoi',
  'errors.validation.add_one_recipient': 'Ajoutez au moins une adresse e-mail ou un numéro WhatsApp',
  'errors.validation.period_starts_before_ends': 'La période doit commencer avant de finir',
  'errors.validation.period_five_years_less': 'Choisissez une période de cinq ans au plus',
  'errors.validation.use_https_address':
    'Utilisez une adresse https, ou http seulement pour un serveur de votre propre réseau',
  'errors.validation.whole_folder_path': 'Saisissez le chemin complet du dossier',
  'errors.validation.use_date_like_2026_01_31': 'Utilisez une date comme 2026-01-31',
  'errors.validation.say_where_fields_go': 'Dites où va chaque champ sur le site',
  'errors.validation.use_woocommerce_property':
    'Utilisez le nom d’une propriété WooCommerce, ou meta: et la clé d’un champ personnalisé',
  'errors.validation.name_connection': 'Donnez un nom à la connexion',
  'errors.validation.enter_website_address': 'Saisissez l’adresse du site',
  'errors.validation.consumer_key': 'Collez toute la clé client. Elle commence par ck_',
  'errors.validation.consumer_secret': 'Collez tout le secret client. Il commence par cs_',
  'errors.validation.use_port_from_1024': 'Utilisez un port à partir de 1024',
  'errors.missing.account': 'Ce compte est introuvable.',
  'errors.missing.applicant': 'Ce candidat est introuvable.',
  'errors.missing.appointment': 'Ce rendez-vous est introuvable.',
  'errors.missing.approval_request': 'Cette demande d’approbation est introuvable.',
  'errors.missing.asset': 'Ce bien est introuvable.',
  'errors.missing.batch': 'Ce lot est introuvable.',
  'errors.missing.bill_materials': 'Cette nomenclature est introuvable.',
  'errors.missing.bin': 'Cet emplacement est introuvable.',
  'errors.missing.branch': 'Cet établissement est introuvable.',
  'errors.missing.brand': 'Cette marque est introuvable.',
  'errors.missing.category': 'Cette catégorie est introuvable.',
  'errors.missing.client': 'Ce client est introuvable.',
  'errors.missing.collection': 'Cette collection est introuvable.',
  'errors.missing.conflict': 'Ce conflit est introuvable.',
  'errors.missing.consignment': 'Ce dépôt-vente est introuvable.',
  'errors.missing.consignment_line': 'Cette ligne de dépôt-vente est introuvable.',
  'errors.missing.custom_field': 'Ce champ personnalisé est introuvable.',
  'errors.missing.customer': 'Ce client est introuvable.',
  'errors.missing.customer_group': 'Ce groupe de clients est introuvable.',
  'errors.missing.delivery': 'Cette livraison est introuvable.',
  'errors.missing.department': 'Ce service est introuvable.',
  'errors.missing.document': 'Ce document est introuvable.',
  'errors.missing.equipment': 'Cet équipement est introuvable.',
  'errors.missing.expense': 'Cette dépense est introuvable.',
  'errors.missing.expense_category': 'Cette catégorie de dépenses est introuvable.',
  'errors.missing.fabric': 'Ce tissu est introuvable.',
  'errors.missing.file': 'Ce fichier est introuvable.',
  'errors.missing.file_field': 'Ce champ pour fichiers est introuvable.',
  'errors.missing.fingerprint_face_sign': 'Cette connexion par empreinte ou visage est introuvable.',
  'errors.missing.fitting': 'Cet essayage est introuvable.',
  'errors.missing.garment': 'Ce vêtement est introuvable.',
  'errors.missing.generator': 'Ce groupe électrogène est introuvable.',
  'errors.missing.gift_card': 'Cette carte cadeau est introuvable.',
  'errors.missing.goal': 'Cet objectif est introuvable.',
  'errors.missing.group': 'Ce groupe est introuvable.',
  'errors.missing.held_sale': 'Cette vente en attente est introuvable.',
  'errors.missing.holiday': 'Ce jour férié est introuvable.',
  'errors.missing.invoice': 'Ce devis est introuvable.',
  'errors.missing.item': 'Cet article est introuvable.',
  'errors.missing.job_opening': 'Ce poste à pourvoir est introuvable.',
  'errors.missing.journal_entry': 'Cette écriture est introuvable.',
  'errors.missing.kitchen_ticket': 'Ce bon de cuisine est introuvable.',
  'errors.missing.laundry_ticket': 'Ce ticket de pressing est introuvable.',
  'errors.missing.lay_by': 'Cette mise de côté est introuvable.',
  'errors.missing.layout': 'Cette mise en page est introuvable.',
  'errors.missing.leave_request': 'Cette demande de congé est introuvable.',
  'errors.missing.leave_type': 'Ce type de congé est introuvable.',
  'errors.missing.line': 'Cette ligne est introuvable.',
  'errors.missing.look': 'Ce look est introuvable.',
  'errors.missing.material': 'Cette matière est introuvable.',
  'errors.missing.measurement': 'Cette mesure est introuvable.',
  'errors.missing.measurement_profile': 'Ce profil de mesures est introuvable.',
  'errors.missing.measurement_template': 'Ce modèle de mesures est introuvable.',
  'errors.missing.measurements': 'Ces mesures sont introuvables.',
  'errors.missing.modifier_group': 'Ce groupe d’options est introuvable.',
  'errors.missing.numbering_series': 'Cette série de numéros est introuvable.',
  'errors.missing.open_shift': 'Cette session est introuvable, ou n’est plus ouverte.',
  'errors.missing.order': 'Cette commande est introuvable.',
  'errors.missing.order_item': 'Cet article de commande est introuvable.',
  'errors.missing.parent_account': 'Ce compte parent est introuvable.',
  'errors.missing.part': 'Cette pièce est introuvable.',
  'errors.missing.pay_component': 'Cet élément de paie est introuvable.',
  'errors.missing.payment_method': 'Ce mode de paiement est introuvable.',
  'errors.missing.payroll_run': 'Cette paie est introuvable.',
  'errors.missing.payslip': 'Ce bulletin de paie est introuvable.',
  'errors.missing.person': 'Cette personne est introuvable.',
  'errors.missing.pick_line': 'Cette ligne de préparation est introuvable.',
  'errors.missing.pick_list': 'Cette liste de préparation est introuvable.',
  'errors.missing.piece_rate': 'Ce tarif à la pièce est introuvable.',
  'errors.missing.pre_order': 'Cette précommande est introuvable.',
  'errors.missing.printer': 'Cette imprimante est introuvable.',
  'errors.missing.product': 'Ce produit est introuvable.',
  'errors.missing.product_line_index': 'Le produit de la ligne {index} est introuvable.',
  'errors.missing.product_line_raw_name': 'Le produit « {raw_name} » est introuvable.',
  'errors.missing.product_variant': 'Cette variante de produit est introuvable.',
  'errors.missing.promotion': 'Cette promotion est introuvable.',
  'errors.missing.purchase_order': 'Cette commande fournisseur est introuvable.',
  'errors.missing.purchase_order_item': 'Cet article de commande fournisseur est introuvable.',
  'errors.missing.reminder': 'Ce rappel est introuvable.',
  'errors.missing.repair': 'Cette réparation est introuvable.',
  'errors.missing.repair_job': 'Cette réparation est introuvable.',
  'errors.missing.requisition': 'Cette demande de dépense est introuvable.',
  'errors.missing.return': 'Ce retour est introuvable.',
  'errors.missing.review': 'Cette évaluation est introuvable.',
  'errors.missing.rework': 'Cette reprise est introuvable.',
  'errors.missing.role': 'Ce rôle est introuvable.',
  'errors.missing.sale': 'Cette vente est introuvable.',
  'errors.missing.sale_item': 'Cet article de vente est introuvable.',
  'errors.missing.service': 'Ce service est introuvable.',
  'errors.missing.shift': 'Cette session est introuvable.',
  'errors.missing.size_colour': 'Cette taille dans cette couleur est introuvable.',
  'errors.missing.stock_count': 'Cet inventaire est introuvable.',
  'errors.missing.stock_issue': 'Cette sortie de stock est introuvable.',
  'errors.missing.style': 'Ce modèle est introuvable.',
  'errors.missing.supplier': 'Ce fournisseur est introuvable.',
  'errors.missing.supplier_return': 'Ce retour fournisseur est introuvable.',
  'errors.missing.support_request': 'Cette demande d’assistance est introuvable.',
  'errors.missing.sync_job': 'Ce changement en attente de synchronisation est introuvable.',
  'errors.missing.section': 'Cet espace est introuvable.',
  'errors.missing.table': 'Cette table est introuvable.',
  'errors.missing.target_table': 'La table de destination est introuvable.',
  'errors.missing.task': 'Cette tâche est introuvable.',
  'errors.missing.tax_rate': 'Ce taux de taxe est introuvable.',
  'errors.missing.time_entry': 'Ce temps noté est introuvable.',
  'errors.missing.transfer': 'Ce transfert est introuvable.',
  'errors.missing.transfer_line': 'Cette ligne n’est pas sur ce transfert.',
  'errors.missing.unit': 'Cette unité est introuvable.',
  'errors.missing.user': 'Cette personne est introuvable.',
  'errors.missing.variant': 'Cette variante est introuvable.',
  'errors.missing.variation': 'Cette variante est introuvable.',
  'errors.missing.warehouse': 'Cet entrepôt est introuvable.',
  'errors.missing.webhook': 'Ce webhook est introuvable.',
  'errors.missing.website_connection': 'Cette connexion au site est introuvable.',
  'errors.missing.worker': 'Cet ouvrier est introuvable.',
  'errors.backup.not_written':
    'La sauvegarde n’a pas pu être créée. Vérifiez que l’on peut écrire dans le dossier de sauvegarde.',
  'errors.backup.no_room':
    'Il n’y a pas assez de place sur le disque pour une autre sauvegarde. Libérez de l’espace ou choisissez un autre dossier dans Paramètres › Sauvegarde.',
  'errors.backup.no_room_to_restore':
    'Il n’y a pas assez de place sur cet ordinateur pour copier cette sauvegarde. Libérez de l’espace et réessayez.',
  'errors.backup.not_copied_whole':
    'La sauvegarde n’a pas pu être copiée en entier. Vérifiez le support sur lequel elle se trouve.',
  'errors.backup.already_restoring': 'Une sauvegarde est déjà en cours de vérification ou de restauration.',
  'errors.backup.restoring':
    'Une sauvegarde est en cours de restauration. Attendez que Zorvaline ait redémarré.',
  'errors.data_reset.system_data_changed':
    'La remise à zéro aurait modifié des données du système ({what}), donc rien n’a été retiré.',
  'errors.data_reset.backup_failed':
    'La sauvegarde a échoué, donc rien n’a été retiré. Vérifiez le dossier de sauvegarde dans Paramètres › Sauvegarde et réessayez.',
  'errors.data_reset.cloud_unreachable':
    'Le service cloud est injoignable, donc rien n’a été retiré : vos autres appareils renverraient les données. Connectez-vous à internet et réessayez.',
  'errors.data_reset.links_broken':
    'Des données renverraient à d’autres qui manquent, donc rien n’a été retiré.',
  'errors.data_reset.links_unresolved':
    'Les données qui dépendent de votre choix n’ont pas pu être déterminées, donc rien n’a été retiré.',
  'errors.data_reset.no_owner_left':
    'Il ne resterait aucun compte de propriétaire, donc rien n’a été retiré.',
  'errors.data_reset.not_acknowledged': 'Confirmez que vous comprenez que la remise à zéro est irréversible.',
  'errors.data_reset.nothing_chosen': 'Choisissez au moins un groupe de données à effacer.',
  'errors.data_reset.owner_only': 'Seul un propriétaire peut remettre les données à zéro.',
  'errors.data_reset.password_needed':
    'Votre compte n’a pas de mot de passe. Définissez-en d’abord un dans Utilisateurs et rôles.',
  'errors.data_reset.phrase_mismatch': 'Tapez le nom de l’entreprise exactement comme affiché : {phrase}',
  'errors.data_reset.plan_changed':
    'D’autres données dépendent de votre choix. Vérifiez à nouveau la liste avant de confirmer.',
  'errors.data_reset.rows_remain':
    '{count, plural, one {# donnée n’a pas pu être effacée} other {# données n’ont pas pu être effacées}}, donc rien n’a été retiré.',
  'errors.data_reset.unknown_group': 'Il n’y a pas de groupe de données appelé « {group} ».',
  'errors.data_reset.wrong_password': 'Ce mot de passe n’est pas bon.',
  'errors.recycle.give_reason_permanently_deleting':
    'Donnez un motif pour supprimer cet élément définitivement.',
  'errors.recycle.kind_record_cannot_permanently_deleted':
    'Ce type d’élément ne peut pas être supprimé définitivement.',
  'errors.recycle.kind_record_cannot_restored': 'Ce type d’élément ne peut pas être restauré.',
  'errors.recycle.meta_label_must_deleted_before':
    '{meta_label} : à supprimer d’abord avant une suppression définitive.',
  'errors.recycle.meta_label_not_deleted': '{meta_label} : pas supprimé.',
  'errors.recycle.meta_label_still_referenced_other_records':
    '{meta_label} : suppression définitive impossible, d’autres données y renvoient encore.',
  'errors.recycle.only_super_admin_someone_granted':
    'Seul le propriétaire, ou une personne qui en a l’autorisation, peut supprimer des éléments définitivement.',
  'errors.translations.bad_language':
    '« {code} » n’est pas un code de langue. Utilisez deux ou trois lettres, comme yo.',
  'errors.translations.unknown_key': 'Il n’y a pas de message appelé « {key} ».',
  'errors.translations.too_long': 'Ce texte est trop long. Utilisez au plus 4 000 caractères.',
  'errors.translations.builtin_language': '{name} est fourni avec Zorvaline et ne peut pas être retiré.',
  'errors.unavailable.backups_in_own_folder':
    'Votre entreprise garde ses sauvegardes uniquement dans son propre dossier.',
  'errors.unavailable.not_available': 'Non disponible',
  'errors.unavailable.reveal_file':
    'Le fichier arrive dans les téléchargements de votre navigateur, où vous pouvez l’ouvrir.',
  'errors.unavailable.outside_storage':
    'Cet emplacement est hors de l’espace de stockage de cette entreprise.',
  'errors.unavailable.backups_not_included':
    'Les sauvegardes en ligne ne sont pas comprises pour cette entreprise.',
  'errors.unavailable.backups_not_now':
    'Les sauvegardes dans le cloud Zorvaline ne sont pas disponibles en ce moment.',
  'errors.unavailable.no_account': 'Cet ordinateur n’est pas encore relié à un compte Zorvaline.',
  'errors.unavailable.platform_no_key':
    'Cette version n’a pas de clé pour vérifier les paramètres de la plateforme et s’en passe donc',
  'errors.unavailable.platform_incomplete': 'Les paramètres de la plateforme sont incomplets',
  'errors.unavailable.platform_not_signed':
    'Les paramètres de la plateforme ne sont pas signés par Zorvaline',
  'errors.unavailable.platform_not_settings': 'Ce ne sont pas des paramètres de la plateforme',
  'errors.unavailable.platform_malformed': 'Les paramètres de la plateforme sont mal formés',
  'errors.unavailable.platform_not_read': 'Impossible de lire les paramètres de la plateforme',
  'errors.unavailable.platform_not_reached': 'Impossible de joindre la plateforme',
  'errors.unavailable.platform_not_fetched': 'Impossible de récupérer les paramètres de la plateforme',
  'errors.unavailable.biometric_system': 'Non pris en charge par ce système',
  'errors.unavailable.touch_id':
    'Ce Mac n’a pas Touch ID, ou aucune empreinte n’est enregistrée dans Réglages Système',
  'errors.unavailable.windows_hello':
    'Windows Hello n’est pas configuré sur cet ordinateur (Paramètres › Comptes › Options de connexion)',
  'errors.outlets.not_carried': '{product} n’est pas vendu à {outlet}.',
  'errors.outlets.not_an_outlet': 'Ce n’est pas un point de vente de cet établissement.',
  'errors.license.main_business_type_kept':
    'Le type d’activité principal ne peut pas être retiré. Choisissez d’abord un autre type principal.',
  'errors.system.demo_data_already_been_loaded_database': 'Les données d’exemple ont déjà été chargées.',
  'errors.system.only_web_addresses_opened': 'Seules les adresses web peuvent être ouvertes.',
  'errors.auth.current_secret_wrong': 'Votre mot de passe ou PIN actuel n’est pas bon.',
  'errors.visibility.not_yours':
    'Cette fiche appartient à quelqu’un d’autre. Demandez à un administrateur si vous devez voir celles de tout le monde.',
  'errors.visibility.report_compares_people':
    'Ce rapport compare des personnes : il demande donc le droit de voir les données de tout le monde.',
  'errors.approvals.approved_earlier_level':
    'Vous avez approuvé un niveau précédent, quelqu’un d’autre doit donc approuver celui-ci.',
  'errors.approvals.changed_meanwhile':
    '{reference} a été modifié entre-temps et s’élève maintenant à {amount}. Revoyez-le avant de l’approuver.',
  'errors.approvals.level_approved_by': 'Niveau {level}, {name} : à approuver par {who}.',
  'errors.approvals.who_has_role_or_permissions':
    'quelqu’un qui a le rôle {roles} ou les autorisations demandées ({count})',
  'errors.approvals.who_has_role': 'quelqu’un qui a le rôle {roles}',
  'errors.approvals.who_has_permissions': 'quelqu’un qui a les autorisations demandées ({count})',
  'errors.approvals.who_may': 'quelqu’un qui a l’autorisation « {right} »',
  'errors.approvals.no_level_waiting': 'Aucun niveau de cette demande n’est en attente.',
  'errors.approvals.no_longer_waiting': 'Cette demande n’attend plus de décision.',
  'errors.approvals.nothing_approved_area': 'Rien n’est à approuver dans le domaine « {area} ».',
  'errors.approvals.say_why_being_turned_down': 'Dites pourquoi c’est refusé.',
  'errors.approvals.someone_else_must_approve': 'Quelqu’un d’autre doit approuver ce que vous avez demandé.',
  'errors.auth.account_signs_password_code_from':
    'Ce compte se connecte avec un mot de passe et un code de l’application d’authentification.',
  'errors.auth.assign_least_one_role': 'Attribuez au moins un rôle.',
  'errors.auth.authorization_failed': 'L’approbation a échoué. Vérifiez le PIN ou le mot de passe.',
  'errors.auth.branch_code_name_required': 'Un établissement a besoin d’un code et d’un nom.',
  'errors.auth.device_cannot_check_fingerprint_face':
    'Cet appareil ne peut pas vérifier une empreinte ni un visage.',
  'errors.auth.fingerprint_face_check_did_not_pass':
    'La vérification de l’empreinte ou du visage n’est pas passée.',
  'errors.auth.full_name_required': 'Saisissez le nom complet de la personne.',
  'errors.auth.grant_beyond_your_own':
    'Vous ne pouvez pas donner plus d’autorisations que les vôtres : {permissions}.',
  'errors.auth.holders_role_so_give_them_another':
    '{holders, plural, one {# personne a ce rôle : donnez-lui-en d’abord un autre.} other {# personnes ont ce rôle : donnez-leur-en d’abord un autre.}}',
  'errors.auth.incorrect_pin': 'PIN incorrect.',
  'errors.auth.not_picture': 'Ce n’est pas une image.',
  'errors.auth.last_super_admin':
    'Nommez d’abord un autre super-administrateur : sans cela, personne ne pourrait plus en nommer.',
  'errors.auth.only_super_admin_grant_super_admin': 'Seul un super-administrateur peut en nommer un autre.',
  'errors.auth.organization_not_set_up': 'L’entreprise n’a pas encore été installée.',
  'errors.auth.password_must_least_6_characters': 'Un mot de passe doit avoir au moins 6 caractères.',
  'errors.auth.person_not_set_up_sign_device':
    'La connexion de cette personne n’est pas configurée sur cet appareil.',
  'errors.auth.pin_must_4_8_digits': 'Un PIN doit avoir 4 à 8 chiffres.',
  'errors.auth.own_secret_under_account':
    'Changez votre propre mot de passe ou PIN sous « Ma connexion », où l’actuel vous est demandé.',
  'errors.auth.role_approves':
    'Ce rôle approuve : {module}. Choisissez d’abord qui d’autre le fait sous Paramètres › Circuits d’approbation.',
  'errors.auth.too_many_tries': 'Après plusieurs essais erronés, le suivant doit attendre {seconds} s.',
  'errors.two_step.password_first':
    'Définissez d’abord un mot de passe : avec la connexion en deux étapes, un PIN seul ne suffit plus.',
  'errors.auth.pin_shared':
    'Plusieurs personnes ont ce PIN. Approuvez avec un nom d’utilisateur et un mot de passe.',
  'errors.auth.pin_shared_sign_in':
    'Plusieurs personnes ont ce PIN. Choisissez d’abord votre nom, ou connectez-vous avec votre mot de passe.',
  'errors.auth.provide_pin_username_password':
    'Saisissez un PIN, ou un nom d’utilisateur et un mot de passe.',
  'errors.auth.role_beyond_your_own':
    'Le rôle {role} contient plus d’autorisations que les vôtres : {permissions}.',
  'errors.auth.role_code_already_exists': 'Il y a déjà un rôle de ce nom.',
  'errors.auth.role_name_comes_application_so_cannot':
    '{role_name} est fourni avec l’application et ne peut donc pas être supprimé.',
  'errors.auth.role_name_required': 'Un rôle a besoin d’un nom.',
  'errors.auth.set_password_pin_new_user': 'Définissez un mot de passe ou un PIN pour une nouvelle personne.',
  'errors.auth.super_admin_role_cannot_modified': 'Le rôle de super-administrateur ne peut pas être modifié.',
  'errors.auth.unknown_permissions': 'Ces autorisations n’existent pas : {codes}.',
  'errors.auth.user_not_allowed_authorize_action': 'Cette personne n’est pas autorisée à approuver cela.',
  'errors.auth.username_already_taken': 'Ce nom d’utilisateur est déjà pris.',
  'errors.auth.username_required': 'Saisissez un nom d’utilisateur.',
  'errors.auth.view_needs_open':
    'Voir les données de tout le monde demande d’abord l’autorisation de les ouvrir : {codes}.',
  'errors.auth.you_cannot_disable_your_own_account': 'Vous ne pouvez pas désactiver votre propre compte.',
  'errors.auth.you_not_assigned_branch': 'Vous n’êtes pas affecté à cet établissement.',
  'errors.auth.only_branch_in_use': 'C’est le seul établissement en service. Ouvrez-en d’abord un autre.',
  'errors.auth.people_only_in_branch':
    'Ces personnes ne travaillent que dans cet établissement : {names}. Affectez-les d’abord à un autre ou désactivez leurs comptes.',
  'errors.avatars.avatar_not_one_choices': 'Cette image ne fait pas partie des choix.',
  'errors.avatars.choose_png_jpg_webp_gif_picture': 'Choisissez une image PNG, JPG, WebP ou GIF.',
  'errors.avatars.only_somebody_who_manages_users_change':
    'Seule une personne qui gère les utilisateurs peut changer l’image de quelqu’un d’autre.',
  'errors.avatars.picture_larger_than_5_mb_choose': 'L’image dépasse 5 Mo. Choisissez-en une plus petite.',
  'errors.biometrics.fingerprint_face_sign_switched_off':
    'La connexion par empreinte ou visage est désactivée.',
  'errors.biometrics.only_owner_somebody_who_manages_users':
    'Seule la personne elle-même, ou une personne qui gère les utilisateurs, peut retirer cela.',
  'errors.biometrics.password_not_right': 'Ce mot de passe n’est pas bon.',
  'errors.biometrics.person_not_set_up_fingerprint_face':
    'Cette personne n’a pas configuré la connexion par empreinte ou visage sur cet appareil.',
  'errors.two_step.code_not_right': 'Ce code n’est pas bon.',
  'errors.two_step.code_not_right_already_been_used': 'Ce code n’est pas bon, ou a déjà servi.',
  'errors.two_step.code_not_right_check_phones_clock':
    'Ce code n’est pas bon. Vérifiez que l’horloge du téléphone est à l’heure.',
  'errors.two_step.enter_six_digit_code_from_your':
    'Saisissez le code à six chiffres de votre application d’authentification.',
  'errors.two_step.start_setup_first': 'Commencez d’abord la configuration.',
  'errors.two_step.two_step_sign_already_turn_off':
    'La connexion en deux étapes est déjà activée. Désactivez-la d’abord pour la configurer à nouveau.',
  'errors.custom_fields.add_least_one_choice': 'Ajoutez au moins un choix.',
  'errors.custom_fields.another_field_mod_label_already_stored':
    'Un autre champ de {mod_label} est déjà enregistré sous « {fieldKey} ».',
  'errors.custom_fields.choice_o_label_listed_twice': 'Le choix « {o_label} » figure deux fois.',
  'errors.custom_fields.choose_allowed_file': 'Choisissez un fichier {allowed}.',
  'errors.custom_fields.choose_what_kind_field': 'Choisissez le type de champ.',
  'errors.custom_fields.custom_fields_arrived_shape_could_not':
    'Les champs personnalisés n’ont pas pu être lus. Fermez le formulaire et réessayez.',
  'errors.custom_fields.default_value_error': 'La valeur par défaut ne convient pas : {error}',
  'errors.custom_fields.every_choice_needs_label': 'Chaque choix a besoin d’un libellé.',
  'errors.custom_fields.field_cannot_move_another_kind_record':
    'Un champ ne peut pas passer à un autre type de fiche.',
  'errors.custom_fields.field_most_100_choices': 'Un champ peut avoir au plus 100 choix.',
  'errors.custom_fields.file_could_not_read': 'Ce fichier n’a pas pu être lu.',
  'errors.custom_fields.file_empty': 'Ce fichier est vide.',
  'errors.custom_fields.file_larger_than_limit_choose_smaller':
    'Le fichier dépasse {limit}. Choisissez-en un plus petit.',
  'errors.custom_fields.file_most_max_custom_file_kb': 'Un fichier peut faire au plus {MAX_CUSTOM_FILE_KB}.',
  'errors.custom_fields.file_not_computer_stays_machine_added':
    'Le fichier n’est pas sur cet ordinateur. Il reste sur celui où il a été ajouté.',
  'errors.custom_fields.file_not_really_extension_file': 'Ce n’est pas vraiment un fichier {extension}.',
  'errors.custom_fields.files_type_unknown_cannot_accepted':
    'Les fichiers de ces types ne peuvent pas être acceptés : {unknown}.',
  'errors.custom_fields.give_field_label': 'Donnez un libellé au champ.',
  'errors.custom_fields.keep_pattern_under_max_pattern_length':
    'Le modèle doit faire moins de {MAX_PATTERN_LENGTH} caractères.',
  'errors.custom_fields.limits_amounts_minor_units': 'Saisissez les limites comme des montants.',
  'errors.custom_fields.limits_must_numbers': 'Les limites doivent être des nombres.',
  'errors.custom_fields.limits_must_whole_numbers': 'Les limites doivent être des nombres entiers.',
  'errors.custom_fields.limits_must_whole_numbers_min_more':
    'Les limites doivent être des nombres entiers d’au moins {min}.',
  'errors.custom_fields.machine_name_cannot_change_once_records':
    'Le nom interne ne peut plus changer dès que des fiches ont des réponses.',
  'errors.custom_fields.machine_name_starts_letter_uses_only':
    'Le nom interne commence par une lettre et n’a que des minuscules, des chiffres et des tirets bas.',
  'errors.custom_fields.n_answered_row_label_archive_instead':
    '{n, plural, one {# fiche a répondu} other {# fiches ont répondu}} à {row_label}. Archivez-le plutôt.',
  'errors.custom_fields.n_chosen_first_label_so_cannot':
    '{n, plural, one {# fiche a choisi} other {# fiches ont choisi}} « {first_label} », ce choix ne peut donc pas être retiré.',
  'errors.custom_fields.one_those_fields_not_kind_record':
    'L’un de ces champs n’est pas de ce type de fiche.',
  'errors.custom_fields.only_somebody_who_manages_mod_label':
    'Il faut gérer ces fiches pour faire cela : {mod_label}.',
  'errors.custom_fields.pattern_not_valid_regular_expression':
    'Le modèle n’est pas une expression régulière valable.',
  'errors.custom_fields.record_no_identity_keep_answers_under':
    'Enregistrez d’abord la fiche, puis remplissez ses champs personnalisés.',
  'errors.custom_fields.records_answered_field_so_cannot_become':
    'Des fiches ont répondu à ce champ, il ne peut donc pas devenir un champ {label}.',
  'errors.custom_fields.records_kind_key_cannot_custom_fields':
    'Les fiches du type « {key} » ne peuvent pas avoir de champs personnalisés.',
  'errors.custom_fields.role_cannot_see_field_cannot_change':
    'Un rôle qui ne peut pas voir un champ ne peut pas le modifier.',
  'errors.custom_fields.shortest_answer_cannot_longer_than':
    'La longueur minimale ne peut pas dépasser la longueur maximale.',
  'errors.custom_fields.smallest_value_cannot_above_largest':
    'La valeur minimale ne peut pas dépasser la valeur maximale.',
  'errors.custom_fields.there_already_field_called_clash_label': 'Il y a déjà un champ appelé {clash_label}.',
  'errors.custom_fields.there_already_field_called_samelabel':
    'Il y a déjà un champ appelé {sameLabel_label} ({mod_label}){archived, select, yes { (archivé)} other {}}.',
  'errors.custom_fields.there_no_custom_field_fieldkey_mod':
    'Il n’y a pas de champ personnalisé « {fieldKey} » ({mod_label}).',
  'errors.custom_fields.there_no_role_called_unknown': 'Il n’y a pas de rôle appelé {unknown}.',
  'errors.custom_fields.you_do_not_permission_change_custom':
    'Vous n’avez pas l’autorisation de modifier les champs personnalisés.',
  'errors.custom_fields.you_do_not_permission_change_def':
    'Vous n’avez pas l’autorisation de modifier {def_label}.',
  'errors.custom_fields.you_do_not_permission_see_custom':
    'Vous n’avez pas l’autorisation de voir les champs personnalisés.',
  'errors.custom_fields.you_do_not_permission_see_mod':
    'Vous n’avez pas l’autorisation de voir ces champs personnalisés : {mod_label}.',
  'errors.answer.one_option': 'Choisissez une des options',
  'errors.answer.yes_or_no': 'Choisissez oui ou non',
  'errors.answer.unknown_kind': 'Ce champ ne peut pas être rempli',
  'errors.answer.text': 'Saisissez du texte',
  'errors.answer.email': 'Saisissez une adresse e-mail, comme nom@exemple.com',
  'errors.answer.phone': 'Saisissez un numéro de téléphone : chiffres, espaces, + et parenthèses',
  'errors.answer.web_address': 'Saisissez une adresse web, comme https://exemple.com',
  'errors.answer.number': 'Saisissez un nombre',
  'errors.answer.whole_number': 'Saisissez un nombre entier',
  'errors.answer.amount': 'Saisissez un montant',
  'errors.answer.too_large': 'Ce nombre est trop grand',
  'errors.answer.date': 'Saisissez une date',
  'errors.answer.time': 'Saisissez une heure, comme 14:30',
  'errors.answer.date_and_time': 'Saisissez une date et une heure',
  'errors.answer.options': 'Choisissez parmi les options',
  'errors.answer.file': 'Choisissez un fichier',
  'errors.answer.format': 'Ce n’est pas au format attendu',
  'errors.answer.too_short': 'Saisissez au moins {count, plural, one {# caractère} other {# caractères}}',
  'errors.answer.too_long': 'Saisissez au plus {count, plural, one {# caractère} other {# caractères}}',
  'errors.answer.decimals': 'Saisissez au plus {count, plural, one {# décimale} other {# décimales}}',
  'errors.answer.least': 'Au minimum {limit}',
  'errors.answer.most': 'Au maximum {limit}',
  'errors.answer.choose_least': 'Choisissez-en au moins {limit}',
  'errors.answer.choose_most': 'Choisissez-en au plus {limit}',
  'errors.answer.file_type': 'Choisissez un fichier {types}',
  'errors.answer.file_size': 'Le fichier dépasse {size}',
  'errors.answer.required': 'Ce champ est obligatoire',
  'errors.answer.must_tick': 'Cette case doit être cochée',
  'errors.custom_fields.fill_in': 'Remplissez ceci avant d’enregistrer : {fields}',
  'errors.custom_fields.answer_refused': '{field} : {answer_problem}',
  'errors.custom_fields.answer_refused_and_more': '{field} : {answer_problem} (et encore {count})',
  'errors.import.price_rule_twice':
    'Utilisez une seule colonne parmi markup, margin, markup_amount et margin_amount, pas {columns}.',
  'errors.import.unknown_location':
    'Aucun magasin ni entrepôt ne s’appelle « {value} ». Utilisez un nom ou un code de Paramètres › Établissements, ou laissez la colonne vide.',
  'errors.catalog.margin_too_high': 'Une marge doit être inférieure à 100 %.',
  'errors.catalog.barcode_barcode_already_used_another': '{name} a déjà le code-barres {barcode}.',
  'errors.catalog.batch_number_required': 'Un lot a besoin d’un numéro.',
  'errors.catalog.brand_name_required': 'Une marque a besoin d’un nom.',
  'errors.catalog.category_name_required': 'Une catégorie a besoin d’un nom.',
  'errors.catalog.each_component_needs_quantity_greater':
    'Chaque composant a besoin d’une quantité supérieure à zéro.',
  'errors.catalog.minimum_price_cannot_exceed_selling_price':
    'Le prix minimal ne peut pas dépasser le prix de vente.',
  'errors.catalog.name_required': 'Un nouveau produit a besoin d’un nom.',
  'errors.catalog.prices_cannot_negative': 'Les prix ne peuvent pas être négatifs.',
  'errors.catalog.product_already_exists_enable_update':
    'Ce produit existe déjà. Laissez l’importation mettre à jour les produits existants pour le modifier.',
  'errors.catalog.product_deleted': 'Ce produit a été supprimé entre-temps et ne peut plus être modifié.',
  'errors.catalog.product_name_required': 'Un produit a besoin d’un nom.',
  'errors.catalog.product_no_longer_exists': 'Ce produit n’existe plus.',
  'errors.catalog.quantity_cannot_negative': 'Une quantité ne peut pas être négative.',
  'errors.catalog.sku_sku_already_used_another_product':
    'Le code {sku} est déjà utilisé par un autre produit.',
  'errors.catalog.something_cannot_made_out_itself': 'Une chose ne peut pas être faite d’elle-même.',
  'errors.catalog.component_has_variants':
    '{name} existe en plusieurs variantes, et rien ici ne dit laquelle prendre. Choisissez un produit sans variantes.',
  'errors.catalog.component_of_set':
    '{name} fait partie de {set}, qui ne pourrait alors plus être vendu. Retirez-le d’abord de là.',
  'errors.catalog.still_in_stock':
    '{name} est encore en stock. Ramenez d’abord son stock à 0, pour que sa valeur quitte aussi les comptes.',
  'errors.catalog.stock_in_other_unit':
    '{name} est en stock, et 1 {unit} contient une autre quantité. Ramenez son stock à 0 avant de le compter dans cette unité.',
  'errors.catalog.component_is_set': '{name} est lui-même composé d’autres produits. Ajoutez plutôt ceux-ci.',
  'errors.catalog.ingredient_of_option':
    'L’option « {option} » consomme {name} et ne pourrait alors plus dire quelle pièce prendre. Retirez-le d’abord de là.',
  'errors.catalog.there_already_brand_called_input_name': 'Il y a déjà une marque appelée {input_name}.',
  'errors.catalog.there_already_unit_called_input_name': 'Il y a déjà une unité appelée {input_name}.',
  'errors.catalog.two_these_made_out_each_other': 'Deux de ces produits sont faits l’un de l’autre.',
  'errors.catalog.unit_name_required': 'Une unité a besoin d’un nom.',
  'errors.catalog.variant_name_required': 'Une variante a besoin d’un nom.',
  'errors.catalog.variant_sku_sku_already_exists': 'Une variante avec le code {sku} existe déjà.',
  'errors.import.ambiguous_name':
    'Plusieurs produits s’appellent « {name} ». Donnez son code ou son code-barres.',
  'errors.import.bad_change': '« {value} » n’est pas un changement de prix.',
  'errors.import.check_gone': 'Cette vérification est terminée. Choisissez le fichier à nouveau.',
  'errors.import.check_incomplete':
    'Le fichier n’a pas été vérifié jusqu’au bout, donc rien n’a été importé. Choisissez-le à nouveau.',
  'errors.import.duplicate_in_file': '{column} « {value} » est déjà à la ligne {row}.',
  'errors.import.name_twice':
    '« {name} » est aussi à la ligne {row}. Écrivez dans les noms ce qui les distingue, comme la taille, ou mettez tout sur une ligne.',
  'errors.import.no_identifier': 'Cette ligne n’a ni code, ni code-barres, ni nom pour trouver le produit.',
  'errors.import.not_a_number': '{column} : « {value} » n’est pas un nombre.',
  'errors.import.not_yes_no': '{column} : « {value} » n’est ni oui ni non.',
  'errors.import.unknown_pack':
    'Combien de pièces y a-t-il dans un « {unit} » ? Indiquez la quantité et le coût par pièce, ou ajoutez l’unité au produit.',
  'errors.import.price_of_pack':
    'Le code-barres {barcode} est celui d’un lot de {count}. Donnez les prix d’une seule pièce, avec son propre code.',
  'errors.import.several_barcodes':
    '« {value} » contient plusieurs codes-barres. Laissez-en un seul ici, et ajoutez les autres ensuite au produit.',
  'errors.import.two_columns':
    'Les colonnes « {first} » et « {second} » donnent toutes deux {column}, et diffèrent. Supprimez ou renommez l’une d’elles dans le tableur, ou placez une liste sous l’autre, puis choisissez à nouveau le fichier.',
  'errors.import.lost_digits':
    '{column} : un tableur a remplacé les derniers chiffres de « {value} » par des zéros. Reprenez la colonne du fichier d’origine, après l’avoir mise au format texte.',
  'errors.import.code_of_other':
    '{code} est ici le code de {known}, et non de {name}. C’est peut-être celui du fournisseur. Corrigez-le, ou écartez cette colonne ci-dessous.',
  'errors.import.product_twice': '{name} est deux fois dans le fichier.',
  'errors.import.code_as_date':
    '{column} : le tableur a changé le code en la date « {value} ». Mettez-y cette colonne au format texte, écrivez le code à nouveau, puis enregistrez le fichier.',
  'errors.import.too_many_cells':
    'La ligne {row} a plus de valeurs qu’il n’y a d’en-têtes : elles se retrouveraient dans les mauvaises colonnes. Corrigez-la dans un tableur, puis enregistrez le fichier à nouveau.',
  'errors.import.unsure_letters':
    'Les lettres de ce fichier n’ont pas pu être lues avec certitude. Enregistrez-le au format « CSV UTF-8 » dans le tableur, puis choisissez-le à nouveau.',
  'errors.import.formula_error':
    '{column} : une formule du tableur a échoué et a laissé « {value} ». Corrigez-la dans le tableur, puis enregistrez le fichier à nouveau.',
  'errors.import.lost_letters':
    '{column} : « {value} » a perdu ses lettres. Enregistrez le fichier au format « CSV UTF-8 » dans le tableur, puis choisissez-le à nouveau.',
  'errors.import.shortened_number':
    '{column} : le tableur a abrégé « {value} ». Affichez-y cette colonne en nombres entiers, puis enregistrez le fichier à nouveau.',
  'errors.import.too_many_rows': 'Un fichier peut avoir au plus {max} lignes.',
  'errors.import.workbook':
    'Ceci est un classeur. Enregistrez-le au format CSV dans votre tableur, puis choisissez ce fichier.',
  'errors.import.unknown_supplier':
    'Il n’y a pas de fournisseur appelé « {value} ». Ajoutez-le d’abord, ou écartez cette colonne ci-dessous.',
  'errors.import.unknown_tax_rate':
    'Il n’y a pas de taux de taxe « {value} ». Ajoutez-le dans Paramètres › Paiements et taxe, ou écrivez dans le fichier le pourcentage d’un taux existant.',
  'errors.modifiers.add_least_one_option_group': 'Ajoutez au moins une option au groupe.',
  'errors.modifiers.give_group_name': 'Donnez un nom au groupe.',
  'errors.modifiers.ingredient_o_name_not_catalogue': 'L’ingrédient de {o_name} n’est pas au catalogue.',
  'errors.modifiers.ingredient_has_serials':
    '{name} se vend par numéro de série : une option ne peut donc pas le consommer. Vendez-le seul ou dans un pack.',
  'errors.modifiers.o_name_group_twice': '{o_name} est deux fois dans le groupe.',
  'errors.modifiers.only_max_select_ticked_start': 'Au plus {max_select} peuvent être cochés dès le départ.',
  'errors.modifiers.price_o_name_not_valid': 'Le prix de {o_name} n’est pas valable.',
  'errors.modifiers.product_name_m_name_no_longer': '{product_name} : {m_name} n’est plus proposé.',
  'errors.modifiers.product_name_m_name_not_offered':
    '{product_name} : {m_name} n’est pas proposé avec ce produit.',
  'errors.modifiers.product_name_problem': '{product_name} : {problem}',
  'errors.modifiers.say_how_much_ingredient_o_name': 'Dites combien de l’ingrédient prend {o_name}.',
  'errors.promotions.another_live_promotion_already_uses':
    'Une autre promotion en cours utilise déjà ce code.',
  'errors.promotions.buy_x_get_y_needs_both':
    '« X achetés, Y offerts » demande un nombre à acheter et un nombre gratuit.',
  'errors.promotions.coupon_code_required': 'Un code promo a besoin d’un code.',
  'errors.promotions.days_numbered_1_monday_7_sunday': 'Les jours vont de 1 (lundi) à 7 (dimanche).',
  'errors.promotions.end_time_like_19_00': 'Écrivez l’heure de fin comme 19:00.',
  'errors.promotions.percentage_cannot_exceed_100': 'Un pourcentage ne peut pas dépasser 100.',
  'errors.promotions.promotion_name_required': 'Une promotion a besoin d’un nom.',
  'errors.promotions.start_time_like_17_00': 'Écrivez l’heure de début comme 17:00.',
  'errors.promotions.value_cannot_negative': 'Une valeur ne peut pas être négative.',
  'errors.units.not_for_product':
    '{product} ne se compte pas dans cette unité. Ajoutez-la d’abord dans Unités et conversions.',
  'errors.units.same_as_stock': '{unit} est déjà l’unité de stock de {product}.',
  'errors.units.bad_factor': 'Dites combien de {stock} contient 1 {unit} : un nombre supérieur à zéro.',
  'errors.units.twice': '{unit} figure deux fois pour {product}.',
  'errors.units.needs_decimals':
    '{stock} doit permettre les fractions (comme 0,5) pour utiliser {unit}, car 1 {unit} n’est pas un nombre entier de {stock}.',
  'errors.units.no_stock_unit':
    'Donnez d’abord à {product} sa propre unité ; les conversions se comptent à partir d’elle.',
  'errors.inventory.warehouses_hold_stock':
    'Il reste du stock à {places}. Déplacez-le vers l’entrepôt principal de chaque établissement avant de désactiver les entrepôts.',
  'errors.inventory.warehouses_in_transit':
    'Du stock est encore en route entre des entrepôts ({count}). Réceptionnez-le avant de désactiver les entrepôts.',
  'errors.inventory.add_least_one_item': 'Ajoutez au moins un article.',
  'errors.inventory.approver_not_active_user': 'L’approbateur n’est pas un utilisateur actif.',
  'errors.inventory.bin_code_required': 'Un emplacement a besoin d’un code.',
  'errors.inventory.count_already_being_applied': 'Cet inventaire est déjà en cours d’application.',
  'errors.inventory.count_already_completed': 'Cet inventaire est déjà terminé.',
  'errors.inventory.before_count':
    'Rien n’a encore été enregistré. Réessayez quand vous saurez si ces marchandises sont arrivées ou parties avant l’inventaire.',
  'errors.inventory.moved_by_hand':
    'Rien n’a encore été enregistré. Réessayez quand vous saurez si ces marchandises ont déjà été ajoutées ou retirées à la main.',
  'errors.inventory.count_being_applied_right_now': 'Cet inventaire est en cours d’application.',
  'errors.inventory.count_moves_more_stock_value_than':
    'Cet inventaire change plus de valeur de stock que permis sans approbation.',
  'errors.inventory.count_needs_approval': 'Cet inventaire doit être approuvé avant d’être appliqué.',
  'errors.inventory.count_no_longer_open': 'Cet inventaire n’est plus ouvert.',
  'errors.inventory.count_not_running': 'Cet inventaire n’est pas en cours d’application.',
  'errors.inventory.movement_quantity_must_non_zero_number':
    'Un mouvement a besoin d’une quantité autre que zéro.',
  'errors.inventory.no_change_quantity': 'La quantité ne change pas.',
  'errors.inventory.not_kept_in_stock': '{name} n’est pas tenu en stock et ne peut donc pas y être ajouté.',
  'errors.inventory.no_warehouse_configured': 'Aucun entrepôt n’est configuré pour cet établissement.',
  'errors.inventory.not_enough_stock_p_name_available':
    'Pas assez de stock de {p_name} : {before} disponibles.',
  'errors.inventory.not_enough_stock_selected_batch': 'Il n’y a pas assez de stock dans le lot choisi.',
  'errors.inventory.not_enough_stock_selected_bin': 'Il n’y a pas assez de stock dans l’emplacement choisi.',
  'errors.inventory.nothing_been_counted_yet_enter_least':
    'Rien n’a encore été compté. Saisissez au moins une quantité.',
  'errors.inventory.only_draft_transfers_edited': 'Seuls les transferts en brouillon peuvent être modifiés.',
  'errors.inventory.quantities_must_positive': 'Les quantités doivent être supérieures à zéro.',
  'errors.inventory.source_destination_warehouses_must_differ': 'Choisissez deux entrepôts différents.',
  'errors.inventory.transfer_already_been_dispatched': 'Ce transfert a déjà été expédié.',
  'errors.inventory.transfer_must_dispatched_before_received':
    'Un transfert doit être expédié avant d’être réceptionné.',
  'errors.inventory.user_not_allowed_approve_stock':
    'Cette personne n’est pas autorisée à approuver des changements de stock.',
  'errors.inventory.write_off_adds_stock':
    'Passer en perte sort du stock. {quantity}, c’est plus que les {available} présents.',
  'errors.inventory.warehouse_code_name_required': 'Un entrepôt a besoin d’un code et d’un nom.',
  'errors.serials.enter_least_one_serial_number': 'Saisissez au moins un numéro de série.',
  'errors.serials.input_name_sold_serial_number_choose':
    '{input_name} se vend par numéro de série. Choisissez-en {quantity}.',
  'errors.serials.input_name_tracked_serial_number_quantity':
    '{input_name} est suivi par numéro de série : reçus {quantity}, saisis {length}.',
  'errors.serials.only_onshelf_product_name_shelf_known':
    'Seulement {onShelf} de {product_name} sont en rayon, dont {known} déjà connus : {count} de plus peuvent être ajoutés.',
  'errors.serials.product_name_not_tracked_serial_number':
    '{product_name} n’est pas suivi par numéro de série.',
  'errors.serials.s_already_record_product': '{s} est déjà enregistré pour ce produit.',
  'errors.serials.s_list_twice': '{s} est deux fois dans la liste.',
  'errors.serials.same_serial_input_name_twice':
    'Le même numéro de série de {input_name} est choisi deux fois.',
  'errors.serials.serial_already_been_sold': '{serial} a déjà été vendu.',
  'errors.serials.of_other_variant': '{serial} appartient à une autre variante que {input_name}.',
  'errors.serials.not_here': '{serial} n’est pas en stock à cet endroit.',
  'errors.serials.more_than_pieces':
    'Choisissez au plus {quantity} numéros de série : il ne part pas plus de pièces.',
  'errors.serials.serial_not_record_input_name': '{serial} n’est pas enregistré pour {input_name}.',
  'errors.stock_issues.batch_name_not_store_being_issued':
    'Ce lot de {it_name} n’est pas dans le magasin d’où il doit sortir.',
  'errors.stock_issues.choose_department_warehouse_stock':
    'Choisissez le service ou l’entrepôt à qui le stock est destiné.',
  'errors.stock_issues.choose_selling_point_stock_going': 'Choisissez le point de vente où va le stock.',
  'errors.stock_issues.choose_which_p_name_wanted': 'Choisissez quelle variante de {p_name} est demandée.',
  'errors.stock_issues.from_name_purpose_word_not_store':
    '{from_name} est {purpose, select, selling {un point de vente} other {un lieu de transformation}}, pas un magasin.',
  'errors.stock_issues.hand_over_least_one_item_cancel':
    'Remettez au moins un article, ou annulez la sortie.',
  'errors.stock_issues.issue_already_been_handed_over_closed': 'Cette sortie a déjà été remise ou fermée.',
  'errors.stock_issues.issue_approved_before_store_hands':
    'Une sortie doit être approuvée avant que le magasin la remette.',
  'errors.stock_issues.more_name_than_asked_cannot_handed':
    'On ne peut pas remettre plus de {it_name} que demandé.',
  'errors.stock_issues.more_name_than_handed_over_cannot':
    'On ne peut pas recevoir plus de {it_name} que remis.',
  'errors.stock_issues.name_purpose_word_stock_value_goes':
    '{wanted, select, selling {Le stock à vendre va à un point de vente, et {to_name} n’en est pas un.} other {Le stock à utiliser va à un lieu de transformation, et {to_name} n’en est pas un.}}',
  'errors.stock_issues.only_issue_nobody_approved_handed_over':
    'Seule une sortie que personne n’a approuvée ni remise peut être modifiée.',
  'errors.stock_issues.only_issue_not_been_handed_over':
    'Seule une sortie qui n’a pas été remise peut être arrêtée.',
  'errors.stock_issues.only_issue_waiting_approval_approved':
    'Seule une sortie en attente d’approbation peut être approuvée.',
  'errors.stock_issues.only_left_name_come_back_what':
    'Seulement {left} de {it_name} peuvent revenir de ce qui a été remis.',
  'errors.stock_issues.only_person_who_asked_approver_cancel':
    'Seule la personne qui a demandé, ou un approbateur, peut l’annuler.',
  'errors.stock_issues.only_person_who_asked_approver_change':
    'Seule la personne qui a demandé, ou un approbateur, peut la modifier.',
  'errors.stock_issues.only_stock_arrived_been_issued_use': 'Seul le stock arrivé peut être rapporté.',
  'errors.stock_issues.only_stock_way_warehouse_signed':
    'Seul le stock en route vers un entrepôt peut être signé à l’arrivée.',
  'errors.stock_issues.p_name_not_kept_stock_so':
    '{p_name} n’est pas tenu en stock et ne peut donc pas être sorti.',
  'errors.stock_issues.quantities_handed_over_cannot_less_than':
    'Une quantité remise ne peut pas être négative.',
  'errors.stock_issues.quantities_must_more_than_nothing': 'Les quantités doivent être supérieures à zéro.',
  'errors.stock_issues.quantities_received_cannot_less_than': 'Une quantité reçue ne peut pas être négative.',
  'errors.stock_issues.quantities_returned_cannot_less_than':
    'Une quantité rendue ne peut pas être négative.',
  'errors.stock_issues.say_how_much_something_coming_back': 'Dites combien revient d’au moins un article.',
  'errors.stock_issues.say_why_being_cancelled': 'Dites pourquoi elle est annulée.',
  'errors.stock_issues.somebody_other_than_person_who_asked':
    'Quelqu’un d’autre que la personne qui a demandé doit l’approuver.',
  'errors.stock_issues.stock_go_somewhere_other_than_store':
    'Le stock doit aller ailleurs que dans le magasin d’où il vient.',
  'errors.stock_issues.stock_issuing_switched_off_manager_turn':
    'Les sorties de stock sont désactivées. Un administrateur peut les activer dans Paramètres.',
  'errors.stock_issues.stock_left_store_brought_back_return':
    'Le stock a quitté le magasin. Il revient par un retour.',
  'errors.stock_issues.you_not_allowed_see_stock_issues':
    'Vous n’êtes pas autorisé à voir les sorties de stock.',
  'errors.stock_issues.you_not_allowed_what': 'Vous n’êtes pas autorisé à faire cela ({permission}).',
  'errors.warehouse.add_least_one_line_pick': 'Ajoutez au moins une ligne à prélever.',
  'errors.warehouse.bin_b_code_no_longer_use': 'L’emplacement {b_code} n’est plus utilisé.',
  'errors.warehouse.bin_belongs_different_warehouse': 'Cet emplacement appartient à un autre entrepôt.',
  'errors.warehouse.bin_from_code_holds_only_available':
    'L’emplacement {from_code} ne contient que {available}.',
  'errors.warehouse.bin_holds_only_available': 'L’emplacement ne contient que {available}.',
  'errors.warehouse.choose_bin_line_picked_from': 'Choisissez l’emplacement où la ligne est prélevée.',
  'errors.warehouse.choose_different_destination_bin': 'Choisissez un autre emplacement de destination.',
  'errors.warehouse.only_free_unit_s_free_pick': 'Seulement {free} peuvent être prélevés.',
  'errors.warehouse.only_quantity_left_pick_line': 'Il ne reste que {quantity} à prélever sur cette ligne.',
  'errors.warehouse.only_unassigned_unit_s_waiting_put': 'Seulement {unassigned} attendent d’être rangés.',
  'errors.warehouse.only_unstarted_pick_list_edited':
    'Seule une liste de préparation que personne n’a commencée peut être modifiée.',
  'errors.warehouse.pick_list_no_longer_being_picked': 'Cette liste de préparation n’est plus en cours.',
  'errors.warehouse.picked_quantity_must_greater_than_zero':
    'La quantité prélevée doit être supérieure à zéro.',
  'errors.warehouse.pl_status_pick_list_cannot_marked':
    'Une liste de préparation {pl_status, select, open {en cours} picking {en préparation} picked {prélevée} packed {emballée} dispatched {expédiée} other {annulée}} ne peut pas être marquée comme {status, select, packed {emballée} dispatched {expédiée} other {annulée}}.',
  'errors.warehouse.put_away_quantity_must_greater_than': 'La quantité rangée doit être supérieure à zéro.',
  'errors.warehouse.not_sold_with': 'La vente {receipt} n’a sorti aucun de ces articles de cet entrepôt.',
  'errors.warehouse.sale_undone':
    'Ces articles ne sont plus vendus, ou un autre ordinateur les expédie. Annulez cette liste pour les remettre dans leurs emplacements.',
  'errors.warehouse.quantities_must_greater_than_zero': 'Les quantités doivent être supérieures à zéro.',
  'errors.invoices.not_allowed_convert': 'Vous n’êtes pas autorisé à transformer des devis en ventes',
  'errors.customer_groups.group_needs_name': 'Un groupe a besoin d’un nom.',
  'errors.customer_groups.group_price_cannot_negative': 'Un prix de groupe ne peut pas être négatif.',
  'errors.customer_groups.there_already_group_called_name': 'Il y a déjà un groupe appelé {name}.',
  'errors.customers.customer_does_not_enough_points': 'Le client n’a pas assez de points.',
  'errors.customers.customer_group_no_longer_exists': 'Ce groupe de clients n’existe plus.',
  'errors.customers.terms_need_approval':
    'Un superviseur doit approuver le groupe, le niveau, le plafond de crédit et le délai de paiement d’un client.',
  'errors.customers.customer_name_required': 'Un client a besoin d’un nom.',
  'errors.customers.customer_still_owes_balance_cannot':
    'Ce client a encore un solde à payer et ne peut pas être supprimé.',
  'errors.customers.email_address_not_valid': 'Cette adresse e-mail n’est pas valable.',
  'errors.customers.phone_number_already_belongs_dup_name':
    'Ce numéro de téléphone appartient déjà à {dup_name}.',
  'errors.customers.import_value_too_long': 'La colonne « {field} » contient plus de {max} caractères.',
  'errors.customers.walk_in_has_no_points': 'Le client de passage ne peut pas gagner de points.',
  'errors.customers.walk_customer_cannot_deleted': 'Le client de passage ne peut pas être supprimé.',
  'errors.giftcards.batch_choose_group': 'Choisissez le groupe à qui les cartes sont destinées.',
  'errors.giftcards.batch_code_clash': 'Les codes n’ont pas pu être créés sans répétition. Réessayez.',
  'errors.giftcards.batch_count_required': 'Saisissez le nombre de cartes à créer.',
  'errors.giftcards.batch_no_customers': 'Il n’y a aucun client à qui donner une carte.',
  'errors.giftcards.batch_too_many': 'Créez au plus {max} cartes à la fois.',
  'errors.giftcards.card_already_cancelled': 'Cette carte a déjà été annulée.',
  'errors.giftcards.needs_money_or_approval':
    'Encaissez l’argent dans votre tiroir-caisse, ou faites approuver la carte par un superviseur.',
  'errors.giftcards.card_been_cancelled': 'Cette carte a été annulée.',
  'errors.giftcards.card_belongs_owner_name_select_them':
    'Cette carte appartient à {owner_name}. Choisissez ce client pour l’utiliser.',
  'errors.giftcards.card_nothing_left': 'Il ne reste rien sur cette carte.',
  'errors.giftcards.card_only_balance_left': 'Il ne reste que {balance} sur cette carte.',
  'errors.giftcards.card_only_group_name_select_member':
    'Cette carte est réservée à {group_name}. Choisissez un membre du groupe pour l’utiliser.',
  'errors.giftcards.card_payment_something': 'Saisissez le montant à prendre sur la carte.',
  'errors.giftcards.card_worth_something': 'Saisissez la valeur de la carte.',
  'errors.giftcards.enter_what_being_added_card': 'Saisissez ce qui est ajouté à la carte.',
  'errors.giftcards.give_card_one_customer_one_group':
    'Donnez la carte à un client ou à un groupe, pas aux deux.',
  'errors.giftcards.no_gift_card_voucher_code': 'Aucune carte cadeau ni aucun bon d’achat n’a ce code.',
  'errors.giftcards.pay_back_otherwise':
    'La carte qui a payé cette vente a été annulée ou a expiré. Faites un retour et choisissez un autre moyen de rembourser.',
  'errors.giftcards.say_why_card_being_cancelled': 'Dites pourquoi la carte est annulée.',
  'errors.giftcards.there_already_card_code_code': 'Il y a déjà une carte avec le code {code}.',
  'errors.giftcards.value_expired_expires':
    '{kind, select, voucher {Ce bon d’achat} other {Cette carte cadeau}} a expiré le {expires_at}.',
  'errors.giftcards.walk_in_cannot_hold_card':
    'Choisissez un client nommé. Le client de passage ne peut pas avoir de carte.',
  'errors.giftcards.voucher_issued_one_value_not_topped':
    'Un bon d’achat est émis pour une seule valeur et ne peut pas être rechargé.',
  'errors.invoices.add_least_one_item_quote': 'Ajoutez au moins un article au devis.',
  'errors.invoices.became_sale_void_instead':
    'Le devis {invoice_no} est devenu la vente {receipt_no}. Annulez plutôt cette vente.',
  'errors.invoices.cancelled_quote_cannot_sent': 'Un devis annulé ne peut pas être envoyé.',
  'errors.invoices.choose_named_customer_quote_not_walk':
    'Choisissez un client nommé. Un devis n’est pas pour le client de passage.',
  'errors.invoices.customer_name_no_email_address_send':
    '{customer_name} n’a pas d’adresse e-mail où l’envoyer.',
  'errors.invoices.expiry_date_cannot_before_invoice_date':
    'Un devis ne peut pas expirer avant le jour où il est établi.',
  'errors.invoices.give_reason_cancelling_quote': 'Donnez un motif pour annuler le devis.',
  'errors.invoices.invoice_invoice_no_already_become_sale':
    'Le devis {invoice_no} est déjà devenu une vente.',
  'errors.invoices.invoice_invoice_no_already_cancelled': 'Le devis {invoice_no} a déjà été annulé.',
  'errors.invoices.invoice_invoice_no_cancelled': 'Le devis {invoice_no} a été annulé.',
  'errors.invoices.invoice_invoice_no_expired_valid_until':
    'Le devis {invoice_no} a expiré le {valid_until}.',
  'errors.invoices.laid_by':
    'Le devis {invoice_no} fait l’objet de la mise de côté {reference}. Terminez-la à la caisse.',
  'errors.invoices.invoice_invoice_no_no_longer_changed': 'Le devis {invoice_no} ne peut plus être modifié.',
  'errors.invoices.quote_already_become_sale': 'Ce devis est déjà devenu une vente.',
  'errors.invoices.sale_voided_so_cannot_fulfil_quote':
    'Cette vente a été annulée : elle ne peut donc pas honorer le devis.',
  'errors.privacy.say_why_record_usually_asked_forgotten':
    'Dites pourquoi, pour mémoire. Le plus souvent : a demandé à être oublié.',
  'errors.privacy.open_debt': 'Ce client doit de l’argent sur son compte',
  'errors.privacy.open_credit': 'La boutique doit de l’argent à ce client',
  'errors.privacy.open_lay_by': 'Ce client a des articles mis de côté',
  'errors.privacy.open_consignment': 'Ce client a des articles du magasin en dépôt-vente',
  'errors.privacy.open_work': 'Des travaux pour ce client ne sont pas terminés : {numbers}',
  'errors.privacy.settle_first_open': 'À régler d’abord : {open}.',
  'errors.privacy.walk_customer_not_person':
    'Le client de passage n’est pas une personne, il n’a donc pas de données.',
  'errors.receivables.account_cannot_pay_account':
    'Un compte ne peut pas payer un compte. Choisissez espèces, carte ou virement.',
  'errors.receivables.card_cannot_pay_account':
    'Une carte cadeau ou un bon d’achat ne peut pas payer un compte.',
  'errors.receivables.covered_by_cheque': '{name} a remis un chèque pour tout ce qui est dû.',
  'errors.receivables.credit_not_allowed': 'La vente à crédit est désactivée.',
  'errors.receivables.email_off': 'L’e-mail n’est pas configuré. Activez-le dans Paramètres › Notifications.',
  'errors.receivables.more_than_owed': '{name} ne doit que {balance}.',
  'errors.receivables.no_email': '{name} n’a pas d’adresse e-mail.',
  'errors.receivables.no_phone': '{name} n’a pas de numéro de téléphone.',
  'errors.receivables.nothing_owed': '{name} ne doit rien.',
  'errors.receivables.opted_out': '{name} a demandé à ne pas recevoir de rappels.',
  'errors.receivables.payment_already_voided': 'Ce paiement a déjà été annulé.',
  'errors.receivables.payment_missing': 'Ce paiement est introuvable.',
  'errors.receivables.sale_not_owing': 'Rien n’est dû sur cette vente.',
  'errors.receivables.sms_off': 'Le SMS n’est pas configuré. Activez-le dans Paramètres › Notifications.',
  'errors.receivables.void_has_payments':
    'Des paiements ont été enregistrés sur cette vente, elle ne peut donc pas être annulée. Faites un retour.',
  'errors.accounting.account_cannot_sit_under_itself_under':
    'Un compte ne peut pas être sous lui-même, ni sous l’un de ses propres sous-comptes.',
  'errors.accounting.account_code_already_exists': 'Un compte avec le code {code} existe déjà.',
  'errors.accounting.account_name_children_sub_accounts_under':
    '{account_name} a {children, plural, one {# sous-compte. Déplacez-le ou retirez-le d’abord.} other {# sous-comptes. Déplacez-les ou retirez-les d’abord.}}',
  'errors.accounting.account_name_used_application_itself':
    '{account_name} sert au programme lui-même et ne peut donc pas être retiré.',
  'errors.accounting.account_name_used_entries_posted_so':
    '{account_name} a {used, plural, one {# écriture} other {# écritures}} et ne peut donc pas être retiré.',
  'errors.accounting.account_name_where_something_being_posted':
    '{account_name} reçoit des écritures automatiques. Choisissez d’abord un autre compte pour elles.',
  'errors.accounting.account_needs_code': 'Un compte a besoin d’un code.',
  'errors.accounting.account_needs_name': 'Un compte a besoin d’un nom.',
  'errors.accounting.before_name_used_application_itself_so':
    '{before_name} sert au programme lui-même : son code et son type ne peuvent donc pas changer.',
  'errors.accounting.journal_entry_not_balanced_debits_debits':
    'L’écriture n’est pas équilibrée : débits {debits}, crédits {credits}.',
  'errors.accounting.journal_no_lines': 'Une écriture a besoin d’au moins une ligne avec un montant.',
  'errors.accounting.memo_required': 'Dites l’objet de l’écriture.',
  'errors.accounting.parent_name_holds_parent_type_accounts':
    '{parent_name} ne peut avoir en dessous que des comptes de type {parent_type, select, asset {actif} liability {passif} equity {capitaux propres} income {produit} other {charge}}.',
  'errors.accounting.role_not_something_application_posts':
    '« {role} » n’est pas une chose que le programme comptabilise.',
  'errors.accounting.sub_accounts_different_type_so_account':
    'Ses sous-comptes sont d’un autre type, ce compte doit donc garder le sien.',
  'errors.accounting.there_no_account_code': 'Il n’y a pas de compte avec le code {code}.',
  'errors.accounting.unknown_account_code': 'Il n’y a pas de compte avec le code {code} où comptabiliser.',
  'errors.cash.amount_must_greater_than_zero': 'Le montant doit être supérieur à zéro.',
  'errors.cash.cash_difference_exceeds_allowed_limit':
    'L’écart de caisse dépasse la limite permise. Un superviseur doit l’approuver.',
  'errors.cash.correction_needs_approval':
    'Un superviseur doit approuver la correction du fonds de caisse ou du comptage.',
  'errors.cash.place_changed':
    'Cette caisse, ou les espèces déplacées à la main, a changé entre-temps. Choisissez à nouveau d’où venaient ou où sont allées ces espèces.',
  'errors.cash.say_whose_drawer': 'Dites à qui est la caisse de ces espèces.',
  'errors.cash.open_shift_before_recording_cash': 'Ouvrez une session avant d’enregistrer des espèces.',
  'errors.cash.opening_float_cannot_negative': 'Un fonds de caisse ne peut pas être négatif.',
  'errors.cash.reason_required': 'Donnez un motif.',
  'errors.cash.shift_already_closed': 'Cette session est déjà clôturée.',
  'errors.cash.you_already_open_shift': 'Vous avez déjà une session ouverte.',
  'errors.cash.you_only_close_your_own_shift': 'Vous ne pouvez clôturer que votre propre session.',
  'errors.notifications_handlers.device_cannot_store_password_safely_so':
    'Cet appareil ne peut pas garder un mot de passe en sécurité, il n’a donc pas été enregistré.',
  'errors.notifications_handlers.report_does_not_exist': 'Ce rapport n’existe pas.',
  'errors.push.no_token': 'Cet appareil n’a pas donné ce qu’il faut pour les notifications.',
  'errors.report_schedules.choose_account':
    'Choisissez le client ou le fournisseur dont le relevé doit être envoyé.',
  'errors.report_schedules.schedule_never_comes_round':
    'Cet envoi programmé n’arrive jamais. Choisissez au moins un jour.',
  'errors.report_schedules.schedule_no_longer_exists': 'Cet envoi programmé n’existe plus.',
  'errors.report_schedules.send_time_not_valid_time': 'L’heure d’envoi n’est pas une heure valable.',
  'errors.support.describe_what_happened_so_somebody_act':
    'Décrivez ce qui s’est passé, pour que quelqu’un puisse agir.',
  'errors.support.request_already_closed': 'Cette demande est déjà fermée.',
  'errors.support.say_few_words_what_problem': 'Dites en quelques mots quel est le problème.',
  'errors.webhooks.address_must_start_https': 'L’adresse doit commencer par https://.',
  'errors.webhooks.choose_least_one_thing_announce': 'Choisissez au moins un événement à envoyer.',
  'errors.webhooks.paused': 'Ce webhook est en pause. Reprenez-le pour envoyer un test.',
  'errors.webhooks.not_web_address': 'Ce n’est pas une adresse web.',
  'errors.trade.work_changed':
    '{ref} a changé depuis son ouverture à la caisse. Ouvrez-le à nouveau pour encaisser ce qui est dû maintenant',
  'errors.trade.owed_changed':
    'Le montant dû sur {ref} est passé de {before} à {owed} depuis son ouverture à la caisse. Vérifiez si un acompte a été payé entre-temps',
  'errors.trade.work_not_here':
    '{ref} n’est pas encore arrivé sur cet ordinateur. Annulez l’acompte là où il a été encaissé',
  'errors.trade.nothing_owing': 'Rien n’est dû sur {ref}',
  'errors.trade.deposit_more_than_owing': 'L’acompte dépasse ce qui reste dû sur {ref}',
  'errors.trade.deposit_more_than_total':
    'L’acompte dépasse le total de {ref}. Ouvrez {ref} et annulez l’acompte pour le rendre, puis encaissez.',
  'errors.trade.deposit_already_used':
    'L’acompte de {ref} a déjà été compté dans son solde. Annulez plutôt cette vente',
  'errors.trade.deposit_on_its_own':
    'Un acompte s’encaisse seul : terminez cette vente ou mettez-la en attente, puis encaissez l’acompte',
  'errors.trade.deposit_not_found': 'Acompte introuvable',
  'errors.trade.not_in_practice': 'Le mode entraînement n’encaisse pas d’acomptes',
  'errors.trade.deposit_amount_required': 'Saisissez le montant de l’acompte',
  'errors.trade.deposit_in_own_currency': 'Encaissez l’acompte dans la devise de la boutique',
  'errors.trade.deposit_not_with_method':
    'Un acompte est de l’argent reçu : il ne peut pas se payer par carte cadeau, bon d’achat ou à crédit',
  'errors.trade.deposit_paid_in_full': 'Un acompte se paie en totalité au moment où il est pris',
  'errors.trade.deposit_already_voided': 'Cet acompte a déjà été annulé',
  'errors.trade.legacy_deposit_not_voided':
    'Cet acompte date d’avant les acomptes à la caisse. Annulez le travail pour le rendre',
  'errors.trade.not_allowed':
    'L’encaissement de ce travail à la caisse n’est pas activé, ou vous n’y êtes pas autorisé',
  'errors.trade.part_not_offered': 'Ce travail ne peut pas se payer ainsi',
  'errors.trade.unknown_work': 'Ce travail ne peut pas être encaissé à la caisse',
  'errors.trade.take_at_till': 'L’argent pour un travail pas encore remis s’encaisse à la caisse',
  'errors.deliveries.delivery_d_status':
    '{d_status, select, delivered {Cette livraison est arrivée et ne peut plus être modifiée.} failed {Cette livraison a échoué et ne peut plus être modifiée.} other {Cette livraison a été annulée et ne peut plus être modifiée.}}',
  'errors.deliveries.delivery_d_status_cannot_become_status':
    'Une livraison {d_status, select, pending {en attente} out {en route} delivered {livrée} failed {échouée} other {annulée}} ne peut pas être marquée comme {status, select, pending {en attente} out {en route} delivered {livrée} failed {échouée} other {annulée}}.',
  'errors.deliveries.sale_already_going_out_delivery_no': 'Cette vente part déjà avec {delivery_no}.',
  'errors.deliveries.where_going_enter_address': 'Où va-t-elle ? Saisissez l’adresse.',
  'errors.deliveries.who_going': 'À qui va-t-elle ?',
  'errors.deliveries.who_taking_enter_rider': 'Qui l’emporte ? Saisissez le livreur.',
  'errors.deliveries.nothing_goes': 'Rien ne part encore avec cette livraison. Indiquez les quantités.',
  'errors.deliveries.only_left': 'Il ne reste que {quantity} de {name} à livrer.',
  'errors.layby.belongs_to_another_customer': 'La mise de côté {reference} appartient à un autre client.',
  'errors.layby.method_is_automatic':
    'Ce mode représente de l’argent déjà encaissé. Il ne peut pas être proposé à la caisse.',
  'errors.layby.choose_how_money_paid': 'Choisissez comment l’argent est payé.',
  'errors.layby.enter_what_being_paid': 'Saisissez ce qui est payé.',
  'errors.layby.lay_kept_somebody_choose_customer_first':
    'Une mise de côté est gardée pour quelqu’un. Choisissez d’abord le client.',
  'errors.layby.lay_paid_cash_card_transfer':
    'Une mise de côté se paie en espèces, par carte ou par virement.',
  'errors.layby.lay_starts_deposit': 'Une mise de côté commence par un acompte.',
  'errors.layby.pays_off_ring_lay_up_till': 'Cela solde le tout. Terminez la mise de côté à la caisse.',
  'errors.layby.say_why_lay_being_called_off': 'Dites pourquoi la mise de côté est annulée.',
  'errors.layby.whole_price_sell_instead': 'C’est le prix entier. Faites plutôt une vente.',
  'errors.sales.amount_too_large':
    'Ce montant est trop grand. Vérifiez les quantités, les prix et les paiements.',
  'errors.sales.cannot_return_quantity_name_only':
    '{quantity} de {it_name} ne peuvent pas être repris : il n’en reste que {remaining} à reprendre.',
  'errors.sales.cart_empty': 'Le panier est vide.',
  'errors.sales.refund_above_rest': 'C’est plus que ce qu’il reste à rembourser de cette vente.',
  'errors.sales.coupon_been_used_many_times_may': 'Ce code promo a été utilisé autant de fois que permis.',
  'errors.sales.coupon_not_valid_customer_today':
    'Ce code promo n’est pas valable pour ce client aujourd’hui.',
  'errors.sales.coupon_once_per_customer_so_choose':
    'Ce code promo est limité pour chaque client : choisissez d’abord le client.',
  'errors.sales.credit_sales_require_registered_customer': 'Les ventes à crédit demandent un client nommé.',
  'errors.sales.currency_not_currency_shop_takes': '{currency} n’est pas une devise que la boutique accepte.',
  'errors.settings.method_kind_fixed':
    'De l’argent a déjà été encaissé avec ce moyen, son type reste donc tel quel. Ajoutez un nouveau moyen et masquez celui-ci.',
  'errors.sales.enter_how_much_currency_handed_over': 'Saisissez combien de {currency} ont été remis.',
  'errors.sales.enter_value_code':
    '{kind, select, voucher {Saisissez le code du bon d’achat.} other {Saisissez le code de la carte.}}',
  'errors.sales.line_name_err': '{line_name} : {err}',
  'errors.sales.line_name_fraction': '{line_name} : {fraction}',
  'errors.sales.loyalty_not_enabled': 'Les points de fidélité sont désactivés.',
  'errors.sales.money_been_paid_against_lay_call':
    'De l’argent a été payé sur cette mise de côté. Annulez-la plutôt.',
  'errors.sales.not_email_address': 'Ce n’est pas une adresse e-mail.',
  'errors.sales.not_enough_unexpired_stock_p_name':
    'Il n’y a pas assez de stock non périmé de {p_name} : {picked} disponibles.',
  'errors.sales.not_phone_number_whatsapp_reach': 'WhatsApp ne peut pas joindre ce numéro de téléphone.',
  'errors.sales.held_sale_gone':
    'Cette vente a été encaissée, modifiée ou supprimée ailleurs entre-temps. Continuer créera une nouvelle vente.',
  'errors.sales.nothing_hold': 'Il n’y a rien à mettre en attente.',
  'errors.sales.only_cash_taken_another_currency': 'Seules les espèces sont acceptées dans une autre devise.',
  'errors.sales.open_your_shift_before_making_sales': 'Ouvrez votre session avant de vendre.',
  'errors.sales.overpayment_only_allowed_cash_payments': 'Seules les espèces peuvent dépasser ce qui est dû.',
  'errors.sales.p_name_not_available_sale': '{p_name} n’est pas disponible à la vente.',
  'errors.sales.please_select_customer_sale': 'Choisissez un client pour cette vente.',
  'errors.sales.reason_required_void_sale': 'Donnez un motif pour annuler la vente.',
  'errors.sales.sale_already_voided': 'Cette vente a déjà été annulée.',
  'errors.sales.sale_not_paid_card_so_cannot':
    'Cette vente n’a pas été payée avec cette carte et ne peut donc pas y être remboursée.',
  'errors.sales.sale_refunds_cannot_voided_use_return':
    'Une vente avec des remboursements ne peut pas être annulée. Faites un retour.',
  'errors.sales.sale_would_exceed_customer_name_s':
    'Cette vente dépasserait le plafond de crédit de {customer_name}. Encore disponible : {free}.',
  'errors.sales.say_why_line_name_being_given': 'Dites pourquoi {line_name} est offert.',
  'errors.sales.select_customer_redeem_points': 'Choisissez un client pour utiliser des points.',
  'errors.sales.select_least_one_item_return': 'Choisissez au moins un article à reprendre.',
  'errors.sales.selected_payment_method_not_available': 'Le mode de paiement choisi n’est pas disponible.',
  'errors.sales.below_list_price': 'C’est moins que le prix habituel : un superviseur doit l’approuver.',
  'errors.sales.user_not_allowed_approve_action': 'Cette personne n’est pas autorisée à approuver cela.',
  'errors.sales.value_not_set_up_yet_switch':
    '{channel, select, email {L’e-mail} sms {Le SMS} other {WhatsApp}} n’est pas encore configuré. Activez-le dans Paramètres › Notifications.',
  'errors.sales.void_work_cleared':
    'Le travail encaissé par cette vente a été effacé et plus rien ne peut porter son acompte. Faites un retour.',
  'errors.sales.voided_sales_cannot_refunded': 'Une vente annulée ne peut pas être remboursée.',
  'errors.sales.what_needs_supervisors_approval':
    '{action, select, voiding_a_sale {Annuler une vente demande l’approbation d’un superviseur.} voiding_a_deposit {Annuler un acompte demande l’approbation d’un superviseur.} voiding_a_payment {Annuler un paiement demande l’approbation d’un superviseur.} refunds {Un remboursement demande l’approbation d’un superviseur.} other {Approbation d’un superviseur nécessaire : {what}.}}',
  'errors.sales.cancelling_needs_approval': 'L’annulation demande l’approbation d’un responsable.',
  'errors.sales.what_requires_manager_authorization':
    '{action, select, applying_discounts {Faire une remise demande l’approbation d’un responsable.} changing_item_prices {Changer un prix demande l’approbation d’un responsable.} selling_on_credit {Vendre à crédit demande l’approbation d’un responsable.} other {Approbation d’un responsable nécessaire : {what}.}}',
  'errors.sale_line.quantity_not_positive': 'La quantité doit être supérieure à zéro',
  'errors.sale_line.negative_price': 'Le prix ne peut pas être négatif',
  'errors.sale_line.below_minimum_price': 'Le prix est inférieur au prix minimal autorisé',
  'errors.sale_line.whole_units':
    'Ce produit se vend par unités entières : {quantity} n’est pas une quantité possible',
  'errors.sale_line.whole_units_of':
    'Ce produit se vend par unités entières ({unit}) : {quantity} n’est pas une quantité possible',
  'errors.receipt.margin_too_wide':
    'Les marges du papier {paper} peuvent faire au plus {max} mm de chaque côté.',
  'errors.receipt.no_room':
    'Ces marges de côté laissent moins de {min} mm pour imprimer sur le papier {paper}. Réduisez-les.',
  'errors.assets.sign_in_image_too_small':
    'Cette image est trop petite pour un écran. Utilisez-en une d’au moins {width} pixels de large.',
  'errors.assets.image_larger_than_2_mb_use': 'L’image dépasse 2 Mo. Utilisez-en une plus petite.',
  'errors.assets.choose_png_jpg_gif_webp_bmp': 'Choisissez une image PNG, JPG, GIF, WebP ou BMP.',
  'errors.assets.display_media_size': 'Ce fichier est trop volumineux. Il peut faire au plus {mb} Mo.',
  'errors.assets.display_media_type': 'Ce type de fichier ne peut pas être montré sur l’afficheur.',
  'errors.assets.file_could_no_longer_found': 'Ce fichier est devenu introuvable.',
  'errors.assets.not_file': 'Ce n’est pas un fichier.',
  'errors.receipt.admin_only': 'Seule une personne qui peut régler les reçus peut changer cela.',
  'errors.labels.barcode_needs_module_width':
    'Le code-barres a besoin d’une largeur de barre supérieure à zéro.',
  'errors.labels.give_layout_name_you_will_recognise':
    'Donnez à la mise en page un nom que vous reconnaîtrez.',
  'errors.labels.label_large_poster': 'Une étiquette aussi grande est une affiche. Utilisez au plus 300 mm.',
  'errors.labels.label_needs_width_height_millimetres':
    'Une étiquette a besoin d’une largeur et d’une hauteur en millimètres.',
  'errors.labels.too_many':
    'Cela fait {count, number} étiquettes. Imprimez-en au plus {most, number} à la fois.',
  'errors.printing.choose_printer_still_exists':
    'Cette imprimante n’est plus configurée. Choisissez-en une autre.',
  'errors.printing.print_job_no_longer_log': 'Cette impression n’est plus dans le journal.',
  'errors.printing.printer_name_already_listed_printout': '{printer_name} figure déjà pour ce document.',
  'errors.printing.route_no_longer_exists': 'Cette affectation d’impression n’existe plus.',
  'errors.print_problem.could_not_print': 'Impression impossible : {reason}',
  'errors.print_problem.printing_failed': 'L’impression a échoué',
  'errors.print_problem.not_accepted': 'L’imprimante n’a pas accepté l’impression',
  'errors.print_problem.no_cups': 'L’impression n’est pas disponible ici : CUPS n’est pas installé',
  'errors.print_problem.windows_refused': 'Windows n’a pas accepté l’impression ({call})',
  'errors.print_problem.windows_no_list': 'Windows n’a pas donné la liste de ses imprimantes',
  'errors.print_problem.windows_no_printer': 'Windows n’a pas d’imprimante nommée {printer}',
  'errors.print_problem.paper_too_narrow': 'Le papier de {printer} est trop étroit pour cette impression',
  'errors.print_problem.no_default_printer': 'Cet ordinateur n’a pas d’imprimante par défaut',
  'errors.print_problem.too_long': 'Le document est trop long pour un rouleau',
  'errors.print_problem.empty': 'La page imprimée est sortie vide',
  'errors.print_problem.no_labels': 'Il n’y avait aucune étiquette à imprimer',
  'errors.print_problem.sent': 'Envoyé à l’imprimante',
  'errors.print_problem.not_for_labels':
    '{printer} est configurée pour un autre type d’impression ({kind}). Pour y imprimer des étiquettes, faites-en une imprimante d’étiquettes dans Paramètres › Imprimantes.',
  'errors.print_problem.not_for_sheets':
    '{printer} est une imprimante de reçus en réseau ; ce document est mis en page pour {paper}. Choisissez une imprimante à feuilles, ou imprimez-le sur le rouleau.',
  'errors.print_problem.label_rolls_only':
    '{printer} imprime des rouleaux d’étiquettes ; ce document est mis en page pour {paper}. Choisissez une imprimante à feuilles.',
  'errors.print_problem.sheets_over_network':
    'Les imprimantes A4 ne peuvent pas être jointes directement par le réseau. Installez celle-ci sur l’ordinateur, puis choisissez-la avec « Installée sur cet ordinateur ».',
  'errors.print_problem.a_sheet': 'une feuille',
  'errors.print_problem.only_previews': '{printer} n’affiche que des aperçus : rien ne peut lui être envoyé.',
  'errors.print_problem.no_drawer':
    '{printer} n’est pas une imprimante de reçus : elle n’a donc pas de tiroir-caisse.',
  'errors.print_problem.no_receipt_printer':
    'Il n’y a aucune imprimante de reçus à tester. Ajoutez-en d’abord une.',
  'errors.print_problem.system_printer': 'Système : {printer}',
  'errors.print_problem.none_assigned': 'Aucune imprimante affectée',
  'errors.print_problem.printer_gone': 'L’imprimante prévue pour cette impression n’existe plus.',
  'errors.print_problem.switched_off': '{printer} est désactivée dans son profil d’imprimante.',
  'errors.print_problem.printer_off': '{printer} est désactivée dans son profil d’imprimante',
  'errors.print_problem.no_route':
    'Aucune imprimante n’est affectée à ce type d’impression : {job}. Choisissez-en une dans Paramètres, Affectation d’impression.',
  'errors.print_problem.no_printer_for':
    '{jobs} : aucune imprimante n’est affectée. Rien ne s’imprimera tant que vous n’en aurez pas ajouté une.',
  'errors.print_problem.all_switched_off':
    'Toutes les imprimantes affectées à l’impression des {jobs} sont désactivées.',
  'errors.print_problem.no_address': '{printer} n’a pas d’adresse et ne peut donc pas être jointe.',
  'errors.print_problem.no_items':
    'Rien dans ce document ne fait partie des catégories de {printer} ({categories}).',
  'errors.print_problem.reachable': '{printer} a répondu et est prête.',
  'errors.print_problem.refused':
    '{printer} est sur le réseau mais a refusé la connexion. Vérifiez le numéro de port ; la plupart des imprimantes de reçus utilisent le 9100.',
  'errors.print_problem.timeout':
    '{printer} n’a pas répondu à temps. Vérifiez que l’imprimante est allumée et que rien entre elle et la caisse ne bloque le port 9100.',
  'errors.print_problem.unconfirmed':
    '{printer} n’a pas confirmé à temps avoir terminé. Le papier est peut-être sorti quand même : regardez avant de réimprimer.',
  'errors.print_problem.away':
    '{printer} est éteinte ou débranchée. Elle imprimera ceci d’elle-même à son retour : regardez avant de réimprimer.',
  'errors.print_problem.out_of_paper':
    '{printer} n’a plus de papier. Elle imprimera peut-être ceci d’elle-même avec un nouveau rouleau : regardez avant de réimprimer.',
  'errors.print_problem.unreachable':
    'Aucune réponse de {printer}. Vérifiez l’adresse, et si l’imprimante n’en a pas reçu une autre.',
  'errors.print_problem.unreachable_because':
    '{printer} est injoignable ({reason}). Vérifiez l’adresse et que l’imprimante est sur le même réseau.',
  'errors.print_problem.invalid_address':
    '« {printer} » n’est pas une adresse d’imprimante. Utilisez l’adresse IP de l’imprimante, par exemple 192.168.1.50:9100.',
  'errors.print_problem.not_networked':
    'Cette imprimante n’est pas une imprimante réseau : il n’y a pas d’adresse à tester.',
  'errors.print_problem.this_printer': 'cette imprimante',
  'errors.print_problem.job.receipt': 'reçu',
  'errors.print_problem.jobs.receipt': 'reçus',
  'errors.print_problem.first_jobs.receipt': 'Reçus',
  'errors.print_problem.job.kitchen': 'bon de cuisine',
  'errors.print_problem.jobs.kitchen': 'bons de cuisine',
  'errors.print_problem.first_jobs.kitchen': 'Bons de cuisine',
  'errors.print_problem.job.laundry': 'ticket de pressing',
  'errors.print_problem.jobs.laundry': 'tickets de pressing',
  'errors.print_problem.first_jobs.laundry': 'Tickets de pressing',
  'errors.print_problem.job.job_card': 'fiche de réparation',
  'errors.print_problem.jobs.job_card': 'fiches de réparation',
  'errors.print_problem.first_jobs.job_card': 'Fiches de réparation',
  'errors.print_problem.job.label': 'étiquette',
  'errors.print_problem.jobs.label': 'étiquettes',
  'errors.print_problem.first_jobs.label': 'Étiquettes',
  'errors.print_problem.job.report': 'rapport',
  'errors.print_problem.jobs.report': 'rapports',
  'errors.print_problem.first_jobs.report': 'Rapports',
  'errors.stored.backup_not_read': 'Impossible de lire le fichier',
  'errors.stored.backup_gone': 'Ce fichier de sauvegarde n’existe plus',
  'errors.stored.backup_damaged': 'La sauvegarde est endommagée ({problem})',
  'errors.stored.backup_foreign': 'Ce fichier est endommagé, ou n’est pas une sauvegarde de Zorvaline.',
  'errors.stored.backup_newer':
    'La sauvegarde provient d’une version plus récente. Mettez d’abord Zorvaline à jour sur cet ordinateur.',
  'errors.stored.backup_valid': 'Sauvegarde valide · version {version} du schéma · ventes : {sales}',
  'errors.stored.backup_doubtful': 'Ces enregistrements peuvent manquer ou ne plus être à jour : {records}',
  'errors.stored.offline': 'Impossible de joindre le serveur. Vérifiez votre connexion internet.',
  'errors.stored.timeout': 'Le serveur n’a pas répondu à temps',
  'errors.stored.server_returned': 'Réponse du serveur : {status_code}',
  'errors.stored.server_answered': 'Le serveur a répondu {status_code}',
  'errors.stored.other_end_answered': 'Le destinataire a répondu {status_code}',
  'errors.stored.signing_secret_unreadable':
    'Son secret de signature est illisible sur cet ordinateur. Retirez le webhook, puis ajoutez-le de nouveau.',
  'errors.stored.server_not_reached': 'Impossible de joindre le serveur.',
  'errors.stored.no_connection_to': 'Pas de connexion à {server} : {problem}',
  'errors.stored.no_such_server': 'Aucun serveur ne porte ce nom.',
  'errors.stored.no_connections_taken': 'Il n’accepte aucune connexion sur ce port.',
  'errors.stored.answered_in': 'Réponse en {duration} ms.',
  'errors.stored.email_off':
    'L’e-mail n’est pas activé. Configurez le serveur de messagerie dans Paramètres, Notifications.',
  'errors.stored.sms_off':
    'Les SMS ne sont pas activés. Configurez la passerelle dans Paramètres, Notifications.',
  'errors.stored.whatsapp_off':
    'WhatsApp n’est pas activé. Configurez l’adresse dans Paramètres, Notifications.',
  'errors.stored.push_needs_cloud':
    'Les notifications push ont besoin d’une connexion au service cloud Zorvaline.',
  'errors.stored.mail_addresses_needed':
    'Il faut l’adresse du serveur de messagerie et l’adresse d’expédition.',
  'errors.stored.no_secret': 'Aucun mot de passe ni jeton n’est encore enregistré pour ce canal.',
  'errors.stored.secret_not_kept':
    'Cet appareil ne peut pas garder le mot de passe en sécurité ; il ne peut donc pas envoyer de notifications.',
  'errors.stored.secret_not_read':
    'Le mot de passe ou le jeton enregistré est illisible sur cet ordinateur. Saisissez-le de nouveau dans Paramètres, Notifications.',
  'errors.stored.draft_deleted': '{name} a été supprimé depuis la rédaction de ce brouillon.',
  'errors.stored.draft_switched_off': '{name} a été désactivé depuis la rédaction de ce brouillon.',
  'errors.stored.draft_over': 'Le dernier jour de cette promotion est passé.',
  'errors.stored.draft_repriced': 'Le prix de {name} a changé depuis la rédaction de ce brouillon.',
  'errors.stored.draft_recoded': 'Le code ou le nom de {name} a changé depuis la rédaction de ce brouillon.',
  'errors.stored.draft_ordered': '{name} a été commandé depuis la rédaction de ce brouillon.',
  'errors.stored.draft_reminded': '{name} a reçu un rappel depuis la rédaction de ce brouillon.',
  'errors.stored.draft_not_needed': 'Il n’est plus nécessaire de commander {name}.',
  'errors.stored.draft_moved':
    'Le stock de {name} a changé depuis la rédaction de ce brouillon ({before} alors, {now} maintenant).',
  'errors.stored.draft_settled': 'Le client ne doit plus rien.',
  'errors.stored.waiting_for_connection': 'En attente d’une connexion',
  'errors.stored.interrupted':
    'Interrompu pendant l’envoi. Pas de nouvel essai automatique, car le message est peut-être déjà arrivé.',
  'errors.stored.sending_limit': 'La limite d’envoi est atteinte',
  'errors.stored.mail_not_encrypted':
    'Le serveur de messagerie ne propose pas de chiffrement ; le mot de passe n’a donc pas été envoyé. Essayez le port 465 ou 587, ou demandez à votre fournisseur.',
  'errors.stored.mail_refused': 'Le serveur de messagerie a refusé le message : {problem}',
  'errors.stored.mail_hung_up': 'Le serveur de messagerie a coupé la connexion',
  'errors.stored.mail_timeout': 'Le serveur de messagerie n’a pas répondu à temps',
  'errors.stored.not_a_mail_server': 'Le serveur ne répond pas comme un serveur de messagerie.',
  'errors.stored.push_not_delivered': 'Le service de notifications n’a pas pu la remettre.',
  'errors.stored.push_device_gone': 'Le service de notifications ne connaît plus cet appareil.',
  'errors.stored.test_sent': 'Message de test envoyé à {recipient}.',
  'errors.stored.test_not_sent':
    'Impossible d’envoyer le message de test. Vérifiez les réglages de ce canal.',
  'errors.stored.online_copies_not_listed': 'Impossible d’obtenir la liste des copies en ligne.',
  'errors.stored.online_copy_not_sent': 'Impossible d’envoyer la copie.',
  'errors.stored.sync_unreadable':
    'La réponse du serveur n’a pas pu être lue. Vérifiez l’adresse du serveur.',
  'errors.stored.sync_rejected': 'Refusé par le serveur',
  'errors.stored.sync_waits_for_record': 'En attente d’un élément lié',
  'errors.stored.sync_conflict': 'Changement en conflit sur le serveur',
  'errors.stored.code_no_number': 'Il n’y a pas de numéro de reçu à coder',
  'errors.stored.code_nothing_typed':
    'Saisissez ce que le code doit contenir, ou choisissez le numéro du reçu',
  'errors.stored.code_too_much': 'C’est trop pour un code QR lisible par un téléphone',
  'errors.stored.code_cannot_carry': '{kind} ne peut pas contenir « {character} »',
  'errors.stored.code_try_qr': '{problem}. Un code QR le peut.',
  'errors.stored.code_too_long':
    'C’est trop long pour un code-barres sur du papier {paper}. Raccourcissez-le ou utilisez un code QR.',
  'errors.stored.import_no_product': 'Aucun produit ne correspond à ce code ou à ce nom',
  'errors.stored.import_no_name': 'Ni code ni nom indiqué',
  'errors.stored.import_no_variant':
    'Ce produit existe en plusieurs variantes. Indiquez le code de celle que vous voulez',
  'errors.stored.import_no_cost': 'Le coût n’a pas pu être lu',
  'errors.stored.import_no_quantity': 'La quantité doit être supérieure à zéro',
  'errors.stored.not_saved_here': 'Ce fichier n’a pas été enregistré d’ici.',
  'errors.stored.saved_file_gone': 'Ce fichier n’est plus là où il a été enregistré.',
  'errors.stored.no_program': 'Aucun programme de cet ordinateur n’ouvre ce fichier.',
  'errors.stored.store_connected_over': 'Connecté par {tls}. Produits sur le site : {products}.',
  'errors.stored.store_connected': 'Connecté. Produits sur le site : {products}.',
  'errors.stored.store_other_currency':
    'Connecté, mais le site compte en {currency} et la caisse en {own}. Les commandes ne pourront être importées que lorsque les devises seront les mêmes.',
  'errors.stored.store_synced': 'Synchronisation des changements terminée',
  'errors.stored.store_synced_fully': 'Synchronisation complète terminée',
  'errors.stored.store_order_imported': 'Commande n° {number} importée comme vente {receipt}',
  'errors.stored.store_product_updated': '« {name} » mis à jour sur le site',
  'errors.stored.store_product_created': '« {name} » créé sur le site',
  'errors.stored.store_no_answer': 'Le site n’a rien répondu à ce sujet',
  'errors.stored.store_slow': 'Le site a mis trop de temps à répondre',
  'errors.stored.store_not_reached': 'Impossible de joindre le site : {problem}',
  'errors.stored.store_order_unknown_goods':
    'Commande n° {number} : « {name} » n’est pas dans la caisse, aucun stock n’a donc été retiré',
  'errors.stored.store_order_serial':
    'Commande n° {number} : « {name} » se vend par numéro de série ; choisissez sur la page du produit l’unité envoyée',
  'errors.stored.store_order_credit_used':
    'Commande n° {number} : {credit} sont payés par l’avoir du client. N’encaissez que {rest}',
  'errors.stored.store_order_not_enough':
    'Commande n° {number} : il ne reste pas assez de « {name} ». Faites-en venir, ou prévenez le client',
  'errors.stored.store_order_no_variant':
    'Commande n° {number} : « {name} » a été commandé sans variante. Après l’envoi, comptez ses variantes et saisissez 0 sur la ligne sans variante',
  'errors.stored.store_order_prescription':
    'Commande n° {number} : « {name} » ne se vend que sur ordonnance ; vérifiez l’ordonnance avant l’envoi',
  'errors.stored.store_order_half_returned':
    'Commande n° {number} sur le site : {status}. Une partie seulement a été retournée ici. Enregistrez le retour du reste sur la vente {receipt}.',
  'errors.stored.store_order_paid_here':
    'Commande n° {number} sur le site : {status}. Mais de l’argent a été encaissé ici. Enregistrez le retour sur la vente {receipt}.',
  'errors.stored.store_order_unpaid':
    'La commande n° {number} a été payée, mais il en reste {amount} à payer ici. Enregistrez ce paiement sur la vente {receipt}, sauf si c’est déjà fait.',
  'errors.stored.store_order_rung_up':
    'La commande n° {number} n’a pas été importée : elle a été retirée et payée en magasin avant la connexion du site. Si elle ne figure pas parmi vos ventes, enregistrez-la en caisse.',
  'errors.stored.store_order_trashed':
    'La commande n° {number} est dans la corbeille du site, alors qu’elle a été payée ou envoyée. Si elle est annulée, enregistrez le retour sur la vente {receipt}.',
  'errors.stored.store_order_restored':
    'La commande n° {number} est maintenue sur le site, mais sa vente {receipt} a été annulée. Si les articles partent, vendez-les de nouveau ici.',
  'errors.stored.store_order_restored_returned':
    'La commande n° {number} est maintenue sur le site, mais sa vente {receipt} a été retournée. Si les articles partent, vendez-les de nouveau ici.',
  'errors.stored.store_order_part_refunded':
    '{amount} de la commande n° {number} ont été remboursés sur le site. Enregistrez-le sur la vente {receipt} : les articles revenus, ou seulement l’argent.',
  'errors.stored.store_order_paid_back': 'Remboursé sur le site',
  'errors.stored.store_order_goods_returned':
    '{amount} de la commande n° {number} ont été remboursés sur le site pour {names}. Le retour {return_no} remet cela en stock ; si rien ne revient, corrigez le stock.',
  'errors.stored.store_order_goods_returned_free':
    '{names} de la commande n° {number} : retour noté sur le site, sans remboursement. Le retour {return_no} remet cela en stock ; si rien ne revient, corrigez le stock.',
  'errors.stored.store_order_counted':
    'Un inventaire avait trouvé plus de « {name} » que prévu. Si les articles de la commande n° {number} en faisaient partie, ils sont maintenant comptés deux fois : corrigez le stock.',
  'errors.stored.store_order_rest_kept':
    'La commande n° {number} a été remboursée sur le site, mais {amount}, par exemple pour la livraison, n’ont pas été remboursés ici. Si le client les a aussi reçus, enregistrez-le sur la vente {receipt}.',
  'errors.stored.store_order_sent_twice':
    'Le site a renvoyé l’argent de toute la commande n° {number}, mais {amount} avaient déjà été remboursés ici sur la vente {receipt}. Le client les a reçus deux fois et vous les doit.',
  'errors.stored.store_order_refund_recorded':
    '{amount} de la commande n° {number} ont été remboursés sur le site et enregistrés comme retour {return_no}',
  'errors.stored.store_order_edited':
    'La commande n° {number} a été modifiée sur le site et s’élève maintenant à {total}. Sa vente {receipt} reste à {before} ; enregistrez la différence ici.',
  'errors.stored.store_order_exchanged':
    'La commande n° {number} contient maintenant d’autres articles sur le site. Sa vente {receipt} reste inchangée ; échangez-les ici aussi, sinon le stock sera faux.',
  'errors.stored.store_order_changed': 'La commande n° {number} a été modifiée sur le site',
  'errors.stored.store_order_booked_anew':
    'La commande n° {number} a été modifiée sur le site. La vente {receipt} la reprend telle qu’elle est maintenant, à la place de {before}, et le stock suit.',
  'errors.stored.store_order_rest_owed':
    'Il en reste {amount} à payer. Enregistrez-y le paiement quand vous l’aurez reçu.',
  'errors.stored.store_order_overpaid':
    '{amount} de plus que son prix actuel ont été payés. Une fois le client remboursé, enregistrez-y un retour de « To be paid back ».',
  'errors.stored.store_order_repack':
    'La liste de préparation {list} indique ce qu’il faut emballer maintenant. Vérifiez le colis avant son départ.',
  'errors.stored.store_order_undone': 'Commande n° {number} sur le site : {status}',
  'errors.stored.store_order_voided':
    'Commande n° {number} sur le site : {status}. Sa vente a été annulée et le stock remis',
  'errors.stored.store_order_was_sent':
    'Elle avait déjà été expédiée. Si rien ne revient, corrigez le stock.',
  'errors.stored.store_order_twice':
    'La commande n° {number} a été enregistrée sur deux ordinateurs ; sa seconde vente {receipt} a été annulée et le stock remis',
  'errors.stored.store_order_twice_returned':
    'La commande n° {number} a été enregistrée sur deux ordinateurs, et des articles ont été retournés sur les deux. Enregistrez le retour du reste sur la vente {receipt}.',
  'errors.stored.store_restored':
    'Le site a été restauré à partir d’une sauvegarde. Ses produits reprennent les prix et le stock qu’ils ont ici',
  'errors.stored.store_record_unreadable':
    'Le site ne parvient pas à lire l’un de ses propres enregistrements ({list}, après l’ID {before}) : il est laissé de côté. Ouvrez-le et enregistrez-le sur le site, ou demandez à son hébergeur',
  'errors.stored.store_category_refused':
    'Le site web a refusé la catégorie « {name} » ; ses produits sont envoyés sans elle',
  'errors.stored.store_product_missing':
    '« {name} » n’est plus sur le site ; il y sera proposé de nouveau à la prochaine synchronisation complète',
  'errors.stored.store_product_deleted':
    '« {name} » a été supprimé sur le site et le reste. Pour l’y vendre à nouveau, ajoutez-le sur le site',
  'errors.stored.store_product_simple':
    '« {name} » a des variantes ici, mais c’est un produit simple sur le site ; ses variantes n’ont pas été envoyées',
  'errors.stored.store_variations_unlike':
    '« {name} » existe ici en {here} et sur le site en {there}. Donnez le même nom des deux côtés à ce qui est identique et ajoutez ce qui manque ici : d’ici là, le stock de ses variantes n’est pas transmis',
  'errors.stored.store_sizes_unclear':
    '« {name} » se vend par tailles sur le site, et plusieurs produits portent ce nom ici. Nommez chacun d’après sa taille, par exemple « {example} » : d’ici là, aucun côté ne les reçoit de l’autre et leur stock n’est pas transmis',
  'errors.stored.store_variation_unclear':
    '« {name} » : la variante « {variant} » n’a pas été envoyée, car le site le vend par {attributes}. Donnez-lui un nom comme « {example} »',
  'errors.stored.store_product_counted_by_size':
    '« {name} » était compté ici dans son ensemble ({quantity}). Ses variantes commencent avec les quantités du site ; vérifiez-les.',
  'errors.stored.store_product_counted_whole':
    'Le site compte « {name} » dans son ensemble. Son stock n’est pas suivi ici tant que vous n’activez pas le suivi et ne comptez pas chaque variante.',
  'errors.stored.store_variation_deleted':
    'La variante « {variant} » de « {name} » a été supprimée sur le site et le reste. Pour l’y vendre à nouveau, ajoutez-la sur le site',
  'errors.stored.store_description_kept':
    'La description de « {name} » sur le site contient une mise en forme ou des images ; le texte saisi ici ne l’a donc pas remplacée. Modifiez-la sur le site',
  'errors.stored.store_product_taxed_apart':
    '« {name} » est taxé à {here} % ici et à {there} % sur le site. Corrigez le côté qui est faux',
  'errors.stored.store_product_packs':
    '« {name} » est géré ici au poids ou au volume et vendu en paquets sur le site. Les commandes déduisent ici le contenu des paquets ; leur nombre est compté sur le site.',
  'errors.stored.store_product_taken': '« {name} » créé à partir du site',
  'errors.stored.store_product_unpriced':
    '« {name} » créé à partir du site ; il ne se vend pas tant qu’il n’a pas de prix',
  'errors.stored.store_product_conflict':
    '« {name} » a changé des deux côtés ({fields}) ; une décision est attendue',
  'errors.stored.store_built_anew':
    'Le site a été refait depuis la dernière connexion ; ses produits sont associés à nouveau',
  'errors.purchasing.warehouse_required': 'Choisissez l’entrepôt où cette commande est livrée.',
  'errors.purchasing.unit_cost_cannot_negative': 'Un coût unitaire ne peut pas être négatif.',
  'errors.purchasing.amount_too_large':
    'Cela dépasse ce qui peut être enregistré. Vérifiez les quantités et les coûts.',
  'errors.purchasing.only_draft_purchase_orders_edited':
    'Seule une commande fournisseur en brouillon peut être modifiée.',
  'errors.purchasing.po_status_order_cannot_approved':
    '{po_status, select, missing {Cette commande a été supprimée et ne peut donc pas être approuvée.} approved {Cette commande est déjà approuvée.} ordered {Cette commande a déjà été passée.} partially_received {De la marchandise de cette commande est déjà arrivée.} received {Cette commande a déjà été reçue.} other {Cette commande a été annulée et ne peut donc pas être approuvée.}}',
  'errors.purchasing.cannot_change_status_from_po_status':
    'Cette commande est {po_status, select, draft {en brouillon} approved {approuvée} ordered {commandée} partially_received {reçue en partie} received {reçue} other {annulée}} et ne peut donc pas être marquée comme {status, select, draft {brouillon} approved {approuvée} ordered {commandée} partially_received {reçue en partie} received {reçue} other {annulée}}.',
  'errors.purchasing.use_goods_receiving_mark_items_received':
    'Utilisez « Réceptionner la marchandise » pour noter ce qui est arrivé.',
  'errors.purchasing.order_from_different_supplier': 'Cette commande a été passée à un autre fournisseur.',
  'errors.purchasing.enter_received_quantities': 'Saisissez les quantités arrivées.',
  'errors.purchasing.purchase_order_po_status_cannot_receive':
    'Cette commande est {po_status, select, draft {encore en brouillon} received {déjà reçue en totalité} other {annulée}} : aucune marchandise ne peut donc y être réceptionnée.',
  'errors.purchasing.received_on_future': 'La date de réception ne peut pas être dans le futur.',
  'errors.purchasing.cannot_receive_quantity_name_only':
    'Impossible de réceptionner {quantity} de {it_name} : seulement {remaining} encore attendus. Saisissez le reste dans une nouvelle commande.',
  'errors.purchasing.batch_number_required_name': 'Saisissez le numéro de lot de {it_name}.',
  'errors.purchasing.expiry_date_required_name': 'Saisissez la date de péremption de {it_name}.',
  'errors.purchasing.say_why_goods_going_back': 'Dites pourquoi la marchandise repart.',
  'errors.purchasing.enter_what_going_back': 'Saisissez les quantités qui repartent.',
  'errors.purchasing.say_why_prices_change': 'Indiquez l’avoir ou la facture, ou pourquoi le prix change.',
  'errors.purchasing.enter_right_price': 'Saisissez le bon prix d’au moins un article.',
  'errors.purchasing.product_name_not_po_number': '{product_name} n’est pas sur {po_number}.',
  'errors.purchasing.only_returnable_product_name_arrived_po':
    'Seulement {returnable} de {product_name} peuvent encore repartir sur {po_number}.',
  'errors.purchasing.choose_least_one_thing_order': 'Choisissez au moins un article à commander.',
  'errors.purchasing.choose_supplier_p_name_never_been': 'Choisissez un fournisseur pour {p_name}.',
  'errors.suppliers.supplier_name_required': 'Un fournisseur a besoin d’un nom.',
  'errors.suppliers.supplier_still_owed_money_cannot_deleted':
    'De l’argent est encore dû à ce fournisseur, il ne peut donc pas être supprimé.',
  'errors.suppliers.refund_above_credit': '{name} ne vous doit que {credit}.',
  'errors.suppliers.drawer_counted':
    'Le tiroir qui a payé a été compté depuis. Demandez à un responsable ou à un comptable d’annuler le paiement.',
  'errors.suppliers.cancel_cheque_instead': 'Annulez plutôt le chèque, sur la page Chèques.',
  'errors.suppliers.withholding_percentage_below_100':
    'Le taux de retenue doit être d’au moins 0 % et inférieur à 100 %.',
  'errors.expenses.date_required': 'Choisissez la date.',
  'errors.expenses.open_shift_pay_expense_from_cash':
    'Ouvrez une session pour payer une dépense avec le tiroir-caisse.',
  'errors.finance.asset_already_been_disposed': 'Ce bien est déjà sorti.',
  'errors.finance.asset_disposed_before_bought': 'Un bien ne peut pas sortir avant le jour de son achat.',
  'errors.finance.asset_cost_something': 'Saisissez ce qu’a coûté le bien.',
  'errors.finance.choose_month': 'Choisissez le mois.',
  'errors.finance.enter_how_much_went_bank': 'Saisissez combien est allé à la banque.',
  'errors.finance.money_go_from_one_account_another': 'L’argent doit aller d’un compte à un autre.',
  'errors.finance.name_asset': 'Donnez un nom au bien.',
  'errors.finance.say_how_many_months_will_last': 'Dites combien de mois il durera.',
  'errors.finance.some_those_lines_not_account': 'Certaines de ces lignes ne sont pas de ce compte.',
  'errors.finance.some_those_lines_were_reconciled_already':
    'Certaines de ces lignes étaient déjà rapprochées.',
  'errors.finance.ticked_lines_come_cleared_which':
    'Les lignes cochées font {cleared}, soit {difference} d’écart avec le relevé.',
  'errors.finance.what_worth_end_less_than_cost': 'La valeur à la fin doit être inférieure au coût.',
  'errors.requisitions.only_submitted_requisition_decided': 'Seule une demande envoyée peut être décidée.',
  'errors.requisitions.requisition_approved_somebody_other_than':
    'Une demande de dépense est approuvée par quelqu’un d’autre que son auteur.',
  'errors.expenses.amount_too_large': 'Ce montant est trop grand. Vérifiez les quantités et les prix.',
  'errors.expenses.c_name_been_used_so_archive':
    '{c_name} a déjà servi : cette catégorie peut être archivée mais pas supprimée.',
  'errors.expenses.lines_add_up_linetotal_which_not':
    'Les lignes font {lineTotal}, et non le montant de {amount}.',
  'errors.expenses.there_already_category_called_input_name':
    'Il y a déjà une catégorie appelée {input_name}.',
  'errors.finance.budget_cannot_negative': 'Un budget ne peut pas être négatif.',
  'errors.finance.budget_month_like_2026_09': 'Un budget est pour un mois, comme 2026-09.',
  'errors.requisitions.before_status_requisition_cannot':
    'Cette demande est {before_status, select, draft {en brouillon} submitted {en attente d’approbation} approved {approuvée} spent {dépensée} rejected {refusée} other {retirée}} et ne peut donc pas être {to, select, submitted {envoyée pour approbation} other {retirée}}.',
  'errors.requisitions.before_status_requisition_cannot_spent':
    'Cette demande est {before_status, select, draft {en brouillon} submitted {en attente d’approbation} approved {approuvée} spent {dépensée} rejected {refusée} other {retirée}} et ne peut donc pas être dépensée.',
  'errors.requisitions.before_status_requisition_no_longer':
    'Cette demande est {before_status, select, draft {en brouillon} submitted {en attente d’approbation} approved {approuvée} spent {dépensée} rejected {refusée} other {retirée}} et ne peut donc plus être modifiée.',
  'errors.requisitions.each_line_needs_quantity_greater_than':
    'Chaque ligne a besoin d’une quantité supérieure à zéro.',
  'errors.requisitions.line_cannot_negative_amount': 'Une ligne ne peut pas avoir un montant négatif.',
  'errors.requisitions.only_approved_requisition_spent_against':
    'Seule une demande approuvée peut être dépensée.',
  'errors.requisitions.only_person_who_raised_requisition': 'Seul l’auteur d’une demande peut la retirer.',
  'errors.requisitions.only_person_who_raised_requisition_change':
    'Seul l’auteur d’une demande peut la modifier.',
  'errors.requisitions.only_person_who_raised_requisition_send':
    'Seul l’auteur d’une demande peut l’envoyer.',
  'errors.requisitions.requisition_more_than_nothing': 'Le total d’une demande doit être supérieur à zéro.',
  'errors.requisitions.requisition_needs_least_one_thing_being': 'Ajoutez au moins un article à la demande.',
  'errors.requisitions.say_what_money': 'Dites à quoi sert l’argent.',
  'errors.cheques.amount_required': 'Saisissez le montant du chèque.',
  'errors.cheques.approver_not_allowed': 'Cette personne ne peut pas approuver l’annulation d’un chèque.',
  'errors.cheques.bad_account': 'Le compte {code} ne peut pas servir ici. Choisissez-en un autre.',
  'errors.cheques.bad_direction': 'Un chèque est soit reçu, soit émis.',
  'errors.cheques.bank_missing': 'Ce compte bancaire est introuvable.',
  'errors.cheques.bank_name_required': 'Donnez un nom au compte bancaire.',
  'errors.cheques.bank_required': 'Choisissez le compte bancaire du chèque.',
  'errors.cheques.cannot_bounce': 'Seul un chèque en attente d’encaissement peut être rejeté.',
  'errors.cheques.cannot_clear': 'Seul un chèque en attente peut être marqué comme encaissé.',
  'errors.cheques.cannot_deposit': 'Seul un chèque reçu et encore en attente peut être remis en banque.',
  'errors.cheques.cannot_void': 'Seul un chèque en attente ou remis en banque peut être annulé.',
  'errors.cheques.customer_required': 'Choisissez le client dont ce chèque paie le compte.',
  'errors.cheques.deposit_first': 'Seul un chèque remis en banque peut être marqué comme encaissé.',
  'errors.cheques.due_before_date': 'L’échéance ne peut pas être avant la date du chèque.',
  'errors.cheques.missing': 'Ce chèque est introuvable.',
  'errors.cheques.more_than_owed': 'C’est plus que ce que doit {name}.',
  'errors.cheques.needs_approval': 'Annuler un chèque demande l’approbation d’un responsable.',
  'errors.cheques.not_due': 'Ce chèque ne peut pas être remis en banque avant le {date}.',
  'errors.cheques.number_required': 'Saisissez le numéro du chèque.',
  'errors.cheques.number_used': 'Le chèque {number} a déjà été émis sur ce compte bancaire.',
  'errors.cheques.party_required': 'Dites de qui ou pour qui est le chèque.',
  'errors.cheques.reason_required': 'Donnez un motif.',
  'errors.cheques.supplier_required': 'Choisissez le fournisseur que paie ce chèque.',
  'errors.cloud_backup.no_copy_opened':
    'Aucune des sauvegardes ne s’est ouverte ainsi. Elles ont été verrouillées sur : {devices}. Chaque appareil affiche sa clé de récupération dans Paramètres › Sauvegarde.',
  'errors.join.inactive_person':
    'Cette personne est désactivée chez {business}. Demandez à un propriétaire ou à un administrateur.',
  'errors.join.not_allowed':
    'Seul un propriétaire ou un administrateur de {business} peut ajouter un ordinateur. Demandez à l’un d’eux de se connecter ici à votre place.',
  'errors.join.sent_body': '{device} a rejoint l’entreprise, avec la connexion de {person}.',
  'errors.join.sent_title': 'Données envoyées à un nouvel ordinateur',
  'errors.sync.entry_missing': 'Ce changement n’attend plus d’être envoyé.',
  'errors.sync.request_unavailable':
    'Cet appareil n’est pas connecté à Zorvaline, il ne peut donc pas demander aux caisses de synchroniser.',
  'errors.web.already_set_up': 'Cette entreprise est déjà installée ici.',
  'errors.web.backup_key_needed': 'Saisissez la phrase secrète de sauvegarde ou la clé de récupération.',
  'errors.cloud_backup.none_online': 'Cette entreprise n’a pas encore de sauvegarde en ligne.',
  'errors.join.unknown_person':
    'Cette caisse ne connaît pas encore cette personne. Sur la caisse où elle a été ajoutée, ouvrez Paramètres › Synchronisation et choisissez Synchroniser maintenant, puis réessayez.',
  'errors.cloud_backup.recovery_key_rules': 'Une clé de récupération a 8 à 10 lettres ou chiffres.',
  'errors.web.unexpected': 'L’entreprise n’a pas pu être jointe. Réessayez.',
  'errors.api_keys.needs_cloud':
    'Les clés API se trouvent dans le cloud. Connectez d’abord cette caisse à internet et à Zorvaline.',
  'errors.api_keys.refused': 'Le serveur a refusé la demande : {reason}',
  'errors.cloud_backup.copy_did_not_arrive_whole_try': 'La copie n’est pas arrivée entière. Réessayez.',
  'errors.cloud_backup.copy_locked_another_computer_enter':
    'Cette copie a été verrouillée sur un autre ordinateur. Saisissez la clé de récupération de cet ordinateur.',
  'errors.cloud_backup.copy_locked_business_passphrase_enter':
    'Cette copie est verrouillée avec la phrase secrète de sauvegarde de l’entreprise. Saisissez-la pour continuer.',
  'errors.cloud_backup.file_not_zorvaline_cloud_backup':
    'Ce fichier n’est pas une sauvegarde en ligne de Zorvaline.',
  'errors.cloud_backup.there_nowhere_online_keep_backups':
    'Il n’y a pas encore d’endroit en ligne pour les sauvegardes. Connectez-vous d’abord à Zorvaline.',
  'errors.join.bad_key': 'Ce lien entre les caisses n’est plus valable. Rejoignez à nouveau.',
  'errors.notices.acknowledge_first': 'Choisissez « J’ai compris » pour fermer ce message.',
  'errors.platform.only_owner_open_copy_passphrase_recovery':
    'Seul le propriétaire peut ouvrir une copie avec sa phrase secrète ou sa clé de récupération.',
  'errors.platform.use_https_address_http_only_server':
    'Utilisez une adresse https. Une adresse http simple ne marche que pour un serveur sur cet ordinateur.',
  'errors.lan.already_saved':
    'La caisse principale avait déjà enregistré ceci avant la coupure de la connexion. Vérifiez avant de recommencer.',
  'errors.lan.cannot_listen': 'Cette caisse n’a pas pu être ouverte aux autres : {reason}',
  'errors.lan.clocks_differ':
    'Les horloges de cette caisse et de {name} sont trop décalées. Réglez la bonne date, la bonne heure et le bon fuseau horaire sur les deux.',
  'errors.lan.is_server': 'Cette caisse est la caisse principale d’autres caisses. Déliez-les d’abord.',
  'errors.lan.last_was_saved':
    'Une saisie antérieure de ce type faite sur cette caisse a été enregistrée juste avant la coupure de la connexion. Vérifiez-la, puis enregistrez à nouveau si celle-ci en est une autre.',
  'errors.lan.not_a_till': 'Il n’y a pas de caisse Zorvaline à cette adresse.',
  'errors.lan.not_server': 'Cette caisse n’est pas une caisse principale.',
  'errors.lan.pairing_closed':
    'La caisse principale n’attend pas de nouvelle caisse. Choisissez-y d’abord « Ajouter une caisse ».',
  'errors.lan.port_in_use': 'Le port {port} est utilisé par un autre programme de cet ordinateur.',
  'errors.lan.printer_till_offline': '{name}, qui a l’imprimante, est injoignable.',
  'errors.lan.refused': 'La caisse principale a refusé la demande.',
  'errors.lan.till_offline': '{name} est injoignable.',
  'errors.lan.too_large': 'C’est trop volumineux pour la caisse principale. Ajoutez-le plutôt là-bas.',
  'errors.lan.too_large_here':
    'C’est trop volumineux pour une caisse reliée. Faites-le plutôt sur la caisse principale.',
  'errors.lan.too_many_attempts':
    'Trop de codes faux. Réessayez dans {minutes, plural, one {# minute} other {# minutes}}.',
  'errors.lan.unanswered':
    '{name} n’a pas répondu. Refaites ceci ici dès qu’elle est de nouveau joignable : ce n’est enregistré qu’une fois.',
  'errors.lan.unlinked': '{name} ne connaît plus cette caisse. Reliez-la à nouveau.',
  'errors.lan.unreachable':
    '{name} est injoignable. Vérifiez que la caisse est allumée et sur le même réseau.',
  'errors.lan.unreachable_address': 'Aucune caisse ne répond à {address}.',
  'errors.lan.unreadable': 'La réponse de la caisse principale n’a pas pu être lue.',
  'errors.lan.unsynced':
    '{count, plural, one {# modification de cette caisse n’a pas encore été synchronisée. Synchronisez d’abord, sinon elle reste ici.} other {# modifications de cette caisse n’ont pas encore été synchronisées. Synchronisez d’abord, sinon elles restent ici.}}',
  'errors.lan.version_mismatch':
    'Les caisses ont des versions différentes : {mine} ici, {main} sur la caisse principale. Mettez les deux à jour.',
  'errors.lan.wrong_code': 'Ce code n’est pas bon. Essais restants : {left}.',
  'errors.lan.wrong_code_closed':
    'Ce code n’est pas bon, et il ne reste aucun essai. Créez un nouveau code sur la caisse principale.',
  'errors.lan.wrong_hub': 'À cette adresse répond une autre caisse que celle à laquelle celle-ci est reliée.',
  'errors.insights.report_not_available_you': 'Ce rapport ne vous est pas accessible.',
  'errors.modules.kitchen_ticket_no_longer_exists': 'Ce bon de cuisine n’existe plus.',
  'errors.modules.set_address_your_ordering_page_under':
    'Indiquez d’abord l’adresse de votre page de commande dans Paramètres › Commande à table.',
  'errors.qr_orders.order_already_been_row_status':
    'Cette commande a déjà été {row_status, select, accepted {acceptée} other {refusée}}.',
  'errors.qr_orders.choose_variant':
    '{name} existe en plusieurs variantes. Précisez laquelle le client reçoit.',
  'errors.qr_orders.how_much':
    '{name} se vend au poids ou à la mesure. Précisez combien le client en reçoit.',
  'errors.qr_orders.whose_guests':
    'Les clients de {table} sont passés sur une autre addition. Dites si la commande vient d’eux ou de nouveaux clients.',
  'errors.qr_orders.guests_paid':
    'Des clients de {table} ont payé depuis l’arrivée de cette commande. Dites si elle vient d’eux ou de ceux qui y sont maintenant.',
  'errors.qr_orders.say_why_being_turned_away': 'Dites pourquoi elle est refusée.',
  'errors.restaurant.bills_would_not_add_up_order':
    'Les additions ne feraient pas le total de la commande, donc rien n’a été partagé.',
  'errors.restaurant.cancelling_item_already_sent_kitchen':
    'Annuler un article déjà préparé ou envoyé en cuisine demande un superviseur.',
  'errors.restaurant.choose_orders_merge': 'Choisissez les commandes à réunir.',
  'errors.restaurant.choose_two_different_orders': 'Choisissez deux commandes différentes.',
  'errors.restaurant.close_open_order_before_removing_table':
    'Fermez la commande en cours avant de retirer la table.',
  'errors.restaurant.gone_kitchen_cancel_order_again_new':
    'C’est parti en cuisine. Annulez-le et commandez-le à nouveau.',
  'errors.restaurant.menu_item_not_available': '« {name} » n’est plus disponible.',
  'errors.restaurant.no_items_add': 'Il n’y a aucun article à ajouter.',
  'errors.restaurant.not_allowed_merge': 'Vous n’êtes pas autorisé à réunir des commandes.',
  'errors.restaurant.not_allowed_move':
    'Vous n’êtes pas autorisé à déplacer des commandes vers une autre table.',
  'errors.restaurant.not_allowed_split': 'Vous n’êtes pas autorisé à partager des commandes.',
  'errors.restaurant.not_your_station': 'Ce n’est pas votre poste.',
  'errors.restaurant.order_already_closed': 'Cette commande est déjà fermée.',
  'errors.restaurant.order_already_table': 'La commande est déjà à cette table.',
  'errors.restaurant.order_closed': 'Cette commande est fermée.',
  'errors.restaurant.order_no_already_been_merged_into':
    'La commande {order_no} a déjà été réunie avec une autre.',
  'errors.restaurant.order_no_already_been_paid': 'La commande {order_no} a déjà été payée.',
  'errors.restaurant.order_no_cancelled': 'La commande {order_no} a été annulée.',
  'errors.restaurant.order_no_items': 'Cette commande n’a aucun article.',
  'errors.restaurant.quantity_must_positive': 'La quantité doit être supérieure à zéro.',
  'errors.restaurant.queue_is_fifo': 'Ce poste prend ses bons dans l’ordre. Commencez par le plus ancien.',
  'errors.restaurant.reduce_quantity_cancelling_item_after':
    'C’est parti en cuisine. Pour en réduire la quantité, annulez l’article et ajoutez-le à nouveau.',
  'errors.restaurant.section_name_required': 'Un espace a besoin d’un nom.',
  'errors.restaurant.table_name_required': 'Une table a besoin d’un nom.',
  'errors.restaurant.table_service_off_merge':
    'Le service à table est désactivé, les commandes ne peuvent donc pas être réunies.',
  'errors.restaurant.table_service_off_move':
    'Le service à table est désactivé, les commandes ne peuvent donc pas être déplacées.',
  'errors.restaurant.table_service_off_split':
    'Le service à table est désactivé, les commandes ne peuvent donc pas être partagées.',
  'errors.restaurant.target_name_already_order_merge_into':
    '{target_name} a déjà une commande. Réunissez-les plutôt.',
  'errors.restaurant.there_no_new_items_send': 'Il n’y a aucun nouvel article à envoyer.',
  'errors.stations.last_one': 'C’est le dernier poste actif, il reste donc activé.',
  'errors.stations.missing': 'Ce poste est introuvable.',
  'errors.stations.name_required': 'Un poste a besoin d’un nom.',
  'errors.waiters.already_picked_up': 'C’est déjà emporté.',
  'errors.waiters.bad_code': 'Le code d’un serveur a 1 à 12 lettres, chiffres ou tirets.',
  'errors.waiters.bad_status': 'Choisissez un des états.',
  'errors.waiters.cannot_nudge': 'Vous n’êtes pas autorisé à appeler un serveur.',
  'errors.waiters.claim_off': 'Les serveurs ne prennent pas de tables ici.',
  'errors.waiters.code_taken': 'Un autre serveur a ce code.',
  'errors.waiters.not_a_waiter': 'Vous n’êtes pas enregistré comme serveur.',
  'errors.waiters.not_employed': 'Ce serveur ne travaille pas ici en ce moment.',
  'errors.waiters.not_found': 'Ce serveur est introuvable.',
  'errors.waiters.not_your_table': 'Ce n’est pas votre table.',
  'errors.waiters.nudge_not_ready': 'Ce n’est pas encore prêt.',
  'errors.waiters.nudge_off': 'L’appel des serveurs est désactivé.',
  'errors.waiters.nudge_too_soon':
    'Le serveur vient d’être appelé. Réessayez dans {seconds, plural, one {# seconde} other {# secondes}}.',
  'errors.waiters.person_missing': 'Cette personne est introuvable.',
  'errors.waiters.person_required': 'Choisissez la personne, ou saisissez-en une nouvelle.',
  'errors.waiters.pin_required': 'Un nouveau serveur a besoin d’un PIN ou d’un mot de passe.',
  'errors.waiters.same_waiter': 'Choisissez un autre serveur.',
  'errors.waiters.section_missing': 'Cet espace est introuvable.',
  'errors.waiters.shift_ends_before': 'Un service doit finir après son début.',
  'errors.waiters.shift_missing': 'Ce service est introuvable.',
  'errors.waiters.shift_overlaps': 'Ce service en chevauche un autre du même serveur.',
  'errors.waiters.shift_times': 'Choisissez quand le service commence et finit.',
  'errors.waiters.shift_too_long': 'Un service peut durer au plus 24 heures.',
  'errors.waiters.table_taken': 'Un autre serveur a cette table.',
  'errors.pharmacy.order_already_paid': 'L’ordonnance {ref} a déjà été payée.',
  'errors.pharmacy.order_cancelled': 'L’ordonnance {ref} a été annulée.',
  'errors.pharmacy.restricted_needs_prescription':
    '{name} se vend sur ordonnance : saisissez l’ordonnance au comptoir de la pharmacie, puis encaissez-la ici.',
  'errors.gym.pending_exists':
    '{ref} attend déjà d’être encaissé à la caisse. Encaissez-le, ou annulez-le d’abord',
  'errors.gym.membership_already_paid': '{ref} a déjà été payé',
  'errors.gym.membership_cancelled': '{ref} a été annulé',
  'errors.gym.renew_first':
    '{ref} n’attend pas de paiement. Renouvelez-le d’abord sur la page Adhérents, puis encaissez le renouvellement',
  'errors.appointments.not_chargeable': '{ref} n’a pas eu lieu, il n’y a donc rien à encaisser',
  'errors.laundry.service_needs_step': 'Choisissez au moins une étape pour ce service.',
  'errors.laundry.pickup_address_required': 'Donnez l’adresse où collecter les vêtements.',
  'errors.laundry.delivery_address_required': 'Donnez l’adresse où livrer les vêtements.',
  'errors.laundry.items_locked':
    'Le travail sur ces vêtements a commencé, ils ne peuvent donc plus être modifiés.',
  'errors.laundry.total_below_deposit':
    'Le nouveau total est inférieur à l’acompte déjà payé. Annulez plutôt le ticket et remboursez.',
  'errors.laundry.only_one_step_back': 'Un ticket ne peut reculer que d’une étape à la fois.',
  'errors.laundry.rider_required': 'Dites qui l’emporte en livraison.',
  'errors.laundry.refund_needs_shift': 'Ouvrez une session pour rendre l’acompte en espèces.',
  'errors.laundry.not_collected_yet': 'Les vêtements n’ont pas encore été collectés chez le client.',
  'errors.appointments.not_a_service': 'Ce service ne se prend pas sur rendez-vous',
  'errors.appointments.bad_price': 'Un prix ne peut pas être négatif',
  'errors.appointments.already_charged': 'Ce rendez-vous a déjà été encaissé',
  'errors.appointments.charged_void_sale_first':
    'Ce rendez-vous a été encaissé. Annulez ou remboursez d’abord sa vente',
  'errors.gym.nothing_to_renew': 'Il n’y a pas d’abonnement à renouveler. Choisissez plutôt une formule',
  'errors.pharmacy.order_not_found': 'Cette ordonnance est introuvable.',
  'errors.appointments.appointment_lasts_between_five_minutes':
    'Un rendez-vous dure entre cinq minutes et douze heures.',
  'errors.appointments.booking_cancelled': 'Ce rendez-vous a été annulé.',
  'errors.appointments.booking_status_cannot_become_status':
    'Un rendez-vous {a_status, select, booked {réservé} arrived {marqué comme arrivé} done {terminé} no_show {marqué comme absent} other {annulé}} ne peut pas être {status, select, booked {réservé} arrived {marqué comme arrivé} done {terminé} no_show {marqué comme absent} other {annulé}}.',
  'errors.appointments.choose_when_starts': 'Choisissez quand il commence.',
  'errors.appointments.only_booking_not_started_moved':
    'Seul un rendez-vous pas encore commencé peut être déplacé.',
  'errors.appointments.time_taken_customer_name_booked':
    'Cette heure est prise : {customer_name} a rendez-vous ({appointment_no}).',
  'errors.appointments.what_appointment': 'Dites l’objet du rendez-vous.',
  'errors.appointments.who_appointment': 'Dites pour qui est le rendez-vous.',
  'errors.gym.bad_duration': 'Une formule dure de 1 à 3 660 jours.',
  'errors.gym.bad_price': 'Un prix ne peut pas être négatif.',
  'errors.gym.bad_status': 'Choisissez inscrit, venu, absent ou annulé.',
  'errors.gym.bad_time': 'Choisissez quand commence le cours.',
  'errors.gym.booking_missing': 'Cette inscription est introuvable.',
  'errors.gym.cannot_freeze': 'Seul un abonnement en cours peut être suspendu.',
  'errors.gym.capacity_below_booked':
    '{booked, plural, one {# personne est déjà inscrite, le cours ne peut donc pas avoir moins de places.} other {# personnes sont déjà inscrites, le cours ne peut donc pas avoir moins de places.}}',
  'errors.gym.class_cancelled': 'Ce cours a été annulé.',
  'errors.gym.class_full': 'Ce cours est complet.',
  'errors.gym.class_missing': 'Ce cours est introuvable.',
  'errors.gym.class_name_required': 'Donnez un nom au cours.',
  'errors.gym.membership_missing': 'Cet abonnement est introuvable.',
  'errors.gym.no_membership_on_day': 'Cette personne n’a pas d’abonnement en cours le jour du cours.',
  'errors.gym.not_frozen': 'Cet abonnement n’est pas suspendu.',
  'errors.gym.plan_missing': 'Cette formule est introuvable.',
  'errors.gym.plan_name_required': 'Donnez un nom à la formule.',
  'errors.gym.plan_retired': 'Cette formule n’est plus vendue.',
  'errors.gym.reason_required': 'Donnez un motif.',
  'errors.laundry.add_least_one_garment': 'Ajoutez au moins un vêtement.',
  'errors.laundry.collected_tickets_cannot_change_status': 'L’état d’un ticket retiré ne peut plus changer.',
  'errors.laundry.garment_name_required': 'Un vêtement a besoin d’un nom.',
  'errors.laundry.laundry_tickets_need_named_customer_so':
    'Un ticket de pressing a besoin d’un client nommé, pour pouvoir rendre le linge.',
  'errors.laundry.price_cannot_negative': 'Un prix ne peut pas être négatif.',
  'errors.laundry.service_name_required': 'Un service a besoin d’un nom.',
  'errors.laundry.step_not_on_route': 'Ce ticket ne passe pas par cette étape.',
  'errors.laundry.ticket_already_collected': 'Ce ticket a déjà été retiré.',
  'errors.laundry.ticket_cancelled': 'Ce ticket a été annulé.',
  'errors.laundry.ticket_closed': 'Ce ticket est fermé.',
  'errors.laundry.use_collect_action_complete_payment':
    'Le retrait se fait à la caisse, où le paiement est terminé.',
  'errors.pharmacy.add_least_one_item_dispense': 'Ajoutez au moins un article à délivrer.',
  'errors.pharmacy.not_enough_unexpired_stock_short_name':
    'Il n’y a pas assez de stock non périmé de {short_name} : il manque {shortfall}.',
  'errors.pharmacy.prescriber_prescription_number_required':
    'Le prescripteur et le numéro d’ordonnance sont obligatoires pour {restricted}.',
  'errors.repair.collected_jobs_cannot_change_status':
    'L’état d’une réparation retirée ne peut plus changer.',
  'errors.repair.customer_complaint_required': 'Dites de quoi se plaint le client.',
  'errors.repair.device_item_type_required': 'Dites quel est l’objet.',
  'errors.repair.job_already_collected': 'Cette réparation a déjà été retirée.',
  'errors.repair.job_cancelled': 'Cette réparation a été annulée.',
  'errors.repair.job_closed': 'Cette réparation est fermée.',
  'errors.repair.nothing_bill_job': 'Il n’y a rien à facturer sur cette réparation.',
  'errors.repair.part_name_required': 'Une pièce a besoin d’un nom.',
  'errors.repair.repair_jobs_need_named_customer': 'Une réparation a besoin d’un client nommé.',
  'errors.crm.activity_missing': 'Cette activité est introuvable.',
  'errors.crm.bad_kind': 'Choisissez le type d’activité.',
  'errors.crm.bad_stage': 'Choisissez une des étapes.',
  'errors.crm.campaign_already_sent': 'Cette campagne a déjà été envoyée.',
  'errors.crm.campaign_body_required': 'Écrivez le message de la campagne.',
  'errors.crm.campaign_missing': 'Cette campagne est introuvable.',
  'errors.crm.campaign_name_required': 'Donnez un nom à la campagne.',
  'errors.crm.customer_required': 'Choisissez le client, ou donnez un nom à un nouveau.',
  'errors.crm.lead_missing': 'Ce prospect est introuvable.',
  'errors.crm.lead_not_theirs': 'Ce prospect appartient à un autre client.',
  'errors.crm.lost_reason_required': 'Dites pourquoi il est perdu.',
  'errors.crm.segment_missing': 'Ce segment est introuvable.',
  'errors.crm.segment_name_required': 'Donnez un nom au segment.',
  'errors.crm.summary_required': 'Dites en quelques mots ce qui s’est passé.',
  'errors.crm.title_required': 'Donnez un titre au prospect.',
  'errors.projects.bad_link': 'Ce type de fiche ne peut pas être lié à un projet.',
  'errors.projects.bad_minutes': 'Saisissez un temps entre une minute et un jour.',
  'errors.projects.bad_status': 'Choisissez un des états d’un projet.',
  'errors.projects.bad_task_status': 'Choisissez un des états d’une tâche.',
  'errors.projects.due_before_start': 'L’échéance d’un projet ne peut pas être avant son début.',
  'errors.projects.link_missing': 'La fiche à lier est introuvable.',
  'errors.projects.milestone_missing': 'Ce jalon est introuvable.',
  'errors.projects.milestone_name_required': 'Donnez un nom au jalon.',
  'errors.projects.missing': 'Ce projet est introuvable.',
  'errors.projects.name_required': 'Donnez un nom au projet.',
  'errors.projects.not_your_hours': 'Vous ne pouvez noter que vos propres heures.',
  'errors.projects.task_missing': 'Cette tâche est introuvable.',
  'errors.projects.task_title_required': 'Donnez un titre à la tâche.',
  'errors.projects.time_missing': 'Ce temps noté est introuvable.',
  'errors.atelier.already_stage': 'Tous les vêtements sont déjà à cette étape.',
  'errors.atelier.amount_too_large': 'La commande fait un montant trop grand. Vérifiez ses prix.',
  'errors.atelier.bespoke_order_needs_named_client_measure':
    'Une commande sur mesure a besoin d’un client nommé à mesurer.',
  'errors.atelier.choose_when_fitting': 'Choisissez quand est l’essayage.',
  'errors.atelier.choose_when_order_due': 'Choisissez l’échéance de la commande.',
  'errors.atelier.client_already_group': 'Ce client a déjà une commande dans ce groupe.',
  'errors.atelier.describe_fabric_client_brought_garment':
    'Décrivez le tissu que le client a apporté pour : {garment_type}.',
  'errors.atelier.each_garment_line_needs_least_one':
    'Chaque ligne de vêtement a besoin d’au moins une pièce.',
  'errors.atelier.enter_amount': 'Saisissez un montant.',
  'errors.atelier.enter_how_much': 'Saisissez la quantité.',
  'errors.atelier.every_garment_ready_before_order_handed':
    'Tous les vêtements doivent être prêts avant la remise de la commande.',
  'errors.atelier.fitting_already_been_recorded': 'Cet essayage a déjà été enregistré.',
  'errors.atelier.garment_delivered_handing_over_where':
    'Un vêtement se livre avec la remise de la commande, où le solde est encaissé.',
  'errors.atelier.group_closed': 'Ce groupe est fermé.',
  'errors.atelier.how_much_fabric_does_garment_take': 'Dites combien de tissu prend le vêtement.',
  'errors.atelier.fabric_is_settled': 'Ce vêtement a déjà son tissu.',
  'errors.atelier.more_than_balance_due_still_owed': 'C’est plus que les {balance_due} encore dus.',
  'errors.atelier.name_group': 'Donnez un nom au groupe.',
  'errors.atelier.not_phone_number_message_reach': 'Aucun message ne peut joindre ce numéro de téléphone.',
  'errors.atelier.nothing_matches_scan_code': 'Rien ne correspond à « {scan_code} ».',
  'errors.atelier.only_issued_p_name_went_order':
    'Seulement {issued} de {p_name} sont allés dans cette commande.',
  'errors.atelier.open_your_shift_before_paying_money': 'Ouvrez votre session avant de rendre de l’argent.',
  'errors.atelier.open_your_shift_before_taking_money': 'Ouvrez votre session avant d’encaisser de l’argent.',
  'errors.atelier.order_no_been_delivered': 'La commande {order_no} a été livrée.',
  'errors.atelier.printed_twice':
    'Deux commandes ont été imprimées avec {scan_code} pendant que les ordinateurs étaient hors connexion. Choisissez la bonne.',
  'errors.atelier.price_cannot_negative': 'Un prix ne peut pas être négatif.',
  'errors.atelier.say_what_each_garment': 'Dites ce qu’est chaque vêtement.',
  'errors.atelier.say_why_order_cancelled': 'Dites pourquoi la commande est annulée.',
  'errors.atelier.no_stage_after_this': 'Il n’y a pas d’étape après celle-ci.',
  'errors.atelier.stage_in_use':
    'Vêtements à l’étape « {stage} » : {count}. Déplacez-les avant de supprimer cette étape.',
  'errors.atelier.there_no_stage_stage': 'L’étape {to_stage} n’existe pas.',
  'errors.atelier.user_not_allowed_approve': 'Cette personne n’est pas autorisée à approuver cela.',
  'errors.atelier.what_needs_managers_approval':
    '{action, select, handing_over_a_garment_with_money_owed {Remettre un vêtement non soldé demande l’approbation d’un responsable.} leaving_a_balance_on_the_account {Laisser un solde sur le compte demande l’approbation d’un responsable.} cancelling_an_order {Annuler une commande demande l’approbation d’un responsable.} other {Approbation d’un responsable nécessaire : {what}.}}',
  'errors.atelier.whose_garment': 'Dites à qui est le vêtement.',
  'errors.atelier_clients.check_outside_outside_usual_range_value':
    'Vérifiez {outside} : hors des limites habituelles ({value}).',
  'errors.atelier_clients.choose_picture': 'Choisissez une image.',
  'errors.atelier_clients.compare_measurements_same_person':
    'Seules les mesures d’une même personne peuvent être comparées.',
  'errors.atelier_clients.enter_least_one_measurement': 'Saisissez au moins une mesure.',
  'errors.atelier_clients.every_measurement_needs_name': 'Chaque mesure a besoin d’un nom.',
  'errors.atelier_clients.f_label_lowest_sensible_value_above': '{f_label} : le minimum dépasse le maximum.',
  'errors.atelier_clients.measurements_belong_named_client': 'Les mesures appartiennent à un client nommé.',
  'errors.atelier_clients.name_template': 'Donnez un nom au modèle.',
  'errors.atelier_clients.say_whose_measurements_these_example_self':
    'Dites de qui sont ces mesures, par exemple « Lui-même » ou « Fille ».',
  'errors.atelier_clients.template_needs_least_one_measurement': 'Un modèle a besoin d’au moins une mesure.',
  'errors.atelier_clients.two_measurements_one_template_same_name':
    'Deux mesures d’un même modèle ne peuvent pas avoir le même nom.',
  'errors.fashion.task_belongs_someone_else': 'Cette tâche est à quelqu’un d’autre.',
  'errors.fashion_reminders.message_needs_some_words': 'Le message a besoin de quelques mots.',
  'errors.fashion_reminders.write_message': 'Écrivez un message.',
  'errors.materials.choose_what_kind_material': 'Choisissez le type de matière.',
  'errors.materials.how_long_roll': 'Saisissez la longueur du rouleau.',
  'errors.materials.material_not_kept_roll': 'Cette matière n’est pas tenue au rouleau.',
  'errors.materials.not_enough_p_name_rolls_available':
    'Il n’y a pas assez de {p_name} sur les rouleaux : {picked} disponibles.',
  'errors.materials.there_already_roll_roll_no': 'Il y a déjà un rouleau {roll_no}.',
  'errors.equipment.choose_what_kind_equipment': 'Choisissez le type d’équipement.',
  'errors.equipment.bought_on_account': 'L’achat est à crédit : le fournisseur ne peut plus être changé.',
  'errors.equipment.how_many_litres': 'Saisissez le nombre de litres.',
  'errors.equipment.meter_already_reads_run_hours': 'Le compteur indique déjà {run_hours}.',
  'errors.equipment.name_already_down_under_repair_no': '{a_name} est déjà en panne, sous {repair_no}.',
  'errors.equipment.repair_no_closed': 'La réparation {repair_no} est fermée.',
  'errors.equipment.say_how_often_every_so_many':
    'Dites à quelle fréquence : après tant de jours, ou après tant d’heures de marche.',
  'errors.equipment.what_did_cost': 'Saisissez ce que cela a coûté.',
  'errors.equipment.owed_to_whom': 'Choisissez le fournisseur à qui on le doit.',
  'errors.equipment.serviced_meanwhile':
    'Quelqu’un d’autre a noté cet entretien entre-temps. Si le vôtre en est un autre, fermez cette fenêtre et rouvrez-la.',
  'errors.equipment.what_service': 'Dites de quel entretien il s’agit.',
  'errors.equipment.what_wrong': 'Dites ce qui ne va pas.',
  'errors.production.already_closed': 'C’est déjà fermé.',
  'errors.production.batch_b_status': 'Ce lot est {b_status, select, completed {terminé} other {annulé}}.',
  'errors.production.batch_completed_after_finishing_quality':
    'Un lot se termine après la finition ou le contrôle qualité.',
  'errors.production.batch_moves_forward_rework_logged_instead':
    'Un lot ne fait qu’avancer. Notez plutôt une reprise.',
  'errors.production.batch_no_b_status':
    'Le lot {batch_no} est {b_status, select, completed {terminé} other {annulé}}.',
  'errors.production.bill_materials_needs_least_one_material':
    'Une nomenclature a besoin d’au moins une matière.',
  'errors.production.cost_too_large': 'Cela fait un montant trop grand. Vérifiez les quantités et les prix.',
  'errors.production.count_least_one_good_piece_cancel':
    'Comptez au moins une bonne pièce, ou annulez le lot.',
  'errors.production.count_what_made_complete_batch': 'Comptez ce qui a été fait pour terminer le lot.',
  'errors.production.every_material_needs_quantity': 'Chaque matière a besoin d’une quantité.',
  'errors.production.material_cannot_contain_style_used_make':
    'Une matière ne peut pas contenir le modèle qu’elle sert à fabriquer.',
  'errors.production.material_not_gone_batch': 'Cette matière n’est pas entrée dans ce lot.',
  'errors.production.nothing_been_cut_batch_yet': 'Rien n’a encore été coupé pour ce lot.',
  'errors.production.only_onhand_still_batch': 'Il n’en reste que {onHand} avec le lot.',
  'errors.production.plan_least_one_piece': 'Planifiez au moins une pièce.',
  'errors.production.size_not_in_style':
    'Ce modèle n’existe pas en {size}. Ajoutez d’abord cette taille au produit.',
  'errors.production.stock_not_counted':
    'Le stock de {name} n’est pas compté : des pièces finies ne peuvent donc pas y entrer.',
  'errors.production.rework_belongs_batch_order': 'Une reprise appartient à un lot ou à une commande.',
  'errors.production.say_what_wrong': 'Dites ce qui ne va pas.',
  'errors.production.there_no_stage_after': 'Il n’y a pas d’étape après celle-ci.',
  'errors.rtw.add_what_going': 'Ajoutez ce qui part.',
  'errors.rtw.choose_partner_store': 'Choisissez la boutique partenaire.',
  'errors.rtw.consignment_no_settled': 'Le dépôt-vente {consignment_no} est réglé.',
  'errors.rtw.report_taken_back': 'Ce rapport a déjà été annulé.',
  'errors.rtw.each_line_needs_quantity': 'Chaque ligne a besoin d’une quantité.',
  'errors.rtw.give_look_name': 'Donnez un nom au look.',
  'errors.rtw.how_many': 'Saisissez combien.',
  'errors.rtw.markdown_cannot_start_before_collection':
    'Une démarque ne peut pas commencer avant la collection.',
  'errors.rtw.markdown_less_than_100': 'Une démarque doit être inférieure à 100 %.',
  'errors.rtw.more_than_pre_order_comes': 'C’est plus que le montant de la précommande.',
  'errors.rtw.less_than_paid':
    'C’est moins que l’acompte déjà versé. Annulez la précommande et prenez-en une nouvelle.',
  'errors.rtw.name_collection': 'Donnez un nom à la collection.',
  'errors.rtw.not_arrived_yet': 'Ce n’est pas encore arrivé.',
  'errors.rtw.only_partner_product_name_partner':
    'Seulement {with_partner} de {product_name} sont chez le partenaire.',
  'errors.rtw.pre_order_needs_named_client_call': 'Une précommande a besoin d’un client nommé à appeler.',
  'errors.rtw.preorder_no_closed': 'La précommande {preorder_no} est fermée.',
  'errors.rtw.say_why': 'Dites pourquoi.',
  'errors.rtw.two_markdowns_start_same_day': 'Deux démarques commencent le même jour.',
  'errors.workforce.already_started': 'Cette tâche est déjà commencée.',
  'errors.workforce.commission_between_0_100': 'Une commission est un pourcentage entre 0 et 100.',
  'errors.workforce.full_name_already_open_tasks_open':
    '{full_name} a déjà {open, plural, one {# tâche en cours} other {# tâches en cours}}, pour {limit} au plus.',
  'errors.workforce.more_than_planned':
    'Pièces prévues : {planned, number}. Chacun est payé pour les pièces de sa propre tâche.',
  'errors.workforce.pieces_already_given':
    'À cette étape, {given, number} pièces sur {planned, number} sont déjà données : {names}. Chacun est payé pour les pièces de sa propre tâche.',
  'errors.workforce.how_much_comes_back_each_payroll': 'Saisissez combien est remboursé à chaque paie.',
  'errors.workforce.adjustment_stays':
    'Une paie l’a déjà réglé. Enregistrez une prime ou une retenue pour la différence.',
  'errors.workforce.open_your_shift_before_paying_out': 'Ouvrez votre session avant de payer en espèces.',
  'errors.workforce.open_your_shift_before_paying_wages':
    'Ouvrez votre session avant de payer des salaires en espèces.',
  'errors.workforce.paid_run_stays_record': 'Une paie versée reste dans l’historique.',
  'errors.workforce.period_already_been_paid_run_no': 'Cette période a déjà été payée, dans {run_no}.',
  'errors.workforce.period_ends_before_starts': 'La période finit avant de commencer.',
  'errors.workforce.rate_cannot_negative': 'Un tarif ne peut pas être négatif.',
  'errors.workforce.run_no_already_run_status':
    '{run_no} est déjà {run_status, select, posted {payée} other {abandonnée}}.',
  'errors.workforce.someone_cannot_supervise_themselves': 'Personne ne peut s’encadrer soi-même.',
  'errors.workforce.stage_already_rate_garment': 'Cette étape a déjà un tarif pour ce vêtement.',
  'errors.workforce.task_closed': 'Cette tâche est fermée.',
  'errors.workforce.task_one_garment_one_batch': 'Une tâche est pour un vêtement ou pour un lot.',
  'errors.workforce.which_stage': 'Choisissez quelle étape.',
  'errors.hr.cannot_forget_yourself': 'Vous ne pouvez pas retirer votre propre dossier.',
  'errors.hr.choose_a_working_day': 'Choisissez au moins un jour de travail.',
  'errors.hr.date_format': 'Saisissez la date au format AAAA-MM-JJ ({field}).',
  'errors.hr.department_exists': 'Il y a déjà un service appelé {name}.',
  'errors.hr.department_has_people':
    '{count, plural, one {# personne est encore dans ce service. Déplacez-la d’abord.} other {# personnes sont encore dans ce service. Déplacez-les d’abord.}}',
  'errors.hr.department_not_its_own_parent': 'Un service ne peut pas faire partie de lui-même.',
  'errors.hr.document_file_missing':
    'Ce fichier n’est pas sur cet ordinateur. Ouvrez-le là où il a été envoyé.',
  'errors.hr.document_kind': 'Choisissez le type de document.',
  'errors.hr.document_too_big': 'Le document dépasse 10 Mo.',
  'errors.hr.document_type': 'Envoyez un PDF, un document Word ou une image PNG, JPEG ou WebP.',
  'errors.hr.employee_no_taken': 'Le matricule {employee_no} est déjà utilisé.',
  'errors.hr.employment_type': 'Choisissez un des types d’emploi.',
  'errors.hr.event_kind': 'Choisissez le type d’événement.',
  'errors.hr.forget_only_former': 'Seul le dossier d’une personne partie peut être retiré.',
  'errors.hr.import_bad_amount': 'Le montant de {column} n’a pas pu être lu.',
  'errors.hr.import_bad_date': 'Une date n’a pas pu être lue. Utilisez AAAA-MM-JJ ou JJ/MM/AAAA.',
  'errors.hr.import_needs_name': 'La feuille a besoin d’une colonne avec le nom complet de chaque personne.',
  'errors.hr.import_number_of_other':
    '{name} a le numéro {number} et {known} le {theirs}, que les tableurs écrivent de la même façon. S’il s’agit de la même personne, changez d’abord le nom dans la fiche de l’employé. Sinon, donnez un autre numéro à {name}.',
  'errors.hr.import_only_name':
    'Cette ligne ne contient que le nom « {name} ». Supprimez-la si c’est un titre, ou donnez un numéro à la personne.',
  'errors.hr.import_row_no_name': 'Cette ligne n’a pas de nom.',
  'errors.hr.name_the_department': 'Donnez un nom au service.',
  'errors.hr.name_the_employee': 'Saisissez le nom de la personne.',
  'errors.hr.pay_model': 'Choisissez salaire, à l’heure, commission, à la pièce ou mixte.',
  'errors.hr.say_why': 'Dites pourquoi.',
  'errors.hr.working_day_times': 'La journée de travail doit finir après son début.',
  'errors.leave.already_decided':
    '{status, select, approved {Cette demande est déjà approuvée.} rejected {Cette demande est déjà refusée.} other {Cette demande a été annulée.}}',
  'errors.leave.decide_in_approvals': 'Cette demande se décide dans Approbations.',
  'errors.leave.ends_before_starts': 'Un congé ne peut pas finir avant de commencer.',
  'errors.leave.half_day_one_day': 'Une demi-journée porte sur un seul jour.',
  'errors.leave.holiday_exists': 'Il y a déjà un jour férié le {date}.',
  'errors.leave.how_many_days': 'Saisissez le nombre de jours.',
  'errors.leave.name_the_holiday': 'Donnez un nom au jour férié.',
  'errors.leave.name_the_type': 'Donnez un nom au type de congé.',
  'errors.leave.no_working_days': 'Il n’y a aucun jour ouvré dans ces dates.',
  'errors.leave.not_enough':
    'Cela prend {days, plural, one {# jour} other {# jours}}, et il en reste {left, plural, one {#} other {#}}.',
  'errors.leave.not_yours_to_decide': 'Ce n’est pas à vous de décider de cette demande.',
  'errors.leave.overlaps': 'Il y a déjà un congé du {from, date} au {to, date}.',
  'errors.leave.started_already': 'Ce congé a déjà commencé et ne peut donc pas être annulé.',
  'errors.leave.type_exists': 'Il y a déjà un type de congé appelé {name}.',
  'errors.payroll.bands_rise': 'Chaque tranche d’impôt doit finir au-dessus de la précédente.',
  'errors.payroll.component_exists': 'Il y a déjà un élément de paie appelé {name}.',
  'errors.payroll.draft_out_of_date':
    'Une partie du travail, des primes ou des avances de {run_no} a été réglée ou modifiée depuis sa préparation. Abandonnez ce brouillon et préparez la paie à nouveau.',
  'errors.payroll.pay_changed':
    'Les heures, congés ou impôts de {names} ont changé depuis la préparation de {run_no}. Préparez la paie à nouveau : aucune suivante ne paiera la différence.',
  'errors.payroll.last_band_open': 'La dernière tranche d’impôt n’a pas de limite supérieure.',
  'errors.payroll.more_than_owed': 'C’est plus que les {owed} encore dus.',
  'errors.payroll.name_the_component': 'Donnez un nom à l’élément de paie.',
  'errors.payroll.open_band_last': 'Seule la dernière tranche d’impôt peut être sans limite supérieure.',
  'errors.payroll.percent_too_high': 'Un pourcentage peut être de 100 au plus.',
  'errors.payroll.rate_between_0_100': 'Un taux d’impôt est entre 0 et 100 %.',
  'errors.payroll.rules_need_a_band': 'Les règles d’impôt ont besoin d’au moins une tranche.',
  'errors.payroll.waiting_for_approval': 'Cette paie attend une approbation.',
  'errors.performance.not_own_feedback': 'Vous ne pouvez pas vous donner un avis à vous-même.',
  'errors.performance.not_own_reviewer': 'Personne ne peut s’évaluer soi-même.',
  'errors.performance.review_moved_on': 'Cette évaluation a avancé et ne peut plus être modifiée.',
  'errors.performance.review_not_complete': 'Cette évaluation n’est pas encore terminée.',
  'errors.recruitment.already_hired': 'Ce candidat a déjà été embauché.',
  'errors.recruitment.hire_with_hire': 'Utilisez Embaucher pour engager quelqu’un.',
  'errors.recruitment.name_the_applicant': 'Saisissez le nom du candidat.',
  'errors.recruitment.name_the_job': 'Donnez un intitulé au poste.',
  'errors.recruitment.salary_range': 'Le haut de la fourchette de salaire est sous le bas.',
  'errors.recruitment.stage': 'Choisissez une des étapes.',
  'errors.staff.clocking_out_come_after_clocking': 'Le départ doit être pointé après l’arrivée.',
  'errors.staff.commission_percentage_between_0_100': 'Une commission est un pourcentage entre 0 et 100.',
  'errors.staff.pin_does_not_belong_anybody': 'Ce PIN n’est à personne.',
  'errors.staff.say_why_hours_being_changed': 'Dites pourquoi les heures sont modifiées.',
  'errors.staff.there_nothing_list': 'Il n’y a rien dans la liste.',
  'errors.staff.you_already_clocked': 'Vous avez déjà pointé votre arrivée.',
  'errors.staff.you_not_clocked': 'Vous n’avez pas pointé votre arrivée.',
  'errors.woo.add_api_keys_first': 'Ajoutez d’abord les clés API de la boutique.',
  'errors.woo.add_woocommerce_api_keys_connection_first':
    'Ajoutez d’abord les clés API de la boutique à la connexion.',
  'errors.woo.another_store':
    'La nouvelle adresse mène à une autre boutique, qui a besoin de sa propre connexion. Remettez l’ancienne adresse, ou déconnectez celle-ci.',
  'errors.woo.choose_least_one_order_status_counts':
    'Choisissez au moins un état dans lequel une commande compte comme vendue.',
  'errors.woo.conflict_already_been_settled': 'Ce conflit est déjà réglé.',
  'errors.woo.connection_nobody_act_save_again_while':
    'La connexion n’a personne pour agir en son nom. Enregistrez-la à nouveau en étant connecté.',
  'errors.woo.give_connection_name': 'Donnez un nom à la connexion.',
  'errors.woo.leave_username_password_out_address':
    'Ne mettez pas le nom d’utilisateur ni le mot de passe dans l’adresse.',
  'errors.woo.not_web_address_should_look_like':
    'Ce n’est pas une adresse web. Elle doit ressembler à https://shop.example.com.',
  'errors.woo.only_job_stopped_set_aside': 'Seule une tâche arrêtée peut être écartée.',
  'errors.woo.only_job_stopped_tried_again': 'Seule une tâche arrêtée peut être réessayée.',
  'errors.woo.order_number_currency_but_till_counts':
    'La commande {number} est en {currency}, mais la caisse compte en {currency2}.',
  'errors.woo.person_who_set_up_connection_been':
    'La personne qui a configuré cette connexion a été désactivée. Enregistrez-la à nouveau avec un autre compte.',
  'errors.woo.person_who_set_up_connection_no':
    'La personne qui a configuré cette connexion n’existe plus. Enregistrez-la à nouveau avec un autre compte.',
  'errors.woo.public_webhook_address_must_use_https': 'L’adresse publique doit être en https.',
  'errors.woo.public_webhook_address_not_web_address': 'L’adresse publique n’est pas une adresse web.',
  'errors.woo.sku_taken_on_website':
    'Le site utilise le SKU {sku} pour autre chose, par exemple une variante ou un pack. Donnez un autre SKU à l’un des deux.',
  'errors.woo.turn_webhooks_enter_public_https_address':
    'Activez d’abord les webhooks et saisissez l’adresse publique https.',
  'errors.woo.website_must_use_https_keys_never':
    'Le site doit être en https, pour que les clés ne voyagent jamais en clair.',
  'errors.ai.proposal_expired':
    'Ce brouillon a expiré. Demandez-le à nouveau à l’assistant si vous le voulez toujours.',
  'errors.ai.brief_not_allowed': 'Votre rôle ne règle pas le bilan du matin.',
  'errors.ai.brief_off': 'Le bilan du matin est désactivé.',
  'errors.ai.brief_other_device':
    'Le bilan du matin est envoyé par une autre caisse. Envoyez-le de là-bas, ou désactivez-le et réactivez-le ici.',
  'errors.ai.allowance_used':
    'Les questions de ce mois sont épuisées. Le quota se renouvelle le mois prochain.',
  'errors.ai.busy': 'L’assistant est occupé pour le moment. Réessayez dans une minute.',
  'errors.ai.busy_here': 'L’assistant répond encore ici. Attendez-le, ou arrêtez-le d’abord.',
  'errors.ai.chat_off':
    'Les questions à l’assistant sont désactivées pour cette entreprise. Un propriétaire ou un administrateur les active dans Paramètres › Assistant IA.',
  'errors.ai.conversation_not_found': 'Cette conversation est introuvable.',
  'errors.ai.failed': 'L’assistant n’a pas pu répondre. Réessayez.',
  'errors.ai.findings_off':
    'Les constats sont désactivés pour cette entreprise. Activez-les dans Paramètres › Assistant IA.',
  'errors.ai.insight_not_found': 'Ce constat n’existe plus.',
  'errors.ai.not_enabled': 'L’assistant n’est pas activé pour cette entreprise.',
  'errors.ai.offline': 'L’assistant a besoin d’internet, et cette caisse est hors ligne.',
  'errors.ai.proposal_decided': 'Ce brouillon a déjà été approuvé ou abandonné.',
  'errors.ai.proposal_not_allowed':
    'Votre rôle n’approuve pas ce type de brouillon. Demandez à quelqu’un qui le peut.',
  'errors.ai.proposal_not_found': 'Ce brouillon n’existe plus.',
  'errors.ai.proposal_interrupted':
    'Une approbation précédente de ce brouillon a été interrompue. Ouvrez l’écran pour voir si elle est passée.',
  'errors.ai.module_off': 'Activez d’abord le module « {module} », dans Paramètres › Modules.',
  'errors.ai.no_relay':
    'Cette caisse n’est pas connectée au service cloud de Zorvaline, qui rédige les réponses de l’assistant.',
  'errors.ai.service_off': 'L’assistant n’est pas disponible pour le moment.',
  'errors.ai.step_failed': 'Recherche impossible',
  'errors.ai.step_looking': 'Recherche des chiffres…',
  'errors.ai.step_refused': 'Votre rôle ne montre pas cela',
  'errors.ai.too_long':
    'Cela demande plus de recherches qu’une question n’en permet. Demandez-en une plus petite partie.',
};
