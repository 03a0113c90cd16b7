/*
 * Chinese wording for supervisor approval, profile pictures, licence selling points and biometric
 * sign-in, under the same keys as the Swahili staff table.
 */
import type { Texts } from '../texts.ts';

/**
 * Word order differs by language, so each sentence is translated whole with its slots inside, not
 * joined from pieces; {name} and {device} must stay spelt as they are.
 */
export const staff: Texts = {
  'staff.authorize.title': '需要审批',
  'staff.authorize.message': '请主管输入 PIN 码以批准。',
  'staff.authorize.pin': '主管的 PIN 码',
  'staff.authorize.authorize': '批准',
  'staff.avatar.unknown': '未知人员',
  'staff.avatar.unreadable': '无法读取此图片。请选择另一张。',
  'staff.license.highlight.offline.title': '无需网络即可使用',
  'staff.license.highlight.offline.body': '离线也能销售、打印和跟踪库存。断网时不会丢失任何数据。',
  'staff.license.highlight.any_business.title': '一个平台，适合各行各业',
  'staff.license.highlight.any_business.body': '超市、餐厅、药店、洗衣店、维修中心、仓库等等。',
  'staff.license.highlight.fast.title': '该快的地方就快',
  'staff.license.highlight.fast.body': '从扫码到小票只需几秒，键盘或触摸屏皆可。',
  'staff.license.tagline': '经营所需的一切，尽在一个收银台。',
  'staff.biometrics.sign_in_with': '使用{device}登录',
  'staff.biometrics.sign_in_as': '以 {name} 的身份使用{device}登录',
  'staff.biometrics.person_device': '{name} · {device}',
};
