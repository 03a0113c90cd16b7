import type { Texts } from '../texts.ts';

export const auth: Texts = {
  'auth.idle.body':
    'لم يُلمس شيء منذ مدة. تُنهي هذه الشاشة الجلسة خلال {seconds, plural, zero {<num>#</num> ثانية} one {<num>#</num> ثانية} two {<num>#</num> ثانيتين} few {<num>#</num> ثوانٍ} many {<num>#</num> ثانية} other {<num>#</num> ثانية}}.',
  'auth.login.username': 'اسم المستخدم',
  'auth.login.password': 'كلمة المرور',
  'auth.login.sign_in': 'تسجيل الدخول',
  'auth.login.use_password': 'استخدم اسم المستخدم وكلمة المرور',
  'auth.login.use_pin': 'استخدم رقم PIN بدلًا من ذلك',
  'auth.login.no_pin_yet':
    'لا أحد هنا لديه رقم PIN بعد. سجّل الدخول، ثم أعطِ كل شخص رقمًا من الفريق › المستخدمون والأدوار، فتظهر لوحة الأرقام هنا.',
  'auth.login.digits_entered':
    '{count, plural, zero {لم يُدخل أي رقم} one {أُدخل رقم واحد} two {أُدخل رقمان} few {أُدخلت # أرقام} many {أُدخل # رقمًا} other {أُدخل # رقم}}',
  'auth.login.delete_digit': 'حذف آخر رقم',
  'auth.login.code': 'الرمز من تطبيق المصادقة',
  'auth.login.code_hint': 'ستة أرقام. يظهر رمز جديد كل ثلاثين ثانية.',
  'auth.login.forgot': 'نسيت رقم PIN أو كلمة المرور؟',
  'auth.login.clock': 'تسجيل الحضور أو الانصراف',
  'auth.login.forgot_staff':
    'اطلب رقمًا جديدًا من مدير أو من المالك: الفريق › المستخدمون والأدوار، ثم اسمك، ثم كلمة المرور أو PIN.',
  'auth.login.forgot_owner':
    'للمالك الذي لا يجد من يسأله: يستطيع دعم Zorvaline أن يرسل إلى المنشأة كلمة مرور جديدة. جهّز رمز منشأتك.',
  'auth.login.forgot_support': 'تواصل مع دعم Zorvaline',
  'auth.sign_in.caption_number': 'التعليق {number} من {total}',
  'auth.sign_in.slide_number': 'الصورة {number} من {total}',
  'auth.sign_in.slides': 'الصور',
  'auth.sign_in.captions': 'التعليقات',
  'auth.sign_in.previous': 'السابق',
  'auth.sign_in.next': 'التالي',
  'auth.sign_in.pause': 'إيقاف مؤقت',
  'auth.sign_in.play': 'تشغيل',
  'auth.sign_in.links': 'روابط',
  'auth.sign_in.language': 'اللغة',
  'auth.idle.title': 'أما زلت هنا؟',
  'auth.idle.sign_out_now': 'تسجيل الخروج الآن',
  'auth.idle.stay': 'البقاء مسجّلًا',
  'auth.idle.leaving': 'جارٍ تسجيل الخروج…',
  'auth.idle.leaving_body': 'لم يكن أحد هنا منذ مدة. تبقى الشاشة مغلقة حتى يكتمل تسجيل الخروج.',
  'auth.idle.signed_out': 'تم تسجيل الخروج',
  'auth.idle.signed_out_body': 'لم يُلمس شيء لمدة {duration}.',
  'auth.login.clear': 'مسح',
  'auth.session.ended': 'أُوقف حساب {name}. اسأل مسؤولًا.',
};
