/*
 * Holds the Arabic wording for signing in: the login form, the business code, the owner's account,
 * the idle sign-out and the hints about tills that have not synced. It is plain data under flat
 * dotted keys, the same ones that the English auth texts use. Names in braces are filled in when a
 * text is shown, so they have to stay spelled as in English, while their place in the sentence is
 * free. Counted texts use ICU plural syntax, with a branch for each of the six Arabic plural
 * forms.
 */
import type { Texts } from '../texts.ts';

/**
 * Arabic picks the branch by the number's last two digits: 3 to 10 take "few", 11 to 99 "many",
 * and 100 to 102 "other", so 5 digits read through "few" and 12 through "many". The "one" and
 * "two" branches spell the number in words and leave out the # sign, since the noun's own form
 * says it; in the idle text the num tag then wraps the noun. The username hint quotes the wording
 * of 'auth.org.use_code', so the two have to be changed together. Menu names quoted in the hints
 * likewise have to match what the settings screens show.
 */
export const auth: Texts = {
  'auth.idle.body':
    'لم يُلمس شيء منذ مدة. ستسجّل هذه الشاشة الخروج خلال {seconds, plural, zero {<num>#</num> ثانية} one {<num>ثانية</num> واحدة} two {<num>ثانيتين</num>} few {<num>#</num> ثوانٍ} many {<num>#</num> ثانية} other {<num>#</num> ثانية}}.',
  'auth.login.username': 'اسم المستخدم',
  'auth.login.password': 'كلمة المرور',
  'auth.login.sign_in': 'تسجيل الدخول',
  'auth.workspace.starting': 'جارٍ تشغيل Zorvaline…',
  'auth.login.use_password': 'استخدام اسم المستخدم وكلمة المرور',
  'auth.login.use_pin': 'استخدام رمز PIN بدلًا من ذلك',
  'auth.login.no_pin_yet':
    'لا أحد هنا لديه رمز PIN بعد. سجّل الدخول ثم امنح كل شخص رمزًا من الإعدادات › المستخدمون والأدوار، فتظهر لوحة الرمز هنا.',
  'auth.login.digits_entered':
    '{count, plural, zero {لم يُدخل أي رقم} one {أُدخل رقم واحد} two {أُدخل رقمان} few {أُدخلت # أرقام} many {أُدخل # رقمًا} other {أُدخل # رقم}}',
  'auth.login.delete_digit': 'حذف آخر رقم',
  'auth.org.code': 'رمز المنشأة',
  'auth.org.code_placeholder': 'الرمز',
  'auth.login.code': 'الرمز من تطبيق المصادقة',
  'auth.login.code_hint': 'ستة أرقام، ويظهر رمز جديد كل ثلاثين ثانية.',
  'auth.login.forgot': 'نسيت رمز PIN أو كلمة المرور؟',
  'auth.login.fingerprint_reason': 'تسجيل الدخول إلى Zorvaline باسم {name}',
  'auth.login.clock': 'تسجيل الحضور أو الانصراف',
  'auth.login.forgot_staff':
    'اطلب من مدير النظام أو من المالك أن يعطيك رمزًا جديدًا: الإعدادات › المستخدمون والأدوار، ثم اسمك، ثم كلمة المرور أو رمز PIN.',
  'auth.login.forgot_owner':
    'إن كنت المالك ولا أحد غيرك: يستطيع دعم Zorvaline إرسال كلمة مرور جديدة للمنشأة. جهّز رمز المنشأة.',
  'auth.login.forgot_support': 'التواصل مع دعم Zorvaline',
  'auth.org.signed_in_code': 'رمز المنشأة {code}',
  'auth.workspace.signed_in_to': 'الدخول مسجل إلى {business}',
  'auth.workspace.switch': 'تبديل المنشأة',
  'auth.sign_in.caption_number': 'النص {number} من {total}',
  'auth.sign_in.slide_number': 'الصورة {number} من {total}',
  'auth.sign_in.slides': 'الصور',
  'auth.sign_in.captions': 'النصوص',
  'auth.sign_in.previous': 'السابق',
  'auth.sign_in.next': 'التالي',
  'auth.sign_in.pause': 'إيقاف مؤقت',
  'auth.sign_in.play': 'تشغيل',
  'auth.sign_in.links': 'الروابط',
  'auth.sign_in.language': 'اللغة',
  'auth.workspace.title': 'الدخول إلى منشأتك',
  'auth.org.who_lead': 'سجّل الدخول الآن باسمك: اسم المستخدم ثم رمز PIN أو كلمة المرور.',
  'auth.org.lead': 'أدخل رمز المنشأة، ثم رمز PIN أو اسم المستخدم.',
  'auth.owner_needed.other_code': 'استخدام رمز منشأة آخر',
  'auth.org.use_account': 'أنت المالك؟ ادخل بحسابك في Zorvaline',
  'auth.workspace.handoff_expired':
    'هذا الرابط مستخدم أو منتهي الصلاحية. ادخل ببريدك وكلمة المرور، أو أكّد بريدك أولًا إن كنت قد سجّلت للتو.',
  'auth.workspace.handoff_failed':
    'تعذر فتح منشأتك من هذا الرابط. ادخل ببريدك وكلمة المرور، أو أكّد بريدك أولًا إن كنت قد سجّلت للتو.',
  'auth.workspace.email': 'بريد المنشأة',
  'auth.workspace.password': 'كلمة المرور',
  'auth.workspace.code': 'رمز التحقق بخطوتين',
  'auth.workspace.code_hint': 'الرمز المكون من ستة أرقام من تطبيق المصادقة، أو رمز استعادة.',
  'auth.workspace.username_hint':
    'هل لديك اسم مستخدم وكلمة مرور لنقطة البيع؟ اختر «الدخول برمز المنشأة» أدناه.',
  'auth.workspace.submit': 'متابعة',
  'auth.workspace.opening': 'جارٍ فتح منشأتك…',
  'auth.org.use_code': 'الدخول برمز المنشأة',
  'auth.workspace.forgot': 'نسيت كلمة المرور؟',
  'auth.owner_needed.lead':
    'يدخل المالك مرة واحدة بحسابه في Zorvaline لجلب المنشأة من نقاط بيعها. وبعدها يدخل الموظفون هنا برمز المنشأة ورمز PIN أو كلمة المرور الخاصة بكل منهم.',
  'auth.sync_hint.title': 'أُضيف في نقطة بيع؟',
  'auth.sync_hint.what_to_do':
    'من أُضيفوا في نقطة بيع يظهرون هنا بعد مزامنتها: افتح فيها الإعدادات › المزامنة واختر «مزامنة الآن»، أو اطلب من المالك أن يطلب من نقاط البيع المزامنة.',
  'auth.idle.title': 'هل ما زلت هنا؟',
  'auth.idle.sign_out_now': 'تسجيل الخروج الآن',
  'auth.idle.stay': 'البقاء',
  'auth.workspace.sign_out_business': 'تسجيل الخروج من {business}',
  'auth.idle.leaving': 'جارٍ تسجيل الخروج…',
  'auth.idle.leaving_body': 'لم يكن أحد هنا منذ مدة. تبقى الشاشة مغلقة حتى يكتمل تسجيل الخروج.',
  'auth.idle.signed_out': 'تم تسجيل الخروج',
  'auth.idle.signed_out_body': 'لم يُلمس شيء لمدة {duration}.',
  'auth.login.clear': 'مسح',
  'auth.owner_needed.title': '{business} ليست على الويب بعد',
  'auth.sync_hint.never':
    '{count, plural, zero {ليس لهذه المنشأة نقاط بيع} one {لهذه المنشأة نقطة بيع واحدة} two {لهذه المنشأة نقطتا بيع} few {لهذه المنشأة # نقاط بيع} many {لهذه المنشأة # نقطة بيع} other {لهذه المنشأة # نقطة بيع}}، ولم تشارك كلها سجلاتها بعد.',
  'auth.sync_hint.last':
    '{count, plural, zero {ليس لهذه المنشأة نقاط بيع} one {لهذه المنشأة نقطة بيع واحدة} two {لهذه المنشأة نقطتا بيع} few {لهذه المنشأة # نقاط بيع} many {لهذه المنشأة # نقطة بيع} other {لهذه المنشأة # نقطة بيع}}؛ آخر مشاركة للسجلات {when}.',
  'auth.workspace.lead': 'استخدم حساب Zorvaline لمالك المنشأة، وهو حساب موقع Zorvaline.',
  'auth.session.ended': 'أُوقف حساب {name}. راجع المدير.',
};
