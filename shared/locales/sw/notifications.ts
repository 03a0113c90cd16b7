/*
 * Holds the Swahili wording for what the shop system tells people: short in-app notices, the names
 * and hints of events, and the subjects and bodies of emails and SMS. It is data with no logic,
 * but many strings are templates in ICU message syntax, where a caller's values replace the names
 * in braces and plural forms are picked by number. Related texts are split across sibling keys,
 * such as a headline with a _help or _why partner, or a subject with a body and sms. Customer
 * messages, staff alerts and scheduled reports share this map, so tone and length differ by group.
 */
import type { Texts } from '../texts.ts';

/**
 * Argument names in braces must stay as they are; translate only the words around them. In
 * many_low, count 1 gives "Bidhaa 1 ina stoki ndogo" and 5 gives "Bidhaa 5 zina stoki ndogo",
 * because # inside a plural branch becomes the number. Outside one it is a literal character, so
 * shift_balanced with number 7 starts "Zamu #7". In report.first_rows the singular omits the
 * number: 1 gives "Safu ya kwanza", 10 gives "Safu 10 za kwanza". {date, date} formats a date
 * value, whereas plain {date} inserts what it receives. Pairs such as sale_voided_because and
 * sale_voided_amount cover a reason given or absent.
 */
export const notifications: Texts = {
  'notifications.notice.backup_done': 'Nakala ya akiba ya kila siku imekamilika',
  'notifications.notice.backup_failed': 'Nakala ya akiba ya kila siku imeshindwa',
  'notifications.notice.sample_failed': 'Data ya mfano haikupakiwa',
  'notifications.notice.sample_later':
    'Biashara yako imewekwa tayari. Unaweza kujaribu tena katika Mipangilio › Mwonekano.',
  'notifications.notice.check_backup_folder': 'Kagua folda ya nakala za akiba kwenye Mipangilio.',
  'notifications.notice.backup_folder_missing': 'Folda ya nakala haiwezi kutumika',
  'notifications.notice.backup_kept_here':
    'Nakala ya leo iko kwenye kompyuta hii. Kagua folda ya nakala katika Mipangilio.',
  'notifications.notice.backup_spoilt':
    'Nakala ya mwisho iliyo ndani yake imeharibika. Tumia hifadhi nyingine ya USB.',
  'notifications.notice.backup_only_here': 'Nakala zako za akiba ziko kwenye kompyuta hii tu',
  'notifications.notice.backup_only_here_why':
    'Ikiharibika au kuibwa, zinapotea pamoja nayo. Chagua hifadhi ya USB katika Mipangilio › Nakala za akiba.',
  'notifications.notice.backup_no_room': 'Diski imejaa. Ongeza nafasi ili nakala ziweze kutengenezwa tena.',
  'notifications.notice.backup_restored': '{name} amerejesha nakala ya akiba',
  'notifications.notice.backup_restored_lost':
    'Mauzo ya baadaye ambayo sasa hayapo: {count}, ya thamani ya {amount}. Data iliyobadilishwa iko {path}',
  'notifications.notice.backup_restored_others': 'Pia yatakosekana: {list}',
  'notifications.notice.backup_restored_laybys':
    'Lipa kidogo kidogo zilizoanza, kulipiwa au kumalizika tangu wakati huo: {list}. Zilinganishe na risiti zako',
  'notifications.notice.backup_restored_customers':
    'Wateja hawa wamelipa, kuhuisha, kuchukua au kubadilisha kitu tangu wakati huo: {list}. Kiingize tena. Hadi hapo hawatapata vikumbusho kukihusu',
  'notifications.notice.layby_missing': 'Baadhi ya lipa kidogo kidogo ni mpya kuliko nakala ya akiba',
  'notifications.notice.backup_restored_website':
    'Tovuti haiuzi kilichouzwa tangu wakati huo hadi ukihesabu hapa',
  'notifications.notice.numbers_skipped': 'Risiti mpya sasa zina namba kubwa zaidi',
  'notifications.notice.numbers_skipped_why':
    'Wateja wanaweza kuwa na risiti mpya kuliko nakala ya akiba. Namba zake hazitolewi tena.',
  'notifications.notice.reminders_held':
    'Wateja hawapati vikumbusho vya malipo vya kiotomatiki hadi {date, date}. Kabla ya hapo ingiza walichokilipa tangu wakati huo',
  'notifications.notice.computer_replaced': 'Kompyuta hii imechukua nafasi ya ile ya zamani',
  'notifications.notice.enter_passwords_again':
    'Ingiza tena manenosiri ya akaunti zako za barua pepe, SMS na WhatsApp kwenye Mipangilio › Arifa. Hadi hapo hakuna ujumbe unaotumwa',
  'notifications.notice.add_webhooks_again':
    'Ondoa webhook zako na uziongeze tena kwenye Mipangilio › Webhook',
  'notifications.notice.lost_computer_found':
    'Zorvaline ikifanya kazi tena kwenye kompyuta ya zamani, itatuma vikumbusho na kubadilisha tovuti yako kwa rekodi zake za zamani. Iondoe huko. Kama huna tena kompyuta hiyo, badilisha manenosiri ya akaunti zako za barua pepe na SMS, na ufute funguo zake za API kwenye tovuti',
  'notifications.notice.backup_ends':
    'Mauzo ya mwisho katika nakala ni {number}, ya {date, date}. Ingiza yaliyouzwa baadaye',
  'notifications.notice.backup_comes_back':
    'Kompyuta zako nyingine hushiriki rekodi hizi. Mipangilio › Usawazishaji isipoonyesha tatizo, ingiza tu yanayokosekana bado',
  'notifications.notice.backup_cash':
    'Unachoingiza kuwa kimelipwa kwa pesa taslimu huhesabiwa kuwa kwenye droo. Usikijumuishe katika pesa za kuanzia, na kama sasa kiko mahali pengine, kirekodi kwa “Toa pesa”',
  'notifications.notice.backup_recovered': 'Nakala ya akiba ilirejeshwa kwa sababu data haikufunguka',
  'notifications.notice.backup_recovered_lost':
    'Haijulikani ni mauzo mangapi hayapo. Data iliyobadilishwa iko {path}',
  'notifications.notice.online_copy_not_sent': 'Nakala ya mtandaoni haikutumwa',
  'notifications.notice.online_copy_later': 'Itajaribiwa tena pamoja na nakala ya akiba ijayo.',
  'notifications.notice.books_need_checking': 'Vitabu vinahitaji kukaguliwa',
  'notifications.notice.books_problem':
    'Zorvaline imepata tatizo kwenye data yake na itaikagua tena itakapofunguliwa. Tunza nakala zako za akiba.',
  'notifications.notice.sale_voided': 'Mauzo {number} yamebatilishwa',
  'notifications.notice.sale_voided_because': '{amount} imeghairiwa: {reason}',
  'notifications.notice.sale_voided_amount': '{amount} imeghairiwa',
  'notifications.notice.booked_twice':
    '{name} ana miadi miwili kwa wakati mmoja {date, date}: {first}, {second}',
  'notifications.notice.booked_twice_help':
    'Iliwekwa kwenye kompyuta mbili. Badilisha muda au mtu wa mmoja wao.',
  'notifications.notice.charged_twice': '{first} na {second} ni za oda moja',
  'notifications.notice.charged_twice_help':
    'Zilifanywa kwenye kompyuta mbili. Batilisha moja kwenye kompyuta ilikofanywa, na urudishe pesa kama zilipokelewa mara mbili.',
  'notifications.notice.counted_apart': '{name} huenda ipo mara mbili kwenye stoki',
  'notifications.notice.counted_apart_help':
    'Kagua rafu. Hesabu ilikuwa imeshapata ziada ya karibu idadi hiyo, au mtu alikuwa ameiongeza kwa mkono, kabla ya kompyuta nyingine, ambayo haikujua hilo, kuingiza bidhaa zilizoletwa.',
  'notifications.notice.deposit_left': 'Malipo ya awali {receipt} ya {amount} yalichelewa kwa {ref}',
  'notifications.notice.deposit_left_help':
    'Yalipokelewa kwenye kompyuta moja wakati nyingine ikikabidhi au kughairi kazi hiyo. Fungua {ref}, batilisha malipo ya awali na urudishe pesa.',
  'notifications.notice.former_reader': '{name} hawezi tena kuingia, lakini bado anapokea ripoti',
  'notifications.notice.former_reader_help':
    'Ripoti au arifa hutumwa kwa {address}. Iondoe kwenye mipangilio ya arifa, isipokuwa kama mtu mwingine huisoma.',
  'notifications.notice.work_untaxed': '“{name}” inauzwa bila kodi',
  'notifications.notice.work_untaxed_help':
    'Kodi yako ya kawaida ni {tax}. Ikiwa kazi hii pia inatozwa kodi, ichague kwenye bidhaa hii. Wateja watalipa kiasi kilekile.',
  'notifications.notice.paid_twice': '{first} na {second} ni malipo ya kitu kimoja',
  'notifications.notice.paid_twice_help':
    'Yalirekodiwa kwenye kompyuta mbili kwa kiasi tofauti. Futa moja, isipokuwa kama yote mawili yalilipwa.',
  'notifications.notice.received_apart': 'Bidhaa za {number} zilipokelewa kwenye kompyuta mbili',
  'notifications.notice.received_apart_help':
    'Hakuna iliyojua kuhusu nyingine. Ikiwa ulikuwa uwasilishaji mmoja, fungua oda na useme hivyo chini ya “Bidhaa zilizopokelewa”.',
  'notifications.notice.received_twice': 'Bidhaa za {number} zilipokelewa mara mbili',
  'notifications.notice.received_twice_help':
    'Zilirekodiwa kwenye kompyuta mbili. Stoki na salio la msambazaji havihesabu zaidi ya zilizoagizwa. Hesabu bidhaa.',
  'notifications.notice.returned_twice': 'Bidhaa za {number} zimerudishwa mara mbili',
  'notifications.notice.returned_twice_help':
    'Zilirudishwa au mauzo yalibatilishwa kwenye kompyuta mbili. Stoki na akaunti ya mteja zinahesabu hilo mara moja. Angalia kama pesa zilirudishwa mara mbili.',
  'notifications.notice.sent_back_apart':
    'Bidhaa za {number} zilirudishwa kwa msambazaji kwenye kompyuta mbili',
  'notifications.notice.sent_back_apart_help':
    'Hakuna iliyojua kuhusu nyingine. Ikiwa ulikuwa urejeshaji mmoja, agiza na upokee tena zilizorekodiwa mara mbili.',
  'notifications.notice.sent_back_twice': 'Bidhaa za {number} zilirudishwa kwa msambazaji mara mbili',
  'notifications.notice.sent_back_twice_help':
    'Zilirudishwa kwa msambazaji kwenye kompyuta mbili. Stoki na salio la msambazaji havihesabu zaidi ya zilizofika. Hesabu bidhaa.',
  'notifications.notice.entered_twice': '{first} na {second} zinafanana',
  'notifications.notice.entered_twice_help':
    'Zilirekodiwa kwenye kompyuta mbili ambazo hazikujuana. Kama ilitokea mara moja tu, futa moja kati yake.',
  'notifications.notice.recorded_twice': 'Malipo “{reference}” ya {amount} yalirekodiwa mara mbili',
  'notifications.notice.recorded_twice_help':
    'Yaliingizwa kwenye kompyuta mbili na yanahesabiwa mara moja. Kama pesa ziliingia mara mbili, rekodi tena malipo ya pili.',
  'notifications.notice.supplier_paid_twice': '{name} amelipwa {amount} kwenye kompyuta mbili',
  'notifications.notice.supplier_paid_twice_help':
    'Angalia kama pesa zilitoka mara mbili. Kama sivyo, rekodi moja ya malipo hayo kama marejesho.',
  'notifications.notice.customer_paid_apart':
    'Malipo ya {amount} ya {name} yalirekodiwa kwenye kompyuta mbili',
  'notifications.notice.customer_paid_apart_help':
    'Angalia kama pesa ziliingia mara mbili. Kama sivyo, batilisha moja ya malipo hayo.',
  'notifications.notice.card_overspent': 'Kadi ya zawadi {number} ilitumika zaidi kwa {amount}',
  'notifications.notice.card_overspent_help':
    'Ilipokelewa kwenye kompyuta ambazo hazikuwa zimesawazishwa. Kama unamjua mteja, mwombe kiasi kilichobaki na uongeze salio la kadi.',
  'notifications.notice.wages_paid_twice': '{first} na {second} zinalipa siku zile zile',
  'notifications.notice.wages_paid_twice_help':
    'Zililipwa kwenye kompyuta mbili. Ondoa ile ambayo haikulipwa kamwe, au rekodi kato kwa aliyelipwa mara mbili.',
  'notifications.notice.barcode_shared': '{first} na {second} zina msimbopau mmoja',
  'notifications.notice.barcode_shared_help':
    'Ziliongezwa kwenye kompyuta mbili, na kila kompyuta inaweza kuuza tofauti. Kama ni bidhaa moja, weka idadi ya moja iwe 0, iongeze kwa nyingine, kisha futa ya kwanza.',
  'notifications.notice.sale': 'Mauzo {number}',
  'notifications.notice.sale_amount': 'Yamekamilika kwa {amount}',
  'notifications.notice.refund': 'Kurejesha pesa {number}',
  'notifications.notice.refund_because': '{amount} imerejeshwa: {reason}',
  'notifications.notice.refund_amount': '{amount} imerejeshwa',
  'notifications.notice.large_discount': 'Punguzo kubwa kwenye {number}',
  'notifications.notice.large_discount_amount': 'Punguzo la {discount} kwenye jumla ndogo ya {subtotal}',
  'notifications.notice.online_order': 'Oda mpya ya mtandaoni #{number}',
  'notifications.notice.online_order_check': 'Angalia oda ya mtandaoni #{number}',
  'notifications.notice.online_order_stopped': 'Oda ya mtandaoni haikuweza kupokelewa',
  'notifications.notice.online_store_check': 'Angalia bidhaa za duka la mtandaoni',
  'notifications.notice.online_store_no_cost': 'Bidhaa mpya kutoka kwenye tovuti hazina bei ya kununua',
  'notifications.notice.online_store_enter_cost':
    'Weka bei unayolipa kabla hazijauzwa, la sivyo mauzo yake yatahesabiwa kuwa faida tupu. Kama ni nyingi, hamisha bidhaa zako nje, jaza safu ya “cost_price”, kisha ingiza faili hiyo.',
  'notifications.notice.online_cash_on_delivery': 'Nani hupokea pesa zinazolipwa wakati wa kupokea mzigo?',
  'notifications.notice.online_cash_on_delivery_help':
    'Hurekodiwa kama pesa zilizo benki. Ukizipokea mwenyewe, chagua hivyo kwenye mipangilio ya duka la mtandaoni.',
  'notifications.notice.online_store_stopped': 'Duka la mtandaoni halikuweza kusawazishwa',
  'notifications.notice.online_order_items': 'Bidhaa zilizoagizwa kwenye tovuti: {count}',
  'notifications.notice.shift_opened': 'Zamu imefunguliwa na {name}',
  'notifications.notice.shift_float': 'Pesa za kuanzia {amount}',
  'notifications.notice.drawer_short': 'Pungufu kwenye droo wakati wa kufunga',
  'notifications.notice.drawer_over': 'Ziada kwenye droo wakati wa kufunga',
  'notifications.notice.drawer_difference': '{name} amefunga kwa tofauti ya {amount}',
  'notifications.notice.shift_balanced': 'Zamu #{number} imefungwa, droo iko sawa',
  'notifications.notice.shift_over': 'Zamu #{number} imefungwa kwa ziada',
  'notifications.notice.shift_short': 'Zamu #{number} imefungwa kwa pungufu',
  'notifications.notice.shift_figures':
    'Keshia: {cashier}\nMauzo: {sales}\nZilizotarajiwa: {expected}\nZilizohesabiwa: {counted}\nTofauti: {difference}',
  'notifications.notice.unknown': 'Haijulikani',
  'notifications.notice.a_cashier': 'keshia',
  'notifications.notice.cashier_first': 'Keshia',
  'notifications.notice.a_customer': 'mteja',
  'notifications.notice.a_supplier': 'msambazaji',
  'notifications.notice.customer': 'Mteja',
  'notifications.notice.low_stock': 'Stoki ndogo: {name}',
  'notifications.notice.low_stock_left': 'Zimebaki {left} tu (kiwango cha kuagiza {level})',
  'notifications.notice.branch_sold_out': 'Imeisha {branch}: {name}',
  'notifications.notice.other_branches_have': 'Zimebaki {left} katika biashara nzima',
  'notifications.notice.many_low':
    '{count, plural, one {Bidhaa # ina stoki ndogo} other {Bidhaa # zina stoki ndogo}}',
  'notifications.notice.many_low_among': 'Miongoni mwao ni {names}',
  'notifications.notice.count_completed': 'Hesabu ya stoki {number} imekamilika',
  'notifications.notice.count_result':
    '{lines, plural, one {Mstari # umehesabiwa} other {Mistari # imehesabiwa}}, {products, plural, one {bidhaa # imerekebishwa} other {bidhaa # zimerekebishwa}}.',
  'notifications.notice.count_stopped': 'Hesabu ya stoki {number} imesimama',
  'notifications.notice.count_run_again':
    '{problem} Yaliyokwisha kurekebishwa hayajatenguliwa: sahihisha kisha uiendeshe tena.',
  'notifications.notice.issue_asked_from': 'Stoki imeombwa kutoka {place}',
  'notifications.notice.issue_on_its_way': '{number} iko njiani kwenda {place}',
  'notifications.notice.issue_sign': 'Tia saini ikifika',
  'notifications.notice.issue_short': '{number} imefika pungufu',
  'notifications.notice.issue_short_line': '{name}: {received} kati ya {issued}',
  'notifications.notice.waiting_for_level': '{number} inasubiri idhini ya “{level}”',
  'notifications.notice.waiting_for_approval': '{number} inasubiri idhini',
  'notifications.notice.level_of': 'Ngazi {level} kati ya {total}',
  'notifications.notice.approved': '{number} imeidhinishwa',
  'notifications.notice.turned_down_at': '{number} imekataliwa kwenye “{level}”',
  'notifications.notice.turned_down': '{number} imekataliwa',
  'notifications.notice.approval': 'idhini',
  'notifications.notice.cheque_can_be_banked': 'Hundi {cheque} kutoka kwa {name} sasa inaweza kuwekwa benki',
  'notifications.notice.cheque_due': 'Hundi {cheque} kwa {name} inapaswa kuwasilishwa',
  'notifications.notice.cheque_amount_due': '{amount}, inaiva {due, date}',
  'notifications.notice.cheque_bounced': 'Hundi {cheque} imekataliwa',
  'notifications.notice.machine_down': '{name} haifanyi kazi',
  'notifications.notice.support_request': 'Ombi la msaada {number}',
  'notifications.notice.not_sent': 'Imeshindwa kutumwa kwenye seva: {record}',
  'notifications.notice.not_sent_help':
    'Majaribio yote yameshindwa. Fungua Mipangilio, Usawazishaji ujaribu tena.',
  'notifications.notice.job_ready': 'Kazi {number} iko tayari kuchukuliwa',
  'notifications.notice.laundry_to_deliver': 'Tiketi {number} iko tayari kupelekwa',
  'notifications.notice.laundry_ready': 'Tiketi {number} iko tayari kuchukuliwa',
  'notifications.notice.laundry_status': 'Tiketi {number} — {status}',
  'notifications.notice.order_ready_for': '{number} ya {name} iko tayari',
  'notifications.notice.balance_to_collect': 'Salio la kukusanya: {amount}',
  'notifications.notice.paid_in_full': 'Imelipwa yote',
  'notifications.notice.kitchen_ticket': '{station}: tiketi mpya {number}',
  'notifications.notice.kitchen': 'Jikoni',
  'notifications.notice.takeaway': 'Kubeba',
  'notifications.notice.items': '{count, plural, one {kitu #} other {vitu #}}',
  'notifications.notice.guests': '{count, plural, one {mgeni #} other {wageni #}}',
  'notifications.notice.order_ahead': 'Oda mpya ya mapema kutoka kwa {name}',
  'notifications.notice.table_order': 'Oda mpya kutoka {table}',
  'notifications.notice.a_qr_code': 'msimbo wa QR',
  'notifications.notice.off_menu': 'Vyakula ambavyo havipo tena kwenye menyu: {count}',
  'notifications.notice.qr_order_at': 'Oda ya QR: {table}',
  'notifications.notice.new_order_at': 'Oda mpya: {table}',
  'notifications.notice.items_added_at':
    '{count, plural, one {Kitu # kimeongezwa} other {Vitu # vimeongezwa}}: {table}',
  'notifications.notice.being_prepared': 'Inaandaliwa: {table}',
  'notifications.notice.about_minutes': 'kama dakika {minutes}',
  'notifications.notice.ready_to_serve': 'Tayari kuhudumiwa: {table}',
  'notifications.notice.called_again':
    'Wito wa {call, selectordinal, one {#} other {#}}, tayari kuhudumiwa: {table}',
  'notifications.notice.asks_for_you': '{table} inakuita',
  'notifications.notice.look_after': 'Sasa unahudumia {tables}',
  'notifications.notice.more_tables': 'meza {count} zaidi',
  'notifications.notice.tables_handed_over': 'Umekabidhiwa meza',
  'notifications.notice.covering_tables': 'Unashika nafasi kwenye meza {count}',
  'notifications.notice.not_picked_up': 'Hakuna aliyechukua chakula cha {table}',
  'notifications.notice.unanswered':
    'tayari tangu dakika {minutes}, {calls, plural, one {kikumbusho # bila jibu} other {vikumbusho # bila jibu}}',
  'notifications.event.sale_completed': 'Mauzo yamekamilika',
  'notifications.event.sale_voided': 'Mauzo yamebatilishwa',
  'notifications.event.sale_refunded': 'Kurejesha pesa au bidhaa',
  'notifications.event.large_discount': 'Punguzo kubwa',
  'notifications.event.shift_opened': 'Zamu imefunguliwa',
  'notifications.event.shift_closed_difference': 'Tofauti ya droo wakati wa kufunga',
  'notifications.event.low_stock': 'Stoki inakaribia kuisha',
  'notifications.event.sync_failed': 'Usawazishaji umeshindwa',
  'notifications.payment_reminder.subject': 'Kikumbusho cha malipo kutoka {business}',
  'notifications.payment_reminder.body':
    'Habari {customer},\n\nTunakukumbusha kwa heshima kwamba {balance} inadaiwa na {business}, sehemu ya kwanza ilipwe kufikia {due_date}.\n\nKama umeshalipa, asante, na tafadhali puuza ujumbe huu.\n\n{business}',
  'notifications.payment_reminder.sms':
    '{business}: Habari {customer}, unadaiwa {balance}, sehemu ya kwanza ilipwe kufikia {due_date}. Asante.',
  'notifications.statement.subject': 'Taarifa yako kutoka {business}',
  'notifications.statement.body':
    'Habari {customer},\n\nTaarifa yako kutoka {business} imeambatishwa. Unadaiwa {balance}.',
  'notifications.gym_dues.subject': 'Uanachama wako wa {plan} unaisha {date}',
  'notifications.gym_dues.body':
    'Habari {name}, uanachama wako wa {plan} kwenye {business} unaisha {date}. Huisha mapokezi ili uendelee kuja bila kukatizwa.',
  'notifications.gym_dues.sms':
    '{business}: habari {name}, uanachama wako wa {plan} unaisha {date}. Huisha mapokezi uendelee na mazoezi.',
  'notifications.email.statement.headline': 'Taarifa yako kutoka {business}',
  'notifications.email.invoice.subject': 'Kotesheni {invoice_no} kutoka {business}',
  'notifications.email.dear': 'Mpendwa {name},',
  'notifications.email.invoice.intro':
    'Tafadhali pokea kotesheni yetu {invoice_no} hapa chini na kwenye kiambatisho. Inatumika hadi {date}.',
  'notifications.email.attached': 'Hati imeambatishwa kwenye barua pepe hii kwa ajili ya rekodi zako.',
  'notifications.email.reason_marketing': 'Umepata hii kwa sababu ulikubali kupata habari kutoka {business}.',
  'notifications.email.reason_report':
    'Umepata hii kwa sababu anwani hii ni mpokeaji wa ripoti kutoka {business}.',
  'notifications.email.report.eyebrow': 'Ripoti ya ratiba',
  'notifications.email.report.rows': 'Safu',
  'notifications.email.report.prepared': 'Imeandaliwa {time}',
  'notifications.email.report.attached': 'Takwimu kamili zimeambatishwa kama faili ya lahajedwali.',
  'notifications.email.test.subject': 'Ujumbe wa majaribio kutoka {business}',
  'notifications.email.reason_staff':
    'Umepata hii kwa sababu anwani hii iko kwenye orodha ya arifa ya {business}.',
  'notifications.email.receipt_no': 'Namba ya risiti',
  'notifications.email.outlet': 'Sehemu ya mauzo',
  'notifications.email.cashier': 'Keshia',
  'notifications.email.total': 'Jumla',
  'notifications.email.discount_reason': 'Sababu ya punguzo',
  'notifications.email.note': 'Dokezo',
  'notifications.email.someone': 'Mfanyakazi',
  'notifications.email.sale.headline': 'Mauzo {receipt_no}: {amount}',
  'notifications.email.sale.intro_at': '{cashier} amekamilisha mauzo ya {amount} kwenye {outlet}.',
  'notifications.email.sale.intro': '{cashier} amekamilisha mauzo ya {amount}.',
  'notifications.email.discount.headline': 'Punguzo kubwa kwenye {receipt_no}',
  'notifications.email.discount.intro':
    '{discount} imepunguzwa kwenye jumla ndogo ya {subtotal} ({percent}%), kwa mauzo ya {cashier}.',
  'notifications.email.discount.caption': '{percent}% ya {subtotal}',
  'notifications.email.void.headline': 'Mauzo {receipt_no} yamebatilishwa',
  'notifications.email.void.intro_reason':
    'Mauzo ya {amount} yamebatilishwa baada ya kukamilika. Sababu iliyotolewa: {reason}',
  'notifications.email.void.intro': 'Mauzo ya {amount} yamebatilishwa baada ya kukamilika.',
  'notifications.email.void.cancelled': 'Yamebatilishwa',
  'notifications.email.refund.number': 'Namba ya rejesho',
  'notifications.email.refund.original': 'Mauzo ya awali',
  'notifications.email.refund.by': 'Imeshughulikiwa na',
  'notifications.email.refund.method': 'Imerejeshwa kwa',
  'notifications.email.refund.restocked': 'Zimerudi kwenye stoki',
  'notifications.email.yes': 'Ndiyo',
  'notifications.email.no': 'Hapana',
  'notifications.email.reason': 'Sababu',
  'notifications.email.refund.items': 'Bidhaa zilizorudishwa',
  'notifications.email.refund.headline': 'Rejesho {return_no}: {amount}',
  'notifications.email.refund.intro': '{amount} imerudi kwa {customer} kutoka mauzo {receipt_no}.',
  'notifications.email.refund.total': 'Imerejeshwa',
  'notifications.email.shift.opened': 'Ilifunguliwa',
  'notifications.email.shift.float': 'Pesa za kuanzia',
  'notifications.email.shift.opened_intro': '{name} amefungua kaunta na pesa za kuanzia {amount}.',
  'notifications.email.shift.closed': 'Ilifungwa',
  'notifications.email.shift.closed_by': 'Ilifungwa na',
  'notifications.email.shift.cash': 'Pesa kwenye droo',
  'notifications.email.shift.expected': 'Inatarajiwa',
  'notifications.email.shift.counted': 'Iliyohesabiwa',
  'notifications.email.shift.difference': 'Tofauti',
  'notifications.email.shift.short_headline': 'Droo ina pungufu ya {amount}',
  'notifications.email.shift.over_headline': 'Droo ina ziada ya {amount}',
  'notifications.email.shift.closed_intro':
    '{name} amefunga zamu na pesa zilizohesabiwa zilitofautiana kwa {amount} na zilizotarajiwa.',
  'notifications.email.shift.caption': 'Inatarajiwa {expected}, iliyohesabiwa {counted}',
  'notifications.email.stock.sku': 'SKU',
  'notifications.email.stock.in_stock': 'Kwenye stoki',
  'notifications.email.stock.reorder_level': 'Kiwango cha kuagiza',
  'notifications.email.stock.category': 'Kundi',
  'notifications.email.stock.supplier': 'Msambazaji',
  'notifications.email.stock.by_location': 'Kwa mahali',
  'notifications.email.stock.others': 'Nyingine zinazokaribia kuisha',
  'notifications.email.stock.headline': '{name} inakaribia kuisha',
  'notifications.email.stock.intro':
    'Zimebaki {count} tu za {name}, imefika au kushuka chini ya kiwango cha kuagiza cha {level}.',
  'notifications.email.stock.caption': 'Kiwango cha kuagiza {level}',
  'notifications.email.stock.closing':
    'Viwango vya stoki viko kwenye Stoki kwenye kaunta; oda ya ununuzi kwa msambazaji huleta zaidi.',
  'notifications.email.sync.intro':
    'Badiliko lililofanywa kwenye kaunta limeshindwa kutumwa kwenye seva kuu baada ya majaribio yote. Limehifadhiwa salama kwenye kaunta.',
  'notifications.email.sync.record': 'Lilikuwa nini',
  'notifications.email.sync.since': 'Linasubiri tangu',
  'notifications.email.sync.attempts': 'Majaribio',
  'notifications.email.sync.error': 'Hitilafu ya mwisho',
  'notifications.email.sync.closing': 'Fungua Mipangilio › Usawazishaji kwenye kaunta ili kujaribu tena.',
  'notifications.email.loyalty_points': 'Pointi za uaminifu',
  'notifications.email.receipt.preheader': '{amount} · risiti {receipt_no}',
  'notifications.email.receipt.headline_name': 'Asante, {name}',
  'notifications.email.receipt.headline': 'Asante kwa ununuzi wako',
  'notifications.email.receipt.intro':
    'Hii hapa risiti yako kutoka {business}. Risiti ya kuchapisha pia imeambatishwa.',
  'notifications.email.reply_hint': 'Una maswali kuhusu hii? Jibu barua pepe hii.',
  'notifications.email.receipt.subject': 'Risiti yako {receipt_no} kutoka {business}',
  'notifications.email.invoice.number': 'Namba ya kotesheni',
  'notifications.email.issue_date': 'Tarehe ya kutolewa',
  'notifications.email.valid_until': 'Inatumika hadi',
  'notifications.email.invoice.preheader': 'Kotesheni {invoice_no} · {amount}',
  'notifications.email.invoice.headline': 'Kotesheni {invoice_no}',
  'notifications.email.invoice.next_phone':
    'Ili kuendelea, au kuuliza chochote hapa, jibu barua pepe hii au tupigie {phone}.',
  'notifications.email.invoice.next': 'Ili kuendelea, au kuuliza chochote hapa, jibu barua pepe hii.',
  'notifications.email.report.intro': 'Hii hapa “{name}” kutoka {business}.',
  'notifications.email.report.first_rows': '{count, plural, one {Safu ya kwanza} other {Safu # za kwanza}}',
  'notifications.email.test.body':
    'Huu ni ujumbe wa majaribio, uliotumwa {time}.\n\nKama unaweza kuusoma, ujumbe kutoka Zorvaline unakufikia.',
  'notifications.event.sale_completed_hint':
    'Kila mauzo yaliyokamilika. Yafaa kwa mmiliki aliye mbali na kaunta, lakini ni mengi kwa kaunta yenye shughuli.',
  'notifications.event.sale_voided_hint': 'Mauzo yaliyokamilika yamebatilishwa baadaye.',
  'notifications.event.sale_refunded_hint': 'Pesa zimerudi kwa mteja.',
  'notifications.event.large_discount_hint':
    'Mauzo yenye punguzo la {percent}% au zaidi ya jumla ndogo yake.',
  'notifications.event.shift_opened_hint': 'Keshia amefungua kaunta na pesa za kuanzia.',
  'notifications.event.shift_closed_difference_hint':
    'Zamu imefungwa pesa zilizohesabiwa zikitofautiana na zilizotarajiwa.',
  'notifications.event.low_stock_hint': 'Bidhaa imefika kiwango chake cha kuagiza.',
  'notifications.event.sync_failed_hint':
    'Badiliko limeshindwa kutumwa kwenye seva kuu baada ya majaribio yote.',
};
