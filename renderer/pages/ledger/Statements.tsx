/*
 * Draws two statements, the profit and loss of a period and the balance sheet at one day. Each tab
 * puts the date bar on top, asks for its figures with emptied date fields filled in by `openEnds`,
 * and hands the rows and the total of each group to `Section`. The totals come with the answer;
 * nothing here adds up the rows.
 */
import type { StatementLine } from '../../../main/services/ledger/records.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Card, Loaded } from '../../kit/index.ts';
import { openEnds, PeriodBar, type PeriodProps } from './PeriodBar.tsx';

/**
 * `data-loss` is undefined for a result of 0 or more because React then leaves the attribute out.
 * A plain false would be written as the text "false", and a style for `[data-loss]` would still
 * match.
 */
export function ProfitLossTab(props: PeriodProps) {
  const { t } = useT();
  const query = useQuery('accounting.profitLoss', openEnds(props.period));
  return (
    <Card padded={false}>
      <PeriodBar {...props} />
      <Loaded query={query}>
        {(statement) => (
          <div className="statement">
            <Section part="income" rows={statement.income} total={statement.totalIncome} />
            <Section part="expenses" rows={statement.expenses} total={statement.totalExpenses} />
            <p className="statement-result" data-loss={statement.netProfit < 0 || undefined}>
              <span>{t('reports.accounting.net_profit')}</span>
              <strong className="num">{money(statement.netProfit)}</strong>
            </p>
          </div>
        )}
      </Loaded>
    </Card>
  );
}

export function BalanceSheetTab(props: PeriodProps) {
  const { t } = useT();
  // Only the end matters at a single day. The start stays in `props.period`, but a change to it
  // does not alter this query.
  const query = useQuery('accounting.balanceSheet', { to: openEnds(props.period).to });
  return (
    <Card padded={false}>
      <PeriodBar {...props} endOnly />
      <Loaded query={query}>
        {(sheet) => (
          <div className="statement">
            <Section part="assets" rows={sheet.assets} total={sheet.totalAssets} />
            <Section part="liabilities" rows={sheet.liabilities} total={sheet.totalLiabilities} />
            <Section part="equity" rows={sheet.equity} total={sheet.totalEquity} />
            <p className="statement-result">
              {t('reports.accounting.equation', {
                assets: money(sheet.totalAssets),
                liabilities: money(sheet.totalLiabilities),
                equity: money(sheet.totalEquity),
              })}
            </p>
          </div>
        )}
      </Loaded>
    </Card>
  );
}

/** The line that the balance sheet adds to the accounts. */
const EARNINGS = '3999';

/**
 * `part` also completes two text keys: 'assets' gives `reports.accounting.assets` for the heading
 * and `reports.accounting.total_assets` for the foot. A new part needs both texts.
 */
type SectionProps = {
  part: 'income' | 'expenses' | 'assets' | 'liabilities' | 'equity';
  rows: readonly StatementLine[];
  total: number;
};

/**
 * The position of a row serves as its key, which is enough here because the rows hold no state of
 * their own.
 */
function Section({ part, rows, total }: SectionProps) {
  const { t, tk } = useT();
  const title = t(`reports.accounting.${part}`);
  return (
    <section>
      <h2>{title}</h2>
      <table className="account-lines" aria-label={title}>
        <tbody>
          {rows.map(({ code, name, amount }, place) => (
            <tr key={place}>
              <td className="account-code">{code}</td>
              {/* The year's earnings so far stand on no account that the shop could name. */}
              <td>{code === EARNINGS ? tk('reports.value.current_period_earnings') : name}</td>
              <td className="num">{money(amount)}</td>
            </tr>
          ))}
        </tbody>
        <tfoot>
          <tr>
            <td colSpan={2}>{t(`reports.accounting.total_${part}`)}</td>
            <td className="num">{money(total)}</td>
          </tr>
        </tfoot>
      </table>
    </section>
  );
}
