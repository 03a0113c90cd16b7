/*
 * Feeds small spreadsheets to the employee import and checks who is added, updated, left out or
 * reported, and what is then stored. `sheet` turns CSV lines into the headers and rows that
 * `hr.importPreview` and `hr.import` take; a preview reports the outcome without keeping it, and
 * an import with any problem applies nothing. Most of the cases are about identity: whether a row
 * means a known colleague, judged by number, e-mail and name together. The others cover how
 * amounts, dates, headings and statuses are read. Money is stored in hundredths, so 5 in a sheet
 * becomes 500.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { splitCsv } from '../../../../shared/parseCsv.ts';
import { clerkWith, hire, openHrShop } from '../../../testing/hr.ts';
import { recordSavedFiles } from '../../../testing/savedFiles.ts';
import type { Shop } from '../../../testing/shop.ts';

let shop: Shop;
beforeEach(() => {
  shop = openHrShop();
});
afterEach(() => shop.close());

/**
 * The first line becomes the headers. Row numbers in results count as a spreadsheet does, with the
 * headers as row 1, so the first person is in row 2.
 */
function sheet(...lines: string[]) {
  const [headers = [], ...rows] = splitCsv(lines.join('\n'));
  return { headers, rows };
}
/**
 * Searches the staff by part of a name. Many tests give their people the prefix "P " to fetch them
 * together, and compare the result in order of name.
 */
const named = (q: string) => shop.call('hr.employees', { q });
const count = (table: string) =>
  shop.db.prepare<{ n: number }>(`SELECT COUNT(*) AS n FROM ${table}`).get()!.n;
/**
 * Audit entries and the sync queue are counted too, because a trial run that left something there
 * would be recorded or sent to other computers.
 */
const counts = () => ['users', 'departments', 'hr_events', 'audit_logs', 'sync_queue'].map(count);

it('imports its own template, after a preview that leaves nothing behind', async () => {
  // The recorder has to be in place before the template is saved, as its text is then read back
  // from `saved`.
  const saved = recordSavedFiles(shop);
  await shop.call('hr.importTemplate');
  // The template has columns for pay so far this year, and these need a tax year to be stored
  // under. They end up in `payroll_openings`, checked at the end.
  const template = { ...sheet(saved[0]!.text), tax_year: 2026 };
  expect(template.headers).toHaveLength(26);
  const before = counts();
  expect(await shop.call('hr.importPreview', template)).toEqual({
    applied: false,
    added: 1,
    updated: 0,
    problems: [],
    pay: [
      {
        row: 2,
        name: 'Amina Bello',
        before: {},
        after: { monthly_salary: 15_000_000, bank_account_no: '0123456789' },
      },
    ],
  });
  expect(counts()).toEqual(before);

  expect(await shop.call('hr.import', template)).toMatchObject({ applied: true, added: 1 });
  expect(await named('Amina')).toMatchObject([
    { status: 'active', monthly_salary: 15_000_000, department_name: 'Sales', bank_account_no: '0123456789' },
  ]);
  expect(shop.db.prepare('SELECT tax_year, source FROM payroll_openings').all()).toEqual([
    { tax_year: 2026, source: 'import' },
  ]);
});

it('says that pay is in another currency', async () => {
  const preview = (...lines: string[]) => shop.call('hr.importPreview', sheet(...lines));
  const other = [
    await preview('Name,Monthly pay', 'Ann,$500', 'Ben,€ 600'),
    await preview('Name,Monthly salary (€)', 'Ann,500'),
    await preview('Name,Monthly pay (USD)', 'Ann,500'),
  ];
  // A heading that names the dollar is still understood as monthly pay, and 500 becomes 50_000.
  // `pop` also takes this preview out of the list, leaving the two with euros for the next check.
  expect(other.pop()?.pay).toMatchObject([{ after: { monthly_salary: 50_000 } }]);
  expect(other.map(({ other_currency }) => other_currency)).toEqual(['€ 600', 'Monthly salary (€)']);
});

