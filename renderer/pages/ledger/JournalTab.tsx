/*
 * Shows the posted entries of the chosen period a page at a time and lets whoever may post open a
 * dialog that reverses one of them. The period comes from the parent and goes into the query
 * together with the page number, so a change of either asks for other rows. A press on an entry's
 * button stores that row in `wrong`; while it is set the dialog stands open, and closing it clears
 * the row again.
 */
import { BookOpen } from 'lucide-react';
import { useState } from 'react';
import type { JournalRow } from '../../../main/services/ledger/records.ts';
import { date, dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { Button, Card, EmptyState, Loaded, Pagination, useResetOnChange } from '../../kit/index.ts';
import { sideAmount } from './labels.ts';
import { ManualEntry } from './ManualEntry.tsx';
import { PeriodBar, type PeriodProps } from './PeriodBar.tsx';

/**
 * Both the size asked for and the limit for the pager: 50 entries show none, 51 bring it up with a
 * second page.
 */
const PAGE_SIZE = 50;

/** The entries of the period, the newest first, each with its lines. */
export function JournalTab({ canPost, ...props }: PeriodProps & { canPost: boolean }) {
  const { t } = useT();
  const [wrong, setWrong] = useState<JournalRow | null>(null);
  const [page, setPage] = useState(1);
  // The period is compared as text, so a new object with the same days does not count as a change.
  // Without the return to page 1, someone on page 4 of a year who narrows it to a week could ask
  // for a page past its end.
  useResetOnChange(JSON.stringify(props.period), () => setPage(1));
  const query = useQuery(
    'accounting.journal',
    { ...props.period, page, pageSize: PAGE_SIZE },
    { keepPrevious: true },
  );
  return (
    <Card padded={false}>
      <PeriodBar {...props} />
      <Loaded query={query}>
        {({ rows, total }) =>
          rows.length === 0 ? (
            <EmptyState icon={BookOpen} title={t('reports.accounting.no_entries')} />
          ) : (
            <>
              <ol className="journal">
                {rows.map((entry) => (
                  <Entry key={entry.id} entry={entry} onTakeBack={canPost ? setWrong : undefined} />
                ))}
              </ol>
              {total > PAGE_SIZE && (
                <Pagination page={page} pageSize={PAGE_SIZE} total={total} onPage={setPage} />
              )}
            </>
          )
        }
      </Loaded>
      {wrong && <ManualEntry takesBack={wrong} onClose={() => setWrong(null)} />}
    </Card>
  );
}

/** What people enter here themselves. Other entries follow a document, which takes them back when it is put right. */
const ENTERED_HERE: readonly (string | null)[] = [null, 'manual', 'banking'];

/**
 * Without `onTakeBack` no entry gets the button, which is how `JournalTab` treats people who may
 * not post. With it, the type still decides: null or 'banking' gets the button, 'sale' does not.
 */
function Entry({ entry, onTakeBack }: { entry: JournalRow; onTakeBack?: (entry: JournalRow) => void }) {
  const { t } = useT();
  return (
    <li>
      <header>
        <h2>{dotted(entry.entry_no, entry.memo && storedText(entry.memo))}</h2>
        {onTakeBack && ENTERED_HERE.includes(entry.reference_type) && (
          <Button size="sm" variant="quiet" onClick={() => onTakeBack(entry)}>
            {t('reports.accounting.take_back')}
          </Button>
        )}
        <time dateTime={entry.entry_date}>{date(entry.entry_date)}</time>
      </header>
      <table className="account-lines" aria-label={entry.entry_no}>
        <thead>
          <tr>
            <th colSpan={2}>
              <span className="visually-hidden">{t('reports.accounting.account')}</span>
            </th>
            <th className="num">{t('reports.accounting.debit')}</th>
            <th className="num">{t('reports.accounting.credit')}</th>
          </tr>
        </thead>
        <tbody>
          {entry.lines.map((line) => (
            <tr key={line.id}>
              <td className="account-code">{line.account_code}</td>
              <td>{line.account_name}</td>
              <td className="num">{sideAmount(line.debit)}</td>
              <td className="num">{sideAmount(line.credit)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </li>
  );
}
