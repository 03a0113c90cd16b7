/*
 * Supplies the Swahili wording for a point-of-sale help screen as one flat map from dotted keys to
 * plain strings; nothing here runs beyond building that object. Keys directly under help and under
 * help.support label the screen, its search box and a form for asking for support, while help.area
 * names the kinds of problem a person can report. The rest is a set of how-to topics, each made of
 * a title, a line of tags and numbered steps that share one key prefix. Those pieces are tied
 * together by their key spelling alone, so a topic is renamed by changing its whole group.
 */
import type { Texts } from '../texts.ts';

/**
 * Step numbers start at 1 and run without gaps: taking_sale has step.1 to step.5, kds stops at
 * step.2. When a step is removed, renumber those after it. Tags are lowercase words separated by
 * spaces, including loanwords such as "deposit" that the title may lack. Names inside “ ” quote
 * labels and buttons on other screens, so a label reworded there leaves the step pointing at
 * something the reader cannot find. The braces in help.support.sent mark a value filled in later:
 * with reference 42 it reads "Imetumwa · 42". Keep that name untranslated. Repeating a key in this
 * literal is a TypeScript error.
 */
export const help: Texts = {
  'help.title': 'Msaada',
  'help.tab.guide': 'Inavyofanya kazi',
  'help.tab.support': 'Omba msaada',
  'help.search': 'Unajaribu kufanya nini?',
  'help.empty.title': 'Hakuna kitu hapa kuhusu hilo',
  'help.manual': 'Fungua kitabu cha mwongozo',
  'help.support.area': 'Ni tatizo la aina gani',
  'help.support.subject': 'Kwa maneno machache',
  'help.support.contact': 'Jinsi ya kukufikia',
  'help.support.contact_hint': 'Si lazima — namba ya simu au barua pepe.',
  'help.support.send': 'Tuma kwa usaidizi',
  'help.support.sent': 'Imetumwa · {reference}',
  'help.support.failed': 'Imeshindwa kutuma',
  'help.empty.message': 'Jaribu maneno machache, au omba msaada kwenye kichupo kingine na mtu atakujibu.',
  'help.keys_note':
    'Vitufe vya kibodi ambavyo kaunta hutumia vimeandikwa kwenye vitufe vyake, na Ctrl K hufikia kila skrini kwa jina.',
  'help.manual_hint':
    'Kila kipengele, kilipo na jinsi ya kukitumia, hatua kwa hatua. Hufungua tovuti ya Zorvaline.',
  'help.support.intro':
    'Hii huenda kwa anayekuendeshea mfumo. Huandikwa kwanza kwenye kompyuta hii, hivyo haipotei duka likikosa mtandao na hutoka mara ukirudi.',
  'help.support.subject_placeholder': 'Printa ya risiti iliacha kufanya kazi baada ya sasisho',
  'help.support.body': 'Kilichotokea',
  'help.support.body_hint':
    'Ulichofanya, ulichotarajia, na kilichotokea badala yake. Toleo na skrini uliyokuwepo huambatishwa kwa ajili yako.',
  'help.support.sent_body':
    'Anayeendesha mfumo huu ameipata, kwenye kengele hapa na kwa barua pepe kama imeandaliwa.',
  'help.area.broken': 'Kitu kimeharibika',
  'help.area.cannot': 'Siwezi kufanya ninachohitaji',
  'help.area.figure': 'Takwimu inaonekana si sahihi',
  'help.area.hardware': 'Uchapishaji au vifaa',
  'help.area.other': 'Kingine',
  'help.topic.taking_sale.title': 'Kuuza',
  'help.topic.taking_sale.tags': 'kuuza malipo lipa taslimu kadi skani msimbopau risiti chenji kikapu mpesa',
  'help.topic.taking_sale.step.1': 'Fungua “Kaunta”. Kama hakuna zamu iliyo wazi, fungua moja kwanza kwa F7.',
  'help.topic.taking_sale.step.2': 'Skani kila bidhaa, gusa kigae chake, au bonyeza F1 na uandike jina lake.',
  'help.topic.taking_sale.step.3':
    'Gusa mstari kwenye kikapu ili kuubadilisha. F2 huongeza mteja. F6 hutoa punguzo la mauzo yote, ikiwa jukumu lako linaruhusu.',
  'help.topic.taking_sale.step.4':
    'Bonyeza F8 kulipa, chagua jinsi mteja analipa na, kwa pesa taslimu, weka kiasi unachopewa. Bonyeza F8 tena, kisha “Thibitisha”. Kwa pesa kamili, F9 hukupeleka moja kwa moja kwenye “Thibitisha”.',
  'help.topic.taking_sale.step.5':
    'Mpe mteja chenji inayoonyeshwa. “Chapisha risiti” huichapisha, na uko tayari kwa mteja anayefuata.',
  'help.topic.holding_sale.title': 'Kuweka mauzo kando na kuyarudia',
  'help.topic.holding_sale.tags': 'weka kando subirisha endelea baadaye kusubiri',
  'help.topic.holding_sale.step.1':
    'Bidhaa zikiwa kwenye kikapu, bonyeza F4 au “Weka kando”. Kikapu kiko huru kwa mteja anayefuata.',
  'help.topic.holding_sale.step.2': 'Bonyeza F3 au “Kando” ili kuona mauzo yanayosubiri.',
  'help.topic.holding_sale.step.3': 'Bonyeza “Endelea nayo” ili kurudisha moja kwenye kikapu.',
  'help.topic.refunds.title': 'Kurejesha pesa, kubatilisha na kutoa bure',
  'help.topic.refunds.tags': 'rejesha pesa rudisha batilisha ghairi kosa bure',
  'help.topic.refunds.step.1':
    'Ili kupokea bidhaa zilizorudishwa, bonyeza F1 kwenye kaunta, andika namba ya risiti na ubonyeze Enter, au fungua mauzo kwenye “Za karibuni” hapo au kwenye “Mauzo”. Bonyeza “Rudisha bidhaa”, kisha weka ngapi zinarudi na kwa nini.',
  'help.topic.refunds.step.2':
    'Ili kufuta mauzo yaliyofanywa kwa makosa, yafungue na ubonyeze “Batilisha”. Kurejesha pesa na kubatilisha, vyote huomba PIN ya msimamizi, ambayo huwekwa kwenye Mipangilio › Wasimamizi.',
  'help.topic.refunds.step.3':
    'Ili kutoa kitu bure, gusa mstari wake kwenye kaunta, bonyeza “Punguzo”, chagua “Toa bure” na useme kwa nini.',
  'help.topic.refunds.step.4':
    'Ili kutengua urejeshaji uliowekwa kimakosa, uza tena bidhaa zilezile, zilipwe kwa njia ile ile pesa zilivyorudishwa.',
  'help.topic.drawer.title': 'Kufungua na kufunga droo',
  'help.topic.drawer.tags': 'zamu droo pesa za kuanzia hesabu funga fungua ziada pungufu',
  'help.topic.drawer.step.1':
    'Kwenye kaunta bonyeza F7, kisha “Fungua zamu”. Weka “Pesa za kuanzia” na ubonyeze “Fungua zamu” tena.',
  'help.topic.drawer.step.2':
    'Rekodi pesa zinazoingia au kutoka kwenye droo bila mauzo kwa “Weka pesa” na “Toa pesa”, kwenye “Zamu”. Ukizitumia, ziweke pia kwenye “Matumizi” na uchague pesa hizo kwenye “Imelipwa kutoka”.',
  'help.topic.drawer.step.3':
    'Mwishoni, bonyeza “Funga zamu”, hesabu droo na uweke “Pesa zilizohesabiwa”. Unaona mara moja kama kuna ziada au pungufu.',
  'help.topic.drawer.step.4': 'Zamu za awali na ripoti zake ziko kwenye “Pesa na Zamu”, chini ya “Mauzo”.',
  'help.topic.drawer.step.5':
    'Pesa iliyokosekana kwenye hesabu inaweza kupatikana baadaye, kwa mfano kwa mpeleka bidhaa. Fungua zamu hiyo hapo, bonyeza “Sahihisha hesabu” na uweke hesabu pamoja na pesa hiyo. Kisha iweke kwenye droo kwa “Weka pesa”.',
  'help.topic.adding_stock.title': 'Kuongeza stoki na kuweka bei',
  'help.topic.adding_stock.tags': 'bidhaa bei gharama msimbopau mpya leta lahajedwali idadi rekebisha',
  'help.topic.adding_stock.step.1': 'Fungua “Bidhaa” na ubonyeze kitufe chenye alama ya kujumlisha.',
  'help.topic.adding_stock.step.2':
    'Weka jina lake, “Bei ya kununua” na “Bei ya kuuza”, na uskani msimbo wake kwenye “Msimbopau”.',
  'help.topic.adding_stock.step.3':
    'Weka “Stoki ya kuanzia”. Ukiulizwa “Zimetoka wapi?”, sema kama ni mpya. Weka pia “Kiwango cha kuagiza” ili ujulishwe inapokaribia kuisha, kisha uhifadhi.',
  'help.topic.adding_stock.step.4':
    'Kwa bidhaa nyingi kwa pamoja, hifadhi lahajedwali yako kama CSV na ubonyeze “Leta data”. Ili kusahihisha idadi baadaye, bonyeza “Rekebisha” kwenye “Stoki”.',
  'help.topic.counting.title': 'Kuhesabu rafu',
  'help.topic.counting.tags': 'hesabu stoki rafu kukosekana tofauti',
  'help.topic.counting.step.1': 'Fungua “Hesabu ya Stoki”, chini ya “Stoki”, na ubonyeze “Anza hesabu”.',
  'help.topic.counting.step.2':
    'Chagua “Hesabu kamili” au “Hesabu ya sehemu” na ubonyeze “Anza”. Ili kuhesabu baadhi ya bidhaa tu, zichague kwenye “Bidhaa” na ubonyeze “Hesabu”.',
  'help.topic.counting.step.3':
    'Chagua “Kwenye rafu, sasa” au “Kutoka orodha ya karatasi”, na uandike ulichohesabu kando ya kila bidhaa. “Hifadhi ulipofika” hukiweka kwa baadaye.',
  'help.topic.counting.step.4': 'Bonyeza “Tumia sasa” ili kuweka stoki kulingana na ulichohesabu.',
  'help.topic.buying.title': 'Kununua stoki zaidi',
  'help.topic.buying.tags': 'ununuzi oda msambazaji agiza pokea mzigo bidhaa',
  'help.topic.buying.step.1':
    'Kwenye “Manunuzi”, bonyeza “Oda mpya ya ununuzi”, au acha “Pendekeza cha kuagiza” ikokotoe kutoka mauzo yako.',
  'help.topic.buying.step.2':
    'Fungua oda, bonyeza “Idhinisha”, na “Weka kuwa imeagizwa” msambazaji akishaipata.',
  'help.topic.buying.step.3':
    'Bidhaa zikifika, bonyeza “Pokea bidhaa” na uweke zilizokuja. Stoki na deni lako kwa msambazaji huongezeka.',
  'help.topic.reading_day.title': 'Kusoma siku',
  'help.topic.reading_day.tags': 'dashibodi ripoti makusanyo faida muhtasari mwisho wa siku',
  'help.topic.reading_day.step.1':
    '“Dashibodi” huonyesha makusanyo, zinazouzwa zaidi na kinachohitaji uangalizi. Chagua kipindi juu yake.',
  'help.topic.reading_day.step.2':
    '“Ripoti” zina maelezo. Chagua ripoti na siku zake; “Pakua CSV” huihifadhi kwa lahajedwali.',
  'help.topic.reading_day.step.3':
    'Ili utumiwe muhtasari kila jioni, bonyeza “Ratiba mpya” kwenye Mipangilio › Arifa. Barua pepe au WhatsApp lazima iwekwe hapo kwanza.',
  'help.topic.offline.title': 'Kufanya kazi bila mtandao, na kusawazisha',
  'help.topic.offline.tags': 'intaneti muunganisho mtandao sawazisha wingu',
  'help.topic.offline.step.1':
    'Endelea kuuza: rekodi ziko kwenye kompyuta hii. Kaunta iliyounganishwa tu ndiyo inahitaji kaunta kuu iwe imewashwa.',
  'help.topic.offline.step.2':
    'Ujumbe na mabadiliko ya kompyuta nyingine husubiri, na hutoka yenyewe mtandao ukirudi.',
  'help.topic.offline.step.3':
    'Mipangilio › Usawazishaji huonyesha mabadiliko yanayosubiri bado, na “Sawazisha sasa” huyatuma mara moja. Ujumbe unaosubiri uko kwenye Mipangilio › Arifa.',
  'help.topic.permissions.title': 'Nani anaweza kufanya nini',
  'help.topic.permissions.tags': 'mtumiaji mfanyakazi jukumu ruhusa haki pin nenosiri msimamizi',
  'help.topic.permissions.step.1':
    'Fungua “Watumiaji na Majukumu”, chini ya “Mipangilio”, bonyeza “Ongeza mtu” na umpe jukumu, nenosiri na PIN.',
  'help.topic.permissions.step.2':
    'Bonyeza “Majukumu” ili kuona kila jukumu linaweza kufanya nini, na hapo “Jukumu jipya” ili kuunda lako.',
  'help.topic.permissions.step.3':
    'Kwenye kaunta, PIN ya msimamizi huruhusu kile ambacho mtu haruhusiwi kufanya peke yake, kama kurudisha pesa au punguzo la mstari mmoja. “Rekodi za ukaguzi”, pia chini ya “Mipangilio”, huonyesha nani alifanya nini.',
  'help.topic.own.title': 'Kuifanya iwe yako',
  'help.topic.own.tags': 'nembo rangi mandhari giza lugha maneno risiti moduli kipengele',
  'help.topic.own.step.1':
    'Weka nembo na rangi zako kwenye Mipangilio › Nembo na rangi, na uchague angavu au giza kwenye Mipangilio › Mwonekano.',
  'help.topic.own.step.2':
    'Buni risiti yako kwenye Mipangilio › Risiti, na ubadilishe neno lolote la skrini kwenye Mipangilio › Tafsiri.',
  'help.topic.own.step.3':
    'Washa na uzime vipengele kwenye Mipangilio › Moduli. Kabla ya kuanza kuuza, futa data ya mfano kwenye Mipangilio › Anza rasmi: futa data.',
  'help.topic.restaurant.title': 'Meza, oda na jikoni',
  'help.topic.restaurant.tags': 'meza oda mhudumu jikoni bili gawa mgeni ukumbi',
  'help.topic.restaurant.step.1': 'Kwenye “Meza”, gusa meza iliyo wazi na useme kuna wageni wangapi.',
  'help.topic.restaurant.step.2':
    'Gusa vyakula na uvitume jikoni. Chapisha kila tiketi inayoonekana, au ifunge kama jikoni kuna skrini; “Hamisha”, “Unganisha” na “Gawa” ziko kwenye oda.',
  'help.topic.restaurant.step.3':
    'Wageni wanapotaka kulipa, bonyeza kitufe chenye kiasi cha bili kisha “Lipisha kwenye kaunta”.',
  'help.topic.restaurant.step.4':
    'Kwenye kaunta, ingiza vyakula, bonyeza “Meza” kisha “Kubeba”, na uvitume jikoni. Kinacholipiwa moja kwa moja kwenye kaunta hakifiki jikoni.',
  'help.topic.kds.title': 'Skrini ya jikoni',
  'help.topic.kds.tags': 'jikoni skrini tiketi kituo mpishi tayari kuhudumiwa',
  'help.topic.kds.step.1':
    'Fungua “Jikoni”, au bonyeza “Skrini ya jikoni” kwenye “Meza” kwa dirisha lake. Chagua kituo chako juu.',
  'help.topic.kds.step.2':
    'Bonyeza “Kubali” unapoanza tiketi, “Tayari” inapoweza kuchukuliwa, na “Imehudumiwa” ikishaondoka.',
  'help.topic.laundry.title': 'Tiketi za dobi',
  'help.topic.laundry.tags': 'dobi kufua dry cleaning nguo tiketi kuchukua',
  'help.topic.laundry.step.1':
    'Kwenye “Tiketi”, bonyeza “Tiketi mpya”, chagua mteja na uongeze kila nguo na huduma yake.',
  'help.topic.laundry.step.2': 'Fungua tiketi ili kuisogeza hatua kwa hatua hadi iwe “Tayari”.',
  'help.topic.laundry.step.3':
    'Mteja anapokuja kuchukua, ilipishe kwenye kaunta kutoka kwenye tiketi, au kwa F5 kwenye kaunta. Ili kulipwa kiasi kabla ya hapo, jaza “Malipo ya awali ya kuomba” kwenye tiketi.',
  'help.topic.repair.title': 'Kazi za ukarabati',
  'help.topic.repair.tags': 'ukarabati kazi kifaa simu hitilafu fundi spea',
  'help.topic.repair.step.1':
    'Kwenye “Kazi za ukarabati”, bonyeza “Kazi mpya” na uweke mteja, kifaa na “Hitilafu iliyoripotiwa”.',
  'help.topic.repair.step.2':
    'Fungua kazi ili kubadilisha hatua yake. “Ongeza spea” huchukua spea kwenye stoki, na “Hariri” ina uchunguzi na ufundi.',
  'help.topic.repair.step.3':
    'Ikiwa tayari, ilipishe kwenye kaunta kutoka kwenye kazi, au kwa F5 kwenye kaunta.',
  'help.topic.pharmacy.title': 'Kutoa dawa na kuisha muda',
  'help.topic.pharmacy.tags': 'duka la dawa cheti dawa bechi kuisha muda kutoa rejista',
  'help.topic.pharmacy.step.1':
    'Fungua “Utoaji wa dawa”, chini ya “Stoki”, na uongeze dawa. Bechi inayoisha muda kwanza huchukuliwa kwanza.',
  'help.topic.pharmacy.step.2':
    'Kwa dawa ya kudhibitiwa, weka daktari na namba ya cheti cha daktari. Kisha ilipishe kwenye kaunta.',
  'help.topic.pharmacy.step.3':
    '“Kuisha muda” huorodhesha bechi zinazokaribia kuisha muda, na “Rejista” dawa zilizotolewa. Zima “Za kudhibitiwa tu” hapo ili kuona zote.',
  'help.topic.warehouse.title': 'Kukusanya, kufungasha na kutuma',
  'help.topic.warehouse.tags': 'ghala rafu kukusanya kufungasha kutuma kupanga',
  'help.topic.warehouse.step.1':
    'Fungua “Ghala”, chini ya “Stoki”. Ongeza rafu zako kwenye “Rafu”, kisha bonyeza “Panga” kando ya bidhaa zilizofika.',
  'help.topic.warehouse.step.2':
    'Kwenye “Kukusanya”, bonyeza “Orodha mpya ya kukusanya” na uongeze bidhaa. Zikiwa zimeshauzwa, andika namba ya risiti kwenye “Rejea”, la sivyo zitatoka kwenye stoki mara mbili. Kusanya kila mstari kutoka rafu yake, kisha fungasha na utume.',
  'help.topic.deliveries.title': 'Usafirishaji',
  'help.topic.deliveries.tags': 'usafirishaji dereva boda anwani kutuma kupeleka',
  'help.topic.deliveries.step.1':
    'Ongeza mteja kwenye mauzo kwa F2. Mauzo yakikamilika, bonyeza “Tuma kwa usafirishaji”, weka anwani na ubonyeze “Tuma”.',
  'help.topic.deliveries.step.2':
    'Kwenye “Usafirishaji”, taja dereva na ubonyeze “Tuma”. Bonyeza “Umefika” mzigo ukifika.',
  'help.topic.appointments.title': 'Miadi',
  'help.topic.appointments.tags': 'miadi kupanga kalenda huduma mteja',
  'help.topic.appointments.step.1':
    'Kwenye “Miadi”, chagua siku na ubonyeze “Panga miadi”. Weka mteja, huduma na saa.',
  'help.topic.appointments.step.2':
    'Bonyeza “Amefika” mteja anapofika na “Imekamilika” unapomaliza, kisha “Lipisha kwenye kaunta”.',
  'help.topic.layby.title': 'Lipa kidogo kidogo',
  'help.topic.layby.tags': 'lipa kidogo kidogo mdogo mdogo awamu malipo ya awali kulipa baadaye layby',
  'help.topic.layby.step.1':
    'Ingiza bidhaa na uongeze mteja kwa F2. Kisha bonyeza F3, chagua “Anza lipa kidogo kidogo” na upokee malipo ya awali.',
  'help.topic.layby.step.2':
    'Ipate tena kwenye “Kando”: “Lipa” hupokea malipo mengine, na “Kabidhi” hurudisha bidhaa kwenye kikapu, ambapo F8 hupokea kilichobaki. Bidhaa huchukuliwa pale mpango ulipoanzia.',
  'help.topic.serials.title': 'Namba za serial na IMEI',
  'help.topic.serials.tags': 'serial imei dhamana kipande kifaa',
  'help.topic.serials.step.1':
    'Hariri bidhaa, washa “Kila kipande kina namba ya serial” na uhifadhi. Skani namba unapopokea bidhaa, au hariri bidhaa tena na uziongeze kwenye “Namba za serial”.',
  'help.topic.serials.step.2':
    'Kaunta huuliza unakabidhi kipande kipi. Ctrl K hupata namba ya serial tena baadaye.',
  'help.topic.backups.title': 'Kuiweka salama',
  'help.topic.backups.tags': 'nakala rejesha bekapu usb wingu kupotea',
  'help.topic.backups.step.1':
    'Kwenye Mipangilio › Nakala za akiba, washa “Hifadhi nakala kila siku” na uchague folda, bora iwe kwenye diski nyingine.',
  'help.topic.backups.step.2':
    '“Hifadhi nakala sasa” hutengeneza nakala mara moja. Ukiwa na akaunti ya wingu, “Pia weka nakala mtandaoni” hukulinda dhidi ya wizi na moto.',
  'help.topic.backups.step.3':
    'Ili kurudia nakala, bonyeza “Rejesha” kando yake. Kilichoingizwa baada ya nakala hiyo hakitakuwepo tena kwenye programu.',
  'help.topic.till_trade_work.title': 'Kulipisha tiketi, kazi na oda kwenye kaunta',
  'help.topic.till_trade_work.tags': 'kazi tiketi oda lipisha salio kuchukua bili',
  'help.topic.till_trade_work.step.1': 'Kwenye kaunta, bonyeza F5 au “Kazi zilizo wazi”.',
  'help.topic.till_trade_work.step.2':
    'Tafuta tiketi, kazi au oda kwa namba yake, au kwa jina au simu ya mteja.',
  'help.topic.till_trade_work.step.3': 'Ichague. Ukiulizwa “Kinacholipwa sasa”, chagua “Salio”.',
  'help.topic.till_trade_work.step.4':
    'Mistari yake huingia kwenye kikapu, ikitolewa malipo ya awali yaliyolipwa. Unaweza kuongeza bidhaa nyingine.',
  'help.topic.till_trade_work.step.5': 'Bonyeza F8 na upokee malipo kama mauzo mengine yoyote.',
  'help.topic.till_trade_work.step.6':
    'Kazi huwekwa kuwa imelipwa, na tiketi au kazi ya ukarabati kuwa imechukuliwa. Mauzo yakibatilishwa, inakuwa wazi tena.',
  'help.topic.till_deposits.title': 'Kupokea malipo ya awali kwenye kaunta',
  'help.topic.till_deposits.tags': 'malipo ya awali kutanguliza sehemu ya malipo deposit',
  'help.topic.till_deposits.step.1':
    'Kikapu kikiwa tupu, bonyeza F5 na uchague tiketi, kazi au oda. Kazi ya ukarabati ambayo haiko tayari huorodheshwa tu kama ina “Malipo ya awali ya kuomba”.',
  'help.topic.till_deposits.step.2':
    'Ukiulizwa “Kinacholipwa sasa”, chagua “Malipo ya awali”. Kisha weka kiasi na ubonyeze “Ongeza kwenye mauzo”.',
  'help.topic.till_deposits.step.3':
    'Bonyeza F8, chagua jinsi yanavyolipwa na, kwa pesa taslimu, weka kiasi unachopewa. Bonyeza “Pokea malipo ya awali”, kisha “Thibitisha”. Malipo ya awali hayawezi kulipwa pamoja na bidhaa nyingine.',
  'help.topic.till_deposits.step.4': 'Mteja hupata risiti ya malipo ya awali.',
  'help.topic.till_deposits.step.5': 'Kazi inapolipishwa, malipo ya awali hupunguzwa kwenye bili.',
  'help.topic.working_hours.title': 'Kubadilisha saa za kazi',
  'help.topic.working_hours.tags': 'saa za kazi saa za ziada kuchelewa zamu mishahara',
  'help.topic.working_hours.step.1': 'Kwenye “Watu”, fungua “Maandalizi” na uweke saa mpya.',
  'help.topic.working_hours.step.2':
    'Ukiona “Saa hizi zinaanza tarehe”, chagua siku yake ya kwanza. Kurekebisha kosa, chagua siku ya kwanza iliyokuwa na kosa.',
  'help.topic.working_hours.step.3':
    'Kama mishahara ya siku hizo imeandaliwa lakini haijalipwa, ifungue, bonyeza “Tupa” na uiandae tena.',
};
