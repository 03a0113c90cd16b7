/*
 * Checks the wizard's rules without rendering it: which steps are asked, which fields hold a step
 * back, and what is sent in the end.
 */
import { describe, expect, test } from 'vitest';
import { type Answers, FIRST_ANSWERS, problemsOf, type Step, setUpFrom, stepsFor } from './answers.ts';

/**
 * Stands in for the translated default name that the page passes along.
 */
const BRANCH = 'Filiale principale';
/**
 * The business and admin steps accept these answers as they are, so the fields a case lists there
 * are due to its own change.
 */
const answers = (changed: Partial<Answers>): Answers => ({
  ...FIRST_ANSWERS,
  business_name: 'Corner Shop',
  currency: 'USD',
  full_name: 'Ada Owner',
  username: 'ada',
  password: 'open sesame',
  confirm: 'open sesame',
  ...changed,
});

describe('the set-up wizard', () => {
  test('asks a fashion house about its atelier, and nobody else', () => {
    expect(stepsFor('fashion_design')).toEqual([
      'language',
      'business',
      'type',
      'atelier',
      'branch',
      'admin',
    ]);
    expect(stepsFor('bakery')).not.toContain('atelier');
  });

  // Each row gives the step, the change and the fields refused. Their order counts, because it is
  // the order in which `problemsOf` checks them. An empty branch name passes since the default
  // takes its place, but a single space does not: it is kept and then found too short.
  test.each<[Step, Partial<Answers>, string[]]>([
    ['business', {}, []],
    ['business', { business_name: ' B ' }, ['business_name']],
    ['business', { tax_rate: '7,5', currency: '' }, ['currency']],
    ['business', { tax_rate: '120' }, ['tax_rate']],
    ['business', { tax_rate: '7%' }, ['tax_rate']],
    ['atelier', { deposit: '101', opens: '9:00', closes: '24:00' }, ['deposit', 'opens', 'closes']],
    ['branch', { branch_name: ' ', branch_code: ' ' }, ['branch_name', 'branch_code']],
    ['branch', { branch_name: '' }, []],
    ['admin', {}, []],
    ['admin', { username: 'al', password: 'short', confirm: '' }, ['username', 'password', 'confirm']],
    ['admin', { pin: '123' }, ['pin']],
    ['admin', { pin: '12a4' }, ['pin']],
  ])('holds the step %s back for %o: %j', (step, changed, fields) => {
    expect(Object.keys(problemsOf(step, answers(changed), BRANCH))).toEqual(fields);
  });

  test('sends what was meant, not the letters that were typed', () => {
    const typed = answers({
      tax_rate: '7,5',
      branch_code: 'shop1 ',
      currency: 'NGN',
      extras: { accounting: true, crm: false },
    });
    expect(setUpFrom(typed, 'fr', BRANCH)).toMatchObject({
      language: 'fr',
      currency_symbol: '₦',
      tax_rate: 7.5,
      branch_name: BRANCH,
      branch_code: 'SHOP1',
      phone: null,
      admin: { pin: null },
      modules: { accounting: true },
    });
    // A tax field left empty means no tax, not a missing answer.
    expect(setUpFrom(answers({ tax_rate: '' }), 'en', BRANCH)).toMatchObject({ tax_rate: 0 });
    // The supermarket of the first answers gets no `fashion` key at all.
    expect(setUpFrom(typed, 'fr', BRANCH)).not.toHaveProperty('fashion');
  });
});
