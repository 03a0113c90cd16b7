import { useState } from 'react';
import { useApp } from '../../core/app.ts';
import { date, dateTime, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { Button, Loaded, Modal, Stack, Table, TableSkeleton } from '../../kit/index.ts';
import { Figure } from './Figure.tsx';
import { entrySource, sideAmount } from './labels.ts';
import { ManualEntry } from './ManualEntry.tsx';

type Props = { entryId: number; onClose: () => void; onOpenAccount: (accountId: number) => void };

/** What people enter here themselves. Other entries follow a document, which takes them back when it is put right. */
const ENTERED_HERE: readonly (string | null)[] = [null, 'manual', 'banking'];

/** One journal entry: where it came from, who posted it, and its legs. */
export function EntryLegs({ entryId, onClose, onOpenAccount }: Props) {
  const translator = useT();
  const { t } = translator;
  const canPost = useApp((app) => app.can('accounting.post'));
  const [takesBack, setTakesBack] = useState(false);
  const query = useQuery('accounting.entry', { id: entryId });
  const title = query.data
    ? t('finance.ledger.entry_title', { number: query.data.entry_no })
    : t('finance.ledger.entry');

  function openAccount(accountId: number) {
    onClose();
    onOpenAccount(accountId);
  }

  if (takesBack && query.data) return <ManualEntry takesBack={query.data} onClose={onClose} />;
  const mayTakeBack = canPost && query.data && ENTERED_HERE.includes(query.data.reference_type);
  return (
    <Modal
      size="lg"
      title={title}
      onClose={onClose}
      footer={
        mayTakeBack && <Button onClick={() => setTakesBack(true)}>{t('finance.ledger.take_back')}</Button>
      }
    >
      <Loaded query={query} waiting={<TableSkeleton rows={3} cols={3} />}>
        {(entry) => (
          <Stack>
            <dl className="figures">
              <Figure label={t('finance.ledger.figure.date')} value={date(entry.entry_date)} />
              <Figure label={t('finance.ledger.figure.from')} value={entrySource(translator, entry)} />
              <Figure
                label={t('finance.ledger.figure.posted_by')}
                value={entry.user_name ?? t('finance.ledger.the_application')}
              />
              <Figure label={t('finance.ledger.figure.recorded')} value={dateTime(entry.created_at)} />
            </dl>
            {entry.memo && <p>{storedText(entry.memo)}</p>}
            <Table aria-label={t('finance.ledger.legs')} className="ledger-table" data-sort-managed="">
              <thead>
                <tr>
                  <th>{t('finance.ledger.column.account')}</th>
                  <th className="num">{t('finance.ledger.column.debit')}</th>
                  <th className="num">{t('finance.ledger.column.credit')}</th>
                </tr>
              </thead>
              <tbody>
                {entry.legs.map((leg) => (
                  <tr key={leg.id}>
                    <td>
                      <button
                        type="button"
                        className="account-link"
                        onClick={() => openAccount(leg.account_id)}
                      >
                        <span className="account-code">{leg.account_code}</span> {leg.account_name}
                      </button>
                    </td>
                    <td className="num">{sideAmount(leg.debit)}</td>
                    <td className="num">{sideAmount(leg.credit)}</td>
                  </tr>
                ))}
              </tbody>
              <tfoot>
                <tr>
                  <td>{t('finance.ledger.total')}</td>
                  <td className="num">{money(entry.debits)}</td>
                  <td className="num">{money(entry.credits)}</td>
                </tr>
              </tfoot>
            </Table>
          </Stack>
        )}
      </Loaded>
    </Modal>
  );
}