it('shows what it changes in people’s pay before it does so', async () => {
  const account = { bank_account_no: '0123456789' };
  await hire(shop, { full_name: 'Amina Bello', monthly_salary: 15_000_000, hourly_rate: 500, ...account });
  const headings = 'full_name,monthly_salary,hourly_rate,bank_account_no';
  // The hourly rate of 5 equals the stored 500, so it is missing from the expected changes. The
  // salary falls from 15_000_000 to 15_000, the kind of slip that this preview is there to reveal.
  // The empty cells of the second person are no change either.
  const list = sheet(headings, 'Amina Bello,150.00,5,0987654321', 'Bala,,7,');
  expect((await shop.call('hr.importPreview', list)).pay).toEqual([
    {
      row: 2,
      name: 'Amina Bello',
      before: { monthly_salary: 15_000_000, ...account },
      after: { monthly_salary: 15_000, bank_account_no: '0987654321' },
    },
    { row: 3, name: 'Bala', before: {}, after: { hourly_rate: 700 } },
  ]);
});

// An empty cell and an absent column both mean "not given". `ytd_gross` 10 replaces 900 with 1000,
// the empty `ytd_tax` leaves 90, and the net amount is kept as typed rather than worked out again.
it('keeps the pay so far that a file does not give', async () => {
  const user_id = await hire(shop);
  const typed = {
    gross: 900,
    tax: 90,
    pension_employee: 70,
    pension_employer: 80,
    housing_fund: 20,
    net: 720,
  };
  await shop.call('hr.saveOpening', { user_id, tax_year: 2026, ...typed });
  await shop.call('hr.import', {
    ...sheet('full_name,ytd_gross,ytd_tax', 'Amina Bello,10,'),
    tax_year: 2026,
  });
  expect(shop.db.prepare('SELECT * FROM payroll_openings').get()).toMatchObject({ ...typed, gross: 1000 });
});

it('keeps the numbers of which a spreadsheet has cut the zeros', async () => {
  const stored = {
    employee_no: '0012',
    bank_account_no: '0123456789',
    phone: '08030000001',
    emergency_phone: '+2348030000002',
  };
  await hire(shop, { full_name: 'P One', ...stored });
  // The same person as a spreadsheet would write them after taking the texts for numbers: 0012 has
  // become 12, and the phone number has lost its plus sign. The row has to find the person and
  // must not overwrite the fuller values.
  const file = sheet(
    'full_name,employee_no,bank_account_no,phone,emergency_phone,hourly_rate',
    'P One,12,123456789,8030000001,2348030000002,5',
  );
  expect(await shop.call('hr.import', file)).toMatchObject({ updated: 1, added: 0 });
  expect(await named('P ')).toMatchObject([{ ...stored, hourly_rate: 500 }]);

  // Twice, with another name. Whoever has the number 2 beside 0002 is somebody else.
  await hire(shop, { full_name: 'P Two', employee_no: '0002' });
  // Three updates are the two identical rows, which reach 0012 through 12, and the exact 0002. The
  // number 2 makes a new person and is kept as written, because 0002 stands in the same sheet for
  // somebody else.
  const renamed = sheet('full_name,employee_no', 'P One-Obi,12', 'P One-Obi,12', 'P Three,2', 'P Two,0002');
  expect(await shop.call('hr.import', renamed)).toMatchObject({ updated: 3, added: 1 });
  expect((await named('P ')).map((person) => [person.full_name, person.employee_no])).toEqual([
    ['P One-Obi', '0012'],
    ['P Three', '2'],
    ['P Two', '0002'],
  ]);
});

