/*
 * Supplies the Hausa wording for the help screens as one flat map from dotted message keys to
 * display strings. The keys fall into three families: labels and hints for the guide and the
 * support form, the problem areas a support request can be filed under, and the guide topics. A
 * topic is not a nested object; its title, tags and numbered steps are tied together purely by a
 * shared key prefix. Nothing here runs beyond building the object, and the import is type-only, so
 * it is erased and adds no runtime dependency.
 */
import type { Texts } from '../texts.ts';

/**
 * Keys are identifiers and stay untranslated; only values are Hausa. Steps count from 1 without
 * gaps, two to six per topic: help.topic.kds ends at step.2, help.topic.till_trade_work at step.6.
 * Removing a middle step means renumbering those after it. Tags values are loose words separated
 * by spaces, not sentences. Keep {reference} in help.support.sent spelled exactly, as it is a
 * placeholder, not Hausa. Text in curly quotes inside steps names on-screen labels, and F-keys
 * name shortcuts, so both must change when the screens do. Curly quotes and apostrophes also avoid
 * ending the single-quoted literals.
 */
export const help: Texts = {
  'help.title': 'Taimako',
  'help.tab.guide': 'Yadda yake aiki',
  'help.tab.support': 'Nemi taimako',
  'help.search': 'Me kake so ka yi?',
  'help.empty.title': 'Babu komai a nan game da wannan',
  'help.manual': 'Buɗe littafin amfani',
  'help.support.area': 'Wace irin matsala',
  'help.support.subject': 'A taƙaice',
  'help.support.contact': 'Yadda za a same ka',
  'help.support.contact_hint': 'Ba dole ba — lambar waya ko adireshin imel.',
  'help.support.send': 'Aika wa tallafi',
  'help.support.sent': 'An aika · {reference}',
  'help.support.failed': 'Ba a iya aika wannan ba',
  'help.empty.message': 'Gwada kalmomi kaɗan, ko ka nemi taimako a ɗayan shafin, wani zai ba ka amsa.',
  'help.keys_note':
    'Madannan da kanta ke amsawa na rubuce a maɓallanta, Ctrl K kuma na kai ka kowane shafi da sunansa.',
  'help.manual_hint':
    'Kowane fasali, inda yake da yadda ake amfani da shi, mataki bayan mataki. Yana buɗe shafin Zorvaline.',
  'help.support.intro':
    'Wannan na zuwa ga wanda ke kula maka da tsarin. Ana fara rubuta shi a wannan kwamfuta, don haka ba ya ɓacewa idan babu intanet, yana tafiya da zarar an samu.',
  'help.support.subject_placeholder': 'Firintar rasit ta tsaya bayan sabuntawa',
  'help.support.body': 'Abin da ya faru',
  'help.support.body_hint':
    'Abin da ka yi, abin da ka yi tsammani, da abin da ya faru maimakon haka. Ana haɗa maka siga da shafin da kake.',
  'help.support.sent_body': 'Wanda ke kula da tsarin ya samu, a ƙararrawar nan da ta imel idan an shirya.',
  'help.area.broken': 'Wani abu ya lalace',
  'help.area.cannot': 'Ba zan iya yin abin da nake buƙata ba',
  'help.area.figure': 'Wata lamba ba ta yi daidai ba',
  'help.area.hardware': 'Bugawa ko na’ura',
  'help.area.other': 'Wani abu daban',
  'help.topic.taking_sale.title': 'Yin ciniki',
  'help.topic.taking_sale.tags': 'sayarwa ciniki biya kuɗi kati sikan barkod rasit canji kwando',
  'help.topic.taking_sale.step.1': 'Buɗe “Kanta”. Idan babu shifti a buɗe, fara buɗe ɗaya da F7.',
  'help.topic.taking_sale.step.2': 'Sikan kowane kaya, taɓa akwatinsa, ko danna F1 ka rubuta sunansa.',
  'help.topic.taking_sale.step.3':
    'Taɓa layi a kwando don canja shi. F2 na ƙara kwastoma. F6 na ba da rangwame a kan duk cinikin, idan muƙaminka ya yarda.',
  'help.topic.taking_sale.step.4':
    'Danna F8 don biya, zaɓi yadda kwastoma ke biya, kuma idan tsabar kuɗi ne, shigar da abin da aka ba ka. Ka sake danna F8, sannan “Tabbatar”. Idan tsabar kuɗin daidai ne, F9 na kai ka kai tsaye zuwa “Tabbatar”.',
  'help.topic.taking_sale.step.5':
    'Bayar da canjin da aka nuna. “Buga rasit” na buga shi, sai ka shirya don kwastoma na gaba.',
  'help.topic.holding_sale.title': 'Dakatar da ciniki da komawa gare shi',
  'help.topic.holding_sale.tags': 'dakatar ajiye gefe ci gaba daga baya jira',
  'help.topic.holding_sale.step.1':
    'Idan kaya na kwando, danna F4 ko “Dakatar”. Kwandon zai zama babu komai don kwastoma na gaba.',
  'help.topic.holding_sale.step.2': 'Danna F3 ko “An dakatar” don ganin cinikin da ke jira.',
  'help.topic.holding_sale.step.3': 'Danna “Ci gaba” don mayar da ɗaya cikin kwando.',
  'help.topic.refunds.title': 'Mayar da kuɗi, sokewa da bayar kyauta',
  'help.topic.refunds.tags': 'mayar da kuɗi dawo da kaya soke kuskure kyauta',
  'help.topic.refunds.step.1':
    'Don karɓar kayan da aka dawo da su, danna F1 a kanta, rubuta lambar rasitin ka danna Enter, ko buɗe cinikin a “Na ɗazu” a can ko a “Ciniki”. Danna “Mayar da kaya”, ka shigar da nawa suka dawo da dalili.',
  'help.topic.refunds.step.2':
    'Don soke cinikin da aka yi bisa kuskure, buɗe shi ka danna “Soke”. Mayar da kuɗi da sokewa duka na neman PIN na mai kulawa, wanda ake sawa a Saituna › Masu kulawa.',
  'help.topic.refunds.step.3':
    'Don bayar da wani abu kyauta, taɓa layinsa a kanta, danna “Ragi”, zaɓi “Bayar kyauta” ka faɗi dalili.',
  'help.topic.refunds.step.4':
    'Don soke dawowar kaya da aka shigar bisa kuskure, sake sayar da kayan, a biya ta hanyar da aka mayar da kuɗin.',
  'help.topic.drawer.title': 'Buɗewa da rufe aljihun kuɗi',
  'help.topic.drawer.tags': 'shifti kanta kuɗin farawa ƙidaya rufe buɗe rara giɓi',
  'help.topic.drawer.step.1':
    'A kanta danna F7, sannan “Buɗe shifti”. Shigar da “Kuɗin farawa” ka danna “Buɗe shifti”.',
  'help.topic.drawer.step.2':
    'Rubuta kuɗin da suka shiga ko suka fita daga aljihu ba tare da ciniki ba da “Shigar da kuɗi” da “Fitar da kuɗi”, a “Shifti”. Idan ka kashe su, shigar da su a “Kashe kuɗi” ma, ka zaɓi waɗannan kuɗin a “An biya daga”.',
  'help.topic.drawer.step.3':
    'A ƙarshe, danna “Rufe shifti”, ƙidaya aljihu ka shigar da “Kuɗin da aka ƙidaya”. Za ka ga nan take ko akwai rara ko giɓi.',
  'help.topic.drawer.step.4': 'Shiftin baya da rahotanninsu na “Kuɗi da shifti”, a ƙarƙashin “Ciniki”.',
  'help.topic.drawer.step.5':
    'Kuɗin da suka ɓace a ƙidaya na iya bayyana daga baya, misali a hannun mai kai kaya. Buɗe wannan shiftin a can, danna “Gyara ƙidaya” ka shigar da ƙidayar tare da kuɗin. Sannan saka su a aljihun tebur da “Shigar da kuɗi”.',
  'help.topic.adding_stock.title': 'Ƙara kaya da sa musu farashi',
  'help.topic.adding_stock.tags': 'kaya farashi barkod sabo shigo da fayil yawa gyara',
  'help.topic.adding_stock.step.1': 'Buɗe “Kayayyaki” ka danna maɓallin da ke da alamar ƙari.',
  'help.topic.adding_stock.step.2':
    'Shigar da sunansa, “Farashin saye” da “Farashin sayarwa”, ka sikan lambarsa a cikin “Barkod”.',
  'help.topic.adding_stock.step.3':
    'Shigar da “Yawan farko”. Idan an tambaye ka “Daga ina ya fito?”, faɗi ko sabo ne. Sa “Matakin sake saye” don a sanar da kai idan ya kusa ƙarewa, sannan ka adana.',
  'help.topic.adding_stock.step.4':
    'Don kaya da yawa a lokaci ɗaya, adana teburinka a matsayin CSV ka danna “Shigo da fayil”. Don gyara yawa daga baya, danna “Gyara yawa” a “Kayan ajiya”.',
  'help.topic.counting.title': 'Ƙidaya kayan shago',
  'help.topic.counting.tags': 'ƙidaya kaya shago ya ɓace bambanci',
  'help.topic.counting.step.1': 'Buɗe “Ƙidayar kaya”, a ƙarƙashin “Kayan ajiya”, ka danna “Fara ƙidaya”.',
  'help.topic.counting.step.2':
    'Zaɓi “Cikakkiyar ƙidaya” ko “Ƙidayar ɓangare” ka danna “Fara”. Don ƙidaya wasu kaya kaɗai, zaɓe su a “Kayayyaki” ka danna “Ƙidaya”.',
  'help.topic.counting.step.3':
    'Zaɓi “A gaban kantoci, yanzu” ko “Daga jeri na takarda”, ka rubuta abin da ka ƙidaya a gefen kowane kaya. “Adana abin da aka yi” na ajiye shi don daga baya.',
  'help.topic.counting.step.4': 'Danna “Yi amfani da ita yanzu” don sa yawan kaya ya zama abin da ka ƙidaya.',
  'help.topic.buying.title': 'Sayen ƙarin kaya',
  'help.topic.buying.tags': 'saye oda mai kawo kaya sake saye karɓa kaya sari',
  'help.topic.buying.step.1':
    'A “Saye”, danna “Sabuwar odar saye”, ko ka bar “Shawarar saye” ta lissafa daga cinikinka.',
  'help.topic.buying.step.2':
    'Buɗe odar, danna “Amince”, sannan “Nuna an yi oda” idan mai kawo kaya ya samu.',
  'help.topic.buying.step.3':
    'Idan kayan suka iso, danna “Karɓi kaya” ka shigar da abin da ya zo. Yawan kaya da bashin mai kawo kaya za su ƙaru.',
  'help.topic.reading_day.title': 'Karanta cinikin rana',
  'help.topic.reading_day.tags': 'allon bayanai rahoto ciniki riba taƙaitawa ƙarshen rana fitar da fayil',
  'help.topic.reading_day.step.1':
    '“Allon bayanai” na nuna kuɗin ciniki, kayan da suka fi tafiya da abin da ke buƙatar kulawa. Zaɓi lokaci a samansa.',
  'help.topic.reading_day.step.2':
    '“Rahotanni” na da cikakken bayani. Zaɓi rahoto da ranakunsa; “Fitar da CSV” na adana shi a fayil.',
  'help.topic.reading_day.step.3':
    'Don a riƙa aiko maka taƙaitawa kowace yamma, danna “Sabon lokaci” a Saituna › Sanarwa. Dole a fara saita imel ko WhatsApp a can.',
  'help.topic.offline.title': 'Aiki babu intanet, da cim ma',
  'help.topic.offline.tags': 'intanet haɗi network daidaitawa gajimare',
  'help.topic.offline.step.1':
    'Ci gaba da sayarwa: bayanai na wannan kwamfuta. Kantar da aka haɗa ce kaɗai ke buƙatar babbar kantarta ta kasance a kunne.',
  'help.topic.offline.step.2':
    'Saƙonni da canje-canjen sauran kwamfutoci na jira, suna tafiya da kansu idan haɗi ya dawo.',
  'help.topic.offline.step.3':
    'Saituna › Daidaitawa na nuna canje-canjen da ke jira har yanzu, kuma “Daidaita yanzu” na tura su nan take. Saƙonnin da ke jira suna a Saituna › Sanarwa.',
  'help.topic.permissions.title': 'Wa ke iya yin me',
  'help.topic.permissions.tags': 'mai amfani ma’aikata muƙami izini pin kalmar sirri mai kulawa',
  'help.topic.permissions.step.1':
    'Buɗe “Mutane da muƙamai”, a ƙarƙashin “Saituna”, danna “Ƙara mutum” ka ba shi muƙami, kalmar sirri da PIN.',
  'help.topic.permissions.step.2':
    'Danna “Muƙamai” don ganin abin da kowane muƙami ke iya yi, a can kuma “Sabon muƙami” don yin naka.',
  'help.topic.permissions.step.3':
    'A kanta, PIN na mai kulawa na ba da izinin abin da wani ba zai iya yi shi kaɗai ba, kamar mayar da kuɗi ko rangwame a kan layi guda. “Tarihin ayyuka”, shi ma a ƙarƙashin “Saituna”, na nuna wa ya yi me.',
  'help.topic.own.title': 'Mai da shi naka',
  'help.topic.own.tags': 'tambari launi kala duhu harshe kalmomi rasit sashe fasali',
  'help.topic.own.step.1':
    'Sa tambarinka da launukanka a Saituna › Alamar kasuwanci, ka zaɓi haske ko duhu a Saituna › Kamanni.',
  'help.topic.own.step.2':
    'Tsara rasitinka a Saituna › Rasitai, ka canja kowace kalma a allo a Saituna › Fassara.',
  'help.topic.own.step.3':
    'Kunna da kashe fasaloli a Saituna › Sassa. Kafin ka fara ciniki, share bayanan misali a Saituna › Fara ciniki: share bayanai.',
  'help.topic.restaurant.title': 'Tebura, oda da kicin',
  'help.topic.restaurant.tags': 'tebur oda mai kawo abinci kicin bil raba baƙo',
  'help.topic.restaurant.step.1': 'A “Tebura”, taɓa teburin da ba kowa ka faɗi yawan baƙi.',
  'help.topic.restaurant.step.2':
    'Taɓa abincin ka aika shi kicin. Buga kowane tikitin da ya fito, ko rufe shi idan kicin na da allo; “Matsar”, “Haɗa” da “Raba” na cikin odar.',
  'help.topic.restaurant.step.3':
    'Idan baƙi na son biya, danna maɓallin da ke ɗauke da kuɗin bil sannan “Karɓi kuɗi a kanta”.',
  'help.topic.restaurant.step.4':
    'A kanta, shigar da abincin, danna “Tebura” sannan “A tafi da shi”, kuma ka tura su kicin. Abin da aka biya kai tsaye a kanta ba ya zuwa kicin.',
  'help.topic.kds.title': 'Allon kicin',
  'help.topic.kds.tags': 'kicin allo tikiti sashe girki ya shirya an kawo',
  'help.topic.kds.step.1':
    'Buɗe “Kicin”, ko danna “Allon kicin” a “Tebura” don buɗe shi a tagarsa. Zaɓi sashenka a sama.',
  'help.topic.kds.step.2':
    'Danna “Karɓa” idan ka fara tikiti, “Ya shirya” idan za a iya ɗauka, da “An kawo” idan ya tafi.',
  'help.topic.laundry.title': 'Tikitocin wanki',
  'help.topic.laundry.tags': 'wanki guga busasshen wanki tufa tikiti ɗauka karɓa',
  'help.topic.laundry.step.1':
    'A “Tikitoci”, danna “Sabon tikiti”, zaɓi kwastoma ka ƙara kowace tufa da aikinta.',
  'help.topic.laundry.step.2': 'Buɗe tikitin don kai shi daga mataki zuwa mataki har ya zama “Ya shirya”.',
  'help.topic.laundry.step.3':
    'Idan kwastoma ya zo karɓa, karɓi kuɗinsa a kanta daga tikitin, ko da F5 a kanta. Don karɓar wani kuɗi kafin lokacin, cika “Kafin alƙalami da za a nema” na tikitin.',
  'help.topic.repair.title': 'Ayyukan gyara',
  'help.topic.repair.tags': 'gyara aiki na’ura waya matsala mai gyara kayan gyara',
  'help.topic.repair.step.1':
    'A “Gyare-gyare”, danna “Sabon gyara” ka shigar da kwastoma, abin da “Matsalar da aka faɗa”.',
  'help.topic.repair.step.2':
    'Buɗe gyaran don canja matakinsa. “Ƙara kayan gyara” na ɗauko kaya daga ajiya, “Gyara” kuma na ɗauke da binciken matsala da kuɗin aiki.',
  'help.topic.repair.step.3': 'Idan ya shirya, karɓi kuɗinsa a kanta daga gyaran, ko da F5 a kanta.',
  'help.topic.pharmacy.title': 'Bayar da magani da ƙarewar wa’adi',
  'help.topic.pharmacy.tags': 'kantin magani takardar magani batch ƙarewa rajista',
  'help.topic.pharmacy.step.1':
    'Buɗe “Bayar da magani”, a ƙarƙashin “Kayan ajiya”, ka ƙara magungunan. Ana fara ɗaukar batch da zai fara ƙarewa.',
  'help.topic.pharmacy.step.2':
    'Don maganin takarda kaɗai, shigar da likita mai rubutu da lambar takardar magani. Sannan ka karɓi kuɗinsa a kanta.',
  'help.topic.pharmacy.step.3':
    '“Ƙarewar wa’adi” na jera batch da suka kusa ƙarewa, “Rajista” kuma na jera abin da aka bayar. Kashe “Na takarda kaɗai” a can don ganin duka.',
  'help.topic.warehouse.title': 'Tattarawa, shiryawa da aikawa',
  'help.topic.warehouse.tags': 'sito gurbi tattarawa shiryawa aikawa jerawa',
  'help.topic.warehouse.step.1':
    'Buɗe “Sito”, a ƙarƙashin “Kayan ajiya”. Ƙara wuraren ajiyarka a “Gurabe”, sannan danna “Jera” a gefen kayan da suka iso.',
  'help.topic.warehouse.step.2':
    'A “Tattarawa”, danna “Sabon jerin tattarawa” ka ƙara kayan. Idan an riga an sayar da su, shigar da lambar rasitin a “Lamba”, in ba haka ba za su fita daga ajiya sau biyu. Ɗauko kowane layi daga gurbinsa, sannan ka shirya kayan ka aika su.',
  'help.topic.deliveries.title': 'Kai kaya',
  'help.topic.deliveries.tags': 'kai kaya mai kaiwa adireshi aikawa ɗan acaɓa',
  'help.topic.deliveries.step.1':
    'Ƙara kwastoma a cinikin da F2. Idan cinikin ya gama, danna “A kai wa kwastoma”, shigar da adireshi ka danna “Aika”.',
  'help.topic.deliveries.step.2':
    'A “Kai kaya”, rubuta sunan mai kaiwa ka danna “Aika”. Danna “An kai” idan ya isa.',
  'help.topic.appointments.title': 'Alƙawura',
  'help.topic.appointments.tags': 'alƙawari littafi kalanda aiki kwastoma',
  'help.topic.appointments.step.1':
    'A “Alƙawura”, zaɓi rana ka danna “Yi alƙawari”. Shigar da kwastoma, aiki da lokaci.',
  'help.topic.appointments.step.2':
    'Danna “Ya iso” idan kwastoma ya zo, “An gama” idan ka gama, sannan “Karɓi kuɗi a kanta”.',
  'help.topic.layby.title': 'Ajiyar kaya',
  'help.topic.layby.tags': 'ajiyar kaya biya kaɗan-kaɗan kafin alƙalami biya daga baya',
  'help.topic.layby.step.1':
    'Shigar da kayan ka ƙara kwastoma da F2. Sannan danna F3, zaɓi “Fara ajiyar kaya” ka karɓi kafin alƙalami.',
  'help.topic.layby.step.2':
    'Za ka same ta a “An dakatar”: “Biya” na karɓar wani biya, “Bayar da kaya” kuma na mayar da kayan cikin kwando, inda F8 ke karɓar sauran kuɗin. Ana karɓar ta ne inda aka fara ta.',
  'help.topic.serials.title': 'Lambobin siriyal da IMEI',
  'help.topic.serials.tags': 'siriyal imei garanti guda na’ura',
  'help.topic.serials.step.1':
    'Gyara kayan, kunna “Kowane guda na da lambar siriyal” ka adana. Sikan lambobin idan ka karɓi kaya, ko ka sake gyara kayan ka ƙara su a “Lambobin siriyal”.',
  'help.topic.serials.step.2':
    'Kanta na tambayar wane guda kake bayarwa. Ctrl K na sake nemo lambar siriyal daga baya.',
  'help.topic.backups.title': 'Kiyaye shi lafiya',
  'help.topic.backups.tags': 'kwafi ajiya maido usb gajimare ya ɓace',
  'help.topic.backups.step.1':
    'A Saituna › Kwafin ajiya, kunna “Yi kwafi kowace rana” ka zaɓi wuri, ya fi kyau a wani faifai.',
  'help.topic.backups.step.2':
    '“Yi kwafi yanzu” na yin kwafi nan take. Idan kana da asusun gajimare, “A kuma ajiye kwafi a intanet” na kare shi daga sata da gobara.',
  'help.topic.backups.step.3':
    'Don komawa wani kwafi, danna “Maido” a gefensa. Abin da aka shigar bayan kwafin ba zai ƙara kasancewa a manhajar ba.',
  'help.topic.till_trade_work.title': 'Karɓar kuɗin tikitoci, gyara da oda a kanta',
  'help.topic.till_trade_work.tags': 'aiki tikiti gyara oda karɓi kuɗi ragowa bil',
  'help.topic.till_trade_work.step.1': 'A kanta, danna F5 ko “Ayyukan da ke jiran biya”.',
  'help.topic.till_trade_work.step.2':
    'Nemi tikiti, gyara ko oda da lambarsa, ko da sunan kwastoma ko wayarsa.',
  'help.topic.till_trade_work.step.3':
    'Zaɓe shi. Idan an tambaye ka “Abin da za a biya yanzu”, zaɓi “Ragowa”.',
  'help.topic.till_trade_work.step.4':
    'Layukansa za su shiga kwando, ban da duk kafin alƙalami da aka biya. Kana iya ƙara wasu kaya.',
  'help.topic.till_trade_work.step.5': 'Danna F8 ka karɓi kuɗi kamar kowane ciniki.',
  'help.topic.till_trade_work.step.6':
    'Za a nuna an biya aikin, kuma an karɓi tikiti ko aikin gyara. Idan an soke cinikin, zai sake buɗewa.',
  'help.topic.till_deposits.title': 'Karɓar kafin alƙalami a kanta',
  'help.topic.till_deposits.tags': 'kafin alƙalami kuɗin gaba ɓangaren biya',
  'help.topic.till_deposits.step.1':
    'Da kwando babu komai, danna F5 ka zaɓi tikiti, gyara ko oda. Aikin gyaran da bai shirya ba na fitowa ne kaɗai idan yana da “Kafin alƙalami da za a nema”.',
  'help.topic.till_deposits.step.2':
    'Idan an tambaye ka “Abin da za a biya yanzu”, zaɓi “Kafin alƙalami”. Sannan shigar da kuɗin ka danna “Ƙara a ciniki”.',
  'help.topic.till_deposits.step.3':
    'Danna F8, zaɓi yadda ake biya, kuma idan tsabar kuɗi ne, shigar da abin da aka ba ka. Danna “Karɓi kafin alƙalami”, sannan “Tabbatar”. Ba a biyan kafin alƙalami tare da wasu kaya.',
  'help.topic.till_deposits.step.4': 'Kwastoma zai samu rasitin kafin alƙalami.',
  'help.topic.till_deposits.step.5':
    'Idan aka karɓi kuɗin aikin, za a cire kafin alƙalamin daga abin da zai biya.',
  'help.topic.working_hours.title': 'Canza lokutan aiki',
  'help.topic.working_hours.tags': 'lokutan aiki ƙarin lokaci makara albashi',
  'help.topic.working_hours.step.1': 'A “Bayanan ma’aikata”, buɗe “Shiryawa” ka shigar da sababbin lokutan.',
  'help.topic.working_hours.step.2':
    'Idan ka ga “Waɗannan lokutan sun fara daga”, zaɓi ranarsu ta farko. Don gyara kuskure, zaɓi ranar farko da take da kuskure.',
  'help.topic.working_hours.step.3':
    'Idan an shirya albashin waɗannan kwanaki amma ba a biya ba, buɗe shi, danna “Watsar” ka sake shirya shi.',
};
