/*
 * Lists the workers with their role, way of pay, open tasks and presence, and opens a profile for
 * editing. A picked row is tracked by user_id against the loaded list and passed to the editor.
 * The whole list goes along with it, because the editor draws the possible supervisors from it.
 */
import { Users } from 'lucide-react';
import type { WorkerEntry } from '../../../main/services/workforce/records.ts';
import { roleName } from '../../../shared/permissions/labels.ts';
import { dateTime, dotted, money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { codeWord } from '../../features/atelier/index.ts';
import { Badge, List, Tag, useEditedRow } from '../../kit/index.ts';
import { ProfileEditor } from './ProfileEditor.tsx';

/**
 * Without mayManage the list gets no onOpen, so rows cannot be opened and the editor is never
 * reached.
 */
export function People({ mayManage }: { mayManage: boolean }) {
  const words = useT();
  const { t } = words;
  const workers = useQuery('workforce.workers');
  const [edited, setEdited] = useEditedRow(workers.data, ({ user_id }) => user_id);

  /** Only what the way of pay brings: the others keep the figures that they had before. */
  function payFigures(worker: WorkerEntry) {
    // For a mixed worker with a monthly salary and a commission rate of 5, both parts are shown.
    // Once the same worker is on salary alone, the stored 5 is left out, although it is still in
    // the record.
    const { pay_model, is_apprentice, stipend, monthly_salary, commission_rate } = worker;
    // Mixed counts as every way of pay that is asked about here.
    const earns = (way: string) => pay_model === way || pay_model === 'mixed';
    // An apprentice's stipend takes the place of the salary, even if a monthly salary is on
    // record. A salary of 0 gives false and so adds nothing to the line.
    const salary = is_apprentice
      ? t('fashion.workers.stipend', { amount: money(stipend) })
      : monthly_salary > 0 && t('fashion.workers.per_month', { amount: money(monthly_salary) });
    // Parts that do not apply arrive as false. The pay_hidden flag withholds the salary or stipend
    // part; the commission part depends on its rate and the pay model.
    return dotted(
      !worker.pay_hidden && earns('salary') && salary,
      commission_rate > 0 &&
        earns('commission') &&
        t('fashion.workers.commission_pct', { rate: number(commission_rate) }),
    );
  }

  return (
    <>
      <List
        label={t('fashion.workers.people')}
        query={workers}
        rows={workers.data}
        rowKey={({ user_id }) => user_id}
        onOpen={mayManage ? setEdited : undefined}
        columns={[
          {
            title: t('fashion.groups.name'),
            field: 'full_name',
            // The flag is a number, so it is compared with 1: a bare 0 before && would be printed
            // by React beside the name.
            cell: ({ full_name, is_apprentice }) => (
              <>
                {full_name} {is_apprentice === 1 && <Tag tone="info">{t('fashion.workers.apprentice')}</Tag>}
              </>
            ),
            sub: ({ supervisor_name: name }) => name && t('fashion.workers.supervised_by', { name }),
          },
          {
            title: t('fashion.workers.role'),
            phone: 'bare',
            // The worker's own job comes first, then the translated name of the role, then a dash.
            cell: ({ job_role, role_name }) =>
              job_role ?? (role_name ? roleName(words, { name: role_name }) : '—'),
          },
          {
            title: t('fashion.workers.pay'),
            cell: ({ pay_model }) => codeWord(words, 'fashion.pay_model', pay_model),
            sub: payFigures,
          },
          {
            title: t('fashion.workers.open_tasks'),
            field: 'open_tasks',
            as: 'number',
            // Fixed left to right, so that 3 open tasks of 5 do not read as 5 / 3 inside
            // right-to-left text.
            cell: (worker) => (
              <bdi dir="ltr">{`${number(worker.open_tasks)} / ${number(worker.max_open_tasks)}`}</bdi>
            ),
          },
          {
            title: t('fashion.workers.now'),
            field: 'clocked_in',
            phone: 'bare',
            // One field serves as both flag and time: it holds the moment of clocking in, and is
            // empty for somebody who is not in.
            cell: ({ clocked_in }) =>
              clocked_in ? (
                <Badge tone="ok">{t('fashion.workers.in_since', { time: dateTime(clocked_in) })}</Badge>
              ) : (
                <span className="muted">{t('fashion.workers.not_in')}</span>
              ),
          },
        ]}
        empty={{ icon: Users, title: t('fashion.workers.no_people') }}
      />
      {edited && (
        <ProfileEditor worker={edited} everybody={workers.data ?? []} onClose={() => setEdited(null)} />
      )}
    </>
  );
}
