/*
 * Holds the Portuguese wording for the staff screens as a flat map from message key to text. The
 * keys are the contract with the rest of the program and stay as they are; the wording on the
 * right is what a translator may change. shippedCatalogue can turn such a plain object into a Map
 * with Object.entries, so a text is found by its exact key and the order of entries carries no
 * meaning.
 */
import type { Texts } from '../texts.ts';

/**
 * Names in braces, such as {name} and {device}, are filled in when the text is shown, so they keep
 * their English spelling even though the words around them are translated. They may move within
 * the sentence, because the catalogue test sorts what it collects before comparing. The
 * person_device text has no words at all, yet it still needs both names to match its English
 * counterpart.
 */
export const staff: Texts = {
  'staff.authorize.title': 'É precisa aprovação',
  'staff.authorize.message': 'Um supervisor escreve o seu PIN para aprovar isto.',
  'staff.authorize.pin': 'PIN do supervisor',
  'staff.authorize.authorize': 'Aprovar',
  'staff.avatar.unknown': 'Pessoa desconhecida',
  'staff.avatar.unreadable': 'Não foi possível ler esta imagem. Escolha outra.',
  'staff.license.highlight.offline.title': 'Funciona sem Internet',
  'staff.license.highlight.offline.body':
    'Venda, imprima e acompanhe o stock sem ligação. Nada se perde quando a ligação falha.',
  'staff.license.highlight.any_business.title': 'Uma plataforma, qualquer negócio',
  'staff.license.highlight.any_business.body':
    'Supermercado, restaurante, farmácia, lavandaria, centro de reparação, armazém e mais.',
  'staff.license.highlight.fast.title': 'Rápido onde importa',
  'staff.license.highlight.fast.body':
    'Do código de barras ao recibo em segundos, com teclado ou ecrã tátil.',
  'staff.license.tagline': 'Tudo o que faz andar o seu negócio, numa só caixa.',
  'staff.biometrics.sign_in_with': 'Entrar com {device}',
  'staff.biometrics.sign_in_as': 'Entrar como {name} com {device}',
  'staff.biometrics.person_device': '{name} · {device}',
};