it('asks who is meant when a new colleague has the number 12 beside 0012', async () => {
  await hire(shop, { full_name: 'Amina Bello', employee_no: '0012', bank_account_no: '11' });
  // The quotes keep a name with a comma in one cell. "Bello, Amina" holds the same words as the
  // stored name in another order and so counts as the same person, while a shared surname alone
  // leads to a question.
  const file = (name: string) => sheet('full_name,employee_no,bank_account_no', `"${name}",12,22`);
  expect(await shop.call('hr.import', file('Musa Bello'))).toMatchObject({
    applied: false,
    problems: [{ row: 2, message: expect.stringContaining('Amina Bello has 0012') }],
  });
  expect(await shop.call('hr.import', file('Bello, Amina'))).toMatchObject({ updated: 1, problems: [] });
});

// If such a mark were taken as a value, the second row would match the first and overwrite its
// bank account. The repeated import must then find both people by name. The department is spelled
// once with a ready-made é and once with a combining accent, in different case, and must still be
// a single one.
it.each(['N/A', '-', '0', '#N/A'])(
  'takes "%s" for no number, rather than for the same person',
  async (none) => {
    const file = sheet(
      'full_name,employee_no,email,bank_account_no,department',
      `P One,${none},${none},11,Café`,
      `P Two,${none},${none},22,CAFE\u0301`,
    );
    expect(await shop.call('hr.import', file)).toMatchObject({ added: 2, updated: 0 });
    expect(await shop.call('hr.import', file)).toMatchObject({ added: 0, updated: 2 });
    expect(await named('P ')).toMatchObject([
      { employee_no: 'EMP0001', bank_account_no: '11', department_name: 'Café' },
      { employee_no: 'EMP0002', bank_account_no: '22', department_name: 'Café' },
    ]);
  },
);

// 2.34803E+12 keeps six digits of thirteen. The rest cannot be recovered, so the row is refused
// rather than stored as 2348030000000.
it('refuses a phone number that a spreadsheet has shortened', async () => {
  const file = sheet('full_name,phone', 'P One,2.34803E+12');
  expect(await shop.call('hr.import', file)).toMatchObject({ applied: false, problems: [{ row: 2 }] });
});

// The three rows match by number, by e-mail and by name, in spite of different case and a
// non-breaking space. An empty salary leaves 500 alone, but 0 is a value and is stored. Without
// another date to decide, 3/2/2024 is read with the day first.
it('matches by number, e-mail or name, and leaves alone what a row does not give', async () => {
  await hire(shop, { full_name: 'P One', employee_no: 'A1', monthly_salary: 500 });
  await hire(shop, { full_name: 'P Two', email: 'two@shop.test', monthly_salary: 500 });
  await hire(shop, { full_name: 'P Three', monthly_salary: 500 });
  const result = await shop.call(
    'hr.import',
    sheet(
      'Full Name,employee_no,email,monthly_salary,employment_type,start_date,department,shoe size',
      'P 1,a1,,,Part-time,3/2/2024,Bar,41',
      'P 2,,TWO@shop.test,0,,,bar',
      'p\u00a0 three,,,"1,250.50"',
    ),
  );
  expect(result).toMatchObject({ applied: true, added: 0, updated: 3, ignored_columns: ['shoe size'] });
  expect(await named('P ')).toMatchObject([
    { full_name: 'P 1', monthly_salary: 500, employment_type: 'part_time', start_date: '2024-02-03' },
    { full_name: 'P 2', monthly_salary: 0, department_name: 'Bar' },
    { full_name: 'p\u00a0 three', monthly_salary: 125_050 },
  ]);
  // A sheet without columns for pay so far must not create opening rows of zeros.
  expect(count('payroll_openings')).toBe(0);
});

