/*
 * Lists a person's own payslips with their period and net pay, each with a button to print it and
 * one to save it as a PDF. The payslips come in as a prop; printing, saving and the dialog that
 * goes with them belong to one shared hook.
 */
import { Download, Printer } from 'lucide-react';
import type { PayslipSummary } from '../../../../main/services/hr/pay/records.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { IconButton, RecordLines, TitledCard } from '../../../kit/index.ts';
import { periodOf } from './labels.tsx';
import { usePayslips } from './usePayslips.ts';

/**
 * The run's id serves as each line's id, so the list relies on having at most one payslip per run.
 */
export function MyPayslips({ userId, payslips }: { userId: number; payslips: readonly PayslipSummary[] }) {
  const { t } = useT();
  // One hook serves all lines, so a PDF being saved disables every save button, and the dialog is
  // placed once, after the list.
  const { print, savePdf, saving, dialog } = usePayslips();
  return (
    <TitledCard title={t('hr.me.payslips')}>
      <RecordLines
        items={payslips.map((payslip) => ({ ...payslip, id: payslip.run_id }))}
        empty={t('hr.me.no_payslips')}
      >
        {(payslip) => {
          // The run and the person together pick out a single payslip.
          const mine = { run_id: payslip.run_id, user_id: userId };
          const title = t('hr.me.payslip_for', { period: periodOf(payslip) });
          return (
            <>
              <div>{periodOf(payslip)}</div>
              <span className="num">{money(payslip.net)}</span>
              <IconButton
                icon={Printer}
                label={t('hr.payroll.print_payslip')}
                onClick={() => print(mine, title, payslip.run_no)}
              />
              <IconButton
                icon={Download}
                label={t('hr.payroll.save_pdf')}
                disabled={saving}
                onClick={() => savePdf(mine)}
              />
            </>
          );
        }}
      </RecordLines>
      {dialog}
    </TitledCard>
  );
}
