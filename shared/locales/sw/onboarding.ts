/*
 * Swahili wording for first-time setup, held as one flat table from message key to text. It covers
 * the setup steps from language to first administrator, plus two ways to carry on an existing
 * business: opening its latest online copy with a recovery key or passphrase, or joining by
 * business code so that an open till sends its books. The table holds no logic; limits and menu
 * paths appear here only as words. Keys are the link to the other languages, and by the rule
 * stated on Texts a key left out here falls back to English.
 */
import type { Texts } from '../texts.ts';

/**
 * Names in braces are slots filled at run time, so they stay untranslated: step 2 of 7 reads
 * "Hatua 2 kati ya 7". onboarding.existing.lead is an ICU plural: count 0 takes the =0 branch and
 * mentions no other computer, 1 takes "one", and 3 takes "other", where # prints 3. Its closing
 * sentence sits outside the plural and follows every branch. Limits quoted in hints, such as 6
 * password characters or 4 to 8 PIN digits, must change together with the checks they describe.
 * The Texts annotation accepts any string key, so the compiler won't catch a misspelt one.
 */
export const onboarding: Texts = {
  'onboarding.branch.default_name': 'Tawi Kuu',
  'onboarding.bring_in.looking': 'Inatafuta nakala za mtandaoni za kaunta zako…',
  'onboarding.join.title': 'Jiunge kwa msimbo wa biashara',
  'onboarding.bring_in.with_key': 'Tumia ufunguo wa kurejesha',
  'onboarding.progress': 'Hatua {step} kati ya {total}',
  'onboarding.step.language': 'Lugha',
  'onboarding.step.business': 'Biashara',
  'onboarding.step.type': 'Aina ya biashara',
  'onboarding.step.atelier': 'Ushonaji wako',
  'onboarding.step.branch': 'Tawi',
  'onboarding.step.admin': 'Msimamizi mkuu',
  'onboarding.back': 'Rudi',
  'onboarding.continue': 'Endelea',
  'onboarding.finish': 'Maliza maandalizi',
  'onboarding.language.title': 'Chagua lugha yako',
  'onboarding.language.description':
    'Skrini, risiti na hati huitumia. Kila mtu anaweza kuchagua yake baadaye, na unaweza kuibadilisha wakati wowote kwenye Mipangilio › Lugha na eneo.',
  'onboarding.language.group': 'Lugha',
  'onboarding.language.detected': 'Imependekezwa kutoka kompyuta hii',
  'onboarding.language.machine_note':
    'Tafsiri zisizo za Kiingereza ziliandikwa na mashine. Unaweza kusahihisha maneno yoyote baadaye kwenye Mipangilio › Tafsiri.',
  'onboarding.business.title': 'Tuambie kuhusu biashara yako',
  'onboarding.business.description':
    'Haya huonekana kwenye risiti na ripoti. Unaweza kuyabadilisha baadaye kwenye Mipangilio.',
  'onboarding.business.name': 'Jina la biashara',
  'onboarding.business.phone': 'Simu',
  'onboarding.business.email': 'Barua pepe',
  'onboarding.business.address': 'Anwani',
  'onboarding.business.country': 'Nchi',
  'onboarding.business.currency': 'Sarafu',
  'onboarding.business.search_currencies': 'Tafuta sarafu…',
  'onboarding.business.no_currency': 'Hakuna sarafu inayolingana',
  'onboarding.business.tax_rate': 'Kiwango cha kodi (%)',
  'onboarding.business.tax_inclusive': 'Bei tayari zina kodi ndani',
  'onboarding.business.tax_inclusive_hint': 'Washa hii kama bei iliyo kwenye rafu ndiyo mteja anayolipa.',
  'onboarding.type.title': 'Hii ni biashara ya aina gani?',
  'onboarding.type.description':
    'Hii huamua menyu zako, mpangilio wa kaunta, maneno na vipengele vinavyowashwa.',
  'onboarding.type.menu': 'Menyu utakayopata',
  'onboarding.type.included': 'Inakuja na {type}: {modules}.',
  'onboarding.type.also_does': 'Pia hufanya',
  'onboarding.atelier.title': 'Ushonaji wako',
  'onboarding.atelier.description':
    'Unachotengeneza ndicho huamua menyu utakazopata. Kila kitu hapa kinaweza kubadilishwa baadaye kwenye Mipangilio › Nyumba ya mitindo.',
  'onboarding.atelier.what_make': 'Unatengeneza nini?',
  'onboarding.atelier.switches_on': 'Huwasha {features}.',
  'onboarding.atelier.measure_in': 'Pima kwa',
  'onboarding.atelier.inches': 'Inchi',
  'onboarding.atelier.centimetres': 'Sentimita',
  'onboarding.atelier.deposit': 'Malipo ya awali kwa oda mpya (%)',
  'onboarding.atelier.opens': 'Karakana hufunguliwa',
  'onboarding.atelier.closes': 'Karakana hufungwa',
  'onboarding.atelier.pay_model': 'Wafanyakazi hulipwaje',
  'onboarding.atelier.pay.salary': 'Mshahara',
  'onboarding.atelier.pay.piece_rate': 'Malipo kwa kipande, kwa kila hatua au nguo',
  'onboarding.atelier.pay.commission': 'Kamisheni ya mauzo',
  'onboarding.atelier.pay.mixed': 'Mchanganyiko',
  'onboarding.atelier.messaging': 'Watumie wateja ujumbe kwa',
  'onboarding.atelier.messaging.whatsapp': 'WhatsApp',
  'onboarding.atelier.messaging.sms': 'SMS',
  'onboarding.atelier.messaging.both': 'WhatsApp na SMS',
  'onboarding.atelier.messaging.none': 'Hakuna',
  'onboarding.atelier.pickup': 'Nguo hukabidhiwa zikishalipwa zote tu',
  'onboarding.atelier.pickup_hint': 'Meneja bado anaweza kuitoa nguo, na hilo hurekodiwa.',
  'onboarding.branch.title': 'Tawi lako la kwanza',
  'onboarding.branch.description':
    'Kila mauzo na mwendo wa stoki huwa wa tawi fulani. Unaweza kuongeza mengine baadaye.',
  'onboarding.branch.name': 'Jina la tawi',
  'onboarding.branch.code': 'Msimbo',
  'onboarding.branch.code_hint': 'Jina fupi la tawi hili, kwa orodha',
  'onboarding.branch.sample': 'Weka data ya mfano kwa aina hii ya biashara',
  'onboarding.branch.sample_hint':
    'Bidhaa, wateja na mauzo ya wiki moja ili ujifunze. Unaweza kuifuta baadaye.',
  'onboarding.admin.title': 'Unda msimamizi mkuu',
  'onboarding.admin.description':
    'Akaunti hii inaweza kufanya kila kitu, pamoja na kuongeza watumiaji wengine.',
  'onboarding.admin.full_name': 'Jina kamili',
  'onboarding.admin.username': 'Jina la mtumiaji',
  'onboarding.admin.password': 'Nenosiri',
  'onboarding.admin.password_hint': 'Angalau herufi 6',
  'onboarding.admin.confirm': 'Rudia nenosiri',
  'onboarding.admin.mismatch': 'Manenosiri hayafanani',
  'onboarding.admin.pin': 'PIN ya haraka',
  'onboarding.bring_in.offer':
    'Tayari unauza kwa Zorvaline kwenye kaunta? Leta biashara hiyo badala ya kuanzisha mpya.',
  'onboarding.backup.offer': 'Je, una nakala ya akiba, kwa mfano kwenye USB?',
  'onboarding.backup.found': 'Kuna nakala ya {business} kwenye kompyuta hii, ya {when}.',
  'onboarding.backup.restore_found': 'Irejeshe',
  'onboarding.backup.not_restored': 'Nakala haikurejeshwa',
  'onboarding.bring_in.title': 'Leta biashara yangu',
  'onboarding.bring_in.opening': 'Inafungua biashara yako…',
  'onboarding.bring_in.none': 'Hakuna nakala ya mtandaoni kutoka kaunta zako iliyopatikana bado.',
  'onboarding.bring_in.none_hint':
    'Kwenye kaunta, fungua Mipangilio › Nakala za akiba, hakikisha nakala za mtandaoni zimewashwa, na uchague Hifadhi nakala sasa. Kisha jaribu tena hapa.',
  'onboarding.bring_in.lead':
    'Bidhaa, wafanyakazi, wateja na mauzo yako huingia kutoka nakala mpya zaidi ya mtandaoni ya kaunta zako. Kisha wafanyakazi huingia kwa PIN au nenosiri lao la kawaida.',
  'onboarding.bring_in.replaces':
    'Kwa kompyuta inayochukua nafasi ya nyingine. Kama ile nyingine itaendelea kutumika, jiunge kwa msimbo wa biashara badala yake.',
  'onboarding.bring_in.copies': 'Nakala za mtandaoni zilizopatikana:',
  'onboarding.bring_in.secret': 'Ufunguo wa kurejesha au maneno ya siri',
  'onboarding.bring_in.secret_hint':
    'Hadi herufi 10. Kwenye kaunta au kompyuta inayotuma nakala, fungua Mipangilio › Nakala za akiba na uchague Onyesha ufunguo wa kurejesha.',
  'onboarding.bring_in.submit': 'Leta biashara yangu',
  'onboarding.bring_in.no_copy_opened':
    'Hakuna nakala yako iliyofunguka kwa hiyo. Kila moja imefungwa kwa ufunguo wa kifaa kilichoituma:',
  'onboarding.bring_in.where_device':
    '{device}: kwenye kifaa hicho, fungua Mipangilio › Nakala za akiba na uchague Onyesha ufunguo wa kurejesha.',
  'onboarding.bring_in.where_passphrase':
    '{device}: imefungwa kwa maneno ya siri ya biashara, yaliyowekwa humo kwenye Mipangilio › Nakala za akiba.',
  'onboarding.bring_in.where_reinstalled':
    '{device}: ilitengenezwa kwenye kompyuta hii kabla Zorvaline haijasakinishwa tena. Ufunguo wake uliondoka na usakinishaji huo; ufunguo ambao kompyuta hii inaonyesha sasa ni mpya na hauifungui.',
  'onboarding.bring_in.join_instead': 'Jiunge kwa msimbo wa biashara badala yake',
  'onboarding.bring_in.join_instead_hint':
    'Hakuna ufunguo unaohitajika: moja ya kaunta za biashara iliyo wazi huituma kompyuta hii vitabu vyake.',
  'onboarding.join.lead':
    'Andika msimbo wa biashara, na jina la mtumiaji na nenosiri au PIN unayoingilia kwenye kaunta. Moja ya kaunta za biashara iliyo wazi huituma kompyuta hii vitabu vyake: bidhaa, wafanyakazi, wateja na mauzo yale yale.',
  'onboarding.join.code': 'Msimbo wa biashara',
  'onboarding.join.code_hint':
    'Tarakimu sita, zinazoonekana chini ya jina la biashara juu ya menyu kwenye kaunta yoyote.',
  'onboarding.join.username': 'Jina lako la mtumiaji la kaunta',
  'onboarding.join.username_hint':
    'Jina la mtumiaji unaloingilia kwenye kaunta, si barua pepe. La mmiliki au msimamizi mkuu: hao ndio wanaoweza kuongeza kompyuta.',
  'onboarding.join.password': 'Nenosiri lako la kaunta',
  'onboarding.join.pin': 'PIN yako ya kaunta',
  'onboarding.join.pin_hint': 'Tarakimu 4 hadi 8 unazoingilia kwenye kaunta.',
  'onboarding.join.sign_in_with': 'Ingia kwa',
  'onboarding.join.kind_password': 'Nenosiri',
  'onboarding.join.kind_pin': 'PIN',
  'onboarding.join.who':
    'Nenosiri au PIN yako hukaguliwa mara moja na haihifadhiwi kamwe kwenye kompyuta hii.',
  'onboarding.join.submit': 'Jiunge na biashara',
  'onboarding.join.not_email':
    'Hiyo ni barua pepe. Tumia jina la mtumiaji unaloingilia kwenye kaunta, kama lile ulilopewa na msimamizi mkuu.',
  'onboarding.join.checking': 'Inakagua…',
  'onboarding.join.waiting_title': 'Inasubiri kaunta za {business} zitume vitabu',
  'onboarding.join.waiting_hint':
    'Acha Zorvaline ikiwa wazi kwenye moja ya kaunta zake zilizoandaliwa. Kwa kawaida huchukua chini ya dakika moja.',
  'onboarding.join.no_till_open':
    'Hakuna kaunta ya {business} iliyokuwa mtandaoni dakika chache zilizopita. Fungua Zorvaline kwenye kaunta iliyoandaliwa tayari na uiache wazi: itatuma vitabu ndani ya dakika moja.',
  'onboarding.join.offline': 'Kompyuta hii haiwezi kuifikia Zorvaline kwa sasa. Inaendelea kujaribu.',
  'onboarding.join.waiting': 'Umeingia kama {person}. Inasubiri…',
  'onboarding.join.opening': 'Inafungua vitabu vya {business}…',
  'onboarding.join.refused': 'Kaunta imekataa ombi hili.',
  'onboarding.join.expired':
    'Hakuna kaunta ya {business} iliyojibu kwa wakati. Fungua Zorvaline kwenye moja ya kaunta zake, kisha jaribu tena.',
  'onboarding.join.from_tills': 'Pata vitabu kutoka kaunta zetu',
  'onboarding.business.tax_rate_hint': '0 kama hutozi kodi',
  'onboarding.atelier.feature.atelier': 'oda za kupimiwa na vipimo',
  'onboarding.atelier.feature.production': 'awamu za uzalishaji',
  'onboarding.admin.pin_hint':
    'Tarakimu 4–8 za kuingia haraka kwenye kaunta; pia huidhinisha kurejesha pesa na kufuta mauzo (si lazima)',
  'onboarding.existing.title': 'Biashara hii tayari iko kwenye Zorvaline',
  'onboarding.existing.lead':
    '{count, plural, =0 {Kaunta zake huhifadhi vitabu vyake mtandaoni.} one {Kompyuta nyingine tayari inauza kwa biashara hii.} other {Kompyuta nyingine # tayari zinauza kwa biashara hii.}} Ilete, na kompyuta hii itaendelea na bidhaa, wafanyakazi, wateja na mauzo yale yale.',
  'onboarding.business.name_placeholder': 'k.m. Duka la Mtaani',
  'onboarding.bring_in.where_web':
    '{device}: toleo la wavuti. Ingia huko, fungua Mipangilio › Nakala za akiba na uchague Onyesha ufunguo wa kurejesha.',
  'onboarding.problem.two_characters': 'Tumia angalau herufi 2',
  'onboarding.problem.currency': 'Chagua sarafu',
  'onboarding.problem.percentage': 'Tumia namba kutoka 0 hadi 100',
  'onboarding.problem.branch_code': 'Lipe tawi msimbo mfupi',
  'onboarding.admin.username_hint': 'Herufi, tarakimu, nukta, vistari na mistari ya chini',
};
