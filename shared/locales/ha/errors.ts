/*
 * Gives the Hausa wording for failures and refusals across the program, from field validation and
 * missing records to stock, sales, payroll, printing and website sync, plus some status lines that
 * report success. Data flows one way: a key selects a template, and named values then fill its
 * slots or choose a plural or select branch. Several entries are fragments rather than sentences,
 * meant to be placed inside another entry's slot, so their capitals and closing punctuation depend
 * on the text around them. Nothing here checks a rule; limits written into the text are only words
 * and must agree with the code that enforces them.
 */
import type { Texts } from '../texts.ts';

/**
 * Slot names are case-sensitive, as in {fieldKey} and {MAX_CUSTOM_FILE_KB}. Select branch names
 * are matched values, never translated; an unlisted value takes other, so a new po_status would
 * read as cancelled (an soke) until it gets a branch. Plurals in one text resolve separately:
 * errors.leave.not_enough with days 5 and left 1 gives "kwanaki 5, saura kwana 1". Outside a
 * plural, # is literal: "Oda #{number}" with 1042 prints "Oda #1042". The errors.answer texts lack
 * a final stop because answer_refused_and_more continues after {answer_problem}. The password and
 * PIN limits are worded under both errors.validation and errors.auth, so change both.
 */
export const errors: Texts = {
  'errors.session_ended': 'Lokacin shigarka ya ƙare. Ka sake shiga.',
  'errors.unauthenticated': 'Fara shiga tukuna.',
  'errors.permission_named':
    'Wannan yana buƙatar izinin «{right}», wanda matsayinka ba shi da shi. Mai kula da masu amfani zai iya bayarwa.',
  'errors.permission': 'Ba ka da izinin yin wannan. Tambayi mai gudanarwa.',
  'errors.forbidden': 'Ba ka da izinin yin wannan.',
  'errors.invalid_credentials': 'Sunan shiga ko kalmar sirri ba daidai ba ne.',
  'errors.user_inactive': 'An kashe wannan asusu. Tambayi mai gudanarwa.',
  'errors.duplicate': 'Akwai wani abu mai irin wannan suna ko lamba tuni.',
  'errors.in_use': 'Ana amfani da wannan a wani wuri, don haka ba za a iya cire shi ba.',
  'errors.busy': 'Ana amfani da bayananka yanzu. Sake gwadawa nan gaba kaɗan.',
  'errors.schema':
    'Bayananka ba su dace da wannan sigar Zorvaline ba. Sake kunna ta, ka tuntuɓi tallafi idan bai gyaru ba.',
  'errors.disk_full': 'Babu sauran wuri a faifan kwamfuta. Ka share wasu abubuwa, sannan ka sake gwadawa.',
  'errors.not_writable': 'Ba a iya adanawa a can. Zaɓi wani babban fayil ko wani suna.',
  'errors.unexpected': 'An samu matsala. Sake gwadawa.',
  'errors.ipc.action_not_available': 'Ba za a iya yin wannan aiki ba.',
  'errors.ipc.action_not_available_version': 'Ba za a iya yin wannan aiki a wannan siga ba.',
  'errors.ipc.feature_not_enabled_your_business': 'Ba a kunna wannan fasali a kasuwancinka ba.',
  'errors.validation.one_decimal_place': 'Yi amfani da lamba ɗaya bayan digo kaɗai',
  'errors.validation.listed_once': 'Ana iya jera kowane ɓangare sau ɗaya kaɗai',
  'errors.validation.margin_under_100': 'Dole kason riba ya yi ƙasa da 100%.',
  'errors.validation.use_8_10_characters': 'Yi amfani da haruffa 8 zuwa 10',
  'errors.validation.use_8_10_letters_digits': 'Yi amfani da haruffa ko lambobi 8 zuwa 10',
  'errors.validation.choose_time_such_as_0730': 'Zaɓi lokaci kamar 07:30',
  'errors.validation.use_date_or_month_day':
    'Yi amfani da kwanan wata kamar 2026-01-31, ko 01-31 don kowace shekara',
  'errors.validation.business_code_six_digits': 'Lambar kasuwanci lambobi shida ce',
  'errors.validation.use_date_yyyy_mm_dd': 'Yi amfani da kwanan wata kamar 2026-01-31',
  'errors.validation.use_time_like_0900': 'Yi amfani da lokaci kamar 09:00',
  'errors.validation.not_custom_field': 'Wannan ba filin ƙari ba ne',
  'errors.validation.too_many_custom_fields': 'Filayen ƙari sun yi yawa',
  'errors.validation.use_language_code': 'Yi amfani da lambar harshe kamar fr ko yo',
  'errors.validation.use_hex_colour': 'Yi amfani da lambar launi mai haruffa shida, misali #4f46e5',
  'errors.validation.choose_time_zone': 'Zaɓi lokacin yanki daga jeri',
  'errors.validation.name_every_level': 'Sa wa kowane mataki suna',
  'errors.validation.ten_levels_most': 'Matakai goma ne mafi yawa',
  'errors.validation.workflow_needs_level': 'Tsarin da aka kunna na buƙatar aƙalla mataki ɗaya',
  'errors.validation.name_every_department': 'Sa wa kowane sashen aiki suna',
  'errors.validation.thirty_departments_most': 'Sassan aiki talatin ne mafi yawa',
  'errors.validation.department_listed_once': 'Ana jera kowane sashen aiki sau ɗaya',
  'errors.validation.use_currency_code': 'Yi amfani da lambar kuɗi mai haruffa uku',
  'errors.validation.offer_one_period': 'Ka bayar da aƙalla lokaci ɗaya',
  'errors.validation.default_period_offered':
    'Dole lokacin da allon bayanai ke buɗewa da shi ya kasance cikin waɗanda ake bayarwa',
  'errors.validation.use_phone_digits': 'Yi amfani da lambobi, ana iya sa + a farko',
  'errors.validation.use_time_hh_mm': 'Yi amfani da lokaci kamar 09:00',
  'errors.validation.required': 'Akwai filin dole da ba a cika ba',
  'errors.validation.field_required': 'Dole a cika {field}',
  'errors.validation.invalid': 'Bayanin da aka bayar bai dace ba',
  'errors.validation.field_invalid': '{field} bai dace ba',
  'errors.validation.add_item_cart': 'Ƙara aƙalla kaya ɗaya a kwando',
  'errors.validation.add_item_quote': 'Ƙara aƙalla kaya ɗaya a takardar farashi',
  'errors.validation.give_field_label': 'Sa wa filin lakabi',
  'errors.validation.label_under_80_characters': 'Kada lakabin ya wuce haruffa 80',
  'errors.validation.field_most_100_choices': 'Fili na iya samun zaɓuɓɓuka 100 mafi yawa',
  'errors.validation.pattern_under_200_characters': 'Kada tsarin ya wuce haruffa 200',
  'errors.validation.add_one_garment': 'Ƙara aƙalla kaya ɗaya',
  'errors.validation.enter_valid_email': 'Shigar da adireshin imel daidai',
  'errors.validation.username_least_3_characters': 'Dole sunan shiga ya kai haruffa 3 aƙalla',
  'errors.validation.use_username_characters': 'Yi amfani da haruffa, lambobi, ɗigo ko layuka',
  'errors.validation.password_least_6_characters': 'Dole kalmar sirri ta kai haruffa 6 aƙalla',
  'errors.validation.pin_4_8_digits': 'Dole PIN ya kasance lambobi 4 zuwa 8',
  'errors.validation.assign_one_role': 'Bayar da aƙalla muƙami ɗaya',
  'errors.validation.add_one_measurement': 'Ƙara aƙalla awo ɗaya',
  'errors.validation.say_why_order_cancelled': 'Faɗi dalilin soke odar',
  'errors.validation.choose_weekday_send': 'Zaɓi ranar mako da za a aika',
  'errors.validation.choose_month_day_send': 'Zaɓi ranar wata da za a aika',
  'errors.validation.add_one_recipient': 'Ƙara aƙalla adireshin imel ko lambar WhatsApp ɗaya',
  'errors.validation.period_starts_before_ends': 'Dole lokacin ya fara kafin ya ƙare',
  'errors.validation.period_five_years_less': 'Zaɓi lokacin da bai wuce shekara biyar ba',
  'errors.validation.use_https_address':
    'Yi amfani da adireshin https, ko http don sabar da ke network ɗinka kaɗai',
  'errors.validation.whole_folder_path': 'Shigar da cikakken adireshin babban fayil ɗin',
  'errors.validation.use_date_like_2026_01_31': 'Yi amfani da kwanan wata kamar 2026-01-31',
  'errors.validation.say_where_fields_go': 'Faɗi inda kowane fili ke zuwa a yanar gizo',
  'errors.validation.use_woocommerce_property':
    'Yi amfani da sunan filin WooCommerce, ko meta: da makullin filin ƙari',
  'errors.validation.name_connection': 'Sa wa haɗin suna',
  'errors.validation.enter_website_address': 'Shigar da adireshin yanar gizo',
  'errors.validation.consumer_key': 'Liƙa duk consumer key. Yana farawa da ck_',
  'errors.validation.consumer_secret': 'Liƙa duk consumer secret. Yana farawa da cs_',
  'errors.validation.use_port_from_1024': 'Yi amfani da port daga 1024 zuwa sama',
  'errors.missing.account': 'Ba a samu asusun ba.',
  'errors.missing.applicant': 'Ba a samu mai neman aikin ba.',
  'errors.missing.appointment': 'Ba a samu alƙawarin ba.',
  'errors.missing.approval_request': 'Ba a samu neman amincewar ba.',
  'errors.missing.asset': 'Ba a samu kadarar ba.',
  'errors.missing.batch': 'Ba a samu batch ɗin ba.',
  'errors.missing.bill_materials': 'Ba a samu jerin kayan aikin ba.',
  'errors.missing.bin': 'Ba a samu gurbin ba.',
  'errors.missing.branch': 'Ba a samu reshen ba.',
  'errors.missing.brand': 'Ba a samu tambarin ba.',
  'errors.missing.category': 'Ba a samu rukunin ba.',
  'errors.missing.client': 'Ba a samu kwastoman ba.',
  'errors.missing.collection': 'Ba a samu jerin ɗinkakkun ba.',
  'errors.missing.conflict': 'Ba a samu saɓanin ba.',
  'errors.missing.consignment': 'Ba a samu kayan sayarwa a madadin ba.',
  'errors.missing.consignment_line': 'Ba a samu layin kayan sayarwa a madadin ba.',
  'errors.missing.custom_field': 'Ba a samu filin ƙarin ba.',
  'errors.missing.customer': 'Ba a samu kwastoman ba.',
  'errors.missing.customer_group': 'Ba a samu rukunin kwastomomin ba.',
  'errors.missing.delivery': 'Ba a samu kai kayan ba.',
  'errors.missing.department': 'Ba a samu sashen aikin ba.',
  'errors.missing.document': 'Ba a samu takardar ba.',
  'errors.missing.equipment': 'Ba a samu kayan aikin ba.',
  'errors.missing.expense': 'Ba a samu kashe kuɗin ba.',
  'errors.missing.expense_category': 'Ba a samu rukunin kashe kuɗin ba.',
  'errors.missing.fabric': 'Ba a samu yadin ba.',
  'errors.missing.file': 'Ba a samu fayil ɗin ba.',
  'errors.missing.file_field': 'Ba a samu filin fayiloli ba.',
  'errors.missing.fingerprint_face_sign': 'Ba a samu shiga da yatsa ko fuska ba.',
  'errors.missing.fitting': 'Ba a samu gwajin kayan ba.',
  'errors.missing.garment': 'Ba a samu kayan ɗinkin ba.',
  'errors.missing.generator': 'Ba a samu janaretan ba.',
  'errors.missing.gift_card': 'Ba a samu katin kyautar ba.',
  'errors.missing.goal': 'Ba a samu burin ba.',
  'errors.missing.group': 'Ba a samu rukunin ba.',
  'errors.missing.held_sale': 'Ba a samu cinikin da aka dakatar ba.',
  'errors.missing.holiday': 'Ba a samu ranar hutun ba.',
  'errors.missing.invoice': 'Ba a samu invois ɗin ba.',
  'errors.missing.item': 'Ba a samu kayan ba.',
  'errors.missing.job_opening': 'Ba a samu gurbin aikin ba.',
  'errors.missing.journal_entry': 'Ba a samu shigarwar lissafin ba.',
  'errors.missing.kitchen_ticket': 'Ba a samu tikitin kicin ba.',
  'errors.missing.laundry_ticket': 'Ba a samu tikitin wankin ba.',
  'errors.missing.lay_by': 'Ba a samu ajiyar kayan ba.',
  'errors.missing.layout': 'Ba a samu fasalin ba.',
  'errors.missing.leave_request': 'Ba a samu neman hutun ba.',
  'errors.missing.leave_type': 'Ba a samu irin hutun ba.',
  'errors.missing.line': 'Ba a samu layin ba.',
  'errors.missing.look': 'Ba a samu hoton kundin ba.',
  'errors.missing.material': 'Ba a samu kayan aikin ba.',
  'errors.missing.measurement': 'Ba a samu awon ba.',
  'errors.missing.measurement_profile': 'Ba a samu bayanan awon ba.',
  'errors.missing.measurement_template': 'Ba a samu samfurin awon ba.',
  'errors.missing.measurements': 'Ba a samu waɗannan awo ba.',
  'errors.missing.modifier_group': 'Ba a samu rukunin zaɓuɓɓukan ba.',
  'errors.missing.numbering_series': 'Ba a samu jerin lambobin ba.',
  'errors.missing.open_shift': 'Ba a samu shiftin ba, ko ba a buɗe yake ba yanzu.',
  'errors.missing.order': 'Ba a samu odar ba.',
  'errors.missing.order_item': 'Ba a samu kayan odar ba.',
  'errors.missing.parent_account': 'Ba a samu babban asusun ba.',
  'errors.missing.part': 'Ba a samu kayan gyaran ba.',
  'errors.missing.pay_component': 'Ba a samu ɓangaren albashin ba.',
  'errors.missing.payment_method': 'Ba a samu hanyar biyan ba.',
  'errors.missing.payroll_run': 'Ba a samu zagayen albashin ba.',
  'errors.missing.payslip': 'Ba a samu takardar albashin ba.',
  'errors.missing.person': 'Ba a samu mutumin ba.',
  'errors.missing.pick_line': 'Ba a samu layin tattarawar ba.',
  'errors.missing.pick_list': 'Ba a samu jerin tattarawar ba.',
  'errors.missing.piece_rate': 'Ba a samu kuɗin aikin gudan ba.',
  'errors.missing.pre_order': 'Ba a samu odar kafin isowar ba.',
  'errors.missing.printer': 'Ba a samu firintar ba.',
  'errors.missing.product': 'Ba a samu kayan ba.',
  'errors.missing.product_line_index': 'Ba a samu kayan da ke layi {index} ba.',
  'errors.missing.product_line_raw_name': 'Ba a samu kayan “{raw_name}” ba.',
  'errors.missing.product_variant': 'Ba a samu nau’in kayan ba.',
  'errors.missing.promotion': 'Ba a samu garaɓasar ba.',
  'errors.missing.purchase_order': 'Ba a samu odar sayen ba.',
  'errors.missing.purchase_order_item': 'Ba a samu kayan odar sayen ba.',
  'errors.missing.reminder': 'Ba a samu tunatarwar ba.',
  'errors.missing.repair': 'Ba a samu gyaran ba.',
  'errors.missing.repair_job': 'Ba a samu aikin gyaran ba.',
  'errors.missing.requisition': 'Ba a samu buƙatar kuɗin ba.',
  'errors.missing.return': 'Ba a samu mayarwar ba.',
  'errors.missing.review': 'Ba a samu kimantawar ba.',
  'errors.missing.rework': 'Ba a samu sake gyaran ba.',
  'errors.missing.role': 'Ba a samu muƙamin ba.',
  'errors.missing.sale': 'Ba a samu cinikin ba.',
  'errors.missing.sale_item': 'Ba a samu kayan cinikin ba.',
  'errors.missing.service': 'Ba a samu aikin ba.',
  'errors.missing.shift': 'Ba a samu shiftin ba.',
  'errors.missing.size_colour': 'Ba a samu wannan girma da launi ba.',
  'errors.missing.stock_count': 'Ba a samu ƙidayar kayan ba.',
  'errors.missing.stock_issue': 'Ba a samu bayar da kayan ba.',
  'errors.missing.style': 'Ba a samu salon ba.',
  'errors.missing.supplier': 'Ba a samu mai kawo kayan ba.',
  'errors.missing.supplier_return': 'Ba a samu mayarwa ga mai kawo kayan ba.',
  'errors.missing.support_request': 'Ba a samu neman tallafin ba.',
  'errors.missing.sync_job': 'Ba a samu canjin da ke jiran daidaitawa ba.',
  'errors.missing.section': 'Ba a samu wurin ba.',
  'errors.missing.table': 'Ba a samu teburin ba.',
  'errors.missing.target_table': 'Ba a samu teburin da za a matsa ba.',
  'errors.missing.task': 'Ba a samu aikin ba.',
  'errors.missing.tax_rate': 'Ba a samu harajin ba.',
  'errors.missing.time_entry': 'Ba a samu lokacin da aka rubuta ba.',
  'errors.missing.transfer': 'Ba a samu canjin wurin ba.',
  'errors.missing.transfer_line': 'Wannan layi ba ya cikin canjin wurin.',
  'errors.missing.unit': 'Ba a samu ma’aunin ba.',
  'errors.missing.user': 'Ba a samu mutumin ba.',
  'errors.missing.variant': 'Ba a samu nau’in ba.',
  'errors.missing.variation': 'Ba a samu nau’in ba.',
  'errors.missing.warehouse': 'Ba a samu siton ba.',
  'errors.missing.webhook': 'Ba a samu webhook ɗin ba.',
  'errors.missing.website_connection': 'Ba a samu haɗin yanar gizon ba.',
  'errors.missing.worker': 'Ba a samu ma’aikacin ba.',
  'errors.backup.not_written': 'Ba a iya yin kwafin ba. Duba ko ana iya rubutu a wurin ajiye kwafi.',
  'errors.backup.no_room':
    'Babu isasshen wuri a faifai don wani kwafi. Ka ba da wuri, ko ka zaɓi wani babban fayil a Saituna › Kwafin ajiya.',
  'errors.backup.no_room_to_restore':
    'Babu isasshen wuri a wannan kwamfuta don wannan kwafin. Ka ba da wuri ka sake gwadawa.',
  'errors.backup.not_copied_whole': 'Ba a iya kwafa kwafin gaba ɗaya ba. Duba faifan da yake ciki.',
  'errors.backup.already_restoring': 'Ana riga ana duba ko maido da wani kwafi.',
  'errors.backup.restoring': 'Ana maido da kwafi. Jira sai Zorvaline ya sake buɗewa.',
  'errors.data_reset.system_data_changed':
    'Sharewar za ta canja bayanan manhaja ({what}), don haka ba a cire komai ba.',
  'errors.data_reset.backup_failed':
    'Yin kwafin ya kasa, don haka ba a cire komai ba. Duba wurin ajiye kwafi a Saituna › Kwafin ajiya ka sake gwadawa.',
  'errors.data_reset.cloud_unreachable':
    'Ba a iya kaiwa ga gajimare, don haka ba a cire komai ba: sauran na’urorinka za su dawo da bayanan. Haɗa da intanet ka sake gwadawa.',
  'errors.data_reset.links_broken': 'Wasu bayanai za su nuna waɗanda babu su, don haka ba a cire komai ba.',
  'errors.data_reset.links_unresolved':
    'Ba a iya gano bayanan da suka dogara ga zaɓinka ba, don haka ba a cire komai ba.',
  'errors.data_reset.no_owner_left': 'Ba za a bar asusun mai shago ko ɗaya ba, don haka ba a cire komai ba.',
  'errors.data_reset.not_acknowledged': 'Tabbatar cewa ka fahimci ba za a iya mayar da sharewar ba.',
  'errors.data_reset.nothing_chosen': 'Zaɓi aƙalla rukunin bayanai ɗaya da za a share.',
  'errors.data_reset.owner_only': 'Mai shago kaɗai zai iya share bayanai.',
  'errors.data_reset.password_needed': 'Asusunka ba shi da kalmar sirri. Fara sa ɗaya a Mutane da muƙamai.',
  'errors.data_reset.phrase_mismatch': 'Rubuta sunan kasuwancin daidai yadda aka nuna: {phrase}',
  'errors.data_reset.plan_changed': 'Wasu bayanai sun dogara ga zaɓinka. Sake duba jerin kafin ka tabbatar.',
  'errors.data_reset.rows_remain':
    '{count, plural, one {Ba a iya share bayani # ba, don haka ba a cire komai ba.} other {Ba a iya share bayanai # ba, don haka ba a cire komai ba.}}',
  'errors.data_reset.unknown_group': 'Babu rukunin bayanai mai suna “{group}”.',
  'errors.data_reset.wrong_password': 'Kalmar sirrin ba daidai ba ce.',
  'errors.recycle.give_reason_permanently_deleting': 'Faɗi dalilin goge wannan bayani har abada.',
  'errors.recycle.kind_record_cannot_permanently_deleted':
    'Ba za a iya goge irin wannan bayani har abada ba.',
  'errors.recycle.kind_record_cannot_restored': 'Ba za a iya maido da irin wannan bayani ba.',
  'errors.recycle.meta_label_must_deleted_before':
    'Dole a fara goge {meta_label} kafin a iya goge shi har abada.',
  'errors.recycle.meta_label_not_deleted': 'Ba a goge {meta_label} ba.',
  'errors.recycle.meta_label_still_referenced_other_records':
    'Ba za a iya goge {meta_label} har abada ba: wasu bayanai na nuni da shi har yanzu.',
  'errors.recycle.only_super_admin_someone_granted':
    'Mai shago kaɗai, ko wanda aka ba izinin, zai iya goge bayanai har abada.',
  'errors.translations.bad_language':
    '“{code}” ba lambar harshe ba ce. Yi amfani da haruffa biyu ko uku, kamar yo.',
  'errors.translations.unknown_key': 'Babu rubutu mai suna “{key}”.',
  'errors.translations.too_long': 'Rubutun ya yi tsawo. Yi amfani da haruffa 4,000 mafi yawa.',
  'errors.translations.builtin_language': '{name} yana tare da Zorvaline kuma ba za a iya cire shi ba.',
  'errors.unavailable.backups_in_own_folder': 'Kasuwancinka na ajiye kwafinsa a wurin ajiyarsa kaɗai.',
  'errors.unavailable.not_available': 'Ba ya aiki yanzu',
  'errors.unavailable.reveal_file': 'Fayil ɗin na zuwa wurin saukewa na burauzarka, inda za ka iya buɗe shi.',
  'errors.unavailable.outside_storage': 'Wannan wuri ba ya cikin wurin ajiyar wannan kasuwanci.',
  'errors.unavailable.backups_not_included': 'Tsarin wannan kasuwanci bai haɗa da kwafin intanet ba.',
  'errors.unavailable.backups_not_now': 'Babu kwafin ajiya a gajimaren Zorvaline a yanzu.',
  'errors.unavailable.no_account': 'Ba a haɗa wannan kwamfuta da asusun Zorvaline ba tukuna.',
  'errors.unavailable.platform_no_key':
    'Wannan sigar ba ta da makullin tantance saitunan dandali, don haka tana aiki ba tare da su ba',
  'errors.unavailable.platform_incomplete': 'Saitunan dandali ba su cika ba',
  'errors.unavailable.platform_not_signed': 'Zorvaline ba ta sa hannu a saitunan dandali ba',
  'errors.unavailable.platform_not_settings': 'Wannan ba takardar saitunan dandali ba ce',
  'errors.unavailable.platform_malformed': 'Tsarin saitunan dandali ba daidai yake ba',
  'errors.unavailable.platform_not_read': 'Ba a iya karanta saitunan dandali ba',
  'errors.unavailable.platform_not_reached': 'Ba a iya kaiwa ga dandali ba',
  'errors.unavailable.platform_not_fetched': 'Ba a iya samo saitunan dandali ba',
  'errors.unavailable.biometric_system': 'Ba ya aiki a wannan tsarin kwamfuta',
  'errors.unavailable.touch_id':
    'Wannan Mac ba ta da Touch ID, ko ba a sa yatsa ba a saitunan kwamfutar (System Settings)',
  'errors.unavailable.windows_hello':
    'Ba a shirya Windows Hello a wannan kwamfuta ba (a Windows: Settings › Accounts › Sign-in options)',
  'errors.outlets.not_carried': 'Ba a sayar da {product} a {outlet}.',
  'errors.outlets.not_an_outlet': 'Wannan ba wurin sayarwa ba ne a wannan reshe.',
  'errors.license.main_business_type_kept':
    'Ba za a iya cire babban irin kasuwanci ba. Fara zaɓar wani babba.',
  'errors.system.demo_data_already_been_loaded_database': 'An riga an sa bayanan misali.',
  'errors.system.only_web_addresses_opened': 'Adireshin yanar gizo kaɗai za a iya buɗewa.',
  'errors.auth.current_secret_wrong': 'Kalmar sirrinka ko PIN na yanzu ba daidai ba ne.',
  'errors.visibility.not_yours':
    'Wannan bayani na wani ne. Tambayi mai gudanarwa idan kana buƙatar ganin na kowa.',
  'errors.visibility.report_compares_people':
    'Wannan rahoto na kwatanta mutane, don haka yana buƙatar izinin ganin bayanan kowa.',
  'errors.approvals.approved_earlier_level':
    'Ka amince da wani mataki a baya, don haka dole wani daban ya amince da wannan.',
  'errors.approvals.changed_meanwhile':
    'An canja {reference} a halin yanzu, jimillarsa ta zama {amount}. Sake duba shi kafin ka amince.',
  'errors.approvals.level_approved_by': 'Mataki {level}, {name}, {who} ke amincewa da shi.',
  'errors.approvals.who_has_role_or_permissions': 'mai muƙamin {roles}, ko mai izinin da aka nema ({count})',
  'errors.approvals.who_has_role': 'mai muƙamin {roles}',
  'errors.approvals.who_has_permissions': 'mai izinin da aka nema ({count})',
  'errors.approvals.who_may': 'mai izinin “{right}”',
  'errors.approvals.no_level_waiting': 'Babu matakin wannan buƙata da ke jira.',
  'errors.approvals.no_longer_waiting': 'Wannan buƙata ba ta jiran hukunci yanzu.',
  'errors.approvals.nothing_approved_area': 'Ba a amincewa da komai a sashen “{area}”.',
  'errors.approvals.say_why_being_turned_down': 'Faɗi dalilin ƙin sa.',
  'errors.approvals.someone_else_must_approve': 'Dole wani daban ya amince da abin da ka nema.',
  'errors.auth.account_signs_password_code_from':
    'Wannan asusu na shiga da kalmar sirri da lamba daga manhajar tabbatarwa.',
  'errors.auth.assign_least_one_role': 'Bayar da aƙalla muƙami ɗaya.',
  'errors.auth.authorization_failed': 'Amincewar ta kasa. Duba PIN ko kalmar sirri.',
  'errors.auth.branch_code_name_required': 'Reshe na buƙatar lamba da suna.',
  'errors.auth.device_cannot_check_fingerprint_face': 'Wannan na’ura ba ta iya duba yatsa ko fuska.',
  'errors.auth.fingerprint_face_check_did_not_pass': 'Binciken yatsa ko fuska bai yi ba.',
  'errors.auth.full_name_required': 'Shigar da cikakken sunan mutumin.',
  'errors.auth.grant_beyond_your_own': 'Ba za ka iya ba da izinin da ya wuce naka ba: {permissions}.',
  'errors.auth.holders_role_so_give_them_another':
    '{holders, plural, one {Mutum # na da wannan muƙami, don haka fara ba shi wani.} other {Mutane # na da wannan muƙami, don haka fara ba su wani.}}',
  'errors.auth.incorrect_pin': 'PIN ba daidai ba ne.',
  'errors.auth.not_picture': 'Wannan ba hoto ba ne.',
  'errors.auth.last_super_admin':
    'Fara mai da wani babban mai gudanarwa: idan babu ko ɗaya, ba wanda zai iya yin wani.',
  'errors.auth.only_super_admin_grant_super_admin':
    'Babban mai gudanarwa kaɗai zai iya mai da wani babban mai gudanarwa.',
  'errors.auth.organization_not_set_up': 'Ba a shirya kasuwancin ba tukuna.',
  'errors.auth.password_must_least_6_characters': 'Dole kalmar sirri ta kai haruffa 6 aƙalla.',
  'errors.auth.person_not_set_up_sign_device': 'Ba a shirya wannan mutum ya shiga a wannan na’ura ba.',
  'errors.auth.pin_must_4_8_digits': 'Dole PIN ya kasance lambobi 4 zuwa 8.',
  'errors.auth.own_secret_under_account':
    'Canza kalmar sirrinka ko PIN ɗinka a «Shigata», inda ake tambayar na yanzu.',
  'errors.auth.role_approves':
    'Wannan matsayi yana amincewa da: {module}. Da farko zaɓi wanda zai yi hakan a Saituna › Tsarin amincewa.',
  'errors.auth.too_many_tries': 'Bayan yunƙuri da yawa na kuskure, na gaba zai jira daƙiƙa {seconds}.',
  'errors.two_step.password_first':
    'Da farko saita kalmar sirri: da shiga ta mataki biyu, PIN kaɗai ba ya isa.',
  'errors.auth.pin_shared': 'Mutane fiye da ɗaya na da wannan PIN. Amince da sunan shiga da kalmar sirri.',
  'errors.auth.pin_shared_sign_in':
    'Mutane fiye da ɗaya na da wannan PIN. Fara zaɓar sunanka, ko ka shiga da kalmar sirri.',
  'errors.auth.provide_pin_username_password': 'Shigar da PIN, ko sunan shiga da kalmar sirri.',
  'errors.auth.role_beyond_your_own': 'Muƙamin {role} na da izinin da ya wuce naka: {permissions}.',
  'errors.auth.role_code_already_exists': 'Akwai muƙami mai wannan suna tuni.',
  'errors.auth.role_name_comes_application_so_cannot':
    '{role_name} yana tare da manhajar, don haka ba za a iya goge shi ba.',
  'errors.auth.role_name_required': 'Muƙami na buƙatar suna.',
  'errors.auth.set_password_pin_new_user': 'Sa kalmar sirri ko PIN ga sabon mutum.',
  'errors.auth.super_admin_role_cannot_modified': 'Ba za a iya canja muƙamin babban mai gudanarwa ba.',
  'errors.auth.unknown_permissions': 'Babu irin waɗannan izini: {codes}.',
  'errors.auth.user_not_allowed_authorize_action': 'Ba a yarda wannan mutum ya amince da wannan ba.',
  'errors.auth.username_already_taken': 'An riga an ɗauki wannan sunan shiga.',
  'errors.auth.username_required': 'Shigar da sunan shiga.',
  'errors.auth.view_needs_open': 'Ganin bayanan kowa na buƙatar izinin buɗe su tukuna: {codes}.',
  'errors.auth.you_cannot_disable_your_own_account': 'Ba za ka iya kashe asusunka ba.',
  'errors.auth.you_not_assigned_branch': 'Ba a sa ka a wannan reshe ba.',
  'errors.auth.only_branch_in_use': 'Wannan ne kaɗai reshen da ake amfani da shi. Ka fara buɗe wani.',
  'errors.auth.people_only_in_branch':
    'Waɗannan mutane a wannan reshe kaɗai suke aiki: {names}. Ka fara ba su wani reshe ko ka kashe asusunsu.',
  'errors.avatars.avatar_not_one_choices': 'Wannan hoto ba ya cikin zaɓuɓɓukan.',
  'errors.avatars.choose_png_jpg_webp_gif_picture': 'Zaɓi hoton PNG, JPG, WebP ko GIF.',
  'errors.avatars.only_somebody_who_manages_users_change':
    'Sai wanda ke kula da masu amfani zai iya canja hoton wani.',
  'errors.avatars.picture_larger_than_5_mb_choose': 'Hoton ya wuce 5 MB. Zaɓi ƙarami.',
  'errors.biometrics.fingerprint_face_sign_switched_off': 'An kashe shiga da yatsa ko fuska.',
  'errors.biometrics.only_owner_somebody_who_manages_users':
    'Sai mutumin kansa, ko wanda ke kula da masu amfani, zai iya cire wannan.',
  'errors.biometrics.password_not_right': 'Kalmar sirrin ba daidai ba ce.',
  'errors.biometrics.person_not_set_up_fingerprint_face':
    'Wannan mutum bai shirya shiga da yatsa ko fuska a wannan na’ura ba.',
  'errors.two_step.code_not_right': 'Lambar ba daidai ba ce.',
  'errors.two_step.code_not_right_already_been_used':
    'Lambar ba daidai ba ce, ko an riga an yi amfani da ita.',
  'errors.two_step.code_not_right_check_phones_clock':
    'Lambar ba daidai ba ce. Duba ko agogon wayar daidai yake.',
  'errors.two_step.enter_six_digit_code_from_your': 'Shigar da lambobi shida daga manhajar tabbatarwa.',
  'errors.two_step.start_setup_first': 'Fara shiryawa tukuna.',
  'errors.two_step.two_step_sign_already_turn_off':
    'Shiga mai matakai biyu a kunne yake tuni. Fara kashe shi don sake shiryawa.',
  'errors.custom_fields.add_least_one_choice': 'Ƙara aƙalla zaɓi ɗaya.',
  'errors.custom_fields.another_field_mod_label_already_stored':
    'Akwai wani fili na {mod_label} da aka adana da sunan “{fieldKey}” tuni.',
  'errors.custom_fields.choice_o_label_listed_twice': 'An jera zaɓin “{o_label}” sau biyu.',
  'errors.custom_fields.choose_allowed_file': 'Zaɓi fayil na {allowed}.',
  'errors.custom_fields.choose_what_kind_field': 'Zaɓi irin filin.',
  'errors.custom_fields.custom_fields_arrived_shape_could_not':
    'Ba a iya karanta filayen ƙari ba. Rufe fom ɗin ka sake gwadawa.',
  'errors.custom_fields.default_value_error': 'Amsar farko ba ta dace ba: {error}',
  'errors.custom_fields.every_choice_needs_label': 'Kowane zaɓi na buƙatar lakabi.',
  'errors.custom_fields.field_cannot_move_another_kind_record': 'Fili ba zai iya komawa wani irin bayani ba.',
  'errors.custom_fields.field_most_100_choices': 'Fili na iya samun zaɓuɓɓuka 100 mafi yawa.',
  'errors.custom_fields.file_could_not_read': 'Ba a iya karanta fayil ɗin ba.',
  'errors.custom_fields.file_empty': 'Fayil ɗin babu komai a ciki.',
  'errors.custom_fields.file_larger_than_limit_choose_smaller': 'Fayil ɗin ya wuce {limit}. Zaɓi ƙarami.',
  'errors.custom_fields.file_most_max_custom_file_kb': 'Fayil zai iya kaiwa {MAX_CUSTOM_FILE_KB} mafi yawa.',
  'errors.custom_fields.file_not_computer_stays_machine_added':
    'Fayil ɗin ba ya wannan kwamfuta. Yana inda aka ƙara shi.',
  'errors.custom_fields.file_not_really_extension_file': 'Wannan ba ainihin fayil na {extension} ba ne.',
  'errors.custom_fields.files_type_unknown_cannot_accepted':
    'Ba za a iya karɓar irin waɗannan fayiloli ba: {unknown}.',
  'errors.custom_fields.give_field_label': 'Sa wa filin lakabi.',
  'errors.custom_fields.keep_pattern_under_max_pattern_length':
    'Kada tsarin ya wuce haruffa {MAX_PATTERN_LENGTH}.',
  'errors.custom_fields.limits_amounts_minor_units': 'Shigar da iyakoki a matsayin kuɗi.',
  'errors.custom_fields.limits_must_numbers': 'Dole iyakoki su kasance lambobi.',
  'errors.custom_fields.limits_must_whole_numbers': 'Dole iyakoki su kasance cikakkun lambobi.',
  'errors.custom_fields.limits_must_whole_numbers_min_more':
    'Dole iyakoki su kasance cikakkun lambobi daga {min} zuwa sama.',
  'errors.custom_fields.machine_name_cannot_change_once_records':
    'Ba za a iya canja sunan ciki ba idan akwai amsoshi.',
  'errors.custom_fields.machine_name_starts_letter_uses_only':
    'Sunan ciki na farawa da harafi, yana ƙunshe da ƙananan haruffa, lambobi da layin ƙasa kaɗai.',
  'errors.custom_fields.n_answered_row_label_archive_instead':
    '{n, plural, one {Bayani # ya amsa {row_label}. Ajiye shi maimakon haka.} other {Bayanai # sun amsa {row_label}. Ajiye shi maimakon haka.}}',
  'errors.custom_fields.n_chosen_first_label_so_cannot':
    '{n, plural, one {Bayani # ya zaɓi “{first_label}”, don haka ba za a iya cire shi ba.} other {Bayanai # sun zaɓi “{first_label}”, don haka ba za a iya cire shi ba.}}',
  'errors.custom_fields.one_those_fields_not_kind_record':
    'Ɗaya daga cikin filayen ba na irin wannan bayani ba ne.',
  'errors.custom_fields.only_somebody_who_manages_mod_label':
    'Sai wanda ke kula da {mod_label} zai iya yin wannan.',
  'errors.custom_fields.pattern_not_valid_regular_expression':
    'Tsarin ba daidaitaccen regular expression ba ne.',
  'errors.custom_fields.record_no_identity_keep_answers_under':
    'Fara adana bayanin, sannan ka cika filayen ƙari.',
  'errors.custom_fields.records_answered_field_so_cannot_become':
    'Akwai bayanan da suka amsa wannan fili, don haka ba zai iya zama filin {label} ba.',
  'errors.custom_fields.records_kind_key_cannot_custom_fields':
    'Bayanai na irin “{key}” ba za su iya samun filayen ƙari ba.',
  'errors.custom_fields.role_cannot_see_field_cannot_change':
    'Muƙamin da ba ya ganin fili ba zai iya canja shi ba.',
  'errors.custom_fields.shortest_answer_cannot_longer_than': 'Mafi gajartar amsa ba za ta fi mafi tsawo ba.',
  'errors.custom_fields.smallest_value_cannot_above_largest': 'Mafi ƙaranci ba zai wuce mafi yawa ba.',
  'errors.custom_fields.there_already_field_called_clash_label': 'Akwai fili mai suna {clash_label} tuni.',
  'errors.custom_fields.there_already_field_called_samelabel':
    'Akwai fili mai suna {sameLabel_label} a {mod_label} tuni{archived, select, yes { (an ajiye)} other {}}.',
  'errors.custom_fields.there_no_custom_field_fieldkey_mod': 'Babu filin ƙari “{fieldKey}” a {mod_label}.',
  'errors.custom_fields.there_no_role_called_unknown': 'Babu muƙami mai suna {unknown}.',
  'errors.custom_fields.you_do_not_permission_change_custom': 'Ba ka da izinin canja filayen ƙari.',
  'errors.custom_fields.you_do_not_permission_change_def': 'Ba ka da izinin canja {def_label}.',
  'errors.custom_fields.you_do_not_permission_see_custom': 'Ba ka da izinin ganin filayen ƙari.',
  'errors.custom_fields.you_do_not_permission_see_mod': 'Ba ka da izinin ganin filayen ƙari na {mod_label}.',
  'errors.answer.one_option': 'Zaɓi ɗaya daga cikin zaɓuɓɓukan',
  'errors.answer.yes_or_no': 'Zaɓi eh ko a’a',
  'errors.answer.unknown_kind': 'Ba a iya cika wannan fili',
  'errors.answer.text': 'Shigar da rubutu',
  'errors.answer.email': 'Shigar da adireshin imel, kamar suna@example.com',
  'errors.answer.phone': 'Shigar da lambar waya: lambobi, tazara, + da ( )',
  'errors.answer.web_address': 'Shigar da adireshin yanar gizo, kamar https://example.com',
  'errors.answer.number': 'Shigar da lamba',
  'errors.answer.whole_number': 'Shigar da cikakkiyar lamba',
  'errors.answer.amount': 'Shigar da kuɗi',
  'errors.answer.too_large': 'Lambar ta yi girma',
  'errors.answer.date': 'Shigar da kwanan wata',
  'errors.answer.time': 'Shigar da lokaci, kamar 14:30',
  'errors.answer.date_and_time': 'Shigar da kwanan wata da lokaci',
  'errors.answer.options': 'Zaɓi daga cikin zaɓuɓɓukan',
  'errors.answer.file': 'Zaɓi fayil',
  'errors.answer.format': 'Ba a rubuta shi a tsarin da ake buƙata ba',
  'errors.answer.too_short': 'Yi amfani da aƙalla {count, plural, one {harafi #} other {haruffa #}}',
  'errors.answer.too_long': 'Yi amfani da {count, plural, one {harafi #} other {haruffa #}} mafi yawa',
  'errors.answer.decimals': 'Sa {count, plural, one {lamba #} other {lambobi #}} mafi yawa bayan digo',
  'errors.answer.least': 'Dole ya kai aƙalla {limit}',
  'errors.answer.most': 'Kada ya wuce {limit}',
  'errors.answer.choose_least': 'Zaɓi aƙalla {limit}',
  'errors.answer.choose_most': 'Zaɓi {limit} mafi yawa',
  'errors.answer.file_type': 'Zaɓi fayil na {types}',
  'errors.answer.file_size': 'Fayil ɗin ya wuce {size}',
  'errors.answer.required': 'Dole a cika wannan',
  'errors.answer.must_tick': 'Dole a yi wa wannan alama',
  'errors.custom_fields.fill_in': 'Cika {fields} kafin ka adana',
  'errors.custom_fields.answer_refused': '{field}: {answer_problem}',
  'errors.custom_fields.answer_refused_and_more': '{field}: {answer_problem} (da ƙarin {count})',
  'errors.import.price_rule_twice':
    'Yi amfani da ɗaya daga cikin markup, margin, markup_amount ko margin_amount, ba {columns} ba.',
  'errors.import.unknown_location':
    'Babu sito mai suna “{value}”. Yi amfani da suna ko lamba daga Saituna › Rassa, ko ka bar ginshiƙin babu komai.',
  'errors.catalog.margin_too_high': 'Dole kason riba ya yi ƙasa da 100%.',
  'errors.catalog.barcode_barcode_already_used_another': '{name} na da barkod {barcode} tuni.',
  'errors.catalog.batch_number_required': 'Batch na buƙatar lamba.',
  'errors.catalog.brand_name_required': 'Tambari na buƙatar suna.',
  'errors.catalog.category_name_required': 'Rukuni na buƙatar suna.',
  'errors.catalog.each_component_needs_quantity_greater': 'Kowane kayan haɗi na buƙatar yawa fiye da sifili.',
  'errors.catalog.minimum_price_cannot_exceed_selling_price':
    'Mafi ƙarancin farashi ba zai wuce farashin sayarwa ba.',
  'errors.catalog.name_required': 'Sabon kaya na buƙatar suna.',
  'errors.catalog.prices_cannot_negative': 'Farashi ba ya yin ƙasa da sifili.',
  'errors.catalog.product_already_exists_enable_update':
    'Akwai wannan kaya tuni. Bari shigo da fayil ya sabunta kayan da ake da su don canja shi.',
  'errors.catalog.product_deleted':
    'An goge wannan kayan kafin a adana shi, don haka ba za a iya gyara shi ba.',
  'errors.catalog.product_name_required': 'Kaya na buƙatar suna.',
  'errors.catalog.product_no_longer_exists': 'Babu wannan kaya yanzu.',
  'errors.catalog.quantity_cannot_negative': 'Yawa ba ya yin ƙasa da sifili.',
  'errors.catalog.sku_sku_already_used_another_product': 'Wani kaya na amfani da lamba {sku} tuni.',
  'errors.catalog.something_cannot_made_out_itself': 'Ba za a iya yin abu daga kansa ba.',
  'errors.catalog.component_has_variants':
    '{name} yana da nau’o’i, kuma babu abin da ke nuna wanda za a ɗauka. Zaɓi kaya marar nau’o’i.',
  'errors.catalog.component_of_set':
    '{name} yana cikin {set}, wanda ba za a iya sayar da shi ba bayan haka. Fara cire shi daga ciki.',
  'errors.catalog.still_in_stock':
    'Har yanzu akwai {name} a ajiye. Fara mayar da yawansa 0, domin darajarsa ta fita daga lissafi ita ma.',
  'errors.catalog.stock_in_other_unit':
    'Akwai {name} a ajiye, kuma {unit} ɗaya yana ɗauke da wani yawa daban. Mayar da yawansa 0 kafin ka ƙirga shi da wannan ma’auni.',
  'errors.catalog.component_is_set':
    '{name} shi ma an haɗa shi ne daga wasu kaya. Ƙara waɗancan a maimakonsa.',
  'errors.catalog.ingredient_of_option':
    'Zaɓin “{option}” yana cinye {name}, kuma bayan haka ba zai iya nuna wanda za a ɗauka ba. Fara cire shi daga ciki.',
  'errors.catalog.there_already_brand_called_input_name': 'Akwai tambari mai suna {input_name} tuni.',
  'errors.catalog.there_already_unit_called_input_name': 'Akwai ma’auni mai suna {input_name} tuni.',
  'errors.catalog.two_these_made_out_each_other': 'Biyu daga cikin waɗannan an yi kowane daga ɗayan.',
  'errors.catalog.unit_name_required': 'Ma’auni na buƙatar suna.',
  'errors.catalog.variant_name_required': 'Nau’i na buƙatar suna.',
  'errors.catalog.variant_sku_sku_already_exists': 'Akwai nau’i mai lamba {sku} tuni.',
  'errors.import.ambiguous_name': 'Kaya fiye da ɗaya na da suna “{name}”. Bayar da lambarsa ko barkod.',
  'errors.import.bad_change': '“{value}” ba canjin farashi ba ne.',
  'errors.import.check_gone': 'Dubawar ta ƙare. Sake zaɓar fayil ɗin.',
  'errors.import.check_incomplete':
    'Ba a duba fayil ɗin har ƙarshe ba, don haka ba a shigo da komai ba. Sake zaɓar fayil ɗin.',
  'errors.import.duplicate_in_file': '{column} “{value}” yana layi {row} tuni.',
  'errors.import.name_twice':
    '“{name}” yana layi {row} ma. Rubuta bambancin a sunayen, kamar girma, ko ka haɗa su a layi ɗaya.',
  'errors.import.no_identifier': 'Wannan layi ba shi da lamba, barkod ko sunan da za a gano kaya da shi.',
  'errors.import.not_a_number': '{column}: “{value}” ba lamba ba ce.',
  'errors.import.not_yes_no': '{column}: “{value}” ba eh ba ce, ba a’a ba ce.',
  'errors.import.unknown_pack':
    "Guda nawa ke cikin “{unit}” ɗaya? Rubuta adadi da kuɗin kowane guda, ko ƙara ma'aunin a kayan.",
  'errors.import.price_of_pack':
    'Barkod {barcode} na fakitin guda {count} ne. Rubuta farashin guda ɗaya, tare da lambarsa.',
  'errors.import.several_barcodes':
    '“{value}” barkod ne fiye da ɗaya. Bar ɗaya a nan, sannan ka ƙara sauran a kan kayan daga baya.',
  'errors.import.two_columns':
    'Ginshiƙan “{first}” da “{second}” duka suna ba da {column}, kuma sun bambanta. Goge ko sauya sunan ɗaya a maƙunsar, ko sa jeri ɗaya ƙasa da ɗayan, sannan ka sake zaɓar fayil ɗin.',
  'errors.import.lost_digits':
    '{column}: maƙunsar ya sa sifili a madadin lambobin ƙarshe na “{value}”. Sake ɗauko ginshiƙin daga asalin fayil ɗin, kuma ka fara mayar da shi rubutu.',
  'errors.import.code_of_other':
    '{code} a nan lambar {known} ce, ba ta {name} ba. Wataƙila ta mai kawo kaya ce. Gyara ta, ko ka cire wannan ginshiƙin a ƙasa.',
  'errors.import.product_twice': '{name} yana cikin fayil ɗin sau biyu.',
  'errors.import.code_as_date':
    '{column}: manhajar lissafi ta mayar da lambar zuwa kwanan wata “{value}”. Mayar da ginshiƙin rubutu a can, sake rubuta lambar, sannan ka adana fayil ɗin.',
  'errors.import.too_many_cells':
    'Layi na {row} yana da ƙima fiye da taken ginshiƙai, don haka za su shiga ginshiƙan da ba nasu ba. Gyara shi a manhajar lissafi, sannan ka sake adana fayil ɗin.',
  'errors.import.unsure_letters':
    'Ba a iya karanta haruffan wannan fayil da tabbaci ba. Adana shi a manhajar lissafi a matsayin “CSV UTF-8”, sannan ka sake zaɓar sa.',
  'errors.import.formula_error':
    '{column}: wata dabara a manhajar lissafi ta gaza, ta bar “{value}”. Gyara ta a can, sannan ka sake adana fayil ɗin.',
  'errors.import.lost_letters':
    '{column}: “{value}” ya rasa haruffansa. Adana fayil ɗin a manhajar lissafi a matsayin “CSV UTF-8”, sannan ka sake zaɓar sa.',
  'errors.import.shortened_number':
    '{column}: an gajarta “{value}” a fayil ɗin. Nuna ginshiƙin da cikakkun lambobi, sannan ka sake adana shi.',
  'errors.import.too_many_rows': 'Fayil na iya samun layuka {max} mafi yawa.',
  'errors.import.workbook':
    'Wannan littafin lissafi ne. Adana shi a matsayin fayil na CSV a manhajar lissafinka, sannan ka zaɓi wancan.',
  'errors.import.unknown_supplier':
    'Babu mai kawo kaya mai suna “{value}”. Ka fara ƙara shi, ko ka cire wannan ginshiƙin a ƙasa.',
  'errors.import.unknown_tax_rate':
    'Babu haraji “{value}”. Ƙara shi a Saituna › Biyan kuɗi da haraji, ko ka rubuta a fayil ɗin kason harajin da kake da shi.',
  'errors.modifiers.add_least_one_option_group': 'Ƙara aƙalla zaɓi ɗaya a rukunin.',
  'errors.modifiers.give_group_name': 'Sa wa rukunin suna.',
  'errors.modifiers.ingredient_o_name_not_catalogue': 'Kayan haɗin {o_name} ba ya cikin jerin kaya.',
  'errors.modifiers.ingredient_has_serials':
    'Ana sayar da {name} da lambar siriyal, don haka zaɓi ba zai iya cinye shi ba. Sayar da shi shi kaɗai ko a cikin ƙunshi.',
  'errors.modifiers.o_name_group_twice': '{o_name} yana cikin rukunin sau biyu.',
  'errors.modifiers.only_max_select_ticked_start': '{max_select} kaɗai za a iya riga a zaɓa.',
  'errors.modifiers.price_o_name_not_valid': 'Farashin {o_name} bai dace ba.',
  'errors.modifiers.product_name_m_name_no_longer': '{product_name}: ba a ƙara bayar da {m_name}.',
  'errors.modifiers.product_name_m_name_not_offered': '{product_name}: ba a bayar da {m_name} tare da shi.',
  'errors.modifiers.product_name_problem': '{product_name}: {problem}',
  'errors.modifiers.say_how_much_ingredient_o_name': 'Faɗi yawan kayan haɗin da {o_name} ke ci.',
  'errors.promotions.another_live_promotion_already_uses':
    'Wata garaɓasa da ke aiki na amfani da wannan lamba tuni.',
  'errors.promotions.buy_x_get_y_needs_both':
    'Sayi X, samu Y na buƙatar yawan da za a saya da yawan na kyauta.',
  'errors.promotions.coupon_code_required': 'Lambar rangwame na buƙatar lamba.',
  'errors.promotions.days_numbered_1_monday_7_sunday': 'Ana ƙidaya ranaku daga 1 (Litinin) zuwa 7 (Lahadi).',
  'errors.promotions.end_time_like_19_00': 'Rubuta lokacin ƙarewa kamar 19:00.',
  'errors.promotions.percentage_cannot_exceed_100': 'Kaso ba ya wuce 100.',
  'errors.promotions.promotion_name_required': 'Garaɓasa na buƙatar suna.',
  'errors.promotions.start_time_like_17_00': 'Rubuta lokacin farawa kamar 17:00.',
  'errors.promotions.value_cannot_negative': 'Daraja ba ta yin ƙasa da sifili.',
  'errors.units.not_for_product':
    'Ba a ƙidaya {product} da wannan ma’auni. Fara ƙara shi a Ma’aunai da juyawa.',
  'errors.units.same_as_stock': '{unit} shi ne ma’aunin da ake ajiye {product} da shi tuni.',
  'errors.units.bad_factor': 'Faɗi yawan {stock} a cikin {unit} ɗaya: lamba fiye da sifili.',
  'errors.units.twice': 'An jera {unit} sau biyu na {product}.',
  'errors.units.needs_decimals':
    'Dole {stock} ya yarda da rabi (kamar 0.5) don {unit} ya yi aiki, domin {unit} ɗaya ba cikakken adadin {stock} ba ne.',
  'errors.units.no_stock_unit': 'Fara ba {product} ma’auninsa; daga shi ake ƙidaya juyawa.',
  'errors.inventory.warehouses_hold_stock':
    'Akwai kaya har yanzu a {places}. Kai su babban siton kowane reshe kafin ka kashe sito.',
  'errors.inventory.warehouses_in_transit':
    'Akwai kaya a kan hanya tsakanin sito ({count}). Karɓe su kafin ka kashe sito.',
  'errors.inventory.add_least_one_item': 'Ƙara aƙalla kaya ɗaya.',
  'errors.inventory.approver_not_active_user': 'Mai amincewar ba mai amfani mai aiki ba ne.',
  'errors.inventory.bin_code_required': 'Gurbi na buƙatar lamba.',
  'errors.inventory.count_already_being_applied': 'Ana riga ana amfani da wannan ƙidaya.',
  'errors.inventory.count_already_completed': 'An riga an gama wannan ƙidaya.',
  'errors.inventory.before_count':
    'Ba a yi rikodin komai ba tukuna. Ku sake gwadawa idan kun san ko waɗannan kaya sun iso ko sun fita kafin ƙidaya.',
  'errors.inventory.moved_by_hand':
    'Ba a yi rikodin komai ba tukuna. Ku sake gwadawa idan kun san ko an riga an ƙara ko an cire waɗannan kaya da hannu.',
  'errors.inventory.count_being_applied_right_now': 'Ana amfani da wannan ƙidaya yanzun nan.',
  'errors.inventory.count_moves_more_stock_value_than':
    'Wannan ƙidaya ta motsa darajar kaya fiye da abin da aka yarda ba tare da amincewa ba.',
  'errors.inventory.count_needs_approval': 'Dole a amince da wannan ƙidaya kafin a yi amfani da ita.',
  'errors.inventory.count_no_longer_open': 'Wannan ƙidaya ba a buɗe take ba yanzu.',
  'errors.inventory.count_not_running': 'Ba a amfani da wannan ƙidaya.',
  'errors.inventory.movement_quantity_must_non_zero_number': 'Motsi na buƙatar yawan da ba sifili ba.',
  'errors.inventory.no_change_quantity': 'Yawan bai canja ba.',
  'errors.inventory.not_kept_in_stock': 'Ba a ajiye yawan {name}, don haka ba za a iya ƙarawa ba.',
  'errors.inventory.no_warehouse_configured': 'Ba a shirya sito ga wannan reshe ba.',
  'errors.inventory.not_enough_stock_p_name_available': '{p_name} bai isa ba: akwai {before}.',
  'errors.inventory.not_enough_stock_selected_batch': 'Babu isasshen kaya a batch ɗin da aka zaɓa.',
  'errors.inventory.not_enough_stock_selected_bin': 'Babu isasshen kaya a gurbin da aka zaɓa.',
  'errors.inventory.nothing_been_counted_yet_enter_least':
    'Ba a ƙidaya komai ba tukuna. Shigar da aƙalla yawa ɗaya.',
  'errors.inventory.only_draft_transfers_edited': 'Daftarin canjin wuri kaɗai za a iya gyarawa.',
  'errors.inventory.quantities_must_positive': 'Dole yawa ya wuce sifili.',
  'errors.inventory.source_destination_warehouses_must_differ': 'Zaɓi sito biyu daban-daban.',
  'errors.inventory.transfer_already_been_dispatched': 'An riga an aika kayan wannan canjin wuri.',
  'errors.inventory.transfer_must_dispatched_before_received': 'Dole a aika kayan kafin a karɓe su.',
  'errors.inventory.user_not_allowed_approve_stock':
    'Ba a yarda wannan mutum ya amince da canjin yawan kaya ba.',
  'errors.inventory.write_off_adds_stock':
    'Cirewa daga lissafi na fitar da kaya. {quantity} ya fi {available} da ake da shi.',
  'errors.inventory.warehouse_code_name_required': 'Sito na buƙatar lamba da suna.',
  'errors.serials.enter_least_one_serial_number': 'Shigar da aƙalla lambar siriyal ɗaya.',
  'errors.serials.input_name_sold_serial_number_choose':
    'Ana sayar da {input_name} da lambar siriyal. Zaɓi {quantity}.',
  'errors.serials.input_name_tracked_serial_number_quantity':
    'Ana bin {input_name} da lambar siriyal: an karɓi {quantity}, an shigar da {length}.',
  'errors.serials.only_onshelf_product_name_shelf_known':
    '{onShelf} na {product_name} kaɗai ke ajiye, an san {known} daga cikinsu tuni, don haka za a iya ƙara {count}.',
  'errors.serials.product_name_not_tracked_serial_number': 'Ba a bin {product_name} da lambar siriyal.',
  'errors.serials.s_already_record_product': 'An riga an rubuta {s} na wannan kaya.',
  'errors.serials.s_list_twice': '{s} na cikin jerin sau biyu.',
  'errors.serials.same_serial_input_name_twice': 'An zaɓi lambar siriyal ɗaya ta {input_name} sau biyu.',
  'errors.serials.serial_already_been_sold': 'An riga an sayar da {serial}.',
  'errors.serials.of_other_variant': '{serial} na wani nau’i ne dabam, ba na {input_name} ba.',
  'errors.serials.not_here': '{serial} ba ya cikin kayan da ke can.',
  'errors.serials.more_than_pieces':
    'Zaɓi lambobin siriyal {quantity} a mafi yawa: ba guda fiye da haka za su fita ba.',
  'errors.serials.serial_not_record_input_name': 'Ba a rubuta {serial} na {input_name} ba.',
  'errors.stock_issues.batch_name_not_store_being_issued':
    'Wannan batch na {it_name} ba ya siton da ake bayarwa daga cikinsa.',
  'errors.stock_issues.choose_department_warehouse_stock': 'Zaɓi sashen aiki ko siton da kayan nasa ne.',
  'errors.stock_issues.choose_selling_point_stock_going': 'Zaɓi wurin sayarwar da kayan za su je.',
  'errors.stock_issues.choose_which_p_name_wanted': 'Zaɓi wane {p_name} ake so.',
  'errors.stock_issues.from_name_purpose_word_not_store':
    '{from_name} {purpose, select, selling {wurin sayarwa} other {wurin sarrafawa}} ne, ba sito ba.',
  'errors.stock_issues.hand_over_least_one_item_cancel': 'Miƙa aƙalla kaya ɗaya, ko ka soke bayar da kayan.',
  'errors.stock_issues.issue_already_been_handed_over_closed':
    'An riga an miƙa ko an rufe wannan bayar da kaya.',
  'errors.stock_issues.issue_approved_before_store_hands':
    'Dole a amince da bayar da kaya kafin sito ya miƙa su.',
  'errors.stock_issues.more_name_than_asked_cannot_handed':
    'Ba za a iya miƙa {it_name} fiye da abin da aka nema ba.',
  'errors.stock_issues.more_name_than_handed_over_cannot':
    'Ba za a iya karɓar {it_name} fiye da abin da aka miƙa ba.',
  'errors.stock_issues.name_purpose_word_stock_value_goes':
    '{wanted, select, selling {Kayan sayarwa na zuwa wurin sayarwa, {to_name} kuwa ba haka yake ba.} other {Kayan amfani na zuwa wurin sarrafawa, {to_name} kuwa ba haka yake ba.}}',
  'errors.stock_issues.only_issue_nobody_approved_handed_over':
    'Sai bayar da kayan da ba a amince da shi ko aka miƙa ba za a iya canjawa.',
  'errors.stock_issues.only_issue_not_been_handed_over':
    'Sai bayar da kayan da ba a miƙa ba za a iya tsayarwa.',
  'errors.stock_issues.only_issue_waiting_approval_approved':
    'Sai bayar da kayan da ke jiran amincewa za a iya amincewa da shi.',
  'errors.stock_issues.only_left_name_come_back_what':
    '{left} na {it_name} kaɗai zai iya dawowa daga abin da aka bayar.',
  'errors.stock_issues.only_person_who_asked_approver_cancel':
    'Sai wanda ya nema, ko mai amincewa, zai iya soke shi.',
  'errors.stock_issues.only_person_who_asked_approver_change':
    'Sai wanda ya nema, ko mai amincewa, zai iya canja shi.',
  'errors.stock_issues.only_stock_arrived_been_issued_use': 'Sai kayan da suka iso za a iya dawo da su.',
  'errors.stock_issues.only_stock_way_warehouse_signed':
    'Sai kayan da ke kan hanyar zuwa sito za a iya sa wa hannu.',
  'errors.stock_issues.p_name_not_kept_stock_so':
    'Ba a ajiye yawan {p_name}, don haka ba za a iya bayar da shi ba.',
  'errors.stock_issues.quantities_handed_over_cannot_less_than':
    'Yawan da aka miƙa ba ya yin ƙasa da sifili.',
  'errors.stock_issues.quantities_must_more_than_nothing': 'Dole yawa ya wuce sifili.',
  'errors.stock_issues.quantities_received_cannot_less_than': 'Yawan da aka karɓa ba ya yin ƙasa da sifili.',
  'errors.stock_issues.quantities_returned_cannot_less_than':
    'Yawan da aka dawo da shi ba ya yin ƙasa da sifili.',
  'errors.stock_issues.say_how_much_something_coming_back': 'Faɗi yawan abin da zai dawo.',
  'errors.stock_issues.say_why_being_cancelled': 'Faɗi dalilin soke shi.',
  'errors.stock_issues.somebody_other_than_person_who_asked':
    'Dole wani ban da wanda ya nema ya amince da shi.',
  'errors.stock_issues.stock_go_somewhere_other_than_store':
    'Dole kayan su je wani wuri ban da siton da suka fito.',
  'errors.stock_issues.stock_issuing_switched_off_manager_turn':
    'An kashe bayar da kaya. Mai gudanarwa na iya kunna shi a Saituna.',
  'errors.stock_issues.stock_left_store_brought_back_return':
    'Kayan sun bar sito. Ana dawo da su ta hanyar mayarwa.',
  'errors.stock_issues.you_not_allowed_see_stock_issues': 'Ba ka da izinin ganin bayar da kaya.',
  'errors.stock_issues.you_not_allowed_what': 'Ba ka da izinin yin wannan ({permission}).',
  'errors.warehouse.add_least_one_line_pick': 'Ƙara aƙalla layi ɗaya da za a tattara.',
  'errors.warehouse.bin_b_code_no_longer_use': 'Ba a ƙara amfani da gurbi {b_code}.',
  'errors.warehouse.bin_belongs_different_warehouse': 'Wannan gurbi na wani sito ne.',
  'errors.warehouse.bin_from_code_holds_only_available': 'Gurbi {from_code} na da {available} kaɗai.',
  'errors.warehouse.bin_holds_only_available': 'Gurbin na da {available} kaɗai.',
  'errors.warehouse.choose_bin_line_picked_from': 'Zaɓi gurbin da aka ɗauko layin.',
  'errors.warehouse.choose_different_destination_bin': 'Zaɓi wani gurbi daban da za a sa shi.',
  'errors.warehouse.only_free_unit_s_free_pick': '{free} kaɗai za a iya ɗaukowa.',
  'errors.warehouse.only_quantity_left_pick_line': '{quantity} kaɗai ya rage a ɗauko a wannan layi.',
  'errors.warehouse.only_unassigned_unit_s_waiting_put': '{unassigned} kaɗai ke jiran jerawa.',
  'errors.warehouse.only_unstarted_pick_list_edited':
    'Sai jerin tattarawar da ba a fara ba za a iya gyarawa.',
  'errors.warehouse.pick_list_no_longer_being_picked': 'Ba a ƙara tattara wannan jeri.',
  'errors.warehouse.picked_quantity_must_greater_than_zero': 'Dole yawan da aka ɗauko ya wuce sifili.',
  'errors.warehouse.pl_status_pick_list_cannot_marked':
    'Jerin tattarawar da {pl_status, select, open {ba a fara ba} picking {ake tattarawa} picked {aka tattara} packed {aka shirya} dispatched {aka aika} other {aka soke}} ba za a iya nuna {status, select, packed {an shirya} dispatched {an aika} other {an soke}} ba.',
  'errors.warehouse.put_away_quantity_must_greater_than': 'Dole yawan da aka jera ya wuce sifili.',
  'errors.warehouse.not_sold_with':
    'Sayarwa {receipt} ba ta cire ko ɗaya daga kayan nan daga wannan sito ba.',
  'errors.warehouse.sale_undone':
    'Kayan nan ba sayayyu ba ne yanzu, ko wata kwamfuta tana aika su. Soke wannan jerin, za su koma wurarensu.',
  'errors.warehouse.quantities_must_greater_than_zero': 'Dole yawa ya wuce sifili.',
  'errors.invoices.not_allowed_convert': 'Ba ka da izinin mai da takardar farashi ciniki',
  'errors.customer_groups.group_needs_name': 'Rukuni na buƙatar suna.',
  'errors.customer_groups.group_price_cannot_negative': 'Farashin rukuni ba ya yin ƙasa da sifili.',
  'errors.customer_groups.there_already_group_called_name': 'Akwai rukuni mai suna {name} tuni.',
  'errors.customers.customer_does_not_enough_points': 'Kwastoman ba shi da isassun maki.',
  'errors.customers.customer_group_no_longer_exists': 'Babu wannan rukunin kwastomomi yanzu.',
  'errors.customers.terms_need_approval':
    'Mai kulawa ne zai amince da rukuni, mataki, iyakar bashi da kwanakin biyan kwastoma.',
  'errors.customers.customer_name_required': 'Kwastoma na buƙatar suna.',
  'errors.customers.customer_still_owes_balance_cannot':
    'Ana bin wannan kwastoma bashi har yanzu, ba za a iya goge shi ba.',
  'errors.customers.email_address_not_valid': 'Adireshin imel ɗin bai dace ba.',
  'errors.customers.phone_number_already_belongs_dup_name': 'Wannan lambar waya ta {dup_name} ce tuni.',
  'errors.customers.import_value_too_long': 'Ginshiƙin “{field}” ya wuce haruffa {max}.',
  'errors.customers.walk_in_has_no_points': 'Kwastoma na wucewa ba ya tara maki.',
  'errors.customers.walk_customer_cannot_deleted': 'Ba za a iya goge kwastoma na wucewa ba.',
  'errors.giftcards.batch_choose_group': 'Zaɓi rukunin da katunan nasa ne.',
  'errors.giftcards.batch_code_clash': 'Ba a iya yin lambobin ba tare da maimaita ɗaya ba. Sake gwadawa.',
  'errors.giftcards.batch_count_required': 'Shigar da yawan katunan da za a yi.',
  'errors.giftcards.batch_no_customers': 'Babu kwastomomin da za a ba kati.',
  'errors.giftcards.batch_too_many': 'Yi katuna {max} mafi yawa a lokaci ɗaya.',
  'errors.giftcards.card_already_cancelled': 'An riga an soke wannan kati.',
  'errors.giftcards.needs_money_or_approval':
    'Saka kuɗin a aljihun tebur ɗinka, ko mai kulawa ya amince da katin.',
  'errors.giftcards.card_been_cancelled': 'An soke wannan kati.',
  'errors.giftcards.card_belongs_owner_name_select_them':
    'Wannan kati na {owner_name} ne. Zaɓe shi a matsayin kwastoma don amfani da shi.',
  'errors.giftcards.card_nothing_left': 'Babu abin da ya rage a wannan kati.',
  'errors.giftcards.card_only_balance_left': '{balance} kaɗai ya rage a wannan kati.',
  'errors.giftcards.card_only_group_name_select_member':
    'Wannan kati na {group_name} ne kaɗai. Zaɓi mamban rukunin don amfani da shi.',
  'errors.giftcards.card_payment_something': 'Shigar da abin da za a cire daga katin.',
  'errors.giftcards.card_worth_something': 'Shigar da darajar katin.',
  'errors.giftcards.enter_what_being_added_card': 'Shigar da abin da za a ƙara a katin.',
  'errors.giftcards.give_card_one_customer_one_group':
    'Ka ba kwastoma ɗaya ko rukuni ɗaya katin, ba duka biyun ba.',
  'errors.giftcards.no_gift_card_voucher_code': 'Babu katin kyauta ko bauca mai wannan lamba.',
  'errors.giftcards.pay_back_otherwise':
    'An soke katin da ya biya wannan cinikin, ko wa’adinsa ya ƙare. Yi amfani da mayar da kaya, ka zaɓi wata hanyar mayar da kuɗin.',
  'errors.giftcards.say_why_card_being_cancelled': 'Faɗi dalilin soke katin.',
  'errors.giftcards.there_already_card_code_code': 'Akwai kati mai lamba {code} tuni.',
  'errors.giftcards.value_expired_expires':
    '{kind, select, voucher {Wannan bauca ta ƙare} other {Wannan katin kyauta ya ƙare}} ran {expires_at}.',
  'errors.giftcards.walk_in_cannot_hold_card':
    'Zaɓi kwastoma mai suna. Kwastoma na wucewa ba zai iya riƙe kati ba.',
  'errors.giftcards.voucher_issued_one_value_not_topped':
    'Ana ba da bauca da daraja ɗaya, ba a ƙara mata kuɗi.',
  'errors.invoices.add_least_one_item_quote': 'Ƙara aƙalla kaya ɗaya a takardar farashi.',
  'errors.invoices.became_sale_void_instead':
    'Takardar farashi {invoice_no} ta zama ciniki {receipt_no}. Soke cinikin maimakon haka.',
  'errors.invoices.cancelled_quote_cannot_sent': 'Ba za a iya aika takardar farashin da aka soke ba.',
  'errors.invoices.choose_named_customer_quote_not_walk':
    'Zaɓi kwastoma mai suna. Takardar farashi ba ta kwastoma na wucewa ba ce.',
  'errors.invoices.customer_name_no_email_address_send':
    '{customer_name} ba shi da adireshin imel da za a aika.',
  'errors.invoices.expiry_date_cannot_before_invoice_date':
    'Takardar farashi ba ta ƙarewa kafin ranar da aka rubuta ta.',
  'errors.invoices.give_reason_cancelling_quote': 'Faɗi dalilin soke takardar farashin.',
  'errors.invoices.invoice_invoice_no_already_become_sale':
    'Takardar farashi {invoice_no} ta riga ta zama ciniki.',
  'errors.invoices.invoice_invoice_no_already_cancelled': 'An riga an soke takardar farashi {invoice_no}.',
  'errors.invoices.invoice_invoice_no_cancelled': 'An soke takardar farashi {invoice_no}.',
  'errors.invoices.invoice_invoice_no_expired_valid_until':
    'Takardar farashi {invoice_no} ta ƙare ran {valid_until}.',
  'errors.invoices.laid_by':
    'Takardar farashi {invoice_no} tana cikin ajiyar kaya {reference}. Kammala ta a kanta.',
  'errors.invoices.invoice_invoice_no_no_longer_changed':
    'Ba za a ƙara iya canja takardar farashi {invoice_no} ba.',
  'errors.invoices.quote_already_become_sale': 'Wannan takardar farashi ta riga ta zama ciniki.',
  'errors.invoices.sale_voided_so_cannot_fulfil_quote':
    'An soke cinikin, don haka ba zai iya cika takardar farashin ba.',
  'errors.privacy.say_why_record_usually_asked_forgotten':
    'Faɗi dalili, don tarihi. Yawanci: ya nemi a share bayanansa.',
  'errors.privacy.open_debt': 'Ana bin kwastoman bashi',
  'errors.privacy.open_credit': 'Kwastoman na bin shagon kuɗi',
  'errors.privacy.open_lay_by': 'Kwastoman yana da ajiyar kaya',
  'errors.privacy.open_consignment': 'Kwastoman yana da kayan shago na sayarwa a madadi',
  'errors.privacy.open_work': 'Ba a gama aikin wannan kwastoman ba: {numbers}',
  'errors.privacy.settle_first_open': 'Fara warware wannan: {open}.',
  'errors.privacy.walk_customer_not_person': 'Kwastoma na wucewa ba mutum ba ne, don haka babu bayanansa.',
  'errors.receivables.account_cannot_pay_account':
    'Bashi ba ya biyan bashi. Zaɓi tsabar kuɗi, kati ko tiransifa.',
  'errors.receivables.card_cannot_pay_account': 'Ba za a iya biyan bashi da katin kyauta ko bauca ba.',
  'errors.receivables.covered_by_cheque': 'An karɓi cek daga {name} na duk bashin.',
  'errors.receivables.credit_not_allowed': 'An kashe sayarwa bashi.',
  'errors.receivables.email_off': 'Ba a shirya imel ba. Kunna shi a Saituna › Sanarwa.',
  'errors.receivables.more_than_owed': 'Ana bin {name} {balance} kaɗai.',
  'errors.receivables.no_email': '{name} ba shi da adireshin imel.',
  'errors.receivables.no_phone': '{name} ba shi da lambar waya.',
  'errors.receivables.nothing_owed': 'Ba a bin {name} komai.',
  'errors.receivables.opted_out': '{name} ya ce kada a aika masa tunatarwa.',
  'errors.receivables.payment_already_voided': 'An riga an soke wannan biyan.',
  'errors.receivables.payment_missing': 'Ba a samu biyan ba.',
  'errors.receivables.sale_not_owing': 'Babu ragowa a wannan ciniki.',
  'errors.receivables.sms_off': 'Ba a shirya SMS ba. Kunna shi a Saituna › Sanarwa.',
  'errors.receivables.void_has_payments':
    'An rubuta biya a kan wannan ciniki, don haka ba za a iya soke shi ba. Yi amfani da mayar da kaya.',
  'errors.accounting.account_cannot_sit_under_itself_under':
    'Asusu ba zai iya zama ƙarƙashin kansa ba, ko ƙarƙashin ƙaramin asusunsa.',
  'errors.accounting.account_code_already_exists': 'Akwai asusu mai lamba {code} tuni.',
  'errors.accounting.account_name_children_sub_accounts_under':
    '{account_name} na da {children, plural, one {ƙaramin asusu # a ƙarƙashinsa. Fara matsar da shi ko cire shi.} other {ƙananan asusu # a ƙarƙashinsa. Fara matsar da su ko cire su.}}',
  'errors.accounting.account_name_used_application_itself':
    'Manhajar kanta na amfani da {account_name}, don haka ba za a iya cire shi ba.',
  'errors.accounting.account_name_used_entries_posted_so':
    'Akwai {used, plural, one {shigarwa #} other {shigarwa #}} a {account_name}, don haka ba za a iya cire shi ba.',
  'errors.accounting.account_name_where_something_being_posted':
    'Ana shigar da wani abu a {account_name}. Fara zaɓar wani asusu don hakan.',
  'errors.accounting.account_needs_code': 'Asusu na buƙatar lamba.',
  'errors.accounting.account_needs_name': 'Asusu na buƙatar suna.',
  'errors.accounting.before_name_used_application_itself_so':
    'Manhajar kanta na amfani da {before_name}, don haka ba za a iya canja lambarsa da irinsa ba.',
  'errors.accounting.journal_entry_not_balanced_debits_debits':
    'Shigarwar ba ta daidaita ba: debit {debits}, kiredit {credits}.',
  'errors.accounting.journal_no_lines': 'Shigarwa na buƙatar aƙalla layi ɗaya mai kuɗi.',
  'errors.accounting.memo_required': 'Faɗi dalilin shigarwar.',
  'errors.accounting.parent_name_holds_parent_type_accounts':
    'A ƙarƙashin {parent_name}, asusun {parent_type, select, asset {kadara} liability {bashi} equity {jari} income {kuɗin shiga} other {kashe kuɗi}} kaɗai za a iya sawa.',
  'errors.accounting.role_not_something_application_posts': '“{role}” ba abin da manhajar ke shigarwa ba ne.',
  'errors.accounting.sub_accounts_different_type_so_account':
    'Ƙananan asusunsa iri daban ne, don haka dole wannan asusu ya riƙe irinsa.',
  'errors.accounting.there_no_account_code': 'Babu asusu mai lamba {code}.',
  'errors.accounting.unknown_account_code': 'Babu asusu mai lamba {code} da za a shigar a ciki.',
  'errors.cash.amount_must_greater_than_zero': 'Dole kuɗin ya wuce sifili.',
  'errors.cash.cash_difference_exceeds_allowed_limit':
    'Bambancin kuɗin ya wuce iyakar da aka yarda. Dole mai kulawa ya amince.',
  'errors.cash.correction_needs_approval': 'Dole mai kulawa ya amince da gyaran kuɗin farawa ko na ƙidaya.',
  'errors.cash.place_changed':
    'Wannan aljihun, ko kuɗin da aka motsa da hannu, ya canja tun lokacin. Sake zaɓar inda wannan kuɗin ya fito ko ya tafi.',
  'errors.cash.say_whose_drawer': 'Faɗi aljihun teburin wane ne wannan kuɗi.',
  'errors.cash.open_shift_before_recording_cash': 'Buɗe shifti kafin ka rubuta kuɗi.',
  'errors.cash.opening_float_cannot_negative': 'Kuɗin farawa ba ya yin ƙasa da sifili.',
  'errors.cash.reason_required': 'Faɗi dalili.',
  'errors.cash.shift_already_closed': 'An riga an rufe wannan shifti.',
  'errors.cash.you_already_open_shift': 'Kana da shifti a buɗe tuni.',
  'errors.cash.you_only_close_your_own_shift': 'Shiftinka kaɗai za ka iya rufewa.',
  'errors.notifications_handlers.device_cannot_store_password_safely_so':
    'Wannan na’ura ba ta iya ajiye kalmar sirri lafiya, don haka ba a adana ta ba.',
  'errors.notifications_handlers.report_does_not_exist': 'Babu wannan rahoto.',
  'errors.push.no_token': 'Wannan na’ura ba ta ba da abin da sanarwar waya ke buƙata ba.',
  'errors.report_schedules.choose_account':
    'Zaɓi abokin ciniki ko mai kawo kaya da za a aika bayanin asusunsa.',
  'errors.report_schedules.schedule_never_comes_round':
    'Wannan lokaci ba zai taɓa zuwa ba. Zaɓi aƙalla rana ɗaya.',
  'errors.report_schedules.schedule_no_longer_exists': 'Babu wannan lokacin aikawa yanzu.',
  'errors.report_schedules.send_time_not_valid_time': 'Lokacin aikawar bai dace ba.',
  'errors.support.describe_what_happened_so_somebody_act':
    'Bayyana abin da ya faru, don wani ya iya yin wani abu a kai.',
  'errors.support.request_already_closed': 'An riga an rufe wannan buƙata.',
  'errors.support.say_few_words_what_problem': 'Faɗi matsalar a taƙaice.',
  'errors.webhooks.address_must_start_https': 'Dole adireshin ya fara da https://.',
  'errors.webhooks.choose_least_one_thing_announce': 'Zaɓi aƙalla abu ɗaya da za a aika.',
  'errors.webhooks.paused': 'An dakatar da wannan webhook. Ci gaba da shi don aika gwaji.',
  'errors.webhooks.not_web_address': 'Wannan ba adireshin yanar gizo ba ne.',
  'errors.trade.work_changed':
    '{ref} ya canja tun da aka buɗe shi a kanta. Sake buɗe shi don karɓar abin da ya rage yanzu',
  'errors.trade.owed_changed':
    'Abin da ya rage a {ref} ya canja daga {before} zuwa {owed} tun da aka buɗe shi a kanta. Duba ko an biya kafin alƙalami a wannan lokaci',
  'errors.trade.work_not_here':
    '{ref} bai kai wannan kwamfuta ba tukuna. Soke kafin alƙalamin a inda aka karɓe shi',
  'errors.trade.nothing_owing': 'Babu ragowa a {ref}',
  'errors.trade.deposit_more_than_owing': 'Kafin alƙalamin ya fi abin da ya rage a {ref}',
  'errors.trade.deposit_more_than_total':
    'Kafin alƙalamin ya fi kuɗin {ref}. Buɗe {ref} ka soke shi don mayar da shi, sannan ka karɓi kuɗin.',
  'errors.trade.deposit_already_used':
    'An riga an cire kafin alƙalami na {ref} daga ragowarsa. Soke cinikin maimakon haka',
  'errors.trade.deposit_on_its_own':
    'Ana karɓar kafin alƙalami shi kaɗai: fara gama ko dakatar da wannan ciniki, sannan ka karɓi kafin alƙalamin',
  'errors.trade.deposit_not_found': 'Ba a samu kafin alƙalamin ba',
  'errors.trade.not_in_practice': 'Yanayin gwaji ba ya karɓar kafin alƙalami',
  'errors.trade.deposit_amount_required': 'Shigar da nawa ne kafin alƙalamin',
  'errors.trade.deposit_in_own_currency': 'Karɓi kafin alƙalami a kuɗin da shago ke amfani da shi',
  'errors.trade.deposit_not_with_method':
    'Kafin alƙalami kuɗi ne a hannu: ba za a iya biyansa da katin kyauta, bauca ko bashi ba',
  'errors.trade.deposit_paid_in_full': 'Ana biyan kafin alƙalami duka lokacin karɓarsa',
  'errors.trade.deposit_already_voided': 'An riga an soke wannan kafin alƙalami',
  'errors.trade.legacy_deposit_not_voided':
    'An karɓi wannan kafin alƙalami kafin a fara karɓa a kanta. Soke aikin don mayar da shi',
  'errors.trade.not_allowed': 'Ba a kunna karɓar kuɗin wannan aiki a kanta ba, ko ba ka da izini',
  'errors.trade.part_not_offered': 'Ba za a iya biyan wannan aiki haka ba',
  'errors.trade.unknown_work': 'Ba za a iya karɓar kuɗin wannan aiki a kanta ba',
  'errors.trade.take_at_till': 'Ana karɓar kuɗin aikin da ba a bayar ba a kanta',
  'errors.deliveries.delivery_d_status':
    '{d_status, select, delivered {An kai wannan kaya, don haka ba za a ƙara iya canja shi ba.} failed {Kai wannan kaya ya kasa, don haka ba za a ƙara iya canja shi ba.} other {An soke kai wannan kaya, don haka ba za a ƙara iya canja shi ba.}}',
  'errors.deliveries.delivery_d_status_cannot_become_status':
    'Kai kayan da {d_status, select, pending {ke jira} out {ke kan hanya} delivered {aka kai} failed {aka nuna ya kasa} other {aka soke}} ba za a iya nuna {status, select, pending {yana jira} out {yana kan hanya} delivered {an kai} failed {ya kasa} other {an soke}} ba.',
  'errors.deliveries.sale_already_going_out_delivery_no':
    'Wannan ciniki na kan hanya tuni a matsayin {delivery_no}.',
  'errors.deliveries.where_going_enter_address': 'Ina za a kai? Shigar da adireshi.',
  'errors.deliveries.who_going': 'Wa za a kai wa?',
  'errors.deliveries.who_taking_enter_rider': 'Wa zai kai? Shigar da sunan mai kaiwa.',
  'errors.deliveries.nothing_goes': 'Babu abin da ke tafiya da wannan isarwa tukuna. Faɗi nawa.',
  'errors.deliveries.only_left': 'Saura {quantity} kawai na {name} da za a kai.',
  'errors.layby.belongs_to_another_customer': 'Ajiyar kaya {reference} ta wani kwastoma ce.',
  'errors.layby.method_is_automatic':
    'Wannan hanya tana nuna kuɗin da aka karɓa tun da farko. Ba za a iya bayar da ita a kanta ba.',
  'errors.layby.choose_how_money_paid': 'Zaɓi yadda ake biyan kuɗin.',
  'errors.layby.enter_what_being_paid': 'Shigar da abin da ake biya.',
  'errors.layby.lay_kept_somebody_choose_customer_first': 'Ana yi wa wani ajiyar kaya. Fara zaɓar kwastoma.',
  'errors.layby.lay_paid_cash_card_transfer': 'Ana biyan ajiyar kaya da tsabar kuɗi, kati ko tiransifa.',
  'errors.layby.lay_starts_deposit': 'Ajiyar kaya na farawa da kafin alƙalami.',
  'errors.layby.pays_off_ring_lay_up_till':
    'Wannan ya biya duka. Yi cinikin ajiyar kayan a kanta don gama shi.',
  'errors.layby.say_why_lay_being_called_off': 'Faɗi dalilin fasa ajiyar kayan.',
  'errors.layby.whole_price_sell_instead': 'Wannan duk farashin ne. Sayar da shi maimakon haka.',
  'errors.sales.amount_too_large': 'Kuɗin ya yi yawa. Duba yawa, farashi da biya.',
  'errors.sales.cannot_return_quantity_name_only':
    'Ba za a iya mayar da {quantity} na {it_name} ba: {remaining} kaɗai ya rage da za a iya mayarwa.',
  'errors.sales.cart_empty': 'Babu komai a kwando.',
  'errors.sales.refund_above_rest': 'Ya wuce abin da ya rage a mayar na wannan ciniki.',
  'errors.sales.coupon_been_used_many_times_may':
    'An yi amfani da wannan lambar rangwame iyakar yadda aka yarda.',
  'errors.sales.coupon_not_valid_customer_today': 'Wannan lambar rangwame ba ta aiki ga wannan kwastoma yau.',
  'errors.sales.coupon_once_per_customer_so_choose':
    'Wannan lambar rangwame na da iyaka ga kowane kwastoma, don haka fara zaɓar kwastoma.',
  'errors.sales.credit_sales_require_registered_customer': 'Sayarwa bashi na buƙatar kwastoma mai suna.',
  'errors.sales.currency_not_currency_shop_takes': 'Shagon ba ya karɓar {currency}.',
  'errors.settings.method_kind_fixed':
    'An riga an karɓi kuɗi da wannan hanya, don haka nau’inta ba ya canzawa. Ƙara sabuwar hanya ka ɓoye wannan.',
  'errors.sales.enter_how_much_currency_handed_over': 'Shigar da yawan {currency} da aka bayar.',
  'errors.sales.enter_value_code':
    '{kind, select, voucher {Shigar da lambar bauca.} other {Shigar da lambar kati.}}',
  'errors.sales.line_name_err': '{line_name}: {err}',
  'errors.sales.line_name_fraction': '{line_name}: {fraction}',
  'errors.sales.loyalty_not_enabled': 'An kashe makin kwastoma.',
  'errors.sales.money_been_paid_against_lay_call':
    'An biya kuɗi a wannan ajiyar kaya. Fasa ta maimakon haka.',
  'errors.sales.not_email_address': 'Wannan ba adireshin imel ba ne.',
  'errors.sales.not_enough_unexpired_stock_p_name':
    'Babu isasshen {p_name} da wa’adinsa bai ƙare ba: akwai {picked}.',
  'errors.sales.not_phone_number_whatsapp_reach': 'Wannan ba lambar wayar da WhatsApp ke iya kaiwa ba ce.',
  'errors.sales.held_sale_gone':
    'An riga an biya wannan sayarwa, an canja ta ko an goge ta a wani wuri. Ci gaba zai yi sabuwar sayarwa.',
  'errors.sales.nothing_hold': 'Babu abin da za a dakatar.',
  'errors.sales.only_cash_taken_another_currency': 'Tsabar kuɗi kaɗai ake karɓa a wani kuɗin ƙasa.',
  'errors.sales.open_your_shift_before_making_sales': 'Buɗe shiftinka kafin ka yi ciniki.',
  'errors.sales.overpayment_only_allowed_cash_payments':
    'Tsabar kuɗi kaɗai za ta iya wuce abin da za a biya.',
  'errors.sales.p_name_not_available_sale': 'Ba a sayar da {p_name}.',
  'errors.sales.please_select_customer_sale': 'Zaɓi kwastoma ga wannan ciniki.',
  'errors.sales.reason_required_void_sale': 'Faɗi dalilin soke cinikin.',
  'errors.sales.sale_already_voided': 'An riga an soke wannan ciniki.',
  'errors.sales.sale_not_paid_card_so_cannot':
    'Ba a biya wannan ciniki da katin ba, don haka ba za a iya mayar da kuɗi a cikinsa ba.',
  'errors.sales.sale_refunds_cannot_voided_use_return':
    'Ba za a iya soke cinikin da aka mayar da kuɗinsa ba. Yi amfani da mayar da kaya.',
  'errors.sales.sale_would_exceed_customer_name_s':
    'Wannan ciniki zai wuce iyakar bashin {customer_name}. Abin da ya rage: {free}.',
  'errors.sales.say_why_line_name_being_given': 'Faɗi dalilin ba da kyautar {line_name}.',
  'errors.sales.select_customer_redeem_points': 'Zaɓi kwastoma don kashe maki.',
  'errors.sales.select_least_one_item_return': 'Zaɓi aƙalla kaya ɗaya da za a mayar.',
  'errors.sales.selected_payment_method_not_available': 'Ba a amfani da hanyar biyan da aka zaɓa.',
  'errors.sales.below_list_price':
    'Wannan bai kai farashin da aka saba ba, don haka mai kulawa ne zai amince.',
  'errors.sales.user_not_allowed_approve_action': 'Ba a yarda wannan mutum ya amince da wannan ba.',
  'errors.sales.value_not_set_up_yet_switch':
    'Ba a shirya {channel, select, email {imel} sms {SMS} other {WhatsApp}} ba tukuna. Kunna shi a Saituna › Sanarwa.',
  'errors.sales.void_work_cleared':
    'An share aikin da aka karɓi kuɗinsa a wannan ciniki, babu abin da zai iya riƙe kuɗin ajiyarsa. Yi amfani da mayar da kaya.',
  'errors.sales.voided_sales_cannot_refunded': 'Ba za a iya mayar da kuɗin cinikin da aka soke ba.',
  'errors.sales.what_needs_supervisors_approval':
    '{action, select, voiding_a_sale {Soke ciniki na buƙatar amincewar mai kulawa.} voiding_a_deposit {Soke kafin alƙalami na buƙatar amincewar mai kulawa.} voiding_a_payment {Soke biya na buƙatar amincewar mai kulawa.} refunds {Mayar da kuɗi na buƙatar amincewar mai kulawa.} other {{what} na buƙatar amincewar mai kulawa.}}',
  'errors.sales.cancelling_needs_approval': 'Soke wannan na buƙatar amincewar manaja.',
  'errors.sales.what_requires_manager_authorization':
    '{action, select, applying_discounts {Bayar da rangwame na buƙatar amincewar manaja.} changing_item_prices {Canja farashi na buƙatar amincewar manaja.} selling_on_credit {Sayarwa bashi na buƙatar amincewar manaja.} other {{what} na buƙatar amincewar manaja.}}',
  'errors.sale_line.quantity_not_positive': 'Dole yawan ya wuce sifili',
  'errors.sale_line.negative_price': 'Farashi ba ya yin ƙasa da sifili',
  'errors.sale_line.below_minimum_price': 'Farashin ya gaza mafi ƙarancin farashin da aka yarda',
  'errors.sale_line.whole_units':
    'Ana sayar da wannan guda-guda ne, don haka ba za a iya sayar da {quantity} ba',
  'errors.sale_line.whole_units_of':
    'Ana sayar da wannan da cikakken ma’auni ({unit}), don haka ba za a iya sayar da {quantity} ba',
  'errors.receipt.margin_too_wide':
    'Gefen takardar {paper} zai iya kaiwa {max} mm mafi yawa a kowane ɓangare.',
  'errors.receipt.no_room':
    'Waɗannan gefe sun bar ƙasa da {min} mm da za a buga a takardar {paper}. Rage su.',
  'errors.assets.sign_in_image_too_small':
    'Hoton ya yi ƙanƙanta ga allo. Yi amfani da wanda faɗinsa ya kai {width} pixels aƙalla.',
  'errors.assets.image_larger_than_2_mb_use': 'Hoton ya wuce 2 MB. Yi amfani da ƙarami.',
  'errors.assets.choose_png_jpg_gif_webp_bmp': 'Zaɓi hoton PNG, JPG, GIF, WebP ko BMP.',
  'errors.assets.display_media_size': 'Fayil ɗin ya yi girma. Mafi yawa {mb} MB.',
  'errors.assets.display_media_type': 'Ba za a iya nuna irin wannan fayil a allon ba.',
  'errors.assets.file_could_no_longer_found': 'Ba a ƙara samun fayil ɗin ba.',
  'errors.assets.not_file': 'Wannan ba fayil ba ne.',
  'errors.receipt.admin_only': 'Sai wanda ke iya shirya rasitai zai iya canja wannan.',
  'errors.labels.barcode_needs_module_width': 'Barkod na buƙatar faɗin layi fiye da sifili.',
  'errors.labels.give_layout_name_you_will_recognise': 'Sa wa fasalin sunan da za ka gane.',
  'errors.labels.label_large_poster': 'Lakabi mai irin wannan girma fasta ne. Yi amfani da 300 mm mafi yawa.',
  'errors.labels.label_needs_width_height_millimetres': 'Lakabi na buƙatar faɗi da tsayi a milimita.',
  'errors.labels.too_many': 'Wannan lakabi {count, number} ne. Buga {most, number} mafi yawa a lokaci ɗaya.',
  'errors.printing.choose_printer_still_exists': 'Ba a ƙara amfani da wannan firinta. Zaɓi wata.',
  'errors.printing.print_job_no_longer_log': 'Wannan aikin bugawa ba ya tarihi yanzu.',
  'errors.printing.printer_name_already_listed_printout':
    'An riga an jera {printer_name} don wannan abin bugawa.',
  'errors.printing.route_no_longer_exists': 'Babu wannan hanyar bugawa yanzu.',
  'errors.print_problem.could_not_print': 'Ba a iya bugawa ba: {reason}',
  'errors.print_problem.printing_failed': 'Bugawa ta gaza',
  'errors.print_problem.not_accepted': 'Firintar ba ta karɓi aikin bugawa ba',
  'errors.print_problem.no_cups': 'Ba za a iya bugawa a nan ba: ba a sa CUPS ba',
  'errors.print_problem.windows_refused': 'Windows ta ƙi karɓar aikin bugawa ({call})',
  'errors.print_problem.windows_no_list': 'Windows ba ta nuna firintocinta ba',
  'errors.print_problem.windows_no_printer': 'Windows ba ta da firinta mai suna {printer}',
  'errors.print_problem.paper_too_narrow': 'Takardar {printer} ta yi ƙanƙanta ga wannan bugu',
  'errors.print_problem.no_default_printer': 'Wannan kwamfuta ba ta da firintar da aka saba',
  'errors.print_problem.too_long': 'Abin bugawar ya fi tsawon da naɗin takarda zai iya ɗauka',
  'errors.print_problem.empty': 'Bugun ya fito babu komai a ciki',
  'errors.print_problem.no_labels': 'Babu lakabin da za a buga',
  'errors.print_problem.sent': 'An aika zuwa firinta',
  'errors.print_problem.not_for_labels':
    'An shirya {printer} don buga {kind}. Don buga lakabi da ita, mai da ita firintar lakabi a Saituna › Firintoci.',
  'errors.print_problem.not_for_sheets':
    '{printer} firintar rasit ce ta network; an tsara wannan abin bugawa don {paper}. Zaɓi masa firintar manyan takardu, ko ka buga shi a takardar rasit.',
  'errors.print_problem.label_rolls_only':
    '{printer} tana buga lakabi a kan roll; an tsara wannan abin bugawa don {paper}. Zaɓi masa firintar manyan takardu.',
  'errors.print_problem.sheets_over_network':
    'Ba a iya kaiwa ga firintocin A4 kai tsaye ta network. Sa wannan a kan kwamfuta, sannan ka zaɓe ta a matsayin “An sa ta a wannan kwamfuta”.',
  'errors.print_problem.a_sheet': 'babbar takarda',
  'errors.print_problem.only_previews':
    '{printer} don dubawa a allo ce kaɗai, don haka ba za a iya aika mata komai ba.',
  'errors.print_problem.no_drawer': '{printer} ba firintar rasit ba ce, don haka ba ta da aljihun kuɗi.',
  'errors.print_problem.no_receipt_printer': 'Babu firintar rasit da za a gwada. Fara ƙara ɗaya.',
  'errors.print_problem.system_printer': 'Na kwamfuta: {printer}',
  'errors.print_problem.none_assigned': 'Ba a ware firinta ba',
  'errors.print_problem.printer_gone': 'Babu firintar da aka tura wa wannan aiki yanzu.',
  'errors.print_problem.switched_off': 'An kashe {printer} a saitunanta.',
  'errors.print_problem.printer_off': 'An kashe {printer} a saitunanta',
  'errors.print_problem.no_route':
    'Ba a sa firintar da za ta buga {job} ba. Sa ɗaya a Saituna › Hanyar bugawa.',
  'errors.print_problem.no_printer_for':
    '{jobs}: ba a sa musu firinta ba. Ba za a buga komai ba sai an ƙara ɗaya.',
  'errors.print_problem.all_switched_off': 'Duk firintocin da aka sa don buga {jobs} a kashe suke.',
  'errors.print_problem.no_address': '{printer} ba ta da adireshi, don haka ba za a iya kaiwa gare ta ba.',
  'errors.print_problem.no_items':
    'Babu wani abu a wannan abin bugawa da ke cikin rukunonin {printer} ({categories}).',
  'errors.print_problem.reachable': '{printer} ta amsa kuma a shirye take.',
  'errors.print_problem.refused':
    '{printer} tana kan network amma ta ƙi haɗin. Duba lambar port; yawancin firintocin rasit na amfani da 9100.',
  'errors.print_problem.timeout':
    '{printer} ba ta amsa a kan lokaci ba. Duba ko firintar a kunne take, kuma babu abin da ke toshe port 9100 tsakaninta da kanta.',
  'errors.print_problem.unconfirmed':
    '{printer} ba ta tabbatar a kan lokaci cewa ta gama ba. Watakila takardar ta fito duk da haka: duba kafin ka sake bugawa.',
  'errors.print_problem.away':
    '{printer} a kashe take ko ba a haɗa ta ba. Za ta buga wannan da kanta idan ta dawo: duba kafin ka sake bugawa.',
  'errors.print_problem.out_of_paper':
    '{printer} ba ta da takarda. Watakila za ta buga wannan da kanta idan an sa sabon nadi: duba kafin ka sake bugawa.',
  'errors.print_problem.unreachable':
    'Babu amsa daga {printer}. Duba adireshin, da ko an sa wa firintar wani adireshi daban.',
  'errors.print_problem.unreachable_because':
    'Ba a iya kaiwa ga {printer} ba ({reason}). Duba adireshin, da ko firintar na kan network ɗaya da wannan kwamfuta.',
  'errors.print_problem.invalid_address':
    '“{printer}” ba adireshin firinta ba ne. Yi amfani da adireshin IP na firintar, misali 192.168.1.50:9100.',
  'errors.print_problem.not_networked':
    'Wannan ba firintar network ba ce, don haka babu adireshin da za a gwada.',
  'errors.print_problem.this_printer': 'wannan firinta',
  'errors.print_problem.job.receipt': 'rasitai',
  'errors.print_problem.jobs.receipt': 'rasitai',
  'errors.print_problem.first_jobs.receipt': 'Rasitai',
  'errors.print_problem.job.kitchen': 'tikitocin kicin',
  'errors.print_problem.jobs.kitchen': 'tikitocin kicin',
  'errors.print_problem.first_jobs.kitchen': 'Tikitocin kicin',
  'errors.print_problem.job.laundry': 'tikitocin wanki',
  'errors.print_problem.jobs.laundry': 'tikitocin wanki',
  'errors.print_problem.first_jobs.laundry': 'Tikitocin wanki',
  'errors.print_problem.job.job_card': 'katunan gyara',
  'errors.print_problem.jobs.job_card': 'katunan gyara',
  'errors.print_problem.first_jobs.job_card': 'Katunan gyara',
  'errors.print_problem.job.label': 'lakabi',
  'errors.print_problem.jobs.label': 'lakabi',
  'errors.print_problem.first_jobs.label': 'Lakabi',
  'errors.print_problem.job.report': 'rahotanni',
  'errors.print_problem.jobs.report': 'rahotanni',
  'errors.print_problem.first_jobs.report': 'Rahotanni',
  'errors.stored.backup_not_read': 'Ba a iya karanta fayil ɗin ba',
  'errors.stored.backup_gone': 'Wannan kwafin ajiya ba ya nan yanzu',
  'errors.stored.backup_damaged': 'Kwafin ajiya ya lalace ({problem})',
  'errors.stored.backup_foreign': 'Wannan fayil ya lalace, ko kuma ba kwafin ajiya na Zorvaline ba ne.',
  'errors.stored.backup_newer':
    'Kwafin ajiya ya fito daga sabuwar siga. Ka fara sabunta Zorvaline a wannan kwamfuta.',
  'errors.stored.backup_valid': 'Kwafin ajiya yana da kyau · sigar tsari {version} · ciniki: {sales}',
  'errors.stored.backup_doubtful': 'Waɗannan bayanan na iya ɓacewa ko su tsufa: {records}',
  'errors.stored.offline': 'Ba a iya kaiwa ga sabar ba. Duba intanet ɗinka.',
  'errors.stored.timeout': 'Sabar ba ta amsa a kan lokaci ba',
  'errors.stored.server_returned': 'Amsar sabar: {status_code}',
  'errors.stored.server_answered': 'Sabar ta amsa {status_code}',
  'errors.stored.other_end_answered': 'Ɗaya ɓangaren ya amsa {status_code}',
  'errors.stored.signing_secret_unreadable':
    'Ba a iya karanta sirrin sa hannunsa a wannan kwamfuta ba. Cire webhook ɗin ka sake ƙara shi.',
  'errors.stored.server_not_reached': 'Ba a iya kaiwa ga sabar ba.',
  'errors.stored.no_connection_to': 'Babu haɗi da {server}: {problem}',
  'errors.stored.no_such_server': 'Babu sabar mai wannan suna.',
  'errors.stored.no_connections_taken': 'Ba ta karɓar haɗi a wannan port.',
  'errors.stored.answered_in': 'Ta amsa cikin ms {duration}.',
  'errors.stored.email_off': 'Ba a kunna imel ba. Saita sabar imel a Saituna, Sanarwa.',
  'errors.stored.sms_off': 'Ba a kunna SMS ba. Saita hanyar aikawa a Saituna, Sanarwa.',
  'errors.stored.whatsapp_off': 'Ba a kunna WhatsApp ba. Saita adireshi a Saituna, Sanarwa.',
  'errors.stored.push_needs_cloud': 'Sanarwar waya na buƙatar haɗi da gajimaren Zorvaline.',
  'errors.stored.mail_addresses_needed': 'Ana buƙatar adireshin sabar imel da adireshin mai aikawa duka.',
  'errors.stored.no_secret': 'Ba a adana kalmar sirri ko token na wannan hanya ba tukuna.',
  'errors.stored.secret_not_kept':
    'Wannan na’ura ba za ta iya adana kalmar sirri lafiya ba, don haka ba za a iya aika sanarwa daga gare ta ba.',
  'errors.stored.secret_not_read':
    'Ba a iya karanta kalmar sirri ko token da aka adana a wannan kwamfuta ba. Sake shigar da ita a Saituna, Sanarwa.',
  'errors.stored.draft_deleted': 'An goge {name} bayan an rubuta wannan daftari.',
  'errors.stored.draft_switched_off': 'An kashe {name} bayan an rubuta wannan daftari.',
  'errors.stored.draft_over': 'Ranar ƙarshe ta wannan garaɓasa ta wuce.',
  'errors.stored.draft_repriced': 'Farashin {name} ya canza bayan an rubuta wannan daftari.',
  'errors.stored.draft_recoded': 'Lambar ko sunan {name} ya canza bayan an rubuta wannan daftari.',
  'errors.stored.draft_ordered': 'An yi odar {name} bayan an rubuta wannan daftari.',
  'errors.stored.draft_reminded': 'An tunatar da {name} bayan an rubuta wannan daftari.',
  'errors.stored.draft_not_needed': 'Ba a buƙatar odar {name} kuma.',
  'errors.stored.draft_moved':
    'Kayan {name} da ke ajiye sun canza bayan an rubuta wannan daftari (a da {before}, yanzu {now}).',
  'errors.stored.draft_settled': 'Abokin ciniki ba shi da sauran bashi.',
  'errors.stored.waiting_for_connection': 'Ana jiran haɗi',
  'errors.stored.interrupted':
    'An katse yayin aikawa. Ba za a sake gwadawa da kansa ba, domin watakila ya riga ya isa.',
  'errors.stored.sending_limit': 'An kai iyakar aikawa',
  'errors.stored.mail_not_encrypted':
    'Sabar imel ba ta ba da ɓoye bayanai, don haka ba a aika kalmar sirri ba. Gwada port 465 ko 587, ko ka tambayi mai ba ka imel.',
  'errors.stored.mail_refused': 'Sabar imel ta ƙi saƙon: {problem}',
  'errors.stored.mail_hung_up': 'Sabar imel ta katse haɗi',
  'errors.stored.mail_timeout': 'Sabar imel ba ta amsa a kan lokaci ba',
  'errors.stored.not_a_mail_server': 'Sabar ba ta amsa kamar sabar imel ba.',
  'errors.stored.push_not_delivered': 'Sabis ɗin sanarwa bai iya kai ta ba.',
  'errors.stored.push_device_gone': 'Sabis ɗin sanarwa bai san wannan na’ura ba yanzu.',
  'errors.stored.test_sent': 'An aika saƙon gwaji zuwa {recipient}.',
  'errors.stored.test_not_sent': 'Ba a iya aika saƙon gwaji ba. Duba saitunan wannan hanya.',
  'errors.stored.online_copies_not_listed': 'Ba a iya nuna kwafin intanet ba.',
  'errors.stored.online_copy_not_sent': 'Ba a iya aika kwafin ba.',
  'errors.stored.sync_unreadable': 'Ba a iya karanta amsar sabar ba. Duba adireshin sabar.',
  'errors.stored.sync_rejected': 'Sabar ta ƙi',
  'errors.stored.sync_waits_for_record': 'Ana jiran wani bayani mai alaƙa',
  'errors.stored.sync_conflict': 'Canji ya ci karo da na sabar',
  'errors.stored.code_no_number': 'Babu lambar rasit da za a sa a lamba',
  'errors.stored.code_nothing_typed': 'Rubuta abin da lambar za ta ƙunsa, ko zaɓi lambar rasit',
  'errors.stored.code_too_much': 'Ya yi yawa ga lambar QR da waya za ta iya karantawa',
  'errors.stored.code_cannot_carry': '{kind} ba ya ɗaukar “{character}”',
  'errors.stored.code_try_qr': '{problem}. Lambar QR za ta iya ɗauka.',
  'errors.stored.code_too_long':
    'Ya yi tsawo ga barkod a takardar {paper}. Rage shi, ko yi amfani da lambar QR.',
  'errors.stored.import_no_product': 'Babu kayan da ya dace da wannan lamba ko suna',
  'errors.stored.import_no_name': 'Ba a ba da lamba ko suna ba',
  'errors.stored.import_no_variant': 'Wannan kaya yana da nau’o’i. Rubuta lambar wanda kake so',
  'errors.stored.import_no_cost': 'Ba a iya karanta kuɗin saya ba',
  'errors.stored.import_no_quantity': 'Dole yawan ya wuce sifili',
  'errors.stored.not_saved_here': 'Ba daga nan aka adana wannan fayil ba.',
  'errors.stored.saved_file_gone': 'Fayil ɗin ba ya inda aka adana shi yanzu.',
  'errors.stored.no_program': 'Babu manhajar da za ta iya buɗe wannan a wannan kwamfuta.',
  'errors.stored.store_connected_over': 'An haɗa ta {tls}. Kaya a shafin: {products}.',
  'errors.stored.store_connected': 'An haɗa. Kaya a shafin: {products}.',
  'errors.stored.store_other_currency':
    'An haɗa, amma shafin na amfani da {currency}, kanta kuma {own}. Ba za a iya shigo da oda ba sai sun zama ɗaya.',
  'errors.stored.store_synced': 'An gama daidaita canje-canje',
  'errors.stored.store_synced_fully': 'An gama cikakken daidaitawa',
  'errors.stored.store_order_imported': 'An shigo da oda #{number} a matsayin ciniki {receipt}',
  'errors.stored.store_product_updated': 'An sabunta “{name}” a shafin',
  'errors.stored.store_product_created': 'An ƙirƙiri “{name}” a shafin',
  'errors.stored.store_no_answer': 'Shafin bai ba da amsa a kansa ba',
  'errors.stored.store_slow': 'Shafin ya daɗe bai amsa ba',
  'errors.stored.store_not_reached': 'Ba a iya kaiwa ga shafin ba: {problem}',
  'errors.stored.store_order_unknown_goods':
    'Oda #{number}: “{name}” ba ya kan kanta, don haka ba a cire kaya dominsa ba',
  'errors.stored.store_order_serial':
    'Oda #{number}: ana sayar da “{name}” da lambar siriyal; zaɓi wanda aka aika daga shafin kayan',
  'errors.stored.store_order_credit_used':
    'Oda #{number}: an biya {credit} daga kuɗin kwastoma da ke asusunsa. A karɓi {rest} kawai',
  'errors.stored.store_order_not_enough':
    'Oda #{number}: “{name}” da ya rage bai isa ba. A kawo ƙari, ko a sanar da kwastoma',
  'errors.stored.store_order_no_variant':
    'Oda #{number}: an yi odar “{name}” ba tare da nau’i ba. Bayan an aika, ƙidaya nau’o’insa, ka shigar da 0 a layin da ba shi da nau’i',
  'errors.stored.store_order_prescription':
    'Oda #{number}: ana sayar da “{name}” da takardar likita kawai; duba takardar kafin a aika',
  'errors.stored.store_order_half_returned':
    'Oda #{number} a shafin: {status}. An mayar da wani ɓangare kawai a nan. Rubuta mayar da sauran a kan ciniki {receipt}.',
  'errors.stored.store_order_paid_here':
    'Oda #{number} a shafin: {status}. Amma an karɓi kuɗinta a nan. Rubuta mayarwar a kan ciniki {receipt}.',
  'errors.stored.store_order_unpaid':
    'An biya oda #{number}, amma a nan {amount} nata bai shigo ba tukuna. Rubuta kuɗin a kan ciniki {receipt}, sai dai idan ka riga ka rubuta.',
  'errors.stored.store_order_rung_up':
    'Ba a shigo da oda #{number} ba: an karɓe ta kuma an biya ta a shago kafin a haɗa shafin. Idan ba ta cikin cinikinku, sayar da ita a kanta.',
  'errors.stored.store_order_trashed':
    'Oda #{number} tana cikin kwandon shara na shafin, ko da yake an biya ta ko an aika ta. Idan an soke ta, rubuta mayarwar a kan ciniki {receipt}.',
  'errors.stored.store_order_restored':
    'Oda #{number} tana nan a shafin, amma an soke cinikinta {receipt}. Idan an aika kayan, sake sayar da su a nan.',
  'errors.stored.store_order_restored_returned':
    'Oda #{number} tana nan a shafin, amma an mayar da cinikinta {receipt}. Idan an aika kayan, sake sayar da su a nan.',
  'errors.stored.store_order_part_refunded':
    'An mayar da {amount} na oda #{number} a shafin. Rubuta shi a kan ciniki {receipt}: kayan da suka dawo, ko kuɗin kaɗai.',
  'errors.stored.store_order_paid_back': 'An mayar da kuɗi a shafin',
  'errors.stored.store_order_goods_returned':
    'An mayar da {amount} na oda #{number} a shafin saboda {names}. Dawowa {return_no} ta mayar da su cikin kaya; idan ba su dawo ba, gyara adadin kayan.',
  'errors.stored.store_order_goods_returned_free':
    'An dawo da {names} na oda #{number} a shafin, ba a mayar da kuɗi ba. Dawowa {return_no} ta mayar da su cikin kaya; idan ba su dawo ba, gyara adadin kayan.',
  'errors.stored.store_order_counted':
    'Ƙidaya ta samu "{name}" fiye da yadda ake tsammani. Idan kayan oda #{number} na cikinsu, yanzu an ƙidaya su sau biyu: gyara adadin kayan.',
  'errors.stored.store_order_rest_kept':
    'An mayar da kuɗin oda #{number} a shafin, amma ba a mayar da {amount} daga ciki a nan ba, kamar na kai kaya. Idan abokin ciniki ya karɓi wannan ma, yi rajistarsa a kan siyarwa {receipt}.',
  'errors.stored.store_order_sent_twice':
    'Shafin ya mayar da kuɗin duka kuɗin oda #{number}, amma an riga an mayar da {amount} daga ciki a nan a kan siyarwa {receipt}. Abokin ciniki ya karɓi wannan sau biyu, kuma bashi ne a kansa.',
  'errors.stored.store_order_refund_recorded':
    'An mayar da {amount} na oda #{number} a shafin, an rubuta shi a matsayin dawowa {return_no}',
  'errors.stored.store_order_edited':
    'An sauya oda #{number} a shafin, yanzu jimillarta {total}. Cinikinta {receipt} ya tsaya a {before}; rubuta bambancin a nan.',
  'errors.stored.store_order_exchanged':
    'Kayan oda #{number} sun sauya a shafin. Cinikinta {receipt} ya tsaya yadda yake; yi musayar kayan a nan ma, in ba haka ba adadin kaya zai yi kuskure.',
  'errors.stored.store_order_changed': 'An sauya oda #{number} a shafin',
  'errors.stored.store_order_booked_anew':
    'An sauya oda #{number} a shafin. Ciniki {receipt} yana da ita yadda take yanzu a madadin {before}, an kuma gyara adadin kaya.',
  'errors.stored.store_order_rest_owed':
    'Har yanzu ba a biya {amount} nasa ba. Rubuta kuɗin a can idan sun shigo.',
  'errors.stored.store_order_overpaid':
    'An biya {amount} fiye da kuɗinsa na yanzu. Idan an mayar wa abokin ciniki, rubuta shi a can a matsayin mayar da “To be paid back”.',
  'errors.stored.store_order_repack':
    'Jerin tattarawa {list} yana da abin da za a shirya yanzu. Duba kunshin kafin a aika.',
  'errors.stored.store_order_undone': 'Oda #{number} a shafin: {status}',
  'errors.stored.store_order_voided':
    'Oda #{number} a shafin: {status}. An soke cinikinta kuma an mayar da kaya',
  'errors.stored.store_order_was_sent': 'An riga an aika da kayan. Idan ba su dawo ba, gyara adadin kayan.',
  'errors.stored.store_order_twice':
    'An rubuta oda #{number} a kwamfuta biyu; an soke cinikinta na biyu {receipt} kuma an mayar da kaya',
  'errors.stored.store_order_twice_returned':
    'An rubuta oda #{number} a kwamfuta biyu, kuma an mayar da kaya a duka biyun. Rubuta mayar da sauran a kan ciniki {receipt}.',
  'errors.stored.store_restored':
    'An dawo da shafin daga kwafin ajiya. Kayansa za su ɗauki farashi da yawan kaya da suke da su a nan',
  'errors.stored.store_record_unreadable':
    'Shafin ya kasa karanta ɗaya daga cikin bayanansa ({list}, bayan ID {before}), don haka an bar shi. Buɗe shi ka adana shi a can, ko ka tambayi mai ɗaukar nauyin shafin',
  'errors.stored.store_category_refused':
    'Gidan yanar gizo ya ƙi rukunin "{name}"; kayansa za su tafi ba tare da shi ba',
  'errors.stored.store_product_missing':
    '“{name}” ba ya kan shafin yanzu; za a sake saka shi a cikakken daidaitawa na gaba',
  'errors.stored.store_product_deleted':
    'An goge “{name}” a shafin, kuma zai kasance haka. Don sake sayar da shi a can, ƙara shi a shafin',
  'errors.stored.store_product_simple':
    '“{name}” yana da nau’o’i a nan amma kaya mai sauƙi ne a shafin; ba a aika nau’o’insa ba',
  'errors.stored.store_variations_unlike':
    '“{name}” yana da {here} a nan, da {there} a yanar gizo. Ba wa iri ɗaya suna ɗaya a ɓangarorin biyu, ka ƙara abin da babu a nan: kafin nan, ba a aika adadin nau’o’insa',
  'errors.stored.store_sizes_unclear':
    'Yanar gizo yana sayar da “{name}” bisa girma, kuma kayayyaki da yawa a nan suna da wannan suna. Ba kowanne suna bisa girmansa, kamar “{example}”: kafin nan, ba wani ɓangare da zai karɓe su daga ɗayan, kuma ba a aika adadinsu',
  'errors.stored.store_variation_unclear':
    '“{name}”: ba a aika nau’in “{variant}” ba, domin shafin yana sayar da shi bisa {attributes}. Ba shi suna kamar “{example}”',
  'errors.stored.store_product_counted_by_size':
    'An ƙidaya “{name}” a nan gaba ɗaya ({quantity}). Nau’o’insa sun fara da yawan da ke shafin; duba su.',
  'errors.stored.store_product_counted_whole':
    'Shafin na ƙidaya “{name}” gaba ɗaya. Ba a bin yawansa a nan sai ka kunna hakan ka ƙidaya kowane nau’i.',
  'errors.stored.store_variation_deleted':
    'An goge nau’in “{variant}” na “{name}” a shafin, kuma zai kasance haka. Don sake sayar da shi a can, ƙara shi a shafin',
  'errors.stored.store_description_kept':
    'Bayanin “{name}” a shafin yana da tsari ko hotuna, don haka rubutun da aka yi a nan bai maye gurbinsa ba. Canza shi a shafin',
  'errors.stored.store_product_taxed_apart':
    'Harajin “{name}” {here}% ne a nan, {there}% kuma a shafin. Gyara bangaren da ba daidai ba',
  'errors.stored.store_product_packs':
    'Ana ajiye “{name}” da nauyi ko yawan ruwa a nan, kuma ana sayar da shi a fakiti a shafin. Oda na rage abin da ke cikin fakitin daga kayan nan; a shafin ake ƙidaya yawan fakitin.',
  'errors.stored.store_product_taken': 'An ƙirƙiri “{name}” daga shafin',
  'errors.stored.store_product_unpriced':
    'An ƙirƙiri “{name}” daga shafin; ba a sayar da shi sai ya sami farashi',
  'errors.stored.store_product_conflict': 'An sauya “{name}” a ɓangarorin biyu ({fields}); ana jiran hukunci',
  'errors.stored.store_built_anew': 'An sake gina shafin tun haɗin ƙarshe; ana haɗa kayansa daga farko',
  'errors.purchasing.warehouse_required': 'Zaɓi siton da za a kai wannan oda.',
  'errors.purchasing.unit_cost_cannot_negative': 'Farashin guda ba ya yin ƙasa da sifili.',
  'errors.purchasing.amount_too_large': 'Wannan ya wuce abin da za a iya rubutawa. Duba yawa da farashi.',
  'errors.purchasing.only_draft_purchase_orders_edited': 'Sai daftarin odar saye za a iya canjawa.',
  'errors.purchasing.po_status_order_cannot_approved':
    '{po_status, select, missing {An goge wannan oda, don haka ba za a iya amincewa da ita ba.} approved {An riga an amince da wannan oda.} ordered {An riga an aika wannan oda.} partially_received {Wasu kayan wannan oda sun riga sun iso.} received {An riga an karɓi wannan oda.} other {An soke wannan oda, don haka ba za a iya amincewa da ita ba.}}',
  'errors.purchasing.cannot_change_status_from_po_status':
    'Halin wannan oda: {po_status, select, draft {daftari} approved {an amince} ordered {an yi oda} partially_received {an karɓi wani ɓangare} received {an karɓa} other {an soke}}. Ba za a iya nuna ta a matsayin “{status, select, draft {daftari} approved {an amince} ordered {an yi oda} partially_received {an karɓi wani ɓangare} received {an karɓa} other {an soke}}” ba.',
  'errors.purchasing.use_goods_receiving_mark_items_received':
    'Yi amfani da “Karɓi kaya” don rubuta abin da ya iso.',
  'errors.purchasing.order_from_different_supplier': 'An yi wannan oda daga wani mai kawo kaya.',
  'errors.purchasing.enter_received_quantities': 'Shigar da yawan da ya iso.',
  'errors.purchasing.purchase_order_po_status_cannot_receive':
    '{po_status, select, draft {Wannan oda daftari ce har yanzu} received {An riga an karɓi wannan oda duka} other {An soke wannan oda}}, don haka ba za a iya karɓar kaya a kanta ba.',
  'errors.purchasing.received_on_future': 'Ranar karɓa ba za ta kasance nan gaba ba.',
  'errors.purchasing.cannot_receive_quantity_name_only':
    'Ba za a iya karɓar {quantity} na {it_name} ba: {remaining} kaɗai ya rage. Shigar da sauran a sabon oda.',
  'errors.purchasing.batch_number_required_name': 'Shigar da lambar batch ta {it_name}.',
  'errors.purchasing.expiry_date_required_name': 'Shigar da ranar ƙarewar {it_name}.',
  'errors.purchasing.say_why_goods_going_back': 'Faɗi dalilin mayar da kayan.',
  'errors.purchasing.enter_what_going_back': 'Shigar da yawan da za a mayar.',
  'errors.purchasing.say_why_prices_change':
    'Faɗi wace takardar ragi ko invois ce, ko dalilin canjin farashi.',
  'errors.purchasing.enter_right_price': 'Shigar da farashin daidai na aƙalla kaya ɗaya.',
  'errors.purchasing.product_name_not_po_number': '{product_name} ba ya cikin {po_number}.',
  'errors.purchasing.only_returnable_product_name_arrived_po':
    '{returnable} na {product_name} kaɗai za a iya mayarwa a {po_number}.',
  'errors.purchasing.choose_least_one_thing_order': 'Zaɓi aƙalla kaya ɗaya da za a yi oda.',
  'errors.purchasing.choose_supplier_p_name_never_been': 'Zaɓi mai kawo {p_name}.',
  'errors.suppliers.supplier_name_required': 'Mai kawo kaya na buƙatar suna.',
  'errors.suppliers.supplier_still_owed_money_cannot_deleted':
    'Wannan mai kawo kaya na binka bashi har yanzu, ba za a iya goge shi ba.',
  'errors.suppliers.refund_above_credit': '{credit} kawai kake bin {name}.',
  'errors.suppliers.drawer_counted':
    'An ƙidaya akwatin kantar da ya biya tun daga lokacin. Ka nemi manaja ko akanta ya soke biyan.',
  'errors.suppliers.cancel_cheque_instead': 'Soke cek ɗin a shafin Cek.',
  'errors.suppliers.withholding_percentage_below_100':
    'Dole harajin riƙewa ya kai 0% aƙalla kuma ya yi ƙasa da 100%.',
  'errors.expenses.date_required': 'Zaɓi kwanan wata.',
  'errors.expenses.open_shift_pay_expense_from_cash': 'Buɗe shifti don biyan kashe kuɗi daga aljihun kuɗi.',
  'errors.finance.asset_already_been_disposed': 'An riga an rabu da wannan kadara.',
  'errors.finance.asset_disposed_before_bought':
    'Ba za a iya rabuwa da kadara kafin ranar da aka saye ta ba.',
  'errors.finance.asset_cost_something': 'Shigar da abin da aka sayo kadarar.',
  'errors.finance.choose_month': 'Zaɓi wata.',
  'errors.finance.enter_how_much_went_bank': 'Shigar da nawa aka kai banki.',
  'errors.finance.money_go_from_one_account_another': 'Dole kuɗi su fita daga wani asusu zuwa wani.',
  'errors.finance.name_asset': 'Sa wa kadarar suna.',
  'errors.finance.say_how_many_months_will_last': 'Faɗi watannin da za ta yi.',
  'errors.finance.some_those_lines_not_account': 'Wasu layuka ba na wannan asusu ba ne.',
  'errors.finance.some_those_lines_were_reconciled_already': 'An riga an daidaita wasu layuka da banki.',
  'errors.finance.ticked_lines_come_cleared_which':
    'Layukan da aka yi wa alama sun kai {cleared}, sun bambanta da bayanin banki da {difference}.',
  'errors.finance.what_worth_end_less_than_cost':
    'Dole darajarta a ƙarshe ta yi ƙasa da abin da aka sayo ta.',
  'errors.requisitions.only_submitted_requisition_decided':
    'Sai buƙatar da aka aika za a iya yanke wa hukunci.',
  'errors.requisitions.requisition_approved_somebody_other_than':
    'Wani ban da wanda ya nema ne ke amincewa da buƙatar kuɗi.',
  'errors.expenses.amount_too_large': 'Kuɗin ya yi yawa. Duba yawa da farashi.',
  'errors.expenses.c_name_been_used_so_archive':
    'An yi amfani da {c_name}, don haka ana iya ajiye shi amma ba a gogewa.',
  'errors.expenses.lines_add_up_linetotal_which_not': 'Layukan sun kai {lineTotal}, ba {amount} ba.',
  'errors.expenses.there_already_category_called_input_name': 'Akwai rukuni mai suna {input_name} tuni.',
  'errors.finance.budget_cannot_negative': 'Kasafi ba ya yin ƙasa da sifili.',
  'errors.finance.budget_month_like_2026_09': 'Kasafi na wata ne, kamar 2026-09.',
  'errors.requisitions.before_status_requisition_cannot':
    '{before_status, select, draft {Wannan buƙata daftari ce} submitted {Wannan buƙata na jiran amincewa} approved {An amince da wannan buƙata} spent {An kashe kuɗin wannan buƙata} rejected {An ƙi wannan buƙata} other {An janye wannan buƙata}}, don haka ba za a iya {to, select, submitted {aika ta don amincewa} other {janye ta}} ba.',
  'errors.requisitions.before_status_requisition_cannot_spent':
    '{before_status, select, draft {Wannan buƙata daftari ce} submitted {Wannan buƙata na jiran amincewa} approved {An amince da wannan buƙata} spent {An kashe kuɗin wannan buƙata} rejected {An ƙi wannan buƙata} other {An janye wannan buƙata}}, don haka ba za a iya kashe kuɗinta ba.',
  'errors.requisitions.before_status_requisition_no_longer':
    '{before_status, select, draft {Wannan buƙata daftari ce} submitted {Wannan buƙata na jiran amincewa} approved {An amince da wannan buƙata} spent {An kashe kuɗin wannan buƙata} rejected {An ƙi wannan buƙata} other {An janye wannan buƙata}}, don haka ba za a ƙara iya canja ta ba.',
  'errors.requisitions.each_line_needs_quantity_greater_than': 'Kowane layi na buƙatar yawa fiye da sifili.',
  'errors.requisitions.line_cannot_negative_amount': 'Kuɗin layi ba ya yin ƙasa da sifili.',
  'errors.requisitions.only_approved_requisition_spent_against':
    'Sai buƙatar da aka amince da ita za a iya kashe kuɗinta.',
  'errors.requisitions.only_person_who_raised_requisition': 'Sai wanda ya nema zai iya janye buƙatar.',
  'errors.requisitions.only_person_who_raised_requisition_change': 'Sai wanda ya nema zai iya canja buƙatar.',
  'errors.requisitions.only_person_who_raised_requisition_send': 'Sai wanda ya nema zai iya aika buƙatar.',
  'errors.requisitions.requisition_more_than_nothing': 'Dole jimlar buƙatar ta wuce sifili.',
  'errors.requisitions.requisition_needs_least_one_thing_being': 'Ƙara aƙalla abu ɗaya a buƙatar.',
  'errors.requisitions.say_what_money': 'Faɗi abin da kuɗin za a yi da su.',
  'errors.cheques.amount_required': 'Shigar da kuɗin cek.',
  'errors.cheques.approver_not_allowed': 'Ba a yarda wannan mutum ya amince da soke cek ba.',
  'errors.cheques.bad_account': 'Ba za a iya amfani da asusu {code} a nan ba. Zaɓi wani.',
  'errors.cheques.bad_direction': 'Cek ko an karɓa ko an bayar.',
  'errors.cheques.bank_missing': 'Ba a samu asusun bankin ba.',
  'errors.cheques.bank_name_required': 'Sa wa asusun bankin suna.',
  'errors.cheques.bank_required': 'Zaɓi asusun bankin cek.',
  'errors.cheques.cannot_bounce': 'Sai cek da ke jiran banki ya biya banki zai iya ƙi.',
  'errors.cheques.cannot_clear': 'Sai cek da ke jira za a iya nuna banki ya biya.',
  'errors.cheques.cannot_deposit': 'Sai cek da aka karɓa kuma yana jira za a iya kai banki.',
  'errors.cheques.cannot_void': 'Sai cek da ke jira ko aka kai banki za a iya sokewa.',
  'errors.cheques.customer_required': 'Zaɓi kwastoman da wannan cek ke biyan bashinsa.',
  'errors.cheques.deposit_first': 'Sai cek da aka kai banki za a iya nuna banki ya biya.',
  'errors.cheques.due_before_date': 'Ranar biya ba za ta zo kafin kwanan watan cek ba.',
  'errors.cheques.missing': 'Ba a samu cek ɗin ba.',
  'errors.cheques.more_than_owed': 'Wannan ya fi abin da ake bin {name}.',
  'errors.cheques.needs_approval': 'Soke cek na buƙatar amincewar manaja.',
  'errors.cheques.not_due': 'Ba za a iya kai wannan cek banki kafin {date} ba.',
  'errors.cheques.number_required': 'Shigar da lambar cek.',
  'errors.cheques.number_used': 'An riga an rubuta cek {number} a wannan asusun banki.',
  'errors.cheques.party_required': 'Faɗi wanda cek ya fito daga gare shi ko zai je gare shi.',
  'errors.cheques.reason_required': 'Faɗi dalili.',
  'errors.cheques.supplier_required': 'Zaɓi mai kawo kayan da wannan cek ke biya.',
  'errors.cloud_backup.no_copy_opened':
    'Babu kwafin da ya buɗe da wannan. An kulle su a: {devices}. Kowace na’ura na nuna makullin maidowarta a Saituna › Kwafin ajiya.',
  'errors.join.inactive_person': 'An kashe wannan mutum a {business}. Tambayi mai shago ko mai gudanarwa.',
  'errors.join.not_allowed':
    'Sai mai shago ko mai gudanarwa na {business} zai iya ƙara kwamfuta. Ka ce ɗaya daga cikinsu ya shiga a nan.',
  'errors.join.sent_body': '{device} ta shiga kasuwancin, {person} ne ya shigar da ita.',
  'errors.join.sent_title': 'An aika bayanai zuwa sabuwar kwamfuta',
  'errors.sync.entry_missing': 'Wannan canji ba ya jiran turawa yanzu.',
  'errors.sync.request_unavailable':
    'Wannan na’ura ba a haɗe take da Zorvaline ba, don haka ba za ta iya neman kantoci su daidaita ba.',
  'errors.web.already_set_up': 'An riga an shirya wannan kasuwanci a nan.',
  'errors.web.backup_key_needed': 'Shigar da jimlar sirri ta kwafi ko makullin maidowa.',
  'errors.cloud_backup.none_online': 'Babu kwafin intanet na wannan kasuwanci tukuna.',
  'errors.join.unknown_person':
    'Wannan kanta ba ta san mutumin ba tukuna. Buɗe Saituna › Daidaitawa a kantar da aka ƙara shi ka zaɓi Daidaita yanzu, sannan ka sake gwadawa.',
  'errors.cloud_backup.recovery_key_rules': 'Makullin maidowa haruffa ko lambobi 8 zuwa 10 ne.',
  'errors.web.unexpected': 'Ba a iya kaiwa ga kasuwancin ba. Sake gwadawa.',
  'errors.api_keys.needs_cloud':
    'Makullan API na gajimare ne. Fara haɗa wannan kanta da intanet ka shiga Zorvaline.',
  'errors.api_keys.refused': 'Sabar ta ƙi buƙatar: {reason}',
  'errors.cloud_backup.copy_did_not_arrive_whole_try': 'Kwafin bai iso duka ba. Sake gwadawa.',
  'errors.cloud_backup.copy_locked_another_computer_enter':
    'An kulle wannan kwafi a wata kwamfuta. Shigar da makullin maidowa na wannan kwamfutar.',
  'errors.cloud_backup.copy_locked_business_passphrase_enter':
    'An kulle wannan kwafi da jimlar sirri ta kasuwancin. Shigar da ita don ci gaba.',
  'errors.cloud_backup.file_not_zorvaline_cloud_backup': 'Wannan fayil ba kwafin intanet na Zorvaline ba ne.',
  'errors.cloud_backup.there_nowhere_online_keep_backups':
    'Babu wurin ajiye kwafi a intanet tukuna. Fara shiga Zorvaline.',
  'errors.join.bad_key': 'Wannan haɗi tsakanin kantoci ba ya aiki yanzu. Sake shiga.',
  'errors.notices.acknowledge_first': 'Zaɓi “Na fahimta” don rufe wannan sanarwa.',
  'errors.platform.only_owner_open_copy_passphrase_recovery':
    'Mai shago kaɗai zai iya buɗe kwafi da jimlar sirrinsa ko makullin maidowa.',
  'errors.platform.use_https_address_http_only_server':
    'Yi amfani da adireshin https. http na aiki ne ga sabar da ke wannan kwamfuta kaɗai.',
  'errors.lan.already_saved':
    'Babbar kanta ta riga ta adana wannan kafin haɗi ya yanke. Duba shi kafin ka sake yi.',
  'errors.lan.cannot_listen': 'Ba a iya buɗe wannan kanta ga sauran ba: {reason}',
  'errors.lan.clocks_differ':
    'Agogon wannan kanta da na {name} sun bambanta da yawa. Sa kwanan wata, lokaci da yankin lokaci daidai a duka biyun.',
  'errors.lan.is_server': 'Wannan ita ce babbar kantar wasu. Fara cire haɗinsu.',
  'errors.lan.last_was_saved':
    'An adana wata shigarwa ta baya irin wannan daga wannan kanta kafin haɗin ya katse. Duba ta, sannan ka sake adanawa idan wannan wata ce dabam.',
  'errors.lan.not_a_till': 'Babu kantar Zorvaline a wannan adireshi.',
  'errors.lan.not_server': 'Wannan ba babbar kanta ba ce.',
  'errors.lan.pairing_closed': 'Babbar kanta ba ta jiran sabuwar kanta. Fara zaɓar “Ƙara kanta” a cikinta.',
  'errors.lan.port_in_use': 'Wata manhaja a wannan kwamfuta na amfani da port {port}.',
  'errors.lan.printer_till_offline': 'Ba a iya kaiwa ga {name}, wadda ke da firinta.',
  'errors.lan.refused': 'Babbar kanta ta ƙi buƙatar.',
  'errors.lan.till_offline': 'Ba a iya kaiwa ga {name}.',
  'errors.lan.too_large': 'Wannan ya yi girma a tura shi babbar kanta. Ƙara shi a can maimakon haka.',
  'errors.lan.too_large_here':
    'Wannan ya yi girma a kawo shi kantar da aka haɗa. Yi shi a babbar kanta maimakon haka.',
  'errors.lan.too_many_attempts':
    'An yi kuskuren lamba sau da yawa. Sake gwadawa cikin {minutes, plural, one {minti #} other {minti #}}.',
  'errors.lan.unanswered':
    '{name} ba ta amsa ba. Sake yin wannan a nan idan an sake samun ta: sau ɗaya kawai za a adana.',
  'errors.lan.unlinked': '{name} ba ta san wannan kanta yanzu ba. Sake haɗa ta.',
  'errors.lan.unreachable': 'Ba a iya kaiwa ga {name}. Duba ko tana kunne kuma tana kan network ɗaya.',
  'errors.lan.unreachable_address': 'Babu kantar da ke amsawa a {address}.',
  'errors.lan.unreadable': 'Ba a iya karanta amsar babbar kanta ba.',
  'errors.lan.unsynced':
    '{count, plural, one {Canji # na wannan kanta bai daidaita ba tukuna. Fara daidaitawa, idan ba haka ba za a bar shi a baya.} other {Canje-canje # na wannan kanta ba su daidaita ba tukuna. Fara daidaitawa, idan ba haka ba za a bar su a baya.}}',
  'errors.lan.version_mismatch':
    'Kantocin na amfani da siga daban: {mine} a nan, {main} a babbar kanta. Sabunta duka biyun.',
  'errors.lan.wrong_code': 'Lambar ba daidai ba ce. Sauran gwaji: {left}.',
  'errors.lan.wrong_code_closed':
    'Lambar ba daidai ba ce, kuma babu sauran gwaji. Yi sabuwar lamba a babbar kanta.',
  'errors.lan.wrong_hub': 'Wata kanta ce ke amsawa a wannan adireshi, ba wadda aka haɗa wannan da ita ba.',
  'errors.insights.report_not_available_you': 'Ba ka da damar ganin wannan rahoto.',
  'errors.modules.kitchen_ticket_no_longer_exists': 'Babu wannan tikitin kicin yanzu.',
  'errors.modules.set_address_your_ordering_page_under':
    'Fara sa adireshin shafin odarka a Saituna › Oda daga tebur.',
  'errors.qr_orders.order_already_been_row_status':
    'An riga an {row_status, select, accepted {karɓi} other {ƙi}} wannan oda.',
  'errors.qr_orders.choose_variant': '{name} yana da nau’i daban-daban. Faɗi wanne baƙon zai samu.',
  'errors.qr_orders.how_much': 'Ana auna {name}. Faɗi nawa baƙon zai samu.',
  'errors.qr_orders.whose_guests':
    'Baƙin {table} sun koma wani bil. Faɗi ko su ne suka yi odar, ko sababbin baƙi ne.',
  'errors.qr_orders.guests_paid':
    'Baƙi a {table} sun biya bayan wannan odar ta zo. Faɗi ko tasu ce, ko ta waɗanda ke zaune a can yanzu.',
  'errors.qr_orders.say_why_being_turned_away': 'Faɗi dalilin ƙin ta.',
  'errors.restaurant.bills_would_not_add_up_order':
    'Bil ba za su yi daidai da odar ba, don haka ba a raba komai ba.',
  'errors.restaurant.cancelling_item_already_sent_kitchen':
    'Soke kayan da aka riga aka yi, ko aka aika kicin, na buƙatar mai kulawa.',
  'errors.restaurant.choose_orders_merge': 'Zaɓi odar da za a haɗa.',
  'errors.restaurant.choose_two_different_orders': 'Zaɓi oda biyu daban-daban.',
  'errors.restaurant.close_open_order_before_removing_table': 'Rufe odar da ke buɗe kafin ka cire teburin.',
  'errors.restaurant.gone_kitchen_cancel_order_again_new':
    'Ya riga ya je kicin. Soke shi ka sake yin odarsa a matsayin sabo.',
  'errors.restaurant.menu_item_not_available': 'Babu “{name}” yanzu.',
  'errors.restaurant.no_items_add': 'Babu kayan da za a ƙara.',
  'errors.restaurant.not_allowed_merge': 'Ba ka da izinin haɗa oda.',
  'errors.restaurant.not_allowed_move': 'Ba ka da izinin matsar da oda zuwa wani tebur.',
  'errors.restaurant.not_allowed_split': 'Ba ka da izinin raba oda.',
  'errors.restaurant.not_your_station': 'Wannan ba sashenka ba ne.',
  'errors.restaurant.order_already_closed': 'An riga an rufe wannan oda.',
  'errors.restaurant.order_already_table': 'Odar na wannan tebur tuni.',
  'errors.restaurant.order_closed': 'An rufe wannan oda.',
  'errors.restaurant.order_no_already_been_merged_into': 'An riga an haɗa oda {order_no} da wata.',
  'errors.restaurant.order_no_already_been_paid': 'An riga an biya oda {order_no}.',
  'errors.restaurant.order_no_cancelled': 'An soke oda {order_no}.',
  'errors.restaurant.order_no_items': 'Wannan oda ba ta da kaya.',
  'errors.restaurant.quantity_must_positive': 'Dole yawan ya wuce sifili.',
  'errors.restaurant.queue_is_fifo': 'Wannan sashe na ɗaukar tikitoci bi da bi. Fara da tsohon.',
  'errors.restaurant.reduce_quantity_cancelling_item_after':
    'Ya riga ya je kicin. Rage shi ta hanyar soke shi da sake ƙara shi.',
  'errors.restaurant.section_name_required': 'Wuri na buƙatar suna.',
  'errors.restaurant.table_name_required': 'Tebur na buƙatar suna.',
  'errors.restaurant.table_service_off_merge': 'An kashe hidimar tebur, don haka ba za a iya haɗa oda ba.',
  'errors.restaurant.table_service_off_move':
    'An kashe hidimar tebur, don haka ba za a iya matsar da oda ba.',
  'errors.restaurant.table_service_off_split': 'An kashe hidimar tebur, don haka ba za a iya raba oda ba.',
  'errors.restaurant.target_name_already_order_merge_into':
    '{target_name} na da oda tuni. Haɗa da ita maimakon haka.',
  'errors.restaurant.there_no_new_items_send': 'Babu sababbin kayan da za a aika.',
  'errors.stations.last_one': 'Wannan shi ne sashen ƙarshe da ke aiki, don haka zai zauna a kunne.',
  'errors.stations.missing': 'Ba a samu sashen ba.',
  'errors.stations.name_required': 'Sashe na buƙatar suna.',
  'errors.waiters.already_picked_up': 'An riga an ɗauki wannan.',
  'errors.waiters.bad_code': 'Lambar mai kawo abinci haruffa, lambobi ko layi 1 zuwa 12 ce.',
  'errors.waiters.bad_status': 'Zaɓi ɗaya daga cikin halayen.',
  'errors.waiters.cannot_nudge': 'Ba ka da izinin kiran mai kawo abinci.',
  'errors.waiters.claim_off': 'Masu kawo abinci ba sa ɗaukar tebura a nan.',
  'errors.waiters.code_taken': 'Wani mai kawo abinci na da wannan lamba.',
  'errors.waiters.not_a_waiter': 'Ba a sa ka cikin masu kawo abinci ba.',
  'errors.waiters.not_employed': 'Wannan mai kawo abinci ba ya aiki a nan yanzu.',
  'errors.waiters.not_found': 'Ba a samu mai kawo abincin ba.',
  'errors.waiters.not_your_table': 'Wannan ba teburinka ba ne.',
  'errors.waiters.nudge_not_ready': 'Wannan bai shirya ba tukuna.',
  'errors.waiters.nudge_off': 'An kashe kiran masu kawo abinci.',
  'errors.waiters.nudge_too_soon':
    'An kira mai kawo abinci yanzun nan. Sake gwadawa cikin {seconds, plural, one {daƙiƙa #} other {daƙiƙu #}}.',
  'errors.waiters.person_missing': 'Ba a samu mutumin ba.',
  'errors.waiters.person_required': 'Zaɓi mutumin, ko shigar da sabo.',
  'errors.waiters.pin_required': 'Sabon mai kawo abinci na buƙatar PIN ko kalmar sirri.',
  'errors.waiters.same_waiter': 'Zaɓi wani mai kawo abinci.',
  'errors.waiters.section_missing': 'Ba a samu wurin ba.',
  'errors.waiters.shift_ends_before': 'Dole lokacin aiki ya ƙare bayan ya fara.',
  'errors.waiters.shift_missing': 'Ba a samu lokacin aikin ba.',
  'errors.waiters.shift_overlaps': 'Wannan lokacin aiki ya ci karo da wani na mutumin.',
  'errors.waiters.shift_times': 'Zaɓi lokacin farawa da ƙarewar aiki.',
  'errors.waiters.shift_too_long': 'Lokacin aiki ba ya wuce awa 24.',
  'errors.waiters.table_taken': 'Wani mai kawo abinci na da wannan tebur.',
  'errors.pharmacy.order_already_paid': 'An riga an biya takardar magani {ref}.',
  'errors.pharmacy.order_cancelled': 'An soke takardar magani {ref}.',
  'errors.pharmacy.restricted_needs_prescription':
    '{name} na takardar likita ne kaɗai: rubuta shi a wurin bayar da magani, sannan ka karɓi kuɗinsa a nan.',
  'errors.gym.pending_exists': '{ref} na jiran biya a kanta tuni. Fara karɓar kuɗinsa, ko soke shi',
  'errors.gym.membership_already_paid': 'An riga an biya {ref}',
  'errors.gym.membership_cancelled': 'An soke {ref}',
  'errors.gym.renew_first':
    '{ref} ba ya jiran biya. Fara sabunta shi a shafin wurin motsa jiki, sannan ka karɓi kuɗin sabuntawar',
  'errors.appointments.not_chargeable': '{ref} bai faru ba, don haka babu kuɗin da za a karɓa',
  'errors.laundry.service_needs_step': 'Zaɓi aƙalla mataki ɗaya da wannan aiki ke bi.',
  'errors.laundry.pickup_address_required': 'Bayar da adireshin da za a ɗauko tufafin.',
  'errors.laundry.delivery_address_required': 'Bayar da adireshin da za a kai tufafin.',
  'errors.laundry.items_locked': 'An fara aiki a kan waɗannan tufafi, don haka ba za a ƙara iya canja su ba.',
  'errors.laundry.total_below_deposit':
    'Sabuwar jimlar ta yi ƙasa da kafin alƙalamin da aka biya. Soke tikitin ka mayar da kuɗin.',
  'errors.laundry.only_one_step_back': 'Tikiti na iya komawa baya mataki ɗaya kaɗai a lokaci ɗaya.',
  'errors.laundry.rider_required': 'Faɗi wanda zai kai kayan.',
  'errors.laundry.refund_needs_shift': 'Buɗe shifti don mayar da kafin alƙalami da tsabar kuɗi.',
  'errors.laundry.not_collected_yet': 'Ba a ɗauko tufafin daga kwastoma ba tukuna.',
  'errors.appointments.not_a_service': 'Wannan ba aikin da za a iya yi wa alƙawari ba ne',
  'errors.appointments.bad_price': 'Farashi ba ya yin ƙasa da sifili',
  'errors.appointments.already_charged': 'An riga an karɓi kuɗin wannan alƙawari',
  'errors.appointments.charged_void_sale_first':
    'An karɓi kuɗin wannan alƙawari. Fara soke cinikinsa ko mayar da kuɗinsa',
  'errors.gym.nothing_to_renew': 'Babu zama mamba da za a sabunta. Zaɓi tsari maimakon haka',
  'errors.pharmacy.order_not_found': 'Ba a samu odar takardar maganin ba.',
  'errors.appointments.appointment_lasts_between_five_minutes':
    'Alƙawari na ɗaukar minti biyar zuwa awa goma sha biyu.',
  'errors.appointments.booking_cancelled': 'An soke wannan alƙawari.',
  'errors.appointments.booking_status_cannot_become_status':
    'Alƙawarin da {a_status, select, booked {aka yi} arrived {aka nuna an iso} done {aka gama} no_show {aka nuna ba a zo ba} other {aka soke}} ba za a iya nuna {status, select, booked {an yi} arrived {an iso} done {an gama} no_show {ba a zo ba} other {an soke}} ba.',
  'errors.appointments.choose_when_starts': 'Zaɓi lokacin farawa.',
  'errors.appointments.only_booking_not_started_moved':
    'Sai alƙawarin da bai fara ba za a iya matsar da shi.',
  'errors.appointments.time_taken_customer_name_booked':
    'An ɗauki wannan lokaci: {customer_name} na da alƙawari a lokacin ({appointment_no}).',
  'errors.appointments.what_appointment': 'Faɗi dalilin alƙawarin.',
  'errors.appointments.who_appointment': 'Faɗi wanda alƙawarin nasa ne.',
  'errors.gym.bad_duration': 'Tsari na ɗaukar kwana 1 zuwa 3,660.',
  'errors.gym.bad_price': 'Farashi ba ya yin ƙasa da sifili.',
  'errors.gym.bad_status': 'Zaɓi an yi rajista, ya zo, bai zo ba ko an soke.',
  'errors.gym.bad_time': 'Zaɓi lokacin da aji zai fara.',
  'errors.gym.booking_missing': 'Ba a samu rajistar ba.',
  'errors.gym.cannot_freeze': 'Sai zama mamba mai aiki za a iya dakatarwa.',
  'errors.gym.capacity_below_booked':
    '{booked, plural, one {An yi wa mutum # rajista tuni, don haka ajin ba zai yi ƙasa da haka ba.} other {An yi wa mutane # rajista tuni, don haka ajin ba zai yi ƙasa da haka ba.}}',
  'errors.gym.class_cancelled': 'An soke wannan aji.',
  'errors.gym.class_full': 'Wannan aji ya cika.',
  'errors.gym.class_missing': 'Ba a samu ajin ba.',
  'errors.gym.class_name_required': 'Sa wa ajin suna.',
  'errors.gym.membership_missing': 'Ba a samu zama mambar ba.',
  'errors.gym.no_membership_on_day': 'Ba shi da zama mamba mai aiki a ranar ajin.',
  'errors.gym.not_frozen': 'Ba a dakatar da wannan zama mamba ba.',
  'errors.gym.plan_missing': 'Ba a samu tsarin ba.',
  'errors.gym.plan_name_required': 'Sa wa tsarin suna.',
  'errors.gym.plan_retired': 'Ba a ƙara sayar da wannan tsari.',
  'errors.gym.reason_required': 'Faɗi dalili.',
  'errors.laundry.add_least_one_garment': 'Ƙara aƙalla tufa ɗaya.',
  'errors.laundry.collected_tickets_cannot_change_status':
    'Ba za a iya canja halin tikitin da aka karɓi kayansa ba.',
  'errors.laundry.garment_name_required': 'Tufa na buƙatar suna.',
  'errors.laundry.laundry_tickets_need_named_customer_so':
    'Tikitin wanki na buƙatar kwastoma mai suna, don a iya mayar da tufafin.',
  'errors.laundry.price_cannot_negative': 'Farashi ba ya yin ƙasa da sifili.',
  'errors.laundry.service_name_required': 'Aiki na buƙatar suna.',
  'errors.laundry.step_not_on_route': 'Wannan tikiti ba ya bi ta wannan mataki.',
  'errors.laundry.ticket_already_collected': 'An riga an karɓi kayan wannan tikiti.',
  'errors.laundry.ticket_cancelled': 'An soke wannan tikiti.',
  'errors.laundry.ticket_closed': 'An rufe wannan tikiti.',
  'errors.laundry.use_collect_action_complete_payment': 'A karɓe shi a kanta, inda ake gama biya.',
  'errors.pharmacy.add_least_one_item_dispense': 'Ƙara aƙalla magani ɗaya da za a bayar.',
  'errors.pharmacy.not_enough_unexpired_stock_short_name':
    'Babu isasshen {short_name} da wa’adinsa bai ƙare ba: giɓin {shortfall}.',
  'errors.pharmacy.prescriber_prescription_number_required':
    'Ana buƙatar likita mai rubutu da lambar takardar magani don {restricted}.',
  'errors.repair.collected_jobs_cannot_change_status':
    'Ba za a iya canja halin gyaran da aka karɓi kayansa ba.',
  'errors.repair.customer_complaint_required': 'Faɗi matsalar da kwastoma ya kawo.',
  'errors.repair.device_item_type_required': 'Faɗi ko mene ne abin.',
  'errors.repair.job_already_collected': 'An riga an karɓi kayan wannan gyara.',
  'errors.repair.job_cancelled': 'An soke wannan gyara.',
  'errors.repair.job_closed': 'An rufe wannan gyara.',
  'errors.repair.nothing_bill_job': 'Babu kuɗin da za a karɓa a wannan gyara.',
  'errors.repair.part_name_required': 'Kayan gyara na buƙatar suna.',
  'errors.repair.repair_jobs_need_named_customer': 'Aikin gyara na buƙatar kwastoma mai suna.',
  'errors.crm.activity_missing': 'Ba a samu aikin ba.',
  'errors.crm.bad_kind': 'Zaɓi irin aikin.',
  'errors.crm.bad_stage': 'Zaɓi ɗaya daga cikin matakan.',
  'errors.crm.campaign_already_sent': 'An riga an aika wannan kamfen.',
  'errors.crm.campaign_body_required': 'Rubuta saƙon kamfen.',
  'errors.crm.campaign_missing': 'Ba a samu kamfen ɗin ba.',
  'errors.crm.campaign_name_required': 'Sa wa kamfen ɗin suna.',
  'errors.crm.customer_required': 'Zaɓi kwastoma, ko ka sa wa sabo suna.',
  'errors.crm.lead_missing': 'Ba a samu mai sha’awar ba.',
  'errors.crm.lead_not_theirs': 'Wannan mai sha’awa na wani kwastoma ne.',
  'errors.crm.lost_reason_required': 'Faɗi dalilin rasa shi.',
  'errors.crm.segment_missing': 'Ba a samu rukunin ba.',
  'errors.crm.segment_name_required': 'Sa wa rukunin suna.',
  'errors.crm.summary_required': 'Faɗi abin da ya faru a taƙaice.',
  'errors.crm.title_required': 'Sa wa mai sha’awar take.',
  'errors.projects.bad_link': 'Ba za a iya haɗa irin wannan bayani da babban aiki ba.',
  'errors.projects.bad_minutes': 'Shigar da lokaci tsakanin minti ɗaya da kwana ɗaya.',
  'errors.projects.bad_status': 'Zaɓi ɗaya daga cikin halayen babban aiki.',
  'errors.projects.bad_task_status': 'Zaɓi ɗaya daga cikin halayen aiki.',
  'errors.projects.due_before_start': 'Babban aiki ba ya ƙarewa kafin ya fara.',
  'errors.projects.link_missing': 'Ba a samu bayanin da za a haɗa ba.',
  'errors.projects.milestone_missing': 'Ba a samu muhimmin matakin ba.',
  'errors.projects.milestone_name_required': 'Sa wa muhimmin matakin suna.',
  'errors.projects.missing': 'Ba a samu babban aikin ba.',
  'errors.projects.name_required': 'Sa wa babban aikin suna.',
  'errors.projects.not_your_hours': 'Awanninka kaɗai za ka iya rubutawa.',
  'errors.projects.task_missing': 'Ba a samu aikin ba.',
  'errors.projects.task_title_required': 'Sa wa aikin take.',
  'errors.projects.time_missing': 'Ba a samu lokacin da aka rubuta ba.',
  'errors.atelier.already_stage': 'Kowane kaya na wannan mataki tuni.',
  'errors.atelier.amount_too_large': 'Kuɗin odar ya yi yawa. Duba farashinta.',
  'errors.atelier.bespoke_order_needs_named_client_measure':
    'Odar ɗinki na buƙatar kwastoma mai suna da za a auna.',
  'errors.atelier.choose_when_fitting': 'Zaɓi lokacin gwajin kaya.',
  'errors.atelier.choose_when_order_due': 'Zaɓi lokacin gama odar.',
  'errors.atelier.client_already_group': 'Wannan kwastoma na da oda a rukunin tuni.',
  'errors.atelier.describe_fabric_client_brought_garment':
    'Bayyana yadin da kwastoma ya kawo na {garment_type}.',
  'errors.atelier.each_garment_line_needs_least_one': 'Kowane layin kaya na buƙatar aƙalla guda ɗaya.',
  'errors.atelier.enter_amount': 'Shigar da kuɗi.',
  'errors.atelier.enter_how_much': 'Shigar da nawa.',
  'errors.atelier.every_garment_ready_before_order_handed':
    'Dole kowane kaya ya shirya kafin a bayar da odar.',
  'errors.atelier.fitting_already_been_recorded': 'An riga an rubuta wannan gwajin kaya.',
  'errors.atelier.garment_delivered_handing_over_where':
    'Ana bayar da kaya ne ta hanyar bayar da odar, inda ake karɓar ragowa.',
  'errors.atelier.group_closed': 'An rufe wannan rukuni.',
  'errors.atelier.how_much_fabric_does_garment_take': 'Faɗi yawan yadin da kayan ke ci.',
  'errors.atelier.fabric_is_settled': 'Wannan kaya yana da yadinsa.',
  'errors.atelier.more_than_balance_due_still_owed': 'Wannan ya fi {balance_due} da ya rage.',
  'errors.atelier.name_group': 'Sa wa rukunin suna.',
  'errors.atelier.not_phone_number_message_reach': 'Wannan ba lambar wayar da saƙo zai iya kaiwa ba ce.',
  'errors.atelier.nothing_matches_scan_code': 'Babu abin da ya dace da “{scan_code}”.',
  'errors.atelier.only_issued_p_name_went_order': '{issued} na {p_name} kaɗai ya je wannan oda.',
  'errors.atelier.open_your_shift_before_paying_money': 'Buɗe shiftinka kafin ka mayar da kuɗi.',
  'errors.atelier.open_your_shift_before_taking_money': 'Buɗe shiftinka kafin ka karɓi kuɗi.',
  'errors.atelier.order_no_been_delivered': 'An riga an bayar da oda {order_no}.',
  'errors.atelier.printed_twice':
    'An buga odoci biyu da {scan_code} yayin da kwamfutocin ba su haɗu ba. Zaɓi wanda ya dace.',
  'errors.atelier.price_cannot_negative': 'Farashi ba ya yin ƙasa da sifili.',
  'errors.atelier.say_what_each_garment': 'Faɗi ko mene ne kowane kaya.',
  'errors.atelier.say_why_order_cancelled': 'Faɗi dalilin soke odar.',
  'errors.atelier.no_stage_after_this': 'Babu mataki bayan wannan.',
  'errors.atelier.stage_in_use':
    'Kayan da ke matakin “{stage}”: {count}. A matsar da su kafin a cire wannan matakin.',
  'errors.atelier.there_no_stage_stage': 'Babu mataki {to_stage}.',
  'errors.atelier.user_not_allowed_approve': 'Ba a yarda wannan mutum ya amince da wannan ba.',
  'errors.atelier.what_needs_managers_approval':
    '{action, select, handing_over_a_garment_with_money_owed {Bayar da kaya da ragowar kuɗi na buƙatar amincewar manaja.} leaving_a_balance_on_the_account {Barin ragowa a asusu na buƙatar amincewar manaja.} cancelling_an_order {Soke oda na buƙatar amincewar manaja.} other {{what} na buƙatar amincewar manaja.}}',
  'errors.atelier.whose_garment': 'Faɗi ko kayan wa ne.',
  'errors.atelier_clients.check_outside_outside_usual_range_value':
    'Duba {outside}: ya fita daga iyakar da aka saba ({value}).',
  'errors.atelier_clients.choose_picture': 'Zaɓi hoto.',
  'errors.atelier_clients.compare_measurements_same_person': 'Awon mutum ɗaya kaɗai za a iya kwatantawa.',
  'errors.atelier_clients.enter_least_one_measurement': 'Shigar da aƙalla awo ɗaya.',
  'errors.atelier_clients.every_measurement_needs_name': 'Kowane awo na buƙatar suna.',
  'errors.atelier_clients.f_label_lowest_sensible_value_above': '{f_label}: mafi ƙaranci ya fi mafi yawa.',
  'errors.atelier_clients.measurements_belong_named_client': 'Awo na kwastoma mai suna ne.',
  'errors.atelier_clients.name_template': 'Sa wa samfurin suna.',
  'errors.atelier_clients.say_whose_measurements_these_example_self':
    'Faɗi ko awon wa ne, misali “Kansa” ko “’Ya”.',
  'errors.atelier_clients.template_needs_least_one_measurement': 'Samfuri na buƙatar aƙalla awo ɗaya.',
  'errors.atelier_clients.two_measurements_one_template_same_name':
    'Awo biyu na samfuri ɗaya ba za su yi suna ɗaya ba.',
  'errors.fashion.task_belongs_someone_else': 'Wannan aiki na wani ne.',
  'errors.fashion_reminders.message_needs_some_words': 'Saƙon na buƙatar kalmomi.',
  'errors.fashion_reminders.write_message': 'Rubuta saƙo.',
  'errors.materials.choose_what_kind_material': 'Zaɓi irin kayan aikin.',
  'errors.materials.how_long_roll': 'Shigar da tsawon naɗin.',
  'errors.materials.material_not_kept_roll': 'Ba a ajiye wannan kaya naɗi-naɗi.',
  'errors.materials.not_enough_p_name_rolls_available': '{p_name} bai isa ba a naɗi-naɗi: akwai {picked}.',
  'errors.materials.there_already_roll_roll_no': 'Akwai naɗi {roll_no} tuni.',
  'errors.equipment.choose_what_kind_equipment': 'Zaɓi irin kayan aikin.',
  'errors.equipment.bought_on_account': 'An saye shi bashi, don haka ba za a iya canza mai kawo kayan ba.',
  'errors.equipment.how_many_litres': 'Shigar da yawan lita.',
  'errors.equipment.meter_already_reads_run_hours': 'Mita na nuna {run_hours} tuni.',
  'errors.equipment.name_already_down_under_repair_no': '{a_name} ba ya aiki tuni, a ƙarƙashin {repair_no}.',
  'errors.equipment.repair_no_closed': 'An rufe gyara {repair_no}.',
  'errors.equipment.say_how_often_every_so_many':
    'Faɗi sau nawa: duk bayan wasu kwanaki, ko wasu awannin aiki.',
  'errors.equipment.what_did_cost': 'Shigar da abin da ya ci.',
  'errors.equipment.owed_to_whom': 'Zaɓi mai kawo kayan da ake bi bashin.',
  'errors.equipment.serviced_meanwhile':
    'Wani ya rubuta wannan sabis a halin yanzu. Idan naka wani ne dabam, rufe wannan ka sake buɗewa.',
  'errors.equipment.what_service': 'Faɗi ko wane sabis ne.',
  'errors.equipment.what_wrong': 'Faɗi abin da ya lalace.',
  'errors.production.already_closed': 'An riga an rufe wannan.',
  'errors.production.batch_b_status':
    '{b_status, select, completed {An gama wannan zubi} other {An soke wannan zubi}}.',
  'errors.production.batch_completed_after_finishing_quality':
    'Ana gama zubi bayan ƙarasawa ko duba inganci.',
  'errors.production.batch_moves_forward_rework_logged_instead':
    'Zubi gaba kaɗai yake tafiya. Rubuta sake gyara maimakon haka.',
  'errors.production.batch_no_b_status':
    '{b_status, select, completed {An gama zubi {batch_no}} other {An soke zubi {batch_no}}}.',
  'errors.production.bill_materials_needs_least_one_material':
    'Jerin kayan aiki na buƙatar aƙalla kaya ɗaya.',
  'errors.production.cost_too_large': 'Kuɗin ya yi yawa. Duba yawa da farashi.',
  'errors.production.count_least_one_good_piece_cancel': 'Ƙidaya aƙalla guda mai kyau ɗaya, ko soke zubin.',
  'errors.production.count_what_made_complete_batch': 'Ƙidaya abin da aka yi don gama zubin.',
  'errors.production.every_material_needs_quantity': 'Kowane kayan aiki na buƙatar yawa.',
  'errors.production.material_cannot_contain_style_used_make':
    'Kayan aiki ba zai ƙunshi salon da ake yi da shi ba.',
  'errors.production.material_not_gone_batch': 'Wannan kayan aiki bai shiga wannan zubi ba.',
  'errors.production.nothing_been_cut_batch_yet': 'Ba a yanka komai na wannan zubi ba tukuna.',
  'errors.production.only_onhand_still_batch': '{onHand} kaɗai ya rage a zubin.',
  'errors.production.plan_least_one_piece': 'Tsara aƙalla guda ɗaya.',
  'errors.production.size_not_in_style':
    'Wannan samfurin ba shi da girman {size}. Fara ƙara girman a kan kayan.',
  'errors.production.stock_not_counted':
    'Ba a ƙirga kayan {name}, don haka ba za a iya saka gudan da aka gama a ciki ba.',
  'errors.production.rework_belongs_batch_order': 'Sake gyara na wani zubi ko oda ne.',
  'errors.production.say_what_wrong': 'Faɗi abin da ya lalace.',
  'errors.production.there_no_stage_after': 'Babu mataki bayan wannan.',
  'errors.rtw.add_what_going': 'Ƙara abin da za a aika.',
  'errors.rtw.choose_partner_store': 'Zaɓi shagon abokin hulɗa.',
  'errors.rtw.consignment_no_settled': 'An daidaita kayan sayarwa a madadi {consignment_no}.',
  'errors.rtw.report_taken_back': 'An riga an janye wannan rahoton.',
  'errors.rtw.each_line_needs_quantity': 'Kowane layi na buƙatar yawa.',
  'errors.rtw.give_look_name': 'Sa wa shigar suna.',
  'errors.rtw.how_many': 'Shigar da guda nawa.',
  'errors.rtw.markdown_cannot_start_before_collection': 'Ragin farashi ba ya farawa kafin jerin ya fito.',
  'errors.rtw.markdown_less_than_100': 'Dole ragin farashi ya yi ƙasa da 100%.',
  'errors.rtw.more_than_pre_order_comes': 'Wannan ya fi kuɗin odar.',
  'errors.rtw.less_than_paid': 'Wannan bai kai kuɗin ajiyar da aka biya ba. Soke odar sannan a ɗauki sabuwa.',
  'errors.rtw.name_collection': 'Sa wa jerin suna.',
  'errors.rtw.not_arrived_yet': 'Bai iso ba tukuna.',
  'errors.rtw.only_partner_product_name_partner':
    '{with_partner} na {product_name} kaɗai ke wurin abokin hulɗa.',
  'errors.rtw.pre_order_needs_named_client_call':
    'Odar kafin isowa na buƙatar kwastoma mai suna da za a kira.',
  'errors.rtw.preorder_no_closed': 'An rufe odar kafin isowa {preorder_no}.',
  'errors.rtw.say_why': 'Faɗi dalili.',
  'errors.rtw.two_markdowns_start_same_day': 'Ragin farashi biyu na farawa a rana ɗaya.',
  'errors.workforce.already_started': 'An riga an fara wannan aiki.',
  'errors.workforce.commission_between_0_100': 'Kamasho kaso ne tsakanin 0 da 100.',
  'errors.workforce.full_name_already_open_tasks_open':
    '{full_name} na da {open, plural, one {aiki # da ba a gama ba} other {ayyuka # da ba a gama ba}} tuni, {limit} ne mafi yawa.',
  'errors.workforce.more_than_planned':
    'Gudan da aka tsara: {planned, number}. Ana biyan kowa kan gudan aikinsa.',
  'errors.workforce.pieces_already_given':
    'A wannan mataki an riga an ba da guda {given, number} cikin {planned, number}: {names}. Ana biyan kowa kan gudan aikinsa.',
  'errors.workforce.how_much_comes_back_each_payroll': 'Shigar da abin da za a cire a kowane albashi.',
  'errors.workforce.adjustment_stays':
    'An riga an lissafa shi a wani albashi. Rubuta kyauta ko ragi na bambancin.',
  'errors.workforce.open_your_shift_before_paying_out': 'Buɗe shiftinka kafin ka fitar da kuɗi.',
  'errors.workforce.open_your_shift_before_paying_wages':
    'Buɗe shiftinka kafin ka biya albashi da tsabar kuɗi.',
  'errors.workforce.paid_run_stays_record': 'Zagayen da aka biya na zama a tarihi.',
  'errors.workforce.period_already_been_paid_run_no': 'An riga an biya wannan lokaci, a {run_no}.',
  'errors.workforce.period_ends_before_starts': 'Lokacin ya ƙare kafin ya fara.',
  'errors.workforce.rate_cannot_negative': 'Kuɗin ba ya yin ƙasa da sifili.',
  'errors.workforce.run_no_already_run_status':
    '{run_no}: {run_status, select, posted {an riga an biya} other {an riga an watsar}}.',
  'errors.workforce.someone_cannot_supervise_themselves': 'Mutum ba zai iya kula da kansa ba.',
  'errors.workforce.stage_already_rate_garment': 'Wannan mataki na da kuɗi ga wannan kaya tuni.',
  'errors.workforce.task_closed': 'An rufe wannan aiki.',
  'errors.workforce.task_one_garment_one_batch': 'Aiki na kaya ɗaya ne ko zubi ɗaya.',
  'errors.workforce.which_stage': 'Zaɓi wane mataki.',
  'errors.hr.cannot_forget_yourself': 'Ba za ka iya cire bayananka ba.',
  'errors.hr.choose_a_working_day': 'Zaɓi aƙalla ranar aiki ɗaya.',
  'errors.hr.date_format': 'Shigar da kwanan wata kamar 2026-01-31 ({field}).',
  'errors.hr.department_exists': 'Akwai sashen aiki mai suna {name} tuni.',
  'errors.hr.department_has_people':
    '{count, plural, one {Mutum # na wannan sashe har yanzu. Fara matsar da shi.} other {Mutane # na wannan sashe har yanzu. Fara matsar da su.}}',
  'errors.hr.department_not_its_own_parent': 'Sashen aiki ba zai zama ɓangaren kansa ba.',
  'errors.hr.document_file_missing': 'Wannan fayil ba ya wannan kwamfuta. Buɗe shi inda aka ɗora shi.',
  'errors.hr.document_kind': 'Zaɓi irin takardar.',
  'errors.hr.document_too_big': 'Takardar ta wuce 10 MB.',
  'errors.hr.document_type': 'Ɗora PDF, takardar Word ko hoton PNG, JPEG ko WebP.',
  'errors.hr.employee_no_taken': 'Ana amfani da lambar ma’aikaci {employee_no} tuni.',
  'errors.hr.employment_type': 'Zaɓi ɗaya daga cikin ire-iren ɗaukar aiki.',
  'errors.hr.event_kind': 'Zaɓi irin abin da ya faru.',
  'errors.hr.forget_only_former': 'Sai bayanan wanda ya bar aiki za a iya cirewa.',
  'errors.hr.import_bad_amount': 'Ba a iya karanta kuɗin da ke {column} ba.',
  'errors.hr.import_bad_date': 'Ba a iya karanta wani kwanan wata ba. Yi amfani da YYYY-MM-DD ko DD/MM/YYYY.',
  'errors.hr.import_needs_name': 'Takardar na buƙatar ginshiƙi mai cikakken sunan kowane mutum.',
  'errors.hr.import_number_of_other':
    'Lambar {name} ita ce {number}, ta {known} kuma {theirs}, kuma manhajar lissafi tana rubuta su iri ɗaya. Idan mutum ɗaya ne, fara canja sunan a bayanan ma’aikaci. Idan ba haka ba, ba {name} wata lamba.',
  'errors.hr.import_only_name':
    'Wannan layi yana da suna “{name}” kawai. Goge shi idan take ne, ko ka ba mutumin lamba.',
  'errors.hr.import_row_no_name': 'Wannan layi ba shi da suna.',
  'errors.hr.name_the_department': 'Sa wa sashen aikin suna.',
  'errors.hr.name_the_employee': 'Shigar da sunan mutumin.',
  'errors.hr.pay_model': 'Zaɓi albashi, bisa awa, kamasho, biya bisa aiki ko a gauraye.',
  'errors.hr.say_why': 'Faɗi dalili.',
  'errors.hr.working_day_times': 'Dole ranar aiki ta ƙare bayan ta fara.',
  'errors.leave.already_decided':
    '{status, select, approved {An riga an amince da wannan buƙata.} rejected {An riga an ƙi wannan buƙata.} other {An soke wannan buƙata.}}',
  'errors.leave.decide_in_approvals': 'Ana yanke hukuncin wannan buƙata a Amincewa.',
  'errors.leave.ends_before_starts': 'Hutu ba ya ƙarewa kafin ya fara.',
  'errors.leave.half_day_one_day': 'Rabin rana na kwana ɗaya ne kaɗai.',
  'errors.leave.holiday_exists': 'Akwai ranar hutu a {date} tuni.',
  'errors.leave.how_many_days': 'Shigar da kwanaki nawa.',
  'errors.leave.name_the_holiday': 'Sa wa ranar hutun suna.',
  'errors.leave.name_the_type': 'Sa wa irin hutun suna.',
  'errors.leave.no_working_days': 'Babu ranar aiki a waɗannan ranaku.',
  'errors.leave.not_enough':
    'Wannan na buƙatar {days, plural, one {kwana #} other {kwanaki #}}, {left, plural, one {saura kwana #} other {saura kwanaki #}}.',
  'errors.leave.not_yours_to_decide': 'Ba kai za ka yanke hukuncin wannan buƙata ba.',
  'errors.leave.overlaps': 'Akwai hutu daga {from, date} zuwa {to, date} tuni.',
  'errors.leave.started_already': 'Wannan hutu ya riga ya fara, don haka ba za a iya soke shi ba.',
  'errors.leave.type_exists': 'Akwai irin hutu mai suna {name} tuni.',
  'errors.payroll.bands_rise': 'Dole kowane matakin haraji ya ƙare sama da wanda ke gabansa.',
  'errors.payroll.component_exists': 'Akwai ɓangaren albashi mai suna {name} tuni.',
  'errors.payroll.draft_out_of_date':
    'An daidaita ko an canja wasu ayyuka, kyauta ko albashin gaba na {run_no} tun da aka shirya shi. Watsar da shi ka sake shirya albashin.',
  'errors.payroll.pay_changed':
    'Awanni, hutu ko harajin {names} sun canja tun da aka shirya {run_no}. Sake shirya shi: babu wani zagaye da zai biya bambancin.',
  'errors.payroll.last_band_open': 'Matakin haraji na ƙarshe ba shi da iyakar sama.',
  'errors.payroll.more_than_owed': 'Wannan ya fi {owed} da ya rage.',
  'errors.payroll.name_the_component': 'Sa wa ɓangaren albashin suna.',
  'errors.payroll.open_band_last': 'Matakin haraji na ƙarshe kaɗai zai iya zama babu iyakar sama.',
  'errors.payroll.percent_too_high': 'Kaso ba ya wuce 100.',
  'errors.payroll.rate_between_0_100': 'Kason haraji na tsakanin 0 da 100%.',
  'errors.payroll.rules_need_a_band': 'Ƙa’idodin haraji na buƙatar aƙalla mataki ɗaya.',
  'errors.payroll.waiting_for_approval': 'Wannan albashi na jiran amincewa.',
  'errors.performance.not_own_feedback': 'Ba za ka iya ba kanka ra’ayi ba.',
  'errors.performance.not_own_reviewer': 'Babu wanda zai kimanta kansa.',
  'errors.performance.review_moved_on': 'Wannan kimantawa ta wuce gaba, ba za a ƙara iya canja ta ba.',
  'errors.performance.review_not_complete': 'Ba a gama wannan kimantawa ba tukuna.',
  'errors.recruitment.already_hired': 'An riga an ɗauki wannan mai neman aiki.',
  'errors.recruitment.hire_with_hire': 'Yi amfani da Ɗauka aiki don ɗaukar mutum.',
  'errors.recruitment.name_the_applicant': 'Shigar da sunan mai neman aikin.',
  'errors.recruitment.name_the_job': 'Sa wa aikin take.',
  'errors.recruitment.salary_range': 'Saman iyakar albashi ya yi ƙasa da ƙasanta.',
  'errors.recruitment.stage': 'Zaɓi ɗaya daga cikin matakan.',
  'errors.staff.clocking_out_come_after_clocking': 'Dole tashi daga aiki ya zo bayan zuwa aiki.',
  'errors.staff.commission_percentage_between_0_100': 'Kamasho kaso ne tsakanin 0 da 100.',
  'errors.staff.pin_does_not_belong_anybody': 'Wannan PIN ba na kowa ba ne.',
  'errors.staff.say_why_hours_being_changed': 'Faɗi dalilin canja awannin.',
  'errors.staff.there_nothing_list': 'Babu komai a jerin.',
  'errors.staff.you_already_clocked': 'Ka riga ka rubuta zuwa aiki.',
  'errors.staff.you_not_clocked': 'Ba ka rubuta zuwa aiki ba.',
  'errors.woo.add_api_keys_first': 'Fara ƙara makullan API na shagon.',
  'errors.woo.add_woocommerce_api_keys_connection_first': 'Fara ƙara makullan API na shagon a haɗin.',
  'errors.woo.another_store':
    'Sabon adireshin na kai wani shago, wanda ke buƙatar nasa haɗi. Mayar da tsohon adireshin, ko ka cire wannan haɗi.',
  'errors.woo.choose_least_one_order_status_counts':
    'Zaɓi aƙalla hali ɗaya da ake ɗaukar oda an sayar da ita.',
  'errors.woo.conflict_already_been_settled': 'An riga an warware wannan saɓani.',
  'errors.woo.connection_nobody_act_save_again_while':
    'Haɗin ba shi da wanda zai yi masa aiki. Sake adana shi bayan ka shiga.',
  'errors.woo.give_connection_name': 'Sa wa haɗin suna.',
  'errors.woo.leave_username_password_out_address': 'Cire sunan shiga da kalmar sirri daga adireshin.',
  'errors.woo.not_web_address_should_look_like':
    'Wannan ba adireshin yanar gizo ba ne. Ya kamata ya yi kama da https://shop.example.com.',
  'errors.woo.only_job_stopped_set_aside': 'Sai aikin da ya tsaya za a iya ajiye gefe.',
  'errors.woo.only_job_stopped_tried_again': 'Sai aikin da ya tsaya za a iya sake gwadawa.',
  'errors.woo.order_number_currency_but_till_counts':
    'Oda {number} a {currency} take, amma kanta na ƙidaya da {currency2}.',
  'errors.woo.person_who_set_up_connection_been':
    'An kashe wanda ya shirya wannan haɗi. Sake adana shi da sunan wani.',
  'errors.woo.person_who_set_up_connection_no':
    'Babu wanda ya shirya wannan haɗi yanzu. Sake adana shi da sunan wani.',
  'errors.woo.public_webhook_address_must_use_https': 'Dole adireshin waje ya yi amfani da https.',
  'errors.woo.public_webhook_address_not_web_address': 'Adireshin waje ba adireshin yanar gizo ba ne.',
  'errors.woo.sku_taken_on_website':
    'Shafin yanar gizo na amfani da SKU {sku} don wani abu daban, kamar nau’i ko ƙunshi. Sa wa ɗaya daga cikinsu wani SKU.',
  'errors.woo.turn_webhooks_enter_public_https_address':
    'Fara kunna webhook ka shigar da adireshin https na waje.',
  'errors.woo.website_must_use_https_keys_never':
    'Dole yanar gizo ta yi amfani da https, don kada makullan su tafi a bayyane.',
  'errors.ai.proposal_expired': 'Wannan daftari ya ƙare. Sake tambayar mataimaki idan har yanzu ana so.',
  'errors.ai.brief_not_allowed': 'Muƙaminka ba ya shirya taƙaitawar safe.',
  'errors.ai.brief_off': 'An kashe taƙaitawar safe.',
  'errors.ai.brief_other_device':
    'Ana aika taƙaitawar safe daga wata kanta. Aika ta daga can, ko ka kashe ta ka sake kunnawa a nan.',
  'errors.ai.allowance_used': 'Tambayoyin wannan wata sun ƙare. Za a sabunta su wata mai zuwa.',
  'errors.ai.busy': 'Mataimaki na da aiki yanzu. Sake gwadawa cikin minti ɗaya.',
  'errors.ai.busy_here': 'Mataimaki na ba da amsa a nan har yanzu. Jira shi, ko ka fara tsayar da shi.',
  'errors.ai.chat_off':
    'An kashe tambayar mataimaki a wannan kasuwanci. Mai shago ko mai gudanarwa na kunna shi a Saituna › Mataimakin AI.',
  'errors.ai.conversation_not_found': 'Ba a samu hirar ba.',
  'errors.ai.failed': 'Mataimaki bai iya ba da amsa ba. Sake gwadawa.',
  'errors.ai.findings_off':
    'An kashe abubuwan da aka gano a wannan kasuwanci. Kunna su a Saituna › Mataimakin AI.',
  'errors.ai.insight_not_found': 'Babu wannan abin da aka gano yanzu.',
  'errors.ai.not_enabled': 'Ba a kunna mataimaki a wannan kasuwanci ba.',
  'errors.ai.offline': 'Mataimaki na buƙatar intanet, wannan kanta kuma ba ta kan intanet.',
  'errors.ai.proposal_decided': 'An riga an amince da wannan daftari ko an watsar da shi.',
  'errors.ai.proposal_not_allowed':
    'Muƙaminka ba ya amincewa da irin wannan daftari. Tambayi wanda ke iyawa.',
  'errors.ai.proposal_not_found': 'Babu wannan daftari yanzu.',
  'errors.ai.proposal_interrupted':
    'An katse amincewar baya ta wannan daftari. Buɗe shafin don ganin ko ya yi.',
  'errors.ai.module_off': 'Fara kunna sashen “{module}”, a Saituna › Sassa.',
  'errors.ai.no_relay':
    'Wannan kanta ba a haɗe take da gajimaren Zorvaline ba, wanda ke rubuta amsoshin mataimaki.',
  'errors.ai.service_off': 'Babu mataimaki a yanzu.',
  'errors.ai.step_failed': 'Ba a iya duba hakan ba',
  'errors.ai.step_looking': 'Ana duba alƙaluma…',
  'errors.ai.step_refused': 'Ba abin da muƙaminka ke gani ba ne',
  'errors.ai.too_long':
    'Wannan ya buƙaci bincike fiye da abin da tambaya ɗaya ta yarda. Tambayi ƙaramin ɓangarensa.',
};
