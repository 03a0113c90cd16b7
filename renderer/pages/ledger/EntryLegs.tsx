/*
 * Shows a single journal entry in a modal, with its details above a table of debits and credits.
 * The entry is fetched by id when the modal is shown, and the title, details and legs are filled
 * from that one result. Choosing a leg's account closes the modal and passes the account's id to
 * the caller, which decides how to show it.
 */
import { date, dateTime, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { Loaded, Modal, Stack, Table, TableSkeleton } from '../../kit/index.ts';
import { Figure } from './Figure.tsx';
import { entrySource, sideAmount } from './labels.ts';

type Props = { entryId: number; onClose: () => void; onOpenAccount: (accountId: number) => void };

/** One journal entry: where it came from, who posted it, and its legs. */
export function EntryLegs({ entryId, onClose, onOpenAccount }: Props) {
  const translator = useT();
  const { t } = translator;
  // The id is part of the query, so a different `entryId` loads that entry without the modal being
  // closed.
  const query = useQuery('accounting.entry', { id: entryId });
  // The number is known only after loading; until then, or if loading fails without data, a
  // general title stands in.
  const title = query.data
    ? t('finance.ledger.entry_title', { number: query.data.entry_no })
    : t('finance.ledger.entry');

  // Closes first, so that the account does not open on top of this entry. A caller that keeps both
  // in one state needs this order too, or closing would undo the opening.
  function openAccount(accountId: number) {
    onClose();
    onOpenAccount(accountId);
  }

  // An entry without a user name is shown as posted by the application. The totals in the footer
  // come with the entry and are not added up from the legs here. A memo goes through `storedText`
  // before it is shown, and an empty one leaves out the paragraph.
  return (
    <Modal size="lg" title={title} onClose={onClose}>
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
