import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Button, Notice } from '../../kit/index.ts';

type Props = { busy: boolean; onJoin: (shiftId: number) => void };

/**
 * Stands where somebody opens a shift at a till where a colleague has one open. Two shifts for one drawer would both count its cash, so
 * whoever relieves the colleague joins theirs.
 */
export function ColleaguesShift({ busy, onJoin }: Props) {
  const { t } = useT();
  const joins = useApp((app) => app.can('cash.shift.any'));
  const { data } = useQuery('cash.currentShift');
  const colleagues = data?.colleagues ?? [];
  const [first] = colleagues;
  if (!first) return null;
  const hasSeveral = joins && colleagues.length > 1;
  return (
    <Notice
      action={
        joins &&
        colleagues.map(({ id, cashier_name: name }) => (
          <Button key={id} type="button" disabled={busy} onClick={() => onJoin(id)}>
            {hasSeveral ? name : t('sales.cash.colleague.join')}
          </Button>
        ))
      }
    >
      {hasSeveral
        ? t('sales.cash.which_drawer.title')
        : t(`sales.cash.colleague.${joins ? 'joins' : 'close_first'}`, { name: first.cashier_name })}
    </Notice>
  );
}
