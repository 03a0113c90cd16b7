/*
 * A dialog that posts a journal entry by hand, either from scratch or as the reversal of an
 * existing one. The form holds the memo, the day and the lines, and each render derives from them
 * the two sums, the first line that has an amount but no account, and whether the entry balances.
 * These decide the label of the save button, whether saving is allowed and which notices stand at
 * the foot. Saving leaves out the unusable lines and sends the others in one call, which for a
 * reversal also carries the id of the entry taken back.
 */
import { Plus } from 'lucide-react';
import type { JournalRow } from '../../../main/services/ledger/records.ts';
import { useOnce } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { date, dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import {
  Button,
  DateField,
  FormDialog,
  FormGrid,
  type LineColumn,
  LineItems,
  MoneyInput,
  minorUnits,
  Notice,
  Select,
  TextField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { accountLabel } from './labels.ts';

type Side = 'debit' | 'credit';

/** `line` counts from 1. Lines are never removed: an empty one is not sent. */
type Line = { line: number; account: string } & Record<Side, TypedAmount>;

type Props = {
  /** The entry to take back: it starts with the opposite of each line, on the same day. */
  takesBack?: JournalRow;
  onClose: () => void;
};

/**
 * The number is the key of the row as well as part of its labels, so it must not repeat. Adding a
 * line passes the length plus 1, which stays unique only as long as no line is removed.
 */
const emptyLine = (line: number): Line => ({ line, account: '', debit: null, credit: null });
const hasAmount = (line: Line) => minorUnits(line.debit) > 0 || minorUnits(line.credit) > 0;
const isUsable = (line: Line) => line.account !== '' && hasAmount(line);

/**
 * An entry with debit 500 on one account and credit 500 on another comes back with credit 500 on
 * the first and debit 500 on the second, so the two cancel out account by account. A side of 0
 * becomes null, the value of an empty field.
 */
const oppositeLines = ({ lines }: JournalRow): Line[] =>
  lines.map(({ account_code, debit, credit }, index) => ({
    line: index + 1,
    account: account_code,
    debit: credit || null,
    credit: debit || null,
  }));

export function ManualEntry({ takesBack, onClose }: Props) {
  const { t } = useT();
  const once = useOnce();
  // An empty list until the accounts arrive, so the dialog can open at once. Until then a
  // reversal's lines hold codes that no option matches yet.
  const accounts = useQuery('accounting.accounts', { balances: false }, { live: false }).data ?? [];
  // The draft's name holds the uuid of the entry taken back, so a reversal, another reversal and a
  // plain new entry each go by a name of their own.
  const form = useForm({
    draft: `journal entry ${takesBack?.uuid ?? ''}`,
    initial: () =>
      takesBack
        ? {
            memo: t('reports.accounting.take_back_memo', {
              number: takesBack.entry_no,
              memo: storedText(takesBack.memo ?? ''),
            }),
            entry_date: takesBack.entry_date,
            lines: oppositeLines(takesBack),
          }
        : { memo: '', entry_date: today(), lines: [emptyLine(1), emptyLine(2)] },
    // The filter is the same `isUsable` that `canSave` counts with, so what goes out is what was
    // counted. A side without an amount is sent as undefined, not as 0.
    async save({ memo, entry_date, lines }) {
      await once('accounting.postManual', {
        memo: memo.trim(),
        entry_date,
        lines: lines.filter(isUsable).map(({ account, debit, credit }) => ({
          account,
          debit: minorUnits(debit) || undefined,
          credit: minorUnits(credit) || undefined,
        })),
        takes_back: takesBack?.id,
      });
      return dotted(date(entry_date), memo.trim());
    },
    // The journal may show another period, and whoever misses the entry there would post it again.
    done: (body) => ({ title: t('reports.accounting.entry_posted'), body }),
    failed: t('reports.accounting.could_not_post'),
    onClose,
  });

  const { memo, entry_date, lines } = form.values;
  // Sums count each line with an amount, also one that has no account yet.
  const total = (side: Side) => lines.reduce((sum, line) => sum + minorUnits(line[side]), 0);
  const [debits, credits] = [total('debit'), total('credit')];
  // Such a line is in the sums but would be left out by `save`. Debit 50 on an account against
  // credit 50 on none adds up here, yet the debit alone would be sent, so this line has to hold
  // the posting back.
  const unnamed = lines.find((line) => hasAmount(line) && !isUsable(line));
  // Two empty sides are equal too, 0 and 0; `debits > 0` keeps them from counting as agreement,
  // and the foot shows the `enter_both` text instead.
  const agrees = debits === credits && debits > 0 && !unnamed;

  const amountColumn = (side: Side): LineColumn<Line> => ({
    header: t(`reports.accounting.${side}`),
    width: 170,
    // An amount first clears both sides and then sets its own: 30 typed under credit on a line
    // with debit 50 leaves credit 30 alone. Emptying a field changes that field only.
    cell: (line, change) => (
      <MoneyInput
        className="line-amount"
        aria-label={t(`reports.accounting.manual.${side}_line`, { line: line.line })}
        value={line[side]}
        // A line carries one side only.
        onChange={(amount) =>
          change(amount === null ? { [side]: null } : { debit: null, credit: null, [side]: amount })
        }
      />
    ),
  });

  // Agreement alone does not allow saving. The memo must hold more than spaces, the day must be
  // set, and two usable lines are needed, which stops a single line with the same amount on both
  // sides. At the foot, a line without an account and unequal sums can each show a notice at the
  // same time.
  return (
    <FormDialog
      form={form}
      size="lg"
      title={t('reports.accounting.manual.title')}
      description={t('reports.accounting.manual.description')}
      saveLabel={
        agrees
          ? t('reports.accounting.manual.post_amount', { amount: money(debits) })
          : t('reports.accounting.manual.post')
      }
      canSave={agrees && memo.trim() !== '' && entry_date !== '' && lines.filter(isUsable).length >= 2}
    >
      <FormGrid>
        <TextField
          {...form.field('memo')}
          required
          autoFocus
          label={t('reports.accounting.memo')}
          placeholder={t('reports.accounting.manual.memo_placeholder')}
        />
        <DateField {...form.field('entry_date')} happened required label={t('reports.accounting.date')} />
      </FormGrid>
      <LineItems
        label={t('finance.ledger.legs')}
        lines={lines}
        onChange={(next) => form.set({ lines: next })}
        lineKey={({ line }) => line}
        lineName={({ account }) => account}
        removable={false}
        columns={[
          {
            header: t('reports.accounting.account'),
            cell: ({ line, account }, change) => (
              <Select
                aria-label={t('reports.accounting.manual.account_line', { line })}
                value={account}
                onChange={(event) => change({ account: event.target.value })}
              >
                <option value="">{t('reports.accounting.manual.choose_account')}</option>
                {accounts.map((option) => (
                  <option key={option.id} value={option.code}>
                    {accountLabel(option)}
                  </option>
                ))}
              </Select>
            ),
          },
          amountColumn('debit'),
          amountColumn('credit'),
        ]}
      >
        <div className="entry-foot">
          <Button
            type="button"
            icon={Plus}
            onClick={() => form.set({ lines: [...lines, emptyLine(lines.length + 1)] })}
          >
            {t('reports.accounting.manual.add_line')}
          </Button>
          <strong className="num">{money(debits)}</strong>
          <strong className="num">{money(credits)}</strong>
        </div>
      </LineItems>
      <div role="status">
        {unnamed && (
          <Notice tone="warn">
            {t('reports.accounting.manual.account_line', { line: unnamed.line })}:{' '}
            {t('reports.accounting.manual.choose_account')}
          </Notice>
        )}
        {debits === credits && !unnamed && (
          <Notice tone="ok">
            {t(agrees ? 'reports.accounting.manual.agree' : 'reports.accounting.manual.enter_both')}
          </Notice>
        )}
        {debits !== credits && (
          <Notice tone="warn">
            {t('reports.accounting.manual.out_by', {
              amount: money(Math.abs(debits - credits)),
              side: debits > credits ? 'credit' : 'debit',
            })}
          </Notice>
        )}
      </div>
    </FormDialog>
  );
}
