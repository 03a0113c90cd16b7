/*
 * Supplies the Hausa wording for notices, event names with their hints, customer reminders,
 * account statements and emails, as one flat table from dotted key to message. The second part of
 * a key separates the groups: short in-app style notices, event labels, and texts that go out by
 * email or SMS. The strings hold no logic beyond ICU-style placeholders, so whoever formats a
 * message must supply values under exactly the names in braces. Several messages come in pairs,
 * one with a detail such as a reason, name or phone number and one without, so that a missing
 * value need not leave a gap in the sentence.
 */
import type { Texts } from '../texts.ts';

/**
 * Keys and the names inside braces are identifiers and stay untranslated; only the words around
 * them may change. The keywords plural, selectordinal, one, other and date are syntax too. Inside
 * a plural branch # becomes the number, so many_low with count 3 takes the other branch and gives
 * "Kaya 3 sun yi kaɗan", while count 1 gives "Kaya 1 ya yi kaɗan". Outside a branch, as in
 * "#{number}", it is a printed hash sign. Words use the curly ’ because a straight apostrophe
 * would end the single-quoted literal and can also start quoting in ICU syntax. Each \n is a line
 * break in the message.
 */
export const notifications: Texts = {
  'notifications.notice.backup_done': 'An gama kwafin ajiya na kullum',
  'notifications.notice.backup_failed': 'Kwafin ajiya na kullum ya gaza',
  'notifications.notice.sample_failed': 'Ba a iya loda bayanan gwaji ba',
  'notifications.notice.sample_later': 'An shirya kasuwancinka. Za ka iya sake gwadawa a Saituna › Kamanni.',
  'notifications.notice.check_backup_folder': 'Duba wurin ajiye kwafi a Saituna.',
  'notifications.notice.backup_folder_missing': 'Ba a iya amfani da babban fayil ɗin kwafi ba',
  'notifications.notice.backup_kept_here':
    'Kwafin yau yana wannan kwamfuta. Duba babban fayil ɗin kwafi a Saituna.',
  'notifications.notice.backup_spoilt':
    'Kwafi na ƙarshe da ke cikinsa ya lalace. Yi amfani da wata na’urar USB.',
  'notifications.notice.backup_only_here': 'Kwafin ajiyarka suna wannan kwamfuta kaɗai',
  'notifications.notice.backup_only_here_why':
    'Idan ta lalace ko an sace ta, za su ɓace tare da ita. Zaɓi na’urar USB a Saituna › Kwafin ajiya.',
  'notifications.notice.backup_no_room': 'Faifai ya cika. Ka ba da wuri don a sake yin kwafi.',
  'notifications.notice.backup_restored': '{name} ya maido da kwafi',
  'notifications.notice.backup_restored_lost':
    'Sayarwar da aka yi daga baya kuma yanzu babu: {count}, ta {amount}. Bayanan da aka maye suna {path}',
  'notifications.notice.backup_restored_others': 'Za a kuma rasa: {list}',
  'notifications.notice.backup_restored_laybys':
    'An fara, an biya ko an gama waɗannan ajiyar kaya tun lokacin: {list}. Kwatanta su da rasitanku',
  'notifications.notice.backup_restored_customers':
    'Waɗannan abokan ciniki sun biya, sabunta, karɓa ko canza wani abu tun lokacin: {list}. Sake shigar da shi. Kafin nan ba za a tura musu tunatarwa a kai ba',
  'notifications.notice.layby_missing': 'Wasu ajiyar kaya an fara su bayan kwafin',
  'notifications.notice.backup_restored_website':
    'Gidan yanar gizo ba ya nuna abin da aka sayar tun lokacin sai kun ƙidaya shi a nan',
  'notifications.notice.numbers_skipped': 'Sabbin rasitai yanzu suna da lambobi mafi girma',
  'notifications.notice.numbers_skipped_why':
    'Kwastomomi na iya riƙe rasitai da suka fi kwafin sabunta. Ba a sake ba da lambobinsu.',
  'notifications.notice.reminders_held':
    'Kwastomomi ba za su sami tunatarwar biya ta atomatik ba sai {date, date}. Kafin nan ku shigar da abin da suka biya tun lokacin',
  'notifications.notice.computer_replaced': 'Wannan kwamfuta ta maye gurbin tsohuwar',
  'notifications.notice.enter_passwords_again':
    'Sake shigar da kalmomin sirri na asusun imel, SMS da WhatsApp a Saituna › Sanarwa. Kafin nan babu saƙon da zai fita',
  'notifications.notice.add_webhooks_again': 'Cire webhook ɗinku ku sake ƙara su a Saituna › Webhook',
  'notifications.notice.lost_computer_found':
    'Idan Zorvaline ta sake aiki a tsohuwar kwamfuta, za ta aika tunatarwa ta kuma sauya gidan yanar gizonku bisa tsoffin bayananta. Ku cire ta daga can. Idan ba ku da wannan kwamfuta kuma, canja kalmomin sirri na asusun imel da SMS, ku goge makullan API ɗinta a gidan yanar gizon',
  'notifications.notice.backup_ends':
    'Sayarwa ta ƙarshe a kwafin ita ce {number}, ta {date, date}. Shigar da abin da aka sayar bayanta',
  'notifications.notice.backup_comes_back':
    'Sauran kwamfutocinka suna raba waɗannan bayanan. Idan Saituna › Daidaitawa bai nuna matsala ba, shigar da abin da har yanzu ya ɓace kawai',
  'notifications.notice.backup_cash':
    'Abin da ka shigar cewa an biya da kuɗi a hannu ana ƙirga shi a aljihun kuɗi. Kada ka saka shi cikin kuɗin farawa, kuma idan yanzu yana wani wuri, rubuta shi a “Fitar da kuɗi”',
  'notifications.notice.backup_recovered': 'An maido da kwafi saboda bayanan ba su buɗe ba',
  'notifications.notice.backup_recovered_lost':
    'Ba a iya sanin yawan sayarwar da babu. Bayanan da aka maye suna {path}',
  'notifications.notice.online_copy_not_sent': 'Ba a tura kwafin ajiya zuwa intanet ba',
  'notifications.notice.online_copy_later': 'Za a sake gwadawa tare da kwafin ajiya na gaba.',
  'notifications.notice.books_need_checking': 'Ana buƙatar duba bayanan kasuwanci',
  'notifications.notice.books_problem':
    'Zorvaline ta gano matsala a bayananta kuma za ta sake duba su idan aka sake buɗe ta. Ka riƙe kwafinka na ajiya.',
  'notifications.notice.sale_voided': 'An soke ciniki {number}',
  'notifications.notice.sale_voided_because': 'An soke {amount}: {reason}',
  'notifications.notice.sale_voided_amount': 'An soke {amount}',
  'notifications.notice.booked_twice':
    'An yi wa {name} alƙawari biyu a lokaci ɗaya ran {date, date}: {first}, {second}',
  'notifications.notice.booked_twice_help':
    'An yi su ne a kwamfuta biyu. Canja lokaci ko mutum na ɗaya daga cikinsu.',
  'notifications.notice.charged_twice': '{first} da {second} duka na oda ɗaya ne',
  'notifications.notice.charged_twice_help':
    'An yi su a kwamfutoci biyu. Soke ɗaya a kwamfutar da aka yi shi, kuma a mayar da kuɗin idan an karɓa sau biyu.',
  'notifications.notice.counted_apart': 'Wataƙila an ƙirga {name} sau biyu a kaya',
  'notifications.notice.counted_apart_help':
    'A duba kanta. Ƙidaya ta riga ta sami kusan adadin nan fiye da yadda ake tsammani, ko wani ya ƙara su da hannu, kafin wata kwamfuta da ba ta san da haka ba ta shigar da kayan da aka kawo.',
  'notifications.notice.deposit_left': 'An karɓi kafin alƙalami {receipt} na {amount} a makare don {ref}',
  'notifications.notice.deposit_left_help':
    'An karɓe shi a wata kwamfuta yayin da wata ta miƙa aikin ko ta soke shi. Buɗe {ref}, soke kafin alƙalamin kuma mayar da kuɗin.',
  'notifications.notice.former_reader':
    '{name} ba zai iya shiga ba kuma, amma har yanzu yana samun rahotanni',
  'notifications.notice.former_reader_help':
    'Ana aika rahotanni ko faɗakarwa zuwa {address}. Cire shi daga saitunan sanarwa, sai dai idan wani yana karanta shi.',
  'notifications.notice.work_untaxed': 'Ana sayar da “{name}” ba tare da haraji ba',
  'notifications.notice.work_untaxed_help':
    'Harajin da kuka saba shi ne {tax}. Idan ana biyan haraji a kan wannan aikin ma, zaɓi shi a wannan kayan. Abin da abokan ciniki ke biya ba zai canja ba.',
  'notifications.notice.paid_twice': '{first} da {second} sun biya abu ɗaya',
  'notifications.notice.paid_twice_help':
    'An rubuta su a kwamfutoci biyu da adadi daban-daban. Goge ɗaya, sai dai idan an biya duka biyun.',
  'notifications.notice.received_apart': 'An karɓi kayan {number} a kwamfutoci biyu',
  'notifications.notice.received_apart_help':
    'Babu wadda ta san da ɗayar. Idan kawowa ɗaya ce, buɗe odar ka faɗi haka a ƙarƙashin “Kayan da aka karɓa”.',
  'notifications.notice.received_twice': 'An karɓi kayan {number} sau biyu',
  'notifications.notice.received_twice_help':
    'An rubuta su a kwamfutoci biyu. Yawan kaya da bashin mai kawowa ba su ƙirga fiye da abin da aka yi oda ba. Ƙirga kayan.',
  'notifications.notice.returned_twice': 'An karɓi kayan {number} da aka mayar sau biyu',
  'notifications.notice.returned_twice_help':
    'An mayar da kayan ko an soke cinikin a kwamfutoci biyu. Yawan kaya da asusun abokin ciniki sun ƙirga hakan sau ɗaya. A duba ko an mayar da kuɗi sau biyu.',
  'notifications.notice.sent_back_apart': 'An mayar da kayan {number} ga mai kawo kaya a kwamfutoci biyu',
  'notifications.notice.sent_back_apart_help':
    'Babu wadda ta san da ɗayar. Idan mayarwa ɗaya ce, sake yin oda ka karɓi abin da aka rubuta sau biyu.',
  'notifications.notice.sent_back_twice': 'An mayar da kayan {number} ga mai kawowa sau biyu',
  'notifications.notice.sent_back_twice_help':
    'An mayar da su ga mai kawo kaya a kwamfutoci biyu. Yawan kaya da bashin mai kawowa ba su ƙirga fiye da abin da ya iso ba. Ƙirga kayan.',
  'notifications.notice.entered_twice': '{first} da {second} iri ɗaya ne',
  'notifications.notice.entered_twice_help':
    'An rubuta su a kwamfutoci biyu da ba su san juna ba. Idan sau ɗaya kawai ya faru, soke ɗaya daga cikinsu.',
  'notifications.notice.recorded_twice': 'An rubuta biyan “{reference}” na {amount} sau biyu',
  'notifications.notice.recorded_twice_help':
    'An shigar da shi a kwamfutoci biyu, amma an ƙirga shi sau ɗaya. Idan kuɗin sun shigo sau biyu, sake rubuta biya na biyu.',
  'notifications.notice.supplier_paid_twice': 'An rubuta biyan {name} {amount} a kwamfutoci biyu',
  'notifications.notice.supplier_paid_twice_help':
    'A duba ko kuɗin sun fita sau biyu. Idan ba haka ba, rubuta ɗaya daga cikin biyan a matsayin kuɗin da aka mayar.',
  'notifications.notice.customer_paid_apart': 'An rubuta biyan {amount} na {name} a kwamfutoci biyu',
  'notifications.notice.customer_paid_apart_help':
    'A duba ko kuɗin sun shigo sau biyu. Idan ba haka ba, a soke ɗaya daga cikin biyan.',
  'notifications.notice.card_overspent': 'An kashe {amount} fiye da abin da ke katin kyauta {number}',
  'notifications.notice.card_overspent_help':
    'An karɓe shi a kwamfutocin da ba su ji daga juna ba. Idan kun san abokin cinikin, ku nemi sauran kuɗin ku ƙara a katin.',
  'notifications.notice.wages_paid_twice': '{first} da {second} suna biyan kwanaki iri ɗaya',
  'notifications.notice.wages_paid_twice_help':
    'An biya su a kwamfutoci biyu. Janye wanda ba a taɓa biya ba, ko rubuta cirewa ga wanda ya karɓi kuɗi sau biyu.',
  'notifications.notice.barcode_shared': '{first} da {second} suna da barkod iri ɗaya',
  'notifications.notice.barcode_shared_help':
    'An ƙara su a kwamfutoci biyu, kuma kowace kwamfuta na iya sayar da wani daban. Idan kaya ɗaya ne, a mai da adadin ɗaya 0, a ƙara shi a kan ɗayan, sannan a goge na farkon.',
  'notifications.notice.sale': 'Ciniki {number}',
  'notifications.notice.sale_amount': 'An gama a kan {amount}',
  'notifications.notice.refund': 'Mayar da kuɗi {number}',
  'notifications.notice.refund_because': 'An mayar da {amount}: {reason}',
  'notifications.notice.refund_amount': 'An mayar da {amount}',
  'notifications.notice.large_discount': 'Babban rangwame a kan {number}',
  'notifications.notice.large_discount_amount': 'Rangwamen {discount} daga ƙaramar jimla {subtotal}',
  'notifications.notice.online_order': 'Sabuwar odar intanet #{number}',
  'notifications.notice.online_order_check': 'Duba odar intanet #{number}',
  'notifications.notice.online_order_stopped': 'An kasa karɓar wata odar intanet',
  'notifications.notice.online_store_check': 'Duba kayan shagon intanet',
  'notifications.notice.online_store_no_cost': 'Sababbin kaya daga shafin ba su da farashin saye',
  'notifications.notice.online_store_enter_cost':
    'Shigar da abin da kuke biya a kansu kafin a sayar da su, in ba haka ba cinikinsu zai zama riba kaɗai. Idan suna da yawa, fitar da kayanku, cika ginshiƙin “cost_price”, sannan ku shigo da fayil ɗin.',
  'notifications.notice.online_cash_on_delivery': 'Wa ke karɓar kuɗin da ake biya lokacin isarwa?',
  'notifications.notice.online_cash_on_delivery_help':
    'Ana rubuta su a matsayin kuɗi a banki. Idan kai kake karɓa, zaɓi haka a saitunan shagon intanet.',
  'notifications.notice.online_store_stopped': 'An kasa daidaita shagon intanet',
  'notifications.notice.online_order_items': 'Kayan da aka yi oda a shafin: {count}',
  'notifications.notice.shift_opened': '{name} ya buɗe shifti',
  'notifications.notice.shift_float': 'Kuɗin farawa {amount}',
  'notifications.notice.drawer_short': 'Giɓi a aljihun kuɗi wajen rufewa',
  'notifications.notice.drawer_over': 'Rara a aljihun kuɗi wajen rufewa',
  'notifications.notice.drawer_difference': '{name} ya rufe da bambancin {amount}',
  'notifications.notice.shift_balanced': 'An rufe shifti #{number}, kuɗin aljihu ya daidaita',
  'notifications.notice.shift_over': 'An rufe shifti #{number} da rara',
  'notifications.notice.shift_short': 'An rufe shifti #{number} da giɓi',
  'notifications.notice.shift_figures':
    'Mai karɓar kuɗi: {cashier}\nCiniki: {sales}\nAbin da ya kamata: {expected}\nAbin da aka ƙidaya: {counted}\nBambanci: {difference}',
  'notifications.notice.unknown': 'Ba a sani ba',
  'notifications.notice.a_cashier': 'wani mai karɓar kuɗi',
  'notifications.notice.cashier_first': 'Wani mai karɓar kuɗi',
  'notifications.notice.a_customer': 'wani kwastoma',
  'notifications.notice.a_supplier': 'wani mai kawo kaya',
  'notifications.notice.customer': 'Kwastoma',
  'notifications.notice.low_stock': 'Kaya sun yi kaɗan: {name}',
  'notifications.notice.low_stock_left': 'Saura {left} kacal (matakin sake saye {level})',
  'notifications.notice.branch_sold_out': 'Ya ƙare a {branch}: {name}',
  'notifications.notice.other_branches_have': 'Saura {left} a duk kasuwancin',
  'notifications.notice.many_low': '{count, plural, one {Kaya # ya yi kaɗan} other {Kaya # sun yi kaɗan}}',
  'notifications.notice.many_low_among': 'Daga cikinsu akwai {names}',
  'notifications.notice.count_completed': 'An gama ƙidayar kaya {number}',
  'notifications.notice.count_result':
    '{lines, plural, one {An ƙidaya layi #} other {An ƙidaya layuka #}}, {products, plural, one {an gyara kaya #} other {an gyara kaya #}}.',
  'notifications.notice.count_stopped': 'Ƙidayar kaya {number} ta tsaya',
  'notifications.notice.count_run_again':
    '{problem} Ba a janye abin da aka riga aka gyara ba: gyara matsalar, sannan ka sake gudanarwa.',
  'notifications.notice.issue_asked_from': 'An nemi kaya daga {place}',
  'notifications.notice.issue_on_its_way': '{number} tana kan hanya zuwa {place}',
  'notifications.notice.issue_sign': 'Sa hannu idan ta iso',
  'notifications.notice.issue_short': '{number} ta iso da giɓi',
  'notifications.notice.issue_short_line': '{name}: {received} cikin {issued}',
  'notifications.notice.waiting_for_level': '{number} na jiran amincewar “{level}”',
  'notifications.notice.waiting_for_approval': '{number} na jiran amincewa',
  'notifications.notice.level_of': 'Mataki {level} cikin {total}',
  'notifications.notice.approved': 'An amince da {number}',
  'notifications.notice.turned_down_at': 'An ƙi {number} a “{level}”',
  'notifications.notice.turned_down': 'An ƙi {number}',
  'notifications.notice.approval': 'amincewa',
  'notifications.notice.cheque_can_be_banked': 'Yanzu za a iya kai cek {cheque} na {name} banki',
  'notifications.notice.cheque_due': 'Lokacin gabatar da cek {cheque} na {name} ya yi',
  'notifications.notice.cheque_amount_due': '{amount}, lokacinsa {due, date}',
  'notifications.notice.cheque_bounced': 'Cek {cheque} ya dawo',
  'notifications.notice.machine_down': '{name} ya lalace',
  'notifications.notice.support_request': 'Neman taimako {number}',
  'notifications.notice.not_sent': 'Ba a iya aikawa zuwa sabar ba: {record}',
  'notifications.notice.not_sent_help':
    'Duk gwaje-gwajen sun kasa. Buɗe Saituna, Daidaitawa don sake gwadawa.',
  'notifications.notice.job_ready': 'Aiki {number} ya shirya a ɗauka',
  'notifications.notice.laundry_to_deliver': 'Tikiti {number} ya shirya a kai',
  'notifications.notice.laundry_ready': 'Tikiti {number} ya shirya a ɗauka',
  'notifications.notice.laundry_status': 'Tikiti {number} — {status}',
  'notifications.notice.order_ready_for': '{number} na {name} ta shirya',
  'notifications.notice.balance_to_collect': 'Ragowar da za a karɓa: {amount}',
  'notifications.notice.paid_in_full': 'An biya duka',
  'notifications.notice.kitchen_ticket': '{station}: sabon tikiti {number}',
  'notifications.notice.kitchen': 'Kicin',
  'notifications.notice.takeaway': 'A tafi da shi',
  'notifications.notice.items': '{count, plural, one {abu #} other {abubuwa #}}',
  'notifications.notice.guests': '{count, plural, one {baƙo #} other {baƙi #}}',
  'notifications.notice.order_ahead': 'Sabuwar oda kafin zuwa daga {name}',
  'notifications.notice.table_order': 'Sabuwar oda daga {table}',
  'notifications.notice.a_qr_code': 'lambar QR',
  'notifications.notice.off_menu': 'Abubuwan da ba sa cikin menu yanzu: {count}',
  'notifications.notice.qr_order_at': 'Odar QR: {table}',
  'notifications.notice.new_order_at': 'Sabuwar oda: {table}',
  'notifications.notice.items_added_at':
    '{count, plural, one {An ƙara abu #} other {An ƙara abubuwa #}}: {table}',
  'notifications.notice.being_prepared': 'Ana shiryawa: {table}',
  'notifications.notice.about_minutes': 'kusan minti {minutes}',
  'notifications.notice.ready_to_serve': 'Ya shirya a kai: {table}',
  'notifications.notice.called_again':
    'Kira na {call, selectordinal, one {#} other {#}}, ya shirya a kai: {table}',
  'notifications.notice.asks_for_you': '{table} na kiranka',
  'notifications.notice.look_after': 'Yanzu kai ke kula da {tables}',
  'notifications.notice.more_tables': 'ƙarin tebura {count}',
  'notifications.notice.tables_handed_over': 'An miƙa maka tebura',
  'notifications.notice.covering_tables': 'Kana maye gurbin wani a tebura {count}',
  'notifications.notice.not_picked_up': 'Ba wanda ya ɗauki abincin {table}',
  'notifications.notice.unanswered':
    'ya shirya tun minti {minutes}, {calls, plural, one {tunatarwa # ba amsa} other {tunatarwa # ba amsa}}',
  'notifications.event.sale_completed': 'An gama ciniki',
  'notifications.event.sale_voided': 'An soke ciniki',
  'notifications.event.sale_refunded': 'Mayar da kuɗi ko kaya',
  'notifications.event.large_discount': 'Babban rangwame',
  'notifications.event.shift_opened': 'An buɗe shifti',
  'notifications.event.shift_closed_difference': 'Bambancin aljihu wajen rufewa',
  'notifications.event.low_stock': 'Kaya sun kusa ƙarewa',
  'notifications.event.sync_failed': 'Daidaitawa ta kasa',
  'notifications.payment_reminder.subject': 'Tunatarwar biya daga {business}',
  'notifications.payment_reminder.body':
    'Sannu {customer},\n\nMuna tunatar da kai cewa akwai {balance} da za ka biya {business}, na farko kafin {due_date}.\n\nIdan ka riga ka biya, mun gode, ka manta da wannan saƙo.\n\n{business}',
  'notifications.payment_reminder.sms':
    '{business}: Sannu {customer}, akwai {balance} da za ka biya, na farko kafin {due_date}. Mun gode.',
  'notifications.statement.subject': 'Bayanin asusunka daga {business}',
  'notifications.statement.body':
    'Sannu {customer},\n\nMun haɗa bayanin asusunka daga {business}. Ana binka {balance}.',
  'notifications.gym_dues.subject': 'Zama mambarka na {plan} zai ƙare {date}',
  'notifications.gym_dues.body':
    'Sannu {name}, zama mambarka na {plan} a {business} zai ƙare {date}. Sabunta a wurin karɓar baƙi don ka ci gaba da zuwa ba tare da tsayawa ba.',
  'notifications.gym_dues.sms':
    '{business}: sannu {name}, zama mambarka na {plan} zai ƙare {date}. Sabunta a wurin karɓar baƙi don ci gaba.',
  'notifications.email.statement.headline': 'Bayanin asusunka daga {business}',
  'notifications.email.invoice.subject': 'Takardar farashi {invoice_no} daga {business}',
  'notifications.email.dear': 'Zuwa ga {name},',
  'notifications.email.invoice.intro':
    'Ga takardar farashinmu {invoice_no} a ƙasa da kuma a haɗe. Tana aiki har zuwa {date}.',
  'notifications.email.attached': 'Takardar na haɗe da wannan imel don ka ajiye.',
  'notifications.email.reason_marketing':
    'Ka samu wannan ne domin ka yarda {business} ta riƙa aiko maka saƙo.',
  'notifications.email.reason_report':
    'Ka samu wannan ne domin wannan adireshi na cikin masu karɓar rahoto daga {business}.',
  'notifications.email.report.eyebrow': 'Rahoto mai lokaci',
  'notifications.email.report.rows': 'Layuka',
  'notifications.email.report.prepared': 'An shirya {time}',
  'notifications.email.report.attached': 'Cikakkun alƙaluma na haɗe a fayil.',
  'notifications.email.test.subject': 'Saƙon gwaji daga {business}',
  'notifications.email.reason_staff':
    'Ka samu wannan ne domin wannan adireshi na cikin jerin sanarwar {business}.',
  'notifications.email.receipt_no': 'Lambar rasit',
  'notifications.email.outlet': 'Wurin sayarwa',
  'notifications.email.cashier': 'Mai karɓar kuɗi',
  'notifications.email.total': 'Jimla',
  'notifications.email.discount_reason': 'Dalilin rangwame',
  'notifications.email.note': 'Bayani',
  'notifications.email.someone': 'Wani ma’aikaci',
  'notifications.email.sale.headline': 'Ciniki {receipt_no}: {amount}',
  'notifications.email.sale.intro_at': '{cashier} ya gama cinikin {amount} a {outlet}.',
  'notifications.email.sale.intro': '{cashier} ya gama cinikin {amount}.',
  'notifications.email.discount.headline': 'Babban rangwame a {receipt_no}',
  'notifications.email.discount.intro':
    'An rage {discount} daga ƙaramar jimlar {subtotal} ({percent}%), a cinikin {cashier}.',
  'notifications.email.discount.caption': '{percent}% na {subtotal}',
  'notifications.email.void.headline': 'An soke ciniki {receipt_no}',
  'notifications.email.void.intro_reason':
    'An soke cinikin {amount} bayan an gama shi. Dalilin da aka bayar: {reason}',
  'notifications.email.void.intro': 'An soke cinikin {amount} bayan an gama shi.',
  'notifications.email.void.cancelled': 'An soke',
  'notifications.email.refund.number': 'Lambar mayar da kuɗi',
  'notifications.email.refund.original': 'Ainihin cinikin',
  'notifications.email.refund.by': 'Wanda ya yi',
  'notifications.email.refund.method': 'An mayar ta',
  'notifications.email.refund.restocked': 'An mayar da kaya ajiya',
  'notifications.email.yes': 'Eh',
  'notifications.email.no': 'A’a',
  'notifications.email.reason': 'Dalili',
  'notifications.email.refund.items': 'Kayan da aka dawo da su',
  'notifications.email.refund.headline': 'Mayar da kuɗi {return_no}: {amount}',
  'notifications.email.refund.intro': 'An mayar wa {customer} {amount} daga ciniki {receipt_no}.',
  'notifications.email.refund.total': 'An mayar',
  'notifications.email.shift.opened': 'An buɗe',
  'notifications.email.shift.float': 'Kuɗin farawa',
  'notifications.email.shift.opened_intro': '{name} ya buɗe kanta da kuɗin farawa {amount}.',
  'notifications.email.shift.closed': 'An rufe',
  'notifications.email.shift.closed_by': 'Wanda ya rufe',
  'notifications.email.shift.cash': 'Kuɗin da ke aljihu',
  'notifications.email.shift.expected': 'Ya kamata',
  'notifications.email.shift.counted': 'An ƙidaya',
  'notifications.email.shift.difference': 'Bambanci',
  'notifications.email.shift.short_headline': 'Aljihu na da giɓin {amount}',
  'notifications.email.shift.over_headline': 'Aljihu na da rarar {amount}',
  'notifications.email.shift.closed_intro':
    '{name} ya rufe shifti, kuɗin da aka ƙidaya ya bambanta da abin da ya kamata da {amount}.',
  'notifications.email.shift.caption': 'Ya kamata {expected}, an ƙidaya {counted}',
  'notifications.email.stock.sku': 'SKU',
  'notifications.email.stock.in_stock': 'Yawan da ake da shi',
  'notifications.email.stock.reorder_level': 'Matakin sake saye',
  'notifications.email.stock.category': 'Rukuni',
  'notifications.email.stock.supplier': 'Mai kawo kaya',
  'notifications.email.stock.by_location': 'Bisa wuri',
  'notifications.email.stock.others': 'Sauran da suka kusa ƙarewa',
  'notifications.email.stock.headline': '{name} ya kusa ƙarewa',
  'notifications.email.stock.intro':
    '{count} na {name} kaɗai ya rage, ya kai matakin sake saye na {level} ko ƙasa.',
  'notifications.email.stock.caption': 'Matakin sake saye {level}',
  'notifications.email.stock.closing':
    'Yawan kaya na Kayan ajiya a kanta; odar saye ga mai kawo kaya za ta kawo ƙari.',
  'notifications.email.sync.intro':
    'Ba a iya tura canjin da aka yi a kanta zuwa babbar sabar ba bayan duk gwaje-gwaje. Yana nan lafiya a kantar.',
  'notifications.email.sync.record': 'Ko mene ne',
  'notifications.email.sync.since': 'Yana jira tun',
  'notifications.email.sync.attempts': 'Yawan gwaji',
  'notifications.email.sync.error': 'Kuskuren ƙarshe',
  'notifications.email.sync.closing': 'Buɗe Saituna › Daidaitawa a kanta don sake gwadawa.',
  'notifications.email.loyalty_points': 'Makin kwastoma',
  'notifications.email.receipt.preheader': '{amount} · rasit {receipt_no}',
  'notifications.email.receipt.headline_name': 'Mun gode, {name}',
  'notifications.email.receipt.headline': 'Mun gode da sayayyarka',
  'notifications.email.receipt.intro': 'Ga rasitinka daga {business}. Rasitin da aka buga ma na haɗe.',
  'notifications.email.reply_hint': 'Kana da tambaya? Ka ba da amsar wannan imel kawai.',
  'notifications.email.receipt.subject': 'Rasitinka {receipt_no} daga {business}',
  'notifications.email.invoice.number': 'Lambar takardar farashi',
  'notifications.email.issue_date': 'Ranar rubutawa',
  'notifications.email.valid_until': 'Tana aiki har zuwa',
  'notifications.email.invoice.preheader': 'Takardar farashi {invoice_no} · {amount}',
  'notifications.email.invoice.headline': 'Takardar farashi {invoice_no}',
  'notifications.email.invoice.next_phone':
    'Don ci gaba, ko yin tambaya a kan wani abu a nan, ba da amsar wannan imel ko ka kira mu a {phone}.',
  'notifications.email.invoice.next':
    'Don ci gaba, ko yin tambaya a kan wani abu a nan, ba da amsar wannan imel.',
  'notifications.email.report.intro': 'Ga “{name}” daga {business}.',
  'notifications.email.report.first_rows': '{count, plural, one {Layi na farko} other {Layuka # na farko}}',
  'notifications.email.test.body':
    'Wannan saƙon gwaji ne, an aika da {time}.\n\nIdan ka iya karanta shi, saƙonnin Zorvaline na isowa gare ka.',
  'notifications.event.sale_completed_hint':
    'Kowane cinikin da aka gama. Yana da amfani ga mai shagon da ba ya kanta, amma yana yawa a kanta mai cunkoso.',
  'notifications.event.sale_voided_hint': 'An soke cinikin da aka riga aka gama.',
  'notifications.event.sale_refunded_hint': 'An mayar wa kwastoma kuɗi.',
  'notifications.event.large_discount_hint':
    'Cinikin da aka yi wa ragin {percent}% ko fiye na ƙaramar jimlarsa.',
  'notifications.event.shift_opened_hint': 'Mai karɓar kuɗi ya buɗe kanta da kuɗin farawa.',
  'notifications.event.shift_closed_difference_hint':
    'An rufe shifti da kuɗin da bai dace da abin da ya kamata ba.',
  'notifications.event.low_stock_hint': 'Kaya ya kai matakin sake saye.',
  'notifications.event.sync_failed_hint': 'Ba a iya tura canji zuwa babbar sabar ba bayan duk gwaje-gwaje.',
};
