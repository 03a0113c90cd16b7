/*
 * Supplies the Spanish wording for supervisor approval, staff pictures, product highlights and
 * biometric sign-in as one flat object from dotted keys to text; it holds data only, and its
 * import exists just for type checking.
 */
import type { Texts } from '../texts.ts';

/**
 * The names in braces are slots that get replaced by values, so they must stay exactly as spelled
 * and are not translated. With name "Ana" and device "Touch ID", the person_device text becomes
 * "Ana · Touch ID".
 */
export const staff: Texts = {
  'staff.authorize.title': 'Se necesita aprobación',
  'staff.authorize.message': 'Un supervisor escribe su PIN para aprobar esto.',
  'staff.authorize.pin': 'PIN del supervisor',
  'staff.authorize.authorize': 'Aprobar',
  'staff.avatar.unknown': 'Persona desconocida',
  'staff.avatar.unreadable': 'No se pudo leer esta imagen. Elija otra.',
  'staff.license.highlight.offline.title': 'Funciona sin Internet',
  'staff.license.highlight.offline.body':
    'Venda, imprima y controle el stock sin conexión. No se pierde nada cuando se corta.',
  'staff.license.highlight.any_business.title': 'Una plataforma para cualquier negocio',
  'staff.license.highlight.any_business.body':
    'Supermercado, restaurante, farmacia, lavandería, taller de reparación, almacén y más.',
  'staff.license.highlight.fast.title': 'Rápido donde importa',
  'staff.license.highlight.fast.body':
    'Del código de barras al recibo en segundos, con teclado o pantalla táctil.',
  'staff.license.tagline': 'Todo lo que mueve su negocio, en una sola caja.',
  'staff.biometrics.sign_in_with': 'Entrar con {device}',
  'staff.biometrics.sign_in_as': 'Entrar como {name} con {device}',
  'staff.biometrics.person_device': '{name} · {device}',
};
