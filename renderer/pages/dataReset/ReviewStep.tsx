/*
 * Shows what a planned reset would remove before anything is confirmed: the rows for each group,
 * the rows outside those groups, and the records that are only detached. All figures come from the
 * plan handed in, and the step changes nothing itself. Its two buttons report back to the wizard,
 * which decides what appears next.
 */
import { ArrowLeft, ArrowRight, Cloud, DatabaseBackup } from 'lucide-react';

import type { ResetPlan } from '../../../main/services/dataReset/records.ts';
import { number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Button, Icon, Row, Table } from '../../kit/index.ts';

type ReviewStepProps = {
  plan: ResetPlan;
  /**
   * Only picks the sentence that says where the reset takes place.
   */
  inCloud: boolean;
  /**
   * Turns a group key into its display name, both for the row itself and for the group that caused
   * it to be added.
   */
  groupName: (key: string) => string;
  onBack: () => void;
  /**
   * Cannot be reached with an empty plan, since the button is disabled when the total is 0.
   */
  onContinue: () => void;
};

export function ReviewStep({ plan, inCloud, groupName, onBack, onContinue }: ReviewStepProps) {
  const { t } = useT();
  // Counted apart from the total and shown in a note of its own, only when above 0.
  const detached = plan.detached.reduce((sum, { rows }) => sum + rows, 0);
  // Whatever the groups do not account for. With a total of 100 and groups of 60 and 30, the
  // subtraction runs 100, 40, 10, and the table gets an extra row of 10 so that its rows add up to
  // the headline.
  const elsewhere = plan.by_group.reduce((left, { rows }) => left - rows, plan.total);
  return (
    <>
      <p className="reset-headline">{t('settings.data_reset.total', { count: plan.total })}</p>
      <Table>
        <thead>
          <tr>
            <th>{t('settings.data_reset.column.group')}</th>
            <th className="num">{t('settings.data_reset.column.records')}</th>
          </tr>
        </thead>
        <tbody>
          {plan.by_group.map(({ group, rows }) => {
            // Set only for a group that the plan added on account of another one; the row then
            // names that other group as the reason.
            const because = plan.added.find((added) => added.group === group)?.because;
            return (
              <tr key={group}>
                <td>
                  {groupName(group)}
                  {because && (
                    <p className="reset-added">
                      {t('settings.data_reset.added_because', { group: groupName(because) })}
                    </p>
                  )}
                </td>
                <td className="num" data-sort-value={rows}>
                  {number(rows)}
                </td>
              </tr>
            );
          })}
          {elsewhere > 0 && (
            <tr>
              <td>{t('settings.data_reset.elsewhere')}</td>
              <td className="num" data-sort-value={elsewhere}>
                {number(elsewhere)}
              </td>
            </tr>
          )}
        </tbody>
      </Table>
      {detached > 0 && (
        <p className="settings-note">{t('settings.data_reset.detached', { count: detached })}</p>
      )}
      <p className="reset-line">
        <Icon icon={DatabaseBackup} size={18} />
        {t('settings.data_reset.backup_first')}
      </p>
      <p className="reset-line">
        <Icon icon={Cloud} size={18} />
        {t(inCloud ? 'settings.data_reset.where_cloud' : 'settings.data_reset.where_local')}
      </p>
      <Row className="reset-actions">
        <Button type="button" icon={ArrowLeft} onClick={onBack}>
          {t('common.actions.back')}
        </Button>
        <Button
          type="button"
          variant="danger"
          icon={ArrowRight}
          disabled={plan.total === 0}
          onClick={onContinue}
        >
          {t('settings.data_reset.continue')}
        </Button>
      </Row>
    </>
  );
}
