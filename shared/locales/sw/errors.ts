/*
 * Maps message keys to Swahili wording for refusals, validation hints and records that cannot be
 * found, and also for outcomes that are not failures, such as a valid backup, a printer that
 * answered or a finished website update. Each value is a template, from a fixed sentence to nested
 * selects with placeholders in their branches. Keys are grouped by their second part only loosely:
 * errors.finance, errors.gym and errors.import each appear in several separate runs. Search for
 * the full key before adding or moving an entry, since TypeScript rejects duplicates in an object
 * literal.
 */
import type { Texts } from '../texts.ts';

/**
 * Option names in a select are program values and stay in English, in the English order. In
 * errors.warehouse.pl_status_pick_list_cannot_marked, pl_status picked and status dispatched give
 * "Orodha ya kukusanya ambayo imekusanywa haiwezi kuwekwa kuwa imetumwa." A value that is not
 * listed takes the other branch, which there says cancelled, so a new status needs its own branch
 * in English and here. Some entries are fragments without a full stop, such as the
 * errors.approvals.who_ texts and the job names under errors.print_problem; the first_jobs forms
 * differ from jobs by their capital letter, so keep case and punctuation.
 */
export const errors: Texts = {
  'errors.session_ended': 'Muda wako wa kuingia umeisha. Ingia tena.',
  'errors.unauthenticated': 'Ingia kwanza.',
  'errors.permission_named':
    'Hili linahitaji ruhusa ya «{right}», ambayo wajibu wako hauna. Anayesimamia watumiaji anaweza kuitoa.',
  'errors.permission': 'Huruhusiwi kufanya hivi. Muulize msimamizi mkuu.',
  'errors.forbidden': 'Huruhusiwi kufanya hivi.',
  'errors.invalid_credentials': 'Jina la mtumiaji au nenosiri si sahihi.',
  'errors.user_inactive': 'Akaunti hii imezimwa. Muulize msimamizi mkuu.',
  'errors.duplicate': 'Kuna kingine chenye jina, msimbo au namba hiyo.',
  'errors.in_use': 'Hii bado inatumika mahali pengine, hivyo haiwezi kuondolewa.',
  'errors.busy': 'Data yako inatumika sasa hivi. Jaribu tena baada ya muda mfupi.',
  'errors.schema':
    'Data yako hailingani na toleo hili la Zorvaline. Iwashe upya, na uwasiliane na usaidizi hali hii ikiendelea.',
  'errors.disk_full': 'Diski imejaa. Futa vitu usivyohitaji, kisha jaribu tena.',
  'errors.not_writable': 'Hakuna kinachoweza kuhifadhiwa hapo. Chagua folda nyingine au jina jingine.',
  'errors.unexpected': 'Kuna hitilafu imetokea. Jaribu tena.',
  'errors.ipc.action_not_available': 'Kitendo hiki hakipatikani.',
  'errors.ipc.action_not_available_version': 'Kitendo hiki hakipatikani kwenye toleo hili.',
  'errors.ipc.feature_not_enabled_your_business': 'Kipengele hiki hakijawashwa kwa biashara yako.',
  'errors.validation.one_decimal_place': 'Tumia nafasi moja ya desimali tu',
  'errors.validation.listed_once': 'Kila sehemu inaweza kuorodheshwa mara moja tu',
  'errors.validation.margin_under_100': 'Faida lazima iwe chini ya 100%.',
  'errors.validation.use_8_10_characters': 'Tumia herufi 8 hadi 10',
  'errors.validation.use_8_10_letters_digits': 'Tumia herufi au tarakimu 8 hadi 10',
  'errors.validation.choose_time_such_as_0730': 'Chagua saa kama 07:30',
  'errors.validation.use_date_or_month_day': 'Tumia tarehe kama 2026-01-31, au 01-31 kwa kila mwaka',
  'errors.validation.business_code_six_digits': 'Msimbo wa biashara una tarakimu sita',
  'errors.validation.use_date_yyyy_mm_dd': 'Tumia tarehe kama 2026-01-31',
  'errors.validation.use_time_like_0900': 'Tumia saa kama 09:00',
  'errors.validation.not_custom_field': 'Hiyo si sehemu ya ziada',
  'errors.validation.too_many_custom_fields': 'Sehemu za ziada ni nyingi mno',
  'errors.validation.use_language_code': 'Tumia msimbo wa lugha kama fr au yo',
  'errors.validation.use_hex_colour': 'Tumia rangi ya hex yenye tarakimu sita, kwa mfano #4f46e5',
  'errors.validation.choose_time_zone': 'Chagua saa za eneo kutoka kwenye orodha',
  'errors.validation.name_every_level': 'Ipe kila ngazi jina',
  'errors.validation.ten_levels_most': 'Ngazi zisizidi kumi',
  'errors.validation.workflow_needs_level': 'Utaratibu uliowashwa unahitaji angalau ngazi moja',
  'errors.validation.name_every_department': 'Ipe kila idara jina',
  'errors.validation.thirty_departments_most': 'Idara zisizidi thelathini',
  'errors.validation.department_listed_once': 'Kila idara huorodheshwa mara moja',
  'errors.validation.use_currency_code': 'Tumia msimbo wa sarafu wa herufi tatu',
  'errors.validation.offer_one_period': 'Toa angalau kipindi kimoja',
  'errors.validation.default_period_offered':
    'Kipindi ambacho dashibodi hufunguka nacho lazima kiwe kati ya vinavyotolewa',
  'errors.validation.use_phone_digits': 'Tumia tarakimu, unaweza kuanza na +',
  'errors.validation.use_time_hh_mm': 'Tumia saa kama 09:00',
  'errors.validation.required': 'Sehemu ya lazima haijajazwa',
  'errors.validation.field_required': '{field} inahitajika',
  'errors.validation.invalid': 'Taarifa uliyotoa si sahihi',
  'errors.validation.field_invalid': '{field} si sahihi',
  'errors.validation.add_item_cart': 'Ongeza angalau bidhaa moja kwenye kikapu',
  'errors.validation.add_item_quote': 'Ongeza angalau bidhaa moja kwenye kotesheni',
  'errors.validation.give_field_label': 'Ipe sehemu lebo',
  'errors.validation.label_under_80_characters': 'Lebo isizidi herufi 80',
  'errors.validation.field_most_100_choices': 'Sehemu inaweza kuwa na chaguo 100 tu au chini',
  'errors.validation.pattern_under_200_characters': 'Muundo usizidi herufi 200',
  'errors.validation.add_one_garment': 'Ongeza angalau nguo moja',
  'errors.validation.enter_valid_email': 'Weka barua pepe sahihi',
  'errors.validation.username_least_3_characters': 'Jina la mtumiaji lazima liwe na angalau herufi 3',
  'errors.validation.use_username_characters': 'Tumia herufi, namba, nukta, vistari au mistari ya chini',
  'errors.validation.password_least_6_characters': 'Nenosiri lazima liwe na angalau herufi 6',
  'errors.validation.pin_4_8_digits': 'PIN lazima iwe na tarakimu 4 hadi 8',
  'errors.validation.assign_one_role': 'Toa angalau jukumu moja',
  'errors.validation.add_one_measurement': 'Ongeza angalau kipimo kimoja',
  'errors.validation.say_why_order_cancelled': 'Sema kwa nini oda inaghairiwa',
  'errors.validation.choose_weekday_send': 'Chagua siku ya wiki ya kutuma',
  'errors.validation.choose_month_day_send': 'Chagua siku ya mwezi ya kutuma',
  'errors.validation.add_one_recipient': 'Ongeza angalau barua pepe au namba moja ya WhatsApp',
  'errors.validation.period_starts_before_ends': 'Kipindi lazima kianze kabla ya kuisha',
  'errors.validation.period_five_years_less': 'Chagua kipindi cha miaka mitano au chini',
  'errors.validation.use_https_address':
    'Tumia anwani ya https, au http kwa seva iliyo kwenye mtandao wako tu',
  'errors.validation.whole_folder_path': 'Andika njia kamili ya folda',
  'errors.validation.use_date_like_2026_01_31': 'Tumia tarehe kama 2026-01-31',
  'errors.validation.say_where_fields_go': 'Sema kila sehemu inaenda wapi kwenye tovuti',
  'errors.validation.use_woocommerce_property':
    'Tumia jina la sifa ya WooCommerce, au meta: na ufunguo wa sehemu ya ziada',
  'errors.validation.name_connection': 'Upe muunganisho jina',
  'errors.validation.enter_website_address': 'Weka anwani ya tovuti',
  'errors.validation.consumer_key': 'Bandika consumer key yote. Huanza na ck_',
  'errors.validation.consumer_secret': 'Bandika consumer secret yote. Huanza na cs_',
  'errors.validation.use_port_from_1024': 'Tumia mlango (port) kuanzia 1024',
  'errors.missing.account': 'Akaunti hiyo haikupatikana.',
  'errors.missing.applicant': 'Mwombaji huyo hakupatikana.',
  'errors.missing.appointment': 'Miadi hiyo haikupatikana.',
  'errors.missing.approval_request': 'Ombi hilo la idhini halikupatikana.',
  'errors.missing.asset': 'Mali hiyo haikupatikana.',
  'errors.missing.batch': 'Bechi hiyo haikupatikana.',
  'errors.missing.bill_materials': 'Orodha hiyo ya malighafi haikupatikana.',
  'errors.missing.bin': 'Rafu hiyo haikupatikana.',
  'errors.missing.branch': 'Tawi hilo halikupatikana.',
  'errors.missing.brand': 'Chapa hiyo haikupatikana.',
  'errors.missing.category': 'Kundi hilo halikupatikana.',
  'errors.missing.client': 'Mteja huyo hakupatikana.',
  'errors.missing.collection': 'Mkusanyo huo haukupatikana.',
  'errors.missing.conflict': 'Mgongano huo haukupatikana.',
  'errors.missing.consignment': 'Bidhaa hizo za kuuziwa hazikupatikana.',
  'errors.missing.consignment_line': 'Mstari huo wa bidhaa za kuuziwa haukupatikana.',
  'errors.missing.custom_field': 'Sehemu hiyo ya ziada haikupatikana.',
  'errors.missing.customer': 'Mteja huyo hakupatikana.',
  'errors.missing.customer_group': 'Kundi hilo la wateja halikupatikana.',
  'errors.missing.delivery': 'Usafirishaji huo haukupatikana.',
  'errors.missing.department': 'Idara hiyo haikupatikana.',
  'errors.missing.document': 'Hati hiyo haikupatikana.',
  'errors.missing.equipment': 'Kifaa hicho hakikupatikana.',
  'errors.missing.expense': 'Matumizi hayo hayakupatikana.',
  'errors.missing.expense_category': 'Kundi hilo la matumizi halikupatikana.',
  'errors.missing.fabric': 'Kitambaa hicho hakikupatikana.',
  'errors.missing.file': 'Faili hiyo haikupatikana.',
  'errors.missing.file_field': 'Sehemu hiyo ya faili haikupatikana.',
  'errors.missing.fingerprint_face_sign': 'Alama hiyo ya kidole au uso haikupatikana.',
  'errors.missing.fitting': 'Jaribio hilo la nguo halikupatikana.',
  'errors.missing.garment': 'Nguo hiyo haikupatikana.',
  'errors.missing.generator': 'Jenereta hiyo haikupatikana.',
  'errors.missing.gift_card': 'Kadi hiyo ya zawadi haikupatikana.',
  'errors.missing.goal': 'Lengo hilo halikupatikana.',
  'errors.missing.group': 'Kundi hilo halikupatikana.',
  'errors.missing.held_sale': 'Mauzo hayo yaliyowekwa kando hayakupatikana.',
  'errors.missing.holiday': 'Sikukuu hiyo haikupatikana.',
  'errors.missing.invoice': 'Ankara hiyo haikupatikana.',
  'errors.missing.item': 'Bidhaa hiyo haikupatikana.',
  'errors.missing.job_opening': 'Nafasi hiyo ya kazi haikupatikana.',
  'errors.missing.journal_entry': 'Ingizo hilo la jarida halikupatikana.',
  'errors.missing.kitchen_ticket': 'Tiketi hiyo ya jikoni haikupatikana.',
  'errors.missing.laundry_ticket': 'Tiketi hiyo ya dobi haikupatikana.',
  'errors.missing.lay_by': 'Mpango huo wa lipa kidogo kidogo haukupatikana.',
  'errors.missing.layout': 'Mpangilio huo haukupatikana.',
  'errors.missing.leave_request': 'Ombi hilo la likizo halikupatikana.',
  'errors.missing.leave_type': 'Aina hiyo ya likizo haikupatikana.',
  'errors.missing.line': 'Mstari huo haukupatikana.',
  'errors.missing.look': 'Vazi hilo halikupatikana.',
  'errors.missing.material': 'Malighafi hiyo haikupatikana.',
  'errors.missing.measurement': 'Kipimo hicho hakikupatikana.',
  'errors.missing.measurement_profile': 'Wasifu huo wa vipimo haukupatikana.',
  'errors.missing.measurement_template': 'Kiolezo hicho cha vipimo hakikupatikana.',
  'errors.missing.measurements': 'Vipimo hivyo havikupatikana.',
  'errors.missing.modifier_group': 'Kundi hilo la chaguo halikupatikana.',
  'errors.missing.numbering_series': 'Mfuatano huo wa namba haukupatikana.',
  'errors.missing.open_shift': 'Zamu hiyo haikupatikana, au haiko wazi tena.',
  'errors.missing.order': 'Oda hiyo haikupatikana.',
  'errors.missing.order_item': 'Bidhaa hiyo ya oda haikupatikana.',
  'errors.missing.parent_account': 'Akaunti hiyo kuu haikupatikana.',
  'errors.missing.part': 'Spea hiyo haikupatikana.',
  'errors.missing.pay_component': 'Kipengele hicho cha mshahara hakikupatikana.',
  'errors.missing.payment_method': 'Njia hiyo ya malipo haikupatikana.',
  'errors.missing.payroll_run': 'Awamu hiyo ya mishahara haikupatikana.',
  'errors.missing.payslip': 'Hati hiyo ya mshahara haikupatikana.',
  'errors.missing.person': 'Mtu huyo hakupatikana.',
  'errors.missing.pick_line': 'Mstari huo wa kukusanya haukupatikana.',
  'errors.missing.pick_list': 'Orodha hiyo ya kukusanya haikupatikana.',
  'errors.missing.piece_rate': 'Kiwango hicho cha malipo kwa kipande hakikupatikana.',
  'errors.missing.pre_order': 'Oda hiyo ya mapema haikupatikana.',
  'errors.missing.printer': 'Printa hiyo haikupatikana.',
  'errors.missing.product': 'Bidhaa hiyo haikupatikana.',
  'errors.missing.product_line_index': 'Bidhaa ya mstari {index} haikupatikana.',
  'errors.missing.product_line_raw_name': 'Bidhaa “{raw_name}” haikupatikana.',
  'errors.missing.product_variant': 'Aina hiyo ya bidhaa haikupatikana.',
  'errors.missing.promotion': 'Ofa hiyo haikupatikana.',
  'errors.missing.purchase_order': 'Oda hiyo ya ununuzi haikupatikana.',
  'errors.missing.purchase_order_item': 'Bidhaa hiyo ya oda ya ununuzi haikupatikana.',
  'errors.missing.reminder': 'Kikumbusho hicho hakikupatikana.',
  'errors.missing.repair': 'Matengenezo hayo hayakupatikana.',
  'errors.missing.repair_job': 'Kazi hiyo ya ukarabati haikupatikana.',
  'errors.missing.requisition': 'Ombi hilo la matumizi halikupatikana.',
  'errors.missing.return': 'Urudishaji huo haukupatikana.',
  'errors.missing.review': 'Tathmini hiyo haikupatikana.',
  'errors.missing.rework': 'Rekebisho hilo halikupatikana.',
  'errors.missing.role': 'Jukumu hilo halikupatikana.',
  'errors.missing.sale': 'Mauzo hayo hayakupatikana.',
  'errors.missing.sale_item': 'Bidhaa hiyo ya mauzo haikupatikana.',
  'errors.missing.service': 'Huduma hiyo haikupatikana.',
  'errors.missing.shift': 'Zamu hiyo haikupatikana.',
  'errors.missing.size_colour': 'Saizi na rangi hiyo haikupatikana.',
  'errors.missing.stock_count': 'Hesabu hiyo ya stoki haikupatikana.',
  'errors.missing.stock_issue': 'Utoaji huo wa stoki haukupatikana.',
  'errors.missing.style': 'Mtindo huo haukupatikana.',
  'errors.missing.supplier': 'Msambazaji huyo hakupatikana.',
  'errors.missing.supplier_return': 'Urudishaji huo kwa msambazaji haukupatikana.',
  'errors.missing.support_request': 'Ombi hilo la usaidizi halikupatikana.',
  'errors.missing.sync_job': 'Badiliko hilo linalosubiri kusawazishwa halikupatikana.',
  'errors.missing.section': 'Sehemu hiyo haikupatikana.',
  'errors.missing.table': 'Meza hiyo haikupatikana.',
  'errors.missing.target_table': 'Meza ya kuhamia haikupatikana.',
  'errors.missing.task': 'Kazi hiyo haikupatikana.',
  'errors.missing.tax_rate': 'Kiwango hicho cha kodi hakikupatikana.',
  'errors.missing.time_entry': 'Rekodi hiyo ya muda haikupatikana.',
  'errors.missing.transfer': 'Uhamisho huo haukupatikana.',
  'errors.missing.transfer_line': 'Mstari huo haupo kwenye uhamisho huu.',
  'errors.missing.unit': 'Kipimo hicho hakikupatikana.',
  'errors.missing.user': 'Mtu huyo hakupatikana.',
  'errors.missing.variant': 'Aina hiyo haikupatikana.',
  'errors.missing.variation': 'Aina hiyo haikupatikana.',
  'errors.missing.warehouse': 'Ghala hilo halikupatikana.',
  'errors.missing.webhook': 'Webhook hiyo haikupatikana.',
  'errors.missing.website_connection': 'Muunganisho huo wa tovuti haukupatikana.',
  'errors.missing.worker': 'Fundi huyo hakupatikana.',
  'errors.backup.not_written':
    'Nakala ya akiba imeshindwa kutengenezwa. Hakikisha folda ya nakala inaruhusu kuandikwa.',
  'errors.backup.no_room':
    'Hakuna nafasi ya kutosha kwenye diski kwa nakala nyingine. Ongeza nafasi, au chagua folda nyingine katika Mipangilio › Nakala ya akiba.',
  'errors.backup.no_room_to_restore':
    'Hakuna nafasi ya kutosha kwenye kompyuta hii kwa nakala hiyo. Ongeza nafasi ujaribu tena.',
  'errors.backup.not_copied_whole': 'Nakala haikunakiliwa yote. Kagua diski iliyomo.',
  'errors.backup.already_restoring': 'Tayari kuna nakala inayokaguliwa au kurejeshwa.',
  'errors.backup.restoring': 'Nakala inarejeshwa. Subiri hadi Zorvaline ifunguke tena.',
  'errors.data_reset.system_data_changed':
    'Ufutaji ungebadilisha data ya mfumo ({what}), hivyo hakuna kilichoondolewa.',
  'errors.data_reset.backup_failed':
    'Nakala ya akiba imeshindwa, hivyo hakuna kilichoondolewa. Angalia folda ya nakala kwenye Mipangilio › Nakala za akiba na ujaribu tena.',
  'errors.data_reset.cloud_unreachable':
    'Huduma ya wingu haifikiki, hivyo hakuna kilichoondolewa: vifaa vyako vingine vingerudisha rekodi. Unganisha intaneti na ujaribu tena.',
  'errors.data_reset.links_broken':
    'Baadhi ya rekodi zingeelekeza kwa zisizokuwepo, hivyo hakuna kilichoondolewa.',
  'errors.data_reset.links_unresolved':
    'Rekodi zinazotegemea ulichochagua zimeshindwa kujulikana, hivyo hakuna kilichoondolewa.',
  'errors.data_reset.no_owner_left': 'Hakuna akaunti ya mmiliki ingebaki, hivyo hakuna kilichoondolewa.',
  'errors.data_reset.not_acknowledged': 'Thibitisha kwamba unaelewa ufutaji hauwezi kutenguliwa.',
  'errors.data_reset.nothing_chosen': 'Chagua angalau kundi moja la rekodi za kufuta.',
  'errors.data_reset.owner_only': 'Mmiliki tu ndiye anaweza kufuta data.',
  'errors.data_reset.password_needed':
    'Akaunti yako haina nenosiri. Liweke kwanza kwenye Watumiaji na Majukumu.',
  'errors.data_reset.phrase_mismatch': 'Andika jina la biashara kama linavyoonekana: {phrase}',
  'errors.data_reset.plan_changed':
    'Rekodi nyingine zinategemea ulichochagua. Angalia orodha tena kabla ya kuthibitisha.',
  'errors.data_reset.rows_remain':
    '{count, plural, one {Rekodi # imeshindwa} other {Rekodi # zimeshindwa}} kufutwa, hivyo hakuna kilichoondolewa.',
  'errors.data_reset.unknown_group': 'Hakuna kundi la rekodi linaloitwa “{group}”.',
  'errors.data_reset.wrong_password': 'Nenosiri hilo si sahihi.',
  'errors.recycle.give_reason_permanently_deleting': 'Toa sababu ya kufuta rekodi hii kabisa.',
  'errors.recycle.kind_record_cannot_permanently_deleted': 'Rekodi ya aina hii haiwezi kufutwa kabisa.',
  'errors.recycle.kind_record_cannot_restored': 'Rekodi ya aina hii haiwezi kurejeshwa.',
  'errors.recycle.meta_label_must_deleted_before':
    '{meta_label} lazima ifutwe kwanza kabla ya kufutwa kabisa.',
  'errors.recycle.meta_label_not_deleted': '{meta_label} haijafutwa.',
  'errors.recycle.meta_label_still_referenced_other_records':
    '{meta_label} haiwezi kufutwa kabisa: rekodi nyingine bado zinaitumia.',
  'errors.recycle.only_super_admin_someone_granted':
    'Mmiliki tu, au aliyepewa ruhusa hiyo, ndiye anaweza kufuta rekodi kabisa.',
  'errors.translations.bad_language': '“{code}” si msimbo wa lugha. Tumia herufi mbili au tatu, kama yo.',
  'errors.translations.unknown_key': 'Hakuna ujumbe unaoitwa “{key}”.',
  'errors.translations.too_long': 'Maneno hayo ni marefu mno. Yasizidi herufi 4,000.',
  'errors.translations.builtin_language': '{name} huja na Zorvaline na haiwezi kuondolewa.',
  'errors.unavailable.backups_in_own_folder':
    'Biashara yako huhifadhi nakala zake za akiba kwenye folda yake yenyewe tu.',
  'errors.unavailable.not_available': 'Haipatikani',
  'errors.unavailable.reveal_file':
    'Faili huenda kwenye vipakuliwa vya kivinjari chako, ambako unaweza kuifungua.',
  'errors.unavailable.outside_storage': 'Mahali hapo ni nje ya hifadhi ya biashara hii.',
  'errors.unavailable.backups_not_included': 'Nakala za mtandaoni hazijajumuishwa kwa biashara hii.',
  'errors.unavailable.backups_not_now': 'Nakala za akiba za wingu la Zorvaline hazipatikani kwa sasa.',
  'errors.unavailable.no_account': 'Kompyuta hii bado haijaunganishwa na akaunti ya Zorvaline.',
  'errors.unavailable.platform_no_key':
    'Toleo hili halina ufunguo wa kuthibitisha mipangilio ya jukwaa, hivyo linafanya kazi bila hiyo',
  'errors.unavailable.platform_incomplete': 'Mipangilio ya jukwaa haijakamilika',
  'errors.unavailable.platform_not_signed': 'Mipangilio ya jukwaa haijatiwa saini na Zorvaline',
  'errors.unavailable.platform_not_settings': 'Hiyo si hati ya mipangilio ya jukwaa',
  'errors.unavailable.platform_malformed': 'Mipangilio ya jukwaa ina muundo mbaya',
  'errors.unavailable.platform_not_read': 'Mipangilio ya jukwaa imeshindwa kusomwa',
  'errors.unavailable.platform_not_reached': 'Jukwaa halipatikani',
  'errors.unavailable.platform_not_fetched': 'Mipangilio ya jukwaa imeshindwa kupatikana',
  'errors.unavailable.biometric_system': 'Haiwezekani kwenye mfumo huu',
  'errors.unavailable.touch_id':
    'Mac hii haina Touch ID, au hakuna alama ya kidole iliyowekwa kwenye Mipangilio ya Mfumo (System Settings)',
  'errors.unavailable.windows_hello':
    'Windows Hello haijaandaliwa kwenye kompyuta hii (kwenye Windows: Settings › Accounts › Sign-in options)',
  'errors.outlets.not_carried': '{product} haiuzwi {outlet}.',
  'errors.outlets.not_an_outlet': 'Hiyo si sehemu ya mauzo ya tawi hili.',
  'errors.license.main_business_type_kept':
    'Aina kuu ya biashara haiwezi kuondolewa. Chagua kwanza aina nyingine kuu.',
  'errors.system.demo_data_already_been_loaded_database': 'Data ya mfano tayari imewekwa.',
  'errors.system.only_web_addresses_opened': 'Anwani za wavuti tu ndizo zinaweza kufunguliwa.',
  'errors.auth.current_secret_wrong': 'Nenosiri au PIN yako ya sasa si sahihi.',
  'errors.visibility.not_yours':
    'Rekodi hii ni ya mtu mwingine. Muulize msimamizi mkuu kama unahitaji kuona za kila mtu.',
  'errors.visibility.report_compares_people':
    'Ripoti hii inalinganisha watu, hivyo inahitaji haki ya kuona rekodi za kila mtu.',
  'errors.approvals.approved_earlier_level':
    'Uliidhinisha ngazi ya awali, hivyo mtu mwingine lazima aidhinishe hii.',
  'errors.approvals.changed_meanwhile':
    '{reference} imebadilishwa wakati huo na sasa ni {amount}. Iangalie tena kabla ya kuidhinisha.',
  'errors.approvals.level_approved_by': 'Ngazi {level}, {name}, huidhinishwa na {who}.',
  'errors.approvals.who_has_role_or_permissions':
    'mtu mwenye jukumu la {roles}, au ruhusa zinazotakiwa ({count})',
  'errors.approvals.who_has_role': 'mtu mwenye jukumu la {roles}',
  'errors.approvals.who_has_permissions': 'mtu mwenye ruhusa zinazotakiwa ({count})',
  'errors.approvals.who_may': 'mtu mwenye ruhusa ya “{right}”',
  'errors.approvals.no_level_waiting': 'Hakuna ngazi ya ombi hili inayosubiri.',
  'errors.approvals.no_longer_waiting': 'Ombi hili halisubiri uamuzi tena.',
  'errors.approvals.nothing_approved_area': 'Hakuna kinachoidhinishwa kwenye eneo la “{area}”.',
  'errors.approvals.say_why_being_turned_down': 'Sema kwa nini inakataliwa.',
  'errors.approvals.someone_else_must_approve': 'Mtu mwingine lazima aidhinishe ulichoomba.',
  'errors.auth.account_signs_password_code_from':
    'Akaunti hii huingia kwa nenosiri na msimbo kutoka programu ya uthibitishaji.',
  'errors.auth.assign_least_one_role': 'Toa angalau jukumu moja.',
  'errors.auth.authorization_failed': 'Idhini imeshindwa. Angalia PIN au nenosiri.',
  'errors.auth.branch_code_name_required': 'Tawi linahitaji msimbo na jina.',
  'errors.auth.device_cannot_check_fingerprint_face': 'Kifaa hiki hakiwezi kukagua alama ya kidole au uso.',
  'errors.auth.fingerprint_face_check_did_not_pass': 'Ukaguzi wa alama ya kidole au uso haukufaulu.',
  'errors.auth.full_name_required': 'Weka jina kamili la mtu.',
  'errors.auth.grant_beyond_your_own': 'Huwezi kutoa ruhusa zaidi ya zako: {permissions}.',
  'errors.auth.holders_role_so_give_them_another':
    '{holders, plural, one {Mtu # ana jukumu hili, hivyo mpe lingine kwanza.} other {Watu # wana jukumu hili, hivyo wape lingine kwanza.}}',
  'errors.auth.incorrect_pin': 'PIN si sahihi.',
  'errors.auth.not_picture': 'Hiyo si picha.',
  'errors.auth.last_super_admin':
    'Mfanye mtu mwingine msimamizi mkuu kwanza: bila yeye, hakuna atakayeweza kumfanya mwingine.',
  'errors.auth.only_super_admin_grant_super_admin':
    'Msimamizi mkuu tu ndiye anaweza kumfanya mtu kuwa msimamizi mkuu.',
  'errors.auth.organization_not_set_up': 'Biashara bado haijaandaliwa.',
  'errors.auth.password_must_least_6_characters': 'Nenosiri lazima liwe na angalau herufi 6.',
  'errors.auth.person_not_set_up_sign_device': 'Mtu huyu hajaandaliwa kuingia kwenye kifaa hiki.',
  'errors.auth.pin_must_4_8_digits': 'PIN lazima iwe na tarakimu 4 hadi 8.',
  'errors.auth.own_secret_under_account':
    'Badilisha nenosiri au PIN yako mwenyewe chini ya «Kuingia kwangu», ambapo unaulizwa ya sasa.',
  'errors.auth.role_approves':
    'Wajibu huu huidhinisha: {module}. Kwanza chagua nani mwingine ataidhinisha kwenye Mipangilio › Taratibu za idhini.',
  'errors.auth.too_many_tries':
    'Baada ya majaribio kadhaa yasiyo sahihi, linalofuata lazima lisubiri sekunde {seconds}.',
  'errors.two_step.password_first':
    'Weka nenosiri kwanza: kwa kuingia kwa hatua mbili, PIN peke yake haitoshi tena.',
  'errors.auth.pin_shared': 'Zaidi ya mtu mmoja ana PIN hiyo. Idhinisha kwa jina la mtumiaji na nenosiri.',
  'errors.auth.pin_shared_sign_in':
    'Zaidi ya mtu mmoja ana PIN hiyo. Chagua jina lako kwanza, au ingia kwa nenosiri lako.',
  'errors.auth.provide_pin_username_password': 'Weka PIN, au jina la mtumiaji na nenosiri.',
  'errors.auth.role_beyond_your_own': 'Jukumu la {role} lina ruhusa zaidi ya zako: {permissions}.',
  'errors.auth.role_code_already_exists': 'Tayari kuna jukumu lenye jina hilo.',
  'errors.auth.role_name_comes_application_so_cannot':
    '{role_name} huja na programu, hivyo haliwezi kufutwa.',
  'errors.auth.role_name_required': 'Jukumu linahitaji jina.',
  'errors.auth.set_password_pin_new_user': 'Weka nenosiri au PIN ya mtu mpya.',
  'errors.auth.super_admin_role_cannot_modified': 'Jukumu la msimamizi mkuu haliwezi kubadilishwa.',
  'errors.auth.unknown_permissions': 'Hakuna ruhusa kama hizi: {codes}.',
  'errors.auth.user_not_allowed_authorize_action': 'Mtu huyo haruhusiwi kuidhinisha hili.',
  'errors.auth.username_already_taken': 'Jina hilo la mtumiaji tayari limechukuliwa.',
  'errors.auth.username_required': 'Weka jina la mtumiaji.',
  'errors.auth.view_needs_open': 'Kuona rekodi za kila mtu kunahitaji kwanza ruhusa ya kuzifungua: {codes}.',
  'errors.auth.you_cannot_disable_your_own_account': 'Huwezi kuzima akaunti yako mwenyewe.',
  'errors.auth.you_not_assigned_branch': 'Hujapangiwa tawi hilo.',
  'errors.auth.only_branch_in_use': 'Hili ndilo tawi pekee linalotumika. Kwanza fungua lingine.',
  'errors.auth.people_only_in_branch':
    'Watu hawa hufanya kazi katika tawi hili pekee: {names}. Kwanza wape tawi lingine au zima akaunti zao.',
  'errors.avatars.avatar_not_one_choices': 'Picha hiyo si moja ya zilizopo.',
  'errors.avatars.choose_png_jpg_webp_gif_picture': 'Chagua picha ya PNG, JPG, WebP au GIF.',
  'errors.avatars.only_somebody_who_manages_users_change':
    'Anayesimamia watumiaji tu ndiye anaweza kubadilisha picha ya mtu mwingine.',
  'errors.avatars.picture_larger_than_5_mb_choose': 'Picha ni kubwa kuliko 5 MB. Chagua ndogo zaidi.',
  'errors.biometrics.fingerprint_face_sign_switched_off': 'Kuingia kwa alama ya kidole na uso kumezimwa.',
  'errors.biometrics.only_owner_somebody_who_manages_users':
    'Mtu mwenyewe, au anayesimamia watumiaji, ndiye tu anaweza kuondoa hii.',
  'errors.biometrics.password_not_right': 'Nenosiri hilo si sahihi.',
  'errors.biometrics.person_not_set_up_fingerprint_face':
    'Mtu huyu hajaandaa kuingia kwa alama ya kidole au uso kwenye kifaa hiki.',
  'errors.two_step.code_not_right': 'Msimbo huo si sahihi.',
  'errors.two_step.code_not_right_already_been_used': 'Msimbo huo si sahihi, au tayari umetumika.',
  'errors.two_step.code_not_right_check_phones_clock':
    'Msimbo huo si sahihi. Hakikisha saa ya simu ni sahihi.',
  'errors.two_step.enter_six_digit_code_from_your':
    'Weka msimbo wa tarakimu sita kutoka programu yako ya uthibitishaji.',
  'errors.two_step.start_setup_first': 'Anza maandalizi kwanza.',
  'errors.two_step.two_step_sign_already_turn_off':
    'Kuingia kwa hatua mbili tayari kumewashwa. Kuzime kwanza ili kuandaa tena.',
  'errors.custom_fields.add_least_one_choice': 'Ongeza angalau chaguo moja.',
  'errors.custom_fields.another_field_mod_label_already_stored':
    'Sehemu nyingine ya {mod_label} tayari imehifadhiwa kama “{fieldKey}”.',
  'errors.custom_fields.choice_o_label_listed_twice': 'Chaguo “{o_label}” limeorodheshwa mara mbili.',
  'errors.custom_fields.choose_allowed_file': 'Chagua faili ya {allowed}.',
  'errors.custom_fields.choose_what_kind_field': 'Chagua ni sehemu ya aina gani.',
  'errors.custom_fields.custom_fields_arrived_shape_could_not':
    'Sehemu za ziada zimeshindwa kusomwa. Funga fomu na ujaribu tena.',
  'errors.custom_fields.default_value_error': 'Jibu la kawaida halifai: {error}',
  'errors.custom_fields.every_choice_needs_label': 'Kila chaguo linahitaji lebo.',
  'errors.custom_fields.field_cannot_move_another_kind_record':
    'Sehemu haiwezi kuhamia rekodi ya aina nyingine.',
  'errors.custom_fields.field_most_100_choices': 'Sehemu inaweza kuwa na chaguo 100 tu au chini.',
  'errors.custom_fields.file_could_not_read': 'Faili hiyo imeshindwa kusomwa.',
  'errors.custom_fields.file_empty': 'Faili hiyo ni tupu.',
  'errors.custom_fields.file_larger_than_limit_choose_smaller':
    'Faili ni kubwa kuliko {limit}. Chagua ndogo zaidi.',
  'errors.custom_fields.file_most_max_custom_file_kb': 'Faili isizidi {MAX_CUSTOM_FILE_KB}.',
  'errors.custom_fields.file_not_computer_stays_machine_added':
    'Faili haiko kwenye kompyuta hii. Hubaki kwenye ile ilipoongezwa.',
  'errors.custom_fields.file_not_really_extension_file': 'Hiyo si faili halisi ya {extension}.',
  'errors.custom_fields.files_type_unknown_cannot_accepted':
    'Faili za aina hizi haziwezi kukubaliwa: {unknown}.',
  'errors.custom_fields.give_field_label': 'Ipe sehemu lebo.',
  'errors.custom_fields.keep_pattern_under_max_pattern_length': 'Muundo usizidi herufi {MAX_PATTERN_LENGTH}.',
  'errors.custom_fields.limits_amounts_minor_units': 'Weka vikomo kama kiasi cha pesa.',
  'errors.custom_fields.limits_must_numbers': 'Vikomo lazima viwe namba.',
  'errors.custom_fields.limits_must_whole_numbers': 'Vikomo lazima viwe namba kamili.',
  'errors.custom_fields.limits_must_whole_numbers_min_more':
    'Vikomo lazima viwe namba kamili za {min} au zaidi.',
  'errors.custom_fields.machine_name_cannot_change_once_records':
    'Jina la ndani haliwezi kubadilika rekodi zikiwa na majibu.',
  'errors.custom_fields.machine_name_starts_letter_uses_only':
    'Jina la ndani huanza na herufi na lina herufi ndogo, tarakimu na mistari ya chini tu.',
  'errors.custom_fields.n_answered_row_label_archive_instead':
    '{n, plural, one {Rekodi # imejibu} other {Rekodi # zimejibu}} {row_label}. Iweke kando badala yake.',
  'errors.custom_fields.n_chosen_first_label_so_cannot':
    '{n, plural, one {Rekodi # imechagua} other {Rekodi # zimechagua}} “{first_label}”, hivyo haiwezi kuondolewa.',
  'errors.custom_fields.one_those_fields_not_kind_record': 'Moja ya sehemu hizo si ya rekodi ya aina hii.',
  'errors.custom_fields.only_somebody_who_manages_mod_label':
    'Anayesimamia {mod_label} tu ndiye anaweza kufanya hivi.',
  'errors.custom_fields.pattern_not_valid_regular_expression': 'Muundo huo si regular expression sahihi.',
  'errors.custom_fields.record_no_identity_keep_answers_under':
    'Hifadhi rekodi kwanza, kisha jaza sehemu zake za ziada.',
  'errors.custom_fields.records_answered_field_so_cannot_become':
    'Rekodi zimejibu sehemu hii, hivyo haiwezi kuwa sehemu ya aina ya {label}.',
  'errors.custom_fields.records_kind_key_cannot_custom_fields':
    'Rekodi za aina ya “{key}” haziwezi kuwa na sehemu za ziada.',
  'errors.custom_fields.role_cannot_see_field_cannot_change':
    'Jukumu lisiloweza kuona sehemu haliwezi kuibadilisha.',
  'errors.custom_fields.shortest_answer_cannot_longer_than':
    'Jibu fupi zaidi haliwezi kuwa refu kuliko lile refu zaidi.',
  'errors.custom_fields.smallest_value_cannot_above_largest':
    'Thamani ndogo zaidi haiwezi kuwa juu ya ile kubwa zaidi.',
  'errors.custom_fields.there_already_field_called_clash_label':
    'Tayari kuna sehemu inayoitwa {clash_label}.',
  'errors.custom_fields.there_already_field_called_samelabel':
    'Tayari kuna sehemu inayoitwa {sameLabel_label} kwenye {mod_label}{archived, select, yes { (imewekwa kando)} other {}}.',
  'errors.custom_fields.there_no_custom_field_fieldkey_mod':
    'Hakuna sehemu ya ziada “{fieldKey}” kwenye {mod_label}.',
  'errors.custom_fields.there_no_role_called_unknown': 'Hakuna jukumu linaloitwa {unknown}.',
  'errors.custom_fields.you_do_not_permission_change_custom': 'Huna ruhusa ya kubadilisha sehemu za ziada.',
  'errors.custom_fields.you_do_not_permission_change_def': 'Huna ruhusa ya kubadilisha {def_label}.',
  'errors.custom_fields.you_do_not_permission_see_custom': 'Huna ruhusa ya kuona sehemu za ziada.',
  'errors.custom_fields.you_do_not_permission_see_mod':
    'Huna ruhusa ya kuona sehemu za ziada za {mod_label}.',
  'errors.answer.one_option': 'Chagua mojawapo ya chaguo',
  'errors.answer.yes_or_no': 'Chagua ndiyo au hapana',
  'errors.answer.unknown_kind': 'Sehemu hii haiwezi kujazwa',
  'errors.answer.text': 'Andika maandishi',
  'errors.answer.email': 'Weka barua pepe, kama jina@example.com',
  'errors.answer.phone': 'Weka namba ya simu: tarakimu, nafasi, + na mabano',
  'errors.answer.web_address': 'Weka anwani ya wavuti, kama https://example.com',
  'errors.answer.number': 'Andika namba',
  'errors.answer.whole_number': 'Andika namba kamili',
  'errors.answer.amount': 'Weka kiasi cha pesa',
  'errors.answer.too_large': 'Namba hiyo ni kubwa mno',
  'errors.answer.date': 'Weka tarehe',
  'errors.answer.time': 'Weka saa, kama 14:30',
  'errors.answer.date_and_time': 'Weka tarehe na saa',
  'errors.answer.options': 'Chagua kati ya chaguo zilizopo',
  'errors.answer.file': 'Chagua faili',
  'errors.answer.format': 'Hii haiko katika muundo unaotakiwa',
  'errors.answer.too_short': 'Tumia angalau {count, plural, one {herufi #} other {herufi #}}',
  'errors.answer.too_long': 'Isizidi {count, plural, one {herufi #} other {herufi #}}',
  'errors.answer.decimals':
    'Isizidi {count, plural, one {nafasi # ya desimali} other {nafasi # za desimali}}',
  'errors.answer.least': 'Lazima iwe angalau {limit}',
  'errors.answer.most': 'Isizidi {limit}',
  'errors.answer.choose_least': 'Chagua angalau {limit}',
  'errors.answer.choose_most': 'Chagua {limit} tu au chini',
  'errors.answer.file_type': 'Chagua faili ya {types}',
  'errors.answer.file_size': 'Faili inazidi {size}',
  'errors.answer.required': 'Hii inahitajika',
  'errors.answer.must_tick': 'Hii lazima iwekwe tiki',
  'errors.custom_fields.fill_in': 'Jaza {fields} kabla ya kuhifadhi',
  'errors.custom_fields.answer_refused': '{field}: {answer_problem}',
  'errors.custom_fields.answer_refused_and_more': '{field}: {answer_problem} (na {count} zaidi)',
  'errors.import.price_rule_twice':
    'Tumia moja kati ya markup, margin, markup_amount au margin_amount, si {columns}.',
  'errors.import.unknown_location':
    'Hakuna stoo wala ghala linaloitwa “{value}”. Tumia jina au msimbo kutoka Mipangilio › Matawi, au acha safuwima wazi.',
  'errors.catalog.margin_too_high': 'Faida lazima iwe chini ya 100%.',
  'errors.catalog.barcode_barcode_already_used_another': '{name} tayari ina msimbopau {barcode}.',
  'errors.catalog.batch_number_required': 'Bechi inahitaji namba.',
  'errors.catalog.brand_name_required': 'Chapa inahitaji jina.',
  'errors.catalog.category_name_required': 'Kundi linahitaji jina.',
  'errors.catalog.each_component_needs_quantity_greater': 'Kila sehemu inahitaji idadi zaidi ya sifuri.',
  'errors.catalog.minimum_price_cannot_exceed_selling_price': 'Bei ya chini haiwezi kuzidi bei ya kuuza.',
  'errors.catalog.name_required': 'Bidhaa mpya inahitaji jina.',
  'errors.catalog.prices_cannot_negative': 'Bei haziwezi kuwa hasi.',
  'errors.catalog.product_already_exists_enable_update':
    'Bidhaa hii tayari ipo. Ruhusu uletaji usasishe bidhaa zilizopo ili kuibadilisha.',
  'errors.catalog.product_deleted': 'Bidhaa hii imefutwa wakati huohuo, kwa hiyo haiwezi kubadilishwa.',
  'errors.catalog.product_name_required': 'Bidhaa inahitaji jina.',
  'errors.catalog.product_no_longer_exists': 'Bidhaa hiyo haipo tena.',
  'errors.catalog.quantity_cannot_negative': 'Idadi haiwezi kuwa hasi.',
  'errors.catalog.sku_sku_already_used_another_product': 'Msimbo {sku} tayari unatumika na bidhaa nyingine.',
  'errors.catalog.something_cannot_made_out_itself': 'Kitu hakiwezi kutengenezwa kwa chenyewe.',
  'errors.catalog.component_has_variants':
    '{name} ina aina tofauti, na hapa haisemwi ichukuliwe ipi. Chagua bidhaa isiyo na aina.',
  'errors.catalog.component_of_set':
    '{name} ni sehemu ya {set}, ambayo baada ya hapo haingeweza kuuzwa. Iondoe humo kwanza.',
  'errors.catalog.still_in_stock':
    '{name} bado ipo kwenye stoki. Fanya stoki yake iwe 0 kwanza, ili thamani yake itoke pia kwenye hesabu.',
  'errors.catalog.stock_in_other_unit':
    '{name} ipo kwenye stoki, na {unit} moja ina idadi nyingine. Fanya stoki yake iwe 0 kabla ya kuihesabu kwa kipimo hicho.',
  'errors.catalog.component_is_set':
    '{name} yenyewe imetengenezwa kwa bidhaa nyingine. Ongeza hizo badala yake.',
  'errors.catalog.ingredient_of_option':
    'Chaguo “{option}” hutumia {name}, na baada ya hapo halingeweza kusema kipande kipi kichukuliwe. Iondoe humo kwanza.',
  'errors.catalog.there_already_brand_called_input_name': 'Tayari kuna chapa inayoitwa {input_name}.',
  'errors.catalog.there_already_unit_called_input_name': 'Tayari kuna kipimo kinachoitwa {input_name}.',
  'errors.catalog.two_these_made_out_each_other': 'Mbili kati ya hizi zimetengenezwa kwa kila moja.',
  'errors.catalog.unit_name_required': 'Kipimo kinahitaji jina.',
  'errors.catalog.variant_name_required': 'Aina inahitaji jina.',
  'errors.catalog.variant_sku_sku_already_exists': 'Aina yenye msimbo {sku} tayari ipo.',
  'errors.import.ambiguous_name': 'Zaidi ya bidhaa moja inaitwa “{name}”. Weka msimbo au msimbopau wake.',
  'errors.import.bad_change': '“{value}” si badiliko la bei.',
  'errors.import.check_gone': 'Ukaguzi huo umeisha. Chagua faili tena.',
  'errors.import.check_incomplete':
    'Faili haikukaguliwa hadi mwisho, hivyo hakuna kilicholetwa. Chagua faili tena.',
  'errors.import.duplicate_in_file': '{column} “{value}” tayari iko kwenye safu {row}.',
  'errors.import.name_twice':
    '“{name}” iko pia kwenye safu {row}. Andika tofauti kwenye majina, kama vile ukubwa, au weka yote kwenye safu moja.',
  'errors.import.no_identifier': 'Safu hii haina msimbo, msimbopau wala jina la kutafutia bidhaa.',
  'errors.import.not_a_number': '{column}: “{value}” si namba.',
  'errors.import.not_yes_no': '{column}: “{value}” si ndiyo wala hapana.',
  'errors.import.unknown_pack':
    'Kuna vipande vingapi katika “{unit}” moja? Andika kiasi na gharama kwa kipande, au ongeza kipimo hicho kwenye bidhaa.',
  'errors.import.price_of_pack':
    'Msimbopau {barcode} ni wa pakiti ya {count}. Weka bei za kipande kimoja, pamoja na msimbo wake.',
  'errors.import.several_barcodes':
    '“{value}” ni zaidi ya msimbopau mmoja. Acha mmoja hapa, kisha ongeza mingine kwenye bidhaa baadaye.',
  'errors.import.two_columns':
    'Safu wima “{first}” na “{second}” zote zinatoa {column}, na zinatofautiana. Futa au badilisha jina la moja kwenye lahajedwali, au weka orodha moja chini ya nyingine, kisha chagua faili tena.',
  'errors.import.lost_digits':
    '{column}: lahajedwali limeweka sifuri badala ya tarakimu za mwisho za “{value}”. Chukua safu hiyo tena kutoka faili asili, na uipe kwanza muundo wa maandishi.',
  'errors.import.code_of_other':
    '{code} hapa ni msimbo wa {known}, si wa {name}. Huenda ni wa msambazaji. Usahihishe, au uache safuwima hiyo hapa chini.',
  'errors.import.product_twice': '{name} iko mara mbili kwenye faili.',
  'errors.import.code_as_date':
    '{column}: lahajedwali limebadilisha msimbo kuwa tarehe “{value}”. Weka safu hiyo kama maandishi, andika msimbo tena, kisha hifadhi faili.',
  'errors.import.too_many_cells':
    'Safu ya {row} ina thamani nyingi kuliko vichwa, kwa hiyo zingeingia kwenye safu wima zisizo sahihi. Irekebishe kwenye lahajedwali, kisha hifadhi faili tena.',
  'errors.import.unsure_letters':
    'Herufi za faili hii hazikuweza kusomwa kwa uhakika. Ihifadhi kwenye lahajedwali kama “CSV UTF-8”, kisha uichague tena.',
  'errors.import.formula_error':
    '{column}: fomula kwenye lahajedwali imeshindwa na kuacha “{value}”. Irekebishe hapo, kisha hifadhi faili tena.',
  'errors.import.lost_letters':
    '{column}: “{value}” imepoteza herufi zake. Hifadhi faili kwenye lahajedwali kama “CSV UTF-8”, kisha uichague tena.',
  'errors.import.shortened_number':
    '{column}: lahajedwali limefupisha “{value}”. Onyesha safu hiyo kama namba kamili, kisha hifadhi faili tena.',
  'errors.import.too_many_rows': 'Faili inaweza kuwa na safu {max} tu au chini.',
  'errors.import.workbook':
    'Hiki ni kitabu cha lahajedwali. Kihifadhi kama faili ya CSV, kisha uchague hiyo.',
  'errors.import.unknown_supplier':
    'Hakuna msambazaji anayeitwa “{value}”. Mwongeze kwanza, au iache safuwima hiyo hapa chini.',
  'errors.import.unknown_tax_rate':
    'Hakuna kiwango cha kodi “{value}”. Kiongeze katika Mipangilio › Malipo na kodi, au andika kwenye faili asilimia ya kiwango ulicho nacho.',
  'errors.modifiers.add_least_one_option_group': 'Ongeza angalau chaguo moja kwenye kundi.',
  'errors.modifiers.give_group_name': 'Lipe kundi jina.',
  'errors.modifiers.ingredient_o_name_not_catalogue': 'Kiungo cha {o_name} hakipo kwenye orodha ya bidhaa.',
  'errors.modifiers.ingredient_has_serials':
    '{name} huuzwa kwa namba ya serial, kwa hiyo chaguo haliwezi kuitumia. Iuze peke yake au katika kifurushi.',
  'errors.modifiers.o_name_group_twice': '{o_name} iko mara mbili kwenye kundi.',
  'errors.modifiers.only_max_select_ticked_start': 'Ni {max_select} tu zinazoweza kuwa na tiki tangu mwanzo.',
  'errors.modifiers.price_o_name_not_valid': 'Bei ya {o_name} si sahihi.',
  'errors.modifiers.product_name_m_name_no_longer': '{product_name}: {m_name} haitolewi tena.',
  'errors.modifiers.product_name_m_name_not_offered': '{product_name}: {m_name} haitolewi nayo.',
  'errors.modifiers.product_name_problem': '{product_name}: {problem}',
  'errors.modifiers.say_how_much_ingredient_o_name': 'Sema {o_name} inatumia kiasi gani cha kiungo.',
  'errors.promotions.another_live_promotion_already_uses':
    'Ofa nyingine inayoendelea tayari inatumia msimbo huu.',
  'errors.promotions.buy_x_get_y_needs_both': 'Nunua X, pata Y inahitaji idadi ya kununua na idadi ya bure.',
  'errors.promotions.coupon_code_required': 'Kuponi inahitaji msimbo.',
  'errors.promotions.days_numbered_1_monday_7_sunday':
    'Siku huhesabiwa kutoka 1 (Jumatatu) hadi 7 (Jumapili).',
  'errors.promotions.end_time_like_19_00': 'Andika saa ya mwisho kama 19:00.',
  'errors.promotions.percentage_cannot_exceed_100': 'Asilimia haiwezi kuzidi 100.',
  'errors.promotions.promotion_name_required': 'Ofa inahitaji jina.',
  'errors.promotions.start_time_like_17_00': 'Andika saa ya kuanza kama 17:00.',
  'errors.promotions.value_cannot_negative': 'Thamani haiwezi kuwa hasi.',
  'errors.units.not_for_product':
    '{product} haihesabiwi kwa kipimo hicho. Kiongeze kwanza kwenye Vipimo na ubadilishaji.',
  'errors.units.same_as_stock': '{unit} tayari ni kipimo cha stoki ya {product}.',
  'errors.units.bad_factor': 'Sema {unit} moja ina {stock} ngapi: namba zaidi ya sifuri.',
  'errors.units.twice': '{unit} imeorodheshwa mara mbili kwa {product}.',
  'errors.units.needs_decimals':
    '{stock} lazima iruhusu sehemu (kama 0.5) ili {unit} ifanye kazi, kwa kuwa {unit} moja si idadi kamili ya {stock}.',
  'errors.units.no_stock_unit': 'Ipe {product} kipimo chake kwanza; ubadilishaji huhesabiwa kutoka hapo.',
  'errors.inventory.warehouses_hold_stock':
    'Bado kuna stoki {places}. Ihamishie kwenye ghala kuu la kila tawi kabla ya kuzima maghala.',
  'errors.inventory.warehouses_in_transit':
    'Bado kuna stoki iliyo njiani kati ya maghala ({count}). Ipokee kabla ya kuzima maghala.',
  'errors.inventory.add_least_one_item': 'Ongeza angalau bidhaa moja.',
  'errors.inventory.approver_not_active_user': 'Muidhinishaji si mtumiaji anayetumika.',
  'errors.inventory.bin_code_required': 'Rafu inahitaji msimbo.',
  'errors.inventory.count_already_being_applied': 'Hesabu hii tayari inatumika.',
  'errors.inventory.count_already_completed': 'Hesabu hii tayari imekamilika.',
  'errors.inventory.before_count':
    'Bado hakuna kilichoandikwa. Jaribu tena utakapojua kama bidhaa hizi zilifika au kuondoka kabla ya hesabu.',
  'errors.inventory.moved_by_hand':
    'Bado hakuna kilichoandikwa. Jaribu tena utakapojua kama bidhaa hizi zilishaongezwa au kutolewa kwa mkono.',
  'errors.inventory.count_being_applied_right_now': 'Hesabu hii inatumika sasa hivi.',
  'errors.inventory.count_moves_more_stock_value_than':
    'Hesabu hii inabadilisha thamani ya stoki zaidi ya inayoruhusiwa bila idhini.',
  'errors.inventory.count_needs_approval': 'Hesabu hii lazima iidhinishwe kabla ya kutumika.',
  'errors.inventory.count_no_longer_open': 'Hesabu hii haiko wazi tena.',
  'errors.inventory.count_not_running': 'Hesabu hii haitumiki sasa.',
  'errors.inventory.movement_quantity_must_non_zero_number': 'Mwendo unahitaji idadi isiyo sifuri.',
  'errors.inventory.no_change_quantity': 'Hilo si badiliko la idadi.',
  'errors.inventory.not_kept_in_stock': '{name} haihesabiwi kwenye stoki, hivyo haiwezi kuongezwa.',
  'errors.inventory.no_warehouse_configured': 'Hakuna ghala lililoandaliwa kwa tawi hili.',
  'errors.inventory.not_enough_stock_p_name_available': 'Stoki ya {p_name} haitoshi: zimebaki {before}.',
  'errors.inventory.not_enough_stock_selected_batch': 'Stoki ya bechi iliyochaguliwa haitoshi.',
  'errors.inventory.not_enough_stock_selected_bin': 'Stoki ya rafu iliyochaguliwa haitoshi.',
  'errors.inventory.nothing_been_counted_yet_enter_least':
    'Bado hakuna kilichohesabiwa. Weka angalau idadi moja.',
  'errors.inventory.only_draft_transfers_edited': 'Uhamisho ulio rasimu tu ndio unaweza kuhaririwa.',
  'errors.inventory.quantities_must_positive': 'Idadi lazima iwe zaidi ya sifuri.',
  'errors.inventory.source_destination_warehouses_must_differ': 'Chagua maghala mawili tofauti.',
  'errors.inventory.transfer_already_been_dispatched': 'Uhamisho huu tayari umetumwa.',
  'errors.inventory.transfer_must_dispatched_before_received': 'Uhamisho lazima utumwe kabla ya kupokelewa.',
  'errors.inventory.user_not_allowed_approve_stock': 'Mtu huyo haruhusiwi kuidhinisha mabadiliko ya stoki.',
  'errors.inventory.write_off_adds_stock':
    'Kufuta kwenye vitabu hutoa stoki. {quantity} ni zaidi ya {available} zilizopo.',
  'errors.inventory.warehouse_code_name_required': 'Ghala linahitaji msimbo na jina.',
  'errors.serials.enter_least_one_serial_number': 'Weka angalau namba moja ya serial.',
  'errors.serials.input_name_sold_serial_number_choose':
    '{input_name} huuzwa kwa namba ya serial. Chagua {quantity}.',
  'errors.serials.input_name_tracked_serial_number_quantity':
    '{input_name} hufuatiliwa kwa namba ya serial: zilizopokelewa {quantity}, zilizowekwa {length}.',
  'errors.serials.only_onshelf_product_name_shelf_known':
    'Ni {onShelf} tu za {product_name} zilizo kwenye rafu, {known} tayari zinajulikana, hivyo {count} zaidi zinaweza kuongezwa.',
  'errors.serials.product_name_not_tracked_serial_number': '{product_name} haifuatiliwi kwa namba ya serial.',
  'errors.serials.s_already_record_product': '{s} tayari iko kwenye rekodi ya bidhaa hii.',
  'errors.serials.s_list_twice': '{s} iko mara mbili kwenye orodha.',
  'errors.serials.same_serial_input_name_twice':
    'Namba ileile ya serial ya {input_name} imechaguliwa mara mbili.',
  'errors.serials.serial_already_been_sold': '{serial} tayari imeuzwa.',
  'errors.serials.of_other_variant': '{serial} ni ya aina nyingine, si ya {input_name}.',
  'errors.serials.not_here': '{serial} haipo kwenye hisa ya hapo.',
  'errors.serials.more_than_pieces':
    'Chagua namba za siri zisizozidi {quantity}: hakuna vipande zaidi vinavyotoka.',
  'errors.serials.serial_not_record_input_name': '{serial} haipo kwenye rekodi ya {input_name}.',
  'errors.stock_issues.batch_name_not_store_being_issued':
    'Bechi hiyo ya {it_name} haiko kwenye stoo inayotoa.',
  'errors.stock_issues.choose_department_warehouse_stock': 'Chagua idara au ghala ambalo stoki inaenda.',
  'errors.stock_issues.choose_selling_point_stock_going': 'Chagua sehemu ya mauzo ambayo stoki inaenda.',
  'errors.stock_issues.choose_which_p_name_wanted': 'Chagua ni {p_name} ipi inayotakiwa.',
  'errors.stock_issues.from_name_purpose_word_not_store':
    '{from_name} ni {purpose, select, selling {sehemu ya mauzo} other {mahali pa kutengenezea}}, si stoo.',
  'errors.stock_issues.hand_over_least_one_item_cancel': 'Kabidhi angalau bidhaa moja, au ghairi utoaji.',
  'errors.stock_issues.issue_already_been_handed_over_closed': 'Utoaji huu tayari umekabidhiwa au kufungwa.',
  'errors.stock_issues.issue_approved_before_store_hands':
    'Utoaji lazima uidhinishwe kabla stoo haijaukabidhi.',
  'errors.stock_issues.more_name_than_asked_cannot_handed':
    '{it_name} zaidi ya iliyoombwa haiwezi kukabidhiwa.',
  'errors.stock_issues.more_name_than_handed_over_cannot':
    '{it_name} zaidi ya iliyokabidhiwa haiwezi kupokelewa.',
  'errors.stock_issues.name_purpose_word_stock_value_goes':
    '{wanted, select, selling {Stoki ya kuuza huenda kwenye sehemu ya mauzo, na {to_name} si hiyo.} other {Stoki ya kutumia huenda mahali pa kutengenezea, na {to_name} si hapo.}}',
  'errors.stock_issues.only_issue_nobody_approved_handed_over':
    'Utoaji ambao haujaidhinishwa wala kukabidhiwa tu ndio unaweza kubadilishwa.',
  'errors.stock_issues.only_issue_not_been_handed_over':
    'Utoaji ambao haujakabidhiwa tu ndio unaweza kusimamishwa.',
  'errors.stock_issues.only_issue_waiting_approval_approved':
    'Utoaji unaosubiri idhini tu ndio unaweza kuidhinishwa.',
  'errors.stock_issues.only_left_name_come_back_what':
    'Ni {left} tu za {it_name} zinazoweza kurudi kutoka zilizotolewa.',
  'errors.stock_issues.only_person_who_asked_approver_cancel':
    'Aliyeomba, au muidhinishaji, ndiye tu anaweza kughairi.',
  'errors.stock_issues.only_person_who_asked_approver_change':
    'Aliyeomba, au muidhinishaji, ndiye tu anaweza kubadilisha.',
  'errors.stock_issues.only_stock_arrived_been_issued_use': 'Stoki iliyofika tu ndiyo inaweza kurudishwa.',
  'errors.stock_issues.only_stock_way_warehouse_signed':
    'Stoki iliyo njiani kwenda ghalani tu ndiyo inaweza kusainiwa.',
  'errors.stock_issues.p_name_not_kept_stock_so':
    '{p_name} haihesabiwi kwenye stoki, hivyo haiwezi kutolewa.',
  'errors.stock_issues.quantities_handed_over_cannot_less_than':
    'Idadi inayokabidhiwa haiwezi kuwa chini ya sifuri.',
  'errors.stock_issues.quantities_must_more_than_nothing': 'Idadi lazima iwe zaidi ya sifuri.',
  'errors.stock_issues.quantities_received_cannot_less_than':
    'Idadi iliyopokelewa haiwezi kuwa chini ya sifuri.',
  'errors.stock_issues.quantities_returned_cannot_less_than':
    'Idadi iliyorudishwa haiwezi kuwa chini ya sifuri.',
  'errors.stock_issues.say_how_much_something_coming_back': 'Sema ni kiasi gani kinarudi.',
  'errors.stock_issues.say_why_being_cancelled': 'Sema kwa nini inaghairiwa.',
  'errors.stock_issues.somebody_other_than_person_who_asked':
    'Mtu mwingine, si aliyeomba, lazima aidhinishe.',
  'errors.stock_issues.stock_go_somewhere_other_than_store':
    'Stoki lazima iende mahali pengine, si kwenye stoo inakotoka.',
  'errors.stock_issues.stock_issuing_switched_off_manager_turn':
    'Utoaji wa stoki umezimwa. Msimamizi Mkuu anaweza kuuwasha kwenye Mipangilio.',
  'errors.stock_issues.stock_left_store_brought_back_return':
    'Stoki imeshatoka stoo. Hurudishwa kwa urudishaji.',
  'errors.stock_issues.you_not_allowed_see_stock_issues': 'Huruhusiwi kuona utoaji wa stoki.',
  'errors.stock_issues.you_not_allowed_what': 'Huruhusiwi kufanya hivi ({permission}).',
  'errors.warehouse.add_least_one_line_pick': 'Ongeza angalau mstari mmoja wa kukusanya.',
  'errors.warehouse.bin_b_code_no_longer_use': 'Rafu {b_code} haitumiki tena.',
  'errors.warehouse.bin_belongs_different_warehouse': 'Rafu hiyo ni ya ghala lingine.',
  'errors.warehouse.bin_from_code_holds_only_available': 'Rafu {from_code} ina {available} tu.',
  'errors.warehouse.bin_holds_only_available': 'Rafu ina {available} tu.',
  'errors.warehouse.choose_bin_line_picked_from': 'Chagua rafu ambayo mstari unakusanywa.',
  'errors.warehouse.choose_different_destination_bin': 'Chagua rafu tofauti ya kuweka.',
  'errors.warehouse.only_free_unit_s_free_pick': 'Ni {free} tu zilizo huru kukusanywa.',
  'errors.warehouse.only_quantity_left_pick_line':
    'Ni {quantity} tu zilizobaki kukusanywa kwenye mstari huu.',
  'errors.warehouse.only_unassigned_unit_s_waiting_put': 'Ni {unassigned} tu zinazosubiri kupangwa.',
  'errors.warehouse.only_unstarted_pick_list_edited':
    'Orodha ya kukusanya ambayo haijaanzwa tu ndiyo inaweza kuhaririwa.',
  'errors.warehouse.pick_list_no_longer_being_picked': 'Orodha hii haikusanywi tena.',
  'errors.warehouse.picked_quantity_must_greater_than_zero':
    'Idadi inayokusanywa lazima iwe zaidi ya sifuri.',
  'errors.warehouse.pl_status_pick_list_cannot_marked':
    'Orodha ya kukusanya ambayo {pl_status, select, open {iko wazi} picking {inakusanywa} picked {imekusanywa} packed {imefungashwa} dispatched {imetumwa} other {imeghairiwa}} haiwezi kuwekwa kuwa {status, select, packed {imefungashwa} dispatched {imetumwa} other {imeghairiwa}}.',
  'errors.warehouse.put_away_quantity_must_greater_than': 'Idadi inayopangwa lazima iwe zaidi ya sifuri.',
  'errors.warehouse.not_sold_with': 'Mauzo {receipt} hayakutoa bidhaa yoyote kati ya hizi kwenye ghala hili.',
  'errors.warehouse.sale_undone':
    'Bidhaa hizi hazijauzwa tena, au kompyuta nyingine inazituma. Ghairi orodha hii, na zitarudi kwenye rafu zake.',
  'errors.warehouse.quantities_must_greater_than_zero': 'Idadi lazima iwe zaidi ya sifuri.',
  'errors.invoices.not_allowed_convert': 'Huruhusiwi kugeuza kotesheni kuwa mauzo',
  'errors.customer_groups.group_needs_name': 'Kundi linahitaji jina.',
  'errors.customer_groups.group_price_cannot_negative': 'Bei ya kundi haiwezi kuwa hasi.',
  'errors.customer_groups.there_already_group_called_name': 'Tayari kuna kundi linaloitwa {name}.',
  'errors.customers.customer_does_not_enough_points': 'Mteja hana pointi za kutosha.',
  'errors.customers.customer_group_no_longer_exists': 'Kundi hilo la wateja halipo tena.',
  'errors.customers.terms_need_approval':
    'Msimamizi lazima aidhinishe kundi, daraja, kikomo cha mkopo na siku za kulipa za mteja.',
  'errors.customers.customer_name_required': 'Mteja anahitaji jina.',
  'errors.customers.customer_still_owes_balance_cannot': 'Mteja huyu bado anadaiwa salio na hawezi kufutwa.',
  'errors.customers.email_address_not_valid': 'Barua pepe hiyo si sahihi.',
  'errors.customers.phone_number_already_belongs_dup_name': 'Namba hiyo ya simu tayari ni ya {dup_name}.',
  'errors.customers.import_value_too_long': 'Safuwima “{field}” ina zaidi ya herufi {max}.',
  'errors.customers.walk_in_has_no_points': 'Mteja wa kupita hawezi kukusanya pointi.',
  'errors.customers.walk_customer_cannot_deleted': 'Mteja wa kupita hawezi kufutwa.',
  'errors.giftcards.batch_choose_group': 'Chagua kundi ambalo kadi ni zake.',
  'errors.giftcards.batch_code_clash': 'Misimbo imeshindwa kutengenezwa bila kurudiwa. Jaribu tena.',
  'errors.giftcards.batch_count_required': 'Weka idadi ya kadi za kutengeneza.',
  'errors.giftcards.batch_no_customers': 'Hakuna wateja wa kupewa kadi.',
  'errors.giftcards.batch_too_many': 'Tengeneza kadi {max} tu au chini kwa mara moja.',
  'errors.giftcards.card_already_cancelled': 'Kadi hii tayari imebatilishwa.',
  'errors.giftcards.needs_money_or_approval': 'Weka pesa kwenye droo yako, au msimamizi aidhinishe kadi.',
  'errors.giftcards.card_been_cancelled': 'Kadi hii imebatilishwa.',
  'errors.giftcards.card_belongs_owner_name_select_them':
    'Kadi hii ni ya {owner_name}. Mchague kama mteja ili kuitumia.',
  'errors.giftcards.card_nothing_left': 'Hakuna kilichobaki kwenye kadi hii.',
  'errors.giftcards.card_only_balance_left': 'Kadi hii imebaki na {balance} tu.',
  'errors.giftcards.card_only_group_name_select_member':
    'Kadi hii ni ya {group_name} tu. Chagua aliye kwenye kundi hilo ili kuitumia.',
  'errors.giftcards.card_payment_something': 'Weka kiasi cha kuchukua kwenye kadi.',
  'errors.giftcards.card_worth_something': 'Weka thamani ya kadi.',
  'errors.giftcards.enter_what_being_added_card': 'Weka kiasi kinachoongezwa kwenye kadi.',
  'errors.giftcards.give_card_one_customer_one_group': 'Mpe kadi mteja mmoja au kundi moja, si vyote viwili.',
  'errors.giftcards.no_gift_card_voucher_code': 'Hakuna kadi ya zawadi wala vocha yenye msimbo huo.',
  'errors.giftcards.pay_back_otherwise':
    'Kadi iliyolipia mauzo haya imebatilishwa au muda wake umeisha. Tumia kurudisha bidhaa, na uchague njia nyingine ya kurudisha pesa.',
  'errors.giftcards.say_why_card_being_cancelled': 'Sema kwa nini kadi inabatilishwa.',
  'errors.giftcards.there_already_card_code_code': 'Tayari kuna kadi yenye msimbo {code}.',
  'errors.giftcards.value_expired_expires':
    '{kind, select, voucher {Vocha} other {Kadi ya zawadi}} hii iliisha muda {expires_at}.',
  'errors.giftcards.walk_in_cannot_hold_card':
    'Chagua mteja mwenye jina. Mteja wa kupita hawezi kuwa na kadi.',
  'errors.giftcards.voucher_issued_one_value_not_topped':
    'Vocha hutolewa kwa thamani moja na haiwezi kuongezwa salio.',
  'errors.invoices.add_least_one_item_quote': 'Ongeza angalau bidhaa moja kwenye kotesheni.',
  'errors.invoices.became_sale_void_instead':
    'Kotesheni {invoice_no} imekuwa mauzo {receipt_no}. Batilisha mauzo hayo badala yake.',
  'errors.invoices.cancelled_quote_cannot_sent': 'Kotesheni iliyoghairiwa haiwezi kutumwa.',
  'errors.invoices.choose_named_customer_quote_not_walk':
    'Chagua mteja mwenye jina. Kotesheni si ya mteja wa kupita.',
  'errors.invoices.customer_name_no_email_address_send': '{customer_name} hana barua pepe ya kutumia.',
  'errors.invoices.expiry_date_cannot_before_invoice_date':
    'Kotesheni haiwezi kuisha muda kabla ya siku inayotolewa.',
  'errors.invoices.give_reason_cancelling_quote': 'Toa sababu ya kughairi kotesheni.',
  'errors.invoices.invoice_invoice_no_already_become_sale': 'Kotesheni {invoice_no} tayari imekuwa mauzo.',
  'errors.invoices.invoice_invoice_no_already_cancelled': 'Kotesheni {invoice_no} tayari imeghairiwa.',
  'errors.invoices.invoice_invoice_no_cancelled': 'Kotesheni {invoice_no} ilighairiwa.',
  'errors.invoices.invoice_invoice_no_expired_valid_until':
    'Kotesheni {invoice_no} iliisha muda {valid_until}.',
  'errors.invoices.laid_by':
    'Kotesheni {invoice_no} iko kwenye lipa kidogo kidogo {reference}. Imalize kwenye kaunta.',
  'errors.invoices.invoice_invoice_no_no_longer_changed': 'Kotesheni {invoice_no} haiwezi kubadilishwa tena.',
  'errors.invoices.quote_already_become_sale': 'Kotesheni hii tayari imekuwa mauzo.',
  'errors.invoices.sale_voided_so_cannot_fulfil_quote':
    'Mauzo hayo yamebatilishwa, hivyo hayawezi kutimiza kotesheni.',
  'errors.privacy.say_why_record_usually_asked_forgotten':
    'Sema kwa nini, kwa ajili ya rekodi. Kwa kawaida: aliomba data yake ifutwe.',
  'errors.privacy.open_debt': 'Mteja anadaiwa kwenye akaunti',
  'errors.privacy.open_credit': 'Duka linadaiwa na mteja huyu',
  'errors.privacy.open_lay_by': 'Mteja ana bidhaa za lipa kidogo kidogo',
  'errors.privacy.open_consignment': 'Mteja ana bidhaa za duka za kuuziwa',
  'errors.privacy.open_work': 'Kazi ya mteja huyu haijakamilika: {numbers}',
  'errors.privacy.settle_first_open': 'Malizia hili kwanza: {open}.',
  'errors.privacy.walk_customer_not_person': 'Mteja wa kupita si mtu halisi, hivyo hana data.',
  'errors.receivables.account_cannot_pay_account':
    'Deni haliwezi kulipa deni. Chagua taslimu, kadi au uhamisho.',
  'errors.receivables.card_cannot_pay_account': 'Kadi ya zawadi au vocha haiwezi kutumika kulipa deni.',
  'errors.receivables.covered_by_cheque': '{name} ameshatoa hundi ya deni lote.',
  'errors.receivables.credit_not_allowed': 'Kuuza kwa mkopo kumezimwa.',
  'errors.receivables.email_off': 'Barua pepe haijaandaliwa. Iwashe kwenye Mipangilio › Arifa.',
  'errors.receivables.more_than_owed': '{name} anadaiwa {balance} tu.',
  'errors.receivables.no_email': '{name} hana barua pepe.',
  'errors.receivables.no_phone': '{name} hana namba ya simu.',
  'errors.receivables.nothing_owed': '{name} hadaiwi chochote.',
  'errors.receivables.opted_out': '{name} aliomba asitumiwe vikumbusho.',
  'errors.receivables.payment_already_voided': 'Malipo hayo tayari yamebatilishwa.',
  'errors.receivables.payment_missing': 'Malipo hayo hayakupatikana.',
  'errors.receivables.sale_not_owing': 'Mauzo hayo hayana deni.',
  'errors.receivables.sms_off': 'SMS haijaandaliwa. Iwashe kwenye Mipangilio › Arifa.',
  'errors.receivables.void_has_payments':
    'Malipo yamerekodiwa kwa mauzo haya, hivyo hayawezi kubatilishwa. Tumia kurudisha bidhaa.',
  'errors.accounting.account_cannot_sit_under_itself_under':
    'Akaunti haiwezi kuwa chini ya yenyewe, wala chini ya akaunti zake ndogo.',
  'errors.accounting.account_code_already_exists': 'Akaunti yenye msimbo {code} tayari ipo.',
  'errors.accounting.account_name_children_sub_accounts_under':
    '{account_name} ina {children, plural, one {akaunti ndogo # chini yake. Ihamishe au iondoe kwanza.} other {akaunti ndogo # chini yake. Zihamishe au ziondoe kwanza.}}',
  'errors.accounting.account_name_used_application_itself':
    '{account_name} hutumika na programu yenyewe, hivyo haiwezi kuondolewa.',
  'errors.accounting.account_name_used_entries_posted_so':
    '{account_name} ina {used, plural, one {ingizo #} other {maingizo #}}, hivyo haiwezi kuondolewa.',
  'errors.accounting.account_name_where_something_being_posted':
    '{account_name} inatumika kupokea maingizo. Chagua kwanza akaunti nyingine kwa hayo.',
  'errors.accounting.account_needs_code': 'Akaunti inahitaji msimbo.',
  'errors.accounting.account_needs_name': 'Akaunti inahitaji jina.',
  'errors.accounting.before_name_used_application_itself_so':
    '{before_name} hutumika na programu yenyewe, hivyo msimbo na aina yake haviwezi kubadilika.',
  'errors.accounting.journal_entry_not_balanced_debits_debits':
    'Ingizo la jarida halilingani: debiti {debits}, krediti {credits}.',
  'errors.accounting.journal_no_lines': 'Ingizo la jarida linahitaji angalau mstari mmoja wenye kiasi.',
  'errors.accounting.memo_required': 'Sema ingizo ni la nini.',
  'errors.accounting.parent_name_holds_parent_type_accounts':
    '{parent_name} inaweza kuwa na akaunti za {parent_type, select, asset {mali} liability {madeni} equity {mtaji} income {mapato} other {matumizi}} tu chini yake.',
  'errors.accounting.role_not_something_application_posts': '“{role}” si kitu ambacho programu huingiza.',
  'errors.accounting.sub_accounts_different_type_so_account':
    'Akaunti zake ndogo ni za aina tofauti, hivyo akaunti hii lazima ibaki na aina yake.',
  'errors.accounting.there_no_account_code': 'Hakuna akaunti yenye msimbo {code}.',
  'errors.accounting.unknown_account_code': 'Hakuna akaunti yenye msimbo {code} ya kuingizia.',
  'errors.cash.amount_must_greater_than_zero': 'Kiasi lazima kiwe zaidi ya sifuri.',
  'errors.cash.cash_difference_exceeds_allowed_limit':
    'Tofauti ya pesa imezidi kikomo kinachoruhusiwa. Msimamizi lazima aiidhinishe.',
  'errors.cash.correction_needs_approval':
    'Msimamizi lazima aidhinishe marekebisho ya pesa za kuanzia au ya hesabu.',
  'errors.cash.place_changed':
    'Droo hiyo, au pesa zilizosogezwa kwa mkono, zimebadilika tangu hapo. Chagua tena pesa hizi zilitoka au zilienda wapi.',
  'errors.cash.say_whose_drawer': 'Sema pesa hizi ni za droo ya nani.',
  'errors.cash.open_shift_before_recording_cash': 'Fungua zamu kabla ya kurekodi pesa.',
  'errors.cash.opening_float_cannot_negative': 'Pesa za kuanzia haziwezi kuwa hasi.',
  'errors.cash.reason_required': 'Toa sababu.',
  'errors.cash.shift_already_closed': 'Zamu hii tayari imefungwa.',
  'errors.cash.you_already_open_shift': 'Tayari una zamu iliyo wazi.',
  'errors.cash.you_only_close_your_own_shift': 'Unaweza kufunga zamu yako tu.',
  'errors.notifications_handlers.device_cannot_store_password_safely_so':
    'Kifaa hiki hakiwezi kutunza nenosiri kwa usalama, hivyo halikuhifadhiwa.',
  'errors.notifications_handlers.report_does_not_exist': 'Ripoti hiyo haipo.',
  'errors.push.no_token': 'Kifaa hiki hakikutoa kinachohitajika kwa arifa.',
  'errors.report_schedules.choose_account':
    'Chagua mteja au msambazaji ambaye taarifa ya akaunti yake itatumwa.',
  'errors.report_schedules.schedule_never_comes_round': 'Ratiba hii haifiki kamwe. Chagua angalau siku moja.',
  'errors.report_schedules.schedule_no_longer_exists': 'Ratiba hiyo haipo tena.',
  'errors.report_schedules.send_time_not_valid_time': 'Saa ya kutuma si saa sahihi.',
  'errors.support.describe_what_happened_so_somebody_act':
    'Eleza kilichotokea, ili mtu aweze kukishughulikia.',
  'errors.support.request_already_closed': 'Ombi hili tayari limefungwa.',
  'errors.support.say_few_words_what_problem': 'Sema kwa maneno machache tatizo ni nini.',
  'errors.webhooks.address_must_start_https': 'Anwani lazima ianze na https://.',
  'errors.webhooks.choose_least_one_thing_announce': 'Chagua angalau tukio moja la kutuma.',
  'errors.webhooks.paused': 'Webhook hii imesimamishwa. Iendeleze ili kutuma jaribio.',
  'errors.webhooks.not_web_address': 'Hiyo si anwani ya wavuti.',
  'errors.trade.work_changed':
    '{ref} imebadilika tangu ifunguliwe kwenye kaunta. Ifungue tena ili kulipisha kinachodaiwa sasa',
  'errors.trade.owed_changed':
    'Kinachodaiwa kwenye {ref} kimebadilika kutoka {before} hadi {owed} tangu ifunguliwe kwenye kaunta. Angalia kama malipo ya awali yamelipwa wakati huo',
  'errors.trade.work_not_here':
    '{ref} bado haijafika kwenye kompyuta hii. Batilisha malipo ya awali pale yalipopokelewa',
  'errors.trade.nothing_owing': 'Hakuna deni kwenye {ref}',
  'errors.trade.deposit_more_than_owing': 'Malipo ya awali yamezidi kinachodaiwa kwenye {ref}',
  'errors.trade.deposit_more_than_total':
    'Malipo ya awali yamezidi jumla ya {ref}. Fungua {ref} na uyabatilishe ili kuyarudisha, kisha lipisha.',
  'errors.trade.deposit_already_used':
    'Malipo ya awali ya {ref} tayari yamehesabiwa kwenye salio lake. Batilisha mauzo hayo badala yake',
  'errors.trade.deposit_on_its_own':
    'Pokea malipo ya awali peke yake: maliza au weka kando mauzo haya kwanza, kisha pokea malipo ya awali',
  'errors.trade.deposit_not_found': 'Malipo ya awali hayakupatikana',
  'errors.trade.not_in_practice': 'Hali ya mazoezi haipokei malipo ya awali',
  'errors.trade.deposit_amount_required': 'Weka kiasi cha malipo ya awali',
  'errors.trade.deposit_in_own_currency': 'Pokea malipo ya awali kwa sarafu ya duka',
  'errors.trade.deposit_not_with_method':
    'Malipo ya awali ni pesa mkononi: hayawezi kulipwa kwa kadi ya zawadi, vocha au kwa mkopo',
  'errors.trade.deposit_paid_in_full': 'Malipo ya awali hulipwa yote yanapopokelewa',
  'errors.trade.deposit_already_voided': 'Malipo haya ya awali tayari yamebatilishwa',
  'errors.trade.legacy_deposit_not_voided':
    'Malipo haya ya awali yalipokelewa kabla hayajaanza kupokelewa kwenye kaunta. Ghairi kazi ili kuyarudisha',
  'errors.trade.not_allowed': 'Kulipisha kazi hii kwenye kaunta hakujawashwa, au huna ruhusa',
  'errors.trade.part_not_offered': 'Kazi hii haiwezi kulipwa kwa njia hiyo',
  'errors.trade.unknown_work': 'Kazi hiyo haiwezi kulipishwa kwenye kaunta',
  'errors.trade.take_at_till': 'Pesa za kazi ambayo haijakabidhiwa hupokelewa kwenye kaunta',
  'errors.deliveries.delivery_d_status':
    '{d_status, select, delivered {Usafirishaji huu umefika, hivyo hauwezi kubadilishwa tena.} failed {Usafirishaji huu umeshindwa, hivyo hauwezi kubadilishwa tena.} other {Usafirishaji huu umeghairiwa, hivyo hauwezi kubadilishwa tena.}}',
  'errors.deliveries.delivery_d_status_cannot_become_status':
    'Usafirishaji ambao {d_status, select, pending {unasubiri} out {uko njiani} delivered {umefika} failed {umeshindwa} other {umeghairiwa}} hauwezi kuwekwa kuwa {status, select, pending {unasubiri} out {uko njiani} delivered {umefika} failed {umeshindwa} other {umeghairiwa}}.',
  'errors.deliveries.sale_already_going_out_delivery_no': 'Mauzo haya tayari yanapelekwa kama {delivery_no}.',
  'errors.deliveries.where_going_enter_address': 'Inaenda wapi? Weka anwani.',
  'errors.deliveries.who_going': 'Inaenda kwa nani?',
  'errors.deliveries.who_taking_enter_rider': 'Nani anapeleka? Weka dereva.',
  'errors.deliveries.nothing_goes': 'Bado hakuna kinachoenda na usafirishaji huu. Sema ni kiasi gani.',
  'errors.deliveries.only_left': 'Zimebaki {quantity} tu za {name} za kupeleka.',
  'errors.layby.belongs_to_another_customer': 'Lipa kidogo kidogo {reference} ni ya mteja mwingine.',
  'errors.layby.method_is_automatic':
    'Njia hii inawakilisha pesa zilizopokelewa mapema. Haiwezi kutolewa kwenye kaunta.',
  'errors.layby.choose_how_money_paid': 'Chagua jinsi pesa zinavyolipwa.',
  'errors.layby.enter_what_being_paid': 'Weka kiasi kinacholipwa.',
  'errors.layby.lay_kept_somebody_choose_customer_first':
    'Lipa kidogo kidogo huwekwa kwa mtu. Chagua mteja kwanza.',
  'errors.layby.lay_paid_cash_card_transfer': 'Lipa kidogo kidogo hulipwa kwa taslimu, kadi au uhamisho.',
  'errors.layby.lay_starts_deposit': 'Lipa kidogo kidogo huanza na malipo ya awali.',
  'errors.layby.pays_off_ring_lay_up_till':
    'Hicho kinamaliza deni. Ingiza lipa kidogo kidogo kwenye kaunta ili kuimaliza.',
  'errors.layby.say_why_lay_being_called_off': 'Sema kwa nini lipa kidogo kidogo inasitishwa.',
  'errors.layby.whole_price_sell_instead': 'Hiyo ni bei yote. Iuze kawaida badala yake.',
  'errors.sales.amount_too_large': 'Kiasi hicho ni kikubwa mno. Angalia idadi, bei na malipo.',
  'errors.sales.cannot_return_quantity_name_only':
    '{quantity} za {it_name} haziwezi kurudishwa: zimebaki {remaining} tu za kurudisha.',
  'errors.sales.cart_empty': 'Kikapu ni kitupu.',
  'errors.sales.refund_above_rest': 'Ni zaidi ya kiasi kilichobaki kurudishwa cha mauzo haya.',
  'errors.sales.coupon_been_used_many_times_may': 'Kuponi hii imetumika mara zote zinazoruhusiwa.',
  'errors.sales.coupon_not_valid_customer_today': 'Kuponi hii haitumiki kwa mteja huyu leo.',
  'errors.sales.coupon_once_per_customer_so_choose':
    'Kuponi hii ina kikomo kwa kila mteja, hivyo chagua mteja kwanza.',
  'errors.sales.credit_sales_require_registered_customer': 'Mauzo ya mkopo yanahitaji mteja mwenye jina.',
  'errors.sales.currency_not_currency_shop_takes': '{currency} si sarafu ambayo duka hupokea.',
  'errors.settings.method_kind_fixed':
    'Pesa tayari zimepokelewa kwa njia hii, kwa hiyo aina yake inabaki. Ongeza njia mpya na ufiche hii.',
  'errors.sales.enter_how_much_currency_handed_over': 'Weka kiasi cha {currency} kilichotolewa.',
  'errors.sales.enter_value_code':
    '{kind, select, voucher {Weka msimbo wa vocha.} other {Weka msimbo wa kadi.}}',
  'errors.sales.line_name_err': '{line_name}: {err}',
  'errors.sales.line_name_fraction': '{line_name}: {fraction}',
  'errors.sales.loyalty_not_enabled': 'Pointi za uaminifu zimezimwa.',
  'errors.sales.money_been_paid_against_lay_call':
    'Pesa zimelipwa kwa lipa kidogo kidogo hii. Isitishe badala yake.',
  'errors.sales.not_email_address': 'Hiyo si barua pepe.',
  'errors.sales.not_enough_unexpired_stock_p_name':
    'Stoki ya {p_name} ambayo haijaisha muda haitoshi: zimebaki {picked}.',
  'errors.sales.not_phone_number_whatsapp_reach': 'Hiyo si namba ya simu ambayo WhatsApp inaweza kuifikia.',
  'errors.sales.held_sale_gone':
    'Mauzo haya yamelipwa, kubadilishwa au kufutwa kwingine kwa sasa. Kuendelea kutafanya mauzo mapya.',
  'errors.sales.nothing_hold': 'Hakuna cha kuweka kando.',
  'errors.sales.only_cash_taken_another_currency': 'Taslimu tu ndiyo hupokelewa kwa sarafu nyingine.',
  'errors.sales.open_your_shift_before_making_sales': 'Fungua zamu yako kabla ya kuuza.',
  'errors.sales.overpayment_only_allowed_cash_payments': 'Taslimu tu ndiyo inaweza kuzidi kinachodaiwa.',
  'errors.sales.p_name_not_available_sale': '{p_name} haipatikani kuuzwa.',
  'errors.sales.please_select_customer_sale': 'Chagua mteja wa mauzo haya.',
  'errors.sales.reason_required_void_sale': 'Toa sababu ya kubatilisha mauzo.',
  'errors.sales.sale_already_voided': 'Mauzo haya tayari yamebatilishwa.',
  'errors.sales.sale_not_paid_card_so_cannot':
    'Mauzo haya hayakulipwa kwa kadi hiyo, hivyo pesa haziwezi kurejeshwa humo.',
  'errors.sales.sale_refunds_cannot_voided_use_return':
    'Mauzo yaliyorejeshewa pesa hayawezi kubatilishwa. Tumia kurudisha bidhaa.',
  'errors.sales.sale_would_exceed_customer_name_s':
    'Mauzo haya yangezidi kikomo cha mkopo cha {customer_name}. Kiasi kilichobaki: {free}.',
  'errors.sales.say_why_line_name_being_given': 'Sema kwa nini {line_name} inatolewa bure.',
  'errors.sales.select_customer_redeem_points': 'Chagua mteja ili kutumia pointi.',
  'errors.sales.select_least_one_item_return': 'Chagua angalau bidhaa moja ya kurudisha.',
  'errors.sales.selected_payment_method_not_available': 'Njia ya malipo iliyochaguliwa haipatikani.',
  'errors.sales.below_list_price': 'Hii ni chini ya bei ya kawaida, kwa hiyo msimamizi lazima aidhinishe.',
  'errors.sales.user_not_allowed_approve_action': 'Mtu huyo haruhusiwi kuidhinisha hili.',
  'errors.sales.value_not_set_up_yet_switch':
    '{channel, select, email {Barua pepe} sms {SMS} other {WhatsApp}} bado haijaandaliwa. Iwashe kwenye Mipangilio › Arifa.',
  'errors.sales.void_work_cleared':
    'Kazi iliyolipiwa na mauzo haya ilifutwa, na hakuna tena kinachoweza kushikilia malipo yake ya awali. Tumia kurudisha bidhaa.',
  'errors.sales.voided_sales_cannot_refunded': 'Mauzo yaliyobatilishwa hayawezi kurejeshewa pesa.',
  'errors.sales.what_needs_supervisors_approval':
    '{action, select, voiding_a_sale {Kubatilisha mauzo kunahitaji idhini ya msimamizi.} voiding_a_deposit {Kubatilisha malipo ya awali kunahitaji idhini ya msimamizi.} voiding_a_payment {Kubatilisha malipo kunahitaji idhini ya msimamizi.} refunds {Kurejesha pesa kunahitaji idhini ya msimamizi.} other {{what}: inahitaji idhini ya msimamizi.}}',
  'errors.sales.cancelling_needs_approval': 'Kughairi hii kunahitaji idhini ya meneja.',
  'errors.sales.what_requires_manager_authorization':
    '{action, select, applying_discounts {Kutoa punguzo kunahitaji idhini ya meneja.} changing_item_prices {Kubadilisha bei za bidhaa kunahitaji idhini ya meneja.} selling_on_credit {Kuuza kwa mkopo kunahitaji idhini ya meneja.} other {{what}: inahitaji idhini ya meneja.}}',
  'errors.sale_line.quantity_not_positive': 'Idadi lazima iwe zaidi ya sifuri',
  'errors.sale_line.negative_price': 'Bei haiwezi kuwa hasi',
  'errors.sale_line.below_minimum_price': 'Bei iko chini ya bei ya chini inayoruhusiwa',
  'errors.sale_line.whole_units': 'Hii huuzwa kwa vipimo kamili, hivyo haiwezi kuuzwa {quantity}',
  'errors.sale_line.whole_units_of': 'Hii huuzwa kwa vipimo kamili ({unit}), hivyo haiwezi kuuzwa {quantity}',
  'errors.receipt.margin_too_wide': 'Pambizo kwenye karatasi ya {paper} zisizidi {max} mm kila upande.',
  'errors.receipt.no_room':
    'Pambizo hizo za pembeni zinaacha chini ya {min} mm za kuchapisha kwenye karatasi ya {paper}. Zipunguze.',
  'errors.assets.sign_in_image_too_small':
    'Picha hiyo ni ndogo mno kwa skrini. Tumia yenye upana wa angalau pikseli {width}.',
  'errors.assets.image_larger_than_2_mb_use': 'Picha ni kubwa kuliko 2 MB. Tumia ndogo zaidi.',
  'errors.assets.choose_png_jpg_gif_webp_bmp': 'Chagua picha ya PNG, JPG, GIF, WebP au BMP.',
  'errors.assets.display_media_size': 'Faili hiyo ni kubwa mno. Isizidi {mb} MB.',
  'errors.assets.display_media_type': 'Faili ya aina hiyo haiwezi kuonyeshwa kwenye skrini ya mteja.',
  'errors.assets.file_could_no_longer_found': 'Faili hiyo haikupatikana tena.',
  'errors.assets.not_file': 'Hiyo si faili.',
  'errors.receipt.admin_only': 'Anayeweza kuandaa risiti tu ndiye anaweza kubadilisha hii.',
  'errors.labels.barcode_needs_module_width': 'Msimbopau unahitaji upana wa mstari zaidi ya sifuri.',
  'errors.labels.give_layout_name_you_will_recognise': 'Upe mpangilio jina utakalolitambua.',
  'errors.labels.label_large_poster': 'Lebo kubwa hivyo ni bango. Isizidi 300 mm.',
  'errors.labels.label_needs_width_height_millimetres': 'Lebo inahitaji upana na urefu kwa milimita.',
  'errors.labels.too_many':
    'Hizo ni lebo {count, number}. Chapisha {most, number} tu au chini kwa mara moja.',
  'errors.printing.choose_printer_still_exists': 'Printa hiyo haijaandaliwa tena. Chagua nyingine.',
  'errors.printing.print_job_no_longer_log': 'Kazi hiyo ya uchapishaji haipo tena kwenye kumbukumbu.',
  'errors.printing.printer_name_already_listed_printout':
    '{printer_name} tayari imeorodheshwa kwa uchapishaji huu.',
  'errors.printing.route_no_longer_exists': 'Njia hiyo ya uchapishaji haipo tena.',
  'errors.print_problem.could_not_print': 'Imeshindwa kuchapisha: {reason}',
  'errors.print_problem.printing_failed': 'Uchapishaji umeshindwa',
  'errors.print_problem.not_accepted': 'Printa haikukubali kazi hiyo',
  'errors.print_problem.no_cups': 'Huwezi kuchapisha hapa: CUPS haijasakinishwa',
  'errors.print_problem.windows_refused': 'Windows haikukubali kazi ya kuchapisha ({call})',
  'errors.print_problem.windows_no_list': 'Windows haikuonyesha printa zake',
  'errors.print_problem.windows_no_printer': 'Windows haina printa inayoitwa {printer}',
  'errors.print_problem.paper_too_narrow': 'Karatasi ya {printer} ni nyembamba mno kwa chapisho hili',
  'errors.print_problem.no_default_printer': 'Kompyuta hii haina printa ya kawaida',
  'errors.print_problem.too_long': 'Kinachochapishwa ni kirefu mno kwa roli',
  'errors.print_problem.empty': 'Chapisho limetoka tupu',
  'errors.print_problem.no_labels': 'Hakukuwa na lebo za kuchapisha',
  'errors.print_problem.sent': 'Imetumwa kwa printa',
  'errors.print_problem.not_for_labels':
    '{printer} imeandaliwa kuchapisha {kind}. Ili kuchapisha lebo kwayo, ifanye iwe printa ya lebo kwenye Mipangilio › Printa.',
  'errors.print_problem.not_for_sheets':
    '{printer} ni printa ya risiti ya mtandao; uchapishaji huu umepangwa kwa {paper}. Chagua printa ya karatasi za kawaida, au uchapishe kwenye roli.',
  'errors.print_problem.label_rolls_only':
    '{printer} huchapisha roli za lebo; uchapishaji huu umepangwa kwa {paper}. Chagua printa ya karatasi za kawaida.',
  'errors.print_problem.sheets_over_network':
    'Printa za A4 haziwezi kufikiwa moja kwa moja kupitia mtandao. Sakinisha hii kwenye kompyuta, kisha uichague kama “Imesakinishwa kwenye kompyuta hii”.',
  'errors.print_problem.a_sheet': 'karatasi ya kawaida',
  'errors.print_problem.only_previews':
    '{printer} huonyesha mwonekano tu, hivyo hakuna kinachoweza kutumwa kwayo.',
  'errors.print_problem.no_drawer': '{printer} si printa ya risiti, hivyo haina droo ya pesa.',
  'errors.print_problem.no_receipt_printer': 'Hakuna printa ya risiti ya kujaribu. Ongeza moja kwanza.',
  'errors.print_problem.system_printer': 'Mfumo: {printer}',
  'errors.print_problem.none_assigned': 'Hakuna printa iliyopangiwa',
  'errors.print_problem.printer_gone': 'Printa iliyopangiwa kazi hii haipo tena.',
  'errors.print_problem.switched_off': '{printer} imezimwa kwenye wasifu wake wa printa.',
  'errors.print_problem.printer_off': '{printer} imezimwa kwenye wasifu wake wa printa',
  'errors.print_problem.no_route':
    'Hakuna printa iliyopangiwa kuchapisha {job}. Weka printa kwenye Mipangilio, Njia za uchapishaji.',
  'errors.print_problem.no_printer_for':
    '{jobs}: hakuna printa iliyopangwa. Hakuna kitakachochapishwa hadi uongeze moja.',
  'errors.print_problem.all_switched_off': 'Kila printa iliyopangiwa kuchapisha {jobs} imezimwa.',
  'errors.print_problem.no_address': '{printer} haina anwani, hivyo haiwezi kufikiwa.',
  'errors.print_problem.no_items':
    'Hakuna kitu kwenye uchapishaji huu kilicho kwenye makundi ya {printer} ({categories}).',
  'errors.print_problem.reachable': '{printer} imejibu na iko tayari.',
  'errors.print_problem.refused':
    '{printer} iko kwenye mtandao lakini imekataa muunganisho. Kagua namba ya mlango (port); printa nyingi za risiti hutumia 9100.',
  'errors.print_problem.timeout':
    '{printer} haikujibu kwa wakati. Hakikisha printa imewashwa na hakuna kitu kati yake na kaunta kinachozuia mlango (port) 9100.',
  'errors.print_problem.unconfirmed':
    '{printer} haikuthibitisha kwa wakati kuwa imemaliza. Huenda karatasi imetoka hata hivyo: angalia kabla ya kuchapisha tena.',
  'errors.print_problem.away':
    '{printer} imezimwa au haijaunganishwa. Itachapisha hii yenyewe ikirudi: angalia kabla ya kuchapisha tena.',
  'errors.print_problem.out_of_paper':
    '{printer} haina karatasi. Huenda ikachapisha hii yenyewe ikiwekewa roli mpya: angalia kabla ya kuchapisha tena.',
  'errors.print_problem.unreachable':
    'Hakuna kinachojibu kwenye {printer}. Kagua anwani, na kama printa imepewa anwani nyingine.',
  'errors.print_problem.unreachable_because':
    '{printer} haikuweza kufikiwa ({reason}). Kagua anwani na kama printa iko kwenye mtandao uleule.',
  'errors.print_problem.invalid_address':
    '“{printer}” si anwani ya printa. Tumia anwani ya IP ya printa, kwa mfano 192.168.1.50:9100.',
  'errors.print_problem.not_networked': 'Printa hii si ya mtandao, hivyo hakuna anwani ya kujaribu.',
  'errors.print_problem.this_printer': 'printa hii',
  'errors.print_problem.job.receipt': 'risiti',
  'errors.print_problem.jobs.receipt': 'risiti',
  'errors.print_problem.first_jobs.receipt': 'Risiti',
  'errors.print_problem.job.kitchen': 'tiketi za jikoni',
  'errors.print_problem.jobs.kitchen': 'tiketi za jikoni',
  'errors.print_problem.first_jobs.kitchen': 'Tiketi za jikoni',
  'errors.print_problem.job.laundry': 'tiketi za dobi',
  'errors.print_problem.jobs.laundry': 'tiketi za dobi',
  'errors.print_problem.first_jobs.laundry': 'Tiketi za dobi',
  'errors.print_problem.job.job_card': 'kadi za kazi',
  'errors.print_problem.jobs.job_card': 'kadi za kazi za ukarabati',
  'errors.print_problem.first_jobs.job_card': 'Kadi za kazi za ukarabati',
  'errors.print_problem.job.label': 'lebo',
  'errors.print_problem.jobs.label': 'lebo',
  'errors.print_problem.first_jobs.label': 'Lebo',
  'errors.print_problem.job.report': 'ripoti',
  'errors.print_problem.jobs.report': 'ripoti',
  'errors.print_problem.first_jobs.report': 'Ripoti',
  'errors.stored.backup_not_read': 'Faili imeshindwa kusomwa',
  'errors.stored.backup_gone': 'Nakala hiyo ya akiba haipo tena',
  'errors.stored.backup_damaged': 'Nakala ya akiba imeharibika ({problem})',
  'errors.stored.backup_foreign': 'Faili hii imeharibika, au si nakala ya akiba ya Zorvaline.',
  'errors.stored.backup_newer':
    'Nakala ya akiba imetoka kwenye toleo jipya zaidi. Sasisha kwanza Zorvaline kwenye kompyuta hii.',
  'errors.stored.backup_valid': 'Nakala ya akiba ni nzima · toleo la muundo {version} · mauzo: {sales}',
  'errors.stored.backup_doubtful': 'Kumbukumbu hizi huenda hazipo au zimepitwa na wakati: {records}',
  'errors.stored.offline': 'Seva haipatikani. Angalia mtandao wako.',
  'errors.stored.timeout': 'Seva haikujibu kwa wakati',
  'errors.stored.server_returned': 'Jibu la seva: {status_code}',
  'errors.stored.server_answered': 'Seva imejibu {status_code}',
  'errors.stored.other_end_answered': 'Upande wa pili umejibu {status_code}',
  'errors.stored.signing_secret_unreadable':
    'Siri yake ya kutia sahihi haisomeki kwenye kompyuta hii. Ondoa webhook na uiongeze tena.',
  'errors.stored.server_not_reached': 'Seva haipatikani.',
  'errors.stored.no_connection_to': 'Hakuna muunganisho na {server}: {problem}',
  'errors.stored.no_such_server': 'Hakuna seva yenye jina hili.',
  'errors.stored.no_connections_taken': 'Haipokei miunganisho kwenye mlango huu.',
  'errors.stored.answered_in': 'Imejibu kwa ms {duration}.',
  'errors.stored.email_off': 'Barua pepe haijawashwa. Weka seva ya barua pepe kwenye Mipangilio, Arifa.',
  'errors.stored.sms_off': 'SMS haijawashwa. Weka geti la SMS kwenye Mipangilio, Arifa.',
  'errors.stored.whatsapp_off': 'WhatsApp haijawashwa. Weka anwani kwenye Mipangilio, Arifa.',
  'errors.stored.push_needs_cloud': 'Arifa za simu zinahitaji muunganisho na wingu la Zorvaline.',
  'errors.stored.mail_addresses_needed': 'Anwani ya seva ya barua pepe na ya mtumaji zote zinahitajika.',
  'errors.stored.no_secret': 'Hakuna nenosiri wala tokeni iliyohifadhiwa kwa njia hii bado.',
  'errors.stored.secret_not_kept':
    'Kifaa hiki hakiwezi kuhifadhi nenosiri kwa usalama, hivyo arifa haziwezi kutumwa kutoka hapa.',
  'errors.stored.secret_not_read':
    'Nenosiri au tokeni iliyohifadhiwa haisomeki kwenye kompyuta hii. Liweke tena kwenye Mipangilio, Arifa.',
  'errors.stored.draft_deleted': '{name} imefutwa tangu rasimu hii iandikwe.',
  'errors.stored.draft_switched_off': '{name} imezimwa tangu rasimu hii iandikwe.',
  'errors.stored.draft_over': 'Siku ya mwisho ya ofa hii imepita.',
  'errors.stored.draft_repriced': 'Bei ya {name} imebadilika tangu rasimu hii iandikwe.',
  'errors.stored.draft_recoded': 'Msimbo au jina la {name} limebadilika tangu rasimu hii iandikwe.',
  'errors.stored.draft_ordered': '{name} imeagizwa tangu rasimu hii iandikwe.',
  'errors.stored.draft_reminded': '{name} amekumbushwa tangu rasimu hii iandikwe.',
  'errors.stored.draft_not_needed': '{name} haihitaji kuagizwa tena.',
  'errors.stored.draft_moved':
    'Akiba ya {name} imebadilika tangu rasimu hii iandikwe (wakati huo {before}, sasa {now}).',
  'errors.stored.draft_settled': 'Mteja hadaiwi chochote tena.',
  'errors.stored.waiting_for_connection': 'Inasubiri muunganisho',
  'errors.stored.interrupted':
    'Imekatizwa wakati wa kutuma. Haitajaribiwa tena yenyewe, kwani huenda tayari imefika.',
  'errors.stored.sending_limit': 'Kikomo cha kutuma kimefikiwa',
  'errors.stored.mail_not_encrypted':
    'Seva ya barua pepe haina usimbaji fiche, hivyo nenosiri halikutumwa. Jaribu port 465 au 587, au muulize mtoa huduma wako wa barua pepe.',
  'errors.stored.mail_refused': 'Seva ya barua pepe imekataa ujumbe: {problem}',
  'errors.stored.mail_hung_up': 'Seva ya barua pepe imekata muunganisho',
  'errors.stored.mail_timeout': 'Seva ya barua pepe haikujibu kwa wakati',
  'errors.stored.not_a_mail_server': 'Seva haijibu kama seva ya barua pepe.',
  'errors.stored.push_not_delivered': 'Huduma ya arifa imeshindwa kuifikisha.',
  'errors.stored.push_device_gone': 'Huduma ya arifa haikitambui tena kifaa hiki.',
  'errors.stored.test_sent': 'Ujumbe wa majaribio umetumwa kwa {recipient}.',
  'errors.stored.test_not_sent': 'Ujumbe wa majaribio umeshindwa kutumwa. Angalia mipangilio ya njia hii.',
  'errors.stored.online_copies_not_listed': 'Nakala za mtandaoni zimeshindwa kuorodheshwa.',
  'errors.stored.online_copy_not_sent': 'Nakala imeshindwa kutumwa.',
  'errors.stored.sync_unreadable': 'Jibu la seva limeshindwa kusomwa. Angalia anwani ya seva.',
  'errors.stored.sync_rejected': 'Imekataliwa na seva',
  'errors.stored.sync_waits_for_record': 'Inasubiri rekodi inayohusiana ifike',
  'errors.stored.sync_conflict': 'Badiliko limegongana na la seva',
  'errors.stored.code_no_number': 'Hakuna namba ya risiti ya kuweka kwenye msimbo',
  'errors.stored.code_nothing_typed': 'Andika kile msimbo utakachobeba, au chagua namba ya risiti',
  'errors.stored.code_too_much': 'Ni nyingi mno kwa msimbo wa QR ambao simu inaweza kusoma',
  'errors.stored.code_cannot_carry': '{kind} haiwezi kubeba “{character}”',
  'errors.stored.code_try_qr': '{problem}. Msimbo wa QR unaweza.',
  'errors.stored.code_too_long':
    'Ni ndefu mno kwa barcode kwenye karatasi ya {paper}. Ifupishe, au tumia msimbo wa QR.',
  'errors.stored.import_no_product': 'Hakuna bidhaa yenye msimbo au jina hili',
  'errors.stored.import_no_name': 'Hakuna msimbo wala jina',
  'errors.stored.import_no_variant': 'Bidhaa hii ina aina tofauti. Andika msimbo wa ile unayotaka',
  'errors.stored.import_no_cost': 'Gharama haikuweza kusomwa',
  'errors.stored.import_no_quantity': 'Idadi lazima izidi sifuri',
  'errors.stored.not_saved_here': 'Faili hiyo haikuhifadhiwa kutoka hapa.',
  'errors.stored.saved_file_gone': 'Faili hiyo haipo tena ilipohifadhiwa.',
  'errors.stored.no_program': 'Hakuna programu kwenye kompyuta hii inayoweza kuifungua.',
  'errors.stored.store_connected_over': 'Imeunganishwa kwa {tls}. Bidhaa kwenye tovuti: {products}.',
  'errors.stored.store_connected': 'Imeunganishwa. Bidhaa kwenye tovuti: {products}.',
  'errors.stored.store_other_currency':
    'Imeunganishwa, lakini tovuti inatumia {currency} na kaunta inatumia {own}. Oda haziwezi kuingizwa hadi zifanane.',
  'errors.stored.store_synced': 'Usawazishaji wa mabadiliko umekamilika',
  'errors.stored.store_synced_fully': 'Usawazishaji kamili umekamilika',
  'errors.stored.store_order_imported': 'Oda #{number} imeingizwa kama mauzo {receipt}',
  'errors.stored.store_product_updated': '“{name}” imesasishwa kwenye tovuti',
  'errors.stored.store_product_created': '“{name}” imeundwa kwenye tovuti',
  'errors.stored.store_no_answer': 'Tovuti haikutoa jibu kuihusu',
  'errors.stored.store_slow': 'Tovuti imechukua muda mrefu kujibu',
  'errors.stored.store_not_reached': 'Tovuti haipatikani: {problem}',
  'errors.stored.store_order_unknown_goods':
    'Oda #{number}: “{name}” haipo kwenye kaunta, kwa hiyo hakuna stoki iliyotolewa',
  'errors.stored.store_order_serial':
    'Oda #{number}: “{name}” huuzwa kwa namba ya serial; chagua iliyotumwa kwenye ukurasa wake',
  'errors.stored.store_order_credit_used':
    'Oda #{number}: {credit} imelipwa kwa salio la mteja kwenye akaunti yake. Pokea {rest} tu',
  'errors.stored.store_order_not_enough':
    'Oda #{number}: “{name}” iliyobaki haitoshi. Leta nyingine, au mjulishe mteja',
  'errors.stored.store_order_no_variant':
    'Oda #{number}: “{name}” iliagizwa bila aina. Ikishatumwa, hesabu aina zake, na uweke 0 kwenye mstari usio na aina',
  'errors.stored.store_order_prescription':
    'Oda #{number}: “{name}” huuzwa kwa cheti cha daktari tu; kagua cheti kabla ya kutuma',
  'errors.stored.store_order_half_returned':
    'Oda #{number} kwenye tovuti: {status}. Hapa ni sehemu tu iliyorudishwa. Rekodi urudishaji wa iliyobaki kwenye mauzo {receipt}.',
  'errors.stored.store_order_paid_here':
    'Oda #{number} kwenye tovuti: {status}. Lakini pesa zake zilipokelewa hapa. Rekodi urudishaji kwenye mauzo {receipt}.',
  'errors.stored.store_order_unpaid':
    'Oda #{number} imelipwa, lakini hapa {amount} bado iko wazi. Rekodi malipo hayo kwenye mauzo {receipt}, isipokuwa umeshayarekodi.',
  'errors.stored.store_order_rung_up':
    'Oda #{number} haikuingizwa: ilichukuliwa na kulipwa dukani kabla tovuti haijaunganishwa. Ikiwa haipo kwenye mauzo yako, iuze kwenye kaunta.',
  'errors.stored.store_order_trashed':
    'Oda #{number} iko kwenye takataka za tovuti, ingawa ililipwa au kutumwa. Kama imefutwa, rekodi urudishaji kwenye mauzo {receipt}.',
  'errors.stored.store_order_restored':
    'Oda #{number} bado ipo kwenye tovuti, lakini mauzo yake {receipt} yalibatilishwa. Ikiwa bidhaa zitatumwa, ziuze tena hapa.',
  'errors.stored.store_order_restored_returned':
    'Oda #{number} bado ipo kwenye tovuti, lakini mauzo yake {receipt} yalirudishwa. Ikiwa bidhaa zitatumwa, ziuze tena hapa.',
  'errors.stored.store_order_part_refunded':
    '{amount} za oda #{number} zimerejeshwa kwenye tovuti. Rekodi kwenye mauzo {receipt}: bidhaa zilizorudi, au pesa tu.',
  'errors.stored.store_order_paid_back': 'Pesa zimerejeshwa kwenye tovuti',
  'errors.stored.store_order_goods_returned':
    '{amount} za oda #{number} zimerejeshwa kwenye tovuti kwa {names}. Rejesho {return_no} limeirudisha kwenye stoki; isiporudi, rekebisha stoki.',
  'errors.stored.store_order_goods_returned_free':
    '{names} ya oda #{number} imerejeshwa kwenye tovuti bila kurudisha pesa. Rejesho {return_no} limeirudisha kwenye stoki; isiporudi, rekebisha stoki.',
  'errors.stored.store_order_counted':
    'Hesabu ya stoki ilikuta "{name}" nyingi kuliko ilivyotarajiwa. Ikiwa bidhaa za oda #{number} zilikuwamo, sasa ziko mara mbili kwenye stoki: rekebisha stoki.',
  'errors.stored.store_order_rest_kept':
    'Oda #{number} ilirejeshewa pesa kwenye tovuti, lakini {amount} zake, kama za usafirishaji, hazikurejeshwa hapa. Ikiwa mteja alizipata pia, ziandike kwenye mauzo {receipt}.',
  'errors.stored.store_order_sent_twice':
    'Tovuti imerejesha pesa zote za oda #{number}, lakini {amount} kati yake zilikuwa zimerejeshwa hapa kwenye mauzo {receipt}. Mteja amezipata mara mbili na anadaiwa nazo.',
  'errors.stored.store_order_refund_recorded':
    '{amount} za oda #{number} zimerejeshwa kwenye tovuti na kurekodiwa kama rejesho {return_no}',
  'errors.stored.store_order_edited':
    'Oda #{number} imebadilishwa kwenye tovuti na sasa ni {total}. Mauzo yake {receipt} yamebaki {before}; rekodi tofauti hapa.',
  'errors.stored.store_order_exchanged':
    'Oda #{number} sasa ina bidhaa nyingine kwenye tovuti. Mauzo yake {receipt} yamebaki yalivyokuwa; zibadilishe hapa pia, la sivyo stoku itakuwa si sahihi.',
  'errors.stored.store_order_changed': 'Oda #{number} imebadilishwa kwenye tovuti',
  'errors.stored.store_order_booked_anew':
    'Oda #{number} imebadilishwa kwenye tovuti. Mauzo {receipt} yana oda kama ilivyo sasa badala ya {before}, na stoki imerekebishwa.',
  'errors.stored.store_order_rest_owed': '{amount} bado haijalipwa. Rekodi malipo hapo ukiyapokea.',
  'errors.stored.store_order_overpaid':
    '{amount} zaidi ya bei yake ya sasa zililipwa. Mteja akisharudishiwa, rekodi hapo kama urejeshaji wa “To be paid back”.',
  'errors.stored.store_order_repack':
    'Orodha ya kukusanya {list} ina kile cha kufungasha sasa. Kagua kifurushi kabla hakijaondoka.',
  'errors.stored.store_order_undone': 'Oda #{number} kwenye tovuti: {status}',
  'errors.stored.store_order_voided':
    'Oda #{number} kwenye tovuti: {status}. Mauzo yake yamebatilishwa na stoki imerudishwa',
  'errors.stored.store_order_was_sent': 'Ilikuwa imeshatumwa. Isiporudi, rekebisha stoki.',
  'errors.stored.store_order_twice':
    'Oda #{number} ilirekodiwa kwenye kompyuta mbili; mauzo yake ya pili {receipt} yamebatilishwa na stoki imerudishwa',
  'errors.stored.store_order_twice_returned':
    'Oda #{number} ilirekodiwa kwenye kompyuta mbili, na bidhaa zilirudishwa kwenye zote mbili. Rekodi urudishaji wa iliyobaki kwenye mauzo {receipt}.',
  'errors.stored.store_restored':
    'Tovuti imerejeshwa kutoka nakala rudufu. Bidhaa zake zinapata bei na stoki zilizopo hapa',
  'errors.stored.store_record_unreadable':
    'Tovuti inashindwa kusoma rekodi yake moja ({list}, baada ya ID {before}), kwa hiyo imeachwa nje. Ifungue na uihifadhi huko, au muulize mwenyeji wa tovuti',
  'errors.stored.store_category_refused':
    'Tovuti imekataa kategoria "{name}"; bidhaa zake zinatumwa bila hiyo',
  'errors.stored.store_product_missing':
    '“{name}” haipo tena kwenye tovuti; itawekwa tena katika usawazishaji kamili ujao',
  'errors.stored.store_product_deleted':
    '“{name}” ilifutwa kwenye tovuti na inabaki hivyo. Ili kuiuza huko tena, iongeze kwenye tovuti',
  'errors.stored.store_product_simple':
    '“{name}” ina aina hapa lakini ni bidhaa ya kawaida kwenye tovuti; aina zake hazikutumwa',
  'errors.stored.store_variations_unlike':
    '“{name}” ipo hapa kwa {here} na kwenye tovuti kwa {there}. Vipe vilivyo sawa jina moja pande zote mbili, na uongeze vinavyokosekana hapa: hadi hapo, stoki ya aina zake haitumwi',
  'errors.stored.store_sizes_unclear':
    'Tovuti huuza “{name}” kwa saizi, na hapa bidhaa kadhaa zina jina hilo. Ipe kila moja jina lenye saizi yake, kama “{example}”: hadi hapo, hakuna upande unaozipokea kutoka kwa mwingine, na stoki yake haitumwi',
  'errors.stored.store_variation_unclear':
    '“{name}”: aina “{variant}” haikutumwa, kwa sababu tovuti huiuza kwa {attributes}. Ipe jina kama “{example}”',
  'errors.stored.store_product_counted_by_size':
    '“{name}” ilihesabiwa hapa kwa jumla ({quantity}). Aina zake zinaanza na idadi za tovuti; zikague.',
  'errors.stored.store_product_counted_whole':
    'Tovuti inahesabu “{name}” kwa jumla. Stoki yake haifuatiliwi hapa hadi uwashe ufuatiliaji na kuhesabu kila aina.',
  'errors.stored.store_variation_deleted':
    'Aina “{variant}” ya “{name}” ilifutwa kwenye tovuti na inabaki hivyo. Ili kuiuza huko tena, iongeze kwenye tovuti',
  'errors.stored.store_description_kept':
    'Maelezo ya “{name}” kwenye tovuti yana mpangilio au picha, kwa hiyo maandishi yaliyoandikwa hapa hayakuyabadilisha. Yabadilishe kwenye tovuti',
  'errors.stored.store_product_taxed_apart':
    '“{name}” inatozwa kodi ya {here}% hapa na {there}% kwenye tovuti. Sahihisha upande wenye kosa',
  'errors.stored.store_product_packs':
    '“{name}” inahesabiwa hapa kwa uzito au ujazo na inauzwa kwa pakiti kwenye tovuti. Oda hupunguza kilicho ndani ya pakiti kwenye stoki ya hapa; idadi ya pakiti huhesabiwa kwenye tovuti.',
  'errors.stored.store_product_taken': '“{name}” imeundwa kutoka kwenye tovuti',
  'errors.stored.store_product_unpriced': '“{name}” imeundwa kutoka kwenye tovuti; haiuzwi hadi iwe na bei',
  'errors.stored.store_product_conflict':
    '“{name}” imebadilishwa pande zote mbili ({fields}); inasubiri uamuzi',
  'errors.stored.store_built_anew':
    'Tovuti imejengwa upya tangu ilipounganishwa mwisho; bidhaa zake zinaoanishwa upya',
  'errors.purchasing.warehouse_required': 'Chagua ghala ambalo oda hii inapelekwa.',
  'errors.purchasing.unit_cost_cannot_negative': 'Gharama ya moja haiwezi kuwa hasi.',
  'errors.purchasing.amount_too_large': 'Hiyo ni zaidi ya inayoweza kurekodiwa. Angalia idadi na gharama.',
  'errors.purchasing.only_draft_purchase_orders_edited':
    'Oda ya ununuzi iliyo rasimu tu ndiyo inaweza kubadilishwa.',
  'errors.purchasing.po_status_order_cannot_approved':
    '{po_status, select, missing {Oda hii imefutwa, hivyo haiwezi kuidhinishwa.} approved {Oda hii tayari imeidhinishwa.} ordered {Oda hii tayari imeagizwa.} partially_received {Bidhaa za oda hii tayari zimefika.} received {Oda hii tayari imepokelewa.} other {Oda hii imeghairiwa, hivyo haiwezi kuidhinishwa.}}',
  'errors.purchasing.cannot_change_status_from_po_status':
    'Oda hii {po_status, select, draft {ni rasimu} approved {imeidhinishwa} ordered {imeagizwa} partially_received {imepokelewa kwa sehemu} received {imepokelewa} other {imeghairiwa}}, hivyo haiwezi kuwekwa kuwa {status, select, draft {rasimu} approved {imeidhinishwa} ordered {imeagizwa} partially_received {imepokelewa kwa sehemu} received {imepokelewa} other {imeghairiwa}}.',
  'errors.purchasing.use_goods_receiving_mark_items_received': 'Tumia “Pokea bidhaa” kurekodi kilichofika.',
  'errors.purchasing.order_from_different_supplier': 'Oda hiyo iliagizwa kwa msambazaji mwingine.',
  'errors.purchasing.enter_received_quantities': 'Weka idadi iliyofika.',
  'errors.purchasing.purchase_order_po_status_cannot_receive':
    'Oda hii {po_status, select, draft {bado ni rasimu} received {tayari imepokelewa yote} other {imeghairiwa}}, hivyo hakuna bidhaa zinazoweza kupokelewa.',
  'errors.purchasing.received_on_future': 'Tarehe ya kupokea haiwezi kuwa ya baadaye.',
  'errors.purchasing.cannot_receive_quantity_name_only':
    'Haiwezi kupokea {quantity} za {it_name}: zimebaki {remaining} tu. Weka ziada kwenye oda mpya.',
  'errors.purchasing.batch_number_required_name': 'Weka namba ya bechi ya {it_name}.',
  'errors.purchasing.expiry_date_required_name': 'Weka tarehe ya kuisha muda ya {it_name}.',
  'errors.purchasing.say_why_goods_going_back': 'Sema kwa nini bidhaa zinarudishwa.',
  'errors.purchasing.enter_what_going_back': 'Weka idadi zinazorudishwa.',
  'errors.purchasing.say_why_prices_change': 'Taja hati ya punguzo au ankara, au kwa nini bei inabadilika.',
  'errors.purchasing.enter_right_price': 'Weka bei sahihi ya angalau bidhaa moja.',
  'errors.purchasing.product_name_not_po_number': '{product_name} haipo kwenye {po_number}.',
  'errors.purchasing.only_returnable_product_name_arrived_po':
    'Ni {returnable} tu za {product_name} zinazoweza kurudishwa kwa {po_number}.',
  'errors.purchasing.choose_least_one_thing_order': 'Chagua angalau bidhaa moja ya kuagiza.',
  'errors.purchasing.choose_supplier_p_name_never_been': 'Chagua msambazaji wa {p_name}.',
  'errors.suppliers.supplier_name_required': 'Msambazaji anahitaji jina.',
  'errors.suppliers.supplier_still_owed_money_cannot_deleted':
    'Msambazaji huyu bado anadai pesa na hawezi kufutwa.',
  'errors.suppliers.refund_above_credit': 'Unamdai {name} {credit} tu.',
  'errors.suppliers.drawer_counted':
    'Droo iliyolipa imeshahesabiwa baadaye. Mwombe meneja au mhasibu abatilishe malipo.',
  'errors.suppliers.cancel_cheque_instead': 'Futa hundi badala yake, kwenye ukurasa wa Hundi.',
  'errors.suppliers.withholding_percentage_below_100':
    'Kiwango cha zuio lazima kiwe angalau 0% na chini ya 100%.',
  'errors.expenses.date_required': 'Chagua tarehe.',
  'errors.expenses.open_shift_pay_expense_from_cash': 'Fungua zamu ili kulipa matumizi kutoka droo ya pesa.',
  'errors.finance.asset_already_been_disposed': 'Mali hii tayari imeondolewa.',
  'errors.finance.asset_disposed_before_bought': 'Mali haiwezi kuondolewa kabla ya siku iliponunuliwa.',
  'errors.finance.asset_cost_something': 'Weka gharama ya mali.',
  'errors.finance.choose_month': 'Chagua mwezi.',
  'errors.finance.enter_how_much_went_bank': 'Weka kiasi kilichopelekwa benki.',
  'errors.finance.money_go_from_one_account_another': 'Pesa lazima zitoke akaunti moja kwenda nyingine.',
  'errors.finance.name_asset': 'Ipe mali jina.',
  'errors.finance.say_how_many_months_will_last': 'Sema itadumu miezi mingapi.',
  'errors.finance.some_those_lines_not_account': 'Baadhi ya mistari hiyo si ya akaunti hii.',
  'errors.finance.some_those_lines_were_reconciled_already': 'Baadhi ya mistari hiyo ilishalinganishwa.',
  'errors.finance.ticked_lines_come_cleared_which':
    'Mistari yenye tiki ni {cleared}, tofauti ya {difference} na taarifa.',
  'errors.finance.what_worth_end_less_than_cost': 'Thamani yake mwishoni lazima iwe chini ya gharama yake.',
  'errors.requisitions.only_submitted_requisition_decided':
    'Ombi lililowasilishwa tu ndilo linaweza kuamuliwa.',
  'errors.requisitions.requisition_approved_somebody_other_than':
    'Ombi huidhinishwa na mtu mwingine, si aliyeliunda.',
  'errors.expenses.amount_too_large': 'Kiasi hicho ni kikubwa mno. Angalia idadi na bei.',
  'errors.expenses.c_name_been_used_so_archive':
    '{c_name} limeshatumika, hivyo linaweza kuwekwa kando lakini si kufutwa.',
  'errors.expenses.lines_add_up_linetotal_which_not':
    'Mistari inajumlisha {lineTotal}, ambayo si kiasi cha {amount}.',
  'errors.expenses.there_already_category_called_input_name': 'Tayari kuna kundi linaloitwa {input_name}.',
  'errors.finance.budget_cannot_negative': 'Bajeti haiwezi kuwa hasi.',
  'errors.finance.budget_month_like_2026_09': 'Bajeti ni ya mwezi, kama 2026-09.',
  'errors.requisitions.before_status_requisition_cannot':
    'Ombi hili {before_status, select, draft {ni rasimu} submitted {linasubiri idhini} approved {limeidhinishwa} spent {limetumika} rejected {limekataliwa} other {limeondolewa}}, hivyo haliwezi {to, select, submitted {kutumwa kwa idhini} other {kuondolewa}}.',
  'errors.requisitions.before_status_requisition_cannot_spent':
    'Ombi hili {before_status, select, draft {ni rasimu} submitted {linasubiri idhini} approved {limeidhinishwa} spent {limetumika} rejected {limekataliwa} other {limeondolewa}}, hivyo haliwezi kutumika.',
  'errors.requisitions.before_status_requisition_no_longer':
    'Ombi hili {before_status, select, draft {ni rasimu} submitted {linasubiri idhini} approved {limeidhinishwa} spent {limetumika} rejected {limekataliwa} other {limeondolewa}}, hivyo haliwezi kubadilishwa tena.',
  'errors.requisitions.each_line_needs_quantity_greater_than': 'Kila mstari unahitaji idadi zaidi ya sifuri.',
  'errors.requisitions.line_cannot_negative_amount': 'Mstari hauwezi kuwa na kiasi hasi.',
  'errors.requisitions.only_approved_requisition_spent_against':
    'Ombi lililoidhinishwa tu ndilo linaweza kutumika.',
  'errors.requisitions.only_person_who_raised_requisition': 'Aliyeunda ombi tu ndiye anaweza kuliondoa.',
  'errors.requisitions.only_person_who_raised_requisition_change':
    'Aliyeunda ombi tu ndiye anaweza kulibadilisha.',
  'errors.requisitions.only_person_who_raised_requisition_send': 'Aliyeunda ombi tu ndiye anaweza kulituma.',
  'errors.requisitions.requisition_more_than_nothing': 'Jumla ya ombi lazima iwe zaidi ya sifuri.',
  'errors.requisitions.requisition_needs_least_one_thing_being': 'Ongeza angalau kitu kimoja kwenye ombi.',
  'errors.requisitions.say_what_money': 'Sema pesa ni za nini.',
  'errors.cheques.amount_required': 'Weka kiasi cha hundi.',
  'errors.cheques.approver_not_allowed': 'Mtu huyo hawezi kuidhinisha kubatilisha hundi.',
  'errors.cheques.bad_account': 'Akaunti {code} haiwezi kutumika hapa. Chagua nyingine.',
  'errors.cheques.bad_direction': 'Hundi ni ya kupokelewa au ya kutolewa.',
  'errors.cheques.bank_missing': 'Akaunti hiyo ya benki haikupatikana.',
  'errors.cheques.bank_name_required': 'Ipe akaunti ya benki jina.',
  'errors.cheques.bank_required': 'Chagua akaunti ya benki ambayo hundi inatoka.',
  'errors.cheques.cannot_bounce': 'Hundi inayosubiri kulipwa tu ndiyo inaweza kukataliwa.',
  'errors.cheques.cannot_clear': 'Hundi inayosubiri tu ndiyo inaweza kuwekwa kuwa imelipwa.',
  'errors.cheques.cannot_deposit':
    'Hundi iliyopokelewa na ambayo bado inasubiri tu ndiyo inaweza kuwekwa benki.',
  'errors.cheques.cannot_void': 'Hundi inayosubiri au iliyowekwa benki tu ndiyo inaweza kubatilishwa.',
  'errors.cheques.customer_required': 'Chagua mteja ambaye hundi hii inalipa deni lake.',
  'errors.cheques.deposit_first': 'Hundi iliyowekwa benki tu ndiyo inaweza kuwekwa kuwa imelipwa.',
  'errors.cheques.due_before_date': 'Tarehe ya kulipwa haiwezi kuwa kabla ya tarehe kwenye hundi.',
  'errors.cheques.missing': 'Hundi hiyo haikupatikana.',
  'errors.cheques.more_than_owed': 'Hiyo ni zaidi ya anachodaiwa {name}.',
  'errors.cheques.needs_approval': 'Kubatilisha hundi kunahitaji idhini ya meneja.',
  'errors.cheques.not_due': 'Hundi hii haiwezi kupelekwa benki kabla ya {date}.',
  'errors.cheques.number_required': 'Weka namba ya hundi.',
  'errors.cheques.number_used': 'Hundi {number} tayari iliandikwa kwa akaunti hii ya benki.',
  'errors.cheques.party_required': 'Sema hundi inatoka au inaenda kwa nani.',
  'errors.cheques.reason_required': 'Toa sababu.',
  'errors.cheques.supplier_required': 'Chagua msambazaji anayelipwa na hundi hii.',
  'errors.cloud_backup.no_copy_opened':
    'Hakuna nakala iliyofunguka kwa hiyo. Zilifungwa kwenye: {devices}. Kila kifaa huonyesha ufunguo wake wa kurejesha kwenye Mipangilio › Nakala za akiba.',
  'errors.join.inactive_person': 'Mtu huyo amezimwa kwenye {business}. Muulize mmiliki au msimamizi mkuu.',
  'errors.join.not_allowed':
    'Mmiliki au msimamizi mkuu wa {business} tu ndiye anaweza kuongeza kompyuta. Muombe mmoja wao aingie hapa badala yako.',
  'errors.join.sent_body': '{device} imejiunga na biashara, imeingizwa na {person}.',
  'errors.join.sent_title': 'Vitabu vimetumwa kwa kompyuta mpya',
  'errors.sync.entry_missing': 'Badiliko hilo halisubiri tena kutumwa.',
  'errors.sync.request_unavailable':
    'Kifaa hiki hakijaunganishwa na Zorvaline, hivyo hakiwezi kuomba kaunta zisawazishe.',
  'errors.web.already_set_up': 'Biashara hii tayari imeandaliwa hapa.',
  'errors.web.backup_key_needed': 'Weka maneno ya siri ya nakala au ufunguo wa kurejesha.',
  'errors.cloud_backup.none_online': 'Bado hakuna nakala za mtandaoni za biashara hii.',
  'errors.join.unknown_person':
    'Kaunta hii bado haimjui mtu huyo. Fungua Mipangilio › Usawazishaji kwenye kaunta alikoongezwa na uchague Sawazisha sasa, kisha jaribu tena.',
  'errors.cloud_backup.recovery_key_rules': 'Ufunguo wa kurejesha una herufi au tarakimu 8 hadi 10.',
  'errors.web.unexpected': 'Biashara imeshindwa kufikiwa. Jaribu tena.',
  'errors.api_keys.needs_cloud':
    'Funguo za API ziko kwenye wingu. Unganisha kaunta hii na intaneti na uingie kwenye Zorvaline kwanza.',
  'errors.api_keys.refused': 'Seva imekataa ombi: {reason}',
  'errors.cloud_backup.copy_did_not_arrive_whole_try': 'Nakala haikufika nzima. Jaribu tena.',
  'errors.cloud_backup.copy_locked_another_computer_enter':
    'Nakala hii ilifungwa kwenye kompyuta nyingine. Weka ufunguo wa kurejesha wa kompyuta hiyo.',
  'errors.cloud_backup.copy_locked_business_passphrase_enter':
    'Nakala hii imefungwa kwa maneno ya siri ya biashara. Yaweke ili kuendelea.',
  'errors.cloud_backup.file_not_zorvaline_cloud_backup': 'Faili hii si nakala ya mtandaoni ya Zorvaline.',
  'errors.cloud_backup.there_nowhere_online_keep_backups':
    'Bado hakuna mahali mtandaoni pa kuweka nakala. Ingia kwenye Zorvaline kwanza.',
  'errors.join.bad_key': 'Kiungo hicho kati ya kaunta hakitumiki tena. Jiunge tena.',
  'errors.notices.acknowledge_first': 'Chagua “Nimeelewa” ili kufunga tangazo hili.',
  'errors.platform.only_owner_open_copy_passphrase_recovery':
    'Mmiliki tu ndiye anaweza kufungua nakala kwa maneno yake ya siri au ufunguo wa kurejesha.',
  'errors.platform.use_https_address_http_only_server':
    'Tumia anwani ya https. http hufanya kazi kwa seva iliyo kwenye kompyuta hii tu.',
  'errors.lan.already_saved':
    'Kaunta kuu ilikuwa imeshahifadhi hili kabla muunganisho haujakatika. Likague kabla ya kurudia.',
  'errors.lan.cannot_listen': 'Kaunta hii imeshindwa kufunguliwa kwa nyingine: {reason}',
  'errors.lan.clocks_differ':
    'Saa za kaunta hii na {name} zinatofautiana sana. Weka tarehe, saa na ukanda wa saa sahihi kwenye zote mbili.',
  'errors.lan.is_server': 'Kaunta hii ni kaunta kuu ya nyingine. Zitenganishe kwanza.',
  'errors.lan.last_was_saved':
    'Ingizo la awali la aina hii kutoka kaunta hii lilihifadhiwa muda mfupi kabla ya muunganisho kukatika. Likague, kisha hifadhi tena ikiwa hili ni lingine.',
  'errors.lan.not_a_till': 'Hakuna kaunta ya Zorvaline kwenye anwani hiyo.',
  'errors.lan.not_server': 'Kaunta hii si kaunta kuu.',
  'errors.lan.pairing_closed':
    'Kaunta kuu haisubiri kaunta mpya. Chagua “Ongeza kaunta” kwanza kwenye kaunta kuu.',
  'errors.lan.port_in_use': 'Mlango (port) {port} unatumika na programu nyingine kwenye kompyuta hii.',
  'errors.lan.printer_till_offline': '{name}, yenye printa, haifikiki.',
  'errors.lan.refused': 'Kaunta kuu imekataa ombi.',
  'errors.lan.till_offline': '{name} haifikiki.',
  'errors.lan.too_large': 'Hii ni kubwa mno kutumwa kwa kaunta kuu. Iongeze huko badala yake.',
  'errors.lan.too_large_here':
    'Hii ni kubwa mno kuletwa kwenye kaunta iliyounganishwa. Ifanye kwenye kaunta kuu badala yake.',
  'errors.lan.too_many_attempts':
    'Misimbo mingi si sahihi. Jaribu tena baada ya {minutes, plural, one {dakika #} other {dakika #}}.',
  'errors.lan.unanswered':
    '{name} haikujibu. Rudia hili hapa itakapopatikana tena: huhifadhiwa mara moja tu.',
  'errors.lan.unlinked': '{name} haiijui tena kaunta hii. Iunganishe tena.',
  'errors.lan.unreachable': '{name} haifikiki. Hakikisha imewashwa na iko kwenye mtandao uleule.',
  'errors.lan.unreachable_address': 'Hakuna kaunta inayojibu kwenye {address}.',
  'errors.lan.unreadable': 'Jibu la kaunta kuu limeshindwa kusomwa.',
  'errors.lan.unsynced':
    '{count, plural, one {Badiliko # kwenye kaunta hii bado halijasawazishwa. Sawazisha kwanza, la sivyo litaachwa.} other {Mabadiliko # kwenye kaunta hii bado hayajasawazishwa. Sawazisha kwanza, la sivyo yataachwa.}}',
  'errors.lan.version_mismatch':
    'Kaunta zina matoleo tofauti: {mine} hapa, {main} kwenye kaunta kuu. Sasisha zote mbili.',
  'errors.lan.wrong_code': 'Msimbo huo si sahihi. Majaribio yaliyobaki: {left}.',
  'errors.lan.wrong_code_closed':
    'Msimbo huo si sahihi, na majaribio yameisha. Tengeneza msimbo mpya kwenye kaunta kuu.',
  'errors.lan.wrong_hub': 'Kaunta inayojibu kwenye anwani hiyo si ile ambayo hii imeunganishwa nayo.',
  'errors.insights.report_not_available_you': 'Ripoti hiyo haipatikani kwako.',
  'errors.modules.kitchen_ticket_no_longer_exists': 'Tiketi hiyo ya jikoni haipo tena.',
  'errors.modules.set_address_your_ordering_page_under':
    'Weka kwanza anwani ya ukurasa wako wa kuagiza kwenye Mipangilio › Kuagiza mezani.',
  'errors.qr_orders.order_already_been_row_status':
    'Oda hii tayari {row_status, select, accepted {imekubaliwa} other {imekataliwa}}.',
  'errors.qr_orders.choose_variant': '{name} ina aina kadhaa. Sema mgeni anapata ipi.',
  'errors.qr_orders.how_much': '{name} hupimwa. Sema mgeni anapata kiasi gani.',
  'errors.qr_orders.whose_guests':
    'Wageni wa {table} wamehamia bili nyingine. Sema kama wao ndio walioagiza, au ni wageni wapya.',
  'errors.qr_orders.guests_paid':
    'Wageni wa {table} wamelipa tangu oda hii ifike. Sema kama ni yao, au ni ya walioketi hapo sasa.',
  'errors.qr_orders.say_why_being_turned_away': 'Sema kwa nini inakataliwa.',
  'errors.restaurant.bills_would_not_add_up_order':
    'Bili hazingelingana na oda, hivyo hakuna kilichogawanywa.',
  'errors.restaurant.cancelling_item_already_sent_kitchen':
    'Kughairi kitu kilichokwisha kutengenezwa au kutumwa jikoni kunahitaji msimamizi.',
  'errors.restaurant.choose_orders_merge': 'Chagua oda za kuunganisha.',
  'errors.restaurant.choose_two_different_orders': 'Chagua oda mbili tofauti.',
  'errors.restaurant.close_open_order_before_removing_table': 'Funga oda iliyo wazi kabla ya kuondoa meza.',
  'errors.restaurant.gone_kitchen_cancel_order_again_new':
    'Imeshaenda jikoni. Ighairi na uiagize tena kama mpya.',
  'errors.restaurant.menu_item_not_available': '“{name}” haipatikani tena.',
  'errors.restaurant.no_items_add': 'Hakuna vitu vya kuongeza.',
  'errors.restaurant.not_allowed_merge': 'Huruhusiwi kuunganisha oda.',
  'errors.restaurant.not_allowed_move': 'Huruhusiwi kuhamisha oda kwenda meza nyingine.',
  'errors.restaurant.not_allowed_split': 'Huruhusiwi kugawa oda.',
  'errors.restaurant.not_your_station': 'Hicho si kituo chako.',
  'errors.restaurant.order_already_closed': 'Oda hii tayari imefungwa.',
  'errors.restaurant.order_already_table': 'Oda tayari iko kwenye meza hiyo.',
  'errors.restaurant.order_closed': 'Oda hii imefungwa.',
  'errors.restaurant.order_no_already_been_merged_into': 'Oda {order_no} tayari imeunganishwa na nyingine.',
  'errors.restaurant.order_no_already_been_paid': 'Oda {order_no} tayari imelipwa.',
  'errors.restaurant.order_no_cancelled': 'Oda {order_no} ilighairiwa.',
  'errors.restaurant.order_no_items': 'Oda hii haina vitu.',
  'errors.restaurant.quantity_must_positive': 'Idadi lazima iwe zaidi ya sifuri.',
  'errors.restaurant.queue_is_fifo': 'Kituo hiki huchukua tiketi kwa mpangilio. Anza na ya zamani zaidi.',
  'errors.restaurant.reduce_quantity_cancelling_item_after':
    'Imeshaenda jikoni. Ipunguze kwa kughairi kitu hicho na kukiongeza tena.',
  'errors.restaurant.section_name_required': 'Sehemu inahitaji jina.',
  'errors.restaurant.table_name_required': 'Meza inahitaji jina.',
  'errors.restaurant.table_service_off_merge': 'Huduma ya meza imezimwa, hivyo oda haziwezi kuunganishwa.',
  'errors.restaurant.table_service_off_move': 'Huduma ya meza imezimwa, hivyo oda haziwezi kuhamishwa.',
  'errors.restaurant.table_service_off_split': 'Huduma ya meza imezimwa, hivyo oda haziwezi kugawanywa.',
  'errors.restaurant.target_name_already_order_merge_into':
    '{target_name} tayari ina oda. Unganisha nayo badala yake.',
  'errors.restaurant.there_no_new_items_send': 'Hakuna vitu vipya vya kutuma.',
  'errors.stations.last_one': 'Hiki ni kituo cha mwisho kinachotumika, hivyo kinabaki kimewashwa.',
  'errors.stations.missing': 'Kituo hicho hakikupatikana.',
  'errors.stations.name_required': 'Kituo kinahitaji jina.',
  'errors.waiters.already_picked_up': 'Hii tayari imechukuliwa.',
  'errors.waiters.bad_code': 'Msimbo wa mhudumu una herufi, tarakimu au vistari 1 hadi 12.',
  'errors.waiters.bad_status': 'Chagua moja ya hali.',
  'errors.waiters.cannot_nudge': 'Huruhusiwi kumwita mhudumu.',
  'errors.waiters.claim_off': 'Wahudumu hawachukui meza wenyewe hapa.',
  'errors.waiters.code_taken': 'Mhudumu mwingine ana msimbo huo.',
  'errors.waiters.not_a_waiter': 'Hujaandaliwa kama mhudumu.',
  'errors.waiters.not_employed': 'Mhudumu huyu hafanyi kazi hapa kwa sasa.',
  'errors.waiters.not_found': 'Mhudumu huyo hakupatikana.',
  'errors.waiters.not_your_table': 'Hiyo si meza yako.',
  'errors.waiters.nudge_not_ready': 'Hii bado haiko tayari.',
  'errors.waiters.nudge_off': 'Kuita wahudumu kumezimwa.',
  'errors.waiters.nudge_too_soon':
    'Mhudumu ameitwa sasa hivi. Jaribu tena baada ya {seconds, plural, one {sekunde #} other {sekunde #}}.',
  'errors.waiters.person_missing': 'Mtu huyo hakupatikana.',
  'errors.waiters.person_required': 'Chagua mtu, au weka mpya.',
  'errors.waiters.pin_required': 'Mhudumu mpya anahitaji PIN au nenosiri.',
  'errors.waiters.same_waiter': 'Chagua mhudumu mwingine.',
  'errors.waiters.section_missing': 'Sehemu hiyo haikupatikana.',
  'errors.waiters.shift_ends_before': 'Saa za kazi lazima ziishe baada ya kuanza.',
  'errors.waiters.shift_missing': 'Saa hizo za kazi hazikupatikana.',
  'errors.waiters.shift_overlaps': 'Saa hizi za kazi zinagongana na nyingine za mhudumu huyu.',
  'errors.waiters.shift_times': 'Chagua saa za kazi zinaanza na kuisha lini.',
  'errors.waiters.shift_too_long': 'Saa za kazi zisizidi 24.',
  'errors.waiters.table_taken': 'Mhudumu mwingine ana meza hiyo.',
  'errors.pharmacy.order_already_paid': 'Cheti cha daktari {ref} tayari kimelipwa.',
  'errors.pharmacy.order_cancelled': 'Cheti cha daktari {ref} kilighairiwa.',
  'errors.pharmacy.restricted_needs_prescription':
    '{name} ni dawa ya kudhibitiwa: iandike kama cheti cha daktari kwenye kaunta ya dawa, kisha ilipishe hapa.',
  'errors.gym.pending_exists': '{ref} tayari inasubiri kulipishwa kwenye kaunta. Ilipishe, au ighairi kwanza',
  'errors.gym.membership_already_paid': '{ref} tayari imelipwa',
  'errors.gym.membership_cancelled': '{ref} ilighairiwa',
  'errors.gym.renew_first':
    '{ref} haisubiri malipo. Ihuishe kwanza kwenye ukurasa wa Gym, kisha lipisha malipo hayo mapya',
  'errors.appointments.not_chargeable': '{ref} haikufanyika, hivyo hakuna cha kulipisha',
  'errors.laundry.service_needs_step': 'Chagua angalau hatua moja ambayo huduma hii hupitia.',
  'errors.laundry.pickup_address_required': 'Weka anwani ya kuchukua nguo.',
  'errors.laundry.delivery_address_required': 'Weka anwani ya kupeleka nguo.',
  'errors.laundry.items_locked': 'Kazi imeanza kwenye nguo hizi, hivyo haziwezi kubadilishwa tena.',
  'errors.laundry.total_below_deposit':
    'Jumla mpya ni chini ya malipo ya awali yaliyokwisha kulipwa. Ghairi tiketi na urejeshe pesa badala yake.',
  'errors.laundry.only_one_step_back': 'Tiketi inaweza kurudi hatua moja tu kwa wakati.',
  'errors.laundry.rider_required': 'Sema nani anaipeleka.',
  'errors.laundry.refund_needs_shift': 'Fungua zamu ili kurudisha malipo ya awali kwa taslimu.',
  'errors.laundry.not_collected_yet': 'Nguo bado hazijachukuliwa kwa mteja.',
  'errors.appointments.not_a_service': 'Hiyo si huduma inayoweza kupangiwa miadi',
  'errors.appointments.bad_price': 'Bei haiwezi kuwa hasi',
  'errors.appointments.already_charged': 'Miadi hii tayari imelipishwa',
  'errors.appointments.charged_void_sale_first':
    'Miadi hii imelipishwa. Batilisha au rejesha pesa za mauzo yake kwanza',
  'errors.gym.nothing_to_renew': 'Hakuna uanachama wa kuhuisha. Chagua mpango badala yake',
  'errors.pharmacy.order_not_found': 'Oda hiyo ya dawa haikupatikana.',
  'errors.appointments.appointment_lasts_between_five_minutes':
    'Miadi hudumu kati ya dakika tano na saa kumi na mbili.',
  'errors.appointments.booking_cancelled': 'Miadi hii imeghairiwa.',
  'errors.appointments.booking_status_cannot_become_status':
    'Miadi ambayo {a_status, select, booked {imepangwa} arrived {mteja amefika} done {imekamilika} no_show {mteja hakufika} other {imeghairiwa}} haiwezi kuwekwa kuwa {status, select, booked {imepangwa} arrived {mteja amefika} done {imekamilika} no_show {mteja hakufika} other {imeghairiwa}}.',
  'errors.appointments.choose_when_starts': 'Chagua inaanza lini.',
  'errors.appointments.only_booking_not_started_moved': 'Miadi ambayo haijaanza tu ndiyo inaweza kuhamishwa.',
  'errors.appointments.time_taken_customer_name_booked':
    'Wakati huo umechukuliwa: {customer_name} amepangiwa wakati huo ({appointment_no}).',
  'errors.appointments.what_appointment': 'Sema miadi ni ya nini.',
  'errors.appointments.who_appointment': 'Sema miadi ni ya nani.',
  'errors.gym.bad_duration': 'Mpango hudumu siku 1 hadi 3,660.',
  'errors.gym.bad_price': 'Bei haiwezi kuwa hasi.',
  'errors.gym.bad_status': 'Chagua amepangwa, alihudhuria, hakufika au imeghairiwa.',
  'errors.gym.bad_time': 'Chagua darasa linaanza lini.',
  'errors.gym.booking_missing': 'Nafasi hiyo haikupatikana.',
  'errors.gym.cannot_freeze': 'Uanachama unaoendelea tu ndio unaweza kusimamishwa.',
  'errors.gym.capacity_below_booked':
    '{booked, plural, one {Mtu # tayari amepangwa, hivyo darasa haliwezi kuwa dogo kuliko hapo.} other {Watu # tayari wamepangwa, hivyo darasa haliwezi kuwa dogo kuliko hapo.}}',
  'errors.gym.class_cancelled': 'Darasa hili limeghairiwa.',
  'errors.gym.class_full': 'Darasa hili limejaa.',
  'errors.gym.class_missing': 'Darasa hilo halikupatikana.',
  'errors.gym.class_name_required': 'Lipe darasa jina.',
  'errors.gym.membership_missing': 'Uanachama huo haukupatikana.',
  'errors.gym.no_membership_on_day': 'Hana uanachama unaotumika siku ya darasa.',
  'errors.gym.not_frozen': 'Uanachama huu haujasimamishwa.',
  'errors.gym.plan_missing': 'Mpango huo haukupatikana.',
  'errors.gym.plan_name_required': 'Upe mpango jina.',
  'errors.gym.plan_retired': 'Mpango huu hauuzwi tena.',
  'errors.gym.reason_required': 'Toa sababu.',
  'errors.laundry.add_least_one_garment': 'Ongeza angalau nguo moja.',
  'errors.laundry.collected_tickets_cannot_change_status': 'Tiketi iliyochukuliwa haiwezi kubadilisha hali.',
  'errors.laundry.garment_name_required': 'Nguo inahitaji jina.',
  'errors.laundry.laundry_tickets_need_named_customer_so':
    'Tiketi ya dobi inahitaji mteja mwenye jina, ili nguo ziweze kurudishwa.',
  'errors.laundry.price_cannot_negative': 'Bei haiwezi kuwa hasi.',
  'errors.laundry.service_name_required': 'Huduma inahitaji jina.',
  'errors.laundry.step_not_on_route': 'Tiketi hii haipitii hatua hiyo.',
  'errors.laundry.ticket_already_collected': 'Tiketi hii tayari imechukuliwa.',
  'errors.laundry.ticket_cancelled': 'Tiketi hii imeghairiwa.',
  'errors.laundry.ticket_closed': 'Tiketi hii imefungwa.',
  'errors.laundry.use_collect_action_complete_payment': 'Ikabidhi kwenye kaunta, ambapo malipo hukamilishwa.',
  'errors.pharmacy.add_least_one_item_dispense': 'Ongeza angalau dawa moja ya kutoa.',
  'errors.pharmacy.not_enough_unexpired_stock_short_name':
    'Stoki ya {short_name} ambayo haijaisha muda haitoshi: pungufu {shortfall}.',
  'errors.pharmacy.prescriber_prescription_number_required':
    'Daktari na namba ya cheti cha daktari vinahitajika kwa {restricted}.',
  'errors.repair.collected_jobs_cannot_change_status': 'Kazi iliyochukuliwa haiwezi kubadilisha hali.',
  'errors.repair.customer_complaint_required': 'Sema mteja analalamikia nini.',
  'errors.repair.device_item_type_required': 'Sema kifaa ni nini.',
  'errors.repair.job_already_collected': 'Kazi hii tayari imechukuliwa.',
  'errors.repair.job_cancelled': 'Kazi hii imeghairiwa.',
  'errors.repair.job_closed': 'Kazi hii imefungwa.',
  'errors.repair.nothing_bill_job': 'Hakuna cha kulipisha kwenye kazi hii.',
  'errors.repair.part_name_required': 'Spea inahitaji jina.',
  'errors.repair.repair_jobs_need_named_customer': 'Kazi ya ukarabati inahitaji mteja mwenye jina.',
  'errors.crm.activity_missing': 'Shughuli hiyo haikupatikana.',
  'errors.crm.bad_kind': 'Chagua ni shughuli ya aina gani.',
  'errors.crm.bad_stage': 'Chagua moja ya hatua.',
  'errors.crm.campaign_already_sent': 'Kampeni hii tayari imetumwa.',
  'errors.crm.campaign_body_required': 'Andika ujumbe wa kampeni.',
  'errors.crm.campaign_missing': 'Kampeni hiyo haikupatikana.',
  'errors.crm.campaign_name_required': 'Ipe kampeni jina.',
  'errors.crm.customer_required': 'Chagua mteja, au mpe mpya jina.',
  'errors.crm.lead_missing': 'Mteja mtarajiwa huyo hakupatikana.',
  'errors.crm.lead_not_theirs': 'Rekodi hiyo ni ya mteja mwingine.',
  'errors.crm.lost_reason_required': 'Sema kwa nini amepotea.',
  'errors.crm.segment_missing': 'Kundi hilo halikupatikana.',
  'errors.crm.segment_name_required': 'Lipe kundi jina.',
  'errors.crm.summary_required': 'Sema kwa maneno machache kilichotokea.',
  'errors.crm.title_required': 'Andika anachotaka mteja mtarajiwa.',
  'errors.projects.bad_link': 'Rekodi ya aina hiyo haiwezi kuunganishwa na mradi.',
  'errors.projects.bad_minutes': 'Weka muda kati ya dakika moja na siku moja.',
  'errors.projects.bad_status': 'Chagua moja ya hali za mradi.',
  'errors.projects.bad_task_status': 'Chagua moja ya hali za kazi.',
  'errors.projects.due_before_start': 'Mradi hauwezi kuisha kabla ya kuanza.',
  'errors.projects.link_missing': 'Rekodi ya kuunganisha haikupatikana.',
  'errors.projects.milestone_missing': 'Hatua hiyo muhimu haikupatikana.',
  'errors.projects.milestone_name_required': 'Ipe hatua muhimu jina.',
  'errors.projects.missing': 'Mradi huo haukupatikana.',
  'errors.projects.name_required': 'Upe mradi jina.',
  'errors.projects.not_your_hours': 'Unaweza kurekodi saa zako tu.',
  'errors.projects.task_missing': 'Kazi hiyo haikupatikana.',
  'errors.projects.task_title_required': 'Ipe kazi jina.',
  'errors.projects.time_missing': 'Rekodi hiyo ya muda haikupatikana.',
  'errors.atelier.already_stage': 'Kila nguo tayari iko kwenye hatua hiyo.',
  'errors.atelier.amount_too_large': 'Jumla ya oda ni kubwa mno. Angalia bei zake.',
  'errors.atelier.bespoke_order_needs_named_client_measure':
    'Oda ya kupimiwa inahitaji mteja mwenye jina wa kupima.',
  'errors.atelier.choose_when_fitting': 'Chagua lini nguo itajaribiwa.',
  'errors.atelier.choose_when_order_due': 'Chagua oda itakuwa tayari lini.',
  'errors.atelier.client_already_group': 'Mteja huyo tayari ana oda kwenye kundi hili.',
  'errors.atelier.describe_fabric_client_brought_garment':
    'Eleza kitambaa ambacho mteja alileta kwa {garment_type}.',
  'errors.atelier.each_garment_line_needs_least_one': 'Kila mstari wa nguo unahitaji angalau kipande kimoja.',
  'errors.atelier.enter_amount': 'Weka kiasi.',
  'errors.atelier.enter_how_much': 'Weka kiasi gani.',
  'errors.atelier.every_garment_ready_before_order_handed':
    'Kila nguo lazima iwe tayari kabla oda haijakabidhiwa.',
  'errors.atelier.fitting_already_been_recorded': 'Jaribio hili tayari limerekodiwa.',
  'errors.atelier.garment_delivered_handing_over_where':
    'Nguo hukabidhiwa kwa kukabidhi oda, ambapo salio hupokelewa.',
  'errors.atelier.group_closed': 'Kundi hili limefungwa.',
  'errors.atelier.how_much_fabric_does_garment_take': 'Sema nguo inachukua kitambaa kiasi gani.',
  'errors.atelier.fabric_is_settled': 'Vazi hili tayari lina kitambaa chake.',
  'errors.atelier.more_than_balance_due_still_owed': 'Hiyo ni zaidi ya {balance_due} inayodaiwa.',
  'errors.atelier.name_group': 'Lipe kundi jina.',
  'errors.atelier.not_phone_number_message_reach': 'Hiyo si namba ya simu ambayo ujumbe unaweza kuifikia.',
  'errors.atelier.nothing_matches_scan_code': 'Hakuna kinacholingana na “{scan_code}”.',
  'errors.atelier.only_issued_p_name_went_order': 'Ni {issued} tu za {p_name} zilizoenda kwenye oda hii.',
  'errors.atelier.open_your_shift_before_paying_money': 'Fungua zamu yako kabla ya kurudisha pesa.',
  'errors.atelier.open_your_shift_before_taking_money': 'Fungua zamu yako kabla ya kupokea pesa.',
  'errors.atelier.order_no_been_delivered': 'Oda {order_no} imekabidhiwa.',
  'errors.atelier.printed_twice':
    'Oda mbili zilichapishwa na {scan_code} wakati kompyuta hazikuwa zimeunganishwa. Chagua iliyo sahihi.',
  'errors.atelier.price_cannot_negative': 'Bei haiwezi kuwa hasi.',
  'errors.atelier.say_what_each_garment': 'Sema kila nguo ni nini.',
  'errors.atelier.say_why_order_cancelled': 'Sema kwa nini oda inaghairiwa.',
  'errors.atelier.no_stage_after_this': 'Hakuna hatua baada ya hii.',
  'errors.atelier.stage_in_use':
    'Nguo zilizo kwenye hatua ya “{stage}”: {count}. Zihamishe kabla ya kuondoa hatua hii.',
  'errors.atelier.there_no_stage_stage': 'Hakuna hatua ya {to_stage}.',
  'errors.atelier.user_not_allowed_approve': 'Mtu huyo haruhusiwi kuidhinisha hili.',
  'errors.atelier.what_needs_managers_approval':
    '{action, select, handing_over_a_garment_with_money_owed {Kukabidhi nguo yenye deni kunahitaji idhini ya meneja.} leaving_a_balance_on_the_account {Kuacha salio kwenye akaunti kunahitaji idhini ya meneja.} cancelling_an_order {Kughairi oda kunahitaji idhini ya meneja.} other {{what}: inahitaji idhini ya meneja.}}',
  'errors.atelier.whose_garment': 'Sema nguo ni ya nani.',
  'errors.atelier_clients.check_outside_outside_usual_range_value':
    'Angalia {outside}: nje ya kiwango cha kawaida ({value}).',
  'errors.atelier_clients.choose_picture': 'Chagua picha.',
  'errors.atelier_clients.compare_measurements_same_person':
    'Vipimo vya mtu mmoja tu ndivyo vinaweza kulinganishwa.',
  'errors.atelier_clients.enter_least_one_measurement': 'Weka angalau kipimo kimoja.',
  'errors.atelier_clients.every_measurement_needs_name': 'Kila kipimo kinahitaji jina.',
  'errors.atelier_clients.f_label_lowest_sensible_value_above':
    '{f_label}: thamani ya chini iko juu ya thamani ya juu.',
  'errors.atelier_clients.measurements_belong_named_client': 'Vipimo ni vya mteja mwenye jina.',
  'errors.atelier_clients.name_template': 'Kipe kiolezo jina.',
  'errors.atelier_clients.say_whose_measurements_these_example_self':
    'Sema vipimo hivi ni vya nani, kwa mfano “Mwenyewe” au “Binti”.',
  'errors.atelier_clients.template_needs_least_one_measurement': 'Kiolezo kinahitaji angalau kipimo kimoja.',
  'errors.atelier_clients.two_measurements_one_template_same_name':
    'Vipimo viwili vya kiolezo kimoja haviwezi kuwa na jina moja.',
  'errors.fashion.task_belongs_someone_else': 'Kazi hiyo ni ya mtu mwingine.',
  'errors.fashion_reminders.message_needs_some_words': 'Ujumbe unahitaji maneno.',
  'errors.fashion_reminders.write_message': 'Andika ujumbe.',
  'errors.materials.choose_what_kind_material': 'Chagua ni malighafi ya aina gani.',
  'errors.materials.how_long_roll': 'Weka urefu wa roli.',
  'errors.materials.material_not_kept_roll': 'Malighafi hii haiwekwi kwa roli.',
  'errors.materials.not_enough_p_name_rolls_available': '{p_name} kwenye roli haitoshi: imebaki {picked}.',
  'errors.materials.there_already_roll_roll_no': 'Tayari kuna roli {roll_no}.',
  'errors.equipment.choose_what_kind_equipment': 'Chagua ni kifaa cha aina gani.',
  'errors.equipment.bought_on_account': 'Kilinunuliwa kwa mkopo, hivyo msambazaji hawezi kubadilishwa.',
  'errors.equipment.how_many_litres': 'Weka lita ngapi.',
  'errors.equipment.meter_already_reads_run_hours': 'Mita tayari inasoma {run_hours}.',
  'errors.equipment.name_already_down_under_repair_no':
    '{a_name} tayari haifanyi kazi, kwa matengenezo {repair_no}.',
  'errors.equipment.repair_no_closed': 'Matengenezo {repair_no} yamefungwa.',
  'errors.equipment.say_how_often_every_so_many':
    'Sema mara ngapi: kila baada ya siku fulani, au kila baada ya saa fulani za matumizi.',
  'errors.equipment.what_did_cost': 'Weka gharama yake.',
  'errors.equipment.owed_to_whom': 'Chagua msambazaji anayedai.',
  'errors.equipment.serviced_meanwhile':
    'Mtu mwingine ameandika huduma hii wakati huo huo. Ikiwa yako ni nyingine, funga hii na uifungue tena.',
  'errors.equipment.what_service': 'Sema huduma ni nini.',
  'errors.equipment.what_wrong': 'Sema kasoro ni nini.',
  'errors.production.already_closed': 'Hii tayari imefungwa.',
  'errors.production.batch_b_status':
    'Bechi hii {b_status, select, completed {imekamilika} other {imeghairiwa}}.',
  'errors.production.batch_completed_after_finishing_quality':
    'Bechi hukamilishwa baada ya kumaliziwa au ukaguzi wa ubora.',
  'errors.production.batch_moves_forward_rework_logged_instead':
    'Bechi huenda mbele tu. Rekodi kurekebisha badala yake.',
  'errors.production.batch_no_b_status':
    'Bechi {batch_no} {b_status, select, completed {imekamilika} other {imeghairiwa}}.',
  'errors.production.bill_materials_needs_least_one_material':
    'Orodha ya malighafi inahitaji angalau malighafi moja.',
  'errors.production.cost_too_large': 'Kiasi hicho ni kikubwa mno. Angalia idadi na bei.',
  'errors.production.count_least_one_good_piece_cancel':
    'Hesabu angalau kipande kimoja kizuri, au ghairi bechi.',
  'errors.production.count_what_made_complete_batch': 'Hesabu kilichotengenezwa ili kukamilisha bechi.',
  'errors.production.every_material_needs_quantity': 'Kila malighafi inahitaji kiasi.',
  'errors.production.material_cannot_contain_style_used_make':
    'Malighafi haiwezi kuwa na mtindo unaotengenezwa nayo.',
  'errors.production.material_not_gone_batch': 'Malighafi hiyo haijaingia kwenye bechi hii.',
  'errors.production.nothing_been_cut_batch_yet': 'Bado hakuna kilichokatwa kwa bechi hii.',
  'errors.production.only_onhand_still_batch': 'Ni {onHand} tu iliyobaki kwenye bechi.',
  'errors.production.plan_least_one_piece': 'Panga angalau kipande kimoja.',
  'errors.production.size_not_in_style':
    'Mtindo huu hauna saizi {size}. Ongeza saizi hiyo kwenye bidhaa kwanza.',
  'errors.production.stock_not_counted':
    'Stoku ya {name} haihesabiwi, kwa hiyo vipande vilivyokamilika haviwezi kuingia humo.',
  'errors.production.rework_belongs_batch_order': 'Kurekebisha ni kwa bechi au oda.',
  'errors.production.say_what_wrong': 'Sema kasoro ni nini.',
  'errors.production.there_no_stage_after': 'Hakuna hatua baada ya hii.',
  'errors.rtw.add_what_going': 'Ongeza kinachoenda.',
  'errors.rtw.choose_partner_store': 'Chagua duka mshirika.',
  'errors.rtw.consignment_no_settled': 'Bidhaa za kuuziwa {consignment_no} zimemalizwa.',
  'errors.rtw.report_taken_back': 'Ripoti hiyo tayari imeondolewa.',
  'errors.rtw.each_line_needs_quantity': 'Kila mstari unahitaji idadi.',
  'errors.rtw.give_look_name': 'Lipe vazi jina.',
  'errors.rtw.how_many': 'Weka ngapi.',
  'errors.rtw.markdown_cannot_start_before_collection':
    'Kushusha bei hakuwezi kuanza kabla ya mkusanyo kuanza.',
  'errors.rtw.markdown_less_than_100': 'Kushusha bei lazima kuwe chini ya 100%.',
  'errors.rtw.more_than_pre_order_comes': 'Hiyo ni zaidi ya jumla ya oda ya mapema.',
  'errors.rtw.less_than_paid':
    'Hiyo ni chini ya malipo ya awali yaliyolipwa. Ghairi oda ya mapema na upokee mpya.',
  'errors.rtw.name_collection': 'Upe mkusanyo jina.',
  'errors.rtw.not_arrived_yet': 'Bado haijafika.',
  'errors.rtw.only_partner_product_name_partner':
    'Ni {with_partner} tu za {product_name} zilizo kwa mshirika.',
  'errors.rtw.pre_order_needs_named_client_call': 'Oda ya mapema inahitaji mteja mwenye jina wa kupigiwa.',
  'errors.rtw.preorder_no_closed': 'Oda ya mapema {preorder_no} imefungwa.',
  'errors.rtw.say_why': 'Sema kwa nini.',
  'errors.rtw.two_markdowns_start_same_day': 'Kushusha bei mara mbili kunaanza siku moja.',
  'errors.workforce.already_started': 'Kazi hii tayari imeanza.',
  'errors.workforce.commission_between_0_100': 'Kamisheni ni asilimia kati ya 0 na 100.',
  'errors.workforce.full_name_already_open_tasks_open':
    '{full_name} tayari ana {open, plural, one {kazi # iliyo wazi} other {kazi # zilizo wazi}}, kikomo ni {limit}.',
  'errors.workforce.more_than_planned':
    'Vipande vilivyopangwa: {planned, number}. Kila mtu hulipwa kwa vipande vya kazi yake.',
  'errors.workforce.pieces_already_given':
    'Katika hatua hii, vipande {given, number} kati ya {planned, number} vimeshatolewa: {names}. Kila mtu hulipwa kwa vipande vya kazi yake.',
  'errors.workforce.how_much_comes_back_each_payroll': 'Weka kiasi kinachorudishwa kila mshahara.',
  'errors.workforce.adjustment_stays':
    'Mishahara iliyolipwa tayari imekihesabu. Rekodi bonasi au makato kwa tofauti.',
  'errors.workforce.open_your_shift_before_paying_out': 'Fungua zamu yako kabla ya kulipa taslimu.',
  'errors.workforce.open_your_shift_before_paying_wages':
    'Fungua zamu yako kabla ya kulipa mishahara kwa taslimu.',
  'errors.workforce.paid_run_stays_record': 'Awamu iliyolipwa hubaki kwenye rekodi.',
  'errors.workforce.period_already_been_paid_run_no': 'Kipindi hiki tayari kimelipwa, kwenye {run_no}.',
  'errors.workforce.period_ends_before_starts': 'Kipindi kinaisha kabla ya kuanza.',
  'errors.workforce.rate_cannot_negative': 'Kiwango hakiwezi kuwa hasi.',
  'errors.workforce.run_no_already_run_status':
    '{run_no} tayari {run_status, select, posted {imelipwa} other {imetupwa}}.',
  'errors.workforce.someone_cannot_supervise_themselves': 'Mtu hawezi kujisimamia mwenyewe.',
  'errors.workforce.stage_already_rate_garment': 'Hatua hiyo tayari ina kiwango kwa nguo hii.',
  'errors.workforce.task_closed': 'Kazi hii imefungwa.',
  'errors.workforce.task_one_garment_one_batch': 'Kazi ni ya nguo moja au bechi moja.',
  'errors.workforce.which_stage': 'Chagua hatua ipi.',
  'errors.hr.cannot_forget_yourself': 'Huwezi kuondoa rekodi yako mwenyewe.',
  'errors.hr.choose_a_working_day': 'Chagua angalau siku moja ya kazi.',
  'errors.hr.date_format': 'Weka tarehe kama 2026-01-31 ({field}).',
  'errors.hr.department_exists': 'Tayari kuna idara inayoitwa {name}.',
  'errors.hr.department_has_people':
    '{count, plural, one {Mtu # bado yuko kwenye idara hii. Mhamishe kwanza.} other {Watu # bado wako kwenye idara hii. Wahamishe kwanza.}}',
  'errors.hr.department_not_its_own_parent': 'Idara haiwezi kuwa sehemu ya yenyewe.',
  'errors.hr.document_file_missing': 'Faili hii haiko kwenye kompyuta hii. Ifungue pale ilipopakiwa.',
  'errors.hr.document_kind': 'Chagua ni hati ya aina gani.',
  'errors.hr.document_too_big': 'Hati ni kubwa kuliko 10 MB.',
  'errors.hr.document_type': 'Pakia PDF, hati ya Word au picha ya PNG, JPEG au WebP.',
  'errors.hr.employee_no_taken': 'Namba ya mfanyakazi {employee_no} tayari inatumika.',
  'errors.hr.employment_type': 'Chagua moja ya aina za ajira.',
  'errors.hr.event_kind': 'Chagua ni tukio la aina gani.',
  'errors.hr.forget_only_former': 'Rekodi ya mtu aliyeondoka tu ndiyo inaweza kuondolewa.',
  'errors.hr.import_bad_amount': 'Kiasi kilicho kwenye {column} kimeshindwa kusomwa.',
  'errors.hr.import_bad_date': 'Tarehe imeshindwa kusomwa. Tumia YYYY-MM-DD au DD/MM/YYYY.',
  'errors.hr.import_needs_name': 'Karatasi inahitaji safuwima yenye jina kamili la kila mtu.',
  'errors.hr.import_number_of_other':
    '{name} ana namba {number} na {known} ana {theirs}, ambazo lahajedwali huziandika sawa. Ikiwa ni mtu mmoja, badilisha kwanza jina kwenye rekodi ya mfanyakazi. Kama sivyo, mpe {name} namba nyingine.',
  'errors.hr.import_only_name': 'Safu hii ina jina “{name}” tu. Ifute kama ni kichwa, au mpe mtu huyo namba.',
  'errors.hr.import_row_no_name': 'Safu hii haina jina.',
  'errors.hr.name_the_department': 'Ipe idara jina.',
  'errors.hr.name_the_employee': 'Weka jina la mtu.',
  'errors.hr.pay_model': 'Chagua mshahara, kwa saa, kamisheni, malipo kwa kipande au mchanganyiko.',
  'errors.hr.say_why': 'Sema kwa nini.',
  'errors.hr.working_day_times': 'Siku ya kazi lazima iishe baada ya kuanza.',
  'errors.leave.already_decided':
    '{status, select, approved {Ombi hili tayari limeidhinishwa.} rejected {Ombi hili tayari limekataliwa.} other {Ombi hili lilighairiwa.}}',
  'errors.leave.decide_in_approvals': 'Ombi hili huamuliwa kwenye Idhini.',
  'errors.leave.ends_before_starts': 'Likizo haiwezi kuisha kabla ya kuanza.',
  'errors.leave.half_day_one_day': 'Nusu siku ni kwa siku moja tu.',
  'errors.leave.holiday_exists': 'Tayari kuna sikukuu tarehe {date}.',
  'errors.leave.how_many_days': 'Weka siku ngapi.',
  'errors.leave.name_the_holiday': 'Ipe sikukuu jina.',
  'errors.leave.name_the_type': 'Ipe aina ya likizo jina.',
  'errors.leave.no_working_days': 'Hakuna siku ya kazi katika tarehe hizo.',
  'errors.leave.not_enough':
    'Hiyo inachukua {days, plural, one {siku #} other {siku #}}, na {left, plural, one {imebaki #} other {zimebaki #}}.',
  'errors.leave.not_yours_to_decide': 'Ombi hili si lako kuamua.',
  'errors.leave.overlaps': 'Tayari kuna likizo kutoka {from, date} hadi {to, date}.',
  'errors.leave.started_already': 'Likizo hii tayari imeanza, hivyo haiwezi kughairiwa.',
  'errors.leave.type_exists': 'Tayari kuna aina ya likizo inayoitwa {name}.',
  'errors.payroll.bands_rise': 'Kila daraja la kodi lazima liishe juu ya lililotangulia.',
  'errors.payroll.component_exists': 'Tayari kuna kipengele cha mshahara kinachoitwa {name}.',
  'errors.payroll.draft_out_of_date':
    'Baadhi ya kazi, bonasi au advansi za {run_no} zimelipwa au kubadilishwa tangu iandaliwe. Itupe na uandae mishahara tena.',
  'errors.payroll.pay_changed':
    'Saa, likizo au kodi za {names} zimebadilika tangu {run_no} iandaliwe. Iandae tena: hakuna awamu ya baadaye inayolipa tofauti.',
  'errors.payroll.last_band_open': 'Daraja la mwisho la kodi halina kikomo cha juu.',
  'errors.payroll.more_than_owed': 'Hiyo ni zaidi ya {owed} inayodaiwa.',
  'errors.payroll.name_the_component': 'Kipe kipengele cha mshahara jina.',
  'errors.payroll.open_band_last': 'Daraja la mwisho la kodi tu ndilo linaweza kukosa kikomo cha juu.',
  'errors.payroll.percent_too_high': 'Asilimia isizidi 100.',
  'errors.payroll.rate_between_0_100': 'Kiwango cha kodi ni kati ya 0 na 100%.',
  'errors.payroll.rules_need_a_band': 'Kanuni za kodi zinahitaji angalau daraja moja.',
  'errors.payroll.waiting_for_approval': 'Mishahara hii inasubiri idhini.',
  'errors.performance.not_own_feedback': 'Huwezi kujipa maoni mwenyewe.',
  'errors.performance.not_own_reviewer': 'Hakuna anayeweza kujitathmini mwenyewe kama mtathmini.',
  'errors.performance.review_moved_on': 'Tathmini hii imesonga mbele na haiwezi kubadilishwa tena.',
  'errors.performance.review_not_complete': 'Tathmini hii bado haijakamilika.',
  'errors.recruitment.already_hired': 'Mwombaji huyu tayari ameajiriwa.',
  'errors.recruitment.hire_with_hire': 'Tumia Ajiri ili kumwajiri mtu.',
  'errors.recruitment.name_the_applicant': 'Weka jina la mwombaji.',
  'errors.recruitment.name_the_job': 'Ipe kazi jina.',
  'errors.recruitment.salary_range': 'Kiwango cha juu cha mshahara kiko chini ya kile cha chini.',
  'errors.recruitment.stage': 'Chagua moja ya hatua.',
  'errors.staff.clocking_out_come_after_clocking': 'Kumaliza kazi lazima kuwe baada ya kuanza kazi.',
  'errors.staff.commission_percentage_between_0_100': 'Kamisheni ni asilimia kati ya 0 na 100.',
  'errors.staff.pin_does_not_belong_anybody': 'PIN hiyo si ya mtu yeyote.',
  'errors.staff.say_why_hours_being_changed': 'Sema kwa nini saa zinabadilishwa.',
  'errors.staff.there_nothing_list': 'Hakuna kitu kwenye orodha.',
  'errors.staff.you_already_clocked': 'Tayari umeanza kazi.',
  'errors.staff.you_not_clocked': 'Hujaanza kazi.',
  'errors.woo.add_api_keys_first': 'Ongeza kwanza funguo za API za duka.',
  'errors.woo.add_woocommerce_api_keys_connection_first':
    'Ongeza kwanza funguo za API za duka kwenye muunganisho.',
  'errors.woo.another_store':
    'Anwani mpya inaenda duka lingine, ambalo linahitaji muunganisho wake. Rudisha anwani ya zamani, au tenganisha hili.',
  'errors.woo.choose_least_one_order_status_counts':
    'Chagua angalau hali moja ambayo oda huhesabiwa kuwa imeuzwa.',
  'errors.woo.conflict_already_been_settled': 'Mgongano huu tayari umetatuliwa.',
  'errors.woo.connection_nobody_act_save_again_while':
    'Muunganisho hauna mtu wa kuusimamia. Uhifadhi tena ukiwa umeingia.',
  'errors.woo.give_connection_name': 'Upe muunganisho jina.',
  'errors.woo.leave_username_password_out_address': 'Usiweke jina la mtumiaji na nenosiri kwenye anwani.',
  'errors.woo.not_web_address_should_look_like':
    'Hiyo si anwani ya wavuti. Inapaswa kuonekana kama https://shop.example.com.',
  'errors.woo.only_job_stopped_set_aside': 'Kazi iliyosimama tu ndiyo inaweza kuwekwa kando.',
  'errors.woo.only_job_stopped_tried_again': 'Kazi iliyosimama tu ndiyo inaweza kujaribiwa tena.',
  'errors.woo.order_number_currency_but_till_counts':
    'Oda {number} ni ya {currency}, lakini kaunta inahesabu kwa {currency2}.',
  'errors.woo.person_who_set_up_connection_been':
    'Aliyeandaa muunganisho huu amezimwa. Uhifadhi tena kama mtu mwingine.',
  'errors.woo.person_who_set_up_connection_no':
    'Aliyeandaa muunganisho huu hayupo tena. Uhifadhi tena kama mtu mwingine.',
  'errors.woo.public_webhook_address_must_use_https': 'Anwani ya umma lazima itumie https.',
  'errors.woo.public_webhook_address_not_web_address': 'Anwani ya umma si anwani ya wavuti.',
  'errors.woo.sku_taken_on_website':
    'Tovuti inatumia SKU {sku} kwa kitu kingine, kama aina au kifurushi. Ipe moja yao SKU nyingine.',
  'errors.woo.turn_webhooks_enter_public_https_address':
    'Washa webhook na uweke anwani ya umma ya https kwanza.',
  'errors.woo.website_must_use_https_keys_never':
    'Tovuti lazima itumie https, ili funguo zisisafiri wazi kamwe.',
  'errors.ai.proposal_expired': 'Rasimu hiyo imeisha muda. Muombe msaidizi tena kama bado inahitajika.',
  'errors.ai.brief_not_allowed': 'Jukumu lako haliandai muhtasari wa asubuhi.',
  'errors.ai.brief_off': 'Muhtasari wa asubuhi umezimwa.',
  'errors.ai.brief_other_device':
    'Muhtasari wa asubuhi hutumwa kutoka kaunta nyingine. Utume kutoka huko, au uzime na uuwashe tena hapa.',
  'errors.ai.allowance_used': 'Maswali ya mwezi huu yameisha. Yataanza upya mwezi ujao.',
  'errors.ai.busy': 'Msaidizi ana shughuli nyingi sasa hivi. Jaribu tena baada ya dakika moja.',
  'errors.ai.busy_here': 'Msaidizi bado anajibu hapa. Msubiri, au msimamishe kwanza.',
  'errors.ai.chat_off':
    'Maswali kwa msaidizi yamezimwa kwa biashara hii. Mmiliki au msimamizi mkuu huyawasha kwenye Mipangilio › Msaidizi wa AI.',
  'errors.ai.conversation_not_found': 'Mazungumzo hayo hayakupatikana.',
  'errors.ai.failed': 'Msaidizi ameshindwa kujibu. Jaribu tena.',
  'errors.ai.findings_off': 'Ugunduzi umezimwa kwa biashara hii. Uwashe kwenye Mipangilio › Msaidizi wa AI.',
  'errors.ai.insight_not_found': 'Ugunduzi huo haupo tena.',
  'errors.ai.not_enabled': 'Msaidizi hajawashwa kwa biashara hii.',
  'errors.ai.offline': 'Msaidizi anahitaji intaneti, na kaunta hii haina mtandao.',
  'errors.ai.proposal_decided': 'Rasimu hiyo tayari imeidhinishwa au kutupwa.',
  'errors.ai.proposal_not_allowed': 'Jukumu lako haliidhinishi rasimu za aina hii. Muombe anayeweza.',
  'errors.ai.proposal_not_found': 'Rasimu hiyo haipo tena.',
  'errors.ai.proposal_interrupted':
    'Idhini ya awali ya rasimu hii ilikatika. Fungua skrini uone kama ilifanikiwa.',
  'errors.ai.module_off': 'Washa kwanza moduli ya “{module}”, kwenye Mipangilio › Moduli.',
  'errors.ai.no_relay':
    'Kaunta hii haijaunganishwa na huduma ya wingu ya Zorvaline, inayoandika majibu ya msaidizi.',
  'errors.ai.service_off': 'Msaidizi hapatikani kwa sasa.',
  'errors.ai.step_failed': 'Imeshindwa kutafuta hilo',
  'errors.ai.step_looking': 'Inatafuta takwimu…',
  'errors.ai.step_refused': 'Si kitu ambacho jukumu lako huona',
  'errors.ai.too_long':
    'Hilo lilihitaji utafutaji zaidi ya unaoruhusiwa kwa swali moja. Uliza sehemu ndogo zaidi.',
};
