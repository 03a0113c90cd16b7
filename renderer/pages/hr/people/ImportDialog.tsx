/*
 * Imports employees from a CSV file in two steps. A chosen file is parsed here and sent for a
 * preview, which shows the expected changes, problems and new pay. Applying then sends the same
 * parsed sheet, with the answer about unclear dates if one was needed. The sheet and its preview
 * are kept in one state value, so the preview on screen belongs to the sheet that is sent.
 */
import { Download } from 'lucide-react';
import { useState } from 'react';
import type { EmployeeImportResult, ImportedPay } from '../../../../main/services/hr/records.ts';
import { unescapeFormula } from '../../../../shared/csvFormulas.ts';
import { isEmployeeHeadings } from '../../../../shared/hr/importLabels.ts';
import { splitCsv } from '../../../../shared/parseCsv.ts';
import { useSettings } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { date, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { storedText } from '../../../core/refusals.ts';
import { readCsvFile } from '../../../core/textFile.ts';
import {
  Button,
  type Column,
  Field,
  Modal,
  Notice,
  Segmented,
  Stack,
  useAttempt,
  useSavedFile,
  useToast,
  VirtualTable,
} from '../../../kit/index.ts';
import { FileButton } from '../FileButton.tsx';

/**
 * Of 27 problems, 20 are listed and the other 7 only counted.
 */
const PROBLEMS_SHOWN = 20;

type Sheet = { headers: string[]; rows: string[][] };

/** Longer than any field of an employee, so that a column of notes doesn't keep the file out. */
const LONGEST_CELL = 500;

/**
 * Blank rows between others are kept, so that a problem names the row that the spreadsheet shows. Columns without a
 * heading are left out: some spreadsheets save hundreds.
 */
function readSheet(text: string): Sheet {
  // The default covers a file without a first row.
  const [first = [], ...rows] = splitCsv(text, isEmployeeHeadings);
  // Finds the last row with any text, so that only blank rows at the end are cut. With a person, a
  // blank row, a person and two blank rows, last is 2 and three rows stay. If all are blank it is
  // -1, the slice is empty and check reports an empty file.
  const last = rows.findLastIndex((row) => row.some((cell) => cell.trim()));
  // Headings and cells pass through the same filter by position, which keeps them aligned: with
  // the headings Name, blank, Phone, columns 0 and 2 remain in each row. Cells beyond the last
  // heading go too.
  const headed = (row: string[]) => row.filter((_, column) => first[column]?.trim());
  // Unescaping comes before the cut, so the limit applies to the text that is really sent.
  const cells = (row: string[]) => headed(row).map((cell) => unescapeFormula(cell).slice(0, LONGEST_CELL));
  return { headers: headed(first), rows: rows.slice(0, last + 1).map(cells) };
}

export function ImportDialog({ onClose }: { onClose: () => void }) {
  const { t } = useT();
  const { push } = useToast();
  const reportSaved = useSavedFile();
  // Checking and applying are tracked apart: only applying disables the import and cancel buttons
  // and keeps the dialog from being dismissed. Saving the template shares the state of checking.
  const checking = useAttempt();
  const applying = useAttempt();
  const failed = t('common.state.did_not_work');
  /** Whether the file's 03/04/2026 is a day in March, once somebody has said so. */
  const [monthFirst, setMonthFirst] = useState<boolean>();
  const [loaded, setLoaded] = useState<{ name: string; sheet: Sheet; preview: EmployeeImportResult } | null>(
    null,
  );

  // Set when the preview found a date that can be read in two ways; the question then appears and
  // the import waits for its answer.
  const unclear = loaded?.preview.unclear_date;

  // The old sheet and date answer are cleared before anything is awaited. Otherwise a file that
  // can't be read would leave the previous one ready to import, or an answer given for one file
  // would apply to the next.
  async function check(file: File) {
    setLoaded(null);
    setMonthFirst(undefined);
    const sheet = readSheet(await readCsvFile(file, isEmployeeHeadings));
    // The sheet is stored only once its preview has arrived, so a failed call leaves nothing to
    // apply.
    if (sheet.rows.length === 0) push({ title: t('hr.import.empty_file'), level: 'error' });
    else setLoaded({ name: file.name, sheet, preview: await call('hr.importPreview', sheet) });
  }

  async function apply() {
    if (!loaded) return;
    // month_first stays undefined when the question never came up.
    const result = await call('hr.import', { ...loaded.sheet, month_first: monthFirst });
    // A refused import keeps the dialog and the sheet, and its result takes the place of the
    // preview, so the problems shown are the latest ones.
    if (!result.applied) return setLoaded({ ...loaded, preview: result });
    push({ title: t('hr.import.done', { added: result.added, updated: result.updated }), level: 'success' });
    onClose();
  }

  async function saveTemplate() {
    reportSaved(await call('hr.importTemplate'), { title: t('hr.import.template_saved') });
  }

  // The import button compares monthFirst with undefined because false is a real answer, meaning
  // day first. Segmented works with texts, and String(undefined) matches neither option, so
  // nothing is preselected.
  return (
    <Modal
      size="lg"
      title={t('hr.import.title')}
      dismissible={!applying.busy}
      onClose={onClose}
      footer={
        <>
          <Button icon={Download} onClick={() => checking.attempt(saveTemplate, { failed })}>
            {t('hr.import.template')}
          </Button>
          <span className="push" />
          <Button disabled={applying.busy} onClick={onClose}>
            {t('common.actions.cancel')}
          </Button>
          <Button
            variant="primary"
            loading={applying.busy}
            disabled={!loaded || loaded.preview.problems.length > 0 || (unclear && monthFirst === undefined)}
            onClick={() => applying.attempt(apply, { failed })}
          >
            {t('hr.import.apply')}
          </Button>
        </>
      }
    >
      <Stack>
        <p className="muted">{t('hr.import.explained')}</p>
        <FileButton
          label={loaded?.name ?? t('hr.import.choose_file')}
          accept=".csv,text/csv"
          loading={checking.busy}
          onChoose={(file) => checking.attempt(() => check(file), { failed })}
        />
        {loaded && <Preview {...loaded.preview} />}
        {unclear && (
          <Field group required label={t('hr.import.which_date', { date: unclear.text })}>
            <Segmented
              options={[
                { value: 'false', label: date(unclear.day_first) },
                { value: 'true', label: date(unclear.month_first) },
              ]}
              value={String(monthFirst)}
              onChange={(choice) => setMonthFirst(choice === 'true')}
            />
          </Field>
        )}
      </Stack>
    </Modal>
  );
}

/**
 * The lists with defaults may be absent from the result, and their lengths are read below.
 */
function Preview({
  added,
  updated,
  problems,
  renamed = [],
  pay = [],
  ignored_columns = [],
  other_currency,
  left = [],
  totals = [],
}: EmployeeImportResult) {
  const { t } = useT();
  const { currency } = useSettings();
  return (
    <>
      {other_currency && (
        <Notice tone="warn">
          {t('products.import.other_currency', { amount: other_currency, currency })}
        </Notice>
      )}
      <Notice tone={problems.length > 0 ? 'info' : 'ok'}>
        {t('hr.import.would', { added, updated })}
        {ignored_columns.length > 0 && (
          <p>{t('products.bulk.ignored', { columns: ignored_columns.join(', ') })}</p>
        )}
        {left.length > 0 && <p>{t('hr.import.left', { names: left.join(', ') })}</p>}
        {totals.length > 0 && <p>{t('hr.import.total_row', { names: totals.join(', ') })}</p>}
      </Notice>
      {renamed.length > 0 && (
        <Notice tone="warn">
          <ul className="hr-bullets">
            {renamed.map((person) => (
              <li key={person.row}>{t('hr.import.renamed', person)}</li>
            ))}
          </ul>
        </Notice>
      )}
      {problems.length > 0 && (
        <Notice tone="bad">
          <strong>{t('hr.import.fix_first')}</strong>
          <ul className="hr-bullets">
            {problems.slice(0, PROBLEMS_SHOWN).map((problem) => (
              <li key={problem.row}>
                {t('hr.import.row_problem', { row: problem.row, message: storedText(problem.message) })}
              </li>
            ))}
          </ul>
          {problems.length > PROBLEMS_SHOWN &&
            t('hr.import.more_problems', { count: problems.length - PROBLEMS_SHOWN })}
        </Notice>
      )}
      {pay.length > 0 && <PayPreview pay={pay} />}
    </>
  );
}

/** What people will be paid and to which account, beside what it is now. */
function PayPreview({ pay }: Required<Pick<EmployeeImportResult, 'pay'>>) {
  const { t } = useT();
  // Only numbers are formatted as money; other values are shown as they came.
  const textOf = (value: ImportedPay[keyof ImportedPay]) =>
    typeof value === 'number' ? money(value) : value;
  // Builds one column that sets the old value of a field beside the new one.
  const change = (key: keyof ImportedPay): Column<(typeof pay)[number]> => ({
    key,
    title: t(`hr.field.${key}`),
    numeric: true,
    // An undefined new value leaves the cell empty, while a new 0 is still shown. An old value of
    // 0 or none isn't struck through, so going from 0 to 50,000 shows just the new amount.
    cell: ({ before, after }) =>
      after[key] !== undefined && (
        <>
          {before[key] ? <s className="muted">{textOf(before[key])}</s> : null}{' '}
          <strong>{textOf(after[key])}</strong>
        </>
      ),
  });
  // The height grows with the rows, plus 40px, and stops at 300px: two people get a short table,
  // not an empty box.
  return (
    <VirtualTable
      aria-label={t('hr.field.monthly_salary')}
      height={`min(300px, calc(${pay.length} * var(--row) + 40px))`}
      rows={pay}
      rowKey={({ row }) => row}
      columns={[
        { key: 'name', title: t('hr.field.name'), cell: ({ name }) => name },
        change('monthly_salary'),
        change('hourly_rate'),
        change('bank_account_no'),
      ]}
    />
  );
}
