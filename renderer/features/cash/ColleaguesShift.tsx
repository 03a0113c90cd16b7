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
  if (!data?.colleague) return null;
  const { id, cashier_name: name } = data.colleague;
  return (
    <Notice
      action={
        joins && (
          <Button type="button" disabled={busy} onClick={() => onJoin(id)}>
            {t('sales.cash.colleague.join')}
          </Button>
        )
      }
    >
      {t(`sales.cash.colleague.${joins ? 'joins' : 'close_first'}`, { name })}
    </Notice>
  );
}
