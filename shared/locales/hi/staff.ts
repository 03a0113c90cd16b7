/*
 * Holds the Hindi wording for supervisor approval, profile pictures, the licence highlights and
 * device sign-in, as a flat map that the Hindi index merges with its other texts.
 */
import type { Texts } from '../texts.ts';

/**
 * Hindi puts the device before the person in sign_in_as: Touch ID and Asha give "Touch ID से Asha
 * के रूप में साइन इन करें". Slots are found by name, so this order needs no change in the values
 * passed.
 */
export const staff: Texts = {
  'staff.authorize.title': 'स्वीकृति चाहिए',
  'staff.authorize.message': 'सुपरवाइज़र इसे स्वीकृत करने के लिए अपना PIN लिखें।',
  'staff.authorize.pin': 'सुपरवाइज़र का PIN',
  'staff.authorize.authorize': 'स्वीकृत करें',
  'staff.avatar.unknown': 'अज्ञात व्यक्ति',
  'staff.avatar.unreadable': 'यह तस्वीर पढ़ी नहीं जा सकी। दूसरी चुनें।',
  'staff.license.highlight.offline.title': 'इंटरनेट के बिना चलता है',
  'staff.license.highlight.offline.body': 'ऑफ़लाइन बेचें, छापें और स्टॉक देखें। कनेक्शन टूटने पर कुछ नहीं खोता।',
  'staff.license.highlight.any_business.title': 'एक मंच, हर व्यवसाय',
  'staff.license.highlight.any_business.body':
    'सुपरमार्केट, रेस्तराँ, दवा दुकान, लॉन्ड्री, मरम्मत केंद्र, गोदाम और भी बहुत कुछ।',
  'staff.license.highlight.fast.title': 'जहाँ ज़रूरी, वहाँ तेज़',
  'staff.license.highlight.fast.body': 'बारकोड से रसीद तक कुछ सेकंड में, कीबोर्ड या टचस्क्रीन पर।',
  'staff.license.tagline': 'आपके व्यवसाय का सब कुछ, एक ही काउंटर पर।',
  'staff.biometrics.sign_in_with': '{device} से साइन इन करें',
  'staff.biometrics.sign_in_as': '{device} से {name} के रूप में साइन इन करें',
  'staff.biometrics.person_device': '{name} · {device}',
};