// In each case the first two people stay and the other three have left. "On leave" is not leaving.
// In the last case "Active" decides while "Status" holds marital status, yet "Left" there still
// counts; an empty "Active" cell does not mean that someone has gone.
it.each([
  ['Status', ['Active', 'On leave', 'Resigned', 'Inactive', 'Terminated in May']],
  ['Statut', ['Actif', 'Temps partiel', 'Démissionnée', 'Licencié', 'Parti']],
  ['状态', ['在职', '试用期', '已离职', '离职', '退休']],
  ['Active,Status', ['Yes,Single', ',Married', 'No,Married', 'No,', 'Yes,Left']],
])('leaves out who has left by the column %s', async (heading, statuses) => {
  const people = ['Ada', 'Ben', 'Cem', 'Dan', 'Eve'].map((name, at) => `P ${name},${statuses[at]}`);
  const result = await shop.call('hr.import', sheet(`full_name,${heading}`, ...people));
  expect(result).toMatchObject({ applied: true, added: 2, left: ['P Cem', 'P Dan', 'P Eve'] });
  expect((await named('P ')).map((person) => person.full_name)).toEqual(['P Ada', 'P Ben']);
});

it('reads headings and choices in any of the languages, and puts the parts of names together', async () => {
  const french = sheet(
    'Nom,Matricule,E-mail professionnel,Salaire mensuel,Type d’emploi,Sexe,Pointure',
    'Awa Diop,M1,awa@shop.test,500,Temps partiel,Femme,38',
  );
  expect(await shop.call('hr.import', french)).toMatchObject({ added: 1, ignored_columns: ['Pointure'] });
  expect(await named('Awa')).toMatchObject([
    { employee_no: 'M1', monthly_salary: 50_000, employment_type: 'part_time', gender: 'female' },
  ]);
  expect(await shop.call('hr.import', sheet('الاسم,رقم الموظف', 'سلمى,M2'))).toMatchObject({ added: 1 });
  // "Nom" alone was the full name above. Beside "Prénom" it is the surname, so the parts are
  // joined to "Awa Diop" and match the person imported before.
  expect(await shop.call('hr.import', sheet('Nom,Prénom', 'Diop,Awa'))).toMatchObject({ updated: 1 });
  const names = async (...lines: string[]) => {
    await shop.call('hr.import', sheet(...lines));
    return (await named('Z')).slice(-1).map(({ full_name }) => full_name);
  };
  expect(await names('Surname,Other names,Phone', 'Zuma,Ben K.,1')).toEqual(['Ben K. Zuma']);
  // The first name is already part of the full name here and must not be put in front of it again.
  expect(await names('Name,First name,Phone', 'Zola Zane,Zola,2')).toEqual(['Zola Zane']);
  await expect(shop.call('hr.import', sheet('Prénom', 'Awa'))).rejects.toThrow('full name');
});

it('reads the headings of other programs where a list has no better ones', async () => {
  // "Phone" and "Mobile" could both supply the phone number. The closer heading wins, and the
  // other is reported as ignored instead of overwriting it.
  const list = sheet(
    'Employee Name,Staff ID,Designation,Date Joined,Phone,Mobile,Monthly salary,IBAN',
    'P One,S1,Guard,2024-03-01,0803,0804,500,DE89 3704 0044 0532 0130 00',
  );
  expect(await shop.call('hr.import', list)).toMatchObject({ added: 1, ignored_columns: ['Mobile'] });
  expect(await named('P One')).toMatchObject([
    {
      ...{ employee_no: 'S1', job_role: 'Guard', start_date: '2024-03-01', phone: '0803' },
      ...{ monthly_salary: 50_000, bank_account_no: 'DE89 3704 0044 0532 0130 00' },
    },
  ]);
});

