import { expect, test } from 'vitest';
import { lineName } from '../restaurant/tableOrder.ts';
import { english, englishCatalogue, englishOf } from './english.ts';
import { sayAgain } from './sayAgain.ts';
import { parseMessage } from './syntax.ts';
import { createTranslator } from './translator.ts';

const portuguese = {
  'errors.print_problem.could_not_print': 'Não foi possível imprimir: {reason}',
  'errors.print_problem.no_cups': 'falta o CUPS',
  'errors.print_problem.no_route': 'Falta a impressora para {job}',
  'errors.print_problem.job.job_card': 'fichas',
  'errors.print_problem.no_items': '{printer} não imprime isto ({categories})',
  'notifications.notice.new_order_at': 'Novo pedido: {table}',
  'notifications.notice.takeaway': 'Para levar',
  'notifications.notice.guests': '{count, plural, one {# pessoa} other {# pessoas}}',
  'notifications.notice.laundry_status': 'Talão {number}: {status}',
  'business.status.ready': 'pronto',
  'finance.memo.sale': 'Venda {number}',
  'notifications.notice.cheque_amount_due': '{amount} até {due, date, long}',
  'hr.notice.leave_approved': 'Férias até {to, date, long} aprovadas',
  'errors.approvals.level_approved_by': 'Nível {level} ({name}): {who}',
  'errors.approvals.who_may': 'quem pode {right}',
  'business.permission.purchase.approve': 'Aprovar encomendas',
  'errors.answer.too_long': '{count, plural, one {# letra} other {# letras}} no máximo',
  'errors.sale_line.whole_units_of': '{quantity}: só unidades inteiras ({unit})',
  'errors.import.price_of_pack': '{barcode} é uma caixa de {count}',
  'errors.hr.import_bad_amount': '{column}: valor ilegível',
  'pos.work_line.share': '{name} (parte: {share})',
};
const translator = createTranslator({ lang: 'en', overrides: { en: portuguese } });

test.each([
  [
    'Could not print: Printing is not available here: CUPS is not installed',
    'Não foi possível imprimir: falta o CUPS',
  ],
  ['Could not print: lp0 is on fire', 'Não foi possível imprimir: lp0 is on fire'],
  [
    'Nothing is assigned to print job card. Set a printer in Settings, Print routing.',
    'Falta a impressora para fichas',
  ],
  [
    "Nothing in this printout is in Ada's Grill's categories (Meat (hot)).",
    "Ada's Grill não imprime isto (Meat (hot))",
  ],
  ['Out of paper', 'Out of paper'],
  ['New order at Takeaway', 'Novo pedido: Para levar'],
  ['ORD-000012 · 1 guest', 'ORD-000012 · 1 pessoa'],
  ['ORD-000012 · 1,200 guests', 'ORD-000012 · 1,200 pessoas'],
  ['Ticket L-7 — ready', 'Talão L-7: pronto'],
  ['Sale SALE-000012', 'Venda SALE-000012'],
  ['12.50, due Mar 1, 2026', '12.50 até March 1, 2026'],
  ['Your leave from Mar 2, 2026 to Mar 6, 2026 was approved', 'Férias até March 6, 2026 aprovadas'],
  ['Use at most 5,000 characters', '5,000 letras no máximo'],
  ['This is sold in whole units (pc), so 2.5 is not an amount of it', '2.5: só unidades inteiras (pc)'],
  ['Barcode 501 is a pack of 24. Give the prices of one piece, with its own code.', '501 é uma caixa de 24'],
  ['The amount under monthly_salary could not be read.', 'monthly_salary: valor ilegível'],
  ['Sale of the old shelf', 'Sale of the old shelf'],
  [lineName({ name: 'Pizza (hot)', share_label: '⅓ share' }), 'Pizza (hot) (parte: ⅓)'],
  [
    'Level 2, Owner, is approved by someone allowed to purchase approve.',
    'Nível 2 (Owner): quem pode aprovar encomendas',
  ],
])('%s is read as %s', (text, expected) => expect(sayAgain(translator, text)).toBe(expected));

/** What a parameter may hold: a document number has no spaces, and a name may. */
const sample = (name: string) => (name === 'number' ? 'DOC-000012' : `Ada ${name}`);

test('no notice or memo is mistaken for another', () => {
  const keys = [...englishCatalogue().keys()].filter((key) =>
    /^(notifications\.notice|hr\.notice|finance\.memo)\./.test(key),
  );
  for (const key of keys) {
    const params = parseMessage(englishCatalogue().get(key)!).flatMap((node) =>
      typeof node === 'object' && 'name' in node
        ? [[node.name, node.type === 'plural' ? 3 : sample(node.name)]]
        : [],
    );
    const found: string[] = [];
    const translator = { tk: (one: string) => String(found.push(one)), list: String };
    sayAgain(translator, englishOf({ key, params: Object.fromEntries(params) }));
    expect(englishCatalogue().get(found.at(-1)!), key).toBe(englishCatalogue().get(key));
  }
});

test('a text for everybody is the same English again', () => {
  const text = english('notifications.notice.count_result', { lines: 1, products: 1200 });
  expect(text).toBe('1 line counted, 1,200 products adjusted.');
  expect(sayAgain(createTranslator({ lang: 'en' }), text)).toBe(text);
});
