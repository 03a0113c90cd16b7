import { expect, test } from 'vitest';
import { sayAgain } from './sayAgain.ts';
import { createTranslator } from './translator.ts';

const portuguese = {
  'errors.print_problem.could_not_print': 'Não foi possível imprimir: {reason}',
  'errors.print_problem.no_cups': 'falta o CUPS',
  'errors.print_problem.no_route': 'Falta a impressora para {job}',
  'errors.print_problem.job.job_card': 'fichas',
  'errors.print_problem.no_items': '{printer} não imprime isto ({categories})',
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
])('%s is read as %s', (text, expected) => expect(sayAgain(translator, text)).toBe(expected));