// The first row must not take over the known person just because the name fits: a later row has
// the matching number A1. Four are added: A2, A3 and two namesakes with different e-mails. The
// last row repeats the second e-mail in another case, so it updates that person's account from 55
// to 56.
it('keeps namesakes apart, also when the known one comes second', async () => {
  const known = await hire(shop, { full_name: 'John Obi', employee_no: 'A1' });
  const result = await shop.call(
    'hr.import',
    sheet(
      'full_name,employee_no,email,bank_account_no',
      'John Obi,A2,,22',
      'John Obi,A1,,11',
      'John Obi,A3,,33',
      '王芳,,a@shop.test,44',
      '王芳,,b@shop.test,55',
      '王芳,,B@shop.test,56',
    ),
  );
  expect(result).toEqual({ applied: true, added: 4, updated: 2, problems: [] });
  expect(await named('John')).toMatchObject([
    { user_id: known, employee_no: 'A1', bank_account_no: '11' },
    { employee_no: 'A2', bank_account_no: '22' },
    { employee_no: 'A3', bank_account_no: '33' },
  ]);
  expect((await named('王芳')).map((person) => person.bank_account_no)).toEqual(['44', '56']);
});

it('adds a new employee beside one of the same name, whose pay they would get', async () => {
  await hire(shop, { full_name: 'John Obi', employee_no: 'A1', bank_account_no: '11' });
  await hire(shop, { full_name: 'P One', employee_no: 'EMP0001' });
  // A1 and A12 are two different numbers, so the first row is a new person. The second replaces
  // EMP0001, which has the form of the numbers that the import gives out itself, so there the name
  // is enough to match.
  const file = sheet('full_name,employee_no,bank_account_no', 'John Obi,A12,22', 'P One,A13,33');
  expect(await shop.call('hr.import', file)).toMatchObject({ added: 1, updated: 1 });
  expect((await named('John')).map((person) => person.bank_account_no)).toEqual(['11', '22']);
});

// A shared mailbox does not identify anyone by itself; the name has to decide. The second run
// proves it: the three rows find their own three people and nobody is added.
it('keeps people apart whom the sheet gives one e-mail or one number', async () => {
  await hire(shop, { full_name: 'P Ann', email: 'info@shop.test' });
  const file = sheet(
    'full_name,email,monthly_salary',
    'P Bob,info@shop.test,2',
    'P Ann,INFO@shop.test,1',
    'P Cem,info@shop.test,3',
  );
  expect(await shop.call('hr.import', file)).toMatchObject({ added: 2, updated: 1 });
  expect(await shop.call('hr.import', file)).toMatchObject({ added: 0, updated: 3 });
  expect((await named('P ')).map((person) => person.monthly_salary)).toEqual([100, 200, 300]);

  // An employee number, unlike an e-mail, cannot be shared, so the second row that claims it is a
  // problem.
  const numbered = sheet('full_name,employee_no', 'P Dan,D1', 'P Eve,D1');
  expect(await shop.call('hr.import', numbered)).toMatchObject({ applied: false, problems: [{ row: 3 }] });
});

it('adds a colleague who reads the same mailbox, and says who gets another name', async () => {
  await hire(shop, { full_name: 'P Ann', email: 'shop@shop.test', monthly_salary: 500 });
  await hire(shop, { full_name: 'P Eve Obi', email: 'eve@shop.test' });
  // The first row has no name in common with the mailbox's owner and becomes a new colleague. The
  // second shares part of the name, so it is taken for the same person with a new surname, and the
  // result reports the change for someone to check.
  const file = sheet('full_name,email,monthly_salary', 'Q Bob,shop@shop.test,7', 'P Eve Ade,eve@shop.test,8');
  expect(await shop.call('hr.import', file)).toMatchObject({
    added: 1,
    updated: 1,
    renamed: [{ row: 3, from: 'P Eve Obi', name: 'P Eve Ade' }],
  });
  expect((await named('P Ann'))[0]).toMatchObject({ monthly_salary: 500 });
});

// The name points to one person and the e-mail to another with the same surname. The name must
// win; otherwise the second would be renamed and given the first one's pay.
it('keeps relatives apart who read one mailbox, which only one of them had until now', async () => {
  await hire(shop, { full_name: 'P Ann Obi', monthly_salary: 500 });
  await hire(shop, { full_name: 'P Eve Obi', email: 'shop@shop.test', monthly_salary: 500 });
  const file = sheet('full_name,email,monthly_salary', 'P Ann Obi,shop@shop.test,7');
  const result = await shop.call('hr.import', file);
  expect(result).toMatchObject({ applied: true, updated: 1 });
  expect(result.renamed).toBeUndefined();
});

it('pays by the hour whom a file gives an hourly rate only', async () => {
  // "$ -" is how accounting formats show an empty amount, so it counts as no salary. That leaves
  // the hourly rate alone to set the pay model.
  await shop.call('hr.import', sheet('full_name,monthly_salary,hourly_rate', 'P One,$ -,"$1,012.50"'));
  expect(await named('P One')).toMatchObject([{ pay_model: 'hourly', hourly_rate: 101_250 }]);
});

it('takes the last line of a printed list for nobody who gets all salaries', async () => {
  // The 12 is the sum of 5 and 7. The line is reported under `totals`, so that whoever imports can
  // see what was skipped.
  const file = sheet('full_name,monthly_salary', 'P One,5', 'P Two,7', 'TOTAL:,12');
  expect(await shop.call('hr.import', file)).toMatchObject({ applied: true, added: 2, totals: ['TOTAL:'] });
});

// The columns are the date, another date of the same sheet, the answer given for `month_first`,
// and the day expected. In the first case 31 cannot be a month, so 12/31/2025 proves that the
// month comes first and outweighs the answer `false`. Where neither date proves anything, as with
// 05/06/2025, the answer decides. Dates with dots, with the year first or with a named month do
// not depend on it.
it.each([
  ['03/04/2026', '12/31/2025', false, '2026-03-04'],
  ['03/04/2026', '31/12/2025', true, '2026-04-03'],
  ['03/04/2026', '05/06/2025', true, '2026-03-04'],
  ['03/04/2026', '05/06/2025', false, '2026-04-03'],
  ['3-4-2026', '2025-12-31', false, '2026-04-03'],
  ['3.4.2026', '31.12.2025', true, '2026-04-03'],
  ['2026/4/3', '', true, '2026-04-03'],
  ['03-Apr-26', '1-Juil.-1994', true, '2026-04-03'],
])(
  'reads %s beside %s, and with the month first: %s, as %s',
  async (date, other, month_first, start_date) => {
    const file = { ...sheet('full_name,start_date', `P One,${date}`, `P Two,${other}`), month_first };
    const { problems } = await shop.call('hr.import', file);
    expect(problems).toEqual([]);
    expect((await named('P One'))[0]).toMatchObject({ start_date });
  },
);

it('asks what a date means where no other one tells', async () => {
  const preview = async (...dates: string[]) =>
    (
      await shop.call(
        'hr.importPreview',
        sheet('full_name,date_of_birth', ...dates.map((date) => `P,${date}`)),
      )
    ).unclear_date;
  // 05/05/2026 is the same day either way, so it is passed over and the next date is put to the
  // user.
  expect(await preview('05/05/2026', '03/04/2026')).toEqual({
    text: '03/04/2026',
    day_first: '2026-04-03',
    month_first: '2026-03-04',
  });
  // The 13 can only be a day, which settles the order for the whole column. In the check below it,
  // no date has two different readings.
  expect(await preview('03/04/2026', '13/04/2026')).toBeUndefined();
  expect(await preview('05/05/2026', '2026-04-03')).toBeUndefined();
});

// The first free number would be EMP0001, but the second row claims it. Numbers in the sheet must
// therefore be known before any are given out.
it('gives nobody a number that a later row brings along', async () => {
  await shop.call('hr.import', sheet('full_name,employee_no', 'P Ann,', 'P Bob,EMP0001'));
  expect((await named('P ')).map((person) => person.employee_no)).toEqual(['EMP0002', 'EMP0001']);
});

// The blank row 3 is skipped without complaint, and rows 4 to 10 each have one fault. 29/02/2023
// has the right form but is no calendar day. `added` still counts the good row, although nothing
// is applied.
it('imports nothing while any row is wrong, and names every such row', async () => {
  const before = counts();
  const result = await shop.call(
    'hr.import',
    sheet(
      'full_name,ytd_tax,start_date,pay_model,department,email,bank_account_no',
      'Good,,,,Bar',
      ',,',
      ',5',
      'A,lots',
      'B,-5',
      'C,,29/02/2023',
      'D,,,tips',
      'E,,,,,ola',
      'F,,,,,,1.23457E+12',
    ),
  );
  expect(result).toMatchObject({ applied: false, added: 1 });
  expect(result.problems.map(({ row, message }) => `${row} ${message}`)).toEqual([
    '4 This row has no name.',
    '5 The amount under ytd_tax could not be read.',
    '6 The amount under ytd_tax could not be read.',
    '7 A date could not be read. Use YYYY-MM-DD or DD/MM/YYYY.',
    '8 Choose salary, hourly, commission, piece rate or mixed.',
    '9 That is not an email address.',
    expect.stringContaining('10 bank_account_no: the spreadsheet has shortened “1.23457E+12”'),
  ]);
  // The good row named a new department, and that must not remain either.
  expect(counts()).toEqual(before);
});

it('needs a name column, and the right to see pay', async () => {
  await expect(shop.call('hr.import', sheet('phone', '0803'))).rejects.toMatchObject({
    key: 'errors.hr.import_needs_name',
  });
  // Managing staff is not enough, and the preview is refused like the import, because it shows pay
  // as well.
  const clerk = await clerkWith(shop, 'hr.manage');
  await expect(shop.call('hr.importPreview', sheet('full_name', 'Bo'), clerk)).rejects.toMatchObject({
    code: 'forbidden',
  });
});

// A row with nothing but a name looks like a section heading when the other rows fill more
// columns. In a sheet that has just the name column this tells nothing, so there both rows are
// people.
it('takes the heading of a department for nobody', async () => {
  const list = ['Full name,Employee no', 'Kitchen,', 'Amina,1', 'Bala,2'];
  const { problems } = await shop.call('hr.importPreview', sheet(...list));
  expect(problems).toEqual([{ row: 2, message: expect.stringContaining('nothing but the name “Kitchen”') }]);
  const names = await shop.call('hr.importPreview', sheet('Full name', 'Amina', 'Bala'));
  expect(names).toMatchObject({ added: 2, problems: [] });
});

it('takes neither a subtotal nor half a list for the staff, and asks what 1.250 is beside 1.300,50', async () => {
  const problems = async (...lines: string[]) =>
    (await shop.call('hr.importPreview', sheet(...lines))).problems.map(({ row }) => row);
  // The subtotals are 100 + 200 = 300 and 50, and the last line adds them up to 350. Each is
  // recognised in the middle of the list as well as at its end.
  const people = ['Ann,100', 'Bob,200', 'Total Kitchen,300', 'Cem,50', 'Total Bar,50', 'Total staff,350'];
  const sections = await shop.call('hr.importPreview', sheet('full_name,monthly_salary', ...people));
  expect(sections).toMatchObject({
    added: 3,
    problems: [],
    totals: ['Total Kitchen', 'Total Bar', 'Total staff'],
  });
  // 1.300,50 shows a comma for decimals, yet 1.250 could be 1250 or 1.25, so row 2 is reported
  // instead of guessed.
  expect(await problems('full_name;monthly_salary', 'Ann;1.250', 'Bob;1.300,50')).toEqual([2]);
  // Two lists side by side repeat the name heading. Reading just the left one would silently lose
  // half the staff, so the whole sheet is refused.
  const halves = problems('full_name,monthly_salary,,full_name,monthly_salary', 'Ann,100,,Bob,200');
  await expect(halves).rejects.toMatchObject({ key: 'errors.import.two_columns' });
});
